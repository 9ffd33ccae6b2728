// The step "restless": a user who tries whatever he sees, in an order that a seed decides. Each move is
// written to standard error before it is made.

#include <QAbstractButton>
#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QMenu>
#include <QMenuBar>
#include <iostream>
#include <memory>
#include <random>
#include <stdexcept>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/internal/driver.h"
#include "platform/ui/internal/windows.h"

namespace {

using Actions = std::vector<DriverAction>;

// A key that is listed twice comes twice as often: Tab has 2 chances in 32, Esc has 1.
constexpr const char* kKeys[] = {
    "Tab",   "Tab",       "Shift+Tab", "Enter",  "Down",   "Down",     "Up",        "Left",
    "Right", "Home",      "End",       "PgDn",   "PgUp",   "Ctrl+End", "Ctrl+Home", "Space",
    "Del",   "Backspace", "Ctrl+A",    "Ctrl+Z", "Ctrl+Z", "Ctrl+C",   "Ctrl+X",    "Ctrl+V",
    "F2",    "F4",        "F5",        "F6",     "Ctrl+S", "Alt+Left", "Alt+Right", "Esc"};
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
                                  ">1800"};
// What the program says when it has lost its way: no user can bring these about in a sound file.
constexpr int kOwnFaults[] = {1, 521, 523};

// Every choice comes from one generator, so a seed repeats its moves as long as the windows offer
// the same things in the same order. One more or one fewer call of Below shifts all choices after
// it.
class RestlessUser {
  public:
    explicit RestlessUser(unsigned seed) : random_(seed) {}

    // Decides on a move and logs it, but doesn't make it: the actions are returned to be run
    // later. Without a window it throws NotYet.
    Actions NextMove() {
        QWidget* top = Driver_ActiveTop();
        if (!top) throw NotYet{"a window"};
        // Looked for before each move, so a message that the last move brought up ends the run
        // here. It may stand inside a longer text, hence contains.
        for (const QString& text : Driver_Texts())
            for (const int code : kOwnFaults)
                if (text.contains(QString::fromStdU16String(Text_ReplaceTokens(ErrorText(code)))))
                    throw std::runtime_error("error " + std::to_string(code));
        // Comes before the things are gathered, so a file dialog is answered as a whole and its
        // widgets aren't clicked at random.
        if (qobject_cast<QFileDialog*>(top)) return ChooseFile();
        std::vector<Thing> things = Driver_Things();
        std::erase_if(things, [&](const Thing& thing) { return !MayTouch(thing, *top); });
        // An open menu gets nothing but a click on an entry, or Esc when it has none to offer.
        if (qobject_cast<QMenu*>(top)) return things.empty() ? Press("Esc") : Touch(Any(things), Click::Left);

        // Half of the moves lead on: into a menu, or out of a dialog.
        const bool in_dialog = QApplication::activeModalWidget();
        std::vector<Thing> ways = things;
        // In a dialog the buttons that can't be checked remain, such as OK or Cancel, but no check
        // boxes; elsewhere the menu bar remains.
        std::erase_if(ways, [&](const Thing& thing) {
            return in_dialog ? !qobject_cast<QAbstractButton*>(thing.widget) ||
                                   qobject_cast<QAbstractButton*>(thing.widget)->isCheckable()
                             : !qobject_cast<QMenuBar*>(thing.widget);
        });
        // One number decides for the whole chain, so each limit counts from the one before: 65 to
        // 84 is a click, 85 to 90 a double click, 95 to 99 a drag. Without any ways, everything
        // below 55 becomes a key. The test for empty things must stay ahead of the lines that call
        // Any(things).
        const unsigned luck = Below(100);
        if (luck < 40 && !ways.empty()) return Touch(Any(ways), Click::Left);
        if (luck < 55 || things.empty()) return Press(Any(kKeys));
        if (luck < 65) return Say("type", Any(kTexts));
        if (luck < 85) return Touch(Any(things), Click::Left);
        if (luck < 91) return Touch(Any(things), Click::Double);
        if (luck < 95) return Touch(Any(things), Click::Right);
        const Thing from = Any(things);
        // The drag may end at any point of the window, and in screen coordinates, as its start is
        // given.
        const QPoint to = top->mapToGlobal(QPoint(Below(top->width()), Below(top->height())));
        std::cerr << "drag " << from.text.left(40).toStdString() << '\n';
        return Driver_Drag([at = from.screen] { return at; }, [to] { return to; });
    }

  private:
    // From 0 to count - 1. A count of 0 gives 0 instead of a division by zero.
    unsigned Below(std::size_t count) { return random_() % std::max<std::size_t>(count, 1); }
    template <class Range>
    auto Any(const Range& range) -> std::decay_t<decltype(range[0])> {
        // Returns a copy. The range mustn't be empty, since Below(0) would still ask for element
        // 0.
        return range[Below(std::size(range))];
    }

    // The point has to lie inside the active window, which leaves out things that show elsewhere.
    // Without its & a text like "E&xit" reads "Exit" and is left out too.
    static bool MayTouch(const Thing& thing, const QWidget& top) {
        return !thing.grey && thing.widget->isEnabled() && top.geometry().contains(thing.screen) &&
               !QString(thing.text).remove(u'&').startsWith("Exit");
    }

    // What is logged is the same text that Driver_Understand gets, so these lines of the log have
    // the form of steps.
    static Actions Say(const std::string& step, const std::string& rest) {
        std::cerr << step << ' ' << rest << '\n';
        return Driver_Understand(step + ' ' + rest);
    }
    static Actions Press(const std::string& key) { return Say("key", key); }
    static Actions Touch(const Thing& thing, Click kind) {
        std::cerr << (kind == Click::Left    ? "click "
                      : kind == Click::Right ? "right "
                                             : "double ")
                  << thing.text.left(40).toStdString() << " #" << (thing.window ? Window_Id(thing.window) : 0)
                  << '\n';
        // The point is captured by value: the thing itself may be gone when the action runs.
        return Driver_Click(kind, [at = thing.screen] { return at; });
    }

    // Only in his home folder: one that is there, or a new one.
    Actions ChooseFile() {
        // Sorted by name, so that the same seed picks the same file from the same folder.
        const QStringList names = QDir::home().entryList(QDir::Files, QDir::Name);
        // 0 gives up, 1 names a file "0" to "4", and 2 takes one that is there, or such a number
        // if the folder has no files.
        const unsigned luck = Below(3);
        if (luck == 0) return Press("Esc");
        return Say("file",
                   QDir::home()
                       .filePath(luck == 1 || names.isEmpty() ? QString::number(Below(5)) : Any(names))
                       .toStdString());
    }

    std::mt19937 random_;
};

}  // namespace

// "7 200" means the seed 7 and 200 moves. A part that is no number counts as 0, so "7 x" makes no
// moves.
std::vector<DriverAction> Driver_Restless(const QString& seed_and_count) {
    const QStringList numbers = seed_and_count.split(u' ', Qt::SkipEmptyParts);
    if (numbers.size() != 2) throw std::runtime_error("restless SEED MOVES");
    const auto user = std::make_shared<RestlessUser>(numbers[0].toUInt());
    // The list holds equal copies of one action. They share the user through the pointer, so each
    // goes on where the generator stopped; with a user of its own, each would begin again at the
    // seed.
    return Actions(numbers[1].toUInt(), [user] {
        // What he reached for may have gone meanwhile: then he does something else.
        Actions move = user->NextMove();
        // Only the actions are wrapped. A NotYet from NextMove itself, when there is no window,
        // still reaches the caller.
        for (DriverAction& action : move)
            action = [action] {
                try {
                    action();
                } catch (const NotYet&) {
                }
            };
        Driver_DoNext(std::move(move));
    });
}
