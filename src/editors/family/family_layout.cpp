// The page fills the view area and grows with it: first its texts, then its fields in width; and as many
// children are shown as there is room for.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>

#include "editors/family/family_page_state.h"
#include "editors/page/page_scale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr int kHeadings[] = {HusbandCaption, HusbandCaption + WifeOffset, MarriageCaption, ChildrenCaption};

constexpr Stretch kStretches[] = {{60, 120, 0.2}, {150, 170, 0.6}, {215, 270, 0.2}};
constexpr Stretch kSideBySide[] = {{0, 370, 1}};  // the second edition's

// Another number of rows: the children move to their new places, with the one whose field has the focus among
// them. What is being typed moves along.
void SetRows(FamPage& page, int rows) {
    if (rows == page.rows || page.committing) return;
    FamPage_MakeChildRows(page, rows);
    page.rows = rows;
    if (!page.now.current) return;  // nobody is shown yet
    const Window from = ControlOf(page, page.now.current);
    const bool typed = FamPage_HasTypedText(page), focused = Focus_Get() == from;
    FamPage_KeepInRows(page);
    const Window to = ControlOf(page, page.now.current);
    if (to == from) return FamPage_LoadFields(page, ShowChildren);

    const TextRange selection = Edit_GetSel(from);
    if (typed) FamPage_PutText(page, page.now.current, Window_GetText(from));
    Edit_SetModified(from, false);
    FamPage_LoadFields(page, ShowChildren);
    const PageFlag moving(page.loading);
    if (focused) Focus_Set(to);
    Edit_SetSel(to, selection.start, selection.end);
}

}  // namespace

void FamPage_Layout(FamPage& page) {
    FastField_HideButton(ControlOf(page, page.now.current));
    Rect area;
    Window_SendMessage(page.owner.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    Rect form;
    if (area.empty() || !DlgItems_FindRect(page.template_places, page.window, form) || form.empty()) return;
    Window_Move(page.window, area.left, area.top, area.width(), area.height());

    const Rect units = Dialog_MapRect({0, 0, 800, 800});
    const double down_unit = units.height() / 800.0;
    const double tabs = TabStrip_DesignWidth(form.width());
    // Larger texts may not cost the fifth and the sixth row.
    const double all = area.height() / double(form.height());
    const double with_more_rows = area.height() / (form.height() + 2 * RowUnits * down_unit);
    const double height = std::max(with_more_rows, std::min(all, 1.0));
    const double text =
        std::clamp(std::min(area.width() / (form.width() + tabs), height), SmallestText, LargestText);
    TabStrip_Create(page, static_cast<int>(tabs * text), text);
    const double room = area.width() - (form.width() + tabs) * text;
    const bool side_by_side = ControlOf(page, ChildPlace);
    PageScale across{.stretches = kStretches,
                     .unit = units.width() / 800.0,
                     .text = text,
                     .wider = std::clamp(room, 0.0, form.width() * text * (WidestForm - 1)),
                     .left = 0};
    if (side_by_side) across.stretches = kSideBySide;
    across.left = std::max(0, static_cast<int>(room - across.wider) / 2);

    // Whole pixels from row to row make all distances equal.
    const int row =
        std::max(RowUnits / 2, static_cast<int>(RowUnits * down_unit * std::clamp(height, 0.5, text * 1.15)));
    const double pixels = double(row) / RowUnits;  // of a dialog unit down
    const double down = pixels / down_unit;
    const int spare = std::max(0, static_cast<int>(area.height() - form.height() * down));
    const int more_rows = std::min(spare / row, MostRows - TemplateRows);
    SetRows(page, TemplateRows + more_rows);
    const int top = std::min((spare - more_rows * row) / 2, static_cast<int>(6 * pixels));

    LogFont like = page.template_font;
    const Font font = DlgItems_CreateFont(page.template_places, ControlOf(page, HusbandName), like, text);
    like.weight = 700;
    const Font bold = DlgItems_CreateFont(page.template_places, ControlOf(page, HusbandName), like, text);
    for (const auto& [control, place] : page.template_places) {
        if (control == page.window || !Window_Is(control)) continue;
        const int id = Window_Id(control);
        const int x = across.X(place.left);
        const int y = top + static_cast<int>(std::lround(std::round(place.top / down_unit) * pixels));
        int tall = DlgItems_Coordinate(down, place.height());
        if (id == ChildScroll) tall += (page.rows - TemplateRows) * row;
        Window_Move(control, x, y, std::max(1, across.X(place.right) - x), std::max(1, tall));
        const bool heading = std::ranges::find(kHeadings, id) != std::end(kHeadings);
        Window_SendMessage(control, WM_SETFONT, reinterpret_cast<WParam>(heading ? bold : font), 1);
    }
    Window_Invalidate(page.window);
}
