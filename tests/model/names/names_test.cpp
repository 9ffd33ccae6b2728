/*
 * Checks names from the typed text to the finished wording. Name_SetText splits what was typed
 * into given names, middle names, surname and suffix, and the formatting, comparing and storing
 * tested here work on the NameValue it returns. Couples are worded from two such values, with one
 * shared surname or two. Further tests cover words that are no given names, surnames a child may
 * get from its parents, damaged stored names and the steps from one style to the next. None of
 * them needs a family file.
 */
#include <gtest/gtest.h>

#include "model/names/name_format.h"
#include "model/names/surname_forms.h"
#include "platform/base/resources/texts.h"
#include "support/kept_text.h"
#include "texts/shared.h"

namespace {

// Puts a bar after every part, even an empty one, so that a word in the wrong part can't go
// unnoticed: "John Smith" gives "John||Smith||", with nothing between the bars for the middle
// name.
std::string Parts(const NameValue& name) {
    std::string parts;
    // The expected texts in the table below rely on this order.
    for (const NamePart part : {NameGiven, NameMiddle, NameSurname, NameSuffix})
        parts += ToUtf8(Name_GetPart(name, part)) + "|";
    return parts;
}

TEST(Names, PartsOfTypedNames) {
    struct Case {
        // Backslashes around words mark them as the surname, wherever they stand. An empty pair
        // says that there is no surname, so that John in "John \\\\" stays a given name, while a
        // single word without marks is taken as the surname.
        const char16_t* typed;
        const char* parts;  // given, middle, surname, suffix
    };
    // A comma puts the surname first, unless the words after it read as a suffix: "Smith, John
    // Paul" is turned round, "John Smith, Knight" isn't. Some suffixes keep their comma, as ",
    // Jr." does, but "III" loses it. Small words such as "van der" join the surname, yet a first
    // word can be a given name, as in "Van Morrison Jr." and "Della Jones". What looks like a
    // suffix is the surname if nothing else could be: "Jack MA" and "V", against "Robert Smith MD
    // PhD". A change to one rule easily upsets the rows of another.
    for (const Case& c : {Case{u"John Smith", "John||Smith||"},
                          {u"Smith", "||Smith||"},
                          {u"John Paul Smith", "John|Paul|Smith||"},
                          {u"Smith, John Paul", "John|Paul|Smith||"},
                          {u"John \\van Berg\\", "John||van Berg||"},
                          {u"\\Smith\\ John", "John||Smith||"},
                          {u"John \\\\", "John||||"},
                          {u"John Smith III", "John||Smith|III|"},
                          {u"John Smith, III", "John||Smith|III|"},
                          {u"Smith III, John", "John||Smith|III|"},
                          {u"John Smith, Jr.", "John||Smith|, Jr.|"},
                          {u"Smith, John, Jr.", "John||Smith|, Jr.|"},
                          {u",John Paul", "John|Paul|||"},
                          {u"Johannes van der Berg", "Johannes||van der Berg||"},
                          {u"van der Berg, Johannes Maria", "Johannes|Maria|van der Berg||"},
                          {u"Pierre de la Fontaine", "Pierre||de la Fontaine||"},
                          {u"Pierre la Fontaine", "Pierre||la Fontaine||"},
                          {u"李 小龙", "李||小龙||"},
                          {u"", "||||"},
                          {u" , ", "||||"},
                          {u"V", "||V||"},
                          {u"Jinping Xi", "Jinping||Xi||"},
                          {u"Nguyen Vi", "Nguyen||Vi||"},
                          {u"Della Jones", "Della||Jones||"},
                          {u"Van Morrison Jr.", "Van||Morrison|Jr.|"},
                          {u"Van Buren, Martin", "Martin||Van Buren||"},
                          {u"Martin Van Buren", "Martin||Van Buren||"},
                          {u"van Gogh", "||van Gogh||"},
                          {u"Ben Johnson", "Ben||Johnson||"},
                          {u"Mary Ann O'Neil Jr.", "Mary|Ann|O'Neil|Jr.|"},
                          {u"Smith, John sr", "John||Smith|sr|"},
                          {u"John Smith iii", "John||Smith|iii|"},
                          {u"Ewing, John J.R.", "John|J.R.|Ewing||"},
                          {u"García López, María", "María||García López||"},
                          {u"Lloyd George, David", "David||Lloyd George||"},
                          {u"Ole Hansen, Bergen", "Ole||Hansen|, Bergen|"},
                          {u"Alonso Vega, Camilo", "Camilo||Alonso Vega||"},
                          {u"ole Ntimama, !Kaha", "!Kaha||ole Ntimama||"},
                          {u"Máire Ní Bhriain", "Máire||Ní Bhriain||"},
                          {u"Robert Smith MD PhD", "Robert||Smith|MD PhD|"},
                          {u"Johann Strauss d. Ä.", "Johann||Strauss|d. Ä.|"},
                          {u"Jack MA", "Jack||MA||"},
                          {u"Léon MBA", "Léon||MBA||"},
                          {u"Amartya Sen", "Amartya||Sen||"},
                          {u"Van Do, Thi", "Thi||Van Do||"},
                          {u"Lacerda Neto, Carlos", "Carlos||Lacerda Neto||"},
                          {u"Carlos Lacerda, Neto", "Carlos||Lacerda|, Neto|"},
                          {u"Smith Jr., John", "John||Smith|Jr.|"},
                          {u"Smith, Jr., John", "John||Smith|Jr.|"},
                          {u"John Smith Jr., M.D.", "John||Smith|Jr., M.D.|"},
                          {u"John Smith, Master of Arts", "John||Smith|, Master of Arts|"},
                          {u"John Smith, Knight", "John||Smith|, Knight|"},
                          {u"Olga Berg, of York", "Olga||Berg|, of York|"}})
        EXPECT_EQ(Parts(Name_SetText(c.typed)), c.parts) << ToUtf8(c.typed);

    // Too long a text is cut to NameMaxLength, and what is left must come back from its stored
    // form unchanged, parts included.
    const NameValue longest = Name_SetText(std::u16string(200, u'x') + u" Smith");
    EXPECT_EQ(longest.text.size(), NameMaxLength);
    EXPECT_EQ(Name_FromStored(Name_ToStored(longest)), longest);
    // The last character takes two UTF-16 units, 49 in all. The cut drops both of them, since one
    // alone would be no valid text.
    EXPECT_EQ(Name_SetText(std::u16string(47, u'x') + u"𠮷").text.size(), 47u) << "no half a letter";
}

TEST(Names, Styles) {
    // The surname has two words and the suffix a comma, so each style below shows what it does
    // with both.
    const NameValue name = Name_SetText(u"John Paul \\van Berg\\, Jr.");
    const auto shown = [&](int style) { return ToUtf8(Name_Format(name, style)); };
    EXPECT_EQ(shown(NameFull), "John Paul van Berg, Jr.");
    EXPECT_EQ(shown(NameInitials), "J. P. van Berg, Jr.");
    // The E and its accent are two code points here. The initial has to keep the accent, or
    // another letter would be left.
    EXPECT_EQ(Name_Format(Name_SetText(u"E\u0301mile Zola"), 5), u"E\u0301. Zola");
    // A suffix typed among the given names isn't shortened to an initial: "Sr." stays whole here,
    // and "jr" in the next check.
    EXPECT_EQ(Name_Format(Name_SetText(u"Robert Sr. \\Smith\\"), 2), u"Robert Sr. Smith");
    EXPECT_EQ(Name_Format(Name_SetText(u"Robert Lee jr \\Smith\\"), NameInitials), u"R. L. jr Smith");
    EXPECT_EQ(shown(NameUpperFull), "John Paul VAN BERG, Jr.");
    EXPECT_EQ(shown(NameSurnameFirst), "van Berg, John Paul, Jr.");
    EXPECT_EQ(shown(NamePossessive), "John's");
    // The slashes keep the bounds of the surname visible, so that "van" isn't taken for a middle
    // name.
    EXPECT_EQ(shown(NameExchange), "John Paul /van Berg/, Jr.");
    EXPECT_EQ(shown(19), "van Berg, J., Jr.");
    EXPECT_EQ(Name_Format(Name_SetText(u",John Paul"), 19), u"John") << "an initial alone says too little";
    // The typed style gives the text back with its backslashes. Name_GetSurname keeps them too, so
    // an empty pair still tells that there is no surname.
    EXPECT_EQ(shown(NameTyped), ToUtf8(name.text));
    EXPECT_EQ(Name_GetSurname(name), u"\\van Berg\\");
    EXPECT_EQ(Name_GetSurname(Name_SetText(u"John \\\\")), u"\\\\");

    EXPECT_EQ(Name_Format(Name_SetText(u"John Jones III, Jr."), NameFull), u"John Jones III, Jr.");

    NameFormat narrow;
    // The full name has 15 characters. Without the middle name it has exactly 10, which still
    // fits.
    narrow.max_length = 10;
    EXPECT_EQ(Name_Format(Name_SetText(u"John Paul Smith"), narrow), u"John Smith");
    // No shorter form fits into 3 characters, so the surname alone is left and cut off.
    narrow.max_length = 3;
    EXPECT_EQ(Name_Format(Name_SetText(u"John Paul Smith"), narrow), u"Smi");
    // The members are given by position: style, title, nickname, greatest length, and whether a
    // missing name is put into words.
    narrow = {29, {}, {}, 10, false};
    EXPECT_EQ(Name_Format(Name_SetText(u"John Paul Smith"), narrow), u"John Smith");
    // With given names only there is no surname to fall back on, so John shrinks to his initial,
    // which just fills the 2 characters.
    narrow = {NameGivenOnly, {}, {}, 2, false};
    EXPECT_EQ(Name_Format(Name_SetText(u"John Paul Smith"), narrow), u"J.");
    // The flag at the end is true here, so an empty name gives the text from the resources instead
    // of nothing.
    EXPECT_EQ(Name_Format({}, NameFormat{NameFull, {}, {}, 50, true}), String_Load(Text::NoName));
}

TEST(Names, Couples) {
    // The third has a surname but no given name, which is a gap of another kind than an empty
    // name.
    const NameValue john = Name_SetText(u"John Smith"), mary = Name_SetText(u"Mary Ann Brown"),
                    lone = Name_SetText(u"Smith");
    // The false before wife_first leaves out a partner without a name. The checks that need the
    // words for a missing name call Name_FormatCouple themselves.
    const auto couple = [&](const NameValue& he, const NameValue& she, int style, bool combine,
                            bool wife_first = false) {
        return ToUtf8(Name_FormatCouple({he, {}, {}}, {she, {}, {}}, style, combine, false, wife_first));
    };
    EXPECT_EQ(couple(john, mary, NameFirstAndLast, false), "John Smith and Mary Brown");
    // Combined, the couple share his surname, and it is written once, after the second given name.
    EXPECT_EQ(couple(john, mary, NameFirstAndLast, true), "John and Mary Smith");
    // In the full style her own surname takes the place of her middle name, so Ann gives way to
    // Brown. The style for given names, below, keeps Ann.
    EXPECT_EQ(couple(john, mary, NameFull, true), "John and Mary Brown Smith");
    EXPECT_EQ(couple(john, mary, NameFirstAndLast, true, true), "Mary and John Smith");
    EXPECT_EQ(couple(john, mary, NameGivenNames, true), "John and Mary Ann");
    // He has no given name to list, but his surname still goes to her.
    EXPECT_EQ(couple(lone, mary, NameFirstAndLast, true), "Mary Smith");
    EXPECT_EQ(couple(john, {}, NameFull, false), "John Smith");
    // The fifth argument is true: a partner of whom nothing is known is named as such. In the next
    // check it adds nothing, because the husband does have a surname.
    EXPECT_EQ(Name_FormatCouple({john, {}, {}}, {NameValue(), {}, {}}, NameFull, true, true, false),
              u"John Smith and (no name)");
    EXPECT_EQ(Name_FormatCouple({lone, {}, {}}, {mary, {}, {}}, NameFirstAndLast, true, true, false),
              u"Mary Smith");
}

// As a user meets them: a man, his wife in the three ways to bear his name, and the couple.
TEST(Names, EveryStyle) {
    // His name has a suffix and a surname of two words, hers a middle name, so that the styles
    // differ in as many places as possible.
    const NameValue john = Name_SetText(u"John Paul \\van Berg\\, Jr."), mary = Name_SetText(u"Mary Ann Lee");
    std::u16string all;
    // The numbers have gaps. A style that isn't listed here isn't covered by the text below.
    for (const int style : {1,  2,  3,  4,  5,  6,  7,  9,  14, 15, 16, 17, 18, 19,
                            20, 21, 23, 28, 29, 30, 31, 32, 33, 62, 63, 64, 65, 66}) {
        all += u'\n' + ToUtf16(std::to_string(style)) + u": " +
               Name_Format(john, {.style = style, .title = u"Dr.", .nickname = u"\"Jo\""});
        // The settings give three columns: her own surname as a middle name before his (Mary Lee
        // van Berg), her middle name before his surname (Mary Ann van Berg), and her own name
        // (Mary Ann Lee). Styles without middle names make the first two alike.
        for (const int setting : {WifeWithSurname, WifeWithMiddleNames, WifeKeepsName})
            all += u" | " + Name_FormatWithSpouse(john, mary, {.style = style}, setting);
        // The last two columns are the couple, he first and then she. The suffix stays with him in
        // either order, while a shared surname goes to whoever stands last, or to the front in the
        // styles that begin with it.
        for (const bool wife_first : {false, true})
            all += u" | " +
                   Name_FormatCouple({john, u"Dr.", {}}, {mary, u"Ms.", {}}, style, true, false, wife_first);
    }
    // One line for each style, with six columns. A style can word a couple otherwise than one
    // person: 6 shows the surname alone for Mary but given names for the couple, and 16 to 19 all
    // give the couple the same first names.
    EXPECT_EQ(ToUtf8(all), R"(
1: Dr. John Paul "Jo" van Berg, Jr. | Mary Lee van Berg | Mary Ann van Berg | Mary Ann Lee | Dr. John Paul, Jr. and Ms. Mary Lee van Berg | Ms. Mary Lee and Dr. John Paul van Berg, Jr.
2: Dr. John P. "Jo" van Berg, Jr. | Mary L. van Berg | Mary A. van Berg | Mary A. Lee | Dr. John P., Jr. and Ms. Mary L. van Berg | Ms. Mary L. and Dr. John P. van Berg, Jr.
3: Dr. John "Jo" van Berg, Jr. | Mary van Berg | Mary van Berg | Mary Lee | Dr. John, Jr. and Ms. Mary van Berg | Ms. Mary and Dr. John van Berg, Jr.
4: Dr. J. P. "Jo" van Berg, Jr. | M. L. van Berg | M. A. van Berg | M. A. Lee | Dr. J. P., Jr. and Ms. M. L. van Berg | Ms. M. L. and Dr. J. P. van Berg, Jr.
5: Dr. J. "Jo" van Berg, Jr. | M. van Berg | M. van Berg | M. Lee | Dr. J., Jr. and Ms. M. van Berg | Ms. M. and Dr. J. van Berg, Jr.
6: Dr. "Jo" van Berg, Jr. | van Berg | van Berg | Lee | Dr. John, Jr. and Ms. Mary van Berg | Ms. Mary and Dr. John van Berg, Jr.
7: Dr. "Jo" van Berg | van Berg | van Berg | Lee | Dr. van Berg | Ms. van Berg
9: Dr. John P. "Jo" VAN BERG, Jr. | Mary L. VAN BERG | Mary A. VAN BERG | Mary A. LEE | Dr. John P., Jr. and Ms. Mary L. VAN BERG | Ms. Mary L. and Dr. John P. VAN BERG, Jr.
14: Dr. "Jo" VAN BERG | VAN BERG | VAN BERG | LEE | Dr. VAN BERG | Ms. VAN BERG
15: van Berg, Dr. John Paul "Jo", Jr. | van Berg, Mary Lee | van Berg, Mary Ann | Lee, Mary Ann | van Berg, Dr. John Paul, Jr. and Ms. Mary Lee | van Berg, Ms. Mary Lee and Dr. John Paul, Jr.
16: van Berg, Dr. John P. "Jo", Jr. | van Berg, Mary L. | van Berg, Mary A. | Lee, Mary A. | van Berg, Dr. John, Jr. and Ms. Mary | van Berg, Ms. Mary and Dr. John, Jr.
17: van Berg, Dr. John "Jo", Jr. | van Berg, Mary | van Berg, Mary | Lee, Mary | van Berg, Dr. John, Jr. and Ms. Mary | van Berg, Ms. Mary and Dr. John, Jr.
18: van Berg, Dr. J. P. "Jo", Jr. | van Berg, M. L. | van Berg, M. A. | Lee, M. A. | van Berg, Dr. John, Jr. and Ms. Mary | van Berg, Ms. Mary and Dr. John, Jr.
19: van Berg, Dr. J. "Jo", Jr. | van Berg, M. | van Berg, M. | Lee, M. | van Berg, Dr. John, Jr. and Ms. Mary | van Berg, Ms. Mary and Dr. John, Jr.
20: "Jo" van Berg, Dr., Jr. | van Berg | van Berg | Lee | van Berg, Dr. John, Jr. and Ms. Mary | van Berg, Ms. Mary and Dr. John, Jr.
21: Dr. "Jo" van Berg | van Berg | van Berg | Lee | van Berg, Dr. John, Jr. and Ms. Mary | van Berg, Ms. Mary and Dr. John, Jr.
23: VAN BERG, Dr. John P. "Jo", Jr. | VAN BERG, Mary L. | VAN BERG, Mary A. | LEE, Mary A. | VAN BERG, Dr. John, Jr. and Ms. Mary | VAN BERG, Ms. Mary and Dr. John, Jr.
28: Dr. "Jo" VAN BERG | VAN BERG | VAN BERG | LEE | VAN BERG, Dr. John, Jr. and Ms. Mary | VAN BERG, Ms. Mary and Dr. John, Jr.
29: Dr. John Paul "Jo" van Berg | Mary Lee van Berg | Mary Ann van Berg | Mary Ann Lee | Dr. John, Jr. and Ms. Mary van Berg | Ms. Mary and Dr. John van Berg, Jr.
30: Dr. John P. "Jo" van Berg | Mary L. van Berg | Mary A. van Berg | Mary A. Lee | Dr. John, Jr. and Ms. Mary van Berg | Ms. Mary and Dr. John van Berg, Jr.
31: Dr. John "Jo" van Berg | Mary van Berg | Mary van Berg | Mary Lee | Dr. John and Ms. Mary van Berg | Ms. Mary and Dr. John van Berg
32: Dr. John "Jo" | Mary | Mary | Mary | Dr. John and Ms. Mary | Ms. Mary and Dr. John
33: Dr. John "Jo"'s | Mary | Mary | Mary's | Dr. John and Ms. Mary | Ms. Mary and Dr. John
62: Dr. John Paul "Jo" | Mary Lee | Mary Ann | Mary Ann | Dr. John Paul and Ms. Mary Ann | Ms. Mary Ann and Dr. John Paul
63: Dr. John P. "Jo" | Mary L. | Mary A. | Mary A. | Dr. John P. and Ms. Mary A. | Ms. Mary A. and Dr. John P.
64: Dr. J. P. "Jo" | M. L. | M. A. | M. A. | Dr. J. P. and Ms. M. A. | Ms. M. A. and Dr. J. P.
65: Dr. J. "Jo" | M. | M. | M. | Dr. J. and Ms. M. | Ms. M. and Dr. J.
66: Dr. John Paul "Jo", Jr. | Mary Lee | Mary Ann | Mary Ann | Dr. John Paul, Jr. and Ms. Mary Ann | Ms. Mary Ann and Dr. John Paul, Jr.)");
}

// Of whom one part or all of one name isn't known.
TEST(Names, CouplesWithGaps) {
    // In the typed names an empty text is a name of which nothing is known, a pair of backslashes
    // a missing surname, and a single word a missing given name.
    const std::pair<const char16_t*, const char16_t*> couples[] = {
        {u"John Smith", u""},          {u"John Smith", u"Mary \\\\"},
        {u"John Smith", u"Brown"},     {u"", u"Mary Brown"},
        {u"John \\\\", u"Mary Brown"}, {u"Smith", u"Mary Brown"},
        {u"Smith", u"Brown"},          {u"", u""}};
    std::u16string all;
    for (const auto& [he, she] : couples) {
        // The names as typed head each block, so a difference can be traced to its couple.
        all += u"\n" + std::u16string(he) + u" + " + she;
        // Six styles in two orders make twelve wordings for each couple. He first starts a new
        // line, and she first follows on it after a slash.
        for (const int style : {1, 3, 7, 15, 31, 32})
            for (const bool wife_first : {false, true})
                all += (wife_first ? u" / " : u"\n  ") + Name_FormatCouple({Name_SetText(he), u"Mr.", {}},
                                                                           {Name_SetText(she), u"Mrs.", {}},
                                                                           style, true, true, wife_first);
    }
    // All the wordings go to ExpectAsKept as one text under this name, so a changed rule shows its
    // effect on every couple together.
    ExpectAsKept("couples", ToUtf8(all));
}

TEST(Names, ExactlyAlikeOnlyWithTheSameCapitals) {
    const NameValue john = Name_SetText(u"John Smith");
    // Name_Compare overlooks capitals, Name_CompareExact doesn't. Both work on the parts, so
    // "Smith, John" is exactly the same name as "John Smith", although it was typed in another
    // order.
    EXPECT_EQ(Name_Compare(john, Name_SetText(u"John SMITH")), 0);
    EXPECT_NE(Name_CompareExact(john, Name_SetText(u"John SMITH")), 0);
    EXPECT_EQ(Name_CompareExact(john, Name_SetText(u"Smith, John")), 0);
    // Name_CapsStyle turns a style into its counterpart with the surname in capitals. A style that
    // has them already comes back as it is, so calling it twice does no harm.
    EXPECT_EQ(Name_Format(john, Name_CapsStyle(NameSurnameFirst)), u"SMITH, John");
    EXPECT_EQ(Name_CapsStyle(NameUpperFull), NameUpperFull);
}

// The program asks about what somebody wrote in place of a name that nobody knows.
TEST(Names, WordsThatAreNoGivenNames) {
    // False means that the text is no given name. Capitals and a full stop make no difference, as
    // "UNNAMED." shows. "Sonja" passes although it begins with "son", and "Mary Baby" passes
    // because a real name comes first. An empty text counts as true: nothing was written, so there
    // is nothing to ask about.
    for (const auto& [typed, is_name] : {std::pair(u"Mary", true),
                                         {u"infant", false},
                                         {u"Mrs. Jones", false},
                                         {u"Baby boy", false},
                                         {u"UNNAMED.", false},
                                         {u"Sonja", true},
                                         {u"Mary Baby", true},
                                         {u"", true}})
        EXPECT_EQ(Name_CheckGivenWords(typed), is_name) << ToUtf8(typed);
}

TEST(Names, WhatAChildMayBeCalled) {
    // Each row has a surname that must be accepted and one that must be refused for the same
    // parents, so a check that takes everything or nothing fails.
    const struct {
        const char16_t *father, *mother, *yes, *no;
    } cases[] = {{u"Jan Kowalski", u"Ida Howard", u"Kowalska", u"Janusz"},
                 {u"Hans Berg", u"Ane Holm", u"Hansdatter", u"Jensen"},
                 {u"Ole Hansen", u"Ane Holm", u"Olsen", u"Holm"},
                 {u"Olof Persson", u"Karin Ek", u"Olsson", u"Persdotter"},
                 {u"Peder Nielsen", u"Ane Holm", u"Pederdatter", u"Nielsdatter"},
                 {u"Erik Holm", u"Karin Ek", u"Ersson", u"Jonsson"},
                 {u"Árni Jónsson", u"Eva Karlsdóttir", u"Árnadóttir", u"Bjarnadóttir"},
                 {u"Páll Jónsson", u"Eva Karlsdóttir", u"Pálsson", u"Pálmason"},
                 {u"William Hill", u"Ann Wood", u"Williamson", u"Wilson"},
                 {u"Juan Cano Pérez", u"Ana Medina Gil", u"Cano Medina", u"Medina"},
                 {u"Jan van Dijk", u"Ida van Beek", u"van Dijk", u"van Beek"}};
    // The rows cover several customs: another ending for a daughter (Kowalska), a name made from
    // the father's given name (Olsen from Ole, but not Nielsdatter from Peder Nielsen), and the
    // first surnames of both parents (Cano Medina, but not Medina alone).
    for (const auto& [father, mother, yes, no] : cases) {
        // The parents' names are split first, because some surnames come from the father's given
        // name and others from a surname. The child's is passed as plain text.
        const NameValue his = Name_SetText(father), hers = Name_SetText(mother);
        EXPECT_TRUE(Surname_IsOfChild(yes, his, hers)) << ToUtf8(yes);
        EXPECT_FALSE(Surname_IsOfChild(no, his, hers)) << ToUtf8(no);
    }
}

TEST(Names, ADamagedOneIsReadAsFarAsItGoes) {
    StoredName stored;
    stored.fill(0xFF);  // every part at 63, and a text without an end
    const NameValue name = Name_FromStored(stored);
    // The text stops at the greatest length although no end is stored. The parts point to no words
    // in it, so the formatted name is empty instead of holding stray characters.
    EXPECT_EQ(name.text.size(), NameMaxLength);
    EXPECT_EQ(Name_Format(name, NameFull), u"");
}

TEST(Names, StepsKeepToTheirKind) {
    // Starts as true, so that the check after the first step proves that the call sets it to
    // false.
    bool at_end = true;
    EXPECT_EQ(Name_StepStyle(1, 1, false, &at_end), 2);
    EXPECT_FALSE(at_end);
    // Style 7, the surname alone, has no next style of its kind. The step stays where it is and
    // reports the end.
    EXPECT_EQ(Name_StepStyle(7, 1, false, &at_end), 7);
    EXPECT_TRUE(at_end);
    // Two steps from 62 lead to 32, a lower number: the styles for given names follow their own
    // order. The pointer may be left out.
    EXPECT_EQ(Name_StepStyle(62, 2, false), 32);
}

}  // namespace
