/*
 * Walks through the elements of some content and unites the visible parts of what they paint into
 * one box. The top of m_clips is the clip in force: groups and forms push and pop it, clipping
 * shapes replace it with something smaller, and a shape is cut to it before it counts. Forms are
 * read by recursion, through the same reader and into the same result.
 */
#include "pdf/glyphs/ContentBox.h"

#include <algorithm>
#include <utility>

#include "base/core/Exception.h"
#include "pdf/glyphs/GlyphBoxes.h"

namespace qox::PDF {
namespace {

// Without an area when they share none.
Rect Intersect(const Rect& a, const Rect& b) {
  Rect both;
  both.IntersectRect(a, b);
  return both;
}

bool IsEmpty(const Rect& r) { return AlmostEqual(r.x1, r.x2) || AlmostEqual(r.y1, r.y2); }

}  // namespace

void ContentBox::Add(IPDFElementReader& reader) {
  // An element that throws leaves has_more true, so reading goes on behind it; only a null from
  // Next() ends the loop.
  for (bool has_more = true; has_more;) {
    try {
      const Element* const element = reader.Next();
      has_more = element;
      if (element) Add(*element, reader);
    } catch (const Common::Exception&) {  // what is damaged doesn't show
    }
  }
}

void ContentBox::Add(const Element& element, IPDFElementReader& reader) {
  const Element::Type type = element.GetType();
  if (type == Element::e_group_begin) {
    m_clips.push_back(m_clips.back());
  } else if (type == Element::e_group_end) {
    // A group end without a beginning is ignored. Content can pop just the clips that it pushed
    // itself, so back() has something to return.
    if (m_clips.size() > m_first_clip) m_clips.pop_back();
  } else if (type == Element::e_text_end) {
    // The glyphs of a text object clip as a union, and not before the text ends. Until then later
    // glyphs are still cut to the old clip.
    if (m_text_clip) m_clips.back() = *m_text_clip;
    m_text_clip.reset();
  } else if (element.IsOCVisible() && !IsEmpty(m_clips.back())) {
    type == Element::e_form ? AddForm(element, reader) : AddShape(element);
  }
}

void ContentBox::AddForm(const Element& element, IPDFElementReader& reader) {
  Rect box = m_clips.back();
  if (Rect own; element.GetBBox(own)) {
    own.Normalize();
    box = Intersect(box, own);
  }
  if (IsEmpty(box)) return;
  const IPDFElementReader::Scope content = reader.ScopedFormBegin();
  // With 2 clips before it, the form's box becomes the third and m_first_clip is 3, so surplus
  // group ends in the form can't remove that box. The resize below drops groups that the form left
  // open.
  const size_t depth = m_clips.size(), first = std::exchange(m_first_clip, depth + 1);
  m_clips.push_back(box);
  Add(reader);
  m_clips.resize(depth);
  m_first_clip = first;
}

// The text of a glyph may show that glyph again, so what its font says of all characters has to do there.
std::optional<Rect> ContentBox::FindBox(const Element& element) const {
  if (element.GetType() == Element::e_text &&
      (m_owner == page || element.GetGState().GetFont().GetType() != Font::e_Type3))
    return GetInkBox(element);
  if (Rect own; element.GetBBox(own)) return own;
  if (element.GetType() == Element::e_shading) return m_paper;
  return std::nullopt;
}

void ContentBox::AddShape(const Element& element) {
  std::optional<Rect> box = FindBox(element);
  if (!box) return;
  box->Normalize();
  const Rect visible = Intersect(*box, m_clips.back());
  if (IsPaintingElement(element) && !IsEmpty(visible)) Extend(m_result, visible);
  if (!IsClippingElement(element)) return;
  if (element.GetType() == Element::e_text) {
    Extend(m_text_clip, visible);
  } else {
    m_clips.back() = visible;
  }
}

}  // namespace qox::PDF
