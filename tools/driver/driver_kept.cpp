// The steps that compare a whole window, or a page, with how it was when somebody last found it right.

#include <QDir>
#include <QFile>
#include <QProcess>
#include <algorithm>
#include <iterator>

#include "driver/driver.h"

namespace {

// What a program writes when it finds nothing wrong.
std::string Run(const QString& program, const QStringList& arguments, const std::string& input = {}) {
    QProcess process;
    process.start(program, arguments);
    process.write(input.data(), static_cast<qint64>(input.size()));
    process.closeWriteChannel();
    process.waitForFinished();
    const std::string answer = process.readAllStandardOutput().toStdString();
    if (process.exitStatus() != QProcess::NormalExit || process.exitCode() != 0)
        throw NotYet{answer + process.readAllStandardError().toStdString()};
    return answer;
}

// As the command `drive` names it, and tests in C++ (tests/support/paths.cpp).
QString TestsFolder() { return qEnvironmentVariable("TESTS"); }

// The same of a tool beside this file.
std::string Ask(const QString& tool, QStringList arguments, const std::string& input = {}) {
    // Behind the command may stand a script that looks for Python, and takes far longer than these tools.
    static const QString python =
        QString::fromStdString(Run("python3", {"-c", "import sys; print(sys.executable)"})).trimmed();
    arguments.prepend(TestsFolder() + "/../tools/driver/" + tool);
    return Run(python, arguments, input);
}

void Compare(const QString& name, const std::string& shown, const char* tolerance) {
    QFile kept(TestsFolder() + "/looks/" + name + ".txt");
    if (kept.open(QIODevice::ReadOnly) && kept.readAll().toStdString() == shown) return;
    Ask("looks.py", {name, tolerance}, shown);
}

}  // namespace

std::vector<DriverAction> Driver_Looks(const QString& name) {
    return {[name] { Compare(name, Driver_ActiveText(), "5"); }};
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
    actions.push_back([=] { Compare(name, Ask("paper.py", {file}), "1"); });
    return actions;
}
