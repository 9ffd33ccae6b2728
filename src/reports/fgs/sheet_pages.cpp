/*
 * Breaks the blocks of a sheet into pages and draws a finished page. The Paginator first measures
 * all cells to place the columns, as every later step looks them up. Each block then becomes
 * strips, one line high or so, and Add decides whether it begins on the current page before Pour
 * puts the strips there, going on to new pages as needed. These steps share the height reached,
 * the last rule and whether a heading came just before. Fgs_DrawPage works from the resulting page
 * alone.
 */
#include "reports/fgs/sheet_pages.h"

#include <map>
#include <utility>

#include "boxes/box_border.h"
#include "boxes/connectors.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "reports/fgs/sheet_columns.h"
#include "tables/layout/cell_text.h"

namespace {

constexpr int kAroundRule = 72, kFamilyPictureHeight = 7200, kAbovePreparer = 240, kBelowTitle = 120;

// A thin rule of 24 takes 168, a thick one of 72 takes 216.
int RuleHeight(int width) { return width + 2 * kAroundRule; }

// One line of all cells of a row, a rule, or room for a picture. Places count from its own top.
struct Strip {
    int height = 0;
    int rule = 0;
    bool goes_on = false;  // with the row above: the two are parted only where the row is higher than a page
    std::vector<SheetPage::Text> texts = {};
};

struct Strips {
    std::vector<Strip> all;
    std::size_t unbroken = 0;  // the first so many stay on one page: a picture lies beside them

    // Sums the strips from `first` up to, but not including, `end`. An end past the last strip is
    // cut back, so SIZE_MAX asks for all of them.
    int Height(std::size_t end, std::size_t first = 0) const {
        int height = 0;
        for (; first < std::min(end, all.size()); ++first) height += all[first].height;
        return height;
    }
    // Answers the index after the row's last strip, even if `strip` is itself beyond the end;
    // Height copes with that.
    std::size_t EndOfRow(std::size_t strip) const {
        while (++strip < all.size() && all[strip].goes_on) {
        }
        return strip;
    }
};

class Paginator {
  public:
    Paginator(const RenderContext& context, const Sheet& sheet, const SheetLook& look)
        : context_(context), sheet_(sheet), look_(look) {}

    // Good for one call, as the result is moved out. A sheet without blocks gives no pages.
    SheetPages Run() {
        PlaceColumns();
        const std::vector<SheetBlock>& blocks = sheet_.blocks;
        for (std::size_t i = 0; i < blocks.size(); ++i) {
            WaitBox(static_cast<long long>(i), std::ssize(blocks));
            if (blocks[i].new_page || result_.pages.empty()) NewPage();
            // A block that starts a new page is not passed as the next one, since nothing needs to
            // be kept together with it or reserved for it here.
            Add(blocks[i], i + 1 < blocks.size() && !blocks[i + 1].new_page ? &blocks[i + 1] : nullptr);
        }
        return std::move(result_);
    }

  private:
    using Group = std::pair<SheetPlan, int>;

    TextItem LookOf(const SheetBlock& block, const SheetCell& cell) const {
        // Entry 0, or one beyond the list, takes the first look, so the list must have at least
        // one.
        TextItem look = look_.entries[std::cmp_less(block.entry, look_.entries.size()) ? block.entry : 0];
        if (cell.bold) look.font = Font_Bold(look.font);
        look.alignment = cell.alignment;
        return look;
    }

    int NaturalWidth(const SheetBlock& block, const SheetCell& cell) const {
        return CellText(context_, LookOf(block, cell).font).Wrap(cell.text, CellText::Unlimited).width;
    }

    void PlaceColumns() {
        // Blocks of the same plan and group are measured together, which lines up their columns
        // even across pages.
        std::map<Group, SheetWidths> widths;
        for (const SheetBlock& block : sheet_.blocks) {
            SheetWidths& widest = widths[{block.plan, block.group}];
            // The number is not among the cells of the rows, so digits stand in for it. Blank
            // children count upwards from the block's number: starting below 90, they have at
            // least ten numbers before a third digit is needed.
            widest[SlotNumber] =
                std::max(widest[SlotNumber],
                         NaturalWidth(block, {SlotNumber, block.child_number < 90 ? u"00" : u"000"}));
            for (const SheetRow& row : block.rows)
                for (const SheetCell& cell : row.cells)
                    if (cell.slot != SlotFull && cell.slot != SlotWide)
                        widest[cell.slot] = std::max(widest[cell.slot], NaturalWidth(block, cell));
        }
        for (const auto& [group, widest] : widths) {
            const bool fits =
                (columns_[group] = Fgs_PlaceColumns(sheet_, group.first, widest, look_.page)).fits;
            (group.first == SheetPlan::Sections ? result_.sections_cramped : result_.family_page_cramped) |=
                !fits;
        }
    }

    const SheetColumns& ColumnsOf(const SheetBlock& block) const {
        return columns_.at({block.plan, block.group});
    }

    // The cell's lines go into the strips from `first` on, which are added as needed.
    void AddCell(std::vector<Strip>& strips, std::size_t first, const SheetBlock& block,
                 const SheetCell& cell) const {
        // `first` may be at most the number of strips there are, because a strip is added only
        // when the next index is exactly the end.
        const SheetColumns::Column column = ColumnsOf(block).slots[cell.slot];
        const TextItem look = LookOf(block, cell);
        CellText text(context_, look.font);
        const CellLines& lines = text.Wrap(cell.text, column.width);
        // A cell without text still takes one line, which keeps the rows of a blank form at their
        // height.
        for (std::size_t i = 0; i < std::max<std::size_t>(lines.lines.size(), 1); ++i) {
            // A child's sex below a single row stays with its name.
            if (first + i == strips.size()) strips.push_back({.goes_on = cell.slot == SlotNumber});
            strips[first + i].height = std::max(strips[first + i].height, lines.line_height);
            // Further lines of a cell belong to its row. Text across the page is the exception: it
            // may be parted after any line.
            strips[first + i].goes_on |= i > 0 && cell.slot != SlotFull;
            if (i >= lines.lines.size() || lines.lines[i].text.empty()) continue;
            // The top is 0 here; Pour moves a copy to its place on the page.
            SheetPage::Text line{{column.x, 0, column.x + column.width, lines.line_height},
                                 Text_LineOf(cell.text, lines.lines[i].text),
                                 look};
            // Notes, as in reports.
            if (cell.slot == SlotFull && Text_RunsFromRight(line.text))
                line.look.alignment = TextAlignment::Right;
            strips[first + i].texts.push_back(std::move(line));
        }
    }

    Size PictureSize(const SheetBlock& block) const {
        return block.plan == SheetPlan::FullWidth
                   ? Size{look_.page.cx, std::min(kFamilyPictureHeight, look_.page.cy / 2)}
                   : Size{SheetPictureSize, SheetPictureSize};
    }

    // A block's picture begins below its last rule but the closing one.
    static std::size_t PictureStrip(const std::vector<Strip>& strips) {
        // Called with the closing strip in place, both while the strips are made and when they are
        // poured. No rule is added in between, so both calls answer the same index.
        std::size_t first = 0;
        for (std::size_t i = 0; i + 1 < strips.size(); ++i)
            if (strips[i].rule) first = i + 1;
        return first;
    }

    Strips StripsOf(const SheetBlock& block, int child_number) const {
        Strips strips;
        std::vector<Strip>& all = strips.all;
        for (const SheetRow& row : block.rows) {
            const std::size_t first = all.size();
            if (row.rule) all.push_back({RuleHeight(row.rule), row.rule});
            for (const SheetCell& cell : row.cells) AddCell(all, first, block, cell);
        }
        if (!child_number && !block.picture) return strips;

        // Both lie beside the rows, and may need more room than those.
        const std::size_t beside = PictureStrip(all);
        // The closing strip is set aside so that number, sex and padding come above it. A block
        // with a child's number or a picture must therefore have at least one row.
        const Strip closing = all.back();
        all.pop_back();
        if (child_number)
            AddCell(all, beside, block,
                    {SlotNumber, Text_Format(u"%d", {child_number}), TextAlignment::Centered});
        // The sex goes about halfway down, but below the number. With a rule and four lines,
        // beside is 1 and the sex joins strip 3; with a rule and one line, it gets a new strip 2.
        if (!block.sex.empty())
            AddCell(all, std::max(beside + 1, (beside + all.size()) / 2), block,
                    {SlotNumber, block.sex, TextAlignment::Centered});
        if (block.picture) {
            // A rule of 168 and three lines of 300 make 1068. A picture of 2400 below the rule
            // ends at 2568, so a strip of 1500 is added and the first five strips are kept
            // unbroken.
            const int bottom = strips.Height(beside) + PictureSize(block).cy;
            if (const int lacking = bottom - strips.Height(all.size()); lacking > 0) all.push_back({lacking});
            while (strips.Height(strips.unbroken) < bottom) ++strips.unbroken;
        }
        all.push_back(closing);
        return strips;
    }

    // ---- filling pages ----

    SheetPage& page() { return result_.pages.back(); }
    bool IsPageEmpty() const { return y_ == top_; }
    bool Fits(int height, int bottom) const { return y_ + height <= bottom; }

    void NewPage() {
        // A page that has only its title is used as it is. Asking twice, or for a block too high
        // for any page, leaves no blank page behind.
        if (!result_.pages.empty() && IsPageEmpty()) return;
        result_.pages.emplace_back();
        top_ = 0;
        CellText text(context_, look_.title.font);
        // The date is measured first, as the title gets the width that it leaves.
        const int date_width = text.Wrap(look_.date, look_.page.cx / 2, 1).width;
        const auto add = [&](std::u16string_view words, int left, int right, int most_lines) {
            int y = 0;
            const CellLines& lines = text.Wrap(words, right - left, most_lines);
            for (const CellLines::Line& line : lines.lines) {
                page().texts.push_back({{left, y, right, y + lines.line_height},
                                        Text_LineOf(words, line.text),
                                        {{}, look_.title.font, look_.title.color}});
                // The body begins below the lower of title and date, whichever was added last.
                top_ = std::max(top_, (y += lines.line_height) + kBelowTitle);
            }
        };
        add(look_.title.text, 0, look_.page.cx - date_width - (date_width ? 600 : 0), 3);
        add(look_.date, look_.page.cx - date_width, look_.page.cx, 1);
        y_ = top_;
        last_rule_ = 0;
    }

    // Rules that meet may be one, the thicker. Answers the y of its middle.
    int AddRule(int width, bool joined = true) {
        // Forgetting the last rule keeps it on the page, and the new one is drawn below it.
        if (!joined) last_rule_ = 0;
        if (last_rule_) {
            // Erased by index, not from the end, because a line down may have been added after the
            // rule. The height is taken back too: a thick rule that replaces a thin one moves y_
            // by only 48.
            page().lines.erase(page().lines.begin() + static_cast<std::ptrdiff_t>(last_rule_line_));
            y_ -= RuleHeight(last_rule_);
        }
        last_rule_ = std::max(width, last_rule_);
        last_rule_line_ = page().lines.size();
        const int middle = y_ + RuleHeight(last_rule_) / 2;
        page().lines.push_back(
            {{last_rule_ / 2, middle}, {look_.page.cx - last_rule_ / 2, middle}, last_rule_});
        y_ += RuleHeight(last_rule_);
        return middle;
    }

    // Strip by strip, onto as many pages as it takes.
    void Pour(const SheetBlock& block, const Strips& strips) {
        const bool ruled = strips.all.front().rule != 0;
        int divider_top = y_;
        // Runs once for each page the block touches: the line down is drawn for that page's part,
        // and the people are listed on every one of them.
        const auto close = [&](int bottom) {
            if (const int x = ColumnsOf(block).divider; block.divided)
                page().lines.push_back({{x, divider_top}, {x, bottom}, SheetThinRule});
            page().people.insert(page().people.end(), block.people.begin(), block.people.end());
        };
        int bottom = y_, on_this_page = 0;
        for (std::size_t i = 0; i < strips.all.size(); ++i) {
            const Strip& strip = strips.all[i];
            if (strip.rule) {
                // Rules within a block merge with one directly above them. The first one does so
                // only if the block is joined or follows a heading.
                bottom = AddRule(strip.rule, i > 0 || block.joined || below_heading_);
                if (i == 0) divider_top = bottom;
                // A rule never moves to the next page by itself; the room for it was kept when the
                // line above was placed.
                continue;
            }
            // Each page takes at least one line, and keeps room for a rule below its last.
            const int height = strip.goes_on ? strip.height : strips.Height(strips.EndOfRow(i), i);
            if (on_this_page && i >= strips.unbroken &&
                !Fits(height + RuleHeight(SheetThickRule), look_.page.cy)) {
                // A ruled block is closed with a thin rule at the break and opened with another on
                // the new page, where its line down starts again.
                close(ruled ? AddRule(SheetThinRule) : y_);
                NewPage();
                divider_top = ruled ? AddRule(SheetThinRule) : y_;
            }
            if (const Size size = PictureSize(block); block.picture && i == PictureStrip(strips.all))
                page().pictures.push_back(
                    {{look_.page.cx - size.cx, y_, look_.page.cx, y_ + size.cy}, *block.picture});
            for (SheetPage::Text text : strip.texts) {
                text.place = text.place.moved(0, y_);
                page().texts.push_back(std::move(text));
            }
            y_ += strip.height;
            // Text now separates the last rule from the next, so they must not merge.
            last_rule_ = 0;
            ++on_this_page;
        }
        close(bottom);
        below_heading_ = block.flow == SheetBlock::Heading;
    }

    // What must fit on the page where the block begins.
    int LeastHeight(const SheetBlock& block, const Strips& strips) const {
        if (block.flow != SheetBlock::Running)
            return strips.Height(strips.all.size()) + (SheetThickRule - SheetThinRule);
        // A rule, and a name or a fact; notes have a heading above their first line.
        const std::size_t last = block.plan == SheetPlan::FullWidth ? 2 : 1;
        // A rule of 168 and a name of two lines of 300 need 984 with the rule to close them. In a
        // block shorter than this the sum simply ends with its strips.
        return strips.Height(std::max(strips.unbroken, strips.EndOfRow(last))) + RuleHeight(SheetThickRule);
    }

    void AddBlankChildren(const SheetBlock& block, const SheetBlock* next) {
        int bottom = look_.page.cy;
        // Keeps the foot of the page free for the block that belongs there, with some distance
        // above it.
        if (next && next->flow == SheetBlock::AtFoot)
            bottom -= StripsOf(*next, 0).Height(SIZE_MAX) + kAbovePreparer;
        for (int number = block.child_number;; ++number) {
            const Strips strips = StripsOf(block, number);
            // Its first rule is the last one of the row above.
            const int height =
                strips.Height(SIZE_MAX) + SheetThickRule - (last_rule_ ? RuleHeight(SheetThinRule) : 0);
            // The first blank child is placed in any case, on a new page if necessary; the later
            // ones end the loop when the page is full.
            if (number > block.child_number && !Fits(height, bottom)) return;
            if (!Fits(height, bottom)) NewPage();
            Pour(block, strips);
        }
    }

    void Add(const SheetBlock& block, const SheetBlock* next) {
        if (block.flow == SheetBlock::BlankChild) return AddBlankChildren(block, next);
        const Strips strips = StripsOf(block, block.child_number);
        if (block.flow == SheetBlock::AtFoot) {
            const int height = strips.Height(SIZE_MAX) + RuleHeight(SheetThickRule);
            if (!Fits(height, look_.page.cy)) NewPage();
            // Moves down to the foot but never up, so what is already on the page is not covered.
            // With a height of 1216 on a page of 15000, the block begins at 13784.
            y_ = std::max(y_, look_.page.cy - height);
            return Pour(block, strips);
        }
        int least = LeastHeight(block, strips);
        // The heading asks for room for the start of the next block as well.
        if (block.flow == SheetBlock::Heading && next)
            least += LeastHeight(*next, StripsOf(*next, next->child_number));
        // Directly below a heading there is no break: the heading has already checked the room for
        // both, and a break here would leave it alone on its page.
        if (!Fits(least, look_.page.cy) && !below_heading_) NewPage();
        Pour(block, strips);
    }

    const RenderContext& context_;
    const Sheet& sheet_;
    const SheetLook& look_;
    std::map<Group, SheetColumns> columns_;
    SheetPages result_;
    int top_ = 0, y_ = 0;  // on the last page: below its title, and below what it holds
    int last_rule_ = 0;    // its width, while a rule is the last thing on the page
    // The place of that rule among the page's lines, valid only while last_rule_ is not 0.
    std::size_t last_rule_line_ = 0;
    bool below_heading_ = false;
};

}  // namespace

SheetPages Fgs_Paginate(const RenderContext& context, const Sheet& sheet, const SheetLook& look) {
    return Paginator(context, sheet, look).Run();
}

// Texts outside the visible part are skipped, while lines and pictures are drawn regardless of it.
// Pictures come last and so lie above both.
void Fgs_DrawPage(const RenderContext& context, const SheetPage& page, const Rect& visible,
                  ColorRef line_color) {
    for (const SheetPage::Line& line : page.lines)
        Conn_DrawPolyline(context, {line.width, PS_SOLID, line_color}, {line.from, line.to});
    for (const SheetPage::Text& text : page.texts) {
        TextItem item = text.look;
        item.text = text.text;
        if (Box_RectsIntersect(text.place, visible)) CellText_Draw(context, item, text.place);
    }
    for (const auto& [place, picture] : page.pictures) {
        const Size size{place.width(), place.height()};
        // The box has the size of the picture's place, and its text area sets the limits for the
        // picture.
        BoxShape shape = BoxShape_Sized({}, size);
        TextBlock block;
        TextBlock_AddPicture(shape, block, picture, {shape.text_width, shape.text_height}, false, 0);
        TextBlock_Draw(context, block, shape, {place.left, place.top});
    }
}
