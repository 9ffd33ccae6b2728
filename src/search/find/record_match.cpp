/*
 * Tests the records of a family file against one criterion. The walk in Find goes through the
 * individuals in record order with a single Matcher, which settles at the start whether the field
 * belongs to the person, to his marriages or to both. Person tries the person's own record first
 * and then his marriages; Record sends the field to the reader and the kind of test that suit it.
 * The Matcher also answers which marriage, occurrence or scrapbook slot met the criterion, so a
 * hit can be shown by the rules that found it.
 */
#include "search/find/record_match.h"

#include <algorithm>
#include <unordered_map>

#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "model/sources/footnote.h"
#include "model/sources/notes.h"
#include "platform/base/progress.h"
#include "search/find/find_fields.h"
#include "search/texts/record_texts.h"
#include "storage/objects/attachment.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"
#include "texts/search.h"

namespace {

constexpr RecordNo ProgressStep = 256;

// For one walk, while nothing changes.
class Matcher {
  public:
    Matcher(const FamilyFile& file, const SearchCriterion& criterion)
        : file_(file), criterion_(criterion), field_(criterion.field) {
        // Pictures, dates and texts can hang on the person or on a marriage, so these fields look
        // at both; any other field looks at one side only.
        const bool of_both = field_ == SRCH_DATES_ALL || field_ == SRCH_TEXT_ALL ||
                             Find_IsAttachmentField(field_) || Find_PreferredPosition(field_);
        in_marriages_ = of_both || Field_GetClass(field_) == FieldClass::Marriage;
        in_individual_ = of_both || !in_marriages_;
    }

    bool Person(RecordNo individual) {
        if (in_individual_ && Record(IndRef(individual))) return true;
        if (!in_marriages_) return false;
        // Whoever has a note isn't without one because his marriage is.
        if (field_ == ATTCH_OBJ && criterion_.WantsEmpty()) return false;
        if (Rec_GetMarriageCount(file_, individual)) return FirstMarriage(individual) != 0;
        // Reached by those without a marriage. They count as empty, unless the field is also one
        // of persons and they have a scrapbook: an unmarried man whose pictures all have captions
        // isn't found when an empty caption is asked for.
        return criterion_.WantsEmpty() &&
               !(in_individual_ && Rec_GetScrapbookCount(file_, IndRef(individual)));
    }

    RecordNo FirstMarriage(RecordNo individual) {
        for (const RecordNo marriage : Rec_GetMarriages(file_, individual))
            if (in_marriages_ && Record(MrgRef(marriage))) return marriage;
        return 0;
    }

    // One that isn't there is empty.
    bool Occurrence(RecordRef record, FIELDCODE field, int occurrence) {
        // Names are tested by TestName, not as plain text, and so have to be caught before the
        // field is split into the parts of a fact.
        if (field == IND_NAME)
            return criterion_.TestName(Ind_GetName(file_, record.number, field, occurrence));
        switch (Fact_Part(field)) {
            case FactDate: return criterion_.TestDate(Fact_GetDate(file_, record, field, occurrence));
            case FactText: return Line(Fact_GetLine(file_, record, field, occurrence));
            default: return Citations(record, field, occurrence);
        }
    }

    // -1: none.
    int FirstOccurrence(RecordRef record, FIELDCODE field) {
        // Occurrence 0 is tested even when the record has no such fact, since a missing one has to
        // count as empty. The others are tested only as far as they exist: a count of 3 gives 0, 1
        // and 2.
        if (Occurrence(record, field, 0)) return 0;
        const int count = Fact_HasFieldRefs(file_, record) ? Fact_Count(file_, record, field) : 0;
        for (int i = 1; i < count; ++i)
            if (Occurrence(record, field, i)) return i;
        return -1;
    }

    bool Attachment(RecordNo attachment) const {
        switch (field_) {
            case ATTCH_CAPTION:
            case ATTCH_CATEGORY:
            case ATTCH_DESCRIPTION: return criterion_.TestText(Attch_GetText(file_, attachment, field_));
            case ATTCH_OBJ_TYPE: return criterion_.TestChoice(Attch_GetObjType(file_, attachment));
            case ATTCH_DATE_ORIGIN:
            case SRCH_DATES_ALL: return criterion_.TestDate(Attch_GetDate(file_, attachment));
            default: return criterion_.TestChoice(Attch_GetFlag(file_, attachment, field_));
        }
    }

  private:
    bool Record(RecordRef record) {
        // An individual's or a marriage's number. The callers check in_individual_ and
        // in_marriages_ first, so a case for one kind of record doesn't get a number of the other.
        const RecordNo n = record.number;
        if (Fact_Number(field_) != FactNone) return FirstOccurrence(record, field_) >= 0;
        if (field_ >= IND_STREET_1 && field_ <= IND_PHONE) return Line(Ind_GetFactLine(file_, n, field_));
        if (const int position = Find_PreferredPosition(field_))
            return criterion_.TestChoice(Rec_GetAttch(file_, record, position) != 0);
        switch (field_) {
            case IND_AKA: return criterion_.TestName(Ind_GetName(file_, n, IND_AKA));
            case IND_DEATH_CAUSE:
            case IND_MEDICAL: return Line(Ind_GetFactLine(file_, n, field_));
            case IND_DEATH_CAUSE_SOURCE:
            case IND_MEDICAL_SOURCE: return Citations(record, field_, 0);
            case IND_HEIGHT:
            case IND_WEIGHT: return criterion_.TestNumber(Ind_GetMeasure(file_, n, field_));
            case IND_REF_NUM:
            case MRG_REF_NUM: return RefNumber(record);
            case IND_SEX: return criterion_.TestChoice(Ind_GetSex(file_, n));
            case IND_IMPORT_STATUS: return criterion_.TestChoice(Ind_GetImportStatus(file_, n));
            case IND_IN_CALENDAR:
            case IND_IN_BOOKS: return criterion_.TestChoice(Ind_GetFlag(file_, n, field_));
            case IND_IN_TREES_REPORTS_1:
                return criterion_.TestChoice(Rec_GetParentLink(file_, n, 1).father.left_out);
            case IND_IN_TREES_REPORTS_2:
                return criterion_.TestChoice(Rec_GetParentLink(file_, n, 1).mother.left_out);
            case MRG_KIND: return criterion_.TestChoice(Mrg_GetKind(file_, n));
            case MRG_STATUS: return criterion_.TestChoice(Mrg_GetStatus(file_, n));
            case SRCH_PARENTAGE: return Parentage(n);
            case SRCH_NO_CHILDREN_OR_PARENTS: return IsAlone(n);
            case SRCH_DATES_ALL: return AnyDate(record);
            case SRCH_TEXT_ALL: return AnyText(record);
            case ATTCH_OBJ: return criterion_.TestText(Note_GetReadable(file_, record).text);
            default: return Find_IsAttachmentField(field_) && Scrapbook(record);
        }
    }

    bool Line(RecordNo line) const { return criterion_.TestText(Line_ReadPart(file_, line, field_)); }

    // The record decides the code, as a search through all texts comes here with persons and
    // marriages alike.
    bool RefNumber(RecordRef record) const {
        return criterion_.TestText(
            Rec_GetFieldText(file_, record, record.marriage ? MRG_REF_NUM : IND_REF_NUM));
    }

    // As it is printed, with its source. A footnote of the user's own doesn't hide the rest.
    bool HasText(Citation citation) {
        // Each source is read once for the whole walk, however many citations name it. That holds
        // good only while the file doesn't change under the Matcher.
        const auto [source, is_new] = sources_.try_emplace(citation.source);
        if (is_new) source->second = Cite_ReadSource(file_, citation.source);
        citation.shows_text = true;
        return criterion_.TestText(SrcFmt_BuildCitation(source->second, citation, FootnotePlain)) ||
               criterion_.TestText(citation.text) || criterion_.TestText(citation.page);
    }

    bool Citations(RecordRef record, FIELDCODE field, int occurrence) {
        // Only Contains has to read the citations. For the other comparisons it is enough to know
        // whether there are any: having none meets a wish for empty, having one or more meets the
        // opposite.
        if (!Cite_HasAny(file_, record, field, occurrence)) return criterion_.WantsEmpty();
        if (criterion_.compare != Compare::Contains) return !criterion_.WantsEmpty();
        return std::ranges::any_of(Cite_Read(file_, record, field, occurrence),
                                   [&](const Citation& citation) { return HasText(citation); });
    }

    bool Parentage(RecordNo individual) const {
        return std::ranges::any_of(Rec_GetParentLinks(file_, individual), [&](const ParentLink& link) {
            return criterion_.TestChoice(link.father.parentage) ||
                   criterion_.TestChoice(link.mother.parentage);
        });
    }

    // A link to parents counts only if a spouse is found in its marriage, and a marriage only if
    // it has children. A person with a childless marriage can therefore still be alone.
    bool IsAlone(RecordNo individual) const {
        return std::ranges::none_of(
                   Rec_GetParentLinks(file_, individual),
                   [&](const ParentLink& link) { return Rec_GetSpouse(file_, 0, link.marriage); }) &&
               std::ranges::none_of(Rec_GetMarriages(file_, individual),
                                    [&](RecordNo marriage) { return Rec_GetChildCount(file_, marriage); });
    }

    // The fixed positions are left out, and so are slots without an attachment. Going backwards
    // makes no difference, as any hit will do.
    bool Scrapbook(RecordRef record) const {
        for (int slot = Rec_GetAttchCount(file_, record); slot > AttchFixedPositions; --slot)
            if (const RecordNo attachment = Rec_GetAttch(file_, record, slot);
                attachment && Attachment(attachment))
                return true;
        return false;
    }

    // One date that fits is enough, from the first occurrence of a fact, the further ones or the
    // scrapbook. The loop relies on the date codes being consecutive from MRG_DATE_0 to MRG_DATE_2
    // and from IND_DATE_0 to IND_DATE_14.
    bool AnyDate(RecordRef record) {
        const FIELDCODE last = record.marriage ? MRG_DATE_2 : IND_DATE_14;
        for (FIELDCODE field = record.marriage ? MRG_DATE_0 : IND_DATE_0; field <= last; ++field)
            if (criterion_.TestDate(First_GetDate(file_, record, field))) return true;
        return std::ranges::any_of(Fact_ListFurther(file_, record),
                                   [&](const FactOccurrence& further) {
                                       // Further names stand in the same list and are passed over,
                                       // or a second name would be tested as a date.
                                       return further.code != IND_NAME && criterion_.TestDate(further.date);
                                   }) ||
               Scrapbook(record);
    }

    bool AnyText(RecordRef record) {
        if (criterion_.WantsEmpty()) return true;  // nobody has them all
        for (const RecordText& place : Rec_ListTexts(file_, record)) {
            if (place.kind == RecordText::CitationFootnote) {
                // Citations goes through all citations of the occurrence at once, so it is called
                // just for the first one; the others would repeat the same test.
                if (place.citation == 0 && Citations(record, place.field, place.occurrence)) return true;
            } else if (place.kind == RecordText::Field &&
                       (place.field == IND_NAME || place.field == IND_AKA)) {
                // Names are read again from the record, so that they meet the same name test as a
                // search in the name field alone.
                if (criterion_.TestName(Ind_GetName(file_, record.number, place.field, place.occurrence)))
                    return true;
            } else if (criterion_.TestText(place.text)) {
                return true;
            }
        }
        return RefNumber(record);
    }

    const FamilyFile& file_;
    const SearchCriterion& criterion_;
    const FIELDCODE field_;
    bool in_individual_ = false, in_marriages_ = false;
    std::unordered_map<RecordNo, MasterSource> sources_;
};

std::vector<RecordNo> Find(const FamilyFile& file, const SearchCriterion& criterion, RecordNo after,
                           bool all) {
    const WaitBoxScope progress(Text::Searching);
    Matcher matcher(file, criterion);
    std::vector<RecordNo> found;
    const RecordNo end = Ind_GetTableSize(file);
    // Starts behind `after`, so 0 begins with record 1, and stops before the table's size. Without
    // `all` the first hit ends the walk, which lets a search go on later from that record.
    for (RecordNo n = after + 1; n < end && (all || found.empty()); ++n) {
        if (n % ProgressStep == 0) WaitBox(n, end);
        if (Ind_IsInUse(file, n) && matcher.Person(n)) found.push_back(n);
    }
    return found;
}

}  // namespace

RecordNo Crit_FindNextInd(const FamilyFile& file, const SearchCriterion& criterion, RecordNo after) {
    const std::vector<RecordNo> found = Find(file, criterion, after, false);
    return found.empty() ? 0 : found.front();
}

std::vector<RecordNo> Crit_FindAll(const FamilyFile& file, const SearchCriterion& criterion) {
    return Find(file, criterion, 0, true);
}

RecordNo Crit_FirstMatchingMrg(const FamilyFile& file, const SearchCriterion& criterion,
                               RecordNo individual) {
    return Matcher(file, criterion).FirstMarriage(individual);
}

int Crit_FirstMatchingOccurrence(const FamilyFile& file, const SearchCriterion& criterion,
                                 RecordNo individual) {
    return Matcher(file, criterion).FirstOccurrence(IndRef(individual), criterion.field);
}

bool Crit_TestAttchSlot(const FamilyFile& file, const SearchCriterion& criterion, RecordRef record,
                        int slot) {
    const RecordNo attachment = Rec_GetAttch(file, record, slot);
    // Has to come first: an empty slot would otherwise equal an empty preferred position, 0 to 0,
    // and pass the comparison below.
    if (!attachment) return false;
    if (const int position = Find_PreferredPosition(criterion.field))
        return Rec_GetAttch(file, record, position) == attachment;
    return Find_IsAttachmentField(criterion.field) && Matcher(file, criterion).Attachment(attachment);
}
