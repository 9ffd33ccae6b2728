#pragma once
// What the editors need of the folders above them. Each fills in its own at start-up; what nobody filled in
// does nothing, and the page shows no sign of it.

#include <vector>

#include "viewkit/app_state.h"
#include "viewkit/view/view_services.h"

enum class NameSearchLevel { None, Weak, Good, Best };
enum class SearchTopic { Person = 1, Marriage, Death, Burial };

// A child whose ties to the parents of this family the user has to settle.
struct UnsettledChild {
    RecordNo child = 0, marriage = 0;
};

struct EditorServices {
    // ---- merging ----
    // The merge dialog for two people, inside the running action. If they are merged, the first is deleted.
    Service<std::vector<UnsettledChild>(Window owner, AppState&, RecordNo first, RecordNo second)> merge_pair;

    // ---- the family group sheet ----
    // Print, Batch Print or Page Setup for the page on the screen (AppState::view_kind), which has stored
    // what was typed and made its person and family the current ones.
    Service<void(AppState&, int command)> print_page;

    // ---- the search for names in archives ----
    Service<NameSearchLevel(const FamilyFile&, RecordNo individual)> name_search_level;
    Service<void(FamilyFile&, RecordNo individual)> set_search_subject;  // whom its report is about
    Service<void(AppState&, Window owner, RecordNo individual, SearchTopic)> show_search_tips;

    // ---- the shared collection of trees ----
    // True: the user wants to contribute the file.
    Service<bool(Window owner, std::uint32_t people)> offer_contribution;
};

inline EditorServices& Editor_Services() {
    static EditorServices services;
    return services;
}
