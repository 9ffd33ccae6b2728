// Address and phone. Who has none of his own is told whose address serves.

#include <algorithm>

#include "editors/more_about/field_page.h"
#include "editors/more_about/field_pages.h"
#include "model/fields/field_text.h"
#include "model/kin/household.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "texts/editors.h"
#include "texts/help.h"

namespace {

// The phone row names no completion words, so AttachWords passes it over, and no row has a mark
// for sources.
constexpr PageField kFields[] = {
    {1085, IND_STREET_1, 80, Tip::Address, IND_STREET_1},
    {1086, IND_STREET_2, 80, Tip::Address, IND_STREET_2},
    {1087, IND_CITY, 80, Tip::Address, IND_CITY},
    {1088, IND_STATE, 80, Tip::Address, IND_STATE},
    {1089, IND_ZIP, 10, Tip::Address, IND_ZIP},
    {1090, IND_COUNTRY, 80, Tip::Address, IND_COUNTRY},
    {1091, IND_PHONE, 80, Tip::Phone},
};
// Neither control is in the table, so they are never stored as fields; ShowNote alone fills them.
constexpr int NoteCaption = 1092, Note = 1093;

std::u16string DescribeAddress(const FamilyFile& file, RecordNo holder) {
    std::u16string lines;
    // The separator goes before each line, the first too, which also parts the lines from the
    // sentence in front.
    const auto add = [&](const std::u16string& line) {
        if (!line.empty()) lines += String_Load(Text::BetweenLines) + line;
    };
    for (const FIELDCODE code :
         std::initializer_list<FIELDCODE>{IND_STREET_1, IND_STREET_2, DBPrefsGetCityZipField(), IND_COUNTRY})
        add(Rec_AddressText(file, holder, code));
    const std::u16string phone = Rec_GetFieldText(file, IndRef(holder), IND_PHONE);
    // Chosen before the phone is added, while `lines` still holds the address alone. With a phone
    // but no address it is PhoneServes; after add(phone) it would wrongly come out as BothServe.
    const int what = phone.empty()   ? Text::AddressServes
                     : lines.empty() ? Text::PhoneServes
                                     : Text::BothServe;
    add(phone);
    return String_Load(what) + lines + String_Load(Text::BeforeName) + Rec_IndName(file, holder, NameFull) +
           String_Load(Text::AfterName);
}

class Address : public FieldPage {
  public:
    explicit Address(MoreAbout& view) : FieldPage(view, "VKWDlgVWMAAddress", kFields) {}

  private:
    void SetUp() override {
        FieldPage::SetUp();
        SetTip(Note, Tip::AddressNote);
    }

    // The base class comes first, because ShowNote looks at what the controls hold, not at the
    // records.
    void Load() override {
        FieldPage::Load();
        ShowNote();
    }

    // The note goes with the first character typed and is back when the fields are emptied, before
    // anything is stored.
    void OnTyping(int) override { ShowNote(); }

    void ShowNote() const {
        // A phone of one's own is no address: who has nothing else can still be shown another's.
        const bool has_own = std::ranges::any_of(kFields, [this](const PageField& field) {
            return field.code != IND_PHONE && !Window_GetText(Item(field.id)).empty();
        });
        // 0 leaves `borrowed` false, and so does a holder who is the person himself; both controls
        // are then emptied.
        const RecordNo holder = has_own || !HasRecord() ? 0 : Rec_AddressHolder(File(), Person());
        const bool borrowed = holder && holder != Person();
        SetField(NoteCaption, borrowed ? String_Load(Text::NoteCaption) : std::u16string());
        SetField(Note, borrowed ? DescribeAddress(File(), holder) : std::u16string());
    }
};

}  // namespace

std::unique_ptr<AboutPage> AddressPage_Make(MoreAbout& view) { return std::make_unique<Address>(view); }
