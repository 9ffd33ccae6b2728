#pragma once
// The choice between a numbered mailing and "Unsolicited", which two dialogs have.

#include <optional>
#include <string>

#include "platform/ui/dialogs/dialog.h"

struct RpxMailingControls {
    int numbered, unsolicited, number;  // two radio buttons and the field

    void Show(Window dialog, std::int32_t mailing) const;
    void OnClick(Window dialog, int id) const;
    void OnNotice(Window dialog, int id, int notification) const;
    std::optional<std::string> Typed(Window dialog) const;  // none: unsolicited
};
