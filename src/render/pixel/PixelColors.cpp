// Colours of documents become those of pixels, and their spot inks find their channels.
#include "base/core/Exception.h"
#include "pdf/colour/ColorSpaceImpl.h"
#include "render/pixel/PixFmt.h"
#include "render/pixel/PixelMath.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF {
namespace {

// Adding 0.5 before the cut rounds to the nearest: 0.5 becomes 127.5, then 128.
uint8_t ToNearestByte(double x) { return static_cast<uint8_t>(Color::Clamp(x) * 255 + 0.5); }

bool HasInks(ColorSpace::Type type) { return type == ColorSpace::e_separation || type == ColorSpace::e_device_n; }

// Colours of a palette are painted as those of the space below it.
ColorSpace WithoutPalette(const ColorSpace& space) {
  if (space.GetType() != ColorSpace::e_indexed) return space;
  const ColorSpace base = space.GetBaseColorSpace();
  // A palette without a base space is returned as it is, so callers may still see an indexed
  // space.
  return base ? base : space;
}

std::string GetInkName(const ColorSpace& space, int component) {
  const SDF::Obj* const array = space.GetSDFObj();
  if (!array || !array->IsArray()) return {};
  // The second entry is the name itself in a Separation space and an array of names in a DeviceN
  // space. An entry that isn't a name gives an empty string.
  const SDF::Obj* name = array->GetAt(1);
  if (name->IsArray()) name = name->GetAt(static_cast<size_t>(component));
  return name->IsName() ? name->GetName() : "";
}

}  // namespace

// For inks the distance from 255 is what gets multiplied. At alpha 128 an amount of 0 becomes 127,
// while 255 stays 255. Alpha 0 is set apart, since the formula would turn it into 255, full ink,
// instead of 0.
void PremultiplyColor(uint8_t* color, int components, bool is_light) noexcept {
  const uint32_t alpha = color[components];
  if (alpha == 255) return;
  for (int i = 0; i < components; ++i) {
    if (is_light)
      color[i] = MulByte(color[i], alpha);
    else
      color[i] = alpha == 0 ? 0 : static_cast<uint8_t>(255 - MulByte(255u - color[i], alpha));
  }
}

// UseColorSpace and ResolveColor both ask here, so the list of inks and the bytes of a colour
// agree as long as the state doesn't change between them. Where the target isn't CMYK, a space
// with a map to CMYK channels counts as process colour; on a CMYK target AddInk sorts its
// components out.
int PixFmt::SpotComponentCount(const ColorSpace& space) const {
  const PaintState& s = m_state;
  const int n = s.target.components;
  if (!s.keeps_spots || !s.channels || s.is_process_only || s.knockout_backdrop || n < 3) return 0;
  const ColorSpace inks = WithoutPalette(space);
  if (!HasInks(inks.GetType()) || (!s.target.IsCMYK() && inks.GetCmykChannelMap())) return 0;
  return std::min(inks.GetComponentNum(), kMaxSpotInks);
}

void PixFmt::ResetColor() noexcept {
  m_inks.clear();
  m_other_channels.clear();
  m_is_overprinted = m_keeps_uninked = m_is_invisible = false;
  // Whether inks are in use decides m_is_plain, so that choice has to be made anew.
  m_is_ready = false;
}

void PixFmt::UseColorSpace(const ColorSpace& space, const Overprint& overprint) {
  ResetColor();
  const PaintState& s = m_state;
  m_is_overprinted = overprint.is_on && s.keeps_spots && !s.is_process_only && !s.knockout_backdrop;
  if (const int count = SpotComponentCount(space)) {
    const ColorSpace inks = WithoutPalette(space);
    for (int i = 0; i < count; ++i) AddInk(inks, i);
    // One ink that goes to a process component or a real channel is enough to make the colour
    // visible.
    m_is_invisible =
        std::all_of(m_inks.begin(), m_inks.end(), [](const Ink& ink) { return ink.channel && ink.channel->is_none; });
  }
  if (!s.channels) return;
  // Runs after AddInk, which may have added channels. Those that the colour doesn't use are
  // gathered, without "None".
  for (const auto& channel : *s.channels) {
    const bool is_used =
        std::any_of(m_inks.begin(), m_inks.end(), [&](const Ink& ink) { return ink.channel == channel.get(); });
    if (!is_used && !channel->is_none) m_other_channels.push_back(channel.get());
  }
}

SpanColor PixFmt::UseColor(const ColorSpace& space, const ColorPt& color, double alpha, const Overprint& overprint) {
  UseColorSpace(space, overprint);
  // Has to follow UseColorSpace, whose reset clears this flag.
  m_keeps_uninked =
      overprint.mode == 1 && m_state.target.IsCMYK() && WithoutPalette(space).GetType() == ColorSpace::e_device_cmyk;
  SpanColor result{};
  ResolveColor(space, color, alpha, result.data());
  return result;
}

void PixFmt::AddInk(const ColorSpace& space, int component) {
  // A component that maps to one of the target's own inks is painted there and needs no channel.
  const int32_t* const processes = space.GetCmykChannelMap() ? space.GetChannelCmykMap() : nullptr;
  if (processes && processes[component] >= 0) {
    m_inks.push_back({processes[component], nullptr});
    return;
  }
  const std::string name = GetInkName(space, component);
  SeparationChannels& channels = *m_state.channels;
  // Channels are shared by name: two spaces that both name an ink "Gold" paint into the same
  // plane.
  const auto found = std::find_if(channels.begin(), channels.end(), [&](const auto& c) { return c->name == name; });
  if (found != channels.end()) {
    SeparationChannel& channel = **found;
    // An ink that was first described by its grey is shown in its colour when one is known.
    if (&channel.space.GetImpl() != &space.GetImpl() && channel.space.GetAlternateColorSpace().GetComponentNum() == 1 &&
        space.GetAlternateColorSpace().GetComponentNum() > 1) {
      channel.space = space;
      channel.component = component;
    }
    m_inks.push_back({-1, &channel});
    return;
  }
  auto channel = std::make_unique<SeparationChannel>();
  channel->name = name;
  channel->space = space;
  channel->component = component;
  channel->is_none = name == "None";
  channel->is_all = name == "All" && space.GetType() == ColorSpace::e_separation;
  channel->Resize(m_state.target.width, m_state.target.height);
  // The pointer is taken before the move, which leaves `channel` null. It stays good when the list
  // grows, as the list holds pointers and the channel itself doesn't move.
  m_inks.push_back({-1, channel.get()});
  channels.push_back(std::move(channel));
}

// Writes the components and then the alpha, already multiplied in. With spot inks these are
// amounts, one for each ink; otherwise they are the target's components as light.
int PixFmt::ResolveColor(const ColorSpace& given_space, const ColorPt& given_color, double alpha, uint8_t* out) const {
  ColorSpace space = given_space;
  ColorPt color = given_color;
  if (space.GetType() == ColorSpace::e_indexed && space.GetBaseColorSpace()) {
    // Rounds to the nearest entry and stays within the palette: 2.6 gives 3, and 7 gives 3 if that
    // is the highest index.
    const double index = std::clamp(given_color[0] + 0.5, 0., static_cast<double>(space.GetHighVal()));
    space.GetBaseColor(static_cast<uint8_t>(index), color);
    // Replaced only after the lookup, which needs the palette. From here on the colour counts as
    // one of the base space.
    space = space.GetBaseColorSpace();
  }
  const ColorSpace::Type type = space.GetType();
  // Inks that are all "None" leave no mark, so their alpha is 0 whatever the caller asked for.
  const uint8_t alpha_byte = HasInks(type) && space.IsNone() ? 0 : ToNearestByte(alpha);
  if (const int inks = SpotComponentCount(space)) {
    for (int i = 0; i < inks; ++i) out[i] = Color::ToByte(color[i]);
    out[inks] = alpha_byte;
    PremultiplyColor(out, inks, false);
    return inks + 1;
  }
  const int n = m_state.target.components;
  if (n == 1) {
    space.Convert2Gray(color, color);
    out[0] = ToNearestByte(color[0]);
  } else if (n == 3) {
    space.Convert2RGB(color, color);
    // Pixels hold blue first, so red, color[0], goes to out[2].
    for (int i = 0; i < 3; ++i) out[i] = ToNearestByte(color[2 - i]);
  } else if (n == 4) {
    if (type != ColorSpace::e_device_cmyk) space.Convert2CMYK(color, color);
    // CMYK pixels hold what the ink leaves of the light: an amount of 0.2 is 51 and is stored as
    // 204. That is why they are premultiplied as light below.
    for (int i = 0; i < 4; ++i) out[i] = static_cast<uint8_t>(255 - ToNearestByte(color[i]));
  }
  out[n] = alpha_byte;
  PremultiplyColor(out, n, true);
  return n + 1;
}

}  // namespace qox::PDF
