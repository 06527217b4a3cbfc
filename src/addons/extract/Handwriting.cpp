/*
 * Gets handwriting from a program as JSON text, and puts such text into a document. The two steps
 * are separate calls, so the caller holds the text in between.
 */
#include "addons/extract/Handwriting.h"

#include "addons/bridges/Modules.h"
#include "addons/extract/ExtractionInput.h"
#include "addons/extract/ObjectSearch.h"
#include "addons/ocr/OcrModule.h"
#include "base/core/Exception.h"

namespace qox::PDF {

bool CanReadHandwriting() { return !FindModule(Module::handwriting).empty(); }

std::string ReadHandwriting(const PDFDoc& doc, OptionsBase& options) {
  // Checked outside the try block, so a missing module is reported without the prefix below, and
  // before any error in the options.
  RequireModule(Module::handwriting);
  const PageSpanOption pages = ReadPageSpan(doc, options);
  const std::map<uint32_t, ExtractionZones> zones = ReadExtractionZones(options);
  try {
    // No options go along, as the "icr" entry of kKinds names none to pass on.
    return FindPageObjects(doc, {PageObjectKind::handwriting, pages.first, pages.last, &zones});
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error extracting handwritten text from PDF using the Handwriting ICR module Add-On. %s",
             error.GetMessage().c_str());
  }
}

void ApplyHandwriting(PDFDoc& doc, StringRef text) {
  try {
    ApplyOcrText(doc, text, OcrForm::json);
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error applying hidden text to the PDF using the Handwriting ICR module Add-On. %s",
             error.GetMessage().c_str());
  }
}

}  // namespace qox::PDF
