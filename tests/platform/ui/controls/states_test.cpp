// What a control looks like depends on its state alone, not on how it came to it; and its states can be told
// apart.

#include <QAbstractScrollArea>
#include <QImage>
#include <QScrollBar>
#include <algorithm>

#include "platform/ui/control_fixture.h"
#include "platform/ui/internal/widget.h"
#include "texts/labels.h"

namespace {

// Turns controls into pictures, so that two states can be compared pixel by pixel.
class ControlStates : public ControlTest {
  protected:
    QImage Look(Window control) {
        Serve();
        auto* widget = Widget_As<QWidget>(control);
        widget->grab();  // a new palette needs another look
        // One fixed format for all pictures, so that == compares colours and not ways of storing
        // them.
        return widget->grab().toImage().convertToFormat(QImage::Format_RGB32);
    }
    // Each control is alone in the window, at the same place.
    QImage LookOf(const std::string& class_name, unsigned style,
                  const std::function<void(Window)>& change = {}, std::u16string_view text = u"Anna") {
        const Window control = Make(class_name, style, text);
        // An empty function stands for a control that is left as it was made.
        if (change) change(control);
        const QImage look = Look(control);
        // The picture is a copy and outlives the control. Destroying the control here clears the
        // place for the next one.
        Window_Destroy(control);
        return look;
    }
};

// Several cases below arrive at these seven rows by other ways, so their order matters there.
void AddRows(Window list) {
    for (const auto row : {u"Anna", u"Bert", u"Carl", u"Dora", u"Emil", u"Fritz", u"Gerda"})
        ListBox_Add(list, row);
}
void AddEntries(Window combo) {
    for (const auto entry : {u"Born", u"Buried"}) Combo_Add(combo, entry);
}

// Each case makes a control twice: with "style" and then "change", and with "made" and then
// "changed". Both ways lead to the same state, so the two pictures must be equal to the last
// pixel.
TEST_F(ControlStates, LookTheSameHoweverTheyCameAbout) {
    using Change = std::function<void(Window)>;
    // The inner function runs long after this one has returned, so it takes its values by copy.
    // The view it keeps is good because the texts passed here are literals.
    const auto text = [](std::u16string_view to) { return [=](Window w) { Window_SetText(w, to); }; };
    const auto enable = [](bool on) { return [=](Window w) { Window_Enable(w, on); }; };
    const auto style = [](unsigned to) {
        return [=](Window w) { Window_SendMessage(w, BM_SETSTYLE, to, 1); };
    };
    // Ends at 120 x 90, the size that the control on the other side has from the beginning. With
    // another last size the pictures would differ for that reason alone.
    const auto away_and_back = [](Window w) {
        Window_Hide(w);
        Window_Resize(w, 60, 40);
        Window_Show(w);
        Window_Resize(w, 120, 90);
    };
    const auto in_large = [](Window w) {
        // As in Windows fonts, a negative height means the height of the letters without the extra
        // space of the line.
        const Font font = Font32_Create({.height = -30, .face = u"Arial"});
        Window_SendMessage(w, WM_SETFONT, reinterpret_cast<WParam>(font), 1);
    };
    // The comma keeps the order: the first change is finished before the second begins. The cases
    // with large letters need this, as they compare setting the font before and after the text or
    // rows.
    const auto both = [](Change first, Change second) { return [=](Window w) { first(w), second(w); }; };
    const auto first_chosen = [](Window w) { AddRows(w), ListBox_SetSel(w, 0); };
    const std::string flexible = Label(Name::FlexTextClass), beside = Label(Name::TextCheckClass);
    const unsigned rows = LBS_NOTIFY | WS_VSCROLL | WS_BORDER;
    const struct {
        const char* what;
        std::string class_name;
        unsigned style;
        Change change;
        unsigned made;  // with this style from the beginning
        Change changed;
        const char16_t* text = u"Anna";
    } cases[] = {
        {"text of a field", "EDIT", 0, text(u"Anna"), 0, {}},
        {"text of a note", "EDIT", ES_MULTILINE, both(text(u"x\r\ny"), text(u"Anna")), ES_MULTILINE, {}},
        {"text of a button", "BUTTON", 0, both(text(u"Stop"), text(u"Anna")), 0, {}},
        {"text of a box", "BUTTON", BS_GROUPBOX, both(text(u"Names"), text(u"Anna")), BS_GROUPBOX, {}},
        {"text", "STATIC", 0, both(text(u"Names and dates"), text(u"Anna")), 0, {}},
        {"wrapping text", flexible, 0, both(text(u"Names & dates"), text(u"Anna")), 0, {}},
        {"field off", "EDIT", WS_DISABLED, {}, 0, enable(false)},
        {"button off", "BUTTON", WS_DISABLED, {}, 0, enable(false)},
        {"switch off", "BUTTON", BS_AUTOCHECKBOX | WS_DISABLED, {}, BS_AUTOCHECKBOX, enable(false)},
        {"text off", "STATIC", WS_DISABLED, {}, 0, enable(false)},
        {"list off", "LISTBOX", WS_DISABLED, AddRows, 0, both(AddRows, enable(false))},
        {"choice off", "COMBOBOX", CBS_DROPDOWNLIST | WS_DISABLED, {}, CBS_DROPDOWNLIST, enable(false)},
        {"field off and on", "EDIT", 0, both(enable(false), enable(true)), 0, {}},
        {"button off and on", "BUTTON", 0, both(enable(false), enable(true)), 0, {}},
        {"box off and on", "BUTTON", BS_GROUPBOX, both(enable(false), enable(true)), BS_GROUPBOX, {}},
        {"button for Enter", "BUTTON", 0, style(BS_DEFPUSHBUTTON), BS_DEFPUSHBUTTON, {}},
        {"no button for Enter", "BUTTON", BS_DEFPUSHBUTTON, style(BS_PUSHBUTTON), 0, {}},
        {"read-only field", "EDIT", 0, [](Window w) { Edit_SetReadOnly(w, true); }, ES_READONLY, {}},
        {"field to write in", "EDIT", ES_READONLY, [](Window w) { Edit_SetReadOnly(w, false); }, 0, {}},
        {"rows that were put in", "LISTBOX", rows,
         [](Window w) {
             // Each row goes in at the top and pushes the others down, so the reversed order ends
             // as Anna to Gerda.
             for (const auto row : {u"Gerda", u"Fritz", u"Emil", u"Dora", u"Carl", u"Bert", u"Anna"})
                 ListBox_Insert(w, 0, row);
         },
         rows, AddRows},
        {"rows without those that went", "LISTBOX", rows,
         [](Window w) {
             // After these steps the list is Zoe, Anna, Bert, Yvonne, Carl and so on, with Yvonne
             // chosen. Taking out row 3 removes her and the choice with her, and row 0 is then
             // Zoe, which leaves the seven rows with none chosen.
             ListBox_Add(w, u"Zoe");
             AddRows(w);
             ListBox_Insert(w, 3, u"Yvonne");
             ListBox_SetSel(w, 3);
             ListBox_Delete(w, 3);
             ListBox_Delete(w, 0);
         },
         rows, AddRows},
        {"rows anew", "LISTBOX", rows,
         [&](Window w) {
             // Four times seven rows make 28, and choosing row 20 may scroll the list. Clearing it
             // must forget both the choice and the scrolling, or the new rows would look
             // different.
             for (int i = 0; i < 4; ++i) AddRows(w);
             ListBox_SetSel(w, 20);
             ListBox_Clear(w);
             first_chosen(w);
         },
         rows, first_chosen},
        {"rows looked through", "LISTBOX", rows,
         [](Window w) {
             AddRows(w);
             // Scrolls down by three rows and back again; neither the rows nor the scroll bar may
             // keep a trace of it.
             Window_SendMessage(w, LB_SETTOPINDEX, 3);
             Window_SendMessage(w, LB_SETTOPINDEX, 0);
         },
         rows, AddRows},
        {"no entry chosen any more", "COMBOBOX", CBS_DROPDOWNLIST,
         [](Window w) {
             AddEntries(w);
             Combo_SetSel(w, 1);
             // Choosing -1 takes the choice away, so the closed list must look as if nothing had
             // ever been chosen.
             Combo_SetSel(w, -1);
         },
         CBS_DROPDOWNLIST, AddEntries},
        {"entries anew", "COMBOBOX", CBS_DROPDOWN,
         [](Window w) {
             AddEntries(w);
             // The chosen entry shows in the field of the box too. Clearing has to remove it from
             // there and not only from the list.
             Combo_SetSel(w, 1);
             Combo_Clear(w);
             AddEntries(w);
         },
         CBS_DROPDOWN, AddEntries},
        {"field away and back", "EDIT", WS_BORDER, away_and_back, WS_BORDER, {}},
        {"list away and back", "LISTBOX", rows, both(AddRows, away_and_back), rows, AddRows},
        {"box away and back", "BUTTON", BS_GROUPBOX, away_and_back, BS_GROUPBOX, {}},
        {"wrapping text away and back", flexible, 0, away_and_back, 0, {}, u"Born in Bonn, buried in Berlin"},
        {"list in large letters", "LISTBOX", rows, both(in_large, AddRows), rows, both(AddRows, in_large)},
        {"field in large letters", "EDIT", 0, both(in_large, text(u"Anna")), 0, in_large},
        {"text beside a box",
         beside,
         BS_AUTOCHECKBOX,
         both(text(u"Names"), text(u"Anna")),
         BS_AUTOCHECKBOX,
         {}},
    };
    // Both pictures are taken one after the other in the same window, so a difference can only
    // come from the way the state was reached.
    for (const auto& c : cases)
        EXPECT_TRUE(LookOf(c.class_name, c.style, c.change, c.text) ==
                    LookOf(c.class_name, c.made, c.changed, c.text))
            << c.what;
}

// The reverse of the test before: within a case, no two states may give the same picture, or a
// user couldn't tell them apart.
TEST_F(ControlStates, CanBeToldApart) {
    const auto check = [](int state) { return [=](Window w) { Button_SetCheck(w, state); }; };
    const auto focus = [](Window w) { Focus_Set(w); };
    // Shows the button pressed without clicking it, so that the picture is taken while it is down.
    const auto pressed = [](Window w) { Window_SendMessage(w, BM_SETSTATE, 1); };
    const auto choose = [](int row) {
        return [=](Window w) {
            AddRows(w);
            ListBox_SetSel(w, row);
        };
    };
    const auto pick = [](int entry) {
        return [=](Window w) {
            AddEntries(w);
            Combo_SetSel(w, entry);
        };
    };
    const unsigned field = WS_BORDER, rows = WS_BORDER | WS_VSCROLL;
    const struct {
        const char* what;
        std::string class_name;
        unsigned style;
        // An empty entry is the control as it was made; in a case with several entries each is
        // compared with all the others.
        std::vector<std::function<void(Window)>> states;
    } cases[] = {
        {"switch", "BUTTON", BS_AUTOCHECKBOX, {{}, check(1)}},
        {"switch of three", "BUTTON", BS_AUTO3STATE, {{}, check(1), check(2)}},
        {"one of several", "BUTTON", BS_AUTORADIOBUTTON, {{}, check(1)}},
        {"switch beside its text", Label(Name::TextCheckClass), BS_AUTOCHECKBOX, {{}, check(1)}},
        {"button", "BUTTON", BS_PUSHBUTTON, {{}, pressed}},
        {"field", "EDIT", field, {{}, focus, [](Window w) { Focus_Set(w), Edit_SelectAll(w); }}},
        {"note", "EDIT", field | ES_MULTILINE, {{}, focus}},
        {"list", "LISTBOX", rows, {AddRows, choose(0), choose(2)}},
        {"list with the focus", "LISTBOX", rows, {choose(1), [&](Window w) { choose(1)(w), Focus_Set(w); }}},
        {"choice", "COMBOBOX", CBS_DROPDOWNLIST, {AddEntries, pick(0), pick(1)}},
        {"field with a list", "COMBOBOX", CBS_DROPDOWN, {AddEntries, pick(0), pick(1)}},
    };
    for (const auto& c : cases) {
        std::vector<QImage> looks;
        for (const auto& state : c.states) {
            // Puts the focus back on the window, so that a control has it only if its state asks
            // for it.
            Focus_Set(owner);
            looks.push_back(LookOf(c.class_name, c.style, state));
        }
        // Takes each pair once: three pictures give the pairs 1-0, 2-0 and 2-1.
        for (std::size_t i = 0; i < looks.size(); ++i)
            for (std::size_t j = 0; j < i; ++j) EXPECT_FALSE(looks[i] == looks[j]) << c.what << i << j;
    }
}

// A bar needs both the style that allows it and a text that is too long for the field. The style
// also decides on wrapping: without WS_HSCROLL or ES_AUTOHSCROLL long lines are wrapped, so they
// never need a bar across.
TEST_F(ControlStates, LongNotesAndListsHaveTheBarsThatTheyNeed) {
    const std::u16string words = u"many words that need more than the width of a line";
    const std::u16string lines = u"1\r\n2\r\n3\r\n4\r\n5\r\n6\r\n7\r\n8\r\n9";
    const unsigned both = WS_VSCROLL | WS_HSCROLL;
    const struct {
        const char* what;
        unsigned style;
        std::u16string text;
        // Whether the bar at the side is seen, whether the one at the bottom is, and whether lines
        // are wrapped.
        bool down, across, wraps;
    } cases[] = {
        {"short, with both", both, u"short", false, false, false},
        {"high, with both", both, lines, true, false, false},
        {"wide, with both", both, words, false, true, false},
        {"high, without", 0, lines, false, false, false},
        {"wide, wrapped", WS_VSCROLL, words, false, false, true},
        {"wide, neither wrapped nor scrolled", ES_AUTOHSCROLL, words, false, false, false},
    };
    for (const auto& c : cases) {
        const Window note = Make("EDIT", ES_MULTILINE | c.style, c.text);
        Serve();
        const auto& area = *Widget_As<QAbstractScrollArea>(note);
        EXPECT_EQ(area.verticalScrollBar()->isVisible(), c.down) << c.what;
        EXPECT_EQ(area.horizontalScrollBar()->isVisible(), c.across) << c.what;
        // Counts the line ends and adds one: 9 for the high text, 1 for the wide one.
        // EM_GETLINECOUNT counts wrapped lines as well, so a higher number means that a line was
        // wrapped.
        const int typed = static_cast<int>(std::ranges::count(c.text, u'\n')) + 1;
        EXPECT_EQ(Window_SendMessage(note, EM_GETLINECOUNT) > typed, c.wraps) << c.what;
        Window_Destroy(note);
    }
}

// The caption stands in the line, which leaves a gap for it.
TEST_F(ControlStates, AGroupHasALineRoundItAndItsCaptionInIt) {
    for (const bool captioned : {true, false}) {
        const QImage look = LookOf("BUTTON", BS_GROUPBOX, {}, captioned ? u"III" : u"");
        // A point well inside the frame, where nothing is drawn; its colour is taken as the empty
        // ground.
        const QRgb ground = look.pixel(60, 60);
        const auto lines_across = [&](int x) {  // the rows in which a column isn't empty
            std::vector<int> rows;
            for (int y = 0; y < look.height(); ++y)
                if (look.pixel(x, y) != ground) rows.push_back(y);
            return rows;
        };
        // Column 80 lies to the right of the short caption, so it crosses just the upper and the
        // lower line of the frame.
        const std::vector<int> frame = lines_across(80);
        ASSERT_EQ(frame.size(), 2u);
        // The upper line lies between rows 5 and 15, because the caption is centred on it and
        // needs room above. The lower line is the last row of the 90.
        EXPECT_GT(frame[0], 4);
        EXPECT_LT(frame[0], 16);
        EXPECT_EQ(frame[1], 89);
        // At the left edge the first drawn point is below the upper line, which shows that the
        // corner is rounded.
        EXPECT_EQ(lines_across(0).front() > frame[0], true) << "from the line on, round the corner";
        for (const int x : {0, 119}) EXPECT_NE(look.pixel(x, 50), ground) << x;
        // One column further in is empty again on both sides, so the line is one pixel thick.
        for (const int x : {1, 118}) EXPECT_EQ(look.pixel(x, 50), ground) << x;
        // With a caption the upper line is interrupted here and only the lower one is met; without
        // a caption both are.
        EXPECT_EQ(lines_across(7).size(), captioned ? 1u : 2u) << "a gap before the caption";
        int inked = 0;
        // The frame alone gives two drawn rows in a column, while the upright strokes of "III"
        // give more than three. More than two such columns mean that the caption is there.
        for (int x = 9; x < 30; ++x) inked += lines_across(x).size() > 3;
        EXPECT_EQ(inked > 2, captioned);
    }
}

}  // namespace
