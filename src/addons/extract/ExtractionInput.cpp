/*
 * Opens and unlocks the documents that data are taken from, and works out the pages to look at.
 * OpenForExtraction includes the unlocking; for a document that is open already,
 * UnlockForExtraction is called alone.
 */
#include "addons/extract/ExtractionInput.h"

#include <filesystem>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/text/PageRange.h"
#include "base/values/FindOption.h"
#include "forms/fields/FormRefresh.h"

namespace qox::PDF {

PageSpanOption ReadPageSpan(const PDFDoc& doc, OptionsBase& options) {
  const auto count = static_cast<int32_t>(doc.GetPageCount());
  // Without "Pages" these values stand: a document of 12 pages gives 1 to 12. One without pages is
  // an error in any case.
  int32_t first = 1, last = count;
  const std::string text = FindOption<std::string>(options, "Pages").value_or("");
  QOX_REQUIRE_AS(
      "false", count > 0 && (text.empty() || ParsePageRange(count, text.c_str(), &first, &last)),
      "Unable to extract data because the specified input page range is invalid. Please specify a single page "
      "number or a from-till range of numbers, such as \"1-5\".\n");
  return {static_cast<uint32_t>(first), static_cast<uint32_t>(last)};
}

void UnlockForExtraction(PDFDoc& doc, OptionsBase& options) {
  QOX_REQUIRE_AS("false",
                 doc.InitStdSecurityHandler(StringRef(FindOption<std::string>(options, "PDFPassword").value_or(""))),
                 "Unable to extract data because the input PDF file is secured with a password. You will need to call "
                 "SetPDFPassword in the DataExtractionOptions.\n");
  // Comes after the unlocking, since the contents of an encrypted file can't be read before.
  RefreshNeedAppearances(doc);
}

PDFDoc OpenForExtraction(const UString& pdf, OptionsBase& options) {
  const std::string ending = std::filesystem::path(pdf.ConvertToUtf8()).extension();
  // The case of the ending doesn't matter: "A.PDF" passes. Other files are refused before they are
  // opened.
  QOX_REQUIRE_AS("ExtensionCmp(file_path_boost, \".pdf\")", ToLower(ending) == ".pdf",
                 "Input file's format is not supported for this operation: %s", ending.c_str());
  PDFDoc doc = PDFDoc::CreateFromMappedFile(pdf);
  UnlockForExtraction(doc, options);
  return doc;
}

}  // namespace qox::PDF
