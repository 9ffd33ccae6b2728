#pragma once
// The edition, the machine and the log.

#include <string_view>

// Any other number is the main edition.
enum Edition : int {
    EditionDisc = 1,
    EditionViewer = 2,
    EditionSmallViewer = 3,  // with a short menu
    EditionArchive = 4,      // nothing may be copied out of its disc
    EditionSleuth = 11,      // Vinesleuth
    EditionBatch = 4097,     // the batch processor
};
int Vkw_Edition();
int Vkw_VersionMap(std::string_view name);  // the code of an edition's name in the settings
void Vkw_RegisterVersion(int number);       // once, at start-up

long SysInfo_MemoryKb();
long SysInfo_FreeMemoryKb();  // what programs can get without others losing theirs; 0 when it isn't known
long SysInfo_FreeAddressSpaceKb();

void Log(std::string_view line);  // to vinekeep.log in Config_Folder; with VINEKEEP_LOG set to standard error
// What the user does. Nothing records it.
inline void Telemetry(std::string_view /*category*/, std::string_view /*name*/,
                      std::string_view /*value*/ = {}) {}
