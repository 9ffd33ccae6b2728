/*
 * Remembers for a file what each warning last said about a style, so that View_IsNews can tell a
 * new or changed text from one already read.
 */
#include "viewkit/view/view_warnings.h"

#include <map>
#include <utility>

bool View_IsNews(const ViewState& view, int warning, bool applies, const std::u16string& details) {
    struct Read {
        std::map<std::pair<RecordNo, int>, std::u16string> details;  // of each warning about a style
    };
    auto& read = File_State<Read>(*view.owner->file).details;
    const std::pair key(view.style, warning);
    if (!applies) return read.erase(key), false;
    const auto [known, is_new] = read.try_emplace(key, details);
    // The new text is stored even as it is compared: after "3", another "3" is no news, but "4"
    // is.
    return is_new || std::exchange(known->second, details) != details;
}
