/*
 * Puts whole files through conversions, editing and fonts, and writes what comes of them to memory
 * or to temporary folders. The helpers at the top open input, limit the number of pages and save.
 * Steps that don't depend on each other run in Try, so one that fails doesn't stop the rest. What
 * is raised outside Try reaches the caller and ends the stage.
 */
#include "Writers.h"

#include <sstream>

#include "Readers.h"
#include "base/core/Exception.h"
#include "convert/files/FileKinds.h"
#include "convert/html/book/EpubBook.h"
#include "convert/html/reflow/PageReflow.h"
#include "convert/output/EmfDocument.h"
#include "convert/output/TiffDocument.h"
#include "convert/svg/SvgOptions.h"
#include "convert/xps/pages/XpsConversion.h"
#include "convert/xps/write/XpsDocument.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/replace/TextReplacer.h"
#include "editor/commands/run/RunCommands.h"
#include "editor/commands/translate/Translation.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/TextShaper.h"
#include "graphics/image/ImageFile.h"
#include "graphics/image/SvgDrawing.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/test/TempFolder.h"
#include "ooxml/formula/SheetFormula.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/font/FontFromMemory.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/ObjSet.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

using namespace qox;

namespace {

constexpr int kMostPages = 5;

// What fails doesn't keep others from their turn.
template <class Use>
void Try(Use use) {
  // Exceptions that don't derive from std::exception still pass through, and a crash isn't held up
  // either.
  try {
    use();
  } catch (const std::exception&) {
  }
}

std::unique_ptr<Filters::Filter> Open(const std::string& file) {
  return Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size());
}

// The saved bytes are dropped: saving is done because it goes through the objects of the document.
void Save(const PDF::PDFDoc& doc, uint32_t flags = 0) { SDF::SaveToBuffer(doc.GetDocument(), flags, "%PDF-1.7"); }

void MakePages(PDF::DocumentConversion& conversion) {
  // Stops when the conversion is complete or has failed, or after five calls. The document is
  // saved in all these cases, so a conversion that was cut short is written with the pages it has.
  for (int i = 0; i < kMostPages && conversion.GetStatus() == PDF::ConversionStatus::incomplete; ++i)
    conversion.ConvertNextPage();
  Save(conversion.GetDoc());
}

// Raises if the document doesn't open without a password. Then pages are taken off the end until
// five are left, so one of 8 pages loses 8, 7 and 6.
PDF::PDFDoc OpenPdf(const std::string& file) {
  PDF::PDFDoc doc = PDF::PDFDoc::CreateFromBuffer(file.data(), file.size());
  QOX_REQUIRE(doc.InitSecurityHandler(), "It has a password");
  while (doc.GetPageCount() > kMostPages) doc.PageRemove(doc.GetPageIterator(doc.GetPageCount()));
  return doc;
}

// Gives commands and translations a known text to work on, so that their input is the one thing
// that varies. The text is RTF and has a bold part, a line long enough to wrap and a second
// paragraph.
PDF::PDFDoc MakeTextPage() {
  const PDF::PDFDoc doc;
  PDF::CreateConversion(doc,
                        Open("{\\rtf1 {\\b The quick} brown fox jumps over the lazy dog and runs into the wood, where "
                             "it sleeps until the next day begins and the sun is high above all of the trees.\\par The "
                             "end\\par}"),
                        nullptr)
      ->Convert();
  return doc;
}

}  // namespace

void ConvertToPages(const std::string& file) { MakePages(*PDF::CreateConversion(PDF::PDFDoc(), Open(file), nullptr)); }

void ReadXps(const std::string& file) { MakePages(*XPS::CreateXpsConversion(PDF::PDFDoc(), Open(file), nullptr)); }

void DrawSvg(const std::string& file) { Img::SvgDrawing drawing{StringRef(file)}; }

void ReadPicture(const std::string& file) {
  const auto picture = Img::ImageFile::Create(Open(file));
  if (!picture) return;
  const auto pixels = picture->GetDecodedData();
  // Takes the pixels piece by piece until a size of 0 marks the end. Without this loop the picture
  // would be opened but its data not drawn.
  for (size_t n; (n = pixels->Size());) pixels->Consume(n);
}

// Uses the font in three ways: to shape text, as a font that grows by glyphs, and embedded from
// its bytes. The first two are independent tries; a failure of the last one reaches the caller.
void UseFont(const std::string& file) {
  const std::vector<unsigned char> bytes(file.begin(), file.end());
  const auto data = std::make_shared<const FT::FontData>(bytes);
  Try([&] {
    // FreeType counts sizes in 64ths of a point, so this is 12 points at 96 dots per inch.
    const FT::FreeTypeFace face(FT::GetFontLibrary()->GetEngine(), data, {12 * 64, 96});
    TextShaper shaper;
    // The text asks for different work in shaping: "ffi" can become a ligature, Arabic letters
    // join, and the Devanagari ones form a cluster whose vowel sign is shown before its
    // consonants.
    const ShapedRun run = shaper.Shape("Affix, \u0627\u0644\u0633, \u0915\u094D\u0937\u093F", face);
    face.GetOutlineBounds(run.glyphs, 0, 0);
    face.GetCoverage();
  });
  Try([&] {
    const PDF::PDFDoc doc;
    const PDF::Font font = PDF::CreateGrowingFont(doc.GetDocument(), data, 0);
    for (uint32_t glyph = 0; glyph < 100; ++glyph) PDF::AddGlyph(font, glyph, u"x");
    // No page uses the font, so the flag asks for unused objects to be written too.
    Save(doc, SDF::e_with_unused);
  });
  const PDF::PDFDoc doc;
  const PDF::Font font = PDF::CreateTrueTypeFont(doc.GetDocument(), bytes, true, true);
  Save(doc, SDF::e_with_unused);
}

void WritePages(const std::string& pdf) {
  const PDF::PDFDoc doc = OpenPdf(pdf);
  const Filters::TempFolder folder;
  PDF::TiffOptions tiff;
  XPS::XpsOptions xps;
  HTML::HtmlOptions html;
  // One low resolution for the three kinds keeps the pictures of pages small and quick to make.
  tiff.resolution = xps.resolution = html.resolution = 20;
  html.links_web = html.links_pages = true;
  Try([&] { PDF::WriteTiff(doc, folder.Path("pages.tiff"), tiff); });
  Try([&] { XPS::WriteXps(doc, folder.Path("pages.xps"), xps); });
  Try([&] { HTML::WriteBook(doc, folder.Path("pages.epub"), html, {}); });
  Try([&] { PDF::WriteEmf(doc.GetPage(1), folder.Path("page.emf")); });
  Try([&] { HTML::PageReflow(doc.GetPage(1), "").GetHtml(); });
  Try([&] {
    PDF::PDFDoc both;
    // The same pages come in twice, so the second import meets a document that already has their
    // fonts and pictures. Five pages become ten.
    PDF::AppendAllPages(both, doc);
    PDF::AppendAllPages(both, doc);
    Save(both, SDF::e_linear_layout);
  });
  for (const uint32_t flags : {SDF::e_incremental, SDF::e_prune_unreachable, SDF::e_legacy_syntax})
    Try([&] { Save(doc, flags); });
}

void EditPages(const std::string& pdf) {
  using namespace PDF::Editor;
  const PDF::PDFDoc doc = OpenPdf(pdf);
  // The session is a part of the document, and changes collect in it until Commit.
  EditSession& session = doc.GetDocument().Part<EditSession>();
  Try([&] {
    // The new text contains the old one, so replacing must not start again on its own result. If
    // it raises, Commit is skipped, and the translation below goes on with the same session.
    TextReplacer replacer(session, {.from = UString("e"), .to = UString("each")});
    for (uint32_t page = 1; page <= doc.GetPageCount(); ++page) replacer.ReplaceOnPage(page);
    session.Commit();
  });
  const std::string texts = ExportTranslation({.pages = {1}, .settings = {.doc = doc}});
  // The exported texts of page 1 come straight back, so the import gets a file that fits the page.
  ImportTranslation(session, texts, {1}, {});
  session.Commit();
  Save(doc);
}

void RunEditingCommands(const std::string& xml) {
  const PDF::PDFDoc doc = MakeTextPage();
  // Commands get no document as an argument, so the current one has to be set before they run.
  PDF::Editor::CurrentDocument::Set(doc.GetHandle());
  PDF::Editor::RunCommands(xml);
  doc.GetDocument().Part<PDF::Editor::EditSession>().Commit();
}

void TranslatePage(const std::string& xliff) {
  const PDF::PDFDoc doc = MakeTextPage();
  auto& session = doc.GetDocument().Part<PDF::Editor::EditSession>();
  PDF::Editor::ImportTranslation(session, xliff, {1}, {});
  session.Commit();
}

void UseOptions(const std::string& json) {
  const SDF::ObjHolder options = SDF::ObjSet::ParseJson(UString(StringRef(json)));
  const PDF::PDFDoc doc;
  Try([&] { MakePages(*PDF::CreateConversion(doc, Open("{\\rtf1 Tom & {{name}}\\par}"), options.get())); });
  Try([&] { HTML::ReadHtmlOptions(options.get()); });
  Try([&] { SVG::ReadSvgOptions(options.get()); });
  Try([&] { XPS::ReadXpsOptions(options.get()); });
  Filters::MemoryFilter picture(4096, false);
  // Draws what the first conversion has put into the document, and so has to come after it.
  // Options for TIFF that can't be read end the stage here.
  PDF::WriteTiff(doc, picture, PDF::ReadTiffOptions(options.get()));
}

void EvaluateFormulas(const std::string& formulas) {
  std::istringstream lines(formulas);
  // Formulas are evaluated one after the other without a sheet behind them. One that raises ends
  // the run, and the lines after it are not reached.
  for (std::string line; std::getline(lines, line);) Calc::Formula(line).Evaluate(nullptr, nullptr, {1, 1});
}
