// Transparency groups: their content is drawn into pixels of its own, which are then painted like one element.
#include <algorithm>
#include <cstring>

#include "base/core/Rounding.h"
#include "render/page/RenderPage.h"
#include "render/paint/GroupPixels.h"

namespace qox::PDF {

// Groups that show each other twice on every level would be painted 2^levels times, and each level needs memory for its
// pixels. The same holds for soft masks.
void RenderPage::CountLayer(const PixelBox& box, double weight) {
  // The limits scale with the page area that Begin measured. With a page of 10000 pixels, 32
  // full-page layers may be open within each other; the next would make 330000 against 320000 and
  // throws.
  constexpr int kOuterLevels = 3;
  constexpr double kMostPages = 2000, kMostOpenPages = 32;
  if (box.IsEmpty()) return;
  LayerCount& count = m_root->m_layers;
  const double area = AreaOf(box);
  QOX_REQUIRE(count.open + area <= kMostOpenPages * count.page, "Groups are nested too deeply");
  // Layers near the top cost nothing in the running sum. Only from depth 3, or with more than 3
  // forms being drawn, does their area add up.
  if (count.depth < kOuterLevels && m_forms.size() <= kOuterLevels) return;
  count.inner += weight * area;
  QOX_REQUIRE(count.inner <= kMostPages * count.page, "Groups are nested too often");
}

bool RenderPage::RenderGroup(Element& element, bool isolated, bool knockout) {
  // The clip ends after its last pixel, a PixelBox on it: a clip from 10 to 20 gives the pixels 10
  // to 19.
  const Rect& clip = m_clips.Box();
  const PixelBox box{static_cast<int32_t>(clip.x1), static_cast<int32_t>(clip.y1), static_cast<int32_t>(clip.x2) - 1,
                     static_cast<int32_t>(clip.y2) - 1};
  if (box.IsEmpty()) return false;
  CountLayer(box, 1);
  const PixFmt::StateGuard guard(m_pixels);
  if (!SetTransparency(element)) return false;
  // This copy keeps the plane alive until PaintGroup is done, even if an element inside replaces
  // m_soft_mask.
  const std::shared_ptr<const SoftMaskPlane> mask = m_soft_mask;  // the content may need others

  const PaintState& below = m_pixels.State();
  const bool is_in_knockout = below.knockout_backdrop;
  int components = below.target.components;
  // Only an isolated group may have another number of components, as others start from the pixels
  // below. The call takes and gives one more than is counted here: 3 goes in as 4.
  if (isolated && !m_options.ignores_groups) {
    components =
        static_cast<int>(element.GetFormXObj().GetBlendingSpaceKind(static_cast<uint32_t>(components) + 1)) - 1;
  }
  GroupPixels group(box, components, below.target, *m_root->m_group_memory);
  if (!isolated) group.StartFrom(below);
  if (knockout) group.KeepBackdrop();
  if (knockout || is_in_knockout || below.group_shape) group.AddShape();
  if (below.channels && below.keeps_spots) group.KeepInksApart();
  if (!DrawGroup(group) && !is_in_knockout) return false;
  // What the group started from is taken out again, or PaintGroup would blend it a second time
  // onto the same pixels.
  if (!isolated && !group.RemoveBackdrop() && !is_in_knockout) return false;
  group.ConvertTo(below.target.components);
  PaintGroup(group, element.GetGState().GetFillOpacity());
  return true;
}

bool RenderPage::DrawGroup(GroupPixels& group) {
  const PixFmt::StateGuard guard(m_pixels);
  PaintState& paint = m_pixels.Paint();
  // The content starts with a fresh state: opacity and soft mask belong to the group as a whole
  // and are applied once, in PaintGroup.
  paint = {};
  group.Install(paint);
  const GroupScope scope(*this, group.Box());
  const IPDFElementReader::Scope content = m_reader->ScopedTransparencyGroupBegin();
  return RenderElements();
}

// Inks have planes of their own, and so have no rows that could be cut to the shape and the clip.
std::vector<uint8_t> RenderPage::GetCovers(const PixelBox& box, ScanlineRasterizer* shape) {
  // An empty result stands for full cover everywhere; PaintGroup then passes null.
  if (!shape && !m_clips.Mask()) return {};
  const auto width = static_cast<size_t>(box.x2 - box.x1 + 1), height = static_cast<size_t>(box.y2 - box.y1 + 1);
  std::vector<uint8_t> covers(width * height);
  SweepShape(shape ? *shape : ClipShape(), Clip(), [&](const Scanline& row) {
    if (row.Y() < box.y1 || row.Y() > box.y2) return;
    uint8_t* const first = covers.data() + static_cast<size_t>(row.Y() - box.y1) * width;
    for (const CoverSpan& span : row.Spans()) {
      const int32_t begin = std::max(span.x, box.x1), end = std::min(span.Last(), box.x2) + 1;
      if (begin >= end) continue;
      uint8_t* const out = first + (begin - box.x1);
      const auto count = static_cast<size_t>(end - begin);
      span.IsUniform() ? std::memset(out, *span.covers, count)
                       : std::memcpy(out, span.covers + (begin - span.x), count);
    }
  });
  return covers;
}

void RenderPage::PaintGroup(GroupPixels& group, double opacity, ScanlineRasterizer* shape) {
  PaintState& paint = m_pixels.Paint();
  paint.const_alpha = static_cast<uint8_t>(std::clamp(opacity, 0., 1.) * 255 + 0.5);
  paint.colors_have_alpha = false;
  paint.alpha_is_shape = false;
  const ClipScope scope(m_clips);
  m_clips.Push();
  // A knockout backdrop needs the shape while blending; otherwise an enclosing group's shape
  // narrows the clip to it.
  if (paint.knockout_backdrop) {
    paint.knockout_shape = group.Shape();
  } else if (paint.group_shape) {
    m_clips.ClipShape(group.Shape());
  }

  // This comes before the return for groups without painted rows, which may still have inks.
  if (group.HasInks()) {
    const std::vector<uint8_t> covers = GetCovers(group.Visible(), shape);
    group.MergeInks(m_pixels, covers.empty() ? nullptr : covers.data());
  }

  const PaintedRows& painted = group.Painted();
  PixelBox seen = painted.Box();
  if (seen.IsEmpty()) return;
  const PixelBox& box = group.Box();
  // Painted rows count from the group's corner, the clip from the target's: column 2 of a group at
  // 100 is 102.
  seen = {seen.x1 + box.x1, seen.y1 + box.y1, seen.x2 + box.x1, seen.y2 + box.y1};
  if (!m_clips.ClipBox(seen.ToRect())) return;
  SweepShape(shape ? *shape : ClipShape(), Clip(), [&](const Scanline& row) {
    const int32_t y = row.Y() - box.y1;
    if (painted[y].IsEmpty()) return;
    for (const CoverSpan& span : row.Spans()) {
      // With a group at 100, a span from 100 to 109 and painted columns 4 up to 8, begin is 104
      // and end 108: four pixels, read from column 4 and from the fifth cover.
      const int32_t begin = std::max(span.x, painted[y].begin + box.x1);
      const int32_t end = std::min(span.Last() + 1, painted[y].end + box.x1);
      if (begin >= end) continue;
      const uint8_t* const covers = span.IsUniform() ? nullptr : span.covers + (begin - span.x);
      m_pixels.BlendColorHSpan(begin, row.Y(), end - begin, group.Target().Pixel(begin - box.x1, y), covers,
                               *span.covers);
    }
  });
}

}  // namespace qox::PDF
