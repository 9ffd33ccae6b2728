/*
 * Supplies the fixture for merge tests: a second family file is created in a temporary place, and
 * Append brings it into the file of the base fixture. While that runs, the merge calls back into
 * the scripted user, whose fields hold the answers and count the questions. A test therefore sets
 * those fields first and afterwards reads the counts and the receiving file. Record numbers belong
 * to the file they were made in, so the static helpers take that file along.
 */
#pragma once
// Two family files, and a user who answers as the test says.

#include "exchange/merge/append.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/marriage.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"

struct AnsweringUser : AppendQuestions {
    std::optional<std::vector<RecordNo>> ChoosePeople(FamilyFile& source) override {
        if (chosen) return chosen;
        std::vector<RecordNo> all;
        for (RecordNo n = 1; n < Ind_GetTableSize(source); ++n)
            if (Ind_IsInUse(source, n)) all.push_back(n);
        return all;
    }
    AppendChoice AskWhatToDo(MergeJob& job) override { return before(job), choice; }
    // The first pair is already open on arrival, so decide is asked before Next. An empty answer
    // goes on to the next pair; a ReviewEnd stops there, and the pairs behind it aren't asked
    // about.
    ReviewEnd Review(MergeJob&, PairReview& review) override {
        do {
            ++asked;
            if (const std::optional<ReviewEnd> end = decide(review)) return *end;
        } while (review.Next());
        return ReviewEnd::Done;
    }
    bool MayGiveUp() override { return ++asked_to_stop, gives_up; }
    void ShowResult(MergeJob& job) override { after(job); }

    std::optional<std::vector<RecordNo>> chosen;
    AppendChoice choice = AppendChoice::Merge;
    // A copy of the empty default, so a test that sets one of the two leaves the other alone.
    std::function<void(MergeJob&)> before = [](MergeJob&) {}, after = before;
    std::function<std::optional<ReviewEnd>(PairReview&)> decide = [](PairReview& review) {
        return review.Merge(), std::nullopt;
    };
    int asked = 0, asked_to_stop = 0;
    bool gives_up = true;
};

struct MergeTest : ModelTest {
    ~MergeTest() override {
        // Closed first, since not every platform deletes an open file.
        Db_Close(other);
        File_Delete(other_path);
    }

    static void Set(FamilyFile& in, RecordRef record, FIELDCODE code, std::u16string text,
                    int occurrence = 0) {
        EXPECT_TRUE(Rec_SetFieldText(in, record, code, occurrence, text, nullptr)) << ToUtf8(text);
    }
    void Set(RecordNo n, FIELDCODE code, std::u16string text, int occurrence = 0) {
        Set(*file, IndRef(n), code, std::move(text), occurrence);
    }
    std::string Get(RecordNo n, FIELDCODE code, int occurrence = 0) const {
        return ToUtf8(Rec_GetFieldText(*file, IndRef(n), code, occurrence));
    }
    static RecordNo Person(FamilyFile& in, std::u16string_view name, std::u16string_view born = {},
                           Sex sex = SexMale) {
        const RecordNo n = Rec_NewInd(in, sex);
        Ind_SetName(in, n, IND_NAME, Name_SetText(name));
        Ind_SetFactDate(in, n, IND_DATE_0, DateFromString(nullptr, born).date);
        return n;
    }
    static RecordNo Family(FamilyFile& in, RecordNo husband, RecordNo wife,
                           const std::vector<RecordNo>& children = {}) {
        const RecordNo family = Rec_NewMrg(in);
        Rec_AddMarriage(in, husband, family, true);
        Rec_AddMarriage(in, wife, family, false);
        for (const RecordNo child : children) Rec_AddChild(in, child, {family, {}, {}});
        return family;
    }
    int CountMarriages() const {
        int count = 0;
        // Numbers start at 1; whatever in this table isn't a marriage adds 0.
        for (RecordNo n = 1; n < Aux_GetCount(*file); ++n) count += Mrg_IsMrg(*file, n);
        return count;
    }
    AppendOutcome Append() { return Append_File(*file, {*other, u"other.vkw"}, user); }

    // Must stay above the file created from it, as members are initialised in this order.
    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    AnsweringUser user;
};
