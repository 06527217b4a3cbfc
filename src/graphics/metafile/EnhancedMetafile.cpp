// Records begin with their kind and their size, both of 32 bits. Drawing with GDI+, which comments hold, is passed
// over: nearly all files have both, so that all programs can draw them.
#include "base/core/Exception.h"
#include "graphics/metafile/DibPicture.h"
#include "graphics/metafile/MetafilePlayer.h"
#include "graphics/metafile/RasterOperations.h"

namespace qox::Meta {

namespace {

using Arc = DeviceContext::Arc;
using Clip = DeviceContext::Clip;

// Records. Those with many points have numbers in order, see Player::PlayLines.
enum Kind : uint32_t {
  // These numbers are compared with the first field of each record, so they must stay as the file
  // format has them. Kinds 2 to 8 and 85 to 91 have no names here, as PlayLines computes with
  // them.
  set_window_size = 9,
  set_window = 10,
  set_viewport_size = 11,
  set_viewport = 12,
  set_brush_origin = 13,
  end_of_file = 14,
  set_pixel = 15,
  set_map_mode = 17,
  set_paper_mode = 18,
  set_fill_mode = 19,
  set_color_operation = 20,
  set_text_place = 22,
  set_text_color = 24,
  set_paper_color = 25,
  move_clip = 26,
  move_to = 27,
  fix_clip = 28,
  exclude_rectangle = 29,
  intersect_rectangle = 30,
  scale_viewport = 31,
  scale_window = 32,
  save_state = 33,
  restore_state = 34,
  set_world = 35,
  modify_world = 36,
  select_tool = 37,
  create_pen = 38,
  create_brush = 39,
  delete_tool = 40,
  angle_arc = 41,
  ellipse = 42,
  rectangle = 43,
  round_rectangle = 44,
  arc = 45,
  chord = 46,
  pie = 47,
  line_to = 54,
  arc_to = 55,
  draw_by_types = 56,
  set_arc_direction = 57,
  set_miter_limit = 58,
  begin_path = 59,
  end_path = 60,
  close_figure = 61,
  fill_path = 62,
  stroke_and_fill_path = 63,
  stroke_path = 64,
  select_clip_path = 67,
  drop_path = 68,
  comment = 70,
  fill_region = 71,
  frame_region = 72,
  paint_region = 74,
  select_clip_region = 75,
  create_font = 82,
  draw_short_by_types = 92,
  create_mono_brush = 93,
  create_pattern_brush = 94,
  create_extended_pen = 95,
};

// Kind and size, which come before the fields of each record. Offsets in this file count from the
// start of the record, so the first field is at 8.
constexpr size_t kHead = 8;
constexpr uint32_t kSignature = 0x464D4520;  // " EMF"
// Bounds the table of tools, which grows to whatever index a record names.
constexpr uint32_t kMostObjects = 0x10000;
constexpr uint32_t kShortPoints = 83;  // records with points of 16 bits have the numbers of the others and so many more
// An inch has 72 points and 25.4 millimetres, so this is about 2.83.
constexpr double kPointsPerMillimetre = 72 / 25.4;

// Of the first record; 0 at the end
size_t GetRecordSize(std::span<const uint8_t> file) {
  const ByteFields record(file);
  const auto kind = record.Get<uint32_t>(0), size = record.Get<uint32_t>(4);
  // A size below 8 would let the walk stand still or step into its own head, and one beyond the
  // file would read past it. Both end the walk as the last record does, so what came before is
  // still drawn.
  return kind == end_of_file || size < kHead || size > file.size() ? 0 : size;
}

// Hands on each record with all that follows it, so that a taker can look ahead. The end record
// itself isn't handed on.
template <class Take>
void ReadRecords(std::span<const uint8_t> file, Take take) {
  while (const size_t size = GetRecordSize(file)) {
    const std::span<const uint8_t> record = file.first(size);
    file = file.subspan(size);
    take(record, file);
  }
}

// Plays the records of one file in order. Most of them change the DeviceContext or draw through
// it, and the tools they create are kept here by number. The context is held by reference and must
// outlive the player.
class Player {
public:
  explicit Player(DeviceContext& context) : m_context(context) {}

  void Play(std::span<const uint8_t> record, std::span<const uint8_t> rest) {
    const auto kind = ByteFields(record).Get<uint32_t>(0);
    // The drawing is passed as a function, together with the records that follow and the means to
    // measure them, so TwinFinder decides about records that belong together before anything is
    // drawn.
    m_twins.Take(record, rest, Inverts(kind, ByteFields(record)), GetRecordSize,
                 [&] { Play(kind, ByteFields(record)); });
  }

private:
  bool Inverts(uint32_t kind, const ByteFields& r) const {
    constexpr uint32_t kPolygon = 3, kPolygons = 8;
    // Polygons count in both widths, 3 and 8 as well as 86 and 91. Areas count only while the
    // colour operation in force is `kInvert`; pictures are asked about separately.
    constexpr uint32_t kAreas[] = {kPolygon, kPolygons, kPolygon + kShortPoints, kPolygons + kShortPoints,
                                   ellipse,  rectangle, round_rectangle,         fill_path};
    return InvertsByPicture(kind, r) || (m_context.color_operation == kInvert && std::ranges::count(kAreas, kind) > 0);
  }

  void Play(uint32_t kind, const ByteFields& record) {
    // Comments draw nothing, and the check may end the playing with an exception.
    if (kind == comment) return CheckComment(record);
    // Each function returns whether the kind was its own, and `||` stops at the first that says
    // so. A kind that none of them knows is passed over. A new function has to keep to this, or
    // the records behind it are lost.
    PlayState(kind, record) || PlayTools(kind, record) || PlayLines(kind, record) || PlayShapes(kind, record) ||
        PlayPath(kind, record) || PlayRegions(kind, record) || PlayEnhancedText(kind, record, m_context) ||
        PlayEnhancedPicture(kind, record, m_context);
  }

  static void CheckComment(const ByteFields& r) {
    constexpr uint32_t kPlus = 0x2B464D45;  // "EMF+"
    constexpr uint16_t kPlusHeader = 0x4001;
    const bool is_header = r.Get<uint32_t>(12) == kPlus && r.Get<uint16_t>(16) == kPlusHeader;
    // The lowest bit of the flags says that ordinary records draw the same picture. Without it
    // they would give an empty or partial page, so the file is refused.
    QOX_REQUIRE(!is_header || r.Get<uint16_t>(18) & 1, "The metafile is drawn with GDI+ alone");
  }

  template <class Number>
  std::vector<Point> ReadPoints(const ByteFields& record, size_t offset, uint32_t count) const {
    std::vector<Point> points;
    constexpr size_t kSize = 2 * sizeof(Number);
    // The count comes from the file and may be larger than the record. Reading stops at the last
    // whole point, so callers have to go by the size of the result and not by the count.
    for (; count-- > 0 && offset + kSize <= record.GetSize(); offset += kSize)
      points.push_back(record.GetPoint<Number>(offset));
    return points;
  }

  static Matrix2D ReadMatrix(const ByteFields& record, size_t offset) {
    const auto get = [&](size_t i) { return double(record.Get<float>(offset + 4 * i)); };
    const Matrix2D matrix(get(0), get(1), get(2), get(3), get(4), get(5));
    // One infinity or NaN makes the sum infinite or NaN too, so a single test covers all six
    // numbers. The default matrix then takes their place.
    const double sum = get(0) + get(1) + get(2) + get(3) + get(4) + get(5);
    return std::isfinite(sum) ? matrix : Matrix2D();
  }

  bool PlayState(uint32_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    // These records draw nothing. What they set applies to later records, until it is changed or
    // an earlier state is restored.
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
      case scale_viewport:
        Scale(r, coordinates.viewport_size);
        return true;
      case scale_window:
        Scale(r, coordinates.window_size);
        return true;
      case set_brush_origin:
        c.brush_origin = r.GetPoint<int32_t>(kHead);
        return true;
      case set_map_mode:
        coordinates.mode = r.Get<int32_t>(kHead);
        return true;
      case set_paper_mode:
        // 2 stands for an opaque background, 1 for a transparent one.
        c.shows_paper = r.Get<uint32_t>(kHead) == 2;
        return true;
      case set_fill_mode:
        // 2 is the winding rule, 1 the alternating one.
        c.fills_all = r.Get<uint32_t>(kHead) == 2;
        return true;
      case set_color_operation:
        c.color_operation = r.Get<uint32_t>(kHead);
        return true;
      case set_miter_limit:
        // A limit below 1 has no meaning for a miter, so 0 is raised to 1.
        c.miter_limit = std::max(r.Get<uint32_t>(kHead), 1u);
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
        // Read as signed, because Windows counts negative numbers back from the present state: -1
        // is the one saved last.
        c.Restore(r.Get<int32_t>(kHead));
        return true;
      case set_world:
        coordinates.world = ReadMatrix(r, kHead);
        return true;
      case modify_world:
        ChangeWorld(r);
        return true;
      case set_arc_direction:
        // 2 is clockwise, 1 counterclockwise.
        c.runs_clockwise = r.Get<uint32_t>(kHead) == 2;
        return true;
      default:
        return false;
    }
  }

  static void Scale(const ByteFields& r, Point& size) {
    const Point across = r.GetPoint<int32_t>(8), down = r.GetPoint<int32_t>(16);  // each with what it is divided by
    // One zero leaves both axes as they are, which also avoids dividing by it. Otherwise a size of
    // 200, 100 scaled by 1/2 and 3/1 becomes 100, 300.
    if (across.x == 0 || across.y == 0 || down.x == 0 || down.y == 0) return;
    size = {size.x * across.x / across.y, size.y * down.x / down.y};
  }

  bool PlayTools(uint32_t kind, const ByteFields& r) {
    switch (kind) {
      case select_tool:
        Select(r.Get<uint32_t>(kHead));
        return true;
      case create_pen:
        // Style 5 is the pen that draws nothing. The width is a point of which only x counts,
        // hence the step from 16 to 24.
        Keep(r, Pen{r.Get<uint32_t>(12) != 5, double(r.Get<int32_t>(16)), r.Get<uint32_t>(24), r.Get<uint32_t>(12)});
        return true;
      case create_brush:
        Keep(r, MakeBrush(r.Get<uint32_t>(12), r.Get<uint32_t>(16), r.Get<uint32_t>(20)));
        return true;
      case delete_tool:
        // An empty tool takes the place, so the numbers of the others stay valid and this one can
        // be used again.
        Keep(r, {});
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
    // The mode stands behind the six floats, at 8 + 24 = 32. Modes 2 and 3 differ only in the
    // order of the factors, which matters as soon as one matrix turns or moves. Unknown modes
    // leave the world as it was.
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
    // Numbers may come in any order. If 5 is the first, the table gets six places, of which 0 to 4
    // are empty. A number in use gets the new tool.
    if (m_tools.size() <= index) m_tools.resize(index + 1);
    m_tools[index] = std::move(tool);
  }

  void KeepExtendedPen(const ByteFields& r) {
    const uint32_t style = r.Get<uint32_t>(28), brush = r.Get<uint32_t>(36);
    // The lowest four bits of the style are the kind of line, where 5 means none. A brush style of
    // 1 is hollow and hides the line as well.
    Pen pen{(style & 0xF) != 5 && brush != 1, double(r.Get<uint32_t>(32)), r.Get<uint32_t>(40), style};
    constexpr uint32_t kMostDashes = 16;
    // The count is limited before the loop, so a damaged one can't make it run on.
    const uint32_t count = std::min(r.Get<uint32_t>(48), kMostDashes);
    for (uint32_t i = 0; i < count; ++i) pen.dashes.push_back(r.Get<uint32_t>(52 + 4 * size_t{i}));
    Keep(r, std::move(pen));
  }

  // Patterns of one bit have the colours of text and paper in force.
  Brush ReadPatternBrush(const ByteFields& r) const {
    // The field at 12 says how the colours are meant, and from 16 on stand the offsets and sizes
    // of header and pixels. The mono form below has the same layout, but leaves its colours to the
    // moment of drawing.
    if (r.Get<uint32_t>(0) != create_mono_brush) return MakePatternBrush(ReadPicture(r, 16, 12, m_context.palette));
    const std::span<const uint8_t> header = r.GetPart(r.Get<uint32_t>(16), r.Get<uint32_t>(20)),
                                   pixels = r.GetPart(r.Get<uint32_t>(24), r.Get<uint32_t>(28));
    return {true, kWhite, ReadOneBitCell(header, pixels), true};
  }

  void KeepFont(const ByteFields& r) {
    Font font;
    font.height = r.Get<int32_t>(12);
    // Stored in tenths of a degree: 900 is a quarter turn.
    font.angle = r.Get<int32_t>(20) / 10.0;
    // Weights run up to 1000, with 400 as normal and 700 as bold. So 600 still counts as bold and
    // 500 doesn't.
    font.is_bold = r.Get<int32_t>(28) > 550;
    font.is_italic = r.Get<uint8_t>(32), font.is_underlined = r.Get<uint8_t>(33), font.is_struck = r.Get<uint8_t>(34);
    font.charset = r.Get<uint8_t>(35);
    std::vector<double> none;
    // The name has a fixed field of 64 bytes, 32 characters of 16 bits. ReadWideText also wants a
    // list of numbers, which has no use here.
    font.family = ToUtf8(ReadWideText(r.GetPart(40, 64), none));
    Keep(r, std::move(font));
  }

  void Select(uint32_t index) { m_context.Select(GetTool(index)); }

  Tool GetTool(uint32_t index) const {
    constexpr uint32_t kStock = 0x80000000;
    // The highest bit marks tools that Windows has ready, which no record creates: 0x80000005 is
    // stock tool 5, the empty brush.
    if (index >= kStock) return GetStockTool(index - kStock);
    // Numbers that were never filled give an empty tool.
    return index < m_tools.size() ? m_tools[index] : Tool();
  }
  Brush GetBrush(uint32_t index) const {
    const Tool tool = GetTool(index);
    const Brush* const brush = std::get_if<Brush>(&tool);
    // If the number holds no brush, the one selected at present is used.
    return brush ? *brush : m_context.brush;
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
        // 10 to 17 are fonts except 15, which is a palette. All of them become the default font.
        return number >= 10 && number <= 17 && number != 15 ? Tool(Font{}) : Tool();
    }
  }

  // Bounds of 16 bytes stand before their points.
  bool PlayLines(uint32_t kind, const ByteFields& r) {
    constexpr size_t kCount = 24, kPoints = 28;
    const bool is_short = kind >= 85 && kind <= 91;
    // Brings both widths to one set of numbers: 89 becomes 6, lines that go on from the position.
    // Only the size of the points still differs.
    const uint32_t form = is_short ? kind - kShortPoints : kind;
    if (form == move_to) return m_context.MoveTo(r.GetPoint<int32_t>(kHead)), true;
    if (form == line_to) return m_context.LineTo(r.GetPoint<int32_t>(kHead)), true;
    if (form < 2 || form > 8) return false;
    // 7 has several open lines, 8 several polygons, and both have a list of counts before the
    // points.
    if (form >= 7) return PlayGroups(form == 8, is_short, r), true;
    const auto count = r.Get<uint32_t>(kCount);
    std::vector<Point> points =
        is_short ? ReadPoints<int16_t>(r, kPoints, count) : ReadPoints<int32_t>(r, kPoints, count);
    // These forms go on from the position, which the record doesn't repeat, so it is put first.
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
    // Kept because drawing may move the position, and a line with its own start must leave it
    // alone.
    const Point position = m_context.position;
    m_context.DrawLines(points);
    if (!moves) m_context.position = position;
  }

  void PlayGroups(bool are_closed, bool is_short, const ByteFields& r) {
    constexpr size_t kCounts = 32;
    // Each group needs a count of 4 bytes, so there can't be more groups than the record has room
    // for. This bounds the loop and the list.
    const auto groups = static_cast<uint32_t>(std::min<size_t>(r.Get<uint32_t>(24), r.GetSize() / 4));
    // The points follow all the counts: with 3 groups they begin at 32 + 12 = 44.
    size_t offset = kCounts + size_t{groups} * 4;
    std::vector<std::vector<Point>> all;
    for (uint32_t i = 0; i < groups; ++i) {
      const auto count = r.Get<uint32_t>(kCounts + size_t{i} * 4);
      all.push_back(is_short ? ReadPoints<int16_t>(r, offset, count) : ReadPoints<int32_t>(r, offset, count));
      // Moves on by the points that were really read, 4 or 8 bytes each.
      offset += all.back().size() * (is_short ? 4 : 8);
    }
    // Polygons go together, since the fill mode treats them as one area, in which one can be a
    // hole in another. Open lines are drawn one by one.
    if (are_closed) return m_context.DrawPolygons(all);
    for (const std::vector<Point>& points : all) Draw(points, false);
  }

  // The points, then a byte for each that says what leads there.
  template <class Number>
  void DrawByTypes(const ByteFields& r) {
    constexpr uint8_t kLine = 2, kCurve = 4, kMove = 6, kCloses = 1;
    const std::vector<Point> points = ReadPoints<Number>(r, 28, r.Get<uint32_t>(24));
    // Placed by the points that were read. The loop runs over the types, so a point without one is
    // left out.
    const std::span<const uint8_t> types = r.GetPart(28 + points.size() * 2 * sizeof(Number), points.size());
    const bool is_alone = m_context.BeginFigure();
    for (size_t i = 0; i < types.size(); ++i) {
      // The lowest bit closes the figure and can be added to a line or a curve: 3 is a line that
      // closes, 5 a curve that closes. It is removed here and looked at again below.
      const uint8_t type = types[i] & ~kCloses;
      if (type == kMove) m_context.MoveTo(points[i]);
      if (type == kLine) m_context.LineTo(points[i]);
      if (type == kCurve) {
        // A curve takes three points, two controls and its end. If they aren't all there, the rest
        // of the record is dropped.
        if (i + 2 >= types.size()) break;
        m_context.DrawCurves(std::array{m_context.position, points[i], points[i + 1], points[i + 2]});
        // Steps to the end of the curve, so the test below sees the type of the third point, where
        // the closing bit belongs.
        i += 2;
      }
      if (types[i] & kCloses) m_context.CloseFigure();
    }
    // Painted here only if BeginFigure returned true, and then as a line without filling.
    if (is_alone) m_context.PaintPath(false, true);
  }

  bool PlayShapes(uint32_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    // Read for all kinds at once. Each case takes what its record really has, and some read other
    // fields from the same bytes.
    const Point corner = r.GetPoint<int32_t>(8), other = r.GetPoint<int32_t>(16), third = r.GetPoint<int32_t>(24),
                fourth = r.GetPoint<int32_t>(32);
    switch (kind) {
      case set_pixel:
        // The colour stands at 16, right behind the place.
        c.FillRectangle(corner, {1, 1}, r.Get<uint32_t>(16));
        return true;
      case angle_arc:
        // Centre, radius, then the start and the sweep as floats.
        c.DrawAngleArc(corner, r.Get<uint32_t>(16), r.Get<float>(20), r.Get<float>(24));
        return true;
      case draw_by_types:
        DrawByTypes<int32_t>(r);
        return true;
      case draw_short_by_types:
        DrawByTypes<int16_t>(r);
        return true;
      case ellipse:
        c.DrawEllipse(corner, other);
        return true;
      case rectangle:
        c.DrawRectangle(corner, other);
        return true;
      case round_rectangle:
        // The third point is the size of the ellipse that rounds the corners.
        c.DrawRectangle(corner, other, third);
        return true;
      case arc:
        // The box comes first, then two points that show from its centre where the arc begins and
        // ends. The next three cases differ only in how the ends are joined.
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
      default:
        return false;
    }
  }

  bool PlayPath(uint32_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    switch (kind) {
      case begin_path:
        c.BeginPath();
        return true;
      case end_path:
        c.EndPath();
        return true;
      case drop_path:
        c.DropPath();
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
        c.ClipPath(GetClip(r.Get<uint32_t>(kHead)));
        return true;
      default:
        return false;
    }
  }

  // The cast relies on `Clip` having the numbers of the file, 1 to 5. Any other mode narrows the
  // clip to what lies inside.
  static Clip GetClip(uint32_t mode) { return mode >= 1 && mode <= 5 ? static_cast<Clip>(mode) : Clip::inside; }

  // A header of 32 bytes, in which the number of rectangles stands at 8
  static std::vector<DeviceContext::Rectangle> ReadRegion(const ByteFields& r, size_t offset) {
    std::vector<DeviceContext::Rectangle> rectangles;
    const auto count = r.Get<uint32_t>(offset + 8);
    // Rectangles of 16 bytes follow the header. With a region at 32, the count is at 40 and the
    // first rectangle at 64. Reading stops at the end of the record, whatever the count says.
    for (size_t i = 0, at = offset + 32; i < count && at + 16 <= r.GetSize(); ++i, at += 16)
      rectangles.push_back({r.GetPoint<int32_t>(at), r.GetPoint<int32_t>(at + 8)});
    return rectangles;
  }

  bool PlayRegions(uint32_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    const Point corner = r.GetPoint<int32_t>(8), other = r.GetPoint<int32_t>(16);
    switch (kind) {
      case exclude_rectangle:
        c.ClipRectangle({corner, other}, Clip::outside);
        return true;
      case intersect_rectangle:
        c.ClipRectangle({corner, other}, Clip::inside);
        return true;
      case select_clip_region:
        ClipRegion(r);
        return true;
      case move_clip:
        // Here the first point is a distance and not a corner.
        c.MoveClip(corner);
        return true;
      case fix_clip:
        c.FixClip();
        return true;
      case fill_region:
        // The region begins behind the fields of its record: at 32 after the brush, at 28 where
        // there is none, and at 40 where the width of the frame comes between.
        c.FillRegion(ReadRegion(r, 32), GetBrush(r.Get<uint32_t>(28)));
        return true;
      case paint_region:
        c.FillRegion(ReadRegion(r, 28), c.brush);
        return true;
      case frame_region:
        c.FrameRegion(ReadRegion(r, 40), r.GetPoint<int32_t>(32), GetBrush(r.Get<uint32_t>(28)));
        return true;
      default:
        return false;
    }
  }

  // Regions of clips count in dots.
  void ClipRegion(const ByteFields& r) {
    const Clip how = GetClip(r.Get<uint32_t>(12));
    // Without a region, replacing means that the clip is lifted. Other modes have nothing to
    // combine with and change nothing.
    if (r.Get<uint32_t>(kHead) == 0) return how == Clip::replace ? m_context.ResetClip() : void();
    // With default coordinates in place, the rectangles aren't mapped by window, viewport and
    // world. They must be put back, or all later drawing would be misplaced.
    const Coordinates kept = std::exchange(m_context.coordinates, Coordinates());
    m_context.ClipRectangles(ReadRegion(r, 16), how);
    m_context.coordinates = kept;
  }

  DeviceContext& m_context;
  // Is built from `m_context`, so it has to be declared after it.
  TwinFinder m_twins{m_context};
  std::vector<Tool> m_tools;
};

}  // namespace

bool IsEnhanced(std::span<const uint8_t> file) {
  // The first record must be the header, kind 1, and hold the signature at 40.
  return ByteFields(file).Get<uint32_t>(0) == 1 && ByteFields(file).Get<uint32_t>(40) == kSignature;
}

// The frame is given in 1/100 millimetre, the device in dots and millimetres.
MetafileFrame FindEnhancedFrame(std::span<const uint8_t> file) {
  const ByteFields header(file);
  const Point dots = header.GetPoint<int32_t>(72), millimetres = header.GetPoint<int32_t>(80);
  MetafileFrame frame;
  // Millimetres a dot: 508 millimetres over 1920 dots give about 0.265. If a number is zero or
  // negative, 96 dots an inch are assumed, which also avoids dividing by zero.
  frame.dot = dots.x > 0 && dots.y > 0 && millimetres.x > 0 && millimetres.y > 0
                  ? Point{millimetres.x / dots.x, millimetres.y / dots.y}
                  : Point{25.4 / 96, 25.4 / 96};
  // A frame of 21000 is 210 millimetres wide.
  Point begin = header.GetPoint<int32_t>(24) * 0.01, end = header.GetPoint<int32_t>(32) * 0.01;
  if (!(end.x > begin.x && end.y > begin.y)) {  // then its bounds count, in dots
    // The last dot belongs to the bounds, hence the added one: 0 to 99 are 100 dots.
    begin = header.GetPoint<int32_t>(8), end = header.GetPoint<int32_t>(16) + Point{1, 1};
    begin = {begin.x * frame.dot.x, begin.y * frame.dot.y}, end = {end.x * frame.dot.x, end.y * frame.dot.y};
  }
  frame.width = (end.x - begin.x) * kPointsPerMillimetre, frame.height = (end.y - begin.y) * kPointsPerMillimetre;
  // Leads from dots to points and moves the corner where the frame begins to zero. The y axis
  // isn't turned here.
  frame.device = {
      frame.dot.x * kPointsPerMillimetre, 0, 0, frame.dot.y * kPointsPerMillimetre, -begin.x * kPointsPerMillimetre,
      -begin.y * kPointsPerMillimetre};
  return frame;
}

std::span<const uint8_t> FindDocumentInside(std::span<const uint8_t> file) {
  constexpr size_t kData = 12, kFarthest = 60;
  constexpr std::string_view kMark = "%PDF";
  std::span<const uint8_t> found;
  ReadRecords(file, [&](std::span<const uint8_t> record, auto) {
    // The walk can't be stopped early, so once a document is found the other records are passed
    // over.
    if (ByteFields(record).Get<uint32_t>(0) != comment || !found.empty()) return;
    const std::span<const uint8_t> data = ByteFields(record).GetPart(kData),
                                   begin = data.first(std::min(data.size(), kFarthest));
    const auto mark = std::ranges::search(begin, kMark).begin();
    // The result is a view into `file`, from the mark to the end of the record, and must not
    // outlive it. It is empty when nothing is found.
    if (mark != begin.end()) found = data.subspan(static_cast<size_t>(mark - begin.begin()));
  });
  return found;
}

namespace {

// The last record has it.
std::vector<uint32_t> ReadPalette(std::span<const uint8_t> file) {
  while (const size_t size = GetRecordSize(file)) file = file.subspan(size);
  // The loop above stops at the end record or at damage. In the second case there is no palette.
  const ByteFields last(file);
  std::vector<uint32_t> palette;
  if (last.Get<uint32_t>(0) != end_of_file) return palette;
  constexpr uint32_t kMost = 0x10000;
  const uint32_t count = std::min(last.Get<uint32_t>(8), kMost);
  // Counted from the start of the end record, like the other offsets.
  size_t offset = last.Get<uint32_t>(12);
  // Each entry has red, green and blue, then a byte of flags, which the mask takes away. Reading
  // stops at the end of the file if the count is too large.
  for (uint32_t i = 0; i < count && offset + 4 <= file.size(); ++i, offset += 4)
    palette.push_back(last.Get<uint32_t>(offset) & kWhite);
  return palette;
}

}  // namespace

void PlayEnhanced(std::span<const uint8_t> file, DeviceContext& context) {
  // The palette stands at the end of the file, but pictures and brushes need it on the way, so it
  // has to be read before the first record is played.
  context.palette = ReadPalette(file);
  // Lives for one run, so tools of one file can't be picked by the numbers of another.
  Player player(context);
  ReadRecords(file, [&](auto record, auto rest) { player.Play(record, rest); });
}

}  // namespace qox::Meta
