// Reads resources/dialogs/*.dialog; the README there tells the form.

#include <algorithm>
#include <charconv>
#include <iterator>
#include <map>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/resource_lines.h"
#include "texts/labels.h"

namespace {

// What the first word of a line stands for: a window class, and the style bits that are added to
// WS_CHILD and WS_VISIBLE.
struct Kind {
    std::string_view word;
    std::string_view class_name;
    unsigned style;
};
// IsStandard reads this table, too: a class that gets a row here no longer takes the "*" options,
// unless it is EDIT.
constexpr Kind Kinds[] = {
    {"text", "STATIC", SS_LEFT},
    {"edit", "EDIT", WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL},
    {"list", "LISTBOX", WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY},
    {"combo", "COMBOBOX", WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWN | CBS_AUTOHSCROLL},
    {"choice", "COMBOBOX", WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST},
    {"button", "BUTTON", WS_TABSTOP | BS_PUSHBUTTON},
    {"check", "BUTTON", WS_TABSTOP | BS_AUTOCHECKBOX},
    {"check3", "BUTTON", WS_TABSTOP | BS_AUTO3STATE},
    {"radio", "BUTTON", WS_TABSTOP | BS_AUTORADIOBUTTON},
    {"box", "BUTTON", BS_GROUPBOX},
    {"scroll", "SCROLLBAR", SBS_VERT},
    {"hscroll", "SCROLLBAR", SBS_HORZ},
};

// A word may have several rows, told apart by class. The bits of clear go before those of set are
// added.
struct Option {
    std::string_view word;
    std::string_view class_name;  // empty: any
    unsigned set;
    unsigned clear;
};
constexpr Option Options[] = {
    {"hidden", "", 0, WS_VISIBLE},
    {"disabled", "", WS_DISABLED, 0},
    {"notab", "", 0, WS_TABSTOP},
    {"tab", "", WS_TABSTOP, 0},
    {"group", "", WS_GROUP, 0},
    {"border", "", WS_BORDER, 0},
    {"noborder", "", 0, WS_BORDER},
    {"vscroll", "", WS_VSCROLL, 0},
    {"hscroll", "", WS_HSCROLL, 0},
    {"center", "STATIC", SS_CENTER, 0},
    {"right", "STATIC", SS_RIGHT, 0},
    {"plain", "STATIC", SS_NOPREFIX, 0},
    {"nowrap", "STATIC", SS_LEFTNOWORDWRAP, 0},
    {"notify", "STATIC", SS_NOTIFY, 0},
    {"sort", "LISTBOX", LBS_SORT, 0},
    {"sort", "COMBOBOX", CBS_SORT, 0},
    {"multi", "LISTBOX", LBS_MULTIPLESEL, 0},
    {"extended", "LISTBOX", LBS_EXTENDEDSEL, 0},
    {"ownerdraw", "LISTBOX", LBS_OWNERDRAWFIXED, 0},
    {"ownerdraw", "COMBOBOX", CBS_OWNERDRAWFIXED, 0},
    {"strings", "LISTBOX", LBS_HASSTRINGS, 0},
    {"strings", "COMBOBOX", CBS_HASSTRINGS, 0},
    {"tabstops", "LISTBOX", LBS_USETABSTOPS, 0},
    {"anyheight", "LISTBOX", LBS_NOINTEGRALHEIGHT, 0},
    {"keys", "LISTBOX", LBS_WANTKEYBOARDINPUT, 0},
    {"default", "BUTTON", BS_DEFPUSHBUTTON, 0},
    // Of edits, and of the program's own classes, which most often are edits.
    {"center", "*", ES_CENTER, 0},
    {"right", "*", ES_RIGHT, 0},
    {"multiline", "*", ES_MULTILINE, ES_AUTOHSCROLL},
    {"wantreturn", "*", ES_WANTRETURN, 0},
    {"readonly", "*", ES_READONLY, 0},
};
// These change the style that Head starts with, a popup with a caption; that is why "child" and
// "bare" have bits to clear.
constexpr Option DialogOptions[] = {
    {"resizable", "", WS_THICKFRAME | WS_MAXIMIZEBOX, 0},
    {"child", "", WS_CHILD, WS_POPUP | WS_CAPTION},
    {"visible", "", WS_VISIBLE, 0},
    {"bare", "", 0, WS_CAPTION},
};

bool IsStandard(std::string_view class_name) {
    // EDIT is left out although it has a row above, because the "*" options are meant for edits as
    // well.
    return std::any_of(std::begin(Kinds), std::end(Kinds),
                       [&](const Kind& k) { return k.class_name == class_name && class_name != "EDIT"; });
}

bool ReadNumber(std::string_view text, int& number) {
    // The number has to fill the whole word, so "12x" is refused. Empty text needs its own test:
    // nothing is read there, and the pointer equals the end all the same.
    return std::from_chars(text.data(), text.data() + text.size(), number).ptr == text.data() + text.size() &&
           !text.empty();
}

template <std::size_t N>
bool ApplyOption(const Option (&options)[N], std::string_view word, std::string_view class_name,
                 unsigned& style) {
    // Raw bits are added and none are cleared; the hexadecimal digits begin behind the 8
    // characters of the prefix. "style=0x10" adds 16.
    if (word.starts_with("style=0x")) {
        unsigned bits = 0;
        std::from_chars(word.data() + 8, word.data() + word.size(), bits, 16);
        style |= bits;
        return true;
    }
    for (const Option& option : options) {
        if (option.word != word) continue;
        if (option.class_name.empty() || option.class_name == class_name ||
            (option.class_name == "*" && !IsStandard(class_name))) {
            // Options work on what earlier ones left, so the order of words counts: "tab notab"
            // ends without WS_TABSTOP, "notab tab" with it. "multiline" takes ES_AUTOHSCROLL from
            // an edit before it adds ES_MULTILINE.
            style = (style & ~option.clear) | option.set;
            return true;
        }
    }
    return false;
}

// Builds one template from lines given in file order. The order matters: the set a radio button
// belongs to depends on the line before it.
class Reader {
  public:
    explicit Reader(std::string_view name) : name_(name) {}

    void Line(const ResourceLine& line) {
        // The line must have at least one word.
        const bool good = line.words[0].text == "dialog" ? Head(line.words) : Item(line.words);
        if (good) return;
        // A bad line is noted and reading goes on. One with only a wrong option still counts as
        // bad, though its item has been added.
        result.bad_lines.push_back(line.number);
        Log("dialog " + name_ + ", line " + std::to_string(line.number) +
            " can't be read: " + std::string(line.whole));
    }

    DialogTemplate result;

  private:
    // dialog WIDTH x HEIGHT "title" options
    bool Head(const std::vector<ResourceWord>& words) {
        result.style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
        // The x is a word of its own: in dialog 200 x 100 "Title" the numbers are words 1 and 3
        // and the title is word 4. What word 2 says isn't checked.
        if (words.size() < 5 || !ReadNumber(words[1].text, result.units.cx) ||
            !ReadNumber(words[3].text, result.units.cy))
            return false;
        result.title = ToUtf16(words[4].text);
        bool good = true;
        for (std::size_t i = 5; i < words.size(); ++i)
            good &= ApplyOption(DialogOptions, words[i].text, "", result.style);
        return good;
    }

    // KIND ID X Y WIDTH HEIGHT "text" options
    bool Item(const std::vector<ResourceWord>& words) {
        DialogItem item{.style = WS_CHILD | WS_VISIBLE};
        std::size_t at = 1;
        // This form names its class in word 1, which moves the id and the rest one word on; at
        // points to the id from here. Neither it nor "flextext" gets styles from Kinds, so Tab
        // reaches them only with "tab" or raw bits.
        if (words[0].text == "control" && words.size() > 1) {
            item.class_name = words[at++].text;
        } else if (words[0].text == "flextext") {
            item.class_name = Label(Name::FlexTextClass);
        } else {
            const auto kind = std::find_if(std::begin(Kinds), std::end(Kinds),
                                           [&](const Kind& k) { return k.word == words[0].text; });
            if (kind == std::end(Kinds)) return false;
            item.class_name = kind->class_name;
            item.style |= kind->style;
        }
        // The id, the place and the size are required; the text may be missing.
        if (words.size() < at + 5) return false;
        int width = 0, height = 0;
        if (words[at].text == "-")
            item.id = -1;
        else if (!ReadNumber(words[at].text, item.id))
            return false;
        if (!ReadNumber(words[at + 1].text, item.units.left) ||
            !ReadNumber(words[at + 2].text, item.units.top) || !ReadNumber(words[at + 3].text, width) ||
            !ReadNumber(words[at + 4].text, height))
            return false;
        // The file gives a size, the item keeps edges: 10 20 50 14 becomes right 60 and bottom 34.
        item.units.right = item.units.left + width;
        item.units.bottom = item.units.top + height;

        // Radio buttons that follow each other are one set.
        const bool radio = words[0].text == "radio";
        // A group begins wherever radio buttons and other controls meet. For text, radio, radio,
        // edit the bit goes to the first radio and to the edit, so the arrow keys stay within the
        // two. Two sets in a row need the option "group" on the first button of the second.
        if (radio != in_radios_) item.style |= WS_GROUP;
        in_radios_ = radio;

        bool good = true;
        for (at += 5; at < words.size(); ++at) {
            // Takes the next word with it, so that the spoken name isn't read as the visible text.
            // In quotes "called" is ordinary text.
            if (words[at].text == "called" && !words[at].quoted && at + 1 < words.size())
                item.spoken_name = ToUtf16(words[++at].text);
            else if (words[at].quoted)
                item.text = ToUtf16(words[at].text);
            else
                good &= ApplyOption(Options, words[at].text, item.class_name, item.style);
        }
        result.items.push_back(std::move(item));
        return good;
    }

    std::string name_;
    bool in_radios_ = false;
};

// Nodes of a map stay where they are, so the pointers given out outlast the loading of other
// dialogs. std::less<> allows a search by string_view without making a string.
std::map<std::string, DialogTemplate, std::less<>> loaded;

}  // namespace

const DialogTemplate* Dialog_ReadTemplate(std::string_view name, std::string_view text) {
    Reader reader(name);
    Resource_ForEachLine(text, [&](const ResourceLine& line) { reader.Line(line); });
    reader.result.name = name;
    // Reading a name again fills the same entry: older pointers to it then show the new content.
    // Bad lines don't make the result null; they are listed in bad_lines.
    return &(loaded[std::string(name)] = std::move(reader.result));
}

const DialogTemplate* Dialog_LoadTemplate(std::string_view name) {
    const auto known = loaded.find(name);
    if (known != loaded.end()) return &known->second;
    const auto text = Resource_ReadFile("dialogs/" + std::string(name) + ".dialog");
    // A missing file isn't remembered, so the next call looks for it again.
    return text ? Dialog_ReadTemplate(name, *text) : nullptr;
}
