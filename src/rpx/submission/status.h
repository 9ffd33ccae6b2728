#pragma once
// What was found wrong with a submission: a set of flags, each with a letter for the data file.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

using RpxStatus = std::uint32_t;
enum : RpxStatus {
    RpxBadDisk = 0x1,
    RpxReadError = 0x2,
    RpxWriteProtected = 0x4,
    RpxOtherFileFlagged = 0x8,  // another submission of its volume has RpxExtraFiles or RpxGedcomProblems
    RpxCantLabel = 0x10,
    RpxEmptyDisk = 0x20,
    RpxTooManyFiles = 0x40,
    RpxExtraFiles = 0x80,
    RpxBadFile = 0x100,
    RpxCheckFailed = 0x200,
    RpxIncompleteAddress = 0x400,
    RpxContributorForbids = 0x800,
    RpxMultiFloppyError = 0x1000,
    RpxGedcomProblems = 0x2000,
    RpxNoVolumeId = 0x4000,
    RpxZipped = 0x8000,
    RpxTooNew = 0x10000,
    RpxDatabaseTooNew = 0x20000,
    RpxIndividualsRemoved = 0x40000,

    RpxFormatFlags = RpxExtraFiles | RpxGedcomProblems,  // the submission was loaded all the same
    RpxOperatorFlags = RpxOtherFileFlagged | RpxIncompleteAddress | RpxContributorForbids,  // set in IN
};

RpxStatus RpxStatus_FromCode(int code);  // 0 for a code without a flag
// For a submission that is given up: some flag must say so, or IN would look for its family file.
RpxStatus RpxStatus_OfFailure(int code);
int RpxStatus_WorstCode(RpxStatus status);

std::string RpxStatus_ToLetters(RpxStatus status);  // "0" without any
std::optional<RpxStatus> RpxStatus_FromLetters(std::string_view letters);

std::string RpxStatus_Text(RpxStatus status);  // "Bad disk, Bad file"; "OK"
std::string RpxStatus_TextOfCode(int code);    // in LOAD's line for a volume
int RpxStatus_RejectLine(int code);            // the format for it in the template of the list of rejects
