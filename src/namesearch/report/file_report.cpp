/*
 * Answers questions about a file's report without a window for it, and keeps the report in step
 * with the people in the file. What it knows is held per open file in ReportOfFile: star levels,
 * built at the first question and dropped after undo and redo, and the free numbers that are
 * settled. Deletions reach the stream at commit, when NsFile_AppendDeleted adds numbers that have
 * become free. NsFile_Startup must have run, as it enters these functions as hooks and listener.
 */
#include "namesearch/report/file_report.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "model/journal/journal.h"
#include "model/people/deletion.h"
#include "namesearch/report/report_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/check/check_context.h"
#include "storage/file/file_hooks.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/namesearch.h"

namespace {

using BestLevels = std::array<std::uint8_t, NsNewHits + 1>;  // by NsHitClass

// An empty optional means "not worked out yet", which differs from an empty map or set: that one
// is an answer and isn't worked out again.
struct ReportOfFile {
    std::optional<std::unordered_map<RecordNo, BestLevels>> status;
    // Free record numbers that needn't be listed as deleted: they are, or they have no hits.
    std::optional<std::unordered_set<RecordNo>> settled;
    int revision = 0;
};
// Gives changeable state even for a const file, so that mere questions can fill the cache.
ReportOfFile& StateOf(const FamilyFile& file) { return File_State<ReportOfFile>(file); }

// The free list, and those who are on their way there.
std::vector<RecordNo> FreeNumbers(const FamilyFile& file) {
    std::vector<RecordNo> numbers = Ind_GetReleased(file);
    const RecordNo size = Ind_GetTableSize(file);
    // Follows the chain through the free records. The conditions end it at a number outside the
    // table, at a record in use, and, should a damaged chain run in a circle, once there are as
    // many numbers as the table has places.
    for (RecordNo n = file.header.Get32(HdrIndFreeList);
         n && n < size && !Ind_IsInUse(file, n) && numbers.size() < size;
         n = Load32(Ind_Get(file, n) + IndNextFreeOffset))
        numbers.push_back(n);
    return numbers;
}

void BuildStatusCache(const FamilyFile& file) {
    // Put in place before the reading, so that after a failure the map exists and the damaged
    // report isn't loaded again at each question.
    auto& status = StateOf(file).status.emplace();
    Error_Try([&] {
        const NsFile report = NsFile::Load(file);
        if (report.State() == NsReportState::Old) return;
        for (NsHitNo n = report.NextHit(NoHit); n != NoHit; n = report.NextHit(n)) {
            const NsHit hit = report.Hit(n);
            // Checked goes before new: a hit with both marks counts among the done ones. For each
            // class just the best level is kept, so hits of 2 and 4 stars leave a 4.
            std::uint8_t& best = status[report.HitIndividual(n)][hit.IsChecked() ? NsDoneHits
                                                                 : hit.IsNew()   ? NsNewHits
                                                                                 : NsOldHits];
            best = std::max(best, static_cast<std::uint8_t>(Ns_HitLevel(hit)));
        }
    });
}

void NsFile_ClearIndStatus(FamilyFile& file, RecordRef gone) {
    // A marriage's number may equal that of a person who is still there, so marriages are passed
    // over.
    if (auto& status = StateOf(file).status; status && !gone.marriage) status->erase(gone.number);
}

// A deleted person's number goes to somebody else, who must not get his hits. Rewriting the report at each
// commit would be slow, so the number is only noted behind it.
void NsFile_AppendDeleted(FamilyFile& file) {
    const UndoState state = Cache_GetUndoState(file);
    if ((state != UndoChanged && state != UndoRedone) || !NsStream_Exists(file)) return;
    std::vector<RecordNo> numbers = FreeNumbers(file);
    auto& settled = StateOf(file).settled;
    // Without settled numbers yet, all the free ones go on to be compared with the stream's list
    // below.
    if (settled) std::erase_if(numbers, [&](RecordNo n) { return settled->contains(n); });
    if (numbers.empty()) return;

    std::uint64_t end = 0;
    std::vector<RecordNo> listed;
    // A report that can't be read mustn't keep the user's work from being saved.
    if (!Error_Try([&] {
            // The tail is read from one byte before the list, to tell an empty list from a stream
            // that is too short. With the list at 500 the reading starts at 499: one byte back
            // means nobody is listed, no bytes mean damage.
            const std::uint64_t offset = NsHeader_Read(*NsStream_Read(file, 0, NsHeaderSize)).DeletedOffset();
            const Bytes tail = *NsStream_Read(file, std::max<std::uint64_t>(offset, 1) - 1);
            Ns_Require(!tail.empty());  // the stream reaches that far
            listed = NsStream_ReadDeleted(ByteSpan(tail).subspan(1));
            // Right behind the numbers that were read: a list at 500 with three of them ends at
            // 512.
            end = offset + 4 * listed.size();
        }))
        return;
    if (!settled) settled.emplace(listed.begin(), listed.end());
    Bytes more;
    // With 5 and 9 free and 5 listed already, only 9 is added.
    for (const RecordNo n : numbers)
        if (!settled->contains(n)) Bytes_Put32(more, n);
    if (!more.empty()) NsStream_Write(file, end, more, true);
    // Noted only after the write. If that raises, the numbers are still unsettled and come up
    // again at the next commit.
    settled->insert(numbers.begin(), numbers.end());
}

// A report that can't be read can't get the copy's numbers. It needn't end the copy, which may be the repair.
void NsView_CopyReport(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
    if (!copied.research) return;
    NsFile report;
    int question = 0;
    try {
        const ErrorQuiet quiet;
        report = NsFile::Load(source);
    } catch (const ProgramError& error) {
        // Cancelling ends the whole copy; other errors only lead to a question about leaving the
        // report out.
        if (error.code() == ErrorCancelled) throw;
        question = error.code() == ErrorNewerReport ? Text::IsNewer : Text::IsDamaged;
    }
    if (question) return Journal_ConfirmLeavingOut(question);
    // CopyTo uses up the report, hence the move; it is a local one that nobody needs afterwards.
    std::move(report).CopyTo(target, copied.individuals);
}

}  // namespace

bool NsFile_HasReport(const FamilyFile& file) {
    const std::optional<Bytes> header = NsStream_Read(file, 0, NsHeaderSize);
    // Without a stream a default header is judged by the same rule, so there is no separate case
    // for it.
    const NsReportState state = NameSrch_ReportState(header ? NsHeader_Read(*header) : NsFileHeader());
    return state == NsReportState::Finished || state == NsReportState::DiscsPending;
}

void NsReport_Reset(FamilyFile& file) {
    Db_DestroyElement(file, NsStreamName);
    // Status and settled numbers are left out and so become empty. The revision goes on from the
    // old count instead of starting at 0, so a remembered revision can't match by chance.
    StateOf(file) = {.revision = NsFile_GetRevision(file) + 1};
    Cache_MarkChanged(file);
    Undo_BeginAction(file, 0);
}

int NsFile_LeastStars() {
    constexpr int usual_stars = 4;
    // At least 1, whatever the settings say. Classes in which a person has no hits stand at level
    // 0, so a limit of 0 would report new hits for somebody who has only done ones.
    return std::max(1, Ini_GetInt(Label(Name::WindowSection), Label(Name::LeastStarsKey), usual_stars));
}

NsHitClass NsFile_IndHitLevel(const FamilyFile& file, RecordNo individual) {
    if (!individual) return NsNoHits;
    if (!StateOf(file).status) BuildStatusCache(file);
    const auto& status = *StateOf(file).status;
    const auto found = status.find(individual);
    if (found == status.end()) return NsNoHits;
    const int least = NsFile_LeastStars();
    // From the most urgent down. With a limit of 4, a new hit of 3 stars and an old one of 4 give
    // NsOldHits.
    for (const NsHitClass kind : {NsNewHits, NsOldHits, NsDoneHits})
        if (found->second[kind] >= least) return kind;
    return NsNoHits;
}

void NsFile_FreeCache(const FamilyFile& file) { StateOf(file).status.reset(); }

int NsFile_GetRevision(const FamilyFile& file) { return StateOf(file).revision; }

void NsFile_NoteRewritten(const FamilyFile& file, std::span<const NsIndEntry> entries) {
    const std::vector<RecordNo> numbers = FreeNumbers(file);
    // Free numbers without hits are settled, as there is nothing to inherit. Those that still have
    // words are taken out again, so the next commit lists them: with 5 and 9 free and hits under
    // 9, only 5 stays.
    auto& settled = StateOf(file).settled.emplace(numbers.begin(), numbers.end());
    for (const NsIndEntry& entry : entries)
        if (entry.WordCount() > 0) settled.erase(entry.individual);
    ++StateOf(file).revision;
}

void NsFile_Startup() {
    constexpr auto forget = [](FamilyFile& file) { NsFile_FreeCache(file); };  // a deleted person may be back
    File_SetHooks(
        FileModule::NameSearch,
        {.commit = NsFile_AppendDeleted, .undo = forget, .redo = forget, .copy = NsView_CopyReport});
    Rec_AddDeletionListener(NsFile_ClearIndStatus);
    Check_SetPass(CheckPass::NameSearch, NsFile_Check);
}
