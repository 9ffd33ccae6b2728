// What each dialog of options offers, chooses and greys when it is opened for the first time, in each kind of
// view. Not those that depend on the machine's fonts and printers.

#include <map>

#include "shell/views/family_to_show.h"
#include "shell/views/option_controls.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_items.h"

namespace {

class FirstChoices : public FamilyToShow {
  protected:
    // One line per control: id, text, number of rows and whether it is grey. A ticked switch 1005
    // named Border with no rows reads "1005 [x] Border".
    static std::string Described(Window control) {
        std::string text = ToUtf8(Window_GetText(control));
        // The current year would make the kept text differ from one year to the next.
        if (text == std::to_string(DateGetYear(DateSystem()))) text = "(this year)";
        if (IsSwitch(control)) text = (Button_GetCheck(control) ? "[x] " : "[ ] ") + text;
        for (const unsigned count : {unsigned{CB_GETCOUNT}, unsigned{LB_GETCOUNT}})
            if (const LResult rows = Window_SendMessage(control, count); rows > 0)
                text += ", " + std::to_string(rows) + " rows";
        return std::to_string(Window_Id(control)) + " " + text + (Window_IsEnabled(control) ? "" : ", grey");
    }
    void Describe(Window window) {
        for (const Window child : Window_Children(window)) {
            if (!Window_IsVisible(child)) continue;
            // Ids 1 and 2 are the standard OK and Cancel buttons, which say nothing about options.
            if (Window_Id(child) > 2 && Window_Id(child) != ID_HELP) seen += "  " + Described(child) + "\n";
            if (!IsField(child)) Describe(child);  // not the buttons of a number
        }
    }
    void OnDialog(Window dialog) override {
        // Just the first dialog after `seen` was cleared is described; later ones go straight to
        // the base class.
        if (seen.empty()) {
            seen = ToUtf8(Window_GetText(dialog)) + "\n";
            Describe(dialog);
        }
        WholeProgram::OnDialog(dialog);
    }

    std::string seen;
};

TEST_F(FirstChoices, OfEachKindOfView) {
    constexpr int commands[] = {CommandZoom,    CommandPeopleToInclude, CommandItems,       CommandTitle,
                                CommandOptions, CommandFormat,          CommandGenerations, CommandBoxStyles,
                                CommandSort,    CommandMaximumWidths};
    std::map<std::string, std::string> views;  // by what the dialog shows
    for (int kind = AncestorTree; kind <= MapView; ++kind) {
        Main_ShowView(main, kind);
        Run();
        // Skips a kind that the program didn't switch to, or that has no chart.
        if (main.app.view_kind != kind || !main.chart) continue;
        for (const int command : commands) {
            seen.clear();
            if (Main_IsCommandEnabled(main, command)) Main_SendCommand(main, command);
            Run();
            const std::string name = " for " + ToUtf8(ViewKind_GetName(kind)) + "\n";
            // Cuts the kind's name out of the title but leaves the line break, hence the minus
            // one. Dialogs that are otherwise alike then share one key in the map, and their views
            // are gathered behind it.
            if (const std::size_t at = seen.find(name); at != seen.npos) seen.erase(at, name.size() - 1);
            if (!seen.empty()) views[seen] += " " + Main_GetUsageName(kind) + ",";
        }
    }
    std::string all;
    // `where` looks like " A, B,": its leading space follows "(in" and its last comma is cut off.
    for (const auto& [dialog, where] : views)
        all += dialog + "  (in" + where.substr(0, where.size() - 1) + ")\n";
    ExpectAsKept("first_choices", all);
}

}  // namespace
