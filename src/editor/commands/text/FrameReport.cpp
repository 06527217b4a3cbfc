/*
 * Tells the caller what an edit has done to a frame: its new outline, the area to redraw, the
 * characters of the changed lines and whether text is left over. The constructor keeps the outline
 * and, for each line, a hash and a box, and Write lists them again and compares. A report must
 * therefore be made before the first change and written after the lines are set. Lines are
 * measured along their own direction, turned onto the page by ToPage, and then taken through the
 * move of the frame and the view.
 */
#include "editor/commands/text/FrameReport.h"

#include <algorithm>
#include <cmath>

#include "editor/commands/Answers.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/ObjectReport.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/story/TextItems.h"
#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kBelow = 0.2;  // of the size: what lies under letters is drawn anew with them

// FNV-1a over the bytes of the values. It compares bits, not numbers, so 0.0 and -0.0 differ, and
// types with padding don't belong here.
class Hash {
public:
  template <class Value>
  void Add(const Value& value) {
    constexpr uint64_t kPrime = 1099511628211;  // FNV
    unsigned char bytes[sizeof value];
    std::memcpy(bytes, &value, sizeof value);
    for (const unsigned char byte : bytes) m_value = (m_value ^ byte) * kPrime;
  }
  uint64_t Get() const noexcept { return m_value; }

private:
  uint64_t m_value = 14695981039346656037u;
};

// Covers where the line and its letters stand and what they look like. Whatever should make a line
// count as changed has to be added here, or Write passes it over.
uint64_t HashLine(const TextLine& line) {
  Hash hash;
  for (const double value : {line.y, line.scale, line.end}) hash.Add(value);
  for (const Letter& letter : line.letters) {
    hash.Add(letter.x);
    for (const uint32_t value : {static_cast<uint32_t>(letter.unit), letter.added, letter.dress, letter.covers})
      hash.Add(value);
  }
  return hash.Get();
}

// The box reaches from the baseline up by the size. With a size of 10, a scale of 1 and 0.2 below,
// it goes from y - 2 to y + 10.
Quad ToPage(const TextLine& line, double begin, double end, double size, double rise, double below = 0) {
  const double y = line.y + rise * line.scale, height = size * line.scale;
  Quad quad = ToQuad({begin, y - below * height, end, y + height}, {});
  // Turns the corner into the direction of the line. For a line that runs straight up, with along
  // at (0, 1), the corner (3, 2) becomes (-2, 3).
  for (Point& corner : quad) corner = line.along * corner.x + Point{-line.along.y, line.along.x} * corner.y;
  return quad;
}

std::string GetUnits(const Story& story, const TextPlace& place) {
  constexpr size_t kMost = 5;  // that callers expect
  // One character gives its number and a blank, as "65 ", also where the place has no letter.
  // Several in one place give a list, as "[102, 105] ".
  if (place.end - place.begin < 2) return std::to_string(static_cast<uint32_t>(place.unit)) + ' ';
  std::string text = "[";
  const size_t end = std::min(place.end, place.begin + kMost);
  for (size_t i = place.begin; i < end; ++i)
    (text += i > place.begin ? ", " : "") +=
        std::to_string(static_cast<uint32_t>(story.lines[place.line].letters[i].unit));
  return text + "] ";
}

void AddQuad(pugi::xml_node parent, Quad quad, const Matrix2D& to_view) {
  constexpr const char* kCorners[] = {"BL", "BR", "TR", "TL"};
  pugi::xml_node node = parent.append_child("Quad");
  // Counts down, so the corners come out from the top left to the bottom left. The quad is a copy,
  // and the caller's stays as it is.
  for (size_t i = quad.size(); i-- > 0;) {
    to_view.Mult(&quad[i].x, &quad[i].y);
    pugi::xml_node point = node.append_child("Point");
    SetAttribute(point, "Name", kCorners[i]);
    SetAttribute(point, "X", NumberText(quad[i].x));
    SetAttribute(point, "Y", NumberText(quad[i].y));
  }
}

bool IsSame(const Quad& a, const Quad& b) {
  // Corners that differ by less than this are the same, so rounding in the calculation doesn't
  // report a new outline.
  constexpr double kSame = 0.0005;
  return std::ranges::equal(a, b, [](Point p, Point q) { return Length(p - q) < kSame; });
}

}  // namespace

// What stands between two lines, and the end of a paragraph, comes behind the line.
Quad GetPlaceQuad(const Story& story, const TextPlace& place) {
  const TextLine& line = story.lines[place.line];
  if (place.begin == place.end) {
    constexpr double kBlank = 0.25;  // of the size
    // At a size of 12 and a scale of 1 a blank is 3 wide, while the end of a paragraph has no
    // width.
    const double width = place.unit == U'\n' ? 0 : kBlank * line.size * line.scale;
    const double end = line.letters.empty() ? line.begin : line.end;
    // Behind a line that runs from the right is to the left of its beginning.
    return line.runs_from_right ? ToPage(line, line.begin - width, line.begin, line.size, 0)
                                : ToPage(line, end, end + width, line.size, 0);
  }
  // A character reaches to the next letter or to the end of the line, so its box includes the
  // spacing and, for several letters in one place, all of them.
  const double end = place.end < line.letters.size() ? line.letters[place.end].x : line.end;
  const Letter& letter = line.letters[place.begin];
  const Dress& dress = story.GetDress(letter);
  return ToPage(line, letter.x, end, line.size * dress.size, dress.rise);
}

// The first item that is still there speaks for the whole frame. Without one, the matrix keeps its
// default.
Matrix2D GetFrameMove(const Story& story, const Frame& frame, const PageItems& items) {
  const TextItems texts(story, &items);
  for (uint32_t i = story.paragraphs[frame.begin].begin; i < story.paragraphs[frame.end - 1].end; ++i)
    for (const Letter& letter : story.lines[i].letters)
      if (const PageItem* const item = texts.Find(letter); item && !item->is_removed) return GetWholeMove(*item);
  return {};
}

// Both lists and outline are worked out from the story and the frame number, which have to be set
// before them. Reading run.items means that the run must know its page by now.
FrameReport::FrameReport(const CommandRun& run, const Story& story, size_t frame)
    : m_story(story), m_frame(frame), m_quad(GetQuad(run)), m_lines(ListLines()) {}

std::vector<FrameReport::Line> FrameReport::ListLines() const {
  const Frame& frame = m_story.frames[m_frame];
  std::vector<Line> lines;
  for (uint32_t i = m_story.paragraphs[frame.begin].begin; i < m_story.paragraphs[frame.end - 1].end; ++i) {
    const TextLine& line = m_story.lines[i];
    // The box reaches a little below the baseline, for the parts of letters that hang down.
    lines.push_back({HashLine(line), BoxOf(ToPage(line, line.begin, line.end, line.size, 0, kBelow))});
  }
  return lines;
}

Quad FrameReport::GetQuad(const CommandRun& run) const {
  Quad quad = GetFrameQuad(m_story, m_story.frames[m_frame]);
  const Matrix2D move = GetFrameMove(m_story, m_story.frames[m_frame], *run.items);
  for (Point& corner : quad) move.Mult(&corner.x, &corner.y);
  return quad;
}

void FrameReport::Write(CommandRun& run, bool is_whole) const {
  // The outline from GetQuad includes the move already and needs just the view. The boxes of the
  // lines don't, so they take both.
  const Matrix2D view = GetView(run, run.page),
                 to_view = view * GetFrameMove(m_story, m_story.frames[m_frame], *run.items);
  if (const Quad quad = GetQuad(run); is_whole || !IsSame(quad, m_quad)) AddQuad(run.answer, quad, view);
  const std::vector<Line> lines = ListLines();
  std::vector<bool> are_changed(lines.size(), is_whole);
  std::optional<Rect> redraw;
  // Goes on to the longer of the two lists. With five lines before and four now, the last round
  // has only an old box, which still has to be redrawn. Lines are compared by number, so a line
  // put in at the top can change all those below it.
  for (size_t i = 0; i < std::max(lines.size(), m_lines.size()); ++i) {
    const bool is_same = i < lines.size() && i < m_lines.size() && lines[i].look == m_lines[i].look;
    if (is_same && !is_whole) continue;
    // The old and the new box both count, so that a line that moved is cleared where it stood and
    // drawn where it stands.
    if (i < lines.size()) Extend(redraw, lines[i].box), are_changed[i] = true;
    if (i < m_lines.size()) Extend(redraw, m_lines[i].box);
  }
  if (redraw) AddEdges(run.answer.append_child("Redraw"), Map(to_view, *redraw));
  if (std::ranges::count(are_changed, true) > 0) AddLines(run, to_view, are_changed);
  AddChild(run.answer, "Overset", GetOversetText(m_story, m_story.frames[m_frame]));
}

void FrameReport::AddLines(CommandRun& run, const Matrix2D& to_view, const std::vector<bool>& are_changed) const {
  const Frame& frame = m_story.frames[m_frame];
  const uint32_t first = m_story.paragraphs[frame.begin].begin;
  const FrameText text(m_story, frame);
  pugi::xml_node box = run.answer.append_child("TextBox"), line;
  // The number of all lines in the frame, not just of those that follow, so the caller can tell
  // when lines have gone.
  SetAttribute(box, "Lines", std::to_string(are_changed.size()));
  uint32_t number = UINT32_MAX;
  std::array<std::string, 8> before;  // the coordinates of the last character of the line
  for (const TextPlace& place : text.GetPlaces()) {
    // Places count lines within the story, the answer counts them from the first line of the
    // frame.
    if (!are_changed[place.line - first]) continue;
    if (number != place.line) {
      number = place.line;
      line = box.append_child("Line");
      SetAttribute(line, "Num", std::to_string(place.line - first));
      // A line can be read without the one before it, since its first character has nothing to
      // repeat.
      before = {};
    }
    std::string units = GetUnits(m_story, place);
    Quad quad = GetPlaceQuad(m_story, place);
    for (size_t i = 0; i < quad.size(); ++i) {
      to_view.Mult(&quad[i].x, &quad[i].y);
      // A coordinate that equals the one of the same corner before it is written as "*". If a
      // corner goes from 10 and 700 to 16 and 700, the second character has "16 *". The texts are
      // compared, so differences that are lost in writing don't count.
      for (const auto& [value, slot] : {std::pair(quad[i].x, 2 * i), std::pair(quad[i].y, 2 * i + 1)}) {
        std::string number_text = NumberText(value);
        units += (number_text == before[slot] ? "*" : number_text) + ' ';
        before[slot] = std::move(number_text);
      }
    }
    // Each part ends with a blank, and the last one isn't wanted.
    units.pop_back();
    AddXML(line, "UC", units);
  }
}

}  // namespace qox::PDF::Editor
