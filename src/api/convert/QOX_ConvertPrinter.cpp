/*
 * Printer calls of the C interface, forwarded to functions in PDF. The forwarded work runs inside
 * Guard, so a failure comes back as the returned QOX_Exception and leaves the result unwritten.
 * There is no handle to pass: the printer name and mode are kept behind the PDF functions, not by
 * the caller.
 */
#include "lumosa/QOX_ConvertPrinter.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "convert/files/FileKinds.h"
#include "convert/programs/Printers.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_ConvertRequiresPrinter(QOX_UString path, bool* result) {
  return Guard([&] { *result = PDF::RequiresPrinter(Text(path)); });
}
QOX_Exception QOX_ConvertPrinterIsInstalled(QOX_UString name, bool* result) {
  return Guard([&] { *result = PDF::HasPrinter(Text(name)); });
}
QOX_Exception QOX_ConvertPrinterInstall(QOX_UString name) {
  return Guard([&] { PDF::InstallPrinter(Text(name)); });
}
QOX_Exception QOX_ConvertPrinterUninstall(void) { return nullptr; }
QOX_Exception QOX_ConvertPrinterSetPrinterName(QOX_UString name) {
  return Guard([&] { PDF::SetPrinterName(Text(name)); });
}
QOX_Exception QOX_ConvertPrinterGetPrinterName(QOX_UString* result) {
  return Guard([&] { *result = NewHandle(PDF::GetPrinterName()); });
}
QOX_Exception QOX_ConvertPrinterSetMode(uint32_t mode) {
  // GetPrinterMode returns a reference, so assigning to the call stores the mode.
  return Guard([&] { PDF::GetPrinterMode() = static_cast<PDF::PrinterMode>(mode); });
}
QOX_Exception QOX_ConvertPrinterGetMode(uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(PDF::GetPrinterMode().load()); });
}
