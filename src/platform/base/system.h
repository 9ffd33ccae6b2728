#pragma once
// The edition, the machine and the log.

#include <string_view>

int Vkw_Edition();  // 1 CD, 2 and 3 viewers, 4 archive, 11 Vinesleuth, 4097 batch processor, else the main
                    // one
int Vkw_VersionMap(std::string_view name);  // the code of an edition's name in the settings
void Vkw_RegisterVersion(int number);       // once, at start-up

long SysInfo_MemoryKb();
long SysInfo_FreeAddressSpaceKb();

void Log(std::string_view line);  // to vinekeep.log in Config_Folder; with VINEKEEP_LOG set to standard error
// Records nothing outside a test's sink.
void Telemetry(std::string_view category, std::string_view name, std::string_view value = {});
void Telemetry_SetSink(void (*sink)(std::string_view, std::string_view, std::string_view));
