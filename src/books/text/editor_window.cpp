/*
 * The editor runs as a modal window over one item of a book, and its text is stored while the user
 * types. A change sets unsaved_since and starts a timer; the timer, a command with a dialog or
 * closing the window then calls TextEd_Save, which does nothing without that mark. RunAndRenumber
 * surrounds the whole session: it notes the stored text before and after and offers one undo step
 * if they differ.
 */
#include "books/text/editor_window.h"

#include "books/output/item_loop.h"
#include "books/text/editor_state.h"
#include "platform/base/errors/error.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/desktop_place.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/modal_window.h"
#include "platform/ui/windows/size_limits.h"
#include "richtext/rtf/rtf_writer.h"
#include "storage/books/book_numbering.h"
#include "storage/pages/undo.h"
#include "texts/books.h"
#include "texts/undo.h"
#include "viewkit/frame/generic_window.h"

namespace {

using namespace std::chrono_literals;

constexpr int kSaveTimer = 1;
// Whoever never pauses loses no more than this either.
constexpr std::chrono::milliseconds kPause = 500ms, kLongestUnsaved = 4s;
// Counted from 0: the second popup of the menu bar also serves as the context menu.
constexpr int kEditPopup = 1;

// ---- where the window stands ----

constexpr char kSection[] = "Preferences", kMaximized[] = "TextEdWindowMax";
constexpr char kKeys[] = "VKWTEXTEDITORACCELERATORS";
// Loading and storing go through the same rows, so a key can't be read into one edge and written
// from another.
constexpr struct {
    const char* key;
    int Rect::*edge;
    int usual;
} kEdges[] = {{"TextEdWindowLeft", &Rect::left, 10},
              {"TextEdWindowRight", &Rect::right, 620},
              {"TextEdWindowTop", &Rect::top, 10},
              {"TextEdWindowBottom", &Rect::bottom, 460}};
constexpr Size kSmallest{360, 240};

// On the screen, even if that is another one now.
Rect LoadPlace() {
    Rect place;
    // The limits keep odd settings from overflowing in the sums below.
    for (const auto& row : kEdges)
        place.*row.edge = std::clamp(Ini_GetInt(kSection, row.key, row.usual), -30000, 30000);
    // Needs left and top already read. With left at 500 and right at 620, right becomes 860.
    place.right = std::max(place.right, place.left + kSmallest.cx);
    place.bottom = std::max(place.bottom, place.top + kSmallest.cy);
    return Window_OnDesktop(place);
}

void StorePlace(Window window) {
    Ini_PutBool(kSection, kMaximized, Window_IsMaximized(window));
    // The edges of a maximized or minimized window aren't its normal place, so those stored before
    // are kept.
    if (Window_IsMaximized(window) || Window_IsMinimized(window)) return;
    for (const auto& row : kEdges) Ini_PutInt(kSection, row.key, Window_Rect(window).*row.edge);
}

// ---- saving ----

void OnChange(TextEditor& editor) {
    const auto now = std::chrono::steady_clock::now();
    // Only the first change since the last save sets the mark; later ones must not push the limit
    // back.
    if (!editor.unsaved_since) editor.unsaved_since = now;
    const auto left =
        std::chrono::duration_cast<std::chrono::milliseconds>(*editor.unsaved_since + kLongestUnsaved - now);
    // Each change restarts the timer. The first one waits 500 ms; one that comes 3.8 s after it
    // waits only the 200 ms left; past 4 s the negative rest becomes 1 ms.
    Timer_Set(editor.window, kSaveTimer, static_cast<int>(std::clamp(left, 1ms, kPause).count()));
}

// Not under a dialog, whose action may be half done. After a failure the next change tries again.
void OnPause(TextEditor& editor) {
    // The timer keeps running here, so it tries again until the dialog has gone.
    if (!Window_IsEnabled(editor.window)) return;
    // Stopped before saving, or a failing save would show its error again at every tick.
    Timer_Kill(editor.window, kSaveTimer);
    // If the save fails, the mark stays, and the next change gets a full waiting time instead of 1
    // ms.
    if (editor.unsaved_since) editor.unsaved_since = std::chrono::steady_clock::now();
    TextEd_Save(editor);
}

// An ordinary failure was shown to the user, and mustn't take his text away. False then.
template <class Work>
bool Survive(Work work) {
    try {
        work();
        return true;
    } catch (const ProgramError& error) {
        // Graver errors go on to the caller, and so does any exception that isn't a ProgramError.
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
        return false;
    }
}

LResult Editor_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    TextEditor& editor = *FromParam<TextEditor>(Window_GetLong(window, SLOT_RECORD));
    const Window canvas = editor.canvas.window();
    switch (message) {
        case WM_SIZE: Window_Move(canvas, 0, 0, PointOf(lParam).x, PointOf(lParam).y); return 0;
        case WM_SETFOCUS: Focus_Set(canvas); return 0;
        case WM_INITMENUPOPUP: TextEd_UpdateMenu(editor, reinterpret_cast<Menu>(wParam)); return 0;
        case WM_RBUTTONUP:
            TrackPopupMenu(GetSubMenu(GetMenu(window), kEditPopup), Window_ToScreen(canvas, PointOf(lParam)),
                           window);
            return 0;
        case WM_TIMER: Survive([&] { OnPause(editor); }); return 0;
        case WM_CLOSE: TextEd_Close(editor); return 0;
        case WM_COMMAND:
            // Windows sends a control's handle in lParam, and 0 for menus and accelerators; a
            // message from the canvas thus means that the text has changed.
            if (lParam)
                OnChange(editor);
            else
                Survive([&] { TextEd_OnCommand(editor, LoWord(wParam)); });
            return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

void RunWindow(TextEditor& editor) {
    editor.canvas.Create(editor.window, !editor.CanChange());
    Window_SetMinimumSize(editor.window, kSmallest);
    editor.canvas.Follow();
    // Posted, not called, so that the check starts when the modal loop is running.
    if (editor.only_spelling) Window_PostMessage(editor.window, WM_COMMAND, CommandSpellCheck);
    Window_RunModal(editor.window, Ini_GetBool(kSection, kMaximized, false) ? SW_MAXIMIZE : SW_SHOW,
                    LoadAccelerators(kKeys), [&] { return editor.closed; });
}

bool Run(AppState& app, const BookItem& item, bool only_spelling) {
    // Declared before the editor, which refers to its view, and so destroyed after it.
    const ShownItem shown(app, item);
    TextEditor editor(static_cast<TextEdView&>(shown.view()), item);
    editor.only_spelling = only_spelling;
    if (editor.view.lost_pictures) {
        MsgBox_Warning(app.main_window, Text::PicturesLost);
        // Nobody has typed yet, but without this mark TextEd_Save would return at once.
        editor.unsaved_since = std::chrono::steady_clock::now();
        TextEd_Save(editor);
    }
    editor.window =
        GenWnd_Create(0, Book_GetItemTitle(*app.file, item), WS_OVERLAPPEDWINDOW & ~WS_MINIMIZEBOX,
                      LoadPlace(), app.main_window, LoadMenu("VKWMENUTEXTEDITOR", LoadAccelerators(kKeys)),
                      Editor_WndProc, AsParam(&editor));
    try {
        RunWindow(editor);
    } catch (...) {  // the program is ending
        // The text lives in the editor and not in the window, so it can still be saved after this.
        Window_Destroy(editor.window);
        Error_Try([&] { TextEd_Save(editor); });
        throw;
    }
    Window_Destroy(editor.window);
    editor.view.pages_down = static_cast<int>(editor.view.layout.page_count());
    return editor.spelling_finished;
}

// It was saved many times while it was written. One Undo brings it back as it was before, also after a look
// at it.
bool RunAndRenumber(AppState& app, const BookItem& item, bool only_spelling) {
    FamilyFile& file = *app.file;
    const UndoWayKept last_step(file);
    // What isn't committed yet stays so until he has changed the text: a picture that he deleted before he
    // looked comes back into it, too.
    std::optional<CacheHold> looks;
    if (Undo_CanUndo(file)) looks.emplace(file);
    const auto way_to_this = [&file, item] {
        // Text and page count are captured by value at the moment of the call. Called before and
        // after the session, it gives the way back and the way forward.
        return [&file, item, text = BookText_Load(file, item), pages = Book_GetItemPageCount(file, item)] {
            BookText_Save(file, item, text);
            Book_SetItemPageCount(file, item, pages);
            Book_RenumberAll(file, item.book);
        };
    };
    const auto stored = [&] {  // the second has the sizes of the pictures
        // The copy leaves out lost pictures on both sides of the comparison, so their removal
        // alone doesn't count as a change.
        const BookText loaded = BookText_Load(file, item),
                       text = BookText_Copy(loaded, Rich_WholeRange(loaded.doc));  // without lost pictures
        return std::pair(Rtf_Text(text.doc), text.pictures);
    };
    // Both must be taken before Run, which overwrites the stored text.
    const auto before = stored();
    const auto back = way_to_this();
    const bool finished = Run(app, item, only_spelling);
    Book_RenumberAll(file, item.book);
    looks.reset();
    // The contents are compared, so typing a letter and deleting it again offers no step.
    if (stored() != before) Survive([&] { Undo_OfferWayBack(file, Undo::Typing, {back, way_to_this()}); });
    Focus_Set(app.view);
    return finished;
}

}  // namespace

void TextEd_Save(TextEditor& editor) {
    if (!editor.unsaved_since || !editor.CanChange()) return;
    FamilyFile& file = editor.file();
    Undo_StoreTyped(file, [&] {
        // A typing action that is still open is continued, so repeated saves don't each begin a
        // new one.
        if (Undo_GetAction(file) != Undo::Typing || Undo_WasToggled(file))
            Undo_BeginAction(file, Undo::Typing);
        BookText_Save(file, editor.item, editor.view.text);
        Book_SetEdited(file, editor.item.book, DateSystem());
    });
    // Reached only if storing succeeded; after an exception the text still counts as unsaved.
    editor.unsaved_since.reset();
    Undo_Save(file);
}

void TextEd_Close(TextEditor& editor) {
    // If the text can't be saved, the window closes only on a Yes, and No is the default button.
    if (!Survive([&] { TextEd_Save(editor); }) &&
        MsgBox_StringId(editor.window, Text::CloseUnsaved, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) !=
            IDYES)
        return;
    StorePlace(editor.window);
    // This ends the modal loop; the window itself is destroyed in Run.
    editor.closed = true;
}

void TextEd_OpenEditor(AppState& app, const BookItem& item) { RunAndRenumber(app, item, false); }
bool TextEd_SpellCheckItem(AppState& app, const BookItem& item) { return RunAndRenumber(app, item, true); }
