#pragma once

// Gives the view base its titles, page bands and placed pictures (viewkit/view/view_services.h).
void Boxes_Startup();
