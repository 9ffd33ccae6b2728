/*
 * Small helpers write numbers low byte first, and the samples are put together from them. The DOS
 * file is a stream of tagged records, so a test changes it by adding records before the end mark.
 * The two databases have fixed offsets, so a test changes a sample with Put before it is written
 * to disk. Records refer to each other by number, counted from 1, with 0 for none.
 */
#pragma once
// Small files of the three older formats, written after docs/older-files.md. The tests change them, and the
// fuzzer begins with them.

#include <array>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>

using namespace std::string_literals;

// Higher bits are dropped, so Word(0x0301) is the bytes 01 03.
inline std::string Word(unsigned value) { return {static_cast<char>(value), static_cast<char>(value >> 8)}; }
inline std::string Long(unsigned value) { return Word(value) + Word(value >> 16); }
// Overwrites in place and fills a gap beyond the end with zeros. No closing zero is added, so
// older bytes behind `what` stay.
inline void Put(std::string& bytes, std::size_t at, const std::string& what) {
    if (bytes.size() < at + what.size()) bytes.resize(at + what.size());
    bytes.replace(at, what.size(), what);
}
inline std::string WriteBytes(const std::string& path, const std::string& bytes) {
    // The stream is a temporary and closes at the end of this statement, so the bytes are on disk
    // before the path is returned.
    std::ofstream(path, std::ios::binary) << bytes;
    return path;
}

// ---- the DOS-era file ----

inline std::string DosRecord(int type, int tag, unsigned number, const std::string& payload = {}) {
    // Type, tag, number, one byte of length, payload: DosRecord(1, 3, 1, Word(1)) is 01 03 01 00
    // 02 01 00. The single length byte limits the payload to 255. The braces matter, as
    // parentheses would mean a count and a fill character.
    return std::string{static_cast<char>(type), static_cast<char>(tag)} + Word(number) +
           static_cast<char>(payload.size()) + payload;
}
inline std::string DosDate(unsigned year, unsigned month, unsigned day) {
    // Day and month share the first word above three low bits. March 5, 1850 gives 1536 + 40 + 2 =
    // 0x062A and then 0x073A. With month and day 0 just the year is known.
    return Word(month << 9 | day << 3 | 2) + Word(year);
}

inline std::string DosNote(unsigned person, const std::string& text) {
    const std::string note = "NT\0\0"s + Word(text.size()) + std::string(12, 0) + text;
    // The record's payload is just the length of the note, and the note follows outside it, so it
    // may be longer than 255 bytes. The head takes 18 bytes.
    return DosRecord(66, 0, person, Word(note.size())) + note;
}

// 1 José Müller, a widower, with the children 2 Ann and 3 Tom (adopted) in family 1; 4 is empty. `more`
// stands before the end.
inline std::string DosSample(const std::string& more = {}) {
    const auto person = [](unsigned n, int tag, const std::string& payload) {
        return DosRecord(1, tag, n, payload);
    };
    // People refer to texts and to further records that come later in the stream, such as person 1
    // to text 2. Accented letters are in the DOS code page, \x82 for é and \x81 for ü.
    return DosRecord(0, 0, 0, "VKeeper") + DosRecord(0, 2, 0, Word(0x0301)) +
           DosRecord(0, 4, 0, Long(4) + Word(9)) + DosRecord(0, 6, 0, Word(2)) +
           DosRecord(11, 24, 0, "Trade:  ") + DosRecord(11, 25, 0, "trade") + DosRecord(11, 11, 0, "Gout") +
           DosRecord(11, 19, 0, "Man") + person(1, 0, "Jos\x82 M\x81ller") + person(1, 19, Word(1)) +
           person(1, 3, Word(1)) + person(1, 7, DosDate(1850, 3, 5)) + person(1, 8, Word(2)) +
           person(1, 9, Word(6)) + person(1, 4, Word(3)) + person(1, 16, DosDate(1921, 0, 0)) +
           DosNote(1, "He was\rtall.\r\x1c!Caf\x82\x1bx.") + person(2, 0, "Ann M\x81ller") +
           person(2, 1, Word(1)) + person(2, 2, Word(3)) + person(2, 7, DosDate(9880, 2, 1)) +
           person(3, 0, "Tom M\x81ller") + person(3, 1, Word(1)) + person(3, 20, Word(2)) +
           DosRecord(2, 0, 1, Word(1)) + DosRecord(2, 2, 1, Word(2)) + DosRecord(2, 5, 1, Word(2)) +
           DosRecord(2, 7, 1, DosDate(1875, 0, 0)) + DosRecord(7, 0, 2, "K\x94ln") +
           DosRecord(7, 0, 2, "Bonn") + DosRecord(5, 0, 3, Word(1800)) + DosRecord(5, 1, 3, Word(150)) +
           DosRecord(5, 2, 3, Word(4)) + DosRecord(5, 3, 3, Word(5)) + DosRecord(5, 11, 3, Word(2)) +
           DosRecord(7, 0, 4, "Smith") + DosRecord(7, 0, 5, "Miller") + DosRecord(7, 0, 6, "Family Bible") +
           more + DosRecord(0, 1, 0);
}

// ---- the multi-file database ----

inline std::string MultiDate(unsigned year, unsigned month, unsigned day) {
    // 24 bits from the top: twelve for the year, five for the month, five for the day and two
    // more. The month is split over two bytes. February 10, 1731 becomes 6C 31 2A.
    return {static_cast<char>(year >> 4), static_cast<char>(year << 4 | month >> 1),
            static_cast<char>(month << 7 | day << 2 | 2)};
}

// 1 John van Berg Jr. and 2 Zoé, divorced, with the child 3, whose name is too long; 4 is deleted.
struct MultiSample {
    MultiSample() {
        unsigned n = 0;
        for (const char* name :
             {"van Berg", "John", "Jr.", "Zo\x82", "York", "England", "SLAKE", "Abcdefghijklmnopqrs"})
            Put(names, 21 * ++n + 2, name);
        names.resize(21 * (n + 1));
        // The count is written in digits. Person n starts at 92 * n, behind a head of the same
        // size.
        Put(people, 1, "4");
        Put(people, 92,
            Word(1) + Word(2) + Long(0) + Word(3) + "M" + MultiDate(1731, 2, 10) + "\1" + Word(5) + Word(6));
        Put(people, 92 + 59, MultiDate(1900, 1, 2) + Word(7));
        // The file name takes ten bytes, so the Word lands at 90, the last two bytes of the
        // record. It is the first note block.
        Put(people, 92 + 80, "MORE.TXT\0\0"s + Word(1));
        Put(people, 184, Word(0) + Word(4) + Long(0) + Word(0) + "F" + MultiDate(1800, 31, 1));
        // Surname, given name and two further names, all the same entry.
        Put(people, 276, Word(8) + Word(8) + Word(8) + Word(8));
        Put(people, 276 + 78, Word(1));
        // The mark stands where the others have their sex.
        Put(people, 368 + 10, "D");
        people.resize(92 * 5);
        Put(families, 1, "1");
        Put(families, 28, Word(1) + Word(2) + Word(0) + MultiDate(1755, 6, 0));
        Put(families, 28 + 18, MultiDate(1901, 1, 1) + Word(7) + Long(0) + "Y");
        // Blocks are 256 bytes and begin with the number of the next one. The 248 letters fill
        // this block to its last byte, so the text has to continue in block 2.
        Put(notes, 256, Word(2) + "\0One\0\0"s + std::string(248, 'a'));
        Put(notes, 512, Word(0) + "b\0\1Two\0\0"s);
        notes.resize(768);
        Put(submitter, 224, "Eve Ross");
        submitter.resize(448);
    }
    // Answers the path of the people's file.
    std::string Write(const std::string& folder, const std::array<const char*, 5>& called = {
                                                     "INDIVIDUALS.DAT", "marriages.dat", "Names.dat",
                                                     "notes.dat", "submitter.dat"}) const {
        std::filesystem::create_directories(folder);
        std::size_t i = 0;
        // The order must match that of `called`. An importer is given just the first path and has
        // to find the other four.
        for (const std::string* bytes : {&people, &families, &names, &notes, &submitter})
            WriteBytes(folder + called[i++], *bytes);
        return folder + called[0];
    }
    std::string people, families, names, notes, submitter;
};

// ---- the single-file database ----

inline std::string SingleDate(unsigned year, unsigned month, unsigned day, char d4 = 0, char d5 = 0) {
    // The year sits above three clear bits across two bytes, month and day likewise in one each.
    // March 5, 1850 is D0 39 18 28 00 00.
    return {static_cast<char>(year << 3),
            static_cast<char>(year >> 5),
            static_cast<char>(month << 3),
            static_cast<char>(day << 3),
            d4,
            d5};
}

// 1 John Smith and 2 Zoé in family 1; 3 Tom is the natural child of that and of family 2, and sealed in both.
struct SingleSample {
    static std::size_t At(int type, unsigned number) {  // block n - 1 holds type n
        // Indexed by type; the first two entries are fillers. At(2, 2) is 4096 + 8192 + 298 =
        // 12586.
        constexpr std::size_t sizes[] = {0, 0, 298, 110, 256, 39, 127, 479, 299};
        return 4096 + 8192 * (type - 1) + sizes[type] * (number - 1);
    }
    // Appends a slot of 269 bytes with the text at 13 and answers the offset to store in a record.
    // Because `bytes` grows here, callers must work with offsets and not with pointers into it.
    std::string String(const std::string& text) {
        const auto offset = static_cast<unsigned>(bytes.size());
        Put(bytes, offset + 13, text);
        bytes.resize(offset + 269);
        return Long(offset);
    }
    // At is static, so it can give the size before `bytes` exists. Strings start behind this area.
    SingleSample() : bytes(At(8, 1) + 8192, 0) {
        Put(bytes, 0, {80, 65, 70, 0});
        Put(bytes, 14, Long(3));
        Put(bytes, 30, Long(2));
        Put(bytes, 86, Long(1));
        Put(bytes, 416, "Eve");
        for (char type = 2; type <= 8; ++type)
            Put(bytes, 2048 + 2 * type, Word(1)), bytes[4096 + type - 1] = type;
        // The two String calls may run in either order. Each answers its own offset, so the record
        // is right both ways.
        Put(bytes, At(2, 1), "M" + String("Smith") + String("John"));
        Put(bytes, At(2, 1) + 22,
            SingleDate(1850, 3, 5) + String("York") + String("England") + std::string(12, 0) + Long(1));
        // 0x68 is 13 << 3, the month field of a date without year or day.
        Put(bytes, At(2, 1) + 174, "\0\0\x68\0\0\0"s + String("SLAKE"));
        Put(bytes, At(2, 1) + 226, Long(1));
        // Here é is \xe9, unlike the DOS code page of the other two formats.
        Put(bytes, At(2, 2), "F" + String("Ross") + String("Zo\xe9"));
        Put(bytes, At(2, 2) + 22, SingleDate(1850, 13, 1));
        Put(bytes, At(2, 2) + 98, SingleDate(1900, 0, 0, 0, 5));
        Put(bytes, At(2, 3), "M" + String("Smith") + String("Tom"));
        Put(bytes, At(2, 3) + 222, Long(1));
        Put(bytes, At(3, 1) + 5, Long(1) + Long(2));
        Put(bytes, At(3, 1) + 89, Long(2) + Long(1));
        Put(bytes, At(4, 1) + 12, "One\rTwo\0\0 more\0\1Three\0\0"s);
        Put(bytes, At(4, 2) + 12, "Wed");
        // 3 - n makes the two records name each other, 1 to 2 and back to 1. A chain that returns
        // to its start is accepted, while record 2 naming itself is refused.
        for (const unsigned n : {1u, 2u})
            Put(bytes, At(5, n),
                "b" + Long(n) + Long(0) + Long(3 - n) + Long(0) + SingleDate(1900 + n, 1, 1));
        // The citation takes its text from note 2, "Wed", which is the family's note as well, and
        // its source from the number at 111.
        Put(bytes, At(6, 1) + 1, Long(2) + "p. 7");
        Put(bytes, At(6, 1) + 111, Long(1));
        Put(bytes, At(7, 1) + 1, "Abel");
        Put(bytes, At(7, 1) + 123, "Register");
        Put(bytes, At(7, 1) + 245, "1899");
        Put(bytes, At(7, 1) + 367, "C 7");
        Put(bytes, At(7, 1) + 475, Long(1));
        Put(bytes, At(8, 1) + 1, "Archive");
        Put(bytes, At(8, 1) + 135, "Leeds");
    }
    std::string bytes;
};
