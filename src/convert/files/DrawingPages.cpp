/*
 * Makes one page of a drawing and appends it to a document. An SVG is drawn into a small PDF of
 * its own, whose page is then copied over, while a metafile is imported as a form and placed on a
 * new letter page. Options matter to SVG alone and are checked before the file is read, so a wrong
 * type is told even when the file is bad as well.
 */
#include "convert/files/DrawingPages.h"

#include <algorithm>

#include "convert/flow/InputFile.h"
#include "convert/flow/PageCopies.h"
#include "graphics/image/SvgDrawing.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/flow/MetafilePage.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// Lengths come in points and the drawing wants pixels at 96 to the inch: 72 points are 96 pixels.
constexpr double kPixelsPerPoint = 96 / 72.0;
constexpr Point kLetter = {612, 792};

std::vector<unsigned char> ReadFile(const UString& path) { return Filters::ReadAll(*OpenInputFile(path)); }

struct SvgOptions {
  explicit SvgOptions(SDF::Obj* given) : m_options(given) {
    // Links are converted unless the option is there and false.
    converts_links = Get("ConvertLinks", kJsonBool).m_bool || m_options.Get("ConvertLinks").IsNone();
    look.font = Get("DefaultFontFamily", kJsonString).m_text.ToStdString();
    look.fallback_height = GetLength("FallbackHeight");
    look.fallback_width = GetLength("FallbackWidth");
    look.height = GetLength("ForcedHeight");
    look.width = GetLength("ForcedWidth");
    // The drawing has no say in these, but wrong ones are errors all the same.
    for (const char* name : {"ForceSRGB", "HonorIccProfile", "Inline"}) Get(name, kJsonBool);
    for (const char* name : {"FallbackFontFamily", "Lang"}) Get(name, kJsonString);
  }

  Img::SvgLook look;
  bool converts_links;

private:
  OptionValue Get(const char* name, ValueKind kind) {
    const OptionValue value = m_options.Get(name);
    // A missing option passes; one of another type is an error that names it.
    QOX_REQUIRE(value.IsNone() || value.m_val_type == kind, "Wrong %s Type!", name);
    return value;
  }
  double GetLength(const char* name) { return Get(name, kJsonNumber).m_number * kPixelsPerPoint; }

  SDF::SDFOptionsBase m_options;
};

std::string DrawPage(const UString& path, const Img::SvgLook& look) {
  try {
    const std::vector<unsigned char> bytes = ReadFile(path);
    return Img::SvgDrawing({bytes.data(), bytes.size()}, look).GetPage();
  } catch (const Common::Exception& error) {
    // Failures to read the file and to draw it both come out under this one text, with the reason
    // at the end.
    QOX_FAIL("Error in SVG conversion: [0] load_graphics: %s", error.GetMessage().c_str());
  }
}

}  // namespace

void AppendSvgPage(const PDFDoc& doc, const UString& path, SDF::Obj* options) {
  const SvgOptions wanted(options);
  const std::string page = DrawPage(path, wanted.look);
  CreatePageCopies(doc, Filters::ExtSharedBufInputFilter::CreateFromCopy(page.data(), page.size()))->Convert();
  // The copied page is the last one by now. Its links go by removing all of its annotations.
  if (!wanted.converts_links) doc.GetPage(doc.GetPageCount()).GetSDFObj()->Erase(SDF::N::Annots);
}

void AppendMetafilePage(PDFDoc& doc, const UString& path) {
  FlowFontCache fonts(doc.GetDocument());
  const auto [drawing, size] = ImportMetafile(doc.GetDocument(), ReadFile(path), fonts, *FT::GetFontLibrary());
  // The smaller ratio lets the whole drawing fit. One of 306 by 198 points could grow 2 times in
  // width and 4 in height, so it grows 2 times.
  const double scale = std::min(kLetter.x / size.x, kLetter.y / size.y);
  const Page page = doc.PageCreate({0, 0, kLetter.x, kLetter.y});
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page, ContentPlacement::replacement);
  Element& form = builder.CreateForm(drawing);
  // Half of what is left over goes to each side: at 2 times, a height of 198 fills 396 of 792
  // points and starts at 198.
  form.GetGState().SetTransform(
      {scale, 0, 0, scale, (kLetter.x - size.x * scale) / 2, (kLetter.y - size.y * scale) / 2});
  writer.WritePlacedElement(form);
  writer.End();
  doc.PagePushBack(page);
}

}  // namespace qox::PDF
