/*
 * Connects field codes with word lists and with the switches for completion. KindOf turns a code
 * into a list number and a bit in the preferences. ListOf reads a list from its stream in the
 * family file at the first request and keeps it in the file's state, where callers share and
 * change it. FastField_SaveLists later writes back the lists that are marked as changed.
 */
#include "viewkit/fastfields/word_lists.h"

#include <array>

#include "platform/base/resources/texts.h"
#include "storage/file/file_hooks.h"
#include "texts/labels.h"

namespace {

constexpr int ListCount = 27;
constexpr int LineOptionsAt = 154, OtherOptionsAt = 156;  // switches in the file's preferences

// The list of a field, and the bit that switches its completion on.
struct Kind {
    FIELDCODE first, last;
    int list;
    int options;
    int bit;
};
// Lists and bits are shared separately. The rows from IND_STREET_1 to IND_COUNTRY have a list each
// but one bit in common, so FastField_SetOn for one of them switches them all.
constexpr Kind kKinds[] = {
    {IND_LINE_0, IND_LINE_1, 0, LineOptionsAt, 1},
    {MRG_LINE_0, MRG_LINE_2, 0, LineOptionsAt, 1},
    {IND_DEATH_CAUSE, IND_DEATH_CAUSE, 15, LineOptionsAt, 2},
    {ATTCH_CATEGORY, ATTCH_CATEGORY, 16, OtherOptionsAt, 0},
    {IND_STREET_1, IND_STREET_2, 17, LineOptionsAt, 0},
    {IND_CITY, IND_CITY, 18, LineOptionsAt, 0},
    {IND_STATE, IND_STATE, 19, LineOptionsAt, 0},
    {IND_ZIP, IND_ZIP, 20, LineOptionsAt, 0},
    {IND_COUNTRY, IND_COUNTRY, 21, LineOptionsAt, 0},
    {IND_NAME, IND_NAME, 22, OtherOptionsAt, 2},
    {SRC_TITLE, SRC_TITLE, 23, OtherOptionsAt, 1},
    {SRC_AUTHOR, SRC_AUTHOR, 24, OtherOptionsAt, 1},
    {SRC_PUBFACTS, SRC_PUBFACTS, 25, OtherOptionsAt, 1},
    {SRC_LOCATION, SRC_LOCATION, 26, OtherOptionsAt, 1},
};

Kind KindOf(FIELDCODE code) {
    if (code >= IND_LINE_2 && code <= IND_LINE_14) {
        const int line = code - IND_LINE_2;
        // IND_LINE_2 gets list 1 and bit 3, the next code list 2 and bit 4. Bits 0 to 2 belong to
        // the table, and the word ends at bit 15.
        return {code, code, 1 + line, LineOptionsAt, 3 + line};
    }
    for (const Kind& kind : kKinds)
        if (code >= kind.first && code <= kind.last) return kind;
    return {0, 0, -1, 0, 0};
}

// Read when a field first asks for them.
struct Lists {
    std::array<std::shared_ptr<WordList>, ListCount> lists;
};

// The number is part of the name, so giving a field another number cuts it off from the words
// already stored.
std::u16string StreamName(int list) {
    return Text_Format(ToUtf16(Label(Name::StreamLabel)), {static_cast<long long>(list)});
}

// A list that can't be read comes back empty and unchanged, so nothing is written until a word is
// added. One that was read but refused comes back from Load marked as changed.
WordList ReadList(const FamilyFile& file, int number) {
    std::unique_ptr<CompoundStorage> folder;
    std::unique_ptr<CompoundStream> stream;
    if (!file.storage || file.storage->OpenStorage(ToUtf16(Label(Name::FolderLabel)), folder) != S_OK ||
        folder->OpenStream(StreamName(number), stream) != S_OK || stream->Size() == 0)
        return {};
    // One byte more than the largest record: a longer stream is cut to 65536 bytes, which no
    // 16-bit size can match, and Load refuses it.
    Bytes bytes(std::min<std::uint64_t>(stream->Size(), 0x10000));
    std::size_t done = 0;
    if (stream->ReadAt(0, bytes.data(), bytes.size(), done) != S_OK || done != bytes.size()) return {};
    return WordList::Load(bytes);
}

const std::shared_ptr<WordList>& ListOf(const FamilyFile& file, int number) {
    std::shared_ptr<WordList>& list = File_State<Lists>(file).lists[number];
    if (!list) list = std::make_shared<WordList>(ReadList(file, number));
    return list;
}

bool WriteList(CompoundStorage& folder, int number, const WordList& list) {
    std::unique_ptr<CompoundStream> stream;
    const std::u16string name = StreamName(number);
    if (folder.OpenStream(name, stream) != S_OK && folder.CreateStream(name, false, stream) != S_OK)
        return false;
    const Bytes bytes = list.Save();
    std::size_t done = 0;
    // The size is set first, as the tail of a longer old list would make Load refuse the record.
    return stream->SetSize(bytes.size()) == S_OK &&
           stream->WriteAt(0, bytes.data(), bytes.size(), done) == S_OK && done == bytes.size();
}

}  // namespace

// They are no data to lose sleep over: what can't be written is tried again at the next commit.
void FastField_SaveLists(FamilyFile& file) {
    if (file.read_only || !file.storage) return;
    std::unique_ptr<CompoundStorage> folder;
    auto& lists = File_State<Lists>(file).lists;
    for (int i = 0; i < ListCount; ++i) {
        WordList* list = lists[i].get();
        if (!list || !list->changed) continue;
        const std::u16string name = ToUtf16(Label(Name::FolderLabel));
        // Opened at the first changed list, so that a commit without new words creates no folder.
        if (!folder && file.storage->OpenStorage(name, folder) != S_OK &&
            file.storage->CreateStorage(name, false, folder) != S_OK)
            return;
        if (!WriteList(*folder, i, *list)) return;
        list->changed = false;
    }
}

void FastField_CopyLists(const FamilyFile& source, FamilyFile& target) {
    for (int i = 0; i < ListCount; ++i) {
        const WordList& words = *ListOf(source, i);
        // From the oldest to the latest, since Add puts each word in front: {A, B} is added as B,
        // then A, and ends up as A, B before the target's own words.
        for (std::size_t word = words.Count(); word-- > 0;) ListOf(target, i)->Add(words.Word(word));
    }
}

std::shared_ptr<WordList> FastField_GetList(const FamilyFile& file, FIELDCODE code) {
    const Kind kind = KindOf(code);
    return kind.list < 0 ? nullptr : ListOf(file, kind.list);
}

std::size_t FastField_GetCount(const WordList* list) { return list ? list->Count() : 0; }

std::u16string_view FastField_GetWord(const WordList* list, std::size_t i) {
    // The view points into the list's own text, so it is good only until the list changes.
    return i < FastField_GetCount(list) ? std::u16string_view(list->Word(i)) : std::u16string_view();
}

bool FastField_IsOn(const FamilyFile& file, FIELDCODE code) {
    const Kind kind = KindOf(code);
    return kind.list >= 0 && Load16(file.GetPrefs() + kind.options) >> kind.bit & 1;
}

void FastField_SetOn(FamilyFile& file, FIELDCODE code, bool on) {
    const Kind kind = KindOf(code);
    if (kind.list < 0) return;
    std::uint8_t* options = file.GetPrefs() + kind.options;
    const int bit = 1 << kind.bit;
    Store16(options, static_cast<std::uint16_t>(on ? Load16(options) | bit : Load16(options) & ~bit));
}

void FastField_SetAllOff(FamilyFile& file) {
    Store16(file.GetPrefs() + LineOptionsAt, 0);
    // The table uses bits 0 to 2 of this word; the others keep their values.
    Store16(file.GetPrefs() + OtherOptionsAt, Load16(file.GetPrefs() + OtherOptionsAt) & ~7);
}

void FastField_Startup() {
    // A new file made of people of this one completes what is typed there, too.
    const auto copy = [](const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
        if (!copied.appending) FastField_CopyLists(source, target);
    };
    // Closing saves as well, for words learnt since the last commit.
    File_SetHooks(FileModule::WordLists,
                  {.commit = FastField_SaveLists, .close = FastField_SaveLists, .copy = copy});
}
