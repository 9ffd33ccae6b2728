#pragma once
// The dialogs behind Options... of one chosen item. What they store belongs to the pending action.

#include "tables/items/item_list.h"
#include "viewkit/dialogs/option_dialog.h"

struct ChosenItem {
    ItemsOwner owner;
    unsigned line;
    FIELDCODE code;
    Window parent;

    StyleKey Key(StyleKey property) const { return property | line; }
    std::uint32_t Get(StyleKey property) const;
    void Set(StyleKey property, std::uint32_t value) const;
    bool In(std::initializer_list<int> style_indexes) const;
};

// True for OK, whether something changed or not.
using ItemOptionsDialog = bool (*)(const ChosenItem&);
ItemOptionsDialog ItemOpt_DialogProc(FIELDCODE code, int style_index);  // none: the item has no options

// ---- the dialogs, and what they share ----

bool NameOptDlg_Run(const ChosenItem& item);
bool LabelNameDlg_Run(const ChosenItem& item);
bool DateOptDlg_Run(const ChosenItem& item);
bool PictureOptDlg_Run(const ChosenItem& item);
bool FgsStdPageDlg_Run(const ChosenItem& item);
bool FgsSectionDlg_Run(const ChosenItem& item);

// A template without a title of its own is named after the item.
bool ItemOpt_Run(const ChosenItem& item, OptionForm form);

// Ids that are the same in all of them.
enum ItemControls { ItemSources = 1017, ItemOnlyPreferred = 1021 };

OptionRule Option_If(bool enabled);
// For a control that holds only a part of a setting: the form's `stored` puts the parts together.
OptionPlace Option_Part(std::int64_t shown);
// Word wrap, where the view can wrap.
Option ItemOpt_WordWrap(const ChosenItem& item, int control, std::initializer_list<int> not_in);
// Shows the field's full and short label in two texts that follow each other.
void ItemOpt_ShowLabels(const ChosenItem& item, const OptionDialog& dialog, int first_text, FIELDCODE code);
