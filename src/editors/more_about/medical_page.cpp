// Height, weight, cause of death and medical information.

#include "editors/more_about/field_page.h"
#include "editors/more_about/field_pages.h"
#include "model/fields/field_text.h"
#include "platform/ui/controls/controls.h"
#include "storage/file/preferences.h"
#include "texts/help.h"

namespace {

constexpr PageField kFields[] = {
    {1118, IND_HEIGHT_DIV, 4, Tip::Height},
    {1119, IND_HEIGHT_MOD, 2, Tip::Height},
    {1120, IND_WEIGHT_DIV, 4, Tip::Weight},
    {1121, IND_WEIGHT_MOD, 2, Tip::Weight},
    {1122, IND_DEATH_CAUSE, 80, Tip::CauseOfDeath, IND_DEATH_CAUSE, 1123},
    {1124, IND_MEDICAL, 200, Tip::Illnesses, 0, 1125},
};
constexpr int Measures = 4;      // the first fields
constexpr int FirstUnit = 1112;  // their captions, in the same order
constexpr int MetricLimit = 6;   // a decimal number

bool IsMeasure(FIELDCODE code) { return code >= IND_HEIGHT_DIV && code <= IND_WEIGHT_MOD; }

class Medical : public FieldPage {
  public:
    explicit Medical(MoreAbout& view) : FieldPage(view, "VKWDlgVWMAMedical", kFields) {}

  private:
    // Metres and kilograms take one field each.
    void Load() override {
        FieldPage::Load();
        const bool metric = DBPrefsIsMetric(&File());
        for (int i = 0; i < Measures; ++i) {
            const PageField& field = kFields[i];
            SetField(FirstUnit + i, Field_GetCaption(&File(), field.code, Caption::Label));
            Edit_SetLimit(Item(field.id), metric ? MetricLimit : field.limit);
            for (const int id : {field.id, FirstUnit + i}) SetVisible(id, !metric || i % 2 == 0);
        }
    }

    // The page itself fills in the "0" of 5 ft 0 in. It makes way for what is typed there, also after a click.
    void OnFocus(int id) override {
        FieldPage::OnFocus(id);
        if (Window_GetText(Item(id)) == u"0") Window_PostMessage(Item(id), EM_SETSEL, 0, -1);
    }

    std::u16string StoredText(FIELDCODE code) const override {
        const bool unknown =
            IsMeasure(code) &&
            Ind_GetMeasure(File(), Person(), Field_IsHeight(code) ? IND_HEIGHT : IND_WEIGHT) == 0;
        return unknown ? std::u16string() : FieldPage::StoredText(code);
    }

    int ControlOf(FIELDCODE code) const override {
        switch (code) {
            case IND_HEIGHT: return FieldPage::ControlOf(IND_HEIGHT_DIV);
            case IND_WEIGHT: return FieldPage::ControlOf(IND_WEIGHT_DIV);
            case IND_DEATH_CAUSE_SOURCE: return FieldPage::ControlOf(IND_DEATH_CAUSE);
            case IND_MEDICAL_SOURCE: return FieldPage::ControlOf(IND_MEDICAL);
            default: return FieldPage::ControlOf(code);
        }
    }
};

}  // namespace

std::unique_ptr<AboutPage> MedicalPage_Make(MoreAbout& view) { return std::make_unique<Medical>(view); }
