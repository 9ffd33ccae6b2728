#include "exchange/gedcom/lines/ansi_pages.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "platform/base/text/languages.h"
#include "platform/base/text/locale.h"
#include "platform/base/text/named_pages.h"

namespace {

// What one family's file is likely to hold together: the letters of a language, and of its neighbors where
// other pages have them in the same places.
struct Alphabet {
    std::string_view page;
    std::string_view languages;  // two letters each
    std::u16string_view letters;
};
constexpr Alphabet latin[] = {
    {GedWesternPage, "de fr nl da nb no sv it es ca", u"áàâäæåçéèêëíìîïñóòôöøœßúùûüÿ"},
    {GedWesternPage, "pt", u"áàâãçéèêíñóòôõúü"},
    {GedWesternPage, "is fo", u"áäæåðéíóöøúüýþ"},
    {GedWesternPage, "fi", u"äåéöõüšž"},
    {"windows-1250", "pl", u"ąćęłńóśźżäöüß"},
    {"windows-1250", "cs", u"áčďéěíňóřšťúůýžäöüß"},
    {"windows-1250", "sk", u"áäčďéíĺľňóôŕšťúýžöüß"},
    {"windows-1250", "hu", u"áéíóöőúüűä"},
    {"windows-1250", "ro", u"ăâîşţäöüß"},
    {"windows-1250", "sl hr bs sq", u"ćčđšžäöüß"},
    {"windows-1254", "tr az", u"âçğıîöşüäß"},
    {"windows-1257", "lv", u"āčēģīķļņšūžäöüß"},
    {"windows-1257", "lt", u"ąčęėįšųūžäöüß"},
    {"windows-1257", "et", u"äõöšüž"},
};
constexpr Alphabet others[] = {
    {"windows-1255", "he yi", u"אבגדהוזחטיךכלםמןנסעףפץצקרשת"},
    {"windows-1256", "ar fa ur", u"ءآأؤإئابةتثجحخدذرزسشصضطظعغفقكلمنهوىيپچژگ"},
    {"windows-1253", "el", u"αβγδεζηθικλμνξοπρσςτυφχψωάέήίόύώϊϋ"},
    {"windows-1251", "ru bg", u"абвгдежзийклмнопрстуфхцчшщъыьэюяё"},
    {"windows-1251", "uk be", u"абвгдежзийклмнопрстуфхцчшщыьэюяёіўїєґ"},
    {"windows-1251", "mk", u"абвгдђежзијклљмнњопрстћуфхцчџшѓѕќ"},
};

using Counts = std::array<int, 128>;  // of the bytes from 0x80 on

int CountExplained(const Counts& counts, const Alphabet& alphabet) {
    std::string bytes;
    for (int byte = 0x80; byte < 0x100; ++byte) bytes += static_cast<char>(byte);
    const std::u16string page = Text_FromPage(alphabet.page, bytes).value_or(u"");
    int explained = 0;
    for (std::size_t i = 0; i < std::min(page.size(), counts.size()); ++i)
        if (alphabet.letters.find(Char_To(page[i], CharLower)) != alphabet.letters.npos)
            explained += counts[i];
    return explained;
}

}  // namespace

std::string Ged_PageOfLanguage(std::u16string_view language) {
    const std::string code = Language_Find(language);
    if (code.size() != 2) return {};
    for (const auto& alphabet : latin)
        if (alphabet.languages.find(code) != std::string_view::npos) return std::string(alphabet.page);
    for (const auto& alphabet : others)
        if (alphabet.languages.find(code) != std::string_view::npos) return std::string(alphabet.page);
    return {};
}

std::string Ged_LikelyPage(std::string_view bytes) {
    // In other scripts, whole words have no plain letter.
    constexpr int short_run = 2;
    Counts counts{};
    int all = 0, in_long_runs = 0, run = 0;
    for (const char c : bytes) {
        const auto byte = static_cast<std::uint8_t>(c);
        if (byte < 0x80) {
            run = 0;
            continue;
        }
        ++counts[byte - 0x80u];
        ++all;
        ++run;
        if (run > short_run) in_long_runs += run == short_run + 1 ? run : 1;
    }
    const auto most = [&](const auto& alphabets) {
        return std::string(std::ranges::max(alphabets, {}, [&](const Alphabet& a) {
                               return CountExplained(counts, a);
                           }).page);
    };
    return 2 * in_long_runs > all ? most(others) : most(latin);
}
