#pragma once
// A page of single fields of an individual, described by a table.

#include "editors/more_about/about_page.h"

struct PageField {
    int id;  // of a text field
    FIELDCODE code;
    int limit;            // characters
    int tip;              // a text of the help library
    FIELDCODE words = 0;  // that complete it
    int cites = 0;        // the mark that shows whether it has sources
};

class FieldPage : public AboutPage {
  public:
    void GoToField(FIELDCODE code, int occurrence) override;
    void AttachWords(const FamilyFile* file) override;
    void OnMenuCommand(int command) override;

  protected:
    FieldPage(MoreAbout& view, const char* template_name, std::span<const PageField> fields);

    void SetUp() override;
    void Load() override;
    bool StoreField(int id, bool ask) override;
    void OnFocus(int id) override;
    bool OnKey(int key) override;
    bool HasSource() const override;
    virtual std::u16string StoredText(FIELDCODE code) const;
    virtual int ControlOf(FIELDCODE code) const;  // where the user sees what was found there; 0: nowhere

    RecordNo Person() const { return Record().number; }

  private:
    const PageField* FieldOf(int id) const;

    std::span<const PageField> fields_;
};
