// Facts become events and attributes.
#include <algorithm>

#include "exchange/gedcom/export/export_state.h"
#include "exchange/gedcom/own_files.h"
#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "model/sources/citations.h"
#include "platform/base/dates/date_format.h"
#include "storage/records/line.h"

// Works out tag and label once for each fact number and keeps them in kinds_, so later facts of
// the same number skip the search for the label.
const GedExport::FactKind& GedExport::KindOf(FIELDCODE code, bool marriage) {
    const auto [known, is_new] = kinds_.try_emplace(Fact_Number(code));
    if (!is_new) return known->second;
    const std::u16string label = FactLabel_GetText(file_, Fact_Number(code));
    // The marriages of older files may be of no kind, which has no label.
    const GedTag tag =
        label.empty() && Field_BaseField(code) == MRG_DATE_0 ? GedMARR : Ged_TagByText(label, marriage);
    // Other programs don't know our own tags; an event that names itself reads everywhere.
    const bool is_known = tag && (rules_.own_tags || !Ged_TagText(tag).starts_with('_'));
    // A kind without a usable tag becomes EVEN. Its label is kept beside it, and WriteFact writes
    // that as the TYPE.
    return known->second = {is_known ? tag : GedEVEN, label};
}

void GedExport::WriteFacts(RecordRef record) {
    // Each kind is written as often as it occurs. The first name is left out here; only further
    // names, from occurrence 1 on, go through WriteFact.
    for (const FactTally& tally : Field_ListFacts(file_, record))
        for (int occurrence = 0, count = Fact_Count(file_, record, tally.code); occurrence < count;
             ++occurrence)
            if (tally.code != IND_NAME || occurrence) WriteFact(record, tally.code, occurrence);
    // A death of which only the cause is known is in no list.
    if (!record.marriage && HasText(record.number, IND_DEATH_CAUSE) && !Fact_Count(file_, record, IND_DATE_1))
        WriteFact(record, IND_DATE_1, 0);
}

// Tries the surest way first. A tag that takes no words leaves the first part empty; otherwise a
// split that Ged_SplitFactText recognizes is used, and only then does guess_ decide.
GedFactText GedExport::TextOf(GedTag tag, const std::u16string& text) {
    if (!Ged_TakesWords(tag)) return {{}, std::u16string(Line_WithoutMark(text))};
    if (auto known = Ged_SplitFactText(text)) return *std::move(known);
    return guess_.Read(tag, text);
}

void GedExport::WriteFact(RecordRef record, FIELDCODE code, int occurrence) {
    const FactValue fact = Fact_Get(file_, record, code, occurrence);
    if (code == IND_NAME) {
        const std::u16string name = Name_Format(fact.name, NameExchange);
        writer_.Value(1, GedNAME, name);
        // Citations belong one level below the NAME line. An empty name gives no such line, so
        // they move up to level 1.
        return WriteCitations(name.empty() ? 1 : 2, record, code, occurrence);
    }
    const auto& [tag, label] = KindOf(code, record.marriage);
    if (tag == GedADOP || tag == GedFostering) adopted_ = record.number;
    const GedFactText text = TextOf(tag, Line_ReadMarked(file_, fact.line, Field_FactPart(code, FactText)));
    const bool only_happened =
        (tag == GedDEAT && DateIsDead(fact.date)) || (tag == GedMARR && DateIsMarried(fact.date));
    // A number for which the record has no room.
    const GedTag number = record.marriage ? GedMrgRefNum : GedIndRefNum;
    // Such a number is kept as an event labelled with the number's name. It goes back to its own
    // tag only if it has no place, date or citation, since this single line would lose them.
    if (tag == GedEVEN && label == Ged_TagFactName(number) && text.what.size() > GedRefNumLimit &&
        text.where.empty() && fact.date == DateEmpty && !Cite_HasAny(file_, record, code, occurrence))
        return writer_.Value(1, number, text.what);
    if (tag == GedMARR && fact.date == DateEmpty && text.where.empty())
        return WriteCitations(1, record, code, occurrence);  // of the family: no event tells of it
    // ValueOrLine gives a line even without words, because the lines of level 2 need it above
    // them. Y stands for a date that says no more than that the death or marriage took place.
    writer_.ValueOrLine(1, tag, only_happened ? u"Y" : text.what);
    if (tag == GedEVEN) writer_.Value(2, GedTYPE, label);
    // An event of which nothing is known says so by itself.
    const bool is_bare = DateIsUnknown(fact.date) && text.what.empty() && text.where.empty() &&
                         !Cite_HasAny(file_, record, code, occurrence) &&
                         (code != IND_DATE_1 || occurrence || !HasText(record.number, IND_DEATH_CAUSE));
    // A date that only says "dead" or "married" has already become Y. A bare event goes without
    // DATE where the rules allow that, which is for General; elsewhere WriteDate decides what an
    // unknown date looks like.
    if (!only_happened && (!is_bare || !rules_.bare_events)) WriteDate(2, fact.date);
    writer_.Value(2, rules_.temples && Ged_IsOrdinance(tag) ? GedTEMP : GedPLAC, text.where);
    WriteCitations(2, record, code, occurrence);
    // The cause belongs to the first death alone. If the destination doesn't take it, it is
    // reported as lost.
    if (code != IND_DATE_1 || occurrence) return;
    if (rules_.death_cause)
        WriteText(2, GedCAUS, record.number, IND_DEATH_CAUSE);
    else if (HasText(record.number, IND_DEATH_CAUSE))
        Lose({GedLoss::DeathCause, record.number});
}

// A citation counts even without text, or a source given for an empty field would disappear from
// the file.
bool GedExport::HasText(RecordNo n, FIELDCODE field) const {
    return Ind_GetFactLine(file_, n, field) || Cite_HasAny(file_, IndRef(n), field);
}

void GedExport::WriteText(int level, GedTag tag, RecordNo n, FIELDCODE field) {
    if (!HasText(n, field)) return;
    // Writes the tag even when only a citation exists, so that the citation one level deeper has a
    // line to belong to.
    writer_.ValueOrLine(level, tag, Rec_GetFieldText(file_, IndRef(n), field));
    WriteCitations(level + 1, IndRef(n), field);
}

void GedExport::WriteDate(int level, DateValue date) {
    if (date == DateEmpty) return;
    // Where the word for an unknown date isn't taken, a DATE line without a value stands in for
    // it.
    if (DateIsUnknown(date) && !rules_.unknown_date) return writer_.Line(level, GedDATE);
    std::u16string text = DateToStringFormat(&file_, date, DateBits::Exchange);
    std::erase(text, u',');
    // A word such as "Private" is no date: it is allowed as a phrase.
    if (DateIsLDS(date) && !rules_.temples && (!DateIsUnknown(date) || rules_.bare_events))
        text = u'(' + text + u')';
    writer_.Value(level, GedDATE, text);
}
