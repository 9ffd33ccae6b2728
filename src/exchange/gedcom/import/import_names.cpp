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

// "Mary Ann \(Smith)\". Without its marks it could as well be another name of Mary, whose surname is Ann.
bool HasSurnameInBrackets(const std::u16string& name) {
    const std::size_t at = std::min(name.find(u"\\("), name.find(u"\\["));
    return at != name.npos && at + 2 < name.size() && Char_Type(name[at + 2]) & CharIsLetter;
}

// Some names leave the marks around their surname to the lines below them, or all of it.
std::u16string WithSurname(std::u16string name, std::u16string surname) {
    std::erase(surname, u',');  // "Garner, Zieliński" are two of one name
    if (const std::size_t empty = name.find(u"//"); empty != name.npos)
        return name.insert(empty + 1, surname);
    const std::size_t last = name.size() - std::min(name.size(), surname.size());
    std::size_t at = Ged_FindWords(name, surname, last);  // "Lee Ann Lee" ends with it
    if (at == name.npos) at = Ged_FindWords(name, surname);
    if (at == name.npos) return name + u" /" + surname + u"/";
    return name.insert(at + surname.size(), 1, u'/').insert(at, 1, u'/');
}

// The title that leads a name: the end of "Dr." in "Dr Anna /Nagy/", with or without its points. 0 when it
// doesn't, or when nothing else is left.
std::size_t EndOfTitle(std::u16string_view name, std::u16string_view title) {
    std::size_t at = 0;
    for (const char16_t c : title) {
        if (c == u'.') continue;
        while (at < name.size() && name[at] == u'.') ++at;
        if (at == name.size() || Char_To(name[at++], CharLower) != Char_To(c, CharLower)) return 0;
    }
    const std::size_t next = name.find_first_not_of(u'.', at);
    if (next == name.npos || (name[next] != u' ' && name[next] != u'/')) return 0;
    return name.find_first_not_of(u" /", next) == name.npos ? 0 : next;
}

// "Jean/PETIT/Jr." has blanks around the marks of its surname as people type them.
void SetSurnameApart(std::u16string& name) {
    const auto is_letter = [&](std::size_t at) {
        return at < name.size() && (Char_Type(name[at]) & (CharIsLetter | CharIsDigit)) != 0;
    };
    const std::size_t open = name.find(u'\\'), close = name.find(u'\\', open + 1);
    if (open == name.npos || close == name.npos) return;
    if (is_letter(close + 1)) name.insert(close + 1, u" ");
    if (is_letter(open - 1)) name.insert(open, u" ");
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
    // "김철수": only its parts tell where the surname ends.
    const auto part_of = [&](GedTag tag) {
        const auto part = std::ranges::find(name.parts, tag, &std::pair<GedTag, std::u16string>::first);
        return part == name.parts.end() ? std::u16string() : part->second;
    };
    if (const std::u16string surname = part_of(GedSURN), given = part_of(GedGIVN);
        !surname.empty() && !given.empty() && name.text == surname + given)
        name.text = u"/" + surname + u"/ " + given;
    for (const GedTag tag : {GedNPFX, GedSURN, GedGIVN, GedNSFX})
        for (const auto& [of, part] : name.parts)
            if (of == tag) AddNamePart(individual, name, tag, part);
    return name;
}

// Wherever the name itself has the part, it stays: "/Nagy/ János".
void GedImport::AddNamePart(RecordNo individual, WrittenName& name, GedTag tag, const std::u16string& part) {
    const std::size_t open = name.text.find(u'/'), close = name.text.rfind(u'/');
    // "a/l Muthu" has one that is no mark.
    const bool lacks_marks = name.text.empty() || close == open + 1 ||
                             std::ranges::count(name.text, u'/') == std::ranges::count(part, u'/');
    if (tag == GedGIVN && name.text == part) name.text += u" //";  // "Mary, Queen of Scots"
    std::u16string others = name.text, longer;                     // than the surname
    if (tag == GedGIVN && close != open) others.replace(open, close + 1 - open, u" ");
    const bool known = Ged_BeyondWords(part, others).empty();
    if (tag == GedNPFX && MoveTitle(individual, name, part)) return;
    if (known && !(tag == GedSURN && lacks_marks)) return;
    switch (tag) {
        case GedNPFX: longer = part + u" " + name.text; break;
        case GedNSFX: longer = name.text + u" " + part; break;
        case GedSURN:
            if (lacks_marks) longer = WithSurname(name.text, part);
            break;
        default:  // behind the surname may be nothing but "Jr."
            if (Name_GetPart(Name_SetText(u"\\\\" + others), NameGiven).empty())
                longer = part + (open == name.text.npos ? u" // " : u" ") + name.text;
    }
    // A title mustn't push one of the name's own words out.
    const bool is_title = tag == GedNPFX || tag == GedNSFX;
    const std::size_t marks = longer.find(u'/') == longer.npos ? 3 : 0;
    if (!longer.empty() && !(is_title && longer.size() + marks > NameMaxLength))
        return void(name.text = std::move(longer));
    const std::u16string heading = name.written.empty() ? u"" : PlainName(name.written) + u": ";
    AddNote(IndRef(individual), heading + Ged_TagFactName(tag) + u" " + part, name.line);
}

// Into its own field, also out of the name: "Dr. Anna /Nagy/". False when the person has another title.
bool GedImport::MoveTitle(RecordNo individual, WrittenName& name, const std::u16string& title) {
    const std::u16string own = Ind_GetTitle(file_, individual);
    const std::size_t end = EndOfTitle(name.text, title);
    const bool is_first = Ind_GetName(file_, individual).text.empty();
    if (title.size() > TitleMaxLength || (!end && Ged_HoldsWords(name.text, title)) ||
        (own.empty() ? end && !is_first : own != title))
        return false;
    Ind_SetTitle(file_, individual, title);
    name.text.erase(0, end);
    return true;
}

// The name should hold its parts; some programs leave the rarer ones to these lines.
void GedImport::ReadNameLine(RecordNo individual, WrittenName& name, GedTag tag) {
    const RecordRef record = IndRef(individual);
    std::u16string part = reader_.Text(line_.value);
    // "Garner, Zieliński" are two surnames of one name.
    const auto is_known = [&] { return Ged_BeyondWords(part, PlainName(name.written)).empty(); };
    switch (tag) {
        case GedNOTE: return ImportNote(record);
        case GedSOUR: return ReadCitation(name.citations);
        case GedALIA:
            return line_.IsPointer() ? ImportAssociate(record)
                                     : name.others.push_back(ReadName(individual, IND_AKA));
        case GedMarriedName: return KeepInNote(record, PlainName(name.written));
        case GedTYPE: {
            const std::u16string type = String_Convert(part, CharLower);
            if (type == u"aka") SettleOnlyName(individual);  // of two, the first is the name
            if (type == u"aka")
                name.field = IND_AKA;  // a third name is one more
            else if (type != u"birth" || !Ind_GetName(file_, individual).text.empty())
                KeepInNote(record, PlainName(name.written));
            return;
        }
        case GedNPFX:
        case GedGIVN:
        case GedSURN:
        case GedNSFX:
            if (!part.empty()) name.parts.emplace_back(tag, ReadLine(longest_read));
            return;
        case GedNICK: return is_known() ? void() : nicknames_.push_back({line_, individual, part});
        case GedSPFX:
        case GedDATE:
        case GedPLAC: return is_known() ? void() : KeepInNote(record, PlainName(name.written));
        default:
            if (IsOtherScript(line_)) return name.others.push_back(ReadName(individual, IND_NAME));
            if (line_.tag == "DISPLAY") std::ranges::replace(part, u' ', u',');  // "WELLES John"
            if (line_.tag == "DISPLAY" && is_known()) return LeaveOut(GedWarnProgramsOwn);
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

// "2 TYPE aka" below the only name.
void GedImport::SettleOnlyName(RecordNo individual) {
    if (!Ind_GetName(file_, individual).text.empty() || !Ind_HasAka(file_, individual)) return;
    Ind_SetName(file_, individual, IND_NAME, Ind_GetName(file_, individual, IND_AKA));
    Ind_SetName(file_, individual, IND_AKA, {});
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
    SetSurnameApart(name);
    std::ranges::replace(name, plain_slash, u'/');
    name = Name_CollapseBlanks(name);
    // Marks that change nothing are left out: people see the name as they would type it. They may also be
    // what makes the name too long.
    const std::u16string plain = WithoutMarks(name);
    if (plain.size() <= NameMaxLength && (name.size() > NameMaxLength || !HasSurnameInBrackets(name))) {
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
