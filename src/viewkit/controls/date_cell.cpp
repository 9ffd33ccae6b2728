#include "viewkit/controls/date_cell.h"

#include "storage/file/preferences.h"

std::u16string DateCell_Text(Device device, const FamilyFile& file, DateValue date, int width) {
    constexpr int short_words = 0x100, short_month = 0x40, month_in_digits = 8;
    int format = DBPrefsGetDateFormat(&file);
    const auto fits = [&](DateValue any) {
        return G32_GetTextExtentPoint(device, DateToStringFormat(&file, any, format)).cx <= width;
    };
    // The dates of a column look alike: the longest plain one decides. Only a range may have to be shorter
    // still.
    const DateValue longest = DateSet(2000, 9, 30, DateAbout);
    for (const int shorter : {short_words, short_month}) {
        if (shorter == short_month && format & month_in_digits) break;
        if (!fits(longest) || !fits(date)) format |= shorter;
    }
    return DateToStringFormat(&file, date, format);
}
