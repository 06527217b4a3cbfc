/*
 * Writes each page as a metafile of its own. Both entry points end in WritePage, which simplifies
 * a scratch copy of the page, records it with EmfPage and saves the result. The scratch document
 * is shared by all pages of a call.
 */
#include "convert/output/EmfDocument.h"

#include <filesystem>

#include "base/core/Exception.h"
#include "convert/output/EmfPage.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"
#include "tools/flatten/PageFlattener.h"
#include "tools/flatten/ScratchPage.h"

namespace qox::PDF {
namespace {

constexpr double kResolution = 150;  // of flattened pages

// Without what the format can't express, and with its annotations drawn
Page Simplify(ScratchDoc& copies, uint32_t number) {
  const Page page = ScratchPage(copies, number).GetPage();
  const std::unique_ptr<OCG::Context> layers = ReadLayers(page);
  FlattenSettings settings;
  settings.resolution = kResolution;
  settings.has_hard_blending = settings.has_hard_patterns = true;
  settings.keeps_hidden_text = false;
  PageFlattener flattener(settings, layers.get());
  // Flattening changes the page, which is why it works on the scratch copy.
  if (!flattener.IsSimple(page)) flattener.Flatten(page);
  return page;
}

void WritePage(const PDFDoc& doc, ScratchDoc& copies, uint32_t number, const UString& path) {
  // This page stays in use when Simplify throws, since the assignment then doesn't happen. Errors
  // from recording or saving aren't caught.
  Page page = doc.GetPage(number);
  try {
    page = Simplify(copies, number);
  } catch (const Common::Exception&) {  // it is shown as it is
  }
  // The layers are read from the page that is recorded, be it copy or original, and live until the
  // statement ends.
  SDF::SaveText(path, EmfPage(page).Record(ReadLayers(page).get()));
}

}  // namespace

void WriteEmf(const PDFDoc& doc, const UString& path) {
  ScratchDoc copies(doc);
  const uint32_t count = doc.GetPageCount();
  QOX_REQUIRE(count > 0, "The document has no pages");
  if (count == 1) return WritePage(doc, copies, 1, path);
  const std::filesystem::path whole(path.ConvertToUtf8());
  const std::string base = whole.parent_path() / (whole.stem().string() + "-");
  const size_t digits = std::to_string(count).size();
  for (uint32_t number = 1; number <= count; ++number) {
    std::string text = std::to_string(number);
    // Zeros give all numbers the same width, so names sort by page: of 120 pages, the seventh of
    // "book.emf" goes to "book-007.emf".
    text.insert(0, digits - text.size(), '0');
    WritePage(doc, copies, number, UString(base + text + ".emf"));
  }
}

void WriteEmf(const Page& page, const UString& path) {
  SDF::Document* const owner = page.GetSDFObj() ? page.GetSDFObj()->GetDoc() : nullptr;
  // 0 stands for a page without a document, so one check covers this and an index of 0.
  const uint32_t number = owner ? page.GetIndex() : 0;
  QOX_REQUIRE(number > 0, "The page isn't in its document");
  const PDFDoc doc{RefPtr(owner)};
  ScratchDoc copies(doc);
  WritePage(doc, copies, number, path);
}

}  // namespace qox::PDF
