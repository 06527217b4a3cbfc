// Writes a page as SVG while a walk reads it. All paths are written where they are on the page, in pixels.
//
// A group with a clip, a mask or an opacity hides from what is in it what lies below. So groups aren't nested for
// clips: each clip names the outer one, and neighbours within the same one share a group. What blends with the page
// stands in a group of its own. What the format can't express becomes a picture in its place, and the text in it stays,
// invisible.
#pragma once

#include <functional>
#include <set>
#include <vector>

#include "convert/pages/PageWalk.h"
#include "convert/paint/PagePictures.h"
#include "convert/svg/paint/SvgDefinitions.h"
#include "convert/svg/paint/SvgFonts.h"
#include "convert/svg/paint/SvgText.h"
#include "pdf/annot/Annot.h"
#include "render/page/RenderPage.h"
#include "tools/flatten/ScratchPage.h"

namespace qox::SVG {

// What the pages of a conversion share.
struct SvgShared {
  const SvgOptions& options;
  SvgFonts& fonts;
  PDF::PagePictures& pictures;
  PDF::RenderPage& renderer;
  SDF::Document& appearances;  // has those of annotations that come without one
};

class SvgPage final : public PDF::iPageWriter {
public:
  // The copies are those that the page belongs to, or null.
  SvgPage(SvgShared shared, const PDF::Page& page, const PDF::ScratchDoc* copies);

  void Read(PDF::OCG::Context* layers);
  void AddAnnots(const PDF::Page& source, PDF::OCG::Context* layers);  // behind the content, with links to the web

  double GetWidth() const noexcept { return m_width; }
  double GetHeight() const noexcept { return m_height; }
  const std::string& GetMarkup() const noexcept { return m_out.markup; }
  const SvgDefinitions& GetDefinitions() const noexcept { return m_definitions; }
  struct UsedPicture {
    std::string id;
    bool is_smooth;  // between its pixels
  };
  const std::map<std::string, UsedPicture>& GetPictures() const noexcept { return m_pictures; }  // by their parts

  // iPageWriter
  void Save() override;
  void Restore() override;
  void Clip(const PDF::Element& path) override;
  bool BeginForm(const PDF::Element& form) override;
  void EndForm() override;
  void Add(const PDF::Element& element, int32_t place) override;
  void EndText(const PDF::Element& end) override;

private:
  struct Level {
    std::string clip;     // the id of the last clip that isn't a rectangle
    Rect box;             // of what shows
    bool is_cut = false;  // by a rectangle, since that clip
    bool is_layer = false;
  };
  void ClipTo(const Rect& box);
  void ClipTo(const std::string& geometry, bool is_winding, const Rect& box);
  void ClipToBox(const Rect& box, const Matrix2D& to_page);
  std::string GetClip();  // as an attribute

  // Until the group changes, elements follow each other in it.
  void OpenGroup(const std::string& effects);
  void CloseGroup();
  void OpenLayer(const std::string& id, const std::string& attributes);  // a group whose content is mixed on its own
  void CloseLayer();
  void FinishText() { m_out.text.Finish(m_out.markup); }

  // What `read` makes is markup of its own, in another space. Empty when such things lie in each other too deep.
  std::string Capture(const Matrix2D& to_page, const Rect& box, const std::function<void()>& read);

  bool IsOutside(const PDF::Element& element) const;
  // Empty: there is none like it in the format.
  std::string DefineMask(const PDF::GState& state);
  std::string DefineTiles(const PDF::GState& state, bool fill);
  std::string GetPaint(const PDF::GState& state, bool fill);  // of a path on the page

  // The element that is read now, as pixels
  void AddDrawn(double resolution, const std::string& effects);
  void AddPicture(const std::string& part, const Matrix2D& unit_square, double opacity, bool is_smooth,
                  const std::string& effects);
  // False when it must be drawn
  bool AddElement(const PDF::Element& element, const std::string& effects);
  bool AddPath(PathView path, const PDF::Element& element, bool fills, bool strokes, const std::string& effects);
  bool AddShading(const PDF::Element& element, const std::string& effects);
  bool AddImage(const PDF::Element& image, const std::string& effects);
  bool AddText(const PDF::Element& text, const std::string& effects);
  void AddGlyphs(const PDF::Element& text, const std::string& paint, const std::string& effects);
  void AddDrawnGlyphs(const PDF::Element& text, const std::string& effects);
  void AddAnnot(const PDF::Annot& annot, uint32_t index);
  void AddLink(const PDF::Annot& annot);

  SvgShared m_shared;
  PDF::Page m_page;
  const PDF::ScratchDoc* m_copies;
  double m_width, m_height;
  PDF::PageWalk* m_walk = nullptr;
  SvgDefinitions m_definitions;
  std::map<std::string, UsedPicture> m_pictures;
  std::map<std::string, std::string> m_captured;  // ids of masks, tiles and glyphs, by what they were made from

  struct Output {
    Matrix2D to_page;
    std::vector<Level> levels;
    std::string markup, group;  // the attributes of the group that is open
    SvgText text;
    std::string text_clip;  // outlines of texts since the last end of one
    int hidden = 0;         // forms that are open within one that was drawn as pixels
  };
  Output m_out;
  int m_depth = 0;  // of captures
};

}  // namespace qox::SVG
