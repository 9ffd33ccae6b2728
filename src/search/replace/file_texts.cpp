/*
 * Walks through the texts of a family file and offers them to a ReplaceRun: people, marriages,
 * sources, books, the journal, view titles and at last the user's address. Each text goes with its
 * length limit, a label that says where it is, and a function that writes the new text back. That
 * function answers 0, or the number of a message that says why the text was refused. A false
 * result from the run means stop, and is handed up through the loops to Replace_SearchFile, which
 * then starts no further pass.
 */
#include "search/replace/file_texts.h"

#include <algorithm>
#include <unordered_map>

#include "model/facts/fact_order.h"
#include "model/fields/field_lists.h"
#include "model/journal/journal.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "search/texts/record_texts.h"
#include "storage/books/books.h"
#include "storage/objects/attachment.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"
#include "texts/search.h"

namespace {

constexpr RecordNo ProgressStep = 128;
constexpr std::size_t ViewTitleLength = 100, ItemFootnoteLength = 254, UserTextLength = 101,
                      CaptionLength = 255;

// Where a text is. A name or title may follow.
std::u16string Place(int label, const std::u16string& name = {}) {
    return String_Load(static_cast<std::uint32_t>(label)) + name;
}

// `store` gets the new text, and answers like FileText::store.
template <class Store>
bool Search(ReplaceRun& run, const std::u16string& text, std::size_t limit, const std::u16string& label,
            Store store) {
    // A text the run doesn't want counts as done, so the walk goes on. Otherwise the result is the
    // run's own answer whether to continue.
    return !run.Wants(text) || run.Search({text, limit, label, [&](const ReplacedText& replaced) {
                                               return store(replaced.text);
                                           }});
}

// ---- people and marriages ----

int LabelOf(RecordRef record, const RecordText& place) {
    const FIELDCODE field = place.field;
    // The kind is asked before the field, and marriages before the fields of people. The later
    // tests rely on this: they see nothing but fields of a person.
    if (place.kind == RecordText::Note) return record.marriage ? Text::InMarriageNotes : Text::InNotes;
    if (place.kind == RecordText::Attachment) return Text::InScrapbook;
    if (place.kind != RecordText::Field) return Text::InCitation;
    if (record.marriage) return field == MRG_LINE_0 ? Text::OnFamilyPage : Text::InMarriageFacts;
    if (field == IND_DEATH_CAUSE || field == IND_MEDICAL) return Text::InMedical;
    if (field == IND_AKA || field == IND_TITLE) return Text::InLineage;
    if (Field_IsAddress(field)) return Text::InAddress;
    return field == IND_NAME || field == IND_LINE_0 || field == IND_LINE_1 ? Text::OnFamilyPage
                                                                           : Text::InFacts;
}

std::u16string NameOf(const FamilyFile& file, RecordRef record) {
    const auto name = [&](RecordNo n) {
        // Record 0 stands for no person, as when a marriage lacks a partner.
        return n ? Name_Format(Ind_GetName(file, n), NameFull) : std::u16string();
    };
    if (!record.marriage) return name(record.number);
    const std::u16string husband = name(Rec_GetHusband(file, record.number)),
                         wife = name(Rec_GetWife(file, record.number));
    // With one partner unknown the other name stands alone, without the words that join the two.
    return husband.empty() || wife.empty() ? husband + wife : husband + Place(Text::BetweenPartners, wife);
}

bool SearchPlace(ReplaceRun& run, RecordRef record, const RecordText& place, const std::u16string& name) {
    // The last argument tells the run whether the text is a name field. A failed Rec_StoreText
    // becomes the message about missing room, whatever kind of text it was.
    return run.Search({place.text, Rec_GetTextLimit(place), Place(LabelOf(record, place), name),
                       [&](const ReplacedText& replaced) {
                           return Rec_StoreText(run.file(), record, place, replaced.text)
                                      ? 0
                                      : Text::NoRoomForCitation;
                       },
                       place.kind == RecordText::Field && Field_GetType(place.field) == FieldType::Name});
}

class RecordPass {
  public:
    // Ranks the fact fields by their captions, once for the whole pass, as the order is the same
    // for every record.
    RecordPass(ReplaceRun& run, RecordRef searched) : run_(run), searched_(searched) {
        std::vector<FIELDCODE> fields{IND_NAME, IND_AKA, IND_TITLE, IND_DEATH_CAUSE, IND_MEDICAL};
        for (const auto& [first, last] :
             {std::pair{IND_STREET_1, IND_PHONE}, {IND_DATE_0, IND_DATE_14}, {MRG_DATE_0, MRG_DATE_2}})
            for (FIELDCODE field = first; field <= last; ++field) fields.push_back(field);
        for (const FIELDCODE field :
             Field_BuildFactList(run.file(), {.order = Caption::Report, .all = true}, fields))
            ranks_.emplace(Field_FactPart(field, FactText), ranks_.size());
    }

    bool Search(RecordRef record) const {
        FamilyFile& file = run_.file();
        std::vector<RecordText> places = Rec_ListTexts(file, record);
        // Takes out what the run doesn't want, and the note of the searched record.
        // Replace_SearchNote offers a note by itself.
        std::erase_if(places, [&](const RecordText& place) {
            return !run_.Wants(place.text) || (place.kind == RecordText::Note && record == searched_);
        });
        if (places.empty()) return true;
        // Places follow the order of captions. Those without a rank come last, and equal ones stay
        // as Rec_ListTexts gave them.
        std::ranges::stable_sort(places, {}, [&](const RecordText& place) {
            const auto rank = ranks_.find(place.field);
            return rank == ranks_.end() ? ranks_.size() : rank->second;
        });
        // Taken before anything is replaced, so the labels of one record agree even if its name
        // changes on the way.
        const std::u16string name = NameOf(file, record);
        const long long before = run_.count();
        const bool goes_on = std::ranges::all_of(
            places, [&](const RecordText& place) { return SearchPlace(run_, record, place, name); });
        // Sorted once at the end, so that the facts don't move while `places` is worked through.
        // This also happens after a stop, because earlier places may have been changed by then.
        if (run_.count() != before && Fact_HasFieldRefs(file, record)) Fact_Sort(file, record);
        return goes_on;
    }

    bool SearchAll(bool marriages) const {
        const FamilyFile& file = run_.file();
        const RecordNo end = marriages ? Aux_GetCount(file) : Ind_GetTableSize(file);
        // Starts at 1 because 0 is no record. Numbers that aren't in use, or belong to something
        // other than a marriage, are passed over.
        for (RecordNo n = 1; n < end; ++n) {
            if (n % ProgressStep == 0) WaitBox(n, end);
            if ((marriages ? Mrg_IsMrg(file, n) : Ind_IsInUse(file, n)) && !Search({n, marriages}))
                return false;
        }
        return true;
    }

  private:
    ReplaceRun& run_;
    RecordRef searched_;
    std::unordered_map<FIELDCODE, std::size_t> ranks_;  // in the order of their captions
};

// ---- all the rest ----

bool SearchSources(ReplaceRun& run) {
    // Pointers to members let one loop serve all the fields, each with its own limit.
    static constexpr struct {
        std::u16string MasterSource::*text;
        std::size_t limit;
    } fields[] = {{&MasterSource::title, 150},       {&MasterSource::author, 256},
                  {&MasterSource::publication, 256}, {&MasterSource::call_number, 256},
                  {&MasterSource::location, 256},    {&MasterSource::comments, 2000},
                  {&MasterSource::quality, 256}};
    // Listed first: a new title moves a source in the index.
    const std::vector<RecordNo> sources = Cite_ListSources(run.file());
    for (std::size_t i = 0; i < sources.size(); ++i) {
        if (i % ProgressStep == 0) WaitBox(static_cast<long long>(i), std::ssize(sources));
        // Read once and kept for all fields, so a later write includes what was replaced in the
        // earlier ones.
        MasterSource source = Cite_ReadSource(run.file(), sources[i]);
        const std::u16string label = Place(Text::InSource, source.title);
        for (const auto& field : fields) {
            const auto store = [&](const std::u16string& text) {
                // A title must keep some text, while the other fields may become empty.
                if (field.text == &MasterSource::title && String_Trim(text).empty())
                    return Text::SourceTitleEmpty;
                source.*field.text = String_Trim(text);
                // Written after each replacement, so a stop at a later field loses nothing.
                Cite_WriteSource(run.file(), sources[i], source);
                return 0;
            };
            if (!Search(run, source.*field.text, field.limit, label, store)) return false;
        }
    }
    return true;
}

bool SearchStyle(ReplaceRun& run, RecordNo style, StyleKey key, std::size_t limit,
                 const std::u16string& label) {
    // Storing in a style has no way to refuse, so the answer is 0.
    return Search(
        run, Style_GetString(run.file(), style, key), limit, label,
        [&](const std::u16string& text) { return Style_SetString(run.file(), style, key, text), 0; });
}

bool SearchPlacedPictures(ReplaceRun& run, RecordNo style, const std::u16string& label) {
    FamilyFile& file = run.file();
    const Bytes list = Style_GetBytes(file, style, Opt::PlacedPictures);
    // A head, then records of fixed size. The condition asks for a complete record, so a cut-off
    // rest at the end isn't read.
    for (std::size_t at = PlacedHeadSize; at + PlacedRecordSize <= list.size(); at += PlacedRecordSize) {
        const RecordNo picture = Load32(&list[at + PlacedSubjectAt]);
        // What is placed may be no picture: zero, numbers beyond the table and records of other
        // kinds are skipped.
        if (!picture || picture >= Aux_GetCount(file) || !Attch_IsAttch(file, picture)) continue;
        // The caption belongs to the attachment, so the style's list stays as it is. A picture
        // placed twice is read again with its new caption.
        const auto store = [&](const std::u16string& text) {
            return Attch_SetText(file, picture, ATTCH_CAPTION, String_Trim(text)), 0;
        };
        if (!Search(run, Attch_GetText(file, picture, ATTCH_CAPTION), CaptionLength, label, store))
            return false;
    }
    return true;
}

bool SearchItem(ReplaceRun& run, const BookItem& item, const std::u16string& book_label) {
    FamilyFile& file = run.file();
    const std::u16string title = Book_GetItemTitle(file, item);
    const RecordNo style = Book_GetItemStyle(file, item);
    // A saved view is an item of a special book. It is labelled with its own title, as that book's
    // title means nothing to the user.
    const bool is_view = item.book == Book_GetSavedViews(file);
    // The name of whom it shows follows the person's own, and must not change twice.
    std::u16string without_name = title;
    const RecordNo person = Book_GetItemPerson(file, item).individual;
    const std::u16string name =
        Ind_IsInUse(file, person) ? Name_Format(Ind_GetName(file, person), NameFull) : std::u16string();
    // In "Ancestors of John Smith" the name goes and "Ancestors of " remains. A search for Smith
    // then finds nothing here, and the title is left to follow the person. An empty name is found
    // at 0 and erases nothing.
    if (const std::size_t at = title.find(name); at != title.npos) without_name.erase(at, name.size());
    // The shortened title decides whether to search, but the full one is searched and stored, as
    // the name belongs to it.
    const auto search_title = [&](const auto& store) {
        return !run.Wants(without_name) ||
               Search(run, title, BookMaxTitle, is_view ? title : book_label, store);
    };
    // The first part that answers false ends the chain. The labels keep the title from before,
    // even if it has just been replaced.
    return search_title([&](const std::u16string& text) {
               return Book_SetItemTitle(file, item, is_view ? String_Trim(text) : text), 0;
           }) &&
           SearchPlacedPictures(run, style, title) &&
           SearchStyle(run, style, Opt::Title, ViewTitleLength, title) &&
           SearchStyle(run, style, Opt::Footnote, ItemFootnoteLength, title);
}

int StoreBookTitle(FamilyFile& file, RecordNo book, const std::u16string& title) {
    // Blanks alone count as empty, though the title is stored untrimmed.
    if (String_Trim(title).empty()) return Text::ReplacedBookTitleEmpty;
    // No two books may share a title; finding the book itself is no clash.
    if (const RecordNo other = Book_FindByTitle(file, title); other && other != book)
        return Text::ReplacedBookTitleTaken;
    Book_SetTitle(file, book, title);
    return 0;
}

bool SearchBook(ReplaceRun& run, RecordNo book) {
    FamilyFile& file = run.file();
    const ReplacePasses& passes = Replace_Passes();
    const std::u16string title = Book_GetTitle(file, book), label = Place(Text::InBook, title);
    // The book of saved views has no title or author to search, but its items are searched like
    // those of other books.
    const bool is_users = book != Book_GetSavedViews(file);
    if (is_users &&
        !Search(run, title, BookMaxTitle, label, std::bind_front(StoreBookTitle, std::ref(file), book)))
        return false;
    const auto store_author = [&](const std::u16string& text) { return Book_SetAuthor(file, book, text), 0; };
    if (is_users && !Search(run, Book_GetAuthor(file, book), BookMaxTitle, label, store_author)) return false;
    // Items come first, then the pass for text items if one has been set. Without one the book is
    // done and the walk goes on.
    return std::ranges::all_of(Book_GetItems(file, book),
                               [&](const BookItem& item) { return SearchItem(run, item, label); }) &&
           (!passes.book_text_items || passes.book_text_items(run, book, label));
}

bool SearchBooks(ReplaceRun& run) {
    for (std::size_t i = 0; i < Book_Count(run.file()); ++i)
        if (!SearchBook(run, Book_GetAt(run.file(), i))) return false;
    return true;
}

bool SearchJournal(ReplaceRun& run) {
    FamilyFile& file = run.file();
    // Journal items are numbered from 1, so the last number is the count itself.
    for (int n = 1, count = Journal_CountItems(file); n <= count; ++n) {
        const std::optional<ToDoTexts> item = Journal_GetToDo(file, n);
        // Numbers that yield no to-do item are skipped.
        if (!item) continue;
        const auto store_text = [&](const std::u16string& text) {
            // An item must keep a text, but its category may be emptied, so the other function
            // makes no such test.
            if (text.empty()) return Text::TodoEmpty;
            Journal_SetToDoText(file, n, text);
            return 0;
        };
        const auto store_category = [&](const std::u16string& category) {
            Journal_SetToDoCategory(file, n, category);
            return 0;
        };
        if (!Search(run, item->text, ToDoTextLength, Place(Text::InJournal), store_text) ||
            !Search(run, item->category, ToDoCategoryLength, Place(Text::InJournal), store_category))
            return false;
    }
    return true;
}

bool SearchViews(ReplaceRun& run) {
    // Starts behind the global style and covers the permanent styles up to the last.
    for (int number = PermGlobal + 1; number < PermanentStyleCount; ++number) {
        const RecordNo style = Style_GetPermanent(run.file(), number);
        if (!SearchStyle(run, style, Opt::Title, ViewTitleLength, Place(Text::InViewTitle)) ||
            !SearchStyle(run, style, Opt::Footnote, ViewTitleLength, Place(Text::InViewFootnote)))
            return false;
    }
    return true;
}

// The user's address is kept in the permanent style of the family group sheet. This is the last
// pass, so a stop simply returns and no result is passed on.
void SearchUser(ReplaceRun& run) {
    const RecordNo style = Style_GetPermanent(run.file(), PermFamilyGroupSheet);
    for (const StyleKey key : {Opt::UserFirstName, Opt::UserAddress1, Opt::UserAddress2, Opt::UserCity,
                               Opt::UserPhone, Opt::UserDate})
        if (!SearchStyle(run, style, key, UserTextLength, Place(Text::InUserAddress))) return;
}

}  // namespace

ReplacePasses& Replace_Passes() {
    // One set for the whole program, made at the first call. It is returned by reference, so a
    // pass set through it is seen by SearchBook.
    static ReplacePasses passes;
    return passes;
}

void Replace_SearchFile(ReplaceRun& run, RecordRef searched) {
    const WaitBoxScope progress(Text::SearchingFile);
    const RecordPass records(run, searched);
    // The progress is divided beforehand: people run from 0 to 45, marriages from 45 to 80, and
    // the rest shares what remains. The loops count from their own start within these ranges.
    WaitBox_SetRange(0, 45);
    if (!records.SearchAll(false)) return;
    WaitBox_SetRange(45, 80);
    if (!records.SearchAll(true)) return;
    WaitBox_SetRange(80, 100);
    // The order matters for a stop: the first pass that answers false keeps the later ones from
    // starting.
    if (SearchSources(run) && SearchBooks(run) && SearchJournal(run) && SearchViews(run)) SearchUser(run);
}

// Offers the note of one record, with the same label and way of storing as in the full pass, which
// leaves out the note of its searched record.
void Replace_SearchNote(ReplaceRun& run, RecordRef record) {
    SearchPlace(run, record, {.kind = RecordText::Note, .text = Note_Get(run.file(), record)},
                NameOf(run.file(), record));
}
