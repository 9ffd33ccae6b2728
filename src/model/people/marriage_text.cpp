/*
 * Turns a line of text into a change of one marriage field. Mrg_SetFieldFromText picks the reading
 * by the field's type: lists of record numbers go through ParseList, kinds and statuses are looked
 * up by a letter, and the rest goes to the setters of marriage.h or to the citations. No error is
 * reported: an unknown letter or unreadable date becomes a fallback value.
 */
#include "model/people/marriage_text.h"

#include <algorithm>
#include <vector>

#include "model/fields/fields.h"
#include "model/kin/link_lists.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "platform/base/text/locale.h"
#include "storage/records/ind_record.h"

namespace {

// Without digits it is 0, and so is what no record can have as its number.
RecordNo Db_ParseNumber(std::u16string_view text) {
    RecordNo number = 0;
    for (const char16_t c : text) {
        // The number ends at the first other character: "12a" gives 12, a leading blank 0.
        if (c < u'0' || c > u'9') break;
        if (number > AuxMaxRecords) return 0;
        number = 10 * number + (c - u'0');
    }
    return number;
}

std::vector<RecordNo> ParseList(std::u16string_view text) {
    std::vector<RecordNo> numbers;
    while (!text.empty()) {
        const std::size_t bar = std::min(text.find(u'|'), text.size());
        numbers.push_back(Db_ParseNumber(text.substr(0, bar)));
        // The last number has no bar behind it, hence the limit. "12||7" gives 12, 0 and 7, but
        // "12|" only 12.
        text.remove_prefix(std::min(bar + 1, text.size()));
    }
    return numbers;
}

int Db_LetterIndex(std::u16string_view letters, std::u16string_view text, int fallback) {
    const std::size_t at = text.find_first_not_of(u' ');
    // Only the first character that isn't a blank counts, in either case, and its place in
    // `letters` is the code to be stored: " divorced" finds D at 2 in the statuses, which is
    // StatusDivorced.
    const std::size_t found = at == text.npos ? text.npos : letters.find(Char_To(text[at], CharUpper));
    return found == letters.npos ? fallback : static_cast<int>(found);
}

void SetPeople(FamilyFile& file, RecordNo marriage, FIELDCODE field, std::vector<RecordNo> people) {
    // A gap ends the list rather than being skipped: of 12, 0, 7 only 12 remains.
    people.erase(std::ranges::find_if_not(people, [&](RecordNo n) { return Ind_IsInUse(file, n); }),
                 people.end());
    if (field == MRG_CHILDREN) return Links_SetChildren(file, marriage, people);
    (field == MRG_HUSBAND ? Links_SetHusband : Links_SetWife)(file, marriage,
                                                              people.empty() ? 0 : people.front());
}

void SetAttachments(FamilyFile& file, RecordNo marriage, const std::vector<RecordNo>& attachments) {
    for (std::size_t i = 0; i < attachments.size(); ++i)
        Rec_SetAttch(file, MrgRef(marriage), static_cast<int>(i) + 1, attachments[i]);
    // Cuts off what a longer earlier list had behind the new one; an empty text removes them all.
    Rec_TruncateAttchs(file, MrgRef(marriage), static_cast<int>(attachments.size()));
}

}  // namespace

void Mrg_SetFieldFromText(FamilyFile& file, RecordNo marriage, FIELDCODE field, std::u16string_view text) {
    if (Field_GetClass(field) != FieldClass::Marriage) return;
    switch (Field_GetType(field)) {
        case FieldType::Attachments:
            if (field == MRG_ATTCHS) SetAttachments(file, marriage, ParseList(text));
            return;
        case FieldType::Record: return SetPeople(file, marriage, field, ParseList(text));
        case FieldType::Date: {
            const DateParse read = DateFromString(&file, text);
            return Mrg_SetFactDate(file, marriage, field, read.error == DateGood ? read.date : DateEmpty);
        }
        case FieldType::Text: return Mrg_SetFactLine(file, marriage, field, text);
        case FieldType::MarriageKind:
            return Mrg_SetKind(file, marriage, Db_LetterIndex(u"DUMFPSOR", text, MarriagePrivate));
        case FieldType::MarriageStatus:
            return Mrg_SetStatus(file, marriage, Db_LetterIndex(u"AXDNO?SUP", text, StatusPrivate));
        case FieldType::RefNum: return Mrg_SetRefNum(file, marriage, text);
        case FieldType::Citations: {
            const Citation citation{.text = std::u16string(text)};
            // The text takes the place of the first citation, or is added when there is none to
            // replace.
            if (!Cite_Replace(file, MrgRef(marriage), field, 0, citation))
                Cite_Add(file, MrgRef(marriage), field, citation);
            return;
        }
        default: return;
    }
}
