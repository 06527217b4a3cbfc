// How the writer's graphics state follows that of an element. What only an ExtGState can set is collected in one.
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Spaces are compared by the address of their implementation, so two that were built separately
// from the same definition count as different. An empty space gives null and equals another empty
// one.
const Color::ColorSpaceImpl* Identify(const ColorSpace& space) { return space ? &space.GetImpl() : nullptr; }

// A function or a halftone, or the device's own.
void PutDeviceSetting(SDF::Dict& settings, N key, const SDF::Obj* value) {
  // An entry left out of an ExtGState leaves the earlier setting in force, so a return to the
  // device's own has to be written out as the name Default.
  if (value)
    settings.PutCopy(key, *value);
  else
    settings.PutName(key, N::Default);
}

// Far down on a long page, whole units become a step of their own: PDF 1.4 has no large numbers with fractions.
Matrix2D TakeFarSteps(Matrix2D& transform) {
  constexpr double kFar = 32767;
  Matrix2D steps;
  for (double Matrix2D::*const side : {&Matrix2D::m_h, &Matrix2D::m_v}) {
    // Only the offset is split, and each side for itself: 40000.25 becomes a step of 40000 and
    // leaves 0.25 in the transformation, while an offset of 32767 stays whole. With nothing far
    // away the steps remain the identity.
    if (std::abs(transform.*side) <= kFar) continue;
    steps.*side = std::trunc(transform.*side);
    transform.*side -= steps.*side;
  }
  return steps;
}

}  // namespace

// Writes the state without the element itself. The transformation is forgotten afterwards because
// cm accumulates: were it kept, writing the element later would apply it a second time.
void ElementWriter::WriteGStateChanges(Element& element) {
  QOX_REQUIRE_AS("m_doc", m_doc, "No content is being written");
  WriteGState(element, true);
}

// Writes nothing yet. The changes are copied and wait for the next WriteGState; further calls
// before that are merged into the same waiting state.
void ElementWriter::QueueGStateChanges(const Element& element) {
  const GState* gs = &element.GetGState();
  // The cast below is valid for a GStateImpl only, so the kind has to be checked first.
  QOX_REQUIRE_AS("gs->IsGStateImpl()", gs->IsGStateImpl(),
                 "SetDefaultGState must be called with a GState of type GStateImpl");
  const auto& state = static_cast<const GStateImpl&>(*gs);
  if (m_queued)
    m_queued->MergeChanges(state);
  else
    m_queued.emplace(state);
}

// Replaces the state that the writer takes to be in force, without writing an operator. Elements
// that follow are compared with it, so the content must really be read under such a state, or
// differences will be left out.
void ElementWriter::SetDefaultGState(const GState& state) {
  const GState* gs = &state;
  QOX_REQUIRE_AS("gs->IsGStateImpl()", gs->IsGStateImpl(),
                 "SetDefaultGState must be called with a GState of type GStateImpl");
  m_states.Top() = static_cast<const GStateImpl&>(state);
}

// Writes what an element needs before its own operators: queued changes, its state, and for text
// its matrix.
void ElementWriter::WriteGState(Element& element, bool reset_transform) {
  GState& state = element.GetGState();
  // The queue is emptied before anything is written, so its changes go out once.
  if (std::optional<GStateImpl> queued = std::exchange(m_queued, std::nullopt)) {
    // Two states of the same kind are merged and written in one pass, with the element's changes
    // going on top of the queued ones. Another kind of state cannot be merged, so it is written in
    // a second pass after the queue.
    if (state.IsGStateImpl()) queued->MergeChanges(static_cast<const GStateImpl&>(state));
    WriteStateOf(element, *queued);
    if (!state.IsGStateImpl()) WriteStateOf(element, state);
  } else {
    WriteStateOf(element, state);
  }
  if (reset_transform) state.ForgetTransform();
  // The text matrix has to follow the state: WriteTextMatrix may choose T*, which depends on the
  // leading that WriteStateOf has just recorded and written.
  const Element::Type type = element.GetType();
  if ((type == Element::e_text || type == Element::e_text_new_line) && element.HasTextMatrix())
    WriteTextMatrix(element);
}

// Set by the element, but not by the content so far: written even when the value is the same.
bool ElementWriter::IsNew(const GState& wanted, GState::Attribute attribute) const {
  // Equality with the writer's starting values proves little, since a form, for one, begins with
  // the graphics state of whoever draws it.
  return wanted.IsChanged(attribute) && !m_states.Top().IsChanged(attribute);
}

// True when the attribute has to be written.
template <class T>
bool ElementWriter::Follow(const GState& wanted, GState::Attribute attribute, T (GState::*get)() const noexcept,
                           void (GState::*set)(T)) {
  // The recorded state changes here, before any output. A caller that gets true must therefore
  // write the operator, or the content falls behind what the writer believes.
  GState& now = m_states.Top();
  const T value = (wanted.*get)();
  // The comparison is exact, without a tolerance. Functions and halftones come as pointers, so an
  // equal copy of one counts as a change.
  if (value == (now.*get)() && !IsNew(wanted, attribute)) return false;
  (now.*set)(value);
  return true;
}

// Serves the attributes that have an operator with a single number as its operand.
template <class T>
void ElementWriter::FollowWith(const char* op, const GState& wanted, GState::Attribute attribute,
                               T (GState::*get)() const noexcept, void (GState::*set)(T)) {
  if (!Follow(wanted, attribute, get, set)) return;
  // Text runs that still wait belong to the state before this change, so they have to go out ahead
  // of the operator.
  Flush();
  Write({static_cast<double>((wanted.*get)())}, op);
}

// Compares the wanted state with the top of m_states, writes what differs and records it there.
// The transformation is the exception: it is relative to what was written before, so it is written
// whenever it is not the identity and has no recorded counterpart here.
void ElementWriter::WriteStateOf(Element& element, const GState& wanted) {
  GState& now = m_states.Top();
  // The size of a glyph has to come first in its procedure.
  if (const auto metrics = wanted.GetType3GlyphMetrics();
      !std::ranges::equal(metrics, now.GetType3GlyphMetrics()) || IsNew(wanted, GState::e_type3_glyph_metrics)) {
    now.SetType3GlyphMetrics(metrics);
    for (const double number : metrics) {
      Flush();
      WriteNumber(number);
      m_out.WriteUChar(' ');
    }
    // Two numbers are the advance alone and take d0. With the four numbers of a box after them the
    // operator is d1, which makes the glyph a stencil. Empty metrics are recorded but write
    // nothing.
    if (!metrics.empty()) WriteOperator(metrics.size() == 2 ? "d0" : "d1");
  }
  // A copy, because a soft mask may need part of the way written before its gs operator;
  // WriteExtGState then leaves just the remainder in it.
  Matrix2D transform = wanted.GetTransform();
  WriteExtGState(element, wanted, transform);
  // The steps have to go first, since a cm works inside those before it. With a scale of 2 and an
  // offset of 40000.25, a step of 40000 written after the scale would move by 80000.
  if (const Matrix2D steps = TakeFarSteps(transform); steps != Matrix2D()) {
    Flush();
    WriteMatrix(steps, " cm");
  }
  if (transform != Matrix2D()) {
    Flush();
    WriteMatrix(transform, " cm");
  }
  // The operand is a name and not a number, so FollowWith cannot serve here.
  if (Follow(wanted, GState::e_rendering_intent, &GState::GetRenderingIntent, &GState::SetRenderingIntent)) {
    Out().WriteUChar('/');
    m_out.WriteString(GetRenderingIntentName(wanted.GetRenderingIntent()));
    WriteOperator(" ri");
  }
  // The flag means fill: stroke colours go first, then fill colours.
  WriteColors(false, wanted);
  WriteColors(true, wanted);
  FollowWith(" i", wanted, GState::e_flatness, &GState::GetFlatness, &GState::SetFlatness);
  FollowWith(" J", wanted, GState::e_line_cap, &GState::GetLineCap, &GState::SetLineCap);
  FollowWith(" j", wanted, GState::e_line_join, &GState::GetLineJoin, &GState::SetLineJoin);
  FollowWith(" w", wanted, GState::e_line_width, &GState::GetLineWidth, &GState::SetLineWidth);
  FollowWith(" M", wanted, GState::e_miter_limit, &GState::GetMiterLimit, &GState::SetMiterLimit);
  WriteDashes(wanted);
  FollowWith(" Tc", wanted, GState::e_char_spacing, &GState::GetCharSpacing, &GState::SetCharSpacing);
  FollowWith(" Tw", wanted, GState::e_word_spacing, &GState::GetWordSpacing, &GState::SetWordSpacing);
  FollowWith(" Tz", wanted, GState::e_horizontal_scale, &GState::GetHorizontalScale, &GState::SetHorizontalScale);
  FollowWith(" TL", wanted, GState::e_leading, &GState::GetLeading, &GState::SetLeading);
  // Font and size share one operator, as the dashes and their phase do, so a change of either one
  // writes both.
  WriteFont(wanted);
  FollowWith(" Tr", wanted, GState::e_text_render_mode, &GState::GetTextRenderMode, &GState::SetTextRenderMode);
  FollowWith(" Ts", wanted, GState::e_text_rise, &GState::GetTextRise, &GState::SetTextRise);
}

// Gathers the changed settings in one dictionary, so that a single gs operator sets them together.
// The transformation may come back changed, see PutSoftMask.
void ElementWriter::WriteExtGState(const Element& element, const GState& wanted, Matrix2D& transform) {
  SDF::Dict settings;
  // A mode that ranks below compatible is written as compatible, but recorded as it was given, so
  // the same value does not count as a change next time.
  if (Follow(wanted, GState::e_blend_mode, &GState::GetBlendMode, &GState::SetBlendMode))
    settings.PutName(N::BM, GetBlendModeName(std::max(wanted.GetBlendMode(), BlendMode::compatible)));
  PutSoftMask(element, wanted, transform, settings);
  if (Follow(wanted, GState::e_fill_opacity, &GState::GetFillOpacity, &GState::SetFillOpacity))
    settings.PutNumber(N::ca, wanted.GetFillOpacity());
  if (Follow(wanted, GState::e_stroke_opacity, &GState::GetStrokeOpacity, &GState::SetStrokeOpacity))
    settings.PutNumber(N::CA, wanted.GetStrokeOpacity());
  if (Follow(wanted, GState::e_ais_flag, &GState::GetAISFlag, &GState::SetAISFlag))
    settings.PutBool(N::AIS, wanted.GetAISFlag());
  // Both calls have to run, because Follow also records the value. Joined by || in one condition,
  // the second would be skipped whenever the first returns true.
  const bool has_new_stroke =
      Follow(wanted, GState::e_stroke_overprint, &GState::GetStrokeOverprint, &GState::SetStrokeOverprint);
  const bool has_new_fill =
      Follow(wanted, GState::e_fill_overprint, &GState::GetFillOverprint, &GState::SetFillOverprint);
  if (has_new_stroke || has_new_fill) {
    // Both entries are written even if one changed: in PDF an OP without an op sets the overprint
    // of fills too.
    settings.PutBool(N::OP, wanted.GetStrokeOverprint());
    settings.PutBool(N::op, wanted.GetFillOverprint());
  }
  if (Follow(wanted, GState::e_overprint_mode, &GState::GetOverprintMode, &GState::SetOverprintMode))
    settings.PutNumber(N::OPM, wanted.GetOverprintMode());
  if (Follow(wanted, GState::e_auto_stroke_adjust, &GState::GetAutoStrokeAdjust, &GState::SetAutoStrokeAdjust))
    settings.PutBool(N::SA, wanted.GetAutoStrokeAdjust());
  if (Follow(wanted, GState::e_smoothness, &GState::GetSmoothnessTolerance, &GState::SetSmoothnessTolerance))
    settings.PutNumber(N::SM, wanted.GetSmoothnessTolerance());
  if (Follow(wanted, GState::e_transfer_funct, &GState::GetTransferFunct, &GState::SetTransferFunct))
    PutDeviceSetting(settings, N::TR2, wanted.GetTransferFunct());
  if (Follow(wanted, GState::e_black_gen_funct, &GState::GetBlackGenFunct, &GState::SetBlackGenFunct))
    PutDeviceSetting(settings, N::BG2, wanted.GetBlackGenFunct());
  if (Follow(wanted, GState::e_ucr_funct, &GState::GetUCRFunct, &GState::SetUCRFunct))
    PutDeviceSetting(settings, N::UCR2, wanted.GetUCRFunct());
  if (Follow(wanted, GState::e_halftone, &GState::GetHalftone, &GState::SetHalftone))
    PutDeviceSetting(settings, N::HT, wanted.GetHalftone());
  if (Follow(wanted, GState::e_text_knockout, &GState::IsTextKnockout, &GState::SetTextKnockout))
    settings.PutBool(N::TK, wanted.IsTextKnockout());
  // Without a change there is neither a resource nor an operator.
  if (settings.Size() == 0) return;
  const std::string name = m_names.GetExtGStateName(settings);
  Out().WriteUChar('/');
  m_out.WriteString(name);
  WriteOperator(" gs");
}

// A mask lies where the transformation puts it that holds when it is set. What remains of the element's own comes after
// it.
void ElementWriter::PutSoftMask(const Element& element, const GState& wanted, Matrix2D& transform,
                                SDF::Dict& settings) {
  GStateImpl& now = m_states.Top();
  const SoftMask* mask = wanted.GetSoftMask();
  const SDF::Obj* dictionary = mask ? mask->GetSDFObj() : nullptr;
  const SDF::Obj* current = now.GetSoftMask() ? now.GetSoftMask()->GetSDFObj() : nullptr;
  const Matrix2D& place = wanted.GetSoftMaskTransform();
  // The place of a mask counts as part of it: the same dictionary under another transformation has
  // to be set again. Without a mask the place does not matter.
  if (dictionary == current && (!mask || place == now.GetSoftMaskTransform()) && !IsNew(wanted, GState::e_soft_mask))
    return;
  if (mask && !place.IsZero()) {
    // The element's CTM already contains its own transformation; taking that out gives the system
    // the content is in now, and the product leads from there to the mask's place. On an untouched
    // page, an element scaled by 2 with a mask placed at a shift of 10 0 gives to_mask as that
    // shift.
    const Matrix2D to_mask = transform * element.GetCTM().Inverse() * place;
    if (!to_mask.IsIdentity()) {
      Flush();
      WriteMatrix(to_mask, " cm");
      // Takes back what was just written, so that both cm together still give the element's
      // transformation. In the example a scale of 2 with an offset of -10 remains.
      transform = to_mask.Inverse() * transform;
    }
  }
  now.SetSoftMask(mask, place);
  // The end of a mask has to be written as the name None, since a missing entry would leave the
  // old mask in force.
  if (dictionary)
    settings.PutCopy(N::SMask, *dictionary);
  else
    settings.PutName(N::SMask, N::None);
}

// Brings the colour space and then the colour of one side, fill or stroke, up to date. The order
// matters, as setting a space also resets its colour to the initial one.
void ElementWriter::WriteColors(bool fill, const GState& wanted) {
  GState& now = m_states.Top();
  const ColorSpace& space = fill ? wanted.GetFillColorSpace() : wanted.GetStrokeColorSpace();
  const ColorPt& color = fill ? wanted.GetFillColor() : wanted.GetStrokeColor();
  const bool has_new_space = Identify(space) != Identify(fill ? now.GetFillColorSpace() : now.GetStrokeColorSpace()) ||
                             IsNew(wanted, fill ? GState::e_fill_cs : GState::e_stroke_cs);
  const ColorSpace::Type type = space.GetType();
  // Relies on the order of the enumeration, in which gray, RGB and CMYK come first; the table of
  // operators below is indexed by the same values.
  const bool is_device = type <= ColorSpace::e_device_cmyk;
  if (has_new_space) {
    fill ? now.SetFillColorSpace(space) : now.SetStrokeColorSpace(space);
    const SDF::Obj* object = space.GetSDFObj();
    Flush();
    // A pattern space without a base is just a name and can stand in the content directly. One
    // with a base for uncoloured patterns has to be a resource. Device spaces write nothing here,
    // because their colour operators set the space as well.
    if (type == ColorSpace::e_pattern && object->IsName())
      WriteOperator(fill ? "/Pattern cs" : "/Pattern CS");
    else if (!is_device)
      WriteResource(N::ColorSpace, "CS", *object, fill ? " cs\r" : " CS\r");
  }
  const int count = space.GetComponentNum();
  if (type == ColorSpace::e_pattern) return WritePattern(fill, wanted, has_new_space);

  const ColorPt& current = fill ? now.GetFillColor() : now.GetStrokeColor();
  // A new space forces the colour out even when the numbers agree: for a device space the colour
  // operator is the only one that sets the space.
  bool differs = has_new_space || IsNew(wanted, fill ? GState::e_fill_color : GState::e_stroke_color);
  for (int i = 0; i < count && !differs; ++i) differs = color[i] != current[i];
  if (!differs) return;
  fill ? now.SetFillColor(color) : now.SetStrokeColor(color);
  Flush();
  for (int i = 0; i < count; ++i) {
    WriteNumber(color[i]);
    m_out.WriteUChar(' ');
  }
  constexpr const char* kDeviceOperators[][2] = {{"G", "g"}, {"RG", "rg"}, {"K", "k"}};
  // An RGB fill has type 1 and fill as 1, which picks rg. Other spaces take scn or SCN, which also
  // serve ICC based, Separation and DeviceN spaces.
  WriteOperator(is_device ? kDeviceOperators[type][fill] : fill ? "scn" : "SCN");
}

// Called by WriteColors after the space has been written; has_new_space then forces the pattern
// out even if it is the same object as before.
void ElementWriter::WritePattern(bool fill, const GState& wanted, bool has_new_space) {
  GState& now = m_states.Top();
  const PatternColor& pattern = fill ? wanted.GetFillPattern() : wanted.GetStrokePattern();
  if (!pattern.IsValid()) return;
  const ColorPt& color = fill ? wanted.GetFillColor() : wanted.GetStrokeColor();
  const ColorPt& current = fill ? now.GetFillColor() : now.GetStrokeColor();
  int count = 0;  // of the components that the pattern is drawn with
  // An uncoloured tiling pattern is a stencil, so its colour goes along as components of the base
  // space. Other patterns bring their own colours and keep the count at 0.
  if (pattern.GetType() == PatternColor::e_uncolored_tiling_pattern) {
    const ColorSpace base = (fill ? wanted.GetFillColorSpace() : wanted.GetStrokeColorSpace()).GetBaseColorSpace();
    if (!base) return;
    count = base.GetComponentNum();
  }
  // Patterns are compared by their object, not by content.
  bool differs = has_new_space || IsNew(wanted, fill ? GState::e_fill_color : GState::e_stroke_color) ||
                 pattern.GetSDFObj() != (fill ? now.GetFillPattern() : now.GetStrokePattern()).GetSDFObj();
  for (int i = 0; i < count && !differs; ++i) differs = color[i] != current[i];
  if (!differs) return;
  fill ? now.SetFillColor(pattern, color) : now.SetStrokeColor(pattern, color);
  Flush();
  for (int i = 0; i < count; ++i) {
    WriteNumber(color[i]);
    m_out.WriteUChar(' ');
  }
  // The name comes after the components: an uncoloured pattern over RGB is written as three
  // numbers, the name and then scn.
  WriteResource(N::Pattern, "PT", *pattern.GetSDFObj(), fill ? " scn\r" : " SCN\r");
}

void ElementWriter::WriteDashes(const GState& wanted) {
  GState& now = m_states.Top();
  const std::span<const double> dashes = wanted.GetDashes();
  if (std::ranges::equal(dashes, now.GetDashes()) && wanted.GetPhase() == now.GetPhase() &&
      !IsNew(wanted, GState::e_dash_pattern))
    return;
  now.SetDashPattern(dashes, wanted.GetPhase());
  // Dashes of 3 and 2 with phase 1 come out as [3 2 ] 1 d; no dashes at all give [] 0 d, a solid
  // line.
  Out().WriteUChar('[');
  for (const double dash : dashes) {
    WriteNumber(dash);
    m_out.WriteUChar(' ');
  }
  m_out.WriteString("] ");
  Write({wanted.GetPhase()}, " d");
}

void ElementWriter::WriteFont(const GState& wanted) {
  GState& now = m_states.Top();
  SDF::Obj* font = wanted.GetFontObj();
  const double size = wanted.GetFontSize();
  // Without a font there is nothing to write, not even a new size, since Tf needs both operands.
  if (!font || (font == now.GetFontObj() && size == now.GetFontSize() && !IsNew(wanted, GState::e_font))) return;
  now.SetFontObj(font, size);
  Flush();
  // Glyphs of a Type 3 font are content of their own and may use resources, so the font is passed
  // to KeepResources before it is named.
  if (SDF::HasName(font, N::Subtype, "Type3")) KeepResources(*font);
  // The font's name is merely the first operand, so a space follows it in place of an operator;
  // the size and Tf complete it.
  WriteResource(N::Font, "F", *font, " ");
  Write({size}, " Tf");
}

}  // namespace qox::PDF
