/*
 * Reads RTF in one pass, token by token, into paragraphs with runs and marks. A stack of groups
 * holds the state that braces save and restore, and the part of the innermost group decides
 * whether text is shown, collected, used for a table or dropped. Bytes wait in bytes_ until
 * another kind of token comes, and are decoded before that token can change the font or the group.
 * Paragraph text gathers in paragraph_ until EndParagraph moves it to the document. Fonts and
 * colours are looked up when text is added, so their tables have to come before the text that uses
 * them.
 */
#include "richtext/rtf/rtf_reader.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <utility>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "richtext/builder.h"
#include "richtext/rtf/rtf_formats.h"
#include "richtext/rtf/rtf_words.h"

namespace {

// Bounds the stack, whose entries each hold a full copy of the formats, however many braces the
// input opens.
constexpr std::size_t kDeepest = 256;  // groups further in are only counted
constexpr std::size_t kLongestFace = 64;
constexpr int kSymbolCharSet = 2;

enum class Part { Text, Hidden, FontTable, ColorTable, FieldCommand, Bookmark, ObjectNumber };
// Text in these groups isn't shown: it fills a table, or is collected and judged when the group
// closes.
const std::map<std::string_view, Part> kParts = {{"fonttbl", Part::FontTable},
                                                 {"colortbl", Part::ColorTable},
                                                 {"fldinst", Part::FieldCommand},
                                                 {"bkmkstart", Part::Bookmark},
                                                 {"vkwobject", Part::ObjectNumber}};

// "nonshppict" has the same one again, for older readers.
constexpr std::string_view kPictures[] = {"pict", "shppict", "shp", "object"};

// What a closing brace brings back.
struct Group {
    // Inner groups inherit it, so whatever is nested in a hidden group stays hidden.
    Part part = Part::Text;
    CharFormat characters;
    RtfParagraphState paragraph;
    std::optional<int> font;  // none: the document's default
    int color = 0;
    bool invisible = false;
    bool deleted = false;  // under "track changes"
    int stand_ins = 1;     // characters behind \u that are for readers without Unicode
    // Set on the group around a field's command, so that the link ends with the whole field and
    // not with the command.
    bool is_link = false;
    bool in_note = false;  // a footnote or endnote
};

// Filled piece by piece while the font table is read. An entry that is asked for but was never
// described has these defaults, and then the document's code page holds.
struct FontEntry {
    std::u16string face;
    std::uint8_t pitch_and_family = 0;
    int code_page = 0;
    bool symbols = false;  // pictures in place of letters
    bool named = false;    // its semicolon has come
};

// Only our own bookmarks are kept.
std::optional<RichMark> MarkNamed(MarkKind kind, std::string_view name) {
    // The order of kRtfAnchorNames has to be that of LinkTarget, as the index becomes the target.
    // Whatever follows the digits is ignored, which lets a link's closing quotation mark pass.
    // Without a readable number the next name is tried.
    for (std::size_t target = 0; target < kRtfAnchorNames.size(); ++target) {
        if (!name.starts_with(kRtfAnchorNames[target])) continue;
        RichMark mark{kind, 0, static_cast<LinkTarget>(target)};
        const char* digits = name.data() + kRtfAnchorNames[target].size();
        if (std::from_chars(digits, name.data() + name.size(), mark.value).ec == std::errc()) return mark;
    }
    return {};
}

class RtfReader {
  public:
    RichTextDoc Read(std::string_view input) {
        for (RtfToken token; (token = Rtf_TakeToken(input)).kind != RtfToken::End;) {
            if (token.kind == RtfToken::Open || token.kind == RtfToken::Close) {
                to_skip_ = 0;
            } else if (to_skip_ > 0) {
                --to_skip_;
                continue;
            }
            if (token.kind == RtfToken::Byte) {
                bytes_ += token.byte;
                continue;
            }
            // Has to come before the token is handled: the waiting bytes belong to the group and
            // font in force until now.
            TakeBytes();
            if (token.kind == RtfToken::Word) {
                Word(token);
            } else if (token.kind == RtfToken::Open) {
                Open();
            } else if (groups_.size() > 2) {
                Close();
            } else {
                // The outermost group isn't popped: its formats are still needed for the last
                // paragraph. What follows its brace is left unread.
                break;
            }
        }
        TakeBytes();
        // Runs even if nothing was read, which is why a document has one paragraph at least.
        EndParagraph();
        return std::move(doc_);
    }

  private:
    Group& group() { return groups_.back(); }
    // Creates a missing entry, so any font number can be used without a check.
    FontEntry& font() { return fonts_[group().font.value_or(default_font_)]; }

    void Open() {
        if (groups_.size() == kDeepest) {
            // The brace is counted but its group not copied, so words in there change the group at
            // the limit. Close takes the count down first, which keeps the braces paired.
            ++too_deep_;
            return;
        }
        groups_.push_back(group());
        // Otherwise the closing brace of each inner group would add a LinkEnd of its own.
        group().is_link = false;
    }

    void Close() {
        if (too_deep_ > 0) {
            --too_deep_;
            return;
        }
        const Part part = group().part;
        if (group().is_link) AddMark({MarkKind::LinkEnd});
        // True just for the outermost group of a note, as inner ones inherit in_note. A group
        // below exists, since Read calls Close with more than two.
        const bool ends_note = group().in_note && !groups_[groups_.size() - 2].in_note;
        // If the "[" is still waiting, the note had no words, and no bracket is closed that was
        // never opened. The exchange also drops a blank that waits behind the note's last
        // paragraph.
        if (ends_note && !std::exchange(before_note_, {}).ends_with(u'[')) {
            CharFormat format = doc_.char_formats[paragraph_.runs.back().format];
            format.object = {};  // the note may end with a picture
            paragraph_.Append(u"]", doc_.char_formats.Add(format));
        }
        groups_.pop_back();
        // The part ends when its outermost group closes, so text from nested groups is collected
        // with the rest. After the pop, group() is the one around the part.
        if (group().part == Part::Text && part != Part::Text)
            EndPart(part, ToUtf8(std::exchange(collected_, {})));
    }

    void EndPart(Part part, std::string_view text) {
        if (part == Part::Bookmark) {
            if (const auto anchor = MarkNamed(MarkKind::Anchor, text)) AddMark(*anchor);
        } else if (part == Part::FieldCommand) {
            constexpr std::string_view kInnerLink = "HYPERLINK \\l \"";
            // Other fields leave no mark, but their result is read as ordinary text.
            const std::size_t at = text.find(kInnerLink);
            if (at == text.npos) return;
            const auto link = MarkNamed(MarkKind::Link, text.substr(at + kInnerLink.size()));
            if (link) AddMark(*link);
            group().is_link = link.has_value();
        } else if (part == Part::ObjectNumber) {
            // Stays -1 if there are no digits or too many, and then no object is added.
            int number = -1;
            std::from_chars(text.data(), text.data() + text.size(), number);
            if (number >= 0) AddObject(number);
        }
    }

    void AddObject(int number) {
        // The object takes one character, with its number in the format. AddText removes that
        // character from the input's text, so it can't pass for an object there.
        CharFormat format = Characters();
        format.object.number = number;
        paragraph_.Append({&kRichObject, 1}, doc_.char_formats.Add(format));
    }

    void Word(const RtfToken& token) {
        const std::string_view word = token.word;
        const int number = token.number.value_or(0);
        // Done before the early return, so the flag holds for the word directly behind \* and no
        // further.
        const bool optional = std::exchange(after_star_, word == "*");
        Group& now = group();
        if (now.part == Part::Hidden || word == "*") return;
        if (now.part == Part::Text && word == "footnote") {
            // The bracket waits for the note's first words, and the blank before it depends on the
            // text so far: "word" with the note "See" becomes "word [See]". A second "footnote" in
            // the same note changes nothing.
            if (!std::exchange(now.in_note, true))
                before_note_ = paragraph_.text.empty() || paragraph_.text.ends_with(u' ') ? u"[" : u" [";
            return;
        }
        // Adds the object while the group still counts as text. The word then hides the group, by
        // its name or by its \*, so a "pict" within "shppict" isn't counted again.
        if (now.part == Part::Text && !now.deleted &&
            std::ranges::find(kPictures, word) != std::end(kPictures))
            AddObject(kRtfForeignPicture);
        // Comes before the check for \*, as these groups may be marked optional and would be
        // hidden. A number on the word itself starts the collected text, so "vkwobject5" and
        // "vkwobject 5" both give "5".
        if (const auto part = kParts.find(word); part != kParts.end() && now.part == Part::Text) {
            now.part = part->second;
            collected_ = token.number ? ToUtf16(std::to_string(number)) : u"";
        } else if (optional || Rtf_IsHiddenPart(word)) {
            now.part = Part::Hidden;
        } else if (word == "u") {
            // RTF writes codes above 32767 as negative numbers, and the cast brings them back:
            // -3913 becomes 0xF0B7. A character beyond 16 bits comes as two such words, one for
            // each half.
            const char16_t c = static_cast<char16_t>(number);
            if (now.part == Part::FontTable && !font().named)
                font().face += c;  // a semicolon in this form doesn't end the name
            else
                AddText({&c, 1});
            to_skip_ = now.stand_ins;
        } else if (word == "uc") {
            now.stand_ins = std::clamp(number, 0, 8);
        } else if (word == "f") {
            // In the font table this chooses the entry being described, in text the font to write
            // with.
            now.font = number;
        } else if (now.part == Part::FontTable) {
            FontWord(word, number);
        } else if (now.part == Part::ColorTable) {
            // One byte for each colour, red lowest: red 255 with green 128 gives 0x0080FF. The
            // semicolon in AddText stores the sum.
            const int shift = word == "red" ? 0 : word == "green" ? 8 : word == "blue" ? 16 : -1;
            if (shift >= 0) next_color_ |= static_cast<std::uint32_t>(number & 0xFF) << shift;
        } else if (now.part == Part::Text && !Rtf_ApplyToCharacters(token, now.characters) &&
                   !Rtf_ApplyToParagraph(token, now.paragraph) && !MarkWord(word, number)) {
            TextWord(token);
        }
    }

    void FontWord(std::string_view word, int number) {
        // The family's place in kRtfFamilyWords goes into the upper four bits and the pitch into
        // the lower four, so either may come first.
        if (const auto family = std::ranges::find(kRtfFamilyWords, word); family != kRtfFamilyWords.end())
            font().pitch_and_family |= static_cast<std::uint8_t>((family - kRtfFamilyWords.begin()) << 4);
        else if (word == "fprq")
            font().pitch_and_family |= number & 0x0F;
        else if (word == "fcharset")
            font().code_page = Rtf_CodePageOf(number), font().symbols = number == kSymbolCharSet;
    }

    // The value of a Person mark comes in two words, the high part first. It is cleared once used,
    // so a later low part doesn't inherit it.
    bool MarkWord(std::string_view word, int number) {
        const auto name = std::ranges::find(kRtfNameWords, word, &RtfMarkWord::word);
        if (name != std::end(kRtfNameWords))
            AddMark({name->kind});
        else if (word == "vkwindhi")
            person_ = static_cast<std::uint32_t>(number) << kRtfPersonLowBits;
        else if (word == "vkwindlo")
            AddMark({MarkKind::Person, std::exchange(person_, 0) + number});
        else
            return false;
        return true;
    }

    void TextWord(const RtfToken& token) {
        const std::string_view word = token.word;
        const int number = token.number.value_or(0);
        if (const char16_t c = Rtf_CharacterOf(word)) {
            AddText({&c, 1});
        } else if (word == "par" || word == "row" || word == "sect") {
            // A deleted paragraph end joins the paragraphs. In a note it becomes one blank before
            // the next words, unless the opening bracket is still waiting: "a", "par", "b" give
            // "[a b]".
            if (group().deleted) return;
            if (!group().in_note)
                EndParagraph();
            else if (before_note_.empty())
                before_note_ = u" ";
        } else if ((word == "page" || word == "column") && !group().in_note && !group().deleted) {
            if (!paragraph_.text.empty()) EndParagraph();
            // Kept until EndParagraph, which gives it to the paragraph that starts here, not to
            // the one just ended.
            page_break_ |= word == "page";
        } else if (word == "plain") {
            group().characters = {};
            group().font = {};
            group().color = 0;
            group().invisible = group().deleted = false;
        } else if (word == "cf") {
            group().color = number;
        } else if (word == "v") {
            group().invisible = token.number != 0;
        } else if (word == "deleted") {
            group().deleted = token.number != 0;
        } else if (word == "deff") {
            default_font_ = number;
        } else if (word == "ansicpg") {
            code_page_ = number;
        }
    }

    // Bytes are decoded together: in Asian code pages a character has two.
    void TakeBytes() {
        if (bytes_.empty()) return;
        // The font's own code page goes before the document's.
        if (group().part != Part::Hidden)
            AddText(Rtf_Decode(bytes_, font().code_page ? font().code_page : code_page_));
        bytes_.clear();
    }

    void AddText(std::u16string_view text) {
        switch (group().part) {
            case Part::Text: {
                std::u16string shown(text);
                // Tabs are the one control character that passes.
                std::erase_if(shown, [](char16_t c) { return (c < u' ' && c != u'\t') || c == kRichObject; });
                if (font().symbols) {
                    // Some fonts with letters call themselves symbols, too: "Müller" has no bullet in it.
                    const bool alone = shown.size() == 1 && paragraph_.text.empty();
                    for (char16_t& c : shown)
                        if (alone || (c & 0xFF00) == 0xF000) c = Rtf_SymbolOf(c);
                }
                // Comes before the note's bracket is used up, so hidden words at its start don't
                // take it along.
                if (group().invisible || group().deleted) break;
                if (group().in_note && !before_note_.empty()) {
                    // Drops the blanks at the start, as before_note_ brings its own. If nothing
                    // else is left, it goes on waiting.
                    shown.erase(0, shown.find_first_not_of(u" \t"));
                    if (!shown.empty()) shown.insert(0, std::exchange(before_note_, {}));
                }
                if (!shown.empty()) paragraph_.Append(shown, doc_.char_formats.Add(Characters()));
                break;
            }
            case Part::FontTable:
                // The name may come in several pieces, and ends at the first semicolon.
                if (!font().named) font().face += text.substr(0, text.find(u';'));
                font().named |= text.find(u';') != text.npos;
                break;
            case Part::ColorTable:
                // Every semicolon closes an entry, also an empty one: a table that begins with ";"
                // has 0 at index 0, and its first described colour at 1.
                for (auto n = std::ranges::count(text, u';'); n > 0; --n)
                    colors_.push_back(std::exchange(next_color_, 0));
                break;
            default: collected_ += text;
        }
    }

    CharFormat Characters() {
        CharFormat format = group().characters;
        if (!font().face.empty())
            format.face = String_Trim(std::u16string_view(font().face).substr(0, kLongestFace));
        format.pitch_and_family = font().pitch_and_family;
        // A negative number becomes huge in the cast and fails the test like one past the end, so
        // the format keeps its default colour.
        if (static_cast<std::size_t>(group().color) < colors_.size()) format.color = colors_[group().color];
        return format;
    }

    void AddMark(RichMark mark) {
        mark.at = static_cast<std::uint32_t>(paragraph_.text.size());
        paragraph_.marks.push_back(mark);
    }

    void EndParagraph() {
        // The format is the one in force at the paragraph's end, so words in the middle of it
        // still count for the whole.
        ParaFormat format = group().paragraph.format;
        format.page_break_before |= std::exchange(page_break_, false);
        paragraph_.format = doc_.para_formats.Add(format);
        if (paragraph_.runs.empty()) paragraph_.Append({}, doc_.char_formats.Add(Characters()));
        doc_.paragraphs.push_back(std::exchange(paragraph_, {}));
    }

    RichTextDoc doc_;
    RichParagraph paragraph_;
    // Makes one default group, so that group() is valid from the start.
    std::vector<Group> groups_{1};  // the first lies outside the outermost braces
    std::size_t too_deep_ = 0;
    std::string bytes_;
    std::u16string collected_;    // the text of a field's command, a bookmark or an object
    std::u16string before_note_;  // goes before the next words of a footnote
    std::map<int, FontEntry> fonts_;
    std::vector<std::uint32_t> colors_;
    std::uint32_t next_color_ = 0;
    std::uint32_t person_ = 0;
    int default_font_ = 0;
    int code_page_ = 1252;
    int to_skip_ = 0;
    bool after_star_ = false;
    bool page_break_ = false;
};

}  // namespace

RichTextDoc Rtf_Read(std::string_view rtf) {
    // Without any other character the search gives npos, which min turns into the size, so substr
    // stays in range.
    const std::size_t start = std::min(rtf.find_first_not_of(" \r\n"), rtf.size());
    if (rtf.substr(start).starts_with("{\\rtf")) return RtfReader().Read(rtf.substr(start));
    RichTextDoc doc;
    RichBuilder builder(doc);
    builder.BeginParagraph({}, {});
    builder.Add(FromWindows(rtf));
    return doc;
}

// We write RTF in ASCII. Older programs left other characters as they were.
RichTextDoc Rtf_ReadStored(std::u16string_view stored) {
    std::string rtf;
    for (const char16_t c : stored.substr(0, stored.find(u'\0')))
        if (c < 0x80)
            rtf += static_cast<char>(c);
        else
            rtf += "{\\uc1\\u" + std::to_string(static_cast<std::int16_t>(c)) + "?}";
    return Rtf_Read(rtf);
}
