/*
 * Tells from a field's code which record holds it, what type its value has and which words to show
 * for it, and finds codes again by such words. Fixed codes are looked up in a table of ranges; the
 * codes of custom facts are computed, six to a fact, and are tested for first. Words come from the
 * file's own labels where it has them, otherwise from a table that is read once from a resource.
 * Two functions at the end list the facts a file offers and those a single record uses.
 */
#include "model/fields.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "model/fact_labels.h"
#include "model/fact_order.h"
#include "model/family_links.h"
#include "model/individual.h"
#include "model/marriage.h"
#include "platform/base/files.h"
#include "platform/base/locale.h"
#include "platform/base/texts.h"
#include "storage/preferences.h"

namespace {

// Both ends belong to the range.
struct FieldRange {
    FIELDCODE first, last;
    FieldClass holder;
    FieldType type;
};
using enum FieldClass;
// The ranges rely on the order of the codes: a new code placed between two ends takes on that
// range's holder and type without any change here, and one outside them all has neither. Where
// ranges overlap, the first in the table counts.
constexpr FieldRange ranges[] = {
    {IND_NAME, IND_AKA, Individual, FieldType::Name},
    {IND_PARENTS_MARRIAGES, IND_MARRIAGES, Individual, FieldType::MarriageList},
    {IND_SEX, IND_SEX, Individual, FieldType::Sex},
    {IND_PARENTAGES_1, IND_PARENTAGES_2, Individual, FieldType::Parentage},
    {IND_DATE_0, IND_DATE_14, Individual, FieldType::Date},
    {IND_LINE_0, IND_LINE_14, Individual, FieldType::Text},
    {IND_SOURCE_0, IND_SOURCE_14, Individual, FieldType::Citations},
    {IND_DEATH_CAUSE, IND_DEATH_CAUSE, Individual, FieldType::Text},
    {IND_DEATH_CAUSE_SOURCE, IND_DEATH_CAUSE_SOURCE, Individual, FieldType::Citations},
    {IND_MEDICAL, IND_MEDICAL, Individual, FieldType::Text},
    {IND_MEDICAL_SOURCE, IND_MEDICAL_SOURCE, Individual, FieldType::Citations},
    {IND_HEIGHT, IND_WEIGHT, Individual, FieldType::Measure},
    {IND_STREET_1, IND_PHONE, Individual, FieldType::Text},
    {IND_ATTCHS, IND_ATTCHS_USE, Individual, FieldType::Attachments},
    {IND_REF_NUM, IND_REF_NUM, Individual, FieldType::RefNum},
    {IND_IN_TREES_REPORTS_1, IND_DONT_MAKE_SAME, Individual, FieldType::Flag},
    {IND_DELETED, IND_TEMP_1, Individual, FieldType::Flag},
    {MRG_HUSBAND, MRG_CHILDREN, Marriage, FieldType::Record},
    {MRG_DATE_0, MRG_DATE_2, Marriage, FieldType::Date},
    {MRG_LINE_0, MRG_LINE_2, Marriage, FieldType::Text},
    {MRG_SOURCE_0, MRG_SOURCE_2, Marriage, FieldType::Citations},
    {MRG_STATUS, MRG_STATUS, Marriage, FieldType::MarriageStatus},
    {MRG_KIND, MRG_KIND, Marriage, FieldType::MarriageKind},
    {MRG_REF_NUM, MRG_REF_NUM, Marriage, FieldType::RefNum},
    {MRG_ATTCHS, MRG_ATTCHS_USE, Marriage, FieldType::Attachments},
    {ATTCH_IND_OWNER, ATTCH_MRG_OWNER, Attachment, FieldType::Record},
    {ATTCH_CAPTION, ATTCH_DESCRIPTION, Attachment, FieldType::Text},
    {ATTCH_OBJ_TYPE, ATTCH_OBJ_TYPE, Attachment, FieldType::ObjectType},
    {ATTCH_DATE_ORIGIN, ATTCH_DATE_ORIGIN, Attachment, FieldType::Date},
    {SRCH_DATES_ALL, SRCH_DATES_ALL, None, FieldType::Date},
    {SRCH_TEXT_ALL, SRCH_TEXT_ALL, None, FieldType::Text},
    {SRCH_PARENTAGE, SRCH_PARENTAGE, None, FieldType::Parentage},
    {IND_HEIGHT_DIV, IND_PREF_MRG, Individual, FieldType::Number},
    {IND_FATHER, IND_PARENTS, Individual, FieldType::Name},
    {GLB_MARRIED, GLB_OTHER, Individual, FieldType::None},
    {FGS_SUB_NAME, GEDCOM_SUBMITTER, None, FieldType::Text},
    {IND_IN_TREES_REPORTS_2, IND_IN_TREES_REPORTS_2, Individual, FieldType::Flag},
    {IND_IMPORT_STATUS, IND_IMPORT_STATUS, Individual, FieldType::ImportStatus},
    {IND_NAME_SOURCE, IND_NAME_SOURCE, Individual, FieldType::Citations},
    {SRC_TITLE, SRC_MEDIUM, Source, FieldType::Text},
    {SRC_SOURCE, SRC_SOURCE, Source, FieldType::Number},
    {SRC_TEXT, SRC_FOOTNOTE, Source, FieldType::Text},
    {TODO_NOTE1, TODO_NOTE2, Journal, FieldType::Text},
    {FACT_LABEL, FACT_LABEL, Label, FieldType::None},
    {ATTCH_HEIGHT, ATTCH_WIDTH, Attachment, FieldType::Number},
    {IND_CITYSTZIP, IND_CITYSTZIP, Individual, FieldType::Text},
    {IND_DEFAULT_NAME, IND_INDGROUP_COMMON, Individual, FieldType::Flag},
    {IND_TITLE, IND_TITLE, Individual, FieldType::Title},
    {IND_ADDR_MULTILINE, IND_AGEATNEXTBDAY, Individual, FieldType::Text},
    {IND_IGNORENAMEERR, IND_IGNOREDATEERR, Individual, FieldType::Flag},
    {IND_ZIPCITY, IND_ZIPCITY, Individual, FieldType::Text},
    {TODO_DONE, TODO_DONE, Journal, FieldType::Flag},
    {TODO_STARS, TODO_KSRELMTYPE, Journal, FieldType::Number},
    {TODO_DATE_0, TODO_DATE_0, Journal, FieldType::Date},
    {IND_NAME_FMT, IND_NAME_FMT, Individual, FieldType::NameFormat}};

// Null for a code in no range; the callers turn that into None.
const FieldRange* RangeOf(FIELDCODE code) {
    const auto found = std::ranges::find_if(
        ranges, [code](const FieldRange& r) { return code >= r.first && code <= r.last; });
    return found == std::end(ranges) ? nullptr : &*found;
}

// Names by code, one for each Caption.
using Names = std::array<std::array<std::u16string, 3>, FIELDCODE_LAST + 1>;
const Names& FieldNames() {
    // Built on the first call and kept until the program ends. Without the resource all names are
    // empty.
    static const Names& names = *[] {
        auto* all = new Names;
        const std::string table = File_ReadAll(Resource_Folder() + "texts/fields.tsv").value_or("");
        for (std::size_t at = 0; at < table.size();) {
            const std::size_t end = std::min(table.find('\n', at), table.size());
            std::string_view line = std::string_view(table).substr(at, end - at);
            // A last line without a line break puts this one past the end of the table, which also
            // ends the loop.
            at = end + 1;
            // Takes the next cell off the line. Once the line is used up it gives empty cells, so
            // missing columns become empty names, for which Field_GetName has a substitute.
            const auto cell = [&line] {
                const std::string_view text = line.substr(0, line.find('\t'));
                line.remove_prefix(std::min(text.size() + 1, line.size()));
                return text;
            };
            const int code = std::atoi(std::string(cell()).c_str());
            cell();  // the code's name, for readers
            // A heading or a remark has no number, so atoi gives 0 and the line is passed over.
            // The upper limit keeps the index inside the array.
            if (code <= 0 || code > FIELDCODE_LAST) continue;
            // The columns must stand in the order of Caption's values.
            for (std::u16string& name : (*all)[static_cast<std::size_t>(code)]) name = ToUtf16(cell());
        }
        return all;
    }();
    return names;
}

// The words around a marriage follow from how it began.
std::u16string MarriageWord(const FamilyFile* file, RecordNo marriage, FIELDCODE word) {
    constexpr int text_together = 4204;  // + word - GLB_MARRIED
    // Without a file or a marriage to ask, the words are those for a married couple.
    const int kind = file && marriage ? Mrg_GetKind(*file, marriage) : static_cast<int>(MarriageMarried);
    // The texts lie in the order of the codes: GLB_MARRIED gives 4204, the code after it 4205.
    // These words go before labels of the file's own.
    if (kind == MarriagePartners || kind == MarriageFriends)
        return String_Load(static_cast<std::uint32_t>(text_together + word - GLB_MARRIED));
    return Field_GetLabel(file, word);
}

// Texts and citations of facts are all called alike.
FIELDCODE PartWords(FIELDCODE code) {
    return Field_GetType(code) == FieldType::Text ? EXTENDED_LINE : EXTENDED_SOURCE;
}

// Empty when there is no file or when the code has no slot for a label, so that callers move on to
// the general words.
std::u16string OwnLabel(const FamilyFile* file, FIELDCODE code) {
    const int slot = file ? Pref_FieldLabelSlot(code) : -1;
    return slot < 0 ? std::u16string() : DBPrefsGetLabelSlot(*file, slot);
}

// Only searches; an unknown label gives FIELDCODE_NONE and adds nothing to the file.
FIELDCODE ByLabel(const FamilyFile& file, bool marriage, std::u16string_view label, FactPart part) {
    const FactNo fact = FactLabel_Find(file, marriage, label);
    return fact == FactNone ? FIELDCODE_NONE : Fact_FieldCode(fact, part);
}

// Asks about the main occurrence only; further ones are listed separately.
bool Says(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    return !Fact_IsEmpty(Fact_Get(file, record, code, 0));
}

}  // namespace

FieldClass Field_GetClass(FIELDCODE code) {
    // Custom facts are not in the table, so their holder follows from the number of the fact.
    if (Field_IsCustomFact(code)) return Fact_IsOfMarriage(Fact_Number(code)) ? Marriage : Individual;
    const FieldRange* range = RangeOf(code);
    return range ? range->holder : None;
}

FieldType Field_GetType(FIELDCODE code) {
    if (Field_IsCustomFact(code)) {
        constexpr FieldType parts[] = {FieldType::Date, FieldType::Text, FieldType::Citations};
        // Of the six codes of a custom fact, the first three are date, text and citations, and the
        // rest have no type. FactCustom + 7 is the second code of the second fact: 7 % 6 is 1, a
        // text.
        const int part = (code - FactCustom) % 6;
        return part < 3 ? parts[part] : FieldType::None;
    }
    const FieldRange* range = RangeOf(code);
    return range ? range->type : FieldType::None;
}

// Leads the facts for single kinds and endings of marriages back to the two general fields,
// keeping the part: the text code of any kind becomes the text code that goes with MRG_DATE_0.
// Other codes come back unchanged.
FIELDCODE Field_BaseField(FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    if (fact == FactNone || fact < FactMarriageKind) return code;
    const auto part = static_cast<FactPart>((code - FactCustom) % 6);
    return Field_FactPart(fact < FactMarriageStatus ? MRG_DATE_0 : MRG_DATE_1, part);
}

// The way back from Field_BaseField, for dates only: the general code becomes that of the kind or
// status this marriage has now. Texts and citations come back as they are.
FIELDCODE Field_MrgKindField(const FamilyFile& file, RecordNo marriage, FIELDCODE code) {
    if (code == MRG_DATE_0) return Fact_FieldCode(FactMarriageKind + Mrg_GetKind(file, marriage), FactDate);
    if (code == MRG_DATE_1)
        return Fact_FieldCode(FactMarriageStatus + Mrg_GetStatus(file, marriage), FactDate);
    return code;
}

std::u16string Field_GetName(FIELDCODE code, Caption caption) {
    // Codes of custom facts can lie past the table; they have no name here, and Field_GetLabel
    // finds other words for them.
    if (code < 0 || code > FIELDCODE_LAST) return {};
    const auto& names = FieldNames()[static_cast<std::size_t>(code)];
    const std::u16string& name = names[static_cast<std::size_t>(caption)];
    // A caption without a word of its own borrows the one in the first column.
    return name.empty() ? names[0] : name;
}

// Goes from the particular to the general: the file's label for the fact, its label for this
// field, the name in the table and, for a part of a fact that has none of these, the words all
// facts share.
std::u16string Field_GetLabel(const FamilyFile* file, FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    // The label names the fact as a whole, so it serves the date code only; places and citations
    // must not look like the date.
    if (file && fact != FactNone && Field_FactPart(code, FactDate) == code) {
        if (const std::u16string label = FactLabel_GetText(*file, fact); !label.empty()) return label;
    }
    if (const std::u16string own = OwnLabel(file, code); !own.empty()) return own;
    const std::u16string name = Field_GetName(code, Caption::Label);
    return name.empty() && fact != FactNone ? Field_GetName(PartWords(code), Caption::Label) : name;
}

// For a fact, the name is worked out from its date first, and the caption of a place or citation
// is then built around it. The marriage matters only for words that depend on how it began.
std::u16string Field_GetCaption(const FamilyFile* file, FIELDCODE code, Caption caption, RecordNo marriage) {
    if (code >= GLB_MARRIED && code <= GLB_MARRIAGE) return MarriageWord(file, marriage, code);
    const FactNo fact = Fact_Number(code);
    // A person's name counts as a fact, but has no date or place to be worded around, so it is
    // treated like a plain field.
    if (fact == FactNone || fact == FactName) {
        const std::u16string own = OwnLabel(file, code);
        return own.empty() ? Field_GetName(code, caption) : own;
    }
    const FIELDCODE date = Field_FactPart(code, FactDate);
    const bool fixed_words = fact <= 1 || date == MRG_DATE_1;  // born, died, ended
    std::u16string name =
        date == MRG_DATE_1 ? Field_GetName(date, Caption::Name) : Field_GetLabel(file, date);
    // Replaces the label found above, since the word for a beginning depends on the marriage's
    // kind: a noun for the name, otherwise the form used beside a date.
    if (date == MRG_DATE_0)
        name = MarriageWord(file, marriage, caption == Caption::Name ? GLB_MARRIAGE : GLB_MARRIED);
    // "Married" becomes "m."; the test for an empty name protects name[0].
    if (date == MRG_DATE_0 && caption == Caption::Short && !name.empty())
        name = Char_To(name[0], CharLower) + std::u16string(u".");
    // Born, died and ended have captions of their own in the table; other facts use the name
    // worked out above for each caption.
    if (date == code) return fixed_words && caption != Caption::Name ? Field_GetName(code, caption) : name;
    // Places and citations: "in" beside the date, "Birth place" by itself.
    const FIELDCODE part = PartWords(code);
    // Only the full name mentions the fact. The shorter captions stand beside its date, where the
    // fact is already named.
    if (caption == Caption::Name) return Text_Format(Field_GetName(part, Caption::Name), {name});
    // The file's label for the first place serves the places of all facts; citations keep the
    // general word.
    const std::u16string own = OwnLabel(file, IND_LINE_0);
    return part == EXTENDED_LINE && !own.empty() ? own : Field_GetName(part, caption);
}

FIELDCODE Field_CodeByName(std::u16string_view name) {
    // An empty name finds nothing, though many codes have empty names themselves. Where two codes
    // share a word, the lower one is found.
    for (FIELDCODE code = 1; !name.empty() && code < FIELDCODE_LAST; ++code)
        for (const Caption caption : {Caption::Name, Caption::Label})
            if (Locale_StringCompare(Locale_Id(), 1, Field_GetName(code, caption), name) == 0) return code;
    return FIELDCODE_NONE;
}

FIELDCODE Field_IndFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part) {
    return ByLabel(file, false, label, part);
}
FIELDCODE Field_MrgFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part) {
    return ByLabel(file, true, label, part);
}
// Unlike Field_IndFactByLabel, this adds a label the file doesn't have yet, which is why it needs
// a file it may change.
FIELDCODE Field_IndFactByName(FamilyFile& file, std::u16string_view label) {
    return Fact_FieldCode(FactLabel_FindOrAdd(file, false, label), FactDate);
}
FIELDCODE Field_MrgFactByName(FamilyFile& file, std::u16string_view label) {
    return Fact_FieldCode(FactLabel_FindOrAdd(file, true, label), FactDate);
}

std::vector<FIELDCODE> Field_BuildFactList(const FamilyFile& file, bool individuals, bool marriages,
                                           bool all) {
    std::vector<std::pair<std::u16string, FIELDCODE>> named;
    for (const bool marriage : {false, true}) {
        if (!(marriage ? marriages : individuals)) continue;
        // The person's name is left out, as it is no fact to choose. Labels that aren't listed
        // appear only on request or in a file with the default locale.
        for (const FactLabel& label : FactLabel_List(file, marriage))
            if (label.number != FactName && label.number != FactNone &&
                (label.listed || all || Db_IsDefaultLocale(file)))
                named.emplace_back(label.text, Fact_FieldCode(label.number, FactDate));
    }
    // Being stable, the sort keeps facts of persons before those of marriages where their labels
    // compare equal.
    std::ranges::stable_sort(named, [](const auto& a, const auto& b) {
        return Locale_StringCompareIDigits(Locale_Id(), a.first, b.first) < 0;
    });
    std::vector<FIELDCODE> codes;
    for (const auto& [name, code] : named) codes.push_back(code);
    return codes;
}

std::vector<FactTally> Field_ListFacts(const FamilyFile& file, RecordRef record) {
    std::vector<FactTally> facts;
    // Counts a code that is already there instead of adding it again, so the list keeps the order
    // in which facts were first met.
    const auto add = [&facts](FIELDCODE code) {
        const auto known = std::ranges::find(facts, code, &FactTally::code);
        if (known == facts.end())
            facts.push_back({code, 1});
        else
            ++known->count;
    };
    // Beginnings and endings are counted under the code of their present kind or status, not under
    // the general one, so that a further occurrence of the same kind raises the same count.
    if (record.marriage) {
        for (const FIELDCODE code : {MRG_DATE_0, MRG_DATE_1, MRG_DATE_2})
            if (Says(file, record, code)) add(Field_MrgKindField(file, record.number, code));
    } else {
        if (Says(file, record, IND_NAME)) add(IND_NAME);
        for (FIELDCODE code = IND_DATE_0; code <= IND_DATE_14; ++code)
            if (Says(file, record, code)) add(code);
    }
    // Further occurrences come last: a birth with one alternate was entered above with 1 and now
    // has 2, while a fact found only here starts at 1 after the main ones.
    for (const FactOccurrence& further : Fact_ListFurther(file, record)) add(further.code);
    return facts;
}
