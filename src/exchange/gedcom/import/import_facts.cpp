// Events and attributes become facts: a date, one text, citations.
#include <algorithm>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/measures.h"
#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"

namespace {

constexpr int label_blank = 487, label_colon = 489, label_separator = 491, label_yes = 496;

// A family file has room for about 1,000 names of facts about people and 500 about marriages. Events that
// name themselves leave some for the tags, and for the user.
constexpr std::size_t most_individual_names = 850, most_marriage_names = 400;

// Which parts of a fact's text come first.
enum PartOrder { PartPlace, PartOccupation, PartAddress, PartOther };
PartOrder OrderOf(GedTag tag) {
    return tag == GedPLAC   ? PartPlace
           : tag == GedOCCU ? PartOccupation
           : tag == GedADDR ? PartAddress
                            : PartOther;
}

// Behind an event's tag: it happened.
bool IsYes(std::u16string_view value) {
    static const std::u16string yes = ToUtf16(Label(label_yes));
    return value.empty() || value == u"Y" || value == u"y" ||
           (value.size() == yes.size() && String_Convert(value, CharLower) == yes);
}

// Everybody was born, and the family's record tells the others.
bool SaysNothingAlone(GedTag tag) {
    return tag == GedBIRT || tag == GedADOP || tag == GedFostering || tag == GedDIV || tag == GedANUL ||
           tag == GedMarriageEnding || Ged_IsAttributeTag(tag);
}

// "Birth", or "Birth of Garner, Lewis". "Marriage of convenience" says more.
bool OnlyRepeats(std::u16string_view type, const std::u16string& event) {
    const std::u16string lower = String_Convert(type, CharLower), name = String_Convert(event, CharLower);
    if (!lower.starts_with(name + u" of ")) return lower == name;
    const std::u16string_view whose = type.substr(name.size() + 4);
    return whose != std::u16string_view(lower).substr(name.size() + 4) || whose.find(u',') != whose.npos;
}

}  // namespace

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

void GedImport::StoreFact(RecordRef record, Fact& fact) {
    std::vector<TextPart>& parts = fact.parts;
    std::erase_if(parts, [](const TextPart& part) { return part.text.empty(); });
    // A place stays as it is written. An address stands in only for one that is missing.
    if (const auto place = std::ranges::find(parts, GedPLAC, &TextPart::tag);
        place != parts.end() && fact.tag != GedADDR) {
        for (const TextPart& part : parts)
            if (const std::u16string rest =
                    part.tag == GedADDR ? Ged_BeyondWords(part.text, place->text) : u"";
                !rest.empty())
                AddNote(record, fact.Name() + u": " + Ged_TagFactName(GedADDR) + u" " + rest);
        std::erase_if(parts, [](const TextPart& part) { return part.tag == GedADDR; });
    }
    if (parts.size() > 1)
        std::ranges::stable_sort(parts, {}, [](const TextPart& part) { return OrderOf(part.tag); });
    const auto join = [&](std::size_t longest_part) {
        std::u16string text;
        for (const TextPart& part : parts) {
            if (!text.empty()) text += ToUtf16(Label(label_separator) + Label(label_blank));
            if (Field_IsCustomFact(fact.code) && OrderOf(part.tag) == PartOther && part.tag != fact.tag)
                text += Ged_TagFactName(part.tag) + ToUtf16(Label(label_colon) + Label(label_blank));
            text += Cut(Ged_OneLine(part.text, part.tag == GedPLAC || part.tag == GedADDR ? u", " : u" "),
                        longest_part);
        }
        return text;
    };
    std::u16string text = join(NoLimit);
    if (text.size() > PlaceLimit) {
        Warn(GedWarnPlaceCut, fact.line, text);
        AddNote(record, fact.Name() + u": " + text);
        text = join(PlaceLimit);  // the place comes first, and stays
        text.resize(Text_CharacterStart(text, std::min(text.size(), PlaceLimit)));
    }
    if (!text.empty()) Fact_SetLineText(file_, record, fact.code, fact.occurrence, text);
    if (fact.date != DateEmpty && record.marriage)
        Mrg_SetFactDate(file_, record.number, fact.code, fact.date, fact.occurrence);
    else if (fact.date != DateEmpty)
        Ind_SetFactDate(file_, record.number, fact.code, fact.date, fact.occurrence);
    AddCitations(record, fact.code, fact.occurrence, fact.line, fact.citations);
}

void GedImport::AddFact(RecordRef record, GedTag tag, const GedLine& line, std::u16string text) {
    Fact fact = BeginFact(record, tag, FactOf(record, tag));
    fact.line = line;
    fact.parts.push_back({tag, std::move(text)});
    StoreFact(record, fact);
}

void GedImport::ImportEventLine(RecordRef record, Fact& fact, GedTag tag) {
    switch (tag) {
        case GedFAMC: return record.marriage ? LeaveOut() : ImportEventParents(record.number, fact.tag);
        case GedDATE: return ImportDate(record, fact);
        case GedPLAC:
        case GedSTAT:
        case GedTEMP: return fact.parts.push_back({tag, ReadPlace(record)});
        case GedCAUS:
            if (fact.code == IND_DATE_1 && !fact.occurrence &&
                !Ind_GetFactLine(file_, record.number, IND_DEATH_CAUSE))
                return ImportTextWithSources(record.number, IND_DEATH_CAUSE);
            [[fallthrough]];
        case GedQUAY: return fact.parts.push_back({tag, ReadText()});
        case GedADDR: return fact.parts.push_back({tag, ReadAddress()});
        case GedTYPE:
            if (OnlyRepeats(reader_.Text(line_.value), fact.Name())) return LeaveOut(GedWarnRepeatedType);
            [[fallthrough]];
        case GedAGE:
        case GedAGNC:
        case GedRELI:
        case GedPHON:
        case GedHUSB:
        case GedWIFE: return KeepInNote(record, fact.Name());
        case GedASSO: return ImportAssociate(record);
        case GedNOTE: return ImportNote(record);
        case GedSOUR: return ReadCitation(fact.citations);
        default: return KeepContact(record, fact.Name());
    }
}

void GedImport::ImportEvent(RecordRef record, GedTag tag) {
    if (line_.IsPointer()) return LeaveOut();  // to a kind of record that isn't kept
    Fact fact = BeginFact(record, tag, FactOf(record, tag));
    const std::u16string value = ReadText();
    const bool says_yes = Ged_IsAttributeTag(tag) ? value.empty() : IsYes(value);
    if (!says_yes) fact.parts.push_back({tag, value});
    Below(fact.line.level, [&](GedTag below) { ImportEventLine(record, fact, below); });
    // Some programs give everybody an empty death. Where the dead are published, only a "Y" will do.
    if (tag == GedDEAT && value.empty() && Vkw_Edition() == EditionBatch) fact.is_denied = true;
    if (fact.date == DateEmpty && !fact.is_denied) {
        // "1 DEAT Y": it happened, whenever that was.
        const bool has_cause =
            fact.code == IND_DATE_1 && Ind_GetFactLine(file_, record.number, IND_DEATH_CAUSE);
        const bool is_bare = fact.parts.empty() && fact.citations.empty() && !has_cause;
        const bool happened = says_yes && (is_bare || fact.has_date || !value.empty());
        if (happened && (tag == GedDEAT || tag == GedMARR))
            fact.date = DateOfWord(tag == GedDEAT ? u"Dead" : u"Married");
        else if ((is_bare && !SaysNothingAlone(tag)) || (fact.has_date && options_.from_archive))
            fact.date = DateOfWord(u"Unknown");
    }
    StoreFact(record, fact);
}

// "1 EVEN", "2 TYPE Shipwreck": which fact it is may be told last.
void GedImport::ImportTypedEvent(RecordRef record) {
    Fact fact = BeginFact(record, GedEVEN, FIELDCODE_NONE);
    const std::u16string value = ReadText();
    // One program writes a person's own address and phone as an event.
    const bool holds_fields = !record.marriage && producer.starts_with(u"CFT");
    bool held_fields = false;
    Below(fact.line.level, [&](GedTag tag) {
        if (tag == GedTYPE && fact.name.empty()) {
            fact.name = ReadLine();
        } else if (holds_fields && (tag == GedADDR || tag == GedPHON)) {
            ImportField(record);
            held_fields = true;
        } else {
            ImportEventLine(record, fact, tag);
        }
    });
    const bool is_bare = fact.date == DateEmpty && fact.parts.empty() && fact.citations.empty();
    if (is_bare && held_fields && value.empty()) return;
    if (is_bare && !record.marriage && Ged_ReadMeasure(file_, record.number, fact.name, value)) return;
    if (!IsYes(value)) fact.parts.push_back({GedEVEN, value});
    fact.code = FactByName(record, fact.name);
    if (!fact.name.empty() && (!fact.code || fact.name.size() > FactLabelMaxLength))
        fact.parts.push_back({GedTYPE, fact.name});
    if (!fact.code) fact.code = FactOf(record, GedEVEN);
    fact.occurrence = Fact_Count(file_, record, fact.code);
    if (fact.date == DateEmpty &&
        ((is_bare && fact.parts.empty()) || (fact.has_date && options_.from_archive)))
        fact.date = DateOfWord(u"Unknown");
    StoreFact(record, fact);
}
