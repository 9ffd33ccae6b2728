/*
 * Turns the GEDCOM figure for the quality of evidence into words in brackets and back again, so
 * that it can live at the end of a citation's text.
 */
#include "exchange/gedcom/evidence.h"

#include "exchange/gedcom/tags.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/exchange.h"

namespace {

constexpr char16_t worst = u'0', best = u'3';

std::u16string WordsOf(char16_t figure) {
    return u"[" + String_Load(Text::Unreliable + figure - worst) + u"]";
}

}  // namespace

std::u16string Ged_EvidenceWords(std::u16string_view figure) {
    if (figure.size() == 1 && figure[0] >= worst && figure[0] <= best) return WordsOf(figure[0]);
    // A figure outside 0 to 3, such as 7, is kept as it came behind the tag's name;
    // Ged_TakeEvidence doesn't turn it back.
    return figure.empty() ? u"" : u"[" + Ged_TagFactName(GedQUAY) + u" " + std::u16string(figure) + u"]";
}

std::u16string Ged_TakeEvidence(std::u16string& text) {
    for (char16_t figure = worst; figure <= best; ++figure)
        if (const std::u16string words = WordsOf(figure); text.ends_with(words)) {
            text.resize(text.size() - words.size());
            text = String_Trim(text);
            return std::u16string(1, figure);
        }
    return {};
}
