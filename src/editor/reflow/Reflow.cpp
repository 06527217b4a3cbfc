/*
 * Decides for each changed paragraph whether its lines are set again in place or its words flow
 * into new lines. Flowed lines are gathered by paragraph while all frames are gone through, and
 * replace the old ones only afterwards, because paragraphs point to their lines by number. Frames
 * below grown ones then go down, and the marks of changes are cleared. Reflow repeats such passes
 * as long as chained frames hand text on or have to shrink.
 */
#include "editor/reflow/Reflow.h"

#include <algorithm>
#include <ranges>

#include "editor/recognition/ListMarks.h"
#include "editor/recognition/Paragraphs.h"
#include "editor/reflow/FrameChains.h"
#include "editor/reflow/FrameFlow.h"
#include "editor/reflow/LineSetting.h"
#include "editor/story/edit/ParagraphEdits.h"

namespace qox::PDF::Editor {
namespace {

class StorySetter {
public:
  StorySetter(Story& story, const FrameChains& chains, const ReflowSettings& settings, WordDivider& divider)
      : m_story(story), m_chains(chains), m_settings(settings), m_divider(divider) {}

  bool Set() {
    bool fits = true;
    for (size_t i = 0; i < m_story.frames.size(); ++i) fits &= SetFrame(i);
    // This has to come before Lower, which finds the lines of a frame by the numbers that PutLines
    // renews.
    if (!m_flowed.empty()) PutLines();
    // All edges were measured before anything went down: the lowest one goes first.
    std::ranges::subrange lowered(m_story.lowered.begin() + static_cast<ptrdiff_t>(m_count_lowered),
                                  m_story.lowered.end());
    // Heights grow upwards. With edges at 100 and 200, a frame at 150 goes down once, for 200. Had
    // 200 come first and moved it to 90, the edge at 100 would move it again.
    std::ranges::sort(lowered, {}, &Lowering::edge);
    for (const Lowering& lowering : lowered) Lower(lowering);
    for (TextLine& line : m_story.lines) line.is_changed = false;
    return fits;
  }

private:
  bool IsChanged(const Paragraph& paragraph) const {
    return std::any_of(m_story.lines.begin() + paragraph.begin, m_story.lines.begin() + paragraph.end,
                       [](const TextLine& line) { return line.is_changed; });
  }

  bool HasTabs(const Paragraph& paragraph) const {
    return std::any_of(m_story.lines.begin() + paragraph.begin, m_story.lines.begin() + paragraph.end,
                       [](const TextLine& line) { return line.HasTab(); });
  }

  bool CanFlow(const Paragraph& paragraph) const {
    return m_settings.mode == ReflowMode::paragraph &&
           !(m_story.lines[paragraph.begin].runs_from_right && HasTabs(paragraph));
  }

  // Callers name sides of the page, paragraphs that on which their lines begin.
  Alignment GetAlignment(const Paragraph& paragraph) const {
    // Where text runs from the right, left on the page is where lines end, which the paragraph
    // calls right.
    const Alignment wanted = m_settings.alignment.value_or(paragraph.alignment);
    if (!m_settings.alignment || !m_story.lines[paragraph.begin].runs_from_right) return wanted;
    return wanted == Alignment::left ? Alignment::right : wanted == Alignment::right ? Alignment::left : wanted;
  }

  const Fitting& GetFitting(size_t frame) const {
    const auto own = m_settings.own_fittings.find(frame);
    return own == m_settings.own_fittings.end() ? m_settings.fitting : own->second;
  }

  // Text that was made smaller may get its full size back. What isn't at the top moves with its height.
  bool MayMove(const Frame& frame) const {
    const char place = m_settings.fitting.place;
    return frame.scale != 1 || (place != 0 && place != frame.place) ||
           (frame.place != 'T' && frame.above + frame.below > 0);
  }

  // Paragraphs that can't flow are set at once. The others are only noted in flow, which runs once
  // for the frame, as its size and place hold for all of them.
  bool SetFrame(size_t number) {
    Frame& frame = m_story.frames[number];
    FrameFlow flow(m_story, number, m_divider, m_drawn);
    bool fits = true, flows = false, is_changed = false;
    for (uint32_t i = frame.begin; i < frame.end; ++i) {
      if (!IsChanged(m_story.paragraphs[i])) continue;
      is_changed = true;
      if (!CanFlow(m_story.paragraphs[i])) {
        fits &= SetLines(m_story.paragraphs[i]);
      } else if (const uint32_t line = FindFirstToFlow(m_story.paragraphs[i]); line < m_story.paragraphs[i].end) {
        flow.Add(i, line);
        flows = true;
      }
    }
    if (is_changed && MayMove(frame) && m_settings.mode == ReflowMode::paragraph) {
      flow.AddAll();
      flows = true;
    }
    // Here paragraphs flow from their first lines, even those without a changed line.
    if (frame.is_regrouped) {
      for (uint32_t i = frame.begin; i < frame.end; ++i)
        if (CanFlow(m_story.paragraphs[i])) flow.Add(i, m_story.paragraphs[i].begin);
      flows = true;
    }
    if (flows) fits &= Flow(number, flow);
    // It stays set: a later pass that finds nothing changed here returns true, and mustn't hide
    // that text had no room.
    frame.is_overset |= !fits;
    frame.is_regrouped = false;
    return fits;
  }

  // Only the last frame of a chain has to make its text fit, and the chain tells whether it does.
  bool Flow(size_t number, FrameFlow& flow) {
    Fitting fitting = GetFitting(number);
    // Text that was made smaller before, as somebody allowed, may stay so: at its full size it had no room.
    fitting.smallest = std::min(fitting.smallest, m_story.frames[number].scale);
    const std::optional<double> scale = m_chains.GetScale(number);
    const bool is_open = m_settings.open_frame == number;
    if (!scale && !is_open) return flow.Run(fitting, m_flowed);
    const bool has_next = m_chains.HasNext(number) || is_open;
    // What has no room goes on in the next frame, so nothing is squeezed here: the defaults allow
    // no change, and only the place is kept.
    if (has_next) fitting = {.place = fitting.place};
    fitting.smallest = fitting.largest = 1;
    flow.Run(fitting, m_flowed, scale.value_or(1), has_next);
    return true;
  }

  // Takes a copy, since the alignment is only tried out on it and that of the story has to stay.
  bool SetLines(Paragraph paragraph) {
    bool fits = true;
    const Alignment own = paragraph.alignment, wanted = GetAlignment(paragraph);
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      TextLine& line = m_story.lines[i];
      if (!line.is_changed) continue;
      const double begin = line.begin, end = line.end;
      paragraph.alignment = wanted;
      bool line_fits = SetLine(m_story, paragraph, i, m_settings);
      if (wanted != own && !HasRoom(line)) {  // where it stands, it can't grow to that side
        line.begin = begin;
        line.end = end;
        paragraph.alignment = own;
        line_fits = SetLine(m_story, paragraph, i, m_settings);
      }
      fits &= line_fits;
    }
    return fits;
  }

  // On the page, at its full size
  bool HasRoom(const TextLine& line) const {
    const Rect page = ToFrame(m_story.page.GetCropBox(), line.along);
    return line.scale == 1 && line.begin >= page.x1 && line.end <= page.x2;
  }

  // Behind the last line when all lines go on ending with the same words
  uint32_t FindFirstToFlow(Paragraph& paragraph) {
    const bool is_table = std::any_of(m_story.lines.begin() + paragraph.begin, m_story.lines.begin() + paragraph.end,
                                      [](const TextLine& line) { return HasColumns(line); });
    if (m_settings.alignment && !is_table) {
      const Alignment alignment = GetAlignment(paragraph);
      if (paragraph.alignment != alignment) {
        // The number comes from the address, so the paragraph has to be the element of the story
        // itself, no copy.
        SetAlignment(m_story, static_cast<size_t>(&paragraph - m_story.paragraphs.data()), alignment);
        return paragraph.begin;
      }
    }
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      const bool has_lost_all = m_story.lines[i].is_changed && m_story.lines[i].letters.empty();
      if (has_lost_all && paragraph.end - paragraph.begin > 1) return paragraph.begin;
      if (m_story.lines[i].tracking != 0) return paragraph.begin;  // there may be room for it again
      if (i > paragraph.begin && m_story.lines[i].is_changed && HasRoomForNext(m_story, paragraph, i - 1)) {
        m_story.lines[i - 1].is_changed = true;
        return i - 1;
      }
      const bool may_fit_dots = paragraph.alignment == Alignment::left || paragraph.alignment == Alignment::full;
      // The leader is tried first, and KeepWords only if its dots can't take up the change. The
      // first line for which both fail is where the words begin to flow.
      if (m_story.lines[i].is_changed && !(may_fit_dots && FitLeader(m_story, i, m_divider)) &&
          !KeepWords(m_story, paragraph, i))
        return i;
    }
    return paragraph.end;
  }

  // The frames that begin below one that has grown go down with its edge. Others stay whole, though they may end there:
  // they stand beside it, or have grown, too.
  void Lower(const Lowering& lowering) {
    for (uint32_t number = 0; number < m_story.frames.size(); ++number) {
      const Frame& frame = m_story.frames[number];
      const uint32_t begin = m_story.paragraphs[frame.begin].begin, end = m_story.paragraphs[frame.end - 1].end;
      const TextLine& first = m_story.lines[begin];
      // The first line stands for its whole frame: with an edge at 200, a frame from 190 down goes
      // along, one from 210 to 150 stays.
      if (number == lowering.frame || first.along != lowering.along || first.y > lowering.edge) continue;
      for (uint32_t i = begin; i < end; ++i) {
        m_story.lines[i].y -= lowering.by;
        m_story.lines[i].is_moved = true;
      }
    }
  }

  void PutLines() {
    std::vector<TextLine> lines;
    for (size_t i = 0; i < m_story.paragraphs.size(); ++i) {
      Paragraph& paragraph = m_story.paragraphs[i];
      const auto begin = static_cast<uint32_t>(lines.size());
      const auto old = m_story.lines.begin();
      if (const auto flowed = m_flowed.find(i); flowed != m_flowed.end())
        std::ranges::move(flowed->second, std::back_inserter(lines));
      else
        std::move(old + paragraph.begin, old + paragraph.end, std::back_inserter(lines));
      paragraph.begin = begin;
      paragraph.end = static_cast<uint32_t>(lines.size());
    }
    m_story.lines = std::move(lines);
  }

  Story& m_story;
  const FrameChains& m_chains;
  const ReflowSettings& m_settings;
  WordDivider& m_divider;
  std::optional<DrawnBoxes> m_drawn;
  std::map<size_t, std::vector<TextLine>> m_flowed;  // by paragraphs
  // What stands behind this in m_story.lowered was added by this pass.
  const size_t m_count_lowered = m_story.lowered.size();
};

}  // namespace

bool Reflow(Story& story, const ReflowSettings& settings, WordDivider& divider) {
  FrameChains chains(story);
  if (settings.mode == ReflowMode::paragraph) chains.Gather(story);
  bool fits = true;
  do {
    // Shrink is asked only when MoveOn has nothing left to do. Chained frames report no lack of
    // room here, so IsOverset has to be asked at the end.
    fits &= StorySetter(story, chains, settings, divider).Set();
  } while (chains.MoveOn(story) || chains.Shrink(story, settings.fitting.smallest));
  return fits && !chains.IsOverset(story);
}

}  // namespace qox::PDF::Editor
