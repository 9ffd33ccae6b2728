/*
 * Tests how names are taken apart, compared, corrected and turned into search keys. A table of
 * titles and suffixes is loaded first and handed to the functions that must tell "Dr." or "Jr."
 * from a real name. Folding brings spellings to one plain form, on which comparisons and keys
 * rest; the rules and the particle functions instead change the texts handed to them, so the tests
 * pass copies. The last test runs a list of awkward names through nearly all of it and compares
 * the outcome with a kept text.
 */
#include <gtest/gtest.h>

#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "search/names/match_text.h"
#include "search/names/name_order.h"
#include "search/names/name_rules.h"
#include "search/names/name_variants.h"
#include "search/names/search_keys.h"
#include "support/kept_text.h"

namespace {

using Rule = NameRule;
using Mode = NameRuleMode;
using Finding = NameFinding;

TEST(WordTable, TitlesAndSuffixes) {
    const auto words = Match_TitleTable();
    EXPECT_EQ(words->Find(u"dr", WordCompare::LettersAndBlanks)->code, WordBeginsName);
    EXPECT_EQ(words->Find(u" Jr", WordCompare::LettersAndBlanks)->code, WordEndsName);
    EXPECT_EQ(words->Find(u"Smith", WordCompare::LettersAndBlanks), nullptr);

    std::u16string name = u"Lt. Col. John";
    // Title words are taken from the front as long as they follow one another. The blank after
    // them stays in the name, so callers must trim it themselves.
    EXPECT_EQ(Match_ExtractTitleWords(*words, name, WordBeginsName), u"Lt. Col.");
    EXPECT_EQ(name, u" John");
    name = u"John Smith Jr.";
    // Suffixes are taken from the other end, and here too the blank stays.
    EXPECT_EQ(Match_ExtractTitleWords(*words, name, WordEndsName), u"Jr.");
    EXPECT_EQ(name, u"John Smith ");
}

// A list is accepted only if it is undamaged, and the number passed with it decides how keys are
// made from then on.
TEST(WordTable, RefusesAnotherList) {
    std::string list = Resource_ReadFile("data/titles.txt").value();
    EXPECT_NE(Match_NewWordTable(0x50002, list), nullptr);
    const std::string path = File_TempFile("titles");
    // The file doesn't exist yet, and a missing list gives null rather than an empty table.
    EXPECT_EQ(Match_LoadWordTable(0x40002, path), nullptr);
    SafeFile out(path);
    out.Write(list);
    out.Commit();
    // With this number ñ becomes O and the key ends with the surname.
    EXPECT_EQ(Match_MakeFastFindKey(*Match_LoadWordTable(0x40002, path), u"Muñoz", u"King"), u"MUOOZ");
    // With this one ñ stays as it is, and the given names follow with their title still on them.
    EXPECT_EQ(Match_MakeFastFindKey(*Match_LoadWordTable(0x30002, path), u"Muñoz", u"Dr. Al"),
              u"MUñOZ\u0001DR. AL");
    // One changed bit in the middle must be noticed, although the list could still be read as
    // words.
    list[40] ^= 1;
    EXPECT_EQ(Match_NewWordTable(0x50002, list), nullptr);
    EXPECT_EQ(Match_NewWordTable(0x50002, ""), nullptr);
}

TEST(SpellingWords, FindsFlaggedWordsAndRefusesDamage) {
    // Each word is followed by a byte of flags. Young has 3, both bits, and so passes wherever a
    // word with 1 or 2 would.
    std::string file = std::string("Anna\x01") + "John\x01" + "Smith\x02" + "Young\x03";
    const std::uint32_t data = static_cast<std::uint32_t>(file.size());
    const auto number = [](std::uint32_t n) { return std::string(reinterpret_cast<const char*>(&n), 4); };
    // The index names the words at which a search may start, each with its offset and a closing
    // zero. Anna and John take five bytes each, so Smith begins at 10.
    const std::string index = number(0) + "Anna" + '\0' + number(10) + "Smith" + '\0';
    const std::string path = File_TempFile("words");
    const auto write = [&](std::uint32_t size, std::uint32_t count, const std::string& bytes) {
        SafeFile out(path);
        // The words come first, then the index, and at the end its size, the number of entries and
        // a zero. Size and number are parameters so that they can contradict the bytes.
        out.Write(file + bytes + number(size) + number(count) + number(0));
        out.Commit();
    };
    write(static_cast<std::uint32_t>(index.size()), 2, index);
    SpellingWords words;
    ASSERT_TRUE(words.Open(path));
    // The two switches ask for flag 1 and flag 2, and every word of the text must have what is
    // asked for.
    EXPECT_TRUE(words.HasWords(u"Anna John", true, false));
    EXPECT_FALSE(words.HasWords(u"Anna", false, true));
    EXPECT_TRUE(words.HasWords(u"Smith-Young", false, true));
    // A question mark stands for any letter.
    EXPECT_TRUE(words.HasWords(u"Sm?th", false, true));
    // Aaron sorts before the first entry of the index, where no starting point lies ahead of it.
    EXPECT_FALSE(words.HasWords(u"Aaron", true, true));

    // An index of this size would begin before the start of the file.
    write(data + 5000, 2, index);
    EXPECT_FALSE(words.Open(path));
    // Nineteen bytes can't hold 900 entries.
    write(static_cast<std::uint32_t>(index.size()), 900, index);
    EXPECT_FALSE(words.Open(path));
    // Without its closing zero the last word would run on into the numbers behind the index.
    write(static_cast<std::uint32_t>(index.size() - 1), 2, index.substr(0, index.size() - 1));
    EXPECT_FALSE(words.Open(path));
}

TEST(MatchText, Particles) {
    // A particle must be the whole text, in any case of letters. "Dew" and "Vanderbilt" only begin
    // like one, and a leading blank isn't forgiven.
    for (const char16_t* yes : {u"van", u"Mc", u"de la", u"VONDER", u"O'"})
        EXPECT_TRUE(Match_IsParticle(yes));
    for (const char16_t* no : {u"Dew", u"Dent", u"", u" van", u"Vanderbilt"})
        EXPECT_FALSE(Match_IsParticle(no));
}

TEST(MatchText, EveryLetterOfWesternEuropeHasItsCaseAndItsPlainLetter) {
    // Both strings list the same letters in the same order, since the loop below pairs them by
    // position.
    const std::u16string upper = u"AZÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖØÙÚÛÜÝŁЖ",
                         lower = u"azàáâãäåæçèéêëìíîïðñòóôõöøùúûüýłж";
    EXPECT_EQ(ToUtf8(Match_SwapCase(upper)), ToUtf8(lower));
    EXPECT_EQ(ToUtf8(Match_SwapCase(lower)), ToUtf8(upper));
    for (std::size_t i = 0; i < upper.size(); ++i) {
        const std::u16string large = upper.substr(i, 1), small = lower.substr(i, 1);
        EXPECT_TRUE(Match_IsAllUpper(large) && !Match_IsAllUpper(small)) << ToUtf8(large);
        EXPECT_TRUE(Match_IsAllLower(small) && !Match_IsAllLower(large)) << ToUtf8(large);
        // Only the first word is looked at. It ends at a blank or a hyphen, so the small x and the
        // large X behind it don't count.
        EXPECT_TRUE(Match_WordHasNoLower(large + u" x") && !Match_WordHasNoLower(small)) << ToUtf8(large);
        EXPECT_TRUE(Match_WordHasNoUpper(small + u"-X") && !Match_WordHasNoUpper(large)) << ToUtf8(large);
    }
    // Longer than the lists by one letter, as Æ becomes AE. Ł and Ж have no plain letter here and
    // only take their capital form.
    const std::string plain = "AZAAAAAAAECEEEEIIIIDNOOOOOOUUUUYŁЖ";
    for (const std::u16string& text : {upper, lower})
        EXPECT_EQ(ToUtf8(Match_FoldText(FoldTable::Current, text)), plain);
}

TEST(MatchText, Folding) {
    EXPECT_EQ(Match_FoldText(FoldTable::Current, u"  Æsop \t Muñoz "), u"AESOP MUNOZ");
    // The old table turns ñ into O, and keys made with it can only be matched by folding the same
    // way.
    EXPECT_EQ(Match_FoldText(FoldTable::Old, u"ñ"), u"O");
    // The characters in the last argument are kept; the hyphen isn't among them and vanishes.
    EXPECT_EQ(Match_FoldText(FoldTable::Current, u"O'Neil-Łuk", u"'"), u"O'NEILŁUK");
    EXPECT_EQ(Match_CompareFolded(u"Müller", u"MULLER"), 0);
    // A text that is the beginning of another comes first.
    EXPECT_EQ(Match_CompareFolded(u"Mull", u"Muller"), -1);
    // Blanks after particles don't count, so "van der" equals "VANDER". Lee is no particle, and
    // there the blank makes a difference.
    EXPECT_EQ(Match_CompareNames(FoldTable::Current, u"van der Bürg", u"VANDERBURG."), 0);
    EXPECT_EQ(Match_CompareNames(FoldTable::Current, u"Lee Son", u"Leeson"), -1);
    EXPECT_EQ(Match_FindRomanSuffix(u"John III"), 5u);
    // "Ivy" begins with IV, but a numeral must fill the whole word.
    EXPECT_EQ(Match_FindRomanSuffix(u"John Ivy"), std::u16string_view::npos);
}

TEST(NameRules, FindAndCorrect) {
    struct Case {
        // One pointer type serves for both functions, so they must keep the same parameters.
        decltype(&Match_ApplyNameRule) apply;
        Rule rule;
        Mode mode;
        std::u16string text;
        Finding finding;
        std::u16string corrected, moved_out = {};
    };
    // Short names for the table: S applies a rule to surnames, G to given names.
    constexpr auto S = Match_ApplyNameRule, G = Match_ApplyGivenRule;
    // Finding and text are checked separately because they don't always go together. "J.R." gets
    // its blank and " Berg " is trimmed without any finding, while Check reports "john" and leaves
    // it. Blanks are tidied even in Check. CorrectOrGiveUp answers NotCorrectable where Correct
    // would have to put in question marks or leave a wrong character.
    const Case cases[] = {
        {S, Rule::Capitals, Mode::Correct, u"SMITH", Finding::Capitals, u"Smith"},
        {S, Rule::Capitals, Mode::Correct, u"smith", Finding::Capitals, u"Smith"},
        {S, Rule::Capitals, Mode::Correct, u"McDONALD", Finding::Capitals, u"McDonald"},
        {S, Rule::Capitals, Mode::Correct, u"DeWitt", Finding::None, u"DeWitt"},
        {S, Rule::Capitals, Mode::Correct, u"VanDerBerg", Finding::None, u"VanDerBerg"},
        {S, Rule::Capitals, Mode::CheckSurnameCapitals, u"SMITH", Finding::Capitals, u"SMITH"},
        {S, Rule::Capitals, Mode::Correct, u"ŠIMEK", Finding::Capitals, u"Šimek"},
        {G, Rule::Capitals, Mode::CorrectOrGiveUp, u"JOhn", Finding::Capitals, u"John"},
        {G, Rule::Capitals, Mode::CorrectOrGiveUp, u"john henry VIII", Finding::Capitals, u"John Henry VIII"},
        {G, Rule::Capitals, Mode::Check, u"john", Finding::Capitals, u"john"},
        {S, Rule::Capitals, Mode::Correct, u"van der berg", Finding::Capitals, u"van der Berg"},
        {S, Rule::Capitals, Mode::Correct, u"lópez de haro", Finding::Capitals, u"López de Haro"},
        {S, Rule::Capitals, Mode::Correct, u"mc donald", Finding::Capitals, u"Mc Donald"},
        {S, Rule::Capitals, Mode::Correct, u"LÊ", Finding::Capitals, u"Lê"},
        {S, Rule::Capitals, Mode::Correct, u"NN?", Finding::None, u"NN?"},
        {S, Rule::Capitals, Mode::Correct, u"K.S.", Finding::None, u"K.S."},
        {G, Rule::Capitals, Mode::Correct, u"WM.", Finding::Capitals, u"Wm."},
        {G, Rule::Capitals, Mode::Correct, u"Karl IV.", Finding::None, u"Karl IV."},
        {G, Rule::Capitals, Mode::Correct, u"John AKA", Finding::None, u"John AKA"},
        {S, Rule::CapitalsAfterParticle, Mode::Correct, u"McDONALD", Finding::Capitals, u"McDonald"},
        {S, Rule::CapitalsAfterParticle, Mode::Correct, u"DeWitt Smith", Finding::None, u"DeWitt Smith"},
        {S, Rule::InvalidCharacters, Mode::Correct, u"Smith (Smyth)", Finding::Bracketed, u"Smith", u"Smyth"},
        {S, Rule::InvalidCharacters, Mode::CheckSurnameCapitals, u"Smith (Smyth)", Finding::Bracketed,
         u"Smith (Smyth)"},
        {S, Rule::InvalidCharacters, Mode::Correct, u"Smith\\", Finding::InvalidCharacters, u"Smith\\"},
        {S, Rule::InvalidCharacters, Mode::CorrectOrGiveUp, u"Smith\\", Finding::NotCorrectable, u"Smith\\"},
        {S, Rule::InvalidCharacters, Mode::Correct, u"Sm#ith(", Finding::InvalidCharacters, u"Smith"},
        {S, Rule::InvalidCharacters, Mode::Correct, u"Strauß", Finding::None, u"Strauß"},
        {G, Rule::Capitals, Mode::Correct, u"Þórður", Finding::None, u"Þórður"},
        {G, Rule::InvalidCharacters, Mode::Check, u"3rd", Finding::None, u"3rd"},
        {G, Rule::InvalidCharacters, Mode::Check, u"3", Finding::InvalidCharacters, u"3"},
        {G, Rule::Hyphens, Mode::Correct, u"Mary-", Finding::Hyphen, u"Mary?"},
        {G, Rule::Hyphens, Mode::Correct, u"Mary-Ann", Finding::None, u"Mary-Ann"},
        {G, Rule::Hyphens, Mode::Correct, u"K.-H. (1-2)", Finding::None, u"K.-H. (1-2)"},
        {G, Rule::Periods, Mode::Correct, u"K.-H.", Finding::None, u"K.-H."},
        {G, Rule::Periods, Mode::Correct, u"J.R.", Finding::None, u"J. R."},
        {G, Rule::Periods, Mode::Correct, u"Joh. Wm.", Finding::None, u"Joh. Wm."},
        {G, Rule::Periods, Mode::Correct, u"J R", Finding::Periods, u"J. R."},
        {G, Rule::Periods, Mode::Correct, u"..Jo.hn", Finding::Periods, u"John"},
        {G, Rule::Periods, Mode::Correct, u"D Angelo", Finding::None, u"D Angelo"},
        {S, Rule::Periods, Mode::Correct, u"St. .Cla.ir", Finding::Periods, u"St. Clair"},
        {S, Rule::Blanks, Mode::Check, u" van  Berg ", Finding::Blanks, u"van Berg"},
        {S, Rule::Blanks, Mode::Check, u" Berg ", Finding::None, u"Berg"},
        {S, Rule::Underscores, Mode::Correct, u"van_Berg_", Finding::Underscore, u"van Berg?"},
        {S, Rule::Asterisks, Mode::Correct, u"*Smith*", Finding::Asterisk, u"Smith???"},
        {S, Rule::Asterisks, Mode::CorrectOrGiveUp, u"*", Finding::NotCorrectable, u"*"},
        {S, Rule::QuestionMarks, Mode::Correct, u"?Smith ?????", Finding::QuestionMarks, u"Smith ???"},
        {S, Rule::TrailingCommas, Mode::CorrectOrGiveUp, u"A, B, ", Finding::NotCorrectable, u"A, B"},
        {S, Rule::Empty, Mode::Correct, u"", Finding::Empty, u"\\\\"},
        {G, Rule::Empty, Mode::Correct, u"", Finding::Empty, u"???"},
    };
    const auto words = Match_TitleTable();
    for (const Case& c : cases) {
        std::u16string text = c.text, moved_out;
        SCOPED_TRACE(ToUtf8(c.text) + " rule " + std::to_string(static_cast<int>(c.rule)));
        EXPECT_EQ(c.apply(*words, c.rule, c.mode, text, moved_out), c.finding);
        EXPECT_EQ(ToUtf8(text), ToUtf8(c.corrected));
        EXPECT_EQ(moved_out, c.moved_out);
    }
    // Each asterisk may grow into three question marks, so 48 give 144. The text must be able to
    // grow well beyond its first length.
    std::u16string stars(48, u'*'), moved_out;
    Match_ApplyNameRule(*words, Rule::Asterisks, Mode::Correct, stars, moved_out);
    EXPECT_EQ(stars, std::u16string(144, u'?'));
}

TEST(NameRules, MoveWhatBelongsElsewhere) {
    struct Case {
        std::u16string given, surname, result;
    };
    // Particles at the end of the given names go to the surname, but the single letter D is an
    // initial and stays. A surname that begins with a comma means that the two were entered the
    // wrong way round.
    for (Case c : {Case{u"Ludwig  van", u"Beethoven", u"Ludwig|van Beethoven"},
                   {u"Ana de la", u"Cruz", u"Ana|de la Cruz"},
                   {u"John D", u"Smith", u"John D|Smith"},
                   {u"Smith", u", John", u"John|Smith"},
                   {u"", u"", u"|"}}) {
        const std::size_t before = c.surname.size();
        const bool moved = Match_MoveParticles(c.given, c.surname);
        EXPECT_EQ(ToUtf8(c.given + u"|" + c.surname), ToUtf8(c.result));
        // True is given only for particles. When Smith and ", John" change places the surname gets
        // shorter, and the answer is false.
        EXPECT_EQ(moved, c.surname.size() > before);
    }
    // Only brackets that stand apart at the end are cut, nested ones as a whole. Those inside or
    // directly behind a word belong to its spelling.
    std::u16string given = u"Jo(h)n(a) (Jack (J.)) (twin)";
    EXPECT_EQ(Match_CutBracketedEndings(given), u"(Jack (J.)) (twin)");
    EXPECT_EQ(given, u"Jo(h)n(a)");
}

TEST(NameVariants, SpellsThemOut) {
    // Writes each word with a star if it comes from the first text, followed by the number of its
    // finding if there is one.
    const auto all = [](NameVariants variants) {
        std::string text;
        while (const auto variant = Match_NextVariant(variants)) {
            text += ToUtf8(variant->word) + (variant->of_first_text ? "*" : "");
            text += variant->finding == VariantFinding::None
                        ? " "
                        : std::to_string(static_cast<int>(variant->finding)) + " ";
        }
        return text;
    };
    // A slash separates spellings and brackets hold letters that may be left out. Two such places
    // in "An(n)[a]" give 2 times 2 spellings.
    EXPECT_EQ(all(Match_StartVariants(u"Smith/Smyth(e)", u"An(n)[a]  Lee")),
              "Smith* Smyth* Smythe* An Ann Ana Anna Lee6 ");
    // Brackets that are nested or don't match are not spelled out: the word comes back as written,
    // with a finding. "a/" gives "a" and then an empty word with finding 2.
    EXPECT_EQ(all(Match_StartVariants(u"", u"a/ b(c(d)) e] f(g]", u"(x(y))")),
              "a 2 b(c(d))2 e]2 f(g]2 (x(y))19 ");

    NameVariants variants = Match_StartVariants(u"Jno A/B Smith");
    // Jno stands alone and can be replaced. A and B are two spellings of one word, and replacing
    // either would lose the other, so the text stays as it is.
    for (const bool single : {true, false, false}) {
        Match_NextVariant(variants);
        EXPECT_EQ(Match_ReplaceVariantWord(variants, u"John"), single);
    }
    // John is one letter longer than Jno, and the walk must still go on at the right place.
    EXPECT_EQ(Match_NextVariant(variants)->word, u"Smith");
    EXPECT_EQ(variants.texts[0], u"John A/B Smith");
}

TEST(SearchKeys, Soundex) {
    struct Case {
        const char16_t* name;
        SoundexRule rule;
        const char16_t* code;
    };
    // Plain merges equal digits even across vowels and h: in Tymczak the c, z and k all have 2 and
    // count once, which gives T520. With VowelsSeparate the k counts again behind the a, hence
    // T522. Short codes are filled with zeros, the first letter keeps its case, and an empty name
    // gives four blanks.
    for (const Case& c : {Case{u"Robert", SoundexRule::Plain, u"R163"},
                          {u"Rupert", SoundexRule::Plain, u"R163"},
                          {u"Ashcraft", SoundexRule::Plain, u"A261"},
                          {u"Ashcraft", SoundexRule::VowelsSeparate, u"A226"},
                          {u"Tymczak", SoundexRule::Plain, u"T520"},
                          {u"Tymczak", SoundexRule::VowelsSeparate, u"T522"},
                          {u"b", SoundexRule::AllSeparate, u"b000"},
                          {u"", SoundexRule::AllSeparate, u"    "}})
        EXPECT_EQ(Match_Soundex(c.name, c.rule), c.code) << ToUtf8(c.name);
}

TEST(SearchKeys, FastFindAndWordLists) {
    const auto words = Match_TitleTable();
    // The surname, closed up behind its particles, then a separator, the given names without the
    // title, and a second separator before the suffix.
    const std::u16string key = u"VANDERBERG\u0001JOHN HENRY\u001FIII";
    EXPECT_EQ(Match_MakeFastFindKey(*words, u"van der Berg", u"Dr. John Henry III"), key);
    EXPECT_EQ(Match_MakeFastFindKey(*words, u"van der Berg", u"John Henry, III"), key);

    // The letters change case instead of being folded, so accents and the period survive; the
    // comma becomes the separator before the suffix.
    EXPECT_EQ(Match_MakeCaseKeys(u"", u"Émile, Jr.", u"").given, u"éMILE\u001FjR.");
    // Titles and suffixes may be several words each. The blanks between the middle names are
    // reduced to one.
    const GivenNameParts parts = Match_SplitGivenNames(*words, u"Lt. Col. John Paul  Henry III, Esq.");
    EXPECT_EQ(ToUtf8(parts.titles + u"|" + parts.first + u"|" + parts.middle + u"|" + parts.suffix),
              "Lt. Col.|John|Paul Henry|III, Esq.");

    const NameWordLists lists =
        Match_MakeNameWordLists(*words, u"de la Cruz-Núñez", u"Dr. Ana-Maria  Lucía, X", u"");
    // Particles are joined to the surname, but a hyphen separates two names.
    EXPECT_EQ(lists.surnames, u"DELACRUZ,NUNEZ");
    // Unlike the key, the lists keep the title as a word. Both halves of Ana-Maria count as first
    // names, and only what follows is listed as other.
    EXPECT_EQ(lists.first_names, u"DR,ANA,MARIA");
    EXPECT_EQ(lists.other_names, u"LUCIA,X");
    // A hyphen between two letters or alone between blanks is kept. Any other is taken for a
    // letter that couldn't be read, so "e--f" gets two question marks.
    EXPECT_EQ(Match_MarkStrayHyphens(u"-a- b - c-d -e--f"), u"?a? b - c-d ?e??f");
}

// Under what names are found, and into what they are taken apart.
TEST(SearchKeys, ManyNamesInEveryWay) {
    // Chosen for their edge cases: particles without a name behind them, hyphens at both ends, a
    // title with nothing after it, an empty surname, and letters that have no plain form.
    const std::pair<const char16_t*, const char16_t*> names[] = {
        {u"van der Berg", u"Dr. John Henry III"},
        {u"de la Cruz-Núñez", u"Ana-María  Lucía, Jr."},
        {u"O'Brien", u"Pat (Paddy) (twin)"},
        {u"MacDonald", u"Lt. Col. J. R."},
        {u"Mc Donald", u"John, III, Esq."},
        {u"D", u"X"},
        {u"Ashcraft-Tymczak", u"Æthel Ørsted"},
        {u"St. Clair", u"Mary - Ann"},
        {u"von Braun zu Berg", u"Karl IV Ivan"},
        {u"Łukasiewicz", u"Żaneta ?"},
        {u"-Smith-", u"-John Paul-"},
        {u"Lloyd", u"Ludwig van"},
        {u"Pfister", u"Ola de la"},
        {u"???", u""},
        {u"", u"Prof. Dr."},
        {u"山田", u"太郎"},
    };
    const auto words = Match_TitleTable();
    std::u16string all;
    for (const auto& [surname, given] : names) {
        // Brackets around each text make empty results and stray blanks visible.
        const auto add = [&](const char16_t* what, std::initializer_list<std::u16string_view> texts) {
            all.append(u"  ").append(what).append(u":");
            for (const std::u16string_view text : texts) all.append(u" [").append(text).append(u"]");
            all += u'\n';
        };
        all.append(surname).append(u", ").append(given).append(u"\n");
        add(u"soundex",
            {Match_Soundex(surname, SoundexRule::Plain), Match_Soundex(surname, SoundexRule::VowelsSeparate),
             Match_Soundex(surname, SoundexRule::AllSeparate), Soundex_OfTypedName(surname)});
        std::u16string key = Match_MakeFastFindKey(*words, surname, given);
        // The separators are control characters, which would be hard to read in the kept text.
        std::ranges::replace(key, u'\x01', u'|');
        std::ranges::replace(key, u'\x1F', u'/');
        add(u"key", {key});
        const SearchKeys keys = Match_MakeSearchKeys(*words, surname, given, u"x");
        const SearchKeys cases = Match_MakeCaseKeys(surname, given, u"x");
        add(u"folded", {keys.surname, keys.other});
        add(u"other case", {cases.surname, cases.other});
        const GivenNameParts parts = Match_SplitGivenNames(*words, given);
        add(u"parts", {parts.titles, parts.first, parts.middle, parts.suffix});
        const NameWordLists lists = Match_MakeNameWordLists(*words, surname, given, u"");
        add(u"words", {lists.surnames, lists.first_names, lists.other_names});
        // These are changed in place, so they start as copies and the original name stays whole
        // for the lines that use it.
        std::u16string moved_given = given, moved_surname = surname, cut = given;
        Match_MoveParticles(moved_given, moved_surname);
        // Must come before the line is written, which shows both what is left in cut and what was
        // taken from it.
        const std::u16string endings = Match_CutBracketedEndings(cut);
        add(u"moved", {moved_given, moved_surname, cut, endings, Match_MarkStrayHyphens(surname),
                       Match_MarkStrayHyphens(given)});
    }
    ExpectAsKept("name_keys", ToUtf8(all));
}

}  // namespace
