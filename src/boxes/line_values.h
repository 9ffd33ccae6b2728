#pragma once
// What one line of a box says: names, dates and places with their captions, in ever shorter forms.

#include <optional>
#include <string>

#include "boxes/box_formats.h"
#include "model/kin/big_number.h"

// Whom a box is about.
struct BoxContent {
    RecordNo individual = 0;
    RecordNo marriage = 0;
    bool family_suppressed = false;  // no marriage facts, no parents
    bool unknown_name = false;       // the name line says so when there is no name
    int printed_number = 0;          // before the name: the same on all boxes of one person
    // As if the root were 1; each line counts on from its own first number.
    std::optional<BigNum> ancestor_number = {};
    int label_kind = 0;  // labels: how the name is written, as Opt::LabelsPer
    int item = 0;        // cells: handed to ChartLook::cell_value
};

// A line may have several sub-lines: given names, surname, sources.
struct LinePart {
    int sub_line = 0;
    int level = 0;  // 0 the full form, each further one is shorter
    int occurrence = 0;
    bool numbered = false;  // the fact has several occurrences, and all are shown
    bool commas = false;    // between several values, in place of line breaks
    std::function<std::u16string(std::u16string_view)> trim_place = {};
};
struct LineValue {
    std::u16string text;
    bool more = false;      // another sub-line follows
    bool last_form = true;  // no level is shorter
};
LineValue Box_LineText(const ViewState& view, int line, const BoxContent& content, const LinePart& part = {});

// ---- pictures (line_pictures.cpp) ----

// The picture that line `line` (IND_PHOTO_OBJ, MRG_PHOTO_OBJ) shows; 0 for none.
RecordNo Box_GetPicture(const ViewState& view, int line, const BoxContent& content);
// The same for a picture that isn't a line of its own: `code` tells whose it is, the keys of `line` which.
RecordNo Box_GetPicture(const ViewState& view, int line, const BoxContent& content, FIELDCODE code);
MissingPicture Box_MissingPicture(const PictureFormat& format);  // what stands for none
// Caption and date below the picture, as far as the line shows them.
std::vector<std::u16string> Box_PictureTexts(const ViewState& view, int line, RecordNo attachment);
