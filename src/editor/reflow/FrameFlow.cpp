#include "editor/reflow/FrameFlow.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "editor/recognition/DrawnBoxes.h"
#include "editor/recognition/Paragraphs.h"
#include "editor/reflow/LineSetting.h"
#include "editor/reflow/WordOrder.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kUsualHyphen = 0.33;  // of the size
constexpr double kStep = 0.95;         // from one size to the next

}  // namespace

void FrameFlow::Add(size_t number, uint32_t line) {
  Paragraph& paragraph = m_story.paragraphs[number];
  m_flows.erase(number);
  m_flows.emplace(number, Flow{&paragraph, line, CutIntoPieces(m_story, paragraph, line, m_divider)});
}

bool FrameFlow::Run(const Fitting& fitting, std::map<size_t, std::vector<TextLine>>& lines) {
  const double old_height = GetHeight(), height = old_height + GetFreeHeight();
  constexpr double kRounding = 0.01;
  m_frame.scale = m_frame.leading = 1;
  bool has_room = TryAll(1, 0, false) && GetHeight() <= height + kRounding;
  if (!has_room) has_room = Shrink(fitting, height + kRounding);
  if (has_room) Stretch(fitting, old_height + kRounding);
  m_frame.is_overset = !has_room;
  const double rest = std::max(old_height - GetHeight(), 0.);
  for (auto& [number, flow] : m_flows) lines[number] = MakeLines(flow);
  PlaceLines(fitting.place == 'M' ? rest / 2 : fitting.place == 'B' ? rest : 0, lines);
  return has_room;
}

void FrameFlow::AddAll() {
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i)
    if (const auto flow = m_flows.find(i); flow == m_flows.end() || flow->second.first > m_story.paragraphs[i].begin)
      Add(i, m_story.paragraphs[i].begin);
}

// Letters move closer to each other, then lines, then all becomes smaller.
bool FrameFlow::Shrink(const Fitting& fitting, double height) {
  for (const double tracking : {fitting.closest / 2, fitting.closest})
    if (tracking < 0 && TryAll(1, tracking, true) && GetHeight() <= height) return true;
  const double full = GetHeight();
  if (fitting.least_leading < 1 && full > 0) {
    m_frame.leading = std::max(fitting.least_leading, std::min(height / full, 1.));
    if (TryAll(1, 0, true) && GetHeight() <= height) return true;
  }
  if (fitting.smallest >= 1) return false;
  AddAll();
  while (m_frame.scale > fitting.smallest) {
    m_frame.scale = std::max(m_frame.scale * kStep, fitting.smallest);
    if (TryAll(m_frame.scale, 0, false) && GetHeight() <= height) return true;
  }
  return false;
}

// Text that leaves room in its frame becomes larger, or its lines move apart.
void FrameFlow::Stretch(const Fitting& fitting, double height) {
  if (m_frame.scale != 1 || m_frame.leading != 1 || GetHeight() >= height) return;
  if (fitting.largest > 1) {
    AddAll();
    double scale = 1;
    while (scale / kStep <= fitting.largest) {
      m_frame.scale = scale / kStep;
      if (!TryAll(m_frame.scale, 0, false) || GetHeight() > height) break;
      scale = m_frame.scale;
    }
    m_frame.scale = scale;
    TryAll(scale, 0, false);
  }
  if (fitting.most_leading > 1 && GetHeight() > 0)
    m_frame.leading = std::clamp(height / GetHeight(), 1., fitting.most_leading);
}

// False: a word is longer than its line, and the frame has nothing else that would shrink with it.
bool FrameFlow::TryAll(double scale, double tracking, bool only_longer) {
  bool fits = true;
  for (auto& [number, flow] : m_flows) {
    if (!only_longer || flow.lines.size() > flow.CountOldLines()) Choose(flow, scale, tracking);
    if (m_frame.end - m_frame.begin > 1) continue;
    for (size_t i = 0; i < flow.lines.size(); ++i)
      fits &= flow.lines[i].end - flow.lines[i].begin > 1 || flow.lines[i].old_line != ChosenLine::kNew ||
              flow.text.pieces[flow.lines[i].begin].width * scale <= flow.room.get_width(i) + 1;
  }
  return fits;
}

void FrameFlow::Choose(Flow& flow, double scale, double tracking) {
  const Paragraph& paragraph = *flow.paragraph;
  const double size = m_story.lines[paragraph.begin].size;
  const uint32_t first = flow.first;
  flow.room.get_width = [this, &paragraph, first](size_t line) {
    const auto number = first + static_cast<uint32_t>(line);
    return GetFar(paragraph, number) - GetNear(paragraph, number);
  };
  flow.room.blank = paragraph.blank;
  flow.room.scale = scale;
  flow.room.tracking = tracking * size;
  flow.room.hyphen = kUsualHyphen * size;
  flow.room.is_justified = paragraph.alignment == Alignment::full;
  std::vector<bool> are_unchanged;
  for (uint32_t i = first; i < paragraph.end; ++i) {
    const TextLine& line = m_story.lines[i];
    are_unchanged.push_back(scale == 1 && tracking == 0 && !line.is_changed && line.scale == 1 && line.tracking == 0);
  }
  flow.lines = ChooseLines(flow.text, flow.room, are_unchanged);
}

double FrameFlow::GetDrop(const Paragraph& paragraph, size_t line) const {
  return line < paragraph.end - paragraph.begin && (line == 0 || m_story.lines[paragraph.begin + line].drop > 0)
             ? m_story.lines[paragraph.begin + line].drop
             : paragraph.spacing;
}

// From the first baseline to the last one
double FrameFlow::GetHeight() const {
  double height = 0;
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i) {
    const Paragraph& paragraph = m_story.paragraphs[i];
    const auto flow = m_flows.find(i);
    size_t count = paragraph.end - paragraph.begin;
    if (flow != m_flows.end() && !flow->second.lines.empty())
      count = flow->second.first - paragraph.begin + flow->second.lines.size();
    for (size_t line = i == m_frame.begin ? 1 : 0; line < count; ++line) height += GetDrop(paragraph, line);
  }
  return height * m_frame.scale * m_frame.leading;
}

// How far the last line could go down. Other text stays a little apart.
double FrameFlow::GetFreeHeight() const {
  const Paragraph &paragraph = m_story.paragraphs[m_frame.end - 1], &first = m_story.paragraphs[m_frame.begin];
  const TextLine& last = m_story.lines[paragraph.end - 1];
  constexpr double kApart = 1.5;       // lines
  constexpr size_t kMostLines = 5000;  // each frame looks at all of them
  if (!(paragraph.spacing > 0) || m_story.lines.size() > kMostLines) return 0;
  Rect frame{last.begin, last.y, last.end, last.y};
  for (uint32_t i = first.begin; i < paragraph.end; ++i) {
    frame.x1 = std::min(frame.x1, m_story.lines[i].begin);
    frame.x2 = std::max(frame.x2, m_story.lines[i].end);
    frame.y2 = std::max(frame.y2, m_story.lines[i].y + last.size);
  }
  double bottom = ToFrame(m_story.page.GetCropBox(), last.along).y1 + 2 * kLeastMargin;
  for (const TextLine& line : m_story.lines)
    if (line.along == last.along && line.y < last.y - paragraph.spacing / 2 && !line.letters.empty() &&
        line.begin < frame.x2 && line.end > frame.x1)
      bottom = std::max(bottom, line.y + kApart * paragraph.spacing);
  if (last.y - bottom < paragraph.spacing / 2) return 0;
  // What lies under the text itself is in nobody's way, and neither is what begins above its last line.
  constexpr double kUnderline = 0.25;  // of the size
  DrawnBoxes(m_story, last.along).Visit({frame.x1, bottom, frame.x2, last.y}, frame, [&](const Rect& box) {
    if (box.y2 < last.y - kUnderline * last.size) bottom = std::max(bottom, box.y2);
  });
  return std::max(last.y - bottom, 0.);
}

// A paragraph of one line doesn't tell where others begin: one beside it may, which begins alike.
double FrameFlow::GetNear(const Paragraph& paragraph, uint32_t line) const {
  if (paragraph.alignment == Alignment::centre || paragraph.alignment == Alignment::right)
    return paragraph.column.begin;
  const double begin = m_story.lines[std::min(line, paragraph.end - 1)].GetStretch().begin;
  if (line < paragraph.end || paragraph.end - paragraph.begin > 1) return begin;
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i) {
    const Paragraph& other = m_story.paragraphs[i];
    constexpr double kSame = 0.3;
    if (other.end - other.begin > 1 &&
        std::abs(m_story.lines[other.begin].GetStretch().begin - begin) < kSame * m_story.lines[other.begin].size)
      return m_story.lines[other.begin + 1].GetStretch().begin;
  }
  return begin;
}

double FrameFlow::GetFar(const Paragraph& paragraph, uint32_t line) const {
  const TextLine& own = m_story.lines[std::min(line, paragraph.end - 1)];
  if (paragraph.end - paragraph.begin > 1) {
    // Other lines may end earlier, as they run around something.
    const bool is_own = paragraph.alignment == Alignment::full && line + 1 < paragraph.end;
    return is_own ? own.GetStretch().end : paragraph.column.end;
  }
  if (paragraph.alignment == Alignment::centre) return paragraph.column.end;
  double end = 0;
  bool is_known = false;
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i)
    if (const Paragraph& other = m_story.paragraphs[i]; other.end - other.begin > 1) {
      end = is_known ? std::max(end, other.column.end) : other.column.end;
      is_known = true;
    }
  return is_known ? std::max(end, own.GetStretch().end) : GetFarLimit(m_story, paragraph.begin);
}

std::vector<TextLine> FrameFlow::MakeLines(Flow& flow) {
  const Paragraph& paragraph = *flow.paragraph;
  const auto old = m_story.lines.begin();
  std::vector<TextLine> lines(old + paragraph.begin, old + flow.first);
  for (size_t i = 0; i < flow.lines.size(); ++i) {
    const uint32_t number = flow.first + static_cast<uint32_t>(i);
    if (flow.lines[i].old_line != ChosenLine::kNew) {
      lines.push_back(m_story.lines[flow.first + flow.lines[i].old_line]);
    } else {
      TextLine line = m_story.lines[std::min(number, paragraph.end - 1)];
      line.letters.clear();
      line.hyphen.reset();
      Fill(line, flow, i);
      lines.push_back(std::move(line));
    }
    lines.back().drop = GetDrop(paragraph, lines.size() - 1);
  }
  if (lines.empty()) {  // all its text has gone, but not the place
    lines.push_back(m_story.lines[paragraph.begin]);
    lines[0].letters.clear();
    lines[0].hyphen.reset();
  }
  if (lines.size() > 1 && paragraph.end - paragraph.begin == 1)
    flow.paragraph->column.end = GetFar(paragraph, paragraph.begin);
  return lines;
}

void FrameFlow::Fill(TextLine& line, const Flow& flow, size_t number) {
  const auto [first, end, old] = flow.lines[number];
  const std::vector<Piece>& pieces = flow.text.pieces;
  const Paragraph& paragraph = *flow.paragraph;
  std::vector<std::vector<Letter>> words;
  double gap = 0;  // behind the first word
  uint32_t codes = 0;
  for (size_t i = first; i < end; ++i) {
    const Piece& piece = pieces[i];
    if (i == first || piece.joint == Joint::blank) words.emplace_back();
    if (i > first && piece.gap > 0) gap = piece.gap;
    if (i > first && piece.joint == Joint::old_hyphen) {
      const Letter& hyphen = words.back().back();
      if (!hyphen.IsNew()) m_story.removed.push_back(hyphen.position);
      words.back().pop_back();
    }
    words.back().insert(words.back().end(), piece.letters.begin(), piece.letters.end());
    codes += piece.codes;
  }
  if (end < pieces.size() && pieces[end].joint == Joint::hyphen)
    line.hyphen = m_divider.MakeSign(U'-', m_story, line, words.back().back());
  if (line.runs_from_right) OrderWords(words, [](const std::vector<Letter>& word) { return RunsFromRight(word); });
  for (const std::vector<Letter>& word : words) {
    if (!line.letters.empty()) {
      line.letters.push_back({.advance = gap > 0 ? gap : paragraph.blank, .gap = gap > 0 ? Gap::fixed : Gap::word});
      gap = 0;
    }
    line.letters.insert(line.letters.end(), word.begin(), word.end());
  }
  line.scale = flow.room.scale;
  line.tracking = flow.room.tracking;

  const auto place = flow.first + static_cast<uint32_t>(number);
  const double near = GetNear(paragraph, place), far = GetFar(paragraph, place);
  const auto blanks = static_cast<double>(std::ranges::count_if(line.letters, &Letter::CanStretch));
  const double width = (MeasureLetters(line) + codes * line.tracking) * line.scale, rest = far - near - width;
  double begin = near, stretch = 0, taken = width;
  if (paragraph.alignment == Alignment::centre) begin += rest / 2;
  if (paragraph.alignment == Alignment::right) begin += rest;
  constexpr double kWidest = 2;  // blanks, by which the last line is stretched when the text goes on elsewhere
  const bool goes_on =
      end < pieces.size() || rest < 0 || (paragraph.goes_on && rest < kWidest * blanks * paragraph.blank);
  if (paragraph.alignment == Alignment::full && goes_on) {
    taken = far - near;
    if (blanks > 0)
      stretch = rest / blanks;
    else if (codes > 1 && std::abs(rest) < codes * line.size / 4)  // as Chinese and Japanese text is set
      line.tracking += rest / (codes - 1) / line.scale;
    else
      taken = width;
  }
  PlaceLetters(line, line.runs_from_right ? -begin - taken : begin, stretch);
}

// The first baseline goes down by so much.
void FrameFlow::PlaceLines(double down, std::map<size_t, std::vector<TextLine>>& lines) const {
  double y = m_story.lines[m_story.paragraphs[m_frame.begin].begin].y - down;
  bool is_first = true;
  const auto place = [&](TextLine& line) {
    if (!std::exchange(is_first, false)) y -= line.drop * m_frame.scale * m_frame.leading;
    constexpr double kSame = 1e-6;
    if (std::abs(line.y - y) < kSame) return;
    line.y = y;
    line.is_moved = true;
  };
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i) {
    if (const auto flowed = lines.find(i); flowed != lines.end()) {
      std::ranges::for_each(flowed->second, place);
      continue;
    }
    const Paragraph& paragraph = m_story.paragraphs[i];
    std::for_each(m_story.lines.begin() + paragraph.begin, m_story.lines.begin() + paragraph.end, place);
  }
}

}  // namespace qox::PDF::Editor
