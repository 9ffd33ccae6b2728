#pragma once

// Enters the program's own controls, the Fastfields and their command. Harmless when repeated.
void Viewkit_Startup();
