#pragma once
// The items that a view shows of each person: the lines of its boxes, its columns, the sections of its sheet.
// They stand in the view's style as Opt::Field | line, from line 1 on, with their options under the same
// line.

#include <string_view>
#include <vector>

#include "model/fields/fields.h"
#include "model/names/record_names.h"

// What differs between the kinds of views.
struct ItemsKind {
    int style_index;        // PermanentStyle
    std::string_view list;  // of resources/data/item_lists.txt
    int title;              // texts of the dialog; 0 is the template's own
    int header = 0;
    int help = 11000000;
};
const ItemsKind* Items_KindOf(int style_index);  // none: the view has no list of items

// A view's style, with what is needed to change its items.
struct ItemsOwner {
    FamilyFile& file;
    RecordNo style;
    int style_index;
};

std::vector<FIELDCODE> ItemsDlg_LoadAvailable(const FamilyFile& file, int style_index);
std::vector<FIELDCODE> Items_Chosen(const ItemsOwner& owner);
int Items_Limit(int style_index);
NameOptions Style_GetNameOptions(const FamilyFile& file, RecordNo style,
                                 unsigned line);  // how it writes names

bool Items_AreAvailable(const ItemsOwner& owner, const std::vector<FIELDCODE>& available);

// These belong to the pending action.
// Takes out what isn't available any more, such as a fact that was deleted.
void Items_DropUnavailable(const ItemsOwner& owner, const std::vector<FIELDCODE>& available);
// With the options that such an item begins with. Answers its line.
unsigned Items_Append(const ItemsOwner& owner, FIELDCODE code);
