#pragma once
// An individual's pages of single fields.

#include <memory>

#include "editors/more_about/about_page.h"

std::unique_ptr<AboutPage> AddressPage_Make(MoreAbout& view);
std::unique_ptr<AboutPage> MedicalPage_Make(MoreAbout& view);
std::unique_ptr<AboutPage> LineagePage_Make(MoreAbout& view);
