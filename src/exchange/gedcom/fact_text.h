#pragma once
// A fact of a family file has one text. Where it says where it was and what there was, the place comes first:
// "Lowell, Massachusetts, Weaver". GEDCOM has a line for each.
//
// Places have commas, too. So the one that an import puts between the two is followed by a blank that doesn't
// break, which looks the same. People who type both write "Teacher; Lincoln School".

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "exchange/gedcom/tags.h"
#include "storage/family_file.h"

struct GedFactText {
    std::u16string what, where;
    bool operator==(const GedFactText&) const = default;
};
// A text that is one of the two alone is marked as such (storage/records/line.h) when `is_marked`.
std::u16string Ged_JoinFactText(const GedFactText& parts, bool is_marked = false);
std::optional<GedFactText> Ged_SplitFactText(std::u16string_view text);  // as it was joined; none: who knows

// Whether the text names a place that is known, and nothing behind it.
bool Ged_NamesPlace(std::u16string_view text);

// What a text that nobody marked is likely to say. What its fact is called doesn't tell whether it is a
// place, but a list of places does, and other facts do: where somebody was born, married or died is one.
class GedTextGuess {
  public:
    explicit GedTextGuess(const FamilyFile& file) : file_(file) {}
    GedFactText Read(GedTag tag, const std::u16string& text);  // of a fact that goes out with this tag

    // The same, for whoever knows or supposes which texts are places.
    template <class IsPlace>
    static GedFactText Read(GedTag tag, const std::u16string& text, IsPlace is_place) {
        const std::size_t at = text.rfind(u"; ");  // behind it people write where it was
        if (at != text.npos && at && is_place(text.substr(at + 2)))
            return {text.substr(0, at), text.substr(at + 2)};
        return tag == GedEVEN && is_place(text) ? GedFactText{{}, text} : GedFactText{text, {}};
    }

  private:
    bool IsPlace(const std::u16string& text);
    void ReadPlacesOfFile();

    const FamilyFile& file_;
    std::unordered_map<std::u16string, bool> known_;  // texts, and whether they name a place
    std::unordered_set<std::u16string> places_of_file_;
};
