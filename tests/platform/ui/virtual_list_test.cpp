// Lists whose rows stay with their owner: they behave as a list box that holds the same rows.

#include "platform/ui/virtual_list.h"

#include <random>

#include "control_fixture.h"

namespace {

class VirtualListTest : public ControlTest {
  protected:
    // Counts in "asked" each time a text is fetched, which lets tests see how much the list reads.
    // Both functions look at "people" anew, so changes there need only a refresh.
    VListRows Rows() {
        return {.count = [this] { return static_cast<int>(people.size()); },
                .text = [this](int row) { return ++asked, people.at(row); }};
    }
    void AddPeople(int count) {
        // Steps of 7 through 26 letters reach each letter once before any repeats: a, h, o, v, c
        // and so on. Neighbouring rows thus begin differently, which matters for typing.
        for (int i = 0; i < count; ++i)
            people.push_back(
                ToUtf16(std::string(1, static_cast<char>('a' + i * 7 % 26)) + " " + std::to_string(i)));
    }
    Window MakeList(unsigned style) {
        const Window list = Make("LISTBOX", LBS_NOTIFY | WS_VSCROLL | style);
        VList_SetRows(list, Rows());
        Focus_Set(list);
        // Forgets what the list has told while it was set up.
        told.clear();
        return list;
    }
    static int Top(Window list) { return static_cast<int>(Window_SendMessage(list, LB_GETTOPINDEX)); }

    std::vector<std::u16string> people;
    int asked = 0;
};

TEST_F(VirtualListTest, AsksForNoMoreThanItShows) {
    AddPeople(100'000);
    const Window list = MakeList(0);
    Serve();
    Window_Update(list);
    EXPECT_LT(asked, 40);
    Press(list, VK_END);
    Window_Update(list);
    // The counter isn't reset, so this allows about 40 for the first view and 40 more for the jump
    // to the end.
    EXPECT_LT(asked, 80);
    EXPECT_EQ(ListBox_GetSel(list), 99'999);
    EXPECT_EQ(ListBox_GetText(list, 99'999), people.back());
    // Without data of its own, a row gives its number.
    EXPECT_EQ(ListBox_GetData(list, 70'000), 70'000);
    EXPECT_EQ(ListBox_Add(list, u"one more"), LB_ERR);
}

TEST_F(VirtualListTest, BehavesAsAPlainList) {
    for (const unsigned style : {0u, unsigned(LBS_EXTENDEDSEL), unsigned(LBS_MULTIPLESEL)}) {
        people.clear();
        AddPeople(300);
        const Window own = MakeList(style);
        const Window plain = Make("LISTBOX", LBS_NOTIFY | WS_VSCROLL | style, {}, 8);
        for (const std::u16string& name : people) ListBox_Add(plain, name);
        // A fixed seed makes a failure come again at the same step.
        std::mt19937 random(7);
        // Down and Next stand here twice, so the walk tends downwards and doesn't stay near the
        // top.
        constexpr int keys[] = {VK_UP, VK_DOWN, VK_PRIOR, VK_NEXT, VK_HOME, VK_END, VK_DOWN, VK_NEXT};
        for (int step = 0; step < 500; ++step) {
            // Drawn once for both lists, so that they get the same action. Keys come up in two of
            // six cases, a click, a scroll, a letter and a new height in one each.
            const unsigned what = random() % 6, value = random();
            for (const Window list : {own, plain}) {
                Focus_Set(list);
                if (what < 2)
                    Press(list, keys[value % std::size(keys)]);
                else if (what == 2)
                    Click(list, 5, static_cast<int>(value % 80));
                else if (what == 3)
                    Window_SendMessage(list, WM_VSCROLL,
                                       MakeLong(SB_THUMBPOSITION, static_cast<int>(value % 300)));
                else if (what == 4)
                    Type(list, std::u16string(1, static_cast<char16_t>(u'a' + value % 26)));
                else
                    Window_Resize(list, 120, 30 + static_cast<int>(value % 90));
            }
            // Stops at the first difference, since all later steps would only carry it on.
            ASSERT_EQ(Top(own), Top(plain)) << "step " << step << ", " << what;
            ASSERT_EQ(ListBox_GetSel(own), ListBox_GetSel(plain)) << "step " << step << ", " << what;
            ASSERT_EQ(ListBox_SelectedRows(own), ListBox_SelectedRows(plain))
                << "step " << step << ", " << what;
        }
        Window_Destroy(own);
        Window_Destroy(plain);
    }
}

TEST_F(VirtualListTest, FollowsItsOwnersChanges) {
    AddPeople(50);
    const Window list = MakeList(0);
    ListBox_SetSel(list, 49);
    people.pop_back();
    VList_Refresh(list);
    // A selection past the end moves to the last row that is left: from 49 to 48, then to 2 of
    // three rows, and to -1 when there are none.
    EXPECT_EQ(ListBox_GetSel(list), 48);
    people.resize(3);
    VList_Refresh(list);
    Window_Update(list);
    EXPECT_EQ(ListBox_GetSel(list), 2);
    EXPECT_EQ(Top(list), 0);
    people.clear();
    VList_Refresh(list);
    Window_Update(list);
    EXPECT_EQ(ListBox_GetSel(list), -1);
    Press(list, VK_DOWN);
    Type(list, u"a");
    // Keys in an empty list select nothing, so the owner isn't told anything either.
    EXPECT_EQ(Told(), "");

    // Gives up the owner's rows; from here the list takes rows of its own again, which it refuses
    // while it has an owner.
    Window_SendMessage(list, LB_RESETCONTENT);
    ListBox_Add(list, u"its own");
    EXPECT_EQ(ListBox_GetText(list, 0), u"its own");
}

TEST_F(VirtualListTest, OwnerFindsWhatIsTyped) {
    AddPeople(1000);
    const Window list = MakeList(0);
    VListRows rows = Rows();
    std::vector<std::u16string> typed;
    // Gets everything typed so far, not just the last letter, and answers with a row: 100 for "m",
    // 200 for "mu".
    rows.find = [&](std::u16string_view beginning, int) {
        return typed.emplace_back(beginning), static_cast<int>(beginning.size()) * 100;
    };
    VList_SetRows(list, rows);
    asked = 0;
    Type(list, u"mu");
    EXPECT_EQ(typed, (std::vector<std::u16string>{u"m", u"mu"}));
    EXPECT_EQ(ListBox_GetSel(list), 200);
    // With a find function of the owner's, the list reads no text at all in its search.
    EXPECT_EQ(asked, 0);
}

}  // namespace
