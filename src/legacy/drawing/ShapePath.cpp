#include "legacy/drawing/ShapePath.h"

namespace qox::Legacy {

namespace {

constexpr uint16_t kVertices = 325, kSegments = 326;
enum Kind : uint8_t { lines, curves, move, close, end, other };

// Those with a number of their own, from 1 on: arcs of all kinds, quarters of ellipses, and what isn't filled or drawn
constexpr const char* kOthers[] = {"", "ae", "al", "at", "ar", "wa", "wr", "qx", "qy", "qb", "nf", "ns"};

class PathWriter {
public:
  explicit PathWriter(Bytes vertices) : m_points(vertices) {}

  void Add(uint16_t segment) {
    const int kind = segment >> 13, count = segment & 0x1FFF;
    switch (kind) {
      case lines:
        return Add("l", std::max(count, 1));
      case curves:
        return Add("c", 3 * std::max(count, 1));
      case move:
        return Add("m", 1);
      case close:
        m_path += "x";
        return;
      case end:
        m_path += "e";
        return;
      default:
        if (const size_t code = segment >> 8 & 31; kind == other && code > 0 && code < std::size(kOthers))
          Add(kOthers[code], segment & 0xFF);
    }
  }
  void AddPolygon() {
    Add("m", 1);
    Add("l", static_cast<int>(m_points.count - m_next));
    m_path += "e";
  }
  std::string Take() { return std::move(m_path); }

private:
  void Add(const char* command, int count) {
    m_path += command;
    for (int i = 0; i < count && m_next < m_points.count; ++i, ++m_next) {
      ByteReader point(m_points[m_next]);
      const bool is_short = m_points.element_size < 8;
      for (const char* behind : {",", i + 1 < count ? "," : ""}) {
        const int32_t number = is_short ? point.Read<int16_t>() : point.Read<int32_t>();
        const bool is_formula = !is_short && number < 0 && number < INT32_MIN + 128;
        m_path += is_formula ? "@" + std::to_string(number - INT32_MIN) : std::to_string(number);
        m_path += behind;
      }
    }
  }

  OptionArray m_points;
  size_t m_next = 0;
  std::string m_path;
};

}  // namespace

std::string GetOwnPath(const ShapeOptions& options) {
  const Bytes vertices = options.GetData(kVertices);
  if (OptionArray(vertices).count == 0) return {};
  PathWriter writer(vertices);
  const OptionArray segments(options.GetData(kSegments));
  for (size_t i = 0; i < segments.count; ++i) writer.Add(ByteFields(segments[i]).Get<uint16_t>(0));
  if (segments.count == 0) writer.AddPolygon();
  return writer.Take();
}

}  // namespace qox::Legacy
