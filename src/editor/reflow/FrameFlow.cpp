/*
 * Sets the changed paragraphs of a frame into lines again and fits them to its room. Add cuts a
 * paragraph into pieces from one line on. Run then tries measures, such as scale, blanks and
 * leading: each trial chooses lines and compares their height, first to shrink the text, or to
 * stretch it where room is left. Once the measures are settled, the choices become lines, and
 * these get their baselines. The measures of the last trial stay in force, even if it failed, so
 * each search has to end with the ones it wants.
 */
#include "editor/reflow/FrameFlow.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <set>
#include <span>

#include "editor/recognition/Paragraphs.h"
#include "editor/reflow/LineSetting.h"
#include "editor/story/WordOrder.h"
#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kUsualHyphen = 0.33;  // of the size
constexpr double kStep = 0.95;         // from one size to the next

// Letters that an edit has made larger than their line need more room above it.
double GetMoreHeight(const Story& story, const TextLine& line) {
  // A letter with a look of 10 and a dress size of 1.5 in a line of size 10 needs 5 more, at an
  // old scale of 1. Letters without a dress don't count.
  double largest = line.size;
  for (const Letter& letter : line.letters)
    if (const Look* const look = letter.dress == 0 ? nullptr : story.FindLook(letter.position))
      largest = std::max(largest, look->size * story.GetDress(letter).size / line.old_scale);
  return largest - line.size;
}

}  // namespace

void FrameFlow::Add(size_t number, uint32_t line) {
  Paragraph& paragraph = m_story.paragraphs[number];
  // An earlier flow of the paragraph is replaced, as emplace alone would keep it. The flow points
  // to the paragraph, so the paragraphs must stay where they are until Run is done.
  m_flows.erase(number);
  m_flows.emplace(number,
                  Flow{&paragraph, line, CutIntoPieces(m_story, paragraph, line, m_divider, PieceUse::setting)});
}

bool FrameFlow::Run(const Fitting& fitting, std::map<size_t, std::vector<TextLine>>& lines, double scale,
                    bool has_next) {
  constexpr double kRounding = 0.01;
  m_gaps.emplace(m_story, m_frame);
  // Taken before any lines are chosen, when CountLines still gives the old numbers. Gathered text
  // is measured by its baselines, as its drops say nothing about the height of the frame.
  const double text = m_frame.is_regrouped ? GetOldHeight() : GetHeight(), room = text + m_frame.above + m_frame.below;
  // The lower edge as it is now. Grow needs it from before the change.
  const double edge = m_frame.growth ? GetFrameBox(m_story, m_frame).y1 : 0;
  if (fitting.place != 0) m_frame.place = fitting.place;
  const bool is_full = m_frame.place == 'F';  // its text neither leaves room nor takes more
  // With a text of 100, 20 below it and 35 free, the room is 120, but the text may take 135. A
  // full frame, or one that can hand text on, stays at 120, and one that grows has no limit.
  const double height = m_frame.growth        ? std::numeric_limits<double>::infinity()
                        : is_full || has_next ? room + kRounding
                                              : std::max(room, text + m_frame.above + GetFreeHeight()) + kRounding;
  // A scale holds for the whole frame, so paragraphs without changes are set again, too.
  if (scale != 1) AddAll();
  // A scale other than 1 was chosen by the caller for a whole chain, and isn't searched for again
  // here.
  const bool has_room = Try({.scale = scale}, false, height) || (scale == 1 && ShrinkText(fitting, height));
  if (has_room && !m_frame.growth) StretchText(fitting, room + kRounding);
  m_frame.is_overset = !has_room;
  // Only now, as each trial may choose other lines.
  for (auto& [number, flow] : m_flows) lines[number] = MakeLines(flow);
  const double down = PlaceText(room);
  if (m_frame.growth) m_frame.below = Grow(edge, room);
  PlaceLines(down, lines);
  return has_room;
}

// How far the first line goes down
double FrameFlow::PlaceText(double room) {
  // Of a rest of 30, 'M' puts 15 above and 15 below, 'B' puts 30 above, and others leave it below.
  // Only the difference to the old room above is returned, as the first baseline already includes
  // that.
  const double old = m_frame.above, rest = std::max(room - GetHeight(), 0.);
  m_frame.above = m_frame.place == 'M' ? rest / 2 : m_frame.place == 'B' ? rest : 0;
  m_frame.below = rest - m_frame.above;
  return m_frame.above - old;
}

// Brings the lower edge to the text. Returns the room that is left between them.
double FrameFlow::Grow(double edge, double room) {
  const Growth& growth = *m_frame.growth;
  const TextLine& first = m_story.lines[m_story.paragraphs[m_frame.begin].begin];
  const double text = GetHeight() + m_frame.above;
  // The least height counts from the top of the first line, so its size is taken off, too. For a
  // least height of 100, a text of 60 and a size of 10, 30 are left below.
  double below = std::max(growth.least_height - text - first.size * m_frame.scale, 0.);
  // Positive when the frame becomes higher: 60 + 30 in a room of 80 gives 10.
  double by = text + below - room;
  constexpr double kNothing = 0.01, kWhole = 0.005;
  if (!growth.moves_objects || std::abs(by) < kNothing) return below;
  // The page is to end at a whole step. A page of 500 that grows by 12 in steps of 20 has 25.6
  // steps, so 8 more make it 520.
  if (growth.step > 0) {
    const Rect page = ToFrame(m_story.page.GetCropBox(), first.along);
    const double height = page.y2 - page.y1 + by, steps = height / growth.step;
    // A part of a step this small comes from rounding, and would otherwise cost a whole step.
    if (steps - std::floor(steps) >= kWhole) {
      const double more = (std::floor(steps) + 1) * growth.step - height;
      below += more;
      by += more;
    }
  }
  m_story.lowered.push_back({m_number, first.along, edge, by});
  return below;
}

void FrameFlow::AddAll() {
  // A flow that begins at a later line is cut again from the first one, as new measures change the
  // lines before it, too. Those that are whole stay, so calling this twice does no harm.
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i)
    if (const auto flow = m_flows.find(i); flow == m_flows.end() || flow->second.first > m_story.paragraphs[i].begin)
      Add(i, m_story.paragraphs[i].begin);
}

// The scale and leading go into the frame first, as the places of lines and the height are
// reckoned with them. With only_longer, paragraphs that take no more lines than before keep their
// choice.
bool FrameFlow::Try(const Measures& measures, bool only_longer, double height) {
  m_measures = measures;
  m_frame.scale = measures.scale;
  m_frame.leading = measures.leading;
  constexpr double kRounding = 1e-6;
  // The lines have to be chosen before the height is measured, which counts them.
  return TryAll(only_longer) && GetHeight() <= height + kRounding;
}

// Blanks become narrower, letters move closer to each other, then lines and paragraphs, then all becomes smaller.
bool FrameFlow::ShrinkText(const Fitting& fitting, double height) {
  // Smaller letters need fewer lines, too. Nothing else makes as much room.
  constexpr double kLeastPart = 0.8, kMuchSmaller = 0.8;
  // The scale counts twice, for the width and the height. A text of 1000 at a smallest scale of
  // 0.5 is taken to need at least 200, so for a height of 150 the steps between are left out.
  if (fitting.smallest < kMuchSmaller && GetHeight() * fitting.smallest * fitting.smallest * kLeastPart > height) {
    AddAll();
    return Try({.scale = fitting.smallest}, false, height);
  }
  if (fitting.narrowest_blank < 0 && Try({.blank = fitting.narrowest_blank}, true, height)) return true;
  // Half of the way is tried first, so that letters come no closer than needed.
  for (const double tracking : {fitting.closest / 2, fitting.closest})
    if (tracking < 0 && Try({.tracking = tracking, .blank = fitting.narrowest_blank}, true, height)) return true;
  constexpr double kLess = 1 - 1e-6;  // so that rounding does no harm
  const double full = GetHeight();
  // A text of 200 in a height of 190 needs 0.95 of its leading, if the least one allows that.
  if (fitting.least_leading < 1 && full > 0 &&
      Try({.leading = std::max(fitting.least_leading, std::min(height / full * kLess, 1.))}, true, height))
    return true;
  if (fitting.least_gap < 0 && Try({.leading = fitting.least_leading, .gap = fitting.least_gap}, true, height))
    return true;
  if (fitting.smallest >= 1) return false;
  AddAll();
  double scale = 1, too_large = 1;
  // Goes down until the text fits, and keeps the last scale that was too large as the upper limit
  // of the finer search.
  do {
    too_large = scale;
    scale = std::max(scale * kStep, fitting.smallest);
  } while (!Try({.scale = scale}, false, height) && scale > fitting.smallest);
  // The loop also ends at the smallest scale without a fit, so that one has to be checked again.
  if (scale == fitting.smallest && !Try({.scale = scale}, false, height)) return false;
  constexpr int kFiner = 2;  // no smaller than it has to be
  // Each round halves the distance between what fits and what doesn't. Between 0.9025 and 0.95,
  // the first one tries 0.92625.
  for (int i = 0; i < kFiner; ++i) {
    const double middle = (scale + too_large) / 2;
    (Try({.scale = middle}, false, height) ? scale : too_large) = middle;
  }
  // The last middle may have failed, so the one that fits is set again.
  return Try({.scale = scale}, false, height);
}

// Text that leaves room in its frame becomes larger, or its letters, lines and paragraphs move apart.
void FrameFlow::StretchText(const Fitting& fitting, double height) {
  // Text that had to shrink isn't stretched, as both would work against each other.
  if (m_frame.scale != 1 || m_frame.leading != 1 || GetHeight() >= height) return;
  Measures set = m_measures;
  if (fitting.largest > 1) {
    AddAll();
    while (set.scale / kStep <= fitting.largest && Try({.scale = set.scale / kStep}, false, height)) set.scale /= kStep;
  }
  if (fitting.furthest > 0 || fitting.widest_blank > 0) {
    AddAll();
    constexpr int kSteps = 8;
    // From the widest down, so the first that fits is the best, and ends the loop as its tracking
    // or blank is no longer 0.
    for (int i = kSteps; i > 0 && set.tracking == 0 && set.blank == 0; --i) {
      const Measures wider{
          .scale = set.scale, .tracking = fitting.furthest * i / kSteps, .blank = fitting.widest_blank * i / kSteps};
      if (Try(wider, false, height)) set = wider;
    }
  }
  // Puts the best measures back after trials that failed, and resets the leading to what the next
  // lines reckon from.
  Try(set, false, height);
  // A leading fills the height without choosing lines again: 240 for a text of 200 gives 1.2. A
  // full frame may go up to 2.
  const double most_leading = m_frame.place == 'F' ? std::max(fitting.most_leading, 2.) : fitting.most_leading;
  if (most_leading > 1 && GetHeight() > 0) m_frame.leading = std::clamp(height / GetHeight(), 1., most_leading);
  // What the leading left is shared between the paragraphs: 30 among three of them gives 15 for
  // each gap, up to the most that is allowed.
  const uint32_t gaps = m_frame.end - m_frame.begin - 1;
  if (fitting.most_gap > 0 && gaps > 0)
    m_measures.gap = std::clamp((height - GetHeight()) / gaps, 0., fitting.most_gap);
}

// False: a word is longer than its line, and the frame has nothing else that would shrink with it.
bool FrameFlow::TryAll(bool only_longer) {
  bool fits = true;
  for (auto& [number, flow] : m_flows) {
    if (!only_longer || flow.lines.size() > flow.CountOldLines()) Choose(flow);
    // With several paragraphs, a long word is no reason to make all of them smaller.
    if (m_frame.end - m_frame.begin > 1) continue;
    for (size_t i = 0; i < flow.lines.size(); ++i) {
      const Stretch place = flow.room.get_place(i);
      // Only a new line with a single piece can be too narrow for a word. Old lines are accepted
      // as they stood, and one unit too much is let pass.
      fits &= flow.lines[i].end - flow.lines[i].begin > 1 || flow.lines[i].old_line != ChosenLine::kNew ||
              flow.text.pieces[flow.lines[i].begin].width * m_measures.scale <= place.end - place.begin + 1;
    }
  }
  return fits;
}

void FrameFlow::Choose(Flow& flow) {
  const Paragraph& paragraph = *flow.paragraph;
  const double size = m_story.lines[paragraph.begin].size;
  const uint32_t first = flow.first;
  // Only obstacles make the width depend on the height, so without them the way down is not
  // reckoned.
  const double baseline = m_gaps && !m_gaps->IsEmpty() ? GetBaseline(paragraph) : 0;
  // Lines are counted from the first one of the flow here, but in the whole story by GetPlace.
  flow.room = {.get_place =
                   [this, &paragraph, first, baseline](size_t line) {
                     const auto number = first + static_cast<uint32_t>(line);
                     return GetPlace(paragraph, number, baseline);
                   },
               .blank = std::max(paragraph.blank + m_measures.blank * size, kLeastBlank * size),
               .scale = m_measures.scale,
               .tracking = m_measures.tracking * size,
               .hyphen = kUsualHyphen * size,
               .least_blank = paragraph.least_blank,
               .most_blank = paragraph.most_blank,
               .is_justified = paragraph.alignment == Alignment::full};
  // Old lines may stay only at the usual measures. At others, their letters would differ from
  // those of the new lines beside them.
  const bool is_usual = m_measures.scale == 1 && m_measures.tracking == 0 && m_measures.blank == 0;
  std::vector<bool> are_unchanged;
  for (uint32_t i = first; i < paragraph.end; ++i) {
    const TextLine& line = m_story.lines[i];
    are_unchanged.push_back(is_usual && !line.is_changed && line.scale == 1 && line.tracking == 0);
  }
  flow.lines = ChooseLines(flow.text, flow.room, are_unchanged);
}

// The first line keeps its drop even if it is 0, as it belongs to the distance between paragraphs.
// Others without a drop, and lines beyond the old ones, take the usual spacing.
double FrameFlow::GetDrop(const Paragraph& paragraph, size_t line) const {
  return line < paragraph.end - paragraph.begin && (line == 0 || m_story.lines[paragraph.begin + line].drop > 0)
             ? m_story.lines[paragraph.begin + line].drop
             : paragraph.spacing;
}

// As its lines still stand
double FrameFlow::GetOldHeight() const {
  // Baselines count upwards, so the first minus the last is positive.
  return m_story.lines[m_story.paragraphs[m_frame.begin].begin].y -
         m_story.lines[m_story.paragraphs[m_frame.end - 1].end - 1].y;
}

// The lines before the flow are still there: if it begins at the third line and has 5, there are
// 7. A flow that has not chosen yet counts as the old lines.
size_t FrameFlow::CountLines(uint32_t number) const {
  const Paragraph& paragraph = m_story.paragraphs[number];
  const auto flow = m_flows.find(number);
  return flow == m_flows.end() || flow->second.lines.empty()
             ? paragraph.end - paragraph.begin
             : flow->second.first - paragraph.begin + flow->second.lines.size();
}

// From the first baseline to the last one
double FrameFlow::GetHeight() const {
  const uint32_t first = m_story.paragraphs[m_frame.begin].begin;
  double height = 0;
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i) {
    const Paragraph& paragraph = m_story.paragraphs[i];
    // The first line of the frame has nothing above it that counts, so ten lines with drops of 12
    // are 108 high.
    for (size_t line = i == m_frame.begin ? 1 : 0, count = CountLines(i); line < count; ++line)
      height += GetDrop(paragraph, line);
    // Larger letters are looked for in the old lines, as the chosen ones have no letters of their
    // own yet.
    for (uint32_t line = std::max(paragraph.begin, first + 1); line < paragraph.end; ++line)
      height += GetMoreHeight(m_story, m_story.lines[line]);
  }
  // The gap between paragraphs is added after scaling, so it is the same at each size.
  return height * m_frame.scale * m_frame.leading + m_measures.gap * (m_frame.end - m_frame.begin - 1);
}

// How far the last line could go down. Other text stays a little apart.
double FrameFlow::GetFreeHeight() const {
  const Paragraph &paragraph = m_story.paragraphs[m_frame.end - 1], &first = m_story.paragraphs[m_frame.begin];
  const TextLine& last = m_story.lines[paragraph.end - 1];
  constexpr double kApart = 1.5;       // lines
  constexpr size_t kMostLines = 5000;  // each frame looks at all of them
  // Without a spacing there is no measure for the distance to other text, so the frame gets no
  // more room.
  if (!(paragraph.spacing > 0) || m_story.lines.size() > kMostLines) return 0;
  // The box of the frame's text as it stands, from the last baseline up to a size above the
  // highest one.
  Rect frame{last.begin, last.y, last.end, last.y};
  for (uint32_t i = first.begin; i < paragraph.end; ++i) {
    frame.x1 = std::min(frame.x1, m_story.lines[i].begin);
    frame.x2 = std::max(frame.x2, m_story.lines[i].end);
    frame.y2 = std::max(frame.y2, m_story.lines[i].y + last.size);
  }
  double bottom = ToFrame(m_story.page.GetCropBox(), last.along).y1 + 2 * kLeastMargin;
  for (const Paragraph& other : m_story.paragraphs) {
    // New text may still stand in the first line of its paragraph: it will take the others, too.
    const std::span lines = std::span(m_story.lines).subspan(other.begin, other.end - other.begin);
    if (std::ranges::all_of(lines, [](const TextLine& line) { return line.letters.empty(); })) continue;
    // In the way are lines of the same direction, more than half a spacing below and less than a
    // size away at the sides. With a spacing of 12, one at 100 stops the text at 118.
    for (const TextLine& line : lines)
      if (line.along == last.along && line.y < last.y - paragraph.spacing / 2 && line.begin < frame.x2 + last.size &&
          line.end > frame.x1 - last.size)
        bottom = std::max(bottom, line.y + kApart * paragraph.spacing);
  }
  // Less than half a line is of no use, and the drawn objects needn't be looked through for it.
  if (last.y - bottom < paragraph.spacing / 2) return 0;
  // What lies under the text itself is in nobody's way, and neither is what begins above its last line.
  constexpr double kUnderline = 0.25;  // of the size
  // Made when first needed, then kept for later calls.
  if (!m_drawn) m_drawn.emplace(m_story);
  m_drawn->Visit(last.along, {frame.x1, bottom, frame.x2, last.y}, frame, [&](const Rect& box) {
    if (box.y2 < last.y - kUnderline * last.size) bottom = std::max(bottom, box.y2);
  });
  return std::max(last.y - bottom, 0.);
}

// Of its first line, now that the paragraphs before it may have grown
double FrameFlow::GetBaseline(const Paragraph& wanted) const {
  double height = 0;
  // The paragraph is found by its address, so it has to be one of this frame itself and not a
  // copy: nothing else ends the loop.
  for (uint32_t i = m_frame.begin; &m_story.paragraphs[i] != &wanted; ++i)
    for (size_t line = i == m_frame.begin ? 1 : 0, count = CountLines(i); line < count; ++line)
      height += GetDrop(m_story.paragraphs[i], line);
  // The first paragraph of the frame begins at the baseline itself, so its drop isn't added.
  if (&wanted != &m_story.paragraphs[m_frame.begin]) height += GetDrop(wanted, 0);
  const TextLine& first = m_story.lines[m_story.paragraphs[m_frame.begin].begin];
  return first.y - height * m_frame.scale * m_frame.leading;
}

// The edges of old lines beside a picture are those of the room that was left to them.
Stretch FrameFlow::GetPlace(const Paragraph& paragraph, uint32_t line, double baseline) const {
  Stretch place{GetNear(paragraph, line), GetFar(paragraph, line)};
  if (!m_gaps || m_gaps->IsEmpty()) return place;
  const TextLine& own = m_story.lines[std::min(line, paragraph.end - 1)];
  // Takes back what an obstacle took from the old line, since the new one may stand at another
  // height.
  const Stretch column = paragraph.column, whole = m_gaps->Widen(own, place, column);
  // The line gets its own place and that of the column together, but no more than the widened one.
  place = {std::max(whole.begin, std::min(place.begin, column.begin)),
           std::min(whole.end, std::max(place.end, column.end))};
  // How far the line stood below the first one of its paragraph. Lines beyond the old ones go on
  // from the last by the spacing: the first of them is one spacing lower.
  const double height = m_story.lines[paragraph.begin].y - own.y +
                        (line < paragraph.end ? 0 : paragraph.spacing * (line - paragraph.end + 1));
  return m_gaps->GetFree(own, baseline - height * m_frame.scale * m_frame.leading, place);
}

double FrameFlow::GetNear(const Paragraph& paragraph, uint32_t line) const {
  if (paragraph.alignment == Alignment::centre || paragraph.alignment == Alignment::right)
    return paragraph.column.begin;
  // Lines beyond the old ones begin like the last one.
  if (line < paragraph.end || paragraph.end - paragraph.begin > 1)
    return m_story.lines[std::min(line, paragraph.end - 1)].GetStretch().begin;
  // Looked up once for each paragraph, as each trial asks for the places of all its lines.
  const auto [known, is_new] = m_next_edges.try_emplace(&paragraph);
  if (is_new) known->second = FindNextEdge(paragraph);
  return known->second;
}

// A paragraph of one line doesn't tell where others begin: one beside it may, which begins alike.
double FrameFlow::FindNextEdge(const Paragraph& paragraph) const {
  // The last tab of the line decides: after a label, the next lines begin where the text behind it
  // does. Other kinds of tabs leave them at the begin of the line.
  const TextLine& own = m_story.lines[paragraph.begin];
  const double begin = own.GetStretch().begin;
  if (const auto tab =
          std::find_if(own.letters.rbegin(), own.letters.rend(), [](const Letter& one) { return one.IsTab(); });
      tab != own.letters.rend())
    return tab->gap == Gap::tab ? tab->GetStop() : begin;
  // These paragraphs need a second line, as that is the one whose begin is taken. At a size of 10,
  // first lines less than 3 apart count as alike.
  for (const Paragraph* const other : m_longer) {
    constexpr double kSame = 0.3;
    const TextLine& first = m_story.lines[other->begin];
    if (std::abs(first.GetStretch().begin - begin) < kSame * first.size)
      return m_story.lines[other->begin + 1].GetStretch().begin;
  }
  return begin;
}

double FrameFlow::GetFar(const Paragraph& paragraph, uint32_t line) const {
  const TextLine& own = m_story.lines[std::min(line, paragraph.end - 1)];
  // Other lines may end earlier, as they run around something.
  if (paragraph.alignment == Alignment::full && line + 1 < paragraph.end) return own.GetStretch().end;
  if (paragraph.alignment == Alignment::centre || paragraph.alignment == Alignment::right) return paragraph.column.end;
  // Kept like the next edges. A rule beside the text may end the column earlier.
  const auto [known, is_new] = m_column_ends.try_emplace(&paragraph);
  if (is_new) known->second = StopAtRule(m_story, paragraph.begin, paragraph.end, FindColumnEnd(paragraph));
  return known->second;
}

double FrameFlow::FindColumnEnd(const Paragraph& paragraph) const {
  // Several lines have already shown the width of their column. One line alone may be short, so
  // the longer paragraphs around it tell how far it can go, or the far limit if there are none.
  if (paragraph.end - paragraph.begin > 1) return paragraph.column.end;
  if (m_longer.empty()) return GetFarLimit(m_story, paragraph.begin);
  double end = m_story.lines[paragraph.begin].GetStretch().end;
  for (const Paragraph* const other : m_longer) end = std::max(end, other->column.end);
  return end;
}

std::vector<TextLine> FrameFlow::MakeLines(Flow& flow) {
  const Paragraph& paragraph = *flow.paragraph;
  const auto old = m_story.lines.begin();
  // The lines before the flow are taken over as they are.
  std::vector<TextLine> lines(old + paragraph.begin, old + flow.first);
  std::set<size_t> kept;
  std::vector<TextLine> places;  // without their text
  // At least one line is taken as a pattern, even if the flow begins behind the last one.
  for (uint32_t i = std::min(flow.first, paragraph.end - 1); i < paragraph.end; ++i) {
    // The letters are put aside during the copy, so that the pattern has none, and then go back,
    // as kept lines still need them.
    std::vector<Letter> letters = std::exchange(m_story.lines[i].letters, {});
    places.push_back(m_story.lines[i]);
    places.back().hyphen.reset();
    m_story.lines[i].letters = std::move(letters);
  }
  for (size_t i = 0; i < flow.lines.size(); ++i) {
    if (flow.lines[i].old_line != ChosenLine::kNew) {
      lines.push_back(m_story.lines[flow.first + flow.lines[i].old_line]);
      kept.insert(flow.first + flow.lines[i].old_line);
    } else {
      // More lines than before repeat the last pattern: with three old ones, the fourth and fifth
      // look like the third.
      TextLine line = places[std::min(i, places.size() - 1)];
      Fill(line, flow, i);
      lines.push_back(std::move(line));
    }
    lines.back().drop = GetDrop(paragraph, lines.size() - 1);
  }
  // The text of these lines was set again, so a hyphen at their end no longer stands where a word
  // is divided.
  for (uint32_t i = flow.first; i < paragraph.end; ++i)
    if (!kept.contains(i)) DropHyphen(m_story, m_story.lines[i]);
  if (lines.empty()) {  // all its text has gone, but not the place
    lines.push_back(m_story.lines[paragraph.begin]);
    lines[0].letters.clear();
  }
  // The paragraph was a single line, whose column said little. Now that it has more, the width
  // they were set to becomes its column.
  if (lines.size() > 1 && paragraph.end - paragraph.begin == 1)
    flow.paragraph->column.end = GetFar(paragraph, paragraph.begin);
  return lines;
}

void FrameFlow::AddPieces(TextLine& line, const Flow& flow, size_t number) {
  const auto [first, end, old] = flow.lines[number];
  const std::vector<Piece>& pieces = flow.text.pieces;
  // Words hold numbers and no pointers into the text, as that may still move while it grows.
  struct Word {
    Letter blank;
    size_t begin, end;  // in the text
  };
  std::vector<Word> words;
  std::vector<Letter> text;  // without the blanks
  for (size_t i = first; i < end; ++i) {
    const Piece& piece = pieces[i];
    // Pieces without a blank between them, such as parts of a divided word, stay in one word.
    // Usual blanks are made new with the width of this trial, others are kept.
    if (i == first || piece.joint == Joint::blank)
      words.push_back(
          {piece.blank->gap == Gap::word ? Letter{.advance = flow.room.blank} : *piece.blank, text.size(), 0});
    // The two parts of a word are in one line again, so the old hyphen goes. If it is already on
    // the page, its position is noted for removal. At the begin of a line there is nothing before
    // it to take out.
    if (i > first && piece.joint == Joint::old_hyphen) {
      if (!text.back().IsNew()) m_story.removed.push_back(text.back().position);
      text.pop_back();
    }
    text.insert(text.end(), piece.letters.begin(), piece.letters.end());
    words.back().end = text.size();
  }
  // Where the next line goes on with the same word, this one ends with a hyphen that looks like
  // its last letter.
  if (end < pieces.size() && pieces[end].joint == Joint::hyphen)
    line.hyphen = m_divider.MakeSign(U'-', m_story, line, text.back());
  const auto get_letters = [&text](const Word& word) {
    return std::span<const Letter>(text).subspan(word.begin, word.end - word.begin);
  };
  // Before this, the words are in the order of reading. The hyphen had to be made first, from the
  // last letter read.
  if (line.runs_from_right)
    OrderWords(words, [&get_letters](const Word& word) { return RunsFromRight(get_letters(word)); });
  line.letters.reserve(text.size() + words.size());
  for (const Word& word : words) {
    // A line doesn't begin with a blank, unless that one aligns the text behind it.
    if (!line.letters.empty() || word.blank.AlignsText()) line.letters.push_back(word.blank);
    const std::span<const Letter> letters = get_letters(word);
    line.letters.insert(line.letters.end(), letters.begin(), letters.end());
  }
}

void FrameFlow::Fill(TextLine& line, const Flow& flow, size_t number) {
  const auto [first, end, old] = flow.lines[number];
  const std::vector<Piece>& pieces = flow.text.pieces;
  const Paragraph& paragraph = *flow.paragraph;
  AddPieces(line, flow, number);
  // Scale and tracking have to be set before the line is measured below.
  line.scale = flow.room.scale;
  line.tracking = flow.room.tracking;

  const auto [near, far] = flow.room.get_place(number);
  line.begin = near;
  const uint32_t blanks = CountStretched(line);
  const double width = MeasureLine(line), rest = far - near - width;
  double begin = near, stretch = 0, taken = width;
  if (paragraph.alignment == Alignment::centre) begin += rest / 2;
  if (paragraph.alignment == Alignment::right) begin += rest;
  constexpr double kWidest = 2;  // blanks, by which the last line is stretched when the text goes on elsewhere
  // A line goes on if pieces are left, if it is too long and has to be pressed together, or if its
  // paragraph goes on and little is missing. With 8 blanks of 3, that is less than 48.
  const bool goes_on =
      end < pieces.size() || rest < 0 || (paragraph.goes_on && rest < kWidest * blanks * paragraph.blank);
  // The last line of such a paragraph stands at the far edge and isn't stretched.
  if (paragraph.alignment == Alignment::full && paragraph.ends_at_far && !goes_on) begin += rest;
  if (paragraph.alignment == Alignment::full && goes_on) {
    uint32_t codes = 0;
    for (size_t i = first; i < end; ++i) codes += pieces[i].codes;
    // A stretched line takes its whole place. A rest of 12 with 6 blanks gives each of them 2.
    taken = far - near;
    if (blanks > 0)
      stretch = rest / blanks;
    else if (codes > 1 && std::abs(rest) < codes * line.size / 4)  // as Chinese and Japanese text is set
      line.tracking += rest / (codes - 1) / line.scale;
    else
      taken = width;
  }
  // Lines from the right are reckoned from their other end, with the sign turned: one that begins
  // at 100 and takes 50 is placed at -150.
  PlaceLetters(line, line.runs_from_right ? -begin - taken : begin, stretch);
  // Dots come last, as they fill what the placed text leaves free.
  for (size_t i = first; i < end; ++i)
    if (!pieces[i].dots.empty()) RenewDots(line, pieces[i]);
}

// The dots of a line fill the way to what they lead to, wherever the text in front of them ends now.
void FrameFlow::RenewDots(TextLine& line, const Piece& piece) {
  // Dots that are already on the page are removed there. The first one still serves as the pattern
  // for the new ones.
  for (const Letter& dot : piece.dots)
    if (!dot.IsNew()) m_story.removed.push_back(dot.position);
  const auto tab = std::ranges::find(line.letters, Gap::right_tab, &Letter::gap);
  FillWithDots(m_story, line, static_cast<size_t>(tab - line.letters.begin()), piece.dots[0],
               piece.least_gap / kFewestDots, m_divider);
}

// The first baseline goes down by so much.
void FrameFlow::PlaceLines(double down, std::map<size_t, std::vector<TextLine>>& lines) const {
  double y = m_story.lines[m_story.paragraphs[m_frame.begin].begin].y - down;
  bool is_first = true;
  double gap = 0;  // in front of the next line
  const auto place = [&](TextLine& line) {
    // The first line follows only the way down. The others add up their drops just as GetHeight
    // does, so that the text ends where it was reckoned to.
    if (!std::exchange(is_first, false))
      y -= (line.drop + GetMoreHeight(m_story, line)) * m_frame.scale * m_frame.leading + gap;
    gap = 0;
    constexpr double kSame = 1e-6;
    // A line that stays in its place isn't marked as moved.
    if (std::abs(line.y - y) < kSame) return;
    line.y = y;
    line.is_moved = true;
  };
  for (uint32_t i = m_frame.begin; i < m_frame.end; ++i) {
    // Used by the first line of the paragraph only, which sets it back to 0. The first line of the
    // frame drops it unused.
    gap = m_measures.gap;
    // Lines that were set again are placed in the map, as the story still has the old ones. Other
    // paragraphs are moved in the story itself.
    if (const auto flowed = lines.find(i); flowed != lines.end()) {
      std::ranges::for_each(flowed->second, place);
      continue;
    }
    const Paragraph& paragraph = m_story.paragraphs[i];
    std::for_each(m_story.lines.begin() + paragraph.begin, m_story.lines.begin() + paragraph.end, place);
  }
}

}  // namespace qox::PDF::Editor
