// One number after the other is damaged in a small family file that has something of each kind: what the
// check tells of it, and what the repair makes of it.

#include "model/file_changes.h"
#include "model/model_test.h"
#include "support/kept_text.h"

namespace {

// The constructor builds the family file through the model and keeps it twice: start is its
// content as text, sound its bytes after closing. Outcome puts sound back before it damages
// anything, so that no damage builds on an earlier one. What the outcomes tell is gathered in all,
// which a test compares with its kept text at the end.
struct EveryDamage : ModelTest {
    EveryDamage() {
        DBPrefsSetMetric(*file, false);  // else as the machine's country has it
        const RecordNo marriage = Rec_NewMrg(*file);
        Rec_AddMarriage(*file, john, marriage, true);
        Rec_AddMarriage(*file, mary, marriage, false);
        for (const RecordNo child : {ann, bob}) Rec_AddChild(*file, child, {marriage});
        const RecordNo bible = Cite_NewSourceWithFields(*file, {.title = u"Bible"});
        const FIELDCODE hobby = Field_IndFactByName(*file, u"Hobby");
        for (const auto& [record, code] : {std::pair(IndRef(john), FIELDCODE{IND_DATE_0}),
                                           {IndRef(john), hobby},
                                           {MrgRef(marriage), FIELDCODE{MRG_DATE_0}}})
            for (int i = 0; i < 2; ++i) {
                Fact_SetDate(*file, record, code, i, DateSet(1850 + i, 0, 0, DatePlain));
                Fact_SetLineText(*file, record, code, i, u"York");
                Cite_Add(*file, record, code, {.source = bible, .page = u"7"}, i);
            }
        for (const RecordNo person : {john, ann}) {
            Ind_SetName(*file, person, IND_NAME, Name_SetText(person == john ? u"John Smith" : u"Ann Smith"));
            Ind_SetName(*file, person, IND_AKA, Name_SetText(u"Somebody With a Name That Fills Two Records"));
            Ind_SetFactLine(*file, person, IND_CITY, u"Leeds");
            Ind_SetTitle(*file, person, u"Dr.");
            Ind_SetRefNum(*file, person, u"17");
            Note_Set(*file, IndRef(person), u"A note.");
            Group_AddMember(*file, GroupCommon, person);
        }
        Journal journal(*file);
        journal.MakeDefaults();
        journal.SetText(journal.Add(TodoOwn), TODO_NOTE1, u"Ask Ann");
        Reopen();
        // Taken after reopening, because the text that it is compared with later is also read from
        // a file that was just opened.
        start = Everything(*file);
        // The first of each type, and some of the many that labels, styles and books take.
        std::set<FIELDCODE> seen;
        // Free records are passed over before their type is put into seen, so that they can't use
        // up the first place of a type. Besides the first of each type, the numbers that 61
        // divides are taken: 61, 122 and so on.
        for (RecordNo n = 1; n < Aux_GetCount(*file); ++n)
            if (!Aux_IsFree(*file, n) && (seen.insert(Aux_GetType(*file, n)).second || n % 61 == 0))
                records.emplace_back(n, Aux_GetType(*file, n));
        Db_Close(file);
        sound = *File_ReadAll(path);
    }

    // What the user is told of the damage, and what differs from the sound file after the repair.
    std::string Outcome(const std::string& what, const char16_t* stream, std::uint64_t at,
                        std::uint32_t value) {
        // Over the last one: a file that is written anew is flushed by the system.
        std::fstream(path, std::ios::binary | std::ios::in | std::ios::out) << sound;
        // The stream above opens without truncating. If a repair left the file longer than sound,
        // its old tail would still be there, so it is cut off.
        std::filesystem::resize_file(path, sound.size());
        {
            // The block ends the life of the storage before Db_Open opens the same path.
            std::unique_ptr<CompoundStorage> root;
            EXPECT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
            std::unique_ptr<CompoundStream> records;
            EXPECT_EQ(root->OpenStream(stream, records), S_OK);
            std::size_t done = 0;
            records->WriteAt(at, &value, sizeof value, done);
            records.reset();
            EXPECT_EQ(root->Commit(), S_OK);
        }
        std::string told;
        // An error becomes a line of the text instead of ending the test, so the steps after it
        // still run.
        const auto attempt = [&](const char* what, const std::function<void()>& step) {
            if (const int error = ErrorOf(step))
                told += std::string("  ") + what + " raises " + std::to_string(error) + "\n";
        };
        // Set anew in each call, since it writes into this call's told, and before the opening,
        // whose messages count too.
        Message_SetWindow([&](const std::u16string& text, int, const std::u16string&) {
            told += "  \"" + ToUtf8(text) + "\"\n";
            return AnswerOk;
        });
        attempt("opening", [&] { file = Db_Open(path); });
        // If the opening raises, file is still empty from the last closing, and there is nothing
        // to repair or compare.
        if (!file) return told;
        CheckRepair repair;
        attempt("the repair", [&] { repair = Check_RunFix(*file); });
        // With 40 findings, 12 are written and then "40 in all"; with 12 or fewer there is no
        // total. What the repair leaves is written without such a limit.
        constexpr std::size_t most = 12;
        for (std::size_t i = 0; i < std::min(repair.found.findings.size(), most); ++i)
            told += "  " + std::to_string(repair.found.findings[i].test) + " " +
                    ToUtf8(Check_Describe(repair.found.findings[i])) + "\n";
        if (repair.found.count > most) told += "  " + std::to_string(repair.found.count) + " in all\n";
        for (const CheckFinding& finding : repair.left.findings)
            told += "  left: " + std::to_string(finding.test) + " " + ToUtf8(Check_Describe(finding)) + "\n";
        std::string changes;
        attempt("reading it", [&] { changes = WhatChanged(start, Everything(*file)); });
        // The next call writes over the same path, so the file must be let go here.
        file.reset();
        // emplace keeps the first damage that led to these changes. A later one with the same
        // changes only names it, which keeps the text short. Without the test for empty changes,
        // damage that changed nothing would be listed as mended like another.
        const auto [known, is_new] = told_before.emplace(changes, what);
        return told + (is_new || changes.empty() ? changes : "  mended like " + known->second + "\n");
    }

    // Takes the numbers from from up to, but not including, to. A range of 80 bytes has 20 places
    // and so 60 outcomes. The offset in the heading counts from from, not from the start of the
    // stream.
    void Damage(const std::string& what, const char16_t* stream, std::uint64_t from, std::uint64_t to) {
        for (std::uint64_t at = from; at < to; at += 4)
            for (const std::uint32_t value : {0u, 5u, 999999u}) {
                const std::string where =
                    what + " + " + std::to_string(at - from) + " = " + std::to_string(value);
                const std::string outcome = Outcome(where, stream, at, value);
                // Damage that causes no message, finding, error or change leaves no trace in the
                // text.
                if (!outcome.empty()) all += where + "\n" + outcome;
            }
    }

    // Made before the constructor's body runs, which needs them, and in this order.
    const RecordNo john = Rec_NewInd(*file, SexMale), mary = Rec_NewInd(*file, SexFemale),
                   ann = Rec_NewInd(*file, SexFemale), bob = Rec_NewInd(*file, SexMale);
    std::string start, sound, all;
    std::vector<std::pair<RecordNo, FIELDCODE>> records;  // with their types
    std::map<std::string, std::string> told_before;       // changes, with the damage that they came of
};

TEST_F(EveryDamage, OfARecordIsToldAndMendedLikeThis) {
    const std::uint64_t person = john * IndRecordSize;
    // Bytes 80 to 123 are left out. The second call counts from its own start, so its "+ 0" is
    // byte 124 of the record.
    constexpr int name = 80, behind_name = 124;
    Damage("person", u"IND.DB", person, person + name);
    Damage("person, behind the name", u"IND.DB", person + behind_name, person + IndRecordSize);
    // Of texts only the heads.
    constexpr FIELDCODE texts[] = {IND_AKA, IND_LINE_0, IND_STREET_1, MRG_LINE_0, SRC_TITLE, TODO_NOTE1};
    // Of a text, bytes 0 to 11 are damaged, which is three places, and then those from 56 to the
    // end of the record.
    constexpr int text = 12, behind_text = 56;
    for (const auto& [record, type] : records) {
        const std::string what = "record " + std::to_string(record) + " of type " + std::to_string(type);
        const std::uint64_t at = record * AuxRecordSize;
        const bool is_text = std::ranges::find(texts, type) != std::end(texts);
        Damage(what, u"AUX.DB", at, at + (is_text ? text : AuxRecordSize));
        if (is_text) Damage(what + ", behind the text", u"AUX.DB", at + behind_text, at + AuxRecordSize);
    }
    ExpectAsKept("damaged_records", all);
}

TEST_F(EveryDamage, OfTheHeaderAndTheIndexesIsToldAndMendedLikeThis) {
    // The end isn't part of the range, so the 8 takes in two more places, from HdrNameTabs on.
    Damage("header", u"GENERAL.DB", HdrIndTableSize, HdrNameTabs + 8);
    Damage("header, from the objects on", u"GENERAL.DB", HdrNextFileId, HdrPreferences + 184);
    Damage("header, behind the styles", u"GENERAL.DB", HdrRevertStyle, HdrFactLabels + 8);
    for (const char16_t* index : {u"NAME.NDX", u"BIRTH.NDX", u"SOURCE.NDX"})
        Damage(ToUtf8(index), index, 1024, 1024 + 40);
    ExpectAsKept("damaged_header", all);
}

}  // namespace
