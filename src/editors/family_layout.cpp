// The page fills the view area and grows with it: first its texts, then its fields in width.

#include <algorithm>
#include <cmath>
#include <iterator>

#include "editors/completion_edit.h"
#include "editors/family_page_state.h"
#include "platform/ui/message.h"
#include "viewkit/view_messages.h"

namespace {

constexpr double LargestText = 1.35;  // of the desktop's own size: beyond that only the fields grow
constexpr double WidestForm = 2.2;    // against its texts
constexpr int kHeadings[] = {HusbandCaption, HusbandCaption + WifeOffset, MarriageCaption, 210};

}  // namespace

void FamPage_Layout(FamPage& page) {
    FastField_HideButton(ControlOf(page, page.now.current));
    Rect area;
    Window_SendMessage(page.owner.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    Rect form;
    if (area.empty() || !DlgItems_FindRect(page.template_places, page.window, form) || form.empty()) return;
    Window_Move(page.window, area.left, area.top, area.width(), area.height());

    TabStrip_Create(page);
    const int tabs = TabStrip_Width(page);
    const double width = std::max(1, area.width() - tabs) / double(form.width());
    const double height = area.height() / double(form.height());
    const double text = std::clamp(std::min(width, height), 0.5, LargestText);
    const double across = std::clamp(width, 0.5, text * WidestForm);
    // Rows are an even number of dialog units apart. Half pixels to the unit make all distances equal.
    const double unit = Dialog_MapRect(page.window, {0, 0, 0, 800}).height() / 800.0;
    const double pixels = std::max(0.5, std::floor(2 * unit * std::clamp(height, 0.5, text * 1.15)) / 2);
    const double down = pixels / unit;
    const int left = std::max(0, int(area.width() - tabs - form.width() * across) / 2);
    const int top = std::max(0, int(area.height() - form.height() * down) / 3);

    LogFont like = page.template_font;
    const Font font = DlgItems_CreateFont(page.template_places, ControlOf(page, HusbandName), like, text);
    like.weight = 700;
    const Font bold = DlgItems_CreateFont(page.template_places, ControlOf(page, HusbandName), like, text);
    for (const auto& [control, place] : page.template_places) {
        if (control == page.window || !Window_Is(control)) continue;
        const int x = left + DlgItems_Coordinate(across, place.left);
        const int y = top + static_cast<int>(std::round(place.top / unit) * pixels);
        Window_Move(control, x, y, std::max(1, left + DlgItems_Coordinate(across, place.right) - x),
                    std::max(1, DlgItems_Coordinate(down, place.height())));
        const bool heading = std::ranges::find(kHeadings, Window_Id(control)) != std::end(kHeadings);
        Window_SendMessage(control, WM_SETFONT, reinterpret_cast<WParam>(heading ? bold : font), 1);
    }
    Window_Invalidate(page.window);
}
