/*
 * Keeps a family file's settings in the preferences area of its header and reads them back, with
 * longer texts stored in record chains whose first record numbers stand in that area. The getters
 * and setters work straight on the header in memory through offsets and flag bits; getters that
 * accept a null file answer with a default or a desktop setting. The hooks registered at start-up
 * fill in defaults for a new file, and on opening bring older settings up to date and note whether
 * the order of names has changed. Locale settings decide how the indexes are sorted, so changing
 * them through the functions offered here rebuilds the indexes when the order differs.
 */
#include "storage/file/preferences.h"

#include <algorithm>
#include <array>

#include "platform/base/dates/date.h"
#include "platform/base/dates/date_format.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/folding.h"
#include "platform/base/text/locale.h"
#include "storage/file/file_hooks.h"
#include "storage/file/streams.h"
#include "storage/file/switches.h"
#include "storage/indexes/source_index.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"
#include "storage/records/chain.h"
#include "storage/records/ind_record.h"
#include "storage/styles/view_type.h"
#include "texts/storage.h"

namespace {

// Places in the header's preferences area; docs/family-file.md, "Preferences", has the whole list.
constexpr int LabelsAt = 0, LdsAt = 84, CutoffAt = 86, LocaleAt = 88, DateFormatAt = 92, EnglishUnitsAt = 94,
              IndividualAt = 96, MarriageAt = 100, CollationAt = 104, FlagsAt = 112, Flags2At = 113,
              GenRptAt = 116, OldReportAt = 118, KinshipAt = 120, ReportAt = 122, ChildAgeAt = 124,
              TitlesAt = 126, CompressionAt = 150, ResolutionAt = 152, OptionsAt = 154, Flags3At = 156,
              WordListsAt = 158, RefTextsAt = 162, PrefsSize = 178;

// Bits of the flags at FlagsAt.
constexpr int NewFileFlag = 0, LocaleSortFlag = 3, MarriedNamesFlag = 4, AkaEntriesFlag = 5,
              AkaInNameFlag = 6, ByBirthFlag = 7;
// Bits of the flags at Flags3At.
constexpr int CompletesCategoriesFlag = 0, CompletesSourcesFlag = 1, FillsSurnameFlag = 2, SoundexFlag = 3,
              ChecksNamesFlag = 4, ChecksDatesFlag = 5, AutomaticFlag = 6, FindErr1Flag = 8, FindErr2Flag = 9,
              PrefixFlag = 10, SuffixFlag = 12, PrivatizedFlag = 14, ReservedFlag = 15;

// Where the heads of chains stand.
constexpr int RefTextCount = 4;
// Each place is a run of 4-byte record numbers. Clearing and copying find the chains through this
// table alone: a text left out of it would lose its chain on clearing, and after a copy would keep
// a record number that belongs to the source file.
constexpr struct {
    int at, count;
} text_places[] = {{LabelsAt, PrefLabelCount}, {TitlesAt, PrefTitleCount}, {RefTextsAt, RefTextCount}};

constexpr int DefaultCutoffYear = 1752, DefaultChildAge = 13, DefaultCompression = 2, DefaultResolution = 2;
constexpr int DefaultOldReport = 32;  // the register report, as formats up to 28 numbered it

// The type that chains of texts are written with; an old reference text is read only if its record
// still has it.
constexpr FIELDCODE ChainType = IND_DATE_8;
// Both limits count UTF-16 units, not bytes.
constexpr std::size_t MaxLabel = 49, MaxRefText = 4;

int Get16(const FamilyFile& file, int at) { return Load16(file.GetPrefs() + at); }
std::uint32_t Get32(const FamilyFile& file, int at) { return Load32(file.GetPrefs() + at); }
// Only the low 16 bits of the value are kept.
void Set16(FamilyFile& file, int at, int value) {
    Store16(file.GetPrefs() + at, static_cast<std::uint16_t>(value));
}
void Set32(FamilyFile& file, int at, std::uint32_t value) { Store32(file.GetPrefs() + at, value); }

// 16 flags from `at` on; those at FlagsAt and Flags2At are 8 each and follow one another.
bool GetBit(const FamilyFile& file, int at, int bit) { return Get16(file, at) >> bit & 1; }
// Reads and writes the whole 16-bit word, so the other flags in it stay as they are.
void SetBit(FamilyFile& file, int at, int bit, bool on) {
    Set16(file, at, on ? Get16(file, at) | 1 << bit : Get16(file, at) & ~(1 << bit));
}

bool GetFlag3(const FamilyFile* file, int bit, bool without_file) {
    return file ? GetBit(*file, Flags3At, bit) : without_file;
}

// A number from the header may be 0 for none, or point past the table in a damaged or old file, so
// the range is tested before the type is looked up.
bool IsRecordOf(const FamilyFile& file, RecordNo record, FIELDCODE type) {
    return record && record < Aux_GetCount(file) && Aux_GetType(file, record) == type;
}

// Every window shows labels: a damaged one must not close the file.
Bytes ReadText(const FamilyFile& file, RecordNo chain) {
    return Db_ReadDamaged([&] { return Chain_Read(file, chain); });
}

// Labels are kept in the Western Windows page and end with a NUL. One with other letters is kept as UTF-16
// behind a byte order mark instead, so that it comes back as it was typed.
std::u16string ReadLabel(const FamilyFile& file, RecordNo chain) {
    const Bytes bytes = ReadText(file, chain);
    // An empty chain or a single byte can't hold the mark and takes the 8-bit way, where it gives
    // an empty or one-letter text.
    if (bytes.size() < 2 || Load16(&bytes[0]) != 0xFEFF) {
        // Without a NUL the text runs to the end of the chain.
        const std::string text(bytes.begin(), std::ranges::find(bytes, 0));
        return FromWindows(text);
    }
    std::u16string text;
    // Starts behind the mark and stops at a zero unit, or before an odd byte at the end. The bytes
    // FF FE 41 00 00 00 give "A".
    for (std::size_t i = 2; i + 1 < bytes.size() && Load16(&bytes[i]) != 0; i += 2)
        text += static_cast<char16_t>(Load16(&bytes[i]));
    return text;
}

void WriteLabel(FamilyFile& file, int at, std::u16string_view text) {
    text = text.substr(0, MaxLabel);
    const std::string narrow = ToWindows(text);
    Bytes bytes;
    // The 8-bit form is used only if the text survives the way there and back. A text that begins
    // with the letters FF and FE would have the same first bytes as the mark and be read as
    // UTF-16, so it takes the longer form too.
    if (FromWindows(narrow) == text && !text.starts_with(u"\u00FF\u00FE")) {
        bytes.assign(narrow.begin(), narrow.end());
        // An empty text is written as no bytes at all, not as a lone NUL.
        if (!bytes.empty()) bytes.push_back(0);
    } else {
        // Two bytes for the mark, two for each unit and two for the end, which stay zero from the
        // resize. Three letters take 10 bytes, the longest label of 49 takes 102.
        bytes.resize(2 * text.size() + 4);
        Store16(&bytes[0], 0xFEFF);
        for (std::size_t i = 0; i < text.size(); ++i) Store16(&bytes[2 * i + 2], text[i]);
    }
    // The old chain is handed over to be replaced, and the number that comes back must be stored,
    // as it may be another one.
    Set32(file, at, Chain_Write(file, Get32(file, at), bytes, ChainType, 0));
}

// Four texts of at most four characters, without an end mark.
std::u16string ReadRefText(const FamilyFile& file, int n) {
    const Bytes bytes = ReadText(file, Get32(file, RefTextsAt + 4 * n));
    std::u16string text;
    // Takes no more than four characters even if the chain is longer, and ignores an odd last
    // byte.
    for (std::size_t i = 0; i + 1 < bytes.size() && text.size() < MaxRefText; i += 2)
        text += FromStoredUnit(Load16(&bytes[i]));
    return text;
}

void WriteRefText(FamilyFile& file, int n, std::u16string_view text) {
    text = text.substr(0, MaxRefText);
    // The length of the chain is the length of the text: three characters make 6 bytes, and
    // nothing marks the end.
    Bytes bytes(2 * text.size());
    for (std::size_t i = 0; i < text.size(); ++i) Store16(&bytes[2 * i], ToStoredUnit(text[i]));
    const int at = RefTextsAt + 4 * n;
    Set32(file, at, Chain_Write(file, Get32(file, at), bytes, ChainType, 0));
}

// A number that the user gave wins over the automatic one. Prefix and suffix are never used
// together: record 12 with the prefix "I" gives "I12" even when a suffix is switched on. A prefix
// that is switched on but empty gives way to the suffix.
std::u16string FormatRefNum(const FamilyFile& file, PrefRefNumbers whose, std::u16string_view own,
                            RecordNo record) {
    if (!own.empty()) return std::u16string(own);
    const RefNumbers numbers = DBPrefsGetRefNumbers(file, whose);
    if (!numbers.automatic) return {};
    const std::u16string number = ToUtf16(std::to_string(record));
    if (numbers.with_prefix && !numbers.prefix.empty()) return numbers.prefix + number;
    return numbers.with_suffix ? number + numbers.suffix : number;
}

// The order and form of a long date such as "dddd, MMMM dd, yyyy", as the date format word has them.
int FormatOfPattern(std::u16string_view pattern) {
    std::u16string order;
    std::size_t day = 0, month = 0;
    char16_t separator = u' ';
    // Each round takes one run of the same letter. For "dddd, MMMM dd, yyyy" the weekday is passed
    // over, and what remains is the order "Mdy" with a month of 4 letters and a day of 2.
    for (std::size_t at = 0; (at = pattern.find_first_of(u"Mdy", at)) != pattern.npos;) {
        const char16_t part = pattern[at];
        // A run that reaches the end of the pattern has no other character behind it; the minimum
        // turns that "not found" into the pattern's length.
        const std::size_t end = std::min(pattern.find_first_not_of(part, at), pattern.size());
        const std::size_t length = end - at;
        if (part != u'd' || length <= 2) {  // more are the name of the weekday
            // The character right before a part counts, and the last one found stays. In ", " that
            // is the space, not the comma.
            if (!order.empty()) separator = pattern[at - 1];
            order += part;
            if (part != u'y') (part == u'd' ? day : month) = length;
        }
        at = end;
    }
    // Dates are written with the year last. Where people expect it first, the day comes before the month's
    // name. Words between the numbers need that name, too: "3 4 1950" doesn't tell which is which.
    if (order.starts_with(u'y')) return DateBits::DayFirst;
    // A part that is missing is found at npos, which is larger than any place: a pattern with a
    // day and no month counts as day first.
    int format = order.find(u'd') < order.find(u'M') ? DateBits::DayFirst : 0;
    // The place in this list is the value stored: 1 for a slash, 2 for a hyphen, 3 for a dot. A
    // space is at 0 and sets no separator bits. So "d.M.yyyy" gives DayFirst, three times
    // FirstSeparator, and MonthNumber.
    const std::size_t sign = std::u16string_view(u" /-.").find(separator);
    const bool is_sign = sign != std::u16string_view::npos && sign > 0;
    if (month < 3 && !is_sign) return format;
    if (is_sign) format |= static_cast<int>(sign) * DateBits::FirstSeparator;
    if (day == 2) format |= DateBits::TwoDigitDay;
    if (month < 3) format |= DateBits::MonthNumber;
    // Set for "MMM", and also for "MM", where it goes together with MonthNumber: "MM/dd/yyyy" gets
    // both bits.
    if (month == 2 || month == 3) format |= DateBits::ShortMonth;
    return format;
}

int DesktopDateFormat() {
    const std::u16string pattern = Profile_GetString("intl", "sLongDate", u"");
    return pattern.empty() ? 0 : FormatOfPattern(pattern);
}

// Windows stores 0 for metric and 1 for U.S. units; without the setting, U.S. units are assumed.
bool DesktopIsMetric() { return Profile_GetInt("intl", "iMeasure", 1) == 0; }

// How the program words qualifiers, whatever the file.
int QualifierBits() {
    const auto bit = [](const char* key, bool usual, int value) {
        return Db_IsSwitchedOn(key, usual) ? value : 0;
    };
    // Worked out once, at the first call: a switch changed later has no effect until the program
    // starts again.
    static const int bits = bit("DateQAbbrev", true, DateBits::ShortWords) |
                            bit("DateQUpper", false, DateBits::UpperWords) |
                            bit("DateQLower", false, DateBits::LowerWords);
    return bits;
}

// An empty result means that the file has no label of its own for the field: there is no file, the
// field has no slot, or the slot is empty.
std::u16string LabelOfField(const FamilyFile* file, int field) {
    const int slot = Pref_FieldLabelSlot(field);
    return file && slot != -1 ? DBPrefsGetLabelSlot(*file, slot) : std::u16string();
}

// Up to format 30 these texts had 8-bit characters.
void WidenRefText(FamilyFile& file, int n) {
    const int at = RefTextsAt + 4 * n;
    const RecordNo chain = Get32(file, at);
    if (chain == 0) return;
    // A number that doesn't lead to a chain of texts is treated like an empty text and dropped
    // below.
    const Bytes bytes = IsRecordOf(file, chain, ChainType) ? ReadText(file, chain) : Bytes{};
    // Without a zero byte the text is taken for the 8-bit form; with one it is taken to have
    // two-byte characters already and isn't converted a second time.
    const bool narrow = std::ranges::find(bytes, 0) == bytes.end();
    // Four characters are at most 4 bytes in the old form and 8 in the new. Anything longer, or
    // empty, can't be such a text. Only the number is cleared then; the record isn't freed,
    // because it may belong to something else.
    if (bytes.empty() || bytes.size() > (narrow ? 1 : 2) * MaxRefText) {
        Set32(file, at, 0);
    } else if (narrow) {
        WriteRefText(file, n, FromWindows({reinterpret_cast<const char*>(bytes.data()), bytes.size()}));
    }
}

// For a new file, and for one of format 22 or older when it is opened.
void SetDefaultsSince23(FamilyFile& file) {
    DBPrefsSetChildAge(file, DefaultChildAge);
    DBPrefsSetPicCompression(file, DefaultCompression);
    DBPrefsSetPhotoCdResolution(file, DefaultResolution);
    Set16(file, OptionsAt, 0xFFFF);
    for (const int flag : {CompletesCategoriesFlag, CompletesSourcesFlag}) SetBit(file, Flags3At, flag, true);
}

// For a new file, and for one of format 25 or older when it is opened. Units follow the desktop at
// that moment and then stay with the file.
void SetDefaultsSince26(FamilyFile& file) {
    DBPrefsSetMetric(file, DesktopIsMetric());
    for (const int flag : {FillsSurnameFlag, ChecksNamesFlag, ChecksDatesFlag, FindErr1Flag, FindErr2Flag})
        SetBit(file, Flags3At, flag, true);
    DBPrefsSetSoundex(file, false);
}

// True when the order of names has changed since the file was last open.
bool Upgrade(FamilyFile& file, int version) {
    // Bit 0 here is the descending order of the index and is kept. The word also covers the byte
    // behind, so these two lines clear everything else from 113 to 115 and stop short of the
    // report kind at 116.
    Set16(file, Flags2At, Get16(file, Flags2At) & 1);
    file.GetPrefs()[Flags2At + 2] = 0;
    const CollationVersion saved{Get32(file, CollationAt), Get32(file, CollationAt + 4)},
        now = Locale_CollationVersion();
    // Must be compared before the lines below overwrite the saved values. Either a new version of
    // the system's sorting rules or another locale can put the same names in a different order.
    const bool order_changed = saved != now || Get32(file, LocaleAt) != Locale_Id();
    Set32(file, CollationAt, now.first);
    Set32(file, CollationAt + 4, now.second);
    Set32(file, LocaleAt, Locale_Id());
    // A change of locale matters only to a file sorted by it. Files up to format 27 are switched
    // to that order by the next line, so their indexes are out of order in any case.
    const bool rebuild = version <= 27 || (order_changed && DBPrefsUsesLocaleSort(file));
    if (version <= 27) SetBit(file, FlagsAt, LocaleSortFlag, true);
    if (version <= 22) {
        SetDefaultsSince23(file);
        ObjStore_RenameSubStreams(file);
    }
    if (version <= 25) SetDefaultsSince26(file);
    // Zero is no valid kind here. A new file has just been cleared, so this is also where it gets
    // its first kinds, as with the old report number below.
    if (version < 28 || Get16(file, KinshipAt) == 0 || Get16(file, ReportAt) == 0) {
        DBPrefsSetKinshipKind(file, KinshipReport);
        DBPrefsSetReportKind(file, CustomReport);
    }
    if (version < 28 || Get16(file, OldReportAt) == 0) Set16(file, OldReportAt, DefaultOldReport);
    // Has to come before the loop, which would otherwise follow this number as if it led to a
    // chain.
    if (version < 28) Set32(file, RefTextsAt, 0);
    if (version <= 30)
        for (int n = 0; n < RefTextCount; ++n) WidenRefText(file, n);
    return rebuild;
}

// The indexes are searched in the order that the preferences name: whatever changes it goes through here.
template <class Change>
void KeepingIndexes(FamilyFile& file, Change change) {
    // The order is the sort flag together with the locale. It is read before and after the change,
    // and a change that leaves both alone costs no rebuild.
    const auto order = [&] { return std::pair(DBPrefsUsesLocaleSort(file), DBPrefsGetLocaleId(&file)); };
    const auto before = order();
    change();
    if (order() == before) return;
    Cache_MarkChanged(file);  // a rebuild that is stopped takes the change back with it
    NameNdx_Rebuild(file);
    SourceNdx_Rebuild(file);
}

// As an action of its own, which can't be undone.
void SwitchLocaleSort(FamilyFile& file, bool on) {
    // The first call ends whatever action was going on, the second keeps later changes out of this
    // one.
    Undo_BeginAction(file, 0);
    KeepingIndexes(file, [&] {
        SetBit(file, FlagsAt, LocaleSortFlag, on);
        // Switching on takes the locale of this computer; switching off leaves the number in
        // place.
        if (on) Set32(file, LocaleAt, Locale_Id());
    });
    Undo_BeginAction(file, 0);
}

template <class Each>
void ForEachText(Each each) {
    // Passes on the offset of each record number in the preferences area, not the number itself:
    // 0, 4, 8 and so on for the labels, 126, 130 and so on for the titles.
    for (const auto& [first, count] : text_places)
        for (int i = 0; i < count; ++i) each(first + 4 * i);
}

// Takes all texts and settings away.
void Clear(FamilyFile& file) {
    // The chains go first: once the area is zeroed, nothing leads to them any more.
    ForEachText([&](int at) { Chain_Free(file, Get32(file, at)); });
    std::fill_n(file.GetPrefs(), PrefsSize, std::uint8_t{0});
}

// Settings not named here start as zero from the clearing. The upgrade comes last, since it fills
// in the locale, the collation version and the report kinds. Its answer is dropped and no index is
// rebuilt here, so callers have to see to the indexes.
void SetDefaults(FamilyFile& file) {
    Clear(file);
    Set16(file, DateFormatAt, DesktopDateFormat() | DateBits::ShortWords);
    Set16(file, CutoffAt, DefaultCutoffYear);
    // The two repair flags mark these repairs as done. They share the word with the other flags,
    // and the conversion to int gives the list a single type.
    for (const int flag : {NewFileFlag, int{RepairEmptyMarriages}, int{RepairMarriageLists}, LocaleSortFlag})
        SetBit(file, FlagsAt, flag, true);
    SetDefaultsSince23(file);
    SetDefaultsSince26(file);
    Upgrade(file, CurrentFormatVersion);
}

// Belongs to the open file in memory and isn't written to disk. The indexes aren't rebuilt during
// the upgrade; this only records that they need it.
struct OpenState {
    bool order_changed = false;
};

void OnCreate(FamilyFile& file, const NewFile&) { SetDefaults(file); }

void OnOpen(FamilyFile& file, const OpenedFile& how) {
    // A privatized file never lives to be opened; one that says so was left by a crash.
    DBPrefsSetPrivatized(file, false);
    SetBit(file, Flags3At, ReservedFlag, false);
    // A file that was written for the oldest programs has none, and its names stand in the plain order.
    if (Get32(file, LocaleAt) == 0 && Get16(file, CutoffAt) == 0) {
        // Clearing wipes the current individual too, so it is read before and put back after.
        const RecordNo shown = DBPrefsGetCurrentInd(file);
        SetDefaults(file);
        DBPrefsSetCurrentInd(file, shown);
        // The defaults have just switched the locale order on, but the index on disk is still in
        // plain order, and searching it by other rules would miss names. This must come before the
        // upgrade below, which asks for the flag.
        SetBit(file, FlagsAt, LocaleSortFlag, false);
    }
    File_State<OpenState>(file).order_changed = Upgrade(file, how.version);
}

}  // namespace

// The values of PrefRepair are bit numbers in the word at FlagsAt, so they must not meet the flags
// listed above.
bool DBPrefsIsRepaired(const FamilyFile& file, PrefRepair repair) { return GetBit(file, FlagsAt, repair); }
void DBPrefsSetRepaired(FamilyFile& file, PrefRepair repair) { SetBit(file, FlagsAt, repair, true); }

// Has to run before a file is created or opened, or that file gets neither its defaults nor its
// upgrade from here.
void DBPrefs_Startup() {
    File_SetHooks(FileModule::Preferences, {.create = OnCreate, .open = OnOpen});
    FunctionSet_DBPrefsGetCutoffYear(DBPrefsGetCutoffYear);
    FunctionSet_DBPrefsGetDateFormat(DBPrefsGetDateFormat);
    FunctionSet_Global_String(LabelOfField);
}

int DBPrefsGetCutoffYear(const FamilyFile* file) { return file ? Get16(*file, CutoffAt) : DefaultCutoffYear; }
void DBPrefsSetCutoffYear(FamilyFile& file, int year) { Set16(file, CutoffAt, year); }
// The bits for the wording of qualifiers come from the program's switches, whatever the file has
// stored for them. Without a file, only the order of day and month is taken from the desktop.
int DBPrefsGetDateFormat(const FamilyFile* file) {
    return ((file ? Get16(*file, DateFormatAt) : DesktopDateFormat() & DateBits::DayFirst) &
            ~DateBits::Words) |
           QualifierBits();
}
void DBPrefsSetDateFormat(FamilyFile& file, int format) { Set16(file, DateFormatAt, format); }
std::uint32_t DBPrefsGetLocaleId(const FamilyFile* file) {
    return file ? Get32(*file, LocaleAt) : Locale_Id();
}
bool DBPrefsOrderChanged(const FamilyFile& file) { return File_State<OpenState>(file).order_changed; }
bool DBPrefsUsesLocaleSort(const FamilyFile& file) { return GetBit(file, FlagsAt, LocaleSortFlag); }
void DBPrefsSetLocaleId(FamilyFile& file, std::uint32_t locale) {
    KeepingIndexes(file, [&] { Set32(file, LocaleAt, locale); });
}
void DBPrefsSetLocaleSort(FamilyFile& file) { SwitchLocaleSort(file, true); }
void DBPrefsClearLocaleSort(FamilyFile& file) { SwitchLocaleSort(file, false); }
// Has to agree with the order of the indexes, and therefore asks for the same flag.
int DBPrefsCompareText(const FamilyFile& file, std::u16string_view a, std::u16string_view b) {
    return DBPrefsUsesLocaleSort(file) ? Locale_StringCompare(a, b, IgnoreCase) : Text_CompareFolded(a, b);
}
// Stored the other way round: zero means metric.
bool DBPrefsIsMetric(const FamilyFile* file) {
    return file ? Get16(*file, EnglishUnitsAt) == 0 : DesktopIsMetric();
}
void DBPrefsSetMetric(FamilyFile& file, bool on) { Set16(file, EnglishUnitsAt, !on); }

// The stored individual may have been deleted since, or never set; then the first member of the
// group of everyone stands in.
RecordNo DBPrefsGetCurrentInd(const FamilyFile& file) {
    const RecordNo individual = Get32(file, IndividualAt);
    return Ind_IsInUse(file, individual) ? individual : Group_GetMember(file, GroupEveryone, 0).individual;
}
void DBPrefsSetCurrentInd(FamilyFile& file, RecordNo individual) { Set32(file, IndividualAt, individual); }
// Marriages share a table with other records, so the type is checked as well as the range. Zero
// means that there is none.
RecordNo DBPrefsGetCurrentMrg(const FamilyFile& file) {
    const RecordNo marriage = Get32(file, MarriageAt);
    return IsRecordOf(file, marriage, AUX_MRG) ? marriage : 0;
}
void DBPrefsSetCurrentMrg(FamilyFile& file, RecordNo marriage) { Set32(file, MarriageAt, marriage); }
// Any other stored value, including the zero of a new file, counts as the register report.
int DBPrefsGetGenRptKind(const FamilyFile* file) {
    const int kind = file ? Get16(*file, GenRptAt) : 0;
    return kind == NgsReport || kind == AhnentafelReport ? kind : RegisterReport;
}
void DBPrefsSetGenRptKind(FamilyFile& file, int kind) { Set16(file, GenRptAt, kind); }
int DBPrefsGetKinshipKind(const FamilyFile* file) { return file ? Get16(*file, KinshipAt) : KinshipReport; }
void DBPrefsSetKinshipKind(FamilyFile& file, int kind) { Set16(file, KinshipAt, kind); }
int DBPrefsGetReportKind(const FamilyFile* file) { return file ? Get16(*file, ReportAt) : CustomReport; }
void DBPrefsSetReportKind(FamilyFile& file, int kind) { Set16(file, ReportAt, kind); }

// An empty title falls back to the program's own text, so storing an empty one brings that back.
// Those texts must stand in the resources one after another, in the order of the title numbers.
std::u16string DBPrefsGetTitleText(const FamilyFile* file, int title) {
    const std::u16string own = file ? ReadLabel(*file, Get32(*file, TitlesAt + 4 * title)) : std::u16string();
    return own.empty() ? String_Load(static_cast<std::uint32_t>(Text::FirstPersonalTitle + title)) : own;
}
void DBPrefsSetTitleText(FamilyFile& file, int title, std::u16string_view text) {
    WriteLabel(file, TitlesAt + 4 * title, text);
}
int DBPrefsGetChildAge(const FamilyFile* file) { return file ? Get16(*file, ChildAgeAt) : DefaultChildAge; }
void DBPrefsSetChildAge(FamilyFile& file, int years) { Set16(file, ChildAgeAt, years); }

std::u16string DBPrefsGetLabelSlot(const FamilyFile& file, int slot) {
    return ReadLabel(file, Get32(file, LabelsAt + 4 * slot));
}
void DBPrefsSetLabelSlot(FamilyFile& file, int slot, std::u16string_view text) {
    WriteLabel(file, LabelsAt + 4 * slot, text);
}
// Slots 0 to 12 are consecutive field codes from IND_DATE_2 on, slots 13 to 20 come from the
// table: 13 is GLB_OTHER, 20 is IND_LINE_0. A larger slot would read past the table. The order is
// tied to the labels stored in files.
FIELDCODE Pref_LabelSlotField(int slot) {
    constexpr FIELDCODE others[] = {GLB_OTHER,   MRG_HUSBAND, MRG_WIFE, GLB_MARRIAGE,
                                    GLB_MARRIED, GLB_ABOUT,   GLB_ABT,  IND_LINE_0};
    return slot < 13 ? IND_DATE_2 + slot : others[slot - 13];
}
int Pref_FieldLabelSlot(FIELDCODE field) {
    // Both lines share one label.
    if (field == IND_LINE_1) field = IND_LINE_0;
    // The search begins behind GLB_OTHER, so that field and the thirteen before it give -1.
    // MRG_WIFE gives 15.
    for (int slot = 14; slot < PrefLabelCount; ++slot)
        if (Pref_LabelSlotField(slot) == field) return slot;
    return -1;
}
bool DBPrefsIsLdsLayout(const FamilyFile* file) { return file && Get16(*file, LdsAt) != 0; }
void DBPrefsSetLdsSwitch(FamilyFile& file, bool on) { Set16(file, LdsAt, on); }

bool DBPrefsChecksNames(const FamilyFile* file) { return GetFlag3(file, ChecksNamesFlag, false); }
void DBPrefsSetChecksNames(FamilyFile& file, bool on) { SetBit(file, Flags3At, ChecksNamesFlag, on); }
bool DBPrefsChecksDates(const FamilyFile* file) { return GetFlag3(file, ChecksDatesFlag, false); }
void DBPrefsSetChecksDates(FamilyFile& file, bool on) { SetBit(file, Flags3At, ChecksDatesFlag, on); }
bool DBPrefsGetFindErrOption1(const FamilyFile* file) { return GetFlag3(file, FindErr1Flag, false); }
void DBPrefsSetFindErrOption1(FamilyFile& file, bool on) { SetBit(file, Flags3At, FindErr1Flag, on); }
bool DBPrefsGetFindErrOption2(const FamilyFile* file) { return GetFlag3(file, FindErr2Flag, false); }
void DBPrefsSetFindErrOption2(FamilyFile& file, bool on) { SetBit(file, Flags3At, FindErr2Flag, on); }
bool DBPrefsUsesSoundex(const FamilyFile* file) { return GetFlag3(file, SoundexFlag, false); }
void DBPrefsSetSoundex(FamilyFile& file, bool on) { SetBit(file, Flags3At, SoundexFlag, on); }
// The one flag of this group that counts as on without a file.
bool DBPrefsFillsSurname(const FamilyFile* file) { return GetFlag3(file, FillsSurnameFlag, true); }

int DBPrefsGetPicCompression(const FamilyFile* file) {
    return file ? Get16(*file, CompressionAt) : DefaultCompression;
}
void DBPrefsSetPicCompression(FamilyFile& file, int choice) { Set16(file, CompressionAt, choice); }
int DBPrefsGetPhotoCdResolution(const FamilyFile* file) {
    return file ? Get16(*file, ResolutionAt) : DefaultResolution;
}
void DBPrefsSetPhotoCdResolution(FamilyFile& file, int choice) { Set16(file, ResolutionAt, choice); }

// The flags of marriages follow those of individuals.
RefNumbers DBPrefsGetRefNumbers(const FamilyFile& file, PrefRefNumbers whose) {
    // This needs 0 for individuals and 1 for marriages: the automatic flags are then bits 6 and 7,
    // the prefix flags 10 and 11, the suffix flags 12 and 13. Texts 0 and 1 are the prefix and
    // suffix of individuals, 2 and 3 those of marriages.
    return {GetBit(file, Flags3At, AutomaticFlag + whose), GetBit(file, Flags3At, PrefixFlag + whose),
            GetBit(file, Flags3At, SuffixFlag + whose), ReadRefText(file, 2 * whose),
            ReadRefText(file, 2 * whose + 1)};
}
void DBPrefsSetRefNumbers(FamilyFile& file, PrefRefNumbers whose, const RefNumbers& numbers) {
    SetBit(file, Flags3At, AutomaticFlag + whose, numbers.automatic);
    SetBit(file, Flags3At, PrefixFlag + whose, numbers.with_prefix);
    SetBit(file, Flags3At, SuffixFlag + whose, numbers.with_suffix);
    WriteRefText(file, 2 * whose, numbers.prefix);
    WriteRefText(file, 2 * whose + 1, numbers.suffix);
}
bool Pref_IsAutoRefNumInd(const FamilyFile& file) {
    return GetBit(file, Flags3At, AutomaticFlag + RefIndividuals);
}
bool Pref_IsAutoRefNumMrg(const FamilyFile& file) {
    return GetBit(file, Flags3At, AutomaticFlag + RefMarriages);
}
std::u16string Pref_FormatIndRefNum(const FamilyFile& file, std::u16string_view own, RecordNo individual) {
    return FormatRefNum(file, RefIndividuals, own, individual);
}
std::u16string Pref_FormatMrgRefNum(const FamilyFile& file, std::u16string_view own, RecordNo marriage) {
    return FormatRefNum(file, RefMarriages, own, marriage);
}

IndexOptions DBPrefsGetIndexOptions(const FamilyFile& file) {
    // Filled by position, so the order must match the members of IndexOptions.
    return {GetBit(file, FlagsAt, ByBirthFlag), GetBit(file, Flags2At, 0),
            GetBit(file, FlagsAt, AkaEntriesFlag), GetBit(file, FlagsAt, AkaInNameFlag),
            GetBit(file, FlagsAt, MarriedNamesFlag)};
}
// Only stores the choices; unlike the locale settings, this rebuilds no index.
void DBPrefsSetIndexOptions(FamilyFile& file, const IndexOptions& options) {
    SetBit(file, FlagsAt, ByBirthFlag, options.by_birth);
    SetBit(file, Flags2At, 0, options.descending);
    SetBit(file, FlagsAt, AkaEntriesFlag, options.aka_entries);
    SetBit(file, FlagsAt, AkaInNameFlag, options.aka_in_name);
    SetBit(file, FlagsAt, MarriedNamesFlag, options.married_names);
}

bool DBPrefsIsPrivatized(const FamilyFile* file) { return GetFlag3(file, PrivatizedFlag, false); }
void DBPrefsSetPrivatized(FamilyFile& file, bool on) { SetBit(file, Flags3At, PrivatizedFlag, on); }

// The program's language decides first: a CityZip text other than empty or "0" puts the postal
// code in front. Otherwise the desktop setting is asked, with the city first when it is missing.
FIELDCODE DBPrefsGetCityZipField() {
    const std::u16string zip_first = String_Load(Text::CityZip);
    const bool by_language = !zip_first.empty() && zip_first != u"0";
    return by_language || Profile_GetInt("intl", "iPostalCodeFirst", 0) ? IND_ZIPCITY : IND_CITYSTZIP;
}

void DBPrefsInitDefaults(FamilyFile& file) {
    // The defaults switch to the locale order and to this computer's locale, either of which can
    // make the present indexes wrong.
    KeepingIndexes(file, [&] { SetDefaults(file); });
}

// Source and target must be different files, because the target is cleared before the source is
// read.
void DBPrefsCopy(const FamilyFile& source, FamilyFile& target, const CopiedPeople* copied) {
    KeepingIndexes(target, [&] {
        Clear(target);
        std::copy_n(source.GetPrefs(), PrefsSize, target.GetPrefs());
        // This number leads to a record of the source, where the target may have something else or
        // nothing.
        Set32(target, WordListsAt, 0);
        ForEachText([&](int at) {
            // The copied area still holds the source's record numbers. Each is replaced by a new
            // chain, started from 0 so that none of the target's records is taken for an old text.
            Set32(target, at, Chain_Write(target, 0, ReadText(source, Get32(source, at)), ChainType, 0));
        });
    });
    // Record numbers change in a copy and are translated. Without a list of copied people, or when
    // the current individual wasn't copied, both become 0; the marriage is looked up only after
    // the individual was found, which also means that the list exists.
    const RecordNo individual = copied ? copied->individuals(Get32(source, IndividualAt)) : 0;
    DBPrefsSetCurrentInd(target, individual);
    DBPrefsSetCurrentMrg(target, individual ? copied->marriages(DBPrefsGetCurrentMrg(source)) : 0);
}
