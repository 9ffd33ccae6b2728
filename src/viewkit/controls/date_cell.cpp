#include "viewkit/controls/date_cell.h"

#include "platform/base/dates/date_format.h"
#include "storage/file/preferences.h"

std::u16string DateCell_Text(Device device, const FamilyFile& file, DateValue date, int width) {
    int format = DBPrefsGetDateFormat(&file);
    std::u16string text = DateToStringFormat(&file, date, format);
    for (const int shorter : {DateBits::ShortWords, DateBits::ShortMonth}) {
        if (G32_GetTextExtentPoint(device, text).cx <= width ||
            (shorter == DateBits::ShortMonth && format & DateBits::MonthNumber))
            break;
        format |= shorter;
        text = DateToStringFormat(&file, date, format);
    }
    return text;
}
