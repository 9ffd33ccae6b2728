#pragma once
// A run of the batch processor, compared as a whole: all that its operator sees, and every file that is new,
// changed or gone, stand in tests/looks (support/kept_text.h).

#include <regex>

#include "batch_test.h"
#include "exchange/gedcom/export/export.h"
#include "platform/base/errors/error.h"
#include "rpx/disc/container.h"
#include "rpx/disc/tree_info.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"
#include "support/kept_text.h"

class KeptRun : public BatchTest {
  protected:
    KeptRun() { Set("ProgressInterval", 3000); }  // how often a count is shown doesn't hang on the machine

    // Whom a family file holds, with all that it says about them, and who sent it.
    std::string Tree(const std::string& path) const {
        std::string tree;
        const RpxError error = Rpx_Try(RPX_FILE_BAD, path, [&] { tree = ReadTree(path); });
        return error ? error.Text() + "\n" : tree;
    }
    std::string ReadTree(const std::string& path) const {
        const std::string copy = home + "copy.vkw", gedcom = home + "copy.ged";
        File_Delete(copy);
        if (path.ends_with(".CMV"))
            RpxBox_Expand(copy, path);
        else
            Rpx_CopyFileKeepTime(copy, path);
        const std::string sender =
            RpxSubmit_ExistsFile(copy) ? RpxSubmitData_ToText(RpxSubmit_ReadFile(copy)) : "";
        Ged_ExportToPath(*Db_Open(copy), gedcom, FIELDCODE_NONE, GedDestination::Vinekeep, true);
        const std::string text = Get(gedcom);
        return sender + text.substr(text.find("\n0 ") + 1);  // without the head, which tells of today
    }

    // The files of a folder that are new or changed since it was last asked, and those that are gone.
    std::string News(const std::string& folder) {
        std::map<std::string, std::string> now;
        for (const std::string& path : Rpx_ListFiles(folder)) now[path] = Get(path);
        std::string news;
        for (const auto& [path, bytes] : now) {
            const auto known = files_.find(path);
            if (known == files_.end() || known->second.empty() || !bytes.starts_with(known->second))
                news += "==== " + path + "\n" + Once(path, Text(path, bytes));
            else if (known->second != bytes)
                news += "==== behind " + path + "\n" + Text(path, bytes.substr(known->second.size()));
        }
        for (const auto& [path, bytes] : files_)
            if (path.starts_with(folder) && !now.contains(path)) news += "==== gone: " + path + "\n";
        std::erase_if(files_, [&](const auto& file) { return file.first.starts_with(folder); });
        files_.merge(now);
        return news;
    }
    std::string Text(const std::string& path, const std::string& bytes) const {
        if (path.ends_with(".CMV") || (path.ends_with(".vkw") && bytes.size() > 100)) return Tree(path);
        if (bytes.empty()) return {};
        if (Rpx_FileName(path).starts_with("cont") && path.ends_with(".rpx")) return Trees(path);
        if (bytes.find('\0') != bytes.npos) return {};
        return bytes.ends_with('\n') ? bytes : bytes + "(no end of line)\n";
    }
    // What the records of a CD's trees hold beside what its lists show.
    static std::string Trees(const std::string& path) {
        const RpxRecordFile file = RpxTreeInfo_OpenRead(path);
        std::string trees;
        for (std::size_t i = 0; i < file.Count(); ++i) {
            const RpxTreeInfo info = RpxTreeInfo_FromRecord(file.Read(i));
            trees += std::to_string(info.sequence) + " " + info.title + ", sent by " + info.submitter +
                     ", books " + std::to_string(info.extra_books) + ", sources " +
                     std::to_string(info.sources) + "\n";
        }
        return trees;
    }
    // A long text is told in full where it comes first.
    std::string Once(const std::string& path, const std::string& text) {
        if (text.size() < 100) return text;
        const auto [first, is_new] = told_.try_emplace(text, path);
        return is_new ? text : "(the same as " + first->second + ")\n";
    }

    // What is another on each day and machine gets a name.
    std::string Tidy(std::string text) const {
        const std::tm today = Rpx_LocalTime();
        const auto replace = [&](const std::string& what, const std::string& name) {
            for (std::size_t at = 0; (at = text.find(what, at)) != text.npos; at += name.size())
                text.replace(at, what.size(), name);
        };
        replace("\r\n", "\n");
        replace(home, "~/");
        for (const std::string& date : {Rpx_DateText(today), Rpx_MonthDayYear(DateSystem())})
            replace(date, "<today>");
        replace(Rpx_FileName(RpxFolders().DailyRows()), "<rows of today>");
        replace(Rpx_Padded(today.tm_mon + 1, 2) + Rpx_Padded(today.tm_mday, 2) + Rpx_Padded(today.tm_year, 2),
                "<folder of today>");
        char day[16];
        std::strftime(day, sizeof day, "%b %d ", &today);
        replace(day, "<day> ");
        text = std::regex_replace(text, std::regex(R"(\b\d\d:\d\d:\d\d(\. *\d+)?\b)"), "<time>");
        text = std::regex_replace(text, std::regex(R"(\b\d{6}\b|SIZE: +\d{5}\b)"),
                                  "<size>");  // of a family file, and packed
        text = std::regex_replace(text, std::regex(R"((\.cpp, line )\d+)"), "$1<n>");
        // A long path begins a line of its own.
        return std::regex_replace(text, std::regex(R"((Log of the GEDCOM file)\s+(<day> <time> - )?~)"),
                                  "$1 ~");
    }

    // Several runs can be told in one text, each below its heading.
    void Tell(const std::string& heading, const std::string& folder = {}) {
        seen_ +=
            "######## " + heading + "\n" + std::exchange(op.seen, {}) + (folder.empty() ? "" : News(folder));
    }
    void ExpectSeen(const std::string& stage) {
        ExpectAsKept("batch_" + stage, Tidy(std::exchange(seen_, {})));
    }
    void ExpectSeen(const std::string& stage, const std::string& folder) {
        seen_ += std::exchange(op.seen, {}) + News(folder);
        ExpectSeen(stage);
    }

  private:
    std::map<std::string, std::string> files_, told_;
    std::string seen_;
};
