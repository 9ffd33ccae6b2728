// A week's post on its way through all stages. All that the operator sees and all that the stages write is
// compared with the texts in tests/looks: see support/kept_text.h.

#include <regex>

#include "../batch_test.h"
#include "exchange/gedcom/export/export.h"
#include "rpx/disc/container.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"
#include "support/kept_text.h"

namespace {

// People that every step has something to say about.
constexpr const char* kBerg = R"(0 HEAD
1 SOUR TRIAL
2 VERS 4.2
1 DATE 4 MAR 1999
1 SUBM @S@
1 CHAR UTF-8
0 @S@ SUBM
1 NAME Anna Maria /Berg/
1 ADDR 1 Elm St
2 CONT Back yard
2 CITY Springfield
2 STAE il
2 POST 62701
2 CTRY u.s.
1 PHON 217 555 0100
0 @I1@ INDI
1 NAME Carl /Berg/
1 SEX M
1 BIRT
2 DATE 3 MAY 1800
2 PLAC Hamburg, Germany
1 DEAT
2 DATE 1871
2 PLAC Springfield, Illinois
1 OCCU Smith
2 SOUR @R1@
3 PAGE 7
1 NOTE He walked to Kiel.
1 FAMS @F1@
0 @I2@ INDI
1 NAME Eva /Lind/
1 SEX F
1 BIRT
2 DATE 1805
2 PLAC Uppsala, Sweden
1 FAMS @F1@
0 @I3@ INDI
1 NAME Dr. OTTO (Ottel) /berg/
1 SEX M
1 BIRT
2 DATE 1830
2 PLAC Detroit, Michigan
1 FAMC @F1@
1 FAMS @F2@
0 @I4@ INDI
1 NAME Ida /Holm/
1 SEX F
1 BIRT
2 DATE 1822
1 FAMS @F2@
0 @I5@ INDI
1 NAME Max /Berg/
1 SEX M
1 BIRT
2 DATE 1851
1 FAMC @F2@
0 @I6@ INDI
1 NAME Liv /Berg/
1 SEX F
1 NOTE Qzxsecret
0 @I7@ INDI
1 NAME Bambi
1 BIRT
2 DATE 1840
1 NOTE What a load of bullshit.
0 @I8@ INDI
1 NAME Grey /Mare/
1 BIRT
2 DATE 1841
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 CHIL @I3@
1 MARR
2 DATE 1828
2 PLAC Chicago, Illinois
0 @F2@ FAM
1 HUSB @I3@
1 WIFE @I4@
1 CHIL @I5@
0 @R1@ SOUR
1 TITL Guild roll
0 TRLR
)";

struct Week : BatchTest {
    Week() {
        Put(post + "a.sub/Berg.GED", kBerg);
        Put(post + "a.sub/old/copy.ged", kBerg);
        Put(post + "a.sub/SUBMITTER.INF",
            "a|b|1/2/2000|c|||||||||USA|anna@berg.org|555\r\nThe old bible is with me.");
        Put(post + "b.sub/1.ged", Gedcom("Jim /Jones/"));
        Put(post + "b.sub/2.ged", Gedcom("Joe /Jones/") + "1 what is this\n");
        Put(post + "c.sub/all.zip", "PK");
        Put(post + "d.sub/mine.vkw", "damaged");
        std::filesystem::create_directories(post + "e.sub");
        Put(post + "f.sub/letter.doc", "Dear sirs");
        Put(post + "g.sub/picture.jpg", "JFIF");
        for (const char* volume : {"g.sub/late.ged", "h.sub/again.ged"})
            Put(post + volume, Gedcom("Late /Comer/") + (volume[0] == 'g' ? "\n" : ""));
    }

    // Whom a family file holds, with all that it says about them, and who sent it.
    std::string Tree(const std::string& path) const {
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
        for (const auto& [path, bytes] : now)
            if (const auto known = files_.find(path); known == files_.end() || known->second != bytes)
                news += "==== " + path + "\n" + Once(path, Text(path, bytes));
        for (const auto& [path, bytes] : files_)
            if (path.starts_with(folder) && !now.contains(path)) news += "==== gone: " + path + "\n";
        std::erase_if(files_, [&](const auto& file) { return file.first.starts_with(folder); });
        files_.merge(now);
        return news;
    }
    std::string Text(const std::string& path, const std::string& bytes) const {
        if (path.ends_with(".CMV") || (path.ends_with(".vkw") && bytes.size() > 100)) return Tree(path);
        if (bytes.empty() || bytes.find('\0') != bytes.npos) return {};
        return bytes.ends_with('\n') ? bytes : bytes + "(no end of line)\n";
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
        replace(Rpx_DateText(today), "<today>");
        replace(Rpx_FileName(RpxFolders().DailyRows()), "<rows of today>");
        replace(Rpx_Padded(today.tm_mon + 1, 2) + Rpx_Padded(today.tm_mday, 2) + Rpx_Padded(today.tm_year, 2),
                "<folder of today>");
        // How large a family file is, the data file tells, and the day's rows again.
        std::set<std::string> sizes;
        const std::regex size(R"((?:VKW FILE SIZE: +|FileSize=)(\d+))");
        for (std::sregex_iterator at(text.begin(), text.end(), size), end; at != end; ++at)
            sizes.insert((*at)[1]);
        for (const std::string& bytes : sizes) replace(bytes, "<size>");
        char day[16];
        std::strftime(day, sizeof day, "%b %d ", &today);
        replace(day, "<day> ");
        text = std::regex_replace(text, std::regex(R"(\b\d\d:\d\d:\d\d(\. *\d+)?\b)"), "<time>");
        // A long path begins a line of its own.
        return std::regex_replace(text, std::regex(R"((Log of the GEDCOM file)\s+(<day> <time> - )?~)"),
                                  "$1 ~");
    }

    void ExpectSeen(const std::string& stage, const std::string& folder) {
        ExpectAsKept("batch_" + stage, Tidy(std::exchange(op.seen, {}) + News(folder)));
    }

  private:
    std::map<std::string, std::string> files_, told_;
};

TEST_F(Week, FromThePostToTheDisc) {
    Set("AllowOtherFiles", 1);
    op.shows_files = true;
    ASSERT_EQ(Load(), 0) << op.read;
    ExpectSeen("load", root);

    op.edit = [&](RpxEntry& entry) {
        op.Note(RpxSubmitData_ToText(entry.record) + "info: " + entry.info.value_or("(none)"));
        if (entry.record.sequence != 1) return true;
        entry.record.comments = {"first", "second", "third", "fourth"};
        entry.record.customer_number = 1000000;
        entry.record.customer_code = "BER62701";
        return true;
    };
    ASSERT_EQ(Enter(), 0) << op.read;
    ExpectSeen("in", root);

    op.list = home + "trees.lst";
    Put(op.list,
        "# of this week\n; root/loaded/00000000/00000001.vkw \r\nroot/loaded/00000000/00000003.vkw\n" + root +
            "loaded/00000000/00000007.vkw\nroot/loaded/00000000/00000008.vkw\nroot/letter.txt\nroot/"
            "00000099.vkw\n");
    ASSERT_EQ(Stage(RpxMode::Munge), 0) << op.read;
    ExpectSeen("munge", root);
    Put(root + "CdWork/remove.lst", "3");
    ASSERT_EQ(Stage(RpxMode::Index), 0) << op.read;
    ExpectSeen("index", root);
}

TEST_F(Week, OneFileAlone) {
    Put(home + "one/Berg.ged", std::string(kBerg) + "1 what is this\n");
    ASSERT_EQ(Stage(RpxMode::All, {.input = home + "one/Berg.ged", .log = home + "one/run.log"}), 0);
    ExpectSeen("one_file", home + "one/");
    Put(home + "one/Berg.ged", "no tree at all");
    ASSERT_EQ(Stage(RpxMode::All, {.input = home + "one/Berg.ged", .log = home + "one/run.log"}),
              RPX_FILE_BAD);
    ExpectSeen("one_bad_file", home + "one/");
}

}  // namespace
