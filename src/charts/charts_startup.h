#pragma once

// Enters the fans, the hourglass, the vertical tree and the All-in-One tree as kinds of views.
void Charts_Startup();
