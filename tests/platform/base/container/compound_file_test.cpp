/*
 * Writes trees of storages and streams into compound files and compares what is read back, also
 * with the gsf tool on the other side. A Content map is the model: its keys are paths, a key that
 * ends in a slash is a storage, and the others lead to the bytes of a stream. Put fills a storage,
 * ReadTree turns one back into such a map, and Difference is empty when two maps agree. Changes
 * reach the file for good only by Commit on the root; a root closed without it drops them.
 */
#include "platform/base/container/compound_file.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>

#include "platform/base/container/container_content.h"
#include "platform/base/container/fake_disk.h"
#include "platform/base/container/layout.h"
#include "platform/base/container/overwriting.h"
#include "platform/base/container/unfinished_file.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "support/full_disk.h"

TEST(CompoundFile, KeepsWhatWasCommitted) {
    std::string path = File_TempFile("first.vkw");
    ClassId id = CLSIDFromString("{00025700-0000-0000-C000-000000000046}");
    Content expected;
    {
        std::unique_ptr<CompoundStorage> root, objects;
        ASSERT_EQ(StgCreateDocfile(path, StgReadWrite, root), S_OK);
        ASSERT_EQ(root->SetClass(id), S_OK);
        Put(*root, u"GENERAL.DB", expected[u"GENERAL.DB"] = Pattern(6716, 1));
        Put(*root, u"IND.DB", expected[u"IND.DB"] = Pattern(3000000, 2));
        Put(*root, u"empty", expected[u"empty"] = "");
        Put(*root, u"Größe", expected[u"Größe"] = "a note");
        expected[u"objects/"];
        ASSERT_EQ(root->CreateStorage(u"objects", false, objects), S_OK);
        // 4095 and 4096 bytes lie on both sides of the size at which the format moves a stream
        // from small sectors to ordinary ones.
        Put(*objects, u"\3THUMBNAIL.DB", expected[u"objects/\3THUMBNAIL.DB"] = Pattern(4095, 3));
        Put(*objects, u"picture", expected[u"objects/picture"] = Pattern(4096, 4));
        objects.reset();
        ASSERT_EQ(root->Commit(), S_OK);
        EXPECT_EQ(Difference(ReadTree(*root), expected), "");
        // Comes after the commit, so the tree read at the next opening must not have it.
        Put(*root, u"never committed", "x");
    }
    ClassId found;
    EXPECT_EQ(GetClassFile(path, found), S_OK);
    EXPECT_EQ(found, id);
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgOpenStorage(path, StgReadShared, root), S_OK);
    EXPECT_EQ(Difference(ReadTree(*root), expected), "");
    std::unique_ptr<CompoundStorage> copy;
    ASSERT_EQ(StgCreateDocfile(path + "2", StgWrite | StgCreate, copy), S_OK);
    ASSERT_EQ(root->CopyTo(*copy), S_OK);
    EXPECT_EQ(Difference(ReadTree(*copy), expected), "");
    EXPECT_EQ(copy->GetClass(), id);
    copy.reset();
    root.reset();
    File_Delete(path);
    File_Delete(path + "2");
}

// Else the next try would find somebody's file there.
TEST(CompoundFile, AFullDiskLeavesNothingOfANewFile) {
    const std::string path = File_TempFile("new.vkw");
    const FullDisk full(1);
    std::unique_ptr<CompoundStorage> root;
    EXPECT_EQ(StgCreateDocfile(path, StgReadWrite, root), STG_E_MEDIUMFULL);
    EXPECT_FALSE(File_Exists(path));
    EXPECT_EQ(StgCreateUnfinished(path, root), STG_E_MEDIUMFULL);
    EXPECT_FALSE(File_Exists(path));
}

TEST(CompoundFile, OneWriterOrManyReaders) {
    std::string path = File_TempFile("shared.vkw"), text = File_TempFile("text.vkw");
    std::unique_ptr<CompoundStorage> root, second, third;
    ClassId id;
    EXPECT_EQ(GetClassFile(path, id), STG_E_FILENOTFOUND);
    EXPECT_EQ(GetClassFile(path + "/below", id), STG_E_PATHNOTFOUND);
    std::ofstream(text) << "Dear Anna, this is a letter and no family file.";
    EXPECT_EQ(GetClassFile(text, id), MK_E_INVALIDEXTENSION);
    EXPECT_EQ(StgOpenStorage(text, StgReadWrite, root), STG_E_INVALIDHEADER);
    EXPECT_EQ(StgCreateDocfile(text, StgReadWrite, root), STG_E_FILEALREADYEXISTS);
    const std::string folder = std::filesystem::path(path).parent_path().string();
    for (int mode : {StgReadShared, StgReadWrite})
        EXPECT_EQ(StgOpenStorage(folder, mode, root), MK_E_INVALIDEXTENSION) << "no matter of permission";

    ASSERT_EQ(StgCreateDocfile(path, StgReadWrite, root), S_OK);
    // A writer shuts out readers too, and the lock holds even within one process.
    for (int mode : {StgRead, StgReadWrite, StgReadShared})
        EXPECT_EQ(StgOpenStorage(path, mode, second), STG_E_LOCKVIOLATION);
    EXPECT_EQ(GetClassFile(path, id), STG_E_LOCKVIOLATION);
    EXPECT_TRUE(File_InUse(path));
    root.reset();
    ASSERT_EQ(StgOpenStorage(path, StgReadShared, root), S_OK);
    EXPECT_EQ(StgOpenStorage(path, StgReadShared, second), S_OK);
    // Readers get along with each other, but while they are there nobody gets in to write.
    EXPECT_EQ(StgOpenStorage(path, StgReadWrite, third), STG_E_LOCKVIOLATION);
    std::unique_ptr<CompoundStream> stream;
    EXPECT_EQ(root->CreateStream(u"new", false, stream), STG_E_ACCESSDENIED);
    root.reset();
    second.reset();

    // An element is open once.
    ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
    ASSERT_EQ(root->CreateStream(u"note", false, stream), S_OK);
    std::unique_ptr<CompoundStream> again;
    // Names are compared without regard to case, so NOTE is the very element that stream still
    // holds.
    EXPECT_EQ(root->OpenStream(u"NOTE", again), STG_E_ACCESSDENIED);
    EXPECT_EQ(root->DestroyElement(u"note"), STG_E_ACCESSDENIED);
    EXPECT_EQ(root->CreateStream(u"a/b", false, again), STG_E_INVALIDNAME);
    // The stream outlives its root here and must answer with an error instead of reaching for what
    // is gone.
    root.reset();
    std::size_t done = 0;
    EXPECT_EQ(stream->WriteAt(0, "x", 1, done), STG_E_INVALIDHANDLE) << "the root is gone";
    stream.reset();
    File_Delete(path);
    File_Delete(text);
}

// Random changes compared with plain maps, over commits, closes and dropped changes.
TEST(CompoundFile, AgreesWithAPlainMap) {
    std::string path = File_TempFile("model.vkw");
    for (unsigned seed = 0; seed < 8; ++seed) {
        std::mt19937 random(seed);
        auto below = [&](std::size_t limit) { return random() % limit; };
        // The first map follows each change at once, the second only the commits. After a close
        // without commit the file must match the second, which is empty until the first commit, so
        // a file just made has to open as an empty tree.
        Content now, committed;
        std::unique_ptr<CompoundStorage> root;
        // StgCreate lets this replace the file left by the seed before; without it the call would
        // answer that the file already exists.
        ASSERT_EQ(StgCreateDocfile(path, StgReadWrite | StgCreate, root), S_OK);
        std::size_t largest = seed % 2 ? 9000 : 200000;
        for (int step = 0; step < 1500; ++step) {
            std::u16string name = u"n" + ToUtf16(std::to_string(below(120)));
            // Closes at the end of each step. Left open, it would make a later DestroyElement of
            // the same name fail.
            std::unique_ptr<CompoundStream> stream;
            // Whole streams and writes into one take about a quarter of the steps each. A commit
            // comes in one step of 48, about 31 per seed, and a close without commit in one of
            // 240, about 6.
            switch (below(12)) {
                case 0:
                case 1:
                case 2: {
                    // Two sizes in three are below 4500 and so fall on either side of 4096; the
                    // others go up to 8999 or 199,999 bytes, depending on the seed.
                    std::string bytes =
                        Pattern(below(below(3) ? 4500 : largest), static_cast<unsigned>(step));
                    Put(*root, name, now[name] = bytes);
                    break;
                }
                case 3:
                case 4:
                case 5: {  // write anywhere, also behind the end
                    if (!now.contains(name)) break;
                    ASSERT_EQ(root->OpenStream(name, stream), S_OK);
                    std::string& content = now[name];
                    std::size_t at = below(content.size() + 5000), done = 0;
                    std::string bytes = Pattern(below(6000), static_cast<unsigned>(step));
                    ASSERT_EQ(stream->WriteAt(at, bytes.data(), bytes.size(), done), S_OK);
                    // A gap behind the old end must read as zeros: with 100 bytes in place, 20
                    // written at 150 give 170, and 100 to 149 are zero. Writing no bytes changes
                    // no length, even far behind the end.
                    if (!bytes.empty()) content.resize(std::max(content.size(), at + bytes.size()));
                    // Position 0 serves only an empty write at or behind the end, where replace
                    // would throw on an offset too large.
                    content.replace(at < content.size() ? at : 0, bytes.size(), bytes);
                    break;
                }
                case 6: {
                    if (!now.contains(name)) break;
                    ASSERT_EQ(root->OpenStream(name, stream), S_OK);
                    std::size_t size = below(3) ? below(largest) : 0;
                    ASSERT_EQ(stream->SetSize(size), S_OK);
                    now[name].resize(size);
                    break;
                }
                case 7:
                case 8:
                    EXPECT_EQ(root->DestroyElement(name), now.erase(name) ? S_OK : STG_E_FILENOTFOUND);
                    break;
                case 9: {
                    // N7 and n7 are one name to the container but two keys to the map. So the
                    // element is renamed to the capital form first and then back to the small one.
                    // Changing n7 to N7 is allowed, as it is the same element, while the name of
                    // another element is refused.
                    std::u16string other = u"N" + ToUtf16(std::to_string(below(120)));
                    std::u16string same = u"n" + other.substr(1);
                    StgResult expected = !now.contains(name)                  ? STG_E_FILENOTFOUND
                                         : same != name && now.contains(same) ? STG_E_FILEALREADYEXISTS
                                                                              : S_OK;
                    ASSERT_EQ(root->RenameElement(name, other), expected);
                    if (expected) break;
                    ASSERT_EQ(root->RenameElement(other, same), S_OK);
                    // Copied before the erase, since the new key can be the old one.
                    std::string content = now[name];
                    now.erase(name);
                    now[same] = content;
                    break;
                }
                case 10:
                    if (below(4)) break;
                    ASSERT_EQ(root->Commit(), S_OK);
                    committed = now;
                    break;
                case 11:
                    if (below(20)) break;
                    root.reset();
                    ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
                    now = committed;
                    ASSERT_EQ(Difference(ReadTree(*root), now), "") << "seed " << seed << " step " << step;
                    break;
            }
        }
        EXPECT_EQ(Difference(ReadTree(*root), now), "") << "seed " << seed;
    }
    File_Delete(path);
}

namespace {

// What a command prints.
std::string Output(const std::string& command) {
    std::string text;
    // Errors are mixed into the output, so a command that complains gives bytes that match nothing
    // expected. Pieces are appended by their count because the streams can hold zero bytes.
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    char piece[65536];
    while (std::size_t count = fread(piece, 1, sizeof piece, pipe)) text.append(piece, count);
    pclose(pipe);
    return text;
}

}  // namespace

// gsf knows nothing of us: it must read what we write, and we what it writes.
TEST(CompoundFile, AgreesWithAnotherReader) {
    std::string folder = File_TempFile("gsf/"), path = folder + "ours.vkw";
    std::filesystem::create_directories(folder + "in/sub");
    Content expected;
    {
        std::unique_ptr<CompoundStorage> root, sub;
        ASSERT_EQ(StgCreateDocfile(path, StgReadWrite, root), S_OK);
        ASSERT_EQ(root->CreateStorage(u"sub", false, sub), S_OK);
        expected[u"sub/"];
        for (int i = 0; i < 60; ++i) {
            // 37 and 60 share no divisor, so each number comes once but out of order: 0, 37, 14,
            // 51 and so on.
            std::u16string name = u"element " + ToUtf16(std::to_string(i * 37 % 60));
            bool below = i % 3 == 0;
            // Every seventh is large: 7 gives 105,000 bytes and 56 gives 840,000. The others run
            // from 100 to 5900, on both sides of 4096, and the one for 0 is empty.
            std::string bytes = Pattern(i % 7 ? i * 100 : i * 15000, i);
            Put(below ? *sub : *root, name, bytes);
            expected[(below ? u"sub/" : u"") + name] = bytes;
            if (i % 20 == 0) {
                ASSERT_EQ(root->Commit(), S_OK);
            }
        }
        ASSERT_EQ(root->Commit(), S_OK);
    }
    std::string list = Output("gsf list " + path);
    for (const auto& [name, bytes] : expected) {
        if (name.ends_with(u'/')) continue;
        std::string text = ToUtf8(name);
        // The line end keeps "element 1" from being found in "element 11".
        EXPECT_NE(list.find(" " + text + "\n"), std::string::npos) << list;
        EXPECT_TRUE(Output("gsf cat " + path + " '" + text + "'") == bytes) << text;
    }

    for (const auto& [name, bytes] : expected)
        if (!name.ends_with(u'/')) std::ofstream(folder + "in/" + ToUtf8(name), std::ios::binary) << bytes;
    // Runs inside the folder so that the names begin there. The test needs gsf on the machine, as
    // the shell answers other than 0 without it.
    ASSERT_EQ(system(("cd " + folder + "in && gsf createole ../theirs.ole * >/dev/null 2>&1").c_str()), 0);
    std::unique_ptr<CompoundStorage> root;
    // Its table lies behind all else, and the last sector marks the others: its number is found again.
    std::filesystem::copy(folder + "theirs.ole", folder + "damaged.ole");
    {
        std::fstream file(folder + "damaged.ole", std::ios::binary | std::ios::in | std::ios::out);
        Header header;
        file.read(reinterpret_cast<char*>(&header), sizeof header);
        header.fat[header.fat_sectors - 1] = 5;
        // A file stream needs a seek between reading and writing. This one goes to the start, so
        // only the header changes, and the end of the block closes the file before it is opened as
        // a storage.
        file.seekp(0).write(reinterpret_cast<const char*>(&header), sizeof header);
    }
    ASSERT_EQ(StgOpenStorage(folder + "damaged.ole", StgReadWrite, root), S_OK);
    EXPECT_EQ(Difference(ReadTree(*root), expected), "");
    ASSERT_EQ(StgOpenStorage(folder + "theirs.ole", StgReadWrite, root), S_OK);
    EXPECT_EQ(Difference(ReadTree(*root), expected), "");
    // Its trees are no balanced ones: ours has to cope.
    for (auto at = expected.begin(); at != expected.end();) {
        // Streams in the root whose names have an even length are removed: "element 37" has 10
        // characters and goes, "element 7" has 9 and stays. Keys below sub are paths and no names
        // that the root could look up.
        if (at->first.size() % 2 || at->first.ends_with(u'/') || at->first.starts_with(u"sub/")) {
            ++at;
            continue;
        }
        ASSERT_EQ(root->DestroyElement(at->first), S_OK);
        at = expected.erase(at);
    }
    Put(*root, u"new", expected[u"new"] = Pattern(100000, 1));
    ASSERT_EQ(root->Commit(), S_OK);
    root.reset();
    ASSERT_EQ(StgOpenStorage(folder + "theirs.ole", StgRead, root), S_OK);
    EXPECT_EQ(Difference(ReadTree(*root), expected), "");
    root.reset();
    std::filesystem::remove_all(folder);
}

// Each action changes more than is kept in memory.
TEST(CompoundFile, LargeActionsFollowEachOther) {
    // Together 16,384,000 bytes. Each action writes 8000 pages, twice that amount, so pages are
    // also changed again before they are committed.
    constexpr std::size_t kPages = 4000, kPage = 4096;
    std::string path = File_TempFile("large.vkw");
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    ASSERT_EQ(StgCreateDocfile(path, StgReadWrite | StgCreate, root), S_OK);
    ASSERT_EQ(root->CreateStream(u"IND.DB", false, stream), S_OK);
    std::string expected(kPages * kPage, '\0');
    ASSERT_EQ(stream->SetSize(expected.size()), S_OK);
    ASSERT_EQ(root->Commit(), S_OK);
    std::mt19937 random(1);
    for (int action = 0; action < 4; ++action) {
        for (std::size_t i = 0; i < 2 * kPages; ++i) {
            // Worked out from the left: a page number below 4000, times 4096, so no write crosses
            // the end.
            std::size_t at = random() % kPages * kPage, done = 0;
            std::fill_n(expected.begin() + at, kPage, static_cast<char>(random()));
            ASSERT_EQ(stream->WriteAt(at, &expected[at], kPage, done), S_OK);
        }
        // Pending pages must be visible before the commit, and the open stream must stay usable
        // after it. Comparing by hand keeps 16 million bytes out of the message if it fails.
        ASSERT_TRUE(ReadAll(*stream) == expected) << action;
        ASSERT_EQ(root->Commit(), S_OK);
        ASSERT_TRUE(ReadAll(*stream) == expected) << action;
    }
    stream.reset();
    root.reset();
    ASSERT_EQ(StgOpenStorage(path, StgRead, root), S_OK);
    ASSERT_EQ(root->OpenStream(u"IND.DB", stream), S_OK);
    EXPECT_TRUE(ReadAll(*stream) == expected);
    stream.reset();
    root.reset();
    File_Delete(path);
}

// The same answer of the system means one thing when a file is opened or made, and another when it is at
// work.
// Each session replaces a picture and ends: what it frees serves the ones after it.
TEST(CompoundFile, FreeSpaceIsUsedAgainInLaterSessions) {
    const std::string path = File_TempFile("pictures.vkw");
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgCreateDocfile(path, StgReadWrite, root), S_OK);
    Put(*root, u"IND.DB", Pattern(1000000, 1));
    std::uintmax_t content = 0;
    for (int session = 0; session < 20; ++session) {
        // Session 0 writes picture1 and finds no picture0 to remove. From then on the new picture
        // is written before the old one goes, so each session needs room for both.
        const std::u16string before = u"picture" + ToUtf16(std::to_string(session));
        Put(*root, u"picture" + ToUtf16(std::to_string(session + 1)), Pattern(300000 + session, 2));
        EXPECT_EQ(root->DestroyElement(before), session ? S_OK : STG_E_FILENOTFOUND);
        ASSERT_EQ(root->Commit(), S_OK);
        root.reset();
        if (!session) content = std::filesystem::file_size(path);
        ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
    }
    root.reset();
    // The first session holds about 1.3 million bytes of content, so some 2.6 million are allowed.
    // Without reuse, twenty pictures of 300,000 beside the first million would need 7 million.
    EXPECT_LE(std::filesystem::file_size(path), 2 * content);
    File_Delete(path);
}

// The last stream goes on behind the end of the file, though there would be room before it.
TEST(CompoundFile, WhatWasWrittenCanBeReadBeforeTheCommit) {
    // Declared before the root, so it is destroyed after it, and it keeps the bytes between the
    // two openings.
    FakeDisk disk;
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
    Put(*root, u"first", Pattern(100000, 1));
    Put(*root, u"last", Pattern(5000, 2));
    ASSERT_EQ(root->Commit(), S_OK);
    root.reset();
    ASSERT_EQ(StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, root), S_OK);
    ASSERT_EQ(root->DestroyElement(u"first"), S_OK);
    std::unique_ptr<CompoundStream> last;
    std::size_t done = 0;
    ASSERT_EQ(root->OpenStream(u"last", last), S_OK);
    // Starts exactly at the old end, so there is no gap. The pattern is a temporary that lives
    // until the call has returned. Neither this write nor the removal is committed when the stream
    // is read.
    ASSERT_EQ(last->WriteAt(5000, Pattern(1000, 3).data(), 1000, done), S_OK);
    EXPECT_TRUE(ReadAll(*last) == Pattern(5000, 2) + Pattern(1000, 3));
}

TEST(CompoundFile, EachFailureIsToldByItsReason) {
    const struct {
        StgResult result;
        // Pieces of the message expected while a file is opened or made, and while it is at work.
        // They differ only in the first three rows: at work a missing file and a missing folder
        // read alike, and a name already taken is just a failure to read or write.
        const char16_t *opening, *working;
    } cases[] = {
        {STG_E_FILENOTFOUND, u"The file is missing", u"The file can't be found, or a part of it"},
        {STG_E_PATHNOTFOUND, u"The folder is missing", u"The file can't be found, or a part of it"},
        {STG_E_FILEALREADYEXISTS, u"A file with this name is already there", u"could not be read or written"},
        {STG_E_ACCESSDENIED, u"You don't have permission", u"You don't have permission"},
        {STG_E_DISKISWRITEPROTECTED, u"The drive is write-protected", u"The drive is write-protected"},
        {STG_E_READFAULT, u"can't be read", u"can't be read"},
        {STG_E_WRITEFAULT, u"can't be written", u"can't be written"},
        {STG_E_INVALIDHEADER, u"not a family file, or its beginning", u"not a family file, or its beginning"},
        {STG_E_INSUFFICIENTMEMORY, u"not enough memory", u"not enough memory"},
        {STG_E_MEDIUMFULL, u"The drive is full", u"The drive is full"},
        {STG_E_INUSE, u"already open", u"already open"},
        {STG_E_LOCKVIOLATION, u"already open", u"already open"},
        {STG_E_TOOMANYOPENFILES, u"Too many files are open", u"Too many files are open"},
        {STG_E_OVERWRITTEN, u"another program wrote over it", u"another program wrote over it"}};
    for (const auto& row : cases)
        for (const bool opening : {true, false}) {
            const std::u16string told = ErrorText(StgErrorCode(row.result, opening));
            EXPECT_NE(told.find(opening ? row.opening : row.working), std::u16string::npos) << ToUtf8(told);
        }
}
