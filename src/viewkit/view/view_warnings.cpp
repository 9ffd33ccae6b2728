#include "viewkit/view/view_warnings.h"

#include <set>

bool View_IsNews(const ViewState& view, int warning, bool applies) {
    struct Read {
        std::set<std::pair<RecordNo, int>> warnings;  // of which style
    };
    auto& read = File_State<Read>(*view.owner->file).warnings;
    if (applies) return read.emplace(view.style, warning).second;
    read.erase({view.style, warning});
    return false;
}
