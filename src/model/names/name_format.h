#pragma once
// Shows names: given names or surname first, in full or with initials, alone or as a couple. The style
// numbers are stored in family files.

#include <cstddef>
#include <string>
#include <string_view>

#include "model/names/name_value.h"

enum NameStyle {
    NameTyped = 0,          // the text as it was typed
    NameFull = 1,           // John Paul Smith III
    NameMiddleInitial = 2,  // John P. Smith III
    NameFirstAndLast = 3,   // John Smith III
    NameInitials = 4,       // J. P. Smith III
    NameFirstInitial = 5,   // J. Smith III
    NameLastAndSuffix = 6,  // Smith III
    NameLastOnly = 7,       // Smith
    NameUpperFull = 8,      // John Paul SMITH III; 8 to 14 are 1 to 7 with the surname in capitals
    NameUpperLastOnly = 14,
    NameSurnameFirst = 15,        // Smith, John Paul III
    NameBriefSurnameFirst = 16,   // Smith, John P. III
    NameSurnameAndFirst = 17,     // Smith, John III
    NameSurnameAndInitials = 18,  // Smith, J. P. III
    NameSurnameAndInitial = 19,   // Smith, J. III
    NameListedSuffix = 20,        // Smith, III
    NameListedSurname = 21,       // Smith, where surnames come first
    NameUpperSurnameFirst = 22,   // SMITH, John Paul III; 22 to 28 are 15 to 21 with capitals
    NameUpperListedSurname = 28,
    NameFullWithoutSuffix = 29,  // John Paul Smith
    NameBrief = 30,              // John P. Smith
    NameWithoutSuffix = 31,      // John Smith
    NameGivenOnly = 32,          // John
    NamePossessive = 33,         // John's
    NameGivenNames = 62,         // John Paul
    NameGivenAndInitial = 63,    // John P.
    NameGivenInitials = 64,      // J. P.
    NameGivenInitial = 65,       // J.
    NameAllButSurname = 66,      // John Paul III
    NameExchange = 2147483646,   // John Paul /Smith/ III
};
// Added to a style: the surname in capitals (1 to 7, 15 to 21); in boxes, given names and surname on two
// lines.
inline constexpr int NameInCapitals = NameUpperFull - NameFull, NameOnTwoLines = 33;

struct NameFormat {
    int style = NameFull;
    std::u16string title = {};     // before the given name
    std::u16string nickname = {};  // behind it, already in quotes
    // A longer text takes the next shorter style, then is cut.
    std::size_t max_length = static_cast<std::size_t>(-1);
    bool placeholder = false;  // an empty name reads "(no name)"
};
std::u16string Name_Format(const NameValue& name, const NameFormat& format);
inline std::u16string Name_Format(const NameValue& name, int style) {
    return Name_Format(name, NameFormat{style, {}, {}});
}
std::u16string Name_Initial(std::u16string_view text);  // "J."; empty when it begins with no letter
std::u16string Name_Nickname(const NameValue& aka);     // "Jack", with its quotes; empty for an empty name

// How a wife wants her name (IND_NAME_FMT): what stands before her husband's surname, or that she keeps her
// own.
enum WifesName { WifeWithSurname, WifeWithMiddleNames, WifeKeepsName };
std::u16string Name_FormatWithSpouse(const NameValue& husband, const NameValue& wife,
                                     const NameFormat& format, int name_setting);

// "John and Mary Smith". `combine`: a shared surname stands once.
struct NameOfCouple {
    const NameValue& name;
    std::u16string title, nickname;
};
std::u16string Name_FormatCouple(const NameOfCouple& husband, const NameOfCouple& wife, int style,
                                 bool combine, bool placeholder, bool wife_first);

// The surname as typed, with the backslashes that mark it.
std::u16string Name_GetSurname(const NameValue& name);
// The next longer or shorter style of the same kind. `at_end`: there is none beyond.
int Name_StepStyle(int style, int count, bool backward, bool* at_end = nullptr);
int Name_CapsStyle(int style);  // with the surname in capitals, where there is such a style
int Name_DefaultTitleFormat();  // for window titles
// False for words that are no given name: "infant", "unknown".
bool Name_CheckGivenWords(std::u16string_view text);
