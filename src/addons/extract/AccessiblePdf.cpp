/*
 * Makes a PDF/UA file by way of a temporary copy. The copy is saved first, ExtractData then
 * describes its structure as JSON, and the conversion tags that same copy with this description
 * and saves the outcome.
 */
#include "addons/extract/AccessiblePdf.h"

#include <filesystem>

#include "addons/extract/DataExtraction.h"
#include "addons/extract/ExtractionInput.h"
#include "addons/run/WorkFolder.h"
#include "base/values/FindOption.h"
#include "base/values/JSONOptionsBase.h"
#include "io/streams/MappedFile.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "tools/conformance/steps/Compliance.h"

namespace qox::PDF {

void WriteAccessiblePdf(const UString& pdf, const UString& to, OptionsBase& options) {
  PDFA::RunSettings settings{.level = PDFA::e_ua1, .converts = true};
  std::string password;
  bool linearizes = false;
  ReadOption(options, "Password", password);
  ReadOption(options, "MaxRefObjs", settings.max_ref_objs);
  ReadOption(options, "DefaultLangCode", settings.language);
  ReadOption(options, "FigureAltTextPrefix", settings.figure_prefix);
  ReadOption(options, "SaveLinearized", linearizes);

  JSONOptionsBase wishes;
  wishes.PutBool("NeverOCR", true).PutBool("KeepInvisibleText", true);
  // One password serves for opening the source, for ExtractData on the copy, which gets it through
  // the same options, and for the conversion.
  if (!password.empty()) wishes.PutString("PDFPassword", password);
  // The program reads what is converted later: damage is mended before. Without a title, the file's name becomes one.
  WorkFolder folder;
  // The ending is kept along with the name, because ExtractData opens the copy through
  // OpenForExtraction, which takes only ".pdf".
  const std::string name = std::filesystem::path(pdf.ConvertToUtf8()).filename();
  const UString copy{StringRef(folder.GetPath() + "/" + name)};
  SDF::SaveToPath(OpenForExtraction(pdf, wishes).GetDocument(), copy, 0, "%PDF-1.7");
  settings.structure = ExtractData(copy, DataKind::structure, wishes);
  PDFA::PDFACompliance(std::make_unique<Filters::MappedFile>(copy), settings, password).SaveAs(to, linearizes);
}

}  // namespace qox::PDF
