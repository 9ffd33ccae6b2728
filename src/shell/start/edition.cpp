#include "shell/start/edition.h"

#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "viewkit/command_ids.h"

namespace {

constexpr int MainMenu = 49, ViewerMenu = 50, SleuthMenu = 51, SleuthPicture = 78, MainPicture = 79,
              SleuthExtension = 328;
constexpr int Purpose = 1504, PurposeOfDisc = 1546, NotesStayHere = 1556, ReadLicense = 1887;
constexpr int YourFile = 2705, Thanks = 2706;
constexpr int WithoutGenealogyReports = 15736, WithoutServices = 15737, WithoutMaps = 15738;

}  // namespace

EditionTraits Edition_Traits() {
    EditionTraits traits{
        Label(MainMenu), Label(FamilyExtension), Label(MainPicture), {Purpose, YourFile, Thanks}};
    switch (Vkw_Edition()) {
        case EditionDisc:
            traits.picture = "VKWBmpCDSplash256";
            traits.splash.front() = PurposeOfDisc;
            break;
        case EditionViewer:
            traits.picture = "LHVBmpSplash256";
            traits.splash = {Purpose, NotesStayHere, ReadLicense};
            traits.is_viewer = traits.few_preferences = true;
            traits.custom_toolbar = false;
            break;
        case EditionSmallViewer:
            traits.menu = Label(ViewerMenu);
            traits.picture = "LHVBmpSplash256";
            traits.splash = {Purpose, NotesStayHere, YourFile, Thanks};
            traits.is_viewer = traits.few_preferences = true;
            traits.custom_toolbar = false;
            break;
        case EditionArchive:
            traits.splash = {Purpose, NotesStayHere, ReadLicense};
            traits.is_viewer = true;
            break;
        case EditionSleuth:
            traits.menu = Label(SleuthMenu);
            traits.extension = Label(SleuthExtension);
            traits.picture = Label(SleuthPicture);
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
        {WithoutGenealogyReports, {CommandGenealogyReport}},
        {WithoutServices,
         {CommandContribute, CommandContributeOnline, CommandOfferContribution, CommandHowToGuide}},
        {WithoutMaps, {CommandMap, CommandChangeMap, CommandCheckPlaces}}};
    std::vector<int> left_out;
    if (!Edition_Traits().custom_toolbar) left_out.push_back(CommandToolbarPrefs);
    if (Edition_Traits().menu != Label(MainMenu))  // saved views are shown from that one only
        left_out.insert(left_out.end(), {CommandSaveView, CommandSaveViewAs, CommandSavedViews});
    for (const auto& [text, commands] : switches)
        if (String_Load(text).find_first_of(u"123456789") != std::u16string::npos)
            left_out.insert(left_out.end(), commands.begin(), commands.end());
    return left_out;
}
