#pragma once
// What push buttons, check boxes and radio buttons share: their marks, groups and messages.

#include <QAbstractButton>
#include <QButtonGroup>

#include "platform/ui/internal/controls.h"

class ButtonState : public ControlState {
  public:
    explicit ButtonState(WindowRecord& record) : record_(record) {}

    unsigned kind() const { return record_.style & 0x0F; }  // BS_...
    bool isCheck() const {
        return kind() == BS_CHECKBOX || kind() == BS_AUTOCHECKBOX || kind() == BS_3STATE ||
               kind() == BS_AUTO3STATE;
    }
    bool isRadio() const { return kind() == BS_RADIOBUTTON || kind() == BS_AUTORADIOBUTTON; }
    bool isGroup() const { return kind() == BS_GROUPBOX; }

    LResult Handle(unsigned message, WParam wParam, LParam lParam);
    void Clicked();

    Window focus_before = nullptr;  // who had it when the mouse went down

  private:
    QAbstractButton* widget() const { return static_cast<QAbstractButton*>(record_.widget.data()); }
    int Check() const;
    void SetCheck(int state);
    void CheckOnlyThis();
    void SetStyle(unsigned style);

    WindowRecord& record_;
};

// One of Qt's buttons that leaves the change of its mark and the focus to us.
template <typename Base>
class ButtonWidget : public Base {
  public:
    ButtonWidget(WindowRecord& record, QWidget* parent) : Base(parent), record_(record) {
        // Qt calls those radio buttons that exclude each other, and the rest check boxes. In a group of its
        // own the button excludes nobody.
        if (!this->autoExclusive()) return;
        auto* group = new QButtonGroup(this);
        group->setExclusive(false);
        group->addButton(this);
    }

  protected:
    void nextCheckState() override {}
    bool focusNextPrevChild(bool) override { return false; }
    void paintEvent(QPaintEvent* event) override {
        if (this->isCheckable()) Control_TakeColors(record_.handle, *this, WM_CTLCOLORBTN);
        Base::paintEvent(event);
    }

    WindowRecord& record_;
};

LResult Button_WndProc(Window window, unsigned message, WParam wParam, LParam lParam);
// Gives the button its text and the state that serves it.
void Button_Attach(WindowRecord& record, QAbstractButton* button);
