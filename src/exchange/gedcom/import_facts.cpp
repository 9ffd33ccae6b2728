#include <algorithm>

#include "exchange/gedcom/import_state.h"
#include "model/fact_labels.h"
#include "model/fact_order.h"
#include "model/field_values.h"
#include "model/fields.h"
#include "model/individual.h"
#include "model/marriage.h"
#include "platform/base/locale.h"

namespace {

constexpr std::size_t place_limit = 257, name_limit = NameMaxLength, ref_num_limit = 11;
constexpr int label_separator = 491, label_blank = 487, label_colon = 489, label_dead = 601;

// Which parts of a fact's text come first.
int OrderOf(GedTag tag) { return tag == GedPLAC ? 0 : tag == GedOCCU ? 1 : tag == GedADDR ? 2 : 3; }

// Behind an event's tag: whether it happened.
bool IsYesOrNo(std::u16string_view value) {
    return value.empty() || value == u"Y" || value == u"y" || value == u"N" || value == u"n";
}

void Replace(std::u16string& text, char16_t from, char16_t to) { std::ranges::replace(text, from, to); }

// A blank behind every comma, none doubled.
std::u16string SpaceCommas(const std::u16string& text) {
    std::u16string spaced;
    for (const char16_t c : text) {
        if (c == u',' && (spaced.empty() || spaced.ends_with(u", "))) continue;
        if (c == u' ' && spaced.ends_with(u", ")) continue;
        spaced += c;
        if (c == u',') spaced += u' ';
    }
    return spaced.substr(0, spaced.find_last_not_of(u", ") + 1);
}

struct Slashes {
    std::size_t open, close;
};
// The slashes around the surname, when a name has more than two.
Slashes FindSurname(const std::u16string& name) {
    const auto is_blank = [&](std::size_t at) { return at >= name.size() || name[at] == u' '; };
    for (std::size_t open = name.find(u'/'); open != name.npos; open = name.find(u'/', open + 1)) {
        if ((open && !is_blank(open - 1)) || is_blank(open + 1)) continue;
        for (std::size_t close = name.find(u'/', open + 1); close != name.npos;
             close = name.find(u'/', close + 1))
            if (!is_blank(close - 1) && is_blank(close + 1)) return {open, close};
    }
    const std::size_t last = name.rfind(u'/');
    return {name.rfind(u'/', last - 1), last};
}

// Drops given names before anything else; a single word that is too long is cut.
bool ShortenName(std::u16string& name, std::size_t limit) {
    const bool shortened = name.size() > limit;
    while (name.size() > limit) {
        const std::size_t surname = name.find(u'\\');
        const std::size_t end =
            name.ends_with(u'\\') && surname ? name.find_last_not_of(u' ', surname - 1) : name.size() - 1;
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

void GedImport::ImportFact(RecordRef record) {
    const GedTag tag = record.marriage ? Ged_MapMrgTag(tag_) : Ged_MapIndTag(tag_);
    if (IsLeftOut(tag)) return Skip();
    const int flags = Ged_TagFlags(tag);
    const RecordNo n = record.number;
    if (flags & GedTagNote) return ImportNote(record);
    if (flags & GedTagRefNum) {
        const std::u16string number = FitPlace(Value(), ref_num_limit, false);
        return record.marriage ? Mrg_SetRefNum(file_, n, number) : Ind_SetRefNum(file_, n, number);
    }
    if (!record.marriage) {
        if (flags & GedTagAddress) return ImportAddress(n);
        if (flags & GedTagPhone) return Ind_SetFactLine(file_, n, IND_PHONE, FitPlace(Value(), 80, false));
        if (flags & GedTagMedical) return ImportTextWithSources(n, IND_MEDICAL, 200);
        if (flags & GedTagName) return ImportName(n, IND_AKA);
    }
    if (flags & GedTagTypedEvent) return ImportTypedEvent(record);
    if (flags & (GedTagEvent | GedTagText)) return ImportEvent(record, tag);
    WarnAndSkip(tag_ && Ged_MapTagInContext(tag_, record.marriage ? GedFAM : GedINDI) ? GedWarnNotHere
                                                                                      : GedWarnUnexpected);
}

FIELDCODE GedImport::FactByName(RecordRef record, const std::u16string& name) {
    return record.marriage ? Field_MrgFactByName(file_, name) : Field_IndFactByName(file_, name);
}

bool GedImport::IsLeftOut(GedTag tag) const {
    return options_.facts && Ged_IsReservedTag(tag) && !Ged_IsFixedFactTag(tag) && !options_.facts->FieldOf(tag);
}

// FIELDCODE_NONE: the user left it out.
FIELDCODE GedImport::FactOf(RecordRef record, GedTag tag) {
    // Facts with a place of their own in the record; a family has two of them.
    if (record.marriage && (tag == GedFact1 + 43 || tag == GedMarriageEnding)) return MRG_DATE_1;
    if (options_.facts && tag != GedTEMP) {
        const FIELDCODE field = options_.facts->FieldOf(tag);
        return field && Field_IsFactField(field) ? Field_FactPart(field, FactDate) : field;
    }
    if (tag >= GedFact1 && tag < GedFact1 + 13) return IND_DATE_2 + tag - GedFact1;
    if (tag == 207 || tag == 209) return IND_DATE_2 + (tag - 207) / 2;
    if (tag == 210) return MRG_DATE_2;
    const auto [known, is_new] = facts_.try_emplace({record.marriage, tag}, FIELDCODE_NONE);
    if (is_new) known->second = FactByName(record, Ged_TagFactName(tag));
    return known->second;
}

GedImport::Fact GedImport::BeginFact(RecordRef record, FIELDCODE code) {
    Fact fact;
    fact.code = code;
    fact.occurrence = code ? Fact_Count(file_, record, code) : 0;
    fact.first = fact.occurrence == 0;
    return fact;
}

void GedImport::StoreFact(RecordRef record, const Fact& fact) {
    std::vector<TextPart> parts = fact.parts;
    std::erase_if(parts, [](const TextPart& part) { return part.text.empty(); });
    std::ranges::stable_sort(parts, {}, [](const TextPart& part) { return OrderOf(part.tag); });
    std::u16string text;
    for (const TextPart& part : parts) {
        if (!text.empty()) text += ToUtf16(Label(label_separator) + Label(label_blank));
        const bool named = Fact_Number(fact.code) >= FactCustom && OrderOf(part.tag) == 3 && parts.size() > 1;
        if (named) text += Ged_TagFactName(part.tag) + ToUtf16(Label(label_colon) + Label(label_blank));
        text += part.text;
    }
    if (text.size() > place_limit) {
        Warn(GedWarnPlaceCut);
        text.resize(place_limit);
    }
    if (!text.empty()) Fact_SetLineText(file_, record, fact.code, fact.occurrence, text);
    if (fact.date == DateEmpty) return;
    if (record.marriage)
        Mrg_SetFactDate(file_, record.number, fact.code, fact.date, fact.occurrence);
    else
        Ind_SetFactDate(file_, record.number, fact.code, fact.date, fact.occurrence);
}

void GedImport::ImportEventLine(RecordRef record, Fact& fact, GedTag tag) {
    switch (tag) {
        case GedUnknown:
        case GedFAMC:
            return;
        case GedDATE:
            fact.date = ParseDate();
            break;
        case GedPLAC:
        case GedSTAT:
        case GedTEMP:
            fact.parts.push_back({tag, FitPlace(ReadText(514), place_limit)});
            break;
        case GedCAUS:
            if (fact.code == IND_DATE_1 && fact.first)
                return ImportTextWithSources(record.number, IND_DEATH_CAUSE, 80);
            [[fallthrough]];
        case GedAGE:
        case GedQUAY:
            fact.parts.push_back({tag, Value()});
            break;
        case GedADDR:
            fact.parts.push_back({tag, ReadText(place_limit)});
            break;
        case GedNOTE:
            return ImportNote(record);
        case GedSOUR:
            return ImportCitation(record, fact.code, fact.occurrence);
        default:
            return WarnAndSkip(GedWarnUnexpected);
    }
}

void GedImport::ImportEvent(RecordRef record, GedTag tag) {
    const FIELDCODE code = FactOf(record, tag);
    if (!code) return Skip();  // the user left it out
    const int level = line_.level;
    Fact fact = BeginFact(record, code);
    const std::u16string value = ReadText(514);
    if (!IsYesOrNo(value)) fact.parts.push_back({tag, value});
    Below(level, [&](GedTag below) { ImportEventLine(record, fact, below); });
    const bool happened = value.empty() || value == u"Y" || value == u"y";
    if (happened && fact.date == DateEmpty && fact.parts.size() <= 1 && fact.first) {
        // "1 DEAT Y": dead, whenever that was.
        if (tag == GedDEAT) fact.date = DateFromString(nullptr, ToUtf16(Label(label_dead))).date;
        if (tag == GedMARR)
            fact.date =
                DateFromString(nullptr, FldValue_Text(ValueTable::MarriageKind, MarriageMarried)).date;
    }
    StoreFact(record, fact);
}

void GedImport::ImportTypedEvent(RecordRef record) {
    constexpr int text_event = 11555;
    Fact fact;
    std::u16string type;
    std::vector<Citation> citations;
    const std::u16string value = Value();
    Inside([&](GedTag tag) {
        if (tag == GedTYPE)
            type = Value();
        else if (tag == GedSOUR)
            citations.push_back(ReadCitation());  // the type may still come
        else
            ImportEventLine(record, fact, tag);
    });
    if (!IsYesOrNo(value)) fact.parts.push_back({GedEVEN, value});
    const Fact place = BeginFact(record, FactByName(record, type.empty() ? String_Load(text_event) : type));
    fact.code = place.code;
    fact.occurrence = place.occurrence;
    StoreFact(record, fact);
    for (const Citation& citation : citations) Cite_Add(file_, record, fact.code, citation, fact.occurrence);
}

void GedImport::ImportTextWithSources(RecordNo individual, FIELDCODE field, std::size_t limit) {
    Ind_SetFactLine(file_, individual, field, FitPlace(Value(), limit, false));
    Inside([&](GedTag tag) {
        if (tag == GedSOUR)
            ImportCitation(IndRef(individual), field, 0);
        else
            WarnUnexpected(tag);
    });
}

void GedImport::ImportAddress(RecordNo individual) {
    const auto store = [&](FIELDCODE field) {
        if (!line_.value.empty()) Ind_SetFactLine(file_, individual, field, FitPlace(Value(), 80, false));
    };
    FIELDCODE next = IND_STREET_2;
    store(IND_STREET_1);
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedUnknown:
                break;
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
            case GedCTRY:
                store(IND_COUNTRY);
                break;
            case GedPHON:
                store(IND_PHONE);
                break;
            case GedCONT:
                if (next <= IND_COUNTRY)
                    store(next++);
                else
                    Warn(GedWarnTextCut);
                break;
            default:
                Warn(GedWarnUnexpected);
        }
    });
}

void GedImport::ImportName(RecordNo individual, FIELDCODE field) {
    const std::u16string value = Value();
    const int occurrence = field == IND_NAME ? Fact_Count(file_, IndRef(individual), IND_NAME) : 0;
    const std::u16string name = NormalizeName(value);
    if (!name.empty() && !(field == IND_AKA && Ind_HasAka(file_, individual)))
        Ind_SetName(file_, individual, field, Name_SetText(name), occurrence);
    else if (!name.empty())
        Ind_SetName(file_, individual, IND_NAME, Name_SetText(name),
                    Fact_Count(file_, IndRef(individual), IND_NAME));
    Inside([&](GedTag tag) {
        switch (tag) {
            // Parts of the name above; whatever else they say goes to the log.
            case GedGIVN:
            case GedSURN:
            case GedSPFX:
            case GedNPFX:
            case GedNSFX:
            case GedNICK:
                if (value.find(Value()) == value.npos) Warn(GedWarnUnexpected);
                break;
            case GedSOUR:
                ImportCitation(IndRef(individual), IND_NAME, occurrence);
                break;
            default:
                WarnUnexpected(tag);
        }
    });
}

std::u16string GedImport::NormalizeName(std::u16string name) {
    if (options_.drop_underscores) Replace(name, u'_', u' ');
    std::erase(name, u'\\');  // our own mark for surnames
    const auto slashes = std::ranges::count(name, u'/');
    if (slashes > 2) {
        const Slashes surname = FindSurname(name);
        name[surname.open] = name[surname.close] = u'\\';
        Warn(GedWarnSlashes);
    } else {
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
    if (plain.size() <= name_limit && same(Name_SetText(name), Name_SetText(plain))) return plain;
    name = String_Trim(name);
    if (ShortenName(name, name_limit)) Warn(GedWarnNameCut);
    return name;
}

DateValue GedImport::ParseDate() {
    std::u16string text = Value();
    if (text.empty()) return DateEmpty;
    DateParse parsed = DateFromString(&file_, text);
    if (parsed.error == DateNotUnderstood) {
        std::erase(text, u',');
        Replace(text, u'_', u' ');
        parsed = DateFromString(&file_, text);
    }
    if (parsed.error == DateNoDoubleYear || parsed.error == DateReversed || parsed.error == DateOutOfRange)
        parsed = DateFromString(&file_, text.substr(0, text.find_first_of(u"/-")));
    // Exchange files write years in full.
    if (parsed.error == DateTwoDigitYear) parsed.error = DateNotUnderstood;
    if (!parsed.error) return parsed.date;
    Warn(GedWarnDate);
    return DateEmpty;
}

std::u16string GedImport::FitPlace(std::u16string text, std::size_t limit, bool is_place) {
    if (is_place && options_.space_places) text = SpaceCommas(text);
    if (text.size() <= limit) return text;
    Warn(GedWarnPlaceCut);
    return options_.keep_place_start ? text.substr(0, limit) : text.substr(text.size() - limit);
}
