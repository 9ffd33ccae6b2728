#pragma once
// The preferences that a family file carries with it: date form, locale, units, titles, reference numbers,
// what its views showed last.
//
// A setter only stores; the caller begins an undoable action. Where none is allowed for the file, the answer
// is what a new file would have.

#include <string>
#include <string_view>

#include "storage/file/file_hooks.h"
#include "storage/indexes/groups.h"
#include "storage/records/field_code.h"

// Dates and texts
int DBPrefsGetCutoffYear(const FamilyFile* file);  // from here on a double year is no longer written
void DBPrefsSetCutoffYear(FamilyFile& file, int year);
// The format word of date.h. Bits 8-10, the wording of qualifiers, always come from the program's own
// settings.
int DBPrefsGetDateFormat(const FamilyFile* file);
void DBPrefsSetDateFormat(FamilyFile& file, int format);
// The locale in which the file's names and texts are compared.
std::uint32_t DBPrefsGetLocaleId(const FamilyFile* file);
void DBPrefsSetLocaleId(FamilyFile& file, std::uint32_t locale);  // the indexes follow
// Whether accents count in the order of names and titles. Switching is an action of its own, which sorts the
// indexes anew and can't be undone.
bool DBPrefsUsesLocaleSort(const FamilyFile& file);
void DBPrefsSetLocaleSort(FamilyFile& file);
void DBPrefsClearLocaleSort(FamilyFile& file);
// -1, 0 or 1, in the order in which the file sorts its names and titles: that of Locale_StringCompare without
// regard to case or, without locale sorting, that of Text_CompareFolded.
int DBPrefsCompareText(const FamilyFile& file, std::u16string_view a, std::u16string_view b);
// The order of names isn't the one that the file was last saved under: its open must rebuild the name
// indexes.
bool DBPrefsOrderChanged(const FamilyFile& file);
bool DBPrefsIsMetric(const FamilyFile* file);  // else feet, inches, pounds and ounces
void DBPrefsSetMetric(FamilyFile& file, bool on);

// What was shown last
RecordNo DBPrefsGetCurrentInd(const FamilyFile& file);
void DBPrefsSetCurrentInd(FamilyFile& file, RecordNo individual);
RecordNo DBPrefsGetCurrentMrg(const FamilyFile& file);
void DBPrefsSetCurrentMrg(FamilyFile& file, RecordNo marriage);
int DBPrefsGetGenRptKind(const FamilyFile* file);  // genealogy report: view kind 41, 42 or 43
void DBPrefsSetGenRptKind(FamilyFile& file, int kind);
int DBPrefsGetKinshipKind(const FamilyFile* file);
void DBPrefsSetKinshipKind(FamilyFile& file, int kind);
int DBPrefsGetReportKind(const FamilyFile* file);
void DBPrefsSetReportKind(FamilyFile& file, int kind);

// Titles of individuals
enum PrefTitle {
    TitleMarriedMan,
    TitleMan,
    TitleBoy,
    TitleMarriedWoman,
    TitleWoman,
    TitleGirl,
    PrefTitleCount
};
std::u16string DBPrefsGetTitleText(const FamilyFile* file, int title);
void DBPrefsSetTitleText(FamilyFile& file, int title, std::u16string_view text);  // empty: the standard title
int DBPrefsGetChildAge(const FamilyFile* file);  // who is younger counts as a child
void DBPrefsSetChildAge(FamilyFile& file, int years);

// The user's own labels, by slot: 14 husband, 15 wife, 16 marriage, 17 married, 18 about, 19 abt, 20 the "in"
// before a place. 0 to 13 hold the names that older files gave their facts.
inline constexpr int PrefLabelCount = 21;
std::u16string DBPrefsGetLabelSlot(const FamilyFile& file, int slot);  // empty: the standard label
void DBPrefsSetLabelSlot(FamilyFile& file, int slot,
                         std::u16string_view text);  // at most 49 characters are kept
FIELDCODE Pref_LabelSlotField(int slot);
int Pref_FieldLabelSlot(FIELDCODE field);  // 14 to 20, else -1
bool DBPrefsIsLdsLayout(const FamilyFile* file);
void DBPrefsSetLdsSwitch(FamilyFile& file,
                         bool on);  // alone; the labels follow with model/facts/own_labels.h

// Checks of what is typed, and the data error finder's options
bool DBPrefsChecksNames(const FamilyFile* file);
void DBPrefsSetChecksNames(FamilyFile& file, bool on);
bool DBPrefsChecksDates(const FamilyFile* file);
void DBPrefsSetChecksDates(FamilyFile& file, bool on);
bool DBPrefsGetFindErrOption1(const FamilyFile* file);
void DBPrefsSetFindErrOption1(FamilyFile& file, bool on);
bool DBPrefsGetFindErrOption2(const FamilyFile* file);
void DBPrefsSetFindErrOption2(FamilyFile& file, bool on);
bool DBPrefsUsesSoundex(const FamilyFile* file);  // searches also find last names that sound alike
void DBPrefsSetSoundex(FamilyFile& file, bool on);
bool DBPrefsFillsSurname(const FamilyFile* file);  // a new child gets the family's surname

// Pictures
int DBPrefsGetPicCompression(const FamilyFile* file);
void DBPrefsSetPicCompression(FamilyFile& file, int choice);
int DBPrefsGetPhotoCdResolution(const FamilyFile* file);
void DBPrefsSetPhotoCdResolution(FamilyFile& file, int choice);

// Reference numbers, one set for individuals and one for marriages
struct RefNumbers {
    bool automatic = false;  // whoever has no number of his own shows his record number
    bool with_prefix = false;
    bool with_suffix = false;  // counts only without a prefix
    std::u16string prefix;     // at most 4 characters are kept
    std::u16string suffix;
};
enum PrefRefNumbers { RefIndividuals, RefMarriages };
RefNumbers DBPrefsGetRefNumbers(const FamilyFile& file, PrefRefNumbers whose);
void DBPrefsSetRefNumbers(FamilyFile& file, PrefRefNumbers whose, const RefNumbers& numbers);
bool Pref_IsAutoRefNumInd(const FamilyFile& file);
bool Pref_IsAutoRefNumMrg(const FamilyFile& file);
// The number as shown: `own` when there is one, else what the preferences make of the record number.
std::u16string Pref_FormatIndRefNum(const FamilyFile& file, std::u16string_view own, RecordNo individual);
std::u16string Pref_FormatMrgRefNum(const FamilyFile& file, std::u16string_view own, RecordNo marriage);

// The list of all individuals
struct IndexOptions {
    bool by_birth = false;  // else by name
    bool descending = false;
    bool aka_entries = false;  // alternate names are entries of their own
    bool aka_in_name = false;  // and stand behind the name
    bool married_names = false;
};
IndexOptions DBPrefsGetIndexOptions(const FamilyFile& file);
void DBPrefsSetIndexOptions(FamilyFile& file, const IndexOptions& options);

// A privatized file hides the living and is deleted when it is closed. Only memory knows it: opening clears
// it.
bool DBPrefsIsPrivatized(const FamilyFile* file);
void DBPrefsSetPrivatized(FamilyFile& file, bool on);

// The address line with city and postal code, in the order of the user's country.
FIELDCODE DBPrefsGetCityZipField();

// Everything as in a new file, from the user's locale and desktop.
void DBPrefsInitDefaults(FamilyFile& file);
// Gives a file the preferences of another, with their texts; the word lists stay with their files. After a
// copy of people it also shows the same family, if that came along.
void DBPrefsCopy(const FamilyFile& source, FamilyFile& target, const CopiedPeople* copied = nullptr);

// Repairs that every older file gets once, when it is opened. New files don't need them.
enum PrefRepair { RepairEmptyMarriages = 1, RepairMarriageLists = 2 };
bool DBPrefsIsRepaired(const FamilyFile& file, PrefRepair repair);
void DBPrefsSetRepaired(FamilyFile& file, PrefRepair repair);

void DBPrefs_Startup();  // Db_Startup calls it
