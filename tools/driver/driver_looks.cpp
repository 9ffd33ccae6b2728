// What the active window shows, as text that a person reads easily and that is the same on every machine.

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFontDatabase>
#include <QGroupBox>
#include <QMenu>
#include <QPixmap>
#include <QPushButton>
#include <QRadioButton>
#include <algorithm>
#include <map>
#include <sstream>

#include "driver/driver.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

constexpr std::size_t kMostEntries = 100;  // letters that the entries of a combo box may take together
constexpr int kMostRows = 25;              // of a list
constexpr int kMostOfTip = 20;             // letters: which one it is

std::string Indent(int depth) { return std::string(2 * static_cast<std::size_t>(depth), ' '); }

// One line, with the user's own folder as "~".
std::string Line(QString text) {
    text.replace(QDir::homePath(), "~").replace('\t', " | ").replace("<VKWBmp", "<");
    return text.remove('\r').replace('\n', " / ").toStdString();
}

bool Is(const WindowRecord& window, std::string_view class_name) {
    for (const ClassRecord* type = window.type; type; type = type->base)
        if (type->description.name == class_name) return true;
    return false;
}
bool IsPicture(const WindowRecord& window) { return Is(window, "BMButton"); }
bool HasRows(const WindowRecord& window) { return Is(window, Label(Name::ListBoxClass)); }

// None for a long list, such as that of the machine's fonts.
std::string Entries(const QComboBox& box) {
    std::string all;
    for (int i = 0; i < box.count() && all.size() <= kMostEntries; ++i)
        if (!box.itemText(i).isEmpty()) all += (all.empty() ? "  of " : " | ") + Line(box.itemText(i));
    return all.size() <= kMostEntries ? all : "";
}

// With the marks of its kind: <button>, <<what Enter presses>>, [x] check box, (o) radio button, = field.
std::string Face(const WindowRecord& control) {
    const QWidget* const widget = control.widget;
    const std::string text = Line(QString::fromStdU16String(Window_GetText(control.handle)));
    if (const auto* button = qobject_cast<const QPushButton*>(widget))
        return button->isDefault() ? "<<" + text + ">>" : "<" + text + ">";
    if (const auto* check = qobject_cast<const QCheckBox*>(widget))
        return std::string("[") + " ~x"[check->checkState()] + "] " + text;
    if (const auto* radio = qobject_cast<const QRadioButton*>(widget))
        return (radio->isChecked() ? "(o) " : "( ) ") + text;
    if (const auto* box = qobject_cast<const QComboBox*>(widget)) return "= " + text + Entries(*box);
    if (Window_SendMessage(control.handle, WM_GETDLGCODE) & DLGC_HASSETSEL) return "= " + text;
    if (IsPicture(control))
        return (Button_GetCheck(control.handle) ? "<x " : "<") +
               text.substr(text.starts_with("VKWBmp") ? 6 : 0) + ">";
    return text;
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
void WriteColumns(std::ostream& out, Drawn row) {
    std::ranges::sort(row, {}, Left);
    out << "columns  @";
    for (const DrawnText& text : row) out << (&text == &row.front() ? "" : ",") << qRound(Left(text));
    out << '\n';
}

void WriteDrawn(std::ostream& out, const QWidget& window, Drawn texts, const std::string& indent) {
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
    for (auto first = texts.begin(); first != texts.end();) {
        const double end = middle(*first) + first->place.height() / 3;
        const auto last =
            std::find_if(first, texts.end(), [&](const auto& text) { return middle(text) > end; });
        const QPoint place = first->place.topLeft().toPoint();
        out << indent << Joined({first, last}) << "  @" << place.x() << ',' << place.y() << '\n';
        first = last;
    }
}

// Each machine has others.
bool HasFonts(const WindowRecord& list, int rows) {
    while (rows-- > 0)
        if (QFontDatabase::hasFamily(QString::fromStdU16String(ListBox_GetText(list.handle, rows))))
            return true;
    return false;
}

void WriteRows(std::ostream& out, const WindowRecord& list, const Drawn& texts, const std::string& indent) {
    const int count = ListBox_Count(list.handle);
    if (Driver_IsListBox(list) && HasFonts(list, std::min(count, kMostRows))) {
        out << indent << "this machine's fonts\n";
        return;
    }
    const std::vector<int> selected = ListBox_SelectedRows(list.handle);
    Drawn fullest;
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
        out << indent << (std::ranges::count(selected, row) ? "> " : "- ")
            << (line.empty() ? Line(QString::fromStdU16String(ListBox_GetText(list.handle, row)))
                             : Joined(line))
            << '\n';
    }
    if (count > kMostRows) out << indent << "... " << count << " rows\n";
    if (fullest.size() > 1) WriteColumns(out << indent, fullest);
}

bool HasFocus(const WindowRecord& window) {
    return window.handle == Focus_Get() ||
           (qobject_cast<const QComboBox*>(window.widget) && window.handle == Window_Parent(Focus_Get()));
}

std::string Marks(const WindowRecord& window) {
    const bool grey = window.style & WS_DISABLED || !window.widget->isEnabled();
    return std::string(grey ? "  grey" : "") + (HasFocus(window) ? "  focus" : "");
}

void WriteWindow(std::ostream& out, const WindowRecord& window, int depth);

void WriteChildren(std::ostream& out, const WindowRecord& window, int depth) {
    bool in_bar = false;  // picture buttons that follow each other share a line
    if (qobject_cast<const QComboBox*>(window.widget)) return;  // its text is told
    for (const WindowRecord* child : window.children) {
        if (!child->widget || !(child->style & WS_VISIBLE)) continue;
        const bool picture = IsPicture(*child);
        if (in_bar && !picture) out << '\n';
        if (picture)
            out << (in_bar ? "  " : Indent(depth)) << Face(*child) << Marks(*child);
        else
            WriteWindow(out, *child, depth);
        in_bar = picture;
    }
    if (in_bar) out << '\n';
}

void WriteWindow(std::ostream& out, const WindowRecord& window, int depth) {
    const std::string face = Face(window);
    const bool is_list = HasRows(window);
    if (!face.empty() || is_list || HasFocus(window)) {
        out << Indent(depth);
        if (window.isChild() && window.id > 0) out << '#' << window.id << ' ';
        out << face << (is_list ? "list" : "") << Marks(window);
        const QString tip = QString::fromStdU16String(Tooltip_GetText(window.handle));
        if (!tip.isEmpty() && window.widget->isEnabled()) out << "  tip " << Line(tip.left(kMostOfTip));
        const Rect& at = window.place;
        if (window.isChild())
            out << "  @" << at.left << ',' << at.top << ' ' << at.width() << 'x' << at.height();
        out << '\n';
    }
    const Drawn texts = Driver_DrawnOn(window.handle);
    if (is_list)
        WriteRows(out, window, texts, Indent(depth + 1));
    else
        WriteDrawn(out, *window.widget, texts, Indent(depth + 1));
    WriteChildren(out, window, depth + 1);
}

}  // namespace

std::string Driver_ActiveText() {
    std::ostringstream out;
    QWidget* const top = Driver_ActiveTop();
    if (!top) throw NotYet{"a window"};
    top->grab();  // a list that was filled or scrolled a moment ago isn't painted yet
    const WindowRecord* const record = Widget_Record(top);
    if (record && !record->native_input) {
        WriteWindow(out, *record, 0);
        return out.str();
    }
    // A menu, a message box.
    out << Line(top->windowTitle()) << '\n';
    for (const Thing& thing : Driver_Things())
        if (!thing.text.isEmpty() && (thing.widget != top || qobject_cast<QMenu*>(top)))
            out << "  " << Line(thing.text.simplified()) << (thing.grey ? "  grey" : "") << '\n';
    return out.str();
}
