// What pictures and brushes do with what is there, by the codes of ternary raster operations.
#pragma once

#include "graphics/metafile/DeviceContext.h"

namespace qox::Meta {

enum class RasterOperation : uint32_t {
  copy = 0x00CC0020,
  darken = 0x008800C6,   // AND
  lighten = 0x00EE0086,  // OR
  invert = 0x00660046,   // XOR, which follows an AND with the picture's mask
  brush_where_black = 0x00B8074A,
  brush_where_white = 0x00E20746,
  pattern = 0x00F00021,
  invert_by_pattern = 0x005A0049,
  darken_by_pattern = 0x00A000C9,
  black = 0x00000042,
  white = 0x00FF0062,
  nothing = 0x00AA0029
};

inline bool Inverts(RasterOperation operation) {
  return operation == RasterOperation::invert || operation == RasterOperation::invert_by_pattern;
}

// See DeviceContext::KeepNext. Of a drawing that inverts what is there, the bytes of its equal that soon follows; null:
// there is none. `rest` begins behind the record, and `get_size` tells the size of the record at its beginning, or 0
// where there is none.
template <class GetSize>
const uint8_t* FindTwin(std::span<const uint8_t> record, std::span<const uint8_t> rest, GetSize get_size) {
  constexpr int kFarthest = 40;
  for (int i = 0; i < kFarthest; ++i) {
    const size_t size = get_size(rest);
    if (size == 0 || size > rest.size()) return nullptr;
    if (i > 0 && std::ranges::equal(record, rest.first(size))) return rest.data();
    rest = rest.subspan(size);
  }
  return nullptr;
}

void FillPattern(RasterOperation operation, Point corner, Point size, DeviceContext& context);

// Null pictures draw nothing. For the other parameters, see DeviceContext::DrawPicture.
void Transfer(Picture picture, RasterOperation operation, Point from, Point from_size, const Matrix2D& area,
              DeviceContext& context);
inline Matrix2D GetArea(Point corner, Point size) { return {size.x, 0, 0, size.y, corner.x, corner.y}; }

// Plays each record but for the twins of those that invert.
class TwinFinder {
public:
  explicit TwinFinder(DeviceContext& context) : m_context(context) {}

  template <class GetSize, class Play>
  void Take(std::span<const uint8_t> record, std::span<const uint8_t> rest, bool inverts, GetSize get_size, Play play) {
    if (m_twin == record.data()) {
      m_context.DropKept();
      m_twin = nullptr;
      return;
    }
    const bool is_first = inverts && !m_twin && (m_twin = FindTwin(record, rest, get_size));
    if (is_first) m_context.KeepNext();
    play();
    if (!is_first || !m_context.KeepsNext()) return;
    m_context.DropKept();  // it draws nothing
    m_twin = nullptr;
  }

private:
  DeviceContext& m_context;
  const uint8_t* m_twin = nullptr;
};

}  // namespace qox::Meta
