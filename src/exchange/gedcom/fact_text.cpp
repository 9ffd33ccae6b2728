/*
 * Joins place and description into one text and splits them again by the marks that joining left.
 * For texts without marks, GedTextGuess asks the places of the file first, then the place search,
 * and remembers the answers.
 */
#include "exchange/gedcom/fact_text.h"

#include "model/fields/field_text.h"
#include "model/people/marriage.h"
#include "search/location/place_search.h"
#include "storage/records/line.h"

std::u16string Ged_JoinFactText(const GedFactText& parts, bool is_marked) {
    // The bool is a count: no mark or one. It stands before a description but behind a place,
    // which is how Ged_SplitFactText tells them apart.
    const std::u16string mark(is_marked, LineMark);
    if (parts.where.empty()) return mark + parts.what;
    return parts.what.empty() ? parts.where + mark : parts.where + std::u16string(BehindPlace) + parts.what;
}

std::optional<GedFactText> Ged_SplitFactText(std::u16string_view text) {
    const std::u16string whole(Line_WithoutMark(text));
    if (text.starts_with(LineMark)) return GedFactText{whole, {}};
    if (text.ends_with(LineMark)) return GedFactText{{}, whole};
    const std::size_t at = text.find(BehindPlace);
    if (at == text.npos) return {};
    return GedFactText{std::u16string(text.substr(at + BehindPlace.size())),
                       std::u16string(text.substr(0, at))};
}

// "Old Stone Church, Springfield, Illinois" is one, "Farmed near Springfield, Illinois" isn't.
bool Ged_NamesPlace(std::u16string_view text) {
    const std::u16string rest = LocDb_TrimPlace(text);
    // What is left must end at a comma: "Old Stone Church" does, "Farmed near" ends at a blank.
    // The size test keeps the index inside the text when nothing was trimmed.
    return rest.empty() || (rest.size() < text.size() && text[rest.size()] == u',');
}

GedFactText GedTextGuess::Read(GedTag tag, const std::u16string& text) {
    return Read(tag, text, [this](const std::u16string& part) { return IsPlace(part); });
}

bool GedTextGuess::IsPlace(const std::u16string& text) {
    if (places_of_file_.empty()) ReadPlacesOfFile();
    const auto [known, is_new] = known_.try_emplace(text);
    if (is_new) known->second = places_of_file_.contains(text) || Ged_NamesPlace(text);
    return known->second;
}

void GedTextGuess::ReadPlacesOfFile() {
    // With the empty text in it the set isn't empty any more, so IsPlace reads the file once even
    // if it holds no places.
    places_of_file_.emplace();
    for (RecordNo n = 1; n < Ind_GetTableSize(file_); ++n)
        if (Ind_IsInUse(file_, n))
            for (const FIELDCODE place : {IND_LINE_0, IND_LINE_1})
                places_of_file_.insert(Rec_GetFieldText(file_, IndRef(n), place));
    // The table holds more than marriages, hence the test.
    for (RecordNo n = 1; n < Aux_GetCount(file_); ++n)
        if (Mrg_IsMrg(file_, n)) places_of_file_.insert(Rec_GetFieldText(file_, MrgRef(n), MRG_LINE_0));
}
