#pragma once
// The user's home page: who is on it, and which charts and reports can be added. What the wizards do, without
// their dialogs.

#include <string>
#include <vector>

#include "storage/books/books.h"
#include "viewkit/app_state.h"

inline constexpr std::uint32_t HomePageMostPeople = 2000;

// Kept in the style of the Publishing Center.
struct HomePageOptions {
    bool everybody = true;
    std::vector<RecordNo> chosen;  // else these
    bool hide_living = true;
    bool open_page = false;  // in the browser, afterwards
};
HomePageOptions HomePage_LoadOptions(FamilyFile& file);
void HomePage_StoreOptions(FamilyFile& file, const HomePageOptions& options);  // unless it is read-only

std::uint32_t HomePage_Count(const FamilyFile& file, const HomePageOptions& options);
// False: nobody or too many, and the user has read so.
bool HomePage_CheckCount(Window owner, std::uint32_t people);
// True when the server has taken them.
bool HomePage_Send(Window owner, FamilyFile& file, const HomePageOptions& options);
void HomePage_OpenPage(Window owner);

// A saved view, or a kind of view with its own settings and the current person.
struct HomePageView {
    std::u16string name;  // a saved view's ends in "*"
    int kind = 0;
    BookItem item = {};
};
std::vector<HomePageView> HomePage_ListViews(const AppState& app);  // those that can be published
// Builds it unseen and sends it; the current person stays. True when the server has taken it.
bool HomePage_PublishView(Window owner, AppState& app, const HomePageView& view);
