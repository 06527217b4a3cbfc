/*
 * Brings the pages that the drawing program made into a document. AppendCadPages runs the program
 * through CadRun, reads its answer in the new or the old form, and appends pages, title and
 * labels. For the new form it also sets the producer and, where a DWG file has several drawings,
 * lets CadLayers arrange their layers. Errors on this way are passed on with a common opening
 * line.
 */
#include "convert/drawings/CadPages.h"

#include "addons/bridges/Modules.h"
#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "convert/drawings/CadLayers.h"
#include "convert/drawings/CadProgram.h"
#include "convert/drawings/OldCadResult.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/doc/PageLabel.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

std::vector<CadDrawing> ReadDrawings(const JSONValue& tree) {
  std::vector<CadDrawing> drawings;
  for (uint32_t i = 0; i < tree.ArraySize(); ++i) {
    const JSONValue& node = tree.GetAt(i);
    if (node.GetType() != JSONValue::eDict) continue;
    // A drawing without "parent" gets -1, which is how the first one is told from those that hang
    // below the drawing with id 0.
    CadDrawing drawing{UString(node.Get("name").GetStringRef()), node.Get("uniqueID").GetInt(),
                       node.Contains("parent") ? node.Get("parent").GetInt() : -1};
    const JSONValue layers = node.Get("layers");
    for (uint32_t k = 0; k < layers.ArraySize(); ++k) drawing.layers.emplace_back(layers.GetAt(k).GetStringRef());
    drawings.push_back(std::move(drawing));
  }
  return drawings;
}

CadResult ReadNewResult(const CadRun& run) {
  const JSONValue& told = run.GetResult();
  // The pages are opened first; a run that left no usable file fails here, before the labels are
  // read.
  CadResult result{run.OpenPages(told.Get("intermediate_stream").GetString())};
  const JSONValue pages = told.Get("pages_data");
  for (uint32_t i = 0; i < pages.ArraySize(); ++i)
    result.labels.emplace_back(pages.GetAt(i).Get("label").GetStringRef());
  // The space that a drawing is designed in is often empty.
  const JSONValue model = told.Get("model_page");
  // Pages count from 1 but "model_page" from 0. A value of -1 wraps around to 0, which the next
  // check turns away.
  const auto number = static_cast<uint32_t>(model.GetInt()) + 1;
  if (model.GetType() == JSONValue::eInt && number > 0 && result.pages.GetPageCount() > 1 &&
      IsBlank(result.pages.GetPage(number))) {
    // The label goes along with the page, or all later labels would sit one page too far. A
    // document's only page is never removed, even if blank.
    result.pages.PageRemove(result.pages.GetPageIterator(number));
    if (number <= result.labels.size()) result.labels.erase(result.labels.begin() + number - 1);
  }
  return result;
}

void Append(PDFDoc& doc, const CadResult& result) {
  const uint32_t before = doc.GetPageCount();
  const PDFDocInfo info(doc.GetDocument().GetObj(0)), new_info(result.pages.GetDocument().GetObj(0));
  // The title of the drawing is taken only for a document that has neither pages nor a title yet.
  if (!before && info.GetText(SDF::N::Title).Empty() && !new_info.GetText(SDF::N::Title).Empty())
    info.SetText(SDF::N::Title, new_info.GetText(SDF::N::Title));
  const uint32_t count = result.pages.GetPageCount();
  // Checked before the pages are appended, so an empty result adds none.
  QOX_REQUIRE(count > 0, "The drawing has no pages");
  AppendAllPages(doc, result.pages);
  // There may be fewer labels than pages, or more. With 3 pages there before, the first label goes
  // to page 4.
  for (uint32_t i = 0; i < std::min<size_t>(result.labels.size(), count); ++i)
    if (!result.labels[i].Empty())
      doc.SetPageLabel(before + i + 1, PageLabel(doc.GetDocument(), PageLabel::e_none, result.labels[i], 1));
}

void PutProducer(const PDFDoc& doc, const std::string& version) {
  // Version "2.1" adds ", CAD Module V2.1"; without a version nothing is added.
  const std::string module = version.empty() ? "" : ", CAD Module V" + version;
  const std::string producer = std::string("Brisel SDK, V") + kVersionString + module;
  PDFDocInfo(doc.GetDocument().GetObj(0)).SetText(SDF::N::Producer, UString(StringRef(producer)));
}

}  // namespace

bool HasCadProgram() { return !FindModule(Module::drawings).empty(); }

void AppendCadPages(PDFDoc& doc, const UString& path, const SDF::Obj* options) {
  // Stands outside the try block, so a missing module is reported in its own words.
  RequireModule(Module::drawings);
  try {
    // The run is declared before the result and so outlives it, whose pages are mapped from a file
    // that the run has made.
    const CadRun run(path.ConvertToUtf8(), options);
    const JSONValue& told = run.GetResult();
    // An answer without this tree is of the older form; it brings pages and labels but no layers
    // to arrange.
    if (!told.Contains("xref-tree-v2")) return Append(doc, ReadOldCadResult(run));
    const CadResult result = ReadNewResult(run);
    // Has to come before Append: it counts the groups that are there, and later ones are taken for
    // layers of the drawing.
    CadLayers layers(doc);
    Append(doc, result);
    PutProducer(doc, told.Get("version").GetString());
    const std::vector<CadDrawing> drawings = ReadDrawings(told.Get("xref-tree-v2"));
    // A single drawing has nothing to nest, so its layers stay in the order in which they came.
    if (told.Get("extension").GetStringRef() == "dwg" && drawings.size() > 1) layers.Arrange(drawings);
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error converting CAD content using CAD2PDF module Add-On.\n%s", error.GetMessage().c_str());
  }
}

}  // namespace qox::PDF
