/*
 * Builds the bytes of a metafile in m_records, where Add appends each record and counts it.
 * Drawing follows one pattern: select a pen or brush, write the path between a begin and an end
 * record, then say whether to fill, stroke or clip. The recorder mirrors what a reader has
 * selected, in a stack that Save and Restore keep in step, and so leaves out selections that
 * change nothing. Finish puts the header in front, since its totals are known only then.
 */
#include "convert/output/EmfRecorder.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

enum RecordKind : uint32_t {
  kHeader = 1,
  kCurves = 5,
  kLines = 6,
  kWindowSize = 9,
  kViewportSize = 11,
  kEnd = 14,
  kMapMode = 17,
  kFillMode = 19,
  kMoveTo = 27,
  kSave = 33,
  kRestore = 34,
  kSelectTool = 37,
  kMakeBrush = 39,
  kDeleteTool = 40,
  kBeginPath = 59,
  kEndPath = 60,
  kCloseFigure = 61,
  kFillPath = 62,
  kStrokePath = 64,
  kClipToPath = 67,
  kDrawPixels = 81,
  kShortPoints = 83,  // more than the kind of lines and curves: their points have 16 bits a number
  kMakePen = 95,
  kBlendPixels = 114,
};

constexpr uint32_t kMostTools = 60000;  // their number has 16 bits

// The reference device: a square of 20 inches with 96 pixels each
constexpr uint32_t kPixels = 1920, kMillimetres = 508;
constexpr double kPixelsPerPoint = 96. / 72;

// Copies the lowest bytes as they lie in memory, which counts on a little-endian machine.
void Append(std::string& out, uint32_t number, size_t bytes = 4) {
  out.append(reinterpret_cast<const char*>(&number), bytes);
}

// The limits keep the result within 32 bits, whatever the size of the value.
int32_t Round(double value) { return static_cast<int32_t>(std::lround(std::clamp(value, -1e8, 1e8))); }
// Negative numbers keep their bits: -1 becomes 0xFFFFFFFF, which readers of signed fields take as
// -1 again.
uint32_t ToField(double value) { return static_cast<uint32_t>(Round(value)); }

}  // namespace

EmfRecorder::EmfRecorder(double width, double height) : m_width(width), m_height(height) {
  // 1920 pixels are 1440 points or 28800 units, so 15 units make a pixel.
  constexpr uint32_t kStretched = 8, kUnits = static_cast<uint32_t>(kPixels / kPixelsPerPoint * kUnit);
  // The mapping mode goes first, because the two extents take effect only in a mode that lets them
  // be set.
  Add(kMapMode, {kStretched});
  Add(kWindowSize, {kUnits, kUnits});
  Add(kViewportSize, {kPixels, kPixels});
  const uint8_t codes[] = {e_rect};
  const double numbers[] = {0, 0, width * kUnit, height * kUnit};
  Fill({codes, numbers}, {}, false, 0xFFFFFF);
}

void EmfRecorder::Add(uint32_t kind, const Fields& fields, const std::string& data) {
  Append(m_records, kind);
  // The size covers kind and size themselves. Three short points make 8 + 4 * 5 + 12 = 40 bytes.
  const size_t size = (8 + 4 * fields.size() + data.size() + 3) & ~size_t{3};
  QOX_REQUIRE(m_records.size() + size < 0x7FFFFFFF, "The page is too large for a metafile");
  Append(m_records, static_cast<uint32_t>(size));
  for (const uint32_t field : fields) Append(m_records, field);
  m_records += data;
  m_records.resize((m_records.size() + 3) & ~size_t{3});  // the header's size is a multiple of 4, too
  ++m_count;
}

void EmfRecorder::Save() {
  Add(kSave, {});
  // The copy matches what the reader saves: pen, brush and fill mode. Without it, Select would
  // compare with tools that a Restore has replaced.
  m_selected.push_back(m_selected.back());
}

void EmfRecorder::Restore() {
  constexpr auto kLast = static_cast<uint32_t>(-1);
  // -1 means the latest saved state. Each call needs a Save before it, since the bottom entry of
  // the stack must stay.
  Add(kRestore, {kLast});
  m_selected.pop_back();
}

void EmfRecorder::AddPoints(uint32_t kind) {
  if (m_points.empty()) return;
  // The bound is strict so that values still fit in 16 signed bits after rounding: 32766.9 becomes
  // 32767.
  const bool is_short =
      std::ranges::all_of(m_points, [](Point p) { return std::abs(p.x) < 32767 && std::abs(p.y) < 32767; });
  std::string data;
  for (const Point p : m_points) {
    Append(data, ToField(p.x), is_short ? 2 : 4);
    Append(data, ToField(p.y), is_short ? 2 : 4);
  }
  // The four zeros are the bounds, which are left blank. Lines and curves go on from the current
  // point, so it isn't among the points.
  Add(is_short ? kind + kShortPoints : kind, {0, 0, 0, 0, static_cast<uint32_t>(m_points.size())}, data);
  m_points.clear();
}

bool EmfRecorder::AddPath(PathView path, const Matrix2D& matrix) {
  Add(kBeginPath, {});
  uint32_t waiting = kLines;
  Point last;
  // Points of one kind are gathered into one record, and a change of kind writes those that wait.
  // A move, two lines and a curve thus give three records. Moves and closings write the waiting
  // points first to keep the order.
  const auto add = [&](uint32_t kind, std::initializer_list<Point> points) {
    if (kind != waiting) AddPoints(waiting);
    waiting = kind;
    m_points.insert(m_points.end(), points);
    last = *(points.end() - 1);
  };
  const auto move = [&](Point to) {
    AddPoints(waiting);
    Add(kMoveTo, {ToField(to.x), ToField(to.y)});
    last = to;
  };
  const auto close = [&] {
    AddPoints(waiting);
    Add(kCloseFigure, {});
  };
  const double* n = path.numbers.data();
  const double* const end = n + path.numbers.size();
  const auto place = [&](double x, double y) {
    matrix.Mult(&x, &y);
    return Point{x, y};
  };
  const size_t before = m_records.size();
  for (const uint8_t code : path.codes) {
    const int count = GetPointNumbers(code);
    // When the numbers end before the codes do, the rest of the path is left out.
    if (end - n < count) break;
    switch (code) {
      case e_moveto:
        move(place(n[0], n[1]));
        break;
      case e_lineto:
        add(kLines, {place(n[0], n[1])});
        break;
      case e_cubicto:
        add(kCurves, {place(n[0], n[1]), place(n[2], n[3]), place(n[4], n[5])});
        break;
      // A quadratic curve as a cubic one: its control points lie two thirds of the way from each
      // end to the single control point. From 0 to 6 with control 3, they are 2 and 4.
      case e_conicto: {
        const Point control = place(n[0], n[1]), to = place(n[2], n[3]);
        const auto towards = [&](Point from) {
          return Point{from.x + (control.x - from.x) * 2 / 3, from.y + (control.y - from.y) * 2 / 3};
        };
        add(kCurves, {towards(last), towards(to), to});
        break;
      }
      case e_rect:
        move(place(n[0], n[1]));
        // Width and height are added before the matrix applies, so turned rectangles keep their
        // shape. Closing draws the fourth side.
        add(kLines, {place(n[0] + n[2], n[1]), place(n[0] + n[2], n[1] + n[3]), place(n[0], n[1] + n[3])});
        close();
        break;
      case e_closepath:
        close();
        break;
      default:
        break;
    }
    n += count;
  }
  AddPoints(waiting);
  // Measured by records, not by codes, as codes without enough numbers write nothing.
  const bool has_any = m_records.size() > before;
  Add(kEndPath, {});
  return has_any;
}

void EmfRecorder::Select(uint32_t kind, const Fields& tool, uint32_t& selected) {
  // When the numbers run out, all tools are deleted and counting starts again at 1. Saved states
  // are reset too, because their numbers would soon mean other tools; 0 belongs to no tool, so the
  // next Select writes its record.
  if (m_tools.size() == kMostTools) {
    for (uint32_t number = 1; number <= kMostTools; ++number) Add(kDeleteTool, {number});
    m_tools.clear();
    for (State& state : m_selected) state.pen = state.brush = 0;
  }
  // The kind is part of the key, so a pen and a brush can't be taken for each other.
  Fields key{kind};
  key.insert(key.end(), tool.begin(), tool.end());
  // Equal tools are made once and share a number. The first one gets 1.
  const auto [made, is_new] = m_tools.try_emplace(std::move(key), static_cast<uint32_t>(m_tools.size()) + 1);
  const uint32_t number = made->second;
  if (is_new) {
    m_most_tools = std::max(m_most_tools, number);
    Fields fields{number};
    fields.insert(fields.end(), tool.begin(), tool.end());
    Add(kind, fields);
  }
  if (selected != number) Add(kSelectTool, {number});
  selected = number;
}

void EmfRecorder::SetWinding(bool is_winding) {
  // 2 is the nonzero winding rule and 1 the even-odd one, with which a metafile starts, as State
  // does.
  if (is_winding != m_selected.back().is_winding) Add(kFillMode, {is_winding ? 2u : 1u});
  m_selected.back().is_winding = is_winding;
}

void EmfRecorder::Clip(PathView path, const Matrix2D& matrix, bool is_winding) {
  constexpr uint32_t kIntersect = 1;
  SetWinding(is_winding);
  if (!AddPath(path, matrix)) {  // nothing shows within it
    // Leaving the clip out would show everything, so an empty path is replaced by a small square
    // beyond the corner of the page.
    const uint8_t codes[] = {e_rect};
    const double numbers[] = {-10, -10, 1, 1};
    AddPath({codes, numbers}, {});
  }
  Add(kClipToPath, {kIntersect});
}

void EmfRecorder::Fill(PathView path, const Matrix2D& matrix, bool is_winding, uint32_t color) {
  constexpr uint32_t kSolid = 0;
  // The tool is selected before the path begins, so that only path records stand between its begin
  // and end.
  Select(kMakeBrush, {kSolid, color, 0}, m_selected.back().brush);
  SetWinding(is_winding);
  if (AddPath(path, matrix)) Add(kFillPath, {0, 0, 0, 0});
}

void EmfRecorder::Stroke(PathView path, const Matrix2D& matrix, const Pen& pen) {
  // Indexed by PDF's numbers: cap 0 is butt, 1 round, 2 square; join 0 is miter, 1 round, 2 bevel.
  // Larger numbers count as 2.
  constexpr uint32_t kGeometric = 0x10000, kCaps[] = {0x200, 0, 0x100}, kJoins[] = {0x2000, 0, 0x1000};
  const uint32_t style = kGeometric | kCaps[std::min(pen.cap, 2u)] | kJoins[std::min(pen.join, 2u)];
  // Without a pattern; the brush of the pen is a colour
  Select(kMakePen, {0, 0, 0, 0, style, std::max(1u, ToField(pen.width)), 0, pen.color, 0, 0}, m_selected.back().pen);
  if (AddPath(path, matrix)) Add(kStrokePath, {0, 0, 0, 0});
}

// Pixels lie from the lower left corner, blue first. Rows of opaque ones fill whole fields.
void EmfRecorder::AddPicture(std::span<const uint8_t> rgba, uint32_t width, uint32_t height, const Rect& area) {
  bool is_opaque = true;
  // One pixel that isn't opaque is enough to give the whole picture 32 bits a pixel and a blending
  // record.
  for (size_t i = 3; i < rgba.size(); i += 4) is_opaque &= rgba[i] == 255;
  // Rows are filled up to a multiple of 4 bytes: 5 opaque pixels take 15, so 16.
  const uint32_t pixel = is_opaque ? 3 : 4, row_size = (width * pixel + 3) & ~3u;
  std::string data;
  for (const uint32_t field : {40u, width, height}) Append(data, field);
  Append(data, 1, 2);
  Append(data, 8 * pixel, 2);
  for (const uint32_t field : {0u, row_size * height, 0u, 0u, 0u, 0u}) Append(data, field);
  const size_t head = data.size();
  data.resize(head + size_t{row_size} * height);
  for (uint32_t y = 0; y < height; ++y) {
    // The source starts with the top row, so it is read from its last row backwards.
    const uint8_t* from = rgba.data() + size_t{4} * width * (height - 1 - y);
    char* to = data.data() + head + size_t{row_size} * y;
    for (uint32_t x = 0; x < width; ++x, from += 4, to += pixel) {
      // Blending expects colours already multiplied by opacity: 200 at opacity 128 becomes 100. At
      // 255 the colour stays as it is.
      const auto weigh = [&](int i) { return static_cast<char>((from[i] * from[3] + 127) / 255); };
      to[0] = weigh(2), to[1] = weigh(1), to[2] = weigh(0);
      if (!is_opaque) to[3] = static_cast<char>(from[3]);
    }
  }
  // The size comes from rounded edges, not from a rounded width, so pictures that share an edge
  // meet without a gap.
  const uint32_t x = ToField(area.x1), y = ToField(area.y1), across = ToField(area.x2) - x, down = ToField(area.y2) - y;
  const uint32_t pixels_size = row_size * height;
  if (is_opaque) {
    // The pixels' head begins after kind, size and 18 fields: 8 + 4 * 18 = 80. A change of the
    // fields must change this offset too.
    constexpr uint32_t kCopy = 0x00CC0020, kAt = 80;
    return Add(kDrawPixels,
               {0, 0, 0, 0, x, y, 0, 0, width, height, kAt, 40, kAt + 40, pixels_size, 0, kCopy, across, down}, data);
  }
  // Here 25 fields precede the data: 8 + 4 * 25 = 108. kOne is 1 as a 32-bit float, used twice in
  // an identity matrix.
  constexpr uint32_t kByItsOpacity = 0x01FF0000, kOne = 0x3F800000, kAt = 108;
  Add(kBlendPixels, {0, 0,    0, 0, x,        y, across, down, kByItsOpacity, 0,           0,     kOne,  0,
                     0, kOne, 0, 0, 0xFFFFFF, 0, kAt,    40,   kAt + 40,      pixels_size, width, height},
      data);
}

std::string EmfRecorder::Finish() {
  constexpr uint32_t kHeaderSize = 108, kEndSize = 20, kSignature = 0x464D4520, kVersion = 0x10000;
  // The last field of the end record repeats its size, 8 + 4 * 3 = 20.
  Add(kEnd, {0, kEndSize - 4, kEndSize});
  // A width of 612 points gives 816 pixels here and 21590 hundredths of a millimetre below.
  const auto pixels = [](double points) { return std::max(1u, ToField(points * kPixelsPerPoint)); };
  const auto hundredths = [](double points) { return std::max(1u, ToField(points * 2540 / 72)); };  // of a millimetre
  const std::string records = std::exchange(m_records, {});
  // The header counts itself, and the end record is already in m_count.
  const uint32_t count = m_count + 1, tools = m_most_tools + 1;  // number 0 is the file itself
  Add(kHeader, {0,
                0,
                pixels(m_width) - 1,
                pixels(m_height) - 1,
                0,
                0,
                hundredths(m_width),
                hundredths(m_height),
                kSignature,
                kVersion,
                static_cast<uint32_t>(kHeaderSize + records.size()),
                count,
                tools,
                0,
                0,
                0,
                kPixels,
                kPixels,
                kMillimetres,
                kMillimetres,
                0,
                0,
                0,
                1000 * kMillimetres,
                1000 * kMillimetres});
  return std::move(m_records) + records;
}

}  // namespace qox::PDF
