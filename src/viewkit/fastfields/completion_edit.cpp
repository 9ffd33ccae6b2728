#include "viewkit/fastfields/completion_edit.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>

#include "model/names/name_format.h"
#include "model/names/names_in_file.h"
#include "model/names/surname_forms.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "storage/indexes/source_index.h"
#include "texts/help.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/fastfields/word_lists.h"
#include "viewkit/help_aids.h"

namespace {

struct FieldClassOf {
    int label;
    bool form_keys;  // the form is asked first, and Tab, Enter and Esc type nothing
    int id = 0;      // from SuperClass_Register
};
FieldClassOf kClasses[] = {{Name::FieldClass, true},
                           {Name::SecondFieldClass, true},
                           {Name::ThirdFieldClass, false},
                           {Name::FourthFieldClass, true}};

struct FieldData {
    std::weak_ptr<WordList> list;
    const FamilyFile* file = nullptr;  // as long as its list is there
    FIELDCODE code = 0;
    bool completes = false;
    bool names = false;
    std::size_t limit = 0;
    Window button = nullptr;
    // While a word is proposed, the field shows its letters. These were typed, and may have other capitals.
    std::u16string typed;
    std::u16string proposed;
    bool taken = false;   // the caret was moved, and so nothing is selected any more
    bool by_key = false;  // a letter is on its way, behind which the proposal may go on
};

constexpr int ButtonId = 9999;
constexpr char16_t CtrlD = 4;
constexpr const char16_t* TrashBitmap = u"VKWBmpTrash";

FieldData* DataOf(Window edit) {
    for (const FieldClassOf& c : kClasses)
        if (c.id && Window_ClassName(edit) == Label(c.label))
            return FromParam<FieldData>(Window_GetLong(edit, SuperClass_WindowDataOffset(c.id)));
    return nullptr;
}

// A surname can only be meant from the second word on.
bool HasSecondWord(std::u16string_view text) {
    text = text.substr(0, text.find(u','));
    const std::size_t first = text.find_first_not_of(u' ');
    if (first == text.npos) return false;
    const std::size_t blank = text.find(u' ', first);
    return blank != text.npos && text.find_first_not_of(u' ', blank) != text.npos;
}

// What is looked up in the list for the text of a field.
std::u16string Key(const FieldData& data, const std::u16string& text) {
    if (!data.names) return text;
    if (!HasSecondWord(text)) return {};
    std::u16string surname = Name_GetSurname(Name_SetText(text));
    if (!surname.empty() && text.back() == u' ') surname += u' ';
    return surname;
}

void ShowButton(Window edit, FieldData& data) {
    if (data.button) return;
    const Window form = Window_Parent(edit);
    const Rect place = Window_MapRect(nullptr, form, Window_Rect(edit));
    const Size picture = Bitmap_Size(*Bitmap_Load(ToUtf8(TrashBitmap)));
    const int height = std::min(place.height(), 2 * picture.cy);
    const int width = (picture.cx + 4) * height / (picture.cy + 4);
    data.button =
        Window_CreateEx(0, Label(Name::PictureButtonClass), TrashBitmap, WS_CHILD | WS_VISIBLE | BMB_NO_FOCUS,
                        place.right - width, place.top, width, height, form, ButtonId);
    BmButton_SetNotifyWindow(data.button, edit);
    Tooltip_Set(
        data.button, [](Window) { return Bubble_GetTip(Tip::Forget); }, TooltipKind::Help);
    Window_Resize(edit, place.width() - width, place.height());
}

void HideButton(Window edit, FieldData& data) {
    if (!data.button) return;
    const Rect place = Window_Rect(edit);
    const int width = Window_Rect(data.button).width();
    Window_Destroy(std::exchange(data.button, nullptr));
    Window_Resize(edit, place.width() + width, place.height());
}

// The page hears of it while the caret is where somebody types.
void Show(Window edit, const std::u16string& text, std::size_t typed) {
    Edit_SelectAll(edit);
    Edit_ReplaceSel(edit, text, false);
    Edit_SetModified(edit);
    Edit_SetSel(edit, static_cast<int>(typed), static_cast<int>(text.size()));
}

// "boston" is meant as the list has it. Whoever types a capital letter keeps his own.
void TakeCapitals(Window edit, const FieldData& data, const WordList& list) {
    const std::u16string text = Window_GetText(edit);
    if (!data.completes || data.names || !Edit_IsModified(edit) || text != String_Convert(text, CharLower))
        return;
    const int found = list.FindBeginning(text);
    if (found >= 0 && list.Word(found).size() == text.size() && list.Word(found) != text)
        Show(edit, list.Word(found), text.size());
}

void Learn(Window edit, FieldData& data) {
    const std::shared_ptr<WordList> list = data.list.lock();
    if (!list || !list->typed) return;
    list->typed = false;
    TakeCapitals(edit, data, *list);
    const std::u16string text = Window_GetText(edit);
    if (!data.names)
        list->Add(text);
    else if (HasSecondWord(text))
        list->Add(Name_GetSurname(Name_SetText(text)));
}

// After any change by the user, unless he took the proposal: what is left is as he typed it.
void Refuse(Window edit, FieldData& data) {
    std::u16string text = Window_GetText(edit);
    const auto changed = std::mismatch(text.begin(), text.end(), data.proposed.begin(), data.proposed.end());
    const auto same = static_cast<std::size_t>(changed.first - text.begin());
    if (data.taken && same > data.typed.size()) return;  // some of what was only proposed stays
    const std::u16string typed = std::exchange(data.typed, {});
    const std::size_t kept = std::min(typed.size(), same);
    if (text.starts_with(typed.substr(0, kept))) return;
    const auto caret = static_cast<std::size_t>(Edit_GetSel(edit).end);
    Show(edit, text.replace(0, kept, typed, 0, kept), text.size());
    Edit_SetSel(edit, static_cast<int>(caret), static_cast<int>(caret));
}

// Nothing longer is meant by whoever has typed the whole surname or title. Where the file has Nováková, Novák
// is whole, too.
bool IsInFile(const FieldData& data, const std::u16string& key) {
    if (data.names)
        return std::ranges::any_of(Surname_Forms(key), [&](const std::u16string& form) {
            return Name_IsSurnameOf(*data.file, form);
        });
    return data.code == SRC_TITLE && SourceNdx_FindTitle(*data.file, key).found;
}

void Complete(Window edit, FieldData& data) {
    const std::u16string text = Window_GetText(edit);
    if (!data.typed.empty() && text == data.proposed) return;  // the letter changed nothing
    const TextRange selection = Edit_GetSel(edit);
    if (static_cast<std::size_t>(selection.end) < text.size()) return;
    const std::shared_ptr<WordList> list = data.list.lock();
    const std::u16string key = Key(data, text);
    const int found = list ? list->FindBeginning(key) : -1;
    // Behind "Smith Jr" no letters of a surname belong.
    if (found < 0 || !text.ends_with(key) || IsInFile(data, key)) return HideButton(edit, data);
    std::u16string completed = text.substr(0, text.size() - key.size()) + list->Word(found);
    if (data.limit && completed.size() > data.limit) completed.resize(data.limit);
    if (completed.size() <= text.size()) return HideButton(edit, data);
    data.typed.clear();
    Show(edit, completed, text.size());
    data.typed = text;
    data.proposed = completed;
    data.taken = false;
    ShowButton(edit, data);
}

void DeleteProposal(Window edit, FieldData& data) {
    const std::shared_ptr<WordList> list = data.list.lock();
    if (!list || !data.button) return;
    const std::u16string typed = std::exchange(data.typed, {});
    if (const int found = list->FindBeginning(Key(data, typed)); found >= 0) list->Remove(found);
    Show(edit, typed, typed.size());
    Complete(edit, data);
}

// Before something comes in place of what is marked: no letter that was typed there comes back.
void ForgetMarked(Window edit, FieldData& data) {
    data.typed.resize(std::min(data.typed.size(), static_cast<std::size_t>(Edit_GetSel(edit).start)));
}

void OnChar(const FieldClassOf& c, Window edit, FieldData& data, WParam character, LParam repeat) {
    if (character == CtrlD) return DeleteProposal(edit, data);
    const bool leaves = character == VK_TAB || character == VK_RETURN || character == VK_ESCAPE;
    if ((c.form_keys && leaves) || Window_Style(edit) & ES_READONLY) return;
    EditKeys_Overtype(edit, static_cast<char16_t>(character));
    // The one letter of a person's sex makes way for the next one.
    if (data.limit == 1 && character >= u' ') Edit_SelectAll(edit);
    ForgetMarked(edit, data);
    data.by_key = true;
    SuperClass_WndProc(c.id, edit, WM_CHAR, character, repeat);
    data.by_key = false;
    if (character < u' ')
        HideButton(edit, data);
    else if (data.completes)
        Complete(edit, data);
    if (const auto list = data.list.lock(); list && !leaves) list->typed = true;
}

// These would change or mark letters on both sides of where the proposal begins.
bool GoesBackOverProposal(WParam key) {
    return (key == VK_BACK && Key_IsDown(VK_CONTROL)) ||
           ((key == VK_LEFT || key == VK_HOME) && Key_IsDown(VK_SHIFT));
}

void TakeBack(Window edit, FieldData& data) {
    if (data.typed.empty() || data.taken) return;
    const std::u16string typed = std::exchange(data.typed, {});
    Show(edit, typed, typed.size());
}

bool EndsProposal(WParam key) {
    switch (key) {
        case VK_BACK:
        case VK_DELETE:
        case VK_PRIOR:
        case VK_NEXT:
        case VK_END:
        case VK_HOME:
        case VK_LEFT:
        case VK_RIGHT:
        case VK_UP:
        case VK_DOWN: return true;
        default: return false;
    }
}

LResult FieldProc(const FieldClassOf& c, Window edit, unsigned message, WParam wParam, LParam lParam) {
    const int slot = SuperClass_WindowDataOffset(c.id);
    FieldData* data = FromParam<FieldData>(Window_GetLong(edit, slot));
    if (!data) {
        if (message == WM_CREATE) Window_SetLong(edit, slot, AsParam(new FieldData));
        return SuperClass_WndProc(c.id, edit, message, wParam, lParam);
    }
    switch (message) {
        case WM_DESTROY:
            data->completes = false;
            HideButton(edit, *data);
            Learn(edit, *data);
            break;
        case WM_NCDESTROY:
            Window_SetLong(edit, slot, 0);
            delete data;
            break;
        case WM_KILLFOCUS:
            HideButton(edit, *data);
            if (!wParam) break;  // the user looks into another program
            data->typed.clear();
            Learn(edit, *data);
            break;
        case WM_SETFOCUS:
            if (Edit_GetSel(edit).empty()) data->taken = true;
            break;
        case WM_GETDLGCODE:
            return SuperClass_WndProc(c.id, edit, message, wParam, lParam) |
                   (c.form_keys ? DLGC_WANTALLKEYS : 0);
        case EM_LIMITTEXT: data->limit = static_cast<std::size_t>(wParam); break;
        case WM_KEYDOWN:
            if (GoesBackOverProposal(wParam)) TakeBack(edit, *data);
            [[fallthrough]];
        case WM_KEYUP:
            if (EndsProposal(wParam)) HideButton(edit, *data);
            if (EndsProposal(wParam) && wParam != VK_BACK && wParam != VK_DELETE) data->taken = true;
            if (c.form_keys && EditKeys_AskForm(edit, message, wParam, lParam)) return 0;
            break;
        case WM_SETTEXT: data->typed.clear(); break;
        case WM_PASTE:
            HideButton(edit, *data);
            ForgetMarked(edit, *data);
            break;
        case WM_TELLING:
            if (wParam != EN_UPDATE || data->typed.empty()) break;
            if (!data->by_key) HideButton(edit, *data);
            Refuse(edit, *data);
            break;
        case WM_CHAR: OnChar(c, edit, *data, wParam, lParam); return 0;
        case WM_COMMAND: DeleteProposal(edit, *data); return 0;
        case WM_LBUTTONDOWN:
            HideButton(edit, *data);
            data->taken = true;
            break;
        case WM_RBUTTONUP:  // the form's menu came with the press: the field's own mustn't follow it
            if (Window_SendMessage(Window_Parent(edit), EDIT_ASKS_FOR_MENU)) return 0;
            break;
        case WM_RBUTTONDOWN: {
            const Window form = Window_Parent(edit);
            if (!Window_SendMessage(form, EDIT_ASKS_FOR_MENU)) break;
            const Point point = Window_MapPoint(edit, form, PointOf(lParam));
            Window_SendMessage(form, message, wParam, MakeLong(point.x, point.y));
            return 0;
        }
    }
    return SuperClass_WndProc(c.id, edit, message, wParam, lParam);
}

// Each class has its own procedure: that is how a window knows which one it belongs to.
template <int index>
LResult ClassProc(Window edit, unsigned message, WParam wParam, LParam lParam) {
    return FieldProc(kClasses[index], edit, message, wParam, lParam);
}
constexpr WindowProc kProcedures[] = {ClassProc<0>, ClassProc<1>, ClassProc<2>, ClassProc<3>};

}  // namespace

void FastField_RegisterClasses() {
    for (std::size_t i = 0; i < std::size(kClasses); ++i)
        if (!kClasses[i].id)
            kClasses[i].id =
                SuperClass_Register(Label(kClasses[i].label), Label(Name::EditClass), kProcedures[i]);
}

void FastField_Attach(const FamilyFile* file, Window edit, FIELDCODE code) {
    FieldData* data = DataOf(edit);
    if (!data) return;
    data->list.reset();
    data->file = file;
    data->code = code;
    data->completes = false;
    data->names = code == IND_NAME;
    if (!file) return;
    data->completes = FastField_IsOn(*file, code);
    if (const std::shared_ptr<WordList> list = FastField_GetList(*file, code)) {
        list->typed = false;
        data->list = list;
    }
}

void FastField_HideButton(Window edit) {
    if (FieldData* data = DataOf(edit)) HideButton(edit, *data);
}

void FastField_Learn(Window edit) {
    if (FieldData* data = DataOf(edit)) Learn(edit, *data);
}
