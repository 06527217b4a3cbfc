/*
 * Gathers the lines of a page into blocks and finds the places in the text that belong to the two
 * points of a drag. The constructor chooses a frame in which most of the text is upright and adds
 * the lines in their order, so a lower index means earlier text. Find takes both points into that
 * frame, picks a block for each and then the line, the word and the glyph in it. Between these
 * steps a block is passed on as its index, with -1 for none.
 */
#include "text/select/PageBlocks.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::Text {
namespace {

Point GetMiddle(const Quad& q) noexcept { return (q[0] + q[1] + q[2] + q[3]) * 0.25; }

double SquareOf(Point p) noexcept { return Dot(p, p); }

// From the point to the box; nothing within it
Point GetWay(Point p, const Rect& box) noexcept {
  return {std::clamp(p.x, box.x1, box.x2) - p.x, std::clamp(p.y, box.y1, box.y2) - p.y};
}

// To the nearest edge, also from within
double GetDistanceToEdges(Point p, const Rect& box) noexcept {
  // Both results are squares and can be compared. With a box from 0 to 10 both ways, (13, 5) gives
  // 9 and (2, 5) gives 4.
  if (const double outside = SquareOf(GetWay(p, box)); outside > 0) return outside;
  const double nearest = std::min({p.x - box.x1, box.x2 - p.x, p.y - box.y1, box.y2 - p.y});
  return nearest * nearest;
}

bool IsAbout(double a, double b, double least, double most) noexcept {
  return b > 0 && a >= least * b && a <= most * b;
}

double AreaOf(const Rect& r) noexcept { return (r.x2 - r.x1) * (r.y2 - r.y1); }

// Whether a line goes on with the block whose last line is given
bool Continues(const Rect& block, const Rect& last, const Rect& next) noexcept {
  // Lines go down the page: one whose bottom is higher than that of the last line begins a new
  // block, as does one that stands wholly beside it.
  if (next.x2 < last.x1 || next.x1 > last.x2 || next.y1 > last.y1) return false;
  if (!IsAbout(next.x2 - next.x1, last.x2 - last.x1, 0.7, 1.6)) return false;
  if (!IsAbout(next.y2 - next.y1, last.y2 - last.y1, 0.7, 1.4)) return false;
  // The boxes must fill most of what surrounds them. Two lines of 100 by 10 with a gap of 2 have
  // 2000 of 2200 and stay together; with a gap of 10 it is 2000 of 3000, less than 0.75.
  return AreaOf(block) + AreaOf(next) >= 0.75 * AreaOf(Unite(block, next));
}

// Counts the glyphs whose middle the point has reached, along the way from the first glyph to the
// last one. So it works in any direction of the text and gives 0 before the word and the number of
// its glyphs behind it.
int FindGlyph(const WordView& word, Point p) noexcept {
  const int count = word.GetGlyphCount();
  const Quad first = word.GetGlyphQuad(0);
  const Point way = count == 1 ? first[1] - first[0] : GetMiddle(word.GetGlyphQuad(count - 1)) - GetMiddle(first);
  int glyph = 0;
  while (glyph < count && Dot(p - GetMiddle(word.GetGlyphQuad(glyph)), way) >= 0) ++glyph;
  return glyph;
}

// In quarter turns, against the clock: that of most of the text. Lines count by their length, as directions, so that 1
// and 359 degrees make 0.
uint32_t GetMainDirection(const PageText& text) {
  Point sum;
  for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) {
    const WordView first = line.GetFirstWord();
    WordView last = first;
    for (WordView next = first.GetNext(); next.IsValid(); next = next.GetNext()) last = next;
    const Quad quad = first.GetQuad();
    sum = sum + (first.number == last.number ? quad[1] - quad[0] : GetMiddle(last.GetQuad()) - GetMiddle(quad));
  }
  // A page without lines has the sum 0, 0 and counts as upright.
  if (std::abs(sum.x) >= std::abs(sum.y)) return sum.x < 0 ? 2 : 0;
  return sum.y > 0 ? 1 : 3;
}

}  // namespace

PageBlocks::PageBlocks(const PageText& text, bool right_to_left) : m_right_to_left(right_to_left) {
  // Each undoes the turns that are its index: for 1, where the text runs upwards, the direction
  // (0, 1) becomes (1, 0).
  static constexpr Matrix2D kFrames[] = {{}, {0, -1, 1, 0}, {-1, 0, 0, -1}, {0, 1, -1, 0}};
  // The words of such a line stand from right to left, which is no direction of its glyphs.
  const uint32_t turns = GetMainDirection(text);
  m_to_frame = kFrames[right_to_left && turns == 2 ? 0 : turns];
  // Add uses m_to_frame, which therefore has to be set before.
  for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) Add(line);
}

void PageBlocks::Add(const LineView& line) {
  const Rect box = ToFrame(line.GetBox());
  // Just the latest block is looked at. A line can't join an earlier one, which keeps the order of
  // the text across the blocks.
  if (m_blocks.empty() || !Continues(m_blocks.back().box, ToFrame(m_blocks.back().lines.back().GetBox()), box))
    m_blocks.push_back({box, {}});
  m_blocks.back().box = Unite(m_blocks.back().box, box);
  m_blocks.back().lines.push_back(line);
}

Point PageBlocks::ToFrame(Point p) const noexcept {
  m_to_frame.Mult(&p.x, &p.y);
  return p;
}

int PageBlocks::FindBlockAt(Point p) const noexcept {
  const auto found = std::find_if(m_blocks.begin(), m_blocks.end(),
                                  [p](const Block& block) { return SquareOf(GetWay(p, block.box)) == 0; });
  return found == m_blocks.end() ? -1 : static_cast<int>(found - m_blocks.begin());
}

// A point beside the text belongs to one of the blocks between both points.
PageBlocks::Ends PageBlocks::FindBlocks(Point& start, Point end, bool starts_anywhere) const {
  Ends ends{FindBlockAt(start), FindBlockAt(end)};
  if (ends.start >= 0 && ends.end >= 0) return ends;
  // At most one of them is known here, and the other one is -1.
  const int known = std::max(ends.start, ends.end);
  Rect area(std::min(start.x, end.x), std::min(start.y, end.y), std::max(start.x, end.x), std::max(start.y, end.y));
  // A drag that is exactly level or upright would otherwise have an area without height or width.
  area.Inflate(0.1, 0.1);
  if (known >= 0) area = Unite(area, m_blocks[static_cast<size_t>(known)].box);
  int first = -1, last = -1;
  for (size_t i = 0; i < m_blocks.size(); ++i) {
    if (Rect both; !both.IntersectRect(area, m_blocks[i].box)) continue;
    last = static_cast<int>(i);
    if (first < 0) first = last;
  }
  if (first < 0) return {};
  if (ends.start < 0 && starts_anywhere) {
    MoveToText(start, end, ends, last);
  } else if (known < 0) {
    const Rect& box = m_blocks[static_cast<size_t>(first)].box;
    const bool is_backward = SquareOf(GetWay(end, box)) < SquareOf(GetWay(start, box));
    ends = is_backward ? Ends{last, first} : Ends{first, last};
  } else {
    ends.start < 0 ? FindOther(ends.start, start, known, first, last) : FindOther(ends.end, end, known, first, last);
  }
  return ends;
}

// The start goes to the edge of a block that is level with the drag.
void PageBlocks::MoveToText(Point& start, Point end, Ends& ends, int last) const {
  // std::minmax gives references to the two points, so these values hold just until start is moved
  // below.
  const auto [bottom, top] = std::minmax(start.y, end.y);
  int highest = -1, lowest = -1;
  for (size_t i = 0; i < m_blocks.size(); ++i) {
    if (m_blocks[i].box.y1 > top || m_blocks[i].box.y2 < bottom) continue;
    lowest = static_cast<int>(i);
    if (highest < 0) highest = lowest;
  }
  // The start stays at -1 then, and Find returns nothing.
  if (highest < 0) return;
  ends.start = start.y < end.y ? lowest : highest;
  const Rect& box = m_blocks[static_cast<size_t>(ends.start)].box;
  start = {m_right_to_left ? box.x2 : box.x1, end.y <= start.y ? box.y2 : box.y1};
  if (ends.end >= 0) return;
  const Rect& first = m_blocks[static_cast<size_t>(highest)].box;
  // After a drag downwards the start has been moved to a corner of this same block. Its distance
  // is 0, nothing is less, and so the end gets the last block.
  ends.end = SquareOf(GetWay(end, first)) < SquareOf(GetWay(start, first)) ? highest : last;
}

// One point lies in a known block: the other one belongs to the nearest of that and the outermost ones.
void PageBlocks::FindOther(int& index, Point p, int known, int first, int last) const {
  const auto distance = [&](int i) { return GetDistanceToEdges(p, m_blocks[static_cast<size_t>(i)].box); };
  // Here first <= known <= last. Despite its name, far is the outermost block with fewer steps to
  // the known one: with 0, 2 and 3, far is 3 and near is 0.
  const bool is_last_nearer = last - known < known - first;
  const int far = is_last_nearer ? last : first, near = is_last_nearer ? std::min(first, known) : std::max(last, known);
  index = near;
  if (near == known) return;
  if (distance(far) < distance(near)) index = far;
  // With equal distances the choice made before stays.
  if (distance(known) < distance(index)) index = known;
}

TextPlace PageBlocks::FindPlace(int block, Point in_frame, Point on_page) const {
  const auto by_distance = [](auto measure) {
    return [measure](const auto& a, const auto& b) { return measure(a) < measure(b); };
  };
  const std::vector<LineView>& lines = m_blocks[static_cast<size_t>(block)].lines;
  const auto height_above = [&](const LineView& line) {
    const Rect box = ToFrame(line.GetBox());
    return std::abs((box.y1 + box.y2) / 2 - in_frame.y);
  };
  // Each block was made with a line in it, so there is one to find. Of two at the same height the
  // earlier one is taken.
  const LineView& line = *std::min_element(lines.begin(), lines.end(), by_distance(height_above));
  TextPlace place{line, line.GetFirstWord()};  // also for a point that is infinitely far away
  double best = 1e300;
  for (WordView word = place.word; word.IsValid(); word = word.GetNext()) {
    const Rect box = ToFrame(word.GetBox());
    const Point way(GetWay(in_frame, box).x, (box.y1 + box.y2) / 2 - in_frame.y);
    if (SquareOf(way) >= best) continue;
    best = SquareOf(way);
    place.word = word;
  }
  // The areas of glyphs are on the page, not in the frame, hence the other point.
  place.glyph = FindGlyph(place.word, on_page);
  return place;
}

std::optional<PageBlocks::Range> PageBlocks::Find(Point start, Point end, bool starts_anywhere) const {
  Point from = ToFrame(start);
  const Point to = ToFrame(end);
  const Ends ends = FindBlocks(from, to, starts_anywhere);
  if (ends.start < 0 || ends.end < 0) return std::nullopt;
  return Range{FindPlace(ends.start, from, start), FindPlace(ends.end, to, end)};
}

}  // namespace qox::PDF::Text
