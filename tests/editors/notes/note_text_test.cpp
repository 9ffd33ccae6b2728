/*
 * Checks how notes are searched and how they are turned into the bytes of a text file and back. No
 * window or family file is needed: tables pair each input with the result expected.
 */
#include "editors/notes/note_text.h"

#include <gtest/gtest.h>

using namespace std::literals;

TEST(NoteText, FindsWordsInAnyScript) {
    // The flags after the word are whole word, then matching case. An accented letter continues a
    // word, a digit does not: "arté art2" gives 5.
    const struct {
        std::u16string_view note;
        NoteSearch search;
        std::optional<std::size_t> at;
    } cases[] = {
        {u"party art", {u"art"}, 1},       {u"party art", {u"art", true}, 6},
        {u"arté art2", {u"art", true}, 5}, {u"Art art", {u"art", false, true}, 4},
        {u"ο λόγος", {u"ΛΌΓΟΣ", true}, 2}, {u"διάλογος", {u"λογος", true}, {}},
    };
    for (const auto& each : cases)
        EXPECT_EQ(NoteFind_Next(each.note, each.search, 0), each.at) << &each - cases;
}

TEST(NoteText, ReadsTextFilesOfAnyOrigin) {
    // Bytes that are not valid UTF-8 are read as Windows-1252, so \x80 is the euro sign. The sv
    // suffix keeps zeros inside a literal.
    const std::pair<std::string_view, std::u16string_view> cases[] = {
        {"a\nb\r\nc\rd", u"a\r\nb\r\nc\r\nd"},
        {"\xEF\xBB\xBFM\xC3\xBC", u"Mü"},
        {"M\xC3\xBC", u"Mü"},
        {"M\xFCller \x80", u"Müller €"},
        {"caf\xE9", u"café"},
        {"\xFF\xFEM\0\xFC\0"sv, u"Mü"},
        {"one\x1Atwo", u"one"},
        {"a\0b"sv, u"ab"},
    };
    for (const auto& [bytes, text] : cases)
        EXPECT_EQ(NoteFile_Decode(bytes, NoteFileType::Unicode), text) << bytes;
}

TEST(NoteText, WhatIsExportedComesBack) {
    EXPECT_EQ(NoteFile_Encode(u"Mü\r\n", NoteFileType::Unicode), "M\xC3\xBC\n");
    EXPECT_EQ(NoteFile_Encode(u"Mü\r\n", NoteFileType::Dos), "M\x81\r\n");
    EXPECT_EQ(NoteFile_Decode("M\x81\r\n", NoteFileType::Dos), u"Mü\r\n");
}
