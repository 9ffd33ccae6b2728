// made_up_report FILE [cut|many]: a new family file with made-up people, to-do items and results of a name
// search, which nothing else can make. With "cut", the results lack their end; with "many" there are 300 long
// items more.

#include <cstdio>

#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "namesearch/report/file_report.h"
#include "namesearch/report/report_file.h"
#include "namesearch/rows/journal_list.h"
#include "platform/base/resources/texts.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"

namespace {

// In the order of the entries in SourceList, counted from 1; the ids there are other numbers.
enum Sources { Census = 1, Marriages, Land };

// Adds a new record to the file and gives it a name, which is expected in UTF-8.
RecordNo Person(FamilyFile& file, const std::string& name, Sex sex) {
    const RecordNo person = Rec_NewInd(file, sex);
    Ind_SetName(file, person, IND_NAME, Name_SetText(ToUtf16(name)));
    return person;
}

NsReport SourceList() {
    // The flags given here come on top of the four that all three sources share.
    const auto source = [](int id, int flags, const char* name) {
        return NsSource{.id = static_cast<std::uint16_t>(id),
                        .flags = static_cast<std::uint16_t>(SourceSearchable | SourceUnique | SourceHasDate |
                                                            SourceHasPlace | flags),
                        .names = {name, "Made-up archive", "1850 to 1900"},
                        .code_char = 'A'};
    };
    return {.version = 22,
            .first_disc_number = 9001,
            .disc_count = 1,
            .disc_letters = "A",
            .index_title = "Made-up index",
            .sources = {source(10, SourceExtended | SourceByRecord, "Census of 1880"),
                        source(20, SourceOfCouples, "Marriage index"), source(30, 0, "Land records")}};
}

// The order matters: people first, since hits refer to their records, then the report, which is
// saved when all hits are in, and the journal last.
void Fill(FamilyFile& file) {
    const RecordNo husband = Person(file, "John Miller", SexMale),
                   wife = Person(file, "Mary Stone", SexFemale);
    const RecordNo marriage = Rec_NewMrg(file);
    // The flag is true for the husband and false for the wife.
    Rec_AddMarriage(file, husband, marriage, true);
    Rec_AddMarriage(file, wife, marriage, false);
    DBPrefsSetCurrentInd(file, husband);
    DBPrefsSetCurrentMrg(file, marriage);

    NsFile report;
    report.MergeSources(SourceList());
    // Enters one hit for a person and scores it at once, through what AddHit returns. Year and
    // region are the same for all hits.
    const auto add = [&](RecordNo person, Sources source, int score, const std::string& first,
                         const std::string& last) {
        constexpr std::uint8_t year = 75, region = 17;
        report.SetScore(report.AddHit(person, source, person, {first, last, year, region}), score);
    };
    add(husband, Census, 13, "Jno.", "Miller");
    add(husband, Marriages, 14, "John", "Miller");
    // The ü is a single byte here, as in Latin-1, unlike the names given to Person. The escape
    // ends before the "l", which is no hex digit.
    add(husband, Marriages, 14, "Johann", "M\xFCller");
    add(wife, Marriages, 14, "Maria", "Stone");
    add(wife, Land, 9, "M.", "Stone");
    // Stops before Z: 25 women, "Ann Brook" to "Ynn Brook", with one hit each, which makes 30 hits
    // in all.
    for (char letter = 'A'; letter < 'Z'; ++letter) {
        // The std::string is needed: a char plus a plain literal would move a pointer instead of
        // joining text.
        const std::string given = letter + std::string("nn");
        add(Person(file, given + " Brook", SexFemale), Land, 13, given, "Brook");
    }
    // The people are counted only now, so that the women from the loop are among them.
    report.FinishSearch(NsByDiscs, 60, Ind_GetCount(file), Ind_GetCount(file));
    report.Save(file);

    Journal(file).MakeDefaults();
    NsJournal_Store(file, {.text = u"Order the will of John Miller", .category = u"Court", .priority = 2});
}

void AddLongItems(FamilyFile& file) {
    for (int n = 1; n <= 300; ++n) {
        std::string text;
        // One to twelve sentences of 40 characters: item 12 has one, item 11 has twelve. The
        // number after "end" makes each text different and shows whether it is there to its last
        // word.
        for (int i = 0; i <= n % 12; ++i) text += "Read the parish book once more, slowly. ";
        NsJournal_Store(file, {.text = ToUtf16(text + "end" + std::to_string(n)),
                               .category = u"Church",
                               .date = DateSystem(),
                               .priority = 1 + n % 5});
    }
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::puts("made_up_report FILE [cut|many]"), 2;
    // All four must have run before the file is created and filled.
    String_Initialize();
    Db_Startup();
    Model_Startup();
    NsFile_Startup();
    std::unique_ptr<FamilyFile> file = Db_Create(arguments[1]);
    Fill(*file);
    // Any other word leaves the file as Fill made it.
    const std::string mode = count > 2 ? arguments[2] : "";
    if (mode == "many") AddLongItems(*file);
    if (mode == "cut") {
        // Needs the report that Fill has saved. The first half of its bytes, rounded down, is
        // written back from the start.
        const Bytes stream = *NsStream_Read(*file);
        NsStream_Write(*file, 0, ByteSpan(stream).first(stream.size() / 2), true);
        Cache_MarkChanged(*file);
    }
    Db_Close(file);
}
