// What a record has one field for: title, phone, reference number, address, medical notes. A second one of a
// kind becomes a fact of that name.
#include <algorithm>
#include <array>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/own_files.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// Both limits count UTF-16 units. The shorter one also holds for a phone number.
constexpr std::size_t address_line_limit = 80, text_limit = 30000;

// A blank behind every comma. Empty levels stay: ", , Wiltshire, England".
std::u16string SpaceCommas(const std::u16string& text) {
    // Each comma brings its own blank, and blanks that follow in the text are dropped: "Bath,
    // Somerset" becomes "Bath, Somerset", and text that is spaced already stays as it is. The trim
    // takes away the blank that a comma at the end gets.
    std::u16string spaced;
    for (const char16_t c : text) {
        if (c == u' ' && spaced.ends_with(u", ")) continue;
        spaced += c;
        if (c == u',') spaced += u' ';
    }
    return String_Trim(spaced);
}

// The field that a part of an address names; 0 for other tags.
FIELDCODE AddressField(GedTag tag) {
    switch (tag) {
        case GedADR1: return IND_STREET_1;
        case GedADR2: return IND_STREET_2;
        case GedCITY: return IND_CITY;
        case GedSTAE: return IND_STATE;
        case GedPOST: return IND_ZIP;
        case GedCTRY: return IND_COUNTRY;
        default: return FIELDCODE_NONE;
    }
}

// Since version 5.5.1. There is no field for it.
bool IsThirdLine(const GedLine& line) { return line.tag == "ADR3"; }

}  // namespace

// Sends the current line to the one method that stores it, and the first test that fits wins. So
// the order counts: the tests for an individual's fields come before the general ones for events,
// which would otherwise take lines that have a field of their own.
void GedImport::ImportField(RecordRef record) {
    const GedTag tag = record.marriage ? Ged_MapMrgTag(tag_) : Ged_MapIndTag(tag_);
    if (IsLeftOut(tag)) return Skip();
    const int flags = Ged_TagFlags(tag);
    const RecordNo n = record.number;
    if (NamesPerson()) return ImportAssociate(record);
    if (flags & GedTagNote) return ImportNote(record);
    if (flags & GedTagRefNum) return ImportRefNum(record, tag);
    if (!record.marriage) {
        if (tag == GedTITL) return ImportTitle(n);
        if (flags & GedTagAddress) return ImportAddress(n);
        if (flags & GedTagPhone) return ImportPhone(n);
        if (flags & GedTagMedical)
            return Ind_GetFactLine(file_, n, IND_MEDICAL) ? ImportEvent(record, tag)
                                                          : ImportTextWithSources(n, IND_MEDICAL);
        if (flags & GedTagName || line_.tag == "_AKA") return ImportName(n, IND_AKA);
    }
    if (flags & GedTagTypedEvent) return ImportTypedEvent(record);
    if (flags & (GedTagEvent | GedTagText)) return ImportEvent(record, tag);
    if (flags & (GedTagAddress | GedTagPhone)) {  // of a family
        if (const std::u16string text = Flat(true); !text.empty())
            AddNote(record, Ged_TagFactName(tag) + u": " + text);
        return;
    }
    if (record.marriage && tag_ && Ged_IsAttributeTag(tag_))
        return AddNote(record, ReadRemark());  // 4 children
    // A line without a value may still have something to tell in the lines below it, so it is kept
    // as an event, like foreign words. Only a bare tag with a value gets as far as KeepContact,
    // which keeps it when the tag is in NoteContacts.
    const bool may_hold_more = line_.value.empty() && line_.tag != "OBJE" && !Ged_IsProgramsOwn(line_.tag);
    may_hold_more || IsForeign(line_) || HoldsForeignWords() ? KeepForeignEvent(record)
                                                             : KeepContact(record, ToUtf16(line_.tag));
}

// How else to reach somebody. There is no field for it, but nobody wants to look it up again.
void GedImport::KeepContact(RecordRef record, std::u16string_view what) {
    IsContact(line_) ? KeepInNote(record, what) : LeaveOut();
}

bool GedImport::IsContact(const GedLine& line) {
    return std::ranges::count(NoteContacts, ToUtf16(line.tag)) > 0;
}

// The field holds the title alone. When the file also tells when, where or by whom it was given, it is a
// fact, too.
void GedImport::ImportTitle(RecordNo individual) {
    const RecordRef record = IndRef(individual);
    Fact fact = BeginFact(record, GedTITL, FIELDCODE_NONE);
    fact.what = Ged_OneLine(ReadTitle(), u" ");
    ReadEventLines(record, fact);
    // The first title fills the field. If it came with nothing else, that is all; with a date,
    // say, it goes on and is stored as a fact as well. A later title leaves the field alone and
    // becomes a fact even when it is bare.
    if (Ind_GetTitle(file_, individual).empty()) {
        Ind_SetTitle(file_, individual, FitField(record, fact.Name(), fact.line, fact.what, TitleMaxLength));
        if (fact.date == DateEmpty && fact.place.empty() && fact.address.empty() && fact.notes.empty() &&
            fact.citations.empty())
            return;
    }
    // The fact began without a code, since a bare title needs none. The number of facts that the
    // record has of this code is the place of the new one behind them.
    fact.code = FactOf(record, GedTITL);
    fact.occurrence = Fact_Count(file_, record, fact.code);
    StoreFact(record, fact);
}

void GedImport::ImportPhone(RecordNo individual) {
    // Has to be asked before anything is read: ImportEvent starts from the same current line.
    if (!Rec_GetFieldText(file_, IndRef(individual), IND_PHONE).empty())
        return ImportEvent(IndRef(individual), GedPHON);
    // A copy, because reading moves line_ on. The warning in FitField must name the line that the
    // phone stood on, and the order in which arguments are evaluated isn't fixed.
    const GedLine line = line_;
    Ind_SetFactLine(
        file_, individual, IND_PHONE,
        FitField(IndRef(individual), Ged_TagFactName(GedPHON), line, ReadLine(), address_line_limit));
}

void GedImport::ImportRefNum(RecordRef record, GedTag tag) {
    const RecordNo n = record.number;
    const GedLine line = line_;
    const std::u16string number = ReadLine();
    // A number that is too long isn't cut, as a part of it would be a different number. It becomes
    // a fact, just like a second one.
    const bool is_taken = !(record.marriage ? Mrg_GetRefNum(file_, n) : Ind_GetRefNum(file_, n)).empty();
    if (is_taken || number.size() > GedRefNumLimit)
        AddFact(record, tag, line, number);
    else
        (record.marriage ? Mrg_SetRefNum : Ind_SetRefNum)(file_, n, number);
    // The field has no room for a type, so it goes into a note that repeats the number and thus
    // shows which one it belongs to.
    Below(line.level, [&](GedTag below) {
        below == GedTYPE ? KeepInNote(record, Ged_TagFactName(tag) + u" " + number) : LeaveOut();
    });
}

void GedImport::ImportTextWithSources(RecordNo individual, FIELDCODE field) {
    const GedLine line = line_;
    Ind_SetFactLine(file_, individual, field,
                    field == IND_MEDICAL ? ReadText(text_limit) : ReadLine(text_limit));
    const std::u16string name = Ged_TagFactName(field == IND_MEDICAL ? GedMedical : GedCAUS);
    std::vector<Citation> citations;
    Below(line.level, [&](GedTag tag) {
        tag == GedSOUR   ? ReadCitation(citations)
        : tag == GedNOTE ? ImportNote(IndRef(individual))
        : tag            ? KeepInNote(IndRef(individual), name)
                         : LeaveOut();
    });
    // The citations are gathered while the lines below are read and are attached in one go, to
    // occurrence 0 of the field that was filled above.
    AddCitations(IndRef(individual), field, 0, line, citations);
}

// Of a fact: one text. The parts often say again what the address itself says.
std::u16string GedImport::ReadAddress() {
    // Taken before ReadText moves on, since Below needs the level of the address itself.
    const int level = line_.level;
    std::u16string address = ReadText();
    Below(level, [&](GedTag tag) {
        if (!AddressField(tag) && !IsThirdLine(line_)) return LeaveOut();
        const std::u16string part = ReadLine();
        // With "12 High St, Leeds" a city "Leeds" adds nothing, while a country "England" gives
        // "12 High St, Leeds, England".
        if (!Ged_HoldsWords(address, part)) address += (address.empty() ? u"" : u", ") + part;
    });
    return address;
}

// Its lines fill the fields in turn, empty ones too. Where parts name their fields, the lines often say the
// same again: what they say beyond that is about the street.
void GedImport::ImportAddress(RecordNo individual) {
    const RecordRef record = IndRef(individual);
    const GedLine line = line_;
    // One filled field is enough to make the whole new address a fact. Two addresses are never
    // mixed in the fields. The loop, like the array below, needs the codes from IND_STREET_1 to
    // IND_COUNTRY to follow one another.
    for (FIELDCODE field = IND_STREET_1; field <= IND_COUNTRY; ++field)
        if (!Rec_GetFieldText(file_, record, field).empty())
            return AddFact(record, GedADDR, line, ReadAddress());

    std::array<std::u16string, IND_COUNTRY - IND_STREET_1 + 1> fields;
    std::vector<std::u16string> homeless;
    FIELDCODE next = IND_STREET_1;
    // Puts a text into its field and sends whatever stood there to `homeless`: after the cities
    // "Leeds" and "York" the field holds "York". A text beyond the country is homeless itself.
    // `next` moves on before the test for empty text, so that an empty line still uses up its
    // field.
    const auto put = [&](FIELDCODE field, std::u16string text) {
        next = field + 1;
        if (text.empty()) return;
        if (field <= IND_COUNTRY) std::swap(fields[static_cast<std::size_t>(field - IND_STREET_1)], text);
        if (!text.empty()) homeless.push_back(std::move(text));
    };
    const std::u16string lines = ReadText();
    Below(line.level, [&](GedTag tag) {
        if (tag == GedPHON) return ImportField(record);
        if (IsThirdLine(line_)) return homeless.push_back(ReadLine());
        // A continuation that comes after a part goes to the field behind that part: after ADR1 it
        // fills the second street line.
        const FIELDCODE field = tag == GedCONT ? next : AddressField(tag);
        field ? put(field, ReadLine()) : KeepContact(record, ToUtf16(line_.tag));
    });
    std::u16string parts;
    for (const std::u16string& part : fields)
        if (!part.empty()) parts += part + u" ";
    next = IND_STREET_1;
    // At the last line `end` is the size of the text, so `at` goes past it and the loop stops.
    // "A\r\nB" has size 4: the lines start at 0 and 3, and 6 ends it.
    for (std::size_t at = 0, end; at <= lines.size(); at = end + 2) {
        end = std::min(lines.find(u"\r\n", at), lines.size());
        const std::u16string text = lines.substr(at, end - at);
        // Without parts the lines fill the fields in turn and `rest` stays empty. With parts only
        // the words that these don't have are of interest, and a line that merely repeats them is
        // dropped.
        std::u16string rest = parts.empty() ? u"" : Ged_BeyondWords(text, parts);
        if (parts.empty()) put(next, text);
        if (rest.empty()) continue;
        // Only for the first line, when it shares nothing with the parts: "Rose Cottage" above an
        // ADR1 of "5 Mill Lane" moves the lane to the second street line and takes the first.
        if (!at && rest == text && fields[1].empty())
            std::swap(fields[0], fields[1]);  // a name above the street
        (fields[0].empty()   ? fields[0]
         : fields[1].empty() ? fields[1]
                             : homeless.emplace_back()) = std::move(rest);
    }
    for (FIELDCODE field = IND_STREET_1; const std::u16string& text : fields) {
        if (!text.empty())
            Ind_SetFactLine(file_, individual, field,
                            FitField(record, Ged_TagFactName(GedADDR), line, text, address_line_limit));
        ++field;
    }
    // Comes after the fields have their final texts, so that a text which one of them contains
    // isn't noted again.
    for (const std::u16string& text : homeless)
        if (std::ranges::none_of(fields, [&](const std::u16string& in) { return in.find(text) != in.npos; }))
            AddNote(record, Ged_TagFactName(GedADDR) + u": " + text);
}

// Returns what fits into the field. A text that is too long is first kept whole in a note, under
// the name `what`, so the cut loses nothing.
std::u16string GedImport::FitField(RecordRef record, std::u16string_view what, const GedLine& line,
                                   std::u16string text, std::size_t limit) {
    if (text.size() <= limit) return text;
    Warn(GedWarnPlaceCut, line, text);
    AddNote(record, std::u16string(what) + u": " + text);
    return Cut(std::move(text), limit);
}

// Keeps the start or the end of the text, as the options say, and never splits a character of two
// units. For the end, `start` moves forward to the next whole character: with 10 units and a limit
// of 6 it begins at 4, or at 5 when 4 is inside a character, and then five units remain.
std::u16string GedImport::Cut(std::u16string text, std::size_t limit) const {
    if (text.size() <= limit) return text;
    if (options_.keep_place_start) return String_Trim(text.substr(0, Text_CharacterStart(text, limit)));
    std::size_t start = text.size() - limit;
    while (start < text.size() && Text_CharacterStart(text, start) != start) ++start;
    return String_Trim(text.substr(start));
}

std::u16string GedImport::ReadPlace(RecordRef record, Fact& fact) {
    const int level = line_.level;
    std::u16string place = ReadText();
    Below(level, [&](GedTag tag) {
        tag == GedNOTE        ? fact.notes.push_back(NoteFor(record))
        : tag == GedSOUR      ? ReadCitation(fact.citations)
        : HoldsForeignWords() ? fact.notes.push_back(ReadForeignRemark())
                              : LeaveOut();
    });
    // Notes and citations from below the place are in the fact by now and stay there, even though
    // the place comes back empty.
    if (place.find_first_not_of(u", ") == place.npos) return {};  // its levels are all empty
    // The blanks are only for looks. If they would push the place over PlaceLimit, it stays as it
    // was written.
    if (options_.space_places)
        if (std::u16string spaced = SpaceCommas(place); spaced.size() <= PlaceLimit)
            place = std::move(spaced);
    return place;
}
