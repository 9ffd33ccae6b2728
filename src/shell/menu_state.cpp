#include "shell/menu_state.h"

#include "platform/ui/message.h"
#include "shell/commands.h"
#include "viewkit/menu_tools.h"

void Main_OnInitMenuPopup(MainState& main, Menu popup, LParam position) {
    Menu_EnableAll(popup);
    if (!main.app.view) {
        Menu_GrayAll(popup);
        switch (Menu_GetPopupKey(popup)) {
            case PopupFile:
                for (const int command : {100, 101, 109}) Menu_Enable(popup, command);
                break;
            case PopupHelp: Menu_EnableAll(popup); break;
        }
    }
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (const int command = GetMenuItemId(popup, i); command > 0 && !Main_HasCommand(command)) Menu_Gray(popup, command);
    if (main.app.view) Window_SendMessage(main.app.view, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup), position);
}

void Main_OnMenuSelect(MainState&, int, unsigned, Menu) {}
