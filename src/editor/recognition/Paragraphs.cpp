#include "editor/recognition/Paragraphs.h"

#include <algorithm>
#include <cmath>

#include "graphics/vector/Quad.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kSameEdge = 0.3;  // of the size: lines that begin or end so close to each other are aligned

bool IsDigit(char32_t unit) { return unit >= '0' && unit <= '9'; }

// "•", "-", "3.", "12)", "(a)", "b)"
bool IsListItem(const TextLine& line) {
  size_t count = 0;
  while (count < line.letters.size() && !line.letters[count].IsBlank()) ++count;
  if (count == 0 || count == line.letters.size()) return false;
  const auto unit = [&](size_t i) { return line.letters[i].unit; };
  constexpr std::u32string_view kBullets = U"•‣◦▪▫■□●○–—-*·➢✓";
  if (count == 1) return kBullets.find(unit(0)) != kBullets.npos;
  constexpr size_t kLongest = 5;
  const char32_t last = unit(count - 1);
  if (count > kLongest || (last != '.' && last != ')')) return false;
  const size_t first = unit(0) == '(' ? 1 : 0;
  const bool is_number = std::all_of(line.letters.begin() + static_cast<ptrdiff_t>(first),
                                     line.letters.begin() + static_cast<ptrdiff_t>(count) - 1,
                                     [](const Letter& letter) { return IsDigit(letter.unit); });
  return first < count - 1 && (is_number || count - first == 2);
}

template <class Number>
double Median(std::vector<Number> values) {
  if (values.empty()) return 0;
  const auto middle = values.begin() + static_cast<ptrdiff_t>(values.size() / 2);
  std::nth_element(values.begin(), middle, values.end());
  return *middle;
}

class ParagraphFinder {
public:
  explicit ParagraphFinder(Story& story) : m_story(story), m_lines(story.lines) {}

  void Find() {
    std::vector<double> spacings;  // in sizes
    for (size_t i = 1; i < m_lines.size(); ++i)
      if (AreNeighbours(i)) spacings.push_back(GetSpacing(i) / m_lines[i].size);
    m_usual_spacing = Median(spacings);
    for (uint32_t begin = 0; begin < m_lines.size();) {
      uint32_t end = begin + 1;
      while (end < m_lines.size() && IsInBlock(end)) ++end;
      DivideBlock(begin, end);
      begin = end;
    }
  }

private:
  double GetSpacing(size_t i) const { return m_lines[i - 1].y - m_lines[i].y; }

  bool AreNeighbours(size_t i) const {
    const TextLine &line = m_lines[i], &above = m_lines[i - 1];
    constexpr double kSameSize = 0.1, kFarthest = 2.5;
    return line.flow == above.flow && line.along == above.along && !line.runs_from_right && !above.runs_from_right &&
           line.size > 0 && std::abs(line.size - above.size) <= kSameSize * line.size && GetSpacing(i) > 0 &&
           GetSpacing(i) < kFarthest * line.size && line.begin < above.end && above.begin < line.end;
  }

  // Evenly spaced lines, perhaps of several paragraphs. Those with tabs stay alone.
  bool IsInBlock(size_t i) const {
    constexpr double kOff = 0.3;
    return AreNeighbours(i) && std::abs(GetSpacing(i) / m_lines[i].size - m_usual_spacing) <= kOff &&
           !m_lines[i].HasTab() && !m_lines[i - 1].HasTab();
  }

  void DivideBlock(uint32_t begin, uint32_t end) {
    double left = m_lines[begin].begin, right = m_lines[begin].end;
    for (uint32_t i = begin; i < end; ++i) {
      left = std::min(left, m_lines[i].begin);
      right = std::max(right, m_lines[i].end);
    }
    right = std::max(right, GetColumnEnd(begin, end, right));
    uint32_t first = begin;
    for (uint32_t i = begin + 1; i < end; ++i) {
      if (!BeginsParagraph(first, i, end, left, right)) continue;
      Add(first, i, left, right);
      first = i;
    }
    Add(first, end, left, right);
  }

  // When a single line reaches the right edge, the column may well be wider.
  double GetColumnEnd(uint32_t begin, uint32_t end, double right) const {
    constexpr size_t kMostLines = 5000;  // each looks at all others
    constexpr double kNear = 4;          // sizes
    if (end - begin < 2 || m_lines.size() > kMostLines) return right;
    uint32_t count = 0, longest = begin;
    for (uint32_t i = begin; i < end; ++i) {
      count += m_lines[i].end > right - kNear * m_lines[i].size;
      if (m_lines[i].end > m_lines[longest].end) longest = i;
    }
    return count > 1 ? right : GetRightLimit(m_story, longest);
  }

  bool IsCentred(uint32_t i, double left, double right) const {
    const double before = m_lines[i].begin - left, behind = right - m_lines[i].end;
    return std::abs(before - behind) < kSameEdge * m_lines[i].size;
  }

  bool BeginsParagraph(uint32_t first, uint32_t i, uint32_t end, double left, double right) const {
    const TextLine &line = m_lines[i], &above = m_lines[i - 1];
    if (IsListItem(line)) return true;
    // The first word would have had room in the line above.
    const double taken = IsCentred(i - 1, left, right) ? above.end - above.begin : above.end - left;
    if (taken + MeasureFirstWord(line) + 0.5 * line.size < right - left) return true;
    const double edge = kSameEdge * line.size;
    if (IsCentred(i, left, right) && IsCentred(i - 1, left, right)) return false;
    const bool is_indented = line.begin > above.begin + edge;
    if (!is_indented || (i == first + 1 && IsListItem(above))) return false;
    // A hanging paragraph goes on as it began.
    return i + 1 >= end || i > first + 1 || line.begin > m_lines[i + 1].begin + edge;
  }

  void Add(uint32_t begin, uint32_t end, double left, double right) {
    Paragraph paragraph{.begin = begin, .end = end, .left = left, .right = right};
    const TextLine& last = m_lines[end - 1];
    paragraph.spacing =
        end > begin + 1 ? (m_lines[begin].y - last.y) / (end - begin - 1) : std::max(m_usual_spacing, 1.) * last.size;
    paragraph.alignment = GetAlignment(begin, end, left, right);
    std::vector<double> blanks;  // those of the last line are never stretched
    for (uint32_t i = begin; i < end; ++i) {
      if (i + 1 == end && !blanks.empty() && paragraph.alignment == Alignment::full) blanks.clear();
      for (const Letter& letter : m_lines[i].letters)
        if (letter.IsBlank()) blanks.push_back(letter.advance);
    }
    constexpr double kUsualBlank = 0.25, kMost = 0.6;
    const double blank = blanks.empty() ? kUsualBlank * last.size : Median(blanks);
    paragraph.blank = std::clamp(blank, kLeastBlank * last.size, kMost * last.size);
    m_story.paragraphs.push_back(paragraph);
  }

  Alignment GetAlignment(uint32_t begin, uint32_t end, double left, double right) const {
    const double edge = kSameEdge * m_lines[begin].size;
    const auto all = [&](uint32_t from, uint32_t to, auto fits) {
      for (uint32_t i = from; i < to; ++i)
        if (!fits(m_lines[i])) return false;
      return from < to;
    };
    constexpr double kExact = 0.08;  // of the size: ragged lines may well be nearly as long as each other
    const auto ends_right = [&](const TextLine& line) { return std::abs(line.end - right) < kExact * line.size; };
    const auto begins_left = [&](const TextLine& line) { return std::abs(line.begin - left) < edge; };
    if (all(begin, end - 1, ends_right) && (end - begin > 2 || begins_left(m_lines[begin]))) {
      const bool are_even = all(
          begin + 1, end, [&](const TextLine& line) { return std::abs(line.begin - m_lines[begin + 1].begin) < edge; });
      if (are_even) return Alignment::full;
    }
    if (all(begin, end, begins_left)) return Alignment::left;
    const bool is_centred =
        all(begin, end, [&](const TextLine& line) { return std::abs(line.begin - left - right + line.end) < edge; });
    if (is_centred) return Alignment::centre;
    return end - begin > 1 && all(begin, end, ends_right) ? Alignment::right : Alignment::left;
  }

  Story& m_story;
  std::vector<TextLine>& m_lines;
  double m_usual_spacing = 0;
};

}  // namespace

void FindParagraphs(Story& story) { ParagraphFinder(story).Find(); }

double MeasureFirstWord(const TextLine& line) {
  double width = 0;
  for (const Letter& letter : line.letters) {
    if (letter.IsBlank()) break;
    width += letter.advance;
  }
  return width;
}

Rect ToFrame(const Rect& box, Point along) {
  Quad quad = ToQuad(box, {});
  for (Point& corner : quad) corner = {Dot(along, corner), Cross(along, corner)};
  return BoxOf(quad);
}

double GetRightLimit(const Story& story, size_t index) {
  const TextLine& line = story.lines[index];
  const Rect page = ToFrame(story.page.GetCropBox(), line.along);
  double limit = page.x2 - std::max(line.begin - page.x1, kLeastMargin);
  constexpr double kNear = 3;  // sizes: lines of another column needn't stand at the same height
  for (const TextLine& other : story.lines)
    if (other.along == line.along && std::abs(other.y - line.y) < kNear * line.size && other.begin >= line.end)
      limit = std::min(limit, other.begin - line.size);
  return std::max(limit, line.end);
}

}  // namespace qox::PDF::Editor
