#pragma once
// What is printed into a PDF file, for tests that look into it.

#include <gtest/gtest.h>

#include <cstdio>
#include <functional>
#include <string>

#include "platform/base/files/files.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/printing/printer.h"
#include "support/paths.h"

inline Mapping InchesOn(Device device) {
    const int dots = DC_Capabilities(device, LOGPIXELSX);
    return {{0, 0}, {2400, 2400}, {0, 0}, {dots, dots}};
}

inline std::string TempFile(const std::string& name) { return File_TempDirPath() + name; }

inline std::string OutputOf(const std::string& command) {
    std::string output;
    FILE* const pipe = popen(command.c_str(), "r");
    for (char buffer[256]; pipe && std::fgets(buffer, sizeof buffer, pipe);) output += buffer;
    if (pipe) pclose(pipe);
    return output;
}

// Each text, line, shape and picture on its pages: what the step `paper` of the scripted user compares.
inline std::string ReadPages(const std::string& pdf) {
    return OutputOf("python3 \"" + SourceFolder() + "/tools/driver/paper.py\" " + pdf);
}

struct PdfPrinter {
    Device device;
    explicit PdfPrinter(PrinterMode mode = {}) : device(DC_Create({"", PdfPrinterName, "", false}, mode)) {}
    ~PdfPrinter() { DC_Delete(device); }
};

// -> the file's path.
inline std::string Printed(const std::function<void(Device)>& draw, const PrinterMode& mode = {}) {
    const std::string file = TempFile("printed.pdf");
    PdfPrinter printer(mode);
    EXPECT_EQ(DC_StartDoc(printer.device, u"Page", file), PrintDone);
    DC_StartPage(printer.device);
    DC_SetMapping(printer.device, InchesOn(printer.device));
    DC_SetBkMode(printer.device, TRANSPARENT);
    draw(printer.device);
    DC_EndPage(printer.device);
    EXPECT_EQ(DC_EndDoc(printer.device), PrintDone);
    return file;
}
