// Lists whose rows stay with their owner: they behave as a list box that holds the same rows.

#include "platform/ui/lists/virtual_list.h"

#include <QAbstractScrollArea>
#include <QCoreApplication>
#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>
#include <random>

#include "platform/ui/control_fixture.h"
#include "platform/ui/internal/widget.h"

namespace {

// Checks list boxes that ask their owner for rows, by index or by key, instead of holding them.
// The owner's data lies in the fixture and the callbacks read it live, so a test changes the
// vector first and then calls VList_Refresh. The callbacks also count or record their calls, which
// shows how much a list asks for and which keys it lets go. Two long random walks with fixed seeds
// compare the lists with something simpler: a plain list box that holds the same rows, and a small
// model of selection and top row.
class VirtualListTest : public ControlTest {
  protected:
    // The callbacks read `people` at the time of the call. Asking for a row past the end throws,
    // so a list that works with an outdated count is caught.
    VListRows Rows() {
        return {.count = [this] { return static_cast<int>(people.size()); },
                .text = [this](int row) { return ++asked, people.at(row); }};
    }
    // The first letters go round the alphabet in steps of 7: "a 0", "h 1", "o 2", "v 3", "c 4". As
    // 7 and 26 share no factor, 26 people cover all letters, and typing a letter finds someone.
    void AddPeople(int count) {
        for (int i = 0; i < count; ++i)
            people.push_back(
                ToUtf16(std::string(1, static_cast<char>('a' + i * 7 % 26)) + " " + std::to_string(i)));
    }
    Window MakeList(unsigned style) {
        const Window list = Make("LISTBOX", LBS_NOTIFY | WS_VSCROLL | style);
        VList_SetRows(list, Rows());
        Focus_Set(list);
        // What was told while the list was set up must not count in a test.
        told.clear();
        return list;
    }
    static QScrollBar& Bar(Window list) { return *Widget_As<QAbstractScrollArea>(list)->verticalScrollBar(); }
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
    // The count goes on from the first paint, so 80 is the limit for both views together. Jumping
    // to the end must not ask for the rows between.
    EXPECT_LT(asked, 80);
    EXPECT_EQ(ListBox_GetSel(list), 99'999);
    EXPECT_EQ(ListBox_GetText(list, 99'999), people.back());
    // With rows that stay with the owner, a row's data is its own index, and the list refuses rows
    // of its own.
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
        std::mt19937 random(7);
        const int keys[] = {VK_UP, VK_DOWN, VK_HOME, VK_END, VK_DOWN, VK_PRIOR, VK_NEXT, VK_NEXT};
        for (int step = 0; step < 500; ++step) {
            // Drawn once per step, before the loop over the lists, so that both get the very same
            // action.
            const unsigned what = random() % 6, value = random();
            for (const Window list : {own, plain}) {
                Focus_Set(list);
                if (what < 2)
                    Press(list, keys[value % std::size(keys)]);
                else if (what == 2)
                    Click(list, 5, static_cast<int>(value % 80));
                else if (what == 3)
                    Bar(list).setValue(static_cast<int>(value % 300));
                else if (what == 4)
                    Type(list, std::u16string(1, static_cast<char16_t>(u'a' + value % 26)));
                else
                    Window_Resize(list, 120, 30 + static_cast<int>(value % 90));
            }
            // Stops at the first difference, since from there on the two lists would differ for
            // that reason alone.
            ASSERT_EQ(Top(own), Top(plain)) << "step " << step << ", " << what;
            ASSERT_EQ(ListBox_GetSel(own), ListBox_GetSel(plain)) << "step " << step << ", " << what;
            ASSERT_EQ(ListBox_SelectedRows(own), ListBox_SelectedRows(plain))
                << "step " << step << ", " << what;
        }
        Window_Destroy(own);
        Window_Destroy(plain);
    }
}

// What is selected stays in sight, unless the wheel looks elsewhere.
TEST_F(VirtualListTest, PagesAndScrollBarTakeTheSelectionAlong) {
    AddPeople(300);
    const Window list = MakeList(0);
    QScrollBar& bar = Bar(list);
    Serve();
    bar.triggerAction(QScrollBar::SliderSingleStepAdd);
    EXPECT_EQ(Top(list), 1) << "nothing is selected yet";
    // A page is one row less than fits. If 8 rows fit, it is 7: from row 10 Page Down goes to 17,
    // and rows 10 to 17 are in sight.
    const int page =
        Window_ClientRect(list).height() / static_cast<int>(Window_SendMessage(list, LB_GETITEMHEIGHT)) - 1;
    ListBox_SetSel(list, 10);
    Press(list, VK_NEXT);
    EXPECT_EQ(ListBox_GetSel(list), 10 + page);
    EXPECT_EQ(Top(list), 10);
    // Once a row is selected, the bar's arrows move the selection and not the view: in that
    // example 17 becomes 16 and the top stays 10.
    bar.triggerAction(QScrollBar::SliderSingleStepSub);
    EXPECT_EQ(ListBox_GetSel(list), 9 + page);
    EXPECT_EQ(Top(list), 10);
    // While the thumb is held the selection stands still; letting go moves it to the last
    // position, 100, without a stop at 50.
    bar.setSliderDown(true);
    for (const int to : {50, 100}) bar.setSliderPosition(to);
    EXPECT_EQ(ListBox_GetSel(list), 9 + page);
    bar.setSliderDown(false);
    EXPECT_EQ(ListBox_GetSel(list), 100);
    bar.triggerAction(QScrollBar::SliderToMaximum);
    EXPECT_EQ(ListBox_GetSel(list), 299);
    // One notch of the wheel upwards scrolls three rows and leaves the selection behind. With a
    // page of 7 the top goes from 292 to 289 while row 299 stays selected.
    QWheelEvent wheel({5, 5}, bar.mapToGlobal(QPointF(5, 5)), {}, {0, 120}, Qt::NoButton, Qt::NoModifier,
                      Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&bar, &wheel);
    EXPECT_EQ(ListBox_GetSel(list), 299);
    EXPECT_EQ(Top(list), 299 - page - 3);
}

TEST_F(VirtualListTest, FollowsItsOwnersChanges) {
    AddPeople(50);
    const Window list = MakeList(0);
    ListBox_SetSel(list, 49);
    // The selected row 49 is gone now; after the refresh the selection falls back to the new last
    // row, 48.
    people.pop_back();
    VList_Refresh(list);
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
    // Covers the time since MakeList: neither the shrinking nor keys in an empty list tell the
    // owner of a selection.
    EXPECT_EQ(Told(), "");

    // Resetting ends the tie to the owner, so the list takes rows of its own again.
    Window_SendMessage(list, LB_RESETCONTENT);
    ListBox_Add(list, u"its own");
    EXPECT_EQ(ListBox_GetText(list, 0), u"its own");
}

TEST_F(VirtualListTest, OwnerFindsWhatIsTyped) {
    AddPeople(1000);
    const Window list = MakeList(0);
    VListRows rows = Rows();
    std::vector<std::u16string> typed;
    // Gets the text typed so far, not just the last letter, and answers with a row: "m" gives 100,
    // "mu" gives 200.
    rows.find = [&](std::u16string_view beginning, int) {
        return typed.emplace_back(beginning), static_cast<int>(beginning.size()) * 100;
    };
    VList_SetRows(list, rows);
    asked = 0;
    Type(list, u"mu");
    EXPECT_EQ(typed, (std::vector<std::u16string>{u"m", u"mu"}));
    EXPECT_EQ(ListBox_GetSel(list), 200);
    // With the owner searching, the list has no need to read any texts itself.
    EXPECT_EQ(asked, 0);
}

// ---- by keys ----

class KeyedListTest : public ControlTest, public testing::WithParamInterface<bool> {
  protected:
    using Key = std::optional<VListKey>;
    // An empty key stands for a place outside the items. The callbacks rely on this at both ends
    // and when there are no items.
    Key At(int place) const { return place >= 0 && place < Count() ? Key(items[place]) : Key(); }
    int Count() const { return static_cast<int>(items.size()); }
    // Needs `items` sorted. A key that is not there gets the place where it would be inserted:
    // among 0, 1000 and 2000, key 1500 gives 2. An empty key gives -1, for which At answers with
    // an empty key.
    int PlaceOf(Key key) const {
        return key ? int(std::ranges::lower_bound(items, *key) - items.begin()) : -1;
    }
    void MakeList(int count) {
        for (int i = 0; i < count; ++i) items.push_back(i * 1000);  // 0 is a key like any other
        list = Make("LISTBOX", LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | WS_VSCROLL);
        // The thumb is mapped in proportion to the items. At its very end the place equals the
        // count, one past the last item, so that answer is empty.
        VListKeys keys{.first = [this] { return At(0); },
                       .last = [this] { return At(Count() - 1); },
                       .next = [this](VListKey key) { return ++asked, At(PlaceOf(key) + 1); },
                       .previous = [this](VListKey key) { return ++asked, At(PlaceOf(key) - 1); },
                       .at = [this](int thumb) { return At(thumb * Count() / VListThumbRange); },
                       .has = [this](VListKey key) { return std::ranges::binary_search(items, key); },
                       .text = [](VListKey key) { return ToUtf16(std::to_string(key)); },
                       .dropped = [this](VListKey key) { dropped.push_back(key); }};
        // The count is optional; the tests expect the same behaviour with and without it.
        if (GetParam()) keys.count = [this] { return Count(); };
        VList_SetKeys(list, keys);
        Focus_Set(list);
        told.clear();
    }
    // The list holds only the rows in sight, with their keys as row data, so this is the stretch
    // it shows now.
    std::vector<VListKey> Shown() const {
        std::vector<VListKey> keys;
        for (int row = 0; row < ListBox_Count(list); ++row) keys.push_back(ListBox_GetData(list, row));
        return keys;
    }
    QScrollBar& Bar() const { return *Widget_As<QAbstractScrollArea>(list)->verticalScrollBar(); }
    // The three calls imitate holding, moving and releasing the thumb, as the list may act on the
    // release.
    void DragThumb(int to) {
        Bar().setSliderDown(true);
        Bar().setSliderPosition(to);
        Bar().setSliderDown(false);
    }
    int RowHeight() const { return static_cast<int>(Window_SendMessage(list, LB_GETITEMHEIGHT)); }
    // A window lower than one row still has room for one.
    int Room() const { return std::max(Window_ClientRect(list).height() / RowHeight(), 1); }

    Window list = nullptr;
    std::vector<VListKey> items, dropped;
    int asked = 0;
};

TEST_P(KeyedListTest, KeepsASelectionThatIsScrolledAway) {
    MakeList(100'000);
    Press(list, VK_DOWN);
    Press(list, VK_DOWN);
    EXPECT_EQ(Told(), "7:1 7:1");
    // A quarter of the way along the bar leads to a quarter of 100,000 items, place 25,000.
    DragThumb(2500);
    EXPECT_EQ(Shown().front(), items[25'000]);
    EXPECT_EQ(Bar().value(), 2500);
    EXPECT_EQ(ListBox_GetSel(list), -1);
    // Keys here are multiples of 1000, so 1 is not among them. The call fails and leaves the
    // selection as it was, though no row in sight shows it.
    EXPECT_FALSE(VList_SelectKey(list, 1));
    EXPECT_EQ(VList_GetSelectedKey(list), items[1]);
    // Goes on from the selected key, not from the rows in sight: 1000 is followed by 2000, and the
    // view comes back to it.
    Press(list, VK_DOWN);
    EXPECT_EQ(ListBox_GetText(list, ListBox_GetSel(list)), u"2000");
    Press(list, VK_END);
    Window_Update(list);
    EXPECT_EQ(Bar().value(), VListThumbRange);
    // Distant jumps must not step through the items between.
    EXPECT_LT(asked, 100);

    const std::vector<VListKey> last = Shown();
    dropped.clear();
    ListBox_Clear(list);
    // Clearing lets go of the keys still held, in their order on the screen, and makes the list an
    // ordinary one again.
    EXPECT_EQ(dropped, last);
    EXPECT_EQ(ListBox_Add(list, u"ordinary again"), 0);
}

TEST_P(KeyedListTest, ShowsAStretchOfItsItemsWhateverHappens) {
    MakeList(40);
    std::mt19937 random(3);
    const auto pick = [&](int count) { return static_cast<int>(random() % count); };
    // The model's selection. It changes with keys and clicks, or when its item is removed, but not
    // with scrolling or resizing.
    Key selected;
    for (int step = 0; step < 4000; ++step) {
        SCOPED_TRACE(step);
        const std::vector<VListKey> before = Shown();
        const int top = before.empty() ? 0 : PlaceOf(before.front()), page = std::max(Room() - 1, 1);
        const int last = std::max(Count() - 1, 0), row = ListBox_GetSel(list);
        // Where a key leads from the selection, kept within the items. With nothing selected,
        // arrows and page keys pick the top row instead.
        const auto moved = [&](int by) {
            return At(selected ? std::clamp(PlaceOf(selected) + by, 0, last) : top);
        };
        std::optional<int> new_top;
        bool must_show = false;
        dropped.clear();
        switch (pick(8)) {
            case 0:
            case 1: {
                // Targets are worked out before the key is pressed. Page keys first go to the edge
                // of the view and only from there a page on: with room for 5 and row 1 selected,
                // Page Down moves 5 - 1 - 1 = 3 rows, to row 4. A selection out of sight moves by
                // a page.
                const std::pair<int, Key> keys[] = {
                    {VK_UP, moved(-1)},
                    {VK_DOWN, moved(1)},
                    {VK_HOME, At(0)},
                    {VK_END, At(last)},
                    {VK_PRIOR, moved(row > 0 ? -row : -page)},
                    {VK_NEXT, moved(row >= 0 && row < Room() - 1 ? Room() - 1 - row : page)}};
                const auto [key, target] = keys[pick(6)];
                Press(list, key);
                selected = target;
                must_show = true;
                break;
            }
            case 2: {
                const std::pair<int, int> codes[] = {
                    {SB_LINEUP, -1}, {SB_LINEDOWN, 1}, {SB_PAGEUP, -page}, {SB_PAGEDOWN, page}};
                const auto [code, rows] = codes[pick(4)];
                Window_SendMessage(list, WM_VSCROLL, code);
                new_top = top + rows;
                break;
            }
            case 3: {
                const int thumb = pick(VListThumbRange + 1);
                DragThumb(thumb);
                new_top = thumb * Count() / VListThumbRange;
                break;
            }
            case 4:
                Window_Resize(list, 120, 10 + pick(200));
                new_top = top;
                break;
            case 5:
                // Few items may leave part of the window empty, and a click there is left out.
                if (const int clicked = pick(Room()); clicked < std::ssize(before)) {
                    Click(list, 5, clicked * RowHeight() + 1);
                    selected = before[clicked];
                }
                break;
            default:  // now the list grows, now it runs empty
                // Steps 0 to 699 insert in one of four cases and otherwise remove, the next 700
                // insert in three of four, and so on. So the list runs empty and fills again.
                if (pick(4) < (step / 700 % 2 ? 3 : 1)) {
                    const VListKey key = pick(40'000);
                    // Keys are unique, and inserting at PlaceOf keeps them sorted, as the binary
                    // searches need.
                    if (At(PlaceOf(key)) != key) items.insert(items.begin() + PlaceOf(key), key);
                } else if (!items.empty()) {
                    const int gone = pick(Count());
                    if (selected == items[gone]) selected.reset();
                    items.erase(items.begin() + gone);
                }
                VList_Refresh(list);
                // The view holds on to its first key and not to its place: an insertion above
                // moves the place by one. If that key is gone, the new top is left unchecked.
                if (!before.empty() && At(PlaceOf(before.front())) == before.front())
                    new_top = PlaceOf(before.front());
        }

        const std::vector<VListKey> shown = Shown();
        ASSERT_EQ(std::ssize(shown), std::min(Room(), Count()));
        const int first = shown.empty() ? 0 : PlaceOf(shown.front());
        ASSERT_TRUE(std::equal(shown.begin(), shown.end(), items.begin() + first));
        if (new_top) {
            // The view never leaves room unused while there are items to fill it: with 40 items
            // and room for 8, a wanted top of 35 becomes 32.
            ASSERT_EQ(first, std::clamp(*new_top, 0, std::max(Count() - Room(), 0)));
        }
        ASSERT_EQ(VList_GetSelectedKey(list), selected);
        const bool shows = selected && std::ranges::binary_search(shown, *selected);
        ASSERT_TRUE(shows || !must_show || items.empty());
        ASSERT_EQ(ListBox_GetSel(list), shows ? PlaceOf(selected) - first : -1);
        std::vector<VListKey> gone;
        // Both stretches are in key order, as set_difference needs. Keys that left the view must
        // be reported once each and in that order, and no others.
        std::ranges::set_difference(before, shown, std::back_inserter(gone));
        ASSERT_EQ(dropped, gone);
    }
}

INSTANTIATE_TEST_SUITE_P(WithAndWithoutCount, KeyedListTest, testing::Bool());

}  // namespace
