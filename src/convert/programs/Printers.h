// The printers of this machine, and the settings by which programs once chose how files are printed into PDF. No
// printer does that here: of the settings, only the mode has an effect.
#pragma once

#include <atomic>

#include "base/text/UString.h"

namespace qox::PDF {

bool HasPrinter(const UString& name);  // one that CUPS knows

enum class PrinterMode : uint32_t {
  automatic,
  office_only,
  printer_only,  // no other program converts files
  built_in_first,
};
std::atomic<PrinterMode>& GetPrinterMode() noexcept;

UString GetPrinterName();
void SetPrinterName(const UString& name);               // an error unless the printer is there
[[noreturn]] void InstallPrinter(const UString& name);  // none can be installed; the name is kept

}  // namespace qox::PDF
