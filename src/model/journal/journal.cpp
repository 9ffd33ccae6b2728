/*
 * Reads and changes the journal in a family file, whose header holds the number of the chain of
 * slots. Readers take slots out of that chain and follow each slot's line number to its texts. A
 * change reads one slot, alters a few bytes and writes it back through WriteRecord; since a write
 * may give the chain another first record, it ends in SetHead. Slot numbers stay valid while an
 * item lives, because a deleted slot is blanked or cut from the end and nothing moves up. Copying
 * a file and checking it reach this code through the hooks that Journal_Startup sets.
 */
#include "model/journal/journal.h"

#include <algorithm>

#include "model/journal/todo_templates.h"
#include "platform/base/collections/str_hash.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "storage/check/check_context.h"
#include "storage/file/file_hooks.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"
#include "storage/records/line.h"
#include "texts/model.h"

namespace {

// 999 + 900 = 1899 slots, enough for both kinds at their limits.
constexpr int kMostSlots = JournalMostUserItems + JournalMostSearchItems;
constexpr RecordNo kNoOwner = 0;

// Slot 1 is at byte 0 and slot 3 at byte 64. An index of 0 would wrap round to a huge offset, so
// callers rule it out first.
std::size_t OffsetOf(int index) { return static_cast<std::size_t>(index - 1) * TODOREC::kSize; }

}  // namespace

// ---- reading ----

int JournalReader::Count() const { return static_cast<int>(Chain_GetLength(file_, Head()) / TODOREC::kSize); }

// The record starts as zeros, which is a free slot, so an index below 1 gives one without a read.
TODOREC JournalReader::Get(int index) const {
    TODOREC record;
    if (index >= 1) Chain_ReadAt(file_, Head(), OffsetOf(index), record.bytes);
    return record;
}

std::vector<TODOREC> JournalReader::Records() const {
    const Bytes bytes = Chain_Read(file_, Head());
    // The division drops an incomplete slot at the end: 70 bytes give two records.
    std::vector<TODOREC> records(bytes.size() / TODOREC::kSize);
    for (std::size_t i = 0; i < records.size(); ++i)
        std::copy_n(&bytes[i * TODOREC::kSize], TODOREC::kSize, records[i].bytes.begin());
    return records;
}

std::u16string JournalReader::GetText(const TODOREC& record, FIELDCODE code) const {
    // A free slot has no line to read.
    return record.Type() == TodoFree ? std::u16string() : Line_ReadPart(file_, record.Line(), code);
}

int JournalReader::CountUserItems() const {
    return static_cast<int>(std::ranges::count_if(Records(), [](const TODOREC& record) {
        // Whatever is neither free nor from the search counts here, even a type number that the
        // enum doesn't have. The two counts together are thus all the slots in use.
        return record.Type() != TodoFree && record.Type() != TodoOfSearch;
    }));
}

int JournalReader::CountSearchItems() const {
    return static_cast<int>(std::ranges::count(Records(), TodoOfSearch, &TODOREC::Type));
}

std::vector<std::u16string> JournalReader::Categories() const {
    StrHash seen;
    std::vector<std::u16string> categories;
    for (const TODOREC& record : Records()) {
        if (record.Type() != TodoOwn) continue;
        // One damaged text gives an empty category and is passed over, so the others can still be
        // listed.
        const std::u16string category = Db_ReadDamaged([&] { return GetText(record, TODO_CATEGORY); });
        // Add answers with the text's number. It equals the size of the list only for a new text;
        // a repeated one has a lower number.
        if (!category.empty() && seen.Add(category) == std::ssize(categories)) categories.push_back(category);
    }
    return categories;
}

// ---- items ----

void Journal::MakeDefaults() {
    // Count includes free slots. Deleting slot 1 and then slot 2 of two leaves one free slot, and
    // the first items don't come back.
    if (Count() > 0 || file_.IsReadOnly()) return;
    const UndoAction action(file_, 0);
    for (const TodoType type : {TodoIntroduction, TodoAskRelatives, TodoSearchResults, TodoNoteSources}) {
        if (type == TodoNoteSources && Vkw_Edition() == EditionSleuth) continue;
        const TodoTemplate pattern = Journal_GetTemplate(type);
        // The journal is empty here, so Add can't hit a limit and gives 1, 2, 3 and so on.
        const int index = Add(type);
        SetText(index, TODO_NOTE1, Journal_ExpandPercent(pattern.texts[0]));
        SetStars(index, pattern.stars);
    }
    // Whatever the user does next goes into a new action, and undoing it leaves these items alone.
    Undo_BeginAction(file_, 0);
}

int Journal::Add(TodoType type) {
    // Each kind has its own limit, so a full set of search items doesn't keep the user from adding
    // his own.
    if (type == TodoOfSearch ? CountSearchItems() >= JournalMostSearchItems : !CanAdd()) return 0;
    const std::vector<TODOREC> records = Records();
    // The first free slot is used again, otherwise the one behind the last: types 3, 0, 7 give
    // slot 2, and 3, 5, 7 give slot 4.
    const int index =
        static_cast<int>(std::ranges::find(records, TodoFree, &TODOREC::Type) - records.begin()) + 1;
    // Within both limits at most 1898 slots are in use before an item is added, so only a file
    // that already holds too many gets here.
    if (index > kMostSlots) Db_RaiseBadRecord(file_);
    TODOREC record;
    Store16(&record.bytes[0], static_cast<std::uint16_t>(type));
    // A disc item keeps its disc number in this place, so it stays 0 until that is set.
    if (type != TodoDisc) Store32(&record.bytes[TODOREC::kDateAt], DateEmpty.first);
    WriteRecord(index, record);
    return index;
}

void Journal::Delete(int index) {
    const TODOREC record = Existing(index);
    // The texts go first, while the slot still tells where they are.
    if (record.Type() != TodoFree) Chain_Free(file_, record.Line());
    // A slot in the middle is only blanked, since removing it would renumber all the items behind
    // it.
    if (index < Count()) return WriteRecord(index, {});
    // The last slot is cut off by writing nothing and giving a shorter length: without slot 3 the
    // chain is 64 bytes long.
    SetHead(Chain_WriteAt(file_, Head(), 0, {}, OffsetOf(index), TODO_LIST, kNoOwner));
}

void Journal::DeleteAll(TodoType type) {
    const std::vector<TODOREC> records = Records();
    // From the end down, so that matching items at the end shorten the chain instead of leaving
    // free slots. The lower numbers stay right, and `records` still describes them.
    for (int index = static_cast<int>(records.size()); index >= 1; --index)
        if (records[index - 1].Type() == type) Delete(index);
}

// ---- what is in them ----

void Journal::SetStars(int index, int stars) { SetBits(index, TODOREC::kStarsBit, 4, stars); }
void Journal::SetFlag(int index, FIELDCODE code, bool on) {
    SetBits(index, code == TODO_DONE ? TODOREC::kDoneBit : TODOREC::kSecondFlagBit, 1, on);
}

void Journal::SetDate(int index, DateValue date) {
    TODOREC record = Existing(index);
    // In a disc item the low 16 bits of the first half are what CdNumber reads.
    Store32(&record.bytes[TODOREC::kDateAt], date.first);
    Store32(&record.bytes[TODOREC::kDateAt + 4], date.second);
    WriteRecord(index, record);
}

void Journal::SetText(int index, FIELDCODE code, std::u16string_view text) {
    TODOREC record = Existing(index);
    // A text that came into the file longer than the limit may stay so.
    const std::size_t limit = std::max(code == TODO_CATEGORY ? ToDoCategoryLength : ToDoTextLength,
                                       Line_GetPartLength(file_, record.Line(), code));
    // The cut is moved to where a character starts, so that none is split.
    if (text.size() > limit) text = text.substr(0, Text_CharacterStart(text, limit));
    // Note and category share one line. Writing a part may give the line another number, and a new
    // item has none yet, so the slot takes the answer.
    Store32(&record.bytes[TODOREC::kTextAt], Line_WritePart(file_, kNoOwner, record.Line(), code, text));
    WriteRecord(index, record);
}

TODOREC Journal::Existing(int index) const {
    // Get would give a blank record for a missing slot, and writing that back would make the chain
    // longer.
    if (index < 1 || index > Count()) Db_RaiseBadRecord(file_);
    return Get(index);
}

void Journal::SetBits(int index, int first, int count, std::uint32_t value) {
    TODOREC record = Existing(index);
    // Type, stars and flags share the first word, so only the bits under the mask change. Four
    // stars: the mask is 0xF0000 and the value 0x40000. A value too big for its bits loses the
    // upper ones.
    const std::uint32_t mask = ((1u << count) - 1) << first;
    Store32(&record.bytes[0], (record.Word(0) & ~mask) | (value << first & mask));
    WriteRecord(index, record);
}

void Journal::WriteRecord(int index, const TODOREC& record) {
    // The chain never gets shorter here. With four slots, writing slot 2 keeps 128 bytes, and
    // writing slot 5 makes it 160.
    const std::size_t length = OffsetOf(std::max(index, Count()) + 1);
    SetHead(Chain_WriteAt(file_, Head(), OffsetOf(index), record.bytes, length, TODO_LIST, kNoOwner));
}

void Journal::SetHead(RecordNo head) {
    // The header is set directly, so the file has to be told that it changes. Every write to the
    // slots ends here.
    Cache_MarkChanged(file_);
    file_.header.Set32(HdrJournalList, head);
}

// ---- the whole journal ----

void Journal::CopyTo(const FamilyFile& source, FamilyFile& target) {
    // The optional tells slots that can't be read from a journal that is merely empty; only the
    // first is a loss.
    const auto records = Db_ReadDamaged([&] { return std::optional(JournalReader(source).Records()); });
    bool loses_items = !records;
    Bytes slots;
    for (TODOREC record : records.value_or(std::vector<TODOREC>())) {
        const Bytes texts = record.Type() == TodoFree
                                ? Bytes()
                                : Db_ReadDamaged([&] { return Chain_Read(source, record.Line()); });
        // Only the user's own items are worth a question. Advice, disc and search items without
        // readable texts are dropped silently.
        loses_items |= texts.empty() && record.Type() == TodoOwn;
        // The slot stays as a free one, so the items behind it keep their numbers in the copy.
        if (texts.empty()) record = {};
        // The line number belongs to the source file, so it is replaced by that of the copied
        // texts.
        Store32(&record.bytes[TODOREC::kTextAt], Chain_Write(target, 0, texts, TODO_NOTE1, kNoOwner));
        slots.insert(slots.end(), record.bytes.begin(), record.bytes.end());
    }
    // Asked once for all losses, and before the target's header learns of the journal.
    if (loses_items) Journal_ConfirmLeavingOut(Text::ItemsAreDamaged);
    if (!slots.empty()) Journal(target).SetHead(Chain_Write(target, 0, slots, TODO_LIST, kNoOwner));
}

void Journal_ConfirmLeavingOut(int question) {
    // Anything but Yes raises ErrorCancelled, so a caller that gets control back may go on. No is
    // the preselected button.
    if (Message_Show(String_Load(question), MessageYesNo | MessageWarning | MessageSecondIsDefault,
                     AnswerYes) != AnswerYes)
        Error(ErrorCancelled);
}

std::optional<ToDoTexts> Journal_GetToDo(const FamilyFile& file, int index) {
    const JournalReader journal(file);
    const TODOREC record = journal.Get(index);
    // This also covers an index without a slot, since Get gives a free one for it.
    if (record.Type() != TodoOwn) return {};
    return ToDoTexts{journal.GetText(record, TODO_NOTE1), journal.GetText(record, TODO_CATEGORY)};
}

void Journal_SetToDoText(FamilyFile& file, int index, std::u16string_view text) {
    Journal(file).SetText(index, TODO_NOTE1, text);
}

void Journal_SetToDoCategory(FamilyFile& file, int index, std::u16string_view category) {
    Journal(file).SetText(index, TODO_CATEGORY, category);
}

void Journal_Startup() {
    File_SetHooks(FileModule::Journal,
                  {.copy = [](const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
                      // The journal goes along only when the copy is to include research.
                      if (copied.research) Journal::CopyTo(source, target);
                  }});
    Check_SetPass(CheckPass::Journal, Journal::Check);
}
