/*
 * Serves the program's texts from tables that are loaded at their first use and then kept. Labels
 * come from a vector indexed by number, the others from a search in their table, converted to
 * UTF-16. The help table gets its file name from Label, so loading the labels must not depend on
 * help texts.
 */
#include "platform/base/resources/texts.h"

#include "platform/base/resources/text_table.h"
#include "platform/base/system.h"
#include "texts/labels.h"

namespace {

// The tables live until the very end: the last destructors still ask for texts.
const TextTable& UserTexts() {
    static const TextTable& table = *new TextTable(TextTable_LoadFolder("user", 0xFFFF));
    return table;
}

const TextTable& HelpTexts() {
    static const TextTable& table = *new TextTable(TextTable_Load(Label(Name::HelpTexts)));
    return table;
}

}  // namespace

const std::string& Label(int number) {
    static const std::vector<std::string>& labels = *new std::vector<std::string>([] {
        constexpr std::uint32_t most = 100000;
        std::vector<std::string> all;
        const TextTable table = TextTable_Load("labels.tsv");
        for (const TextTable::Row& row : table.Rows()) {
            // The rows are sorted, so nothing after this one can be smaller. The limit bounds the
            // size of the vector.
            if (row.number >= most) break;
            // Gaps become empty strings: rows 1 and 4 give five elements, with 0, 2 and 3 empty. A
            // repeated number leaves the size as it is.
            all.resize(row.number + 1);
            all.back() = table.Text(row.number);
        }
        return all;
    }());
    static const std::string none;
    return number >= 0 && static_cast<std::size_t>(number) < labels.size() ? labels[number] : none;
}

bool String_Initialize() { return !UserTexts().Rows().empty(); }
std::u16string String_Load(std::uint32_t number) { return ToUtf16(UserTexts().Text(number)); }

std::u16string String_InstLoad(int number) { return ToUtf16(HelpTexts().Text(number)); }

std::u16string KinResString(int number) {
    static const TextTable& table = *new TextTable(TextTable_Load("kinship.tsv"));
    return ToUtf16(table.Text(number));
}

std::u16string Vkw_GetAppName() { return Vkw_Edition() == EditionSleuth ? u"Vinesleuth" : u"Vinekeep"; }

std::u16string Text_ReplaceTokens(std::u16string_view text) {
    std::u16string result(text);
    const std::u16string name = Vkw_GetAppName();
    // The search goes on behind the inserted name, so the name itself is never scanned.
    for (std::size_t at = 0; (at = result.find(u"#A", at)) != std::u16string::npos; at += name.size()) {
        result.replace(at, 2, name);
    }
    return result;
}
