#include "shell/toolbar/toolbar_custom.h"

#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/dialogs/toolbar_dialog.h"
#include "shell/toolbar/toolbar_sets.h"

namespace {

constexpr RegistryRoot kRoot = RegistryRoot::LocalMachine;
constexpr std::string_view kKey = "Software\\Vinekeep\\Toolbar";
constexpr std::size_t MostButtons = ToolbarCustomize::MaxButtons;
constexpr int ButtonUnknown = 91017;

std::string NameOf(std::size_t slot) { return "Button" + std::to_string(slot); }

}  // namespace

std::vector<int> Toolbar_LoadCustomSet() {
    std::vector<int> commands;
    while (commands.size() < MostButtons) {
        const auto command = Registry_GetNumber(kRoot, kKey, NameOf(commands.size()).c_str());
        if (!command) break;
        commands.push_back(static_cast<int>(*command));
    }
    if (std::erase_if(commands, [](int command) { return !Toolbar_CanBeChosen(command); }) > 0) {
        Toolbar_SaveCustomSet(commands);
        MsgBox_Warning(nullptr, ButtonUnknown);
    }
    return commands;
}

void Toolbar_SaveCustomSet(const std::vector<int>& commands) {
    Registry_DeleteKey(kRoot, kKey);
    for (std::size_t slot = 0; slot < commands.size() && slot < MostButtons; ++slot)
        Registry_SetNumber(kRoot, kKey, NameOf(slot).c_str(), static_cast<std::uint32_t>(commands[slot]));
}
