#pragma once
// What the genealogy reports say about a life. The wording is in the numbered texts.
//
// A sentence that follows another brings the blank between them along.

#include "platform/base/dates/date.h"
#include "reports/document/marked_name.h"
#include "reports/narrative/source_notes.h"
#include "texts/reports.h"

// "John, b. 1850, Rome; d. 1900" or "John, born in 1850 in Rome; died in 1900".
struct PhraseWords {
    int born, died, married, relationship;
    int before_date, before_place;
    bool prepositions;  // "on" and "in" before dates and places
};
inline constexpr PhraseWords kShortPhrases{Text::PhraseShortBorn,
                                           Text::PhraseShortDied,
                                           Text::PhraseShortMarried,
                                           Text::PhraseShortRelationship,
                                           Text::NextPhrase,
                                           Text::NextPhrase,
                                           false};
inline constexpr PhraseWords kLongPhrases{Text::PhraseBorn,
                                          Text::PhraseDied,
                                          Text::PhraseMarried,
                                          Text::PhraseRelationship,
                                          Text::BehindBlank,
                                          Text::PhraseLongPlace,
                                          true};

class Sentences {
  public:
    Sentences(const FamilyFile& file, SourceNotes& sources, bool titles);

    // What every name gets from now on.
    void SetNameEmphasis(std::uint32_t emphasis) { name_emphasis_ = emphasis; }
    RichPiece Name(RecordNo individual, MarkedName how = {}) const;
    void AddNameSources(RichPiece& name, RecordNo individual);
    // Both partners, `first` first when it is one of them; or the one who is known.
    RichPiece Couple(RecordNo marriage, RecordNo first = 0) const;
    // "(2) Mary Jones"; without the number for position 0.
    RichPiece Spouse(RecordNo spouse, std::size_t position, std::uint32_t emphasis = 0) const;

    // "<subject> was born ... and died ...". With nothing to tell, the subject and a full stop.
    RichPiece Life(RecordNo individual, const RichPiece& subject);
    // The same of a spouse who has just been named; nothing with nothing to tell.
    RichPiece SpouseLife(RecordNo spouse, RecordNo partner);

    struct MarriageParts {
        bool spouse_sources = true;
        bool spouse_parents = false;
    };
    // "He married <spouse_text>, daughter of ..., in 1870 in Rome."
    RichPiece Marriage(RecordNo individual, RecordNo marriage, const RichPiece& spouse_text,
                       MarriageParts parts);
    // "He was the son of <father> and <mother>." Nothing without either.
    RichPiece Parents(RecordNo child, RecordNo partner, const RichPiece& father,
                      const RichPiece& mother) const;

    enum class PhraseBehind { Nothing, Name, Phrase };
    // Behind a name in a list of children: birth, death, "adopted" and its like towards `parent`.
    RichPiece LifePhrases(RecordNo individual, RecordNo parent, const PhraseWords& words, bool sources,
                          PhraseBehind first = PhraseBehind::Name);
    // Behind those: each marriage; with `in_full` its sources and the spouse's life too.
    RichPiece MarriagePhrases(RecordNo individual, const PhraseWords& words, bool follow_others,
                              bool in_full);

  private:
    struct Event {
        RichPiece date, place, sources;
        // The number of its form among a sentence's texts. A citation alone gets the form with a date.
        int form() const {
            return (!date.empty() || (place.empty() && !sources.empty())) | !place.empty() << 1;
        }
    };
    Event EventOf(RecordRef record, FIELDCODE date_code, bool sources = true, bool with_preposition = true);
    // Gives the wedding its sources. -> those of the spouse's name, unless no word would stand between the
    // two: then the wedding gets them too, or endnotes 1 and 2 would read as 12.
    RichPiece CiteWedding(RecordNo spouse, RecordNo marriage, bool side_by_side, Event& wedding);
    RichPiece DateText(DateValue date, bool of_death, bool with_preposition) const;
    bool NeedsName(RecordNo individual, RecordNo partner) const;  // "he" or "she" would leave a doubt
    // "He", "She"; the given name where that would leave a doubt beside `partner`.
    RichPiece Subject(RecordNo individual, RecordNo partner) const;
    RichPiece GivenName(RecordNo individual) const;
    static RichPiece Phrase(PhraseBehind behind, int word, const RichPiece& name, const Event& event,
                            const PhraseWords& words);

    const FamilyFile& file_;
    SourceNotes& sources_;
    const bool titles_;
    const int date_format_;
    std::uint32_t name_emphasis_ = 0;
};
