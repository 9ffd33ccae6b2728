// The preferences that are a few switches and numbers.

#include "pictures/edit/compression_dialog.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "shell/preferences/preferences.h"
#include "shell/start/edition.h"
#include "storage/file/preferences.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/frame/key_state.h"

namespace {

std::string Key(int text) { return ToUtf8(String_Load(text)); }

// Section and key are captured by copy, so the place can be used after the caller's strings are
// gone. `usual` is handed on with each read as the value to fall back on.
OptionPlace IniSwitch(const std::string& section, const std::string& key, bool usual) {
    return {[=] { return Ini_GetBool(section, key, usual); },
            [=](bool on) { Ini_PutBool(section, key, on); }};
}

// One that isn't among these reads as the usual one.
OptionPlace IniNumber(int key, int usual, int lowest, int highest) {
    // Both ends belong to the range: with 1 to 5 and a usual 4, a stored 5 stays 5, while 0 or 9
    // reads as 4. The check is made on reading only, so a wrong entry stays in the settings until
    // a new number is stored.
    return {[=] {
                const int number = Ini_GetInt(Label(Name::WindowSection), Label(key), usual);
                return number >= lowest && number <= highest ? number : usual;
            },
            [=](int number) { Ini_PutInt(Label(Name::WindowSection), Label(key), number); }};
}

// An action of its own: as a part of the user's last step it would be undone with that.
void BeginChange(FamilyFile& file) {
    Undo_BeginAction(file, 0);
    Cache_MarkChanged(file);
}

// Ties a switch to a getter and a setter of the file's preferences. The file is held by reference
// and must outlive the form. Storing goes through Undo_StoreTyped for each switch, so two switches
// of one dialog don't share an action.
OptionPlace FileSwitch(FamilyFile& file, bool (*get)(const FamilyFile*), void (*set)(FamilyFile&, bool)) {
    return {[&file, get] { return get(&file); },
            [&file, set](bool on) {
                Undo_StoreTyped(file, [&] {
                    // Before the setter, so that the new value falls into the new action and not
                    // into the one before it.
                    BeginChange(file);
                    set(file, on);
                });
            }};
}

// No family file is handed to the dialog here, unlike in the dialogs for labels and titles. A
// place that writes to one has to begin its own action, as FileSwitch does.
bool Run(Window owner, const OptionForm& form) { return OptionDlg_Run(owner, nullptr, 0, form); }

}  // namespace

bool Pref_RunStartup(Window owner) {
    enum { Insert = 6900, Overtype, CacheSize, Backup, Replace };
    // In KB. Five digits would do for 16384, but the field takes seven, so that a 163840 can be
    // typed in full and refused instead of being cut to a number that passes.
    constexpr int least_cache = 256, most_cache = 16384, cache_digits = 7;
    const std::string section = Key(Text::PreferencesSection);
    // The setting is written before Cache_Init, which is given no size of its own. The other way
    // round the cache would be set up before the new size is in the settings.
    const OptionPlace cache{Cache_GetSizeKB, [&](std::size_t kb) {
                                Ini_PutInt(section, Key(Text::CacheSizeKey), static_cast<long>(kb));
                                Cache_Init();
                            }};
    return Run(
        owner,
        {.dialog = "VKWDlgStartupPrefs",
         .options = {Option_Choice({{true, Insert}, {false, Overtype}},
                                   IniSwitch(section, Key(Text::InsertKey), true)),
                     Option_Check(Backup, IniSwitch(section, Key(Text::BackupKey), true)),
                     Option_Check(Replace, IniSwitch(section, Key(Text::ReplaceKey), false)),
                     Option_Number(CacheSize, cache, least_cache, most_cache).Refusal(Text::WrongCache)},
         .changed = [](OptionDialog& dialog, int) { Edit_SetLimit(dialog.Item(CacheSize), cache_digits); },
         .stored = [](OptionDialog&) { Key_ReadInsertMode(); }});
}

bool Pref_RunFactsPage(Window owner) {
    constexpr int by_name = 7310;
    // The two buttons stand for 0 and 1, so a stored 2 reads as 0.
    return Run(owner, {.dialog = Label(Name::FactsPagePrefs),
                       .options = {Option_Choice(by_name, 2, IniNumber(Name::Key, 0, 0, 1))}});
}

bool Pref_RunErrorChecking(Window owner, FamilyFile& file) {
    constexpr int names = 7100, dates = 7101;
    return Run(
        owner,
        {.dialog = Label(Name::ErrorCheckPrefs),
         .options = {Option_Check(names, FileSwitch(file, DBPrefsChecksNames, DBPrefsSetChecksNames)),
                     Option_Check(dates, FileSwitch(file, DBPrefsChecksDates, DBPrefsSetChecksDates))}});
}

bool Pref_RunKinseeker(Window owner, FamilyFile& file) {
    enum { Soundex = 7200, Reminder, Stars, LeastStars };
    // The bounds 1 to 5 are used twice: IniNumber turns a stored number outside them into 4, and
    // the option gets them for what the user enters.
    constexpr int usual_stars = 4, most_stars = 5;
    const std::string& section = Label(Name::WindowSection);
    return Run(
        owner,
        {.dialog =
             Label(Edition_Traits().few_preferences ? Name::ViewerNameSearchPrefs : Name::NameSearchPrefs),
         .options = {Option_Check(Soundex, FileSwitch(file, DBPrefsUsesSoundex, DBPrefsSetSoundex)),
                     Option_Check(Reminder, IniSwitch(section, Label(Name::ReminderKey), true)),
                     Option_Check(Stars, IniSwitch(section, Label(Name::SearchMarksKey), true)),
                     Option_Number(LeastStars, IniNumber(Name::LeastStarsKey, usual_stars, 1, most_stars), 1,
                                   most_stars)}});
}

bool Pref_RunPictures(Window owner, FamilyFile& file) {
    // Starts as the file's present choice and is changed in place by the dialog. The file itself
    // isn't touched until the dialog has returned true.
    CompressionChoice choice = PicCompress_Preferred(file);
    if (!PicCompress_RunForPreferences(owner, choice)) return false;
    Undo_StoreTyped(file, [&] {
        // One action for both values, so that setting and resolution belong together.
        BeginChange(file);
        DBPrefsSetPicCompression(file, choice.setting);
        DBPrefsSetPhotoCdResolution(file, choice.resolution);
    });
    return true;
}
