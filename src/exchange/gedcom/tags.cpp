#include "exchange/gedcom/tags.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <vector>

#include "platform/base/texts.h"

namespace {

constexpr int text_short = 11000, text_long = 11250, text_fact = 11500;

using Tags = std::span<const GedTag>;
bool Has(Tags tags, GedTag tag) { return std::ranges::find(tags, tag) != tags.end(); }

struct FlaggedTags {
    int flags;
    Tags tags;
};

constexpr GedTag kNames[] = {9, 79, 83, 151};
constexpr GedTag kTexts[] = {1,   6,   7,   8,   10,  11,  14,  22,  24,  26,  29,  33,  34,  37,  41,  42,
                             45,  46,  47,  61,  62,  64,  71,  78,  86,  87,  92,  93,  96,  99,  100, 102,
                             104, 108, 110, 115, 117, 118, 121, 122, 123, 124, 127, 131, 132, 134, 135, 136,
                             137, 143, 144, 146, 147, 149, 152, 153, 156, 157, 164, 181, 182, 183, 184, 185,
                             186, 187, 188, 189, 190, 191, 192, 193, 194, 195, 197, 216};
constexpr GedTag kToIndividuals[] = {30, 67, 129, 138, 140, 150, 160, 162};
constexpr GedTag kToFamilies[] = {57, 59};
constexpr GedTag kEvents[] = {
    5,   12,  15,  16,  17,  18,  19,  20,  21,  23,  25,  27,  28,  31,  32,  35,  36,  38,  39,  40,  43,
    44,  48,  49,  50,  51,  52,  53,  54,  60,  65,  68,  69,  73,  74,  75,  76,  77,  80,  81,  82,  89,
    91,  97,  98,  103, 105, 107, 112, 113, 116, 125, 130, 133, 139, 142, 154, 161, 165, 166, 167, 168, 169,
    170, 171, 172, 173, 174, 175, 176, 177, 207, 208, 209, 210, 211, 212, 213, 214, 215, 217, 218, 219};
constexpr GedTag kAddresses[] = {2, 3, 4};
constexpr GedTag kRefNums[] = {101, 203, 204};
constexpr GedTag kNotes[] = {85, 205, 206};
constexpr GedTag kSubmitters[] = {119}, kSources[] = {114}, kSexes[] = {111}, kPlaces[] = {95},
                 kTyped[] = {55}, kPhones[] = {94}, kMedicals[] = {198};

constexpr FlaggedTags kFlags[] = {{GedTagName, kNames},
                                  {GedTagSex, kSexes},
                                  {GedTagText, kTexts},
                                  {GedTagToIndividual, kToIndividuals},
                                  {GedTagToFamily, kToFamilies},
                                  {GedTagSubmitter, kSubmitters},
                                  {GedTagSubmitter | GedTagText, kSources},
                                  {GedTagEvent, kEvents},
                                  {GedTagPlace, kPlaces},
                                  {GedTagNote, kNotes},
                                  {GedTagTypedEvent, kTyped},
                                  {GedTagAddress, kAddresses},
                                  {GedTagPhone, kPhones},
                                  {GedTagMedical, kMedicals},
                                  {GedTagRefNum, kRefNums}};

constexpr GedTag kAttributes[] = {25, 50, 51, 68, 80, 82, 89, 98, 103, 116, 152};

// Tags without a value that are known all the same.
constexpr GedTag kStructures[] = {13, 56, 63, 66, 70, 126, 128, 141, 148, 155, 159, 163, 220};

// Tags of our own may stand for another one below a record.
struct Translation {
    GedTag from, to;
};
constexpr Translation kInIndividual[] = {{85, 205},  {101, 203}, {165, 207}, {166, 209},
                                         {189, 203}, {153, 203}, {108, 203}};
constexpr Translation kInFamily[] = {{85, 206},  {101, 204}, {165, 208}, {166, 210},
                                     {189, 204}, {153, 204}, {108, 204}};

constexpr GedTag kEventDetails[] = {43, 95, 114, 26, 122, 100};
constexpr GedTag kContinuation[] = {37, 34};
constexpr GedTag kChildDetails[] = {183, 184, 190, 143, 5, 161, 112, 142};
constexpr GedTag kNamedParts[] = {79, 153};
constexpr GedTag kHeader[] = {114, 47, 43, 61, 29, 119, 63, 159, 220};
constexpr GedTag kSubmitter[] = {79, 2, 94, 137, 163};
constexpr GedTag kNameParts[] = {86, 64, 83, 115, 121, 87};
constexpr GedTag kFamily[] = {67,  129, 30,  140, 150, 138, 162, 2,   33,  137, 135, 108, 41,
                              185, 186, 153, 96,  105, 149, 189, 123, 164, 12,  28,  48,  49,
                              54,  55,  73,  74,  75,  76,  77,  113, 27,  217, 218, 219};
constexpr GedTag kIndividual[] = {
    79,  151, 111, 125, 103, 89,  2,   6,   13,  25,  94,  57,  59,  9,   141, 148, 134, 33,  135, 136, 137,
    41,  51,  189, 68,  144, 71,  131, 147, 149, 80,  153, 96,  98,  156, 101, 198, 157, 105, 117, 116, 123,
    164, 132, 122, 46,  11,  130, 50,  188, 190, 143, 216, 152, 82,  187, 133, 15,  16,  17,  18,  19,  20,
    21,  23,  28,  31,  32,  35,  36,  40,  44,  211, 139, 212, 213, 52,  53,  55,  167, 168, 169, 170, 171,
    172, 173, 174, 175, 176, 177, 60,  65,  69,  81,  91,  154, 97,  107, 27,  214, 215, 5,   161, 112, 142};

constexpr GedTag kWithEventDetails[] = {5,   12,  15,  16,  17,  18,  19,  20,  21,  23,  27,  28,  31,  32,
                                        35,  36,  42,  44,  48,  49,  52,  53,  54,  60,  65,  69,  73,  74,
                                        75,  76,  77,  81,  91,  97,  98,  107, 112, 113, 133, 139, 154, 161,
                                        165, 166, 167, 168, 169, 170, 171, 172, 173, 174, 175, 176, 177, 207,
                                        208, 209, 210, 211, 212, 213, 214, 215, 216, 219};

struct Context {
    Tags admitted;
    std::span<const Translation> translations = {};
};

Context ContextOf(GedTag parent) {
    switch (parent) {
        case 2:
        case 137: return {kContinuation};
        case 30:
        case 138:
        case 162: return {kChildDetails};
        case 155:
        case 163:
        case 181: return {kNamedParts};
        case 66: return {kHeader};
        case 119: return {kSubmitter};
        case 79: return {kNameParts};
        case 56: return {kFamily, kInFamily};
        case 70: return {kIndividual, kInIndividual};
        default: return Has(kWithEventDetails, parent) ? Context{kEventDetails} : Context{};
    }
}

constexpr GedTag kIndFacts[] = {5,   6,   11,  133, 13,  132, 15,  16,  17,  18,  19,  20,  21,  23,  25,
                                134, 27,  28,  31,  32,  33,  136, 137, 35,  36,  135, 40,  41,  44,  46,
                                139, 50,  187, 51,  52,  53,  60,  65,  188, 68,  143, 69,  144, 71,  131,
                                147, 149, 151, 80,  81,  82,  152, 89,  154, 91,  96,  97,  98,  156, 103,
                                157, 105, 107, 112, 161, 116, 117, 190, 164, 130, 207, 209, 167, 168, 169,
                                170, 171, 172, 173, 174, 175, 176, 177, 211, 212, 213, 214, 215, 216};
constexpr GedTag kMrgFacts[] = {12, 28, 33,  137, 135, 41,  217, 48,  49,  54,  73,  74, 75,
                                76, 77, 149, 94,  96,  105, 218, 113, 123, 164, 208, 210};
constexpr GedTag kFixedFacts[] = {19, 44, 76, 79, 111};
constexpr GedTag kReserved[] = {2, 9, 85, 94, 101, 119, 125, 198, 203, 204, 205, 206};
constexpr GedTag kFieldTags[] = {203, 204, 205, 206, 9, 125, 2, 94, 198};

constexpr GedFieldTag kFixedFields[] = {
    {IND_NAME, 79}, {IND_DATE_0, 19}, {IND_DATE_1, 44}, {MRG_DATE_0, 76}, {IND_SEX, 111}};

struct Texts {
    Texts() {
        for (GedTag tag = 1; tag < GedTagEnd; ++tag) {
            const auto i = static_cast<std::size_t>(tag);
            short_text[i] = ToUtf8(String_Load(static_cast<std::uint32_t>(text_short + tag)));
            long_text[i] = ToUtf8(String_Load(static_cast<std::uint32_t>(text_long + tag)));
            // Some tags share a text on purpose: reading takes the first.
            if (!Ged_TagFlags(tag) && !Has(kStructures, tag)) continue;
            by_text.emplace(short_text[i], tag);
            by_text.emplace(long_text[i], tag);
        }
        by_text.emplace("SNOTE", GedNOTE);  // GEDCOM 7 has a tag of its own for notes that have a record
        by_text.emplace("FACT", GedEVEN);   // since 5.5.1: the same for what isn't an event
        by_text.emplace("NMR", GedMarriageCount);
    }
    std::array<std::string, GedTagEnd> short_text, long_text;
    std::unordered_map<std::string_view, GedTag> by_text;
};
const Texts& TagTexts() {
    static const Texts texts;
    return texts;
}

}  // namespace

int Ged_TagFlags(GedTag tag) {
    static const auto flags = [] {
        std::array<int, GedTagEnd> all{};
        for (const FlaggedTags& row : kFlags)
            for (const GedTag t : row.tags) all[static_cast<std::size_t>(t)] = row.flags;
        return all;
    }();
    return flags[static_cast<std::size_t>(tag)];
}

bool Ged_IsEventTag(GedTag tag) { return Ged_TagFlags(tag) & (GedTagEvent | GedTagTypedEvent); }
bool Ged_IsAttributeTag(GedTag tag) { return !Ged_IsEventTag(tag) || Has(kAttributes, tag); }

GedTag Ged_TagByAnyText(std::string_view text) {
    const auto found = TagTexts().by_text.find(text);
    return found == TagTexts().by_text.end() ? GedUnknown : found->second;
}

GedTag Ged_TagByText(std::u16string_view fact_name, bool marriage) {
    if (fact_name.empty()) return GedUnknown;
    for (const GedTag tag : marriage ? Tags(kMrgFacts) : Tags(kIndFacts))
        if (Ged_TagFactName(tag) == fact_name) return tag;
    return GedUnknown;
}

std::string_view Ged_TagText(GedTag tag) { return TagTexts().short_text[static_cast<std::size_t>(tag)]; }
std::string_view Ged_TagAltText(GedTag tag) { return TagTexts().long_text[static_cast<std::size_t>(tag)]; }
std::u16string Ged_TagFactName(GedTag tag) {
    return String_Load(static_cast<std::uint32_t>(text_fact + tag));
}

GedTag Ged_MapTagInContext(GedTag tag, GedTag parent) {
    const Context context = ContextOf(parent);
    for (const Translation& t : context.translations)
        if (t.from == tag) return t.to;
    return Has(context.admitted, tag) ? tag : GedUnknown;
}

bool Ged_IsFixedFactTag(GedTag tag) { return Has(kFixedFacts, tag); }
bool Ged_IsReservedTag(GedTag tag) { return Ged_IsFixedFactTag(tag) || Has(kReserved, tag); }
bool Ged_IsIndFactTag(GedTag tag) { return Has(kIndFacts, tag); }
bool Ged_IsMrgFactTag(GedTag tag) { return Has(kMrgFacts, tag); }

FIELDCODE Ged_TagToField(GedTag tag) {
    const auto found = std::ranges::find(kFixedFields, tag, &GedFieldTag::tag);
    return found == std::end(kFixedFields) ? FIELDCODE_NONE : found->field;
}

GedTag Ged_FieldToTag(FIELDCODE field) {
    const auto found = std::ranges::find(kFixedFields, field, &GedFieldTag::field);
    return found == std::end(kFixedFields) ? GedUnknown : found->tag;
}

void GedTagCounts::CountInContext(GedTag tag, GedTag parent) {
    if (const GedTag meaning = Ged_MapTagInContext(tag, parent)) Count(meaning);
}

GedTag GedTagCounts::NextPresent(GedTag after, bool with_submitter) const {
    for (GedTag tag = after + 1; tag < GedTagEnd; ++tag)
        if (Of(tag) && (Ged_IsFixedFactTag(tag) || Ged_IsIndFactTag(tag) || Ged_IsMrgFactTag(tag) ||
                        Has(kFieldTags, tag) || (with_submitter && tag == GedSUBM)))
            return tag;
    return GedUnknown;
}
