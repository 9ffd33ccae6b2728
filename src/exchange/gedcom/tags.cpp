/*
 * Answers questions about GEDCOM tags from one constant table, built from gedcom_tags.inc and
 * indexed by the tag's number, so a tag passed in must be a number below GedTagEnd. Reading goes
 * from a text to a tag, then through Ged_MapTagInContext to what the tag means in a person's or a
 * family's record. Writing goes back from a fact's name to a tag. GedTagCounts counts the meanings
 * and picks from them the items that can be imported.
 */
#include "exchange/gedcom/tags.h"

#include <algorithm>
#include <unordered_map>

namespace {

// What a line holds, by the words of the table. An attribute is an event whose line has a text of its own.
enum Kind {
    Structure = 0,
    Name = GedTagName,
    Sex = GedTagSex,
    Text = GedTagText,
    Person = GedTagToIndividual,
    Family = GedTagToFamily,
    Submitter = GedTagSubmitter,
    Source = GedTagSubmitter | GedTagText,
    Event = GedTagEvent,
    Place = GedTagPlace,
    Note = GedTagNote,
    Typed = GedTagTypedEvent,
    Address = GedTagAddress,
    Phone = GedTagPhone,
    Medical = GedTagMedical,
    Number = GedTagRefNum,
    Attribute = GedTagEvent | GedTagAttribute,
};
// In a record of a person or a family. Above 0: the tag that it stands for there.
enum { IsAbsent = 0, IsKnown = -1, IsFact = -2 };
// FixedField and OwnField make a counted tag an item by themselves; a tag with OtherField is
// reserved too, but becomes an item only if it is also a fact.
enum Field { NoField, FixedField, OwnField, OtherField };

struct Row {
    GedTag tag = GedUnknown;
    std::string_view text, spellings;  // separated by blanks
    std::u16string_view fact;
    Kind kind = Structure;
    int in_individual = IsAbsent, in_family = IsAbsent;
    Field field = NoField;
};
using Rows = std::array<Row, GedTagEnd>;
constexpr Rows rows = [] {
    Rows all;
// Numbers that the table skips keep an empty row with the tag GedUnknown. GedTagEnd is one above
// the table's last entry, so the highest number has to come last there, or its row would lie
// outside the array.
#define GED_TAG(name, number, ...) all[number] = {Ged##name, __VA_ARGS__};
#include "gedcom_tags.inc"
#undef GED_TAG
    return all;
}();
const Row& RowOf(GedTag tag) { return rows[static_cast<std::size_t>(tag)]; }

// Ged_IsFixedFactTag goes by the row's own mark and Ged_TagToField by this list, so both must name
// the same tags.
constexpr GedFieldTag fixed_fields[] = {{IND_NAME, GedNAME},
                                        {IND_DATE_0, GedBIRT},
                                        {IND_DATE_1, GedDEAT},
                                        {MRG_DATE_0, GedMARR},
                                        {IND_SEX, GedSEX}};

// Some tags are read into a field, or not in this kind of record.
bool ComesBackAsFact(GedTag tag, bool marriage) {
    // The header would give it another name.
    const bool is_numbered = tag >= GedIndFact1 && tag <= GedMrgFact2;
    // The mapping yields another tag where this one stands for something else, and 0 where the
    // record doesn't admit it. Either way the fact would not return under this tag.
    return !is_numbered && (tag < GedFact1 || tag > GedFact13) &&
           (Ged_TagFlags(tag) & (GedTagEvent | GedTagText)) &&
           Ged_MapTagInContext(tag, marriage ? GedFAM : GedINDI) == tag;
}

// Some tags share a text on purpose: reading takes the first.
std::unordered_map<std::string_view, GedTag> TagsByText() {
    std::unordered_map<std::string_view, GedTag> tags;
    for (const Row& row : rows) {
        if (!row.tag) continue;
        // emplace keeps an entry that is there already, so the lowest number wins, even when its
        // spelling meets the main text of a higher one.
        tags.emplace(row.text, row.tag);
        for (std::size_t at = 0, end; at < row.spellings.size(); at = end + 1) {
            // Without the limit the last word would end at npos, at would wrap round to 0, and the
            // loop would never finish.
            end = std::min(row.spellings.find(' ', at), row.spellings.size());
            tags.emplace(row.spellings.substr(at, end - at), row.tag);
        }
    }
    return tags;
}

}  // namespace

int Ged_TagFlags(GedTag tag) { return RowOf(tag).kind; }
bool Ged_IsEventTag(GedTag tag) { return Ged_TagFlags(tag) & (GedTagEvent | GedTagTypedEvent); }
// True also of tags that are no events at all, whatever they hold.
bool Ged_IsAttributeTag(GedTag tag) { return !Ged_IsEventTag(tag) || Ged_TagFlags(tag) & GedTagAttribute; }
bool Ged_IsOrdinance(GedTag tag) {
    return tag == GedBAPL || tag == GedCONL || tag == GedENDL || tag == GedSLGC || tag == GedSLGS ||
           tag == GedSealedToParents;
}
bool Ged_TakesWords(GedTag tag) {
    return tag == GedEVEN || Ged_IsAttributeTag(tag) || Ged_TagText(tag).starts_with('_');
}

GedTag Ged_TagByAnyText(std::string_view text) {
    static const auto tags = TagsByText();
    const auto found = tags.find(text);
    return found == tags.end() ? GedUnknown : found->second;
}

GedTag Ged_TagByText(std::u16string_view fact_name, bool marriage) {
    // Rows are tried by number, so of several tags with the same fact name the lowest that reads
    // back as this fact is taken.
    for (const Row& row : rows)
        if (row.fact == fact_name && (marriage ? row.in_family : row.in_individual) == IsFact &&
            ComesBackAsFact(row.tag, marriage))
            return row.tag;
    return GedUnknown;
}

std::string_view Ged_TagText(GedTag tag) { return RowOf(tag).text; }
std::string_view Ged_TagAltText(GedTag tag) {
    const Row& row = RowOf(tag);
    return row.spellings.empty() ? row.text : row.spellings.substr(0, row.spellings.find(' '));
}
std::u16string Ged_TagFactName(GedTag tag) { return std::u16string(RowOf(tag).fact); }

GedTag Ged_MapTagInContext(GedTag tag, GedTag record) {
    // Below 0 the tag stands for itself, above 0 for the tag with that number, and 0 is
    // GedUnknown. Records of other kinds admit nothing here.
    const int use = record == GedINDI  ? RowOf(tag).in_individual
                    : record == GedFAM ? RowOf(tag).in_family
                                       : IsAbsent;
    return use < 0 ? tag : use;
}

bool Ged_IsFixedFactTag(GedTag tag) { return RowOf(tag).field == FixedField; }
bool Ged_IsReservedTag(GedTag tag) { return RowOf(tag).field != NoField; }
bool Ged_IsIndFactTag(GedTag tag) { return RowOf(tag).in_individual == IsFact; }
bool Ged_IsMrgFactTag(GedTag tag) { return RowOf(tag).in_family == IsFact; }

FIELDCODE Ged_TagToField(GedTag tag) {
    const auto found = std::ranges::find(fixed_fields, tag, &GedFieldTag::tag);
    return found == std::end(fixed_fields) ? FIELDCODE_NONE : found->field;
}

void GedTagCounts::CountInContext(GedTag tag, GedTag parent) {
    // GedUnknown is 0, so a tag that the record doesn't admit isn't counted.
    if (const GedTag meaning = Ged_MapTagInContext(tag, parent)) Count(meaning);
}

bool GedTagCounts::IsItem(GedTag tag) const {
    const Field field = RowOf(tag).field;
    return Of(tag) &&
           (field == FixedField || field == OwnField || Ged_IsIndFactTag(tag) || Ged_IsMrgFactTag(tag));
}

std::vector<GedTag> GedTagCounts::Items() const {
    std::vector<GedTag> items;
    // Starts behind GedUnknown; the items come out in the order of their numbers.
    for (GedTag tag = 1; tag < GedTagEnd; ++tag)
        if (IsItem(tag)) items.push_back(tag);
    return items;
}
