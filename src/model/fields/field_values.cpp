#include "model/fields/field_values.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <span>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"

namespace {

struct Value {
    int value, long_text, short_text;
};
constexpr Value sexes[] = {{0, 64, 67}, {1, 65, 68}, {2, 66, 69}};
constexpr Value kinds[] = {{0, 80, 89}, {1, 81, 88}, {2, 82, 90}, {3, 83, 91},
                           {4, 84, 92}, {5, 85, 93}, {6, 86, 94}, {7, 87, 95}};
constexpr Value statuses[] = {{0, 112, 121}, {1, 113, 122}, {2, 114, 123}, {3, 115, 124}, {4, 116, 125},
                              {5, 117, 126}, {6, 118, 127}, {7, 119, 128}, {8, 120, 129}};
constexpr Value kind_labels[] = {{1, 8501, 88}, {2, 8502, 90}, {3, 8503, 91}, {4, 8504, 92},
                                 {5, 8505, 93}, {6, 8506, 94}, {7, 8507, 95}};
constexpr Value status_labels[] = {{0, 8520, 121}, {1, 8521, 122}, {2, 8522, 123},
                                   {3, 8523, 124}, {4, 8524, 125}, {5, 8525, 126},
                                   {6, 8526, 127}, {7, 8527, 128}, {8, 8528, 129}};
constexpr Value parentages[] = {{0, 144, 151}, {1, 145, 152}, {2, 146, 153}, {3, 147, 154},
                                {4, 148, 155}, {5, 149, 156}, {6, 150, 157}};
constexpr Value name_formats[] = {{0, 4613, 4616}, {1, 4614, 4617}, {2, 4615, 4618}};
constexpr Value import_statuses[] = {{0, 130, 133}, {1, 131, 134}, {2, 132, 135}};
constexpr Value flags[] = {{0, 4232, 4232}, {1, 4233, 4233}};
constexpr Value preferred[] = {{0, 4234, 4232}, {1, 4235, 4233}};
constexpr Value objects[] = {{0, 115, 115},   {1, 2373, 2373}, {2, 2374, 2374}, {3, 2375, 2375},
                             {6, 2378, 2378}, {4, 2376, 2376}, {7, 2379, 2379}, {5, 2377, 2377},
                             {8, 2380, 2380}, {9, 2381, 2381}};
constexpr Value ged_sexes[] = {{0, 11790, 11793}, {1, 11791, 11794}, {2, 11792, 11795}};

std::span<const Value> TableOf(ValueTable table) {
    switch (table) {
        case ValueTable::Sex: return sexes;
        case ValueTable::MarriageKind: return kinds;
        case ValueTable::MarriageStatus: return statuses;
        case ValueTable::KindLabel: return kind_labels;
        case ValueTable::StatusLabel: return status_labels;
        case ValueTable::Parentage: return parentages;
        case ValueTable::NameFormat: return name_formats;
        case ValueTable::ImportStatus: return import_statuses;
        case ValueTable::Flag: return flags;
        case ValueTable::Preferred: return preferred;
        case ValueTable::ObjectType: return objects;
        case ValueTable::GedSex: return ged_sexes;
    }
    return flags;
}

std::u16string TextOf(const Value& value, ValueForm form) {
    return String_Load(
        static_cast<std::uint32_t>(form == ValueForm::Long ? value.long_text : value.short_text));
}

char16_t Separator() {
    static const char16_t separator = [] {
        const std::u16string text = Profile_GetString("intl", "sDecimal", u".");
        return text.empty() || (text[0] < 128 && (Char_Type(text[0]) & 0x104)) ? u'.' : text[0];
    }();
    return separator;
}

}  // namespace

int FldValue_Last(ValueTable table) { return std::ranges::max(TableOf(table), {}, &Value::value).value; }

std::u16string FldValue_Text(ValueTable table, int value, ValueForm form) {
    const std::span<const Value> values = TableOf(table);
    for (const Value& row : values)
        if (row.value == value) return TextOf(row, form);
    return TextOf(values.back(), form);
}

std::optional<int> FldValue_Parse(ValueTable table, std::u16string_view text, ValueForm form) {
    for (const Value& row : TableOf(table))
        if (Locale_StringCompare(TextOf(row, form), text, IgnoreCase) == 0) return row.value;
    return {};
}

std::optional<int> FldValue_Parse(ValueTable table, std::u16string_view text) {
    const auto value = FldValue_Parse(table, text, ValueForm::Short);
    return value ? value : FldValue_Parse(table, text, ValueForm::Long);
}

std::optional<unsigned> FldValue_ParseUnsigned(std::u16string_view text) {
    const std::string digits = ToUtf8(String_Trim(text));
    unsigned value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (error != std::errc() || end != digits.data() + digits.size()) return {};
    return value;
}

std::optional<double> FldValue_ParseFloat(std::u16string_view text) {
    std::u16string number = String_Trim(text);
    if (const std::size_t at = number.find(Separator()); at != number.npos) number[at] = u'.';
    const std::string digits = ToUtf8(number);
    double value = 0;
    const auto [end, error] =
        std::from_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed);
    if (error != std::errc() || end != digits.data() + digits.size() || !std::isfinite(value) || value < 0)
        return {};
    return value;
}

std::u16string FldValue_FormatFloat(double value, int decimals) {
    char digits[64];
    const auto [end, error] =
        std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, decimals);
    std::u16string text(digits, error == std::errc() ? end : digits);
    if (const std::size_t at = text.find(u'.'); at != text.npos) text[at] = Separator();
    return text;
}
