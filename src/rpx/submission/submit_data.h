#pragma once
// The submitter record: who sent a submission, where it came from, and what is wrong with it. It travels
// through the stages in the data file (data_file.h) and inside the family file (submit_stream.h).

#include <array>
#include <optional>
#include <string>

#include "model/user_info.h"
#include "platform/base/dates/date.h"
#include "rpx/base/tool_texts.h"
#include "rpx/submission/status.h"

inline constexpr std::int32_t RpxNoMailing = -1, RpxUnsolicited = 0, RpxNoSize = -1;
inline constexpr std::size_t RpxSlotBytes = 255;

// Whatever goes into one of its texts passes RpxSubmitData_Slot.
struct RpxSubmitData {
    std::int32_t mailing = RpxNoMailing;
    RpxNumber sequence = 0;
    std::optional<bool> primary;  // the first file of its volume
    std::string submitted, received;
    bool entered = false;  // it has been through IN
    std::string last, first, middle, address1, address2, city, state, zip, country, phone, email;
    std::string original_id, original_file, original_format, original_creator;
    std::int32_t original_size = RpxNoSize, family_file_size = RpxNoSize, individuals = RpxNoSize;
    std::string warnings;
    RpxStatus status = 0;

    // From the entry dialog, for the day's rows alone
    std::string customer_code;
    std::int32_t customer_number = 0;
    std::array<std::string, 4> comments;
    bool checks_off = false;

    bool operator==(const RpxSubmitData&) const = default;
};

// Name and address, in the order in which every file has them.
struct RpxAddressField {
    std::string RpxSubmitData::*text;
    std::u16string UserInfo::*user;
    const char *data_key, *stream_tag, *ini_key;
    std::size_t info_column;  // in the contributor's information file
};
inline constexpr RpxAddressField RpxAddressFields[] = {
    {&RpxSubmitData::last, &UserInfo::last, "LAST NAME:", "LNAM", "NameLast", 4},
    {&RpxSubmitData::first, &UserInfo::first, "FIRST NAME:", "FNAM", "NameFirst", 5},
    {&RpxSubmitData::middle, &UserInfo::middle, "MIDDLE NAME:", "MNAM", "NameMiddle", 6},
    {&RpxSubmitData::address1, &UserInfo::address1, "ADDRESS 1:", "ADR1", "Address1", 7},
    {&RpxSubmitData::address2, &UserInfo::address2, "ADDRESS 2:", "ADR2", "Address2", 8},
    {&RpxSubmitData::city, &UserInfo::city, "CITY:", "CITY", "City", 9},
    {&RpxSubmitData::state, &UserInfo::state, "STATE:", "ST  ", "State", 10},
    {&RpxSubmitData::zip, &UserInfo::zip, "ZIP CODE:", "ZIP ", "Zip", 11},
    {&RpxSubmitData::country, &UserInfo::country, "COUNTRY:", "CNTY", "Country", 12},
    {&RpxSubmitData::phone, &UserInfo::phone, "PHONE:", "PHON", "Phone", 14},
    {&RpxSubmitData::email, &UserInfo::email, "E-MAIL ADDRESS:", "EM  ", "Email", 13},
};

RpxSubmitData RpxSubmitData_Init(RpxNumber sequence);   // received today
std::string RpxSubmitData_Slot(std::string_view text);  // on one line, and not too long
std::int32_t RpxSubmitData_Size(std::int64_t bytes);
// Each warning once, and only while there is room.
void RpxSubmitData_AddWarning(RpxSubmitData& record, std::string_view text);
// One that can't be read leaves the date empty, with a warning.
void RpxSubmitData_SetSubmitted(RpxSubmitData& record, std::string_view typed);
void RpxSubmitData_TakeUser(RpxSubmitData& record, const UserInfo& user);
// For the further files of a volume: the mailing, and name and address if it has none at all.
void RpxSubmitData_TakeSubmitter(RpxSubmitData& record, const RpxSubmitData& previous);
// Fills what is empty from the first line of an information file.
void RpxSubmitData_MergeInfo(RpxSubmitData& record, std::string_view info);

// Dates of the record are written 12/31/1999. None for a text that is no date; an empty one is the empty
// date.
std::optional<DateValue> RpxSubmitData_ParseDate(std::string_view text);
std::string RpxSubmitData_FormatDate(DateValue date);
std::string RpxSubmitData_MailingText(std::int32_t mailing);  // ten digits, a word, or nothing
std::string RpxSubmitData_SizeText(std::int32_t size);        // empty for none
