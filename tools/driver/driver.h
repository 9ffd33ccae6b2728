#pragma once
// The scripted user from inside; tools/README.md tells his steps, scripted_user.h in platform/ui what the
// program tells him.
//
// driver.cpp plays the steps one by one, each when the program waits for its user. driver_steps.cpp says what
// a step does, driver_find.cpp finds things by what a person reads on them, driver_hands.cpp moves the mouse
// and presses keys, driver_looks.cpp reads what a whole window shows (look.h), driver_texts.cpp by which
// names the code asks for its words; driver_kept.cpp and driver_watch.cpp compare that with how it was.

#include <QPoint>
#include <QRectF>
#include <QString>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "driver/look.h"
#include "platform/ui/windows/window.h"

class QWidget;
struct DrawState;
struct WindowRecord;

// Texts that windows draw themselves are found like any other.
void Driver_TextDrawn(Window window, const QRectF& place, std::u16string_view text, const DrawState* state);
void Driver_TextGone(Window window, const QRect& area);
void Driver_TextMoved(Window window, const QRect& area, int dx, int dy);

// ---- steps ----

// Raised by an action that can't be done yet. It is tried again until the time is over.
struct NotYet {
    std::string expected;
};
using DriverAction = std::function<void()>;
// What has to be done for a line of a script; raises std::runtime_error for a line that makes no sense.
std::vector<DriverAction> Driver_Understand(std::string_view line);
// Put before what is left of the present line.
void Driver_DoNext(std::vector<DriverAction> actions);
void Driver_SetPatience(int seconds);
bool Driver_Acts(const std::string& line);  // rather than just looks at something

// ---- finding ----

struct Thing {
    QWidget* widget = nullptr;
    Window window = nullptr;  // none for Qt's own
    QPoint screen;            // where to click it
    QString text;
    bool grey = false;  // an item of a menu
};
// The top-level window, dialog or open menu that the user deals with now.
QWidget* Driver_ActiveTop();
// By "#id" or by text; "&" marks, "..." and ":" at the end don't count.
std::optional<Thing> Driver_Find(const QString& name);
std::vector<Thing> Driver_Things(QWidget& top);  // all that is there
std::vector<QString> Driver_Texts();             // all that can be read there
std::string Driver_Tree();                       // all windows and what is in them
void Driver_SavePicture(const std::string& path);
// Controls there that can take the focus, and that a screen reader has no name or no role for.
std::vector<std::string> Driver_Unnamed();
QString Driver_SpokenName(QWidget& widget);
struct DrawnText {
    QRectF place;
    QString text;
    QString look = {};  // " bold #c00000", where that isn't the usual
};
std::vector<DrawnText> Driver_DrawnOn(Window window);
bool Driver_IsListBox(const WindowRecord& window);  // one whose rows are texts
// A text of the program's own tables by its name in the code, with what was put into it: "ChildrenCount 2".
// So a changed word changes nothing that is kept of windows where it is only passed by. Others stay as they
// are. `table`: where the same words have several names, such as "undo"; usually any will do.
QString Driver_TextByName(const QString& text, const QString& table = {});

// ---- hands ----

enum class Click { Left, Right, Double };
std::vector<DriverAction> Driver_Click(Click kind, std::function<QPoint()> screen);
std::vector<DriverAction> Driver_Drag(std::function<QPoint()> from, std::function<QPoint()> to);
std::vector<DriverAction> Driver_Key(std::string_view name);  // "Ctrl+S"
std::vector<DriverAction> Driver_Type(const QString& text);
// Of an input method: what it is still composing, and what it writes.
void Driver_Compose(const QString& unfinished, const QString& finished);
void Driver_Wheel(QPoint screen, int notches);

// ---- whole windows and pages, compared with how they looked ----

// All that the active window shows: first itself, then the views and toolbars in it.
std::vector<WindowLook> Driver_ActiveLook();
WindowLook Driver_LookOf(const WindowRecord& window);
bool Driver_KeepsLooks();  // VINEKEEP_LOOKS=keep: the texts are written anew, not compared
// How a window of this kind looks when it opens; without controls when nobody kept that.
WindowLook Driver_OpeningLook(const std::string& kind);
void Driver_KeepOpeningLook(const WindowLook& look);
// "as in a new file", "as with a family", when such a window differs so from its opening look there; else
// nothing. Most scripts pass through these states, so what they change stands once, too.
std::string Driver_StateOf(const std::string& kind, const std::string& changes);
std::vector<DriverAction> Driver_Looks(const QString& name);
std::vector<DriverAction> Driver_Paper(const QString& name_and_file);

// ---- the script watched: what each step changed on the screen ----

// Done behind a step: notes or compares that. None for a script that isn't watched.
DriverAction Driver_Watch(const std::string& step);
void Driver_WatchMenu();                     // the one that is open closes when its item is chosen
std::vector<DriverAction> Driver_Dialogs();  // the step "dialogs"

std::vector<DriverAction> Driver_Restless(const QString& seed_and_count);
std::vector<DriverAction> Driver_RestlessStop();  // he presses Stop

// ---- other programs: the rest of the steps "drop", "copy" and "paste" ----

std::vector<DriverAction> Driver_Drop(const QString& files, std::function<QPoint()> screen);
std::vector<DriverAction> Driver_Copy(const QString& what);
std::vector<DriverAction> Driver_Paste(const QString& what);
