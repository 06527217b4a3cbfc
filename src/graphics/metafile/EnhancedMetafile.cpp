// Records begin with their kind and their size, both of 32 bits. Drawing with GDI+, which comments hold, is passed
// over: nearly all files have both, so that all programs can draw them.
#include "base/core/Exception.h"
#include "graphics/metafile/DibPicture.h"
#include "graphics/metafile/MetafilePlayer.h"

namespace qox::Meta {

namespace {

using Arc = DeviceContext::Arc;
using Clip = DeviceContext::Clip;

// Records. Those with many points have numbers in order, see Player::PlayLines.
enum Kind : uint32_t {
  set_window_size = 9,
  set_window = 10,
  set_viewport_size = 11,
  set_viewport = 12,
  end_of_file = 14,
  set_map_mode = 17,
  set_paper_mode = 18,
  set_fill_mode = 19,
  set_text_place = 22,
  set_text_color = 24,
  set_paper_color = 25,
  move_to = 27,
  exclude_rectangle = 29,
  intersect_rectangle = 30,
  save_state = 33,
  restore_state = 34,
  set_world = 35,
  modify_world = 36,
  select_tool = 37,
  create_pen = 38,
  create_brush = 39,
  delete_tool = 40,
  ellipse = 42,
  rectangle = 43,
  round_rectangle = 44,
  arc = 45,
  chord = 46,
  pie = 47,
  line_to = 54,
  arc_to = 55,
  set_arc_direction = 57,
  begin_path = 59,
  end_path = 60,
  close_figure = 61,
  fill_path = 62,
  stroke_and_fill_path = 63,
  stroke_path = 64,
  select_clip_path = 67,
  comment = 70,
  select_clip_region = 75,
  copy_bits = 76,
  stretch_bits = 77,
  set_bitmap = 80,
  stretch_bitmap = 81,
  create_font = 82,
  write_bytes = 83,
  write_text = 84,
  create_mono_brush = 93,
  create_pattern_brush = 94,
  create_extended_pen = 95,
  blend_bits = 114,
  copy_bits_but_one_color = 116,
};

constexpr size_t kHead = 8;
constexpr uint32_t kSignature = 0x464D4520;  // " EMF"
constexpr uint32_t kMostObjects = 0x10000;
constexpr double kPointsPerMillimetre = 72 / 25.4;

// Letters of two units have the sum of their steps.
std::u32string ReadWideText(std::span<const uint8_t> text, std::vector<double>& steps) {
  std::u32string letters;
  const ByteFields record(text);
  for (size_t i = 0; i + 1 < text.size(); i += 2) {
    char32_t letter = record.Get<uint16_t>(i);
    double step = i / 2 < steps.size() ? steps[i / 2] : 0;
    if (letter >> 10 == 0x36 && record.Get<uint16_t>(i + 2) >> 10 == 0x37) {
      letter = 0x10000 + ((letter & 0x3FF) << 10 | (record.Get<uint16_t>(i += 2) & 0x3FF));
      if (i / 2 < steps.size()) step += steps[i / 2];
    }
    if (letters.size() < steps.size()) steps[letters.size()] = step;
    letters += letter;
  }
  return letters;
}

class Player {
public:
  explicit Player(DeviceContext& context) : m_context(context) {}

  void Play(uint32_t kind, const ByteFields& record) {
    if (kind == comment) return CheckComment(record);
    if (PlayState(kind, record) || PlayLines(kind, record) || PlayShapes(kind, record)) return;
    PlayPictures(kind, record);
  }

private:
  static void CheckComment(const ByteFields& r) {
    constexpr uint32_t kPlus = 0x2B464D45;  // "EMF+"
    constexpr uint16_t kPlusHeader = 0x4001;
    const bool is_header = r.Get<uint32_t>(12) == kPlus && r.Get<uint16_t>(16) == kPlusHeader;
    QOX_REQUIRE(!is_header || r.Get<uint16_t>(18) & 1, "The metafile is drawn with GDI+ alone");
  }

  template <class Number>
  std::vector<Point> ReadPoints(const ByteFields& record, size_t offset, uint32_t count) const {
    std::vector<Point> points;
    constexpr size_t kSize = 2 * sizeof(Number);
    for (; count-- > 0 && offset + kSize <= record.GetSize(); offset += kSize)
      points.push_back(record.GetPoint<Number>(offset));
    return points;
  }

  static Matrix2D ReadMatrix(const ByteFields& record, size_t offset) {
    const auto get = [&](size_t i) { return double(record.Get<float>(offset + 4 * i)); };
    const Matrix2D matrix(get(0), get(1), get(2), get(3), get(4), get(5));
    const double sum = get(0) + get(1) + get(2) + get(3) + get(4) + get(5);
    return std::isfinite(sum) ? matrix : Matrix2D();
  }

  bool PlayState(uint32_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    Coordinates& coordinates = c.coordinates;
    switch (kind) {
      case set_window_size:
        coordinates.window_size = r.GetPoint<int32_t>(kHead);
        return true;
      case set_window:
        coordinates.window = r.GetPoint<int32_t>(kHead);
        return true;
      case set_viewport_size:
        coordinates.viewport_size = r.GetPoint<int32_t>(kHead);
        return true;
      case set_viewport:
        coordinates.viewport = r.GetPoint<int32_t>(kHead);
        return true;
      case set_map_mode:
        coordinates.mode = r.Get<int32_t>(kHead);
        return true;
      case set_paper_mode:
        c.shows_paper = r.Get<uint32_t>(kHead) == 2;
        return true;
      case set_fill_mode:
        c.fills_all = r.Get<uint32_t>(kHead) == 2;
        return true;
      case set_text_place:
        c.text_place = r.Get<uint32_t>(kHead);
        return true;
      case set_text_color:
        c.text_color = r.Get<uint32_t>(kHead);
        return true;
      case set_paper_color:
        c.paper_color = r.Get<uint32_t>(kHead);
        return true;
      case save_state:
        c.Save();
        return true;
      case restore_state:
        c.Restore(r.Get<int32_t>(kHead));
        return true;
      case set_world:
        coordinates.world = ReadMatrix(r, kHead);
        return true;
      case modify_world:
        ChangeWorld(r);
        return true;
      case select_tool:
        Select(r.Get<uint32_t>(kHead));
        return true;
      case create_pen:
        Keep(r, Pen{r.Get<uint32_t>(12) != 5, double(r.Get<int32_t>(16)), r.Get<uint32_t>(24), r.Get<uint32_t>(12)});
        return true;
      case create_brush:
        Keep(r, MakeBrush(r.Get<uint32_t>(12), r.Get<uint32_t>(16)));
        return true;
      case delete_tool:
        Keep(r, {});
        return true;
      case set_arc_direction:
        c.runs_clockwise = r.Get<uint32_t>(kHead) == 2;
        return true;
      case create_font:
        KeepFont(r);
        return true;
      case create_mono_brush:
      case create_pattern_brush:
        Keep(r, ReadPatternBrush(r));
        return true;
      case create_extended_pen:
        KeepExtendedPen(r);
        return true;
      default:
        return false;
    }
  }

  void ChangeWorld(const ByteFields& record) {
    Matrix2D& world = m_context.coordinates.world;
    const Matrix2D matrix = ReadMatrix(record, kHead);
    switch (record.Get<uint32_t>(kHead + 24)) {
      case 1:
        world = {};
        break;
      case 2:
        world = world * matrix;
        break;
      case 3:
        world = matrix * world;
        break;
      case 4:
        world = matrix;
        break;
    }
  }

  void Keep(const ByteFields& record, Tool tool) {
    const auto index = record.Get<uint32_t>(kHead);
    if (index >= kMostObjects) return;
    if (m_tools.size() <= index) m_tools.resize(index + 1);
    m_tools[index] = std::move(tool);
  }

  void KeepExtendedPen(const ByteFields& r) {
    const uint32_t style = r.Get<uint32_t>(28), brush = r.Get<uint32_t>(36);
    Keep(r, Pen{(style & 0xF) != 5 && brush != 1, double(r.Get<uint32_t>(32)), r.Get<uint32_t>(40), style});
  }

  // A plain colour stands for a pattern: its mean. Those of one bit have no colours of their own.
  static Brush ReadPatternBrush(const ByteFields& r) {
    const std::span<const uint8_t> header = r.GetPart(r.Get<uint32_t>(16), r.Get<uint32_t>(20)),
                                   pixels = r.GetPart(r.Get<uint32_t>(24), r.Get<uint32_t>(28));
    if (r.Get<uint32_t>(0) == create_mono_brush) return {true, kWhite, CountSetBits(header, pixels)};
    const DibPicture dib = ReadDib(header, pixels);
    return {true, dib ? GetMeanColor(*dib) : kWhite};
  }

  // As a part of all
  static double CountSetBits(std::span<const uint8_t> header, std::span<const uint8_t> pixels) {
    const auto width = std::clamp(ByteFields(header).Get<int32_t>(4), 1, 1024);
    const auto row = static_cast<size_t>((width + 31) / 32 * 4);
    size_t set = 0, count = 0;
    for (size_t begin = 0; begin + row <= pixels.size(); begin += row)
      for (size_t x = 0; x < static_cast<size_t>(width); ++x, ++count) set += pixels[begin + x / 8] >> (7 - x % 8) & 1;
    return count ? double(set) / double(count) : 1;
  }

  void KeepFont(const ByteFields& r) {
    Font font;
    font.height = r.Get<int32_t>(12);
    font.angle = r.Get<int32_t>(20) / 10.0;
    font.is_bold = r.Get<int32_t>(28) > 550;
    font.is_italic = r.Get<uint8_t>(32), font.is_underlined = r.Get<uint8_t>(33), font.is_struck = r.Get<uint8_t>(34);
    font.charset = r.Get<uint8_t>(35);
    std::vector<double> none;
    font.family = ToUtf8(ReadWideText(r.GetPart(40, 64), none));
    Keep(r, std::move(font));
  }

  void Select(uint32_t index) {
    constexpr uint32_t kStock = 0x80000000;
    if (index >= kStock) return m_context.Select(GetStockTool(index - kStock));
    if (index < m_tools.size()) m_context.Select(m_tools[index]);
  }

  static Tool GetStockTool(uint32_t number) {
    constexpr uint32_t kGrays[] = {kWhite, 0xC0C0C0, 0x808080, 0x404040, kBlack};
    if (number < std::size(kGrays)) return Brush{true, kGrays[number]};
    switch (number) {
      case 5:
        return Brush{false};
      case 6:
        return Pen{true, 0, kWhite};
      case 7:
        return Pen{};
      case 8:
        return Pen{false};
      default:
        return number >= 10 && number <= 17 && number != 15 ? Tool(Font{}) : Tool();
    }
  }

  // Bounds of 16 bytes stand before their points.
  bool PlayLines(uint32_t kind, const ByteFields& r) {
    constexpr size_t kCount = 24, kPoints = 28;
    constexpr uint32_t kShortPoints = 83;  // these have the numbers of the others and so many more
    const bool is_short = kind >= 85 && kind <= 91;
    const uint32_t form = is_short ? kind - kShortPoints : kind;
    if (form == move_to) return m_context.MoveTo(r.GetPoint<int32_t>(kHead)), true;
    if (form == line_to) return m_context.LineTo(r.GetPoint<int32_t>(kHead)), true;
    if (form < 2 || form > 8) return false;
    if (form >= 7) return PlayGroups(form == 8, is_short, r), true;
    const auto count = r.Get<uint32_t>(kCount);
    std::vector<Point> points =
        is_short ? ReadPoints<int16_t>(r, kPoints, count) : ReadPoints<int32_t>(r, kPoints, count);
    if (form == 5 || form == 6) points.insert(points.begin(), m_context.position);
    if (form == 3)
      m_context.DrawPolygons({&points, 1});
    else if (form == 2 || form == 5)
      m_context.DrawCurves(points);
    else
      Draw(points, form == 6);
    return true;
  }

  // Only lines that go on from the position move it.
  void Draw(const std::vector<Point>& points, bool moves) {
    const Point position = m_context.position;
    m_context.DrawLines(points);
    if (!moves) m_context.position = position;
  }

  void PlayGroups(bool are_closed, bool is_short, const ByteFields& r) {
    constexpr size_t kCounts = 32;
    const auto groups = static_cast<uint32_t>(std::min<size_t>(r.Get<uint32_t>(24), r.GetSize() / 4));
    size_t offset = kCounts + size_t{groups} * 4;
    std::vector<std::vector<Point>> all;
    for (uint32_t i = 0; i < groups; ++i) {
      const auto count = r.Get<uint32_t>(kCounts + size_t{i} * 4);
      all.push_back(is_short ? ReadPoints<int16_t>(r, offset, count) : ReadPoints<int32_t>(r, offset, count));
      offset += all.back().size() * (is_short ? 4 : 8);
    }
    if (are_closed) return m_context.DrawPolygons(all);
    for (const std::vector<Point>& points : all) Draw(points, false);
  }

  bool PlayShapes(uint32_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    const Point corner = r.GetPoint<int32_t>(8), other = r.GetPoint<int32_t>(16), third = r.GetPoint<int32_t>(24),
                fourth = r.GetPoint<int32_t>(32);
    switch (kind) {
      case exclude_rectangle:
        c.ClipRectangle({corner, other}, Clip::outside);
        return true;
      case intersect_rectangle:
        c.ClipRectangle({corner, other}, Clip::inside);
        return true;
      case ellipse:
        c.DrawEllipse(corner, other);
        return true;
      case rectangle:
        c.DrawRectangle(corner, other);
        return true;
      case round_rectangle:
        c.DrawRectangle(corner, other, third);
        return true;
      case arc:
        c.DrawArc(corner, other, third, fourth, Arc::open);
        return true;
      case chord:
        c.DrawArc(corner, other, third, fourth, Arc::chord);
        return true;
      case pie:
        c.DrawArc(corner, other, third, fourth, Arc::pie);
        return true;
      case arc_to:
        c.DrawArc(corner, other, third, fourth, Arc::connected);
        return true;
      case begin_path:
        c.BeginPath();
        return true;
      case end_path:
        c.EndPath();
        return true;
      case close_figure:
        c.CloseFigure();
        return true;
      case fill_path:
        c.PaintPath(true, false);
        return true;
      case stroke_and_fill_path:
        c.PaintPath(true, true);
        return true;
      case stroke_path:
        c.PaintPath(false, true);
        return true;
      case select_clip_path:
        c.ClipPath(r.Get<uint32_t>(kHead) == 5 ? Clip::replace : Clip::inside);
        return true;
      case select_clip_region:
        ClipRegion(r);
        return true;
      case write_bytes:
        Write(r, false);
        return true;
      case write_text:
        Write(r, true);
        return true;
      default:
        return false;
    }
  }

  // Regions count in dots.
  void ClipRegion(const ByteFields& r) {
    constexpr size_t kRegion = 16, kRectangles = kRegion + 32;
    constexpr uint32_t kAnd = 1, kCopy = 5;
    const auto mode = r.Get<uint32_t>(12);
    if (r.Get<uint32_t>(kHead) == 0) return mode == kCopy ? m_context.ClipPath(Clip::reset) : void();
    if (mode != kAnd && mode != kCopy) return;
    std::vector<std::array<Point, 2>> rectangles;
    const auto count = r.Get<uint32_t>(kRegion + 8);
    for (size_t i = 0, at = kRectangles; i < count && at + 16 <= r.GetSize(); ++i, at += 16)
      rectangles.push_back({r.GetPoint<int32_t>(at), r.GetPoint<int32_t>(at + 8)});
    const Coordinates kept = std::exchange(m_context.coordinates, Coordinates());
    m_context.ClipRectangles(rectangles, mode == kCopy ? Clip::replace : Clip::inside);
    m_context.coordinates = kept;
  }

  void Write(const ByteFields& r, bool is_wide) {
    constexpr size_t kText = 36;
    constexpr uint32_t kOpaque = 2, kGlyphs = 0x10;
    const auto count = std::min<size_t>(r.Get<uint32_t>(kText + 8), r.GetSize());
    const auto options = r.Get<uint32_t>(kText + 16);
    if (options & kGlyphs) return;  // of a font that isn't here
    const Point corner = r.GetPoint<int32_t>(kText + 20), other = r.GetPoint<int32_t>(kText + 28);
    if (options & kOpaque) m_context.FillRectangle(corner, other - corner, m_context.paper_color);
    const std::span<const uint8_t> bytes = r.GetPart(r.Get<uint32_t>(kText + 12), count * (is_wide ? 2 : 1));
    std::vector<double> steps;
    const size_t offset = r.Get<uint32_t>(kText + 36);
    for (size_t i = 0; offset && i < count && offset + i * 4 + 4 <= r.GetSize(); ++i)
      steps.push_back(r.Get<int32_t>(offset + i * 4));
    const std::u32string text = is_wide ? ReadWideText(bytes, steps) : m_context.font.Decode(bytes, steps);
    m_context.Write(r.GetPoint<int32_t>(kText), text, steps);
  }

  // All have a place, then an operation, then where the header and the pixels lie.
  void PlayPictures(uint32_t kind, const ByteFields& r) {
    const Point corner = r.GetPoint<int32_t>(24);
    Point size = r.GetPoint<int32_t>(32), from = r.GetPoint<int32_t>(44), from_size = size;
    auto operation = r.Get<RasterOperation>(40);
    size_t data = 84;
    std::optional<uint32_t> transparent;
    switch (kind) {
      case copy_bits:
        break;
      case stretch_bits:
        from_size = r.GetPoint<int32_t>(100);
        break;
      case set_bitmap:
      case stretch_bitmap:
        from = r.GetPoint<int32_t>(32), from_size = size = r.GetPoint<int32_t>(40);
        operation = kind == stretch_bitmap ? r.Get<RasterOperation>(68) : RasterOperation::copy;
        if (kind == stretch_bitmap) size = r.GetPoint<int32_t>(72);
        data = 48;
        break;
      case blend_bits:
        from_size = r.GetPoint<int32_t>(100);
        break;
      case copy_bits_but_one_color:
        from_size = r.GetPoint<int32_t>(100);
        transparent = r.Get<uint32_t>(40);
        break;
      default:
        return;
    }
    const auto part = [&](size_t offset) { return r.GetPart(r.Get<uint32_t>(offset), r.Get<uint32_t>(offset + 4)); };
    const std::span<const uint8_t> header = part(data);
    if (header.empty()) return FillPattern(operation, corner, size, m_context);
    if (operation == RasterOperation::nothing) return;
    const bool has_opacity = kind == blend_bits && r.Get<uint8_t>(43) & 1;
    const DibPicture picture =
        has_opacity ? ReadBlendedDib(header, part(data + 8)) : ReadDib(header, part(data + 8), transparent);
    if (!picture) return;
    if (data == 48) from.y = cairo_image_surface_get_height(picture.get()) - from.y - from_size.y;  // from below
    m_context.DrawPicture(picture.get(), from, from_size, corner, size,
                          kind >= blend_bits ? DeviceContext::Mix::copy : GetMix(operation));
  }

  DeviceContext& m_context;
  std::vector<Tool> m_tools;
};

}  // namespace

bool IsEnhanced(std::span<const uint8_t> file) {
  return ByteFields(file).Get<uint32_t>(0) == 1 && ByteFields(file).Get<uint32_t>(40) == kSignature;
}

// The frame is given in 1/100 millimetre, the device in dots and millimetres.
MetafileFrame FindEnhancedFrame(std::span<const uint8_t> file) {
  const ByteFields header(file);
  const Point dots = header.GetPoint<int32_t>(72), millimetres = header.GetPoint<int32_t>(80);
  MetafileFrame frame;
  frame.dot = dots.x > 0 && dots.y > 0 && millimetres.x > 0 && millimetres.y > 0
                  ? Point{millimetres.x / dots.x, millimetres.y / dots.y}
                  : Point{25.4 / 96, 25.4 / 96};
  Point begin = header.GetPoint<int32_t>(24) * 0.01, end = header.GetPoint<int32_t>(32) * 0.01;
  if (!(end.x > begin.x && end.y > begin.y)) {  // then its bounds count, in dots
    begin = header.GetPoint<int32_t>(8), end = header.GetPoint<int32_t>(16) + Point{1, 1};
    begin = {begin.x * frame.dot.x, begin.y * frame.dot.y}, end = {end.x * frame.dot.x, end.y * frame.dot.y};
  }
  frame.width = (end.x - begin.x) * kPointsPerMillimetre, frame.height = (end.y - begin.y) * kPointsPerMillimetre;
  frame.device = {
      frame.dot.x * kPointsPerMillimetre, 0, 0, frame.dot.y * kPointsPerMillimetre, -begin.x * kPointsPerMillimetre,
      -begin.y * kPointsPerMillimetre};
  return frame;
}

void PlayEnhanced(std::span<const uint8_t> file, DeviceContext& context) {
  Player player(context);
  while (file.size() >= kHead) {
    const ByteFields record(file);
    const auto kind = record.Get<uint32_t>(0), size = record.Get<uint32_t>(4);
    if (kind == end_of_file || size < kHead || size > file.size()) return;
    player.Play(kind, ByteFields(file.first(size)));
    file = file.subspan(size);
  }
}

}  // namespace qox::Meta
