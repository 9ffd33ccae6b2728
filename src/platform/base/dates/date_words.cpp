/*
 * Holds a table of numbered words and answers three questions about a family file: its cutoff
 * year, its date format and its word for "about". The answers come through function pointers that
 * other code sets with the FunctionSet functions, so nothing here needs to know how a file is
 * read. Until a pointer is set, or after it is set to null, a built-in default is given.
 */
#include "platform/base/dates/date_format.h"
#include "platform/base/dates/date_parts.h"

namespace {

int (*cutoff_year)(const FamilyFile*) = nullptr;
int (*date_format)(const FamilyFile*) = nullptr;
std::u16string (*field_label)(const FamilyFile*, int) = nullptr;

// The fields whose labels are the user's words for "about".
constexpr int AboutField = 164, AboutFieldShort = 165;

// With the longest day, "September 30, 1850", and a blank it still makes a date's text.
constexpr std::size_t LongestAboutWord = 30;

// Several spellings may share a number: "Canceled" and "Cancelled" are both 16, "Completed" and
// "Done" both 28. The number is therefore no index into the table, and one number can fit more
// than one row.
constexpr DateWord Words[] = {{WordUnknown, u"Unknown"},
                              {WordUnknown, u"Unk"},
                              {WordUnknown, u"Not known"},
                              {WordUnknown, u"?"},
                              {WordMarried, u"Married"},
                              {15, u"BIC"},
                              {16, u"Canceled"},
                              {16, u"Cancelled"},
                              {17, u"DNS"},
                              {18, u"DNS/CAN"},
                              {19, u"Stillborn"},
                              {20, u"Infant"},
                              {21, u"Cleared"},
                              {22, u"Uncleared"},
                              {23, u"Qualified"},
                              {24, u"Child"},
                              {25, u"Pre-1970"},
                              {26, u"Deceased"},
                              {27, u"Submitted"},
                              {28, u"Completed"},
                              {28, u"Done"},
                              {29, u"Excluded"},
                              {WordDead, u"Dead"},
                              {WordPrivate, u"Private"}};

}  // namespace

// The span refers to a constant table, so it stays valid for the whole run.
std::span<const DateWord> DateWords() { return Words; }

void FunctionSet_DBPrefsGetCutoffYear(int (*function)(const FamilyFile*)) { cutoff_year = function; }
void FunctionSet_DBPrefsGetDateFormat(int (*function)(const FamilyFile*)) { date_format = function; }
void FunctionSet_Global_String(std::u16string (*function)(const FamilyFile*, int)) { field_label = function; }

int DateCutoffYear(const FamilyFile* file) { return cutoff_year ? cutoff_year(file) : 1752; }
int DateFormatOf(const FamilyFile* file) { return date_format ? date_format(file) : DateBits::ShortWords; }

// A label is used only with 1 to 30 characters. An empty or longer one is replaced as a whole, not
// cut, so the result is never empty. At the limit a date's text takes 30 + 1 + 18 = 49 characters.
std::u16string DateAboutWord(const FamilyFile* file, bool abbreviated) {
    std::u16string word;
    if (field_label) word = field_label(file, abbreviated ? AboutFieldShort : AboutField);
    if (word.empty() || word.size() > LongestAboutWord) word = abbreviated ? u"Abt" : u"About";
    return word;
}
