// Menus on the screen: the bar of a window and popups, shown by Qt's menus.

#include <QActionGroup>
#include <QMenuBar>
#include <QTimer>

#include "platform/ui/internal/menu_data.h"
#include "platform/ui/internal/windows.h"

namespace {

// Asks its owner what it holds each time it opens (WM_INITMENUPOPUP).
class PopupMenu : public QMenu {
  public:
    // position goes to the owner as the lParam of WM_INITMENUPOPUP, and keys says whether the text
    // after a tab is kept.
    PopupMenu(Menu menu, int position, Window owner, bool keys, QWidget* parent)
        : QMenu(parent), menu_(menu), position_(position), owner_(owner), keys_(keys) {
        Fill();  // an empty one would not open
        connect(this, &QMenu::aboutToShow, this, [this] {
            // Has to run before the message: the bar uses it to send WM_INITMENU, which the owner
            // gets ahead of WM_INITMENUPOPUP.
            if (first) first();
            CalledByQt([&] {
                Window_SendMessage(owner_, WM_INITMENUPOPUP, reinterpret_cast<WParam>(menu_), position_);
            });
            // The owner may have changed the items while it handled the message, so they are read
            // again before the menu shows.
            Fill();
        });
        connect(this, &QMenu::hovered, this, [this](QAction* action) {
            if (!actions().contains(action)) return;  // told by the menu that holds it
            CalledByQt([&] { TellSelected(action); });
        });
    }

    // Set by MenuBar for the menus right below its titles; submenus and TrackPopupMenu leave it
    // empty.
    std::function<void()> first;  // before it is asked

  private:
    // Builds the actions anew from the menu's data. A submenu is a PopupMenu whose constructor
    // fills itself, so the whole tree below is built too. When the menu has no data it is left
    // empty.
    void Fill() {
        clear();
        // clear() takes the submenus' actions out of the list but leaves the submenus, which are
        // children of this widget; without this they would pile up with each opening.
        qDeleteAll(findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
        const MenuData* data = Menu_Data(menu_);
        if (!data) return;
        int position = 0;
        for (const MenuItem& item : data->items) {
            if (item.state & MF_SEPARATOR) {
                addSeparator();
                // A separator counts as well, so that position stays the index in the menu's
                // items.
                ++position;
                continue;
            }
            QString text = QString::fromStdU16String(item.text);
            // Without keys, "Open\tCtrl+O" becomes "Open".
            if (const qsizetype tab = text.indexOf(u'\t'); !keys_ && tab >= 0) text.truncate(tab);
            QAction* action;
            if (item.popup) {
                auto* below = new PopupMenu(item.popup, position, owner_, keys_, this);
                below->setTitle(text);
                action = addMenu(below);
            } else {
                action = addAction(text);
                const int id = item.id;
                // Posted, not sent, so the command runs from the message queue and not inside Qt's
                // signal. The id is copied because the item may be gone by the time of the click.
                connect(action, &QAction::triggered, this,
                        [owner = owner_, id] { Window_PostMessage(owner, WM_COMMAND, id, 0); });
            }
            // What TellSelected reports later: a submenu is known by its position, a command by
            // its id.
            action->setData(item.popup ? position : item.id);
            action->setEnabled(!(item.state & MF_GRAYED));
            if (item.state & MF_CHECKED) {
                // Qt draws a bullet in place of a tick for an action in an exclusive group. The
                // group is the action's child and goes away with it.
                if (item.bullet) (new QActionGroup(action))->addAction(action);
                action->setCheckable(true);
                action->setChecked(true);
            }
            ++position;
        }
    }

    // The low word is the id or position, the high word the flags: a grayed submenu at position 2
    // gives 2 below and MF_POPUP | MF_GRAYED above.
    void TellSelected(const QAction* action) {
        const unsigned flags =
            (action->menu() ? unsigned{MF_POPUP} : 0u) | (action->isEnabled() ? 0u : unsigned{MF_GRAYED});
        Window_SendMessage(owner_, WM_MENUSELECT, MakeLong(action->data().toInt(), static_cast<int>(flags)),
                           reinterpret_cast<LParam>(menu_));
    }

    Menu menu_;
    int position_;
    Window owner_;
    bool keys_;  // shows the keys of commands
};

void TellClosed(Window owner) {
    // In WM_MENUSELECT, flags of 0xFFFF with no menu mean that the menu has closed.
    CalledByQt([&] { Window_SendMessage(owner, WM_MENUSELECT, MakeLong(0, 0xFFFF), 0); });
}

class MenuBar : public QMenuBar {
  public:
    MenuBar(Menu menu, Window owner, QWidget* parent) : QMenuBar(parent), menu_(menu), owner_(owner) {
        // The bar has to stay a widget inside the frame, also on systems with one bar for all
        // programs, because Menu_BarHeight places it and reserves its height.
        setNativeMenuBar(false);
        Update();
    }

    Menu menu() const { return menu_; }

    // Many changes in a row lead to one Update, once control is back in the event loop. The timer
    // is bound to the bar, so nothing runs if the bar is deleted first.
    void ChangeSoon() {
        if (!waiting_) QTimer::singleShot(0, this, [this] { Update(); });
        waiting_ = true;
    }

    // The titles; what hangs below them is asked for when it opens. Not while one is open.
    void Update() {
        waiting_ = false;
        const MenuData* data = Menu_Data(menu_);
        if (!data) return;
        // Rebuilding would delete the menu the user is in. Nothing is lost, for Closed calls
        // Update again.
        if (activeAction() && activeAction()->menu() && activeAction()->menu()->isVisible()) return;
        const QList<QAction*> before = actions();
        // With the same number of items and the same popups in the same places, the existing
        // actions stay and only texts and states are refreshed. Once the counts differ the loop
        // doesn't start, so it can't read past the items.
        bool same = before.size() == static_cast<qsizetype>(data->items.size());
        for (qsizetype i = 0; same && i < before.size(); ++i)
            same = before[i]->property("popup").toULongLong() == NumberOf(data->items[i].popup);
        if (!same) Rebuild(*data);
        const QList<QAction*> titles = actions();
        for (qsizetype i = 0; i < titles.size(); ++i) {
            titles[i]->setText(QString::fromStdU16String(data->items[i].text));
            titles[i]->setEnabled(!(data->items[i].state & MF_GRAYED));
        }
    }

  private:
    static qulonglong NumberOf(Menu popup) { return reinterpret_cast<std::uintptr_t>(popup); }

    void Rebuild(const MenuData& data) {
        clear();
        qDeleteAll(findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
        for (int i = 0; i < static_cast<int>(data.items.size()); ++i) {
            const MenuItem& item = data.items[i];
            QAction* action;
            if (item.popup) {
                auto* popup = new PopupMenu(item.popup, i, owner_, true, this);
                action = addMenu(popup);
                popup->first = [this] { Opened(); };
                connect(popup, &QMenu::aboutToHide, this, [this] { Closed(); });
            } else {
                // The text can be empty here: Update, the caller, sets the titles right after.
                action = addAction(QString());
                connect(action, &QAction::triggered, this,
                        [owner = owner_, id = item.id] { Window_PostMessage(owner, WM_COMMAND, id, 0); });
            }
            // Kept for the comparison in Update; 0 stands for a title without a popup.
            action->setProperty("popup", NumberOf(item.popup));
        }
    }

    // WM_INITMENU is sent only when the count leaves 0, so once for a whole walk along the titles.
    void Opened() {
        if (!open_++)
            CalledByQt([&] { Window_SendMessage(owner_, WM_INITMENU, reinterpret_cast<WParam>(menu_)); });
    }

    // Going from one title to the next closes and opens: only when none is left open the menu has closed.
    void Closed() {
        // The count falls only after the next menu had its chance to open. Going from one title to
        // its neighbour, open_ runs 1, 2, 1, and the owner hears neither a close nor a second
        // WM_INITMENU.
        QTimer::singleShot(0, this, [this] {
            if (--open_) return;
            TellClosed(owner_);
            Update();
        });
    }

    Menu menu_;
    Window owner_;
    int open_ = 0;
    bool waiting_ = false;
};

// The cast relies on a QMenuBar directly below the frame being one made by Menu_AttachBar.
MenuBar* BarOf(const WindowRecord& record) {
    if (!record.frame) return nullptr;
    return static_cast<MenuBar*>(record.frame->findChild<QMenuBar*>(QString(), Qt::FindDirectChildrenOnly));
}

}  // namespace

// The old bar is deleted first, so that BarOf can't find it beside the new one. A window without a
// menu ends up without a bar.
void Menu_AttachBar(WindowRecord& record) {
    delete BarOf(record);
    if (!record.menu) return;
    auto* bar = new MenuBar(record.menu, record.handle, record.frame);
    Record_BindWidget(bar, nullptr);
    // Qt keeps a child hidden that is added to a visible window until it is shown.
    bar->show();
}

// Also puts the bar in its place. The height depends on the width, as titles that don't fit go to
// another row.
int Menu_BarHeight(const WindowRecord& record, int width) {
    MenuBar* bar = BarOf(record);
    if (!bar) return 0;
    const int height = bar->heightForWidth(width);
    bar->setGeometry(0, 0, width, height);
    return height;
}

// A letter of 0 opens the first enabled title. Returns false if there is no bar or no title fits.
bool Menu_OpenByLetter(Window top, char16_t letter) {
    const WindowRecord* record = Window_Record(top);
    MenuBar* bar = record ? BarOf(*record) : nullptr;
    if (!bar) return false;
    // A change may still be waiting for its timer, and the marks are read from the titles below.
    bar->Update();
    for (QAction* action : bar->actions()) {
        const QKeySequence mark = QKeySequence::mnemonic(action->text());
        // Setting 0x20 makes the case of plain letters equal: 'F' is 0x46 and becomes 0x66, which
        // is 'f'.
        if (!action->isEnabled() || (letter && (mark.isEmpty() || (mark[0].key() | 0x20) != (letter | 0x20))))
            continue;
        CallQt([&] { bar->setActiveAction(action); });
        return true;
    }
    return false;
}

void MenuBar_Changed(Menu menu) {
    for (const WindowRecord* record : Record_TopLevels())
        if (record->menu == menu)
            if (MenuBar* bar = BarOf(*record)) bar->ChangeSoon();
}

Menu GetMenu(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record && Menu_Data(record->menu) ? record->menu : nullptr;
}

// Returns only after the popup has closed: it lives on this stack frame, and its handler writes to
// closed here.
void TrackPopupMenu(Menu popup, Point screen, Window owner) {
    const WindowRecord* record = Window_Record(Window_TopLevel(owner));
    if (!record || !Menu_Data(popup)) return;
    PopupMenu menu(popup, 0, owner, false, record->frame);
    bool closed = false;
    QObject::connect(&menu, &QMenu::aboutToHide, &menu, [&] {
        closed = true;
        Queue_Wake();
    });
    CallQt([&] { menu.popup(QPoint(screen.x, screen.y)); });
    // A popup that never showed doesn't hide either, so closed would stay false and the loop would
    // not end.
    if (menu.isVisible()) Modal_Loop([&] { return closed; });
    TellClosed(owner);
    Exception_RaiseKept();
}
