/*
 * Carries the spot inks of a group over to the planes of the target below, matching them by name.
 * MergeGroupInks first lets the group cover the inks it doesn't have itself, then merges its own
 * inks, adding planes for new ones, and at last folds what remains into the group's pixels. Merger
 * does the work for one plane. It reads the alpha of the target's pixels as it was before the
 * group, so this has to come before the group is painted.
 */
#include "render/pixel/GroupInks.h"

#include "render/pixel/InkColors.h"
#include "render/pixel/InkMixing.h"
#include "render/pixel/PixelChunk.h"

namespace qox::PDF {
namespace {

// Keeps references to the state and the group, which must outlive it.
class Merger {
public:
  Merger(const PaintState& state, const GroupInks& group)
      : m_state(state),
        m_group(group),
        m_mix(state.blend_mode),
        m_box(state.target.Box().Intersected(
            {group.x, group.y, group.x + group.pixels.width - 1, group.y + group.pixels.height - 1})) {}

  // `source` is the group's plane of the ink; null: the group hides it as paper does.
  void Merge(SeparationChannel& ink, const uint8_t* source) const {
    if (m_box.IsEmpty() || ink.width != m_state.target.width || ink.height != m_state.target.height) return;
    const int32_t count = m_box.x2 - m_box.x1 + 1;
    std::vector<uint8_t> opacity(static_cast<size_t>(count));
    for (int32_t y = m_box.y1; y <= m_box.y2; ++y) {
      ReadMask(m_state, m_box.x1, y, count, opacity.data());
      // Planes and alphas of the group have no padding, so one index serves for all of them.
      const size_t first = static_cast<size_t>(y - m_group.y) * static_cast<size_t>(m_group.pixels.width) +
                           static_cast<size_t>(m_box.x1 - m_group.x);
      const uint8_t* const alpha = (source ? m_group.alpha : m_group.spot_alpha) + first;
      const uint8_t* const own = source ? source + first : nullptr;
      uint8_t* const inks = ink.plane.data() + m_state.target.Index(m_box.x1, y);
      const uint8_t* below = m_state.target.Pixel(m_box.x1, y) + m_state.target.components;
      for (int32_t i = 0; i < count; ++i, below += m_state.target.PixelSize()) {
        const uint32_t cover = m_group.covers ? m_group.covers[first + static_cast<size_t>(i)] : 255;
        const uint32_t part = MulByte(MulByte(opacity[i], m_state.const_alpha), cover), a = MulByte(alpha[i], part);
        const uint8_t painted = own ? own[i] : 0;
        if (a == 0 || (inks[i] == 0 && painted == 0)) continue;
        // A plane holds 255 minus the light that passes, which is premultiplied. Where the group
        // has no ink it is like paper, and its light equals its alpha. With Normal, an ink of 100
        // on an opaque pixel under such a group of alpha 51 has the light 51 + 155 * 204 / 255 =
        // 175, which leaves an ink of 80.
        const uint32_t source_light = painted ? MulByte(std::min<uint32_t>(alpha[i], 255u - painted), part) : a;
        const uint32_t light = inks[i] ? 255u - inks[i] : *below;
        // The mixing functions don't take an alpha of 0, so over an empty pixel the source's light
        // counts alone.
        inks[i] = static_cast<uint8_t>(255 - (*below ? m_mix(light, *below, source_light, a) : source_light));
      }
    }
  }

private:
  const PaintState& m_state;
  const GroupInks& m_group;
  InkMixer m_mix;
  PixelBox m_box;
};

}  // namespace

void MergeGroupInks(PixFmt& below, GroupInks& group) {
  const PaintState& state = below.State();
  const bool keeps_inks = state.channels && state.keeps_spots && !state.is_process_only && !state.knockout_backdrop;
  if (keeps_inks && state.blend_mode < BlendMode::luminosity) {  // hue and the like know only whole colours
    const Merger merger(state, group);
    const auto find = [](SeparationChannels& channels, const std::string& name) {
      return std::find_if(channels.begin(), channels.end(), [&](const auto& ink) { return ink->name == name; });
    };
    const auto can_go_on = [](const SeparationChannel& ink) {
      return ink.HasPlane() && !ink.is_all && !ink.name.empty();
    };
    // Has to come before the group's inks are moved: those that are merged leave the group's list,
    // and would then be taken for inks that it lacks and be covered.
    if (state.blend_mode <= BlendMode::normal) {
      for (const auto& ink : *state.channels)
        if (ink->HasPlane() && find(group.channels, ink->name) == group.channels.end()) merger.Merge(*ink, nullptr);
    }
    std::erase_if(group.channels, [&](std::unique_ptr<SeparationChannel>& source) {
      if (!can_go_on(*source)) return false;
      const auto found = find(*state.channels, source->name);
      if (found != state.channels->end()) {
        merger.Merge(**found, source->plane.data());
        return true;
      }
      // The plane has the size of the group, so it is taken out first and the ink gets a new one
      // of the target's size. Merge skips inks of another size.
      const std::vector<uint8_t> plane = std::exchange(source->plane, {});
      auto ink = std::make_unique<SeparationChannel>(std::move(*source));
      ink->width = ink->height = 0;
      ink->Resize(state.target.width, state.target.height);
      merger.Merge(*ink, plane.data());
      state.channels->push_back(std::move(ink));
      return true;
    });
  }
  FoldInks(group.pixels, group.channels);
  below.Paint().spots_are_merged = true;
}

}  // namespace qox::PDF
