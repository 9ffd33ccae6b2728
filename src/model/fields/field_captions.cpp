// What fields are called (fields.h).
#include <algorithm>
#include <array>

#include "model/facts/fact_labels.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "texts/labels.h"
#include "texts/model.h"

namespace {

// Names by code and Caption.
using Names =
    std::array<std::array<std::u16string, static_cast<std::size_t>(Caption::Short) + 1>, FIELDCODE_LAST + 1>;
// The table is read on the first call and kept for the rest of the run. It is never freed, so the
// reference stays valid to the very end. A missing resource counts as an empty table, which leaves
// every name empty.
const Names& FieldNames() {
    static const Names& names = *[] {
        auto* all = new Names;
        const std::string table = Resource_ReadFile("texts/fields.tsv").value_or("");
        for (std::size_t at = 0; at < table.size();) {
            const std::size_t end = std::min(table.find('\n', at), table.size());
            std::string_view line = std::string_view(table).substr(at, end - at);
            at = end + 1;
            // Cuts the next cell off the front of the line. The last cell has no tab behind it, so
            // the cut stops at the line's end: with "Born" left, 4 characters go instead of 5, and
            // further calls return empty cells. A row may therefore end early.
            const auto cell = [&line] {
                const std::string_view text = line.substr(0, line.find('\t'));
                line.remove_prefix(std::min(text.size() + 1, line.size()));
                return text;
            };
            const int code = std::atoi(std::string(cell()).c_str());
            cell();  // the code's name, for readers
            // A line that doesn't begin with a number gives 0 in atoi and is passed over, as is a
            // code for which the array has no row.
            if (code <= 0 || code > FIELDCODE_LAST) continue;
            auto& row = (*all)[static_cast<std::size_t>(code)];
            // The cells must stand in the order of the Caption values, from 1 on. Column 0 stays
            // empty.
            std::generate(row.begin() + 1, row.end(), [&] { return ToUtf16(cell()); });
        }
        return all;
    }();
    return names;
}

// The wording that stands in for an empty cell.
Caption Fallback(Caption caption) {
    // Each chain has to end at None, or Field_GetName could loop forever on a row of empty cells.
    // Heading gives way to Name, Name to Label, and Label to None. Lds goes straight to None, so
    // that callers see the gap and choose a substitute themselves.
    switch (caption) {
        case Caption::Item:
        case Caption::Heading: return Caption::Name;
        case Caption::Label:
        case Caption::Lds: return Caption::None;
        default: return Caption::Label;
    }
}

std::u16string OwnLabel(const FamilyFile* file, FIELDCODE code) {
    const int slot = file ? Pref_FieldLabelSlot(code) : -1;
    return slot < 0 ? std::u16string() : DBPrefsGetLabelSlot(*file, slot);
}

std::u16string FactLabelOf(const FamilyFile* file, FIELDCODE code) {
    return file && Fact_Number(code) != FactNone ? FactLabel_GetText(*file, Fact_Number(code))
                                                 : std::u16string();
}

// What a field is called that is no date of a fact.
std::u16string PlainLabel(const FamilyFile* file, FIELDCODE code) {
    std::u16string label = OwnLabel(file, code);
    // The user's own label comes first. An empty Lds cell leaves the label empty, and the next
    // line then takes the ordinary one.
    if (label.empty() && file && DBPrefsIsLdsLayout(file)) label = Field_GetName(code, Caption::Lds);
    return label.empty() ? Field_GetName(code, Caption::Label) : label;
}

int KindOf(const FamilyFile* file, RecordNo marriage) {
    // Without a file or a marriage the words are those of a married couple.
    return file && marriage ? Mrg_GetKind(*file, marriage) : MarriageMarried;
}
bool IsUnwed(int kind) { return kind == MarriageFriends || kind == MarriagePartners; }

// A couple of two men has a place for a wife all the same.
bool IsWrongWord(const FamilyFile* file, FIELDCODE role, RecordNo marriage) {
    if (!file || !marriage || role == IND_SPOUSE) return false;
    const bool husband = role == MRG_HUSBAND;
    const RecordNo person = (husband ? Rec_GetHusband : Rec_GetWife)(*file, marriage);
    // True only when the recorded sex contradicts the role: a man in the wife's place counts, a
    // person of any other recorded value does not. CaptionOf then uses the label for a spouse.
    return person && Ind_GetSex(*file, person) == (husband ? SexFemale : SexMale);
}

std::u16string MarriedWord(const FamilyFile* file, RecordNo marriage) {
    return IsUnwed(KindOf(file, marriage)) ? String_Load(Text::Together) : PlainLabel(file, GLB_MARRIED);
}

std::u16string LowerFirst(std::u16string word) {
    if (!word.empty()) word[0] = Char_To(word[0], CharLower);
    return word;
}

std::u16string Initial(const std::u16string& word) {
    // Takes a whole character, which may be longer than one UTF-16 unit, so that a surrogate pair
    // isn't cut in half. "Married" gives "m"; an empty word stays empty.
    std::size_t end = 1;
    while (end < word.size() && Text_CharacterStart(word, end) != end) ++end;
    return LowerFirst(word.substr(0, end));
}

// The fields whose names hold the words of a marriage.
bool IsWordedByMarriage(FIELDCODE code) {
    constexpr FIELDCODE codes[] = {MRG_DATE_0,   MRG_DATE_1,   MRG_LINE_0,  MRG_LINE_1,
                                   MRG_SOURCE_0, MRG_SOURCE_1, MRG_REF_NUM, RPT_AGEMRG};
    return std::ranges::find(codes, code) != std::end(codes);
}

// Facts that the user may name are all worded alike.
bool IsWordedByLabel(FIELDCODE code) {
    // Facts numbered up to that of IND_DATE_1 have rows of their own in the table.
    return Field_IsFactField(code) && Fact_Number(code) > Fact_Number(IND_DATE_1) &&
           !IsWordedByMarriage(code);
}

// The row of the table that has the field's names.
FIELDCODE RowOf(FIELDCODE code) {
    if (!IsWordedByLabel(code)) return code;
    // Labelled facts share the rows from EXTENDED_DATE on, one for each part, so these rows must
    // keep the order of the parts. Parts beyond the citations have no row, and their name comes
    // out empty.
    return Fact_Part(code) <= FactCitations ? EXTENDED_DATE + Fact_Part(code) : FIELDCODE_NONE;
}

// The name from the table, with the words of the file and the marriage in it.
std::u16string Wording(const FamilyFile* file, FIELDCODE code, Caption caption, RecordNo marriage) {
    const std::u16string name = Field_GetName(RowOf(code), caption);
    if (IsWordedByLabel(code)) return Text_Format(name, {FactLabelOf(file, code)});
    if (!IsWordedByMarriage(code)) return name;
    const std::u16string word = Field_MarriageWord(file, marriage), married = MarriedWord(file, marriage);
    // The order of the words is fixed by the places in the table's texts. With the labels
    // "Marriage" and "Married" they are "Marriage", "marriage", "Married" and "m".
    return Text_Format(name, {word, LowerFirst(word), married, Initial(married)});
}

// The special cases come before the table, and their order matters: the kind of the relationship
// is asked before the sexes of the couple, so friends are called friends whoever they are.
std::u16string CaptionOf(const FamilyFile* file, FIELDCODE code, Caption caption, RecordNo marriage) {
    if (caption == Caption::None) return {};
    if (code == GLB_MARRIED) return MarriedWord(file, marriage);
    if (code == GLB_MARRIAGE) return Field_MarriageWord(file, marriage);
    if (code >= IND_HEIGHT_DIV && code <= IND_WEIGHT_MOD && DBPrefsIsMetric(file)) {
        if (code == IND_HEIGHT_MOD || code == IND_WEIGHT_MOD)
            return {};  // they are decimals of the other field
        return String_Load(code == IND_HEIGHT_DIV ? Text::Metres : Text::Kilograms);
    }
    const bool beside_value = caption == Caption::Label || caption == Caption::Report;
    if (code == MRG_HUSBAND || code == MRG_WIFE || code == IND_SPOUSE) {
        if (const int kind = KindOf(file, marriage); beside_value && IsUnwed(kind))
            return String_Load(kind == MarriageFriends ? Text::Friend : Text::PartnerCaption);
        if (beside_value && IsWrongWord(file, code, marriage)) return PlainLabel(file, IND_SPOUSE);
        // Goes through PlainLabel so that the user's own label for husband or wife also appears in
        // lists. Short captions and IND_SPOUSE go on to the table.
        if (caption != Caption::Short && code != IND_SPOUSE) return PlainLabel(file, code);
    }
    // Beside a value, the text of any fact is introduced by the same label, that of IND_LINE_0.
    if (beside_value && Field_IsFactField(code) && Fact_Part(code) == FactText)
        return PlainLabel(file, IND_LINE_0);
    const std::u16string name = Wording(file, code, caption, marriage);
    // Starts over with Label instead of merely reading that cell, because the rules for captions
    // beside a value apply then. It can't recurse further, as the second call isn't for Lds.
    return name.empty() && caption == Caption::Lds ? CaptionOf(file, code, Caption::Label, marriage) : name;
}

}  // namespace

std::u16string Field_GetName(FIELDCODE code, Caption caption) {
    if (code < 0 || code > FIELDCODE_LAST) return {};
    const auto& names = FieldNames()[static_cast<std::size_t>(code)];
    // Ends at the first wording that isn't empty, or at None.
    while (caption != Caption::None && names[static_cast<std::size_t>(caption)].empty())
        caption = Fallback(caption);
    return names[static_cast<std::size_t>(caption)];
}

FIELDCODE Field_CodeByName(std::u16string_view name, Caption caption) {
    // An empty name is refused, since it would match the first field without a caption. Fields
    // worded by a label are left out because there is no file here to supply it. If two fields
    // share a caption, the lower code wins.
    for (FIELDCODE code = 1; !name.empty() && code < FIELDCODE_LAST; ++code)
        if (Locale_StringCompare(Wording(nullptr, code, caption, 0), name, IgnoreCase) == 0 &&
            !IsWordedByLabel(code))
            return code;
    return FIELDCODE_NONE;
}

std::u16string Field_GetLabel(const FamilyFile* file, FIELDCODE code) {
    // Only a fact's date carries the bare label. Its other parts get their wording from CaptionOf,
    // where marriage 0 stands for the words of a married couple.
    if (Field_FactPart(code, FactDate) == code)
        if (std::u16string label = FactLabelOf(file, code); !label.empty()) return label;
    return IsWordedByLabel(code) || IsWordedByMarriage(code) ? CaptionOf(file, code, Caption::Label, 0)
                                                             : PlainLabel(file, code);
}

std::u16string Field_MarriageWord(const FamilyFile* file, RecordNo marriage) {
    return IsUnwed(KindOf(file, marriage)) ? String_Load(Text::RelationshipCaption)
                                           : PlainLabel(file, GLB_MARRIAGE);
}

std::u16string Field_GetCaption(const FamilyFile* file, FIELDCODE code, Caption caption, RecordNo marriage,
                                CaptionEnd end) {
    std::u16string text = CaptionOf(file, code, caption, marriage);
    // "Child" with number 2 becomes "Child 2"; with no text the number stands alone. A number of 0
    // means none.
    if (end.number && caption != Caption::None)
        text += (text.empty() ? u"" : u" ") + ToUtf16(std::to_string(end.number));
    if (end.value) {
        const std::u16string value = ToUtf16(std::to_string(end.value));
        if (text.empty()) return u"(" + value + u")";
        text += value;
    }
    if (end.colon && !text.empty()) text += ToUtf16(Label(Name::Colon));
    return text;
}

std::u16string Field_FactCaption(const FamilyFile& file, FIELDCODE code, int number) {
    return Field_GetCaption(&file, Field_FactPart(code, FactDate), Caption::Name, 0, {number});
}
