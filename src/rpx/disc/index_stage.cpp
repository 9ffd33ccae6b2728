/*
 * Makes the index of a CD from the tree info records: it drops trees that can't go, orders the
 * others by title, packs them, writes the lists and the index text, and at last renames the
 * containers by place. The steps share `trees_`: LoadTrees fills it, SortTrees gives the places,
 * and packing and listing rely on both. The naming list divides the work: once it exists the lists
 * are complete, and a run goes on to the renaming with the order taken from that list instead of
 * `trees_`.
 */
#include "rpx/disc/index_stage.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <unordered_map>
#include <unordered_set>

#include "platform/base/dates/clock.h"
#include "platform/base/files/files.h"
#include "platform/base/text/locale.h"
#include "rpx/disc/container.h"
#include "rpx/disc/index_entry.h"
#include "rpx/disc/listings.h"
#include "rpx/disc/stage_log.h"
#include "rpx/submission/sequence.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// The values go on from ReadingTrees one by one, so the texts must stand in this order in RpxName
// too.
enum StepText { Reading = RpxName::ReadingTrees, Sorting, Packing, Naming, Listing, Indexing, Done };
// A place has the lower 16 bits of the tree key, with the CD's number above it.
constexpr std::size_t MostTrees = 0xFFFF;

int CompareTitles(const RpxTreeInfo& a, const RpxTreeInfo& b) {
    return Locale_StringCompare(ToUtf16(a.title), ToUtf16(b.title), IgnoreNothing);
}

class Indexer {
  public:
    // The CD's work folder, then those of the other two versions.
    Indexer(RpxRun& run, int cd, std::array<std::string, 3> folders, const std::string& book_folder,
            RpxStageLog& log)
        : run_(run),
          cd_(cd),
          folders_(std::move(folders)),
          log_(log),
          tree_list_(Path(RpxCdFile::TreeList), RPX_TREE_INFO_WRITE, RPX_TREE_INFO_CORRUPT),
          book_list_(RpxCd_Path(book_folder, RpxCdFile::BookList, cd), RPX_BOOKS_INFO_WRITE,
                     RPX_BOOKS_INFO_CORRUPT),
          index_(Path(RpxCdFile::IndexText), RPX_INDIV_INFO_WRITE, RPX_INDIV_INFO_CORRUPT),
          database_(Path(RpxCdFile::TreeDatabase), RPX_TREE_DB_WRITE, RPX_TREE_DB_CORRUPT),
          file_list_(Path(RpxCdFile::FileList), RPX_TREE_DB_WRITE, RPX_TREE_DB_CORRUPT) {}

    // Once the containers have their names no second run can mend the lists, so they come last. That needs no
    // room on the disk, nothing stops it, and a run that was killed then is gone on with.
    void Run() {
        if (!File_Exists(Path(RpxCdFile::NamingList)))
            MakeLists();
        else
            Step(Reading, RPX_TREE_INDEXING, &Indexer::NoteWhatCameTooLate);
        Step(Naming, RPX_TREE_COMPRESSION, &Indexer::RenameTrees);
        Show(Done);
    }

  private:
    void MakeLists() {
        // This goes before the first CreateAnew, so a refused run leaves the earlier lists as they
        // are.
        RefuseSecondRun();
        tree_list_.CreateAnew(run_.op, RpxName::AnewList);
        book_list_.CreateAnew(run_.op, RpxName::AnewBooks);
        index_.CreateAnew(run_.op, RpxName::AnewIndividuals);
        database_.CreateAnewOrKeep(run_.op, RpxName::KeepDatabase);
        file_list_.CreateAnewOrKeep(run_.op, RpxName::AnewList);
        Step(Reading, RPX_TREE_INDEXING, &Indexer::LoadTrees);
        Step(Sorting, RPX_TREE_INDEXING, &Indexer::SortTrees);
        if (!run_.switches.no_pack) Step(Packing, RPX_TREE_COMPRESSION, &Indexer::CompressTrees);
        WriteOrCutBack();
    }

    static std::string Family(const std::string& folder, const RpxTreeInfo& info) {
        return Rpx_NumberedPath(folder, info.sequence, Rpx_FamilyExtension());
    }
    std::string Path(RpxCdFile file) const { return RpxCd_Path(folders_[0], file, cd_); }

    void Show(StepText step) {
        run_.op.ShowStatus(RpxIndexStep, {Rpx_Text(step)});
        run_.op.ShowStatus(RpxIndexCount, {});
    }

    void Step(StepText step, int fallback, void (Indexer::*work)()) {
        if (step != Naming) run_.op.CheckStop();
        Show(step);
        Rpx_Guard(fallback, "", [&] { (this->*work)(); });
    }

    // Those two may hold the rows of other runs, which a second try would follow.
    void WriteOrCutBack() {
        // The lengths are taken before the first row is added, so cutting back removes the rows of
        // this run alone. The other three lists need no such care, since MakeLists creates them
        // anew.
        const std::pair<RpxAppendFile*, std::int64_t> before[] = {{&database_, database_.Length()},
                                                                  {&file_list_, file_list_.Length()}};
        const RpxError error = Rpx_Try(RPX_TREE_INFO_WRITE, "", [&] {
            Step(Listing, RPX_TREE_INFO_WRITE, &Indexer::WriteLists);
            Step(Indexing, RPX_INDIV_INFO_WRITE, &Indexer::WriteIndividuals);
            run_.op.CheckStop();
            // The naming list declares the lists complete, so they are secured first and it is
            // committed last. Its order is that of the places, which RenameTrees counts off again.
            for (RpxAppendFile* list : {&tree_list_, &book_list_, &database_, &file_list_, &index_})
                list->Secure();
            SafeFile naming(Path(RpxCdFile::NamingList));
            for (const RpxTreeInfo& info : trees_)
                naming.Write(Rpx_NumberText(info.sequence) + Label(Name::LineEnd));
            naming.Commit();
        });
        if (!error) return;
        // Each list has its own Rpx_Try, so trouble with one doesn't keep the other from being
        // cut, and the first error is the one that is thrown.
        for (const auto& [file, length] : before)
            Rpx_Try(RPX_TREE_DB_CORRUPT, "", [&] { file->CutBack(length); });
        throw error;
    }

    void ShowCount(std::size_t done, std::size_t total) {
        // The final count is shown whatever the time. The unsigned difference also holds when the
        // tick count wraps: from 0xFFFFFFF0 to 0x10 are 32.
        if (done != total && GetTickCount() - shown_at_ < interval_) return;
        shown_at_ = GetTickCount();
        run_.op.ShowStatus(RpxIndexCount, {std::to_string(done), std::to_string(total)});
    }

    // The lists would be numbered anew, and the containers not.
    void RefuseSecondRun() const {
        std::string pattern = RpxCd_ContainerName(cd_, 0), found;
        pattern.replace(pattern.rfind('.') - 4, 4, "*");
        for (const std::string& folder : folders_)
            if (File_FindFirst(folder, pattern, found) == FindResult::Found)
                Rpx_RaiseError(RPX_TREE_PROCESSED, found);
    }

    std::unordered_set<RpxNumber> ReadRemovals() const {
        std::unordered_set<RpxNumber> numbers;
        const std::string path = Path(RpxCdFile::RemovalList);
        const std::string text = File_Exists(path) ? Rpx_ReadWaiting(run_.op, path, RPX_TREE_INDEXING) : "";
        constexpr const char* between = " \t,;\r\n";
        for (std::size_t at = text.find_first_not_of(between); at != text.npos;) {
            // After the last number `end` may be npos: substr then takes the rest, the next search
            // finds nothing and the loop ends. Without a removal list the text is empty, and so is
            // the set.
            const std::size_t end = text.find_first_of(between, at);
            numbers.insert(RpxSeq_FromFileName(text.substr(at, end - at)));
            at = text.find_first_not_of(between, end);
        }
        return numbers;
    }

    // Why the tree can't get a container, if it can't.
    RpxError Obstacle(RpxNumber number) const {
        const std::string tree = Rpx_NumberedPath(folders_[0], number, Rpx_FamilyExtension());
        // The family file must be in the CD's work folder; the other two versions may lack it. An
        // unfinished file in one of the three folders is enough to refuse the tree.
        if (!File_Exists(tree)) return {RPX_FILE_NOT_FOUND, tree};
        for (const std::string& folder : folders_)
            if (const std::string left = Rpx_NumberedPath(folder, number, Rpx_UnfinishedExtension());
                File_Exists(left))
                return {RPX_TREE_PROCESSED, left};
        return {};
    }

    // Of a tree that was processed twice, the later record tells of the file that is there.
    void LoadTrees() {
        const RpxRecordFile file = RpxTreeInfo_OpenRead(RpxTreeInfo_PathOf(folders_[0], cd_));
        // The map yields the trees by rising number. As SortTrees is stable, that number decides
        // among equal titles, and a run over the same trees gives the same places.
        std::map<RpxNumber, RpxTreeInfo> by_number;
        for (std::size_t i = 0; i < file.Count(); ++i) {
            const RpxTreeInfo info = RpxTreeInfo_FromRecord(file.Read(i));
            by_number[info.sequence] = info;
        }
        const std::unordered_set<RpxNumber> removed = ReadRemovals();
        for (auto& [number, info] : by_number) {
            // Removal is asked first, so a removed tree isn't reported for its files as well. An
            // empty RpxError counts as false and lets the tree through.
            if (const RpxError why = removed.contains(number) ? RpxError{RPX_TREE_REMOVED} : Obstacle(number))
                log_.Add(number, why, true);
            else
                trees_.push_back(std::move(info));
        }
        if (trees_.size() > MostTrees) Rpx_RaiseError(RPX_TREE_INDEX_BAD);
    }

    void SortTrees() {
        std::ranges::stable_sort(trees_,
                                 [](const auto& a, const auto& b) { return CompareTitles(a, b) < 0; });
        for (std::size_t i = 0; i < trees_.size(); ++i) {
            trees_[i].cd = cd_;
            trees_[i].tree = static_cast<int>(i + 1);
            // Comparing neighbours is enough after sorting. Three trees with one title give two
            // log entries, each with the number before it; the trees stay on the CD.
            if (i > 0 && CompareTitles(trees_[i - 1], trees_[i]) == 0)
                log_.Add(trees_[i].sequence, {RPX_TREE_DUPLICATE, Rpx_NumberText(trees_[i - 1].sequence)},
                         true);
        }
    }

    void CompressTrees() {
        for (const RpxTreeInfo& info : trees_) {
            run_.op.CheckStop();
            ShowCount(static_cast<std::size_t>(info.tree), trees_.size());
            // Versions without the tree are passed over. The container holds the place counted
            // from 0: the tree at place 1 gets 0.
            for (const std::string& folder : folders_)
                if (const std::string tree = Family(folder, info); File_Exists(tree))
                    RpxBox_Compress(Rpx_WithExtension(tree, Rpx_PackedExtension()), tree,
                                    static_cast<std::uint32_t>(info.tree - 1));
        }
    }

    std::vector<RpxNumber> ReadNamingList() const {
        std::istringstream numbers(
            Rpx_ReadWaiting(run_.op, Path(RpxCdFile::NamingList), RPX_TREE_COMPRESSION));
        return {std::istream_iterator<RpxNumber>(numbers), {}};
    }

    // The lists are written. Trees that MUNGE made since then aren't in them, and those that are to go are:
    // the operator has to learn of both.
    void NoteWhatCameTooLate() {
        std::set<RpxNumber> later;
        const RpxRecordFile file = RpxTreeInfo_OpenRead(RpxTreeInfo_PathOf(folders_[0], cd_));
        for (std::size_t i = 0; i < file.Count(); ++i)
            later.insert(RpxTreeInfo_FromRecord(file.Read(i)).sequence);
        const std::unordered_set<RpxNumber> removed = ReadRemovals();
        for (const RpxNumber number : ReadNamingList()) {
            // With records 5, 7 and 9 and a naming list of 5 and 7, 9 remains. Trees that the
            // earlier run left out remain as well and are logged with the same error.
            later.erase(number);
            if (removed.contains(number)) log_.Add(number, {RPX_TREE_PROCESSED}, true);
        }
        for (const RpxNumber number : later) log_.Add(number, {RPX_TREE_REMOVED}, true);
    }

    // Only now may the family files go: a run that begins anew packs them again, perhaps for other places.
    void RenameTrees() {
        int place = 0;
        for (const RpxNumber number : ReadNamingList()) {
            // The place goes up even if the number has no packed file left, so a run that goes on
            // after a break gives the other containers the names they were meant to have.
            ++place;
            for (const std::string& folder : folders_) {
                const std::string packed = Rpx_NumberedPath(folder, number, Rpx_PackedExtension());
                if (!File_Exists(packed)) continue;
                // The family file goes before the move. The other way round, a run killed in
                // between would find no packed file next time, pass over the number and leave the
                // family file behind.
                if (run_.switches.delete_packed)
                    Rpx_DeleteFile(Rpx_NumberedPath(folder, number, Rpx_FamilyExtension()));
                Rpx_MoveFile(folder + RpxCd_ContainerName(cd_, place), packed);
            }
        }
        // As long as the list exists a run can go on. Without it, the containers already named
        // would make RefuseSecondRun stop the next one.
        Rpx_DeleteFile(Path(RpxCdFile::NamingList));
    }

    void WriteLists() {
        for (const RpxTreeInfo& info : trees_) {
            ShowCount(static_cast<std::size_t>(info.tree), trees_.size());
            tree_list_.Append(RpxTreeList_FormatLine(info));
            book_list_.Append(RpxBookList_FormatLine(info));
            database_.Append(RpxTreeDb_FormatLine(info));
            file_list_.Append(RpxFileList_FormatLine(info));
        }
    }

    // A CD without a single name is of no use, whatever its trees say.
    void WriteIndividuals() {
        const std::string path = IndvInfo_Path(folders_[0], cd_);
        // With no entries at all, the first tree raises the error even if it has no surnames.
        // Otherwise a tree may lack entries only if it has no surnames.
        const auto check = [&](const std::unordered_map<RpxNumber, std::size_t>& found) {
            for (const RpxTreeInfo& info : trees_)
                if ((found.empty() || !info.surnames.empty()) && !found.contains(info.sequence))
                    Rpx_RaiseError(RPX_INDIV_INFO_BAD, path + ": " + Rpx_NumberText(info.sequence));
        };
        if (Rpx_FileSize(path) == 0) return check({});
        const RpxRecordFile file = IndvInfo_OpenRead(path);
        // The entries of a tree follow each other by rising record numbers. Only its last such run counts.
        std::unordered_map<RpxNumber, std::size_t> starts;
        RpxIndivEntry before;
        for (std::size_t i = 0; i < file.Count(); ++i) {
            RpxIndivEntry entry = RpxIndivEntry_FromRecord(file.Read(i));
            // A new run begins with another tree or a number that doesn't rise. If the file holds
            // tree 7 with individuals 1, 2, 3 and then 1, 2, 4, its start moves from 0 to 3 and
            // the first three entries are passed over below.
            if (i == 0 || entry.tree_key != before.tree_key || entry.individual <= before.individual)
                starts[entry.tree_key] = i;
            before = std::move(entry);
        }
        check(starts);
        std::unordered_map<RpxNumber, int> positions;
        for (const RpxTreeInfo& info : trees_) positions[info.sequence] = info.tree;
        for (std::size_t i = 0; i < file.Count(); ++i) {
            ShowCount(i + 1, file.Count());
            RpxIndivEntry entry = RpxIndivEntry_FromRecord(file.Read(i));
            const auto position = positions.find(entry.tree_key);
            if (position == positions.end() || i < starts[entry.tree_key]) continue;
            // The tree's number gives way to CD and place, which IndvText_FormatLine takes apart
            // again.
            entry.tree_key = cd_ << 16 | position->second;
            index_.Add(IndvText_FormatLine(entry));
        }
        index_.Flush();
    }

    RpxRun& run_;
    // Path needs `cd_` and `folders_` while the lists below are constructed, and members are
    // initialised in the order of declaration, so these must stay above the lists.
    const int cd_;
    const std::array<std::string, 3> folders_;
    RpxStageLog& log_;
    RpxAppendFile tree_list_, book_list_, index_, database_, file_list_;
    std::vector<RpxTreeInfo> trees_;  // that go on the CD
    // The default of 25 gives 250 milliseconds between two counts.
    const std::uint32_t interval_ =
        static_cast<std::uint32_t>(10 * Rpx_Setting(Name::ProgressIntervalKey, 25));
    std::uint32_t shown_at_ = 0;
};

RpxError AskAndRun(RpxRun& run) {
    RpxOperator& op = run.op;
    const std::optional<int> cd = op.AskCdNumber(RpxName::IndexTitle);
    if (!cd) return {};
    const std::string books = RpxDir_Checked(op, RpxBookListFolder),
                      v29 = RpxDir_Checked(op, RpxVersion29Folder),
                      v30 = RpxDir_Checked(op, RpxVersion30Folder);
    const std::optional<std::string> folder = RpxCd_ChooseFolder(op, RpxName::IndexFolderTitle);
    if (!folder) return {};

    RpxStageLog log(RpxCd_Path(*folder, RpxCdFile::IndexLog, *cd));
    // The status scope ends with the inner block, before the operator is told of the result. The
    // log was opened outside it, so a failure can still be entered and the log is finished in both
    // cases.
    const RpxError error = Rpx_Try(RPX_UNKNOWN, "", [&] {
        const RpxStatusScope status(op, RpxStatusWindow::Index);
        Indexer(run, *cd, {*folder, v29, v30}, books, log).Run();
    });
    if (error) {
        log.Add(RpxNoNumber, error, false);
        op.Tell(error.Text(), MessageStop);
    } else {
        log.TellTime(op, RpxName::IndexingTook, log.Count());
    }
    log.Finish(op);
    return error;
}

}  // namespace

RpxError RpxIndex_Run(RpxRun& run) {
    return RpxCd_Telling(run.op, [&] { return AskAndRun(run); });
}
