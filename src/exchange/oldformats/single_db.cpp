/*
 * Turns a single-file database into records of a family file. DbImport drives the run and calls
 * the overrides here; these fetch records by number from db_, follow chains of notes, citations
 * and parent links, and pass names, facts and notes to the base class. Sources must be read before
 * the first citation, because ReadCitations looks up the new source numbers in source_of_. A fact
 * is added before its citations, which need its occurrence. The Subject passed along lets logs and
 * warnings name the record concerned.
 */
#include "exchange/oldformats/single_db.h"

#include <algorithm>
#include <utility>

#include "exchange/oldformats/db_common.h"
#include "exchange/oldformats/single_db_file.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "platform/base/dates/date.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"

namespace {

constexpr std::uint8_t kSignature[] = {80, 65, 70, 0};
// A year of 0 is let through as well and means that there is none.
constexpr int kFirstYear = 100, kLastYear = 4095;
constexpr std::size_t kLongestText = 2000, kLongestFootnote = 3200;

// The text of the word that a byte of a date stands for; 0 for none.
int StatusWord(int value) {
    // The upper five bits choose the word and the lower three don't matter: 104 to 111 give 13,
    // 184 to 191 give 23.
    constexpr int first = 13, last = 23;
    constexpr std::pair<int, int> by_eighth[] = {{25, Text::NotSealed},
                                                 {26, Text::Stillborn},
                                                 {27, Text::Submitted},
                                                 {29, Text::Uncleared}},
                                  by_value[] = {{1, Text::UnknownWord},
                                                {2, Text::PrivateWord},
                                                {3, Text::DeadWord},
                                                {4, Text::DeadWord},
                                                {6, Text::DoneWord}};
    // The texts for 13 to 23 must stay consecutive and in this order: 160 / 8 is 20, which takes
    // the eighth of them.
    if (value / 8 >= first && value / 8 <= last) return Text::FirstSingleDbWord + value / 8 - first;
    for (const auto& [eighth, text] : by_eighth)
        if (value / 8 == eighth) return text;
    // Below 8 the exact value counts. 5 and 7 have no word, nor have eighths such as 24 and 28.
    for (const auto& [exact, text] : by_value)
        if (value == exact) return text;
    return 0;
}

DateValue UnknownDate() { return DateFromString(nullptr, u"UNKNOWN").date; }

class SingleDbImport : public DbImport {
  public:
    // db_ opens the file here, so a file that can't be opened raises its error before Run starts.
    SingleDbImport(const std::string& path, const OldTarget& target)
        : DbImport(path, target, Text::FirstPassOfSingleDb), db_(path) {}

  private:
    using enum SingleDbFile::Type;

    // Whose fact is being read, for the log.
    struct Subject {
        RecordRef record;
        FIELDCODE fact;
    };

    std::uint32_t CountPeople() const override { return db_.header().Long(14); }
    std::uint32_t CountFamilies() const override { return db_.header().Long(30); }
    std::uint8_t SexLetter(std::uint32_t person) const override { return db_.Read(Person, person).Byte(0); }
    std::uint8_t StatusLetter(std::uint32_t family) const override {
        return db_.Read(Family, family).Byte(0);
    }
    // Records hold a text as its offset in the file, with 0 for an empty one.
    std::u16string StringAt(const FileRecord& record, std::size_t at) const {
        return db_.String(record.Long(at));
    }

    void ReadSubmitter() override {
        // Offsets within the block at 416. Seven texts of 61 bytes fill it up to the phone at 427,
        // which has the 26 bytes before 453.
        constexpr std::size_t block = 416, text_size = 61, phone = 427, number = 453;
        constexpr StyleKey keys[] = {Opt::UserFirstName, Opt::UserLastName, Opt::UserAddress1,
                                     Opt::UserAddress2,  Opt::UserCity,     Opt::UserState,
                                     Opt::UserCountry};
        // This warning comes even when is_new is false; the texts are then skipped, and the family
        // file keeps those it has.
        if (db_.header().Byte(block + number)) Warn(String_Load(Text::NumberLeftOut));
        if (!is_new) return;
        const RecordNo style = Style_GetPermanent(file, PermSubmitter);
        for (std::size_t i = 0; i < std::size(keys); ++i)
            Style_SetString(file, style, keys[i], db_.header().Text(block + i * text_size, text_size));
        Style_SetString(file, style, Opt::UserPhone, db_.header().Text(block + phone, number - phone));
    }

    DbNoteText ReadText(std::uint32_t first_block, std::size_t limit) const {
        DbNoteText text(limit, true);
        db_.ForEachInChain(NoteBlock, first_block, 0, false,
                           [&](const FileRecord& block) { text.AddBlock(block, 12); });
        return text;
    }

    // ---- sources ----

    // The name and address of the repository, as far as they fit. The rest goes into the comments.
    std::u16string ReadLocation(std::uint32_t number, DbNoteText& comments) const {
        // The last entry only marks the end: the first part has 93 - 1 = 92 bytes, the sixth 299 -
        // 261 = 38.
        constexpr std::size_t starts[] = {1, 93, 135, 177, 219, 261, 299}, most_for_fourth = 250,
                              most_for_fifth = 292;
        if (!number) return {};
        const FileRecord repository = db_.Read(Repository, number);
        if (repository.Byte(0) == 'Y') return {};
        std::array<std::u16string, 6> texts;
        // Sums up all six parts, without the semicolons, before one is placed, since the choice
        // below depends on the total.
        std::size_t length = 0;
        for (std::size_t i = 0; i < texts.size(); ++i)
            length += (texts[i] = repository.Text(starts[i], starts[i + 1] - starts[i])).size();
        std::u16string location;
        for (std::size_t i = 0; i < texts.size(); ++i) {
            if (texts[i].empty()) continue;
            // Both limits look at the full total, not at what is left after a move: at 260
            // characters only the fourth part goes to the comments, at 295 the fourth and the
            // fifth.
            if ((i == 3 && length > most_for_fourth) || (i == 4 && length > most_for_fifth))
                comments.Add((comments.text().empty() ? u"" : u"\r\n") + texts[i]);
            else
                location += (location.empty() ? u"" : u";") + texts[i];
        }
        return location;
    }

    void ReadSources() override {
        constexpr std::size_t text_size = 122;
        for (std::uint32_t number = 1; number <= db_.header().Long(86); ++number) {
            const FileRecord from = db_.Read(Source, number);
            // Each number gets an entry, even a source marked 'Y', so that source_of_[number]
            // stays right. Skipping source 2 would make citations of 3 point at 4.
            source_of_.push_back(from.Byte(0) == 'Y' ? 0 : Cite_NewSource(file));
            if (!source_of_.back()) continue;
            DbNoteText comments = ReadText(from.Long(459), kLongestText);
            // Must come before comments.text() is read below, as it may add parts of the address.
            const std::u16string location = ReadLocation(from.Long(475), comments);
            const MasterSource source{from.Text(123, text_size),
                                      from.Text(1, text_size),
                                      from.Text(245, text_size),
                                      from.Text(367, 92),
                                      location,
                                      {},
                                      comments.text(),
                                      {}};
            Cite_WriteSource(file, source_of_.back(), source);
            if (comments.is_cut()) Warn(Text_Format(String_Load(Text::SourceCut), {source.title}));
        }
    }

    // Adds the citations of a chain to one occurrence of the subject's fact. A citation whose
    // source number leads to 0 in source_of_ is kept only if it has a text, page or footnote.
    void ReadCitations(std::uint32_t first, const Subject& subject, int occurrence) {
        constexpr std::size_t room_for_date = 1949;
        db_.ForEachInChain(CitationRecord, first, 115, false, [&](const FileRecord& from) {
            // The number is an index, and slot 0 is taken: three sources make four entries, so 3
            // is the last valid number and 4 raises the error.
            if (from.Long(111) >= source_of_.size()) Error(ErrorDatabaseCut);
            const DbNoteText text = ReadText(from.Long(1), kLongestText),
                             footnote = ReadText(from.Long(103), kLongestFootnote);
            Citation citation{source_of_[from.Long(111)], text.text(), from.Text(5, 92), footnote.text()};
            if (text.is_cut() || footnote.is_cut()) Warn(Text::CitationCut, subject.record);
            // The date goes behind a text of up to 1948 characters. Behind a longer one it is
            // dropped without being parsed or logged.
            if (citation.text.size() < room_for_date)
                citation.text += DateToString(&file, DateAt(from, 97, subject));
            if (citation != Citation() && !Cite_Add(file, subject.record, subject.fact, citation, occurrence))
                Warn(Text::CitationLeftOut, subject.record);
        });
    }

    // ---- dates ----

    // `otherwise` when the text isn't understood.
    DateValue Parse(const std::u16string& text, DateValue otherwise, const Subject& subject) {
        const DateParse parsed = DateFromString(&file, text);
        if (parsed.error == DateGood && Rpx_IsDateValid(parsed.date)) return parsed.date;
        // A text with two meanings is taken as the parser chose, but logged as likely. A good
        // parse that fails Rpx_IsDateValid gives `otherwise`.
        const bool is_likely = parsed.error == DateTwoMeanings && parsed.date != DateEmpty;
        LogDate(subject.record, subject.fact, text, is_likely);
        return is_likely ? parsed.date : otherwise;
    }

    // A day, or a range when it has a second day or year.
    DateValue CalendarDate(int year, int month, int day, int last_day, int more_years,
                           const Subject& subject) {
        const int last_year = std::min(year + more_years, kLastYear);
        // A range that reaches the first allowed year is shortened, not refused: 95 with 10 more
        // years becomes 100 to 105. Without this the next test would drop it.
        if (year && year < kFirstYear && more_years && last_year >= kFirstYear) year = kFirstYear;
        // The file's bits can hold months up to 31 and years up to 8191, so both are tested before
        // DateSet gets them. Such a date becomes empty, whereas one that fails validation below
        // becomes UNKNOWN.
        if (month > 12 || (year && year < kFirstYear) || year > kLastYear) {
            LogDate(subject.record, subject.fact, month > 12 ? DateFault::Impossible : DateFault::Year);
            return DateEmpty;
        }
        DateValue date = DateSet(year, month, day, DatePlain);
        if (last_day || more_years) date = DateBetween(date, DateSet(last_year, month, last_day, DatePlain));
        if (DateValidate(date) == DateGood && Rpx_IsDateValid(date)) return date;
        LogDate(subject.record, subject.fact, DateFault::Impossible);
        return UnknownDate();
    }

    static bool HasDate(const FileRecord& from, std::size_t at) {
        // Byte 1 holds the upper part of the year, byte 2 the month or a word, byte 3 the day. The
        // other bytes alone don't make a date.
        return from.Byte(at + 1) || from.Word(at + 2);
    }
    DateValue DateAt(const FileRecord& from, std::size_t at, const Subject& subject) {
        if (!HasDate(from, at)) return DateEmpty;
        std::array<int, 6> d{};
        for (std::size_t i = 0; i < d.size(); ++i) d[i] = from.Byte(at + i);
        // A word stands alone; beside other bytes, byte 2 is a month or part of an offset. Months
        // can't be taken for words: December ends at 12 * 8 + 7 = 103, and the words by eighths
        // begin at 104.
        if (const int word = d[0] || d[1] || d[3] || d[4] || d[5] ? 0 : StatusWord(d[2])) {
            if (word != Text::NotSealed) return Parse(String_Load(word), UnknownDate(), subject);
            Warn(Text_Format(String_Load(Text::WordUnknown), {String_Load(word), NameOf(subject.record)}));
            return UnknownDate();
        }
        // Bit 0 marks a date kept as text. Bytes 2 to 4 are then its offset, lowest first: 16, 39,
        // 0 lead to 39 * 256 + 16 = 10000.
        if (d[0] & 1)
            return Parse(db_.String(static_cast<std::uint32_t>(d[4] << 16 | d[3] << 8 | d[2])), UnknownDate(),
                         subject);

        // Many last days are words, too. A word beside a date has no place in a family file.
        const int day = d[3] >> 3, last_day = d[4] >> 3, more_years = d[5];
        // Only the first day tells what byte 4 is. 160 means day 20 after a first day of 5, but
        // after 25 in the same year it is a word, which is logged and left out of the date.
        const bool is_range = day && last_day && (last_day > day || more_years);
        const int word = is_range ? 0 : StatusWord(d[4]);
        if (word) LogDate(subject.record, subject.fact, String_Load(word));
        // Bytes 96 and 59 make the year 59 * 32 + 12 = 1900; 40 makes the month 5.
        return CalendarDate(d[1] * 32 + (d[0] >> 3), d[2] >> 3, day, word ? 0 : last_day,
                            word ? 0 : more_years, subject);
    }

    // ---- people and families ----

    // A date and four parts of a place. Answers the occurrence.
    int ReadDateAndPlace(const FileRecord& from, std::size_t at, const Subject& subject) {
        const DbParts place{StringAt(from, at + 6), StringAt(from, at + 10), StringAt(from, at + 14),
                            StringAt(from, at + 18)};
        return AddFact(subject.record, subject.fact, DateAt(from, at, subject),
                       JoinPlace(subject.record, place));
    }
    void ReadEvent(const FileRecord& from, std::size_t at, const Subject& subject) {
        // The inner call runs first and adds the fact; its occurrence tells ReadCitations where
        // the citations belong.
        ReadCitations(from.Long(at + 26), subject, ReadDateAndPlace(from, at, subject));
    }
    // A date, a temple and citations.
    void ReadOrdinance(const FileRecord& from, std::size_t at, RecordRef record, GedTag name) {
        // With no date, temple or citation there is nothing to record, and AddFact would be given
        // an empty fact.
        if (!HasDate(from, at) && !from.Long(at + 6) && !from.Long(at + 10)) return;
        const Subject subject{record, FactOf(name)};
        ReadCitations(from.Long(at + 10), subject,
                      AddFact(record, subject.fact, DateAt(from, at, subject), StringAt(from, at + 6)));
    }

    void ReadParents(std::uint32_t first_link, RecordNo child) {
        bool has_natural = false;
        db_.ForEachInChain(ChildLink, first_link, 9, true, [&](const FileRecord& link) {
            const std::uint8_t letter = link.Byte(0);
            // Only the first 'b' counts as natural: b, a, b give natural, adopted, and none with a
            // warning. The exchange runs for 'b' alone, so other letters don't use it up.
            const Parentage parentage = letter == 'a' ? ParentageAdopted
                                        : letter == 'b' && !std::exchange(has_natural, true)
                                            ? ParentageNatural
                                            : ParentageNone;
            if (parentage == ParentageNone)
                Warn(letter == 'b' ? Text::SecondNatural : Text::ParentageUnknown, IndRef(child));
            // Without a family the child isn't linked, but the link's ordinance is still read.
            if (const RecordNo family = FamilyOf(link.Long(1)))
                LinkChild(child, {family, {parentage}, {parentage}});
            ReadOrdinance(link, 17, IndRef(child), GedSealedToParents);
        });
    }

    void ReadPerson(std::uint32_t number, RecordNo individual) override {
        // Byte offsets in the record. The events lie 38 bytes apart, and the ordinances follow at
        // 136 + 38 = 174.
        enum {
            Surname = 1,
            GivenNames = 5,
            Title = 17,
            Birth = 22,
            Christening = 60,
            Death = 98,
            Burial = 136
        };
        enum {
            Baptism = 174,
            Endowment = 196,
            FirstLink = 222,
            FirstNote = 226,
            NameCitations = 234,
            Id = 270
        };
        const FileRecord from = db_.Read(Person, number);
        const RecordRef record = IndRef(individual);
        StoreName(individual,
                  {StringAt(from, GivenNames), StringAt(from, GivenNames + 4), StringAt(from, GivenNames + 8),
                   StringAt(from, Surname)},
                  StringAt(from, Title));
        ReadEvent(from, Birth, {record, IND_DATE_0});
        ReadEvent(from, Death, {record, IND_DATE_1});
        ReadEvent(from, Christening, {record, FactOf(GedCHR)});
        ReadEvent(from, Burial, {record, FactOf(GedBURI)});
        ReadOrdinance(from, Baptism, record, GedBAPL);
        ReadOrdinance(from, Endowment, record, GedENDL);
        StoreId(individual, from.Text(Id, 10));
        StoreNote(record, ReadText(from.Long(FirstNote), DbLongestNote));
        ReadParents(from.Long(FirstLink), individual);
        // The name was stored by StoreName, which gives no occurrence here, so its citations go to
        // 0.
        ReadCitations(from.Long(NameCitations), {record, IND_NAME}, 0);
    }

    void ReadFamily(std::uint32_t number, RecordNo family) override {
        enum { Husband = 5, Wife = 9, Marriage = 17, Sealing = 55, FirstNote = 89, Citations = 93 };
        const FileRecord from = db_.Read(Family, number);
        const Subject marriage{MrgRef(family), MRG_DATE_0};
        LinkPartners(family, from.Long(Husband), from.Long(Wife));
        // The marriage's citations start from offset 93 of the family, not 26 bytes behind its
        // date, so ReadEvent doesn't fit.
        ReadCitations(from.Long(Citations), marriage, ReadDateAndPlace(from, Marriage, marriage));
        ReadOrdinance(from, Sealing, MrgRef(family), GedSLGS);
        StoreNote(MrgRef(family), ReadText(from.Long(FirstNote), DbLongestNote));
    }

    const SingleDbFile db_;
    // New source numbers by old number, 0 for those left out. Old numbers start at 1; slot 0
    // serves citations without a source.
    std::vector<RecordNo> source_of_{0};
};

}  // namespace

bool SingleDb_IsDatabase(const std::string& path) {
    const std::string header = File_ReadStart(path, SingleDbHeaderSize);
    // The size is tested first, because the comparison needs at least the signature's four bytes.
    return header.size() == SingleDbHeaderSize &&
           std::equal(std::begin(kSignature), std::end(kSignature), header.begin());
}

OldImported SingleDb_Import(const std::string& path, const OldTarget& target) {
    return SingleDbImport(path, target).Run();
}
