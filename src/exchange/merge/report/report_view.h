#pragma once
// The report of a merge as a table that fills a window of a dialog.

#include <functional>

#include "exchange/merge/report/report_rows.h"
#include "tables/layout/report_layout.h"

class MergeView : public ViewState {
  public:
    // `on_select` is told the row that the user chose.
    MergeView(AppState& app, const MergeReport& report, int title,
              std::function<void(std::size_t row)> on_select);
    ~MergeView() override;

    void Create(Window pane);
    void FitToPane();
    void Print();
    bool OnKey(int key);  // false for those that don't scroll

  private:
    static LResult Procedure(Window window, unsigned message, WParam wParam, LParam lParam);
    void Build();
    void Select(Point pixel);

    RptLayout layout_{*this};
    const MergeReport& report_;
    const std::function<void(std::size_t)> on_select_;
    const Window status_bar_;  // taken from the workspace meanwhile: its panes are those of the view behind
};
