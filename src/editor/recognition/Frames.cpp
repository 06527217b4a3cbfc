#include "editor/recognition/Frames.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "editor/recognition/ColumnEdges.h"
#include "editor/recognition/DrawnBoxes.h"
#include "editor/recognition/ListMarks.h"
#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kThinLine = 0.15;  // of the size of the text that it underlines

class FrameFinder {
public:
  FrameFinder(Story& story, const MarkReader& marks) : m_story(story), m_lines(story.lines), m_marks(marks) {
    for (uint32_t i = 0; i < m_lines.size(); ++i)
      if (m_lines[i].along == Point{1, 0}) m_baselines.Add({0, m_lines[i].y, 0, m_lines[i].y}, i);
  }

  void Find() {
    for (uint32_t i = 0; i < m_story.paragraphs.size(); ++i) {
      const Paragraph& paragraph = m_story.paragraphs[i];
      const uint32_t id = GetId(paragraph), last_id = i > 0 ? GetId(m_story.paragraphs[i - 1]) : 0;
      const bool joins = i > 0 && id == last_id && (id != 0 || Joins(m_story.paragraphs[i - 1], paragraph));
      if (!joins) {
        const bool is_known =
            id != 0 && std::ranges::any_of(m_story.frames, [id](const Frame& frame) { return frame.id == id; });
        m_story.frames.push_back(
            {.begin = i, .end = i, .id = is_known ? 0 : id, .scale = m_lines[paragraph.begin].scale});
        if (id != 0 && !is_known) m_story.frames.back().mark = m_marks.Find(m_lines[paragraph.begin])->frame_mark;
      }
      m_story.frames.back().end = i + 1;
      for (uint32_t line = paragraph.begin; line < paragraph.end; ++line)
        if (joins || line > paragraph.begin)
          m_lines[line].drop = (m_lines[line - 1].y - m_lines[line].y) / m_lines[line].scale;
    }
    for (Frame& frame : m_story.frames)
      if (frame.mark) ReadFrameSettings(m_story, frame);
  }

private:
  uint32_t GetId(const Paragraph& paragraph) const {
    const MarkReader::Mark* const mark = m_marks.Find(m_lines[paragraph.begin]);
    return mark ? mark->frame : 0;
  }

  Rect GetBox(const Paragraph& paragraph) const {
    const TextLine &first = m_lines[paragraph.begin], &last = m_lines[paragraph.end - 1];
    Rect box{first.begin, last.y, first.end, first.y + first.size};
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      box.x1 = std::min(box.x1, m_lines[i].begin);
      box.x2 = std::max(box.x2, m_lines[i].end);
    }
    return box;
  }

  bool Joins(const Paragraph& above, const Paragraph& paragraph) {
    if (!m_story.rules.has_frames) return false;
    const TextLine &last = m_lines[above.end - 1], &first = m_lines[paragraph.begin];
    constexpr double kMostTimesLarger = 3.5;
    if (first.along != last.along || first.runs_from_right != last.runs_from_right || HasColumns(first) ||
        HasColumns(last) || !(first.size > 0) || !(last.size > 0) || first.size > kMostTimesLarger * last.size ||
        last.size > kMostTimesLarger * first.size)
      return false;
    const Rect a = GetBox(above), b = GetBox(paragraph);
    if (b.y1 >= a.y1 || b.x1 > a.x2 || a.x1 > b.x2 || !IsNear(a, b, last.size, first.size)) return false;
    constexpr double kMuchWider = 1.4;
    const bool is_other_column =
        (a.x2 - a.x1 > kMuchWider * (b.x2 - b.x1) && HasNeighbour(paragraph) && !HasNeighbour(above)) ||
        (b.x2 - b.x1 > kMuchWider * (a.x2 - a.x1) && HasNeighbour(above) && !HasNeighbour(paragraph));
    const bool is_page_number = paragraph.end - paragraph.begin == 1 && IsNumber(first.letters);
    return !is_other_column && !is_page_number && !IsRow(paragraph) && !IsRow(above) &&
           !IsDivided(a, b, last, first.along);
  }

  // How likely both are read together: by the gap between them, their sizes, and their edges.
  static bool IsNear(const Rect& a, const Rect& b, double size_a, double size_b) {
    constexpr double kFarthest = 7, kLine = 1.2, kSameSize = 3.5, kLeast = 0.5, kSameCentre = 8, kSameEdge = 72;
    const double gap = std::max(0., a.y1 - b.y2), closeness = 1 - gap / (kFarthest * kLine * size_a);
    const double score = closeness / (1 + std::abs(size_a - size_b) / kSameSize);
    const double left = std::abs(a.x1 - b.x1), right = std::abs(a.x2 - b.x2);
    if (size_a <= size_b && std::abs(a.x1 + a.x2 - b.x1 - b.x2) < 2 * kSameCentre) return score > kLeast;
    if (left > kSameEdge && right > kSameEdge) return false;
    return score * (1 - left / std::max(a.x2 - a.x1, 1.)) > kLeast;
  }

  // Whether other text stands beside one of its lines
  bool HasNeighbour(const Paragraph& paragraph) const {
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      const TextLine& line = m_lines[i];
      bool has_any = false;
      m_baselines.Visit(line.y, line.y + line.size, [&](uint32_t number) {
        has_any |= (number < paragraph.begin || number >= paragraph.end) && m_lines[number].y >= line.y - 1 &&
                   m_lines[number].y < line.y + line.size / 2;
      });
      if (has_any) return true;
    }
    return false;
  }

  // A single line with others beside it may well be the cell of a table, which has to stay in its row. Lines of a
  // longer text beside it are another column.
  bool IsRow(const Paragraph& paragraph) const {
    const TextLine& line = m_lines[paragraph.begin];
    if (paragraph.end - paragraph.begin > 1) return false;
    constexpr double kSameRow = 0.1;
    const double off = kSameRow * line.size;
    bool has_other = false;
    m_baselines.Visit(line.y - off, line.y + off, [&](uint32_t number) {
      if (number == paragraph.begin || std::abs(m_lines[number].y - line.y) >= off) return;
      constexpr uint32_t kLongText = 2;  // lines
      const auto next = std::ranges::upper_bound(m_story.paragraphs, number, {}, &Paragraph::begin);
      has_other |= next[-1].end - next[-1].begin < kLongText;
    });
    return has_other;
  }

  bool IsDivided(const Rect& a, const Rect& b, const TextLine& last, Point along) {
    if (m_story.drawings.empty()) return false;
    if (!m_drawn || m_drawn->GetDirection() != along) m_drawn.emplace(m_story, along);
    const Rect whole(std::min(a.x1, b.x1), b.y1, std::max(a.x2, b.x2), a.y1);
    bool is_divided = false;
    m_drawn->Visit(whole, {whole.x1, b.y1, whole.x2, a.y2}, [&](const Rect& box) {
      const bool is_line = box.y2 - box.y1 < kThinLine * last.size;
      const bool underlines = is_line && box.y1 > last.y - last.size / 2 && box.x1 >= last.begin - last.size / 2 &&
                              box.x2 <= last.end + last.size / 2;
      const bool is_inside = is_line && box.y2 < b.y2;  // lines under the text of the second paragraph
      is_divided |= !underlines && !is_inside;
    });
    return is_divided;
  }

  Story& m_story;
  std::vector<TextLine>& m_lines;
  const MarkReader& m_marks;
  BoxRows m_baselines;  // of upright lines
  std::optional<DrawnBoxes> m_drawn;
};

}  // namespace

void FindFrames(Story& story, const MarkReader& marks) { FrameFinder(story, marks).Find(); }

}  // namespace qox::PDF::Editor
