// The pixels of a transparency group while it is drawn. They cover a box of what lies below.
//
// A group that isn't isolated begins with a copy of the pixels below, which is taken out again at the end. Elements of
// a knockout group are mixed with what the group began with, not with each other.
#pragma once

#include <cstdlib>
#include <memory>
#include <vector>

#include "render/pixel/PaintedRows.h"
#include "render/pixel/PixFmt.h"

namespace qox::PDF {

// Bytes that are all 0 at first. Of a large block, the system gives only those pages that are used.
class ZeroedBytes {
public:
  ZeroedBytes() noexcept = default;
  explicit ZeroedBytes(size_t size);

  uint8_t* data() const noexcept { return m_bytes.get(); }
  size_t size() const noexcept { return m_size; }

private:
  struct Free {
    void operator()(uint8_t* bytes) const noexcept { std::free(bytes); }
  };
  std::unique_ptr<uint8_t, Free> m_bytes;
  size_t m_size = 0;
};

// The memory of groups that are done, for those to come: all 0, without clearing again what no group has painted.
class GroupMemory {
public:
  ZeroedBytes Take(size_t size);  // at least so many bytes
  void GiveBack(ZeroedBytes bytes) noexcept;

private:
  ZeroedBytes m_spare;
};

class GroupPixels {
public:
  // `below` is what it will be painted on: no more pixels are there than on it.
  GroupPixels(const PixelBox& box, int components, const PixelTarget& below, GroupMemory& memory);
  GroupPixels(const GroupPixels&) = delete;
  GroupPixels& operator=(const GroupPixels&) = delete;
  ~GroupPixels();

  void StartFrom(const PaintState& below);
  void KeepBackdrop() { m_backdrop.assign(m_bytes.data(), m_bytes.data() + ByteCount()); }  // for knockout
  void AddShape() { m_shape.resize(PixelCount()); }
  void KeepInksApart();
  void Install(PaintState& paint);  // what is painted from now on goes into the group

  bool RemoveBackdrop();  // false when nothing was painted
  void ConvertTo(int components);

  const PixelBox& Box() const noexcept { return m_box; }
  const PixelTarget& Target() const noexcept { return m_target; }    // its picture begins where the box does
  PixelBox Visible() const noexcept;                                 // what is there of it, on the pixels below
  const PaintedRows& Painted() const noexcept { return m_painted; }  // nothing else is there to be seen
  CoveragePlane Shape() const;
  bool HasInks() const noexcept { return m_inks.has_value(); }
  // Just before the pixels are painted onto those below, through the same covers; null: all of them
  void MergeInks(PixFmt& below, const uint8_t* covers);

private:
  size_t PixelCount() const noexcept {
    return static_cast<size_t>(m_target.width) * static_cast<size_t>(m_target.height);
  }
  ptrdiff_t ByteCount() const noexcept { return m_target.stride * m_target.height; }
  template <class Visit>
  void VisitPainted(Visit visit) const;  // visit(y, begin, end)
  void RemovePaperFromInks();
  const uint8_t* Below(int32_t x, int32_t y) const noexcept {
    return m_below + (y - m_target.y) * m_below_stride + ptrdiff_t{x - m_target.x} * m_target.PixelSize();
  }

  PixelBox m_box;
  PixelTarget m_target;
  GroupMemory& m_memory;
  PaintedRows m_painted;
  ZeroedBytes m_bytes;
  std::vector<uint8_t> m_backdrop, m_alpha, m_shape, m_spot_alpha;
  std::optional<SeparationChannels> m_inks;
  const uint8_t* m_below = nullptr;  // the pixel under the first one
  ptrdiff_t m_below_stride = 0;
};

}  // namespace qox::PDF
