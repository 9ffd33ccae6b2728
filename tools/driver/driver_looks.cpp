// What the active window shows, as text that a person reads easily and that is the same on every machine.

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFontDatabase>
#include <QGroupBox>
#include <QListView>
#include <QMenu>
#include <QMessageBox>
#include <QPixmap>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpression>
#include <algorithm>
#include <map>
#include <sstream>

#include "driver/driver.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

constexpr std::string_view kPicture = "VKWBmp";  // how the names of pictures begin
constexpr int kMostLetters = 2000;               // of a text
constexpr std::size_t kMostEntries = 100;        // letters that the entries of a combo box may take together
constexpr int kMostRows = 25;                    // of a list
constexpr int kMostOfTip = 20;                   // letters: which one it is

// What another machine, or the same one a minute later, shows otherwise.
QString WithoutMachine(QString text) {
    static const QRegularExpression differs(
        R"(\(\S*/Documents/\)|\S*tmp\.\w+|objects/\w+|[\d.,]+ (KB|MB|MiB|GiB))"
        R"(|[\d,]+ (such pictures|bytes)|scanimage: .*|(?<=\d{3})\.\d(?=")|.*, (x86_64|aarch64))");
    text.replace(QCoreApplication::applicationFilePath(), "*");
    text.replace(QString::fromStdString(Resource_Folder() + "maps"), "*");
    return text.replace(differs, QStringLiteral("*"));
}

// One line, with the user's own folder as "~". Of a long text its beginning, and how long it is. Two blanks
// would end it in a file.
std::string Line(QString text) {
    text.replace(QDir::homePath(), "~").replace('\t', " | ").replace("<VKWBmp", "<");
    text = WithoutMachine(text.remove('\r').replace('\n', " / "));
    while (text.contains("  ")) text.replace("  ", " ");
    if (text.size() > kMostLetters)
        text = text.left(kMostLetters) + "... " + QString::number(text.size()) + " in all";
    return text.trimmed().toStdString();
}

bool Is(const WindowRecord& window, std::string_view class_name) {
    for (const ClassRecord* type = window.type; type; type = type->base)
        if (type->description.name == class_name) return true;
    return false;
}
bool IsPicture(const WindowRecord& window) { return Is(window, "BMButton"); }
// That of the main window: in a dialog it tells of what is in the dialog.
bool IsStatusBar(const WindowRecord& window) {
    return Is(window, Label(Name::StatusBarClass)) && !window.parent->dialog;
}
bool HasRows(const WindowRecord& window) { return Is(window, Label(Name::ListBoxClass)); }

// None for a long list, such as that of the machine's fonts.
std::string Entries(const QComboBox& box) {
    std::string all;
    for (int i = 0; i < box.count() && all.size() <= kMostEntries; ++i)
        if (!box.itemText(i).isEmpty()) all += (all.empty() ? "" : " | ") + Line(box.itemText(i));
    return all.size() <= kMostEntries ? all : "";
}

std::string Mark(const WindowRecord& control) {
    const QWidget* const widget = control.widget;
    if (const auto* button = qobject_cast<const QPushButton*>(widget))
        return button->isDefault() ? "<<>>" : "<>";
    if (const auto* check = qobject_cast<const QCheckBox*>(widget))
        return std::string("[") + " ~x"[check->checkState()] + "]";
    if (const auto* radio = qobject_cast<const QRadioButton*>(widget))
        return radio->isChecked() ? "(o)" : "( )";
    if (qobject_cast<const QComboBox*>(widget)) return "=";
    if (Window_SendMessage(control.handle, WM_GETDLGCODE) & DLGC_HASSETSEL) return "=";
    if (IsPicture(control)) return Button_GetCheck(control.handle) ? "<x>" : "<>";
    return "";
}

using Drawn = std::vector<DrawnText>;

double Left(const DrawnText& text) { return text.place.x(); }

// What stands side by side reads as one line.
std::string Joined(Drawn line) {
    std::ranges::stable_sort(line, {}, Left);
    std::string all;
    for (const DrawnText& text : line)
        all += (all.empty() ? "" : " | ") + Line(text.text) +
               (text.look.isEmpty() ? "" : " (" + text.look.trimmed().toStdString() + ")");
    return all;
}

// Where the columns of a list begin: those of its fullest row.
std::string Columns(Drawn row) {
    std::ranges::sort(row, {}, Left);
    std::ostringstream out;
    out << "columns  @";
    for (const DrawnText& text : row) out << (&text == &row.front() ? "" : ",") << qRound(Left(text));
    return out.str();
}

TextLines DrawnRows(const QWidget& window, Drawn texts) {
    std::erase_if(texts,
                  [&](const auto& text) { return !window.rect().contains(text.place.center().toPoint()); });
    // The tiles of a background tell nothing.
    constexpr int many = 40;
    std::map<QString, int> counts;
    for (const DrawnText& text : texts) ++counts[text.text];
    std::erase_if(texts,
                  [&](const auto& text) { return text.text.startsWith(u'<') && counts[text.text] > many; });
    const auto middle = [](const DrawnText& text) { return text.place.center().y(); };
    std::ranges::stable_sort(texts, {}, middle);
    TextLines rows;
    for (auto first = texts.begin(); first != texts.end();) {
        const double end = middle(*first) + first->place.height() / 3;
        const auto last =
            std::find_if(first, texts.end(), [&](const auto& text) { return middle(text) > end; });
        const QPoint place = first->place.topLeft().toPoint();
        rows.push_back(Joined({first, last}) + "  @" + std::to_string(place.x()) + ',' +
                       std::to_string(place.y()));
        first = last;
    }
    return rows;
}

// Each machine has others.
bool HasFonts(const WindowRecord& list, int rows) {
    while (rows-- > 0)
        if (QFontDatabase::hasFamily(QString::fromStdU16String(ListBox_GetText(list.handle, rows))))
            return true;
    return false;
}

TextLines ListRows(const WindowRecord& list) {
    const int count = ListBox_Count(list.handle);
    if (Driver_IsListBox(list) && HasFonts(list, std::min(count, kMostRows))) return {"this machine's fonts"};
    const Drawn texts = Driver_DrawnOn(list.handle);
    const std::vector<int> selected = ListBox_SelectedRows(list.handle);
    Drawn fullest;
    TextLines rows;
    for (int row = 0; row < std::min(count, 20 * kMostRows); ++row) {
        Rect at;
        Window_SendMessage(list.handle, LB_GETITEMRECT, row, AsParam(&at));
        Drawn line;
        std::ranges::copy_if(texts, std::back_inserter(line), [&](const DrawnText& text) {
            return QRect(at.left, at.top, at.width(), at.height()).contains(text.place.center().toPoint());
        });
        if (line.empty() && !Driver_IsListBox(list)) continue;  // out of sight
        if (line.size() > fullest.size()) fullest = line;
        if (row >= kMostRows) continue;  // it may be all that is in sight: the columns are told
        rows.push_back((std::ranges::count(selected, row) ? "> " : "- ") +
                       (line.empty() ? Line(QString::fromStdU16String(ListBox_GetText(list.handle, row)))
                                     : Joined(line)));
    }
    if (count > kMostRows) rows.push_back("... " + std::to_string(count) + " rows");
    if (fullest.size() > 1) rows.push_back(Columns(fullest));
    std::erase(rows, "- know");  // proposed for a misspelt word only when there is time
    return rows;
}

bool HasFocus(const WindowRecord& window) {
    return window.handle == Focus_Get() ||
           (qobject_cast<const QComboBox*>(window.widget) && window.handle == Window_Parent(Focus_Get()));
}

// The card that the program shows as it starts goes by itself after some seconds, whichever step is played
// then.
bool IsStartCard(const WindowRecord& window) {
    return window.isChild() && !window.parent->dialog &&
           std::ranges::any_of(Driver_DrawnOn(window.handle),
                               [](const DrawnText& text) { return text.text.contains(u"Splash256"); });
}

std::string Text(const WindowRecord& window) {
    return Line(QString::fromStdU16String(Window_GetText(window.handle)));
}

// A dialog, or a view's canvas.
std::string ViewName(const WindowRecord& window) {
    if (window.dialog && !window.dialog->name.empty()) return window.dialog->name;
    const bool in_main = window.parent && !window.parent->isChild() && !window.parent->dialog;
    return in_main && window.style & WS_VISIBLE ? ToUtf8(Control_GetSpokenName(window.handle)) : "";
}

// Of the main window, and of the view in it.
std::string ToolbarName(const WindowRecord& window) {
    constexpr int minimize = 1099;  // the button that only the view's has, before all others
    const auto has = [&](int id) {
        return std::ranges::any_of(
            window.children, [=](const WindowRecord* child) { return child->id == id && IsPicture(*child); });
    };
    if (!has(minimize)) return has(minimize + 1) && !window.dialog ? "Toolbar" : "";
    for (const WindowRecord* sibling : window.parent->children)
        if (const std::string view = ViewName(*sibling); !view.empty()) return "Toolbar of " + view;
    return "";
}

// Windows that look alike wherever they are; none for a part of the window around it.
std::string KindOf(const WindowRecord& window) {
    if (!window.isChild())
        return window.dialog ? ViewName(window) : window.owner ? Text(window) : std::string("Main Window");
    if (IsStatusBar(window)) return "Status Bar";
    const std::string view = ViewName(window);
    return view.empty() && window.parent && !window.parent->dialog ? ToolbarName(window) : view;
}

// How far from the middle of the window that it belongs to, and its size.
std::vector<int> PlaceOf(const QWidget& top) {
    const QWidget* const owner = top.parentWidget();
    const QRect at = top.geometry(), around = owner ? owner->window()->geometry() : top.screen()->geometry();
    const QPoint away = at.center() - around.center();
    return {away.x(), away.y(), at.width(), at.height()};
}

class LookReader {
  public:
    std::vector<WindowLook> looks;

    void Read(const WindowRecord& window) {
        looks.push_back({.kind = KindOf(window)});
        const std::size_t mine = looks.size() - 1;
        ControlLook self = Describe(window);
        self.name = "window";
        self.place = window.isChild() ? std::vector<int>() : PlaceOf(*window.frame);
        if (HasFocus(window)) looks[mine].focus = self.name;
        looks[mine].controls.push_back(std::move(self));
        ReadChildren(window, mine);
    }

  private:
    void ReadChildren(const WindowRecord& window, std::size_t mine) {
        if (qobject_cast<QComboBox*>(window.widget)) return;  // its text is told
        for (const WindowRecord* child : window.children) {
            if (!child->widget || !(child->style & WS_VISIBLE) || IsStartCard(*child)) continue;
            if (!KindOf(*child).empty()) {
                Read(*child);
                continue;
            }
            ControlLook control = Describe(*child);
            control.name = Name(*child, looks[mine], control);
            if (HasFocus(*child)) looks[mine].focus = control.name;
            if (!control.mark.empty() || !control.text.empty() || !control.rows.empty())
                looks[mine].controls.push_back(std::move(control));
            ReadChildren(*child, mine);
        }
    }

    static std::string Name(const WindowRecord& window, const WindowLook& look, ControlLook& control) {
        std::string name = "#" + std::to_string(window.id);
        if (look.kind.starts_with("Toolbar")) {
            name = "<" + std::exchange(control.text, "") + ">";
            control.mark = control.mark == "<x>" ? "[x]" : "[ ]";
            control.place.clear();
        } else if (window.id <= 0) {
            const std::string text = std::exchange(control.text, "");
            name = text.empty() ? window.type->description.name : '"' + text + '"';
        }
        const auto is_taken = [&](const std::string& wanted) {
            return std::ranges::count(look.controls, wanted, &ControlLook::name);
        };
        std::string free = name;
        for (int i = 2; is_taken(free); ++i) free = name + " " + std::to_string(i);
        return free;
    }

    static ControlLook Describe(const WindowRecord& window) {
        ControlLook look;
        look.mark = Mark(window);
        look.text = Text(window);
        if (IsPicture(window) && look.text.starts_with(kPicture)) look.text.erase(0, kPicture.size());
        if (const auto* box = qobject_cast<const QComboBox*>(window.widget)) look.entries = Entries(*box);
        look.tip = Line(QString::fromStdU16String(Tooltip_GetText(window.handle)).left(kMostOfTip));
        look.grey = window.isChild() && (window.style & WS_DISABLED || !window.widget->isEnabled());
        const Rect& at = window.place;
        look.place = {at.left, at.top, at.width(), at.height()};
        if (IsStatusBar(window)) {
            Drawn panes = Driver_DrawnOn(window.handle);
            for (DrawnText& pane : panes) pane.text = Driver_TextByName(pane.text);
            look.text = Joined(panes);
        } else if (HasRows(window)) {
            look.rows = ListRows(window);
            look.mark = "[list]";
        } else if (!IsPicture(window)) {
            look.rows = DrawnRows(*window.widget, Driver_DrawnOn(window.handle));
        }
        return look;
    }
};

// What can be undone goes by its name in the code: many scripts open the menu that says so.
QString ItemText(const Thing& item) {
    static const QRegularExpression action("^(&?(?:Undo|Redo) )(.+?)( Ctrl.*)?$");
    const QString text = item.text.simplified();
    const QRegularExpressionMatch match = action.match(text);
    if (!match.hasMatch()) return text;
    return match.captured(1) + Driver_TextByName(match.captured(2), "undo") + match.captured(3);
}

// A menu is known by its title; one that comes up over a thing has none, and is told whole each time.
WindowLook ReadMenu(QMenu& menu) {
    WindowLook look;
    if (!menu.title().isEmpty()) look.kind = "menu " + Line(menu.title().remove(u'&'));
    for (const Thing& thing : Driver_Things(menu))
        if (!thing.text.isEmpty())
            look.controls.push_back({.name = '"' + Line(ItemText(thing)) + '"', .grey = thing.grey});
    return look;
}

// A message box, one of the desktop's own dialogs. What a message says is all that there is of it.
WindowLook ReadNative(QWidget& top) {
    ControlLook all{.name = "window", .text = Line(top.windowTitle())};
    for (const Thing& thing : Driver_Things(top))
        if (!thing.text.isEmpty() && thing.widget != &top)
            all.rows.push_back(Line(thing.text.simplified()) + (thing.grey ? "  grey" : ""));
    const bool message = qobject_cast<const QMessageBox*>(&top);
    if (!message) all.place = PlaceOf(top);
    return {.kind = message ? "" : all.text, .controls = {all}};
}

}  // namespace

WindowLook Driver_LookOf(const WindowRecord& window) {
    LookReader reader;
    reader.Read(window);
    return std::move(reader.looks.front());
}

std::vector<WindowLook> Driver_ActiveLook() {
    QWidget* top = Driver_ActiveTop();
    // What a file dialog proposes for a name comes and goes as the disk has time.
    if (qobject_cast<QListView*>(top)) top = QApplication::activeModalWidget();
    if (!top) throw NotYet{"a window"};
    top->grab();  // a list that was filled or scrolled a moment ago isn't painted yet
    const WindowRecord* const record = Widget_Record(top);
    if (auto* const menu = qobject_cast<QMenu*>(top)) return {ReadMenu(*menu)};
    if (!record || record->native_input) return {ReadNative(*top)};
    LookReader reader;
    reader.Read(*record);
    return std::move(reader.looks);
}
