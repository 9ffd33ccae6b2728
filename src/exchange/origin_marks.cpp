/*
 * Marks copied people and their marriages with where they came from. The two public functions fill
 * a Marks value with what is wanted; Mark then walks over the people from `first` on and after
 * them over the marriages, and applies it to each. The source is made before the walk, so that one
 * source serves all its citations. Copying must be finished by then, since the walk takes the
 * tables as it finds them.
 */
#include "exchange/origin_marks.h"

#include <algorithm>
#include <array>
#include <optional>

#include "model/copy/copy_record.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/kin/family_links.h"
#include "model/people/attachment_list.h"
#include "model/people/individual_ids.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/dates/date_format.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/file/switches.h"
#include "storage/pages/undo.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"
#include "texts/exchange.h"
#include "texts/shared.h"

namespace {

constexpr std::size_t kLongestNote = 64001;
constexpr std::uint8_t kContributionId = 1;

// What Mark has to do. Without a citation, notes and marriages are left alone too; without
// `identify`, nobody gets an identifier.
struct Marks {
    int progress_text = 0;
    std::optional<Citation> citation = {};
    std::u16string note_head = {};
    bool cites_medical = false;
    std::function<void(RecordNo individual)> identify = {};
};

bool AddsSources() { return Db_IsSwitchedOn("CMVAddSources", true); }

std::u16string NoteHead(std::u16string_view text) { return u"[" + std::u16string(text) + u"]\r\n\r\n"; }

RecordNo NewSource(FamilyFile& file, const MasterSource& fields) {
    const RecordNo source = Cite_NewSource(file);
    Cite_WriteSource(file, source, fields);
    return source;
}

// What is private isn't vouched for.
bool DeservesCitation(const FactValue& value) { return !DateIsPrivate(value.date) && !Fact_IsEmpty(value); }

// Needs marks.citation to be set, which Mark sees to. Occurrences that are private, empty or a
// record of changes get no citation.
void MarkRecord(FamilyFile& file, RecordRef record, const Marks& marks) {
    for (const auto& [code, count] : Field_ListFacts(file, record))
        for (int k = 0; k < count; ++k)
            if (DeservesCitation(Fact_Get(file, record, code, k)) &&
                !Fact_IsRecordChange(file, record, code, k))
                Cite_Add(file, record, code, *marks.citation, k);
    // These two are asked for by name and cited only where the person has such a line.
    if (marks.cites_medical && !record.marriage)
        for (const FIELDCODE code : {IND_DEATH_CAUSE, IND_MEDICAL})
            if (Ind_GetFactLine(file, record.number, code)) Cite_Add(file, record, code, *marks.citation);
    // No note is created just to hold the head.
    if (!Rec_HasNote(file, record)) return;
    // The note's own end counts more than the head.
    if (const std::u16string note = marks.note_head + Note_Get(file, record); note.size() <= kLongestNote)
        Note_Set(file, record, note);
}

std::u16string Mark(FamilyFile& file, RecordNo first, const Marks& marks) {
    const WaitBoxScope progress(marks.progress_text);
    // Without a citation `records` is 0, so the second loop doesn't run and MarkRecord never meets
    // an unset one.
    const RecordNo people = Ind_GetTableSize(file), records = marks.citation ? Aux_GetCount(file) : 0;
    // With a table size of 120, first 100 and 50 records the total is 70: person 110 stands at 10,
    // record 10 at 70 - 50 + 10 = 30.
    const long long total = static_cast<long long>(people) - first + records;
    for (RecordNo n = std::max<RecordNo>(first, 1); n < people; ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        WaitBox(n - first, total);
        if (marks.identify) marks.identify(n);
        if (marks.citation) MarkRecord(file, IndRef(n), marks);
        Cache_CommitIfSpilled(file);
    }
    for (RecordNo n = 1; n < records; ++n) {
        // One new partner is enough: with first 100, a marriage of 40 and 105 is marked, one of 40
        // and 99 isn't.
        if (!Mrg_IsMrg(file, n) || std::max(Rec_GetHusband(file, n), Rec_GetWife(file, n)) < first) continue;
        WaitBox(total - records + n, total);
        MarkRecord(file, MrgRef(n), marks);
        Cache_CommitIfSpilled(file);
    }
    return marks.note_head;
}

Citation CitationOf(FamilyFile& file, const Contribution& contribution) {
    std::array<std::u16string, 7> fields;
    // Split at each tilde. Missing fields stay empty and what follows the seventh is dropped:
    // "A~~B" gives title A, no author and publication B.
    std::u16string_view rest = contribution.source.empty() ? contribution.submitter : contribution.source;
    for (std::u16string& field : fields) {
        field = rest.substr(0, rest.find(u'~'));
        // The last field has no tilde behind it, so one character more than its size would be too
        // many to remove.
        rest.remove_prefix(std::min(field.size() + 1, rest.size()));
    }
    const auto& [title, author, publication, medium, comments, page, text] = fields;
    if (contribution.source.empty()) return {0, text, page, title};
    const RecordNo source = NewSource(file, {title,
                                             author,
                                             publication,
                                             {},
                                             {},
                                             {},
                                             comments,
                                             medium.empty() ? String_Load(Text::Electronic) : medium});
    return {source, text, page, {}, !text.empty()};
}

}  // namespace

std::u16string Contrib_AddIdsAndSources(const FamilyFile* from, FamilyFile& file, RecordNo first,
                                        const Contribution& contribution) {
    Marks marks{Text::Marking};
    if (AddsSources()) {
        marks.citation = CitationOf(file, contribution);
        marks.note_head = NoteHead(contribution.submitter);
    }
    const MarkIndex origins = from ? MarkIndex(*from) : MarkIndex();
    // Counts the calls of `identify`, so Mark must make one for each person in use, in ascending
    // order. With first 100 and 102 unused, person 103 gets the third origin.
    RecordNo rank = 0;
    if (Db_IsSwitchedOn("CMVAddIds", true))
        marks.identify = [&](RecordNo n) {
            const long long origin = from ? origins.Nth(++rank) : n;
            IndId_Add(file, n, kContributionId,
                      ToUtf8(Text_Format(u"%04lu-%04lu-%08lu",
                                         {static_cast<long long>(contribution.first_number),
                                          static_cast<long long>(contribution.second_number), origin})));
        };
    return marks.citation || marks.identify ? Mark(file, first, marks) : u"";
}

std::u16string CmvSrc_AddSources(FamilyFile& file, RecordNo first, std::u16string_view title) {
    if (!AddsSources()) return {};
    const int format =
        DateBits::Brief | (DBPrefsGetDateFormat(&file) & DateBits::Order ? DateBits::DayFirst : 0);
    MasterSource source;
    source.title = title.substr(0, title.find(u'~'));
    source.medium = String_Load(Text::Other);
    // The text has to begin with these words, by which CmvSrc_IsSameMark knows such a citation.
    const Citation citation{NewSource(file, source),
                            String_Load(Text::DateOfImport) + DateToStringFormat(&file, DateSystem(), format),
                            {},
                            {},
                            true};
    return Mark(file, first, {Text::Citing, citation, NoteHead(title), true});
}

bool CmvSrc_IsSameMark(const Citation& a, const Citation& b) {
    const std::u16string words = String_Load(Text::DateOfImport);
    // What follows the words isn't compared, so different days still match; another page or
    // footnote doesn't.
    return a.source == b.source && a.page == b.page && a.footnote == b.footnote &&
           a.text.starts_with(words) && b.text.starts_with(words);
}
