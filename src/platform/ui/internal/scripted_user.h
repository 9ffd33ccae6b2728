#pragma once
// Tests put a scripted user in the place of the person who sits before the program (tools/driver). The
// program itself has none: then nothing here does anything.

#include <QRect>
#include <string_view>

#include "platform/ui/windows/window.h"

struct DrawState;

class ScriptedUser {
  public:
    virtual ~ScriptedUser() = default;
    virtual bool IsActive() const { return false; }  // he answers dialogs, though there may be no display
    virtual bool OnIdle() { return false; }          // nothing is left to do: false when he has no next step
    virtual void OnBusy() {}                         // a long job runs: he may press Stop

    // Texts that windows draw themselves, so that he can read and click them like any other, with their
    // colour and font unless these are the control's own. And pictures: `cell` of a strip of them, 0 for the
    // whole.
    virtual void OnTextDrawn(Window, const QRectF& /*place*/, std::u16string_view, const DrawState*) {}
    virtual void OnPictureDrawn(Window, const QRectF& /*place*/, std::string_view /*name*/, int /*cell*/) {}
    virtual void OnTextGone(Window, const QRect& /*area*/) {}
    virtual void OnTextMoved(Window, const QRect& /*area*/, int /*dx*/, int /*dy*/) {}
};

ScriptedUser& Ui_ScriptedUser();
void Ui_SetScriptedUser(ScriptedUser& user);
