// What each step of a script does. tools/README.md tells the same to those who write scripts.

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QLineEdit>
#include <QMenuBar>
#include <QMessageBox>
#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <iostream>
#include <iterator>
#include <stdexcept>

#include "driver/driver.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "texts/platform.h"

namespace {

using Actions = std::vector<DriverAction>;

// Takes off one pair of quotes and keeps the blanks within it. The test of the size leaves a
// single quote mark as it is, since it would count as both the first and the last.
QString Unquoted(const QString& text) {
    const QString plain = text.trimmed();
    return plain.size() >= 2 && plain.startsWith(u'"') && plain.endsWith(u'"')
               ? plain.mid(1, plain.size() - 2)
               : plain;
}

// "NAME rest", where a name is "in quotes", #id, or everything.
struct Named {
    QString name;
    QString rest;
};
// For "#101 = Husband" the name is #101 and the rest "= Husband". A text that begins with neither
// a quote nor # is a name as a whole, blanks included, and leaves no rest.
Named TakeName(const QString& text) {
    qsizetype end = text.size();
    if (text.startsWith(u'"'))
        end = text.indexOf(u'"', 1) + 1;
    else if (text.startsWith(u'#'))
        end = text.indexOf(u' ');
    // A quote that is never closed gives -1 + 1 = 0, and an id with nothing after it gives -1:
    // both then take the whole text.
    if (end <= 0) end = text.size();
    return {Unquoted(text.left(end)), text.mid(end).trimmed()};
}

// NotYet stands for what the screen doesn't show at the moment, while a script that is written
// wrongly gets a runtime_error. Keep the two apart: WithoutFail forgives the first and lets the
// second through.
Thing MustFind(const QString& name) {
    const std::optional<Thing> thing = Driver_Find(name);
    if (!thing) throw NotYet{"expected here: " + name.toStdString()};
    return *thing;
}

// A thing may be grey by itself, like an entry in a menu that is enabled. Otherwise its platform
// window decides, or the Qt widget where there is none.
bool IsGrey(const Thing& thing) {
    return thing.grey || (thing.window ? !Window_IsEnabled(thing.window) : !thing.widget->isEnabled());
}

// PlaceOf calls this while the step is being understood, so a bad place is reported before
// anything is clicked. A part that is no number reads as 0.
QPoint PointIn(const QString& text) {
    const QStringList parts = text.split(u',');
    if (parts.size() != 2) throw std::runtime_error("a place is written x,y");
    return {parts[0].trimmed().toInt(), parts[1].trimmed().toInt()};
}

// A thing, or "thing at x,y" counted from its upper left corner.
std::function<QPoint()> PlaceOf(const QString& text) {
    // The text is taken apart now, but the thing is looked up when the returned function is
    // called, as an earlier step may have to bring it up first. An "at" is seen after a quoted
    // name or an #id; in Map at 3,4 without quotes all of it is the name.
    const auto [name, rest] = TakeName(text);
    if (!rest.startsWith("at ")) {
        // A rest that doesn't begin with "at" belongs to the name, so the whole text is looked
        // for.
        const QString all = rest.isEmpty() ? name : Unquoted(text);
        return [all] {
            const Thing thing = MustFind(all);
            if (IsGrey(thing)) throw NotYet{all.toStdString() + " is disabled"};
            return thing.screen;
        };
    }
    // The point counts from the corner of the widget that holds the thing. Unlike above, a grey
    // thing is accepted here.
    return [name = name, at = PointIn(rest.mid(3))] { return MustFind(name).widget->mapToGlobal(at); };
}

// Part of a shown text is enough, and upper and lower case matter. The shown texts lose their &,
// so Open is found in &Open, but a wanted text with an & in it is not found.
bool SomethingSays(const QString& text) {
    const std::vector<QString> texts = Driver_Texts();
    return std::any_of(texts.begin(), texts.end(),
                       [&](const QString& t) { return QString(t).remove(u'&').contains(text); });
}

Actions ClickStep(Click kind, const QString& text) { return Driver_Click(kind, PlaceOf(text)); }

// menu File > Open
Actions MenuStep(const QString& path) {
    Actions actions;
    QString above;  // the menu that is open
    for (const QString& part : path.split(u'>')) {
        const QString name = part.trimmed();
        // Both captures are copies, because above and name change or end with the loop while the
        // action waits. The entry is looked for first; Driver_WatchMenu is then called for all
        // parts but the first, before which this step has opened no menu.
        const auto place = [above, find = PlaceOf(name)] {
            const QPoint found = find();
            if (!above.isEmpty()) Driver_WatchMenu();
            return found;
        };
        std::ranges::move(Driver_Click(Click::Left, place), std::back_inserter(actions));
        above = name;
    }
    return actions;
}

Actions KeyStep(const QString& text) {
    Actions actions;
    const QStringList parts = text.split(u' ', Qt::SkipEmptyParts);
    if (parts.isEmpty()) throw std::runtime_error("which key?");
    // "Down 3" presses three times, and without a number it is once. Driver_Key is asked anew each
    // time because its actions are moved away.
    for (int times = parts.size() > 1 ? parts[1].toInt() : 1; times > 0; --times)
        for (DriverAction& action : Driver_Key(parts[0].toStdString())) actions.push_back(std::move(action));
    return actions;
}

// grey File > Print: the item, or a menu on the way to it, can't be chosen. grey OK: a control can't.
Actions GreyStep(const QString& path) {
    // Goes down the path one level at a time, as a menu's entries can be looked at when it is
    // open. For File > Print, if File isn't grey, it queues the click on File and then this same
    // step for Print.
    return {[path] {
        const qsizetype end = path.indexOf(u'>');
        const QString name = Unquoted(path.left(end < 0 ? path.size() : end));
        // Grey at any level settles it, for what lies below can't be reached. The menus opened on
        // the way are closed, so that the next step finds the window free.
        if (IsGrey(MustFind(name))) {
            while (QWidget* popup = QApplication::activePopupWidget()) popup->close();
            return;
        }
        if (end < 0) throw NotYet{name.toStdString() + " should be grey"};
        Actions rest = MenuStep(name);
        // GreyStep returns exactly one action, so front() is the whole of it.
        rest.push_back(GreyStep(path.mid(end + 1)).front());
        Driver_DoNext(std::move(rest));
    }};
}

// Where the row is on the screen; none for rows that the list has no texts of.
std::optional<QPoint> RowInSight(Window list, const QString& entry) {
    // Another class of list, or a text that isn't found, leaves -1, and the caller then looks for
    // the row among the things on the screen.
    const int row = Window_ClassName(list) == Label(Name::ListBoxClass)
                        ? ListBox_FindExact(list, entry.toStdU16String())
                        : -1;
    if (row < 0) return {};
    Rect place;
    // Each call reads the rectangle afresh into place. The second call below is therefore needed
    // even after the list was rolled: the point that is returned comes from what it wrote. A row
    // from 40 to 56 is tested, and clicked, at height 48.
    const auto in_sight = [&] {
        Window_SendMessage(list, LB_GETITEMRECT, row, AsParam(&place));
        return Window_ClientRect(list).contains({place.left + 5, (place.top + place.bottom) / 2});
    };
    if (!in_sight()) Window_SendMessage(list, LB_SETTOPINDEX, row);
    if (!in_sight()) throw NotYet{"a row in sight: " + entry.toStdString()};
    const Point at = Window_ToScreen(list, {place.left + 5, (place.top + place.bottom) / 2});
    return QPoint(at.x, at.y);
}

// choose #100 "text": a row of a list, an entry of a combo box, by mouse and keys.
Actions ChooseStep(const QString& text) {
    const auto [name, rest] = TakeName(text);
    const QString entry = Unquoted(rest);
    return {[name = name, entry] {
        const Window control = MustFind(name).window;
        if (!control) throw NotYet{name.toStdString() + " is no list"};
        const int count = static_cast<int>(Window_SendMessage(control, CB_GETCOUNT));
        // An item height above 0 in answer to a combo box message is what tells a combo box from a
        // list here.
        const bool combo = Window_SendMessage(control, CB_GETITEMHEIGHT) > 0;
        if (!combo) {
            // The row is sought inside the place function, when the click is due, because rolling
            // the list changes where it is.
            Driver_DoNext(Driver_Click(Click::Left, [entry, control] {
                if (const std::optional<QPoint> row = RowInSight(control, entry)) return *row;
                const Thing row = MustFind(entry);
                // Not in sight yet: roll the list.
                const QPoint at = row.widget->mapFromGlobal(row.screen);
                if (row.widget->rect().contains(at)) return row.screen;
                // One notch up if the row lies above the widget, otherwise one down. The throw
                // keeps the click from landing on a point outside the widget, and another try
                // starts from the new position.
                Driver_Wheel(row.widget->mapToGlobal(row.widget->rect().center()), at.y() < 0 ? 1 : -1);
                throw NotYet{"a row in sight: " + entry.toStdString()};
            }));
            return;
        }
        int row = 0;
        const unsigned style = Window_Style(control);
        // An owner-drawn combo box without CBS_HASSTRINGS keeps values of the program instead of
        // texts, so CB_GETLBTEXT would not deliver a string.
        if (style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE) && !(style & CBS_HASSTRINGS))
            throw NotYet{name.toStdString() + " has no texts"};
        // The index lives on after the loop: it is the number of Down keys below, and if it equals
        // count nothing matched. Of equal texts the first is taken.
        for (std::u16string shown; row < count; ++row) {
            Window_SendMessage(control, CB_GETLBTEXT, row, AsParam(&shown));
            if (QString::fromStdU16String(shown) == entry) break;
        }
        if (row == count) throw NotYet{"an entry called " + entry.toStdString()};
        // The click goes 10 from the right edge, where the arrow is, since in a box that can be
        // edited the rest is a text field.
        Actions keys = Driver_Click(Click::Left, [control] {
            const WindowRecord* record = Window_Record(control);
            return record->widget->mapToGlobal(
                QPoint(record->widget->width() - 10, record->widget->height() / 2));
        });
        const auto press = [&](const char* key, int times) {
            for (; times > 0; --times)
                for (DriverAction& action : Driver_Key(key)) keys.push_back(std::move(action));
        };
        // Home makes the count independent of the entry that was chosen before. For row 3 the keys
        // are Home, three times Down, and Enter.
        press("Home", 1);
        press("Down", row);
        press("Enter", 1);
        Driver_DoNext(std::move(keys));
    }};
}

// file PATH: types it into the open file dialog.
Actions FileStep(const QString& path) {
    return {[path] {
        QWidget* dialog = QApplication::activeModalWidget();
        // This is the name that Qt's own file dialog gives its field. A dialog of the desktop has
        // no such child, and the step then ends in NotYet.
        auto* edit = dialog ? dialog->findChild<QLineEdit*>("fileNameEdit") : nullptr;
        if (!edit) throw NotYet{"a file dialog"};
        edit->setFocus();
        // Selects the name that is already there, so that the typed path replaces it.
        Actions keys = Driver_Key("Ctrl+A");
        for (DriverAction& action : Driver_Type(path)) keys.push_back(std::move(action));
        // Whether names are proposed can be seen after the typing, so the test is an action of its
        // own. Esc is sent if a popup is open; without one it would close the dialog itself.
        keys.push_back([] {  // away with the names it proposes
            if (QApplication::activePopupWidget()) Driver_DoNext(Driver_Key("Esc"));
        });
        for (DriverAction& action : Driver_Key("Enter")) keys.push_back(std::move(action));
        Driver_DoNext(std::move(keys));
    }};
}

// expect TEXT; expect not TEXT; expect #101 = TEXT
Actions ExpectStep(const QString& text) {
    // This form is tested first, so a text that itself begins with "not " has to be put in quotes.
    if (text.startsWith("not ")) {
        return {[unwanted = Unquoted(text.mid(4))] {
            if (SomethingSays(unwanted)) throw NotYet{"not expected here: " + unwanted.toStdString()};
        }};
    }
    const auto [name, rest] = TakeName(text);
    // TakeName leaves a rest after a quoted name or an #id. Without either, "a = b" is looked for
    // as one text. The value has to match in full here, while the other forms are content with a
    // part.
    if (rest.startsWith(u'=')) {
        return {[name = name, wanted = Unquoted(rest.mid(1))] {
            const Thing thing = MustFind(name);
            const QString value =
                thing.window ? QString::fromStdU16String(Window_GetText(thing.window)) : thing.text;
            if (value != wanted)
                throw NotYet{name.toStdString() + " should be \"" + wanted.toStdString() + "\" and is \"" +
                             value.toStdString() + "\""};
        }};
    }
    // For an #id it is enough that the thing is there, whatever it says and even if it is grey.
    return {[wanted = Unquoted(text)] {
        if (wanted.startsWith(u'#'))
            MustFind(wanted);
        else if (!SomethingSays(wanted))
            throw NotYet{"expected here: " + wanted.toStdString()};
    }};
}

// answer Yes: a button of an open dialog.
Actions AnswerStep(const QString& button) {
    // The dialog is asked for first, because a button of the same name in an ordinary window would
    // otherwise be clicked.
    return Driver_Click(Click::Left, [button = Unquoted(button)] {
        if (!QApplication::activeModalWidget())
            throw NotYet{"a question to answer with " + button.toStdString()};
        return PlaceOf(button)();
    });
}

// stop: a progress box, or the dialog that stands in its place while many pages are printed.
Actions StopStep(const QString&) {
    // Which label to look for is decided when the click is due: the program's own text for
    // stopping if a modal dialog is open, and Cancel if not.
    return Driver_Click(Click::Left, [] {
        const QString stop = QString::fromStdU16String(String_Load(Text::StopButton));
        return PlaceOf(QApplication::activeModalWidget() ? stop : QStringLiteral("Cancel"))();
    });
}

Actions DragStep(const QString& text) {
    // The last " to " divides, so the first name may contain one: drag "Back to top" to #5 starts
    // at "Back to top". The 4 below is the length of " to ".
    const qsizetype to = text.lastIndexOf(" to ");
    if (to < 0) throw std::runtime_error("drag THING to THING");
    return Driver_Drag(PlaceOf(text.left(to).trimmed()), PlaceOf(text.mid(to + 4).trimmed()));
}

// names: a screen reader can say what each control is. names #101 = Husband: and this is what it says.
Actions NamesStep(const QString& text) {
    if (!text.isEmpty()) {
        const auto [name, rest] = TakeName(text);
        // mid(1) drops the = that stands before the wanted name, which has to match in full.
        return {[name = name, wanted = Unquoted(rest.mid(1))] {
            const QString said = Driver_SpokenName(*MustFind(name).widget);
            if (said != wanted) throw NotYet{name.toStdString() + " is called " + said.toStdString()};
        }};
    }
    return {[] {
        // All controls are gathered before it throws, so that one message names every one of them.
        std::string all;
        for (const std::string& control : Driver_Unnamed()) all += "\n" + control;
        if (!all.empty()) throw NotYet{"names for screen readers:" + all};
    }};
}

// program away, program back: the user looks something up in another one.
Actions ProgramStep(const QString& where) {
    if (where != "away" && where != "back") throw std::runtime_error("program away, or program back");
    return {[away = where == "away"] {
        // Away and back are two actions that run at different times, and this static is what links
        // them: back activates the window that was active at the last away, so away has to come
        // first.
        static Window left = nullptr;
        if (away) left = Window_Active();
        Focus_Activate(away ? nullptr : Window_Record(left));
    }};
}

// leave: closes the program, and until it has ended reads each message box out and agrees to it.
void Leave() {
    // Queued before anything is closed or clicked, because close() and click() may bring up a
    // message box and not return until it is answered; the next round must already be waiting
    // then. It queues itself without a condition, so the end of the program is what stops it.
    Driver_DoNext({Leave});
    QWidget* const top = Driver_ActiveTop();
    auto* const box = qobject_cast<QMessageBox*>(top);
    if (!box) {
        if (top) top->close();
        return;
    }
    // endl writes the text out at once, as the click that follows may end the program.
    std::cout << "told: " << box->text().simplified().toStdString() << std::endl;
    // The first of these that the box has is clicked, in this order. A box with none of them is
    // closed.
    for (const auto button : {QMessageBox::Ok, QMessageBox::Retry, QMessageBox::Yes})
        if (QAbstractButton* const found = box->button(button)) return found->click();
    box->close();
}

enum Watched : bool { Looks, Acts };  // what he does may change the screen

// KindOf finds an entry by its word, understand turns the rest of the line into actions, and
// watched is what Driver_Acts reports. An entry that doesn't set it counts as Looks, so a new step
// that changes the screen has to say Acts.
struct StepKind {
    const char* word;
    Actions (*understand)(const QString& rest);
    Watched watched = Looks;
};
// The words must differ, since the first match wins. "point" keeps just the first action of a left
// click, so it depends on the order in which Driver_Click returns them.
constexpr StepKind Kinds[] = {
    {"menu", MenuStep, Acts},
    {"grey", GreyStep},
    {"restless", Driver_Restless},
    {"key", KeyStep, Acts},
    {"type", [](const QString& rest) { return Driver_Type(Unquoted(rest)); }, Acts},
    {"compose", [](const QString& rest) { return Actions{[=] { Driver_Compose(Unquoted(rest), {}); }}; },
     Acts},
    {"finish", [](const QString& rest) { return Actions{[=] { Driver_Compose({}, Unquoted(rest)); }}; },
     Acts},
    {"click", [](const QString& rest) { return ClickStep(Click::Left, rest); }, Acts},
    {"double", [](const QString& rest) { return ClickStep(Click::Double, rest); }, Acts},
    {"right", [](const QString& rest) { return ClickStep(Click::Right, rest); }, Acts},
    {"point", [](const QString& rest) { return Actions{ClickStep(Click::Left, rest).front()}; }, Acts},
    {"drag", DragStep, Acts},
    {"drop",
     [](const QString& rest) {
         // The last " on " divides, so a file name may contain one: "notes on May.txt on #5" drops
         // notes on May.txt onto #5.
         return Driver_Drop(rest.section(" on ", 0, -2), PlaceOf(rest.section(" on ", -1)));
     },
     Acts},
    {"copy", Driver_Copy, Acts},
    {"paste", Driver_Paste, Acts},
    {"choose", ChooseStep, Acts},
    {"file", [](const QString& rest) { return FileStep(Unquoted(rest)); }, Acts},
    {"answer", AnswerStep, Acts},
    {"expect", ExpectStep},
    {"names", NamesStep},
    {"looks", Driver_Looks},
    {"paper", Driver_Paper},
    {"dialogs", [](const QString&) { return Driver_Dialogs(); }},
    {"program", ProgramStep, Acts},
    {"stop", StopStep},
    {"close",
     [](const QString&) {
         return Actions{[] {
             if (QWidget* top = Driver_ActiveTop())
                 top->close();
             else
                 throw NotYet{"a window to close"};
         }};
     },
     Acts},
    {"leave", [](const QString&) { return Actions{Leave}; }},
    {"wheel",
     [](const QString& rest) {
         // Written as #100 -3. A name without quotes would swallow the number, and the count would
         // then read as 0.
         const auto [name, notches] = TakeName(rest);
         return Actions{
             [name = name, count = notches.toInt()] { Driver_Wheel(MustFind(name).screen, count); }};
     },
     Acts},
    {"tree", [](const QString&) { return Actions{[] { std::cout << Driver_Tree() << std::flush; }}; }},
    {"picture",
     [](const QString& rest) {
         // Each ~ in the path becomes the home folder, not just one at the start.
         const QString path = Unquoted(rest).replace('~', QDir::homePath());
         return Actions{[path = path.toStdString()] { Driver_SavePicture(path); }};
     }},
    {"run",
     [](const QString& rest) {
         // system() waits until the command has ended, and no window answers meanwhile. Any result
         // but 0 is a runtime_error and not NotYet.
         return Actions{[command = rest.toStdString()] {
             if (const int result = std::system(command.c_str()))
                 throw std::runtime_error("it ended with " + std::to_string(result));
         }};
     }},
    {"terminate", [](const QString&) { return Actions{[] { std::raise(SIGTERM); }}; }},
    {"desktop",
     [](const QString& rest) {
         if (rest != "dark" && rest != "light") throw std::runtime_error("a desktop is dark or light");
         return Actions{[dark = rest == "dark"] {
             const QColor window(dark ? 0x2A2E32 : 0xEFF0F1);
             // Qt works out the remaining colours, such as those of texts, from these two.
             QPalette palette(window, window);
             palette.setColor(QPalette::Base, QColor(dark ? 0x1B1E20 : 0xFFFFFF));
             // Has to follow the line above, which sets Base for all groups, the disabled one
             // included. Disabled fields then look like the window around them.
             palette.setColor(QPalette::Disabled, QPalette::Base, window);
             QApplication::setPalette(palette);
         }};
     },
     Acts},
    {"patience",
     [](const QString& rest) {
         // Takes effect as soon as the line is understood and leaves no action to run. Zero, a
         // negative number or a word that is no number becomes 1.
         Driver_SetPatience(std::max(1, rest.toInt()));
         return Actions{};
     }},
};

// The line must begin with the word itself: after a leading blank the word is empty and nothing is
// found. The pointer leads into the constant table, so it stays valid.
const StepKind* KindOf(const QString& line) {
    const QString word = line.section(u' ', 0, 0);
    const auto kind =
        std::find_if(std::begin(Kinds), std::end(Kinds), [&](const StepKind& k) { return word == k.word; });
    return kind == std::end(Kinds) ? nullptr : kind;
}

}  // namespace

// Finds the step and lets it build its actions. Mistakes in writing, such as an unknown word or a
// drag without " to ", are thrown here, before any action runs. The moves of the restless user
// that are written as steps come through here too.
std::vector<DriverAction> Driver_Understand(std::string_view line) {
    const QString text = QString::fromUtf8(line.data(), static_cast<qsizetype>(line.size()));
    const StepKind* const kind = KindOf(text);
    if (!kind) throw std::runtime_error("no such step");
    return kind->understand(text.section(u' ', 1).trimmed());
}

// An unknown word gives false and doesn't throw; Driver_Understand is what reports it.
bool Driver_Acts(const std::string& line) {
    const StepKind* const kind = KindOf(QString::fromStdString(line));
    return kind && kind->watched == Acts;
}
