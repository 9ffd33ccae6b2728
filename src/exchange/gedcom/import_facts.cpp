/*
 * Turns the lines of a GEDCOM record into facts, names, addresses, notes and citations of a person
 * or a family. ImportFact picks a handler by the flags of the tag; the handler takes the line's
 * value, walks the lines below it, gathers what they say in a Fact and hands it to StoreFact. The
 * handlers share line_ and tag_, the line being read, which change as the walk goes on, so a
 * level, a value or a line that is needed later is copied first. What the record has no part for
 * goes into its note through KeepInNote.
 */
#include <algorithm>

#include "exchange/gedcom/import_state.h"
#include "model/fact_labels.h"
#include "model/fact_order.h"
#include "model/field_text.h"
#include "model/field_values.h"
#include "model/fields.h"
#include "model/individual.h"
#include "model/marriage.h"
#include "platform/base/locale.h"

namespace {

// These limits count UTF-16 units. A name prefix longer than title_limit is put in front of the
// name instead of into the title.
constexpr std::size_t place_limit = 257, name_limit = NameMaxLength, ref_num_limit = 11, title_limit = 25;
constexpr std::size_t long_text = 30000;  // more than people write
constexpr int label_separator = 491, label_blank = 487, label_colon = 489;

// Which parts of a fact's text come first.
int OrderOf(GedTag tag) { return tag == GedPLAC ? 0 : tag == GedOCCU ? 1 : tag == GedADDR ? 2 : 3; }

// Behind an event's tag: whether it happened.
bool IsYes(std::u16string_view value) { return value.empty() || value == u"Y" || value == u"y"; }
// Such a value says only whether the event happened, so it isn't stored as the fact's text. "N"
// passes here but not in IsYes, so it brings no date word either.
bool IsYesOrNo(std::u16string_view value) { return IsYes(value) || value == u"N" || value == u"n"; }

DateValue DateOfWord(std::u16string_view word) { return DateFromString(nullptr, word).date; }

// Everybody was born, and the family's record tells the others.
bool SaysNothingAlone(GedTag tag) {
    // For these tags a bare line leaves no trace: ImportEvent gives it no "Unknown" date, and
    // StoreFact writes nothing without text or date.
    return tag == GedBIRT || tag == GedADOP || tag == GedFostering || tag == GedDIV || tag == GedANUL ||
           tag == GedMarriageEnding || Ged_IsAttributeTag(tag);
}

void Replace(std::u16string& text, char16_t from, char16_t to) { std::ranges::replace(text, from, to); }

// A blank behind every comma, none doubled.
std::u16string SpaceCommas(const std::u16string& text) {
    // Commas at the start and repeated commas are dropped, so empty levels of a place vanish:
    // "Paris,,  France," becomes "Paris, France".
    std::u16string spaced;
    for (const char16_t c : text) {
        if (c == u',' && (spaced.empty() || spaced.ends_with(u", "))) continue;
        if (c == u' ' && spaced.ends_with(u", ")) continue;
        spaced += c;
        if (c == u',') spaced += u' ';
    }
    // When nothing but blanks and commas is there, the search gives npos, and npos + 1 is 0, so
    // the result is empty.
    return spaced.substr(0, spaced.find_last_not_of(u", ") + 1);
}

std::u16string PlainName(std::u16string name) {
    std::erase(name, u'/');
    return String_Trim(name);
}

// Indexes into the name, both of the slash itself.
struct Slashes {
    std::size_t open, close;
};
// The slashes around the surname, when a name has more than two.
Slashes FindSurname(const std::u16string& name) {
    // The opening slash needs a blank or the start before it and no blank behind it; the closing
    // one is the reverse, and the end of the name counts as a blank. In "John /Smith/Jones/ Jr"
    // the slash at 11 has a letter on both sides, so the pair is 5 and 17.
    const auto is_blank = [&](std::size_t at) { return at >= name.size() || name[at] == u' '; };
    for (std::size_t open = name.find(u'/'); open != name.npos; open = name.find(u'/', open + 1)) {
        if ((open && !is_blank(open - 1)) || is_blank(open + 1)) continue;
        for (std::size_t close = name.find(u'/', open + 1); close != name.npos;
             close = name.find(u'/', close + 1))
            if (!is_blank(close - 1) && is_blank(close + 1)) return {open, close};
    }
    // When no pair fits, the last two slashes are taken. The name must hold at least two;
    // NormalizeName calls this only for more than two.
    const std::size_t last = name.rfind(u'/');
    return {name.rfind(u'/', last - 1), last};
}

// Drops given names before anything else; a single word that is too long is cut.
bool ShortenName(std::u16string& name, std::size_t limit) {
    // The name comes with its surname between backslashes, and these count towards the limit. The
    // result tells whether anything was lost, so the caller can warn.
    const bool shortened = name.size() > limit;
    while (name.size() > limit) {
        const std::size_t surname = name.find(u'\\');
        // When the surname stands last, this is the end of the given names before it; otherwise it
        // is the end of the whole name, so that a suffix goes first.
        const std::size_t end =
            name.ends_with(u'\\') && surname ? name.find_last_not_of(u' ', surname - 1) : name.size() - 1;
        // The last word up to that end is removed on each round: "Anna Maria \Smith\" becomes
        // "Anna \Smith\", then "\Smith\". Only when no word is left to drop is the text cut, to
        // limit - 1 units and a closing backslash if it had one.
        const std::size_t blank = end == name.npos || end == 0 ? name.npos : name.rfind(u' ', end);
        if (name.ends_with(u'\\') && surname && end != name.npos)
            name.erase(blank == name.npos ? 0 : blank, end + 1 - (blank == name.npos ? 0 : blank));
        else if (!name.ends_with(u'\\') && blank != name.npos)
            name.erase(blank);
        else
            name = name.substr(0, limit - 1) + (name.ends_with(u'\\') ? u"\\" : u"");
        name = String_Trim(name);
    }
    return shortened;
}

}  // namespace

// The order of the tests matters: notes and reference numbers are alike for both kinds of record,
// while address, phone, medical text and other names have fields only in a person's record. With a
// family these four flags are passed over and the tag can still be taken as an event.
void GedImport::ImportFact(RecordRef record) {
    const GedTag tag = record.marriage ? Ged_MapMrgTag(tag_) : Ged_MapIndTag(tag_);
    // This settles the reserved tags only. For other tags the user's choice is found later, by
    // FactOf.
    if (IsLeftOut(tag)) return Skip();
    const int flags = Ged_TagFlags(tag);
    const RecordNo n = record.number;
    if (flags & GedTagNote) return ImportNote(record);
    if (flags & GedTagRefNum) return ImportRefNum(record, tag);
    if (!record.marriage) {
        if (flags & GedTagAddress) return ImportAddress(n);
        if (flags & GedTagPhone) {
            // The record has one phone field. The first number fills it, and a further one becomes
            // a fact, so that nothing is overwritten.
            if (!Rec_GetFieldText(file_, record, IND_PHONE).empty()) return AddFact(record, tag, Value());
            return Ind_SetFactLine(file_, n, IND_PHONE, FitPlace(line_, Value(), 80, false));
        }
        if (flags & GedTagMedical) {
            // The field takes up to 30000 units, but a further medical text becomes a fact and has
            // only place_limit.
            if (Ind_GetFactLine(file_, n, IND_MEDICAL)) return AddFact(record, tag, ReadText(place_limit));
            return ImportTextWithSources(n, IND_MEDICAL, long_text);
        }
        if (flags & GedTagName) return ImportName(n, IND_AKA);
    }
    if (flags & GedTagTypedEvent) return ImportTypedEvent(record);
    if (flags & (GedTagEvent | GedTagText)) return ImportEvent(record, tag);
    LeaveOut();
}

// A field of the record holds one; a further one becomes a fact of that name.
void GedImport::AddFact(RecordRef record, GedTag tag, const std::u16string& text) {
    Fact fact = BeginFact(record, tag, FactByName(record, Ged_TagFactName(tag)));
    fact.parts.push_back({tag, text});
    StoreFact(record, fact);
}

// A fact of that name is made when the file has none, so ask only when there is something to
// store.
FIELDCODE GedImport::FactByName(RecordRef record, const std::u16string& name) {
    return record.marriage ? Field_MrgFactByName(file_, name) : Field_IndFactByName(file_, name);
}

// Fixed facts come whatever the user chose, and without a map nothing is left out.
bool GedImport::IsLeftOut(GedTag tag) const {
    return options_.facts && Ged_IsReservedTag(tag) && !Ged_IsFixedFactTag(tag) &&
           !options_.facts->FieldOf(tag);
}

// FIELDCODE_NONE: the user left it out.
FIELDCODE GedImport::FactOf(RecordRef record, GedTag tag) {
    // Facts with a place of their own in the record; a family has two of them.
    if (record.marriage && (tag == GedMrgFact1 || tag == GedMarriageEnding)) return MRG_DATE_1;
    // The user's choice goes before names and standard places. A fact is known by the code of its
    // date, so whichever part the map names is turned into that one; a 0 is handed on and means
    // left out.
    if (options_.facts && tag != GedTEMP && !Ged_IsReservedTag(tag)) {
        const FIELDCODE field = options_.facts->FieldOf(tag);
        return field && Field_IsFactField(field) ? Field_FactPart(field, FactDate) : field;
    }
    if (tag == GedMrgFact2) return MRG_DATE_2;
    // The code is looked up once for each tag and kind of record, since the search by name may add
    // a fact to the file. Later lines with the same tag take the code from facts_.
    const auto [known, is_new] = facts_.try_emplace({record.marriage, tag}, FIELDCODE_NONE);
    const auto own = fact_names.find(tag);
    // A name that our own file gave in its header wins over the usual name of the tag.
    if (is_new)
        known->second = FactByName(record, own == fact_names.end() ? Ged_TagFactName(tag) : own->second);
    return known->second;
}

// The count of facts already there is the index of the next one: with two stored, occurrence is 2
// and first is false. Nothing is written yet, so no other fact of this code should be stored
// between this call and StoreFact.
GedImport::Fact GedImport::BeginFact(RecordRef record, GedTag tag, FIELDCODE code) {
    Fact fact;
    fact.line = line_;
    fact.tag = tag;
    fact.code = code;
    fact.occurrence = code ? Fact_Count(file_, record, code) : 0;
    fact.first = fact.occurrence == 0;
    return fact;
}

// Only ImportTypedEvent gives a fact a name of its own; the others go by their tag.
std::u16string GedImport::NameOf(const Fact& fact) {
    return fact.name.empty() ? Ged_TagFactName(fact.tag) : fact.name;
}

// Writes text and date under the same occurrence, so both land in one fact. With neither, nothing
// is written at all.
void GedImport::StoreFact(RecordRef record, const Fact& fact) {
    std::vector<TextPart> parts = fact.parts;
    std::erase_if(parts, [](const TextPart& part) { return part.text.empty(); });
    // Place, occupation and address come first; the sort is stable, so the remaining parts keep
    // the order of the file.
    std::ranges::stable_sort(parts, {}, [](const TextPart& part) { return OrderOf(part.tag); });
    std::u16string text;
    for (const TextPart& part : parts) {
        if (!text.empty()) text += ToUtf16(Label(label_separator) + Label(label_blank));
        // In a custom fact the remaining parts get their tag's name in front, since the reader
        // couldn't tell them apart. The fact's own value needs none.
        const bool named =
            Fact_Number(fact.code) >= FactCustom && OrderOf(part.tag) == 3 && part.tag != fact.tag;
        if (named) text += Ged_TagFactName(part.tag) + ToUtf16(Label(label_colon) + Label(label_blank));
        text += part.text;
    }
    // Parts that fit one by one can be too long together: a place of 200 and a cause of 100 units
    // exceed 257. The whole text goes into the note before the cut.
    if (text.size() > place_limit) {
        log.Warn(GedWarnPlaceCut, fact.line, text);
        AddNote(record, NameOf(fact) + u": " + text);
        text.resize(place_limit);
    }
    if (!text.empty()) Fact_SetLineText(file_, record, fact.code, fact.occurrence, text);
    if (fact.date == DateEmpty) return;
    if (record.marriage)
        Mrg_SetFactDate(file_, record.number, fact.code, fact.date, fact.occurrence);
    else
        Ind_SetFactDate(file_, record.number, fact.code, fact.date, fact.occurrence);
}

void GedImport::ImportRefNum(RecordRef record, GedTag tag) {
    const RecordNo n = record.number;
    const std::u16string known = record.marriage ? Mrg_GetRefNum(file_, n) : Ind_GetRefNum(file_, n);
    // The first number fills the record's own field, cut to ref_num_limit; a further one becomes a
    // fact at full length.
    if (!known.empty())
        AddFact(record, tag, Value());
    else if (const std::u16string number = FitPlace(line_, Value(), ref_num_limit, false); record.marriage)
        Mrg_SetRefNum(file_, n, number);
    else
        Ind_SetRefNum(file_, n, number);
    // Put together before the walk, because Value() would then give the text of a line below.
    const std::u16string name = Ged_TagFactName(tag) + u" " + Value();
    Inside([&](GedTag below) { below == GedTYPE ? KeepInNote(record, name) : LeaveOut(); });
}

// What a fact has no part for, with the fact's name: "Death: Age 72y".
void GedImport::KeepInNote(RecordRef record, const Fact& fact) { KeepInNote(record, NameOf(fact)); }

void GedImport::KeepInNote(RecordRef record, std::u16string_view fact) {
    // A line whose tag_ is 0 adds no name, and the text follows the fact's name directly. An empty
    // line leaves no note.
    const std::u16string what = tag_ ? Ged_TagFactName(tag_) + u" " : std::u16string();
    if (const std::u16string text = Flat(); !text.empty())
        AddNote(record, std::u16string(fact) + u": " + what + text);
}

// Serves both kinds of event. ImportTypedEvent calls it before fact.code is set, so it must take
// SOUR lines itself: a citation here is stored at once under code and occurrence.
void GedImport::ImportEventLine(RecordRef record, Fact& fact, GedTag tag) {
    switch (tag) {
        case GedFAMC: return record.marriage ? LeaveOut() : ImportEventParents(record.number, fact.tag);
        case GedDATE:
            // has_date is set even if the date can't be read, which lets ImportEvent put a word
            // such as "Dead" in its place. A second DATE line replaces the date of the first.
            fact.date = ReadDate(record, fact);
            fact.has_date = true;
            break;
        case GedPLAC:
        case GedSTAT:
        case GedTEMP: {
            // Reading the text can move line_ on, and a warning should show the line where the
            // place began.
            const GedLine line = line_;
            fact.parts.push_back({tag, FitPlace(line, ReadText(long_text), place_limit)});
            break;
        }
        // The first death has a field for its cause, with sources of its own. For other events the
        // cause is a part of the text.
        case GedCAUS:
            if (fact.code == IND_DATE_1 && fact.first)
                return ImportTextWithSources(record.number, IND_DEATH_CAUSE, place_limit);
            [[fallthrough]];
        case GedQUAY: fact.parts.push_back({tag, ReadText(place_limit)}); break;
        case GedADDR: fact.parts.push_back({tag, ReadAddress()}); break;
        case GedAGE:
        case GedAGNC:
        case GedTYPE:
        case GedRELI:
        case GedPHON:
        case GedHUSB:
        case GedWIFE: return KeepInNote(record, fact);
        case GedASSO: return ImportAssociate(record);
        case GedNOTE: return ImportNote(record);
        case GedSOUR: return ImportCitation(record, fact.code, fact.occurrence);
        default: return LeaveOut();
    }
}

void GedImport::ImportEvent(RecordRef record, GedTag tag) {
    if (line_.IsPointer()) return LeaveOut();  // to a kind of record that isn't kept
    const FIELDCODE code = FactOf(record, tag);
    if (!code) return Skip();  // the user left it out
    // Taken before ReadText can move line_: Below needs the level of the event itself.
    const int level = line_.level;
    Fact fact = BeginFact(record, tag, code);
    const std::u16string value = ReadText(long_text);
    if (!IsYesOrNo(value)) fact.parts.push_back({tag, value});
    Below(level, [&](GedTag below) { ImportEventLine(record, fact, below); });
    // "1 DEAT Y": it happened, whenever that was.
    const bool has_cause = code == IND_DATE_1 && Ind_GetFactLine(file_, record.number, IND_DEATH_CAUSE);
    // The cause went straight into the record and isn't among the parts, so it is asked for
    // separately. A count that differs from the occurrence means that a line below has already
    // stored something there.
    const bool is_bare =
        fact.parts.empty() && !has_cause && Fact_Count(file_, record, code) == fact.occurrence;
    // "1 DEAT" with nothing below gets "Dead", and so does "1 DEAT Y" with a place. "1 DEAT" with
    // only a place gets no word, because the place alone makes the fact. A bare second death is no
    // longer the first and gets "Unknown".
    if (IsYes(value) && fact.date == DateEmpty && (is_bare || fact.has_date || !value.empty())) {
        if (fact.first && tag == GedDEAT)
            fact.date = DateOfWord(u"Dead");
        else if (fact.first && tag == GedMARR)
            fact.date = DateOfWord(u"Married");
        else if (is_bare && !SaysNothingAlone(tag))
            fact.date = DateOfWord(u"Unknown");
    }
    StoreFact(record, fact);
}

// The name of the fact comes from a TYPE line that may stand behind other lines, so code and
// occurrence are found only after the walk. Until then parts, date and citations are held back.
void GedImport::ImportTypedEvent(RecordRef record) {
    constexpr int text_event = 11555;
    Fact fact;
    fact.line = line_;
    fact.tag = GedEVEN;
    fact.name = String_Load(text_event);
    std::u16string type;
    std::vector<Citation> citations;
    const int level = line_.level;
    const std::u16string value = ReadText(long_text);
    Below(level, [&](GedTag tag) {
        // Only the first type names the fact; a further one goes to ImportEventLine and ends in
        // the note.
        if (tag == GedTYPE && type.empty())
            fact.name = type = Value();
        else if (tag == GedSOUR)
            citations.push_back(ReadCitation());  // the type may still come
        else
            ImportEventLine(record, fact, tag);
    });
    const Fact place = BeginFact(record, GedEVEN, FactByName(record, fact.name));
    fact.code = place.code;
    fact.occurrence = place.occurrence;
    if (!IsYesOrNo(value)) fact.parts.push_back({GedEVEN, value});
    // The fact's label can't hold a type of this length, so the full wording is also kept in the
    // text.
    if (type.size() > FactLabelMaxLength) fact.parts.push_back({GedTYPE, type});
    // With no date, text or source there would be nothing to store, and the event would be lost.
    if (fact.date == DateEmpty && fact.parts.empty() && citations.empty()) fact.date = DateOfWord(u"Unknown");
    StoreFact(record, fact);
    for (const Citation& citation : citations) AddCitation(record, fact.code, fact.occurrence, citation);
}

// The text replaces what the field held. Its citations go to occurrence 0, as the field holds one
// text.
void GedImport::ImportTextWithSources(RecordNo individual, FIELDCODE field, std::size_t limit) {
    const int level = line_.level;
    Ind_SetFactLine(file_, individual, field, ReadText(limit));
    Below(level,
          [&](GedTag tag) { tag == GedSOUR ? ImportCitation(IndRef(individual), field, 0) : LeaveOut(); });
}

// Of a fact: one text. The parts often say again what the address itself says.
std::u16string GedImport::ReadAddress() {
    const int level = line_.level;
    std::u16string address = ReadText(place_limit);
    Below(level, [&](GedTag tag) {
        const bool is_part = tag == GedADR1 || tag == GedADR2 || tag == GedCITY || tag == GedSTAE ||
                             tag == GedPOST || tag == GedCTRY;
        if (!is_part) return LeaveOut();
        const std::u16string part = Value();
        // "12 High Street, Leeds" with the city "Leeds" and the code "LS1" gives "12 High Street,
        // Leeds, LS1". An empty part is always found and adds nothing. The result may exceed
        // place_limit; StoreFact then cuts it.
        if (address.find(part) == address.npos) address += (address.empty() ? u"" : u", ") + part;
    });
    return address;
}

void GedImport::ImportAddress(RecordNo individual) {
    // One filled field is enough to make the whole new address a fact, so that two addresses never
    // mix. The loop and next++ below rely on the field codes following each other.
    for (FIELDCODE field = IND_STREET_1; field <= IND_COUNTRY; ++field)
        if (!Rec_GetFieldText(file_, IndRef(individual), field).empty())
            return AddFact(IndRef(individual), GedADDR, ReadAddress());
    // Takes the line being read at the time of the call. An empty value leaves the field as it is.
    const auto store = [&](FIELDCODE field) {
        if (!line_.value.empty())
            Ind_SetFactLine(file_, individual, field, FitPlace(line_, Value(), 80, false));
    };
    // The field for the next CONT line. Each tagged part moves it behind itself, so untagged lines
    // go on from there; once past the country they are left out.
    FIELDCODE next = IND_STREET_2;
    store(IND_STREET_1);
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedADR1:
                store(IND_STREET_1);
                next = IND_STREET_2;
                break;
            case GedADR2:
                store(IND_STREET_2);
                next = IND_CITY;
                break;
            case GedCITY:
                store(IND_CITY);
                next = IND_STATE;
                break;
            case GedSTAE:
                store(IND_STATE);
                next = IND_ZIP;
                break;
            case GedPOST:
                store(IND_ZIP);
                next = IND_COUNTRY;
                break;
            case GedCTRY: store(IND_COUNTRY); break;
            case GedPHON: store(IND_PHONE); break;
            case GedCONT:
                if (next > IND_COUNTRY) return LeaveOut();
                store(next++);
                break;
            default: LeaveOut();
        }
    });
}

// field is where the name should go, but a TYPE line or an "also known as" name already there can
// change it. Parts from the lines below are added to a copy, while written stays as the line had
// it for comparison.
void GedImport::ImportName(RecordNo individual, FIELDCODE field) {
    const RecordRef record = IndRef(individual);
    if (line_.IsPointer()) return ImportAssociate(record);  // who may be the same person
    const GedLine line = line_;
    const std::u16string written = Value();
    std::u16string name = written;
    std::vector<Citation> citations;
    Inside([&](GedTag tag) {
        const std::u16string part = Value();
        // An empty part counts as known, so it never adds stray blanks or quotes.
        const bool known = written.find(part) != written.npos;
        switch (tag) {
            // The name should hold its parts; some programs leave the rarer ones to these lines.
            case GedNPFX:
                // A prefix missing from the name becomes the title if that is free and the prefix
                // fits; otherwise it goes in front of the name.
                if (known) break;
                if (part.size() <= title_limit && Ind_GetTitle(file_, individual).empty())
                    Ind_SetTitle(file_, individual, part);
                else
                    name = part + u" " + name;
                break;
            case GedNSFX:
                if (!known) name += u" " + part;
                break;
            case GedNICK:
                // The nickname goes before the surname: "John /Smith/" with "Jack" becomes "John
                // "Jack" /Smith/".
                if (!known) name.insert(std::min(name.find(u'/'), name.size()), u"\"" + part + u"\" ");
                break;
            case GedGIVN:
                // Only an empty NAME line is built up from its parts. The given name goes in front
                // and the surname behind, so their order in the file doesn't matter.
                if (written.empty())
                    name = part + u" " + name;
                else if (!known)
                    LeaveOut();
                break;
            case GedSURN:
                if (written.empty())
                    name += u" /" + part + u"/";
                else if (!known)
                    LeaveOut();
                break;
            case GedSPFX:
                if (!known) LeaveOut();
                break;
            case GedTYPE:
                if (const std::u16string type = String_Convert(part, CharLower); type == u"aka")
                    field = IND_AKA;
                else if (type != u"birth")
                    KeepInNote(record, PlainName(written));
                break;
            case GedMarriedName: KeepInNote(record, PlainName(written)); break;
            case GedNOTE: ImportNote(record); break;
            case GedSOUR: citations.push_back(ReadCitation()); break;
            default: LeaveOut();
        }
    });
    // NormalizeName will cut such a name, so the note keeps it whole.
    if (const std::u16string plain = PlainName(name); plain.size() > name_limit)
        AddNote(record, Ged_TagFactName(GedNAME) + u": " + plain);
    const NameValue value = NormalizeName(name, line);
    if (value.text.empty()) return;
    // The record holds one name of this kind; a further one is added as another name, behind those
    // already there.
    if (field == IND_AKA && Ind_HasAka(file_, individual)) field = IND_NAME;
    const int occurrence = field == IND_NAME ? Fact_Count(file_, record, IND_NAME) : 0;
    Ind_SetName(file_, individual, field, value, occurrence);
    for (const Citation& citation : citations) AddCitation(record, IND_NAME, occurrence, citation);
}

// Turns the slashes of GEDCOM into the backslashes that mark a surname in the family file, and
// makes the name fit. The line is only for warnings.
NameValue GedImport::NormalizeName(std::u16string name, const GedLine& line) {
    const std::u16string written = name;
    if (options_.drop_underscores) Replace(name, u'_', u' ');
    std::erase(name, u'\\');  // our own mark for surnames
    const auto slashes = std::ranges::count(name, u'/');
    // Two slashes become marks, and the others stay in the name as ordinary characters.
    if (slashes > 2) {
        const Slashes surname = FindSurname(name);
        name[surname.open] = name[surname.close] = u'\\';
        log.Warn(GedWarnSlashes, line, written);
    } else {
        // A single slash gets its partner at the end: "John /Smith" becomes "John \Smith\". A name
        // without slashes gets an empty surname, so that its last word isn't taken for one.
        Replace(name, u'/', u'\\');
        if (!name.empty() && slashes < 2) name += slashes ? u"\\" : u" \\\\";  // no slashes: no surname
    }
    std::u16string plain = name;
    std::erase(plain, u'\\');
    plain = String_Trim(plain);
    // Marks that change nothing are left out: people see the name as they would type it.
    const auto same = [](const NameValue& a, const NameValue& b) {
        return Name_GetPart(a, NameSurname) == Name_GetPart(b, NameSurname) &&
               Name_GetPart(a, NameGiven) == Name_GetPart(b, NameGiven);
    };
    const NameValue value = Name_SetText(name);
    // Tried before shortening, since the marks take room too: a name that just fits without them
    // would lose a word with them.
    if (plain.size() <= name_limit)
        if (NameValue plain_value = Name_SetText(plain); same(value, plain_value)) return plain_value;
    name = String_Trim(name);
    if (ShortenName(name, name_limit)) log.Warn(GedWarnNameCut, line, written);
    return Name_SetText(name);
}

// What the family file's dates can't say stays readable in the note.
DateValue GedImport::ReadDate(RecordRef record, const Fact& fact) {
    // Text in brackets is kept in the note even when a date could be read beside it, because the
    // date alone wouldn't show it.
    const std::u16string text = Value();
    const DateValue date = ParseDate(text);
    if (text.find(u'(') != text.npos || (date == DateEmpty && !text.empty())) {
        KeepInNote(record, fact);
        return date;
    }
    // A phrase is known by the text of its tag. A time is kept as well, except for that of a
    // change.
    Inside([&](GedTag tag) {
        const bool says_more = line_.tag == "PHRASE" || (tag == GedTIME && fact.tag != GedCHAN);
        says_more ? KeepInNote(record, fact) : LeaveOut();
    });
    return date;
}

// Reads the text as it stands first and alters it only after a failure, so a date that is
// understood is never changed by the looser attempts.
DateValue GedImport::ParseDate(std::u16string text) {
    // Version 7 names calendars by plain words. We write dates as they were written.
    for (const std::u16string_view calendar : {u"GREGORIAN ", u"JULIAN "})
        for (std::size_t at; (at = text.find(calendar)) != text.npos;) text.erase(at, calendar.size());
    // No date is no mistake: only text that can't be read brings a warning.
    if (text.empty()) return DateEmpty;
    DateParse parsed = DateFromString(&file_, text);
    // Second attempt, for dates such as "May 3, 1900" or "3_MAY_1900".
    if (parsed.error == DateNotUnderstood) {
        std::erase(text, u',');
        Replace(text, u'_', u' ');
        parsed = DateFromString(&file_, text);
    }
    // Here the first year was understood but not what follows it, so only the text before the
    // first slash or hyphen is tried: "1750/48" is read as "1750".
    if (parsed.error == DateNoDoubleYear || parsed.error == DateReversed || parsed.error == DateOutOfRange)
        parsed = DateFromString(&file_, text.substr(0, text.find_first_of(u"/-")));
    // Exchange files write years in full.
    if (parsed.error == DateTwoDigitYear) parsed.error = DateNotUnderstood;
    if (!parsed.error) return parsed.date;
    Warn(GedWarnDate);
    return DateEmpty;
}

std::u16string GedImport::FitPlace(const GedLine& line, std::u16string text, std::size_t limit,
                                   bool is_place) {
    // Comes before the length is checked, because spacing can lengthen the text: "a,b" becomes "a,
    // b".
    if (is_place && options_.space_places) text = SpaceCommas(text);
    if (text.size() <= limit) return text;
    log.Warn(GedWarnPlaceCut, line, text);
    // The user chooses which end survives. Places usually run from small to large, so cutting the
    // start keeps the country.
    return options_.keep_place_start ? text.substr(0, limit) : text.substr(text.size() - limit);
}
