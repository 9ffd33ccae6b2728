/*
 * Builds a family from lines of text and writes charts of it back as text. The constructor feeds
 * its lines to Add, which looks up the names through Known: the first mention of a name makes a
 * person, later ones find the same person again, and that ties the families together. Text and
 * Name go the other way, from record numbers to names, through the same map.
 */
#pragma once
// A small family with all that makes charts hard, and charts of it as text, to compare with how they were
// when somebody last found them right.

#include <sstream>

#include "Tree/chart_test.h"

struct KnottedFamily : ChartTest {
    KnottedFamily() {
        for (const char* family :
             {"Otto + Paula: Adam Quirin", "Ulf + -: Otto", "Ingo + Thea: Ulf", "Bodo + Lena: Paula",
              // A man with three wives, and a son whose mother nobody knows.
              "Adam + Berta: Carl Dora Emil Frida", "Adam + Gerda: Hans", "Adam + -: Igor", "Adam + Jana:",
              // His daughter, who married twice, and her half-brother's family.
              "Udo + Dora:", "Rolf + Dora: Sven Tina", "Hans + Viola: Willi Wanda", "- + Eva: Viola",
              "Carl + Klara: Leo Mona Nils Olga Paul", "Leo + Mia: Max Tom Ida", "Max + Uta: Jan",
              "- + Olga: Ole",
              // Cousins who married, and their grandchild.
              "Willi + Tina: Xaver Yana", "Xaver + Zita: Anton", "Arno + Yana: Bela"})
            Add(family);
    }

    // "Husband + Wife: child child"; "-" is unknown.
    void Add(const std::string& family) {
        // The colon is cut out so that it doesn't stick to the wife's name. It has to be there
        // even when no children follow, as in "Adam + Jana:", because without it both substr calls
        // give the whole string and the couple would be read a second time as children.
        std::istringstream words(family.substr(0, family.find(':')) + family.substr(family.find(':') + 1));
        std::string husband, wife, child;
        // wife is read twice, as the first time takes the plus sign.
        words >> husband >> wife >> wife;
        const RecordNo he = Known(husband), she = Known(wife);
        std::vector<RecordNo> children;
        while (words >> child) children.push_back(Known(child));
        Family(he, she, children);
    }

    // The sheet's boxes, generation by generation, and its lines.
    std::string Text(const ChartSheet& sheet) const {
        std::map<int, std::string> rows;
        for (const ChartBox& box : sheet.boxes) {
            std::ostringstream text;
            text << "  " << BoxName(box) << " " << box.place.x << "," << box.place.y << " " << box.place.width
                 << "x" << box.place.height;
            rows[box.generation] += text.str();
        }
        std::ostringstream text;
        for (const auto& [generation, boxes] : rows) text << "  " << generation << ":" << boxes << "\n";
        for (const auto& [kind, lines] : {std::pair("lines", &sheet.lines), {"path", &sheet.path}}) {
            if (lines->empty()) continue;
            text << "  " << kind << ":";
            for (const ChartLine& line : *lines)
                text << "  " << line.x1 << "," << line.y1 << "-" << line.x2 << "," << line.y2
                     << (line.thin ? " thin" : "");
            text << "\n";
        }
        for (const RowLabel& label : sheet.labels)
            text << "  label " << label.generation << " at " << label.x << "," << label.y << " "
                 << label.width << " wide, wording " << label.wording << "\n";
        return text.str();
    }

    // at throws on a name that no family has mentioned.
    RecordNo operator[](const std::string& name) const { return people_.at(name); }
    std::string Name(const ChartPerson& who) const {
        // Record 0 is never put into the map, so an unknown person ends up as "nobody".
        const auto found = std::ranges::find(people_, who.individual, &decltype(people_)::value_type::second);
        return (found == people_.end() ? "nobody" : found->first) +
               (who.repeat ? "#" + std::to_string(who.repeat) : "");
    }

  private:
    std::string BoxName(const ChartBox& box) const {
        // Pages are counted from 1 but boxes from 0: twin_page 0 and twin_box 3 give 1/3.
        const std::string page = std::to_string(box.twin_page + 1) + "/" + std::to_string(box.twin_box);
        switch (box.kind) {
            case BoxKind::ContinuedOn: return "on to " + page;
            case BoxKind::ContinuedFrom: return "back to " + page;
            case BoxKind::Clone: return "again " + Name(box.who);
            default: return Name(box.who);
        }
    }
    RecordNo Known(const std::string& name) {
        if (name == "-") return 0;
        // The entry is made before the person, so one lookup serves for old and new names. A name
        // that ends in a makes a woman and any other a man, which matters when names are added
        // above.
        const auto [entry, is_new] = people_.try_emplace(name);
        if (is_new) entry->second = Person(name.ends_with('a') ? SexFemale : SexMale);
        return entry->second;
    }

    std::map<std::string, RecordNo> people_;
};
