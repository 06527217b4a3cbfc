// Coordinates are whole numbers here, 512 to a pixel, so that equal ones can be told from close ones.
//
//   A side of a box        from a to b becomes n pixels long: b - a, where more than a quarter of a pixel counts as a
//                          whole one, but at least 1. It begins at (a + b - n) / 2, rounded.
//   A stroke               becomes n = floor(width + 3/4) pixels wide, at least 1.
//   An upright line of it  goes to floor(x) + 1/2, the middle of a pixel, when n is odd, else to floor(x + 1/2).
#include "render/page/PathHinter.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/core/Rounding.h"
#include "graphics/vector/PathCodes.h"
#include "render/page/PathAnalysis.h"

namespace qox::PDF {
namespace {

constexpr int32_t kPixel = 512, kHalfPixel = kPixel / 2, kQuarterPixel = kPixel / 4;
constexpr int32_t kWholePixels = ~(kPixel - 1);  // the bits of a coordinate that count them
// In units. Twice as much, 2094967280, still fits into an int32_t, so the sum of two such
// coordinates in FitSide doesn't overflow.
constexpr double kFarthest = 1047483640;
constexpr int32_t kLargeBox = 15 * kPixel;
constexpr double kLargePicture = 7680;  // from this size on single edges of fills are moved, too
constexpr size_t kMostBoxes = 10;       // that are compared with each other
constexpr size_t kMostFolds = 1024;     // corners of what may be a line and back

// Lines that lean by half a pixel and by two degrees at most are meant to be upright or level.
constexpr double kMostLean = 0.5, kSteep = 28.64, kLevel = 0.035;

struct Dot {
  int32_t x, y;
  friend bool operator==(const Dot&, const Dot&) = default;
};

// Halves go away from zero.
int32_t ToPixel(int32_t v) { return v >= 0 ? (v + kHalfPixel) & kWholePixels : -((kHalfPixel - v) & kWholePixels); }
int32_t FloorToPixel(int32_t v) { return v & kWholePixels; }
int32_t ToUnits(double pixels) { return RoundEven(pixels * kPixel); }

struct Sides {
  int32_t x1, y1, x2, y2;
};

// Which corners of an upright box are left top, right top, right bottom and left bottom
struct Corners {
  int order[4];

  // Corners may come in either direction and from any start, but the sides must match exactly. The
  // order first follows the level side, then mirrored boxes are swapped: for (10,0) (0,0) (0,5)
  // (10,5) it becomes 1, 0, 3, 2.
  static bool Find(const Dot* p, Corners& corners) {
    if (p[0].x == p[3].x && p[1].x == p[2].x && p[0].y == p[1].y && p[2].y == p[3].y) {
      corners = {{0, 1, 2, 3}};
    } else if (p[0].x == p[1].x && p[2].x == p[3].x && p[1].y == p[2].y && p[3].y == p[0].y) {
      corners = {{0, 3, 2, 1}};
    } else {
      return false;
    }
    int* const o = corners.order;
    if (p[o[0]].x > p[o[1]].x) std::swap(o[0], o[1]), std::swap(o[2], o[3]);
    if (p[o[0]].y > p[o[3]].y) std::swap(o[0], o[3]), std::swap(o[1], o[2]);
    return true;
  }
  Sides Read(const Dot* p) const { return {p[order[0]].x, p[order[0]].y, p[order[2]].x, p[order[2]].y}; }
  // Each corner goes back to its own place in the path, so the direction, which a winding fill
  // depends on, is kept.
  void Write(const Sides& s, Dot* p) const {
    p[order[0]] = {s.x1, s.y1};
    p[order[1]] = {s.x2, s.y1};
    p[order[2]] = {s.x2, s.y2};
    p[order[3]] = {s.x1, s.y2};
  }
};

// To whole pixels, around the old middle
void FitSide(int32_t& from, int32_t& to) {
  const int32_t size = to - from;
  // Sizes up to half a pixel are handled apart, as those up to a quarter would give 0. A side from
  // 614 to 2304, or 1.2 to 4.5 pixels, is 1690 long and gives 2048, which is 4 pixels. Its middle
  // 1459 less 1024 is 435 and rounds to 512, so it ends up from 1 to 5.
  const int32_t pixels = size <= kHalfPixel ? kPixel : (size + kPixel - kQuarterPixel - 1) & kWholePixels;
  from = ToPixel(((from + to) >> 1) - pixels / 2);
  to = from + pixels;
}

// What some numbers lead to: others, never themselves. Most pages have few of them, so the table begins small.
class NumberMap {
public:
  size_t Count() const { return m_count; }
  const int32_t* Find(int32_t from) const {
    if (m_count == 0) return nullptr;
    const Entry& entry = m_entries[FindPlace(from)];
    return entry.IsEmpty() ? nullptr : &entry.to;
  }
  void Add(int32_t from, int32_t to) {  // it isn't there yet
    // The table stays at most half full, so the search in FindPlace always ends, if need be at an
    // empty place. The two numbers must differ, or the entry would count as empty.
    if (2 * m_count >= m_entries.size()) Grow();
    m_entries[FindPlace(from)] = {from, to};
    ++m_count;
  }
  void Clear() {
    if (m_count) std::fill(m_entries.begin(), m_entries.end(), Entry());
    m_count = 0;
  }

private:
  struct Entry {
    int32_t from = 0, to = 0;
    bool IsEmpty() const { return from == to; }
  };
  size_t FindPlace(int32_t from) const {
    // The top m_place_bits of the product choose the place, so the table must have exactly two to
    // that power entries.
    size_t place = static_cast<uint32_t>(from) * 2654435769u >> (32 - m_place_bits);
    while (!m_entries[place].IsEmpty() && m_entries[place].from != from) place = (place + 1) % m_entries.size();
    return place;
  }
  void Grow() {
    std::vector<Entry> old(size_t{1} << ++m_place_bits);
    old.swap(m_entries);
    for (const Entry& entry : old)
      if (!entry.IsEmpty()) m_entries[FindPlace(entry.from)] = entry;
  }

  std::vector<Entry> m_entries;
  int m_place_bits = 6;
  size_t m_count = 0;
};

// Where coordinates were moved to on this page. The oldest are forgotten.
class MovedCoordinates {
public:
  void Clear() {
    m_now.Clear();
    m_next.Clear();
  }
  const int32_t* Find(int32_t from) const { return m_now.Find(from); }
  const int32_t* FindOrAdd(int32_t from, int32_t to) {
    if (const int32_t* const known = Find(from)) return known;
    if (from == to) return nullptr;
    m_next.Add(from, to);
    m_now.Add(from, to);
    // m_next holds the newest additions, all of which are in m_now, too. With 2047 of them it
    // takes over, so the older ones are gone but the newest are still known. The address is looked
    // up again afterwards, as the swap changes what m_now holds.
    if (m_next.Count() >= kMost) {
      std::swap(m_now, m_next);
      m_next.Clear();
    }
    return Find(from);
  }

private:
  static constexpr size_t kMost = 2047;
  NumberMap m_now, m_next;
};

bool IsBoxPart(std::span<const uint8_t> codes) {
  static constexpr uint8_t kBox[] = {e_moveto, e_lineto, e_lineto, e_lineto, e_closepath};
  return codes.size() >= 5 && std::equal(std::begin(kBox), std::end(kBox), codes.begin());
}

}  // namespace

struct PathHinter::Impl {
  // Each kind has the bits of the simpler ones, so joining the kinds of all parts gives the most
  // general: a box and a curved part make 7, curved.
  enum Kind : uint32_t { box = 1, outline = 3, curved = 7 };
  struct Bounds {
    Sides pixels, exact;
  };
  static constexpr int32_t kMin = std::numeric_limits<int32_t>::min(), kMax = std::numeric_limits<int32_t>::max();
  static constexpr Sides kEverywhere{kMin, kMin, kMax, kMax};

  PathAnalysis path;
  std::vector<double> numbers;  // hinted
  Rect hinted_box;
  uint32_t kind = outline;
  Use use = Use::fill;

  std::vector<Dot> dots, old_dots;
  std::vector<size_t> boxes;  // first dots of parts that are boxes
  std::vector<Bounds> clips{{kEverywhere, kEverywhere}};
  std::vector<Dot> offsets;
  // Added to a coordinate it gives the key for moved_x and moved_y, so that paths drawn from
  // different origins share the same tables.
  Dot offset{0, 0};
  MovedCoordinates moved_x, moved_y;

  Matrix2D matrix;
  std::vector<uint8_t> line_codes;
  std::vector<double> line_numbers;

  bool Prepare();
  bool HintFill(bool is_winding);
  bool AreSeparateBoxes() const;
  bool HintParts();
  bool HintPart(size_t& code, size_t& dot, bool snaps);
  void HintBox(const Corners& corners, Dot* p);
  void FitThinBox(Sides& s, bool is_thin_x, bool is_thin_y) const;
  void AlignToClip(const Sides& old, Sides& s) const;
  bool MakeConsistent();
  bool MakeBoxConsistent(const Dot* old, Dot* p);
  void UpdateClip();
  void StoreDots();

  bool HintLines(double& width);
  bool HintLine(Point& p, Point& q, double& width, bool is_lone);

  void AddCollapsed(std::vector<Dot>& part);
};

// False when some point is too far away.
bool PathHinter::Impl::Prepare() {
  hinted_box = path.box;
  dots.clear();
  boxes.clear();
  line_codes.clear();
  line_numbers.clear();
  for (size_t i = 0; i + 1 < path.numbers.size(); i += 2) {
    const double x = path.numbers[i] * kPixel, y = path.numbers[i + 1] * kPixel;
    // Written as a negation so that numbers that are NaN are refused, too.
    if (!(std::abs(x) < kFarthest && std::abs(y) < kFarthest)) {
      dots.clear();
      return false;
    }
    dots.push_back({RoundEven(x), RoundEven(y)});
  }
  old_dots = dots;
  return !dots.empty();
}

bool PathHinter::Impl::HintFill(bool is_winding) {
  if (!Prepare()) return false;
  if (path.IsArtwork()) {
    if (use == Use::clip) UpdateClip();
    return false;
  }
  bool is_hinted = false;
  // Parts are hinted one by one, which can shift them against each other. Under the even-odd rule
  // that could change what is filled, so several parts are hinted there only if they are boxes
  // apart from each other.
  if (path.parts <= 1 || is_winding || (!path.ends_conic && AreSeparateBoxes())) {
    is_hinted = HintParts();
  } else {
    kind = curved;
  }
  // Runs for paths that got no hints, too: they still follow what earlier paths have moved.
  if (MakeConsistent()) is_hinted = true;
  if (!is_hinted) return false;
  if (use == Use::clip) UpdateClip();
  StoreDots();
  return true;
}

void PathHinter::Impl::StoreDots() {
  numbers.resize(dots.size() * 2);
  for (size_t i = 0; i < dots.size(); ++i) {
    numbers[2 * i] = dots[i].x / double{kPixel};
    numbers[2 * i + 1] = dots[i].y / double{kPixel};
  }
}

bool PathHinter::Impl::AreSeparateBoxes() const {
  const size_t count = dots.size() / 4;
  if (dots.size() % 4 || count > kMostBoxes || path.codes.size() != count * 5) return false;
  std::vector<Sides> seen;
  for (size_t i = 0; i < count; ++i) {
    Corners corners;
    if (!IsBoxPart(std::span(path.codes).subspan(i * 5)) || !Corners::Find(&dots[i * 4], corners)) return false;
    const Sides s = corners.Read(&dots[i * 4]);
    const auto overlaps = [&s](const Sides& t) { return s.x2 > t.x1 && t.x2 > s.x1 && s.y2 > t.y1 && t.y2 > s.y1; };
    if (std::any_of(seen.begin(), seen.end(), overlaps)) return false;
    seen.push_back(s);
  }
  return true;
}

bool PathHinter::Impl::HintParts() {
  const bool snaps =
      use == Use::clip || (path.box.x2 - path.box.x1 > kLargePicture && path.box.y2 - path.box.y1 > kLargePicture);
  uint32_t kinds = box;
  bool is_hinted = false;
  for (size_t code = 0, dot = 0; code < path.codes.size();) {
    if (HintPart(code, dot, snaps)) is_hinted = true;
    kinds |= kind;
  }
  // Several boxes have more than five codes and count as an outline, so that IsBox is false for
  // them.
  kind = kinds != box ? kinds : path.codes.size() > 5 ? outline : box;
  return is_hinted;
}

bool PathHinter::Impl::HintPart(size_t& code, size_t& dot, bool snaps) {
  const std::span<const uint8_t> codes(path.codes);
  if (IsBoxPart(codes.subspan(code)) && dot + 4 <= dots.size()) {
    Corners corners;
    if (Corners::Find(&dots[dot], corners)) {
      boxes.push_back(dot);
      kind = box;
      HintBox(corners, &dots[dot]);
      code += 5;
      dot += 4;
      return true;
    }
    kind = outline;
  }

  while (code < codes.size() && codes[code] == e_moveto) ++code, ++dot;
  const size_t start = dot ? dot - 1 : 0;
  bool is_hinted = false;
  // Both ends of an upright or level edge go to the same pixel border, so it stays straight. A
  // leaning edge isn't moved, and makes the part more than a box.
  const auto snap = [&](Dot& a, Dot& b) {
    if (a.x != b.x && a.y != b.y) kind |= outline;
    if (!snaps) return;
    if (a.x == b.x) a.x = b.x = ToPixel(a.x), is_hinted = true;
    if (a.y == b.y) a.y = b.y = ToPixel(a.y), is_hinted = true;
  };
  for (; code < codes.size() && codes[code] != e_moveto; ++code) {
    const size_t count = static_cast<size_t>(GetPointNumbers(codes[code])) / 2;
    if (dot + count > dots.size()) return is_hinted;
    if (codes[code] == e_lineto && dot) {
      snap(dots[dot - 1], dots[dot]);
    } else if (codes[code] == e_closepath && dot) {
      snap(dots[dot - 1], dots[start]);
      ++code;
      break;
    } else {
      kind |= curved;
    }
    dot += count;
  }
  return is_hinted;
}

void PathHinter::Impl::HintBox(const Corners& corners, Dot* p) {
  const Sides old = corners.Read(p);
  Sides s = old;
  const int32_t width = s.x2 - s.x1, height = s.y2 - s.y1;
  const bool is_clip = use == Use::clip;
  if (!is_clip) FitThinBox(s, width < 2 * kPixel, height < 2 * kPixel);
  // Fills are fitted on both sides as soon as one is longer than 15 pixels, so a rule 200 long and
  // 0.3 high gets a full pixel of height. Smaller fills are not rounded. For clips any size above
  // zero is enough.
  if (is_clip ? width || height : width > kLargeBox || height > kLargeBox) {
    FitSide(s.x1, s.x2);
    FitSide(s.y1, s.y2);
  }
  if (is_clip) AlignToClip(old, s);
  corners.Write(s, p);
}

// A thin box that the edge of the clip cuts is moved to the edge, or it would lose its pixels.
void PathHinter::Impl::FitThinBox(Sides& s, bool is_thin_x, bool is_thin_y) const {
  const auto fit = [](int32_t& from, int32_t& to, int32_t low, int32_t exact_low, int32_t high, int32_t exact_high) {
    // What the exact clip shows of the box keeps its size. With an edge at 10.4 that was hinted to
    // 10, a box from 9.8 to 11 shows 0.6 and ends up from 10 to 10.6.
    if (from < low && to > exact_low) {
      to = low + (to - exact_low);
      from = low;
    } else if (to > high && from < exact_high) {
      from = high - (exact_high - from);
      to = high;
    }
  };
  const auto& [r, e] = clips.back();
  if (is_thin_x) fit(s.x1, s.x2, r.x1, e.x1, r.x2, e.x2);
  if (is_thin_y) fit(s.y1, s.y2, r.y1, e.y1, r.y2, e.y2);
}

void PathHinter::Impl::AlignToClip(const Sides& old, Sides& s) const {
  const Sides& r = clips.back().pixels;
  const auto meets = [](int32_t side, int32_t edge) {
    // In 64 bits, as an edge at kMin less one pixel would overflow. A side is drawn to an edge in
    // one of the two pixels beside it: for an edge at 20 these are sides from 19 up to but not
    // including 21.
    const int64_t pixel = FloorToPixel(side);
    return pixel == edge || pixel == int64_t{edge} - kPixel;
  };
  if (meets(old.x1, r.x1)) s.x1 = r.x1;
  if (meets(old.x2, r.x2)) s.x2 = r.x2;
  if (meets(old.y1, r.y1)) s.y1 = r.y1;
  if (meets(old.y2, r.y2)) s.y2 = r.y2;
}

bool PathHinter::Impl::MakeBoxConsistent(const Dot* old, Dot* p) {
  Corners corners;
  if (!Corners::Find(old, corners)) return false;
  const Sides o = corners.Read(old);
  Sides s = corners.Read(p);
  bool is_moved = false;
  const auto follow = [&](MovedCoordinates& moved, int32_t from, int32_t& side, int32_t shift) {
    const int32_t* const to = moved.FindOrAdd(from + shift, side + shift);
    if (!to || *to - shift == side) return;
    side = *to - shift;
    is_moved = true;
  };
  follow(moved_x, o.x1, s.x1, offset.x);
  follow(moved_x, o.x2, s.x2, offset.x);
  follow(moved_y, o.y1, s.y1, offset.y);
  follow(moved_y, o.y2, s.y2, offset.y);
  // Both sides may have been sent to the same place before. A box that would vanish that way gets
  // its exact sides back.
  if (s.x2 - s.x1 < 1) s.x1 = o.x1, s.x2 = o.x2;
  if (s.y2 - s.y1 < 1) s.y1 = o.y1, s.y2 = o.y2;
  corners.Write(s, p);
  return is_moved;
}

// What stood at the same place before must end at the same place.
bool PathHinter::Impl::MakeConsistent() {
  const Sides& clip = clips.back().pixels;
  std::vector<size_t> revisits;
  bool is_moved = false;
  // Takes the known place; false when there is none
  const auto follow = [&](const int32_t* to, int32_t& at, int32_t shift) {
    if (!to) return false;
    if (at != *to - shift) at = *to - shift, is_moved = true;
    return true;
  };
  size_t next_box = 0;
  for (size_t i = 0; i < dots.size(); ++i) {
    // Works only because HintParts stores the boxes in the order of their dots. All four dots of a
    // box are done at once.
    if (next_box < boxes.size() && boxes[next_box] == i) {
      if (MakeBoxConsistent(&old_dots[i], &dots[i])) is_moved = true;
      ++next_box;
      i += 3;
      continue;
    }
    const Dot old = old_dots[i];
    Dot& dot = dots[i];
    const bool stays = dot == old;
    const int32_t* const x =
        stays ? moved_x.Find(old.x + offset.x) : moved_x.FindOrAdd(old.x + offset.x, dot.x + offset.x);
    const int32_t* const y =
        stays ? moved_y.Find(old.y + offset.y) : moved_y.FindOrAdd(old.y + offset.y, dot.y + offset.y);
    const bool keeps_x = use == Use::clip && !stays && (dot.x == clip.x1 || dot.x == clip.x2);
    const bool keeps_y = use == Use::clip && !stays && (dot.y == clip.y1 || dot.y == clip.y2);
    const bool has_x = keeps_x || follow(x, dot.x, offset.x), has_y = keeps_y || follow(y, dot.y, offset.y);
    if (!has_x || !has_y) revisits.push_back(i);
  }
  if (is_moved) {
    // A dot that found no place may have an x or y that a later dot has stored since. Following it
    // now keeps both on one line.
    for (const size_t i : revisits) {
      follow(moved_x.Find(old_dots[i].x + offset.x), dots[i].x, offset.x);
      follow(moved_y.Find(old_dots[i].y + offset.y), dots[i].y, offset.y);
    }
  }

  // Control points are among the dots, so the box also holds curves that bulge beyond their ends.
  const auto [left, right] = std::minmax_element(dots.begin(), dots.end(), [](Dot a, Dot b) { return a.x < b.x; });
  const auto [top, bottom] = std::minmax_element(dots.begin(), dots.end(), [](Dot a, Dot b) { return a.y < b.y; });
  constexpr double k = kPixel;
  hinted_box = Rect(left->x / k, top->y / k, right->x / k, bottom->y / k);
  return is_moved;
}

// The clip of the top level only shrinks, and the levels below keep theirs for RestoreTo. The
// hinted bounds are rounded to whole pixels, the exact ones are not.
void PathHinter::Impl::UpdateClip() {
  const auto narrow = [](Sides& s, int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
    s = {std::max(s.x1, x1), std::max(s.y1, y1), std::min(s.x2, x2), std::min(s.y2, y2)};
  };
  const auto pixels = [](double v) { return ToUnits(std::nearbyint(v)); };
  narrow(clips.back().pixels, pixels(hinted_box.x1), pixels(hinted_box.y1), pixels(hinted_box.x2),
         pixels(hinted_box.y2));
  narrow(clips.back().exact, ToUnits(path.box.x1), ToUnits(path.box.y1), ToUnits(path.box.x2), ToUnits(path.box.y2));
}

// Strokes: each upright line goes to the middle of a pixel, or between two when its width is even.
bool PathHinter::Impl::HintLines(double& width) {
  const size_t count = path.numbers.size() / 2;
  if (path.codes.empty() || path.codes[0] != e_moveto) return false;
  std::vector<Point> points(count);
  for (size_t i = 0; i < count; ++i) points[i] = {path.numbers[2 * i], path.numbers[2 * i + 1]};

  double new_width = std::max(1., std::floor(width + 0.75));
  bool is_hinted = false;
  size_t next = 0, start = 0;
  for (const uint8_t code : path.codes) {
    const size_t used = static_cast<size_t>(GetPointNumbers(code)) / 2;
    if (next + used > count) break;
    if (code == e_moveto) start = next;
    // The line of a path with two points gets the caller's width and may change it; other lines
    // share new_width, which stays the same for all.
    if (code == e_lineto && HintLine(points[next - 1], points[next], count == 2 ? width : new_width, count == 2)) {
      is_hinted = true;
    }
    if (code == e_closepath && next - start > 2 && HintLine(points[next - 1], points[start], new_width, false)) {
      is_hinted = true;
    }
    next += used;
  }
  if (!is_hinted) return false;
  if (count != 2) width = new_width;
  numbers.clear();
  for (const Point p : points) numbers.insert(numbers.end(), {p.x, p.y});
  return true;
}

// The one line of a path may change its width a little more to be crisp.
static void SnapLoneLine(double& at, double& width) {
  const double half = width / 2;
  // Half of an odd width ends in one half. A width of 2.6 has half 1.3, near enough to 1.5, and
  // becomes 3; 2.2 has 1.1 and becomes 2.
  if (std::abs(half - std::floor(half) - 0.5) < 0.25) {
    at = std::floor(at) + 0.5;
    width = 2 * std::floor(half + 0.2) + 1;
    return;
  }
  at = std::floor(at + 0.5);
  width = 2 * std::floor(half + 0.7);
  // Widths up to half a pixel come out as 0 here and must still show.
  if (width == 0) {
    width = 1;
    at = std::floor(at) + 0.5;
  }
}

bool PathHinter::Impl::HintLine(Point& p, Point& q, double& width, bool is_lone) {
  const auto snap = [&](double& a, double& b) {
    double at = (a + b) / 2;
    if (is_lone) {
      SnapLoneLine(at, width);
    } else {
      at = std::fmod(width, 2) == 1 ? std::floor(at) + 0.5 : std::floor(at + 0.5);
    }
    a = b = at;
    return true;
  };
  // A path that stays on one point is snapped both ways. The first call makes the width whole, and
  // the second leaves a whole width as it is.
  if (p == q) return is_lone && snap(p.y, q.y) && snap(p.x, q.x);
  const double dx = std::abs(p.x - q.x), dy = std::abs(p.y - q.y);
  // Across 20 pixels of height a lean of 0.5 gives 40 and the line is set upright; across 10 it
  // gives 20 and the line stays. Where dx is 0 this line returns, so the next one never divides by
  // it.
  if (dx == 0 || (dx <= kMostLean && dy / dx >= kSteep)) return snap(p.x, q.x);
  if (dy == 0 || (dy <= kMostLean && dy / dx <= kLevel)) return snap(p.y, q.y);
  return false;
}

// A part that goes the same way back encloses nothing.
void PathHinter::Impl::AddCollapsed(std::vector<Dot>& part) {
  part.erase(std::unique(part.begin(), part.end()), part.end());
  while (part.size() > 1 && part.front() == part.back()) part.pop_back();
  const size_t count = part.size();
  if (count < 2 || count % 2 || count > kMostFolds) return;
  // Looks for the tip where the line turns back: from there the dots must be equal both ways
  // round. A B C B fits at the first turn, with B on both sides, and gives A B C. The other tip
  // lies half the count further, so half of the turns are enough.
  for (size_t turn = 0; turn < count / 2; ++turn) {
    size_t i = 1;
    while (i < count / 2 && part[(turn + i) % count] == part[(turn + count - i) % count]) ++i;
    if (i < count / 2) continue;
    // Dots are in device units; the lines go back to the space the path came in.
    const Matrix2D to_path = matrix.Inverse();
    for (size_t k = 0; k <= count / 2; ++k) {
      const Dot dot = part[(turn + k) % count];
      double x = dot.x / double{kPixel}, y = dot.y / double{kPixel};
      to_path.Mult(&x, &y);
      line_codes.push_back(k ? e_lineto : e_moveto);
      line_numbers.insert(line_numbers.end(), {x, y});
    }
    return;
  }
}

PathHinter::PathHinter() : m_impl(std::make_unique<Impl>()) {}
PathHinter::~PathHinter() = default;

void PathHinter::Reset() {
  m_impl->moved_x.Clear();
  m_impl->moved_y.Clear();
  m_impl->clips.assign(1, {Impl::kEverywhere, Impl::kEverywhere});
}

void PathHinter::SaveState() { m_impl->clips.push_back(Impl::Bounds(m_impl->clips.back())); }

size_t PathHinter::Depth() const noexcept { return m_impl->clips.size(); }

void PathHinter::RestoreTo(size_t depth) {
  while (Depth() > depth && Depth() > 1) m_impl->clips.pop_back();
}

void PathHinter::PushOffset(int32_t x, int32_t y) {
  // Coordinates count from the new origin now. With an offset of 30 a clip from 100 to 200 becomes
  // 70 to 170, and 70 plus 30 still finds the key 100.
  const Dot offset{ToUnits(x), ToUnits(y)};
  m_impl->offsets.push_back(m_impl->offset);
  m_impl->offset = {m_impl->offset.x + offset.x, m_impl->offset.y + offset.y};

  const auto move = [](int32_t& side, int32_t by) {
    // A side without limit stays so; moving kMin or kMax could overflow.
    if (side != Impl::kMin && side != Impl::kMax) side -= by;
  };
  for (Sides* const s : {&m_impl->clips.back().pixels, &m_impl->clips.back().exact}) {
    move(s->x1, offset.x);
    move(s->x2, offset.x);
    move(s->y1, offset.y);
    move(s->y2, offset.y);
  }
}

// Takes back the sum alone. The clip that PushOffset moved returns when its level is closed, so
// that level must be opened before the push.
void PathHinter::PopOffset() {
  if (m_impl->offsets.empty()) return;
  m_impl->offset = m_impl->offsets.back();
  m_impl->offsets.pop_back();
}

bool PathHinter::HintFill(PathView path, const Matrix2D& to_device, bool is_winding) {
  m_impl->use = Use::fill;
  m_impl->matrix = to_device;
  m_impl->path.Analyze(path, to_device, true);
  return m_impl->HintFill(is_winding);
}

bool PathHinter::HintClip(PathView path, const Matrix2D& to_device, bool is_winding) {
  m_impl->use = Use::clip;
  m_impl->path.Analyze(path, to_device, true);
  return m_impl->HintFill(is_winding);
}

// The width is in pixels and changes only when something was hinted. Strokes leave Box, IsBox and
// the dots as the last fill or clip set them.
bool PathHinter::HintStroke(PathView path, const Matrix2D& to_device, double& width) {
  m_impl->use = Use::stroke;
  m_impl->path.Analyze(path, to_device, false);
  return !m_impl->path.IsArtwork() && m_impl->HintLines(width);
}

// Like a clip, but what follows isn't cut by it.
void PathHinter::HintQuad(Quad& quad) {
  // Coordinates it has moved stay known, though, and later paths follow them.
  const Impl::Bounds clip = m_impl->clips.back();
  HintClipQuad(quad);
  m_impl->clips.back() = clip;
}

void PathHinter::HintClipQuad(Quad& quad) {
  std::vector<double> numbers;
  for (const Point p : quad) numbers.insert(numbers.end(), {p.x, p.y});
  static constexpr uint8_t kCodes[] = {e_moveto, e_lineto, e_lineto, e_lineto, e_closepath};
  if (!HintClip({kCodes, numbers}, {}, true)) return;
  for (size_t i = 0; i < quad.size(); ++i) quad[i] = {m_impl->numbers[2 * i], m_impl->numbers[2 * i + 1]};
}

// Good only after a hint that returned true, and until the next one: otherwise the numbers may
// belong to an earlier path.
PathView PathHinter::Hinted() const noexcept { return {m_impl->path.codes, m_impl->numbers}; }
const Rect& PathHinter::Box() const noexcept { return m_impl->hinted_box; }
bool PathHinter::IsBox() const noexcept { return m_impl->kind == Impl::box; }

// Works on the dots the last fill left, hinted or not, part by part: each move ends the part
// before it, and the last one ends after the loop. The lines are good until the next call.
PathView PathHinter::CollapsedLines() {
  Impl& m = *m_impl;
  std::vector<Dot> part;
  bool has_curve = false;
  const auto finish = [&] {
    if (!has_curve) m.AddCollapsed(part);
    part.clear();
    has_curve = false;
  };
  m.line_codes.clear();
  m.line_numbers.clear();
  // After a stroke the dots are those of an older path, and the matrix that leads back is stored
  // for fills only.
  if (m.use != Use::fill || m.dots.empty()) return {};
  size_t next = 0;
  for (const uint8_t code : m.path.codes) {
    const size_t count = static_cast<size_t>(GetPointNumbers(code)) / 2;
    if (code == e_moveto) finish();
    if (count > 1) has_curve = true;
    if (next + count > m.dots.size()) break;
    part.insert(part.end(), m.dots.begin() + static_cast<ptrdiff_t>(next),
                m.dots.begin() + static_cast<ptrdiff_t>(next + count));
    next += count;
  }
  finish();
  return {m.line_codes, m.line_numbers};
}

}  // namespace qox::PDF
