#include "exchange/gedcom/submitter.h"

#include "storage/styles/style.h"

namespace {

constexpr std::size_t text_limit = 63;

constexpr struct {
    StyleKey key;
    std::u16string GedSubmitter::*text;
} fields[] = {
    {Opt::UserFirstName, &GedSubmitter::first},   {Opt::UserMiddleName, &GedSubmitter::middle},
    {Opt::UserLastName, &GedSubmitter::last},     {Opt::UserAddress1, &GedSubmitter::address1},
    {Opt::UserAddress2, &GedSubmitter::address2}, {Opt::UserCity, &GedSubmitter::city},
    {Opt::UserState, &GedSubmitter::state},       {Opt::UserZip, &GedSubmitter::zip},
    {Opt::UserCountry, &GedSubmitter::country},   {Opt::UserPhone, &GedSubmitter::phone},
    {Opt::UserDate, &GedSubmitter::date},
};

std::u16string Join(std::u16string_view first, std::u16string_view between, std::u16string_view second) {
    return std::u16string(first).append(first.empty() || second.empty() ? u"" : between).append(second);
}

// Cuts the text at `at` -> what stood behind it. Blanks and commas before it go.
std::u16string_view TakeEnd(std::u16string_view& text, std::size_t at) {
    const std::u16string_view end = text.substr(at);
    text = text.substr(0, at);
    text = text.substr(0, text.find_last_not_of(u" ,") + 1);
    return end;
}

}  // namespace

GedSubmitter Ged_LoadSubmitter(const FamilyFile& file) {
    GedSubmitter submitter;
    for (const auto& [key, text] : fields)
        submitter.*text = Style_GetString(file, Style_GetPermanent(file, PermSubmitter), key);
    return submitter;
}

void Ged_StoreSubmitter(FamilyFile& file, const GedSubmitter& submitter) {
    for (const auto& [key, text] : fields)
        Style_SetString(file, Style_GetPermanent(file, PermSubmitter), key,
                        (submitter.*text).substr(0, text_limit));
}

std::u16string Ged_JoinName(std::u16string_view first, std::u16string_view middle, std::u16string_view last) {
    return Join(Join(first, u" ", middle), u" ", last);
}

std::u16string Ged_JoinCityLine(std::u16string_view city, std::u16string_view state,
                                std::u16string_view zip) {
    return Join(Join(city, u", ", state), u"  ", zip);
}

bool Ged_SplitCityLine(std::u16string_view line, GedSubmitter& submitter) {
    TakeEnd(line, line.size());
    const std::u16string_view zip = TakeEnd(line, line.find_last_not_of(u"0123456789-") + 1);
    const std::u16string_view state = TakeEnd(line, line.find_last_of(u" ,") + 1);
    if (line.empty() || state.empty()) return false;
    submitter.city = line;
    submitter.state = state;
    submitter.zip = zip;
    return true;
}
