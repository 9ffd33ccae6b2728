#pragma once
// The Publishing Center: a picture whose words lead to the home page's wizards and to books.

#include "viewkit/view/view_registry.h"

ViewPage PubCenter_Create(int type, AppState& app);
