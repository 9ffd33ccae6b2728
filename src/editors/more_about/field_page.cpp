/*
 * Runs a page of single text fields from a table of PageField rows, so that a page built on it
 * adds just what is special to it. SetUp prepares the controls once, Load fills them from the
 * record, and StoreField writes one back; all find their way between control and field code
 * through the table. The focus is remembered per file and kind of page, and the constructor starts
 * from it. StoredText and ControlOf can be overridden where a field is shown differently or found
 * elsewhere.
 */
#include "editors/more_about/field_page.h"

#include <algorithm>
#include <map>

#include "editors/sources/source_dialogs.h"
#include "model/fields/field_text.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "viewkit/command_ids.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/frame/key_state.h"

namespace {

constexpr Stretch kStretches[] = {{250, 300, 1}};  // the long fields reach over it, the short ones end before

// By the kind of page: whoever comes back to one goes on where he was.
struct LastFocus : std::map<int, int> {};

}  // namespace

// The table must have at least one row and must outlive the page, which keeps only a span of it.
FieldPage::FieldPage(MoreAbout& view, const char* template_name, std::span<const PageField> fields)
    : AboutPage(view, template_name, kStretches, fields.front().id), fields_(fields) {
    // A kind that wasn't visited yet gives 0, and the first field stays current.
    if (const int last = File_State<LastFocus>(File())[view.kind]) current_ = last;
}

void FieldPage::OnFocus(int id) {
    AboutPage::OnFocus(id);
    File_State<LastFocus>(File())[view_.kind] = id;
}

// Keys that scroll a list of facts do nothing where there is none.
bool FieldPage::OnKey(int key) {
    const bool scrolls = Key_CtrlOnly() ? key == VK_UP || key == VK_DOWN || key == VK_HOME || key == VK_END
                                        : Key_NoModifiers() && (key == VK_PRIOR || key == VK_NEXT);
    return scrolls || AboutPage::OnKey(key);
}

// Null for a control outside the table, such as a check box.
const PageField* FieldPage::FieldOf(int id) const {
    const auto found = std::ranges::find(fields_, id, &PageField::id);
    return found == fields_.end() ? nullptr : &*found;
}

void FieldPage::SetUp() {
    for (const PageField& field : fields_) {
        Edit_SetLimit(Item(field.id), field.limit);
        SetTip(field.id, field.tip);
        // Only a page whose table has this code gets a reference number; for the others it stays
        // 0.
        if (field.code == IND_REF_NUM) ref_number_ = field.id;
    }
}

std::u16string FieldPage::StoredText(FIELDCODE code) const {
    return Rec_GetFieldText(File(), Record(), code);
}

void FieldPage::Load() {
    const bool there = HasRecord();
    for (const PageField& field : fields_) {
        SetField(field.id, there ? StoredText(field.code) : std::u16string());
        // Set at each load and not once in SetUp, so that a reload brings it up to date.
        Edit_SetReadOnly(Item(field.id), IsReadOnly());
        if (field.cites)
            SetField(field.cites, Src_GetMark(there && Cite_HasAny(File(), Record(), field.code)));
    }
}

// Only for ids from the table: the result of FieldOf isn't tested here.
bool FieldPage::StoreField(int id, bool ask) { return StoreAsField(id, FieldOf(id)->code, ask); }

int FieldPage::ControlOf(FIELDCODE code) const {
    const auto found = std::ranges::find(fields_, code, &PageField::code);
    return found == fields_.end() ? 0 : found->id;
}

void FieldPage::GoToField(FIELDCODE code, int /*occurrence*/) {
    if (const int control = ControlOf(code)) FocusTo(control);
}

void FieldPage::AttachWords(const FamilyFile* file) {
    // A null file is passed on too; the view uses that to detach the words.
    for (const PageField& field : fields_)
        if (field.words) FastField_Attach(file, Item(field.id), field.words);
}

bool FieldPage::HasSource() const { return FieldOf(current_) && FieldOf(current_)->cites; }

void FieldPage::OnMenuCommand(int command) {
    if (command != CommandSource) return AboutPage::OnMenuCommand(command);
    // HasSource comes before the use of FieldOf, which is null if the current control is no field
    // of the table.
    if (HasRecord() && HasSource() &&
        Src_RunSourcesDialog(window_, File(), {Record(), FieldOf(current_)->code},
                             {.read_only = IsReadOnly()}))
        Reload();
}
