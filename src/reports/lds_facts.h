#pragma once
// The facts that the lists and forms of the LDS church ask for. They are found by their labels: each is the
// code of its date, or 0 in a file without such a label.

#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "texts/model.h"
#include "texts/reports.h"

struct LdsFacts {
    explicit LdsFacts(const FamilyFile& file)
        : baptism(Field_IndFactByLabel(file, String_Load(Text::FactLdsBaptism), FactDate)),
          plain_baptism(Field_IndFactByLabel(file, String_Load(Text::BaptismLabel), FactDate)),
          burial(Field_IndFactByLabel(file, String_Load(Text::FactBurial), FactDate)),
          christening(Field_IndFactByLabel(file, String_Load(Text::FactChristening), FactDate)),
          endowment(Field_IndFactByLabel(file, String_Load(Text::FactLdsEndowment), FactDate)),
          sealing_to_parents(Field_IndFactByLabel(file, String_Load(Text::FactSealingToParents), FactDate)),
          sealing_to_spouse(Field_MrgFactByLabel(file, String_Load(Text::FactSealingToSpouse), FactDate)) {}

    FIELDCODE baptism, plain_baptism, burial, christening, endowment, sealing_to_parents, sealing_to_spouse;
};
