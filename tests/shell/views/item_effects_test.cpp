// Every option of an item shows in the boxes, rows or sheets that contain it.

#include "shell/views/options_one_by_one.h"
#include "storage/styles/view_type.h"
#include "tables/items/item_list.h"
#include "tables/items/item_options.h"
#include "viewkit/view/view_base.h"

namespace {

struct View {
    int kind;
    std::vector<FIELDCODE> items;  // beside those of a new file
    // "item:control". There is nothing to wrap in short texts, and none of these people lacks a date, has
    // further ones of it, or a source for a name.
    std::string silent;
    friend void PrintTo(const View& view, std::ostream* out) { *out << view.kind; }
};
const View kViews[] = {
    {AncestorTree,
     {IND_AKA, IND_FATHER, IND_SPOUSE, RPT_STANDARDNUM, IND_DEATH_CAUSE},
     "1:1004 1:1007 1:1017 2:1015 2:1018 3:1015 3:1021 3:1018 4:1015 4:1017 4:1021 4:1018 5:1001 5:1004 "
     "6:1016 "
     "6:1002 6:1004 6:1017 7:1002 7:1004 7:1017 9:1018 "},
    {DescendantFan, {}, "1:1004 2:1018 "},
    {CustomReport, {IND_SPOUSE, IND_AKA, IND_LINE_0}, "3:1021 5:1001 5:1018 "},
    {LabelsView, {IND_DATE_0}, "1:101 1:103 1:1004 1:1017 2:1018 3:1009 3:1018 4:1009 4:1018 5:1018 "},
    {MapView, {}, "2:1001 2:1021 "},
    {GroupSheet, {}, "1:1024 1:1027 3:1017 5:1017 7:1021 "},
    {OutlineTree, {IND_FATHER}, "1:1017 3:1016 3:1017 "},
};

class ItemEffects : public OptionsOneByOne, public testing::WithParamInterface<View> {};

TEST_P(ItemEffects, Show) {
    Main_ShowView(main, GetParam().kind);
    Run();
    ASSERT_TRUE(main.chart);
    FamilyFile& file = *main.app.file;
    const ItemsOwner owner{file, main.chart->style, main.chart->style_index};
    for (const FIELDCODE item : GetParam().items) Items_Append(owner, item);
    View_Rebuild(*main.chart);
    const std::string before = Drawn();
    const std::vector<FIELDCODE> items = Items_Chosen(owner);
    std::string silent;
    for (unsigned line = 1; line <= items.size(); ++line) {
        const ItemOptionsDialog dialog = ItemOpt_DialogProc(items[line - 1], owner.style_index);
        for (wanted = 0, count = dialog ? 1 : 0; wanted < count; ++wanted) {
            done = nullptr;
            changed = false;
            {
                const UndoAction action(file, 1);
                dialog({owner, line, items[line - 1], main.app.main_window});
            }
            if (!changed) continue;
            View_Rebuild(*main.chart);
            if (Drawn() == before) silent += std::to_string(line) + ':' + std::to_string(control) + ' ';
            Undo_Toggle(file);
        }
    }
    EXPECT_EQ(silent, GetParam().silent);
}

INSTANTIATE_TEST_SUITE_P(Views, ItemEffects, testing::ValuesIn(kViews),
                         [](const auto& view) { return "Kind" + std::to_string(view.param.kind); });

}  // namespace
