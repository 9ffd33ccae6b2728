#pragma once
// Batch Print: a view is printed once for each of many people, or for each of their families.
//
// The view hears VIEW_BATCH_BEGIN, then VIEW_CURRENT_CHANGED for each record, at last VIEW_BATCH_END.
// Meanwhile ViewState::batch leads to this record. A view that is `empty` for a record isn't printed.

#include <vector>

#include "viewkit/view/view_state.h"

enum class BatchNumbering { None, Through, EachAlone };  // as Opt::BatchNumbering keeps it

struct BatchPrintRecord {
    std::vector<RecordNo> members;
    RecordNo individual = 0;  // current before, and again afterwards
    RecordNo marriage = 0;
    // With PrintTraits::by_family: people without a family are printed, too. The view may ask and set it at
    // VIEW_BATCH_BEGIN.
    bool singles = false;
    bool some_empty = false;  // the view had nothing to print for some record
    BatchNumbering numbering = BatchNumbering::None;
};

// Asks for the people, then for the printer, and prints.
void Batch_Run(ViewState& view);
// Do the view's pages carry numbers? During a batch that is the batch's choice.
bool Print_NumbersPages(const ViewState& view);
