#pragma once
// What the format dialogs share.

#include <string_view>

#include "storage/styles/style.h"
#include "viewkit/dialogs/option_dialog.h"

// A book's item must keep to whole pages, so some choices are locked.
inline bool ViewFmt_IsBookItem(const ViewState& view) { return view.Setting(Opt::BookItem) != 0; }
inline OptionRule ViewFmt_OutsideBooks(const ViewState& view) {
    return [free = !ViewFmt_IsBookItem(view)](const OptionDialog&) { return free; };
}

// Usage values: a check box as "On" or "Off"; a choice by the names of its values, from 0.
void ViewFmt_RecordCheck(std::string_view group, std::string_view name, const OptionDialog& dialog,
                         int control);
void ViewFmt_RecordChoice(std::string_view group, std::string_view name, std::int64_t value,
                          std::initializer_list<std::string_view> names);
