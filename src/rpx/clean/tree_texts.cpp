/*
 * Runs the bad-word rules over the texts of a family file and hands what they find to a callback.
 * Texts go through Search, which drops empty ones; names go to the rules directly, in several
 * arrangements. The text in a BadText is a view of a string that need not outlive the callback, so
 * whoever wants it longer must copy it. A finder remembers which fact captions were bad, which
 * ties it to one file and is why InFacts isn't const.
 */
#include "rpx/clean/tree_texts.h"

#include <span>

#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/fields/report_text.h"
#include "model/names/name_format.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "rpx/base/tool_texts.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "texts/batch.h"

namespace {

// Each brings other words beside each other, and a phrase may be any two.
constexpr int kNameStyles[] = {NameSurnameAndFirst, NameSurnameFirst, NameFirstAndLast, NameFull, NameTyped};

constexpr FIELDCODE kIndFields[] = {IND_TITLE,    IND_REF_NUM, IND_PHONE,      IND_COUNTRY,
                                    IND_ZIP,      IND_STATE,   IND_CITY,       IND_STREET_2,
                                    IND_STREET_1, IND_MEDICAL, IND_DEATH_CAUSE};
constexpr FIELDCODE kMrgFields[] = {MRG_REF_NUM, MRG_LINE_2, MRG_LINE_1, MRG_LINE_0};
constexpr FIELDCODE kIndCitations[] = {IND_NAME_SOURCE, IND_MEDICAL_SOURCE, IND_DEATH_CAUSE_SOURCE};
constexpr FIELDCODE kMrgCitations[] = {MRG_SOURCE_2, MRG_SOURCE_1, MRG_SOURCE_0};
using Fields = std::span<const FIELDCODE>;

// clang-format off
constexpr struct { FIELDCODE first; int count; const char* name; } kNumberedFields[] = {
    {IND_DATE_0, 15, "IND_DATE_"}, {IND_LINE_0, 15, "IND_LINE_"}, {IND_SOURCE_0, 15, "IND_SOURCE_"},
    {MRG_DATE_0, 3, "MRG_DATE_"},  {MRG_LINE_0, 3, "MRG_LINE_"},  {MRG_SOURCE_0, 3, "MRG_SOURCE_"}};
// #field makes the text from the code's own name, so the two can't drift apart: NAMED(IND_ZIP)
// becomes {IND_ZIP, "IND_ZIP"}.
#define NAMED(field) {field, #field}
constexpr struct { FIELDCODE field; const char* name; } kNamedFields[] = {
    NAMED(IND_NAME), NAMED(IND_AKA), NAMED(IND_DEATH_CAUSE), NAMED(IND_DEATH_CAUSE_SOURCE), NAMED(IND_MEDICAL),
    NAMED(IND_MEDICAL_SOURCE), NAMED(IND_STREET_1), NAMED(IND_STREET_2), NAMED(IND_CITY), NAMED(IND_STATE),
    NAMED(IND_ZIP), NAMED(IND_COUNTRY), NAMED(IND_PHONE), NAMED(IND_ATTCHS), NAMED(IND_REF_NUM),
    NAMED(MRG_REF_NUM), NAMED(MRG_ATTCHS), NAMED(ATTCH_CAPTION), NAMED(ATTCH_CATEGORY), NAMED(ATTCH_DESCRIPTION),
    NAMED(IND_NAME_SOURCE), NAMED(SRC_TITLE), NAMED(SRC_AUTHOR), NAMED(SRC_PUBFACTS), NAMED(SRC_CALLNUM),
    NAMED(SRC_LOCATION), NAMED(SRC_COMMENTS), NAMED(SRC_QUALITY), NAMED(SRC_MEDIUM), NAMED(IND_TITLE)};
#undef NAMED
// clang-format on

constexpr int FactLabelSlots = 13;
// Names for the label slots after the 13 facts: slot 13 is MRG_FACT and slot 20 is IN.
// PrefLabelCount must not exceed 21, or InPreferences would read past the end.
constexpr const char* kLabelKeys[] = {"MRG_FACT", "HUSBAND", "WIFE", "MARRIAGE",
                                      "MARRIED",  "ABOUT",   "ABT",  "IN"};
constexpr const char* kTitleKeys[] = {"MALE_MARRIED", "MALE_SINGLE", "MALE_CHILDREN", "FEMALE_MARRIED",
                                      "FEMALE_SINGLE"};

}  // namespace

void BadTextFinder::Search(FIELDCODE field, FIELDCODE fact, std::u16string_view text,
                           const BadTextFound& found) const {
    if (text.empty()) return;
    if (std::string words = rules_.FindWords(text); !words.empty())
        found({field, fact, text, std::move(words)});
}

// Without a citation chain the answer is empty, and Search drops it, so callers needn't ask first
// whether there are citations.
std::u16string BadTextFinder::Citations(RecordRef record, FIELDCODE field, int occurrence) const {
    if (!Cite_GetChain(file_, record, field, occurrence)) return {};
    return Field_FormatAll(file_, Field_GetRow(record), field,
                           {.occurrence = occurrence, .citation_texts = true});
}

// A name gives at most one hit: the first style with bad words ends the walk. Reported is the
// name's own text, not the arrangement in which the words turned up.
void BadTextFinder::InName(RecordNo individual, FIELDCODE field, const BadTextFound& found) const {
    const NameValue name = Ind_GetName(file_, individual, field);
    if (Name_IsEmpty(name)) return;
    std::u16string before;
    for (const int style : kNameStyles) {
        std::u16string text = Name_Format(name, style);
        // Two styles in a row may give the same text, and searching it again would find nothing
        // new. Styles further back aren't compared.
        if (text == before) continue;
        if (std::string words = rules_.FindWords(text); !words.empty())
            return found({field, field, name.text, std::move(words)});
        before = std::move(text);
    }
}

void BadTextFinder::InFacts(RecordRef record, const BadTextFound& found) {
    const std::vector<FactTally> facts = Field_ListFacts(file_, record);
    for (const FactTally& fact : facts) {
        // The map entry starts as false and becomes true in the callback below. A good caption is
        // thus searched once per finder, while a bad one is searched again for later records with
        // that fact, so that they get their line too.
        const auto [bad, is_new] = caption_is_bad_.try_emplace(fact.code, false);
        if (is_new || bad->second)
            Search(fact.code, fact.code, Field_GetCaption(&file_, fact.code, Caption::Report),
                   [&](const BadText& text) { bad->second = true, found(text); });
    }
    // The part is the outer loop, so the texts of all facts come before the first citation. With
    // fact A twice and B once: A0, A1, B0 as texts, then A0, A1, B0 as citations.
    for (const FactPart part : {FactText, FactCitations})
        for (const FactTally& fact : facts)
            for (int occurrence = 0; occurrence < fact.count; ++occurrence) {
                const FIELDCODE field = Field_FactPart(fact.code, part);
                Search(field, fact.code,
                       part == FactText ? Rec_GetFieldText(file_, record, field, occurrence)
                                        : Citations(record, field, occurrence),
                       found);
            }
}

void BadTextFinder::InFields(RecordRef record, const BadTextFound& found) const {
    for (const FIELDCODE field : record.marriage ? Fields(kMrgFields) : Fields(kIndFields))
        Search(field, field, Rec_GetFieldText(file_, record, field), found);
}

void BadTextFinder::InRest(RecordRef record, const BadTextFound& found) const {
    for (const FIELDCODE field : record.marriage ? Fields(kMrgCitations) : Fields(kIndCitations))
        Search(field, field, Citations(record, field, 0), found);
    // The note is reported under the code of the attachments field; RecordLine in the trigger
    // report tells a note by that code.
    const FIELDCODE notes = record.marriage ? MRG_ATTCHS : IND_ATTCHS;
    Search(notes, notes, Note_Get(file_, record), found);
    const std::vector<RecordNo> attachments = Rec_GetAttchs(file_, record);
    // The positions before AttchFixedPositions are left out, and so are empty ones, whose number
    // is 0. With fewer attachments than that the loop doesn't start.
    for (std::size_t i = AttchFixedPositions; i < attachments.size(); ++i)
        for (const FIELDCODE field : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
            if (attachments[i]) Search(field, field, Attch_GetText(file_, attachments[i], field), found);
}

void BadTextFinder::InSources(const std::function<void(const std::u16string&, const BadText&)>& found) const {
    // The codes are walked downwards from SRC_MEDIUM to SRC_TITLE, so they must be consecutive
    // with the title lowest. The source's title for the callback is fetched for hits only.
    for (const RecordNo source : Cite_ListSources(file_))
        for (FIELDCODE field = SRC_MEDIUM; field >= SRC_TITLE; --field)
            Search(field, field, Cite_GetSourceField(file_, source, field),
                   [&](const BadText& text) { found(Cite_GetSourceTitle(file_, source), text); });
}

void BadTextFinder::InPreferences(
    const std::function<void(const std::string&, const BadText&)>& found) const {
    const auto search = [&](const std::string& key, const std::u16string& text) {
        Search(FIELDCODE_NONE, FIELDCODE_NONE, text, [&](const BadText& bad) { found(key, bad); });
    };
    // Slot 0 gives LABELPREFS_FACT1, slot 12 gives LABELPREFS_FACT13, and slot 13 takes the first
    // of kLabelKeys: LABELPREFS_MRG_FACT.
    for (int slot = 0; slot < PrefLabelCount; ++slot)
        search("LABELPREFS_" + (slot < FactLabelSlots ? "FACT" + std::to_string(slot + 1)
                                                      : kLabelKeys[slot - FactLabelSlots]),
               DBPrefsGetLabelSlot(file_, slot));
    for (int title = 0; title < std::ssize(kTitleKeys); ++title)
        search(std::string("SALUTATIONS_") + kTitleKeys[title], DBPrefsGetTitleText(&file_, title));
}

std::string Bogon_FieldName(FIELDCODE field) {
    // A numbered field is its group's first code plus an offset: IND_LINE_0 + 3 gives
    // "IND_LINE_3". The codes within a group must therefore be consecutive.
    for (const auto& row : kNumberedFields)
        if (field >= row.first && field < row.first + row.count)
            return row.name + std::to_string(field - row.first);
    for (const auto& row : kNamedFields)
        if (field == row.field) return row.name;
    return Rpx_Text(RpxName::UnknownContext);
}
