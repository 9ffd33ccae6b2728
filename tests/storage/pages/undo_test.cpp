/*
 * Checks undo and redo on a small chain of records whose first byte stands for the state of the
 * whole file. A test begins an action, writes a byte with Put, switches with Undo_Toggle between
 * the states before and after, and reads the result with Get. Beginning an action settles the one
 * before, so the order of begin, write and toggle decides what a toggle can reach. Later tests add
 * holds, errors, settings and the menu, and the last asks which changes count as the user's own.
 */
#include "storage/pages/undo.h"

#include "storage/family_test.h"
#include "storage/pages/user_changes.h"
#include "storage/records/chain.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"

namespace {

class UndoTest : public FamilyTest {
  protected:
    // The commit makes the ten zero bytes the settled state, so a Get of 0 means that everything
    // was taken back.
    UndoTest() {
        head = Chain_Write(*file, 0, Bytes(10, 0), IND_GROUP_G, 1);
        Cache_Commit(*file);
    }
    // The number that Chain_Write returns is dropped, because a chain that is written again keeps
    // its number. Get relies on that.
    void Put(std::uint8_t byte) { Chain_Write(*file, head, Bytes(10, byte), IND_GROUP_G, 1); }
    int Get() { return Chain_Read(*file, head).at(0); }

    RecordNo head;
};

}  // namespace

// The byte goes from 0 to 1 in action 12 and to 2 in action 13. The toggle takes back only the 2,
// and once action 14 has begun, a further toggle finds nothing to bring back.
TEST_F(UndoTest, ANewActionEndsTheOneBefore) {
    Undo_BeginAction(*file, 12);
    Put(1);
    Undo_BeginAction(*file, 13);
    Put(2);
    Undo_Toggle(*file);
    EXPECT_EQ(Get(), 1);
    Undo_BeginAction(*file, 14);  // the undone one can't come back now
    Undo_Toggle(*file);
    EXPECT_EQ(Get(), 1);
}

TEST_F(UndoTest, WhileHeldAllChangesAreOneStep) {
    Undo_BeginAction(*file, 37);
    Put(1);
    // The hold starts after the first Put, but that one belongs to the step too. Neither the
    // actions begun in the loop nor their commits end action 37, so one undo goes from 4 straight
    // to 0, and also ends the hold.
    Cache_SetHold(*file, true);
    for (std::uint8_t byte : {2, 3, 4}) {
        Undo_BeginAction(*file, 12);
        Put(byte);
        Cache_Commit(*file);
    }
    EXPECT_EQ(Undo_GetAction(*file), 37);
    Undo_Toggle(*file);
    EXPECT_EQ(Get(), 0);
    EXPECT_FALSE(Cache_IsHeld(*file));
    Undo_Toggle(*file);
    EXPECT_EQ(Get(), 4);
    Cache_SetHold(*file, true);
    Put(5);
    Reopen();  // closing saves what was held
    EXPECT_EQ(Get(), 5);
}

TEST_F(UndoTest, WhatWasCommittedInManyStepsGoesBackInOne) {
    constexpr int typing = 2;
    for (const std::uint8_t byte : {1, 2, 3}) {
        Undo_BeginAction(*file, 0);
        Put(byte);
    }
    // Each action begun above settled the one before, so a plain undo would only go from 3 to 2.
    // The two functions lead over all the steps at once: the first back to 0, the second forth to
    // 3.
    Undo_OfferWayBack(*file, typing, {[&] { Put(0); }, [&] { Put(3); }});
    const auto look = [&] {  // commits, as what lends a style does
        // A commit would otherwise end the way back that was offered; this object keeps it for as
        // long as it lives.
        const UndoWayKept last_step(*file);
        Cache_MarkChanged(*file);
        Cache_Commit(*file);
    };
    for (int i = 0; i < 2; ++i) {
        look();
        EXPECT_EQ(Get(), 3);
        EXPECT_EQ(Undo_GetMenuItem(file.get()).text, Undo_MakeMenuItem(true, typing).text);
        Undo_Toggle(*file);
        look();
        EXPECT_EQ(Get(), 0);
        EXPECT_EQ(Undo_GetMenuItem(file.get()).text, Undo_MakeMenuItem(false, typing).text);
        Undo_Toggle(*file);
    }
    Reopen();
    EXPECT_EQ(Get(), 3);
}

// For these two actions the undo leaves no redo: the menu item is off, and the second toggle
// changes nothing.
TEST_F(UndoTest, SomeActionsAreUndoneForGood) {
    for (int action : {50, 90}) {
        Undo_BeginAction(*file, action);
        Put(1);
        Undo_Toggle(*file);
        EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled);
        Undo_Toggle(*file);
        EXPECT_EQ(Get(), 0) << action;
    }
}

TEST_F(UndoTest, GivenOutIdsAreNeverTakenBack) {
    damaged = true;
    Undo_BeginAction(*file, 12);
    Put(1);
    // Both header fields change in the same action, but only the book field follows the undo to 0
    // and the redo to 99. The limit of the file ids stays up, or an id given out once could be
    // given out again.
    file->header.SetFileId(HdrFileIdLimit, FILEID{7} << 32);
    file->header.Set32(HdrBookField, 99);
    Undo_Toggle(*file);
    EXPECT_EQ(file->header.GetFileId(HdrFileIdLimit), FILEID{7} << 32);
    EXPECT_EQ(file->header.Get32(HdrBookField), 0u);
    Undo_Toggle(*file);
    EXPECT_EQ(file->header.GetFileId(HdrFileIdLimit), FILEID{7} << 32);
    EXPECT_EQ(file->header.Get32(HdrBookField), 99u);
}

TEST_F(UndoTest, AnErrorTakesBackOnlyWhatItsScopeBegan) {
    const auto fail = [] { Error(ErrorCancelled); };
    // Finishes an action that leaves a 1, then runs work that fails, and returns the byte that is
    // left. A 1 thus means that only the failed work was taken back.
    const auto after = [&](const std::function<void()>& work) {
        {
            const UndoAction finished(*file, 17);
            Put(1);
        }
        EXPECT_EQ(ErrorOf(work), ErrorCancelled);
        return Get();
    };
    EXPECT_EQ(after(fail), 1);
    EXPECT_EQ(Undo_GetMenuItem(file.get()).text, u"&Undo Sources\tCtrl+Z");
    // The error leaves the scope before Keep was called, so its 2 is taken back.
    EXPECT_EQ(after([&] {
                  const UndoAction action(*file, 12);
                  Put(2);
                  fail();
              }),
              1);
    EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled) << "nobody can redo half an action";
    EXPECT_EQ(after([&] {
                  UndoAction action(*file, 12);
                  Put(2);
                  action.Keep();
                  fail();
              }),
              2);
    // Action 13 settles action 12, the one this scope began. The error then finds nothing of its
    // own to take back, and the 3 stays.
    EXPECT_EQ(after([&] {
                  const UndoAction action(*file, 12);
                  Put(2);
                  Undo_BeginAction(*file, 13);
                  Put(3);
                  fail();
              }),
              3);
    Reopen();
    EXPECT_EQ(Get(), 3);
}

TEST_F(UndoTest, WhatADialogRemembersLeavesUndoAndRedoToTheUser) {
    const RecordNo settings = Chain_Write(*file, 0, Bytes(10, 0), IND_GROUP_G, 1);
    Cache_Commit(*file);
    const auto store = [&](std::uint8_t byte) {
        Undo_StoreSettings(*file, [&] { Chain_Write(*file, settings, Bytes(10, byte), IND_GROUP_G, 1); });
    };
    store(1);
    EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled);
    EXPECT_EQ(Chain_Read(*file, settings), Bytes(10, 1));
    Undo_BeginAction(*file, 17);
    Put(1);
    store(2);
    EXPECT_EQ(Chain_Read(*file, settings), Bytes(10, 2));
    Undo_Toggle(*file);
    EXPECT_EQ(Get(), 0);
    // Stored between undo and redo, where an ordinary action would end the redo. The toggle below
    // must still bring back the 1.
    store(3);
    Undo_Toggle(*file);
    EXPECT_EQ(Get(), 1);
}

// A change that no action was begun for, right after an undo: nothing of the undone action may show through.
TEST_F(UndoTest, AChangeAfterAnUndoStartsFromTheOldState) {
    const RecordNo other = Chain_Write(*file, 0, Bytes(10, 0), IND_GROUP_G, 1);
    Undo_BeginAction(*file, 12);
    Put(1);
    Undo_Toggle(*file);
    // The toggle that follows takes back this write instead of redoing action 12: both chains then
    // read 0.
    Chain_Write(*file, other, Bytes(10, 2), IND_GROUP_G, 1);
    EXPECT_EQ(Get(), 0);
    Undo_Toggle(*file);
    EXPECT_EQ(Chain_Read(*file, other), Bytes(10, 0));
    EXPECT_EQ(Get(), 0);
}

TEST_F(UndoTest, TheMenuNamesTheAction) {
    EXPECT_FALSE(Undo_GetMenuItem(nullptr).enabled);
    // An action that has changed nothing yet isn't offered. The item appears with the first write.
    Undo_BeginAction(*file, 17);
    EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled);
    Put(1);
    EXPECT_EQ(Undo_GetMenuItem(file.get()).text, u"&Undo Sources\tCtrl+Z");
    Undo_Toggle(*file);
    EXPECT_EQ(Undo_GetMenuItem(file.get()).text, u"&Redo Sources\tCtrl+Z");
}

// Only who has changed something gets a daily backup copy, and his file back when another program took it.
TEST_F(UndoTest, HavingLookedAtAChartIsNoChange) {
    const RecordNo style = Style_GetPermanent(*file, PermFanAncestor);
    // Counts up over all cases, so that each Put writes a byte the chain has never held.
    std::uint8_t last = 0;
    const struct {
        const char* what;
        bool counts;
        std::function<void()> happens;
    } cases[] = {
        {"nothing", false, [] {}},
        {"a view noted its zoom", false,
         [&] { Style_SetValue(*file, style, Opt::Zoom, Style_GetValue(*file, style, Opt::Zoom) + 1); }},
        {"an action", true,
         [&] {
             Undo_BeginAction(*file, 13);
             Put(++last);
         }},
        {"an action that was taken back", true,
         [&] {
             Undo_BeginAction(*file, 13);
             Put(++last);
             Undo_Toggle(*file);
         }},
        {"a record, past the actions", true, [&] { Put(++last); }},
        {"a new person, past the actions", true, [&] { Ind_TakeRecord(*file); }},
    };
    for (const auto& [what, counts, happens] : cases)
        for (const bool committed : {false, true}) {
            // Opening the file again clears the mark of the case before. Each case runs with its
            // change pending and once more committed, as a commit must not change the answer.
            Reopen();
            happens();
            if (committed) Cache_Commit(*file);
            EXPECT_EQ(UserChanges_Any(*file), counts) << what << (committed ? ", committed" : "");
        }
}
