/*
 * Reads and writes the smaller properties of an individual: sex, flags, packed numbers, measures,
 * name display and identifiers. They lie in words of the record, in side records, in chains whose
 * number a side record holds, or in the marks in memory. Several share a word, so the setters read
 * it, replace their own bits and write it back. Measures are stored in centimetres and grams
 * whatever the file's units are; UnitsOf comes in when they are split or put together. Ind_HasData
 * looks across these places and decides what counts as more than a bare entry.
 */
#include <algorithm>
#include <cmath>

#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/side_record.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/records/chain.h"
#include "texts/shared.h"

namespace {

std::uint16_t GetFlags(const FamilyFile& file, RecordNo n) {
    return Load16(Ind_Get(file, n) + IndFlagsOffset);
}

// Only bits inside `mask` change. An empty mask changes nothing, which is how unknown flags are
// ignored, and a record that stays the same is not fetched for writing.
void SetFlags(FamilyFile& file, RecordNo n, int mask, int value) {
    const std::uint16_t flags = GetFlags(file, n);
    const auto changed = static_cast<std::uint16_t>((flags & ~mask) | (value & mask));
    if (changed != flags) Store16(Ind_GetForWrite(file, n) + IndFlagsOffset, changed);
}

int FlagBit(FIELDCODE flag) {
    switch (flag) {
        case IND_IN_CALENDAR: return IndInCalendar;
        case IND_IN_BOOKS: return IndInBooks;
        case IND_DONT_MAKE_SAME: return IndDontMakeSame;
        case IND_DELETED: return IndDeletedFlag;
        case IND_INDGROUP_COMMON: return IndCommonGroupFlag;
        default: return 0;
    }
}

// A word of small numbers and marks in the side record of extra data.
enum { import_status_mask = 3, ignore_name_error = 1 << 2, ignore_date_error = 1 << 3 };

int GetMarks(const FamilyFile& file, RecordNo n) {
    const std::uint8_t* marks = Side_Read(file, IndRef(n), IndMarks);
    // No side record reads as no marks set.
    return marks ? Load16(marks) : 0;
}

void SetMarks(FamilyFile& file, RecordNo n, int mask, int value) {
    std::array<std::uint8_t, 2> marks;
    // Import status and the two error marks share this word, so the other bits are taken from what
    // is stored.
    Store16(marks.data(), static_cast<std::uint16_t>((GetMarks(file, n) & ~mask) | (value & mask)));
    Side_Write(file, IndRef(n), IndMarks, marks);
}

int MarkBit(FIELDCODE flag) {
    return flag == IND_IGNORENAMEERR ? ignore_name_error : flag == IND_IGNOREDATEERR ? ignore_date_error : 0;
}

// Small numbers that share a word of the record.
struct Bits {
    int shift, mask;
};
// Bits 0 to 6 hold the marriage and 7 to 9 the name format. Marriage 3 with format 5 is 3 + 5 *
// 128 = 643; shifted right by 7 that gives 5 again.
constexpr Bits preferred_marriage{0, 127}, name_format{7, 7};

int GetBits(const FamilyFile& file, RecordNo n, Bits bits) {
    return static_cast<int>(Load32(Ind_Get(file, n) + IndNumbers) >> bits.shift) & bits.mask;
}

// A value too large for its bits is cut to them and can't spill into its neighbour: format 9 is
// stored as 1.
void SetBits(FamilyFile& file, RecordNo n, Bits bits, int value) {
    std::uint8_t* word = Ind_GetForWrite(file, n) + IndNumbers;
    const std::uint32_t others = Load32(word) & ~(static_cast<std::uint32_t>(bits.mask) << bits.shift);
    Store32(word, others | static_cast<std::uint32_t>(value & bits.mask) << bits.shift);
}

// How people say a height or weight: so many small units, of which some make a large one.
struct Units {
    double stored;  // centimetres or grams in a small unit
    int per_large;
};
Units UnitsOf(const FamilyFile& file, bool height) {
    if (DBPrefsIsMetric(&file)) return {1, height ? 100 : 1000};
    return height ? Units{2.54, 12} : Units{28.35, 16};
}

FieldPlace MeasurePlace(FIELDCODE code) {
    return code == IND_HEIGHT ? IndHeight : code == IND_WEIGHT ? IndWeight : FieldPlace{};
}

int SmallUnits(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    const float stored = Ind_GetMeasure(file, n, Field_IsHeight(code) ? IND_HEIGHT : IND_WEIGHT);
    // Rounds the total before anyone splits it, so a remainder never reaches a full large unit. In
    // feet and inches, 180 cm is 70.87 inches, thus 71, shown as 5 and 11.
    return static_cast<int>(std::floor(stored / UnitsOf(file, Field_IsHeight(code)).stored + 0.5));
}

// The family page shows the burial itself, so it is nothing "more" about a person. 0: the file has no such
// fact.
FIELDCODE BurialOf(const FamilyFile& file) {
    return Field_IndFactByLabel(file, String_Load(Text::Burial), FactDate);
}

bool IsPlaceOfFact(FIELDCODE fact, FIELDCODE side, int offset) {
    // Custom facts have no fixed place in the side records, and 0 is no fact at all.
    if (!fact || Field_IsCustomFact(fact)) return false;
    return std::ranges::any_of(
        std::array{Place_OfDate(fact), Place_OfLine(fact), Place_OfCites(fact)}, [&](FieldPlace place) {
            // Date, line and citations take four bytes each, and `offset` may be any of the four.
            return place.side == side && offset >= place.offset && offset < place.offset + 4;
        });
}

}  // namespace

Sex Ind_GetSex(const FamilyFile& file, RecordNo n) {
    return static_cast<Sex>(GetFlags(file, n) >> IndSexShift & 3);
}
void Ind_SetSex(FamilyFile& file, RecordNo n, Sex sex) {
    SetFlags(file, n, 3 << IndSexShift, sex << IndSexShift);
}

bool Ind_GetFlag(const FamilyFile& file, RecordNo n, FIELDCODE flag) {
    if (flag == FIELDCODE_NONE) return true;
    if (flag == IND_TEMP_1) return file.marks.Has(n);
    if (flag == IND_DEFAULT_NAME) return Ind_GetNameExt(file, n).default_marker;
    if (const int mark = MarkBit(flag)) return GetMarks(file, n) & mark;
    // FlagBit gives 0 for an unknown flag, which then reads as not set.
    return GetFlags(file, n) & FlagBit(flag);
}

void Ind_SetFlag(FamilyFile& file, RecordNo n, FIELDCODE flag, bool on) {
    if (flag == IND_TEMP_1) return file.marks.Set(n, on);
    if (flag == IND_DEFAULT_NAME) {
        // This flag is part of the name format, so the whole format is loaded, changed and saved.
        ItemFormat format = Ind_GetNameExt(file, n);
        format.default_marker = on;
        return Ind_SetNameExt(file, n, format);
    }
    if (const int mark = MarkBit(flag)) return SetMarks(file, n, mark, on ? mark : 0);
    // These two flags can be read but not set here: their bit becomes 0 and SetFlags leaves the
    // record alone.
    const int bit = FlagBit(flag) & ~(IndDeletedFlag | IndCommonGroupFlag);
    SetFlags(file, n, bit, on ? bit : 0);
}

int Ind_GetNumber(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    switch (code) {
        case IND_PREF_MRG: {
            const int count = Rec_GetMarriageCount(file, n), stored = GetBits(file, n, preferred_marriage);
            // The stored position can be 0 or outlive its marriage. With 4 stored and two
            // marriages left, the first is preferred; without marriages the result is 0.
            return stored && stored <= count ? stored : std::min(count, 1);
        }
        case IND_NAME_FMT: return GetBits(file, n, name_format);
        case IND_HEIGHT_DIV:
        case IND_WEIGHT_DIV: return SmallUnits(file, n, code) / UnitsOf(file, Field_IsHeight(code)).per_large;
        case IND_HEIGHT_MOD:
        case IND_WEIGHT_MOD: return SmallUnits(file, n, code) % UnitsOf(file, Field_IsHeight(code)).per_large;
        default: return 0;
    }
}

void Ind_SetNumber(FamilyFile& file, RecordNo n, FIELDCODE code, int value) {
    switch (code) {
        // Beyond what the field holds, the first marriage is preferred.
        case IND_PREF_MRG:
            return SetBits(file, n, preferred_marriage, value <= preferred_marriage.mask ? value : 1);
        case IND_NAME_FMT: return SetBits(file, n, name_format, value);
        case IND_HEIGHT_DIV:
        case IND_HEIGHT_MOD:
        case IND_WEIGHT_DIV:
        case IND_WEIGHT_MOD: {
            const Units units = UnitsOf(file, Field_IsHeight(code));
            const int now = SmallUnits(file, n, code);
            const bool large = code == IND_HEIGHT_DIV || code == IND_WEIGHT_DIV;
            // Setting one part keeps the other. At 5 feet 11, 71 inches, setting 6 feet gives 6 *
            // 12 + 11 = 83, and setting 3 inches gives 3 + 60 = 63. Too many small units carry
            // over: 14 inches make it 6 feet 2.
            const double total = large ? static_cast<double>(value) * units.per_large + now % units.per_large
                                       : value + (now - now % units.per_large);
            // Rounding to whole centimetres or grams moves the value by at most 0.5, less than
            // half an inch or ounce, so the same number is read back.
            Ind_SetMeasure(file, n, Field_IsHeight(code) ? IND_HEIGHT : IND_WEIGHT,
                           static_cast<float>(std::floor(total * units.stored + 0.5)));
        }
    }
}

float Ind_GetMeasure(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    const FieldPlace place = MeasurePlace(code);
    const std::uint8_t* measure = place.Exists() ? Side_Read(file, IndRef(n), place) : nullptr;
    const float value = measure ? LoadFloat(measure) : 0;
    // A NaN fails both comparisons and reads as 0 too.
    return value > 0 && value < 1e8f ? value : 0;  // a damaged record may hold anything
}

// The value is stored unchecked; one that is not above 0, or is 1e8 or more, reads back as 0.
void Ind_SetMeasure(FamilyFile& file, RecordNo n, FIELDCODE code, float value) {
    const FieldPlace place = MeasurePlace(code);
    if (!place.Exists()) return;
    std::array<std::uint8_t, 4> measure;
    StoreFloat(measure.data(), value);
    Side_Write(file, IndRef(n), place, measure);
}

float Ind_RoundMeasure(const FamilyFile& file, FIELDCODE code, double value) {
    const Units units = UnitsOf(file, Field_IsHeight(code));
    // 5.5 feet are 5.5 * 12 * 2.54 = 167.64, so 168 centimetres.
    return static_cast<float>(std::floor(value * units.per_large * units.stored + 0.5));
}

std::u16string Ind_GetRefNum(const FamilyFile& file, RecordNo n) { return Side_GetRefNum(file, IndRef(n)); }
void Ind_SetRefNum(FamilyFile& file, RecordNo n, std::u16string_view text) {
    Side_SetRefNum(file, IndRef(n), text);
}

ImportStatus Ind_GetImportStatus(const FamilyFile& file, RecordNo n) {
    return static_cast<ImportStatus>(GetMarks(file, n) & import_status_mask);
}
void Ind_SetImportStatus(FamilyFile& file, RecordNo n, ImportStatus status) {
    SetMarks(file, n, import_status_mask, status);
}

ItemFormat Ind_GetNameExt(const FamilyFile& file, RecordNo n) {
    return ItemFmt_Load(Chain_Read(file, Side_GetWord(file, IndRef(n), IndNameFormat)));
}

void Ind_SetNameExt(FamilyFile& file, RecordNo n, const ItemFormat& format) {
    const RecordNo old = Side_GetWord(file, IndRef(n), IndNameFormat);
    // The chain may have another number after writing, so the side record is updated each time.
    Side_SetWord(file, IndRef(n), IndNameFormat,
                 Chain_Write(file, old, ItemFmt_Save(format), IND_NAMEEXT, n));
}

std::u16string Ind_GetTitle(const FamilyFile& file, RecordNo n) {
    return Ind_GetNameExt(file, n).individual.prefix_text;
}

void Ind_SetTitle(FamilyFile& file, RecordNo n, std::u16string_view text) {
    ItemFormat format = Ind_GetNameExt(file, n);
    format.individual.prefix_text = text;
    // The kind has to follow the text: an own text shows only with its own kind, and an empty one
    // goes back to the default.
    format.individual.prefix_kind = text.empty() ? ItemFmt_Default().individual.prefix_kind : PrefixOwnText;
    Ind_SetNameExt(file, n, format);
}

int Ind_GetIdCount(const FamilyFile& file, RecordNo n) {
    return static_cast<int>(Chain_GetLength(file, Side_GetWord(file, IndRef(n), IndIds)) / sizeof(IndId));
}

IndId Ind_GetId(const FamilyFile& file, RecordNo n, int position) {
    IndId id{};
    // In an empty list the last position is 0 as well, so nothing is read and the zeros are
    // returned.
    if (!position) position = Ind_GetIdCount(file, n);
    if (position > 0)
        Chain_ReadAt(file, Side_GetWord(file, IndRef(n), IndIds), (position - 1) * id.size(), id);
    return id;
}

void Ind_SetId(FamilyFile& file, RecordNo n, int position, const IndId& id) {
    const int count = Ind_GetIdCount(file, n);
    if (position <= 0) position = count + 1;
    // The length is the larger of position and count, so replacing an early identifier keeps those
    // behind it. With two stored, appending writes at byte 48 and makes the list 72 bytes long;
    // replacing the first leaves it at 48.
    Side_SetWord(file, IndRef(n), IndIds,
                 Chain_WriteAt(file, Side_GetWord(file, IndRef(n), IndIds), (position - 1) * id.size(), id,
                               std::max(position, count) * id.size(), IND_GROUP_C, n));
}

bool Ind_HasData(const FamilyFile& file, RecordNo n) {
    // Side records: from byte to byte, what counts as data of its own.
    struct Range {
        FIELDCODE side;
        int begin, end;
    };
    // The ranges stop short of the identifiers and the marks, so an import leaves no data by these
    // alone.
    constexpr Range data[] = {
        {IND_GROUP_A, 0, 56},               // facts 2 to 8
        {IND_GROUP_B, 0, 48},               // facts 9 to 14
        {IND_GROUP_C, 0, IndIds.offset},    // their citations
        {IND_GROUP_D, 8, IndMarks.offset},  // death cause, medical notes, measures, number
        {IND_GROUP_E, 0, IndMoreParents.offset + 4}};
    // Only the first parents are compared, with the standard kind of link; who they are doesn't
    // matter.
    const ParentLink parents = Rec_GetParentLink(file, n, 1);
    const ParentSide standard;
    if (parents.father != standard || parents.mother != standard) return true;
    // New individuals are in calendars, so being left out is a choice that counts as data.
    if (!Ind_GetFlag(file, n, IND_IN_CALENDAR) || Ind_GetNumber(file, n, IND_NAME_FMT)) return true;
    if (Ind_GetFactLine(file, n, IND_STREET_1) || Rec_HasNote(file, IndRef(n))) return true;
    const FIELDCODE burial = BurialOf(file);
    for (const Range& range : data) {
        const std::uint8_t* body = Side_Read(file, IndRef(n), {range.side, 0});
        // Fields are compared with an empty body of their side record, since empty need not mean
        // zero.
        const auto empty = Aux_EmptyBody(range.side);
        for (int at = range.begin; body && at < range.end; ++at)
            if (body[at] != empty[static_cast<std::size_t>(at)] && !IsPlaceOfFact(burial, range.side, at))
                return true;
    }
    // References to fields count as well, unless the burial is the only fact they belong to. If
    // the file has no burial fact, any reference counts.
    return Fact_HasFieldRefs(file, IndRef(n)) && !(burial && Fact_OnlyFactIs(file, IndRef(n), burial));
}
