/*
 * Fills and normalizes the submitter record. A record starts in RpxSubmitData_Init; name and
 * address then come from a family file's user, an earlier record or an information file, each step
 * walking the table RpxAddressFields. Incoming texts are cut to one line of limited length by
 * RpxSubmitData_Slot, and dates are parsed and written again in one form, so that the data file
 * can be read back.
 */
#include "rpx/submission/submit_data.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "platform/base/dates/date_format.h"
#include "texts/batch.h"

namespace {

constexpr int MonthDayYear =  // 03/05/1999
    DateBits::Brief | DateBits::MonthNumber | DateBits::TwoDigitDay | DateBits::FirstSeparator;
// Counted from 0, as info_column is: in "a|b|03/05/1999|c|Lee" the date is column 2 and the last
// name column 4.
constexpr std::size_t InfoDateColumn = 2;

}  // namespace

RpxSubmitData RpxSubmitData_Init(RpxNumber sequence) {
    RpxSubmitData record;
    // A negative number becomes 0, the value for no sequence.
    record.sequence = std::max(sequence, 0);
    record.received = RpxSubmitData_FormatDate(DateSystem());
    return record;
}

std::string RpxSubmitData_Slot(std::string_view text) {
    return Rpx_Cut(Rpx_OneLine(Rpx_Decode(text)), RpxSlotBytes);
}

// Clamps instead of wrapping: 3000000000 becomes 2147483647, and anything below -1 becomes
// RpxNoSize.
std::int32_t RpxSubmitData_Size(std::int64_t bytes) {
    return static_cast<std::int32_t>(
        std::clamp<std::int64_t>(bytes, RpxNoSize, std::numeric_limits<std::int32_t>::max()));
}

void RpxSubmitData_AddWarning(RpxSubmitData& record, std::string_view text) {
    const std::string warning = Rpx_OneLine(Rpx_Decode(text));
    // Looks for the text anywhere in the list, so a warning contained in a longer earlier one is
    // dropped as well.
    if (record.warnings.find(warning) != std::string::npos) return;
    const std::string all =
        record.warnings.empty() ? warning : record.warnings + Rpx_Text(RpxName::WarningSeparator) + warning;
    // A warning that doesn't fit is left out whole, not cut; a shorter one may still be added
    // later.
    if (all.size() <= RpxSlotBytes) record.warnings = all;
}

void RpxSubmitData_SetSubmitted(RpxSubmitData& record, std::string_view typed) {
    const std::string text = RpxSubmitData_Slot(typed);
    const std::optional<DateValue> date = RpxSubmitData_ParseDate(text);
    record.submitted = date ? RpxSubmitData_FormatDate(*date) : "";
    // The typed text is cut to 40 so that it can't use up the 255 bytes that all warnings share.
    if (!date) RpxSubmitData_AddWarning(record, Rpx_Text(RpxName::UnreadableDate, Rpx_Cut(text, 40)));
}

// Overwrites every address field, even with an empty text, unlike RpxSubmitData_MergeInfo.
void RpxSubmitData_TakeUser(RpxSubmitData& record, const UserInfo& user) {
    for (const RpxAddressField& field : RpxAddressFields)
        record.*field.text = RpxSubmitData_Slot(ToUtf8(user.*field.user));
    RpxSubmitData_SetSubmitted(record, ToUtf8(user.date));
}

void RpxSubmitData_TakeSubmitter(RpxSubmitData& record, const RpxSubmitData& previous) {
    // All or nothing: a record with so much as a phone number keeps its own fields, so that the
    // data of two submitters don't mix. Mailing and customer number are taken over in either case.
    if (std::ranges::all_of(RpxAddressFields,
                            [&](const auto& field) { return (record.*field.text).empty(); })) {
        for (const RpxAddressField& field : RpxAddressFields) record.*field.text = previous.*field.text;
        record.customer_code = previous.customer_code;
    }
    record.mailing = previous.mailing;
    record.customer_number = previous.customer_number;
}

void RpxSubmitData_MergeInfo(RpxSubmitData& record, std::string_view info) {
    std::vector<std::string> columns;
    for (const auto column : std::views::split(info.substr(0, info.find_first_of("\r\n")), '|'))
        columns.push_back(RpxSubmitData_Slot(std::string_view(column.begin(), column.end())));
    // Lines with too few columns are accepted; a missing column counts as empty.
    const auto column = [&](std::size_t n) { return n < columns.size() ? columns[n] : ""; };
    if (record.submitted.empty()) RpxSubmitData_SetSubmitted(record, column(InfoDateColumn));
    for (const RpxAddressField& field : RpxAddressFields) {
        const std::string text = column(field.info_column);
        // "USA" is not taken over as a country; the field stays empty.
        if ((record.*field.text).empty() && !(field.text == &RpxSubmitData::country && text == "USA"))
            record.*field.text = text;
    }
}

std::optional<DateValue> RpxSubmitData_ParseDate(std::string_view text) {
    const std::string typed = Rpx_Trim(text);
    if (typed.empty()) return DateEmpty;
    // Our own form first: on a desktop that puts the day first it would be read the other way round.
    int month = 0, day = 0, year = 0, length = 0;
    // %n adds nothing to the result, so 3 means that all three numbers were read. The length check
    // turns away trailing text: "3/5/19999" stops after 8 of its 9 characters. What fails here
    // still goes to the general parser below.
    if (std::sscanf(typed.c_str(), "%2d/%2d/%4d%n", &month, &day, &year, &length) == 3 &&
        length == std::ssize(typed) && year >= 1000 && year < 3000 && day >= 1 &&
        day <= DateLastDayOfMonth(month, year))
        return DateSet(year, month, day, DatePlain);
    const DateParse read = DateFromString(nullptr, ToUtf16(typed));
    if (read.error != DateGood) return {};
    // Only what will be understood again, or the data file that holds it would be refused.
    const std::u16string written = DateToStringFormat(nullptr, read.date, MonthDayYear);
    // A date without a day, or with a qualifier, may not survive being written in our form, so it
    // is parsed again as a test.
    if (DateGetDay(read.date) == 0 || DateGetQualifier(read.date) != DatePlain)
        if (DateFromString(nullptr, written).error != DateGood) return {};
    return read.date;
}

std::string RpxSubmitData_FormatDate(DateValue date) {
    return ToUtf8(DateToStringFormat(nullptr, date, MonthDayYear));
}

std::string RpxSubmitData_MailingText(std::int32_t mailing) {
    if (mailing == RpxNoMailing) return {};
    return mailing == RpxUnsolicited ? Rpx_Text(RpxName::Unsolicited) : Rpx_Padded(mailing, 10);
}

std::string RpxSubmitData_SizeText(std::int32_t size) {
    return size == RpxNoSize ? "" : std::to_string(size);
}
