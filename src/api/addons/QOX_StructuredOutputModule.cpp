/*
 * Tells which add-on modules can be found. Each exported function names one module and passes it
 * to IsThere, which takes an empty answer from FindModule to mean that the module is absent.
 */
#include "lumosa/QOX_StructuredOutputModule.h"

#include "addons/bridges/Modules.h"
#include "api/frame/Frame.h"

using namespace qox;
using namespace qox::api;

namespace {

QOX_Exception IsThere(PDF::Module module, bool* result) {
  return Guard([&] { *result = !PDF::FindModule(module).empty(); });
}

}  // namespace

QOX_Exception QOX_StructuredOutputModuleIsModuleAvailable(bool* result) {
  return IsThere(PDF::Module::structured_output, result);
}
// Asks for the same module as the structured output call above, so the two answers agree.
QOX_Exception QOX_PDF2WordModuleIsModuleAvailable(bool* result) {
  return IsThere(PDF::Module::structured_output, result);
}
QOX_Exception QOX_PDF2HtmlReflowParagraphsModuleIsModuleAvailable(bool* result) {
  return IsThere(PDF::Module::reflowed_html, result);
}
QOX_Exception QOX_CADModuleIsModuleAvailable(bool* result) { return IsThere(PDF::Module::drawings, result); }
QOX_Exception QOX_AdvancedImagingModuleIsModuleAvailable(bool* result) { return IsThere(PDF::Module::imaging, result); }
