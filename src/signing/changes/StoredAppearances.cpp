#include "signing/changes/StoredAppearances.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "graphics/vector/PathCodes.h"
#include "pdf/annot/Annot.h"
#include "pdf/content/DAParser.h"
#include "pdf/content/ElementReader.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr double kTolerance = 1;

ColorPt ToRGB(const ColorSpace& space, const ColorPt& color) {
  ColorPt rgb;
  space.Convert2RGB(color, rgb);
  return rgb;
}
ColorPt GetFillRGB(const GState& state) { return ToRGB(state.GetFillColorSpace(), state.GetFillColor()); }

// Whether what is painted covers what is there, in the colours that are named: no patterns, no inks of other devices.
bool HasPlainColors(const GState& state) {
  const auto is_plain = [](const ColorSpace& space) {
    const ColorSpace::Type type = space.GetType();
    return type == ColorSpace::e_device_gray || type == ColorSpace::e_device_rgb || type == ColorSpace::e_device_cmyk;
  };
  return is_plain(state.GetFillColorSpace()) && is_plain(state.GetStrokeColorSpace()) &&
         state.GetBlendMode() == BlendMode::normal && !state.GetSoftMask();
}

bool IsUpright(const Matrix2D& matrix) {
  return matrix.m_a > 0 && matrix.m_d > 0 && matrix.m_b == 0 && matrix.m_c == 0;
}

// The colour in which viewers write the field's text.
ColorPt GetTextRGB(const Field& field) {
  ElementBuilderImpl element;
  if (const Obj* const text = field.GetDefaultAppearance())
    DAParser().Parse(element, *text, {field.FindAttribute(N::DR), SDF::FindDict(field.GetForm(), N::DR)});
  return GetFillRGB(element.State());
}

// One whose letters are those that its codes say.
bool IsPlainFont(const Obj* font) {
  const Obj* const descriptor = SDF::FindDict(font, "FontDescriptor");
  const bool is_embedded = descriptor && (descriptor->FindObj("FontFile") || descriptor->FindObj("FontFile2") ||
                                          descriptor->FindObj("FontFile3"));
  return (SDF::HasName(font, N::Subtype, "Type1") || SDF::HasName(font, N::Subtype, "TrueType")) && !is_embedded &&
         !font->FindObj("ToUnicode");
}

// Reads looks that have nothing but text, which can be seen, above a few rectangles.
class PlainAppearance {
public:
  PlainAppearance(const Field& field, const Annot& widget) : m_field(field), m_place(widget.GetRect()) {}

  // Nothing for any other appearance.
  std::optional<UString> Read(Obj& appearance) {
    m_visible = SDF::RectArray(SDF::FindArray(&appearance, N::BBox));
    m_visible.Normalize();
    if (!HasSizeOfPlace() || !HasPlainMatrix(appearance) || appearance.FindObj("OC")) return std::nullopt;
    ElementReader reader;
    reader.Begin(appearance, SDF::FindDict(&appearance, N::Resources));
    while (const Element* const element = reader.Next())
      if (!Take(*element)) return std::nullopt;
    return m_text;
  }

private:
  bool HasSizeOfPlace() const {
    return std::abs((m_visible.x2 - m_visible.x1) - (m_place.x2 - m_place.x1)) <= kTolerance &&
           std::abs((m_visible.y2 - m_visible.y1) - (m_place.y2 - m_place.y1)) <= kTolerance;
  }
  static bool HasPlainMatrix(const Obj& appearance) {
    const Obj* const matrix = appearance.FindObj(N::Matrix);
    if (!matrix) return true;
    constexpr double kIdentity[] = {1, 0, 0, 1, 0, 0};
    if (!matrix->IsArray() || matrix->Size() != std::size(kIdentity)) return false;
    for (size_t i = 0; i < std::size(kIdentity); ++i)
      if (!matrix->GetAt(i)->IsNumber() || matrix->GetAt(i)->GetNumber() != kIdentity[i]) return false;
    return true;
  }

  bool Take(const Element& element) {
    switch (element.GetType()) {
      case Element::e_path:
        return TakePath(element);
      case Element::e_text:
        return TakeText(element);
      case Element::e_marked_content_begin:
        return !element.GetMCTag()->IsName("OC");  // a layer can be off
      default:
        return !IsPaintingElement(element);
    }
  }

  // Many rectangles could be a drawing, and those above the text, or in its colour, could hide it.
  bool TakePath(const Element& path) {
    constexpr size_t kMost = 8;
    constexpr double kWidestLine = 3;
    const auto codes = path.GetPathTypes();
    m_rectangles += codes.size();
    if (m_rectangles > kMost || !std::ranges::all_of(codes, [](uint8_t code) { return code == e_rect; }) ||
        !IsUpright(path.GetCTM()))
      return false;
    Rect box;
    if (path.IsClippingPath() && (codes.size() != 1 || !path.GetBBox(box) || !m_visible.IntersectRect(m_visible, box)))
      return false;
    if (!path.IsFilled() && !path.IsStroked()) return true;
    const GState& state = path.GetGState();
    const double line_width = state.GetLineWidth() * std::max(path.GetCTM().m_a, path.GetCTM().m_d);
    return m_text.Empty() && HasPlainColors(state) && (!path.IsFilled() || !HidesText(GetFillRGB(state))) &&
           (!path.IsStroked() || line_width <= kWidestLine);
  }
  bool HidesText(const ColorPt& background) {
    constexpr double kLeastContrast = 0.25;
    double contrast = 0;
    for (int i = 0; i < 3; ++i) contrast = std::max<double>(contrast, std::abs(background[i] - GetTextColor()[i]));
    return contrast < kLeastContrast;
  }
  const ColorPt& GetTextColor() {
    if (!m_color) m_color = GetTextRGB(m_field);
    return *m_color;
  }

  bool TakeText(const Element& text) {
    const GState& state = text.GetGState();
    Rect box;
    if (!IsPlainFont(state.GetFontObj()) || state.GetTextRenderMode() != 0 || state.GetFillOpacity() != 1 ||
        !HasPlainColors(state) || !GetFillRGB(state).Compare(GetTextColor(), ColorPt::NearlyEqual) ||
        !text.GetBBox(box))
      return false;
    const double middle = (box.y1 + box.y2) / 2;
    if (box.x1 < m_visible.x1 - kTolerance || box.x2 > m_visible.x2 + kTolerance || middle < m_visible.y1 ||
        middle > m_visible.y2 || box.y2 - box.y1 < 2 * kTolerance || !TakePlaces(text))
      return false;
    m_text += text.GetTextString();
    return true;
  }

  // Whether the letters stand upright and in the order of their codes, line by line: else "19" may look like "91".
  bool TakePlaces(const Element& text) {
    const Matrix2D matrix = text.GetCTM() * text.GetTextMatrix();
    const double size = text.GetGState().GetFontSize() * matrix.m_d;
    if (size <= 0 || !IsUpright(matrix) || text.GetGState().GetHorizontalScale() <= 0) return false;
    for (CharIterator at = text.GetCharIterator(); at != text.GetCharIteratorEnd(); at.Next()) {
      Point pen(at->x, at->y);
      matrix.Mult(&pen.x, &pen.y);
      const bool is_next = !m_pen || m_pen->y - pen.y > size / 2 ||
                           (std::abs(m_pen->y - pen.y) < size / 10 && pen.x - m_pen->x > size / 10);
      if (!is_next) return false;
      m_pen = pen;
    }
    return true;
  }

  const Field m_field;
  const Rect m_place;
  Rect m_visible;
  std::optional<ColorPt> m_color;
  size_t m_rectangles = 0;
  std::optional<Point> m_pen;  // at the last letter
  UString m_text;
};

// Lines are broken in one and not in the other.
std::u16string WithoutBlanks(const UString& text) {
  std::u16string letters(text.Body());
  std::erase_if(letters, [](char16_t c) { return c <= u' ' || c == u'\u00A0'; });
  return letters;
}

// What viewers would write into it. A box that is ticked has a mark, whichever.
std::u16string GetExpected(const Field& field, const Obj& widget, Field::Type type) {
  if (type == Field::e_button) return WithoutBlanks(SDF::FindText(SDF::FindDict(&widget, "MK"), "CA"));
  return WithoutBlanks(GetValueText(field, GetFieldValue(field)));
}

// A box shows the state that the value names, or is off when it has no such appearance.
bool ShowsState(const Field& field, const Annot& widget) {
  constexpr double kLargestBox = 30;  // in which nobody could read another text
  const Obj* const value = GetFieldValue(field);
  const Obj* const state = SDF::FindName(widget.GetSDFObj(), N::AS);
  const char* const on = FindOnState(widget.GetSDFObj());
  const bool is_on = on && value && value->IsName(on);
  if (is_on != (state && !state->IsName(kOffState)) || (is_on && !state->IsName(on))) return false;
  Obj* const appearance = widget.GetAppearance();
  if (!appearance) return !is_on;
  const Rect place = widget.GetRect();
  if (is_on) return place.x2 - place.x1 <= kLargestBox && place.y2 - place.y1 <= kLargestBox;
  const auto text = PlainAppearance(field, widget).Read(*appearance);
  return text && WithoutBlanks(*text).empty();
}

bool ShowsValue(const Field& field, const Annot& widget) {
  const Field::Type type = field.GetType();
  if (type == Field::e_check || type == Field::e_radio) return ShowsState(field, widget);
  const std::u16string expected = GetExpected(field, *widget.GetSDFObj(), type);
  Obj* const appearance = widget.GetAppearance();
  if (!appearance) return expected.empty();
  const auto text = PlainAppearance(field, widget).Read(*appearance);
  return text && WithoutBlanks(*text) == expected;
}

}  // namespace

// Also of widgets that the form doesn't have: viewers draw what is on the page.
bool DoAppearancesShowValues(SDF::Document& doc) {
  for (const SDF::Indirect* const page : SDF::ListPages(doc)) {
    const Obj* const notes = SDF::FindArray(page, N::Annots);
    for (size_t i = 0; notes && i < notes->Size(); ++i) {
      Obj* const note = notes->GetAt(i);
      if (!note->IsDict() || !Annot(note).Is(Annot::e_widget)) continue;
      const Field field = Field(note).ResolveFieldDict();
      const Obj* const type = field.FindAttribute(N::FT);
      if (!type || (!type->IsName("Sig") && !ShowsValue(field, Annot(note)))) return false;
    }
  }
  return true;
}

}  // namespace qox::PDF
