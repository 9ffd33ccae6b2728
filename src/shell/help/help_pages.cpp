/*
 * Connects the help files with the program. Help_Offer sets the function through which topics are
 * shown, and Help_Attach adds the F1 key and the tips once the main window exists. F1 doesn't open
 * help itself but posts a message to the dialog page or the main window, which then names the
 * topic. Help_Detach takes the key hook away and closes both help files.
 */
#include "shell/help/help_pages.h"

#include "platform/base/resources/resource_file.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/help/help.h"
#include "viewkit/help_aids.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr int OnlineTopic = 70430;

// The window itself, or a page in it.
Window WindowWithTopic(Window window) {
    // The window comes first, then its children in depth. Hidden children are passed over with all
    // they contain, so of several pages in a dialog only a visible one answers.
    if (Dialog_Item(window, ID_HELP_TOPIC)) return window;
    for (const Window child : Window_Children(window))
        if (const Window page = Window_IsVisible(child) ? WindowWithTopic(child) : nullptr) return page;
    return nullptr;
}

// The dialog's topic, else the view's.
bool OnHelpKey(const MainState& main, const Message& key) {
    // Only F1 alone is taken; with Shift or another modifier the key goes its usual way.
    if (key.message != WM_KEYDOWN || key.wParam != VK_F1 || !Key_NoModifiers()) return false;
    const Window top = Window_TopLevel(key.window);
    // A dialog without a topic of its own falls back to the main window, and so to the view's
    // topic.
    if (const Window page = top == main.app.main_window ? nullptr : WindowWithTopic(top))
        DlgBoxPostHelpMsg(page);
    else
        Window_PostMessage(main.app.main_window, HelpMessage());
    return true;
}

TooltipSpot SpotAt(Window main_window, Point screen) {
    BubbleQuery query{.point = screen};
    // The window writes its answer into query through the pointer, so the message must be sent and
    // not posted: query is gone when this function returns.
    if (!Bubble_IsOn() || !Window_SendMessage(main_window, VIEW_BUBBLE_HELP, 0, AsParam(&query))) return {};
    return {Bubble_GetTip(query.text), query.place};
}

void SetHelpLook() {
    const std::string section = Label(Name::ProgramSection);
    const auto color = [&](const char* key, ColorRef usual) {
        return static_cast<ColorRef>(Ini_GetLong(section, key, usual));
    };
    // A look made with its defaults supplies the value for each key that the settings lack.
    const HelpTipLook usual;
    Tooltip_SetHelpLook({.delay = Ini_GetInt(section, "BubbleDelay", usual.delay),
                         .text = color("BubbleTextColor", usual.text),
                         .background = color("BubbleColor", usual.background),
                         .shadow = color("BubbleShadowColor", usual.shadow),
                         .face = Ini_GetString(section, "BubbleFont", usual.face),
                         .points = Ini_GetInt(section, "BubbleFontSize", usual.points)});
}

}  // namespace

std::string Help_ProgramFile() { return Resource_Folder() + "help/" + Label(Name::ProgramFileName); }
std::string Help_GuideFile() { return Resource_Folder() + "help/" + Label(Name::GuideFileName); }

void Help_Offer(MainState& main) {
    // Window and view kind are read when help is asked for, not here, because the main window
    // doesn't exist yet and the view changes.
    main.show_help = [&app = main.app](LParam topic) {
        WinHelp(app.main_window, Help_ProgramFile(), HELP_CONTEXT,
                TranslateHelpMessage(topic, app.view_kind));
    };
    Dialog_OfferHelp(true);
    HelpTools_Init();
}

void Help_Attach(MainState& main) {
    const Window window = main.app.main_window;
    // The hook holds a reference to main, so Help_Detach must remove it before main goes.
    main.help_key_hook =
        Hook_Set(Hook::Keyboard, [&main](const Message& key) { return OnHelpKey(main, key); });
    SetHelpLook();
    Tooltip_SetSpots(window, [window](Point screen) { return SpotAt(window, screen); });
}

void Help_Detach(MainState& main) {
    Hook_Remove(main.help_key_hook);
    // Both files are told to quit, whether or not they were opened.
    for (const std::string& file : {Help_ProgramFile(), Help_GuideFile()})
        WinHelp(main.app.main_window, file, HELP_QUIT);
}

void Help_ShowPages(const CommandCall& call) {
    WinHelp(call.main.app.main_window, Help_ProgramFile(), static_cast<HelpCommand>(call.argument));
}

void Help_ShowGuide(const CommandCall& call) {
    WinHelp(call.main.app.main_window, Help_GuideFile(), HELP_CONTENTS);
}

// Goes through show_help, so the topic is translated like any other.
void Help_ShowOnlineTopic(const CommandCall& call) { call.main.show_help(OnlineTopic); }
