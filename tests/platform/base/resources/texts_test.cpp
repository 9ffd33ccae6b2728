/*
 * Checks how texts get from their tables to the user: arguments put into formats, conversion
 * between UTF-8 and UTF-16, lookup by number and the reading of table files. It also runs the
 * script check_texts.py on a small source tree made for the purpose, first without faults and then
 * with many, and compiles a data table to bytes. Much of the input is broken on purpose, because
 * damaged text has to give a defined result.
 */
#include "platform/base/resources/texts.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "platform/base/files/files.h"
#include "platform/base/resources/data_table.h"
#include "platform/base/resources/text_table.h"
#include "support/paths.h"

TEST(TextFormat, PutsArgumentsIn) {
    const std::vector<TextArg> args{u"Birth", 7LL, 2.5};
    // A null text marks a case where only the length is checked.
    struct {
        const char16_t* format;
        const char16_t* text;
    } cases[] = {
        {u"%s1 %s2", u"Birth 7"},
        {u"%s2/%s1/%s2", u"7/Birth/7"},
        {u"%s %d", u"Birth 7"},
        {u"%s1: %s %lu", u"Birth: Birth 7"},  // a numbered one doesn't use up the turn
        {u"%.3s|%5d|%s", u"Bir|    7|2.5"},
        {u"%-7s|%03u|%.2f", u"Birth  |007|2.50"},
        {u"%s %.3d", u"Birth 007"},
        {u"100% of %%s", u"100% of %s"},
        {u"%s3 %s9.", u"2.5 ."},  // missing ones are empty
        {u"%", u"%"},
        {u"%99999999999s1", nullptr},  // an absurd width has an end
    };
    for (const auto& row : cases) {
        const std::u16string text = Text_Format(row.format, args);
        if (row.text)
            EXPECT_EQ(ToUtf8(text), ToUtf8(row.text));
        else
            EXPECT_LT(text.size(), 2000u);
    }
    EXPECT_EQ(Text_Format(u"%s %s", {u"%s2 %d %s", u"end"}),
              u"%s2 %d %s end");  // arguments are never scanned
    // The name ends in a full stop and so does the sentence, so one of the two is dropped. In the
    // next case the dot belongs to ".pdf" and both stay.
    EXPECT_EQ(Text_Format(u"the wife of %s. She", {u"John Smith, Jr."}), u"the wife of John Smith, Jr. She");
    EXPECT_EQ(Text_Format(u"%s.pdf", {u"Smith Jr."}), u"Smith Jr..pdf");
    // The width counts the sign: -5 in four places is -005.
    EXPECT_EQ(Text_Format(u"%d %04d %c", {-5LL, -5LL, 0x41LL}), u"-5 -005 A");
    // 1e300 has 301 digits, so a floating value under %d must not be forced through an integer
    // type.
    EXPECT_EQ(Text_Format(u"%d", {1e300}).size(), 301u);
}

TEST(Unicode, ComesBackLetterByLetter) {
    const std::u16string text = u"Zoë Nuñez-李 \U0001F333\0 end";
    EXPECT_EQ(ToUtf16(ToUtf8(text)), text);
    // A sequence that can't be valid gives one U+FFFD for each of its bytes: two for the overlong
    // C0 AF, three for an encoded surrogate, four for a value above U+10FFFF. The literal with FF
    // is split because b would be read as another hex digit.
    struct {
        const char* bytes;
        const char16_t* text;
    } broken[] = {{"a\xFF"
                   "b",
                   u"a\uFFFD"
                   u"b"},
                  {"\xC3", u"\uFFFD"},
                  {"\xC0\xAF", u"\uFFFD\uFFFD"},
                  {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},
                  {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"}};
    for (const auto& row : broken) EXPECT_EQ(ToUtf16(row.bytes), row.text);
    // Half a surrogate pair has no UTF-8 form; EF BF BD is U+FFFD, and the x after it survives.
    EXPECT_EQ(ToUtf8(std::u16string(1, 0xD800) + u"x"), "\xEF\xBF\xBDx");
}

TEST(Texts, AreFoundByTheirNumbers) {
    // The addresses are compared, not the texts: asking again must give the same object.
    EXPECT_EQ(&Label(377), &Label(377));
    EXPECT_EQ(Label(495), "\r\n");
    EXPECT_EQ(Label(505)[0], 3);
    // An unknown number gives an empty text rather than an error.
    EXPECT_EQ(Label(-1), "");
    EXPECT_EQ(Label(123456), "");
    ASSERT_TRUE(String_Initialize());
    EXPECT_EQ(String_Load(92140), String_Load(26604));
    EXPECT_EQ(String_Load(700003), String_Load(1187));
    EXPECT_EQ(String_Load(2488), String_Load(2486) + u" " + String_Load(2487));
    EXPECT_EQ(KinResString(3), u"Grandparents");
    EXPECT_EQ(Text_ReplaceTokens(u"#A and #A"), u"Vinekeep and Vinekeep");
}

TEST(Texts, AFileOfAnyContentIsRead) {
    const std::string path = File_TempFile("texts.tsv");
    // Only 7, 3 and 65539 make rows. The empty line, the one without a number, the 12 without a
    // text and the number that is too large are skipped, and the rows need not be in order. The
    // last line has no line end and is very long.
    std::ofstream(path, std::ios::binary)
        << "7\tseven\\t\\\\\\x41\\n\r\nno number\n\n12\n3\tthree\tsd\n"
        << "99999999999\ttoo large\n65539\tlast" << std::string(100000, 'x');
    TextTable table;
    ASSERT_TRUE(table.Load(path));
    // Escapes are decoded on loading, while the carriage return of the line end is cut off.
    EXPECT_EQ(table.Text(7), "seven\t\\A\n");
    EXPECT_EQ(table.Text(3), "three");
    EXPECT_EQ(table.Text(65539).size(), 100004u);
    EXPECT_EQ(table.Rows().size(), 3u);
    EXPECT_FALSE(table.Load(path + ".missing"));
    // A failed load leaves the table empty instead of keeping the rows of the previous file.
    EXPECT_EQ(table.Text(7), "");
    File_Delete(path);
}

// The build's own check, on texts and code with one fault of each kind.
TEST(Texts, TheBuildFindsFaults) {
    const std::string root = File_TempFile("checked");
    const std::string command =
        "mkdir -p " + root + "/src " + root + "/resources/texts/user " + root + "/resources/data && cd " +
        root +
        " && touch resources/texts/labels.tsv resources/texts/help.tsv resources/texts/kinship.tsv"
        " resources/texts/batch.tsv";
    ASSERT_EQ(std::system(command.c_str()), 0);
    auto write = [&](const char* name, const char* text) { std::ofstream(root + "/" + name) << text; };
    // Runs the check and returns its report. The exit status must be a failure exactly when
    // something was reported, and the temporary folder is cut out of the lines so that they can be
    // compared as fixed text.
    auto faults = [&] {
        const std::string run =
            "\"" + SourceFolder() + "/tools/check_texts.py\" " + root + " > " + root + "/faults";
        const bool failed = std::system(run.c_str()) != 0;
        // A report that can't be read becomes "?", which matches no expected result.
        std::string lines = File_ReadAll(root + "/faults").value_or("?");
        EXPECT_EQ(failed, !lines.empty());
        for (std::size_t at; (at = lines.find(root + "/")) != lines.npos;) lines.erase(at, root.size() + 1);
        return lines;
    };
    write("resources/texts/errors.tsv", "1\t4\tSorry\n");
    write("resources/data/label_stocks.tsv", "100\t4010\t20\t3500\n");
    // Part[2] names the series 5 and 6, so Text::Part + 1 is a proper request. Kind[2 of 3] allows
    // a gap: 10 and 12 stand, 11 does not. Text 20 has no name, but its number occurs in
    // label_stocks.tsv.
    write("resources/texts/user/books.tsv",
          "5 Part[2]\t%s1 of %s2\tsd\n6\tsecond\n7 Greeting\tplain 100 %\n10 Kind[2 of 3]\tone\n12\tthree\n"
          "20\tof data\n");
    // The number in the comment must not count as a request, and the comma inside f(b, c) must not
    // count as a third argument.
    write("src/good.cpp",
          "// String_Load(99)\nString_Load(Text::Greeting); String_Load(Text::Part + 1); "
          "String_Load(Text::Kind + kind);\n"
          "Text_Format(String_Load(Text::Part), {a, f(b, c)}); Error(0);\n");
    // The clean tree comes first, so that the faults found later can only come from what is
    // changed below.
    EXPECT_EQ(faults(), "");
    write("resources/texts/user/books.tsv",
          "5 Part\t%s1 of %s2\tsd\n4 Early\tearly\n7 A\t%s %s\ts\n8 B\t%d\ts\n9 C\t\\q \n65541 "
          "Again\tagain\nnothing\n"
          "65550 Three[3]\tone\n65551\ttwo\n65553\tfour\n");
    write("src/bad.cpp",
          "\nif (on) String_Load(on ? 77 : Text::Part);\nError(2 /*Sorry*/);\n"
          "Text_Format(String_Load(Text::Part), {a});\n"
          "Text::Early, Text::A, Text::B, Text::C, Text::Three;\n"
          "UndoAction action(file, SortAction); form = {.action = 11};\n");
    // It uses Greeting and Kind, which the new books.tsv no longer has.
    write("src/good.cpp", "");
    // Order counts as well as wording. 65541 is 65536 + 5 and is reported as a second 5; Three[3]
    // claims 65550 to 65552, of which only two stand.
    EXPECT_EQ(
        faults(),
        "resources/texts/user/books.tsv:2: number 4 stands after 5\n"
        "resources/texts/user/books.tsv:3: text 7: %s has no argument (column 3 names 1)\n"
        "resources/texts/user/books.tsv:4: text 8: %d doesn't fit argument 1, s\n"
        "resources/texts/user/books.tsv:5: text 9: a backslash goes with n, r, t, xNN or another backslash\n"
        "resources/texts/user/books.tsv:5: text 9: editors cut a blank at the end, so write it \\x20\n"
        "resources/texts/user/books.tsv:6: number 65541 stands twice (as 5)\n"
        "resources/texts/user/books.tsv:7: not number Name<TAB>text[<TAB>arguments]\n"
        "src/bad.cpp:6: .action = 11: ask for the text by its name\n"
        "src/bad.cpp:2: String_Load(77): ask for the text by its name\n"
        "src/bad.cpp:3: Error(2): ask for the text by its name\n"
        "src/bad.cpp:4: text 5 takes 2 arguments, not 1\n"
        "src/bad.cpp:6: UndoAction(SortAction): only undo.tsv names what can be undone\n"
        "resources/texts/user/books.tsv:8: 2 texts stand from 65550 to 65552, not 3\n"
        "resources/texts/user/books.tsv:10: text 65553 has no name and belongs to no series, so nobody can "
        "ask for it\n"
        "resources/texts/user/books.tsv:6: nobody asks for text 65541 by its name Again\n");
}

TEST(DataTable, BecomesBytes) {
    using Bytes = std::vector<std::uint8_t>;
    // A size word holds until the next one, and low bytes come first: 1850 is 0x073A and gives 3A
    // 07, -3 gives FD FF, and the 1 after longs takes four bytes. The two quotes at the end are a
    // second, empty text, hence two zeros in a row.
    EXPECT_EQ(DataTable_Compile("# years\nwords 1850 -3\t7 bytes 255\nlongs 1 # one\n\"Abe L.\"\"\""),
              (Bytes{0x3A, 7, 0xFD, 0xFF, 7, 0, 255, 1, 0, 0, 0, 'A', 'b', 'e', ' ', 'L', '.', 0, 0}));
    // One bad word spoils the whole table: the result is empty, not the part read so far.
    for (const char* broken : {"1 two", "\"open", "1x"})
        EXPECT_EQ(DataTable_Compile(broken), Bytes{}) << broken;
}
