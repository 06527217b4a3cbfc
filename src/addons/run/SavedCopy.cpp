/*
 * Saves a document into the work folder, without encryption.
 */
#include "addons/run/SavedCopy.h"

#include "io/streams/StdFile.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::PDF {

std::string SaveCopy(const PDFDoc& doc, WorkFolder& folder) {
  std::string path = folder.MakePath(".pdf");
  PDFDoc readable = doc;
  // Saving as it is would keep the encryption, so the pages are put into a new document that has
  // none.
  if (doc.GetDocument().crypt.loaded || doc.GetDocument().crypt.writing) {
    readable = PDFDoc();
    AppendAllPages(readable, doc);
  }
  Filters::StdFile file(UString(StringRef(path)), Filters::StdFile::e_write_mode);
  SDF::SaveToFilter(readable.GetDocument(), file, 0);
  return path;
}

}  // namespace qox::PDF
