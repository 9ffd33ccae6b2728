/*
 * Moves facts that have no fixed place in a copy into the notes, and writes into the file's style
 * which facts the places show. RpxCd_FitFacts first sees whether the facts of an old file still
 * fit; if not, it folds them record by record and leaves a pointer to the notes.
 * RpxCd_FoldNameSources does the like for the sources of names. Both share SourcesText and the
 * limit on a note's length, and both change the file they are given.
 */
#include "rpx/munge/fold_facts.h"

#include <algorithm>
#include <array>
#include <optional>

#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/text/locale.h"
#include "rpx/base/family_files.h"
#include "rpx/base/tool_texts.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/labels.h"

namespace {

using Text = std::u16string;

// Counted in UTF-16 units, as the sizes of the texts are.
constexpr std::size_t LongestNote = 64000;
constexpr std::u16string_view Ellipsis = u"...";
constexpr std::size_t IndSlots = 13;
using Slots = std::array<FIELDCODE, IndSlots + 2>;  // then those for a marriage's end and its third fact

// Every version has a place of its own for the first occurrence of these.
bool HasOwnPlace(FIELDCODE code) { return code == IND_NAME || code == IND_DATE_0 || code == IND_DATE_1; }

// None when some fact would be left out.
std::optional<Slots> SlotsForAll(const FamilyFile& file) {
    // The different facts of all individuals together, since the whole file shares one set of
    // places.
    std::vector<FIELDCODE> codes;
    for (const RecordRef record : Rpx_ListRecords(file))
        for (const FactTally& fact : Field_ListFacts(file, record)) {
            // A place holds one occurrence, so a single fact that comes twice anywhere has the
            // whole file folded. A custom marriage fact does too.
            if (fact.count > 1 || (record.marriage && Field_IsCustomFact(Field_BaseField(fact.code))))
                return {};
            if (!record.marriage && !HasOwnPlace(fact.code) && !std::ranges::count(codes, fact.code))
                codes.push_back(fact.code);
        }
    if (codes.size() > IndSlots) return {};
    Slots slots{};
    std::ranges::sort(codes);  // the standard facts get their own places, the others what is left
    // IND_DATE_2 + 1 goes to slot 1, and a custom fact then to slot 0, the first one still 0. Were
    // a custom fact placed earlier, a standard one could overwrite it. With 13 codes at most, a
    // free slot is found before the two for marriages.
    for (const FIELDCODE code : codes)
        (Field_IsCustomFact(code) ? *std::ranges::find(slots, 0) : slots.at(code - IND_DATE_2)) = code;
    slots[IndSlots] = MRG_DATE_1;
    slots[IndSlots + 1] = MRG_DATE_2;
    return slots;
}

Text SourcesText(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const Text tab = ToUtf16(Label(Name::Tab)), end = u"\r\n";
    Text text;
    const auto add = [&](const char16_t* caption, const Text& value, const Text& behind) {
        if (!value.empty()) text += caption + value + behind;
    };
    for (const Citation& citation : Cite_Read(file, record, code, occurrence)) {
        // A source without a title is left out with all its details, but the page and text of the
        // citation are still written.
        if (const MasterSource source = Cite_ReadSource(file, citation.source); !source.title.empty()) {
            add(u"Source: ", source.title, tab);
            add(u"Author: ", source.author, tab);
            add(u"Pub. Facts: ", source.publication, tab);
            text += end;
            add(u"Medium: ", source.medium, tab);
            add(u"Call Number: ", source.call_number, tab);
            add(u"Location: ", source.location, {});
            text += end;
            add(u"Comments: ", source.comments, end);
            add(u"Quality: ", source.quality, tab);
        }
        add(u"Page(s): ", citation.page, end);
        add(u"", citation.text, end);
        text += end;
    }
    return text;
}

struct FoldedFact {
    Text entry, sources;
};

std::vector<FoldedFact> FactsWithoutPlace(const FamilyFile& file, RecordRef record) {
    std::vector<FoldedFact> folded;
    const std::vector<FactTally> facts = Field_ListFacts(file, record);
    for (const FactTally& fact : facts) {
        // The first listed fact of a marriage has a place if it is of this kind; a later one of
        // the same kind doesn't. The address is compared, so the loop must go by reference.
        const bool has_place =
            HasOwnPlace(fact.code) || (&fact == &facts.front() && Field_BaseField(fact.code) == MRG_DATE_0);
        // Starts at 1 if the first occurrence has a place. A birth or death given three times
        // yields two entries, both with "Alt. "; a fact without a place that comes twice yields a
        // plain one and an "Alt. " one.
        for (int k = has_place; k < fact.count; ++k) {
            const FIELDCODE text = Field_FactPart(fact.code, FactText);
            folded.push_back(
                {(k > 0 ? u"Alt. " : u"") + Field_GetCaption(&file, fact.code, Caption::Report) +
                     ToUtf16(Label(Name::Tab)) + Rec_GetFieldText(file, record, fact.code, k) + u"\r\n" +
                     (text == fact.code ? u"" : Rec_GetFieldText(file, record, text, k)) + u"\r\n\r\n",
                 SourcesText(file, record, fact.code, k)});
        }
    }
    return folded;
}

void Shorten(Text& text, std::size_t most) {
    // Cutting at the start of a character keeps a pair of UTF-16 units from being split.
    if (text.size() > most) text.resize(Text_CharacterStart(text, most));
}

// False when the note had to be shortened.
bool FoldFacts(FamilyFile& file, RecordRef record) {
    const std::vector<FoldedFact> folded = FactsWithoutPlace(file, record);
    if (folded.empty()) return true;
    Text note = Note_Get(file, record);
    Text heading = note.empty() ? u"" : u"\r\n\r\n";
    heading += record.marriage ? u"Facts about this marriage:\r\n\r\n" : u"Facts about this person:\r\n\r\n";
    // The facts come first, since they stand nowhere else. Their sources get the room that is left.
    std::size_t length = heading.size();
    for (const FoldedFact& fact : folded) length += fact.entry.size();
    const bool fits = note.size() + length <= LongestNote;
    if (!fits) {
        const std::size_t others = length + Ellipsis.size();
        // A note of 50000 with 20000 for heading and facts is cut to 43997, so that with the dots
        // and the facts it has 64000. If the facts alone are too long, just the dots remain of it,
        // and the last Shorten cuts the facts.
        Shorten(note, LongestNote - std::min(others, LongestNote));
        note += Ellipsis;
    }
    length += note.size();
    note += heading;
    for (const FoldedFact& fact : folded) {
        note += fact.entry;
        // Goes on rather than stops, since the shorter sources of a later fact may still fit.
        if (length + fact.sources.size() > LongestNote) continue;
        note += fact.sources;
        length += fact.sources.size();
    }
    Shorten(note, LongestNote);
    Note_Set(file, record, note);

    const FIELDCODE pointer = record.marriage ? MRG_DATE_2 : IND_DATE_2;
    // The facts have been read for the note by now. Deleting from the last to the first keeps the
    // numbers of those still to go.
    for (int k = Fact_Count(file, record, pointer); k-- > 0;) Fact_Delete(file, record, pointer, k);
    Fact_SetLineText(file, record, pointer, 0, u"See Note Page");
    return fits;
}

}  // namespace

std::vector<RecordRef> RpxCd_FitFacts(FamilyFile& file, bool is_old) {
    std::vector<RecordRef> shortened;
    std::optional<Slots> slots = is_old ? SlotsForAll(file) : std::nullopt;
    if (!slots) {
        for (const RecordRef record : Rpx_ListRecords(file)) {
            if (!FoldFacts(file, record)) shortened.push_back(record);
            Cache_CommitIfSpilled(file);
        }
        // The pointer to the notes takes the first place, and for marriages the last; the rest
        // stay 0.
        slots = Slots{IND_DATE_2};
        slots->back() = MRG_DATE_2;
    }
    // Places count from 1, so slot 0 is written as 1 and the last as 15. Empty slots are written
    // too, so that no earlier choice stays in the style.
    for (std::uint32_t i = 0; i < slots->size(); ++i)
        Style_SetValue(file, Style_GetPermanent(file, PermVkwExport), Opt::Field | (i + 1),
                       static_cast<std::uint32_t>((*slots)[i]));
    return shortened;
}

void RpxCd_FoldNameSources(FamilyFile& file) {
    for (const RecordNo n : Rpx_ListIndividuals(file)) {
        const Text sources = SourcesText(file, IndRef(n), IND_NAME, 0);
        if (sources.empty()) continue;
        Text note = Note_Get(file, IndRef(n));
        if (!note.empty()) note += u"\r\n\r\n";
        note += u"Sources for this person:\r\n\r\n" + sources;
        // Here the note isn't shortened: if the sources don't fit, it stays as it was, without
        // them.
        if (note.size() > LongestNote) continue;
        Note_Set(file, IndRef(n), note);
        Cache_CommitIfSpilled(file);
    }
}
