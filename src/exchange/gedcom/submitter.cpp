/*
 * Cuts a sender's texts to length before they are stored, and takes a city line apart from its
 * end: zip, then state, and what remains is the city.
 */
#include "exchange/gedcom/submitter.h"

namespace {

constexpr std::size_t text_limit = 63;

// Cuts the text at `at` -> what stood behind it. Blanks and commas before it go.
std::u16string_view TakeEnd(std::u16string_view& text, std::size_t at) {
    const std::u16string_view end = text.substr(at);
    text = text.substr(0, at);
    text = text.substr(0, text.find_last_not_of(u" ,") + 1);
    return end;
}

}  // namespace

void Ged_StoreSubmitter(FamilyFile& file, UserInfo submitter) {
    for (const auto text : UserInfoTexts) submitter.*text = (submitter.*text).substr(0, text_limit);
    UserInfo_Store(file, submitter);
}

bool Ged_SplitCityLine(std::u16string_view line, UserInfo& submitter) {
    TakeEnd(line, line.size());
    // "Springfield, IL  62701" gives "62701" and leaves "Springfield, IL". A line of digits alone
    // is all zip, since npos + 1 is 0, and fails below.
    const std::u16string_view zip = TakeEnd(line, line.find_last_not_of(u"0123456789-") + 1);
    const std::u16string_view state = TakeEnd(line, line.find_last_of(u" ,") + 1);
    if (line.empty() || state.empty()) return false;
    submitter.city = line;
    submitter.state = state;
    submitter.zip = zip;
    return true;
}
