/*
 * Finds out which file of a folder holds which part of the database and brings its people and
 * families into a family file. FindFiles gives the five roles out, by name first and then by size;
 * MultiDbImport opens the files and answers the calls of its base class. Records have a fixed size
 * for each file and are reached by number times size. Records point to names, notes and families
 * by 16-bit numbers in which 0 means none. Record 0 of the people and of the families holds their
 * count.
 */
#include "exchange/oldformats/multi_db.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "exchange/oldformats/db_common.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"
#include "texts/labels.h"

namespace {

namespace fs = std::filesystem;

enum DataFile { People, Families, Names, Notes, Submitter, DataFileCount };
// In bytes, in the order of DataFile. Both the recognition by size and the offset of each record
// in Read rest on them.
constexpr std::size_t kRecordSizes[DataFileCount] = {92, 28, 21, 256, 224};

// Of the first record of the people and of the families.
std::uint64_t CountIn(const std::string& header) {
    // The number stands in up to ten characters after the first byte. Text without digits gives 0,
    // and a negative number is raised to 0.
    return header.size() > 1
               ? static_cast<std::uint64_t>(std::max(std::atoll(header.substr(1, 10).c_str()), 0LL))
               : 0;
}

// Families with a count of 10 must take exactly 11 * 28 = 308 bytes, as record 0 comes on top. No
// families are accepted, no people are not. Names and notes carry no count, so a whole number of
// records has to do for them.
bool HasShapeOf(DataFile kind, const std::string& path, std::uint64_t size) {
    const std::size_t record = kRecordSizes[kind];
    if (size == 0 || size % record) return false;
    if (kind == Submitter) return size == 2 * record;
    if (kind > Families) return true;
    const std::uint64_t count = CountIn(File_ReadStart(path, record));
    return size == (count + 1) * record && (count || kind == Families);
}

bool IsCalled(const std::string& path, DataFile kind) {
    return Locale_StringCompare(ToUtf16(fs::path(path).filename().string()),
                                ToUtf16(Label(Name::MultiDbFirstFile + kind)), IgnoreCase) == 0;
}

using DataPaths = std::array<std::string, DataFileCount>;
// The chosen file is taken for the people if either its name or its shape fits. The others are
// kept in a map, so the choice among several that fit goes by path and not by the order of the
// directory.
std::optional<DataPaths> FindFiles(const std::string& path) {
    std::error_code failed;
    if (!IsCalled(path, People) && !HasShapeOf(People, path, fs::file_size(path, failed))) return {};
    const FileName chosen = File_Split(path);
    std::map<std::string, std::uint64_t> others;
    for (fs::directory_iterator entry(chosen.folder.empty() ? "." : chosen.folder, failed), end;
         !failed && entry != end; entry.increment(failed))
        if (std::error_code ignored; entry->is_regular_file(ignored) && !File_Same(entry->path(), path))
            others[entry->path()] = entry->file_size(ignored);

    DataPaths paths{path};
    // A role once filled stays as it is, and a file that was taken leaves the list, so no file
    // gets two roles.
    const auto take = [&](DataFile kind, auto fits) {
        const auto found =
            std::ranges::find_if(others, [&](const auto& other) { return fits(other.first, other.second); });
        if (!paths[kind].empty() || found == others.end()) return;
        paths[kind] = found->first;
        others.erase(found);
    };
    // Those that are easiest to tell come first.
    constexpr DataFile order[] = {Families, Submitter, Notes, Names};
    // A fitting name decides without a look at the size, so later reads can't rely on HasShapeOf
    // having passed.
    for (const DataFile kind : order)
        take(kind, [&](const std::string& other, std::uint64_t) { return IsCalled(other, kind); });
    for (const bool plainly : {true, false})
        for (const DataFile kind : order)
            take(kind, [&](const std::string& other, std::uint64_t size) {
                // A multiple of 256 * 21 = 5376 bytes fits notes and names alike: 5376 may be 21
                // blocks or 256 names. The first round passes over such files, so that a plain
                // case can settle one of the roles; the second gives them to what is still open,
                // notes before names.
                const bool doubtful = (kind == Notes || kind == Names) &&
                                      size % (kRecordSizes[Notes] * kRecordSizes[Names]) == 0;
                return !(plainly && doubtful) && File_CheckExt(other, chosen.extension) &&
                       HasShapeOf(kind, other, size);
            });
    return std::ranges::any_of(paths, &std::string::empty) ? std::nullopt : std::optional(paths);
}

class MultiDbImport : public DbImport {
  public:
    MultiDbImport(const DataPaths& paths, const OldTarget& target)
        : DbImport(paths[People], target, Text::FirstPassOfMultiDb),
          folder_(File_Split(paths[People]).folder) {
        for (int kind = 0; kind < DataFileCount; ++kind)
            files_[kind].emplace(paths[kind], CodePage::Dos, ErrorDatabaseNotOpened, ErrorDatabaseCut);
    }

  private:
    // Of a person's record
    enum {
        // Numbers of names take two bytes, and the given names are three in a row, at 2, 4 and 6.
        // An event takes 12 bytes, so those from 11 end at 59, where the ordinances of 5 bytes
        // begin.
        Surname = 0,
        GivenNames = 2,
        Title = 8,
        SexAt = 10,
        Birth = 11,
        Christening = 23,
        Death = 35,
        Burial = 47
    };
    enum { Baptism = 59, Endowment = 64, SealingToParents = 69, Parents = 78, Id = 80, FirstNote = 90 };
    // Of a family's
    enum { Husband = 0, Wife = 2, Marriage = 6, SealingToSpouse = 18, StatusAt = 27 };

    FileRecord Read(DataFile kind, std::uint64_t number) const {
        return files_[kind]->Read(number * kRecordSizes[kind], kRecordSizes[kind]);
    }
    // Record 0 takes one place, so a file of 920 bytes, which is ten records of 92, can hold nine
    // people at most. The check is needed here because a file known by its name never had its
    // count compared.
    std::uint32_t Count(DataFile kind) const {
        const std::uint64_t count = CountIn(Read(kind, 0).bytes());
        if (count >= files_[kind]->size() / kRecordSizes[kind]) files_[kind]->Fail();
        return static_cast<std::uint32_t>(count);
    }
    std::uint32_t CountPeople() const override { return Count(People); }
    std::uint32_t CountFamilies() const override { return Count(Families); }
    std::uint8_t SexLetter(std::uint32_t person) const override { return Read(People, person).Byte(SexAt); }
    std::uint8_t StatusLetter(std::uint32_t family) const override {
        return Read(Families, family).Byte(StatusAt);
    }

    // The first two bytes of a name's record are skipped; the text fills the other 19.
    std::u16string NameAt(const FileRecord& record, std::size_t at) const {
        return record.Word(at) ? Read(Names, record.Word(at)).Text(2, 19) : u"";
    }

    // The family group sheet shows them as its preparer, with stake and unit number.
    void ReadSubmitter() override {
        constexpr struct {
            std::size_t at, size;
            StyleKey key;
        } texts[] = {{0, 41, Opt::UserFirstName}, {41, 41, Opt::UserAddress1}, {82, 41, Opt::UserAddress2},
                     {123, 41, Opt::UserCity},    {164, 26, Opt::UserPhone},   {190, 26, Opt::UserMiddleName},
                     {216, 8, Opt::UserLastName}};
        const FileRecord record = Read(Submitter, 1);
        // A family file that was there before keeps its own preparer, and an empty field leaves
        // the style as it is.
        for (const auto& [at, size, key] : texts)
            if (const std::u16string text = record.Text(at, size); is_new && !text.empty())
                Style_SetString(file, Style_GetPermanent(file, PermFamilyGroupSheet), key, text);
    }

    // The two lowest bits of the third byte don't count: without year, month and day there is no
    // date.
    static bool HasDate(const FileRecord& from, std::size_t at) {
        return from.Word(at) || from.Byte(at + 2) >> 2;
    }
    // Three bytes hold 12 bits of year, 5 of month, 5 of day and 2 that go to DateSet as they are.
    // The bytes 118, 195, 20 give the year 118 * 16 + 12 = 1900, the month 3 * 2 + 0 = 6 and the
    // day 20 >> 2 = 5.
    DateValue DateAt(const FileRecord& from, std::size_t at, int double_year, RecordRef record,
                     FIELDCODE fact) {
        constexpr int last_word_month = 30, first_year = 100;
        if (!HasDate(from, at)) return DateEmpty;
        const int b0 = from.Byte(at), b1 = from.Byte(at + 1), b2 = from.Byte(at + 2);
        const int year = b0 * 16 + (b1 >> 4), month = (b1 & 15) * 2 + (b2 >> 7);
        // Year 0 passes as a date without a year, while 1 to 99 are refused. Of the months that 5
        // bits can hold only 31 fails here; what else is impossible is left to Checked.
        if (month > last_word_month || (year && year < first_year)) {
            LogDate(record, fact, month > last_word_month ? DateFault::Impossible : DateFault::Year);
            return DateEmpty;
        }
        if (double_year > 1) LogDate(record, fact, DateFault::DoubleYear);
        // A double year is stored as its later one: 1712 with the flag becomes 1713. A flag above
        // 1 is logged but works like 1, and a missing year stays 0.
        return Checked(record, fact, DateSet(year + (year && double_year), month, b2 >> 2 & 31, b2 & 3));
    }

    // A date, the flag of a double year, and four parts of a place.
    void ReadEvent(const FileRecord& from, std::size_t at, RecordRef record, FIELDCODE fact) {
        const DbParts place{NameAt(from, at + 4), NameAt(from, at + 6), NameAt(from, at + 8),
                            NameAt(from, at + 10)};
        // An event with neither date nor place needs no test before, since AddFact then stores
        // nothing.
        AddFact(record, fact, DateAt(from, at, from.Byte(at + 3), record, fact), JoinPlace(record, place));
    }
    // A date and a temple.
    void ReadOrdinance(const FileRecord& from, std::size_t at, RecordRef record, GedTag name) {
        // There is no flag byte here, so the temple's number follows the date at once, at offset
        // 3.
        if (!HasDate(from, at) && !from.Word(at + 3)) return;
        const FIELDCODE fact = FactOf(name);
        AddFact(record, fact, DateAt(from, at, 0, record, fact), NameAt(from, at + 3));
    }

    // A note may go on in a file of the folder that is called like the person's ID.
    std::u16string ReadNoteFile(const std::u16string& id) const {
        const std::string name = ToUtf8(String_Trim(id));
        std::error_code failed;
        // An ID with a slash could lead out of the folder. The status is that of the entry itself,
        // so a symbolic link is not followed.
        if (name.empty() || name.find('/') != name.npos ||
            !fs::is_regular_file(fs::symlink_status(folder_ + name, failed)))
            return {};
        std::u16string text;
        // One byte more than the limit is read, so a file that is too long can still be told from
        // one that just fits. Zero bytes are dropped.
        for (const char byte : File_ReadStart(folder_ + name, DbLongestNote + 1))
            if (byte) text += CodePage_Decode(CodePage::Dos, static_cast<std::uint8_t>(byte));
        return text;
    }

    // Word 0 of a block is the number of the next one, and 0 ends the chain. The text starts at
    // byte 3 in the first block and at byte 2 in the others. A chain can't be longer than the file
    // has blocks: with three blocks, a fourth step means a ring and fails.
    void ReadNote(RecordNo individual, std::uint16_t first, const std::u16string& id) {
        DbNoteText note(DbLongestNote, false);
        std::uint64_t blocks_left = files_[Notes]->size() / kRecordSizes[Notes];
        for (std::size_t number = first, from = 3; number; from = 2) {
            if (blocks_left-- == 0) files_[Notes]->Fail();
            const FileRecord block = Read(Notes, number);
            note.AddBlock(block, from);
            number = block.Word(0);
        }
        if (!note.is_cut()) note.Add(ReadNoteFile(id));
        StoreNote(IndRef(individual), note);
    }

    void ReadPerson(std::uint32_t number, RecordNo individual) override {
        const FileRecord from = Read(People, number);
        const RecordRef record = IndRef(individual);
        StoreName(individual,
                  {NameAt(from, GivenNames), NameAt(from, GivenNames + 2), NameAt(from, GivenNames + 4),
                   NameAt(from, Surname)},
                  NameAt(from, Title));
        ReadEvent(from, Birth, record, IND_DATE_0);
        ReadEvent(from, Death, record, IND_DATE_1);
        ReadEvent(from, Christening, record, FactOf(GedCHR));
        ReadEvent(from, Burial, record, FactOf(GedBURI));
        ReadOrdinance(from, Baptism, record, GedBAPL);
        ReadOrdinance(from, Endowment, record, GedENDL);
        ReadOrdinance(from, SealingToParents, record, GedSealedToParents);
        StoreId(individual, from.Text(Id, 10));
        // The file named after the ID is looked for only from here, so only for a person who has a
        // first block.
        if (from.Word(FirstNote)) ReadNote(individual, from.Word(FirstNote), from.Text(Id, 10));
        // Children are linked from their own side alone; ReadFamily links just the partners.
        if (const RecordNo parents = FamilyOf(from.Word(Parents))) LinkChild(individual, {parents, {}, {}});
    }

    void ReadFamily(std::uint32_t number, RecordNo family) override {
        const FileRecord from = Read(Families, number);
        LinkPartners(family, from.Word(Husband), from.Word(Wife));
        ReadEvent(from, Marriage, MrgRef(family), MRG_DATE_0);
        ReadOrdinance(from, SealingToSpouse, MrgRef(family), GedSLGS);
    }

    // ReadNoteFile puts the name straight behind it, so it must end in a slash or be empty.
    const std::string folder_;
    std::array<std::optional<RecordFile>, DataFileCount> files_;
};

}  // namespace

bool MultiDb_IsDatabase(const std::string& path) { return FindFiles(path).has_value(); }

// For trees/people.dat this gives trees/trees.dat. A path without a folder comes back unchanged.
std::string MultiDb_SuggestFileName(const std::string& path) {
    const FileName chosen = File_Split(path);
    const std::string name = fs::path(chosen.folder).parent_path().filename();
    return name.empty() ? path : File_Build({chosen.folder, name, chosen.extension});
}

OldImported MultiDb_Import(const std::string& path, const OldTarget& target) {
    const std::optional<DataPaths> paths = FindFiles(path);
    // The paths are used right below, so this error must not return.
    if (!paths) Error(ErrorDatabaseNotOpened);
    return MultiDbImport(*paths, target).Run();
}
