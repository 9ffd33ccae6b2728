/*
 * Connects the words in files with ICU's languages: Language_Find turns a name or code into a
 * language code, and Language_Months collects the month names of such a language. Month names go
 * through Language_PlainWord, so a word from a file must go through it too before it is compared
 * with them.
 */
#include "platform/base/text/languages.h"

#include <unicode/udat.h>
#include <unicode/uloc.h>

#include <algorithm>
#include <memory>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// As exchange files write some that the library calls otherwise.
constexpr std::pair<std::u16string_view, const char*> others[] = {
    {u"slovene", "sl"}, {u"belorusian", "be"}, {u"serbo_croa", "hr"}, {u"norwegian", "nb"}};

std::u16string NameOf(const char* language, const char* in) {
    char16_t name[100];
    UErrorCode error = U_ZERO_ERROR;
    const std::int32_t length = uloc_getDisplayLanguage(language, in, name, std::size(name), &error);
    return U_FAILURE(error) ? u"" : String_Convert({name, static_cast<std::size_t>(length)}, CharLower);
}

}  // namespace

std::string Language_Find(std::u16string_view name) {
    const std::u16string sought = String_Convert(String_Trim(name), CharLower);
    // "pl-PL" gives "pl". The names are compared with the whole word, as "serbo_croa" would lose
    // its end here.
    const std::u16string code = sought.substr(0, sought.find_first_of(u"-_"));
    // Must come before the search: NameOf answers with an empty text on failure, which an empty
    // word would match.
    if (sought.empty()) return {};
    for (const auto& [other, language] : others)
        if (sought == other) return language;
    for (std::int32_t i = 0; i < uloc_countAvailable(); ++i) {
        const std::string language = uloc_getAvailable(i);
        if (language.find('_') != language.npos) continue;  // of a country
        // The code, the English name or the language's own name will do; the first language that
        // fits is taken.
        if (ToUtf16(language) == code || NameOf(language.c_str(), "en") == sought ||
            NameOf(language.c_str(), language.c_str()) == sought)
            return language;
    }
    return {};
}

std::u16string Language_PlainWord(std::u16string_view word) {
    std::u16string plain = Text_Decompose(String_Convert(word, CharLower));
    // Decomposed, "ä" is "a" and a combining mark from this range, which goes. Letters that have
    // no such parts, like "ł", stay.
    std::erase_if(plain, [](char16_t c) { return c >= 0x300 && c < 0x370; });
    // Capitals don't tell these from their like.
    std::ranges::replace(plain, u'ς', u'σ');
    std::ranges::replace(plain, u'ı', u'i');
    return plain;
}

MonthNames Language_Months(const std::string& language) {
    MonthNames months;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UDateFormat, decltype(&udat_close)> format(
        udat_open(UDAT_DEFAULT, UDAT_DEFAULT, language.c_str(), nullptr, 0, nullptr, 0, &error), &udat_close);
    // The place in the array is the month's number from 0. A failure, also in opening the format,
    // stays in `error` and ends all further forms; the names found until then are kept.
    for (const UDateFormatSymbolType form :
         {UDAT_MONTHS, UDAT_STANDALONE_MONTHS, UDAT_SHORT_MONTHS, UDAT_STANDALONE_SHORT_MONTHS})
        for (std::size_t month = 0; month < months.size() && U_SUCCESS(error); ++month) {
            char16_t name[100];
            const std::int32_t length = udat_getSymbols(format.get(), form, static_cast<std::int32_t>(month),
                                                        name, std::size(name), &error);
            if (U_FAILURE(error)) break;
            std::u16string plain = Language_PlainWord({name, static_cast<std::size_t>(length)});
            // Without any of these signs npos + 1 is 0, and nothing is erased. "de març", by now
            // "de marc", becomes "marc".
            plain.erase(0, plain.find_last_of(u" ’'") + 1);  // Catalan has "d’abril"
            std::erase(plain, u'.');
            // Long and short forms are often the same, as "may" is in English.
            if (std::ranges::find(months[month], plain) == months[month].end())
                months[month].push_back(std::move(plain));
        }
    return months;
}
