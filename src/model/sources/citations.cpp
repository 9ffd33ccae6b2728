/*
 * Keeps the citations of a fact as one encoded text in a chain, whose head is held by the record
 * or by the fact's occurrence. Encode and Decode turn a list into that text and back, and Write
 * stores it and hooks up a new head. Above them, Change replaces a whole list and Cite_Add appends
 * to it, both moving the use counts of the sources along. Cite_Read leaves out the citations of
 * deleted sources; what has to keep the counts right works on the stored list in full.
 */
#include "model/sources/citations.h"

#include <algorithm>
#include <optional>

#include "model/facts/fact_order.h"
#include "model/facts/fact_refs.h"
#include "model/facts/first_facts.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/footnote.h"
#include "model/sources/sources.h"
#include "platform/base/text/locale.h"
#include "storage/records/chain.h"

namespace {

// A list is stored as text: for each citation its footnote, text, page, flag and source, each closed by a
// NUL, and one NUL more at the end.
constexpr std::size_t strings_in_citation = 5, source_length = 4, max_units = 32767;

// Longer texts are cut to these lengths without notice; only a list that exceeds max_units as a
// whole is refused.
struct Limits {
    std::size_t footnote = FootnoteMaxLength, text = 2000, page = 256;
};
constexpr Limits limits;

// A source's number as four characters that are never NUL: each byte gives its halves.
std::u16string EncodeSource(RecordNo source) {
    std::u16string code;
    for (std::size_t i = 0; i < source_length; ++i) {
        const std::uint32_t byte = source >> (8 * i) & 0xFF;
        // Source 0x1234 has the bytes 0x34, 0x12, 0 and 0 and becomes 0x1413, 0x1211, 0x1010 and
        // 0x1010: the low half of a byte goes to bits 8 to 11, the high half to bits 0 to 3. The
        // largest unit is 0x1F1F, so FindEnd can tell a code by the bits that stay the same.
        code += static_cast<char16_t>(0x1010 + (byte & 15) * 256 + (byte >> 4));
    }
    return code;
}
// 0x1413 gives 3 * 16 + 4, which is 0x34 again. Missing units count as zero bytes, so an empty
// text is source 0.
RecordNo DecodeSource(std::u16string_view code) {
    RecordNo source = 0;
    for (std::size_t i = 0; i < std::min(code.size(), source_length); ++i)
        source |= std::uint32_t{code[i] % 16u * 16 + code[i] / 256 % 16u} << (8 * i);
    return source;
}

void AppendText(std::u16string& units, std::u16string_view text, std::size_t limit) {
    // A NUL within the text would end the string early and move all that follow into the wrong
    // fields.
    text = text.substr(0, text.find(u'\0'));
    for (const char16_t c : text.substr(0, Text_CharacterStart(text, limit))) units += ToStoredUnit(c);
    units += u'\0';
}

// Decode counts on this order of the strings. A citation without texts takes 9 units and a list of
// one such 10; an empty list takes none, not even the last NUL.
std::u16string Encode(const std::vector<Citation>& list) {
    std::u16string units;
    for (const Citation& citation : list) {
        AppendText(units, citation.footnote, limits.footnote);
        AppendText(units, citation.text, limits.text);
        AppendText(units, citation.page, limits.page);
        AppendText(units, citation.shows_text ? u"\x1" : u"", 1);
        units += EncodeSource(citation.source) + u'\0';
    }
    return units.empty() ? units : units + u'\0';
}

std::vector<Citation> Decode(const Bytes& bytes) {
    std::vector<std::u16string> strings(1);
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        if (const char16_t unit = Load16(&bytes[i]))
            strings.back() += unit;
        else
            strings.emplace_back();
    }
    while (!strings.empty() && strings.back().empty()) strings.pop_back();
    // Stripping the empty strings at the end may also take some that belong to the last citation;
    // rounding up gives them back. 7 strings become 10, which is two citations, and none stay
    // none.
    strings.resize((strings.size() + strings_in_citation - 1) / strings_in_citation * strings_in_citation);
    std::vector<Citation> list(strings.size() / strings_in_citation);
    for (std::size_t i = 0; i < list.size(); ++i) {
        std::u16string* string = &strings[i * strings_in_citation];
        for (std::size_t text = 0; text < 3; ++text)
            std::ranges::transform(string[text], string[text].begin(), FromStoredUnit);
        list[i] = {DecodeSource(string[4]), string[1], string[2], string[0], !string[3].empty()};
    }
    return list;
}

std::vector<Citation> ReadList(const FamilyFile& file, RecordNo head) {
    return Decode(Chain_Read(file, head));
}

// Occurrence 0 of a standard fact keeps its list in the record.
bool IsFirst(FIELDCODE code, int occurrence) { return occurrence == 0 && !Field_IsCustomFact(code); }

// What is stored from `offset` on gives way to these.
bool Write(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
           const std::vector<Citation>& list, std::size_t offset = 0) {
    const std::u16string units = Encode(list);
    // The offset is in bytes, the limit in units. Checked before anything is written, so a refusal
    // leaves the old list whole.
    if (offset / 2 + units.size() > max_units) return false;
    Bytes bytes(units.size() * 2);
    for (std::size_t i = 0; i < units.size(); ++i) Store16(&bytes[2 * i], units[i]);
    const RecordNo head = Cite_GetChain(file, record, code, occurrence);
    const FIELDCODE tag =
        IsFirst(code, occurrence) ? Field_FactPart(code, FactCitations) : FactEntry_Tag(code, FactCitations);
    const RecordNo now = Chain_WriteAt(file, head, offset, bytes, offset + bytes.size(), tag, record.number);
    if (now == head) return true;
    if (IsFirst(code, occurrence))
        First_SetCites(file, record, code, now);
    else
        Fact_SetCites(file, record, code, occurrence, now);
    return true;
}

// With those of deleted sources.
std::vector<Citation> ReadStored(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    return ReadList(file, Cite_GetChain(file, record, code, occurrence));
}

// Writes the list in place of the one that is there, and keeps the count of its sources' uses.
bool Change(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
            const std::vector<Citation>& list) {
    // Read before Write replaces it, and with the citations of deleted sources, whose uses have to
    // be released as well.
    const std::vector<Citation> before = ReadStored(file, record, code, occurrence);
    if (!Write(file, record, code, occurrence, list)) return false;
    // Adding comes first, so the count of a source that stays in the list doesn't drop to 0 in
    // between.
    for (const Citation& citation : list) Source_AddUse(file, citation.source);
    for (const Citation& citation : before) Source_Release(file, citation.source);
    return true;
}

// Where the next citation can be written behind the others: an event may have thousands. None when the list
// doesn't end as ours do.
std::optional<std::size_t> FindEnd(const FamilyFile& file, RecordNo head) {
    if (!head) return 0;
    std::uint8_t end[2 * (source_length + 2)];  // the last source, and the two NULs
    const std::size_t length = Chain_GetLength(file, head);
    if (length < sizeof end || !Chain_ReadAt(file, head, length - sizeof end, end)) return std::nullopt;
    for (std::size_t i = 0; i < source_length + 2; ++i)
        if (const bool is_code = (Load16(&end[2 * i]) & 0xF0F0) == 0x1010;
            i < source_length ? !is_code : Load16(&end[2 * i]) != 0)
            return std::nullopt;
    // The next citation starts on the closing NUL and brings a new one. A list of one citation
    // without texts has 20 bytes; a second such one, written from 18 on, makes it 38.
    return length - 2;
}

bool Fits(const std::vector<Citation>& list) { return Encode(list).size() <= max_units; }

// What it reads like, for telling duplicates: a footnote of its own may hide another page and text.
std::u16string Reading(const FamilyFile& file, const Citation& citation) {
    Citation whole = citation;
    // The citation's own footnote is put in front instead, and the text is always shown, so that
    // citations which differ only in a hidden part stay apart.
    whole.footnote.clear();
    whole.shows_text = true;
    return citation.footnote + u'\n' + SrcFmt_BuildCitation(file, whole, FootnotePlain);
}

// Those of `offered` that read like none of `there`.
std::vector<Citation> Lacking(const FamilyFile& file, std::vector<Citation> offered,
                              const std::vector<Citation>& there, CitationTest alike) {
    // The plain comparison goes first, since building the readings takes more work. Offered
    // citations are compared with `there` only, not with one another.
    std::erase_if(offered, [&](const Citation& citation) {
        return std::ranges::any_of(there, [&](const Citation& known) {
            return known == citation || (alike && alike(known, citation));
        });
    });
    if (offered.empty()) return offered;
    std::vector<std::u16string> readings;
    for (const Citation& citation : there) readings.push_back(Reading(file, citation));
    std::erase_if(offered, [&](const Citation& citation) {
        return std::ranges::find(readings, Reading(file, citation)) != readings.end();
    });
    return offered;
}

// Every place of a record where citations can be.
template <class Visit>
void ForEachPlace(const FamilyFile& file, RecordRef record, Visit visit) {
    // The codes are collected before the first visit, because a visit may delete facts. For the
    // same reason the occurrences run from the last to the first. Occurrence 0 is visited even
    // where Fact_Count gives 0, as the record itself may hold citations for it.
    std::vector<FIELDCODE> codes;
    if (record.marriage) {
        codes = {MRG_DATE_0, MRG_DATE_1, MRG_DATE_2};
    } else {
        codes = {IND_NAME, IND_DEATH_CAUSE, IND_MEDICAL};
        for (int fact = 0; fact < IndStandardFacts; ++fact) codes.push_back(IND_DATE_0 + fact);
    }
    for (const FactRef& ref : FactRefs_Read(file, record))
        if (ref.fact > FactName) codes.push_back(Fact_FieldCode(ref.fact, FactDate));
    for (const FIELDCODE code : codes)
        for (int occurrence = std::max(1, Fact_Count(file, record, code)); occurrence-- > 0;)
            visit(code, occurrence);
}

// Without others there is nothing to delete, and a marriage keeps how it began and ended.
void DeleteIfEmpty(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    if (Fact_Count(file, record, code) > 0 && Fact_IsEmpty(Fact_Get(file, record, code, occurrence)))
        Fact_Delete(file, record, code, occurrence);
}

void RemoveSource(FamilyFile& file, RecordRef record, RecordNo source) {
    ForEachPlace(file, record, [&](FIELDCODE code, int occurrence) {
        // Cite_Read would hide these citations if the source is already marked as deleted.
        std::vector<Citation> list = ReadStored(file, record, code, occurrence);
        if (!std::erase_if(list, [source](const Citation& c) { return c.source == source; })) return;
        Change(file, record, code, occurrence, list);
        DeleteIfEmpty(file, record, code, occurrence);
    });
}

}  // namespace

RecordNo Cite_GetChain(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    return IsFirst(code, occurrence) ? First_GetCites(file, record, code)
                                     : Fact_GetCites(file, record, code, occurrence);
}

// The positions given to Cite_Replace and Cite_Delete count in this list. When they write it back,
// the citations of deleted sources are gone from the file, too.
std::vector<Citation> Cite_Read(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    std::vector<Citation> list = ReadStored(file, record, code, occurrence);
    std::erase_if(list,
                  [&file](const Citation& citation) { return Source_IsDeleted(file, citation.source); });
    return list;
}

bool Cite_HasAny(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    return Cite_GetChain(file, record, code, occurrence) &&
           (!file.header.Get32(HdrCitationCounter) || Cite_Count(file, record, code, occurrence));
}

bool Cite_Add(FamilyFile& file, RecordRef record, FIELDCODE code, const Citation& citation, int occurrence) {
    // Without a list the offset is 0, which still passes here: the optional is tested, not the
    // number. This way leaves the other citations unread, while the one below reads and rewrites
    // them all.
    if (const auto end = FindEnd(file, Cite_GetChain(file, record, code, occurrence))) {
        if (!Write(file, record, code, occurrence, {citation}, *end)) return false;
        Source_AddUse(file, citation.source);
        return true;
    }
    std::vector<Citation> list = Cite_Read(file, record, code, occurrence);
    list.push_back(citation);
    return Change(file, record, code, occurrence, list);
}

bool Cite_Replace(FamilyFile& file, RecordRef record, FIELDCODE code, int position, const Citation& citation,
                  int occurrence) {
    std::vector<Citation> list = Cite_Read(file, record, code, occurrence);
    if (position < 0 || position >= std::ssize(list)) return false;
    list[static_cast<std::size_t>(position)] = citation;
    return Change(file, record, code, occurrence, list);
}

void Cite_Delete(FamilyFile& file, RecordRef record, FIELDCODE code, int position, int occurrence) {
    std::vector<Citation> list = Cite_Read(file, record, code, occurrence);
    if (position < 0 || position >= std::ssize(list)) return;
    list.erase(list.begin() + position);
    Change(file, record, code, occurrence, list);
    const FactNo fact = Fact_Number(code);
    // For these facts an occurrence goes when the citation was the last thing in it; for others it
    // stays, though empty.
    const bool lives_alone =
        fact == FactName || fact == 0 || fact == 1 || (fact >= FactMarriage0 && fact < FactName);
    if (lives_alone) DeleteIfEmpty(file, record, code, occurrence);
}

bool Cite_Merge(FamilyFile& file, RecordRef from, RecordRef to, FIELDCODE code, int from_occurrence,
                int to_occurrence, CitationTest alike) {
    bool all = true;
    // Lacking is done before the first citation is added. One that doesn't fit doesn't keep the
    // next from being tried, since &= calls Cite_Add regardless of the result so far.
    for (const Citation& citation : Lacking(file, Cite_Read(file, from, code, from_occurrence),
                                            Cite_Read(file, to, code, to_occurrence), alike))
        all &= Cite_Add(file, to, code, citation, to_occurrence);
    return all;
}

bool Cite_CanMerge(const FamilyFile& file, RecordRef from, RecordRef to, FIELDCODE code, int from_occurrence,
                   int to_occurrence, CitationTest alike) {
    std::vector<Citation> list = Cite_Read(file, to, code, to_occurrence);
    std::ranges::copy(Lacking(file, Cite_Read(file, from, code, from_occurrence), list, alike),
                      std::back_inserter(list));
    return Fits(list);
}

bool Cite_Copy(FamilyFile& file, RecordRef from, FIELDCODE code, RecordRef to, FIELDCODE to_code) {
    // The two codes may name different parts of one fact, so their parts for citations are
    // compared. Copying a fact onto itself would add the citations of its alternates a second
    // time.
    if (from == to && Field_FactPart(code, FactCitations) == Field_FactPart(to_code, FactCitations))
        return true;
    bool all = Change(file, to, to_code, 0, Cite_Read(file, from, code));
    for (int occurrence = 1; occurrence < Fact_Count(file, from, code); ++occurrence) {
        // Where `to` has no such alternate, the citations make a new one.
        const int place = std::min(occurrence, Fact_Count(file, to, to_code));
        // If `to` has one occurrence, citations of occurrence 1 make a new one at 1, and those of
        // occurrence 2 then one at 2. The place is fixed before this loop, so the citations of one
        // occurrence stay together.
        for (const Citation& citation : Cite_Read(file, from, code, occurrence))
            all &= Cite_Add(file, to, to_code, citation, place);
    }
    return all;
}

void Cite_Swap(FamilyFile& file, RecordRef a, FIELDCODE code_a, RecordRef b, FIELDCODE code_b) {
    // Both lists are read before either is written. Write is enough, without Change: the same
    // citations are stored afterwards, so no source gains or loses a use.
    const std::vector<Citation> of_a = ReadStored(file, a, code_a, 0), of_b = ReadStored(file, b, code_b, 0);
    Write(file, a, code_a, 0, of_b);
    Write(file, b, code_b, 0, of_a);
}

// The uses are released while the list can still be read. Whoever holds the number of the list has
// to clear it himself.
void Cite_FreeChain(FamilyFile& file, RecordNo list) {
    if (!list) return;
    for (const Citation& citation : ReadList(file, list)) Source_Release(file, citation.source);
    Chain_Free(file, list);
}

void Cite_RemapSources(FamilyFile& file, RecordRef record, FIELDCODE code, const SourceMap& sources,
                       int occurrence, bool release) {
    std::vector<Citation> list = ReadStored(file, record, code, occurrence);
    std::vector<std::pair<RecordNo, RecordNo>> changed;
    // Each citation is looked up once: with 5 to 8 and 8 to 9 in the map, a 5 becomes 8, not 9.
    // Source 0 stays, whatever the map says.
    for (Citation& citation : list)
        if (const auto mapped = sources.find(citation.source); citation.source && mapped != sources.end()) {
            changed.emplace_back(citation.source, mapped->second);
            citation.source = mapped->second;
        }
    if (changed.empty()) return;
    // A source takes four units whatever its number, so a new one doesn't make the list longer.
    Write(file, record, code, occurrence, list);
    // All new uses are added before an old one is released, so a source that is both old and new
    // doesn't touch 0 in between. Without `release` the old counts stay as they are.
    for (const auto& [before, now] : changed) Source_AddUse(file, now);
    for (const auto& [before, now] : changed)
        if (release) Source_Release(file, before);
}

void Cite_ReplaceSources(FamilyFile& file, RecordRef record, const SourceMap& sources) {
    ForEachPlace(file, record, [&](FIELDCODE code, int occurrence) {
        Cite_RemapSources(file, record, code, sources, occurrence, true);
    });
}

void Cite_RemoveSourceEverywhere(FamilyFile& file, RecordNo source) {
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        if (Ind_IsInUse(file, n)) RemoveSource(file, IndRef(n), source);
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (Mrg_IsMrg(file, n)) RemoveSource(file, MrgRef(n), source);
}
