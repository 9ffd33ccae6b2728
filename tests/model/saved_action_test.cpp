// Saving the pending action at any moment changes nothing: the same random work, with undo and redo, ends the
// same.

#include <random>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_refs.h"
#include "model/model_test.h"
#include "model/sources/notes.h"
#include "platform/base/resources/texts.h"
#include "storage/indexes/groups.h"
#include "storage/indexes/name_index.h"

namespace {

struct SavedWorkTest : ModelTest {
    // Walks the name index, so a wrong order of names shows as well as wrong data. Record numbers
    // are part of the text, which is why two runs can be compared only if both start from a new
    // file. The last number is that of one label, to catch labels that undo or a save handles
    // differently.
    std::string Portrait() const {
        std::string text;
        for (std::uint32_t i = 0; i < NameNdx_GetCount(*file); ++i) {
            const RecordNo n = NameNdx_GetAt(*file, i).individual;
            text += std::to_string(n) + " " +
                    ToUtf8(Ind_GetName(*file, n).text + u": " + Note_Get(*file, IndRef(n)));
            for (const FactRef& ref : FactRefs_Read(*file, IndRef(n))) text += " " + std::to_string(ref.fact);
            for (const RecordNo marriage : Rec_GetMarriages(*file, n))
                text += " m" + std::to_string(marriage);
            for (const ParentLink& link : Rec_GetParentLinks(*file, n))
                text += " p" + std::to_string(link.marriage);
            text += Group_IsMember(*file, n, GroupFirstList) ? " in the group\n" : "\n";
        }
        return text + std::to_string(FactLabel_Find(*file, false, u"Job 3"));
    }

    // What is drawn depends on what the file holds, so two runs stay in step only as long as their
    // files agree.
    void Change(std::mt19937& random) {
        const RecordNo n =
            Ind_GetCount(*file) ? NameNdx_GetAt(*file, random() % NameNdx_GetCount(*file)).individual : 0;
        const std::u16string number = ToUtf16(std::to_string(random() % 9));
        const unsigned what = random() % 10;
        // An empty file has nobody to change, so a person is made whatever was drawn.
        if (!n || what < 2) {
            const RecordNo child = Rec_NewInd(*file, random() % 2 ? SexMale : SexFemale);
            // Makes sure that the first marriage read below exists.
            if (n && Rec_GetMarriages(*file, n).empty())
                Rec_AddMarriage(*file, n, Rec_NewMrg(*file), Ind_GetSex(*file, n) == SexMale);
            if (n) Rec_AddChild(*file, child, {Rec_GetMarriages(*file, n)[0]});
        } else if (what == 2) {
            Ind_SetFlag(*file, n, IND_TEMP_1, true);
            Rec_DeleteMarked(*file, IND_TEMP_1);
        } else if (what < 5) {
            Ind_SetName(*file, n, IND_NAME, Name_SetText(u"Anna \\Berg" + number + u"\\"));
        } else if (what < 7) {
            // One time in four the note is emptied; otherwise it has up to 2999 letters and a
            // digit.
            Note_Set(*file, IndRef(n), random() % 4 ? std::u16string(random() % 3000, u'x') + number : u"");
        } else if (what == 7) {
            const FactNo job = FactLabel_FindOrAdd(*file, false, u"Job " + number);
            Fact_SetDate(*file, IndRef(n), Fact_FieldCode(job, FactDate), 0, DateSet(1800, 0, 0, DatePlain));
        } else {
            Group_AddMember(*file, GroupFirstList, n);
        }
    }

    // What the file held after each step.
    std::vector<std::string> Work(bool with_saves) {
        // The moments to save have their own generator. Drawn from random, they would shift the
        // work itself, and the two runs could not be compared.
        std::mt19937 random(11), moments(12);
        std::vector<std::string> history;
        Group_CreateList(*file);
        Undo_BeginAction(*file, 20);
        for (int step = 0; step < 250; ++step) {
            // Two steps in three begin an action of 0 to 3 changes, the others toggle. Two toggles
            // in a row undo and redo the same action.
            if (random() % 3) {
                Undo_BeginAction(*file, 20);
                for (unsigned i = random() % 4; i > 0; --i) Change(random);
            } else {
                Undo_Toggle(*file);
            }
            if (with_saves && moments() % 2) Undo_Save(*file);
            history.push_back(Portrait());
            // Every fifth step, from step 0 on, what was just saved must also be found after a
            // kill.
            if (with_saves && step % 5 == 0) {
                Undo_Save(*file);
                AfterAKill([&] { EXPECT_EQ(Portrait(), history.back()) << step; });
            }
        }
        return history;
    }
};

TEST_F(SavedWorkTest, SavesChangeNothing) {
    const std::vector<std::string> plain = Work(false);
    // Called by hand to check the first file before it is deleted; the framework calls it again
    // for the second.
    TearDown();
    Db_Close(file);
    File_Delete(path);
    file = Db_Create(path);
    const std::vector<std::string> saved = Work(true);
    // Stops at the first step that differs, since later ones would merely follow from it.
    for (std::size_t i = 0; i < plain.size(); ++i) ASSERT_EQ(saved[i], plain[i]) << "step " << i;
}

}  // namespace
