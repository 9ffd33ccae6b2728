/*
 * Removes typed titles, captions and book texts that name somebody who is hidden. The collector
 * adds each text to an index of words, together with a function that removes or replaces it;
 * titles that belong to a hidden person go at once. Then everybody's names are made known to the
 * index, after that the hidden are looked for, and last the texts that were hit are dropped. This
 * order matters, because whether a given name alone gives somebody away depends on all who bear
 * it. Apart from that, paths of map files are cleared from the styles.
 */
#include "search/tools/typed_texts.h"

#include <algorithm>
#include <functional>
#include <unordered_map>

#include "model/facts/facts.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "model/sources/notes.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "richtext/rtf/rtf_reader.h"
#include "storage/books/book_care.h"
#include "storage/books/books.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style_store.h"
#include "storage/styles/view_type.h"
#include "texts/shared.h"

namespace {

constexpr StyleKey kTypedKeys[] = {Opt::Title,      Opt::FamilyTitle,     Opt::Footnote,
                                   Opt::CustomText, Opt::PictureCategory, Opt::ScrapCategory};

// "Livias", "Adama": endings that a name may take, in lower case. Of a short given name they make another
// word.
constexpr std::u16string_view kEndings[] = {u"s", u"es", u"ens", u"a", u"u", u"em", u"om", u"ovi", u"owi"};
// Letters that must remain before the ending. "Livias" leaves five and belongs to "Livia"; "Evas"
// would leave three and isn't tied to "Eva".
constexpr std::size_t kLeastInflected = 4;

// Has no least length, unlike the stems of given names: it is asked only about words close to a
// given name that was found.
bool IsFormOf(std::u16string_view word, std::u16string_view name) {
    return word == name || (word.starts_with(name) && std::ranges::count(kEndings, word.substr(name.size())));
}

// In lower case, or as they are written. Scripts without blanks have a word for each character.
std::vector<std::u16string> WordsOf(std::u16string_view text, int letters = CharLower) {
    constexpr char16_t first_without_blanks = 0x2E80;
    std::vector<std::u16string> words;
    bool goes_on = false;
    for (const char16_t c : letters ? String_Convert(text, letters) : std::u16string(text)) {
        const bool is_letter = Char_Type(c) & CharIsLetter;
        // A character from `first_without_blanks` on begins a word and also ends it, so Latin
        // letters right behind it begin a new one.
        if (is_letter && (!goes_on || c >= first_without_blanks)) words.emplace_back();
        if (is_letter) words.back() += c;
        goes_on = is_letter && c < first_without_blanks;
    }
    return words;
}

// All texts by their words, so that everybody is looked up in them and not they in everybody.
class TypedTexts {
  public:
    // `drop` is called in the order of adding. A given name alone is enough, if only the hidden bear it. In a
    // long text, which has all sorts of words, it must look like a name.
    void Add(std::u16string_view text, bool is_short, std::function<void()> drop) {
        texts_.push_back({WordsOf(text), std::move(drop)});
        // `typed` is read with the indexes of `words`, so lower case mustn't change where words
        // begin. `words` is a reference into `texts_` and holds only until the next text is added.
        const std::vector<std::u16string>&words = texts_.back().words, typed = WordsOf(text, 0);
        for (std::size_t at = 0; at < words.size(); ++at) {
            // In a long text "Rose" can be a name by itself, "rose" can't. A word of one letter
            // can't either, and counts only near a surname.
            const bool is_name = is_short || (typed[at].size() > 1 && Char_Type(typed[at][0]) & CharIsUpper);
            Word& word = words_[words[at]];
            // Empty places tell that the word is new as a word, though it may have an entry
            // already as the stem of another. Without the test a repeated word would be hung under
            // its stems again and again.
            if (word.places.empty()) AddStems(words[at], word);
            word.places.push_back({texts_.size() - 1, at, is_name});
        }
    }
    bool IsEmpty() const { return texts_.empty(); }

    // Of everybody, before the hidden are looked for.
    void Know(std::u16string_view given_names, std::u16string_view surnames, bool is_hidden) {
        for (const std::u16string& surname : WordsOf(surnames))
            if (const auto found = words_.find(surname); found != words_.end()) {
                found->second.surname = surname.size();
                // An inflected word may belong to several surnames, and the longest wins. With the
                // surname Hansen, "hansens" gets 6.
                for (Word* inflected : found->second.inflected)
                    inflected->surname = std::max(inflected->surname, surname.size());
            }
        if (is_hidden) return;
        for (const std::u16string& given : WordsOf(given_names))
            if (const auto found = words_.find(given); found != words_.end()) found->second.is_shown = true;
    }

    // Needs Know for everybody before, or a name that a shown person bears too would still count
    // as belonging to the hidden alone.
    void LookFor(std::u16string_view given_names, std::u16string_view surnames) {
        std::vector<std::u16string> wanted;
        for (const std::u16string& given : WordsOf(given_names)) {
            const auto found = words_.find(given);
            if (found == words_.end()) continue;
            if (wanted.empty()) wanted = WordsOf(surnames);
            // A given name by itself is enough if nobody shown bears it and the place looks like a
            // name. Otherwise one of the surnames must stand near. Once a text is hit, it stays
            // so.
            const auto look_at = [&](const Word& word) {
                for (const auto& [text, at, is_name] : word.places)
                    texts_[text].names_hidden = texts_[text].names_hidden ||
                                                (is_name && !found->second.is_shown) ||
                                                IsNear(texts_[text], at, wanted);
            };
            look_at(found->second);
            // "hansens" is also a form of "hans", but its surname length of 6 is more than the 4
            // letters of "hans", so it is left out. A form that is itself the name of somebody
            // shown is left out as well.
            for (const Word* inflected : found->second.inflected)
                if (!inflected->is_shown && inflected->surname <= given.size()) look_at(*inflected);
        }
    }

    // Runs once, after all lookups. A text that names several hidden people is still dropped only
    // once.
    void Drop() {
        for (const ShownText& text : texts_)
            if (text.names_hidden) text.drop();
    }

  private:
    struct ShownText {
        std::vector<std::u16string> words;
        std::function<void()> drop;
        bool names_hidden = false;
    };
    struct Place {
        // Indexes and not pointers, since `texts_` moves its elements as it grows.
        std::size_t text, word;
        bool is_name;
    };
    struct Word {
        std::vector<Place> places;
        std::vector<Word*> inflected;  // words that are this one with an ending
        bool is_shown = false;         // what somebody is called who isn't hidden
        // How long the surname is that this is, with an ending or without: "Hansens" is Hansen's, not Hans's.
        std::size_t surname = 0;
    };

    // A word can hang under several stems: "bergens" under "bergen" and "berg". A stem gets an
    // entry even if no text has it as a word, so that looking up the plain name leads to its
    // forms.
    void AddStems(std::u16string_view text, Word& word) {
        for (const std::u16string_view ending : kEndings)
            if (text.ends_with(ending) && text.size() >= kLeastInflected + ending.size())
                words_[std::u16string(text.substr(0, text.size() - ending.size()))].inflected.push_back(
                    &word);
    }

    // "Anna Marie and Per Berg", "Berg, Anna", "Anna Bergs Geburtstag"
    static bool IsNear(const ShownText& text, std::size_t at, const std::vector<std::u16string>& surnames) {
        constexpr std::size_t words_between = 4;
        // Up to four words may lie between. For a name at 10 the words 5 to 15 are looked at; for
        // one at 2 the start is 0, as the inner minimum keeps the subtraction from going below it.
        const std::size_t end = std::min(text.words.size(), at + words_between + 2);
        for (std::size_t i = at - std::min(at, words_between + 1); i < end; ++i)
            if (i != at && std::ranges::any_of(surnames, [&](std::u16string_view surname) {
                    return IsFormOf(text.words[i], surname);
                }))
                return true;
        return false;
    }

    std::vector<ShownText> texts_;
    std::unordered_map<std::u16string, Word> words_;  // which stay in their places
};

class Collector {
  public:
    Collector(FamilyFile& file, const MarkSet& hidden, TypedTexts& texts)
        : file_(file), hidden_(hidden), texts_(texts) {}

    void Collect() {
        for (const RecordNo style : Book_ListStyles(file_)) AddStyle(style);
        for (std::size_t i = 0, count = Book_Count(file_); i < count; ++i) AddBook(Book_GetAt(file_, i));
        for (RecordNo n = 1; n < Aux_GetCount(file_); ++n)
            if (Attch_IsAttch(file_, n) && Attch_GetFlag(file_, n, ATTCH_STYLE_OWNER))
                for (const FIELDCODE field : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
                    if (const std::u16string text = Attch_GetText(file_, n, field); !text.empty())
                        texts_.Add(text, true, [=, this] { Attch_SetText(file_, n, field, {}); });
    }

  private:
    // A title was typed for the one who was shown then, whether it names him or not.
    bool IsOfHidden(RecordNo style, StyleKey key) const {
        // Only the two kinds of title are tied to a person. For other keys `family` is 0, and the
        // words of the text decide.
        if (key == Opt::Title) return hidden_.Has(Style_GetValue(file_, style, Opt::TitleIndividual));
        const RecordNo family = key == Opt::FamilyTitle ? Style_GetValue(file_, style, Opt::TitleFamily) : 0;
        return family &&
               (hidden_.Has(Rec_GetHusband(file_, family)) || hidden_.Has(Rec_GetWife(file_, family)));
    }

    void AddStyle(RecordNo style) {
        const StyleTable* table = Style_Load(file_, style);
        if (!table) return;
        // A copy, because `drop` may change the style while the loop is still running.
        for (const StyleEntry& entry : std::vector(table->Entries())) {
            if (!entry.value || !std::ranges::count(kTypedKeys, Style_Property(entry.key))) continue;
            const auto drop = [this, style, entry] {
                Style_SetString(file_, style, entry.key, {}, entry.qualifier);
            };
            // Removed now and not added, so this holds even if the words would name nobody.
            if (IsOfHidden(style, entry.key))
                drop();
            else
                texts_.Add(Style_GetString(file_, style, entry.key, entry.qualifier), true, drop);
        }
    }

    void AddBook(RecordNo book) {
        if (book != Book_GetSavedViews(file_))
            texts_.Add(Book_GetTitle(file_, book), true,
                       [=, this] { Book_SetTitle(file_, book, String_Load(Text::PrivateText)); });
        // The title is added before the text, and so is dropped before it. The other way round,
        // the title would be set for an item that is already deleted.
        for (const BookItem& item : Book_GetItems(file_, book)) {
            texts_.Add(Book_GetItemTitle(file_, item), true,
                       [=, this] { Book_SetItemTitle(file_, item, StandardTitle(item)); });
            if (Book_GetItemNote(file_, item))
                texts_.Add(TextOf(item), false, [=, this] { Book_DeleteItem(file_, item); });
        }
    }

    // Called only when a title is dropped. An item with a view gets a title made from the view and
    // its person, and a text, which has neither, the general word.
    std::u16string StandardTitle(const BookItem& item) const {
        const BookItemKind kind = Book_GetItemKind(file_, item);
        if (BookKind_IsText(kind)) return String_Load(Text::PrivateText);
        const std::u16string name = String_Load(ViewType_Name(BookKind_GetViewKind(kind)));
        const RecordNo shown = Book_GetItemPerson(file_, item).individual;
        return shown
                   ? Text_Format(String_Load(Text::ViewOfPerson), {name, Rec_IndName(file_, shown, NameFull)})
                   : name;
    }

    // The title page names the book's author, who may well be living.
    std::u16string TextOf(const BookItem& item) const {
        const FILEID id = Attch_GetObj(file_, Book_GetItemNote(file_, item));
        const RichTextDoc doc = id ? Rtf_ReadStored(Note_ReadText(file_, id)) : RichTextDoc();
        std::u16string text;
        // The line break keeps the last word of a paragraph apart from the first of the next.
        for (const RichParagraph& paragraph : doc.paragraphs) text += paragraph.text + u"\n";
        const std::u16string author = Book_GetAuthor(file_, item.book);
        const std::size_t at = author.empty() ? text.npos : text.find(author);
        // Only the first mention goes. If the author is named again further on, that counts like
        // any other name.
        return at == text.npos ? text : text.erase(at, author.size());
    }

    FamilyFile& file_;
    const MarkSet& hidden_;
    TypedTexts& texts_;
};

// A wife is known by her husband's surname as well.
std::u16string SurnamesOfPartners(const FamilyFile& file, RecordNo individual) {
    // Each surname has a blank in front, so the result can be put straight behind the individual's
    // own: "Berg" and " Hansen" stay two words.
    std::u16string surnames;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual))
        if (const RecordNo partner = Rec_GetSpouse(file, individual, marriage))
            surnames += std::u16string(u" ").append(Name_GetPart(Ind_GetName(file, partner), NameSurname));
    return surnames;
}

}  // namespace

// A value with a slash is emptied; a plain file name stays.
void Privatize_DropPaths(FamilyFile& file) {
    for (const RecordNo style : Book_ListStyles(file))
        if (style && Style_GetString(file, style, Opt::MapFile).find(u'/') != std::u16string::npos)
            Style_SetString(file, style, Opt::MapFile, {});
}

void Privatize_DropTypedTexts(FamilyFile& file, const MarkSet& hidden) {
    TypedTexts texts;
    // The stored functions point to the collector, so it must live until Drop has run.
    Collector collector(file, hidden, texts);
    collector.Collect();
    // Nothing is left to look up, which saves two walks through all people. Titles tied to the
    // hidden are gone by now.
    if (texts.IsEmpty()) return;
    // Middle names are passed along with the given ones, so each of them can give somebody away.
    const auto for_each_name = [&](RecordNo n, const auto& what) {
        const auto tell = [&](const NameValue& name) {
            what(std::u16string(Name_GetPart(name, NameGiven)) + u" " +
                     std::u16string(Name_GetPart(name, NameMiddle)),
                 Name_GetPart(name, NameSurname));
        };
        // The first name is read even if no name facts are counted.
        for (int i = 0; i < std::max(1, Fact_Count(file, IndRef(n), IND_NAME)); ++i)
            tell(Ind_GetName(file, n, IND_NAME, i));
        if (Ind_HasAka(file, n)) tell(Ind_GetName(file, n, IND_AKA));
    };
    const RecordNo end = Ind_GetTableSize(file);
    // The whole file comes first here; the search in the second loop relies on what this one has
    // noted.
    for (RecordNo n = 1; n < end; ++n)
        if (Ind_IsInUse(file, n))
            for_each_name(n, [&](std::u16string_view given, std::u16string_view surname) {
                texts.Know(given, surname, hidden.Has(n));
            });
    for (RecordNo n = 1; n < end; ++n)
        if (Ind_IsInUse(file, n) && hidden.Has(n))
            for_each_name(n, [&](std::u16string_view given, std::u16string_view surname) {
                texts.LookFor(given, std::u16string(surname) + SurnamesOfPartners(file, n));
            });
    texts.Drop();
}
