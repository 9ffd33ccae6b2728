/*
 * Lets the user choose the buttons of the upper bar and keeps their commands in the registry, as
 * Button0, Button1 and so on. Toolbar_Customize fills a record for the dialog, takes over the
 * result, saves it and has the bars built anew; Toolbar_Create reads it back through
 * Toolbar_LoadCustomSet. An empty list stands for the standard sets throughout.
 */
#include "shell/toolbar/toolbar_custom.h"

#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "shell/toolbar/toolbar.h"
#include "shell/toolbar/toolbar_sets.h"
#include "texts/shell.h"
#include "viewkit/dialogs/toolbar_dialog.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr RegistryRoot kRoot = RegistryRoot::LocalMachine;
constexpr std::string_view kKey = "Software\\Vinekeep\\Toolbar";
constexpr std::size_t MostButtons = ToolbarCustomize::MaxButtons;

std::string NameOf(std::size_t slot) { return "Button" + std::to_string(slot); }

ToolbarCustomize Toolbar_MakeCustomizeRecord(const MainState& main) {
    ToolbarCustomize record;
    for (const ToolbarButton& button : Toolbar_GetChoice())
        if (Main_HasCommand(main, button.command))
            record.available.push_back(
                {button.command, String_InstLoad(button.tip), Bitmap_Load(Label(button.bitmap))});
    const int width_level = Toolbar_WidthLevel(Window_ClientRect(main.app.main_window).width());
    // Asks for the set outside archive mode, since archive mode ignores the user's own.
    for (const ToolbarButton& button :
         Toolbar_GetSet(main.app.view_kind, false, width_level, main.custom_buttons))
        if (Toolbar_CanBeChosen(button.command) && Main_HasCommand(main, button.command))  // no gaps
            record.chosen.push_back(button.command);
    return record;
}

}  // namespace

void Toolbar_Customize(const CommandCall& call) {
    MainState& main = call.main;
    ToolbarCustomize record = Toolbar_MakeCustomizeRecord(main);
    if (!CustomTlbrDialog(main.app.main_window, record)) return;
    main.custom_buttons = record.reset ? std::vector<int>() : record.chosen;
    Toolbar_SaveCustomSet(main.custom_buttons);
    Toolbar_SetButtons(main);
    Window_PostMessage(main.app.view, VIEW_REBUILD);
}

std::vector<int> Toolbar_LoadCustomSet() {
    std::vector<int> commands;
    // The number read so far is also the next slot, so the first missing value ends the list.
    while (commands.size() < MostButtons) {
        const auto command = Registry_GetNumber(kRoot, kKey, NameOf(commands.size()).c_str());
        if (!command) break;
        commands.push_back(static_cast<int>(*command));
    }
    // Saving closes the holes: if Button1 of four is unknown, Button0 to Button2 remain.
    if (std::erase_if(commands, [](int command) { return !Toolbar_CanBeChosen(command); }) > 0) {
        Toolbar_SaveCustomSet(commands);
        MsgBox_Warning(nullptr, Text::ButtonUnknown);
    }
    return commands;
}

void Toolbar_SaveCustomSet(const std::vector<int>& commands) {
    // Loading reads up to the first missing slot. Without this, saving three buttons over five
    // would leave Button3 and Button4 to come back.
    Registry_DeleteKey(kRoot, kKey);
    for (std::size_t slot = 0; slot < commands.size() && slot < MostButtons; ++slot)
        Registry_SetNumber(kRoot, kKey, NameOf(slot).c_str(), static_cast<std::uint32_t>(commands[slot]));
}
