// Writes a fixed page while a walk reads its source. All points are written where they are on the page, so that there
// are canvases only for clips and for groups that are translucent.
//
// What the format can't express becomes a picture in its place, and the texts in it stay as invisible ones. Blending
// with what lies below is left out: `BlendsWithPage` tells of it.
#pragma once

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
};

// How long a unit of the page's own space is on the fixed page. Large plans have units of more than a point.
double GetPageScale(const PDF::Page& page);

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
  const Matrix2D& GetMatrix() const noexcept { return m_to_page; }  // from the source
  const std::string& GetMarkup() const noexcept { return m_markup; }
  const std::set<std::string>& GetParts() const noexcept { return m_parts; }  // that it refers to
  bool BlendsWithPage() const noexcept { return m_blends; }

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
    std::string attributes;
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
  void FinishText() { m_text.Finish(m_markup); }

  bool IsOutside(const PDF::Element& element) const;
  void NoteBlending(const PDF::GState& state);
  const SDF::Obj* FindOriginal(const SDF::Obj* object) const;
  void AddDrawn(double resolution);               // the element that is read now, as pixels
  bool AddGradient(const PDF::Element& element);  // false when the format has no brush for it
  void AddPath(PathView path, const PDF::Element& element, bool fills, bool strokes);
  void AddImage(const PDF::Element& image);
  void AddText(const PDF::Element& text);
  void AddGlyphs(const PDF::Element& text, const std::string& fill);

  XpsShared& m_shared;
  PDF::Page m_page;
  const PDF::ScratchDoc* m_copies;
  double m_width, m_height;
  Matrix2D m_to_page;
  PDF::PageWalk* m_walk = nullptr;
  std::string m_markup;
  std::set<std::string> m_parts;
  std::vector<Level> m_levels;
  XpsText m_text;
  std::string m_text_clip;  // outlines of texts since the last end of one
  int m_hidden = 0;         // forms that are open within one that was drawn as pixels
  bool m_blends = false;
};

}  // namespace qox::XPS
