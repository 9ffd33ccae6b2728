// Dates & Measures: how a family file writes dates, with a sample, and in which units it measures.

#include <algorithm>

#include "model/fields/fields.h"
#include "platform/base/dates/date.h"
#include "platform/base/dates/date_format.h"
#include "platform/base/resources/texts.h"
#include "shell/preferences/label_fields.h"
#include "shell/preferences/preferences.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

// The numbers count up from 6800, so an entry put in between shifts all that follow. MonthFirst
// and DayFirst must stay neighbors, as must English and Metric: each pair is one choice of two,
// named by its first control.
enum Control {
    MonthFirst = 6800,
    DayFirst,
    MonthList,
    SeparatorList,
    DayList,
    CutoffYear,
    Sample,
    English,
    Metric,
    PrefixList,
    RangeList,
};
constexpr int LastYear = 4095;
constexpr int kLabelSlots[] = {18, 19, 20};  // about, abt, in

// The bits of the format that each choice stands for.
constexpr struct {
    Control control;
    int bits;
} kParts[] = {{MonthFirst, DateBits::Order},        {MonthList, DateBits::ShortMonth | DateBits::MonthNumber},
              {SeparatorList, DateBits::Separator}, {DayList, DateBits::TwoDigitDay},
              {PrefixList, DateBits::RangePrefix},  {RangeList, DateBits::RangeWord}};

// The control must be one of kParts: for another, find_if returns the end, which must not be read.
int BitsOf(Control control) {
    return std::ranges::find_if(kParts, [&](const auto& part) { return part.control == control; })->bits;
}

// The format with what the dialog shows in place of its own parts.
int ShownFormat(const OptionDialog& dialog, int format) {
    // Each part's bits are cleared and then filled from its control; bits outside kParts stay as
    // they were. With a mask of 0x30, format 0x135 and a control that shows 0x20, the result is
    // 0x125. The present bits are passed along as the value to fall back on.
    for (const auto& [control, bits] : kParts)
        format = (format & ~bits) | static_cast<int>(dialog.Number(control, format & bits));
    return format;
}

// The rows keep a reference to format, so the caller's variable must outlive the form. The
// sample's month and day supply the texts of the entries.
std::vector<Option> FormatRows(int& format, DateValue sample) {
    const auto part = [&format](Control control) {
        // For the order only the DayFirst bit is read, although ShownFormat replaces all of
        // DateBits::Order.
        const int bits = BitsOf(control), shown = control == MonthFirst ? DateBits::DayFirst : bits;
        return OptionPlace([&format, shown] { return format & shown; }, [](int) {});  // see ShownFormat
    };
    // The entries' values count up through the bits of their part.
    const auto list = [&](Control control, std::initializer_list<std::u16string> texts) {
        std::vector<OptionEntry> entries;
        // This is the lowest bit of the mask. A mask of 0x30 gives a step of 0x10, and the entries
        // get 0, 0x10, 0x20 and 0x30. The order of the texts is therefore part of the stored
        // format, and there can't be more of them than the mask has values.
        const int step = BitsOf(control) & -BitsOf(control);
        for (const std::u16string& text : texts) entries.push_back({step * std::ssize(entries), 0, text});
        return Option_List(control, part(control), std::move(entries));
    };
    const auto number = [](std::u16string_view form, int value) {
        return Text_Format(form, {static_cast<long long>(value)});
    };
    const auto sign = [](int label) { return ToUtf16(Label(label)); };
    const int month = DateGetMonth(sample), day = DateGetDay(sample);
    return {Option_Choice(MonthFirst, 2, part(MonthFirst)),
            Option_List(
                MonthList, part(MonthList),
                {{.value = 0, .text = DateMonthString(month, true)},
                 {.value = DateBits::ShortMonth, .text = DateMonthString(month, false)},
                 {.value = DateBits::MonthNumber, .text = number(u"%d", month)},
                 {.value = DateBits::ShortMonth | DateBits::MonthNumber, .text = number(u"%02d", month)}}),
            list(SeparatorList, {String_Load(Text::BlankName), sign(Name::SurnameEnd), sign(Name::DashLabel),
                                 sign(Name::Period)}),
            list(DayList, {number(u"%d", day), number(u"%02d", day)}),
            list(PrefixList, {String_Load(Text::NoDateWord), String_Load(Text::Between),
                              String_Load(Text::ShortBetween)}),
            list(RangeList, {String_Load(Text::Dash), String_Load(Text::And), String_Load(Text::To),
                             String_Load(Text::Ampersand)})};
}

std::u16string StandardLabel(int slot) { return Field_GetName(Pref_LabelSlotField(slot), Caption::Label); }

// An empty slot in the file stands for the standard label. The dialog shows that label in full,
// and when it comes back unchanged, empty is stored again, so the file gets no label of its own.
OptionPlace LabelPlace(FamilyFile& file, int slot) {
    return {[&file, slot] {
                const std::u16string own = DBPrefsGetLabelSlot(file, slot);
                return own.empty() ? StandardLabel(slot) : own;
            },
            [&file, slot](const std::u16string& text) {
                DBPrefsSetLabelSlot(file, slot, text == StandardLabel(slot) ? u"" : text);
            }};
}

// Changes only what the dialog shows; the file is written when the form is stored. Zero bits are
// the default for every part of the format, and the null file asks for the cutoff year that
// belongs to no file.
void ShowDefaults(OptionDialog& dialog) {
    for (const auto& part : kParts) dialog.Show(part.control, std::int64_t{0});
    dialog.Show(English, std::int64_t{false});
    dialog.Show(CutoffYear, std::int64_t{DBPrefsGetCutoffYear(nullptr)});
    for (const int slot : kLabelSlots) dialog.Show(LabelFieldOf(slot), StandardLabel(slot));
}

}  // namespace

bool Pref_RunDates(Window owner, FamilyFile& file) {
    // Month and day both have one digit, so the entries with and without a leading zero look
    // different.
    const DateValue sample = DateSet(2000, 3, 5, DatePlain);
    // The form holds references to these locals, which is possible because the dialog runs to its
    // end inside this function.
    int format = DBPrefsGetDateFormat(&file), cutoff = DBPrefsGetCutoffYear(&file);
    bool metric = DBPrefsIsMetric(&file);

    OptionForm form{
        .dialog = "VKWDlgDatePrefs", .action = Undo::DatesAndMeasures, .options = FormatRows(format, sample)};
    form.options.push_back(Option_Choice(English, 2, &metric));
    form.options.push_back(Option_Number(CutoffYear, &cutoff, 0, LastYear).Refusal(Text::WrongYear));
    for (const int slot : kLabelSlots)
        form.options.push_back(Option_Text(LabelFieldOf(slot), LabelPlace(file, slot), LabelLimit));
    form.changed = [&](OptionDialog& dialog, int control) {
        // The defaults go in first, so the sample below is already written with them.
        if (control == DefaultsButton) ShowDefaults(dialog);
        // The sample has no words; without any bit the format would be the file's.
        Window_SetText(dialog.Item(Sample),
                       DateToStringFormat(&file, sample, ShownFormat(dialog, format) | DateBits::ShortWords));
    };
    form.stored = [&](OptionDialog& dialog) {
        Cache_MarkChanged(file);
        // The format is collected from the controls once more, because its rows write nothing
        // back; format itself still has the value that the file had at the start.
        DBPrefsSetDateFormat(file, ShownFormat(dialog, format));
        DBPrefsSetCutoffYear(file, cutoff);
        DBPrefsSetMetric(file, metric);
    };
    return OptionDlg_Run(owner, &file, 0, form);
}
