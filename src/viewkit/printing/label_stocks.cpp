/*
 * Reads the label stocks from a table, one line each, and finds them by code. The table is read at
 * the first call and then kept, so the references handed out stay valid. Its lengths stay in
 * thousandths of an inch; LabelStock_ToUnits converts a copy.
 */
#include "viewkit/printing/label_stocks.h"

#include <algorithm>
#include <sstream>

#include "platform/base/errors/error.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"

namespace {

constexpr int UsualCode = 470;

std::vector<LabelStock> ReadStocks() {
    std::vector<LabelStock> stocks;
    std::istringstream lines(Resource_ReadFile("data/label_stocks.tsv").value_or(""));
    for (std::string line, product; std::getline(lines, line);) {
        LabelStock s;
        std::istringstream cells(line);
        cells >> s.code >> product >> s.description >> s.page.cx >> s.page.cy >> s.label.cx >> s.label.cy >>
            s.across >> s.down >> s.first.x >> s.first.y >> s.pitch.cx >> s.pitch.cy >> s.insets.left >>
            s.insets.top >> s.corner.cx;
        if (!cells) continue;  // a comment, or no measures
        // Reading by words can't yield an empty cell, so the table writes a dash for it.
        if (product != "-") s.product = ToUtf16(product);
        s.insets.right = s.insets.left;
        s.insets.bottom = s.insets.top;
        s.corner.cy = s.corner.cx;
        stocks.push_back(std::move(s));
    }
    return stocks;
}

}  // namespace

const std::vector<LabelStock>& LabelStock_All() {
    static const std::vector<LabelStock> stocks = ReadStocks();
    return stocks;
}

const LabelStock& LabelStock_ByCode(int code) {
    const std::vector<LabelStock>& stocks = LabelStock_All();
    // The usual code is tried only when the wanted one isn't found.
    for (const int wanted : {code, UsualCode})
        if (const auto stock = std::ranges::find(stocks, wanted, &LabelStock::code); stock != stocks.end())
            return *stock;
    Error(ErrorNoResources);
}

LabelStock LabelStock_ToUnits(LabelStock s) {
    // Multiplying first keeps the fraction: 500 becomes 500 * 2400 / 1000 = 1200, while 500 / 1000
    // would already be 0.
    for (int* length :
         {&s.page.cx, &s.page.cy, &s.label.cx, &s.label.cy, &s.first.x, &s.first.y, &s.pitch.cx, &s.pitch.cy,
          &s.insets.left, &s.insets.top, &s.insets.right, &s.insets.bottom, &s.corner.cx, &s.corner.cy})
        *length = *length * ViewInch / 1000;
    return s;
}
