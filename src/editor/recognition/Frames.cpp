/*
 * Groups the paragraphs of a story into frames. Marks from earlier edits decide first; paragraphs
 * without them are joined to text above by position, size, neighbours and drawings between. If
 * groups turn out to be interleaved, paragraphs and lines are reordered, since a frame is a run of
 * paragraphs. Frames are made from the groups after that, and last come empty ones to which the
 * marks lead.
 */
#include "editor/recognition/Frames.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <optional>
#include <unordered_map>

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
    // Other directions are left out, so HasNeighbour and IsRow see upright lines alone. The boxes
    // have no extent: what counts is the baseline.
    for (uint32_t i = 0; i < m_lines.size(); ++i)
      if (m_lines[i].along == Point{1, 0}) m_baselines.Add({0, m_lines[i].y, 0, m_lines[i].y}, i);
  }

  void Find() {
    for (uint32_t i = 0; i < m_story.paragraphs.size(); ++i) {
      const uint32_t id = GetId(m_story.paragraphs[i]);
      Group* const group = id != 0 ? FindMarked(id) : FindAbove(i);
      if (group)
        group->paragraphs.push_back(i);
      else
        m_groups.push_back({id, {i}});
    }
    // Numbers in a group rise, so a gap shows in their span: 2, 3, 5 gives 5 - 2 = 3, not below
    // the count of 3, while 2, 3, 4 gives 2. Without gaps, the groups are in the order of the
    // story already.
    if (std::ranges::any_of(m_groups, [](const Group& group) {
          return group.paragraphs.back() - group.paragraphs.front() >= group.paragraphs.size();
        }))
      BringTogether();
    // Counts alone are used from here on, as the numbers in the groups may be from before the
    // reordering.
    uint32_t begin = 0;
    for (const Group& group : m_groups) {
      const auto count = static_cast<uint32_t>(group.paragraphs.size());
      AddFrame(begin, begin + count, group.id);
      begin += count;
    }
    // The count of frames grows in this loop, so frames that were just added are visited too and a
    // chain of empty ones is followed to its end.
    for (size_t i = 0; i < m_story.frames.size(); ++i) AddEmptyNext(i);
  }

private:
  struct Group {
    uint32_t id;  // of its frame; 0: it has none yet
    std::vector<uint32_t> paragraphs;
  };

  // Null when the next group will be that of the frame
  Group* FindMarked(uint32_t id) {
    // For a new identity, the index is that of the group which Find appends right afterwards.
    // Nothing may be appended in between.
    const auto [known, is_new] = m_marked.try_emplace(id, m_groups.size());
    return is_new ? nullptr : &m_groups[known->second];
  }

  // Columns may be read by turns, from one headline to the next. The nearest text above goes on.
  Group* FindAbove(uint32_t number) {
    // Looks at the latest groups first. Those with marks are passed over, as their paragraphs are
    // known.
    constexpr size_t kMostColumns = 6;
    Group* nearest = nullptr;
    double lowest = std::numeric_limits<double>::infinity();
    for (size_t i = 0; i < std::min(kMostColumns, m_groups.size()); ++i) {
      Group& group = m_groups[m_groups.size() - 1 - i];
      const Paragraph& above = m_story.paragraphs[group.paragraphs.back()];
      const double y = m_lines[above.end - 1].y;
      if (group.id != 0 || y >= lowest || !Joins(above, m_story.paragraphs[number])) continue;
      // The group that ends with the paragraph just before is taken at once, unless one that
      // reaches lower was found earlier.
      if (group.paragraphs.back() + 1 == number) return &group;
      nearest = &group;
      lowest = y;
    }
    return nearest;
  }

  // The paragraphs of a frame follow each other, and so do their lines.
  void BringTogether() {
    // Groups of paragraphs 0, 2 and 1 give the order 0, 2, 1, and the lines move along. Afterwards
    // m_baselines still has the old numbers of lines, so Joins and its helpers must not be called
    // any more.
    std::vector<Paragraph> paragraphs;
    std::vector<TextLine> lines;
    for (const Group& group : m_groups)
      for (const uint32_t number : group.paragraphs) {
        Paragraph& paragraph = paragraphs.emplace_back(std::move(m_story.paragraphs[number]));
        const auto begin = static_cast<uint32_t>(lines.size());
        std::move(m_lines.begin() + paragraph.begin, m_lines.begin() + paragraph.end, std::back_inserter(lines));
        // The new begin was taken before the lines were appended; the old one was needed until
        // they had moved.
        paragraph.begin = begin;
        paragraph.end = static_cast<uint32_t>(lines.size());
      }
    m_story.paragraphs = std::move(paragraphs);
    m_lines = std::move(lines);
  }

  void AddFrame(uint32_t begin, uint32_t end, uint32_t id) {
    const uint32_t first = m_story.paragraphs[begin].begin, last = m_story.paragraphs[end - 1].end;
    Frame& frame =
        m_story.frames.emplace_back(Frame{.begin = begin, .end = end, .id = id, .scale = m_lines[first].scale});
    // Goes across the borders of paragraphs. Baselines at 700 and 686 with a scale of 1 give a
    // drop of 14. The first line of the frame keeps what it has.
    for (uint32_t i = first + 1; i < last; ++i) m_lines[i].drop = (m_lines[i - 1].y - m_lines[i].y) / m_lines[i].scale;
    if (id == 0) return;
    // Never null here: the identity came from the mark of this very line.
    frame.mark = m_marks.Find(m_lines[first])->frame_mark;
    ReadFrameSettings(m_story, frame);
  }

  // The frame that text goes on in may have none. It has a line nevertheless, which tells where it begins. Each is
  // added once: damaged marks may lead back to themselves.
  void AddEmptyNext(size_t number) {
    // Valid until a frame is appended, which is why that is the last step. Paragraph and line are
    // copies, made to be changed into those of the empty frame.
    const Frame& frame = m_story.frames[number];
    const SDF::Obj* const next = frame.mark ? FindEmptyNext(**frame.mark) : nullptr;
    const uint32_t id = next ? ReadFrameId(*next) : 0;
    Paragraph paragraph = m_story.paragraphs[frame.end - 1];
    TextLine line = m_lines[paragraph.end - 1];
    const std::optional<Rect> box = id == 0 ? std::nullopt : ReadFrameBox(*next, line.along);
    // Fails also for a frame that has text, as its identity was entered when its group began. The
    // index stored here isn't read again.
    if (!box || !m_marked.try_emplace(id, m_groups.size()).second) return;
    // The empty paragraph takes the look of the first visible letter in the last line before it.
    // This has to happen before the letters are cleared.
    if (const auto look = std::ranges::find(line.letters, false, &Letter::IsBlank); look != line.letters.end())
      paragraph.look = *look;
    line.letters.clear();
    line.hyphen.reset();
    // The baseline lies one scaled size below the top: 690 for a top of 700 and a size of 10.
    line.y = box->y2 - line.size * line.scale;
    line.begin = box->x1;
    line.end = box->x2;
    // Appending at the end leaves the indexes of all earlier lines and paragraphs valid.
    paragraph.begin = static_cast<uint32_t>(m_lines.size());
    paragraph.end = paragraph.begin + 1;
    paragraph.column = line.GetStretch();
    paragraph.name.clear();
    const auto begin = static_cast<uint32_t>(m_story.paragraphs.size());
    Frame empty{.begin = begin, .end = begin + 1, .id = id, .scale = frame.scale};
    // With its own mark, the empty frame can lead on to the next one when Find reaches it.
    empty.mark = std::make_shared<const SDF::ObjHolder>(next->Clone());
    m_lines.push_back(std::move(line));
    m_story.paragraphs.push_back(std::move(paragraph));
    ReadFrameSettings(m_story, empty);
    m_story.frames.push_back(std::move(empty));
  }

  uint32_t GetId(const Paragraph& paragraph) const {
    const MarkReader::Mark* const mark = m_marks.Find(m_lines[paragraph.begin]);
    return mark ? mark->frame : 0;
  }

  // In the directions of the lines: from the last baseline to one size above the first, and as
  // wide as the widest reach of all lines.
  Rect GetBox(const Paragraph& paragraph) const {
    const TextLine &first = m_lines[paragraph.begin], &last = m_lines[paragraph.end - 1];
    Rect box{first.begin, last.y, first.end, first.y + first.size};
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      box.x1 = std::min(box.x1, m_lines[i].begin);
      box.x2 = std::max(box.x2, m_lines[i].end);
    }
    return box;
  }

  // The cheap tests come first. IsDivided is last because it looks through the drawings of the
  // page.
  bool Joins(const Paragraph& above, const Paragraph& paragraph) {
    if (!m_story.rules.has_frames) return false;
    const TextLine &last = m_lines[above.end - 1], &first = m_lines[paragraph.begin];
    constexpr double kMostTimesLarger = 3.5;
    // Written as not greater than zero, so that a size which is no number is refused too.
    if (first.along != last.along || first.runs_from_right != last.runs_from_right || HasColumns(first) ||
        HasColumns(last) || !(first.size > 0) || !(last.size > 0) || first.size > kMostTimesLarger * last.size ||
        last.size > kMostTimesLarger * first.size)
      return false;
    const Rect a = GetBox(above), b = GetBox(paragraph);
    // The second paragraph has to end lower and share some width with the first, though it may end
    // to the left of it by up to the largest indent.
    if (b.y1 >= a.y1 || b.x1 > a.x2 || a.x1 > b.x2 + GetMostIndent(first) || !IsNear(a, b, last.size, first.size))
      return false;
    constexpr double kMuchWider = 1.4;
    // A wide text without neighbours next to a narrow one that has them is a headline above
    // columns, or text below them. With widths of 300 and 140, 300 is more than 1.4 * 140 = 196.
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
    // With a size of 10, closeness reaches 0 at a gap of 84. For equal sizes, a gap of 12 gives
    // 0.86 and passes, while 42 gives 0.5 and doesn't. Sizes that differ by 3.5 or more halve the
    // score at least, so they fail at any gap.
    const double gap = std::max(0., a.y1 - b.y2), closeness = 1 - gap / (kFarthest * kLine * size_a);
    const double score = closeness / (1 + std::abs(size_a - size_b) / kSameSize);
    const double left = std::abs(a.x1 - b.x1), right = std::abs(a.x2 - b.x2);
    // The sums are twice the centres, hence the factor of 2. Centred text is spared the test of
    // its edges, unless the upper one is larger.
    if (size_a <= size_b && std::abs(a.x1 + a.x2 - b.x1 - b.x2) < 2 * kSameCentre) return score > kLeast;
    if (left > kSameEdge && right > kSameEdge) return false;
    // An offset at the left lowers the score: 40 at a width of 200 leaves 0.8 of it. The least
    // width of 1 prevents a division by zero.
    return score * (1 - left / std::max(a.x2 - a.x1, 1.)) > kLeast;
  }

  // Whether other text stands beside one of its lines
  bool HasNeighbour(const Paragraph& paragraph) const {
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      const TextLine& line = m_lines[i];
      bool has_any = false;
      m_baselines.Visit(line.y, line.y + line.size, [&](uint32_t number) {
        // What is visited is checked again exactly: the other baseline must lie less than half a
        // size above this one.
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
    // Made when first needed, then kept for all further pairs.
    if (!m_drawn) m_drawn.emplace(m_story);
    const Rect whole(std::min(a.x1, b.x1), b.y1, std::max(a.x2, b.x2), a.y1);
    bool is_divided = false;
    // The room is the gap with the second paragraph. The text passed along spans both paragraphs,
    // so that a background behind both doesn't divide them.
    m_drawn->Visit(along, whole, {whole.x1, b.y1, whole.x2, a.y2}, [&](const Rect& box) {
      const bool is_line = box.y2 - box.y1 < kThinLine * last.size;
      // A line counts as underlining when it is at most half a size below the last baseline and
      // sticks out by no more than that at either end.
      const bool underlines = is_line && box.y1 > last.y - last.size / 2 && box.x1 >= last.begin - last.size / 2 &&
                              box.x2 <= last.end + last.size / 2;
      const bool is_inside = is_line && box.y2 < b.y2;  // lines under the text of the second paragraph
      is_divided |= !underlines && !is_inside && !StandsBeside(box, a, b, along);
    });
    return is_divided;
  }

  // Whether the box is a picture that one of the texts runs around: it isn't between them alone.
  bool StandsBeside(const Rect& box, const Rect& a, const Rect& b, Point along) const {
    constexpr size_t kMostPictures = 100;  // each is compared
    constexpr double kOff = 3;
    const bool is_between = box.y2 < a.y1 + kOff && box.y1 > b.y2 - kOff;
    // On a page with more pictures than that, none is recognised, and the box divides the texts.
    return !is_between && m_story.pictures.size() <= kMostPictures &&
           std::ranges::any_of(m_story.pictures,
                               [&](const Rect& picture) { return ToFrame(picture, along).Equals(box); });
  }

  Story& m_story;
  std::vector<TextLine>& m_lines;
  const MarkReader& m_marks;
  // By their numbers before BringTogether
  BoxRows m_baselines;  // of upright lines
  std::optional<DrawnBoxes> m_drawn;
  std::vector<Group> m_groups;
  std::unordered_map<uint32_t, size_t> m_marked;  // groups, by the identities of their frames
};

}  // namespace

void FindFrames(Story& story, const MarkReader& marks) { FrameFinder(story, marks).Find(); }

}  // namespace qox::PDF::Editor
