#include "editor/recognition/Paragraphs.h"

#include <algorithm>
#include <cmath>

#include "editor/recognition/PictureGaps.h"
#include "editor/story/marks/FrameMarks.h"
#include "editor/styles/StyleEntries.h"
#include "graphics/vector/Quad.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kSameEdge = 0.3;  // of the size: lines that begin or end so close to each other are aligned

bool IsDigit(char32_t unit) { return unit >= '0' && unit <= '9'; }

std::u32string ReadFirstWord(const TextLine& line) {
  std::u32string word;
  const auto read = [&word](auto letter, auto end) {
    for (; letter != end && !letter->IsBlank(); ++letter) word += letter->unit;
  };
  if (line.runs_from_right)
    read(line.letters.rbegin(), line.letters.rend());
  else
    read(line.letters.begin(), line.letters.end());
  return word;
}

// "•", "-", "3.", "12)", "(a)", "b)"
bool IsListItem(const TextLine& line) {
  const std::u32string word = ReadFirstWord(line);
  if (word.empty() || word.size() == line.letters.size()) return false;
  constexpr std::u32string_view kBullets = U"•‣◦▪▫■□●○–—-*·➢✓";
  if (word.size() == 1) return kBullets.find(word[0]) != kBullets.npos;
  constexpr size_t kLongest = 5;
  if (word.size() > kLongest || (word.back() != '.' && word.back() != ')')) return false;
  const size_t first = word[0] == '(' ? 1 : 0;
  const bool is_number = std::all_of(word.begin() + static_cast<ptrdiff_t>(first), word.end() - 1, IsDigit);
  return first < word.size() - 1 && (is_number || word.size() - first == 2);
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
  ParagraphFinder(Story& story, const MarkReader& marks) : m_story(story), m_lines(story.lines), m_marks(marks) {
    for (TextLine& line : m_lines) {
      m_places.push_back(line.GetStretch());
      const auto blank = std::ranges::find_if(line.letters, &Letter::IsBlank);
      if (blank != line.letters.end() && !line.runs_from_right && IsListItem(line)) blank->gap = Gap::fixed;
    }
  }

  void Find() {
    std::vector<double> spacings;  // in sizes
    for (size_t i = 1; i < m_lines.size(); ++i)
      if (AreNeighbours(i)) spacings.push_back(GetSpacing(i) / m_lines[i].size);
    m_usual_spacing = Median(spacings);
    for (uint32_t begin = 0; begin < m_lines.size();) {
      uint32_t end = begin + 1;
      if (const MarkReader::Mark* const mark = FindMark(begin)) {
        while (end < m_lines.size() && FindMark(end) && FindMark(end)->paragraph == mark->paragraph) ++end;
        AddMarked(begin, end, *mark);
      } else {
        while (end < m_lines.size() && IsInBlock(end) && !FindMark(end)) ++end;
        DivideBlock(begin, end);
      }
      begin = end;
    }
  }

private:
  const MarkReader::Mark* FindMark(size_t i) const {
    const MarkReader::Mark* const mark = m_marks.Find(m_lines[i]);
    return mark && mark->paragraph != 0 ? mark : nullptr;
  }

  // As earlier edits have found it
  void AddMarked(uint32_t begin, uint32_t end, const MarkReader::Mark& mark) {
    m_is_flush = false;
    double left = m_places[begin].begin, right = m_places[begin].end;
    for (uint32_t i = begin; i < end; ++i) {
      left = std::min(left, m_places[i].begin);
      right = std::max(right, m_places[i].end);
    }
    Add(begin, end, left, right);
    Paragraph& paragraph = m_story.paragraphs.back();
    paragraph.name = mark.name;
    if (!mark.style) return;
    if (const SDF::Obj* const align = SDF::FindName(mark.style, kTextAlign)) {
      constexpr std::string_view kCodes = "LCRF";
      const size_t code = kCodes.find(AlignFromName(align->GetName()));
      if (code != kCodes.npos) paragraph.alignment = static_cast<Alignment>(code);
    }
    const SDF::Obj *const start = SDF::FindNumber(mark.style, kStartIndent), *const last = SDF::FindNumber(mark.style,
                                                                                                           kEndIndent);
    const TextLine& line = m_lines[begin];
    Quad quad = mark.quad;
    for (Point& corner : quad) corner = {Dot(line.along, corner), Cross(line.along, corner)};
    const Rect frame = BoxOf(quad);
    if (!start || !last || !(frame.x2 > frame.x1)) return;
    const Stretch own = line.runs_from_right ? Stretch{-frame.x2, -frame.x1} : Stretch{frame.x1, frame.x2};
    paragraph.column = {std::min(own.begin + start->GetNumber(), left), std::max(own.end - last->GetNumber(), right)};
  }

  double GetSpacing(size_t i) const { return m_lines[i - 1].y - m_lines[i].y; }

  bool AreNeighbours(size_t i) const {
    const TextLine &line = m_lines[i], &above = m_lines[i - 1];
    constexpr double kSameSize = 0.1, kFarthest = 2.5;
    return line.flow == above.flow && line.along == above.along && line.runs_from_right == above.runs_from_right &&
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
    double left = m_places[begin].begin, right = m_places[begin].end;
    for (uint32_t i = begin; i < end; ++i) {
      left = std::min(left, m_places[i].begin);
      right = std::max(right, m_places[i].end);
    }
    right = std::max(right, GetColumnEnd(begin, end, right));
    if (m_gaps.GetDirection() != m_lines[begin].along) m_gaps = PictureGaps(m_story, m_lines[begin].along);
    for (uint32_t i = begin; i < end; ++i) m_places[i] = m_gaps.Widen(m_lines[i], m_places[i], {left, right});
    m_is_flush = IsFlush(begin, end, left);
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
      count += m_places[i].end > right - kNear * m_lines[i].size;
      if (m_places[i].end > m_places[longest].end) longest = i;
    }
    return count > 1 ? right : GetFarLimit(m_story, longest);
  }

  // Lines that begin alike and end elsewhere aren't centred. An indented one among them may look so by chance.
  bool IsFlush(uint32_t begin, uint32_t end, double left) const {
    std::optional<double> first_end;
    for (uint32_t i = begin; i < end; ++i) {
      if (m_places[i].begin - left > kSameEdge * m_lines[i].size) continue;
      if (first_end && std::abs(m_places[i].end - *first_end) > m_lines[i].size) return true;
      if (!first_end) first_end = m_places[i].end;
    }
    return false;
  }

  bool IsCentred(uint32_t i, double left, double right) const {
    if (m_is_flush) return false;
    const double before = m_places[i].begin - left, behind = right - m_places[i].end;
    return std::abs(before - behind) < kSameEdge * m_lines[i].size;
  }

  bool BeginsParagraph(uint32_t first, uint32_t i, uint32_t end, double left, double right) const {
    const TextLine& line = m_lines[i];
    const Stretch place = m_places[i], above = m_places[i - 1];
    if (!m_story.rules.has_paragraphs) return true;
    if (m_story.rules.is_one_paragraph) return false;
    if (m_story.rules.has_lists && IsListItem(line)) return true;
    if (const auto [leader, end_of_leader] = m_lines[i - 1].FindLeader(); leader != end_of_leader) return true;
    // The first word would have had room in the line above.
    const double taken = IsCentred(i - 1, left, right) ? above.end - above.begin : above.end - left;
    if (taken + MeasureFirstWord(line) + 0.5 * line.size < right - left) return true;
    const double edge = kSameEdge * line.size;
    if (IsCentred(i, left, right) && IsCentred(i - 1, left, right)) return false;
    const bool is_indented = place.begin > above.begin + edge;
    if (!is_indented || (i == first + 1 && IsListItem(m_lines[i - 1]))) return false;
    // A hanging paragraph goes on as it began.
    return i + 1 >= end || i > first + 1 || place.begin > m_places[i + 1].begin + edge;
  }

  void Add(uint32_t begin, uint32_t end, double left, double right) {
    Paragraph paragraph{.begin = begin, .end = end, .column = {left, right}};
    const TextLine& last = m_lines[end - 1];
    paragraph.spacing =
        end > begin + 1 ? (m_lines[begin].y - last.y) / (end - begin - 1) : std::max(m_usual_spacing, 1.) * last.size;
    paragraph.spacing /= last.scale;
    paragraph.alignment = GetAlignment(begin, end, left, right);
    if (end == begin + 1) CentreOnPage(paragraph);
    constexpr double kExact = 0.08;
    constexpr std::u32string_view kSentenceEnds = U".!?:”\")";
    paragraph.goes_on = paragraph.alignment == Alignment::full && right - m_places[end - 1].end < kExact * last.size &&
                        kSentenceEnds.find(last.letters.back().unit) == kSentenceEnds.npos;
    std::vector<double> blanks;  // those of the last line are never stretched
    for (uint32_t i = begin; i < end; ++i) {
      if (i + 1 == end && !blanks.empty() && paragraph.alignment == Alignment::full) blanks.clear();
      for (const Letter& letter : m_lines[i].letters)
        if (letter.CanStretch()) blanks.push_back(letter.advance);
    }
    constexpr double kUsualBlank = 0.25, kMost = 0.6;
    const double blank = blanks.empty() ? kUsualBlank * last.size : Median(blanks);
    paragraph.blank = std::clamp(blank, kLeastBlank * last.size, kMost * last.size);
    m_story.paragraphs.push_back(paragraph);
  }

  // A title with the same room on both sides
  void CentreOnPage(Paragraph& paragraph) const {
    const TextLine& line = m_lines[paragraph.begin];
    const Rect page = ToFrame(m_story.page.GetCropBox(), line.along);
    const double before = line.begin - page.x1, behind = page.x2 - line.end;
    constexpr double kWidest = 0.7;  // of the page: other lines may well be as long as their column
    if (line.HasTab() || std::abs(before - behind) > kSameEdge * line.size ||
        line.end - line.begin > kWidest * (page.x2 - page.x1))
      return;
    const double far = GetFarLimit(m_story, paragraph.begin, kLeastMargin), more = far - m_places[paragraph.begin].end;
    paragraph.alignment = Alignment::centre;
    paragraph.column = {m_places[paragraph.begin].begin - more, far};
  }

  // Lines may end at the same place by chance. Then their blanks are as wide as those of the last one, which nothing
  // stretches.
  bool HasStretchedBlanks(uint32_t begin, uint32_t end) const {
    const auto get_blank = [this](uint32_t i) {
      std::vector<double> blanks;
      for (const Letter& letter : m_lines[i].letters)
        if (letter.CanStretch()) blanks.push_back(letter.advance);
      return Median(blanks);
    };
    constexpr double kSame = 0.015;  // of the size
    const double last = get_blank(end - 1);
    if (last == 0) return true;
    for (uint32_t i = begin; i + 1 < end; ++i)
      if (const double blank = get_blank(i); blank == 0 || std::abs(blank - last) > kSame * m_lines[i].size)
        return true;
    return false;
  }

  Alignment GetAlignment(uint32_t begin, uint32_t end, double left, double right) const {
    const double edge = kSameEdge * m_lines[begin].size, size = m_lines[begin].size;
    const auto all = [&](uint32_t from, uint32_t to, auto fits) {
      return from < to && std::all_of(m_places.begin() + from, m_places.begin() + to, fits);
    };
    constexpr double kExact = 0.2;  // of the size: writers end stretched lines a little early or late
    const auto ends_right = [&](Stretch line) { return std::abs(line.end - right) < kExact * size; };
    const auto begins_left = [&](Stretch line) { return std::abs(line.begin - left) < edge; };
    if (all(begin, end - 1, ends_right) && (end - begin > 2 || begins_left(m_places[begin]))) {
      const double second = m_places[begin + 1].begin;
      if (all(begin + 1, end, [&](Stretch line) { return std::abs(line.begin - second) < edge; }) &&
          HasStretchedBlanks(begin, end))
        return Alignment::full;
    }
    if (all(begin, end, begins_left)) return Alignment::left;
    if (!m_is_flush &&
        all(begin, end, [&](Stretch line) { return std::abs(line.begin - left - right + line.end) < edge; }))
      return Alignment::centre;
    return end - begin > 1 && all(begin, end, ends_right) ? Alignment::right : Alignment::left;
  }

  Story& m_story;
  std::vector<TextLine>& m_lines;
  const MarkReader& m_marks;
  std::vector<Stretch> m_places;  // of the lines, as if there were no pictures beside them
  PictureGaps m_gaps{m_story, {1, 0}};
  double m_usual_spacing = 0;
  bool m_is_flush = false;  // the block that is divided
};

}  // namespace

void FindParagraphs(Story& story, const MarkReader& marks) { ParagraphFinder(story, marks).Find(); }

double MeasureFirstWord(const TextLine& line) {
  double width = 0;
  const auto measure = [&width](auto letter, auto end) {
    for (; letter != end && !letter->IsBlank(); ++letter) width += letter->advance;
  };
  if (line.runs_from_right)
    measure(line.letters.rbegin(), line.letters.rend());
  else
    measure(line.letters.begin(), line.letters.end());
  return width;
}

Rect ToFrame(const Rect& box, Point along) {
  Quad quad = ToQuad(box, {});
  for (Point& corner : quad) corner = {Dot(along, corner), Cross(along, corner)};
  return BoxOf(quad);
}

double GetFarLimit(const Story& story, size_t index, std::optional<double> margin) {
  const TextLine& line = story.lines[index];
  const Rect page = ToFrame(story.page.GetCropBox(), line.along);
  const auto read = [&line](double begin, double end) {
    return line.runs_from_right ? Stretch{-end, -begin} : Stretch{begin, end};
  };
  const Stretch own = line.GetStretch(), paper = read(page.x1, page.x2);
  double limit = paper.end - margin.value_or(std::max(own.begin - paper.begin, kLeastMargin));
  constexpr double kNear = 3;     // sizes: lines of another column needn't stand at the same height
  double opposite = paper.begin;  // where lines begin that run the other way: this one has to end there
  constexpr size_t kMostLines = 2000;  // that are read before it, and behind it: each may ask for its limit
  for (size_t i = index - std::min(index, kMostLines); i < std::min(story.lines.size(), index + kMostLines); ++i) {
    const TextLine& other = story.lines[i];
    const auto [begin, end] = read(other.begin, other.end);
    if (other.runs_from_right != line.runs_from_right) opposite = std::max(opposite, end);
    if (other.along == line.along && std::abs(other.y - line.y) < kNear * line.size && begin >= own.end)
      limit = std::min(limit, begin - line.size);
  }
  if (opposite >= own.end) limit = std::min(limit, opposite);
  return std::max(limit, own.end);
}

}  // namespace qox::PDF::Editor
