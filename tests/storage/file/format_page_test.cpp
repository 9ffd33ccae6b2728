// docs/family-file.md must be enough to read a family's data without this program: a reader written from that
// page alone finds what was entered.

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/family_test.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"
#include "support/paths.h"

namespace {

// Writes people byte by byte and has a separate Python script read the closed file, so that a test
// compares the layout on disk with what was entered and doesn't rest on this program's own reading
// code.
class FormatPageTest : public FamilyTest {
  protected:
    // The first 46 bytes of a name stand in the record, the rest in a chain.
    void AddPerson(std::u16string_view name, int birth_year) {
        // Eight bytes come before the text and each unit takes two, which leaves room for (106 -
        // 8) / 2 = 49 units; a longer name must not be passed.
        Bytes stored(106);
        for (std::size_t i = 0; i < name.size(); ++i) Store16(&stored[8 + 2 * i], ToStoredUnit(name[i]));
        const RecordNo n = Ind_TakeRecord(*file);
        RecordNo rest = 0;
        // Bytes 8 to 45 hold 19 units, so 18 fit with a zero behind them. The name of Wolfgang
        // below has 37 and needs the chain, which gets the other 60 bytes.
        if (name.size() > 18) rest = Chain_Write(*file, 0, std::span(stored).subspan(46), IND_NAME, n);
        std::uint8_t* record = Ind_GetForWrite(*file, n);
        std::fill_n(record, IndRecordSize, std::uint8_t{0});
        Store32(record, birth_year ? DateSet(birth_year, 3, 1, DatePlain).first : Date1stHalfEmpty);
        Store32(record + 24, rest);
        std::copy_n(stored.begin(), 46, record + 78);
    }

    std::string Read(const std::string& arguments) {
        // The script needs a file that is written out. Closing leaves `file` null, so TearDown
        // skips its check and a test can't use the file after this.
        Db_Close(file);
        const std::string out = File_TempFile("read.txt");
        const std::string command = "PYTHONIOENCODING=utf-8 python3 \"" + SourceFolder() +
                                    "/tests/storage/read_family_file.py\" " + path + " " + arguments + " > " +
                                    out;
        EXPECT_EQ(std::system(command.c_str()), 0);
        return *File_ReadAll(out);
    }
};

}  // namespace

TEST_F(FormatPageTest, ThePeople) {
    AddPerson(u"Anna \\Berg\\", 1850);
    AddPerson(u"Wolfgang Amadeus \\von Hohenstein\\ Jr.", 0);
    AddPerson(u"\u0418\u0432\u0430\u043D \u20AC", 1999);
    EXPECT_EQ(Read(""), "Anna Berg 1850\nWolfgang Amadeus von Hohenstein Jr. \nИван € 1999\n");
}

TEST_F(FormatPageTest, LongTextsInALargeFile) {
    // Puts 600,000 bytes of other chains into the file before the line is written.
    for (int i = 0; i < 3000; ++i) Chain_Write(*file, 0, Bytes(200, 1), IND_GROUP_G, 1);
    RecordNo line =
        Line_WritePart(*file, 1, 0, IND_STREET_1, u"\u201C5 Sk\u00F3garv\u00F6r\u00F0ur\u201D \U0001F333");
    line = Line_WritePart(*file, 1, line, IND_CITY,
                          u"\u0418\u0440\u043A\u0443\u0442\u0441\u043A " + std::u16string(100, u'x'));
    EXPECT_EQ(Read(std::to_string(line)), "“5 Skógarvörður” 🌳\n\nИркутск " + std::string(100, 'x') + "\n");
}
