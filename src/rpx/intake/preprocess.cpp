/*
 * Turns one submitted file into a family file of the standard version and fills the submission
 * record on the way. Loading recognises the kind of input and leaves an open family file at the
 * output path; checking may replace it with a repaired copy; then the user's details are taken out
 * and everything is copied into a fresh file. The steps share the open file, the record and the
 * result, and must run in this order. Errors are collected instead of leaving the run, while mere
 * losses become flags and warnings that let it go on.
 */
#include "rpx/intake/preprocess.h"

#include <unistd.h>

#include <algorithm>

#include "exchange/gedcom/import/import_file.h"
#include "exchange/oldformats/dos_convert.h"
#include "model/copy/copy_people.h"
#include "model/copy/repair_copy.h"
#include "model/fields/fields.h"
#include "platform/base/container/cut_short.h"
#include "rpx/base/append_file.h"
#include "rpx/base/family_files.h"
#include "rpx/base/work_files.h"
#include "rpx/base/work_folders.h"
#include "rpx/intake/pieces.h"
#include "storage/check/check.h"
#include "storage/file/file_services.h"
#include "storage/file/lifecycle.h"
#include "storage/file/old_formats.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

constexpr int StandardVersion = 31, FirstWithFreeFacts = 30;
constexpr const char *FixingFolder = "omnifixed/", *RemovedFolder = "ind_rem/", *FailedFolder = "omnifailed/";

// The folder constants end in a slash because they are simply put between: "a/x.ged" with
// "ind_rem/" gives "a/ind_rem/x.ged".
std::string InFolderBeside(const std::string& path, const char* folder) {
    return File_Split(path).folder + folder + Rpx_FileName(path);
}

// What a repair takes from another place of the file. Whatever else it mends in somebody's records is lost.
constexpr int kKnownElsewhere[] = {
    10075, 10105, 20065, 20075, 20105,  // a link between a person and a marriage that only one of them has
    10095, 20095, 30069, 30089,         // the same of a picture
    10190, 20190,                       // somebody who is listed twice
};
// The order of people was right when the file was saved. Where it is no longer, somebody may have lost his
// name or his date, and nothing else may tell.
constexpr int kOrderOfPeople = 70001;

// Counts the findings that mean lost data. The report may count more findings than it lists, and
// since nothing is known of the others, each is taken as a loss: with 120 counted, 100 listed and
// 3 losses among those, the result is 23.
std::size_t CountLosses(const CheckReport& found) {
    const auto is_loss = [](const CheckFinding& finding) {
        using enum CheckSubject;
        constexpr CheckSubject data[] = {Individual, Marriage, Attachment, Source, Object};
        return finding.test == kOrderOfPeople || (std::ranges::count(data, finding.subject) != 0 &&
                                                  std::ranges::count(kKnownElsewhere, finding.test) == 0);
    };
    const std::size_t unlisted = found.count - found.findings.size();
    return static_cast<std::size_t>(std::ranges::count_if(found.findings, is_loss)) + unlisted;
}

class Preprocessor {
  public:
    Preprocessor(const std::string& input, const std::string& check_log, RpxSubmitData& record)
        : input_(input),
          output_(Rpx_WithExtension(input, Rpx_FamilyExtension())),
          extension_(Rpx_Upper(Rpx_Extension(record.original_file.empty() ? input : record.original_file))),
          check_log_(check_log),
          record_(record) {}

    RpxPreResult Run() {
        Step(RPX_LOADING, input_, [&] { Load(); });
        if (!result_.error) {
            Step(RPX_OMNICHECK_FAILED, input_, [&] { Check(); });
            // The user is taken even when the check ended in an error, as long as a file is open,
            // so that the record still tells whose submission failed.
            if (file_) Step(RPX_FILE_BAD, input_, [&] { TakeUser(); });
        }
        if (!result_.error) Step(RPX_LOADING, output_, [&] { Finish(); });
        // Finish lets go of the file itself, so one is still open here only if a step failed
        // before that.
        if (file_) Rpx_Try(RPX_LOADING, output_, [&] { Db_Close(file_); });
        return result_;
    }

  private:
    // Runs one step and turns what it raises into an error. The status gathers the flags of all
    // steps, but the result keeps just the worse error, so a later success can't hide an earlier
    // failure.
    void Step(int fallback, const std::string& context, const std::function<void()>& work) {
        const RpxError error = Rpx_Try(fallback, context, work);
        record_.status |= RpxStatus_FromCode(error.code);
        result_.error.KeepWorse(error);
    }

    // It ends with the file's extension, which may be missing.
    void SetFormat(const std::string& text) { record_.original_format = RpxSubmitData_Slot(Rpx_Trim(text)); }

    // The order of the tests matters: backup pieces, GEDCOM and DOS files are tried before the
    // input is taken for a family file. What is left must either have the backup copy's extension,
    // and is then renamed, or already bear the output's name.
    void Load() {
        if (Rpx_FileSize(input_) < 0 || File_IsInRemovableMedia(input_)) Rpx_RaiseError(RPX_FILE_READ);
        // A file that already lies at the output path is not overwritten, unless it is the input
        // itself.
        if (input_ != output_ && File_Exists(output_)) Rpx_RaiseError(RPX_FILE_WRITE, output_);
        if (Rpx_FileSize(input_) == 0) RpxSubmitData_AddWarning(record_, Rpx_Text(RpxName::EmptyFile));
        if (const std::optional<RpxPiece> piece = RpxMfbc_ReadHeader(input_)) return Restore(*piece);
        if (File_CheckExt(input_, Label(Name::CompressedExtension))) Rpx_RaiseError(RPX_LOADING);
        if (Ged_IsGedcomFile(input_)) return ImportGedcom();
        if (OldFile_IsOldFile(input_)) return ConvertDosFile();
        if (File_CheckExt(input_, Label(Name::BackupCopyExtension)))
            Rpx_MoveFile(output_, input_);
        else if (input_ != output_)
            Rpx_RaiseError(RPX_FILE_BAD);
        Open(RpxName::FamilyFormat);
    }

    // Something else that is called like a family file would have to become itself.
    void NeedsOwnOutput() const {
        if (input_ == output_) Rpx_RaiseError(RPX_FILE_READ);
    }

    void Restore(const RpxPiece& first) {
        NeedsOwnOutput();
        const std::vector<std::string> pieces = RpxMfbc_ListPieces(input_);
        // Has to be known before Open, which puts it into the format text, and before TakeUser,
        // which leaves a package's user in place.
        is_package_ = first.IsOfPackage();
        RpxMfbc_Join(pieces, output_);
        // Only after the join has succeeded, and from the second piece on; the first is the input,
        // which Finish deletes last.
        for (std::size_t i = 1; i < pieces.size(); ++i) Rpx_DeleteFile(pieces[i]);
        Open(RpxName::BackupFormat);
    }

    void Open(int format) {
        // Read before the file is opened, so format and creator are on record even if opening
        // raises. Without a header both stay as they were and the file doesn't count as old.
        if (const std::optional<DbHeader> header = Db_PeekHeader(output_)) {
            const int version = header->Get16(HdrFormatVersion);
            FamilyFile found;
            found.header = *header;
            const FormatGeneration generation = Db_GetFormatGeneration(found);
            SetFormat((is_package_ ? Rpx_ContainerExtension() + " " : "") +
                      Rpx_Text(format, generation.major, generation.minor, version, extension_));
            record_.original_creator = Rpx_Text(RpxName::FamilyCreator, header->Get16(HdrProgramMajor),
                                                header->Get16(HdrProgramMinor));
            result_.is_old = version < FirstWithFreeFacts;
        }
        file_ = Db_OpenWith(output_, {.cut_short = true});
        if (StgIsCutShort(*file_->storage)) NoteLoss(Rpx_Text(RpxName::CutShort));
    }

    // The tree is loaded all the same, for somebody to decide who sees what is left of it.
    void NoteLoss(const std::string& warning) {
        // Sets the flag without raising, so the result has no error and the following steps still
        // run.
        record_.status |= RpxCheckFailed;
        RpxSubmitData_AddWarning(record_, warning);
    }

    void ImportGedcom() {
        NeedsOwnOutput();
        SetFormat(Rpx_Text(RpxName::GedcomFormat, extension_));
        if (!Ged_HasPeople(input_)) RpxSubmitData_AddWarning(record_, Rpx_Text(RpxName::NoPeople));
        file_ = Db_Create(output_);
        const GedImported imported = Ged_ImportFile(*file_, output_, input_, {});
        Cache_Commit(*file_);
        record_.original_creator = RpxSubmitData_Slot(ToUtf8(imported.producer));
        if (!imported.is_whole) NoteLoss(Rpx_Text(RpxName::CutShort));
        if (imported.warnings > 0) {
            record_.status |= RpxGedcomProblems;
            RpxSubmitData_AddWarning(record_, Rpx_Text(RpxName::GedcomProblems, imported.warnings));
        } else if (!imported.log.empty()) {
            // A log without warnings is of no use to anybody; with warnings it stays for whoever
            // looks into them.
            Rpx_DeleteFile(imported.log);
        }
    }

    void ConvertDosFile() {
        NeedsOwnOutput();
        const OldFile old = OldFile_Load(input_);
        // Both versions hold the major number in the upper 16 bits and the minor in the lower:
        // 0x00040002 is 4 and 2.
        const auto low = [](std::uint32_t version) { return version & 0xFFFF; };
        SetFormat(
            Rpx_Text(RpxName::DosFormat, old.format_version >> 16, low(old.format_version), extension_));
        record_.original_creator =
            Rpx_Text(RpxName::DosCreator, old.saved_by_version >> 16, low(old.saved_by_version));
        file_ = Db_Create(output_);
        OldFile_Convert(old, {*file_, output_, true});
        OldFile_StoreSubmitter(old, *file_, Style_GetPermanent(*file_, PermSubmitter));
        Cache_Commit(*file_);
    }

    void Check() {
        if (!Check_RunToFile(*file_, check_log_)) Repair();
        // Counted after the repair, so it is the number of people in the file that goes on. If the
        // repair raises, this isn't reached.
        record_.individuals = RpxSubmitData_Size(Ind_GetCount(*file_));
        if (record_.individuals == 0) RpxSubmitData_AddWarning(record_, Rpx_Text(RpxName::NoPeople));
    }

    // The repaired copy takes the file's place only if it is clean and everybody is in it.
    void Repair() {
        // Must look at the file as it was submitted, since the repaired copy no longer shows what
        // was damaged.
        if (const std::size_t losses = CountLosses(Check_Run(*file_)))
            NoteLoss(Rpx_Text(RpxName::LostData, losses));
        const std::string copy = InFolderBeside(output_, FixingFolder), folder = File_Split(copy).folder;
        Rpx_MakeDir(folder);
        Rpx_DeleteFile(copy);
        const std::vector<PersonLeftOut> left_out = Check_CopyRepaired(*file_, copy);
        file_.reset();
        file_ = Db_Open(copy);
        const bool clean = Check_RunToFile(*file_, "");
        Db_Close(file_);

        // A copy that still fails the check goes to the failed folder, even if people were left
        // out as well. Only a clean one with nobody missing returns to the output path.
        const std::string target = !clean              ? InFolderBeside(output_, FailedFolder)
                                   : !left_out.empty() ? InFolderBeside(output_, RemovedFolder)
                                                       : output_;
        Rpx_MakeDir(File_Split(target).folder);
        Rpx_DeleteFile(output_);
        Rpx_DeleteFile(target);
        Rpx_MoveFile(target, copy);
        // Removes the folder only if it is empty, so copies of other files in it stay.
        rmdir(folder.c_str());
        // Opened again before the error is raised, so that TakeUser has a file to read.
        file_ = Db_Open(target);
        if (target == output_) return;
        RpxAppendFile(Rpx_WithExtension(target, Rpx_RemovedExtension()), RPX_OMNIFIX_FAILED)
            .Append(Check_DescribeLeftOut(left_out));
        Rpx_RaiseError(clean ? RPX_OMNIFIX_INDREMOVED : RPX_OMNICHECK_FAILED, target);
    }

    void TakeUser() {
        RpxSubmitData_TakeUser(record_, UserInfo_Load(*file_));
        if (!is_package_) UserInfo_Store(*file_, {});
    }

    // Builds the standard file under a scratch name and puts it in the output's place only when it
    // is complete and closed. The input goes last, so a failure before that leaves it where it
    // was, unless loading had renamed it or it is the output itself.
    void Finish() {
        RpxScratchFiles scratch;
        const std::string fresh = scratch.Add(output_ + ".60");
        Rpx_DeleteFile(fresh);
        std::unique_ptr<FamilyFile> copy = Db_CreateVersion(fresh, true, StandardVersion);
        // The copy below takes only marked records, so without this it would leave people out.
        Rpx_MarkAll(*file_);
        Db_CopyMarked(*file_, *copy, {.version = StandardVersion, .preferences = true, .research = false});
        // The result is dropped, so the call matters only for its effect on the copy and has to
        // come before the copy is closed.
        if (result_.is_old) Field_IndFactByName(*copy, u"PRE50VKWFILE");
        Db_CloseAsVersion(copy, StandardVersion);
        file_.reset();
        Rpx_DeleteFile(output_);
        Rpx_MoveFile(output_, fresh);
        if (input_ != output_) Rpx_DeleteFile(input_);
    }

    const std::string input_, output_, extension_, check_log_;
    RpxSubmitData& record_;
    RpxPreResult result_;
    bool is_package_ = false;
    std::unique_ptr<FamilyFile> file_;
};

}  // namespace

RpxPreResult RpxPre_Run(const std::string& input, const std::string& check_log, RpxSubmitData& record) {
    return Preprocessor(input, check_log, record).Run();
}

// Works from the input's path although Repair used the output's: the two differ only in their
// extension, which is replaced here anyway.
std::string RpxPre_RemovedList(const std::string& input) {
    return Rpx_WithExtension(InFolderBeside(input, RemovedFolder), Rpx_RemovedExtension());
}
