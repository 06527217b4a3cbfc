// The area that content visibly paints. Clips count as the rectangles around them.
#pragma once

#include <optional>
#include <vector>

#include "base/values/Rect.h"
#include "pdf/content/IPDFElementReader.h"

namespace qox::PDF {

class ContentBox {
public:
  enum Owner : uint8_t { page, glyph };
  // Shadings without bounds fill the paper.
  ContentBox(Owner owner, const Rect& clip, const Rect& paper) : m_owner(owner), m_paper(paper), m_clips{clip} {}

  void Add(IPDFElementReader& reader);  // to the end of the content
  const std::optional<Rect>& Get() const noexcept { return m_result; }

private:
  void Add(const Element& element, IPDFElementReader& reader);
  void AddForm(const Element& element, IPDFElementReader& reader);
  void AddShape(const Element& element);
  std::optional<Rect> FindBox(const Element& element) const;

  Owner m_owner;
  Rect m_paper;
  std::vector<Rect> m_clips;
  size_t m_first_clip = 1;          // that the content which is open may end
  std::optional<Rect> m_text_clip;  // of the text since its beginning
  std::optional<Rect> m_result;
};

}  // namespace qox::PDF
