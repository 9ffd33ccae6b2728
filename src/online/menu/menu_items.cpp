/*
 * Makes the list of menu items out of built-in texts and settings. A fixed item is parsed twice
 * into the same object, first from its usual text and then from its stored one, so that fields
 * left empty in the settings keep the usual words or address. The user's items follow from
 * numbered keys, with command ids given out in order. What Publish means is decided by the kind of
 * view, which supplies its words here and its command to the menu.
 */
#include "online/menu/menu_items.h"

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/online.h"
#include "viewkit/command_ids.h"

namespace {

constexpr std::size_t kLongestText = 127, kLongestAddress = 1915, kLongestNumber = 10;
// All seven flags together: 1+2+4+8+16+32+64. Higher bits in the settings are dropped.
constexpr unsigned kAllFlags = 127;

constexpr struct {
    int command;
    const char* key;
    // 0 for Publish, whose words depend on the view.
    int text;  // what counts without the key
} kFixedItems[] = {
    {CommandGoOnline, "Online", Text::MenuGoOnline},
    {CommandInetContribute, "Contribute", Text::MenuContribute},
    {CommandContactContributor, "Contact", Text::MenuContactContributor},
    {CommandFindOnline, "Find", Text::MenuFindOnWeb},
    {CommandOrderDiscs, "Order", Text::MenuOrderDiscs},
    {CommandInetPublish, "Publish", 0},
    {CommandWriteToRelative, "Create", Text::MenuWriteToRelative},
    {CommandWriteToAgency, "Create2", Text::MenuWriteToAgency},
};

// Items that whoever hands the program out may have put among its texts. The user's own come first.
void InetMenu_WriteDefaults() {
    constexpr std::pair<const char*, int> defaults[] = {{"1", Text::OwnItem1}, {"2", Text::OwnItem2},
                                                        {"3", Text::OwnItem3}, {"4", Text::OwnItem4},
                                                        {"5", Text::OwnItem5}, {"12", Text::OwnItem12}};
    // Marks the defaults as written, so they are offered once and an item that the user deletes
    // later doesn't come back.
    Ini_PutBool(Label(Name::OptionsSection), "InternetMenuSet", true);
    Ini_PutBool(Label(Name::InetMenuSection), "InternetMenuNew", false);
    for (const auto& [key, text] : defaults)
        if (!String_Load(text).empty() && Ini_GetString(Label(Name::InetMenuSection), key, {}).empty())
            Ini_PutString(Label(Name::InetMenuSection), key, String_Load(text));
}

// Cuts the next field off `rest`. From "Find|/find|4" it returns "Find" and leaves "/find|4";
// without a bar it takes everything. An overlong field is shortened only in the result, so the
// next one still starts behind its bar.
std::u16string_view TakeField(std::u16string_view& rest, std::size_t longest) {
    const std::u16string_view field = rest.substr(0, rest.find(u'|'));
    rest.remove_prefix(std::min(field.size() + 1, rest.size()));
    return field.substr(0, longest);
}

}  // namespace

void InetMenu_ParseItem(std::u16string_view stored, InetMenuItem& item) {
    if (const auto text = TakeField(stored, kLongestText); !text.empty()) item.text = text;
    if (const auto address = TakeField(stored, kLongestAddress); !address.empty())
        item.address = ToUtf8(address);
    // Ten digits can exceed 32 bits, hence atoll before the cast.
    const auto number = static_cast<unsigned>(std::atoll(ToUtf8(TakeField(stored, kLongestNumber)).c_str()));
    // Unlike text and address, the flags are replaced even when the field is missing. A stored 8
    // becomes 8^4 = 12, InetRunsProgram with InetPlain; a stored 4 becomes 0; nothing becomes
    // InetPlain.
    item.flags = (number & kAllFlags) ^ InetPlain;
}

InetPublishing InetMenu_PublishingOf(int kind) {
    constexpr const char* report = "Publish HTML Report";
    if (kind == FamilyPage) return {CommandPublishPeople, Text::PublishPeople, "Publish GEDCOM"};
    if (kind == ScrapbookView) return {CommandUploadPicture, Text::PublishPicture, "Publish Picture"};
    if (kind == BooksView) return {CommandPublish, Text::PublishBook, report};
    // The ranges rely on the order in which the view kinds are numbered.
    if (kind == OutlineTree || kind == KinshipReport || kind == CustomReport ||
        (kind >= RelationshipReport && kind <= BibliographyReport) ||
        (kind >= RegisterReport && kind <= AhnentafelReport))
        return {CommandPublish, Text::PublishReport, report};
    // No command here, so the menu shows these words in grey.
    return {.text = kind == AlternateFactsReport ? Text::PublishReport : Text::PublishPeople};
}

std::vector<InetMenuItem> InetMenu_Load(int view_kind) {
    if (!Ini_GetBool(Label(Name::OptionsSection), "InternetMenuSet", false)) InetMenu_WriteDefaults();
    std::vector<InetMenuItem> items;
    for (const auto& fixed : kFixedItems) {
        const std::u16string usual =
            String_Load(fixed.text ? fixed.text : InetMenu_PublishingOf(view_kind).text);
        InetMenuItem& item = items.emplace_back(InetMenuItem{fixed.command});
        InetMenu_ParseItem(usual, item);
        InetMenu_ParseItem(Ini_GetString(Label(Name::InetMenuSection), fixed.key, usual), item);
    }
    int command = CommandFirstAddress;
    // There are as many keys as custom command ids, so `command` can't run past
    // CommandLastAddress.
    for (int key = 1; key <= CommandLastAddress - CommandFirstAddress + 1; ++key) {
        const std::u16string stored = Ini_GetString(Label(Name::InetMenuSection), std::to_string(key), {});
        // Only filled keys use up an id. With "1" and "12" stored, the items get
        // CommandFirstAddress and the id after it, so an id doesn't tell the key.
        if (!stored.empty()) InetMenu_ParseItem(stored, items.emplace_back(InetMenuItem{command++}));
    }
    return items;
}
