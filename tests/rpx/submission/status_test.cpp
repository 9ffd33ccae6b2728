// What is wrong with a submission is told four times: by a letter in its data file, in LOAD's line for the
// volume, in the day's rows, and in the list of rejected volumes.

#include "../batch_test.h"
#include "platform/base/resources/resource_file.h"

namespace {

// A line of the list of rejects, from the template that holds the formats.
std::string RejectLine(int code) {
    // A template that can't be read becomes an empty text, so the search below finds nothing and
    // the caller gets "(none)", which fails the comparison instead of stopping the program.
    const std::string dialog = Resource_ReadFile("dialogs/RPXDLGSTACKREJECTS.dialog").value_or("");
    const std::size_t at = dialog.find("\ntext   " + std::to_string(RpxStatus_RejectLine(code)) + " ");
    if (at == dialog.npos) return "(none)";
    // Here at is the newline before the line, so the length counted from it takes in the newline
    // at the end as well. The cut to the quotes below drops it again.
    const std::string line = dialog.substr(at + 1, dialog.find('\n', at + 1) - at);
    return line.substr(line.find('"'), line.rfind('"') + 1 - line.find('"'));
}

// The letters and the day's row are made from the status that a code is turned into, LOAD's line
// and the list of rejects from the code itself. So one code may read differently in each:
// RPX_MFBC_INCOMPLETE is a "Multi-floppy error" in the row but a "Fatal error" for the volume.
TEST(RpxStatus, EachFaultIsCalledTheSameEverywhere) {
    const struct {
        int code;
        std::string letters, row, volume, rejected;
    } cases[] = {
        {RPX_DISK_BAD, "B", "Bad disk", "Bad disk", "Bad floppy disk"},
        {RPX_DISK_READ, "R", "Read error", "Read error", "Disk cleared"},
        {RPX_FILE_READ, "R", "Read error", "Read error", "Disk cleared"},
        {RPX_DISK_WRITE_PROTECTED, "W", "Write protected", "Write protected", "Write Protected"},
        {RPX_DISK_CANT_VOLUME, "V", "Can't label", "Can't label", "Can't write Volume ID"},
        {RPX_DISK_EMPTY, "Z", "Empty disk", "Empty disk", "Disk cleared"},
        {RPX_DISK_TOO_MANY, "T", "Too many files", "Too many files", "Too many files"},
        {RPX_FILE_NON_SUBMISSION, "E", "Extra files on disk", "Extra files on disk", "Extra files on disk"},
        {RPX_FILE_BAD, "F", "Bad file", "Bad file", "Bad file"},
        {RPX_LOADING, "F", "Bad file", "Bad file", "Bad file"},
        {RPX_OMNICHECK_FAILED, "O", "Damaged", "Damaged", "ZadeCheck Failed"},
        {RPX_MFBC_PROBLEM, "M", "Multi-floppy error", "Multi-floppy error", "Multi-floppy error"},
        {RPX_MFBC_FILE_CRC, "M", "Multi-floppy error", "Multi-floppy error", "Multi-floppy error"},
        {RPX_MFBC_INCOMPLETE, "M", "Multi-floppy error", "Fatal error", "Multi-floppy error"},
        {RPX_FAIL_GEDCOM, "G", "GEDCOM problems", "GEDCOM problems", "Gedcom Problems"},
        {RPX_FILE_TOO_NEW, "N", "File too new", "File too new", "Disk cleared"},
        {RPX_PAF_TOO_NEW, "P", "Database too new", "Database too new", "Disk cleared"},
        {RPX_OMNIFIX_INDREMOVED, "X", "Individuals removed", "Individuals removed", "Individuals removed"},
        {RPX_MAY_ADL_FAULT, "BR", "Bad disk, Read error", "Loader read error", "ADL read error"},
        {RPX_FILE_ZIPPED, "0", "OK", "Zipped files", "Zipped files on disk"},
        {RPX_VOLUME_CANT_CREAT, "0", "OK", "Can't make volume id", "Can't write Volume ID"},
        {RPX_PROCESSED_ALREADY, "0", "OK", "Already processed", "Already processed"},
        {RPX_PROCESSED_NOT, "0", "OK", "Failed", "Not RPXLoaded"},
        {RPX_DAT_MISSING, "0", "OK", "Fatal error", "DAT file missing"},
        {RPX_FILE_DUPLICATE, "0", "OK", "OK", "Disk cleared"},
        {RPX_OUT_OF_SPACE, "0", "OK", "Fatal error", "Disk cleared"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Rpx_ErrorName(c.code));
        const RpxStatus status = RpxStatus_FromCode(c.code);
        EXPECT_EQ(RpxStatus_ToLetters(status), c.letters);
        EXPECT_EQ(RpxStatus_Text(status), c.row);
        EXPECT_EQ(RpxStatus_TextOfCode(c.code), c.volume);
        // The template keeps its escapes as they are typed, so a backslash and a t are looked for,
        // not a tab. The second one ends the wording: a longer text that only begins with the
        // right words doesn't pass.
        EXPECT_TRUE(RejectLine(c.code).starts_with("\"%s\\t" + c.rejected + "\\t")) << RejectLine(c.code);
        // Many codes share "0", so only real letters are read back. Two codes with one letter must
        // then give the same status, as RPX_DISK_READ and RPX_FILE_READ do with "R".
        if (c.letters != "0") {
            EXPECT_EQ(RpxStatus_FromLetters(c.letters), status);
        }
    }
}

// IN expects the family file of every submission without a status that says why it has none.
TEST(RpxStatus, WhatIsGivenUpAlwaysHasAReason) {
    // The format flags are masked out first, since they would give letters without being a reason.
    for (int code = 1; code <= RPX_OMNIFIX_INDREMOVED; ++code)
        EXPECT_NE(RpxStatus_ToLetters(RpxStatus_OfFailure(code) & ~RpxFormatFlags), "0") << code;
    EXPECT_EQ(RpxStatus_OfFailure(RPX_DISK_EMPTY), RpxEmptyDisk);
}

TEST(RpxStatus, TheGravestFaultIsTheReasonForTheReject) {
    // Of several flags one code is left. These three checks together fix the order bad disk, write
    // protection, bad file.
    EXPECT_EQ(RpxStatus_WorstCode(RpxGedcomProblems | RpxWriteProtected | RpxBadFile),
              RPX_DISK_WRITE_PROTECTED);
    EXPECT_EQ(RpxStatus_WorstCode(RpxIncompleteAddress | RpxBadFile), RPX_FILE_BAD);
    EXPECT_EQ(RpxStatus_WorstCode(RpxBadDisk | RpxWriteProtected), RPX_DISK_BAD);
    // Without a flag there is no reason to reject.
    EXPECT_EQ(RpxStatus_WorstCode(0), RPX_NONE);
}

}  // namespace
