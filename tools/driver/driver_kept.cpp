// The steps that compare a whole window, or a page, with how it was when somebody last found it right.

#include <QDir>
#include <QFile>
#include <QProcess>
#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "driver/driver.h"
#include "support/same_line.h"

namespace {

// What a program writes when it finds nothing wrong.
std::string Run(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    const std::string answer = process.readAllStandardOutput().toStdString();
    if (process.exitStatus() != QProcess::NormalExit || process.exitCode() != 0)
        throw NotYet{answer + process.readAllStandardError().toStdString()};
    return answer;
}

// As the command `drive` names it, and tests in C++ (tests/support/paths.cpp).
QString TestsFolder() { return qEnvironmentVariable("TESTS"); }

// Each text, line, shape and picture on the pages of a PDF file.
std::string OnPaper(const QString& file) {
    // Behind the command may stand a script that looks for Python, and takes far longer than the tool.
    static const QString python =
        QString::fromStdString(Run("python3", {"-c", "import sys; print(sys.executable)"})).trimmed();
    return Run(python, {TestsFolder() + "/../tools/driver/paper.py", file});
}

void Compare(const QString& name, const std::string& shown, double tolerance) {
    QFile file(TestsFolder() + "/looks/" + name + ".txt");
    if (Driver_KeepsLooks()) {
        if (!file.open(QIODevice::WriteOnly))
            throw std::runtime_error("can't write " + file.fileName().toStdString());
        file.write(shown.data(), static_cast<qint64>(shown.size()));
        return;
    }
    const std::string kept = file.open(QIODevice::ReadOnly) ? file.readAll().toStdString() : "";
    if (const std::string changes = Driver_Changes(SplitLines(kept), SplitLines(shown), tolerance);
        !changes.empty())
        throw NotYet{"It looks different from " + name.toStdString() +
                     ".txt (VINEKEEP_LOOKS=keep takes it over; then read git diff):\n" + changes};
}

}  // namespace

bool Driver_KeepsLooks() { return qEnvironmentVariable("VINEKEEP_LOOKS") == u"keep"; }

std::string Driver_Changes(const TextLines& before, const TextLines& now, double tolerance) {
    std::string changes;
    CompareLines(
        before, now, [=](const auto& was, const auto& is) { return IsSameLine(was, is, tolerance); },
        [&](char sign, const std::string& line) {
            if (sign != ' ') changes += std::string(1, sign) + ' ' + line + '\n';
        });
    return changes;
}

std::vector<DriverAction> Driver_Looks(const QString& name) {
    return {[name] { Compare(name, Driver_ActiveText(), 5); }};
}

std::vector<DriverAction> Driver_Paper(const QString& text) {
    const QString name = text.section(' ', 0, 0);
    QString file = text.section(' ', 1);
    std::vector<DriverAction> actions;
    if (file.isEmpty()) {
        file = "~/" + name + ".pdf";
        // The same page may be compared again, as after Undo.
        actions.emplace_back([=] { QFile::remove(QDir::homePath() + file.mid(1)); });
        for (const std::string& step :
             {std::string("key Ctrl+P"), std::string("click Print"), "file " + file.toStdString()})
            std::ranges::move(Driver_Understand(step), std::back_inserter(actions));
    }
    file.replace('~', QDir::homePath());
    actions.push_back([=] { Compare(name, OnPaper(file), 1); });
    return actions;
}
