// Writes a fixed page while a walk reads its source. All points are written where they are on the page, so that there
// are canvases only for clips, masks and groups that are translucent.
//
// What the format can't express becomes a picture in its place, and the texts in it stay as invisible ones. Blending
// with what lies below is left out, and so is knocking it out: `BlendsWithPage` tells of both.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "convert/pages/PageWalk.h"
#include "convert/paint/PagePictures.h"
#include "convert/xps/write/XpsText.h"
#include "render/page/RenderPage.h"
#include "tools/flatten/ScratchPage.h"

namespace qox::XPS {

struct XpsOptions {
  double resolution = 140;  // of what becomes pixels
  bool draws_blending = true;
  bool thickens_lines = false;
  bool is_open_xps = false;
  bool links_addresses = false;  // that are written in texts
  uint32_t overprint = 2;        // see PDFRasterizer
  bool keeps_text = false;       // of pages that blend all over: else they become a picture
  bool outlines_turned_text = false;
};

// How long a unit of the page's own space is on the fixed page. Large plans have units of more than a point.
double GetPageScale(const PDF::Page& page);
Matrix2D GetPageMatrix(const PDF::Page& page);  // from the space of the page to the fixed one

// What the pages of a package share.
struct XpsShared {
  XpsOptions options;
  XpsFonts fonts;
  PDF::PagePictures pictures{"/Documents/1/Resources/Images/"};
  PDF::RenderPage renderer;
};

class XpsPage final : public PDF::iPageWriter {
public:
  // The copies are those that the page belongs to, or null.
  XpsPage(XpsShared& shared, const PDF::Page& page, const PDF::ScratchDoc* copies);

  void Read(PDF::OCG::Context* layers);
  double GetWidth() const noexcept { return m_width; }
  double GetHeight() const noexcept { return m_height; }
  const Matrix2D& GetMatrix() const noexcept { return m_out.to_page; }  // from the source
  const std::string& GetMarkup() const noexcept { return m_out.markup; }
  const std::set<std::string>& GetParts() const noexcept { return m_parts; }  // that it refers to
  bool BlendsWithPage() const noexcept { return m_blends; }
  uint32_t GetElementCount() const noexcept { return m_element_count; }  // without texts

  // Where the code of a glyph begins among the bytes of all shown text, and which one it is of all on the page.
  struct GlyphPlace {
    int32_t position, glyph;
  };
  const std::vector<GlyphPlace>& GetGlyphPlaces() const noexcept { return m_glyph_places; }  // in order

  void AddPicture(const PDF::PagePictures::Picture& picture, const Rect& area);

  // iPageWriter
  void Save() override;
  void Restore() override;
  void Clip(const PDF::Element& path) override;
  bool BeginForm(const PDF::Element& form) override;
  void EndForm() override;
  void Add(const PDF::Element& element, int32_t place) override;
  void EndText(const PDF::Element& end) override;

private:
  struct Canvas {
    std::string attributes, properties;
    std::optional<Rect> box;  // that it clips to
  };
  struct Level {
    std::vector<Canvas> waiting;  // for something to be shown in them
    int open = 0;
    Rect clip;
    bool is_translucent = false;  // as a whole
  };
  void ClipTo(const Rect& box);
  void ClipTo(std::string geometry, const Rect& box);
  void OpenCanvases();
  void FinishText() { m_out.text.Finish(m_out.markup); }

  // What `read` makes is markup of its own, in another space. Empty when such things lie in each other too deep.
  std::string Capture(const Matrix2D& to_page, const Rect& box, const std::function<void()>& read);

  bool IsOutside(const PDF::Element& element) const;
  void NoteBlending(const PDF::GState& state);

  // Brushes; empty when the format has none for it. `to_element` leads from the page to the space of what is painted.
  struct Tint {
    bool fill;
    double opacity;
    Matrix2D to_element;
  };
  std::string GetBrush(const PDF::GState& state, const Tint& tint);
  std::string GetTileBrush(const PDF::GState& state, const Tint& tint, const Matrix2D& to_page);
  std::string GetMaskBrush(const PDF::GState& state);
  // The next canvas lets through what the state's soft mask does; false when that is nothing.
  bool BeginMask(const PDF::GState& state);

  // The element that is read now, as pixels
  void AddDrawn(double resolution);
  // False when it must be drawn
  bool AddElement(const PDF::Element& element, int32_t place);
  bool AddPath(PathView path, const PDF::Element& element, bool fills, bool strokes);
  bool AddShading(const PDF::Element& element);
  bool AddImage(const PDF::Element& image);
  bool AddText(const PDF::Element& text, int32_t place);
  void AddGlyphs(const PDF::Element& text, int32_t place, const std::string& fill);

  XpsShared& m_shared;
  PDF::Page m_page;
  const PDF::ScratchDoc* m_copies;
  double m_width, m_height;
  PDF::PageWalk* m_walk = nullptr;
  std::set<std::string> m_parts;
  std::map<std::string, std::string> m_captured;  // tiles and masks, by what they were made from
  std::vector<GlyphPlace> m_glyph_places;
  int32_t m_glyph_count = 0;
  uint32_t m_element_count = 0;
  size_t m_brush_size = 0;  // of all that hold content
  bool m_blends = false;

  struct Output {
    Matrix2D to_page;
    std::string markup;
    std::vector<Level> levels;
    XpsText text;
    std::string text_clip;  // outlines of texts since the last end of one
    int hidden = 0;         // forms that are open within one that was drawn as pixels
  };
  Output m_out;
  int m_depth = 0;  // of captures
};

}  // namespace qox::XPS
