// A person's names: "John /Smith/ Jr." with its parts becomes a name as people type it.
#include <algorithm>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/import_common.h"
#include "model/facts/fact_refs.h"
#include "model/people/individual.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::size_t longest_read = 1000;  // far more than is kept: the notes get all of it

std::u16string PlainName(std::u16string name) {
    const auto is_letter = [&](std::size_t at) {
        return at < name.size() && (Char_Type(name[at]) & CharIsLetter) != 0;
    };
    for (std::size_t at; (at = name.find(u'/')) != name.npos;)  // "Jean/PETIT/"
        name.replace(at, 1, is_letter(at - 1) && is_letter(at + 1) ? u" " : u"");
    return String_Trim(name);
}

std::u16string WithoutMarks(std::u16string name) {
    std::erase(name, u'\\');
    return Name_CollapseBlanks(name);
}

bool HaveSameParts(const NameValue& a, const NameValue& b) {
    for (const NamePart part : {NameGiven, NameMiddle, NameSurname, NameSuffix})
        if (Name_GetPart(a, part) != Name_GetPart(b, part)) return false;
    return true;
}

// Whether the name without its marks has the surname where they have it: other words may be the same.
bool FindsSurname(const NameValue& typed, const std::u16string& marked) {
    const std::size_t first = marked.find(u'\\'), last = marked.find(u'\\', first + 1);
    const std::u16string_view text = marked;
    const std::u16string before = Name_CollapseBlanks(text.substr(0, first));
    return first && typed.parts[NameSurname].first == before.size() + !before.empty() &&
           Name_GetPart(typed, NameSurname) == String_Trim(text.substr(first + 1, last - first - 1));
}

// A name may leave a part to the lines below it, or only the marks around its surname. Empty when it has that
// part itself.
std::u16string WithPart(std::u16string name, GedTag tag, const std::u16string& part) {
    const std::size_t slash = name.find(u'/'), no_surname = name.find(u"//"), at = name.rfind(part);
    if (tag == GedGIVN) return String_Trim(name.substr(0, slash)).empty() ? part + u" " + name : u"";
    if (no_surname != name.npos) return name.replace(no_surname, 2, u"/" + part + u"/");
    if (slash != name.npos || name.find(u',') != name.npos) return {};
    if (at != name.npos && at + part.size() == name.size() && (!at || name[at - 1] == u' ')) name.erase(at);
    return name + u" /" + part + u"/";
}

// The same name by its sound, in Latin letters or in another language.
bool IsOtherScript(const GedLine& line) {
    return line.tag == "FONE" || line.tag == "ROMN" || line.tag == "TRAN";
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

}  // namespace

void GedImport::ImportName(RecordNo individual, FIELDCODE field) {
    if (line_.IsPointer()) return ImportAssociate(IndRef(individual));  // who may be the same person
    WrittenName name = ReadName(individual, field);
    StoreName(individual, name);
}

GedImport::WrittenName GedImport::ReadName(RecordNo individual, FIELDCODE field) {
    WrittenName name;
    name.line = line_;
    name.field = field;
    name.text = name.written = ReadLine(longest_read);
    Below(name.line.level, [&](GedTag tag) { ReadNameLine(individual, name, tag); });
    return name;
}

// The name should hold its parts; some programs leave the rarer ones to these lines.
void GedImport::ReadNameLine(RecordNo individual, WrittenName& name, GedTag tag) {
    const RecordRef record = IndRef(individual);
    const std::u16string part = reader_.Text(line_.value);
    // "Garner, Zieliński" are two surnames of one name.
    const bool known = Ged_BeyondWords(part, name.written).empty();
    // What the name has no room for mustn't push one of its own words out.
    const auto lengthen = [&](std::u16string longer) {
        const std::size_t marks = longer.find(u'/') == longer.npos ? 3 : 0;
        if (longer.size() + marks > NameMaxLength) return KeepInNote(record, PlainName(name.written));
        name.text = std::move(longer);
    };
    switch (tag) {
        case GedNOTE: return ImportNote(record);
        case GedSOUR: return ReadCitation(name.citations);
        case GedALIA:
            return line_.IsPointer() ? ImportAssociate(record)
                                     : name.others.push_back(ReadName(individual, IND_AKA));
        case GedMarriedName: return KeepInNote(record, PlainName(name.written));
        case GedTYPE:
            if (const std::u16string type = String_Convert(part, CharLower); type == u"aka")
                name.field = IND_AKA;
            else if (type != u"birth")
                KeepInNote(record, PlainName(name.written));
            return;
        case GedNPFX:
            if (!known && part.size() <= TitleLimit && Ind_GetTitle(file_, individual).empty())
                Ind_SetTitle(file_, individual, part);
            else if (!known)
                lengthen(part + u" " + name.text);
            return;
        case GedNSFX: return known ? void() : lengthen(name.text + u" " + part);
        case GedNICK: return known ? void() : nicknames_.push_back({line_, individual, part});
        case GedGIVN:
        case GedSURN:
            if (std::u16string longer = part.empty() ? u"" : WithPart(name.text, tag, part); !longer.empty())
                return lengthen(std::move(longer));
            [[fallthrough]];
        case GedSPFX:
        case GedDATE:
        case GedPLAC: return known ? void() : KeepInNote(record, PlainName(name.written));
        default:
            if (IsOtherScript(line_)) return name.others.push_back(ReadName(individual, IND_NAME));
            if (line_.tag != "_AKA")
                return HoldsForeignWords()
                           ? AddNote(record, PlainName(name.written) + u": " + ReadForeignRemark())
                           : LeaveOut();
            nicknames_.push_back({line_, individual, part});
            Inside([this](GedTag) { LeaveOut(); });
    }
}

void GedImport::StoreName(RecordNo individual, WrittenName& name) {
    const RecordRef record = IndRef(individual);
    const NameValue value =
        NormalizeName(individual, Fit(name.line, std::move(name.text), longest_read), name.line);
    const bool is_aka = name.field == IND_AKA && !Ind_HasAka(file_, individual);
    int occurrence = 0;
    if (!value.text.empty()) {
        // Citations of the name may be there before it.
        if (!is_aka && !Ind_GetName(file_, individual).text.empty())
            occurrence = Fact_Count(file_, record, IND_NAME);
        if (occurrence >= FactMostOccurrences) return Warn(GedWarnFacts, name.line, PlainName(name.written));
        Ind_SetName(file_, individual, is_aka ? IND_AKA : IND_NAME, value, occurrence);
    }
    AddCitations(record, IND_NAME, occurrence, name.line, name.citations);
    for (WrittenName& other : name.others) StoreName(individual, other);
}

// Only now it is known whether the file gives the person another name of its own.
void GedImport::SettleNicknames() {
    for (const auto& [line, person, text] : nicknames_) {
        const bool has_surname = text.ends_with(u'/') && std::ranges::count(text, u'/') == 2;
        const std::u16string as_name = has_surname ? text : text + u" //";
        const bool fits = as_name.size() <= NameMaxLength && (has_surname || text.find(u'/') == text.npos) &&
                          text.find(u'\\') == text.npos;
        const std::u16string plain = PlainName(text);
        if (fits && !Ind_HasAka(file_, person))
            Ind_SetName(file_, person, IND_AKA, NormalizeName(person, as_name, line));
        else if (!Ged_HoldsWords(Ind_GetName(file_, person, IND_AKA).text, plain))
            AddNote(IndRef(person), Ged_TagFactName(GedNICK) + u": " + plain);
    }
}

NameValue GedImport::NormalizeName(RecordNo individual, std::u16string name, const GedLine& line) {
    const std::u16string written = name;
    if (options_.drop_underscores) std::ranges::replace(name, u'_', u' ');
    // The backslash is our own mark for surnames. In a GEDCOM name it stands for a slash that marks none.
    constexpr char16_t plain_slash = 1;  // no control character is left in a line
    std::ranges::replace(name, u'\\', plain_slash);
    // "/García/ /López/" is one surname of two words.
    for (std::size_t at; (at = name.find(u"/ /")) != name.npos;) name.replace(at, 3, u" ");
    const auto slashes = std::ranges::count(name, u'/');
    if (slashes > 2) {
        const Slashes surname = FindSurname(name);
        name[surname.open] = name[surname.close] = u'\\';
        Warn(GedWarnSlashes, line, written);
    } else {
        std::ranges::replace(name, u'/', u'\\');
        if (slashes == 1) name += u"\\";
        // No slashes: no surname, unless it reads "Smith, John".
        if (slashes == 0 && !name.empty() && name.find(u',') == name.npos) name += u" \\\\";
    }
    std::ranges::replace(name, plain_slash, u'/');
    name = Name_CollapseBlanks(name);
    // Marks that change nothing are left out: people see the name as they would type it. They may also be
    // what makes the name too long.
    const std::u16string plain = WithoutMarks(name);
    if (plain.size() <= NameMaxLength) {
        const NameValue typed = Name_SetText(plain);
        if (name.size() > NameMaxLength ? FindsSurname(typed, name)
                                        : HaveSameParts(typed, Name_SetText(name)))
            return typed;
    }
    name = String_Trim(name);
    if (Ged_ShortenName(name, NameMaxLength)) {
        Warn(GedWarnNameCut, line, written);
        AddNote(IndRef(individual), Ged_TagFactName(GedNAME) + u": " + plain);
    }
    return Name_SetText(name);
}
