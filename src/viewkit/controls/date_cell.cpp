#include "viewkit/controls/date_cell.h"

#include "storage/file/preferences.h"

std::u16string DateCell_Text(Device device, const FamilyFile& file, DateValue date, int width) {
    constexpr int short_words = 0x100, short_month = 0x40, month_in_digits = 8;
    int format = DBPrefsGetDateFormat(&file);
    std::u16string text = DateToStringFormat(&file, date, format);
    for (const int shorter : {short_words, short_month}) {
        if (G32_GetTextExtentPoint(device, text).cx <= width ||
            (shorter == short_month && format & month_in_digits))
            break;
        format |= shorter;
        text = DateToStringFormat(&file, date, format);
    }
    return text;
}
