// Decides for each element of a page's content what the redacted areas leave of it.
#pragma once

#include <set>
#include <vector>

#include "pdf/glyphs/GlyphBoxes.h"
#include "tools/redact/Regions.h"

namespace qox::PDF {

class ContentRedactor final : public ContentJudge {
public:
  ContentRedactor(SDF::Document& doc, const Regions& regions, const ColorPt& content_color)
      : m_doc(doc), m_regions(regions), m_color(content_color) {
    keeps_nothing_unread = true;
  }

  bool IsTouched(const Element& element) override;
  std::vector<bool> ChooseGlyphs(const Element& text) override;
  Fate Decide(Element& element, ElementWriter& out) override;
  const std::vector<Quad>& GetRemoved() const noexcept { return m_removed; }     // places of text and pictures
  const std::set<SDF::Indirect*>& GetFonts() const noexcept { return m_fonts; }  // that lost text

private:
  Regions::Verdict Judge(const Rect& box, bool mostly = false) const {
    return tiling ? m_regions.JudgeTiled(box, *tiling) : m_regions.Judge(box, mostly);
  }
  bool IsTextTouched(const Element& text);
  Fate DecideTextEnd(Element& end, ElementWriter& out);
  Fate DecideMark(const Element& mark);
  Fate DecidePath(Element& path, ElementWriter& out);
  Fate DecideImage(Element& image, ElementWriter& out);
  Fate DecideShading(Element& shading, ElementWriter& out);

  SDF::Document& m_doc;
  const Regions& m_regions;
  ColorPt m_color;
  std::vector<Quad> m_removed;
  std::set<SDF::Indirect*> m_fonts;

  std::vector<PlacedGlyph> m_glyphs;  // of the last text
  std::vector<bool> m_are_kept;
  bool m_has_lost_clip = false, m_has_clip = false;  // of the text since its beginning
  std::vector<bool> m_marks;                         // that are open: whether they stay
};

}  // namespace qox::PDF
