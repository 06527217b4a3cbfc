#include "editor/recognition/Paragraphs.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <cmath>

#include "base/text/Unicode.h"
#include "editor/recognition/ColumnEdges.h"
#include "editor/recognition/ListMarks.h"
#include "editor/recognition/PictureGaps.h"
#include "editor/story/marks/FrameMarks.h"
#include "editor/story/marks/ParagraphStyles.h"
#include "graphics/vector/Quad.h"
#include "text/page/PageText.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kSameEdge = 0.3;  // of the size: lines that begin or end so close to each other are aligned
constexpr double kOffSpacing = 0.3, kLeastSpacing = 0.95;  // in sizes, of lines that belong together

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
    for (size_t i = 0; i < m_lines.size(); ++i) {
      m_places.push_back(m_lines[i].GetStretch());
      if (!m_lines[i].runs_from_right && IsListItem(m_lines[i])) SetGapOfItem(i);
    }
  }

  void Find() {
    std::vector<double> spacings;  // in sizes
    for (size_t i = 1; i < m_lines.size(); ++i)
      if (AreNeighbours(i)) spacings.push_back(GetSpacing(i) / m_lines[i].size);
    m_usual_spacing = m_line_spacing = Median(spacings);
    // Where most paragraphs are short, their own lines stand closer than usual.
    constexpr size_t kFewest = 8;  // one of so many
    const size_t count = spacings.size();
    std::erase_if(spacings, [this](double spacing) {
      return spacing < kLeastSpacing || spacing > m_usual_spacing - kOffSpacing;
    });
    if (!spacings.empty() && spacings.size() * kFewest >= count) m_line_spacing = Median(spacings);
    for (uint32_t begin = 0; begin < m_lines.size();) {
      uint32_t end = begin + 1;
      if (const MarkReader::Mark* const mark = FindMark(begin)) {
        while (end < m_lines.size() && FindMark(end) && FindMark(end)->paragraph == mark->paragraph &&
               FindMark(end)->frame == mark->frame)
          ++end;
        AddMarked(begin, end, *mark);
      } else {
        while (end < m_lines.size() && IsInBlock(end) && !FindMark(end)) ++end;
        DivideBlock(begin, end);
      }
      begin = end;
    }
  }

private:
  // The edges of the lines, and how far these could go on
  struct Column {
    double left, right, far;
  };

  // Behind the mark of an item. Where the next line begins below the text, all of it stands at one place.
  void SetGapOfItem(size_t i) {
    std::vector<Letter>& letters = m_lines[i].letters;
    const auto blank = std::ranges::find_if(letters, &Letter::IsBlank);
    if (blank->IsTab() || blank + 1 == letters.end()) return;
    constexpr double kSame = 0.1;  // of the size
    const double text = blank[1].x;
    const bool hangs = i + 1 < m_lines.size() && std::abs(m_lines[i + 1].begin - text) < kSame * m_lines[i].size;
    blank->gap = hangs ? Gap::tab : Gap::fixed;
    if (hangs) blank->origin.x = text;
  }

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
    Add(begin, end, {left, right, right});
    Paragraph& paragraph = m_story.paragraphs.back();
    paragraph.name = mark.name;
    if (!mark.style) return;
    const Stretch frame = mark.frame_mark ? ReadFrameEdges(**mark.frame_mark, m_lines[begin]) : Stretch();
    ApplyParagraphStyle(*mark.style, frame, paragraph, m_story);
  }

  double GetSpacing(size_t i) const { return m_lines[i - 1].y - m_lines[i].y; }

  bool IsBesidePicture(const TextLine& line) const {
    constexpr Stretch kAll{-1e6, 1e6};
    if (line.along != m_gaps.GetDirection()) return false;
    const Stretch free = m_gaps.GetFree(line, line.y, kAll);
    return free.begin != kAll.begin || free.end != kAll.end;
  }

  bool AreNeighbours(size_t i) const {
    const TextLine &line = m_lines[i], &above = m_lines[i - 1];
    constexpr double kSameSize = 0.1, kFarthest = 2.5;
    return (line.flow == above.flow || IsBesidePicture(line) || IsBesidePicture(above)) && line.along == above.along &&
           line.runs_from_right == above.runs_from_right && line.size > 0 &&
           std::abs(line.size - above.size) <= kSameSize * line.size && GetSpacing(i) > 0 &&
           GetSpacing(i) < kFarthest * line.size && line.GetStretch().begin < above.GetStretch().end &&
           above.GetStretch().begin < line.GetStretch().end + GetMostIndent(line);
  }

  // Whether it goes on below the text that stands behind the last tab of the line above
  bool HangsBelowTab(size_t i) const {
    const std::vector<Letter>& above = m_lines[i - 1].letters;
    const auto tab = std::find_if(above.rbegin(), above.rend(), [](const Letter& one) { return one.IsTab(); });
    return tab != above.rend() && tab->gap == Gap::tab &&
           std::abs(tab->GetStop() - m_lines[i].begin) < kSameEdge * m_lines[i].size;
  }

  // Usual or closer. When the next lines are closer still, the gap divides paragraphs.
  bool HasLineSpacing(size_t i) const {
    const double spacing = GetSpacing(i) / m_lines[i].size;
    const auto is_closer = [&](size_t other) {
      if (other == 0 || other >= m_lines.size() || !AreNeighbours(other)) return false;
      const double own = GetSpacing(other) / m_lines[other].size;
      return own >= kLeastSpacing && own < spacing - kOffSpacing;
    };
    return spacing - m_usual_spacing <= kOffSpacing &&
           spacing >= std::min(m_usual_spacing - kOffSpacing, kLeastSpacing) && !is_closer(i - 1) && !is_closer(i + 1);
  }

  // Evenly spaced lines, perhaps of several paragraphs. Those with columns stay alone.
  bool IsInBlock(size_t i) const {
    return AreNeighbours(i) && HasLineSpacing(i) && !HasColumns(m_lines[i]) &&
           (!HasColumns(m_lines[i - 1]) || HangsBelowTab(i));
  }

  void DivideBlock(uint32_t begin, uint32_t end) {
    if (m_gaps.GetDirection() != m_lines[begin].along) m_gaps = PictureGaps(m_story, m_lines[begin].along);
    const Stretch all = GetEdges(begin, end);
    for (uint32_t i = begin; i < end; ++i) m_places[i] = m_gaps.Widen(m_lines[i], m_places[i], all);
    const std::vector<uint32_t> parts = FindParts(begin, end);
    uint32_t first = begin;
    Column column{};
    for (size_t part = 0; part + 1 < parts.size(); ++part) {
      const uint32_t part_begin = parts[part], part_end = parts[part + 1];
      if (part > 0 && !GoesOnBeside(part_begin, all.end)) {
        Add(first, part_begin, column);
        first = part_begin;
      }
      const Stretch edges = GetEdges(part_begin, part_end);
      const Column own{edges.begin, edges.end, std::max(edges.end, GetColumnEnd(part_begin, part_end, edges.end))};
      column = first == part_begin ? own
                                   : Column{std::min(column.left, own.left), std::max(column.right, own.right),
                                            std::max(column.far, own.far)};
      m_is_flush = IsFlush(part_begin, part_end, own.left);
      m_is_index = IsIndex(part_begin, part_end);
      for (uint32_t i = part_begin + 1; i < part_end; ++i) {
        if (!BeginsParagraph(std::max(first, part_begin), i, part_end, own)) continue;
        Add(first, i, column);
        first = i;
        column = own;
      }
    }
    Add(first, end, column);
  }

  Stretch GetEdges(uint32_t begin, uint32_t end) const {
    Stretch edges = m_places[begin];
    for (uint32_t i = begin; i < end; ++i)
      edges = {std::min(edges.begin, m_places[i].begin), std::max(edges.end, m_places[i].end)};
    return edges;
  }

  static bool EndsSentence(const TextLine& line) {
    constexpr std::u32string_view kEnds = U".!?:”\")";
    return kEnds.find(line.letters.back().unit) != kEnds.npos;
  }

  // The lines of a block from which on others follow that are much longer or shorter, such as columns below a text that
  // goes across all of them. Its begin and its end are among them.
  std::vector<uint32_t> FindParts(uint32_t begin, uint32_t end) const {
    constexpr uint32_t kNear = 4;           // lines
    constexpr double kMuch = 6, kWord = 4;  // sizes
    std::vector<uint32_t> parts{begin};
    for (uint32_t i = begin + 1; i + 1 < end; ++i) {
      const uint32_t from = std::max(parts.back(), i < kNear ? 0 : i - kNear), to = std::min(end, i + kNear);
      const Stretch before = GetEdges(from, i), behind = GetEdges(i, to);
      const double size = m_lines[i].size;
      const bool is_longer = m_places[i].end > before.end + kMuch * size;
      if (!is_longer && (i + 2 == end || before.end <= behind.end + kMuch * size)) continue;
      const auto full = std::count_if(m_places.begin() + i, m_places.begin() + to,
                                      [&](Stretch line) { return line.end > behind.end - kWord * size; });
      const bool is_end = i + 2 == end && i - from == kNear;  // the last line of all may be short
      if (full < (is_end ? 1 : 2) || IsInset(i, before) || IsInset(i - 1, behind)) continue;
      // The last line of the longer ones may be short, too.
      const Stretch next = GetEdges(i + 1, to);
      const bool is_last = !is_longer && (!EndsSentence(m_lines[i - 1]) || m_places[i].end > next.end + size ||
                                          m_places[i].end < next.end - kWord * size);
      parts.push_back(is_last ? i + 1 : i);
      i = parts.back();
    }
    parts.push_back(end);
    return parts;
  }

  // Whether both its ends are as far from the edges
  bool IsInset(uint32_t i, Stretch edges) const {
    const double before = m_places[i].begin - edges.begin, behind = edges.end - m_places[i].end;
    const double size = m_lines[i].size;
    return std::abs(before) > size && std::abs(before - behind) < kSameEdge * size;
  }

  bool AreCentred(uint32_t i, Stretch edges) const {  // the line and the next one
    constexpr double kSame = 0.02;                    // of the size: lines that hang begin at one place
    return IsInset(i, edges) && IsInset(i + 1, edges) &&
           std::abs(m_places[i].begin - m_places[i + 1].begin) > kSame * m_lines[i].size;
  }

  bool GoesOn(uint32_t i) const {  // from the line above, as sentences do
    constexpr ptrdiff_t kFewestBlanks = 4;
    const char32_t unit = m_lines[i].letters.front().unit;
    return !EndsSentence(m_lines[i - 1]) && Uni::LowerCase(unit) != Uni::UpperCase(unit) &&
           (Uni::UpperCase(unit) != unit ||
            std::ranges::count_if(m_lines[i - 1].letters, &Letter::IsBlank) >= kFewestBlanks);
  }

  // Whether the line above divides a word, as "para-" does
  bool GoesOnInWord(uint32_t i) const {
    const std::vector<Letter>& above = m_lines[i - 1].letters;
    const char32_t last = above.back().unit, unit = m_lines[i].letters.front().unit;
    return above.size() > 1 && !above[above.size() - 2].IsBlank() && !m_lines[i].runs_from_right && last < 0x10000 &&
           Text::IsHyphen(static_cast<char16_t>(last)) && Uni::UpperCase(unit) != unit;
  }

  // Text that runs around something has lines of different lengths.
  bool GoesOnBeside(uint32_t i, double right) const {
    if (GoesOnInWord(i)) return true;
    const TextLine& line = m_lines[i];
    if (IsListItem(line) || !GoesOn(i)) return false;
    // A title may stand above the text. Its line had room for another word.
    const char32_t unit = line.letters.front().unit;
    const bool had_room = m_places[i - 1].end + MeasureFirstWord(line) + 0.5 * line.size < right;
    return (Uni::UpperCase(unit) != unit || !had_room) &&
           std::abs(m_places[i].begin - m_places[i - 1].begin) < kSameEdge * line.size;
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

  // Text that is set in from both edges may have nothing else that tells it from the longer lines around it.
  bool GoesOnInQuote(uint32_t i, const Column& column) const {
    constexpr double kMostInset = 6;  // sizes
    const double size = m_lines[i].size, begin = m_places[i].begin;
    const char32_t first = m_lines[i].letters.front().unit;
    return begin > column.left + size && std::abs(begin - m_places[i - 1].begin) < kSameEdge * size &&
           column.right - m_places[i - 1].end < kMostInset * size && !EndsSentence(m_lines[i - 1]) &&
           Uni::UpperCase(first) != first;
  }

  // "Gardens, public, 12, 45-46n"
  static bool EndsWithPage(const TextLine& line) {
    const std::vector<Letter>& letters = line.letters;
    size_t begin = letters.size();
    while (begin > 0 && !letters[begin - 1].IsBlank()) --begin;
    const auto is_digit = [](char32_t unit) { return unit >= U'0' && unit <= U'9'; };
    constexpr std::u32string_view kOthers = U"-–n";  // ranges and notes
    return begin > 1 && begin < letters.size() && letters[begin - 2].unit == U',' && is_digit(letters[begin].unit) &&
           std::all_of(letters.begin() + static_cast<ptrdiff_t>(begin), letters.end(), [&](const Letter& letter) {
             return is_digit(letter.unit) || kOthers.find(letter.unit) != kOthers.npos;
           });
  }

  bool IsIndex(uint32_t begin, uint32_t end) const {
    constexpr ptrdiff_t kFewest = 3;
    const auto entries = std::count_if(m_lines.begin() + begin, m_lines.begin() + end, EndsWithPage);
    return entries >= kFewest && 2 * entries > end - begin;
  }

  // "B." at the begin of a line, where the sentence goes on
  bool IsInitial(uint32_t first, uint32_t i) const {
    const std::vector<Letter>& letters = m_lines[i].letters;
    return letters.size() > 2 && letters[1].unit == U'.' && letters[2].IsBlank() && !letters[2].IsTab() &&
           Uni::LowerCase(letters[0].unit) != letters[0].unit && !IsListItem(m_lines[first]) &&
           Uni::LowerCase(m_lines[i - 1].letters.back().unit) != Uni::UpperCase(m_lines[i - 1].letters.back().unit) &&
           std::abs(m_places[i].begin - m_places[i - 1].begin) < kSameEdge * m_lines[i].size;
  }

  // Lines that hang begin at one place, and may look centred by chance.
  bool BeginsBelowOther(uint32_t i) const {
    constexpr double kSame = 0.02;  // of the size
    const auto is_below = [&](uint32_t other) {
      return std::abs(m_places[i].begin - m_places[other].begin) < kSame * m_lines[i].size &&
             std::abs(m_places[i].end - m_places[other].end) > kSameEdge * m_lines[i].size;
    };
    return (i > 0 && is_below(i - 1)) || (i + 1 < m_places.size() && is_below(i + 1));
  }

  bool IsCentred(uint32_t i, double left, double right) const {
    if (m_is_flush || BeginsBelowOther(i)) return false;
    const double before = m_places[i].begin - left, behind = right - m_places[i].end;
    return std::abs(before - behind) < kSameEdge * m_lines[i].size;
  }

  bool BeginsParagraph(uint32_t first, uint32_t i, uint32_t end, const Column& column) const {
    const TextLine& line = m_lines[i];
    const Stretch place = m_places[i], above = m_places[i - 1];
    const auto [left, right, far] = column;
    if (!m_story.rules.has_paragraphs) return true;
    if (m_story.rules.is_one_paragraph || GoesOnInWord(i)) return false;
    if (m_story.rules.has_lists && IsListItem(line) && !IsInitial(first, i)) return true;
    if (m_is_index) {
      if (EndsWithPage(m_lines[i - 1])) return true;
      const bool is_title = m_lines[i - 1].letters.back().unit == U':';
      if (!is_title && place.begin > above.begin + kSameEdge * line.size) return false;
    }
    if (GoesOnInQuote(i, column)) return false;
    if (const auto [leader, end_of_leader] = m_lines[i - 1].FindLeader(); leader != end_of_leader) return true;
    // What stands at the far edge, such as the number of a page, is no first line.
    if (i == first + 1 && above.begin > (left + right) / 2 && !GoesOn(i)) return true;
    // The first word would have had room in the line above. Nobody knows where single lines have to end.
    const Stretch edges{left, right};
    const bool was_centred =
        IsCentred(i - 1, left, right) || AreCentred(i - 1, edges) || (i > first + 1 && AreCentred(i - 2, edges));
    const double taken = was_centred ? above.end - above.begin : above.end - left;
    const double wanted = taken + MeasureFirstWord(line) + 0.5 * line.size;
    if (wanted < right - left || (wanted < far - left && !GoesOn(i))) return true;
    const double edge = kSameEdge * line.size;
    // Centred text among other begins and ends where two of its lines stand together.
    if (AreCentred(i - 1, edges)) return false;
    if ((i + 1 < end && AreCentred(i, edges)) || (i > first + 1 && AreCentred(i - 2, edges))) return true;
    if (IsCentred(i, left, right) && IsCentred(i - 1, left, right)) return false;
    const bool is_indented = place.begin > above.begin + edge;
    const bool hangs = m_lines[first].HasTab() || IsListItem(m_lines[first]);
    if (hangs && i > first + 1 && place.begin < above.begin - edge) return true;
    if (!is_indented || (i == first + 1 && hangs)) return false;
    // A hanging paragraph goes on as it began.
    return i + 1 >= end || i > first + 1 || place.begin > m_places[i + 1].begin + edge;
  }

  void Add(uint32_t begin, uint32_t end, const Column& column) {
    const auto [left, right, far] = column;
    Paragraph paragraph{.begin = begin, .end = end, .column = {left, right}};
    const TextLine& last = m_lines[end - 1];
    paragraph.spacing =
        end > begin + 1 ? (m_lines[begin].y - last.y) / (end - begin - 1) : std::max(m_line_spacing, 1.) * last.size;
    paragraph.spacing /= last.scale;
    paragraph.alignment = GetAlignment(begin, end, left, right);
    if (paragraph.alignment == Alignment::left) paragraph.column.end = far;
    if (end == begin + 1) CentreOnPage(paragraph);
    if (end == begin + 1 && paragraph.alignment == Alignment::left) AlignWithOthers(paragraph);
    constexpr double kExact = 0.08;
    paragraph.goes_on = paragraph.alignment == Alignment::full && right - m_places[end - 1].end < kExact * last.size &&
                        !EndsSentence(last);
    std::vector<double> blanks;  // those of the last line are never stretched
    for (uint32_t i = begin; i < end; ++i) {
      if (i + 1 == end && !blanks.empty() && paragraph.alignment == Alignment::full) blanks.clear();
      for (const Letter& letter : m_lines[i].letters)
        if (letter.CanStretch()) blanks.push_back(letter.advance);
    }
    constexpr double kUsualBlank = 0.25, kMost = 0.6;
    const double blank = blanks.empty() ? kUsualBlank * last.size : Median(blanks);
    paragraph.blank = std::clamp(blank, kLeastBlank * last.size, kMost * last.size);
    if (paragraph.alignment == Alignment::full) FindLimits(paragraph);
    m_story.paragraphs.push_back(paragraph);
  }

  // Blanks may become as narrow and as wide as they are.
  void FindLimits(Paragraph& paragraph) const {
    constexpr double kNarrowest = 0.6, kWidest = 2.5;
    for (uint32_t i = paragraph.begin; i + 1 < paragraph.end; ++i) {
      const double blank = GetUsualBlank(m_lines[i]);
      if (blank == 0) continue;
      paragraph.least_blank = std::clamp(blank / paragraph.blank, kNarrowest, paragraph.least_blank);
      paragraph.most_blank = std::clamp(blank / paragraph.blank, paragraph.most_blank, kWidest);
    }
  }

  // Numbers of a column have their decimals below each other, or their ends, as dates and the titles of pages have.
  // Cells may stand in the middle of their column.
  void AlignWithOthers(Paragraph& paragraph) {
    const TextLine& line = m_lines[paragraph.begin];
    const Stretch place = m_places[paragraph.begin];
    const Rect page = ToFrame(m_story.page.GetCropBox(), line.along);
    const bool is_number = IsNumber(line.letters);
    if (line.runs_from_right || line.HasTab()) return;
    if (!m_edges) {
      m_edges.emplace();
      for (size_t i = 0; i < m_places.size(); ++i) {
        m_edges->ends.Add(m_places[i]);
        m_edges->centres.Add(UpTo(Gap::centre_tab, i));
        if (IsNumber(m_lines[i].letters)) m_edges->decimals.Add(UpTo(Gap::decimal_tab, i));
      }
    }
    const bool may_end = is_number || place.begin >= (page.x1 + page.x2) / 2;
    if ((may_end && m_edges->ends.EndsWithOthers(place, is_number)) ||
        (is_number && m_edges->decimals.EndsWithOthers(UpTo(Gap::decimal_tab, paragraph.begin), false))) {
      paragraph.alignment = Alignment::right;
      paragraph.column = {GetNearLimit(m_story, paragraph.begin), place.end};
    } else if (const Stretch half = UpTo(Gap::centre_tab, paragraph.begin);
               m_edges->centres.EndsWithOthers(half, false)) {
      const double room = std::min(half.end - GetNearLimit(m_story, paragraph.begin),
                                   GetFarLimit(m_story, paragraph.begin, kLeastMargin) - half.end);
      paragraph.alignment = Alignment::centre;
      paragraph.column = {half.end - room, half.end + room};
    }
  }

  // The part of a line that would stand in front of the stop of such a tab
  Stretch UpTo(Gap gap, size_t i) const {
    const Stretch place = m_places[i];
    return {place.begin, place.begin + GetShareBeforeStop(gap, m_lines[i].letters) * (place.end - place.begin)};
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
    constexpr double kSame = 0.015;  // of the size
    const double last = GetUsualBlank(m_lines[end - 1]);
    if (last == 0) return true;
    for (uint32_t i = begin; i + 1 < end; ++i)
      if (const double blank = GetUsualBlank(m_lines[i]);
          blank == 0 || std::abs(blank - last) > kSame * m_lines[i].size)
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
      const bool hangs = m_lines[begin].HasTab() || IsListItem(m_lines[begin]);
      if ((hangs || second < m_places[begin].begin + edge) &&
          all(begin + 1, end, [&](Stretch line) { return std::abs(line.begin - second) < edge; }) &&
          HasStretchedBlanks(begin, end))
        return Alignment::full;
    }
    if (all(begin, end, begins_left)) return Alignment::left;
    if ((end - begin > 1 ? !IsFlush(begin, end, left) : !m_is_flush) &&
        all(begin, end, [&](Stretch line) { return std::abs(line.begin - left - right + line.end) < edge; }))
      return Alignment::centre;
    // Beside a large initial, some lines begin later than the others.
    const auto flush = std::count_if(m_places.begin() + begin, m_places.begin() + end, begins_left);
    if (flush > 1 && 2 * flush >= end - begin)
      return all(begin, end - 1, ends_right) && HasStretchedBlanks(begin, end) ? Alignment::full : Alignment::left;
    return end - begin > 1 && all(begin, end, ends_right) ? Alignment::right : Alignment::left;
  }

  Story& m_story;
  std::vector<TextLine>& m_lines;
  const MarkReader& m_marks;
  std::vector<Stretch> m_places;  // of the lines, as if there were no pictures beside them
  PictureGaps m_gaps{m_story, Point{1, 0}};
  double m_usual_spacing = 0, m_line_spacing = 0;  // in sizes; the second one within paragraphs
  // The block that is divided
  bool m_is_flush = false;
  bool m_is_index = false;
  struct Edges {
    ColumnEdges ends, centres, decimals;  // the last two as if lines ended there
  };
  std::optional<Edges> m_edges;
};

}  // namespace

void FindParagraphs(Story& story, const MarkReader& marks) { ParagraphFinder(story, marks).Find(); }

double GetUsualBlank(const TextLine& line) {
  std::vector<double> blanks;
  for (const Letter& letter : line.letters)
    if (letter.CanStretch()) blanks.push_back(letter.advance);
  return Median(std::move(blanks));
}

double MeasureFirstWord(const TextLine& line) {
  double width = 0;
  // Chinese and Japanese lines may end behind each letter and each sign but an opening bracket.
  const auto may_end_line = [](char32_t unit) {
    const bool is_korean = unit >= 0xAC00 && unit < 0xD7B0;
    return unit >= 0x2E80 && !is_korean && unit != kNameless &&
           u_charType(static_cast<UChar32>(unit)) != U_START_PUNCTUATION;
  };
  const auto may_begin_line = [](char32_t unit) { return u_isalnum(static_cast<UChar32>(unit)) != 0; };
  const auto measure = [&](auto letter, auto end) {
    for (; letter != end && !letter->IsBlank(); ++letter) {
      width += letter->advance;
      if (may_end_line(letter->unit) && (letter + 1 == end || may_begin_line(letter[1].unit))) return;
    }
  };
  if (line.runs_from_right)
    measure(line.letters.rbegin(), line.letters.rend());
  else
    measure(line.letters.begin(), line.letters.end());
  return width;
}

double GetMostIndent(const TextLine& line) {
  constexpr double kMost = 2;  // sizes
  const char32_t first = line.letters.empty() ? 0 : line.letters.front().unit;
  return line.letters.size() > 1 && Uni::UpperCase(first) != first ? kMost * line.size : 0;
}

Rect ToFrame(const Rect& box, Point along) {
  Quad quad = ToQuad(box, {});
  for (Point& corner : quad) corner = {Dot(along, corner), Cross(along, corner)};
  return BoxOf(quad);
}

namespace {

// Of a line that is read in one direction, or in the other one when it is mirrored
double GetLimit(const Story& story, size_t index, std::optional<double> margin, bool is_mirrored) {
  const TextLine& line = story.lines[index];
  const Rect page = ToFrame(story.page.GetCropBox(), line.along);
  const auto read = [is_mirrored](double begin, double end) {
    return is_mirrored ? Stretch{-end, -begin} : Stretch{begin, end};
  };
  const Stretch own = read(line.begin, line.end), paper = read(page.x1, page.x2);
  double limit = paper.end - margin.value_or(std::max(own.begin - paper.begin, kLeastMargin));
  constexpr double kNear = 3;          // sizes: lines of another column needn't stand at the same height
  double opposite = paper.begin;       // where lines begin that run the other way: this one has to end there
  double furthest = own.end;           // where lines end
  double beside = paper.end;           // where what stands behind the line begins
  constexpr size_t kMostLines = 2000;  // that are read before it, and behind it: each may ask for its limit
  for (size_t i = index - std::min(index, kMostLines); i < std::min(story.lines.size(), index + kMostLines); ++i) {
    const TextLine& other = story.lines[i];
    const auto [begin, end] = read(other.begin, other.end);
    if (other.runs_from_right != line.runs_from_right) opposite = std::max(opposite, end);
    if (other.along != line.along) continue;
    furthest = std::max(furthest, end);
    if (std::abs(other.y - line.y) < kNear * line.size && begin >= own.end)
      beside = std::min(beside, begin - line.size);
  }
  // What stands on the far side of the page has no such margin, but may be as long as other text.
  if (limit < own.end) limit = std::min(furthest, paper.end - kLeastMargin);
  limit = std::min(limit, beside);
  if (opposite >= own.end) limit = std::min(limit, opposite);
  return std::max(limit, own.end);
}

}  // namespace

double GetFarLimit(const Story& story, size_t line, std::optional<double> margin) {
  return GetLimit(story, line, margin, story.lines[line].runs_from_right);
}

double GetNearLimit(const Story& story, size_t line) {
  return -GetLimit(story, line, kLeastMargin, !story.lines[line].runs_from_right);
}

double StopAtRule(const Story& story, uint32_t first, uint32_t end, double far) {
  constexpr double kThickest = 3, kApart = 0.3;  // the last one in sizes
  constexpr size_t kMostDrawings = 2000;         // each is compared for each text
  const TextLine& line = story.lines[first];
  if (line.runs_from_right || story.drawings.size() > kMostDrawings) return far;
  double text = line.end;
  for (uint32_t i = first; i < end; ++i) text = std::max(text, story.lines[i].end);
  for (const Rect& drawing : story.drawings) {
    const Rect box = ToFrame(drawing, line.along);
    if (box.x2 - box.x1 < kThickest && box.x1 > text && box.y1 <= line.y && box.y2 >= line.y + line.size / 2)
      far = std::min(far, std::max(text, box.x1 - kApart * line.size));
  }
  return far;
}

}  // namespace qox::PDF::Editor
