/*
 * Exercises search and replace over a whole family file, from matching a pattern in one string to
 * a run that changes names, facts, notes, citations, sources, books, styles and to-do items. Two
 * plain tests check the pattern matcher and the snippet around an occurrence. The others fill a
 * file, hand a ReplaceRun a request and a callback that answers for the user, and let Walk drive
 * Replace_SearchFile. They then compare the number of replacements, the refusals and the texts
 * read back from the file. Request and results live in the fixture, so an answer can alter the
 * request in the middle of a run.
 */
#include <deque>

#include "model/journal/journal.h"
#include "model/kept_family.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/errors/error_codes.h"
#include "search/find/criterion.h"
#include "search/replace/file_texts.h"
#include "search/search_test.h"
#include "storage/books/books.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/search.h"

namespace {

using enum ReplaceAction;

// Each case gives the offset of the first match, or -1 for none. With whole words, "ann" skips the
// end of Joann (2) and the start of Anna (6) and is found at 12. Searching "aab" in "aaab" must
// begin anew at 1 after failing at 0. The capital sigma has to match both σ and the final ς. An
// unaccented Jose must not match where a combining accent follows its last letter. A sought text
// that begins with a comma may follow a letter directly, even with whole words.
TEST(TextPatterns, WholeWordsAndCase) {
    const struct {
        const char16_t *sought, *text;
        PatternOptions options;
        int at;
    } cases[] = {
        {u"ann", u"Joann Anna, Ann", {.whole_words = true}, 12},
        {u"ann", u"Ann", {.match_case = true}, -1},
        {u"ann lee", u"Joann Leeds, Ann Lee", {.whole_words = true}, 13},
        {u"aab", u"aaab", {}, 1},
        {u"ΟΔΟΣ", u"οδος", {}, 0},
        {u"Jose", u"Jose\u0301", {.whole_words = true}, -1},
        {u", USA", u"Boston, USA", {.whole_words = true}, 6},
        {u"a b", u"a\r\nb", {}, -1},
        {u"", u"a", {}, -1},
    };
    for (const auto& c : cases) {
        const auto found = TextPattern(c.sought, c.options).Find(c.text);
        EXPECT_EQ(found ? static_cast<int>(found->start) : -1, c.at) << ToUtf8(c.text);
    }
}

// The occurrence starts at 450 in the long text, behind 50 groups of 9 characters, but the snippet
// reports it relative to its own shortened text. Cutting the surroundings or altering their line
// breaks must therefore move the reported start along. The expected size is 4 + 2 * 25 * 5 = 254.
TEST(ReplaceSnippets, KeepTheOccurrenceWhereItIsSaidToBe) {
    std::u16string words;
    for (int i = 0; i < 50; ++i) words += u"a\nb a\r\nb ";
    const ReplaceSnippet snippet = Replace_GetSnippet(words + u"HERE " + words, {words.size(), 4});
    EXPECT_EQ(snippet.text.substr(snippet.occurrence.start, snippet.occurrence.length), u"HERE");
    EXPECT_EQ(snippet.text.size(), 4 + 2 * 25 * 5u);
}

// Plays the user for a run: the message window is replaced by one that notes each text and answers
// OK, and questions about occurrences are answered from a queue. A test that installs its own
// window loses the record in told.
struct Replacing : KeptFamily<SearchTest> {
    Replacing() {
        Message_SetWindow([this](const std::u16string& text, int, const std::u16string&) {
            told.push_back(text);
            return AnswerOk;
        });
    }

    // Each answer is given to one occurrence; the first begins the run.
    long long Run(std::u16string find, std::u16string replacement,
                  std::deque<std::function<ReplaceAction()>> answers = {}) {
        // Both options are off, so case is ignored and parts of words match. The run works from
        // this member, not from the arguments, which is why an answer can change the sought text
        // or the replacement while the run is going.
        request = {std::move(find), std::move(replacement), false, false};
        // Without answers the run starts as Replace All and should ask nothing. A question for
        // which no answer is left makes at() throw, so a run that asks too often fails instead of
        // looping.
        ReplaceRun run(*file, request, answers.empty() ? ReplaceAll : FindNext, [&](const ReplaceFound&) {
            const auto answer = answers.at(0);
            answers.pop_front();
            return answer();
        });
        // If an answer raises an error, Walk is left here and finished, refused and found keep the
        // values of the run before. Tests that raise errors look at the file itself instead.
        finished = run.Walk([&] { Replace_SearchFile(run); });
        refused = std::ssize(run.refused());
        found = run.found();
        Cache_SetHold(*file, false);
        // Answers left over mean that the run asked less often than the test expected.
        EXPECT_TRUE(answers.empty());
        return run.count();
    }
    static auto Answer(ReplaceAction action) {
        return [action] { return action; };
    }
    // Counts messages whose whole text equals the loaded string, so it suits only messages without
    // inserted names or numbers.
    long Told(int text) const {
        return std::ranges::count(told, String_Load(static_cast<std::uint32_t>(text)));
    }

    ReplaceRequest request;
    std::vector<std::u16string> told;
    bool finished = false, found = false;
    std::ptrdiff_t refused = 0;
};

// Puts Smith into 26 places of as many kinds as possible, so that a kind of text the search passes
// over shows up in the list of labels and in the count.
TEST_F(Replacing, EveryTextChangesOnceAndOneUndoRestoresAll) {
    const RecordNo n = Person(u"John Smith"), marriage = Family(n, 0), picture = Picture(n, u"Smith");
    const RecordNo source = Cite_NewSourceWithFields(
        *file, {u"Smith", u"Smith", u"Smith", u"Smith", u"Smith", u"Smith", u"Smith"});
    const RecordNo book = Book_New(*file, u"Smith"), style = Style_GetPermanent(*file, PermAncestorTree);
    const FIELDCODE custom = Fact(u"Voyage", FactText);
    Ind_SetName(*file, n, IND_AKA, Name_SetText(u"Smith"));
    Ind_SetTitle(*file, n, u"Smith");
    for (const FIELDCODE field : {FIELDCODE{IND_LINE_0}, FIELDCODE{IND_CITY}, FIELDCODE{IND_MEDICAL}, custom})
        Ind_SetFactLine(*file, n, field, u"Smith");
    Ind_SetFactLine(*file, n, IND_LINE_0, u"Smith", 1);
    Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"Smith");
    Cite_Add(*file, IndRef(n), IND_DEATH_CAUSE, {source, u"Smith", u"Smith", u"Smith"});
    // The second occurrence is in lower case and lies 40000 characters behind the first, so the
    // search has to go through a long note to its end.
    Note_Set(*file, IndRef(n), u"Smith" + std::u16string(40000, u'x') + u"smith");
    Style_SetString(*file, style, Opt::Title, u"Smith");
    Style_SetString(*file, Style_GetPermanent(*file, PermFamilyGroupSheet), Opt::UserCity, u"Smith");
    Journal_SetToDoText(*file, Journal(*file).Add(TodoOwn), u"Smith");

    // Collects the texts in a set, so equal ones fall together: one single element means that all
    // texts read here agree. The given name is cut off the full name, and the note is cut at its
    // filler, which leaves its first word.
    const auto all = [&] {
        const Citation citation = Cite_Read(*file, IndRef(n), IND_DEATH_CAUSE).at(0);
        const MasterSource written = Cite_ReadSource(*file, source);
        const std::u16string note = Note_Get(*file, IndRef(n));
        std::set<std::string> texts{Name(n).substr(5), Field(IndRef(n), IND_LINE_0, 1),
                                    Field(MrgRef(marriage), MRG_LINE_0)};
        for (const FIELDCODE field :
             std::initializer_list<FIELDCODE>{IND_AKA, IND_TITLE, IND_LINE_0, IND_CITY, IND_MEDICAL, custom})
            texts.insert(Field(IndRef(n), field));
        for (const std::u16string& text :
             {citation.text, citation.page, citation.footnote, written.title, written.author,
              written.publication, written.call_number, written.location, written.quality, written.comments,
              Attch_GetText(*file, picture, ATTCH_CAPTION), Book_GetTitle(*file, book),
              Style_GetString(*file, style, Opt::Title), note.substr(0, note.find(u'x'))})
            texts.insert(ToUtf8(text));
        return texts;
    };
    request = {u"smith", {}, false, false};
    std::u16string places;
    // This run only looks: each occurrence adds its label and is answered with FindNext, by way of
    // the comma operator. Nothing in the file changes, so the runs below meet the same 26
    // occurrences.
    ReplaceRun looking(*file, request, FindNext,
                       [&](const ReplaceFound& found) { return places += u'\n' + found.label, FindNext; });
    looking.Walk([&] { Replace_SearchFile(looking); });
    // The order is part of the expectation: the person with family, citations and notes comes
    // first, then sources, books, the journal and the styles. The raw string opens with a line
    // break because each label is added behind one.
    EXPECT_EQ(ToUtf8(places), R"(
Lineage of John Smith
Family page of John Smith
Family page of John Smith
Citation for John Smith
Citation for John Smith
Citation for John Smith
Address of John Smith
Medical information of John Smith
Family page of John Smith
Lineage of John Smith
Facts of John Smith
Scrapbook of John Smith
Notes of John Smith
Notes of John Smith
Family page of John Smith
Source: Smith
Source: Smith
Source: Smith
Source: Smith
Source: Smith
Source: Smith
Source: Smith
Book: Smith
Research Journal
Title of a chart or report
Your own name and address)");
    // Closing at the first, second and so on up to the 26th question must make Walk return false
    // with exactly that many questions asked. A loop in the search that ignores the stop would ask
    // once more and be caught at its own position.
    for (int last = 1; last <= 26; ++last) {  // wherever the user closes it, nothing more is asked
        int asked = 0;
        ReplaceRun closed(*file, request, FindNext, [&](const ReplaceFound&) {
            return ++asked == last ? ReplaceAction::Close : FindNext;
        });
        EXPECT_FALSE(closed.Walk([&] { Replace_SearchFile(closed); }));
        EXPECT_EQ(asked, last);
    }
    // The replacement contains the sought text, so a count of 26 also shows that replaced text is
    // not searched again.
    EXPECT_EQ(Run(u"smith", u"Smithson"), 26);
    EXPECT_EQ(all(), std::set<std::string>{"Smithson"});
    // Both occurrences in the note grow from 5 to 8 letters: 8 + 40000 + 8 = 40016. This covers
    // the second one, which the collected texts leave out.
    EXPECT_EQ(Note_Get(*file, IndRef(n)).size(), 40016u);
    EXPECT_EQ(told.size(), 1u);  // about names
    // A single toggle has to bring back the texts in records, notes and styles alike, so the whole
    // run must be one undo action.
    Undo_Toggle(*file);
    EXPECT_EQ(all(), std::set<std::string>{"Smith"});
}

// Where each text is said to be, and what it becomes. Marriages name both partners, views their titles.
TEST_F(Replacing, CouplesBooksAndViewsSayWhereTheirTextsAre) {
    const RecordNo ole = Person(u"Ole Voss"), ida = Person(u"Ida Lund", SexFemale);
    // The second family has no first partner, so its label can name only Ida.
    const RecordNo couple = Family(ole, ida), single = Family(0, ida);
    for (const FIELDCODE field : {MRG_LINE_0, MRG_LINE_1}) Mrg_SetFactLine(*file, couple, field, u"Voss 1");
    Mrg_SetFactLine(*file, single, MRG_LINE_0, u"Voss 2");
    Note_Set(*file, MrgRef(couple), u"Voss 3");
    Cite_Add(*file, MrgRef(couple), MRG_DATE_0, {.page = u"Voss 4"});
    Ind_SetFactLine(*file, ole, IND_LINE_1, u"Voss 5");
    Ind_SetFactLine(*file, ole, Fact(u"Burial", FactText), u"Voss 6");
    Ind_SetFactLine(*file, ole, IND_DEATH_CAUSE, u"Voss 7");

    const RecordNo views = Book_GetSavedViews(*file), book = Book_New(*file, u"Farms");
    for (const char16_t* title : {u"Tree of Ole Voss", u"Ole Voss in Voss"}) {
        const BookItem view =
            Book_InsertItem(*file, views, BookKind_FromView(AncestorTree, PermAncestorTree));
        Book_SetItemTitle(*file, view, title);
        Book_SetItemPerson(*file, view, {ole});
        // Each view gets a copy of the permanent style. With a shared one, the texts of the second
        // view would overwrite those of the first, and Voss 8 and Voss 9 would not be found once
        // for each view.
        const RecordNo style = Style_CopyToFile(*file, Style_GetPermanent(*file, PermAncestorTree), *file);
        Book_SetItemStyle(*file, view, style);
        Style_SetString(*file, style, Opt::Title, u"Voss 8");
        Style_SetString(*file, style, Opt::Footnote, u"Voss 9");
        const RecordNo picture = Attch_Create(*file, ole);
        Attch_SetText(*file, picture, ATTCH_CAPTION, u"Voss 10");
        // The picture is created for Ole, but with this flag and its place in the style it belongs
        // to the view. It is therefore listed under the view's title and not under Ole's
        // scrapbook.
        Attch_SetFlag(*file, picture, ATTCH_STYLE_OWNER, true);
        BoxDelta_StorePictures(*file, style, {{picture, 1}});
    }
    Book_SetAuthor(*file, book, u"Voss 11");
    Book_SetItemTitle(*file, Book_InsertItem(*file, book, BookTimeline), u"Voss 12");
    Style_SetString(*file, Style_GetPermanent(*file, PermAncestorTree), Opt::Footnote, u"Voss 13");

    request = {u"voss", u"Vang", false, false};
    std::u16string places;
    // Notes the label and the text as they are before the replacement, then has it made. Labels
    // that come later show names that have already changed.
    ReplaceRun run(*file, request, FindNext, [&](const ReplaceFound& found) {
        return places += u'\n' + found.label + u": " + std::u16string(found.text), Replace;
    });
    run.Walk([&] { Replace_SearchFile(run); });
    Cache_SetHold(*file, false);
    // Ole is still Voss in the labels up to his own name and Vang in those after it. The first
    // view's title is not listed, as it followed his name without a question. In the second, only
    // the Voss that is not part of his name is left to ask about, and the label of that view stays
    // as it was before this replacement.
    EXPECT_EQ(ToUtf8(places), R"(
Facts of Ole Voss: Voss 6
Medical information of Ole Voss: Voss 7
Family page of Ole Voss: Voss 5
Family page of Ole Voss: Ole Voss
Marriage facts of Ole Vang and Ida Lund: Voss 1
Family page of Ole Vang and Ida Lund: Voss 1
Citation for Ole Vang and Ida Lund: Voss 4
Marriage notes of Ole Vang and Ida Lund: Voss 3
Family page of Ida Lund: Voss 2
Tree of Ole Vang: Voss 10
Tree of Ole Vang: Voss 8
Tree of Ole Vang: Voss 9
Ole Vang in Voss: Ole Vang in Voss
Ole Vang in Voss: Voss 10
Ole Vang in Voss: Voss 8
Ole Vang in Voss: Voss 9
Book: Farms: Voss 11
Book: Farms: Voss 12
Footnote of a chart or report: Voss 13)");
    std::u16string titles;
    for (const BookItem& view : Book_GetItems(*file, views)) titles += Book_GetItemTitle(*file, view) + u'\n';
    EXPECT_EQ(ToUtf8(titles), "Tree of Ole Vang\nOle Vang in Vang\n");
    // A second run finds nothing, so no Voss was passed over without being offered above.
    EXPECT_EQ(Run(u"voss", u"Vang"), 0);
}

// Files have held such texts since before they were composed on their way in.
TEST_F(Replacing, AccentsAreFoundHoweverTheyWereWritten) {
    // Here the accents are separate combining characters, while the first text sought below has
    // its é as one letter.
    const std::u16string apart = u"Jose\u0301 Nun\u0303ez";
    const RecordNo n = Person(apart);
    Ind_SetFactLine(*file, n, IND_LINE_0, apart);
    Note_Set(*file, IndRef(n), u"Jose\u0301, Jose\u0301 and Jose");
    // The four are the name, the fact line and two in the note. The note's last Jose has no accent
    // and must stay, since a letter without its accent is a different one.
    EXPECT_EQ(Run(u"José", u"Zoë"), 4);
    EXPECT_EQ(Name(n), "Zoë Nuñez");
    EXPECT_EQ(Field(IndRef(n), IND_LINE_0), "Zoë Nuñez");
    EXPECT_EQ(Note_Get(*file, IndRef(n)), u"Zoë, Zoë and Jose");
    // The other way round works too: the sought text may be written with a separate accent. It is
    // found in the name and in the fact line.
    EXPECT_EQ(Run(u"Nun\u0303ez", u"Ruiz"), 2);
}

// A refused replacement must leave no trace in the text that the next one goes into. Otherwise the
// 45 letters of the first answer would be written together with the Berg of the second.
TEST_F(Replacing, ARefusedReplacementIsNotWrittenWithTheNext) {
    const RecordNo n = Person(u"Ann Ann");
    // Changes the request during the question and then confirms, as a user does who types another
    // replacement before pressing Replace.
    const auto too_long = [&] { return request.replacement.assign(45, u'x'), Replace; };
    const auto fitting = [&] { return request.replacement = u"Berg", Replace; };
    EXPECT_EQ(Run(u"Ann", u"", {too_long, fitting}), 1);
    EXPECT_EQ(Name(n), "Ann Berg");

    const RecordNo doubled = Person(u"Eva Eva");
    // Removing both words would leave no name, so the first goes and the second is refused.
    EXPECT_EQ(Run(u"Eva", u""), 1) << "one by one, as long as a name is left";
    EXPECT_EQ(Name(doubled), "Eva");
    // A name of nothing but a space counts as empty and is refused as well.
    EXPECT_EQ(Run(u"Ann Berg", u" "), 0);
    EXPECT_EQ(refused, 1);
    const RecordNo named_twice = Person(u"Ida Ida Lund");
    Person(u"Ida Ida Moe");
    EXPECT_EQ(Run(u"Ida", std::u16string(45, u'x')), 0);
    // Two names with two occurrences each make four refusals, yet the list holds one entry for
    // each name.
    EXPECT_EQ(refused, 2) << "each text is told of once";
    EXPECT_EQ(Name(named_twice), "Ida Ida Lund");
    EXPECT_EQ(Name(n), "Ann Berg");
}

// Cancelling the question about names has two meanings. In Replace All it ends the run before
// anything is written. One by one it skips just that name, so all three answers are used and only
// the fact line changes.
TEST_F(Replacing, WhoWantsNoNamesChangedEndsIt) {
    const RecordNo n = Person(u"Ann"), other = Person(u"Ann");
    Ind_SetFactLine(*file, other, IND_LINE_0, u"Ann");
    Message_SetWindow([](auto&&...) { return AnswerCancel; });
    EXPECT_EQ(Run(u"Ann", u"Eva"), 0);
    EXPECT_FALSE(finished);
    // One by one, only that one stays.
    EXPECT_EQ(Run(u"Ann", u"Eva", {Answer(Replace), Answer(Replace), Answer(Replace)}), 1);
    EXPECT_EQ(Name(n) + Name(other) + Field(IndRef(other), IND_LINE_0), "AnnAnnEva");
}

TEST_F(Replacing, GoesOnBehindWhatWasReplaced) {
    const RecordNo n = Person(u"Ann Ann");
    // The search goes on behind the new text. If it went on at its start, the Ann in Annabel would
    // be found again and a third answer would be needed.
    EXPECT_EQ(Run(u"Ann", u"Annabel", {Answer(Replace), Answer(Replace)}), 2);
    EXPECT_TRUE(found);
    EXPECT_EQ(Name(n), "Annabel Annabel");
    EXPECT_EQ(Run(u"Otto", u"Ann"), 0);
    EXPECT_FALSE(found);
}

// The expected parts are given name, surname and suffix. Words that take the place of a surname
// stay in it, so Halsen Berg becomes a surname of two words, while III moves to the suffix. When
// the find covers more than the surname, the old surname within the match decides: Karl Halsen
// Berg in place of Karl Halsen gives Halsen Berg, but Karl Otto Halsen gives Halsen. Middle names,
// such as Otto, appear in none of the three parts.
TEST_F(Replacing, WhatReplacesAPartOfTheSurnameIsSurname) {
    const struct {
        const char16_t *name, *find, *replacement;
        const char* parts;
    } cases[] = {{u"Karl Halsen", u"Halsen", u"Halsen Berg", "Karl|Halsen Berg|"},
                 {u"Halsen, Karl", u"Halsen", u"Halsen Berg", "Karl|Halsen Berg|"},
                 {u"Karl Halsen Jr.", u"Halsen", u"Halsen Berg", "Karl|Halsen Berg|Jr."},
                 {u"Karl Halsen", u"Halsen", u"Halsen III", "Karl|Halsen|III"},
                 {u"Karl Halsen", u"Karl", u"Karl Otto", "Karl|Halsen|"},
                 {u"Ludwig Beethoven", u"Ludwig", u"Ludwig van", "Ludwig|Beethoven|"},
                 {u"Karl Halsen", u"Karl Halsen", u"Otto Berg", "Otto|Berg|"},
                 {u"Karl Otto Halsen", u"otto halsen", u"Otto Halsen Berg", "Karl|Halsen Berg|"},
                 {u"Karl HALSEN", u"Karl Halsen", u"Karl Halsen Berg", "Karl|Halsen Berg|"},
                 {u"Karl Halsen", u"Karl Halsen", u"Karl Otto Halsen", "Karl|Halsen|"},
                 {u"Karl Halsen Jr.", u"Halsen Jr.", u"Halsen Berg Jr.", "Karl|Halsen Berg|Jr."},
                 {u"Halsen Karl", u"Halsen Karl", u"Karl Halsen", "Karl|Halsen|"},
                 {u"Halsen Karl", u"Halsen Karl", u"Halsen, Karl", "Karl|Halsen|"}};
    for (const auto& each : cases) {
        const RecordNo n = Person(each.name);
        EXPECT_EQ(Run(each.find, each.replacement, {Answer(Replace)}), 1);
        const NameValue name = Ind_GetName(*file, n);
        std::string parts;
        // NameGiven has the value 0, so no bar is put before the first part.
        for (const NamePart part : {NameGiven, NameSurname, NameSuffix})
            parts += (part ? "|" : "") + ToUtf8(Name_GetPart(name, part));
        EXPECT_EQ(parts, each.parts) << ToUtf8(name.text);
        // The person must go before the next case, as most names contain Halsen. A second match
        // would ask for an answer that the queue no longer has.
        Rec_DeleteWithLinks(*file, n);
    }
}

TEST_F(Replacing, ATextThatWouldGetTooLongStaysAsItIs) {
    const RecordNo n = Person(u"A"), other = Person(u"B");
    // This text has exactly 256 characters, the length of the field, and Vossevangen would add 7.
    // The one below has 404 and is over the length from the start.
    Ind_SetFactLine(*file, n, IND_LINE_0, u"Voss" + std::u16string(252, u'x'));
    Ind_SetFactLine(*file, other, IND_LINE_0, u"Voss" + std::u16string(400, u'x'));
    // There is room for one, but a text is changed whole or not at all.
    Ind_SetFactLine(*file, n, IND_LINE_1, u"Voss, Voss" + std::u16string(235, u'x'));
    Ind_SetFactLine(*file, n, IND_CITY, u"Voss");
    // Only the city changes. The text with two occurrences has 245 characters: one replacement
    // would make 252, both 259, so neither is made.
    EXPECT_EQ(Run(u"Voss", u"Vossevangen"), 1);
    EXPECT_EQ(Field(IndRef(n), IND_LINE_1).substr(0, 11), "Voss, Vossx");
    EXPECT_TRUE(refused);
    EXPECT_EQ(Field(IndRef(n), IND_CITY), "Vossevangen");
    for (const RecordNo person : {n, other})
        EXPECT_EQ(Field(IndRef(person), IND_LINE_0).substr(0, 5), "Vossx");
    // Berg is one letter shorter than Vossx. The text of 404 characters becomes 403, still above
    // the length of its field, and is accepted because it does not grow.
    EXPECT_EQ(Run(u"Vossx", u"Berg"), 3) << "a text that was too long before may stay so";
}

// Each field takes a text of its own length, and not one letter more.
TEST_F(Replacing, NoTextOutgrowsItsField) {
    const RecordNo n = Person(u"A"), picture = Picture(n, u"-"),
                   source = Cite_NewSourceWithFields(*file, {.title = u"-"});
    // The tests of citation fields replace and read the citation at index 0, so one has to exist
    // beforehand.
    Cite_Add(*file, IndRef(n), IND_DATE_0, {.source = source});
    const RecordNo chart = Style_GetPermanent(*file, PermAncestorTree),
                   sheet = Style_GetPermanent(*file, PermFamilyGroupSheet);
    // One field under test: its greatest length and how to write and read it, so that the loop at
    // the end can treat facts, pictures, citations, sources and styles alike. The functions are
    // called after the loops that make them, so they hold copies of the loop variables.
    struct Text {
        const char* name;
        std::size_t length;
        std::function<void(const std::u16string&)> set;
        std::function<std::u16string()> get;
    };
    std::vector<Text> texts;
    const auto field = [&](const char* name, std::size_t length, FIELDCODE code) {
        texts.push_back({name, length,
                         [=, this](const std::u16string& text) { Ind_SetFactLine(*file, n, code, text); },
                         [=, this] { return Rec_GetFieldText(*file, IndRef(n), code); }});
    };
    field("birth place", 256, IND_LINE_0);
    field("street", 80, IND_STREET_1);
    field("postal code", 10, IND_ZIP);
    field("cause of death", 80, IND_DEATH_CAUSE);
    field("medical information", 200, IND_MEDICAL);
    texts.push_back({"title", 25, [&](auto& text) { Ind_SetTitle(*file, n, text); },
                     [&] { return Ind_GetTitle(*file, n); }});
    for (const auto& [name, length, code] : {std::tuple{"caption", 255, ATTCH_CAPTION},
                                             {"category", 80, ATTCH_CATEGORY},
                                             {"description", 254, ATTCH_DESCRIPTION}})
        texts.push_back({name, std::size_t(length),
                         [=, this](auto& text) { Attch_SetText(*file, picture, code, text); },
                         [=, this] { return Attch_GetText(*file, picture, code); }});
    for (const auto& [name, length, part] : {std::tuple{"citation's page", 256, &Citation::page},
                                             {"citation's text", 2000, &Citation::text},
                                             {"footnote", 3200, &Citation::footnote}})
        texts.push_back({name, std::size_t(length),
                         [=, this](auto& text) {
                             Citation citation{.source = source};
                             citation.*part = text;
                             Cite_Replace(*file, IndRef(n), IND_DATE_0, 0, citation);
                         },
                         [=, this] { return Cite_Read(*file, IndRef(n), IND_DATE_0).at(0).*part; }});
    for (const auto& [name, length, part] : {std::tuple{"source's title", 150, &MasterSource::title},
                                             {"author", 256, &MasterSource::author},
                                             {"comments", 2000, &MasterSource::comments}})
        texts.push_back({name, std::size_t(length),
                         [=, this](auto& text) {
                             // A stand-by title is given so that the source is not left without
                             // one while another field is tested. When the title itself is tested,
                             // the next line overwrites it.
                             MasterSource written{.title = u"-"};
                             written.*part = text;
                             Cite_WriteSource(*file, source, written);
                         },
                         [=, this] { return Cite_ReadSource(*file, source).*part; }});
    for (const auto& [name, length, style, key] : {std::tuple{"chart's title", 100, chart, Opt::Title},
                                                   {"chart's footnote", 100, chart, Opt::Footnote},
                                                   {"own city", 101, sheet, Opt::UserCity}})
        texts.push_back({name, std::size_t(length),
                         [=, this](auto& text) { Style_SetString(*file, style, key, text); },
                         [=, this] { return Style_GetString(*file, style, key); }});
    for (const Text& text : texts) {
        // Vosss is one letter longer than Voss. One text is a letter short of the length and ends
        // up exactly at it, the other is already full. For the postal code of 10 these are 9 and
        // 10 characters, and the second would need 11.
        std::u16string fits = u"Voss" + std::u16string(text.length - 5, u'x'), full = fits + u'x';
        text.set(fits);
        EXPECT_EQ(Run(u"Voss", u"Vosss"), 1) << text.name;
        EXPECT_EQ(text.get().size(), text.length) << text.name;
        text.set(full);
        EXPECT_EQ(Run(u"Voss", u"Vosss"), 0) << text.name;
        EXPECT_TRUE(text.get() == full) << text.name;
        // Takes the sought text out of this field again. If it stayed, the next field's runs would
        // count or refuse it too.
        text.set(u"-");
    }
}

TEST_F(Replacing, ACitationWithoutRoomForMoreStaysAsItIs) {
    const RecordNo n = Person(u"A");
    int count = 0;
    // Adds citations to a single fact until there is no room for another. The running number as
    // page makes each one different.
    while (Cite_Add(*file, IndRef(n), IND_DATE_0,
                    {.text = u"Voss" + std::u16string(1000, u'x'), .page = ToUtf16(std::to_string(count))}))
        ++count;
    // Each text would grow by 69 characters to 1073, well below the 2000 a citation's text may
    // have. What refuses it is therefore the room that the citations share, and not the length of
    // the field.
    EXPECT_LT(Run(u"Vossx", u"Voss" + std::u16string(70, u'x')), count);
    EXPECT_TRUE(refused);
}

TEST_F(Replacing, AFactOfWhichNothingIsLeftGoes) {
    const RecordNo n = Person(u"A"), marriage = Family(n, 0);
    int occurrence = 0;
    for (const char16_t* place : {u"Voss", u"Bergen", u"Voss", u"Voss Voss"})
        Ind_SetFactLine(*file, n, IND_LINE_0, place, occurrence++);
    // The third place is Voss as well, but its fact has a date. When the place is emptied the date
    // keeps the fact alive, while the first and the fourth have nothing else and go. Bergen then
    // moves to index 0 and 1850 to index 1.
    Ind_SetFactDate(*file, n, IND_DATE_0, Date(u"1850"), 2);
    Mrg_SetKind(*file, marriage, MarriagePartners);
    Mrg_SetStatus(*file, marriage, StatusDivorced);
    for (const FIELDCODE field : {MRG_LINE_0, MRG_LINE_1}) Mrg_SetFactLine(*file, marriage, field, u"Voss");
    Run(u"Voss", u"");
    EXPECT_EQ(Fact_Count(*file, IndRef(n), IND_DATE_0), 2);
    EXPECT_EQ(Field(IndRef(n), IND_LINE_0) + Field(IndRef(n), IND_DATE_0, 1), "Bergen1850");
    // The marriage loses both its places but keeps its kind and status, which do not depend on
    // them.
    EXPECT_EQ(Field(MrgRef(marriage), MRG_KIND) + Field(MrgRef(marriage), MRG_STATUS), "PartnersDivorced");
}

TEST_F(Replacing, WhatWasConfirmedStaysWhateverEndsTheRun) {
    const RecordNo n = Person(u"Ann Voss");
    const auto place = [&] { return Field(IndRef(n), IND_LINE_0); };
    Undo_BeginAction(*file, 13);
    Ind_SetFactLine(*file, n, IND_LINE_0, u"Voss, Voss, Voss");
    const auto logout = []() -> ReplaceAction { ErrorLongJmp(ErrorCancelled); };
    EXPECT_EQ(ErrorOf([&] { Run(u"Voss", u"Oslo", {logout}); }), ErrorCancelled);
    // Nothing had been replaced when the error came, so the action begun before the run is still
    // the current one.
    EXPECT_EQ(Undo_GetAction(*file), 13);
    const auto killed = [&] {
        // Looks at the file as a kill during the second question would leave it: the first
        // replacement must already be stored by then.
        AfterAKill([&] { EXPECT_EQ(place(), "Oslo, Voss, Voss"); });
        return logout();
    };
    EXPECT_EQ(ErrorOf([&] { Run(u"Voss", u"Oslo", {Answer(Replace), killed}); }), ErrorCancelled);
    EXPECT_EQ(place(), "Oslo, Voss, Voss");
    // The error skips the release in Run, so the run itself must let go of the cache when it is
    // left this way.
    EXPECT_FALSE(Cache_IsHeld(*file));

    // He stops Replace All where it asks about his name.
    Message_SetWindow([](const std::u16string&, int, const std::u16string&) -> MessageAnswer {
        ErrorLongJmp(ErrorCancelled);
    });
    // The second place is confirmed singly and stays written. The third was reached only through
    // Replace All, which the error ends before its change is stored.
    EXPECT_EQ(ErrorOf([&] { Run(u"Voss", u"Oslo", {Answer(Replace), Answer(ReplaceAll)}); }), ErrorCancelled);
    EXPECT_EQ(place(), "Oslo, Oslo, Voss");
    // The undo takes back just the replacement confirmed in this run; the Oslo from the earlier
    // run stays.
    Undo_Toggle(*file);
    EXPECT_EQ(place(), "Oslo, Voss, Voss");
}

TEST_F(Replacing, AnotherTextBeginsAgainAndAnEmptyOneEnds) {
    const RecordNo first = Person(u"A"), second = Person(u"B");
    Ind_SetFactLine(*file, first, IND_LINE_0, u"Oslo");
    Ind_SetFactLine(*file, second, IND_LINE_0, u"Voss");
    // The first question comes at the second person, behind the Oslo of the first. Close together
    // with a changed text starts the search over from the beginning, or that Oslo would not be
    // reached.
    EXPECT_EQ(Run(u"Voss", u"Bergen", {[&] { return request.find = u"Oslo", Close; }, Answer(Replace)}), 1);
    EXPECT_EQ(Field(IndRef(first), IND_LINE_0), "Bergen");
    Run(u"Voss", u"Bergen", {[&] { return request.find = u"Nowhere", Close; }});
    EXPECT_FALSE(found) << "what was found before doesn't count";
    // With nothing left to seek there is nothing to begin again, so the run ends as if it had been
    // closed.
    Run(u"Voss", u"Bergen", {[&] { return request.find.clear(), Close; }});
    EXPECT_FALSE(finished);
}

TEST_F(Replacing, TitlesStayWhenTheyWouldBeEmptyOrTaken) {
    const RecordNo book = Book_New(*file, u"Berg"),
                   source = Cite_NewSourceWithFields(*file, {.title = u"Census"});
    Book_New(*file, u"Dahl");
    // The book may not take the title of another book, and the source may not be left without one.
    // Both runs replace nothing, but only the first is expected to give the message about a taken
    // title.
    EXPECT_EQ(Run(u"Berg", u"Dahl", {Answer(Replace)}) + Run(u"Census", u""), 0);
    EXPECT_EQ(Told(Text::ReplacedBookTitleTaken), 1);
    EXPECT_EQ(Book_GetTitle(*file, book) + Cite_GetSourceTitle(*file, source), u"BergCensus");
}

TEST_F(Replacing, ALongToDoItemIsChangedWholeAndNeverEmptied) {
    Journal journal(*file);
    for (const std::u16string& text : {std::u16string(497, u'ł') + u"old", std::u16string(u"gone")}) {
        const int index = journal.Add(TodoOwn);
        journal.SetText(index, TODO_NOTE1, text);
        journal.SetText(index, TODO_CATEGORY, u"old");
    }
    // The three are the end of the long text and the category of both items. The long text grows
    // from 500 to 502 characters and must come back without a gap or a cut.
    EXPECT_EQ(Run(u"old", u"newer"), 3);
    EXPECT_EQ(Journal_GetToDo(*file, 1)->text, std::u16string(497, u'ł') + u"newer");
    EXPECT_EQ(Journal_GetToDo(*file, 2)->category, u"newer");
    // The second item still has a category, yet its text may not become empty.
    EXPECT_EQ(Run(u"gone", u""), 0);
}

}  // namespace
