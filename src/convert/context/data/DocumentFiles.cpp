/*
 * Writes new files from the document's source: a linearized one, or one with other files merged
 * in, a print action and a conversion to PDF/A. Both ways start from OpenSource, so their changes
 * go into a second document and not into the one of the context. WriteLinearized keeps a file that
 * is already there, while Write makes its file on each call.
 */
#include "convert/context/data/DocumentFiles.h"

#include <filesystem>
#include <fstream>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "convert/context/base/OutputFiles.h"
#include "convert/context/data/Merging.h"
#include "forms/fields/FormRefresh.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "tools/conformance/steps/Compliance.h"

namespace qox::PDF {

namespace {

// Takes one path, an array or a dict of paths. For a value of another kind no branch adds
// anything, so a missing argument gives an empty list.
std::vector<std::string> ListMerged(const JSONValue& merged) {
  std::vector<std::string> paths;
  const auto add = [&](const JSONValue& path) {
    QOX_REQUIRE_AS("item.is_string()", path.GetType() == JSONValue::eString, "merge item must be a string");
    paths.push_back(path.GetString());
  };
  if (merged.GetType() == JSONValue::eString) add(merged);
  for (uint32_t i = 0; i < merged.ArraySize(); ++i) add(merged.GetAt(i));
  if (merged.GetDict())
    for (const auto& [name, path] : *merged.GetDict()) add(path);
  return paths;
}

int32_t ReadLevel(const std::string& path) {
  constexpr const char* kLevels[] = {"1a", "1b", "2a", "2b", "2u", "3a", "3b", "3u"};
  std::string level;
  std::ifstream(path) >> level;
  const auto* const found = std::ranges::find(kLevels, ToLower(level));
  // The place in the list is added to e_1a, so the list must keep the order of the enum. An
  // unreadable file or an unknown level falls back to 2b.
  return found == std::end(kLevels) ? PDFA::e_2b : static_cast<int32_t>(found - kLevels) + PDFA::e_1a;
}

void PutPrintAction(const PDFDoc& doc) {
  SDF::Obj& action = *doc.GetRoot()->PutDict("OpenAction");
  action.PutName("Type", "Action");
  action.PutName("S", "JavaScript");
  action.PutString("JS", "this.print();");
}

JSONValue Write(const OperationInput& input, bool prints) {
  const std::vector<std::string> merged = ListMerged(input.args.Get("merge"));
  PDFDoc copy = OpenSource(input);
  std::string level_file;
  for (const std::string& path : merged) {
    // The level is only noted here, so the conversion follows the merging wherever the file stands
    // in the list. Of several such files the last one counts.
    if (ToLower(std::filesystem::path(path).extension().string()) == ".pdfa")
      level_file = path;
    else
      MergeFile(copy, path);
  }
  if (prints) PutPrintAction(copy);
  // Nothing can be appended to a damaged file.
  const uint32_t save_flags = copy.GetDocument().has_repaired_xref ? 0u : uint32_t{SDF::e_incremental};
  SDF::WholeFile file{UString(StringRef(input.GetText("dest")))};
  if (level_file.empty()) {
    SDF::SaveToFilter(copy.GetDocument(), file.GetFilter(), save_flags);
  } else {
    // The conversion reads the document as a file from its first byte, so the merged changes have
    // to be saved into it first.
    SDF::SaveToBuffer(copy.GetDocument(), save_flags, "%PDF-1.7");
    PDFA::PDFACompliance archive(copy.GetDocument().OpenAt(0), {.level = ReadLevel(level_file), .converts = true},
                                 input.password.ConvertToUtf8());
    const std::span<const unsigned char> bytes = archive.SaveAs(true);
    Filters::FilterWriter writer(file.GetFilter());
    writer.WriteString(StringRef(bytes.data(), bytes.size()));
    // The writer sits on top of the file's filter, so it is flushed first, and the filter after
    // it.
    writer.FlushAll();
  }
  file.GetFilter().FlushAll();
  file.Finish();
  return JSONValue::Null();
}

}  // namespace

PDFDoc OpenSource(const OperationInput& input) {
  SDF::Document& doc = input.doc.GetDocument();
  QOX_REQUIRE(doc.source, "The document has no file");
  PDFDoc copy = PDFDoc::CreateFromFilter(doc.OpenAt(0));
  // The new document knows nothing of a password given to the first one, so it needs it again.
  QOX_REQUIRE(copy.InitStdSecurityHandler(input.password), "password not ok");
  return copy;
}

JSONValue WriteLinearized(const OperationInput& input) {
  // When the file exists, the source isn't even opened, so a wrong password goes unnoticed then.
  MakeFileOnce(input.GetText("dest"), [&](Filters::Filter& file) {
    const PDFDoc copy = OpenSource(input);
    RefreshNeedAppearances(copy);
    SDF::SaveToFilter(copy.GetDocument(), file, SDF::e_linear_layout);
  });
  return JSONValue::Null();
}

JSONValue WriteModified(const OperationInput& input) { return Write(input, input.GetFlag("print")); }
JSONValue WritePrinting(const OperationInput& input) { return Write(input, true); }

}  // namespace qox::PDF
