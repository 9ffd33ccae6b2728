/*
 * Plays scripted users through the dialogs that choose, order and format the items of a view, and
 * then reads back what the view's style holds. Items are numbered from 1, and an option of an item
 * is stored under its key combined with that number, so moving or removing an item must carry its
 * options along. Some tests use the dialogs, others call the functions for items directly, and
 * three collect long lists that are compared with kept texts. The messages shown on the way are
 * counted or compared where a refusal is expected.
 */
#include "boxes/box_formats.h"
#include "driver/drive.h"
#include "model/every_field.h"
#include "model/facts/fact_labels.h"
#include "model/fields/item_format.h"
#include "storage/file/preferences.h"
#include "support/kept_text.h"
#include "tables/dialogs/max_width_dialog.h"
#include "tables/items/item_captions.h"
#include "tables/items/item_options.h"
#include "tables/items/items_dialog.h"
#include "tables/table_test.h"

namespace {

struct ItemsTest : TableTest {
    // Plays the steps in a dialog of a view with that style.
    bool Run(bool (*dialog)(ViewState&), int style_index, std::string_view steps) {
        // The steps are handed over before the dialog is called, because that call comes back only
        // when the dialog has been answered. A script must therefore hold the answer that closes
        // it. The result is what the dialog says about a change: OK with nothing changed gives
        // false.
        Lend();
        ViewState state;
        state.owner = &main.owner;
        state.window = main.owner.main_window;
        state.style_index = style_index;
        state.style = StyleOf(style_index);
        Drive_Play(steps);
        const bool changed = dialog(state);
        Drive_Finish();
        Close();
        return changed;
    }
    // The codes in their order in the view: the one at position i of the vector is line i + 1 in
    // the keys of options.
    std::vector<FIELDCODE> Chosen(int index) { return Items_Chosen({db(), StyleOf(index), index}); }
    // The key must already include the line, as in Opt::AllOccurrences | 4 for the fourth item.
    std::uint32_t Get(int index, StyleKey key) { return Style_GetValue(db(), StyleOf(index), key); }
    // Takes the bare line number, unlike Get, and looks at the list view alone.
    float Width(StyleKey line) { return Style_GetFloat(db(), StyleOf(PermList), Opt::ColumnWidth | line); }
};

// Adds the place as the fourth item and moves it up three times, to the first line. The text ends
// with a line break and without a closing answer, so each test appends its own, such as "answer
// OK" or "answer Cancel".
constexpr char kAddPlaceFirst[] = R"(
choose #1000 "Birth place"
click #1004
click "Show only preferred information"
answer OK
click "Move up"
click "Move up"
click "Move up"
)";

TEST_F(ItemsTest, WhatANewFileShowsIsOfferedAndHasOptionsThatOpen) {
    for (int index = 0; index < PermanentStyleCount; ++index) {
        const std::vector<FIELDCODE> chosen = Chosen(index);
        // Styles that have no kind of items, or that show none in a new file, have nothing to open
        // here.
        if (!Items_KindOf(index) || chosen.empty()) continue;
        EXPECT_FALSE(Run(ItemsDlg_Run, index, "answer OK")) << index;
        EXPECT_EQ(Chosen(index), chosen) << index;
        EXPECT_FALSE(Undo_CanUndo(*file));
        // Lines count from 1 and the vector from 0, hence chosen[line - 1]. Items without a dialog
        // for options are passed over.
        for (unsigned line = 1; line <= chosen.size(); ++line)
            if (const ItemOptionsDialog dialog = ItemOpt_DialogProc(chosen[line - 1], index)) {
                // This dialog is called directly and not through Run, so it needs its own steps
                // and its own finish. It returns true for OK even when nothing was changed, unlike
                // the list of items above.
                Drive_Play("answer OK");
                EXPECT_TRUE(
                    dialog({{*file, StyleOf(index), index}, line, chosen[line - 1], main.owner.main_window}));
                Drive_Finish();
            }
        // Looking and pressing OK must leave the file as it was, even after the options of all
        // items have been opened.
        EXPECT_FALSE(Cache_IsChanged(file.get())) << index;
    }
}

TEST_F(ItemsTest, AnItemMovesWithItsOptionsAndUndoTakesItBack) {
    const std::vector<FIELDCODE> before = Chosen(PermList);
    EXPECT_TRUE(Run(ItemsDlg_Run, PermList, kAddPlaceFirst + std::string("answer OK")));
    EXPECT_EQ(Chosen(PermList), (std::vector<FIELDCODE>{IND_LINE_0, IND_NAME, IND_DATE_0, IND_DATE_1}));
    EXPECT_EQ(Get(PermList, Opt::AllOccurrences | 1), 1u);
    EXPECT_EQ(Get(PermList, Opt::AllOccurrences | 4), 0u);
    Undo_Toggle(*file);
    EXPECT_EQ(Chosen(PermList), before);
}

TEST_F(ItemsTest, WhoOnlyLooksCanStillUndoHisLastStep) {
    const std::vector<FIELDCODE> before = Chosen(PermList);
    Run(ItemsDlg_Run, PermList, kAddPlaceFirst + std::string("answer OK"));
    // Neither answer may record a step of its own: otherwise the undo below would take back that
    // empty step and leave the added place in the list.
    for (const char* answer : {"answer Cancel", "answer OK"})
        EXPECT_FALSE(Run(ItemsDlg_Run, PermList, answer));
    Undo_Toggle(*file);
    EXPECT_EQ(Chosen(PermList), before);
}

TEST_F(ItemsTest, CancelRestoresTheStyleInAReadOnlyFileToo) {
    for (const bool read_only : {false, true}) {
        // The file is closed and opened again so that it is really opened with the new permission.
        Db_Close(file);
        File_SetReadOnly(path, read_only);
        file = Db_Open(path);
        // Gives 50 in the first round and 75 in the second, so the second value differs from the
        // one set before. Cancel must go back to this state, not to that of a new file.
        Set(PermList, Opt::Zoom, 50 + 25 * read_only);  // an earlier change, which stays
        // A copy of the whole style within the same file, taken after the zoom is set and before
        // the dialog can change anything. It belongs to the test, which frees it at the end of the
        // round.
        const RecordNo before = Style_CopyToFile(*file, StyleOf(PermList), *file);
        // Button #1008 empties the list, so Cancel has to bring back the removed items as well as
        // undo the added one.
        EXPECT_FALSE(Run(ItemsDlg_Run, PermList, kAddPlaceFirst + std::string("click #1008\nanswer Cancel")));
        EXPECT_TRUE(Style_Equal(*file, StyleOf(PermList), before)) << read_only;
        Style_Free(*file, before);
    }
    File_SetReadOnly(path, false);
}

TEST_F(ItemsTest, AFontIsForTheSelectedItems) {
    // The font heights of the first three items, read anew at each call.
    const auto sizes = [&] {
        std::vector<int> all;
        for (const StyleKey line : {1, 2, 3})
            all.push_back(Style_GetFont(*file, StyleOf(PermAncestorTree), Opt::Font | line).height);
        return all;
    };
    const std::vector<int> before = sizes();
    EXPECT_TRUE(Run(ItemsDlg_Run, PermAncestorTree, R"(
choose #1001 "b. date in place"
click Font
click #1002
key Ctrl+A
type 31
answer OK
answer OK)"));
    // Item 2 alone was selected, so its neighbours on both sides must keep their heights. Ctrl+A
    // makes the typed 31 replace the old size instead of being added to it.
    EXPECT_EQ(sizes(), (std::vector{before[0], 31, before[2]}));
}

TEST_F(ItemsTest, NoItemIsAddedWithoutItsOptionsNorBeyondTheLimitAndNoneAtAllIsRefused) {
    // Adding "Father" opens its options. The Cancel is for these and the OK for the list, which
    // must still have its two items.
    Run(ItemsDlg_Run, PermDescendantTree, "choose #1000 \"Father\"\nclick #1004\nanswer Cancel\nanswer OK");
    EXPECT_EQ(Chosen(PermDescendantTree).size(), 2u);

    // Appends directly, without the dialog, until the list is exactly full: from 2 items this
    // takes 48 rounds.
    while (Chosen(PermDescendantTree).size() < 50)
        Items_Append({*file, StyleOf(PermDescendantTree), PermDescendantTree}, IND_SEX);
    // Adding a 51st item is refused, then the list is emptied and OK is refused too. The dialog is
    // still open after that, so the script needs the Cancel, which brings the 50 items back.
    Run(ItemsDlg_Run, PermDescendantTree, "click #1004\nclick #1008\nanswer OK\nanswer Cancel");
    EXPECT_EQ(Chosen(PermDescendantTree).size(), 50u);
    EXPECT_EQ(messages,
              (std::vector<std::string>{"A box can hold no more than 50 items. Please remove one first.",
                                        "Please include at least one item."}));
}

TEST_F(ItemsTest, NewItemsBeginAsTheirViewsNeedThem) {
    const std::pair<const char*, StyleKey> settings[] = {{"aligned", Opt::Alignment},
                                                         {"dates", Opt::DateFlags},
                                                         {"wraps", Opt::WordWrap},
                                                         {"empty labels", Opt::EmptyLabels}};
    std::string all;
    for (const int view : {PermList, PermOutline, PermMap, PermLabels, PermAncestorTree})
        for (const FIELDCODE code : {IND_NAME, IND_FATHER, IND_MOTHER, IND_SPOUSE, IND_PHOTO_OBJ, IND_DATE_0,
                                     IND_LINE_0, IND_SEX, IND_AKA}) {
            // The new item goes in behind those that the view has already, so its number has to be
            // taken from the result to read its options.
            const unsigned line = Items_Append({*file, StyleOf(view), view}, code);
            all += std::to_string(view) + " " + FieldName(*file, code) + ": width " +
                   std::to_string(Style_GetFloat(*file, StyleOf(view), Opt::ColumnWidth | line));
            // Options that are 0 are left out, so an option that appears or vanishes shows as a
            // changed line in the kept text.
            for (const auto& [name, key] : settings)
                if (const std::uint32_t value = Get(view, key | line))
                    all += std::string(", ") + name + " " + std::to_string(value);
            all += "\n";
        }
    ExpectAsKept("new_items", all);
}

TEST_F(ItemsTest, EachViewOffersItsItems) {
    std::string all;
    // Headings start at the margin and captions are indented: ExpectAsKept names the last line
    // that isn't indented when it reports a difference, and so tells the view.
    const auto note = [&](const std::string& heading, int view) {
        all += heading + "\n";
        for (const FIELDCODE code : ItemsDlg_LoadAvailable(*file, view))
            all += "  " + ToUtf8(Field_GetCaption(file.get(), code, Caption::Name)) + "\n";
    };
    for (int view = 0; view < PermanentStyleCount; ++view)
        if (Items_KindOf(view)) note("view " + std::to_string(view), view);
    // Set after the loop, so the family group sheet is listed twice: first without the ordinances
    // and then with them.
    DBPrefsSetLdsSwitch(*file, true);
    note("family group sheet with ordinances", PermFamilyGroupSheet);
    ExpectAsKept("items_offered", all);
}

TEST_F(ItemsTest, WhatAViewNoLongerHasIsTakenOutAndTheOthersKeepTheirOptions) {
    const FIELDCODE census = Fact_FieldCode(FactLabel_FindOrAdd(*file, false, u"Census"), FactDate);
    const auto left = [&](int view, const std::vector<FIELDCODE>& chosen) {
        const ItemsOwner owner{*file, StyleOf(view), view};
        while (!Chosen(view).empty()) Style_RemoveSubIndex(*file, StyleOf(view), 1);
        // Marks each item with its own code as its colour. The colour then tells later which item
        // the options on a line came from.
        for (const FIELDCODE code : chosen) Set(view, Opt::Color | Items_Append(owner, code), code);
        // The census stays although it isn't in this list of what is available, while the sex is
        // taken out.
        Items_DropUnavailable(owner, {IND_NAME, FGS_FGS_PAGE});
        const std::vector<FIELDCODE> codes = Chosen(view);
        // FGS_FGS_OBJ_PAGE becomes FGS_FGS_PAGE on the family group sheet but keeps its options,
        // so its colour is still the old code. In the tree it is dropped.
        for (unsigned line = 1; line <= codes.size(); ++line)
            EXPECT_EQ(Get(view, Opt::Color | line),
                      codes[line - 1] == FGS_FGS_PAGE ? FGS_FGS_OBJ_PAGE : codes[line - 1]);
        return codes;
    };
    EXPECT_EQ(left(PermAncestorTree, {IND_SEX, IND_NAME, IND_SEX, census, FGS_FGS_OBJ_PAGE}),
              (std::vector<FIELDCODE>{IND_NAME, census}));
    EXPECT_EQ(left(PermFamilyGroupSheet, {IND_SEX, FGS_FGS_OBJ_PAGE, IND_NAME}),
              (std::vector<FIELDCODE>{FGS_FGS_PAGE, IND_NAME}));
}

TEST_F(ItemsTest, ChosenItemsAreCalledByWhatTheyShow) {
    std::string all;
    const auto add = [&](const std::u16string& text) { all += ToUtf8(text) + "\n"; };
    for (const int style : NameChoices) {
        add(ItemCaption_Name({style}));
        add(ItemCaption_Name({style + NameInCapitals, true, true, AkaUse::Within}, u"|"));
    }
    add(ItemCaption_Name({.title = true, .aka = AkaUse::Instead}));
    // Two dates, five contents, four sets of words and two values of sample make 80 lines. The
    // unsigned{...} gives the values in a braced list one type, without which the loop wouldn't
    // compile.
    for (const FIELDCODE date : {IND_DATE_0, MRG_DATE_0})
        for (const unsigned what :
             {DateLineDate, DateLineDateAndPlace, DateLinePlaceBelow, DateLinePlace, DateLineLifeSpan})
            for (const unsigned words : {0u, unsigned{DateLineSources}, unsigned{DateLineCaption},
                                         unsigned{DateLineShortCaption} | DateLinePlaceCaption})
                for (const bool sample : {false, true})
                    add(ItemCaption_Date(*file, date, what | words, sample));
    const struct {
        int view;
        FIELDCODE code;
        std::vector<std::pair<StyleKey, std::uint32_t>> options;
    } items[] = {{PermAncestorTree, IND_NAME, {{Opt::UseAka, 1}, {Opt::AkaPlace, 1}, {Opt::NameTitle, 1}}},
                 {PermAncestorTree, IND_NAME, {{Opt::UseAka, 1}, {Opt::StandardNumber, 1}}},
                 {PermAncestorTree, IND_FATHER, {{Opt::NameTitle, 1}}},
                 {PermAncestorTree, IND_AKA, {}},
                 {PermAncestorTree, IND_PHOTO_OBJ, {{Opt::PictureChoice, 1}}},
                 {PermAncestorTree, IND_SEX, {}},
                 {PermList, IND_NAME, {{Opt::StandardNumber, 1}}},
                 {PermList, IND_DATE_0, {}},
                 {PermLabels, IND_NAME, {}},
                 {PermLabels, IND_AKA, {}},
                 {PermFamilyGroupSheet, FGS_NOTES_MRG, {}}};
    // Items of the same view pile up in its style, so each is set and described by the line that
    // it was given. Options left by an earlier entry belong to another line.
    for (const auto& item : items) {
        const ItemsOwner owner{*file, StyleOf(item.view), item.view};
        const unsigned line = Items_Append(owner, item.code);
        for (const auto& [key, value] : item.options) Set(item.view, key | line, value);
        add(ItemCaption_Get(owner, line));
    }
    ExpectAsKept("item_captions", all);
}

TEST_F(ItemsTest, APictureIsChosenByItsCategoryAsSoonAsOneIsNamed) {
    // The new item is the last of the list, which is why "Move down" is grey once its options are
    // closed and it is still selected.
    const unsigned line = Items_Append({*file, StyleOf(PermAncestorTree), PermAncestorTree}, IND_PHOTO_OBJ);
    Run(ItemsDlg_Run, PermAncestorTree, R"(
choose #1001 "Picture: Preferred #1"
click Options
click #105
key Ctrl+A
type Portraits
click #202
answer OK
expect "Picture: Portraits"
grey "Move down"
answer OK)");
    EXPECT_EQ(Get(PermAncestorTree, Opt::PictureChoice | line), 3u);
    EXPECT_EQ(Get(PermAncestorTree, Opt::PictureDate | line), 1u);
    EXPECT_EQ(Style_GetString(*file, StyleOf(PermAncestorTree), Opt::PictureCategory | line), u"Portraits");
}

TEST_F(ItemsTest, ANewDateIsShownAsItsKindOfViewHasRoomFor) {
    const FIELDCODE census = Fact_FieldCode(FactLabel_FindOrAdd(*file, false, u"Census"), FactDate);
    // A column of the list gets the bare date. The map gets the place and a caption as well.
    for (const auto& [view, flags] :
         {std::pair{PermList, unsigned{DateLineDate}}, {PermMap, DateLineDateAndPlace | DateLineCaption}}) {
        const unsigned line = Items_Append({*file, StyleOf(view), view}, census);
        EXPECT_EQ(Get(view, Opt::DateFlags | line), flags) << view;
    }
}

TEST_F(ItemsTest, ARangeOfDatesHasNeitherSourcesNorAlternates) {
    // Prepares the second item with all that a range can't have. The caption "(with sources)" in
    // the script depends on these flags.
    Set(PermAncestorTree, Opt::DateFlags | 2, DateLineDateAndPlace | DateLineSources | DateLinePlaceCaption);
    Set(PermAncestorTree, Opt::AllOccurrences | 2, 1);
    Run(ItemsDlg_Run, PermAncestorTree,
        "choose #1001 \"Birth: date in place (with sources)\"\nclick Options\nclick #1005\nanswer "
        "OK\nanswer OK");
    // Compares the whole value, so the flags for sources and for the caption of the place must be
    // gone too.
    EXPECT_EQ(Get(PermAncestorTree, Opt::DateFlags | 2), DateLineLifeSpan);
    EXPECT_EQ(Get(PermAncestorTree, Opt::AllOccurrences | 2), 0u);
}

TEST_F(ItemsTest, TheWordsAroundTheNameOnALabelAreChosenOrTyped) {
    // The delimiter "steps" is needed because the script contains (nothing)", whose last two
    // characters would end a plain raw string.
    Run(ItemsDlg_Run, PermLabels, R"steps(
choose #1001 "Name"
click Options
choose #102 "Smiths"
choose #103 "(nothing)"
click #106
key Ctrl+A
type Dear
answer OK
answer OK)steps");
    const ItemFormat format = Style_GetItemOptions(*file, StyleOf(PermLabels), Opt::NameOptions | 1);
    // Parts that aren't named here have their defaults, so the comparison also fails if the dialog
    // sets anything more than was chosen.
    EXPECT_EQ(format.household,
              (ItemFormatPart{.style = 7, .married_name = true, .plural = true, .prefix_kind = 2}));
    EXPECT_EQ(format.individual,
              (ItemFormatPart{.style = 2, .prefix_kind = ItemOwnText, .prefix_text = u"Dear"}));
}

TEST_F(ItemsTest, TheWidthOfTheHundredthColumnIsTypedInCentimetres) {
    // Has to come before the dialog is opened, since the script expects and types centimetres.
    DBPrefsSetMetric(*file, true);
    while (Chosen(PermList).size() < 100) Items_Append({*file, StyleOf(PermList), PermList}, IND_DATE_0);
    EXPECT_TRUE(Run(MaxWidthDlg_Run, PermList, R"(
click "Choose widths manually"
expect "382.27 centimeters"
looks columns_first
click #1012
key PgDn 30
looks columns_last
click #1011 at 5,3
expect "96."
drag #1011 at 5,90 to #1011 at 5,1
expect "1."
click #1011 at 5,107
expect "2."
expect not "1."
key PgDn 30
click #1015
key Ctrl+A
type 0
key PgUp 30
answer OK
expect "100."
click #1015
key Ctrl+A
type 5.08
expect "384.1"
answer OK)"));
    // The one message is for the width of 0. Its column stays current although the script then
    // presses PgUp, so "100." is still expected.
    EXPECT_EQ(messages.size(), 1u);
    // Widths are stored in inches whatever the user types: 5.08 / 2.54 = 2.
    EXPECT_NEAR(Width(100), 2, 0.001);
    EXPECT_EQ(Width(2), 1.25f);
}

TEST_F(ItemsTest, APictureIsNoWiderThanItsLabel) {
    EXPECT_TRUE(Run(MaxWidthDlg_Run, PermLabels, R"(
key Ctrl+A
type 9
answer OK
key Up
answer OK)"));
    // The typed 9 is too wide and brings the one message. The arrow key then must not bring a
    // second one.
    EXPECT_EQ(messages.size(), 1u) << "the arrows end at the label's edge";
    EXPECT_NEAR(Style_GetFloat(*file, StyleOf(PermLabels), Opt::PictureWidth), 2.5, 0.2);
}

TEST_F(ItemsTest, PicturesFollowABoxThatBecomesNarrower) {
    EXPECT_TRUE(Run(MaxWidthDlg_Run, PermAncestorTree, R"(
click #1000
key Ctrl+A
type 0.804
answer OK)"));
    EXPECT_EQ(messages.size(), 1u) << "the picture became narrower unseen";
    const auto width = [&](StyleKey key) { return Style_GetFloat(*file, StyleOf(PermAncestorTree), key); };
    // The typed 0.804 is stored rounded: unrounded, it would be 0.004 away and fail.
    EXPECT_NEAR(width(Opt::BoxWidth), 0.8, 0.001);
    // Kept for the second round, in which a box of 0.6 must make the picture narrower still.
    const double picture = width(Opt::PictureWidth);
    EXPECT_LT(picture, 0.8);

    // Without this the message of the first round would be counted again below.
    messages.clear();
    EXPECT_TRUE(Run(MaxWidthDlg_Run, PermAncestorTree, R"(
click #1000
key Ctrl+A
type 0.6
key Tab 2
answer OK)"));
    EXPECT_LT(width(Opt::PictureWidth), picture);
    // Two Tabs lead past the field with the picture's new width before OK, so no message is needed
    // this time.
    EXPECT_EQ(messages.size(), 0u) << "the user came by its new width";
}

}  // namespace
