/*
 * Hands PDF files to the module that writes office files and HTML. An open document is first saved
 * to a work folder; a file of another kind is converted to a document and takes the same way. Only
 * a PDF given by its path goes straight to the writer, after CheckPdf has tried its password and
 * page range.
 */
#include "convert/output/OfficeOutput.h"

#include "addons/bridges/BridgeOptions.h"
#include "addons/bridges/Modules.h"
#include "addons/run/SavedCopy.h"
#include "base/core/Exception.h"
#include "convert/files/FileKinds.h"
#include "convert/flow/InputFile.h"

namespace qox::PDF {
namespace {

const char* GetName(OfficeTarget target) {
  // In the order of OfficeTarget, whose value is the index: a new target needs its name at the
  // same place.
  constexpr const char* kNames[] = {"Word", "Excel", "PowerPoint", "HTML"};
  return kNames[static_cast<size_t>(target)];
}

void Check(const UString& pdf, OfficeTarget target, const SDF::Obj* options) {
  PDFDoc doc = PDFDoc::CreateFromMappedFile(pdf);
  QOX_REQUIRE_AS(
      "false", doc.InitStdSecurityHandler(StringRef(FindPhrase(options, "PASSWORD").value_or(""))),
      "Unable to convert PDF file to %s because it is secured with a password. You will need to open the file "
      "with its password and then call this convert method again using the PDFDoc object\n",
      GetName(target));
  const int count = static_cast<int>(doc.GetPageCount()), first = FindInteger(options, "PAGE_FROM").value_or(1);
  const int last = FindInteger(options, "PAGE_TO").value_or(-1);
  // A negative or too large last page means the end. Of 10 pages, 4 to 20 passes, while 4 to 3
  // fails, as does a document without pages.
  const bool is_range = first >= 1 && first <= (last < 0 || last > count ? count : last);
  QOX_REQUIRE(is_range, "Invalid page range was specified.");
}

}  // namespace

void ConvertToOffice(const PDFDoc& doc, const UString& to, OfficeTarget target, const SDF::Obj* options) {
  RequireModule(Module::structured_output);
  // Declared here so that it outlives the writer, which reads the copy.
  WorkFolder folder;
  WriteOfficeFile(UString(StringRef(SaveCopy(doc, folder))), to, target, options);
}

void ConvertToOffice(const UString& from, const UString& to, OfficeTarget target, const SDF::Obj* options) {
  RequireModule(Module::structured_output);
  if (FindExtension(from, nullptr) != ".pdf") {
    const PDFDoc doc;
    Convert::ToPdf(doc, from);
    return ConvertToOffice(doc, to, target, options);
  }
  CheckPdf(from, target, options);
  WriteOfficeFile(from, to, target, options);
}

void CheckPdf(const UString& pdf, OfficeTarget target, const SDF::Obj* options) {
  try {
    Check(pdf, target, options);
  } catch (const Common::Exception& error) {
    // The message of the first error is kept within the new one.
    QOX_FAIL("An error occurred while converting the file.\nDetailed error:\n\t%s", error.GetMessage().c_str());
  }
}

}  // namespace qox::PDF
