/*
 * Builds the lists of facts offered for choice and tallies the facts that a record holds. For a
 * choice list, the caller's sections are split at their end marks, and the middle one is joined
 * with the file's custom facts, sorted by caption and freed of duplicates. The sorting has to come
 * before the duplicates are dropped, because only neighbours are compared. The tally works on a
 * record instead: it looks at the fixed facts first and then adds the further ones, keeping one
 * entry for each code.
 */
#include "model/fields/field_lists.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "texts/shared.h"

namespace {

// By the name of the whole fact, or else "Burial" and "Burial place" might get another fact between them.
void SortByCaption(const FamilyFile& file, std::vector<FIELDCODE>& codes, Caption caption) {
    // The captions are fetched once for each code, before sorting, and not again in every
    // comparison.
    struct Entry {
        std::u16string name;
        FIELDCODE fact, code;
    };
    std::vector<Entry> entries;
    for (const FIELDCODE code : codes) {
        const FIELDCODE fact = Field_FactPart(code, FactDate);
        entries.push_back({Field_GetCaption(&file, fact, caption), fact, code});
    }
    std::ranges::sort(entries, [](const Entry& a, const Entry& b) {
        const int order = Locale_StringCompareIDigits(a.name, b.name);
        // Facts with equal captions are kept apart by their codes, so their parts don't mix. Equal
        // codes end up side by side, which Field_BuildFactList needs.
        return order ? order < 0 : std::pair(a.fact, a.code) < std::pair(b.fact, b.code);
    });
    std::ranges::transform(entries, codes.begin(), &Entry::code);
}

// Takes the codes up to the next FIELDCODE_LAST off the list.
std::span<const FIELDCODE> TakeSection(std::span<const FIELDCODE>& list) {
    const std::span section(list.begin(), std::ranges::find(list, FIELDCODE_LAST));
    // Steps over the end mark too. From {A, LAST, B} the first call takes {A} and leaves {B}; the
    // second takes {B} although no mark follows, and later calls get an empty section.
    list = list.subspan(std::min(section.size() + 1, list.size()));
    return section;
}

}  // namespace

std::vector<FIELDCODE> Field_BuildFactList(const FamilyFile& file, const FactListOptions& options,
                                           std::span<const FIELDCODE> base) {
    std::vector<FIELDCODE> codes(base.begin(), base.end());
    // In a file with the default locale, unlisted labels are taken in even without the option.
    const bool all = options.all || Db_IsDefaultLocale(file);
    for (const bool marriage : {false, true}) {
        if (!(marriage ? options.marriages : options.individuals)) continue;
        for (const FactLabel& label : FactLabel_List(file, marriage)) {
            if (label.number < FactCustom || label.number == FactNone || !(label.listed || all)) continue;
            for (const FactPart part : {FactDate, FactText, FactCitations})
                if (part == FactDate || options.with_parts)
                    codes.push_back(Fact_FieldCode(label.number, part));
        }
    }
    SortByCaption(file, codes, options.order);
    codes.erase(std::unique(codes.begin(), codes.end()), codes.end());
    return codes;
}

std::vector<FIELDCODE> Field_ExpandFieldList(const FamilyFile& file, const FactListOptions& options,
                                             std::span<const FIELDCODE> sections) {
    // Each call moves `sections` on, so the three must run in this order. The outer sections are
    // neither sorted nor checked for codes that the middle one has as well.
    const std::span<const FIELDCODE> first = TakeSection(sections);
    std::vector<FIELDCODE> codes = Field_BuildFactList(file, options, TakeSection(sections));
    const std::span<const FIELDCODE> last = TakeSection(sections);
    codes.insert(codes.begin(), first.begin(), first.end());
    codes.insert(codes.end(), last.begin(), last.end());
    return codes;
}

std::u16string Field_ListCaption(const FamilyFile& file, FIELDCODE code, Caption caption) {
    std::u16string text = Field_GetCaption(&file, code, caption);
    if (Field_IsCustomFact(code) && Fact_IsOfMarriage(Fact_Number(code)) &&
        Field_IndFactByLabel(file, Field_GetLabel(&file, code), FactDate))
        text += u" " + String_Load(Text::MarriageFactSuffix);
    return text;
}

void Field_DropMrgKindFact(std::vector<FIELDCODE>& codes) {
    // Compares fact numbers, so the fact's text and citations go along with its date.
    std::erase_if(codes,
                  [](FIELDCODE code) { return Fact_Number(code) == FactMarriageKind + MarriageMarried; });
}

std::vector<FactTally> Field_ListFacts(const FamilyFile& file, RecordRef record) {
    std::vector<FactTally> facts;
    const auto add = [&](FIELDCODE code) {
        if (std::ranges::find(facts, code, &FactTally::code) == facts.end())
            facts.push_back({code, Fact_Count(file, record, code)});
    };
    // Looks at the first occurrence only.
    const auto has = [&](FIELDCODE code) { return !Fact_IsEmpty(Fact_Get(file, record, code, 0)); };
    if (record.marriage) {
        // The entry gets the code of the fact that the kind or status stands for, so the count is
        // also taken under that code.
        for (const FIELDCODE code : {MRG_DATE_0, MRG_DATE_1})
            if (has(code)) add(Field_MrgKindField(file, record.number, code));
        if (has(MRG_DATE_2)) add(MRG_DATE_2);
    } else {
        if (has(IND_NAME)) add(IND_NAME);
        for (FIELDCODE code = IND_DATE_0; code <= IND_DATE_14; ++code)
            if (has(code)) add(code);
    }
    // A code that is already listed keeps its place and its count.
    for (const FactOccurrence& further : Fact_ListFurther(file, record)) add(further.code);
    return facts;
}
