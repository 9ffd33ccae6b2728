/*
 * Disturbs an open family file from outside, by renaming, deleting or overwriting it on disk, and
 * checks at which path the family goes on and what the files there hold afterwards. One chain of
 * 300 equal bytes tells the states apart: 9 is the earliest content, 8 a saved change, 7 a change
 * made after the disturbance. The guard names a folder to fall back on and collects the moves that
 * are reported.
 */
#include "storage/file/rescue.h"

#include <filesystem>
#include <fstream>

#include "storage/family_test.h"
#include "storage/records/chain.h"
#include "storage/styles/style.h"

namespace {

class RescueTest : public FamilyTest {
  protected:
    ~RescueTest() override { Db_Close(file); }  // the guard outlives it

    FileGuard guard;
};

}  // namespace

// Programs that keep folders alike on several computers put other files in place of open ones.
TEST_F(RescueTest, AFileThatLostItsPlaceGoesOnBesideIt) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Db_Close(file);
    std::filesystem::permissions(path, std::filesystem::perms(0600));
    const std::string older = *File_ReadAll(path);
    file = Db_Open(path);
    // The copy is written under another name and then renamed over path, so path leads to a
    // different file while a handle that is already open keeps leading to the former one.
    const auto replace = [&] {
        std::ofstream(path + "x", std::ios::binary) << older;
        std::filesystem::permissions(path + "x", std::filesystem::perms(0600));
        std::filesystem::rename(path + "x", path);  // File_Rename would refuse
    };
    // True only if the path changed and exactly one move was noted, from the former path and
    // marked as new. Emptying the list lets each call count just its own moves.
    const auto goes_on_elsewhere = [&] {
        const std::string before = file->path;
        Db_Guard(*file, guard);
        EXPECT_EQ(Db_Rescue(*file), S_OK);
        const std::vector<FileMove> moves = std::exchange(guard.moves, {});
        return file->path != before && moves.size() == 1 && moves[0].from == before && moves[0].is_new;
    };
    Style_SetValue(*file, Style_GetPermanent(*file, PermMap), Opt::MapLevel, 7);
    Undo_BeginAction(*file, 0);
    replace();
    EXPECT_FALSE(goes_on_elsewhere()) << "somebody has only looked at a map";
    Reopen();
    std::filesystem::remove(path);
    EXPECT_EQ(Db_Rescue(*file), S_OK);
    EXPECT_TRUE(File_Exists(path)) << "nobody else has his family now";
    Reopen();
    Undo_BeginAction(*file, 12);
    Chain_Write(*file, chain, Bytes(300, 8), IND_GROUP_G, 1);
    EXPECT_FALSE(goes_on_elsewhere());
    Undo_Save(*file);
    replace();
    Undo_BeginAction(*file, 12);
    Chain_Write(*file, chain, Bytes(300, 7), IND_GROUP_G, 1);
    // Nobody has called Db_Rescue since the last replace(), so a new path can only come from
    // beginning the action or writing the chain.
    const std::string rescued = file->path;
    EXPECT_NE(rescued, path) << "a commit looks first";
    EXPECT_EQ(*File_ReadAll(path), older);
    EXPECT_EQ(std::filesystem::status(rescued).permissions(), std::filesystem::perms(0600));
    // Undo leads from 7 back to 8 and redo to 7 again, so what undo needs must have come along to
    // the new path.
    Undo_Toggle(*file);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 8));
    Undo_Toggle(*file);
    Db_Close(file);
    file = Db_Open(rescued);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 7));
    File_Delete(rescued);
    Db_Close(file);
}

// What others do to an open file, where the family goes on, and what they must find unchanged.
TEST_F(RescueTest, EachCommitLooksWhomItWritesTo) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Db_Close(file);
    // The commands run in root, and expected is relative to it; an empty one means that the commit
    // must fail. untouched names a file that the commit must leave as it found it.
    constexpr struct {
        const char *moves, *expected, *untouched = "";
    } cases[] = {
        {"mv family renamed", "renamed/a.vkw"},
        {"mv family/a.vkw family/b.vkw", "family/b.vkw"},
        {"mkdir .Trash; mv family/a.vkw .Trash", "family/a.vkw"},
        {"mkdir .Trash; mv family .Trash", "other/a.vkw"},
        {"rm -r family", "other/a.vkw"},
        {"rm -r family other", ""},
        {"cp old family/new; mv family/new family/a.vkw", "family/a 2.vkw", "family/a.vkw"},
        {"cp old family/a.vkw", "family/a 2.vkw", "family/a.vkw"},
        {"truncate -s 5000 family/a.vkw", "family/a 2.vkw", "family/a.vkw"},
        {"cp old family/a.vkw; look; cp old 'family/a 2.vkw'", "family/a 2 2.vkw", "family/a.vkw"},
        // Kept under another name, with a copy in its place: that one is the family now.
        {"mv family/a.vkw family/2026.vkw; cp family/2026.vkw family/a.vkw", "family/a.vkw"},
        {"mv family/a.vkw family/2026.vkw; cp -p family/2026.vkw family/a.vkw", "family/a.vkw"},
        {"mv family/a.vkw family/2026.vkw; look; cp -p family/2026.vkw family/a.vkw", "family/a.vkw"},
        {"mv family/a.vkw family/2026.vkw; cp old family/a.vkw", "family/a 2.vkw", "family/a.vkw"},
        {"mv family/a.vkw family/2026.vkw; look; cp old family/a.vkw", "family/2026.vkw", "family/a.vkw"},
    };
    for (const auto& [moves, expected, untouched] : cases) {
        SCOPED_TRACE(moves);
        const std::string root = File_TempFile("moved/");
        std::filesystem::create_directories(root + "family");
        std::filesystem::create_directories(root + "other");
        std::filesystem::copy_file(path, root + "family/a.vkw");
        // This copy keeps the 9s while the opened one goes on to 8, so "cp old" puts an earlier
        // state of the same family in place of a later one.
        std::filesystem::copy_file(path, root + "old");
        guard.folder = root + "other/";
        file = Db_Open(root + "family/a.vkw");
        Db_Guard(*file, guard);
        Chain_Write(*file, chain, Bytes(300, 8), IND_GROUP_G, 1);
        Undo_Save(*file);
        std::string_view rest = moves;
        while (!rest.empty()) {
            // "look; " is no shell command but a mark to split at. "cp old family/a.vkw; look;
            // ..." gives a step of 21 characters, 27 are removed, and Db_Rescue runs because
            // something is left. After the last step it doesn't run, so the commit is the first to
            // meet that change.
            const std::string step(rest.substr(0, rest.find("look; ")));
            ASSERT_EQ(std::system(("cd '" + root + "'; " + step).c_str()), 0);
            rest.remove_prefix(std::min(rest.size(), step.size() + 6));
            if (!rest.empty()) Db_Rescue(*file);
        }
        const std::string before = file->path;
        const std::string compare = "cd '" + root + "'; cmp others/a.vkw " + untouched;
        // Copied after the moves and before the commit, so that cmp shows what the commit alone
        // did.
        if (*untouched) std::system(("cd '" + root + "'; cp -r family others").c_str());
        const int error = ErrorOf([&] {
            Undo_BeginAction(*file, 12);
            Chain_Write(*file, chain, Bytes(300, 7), IND_GROUP_G, 1);
            Cache_Commit(*file);
        });
        EXPECT_EQ(error != 0, !*expected);
        EXPECT_EQ(file->path, *expected ? root + expected : before);
        // After a failed commit the chain must read as last saved, not as the 7s that couldn't be
        // written.
        EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, *expected ? 7 : 8));
        if (*expected) {
            Db_Close(file);
            file = Db_Open(root + expected);
            EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 7));
            if (*untouched) {
                EXPECT_EQ(std::system(compare.c_str()), 0);
            }
            // The file that was renamed away has the 7s only if the family went on in it;
            // otherwise it must still hold the saved 8s.
            if (const std::string archive = root + "family/2026.vkw"; File_Exists(archive)) {
                Db_Close(file);
                file = Db_Open(archive);
                EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, archive == root + expected ? 7 : 8));
            }
        }
        file.reset();
        std::filesystem::remove_all(root);
    }
}
