/*
 * Holds the graphics state, and notes which attributes were set. A setter asks Change for the
 * values, which in GStateImpl also lists the attribute, and then edits the one shared part that it
 * concerns, so that copies go on sharing the others. Getters read through m_now, which in a
 * GStateImpl points to its own values. While colours are locked, Change gives null for the
 * attributes from e_rendering_intent to e_fill_color, so the setters of these must test the
 * result; the others use it at once.
 */
#include "pdf/content/GState.h"

#include <algorithm>

namespace qox::PDF {
namespace {

// The index of a name is the value of its BlendMode, so both lists must keep the same order:
// "Difference" has index 4, like BlendMode::difference.
constexpr const char* kBlendModes[] = {"Compatible", "Normal",     "Multiply",  "Screen",     "Difference", "Darken",
                                       "Lighten",    "ColorDodge", "ColorBurn", "Exclusion",  "HardLight",  "Overlay",
                                       "SoftLight",  "Luminosity", "Hue",       "Saturation", "Color"};
constexpr const char* kRenderingIntents[] = {"AbsoluteColorimetric", "RelativeColorimetric", "Saturation",
                                             "Perceptual"};

}  // namespace

BlendMode GetBlendModeFromName(StringRef name) {
  const auto found = std::find(std::begin(kBlendModes), std::end(kBlendModes), name);
  return found == std::end(kBlendModes) ? BlendMode::unknown : static_cast<BlendMode>(found - kBlendModes);
}

const char* GetBlendModeName(BlendMode mode) {
  // As an unsigned number, unknown (-1) becomes 4294967295, so that one comparison catches values
  // off both ends.
  const auto index = static_cast<uint32_t>(mode);
  return index < std::size(kBlendModes) ? kBlendModes[index] : "";
}

RenderingIntent GetRenderingIntentType(StringRef name) {
  const auto found = std::find(std::begin(kRenderingIntents), std::end(kRenderingIntents), name);
  // A name that isn't found gives the distance to the end, 4, which is just
  // RenderingIntent::unknown. A new name therefore needs a new enumerator before unknown.
  return static_cast<RenderingIntent>(found - kRenderingIntents);
}

const char* GetRenderingIntentName(RenderingIntent intent) {
  return kRenderingIntents[intent < RenderingIntent::unknown ? static_cast<size_t>(intent) : 1];
}

GState::Colors::Colors() : space(ColorSpace::CreateDeviceGray()) {}

std::span<const double> GState::GetDashes() const noexcept {
  const auto& dashes = m_now->line->dashes;
  return dashes ? std::span<const double>(*dashes) : std::span<const double>();
}

std::span<const double> GState::GetType3GlyphMetrics() const noexcept {
  return {m_now->device->type3_metrics.data(), m_now->device->type3_metrics_count};
}

const SoftMask* GState::GetSoftMask() const noexcept {
  const SoftMask& mask = m_now->paint->soft_mask;
  return mask.IsValid() ? &mask : nullptr;
}

void GState::SetTransform(const Matrix2D& transform) {
  Values& now = *Change(e_transform);
  // Takes the former transform out of the CTM before the new one goes in, so it must run before
  // now.transform is overwritten. With a CTM that scales by 6, of which the transform is 3,
  // setting 5 gives 6 / 3 * 5 = 10.
  now.ctm *= now.transform.Inverse();
  now.ctm *= transform;
  now.transform = transform;
}

void GState::Concat(const Matrix2D& matrix) {
  Values& now = *Change(e_transform);
  now.ctm *= matrix;
  now.transform *= matrix;
}

void GState::SetColorSpace(bool fill, const ColorSpace& space) {
  if (!Change(fill ? e_fill_cs : e_stroke_cs)) return;
  // A new space lists the colour as changed too. This call can't give null, because the lock
  // covers both attributes and the first call has passed it.
  Values& now = *Change(fill ? e_fill_color : e_stroke_color);
  Colors& colors = (fill ? now.fill : now.stroke).Edit();
  colors.space = space;
  // The definition belonged to the former space. GStateImpl::SetColorSpace puts the new one in
  // after this.
  colors.space_definition.reset();
  if (IsGStateImpl()) space.InitColor(colors.color);
}

void GState::SetColor(bool fill, const ColorPt& color) {
  if (Values* now = Change(fill ? e_fill_color : e_stroke_color)) (fill ? now->fill : now->stroke).Edit().color = color;
}

void GState::SetPattern(bool fill, const PatternColor& pattern) {
  if (Values* now = Change(fill ? e_fill_color : e_stroke_color))
    (fill ? now->fill : now->stroke).Edit().pattern = pattern;
}

void GState::SetStrokeColor(const PatternColor& pattern, const ColorPt& color) {
  SetStrokeColor(pattern);
  SetStrokeColor(color);
}

void GState::SetFillColor(const PatternColor& pattern, const ColorPt& color) {
  SetFillColor(pattern);
  SetFillColor(color);
}

void GState::SetLineWidth(double width) { Change(e_line_width)->line.Edit().width = width; }
void GState::SetLineCap(uint32_t cap) { Change(e_line_cap)->line.Edit().cap = cap; }
void GState::SetLineJoin(uint32_t join) { Change(e_line_join)->line.Edit().join = join; }
void GState::SetMiterLimit(double limit) { Change(e_miter_limit)->line.Edit().miter_limit = limit; }

void GState::SetDashPattern(std::span<const double> dashes, double phase) {
  // Tested before Change is called, so that a refused pattern isn't listed as changed, and the
  // phase stays as well.
  if (std::any_of(dashes.begin(), dashes.end(), [](double dash) { return dash < 0; })) return;
  Line& line = Change(e_dash_pattern)->line.Edit();
  // A new vector each time, since copies of the state may still hold the former one. No dashes are
  // kept as null, which GetDashes turns into an empty span.
  line.dashes = dashes.empty() ? nullptr : std::make_shared<std::vector<double>>(dashes.begin(), dashes.end());
  line.phase = phase;
}

void GState::SetCharSpacing(double spacing) { Change(e_char_spacing)->text.Edit().char_spacing = spacing; }
void GState::SetWordSpacing(double spacing) { Change(e_word_spacing)->text.Edit().word_spacing = spacing; }
void GState::SetHorizontalScale(double percent) { Change(e_horizontal_scale)->text.Edit().horizontal_scale = percent; }
void GState::SetLeading(double leading) { Change(e_leading)->text.Edit().leading = leading; }
void GState::SetFont(const Font& font, double size) {
  Text& text = Change(e_font)->text.Edit();
  text.font = font;
  text.font_obj = font.GetSDFObj();
  text.font_size = size;
}
void GState::SetFontObj(SDF::Obj* dictionary, double size) {
  // This also sets the font's object from the empty font, so the dictionary has to be put in
  // afterwards.
  SetFont({}, size);
  Change(e_font)->text.Edit().font_obj = dictionary;
}
void GState::SetTextRenderMode(uint32_t mode) { Change(e_text_render_mode)->text.Edit().render_mode = mode; }
void GState::SetTextRise(double rise) { Change(e_text_rise)->text.Edit().rise = rise; }
void GState::SetTextKnockout(bool knockout) { Change(e_text_knockout)->text.Edit().knockout = knockout; }

void GState::SetBlendMode(BlendMode mode) { Change(e_blend_mode)->paint.Edit().blend_mode = mode; }
void GState::SetFillOpacity(double opacity) { Change(e_fill_opacity)->paint.Edit().fill_opacity = opacity; }
void GState::SetStrokeOpacity(double opacity) { Change(e_stroke_opacity)->paint.Edit().stroke_opacity = opacity; }
void GState::SetAISFlag(bool alpha_is_shape) { Change(e_ais_flag)->paint.Edit().alpha_is_shape = alpha_is_shape; }

void GState::SetSoftMask(const SoftMask* mask) {
  Paint& paint = Change(e_soft_mask)->paint.Edit();
  paint.soft_mask = SoftMask(mask ? mask->GetSDFObj() : nullptr);
  // The transform of a former mask must not stay with the new one. GStateImpl's version with two
  // arguments fills in the right one after this.
  paint.soft_mask_transform = Matrix2D::ZeroMatrix();
}

void GState::SetRenderingIntent(RenderingIntent intent) {
  if (Values* now = Change(e_rendering_intent)) now->device.Edit().intent = intent;
}
void GState::SetFlatness(double flatness) { Change(e_flatness)->device.Edit().flatness = flatness; }
void GState::SetStrokeOverprint(bool overprint) {
  Change(e_stroke_overprint)->device.Edit().stroke_overprint = overprint;
}
void GState::SetFillOverprint(bool overprint) { Change(e_fill_overprint)->device.Edit().fill_overprint = overprint; }
// Only the lowest eight bits are kept: 257 becomes 1, and -1 becomes 255.
void GState::SetOverprintMode(int32_t mode) { Change(e_overprint_mode)->device.Edit().overprint_mode = mode & 0xFF; }
void GState::SetAutoStrokeAdjust(bool adjust) {
  Change(e_auto_stroke_adjust)->device.Edit().auto_stroke_adjust = adjust;
}
void GState::SetSmoothnessTolerance(double tolerance) { Change(e_smoothness)->device.Edit().smoothness = tolerance; }
void GState::SetTransferFunct(SDF::Obj* function) { Change(e_transfer_funct)->device.Edit().transfer = function; }
void GState::SetBlackGenFunct(SDF::Obj* function) {
  Change(e_black_gen_funct)->device.Edit().black_generation = function;
}
void GState::SetUCRFunct(SDF::Obj* function) { Change(e_ucr_funct)->device.Edit().undercolor_removal = function; }
void GState::SetHalftone(SDF::Obj* halftone) { Change(e_halftone)->device.Edit().halftone = halftone; }

void GState::SetType3GlyphMetrics(std::span<const double> metrics) {
  Device& device = Change(e_type3_glyph_metrics)->device.Edit();
  // With any other count nothing is copied, which also keeps the copy within the array's six
  // places.
  device.type3_metrics_count = metrics.size() == 2 || metrics.size() == 6 ? static_cast<uint32_t>(metrics.size()) : 0;
  std::copy_n(metrics.begin(), device.type3_metrics_count, device.type3_metrics.begin());
}

// Puts the attribute at the head. After e_line_width and then e_font, the head is e_font, its link
// is e_line_width, and the link of that is e_end.
void ChangeList::Add(GState::Attribute attribute) noexcept {
  // Adding the head again would link it to itself, and a walk through the list would never end.
  if (Contains(attribute)) return;
  m_next[attribute] = m_head;
  m_head = attribute;
}

void ChangeList::Clear() noexcept {
  // Not e_end, which is the link of the last listed attribute: Contains would then find every
  // attribute in an empty list.
  std::fill(std::begin(m_next), std::end(m_next), GState::e_unlisted);
  m_head = GState::e_end;
}

// Written out so that m_now points to this object's values and not to those of the other. The base
// only takes the address of m_own, which isn't constructed yet.
GStateImpl::GStateImpl(const GStateImpl& other) noexcept
    : GState(m_own), m_own(other.m_own), m_changes(other.m_changes), m_colors_locked(other.m_colors_locked) {}

// Nobody knows what a shadow has changed, so that everything counts as changed.
GStateImpl::GStateImpl(const GState& other) noexcept : GState(m_own), m_own(*other.m_now) {
  // A GStateImpl behind the reference does know its changes, so its list is taken over as it is.
  if (other.IsGStateImpl()) {
    *this = static_cast<const GStateImpl&>(other);
    return;
  }
  // Starts behind e_transform, which stays unlisted, and leaves out 18, the gap between e_font
  // (17) and e_text_render_mode (19).
  for (int i = e_rendering_intent; i < e_end; ++i)
    if (i != e_font + 1) m_changes.Add(static_cast<Attribute>(i));
}

GStateImpl& GStateImpl::operator=(const GStateImpl& other) noexcept {
  // m_now isn't touched: it goes on pointing to m_own, whose contents are replaced.
  m_own = other.m_own;
  m_changes = other.m_changes;
  m_colors_locked = other.m_colors_locked;
  return *this;
}

GState::Values* GStateImpl::Change(Attribute attribute) {
  // A locked attribute is neither changed nor listed. The test relies on the rendering intent and
  // the colour attributes being neighbours in the enumeration.
  if (m_colors_locked && attribute >= e_rendering_intent && attribute <= e_fill_color) return nullptr;
  m_changes.Add(attribute);
  return &m_own;
}

void GStateImpl::ResetTransform() {
  m_changes.Add(e_transform);
  m_own.transform = {};
}

void GStateImpl::ClearChangeList() {
  m_changes.Clear();
  // The transform counts from the last clearing, so it starts anew together with the list. The CTM
  // and all other values stay.
  m_own.transform = {};
}

void GStateImpl::SetSoftMask(const SoftMask* mask, const Matrix2D& transform) {
  // Must come first, because it sets the mask's transform to zero.
  SetSoftMask(mask);
  m_own.paint.Edit().soft_mask_transform = transform;
}

void GStateImpl::SetColorSpace(bool fill, const ColorSpace& space, std::shared_ptr<SDF::Obj> definition) {
  // Needed here although the setters test the lock too: the definition is written straight into
  // m_own, past Change.
  if (m_colors_locked) return;
  fill ? SetFillColorSpace(space) : SetStrokeColorSpace(space);
  (fill ? m_own.fill : m_own.stroke).Edit().space_definition = std::move(definition);
}

void GStateImpl::MergeChanges(const GStateImpl& later) {
  // Multiplied before m_own is overwritten, as it needs both transforms: scaling by 2 and later by
  // 3 gives 6. The CTM is simply the later one.
  const Matrix2D transform = m_own.transform * later.m_own.transform;
  m_own = later.m_own;
  m_own.transform = transform;
  m_colors_locked = later.m_colors_locked;
  // Only adds to the list, so that what was listed here before remains listed.
  for (int i = 0; i < e_end; ++i)
    if (later.m_changes.Contains(static_cast<Attribute>(i))) m_changes.Add(static_cast<Attribute>(i));
}

}  // namespace qox::PDF
