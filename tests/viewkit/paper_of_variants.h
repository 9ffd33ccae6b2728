#pragma once
// What is on a view's printed pages with one setting or another: see "Looks" in tools/README.md.

#include <map>
#include <sstream>

#include "platform/ui/drawing/printed_page.h"
#include "storage/styles/style.h"
#include "viewkit/printing/print_document.h"

using VariantSettings = std::vector<std::pair<StyleKey, std::uint32_t>>;
using ViewVariant = std::pair<std::string, VariantSettings>;

inline RecordNo VariantStyle(FamilyFile& file, RecordNo own, const VariantSettings& settings) {
    const RecordNo style = Style_CopyToFile(file, own, file);
    for (const auto& [key, value] : settings) Style_SetValue(file, style, key, value);
    return style;
}

// Shows the view with the settings of each variant in turn. Of those that change nothing only that is told.
inline std::string PaperOf(const std::vector<ViewVariant>& variants,
                           const std::function<ViewState&(const VariantSettings&)>& show) {
    const std::string pdf = File_TempFile("variants.pdf");
    std::optional<PrintDocument> document;
    std::vector<std::int64_t> sheets;  // of each variant
    for (const auto& [name, settings] : variants) {
        ViewState& view = show(settings);
        if (!document) document.emplace(Print_SettingsFromStyle(view), u"Variants", pdf);
        const std::int64_t before = document->sheets();
        document->Print(view);
        sheets.push_back(document->sheets() - before);
    }
    document->Finish();
    std::istringstream paper(ReadPages(pdf));
    File_Delete(pdf);

    std::string all, line;
    std::getline(paper, line);
    std::map<std::string, std::string> seen;  // the variant with those pages
    for (std::size_t n = 0; n < variants.size(); ++n) {
        std::string pages;
        for (std::int64_t sheet = 0; sheet < sheets[n]; ++sheet) {
            pages += "  page" + line.substr(line.find(':')) + "\n";  // without its number
            while (std::getline(paper, line) && !line.starts_with("page")) pages += "  " + line + "\n";
        }
        const auto [like, is_new] = seen.try_emplace(pages, variants[n].first);
        all += variants[n].first + (is_new ? ":\n" + pages : ": the same as " + like->second + "\n");
    }
    return all;
}
