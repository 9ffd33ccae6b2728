#pragma once
// Reads a family file of the program's DOS predecessor (docs/older-files.md). dos_convert.h makes a family
// file of it.
//
// People have numbers from 1. Families, texts and what people have beside their own record share a second
// numbering. 0 is none, and entry 0 of both tables is empty.

#include <array>
#include <string>
#include <vector>

#include "storage/family_file.h"

using OldNumber = std::uint16_t;
using OldDate = std::uint32_t;  // packed

struct OldEvent {
    OldDate date = 0;
    OldNumber place = 0, source = 0;  // text records
};

struct OldInd {
    std::u16string name;
    int sex = 0;
    int reference = 0;
    OldNumber parents = 0, next_sibling = 0, first_family = 0;
    int tie = 1;            // to the parents: its kind in bits 0-1, bit 2 "in trees and reports"
    OldEvent birth, death;  // their sources stand in the extension
    OldNumber extension = 0;
};

// Which of the fields count is told by its kind.
struct OldRec {
    enum Kind { Undefined, Family, Details, Events, Text, Extension } kind = Undefined;
    std::u16string text;  // also the cause of death of details, and the place of a family's third fact

    // Family
    OldNumber husband = 0, wife = 0, first_child = 0, husbands_next = 0, wifes_next = 0;
    int status = 0, reference = 0;
    OldEvent marriage;
    OldDate third_date = 0;
    // Extension of a person
    OldNumber details = 0, events = 0, birth_source = 0, death_source = 0;
    std::array<OldEvent, 2> facts;
    std::uint64_t note = 0;  // its place in the file
    // Details
    int height = 0, weight = 0;  // millimetres, pounds
    std::array<OldNumber, 8> text_facts{};
    std::array<int, 8> conditions{};  // 1 had it, 2 possibly
    // Events
    std::array<OldDate, 3> event_dates{};
    std::array<std::u16string, 3> event_texts;
};

inline constexpr int OldLabelCount = 29;
struct OldFile {
    std::string path;
    std::vector<OldInd> people;
    std::vector<OldRec> records;

    std::array<std::u16string, OldLabelCount + 1>
        labels;  // by tag, from 1; without blanks and colon at the end
    std::array<std::u16string, 11> submitter;
    OldNumber current_person = 0, current_family = 0;
    int date_format = 0, cutoff_year = 0;
    bool lds_layout = false;
    // Major << 16 | minor: of the format, and of the program that saved the file last.
    std::uint32_t format_version = 4 << 16, saved_by_version = 4 << 16;
};

bool OldFile_IsOldFile(const std::string& path);  // by its first record; shows no message
// Shows the progress box. Raises ErrorNoOldFile for another kind of file, ErrorOldFileDamaged for a damaged
// one, ErrorOldFileLinks for damaged links.
OldFile OldFile_Load(const std::string& path);

std::u16string OldFile_DefaultLabel(int tag);
// Both in their order. The links are sound after OldFile_Load.
std::vector<OldNumber> OldFile_Families(const OldFile& old, OldNumber person);
std::vector<OldNumber> OldFile_Children(const OldFile& old, OldNumber family);
// Into a style that holds a user's name and address.
void OldFile_StoreSubmitter(const OldFile& old, FamilyFile& file, RecordNo style);

// Raises ErrorOldFileLinks unless the links agree with each other. Mends what the DOS program itself left
// behind.
void OldFile_CheckLinks(OldFile& old);
