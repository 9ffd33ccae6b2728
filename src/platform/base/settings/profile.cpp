// What the desktop says about the user.
#include <unicode/datefmt.h>
#include <unicode/dcfmtsym.h>
#include <unicode/smpdtfmt.h>
#include <unicode/ulocdata.h>

#include <cstdlib>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "platform/base/settings/settings.h"

namespace {

// People may mix: English words with the date order and the measures of their own country.
std::optional<icu::Locale> ChosenLocale(const char* category) {
    // The first variable that is set decides. LC_ALL=C gives no locale even when LANG names one;
    // the callers then choose their own default.
    for (const char* name : {"LC_ALL", category, "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string_view locale(value);
        if (locale == "C" || locale == "POSIX" || locale.starts_with("C.")) break;
        return icu::Locale::createCanonical(value);
    }
    return {};
}

icu::Locale UserLocale(const char* category) { return ChosenLocale(category).value_or(icu::Locale::getUS()); }

std::u16string DecimalSign() {
    UErrorCode error = U_ZERO_ERROR;
    const icu::DecimalFormatSymbols symbols(UserLocale("LC_NUMERIC"), error);
    const icu::UnicodeString sign = symbols.getSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol);
    return {sign.getBuffer(), static_cast<std::size_t>(sign.length())};
}

// Such as "dddd, MMMM d, yyyy": d the day, dddd the weekday, M the month, y the year.
std::u16string LongDate() {
    const std::unique_ptr<icu::DateFormat> format(
        icu::DateFormat::createDateInstance(icu::DateFormat::kFull, UserLocale("LC_TIME")));
    // Also null when no format could be made. The empty result makes Profile_GetString use its
    // fallback.
    auto* simple = dynamic_cast<icu::SimpleDateFormat*>(format.get());
    if (!simple) return {};
    icu::UnicodeString pattern;
    simple->toPattern(pattern);
    std::u16string text;
    bool words = false, year = false;
    // Translates ICU's letters and drops quoted words. "EEEE, d. MMMM y" becomes "dddd, d. MMMM
    // yyyy". A run of y gives yyyy once, however long it is.
    for (int i = 0; i < pattern.length(); ++i) {
        const char16_t c = pattern[i];
        if (c == '\'')
            words = !words;
        else if (words)
            continue;
        else if (c == 'E' || c == 'c')
            text += u'd';
        else if (c == 'L')
            text += u'M';
        else if (c != 'y')
            text += c;
        else if (!std::exchange(year, true))
            text += u"yyyy";
    }
    return text.substr(0, 27);
}

bool IsEnglishMeasure() {
    UErrorCode error = U_ZERO_ERROR;
    return ulocdata_getMeasurementSystem(UserLocale("LC_MEASUREMENT").getName(), &error) == UMS_US;
}

// Where the postal code stands before the city.
constexpr std::string_view kCodeBeforeCity =
    "AD AL AR AT BA BE BG BY CH CL CR CU CY CZ DE DK DO DZ EE ES FI FO FR GE GL GR GT HN HR HU IS IT LI LT "
    "LU MA MC "
    "MD ME MK MX MY NI NL NO PH PL PT PY RO RS SE SI SK SM SN TN TR UY VA XK";

bool IsLetterPaper(const icu::Locale& locale) {
    UErrorCode error = U_ZERO_ERROR;
    int height = 0, width = 0;  // millimetres
    ulocdata_getPaperSize(locale.getName(), &height, &width, &error);
    // US Letter is 8.5 inches wide, 215.9 mm, which rounds to 216; A4 has 210.
    return width == 216;
}

}  // namespace

// Two keys of "intl" are answered from the locale. Others, and those that yield an empty text,
// give the fallback.
std::u16string Profile_GetString(std::string_view section, std::string_view key,
                                 std::u16string_view fallback) {
    std::u16string text;
    if (section == "intl" && key == "sDecimal") text = DecimalSign();
    if (section == "intl" && key == "sLongDate") text = LongDate();
    return text.empty() ? std::u16string(fallback) : text;
}

// Yes-or-no answers come back as 1 or 0. The fallback serves unknown keys, countries other than
// the US, and paper when no locale is chosen.
int Profile_GetInt(std::string_view section, std::string_view key, int fallback) {
    // A country's code is that of the telephone. Only the one is told apart.
    if (section == "intl" && key == "iCountry")
        return std::string_view(UserLocale("LC_ADDRESS").getCountry()) == "US" ? 1 : fallback;
    if (section == "intl" && key == "iPostalCodeFirst") {
        const std::string country = UserLocale("LC_ADDRESS").getCountry();
        // Blanks separate the codes, so two letters can match only a whole entry. The size check
        // matters because an empty country would be found at position 0.
        return country.size() == 2 && kCodeBeforeCity.find(country) != kCodeBeforeCity.npos;
    }
    if (section == "intl" && key == "iPaper") {
        // Asks for the chosen locale itself: UserLocale would turn a missing choice into the US,
        // and so into Letter, instead of the caller's fallback.
        const std::optional<icu::Locale> locale = ChosenLocale("LC_PAPER");
        return locale ? IsLetterPaper(*locale) : fallback;
    }
    return section == "intl" && key == "iMeasure" ? IsEnglishMeasure() : fallback;
}
