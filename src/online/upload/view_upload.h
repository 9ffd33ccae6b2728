#pragma once
// Charts, reports and chosen people for the user's home page. Each answers whether the server has taken it.

#include <string>

#include "viewkit/view/view_state.h"

// What the user agrees to before a view of that kind is sent.
std::u16string ViewUpload_ConsentText(const FamilyFile& file, int view_kind);
bool ViewUpload_Confirm(ViewState& view);

// The people that the chart shows, as a GEDCOM file.
bool ViewUpload_SendChart(ViewState& view, const std::u16string& title);
// The same with the people that the user chooses for the family group sheet, after he has agreed.
bool ViewUpload_SendChosenPeople(AppState& app);

// A chart or report that nobody sees, for as long as this lives.
class HiddenView {
  public:
    HiddenView(int kind, AppState& app);
    ~HiddenView();
    HiddenView(const HiddenView&) = delete;
    HiddenView& operator=(const HiddenView&) = delete;

    ViewState* get() const { return view_.get(); }  // none for a kind that nobody makes

  private:
    std::unique_ptr<ViewState> view_;
    Window window_ = nullptr;
};
