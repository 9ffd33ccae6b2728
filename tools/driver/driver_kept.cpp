// The steps that compare a whole window, or a page, with how it was when somebody last found it right.

#include <QDir>
#include <QFile>
#include <QProcess>
#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "driver/driver.h"

namespace {

// What a program writes when it finds nothing wrong.
std::string Run(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished(-1);  // half a minute isn't enough for a map on a busy machine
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

QString PathOf(const QString& name) { return TestsFolder() + "/looks/" + name + ".txt"; }

std::string Kept(const QString& name) {
    QFile file(PathOf(name));
    return file.open(QIODevice::ReadOnly) ? file.readAll().toStdString() : "";
}

void Keep(const QString& name, const std::string& text) {
    QFile file(PathOf(name));
    if (!file.open(QIODevice::WriteOnly))
        throw std::runtime_error("can't write " + file.fileName().toStdString());
    file.write(text.data(), static_cast<qint64>(text.size()));
}

void Compare(const QString& name, const std::string& shown, double tolerance) {
    if (Driver_KeepsLooks()) return Keep(name, shown);
    if (const std::string changes = Lines_Changes(SplitLines(Kept(name)), SplitLines(shown), tolerance);
        !changes.empty())
        throw NotYet{"It looks different from " + name.toStdString() +
                     ".txt (VINEKEEP_LOOKS=keep takes it over; then read git diff):\n" + changes};
}

QString OpeningLook(const std::string& kind) {
    return "windows/" + QString::fromStdString(kind).replace('/', '-').replace(' ', '_');
}

// What the active window shows, as far as it differs from how such windows look when they open. What is kept
// beside those looks is about one of them, whose name it begins with.
std::string ActiveText(const QString& name) {
    std::string text;
    for (const WindowLook& look : Driver_ActiveLook())
        if (!name.startsWith("windows/") || name.startsWith(OpeningLook(look.kind)))
            text += "window " + look.kind + '\n' + Look_Changes(Driver_OpeningLook(look.kind), look);
    return text;
}

}  // namespace

bool Driver_KeepsLooks() { return qEnvironmentVariable("VINEKEEP_LOOKS") == u"keep"; }

WindowLook Driver_OpeningLook(const std::string& kind) { return Look_Read(kind, Kept(OpeningLook(kind))); }

void Driver_KeepOpeningLook(const WindowLook& look) { Keep(OpeningLook(look.kind), Look_Write(look)); }

std::string Driver_StateOf(const std::string& kind, const std::string& changes) {
    for (const std::string state : {"in a new file", "with a family"})
        if (Kept(OpeningLook(kind + ' ' + state)) == "window " + kind + '\n' + changes)
            return "as " + state + '\n';
    return "";
}

std::vector<DriverAction> Driver_Looks(const QString& name) {
    return {[name] { Compare(name, ActiveText(name), 5); }};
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
