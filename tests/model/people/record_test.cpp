/*
 * Sets fields of people and marriages, reads them back and clears them, comparing the raw records
 * before and after. Balance does this for the fixture's person and marriage, so a field that
 * leaves a changed byte or a side record behind fails. Other tests delete whole records, move
 * pictures between places, let a Python script read the closed file, and ask which fields count as
 * more than the family page shows. The last ones check how name formats and notes are stored.
 */
#include <array>
#include <functional>

#include "model/every_field.h"
#include "model/facts/first_facts.h"
#include "model/fields/fields.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/sources/notes.h"
#include "storage/file/preferences.h"
#include "storage/objects/object_store.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"
#include "support/kept_text.h"
#include "support/paths.h"

namespace {

const DateValue day = DateSet(1850, 3, 5, DatePlain), other_day = DateSet(1851, 4, 6, DatePlain);
const DateValue range = DateBetween(day, other_day);

// The ranges give a part's first and last letter and fit a word of four letters, a space and a
// second word. A text of 6 letters gives {0, 3} and {5, 5}, and parts it lacks get {6, 6}, just
// past the end. The end is held in 8 bits, so a text may have at most 255 letters.
NameValue NameOf(std::u16string text) {
    const auto end = static_cast<std::uint8_t>(text.size());
    return {{{{0, 3}, {end, end}, {5, static_cast<std::uint8_t>(end - 1)}, {end, end}}}, std::move(text)};
}

// Every field can be set, read back and cleared, and then the record is as it was and no side record is left.
struct RecordTest : ModelTest {
    // The base class is built first, so the file is there when the person and then the marriage
    // are made in it.
    RecordTest() : n(Rec_NewInd(*file, SexFemale)), m(Rec_NewMrg(*file)) {
        // Something beside it, so that side records aren't alone on their page.
        Ind_SetFactLine(*file, Ind_New(*file), IND_LINE_5, u"Bergen");
    }
    std::array<std::uint8_t, IndRecordSize> Bytes() const {
        std::array<std::uint8_t, IndRecordSize> bytes;
        std::copy_n(Ind_Get(*file, n), IndRecordSize, bytes.begin());
        return bytes;
    }
    std::array<std::uint8_t, AuxBodySize> MarriageBytes() const {
        std::array<std::uint8_t, AuxBodySize> bytes;
        std::copy_n(Aux_Get(*file, m), AuxBodySize, bytes.begin());
        return bytes;
    }
    // Runs set, then clear, and expects the person, the marriage and the number of auxiliary
    // records in use to be as before. Callers check the stored value inside set, while it is still
    // there. Clear must put back the value that the field started with.
    void Balance(const char* what, const std::function<void()>& set, const std::function<void()>& clear) {
        SCOPED_TRACE(what);
        const auto record = Bytes();
        const auto marriage = MarriageBytes();
        const RecordNo in_use = Aux_GetInUse(*file);
        set();
        // Something must have changed in between, or a setter that does nothing would pass.
        EXPECT_TRUE(Bytes() != record || MarriageBytes() != marriage);
        clear();
        EXPECT_EQ(Bytes(), record);
        EXPECT_EQ(MarriageBytes(), marriage);
        EXPECT_EQ(Aux_GetInUse(*file), in_use);
    }
    // Ind_GetFactLine finds the line, and the same code then tells Line_ReadPart which part of it
    // to read.
    std::u16string Text(FIELDCODE line) const {
        return Line_ReadPart(*file, Ind_GetFactLine(*file, n, line), line);
    }

    const RecordNo n, m;
};

TEST_F(RecordTest, FactsOfIndividuals) {
    for (int fact = 0; fact < 15; ++fact) {
        // The codes of the 15 facts follow each other in each of the three kinds, so the fact's
        // number is simply added to the first code.
        const FIELDCODE date = IND_DATE_0 + fact, line = IND_LINE_0 + fact, source = IND_SOURCE_0 + fact;
        for (const DateValue value : {day, range}) {
            Balance(
                "date",
                [&] {
                    Ind_SetFactDate(*file, n, date, value);
                    EXPECT_EQ(Ind_GetFactDate(*file, n, source), value) << "any code of the fact will do";
                },
                [&] { Ind_SetFactDate(*file, n, date, DateEmpty); });
        }
        Balance(
            "text",
            [&] {
                Ind_SetFactLine(*file, n, line, u"Zürich, Þórshöfn, 東京");
                EXPECT_EQ(Text(line), u"Zürich, Þórshöfn, 東京");
            },
            [&] { Ind_SetFactLine(*file, n, line, u""); });
        Balance(
            "citations",
            [&] {
                First_SetCites(*file, IndRef(n), source, 7);
                EXPECT_EQ(First_GetCites(*file, IndRef(n), date), 7u);
            },
            [&] { First_SetCites(*file, IndRef(n), source, 0); });
    }
    // A single day set over a range must leave nothing of the range behind.
    Ind_SetFactDate(*file, n, IND_DATE_3, range);
    Ind_SetFactDate(*file, n, IND_DATE_3, day);
    EXPECT_EQ(Ind_GetFactDate(*file, n, IND_DATE_3), day);
    EXPECT_EQ(Ind_GetFactDate(*file, n, MRG_DATE_0), DateEmpty) << "no such field";
}

TEST_F(RecordTest, FactsOfMarriages) {
    for (int fact = 0; fact < 3; ++fact) {
        const FIELDCODE date = MRG_DATE_0 + fact, line = MRG_LINE_0 + fact;
        for (const DateValue value : {day, range}) {
            Balance(
                "date",
                [&] {
                    Mrg_SetFactDate(*file, m, date, value);
                    EXPECT_EQ(Mrg_GetFactDate(*file, m, line), value);
                },
                [&] { Mrg_SetFactDate(*file, m, date, DateEmpty); });
        }
        Balance(
            "text", [&] { Mrg_SetFactLine(*file, m, line, u"Oslo"); },
            [&] { Mrg_SetFactLine(*file, m, line, u""); });
    }
    // The number of the list's holder is split over two records.
    for (const RecordNo list : {RecordNo{5}, RecordNo{70000}}) {
        // 5 fits in 16 bits and 70000 doesn't, being 65536 + 4464, so a lost upper part would
        // show.
        Balance(
            "further facts",
            [&] {
                First_SetFieldRefs(*file, MrgRef(m), list);
                EXPECT_EQ(First_GetFieldRefs(*file, MrgRef(m)), list);
            },
            [&] { First_SetFieldRefs(*file, MrgRef(m), 0); });
    }
}

TEST_F(RecordTest, NamesOfEveryLength) {
    for (const FIELDCODE code : {IND_NAME, IND_AKA}) {
        // The first word and its space take 5 letters and the rest is filled up. 18 is the longest
        // name that still fits, 19 the first that needs room elsewhere.
        for (const std::size_t length : {6, 18, 19, 48}) {  // 18 fit in the record
            Balance(
                "name",
                [&] {
                    const NameValue name = NameOf(u"Ásta " + std::u16string(length - 5, u'ж'));
                    Ind_SetName(*file, n, code, name);
                    // The name has to come back from the file, not from what is still in memory.
                    Reopen();
                    EXPECT_EQ(Ind_GetName(*file, n, code), name);
                },
                [&] { Ind_SetName(*file, n, code, {}); });
        }
    }
    EXPECT_FALSE(Ind_HasAka(*file, n));
}

TEST_F(RecordTest, SingleFields) {
    const std::u16string long_text(40, u'x');
    DBPrefsSetMetric(*file, false);
    Balance(
        "measures",
        [&] {
            // 180 cm are 70.9 inches, rounded to 71, or 5 feet 11. Setting the feet to 6 keeps the
            // 11 inches: 83 inches are 210.8 cm, read back as 211.
            Ind_SetMeasure(*file, n, IND_HEIGHT, 180);
            EXPECT_EQ(Ind_GetNumber(*file, n, IND_HEIGHT_DIV), 5);
            EXPECT_EQ(Ind_GetNumber(*file, n, IND_HEIGHT_MOD), 11);
            Ind_SetNumber(*file, n, IND_HEIGHT_DIV, 6);
            EXPECT_EQ(Ind_GetMeasure(*file, n, IND_HEIGHT), 211);
            // With metric units the inches can still be asked for, and a weight of 71.5 becomes
            // 71500, a thousand times as much.
            DBPrefsSetMetric(*file, true);
            EXPECT_EQ(Ind_GetNumber(*file, n, IND_HEIGHT_MOD), 11);
            EXPECT_EQ(Ind_RoundMeasure(*file, IND_WEIGHT, 71.5), 71500);
        },
        [&] { Ind_SetMeasure(*file, n, IND_HEIGHT, 0); });
    Balance(
        "reference number",
        [&] {
            Ind_SetRefNum(*file, n, long_text);
            EXPECT_EQ(Ind_GetRefNum(*file, n), long_text.substr(0, 11));
            EXPECT_EQ(Ind_GetImportStatus(*file, n), ImportEarlier) << "nothing beyond the number is touched";
        },
        [&] { Ind_SetRefNum(*file, n, u""); });
    Balance(
        "marriage's number",
        [&] {
            Mrg_SetRefNum(*file, m, long_text);
            EXPECT_EQ(Mrg_GetRefNum(*file, m), long_text.substr(0, 11));
        },
        [&] { Mrg_SetRefNum(*file, m, u""); });
    Balance(
        "title",
        [&] {
            Ind_SetTitle(*file, n, long_text);
            EXPECT_EQ(Ind_GetTitle(*file, n), long_text.substr(0, 25));
        },
        [&] { Ind_SetTitle(*file, n, u""); });
    for (const FIELDCODE flag : {IND_IN_CALENDAR, IND_IN_BOOKS, IND_DONT_MAKE_SAME, IND_IGNORENAMEERR,
                                 IND_IGNOREDATEERR, IND_DEFAULT_NAME}) {
        // A flag may start out set or cleared, so the test turns it round and then puts back what
        // it found.
        const bool now = Ind_GetFlag(*file, n, flag);
        Balance(
            "flag",
            [&] {
                Ind_SetFlag(*file, n, flag, !now);
                EXPECT_EQ(Ind_GetFlag(*file, n, flag), !now);
            },
            [&] { Ind_SetFlag(*file, n, flag, now); });
    }
    // Setting the flags must not have touched the sex given at the start.
    EXPECT_EQ(Ind_GetSex(*file, n), SexFemale);
}

TEST_F(RecordTest, DeletionLeavesNothingBehind) {
    Undo_BeginAction(*file, 1);
    // Counted before the person and the marriage exist, so their own records must be given back
    // along with what they hold.
    const RecordNo in_use = Aux_GetInUse(*file), count = Ind_GetCount(*file);
    const RecordNo person = Rec_NewInd(*file, SexMale), marriage = Rec_NewMrg(*file);
    // Ranges, lines of 100 letters and names of 48, beyond the 18 that fit in the record, give
    // deletion side records to free.
    for (int fact = 0; fact < 15; ++fact) {
        Ind_SetFactDate(*file, person, IND_DATE_0 + fact, range);
        Ind_SetFactLine(*file, person, IND_LINE_0 + fact, std::u16string(100, u'x'));
    }
    for (const FIELDCODE text : {IND_PHONE, IND_DEATH_CAUSE, IND_MEDICAL}) {
        Ind_SetFactLine(*file, person, text, u"x");
    }
    for (const FIELDCODE name : {IND_NAME, IND_AKA}) {
        Ind_SetName(*file, person, name, NameOf(std::u16string(48, u'x')));
    }
    Ind_SetTitle(*file, person, u"Dr.");
    Ind_SetId(*file, person, 3, {1, 2});
    for (int fact = 0; fact < 3; ++fact) {
        Mrg_SetFactDate(*file, marriage, MRG_DATE_0 + fact, range);
        Mrg_SetFactLine(*file, marriage, MRG_LINE_0 + fact, u"x");
    }
    for (const RecordRef owner : {IndRef(person), MrgRef(marriage)}) {
        const RecordNo picture = Attch_Create(*file, owner.number);
        owner.marriage ? Attch_SetMrgOwner(*file, picture, owner.number)
                       : Attch_SetIndOwner(*file, picture, owner.number);
        Rec_SetAttch(*file, owner, 3, picture);
        // Places from 10 on are the scrapbook, so 12 makes it three long although nothing is set
        // in 10 and 11; place 3 doesn't count.
        Rec_SetAttch(*file, owner, 12, picture);
        EXPECT_EQ(Rec_GetScrapbookCount(*file, owner), 3);
    }
    // Both are made current before they go, since deletion must also take them out of the
    // preferences.
    DBPrefsSetCurrentMrg(*file, marriage);
    DBPrefsSetCurrentInd(*file, person);
    Mrg_Delete(*file, marriage);
    Ind_Delete(*file, person);
    EXPECT_EQ(Aux_GetInUse(*file), in_use);
    EXPECT_EQ(Ind_GetCount(*file), count);
    EXPECT_EQ(DBPrefsGetCurrentMrg(*file), 0u);
    EXPECT_NE(DBPrefsGetCurrentInd(*file), person);
    Cache_Commit(*file);
    // The new person takes the old number, so a number left in the preferences would now name
    // somebody else unnoticed.
    EXPECT_EQ(Rec_NewInd(*file, SexMale), person) << "the number is free again";
    EXPECT_NE(DBPrefsGetCurrentInd(*file), person) << "a stranger";
}

TEST_F(RecordTest, DetachedPicturesLeaveTheirPlaces) {
    const RecordRef owner = IndRef(n);
    RecordNo pictures[3];
    for (RecordNo& picture : pictures) {
        picture = Attch_Create(*file, n);
        Attch_SetIndOwner(*file, picture, n);
        // The distance from the start of the array gives places 10, 11 and 12.
        Rec_SetAttch(*file, owner, static_cast<int>(10 + (&picture - pictures)), picture);
    }
    Rec_SetAttch(*file, owner, 0, pictures[0]);  // behind the others
    EXPECT_EQ(Rec_GetAttch(*file, owner, 13), pictures[0]);
    // Cuts off the repeated picture at 13, so that each stands once in the scrapbook before 4 and
    // 5 refer to two of them.
    Rec_TruncateAttchs(*file, owner, 12);
    Rec_SetAttch(*file, owner, 4, pictures[1]);
    Rec_SetAttch(*file, owner, 5, pictures[2]);
    // This picture stood at 4 and 11. Place 4 stays empty, but in the scrapbook the next one moves
    // up from 12 to 11, which leaves a count of 11.
    Rec_DetachAttch(*file, pictures[1]);
    EXPECT_EQ(Rec_GetAttch(*file, owner, 4), 0u);
    EXPECT_EQ(Rec_GetAttch(*file, owner, 11), pictures[2]);
    EXPECT_EQ(Rec_GetAttchCount(*file, owner), 11);
    // Takes away place 11, where the third picture stood in the scrapbook, so its mention at 5
    // goes as well.
    Rec_TruncateAttchs(*file, owner, 10);
    EXPECT_EQ(Rec_GetAttch(*file, owner, 5), 0u) << "no longer in the scrapbook";
    EXPECT_EQ(Rec_GetAttch(*file, owner, 10), pictures[0]);
    Rec_TruncateAttchs(*file, owner, 0);
    damaged = true;  // two pictures are in no list now
}

// The page about the format must be enough to read a person without this program.
TEST_F(RecordTest, TheFormatsPageTellsHowToReadAPerson) {
    const auto person = [&](std::u16string name, Sex sex) {
        const RecordNo made = Rec_NewInd(*file, sex);
        Ind_SetName(*file, made, IND_NAME, NameOf(std::move(name)));
        return made;
    };
    const RecordNo father = person(u"Jón Jónsson", SexMale), foster = person(u"Björn Þór", SexMale);
    const RecordNo husband = person(u"Иван Иванов, a name longer than the record", SexMale);
    for (const RecordNo parent : {father, foster}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        Rec_AddMarriage(*file, parent, marriage, true);
        // The parentage is a bare number here, 1 for the father and 3 for the foster father, and
        // comes back behind their names in the script's output.
        Rec_AddChild(*file, n, {marriage, {static_cast<std::uint8_t>(parent == father ? 1 : 3)}});
    }
    Rec_AddMarriage(*file, husband, m, true);
    Rec_AddMarriage(*file, n, m, false);
    Mrg_SetFactDate(*file, m, MRG_DATE_0, other_day);
    for (char16_t c = u'a'; c < u'g'; ++c)
        Rec_AddChild(*file, person(std::u16string(1, c) + u" x", SexMale), {m});
    Ind_SetName(*file, n, IND_NAME, NameOf(u"Anna Berg"));
    Ind_SetName(*file, n, IND_AKA, NameOf(u"Anna María Kristín Guðmundsdóttir Thorlacius"));
    Ind_SetTitle(*file, n, u"Frú");
    Ind_SetFactDate(*file, n, IND_DATE_0, range);
    Ind_SetFactLine(*file, n, IND_LINE_0, u"Reykjavík");
    // The script opens the file by its path in a process of its own, so the database is closed
    // first and its contents are on disk.
    Db_Close(file);

    const std::string out = File_TempFile("read.txt");
    // Python takes the encoding of redirected output from its environment, so it is told to write
    // UTF-8; otherwise the Icelandic and Russian names could fail or come out differently.
    const std::string command = "PYTHONIOENCODING=utf-8 python3 \"" + SourceFolder() +
                                "/tests/model/read_person.py\" " + path + " " + std::to_string(n) + " > " +
                                out;
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(*File_ReadAll(out),
              "Anna Berg\n"
              "1850-3-5 to 1851-4-6 Reykjavík\n"
              "Frú Anna María Kristín Guðmundsdóttir Thorlacius\n"
              "child of Jón Jónsson 1\n"
              "child of Björn Þór 3\n"
              "with Иван Иванов, a name longer than the record 1851-4-6 a x b x c x d x e x f x\n");
}

TEST_F(RecordTest, ABurialIsNothingMoreAboutAPerson) {
    const RecordNo person = Rec_NewInd(*file, SexMale);
    // The burial's code is looked up by its label, and Field_FactPart then leads from its date to
    // its text.
    const FIELDCODE burial = Field_IndFactByLabel(*file, u"Burial", FactDate);
    Ind_SetFactDate(*file, person, burial, day);
    Ind_SetFactLine(*file, person, Field_FactPart(burial, FactText), u"Lund");
    EXPECT_FALSE(Ind_HasData(*file, person));
    // One code further is the date of the next fact, and that does count as more about the person.
    Ind_SetFactDate(*file, person, burial + 1, day);
    EXPECT_TRUE(Ind_HasData(*file, person));
}

// With any of these the family page shows that there is more about somebody; names, births, deaths and
// burials it shows itself.
TEST_F(RecordTest, MoreAboutAPersonIsWhatTheFamilyPageLacks) {
    DBPrefsSetMetric(*file, false);
    std::set<std::u16string> more;
    for (const FIELDCODE code : EveryFieldOf(*file, IndRef(n))) {
        // A new person for each field, so that the answer depends on this field alone.
        const RecordNo person = Rec_NewInd(*file, SexMale);
        // 1850 can be read as a year, a number or plain words; a sex needs its letter, while flags
        // and measures are set without text.
        std::u16string text = Field_GetType(code) == FieldType::Sex ? u"F" : u"1850";
        if (Field_GetType(code) == FieldType::Flag)
            Ind_SetFlag(*file, person, code, !Ind_GetFlag(*file, person, code));
        else if (Field_GetType(code) == FieldType::Measure)
            Ind_SetMeasure(*file, person, code, 70);
        else if (!Rec_SetFieldText(*file, IndRef(person), code, 0, text, nullptr))
            continue;
        const std::u16string caption = Field_GetCaption(file.get(), code, Caption::Name);
        if (Fact_Number(code) != FactNone) {
            // Turns the code of a fact's part into that of its date, so a birth's text or sources
            // are judged like the birth itself.
            const FIELDCODE fact = Field_FactPart(code, FactDate);
            const bool on_page = fact == IND_NAME || fact == IND_DATE_0 || fact == IND_DATE_1 ||
                                 caption.starts_with(u"Burial");
            EXPECT_EQ(Ind_HasData(*file, person), !on_page) << ToUtf8(caption);
        } else if (Ind_HasData(*file, person)) {
            // The set sorts the captions and holds equal ones once, so the expected text doesn't
            // depend on the order of the codes.
            more.insert(caption);
        }
    }
    std::u16string all;
    for (const std::u16string& field : more) all += field + u"; ";
    EXPECT_EQ(
        ToUtf8(all),
        "Address, line 1; Address, line 2; Also known as; Cause of death; City; Country; Feet; Height; In "
        "calendars; Inches; Medical information; Ounces; Phone; Postal code; Pounds; Reference number; "
        "Sources of "
        "the cause of death; Sources of the medical information; State or province; Title (such as Dr.); "
        "Weight; ");
}

TEST_F(RecordTest, MoreAboutAMarriageIsWhatTheFamilyPageLacks) {
    std::u16string more;
    for (const FIELDCODE code : EveryFieldOf(*file, MrgRef(m))) {
        const RecordNo marriage = Rec_NewMrg(*file);
        // A new marriage must count as empty, or the answer after setting a field would prove
        // nothing.
        EXPECT_FALSE(Mrg_HasData(*file, marriage));
        // Kind and status take words of their own; the other fields get text that also passes as a
        // date.
        std::u16string text = code == MRG_KIND ? u"partners" : code == MRG_STATUS ? u"divorced" : u"1850";
        if (Rec_SetFieldText(*file, MrgRef(marriage), code, 0, text, nullptr) && Mrg_HasData(*file, marriage))
            more += Field_GetCaption(file.get(), code, Caption::Name) + u'\n';
    }
    ExpectAsKept("more_about_marriage", ToUtf8(more));
    Note_Set(*file, MrgRef(m), u"Eloped.");
    EXPECT_TRUE(Mrg_HasData(*file, m));
}

TEST_F(RecordTest, EachChoiceOfANameFormatIsKept) {
    // Collects the saved bytes of each format. Inserting the same bytes again fails, which reveals
    // two choices that would be stored alike.
    std::set<std::vector<std::uint8_t>> stored;
    // Each call starts from the default format, so it differs from "nothing" by its own change
    // alone.
    const auto keeps = [&](const char* what, auto change) {
        ItemFormat format = ItemFmt_Default();
        change(format);
        Ind_SetNameExt(*file, n, format);
        EXPECT_TRUE(Ind_GetNameExt(*file, n) == format) << what;
        EXPECT_TRUE(stored.insert(ItemFmt_Save(format)).second) << what << " is stored like something else";
    };
    keeps("nothing", [](ItemFormat&) {});
    keeps("aka", [](ItemFormat& format) { format.use_aka = true; });
    keeps("capitals", [](ItemFormat& format) { format.capitals = true; });
    keeps("the aka's place", [](ItemFormat& format) { format.aka_mode = 2; });
    // The three parts have the same type, so a pointer to each lets the same changes be tried on
    // them in turn.
    for (ItemFormatPart ItemFormat::*part :
         {&ItemFormat::individual, &ItemFormat::second, &ItemFormat::household}) {
        keeps("style", [&](ItemFormat& format) { (format.*part).style = 65; });
        // Choices are turned round rather than switched on, because one that is on by default
        // would otherwise equal the unchanged format.
        for (bool ItemFormatPart::*choice :
             {&ItemFormatPart::married_name, &ItemFormatPart::wife_first, &ItemFormatPart::joint,
              &ItemFormatPart::plural, &ItemFormatPart::with_children})
            keeps("choice", [&](ItemFormat& format) { (format.*part).*choice = !((format.*part).*choice); });
        keeps("prefix", [&](ItemFormat& format) {
            (format.*part).prefix_kind = ItemOwnText;
            (format.*part).prefix_text = u"Frú “Ásta”";
        });
        keeps("caption", [&](ItemFormat& format) {
            (format.*part).caption_kind = ItemOwnText;
            (format.*part).caption_text = u"и семья";
        });
    }
}

TEST_F(RecordTest, NotesAreStoredLikeEveryOtherText) {
    Note_Set(*file, IndRef(n), u"“5 €”");
    // The note is the object of the attachment in its own fixed place, so its bytes can be read
    // straight from the storage.
    const FILEID id = Attch_GetObj(*file, Rec_GetAttch(*file, IndRef(n), AttchNotePosition));
    std::unique_ptr<CompoundStream> stream;
    ASSERT_EQ(file->storage->OpenStream(ObjStore_StreamName(id), stream), S_OK);
    ::Bytes stored(10);
    std::size_t done = 0;
    stream->ReadAt(0, stored.data(), stored.size(), done);
    stream.reset();
    // Each letter takes two bytes, the low one first, but the quotes and the euro sign have their
    // Windows-1252 codes 0x93, 0x94 and 0x80 in place of their Unicode ones. The :: is needed
    // because Bytes alone means the fixture's method here.
    EXPECT_EQ(stored, (::Bytes{0x93, 0, '5', 0, ' ', 0, 0x80, 0, 0x94, 0}));
    EXPECT_EQ(Note_Get(*file, IndRef(n)), u"“5 €”");
}

}  // namespace
