/*
 * Finds the program's texts by number in tables read from the texts folder of the resources. The
 * labels come first, since two of the other tables get their file names from Label. Labels, help
 * and kinship load on first use and stay for the life of the process, while the table behind
 * String_Load can also be loaded and emptied by hand. All but the labels are handed out as UTF-16.
 */
#include "platform/base/texts.h"

#include "platform/base/error.h"
#include "platform/base/system.h"
#include "platform/base/text_table.h"

namespace {

std::string TextsFile(const std::string& name) { return Resource_Folder() + "texts/" + name; }

TextTable user_texts;

}  // namespace

const std::string& Label(int number) {
    // Callers keep references and ask until the very last destructor: never freed.
    static const std::vector<std::string>& labels = []() -> const std::vector<std::string>& {
        TextTable table;
        table.Load(TextsFile("labels.tsv"));
        auto* all = new std::vector<std::string>;
        for (const TextTable::Row& row : table.Rows()) {
            // The vector is as long as the highest number plus one, so this bound keeps it to
            // 100000 entries at most.
            if (row.number >= 100000) continue;
            // Row 7 in an empty vector makes it 8 long; numbers that have no row stay empty
            // strings.
            if (row.number >= all->size()) all->resize(row.number + 1);
            (*all)[row.number] = table.Text(row.number);
        }
        return *all;
    }();
    static const std::string none;
    return number >= 0 && static_cast<std::size_t>(number) < labels.size() ? labels[number] : none;
}

bool String_Initialize() { return user_texts.Load(TextsFile(Label(346)), 0xFFFF); }

void String_Uninitialize() { user_texts = TextTable(); }

std::u16string String_Load(std::uint32_t number) {
    // Tests and tools ask without the start-up of the program.
    static const bool loaded = !user_texts.Rows().empty() || String_Initialize();
    (void)loaded;
    return ToUtf16(user_texts.Text(number));
}

std::u16string String_InstLoad(int, int number) {
    static const TextTable& table = []() -> const TextTable& {
        auto* help = new TextTable;
        help->Load(TextsFile(Label(344)));
        return *help;
    }();
    return ToUtf16(table.Text(number));
}

std::u16string KinResString(int number) {
    static const TextTable& table = []() -> const TextTable& {
        auto* kinship = new TextTable;
        kinship->Load(TextsFile("kinship.tsv"));
        return *kinship;
    }();
    return ToUtf16(table.Text(number));
}

std::u16string Vkw_GetAppName() { return Vkw_Edition() == 11 ? u"Vinesleuth" : u"Vinekeep"; }

std::u16string Text_ReplaceTokens(std::u16string_view text) {
    std::u16string result(text);
    const std::u16string name = Vkw_GetAppName();
    // The search goes on behind the name just put in, so the name itself isn't searched: after a
    // replacement at 0 with Vinekeep it continues at 8.
    for (std::size_t at = 0; (at = result.find(u"#A", at)) != std::u16string::npos; at += name.size()) {
        result.replace(at, 2, name);
    }
    return result;
}
