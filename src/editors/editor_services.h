#pragma once
// What the editors need of the folders above them. Each fills in its own at start-up; what nobody filled in
// does nothing, and the page shows no sign of it.

#include "viewkit/app_state.h"
#include "viewkit/view/view_services.h"

enum class NameSearchLevel { None, Weak, Good, Best };
enum class SearchTopic { Person = 1, Marriage, Death, Burial };

struct EditorServices {
    // ---- the family group sheet ----
    // Print, Batch Print or Print Setup for the page on the screen (AppState::view_kind), which has stored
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
