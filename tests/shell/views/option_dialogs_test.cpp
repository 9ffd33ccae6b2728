// Every dialog of options keeps what was chosen. The whole program runs: each dialog that the menus offer in
// each kind of view is opened, filled in at random, and opened again.

#include <map>
#include <random>

#include "platform/base/resources/texts.h"
#include "shell/views/option_controls.h"
#include "shell/whole_program.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_base.h"

namespace {

constexpr int kPreferences[] = {CommandLabelPrefs,      CommandDatePrefs,      CommandTitlePrefs,
                                CommandRefNumberPrefs,  CommandFactsPagePrefs, CommandErrorCheckPrefs,
                                CommandSpellingPrefs,   CommandFastfieldPrefs, CommandPicturePrefs,
                                CommandNameSearchPrefs, CommandHelpToolPrefs};
constexpr int kOfViews[] = {CommandPageSetup, CommandItems,        CommandTitle,     CommandGenerations,
                            CommandOptions,   CommandFormat,       CommandBoxStyles, CommandTextStyles,
                            CommandSort,      CommandMaximumWidths};

// No options: whose boxes the other controls are about, and what only some printers can do.
constexpr int kWhoseBoxes = 1020, kEndlessPaper = 103;

std::string Shown(Window control) {
    if (IsSwitch(control)) return Button_GetCheck(control) ? "on" : "off";
    return ToUtf8(Window_GetText(control));
}

class OptionDialogs : public WholeProgram {
  protected:
    int Below(int n) { return static_cast<int>(random() % static_cast<unsigned>(n)); }

    void Change(Window control) {
        const int id = Window_Id(control);
        if (IsSwitch(control) && id != kEndlessPaper) {
            if (Below(2)) Window_SendMessage(control, BM_CLICK);
        } else if (IsField(control) && !Window_GetText(control).empty()) {
            std::u16string text = Window_GetText(control);
            char16_t& digit = text[static_cast<std::size_t>(Below(static_cast<int>(text.size())))];
            if (digit < u'0' || digit > u'9') return;
            digit += digit <= u'1' || (digit < u'9' && Below(2)) ? 1 : -1;
            Window_SetText(control, text);
        } else if (const int rows = Combo_Count(control); rows && id != kWhoseBoxes) {
            Combo_SetSel(control, Below(rows));
            Window_SendCommand(Window_Parent(control), Window_Id(control), CBN_SELCHANGE, control);
        }
    }

    void OnDialog(Window dialog) override {
        const int button = dialog == done ? IDCANCEL : fills_in ? IDOK : IDCANCEL;
        if (fills_in && dialog != done)
            for (const Window control : ControlsOf(dialog))
                if (Window_IsEnabled(control)) Change(control);  // another one may have greyed it
        if (dialog != done) {
            title = ToUtf8(Window_GetText(dialog));
            shown.clear();
            for (const Window control : ControlsOf(dialog)) shown[Window_Id(control)] = Shown(control);
        }
        done = dialog;
        Window_SendCommand(dialog, button, BN_CLICKED, Dialog_Item(dialog, button));
    }

    void Open(int command, bool fill_in) {
        shown.clear();
        told.clear();
        fills_in = fill_in;
        Main_SendCommand(main, command);
        Run();
    }

    void Try(int command) {
        if (!Main_IsCommandEnabled(main, command)) return;
        int kept = 0;
        std::string messages;
        for (int round = 0; round < 20 && kept < 2; ++round) {
            Open(command, true);
            const std::map<int, std::string> chosen = shown;
            const std::string message = told;
            Open(command, false);
            messages += message;
            if (!message.empty()) continue;  // the user knows that something else was stored
            ++kept;
            std::string lost;
            for (const auto& [id, text] : shown)
                if (const auto was = chosen.find(id); was != chosen.end() && was->second != text)
                    lost += "  #" + std::to_string(id) + ": " + was->second + " became " + text + "\n";
            EXPECT_EQ(lost, "") << title << " (command " << command << ", view " << main.app.view_kind << ")";
        }
        EXPECT_EQ(kept, 2) << title << " (command " << command << ", view " << main.app.view_kind << ")\n"
                           << messages;
    }

    std::mt19937 random{1};
    bool fills_in = false;
    std::string title;
    std::map<int, std::string> shown;  // by the control's id, when the dialog was left
    Window done = nullptr;
};

// The kind of view has a copy of its options meanwhile.
class OwnStyle {
  public:
    OwnStyle(MainState& main, int kind)
        : main_(main),
          number_(View_StyleIndexOfType(kind)),
          before_(number_ ? Style_GetPermanent(*main.app.file, number_) : 0) {
        if (before_)
            Style_SetPermanent(*main.app.file, number_,
                               Style_CopyToFile(*main.app.file, before_, *main.app.file));
    }
    ~OwnStyle() {
        Main_ShowView(main_, EmptyView);
        if (before_) Style_SetPermanent(*main_.app.file, number_, before_);
    }
    OwnStyle(const OwnStyle&) = delete;
    OwnStyle& operator=(const OwnStyle&) = delete;

  private:
    MainState& main_;
    const int number_;
    const RecordNo before_;
};

TEST_F(OptionDialogs, KeepWhatWasChosen) {
    for (const int command : kPreferences) Try(command);
    for (int kind = AncestorTree; kind <= MapView; ++kind) {
        for (const int command : kOfViews) {
            const OwnStyle style(main, kind);
            Main_ShowView(main, kind);
            Run();
            if (main.app.view_kind == kind && main.chart) Try(command);
        }
    }
}

}  // namespace
