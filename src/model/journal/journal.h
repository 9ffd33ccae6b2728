#pragma once
// The research journal: a family file's list of things to do. Its items stand in slots of 32 bytes in one
// chain, counted from 1; each has its texts in a line of its own (docs/family-file.md).
//
// Neither class keeps a copy. Every call goes to the file, so that undo and other writers can't leave one
// behind. Changes belong to the caller's undoable action.

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/dates/date.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

enum TodoType : int {
    TodoFree = 0,
    TodoAskRelatives = 1,  // advice that a new journal begins with, like TodoNoteSources
    TodoOwn = 3,           // written by the user
    TodoIntroduction = 5,
    TodoDisc = 6,  // an archive disc to look at: it has a disc's number in place of a date
    TodoSearchResults = 7,
    TodoNoteSources = 8,
    TodoLastUserType = 8,
    TodoOfSearch = 22,  // made by the name search, and never listed
};

inline constexpr std::size_t ToDoTextLength = 512, ToDoCategoryLength = 15;
inline constexpr int ToDoMostStars = 5;
inline constexpr int JournalMostUserItems = 999, JournalMostSearchItems = 900;

// A slot, as it is stored.
struct TODOREC {
    static constexpr std::size_t kSize = 32, kTextAt = 8, kDateAt = 16;
    static constexpr int kStarsBit = 16, kDoneBit = 20, kSecondFlagBit = 21, kFirstUnusedBit = 22;
    std::array<std::uint8_t, kSize> bytes{};

    std::uint32_t Word(std::size_t n) const { return Load32(&bytes[4 * n]); }
    int Type() const { return Load16(&bytes[0]); }
    int Stars() const { return Word(0) >> kStarsBit & 15; }
    // TODO_DONE; any other code is the second flag, which tells that the item is new.
    bool Flag(FIELDCODE code) const { return Word(0) >> (code == TODO_DONE ? kDoneBit : kSecondFlagBit) & 1; }
    RecordNo Line() const { return Load32(&bytes[kTextAt]); }
    DateValue Date() const { return Type() == TodoDisc ? DateEmpty : DateValue{Word(4), Word(5)}; }
    int CdNumber() const { return Load16(&bytes[kDateAt]); }
};

class JournalReader {
  public:
    explicit JournalReader(const FamilyFile& file) : file_(file) {}

    int Count() const;                     // of slots, free ones included
    TODOREC Get(int index) const;          // a free one, where there is no such slot
    std::vector<TODOREC> Records() const;  // all slots in one go; slot 1 comes first
    // TODO_NOTE1 or TODO_CATEGORY.
    std::u16string GetText(const TODOREC& record, FIELDCODE code) const;

    int CountUserItems() const;
    int CountSearchItems() const;
    bool CanAdd() const { return CountUserItems() < JournalMostUserItems; }
    std::vector<std::u16string> Categories() const;  // of the user's own items, each once

  protected:
    RecordNo Head() const { return file_.header.Get32(HdrJournalList); }

  private:
    const FamilyFile& file_;
};

class Journal : public JournalReader {
  public:
    explicit Journal(FamilyFile& file) : JournalReader(file), file_(file) {}

    // Gives a file without a journal its first items, in an action of their own. Call it before the user's
    // action begins. A file that can only be read stays without.
    void MakeDefaults();

    // An item without text, stars or date -> its slot; 0 when there are as many of its kind as there may be.
    // Give it a text before the action ends.
    int Add(TodoType type);
    void Delete(int index);
    void DeleteAll(TodoType type);
    void DeleteSearchItems() { DeleteAll(TodoOfSearch); }

    // A slot that doesn't exist raises ErrorBadRecord.
    void SetStars(int index, int stars);
    void SetFlag(int index, FIELDCODE code, bool on);
    void SetDate(int index, DateValue date);
    void SetText(int index, FIELDCODE code, std::u16string_view text);  // cut at its limit

    // Into a file that has no journal. Items with damaged texts stay behind, if the user agrees.
    static void CopyTo(const FamilyFile& source, FamilyFile& target);
    static void Check(struct CheckContext& context);

  private:
    TODOREC Existing(int index) const;
    void SetBits(int index, int first, int count, std::uint32_t value);
    void WriteRecord(int index, const TODOREC& record);
    void SetHead(RecordNo head);

    FamilyFile& file_;
};

// While a file is copied: asks whether to go on without research that can't be read. The copy may take the
// file's place, as in compacting. No ends it like the Stop button.
void Journal_ConfirmLeavingOut(int question);

// ---- for Find and Replace ----

struct ToDoTexts {
    std::u16string text, category;
};
inline int Journal_CountItems(const FamilyFile& file) { return JournalReader(file).Count(); }
std::optional<ToDoTexts> Journal_GetToDo(const FamilyFile& file, int index);  // only of the user's own items
void Journal_SetToDoText(FamilyFile& file, int index, std::u16string_view text);
void Journal_SetToDoCategory(FamilyFile& file, int index, std::u16string_view category);

void Journal_Startup();  // Model_Startup calls it
