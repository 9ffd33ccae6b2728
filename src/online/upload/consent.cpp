/*
 * Words the question before an upload and puts it to the user. Consent_Text fills the host and the
 * number of people into the text for what is sent, and Consent_Ask counts only IDOK as agreement.
 */
#include "online/upload/consent.h"

#include "online/service/service_settings.h"
#include "texts/online.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

class ConsentDialog : public DialogObject {
  public:
    explicit ConsentDialog(const std::u16string& text) : text_(text) {}

  private:
    void OnOpen() override { SetText(ConsentControl, text_); }
    void OnClick(int id) override { End(id); }

    // A reference, so the string must outlive the dialog; Consent_Ask waits in Run while it does.
    const std::u16string& text_;
};

}  // namespace

std::u16string Consent_Text(Sent what, bool living_hidden, std::uint32_t people) {
    const std::u16string text = Text_Format(String_Load(static_cast<std::uint32_t>(what)),
                                            {ToUtf16(Online_HostName()), static_cast<long long>(people)});
    // Nobody can tell whom a picture shows: its own words say so.
    if (what == Sent::Picture) return text;
    return text + u' ' + String_Load(living_hidden ? Text::LivingHidden : Text::LivingShown);
}

bool Consent_Ask(Window owner, int label, const std::u16string& text) {
    return ConsentDialog(text).Run(Label(label), owner) == IDOK;
}
