#include "exchange/gedcom/fact_text.h"

#include "search/location/place_search.h"

namespace {

constexpr std::u16string_view typed = u"; ";

}  // namespace

std::u16string Ged_JoinFactText(const GedFactText& parts) {
    if (parts.where.empty()) return parts.what;
    return parts.what.empty() ? parts.where : parts.where + std::u16string(BehindPlace) + parts.what;
}

GedFactText Ged_SplitFactText(std::u16string_view text) {
    const std::size_t at = text.find(BehindPlace);
    if (at == text.npos) return {std::u16string(text), {}};
    return {std::u16string(text.substr(at + BehindPlace.size())), std::u16string(text.substr(0, at))};
}

GedFactText Ged_SplitTypedText(std::u16string_view text) {
    const std::size_t at = text.rfind(typed);
    if (at == text.npos || at == 0) return {std::u16string(text), {}};
    return {std::u16string(text.substr(0, at)), std::u16string(text.substr(at + typed.size()))};
}

// "Old Stone Church, Springfield, Illinois" is one, "Farmed near Springfield, Illinois" isn't.
bool Ged_NamesPlace(std::u16string_view text) {
    const std::u16string rest = LocDb_TrimPlace(text);
    return rest.empty() || (rest.size() < text.size() && text[rest.size()] == u',');
}
