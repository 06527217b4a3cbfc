#include "addons/bridges/Modules.h"

#include "addons/run/AddOn.h"
#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

struct Program {
  const char *name, *folder;     // it may lie in one of its own
  const char* missing;           // callers know how this begins
  const char* old = nullptr;     // the same for one that should be newer
  const char* former = nullptr;  // a program that did a part of its work
};

constexpr char kNoDataExtraction[] = "\nFailed to find the Brisel SDK Data Extraction module.\n",
               kNoImaging[] = "\nFailed to find the Brisel SDK Advanced Imaging Module.\n",
               kOldDataExtraction[] = "The Brisel SDK Data Extraction module needs to be updated.\n";

constexpr Program kPrograms[] = {
    {"structured-output", "", "\nFailed to find the Brisel SDK StructuredOutput Module.\n",
     "\nThe Brisel SDK StructuredOutput Module needs to be updated.\n", "pdf-to-word"},
    {"reflowed-html", "", "\nFailed to find the Brisel SDK PDF2Html Module.\n"},
    {"advanced-imaging", "", kNoImaging},
    {"advanced-imaging-Dicom1", "", kNoImaging},
    {"advanced-imaging-Dicom2", "", kNoImaging},
    {"cad", "", "Failed to find Brisel SDK CAD Module. "},
    {"page-objects", "VADoveRezoreReravudid", kNoDataExtraction, kOldDataExtraction},
    {"page-objects", "HandwritingICR", "\nFailed to find the Brisel SDK Handwriting ICR module.\n"},
    {"tabular-data", "TabularData", kNoDataExtraction, kOldDataExtraction},
    {"print-to-pdf", "", "Failed to find the Brisel SDK PrintToPDF Module. "},
    {"barcodes", "Barcode", "Failed to find barcode module. "},
};

const Program& GetProgram(Module module) { return kPrograms[static_cast<size_t>(module)]; }

}  // namespace

std::string FindModule(Module module) {
  const Program& program = GetProgram(module);
  return FindAddOn(program.name, program.folder);
}

std::string DescribeMissing(Module module) {
  const Program& program = GetProgram(module);
  return std::string(program.missing) +
         "If you have already downloaded it, make sure to call Lumosa::AddResourceSearchPath() so that the SDK can "
         "find the module, and ensure it has execution rights. Otherwise, install its program beside the library: " +
         program.name;
}

std::string DescribeOld(Module module) { return GetProgram(module).old; }

std::string RequireModule(Module module) {
  std::string path = FindModule(module);
  if (!path.empty()) return path;
  const char* const former = GetProgram(module).former;
  const bool has_old_one = former && !FindAddOn(former).empty();
  const std::string reason = has_old_one ? DescribeOld(module) : DescribeMissing(module);
  QOX_FAIL("%s", reason.c_str());
}

}  // namespace qox::PDF
