/*
 * Joins the data of a record that goes into its survivor in three separate steps: fields, facts
 * and citations; scrapbook objects; notes. Facts are matched by what they say, and one walk over
 * them serves both the merge and the test that asks beforehand whether the citations fit. In the
 * same way, the twin search that decides which objects move also feeds the count of the joined
 * scrapbook. An object that has a twin stays with the record that goes.
 */
#include "exchange/merge/records/merge_contents.h"

#include <algorithm>
#include <ranges>

#include "exchange/merge/records/marriage_words.h"
#include "exchange/origin_marks.h"
#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/people/attachment_list.h"
#include "model/people/side_record.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "platform/base/errors/error.h"
#include "storage/books/book_objects.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_compare.h"
#include "storage/records/line.h"

namespace {

constexpr FIELDCODE kCitedTexts[] = {IND_DEATH_CAUSE, IND_MEDICAL};

// The survivor's occurrence that says the same, the one of the same number before others. Their count when
// there is none.
int FindOccurrence(const FamilyFile& file, RecordRef survivor, FIELDCODE code, const FactContent& content,
                   int likely) {
    const int count = Fact_Count(file, survivor, code);
    const auto says_it = [&](int k) {
        return Merge_IsSameFact(code, content, Merge_ReadFact(file, survivor, code, k));
    };
    // Equal facts can occur more than once, so the same number is tried first: the third of the
    // one then meets the third of the other, not the first.
    if (likely < count && says_it(likely)) return likely;
    int k = 0;
    while (k < count && !says_it(k)) ++k;
    return k;
}

// Calls back with each occurrence that goes, what it says, and its place with the survivor.
template <class Visit>
void ForEachOccurrence(const FamilyFile& file, RecordRef gone, RecordRef survivor, Visit visit) {
    if (!gone.marriage)
        for (const FIELDCODE code : kCitedTexts) visit(code, 0, FactContent(), 0);
    for (const auto& [code, count] : Field_ListFacts(file, gone))
        for (int k = 0; k < count; ++k) {
            const FactContent content = Merge_ReadFact(file, gone, code, k);
            // The place is searched anew for each visit, so a fact that the visitor has just added
            // is found. Two equal dates that the survivor lacks end up as one: the second matches
            // the first.
            visit(code, k, content, FindOccurrence(file, survivor, code, content, k));
        }
}

std::vector<RecordNo> ReadAttachments(const FamilyFile& file, RecordRef record) {
    // The list has at least the fixed positions, even if the record holds fewer, because callers
    // skip that many without a check. Index 0 is position 1.
    std::vector<RecordNo> list(std::max(Rec_GetAttchCount(file, record), AttchFixedPositions));
    for (std::size_t i = 0; i < list.size(); ++i)
        list[i] = Rec_GetAttch(file, record, static_cast<int>(i) + 1);
    return list;
}

// 0 when the scrapbook has none like it.
RecordNo FindTwin(const FamilyFile& file, RecordNo attachment, std::span<const RecordNo> list) {
    for (const RecordNo other : list.subspan(AttchFixedPositions))
        if (other && Merge_SameAttachment(file, attachment, other)) return other;
    return 0;
}

// Whether all lines of the other that say something stand in the text, too, each as often and in the same
// order.
bool HasLinesOf(std::u16string_view text, std::u16string_view other) {
    const auto lines = [](std::u16string_view all) {
        std::vector<std::u16string_view> found;
        for (const auto part : std::views::split(all, u'\n')) {
            const std::u16string_view line(part.begin(), part.end());
            // In a blank line nothing is found, and npos + 1 wraps to 0: the line becomes empty
            // and is erased below.
            found.push_back(line.substr(0, line.find_last_not_of(u"\r ") + 1));
        }
        std::erase(found, u"");
        return found;
    };
    const std::vector<std::u16string_view> there = lines(text);
    auto at = there.begin();
    for (const std::u16string_view line : lines(other)) {
        // The search goes on behind the last match, which keeps order and number: A, B, A contains
        // A, A but neither B, B nor B, A, B.
        at = std::find(at, there.end(), line);
        if (at == there.end()) return false;
        ++at;
    }
    return true;
}

void SetOwner(FamilyFile& file, RecordNo attachment, RecordRef owner) {
    (owner.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(file, attachment, owner.number);
}

}  // namespace

void Merge_Fields(FamilyFile& file, RecordRef gone, RecordRef survivor, std::span<const FIELDCODE> taken) {
    const auto is_fact = [](FIELDCODE code) { return Fact_Number(code) != FactNone; };
    for (const FIELDCODE code : taken)
        if (!is_fact(code)) Merge_CopyField(file, gone, survivor, code);
    const bool automatic = gone.marriage ? Pref_IsAutoRefNumMrg(file) : Pref_IsAutoRefNumInd(file);
    if (const std::u16string number = Side_GetRefNum(file, gone);
        !automatic && !number.empty() && Side_GetRefNum(file, survivor).empty())
        Side_SetRefNum(file, survivor, number);

    // A fact that comes first would put its word in the place of one that stands alone.
    std::vector<std::pair<FIELDCODE, int>> words;
    // Read after the taken fields are copied and before facts are added, so that the words are
    // those of the survivor and not ones that a fact brings.
    for (const FIELDCODE code : kMarriageWords)
        if (const auto word = gone.marriage ? MrgWord_GetAlone(file, survivor.number, code) : std::nullopt)
            words.emplace_back(code, *word);
    ForEachOccurrence(
        file, gone, survivor, [&](FIELDCODE code, int k, const FactContent& content, int place) {
            // The place equals the count when no occurrence says the same; it is then the next
            // free one, and the fact is written there.
            if (place == Fact_Count(file, survivor, code)) {
                if (content.date != DateEmpty) Fact_SetDate(file, survivor, code, place, content.date);
                const FIELDCODE text = Field_FactPart(code, FactText);
                if (!content.text.empty())
                    Fact_SetLineText(file, survivor, code, place,
                                     code == IND_NAME
                                         ? content.text
                                         : Line_ReadMarked(file, Fact_GetLine(file, gone, code, k), text));
            }
            if (Cite_HasAny(file, gone, code, k) &&
                !Cite_Merge(file, gone, survivor, code, k, place, CmvSrc_IsSameMark))
                Error(ErrorListFull);
        });
    // Comes after the walk, which sees to it that the survivor has the other's first occurrence at
    // some place.
    for (const FIELDCODE code : taken)
        if (is_fact(code))
            Fact_MakeFirst(file, survivor, code,
                           FindOccurrence(file, survivor, code, Merge_ReadFact(file, gone, code, 0), 0));
    // If the survivor said only "Divorce" and got "Divorce, 1950", the word is the same and the
    // fact stays first. Had the fact brought another word, "Divorce" would come back and the fact
    // would move behind an empty first one.
    for (const auto& [code, word] : words) MrgWord_Set(file, survivor.number, code, word);
    Fact_Sort(file, survivor);
}

bool Merge_CitationsFit(const FamilyFile& file, RecordRef gone, RecordRef survivor) {
    bool fit = true;
    ForEachOccurrence(file, gone, survivor, [&](FIELDCODE code, int k, const FactContent&, int place) {
        fit = fit && Cite_CanMerge(file, gone, survivor, code, k, place, CmvSrc_IsSameMark);
    });
    return fit;
}

bool Merge_Notes(FamilyFile& file, RecordRef gone, RecordRef survivor, std::u16string_view head) {
    if (!Rec_HasNote(file, gone)) return false;
    if (!Rec_HasNote(file, survivor)) {
        // The note record itself changes hands. It leaves the one list before it enters the other,
        // so the record that goes no longer refers to it.
        const RecordNo note = Rec_GetAttch(file, gone, AttchNotePosition);
        Rec_SetAttch(file, gone, AttchNotePosition, 0);
        SetOwner(file, note, survivor);
        Rec_SetAttch(file, survivor, AttchNotePosition, note);
        return false;
    }
    const std::u16string own = Note_Get(file, survivor), other = Note_Get(file, gone);
    const std::u16string without_head = other.substr(other.starts_with(head) ? head.size() : 0);
    if (HasLinesOf(own, without_head)) return false;
    if (HasLinesOf(without_head, own)) {
        Note_Set(file, survivor, without_head);
        return false;
    }
    // What the same people brought before gives way to what has become of it.
    constexpr std::u16string_view gap = u"\r\n\r\n";
    // Looks for the earliest empty line from which on the survivor's text is contained in the
    // other's. With A, an empty line and B against B and C, the text is cut after A and the result
    // is A, B, C. Without such a part `end` is npos and the whole text stays.
    std::size_t end = own.find(gap);
    while (end != own.npos && !HasLinesOf(other, std::u16string_view(own).substr(end)))
        end = own.find(gap, end + gap.size());
    Note_Set(file, survivor, own.substr(0, end).append(gap) + other);
    return true;
}

bool Merge_SameAttachment(const FamilyFile& file, RecordNo a, RecordNo b) {
    const auto same = [&](auto read, auto... field) {
        return read(file, a, field...) == read(file, b, field...);
    };
    if (!same(Attch_GetType)) return false;
    const FILEID of_a = Attch_GetObj(file, a), of_b = Attch_GetObj(file, b);
    if (Attch_GetType(file, a) == AttchNote) return Note_ReadText(file, of_a) == Note_ReadText(file, of_b);
    for (const FIELDCODE field : {ATTCH_WIDTH, ATTCH_HEIGHT, ATTCH_CONTRAST})
        if (!same(Attch_GetNumber, field)) return false;
    for (const FIELDCODE field : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
        if (!same(Attch_GetText, field)) return false;
    // Contents are compared last, when all else is equal, and not at all for AttchNone.
    return same(Attch_GetObjType) && same(Attch_GetDate) &&
           (Attch_GetType(file, a) == AttchNone || ObjStore_SameContent(file, of_a, of_b));
}

int Merge_CountJoinedScrapbook(const FamilyFile& file, RecordRef gone, RecordRef survivor) {
    const std::vector<RecordNo> others = ReadAttachments(file, gone), own = ReadAttachments(file, survivor);
    // Uses the twin search of Merge_Scrapbooks. With 3 objects of its own and 4 others, 2 of them
    // with twins, the result is 3 + 2 = 5.
    return Rec_GetScrapbookCount(file, survivor) +
           static_cast<int>(std::count_if(others.begin() + AttchFixedPositions, others.end(),
                                          [&](RecordNo n) { return n && !FindTwin(file, n, own); }));
}

bool Merge_Scrapbooks(FamilyFile& file, RecordRef gone, RecordRef survivor) {
    if (!Rec_GetScrapbookCount(file, gone)) return Rec_GetScrapbookCount(file, survivor) > 0;
    const std::vector<RecordNo> others = ReadAttachments(file, gone), own = ReadAttachments(file, survivor);
    std::vector<RecordNo> joined = own, staying(AttchFixedPositions);
    // The note keeps its position with the record that goes, because Merge_Notes deals with it
    // separately; the other fixed positions are left 0.
    staying[AttchNotePosition - 1] = others[AttchNotePosition - 1];
    for (const RecordNo attachment : std::span(others).subspan(AttchFixedPositions)) {
        if (!attachment) continue;
        const RecordNo twin = FindTwin(file, attachment, own);
        (twin ? staying : joined).push_back(attachment);
        if (!twin) SetOwner(file, attachment, survivor);
        Book_FollowPicture(file, attachment, twin ? twin : attachment);
        // Index AttchNotePosition is the position after the note's, as indexes start at 0. The
        // survivor's preferred objects stay; an empty position takes the other's preferred object,
        // or its twin.
        for (int preferred = AttchNotePosition; preferred < AttchFixedPositions; ++preferred)
            if (!joined[preferred] && others[preferred] == attachment)
                joined[preferred] = twin ? twin : attachment;
    }
    Rec_SetAttchs(file, gone, staying);
    Rec_SetAttchs(file, survivor, joined);
    // Differing lengths count even if nothing moved: with 3 objects against 2 that both have
    // twins, the answer is true.
    return joined.size() != own.size() || others.size() != own.size();
}
