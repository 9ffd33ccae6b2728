/*
 * Asks for a picture's title and description with the consent text in the same dialog, so that OK
 * both confirms the words and agrees to the sending. The caller's PictureUpload is written only on
 * OK.
 */
#include "online/upload/picture_title_dialog.h"

#include "online/upload/consent.h"
#include "platform/ui/controls/controls.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

class TitleDialog : public DialogObject {
  public:
    explicit TitleDialog(PictureUpload& upload) : upload_(upload) {}

  private:
    static constexpr int TitleField = 1000, DescriptionField = 1001;

    void Fill(int id, const std::u16string& text, int most) {
        Edit_SetLimit(Item(id), most);
        // Cuts what came in longer, too: a title of 60 units opens with its first 50.
        SetText(id, text.substr(0, most));
    }

    void OnOpen() override {
        Fill(TitleField, upload_.title, 50);
        Fill(DescriptionField, upload_.description, 256);
        SetText(ConsentControl, Consent_Text(Sent::Picture, false));
    }

    void OnClick(int id) override {
        if (id == IDOK) upload_ = {Text(TitleField), Text(DescriptionField)};
        End(id);
    }

    PictureUpload& upload_;
};

}  // namespace

bool UpPicDlg_Run(Window owner, PictureUpload& upload) {
    return TitleDialog(upload).Run("VKWUPPICDLG", owner) == IDOK;
}
