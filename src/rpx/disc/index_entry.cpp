/*
 * Gathers what the name index needs about one individual and converts it between three forms: the
 * entry, its record and its line of index text. Build reads the family file; ToRecord and
 * FromRecord share the offsets and must stay mirror images; FormatLine and PackKey work on an
 * entry alone. The index stage reads the records back, exchanges the tree key and then formats the
 * lines.
 */
#include "rpx/disc/index_entry.h"

#include <algorithm>

#include "model/fields/field_lists.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/sources/citations.h"
#include "platform/base/dates/date_format.h"
#include "search/index_codes.h"
#include "texts/batch.h"
#include "texts/labels.h"
#include "texts/shared.h"

namespace {

// The fields lie without gaps: two names of 49 bytes from 8 to 105, two dates with room for 8 from
// 106 to 121, three codes of one byte, and the relations in 125 and 126. After a change here,
// records already written would be misread.
enum Offset : std::size_t {
    TreeAt = 0,
    IndividualAt = 4,
    SurnameAt = 8,
    GivenAt = 57,
    BirthAt = 106,
    DeathAt = 114,
    BirthCodeAt = 122,
    DeathCodeAt = 123,
    LocalityAt = 124,
    RelationsAt = 125,
};
constexpr std::size_t NameBytes = 49;

// False, and the text is the placeholder, when it holds nothing else.
bool RpxIndivEntry_FixName(std::string& text) {
    const std::string& placeholder = Rpx_LoadString(RpxName::Placeholder);
    // The set is the placeholder's first character and those of the blank label. A text made of
    // nothing else, or an empty one, has no character outside it and is replaced.
    if (text.find_first_not_of(placeholder.substr(0, 1) + Label(Name::Blank)) != text.npos) return true;
    text = placeholder;
    return false;
}

std::vector<RecordNo> ChildrenOf(const FamilyFile& file, RecordNo n) {
    std::vector<RecordNo> children;
    for (const RecordNo marriage : Rec_GetMarriages(file, n))
        for (const RecordNo child : Rec_GetChildren(file, marriage)) children.push_back(child);
    return children;
}

std::vector<RecordNo> ParentsOf(const FamilyFile& file, RecordNo n) {
    std::vector<RecordNo> parents;
    for (const ParentLink& link : Rec_GetParentLinks(file, n))
        for (const RecordNo parent : {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)})
            if (parent) parents.push_back(parent);
    return parents;
}

// The flag for the first generation up or down, and that for the second.
int Generations(const FamilyFile& file, RecordNo n, decltype(ChildrenOf)& next, int first, int second) {
    // Without a first generation there can be no second, so 0 is returned at once. For children
    // one of whom has a child, the flags are 2 and 4, which make 6.
    const std::vector<RecordNo> near = next(file, n);
    if (near.empty()) return 0;
    return first |
           (std::ranges::any_of(near, [&](RecordNo one) { return !next(file, one).empty(); }) ? second : 0);
}

int Relations(const FamilyFile& file, RecordNo n) {
    // A marriage alone doesn't count: at least one must have a recorded partner.
    const bool has_spouse = std::ranges::any_of(
        Rec_GetMarriages(file, n), [&](RecordNo marriage) { return Rec_GetSpouse(file, n, marriage); });
    return (has_spouse ? RpxHasSpouse : 0) |
           Generations(file, n, ChildrenOf, RpxHasChildren, RpxHasGrandchildren) |
           Generations(file, n, ParentsOf, RpxHasParents, RpxHasGrandparents);
}

int Contents(const FamilyFile& file, RecordNo n) {
    return (Rec_GetScrapbookCount(file, IndRef(n)) ? RpxHasScrapbook : 0) |
           (Ind_HasData(file, n) ? RpxHasData : 0) | (Rec_HasNote(file, IndRef(n)) ? RpxHasNote : 0);
}

// The first code that isn't 0 wins. The individual's own two lines go before those of the
// marriages, so a marriage place counts only if the individual has none that gives a code.
int FirstLocality(const FamilyFile& file, RpxPlaceCoder& places, RecordNo n) {
    for (const FIELDCODE field : {IND_LINE_0, IND_LINE_1})
        if (const int code = places.Code(IndRef(n), field, n, RpxCdFile::IndexText)) return code;
    for (const RecordNo marriage : Rec_GetMarriages(file, n))
        for (const FIELDCODE field : {MRG_LINE_0, MRG_LINE_1})
            if (const int code = places.Code(MrgRef(marriage), field, n, RpxCdFile::IndexText)) return code;
    return kNdxNoLocality;
}

// `digits` is the least width, filled with zeros, and doesn't cut: Hex(10, 2) is "0A" and Hex(300,
// 2) is "12C".
std::string Hex(unsigned value, int digits = 1) {
    char text[16];
    std::snprintf(text, sizeof text, "%0*X", digits, value);
    return text;
}

std::string YearText(int code) {
    if (code == kNdxNoYear) return ToUtf8(String_Load(Text::ShortUnknown));
    if (code == kNdxPrivateYear) return Rpx_Text(RpxName::Private);
    const NdxYears years = NdxCode_YearRange(code);
    return std::to_string(years.first) + "-" + std::to_string(years.last);
}

}  // namespace

std::optional<RpxIndivEntry> RpxIndivEntry_Build(const FamilyFile& file, RpxPlaceCoder& places,
                                                 RpxNumber sequence, RecordNo n, bool is_private) {
    const NameValue name = Ind_GetName(file, n);
    RpxIndivEntry entry{sequence,
                        n,
                        ToUtf8(Name_Format(name, NameListedSurname)),
                        ToUtf8(Name_Format(name, NameAllButSurname)),
                        Ind_GetFactDate(file, n, IND_DATE_0),
                        Ind_GetFactDate(file, n, IND_DATE_1)};
    // The given names are looked at only if the surname was replaced by the placeholder. With a
    // real surname, empty given names therefore stay empty; an entry is refused when both parts
    // hold nothing.
    if (!RpxIndivEntry_FixName(entry.surname) && !RpxIndivEntry_FixName(entry.given_names)) return {};
    // A private person gets fixed codes for years and place, and Contents isn't asked, so the
    // flags for scrapbook, data and note stay off. Those for relatives are kept.
    entry.birth_code = is_private ? kNdxPrivateYear : NdxCode_DateYearCode(entry.birth);
    entry.death_code = is_private ? kNdxPrivateYear : NdxCode_DateYearCode(entry.death);
    entry.locality = is_private ? kNdxOtherLocality : FirstLocality(file, places, n);
    entry.relations = Relations(file, n) | (is_private ? 0 : Contents(file, n));
    return entry;
}

RpxRecord RpxIndivEntry_ToRecord(const RpxIndivEntry& entry) {
    RpxRecord record(RpxIndivEntrySize);
    record.Put(TreeAt, 4, entry.tree_key);
    record.Put(IndividualAt, 4, entry.individual);
    record.PutText(SurnameAt, NameBytes, entry.surname);
    record.PutText(GivenAt, NameBytes, entry.given_names);
    record.PutDate(BirthAt, entry.birth);
    record.PutDate(DeathAt, entry.death);
    record.Put(BirthCodeAt, 1, entry.birth_code);
    record.Put(DeathCodeAt, 1, entry.death_code);
    record.Put(LocalityAt, 1, entry.locality);
    record.Put(RelationsAt, 2, entry.relations);
    return record;
}

RpxIndivEntry RpxIndivEntry_FromRecord(const RpxRecord& record) {
    const auto number = [&](std::size_t at, std::size_t size) {
        return static_cast<int>(record.Get(at, size));
    };
    // The values must follow the order of the members of RpxIndivEntry. The tree key alone is read
    // as a signed number.
    return {record.GetSigned(TreeAt),
            record.Get(IndividualAt, 4),
            record.GetText(SurnameAt, NameBytes),
            record.GetText(GivenAt, NameBytes),
            record.GetDate(BirthAt),
            record.GetDate(DeathAt),
            number(BirthCodeAt, 1),
            number(DeathCodeAt, 1),
            number(LocalityAt, 1),
            number(RelationsAt, 2)};
}

std::uint32_t RpxIndivEntry_PackKey(const RpxIndivEntry& entry) {
    const auto bits = [](int value, unsigned mask) { return static_cast<std::uint32_t>(value) & mask; };
    // From the lowest bit: 7 bits of birth code, 9 of locality, 8 of relations and 8 of the tree
    // key; higher bits are dropped. Birth code 5, locality 3, relations 6 and a key of 2 give
    // 0x02060185.
    return bits(entry.birth_code, 0x7F) | bits(entry.locality, 0x1FF) << 7 |
           bits(entry.relations, 0xFF) << 16 | bits(entry.tree_key, 0xFF) << 24;
}

std::string IndvText_FormatLine(const RpxIndivEntry& entry) {
    const auto date = [](DateValue value) {
        return ToUtf8(DateToStringFormat(nullptr, value, DateBits::Brief));
    };
    const auto code = [](int value) { return Hex(static_cast<unsigned>(value), 2); };
    // Here the key must already hold the CD and the place: 0x3000C is split into 3 and 12.
    return Rpx_FieldLine(
        {entry.surname, entry.given_names, std::to_string(entry.tree_key >> 16),
         Rpx_Padded(entry.tree_key & 0xFFFF, 4), std::to_string(entry.individual), date(entry.birth),
         YearText(entry.birth_code), code(entry.birth_code), date(entry.death), YearText(entry.death_code),
         code(entry.death_code), ToUtf8(NdxCode_LocalityText(entry.locality)), code(entry.locality),
         Hex(static_cast<unsigned>(entry.relations)), Hex(RpxIndivEntry_PackKey(entry)), "0"});
}

RpxRecordFile IndvInfo_OpenRead(const std::string& path) {
    return {path, RpxIndivEntrySize, RPX_INDIV_INFO_READ, RPX_INDIV_INFO_BAD};
}

bool RpxIndiv_IsEmpty(const FamilyFile& file, RecordNo n) {
    return Name_IsEmpty(Ind_GetName(file, n)) && !Ind_HasAka(file, n) &&
           Field_ListFacts(file, IndRef(n)).empty() && Rec_GetMarriageCount(file, n) == 0 &&
           Rec_GetParentsCount(file, n) == 0 && Contents(file, n) == 0 &&
           !Cite_HasAny(file, IndRef(n), IND_MEDICAL_SOURCE) &&
           !Cite_HasAny(file, IndRef(n), IND_DEATH_CAUSE_SOURCE);
}
