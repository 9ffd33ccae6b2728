/*
 * Two dialogs ask for a font and for the width of a picture. The font dialog fills a generic
 * option form and returns a function that the caller applies to the selected letters. The width
 * dialog takes and returns inches but works inside in the unit the user sees, converting once on
 * the way in and once on the way out.
 */
#include "books/text/editor_dialogs.h"

#include <algorithm>
#include <cmath>

#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "platform/base/units.h"
#include "storage/file/preferences.h"
#include "texts/books.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

class WidthDialog : public DialogObject {
  public:
    // Shown() reads metric_, so metric_ must stay declared before the members that are computed
    // with it.
    WidthDialog(bool metric, float inches, float minimum, float maximum)
        : metric_(metric), minimum_(Shown(minimum)), maximum_(Shown(maximum)), width_(Shown(inches)) {}
    float inches() const {
        return metric_ ? Units_CmToInches(static_cast<float>(width_)) : static_cast<float>(width_);
    }

  private:
    enum { Width = 1002, InInches = 1025, InCentimetres = 1026 };

    double Shown(float inches) const {
        // Rounds to two decimals, so that the limits compared are the very numbers shown. A
        // minimum of 0.2 inches is 0.508 cm; 0.513 times 100, cut off, gives 51 and so 0.51.
        return std::floor(((metric_ ? Units_InchesToCm(inches) : inches) + 0.005) * 100) / 100;
    }

    void OnOpen() override {
        Show({metric_ ? InInches : InCentimetres}, false);
        SpinEdit_SetReal(Item(Width), width_, 0.1, minimum_, maximum_, 5);
        Focus(Width);
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        if (id != IDOK) return;
        const std::optional<double> typed = FldValue_ParseFloat(Text(Width));
        // Both limits are allowed. Unreadable or outlying input leaves the dialog open with a
        // message.
        if (typed && *typed >= minimum_ && *typed <= maximum_) return width_ = *typed, End(1);
        FldValue_FloatRangeMessage(window(), Text::OutOfRange, minimum_, maximum_);
        Focus(Width);
    }

    const bool metric_;
    const double minimum_, maximum_;
    double width_;
};

}  // namespace

std::function<void(CharFormat&)> TextFontDlg_Run(Window owner, const CharFormat& shown) {
    enum { Face = 1000, Points = 1001 };
    std::vector<std::u16string> faces = Font32_Families();
    // A font that isn't installed here is put first, so that the list can still show it as the
    // present choice.
    if (!std::ranges::count(faces, shown.face)) faces.insert(faces.begin(), shown.face);
    std::vector<OptionEntry> entries;
    // Each value is the position in faces, which both directions of face_place rely on.
    for (const std::u16string& face : faces) entries.push_back({.value = std::ssize(entries), .text = face});

    std::optional<std::u16string> face;
    std::optional<int> points;
    const OptionPlace face_place([&] { return std::ranges::find(faces, shown.face) - faces.begin(); },
                                 [&](std::ptrdiff_t chosen) { face = faces.at(chosen); });
    const OptionPlace size_place([&] { return shown.half_points / 2; }, [&](int chosen) { points = chosen; });
    const OptionForm form{
        .dialog = "VKWDlgBkFont",
        .action = -1,
        .options = {Option_List(Face, face_place, entries), Option_Number(Points, size_place, 4, 144)}};
    if (!OptionDlg_Run(owner, nullptr, 0, form)) return {};
    // Captured by value, because the function outlives these locals. What stayed empty leaves each
    // letter's own format alone.
    return [face, points](CharFormat& format) {
        // The old pitch and family described the previous font.
        if (face) format.face = *face, format.pitch_and_family = 0;
        if (points) format.half_points = 2 * *points;
    };
}

bool PictureWidthDlg_Run(const FamilyFile& file, Window owner, float& width, float minimum, float maximum) {
    minimum = std::max(minimum, 0.1f);
    // The maximum must not fall below the minimum, as std::clamp requires. A widest of 0.15 with a
    // minimum of 0.2 gives 0.2 for both.
    maximum = std::max(std::min(maximum, 11.0f), minimum);
    WidthDialog dialog(DBPrefsIsMetric(&file), std::clamp(width, minimum, maximum), minimum, maximum);
    if (dialog.Run("VKWDlgBkFormatPicture", owner) != 1) return false;
    width = dialog.inches();
    return true;
}
