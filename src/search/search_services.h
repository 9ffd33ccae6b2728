#pragma once
// What finding needs of the folders above it. Each fills in its own at start-up.

#include <cstdint>
#include <string>

#include "viewkit/view/view_services.h"

enum class OnlineCheck { GiveUp, UseDiscs, GoOn };

struct SearchServices {
    // ---- the report of the search for names in archives, when its people are chosen ----
    Service<bool(const ViewState&)> is_report_ready;
    Service<std::u16string(const ViewState&, std::uint32_t people, bool online)> estimate_search_time;
    Service<bool(Window owner, std::uint32_t people)> confirm_large_search;  // of more than 500
    Service<OnlineCheck(Window owner)> check_online;

    // ---- books ----
    // Goes on with the check of spelling in their texts. False when the user closed it.
    Service<bool(AppState&)> check_book_spelling;
};

inline SearchServices& Search_Services() {
    static SearchServices services;
    return services;
}
