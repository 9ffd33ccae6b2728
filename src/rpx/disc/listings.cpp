/*
 * Builds the text line that each of four lists holds for one tree. The tree list and the book list
 * share one row of fields from a local helper, so a column changed there changes both. All of the
 * lines print the tree's number or its CD, which a record read back from the tree info file
 * doesn't carry, so the caller must set those first.
 */
#include "rpx/disc/listings.h"

#include "rpx/base/work_folders.h"
#include "texts/labels.h"

namespace {

std::vector<std::string> TreeFields(const RpxTreeInfo& info) {
    using std::to_string;
    std::vector<std::string> fields = {to_string(info.tree),
                                       info.title,
                                       to_string(info.sequence),
                                       Rpx_MonthDayYear(info.date),
                                       to_string(info.individuals),
                                       to_string(info.with_data),
                                       to_string(info.with_notes),
                                       to_string(info.scrapbook_items),
                                       info.YearRange()};
    // Unknown years become empty fields, which keeps the later columns in place: a tree with two
    // known years gets three empty ones.
    for (std::size_t i = 0; i < RpxFirstYears; ++i)
        fields.push_back(i < info.first_years.size() ? to_string(info.first_years[i]) : "");
    fields.insert(fields.end(), {Rpx_JoinList(info.surnames), Rpx_LocalitiesText(info.localities),
                                 Rpx_LocalitiesText(info.foreign), ""});
    return fields;
}

}  // namespace

std::string RpxTreeList_FormatLine(const RpxTreeInfo& info) { return Rpx_FieldLine(TreeFields(info)); }

std::string RpxBookList_FormatLine(const RpxTreeInfo& info) {
    if (info.extra_books == 0) return {};
    std::vector<std::string> fields = TreeFields(info);
    fields.insert(fields.begin(), std::to_string(info.cd));
    fields.push_back(std::to_string(info.extra_books));
    return Rpx_FieldLine(std::move(fields));
}

std::string RpxTreeDb_FormatLine(const RpxTreeInfo& info) {
    // Only the last two digits of the CD are used and they aren't padded, so CD 105 gives "V5".
    return Rpx_QuotedLine({Rpx_Padded(info.sequence, 8), Rpx_DateText(), "V" + std::to_string(info.cd % 100),
                           "T" + Rpx_Padded(info.tree, 4)});
}

std::string RpxFileList_FormatLine(const RpxTreeInfo& info) {
    return RpxCd_ContainerName(info.cd, info.tree) + Label(Name::LineEnd);
}
