// Colours, borders, opacity and rotation of annotations.
#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/annot/Annot.h"
#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Indexed by BorderStyle::Style, for reading and writing, so the order must be that of the
// enumeration.
constexpr const char* kStyleNames[] = {"S", "D", "B", "I", "U"};

// A redaction has its colour in /OC, unless that is a layer.
Obj* FindColor(const Obj& annot) {
  Obj* const own = SDF::HasName(&annot, N::Subtype, "Redact") ? SDF::FindArray(&annot, N::OC) : nullptr;
  return own ? own : annot.FindObj(N::C);
}
// Anything but a dictionary in /OC is overwritten with the colour of a redaction. FindColor looks
// there first and so finds what SetColor has put.
SDF::Key GetColorKey(const Obj& annot) {
  return SDF::HasName(&annot, N::Subtype, "Redact") && !SDF::FindDict(&annot, N::OC) ? N::OC : N::C;
}

// A missing element, or one that isn't a number, leaves the caller's default in place.
void ReadNumber(const Obj& array, size_t index, double& number) {
  if (index < array.Size() && array.GetAt(index)->IsNumber()) number = array.GetAt(index)->GetNumber();
}

void ReadBorderDict(const Obj& dict, BorderStyle& border) {
  if (const Obj* const width = SDF::FindNumber(&dict, N::W)) border.width = width->GetNumber();
  // An unknown or missing name leaves the border unbroken.
  for (uint32_t style = 0; style < std::size(kStyleNames); ++style)
    if (SDF::HasName(&dict, N::S, kStyleNames[style])) border.style = BorderStyle::Style(style);
  const Obj* const dash = SDF::FindArray(&dict, N::D);
  for (size_t i = 0; dash && i < dash->Size(); ++i)
    if (dash->GetAt(i)->IsNumber()) border.dash.push_back(dash->GetAt(i)->GetNumber());
}

void ReadBorderArray(const Obj& array, BorderStyle& border) {
  ReadNumber(array, 2, border.width);
  if (array.Size() < 4) return;
  const Obj& dash = *array.GetAt(3);
  for (size_t i = 0; dash.IsArray() && i < dash.Size(); ++i)
    if (dash.GetAt(i)->IsNumber() && dash.GetAt(i)->GetNumber() > 0) border.dash.push_back(dash.GetAt(i)->GetNumber());
  // A fourth element without any usable length hides the border: [0 0 1 [0]] gets width 0. An
  // empty array, as in [0 0 1 []], leaves it solid with width 1.
  if (!dash.IsArray() || (dash.Size() && border.dash.empty())) border.width = 0;
}

void PutDash(Obj& array, const std::vector<double>& dash) {
  for (const double length : dash) array.PushBackNumber(length);
}

double ReadOpacity(const Obj* opacity) { return opacity ? opacity->GetNumber() : 1; }

// Widgets and screens have their angle in /R of the /MK dictionary, other kinds in their own
// /Rotate. Reading and writing must both ask here, or they would use different entries.
bool KeepsRotationInAppearance(const Obj& annot) {
  return SDF::HasName(&annot, N::Subtype, N::Widget) || SDF::HasName(&annot, N::Subtype, N::Screen);
}

}  // namespace

bool operator==(const BorderStyle& a, const BorderStyle& b) {
  // Patterns of different length are unequal, because std::equal gets both ends.
  return a.style == b.style && AlmostEqual(a.hr, b.hr) && AlmostEqual(a.width, b.width) && AlmostEqual(a.vr, b.vr) &&
         std::equal(a.dash.begin(), a.dash.end(), b.dash.begin(), b.dash.end(), AlmostEqual);
}

std::vector<double> BorderStyle::GetDrawnDash() const {
  if (dash.empty() && style == e_dashed) return {3};
  // A negative length or nothing but zeros can't be drawn as dashes, and the empty result means a
  // solid line: {0, 0} gives none, {0, 2} is kept. The style isn't asked, so lengths count for
  // other styles, too.
  const bool is_usable = std::ranges::all_of(dash, [](double length) { return length >= 0; }) &&
                         std::ranges::any_of(dash, [](double length) { return length > 0; });
  return is_usable ? dash : std::vector<double>();
}

int Annot::GetColorCompNum() const { return CountComponents(FindColor(Dict())); }

ColorPt Annot::GetColor() const {
  const Obj* const color = FindColor(Dict());
  // The value for a missing colour is black when read as CMYK. Only GetColorCompNum, being 0,
  // tells that there was none.
  return CountComponents(color) ? ReadComponents(color) : ColorPt(0, 0, 0, 1);
}

ColorPt Annot::GetColorAsRGB() const { return ReadAsRGB(FindColor(Dict())); }

ColorPt Annot::GetColorAsCMYK() const {
  ColorPt cmyk(0, 0, 0, 1);
  // The components mean nothing without their number, which chooses the space to convert from.
  // Without a colour the result stays black.
  if (const int count = GetColorCompNum()) GetSpaceOfComponents(count).Convert2CMYK(GetColor(), cmyk);
  return cmyk;
}

ColorPt Annot::GetColorAsGray() const {
  ColorPt gray;
  if (const int count = GetColorCompNum()) GetSpaceOfComponents(count).Convert2Gray(GetColor(), gray);
  return gray;
}

void Annot::SetColor(const ColorPt& color, int components) {
  Obj& dict = Dict();
  const SDF::Key key = GetColorKey(dict);
  if (components > 0)
    WriteComponents(dict, key, color, components);
  else
    dict.Erase(key);
}

BorderStyle Annot::GetBorderStyle() const {
  const Obj& dict = Dict();
  BorderStyle border;
  const Obj* const array = SDF::FindArray(&dict, N::Border);
  // The radii of the corners come from /Border even when there is a /BS, which isn't read for
  // them.
  if (array) {
    ReadNumber(*array, 0, border.hr);
    ReadNumber(*array, 1, border.vr);
  }
  // Width, style and dashes come from one source and aren't mixed: with a /BS that lacks /W, the
  // width is 1 even if /Border says 5.
  if (const Obj* const style = SDF::FindDict(&dict, N::BS))
    ReadBorderDict(*style, border);
  else if (array)
    ReadBorderArray(*array, border);
  return border;
}

void Annot::SetBorderStyle(const BorderStyle& border, bool border_array_only) {
  Obj& dict = Dict();
  Obj& array = *dict.PutArray(N::Border);
  for (const double number : {border.hr, border.vr, border.width}) array.PushBackNumber(number);
  // The dashes are a nested fourth element. It is left out when there are none, which reads as a
  // solid line.
  if (!border.dash.empty()) PutDash(*array.PushBackArray(), border.dash);
  // A /BS that is already there stays, and GetBorderStyle goes on preferring it for all but the
  // corners.
  if (border_array_only) return;
  Obj& style = *dict.PutDict(N::BS);
  style.PutName(N::Type, N::Border);
  style.PutNumber(N::W, border.width);
  // A style outside the enumeration is written as "S" instead of reading past the table.
  style.PutName(N::S, kStyleNames[border.style < std::size(kStyleNames) ? size_t{border.style} : 0]);
  if (!border.dash.empty()) PutDash(*style.PutArray(N::D), border.dash);
}

double Annot::GetStrokeOpacity() const { return ReadOpacity(Dict().FindObj(N::CA)); }
void Annot::SetStrokeOpacity(double opacity) { Dict().PutNumber(N::CA, opacity); }

double Annot::GetFillOpacity() const {
  const Obj* const opacity = Dict().FindObj(N::ca);
  // Without /ca the fill follows the stroke: a /CA of 0.5 alone makes both 0.5, and
  // SetStrokeOpacity then changes both. Without either, both are 1.
  return opacity ? opacity->GetNumber() : GetStrokeOpacity();
}
void Annot::SetFillOpacity(double opacity) { Dict().PutNumber(N::ca, opacity); }

double Annot::GetRotationInternal() const {
  const Obj& dict = Dict();
  const bool in_appearance = KeepsRotationInAppearance(dict);
  const Obj* const holder = in_appearance ? SDF::FindDict(&dict, N::MK) : &dict;
  const Obj* const angle = holder ? holder->FindObj(in_appearance ? N::R : N::Rotate) : nullptr;
  return angle ? angle->GetNumber() : 0;
}

int32_t Annot::GetRotation() const {
  const int32_t degrees = NearestInt32(GetRotationInternal());
  // Rounded first, so 89.8 gives 90, while 45 gives 0. The result isn't brought into one circle:
  // -90 and 450 come back as they are.
  return degrees % 90 ? 0 : degrees;
}

void Annot::SetRotation(double degrees) {
  Obj& dict = Dict();
  const bool in_appearance = KeepsRotationInAppearance(dict);
  Obj& holder = in_appearance ? SDF::GetOrCreateDict(dict, N::MK) : dict;
  const N key = in_appearance ? N::R : N::Rotate;
  // No rotation is stored as no entry, which reads as 0 again. Only the entry changes here; the
  // appearance turns when it is refreshed or RotateAppearance is called.
  if (AlmostEqual(degrees, 0))
    holder.Erase(key);
  else
    holder.PutNumber(key, degrees);
}

}  // namespace qox::PDF
