/*
 * Turns the running edition into a record of traits and into a list of commands to leave out. The
 * traits start from common values, and a case of the switch overwrites only what differs in its
 * edition. The list of commands is then derived from those traits and from digits in three of the
 * program's texts. Nothing is kept between calls, so a result follows the edition and the texts as
 * they stand at that moment.
 */
#include "shell/start/edition.h"

#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/command_ids.h"

EditionTraits Edition_Traits() {
    // The members not given here keep the defaults of the struct: no viewer, full preferences, a
    // toolbar that can be changed. An edition without a case below gets exactly this.
    EditionTraits traits{Label(Name::MainMenu),
                         Label(Name::FamilyExtension),
                         Label(Name::MainSplash),
                         {Text::Purpose, Text::YourFile, Text::Thanks}};
    switch (Vkw_Edition()) {
        case EditionDisc:
            traits.picture = "VKWBmpCDSplash256";
            // Exchanges the first of the three texts and keeps the other two.
            traits.splash.front() = Text::PurposeOfDisc;
            break;
        case EditionViewer:
            traits.picture = "LHVBmpSplash256";
            traits.splash = {Text::Purpose, Text::NotesStayHere, Text::ReadLicense};
            traits.is_viewer = traits.few_preferences = true;
            traits.custom_toolbar = false;
            break;
        case EditionSmallViewer:
            traits.menu = Label(Name::ViewerMenu);
            traits.picture = "LHVBmpSplash256";
            traits.splash = {Text::Purpose, Text::NotesStayHere, Text::YourFile, Text::Thanks};
            traits.is_viewer = traits.few_preferences = true;
            traits.custom_toolbar = false;
            break;
        case EditionArchive:
            traits.splash = {Text::Purpose, Text::NotesStayHere, Text::ReadLicense};
            traits.is_viewer = true;
            break;
        case EditionSleuth:
            traits.menu = Label(Name::SleuthMenu);
            traits.extension = Label(Name::SleuthExtension);
            traits.picture = Label(Name::SleuthSplash);
            traits.custom_toolbar = false;
            break;
    }
    return traits;
}

std::vector<int> Edition_LeftOutCommands() {
    const struct {
        int text;
        std::vector<int> commands;
    } switches[] = {
        {Text::WithoutGenealogyReports, {CommandGenealogyReport}},
        {Text::WithoutServices,
         {CommandContribute, CommandContributeOnline, CommandOfferContribution, CommandHowToGuide}},
        {Text::WithoutMaps, {CommandMap, CommandChangeMap, CommandCheckPlaces}}};
    std::vector<int> left_out;
    if (!Edition_Traits().custom_toolbar) left_out.push_back(CommandToolbarPrefs);
    // Compared by label, so an edition that sets a menu of its own loses these commands without
    // being named here.
    if (Edition_Traits().menu != Label(Name::MainMenu))  // saved views are shown from that one only
        left_out.insert(left_out.end(), {CommandSaveView, CommandSaveViewAs, CommandSavedViews});
    // A switch is on when its text holds a digit from 1 to 9: "0" or an empty text keeps the
    // commands, "1" or "10" leaves them out.
    for (const auto& [text, commands] : switches)
        if (String_Load(text).find_first_of(u"123456789") != std::u16string::npos)
            left_out.insert(left_out.end(), commands.begin(), commands.end());
    return left_out;
}
