/*
 * Shows a hint card for a view, if the user still wants it. A request only starts a timer on the
 * main window. The timer waits until the program is idle, then looks the card up in the table and
 * runs its dialog. The dialog fits itself to the length of its text, and on OK stores whether the
 * card may come again.
 */
#include "shell/help/cue_cards.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/help.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/help_aids.h"

namespace {

// The numbers count on from those given: FirstText is 101, NotAgain 102 and SecondText 111. They
// must match both dialog templates.
enum Control { FirstBox = 100, FirstText, NotAgain, SecondBox = 110, SecondText };
constexpr int kTextsOfSection = 16, kArchiveCard = 11, kTimer = 2079;

// Cards are found by their number and not by their position, so gaps such as 12 and 26 do no harm.
// Numbers must stay as they are, since they also name the stored switch.
constexpr struct Card {
    int number;
    int caption;  // user text
    int texts;    // the first of its section in the help library
    int more_texts = 0;
    // Cards 32 and 33 point to 11, so "not again" on one of the three silences them all.
    int switch_of = 0;  // another card, whose switch it shares
} kCards[] = {
    {1, Text::FamilyPageView, Tip::FamilyPageCard},
    {2, Text::AncestorTreeView, Tip::AncestorTreeCard},
    {3, Text::DescendantTreeView, Tip::DescendantTreeCard},
    {4, Text::OutlineView, Tip::GenerationsCard},
    {5, Text::KinshipReportView, Tip::ReportsCard},
    {6, Text::CalendarView, Tip::CalendarCard},
    {7, Text::GroupSheetView, Tip::GroupSheetCard},
    {8, Text::ReportsCard, Tip::ReportsCard},
    {9, Text::LabelsView, Tip::LabelsCard},
    {10, Text::ScrapbookView, Tip::ScrapbookCard},
    {11, Text::Archive, Tip::ArchiveCard},
    {13, Text::BooksView, Tip::BooksCard},
    {14, Text::RegisterReportView, Tip::GenealogyReportCard},
    {15, Text::KinseekerReportView, Tip::KinseekerReportCard},
    {16, Text::AncestorFanView, Tip::AncestorFanCard},
    {17, Text::DescendantFanView, Tip::DescendantFanCard},
    {18, Text::HourglassFanView, Tip::HourglassFanCard},
    {19, Text::TimelineView, Tip::TimelineCard},
    {20, Text::HourglassTreeView, Tip::HourglassTreeCard},
    {21, Text::FactsView, Tip::FactsCard},
    {22, Text::AllInOneTreeView, Tip::AllInOneCard},
    {23, Text::MapView, Tip::MapCard},
    {24, Text::KinseekerTitle, Tip::KinseekerCenterCard},
    {25, Text::KinseekerReportView, Tip::KinseekerReportCard},
    {27, Text::VerticalTreeView, Tip::VerticalTreeCard},
    {28, Text::AncestorTreeView, Tip::GenerationsCard},
    {29, Text::DescendantTreeView, Tip::GenerationsCard},
    {32, Text::Archive, Tip::ArchivePagesCard, 0, kArchiveCard},
    {33, Text::Archive, Tip::ArchiveFilesCard, Tip::ArchiveCopyCard, kArchiveCard},
};

class CardDialog : public DialogObject {
  public:
    // Keeps a reference to the card, which is good for the table's entries as they live as long as
    // the program.
    CardDialog(const Card& card, int setting) : card_(card), setting_(setting) {}

  private:
    void OnOpen() override {
        // The title in the dialog template is a pattern, into which the card's caption is put.
        Window_SetText(window(), Text_Format(Window_GetText(window()), {String_Load(card_.caption)}));
        // The first text is fitted before the second, which by then has moved down to its new
        // place. Centering comes last because both change the height of the dialog.
        Fill(FirstBox, FirstText, card_.texts);
        if (card_.more_texts) Fill(SecondBox, SecondText, card_.more_texts);
        Dialog_Center(window());
        Focus(IDOK);
    }

    void OnClick(int id) override {
        // Cancel closes the card without touching the switch, so it will come again.
        if (id == IDOK) HelpTools_SetCueOn(setting_, !IsOn(NotAgain));
        if (id == IDOK || id == IDCANCEL) End(id == IDOK);
    }

    // Box and dialog grow with the text; what stands below it moves down.
    void Fill(int box, int text, int first) const {
        std::u16string body;
        for (int i = 0; i < kTextsOfSection; ++i) body += String_InstLoad(first + i);
        // Line breaks at the end would add empty height. If the text has nothing else, the search
        // finds nothing, and adding 1 to that result gives 0, so all is erased.
        body.erase(body.find_last_not_of(u'\n') + 1);
        // The font must be set before the height is measured, as the line breaks depend on it.
        Dialog_SendItem(window(), text, WM_SETFONT, Window_SendMessage(window(), WM_GETFONT));
        FlexText_SetText(Item(text), Text_ReplaceTokens(body));
        const Rect before = Window_Rect(Item(text));
        // A text 60 high that needs 100 gives a growth of 40. Text, box and dialog become 40
        // higher, and controls that began at or below the text's old bottom go down by 40. A short
        // text gives a negative growth, and everything shrinks in the same way.
        const int growth = FlexText_FitHeight(Item(text)) - before.height();
        for (const Window control : Window_Children(window())) {
            // Heights are compared on the screen, but a child is moved in the coordinates of its
            // parent, so both rectangles are needed.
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
    // The kind of view is noted now and compared when the timer fires. The timer holds a reference
    // to main, which must still be there then.
    Timer_Set(main.app.main_window, kTimer, pause,
              [&main, card, kind = main.app.view_kind](Window window, int id) {
                  // The timer keeps running, so a busy program is asked again at the next tick.
                  if (!Ui_WaitsForCommand()) return;
                  // Stopped before the card opens, so that it can't fire again under the dialog.
                  // It is also stopped when the view has changed, and that card is dropped.
                  Timer_Kill(window, id);
                  if (main.app.view_kind == kind) CueCard_Show(window, card);
              });
}

void CueCard_Show(Window owner, int number) {
    const Card* card = std::ranges::find(kCards, number, &Card::number);
    if (card == std::end(kCards)) return;
    // Card 33 asks for switch 11, card 5 for its own.
    const int setting = card->switch_of ? card->switch_of : number;
    // Switching off the bubbles silences the cards as well, whatever their own switches say. Only
    // the template for two texts has the second box.
    if (Bubble_IsOn() && HelpTools_IsCueOn(setting))
        CardDialog(*card, setting).Run(card->more_texts ? "VKWDlgCueCardCMV" : "VKWDlgCueCard", owner);
}
