/*
 * Runs the passes that the modules have entered, in a fixed order, and gathers their findings in
 * one report. Check_Run goes through them once and mends nothing. Check_RunFix alternates a
 * mending round with a fresh plain check until the file is sound, a round changes nothing or the
 * rounds are used up. The passes share a CheckContext; through Check_Subject they turn unreadable
 * data into a finding, while the user's Stop travels on to the caller. Passes and labels must be
 * entered before the first run, since a pass without an entry is skipped silently.
 */
#include "storage/check/check.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "storage/check/check_context.h"
#include "storage/file/lineage.h"
#include "storage/pages/undo.h"
#include "texts/storage.h"

namespace {

constexpr int test_unreadable = 99990;

// A repair can lay bare the next damage. What is still there after so many rounds stays.
constexpr int most_rounds = 8;

std::array<void (*)(CheckContext&), static_cast<std::size_t>(CheckPass::Count)> passes{};
// Where each pass ends in the progress of 0 to 100.
constexpr struct {
    CheckPass pass;
    int end;
} progress[] = {{CheckPass::Header, 1},       {CheckPass::Preferences, 2}, {CheckPass::FactLabels, 3},
                {CheckPass::Individuals, 40}, {CheckPass::AuxRecords, 72}, {CheckPass::Links, 75},
                {CheckPass::Styles, 82},      {CheckPass::Books, 84},      {CheckPass::Journal, 85},
                {CheckPass::NameSearch, 86},  {CheckPass::Objects, 93},    {CheckPass::Notes, 95},
                {CheckPass::Indexes, 100}};
// This proves the number of rows only. Their order matters too: the passes run as listed, and each
// range begins where the row before ends.
static_assert(std::size(progress) == static_cast<std::size_t>(CheckPass::Count));
std::u16string (*label_of)(const FamilyFile&, FIELDCODE) = nullptr;

void RunPasses(CheckContext& context) {
    const ErrorQuiet quiet;
    const WaitBoxScope box(Text::CheckingFamilyFile);
    // One claim for each record of AUX.DB, so that a record number can serve as index.
    context.claims.resize(Aux_GetCount(context.file));
    int begin = 0;
    for (const auto& [pass, end] : progress) {
        // The former end becomes the new beginning: Individuals runs from 3 to 40, AuxRecords then
        // from 40 to 72.
        WaitBox_SetRange(std::exchange(begin, end), end);
        WaitBox(0, 1);
        WaitBox_Update();  // some passes begin with a look at the whole file
        const bool only_reports = pass == CheckPass::NameSearch;
        const auto run = passes[static_cast<std::size_t>(pass)];
        if (run && !(only_reports && context.fix)) run(context);
    }
}

}  // namespace

bool Check_Attempt(const std::function<void()>& tests) {
    bool stopped = false;
    const bool done = Error_Try([&] {
        try {
            tests();
        } catch (const ProgramError& error) {
            stopped = error.code() == ErrorCancelled;
            throw;
        }
    });
    // Error_Try has swallowed the Stop by now. Without raising it again, the caller would take it
    // for damaged data and go on checking.
    if (stopped) ErrorLongJmp(ErrorCancelled);
    return done;
}

void Check_SetPass(CheckPass pass, void (*run)(CheckContext&)) {
    passes[static_cast<std::size_t>(pass)] = run;
}
void Check_SetLabels(std::u16string (*label)(const FamilyFile&, FIELDCODE)) { label_of = label; }

std::u16string Check_FieldLabel(const CheckContext& context, FIELDCODE field) {
    std::u16string label = label_of ? label_of(context.file, field) : std::u16string();
    if (label.empty()) label = u"field " + ToUtf16(std::to_string(field));
    return context.occurrence ? label + u"(" + ToUtf16(std::to_string(context.occurrence)) + u")" : label;
}

void Check_LogError(CheckContext& context, int test, std::u16string_view message,
                    const std::vector<TextArg>& arguments) {
    CheckReport& report = context.report;
    // Counts beyond the limit too, so that the total stays right when the list is full.
    ++report.count;
    if (report.findings.size() >= CheckMostFindings) return;
    report.findings.push_back({test, context.subject, context.number, Text_Format(message, arguments)});
}

bool Check_Subject(CheckContext& context, CheckSubject subject, std::uint64_t number,
                   const std::function<void()>& tests) {
    const CheckScope scope(context, subject, number);
    if (Check_Attempt(tests)) return true;
    // CheckScope restores subject and number only. An error amid an alternate fact would leave its
    // occurrence behind, and later labels would show it.
    context.occurrence = 0;
    Check_LogError(context, test_unreadable, u"data that can't be read");
    if (subject == CheckSubject::Individual)
        context.report.unreadable.Set(static_cast<RecordNo>(number), true);
    return false;
}

CheckReport Check_Run(const FamilyFile& file) {
    CheckContext context{.file = file};
    RunPasses(context);
    const auto is_harmless = [](const CheckFinding& finding) { return finding.test == CheckStrayPlaces; };
    if (!std::ranges::all_of(context.report.findings, is_harmless)) Lineage_NoteDamage(file);
    return std::move(context.report);
}

CheckRepair Check_RunFix(FamilyFile& file) {
    if (file.IsReadOnly()) Error(ErrorNoPermission);
    const UndoAction action(file, 0);
    CheckRepair repair;
    CheckContext check{.file = file};
    RunPasses(check);
    repair.found = check.report;
    for (int round = 0; round < most_rounds && !check.report.IsClean(); ++round) {
        CheckContext fix{.file = file, .fix = &file};
        // Mending relies on the claims of the check just done, as its own are only being gathered
        // while it runs.
        fix.claims_before = std::move(check.claims);
        Cache_MarkChanged(file);  // some repairs touch the header alone
        RunPasses(fix);
        const std::vector<CheckFinding> before = std::move(check.report.findings);
        check.report = {};
        check.claims.clear();
        // A record still marked from the last round would be reported as used twice.
        check.used.Clear();
        RunPasses(check);
        if (check.report.findings == before) break;  // nothing helps
    }
    repair.left = std::move(check.report);
    if (!repair.found.IsClean()) Lineage_NoteRepair(file, repair.left.IsClean());
    return repair;
}
