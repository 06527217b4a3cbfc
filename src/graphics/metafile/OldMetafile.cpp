// Records begin with their size in words of 16 bits, and their kind. Parameters are words, the last one first. Most
// files have a header of 22 bytes in front that tells the size of the picture.
#include "graphics/metafile/DibPicture.h"
#include "graphics/metafile/MetafilePlayer.h"

namespace qox::Meta {

namespace {

using Arc = DeviceContext::Arc;
using Clip = DeviceContext::Clip;

// Records
enum Kind : uint16_t {
  save_state = 0x001E,
  set_paper_mode = 0x0102,
  set_fill_mode = 0x0106,
  restore_state = 0x0127,
  select_tool = 0x012D,
  set_text_place = 0x012E,
  create_pattern_brush = 0x0142,
  create_palette = 0x00F7,
  delete_tool = 0x01F0,
  create_old_pattern = 0x01F9,
  set_paper_color = 0x0201,
  set_text_color = 0x0209,
  set_window = 0x020B,
  set_window_size = 0x020C,
  line_to = 0x0213,
  move_to = 0x0214,
  create_pen = 0x02FA,
  create_font = 0x02FB,
  create_brush = 0x02FC,
  polygon = 0x0324,
  lines = 0x0325,
  exclude_rectangle = 0x0415,
  intersect_rectangle = 0x0416,
  ellipse = 0x0418,
  rectangle = 0x041B,
  write_text = 0x0521,
  polygons = 0x0538,
  round_rectangle = 0x061C,
  fill_pattern = 0x061D,
  escape = 0x0626,
  create_region = 0x06FF,
  arc = 0x0817,
  pie = 0x081A,
  chord = 0x0830,
  copy_bits = 0x0940,
  write_extended_text = 0x0A32,
  stretch_bits = 0x0B41,
  stretch_bitmap = 0x0F43,
};

constexpr uint32_t kPlaceable = 0x9AC6CDD7;
constexpr size_t kPlaceableHeader = 22, kHeader = 18, kHead = 6;

std::span<const uint8_t> SkipPlaceableHeader(std::span<const uint8_t> file) {
  return ByteFields(file).Get<uint32_t>(0) == kPlaceable ? file.subspan(std::min(kPlaceableHeader, file.size())) : file;
}

template <class Take>
void ReadRecords(std::span<const uint8_t> file, Take take) {
  file = SkipPlaceableHeader(file);
  file = file.subspan(std::min(kHeader, file.size()));
  while (file.size() >= kHead) {
    const ByteFields record(file);
    const uint64_t size = uint64_t{record.Get<uint32_t>(0)} * 2;
    const auto kind = record.Get<uint16_t>(4);
    if (kind == 0 || size < kHead || size > file.size()) return;
    take(kind, ByteFields(file.subspan(kHead, size - kHead)));
    file = file.subspan(size);
  }
}

class Player {
public:
  explicit Player(DeviceContext& context) : m_context(context) {}

  void Play(uint16_t kind, const ByteFields& r) {
    if (!PlayState(kind, r) && !PlayShapes(kind, r)) PlayPictures(kind, r);
  }

private:
  // The second of two parameters is x.
  static Point GetPair(const ByteFields& r, size_t word) {
    return {double(r.Get<int16_t>(word * 2 + 2)), double(r.Get<int16_t>(word * 2))};
  }
  static double Get(const ByteFields& r, size_t word) { return r.Get<int16_t>(word * 2); }

  static std::vector<Point> ReadPoints(const ByteFields& r, size_t offset, size_t count) {
    std::vector<Point> points;
    for (; count-- > 0 && offset + 4 <= r.GetSize(); offset += 4) points.push_back(r.GetPoint<int16_t>(offset));
    return points;
  }

  bool PlayState(uint16_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    switch (kind) {
      case set_window:
        c.coordinates.window = GetPair(r, 0);
        return true;
      case set_window_size:
        c.coordinates.window_size = GetPair(r, 0);
        return true;
      case save_state:
        c.Save();
        return true;
      case restore_state:
        c.Restore(r.Get<int16_t>(0));
        return true;
      case set_paper_mode:
        c.shows_paper = r.Get<uint16_t>(0) == 2;
        return true;
      case set_fill_mode:
        c.fills_all = r.Get<uint16_t>(0) == 2;
        return true;
      case set_text_place:
        c.text_place = r.Get<uint16_t>(0);
        return true;
      case set_paper_color:
        c.paper_color = r.Get<uint32_t>(0);
        return true;
      case set_text_color:
        c.text_color = r.Get<uint32_t>(0);
        return true;
      case select_tool:
        Select(r.Get<uint16_t>(0));
        return true;
      case delete_tool:
        Forget(r.Get<uint16_t>(0));
        return true;
      case create_pen:
        Keep(Pen{r.Get<uint16_t>(0) != 5, Get(r, 1), r.Get<uint32_t>(6), r.Get<uint16_t>(0)});
        return true;
      case create_brush:
        Keep(MakeBrush(r.Get<uint16_t>(0), r.Get<uint32_t>(2)));
        return true;
      case create_font:
        KeepFont(r);
        return true;
      case create_pattern_brush:
        KeepPattern(r);
        return true;
      case create_palette:
      case create_old_pattern:
      case create_region:
        Keep(Nothing());
        return true;  // palettes, old patterns and regions
      default:
        return false;
    }
  }

  // New tools take the first free place. Those that draw nothing have theirs, too.
  using Nothing = std::monostate;
  struct Place {
    bool is_taken = false;
    Tool tool;
  };
  void Keep(Tool tool) {
    auto place = std::find_if(m_tools.begin(), m_tools.end(), [](const Place& place) { return !place.is_taken; });
    if (place == m_tools.end()) place = m_tools.emplace(place);
    *place = {true, std::move(tool)};
  }
  void Select(size_t index) {
    if (index < m_tools.size()) m_context.Select(m_tools[index].tool);
  }
  void Forget(size_t index) {
    if (index < m_tools.size()) m_tools[index] = {};
  }

  void KeepFont(const ByteFields& r) {
    Font font;
    font.height = Get(r, 0);
    font.angle = Get(r, 2) / 10;
    font.is_bold = Get(r, 4) > 550;
    font.is_italic = r.Get<uint8_t>(10), font.is_underlined = r.Get<uint8_t>(11), font.is_struck = r.Get<uint8_t>(12);
    font.charset = r.Get<uint8_t>(13);
    for (const uint8_t letter : r.GetPart(18, 32)) {
      if (!letter) break;
      font.family += static_cast<char>(letter);
    }
    Keep(std::move(font));
  }

  void KeepPattern(const ByteFields& r) {
    const DibPicture dib = ReadDib(r.GetPart(4));
    Keep(Brush{true, dib ? GetMeanColor(*dib) : kWhite});
  }

  bool PlayShapes(uint16_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    const auto draw_arc = [&](Arc arc) { c.DrawArc(GetPair(r, 6), GetPair(r, 4), GetPair(r, 2), GetPair(r, 0), arc); };
    switch (kind) {
      case line_to:
        c.LineTo(GetPair(r, 0));
        return true;
      case move_to:
        c.MoveTo(GetPair(r, 0));
        return true;
      case polygon:
        DrawGroups(ReadPoints(r, 2, r.Get<uint16_t>(0)));
        return true;
      case lines:
        DrawLines(ReadPoints(r, 2, r.Get<uint16_t>(0)));
        return true;
      case polygons:
        DrawPolygons(r);
        return true;
      case exclude_rectangle:
        c.ClipRectangle({GetPair(r, 2), GetPair(r, 0)}, Clip::outside);
        return true;
      case intersect_rectangle:
        c.ClipRectangle({GetPair(r, 2), GetPair(r, 0)}, Clip::inside);
        return true;
      case ellipse:
        c.DrawEllipse(GetPair(r, 2), GetPair(r, 0));
        return true;
      case rectangle:
        c.DrawRectangle(GetPair(r, 2), GetPair(r, 0));
        return true;
      case round_rectangle:
        c.DrawRectangle(GetPair(r, 4), GetPair(r, 2), GetPair(r, 0));
        return true;
      case arc:
        draw_arc(Arc::open);
        return true;
      case pie:
        draw_arc(Arc::pie);
        return true;
      case chord:
        draw_arc(Arc::chord);
        return true;
      case write_text:
        Write(r);
        return true;
      case write_extended_text:
        WriteExtended(r);
        return true;
      default:
        return false;
    }
  }

  void DrawGroups(const std::vector<Point>& polygon) { m_context.DrawPolygons({&polygon, 1}); }

  void DrawLines(const std::vector<Point>& points) {
    const Point position = m_context.position;  // stays
    m_context.DrawLines(points);
    m_context.position = position;
  }

  void DrawPolygons(const ByteFields& r) {
    const size_t count = r.Get<uint16_t>(0);
    size_t offset = 2 + 2 * count;
    std::vector<std::vector<Point>> polygons;
    for (size_t i = 0; i < count && offset < r.GetSize(); ++i) {
      polygons.push_back(ReadPoints(r, offset, r.Get<uint16_t>(2 + 2 * i)));
      offset += polygons.back().size() * 4;
    }
    m_context.DrawPolygons(polygons);
  }

  void Write(const ByteFields& r) {
    const size_t length = r.Get<uint16_t>(0), behind = 2 + (length + 1) / 2 * 2;
    std::vector<double> steps;
    m_context.Write(GetPair(r, behind / 2), m_context.font.Decode(r.GetPart(2, length), steps), steps);
  }

  // A rectangle stands before the text when an option says so.
  void WriteExtended(const ByteFields& r) {
    constexpr uint16_t kOpaque = 2, kClipped = 4;
    const size_t length = r.Get<uint16_t>(4);
    const auto options = r.Get<uint16_t>(6);
    const size_t text = options & (kOpaque | kClipped) ? 16 : 8, behind = text + (length + 1) / 2 * 2;
    if (options & kOpaque) {
      const Point corner = r.GetPoint<int16_t>(8), other = r.GetPoint<int16_t>(12);
      m_context.FillRectangle(corner, other - corner, m_context.paper_color);
    }
    std::vector<double> steps;
    for (size_t i = 0; i < length && behind + i * 2 + 2 <= r.GetSize(); ++i)
      steps.push_back(r.Get<int16_t>(behind + i * 2));
    const std::u32string letters = m_context.font.Decode(r.GetPart(text, length), steps);
    m_context.Write(GetPair(r, 0), letters, steps);
  }

  // The operation, the part of the picture, the rectangle, the picture. Some lack sizes or a picture.
  void PlayPictures(uint16_t kind, const ByteFields& r) {
    const auto operation = r.Get<RasterOperation>(0);
    size_t word = 2;
    bool has_own_size = true;
    switch (kind) {
      case fill_pattern:
        return FillPattern(operation, GetPair(r, 4), GetPair(r, 2), m_context);
      case copy_bits:
        has_own_size = false;
        break;
      case stretch_bits:
        break;
      case stretch_bitmap:
        word = 3;
        break;
      default:
        return;
    }
    const size_t without_picture = (word + (has_own_size ? 9 : 7)) * 2;  // then a spare word stands there
    if (kind != stretch_bitmap && r.GetSize() == without_picture)
      return FillPattern(operation, GetPair(r, without_picture / 2 - 2), GetPair(r, without_picture / 2 - 4),
                         m_context);
    const Point from_size = has_own_size ? GetPair(r, word) : Point();
    Point from = GetPair(r, word + (has_own_size ? 2 : 0));
    word += has_own_size ? 4 : 2;
    const Point size = GetPair(r, word), corner = GetPair(r, word + 2);
    const std::span<const uint8_t> data = r.GetPart((word + 4) * 2);
    const DibPicture picture = ReadDib(data);
    if (!picture || operation == RasterOperation::nothing) return;
    const Point taken = has_own_size ? from_size : size;
    if (kind == stretch_bitmap)
      from.y = cairo_image_surface_get_height(picture.get()) - from.y - taken.y;  // from below
    m_context.DrawPicture(picture.get(), from, taken, corner, size, GetMix(operation));
  }

  DeviceContext& m_context;
  std::vector<Place> m_tools;
};

}  // namespace

bool IsOld(std::span<const uint8_t> file) {
  const ByteFields record(file);
  const auto type = record.Get<uint16_t>(0), words = record.Get<uint16_t>(2), version = record.Get<uint16_t>(4);
  return record.Get<uint32_t>(0) == kPlaceable ||
         ((type == 1 || type == 2) && words == kHeader / 2 && (version == 0x100 || version == 0x300));
}

// The window fills the page. Files that don't tell their size get a usual one, for which the thinnest lines are right.
MetafileFrame FindOldFrame(std::span<const uint8_t> file) {
  const ByteFields header(file);
  Point size;
  double units_per_inch = 1440;
  if (header.Get<uint32_t>(0) == kPlaceable) {
    size = header.GetPoint<int16_t>(10) - header.GetPoint<int16_t>(6);
    if (const auto stated = header.Get<uint16_t>(14)) units_per_inch = stated;
  }
  if (size.x == 0 || size.y == 0) {
    size = {};
    ReadRecords(file, [&](uint16_t kind, const ByteFields& r) {
      if (kind == set_window_size && size == Point()) size = {double(r.Get<int16_t>(2)), double(r.Get<int16_t>(0))};
    });
    constexpr double kUsualInches = 5;
    units_per_inch = std::max(std::abs(size.x), std::abs(size.y)) / kUsualInches;
  }
  if (units_per_inch == 0) return {};
  MetafileFrame frame;
  frame.width = std::abs(size.x) * 72 / units_per_inch, frame.height = std::abs(size.y) * 72 / units_per_inch;
  frame.dot = {25.4 / 72, 25.4 / 72};
  return frame;
}

std::vector<uint8_t> FindEnhancedInside(std::span<const uint8_t> file) {
  constexpr uint16_t kComment = 15;
  constexpr uint32_t kMark = 0x43464D57, kPiece = 1;  // "WMFC"
  constexpr size_t kData = 38;
  std::vector<uint8_t> found;
  uint32_t total = 0;
  ReadRecords(file, [&](uint16_t kind, const ByteFields& r) {
    if (kind != escape || r.Get<uint16_t>(0) != kComment || r.Get<uint32_t>(4) != kMark || r.Get<uint32_t>(8) != kPiece)
      return;
    const std::span<const uint8_t> piece = r.GetPart(kData, r.Get<uint32_t>(26));
    found.insert(found.end(), piece.begin(), piece.end());
    total = r.Get<uint32_t>(34);
  });
  return found.size() == total && IsEnhanced(found) ? found : std::vector<uint8_t>();
}

void PlayOld(std::span<const uint8_t> file, DeviceContext& context) {
  const MetafileFrame frame = FindOldFrame(file);
  const ByteFields header(file);
  Coordinates& coordinates = context.coordinates;
  coordinates.mode = 8;
  coordinates.viewport_size = {frame.width, frame.height};
  if (header.Get<uint32_t>(0) == kPlaceable) {
    coordinates.window = header.GetPoint<int16_t>(6);
    coordinates.window_size = header.GetPoint<int16_t>(10) - coordinates.window;
  }
  Player player(context);
  ReadRecords(file, [&](uint16_t kind, const ByteFields& record) { player.Play(kind, record); });
}

}  // namespace qox::Meta
