// The options of a family group sheet's family page and of its sections.

#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "tables/items/item_options.h"

namespace {

enum Controls {
    EmptyFields = 1015,
    BlankRows = 1018,
    AllSpouses,
    PreferredSpouse,
    BasicFacts = 1023,
    WithBurial,
    AllFacts,
    ReferenceNumbers,
    Pictures,
    PreferredOnly,
    Sources,
    Notes,
    PictureOptions,
};

// Each of the three choices has a switch of its own.
OptionPlace WhichFacts(const ItemsOwner& owner) {
    static constexpr StyleKey keys[] = {Opt::SheetBasicFacts, Opt::SheetBurial, Opt::SheetAllFacts};
    const auto read = [&owner] {
        return Style_GetValue(owner.file, owner.style, keys[0])   ? 0
               : Style_GetValue(owner.file, owner.style, keys[1]) ? 1
                                                                  : 2;
    };
    const auto write = [&owner](int chosen) {
        for (int i = 0; i < std::ssize(keys); ++i)
            Style_SetValue(owner.file, owner.style, keys[i], i == chosen);
    };
    return {read, write};
}

}  // namespace

bool FgsStdPageDlg_Run(const ChosenItem& item) {
    const bool own_layout = !DBPrefsIsLdsLayout(&item.owner.file);  // the church's form leaves little choice
    const auto check = [&](int control, StyleKey key) {
        return Option_Check(control, key).When(Option_If(own_layout));
    };
    const auto changed = [&](OptionDialog& dialog, int control) {
        if (control == PictureOptions) PictureOptDlg_Run({item.owner, item.line, item.code, dialog.window()});
        // A questionnaire asks for a fixed set of facts.
        const bool questionnaire = dialog.IsOn(EmptyFields);
        if (questionnaire && dialog.IsOn(AllFacts)) dialog.Show(BasicFacts, std::int64_t{0});
        for (const int facts : {BasicFacts, WithBurial, AllFacts})
            Window_Enable(dialog.Item(facts), own_layout && !(questionnaire && facts == AllFacts));
    };
    return ItemOpt_Run(
        item,
        {.dialog = "VKWDLGFGSSTNDFMT",
         .options =
             {
                 check(EmptyFields, item.Key(Opt::EmptyLabels)),
                 Option_Check(BlankRows, item.Key(Opt::BlankChildRows)),
                 Option_Choice({{1, AllSpouses}, {0, PreferredSpouse}}, item.Key(Opt::Spouses)).Otherwise(1),
                 Option_Choice(BasicFacts, 3, WhichFacts(item.owner)),
                 check(ReferenceNumbers, Opt::SheetRefNumbers),
                 check(Pictures, Opt::SheetPictures),
                 check(PreferredOnly, Opt::SheetPreferredOnly),
                 check(Sources, Opt::SheetSources),
                 check(Notes, Opt::SheetNotes),
                 Option_Plain(PictureOptions).When(own_layout ? Option_IsOn(Pictures) : Option_If(false)),
             },
         .changed = changed});
}

bool FgsSectionDlg_Run(const ChosenItem& item) {
    const bool facts = item.code == FGS_FACTS_IND || item.code == FGS_FACTS_MRG;
    return ItemOpt_Run(
        item,
        {.dialog = "VKWDLGFGSMISCFMT",
         .options = {
             Option_Check(EmptyFields, item.Key(Opt::EmptyLabels)).When(Option_If(!facts)),
             Option_Check(ItemSources, item.Key(Opt::Sources)).When(Option_If(item.code != FGS_ADDRESS)),
             Option_Check(ItemOnlyPreferred, item.Key(Opt::AllOccurrences)).Inverted().When(Option_If(facts)),
         }});
}
