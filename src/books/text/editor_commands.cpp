// The menus of the editor's window.

#include <cmath>

#include "books/text/editor_dialogs.h"
#include "books/text/editor_state.h"
#include "books/text/text_pictures.h"
#include "pictures/edit/more_about_dialog.h"
#include "pictures/input/scrapbook_picker.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/transfer.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "richtext/rtf/rtf_reader.h"
#include "richtext/rtf/rtf_writer.h"
#include "richtext/text_writer.h"
#include "search/replace/replace_dialog.h"
#include "search/tools/spelling_commands.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "texts/books.h"
#include "texts/shared.h"
#include "viewkit/dialogs/text_format_dialog.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/printing/print_run.h"
#include "viewkit/view/view_base.h"

namespace {

// A single table ties each menu command to its conditions and its function, and the same table
// both greys the menu items and runs the commands. TextEd_OnCommand looks up the row, checks its
// needs again, saves the text if a dialog follows, runs the function and scrolls to the caret. The
// functions change the text through the editor's TextEditing and redraw by View_Rebuild where
// something beside the text has changed. Copy and Paste also share a CopiedText kept per file,
// which lets pictures survive a trip over the clipboard.
constexpr int kHelpTopic = 9200000;
constexpr int kIndentStep = kRichUnitsPerInch / 2;
constexpr float kNarrowestPicture = 0.2f;  // inches

// ---- the clipboard ----

// Rich text names pictures only by their numbers. What was copied last keeps them, for the texts of this
// file.
struct CopiedText {
    std::string rtf;
    BookText text;
};

// The RTF is made once and serves twice: it goes onto the clipboard, and the same string stays in
// the file's state as the mark by which Paste knows its own copy.
void Copy(TextEditor& editor) {
    BookText text = BookText_Copy(editor.view.text, editor.editing.selection());
    std::string rtf = Rtf_Text(text.doc);
    Clipboard_Open(editor.app().main_window);
    Clipboard_Empty();
    Clipboard_SetText(PlainText_Of(text.doc));
    Clipboard_SetRichText(rtf);
    Clipboard_Close();
    // String and text are replaced together, so a match on the string means that these pictures
    // belong to it. The moves come last because the clipboard calls above still read both.
    File_State<CopiedText>(editor.file()) = {std::move(rtf), std::move(text)};
}

void Insert(TextEditor& editor, BookText text) {
    // The range is tested before the list is read. Text from another program comes with an empty
    // list, so even picture number 0 counts as past the end. An object may also have become
    // invalid in the file since it was copied.
    const bool without_pictures = BookText_DropPictures(text.doc, [&](const RichObject& object) {
        return object.number >= std::ssize(text.pictures) ||
               !BookObj_IsValid(editor.file(), text.pictures[object.number]);
    });
    // The copy hangs on the file, not on this editor, so it may have been made in an item with
    // other measurements.
    BookObj_RefitAll(editor.view, text);
    // At most one box appears: the note on pictures left behind comes only once the text has been
    // inserted.
    if (!editor.editing.Insert(text))
        MsgBox_Warning(editor.window, Text::TooManyPictures);
    else if (without_pictures)
        MsgBox_StringId(editor.window, Text::PicturesStayBehind, MB_OK | MB_ICONINFORMATION);
}

void Paste(TextEditor& editor) {
    const CopiedText& own = File_State<CopiedText>(editor.file());
    // Rich text is preferred to plain text, and a clipboard with neither gets just the message. If
    // the strings are equal, the stored text is copied and not moved out, so it can be pasted
    // again. Any other RTF gets an empty picture list, and Insert then takes out its picture
    // marks.
    if (const std::string rtf = Clipboard_GetRichText(); !rtf.empty())
        Insert(editor, rtf == own.rtf ? own.text : BookText{Rtf_Read(rtf), {}});
    else if (Clipboard_HasText())
        editor.editing.Insert(Clipboard_GetText());
    else if (!Clipboard_GetTransfer().MediaTypes().empty())
        MsgBox_StringId(editor.window, Text::PicturesStayBehind, MB_OK | MB_ICONINFORMATION);
}

// ---- words ----

void Replace(TextEditor& editor) {
    // A reference, so that each search flattens the text as it stands after the replacements
    // already made.
    const RichTextDoc& doc = editor.view.text.doc;
    const auto search = [&](ReplaceRun& run) {
        run.Search(
            {BookText_Flat(doc), SIZE_MAX, Window_GetText(editor.window), [&](const ReplacedText& replaced) {
                 editor.editing.Replace(replaced.occurrences, replaced.replacement);
                 editor.canvas.Follow();
                 return 0;
             }});
    };
    Replace_RunInTextItem(editor.app(), editor.window, search, [&](TextSpan found) {
        // The span counts in the flattened text and has to be turned back into a range of the same
        // document before it can be selected.
        editor.editing.Select(BookText_RangeOf(doc, found));
        editor.canvas.Follow();
    });
    Cache_SetHold(editor.file(), false);  // here the editor's own undo takes replacements back
}

void CheckSpelling(TextEditor& editor) {
    if (!editor.only_spelling) Spell_LoadNames(editor.file());
    // The result is kept in the editor because Run returns it after the window has gone.
    editor.spelling_finished = Spell_CheckControl(editor.window, editor.canvas.window()) == SpellFinished;
    // When only the spelling was asked for, the window closes whether the check was finished or
    // broken off, and without the closing message.
    if (editor.only_spelling)
        TextEd_Close(editor);
    else if (editor.spelling_finished)
        MsgBox_StringId(editor.window, Text::SpellingDone, MB_OK, String_Load(Text::SpellCheckComplete));
}

// ---- formats ----

bool CharFormat::*SwitchOf(int command) {
    // Whatever is neither bold nor italic counts as underline, so callers may pass only these
    // three commands.
    return command == EditorBold     ? &CharFormat::bold
           : command == EditorItalic ? &CharFormat::italic
                                     : &CharFormat::underline;
}

void Toggle(TextEditing& editing, int command) {
    // The new state is decided once, before any letter changes. A selection with mixed letters
    // therefore becomes uniform instead of having each letter flipped.
    const bool on = !(editing.char_format().*SwitchOf(command));
    editing.ChangeCharacters([&](CharFormat& format) { format.*SwitchOf(command) = on; });
}

void ChooseFont(TextEditor& editor) {
    // An empty function means that the dialog was cancelled.
    if (const auto change = TextFontDlg_Run(editor.window, editor.editing.char_format()))
        editor.editing.ChangeCharacters(change);
}

void ChooseTextColor(TextEditor& editor) {
    const ColorRef before = editor.editing.char_format().color, color = ChooseColor(editor.window, before);
    // Getting the same colour back counts as no change, so the text isn't touched.
    if (color != before) editor.editing.ChangeCharacters([&](CharFormat& format) { format.color = color; });
}

// This needs ParaAlign to count from 0 in the order of the commands: EditorAlignLeft, 6020, gives
// 0 and EditorAlignJustified, 6023, gives 3.
ParaAlign AlignmentOf(int command) { return static_cast<ParaAlign>(command - EditorAlignLeft); }

void Align(TextEditor& editor, int command) {
    editor.editing.ChangeParagraphs([&](ParaFormat& format) { format.align = AlignmentOf(command); });
}

// Some room for the text is always left.
void Indent(TextEditor& editor, int step) {
    // Two steps of half an inch, so one inch of the width stays free: in a text 6 inches wide the
    // indent ends at 5.
    const int most = editor.view.layout.shape().width - 2 * kIndentStep;
    editor.editing.ChangeParagraphs([&](ParaFormat& format) {
        // The upper limit is applied first, so the lower ones win in a very narrow text. A hanging
        // first line has a negative first_indent, and the left indent must at least balance it or
        // the line would start left of the margin. With a first_indent of minus half an inch,
        // "less" stops at half an inch; without one it stops at 0.
        format.left_indent = std::max({std::min(format.left_indent + step, most), -format.first_indent, 0});
    });
}

void FormatCaptions(TextEditor& editor) {
    if (TextFmt_RunDialog(editor.window, editor.file(), {.style = editor.view.style, .kind = PermTextEditor}))
        View_Rebuild(editor.view);
}

// ---- pictures ----

void BookObj_Insert(TextEditor& editor) {
    // Asked before the picker opens, so that nobody chooses a picture that can't be taken.
    if (!editor.editing.HasRoomFor(1)) return MsgBox_Warning(editor.window, Text::TooManyPictures);
    const ScrapbookChoice choice = Pic_InsertScrapbookPicture(
        editor.file(), editor.window, {.individual = editor.app().individual, .with_objects = true});
    if (!choice.attachment) return;
    // The text holds one picture with the number 0, which is the index of the only entry in the
    // list beside it. Insert thus treats it like any pasted text.
    Insert(editor,
           {BookText_OfPicture({.number = 0}, editor.editing.char_format()),
            {{choice.attachment, Attch_GetObj(editor.file(), choice.attachment), choice.show_caption}}});
    editor.editing.Move(CaretMove::Left, true);  // selected, so that it can be sized
}

void BookObj_Format(TextEditor& editor, const RichObject& object) {
    const TextEdView& view = editor.view;
    // The number in the text is an index into the view's list; at() throws if the two don't fit
    // together.
    const BookObjEntry& entry = view.text.pictures.at(object.number);
    const auto inches = [](int length) { return static_cast<float>(length) / ViewInch; };
    float width = inches(BookObj_WidthOf(object));
    const float widest = inches(BookObj_MaxWidth(BookObj_NaturalSize(view, entry), BookObj_Room(view)));
    // The width is changed only when the user confirms, so a cancelled dialog leaves the picture
    // alone.
    if (!PictureWidthDlg_Run(editor.file(), editor.window, width, kNarrowestPicture, widest)) return;
    const RichObject sized =
        BookObj_Sized(view, entry, object.number, static_cast<int>(std::lround(width * ViewInch)));
    // The picture is the selected character, so changing the selection's format resizes just this
    // one.
    editor.editing.ChangeCharacters([&](CharFormat& format) { format.object = sized; });
}

void BookObj_Info(TextEditor& editor, const RichObject& object) {
    FamilyFile& file = editor.file();
    const RecordNo picture = editor.view.text.pictures.at(object.number).attachment;
    // The dialog is told when the file can't be changed, since this command is also offered for
    // texts that may only be read.
    if (Scrap_RunInfoDialog(file, picture, editor.window, Obj_GetOwner(file, picture), !editor.CanChange()))
        View_Rebuild(editor.view);
}

// ---- printing ----

// The dialogs of printing belong to the main window.
void Print(TextEditor& editor, int command) {
    // The dialogs have another owner, so they wouldn't disable this window themselves. While it is
    // disabled, OnPause doesn't save either.
    Window_Enable(editor.window, false);
    struct Enable {
        const TextEditor& editor;
        // Being a destructor, this also enables the window again when printing throws.
        ~Enable() { Window_Enable(editor.window, true); }
    };
    {
        const Enable again{editor};
        View_Rebuild(editor.view);
        if (command == CommandPrint) Telemetry("Print", "Text Editor");
        command == CommandPrint ? Print_RunCommand(editor.view, false) : Print_RunPageSetup(editor.view);
    }
    // After the inner block, because a window that is still disabled can't pass the focus to its
    // canvas.
    Focus_Set(editor.canvas.window());
}

// ---- the table ----

enum Need : unsigned {
    // The needs are bits that can be combined; a row with 0 can run at any time.
    Writable = 1,
    Selection = 2,
    Picture = 4,
    Dialog = 8 /* the text is saved before it opens */
};
// The function is given its command, so one function can serve several rows, as Align does for
// four. A new command needs its row here, or TextEd_OnCommand ignores it.
struct EditorRow {
    int command;
    unsigned needs;
    void (*run)(TextEditor&, int command);
};

// clang-format off
constexpr EditorRow kCommands[] = {
    {CommandPageSetup,       Dialog,               Print},
    {CommandPrint,           Dialog,               Print},
    {EditorClose,            0,                    [](TextEditor& e, int) { TextEd_Close(e); }},
    {CommandUndo,            Writable,             [](TextEditor& e, int) { e.editing.Undo(); }},
    {EditorRedo,             Writable,             [](TextEditor& e, int) { e.editing.Redo(); }},
    {CommandCut,             Writable | Selection, [](TextEditor& e, int) { Copy(e), e.editing.Erase(CaretMove::Right); }},
    {CommandCopy,            Selection,            [](TextEditor& e, int) { Copy(e); }},
    {CommandPaste,           Writable,             [](TextEditor& e, int) { Paste(e); }},
    {CommandDelete,          Writable | Selection, [](TextEditor& e, int) { e.editing.Erase(CaretMove::Right); }},
    {EditorSelectAll,        0,                    [](TextEditor& e, int) { e.editing.Select(Rich_WholeRange(e.view.text.doc)); }},
    {CommandReplace,         Dialog,               [](TextEditor& e, int) { Replace(e); }},
    {CommandSpellCheck,      Writable | Dialog,    [](TextEditor& e, int) { CheckSpelling(e); }},
    {EditorFont,             Writable | Dialog,    [](TextEditor& e, int) { ChooseFont(e); }},
    {EditorColor,            Writable | Dialog,    [](TextEditor& e, int) { ChooseTextColor(e); }},
    {EditorBold,             Writable,             [](TextEditor& e, int c) { Toggle(e.editing, c); }},
    {EditorItalic,           Writable,             [](TextEditor& e, int c) { Toggle(e.editing, c); }},
    {EditorUnderline,        Writable,             [](TextEditor& e, int c) { Toggle(e.editing, c); }},
    {EditorAlignLeft,        Writable,             Align},
    {EditorAlignCenter,      Writable,             Align},
    {EditorAlignRight,       Writable,             Align},
    {EditorAlignJustified,   Writable,             Align},
    {EditorIndentMore,       Writable,             [](TextEditor& e, int) { Indent(e, kIndentStep); }},
    {EditorIndentLess,       Writable,             [](TextEditor& e, int) { Indent(e, -kIndentStep); }},
    {CommandTextStyles,      Writable | Dialog,    [](TextEditor& e, int) { FormatCaptions(e); }},
    {EditorInsertPicture,    Writable | Dialog,    [](TextEditor& e, int) { BookObj_Insert(e); }},
    {EditorSizePicture,      Writable | Picture | Dialog, [](TextEditor& e, int) { BookObj_Format(e, e.editing.SelectedPicture()->object); }},
    {CommandMoreAboutObject, Picture | Dialog,     [](TextEditor& e, int) { BookObj_Info(e, e.editing.SelectedPicture()->object); }},
    {EditorHelp,             0,                    [](TextEditor& e, int) { Window_PostMessage(e.app().main_window, HelpMessage(), 0, kHelpTopic); }},
};
// clang-format on

bool CanRun(const TextEditor& editor, const EditorRow& row) {
    const TextEditing& editing = editor.editing;
    // For undo and redo the editor's own history alone decides.
    if (row.command == CommandUndo) return editing.CanUndo();
    if (row.command == EditorRedo) return editing.CanRedo();
    // Each need that a row doesn't name is passed over. The test for a picture is what allows the
    // rows above to use SelectedPicture() without checking it for null.
    return !(row.needs & Writable && !editor.CanChange()) &&
           !(row.needs & Selection && !editing.HasSelection()) &&
           !(row.needs & Picture && !editing.SelectedPicture());
}

}  // namespace

void TextEd_UpdateMenu(const TextEditor& editor, Menu popup) {
    // All rows are applied to whichever popup is opening, so commands can be moved between menus
    // without a change here.
    for (const EditorRow& row : kCommands) Menu_Enable(popup, row.command, CanRun(editor, row));
    for (const int command : {EditorBold, EditorItalic, EditorUnderline})
        Menu_Check(popup, command, editor.editing.char_format().*SwitchOf(command));
    // The loop needs the four alignment commands to have consecutive numbers.
    for (int command = EditorAlignLeft; command <= EditorAlignJustified; ++command)
        Menu_Check(popup, command, editor.editing.para_format().align == AlignmentOf(command));
}

void TextEd_OnCommand(TextEditor& editor, int command) {
    const auto row = std::ranges::find(kCommands, command, &EditorRow::command);
    // The menu's greying isn't enough, as a command can come without the menu: RunWindow posts the
    // spelling check itself.
    if (row == std::end(kCommands) || !CanRun(editor, *row)) return;
    // If saving throws, the command isn't run at all.
    if (row->needs & Dialog) TextEd_Save(editor);
    row->run(editor, command);
    // This holds after EditorClose too, since TextEd_Close only marks the editor as closed and
    // doesn't destroy it.
    editor.canvas.Follow();
    if (row->needs & Dialog) Undo_Save(editor.file());  // what the dialog has changed beside the text
}
