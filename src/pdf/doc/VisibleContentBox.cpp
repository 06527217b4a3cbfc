// The area that a page visibly paints. Clips count as the rectangles around them.
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/Page.h"
#include "pdf/ocg/Config.h"
#include "pdf/ocg/Context.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using Common::Matrix2D;
using Box = std::optional<Rect>;

void Extend(Box& box, const Rect& r) {
  if (!box) box = r;
  box = Rect(std::min(box->x1, r.x1), std::min(box->y1, r.y1), std::max(box->x2, r.x2), std::max(box->y2, r.y2));
}

// Without an area when they share none.
Rect Intersect(const Rect& a, const Rect& b) {
  Rect both;
  both.IntersectRect(a, b);
  return both;
}

bool IsEmpty(const Rect& r) { return AlmostEqual(r.x1, r.x2) || AlmostEqual(r.y1, r.y2); }

// The boxes of outlines, which are much tighter than what fonts say of their characters.
class GlyphBoxes {
public:
  Box GetTextBox(const Element& text) {
    const GState& state = text.GetGState();
    const Font font = state.GetFont();
    if (font.GetType() == Font::e_Type3) {
      Rect box;
      return text.GetBBox(box) ? Box(box) : Box();
    }
    const double unit = state.GetFontSize() / font.GetUnitsPerEm();
    const Matrix2D to_page = text.GetCTM() * text.GetTextMatrix();
    Box result;
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
      const Box& glyph = Get(font, c->char_code);
      const Matrix2D place(unit * state.GetHorizontalScale() / 100, 0, 0, -unit, c->x,
                           c->y);  // outlines grow downwards
      if (glyph) Extend(result, glyph->Transform(to_page * place));
    }
    if (result && text.IsStroked()) {
      const double half = state.GetLineWidth() / 2;
      const Rect pen =
          Rect(0, 0, half, half)
              .Transform(Matrix2D(text.GetCTM().m_a, text.GetCTM().m_b, text.GetCTM().m_c, text.GetCTM().m_d));
      result->Inflate(pen.x2 - pen.x1, pen.y2 - pen.y1);
    }
    return result;
  }

private:
  const Box& Get(const Font& font, uint32_t code) {
    const auto [place, is_new] = m_boxes.try_emplace({font.GetSDFObj(), code});
    if (is_new && font.GetGlyphPath(code, m_outline)) {
      for (size_t i = 0; i + 1 < m_outline.points.size(); i += 2) {
        const double x = m_outline.points[i], y = m_outline.points[i + 1];
        Extend(place->second, {x, y, x, y});
      }
    }
    return place->second;
  }

  std::map<std::pair<const SDF::Obj*, uint32_t>, Box> m_boxes;
  GlyphOutline m_outline;
};

class ContentBox {
public:
  explicit ContentBox(const Rect& page) : m_clips{page} {}
  const Box& Get() const noexcept { return m_result; }

  void Walk(IPDFElementReader& reader) {
    for (bool has_more = true; has_more;) {
      try {
        const Element* const element = reader.Next();
        has_more = element;
        if (element) Add(*element, reader);
      } catch (const Common::Exception&) {  // what is damaged doesn't show
      }
    }
  }

private:
  void Add(const Element& element, IPDFElementReader& reader) {
    const Element::Type type = element.GetType();
    if (type == Element::e_group_begin) {
      m_clips.push_back(m_clips.back());
    } else if (type == Element::e_group_end) {
      if (m_clips.size() > m_first_clip) m_clips.pop_back();
    } else if (type == Element::e_text_end) {
      if (m_text_clip) m_clips.back() = *m_text_clip;
      m_text_clip.reset();
    } else if (element.IsOCVisible() && !IsEmpty(m_clips.back())) {
      type == Element::e_form ? AddForm(element, reader) : AddShape(element);
    }
  }

  void AddForm(const Element& element, IPDFElementReader& reader) {
    Rect box = m_clips.back();
    if (Rect own; element.GetBBox(own)) {
      own.Normalize();
      box = Intersect(box, own);
    }
    if (IsEmpty(box)) return;
    const IPDFElementReader::Scope content = reader.ScopedFormBegin();
    const size_t depth = m_clips.size(), first = std::exchange(m_first_clip, depth + 1);
    m_clips.push_back(box);
    Walk(reader);
    m_clips.resize(depth);
    m_first_clip = first;
  }

  void AddShape(const Element& element) {
    const bool is_text = element.GetType() == Element::e_text;
    Box box;
    if (is_text) {
      box = m_glyphs.GetTextBox(element);
    } else if (Rect own; element.GetBBox(own)) {
      box = own;
    } else if (element.GetType() == Element::e_shading) {
      box = m_clips.back();
    }
    if (!box) return;
    box->Normalize();
    const Rect visible = Intersect(*box, m_clips.back());
    if (IsPaintingElement(element) && !IsEmpty(visible)) Extend(m_result, visible);
    if (!IsClippingElement(element)) return;
    if (is_text) {
      Extend(m_text_clip, visible);
    } else {
      m_clips.back() = visible;
    }
  }

  std::vector<Rect> m_clips;
  size_t m_first_clip = 1;  // that the content which is open may end
  Box m_text_clip;          // of the text since its beginning
  GlyphBoxes m_glyphs;
  Box m_result;
};

}  // namespace

Rect Page::GetVisibleContentBox() const {
  QOX_REQUIRE(IsValid(), "The page is not valid");
  std::optional<OCG::Context> layers;
  const SDF::Obj* properties = SDF::FindDict(mp_leaf_node->GetDoc()->GetImpl().GetRoot(), SDF::N::OCProperties);
  if (SDF::Obj* config = SDF::FindDict(properties, SDF::N::D)) layers.emplace(OCG::Config(config));
  Rect page = GetCropBox();
  page.Normalize();
  ContentBox content(page);
  ElementReaderImpl reader;
  const IPDFElementReader::Scope scope = reader.ScopedBegin(*this, layers ? &*layers : nullptr);
  content.Walk(reader);
  return content.Get().value_or(Rect());
}

}  // namespace qox::PDF
