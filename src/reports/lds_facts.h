#pragma once
// The facts that the lists and forms of the LDS church ask for. They are found by their labels: each is the
// code of its date, or 0 in a file without such a label.

#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"

struct LdsFacts {
    explicit LdsFacts(const FamilyFile& file)
        : baptism(Field_IndFactByLabel(file, String_Load(92515), FactDate)),
          plain_baptism(Field_IndFactByLabel(file, String_Load(92516), FactDate)),
          burial(Field_IndFactByLabel(file, String_Load(92523), FactDate)),
          christening(Field_IndFactByLabel(file, String_Load(92531), FactDate)),
          endowment(Field_IndFactByLabel(file, String_Load(92553), FactDate)),
          sealing_to_parents(Field_IndFactByLabel(file, String_Load(92661), FactDate)),
          sealing_to_spouse(Field_MrgFactByLabel(file, String_Load(92613), FactDate)) {}

    FIELDCODE baptism, plain_baptism, burial, christening, endowment, sealing_to_parents, sealing_to_spouse;
};
