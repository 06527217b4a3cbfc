// Records begin with their size in words of 16 bits, and their kind. Parameters are words, the last one first. Most
// files have a header of 22 bytes in front that tells the size of the picture.
#include "graphics/metafile/DibPicture.h"
#include "graphics/metafile/MetafilePlayer.h"
#include "graphics/metafile/RasterOperations.h"

namespace qox::Meta {

namespace {

using Arc = DeviceContext::Arc;
using Clip = DeviceContext::Clip;

// Records
enum Kind : uint16_t {
  save_state = 0x001E,
  set_paper_mode = 0x0102,
  set_map_mode = 0x0103,
  set_color_operation = 0x0104,
  set_fill_mode = 0x0106,
  restore_state = 0x0127,
  select_clip = 0x012C,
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
  set_viewport = 0x020D,
  set_viewport_size = 0x020E,
  move_window = 0x020F,
  move_viewport = 0x0211,
  line_to = 0x0213,
  move_to = 0x0214,
  move_clip = 0x0220,
  create_pen = 0x02FA,
  create_font = 0x02FB,
  create_brush = 0x02FC,
  polygon = 0x0324,
  lines = 0x0325,
  scale_window = 0x0410,
  scale_viewport = 0x0412,
  exclude_rectangle = 0x0415,
  intersect_rectangle = 0x0416,
  ellipse = 0x0418,
  rectangle = 0x041B,
  set_pixel = 0x041F,
  write_text = 0x0521,
  polygons = 0x0538,
  round_rectangle = 0x061C,
  fill_pattern = 0x061D,
  escape = 0x0626,
  create_region = 0x06FF,
  arc = 0x0817,
  pie = 0x081A,
  chord = 0x0830,
  copy_old_bits = 0x0922,
  copy_bits = 0x0940,
  write_extended_text = 0x0A32,
  stretch_bits = 0x0B41,
  stretch_bitmap = 0x0F43,
};

constexpr uint32_t kPlaceable = 0x9AC6CDD7;
// All in bytes: the header in front, the header that each file has, and the size (4) and kind (2)
// that begin a record.
constexpr size_t kPlaceableHeader = 22, kHeader = 18, kHead = 6;

std::span<const uint8_t> SkipPlaceableHeader(std::span<const uint8_t> file) {
  return ByteFields(file).Get<uint32_t>(0) == kPlaceable ? file.subspan(std::min(kPlaceableHeader, file.size())) : file;
}

// Of the first record; 0 at the end
size_t GetRecordSize(std::span<const uint8_t> records) {
  const ByteFields record(records);
  // Doubled in 64 bits, since 0x80000003 words would wrap round to 6 bytes in 32 and pass for a
  // valid record.
  const uint64_t size = uint64_t{record.Get<uint32_t>(0)} * 2;
  // A size below that of the head is refused as well. A size of 0 would otherwise keep the loops
  // that walk through the records in the same place for ever.
  return record.Get<uint16_t>(4) == 0 || size < kHead || size > records.size() ? 0 : size;
}

std::span<const uint8_t> SkipHeaders(std::span<const uint8_t> file) {
  file = SkipPlaceableHeader(file);
  return file.subspan(std::min(kHeader, file.size()));
}

// Walks through the whole file without drawing, for those who look something up before it is
// played. `take` gets the kind and the parameters without the head. The file must still have its
// headers.
template <class Take>
void ReadRecords(std::span<const uint8_t> file, Take take) {
  file = SkipHeaders(file);
  for (size_t size; (size = GetRecordSize(file)) != 0; file = file.subspan(size))
    take(ByteFields(file).Get<uint16_t>(4), ByteFields(file.subspan(kHead, size - kHead)));
}

// Plays one record at a time. What is drawn and how lies in the context; the player itself only
// keeps the table of tools, whose places are the numbers by which records refer to them.
class Player {
public:
  explicit Player(DeviceContext& context) : m_context(context) {}

  // `record` has to be whole, with its head, and `rest` must begin right behind it. The drawing is
  // handed to m_twins as a function, together with what it needs to look at the records that
  // follow.
  void Play(std::span<const uint8_t> record, std::span<const uint8_t> rest) {
    const auto kind = ByteFields(record).Get<uint16_t>(4);
    const ByteFields parameters(record.subspan(kHead));
    m_twins.Take(record, rest, Inverts(kind, parameters), GetRecordSize, [&] { Play(kind, parameters); });
  }

private:
  bool Inverts(uint16_t kind, const ByteFields& r) const {
    // Pictures have their operation in the first four bytes of the parameters. Shapes have none
    // and go by the one set in the context, so the answer depends on the records played before.
    constexpr uint16_t kPictures[] = {fill_pattern, copy_old_bits, copy_bits, stretch_bits, stretch_bitmap},
                       kAreas[] = {polygon, polygons, ellipse, rectangle, round_rectangle};
    if (std::ranges::count(kPictures, kind) > 0) return Meta::Inverts(r.Get<RasterOperation>(0));
    return m_context.color_operation == kInvert && std::ranges::count(kAreas, kind) > 0;
  }

  void Play(uint16_t kind, const ByteFields& r) {
    // Each part returns true for the kinds that it knows, which ends the chain. A kind that none
    // of them knows has no effect.
    PlayCoordinates(kind, r) || PlayState(kind, r) || PlayTools(kind, r) || PlayShapes(kind, r) || PlayText(kind, r) ||
        PlayPictures(kind, r);
  }

  // The second of two parameters is x.
  static Point GetPair(const ByteFields& r, size_t word) {
    return {double(r.Get<int16_t>(word * 2 + 2)), double(r.Get<int16_t>(word * 2))};
  }
  static double Get(const ByteFields& r, size_t word) { return r.Get<int16_t>(word * 2); }

  // Points in lists have x first, unlike parameters, so GetPair would swap them. When the count is
  // larger than the record, the points that are there are returned.
  static std::vector<Point> ReadPoints(const ByteFields& r, size_t offset, size_t count) {
    std::vector<Point> points;
    for (; count-- > 0 && offset + 4 <= r.GetSize(); offset += 4) points.push_back(r.GetPoint<int16_t>(offset));
    return points;
  }

  bool PlayCoordinates(uint16_t kind, const ByteFields& r) {
    Coordinates& c = m_context.coordinates;
    constexpr uint16_t kDots = 1;
    switch (kind) {
      case set_map_mode:
        // This mode leaves c.mode as it was, at first the 8 from PlayOld.
        if (r.Get<uint16_t>(0) != kDots) c.mode = r.Get<uint16_t>(0);  // a dot is what a unit is at first
        return true;
      case set_window:
        c.window = GetPair(r, 0);
        return true;
      case set_window_size:
        c.window_size = GetPair(r, 0);
        return true;
      case move_window:
        c.window = c.window + GetPair(r, 0);
        return true;
      case scale_window:
        Scale(r, c.window_size);
        return true;
      case set_viewport:
        c.viewport = GetPair(r, 0);
        return true;
      case set_viewport_size:
        c.viewport_size = GetPair(r, 0);
        return true;
      case move_viewport:
        c.viewport = c.viewport + GetPair(r, 0);
        return true;
      case scale_viewport:
        Scale(r, c.viewport_size);
        return true;
      default:
        return false;
    }
  }

  static void Scale(const ByteFields& r, Point& size) {
    // The last parameter comes first, so the divisor for the height is word 0 and the factor for
    // the width is word 3. A width of 100 with 3 and 2 becomes 150. A zero anywhere leaves the
    // size alone, as it would divide by zero or make the size vanish.
    const double across = Get(r, 3), divided_across = Get(r, 2), down = Get(r, 1), divided_down = Get(r, 0);
    if (across == 0 || divided_across == 0 || down == 0 || divided_down == 0) return;
    size = {size.x * across / divided_across, size.y * down / divided_down};
  }

  bool PlayState(uint16_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    switch (kind) {
      case save_state:
        c.Save();
        return true;
      case restore_state:
        c.Restore(r.Get<int16_t>(0));
        return true;
      case set_paper_mode:
        c.shows_paper = r.Get<uint16_t>(0) == 2;
        return true;
      case set_color_operation:
        c.color_operation = r.Get<uint16_t>(0);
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
      case select_clip:
        // Regions aren't read, so selecting one keeps the clip as it is. A number that doesn't
        // lead to such a place removes the clip.
        if (!HoldsRegion(r.Get<uint16_t>(0))) c.ResetClip();
        return true;
      case move_clip:
        c.MoveClip(GetPair(r, 0));
        return true;
      case exclude_rectangle:
        // In reversed order the lower right corner is in words 0 and 1, the upper left one in
        // words 2 and 3. The ellipse and the rectangle below are read in the same way.
        c.ClipRectangle({GetPair(r, 2), GetPair(r, 0)}, Clip::outside);
        return true;
      case intersect_rectangle:
        c.ClipRectangle({GetPair(r, 2), GetPair(r, 0)}, Clip::inside);
        return true;
      default:
        return false;
    }
  }

  bool PlayTools(uint16_t kind, const ByteFields& r) {
    switch (kind) {
      case select_tool:
        Select(r.Get<uint16_t>(0));
        return true;
      case delete_tool:
        Forget(r.Get<uint16_t>(0));
        return true;
      case create_pen:
        // The fields of pens, brushes and fonts stand in their natural order, not last first. Here
        // the style is at byte 0, the width at 2 and the colour at 6; the word at 4 is skipped.
        Keep(Pen{r.Get<uint16_t>(0) != 5, Get(r, 1), r.Get<uint32_t>(6), r.Get<uint16_t>(0)});
        return true;
      case create_brush:
        Keep(MakeBrush(r.Get<uint16_t>(0), r.Get<uint32_t>(2), r.Get<uint16_t>(6)));
        return true;
      case create_font:
        KeepFont(r);
        return true;
      case create_pattern_brush:
        // When the picture can't be read there is still a brush to keep, so the tools that follow
        // get the right numbers.
        Keep(MakePatternBrush(ReadDib(r.GetPart(4))));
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
    // Files count on this order. With places 0, 1 and 2 taken and 1 deleted, the next tool goes to
    // 1 and the one after it to 3.
    auto place = std::find_if(m_tools.begin(), m_tools.end(), [](const Place& place) { return !place.is_taken; });
    // Adding a place may move the whole table, so the iterator has to be taken anew.
    if (place == m_tools.end()) place = m_tools.emplace(place);
    *place = {true, std::move(tool)};
  }
  void Select(size_t index) {
    // A number outside the table leaves the present tool selected.
    if (index < m_tools.size()) m_context.Select(m_tools[index].tool);
  }
  bool HoldsRegion(size_t index) const {  // or something else that isn't read
    return index < m_tools.size() && m_tools[index].is_taken && std::holds_alternative<Nothing>(m_tools[index].tool);
  }
  void Forget(size_t index) {
    // The place is emptied but not removed, since the tools behind it would change their numbers.
    if (index < m_tools.size()) m_tools[index] = {};
  }

  void KeepFont(const ByteFields& r) {
    Font font;
    font.height = Get(r, 0);
    // The file has tenths of a degree: 900 is 90.
    font.angle = Get(r, 2) / 10;
    // Weights are reduced to two: 400 is normal, 700 is bold.
    font.is_bold = Get(r, 4) > 550;
    font.is_italic = r.Get<uint8_t>(10), font.is_underlined = r.Get<uint8_t>(11), font.is_struck = r.Get<uint8_t>(12);
    font.charset = r.Get<uint8_t>(13);
    // The name has 32 bytes at most and ends sooner at a zero.
    for (const uint8_t letter : r.GetPart(18, 32)) {
      if (!letter) break;
      font.family += static_cast<char>(letter);
    }
    Keep(std::move(font));
  }

  bool PlayShapes(uint16_t kind, const ByteFields& r) {
    DeviceContext& c = m_context;
    // The words hold, from the last to the first, the upper left and lower right corners of the
    // whole ellipse, then the points towards which the arc begins and ends.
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
      case set_pixel:
        // The colour takes words 0 and 1, so the place comes from word 2 on.
        c.FillRectangle(GetPair(r, 2), {1, 1}, r.Get<uint32_t>(0));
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
      default:
        return false;
    }
  }

  void DrawGroups(const std::vector<Point>& polygon) { m_context.DrawPolygons({&polygon, 1}); }

  void DrawLines(const std::vector<Point>& points) {
    // A line_to that follows must go on from where it would have without these lines, so the
    // position is put back.
    const Point position = m_context.position;  // stays
    m_context.DrawLines(points);
    m_context.position = position;
  }

  void DrawPolygons(const ByteFields& r) {
    const size_t count = r.Get<uint16_t>(0);
    // First come the counts of all polygons, then all their points in a row. With two polygons of
    // 3 and 4 points, the points begin at 2 + 2 * 2 = 6, and those of the second at 6 + 3 * 4 =
    // 18.
    size_t offset = 2 + 2 * count;
    std::vector<std::vector<Point>> polygons;
    for (size_t i = 0; i < count && offset < r.GetSize(); ++i) {
      polygons.push_back(ReadPoints(r, offset, r.Get<uint16_t>(2 + 2 * i)));
      offset += polygons.back().size() * 4;
    }
    m_context.DrawPolygons(polygons);
  }

  bool PlayText(uint16_t kind, const ByteFields& r) {
    if (kind == write_text) return Write(r), true;
    if (kind == write_extended_text) return WriteExtended(r), true;
    return false;
  }

  void Write(const ByteFields& r) {
    // The text is filled up to whole words, and its place stands behind it. With 5 letters from
    // byte 2 on, 6 bytes are taken and the place is at 8, which is word 4.
    const size_t length = r.Get<uint16_t>(0), behind = 2 + (length + 1) / 2 * 2;
    std::vector<double> steps;
    m_context.Write(GetPair(r, behind / 2), m_context.font.Decode(r.GetPart(2, length), steps), steps);
  }

  // A rectangle stands before the text when an option says so.
  void WriteExtended(const ByteFields& r) {
    constexpr uint16_t kOpaque = 2, kClipped = 4;
    const size_t length = r.Get<uint16_t>(4);
    const auto options = r.Get<uint16_t>(6);
    // The rectangle takes bytes 8 to 16 if there is one. With it, a text of 3 letters begins at 16
    // and its steps at 20.
    const size_t text = options & (kOpaque | kClipped) ? 16 : 8, behind = text + (length + 1) / 2 * 2;
    const Point corner = r.GetPoint<int16_t>(8), other = r.GetPoint<int16_t>(12);
    // The paper has to be painted before the letters, or it would cover them.
    if (options & kOpaque) m_context.FillRectangle(corner, other - corner, m_context.paper_color);
    std::vector<double> steps;
    // Steps may be missing or cut short by the end of the record; then there are fewer of them
    // than letters.
    for (size_t i = 0; i < length && behind + i * 2 + 2 <= r.GetSize(); ++i)
      steps.push_back(r.Get<int16_t>(behind + i * 2));
    const std::u32string letters = m_context.font.Decode(r.GetPart(text, length), steps);
    const bool is_cut = options & kClipped && corner != other;
    const ClipChain kept = m_context.clip;
    if (is_cut) m_context.ClipRectangle({corner, other}, Clip::inside);
    m_context.Write(GetPair(r, 0), letters, steps);
    if (is_cut) m_context.clip = kept;
  }

  // The operation, the part of the picture, the rectangle, the picture. Some lack sizes or a picture.
  bool PlayPictures(uint16_t kind, const ByteFields& r) {
    const bool has_own_size = kind == stretch_bits || kind == stretch_bitmap, is_old = kind == copy_old_bits;
    if (!has_own_size && !is_old && kind != copy_bits && kind != fill_pattern) return false;
    const auto operation = r.Get<RasterOperation>(0);
    if (kind == fill_pattern) return FillPattern(operation, GetPair(r, 4), GetPair(r, 2), m_context), true;
    // Words 0 and 1 are the operation. stretch_bitmap has one more word before the sizes.
    size_t word = kind == stretch_bitmap ? 3 : 2;
    // For stretch_bits this is (2 + 9) * 2 = 22 bytes, for the kinds without a size of their own
    // (2 + 7) * 2 = 18. A record of just this length has no picture.
    const size_t without_picture = (word + (has_own_size ? 9 : 7)) * 2;  // then a spare word stands there
    if (kind != stretch_bitmap && r.GetSize() == without_picture) {
      // The spare word stands before the rectangle, so the rectangle is counted from the end: its
      // corner is in the last two words, its size in the two before.
      const size_t end = without_picture / 2;
      return FillPattern(operation, GetPair(r, end - 2), GetPair(r, end - 4), m_context), true;
    }
    Point from = GetPair(r, word + (has_own_size ? 2 : 0));
    const Point own_size = GetPair(r, word);
    // From here on `word` is where the target begins: its size, its corner, then the picture. For
    // stretch_bits that is word 6, with the picture at word 10; for copy_bits it is word 4, with
    // the picture at word 8.
    word += has_own_size ? 4 : 2;
    const Point size = GetPair(r, word), corner = GetPair(r, word + 2), from_size = has_own_size ? own_size : size;
    const std::span<const uint8_t> data = r.GetPart((word + 4) * 2);
    constexpr uint32_t kDibHeader = 40;
    // copy_old_bits can hold either format. A DIB shows itself by its first number, the size of
    // its header.
    const Picture picture =
        is_old && ByteFields(data).Get<uint32_t>(0) != kDibHeader ? ReadOldBitmap(data) : ReadDib(data);
    // The kind was recognised, so this is true although nothing is drawn.
    if (!picture) return true;
    if (kind == stretch_bitmap) from.y = picture->m_height - from.y - from_size.y;  // from below
    Transfer(picture, operation, from, from_size, GetArea(corner, size), m_context);
    return true;
  }

  DeviceContext& m_context;
  // Built from m_context, so it has to be declared after it.
  TwinFinder m_twins{m_context};
  std::vector<Place> m_tools;
};

}  // namespace

bool IsOld(std::span<const uint8_t> file) {
  const ByteFields record(file);
  // Without the header in front, a file is known by its own header alone: the type, its length of
  // 9 words and the version must all fit.
  const auto type = record.Get<uint16_t>(0), words = record.Get<uint16_t>(2), version = record.Get<uint16_t>(4);
  return record.Get<uint32_t>(0) == kPlaceable ||
         ((type == 1 || type == 2) && words == kHeader / 2 && (version == 0x100 || version == 0x300));
}

namespace {

// Corner and size of the first one that the file sets, in dots: that is the page. Zeros: it sets none.
DeviceContext::Rectangle FindViewport(std::span<const uint8_t> file) {
  Point corner, size;
  ReadRecords(file, [&](uint16_t kind, const ByteFields& r) {
    // The first size ends the search, and the last corner set before it is the one that counts. If
    // that size is zero in one direction, the result is zeros.
    if (size != Point() || (kind != set_viewport && kind != set_viewport_size)) return;
    (kind == set_viewport ? corner : size) = {double(r.Get<int16_t>(2)), double(r.Get<int16_t>(0))};
  });
  return size.x != 0 && size.y != 0 ? DeviceContext::Rectangle{corner, size} : DeviceContext::Rectangle();
}

}  // namespace

// The window fills the page. Files that don't tell their size get a usual one, for which the thinnest lines are right.
MetafileFrame FindOldFrame(std::span<const uint8_t> file) {
  const ByteFields header(file);
  Point size;
  double units_per_inch = 1440;
  if (header.Get<uint32_t>(0) == kPlaceable) {
    size = header.GetPoint<int16_t>(10) - header.GetPoint<int16_t>(6);
    // A file that states 0 keeps the 1440, which also avoids a division by zero.
    if (const auto stated = header.Get<uint16_t>(14)) units_per_inch = stated;
  }
  if (size.x == 0 || size.y == 0) {
    // One of the two may not be 0, and the search below only takes a size while both are.
    size = {};
    ReadRecords(file, [&](uint16_t kind, const ByteFields& r) {
      if (kind == set_window_size && size == Point()) size = {double(r.Get<int16_t>(2)), double(r.Get<int16_t>(0))};
    });
    constexpr double kUsualInches = 5;
    // The longer side becomes 5 inches: a window of 2000 by 1000 has 400 units per inch and so
    // measures 360 by 180 points.
    units_per_inch = std::max(std::abs(size.x), std::abs(size.y)) / kUsualInches;
  }
  // There was no size at all. The frame stays empty, which the constructor of MetafileDrawing
  // refuses.
  if (units_per_inch == 0) return {};
  MetafileFrame frame;
  frame.width = std::abs(size.x) * 72 / units_per_inch, frame.height = std::abs(size.y) * 72 / units_per_inch;
  Point dot{1, 1};  // in points
  if (const auto [corner, viewport] = FindViewport(file); viewport != Point()) {
    // On a page 400 points wide, a viewport of 800 dots makes each dot 0.5 points. FindViewport
    // returns no size with a single zero, so neither division is by zero.
    dot = {frame.width / std::abs(viewport.x), frame.height / std::abs(viewport.y)};
    // Sizes can be negative, and then the corner is on the far side: from 100 with a size of -100,
    // the page begins at 0.
    const Point first{std::min(corner.x, corner.x + viewport.x), std::min(corner.y, corner.y + viewport.y)};
    frame.device = {dot.x, 0, 0, dot.y, -first.x * dot.x, -first.y * dot.y};
  }
  frame.dot = dot * (25.4 / 72);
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
    // The piece is as long as the record says, not as long as what is left of it, since padding
    // may follow. Pieces are joined in the order of the file.
    const std::span<const uint8_t> piece = r.GetPart(kData, r.Get<uint32_t>(26));
    found.insert(found.end(), piece.begin(), piece.end());
    total = r.Get<uint32_t>(34);
  });
  // The last piece tells how long the whole must be. If any are missing, the result is empty and
  // the old records are used.
  return found.size() == total && IsEnhanced(found) ? found : std::vector<uint8_t>();
}

void PlayOld(std::span<const uint8_t> file, DeviceContext& context) {
  const MetafileFrame frame = FindOldFrame(file);
  const ByteFields header(file);
  Coordinates& coordinates = context.coordinates;
  // In this mode the window is stretched over the viewport in both directions independently.
  coordinates.mode = 8;
  const auto [corner, viewport] = FindViewport(file);
  coordinates.viewport = corner;
  // Without a viewport the page is measured in points, which agrees with the dot of 1 by 1 in
  // FindOldFrame.
  coordinates.viewport_size = viewport == Point() ? Point{frame.width, frame.height} : viewport;
  if (header.Get<uint32_t>(0) == kPlaceable) {
    // The stated rectangle is only the window to begin with; records can replace it.
    coordinates.window = header.GetPoint<int16_t>(6);
    coordinates.window_size = header.GetPoint<int16_t>(10) - coordinates.window;
  }
  Player player(context);
  // Only now, because FindOldFrame and FindViewport skip the headers themselves.
  file = SkipHeaders(file);
  while (const size_t size = GetRecordSize(file)) {
    const std::span<const uint8_t> record = file.first(size);
    // Moved on before the record is played, as Play wants the records behind it.
    file = file.subspan(size);
    player.Play(record, file);
  }
}

}  // namespace qox::Meta
