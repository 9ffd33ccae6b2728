// What a check found, in words: for lists, logs and the journal.
#include <algorithm>
#include <array>
#include <map>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/check/check.h"
#include "storage/objects/object_store.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/storage.h"

namespace {

// In the journal 99990 means a free record, although as a finding it means data that can't be
// read. Journal keeps the two apart.
constexpr int journal_free = 99990, journal_unreadable = 99999;

// The names are indexed by the value of CheckSubject. File and Journal return before the array is
// used, and Journal would lie behind its end, so a new subject needs either an entry or a return
// of its own.
std::u16string SubjectName(const CheckFinding& finding) {
    constexpr std::array<std::u16string_view, 7> names = {u"",        u"Ind ",    u"Mrg ", u"Attch ",
                                                          u"Source ", u"FILEID ", u"Book "};
    if (finding.subject == CheckSubject::File) return {};
    if (finding.subject == CheckSubject::Journal) return u"Research Journal has ";
    const std::u16string number = finding.subject == CheckSubject::Object
                                      ? ObjStore_PlainName(finding.number)
                                      : ToUtf16(std::to_string(finding.number));
    return std::u16string(names[static_cast<std::size_t>(finding.subject)]) + number + u" has ";
}

std::string Lines(const CheckReport& report) {
    std::string text;
    for (const std::u16string& line : Check_ListFindings(report)) text += ToUtf8(line) + Label(Name::LineEnd);
    return text;
}

std::string Journal(const FamilyFile& file, const CheckReport& left) {
    const auto entry = [](int test) { return "|" + std::to_string(test) + "|"; };
    std::map<std::uint64_t, std::string> tests;
    // Gathers the findings by individual first, so that the loop over the table needs no search
    // through the whole list for each record.
    for (const CheckFinding& finding : left.findings)
        if (finding.subject == CheckSubject::Individual) tests[finding.number] += entry(finding.test);
    std::string text = "D|\n";
    for (RecordNo n = 0; n < Ind_GetTableSize(file); ++n) {
        text += "I" + std::to_string(n);
        // This must come first. Somebody unreadable also has a finding 99990, which would
        // otherwise be written and read as a free record.
        if (left.unreadable.Has(n))
            text += entry(journal_unreadable);
        else if (n && !Ind_IsInUse(file, n))
            text += entry(journal_free);
        else if (const auto found = tests.find(n); found != tests.end())
            text += found->second;
        // Each entry brings its own bars, and this closes the line. Individual 57 with the test
        // 10078 gives "I57" + "|10078|" + "|", a sound one just "I57|".
        text += "|\n";
    }
    return text;
}

// False when an error up to `level` ended the work; the user has read of it.
bool Survives(int level, const std::function<void()>& work) {
    try {
        work();
        return true;
    } catch (const ProgramError& error) {
        // Graver errors go on to the caller, as the file may not be fit for further work.
        if (ErrorLevel(error.code()) > level) throw;
        return false;
    }
}

void Write(const FamilyFile& file, const std::string& path, std::string_view text) {
    SafeFile to(path, file.path);
    to.Write(text);
    to.Commit();
}

void WriteLog(const FamilyFile& file, const std::string& log, bool append, const std::string& lines) {
    if (log.empty()) return;
    // A log that can't be written must not change the answer of the check or the repair, so its
    // errors end here.
    Survives(LevelEndsCommand, [&] {
        // The path comes from outside; naming the family file itself would replace it with the
        // log.
        if (File_Same(log, file.path)) Error(ErrorFileExists);
        // Appending reads the old log and writes all of it again. A log that can't be read counts
        // as empty.
        const std::string text = (append ? File_ReadAll(log).value_or("") : "") + lines;
        if (text.empty())
            File_Delete(log);
        else
            Write(file, log, text);
    });
}

}  // namespace

std::u16string Check_Describe(const CheckFinding& finding) { return SubjectName(finding) + finding.message; }

std::vector<std::u16string> Check_ListFindings(const CheckReport& report, std::size_t most) {
    std::vector<std::u16string> lines;
    for (std::size_t i = 0; i < std::min(most, report.findings.size()); ++i) {
        const CheckFinding& finding = report.findings[i];
        lines.push_back(ToUtf16(std::to_string(i + 1) + "\t" + std::to_string(finding.test) + "\t") +
                        Check_Describe(finding));
    }
    // Covers both what `most` cuts off and what the report didn't keep: with 20005 findings and
    // 20000 lines, 5 are left. The size is taken before this line is added.
    if (const std::size_t more = report.count - lines.size())
        lines.push_back(Text_Format(String_Load(Text::ErrorsNotShown), {static_cast<long long>(more)}));
    return lines;
}

bool Check_RunToFile(const FamilyFile& file, const std::string& log) {
    CheckReport report;
    // Stop or an error answers false before the log is touched, so an earlier log stays then.
    if (!Survives(LevelEndsCommand, [&] { report = Check_Run(file); })) return false;
    WriteLog(file, log, false, Lines(report));
    return report.IsClean();
}

bool Check_RunFixToFile(FamilyFile& file, const std::string& log) {
    // Deleted before the work starts: if the repair breaks off, a journal from an earlier run
    // can't be taken for its result.
    File_Delete(Check_JournalPath());
    return Survives(LevelClosesFile, [&] {
        const CheckRepair repair = Check_RunFix(file);
        WriteLog(file, log, true, Lines(repair.found) + Lines(repair.left));
        Write(file, Check_JournalPath(), Journal(file, repair.left));
    });
}

std::string Check_JournalPath() { return File_TempFile("CHECK.TXT"); }
