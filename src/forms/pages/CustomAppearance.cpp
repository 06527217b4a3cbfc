// Tells appearances that the library would draw itself from those that somebody else has made: by what they paint, as
// programs write the same picture in many ways.
#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "forms/pages/AnnotExport.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/AppearanceArea.h"
#include "pdf/content/ElementReader.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Places at 10 and 10.02 count as the same, 10 and 10.03 don't.
constexpr double kTolerance = 1. / 40;  // of a point

// What a form paints, in a shape that can be compared. Whatever must match exactly goes into the
// text, and whatever may differ by rounding into the numbers. Both grow in the order of painting,
// so the same elements in another order are another drawing.
struct Drawing {
  std::string kinds;            // of elements and of the parts of paths
  std::vector<double> numbers;  // places on the page, widths and colours

  bool LooksLike(const Drawing& other) const {
    const auto is_near = [](double a, double b) { return std::abs(a - b) <= kTolerance; };
    // Lists of different lengths are never equal.
    return kinds == other.kinds && std::ranges::equal(numbers, other.numbers, is_near);
  }
  void AddPoint(const Matrix2D& matrix, double x, double y) {
    matrix.Mult(&x, &y);
    numbers.push_back(x);
    numbers.push_back(y);
  }
  void AddColor(const ColorSpace& space, const ColorPt& color) {
    ColorPt rgb;
    const bool is_pattern = space && space.GetType() == ColorSpace::e_pattern;
    // A pattern is only noted as such. Its three numbers are those of a fresh ColorPt, so two
    // patterns aren't told apart here.
    if (is_pattern) kinds += 'P';
    if (space && !is_pattern) space.Convert2RGB(color, rgb);
    for (int i = 0; i < 3; ++i) numbers.push_back(rgb[i]);
  }
  void AddPath(const Element& path, const Matrix2D& matrix) {
    for (const uint8_t code : path.GetPathTypes()) kinds += static_cast<char>('a' + code);
    const auto points = path.GetPathPoints();
    // An odd coordinate at the end is left out rather than read past the end.
    for (size_t i = 0; i + 1 < points.size(); i += 2) AddPoint(matrix, points[i], points[i + 1]);
    kinds += path.IsFilled() ? 'F' : '-';
    kinds += path.IsStroked() ? 'S' : '-';
    if (path.IsStroked()) numbers.push_back(path.GetGState().GetLineWidth());
    for (const double dash : path.GetGState().GetDashes()) numbers.push_back(dash);
  }
};

// Numbers are taken on the page, not in the form, so that two forms with different boxes and
// matrices compare equal when they paint the same in the rectangle.
Drawing Read(Obj& form, const Rect& rect) {
  Drawing drawing;
  const auto area = GetAppearanceArea(rect, form);
  // Without an area nothing is painted, and the empty drawing equals that of a form without
  // painting elements.
  if (!area) return drawing;
  const Matrix2D to_page = FitAppearance(area->placed, rect) * area->matrix;
  ElementReader reader;
  reader.Begin(form, nullptr);
  while (const Element* const element = reader.Next()) {
    if (!IsPaintingElement(*element)) continue;
    const GState& state = element->GetGState();
    const Matrix2D matrix = to_page * element->GetCTM();
    drawing.kinds += std::to_string(element->GetType()) + ' ' + GetBlendModeName(state.GetBlendMode());
    if (state.GetSoftMask()) drawing.kinds += 'M';
    if (element->IsFilled()) drawing.AddColor(state.GetFillColorSpace(), state.GetFillColor());
    if (element->IsStroked()) drawing.AddColor(state.GetStrokeColorSpace(), state.GetStrokeColor());
    drawing.numbers.insert(drawing.numbers.end(), {state.GetFillOpacity(), state.GetStrokeOpacity()});
    if (element->GetType() == Element::e_path) {
      drawing.AddPath(*element, matrix);
    } else if (element->GetType() == Element::e_text) {
      drawing.kinds += element->GetTextString().ConvertToUtf8() + ' ';
      if (const Font& font = state.GetFont()) drawing.kinds += font.GetFamilyName().ToStdString() + ' ';
      // The start of the text is enough, as its letters, font and size are compared as well.
      drawing.AddPoint(matrix * element->GetTextMatrix(), 0, 0);
      drawing.numbers.push_back(state.GetFontSize());
    } else {
      // Other elements are placed by two opposite corners of the unit square.
      drawing.AddPoint(matrix, 0, 0);
      drawing.AddPoint(matrix, 1, 1);
    }
  }
  return drawing;
}

// Of the others, programs differ too much in what they draw.
bool IsComparable(Annot::Type type) {
  constexpr Annot::Type kTypes[] = {Annot::e_line,     Annot::e_square,    Annot::e_circle,    Annot::e_polygon,
                                    Annot::e_polyline, Annot::e_highlight, Annot::e_underline, Annot::e_strike_out,
                                    Annot::e_caret,    Annot::e_ink,       Annot::e_widget};
  return std::ranges::find(kTypes, type) != std::end(kTypes);
}

// Draws the annotation anew into a stream of the scratch document, which leaves its own appearance
// alone, and compares the two. What isn't a stream, or is of a type that can't be compared, is
// never ours and so goes along.
bool IsOurs(Annot annot, Obj& form, const char* state, SDF::Document& scratch) {
  if (!form.IsStream() || !IsComparable(annot.GetType())) return false;
  Obj* const made = scratch.CreateIndirectStream("", 0, nullptr);
  RefreshAppearance(annot, {.active_only = true, .state = state ? state : "", .target = made});
  const Rect wanted = SDF::RectArray(made->FindObj(kWantedRect));
  const Rect rect = annot.GetRect();
  const double sides[] = {wanted.x1 - rect.x1, wanted.y1 - rect.y1, wanted.x2 - rect.x2, wanted.y2 - rect.y2};
  // The rectangle that the new drawing wants has to be that of the annotation. Rounding a side to
  // two decimals moves it by at most 0.005, which still passes.
  if (std::ranges::any_of(sides, [](double distance) { return std::abs(distance) > 0.006; })) return false;
  return Read(form, rect).LooksLike(Read(*made, rect));
}

}  // namespace

bool HasCustomAppearance(Annot annot, SDF::Document& scratch) try {
  const Obj* const appearances = SDF::FindDict(annot.GetSDFObj(), N::AP);
  if (!appearances) return false;
  // Only the normal appearance is compared, so one for the pressed button or the pointer above it
  // decides at once.
  if (appearances->FindObj(N::D) || appearances->FindObj(N::R)) return true;
  Obj* const normal = SDF::FindLive(appearances, N::N);
  if (!normal || !normal->IsDict()) return normal && !IsOurs(annot, *normal, nullptr, scratch);
  // A dictionary has one form for each state, and a single one that differs is enough.
  for (const auto [state, form] : normal->Entries())
    if (!IsOurs(annot, *form, state->c_str(), scratch)) return true;
  return false;
} catch (const Common::Exception&) {  // what can't be compared must not get lost
  return true;
}

}  // namespace qox::PDF
