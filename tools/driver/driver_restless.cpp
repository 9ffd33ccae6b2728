// The step "restless": a user who tries whatever he sees, in an order that a seed decides. Each move is
// written to standard error before it is made.

#include <QAbstractButton>
#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QMenu>
#include <QMenuBar>
#include <algorithm>
#include <iostream>
#include <map>
#include <memory>
#include <random>
#include <stdexcept>

#include "driver/driver.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/internal/windows.h"

namespace {

using Actions = std::vector<DriverAction>;

// Any gives every place in the list the same chance, so a key that stands here twice, such as Tab,
// Down or Ctrl+Z, comes up twice as often.
constexpr const char* kKeys[] = {
    "Tab",   "Tab",       "Shift+Tab", "Enter",  "Down",   "Down",     "Up",        "Left",
    "Right", "Home",      "End",       "PgDn",   "PgUp",   "Ctrl+End", "Ctrl+Home", "Space",
    "Del",   "Backspace", "Ctrl+A",    "Ctrl+Z", "Ctrl+Z", "Ctrl+C",   "Ctrl+X",    "Ctrl+V",
    "F2",    "F4",        "F5",        "F6",     "Ctrl+S", "Alt+Left", "Alt+Right", "Esc"};
// Any of these with any letter or function key.
constexpr const char* kHeld[] = {"", "Shift+", "Ctrl+", "Alt+", "Ctrl+Shift+", "Ctrl+Alt+"};
// AnyKey turns these into Esc, as MayTouch keeps the mouse off what begins with Exit: either would
// end the run before its moves are done.
constexpr const char* kEnds[] = {"Alt+F4", "Ctrl+Q"};  // the program
constexpr const char* kTexts[] = {"0",
                                  "1",
                                  "7",
                                  "99",
                                  "-3",
                                  "2.5",
                                  "a",
                                  "Smith",
                                  "Anna Maria Berg",
                                  "Łukasz 北京",
                                  "3 Mar 1850",
                                  "abt 1900",
                                  "Boston, Massachusetts",
                                  "%s {\\b &",
                                  "=",
                                  ">1800",
                                  "99999999999",
                                  "A line that is longer than most fields are wide, and than some can hold: "
                                  "0123456789 0123456789 0123456789 0123456789 0123456789 0123456789"};
// What the program says when it has lost its way: no user can bring these about in a sound file.
constexpr int kOwnFaults[] = {1,   210, 211, 409, 410, 412, 508, 518, 519, 521, 522,
                              523, 524, 529, 537, 538, 609, 614, 702, 703, 707};

// NextMove looks at the screen and returns one move as actions that run later. What the mouse
// moves keep is points on the screen, not widgets, which may be gone by then.
class RestlessUser {
  public:
    explicit RestlessUser(unsigned seed) : random_(seed) {}

    // A file dialog and a menu have moves of their own; elsewhere the dice choose. What is thrown
    // in here, NotYet or the error of LookForFaults, reaches the caller, since WithoutFail wraps
    // the returned actions and not this search for them.
    Actions NextMove() {
        QWidget* top = Driver_ActiveTop();
        if (!top) throw NotYet{"a window"};
        LookForFaults();
        Tell(*top);
        if (qobject_cast<QFileDialog*>(top)) return ChooseFile();
        std::vector<Thing> things = Driver_Things(*top);
        std::erase_if(things, [&](const Thing& thing) { return !MayTouch(thing, *top); });
        if (qobject_cast<QMenu*>(top))
            return things.empty() || Below(20) == 0 ? Press("Esc") : Touch(Curious(things), Click::Left);

        // Many moves lead on: into a menu, or out of a dialog.
        const bool in_dialog = QApplication::activeModalWidget();
        // In a dialog these are its plain buttons; check boxes and radio buttons are checkable and
        // lead nowhere. Elsewhere they are the entries of a menu bar.
        std::vector<Thing> ways = things;
        std::erase_if(ways, [&](const Thing& thing) {
            return in_dialog ? !qobject_cast<QAbstractButton*>(thing.widget) ||
                                   qobject_cast<QAbstractButton*>(thing.widget)->isCheckable()
                             : !qobject_cast<QMenuBar*>(thing.widget);
        });
        // One draw from 0 to 99 decides, and each limit goes on where the last one ended. In a
        // dialog with ways out, 0 to 24 takes one, 25 to 49 presses a key, 50 to 59 types, 60 to
        // 79 clicks, and so on up to 95 to 99, which drags. Without ways, 0 to 49 are all keys.
        const unsigned luck = Below(100);
        if (luck < (in_dialog ? 25 : 35) && !ways.empty()) return Touch(Curious(ways), Click::Left);
        // This must stay ahead of the lines with AnyPlace, which can't draw from an empty list.
        if (luck < 50 || things.empty()) return Press(AnyKey());
        if (luck < 60) return Say("type", Any(kTexts));
        if (luck < 80) return Touch(AnyPlace(things), Click::Left);
        if (luck < 86) return Touch(AnyPlace(things), Click::Double);
        if (luck < 92) return Touch(AnyPlace(things), Click::Right);
        if (luck < 94) return Turn(AnyPlace(things));
        if (luck < 95) return Drop(AnyPlace(things));
        const Thing from = AnyPlace(things);
        const QPoint to = Below(2) ? AnyPlace(things).screen : PlaceIn(*top);
        std::cerr << "drag " << Name(from) << '\n';
        return Driver_Drag([at = from.screen] { return at; }, [to] { return to; });
    }

  private:
    // An empty range or a widget without width would mean a division by zero; with max the result
    // is 0.
    unsigned Below(std::size_t count) { return random_() % std::max<std::size_t>(count, 1); }
    template <class Range>
    auto Any(const Range& range) -> std::decay_t<decltype(range[0])> {
        // The range must have an element, since for an empty one this would still read the first.
        // Callers test lists that may be empty.
        return range[Below(std::size(range))];
    }
    // Of a few, what he has tried least often.
    Thing Curious(const std::vector<Thing>& things) {
        // Four draws, in which the same thing may come twice. On a tie the earlier one stays. A
        // name that is new to tried_ is added with 0, so it wins over whatever was tried before.
        Thing best = Any(things);
        for (int others = 3; others > 0; --others) {
            const Thing other = Any(things);
            if (tried_[Name(other)] < tried_[Name(best)]) best = other;
        }
        ++tried_[Name(best)];
        return best;
    }
    QPoint PlaceIn(const QWidget& widget) {
        // Two declarations fix which draw comes first. As two arguments of one call their order
        // would be open, and the same seed could lead to another place.
        const unsigned x = Below(widget.width()), y = Below(widget.height());
        return widget.mapToGlobal(QPoint(x, y));
    }
    // Any window first, so that one with a hundred texts doesn't hide the button beside it; then one of its
    // texts, or anywhere, where pictures, lines and edges may be.
    Thing AnyPlace(const std::vector<Thing>& things) {
        // With a list of 100 rows beside one button, the button is drawn every second time and not
        // once in 101.
        std::vector<QWidget*> widgets;
        for (const Thing& thing : things)
            if (std::ranges::find(widgets, thing.widget) == widgets.end()) widgets.push_back(thing.widget);
        QWidget* widget = Any(widgets);
        std::vector<Thing> in_it = things;
        std::erase_if(in_it, [&](const Thing& thing) { return thing.widget != widget; });
        Thing thing = Any(in_it);
        if (thing.window && Below(3) == 0) thing.screen = PlaceIn(*widget);
        return thing;
    }
    std::string AnyKey() {
        // Four times in five it is one of kKeys. Otherwise 0 to 25 stand for A to Z and 26 to 37
        // for F1 to F12: 29 gives F4, and if Alt+ was drawn with it, the name is found in kEnds
        // and becomes Esc.
        if (Below(5)) return Any(kKeys);
        const unsigned key = Below(26 + 12);
        const std::string name = Any(kHeld) + (key < 26 ? std::string(1, static_cast<char>('A' + key))
                                                        : "F" + std::to_string(key - 25));
        return std::ranges::find(kEnds, name) == std::end(kEnds) ? name : "Esc";
    }

    // One of these messages anywhere on the screen ends the run: WithoutFail catches NotYet, but
    // not this error, and it is thrown outside its reach anyway.
    static void LookForFaults() {
        for (const QString& text : Driver_Texts())
            for (const int code : kOwnFaults)
                if (text.contains(QString::fromStdU16String(Text_ReplaceTokens(ErrorText(code)))))
                    throw std::runtime_error("error " + std::to_string(code));
    }
    // The moves are easier to follow when they say where he is.
    void Tell(const QWidget& top) {
        // A popup without a title leaves where_ alone, so coming back from a menu to the same
        // window prints nothing.
        const QString title = top.windowTitle();
        if (title.isEmpty() || title == where_) return;
        where_ = title;
        std::cerr << "-- " << title.toStdString() << '\n';
    }

    // The mark of the shortcut key goes first, or E&xit would not be known as Exit. A point
    // outside the top window, such as that of a row rolled out of sight, would hit something else.
    static bool MayTouch(const Thing& thing, const QWidget& top) {
        return !thing.grey && thing.widget->isEnabled() && top.geometry().contains(thing.screen) &&
               !QString(thing.text).remove(u'&').startsWith("Exit");
    }

    // This is also the key of tried_, so things with the same first 40 characters and the same
    // window id share one count. A thing without a platform window gets #0.
    static std::string Name(const Thing& thing) {
        return thing.text.left(40).simplified().toStdString() + " #" +
               std::to_string(thing.window ? Window_Id(thing.window) : 0);
    }
    // The line that is printed is the very line that is understood, so it can be put into a script
    // as it stands.
    static Actions Say(const std::string& step, const std::string& rest) {
        std::cerr << step << ' ' << rest << '\n';
        return Driver_Understand(step + ' ' + rest);
    }
    static Actions Press(const std::string& key) { return Say("key", key); }
    static Actions Touch(const Thing& thing, Click kind) {
        std::cerr << (kind == Click::Left    ? "click "
                      : kind == Click::Right ? "right "
                                             : "double ")
                  << Name(thing) << '\n';
        return Driver_Click(kind, [at = thing.screen] { return at; });
    }
    Actions Turn(const Thing& thing) {
        const int notches = Below(2) ? 3 : -3;
        std::cerr << "wheel " << Name(thing) << ' ' << notches << '\n';
        return {[at = thing.screen, notches] { Driver_Wheel(at, notches); }};
    }
    Actions Drop(const Thing& thing) {
        const QString file = OwnFile();
        std::cerr << "drop " << file.toStdString() << " on " << Name(thing) << '\n';
        return Driver_Drop(file, [at = thing.screen] { return at; });
    }

    QString OwnFile() {
        // Sorted by name, so that a seed picks the same file again as long as the folder holds the
        // same ones.
        const QStringList names = QDir::home().entryList(QDir::Files, QDir::Name);
        return QDir::home().filePath(names.isEmpty() ? "0" : Any(names));
    }
    // Only in his home folder: one that is there, or a new one.
    Actions ChooseFile() {
        // Of eight chances three cancel, four name a file that is there, and one names a file from
        // 0 to 4, which may be new.
        const unsigned luck = Below(8);
        if (luck < 3) return Press("Esc");
        const QString file = luck < 7 ? OwnFile() : QDir::home().filePath(QString::number(Below(5)));
        return Say("file", file.toStdString());
    }

    // For one seed this engine gives the same numbers with every standard library. Below takes a
    // plain remainder of them, because the library's distributions may differ.
    std::mt19937 random_;
    QString where_;
    std::map<std::string, int> tried_;
};

// What he reached for may have gone meanwhile: then he does something else.
Actions WithoutFail(Actions move) {
    // The inner action is captured as a copy. By reference, the new action would call itself
    // without end.
    for (DriverAction& action : move)
        action = [action] {
            try {
                action();
            } catch (const NotYet&) {
            }
        };
    return move;
}

}  // namespace

// With nothing to stop, the search for the button throws NotYet, which is swallowed here, so the
// step passes.
std::vector<DriverAction> Driver_RestlessStop() {
    std::cerr << "stop\n";
    return WithoutFail(Driver_Understand("stop"));
}

std::vector<DriverAction> Driver_Restless(const QString& seed_and_count) {
    const QStringList numbers = seed_and_count.split(u' ', Qt::SkipEmptyParts);
    if (numbers.size() != 2) throw std::runtime_error("restless SEED MOVES");
    const auto user = std::make_shared<RestlessUser>(numbers[0].toUInt());
    // For "7 200" this makes 200 copies of one action, which share one user, so that his dice and
    // his memory go on from move to move. A move is chosen when its turn comes, because it depends
    // on what the screen shows then. A count that is no number reads as 0 and gives no moves.
    return Actions(numbers[1].toUInt(), [user] { Driver_DoNext(WithoutFail(user->NextMove())); });
}
