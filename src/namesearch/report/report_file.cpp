/*
 * Finds and changes the hits of a report in memory. The entries are sorted by record number, and
 * each points to its pieces of two shared buffers: words_, with the hits and behind them their
 * extra values, and details_, with packed details. One person's details at a time are unpacked in
 * groups_; SelectDetail writes changed ones back before it moves on. Adding hits may leave the
 * words in another order than the entries, until Compact arranges them again. Changes other than
 * the user's own marks clear stored_, which says that the stream still has these hits.
 */
#include "namesearch/report/report_file.h"

#include <algorithm>
#include <utility>

#include "platform/base/dates/clock.h"
#include "search/index_codes.h"
#include "search/location/place_regions.h"
#include "storage/indexes/name_index.h"

namespace {

// A hit with an extra value takes two words, so a person can end up with 65534 at most.
constexpr std::uint32_t kMostWords = 65532;  // that a person may have before another hit is added

Bytes WordBytes(std::uint32_t word) {
    Bytes bytes;
    Bytes_Put32(bytes, word);
    return bytes;
}

// As it will be read again. A blank before the first name would end the group.
void MakeStorable(NsDetailEntry& entry, const NsSource& source) {
    // Control characters go first, and only then leading blanks: a tab, a blank and "Ann" become
    // "Ann", while the other order would leave the blank. A name of blanks alone becomes empty.
    for (std::string* name : {&entry.first_name, &entry.last_name})
        std::erase_if(*name, [](unsigned char c) { return c < ' '; });
    entry.first_name.erase(0, entry.first_name.find_first_not_of(' '));
    if (!source.Has(SourceHasDate) || entry.date > kNdxLastYearCode) entry.date = NsNoCode;
    if (!source.Has(SourceHasPlace) || entry.place > kRegionCount) entry.place = NsNoCode;
}

}  // namespace

int Ns_CertaintyLevel(float certainty) {
    // The stars are the number of limits reached, so these must rise. Score 10 is a certainty of
    // 3/7, about 0.43, which reaches three of them; score 0 is -1 and reaches none.
    constexpr float least[] = {-0.95f, 0.1f, 0.4f, 0.8f, 0.9f};
    return static_cast<int>(std::ranges::count_if(least, [&](float each) { return certainty >= each; }));
}

void NsFile::FinishSearch(NsMethod method, std::uint32_t seconds, std::uint32_t count,
                          std::uint32_t people_in_file) {
    header_.previous_built_time = std::exchange(header_.built_time, Clock_Now());
    // A search that took less than a second counts as one, so that 0 seconds stands only for a
    // count of 0.
    header_.method_seconds.at(method) = count ? std::max(seconds, 1u) : 0;
    header_.method_count.at(method) = count;
    header_.ind_count_at_build = people_in_file;
    // Once this is NsOnline it stays so. It must take over last_method before the next line
    // replaces that.
    if (header_.previous_method != NsOnline) header_.previous_method = header_.last_method;
    header_.last_method = method;
    report.NoteVersion();
    stored_ = false;
}

// ---- finding ----

std::size_t NsFile::LowerEntry(RecordNo individual) const {
    // The place of the person's entry or, if he has none, the one where it belongs; AddHit inserts
    // there.
    return std::ranges::lower_bound(entries_, individual, {}, &NsIndEntry::individual) - entries_.begin();
}

const NsIndEntry* NsFile::FindEntry(RecordNo individual) const {
    const std::size_t i = LowerEntry(individual);
    return i < entries_.size() && entries_[i].individual == individual ? &entries_[i] : nullptr;
}

std::size_t NsFile::EntryOfHit(NsHitNo hit) const {
    // One comparison for both ends: for a hit before the entry the unsigned difference wraps to a
    // huge number. With the first hit at 10 and four words, position 8 gives 4294967294, which
    // isn't below 4.
    const auto owns = [&](const NsIndEntry& entry) { return hit - entry.FirstHit() < entry.WordCount(); };
    if (last_entry_ < entries_.size() && owns(entries_[last_entry_])) return last_entry_;
    const auto before = [&](const NsIndEntry& entry) { return entry.FirstHit() + entry.WordCount() <= hit; };
    // Halving works only while positions rise with the entries; otherwise each entry is tried. A
    // position that nobody owns raises.
    const auto found =
        in_order_ ? std::ranges::partition_point(entries_, before) : std::ranges::find_if(entries_, owns);
    Ns_Require(found != entries_.end() && owns(*found));
    return last_entry_ = found - entries_.begin();
}

NsHitNo NsFile::NextHit(NsHitNo after) const {
    std::size_t i = 0;
    if (after != NoHit) {
        i = EntryOfHit(after);
        // Stops at the last hit, not the last word. With three hits from 10 and two extra values,
        // 12 is followed by the next person's first hit, since 13 and 14 are values.
        if (after + 1 < entries_[i].FirstHit() + entries_[i].HitCount()) return after + 1;
        ++i;
    }
    for (; i < entries_.size(); ++i)
        if (entries_[i].HitCount() > 0) return entries_[last_entry_ = i].FirstHit();
    return NoHit;
}

std::uint32_t NsFile::HitExtValue(NsHitNo hit) const {
    const NsIndEntry& entry = entries_[EntryOfHit(hit)];
    // The first ext_count hits have values, in the same order behind all the hits. With hits at 10
    // to 12 and two values, the value of hit 11 is word 14, and hit 12 has none.
    return hit - entry.FirstHit() < entry.ext_count ? Word(hit + entry.HitCount()) : 0;
}

// Among the entry's hits, which are in the order of sources and values.
std::uint32_t NsFile::LowerHit(const NsIndEntry& entry, int source, std::uint32_t ext_value) const {
    // Hits without a value compare as 0. As values belong to the first hits, sources that have
    // them must be numbered before those that don't.
    const auto key = [&](std::uint32_t n) {
        const NsHitNo hit = entry.FirstHit() + n;
        return std::pair(Hit(hit).Source(), n < entry.ext_count ? Word(hit + entry.HitCount()) : 0);
    };
    const auto numbers = std::views::iota(0u, entry.HitCount());
    return static_cast<std::uint32_t>(
        std::ranges::lower_bound(numbers, std::pair(source, ext_value), {}, key) - numbers.begin());
}

NsHitNo NsFile::FindHit(RecordNo individual, int source, std::optional<std::uint32_t> ext_value) const {
    const NsIndEntry* entry = FindEntry(individual);
    if (!entry) return NoHit;
    if (!report.Source(source).IsExtended()) ext_value.reset();
    // Without a value 0 is sought, the lowest there is, which leads to the first hit in that
    // source.
    const std::uint32_t n = LowerHit(*entry, source, ext_value.value_or(0));
    const NsHitNo hit = entry->FirstHit() + n;
    // The count is tested first: behind the last hit comes an extra value or another person's
    // word, which mustn't be read as a hit.
    if (n == entry->HitCount() || Hit(hit).Source() != source) return NoHit;
    return !ext_value || Word(hit + entry->HitCount()) == *ext_value ? hit : NoHit;
}

std::vector<std::uint32_t> NsFile::SortKeys(const FamilyFile& file) const {
    // One key for each word, so that positions serve as indexes; the keys of extra values stay 0.
    // Variant names are skipped, or a person would be numbered twice.
    std::vector<std::uint32_t> keys(words_.All().size() / 4);
    std::uint32_t ordinal = 0;
    for (std::uint32_t i = 0, count = NameNdx_GetCount(file); i < count; ++i) {
        const IndEntry name = NameNdx_GetAt(file, i);
        if (const NsIndEntry* entry = name.variant ? nullptr : FindEntry(name.individual))
            std::fill_n(keys.begin() + entry->FirstHit(), entry->HitCount(), ordinal++);
    }
    return keys;
}

// ---- changing ----

bool NsFile::SetBits(NsHitNo hit, std::uint32_t mask, std::uint32_t bits) {
    const std::uint32_t before = Word(hit), after = (before & ~mask) | (bits & mask);
    Store32(words_.At({4 * hit, 4}).data(), after);
    // Checked and marked are saved on their own by SaveFlags, so they leave the stream's hits
    // valid.
    if (mask != NsHit::kChecked && mask != NsHit::kMarked) stored_ = false;
    return after != before;
}

void NsFile::SetScore(NsHitNo hit, int score) {
    // Without the clamp the mask would turn a score that is out of range into a wrong one: -3
    // would be stored as 13.
    SetBits(hit, 15 << NsHit::kScoreShift, std::clamp(score, 0, NsHit::kBestScore) << NsHit::kScoreShift);
}

NsHitNo NsFile::AddHit(RecordNo individual, int source_number, std::uint32_t ext_value,
                       NsDetailEntry detail) {
    if (!individual || source_number < 1 || source_number > report.SourceCount()) return NoHit;
    const NsSource& source = report.Source(source_number);
    if (!source.IsExtended()) ext_value = 0;
    const NsHitNo known = FindHit(individual, source_number, ext_value);
    last_entry_ = LowerEntry(individual);
    if (!FindEntry(individual)) entries_.insert(entries_.begin() + last_entry_, {.individual = individual});
    in_order_ = stored_ = false;
    // Before the words change, because the unpacked groups are checked against the number of hits.
    SelectDetail(individual);

    NsIndEntry& entry = entries_[last_entry_];
    std::uint32_t n = LowerHit(entry, source_number, ext_value);
    if (known == NoHit || !source.Has(SourceUnique)) {
        // Reckons with the worst case, in which the person's words move to the end of the buffer
        // and grow by two; positions must stay below NoHit.
        const std::size_t end_after_moving = words_.All().size() / 4 + entry.WordCount() + 2;
        if (entry.WordCount() > kMostWords || end_after_moving >= NoHit) return NoHit;
        // Another hit with the same source and value goes behind the first of them.
        n += known != NoHit;
        words_.Insert(entry.words, 4 * n, WordBytes(source_number | NsHit::kNew));
        groups_.emplace(groups_.begin() + n);
        ++header_.word_count;
        if (source.IsExtended()) {
            // HitCount already includes the new hit here. With three hits, one value and n = 1,
            // the hit becomes word 1 and the value word 4 + 1 = 5, behind the older value.
            words_.Insert(entry.words, 4 * (entry.HitCount() + n), WordBytes(ext_value));
            ++entry.ext_count;
            ++header_.word_count;
            ++header_.ext_count;
        }
    }
    MakeStorable(detail, source);
    NsDetailGroup& group = groups_[n];
    // The entry is compared as cleaned by MakeStorable. An equal one, or one too many, is dropped,
    // yet the hit's position is still returned.
    if (group.size() < NsMostDetails && !std::ranges::count(group, detail))
        group.push_back(std::move(detail));
    groups_changed_ = true;
    return entry.FirstHit() + n;
}

void NsFile::SelectDetail(RecordNo individual) {
    if (individual == current_) return;
    if (std::exchange(groups_changed_, false)) {
        NsIndEntry& entry = entries_[LowerEntry(current_)];
        details_.Rewrite(entry.details, NsStream_WriteDetails(groups_, HitWords(entry), report));
    }
    // Nobody is selected until the reading has succeeded, so if it raises, the old groups aren't
    // taken for this person's.
    current_ = 0;
    const NsIndEntry* entry = FindEntry(individual);
    if (!entry) return;
    NsDetails details = NsStream_ReadDetails(details_.At(entry->details), HitWords(*entry), report);
    Ns_Require(!details.cut_short && (details.groups.empty() || details.groups.size() == entry->HitCount()));
    groups_ = std::move(details.groups);
    // No groups at all are allowed and become an empty one for each hit, so that hits and groups
    // share their numbers.
    groups_.resize(entry->HitCount());
    current_ = individual;
}

const NsDetailGroup& NsFile::HitDetails(NsHitNo hit) {
    const NsIndEntry& entry = entries_[EntryOfHit(hit)];
    SelectDetail(entry.individual);
    return groups_.at(hit - entry.FirstHit());
}

void NsFile::RemoveDetail(NsHitNo hit, std::size_t number) {
    // HitDetails also selects the person, so groups_ below is his.
    if (number >= HitDetails(hit).size()) return;
    NsIndEntry& entry = entries_[EntryOfHit(hit)];
    const std::uint32_t n = hit - entry.FirstHit();
    groups_[n].erase(groups_[n].begin() + number);
    groups_changed_ = true;
    stored_ = false;
    if (!groups_[n].empty()) return;
    groups_.erase(groups_.begin() + n);
    if (n < entry.ext_count) {
        // The value goes before its hit, while the counts still fit. With three hits, two values
        // and n = 1 it is word 4; erasing the hit first would move it to 3.
        words_.Erase(entry.words, 4 * (entry.HitCount() + n), 4);
        --entry.ext_count;
        --header_.word_count;
        --header_.ext_count;
    }
    words_.Erase(entry.words, 4 * n, 4);
    --header_.word_count;
}

int NsFile::RemoveIndividual(RecordNo individual) {
    if (!FindEntry(individual)) return 0;
    // Writes back what is pending; otherwise a later change of person would put details into the
    // emptied entry.
    SelectDetail(0);
    NsIndEntry& entry = entries_[LowerEntry(individual)];
    const int hits = static_cast<int>(entry.HitCount());
    header_.word_count -= entry.WordCount();
    header_.ext_count -= entry.ext_count;
    // The entry itself stays, without words, so the places of the others don't shift.
    entry.words.length = entry.details.length = entry.ext_count = 0;
    stored_ = stored_ && hits == 0;
    return hits;
}

void NsFile::MergeSources(const NsReport& list) {
    // Pending details must be packed with the sources as they still are, before Merge changes
    // them.
    SelectDetail(0);
    std::vector<bool> has_hits(report.sources.size() + 1);
    for (NsHitNo hit = NextHit(NoHit); hit != NoHit; hit = NextHit(hit)) has_hits[Hit(hit).Source()] = true;
    // The return type is spelled out because a vector<bool> hands out a proxy object, not a bool.
    RemapSources(report.Merge(list, [&](int source) -> bool { return has_hits[source]; }));
    stored_ = false;
}

void NsFile::RemapSources(std::span<const int> old_to_new) {
    // Only the numbers change, not the order of the words. LowerHit needs each person's hits
    // sorted by source, so the new numbers must keep the old order.
    for (NsHitNo hit = NextHit(NoHit); hit != NoHit; hit = NextHit(hit))
        SetBits(hit, NsHit::kSourceMask, old_to_new[Hit(hit).Source()]);
}

void NsFile::Compact() {
    // Changed details have to be in the buffer before it is compacted. Hit positions taken earlier
    // no longer hold afterwards.
    SelectDetail(0);
    words_.Compact(entries_, &NsIndEntry::words);
    details_.Compact(entries_, &NsIndEntry::details);
    in_order_ = true;
}
