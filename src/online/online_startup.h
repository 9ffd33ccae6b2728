#pragma once

// Lets charts, reports, books and pictures be published, and enters the Publishing Center and the reminder to
// contribute.
void Online_Startup();
