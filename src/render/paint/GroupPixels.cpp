/*
 * Holds the pixels of a group from their first clearing to the merge with what lies below.
 * StartFrom, AddShape and KeepInksApart size the planes a group needs, and Install then points a
 * PaintState at them, so it has to come after these. Painting records its parts in m_painted, by
 * which the later steps and the destructor find what they have to visit. RemoveBackdrop needs an
 * earlier StartFrom and has to run before ConvertTo, which gives the pointer to the pixels below
 * away.
 */
#include "render/paint/GroupPixels.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "base/core/Rounding.h"
#include "render/pixel/GroupInks.h"
#include "render/pixel/InnerTarget.h"

namespace qox::PDF {

ZeroedBytes::ZeroedBytes(size_t size) : m_bytes(static_cast<uint8_t*>(std::calloc(size, 1))), m_size(size) {
  if (!m_bytes) throw std::bad_alloc();
}

// The spare block is taken out even if it is too small, in which case it is freed. A group within
// a group finds no spare and gets a block of its own. A request for 0 bytes never reaches calloc,
// which may return null for it.
ZeroedBytes GroupMemory::Take(size_t size) {
  ZeroedBytes bytes = std::exchange(m_spare, {});
  return bytes.size() < size ? ZeroedBytes(size) : std::move(bytes);
}

void GroupMemory::GiveBack(ZeroedBytes bytes) noexcept {
  // Only the larger block is kept. It must be all 0 by now, as Take hands it out without looking.
  if (bytes.size() > m_spare.size()) m_spare = std::move(bytes);
}

// m_painted has a row for each row of the whole box, even if fewer are visible, because rows are
// counted from the top of the box.
GroupPixels::GroupPixels(const PixelBox& box, int components, const PixelTarget& below, GroupMemory& memory)
    : m_box(box), m_memory(memory), m_painted(box.y2 - box.y1 + 1) {
  m_target = MakeInnerTarget(box, box.Intersected(below.Box()), components);
  m_bytes = memory.Take(static_cast<size_t>(ByteCount()));
  m_target.first_row = m_bytes.data();
}

PixelBox GroupPixels::Visible() const noexcept {
  const PixelBox part = m_target.Box();
  return {part.x1 + m_box.x1, part.y1 + m_box.y1, part.x2 + m_box.x1, part.y2 + m_box.y1};
}

GroupPixels::~GroupPixels() {
  // StartFrom writes pixels that m_painted doesn't know of, so everything is cleared after it.
  // Otherwise the painted parts are enough, provided that whoever paints reports each part.
  if (m_below) {
    std::fill_n(m_bytes.data(), ByteCount(), uint8_t{0});
  } else {
    VisitPainted([this](int32_t y, int32_t begin, int32_t end) {
      std::memset(m_target.Pixel(begin, y), 0, static_cast<size_t>((end - begin) * m_target.PixelSize()));
    });
  }
  m_memory.GiveBack(std::move(m_bytes));
}

template <class Visit>
void GroupPixels::VisitPainted(Visit visit) const {
  for (int32_t y = m_target.y; y < m_target.y + m_target.height; ++y)
    if (const PaintedRows::Part& part = m_painted[y]; !part.IsEmpty()) visit(y, part.begin, part.end);
}

void GroupPixels::StartFrom(const PaintState& below) {
  if (PixelCount() == 0) return;
  const uint8_t* const first = below.target.Pixel(m_box.x1 + m_target.x, m_box.y1 + m_target.y);
  // The backdrop of a knockout group has the same layout as its target, so the distance from the
  // first row leads to the same pixel in both.
  m_below = below.knockout_backdrop ? below.knockout_backdrop + (first - below.target.first_row) : first;
  m_below_stride = below.target.stride;
  m_alpha.resize(PixelCount());
  const int size = m_target.PixelSize();
  for (int32_t y = 0; y < m_target.height; ++y) {
    const uint8_t* from = m_below + y * m_below_stride;
    uint8_t* to = m_target.Row(y);
    for (int32_t x = 0; x < m_target.width; ++x, from += size, to += size) {
      // Pixels with an alpha of 0 needn't be copied, as the memory is 0 already.
      if (from[size - 1]) std::memcpy(to, from, static_cast<size_t>(size));
    }
  }
}

void GroupPixels::KeepInksApart() {
  m_inks.emplace();
  m_alpha.resize(PixelCount());
  m_spot_alpha.resize(PixelCount());
}

void GroupPixels::MergeInks(PixFmt& below, const uint8_t* covers) {
  if (!m_inks) return;
  GroupInks inks{m_target, Visible().x1, Visible().y1, m_alpha.data(), m_spot_alpha.data(), std::move(*m_inks), covers};
  // The channels have been moved out, so a second call finds none and does nothing.
  m_inks.reset();
  MergeGroupInks(below, inks);
}

// The pointers lead into vectors of this object: resizing one of them afterwards leaves the
// PaintState with a dangling pointer. An empty vector becomes null, which tells that the group has
// no such plane.
void GroupPixels::Install(PaintState& paint) {
  paint.target = m_target;
  paint.clip = m_target.Box();
  paint.target.painted = &m_painted;
  paint.group_alpha = m_alpha.empty() ? nullptr : m_alpha.data();
  paint.group_shape = m_shape.empty() ? nullptr : m_shape.data();
  paint.spot_alpha = m_spot_alpha.empty() ? nullptr : m_spot_alpha.data();
  paint.channels = m_inks ? &*m_inks : nullptr;
  paint.keeps_spots = m_inks.has_value();
  paint.knockout_backdrop = m_backdrop.empty() ? nullptr : m_backdrop.data();
}

CoveragePlane GroupPixels::Shape() const {
  return {{const_cast<uint8_t*>(m_shape.data()), m_target.width, m_target.height}, Visible().x1, Visible().y1};
}

// The group began without inks, on what lies below as on paper: it shows through where the group isn't opaque.
void GroupPixels::RemovePaperFromInks() {
  const int size = m_target.PixelSize();
  for (const auto& ink : *m_inks) {
    if (!ink->HasPlane()) continue;
    VisitPainted([&](int32_t y, int32_t begin, int32_t end) {
      size_t pixel = m_target.Index(begin, y);
      const uint8_t* below = Below(begin, y) + size - 1;
      for (int32_t x = begin; x < end; ++x, ++pixel, below += size) {
        uint8_t& painted = ink->plane[pixel];
        const int alpha = m_alpha[pixel], paper = *below;
        if (painted == 0 || paper == 0) continue;
        // The plane holds 255 minus the light, and the part of the paper that shines through is
        // taken from that light. With 100 painted, an alpha of 128 and a paper of 255, the light
        // is 155 - 127 = 28, and 227 is stored. Light that reaches alpha means no ink, hence 0.
        const int light = 255 - painted - static_cast<int>(Div255(static_cast<uint32_t>((255 - alpha) * paper)));
        painted = static_cast<uint8_t>(light < alpha ? 255 - std::max(light, 0) : 0);
      }
    });
  }
}

// Reads the pixels below where they lie, so they must not have changed since StartFrom. Outside
// the painted parts the copy of them stays, which is why readers have to go by Painted().
bool GroupPixels::RemoveBackdrop() {
  if (m_inks) RemovePaperFromInks();
  const int size = m_target.PixelSize();
  bool has_any = false;
  VisitPainted([&](int32_t y, int32_t begin, int32_t end) {
    const uint8_t* alpha = m_alpha.data() + m_target.Index(begin, y);
    const uint8_t* below = Below(begin, y);
    uint8_t* pixel = m_target.Pixel(begin, y);
    for (int32_t x = begin; x < end; ++x, ++alpha, below += size, pixel += size) {
      const int a = *alpha;
      if (a == 0) {
        std::memset(pixel, 0, static_cast<size_t>(size));
        continue;
      }
      has_any = true;
      if (below[size - 1] == 0) continue;
      for (int k = 0; k < size - 1; ++k) {
        // Colours are multiplied by alpha, so none may exceed it. With an alpha of 128, 255 below
        // and 180 in the pixel, 180 - 127 = 53 remains as the group's own.
        const int own = pixel[k] - static_cast<int>(Div255((255u - *alpha) * below[k]));
        pixel[k] = static_cast<uint8_t>(std::clamp(own, 0, a));
      }
      // Until here this byte also contained the alpha of the backdrop.
      pixel[size - 1] = *alpha;
    }
  });
  return has_any;
}

void GroupPixels::ConvertTo(int components) {
  if (components == m_target.components) return;
  PixelTarget as_before;  // the same pixels are there
  as_before.x = Visible().x1;
  as_before.y = Visible().y1;
  as_before.width = m_target.width;
  as_before.height = m_target.height;
  GroupPixels converted(m_box, components, as_before, m_memory);
  const ColorSpace space = m_target.components == 1   ? ColorSpace::CreateDeviceGray()
                           : m_target.components == 3 ? ColorSpace::CreateDeviceRGB()
                                                      : ColorSpace::CreateDeviceCMYK();
  // A row in the order of the colour space, without alpha
  const size_t from = static_cast<size_t>(m_target.components), to = static_cast<size_t>(components);
  std::vector<uint8_t> colors(static_cast<size_t>(m_target.width) * from),
      out(static_cast<size_t>(m_target.width) * to);
  VisitPainted([&](int32_t y, int32_t begin, int32_t end) {
    // What is empty on both sides stays so.
    const uint8_t *first = m_target.Pixel(begin, y), *last = m_target.Pixel(end, y);
    for (; first != last && first[from] == 0; ++begin) first += from + 1;
    while (first != last && last[-1] == 0) last -= from + 1;
    const size_t width = static_cast<size_t>(last - first) / (from + 1);
    if (width == 0) return;
    converted.m_painted.Add(y, begin, begin + static_cast<int32_t>(width));
    // The size counts, as the conversions are told colors.size() and must not see pixels left from
    // a longer row.
    colors.resize(width * from);
    const uint8_t* pixel = first;
    for (size_t x = 0; x < width; ++x, pixel += from + 1) {
      const uint32_t alpha = pixel[from];
      for (size_t k = 0; k < from; ++k) {
        // Takes alpha out again: 64 at an alpha of 128 becomes 127. Rounding could lead beyond
        // 255, hence the limit.
        const uint32_t light = alpha ? std::min(pixel[k] * 255u / alpha, 255u) : 255;
        // Three components lie in the pixel in reverse order, so index 0 goes to 2. Four are
        // stored as light, but the colour space wants ink.
        colors[x * from + (from == 3 ? 2 - k : k)] = static_cast<uint8_t>(from == 4 ? 255 - light : light);
      }
    }
    if (to == 4) {
      space.Convert2CMYK(colors.data(), colors.size(), out.data());
    } else if (to == 3) {
      space.Convert2RGB(colors.data(), colors.size(), out.data());
    } else {
      for (size_t x = 0; x < width; ++x) space.Convert2Gray(&colors[x * from], &out[x]);
    }
    pixel = first;
    uint8_t* target = converted.m_target.Pixel(begin, y);
    for (size_t x = 0; x < width; ++x, pixel += from + 1, target += to + 1) {
      const uint8_t alpha = pixel[from];
      for (size_t k = 0; k < to; ++k) {
        const uint8_t value = out[x * to + (to == 3 ? 2 - k : k)];
        target[k] = static_cast<uint8_t>(Div255(uint32_t{to == 4 ? uint8_t(255 - value) : value} * alpha));
      }
      target[to] = alpha;
    }
  });
  // The old pixels leave with `converted`, whose destructor clears them and gives the memory back.
  // m_below goes along, as it decides how much is cleared. The planes with one byte per pixel
  // stay, since the size in pixels is the same.
  std::swap(m_target, converted.m_target);
  std::swap(m_bytes, converted.m_bytes);
  std::swap(m_painted, converted.m_painted);
  std::swap(m_below, converted.m_below);
}

}  // namespace qox::PDF
