#pragma once
// A family file with the model at work on it.

#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "storage/family_test.h"

struct WithModel {  // before the file is made
    WithModel() { Model_Startup(); }
};
struct ModelTest : WithModel, FamilyTest {};
