#include "search/names/name_order.h"

#include <utility>

#include "search/names/match_text.h"

namespace {

std::u16string WithoutLeadingCommas(std::u16string text) {
    return Match_NormalizeBlanks(text.erase(0, text.find_first_not_of(u',')));
}

// A single D, L or O is rather an initial.
bool IsLooseParticle(std::u16string_view word) {
    return word.size() > 1 && Match_IsLetter(word[1]) && Match_IsParticle(word);
}

// Of the bracket that closes the text; npos when there is none.
std::size_t OpeningBracket(std::u16string_view text) {
    if (!text.ends_with(u')')) return text.npos;
    int depth = 0;
    for (std::size_t i = text.size(); i-- > 0;) {
        depth += (text[i] == u')') - (text[i] == u'(');
        if (depth == 0) return i;
    }
    return text.npos;
}

}  // namespace

bool Match_MoveParticles(std::u16string& given, std::u16string& surname) {
    given = Match_NormalizeBlanks(given);
    surname = Match_NormalizeBlanks(surname);
    if (surname.starts_with(u',')) std::swap(given, surname);
    given = WithoutLeadingCommas(given);
    surname = WithoutLeadingCommas(surname);

    constexpr int most = 2;  // "de la"
    int moved = 0;
    for (; moved < most; ++moved) {
        const std::size_t last = given.rfind(u' ') + 1;
        if (!IsLooseParticle(std::u16string_view(given).substr(last))) break;
        surname = Match_NormalizeBlanks(given.substr(last) + u' ' + surname);
        given = Match_NormalizeBlanks(given.substr(0, last));
    }
    return moved > 0;
}

std::u16string Match_CutBracketedEndings(std::u16string& given) {
    std::u16string cut;
    for (;;) {
        const std::size_t opening = OpeningBracket(given);
        if (opening == given.npos || (opening > 0 && given[opening - 1] != u' ')) return cut;
        cut = given.substr(opening) + (cut.empty() ? u"" : u" ") + cut;
        given.erase(opening);
        given.erase(given.find_last_not_of(u' ') + 1);
    }
}
