#include "pdf/annot/Widget.h"

#include "base/core/Exception.h"
#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr const char* kCaptions[] = {"CA", "RC", "AC"};
constexpr const char* kIcons[] = {"I", "RI", "IX"};
constexpr const char* kConditions[] = {"A", "B", "S", "N"};
constexpr const char* kHighlights[] = {"N", "I", "O", "P", "T"};

template <size_t kCount>
const char* KeyOf(const char* const (&keys)[kCount], uint32_t index, uint32_t otherwise) {
  return keys[index < kCount ? index : otherwise];
}

}  // namespace

// Callers know this error by its small letter.
Obj& Control::Owner() const {
  QOX_REQUIRE_AS("IsValid()", IsValid(), "operation on invalid object");
  return *m_dict;
}
Obj* Control::FindCharacteristic(SDF::Key key) const {
  const Obj* const appearances = Owner().FindObj(N::MK);
  return appearances ? appearances->FindObj(key) : nullptr;
}
Obj& Control::Characteristics() { return SDF::GetOrCreateDict(Owner(), N::MK); }
Obj& Control::Fit() { return SDF::GetOrCreateDict(Characteristics(), N::IF); }

int Control::GetBorderColorCompNum() const { return CountComponents(FindCharacteristic(N::BC)); }
ColorPt Control::GetBorderColor() const { return ReadComponents(FindCharacteristic(N::BC)); }
void Control::SetBorderColor(const ColorPt& color, int components) {
  WriteComponents(Characteristics(), N::BC, color, components);
}
int Control::GetBackgroundColorCompNum() const { return CountComponents(FindCharacteristic(N::BG)); }
ColorPt Control::GetBackgroundColor() const { return ReadComponents(FindCharacteristic(N::BG)); }
void Control::SetBackgroundColor(const ColorPt& color, int components) {
  WriteComponents(Characteristics(), N::BG, color, components);
}

UString Control::GetCaption(State state) const {
  const Obj* const text = FindCharacteristic(KeyOf(kCaptions, state, e_down));
  return text && text->IsString() ? text->GetAsPDFText() : UString();
}
void Control::SetCaption(const UString& text, State state) {
  Characteristics().PutText(KeyOf(kCaptions, state, e_down), text);
}

Obj* Control::GetIcon(State state) const { return FindCharacteristic(KeyOf(kIcons, state, e_down)); }
void Control::SetIcon(Obj* icon, State state) {
  QOX_REQUIRE(icon, "The value can't be NULL (0)");
  Characteristics().PutCopy(KeyOf(kIcons, state, e_down), *icon);
}

int32_t Control::GetIconCaptionRelation() const {
  const Obj* const relation = FindCharacteristic(N::TP);
  return relation && relation->IsNumber() ? static_cast<int32_t>(relation->GetNumber()) : 0;
}
void Control::SetIconCaptionRelation(int32_t relation) { Characteristics().PutNumber(N::TP, relation); }

IconFit Control::GetIconFit() const {
  IconFit fit;
  const Obj* const entries = FindCharacteristic(N::IF);
  if (!entries || !entries->IsDict()) return fit;
  for (uint32_t i = 0; i < std::size(kConditions); ++i)
    if (SDF::HasName(entries, "SW", kConditions[i])) fit.scales = IconFit::Condition(i);
  fit.is_proportional = !SDF::HasName(entries, N::S, N::A);
  if (const Obj* const whole = SDF::FindLive(entries, "FB")) fit.covers_border = whole->GetBool();
  const Obj* const shares = SDF::FindArray(entries, N::A);
  if (shares && shares->Size() == 2) {
    fit.left = shares->GetAt(0)->GetNumber();
    fit.bottom = shares->GetAt(1)->GetNumber();
  }
  return fit;
}
void Control::SetScaleCondition(IconFit::Condition condition) {
  Fit().PutName("SW", KeyOf(kConditions, condition, IconFit::e_always));
}
void Control::SetScaleType(bool is_proportional) { Fit().PutName(N::S, is_proportional ? N::P : N::A); }
void Control::SetFitFull(bool covers_border) { Fit().PutBool("FB", covers_border); }
void Control::SetHIconLeftOver(double share) { SetLeftOver(0, share); }
void Control::SetVIconLeftOver(double share) { SetLeftOver(1, share); }
void Control::SetLeftOver(size_t index, double share) {
  const IconFit old = GetIconFit();
  Obj& shares = *Fit().PutArray(N::A);
  shares.PushBackNumber(index == 0 ? share : old.left);
  shares.PushBackNumber(index == 1 ? share : old.bottom);
}

Action Control::GetAction() const { return Action(Dict().FindObj(N::A)); }
void Control::SetAction(const Action& action) {
  QOX_REQUIRE(action.IsValid(), "The value can't be NULL (0)");
  Dict().PutCopy(N::A, *action.GetSDFObj());
}

Widget::HighlightingMode Widget::GetHighlightingMode() const {
  const Obj* const mode = Dict().FindObj(N::H);
  for (uint32_t i = 0; mode && i < std::size(kHighlights); ++i)
    if (mode->IsName(kHighlights[i])) return HighlightingMode(i);
  return e_invert;
}
void Widget::SetHighlightingMode(HighlightingMode mode) { Dict().PutName(N::H, KeyOf(kHighlights, mode, e_invert)); }

}  // namespace qox::PDF
