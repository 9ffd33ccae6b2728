/*
 * Lays out a merge as a flat list of table rows and answers what the cells and the detail lines
 * say. The constructor walks the job's pair lists once, sources before people, and each list
 * passes through AddSection, which writes a heading and then at least one row for each pair in
 * use. What these rows tell hangs on the detail bits of the section, to which a row keeps a
 * pointer. Cell and Details start from the row's record numbers and read names and values from the
 * file when asked, so the job must outlive the report.
 */
#include "exchange/merge/report/report_rows.h"

#include <algorithm>
#include <utility>

#include "exchange/merge/dialogs/merge_sheet.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/names/record_names.h"
#include "model/sources/sources.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/file/switches.h"
#include "storage/indexes/name_index.h"
#include "texts/exchange.h"
#include "texts/labels.h"

struct MergeReport::Section {
    int heading = 0;  // its first line; the others follow up to an empty text
    int remark = 0;
    unsigned details = 0;
};

namespace {

// What a section tells about each pair.
enum Details : unsigned {
    // Fields and Relatives make AddPair list what differs, one finding to a row; Outcome adds what
    // happened in the merge; OfSources means that the record numbers are those of sources, not of
    // people.
    Fields = 1,
    Relatives = 2,
    Outcome = 4,
    OfSources = 8,
    ShowsValues = 16,  // of the selected row
};

using Section = MergeReport::Section;
// clang-format off
constexpr Section
    kIntroduction     {Text::ComparisonHeading},
    kCandidates       {Text::PeopleToAsk,               0,                     Fields | Relatives | ShowsValues},
    kSure             {Text::SamePeople,                Text::WillBeMerged},
    kNewPeople        {Text::NewPeople,                 Text::AddedPerson},
    kOldPeople        {Text::OwnPeople,                 Text::OnlyInYourFile},
    kOverlaps         {Text::PeopleWithSeveralMatches,  Text::CouldBeSame,     ShowsValues},
    kWeak             {Text::AlikeInTooLittle,          0,                     Fields | Relatives | ShowsValues},
    kConflicts        {Text::RelativesDontFit,          0,                     Relatives | ShowsValues},
    kMergedByUser     {Text::PeopleYouMerged,           Text::MergedByYou},
    kMergedSure       {Text::PeopleMergedUnasked,       Text::MergedByProgram},
    kKeptApart        {Text::PeopleKeptApart,           Text::KeptApart},
    kLookAtByUser     {Text::LookAtPeopleYouMerged,     Text::MergedByYou,     Outcome},
    kLookAtSure       {Text::LookAtPeopleMergedUnasked, Text::MergedByProgram, Outcome},
    kSourcesDiffering {Text::SourcesToAsk,              0,                     OfSources | Fields | ShowsValues},
    kSourcesIdentical {Text::SameSources,               Text::WillBeMerged,    OfSources},
    kNewSources       {Text::NewSources,                Text::AddedSource,     OfSources},
    kOldSources       {Text::OwnSources,                Text::OnlyInYourFile,  OfSources},
    kSourceGroups     {Text::SourcesWithOneTitle,       Text::CouldBeSame,     OfSources | ShowsValues},
    kSourcesByUser    {Text::SourcesYouMerged,          Text::MergedByYou,     OfSources},
    kSourcesSure      {Text::SourcesMergedUnasked,      Text::MergedByProgram, OfSources},
    kSourcesApart     {Text::SourcesKeptApart,          Text::KeptApart,       OfSources};
// clang-format on

constexpr unsigned kWorthALook = PairNotesJoined | PairScrapbooksDiffered | PairParentDropped;

template <class Test>
PairList Those(const PairList& pairs, Test test) {
    // A copy, so that the job's list stays as it is; entries out of use are dropped here.
    PairList those;
    std::ranges::copy_if(pairs, std::back_inserter(those),
                         [&](const PairEntry& pair) { return pair.InUse() && test(pair); });
    return those;
}
// Compares all the flags at once: a pair with both PairMerged and PairNotesJoined doesn't count as
// PairMerged here. WorthALook finds it instead, so such a pair of people is in one of the two
// lists and not in both.
PairList WithFlags(const PairList& pairs, unsigned flags) {
    return Those(pairs, [flags](const PairEntry& pair) { return pair.flags == flags; });
}
PairList WorthALook(const PairList& pairs) {
    return Those(pairs, [](const PairEntry& pair) { return pair.flags & kWorthALook; });
}
void MarkMembers(MarkSet& marks, const PairList& pairs) {
    for (const PairEntry& pair : pairs)
        if (pair.InUse())
            for (const RecordNo member : {pair.first, pair.second}) marks.Set(member, true);
}

// The texts of the check codes lie in one unbroken run that ends just before NotesJoined.
bool IsCheckText(int text) { return text >= Text::OfCheckCodes && text < Text::NotesJoined; }

}  // namespace

MergeReport::MergeReport(MergeJob& job, bool after_merge)
    : job_(job), after_merge_(after_merge), detailed_(Db_IsSwitchedOn(Label(Name::DetailKey), true)) {
    if (job.appends) AddHeading(kIntroduction);
    AddSources();
    AddPeople();
}

// A heading with the texts n and n + 1 gives a blank row, the two lines and another blank row.
// These rows keep record number 0, by which IsHeading knows them.
void MergeReport::AddHeading(const Section& section) {
    // After the introduction the last row is blank already, so no second one is added.
    if (!rows_.empty() && rows_.back().section) rows_.emplace_back();
    for (int text = section.heading; !String_Load(text).empty(); ++text)
        rows_.push_back({&section, 0, 0, text});
    rows_.emplace_back();
}

void MergeReport::AddSection(const Section& section, const PairList& pairs) {
    bool begun = false;
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        if (!pairs[i].InUse()) continue;
        WaitBox_CheckAbort();
        // The exchange returns the old value, so the heading comes once, before the first pair in
        // use; a list without such a pair leaves no trace.
        if (!std::exchange(begun, true)) AddHeading(section);
        AddPair(section, pairs[i]);
    }
}

void MergeReport::AddPair(const Section& section, const PairEntry& pair) {
    const std::size_t before = rows_.size();
    const auto add = [&](int text, Difference difference = {}) {
        rows_.push_back({&section, pair.first, pair.second, text, difference});
    };
    const FamilyFile& file = job_.file;
    if (section.details & Fields)
        for (const Difference& difference :
             section.details& OfSources
                 ? MergeSrc_ListDifferences(file, pair.second, pair.first)
                 : Merge_Differences(file, IndRef(pair.second), IndRef(pair.first)).list)
            add(0, difference);
    if (section.details & Relatives) {
        Matcher& matcher = *job_.matcher;
        // The texts stand in the order of the codes: the code two after ChildCountsDiffer gives
        // OfCheckCodes + 2. ValueOf reckons back the same way.
        for (const CheckCode code : matcher.Merge_ExplainPair(pair.second, pair.first))
            add(Text::OfCheckCodes + code - ChildCountsDiffer);
        // Finding nothing can also mean that there was too little to compare. This remark counts
        // as a row and so keeps the pair from being called free of differences.
        if (rows_.size() == before && (section.details & Fields) &&
            (matcher.Merge_LacksMatchData(pair.first) || matcher.Merge_LacksMatchData(pair.second)))
            add(Text::TooLittleToCompare);
        if (rows_.size() == before && after_merge_) {
            add(Text::NoDifferences);
            has_equal_pair_ = true;
        }
    }
    // A pair needs at least one row. With text 0 and no field, the Remark column falls back on the
    // section's remark.
    if (rows_.size() == before) add(0);
    if (!(section.details & Outcome)) return;
    // These follow the row with the section's remark, so a pair whose notes were joined takes two
    // rows.
    if (pair.flags & PairNotesJoined) add(Text::NotesJoined);
    if (pair.flags & PairScrapbooksDiffered) add(Text::ScrapbooksJoined);
    if (pair.flags & PairParentDropped) add(Text::ParentDropped);
}

void MergeReport::AddSources() {
    const SourcePairs& pairs = job_.sources;
    if (!after_merge_) AddSection(kSourcesDiffering, pairs.differing);
    if (job_.appends) {
        MarkSet paired;
        for (const PairList* list :
             {&pairs.differing, &pairs.identical, &pairs.group_heads, &pairs.group_rest})
            MarkMembers(paired, *list);
        PairList earlier, appended;
        // A source without a partner is listed as a pair with itself. The binary search needs
        // old_sources in ascending order.
        for (const RecordNo source : Cite_ListSources(job_.file))
            if (!paired.Has(source))
                (std::ranges::binary_search(job_.old_sources, source) ? earlier : appended)
                    .push_back({source, source});
        AddSection(kNewSources, appended);
        AddSection(kOldSources, earlier);
    }
    AddSection(after_merge_ ? kSourcesSure : kSourcesIdentical, pairs.identical);
    if (after_merge_) AddSection(kSourcesByUser, WithFlags(pairs.differing, PairMerged));
    if (detailed_) AddSection(kSourceGroups, pairs.group_heads);
    if (after_merge_) AddSection(kSourcesApart, WithFlags(pairs.differing, PairKeptApart));
}

void MergeReport::AddPeople() {
    PairList candidates = job_.people.candidates, sure = job_.people.sure;
    MarkSet orphaned, offered;
    for (const RecordMerger::DroppedTie& tie : job_.merger.ListDroppedTies()) orphaned.Set(tie.child, true);
    for (PairList* list : {&candidates, &sure}) {
        MarkMembers(offered, *list);
        // Must come before WithFlags and WorthALook: the added flag moves a pair from the plain
        // list of merged people to the one to look at. Only the local copies are changed.
        for (PairEntry& pair : *list)
            if ((pair.flags & PairMerged) && orphaned.Has(pair.first)) pair.flags |= PairParentDropped;
    }
    // Who has a better pair isn't listed with the lesser ones.
    const auto lesser = [&](const PairList& pairs) {
        return Those(pairs, [&](const PairEntry& pair) {
            // Both must be free: if 5 is in a sure pair, the overlap of 5 and 9 is dropped
            // although 9 has nothing better.
            return !offered.Has(pair.first) && !offered.Has(pair.second);
        });
    };
    // Needed even when detailed_ is off, since people in these pairs mustn't be listed as new or
    // own people without a match.
    const PairList overlaps = lesser(job_.people.overlaps), weak = lesser(job_.people.weak),
                   conflicts = lesser(job_.people.conflicts);

    if (!after_merge_) AddSection(kCandidates, candidates);
    if (job_.appends) {
        MarkSet paired = offered;
        for (const PairList* list : {&overlaps, &weak, &conflicts}) MarkMembers(paired, *list);
        PairList earlier, appended;
        // With first_appended at 501, person 500 is one of the earlier and 501 one of the
        // appended. Entries for name variants are skipped, or somebody could be listed twice.
        for (std::uint32_t position = 0, count = NameNdx_GetCount(job_.file); position < count; ++position)
            if (const auto [n, variant] = NameNdx_GetAt(job_.file, position); !variant && !paired.Has(n))
                (n < job_.first_appended ? earlier : appended).push_back({n, n});
        AddSection(kNewPeople, appended);
        AddSection(kOldPeople, earlier);
    }
    if (after_merge_) {
        AddSection(kMergedSure, WithFlags(sure, PairMerged));
        AddSection(kLookAtSure, WorthALook(sure));
        AddSection(kMergedByUser, WithFlags(candidates, PairMerged));
        AddSection(kLookAtByUser, WorthALook(candidates));
    } else {
        AddSection(kSure, sure);
    }
    if (detailed_) {
        AddSection(kOverlaps, overlaps);
        AddSection(kWeak, weak);
        AddSection(kConflicts, conflicts);
    }
    if (after_merge_) AddSection(kKeptApart, WithFlags(candidates, PairKeptApart));
}

bool MergeReport::IsSource(std::size_t row) const {
    return !IsHeading(row) && (rows_[row].section->details & OfSources);
}

std::u16string MergeReport::Cell(std::size_t index, int column) const {
    const Row& row = rows_[index];
    const FamilyFile& file = job_.file;
    if (IsHeading(index)) return column == Name && row.text ? String_Load(row.text) : u"";
    // The row's own text goes before the section's remark, and only without either is the field
    // named.
    if (column == Remark) {
        if (const int text = row.text ? row.text : row.section->remark) return String_Load(text);
        // Occurrence 0 is passed on as 0 but 1 as 2, so the second of several gets number 2.
        const auto [field, occurrence] = row.difference;
        return field ? MergeDlg_Caption(file, field, occurrence ? occurrence + 1 : 0) : u"";
    }
    // Later rows of the same pair show just their remark, which is why Remark is dealt with above.
    if (index && rows_[index - 1].first == row.first && rows_[index - 1].second == row.second) return {};
    if (IsSource(index)) return column == Name ? Cite_GetSourceTitle(file, row.first) : u"";
    // After a merge the second record may have given way to another, so name and birth are read
    // from its survivor.
    const RecordNo shown = job_.merger.SurvivorOf(row.second);
    return column == Name ? Rec_IndName(file, shown, NameFull)
                          : Rec_GetFieldText(file, IndRef(shown), IND_DATE_0);
}

std::u16string MergeReport::ValueOf(const Row& row, bool of_second) const {
    const FamilyFile& file = job_.file;
    const RecordNo record = of_second ? row.second : row.first;
    const FIELDCODE field = row.difference.field;
    const auto labelled = [&](FIELDCODE code, const std::u16string& value) {
        return Field_GetCaption(&file, code, Caption::Heading, 0, {.colon = true}) + u' ' + value;
    };
    if (row.section->details & OfSources)
        return labelled(field ? field : SRC_TITLE,
                        Cite_GetSourceField(file, record, field ? field : SRC_TITLE));
    if (IsCheckText(row.text)) {
        const auto code = static_cast<CheckCode>(row.text - Text::OfCheckCodes + ChildCountsDiffer);
        // The second record is passed first, as in AddPair, so of_a belongs to it.
        const auto [of_a, of_b] = job_.matcher->Merge_FindRelativeForCode(row.second, row.first, code);
        const RecordNo relative = of_second ? of_a : of_b;
        // For these codes the relative is a family, to be named as a couple; for the others it is
        // a person.
        const bool is_family = code == ParentCountsDiffer || code == ParentsExclude ||
                               code == ParentagesDiffer || code == ParentsNotExact;
        return String_Load(row.text) + u' ' +
               (!relative   ? u""
                : is_family ? Rec_CoupleName(file, relative, 0, {})
                            : Rec_IndName(file, relative, NameFull));
    }
    // An overlap, for one, has no field, so the names themselves are set side by side.
    if (!field) return labelled(IND_NAME, Rec_IndName(file, record, NameFull));
    if (Fact_Number(field) == FactNone)
        return labelled(field, MergeDlg_FieldText(file, IndRef(record), row.difference));
    const FactContent content = Merge_ReadFact(file, IndRef(record), field, row.difference.occurrence);
    if (field == IND_NAME) return labelled(field, content.text);
    return labelled(field, DateToString(&file, content.date)) + u", " +
           labelled(Field_FactPart(field, FactText), content.text);
}

std::array<std::u16string, 2> MergeReport::Details(std::size_t index) const {
    if (IsHeading(index)) return {};
    const Row& row = rows_[index];
    // The second record fills the first line, and the labels are chosen to match.
    std::array lines{String_Load(IsSource(index) ? Text::SecondSource : Text::SecondPerson),
                     String_Load(IsSource(index) ? Text::FirstSource : Text::FirstPerson)};
    if ((row.section->details & ShowsValues) && row.text != Text::TooLittleToCompare) {
        lines[0] += ValueOf(row, true);
        lines[1] += ValueOf(row, false);
    }
    return lines;
}
