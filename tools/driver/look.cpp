/*
 * Turns the look of a window into text, reads such text back, and tells in the same notation what
 * differs between two looks. A control takes one line: its name, then fields parted by two spaces,
 * then its rows on indented lines below. Writing and reading mirror each other, so a field added
 * to Whole needs its counterpart in ReadControl. Look_Changes pairs controls by name and builds on
 * the same helpers, with Lines_Changes for the rows. Nothing is kept between calls.
 */
#include "driver/look.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <sstream>

#include "support/same_line.h"

namespace {

constexpr int kTolerance = 5;  // pixels: letters are measured a little differently elsewhere
// Look_Read tells a row from a control by this indent and cuts off just this much, so further
// spaces of the row's own survive.
constexpr std::string_view kRowIndent = "    ";

// "<OK>", "[x] Match case", "= Anna"
std::string Face(const ControlLook& control) {
    const std::string& mark = control.mark;
    if (!mark.starts_with('<'))
        return mark + (mark.empty() || control.text.empty() ? "" : " ") + control.text;
    // The text goes into the middle of the mark: "<<>>" is cut at 2 and gives "<<OK>>". "<x>" has
    // an odd length, so 3 / 2 + 1 cuts it after the x, and "Close" gives "<x Close>".
    const std::size_t middle = mark.size() / 2 + (mark == "<x>");
    return mark.substr(0, middle) + (mark == "<x>" ? " " : "") + control.text + mark.substr(middle);
}

// The reverse of Face. A mark counts only if it is the whole face or a space follows, so "=5"
// stays plain text.
void ReadFace(ControlLook& control, const std::string& face) {
    for (const std::string mark : {"[x]", "[ ]", "[~]", "(o)", "( )", "=", "[list]"})
        if (face == mark || face.starts_with(mark + ' ')) {
            control.mark = mark;
            control.text = face.size() > mark.size() ? face.substr(mark.size() + 1) : "";
            return;
        }
    // The longer beginnings come first: tried with "<" first, "<<OK>>" would become the mark "<>"
    // with the text "<OK>".
    for (const auto& [begin, end] : {std::pair{"<<", ">>"}, {"<x ", ">"}, {"<", ">"}})
        if (const std::string first = begin, last = end;
            face.starts_with(first) && face.ends_with(last) && face.size() >= first.size() + last.size()) {
            control.mark = first == "<x " ? "<x>" : first + last;
            control.text = face.substr(first.size(), face.size() - first.size() - last.size());
            return;
        }
    control.text = face;
}

std::string Numbers(int x, int y, int width, int height) {
    std::ostringstream out;
    out << "  @" << x << ',' << y << ' ' << width << 'x' << height;
    return out.str();
}

// Parts that are empty or false are left out, as in "ok  <OK>  grey  @10,20 75x23". A place is
// either empty or has all four numbers.
std::string Whole(const ControlLook& control) {
    std::string line = control.name;
    if (const std::string face = Face(control); !face.empty()) line += "  " + face;
    if (!control.entries.empty()) line += "  of " + control.entries;
    if (control.grey) line += "  grey";
    if (!control.tip.empty()) line += "  tip " + control.tip;
    if (const std::vector<int>& at = control.place; !at.empty()) line += Numbers(at[0], at[1], at[2], at[3]);
    return line;
}

std::string Rows(const TextLines& rows) {
    std::string all;
    for (const std::string& row : rows) all += std::string(kRowIndent) + row + '\n';
    return all;
}

std::vector<std::string> Fields(const std::string& line) {
    std::vector<std::string> fields;
    // The last field ends at the end of the line, and the next start then lies past it, which ends
    // the loop. An empty line still gives one empty field, so ReadControl can count on a name.
    for (std::size_t at = 0, end; at <= line.size(); at = end + 2) {
        end = std::min(line.find("  ", at), line.size());
        fields.push_back(line.substr(at, end - at));
    }
    return fields;
}

ControlLook ReadControl(const std::string& line) {
    const std::vector<std::string> fields = Fields(line);
    ControlLook control{.name = fields.front()};
    for (std::size_t i = 1; i < fields.size(); ++i) {
        const std::string& field = fields[i];
        if (field == "grey") {
            control.grey = true;
        } else if (field.starts_with("of ")) {
            control.entries = field.substr(3);
        } else if (field.starts_with("tip ")) {
            control.tip = field.substr(4);
        } else if (field.starts_with('@')) {
            // Each round steps over one separator, whichever it is, and reads a number: "@10,20
            // 75x23" gives 10, 20, 75, 23. The step also guarantees progress where no digit
            // follows.
            for (const char* at = field.c_str(); *at;) {
                char* after;
                control.place.push_back(static_cast<int>(std::strtol(++at, &after, 10)));
                at = after;
            }
        } else {
            ReadFace(control, field);
        }
    }
    return control;
}

// Tells differences, not new places: from 10,20 to 10,30 at the same size gives "moved  @0,10". A
// shift of exactly 5 pixels is still passed over, and so is a control without a place on either
// side.
std::string Moved(const std::vector<int>& was, const std::vector<int>& is) {
    if (was.empty() || is.empty()) return "";
    const auto differs = [&](std::size_t i) { return std::abs(is[i] - was[i]) > kTolerance; };
    std::ostringstream out;
    if (differs(2) || differs(3))
        out << "  moved and grown" << Numbers(is[0] - was[0], is[1] - was[1], is[2] - was[2], is[3] - was[3]);
    else if (differs(0) || differs(1))
        out << "  moved  @" << is[0] - was[0] << ',' << is[1] - was[1];
    return out.str();
}

std::string ControlChanges(const ControlLook& was, const ControlLook& is) {
    std::string line;
    // If the text stayed, the new mark is enough: "[ ] Match case" turning into "[x] Match case"
    // gives just "[x]".
    if (const std::string face = Face(is); face != Face(was))
        line += "  " + (was.text == is.text ? is.mark : face.empty() ? "empty" : face);
    if (was.entries != is.entries) line += is.entries.empty() ? "  no choice" : "  of " + is.entries;
    if (was.grey != is.grey) line += is.grey ? "  grey" : "  not grey";
    if (was.tip != is.tip) line += is.tip.empty() ? "  no tip" : "  tip " + is.tip;
    return line + Moved(was.place, is.place);
}

std::string RowChanges(const TextLines& before, const TextLines& now) {
    const std::string changes = Lines_Changes(before, now, kTolerance);
    const TextLines lines = SplitLines(changes);
    // If three rows give six lines of "-" and "+", the three new rows are written instead; two
    // such lines would stand as they are. If no rows are left, "all anew" stands alone.
    if (lines.size() <= now.size()) return Rows(lines);
    return std::string(kRowIndent) + "all anew\n" + Rows(now);  // which is shorter to read
}

}  // namespace

std::string Look_Write(const WindowLook& look) {
    std::string text;
    for (const ControlLook& control : look.controls) text += Whole(control) + '\n' + Rows(control.rows);
    return look.focus.empty() ? text : text + "focus " + look.focus + '\n';
}

WindowLook Look_Read(const std::string& kind, const std::string& text) {
    WindowLook look{.kind = kind};
    for (const std::string& line : SplitLines(text)) {
        // Rows are looked for first, so an indented row that reads "focus ..." stays a row. Before
        // the first control there is nothing to attach a row to.
        if (line.starts_with(kRowIndent) && !look.controls.empty())
            look.controls.back().rows.push_back(line.substr(kRowIndent.size()));
        else if (line.starts_with("focus "))
            look.focus = line.substr(6);
        else
            look.controls.push_back(ReadControl(line));
    }
    return look;
}

// Two looks without a difference give an empty string, which callers take as "nothing changed". If
// a name occurs twice in a look, the maps hold the last control that has it.
std::string Look_Changes(const WindowLook& before, const WindowLook& now) {
    std::map<std::string, const ControlLook*> earlier, later;
    for (const ControlLook& control : before.controls) earlier[control.name] = &control;
    for (const ControlLook& control : now.controls) later[control.name] = &control;
    std::string all, names, same;  // controls of which the same is different share a line
    // Writes the names gathered so far with the change they share: if ok and cancel both turn
    // grey, the line is "ok cancel  grey".
    const auto end_line = [&] {
        if (!names.empty()) all += names + same + '\n';
        names.clear();
    };
    for (const ControlLook& control : before.controls)
        if (!later.contains(control.name)) all += "- " + control.name + '\n';
    for (const ControlLook& control : now.controls) {
        const auto was = earlier.find(control.name);
        if (was == earlier.end()) {
            // The gathered line has to go out first, or the new control would stand before changes
            // that precede it in the window.
            end_line();
            all += "+ " + Whole(control) + '\n' + Rows(control.rows);
            continue;
        }
        const std::string changes = ControlChanges(*was->second, control);
        const std::string rows = RowChanges(was->second->rows, control.rows);
        // An unchanged control doesn't break up a group, so its neighbours on both sides can still
        // share a line.
        if (changes.empty() && rows.empty()) continue;
        if (changes != same || changes.empty()) end_line();
        names += (names.empty() ? "" : " ") + control.name;
        same = changes;
        if (rows.empty()) continue;
        // Rows belong right below the line that ends with their control's name, so no later name
        // may join it.
        end_line();
        all += rows;
    }
    end_line();
    return all + (before.focus == now.focus ? "" : "focus " + now.focus + '\n');
}

// Lines that count as the same within the tolerance are left out; the others keep their sign in
// front.
std::string Lines_Changes(const TextLines& before, const TextLines& now, double tolerance) {
    std::string changes;
    CompareLines(
        before, now, [=](const auto& was, const auto& is) { return IsSameLine(was, is, tolerance); },
        [&](char sign, const std::string& line) {
            if (sign != ' ') changes += std::string(1, sign) + ' ' + line + '\n';
        });
    return changes;
}
