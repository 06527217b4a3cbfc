// Writes a page anew, with marks around what belongs to its zones. All else becomes an artifact, and the marks that the
// page had for an earlier structure are gone.
#pragma once

#include "tools/content/Rewrite.h"
#include "tools/tagging/marks/PageContent.h"

namespace qox::PDF::structure_zones {

class MarkWriter final : private ContentJudge {
public:
  explicit MarkWriter(const Font& space_font) : m_space_font(space_font) { judges_each_drawing = true; }
  // The marks of the zones learn what content has them.
  void Write(const Page& page, Content& content);

private:
  struct Place {  // in content that is being written
    Content* content;
    size_t next = 0;  // item
    size_t run = 0;
    bool is_marked = false;
  };

  bool IsTouched(const Element& element) override;
  Fate Decide(Element& element, ElementWriter& out) override;
  void BeginContent(const SDF::Obj& content, const Matrix2D& place) override;
  bool EndContent(ElementWriter& out) override;
  void OnCopy(SDF::Obj& copy) override;

  void BeginMark(const MarkedRun& run, ElementWriter& out) const;
  void WriteParts(Element& text, ElementWriter& out);
  void WriteSpaceBehind(Element& text, ElementWriter& out) const;

  Font m_space_font;
  std::vector<Place> m_places;
  Content::Item* m_item = nullptr;  // that is asked about
  bool m_ends = false, m_begins = false;
  Content* m_page = nullptr;
  Content* m_form = nullptr;   // that will be opened next
  Content* m_ended = nullptr;  // last
};

}  // namespace qox::PDF::structure_zones
