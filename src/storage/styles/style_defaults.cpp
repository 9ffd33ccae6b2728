/*
 * Fills the permanent styles of a family file with default values and brings those of older files
 * up to date. Creating or opening a file leads to Style_SetDefaults, which fills GLOBAL first, as
 * the parent of the others, and then each remaining slot. For every style Fill picks the lists
 * that Needs lets through, Apply turns their text into stored values according to the kind of the
 * key, and the table is saved once at the end. The decisions rest on the format version and on
 * marks kept in GLOBAL, which must be read before the filling changes them.
 */
#include "storage/styles/style_defaults.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <sstream>

#include "platform/base/dates/date.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/books/book_care.h"
#include "storage/file/file_hooks.h"
#include "storage/file/preferences.h"
#include "storage/file/switches.h"
#include "storage/pages/undo.h"
#include "storage/records/chain.h"
#include "storage/styles/default_table.h"
#include "storage/styles/style_store.h"

namespace {

// clang-format off
constexpr std::array<std::string_view, PermanentStyleCount> names = {
    "GLOBAL", "ANCESTOR TREE", "DESCENDANT TREE", "CALENDAR", "FAM GROUP SHEET", "KINSHIP", "EXTENDED INFO",
    "NOTES", "LIST", "OUTLINE DESCENDANT TREE", "GEDCOM IMPORT", "GEDCOM EXPORT", "LABELS CARDS", "SCRAPBOOK",
    "BATCH PRINT", "CMV SUBMITTER", "UNUSED", "ARCH INDEX", "CR KINSHIP RELONLY", "CR DATA ERRORS",
    "CR MEDICAL INFO", "CR ADDRESS", "CR BIRTHDAY", "CR MARRIAGE", "CR PARENT", "CR LDS IND ORD",
    "CR LDS MRG SEAL", "MERGE REPORT", "KINSEEK COPYDATA", "VKN IMPORT", "PAF IMPORT", "VKW IMPORT",
    "REGISTER REPORT", "NGS REPORT", "AHNENTAFEL REPORT", "BOOKS", "BOOK INDEX", "BOOK TOC", "CR DOC EVENT",
    "CR BIBLIOGRAPHY", "TEXT EDITOR", "KINSEEKER REPORT", "DEFAULT BOOK", "FAN ANCESTOR", "FAN DESCENDANT",
    "FAN ANCDSC", "HOURGLASS", "TIMELINE", "VKW EXPORT", "ALTERNATE FACTS", "MAP", "RESEARCH CENTER",
    "RESEARCH JOURNAL", "VINEPROBE"};
// clang-format on

// What GLOBAL holds once the values of format 31, and those of moved boxes, were written: a file can have
// them although its format is older.
constexpr std::uint32_t Filled31 = 13654, FilledMoved = 14166, Written = 800281;

// Styles whose keys changed their meaning: those of files below the format are made anew.
struct Replaced {
    int style, version;
};
// A file of version 31 loses only the last of these, one of version 27 all but PermSubmitter.
constexpr Replaced replaced[] = {{PermGedcomImport, 30}, {PermGedcomExport, 30}, {PermFanBoth, 30},
                                 {PermVkwExport, 30},    {PermSubmitter, 26},    {PermKinseekerReport, 32}};

// The fields that the values name.
struct FieldName {
    // Must match the word in the defaults exactly; the FIELD macro makes text and code from the
    // same word. A field that a default names has to be listed here, or ParseNumber raises an
    // error.
    std::string_view name;
    FIELDCODE code;
};
// clang-format off
constexpr FieldName fields[] = {
#define FIELD(name) {#name, name}
    FIELD(IND_NAME), FIELD(IND_SEX), FIELD(IND_DATE_0), FIELD(IND_DATE_1), FIELD(IND_DATE_4), FIELD(IND_DATE_5),
    FIELD(IND_DATE_6), FIELD(IND_MEDICAL), FIELD(IND_DEATH_CAUSE), FIELD(IND_STREET_1), FIELD(IND_COUNTRY),
    FIELD(IND_PHONE), FIELD(IND_ADDR_MULTILINE), FIELD(IND_PARENT_MULTILINE), FIELD(IND_PRNTREL_MULTILINE),
    FIELD(IND_AGEATNEXTBDAY), FIELD(IND_PHOTO_OBJ), FIELD(MRG_HUSBAND), FIELD(MRG_WIFE), FIELD(MRG_DATE_0),
    FIELD(MRG_STATUS), FIELD(ATTCH_CAPTION), FIELD(ATTCH_DATE_ORIGIN), FIELD(CAL_BIRTHDAYS),
    FIELD(CAL_ANNIVERSARIES), FIELD(FGS_FGS_PAGE), FIELD(FGS_LINEAGE), FIELD(FGS_FACTS_IND), FIELD(FGS_ADDRESS),
    FIELD(FGS_MEDICAL), FIELD(FGS_NOTES_IND), FIELD(FGS_FACTS_MRG), FIELD(FGS_NOTES_MRG),
#undef FIELD
};
// clang-format on

FIELDCODE (*date_of_fact)(const FamilyFile&, const std::u16string&, bool) = nullptr;

// What follows the words in the text, as a number; nothing when it begins otherwise.
std::optional<int> NumberAfter(std::string_view text, std::string_view words) {
    // Empty `words` match every text, which then has to be a number as a whole.
    if (!text.starts_with(words)) return std::nullopt;
    const bool hexadecimal = text.substr(words.size()).starts_with("0x");
    // For "individual fact 0x1F" the words and the "0x" are cut off and "1F" is read as 31.
    text.remove_prefix(words.size() + (hexadecimal ? 2 : 0));
    int number = 0;
    const auto [end, error] =
        std::from_chars(text.data(), text.data() + text.size(), number, hexadecimal ? 16 : 10);
    // The number must reach to the end of the text, so "12pt" gives nothing. It must also fit an
    // int: all 32 bits are set by writing -1, while 0xFFFFFFFF is out of range.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

// Plain numbers come first, then the special words, and what is left must be the name of a field.
std::uint32_t ParseNumber(const FamilyFile& file, const std::string& value) {
    if (const auto number = NumberAfter(value, "")) return static_cast<std::uint32_t>(*number);
    if (value == "none") return StyleNoColor;
    // Worked out when the default is written: the style keeps that year and doesn't follow the
    // calendar afterwards.
    if (value == "this year") return static_cast<std::uint32_t>(DateGetYear(DateSystem()));
    if (value == "city and postal code") return static_cast<std::uint32_t>(DBPrefsGetCityZipField());
    for (const bool marriage : {false, true}) {
        // The number behind the words is that of a text, the fact's label. If there is no lookup
        // or no such fact the result is 0, which makes Apply skip the row.
        const auto label = NumberAfter(value, marriage ? "marriage fact " : "individual fact ");
        if (!label) continue;
        return date_of_fact ? static_cast<std::uint32_t>(date_of_fact(file, String_Load(*label), marriage))
                            : 0;
    }
    const FieldName* field = std::ranges::find(fields, value, &FieldName::name);
    // Error must not return here, because the next line reads through `field`.
    if (field == std::end(fields)) Error(ErrorNoResources);
    return static_cast<std::uint32_t>(field->code);
}

// "Arial 12 bold"
LogFont ParseFont(const std::string& value) {
    // Weight 400 is normal and 700 is bold.
    LogFont font{.weight = 400, .char_set = 1};
    std::istringstream words(value);
    for (std::string word; words >> word;) {
        // A word that is a number sets the height wherever it stands, so a face name can't contain
        // one.
        if (const auto height = NumberAfter(word, "")) {
            font.height = *height;
        } else if (word == "bold") {
            font.weight = 700;
        } else if (word == "italic") {
            font.italic = 1;
        } else if (word == "underline") {
            font.underline = 1;
        } else {
            // All other words are joined to the face: "Courier New 10 bold" gives the face
            // "Courier New", height 10 and weight 700.
            font.face += (font.face.empty() ? u"" : u" ") + ToUtf16(word);
        }
    }
    if (font.face.empty()) font.face = u"Times New Roman";
    // The face may be left out but not the height: "12 italic" is valid, "Arial" alone is an
    // error.
    if (font.height == 0) Error(ErrorNoResources);
    return font;
}

// Each number takes two bytes, so "1 2 3" gives six. Reading stops at the first word that isn't a
// number.
Bytes ParseBytes(const std::string& value) {
    Bytes bytes;
    std::istringstream numbers(value);
    for (int number; numbers >> number;) {
        bytes.resize(bytes.size() + 2);
        Store16(&bytes[bytes.size() - 2], static_cast<std::uint16_t>(number));
    }
    return bytes;
}

// True when that changed the style.
bool Apply(FamilyFile& file, StyleTable& table, const StyleDefault& row) {
    // Defaults concern only the value without a qualifier. `old` points into the table and is used
    // only before the table changes.
    const StyleEntry* old = table.Find(row.key, {});
    const auto write = [&](const Bytes& bytes) {
        // The content that the entry led to is freed first, since nothing would name it once the
        // entry is overwritten.
        if (old) Style_FreeValue(file, *old);
        return Chain_Write(file, 0, bytes, StyleChainType, 0);
    };
    std::uint32_t value = 0;
    switch (Style_KindOf(row.key)) {
        case StyleKind::Font: value = write(Style_PackFont(ParseFont(row.value))); break;
        case StyleKind::Text:
        // Texts are given as numbers too, one for each 16-bit unit. A lone "0" stands for no
        // content, not for a list with one zero.
        case StyleKind::Bytes: value = write(row.value == "0" ? Bytes{} : ParseBytes(row.value)); break;
        // The bits of the float are stored as they are: "0.5" becomes 0x3F000000.
        case StyleKind::Float: value = std::bit_cast<std::uint32_t>(std::stof(row.value)); break;
        default:
            value = ParseNumber(file, row.value);
            // A column for a fact that the file doesn't have stays as it was.
            if (value == 0 && row.value != "0") return false;
    }
    // Should a new chain get the number of the one just freed, the entry already leads to the new
    // content and the table needs no saving.
    if (old && old->value == value) return false;
    table.Set(row.key, {}, value);
    return true;
}

// GLOBAL's own settings: those that a new file begins with.
void CopyGlobal(const FamilyFile& source, FamilyFile& target) {
    const RecordNo from = Style_GetGlobal(source), to = Style_GetGlobal(target);
    for (const StyleDefaults& list : StyleDefaults_Get()) {
        // The defaults serve here only as a list of keys; the values come from the source.
        if (list.style != PermGlobal || list.when != StyleDefaults::New) continue;
        for (const auto& [key, value] : list.values) {
            // A text has to be written anew in the target, because its number leads to content in
            // the source file.
            if (Style_KindOf(key) == StyleKind::Text) {
                Style_SetBytes(target, to, key, Style_GetBytes(source, from, key));
            } else {
                Style_SetValue(target, to, key, Style_GetValue(source, from, key));
            }
        }
    }
}

// Which values of a list a file needs.
struct Needs {
    int version = 0;
    bool rebuild = false;
    bool filled_31 = false, filled_moved = false, has_outline = false;

    bool operator()(const StyleDefaults& list, bool existed) const {
        // A file of version 30 whose GLOBAL carries the mark for 31 counts as older for lists of
        // version 32 but not for those of version 31.
        const bool older = version < list.version && !(list.version == 31 && filled_31);
        // A style that didn't exist before gets every list except those marked OlderExisting.
        switch (list.when) {
            case StyleDefaults::New: return !existed;
            case StyleDefaults::Always: return true;
            case StyleDefaults::Older: return !existed || older;
            case StyleDefaults::OlderExisting: return existed && older;
            case StyleDefaults::Unmoved: return !existed || !filled_moved;
            case StyleDefaults::BeforeOutline: return !existed || !has_outline;
        }
        return false;
    }
};

void Fill(FamilyFile& file, int number, const Needs& needs) {
    const StyleTable* loaded = Style_Load(file, Style_GetPermanent(file, number));
    // GLOBAL keeps its record when it begins anew; one without a background was never filled.
    const bool existed =
        loaded && !(number == PermGlobal && (needs.rebuild || !loaded->Find(Opt::Background, {})));
    // `existed` was settled above and stays false for the style made here, so it also gets the
    // values meant only for new styles.
    if (!loaded) {
        Style_SetPermanent(file, number,
                           Style_Create(file, number == PermGlobal ? 0 : Style_GetGlobal(file)));
        loaded = Style_Load(file, Style_GetPermanent(file, number));
    }
    StyleTable table = *loaded;
    bool changed = false;
    // The lists are applied in the order of the table; when two name the same key, the later one
    // wins.
    for (const StyleDefaults& list : StyleDefaults_Get()) {
        if (list.style != number || !needs(list, existed)) continue;
        for (const StyleDefault& row : list.values) changed |= Apply(file, table, row);
    }
    // A style that already has all its values isn't written again.
    if (changed) Style_Save(file, Style_GetPermanent(file, number), table);
    const bool is_tree = number == PermAncestorTree || number == PermDescendantTree ||
                         number == PermFanAncestor || number == PermFanDescendant;
    // Works on the stored style and not on `table`, so it has to come after the save. Its values
    // replace those the lists gave for the same keys.
    if (existed && is_tree && needs.version < 30)
        Style_SplitBoxSettings(file, Style_GetPermanent(file, number));
}

// The slot is emptied along with the style. Otherwise it would go on naming a freed record, and
// Fill couldn't tell that the style is missing.
void FreePermanent(FamilyFile& file, int number) {
    Style_Free(file, Style_GetPermanent(file, number));
    Style_SetPermanent(file, number, 0);
}

// The ini file and a repair can ask for fresh styles.
void FillWithSettings(FamilyFile& file, int version, bool repair = false) {
    // With `all`, GLOBAL is emptied as well. With "DeleteStyles" alone it keeps its values, and
    // the defaults for a new file are written over them.
    const bool all = repair || Db_IsSwitchedOn("DeleteAllStyles");
    const bool reset = all || Db_IsSwitchedOn("DeleteStyles");
    // The old styles are freed first, because a rebuild only clears the slots and would leave
    // their records behind.
    if (reset) Style_ResetPermanent(file, all);
    Style_SetDefaults(file, version, reset);
}

void OnCreate(FamilyFile& file, const NewFile& how) {
    if (!how.full) return;
    // Filled as for the current format whatever version is asked for; the loop below then removes
    // what an older one can't have. For version 31 that is every slot from PermMap on.
    FillWithSettings(file, CurrentFormatVersion);
    // Formats up to 31 had other styles in these places.
    for (int n = PermMap; how.version < 32 && n < PermanentStyleCount; ++n) FreePermanent(file, n);
}

void OnOpen(FamilyFile& file, const OpenedFile& how) {
    // The program ended while a saved view was shown.
    Style_ReturnLentSlot(file);
    // The slot must have its own style back by now, since Fill writes into whatever style the slot
    // names.
    FillWithSettings(file, how.version, how.rebuild_styles);
}

void Forget(FamilyFile& file) { Style_Forget(file, 0); }

}  // namespace

void Style_Startup() {
    File_SetHooks(FileModule::Styles, {.create = OnCreate, .open = OnOpen, .undo = Forget, .redo = Forget});
}

void Style_SetFactLookup(FIELDCODE (*function)(const FamilyFile&, const std::u16string&, bool)) {
    date_of_fact = function;
}

// The names follow the order of PermanentStyle. A number outside it, negative ones included,
// throws std::out_of_range.
std::string_view Style_PermanentName(int number) { return names.at(static_cast<std::size_t>(number)); }

void Style_SplitBoxSettings(FamilyFile& file, RecordNo style) {
    constexpr struct {
        StyleKey from;
        std::array<StyleKey, 5> to;
    } split[] = {
        {Opt::BoxStyle, {Opt::MaleBox, Opt::FemaleBox, Opt::UnknownBox, Opt::PictureBox, Opt::CaptionBox}},
        {Opt::BoxFill,
         {Opt::MaleFill, Opt::FemaleFill, Opt::UnknownFill, Opt::PictureFill, Opt::CaptionFill}},
        {Opt::BoxShadow,
         {Opt::MaleShadow, Opt::FemaleShadow, Opt::UnknownShadow, Opt::PictureShadow, Opt::CaptionShadow}},
        {Opt::LineColor,
         {Opt::MaleFrame, Opt::FemaleFrame, Opt::UnknownFrame, Opt::PictureFrame, Opt::CaptionFrame}},
    };
    // Each old value is read through the parents and written to five keys, over whatever they
    // held. A BoxFill of 5 gives MaleFill, FemaleFill, UnknownFill, PictureFill and CaptionFill
    // the value 5. The old key stays.
    for (const auto& [from, to] : split)
        for (const StyleKey key : to) Style_SetValue(file, style, key, Style_GetValue(file, style, from));
}

void Style_SetDefaults(FamilyFile& file, int version, bool rebuild) {
    // A current file whose outline style was damaged keeps its other settings.
    const bool has_outline = version == CurrentFormatVersion || Style_GetPermanent(file, PermOutline) != 0;
    // Begins at 1: GLOBAL keeps its slot even in a rebuild, because existing styles name it as
    // their parent.
    if (rebuild)
        for (int n = 1; n < PermanentStyleCount; ++n) Style_SetPermanent(file, n, 0);
    const RecordNo global = Style_GetGlobal(file);
    // The marks are read before GLOBAL is filled and marked below; read later, every file would
    // seem to have the values already. Only their low 16 bits are compared.
    const Needs needs{version, rebuild, (Style_GetValue(file, global, Opt::Filled31) & 0xFFFF) == Filled31,
                      (Style_GetValue(file, global, Opt::FilledMoved) & 0xFFFF) == FilledMoved, has_outline};
    Fill(file, PermGlobal, needs);
    // GLOBAL is looked up again because Fill may just have created it under a new number.
    Style_SetValue(file, Style_GetGlobal(file), Opt::Filled31, Filled31);
    Style_SetValue(file, Style_GetGlobal(file), Opt::FilledMoved, FilledMoved);
    Style_SetValue(file, Style_GetGlobal(file), Opt::Written, Written);

    // Books that can't be read are seen to when their turn comes.
    if (!rebuild) Error_Try([&] { Book_CheckDeltaChains(file, version < 32 || !needs.filled_moved); });

    // Research journal and name search shared one style.
    const RecordNo search = Style_GetPermanent(file, PermKinseekerReport);
    // Has to come before the loop below, which frees the shared style in these versions. The
    // journal gets a copy, so each can change without the other.
    if ((version == 30 || version == 31) && search != 0 && Style_GetPermanent(file, PermResearchJournal) == 0)
        Style_SetPermanent(file, PermResearchJournal, Style_CopyToFile(file, search, file));
    // With their slots empty, Fill takes these styles for missing and makes them with all values
    // of a new one.
    for (const Replaced& old : replaced)
        if (version < old.version) FreePermanent(file, old.style);
    for (int n = 1; n < PermanentStyleCount; ++n) Fill(file, n, needs);
}

void Style_ResetPermanent(FamilyFile& file, bool global) {
    // Asked before the slot is returned, since afterwards nothing is lent and the number would be
    // lost.
    const int in_use = Style_GetLentSlot(file).number;
    Style_ReturnLentSlot(file);
    for (int n = 1; n < PermanentStyleCount; ++n)
        if (n != in_use) FreePermanent(file, n);
    const StyleTable* old = global ? Style_Load(file, Style_GetGlobal(file)) : nullptr;
    if (!old) return;
    // What GLOBAL owns is freed before the empty table replaces the entries that lead to it. The
    // record itself stays, as other styles have it as parent.
    for (const StyleEntry& entry : std::vector(old->Entries())) Style_FreeValue(file, entry);
    Style_Save(file, Style_GetGlobal(file), {});
}

void Style_CopyPermanentToFile(const FamilyFile& source, FamilyFile& target, const PeopleMap& map) {
    // Goes into the target's own common group instead of a new one, so styles that name
    // GroupCommon find the same people there.
    Group_CopyToFile(source, GroupCommon, target, GroupCommon, false, map.individuals);
    Style_ResetPermanent(target, false);
    CopyGlobal(source, target);
    const LentSlot lent = Style_GetLentSlot(source);
    for (int n = 1; n < PermanentStyleCount; ++n) {
        // While the source has a slot lent, the style in it belongs to a book item or saved view;
        // the permanent one is the parked style.
        const RecordNo own = n == lent.number ? lent.parked : Style_GetPermanent(source, n);
        // A style that can't be loaded gives 0 and is passed over, which leaves its slot in the
        // target as the reset left it.
        if (const RecordNo copy = Style_CopyToFile(source, own, target, map))
            Style_SetPermanent(target, n, copy);
    }
}

std::string_view Style_BorderKindName(std::uint32_t kind) {
    constexpr std::array<std::string_view, 6> kinds = {
        "None", "Solid", "Notched", "Double", "Notched with Shadow", "Shadow"};
    // A kind of 6 or more is named like kind 0.
    return kinds[kind < kinds.size() ? kind : 0];
}

std::string_view Style_FrameKindName(std::uint32_t kind) {
    constexpr std::array<std::string_view, 6> kinds = {"None",   "Single",       "Single Fancy",
                                                       "Double", "Double Fancy", "Double Box"};
    return kinds[kind < kinds.size() ? kind : 0];
}

std::string_view Style_PenKindName(std::uint32_t kind) {
    // Anything but 1, 2 and 6 counts as solid, 0 and unknown kinds included.
    return kind == 1 ? "Dashed" : kind == 2 ? "Dotted" : kind == 6 ? "Inside Frame" : "Solid";
}
