// Events and attributes become facts: a date, one text, citations.
#include <algorithm>
#include <iterator>
#include <utility>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/measures.h"
#include "model/facts/fact_labels.h"
#include "model/facts/fact_refs.h"
#include "model/facts/facts.h"
#include "model/fields/field_values.h"
#include "model/fields/fields.h"
#include "model/people/death_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "storage/records/line.h"
#include "texts/labels.h"

namespace {

// A family file has room for about 1,000 names of facts about people and 500 about marriages. Events that
// name themselves leave some for the tags, and for the user.
constexpr std::size_t most_individual_names = 850, most_marriage_names = 400;
constexpr std::size_t few_words = 40;  // of a note, in letters

// Behind an event's tag: it happened.
bool IsYes(std::u16string_view value) {
    static const std::u16string yes = ToUtf16(Label(Name::Yes));
    return value.empty() || value == u"Y" || value == u"y" ||
           (value.size() == yes.size() && String_Convert(value, CharLower) == yes);
}

// Everybody was born, and the family's record tells the others.
bool SaysNothingAlone(GedTag tag) {
    return tag == GedBIRT || tag == GedADOP || tag == GedFostering || tag == GedDIV || tag == GedANUL ||
           tag == GedMarriageEnding || Ged_IsAttributeTag(tag);
}

// "1 DEAT Aged 70": as the fact's text it would be read as the place, "died in Aged 70".
bool IsRemark(GedTag tag, const std::u16string& value) {
    if (tag == GedDEAT && Life_DeniesDeath(value)) return false;
    return (tag == GedBIRT || tag == GedDEAT || tag == GedMARR) && !Ged_NamesPlace(value);
}

// "Birth", or "Birth of Garner, Lewis". "Marriage of convenience" says more.
bool OnlyRepeats(std::u16string_view type, const std::u16string& event) {
    const std::u16string lower = String_Convert(type, CharLower), name = String_Convert(event, CharLower);
    if (!lower.starts_with(name + u" of ")) return lower == name;
    const std::u16string_view whose = type.substr(name.size() + 4);
    return whose != std::u16string_view(lower).substr(name.size() + 4) || whose.find(u',') != whose.npos;
}

}  // namespace

std::optional<int> GedImport::KindWithoutWedding(std::u16string_view words) {
    const std::u16string text = String_Convert(words, CharLower);
    const auto begins = [&](std::u16string_view no) { return text.starts_with(no); };
    if (begins(u"unmarried") ||
        ((begins(u"not ") || begins(u"never ") || begins(u"did not ")) && text.find(u"marr") != text.npos))
        return MarriageUnknown;
    if (text.ends_with(u"partners")) return MarriagePartners;  // also "REL_PARTNERS"
    return {};
}

void GedImport::HearKind(std::u16string_view words) {
    if (const std::optional<int> kind = KindWithoutWedding(words)) told_kind_ = kind;
}

bool GedImport::HearKindOrStatus(GedTag tag, const std::u16string& word) {
    const std::optional<int> began = FldValue_Parse(ValueTable::MarriageKind, word);
    // Other programs often call the status how it began: "Friends".
    if (tag == GedMarriageStatus && began && !is_own_) {
        told_kind_ = began;
        return true;
    }
    std::optional<int>& said = tag == GedMarriageKind ? kind_ : status_;
    const std::optional<int> is =
        tag == GedMarriageKind ? began : FldValue_Parse(ValueTable::MarriageStatus, word);
    if (!is || said) return false;
    said = is;
    return true;
}

// FIELDCODE_NONE: the name can't be that of a fact.
FIELDCODE GedImport::FactByName(RecordRef record, const std::u16string& name) {
    const auto [known, is_new] = facts_of_names_.try_emplace({record.marriage, name}, FIELDCODE_NONE);
    if (!is_new || String_Trim(name).empty()) return known->second;
    const bool has_room = FactLabel_List(file_, record.marriage).size() <
                          (record.marriage ? most_marriage_names : most_individual_names);
    const FactNo fact = has_room ? FactLabel_FindOrAdd(file_, record.marriage, name)
                                 : FactLabel_Find(file_, record.marriage, name);
    return known->second = fact == FactName ? FIELDCODE_NONE : Fact_FieldCode(fact, FactDate);
}

FIELDCODE GedImport::FactOf(RecordRef record, GedTag tag) {
    if (record.marriage && (tag == GedMrgFact1 || tag == GedMarriageEnding)) return MRG_DATE_1;
    const auto [known, is_new] = facts_of_tags_.try_emplace({record.marriage, tag}, FIELDCODE_NONE);
    FIELDCODE& code = known->second;
    if (!is_new) return code;
    const FIELDCODE chosen = options_.facts && !Ged_IsReservedTag(tag) ? options_.facts->FieldOf(tag) : 0;
    if (const FactNo fact = Fact_Number(chosen); Field_IsFactField(chosen))
        // A census may be a person's or a family's. The user chose once, so the other takes the name.
        code = Fact_IsOfMarriage(fact) == record.marriage
                   ? Fact_FieldCode(fact, FactDate)
                   : FactByName(record, FactLabel_GetText(file_, fact));
    else if (fact_names_.contains(tag))
        code = FactByName(record, fact_names_[tag]);
    if (!code)
        code = Fact_FieldCode(FactLabel_FindOrAdd(file_, record.marriage, Ged_TagFactName(tag)), FactDate);
    return code;
}

GedImport::Fact GedImport::BeginFact(RecordRef record, GedTag tag, FIELDCODE code) {
    Fact fact;
    fact.line = line_;
    fact.tag = tag;
    fact.code = code;
    fact.occurrence = code ? Fact_Count(file_, record, code) : 0;
    return fact;
}

// "Occupation 1397"
std::u16string GedImport::HeadingOf(const Fact& fact) const {
    return fact.Name() + (DateGetYear(fact.date) ? u" " + DateToString(&file_, fact.date) : u"");
}

// A temple or an address stands in for a place that is missing. Beside a place, an event has no room for
// them, nor for words; what happened in an event that names itself is a part of its text.
void GedImport::SettlePlace(Fact& fact) const {
    if (fact.place.empty()) fact.place.swap(fact.temple.empty() ? fact.address : fact.temple);
    const auto note = [&](GedTag tag, const std::u16string& text) {
        if (!text.empty()) fact.notes.push_back(Ged_TagFactName(tag) + u" " + text);
    };
    note(GedTEMP, fact.temple);
    note(GedADDR, Ged_BeyondWords(fact.address, fact.place));
    if (Ged_TakesWords(fact.tag) || fact.place.empty() || fact.what.empty()) return;
    fact.notes.push_back(std::exchange(fact.what, {}));
}

std::u16string GedImport::TextFor(RecordRef record, const Fact& fact) {
    GedFactText parts{Ged_OneLine(fact.what, u" "), Ged_OneLine(fact.place, u", ")};
    std::u16string text = Ged_JoinFactText(parts);
    if (text.size() < PlaceLimit && IsToBeMarked(record, fact.code, parts))
        return Ged_JoinFactText(parts, true);
    if (text.size() <= PlaceLimit) return text;
    Warn(GedWarnPlaceCut, fact.line, text);
    AddNote(record, HeadingOf(fact) + u": " + text, fact.line);
    parts.where = Cut(parts.where, PlaceLimit);
    const std::size_t room = PlaceLimit - Ged_JoinFactText({u"", parts.where}).size();
    const std::size_t between = parts.where.empty() ? 0 : 2;
    parts.what = room > between ? parts.what.substr(0, Text_CharacterStart(parts.what, room - between)) : u"";
    return Ged_JoinFactText(parts);
}

// Where an export would take the place for words, or words for a place. Often that depends on the file's
// other places, which come later.
bool GedImport::IsToBeMarked(RecordRef record, FIELDCODE code, const GedFactText& parts) {
    if (parts.what.empty() == parts.where.empty() || code == MRG_DATE_0 || code == MRG_DATE_1) return false;
    const auto [known, is_new] = tags_of_facts_.try_emplace(code, GedEVEN);
    if (is_new)
        if (const GedTag tag = Ged_TagByText(FactLabel_GetText(file_, Fact_Number(code)), record.marriage))
            known->second = tag;
    const GedTag tag = known->second;
    const bool is_ours = Ged_TagText(tag).starts_with('_');  // in other programs' files it is an event
    // Most are an occupation or the like, which nobody takes for a place.
    const bool is_plain =
        tag != GedEVEN && !is_ours && parts.where.empty() && parts.what.find(u';') == parts.what.npos;
    if (!Ged_TakesWords(tag) || is_plain) return false;
    const std::u16string text = Ged_JoinFactText(parts);
    const auto is_right = [&](GedTag as, bool if_places) {
        return GedTextGuess::Read(as, text, [&](const std::u16string&) { return if_places; }) == parts;
    };
    for (const GedTag as : {tag, is_ours ? GedEVEN : tag}) {
        if (!is_right(as, true) && !is_right(as, false)) return true;
        if (!is_right(as, true) || !is_right(as, false)) texts_to_check_.push_back({record, code, as, parts});
        if (!is_ours) break;
    }
    return false;
}

void GedImport::MarkTexts() {
    GedTextGuess guess(file_);
    for (const auto& [record, code, tag, parts] : texts_to_check_) {
        const std::u16string text = Ged_JoinFactText(parts);
        if (guess.Read(tag, text) == parts) continue;
        const FIELDCODE field = Field_FactPart(code, FactText);
        for (int i = 0; i < Fact_Count(file_, record, code); ++i)
            if (Line_ReadMarked(file_, Fact_GetLine(file_, record, code, i), field) == text)
                Fact_SetLineText(file_, record, code, i, Ged_JoinFactText(parts, true));
    }
}

void GedImport::KeepNotesOf(RecordRef record, const Fact& fact) {
    for (const std::u16string& note : fact.notes)
        if (!note.empty()) AddNote(record, HeadingOf(fact) + u": " + note, fact.line);
}

void GedImport::StoreFact(RecordRef record, Fact& fact) {
    SettlePlace(fact);
    KeepNotesOf(record, fact);
    const std::u16string text = TextFor(record, fact);
    if (fact.occurrence >= FactMostOccurrences)
        return Warn(GedWarnFacts, fact.line, HeadingOf(fact) + (text.empty() ? u"" : u": " + text));
    if (!text.empty()) Fact_SetLineText(file_, record, fact.code, fact.occurrence, text);
    if (fact.date != DateEmpty) Fact_SetDate(file_, record, fact.code, fact.occurrence, fact.date);
    AddCitations(record, fact.code, fact.occurrence, fact.line, fact.citations);
    if (fact.is_private) MarkPrivate(record, record.marriage ? MRG_DATE_0 : fact.code);
}

void GedImport::AddFact(RecordRef record, GedTag tag, const GedLine& line, std::u16string text) {
    Fact fact = BeginFact(record, tag, FactOf(record, tag));
    fact.line = line;
    fact.what = std::move(text);
    StoreFact(record, fact);
}

void GedImport::ImportEventLine(RecordRef record, Fact& fact, GedTag tag) {
    const auto add = [](std::u16string& text, const std::u16string& more) {
        if (!more.empty()) text += (text.empty() ? u"" : u", ") + more;
    };
    switch (tag) {
        case GedFAMC: return record.marriage ? LeaveOut() : ImportEventParents(record.number, fact.tag);
        case GedDATE: return ImportDate(record, fact);
        case GedPLAC: return add(fact.place, ReadPlace(record, fact));
        case GedTEMP:
            if (const std::u16string temple = ReadText(); temple != fact.temple) add(fact.temple, temple);
            return;
        case GedSTAT: return add(fact.what, Ged_TagFactName(tag) + u": " + ReadText());
        case GedCAUS:
            if (fact.code == IND_DATE_1 && !fact.occurrence &&
                !Ind_GetFactLine(file_, record.number, IND_DEATH_CAUSE))
                return ImportTextWithSources(record.number, IND_DEATH_CAUSE);
            [[fallthrough]];
        case GedAGE:
            // The text of other events is their place.
            if (!Ged_TakesWords(fact.tag)) return fact.notes.push_back(ReadRemark());
            return add(fact.what, Ged_TagFactName(tag) + u": " + ReadText());
        case GedADDR: return add(fact.address, ReadAddress());
        case GedTYPE: {
            const std::u16string type = String_Convert(reader_.Text(line_.value), CharLower);
            if (type == u"y" || OnlyRepeats(reader_.Text(line_.value), fact.Name()))
                return LeaveOut(GedWarnRepeatedType);
            if (fact.tag == GedMARR && !fact.kind)
                fact.kind = type == u"none" ? MarriageUnknown : KindWithoutWedding(type);
            // The fact is going to be called that.
            return type == u"partners" && fact.kind == MarriagePartners ? Skip()
                                                                        : fact.notes.push_back(ReadRemark());
        }
        case GedQUAY:
        case GedAGNC:
        case GedRELI:
        case GedPHON:
        case GedTIME:
        case GedHUSB:
        case GedWIFE: return fact.notes.push_back(ReadRemark());
        case GedASSO: return ImportAssociate(record);
        case GedNOTE: return fact.notes.push_back(NoteFor(record));
        case GedSOUR: return ReadCitation(fact.citations);
        default:
            if (NamesPerson()) return ImportAssociate(record);
            if (SaysPrivate()) return void(fact.is_private = true);
            return IsContact(line_) || (!fact.tag && IsForeign(line_)) ? fact.notes.push_back(ReadRemark())
                   : HoldsForeignWords() || (tag && HoldsWords()) ? fact.notes.push_back(ReadForeignRemark())
                                                                  : LeaveOut();
    }
}

// Under a tag that only another program knows. It may be for people all the same.
bool GedImport::IsForeign(const GedLine& line) {
    return line.tag.starts_with('_') && !Ged_TagByAnyText(line.tag) && !line.IsPointer() &&
           !Ged_IsProgramsOwn(line.tag);
}

// "2 _WITN @I2@"
bool GedImport::NamesPerson() {
    return !tag_ && line_.tag != "OBJE" && !Ged_IsProgramsOwn(line_.tag) &&
           xrefs_.Record(line_.Pointer(), GedXrefKind::Individual);
}

// Such as the godparents of a christening.
bool GedImport::HoldsForeignWords() const {
    return !tag_ && line_.tag != "OBJE" && !Ged_IsProgramsOwn(line_.tag) && HoldsWords();
}

// "_PRIM Y" and "_SORT 3" don't.
bool GedImport::HoldsWords() const {
    if (line_.IsPointer()) return false;
    const std::u16string text = reader_.Text(line_.value);
    return text.size() > 1 &&
           std::ranges::any_of(text, [](char16_t c) { return (Char_Type(c) & CharIsLetter) != 0; });
}

// The note gets all that it says, and its sources are those of the record.
void GedImport::KeepForeignEvent(RecordRef record) {
    const GedWarning empty = tag_ ? GedWarnUnexpected : GedWarnUnknownTag;
    Fact fact = BeginFact(record, GedUnknown, FIELDCODE_NONE);
    fact.name = ToUtf16(fact.line.tag);
    fact.what = ReadText();
    ReadEventLines(record, fact);
    std::u16string text = fact.name;
    if (fact.date != DateEmpty) text += u" " + DateToString(&file_, fact.date);
    const std::size_t heading = text.size();
    for (const std::u16string* part : {&fact.what, &fact.place, &fact.temple, &fact.address})
        if (!part->empty()) text += (text.size() == heading ? u": " : u", ") + *part;
    if (text != fact.name)
        AddNote(record, text, fact.line);
    else if (fact.notes.empty() && fact.citations.empty() && !fact.has_date)
        Warn(empty, fact.line, {});
    KeepNotesOf(record, fact);
    if (record.marriage)  // a wedding that comes later must not become the second one behind them
        std::ranges::move(fact.citations, std::back_inserter(family_citations_));
    else
        AddCitations(record, IND_NAME, 0, fact.line, fact.citations);
}

// Some programs give everybody an empty death, or one of "0000-00-00", and the living one with words such as
// "Living in Boston". Where the dead are published, only a "Y" will do.
void GedImport::DenyDeath(Fact& fact, bool lacks_yes, bool has_cause) {
    if (DateGetYear(DateGetLastYear(fact.date))) return;
    const std::u16string text = fact.what + u" " + fact.place + u" " + fact.address;
    // Something of the death, as "n/a", "Type Living" and "Age 0" don't.
    const auto tells = [](const std::u16string& note) {
        std::size_t at = 0;
        for (const GedTag tag : {GedTYPE, GedAGE, GedQUAY})
            if (const std::u16string name = Ged_TagFactName(tag) + u" "; note.starts_with(name))
                at = name.size();
        return note.size() > few_words || !Life_DeniesDeath(note.substr(at));
    };
    // "2 NOTE Still living". After a "Y" a longer note rather tells of others.
    const bool is_denied_in_note = std::ranges::any_of(fact.notes, [&](const std::u16string& note) {
        return Life_SaysAlive(note) &&
               (lacks_yes || (note.size() <= few_words && !Life_SaysRelativeLives(note)));
    });
    const bool is_dated_alive = Life_SaysAlive(fact.date_text);
    const bool is_dated_yes = !fact.date_text.empty() && IsYes(fact.date_text);
    const bool is_proven = has_cause || fact.tells_of_past || is_dated_yes ||
                           std::ranges::any_of(fact.notes, tells) || !fact.citations.empty() ||
                           !Life_DeniesDeath(text);
    fact.is_denied = is_dated_alive || Life_SaysAlive(text) || is_denied_in_note ||
                     (lacks_yes && (Vkw_Edition() == EditionBatch || !is_proven));
    if (!lacks_yes && !fact.is_denied && DateIsUnknown(fact.date)) fact.date = DateEmpty;  // but it happened
    // "Living 2012" in place of the date: the place alone would tell of a death.
    if (!fact.place.empty() && is_dated_alive) fact.place.insert(0, fact.date_text + u", ");
}

void GedImport::ImportEvent(RecordRef record, GedTag tag) {
    if (line_.IsPointer()) return LeaveOut();  // to a kind of record that isn't kept
    Fact fact = BeginFact(record, tag, FactOf(record, tag));
    const std::u16string value = ReadText();
    bool says_yes = Ged_IsAttributeTag(tag) ? value.empty() : IsYes(value);
    if (!says_yes && IsRemark(tag, value)) {
        says_yes = true;
        fact.notes.push_back(value);
    }
    if (!says_yes) fact.what = value;
    const bool held_fields = ReadEventLines(record, fact);
    if (held_fields && fact.IsBare() && !fact.has_date) return KeepNotesOf(record, fact);
    const bool has_cause = fact.code == IND_DATE_1 && Ind_GetFactLine(file_, record.number, IND_DEATH_CAUSE);
    if (is_own_ && value.empty() && fact.IsBare() && !fact.has_date && !has_cause)
        fact.date = DateOfWord(u"Unknown");  // an export leaves that unsaid
    if (tag == GedDEAT) DenyDeath(fact, value.empty(), has_cause);
    // "Plot reserved beside his wife": the place alone would tell of a grave.
    if ((tag == GedBURI || tag == GedCREM) && !record.marriage &&
        Fact_IsEmpty(Fact_Get(file_, record, IND_DATE_1, 0)))
        for (std::u16string& note : fact.notes)
            if (note.size() <= few_words && Life_IsGraveWaiting(note))
                fact.place = std::exchange(note, {}) + (fact.place.empty() ? u"" : u", " + fact.place);
    if (tag == GedMARR && KindWithoutWedding(fact.date_text) == MarriageUnknown) fact.kind = MarriageUnknown;
    if (fact.kind) {
        told_kind_ = fact.kind;
        fact.is_denied = true;
    }
    if (fact.kind == MarriagePartners) {
        fact.code = Fact_FieldCode(FactMarriageKind + MarriagePartners, FactDate);
        fact.occurrence = Fact_Count(file_, record, fact.code);
        fact.name = FactLabel_GetText(file_, Fact_Number(fact.code));
    }
    if (fact.date == DateEmpty && !fact.is_denied) {
        // "1 DEAT Y": it happened, whenever that was.
        const bool is_bare = fact.IsBare() && !has_cause;
        // A wedding of which only the source is told took place, too.
        const bool is_wedding =
            tag == GedMARR && fact.what.empty() && fact.place.empty() && fact.address.empty();
        const bool happened = says_yes && (is_bare || is_wedding || fact.has_date || !value.empty());
        if (happened && (tag == GedDEAT || tag == GedMARR))
            fact.date = DateOfWord(tag == GedDEAT ? u"Dead" : u"Married");
        else if ((is_bare && !SaysNothingAlone(tag)) || (fact.has_date && options_.from_archive))
            fact.date = DateOfWord(u"Unknown");
    }
    StoreFact(record, fact);
}

// True when they held fields of the person. Our own files have the address and the phone below a residence,
// and one program has them below an event.
bool GedImport::ReadEventLines(RecordRef record, Fact& fact) {
    const bool may_hold_fields = !record.marriage && ((is_own_ && fact.tag == GedRESI) ||
                                                      (producer.starts_with(u"CFT") && fact.tag == GedEVEN));
    bool held_fields = false;
    Below(fact.line.level, [&](GedTag tag) {
        if (tag == GedTYPE && fact.tag == GedEVEN && fact.name.empty()) {
            fact.name = ReadLine();
        } else if (may_hold_fields && (tag == GedADDR || tag == GedPHON)) {
            ImportField(record);
            held_fields = true;
        } else {
            ImportEventLine(record, fact, tag);
        }
    });
    return held_fields;
}

// "1 EVEN", "2 TYPE Shipwreck": which fact it is may be told last.
void GedImport::ImportTypedEvent(RecordRef record) {
    Fact fact = BeginFact(record, GedEVEN, FIELDCODE_NONE);
    const std::u16string value = ReadText();
    const bool held_fields = ReadEventLines(record, fact);
    const bool is_bare = fact.date == DateEmpty && fact.IsBare();
    if (is_bare && held_fields && value.empty()) return KeepNotesOf(record, fact);
    if (is_bare && !record.marriage && Ged_ReadMeasure(file_, record.number, fact.name, value))
        return KeepNotesOf(record, fact);
    // So our own tags come back from programs that don't know them.
    if (is_bare && record.marriage)
        if (const GedTag named = Ged_TagByAnyText(ToUtf8(fact.name));
            (named == GedMarriageKind || named == GedMarriageStatus) && HearKindOrStatus(named, value))
            return KeepNotesOf(record, fact);
    if ((is_own_ || value != u"Y") && !value.empty())
        fact.what = value + (fact.what.empty() ? u"" : u", ") + fact.what;
    fact.code = FactByName(record, fact.name);
    if (!fact.name.empty() && (!fact.code || fact.name.size() > FactLabelMaxLength))
        fact.what =
            Ged_TagFactName(GedTYPE) + u": " + fact.name + (fact.what.empty() ? u"" : u", ") + fact.what;
    if (!fact.code) fact.code = FactOf(record, GedEVEN);
    if (record.marriage) HearKind(fact.name);
    fact.occurrence = Fact_Count(file_, record, fact.code);
    if (fact.date == DateEmpty &&
        ((is_bare && fact.what.empty()) || (fact.has_date && options_.from_archive)))
        fact.date = DateOfWord(u"Unknown");
    StoreFact(record, fact);
}
