/*
 * Searches the place database with texts as people write them and compares what is found, by name,
 * with what is expected. One text may fit several places, one or none, and an empty result is as
 * much a expectation as a name. Further tests cover the ways around the search: trimming a text
 * down to what doesn't name the place, moving through the tree of places, and the coarser region
 * codes that are drawn from single words. Besides the tables here, two tests rely on data outside
 * the code, a kept text and a file of samples.
 */
#include "search/location/place_search.h"

#include <gtest/gtest.h>

#include <fstream>

#include "model/facts/place_format.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "search/location/place_regions.h"
#include "support/kept_text.h"

namespace {

const LocDb& Db() { return LocDb::Instance(); }
// For texts that mean exactly one place.
LocNode Node(std::string_view text) { return PlaceSearch::Find(ToUtf16(text)).One(); }

std::string Found(std::string_view text) {
    // A set merges places that are written alike and sorts them, so the result doesn't depend on
    // the order in which the search finds them.
    std::set<std::string> names;
    for (const LocNode node : PlaceSearch::Find(ToUtf16(text)).places)
        names.insert(ToUtf8(Db().FormatPlace(node, LocName::Placed)));
    std::string all;
    for (const std::string& name : names) all += (all.empty() ? "" : ";") + name;
    return all;
}

TEST(PlaceSearch, FindsWhatTheTextMeans) {
    // Expected names are joined by semicolons in sorted order, so "Franklin, Ohio" gives the
    // county before the town. Nothing is expected where a name alone decides too little, as with
    // "Springfield". If the smaller place isn't known, the region around it is the answer:
    // "Smallville, Kansas" gives Kansas. What stands behind a slash chooses among the places
    // found, and is passed over when it names none.
    const std::pair<const char*, const char*> cases[] = {
        {"Springfield, Illinois", "Springfield, Sangamon Co., IL"},
        {"SPRINGFIELD, SANGAMON, ILLINOIS, USA", "Springfield, Sangamon Co., IL"},
        {"springfield, illinois", "Springfield, Sangamon Co., IL"},
        {"Springfield", ""},
        {"Illinois", "Illinois"},
        {"Cook County, Ill.", "Cook Co., IL"},
        {"Ft Wayne, Indiana", "Fort Wayne, Allen Co., IN"},
        {"Winston Salem, N.C.", "Winston-Salem, Forsyth Co., NC"},
        {"Franklin, Ohio", "Franklin Co., OH;Franklin, Warren Co., OH"},
        {"Springfield, Ohio", "Springfield, Clark Co., OH"},
        {"York, PA, USA", "York, York Co., PA"},
        {"W. Chester, Pa.", "West Chester, Chester Co., PA"},
        {"Philadelphia", "Philadelphia, Philadelphia Co., PA"},  // and Amman of old
        {"Decatur, Adams, Indiana", "Decatur, Adams Co., IN"},
        {"York County, PA, USA", "York Co., PA"},
        {"Washington Street, Boston", "Boston, Suffolk Co., MA"},
        {"Frankfurt (Oder)", "Frankfurt, Brandenburg, Germany"},
        {"Frankfurt, Germany", "Frankfurt am Main, Hesse, Germany"},
        {"Franklin, Ohio/Franklin Co., OH", "Franklin Co., OH"},
        {"Springfield, Ohio/nowhere", "Springfield, Clark Co., OH"},
        {"Scottsbluff, NE", "Scottsbluff, Scotts Bluff Co., NE"},
        {"Smallville, Kansas", "Kansas"},
        {"Mount Hope Cemetery, Rochester, New York", "Rochester, Monroe Co., NY"},
        {"Boston, Massachusetts,\u00A0Mason, Age: 23", "Boston, Suffolk Co., MA"},  // an occupation
        {"Trinity Church", ""},
        {"died in bed or at sea", ""},
        {"born in a barn, leeds, england", "Leeds, Yorkshire, England"},
        {"lived near boston, massachusetts", "Massachusetts"},  // "Boston" only begins no part
        {"Koeln, Germany", "Köln, North Rhine-Westphalia, Germany"},
        {"Sa\u0303o Paulo, Brazil", "São Paulo, São Paulo, Brazil"},
        {"Ko\u0308ln, Germany", "Köln, North Rhine-Westphalia, Germany"},
        // A country named twice, regions that don't hold the place, and towns that are called like regions.
        {"Bala, Wales, United Kingdom", "Bala, Gwynedd, Wales"},
        {"Scotland, United Kingdom", "Scotland"},
        {"Dublin, Ireland, United Kingdom", "Dublin, County Dublin, Leinster, Ireland"},
        {"Barnham, Suffolk, England", "Suffolk, England"},
        {"Curlewis, Victoria, Australia", "Victoria, Australia"},
        {"Dinner Plain, Alpine, Victoria, Australia", "Dinner Plain, Victoria, Australia"},
        {"Wellington, Somerset", ""},
        {"Peru, Indiana", "Peru, Miami Co., IN"},
        {"Wales, Yorkshire, England", "Wales, Yorkshire, England"},
        {"Deutschland, Bayern, München", "Munich, Bavaria, Germany"},
        {"York, Upper Canada", "Ontario, Canada"},
        {"Portree, Isle of Skye, Inverness-shire", "Portree, Highland, Scotland"},
        {"Kirchspiel Ostercappeln, Osnabrück, Hannover", "Ostercappeln, Lower Saxony, Germany"},
        {"Trinity Church, New York", "New York, NY"},
        {"Charité, Berlin, Germany", "Berlin, Berlin, Germany"},
        // A capital, but what lies in Jackson may lie in the county.
        {"near Jackson, Mississippi", "Jackson, Hinds Co., MS"},
        {"Old Mill, Jackson, Mississippi", "Jackson Co., MS;Jackson, Hinds Co., MS"},
        // Regions of old maps, and short forms that others use as well.
        {"Leipzig, Bessarabia", "Serpneve, Odesa, Ukraine"},
        {"Königsberg, Preussen", "Kaliningrad, Kaliningrad Oblast, Russia"},
        {"Perth, W.A.", "Perth, Western Australia, Australia"},
        {"Tredegar, Mon.", "Tredegar, Monmouthshire, Wales"},
        // A state that held the city, but not every village of that name.
        {"San Juan, PR, USA", "San Juan, San Juan, Puerto Rico"},
        {"Breslau, Deutschland", "Wrocław, Wrocław, Lower Silesia, Poland"},
        {"Lanz, Austria", "Austria"},
        // Only a part of another name.
        {"Agen-d'Aveyron, France", "France"},
        {"Clapham Hill, England", "England"},
        {"Frankfurt a. M., Germany", "Frankfurt am Main, Hesse, Germany"},
        {"Frankfurt/Main, Germany", "Frankfurt am Main, Hesse, Germany"},
        {"S.S. Bremen, Atlantic Ocean", "Atlantic Ocean"},
        {"on board the Hamburg", ""},
        {"Ship Bottom, New Jersey", "Ship Bottom, Ocean Co., NJ"},
    };
    for (const auto& [text, found] : cases) EXPECT_EQ(Found(text), found) << text;

    EXPECT_EQ(Db().NameOf(Node("Peking")), u"Beijing");
    EXPECT_EQ(Db().NameOf(Node("Saint Louis, Missouri")), u"St. Louis");
    // Names shared by places of different kinds: alone, New York means the city rather than the
    // state, and Georgia the country.
    EXPECT_EQ(Db().GetNodeKind(Node("New York")), LocMajorCity);
    EXPECT_EQ(Db().GetNodeKind(Node("Georgia")), LocCountry);
    // All four parts take part in the match, the country included.
    EXPECT_EQ(PlaceSearch::Find(u"Springfield, Sangamon, Illinois, USA").names, 4);
    EXPECT_EQ(PlaceSearch::Find(u"springfield,  illinois", FoldTable::Current).One(),
              Node("Springfield, IL"));
    // A question mark behind the slash declares the place unknown, even though Ohio by itself
    // would be found.
    for (const char16_t* text : {u"", u"?", u"Ohio/?"}) EXPECT_TRUE(PlaceSearch::Find(text).unknown);
}

// What is found, how many names it took, what else the text says, and the region that archives would look in.
TEST(PlaceSearch, EachPlaceInTheWaysPeopleWriteIt) {
    const std::u16string places[] = {
        u"Springfield, Sangamon County, Illinois",
        u"Winston-Salem, Forsyth Co., NC",
        u"St. Louis, Missouri",
        u"Mt. Vernon, Knox, Ohio",
        u"Richmond, VA",
        u"Washington, D.C.",
        u"Decatur, Indiana",
        u"New London, Connecticut",
        u"Lavenham, Suffolk, England",
        u"Newcastle upon Tyne, Northumberland",
        u"Cork, County Cork, Ireland",
        u"Frankfurt (Oder), Brandenburg, Germany",
        u"Malmö, Malmöhus, Sweden",
        u"Småland, Sweden",
        u"Toronto, Ontario, Canada",
        u"Georgia",
        u"Hamburg",
        u"Union, Oregon",
    };
    std::u16string all;
    std::set<std::u16string> seen;
    for (const std::u16string& place : places) {
        std::u16string no_commas = place, semicolons = place;
        std::erase(no_commas, u',');
        std::ranges::replace(semicolons, u',', u';');
        // Without a comma find gives npos, and substr would throw for it. Cut down to the length,
        // "Georgia" becomes the first part and the rest is empty.
        const std::size_t comma = std::min(place.find(u','), place.size());
        // Twelve forms of each place. The rest begins with its comma, so the last form of
        // "Richmond, VA" is ", VA, Richmond".
        for (const std::u16string& text :
             {place, String_Convert(place, CharUpper), String_Convert(place, CharLower), no_commas,
              semicolons, place + u", USA", u"near " + place, u"Old Mill, " + place, place + u" or nearby",
              place.substr(0, comma), place.substr(comma),
              place.substr(comma) + u", " + place.substr(0, comma)}) {
            // A place without commas gives the same text in several forms; it is written down
            // once.
            if (!seen.insert(text).second) continue;
            const PlaceResult result = PlaceSearch::Find(text);
            all += text + u" = " + ToUtf16(Found(ToUtf8(text))) + u" | " +
                   ToUtf16(std::to_string(result.names)) + u" | " + LocDb_TrimPlace(text) + u" | " +
                   Region_Text(Loc2aprx_PlaceCode(text)) + u"\n";
        }
    }
    // The whole result is compared as one text, so any change in the search shows up beside the
    // form that caused it.
    ExpectAsKept("places_found", ToUtf8(all));
}

TEST(PlaceSearch, FindsTheTypedSamples) {
    std::ifstream samples(Resource_Folder() + "/places/samples.tsv");
    std::string typed, found, verdict;
    // The first line holds the headings.
    std::getline(samples, typed);
    int count = 0;
    // Typed text and expected places end at a tab, the verdict at the end of the line. The verdict
    // is read only to reach the next sample.
    for (; std::getline(samples, typed, '\t') && std::getline(samples, found, '\t') &&
           std::getline(samples, verdict);
         ++count)
        EXPECT_EQ(Found(typed), found) << typed;
    // Without this count the test would pass on a file that can't be opened, as the loop would
    // never run.
    EXPECT_EQ(count, 60);
}

TEST(PlaceSearch, AChoiceNotedBehindASlashIsFoundAgain) {
    // Testing every place would take long, so the walk takes each seventh node up to 13000 and
    // then steps by 301 until a number has no place. Since "x" finds nothing, the name behind the
    // slash must be enough to lead back to the same name.
    for (LocNode node = 1; Db().GetNodeKind(node) != LocNone; node += node < 13000 ? 7 : 301) {
        const std::u16string name = Db().FormatPlace(node, LocName::Placed);
        EXPECT_EQ(Found("x/" + ToUtf8(name)), ToUtf8(name));
    }
}

TEST(PlaceSearch, ManyPlacesOfOneNameDontForkWithoutEnd) {
    // Both names belong to many places. If each repetition multiplied the possible readings, forty
    // of them would never be worked through; here it is enough that the search ends and finds
    // something.
    for (const std::string name : {"Hamburg, ", "Union, "}) {
        std::string text;
        for (int i = 0; i < 40; ++i) text += name;
        EXPECT_FALSE(Found(text).empty());
    }
}

TEST(PlaceSearch, TrimsWhatOnlyNamesThePlace) {
    // Parts that name the place are cut from the end of the text, and what comes before them
    // stays. In "Springfield, Illinois, at home" the place doesn't come last, so nothing is cut. A
    // no-break space after the comma marks an occupation, which survives although it follows the
    // place.
    const std::pair<const char*, const char*> cases[] = {
        {"Old Stone Church, Springfield, Illinois", "Old Stone Church"},
        {"Springfield, Sangamon County, Illinois, USA", ""},
        {"At sea, MALMO, SWEDEN", "At sea"},
        {"Old Mill, York, York Co., PA", "Old Mill"},
        {"Hidden Spring; Springfield, Illinois", "Hidden Spring"},
        {"Springfield, Illinois, at home", "Springfield, Illinois, at home"},
        {"Småland, Sweden", "Småland, Sweden"},
        {"Königsberg, Ostpreußen (now Kaliningrad, Russia)",
         "Königsberg, Ostpreußen (now Kaliningrad, Russia)"},
        {"Lowell, Massachusetts,\u00A0Weaver", "Weaver"},
    };
    for (const auto& [text, rest] : cases) EXPECT_EQ(ToUtf8(LocDb_TrimPlace(ToUtf16(text))), rest);
}

TEST(LocDb, KnowsTheTree) {
    const LocNode town = Node("Springfield, Illinois"), state = Node("Illinois"), city = Node("Chicago");
    EXPECT_EQ(Db().FormatPlace(town, LocName::Whole), u"Springfield, Sangamon Co., IL, United States");
    EXPECT_EQ(Db().FormatPlace(state, LocName::Alone, true), u"IL");
    // Steps upward count as positive: from Springfield over Sangamon County to Illinois is 2, and
    // the way down is -2.
    EXPECT_EQ(Db().Relation(town, state), 2);
    EXPECT_EQ(Db().Relation(state, town), -2);
    EXPECT_EQ(Db().Relation(town, town), 0);
    EXPECT_EQ(Db().CommonAncestor(town, city), state);
    // The tree has no common root above the countries, so 0 means that nothing is shared.
    EXPECT_EQ(Db().CommonAncestor(town, Node("France")), 0u);
    // The flag decides whether a town takes the region of the state around it.
    EXPECT_EQ(Db().RegionOfNode(town, false), 0);
    EXPECT_EQ(Db().RegionOfNode(town, true), 14);
    EXPECT_EQ(Db().RegionOfCode(Db().CodeOfNode(city)), 14);
    EXPECT_EQ(Db().NodeFromCode(0xFFFF), 0u);
    // Western longitudes are negative.
    EXPECT_NEAR(Db().GetCoordinates(town).longitude, -89.65, 0.1);
}

TEST(PlaceRegions, CodesATextByItsTellingWords) {
    // One telling word is enough, but words that point to different regions cancel each other, as
    // Calgary and Hamburg do. Abbreviations that are also common words need more: "IN" counts
    // after "Gary," but not in the middle of a sentence.
    const std::pair<const char*, const char*> cases[] = {
        {"Detroit, MI", "MI"},
        {"Detroit, Mich.", "MI"},
        {"Gary, IN", "IN"},
        {"Calgary", "Canada"},
        {"Calgary or Hamburg", "Unknown"},
        {"SPRINGFIELD IN HIS HOUSE", "Unknown"},
        {"Smith Co", "Unknown"},
        {"Atlanta, Georgia", "GA"},
        {"New London", "Unknown"},
        {"North Wilkesboro, North Carolina", "NC"},
        {"Springfield, IL (not Ohio)", "IL"},
        {"Köln", "Germany"},
        {"", "Unknown"},
    };
    for (const auto& [text, region] : cases)
        EXPECT_EQ(ToUtf8(Region_Text(Loc2aprx_PlaceCode(ToUtf16(text)))), region) << text;
    // The text of each region must lead back to its own number, or a region written out and read
    // again would change.
    for (int region = 1; region < kRegionCount; ++region)
        EXPECT_EQ(Loc2aprx_PlaceCode(Region_Text(region)), region);
    // Ontario adds nothing, which shows that only states have an abbreviation here.
    EXPECT_EQ(
        Loc2aprx_StateAbbrev(u"Illinois") + Loc2aprx_StateAbbrev(u"oh") + Loc2aprx_StateAbbrev(u"Ontario"),
        u"ILOH");
}

}  // namespace
