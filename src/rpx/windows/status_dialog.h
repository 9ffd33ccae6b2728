#pragma once
// The window that shows a stage at work. The stage runs beside it, and lets it work whenever it shows
// something.

#include <map>

#include "rpx/base/operator.h"
#include "viewkit/dialogs/dialog_object.h"

class RpxStatusDialog : public DialogObject {
  public:
    explicit RpxStatusDialog(RpxStatusWindow which);
    ~RpxStatusDialog() override;

    void ShowField(int field, const std::vector<std::string>& texts);
    void DisableField(int field) { Enable({field}, false); }
    void ShowLine(const std::string& line, bool is_new);
    bool WantsStop();
    void AwaitOk();

  private:
    void OnOpen() override;
    void OnClick(int id) override;

    const RpxStatusWindow which_;
    std::map<int, std::u16string> formats_;  // the template's texts with "%s"
    bool stopped_ = false, is_done_ = false, is_read_ = false;
};
