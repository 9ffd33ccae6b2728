/*
 * Checks the spelling of the notes one after another. The command begins with the note on the
 * screen, if there is one, and asks before it goes on to the rest. The walk searches for the next
 * note with a doubtful word, shows it on its page or, where that can't be done, opens its text in
 * a dialog, and then searches on behind it. Known names are handed to the checker before the notes
 * are checked. Only SpellFinished lets the walk go on; another result ends it.
 */
#include "search/tools/spelling_commands.h"

#include <algorithm>
#include <climits>
#include <unordered_set>

#include "model/facts/facts.h"
#include "model/kin/family_links.h"
#include "model/names/name_equivalents.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/message.h"
#include "search/search_commands.h"
#include "search/search_services.h"
#include "search/stoppable.h"
#include "search/texts/text_pattern.h"
#include "storage/pages/undo.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/search.h"
#include "texts/shared.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"

namespace {

constexpr char CheckTemplate[] = "VKWSpellCheck", IgnoreKnownNames[] = "IgnoreKnownNames";
constexpr int DialogOrigin = 250;

// "O'Brien" is one word, and "Brien" another.
void AddWords(std::unordered_set<std::u16string>& words, std::u16string_view name) {
    // The first pass takes "O" and "Brien" from "O'Brien", the second the whole word. A name
    // without an apostrophe gives the same words twice, and the set keeps one of each.
    for (const bool with_apostrophes : {false, true}) {
        const auto in_word = [&](char16_t c) {
            return Text_IsWordCharacter(c) || (with_apostrophes && (c == u'\'' || c == u'’'));
        };
        for (auto at = name.begin(); (at = std::find_if(at, name.end(), in_word)) != name.end();) {
            const auto end = std::find_if_not(at, name.end(), in_word);
            words.emplace(at, end);
            at = end;
        }
    }
}

// Searches depth first and takes the first match. Both tests are needed: edit controls answer
// EM_GETLINECOUNT with at least 1, and the bit of ES_MULTILINE has other meanings in other window
// classes. Without a match the result is null.
Window FindNoteField(Window window) {
    for (const Window child : Window_Children(window)) {
        if (Window_SendMessage(child, EM_GETLINECOUNT) && (Window_Style(child) & ES_MULTILINE)) return child;
        if (const Window inner = FindNoteField(child)) return inner;
    }
    return nullptr;
}

// The view is told to commit whatever the check returned, so corrections made before a cancel are
// handed over as well. If the view doesn't commit, the result becomes SpellCancelled, and the
// callers stop before they show another note over this one.
SpellResult CheckShownNote(AppState& app) {
    const SpellResult result = Spell_CheckControl(app.main_window, FindNoteField(app.view));
    return Window_SendMessage(app.view, VIEW_COMMIT, CommitNow) ? result : SpellCancelled;
}

bool ShowNote(AppState& app, RecordRef record) {
    const FamilyFile& file = *app.file;
    const int kind = record.marriage ? MarriageNotesPage : NotesPage;
    const RecordNo individual = record.marriage ? Rec_GetSpouse(file, 0, record.number) : record.number;
    // Tested before anything on the screen changes, so that a note without a person or a page
    // leaves the view as it was.
    if (!individual || !ViewKind_GetMaker(kind)) return false;
    // By way of the family page, which can show anybody: a new page takes its people from the one before.
    if (app.view_kind != kind && !Search_ReturnToFamilyPage(app)) return false;
    // The current people are set first, as the message and a new page both go by them.
    Main_SetCurrent(app, individual, record.marriage ? record.number : Rec_GetPrefMarriage(file, individual));
    Window_SendMessage(app.view, VIEW_CURRENT_CHANGED);
    if (app.view_kind != kind) View_Services().show_view(app, kind);
    // What the view really shows decides, not the steps above. On false, CheckNote takes the
    // dialog instead.
    return Search_GetShownNote(app) == record;
}

SpellResult CheckNote(AppState& app, RecordRef record) {
    if (ShowNote(app, record)) return CheckShownNote(app);
    // A family without partners has no page of notes.
    std::u16string text = Note_Get(*app.file, record);
    const SpellResult result = Spell_CheckTextDialog(app.main_window, text, INT_MAX);
    // An unchanged text makes no step for undo. A changed one is stored even if the check was
    // cancelled, and the result still tells the walk to stop.
    if (text == Note_Get(*app.file, record)) return result;
    const UndoAction action(*app.file, 0);
    Note_Set(*app.file, record, text);
    return result;
}

// The next one behind `record`, individuals before marriages; number 0 at the end.
RecordRef NextDoubtfulNote(const FamilyFile& file, RecordRef record) {
    const WaitBoxScope progress(Text::CheckingSpelling);
    // Both tables are walked as one row of numbers, marriages behind individuals. With 100 places
    // for people, marriage 5 is 105, and the search behind it begins at 106. An empty `record`
    // begins at 1.
    const long long people = Ind_GetTableSize(file), all = people + Aux_GetCount(file);
    for (long long at = (record.marriage ? people : 0) + record.number + 1; at < all; ++at) {
        if (at % 64 == 0) WaitBox(at, all);
        record = at < people ? IndRef(static_cast<RecordNo>(at)) : MrgRef(static_cast<RecordNo>(at - people));
        // Number 0 comes up where the marriages begin, and is no record. The auxiliary table has
        // other records than marriages too, hence the test of the kind.
        if (!record.number || !(record.marriage ? Mrg_IsMrg : Ind_IsInUse)(file, record.number)) continue;
        if (const std::u16string note = Note_Get(file, record); !note.empty() && Spell_FindFirstError(note))
            return record;
    }
    return {};
}

}  // namespace

SpellOptions Spell_GetOptions() {
    // A value that was never stored counts as off.
    const auto is_on = [](const char* option) {
        return Registry_GetNumber(RegistryRoot::CurrentUser, Label(Name::RegistryKey), option).value_or(0) !=
               0;
    };
    return {is_on(IgnoreKnownNames), is_on(SpellIgnoreAllCaps), is_on(SpellIgnoreDigits)};
}

void Spell_SetOptions(const SpellOptions& options) {
    Registry_SetNumber(RegistryRoot::CurrentUser, Label(Name::RegistryKey), IgnoreKnownNames,
                       options.known_names);
    Registry_SetNumber(RegistryRoot::CurrentUser, Label(Name::RegistryKey), SpellIgnoreAllCaps,
                       options.capitals);
    Registry_SetNumber(RegistryRoot::CurrentUser, Label(Name::RegistryKey), SpellIgnoreDigits,
                       options.digits);
}

void Pref_RunSpellCheck(AppState& app) {
    constexpr int names_box = 7300, capitals_box = 7301, digits_box = 7302;
    SpellOptions options = Spell_GetOptions();
    // The form points into `options`, which therefore must outlive the dialog. Nothing is stored
    // unless the dialog is confirmed.
    const OptionForm form{.dialog = "VKWDlgSpellChkPrefs",
                          .action = -1,
                          .options = {Option_Check(names_box, &options.known_names),
                                      Option_Check(capitals_box, &options.capitals),
                                      Option_Check(digits_box, &options.digits)}};
    if (OptionDlg_Run(app.main_window, nullptr, 0, form)) Spell_SetOptions(options);
}

void Spell_LoadNames(const FamilyFile& file) {
    // The empty list takes away names that were loaded earlier, when the option was still on.
    if (!Spell_GetOptions().known_names) return SpellEng_SetKnownNames({});
    std::unordered_set<std::u16string> words;
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        AddWords(words, Ind_GetName(file, n, IND_AKA).text);
        for (int i = Fact_Count(file, IndRef(n), IND_NAME); i-- > 0;)
            AddWords(words, Ind_GetName(file, n, IND_NAME, i).text);
    }
    std::vector<std::u16string> names = Name_ListGivenNames();
    names.insert(names.end(), words.begin(), words.end());
    SpellEng_SetKnownNames(names);
}

SpellResult Spell_CheckControl(Window owner, Window edit) {
    return SpellEng_CheckCtrlDlgTmplt(owner, edit, CheckTemplate);
}

SpellResult Spell_CheckTextDialog(Window owner, std::u16string& text, int limit) {
    return SpellEng_CheckBlockDlgTmplt(owner, text, limit, CheckTemplate);
}

bool Spell_CheckAllNotes(AppState& app) {
    std::u16string nothing;  // the check of no text tells when there is no dictionary
    if (Spell_CheckTextDialog(app.main_window, nothing, 0) != SpellFinished) return false;
    Spell_LoadNames(*app.file);
    // Read before the loop, because CheckNote changes what is shown. Spell_RunCommand has checked
    // this note already, so it isn't asked about again.
    const RecordRef done = Search_GetShownNote(app);
    // Each search begins behind the last record, so a note whose doubtful words were left as they
    // are doesn't come up twice.
    for (RecordRef record; WaitBox_Stoppable([&] { record = NextDoubtfulNote(*app.file, record); });) {
        if (!record.number) return true;
        if (record != done && CheckNote(app, record) != SpellFinished) break;
    }
    return false;
}

void Main_SpellCheckNotes(AppState& app) {
    if (Spell_CheckAllNotes(app) && Search_Services().check_book_spelling(app))
        MsgBox_StringId(app.main_window, Text::SpellingIsChecked, MB_OK,
                        String_Load(Text::SpellCheckComplete));
}

void Spell_RunCommand(AppState& app) {
    if (Search_GetShownNote(app).number) {
        Spell_LoadNames(*app.file);
        // "No" is the default button, so a hasty Enter doesn't start the long check.
        constexpr unsigned question = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;
        if (CheckShownNote(app) != SpellFinished ||
            MsgBox_StringId(app.main_window, Text::AskCheckRestOfSpelling, question,
                            String_Load(Text::SpellCheckComplete)) != IDYES)
            return;
    } else if (!Search_ReturnToFamilyPage(app)) {
        return;
    }
    Main_SpellCheckNotes(app);
}

void Spell_Startup() {
    SpellEng_SetIniFile(Config_Folder() + Ini_GetIniName());
    SpellEng_Initialize();
    // The same key under which the options above are stored.
    SpellEng_SetRegTreeName(Label(Name::RegistryKey));
    SpellEng_SetDialogOrigin(DialogOrigin, DialogOrigin);
}
