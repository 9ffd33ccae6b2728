// What the views are called, also when they are saved, and what the status bar tells of each.

#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/family_view.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_status.h"

namespace {

// Opens a view of each kind that has a style slot and a name, and writes down its names and the
// texts of the status bar. Settings are then changed one after another, and a line is added where
// the status bar answers with another text. The changes pile up within a kind, so their order is
// part of the result. Message boxes are caught in a variable that is emptied after use. Calendars
// and a title of one's own follow at the end, since their names depend on the style.
TEST_F(FamilyView, EachKindIsCalledAndDescribedAsBefore) {
    Ind_SetName(File(), 1, IND_NAME, Name_SetText(u"John Smith"));
    view.boxes.resize(40);
    View_Services().status_text = [](const ViewState&) { return std::u16string(u"(about it)"); };
    const RecordNo calendar = Style_GetPermanent(File(), PermCalendar);
    Style_SetValue(File(), calendar, Opt::Year, 2021);
    std::string all, said;
    // The comma keeps the text and then gives the answer.
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return said = ToUtf8(text), IDOK; });
    const auto told = [&] { return ToUtf8(StatusBar_GetText(main.owner.status_bar, 0)) + "|" + Panes(); };
    for (int kind = AncestorTree; kind <= PublishingCenter; ++kind) {
        const int slot = View_StyleIndexOfType(kind);
        if (!slot || ViewKind_GetName(kind).empty()) continue;
        Open(kind, kind == CustomReport);
        view.item_count = 7;
        View_UpdateStatusBar(view);
        all += ToUtf8(ViewKind_GetName(kind)) + ", saved as " + ToUtf8(ViewMgr_GetViewName(File(), 1, slot)) +
               (View_IsPublishable(kind) ? ", can be published" : "") + "\n  " + told() + "\n";
        std::string before = told();
        const auto try_it = [&](const char* what) {
            View_UpdateStatusBar(view);
            // The right side is a reference that is read after the new text was stored, so this
            // compares the old text with the new one.
            if (std::exchange(before, told()) != before)
                all += "  " + std::string(what) + ": " + before + "\n";
        };
        Style_SetValue(File(), view.style, Opt::Group, 3);
        try_it("some people");
        Style_SetValue(File(), view.style, Opt::MapLayout, 1);
        try_it("another layout");
        if (kind == AncestorTree) {  // as in all others
            view.selected = 0;
            try_it("somebody is selected");
            view.selected = -1;
            Style_SetBytes(File(), view.style, Opt::MovedBoxes, Bytes(8, 1));
            View_UpdateMovedFlag(view);
            try_it("boxes were moved");
        }
        // The unit is a preference of the file, not of the view, so it is set back before the next
        // kind is opened.
        DBPrefsSetMetric(File(), true);
        try_it("in centimetres");
        DBPrefsSetMetric(File(), false);
        View_SetEmpty(view, true, true);
        if (const std::string message = std::exchange(said, {}); !message.empty())
            all += "  stopped: " + message + "\n";
        Window_Destroy(view.window);
    }
    MsgBox_SetAnswer({});
    for (const std::vector<std::uint32_t>& fields :
         {std::vector<std::uint32_t>{150}, {151}, {150, 151}, {}}) {
        for (StyleKey line = 1; line <= 2; ++line)
            Style_SetValue(File(), calendar, Opt::Field | line, line <= fields.size() ? fields[line - 1] : 0);
        all += "A calendar of " + std::to_string(fields.size()) + ": " +
               ToUtf8(ViewMgr_GetViewName(File(), 1, PermCalendar)) + "\n";
    }
    // The style's own title is used once the automatic one is switched off.
    Style_SetValue(File(), Style_GetPermanent(File(), PermTimeline), Opt::AutomaticTitle, 0);
    Style_SetString(File(), Style_GetPermanent(File(), PermTimeline), Opt::Title, u"Our years");
    EXPECT_EQ(ViewMgr_GetViewName(File(), 1, PermTimeline), u"Our years");
    ExpectAsKept("view_kinds", all);
}

}  // namespace
