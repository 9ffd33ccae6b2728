// Finds things by what a person reads on them, and shows what there is when something is missing.

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QScreen>
#include <QToolTip>
#include <algorithm>
#include <map>
#include <sstream>

#include "driver/driver.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"

namespace {

// What has been painted as text in each window, in the widget's own coordinates, with the latest
// painting at the end. The Driver_Text functions keep it up to date while windows paint, scroll
// and clear; the search, the tree and Driver_Texts read it beside what the widgets themselves
// tell. A window without an entry has had nothing drawn, or everything was cleared again.
std::map<Window, std::vector<DrawnText>> drawn;

QString FromText(std::u16string_view text) {
    return QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
}

// As a person would say it, whether "&" marks letters in the text or is only read.
QString Spoken(QString text) {
    // A menu item has its shortcut after a tab, which nobody says: "&Save\tCtrl+S" is spoken as
    // "Save".
    if (const qsizetype tab = text.indexOf(u'\t'); tab >= 0) text.truncate(tab);
    QString plain;
    for (qsizetype i = 0; i < text.size(); ++i) {
        // Skips the mark and takes the letter after it, so "&Open" gives "Open" and "&&" gives one
        // "&". With a blank behind it, or at the very end, "&" is part of the text, as in "Births
        // & Deaths".
        if (text[i] == u'&' && i + 1 < text.size() && text[i + 1] != u' ') ++i;
        plain += text[i];
    }
    plain = plain.simplified();
    // Each ending is taken off at most once, in this order: "Name:..." becomes "Name", but
    // "Name...:" becomes "Name...". A text that is nothing but such an ending stays, so that it
    // can still be found.
    for (const QString& end : {QStringLiteral("..."), QStringLiteral("…"), QStringLiteral(":")})
        if (plain.endsWith(end) && plain.size() > end.size()) plain.chop(end.size());
    return plain;
}

// Puts words together for whatever differs from ordinary text, each with a blank before it, so a
// caller has to trim the result. Plain text gives an empty string; a grey text of weight 700 gives
// " bold grey".
QString LookOf(const DrawState& state) {
    const LogFont& font = Font32_GetLogFont(state.font);
    QString look;
    if (font.weight > 500) look += " bold";
    if (font.italic) look += " italic";
    if (font.underline) look += " underlined";
    if (font.strike_out) look += " struck out";
    if (state.back_mode == OPAQUE) look += " on " + ToQt(state.back_color).name();
    // The colours of ordinary text are tried first and end the search without a word. Only then do
    // grey and highlighted get their names, and any other colour but 0 is told by its number.
    for (const int usual : {COLOR_WINDOWTEXT, COLOR_BTNTEXT, COLOR_HIGHLIGHTTEXT})
        if (state.text_color == GetSysColor(usual)) return look;
    if (state.text_color == GetSysColor(COLOR_GRAYTEXT)) return look + " grey";
    if (state.text_color == GetSysColor(COLOR_HIGHLIGHT)) return look + " highlighted";
    return state.text_color ? look + " " + ToQt(state.text_color).name() : look;
}

// The list box writes its answer into the u16string behind the pointer, so the string has to live
// until the message returns.
QString RowText(Window list, int row) {
    std::u16string text;
    Window_SendMessage(list, LB_GETTEXT, row, AsParam(&text));
    return FromText(text);
}

// Check boxes and radio buttons take clicks only where their mark and text are.
QPoint PlaceToClick(const QWidget& widget) {
    // At most 12 pixels from the left edge, and in the middle of a button narrower than 24: one
    // 100 wide is clicked at 12, one 10 wide at 5. Everything else is clicked in its middle.
    const int x =
        qobject_cast<const QAbstractButton*>(&widget) ? std::min(12, widget.width() / 2) : widget.width() / 2;
    return widget.mapToGlobal(QPoint(x, widget.height() / 2));
}

// The record must have a widget, since the place is reckoned from it. Both callers check that
// first.
Thing ThingOf(const WindowRecord& window) {
    return {window.widget, window.handle, PlaceToClick(*window.widget),
            FromText(Window_GetText(window.handle))};
}

// Goes depth first, a window before its children. A hidden child is left out with all that is in
// it; whether the first window is visible isn't asked.
template <typename F>
void ForEachWindow(const WindowRecord& record, const F& each) {
    each(record);
    for (const WindowRecord* child : record.children)
        if (child->style & WS_VISIBLE) ForEachWindow(*child, each);
}

// Everything in a window that has a text, ours, Qt's, and what is only drawn.
template <typename F>
void ForEachThing(QWidget& top, const F& each) {
    // The items of a menu are no widgets, so each is told with the menu as its widget and the
    // middle of its own rectangle as the place to click. Those that can't be chosen are marked by
    // the last field.
    if (const auto* menu = qobject_cast<QMenu*>(&top)) {
        for (QAction* action : menu->actions())
            if (!action->isSeparator())
                each(Thing{&top, nullptr, top.mapToGlobal(menu->actionGeometry(action).center()),
                           action->text(), !action->isEnabled()});
        return;
    }
    const WindowRecord* record = Widget_Record(&top);
    if (record) {
        ForEachWindow(*record, [&](const WindowRecord& window) {
            // A top window with native_input is told at the end instead, by its title, and the
            // widgets in it by the loop over Qt's children.
            if (!window.widget || (&window == record && record->native_input)) return;
            each(ThingOf(window));
            if (Driver_IsListBox(window)) {
                const auto count = static_cast<int>(Window_SendMessage(window.handle, LB_GETCOUNT));
                const bool is_long = count > 1000;  // then only what is in sight: he reads no 100,000 names
                const int first =
                    is_long ? static_cast<int>(Window_SendMessage(window.handle, LB_GETTOPINDEX)) : 0;
                // With 1000 rows or fewer all are told, also those scrolled out of sight, whose
                // middle then lies outside the widget. With 1001 it begins at the top row in sight
                // and ends at the first that starts below the client area.
                for (int row = first; row < count; ++row) {
                    Rect place;
                    Window_SendMessage(window.handle, LB_GETITEMRECT, row, AsParam(&place));
                    if (is_long && place.top >= Window_ClientRect(window.handle).bottom) break;
                    const QPoint middle((place.left + place.right) / 2, (place.top + place.bottom) / 2);
                    each(Thing{window.widget, window.handle, window.widget->mapToGlobal(middle),
                               RowText(window.handle, row)});
                }
            }
            if (const auto texts = drawn.find(window.handle); texts != drawn.end())
                for (const DrawnText& text : texts->second)
                    each(Thing{window.widget, window.handle,
                               window.widget->mapToGlobal(text.place.center().toPoint()), text.text});
        });
    }
    // Widgets of Qt's own dialogs, and the menu bar.
    for (QWidget* widget : top.findChildren<QWidget*>()) {
        // findChildren goes down through all levels and also yields dialogs that have this window
        // as parent, with their contents. Those belong to another top window and would be clicked
        // in the wrong one.
        if (!widget->isVisible() || widget->window() != &top) continue;
        const WindowRecord* holder = Widget_Record(widget);
        // These were left to the walk over the records above; without this line they would be told
        // twice.
        if (holder && !holder->native_input) continue;
        QString text;
        if (const auto* button = qobject_cast<QAbstractButton*>(widget))
            text = button->text();
        else if (const auto* label = qobject_cast<QLabel*>(widget))
            text = label->text();
        else if (const auto* edit = qobject_cast<QLineEdit*>(widget))
            text = edit->text();
        else if (const auto* combo = qobject_cast<QComboBox*>(widget))
            text = combo->currentText();
        else if (const auto* bar = qobject_cast<QMenuBar*>(widget)) {
            for (QAction* action : bar->actions())
                each(Thing{widget, nullptr, widget->mapToGlobal(bar->actionGeometry(action).center()),
                           action->text(), !action->isEnabled()});
            // The bar has no text of its own, and its items have just been told one by one.
            continue;
        }
        if (!text.isEmpty()) each(Thing{widget, nullptr, PlaceToClick(*widget), text});
    }
    // For other windows the walk over the records has already begun with the top window itself.
    if (!record || record->native_input)
        each(Thing{&top, nullptr, top.mapToGlobal(top.rect().center()), top.windowTitle()});
}

// Windows with a record come first, then those that only Qt knows, none of them twice. The order
// matters: Driver_ActiveTop falls back on the last, and Driver_SavePicture paints later ones over
// earlier ones.
std::vector<QWidget*> VisibleTops() {
    std::vector<QWidget*> tops;
    for (const WindowRecord* record : Record_TopLevels())
        if (record->frame && record->frame->isVisible()) tops.push_back(record->frame);
    for (QWidget* widget : QApplication::topLevelWidgets())
        if (widget->isVisible() && std::find(tops.begin(), tops.end(), widget) == tops.end())
            tops.push_back(widget);
    return tops;
}

// One line for the window, then its drawn texts, its rows and its children, each level two blanks
// further in. Unlike ForEachWindow it goes into hidden windows too and says that they are hidden.
void PrintWindow(std::ostream& out, const WindowRecord& record, int depth) {
    const Rect& at = record.place;
    out << std::string(depth * 2, ' ');
    if (record.isChild()) out << '#' << record.id << ' ';
    out << record.type->description.name << " \""
        << FromText(Window_GetText(record.handle)).left(80).toStdString() << "\" " << at.left << ',' << at.top
        << ' ' << at.width() << 'x' << at.height();
    if (record.handle == Focus_Get()) out << " focus";
    if (record.handle == Window_Active()) out << " active";
    if (record.style & WS_DISABLED) out << " disabled";
    if (!(record.style & WS_VISIBLE)) out << " hidden";
    out << '\n';
    // What was drawn in a window that is hidden by now stays in the map, but nobody sees it, so it
    // isn't printed.
    if (const auto texts = drawn.find(record.handle); texts != drawn.end() && record.style & WS_VISIBLE)
        for (const DrawnText& text : texts->second)
            out << std::string(depth * 2 + 2, ' ') << "drawn \"" << text.text.toStdString() << "\"\n";
    if (Driver_IsListBox(record)) {
        const auto count = static_cast<int>(Window_SendMessage(record.handle, LB_GETCOUNT));
        const auto selected = static_cast<int>(Window_SendMessage(record.handle, LB_GETCURSEL));
        // Enough to recognize the list: with 45 rows, the first 30 are printed and then "... 45
        // rows".
        for (int row = 0; row < std::min(count, 30); ++row)
            out << std::string(depth * 2 + 2, ' ') << (row == selected ? "> " : "- ")
                << RowText(record.handle, row).toStdString() << '\n';
        if (count > 30) out << std::string(depth * 2 + 2, ' ') << "... " << count << " rows\n";
    }
    for (const WindowRecord* child : record.children) PrintWindow(out, *child, depth + 1);
}

}  // namespace

bool Driver_IsListBox(const WindowRecord& record) {
    // A list that draws its rows itself and keeps no strings has no texts to ask for; what can be
    // read there is only what was drawn. For other classes these style bits mean something else,
    // but the answer for them is no in any case.
    if (record.style & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE) && !(record.style & LBS_HASSTRINGS))
        return false;
    // Goes up through the base classes, so a class derived from the list box counts as one.
    for (const ClassRecord* type = record.type; type; type = type->base)
        if (QString::fromStdString(type->description.name).compare(u"LISTBOX", Qt::CaseInsensitive) == 0)
            return true;
    return false;
}

// Gives a copy, which callers may sort, thin out or rewrite without touching what is remembered.
std::vector<DrawnText> Driver_DrawnOn(Window window) {
    const auto texts = drawn.find(window);
    return texts == drawn.end() ? std::vector<DrawnText>() : texts->second;
}

void Driver_TextDrawn(Window window, const QRectF& place, std::u16string_view text, const DrawState* state) {
    if (text.empty()) return;
    const Surface* surface = Window_Surface(window);
    const qreal scale = surface ? surface->scale() : 1;  // the place counts the screen's own pixels
    // From here on places are in the widget's coordinates, as mapToGlobal needs them: at scale 2,
    // a text at 200,100 of size 80x20 is kept at 100,50 with size 40x10.
    const DrawnText now{QRectF(place.topLeft() / scale, place.size() / scale), FromText(text),
                        state ? LookOf(*state) : QString()};
    std::vector<DrawnText>& texts = drawn[window];
    // Without this, each repaint would add the same text once more. Only an equal text whose
    // middle lies under the new one is replaced; a different text at that place goes when
    // Driver_TextGone is told of the area.
    std::erase_if(texts, [&](const DrawnText& before) {  // drawn again
        return before.text == now.text && now.place.contains(before.place.center());
    });
    texts.push_back(now);
}

// A text counts as inside the area when its middle is, so one that is only touched at the edge
// stays. The area is in the widget's coordinates, like the places kept.
void Driver_TextGone(Window window, const QRect& area) {
    const auto texts = drawn.find(window);
    if (texts == drawn.end()) return;
    std::erase_if(texts->second,
                  [&](const DrawnText& text) { return area.contains(text.place.center().toPoint()); });
    if (texts->second.empty()) drawn.erase(texts);
}

// Must drop before it shifts, because afterwards nobody could tell which texts had been inside. In
// an area from 0 to 99 moved by -20, a middle at 10 would land at -10 and goes, while one at 50
// moves to 30. Texts outside the area stay where they are.
void Driver_TextMoved(Window window, const QRect& area, int dx, int dy) {
    const auto texts = drawn.find(window);
    if (texts == drawn.end()) return;
    // What is scrolled out of sight is gone.
    std::erase_if(texts->second, [&](const DrawnText& text) {
        const QPoint centre = text.place.center().toPoint();
        return area.contains(centre) && !area.contains(centre + QPoint(dx, dy));
    });
    for (DrawnText& text : texts->second)
        if (area.contains(text.place.center().toPoint())) text.place.translate(dx, dy);
}

// The window that would get the user's input: an open popup before all, then a modal dialog, then
// the active window. If none of these is there, the last visible window, or null when there is
// none.
QWidget* Driver_ActiveTop() {
    if (QWidget* popup = QApplication::activePopupWidget()) return popup;
    const WindowRecord* record = Window_Record(Window_Active());
    QWidget* active = record && record->frame && record->frame->isVisible() ? record->frame.data() : nullptr;
    if (QWidget* modal = QApplication::activeModalWidget())
        return active && active->parentWidget() == modal ? active : modal;  // its own windows take input too
    if (active) return active;
    const std::vector<QWidget*> tops = VisibleTops();
    return tops.empty() ? nullptr : tops.back();
}

std::optional<Thing> Driver_Find(const QString& name) {
    QWidget* top = Driver_ActiveTop();
    if (!top) return std::nullopt;
    std::optional<Thing> found;
    bool numbered = false;
    // "#12" means the child window with the number 12, and the first one in the order of the walk
    // wins. If there is none, nothing is found, and "#12" isn't looked for as a text. "#abc" is no
    // number and goes on to the texts.
    if (const int id = name.mid(1).toInt(&numbered); numbered && name.startsWith(u'#')) {
        if (const WindowRecord* record = Widget_Record(top))
            ForEachWindow(*record, [&](const WindowRecord& window) {
                if (!found && window.widget && window.isChild() && window.id == id) found = ThingOf(window);
            });
        return found;
    }
    // Exactly that text is better than the same without regard to marks and dots; a button is better than the
    // text beside it.
    int best = 0;
    const QString spoken = Spoken(name);
    ForEachThing(*top, [&](const Thing& thing) {
        // An exact text gives 4, a spoken match 2, and a widget that is enabled and can take the
        // focus one more. For "Save", a button "&Save" gets 3 and beats a label "Save:" with 2,
        // but a label "Save" beats both with 4.
        int worth = thing.text == name ? 4 : Spoken(thing.text) == spoken ? 2 : 0;
        if (worth && thing.widget->isEnabled() && thing.widget->focusPolicy() != Qt::NoFocus) ++worth;
        // Only a greater worth replaces what was found, so among equals the first in the order of
        // ForEachThing stays.
        if (worth > best) {
            best = worth;
            found = thing;
        }
    });
    return found;
}

std::vector<Thing> Driver_Things(QWidget& top) {
    std::vector<Thing> things;
    ForEachThing(top, [&](const Thing& thing) { things.push_back(thing); });
    return things;
}

// Drawn pieces of the active window come twice, alone and within their line, so a script can look
// for either. The lines are taken from all visible windows, not only from the active one.
std::vector<QString> Driver_Texts() {
    std::vector<QString> texts;
    if (QToolTip::isVisible()) texts.push_back(QToolTip::text());
    if (QWidget* top = Driver_ActiveTop()) {
        // Pieces that were drawn side by side read as one line.
        std::map<std::pair<Window, int>, std::map<double, QString>> lines;
        ForEachThing(*top, [&](const Thing& thing) { texts.push_back(thing.text); });
        // Pieces are on one line when their lower edges round to the same number: 19.8 and 20.2
        // meet at 20. The inner map sorts by the left edge, whatever the order of painting, so
        // "Born" at 10 and "1850" at 60 read "Born 1850". Of two pieces with the same left edge
        // the later one counts.
        for (const auto& [window, pieces] : drawn)
            if (Window_IsVisible(window))
                for (const DrawnText& piece : pieces)
                    lines[{window, qRound(piece.place.bottom())}][piece.place.left()] = piece.text;
        for (const auto& [place, pieces] : lines) {
            QStringList line;
            for (const auto& [x, text] : pieces) line += text;
            texts.push_back(line.join(u' '));
        }
    }
    return texts;
}

// First the windows with records, hidden ones included, then the visible windows that Qt runs by
// itself.
std::string Driver_Tree() {
    std::ostringstream out;
    for (const WindowRecord* record : Record_TopLevels())
        if (!record->native_input) PrintWindow(out, *record, 0);
    for (QWidget* top : VisibleTops()) {
        const WindowRecord* record = Widget_Record(top);
        if (record && !record->native_input) continue;
        out << top->metaObject()->className() << " \"" << top->windowTitle().toStdString() << "\"\n";
        // The top window is already on the line above and is left out here, except for a menu,
        // whose items all have the menu as their widget.
        ForEachThing(*top, [&](const Thing& thing) {
            if (thing.widget != top || qobject_cast<QMenu*>(top))
                out << "  " << thing.widget->metaObject()->className() << " \"" << thing.text.toStdString()
                    << "\"\n";
        });
    }
    return out.str();
}

// All windows as they lie on the screen, cut to what they cover.
void Driver_SavePicture(const std::string& path) {
    const std::vector<QWidget*> tops = VisibleTops();
    QRect covered;
    for (const QWidget* top : tops) covered |= top->geometry();
    // Also keeps front() below from being called on an empty list.
    if (covered.isEmpty()) return;
    const qreal scale = tops.front()->devicePixelRatioF();
    // The image has the screen's own pixels, but with its ratio set the painter counts in the same
    // units as the windows' geometry.
    QImage image(covered.size() * scale, QImage::Format_RGB32);
    image.setDevicePixelRatio(scale);
    image.fill(QColor(0x60, 0x70, 0x80));
    QPainter painter(&image);
    for (QWidget* top : tops) {
        // Moves the corner of the covered area to 0,0: if that area starts at 100,150, a window at
        // 300,200 is painted at 200,50.
        const QRect place = top->geometry().translated(-covered.topLeft());
        painter.drawPixmap(place.topLeft(), top->grab());
        if (top->isWindow() && tops.size() > 1) {
            painter.setPen(QColor(0, 0, 0, 120));
            // The line runs just outside the window and hides nothing of it: for one that covers
            // 10 to 109, it is drawn at 9 and at 110.
            painter.drawRect(place.adjusted(-1, -1, 0, 0));
        }
    }
    painter.end();
    image.save(QString::fromStdString(path));
}
