// Whatever asks for help finds it.

#include <filesystem>
#include <regex>
#include <set>

#include "platform/base/resources/resource_file.h"
#include "shell/help/help_mode.h"
#include "shell/help/help_pages.h"
#include "shell/help/research_topics.h"
#include "shell/shell_test.h"
#include "viewkit/help/help.h"
#include "viewkit/help/help_file.h"

namespace {

// Each match of the pattern's first group.
std::vector<std::string> Matches(const std::string& text, const std::string& pattern) {
    // With multiline, ^ fits at the start of each line and not just of the text. The iterators
    // point into the expression, so it needs a name and must live until they are done. The strings
    // returned are copies, so a caller may pass a text that is gone right afterwards.
    const std::regex wanted(pattern, std::regex::multiline);
    return {std::sregex_token_iterator(text.begin(), text.end(), wanted, 1), {}};
}

// Reads the dialogs as text instead of opening them, so a new dialog file is checked without being
// named here.
TEST(HelpTopics, EveryHelpButtonHasOne) {
    const HelpTopics topics = HelpFile_Load(Help_ProgramFile());
    for (const auto& entry : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
        if (entry.path().extension() != ".dialog") continue;
        const std::string text = *File_ReadAll(entry.path());
        // Takes the digits at the start of the quoted text in a line for control 7501. A line with
        // "1234" gives 1234, and one with empty quotes gives an empty string, which still counts
        // as an entry.
        const std::vector<std::string> numbers = Matches(text, R"re(^\w+ +7501 [^"\n]*"(\d*)")re");
        // A dialog with control 7500 needs exactly one line for 7501, even if its number is filled
        // in later.
        if (!Matches(text, R"(^\w+ +(7500) )").empty()) {
            EXPECT_EQ(numbers.size(), 1u) << entry.path() << " names no topic";
        }
        for (const std::string& number : numbers) {
            if (number.empty()) continue;  // set when the dialog opens
            // The number isn't looked up as it stands: it's translated first, here as if the
            // family page were the view. Place 0 is the first topic and a hit; only a negative
            // place means none.
            EXPECT_GE(HelpFile_Find(topics, TranslateHelpMessage(std::stoi(number), FamilyPage)), 0)
                << entry.path();
        }
    }
    for (const int topic : {HelpOnProgram, HelpOnToolbar}) EXPECT_GE(HelpFile_Find(topics, topic), 0);
}

// Of the program as it starts, with all its parts.
TEST(HelpTopics, EveryViewAndCommandHasOne) {
    // The makers of views and the commands are asked for after App_Init, so that those the program
    // sets up as it starts are there.
    const HelpTopics topics = HelpFile_Load(Help_ProgramFile());
    MainState main;
    ASSERT_TRUE(App_Init(main));
    // Runs over all numbers between the two names, so a kind numbered after PublishingCenter would
    // escape the test. Numbers without a maker are passed over, but the empty view is checked in
    // any case.
    for (int kind = EmptyView; kind <= PublishingCenter; ++kind) {
        if (kind != EmptyView && !ViewKind_GetMaker(kind)) continue;
        // With 0 for the message, the kind of view alone decides on the topic.
        EXPECT_GE(HelpFile_Find(topics, TranslateHelpMessage(0, kind)), 0) << "view " << kind;
    }
    // Commands that go to a view may leave it to that view's topic.
    for (const std::string& id : Matches(*Resource_ReadFile("menus/VKWMENUMAIN.menu"), R"(^ +(\d+) )")) {
        // The menu is read as text, and its numbers are the ids of commands. Left out are numbers
        // without a command, commands that are only forwarded, and those this main window doesn't
        // have.
        const Command* command = Main_FindCommand(std::stoi(id));
        if (!command || command->run == Main_ForwardCommand || !Main_HasCommand(main, command->id)) continue;
        EXPECT_GE(HelpFile_Find(topics, command->id), 0) << "command " << id;
    }
    // The window goes before the program is shut down.
    Window_Destroy(main.app.main_window);
    App_Shutdown();
    // Empties the queue, so that no message left over here reaches the loop of a later test.
    for (Message message; Message_Peek(message);) {
    }
}

// The search may put other topics ahead, as long as the expected one is among the first three.
// This leaves room to reword the help without mending the test each time.
TEST(HelpTopics, AreFoundByWhatUsersType) {
    // The titles are those of the help file, letter for letter, so renaming a topic there means
    // changing its rows here. Several wordings may lead to one topic, as "stillborn" and "baby
    // died" do.
    const struct {
        std::u16string_view typed;
        std::string title;  // one of the first three in the list
    } cases[] = {
        {u"photos", "The scrapbook"},
        {u"email", "Your name and address"},
        {u"divorced", "Facts about a person or a marriage"},
        {u"military", "Facts about a person or a marriage"},
        {u"adoption", "Second marriages, adopted children, twins"},
        {u"print tree", "Printing"},
        {u"same-sex marriage", "Same-sex couples"},
        {u"stillborn", "Stillborn children"},
        {u"baby died", "Stillborn children"},
        {u"changed surname", "A changed surname"},
        {u"keyboard shortcuts", "All keys"},
        {u"new computer", "Moving to a new computer"},
        {u"rename file", "Renaming or deleting a family file"},
        {u"delete family file", "Renaming or deleting a family file"},
        {u"delete person", "Deleting many people"},
        {u"larger letters", "Larger text on the screen"},
        {u"font size", "Text font, style and size"},
        {u"maiden name", "Typing names"},
        {u"nickname", "Lineage"},
        {u"twins", "Second marriages, adopted children, twins"},
        {u"gedcom", "Importing a GEDCOM file"},
        {u"how do I back up", "Backing up"},
        {u"restore", "Restoring a backup"},
        {u"undo", "Undo"},
        {u"where do I save", "Saved views"},
        {u"pdf", "Printing"},
        {u"wall chart", "Print Setup"},
        {u"birthdays", "The calendar"},
        {u"cousins", "The kinship report"},
        {u"pedigree", "Ancestor tree"},
        {u"godparents", "From a parish register"},
        {u"grave", "From a parish register"},
        {u"baptized", "From a parish register"},
        {u"census", "Soundex Calculator"},
        {u"immigration", "Facts about a person or a marriage"},
        {u"footnotes", "Title and footnote"},
        {u"scan", "Scanning"},
        {u"video", "Documents, sounds and films"},
        {u"rotate a photo", "Editing a picture"},
        {u"envelopes", "Labels and cards"},
        {u"duplicates", "Two records for one person"},
        {u"combine two files", "Adding another file"},
        {u"living people", "Privacy"},
        {u"password", "Privacy"},
        {u"spelling", "Checking the spelling"},
        {u"find a person", "Finding people and pictures"},
        {u"unknown father", "Second marriages, adopted children, twins"},
        {u"second wife", "Several marriages, several parents"},
        {u"stepchildren", "Second marriages, adopted children, twins"},
        {u"approximate dates", "Typing dates"},
        {u"coordinates", "The map"},
        {u"cause of death", "Medical information"},
        {u"biography", "Notes"},
        {u"website", "Creating and updating your home page"},
        {u"landscape", "Print Setup"},
        {u"spreadsheet", "The custom report"},
        {u"corrupt", "Restoring a backup"},
        {u"statistics", "Family file status"},
        {u"to-do", "The Research Journal"},
        {u"wrong parents", "Mending relationships"},
        {u"order of children", "The order of children"},
        {u"colors", "Boxes, lines and borders"},
        {u"illness", "Medical information"},
        {u"page numbers", "Book Properties"},
        {u"remove a spouse", "Mending relationships"},
        {u"lost my data", "Restoring a backup"},
        {u"fit on one page", "The format of a tree"},
        {u"save as pdf", "Printing"},
        {u"middle name", "Typing names"},
        {u"uncertain date", "Typing dates"},
        {u"auto save", "Closing the program"},
        {u"dark mode", "Larger text on the screen"},
        {u"how are two people related", "Relationship Calculator"},
        {u"second cousin", "Relationship Calculator"},
        {u"soldier", "Facts about a person or a marriage"},
        {u"headstone", "From a parish register"},
        {u"slideshow", "The slide show"},
        {u"misspelled name", "Typing names"},
        {u"move file to another folder", "Renaming or deleting a family file"},
    };
    const HelpTopics topics = HelpFile_Load(Help_ProgramFile());
    for (const auto& [typed, title] : cases) {
        std::vector<std::string> titles;
        for (const int place : HelpFile_Search(topics, typed)) titles.push_back(ToUtf8(topics[place].title));
        // Cuts a long list to three and fills a short one with empty strings, so that the message
        // below can name three in any case. With a single hit, the second and third are empty.
        titles.resize(3);
        EXPECT_TRUE(std::ranges::count(titles, title))
            << ToUtf8(typed) << " finds " << titles[0] << ", " << titles[1] << ", " << titles[2];
    }
    // A word the help doesn't have must give an empty list, not the nearest topics.
    EXPECT_TRUE(HelpFile_Search(topics, u"xylophone").empty());
}

// Two topics with the same context number can't both be found by it. The set is new for each file,
// so the program's help and the guide may use the same numbers.
TEST(HelpTopics, NoneHidesAnother) {
    for (const std::string& file : {Help_ProgramFile(), Help_GuideFile()}) {
        std::set<int> taken;
        for (const HelpTopic& topic : HelpFile_Load(file)) {
            EXPECT_FALSE(topic.text.empty()) << ToUtf8(topic.title);
            // The insertion fails if the number is there already, and the message names the later
            // of the two topics.
            for (const int context : topic.contexts)
                EXPECT_TRUE(taken.insert(context).second) << context << " again in " << ToUtf8(topic.title);
        }
    }
}

TEST(HelpTopics, EveryRowOfTheSearchTipsLeadsSomewhere) {
    const HelpTopics topics = HelpFile_Load(Help_GuideFile());
    // With no rows the loop would check nothing and the test would pass.
    ASSERT_FALSE(HelpTopic_Rows().empty());
    for (const HelpTopicRow& row : HelpTopic_Rows()) {
        // Place 0 isn't enough here, unlike in the tests above: no row may lead to the guide's
        // first topic.
        EXPECT_GT(HelpFile_Find(topics, row.context), 0) << row.context;
        // A row is chosen by its period or by its place, so one with neither fails.
        EXPECT_TRUE(row.first_year || row.place) << "a place of " << row.context << " isn't found";
    }
}

}  // namespace
