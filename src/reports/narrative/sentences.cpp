/*
 * Turns the recorded facts of a person or marriage into sentences and list phrases. EventOf reads
 * date, place and citations into an Event. Life, Marriage and Parents work out from the parts that
 * are filled which form to use and add it to a base text number, so the numbered texts must keep
 * their order. LifePhrases and MarriagePhrases join their pieces through Phrase instead. Citations
 * go through the sources_ shared with the report, in the order in which a reader meets them, so
 * moving a call can change the endnotes.
 */
#include "reports/narrative/sentences.h"

#include <ranges>

#include "model/facts/facts.h"
#include "model/facts/place_format.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/people/marriage.h"
#include "platform/base/dates/date_format.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "reports/document/report_doc.h"
#include "storage/file/preferences.h"
#include "texts/reports.h"

namespace {

// Words that stand in place of the date of a death, by their code in the month, and how a sentence says them.
constexpr int kWordDeceased = 26;
constexpr std::pair<int, int> kEarlyDeaths[] = {{19, Text::DiedAtBirth},
                                                {20, Text::DiedInInfancy},
                                                {24, Text::DiedInChildhood}};  // stillborn, infant, child

constexpr int kParentageStep = 4;

// Within a sentence "about", "before" and "between" are written out, and small.
int SentenceDateFormat(const FamilyFile& file) {
    constexpr int kOwnWords = DateBits::Words | DateBits::RangePrefix | DateBits::RangeWord;
    return (DBPrefsGetDateFormat(&file) & ~kOwnWords) | DateBits::LowerWords | DateBits::BetweenAnd;
}

// The month is a word's code only where DateIsLDS holds, so an ordinary date can't be mistaken for
// one.
bool TellsNoTime(DateValue date) {
    return DateIsUnknown(date) || DateIsDead(date) ||
           (DateIsLDS(date) && DateGetMonth(date) == kWordDeceased);
}

bool IsWedding(const FamilyFile& file, RecordNo marriage) {
    const int kind = Mrg_GetKind(file, marriage);
    return kind == MarriageMarried || kind == MarriagePrivate;
}

RichPiece ChildWord(const FamilyFile& file, RecordNo child) {
    const Sex sex = Ind_GetSex(file, child);
    return Report_Text(sex == SexMale ? Text::Son : sex == SexFemale ? Text::Daughter : Text::ChildWord);
}

bool HasName(const FamilyFile& file, RecordNo individual) {
    return individual && !Name_IsEmpty(Ind_GetName(file, individual));
}

// Some write "?" or "Unknown" where no place is known, as dates have it.
bool NamesNothing(const FamilyFile& file, const std::u16string& place) {
    // True for an empty place too, as the search then finds nothing; EventOf asks only about one
    // that isn't empty.
    return place.find_first_not_of(u'?') == place.npos || DateIsUnknown(DateFromString(&file, place).date);
}

// "in Rome", but "at sea" and "near Rome".
RichPiece WithPreposition(std::u16string place) {
    if (place.empty()) return {};
    const std::u16string first = String_Convert(place.substr(0, place.find(u' ')), CharLower);
    const std::u16string own = String_Load(Text::WordsBeforePlaces);
    // The word must be shorter than the place: with "near" among the words, a place called just
    // "Near" still gets "in". A match is written small, so "Near Rome" gives "near Rome".
    for (const auto word : std::views::split(own, u' '))
        if (first.size() < place.size() && std::ranges::equal(word, first))
            return place.replace(0, first.size(), first);
    return Report_Text(Text::In, {place});
}

RichPiece Following(const RichPiece& sentence) {
    RichPiece piece = u" ";
    return piece += sentence;
}

}  // namespace

Sentences::Sentences(const FamilyFile& file, SourceNotes& sources, bool titles)
    : file_(file), sources_(sources), titles_(titles), date_format_(SentenceDateFormat(file)) {}

RichPiece Sentences::Name(RecordNo individual, MarkedName how) const {
    how.emphasis |= name_emphasis_;
    how.title = titles_ && !how.brief && !how.descendant;
    return Report_Name(file_, individual, how);
}

RichPiece Sentences::Couple(RecordNo marriage, RecordNo first) const {
    RecordNo one = Rec_GetHusband(file_, marriage), other = Rec_GetWife(file_, marriage);
    // Husband first unless `first` is the wife. With no husband the swap moves the wife to the
    // front, so `other` is 0 and she is named alone, not in brief; with neither the piece is
    // empty.
    if (!one || (first && first == other)) std::swap(one, other);
    if (!other) return one ? Name(one) : RichPiece();
    return Report_Text(Text::CoupleNames, {Name(one, {.brief = true}), Name(other, {.brief = true})});
}

RichPiece Sentences::Spouse(RecordNo spouse, std::size_t position, std::uint32_t emphasis) const {
    const RichPiece name = Name(spouse, {emphasis});
    return position ? Report_Text(Text::NumberedSpouse, {Rich_Number(position, emphasis), name}) : name;
}

void Sentences::AddNameSources(RichPiece& name, RecordNo individual) {
    const RichPiece sources = sources_.For(IndRef(individual), IND_NAME);
    // Without a surname between them, generation 1 and endnote 2 would read as 12.
    if (!sources.empty() && !name.empty() &&
        (name.runs().back().format & sources.runs().front().format & RichRaised))
        name.Add(u"\u00A0");
    name += sources;
}

RichPiece Sentences::GivenName(RecordNo individual) const {
    const NameValue name = Ind_GetName(file_, individual);
    // Only the last character counts, so "John J." is replaced by the full name as well.
    const std::u16string_view given = Name_GetPart(name, NameGiven);
    // "Rev." or "J." alone names nobody.
    const bool stands_alone = !given.empty() && given.back() != u'.';
    return Rich_Format(u"%s1", {stands_alone ? given : Rec_IndName(file_, individual, NameFull)});
}

bool Sentences::NeedsName(RecordNo individual, RecordNo partner) const {
    const Sex sex = Ind_GetSex(file_, individual);
    // With no partner, 0, only an unknown sex calls for the name. A partner of unknown sex leaves
    // the pronoun standing.
    return sex == SexUnknown || (partner && Ind_GetSex(file_, partner) == sex);
}

RichPiece Sentences::Subject(RecordNo individual, RecordNo partner) const {
    if (NeedsName(individual, partner)) return GivenName(individual);
    return Report_Text(Ind_GetSex(file_, individual) == SexMale ? Text::He : Text::She);
}

RichPiece Sentences::DateText(DateValue date, bool of_death, bool with_preposition) const {
    // Has to come first: the word for deceased is a DateIsLDS date too and would end up in
    // brackets below.
    if (TellsNoTime(date)) return Report_Text(Text::DateUnknown);
    // Code 19 as a death gives its own wording; the same code as a birth falls through to the word
    // in brackets.
    for (const auto& [word, wording] : kEarlyDeaths)
        if (of_death && DateIsLDS(date) && DateGetMonth(date) == word) return Report_Text(wording);
    // Nobody is born "from 1830 to 1832".
    if (DateIsRange(date) && date.second != Date2ndHalfEmpty)
        date = DateBetween(date, {date.second, Date2ndHalfEmpty});
    const std::u16string text = DateToStringFormat(&file_, date, date_format_);
    // A word, such as "private" or "stillborn".
    if (DateIsLDS(date)) return Report_Text(Text::InBrackets, {String_Convert(text, CharLower)});
    if (text.empty() || !with_preposition || DateGetQualifier(date) != DatePlain) return text;
    // A day gives "on", a month or year alone "in"; with a qualifier such as "about" the text was
    // returned above as it is.
    return Report_Text(DateGetDay(date) ? Text::OnDay : Text::In, {text});
}

Sentences::Event Sentences::EventOf(RecordRef record, FIELDCODE date_code, bool sources,
                                    bool with_preposition) {
    Event event;
    std::u16string place = Loc2aprx_ShortenPlace(
        Rec_GetFieldText(file_, record, Field_FactPart(date_code, FactText)), PlaceFull);
    const bool is_unknown = !place.empty() && NamesNothing(file_, place);
    if (is_unknown) place.clear();
    event.place = with_preposition ? WithPreposition(place) : place;
    const DateValue date = Fact_GetDate(file_, record, date_code, 0);
    // That they married is said anyway, and so is an event with a place.
    const bool adds_nothing = TellsNoTime(date) && (record.marriage || !event.place.empty());
    // A person's place of "?" with no date still shows that the event happened, so its date is
    // called unknown. A death known only as deceased gives "died in Rome" if it has that place;
    // without a place its date is called unknown.
    if (is_unknown && date == DateEmpty && !record.marriage)
        event.date = Report_Text(Text::DateUnknown);
    else if (!DateIsMarried(date) && !adds_nothing)
        event.date = DateText(date, date_code == IND_DATE_1, with_preposition);
    if (sources) event.sources = sources_.For(record, date_code);
    return event;
}

// Each form runs from 0 to 3: 1 for a date, 2 for a place. A birth with a date and a death with
// both give 1 + 4 * 3 = 13, so sixteen texts are needed from Text::Life on. The birth is read
// first, as its citations stand first.
RichPiece Sentences::Life(RecordNo individual, const RichPiece& subject) {
    const Event birth = EventOf(IndRef(individual), IND_DATE_0);
    const Event death = EventOf(IndRef(individual), IND_DATE_1);
    return Report_Text(
        Text::Life + birth.form() + 4 * death.form(),
        {birth.date, birth.place, birth.sources, death.date, death.place, death.sources, subject});
}

RichPiece Sentences::SpouseLife(RecordNo spouse, RecordNo partner) {
    // "(no name)" stood in the sentence before; it can't begin another.
    const bool nameless = NeedsName(spouse, partner) && !HasName(file_, spouse);
    const RichPiece subject = nameless ? Report_Text(Text::ThisPartner) : Subject(spouse, partner);
    const RichPiece life = Life(spouse, subject);
    // With nothing told, Life gives the subject and its full stop: "He." has 3 characters, which
    // is 2 + 1.
    const bool tells_nothing = life.text().size() <= subject.text().size() + 1;
    return tells_nothing ? RichPiece() : Following(life);
}

RichPiece Sentences::CiteWedding(RecordNo spouse, RecordNo marriage, bool side_by_side, Event& wedding) {
    std::vector<Citation> of_name =
        spouse ? sources_.Read(IndRef(spouse), IND_NAME) : std::vector<Citation>();
    std::vector<Citation> of_wedding = sources_.Read(MrgRef(marriage), MRG_DATE_0);
    // The name's citations go before the wedding's and all are turned into marks in one call;
    // of_name is left empty, so none of them is marked at the name too.
    if (side_by_side) {
        of_wedding.insert(of_wedding.begin(), of_name.begin(), of_name.end());
        of_name.clear();
    }
    RichPiece name_sources = sources_.For(of_name);
    wedding.sources = sources_.For(of_wedding);
    return name_sources;
}

RichPiece Sentences::Marriage(RecordNo individual, RecordNo marriage, const RichPiece& spouse_text,
                              MarriageParts parts) {
    const RecordNo spouse = Rec_GetSpouse(file_, individual, marriage);
    // Read without sources, since CiteWedding sets them once it is known whether a date, place or
    // parents part the two groups of marks.
    Event wedding = EventOf(MrgRef(marriage), MRG_DATE_0, false);
    const RecordNo family = parts.spouse_parents ? Rec_GetFirstParents(file_, spouse) : 0;
    const bool has_parents = family && (HasName(file_, Rec_GetHusband(file_, family)) ||
                                        HasName(file_, Rec_GetWife(file_, family)));
    // 1 for a date, 2 for a place, 4 for parents: a dated wedding with known parents and no place
    // takes form 5. At 0 nothing parts the marks of the name from those of the wedding, so
    // CiteWedding joins them.
    const int form = !wedding.date.empty() + 2 * !wedding.place.empty() + 4 * has_parents;
    const RichPiece spouse_sources =
        CiteWedding(parts.spouse_sources ? spouse : 0, marriage, form == 0, wedding);
    const int sentence = IsWedding(file_, marriage) ? Text::Married : Text::HadRelationship;
    return Following(
        Report_Text(sentence + form,
                    {Subject(individual, spouse), spouse_text, wedding.date, wedding.place, wedding.sources,
                     ChildWord(file_, spouse), has_parents ? Couple(family) : RichPiece(), spouse_sources}));
}

RichPiece Sentences::Parents(RecordNo child, RecordNo partner, const RichPiece& father,
                             const RichPiece& mother) const {
    // 1 is the father, 2 the mother, 3 both. Form 0 has no text, so the texts start at the
    // father's, hence the - 1 below.
    const int form = !father.empty() + 2 * !mother.empty();
    if (form == 0) return {};
    return Following(Report_Text(Text::ChildOfFather + form - 1,
                                 {Subject(child, partner), ChildWord(file_, child), father, mother}));
}

RichPiece Sentences::Phrase(PhraseBehind behind, int word, const RichPiece& name, const Event& event,
                            const PhraseWords& words) {
    RichPiece phrase = Report_Text(word);
    // "b." stays on the line of what it stands for, and takes no comma.
    bool behind_abbreviation = phrase.text().ends_with(u'.');
    // Behind "b." the first value follows on a no-break space, giving "b. 1850", and later ones
    // get their joining text, giving ", Rome". An empty value returns early and doesn't use up the
    // place behind the abbreviation.
    const auto add = [&](int text, const RichPiece& value) {
        if (value.empty()) return;
        if (behind_abbreviation)
            (phrase += u"\u00A0") += value;
        else
            phrase += Report_Text(text, {value});
        behind_abbreviation = false;
    };
    add(Text::BehindBlank, name);
    add(words.before_date, event.date);
    add(words.before_place, event.place);
    phrase += event.sources;
    if (behind == PhraseBehind::Nothing) return phrase;
    return Report_Text(behind == PhraseBehind::Name ? Text::NextPhrase : Text::LaterPhrase, {phrase});
}

RichPiece Sentences::LifePhrases(RecordNo individual, RecordNo parent, const PhraseWords& words, bool sources,
                                 PhraseBehind first) {
    RichPiece phrases;
    // Asked anew for each phrase: the first that is written takes `first`, even if it is the
    // death, and later ones count as behind a phrase.
    const auto behind = [&] { return phrases.empty() ? first : PhraseBehind::Phrase; };
    for (const auto& [code, word] : {std::pair(IND_DATE_0, words.born), std::pair(IND_DATE_1, words.died)})
        if (const Event event = EventOf(IndRef(individual), code, sources, words.prepositions); event.form())
            phrases += Phrase(behind(), word, {}, event, words);
    const int parentage = parent ? Rec_ParentageTo(file_, individual, parent) : 0;
    const int word = parentage == ParentageAdopted  ? Text::Adopted
                     : parentage == ParentageFoster ? Text::FosterChild
                     : parentage == kParentageStep  ? Text::Stepchild
                                                    : 0;
    if (word) phrases += Phrase(behind(), word, {}, {}, words);
    return phrases;
}

RichPiece Sentences::MarriagePhrases(RecordNo individual, const PhraseWords& words, bool follow_others,
                                     bool in_full) {
    RichPiece phrases;
    const std::vector<RecordNo> marriages = Rec_GetMarriages(file_, individual);
    for (std::size_t i = 0; i < marriages.size(); ++i) {
        const RecordNo spouse = Rec_GetSpouse(file_, individual, marriages[i]);
        RichPiece name;
        // Numbers appear only with several marriages and count each of them, so one that is
        // skipped leaves a gap: the third stays (3).
        if (spouse) name = Spouse(spouse, marriages.size() > 1 ? i + 1 : 0);
        Event wedding = EventOf(MrgRef(marriages[i]), MRG_DATE_0, false, words.prepositions);
        if (!spouse && !wedding.form()) continue;
        // The third argument is worked out while the wedding has no sources yet; with them, a
        // citation alone would count as a date and the marks would not be joined.
        if (in_full) name += CiteWedding(spouse, marriages[i], !wedding.form(), wedding);
        const int word = IsWedding(file_, marriages[i]) ? words.married
                         : spouse                       ? words.relationship
                                                        : Text::UnknownPartner;
        phrases += Phrase(follow_others || !phrases.empty() ? PhraseBehind::Phrase : PhraseBehind::Name, word,
                          name, wedding, words);
        if (!spouse || !in_full) continue;
        // Behind a date or a place, who was born has to be said again.
        RichPiece who;
        if (!wedding.date.empty() || !wedding.place.empty())
            who = HasName(file_, spouse) ? GivenName(spouse) : Report_Text(Text::NamelessPartner);
        // Without a date or place the bracket comes right behind the spouse's name, so its first
        // phrase takes no joining text: "(b. 1850)" against "(Mary, b. 1850)".
        const RichPiece life =
            LifePhrases(spouse, 0, words, true, who.empty() ? PhraseBehind::Nothing : PhraseBehind::Name);
        if (!life.empty()) phrases += Following(Report_Text(Text::InBrackets, {who += life}));
    }
    return phrases;
}
