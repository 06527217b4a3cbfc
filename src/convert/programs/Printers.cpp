/*
 * Asks CUPS for printers by name, and keeps one chosen name and one mode for the whole process.
 * The name is read and written under a lock, while the mode is an atomic that callers change
 * through the reference they get.
 */
#include "convert/programs/Printers.h"

#include <mutex>

#include "base/core/Exception.h"
#include "convert/programs/CupsCalls.h"

namespace qox::PDF {
namespace {

struct ChosenName {
  std::mutex lock;
  UString name;
};

ChosenName& GetChosen() {
  static ChosenName chosen;
  return chosen;
}

void Choose(const UString& name) {
  ChosenName& chosen = GetChosen();
  const std::scoped_lock lock(chosen.lock);
  chosen.name = name;
}

}  // namespace

bool HasPrinter(const UString& name) {
  if (name.Empty()) return false;
  // Must stand before the first call of the library and live until the last one.
  const CupsCalls guard;
  return CupsPrinter(cupsGetNamedDest(CUPS_HTTP_DEFAULT, name.ConvertToUtf8().c_str(), nullptr)) != nullptr;
}

std::atomic<PrinterMode>& GetPrinterMode() noexcept {
  static std::atomic<PrinterMode> mode = PrinterMode::automatic;
  return mode;
}

UString GetPrinterName() {
  ChosenName& chosen = GetChosen();
  const std::scoped_lock lock(chosen.lock);
  return chosen.name.Empty() ? UString(u"Kavello Lumosa") : chosen.name;
}

void SetPrinterName(const UString& name) {
  QOX_REQUIRE_AS("in_printerName.GetLength()", !name.Empty(), "in_printerName cannot be empty");
  QOX_REQUIRE_AS("Convert::Printer::IsInstalled(in_printerName)", HasPrinter(name), "Printer is not installed.");
  Choose(name);
}

void InstallPrinter(const UString& name) {
  // The name is stored first, as the next line doesn't return.
  Choose(name);
  QOX_FAIL("Failed to install printer.");
}

}  // namespace qox::PDF
