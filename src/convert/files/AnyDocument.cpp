/*
 * Opens a file with the ending ".pdf", in capitals or not, without converting it, and has
 * Convert::ToPdf fill a new document from others; a path that doesn't exist fails before either.
 */
#include "convert/files/AnyDocument.h"

#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "base/sys/PathOps.h"
#include "convert/files/FileKinds.h"

namespace qox::PDF {

PDFDoc OpenAnyDocument(const UString& path) {
  const std::string name = path.ConvertToUtf8();
  QOX_REQUIRE_AS("boost::filesystem::exists(pth)", PathOps::Exists(StringRef(name)),
                 "Error: the input file: %s does not exist.\n", name.c_str());
  if (SplitFileExtension(name).second.EqualsIgnoreCase(".pdf")) return PDFDoc::CreateFromMappedFile(path);
  const PDFDoc doc;
  Convert::ToPdf(doc, path);
  return doc;
}

}  // namespace qox::PDF
