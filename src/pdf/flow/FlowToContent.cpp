/*
 * Lays out a flow document and writes its first page into content that is already open. Pagination
 * records the page in a drawing, which is then played up to twice: FirstLine measures the gap
 * above the first letters, and ContentDrawing writes glyphs, fills and shapes, with the page
 * raised by that gap. Each handler adds up the pen moves for itself. The font cache and the font
 * provider are a part of the document, so later calls for it find them again.
 */
#include "pdf/flow/FlowToContent.h"

#include "graphics/font/FontConfigFontProvider.h"
#include "layout/paginate/pages/Pagination.h"
#include "pdf/flow/FlowShapes.h"
#include "pdf/flow/FlowTextWriter.h"
#include "pdf/font/Base14FontProvider.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/doc/DocPart.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr double kLetterHeight = 0.8;  // of the font size

// The fonts that all readers have, under all of their names. Then those that are installed.
class NoteFontProvider final : public FontSupport::iFontProvider {
public:
  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontSupport::FontFaceInfo& wanted, FT::FaceSize size) override {
    constexpr const char* kFamilies[] = {"Times", "Helvetica", "Courier", "Symbol"};
    constexpr int kStyles = 4;
    const int index = Fnt::GetBase14IndexFromName(wanted.family);
    // Four styles make a family, so index 5 gives 5 / 4 = 1, Helvetica. An index outside this
    // range, or a face that m_standard doesn't find, leads to the installed fonts.
    if (index <= Font::e_symbol && index >= 0) {
      FontSupport::FontFaceInfo standard = wanted;
      standard.family = kFamilies[index / kStyles];
      if (auto face = m_standard.FindFace(standard, size)) return face;
    }
    return m_installed.FindFace(wanted, size);
  }
  StringRef GetName() const override { return "NoteFontProvider"; }

private:
  FT::FreeTypeLibrary m_library;
  Fnt::Base14FontProvider m_standard;
  // Is built with m_library, so it has to stay declared behind it.
  FontSupport::FontConfigFontProvider m_installed{m_library};
};

struct FlowFonts final : SDF::DocPart {
  explicit FlowFonts(SDF::Document& doc) : cache(doc) {}

  FlowFontCache cache;
  std::shared_ptr<NoteFontProvider> provider = std::make_shared<NoteFontProvider>();
};

class ContentDrawing final : public Layout::iContentHandler {
public:
  ContentDrawing(ElementWriter& writer, FlowFontCache& fonts, FlowPictures& pictures, double top)
      : m_writer(writer), m_text(writer, fonts), m_pictures(pictures), m_top(top) {}

  void End() { m_text.EndText(); }
  void MoveBy(Layout::Vec move) override { m_pen = m_pen + move; }
  void AddGlyphs(const Layout::GlyphRun& run) override { m_text.Write(run, GetPlace()); }
  void FillRect(Layout::Area area, uint32_t color) override {
    // Areas grow downwards from the pen, content grows upwards: with the pen at 700, y = 10 and a
    // height of 20 give a rectangle from 670 to 690.
    const Point corner = GetPlace() + Point{Layout::ToPoints(area.x), -Layout::ToPoints(area.y)};
    m_text.FillRect(
        {corner.x, corner.y - Layout::ToPoints(area.height), corner.x + Layout::ToPoints(area.width), corner.y}, color);
  }
  void AddShape(const std::shared_ptr<const Layout::Shape>& shape) override {
    // DrawShape gets the writer itself, past m_text, so open text has to end first.
    m_text.EndText();
    DrawShape(*shape, GetPlace(), {}, m_pictures, m_writer);
  }

private:
  Point GetPlace() const { return {Layout::ToPoints(m_pen.x), m_top - Layout::ToPoints(m_pen.y)}; }

  ElementWriter& m_writer;
  FlowTextWriter m_text;
  FlowPictures& m_pictures;
  const double m_top;
  Layout::Vec m_pen;
};

// Finds out by how much the first line, when it has text, stands lower than if its letters began at the top.
class FirstLine final : public Layout::iContentHandler {
public:
  void MoveBy(Layout::Vec move) override { m_pen = m_pen + move; }
  void AddGlyphs(const Layout::GlyphRun& run) override {
    if (m_is_known) return;
    m_is_known = true;
    // The size counts 64ths of a point: 640 is 10 points, of which letters take 8, so a baseline
    // 11 points down gives a distance of 3.
    distance = m_pen.y - Layout::ToUnits({run.face->GetSize().size / 64.0 * kLetterHeight});
  }

  Layout::Unit distance = 0;

private:
  Layout::Vec m_pen;
  bool m_is_known = false;
};

// Text at the top of the page, not aligned to its middle or bottom.
bool BeginsWithText(const Layout::FlowDocument& flow) {
  const auto* first = Layout::As<Layout::Paragraph>(flow.GetBody().First());
  return first && first->First();
}

}  // namespace

void DrawFlowToContent(const Layout::FlowDocument& flow, SDF::Document& doc, ElementWriter& writer) {
  auto& fonts = doc.Part<FlowFonts>();
  fonts.cache.DropFinished();
  Layout::Drawing drawing;
  RunInfo info;
  const Layout::PageTotals totals;
  Layout::Pagination pages(flow, drawing, info, totals);
  pages.AddFonts(fonts.provider);
  pages.PaginateNextPage();

  FirstLine first;
  if (BeginsWithText(flow)) drawing.Play(first);
  FlowPictures pictures(PDFDoc(RefPtr<SDF::Document>(&doc)), info, fonts.cache);
  // The distance stays 0 when the page doesn't begin with text, and the page then keeps its place.
  ContentDrawing content(writer, fonts.cache, pictures, Layout::ToPoints(flow.GetBody().page.height + first.distance));
  drawing.Play(content);
  content.End();
}

}  // namespace qox::PDF
