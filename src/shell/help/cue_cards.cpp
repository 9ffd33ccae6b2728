#include "shell/help/cue_cards.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/help_aids.h"

namespace {

enum Control { FirstBox = 100, FirstText, NotAgain, SecondBox = 110, SecondText };
constexpr int kTextsOfSection = 16, kArchiveCard = 11, kTimer = 2079;

constexpr struct Card {
    int number;
    int caption;  // user text
    int texts;    // the first of its section in the help library
    int more_texts = 0;
    int switch_of = 0;  // another card, whose switch it shares
} kCards[] = {
    {1, Text::FamilyPageView, 5000},
    {2, Text::AncestorTreeView, 5016},
    {3, Text::DescendantTreeView, 5032},
    {4, Text::OutlineView, 5048},
    {5, Text::KinshipReportView, 5112},
    {6, Text::CalendarView, 5080},
    {7, Text::GroupSheetView, 5096},
    {8, Text::ReportsCard, 5112},
    {9, Text::LabelsView, 5128},
    {10, Text::ScrapbookView, 5144},
    {11, Text::Archive, 5272},
    {13, Text::BooksView, 5352},
    {14, Text::RegisterReportView, 5336},
    {15, Text::KinseekerReportView, 5368},
    {16, Text::AncestorFanView, 5384},
    {17, Text::DescendantFanView, 5400},
    {18, Text::HourglassFanView, 5416},
    {19, Text::TimelineView, 5432},
    {20, Text::HourglassTreeView, 5448},
    {21, Text::FactsView, 5464},
    {22, Text::AllInOneTreeView, 5480},
    {23, Text::MapView, 5496},
    {24, Text::KinseekerTitle, 5512},
    {25, Text::KinseekerReportView, 5368},
    {27, Text::VerticalTreeView, 5528},
    {28, Text::AncestorTreeView, 5048},
    {29, Text::DescendantTreeView, 5048},
    {32, Text::Archive, 5288, 0, kArchiveCard},
    {33, Text::Archive, 5304, 5320, kArchiveCard},
};

class CardDialog : public DialogObject {
  public:
    CardDialog(const Card& card, int setting) : card_(card), setting_(setting) {}

  private:
    void OnOpen() override {
        Window_SetText(window(), Text_Format(Window_GetText(window()), {String_Load(card_.caption)}));
        Fill(FirstBox, FirstText, card_.texts);
        if (card_.more_texts) Fill(SecondBox, SecondText, card_.more_texts);
        Dialog_Center(window());
        Focus(IDOK);
    }

    void OnClick(int id) override {
        if (id == IDOK) HelpTools_SetCueOn(setting_, !IsOn(NotAgain));
        if (id == IDOK || id == IDCANCEL) End(id == IDOK);
    }

    // Box and dialog grow with the text; what stands below it moves down.
    void Fill(int box, int text, int first) const {
        std::u16string body;
        for (int i = 0; i < kTextsOfSection; ++i) body += String_InstLoad(first + i);
        body.erase(body.find_last_not_of(u'\n') + 1);
        Dialog_SendItem(window(), text, WM_SETFONT, Window_SendMessage(window(), WM_GETFONT));
        FlexText_SetText(Item(text), Text_ReplaceTokens(body));
        const Rect before = Window_Rect(Item(text));
        const int growth = FlexText_FitHeight(Item(text)) - before.height();
        for (const Window control : Window_Children(window())) {
            const Rect now = Window_Rect(control), place = Window_MapRect(nullptr, window(), now);
            const bool grows = control == Item(box) || control == Item(text);
            Window_Move(control, place.left, place.top + (now.top >= before.bottom ? growth : 0),
                        place.width(), place.height() + (grows ? growth : 0));
        }
        const Rect frame = Window_Rect(window());
        Window_Move(window(), frame.left, frame.top, frame.width(), frame.height() + growth);
    }

    const Card& card_;
    int setting_;
};

}  // namespace

void CueCard_Request(MainState& main, int card) {
    if (Vkw_Edition() == EditionSmallViewer || !(Ui_IsOnDesktop() || std::getenv("VINEKEEP_CUE_CARDS")))
        return;
    constexpr int pause = 100;  // timers have their turn when everything else is done, also the painting
    Timer_Set(main.app.main_window, kTimer, pause,
              [&main, card, kind = main.app.view_kind](Window window, int id) {
                  if (!Ui_WaitsForCommand()) return;
                  Timer_Kill(window, id);
                  if (main.app.view_kind == kind && main.shown_cue_cards.insert(card).second)
                      CueCard_Show(window, card);
              });
}

void CueCard_Show(Window owner, int number) {
    const Card* card = std::ranges::find(kCards, number, &Card::number);
    if (card == std::end(kCards)) return;
    const int setting = card->switch_of ? card->switch_of : number;
    if (Bubble_IsOn() && HelpTools_IsCueOn(setting))
        CardDialog(*card, setting).Run(card->more_texts ? "VKWDlgCueCardCMV" : "VKWDlgCueCard", owner);
}
