/*
 * Moves text between frames that continue each other on later pages. FlowAll walks the pages
 * upwards and takes each frame with moved lines that has a successor: it sets the frame at full
 * size, brings lines back if there is room, and otherwise moves the overflow on. Since a successor
 * stands on a higher page, what moves on is looked at again when the loop gets there. Both
 * directions go through Carry, which rewrites the letters for the other page and restores that
 * page's story when one of them can't go. Flow then keeps the pages that still have an overset
 * frame.
 */
#include "editor/reflow/PageChains.h"

#include <algorithm>
#include <iterator>

#include "editor/recognition/Paragraphs.h"
#include "editor/recognition/Stories.h"
#include "editor/story/LetterLooks.h"
#include "editor/story/marks/FrameMarks.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {
namespace {

// Frames are half-open ranges of paragraphs, and paragraphs are half-open ranges of lines. Both
// must hold at least one element here, as nothing checks for an empty range.
const TextLine& GetFirstLine(const Story& story, size_t frame) {
  return story.lines[story.paragraphs[story.frames[frame].begin].begin];
}
const TextLine& GetLastLine(const Story& story, size_t frame) {
  return story.lines[story.paragraphs[story.frames[frame].end - 1].end - 1];
}

// The pointers span all lines from the first to the last of the frame, which works because they
// are neighbours in story.lines.
bool HasMovedLines(const Story& story, size_t frame) {
  return std::any_of(&GetFirstLine(story, frame), &GetLastLine(story, frame) + 1,
                     [](const TextLine& line) { return line.is_moved; });
}

// The first lines of a frame, but never all: without text, nobody would know of it.
ParagraphTexts TakeFirst(ParagraphTexts& texts, size_t count) {
  ParagraphTexts first;
  while (count > 0 && !texts.empty()) {
    ParagraphText& text = texts[0];
    // A paragraph goes as a whole if it isn't the last one. With paragraphs of 2 and 5 lines and a
    // count of 4, the first goes whole, and 2 lines of the second follow.
    if (text.lines.size() <= count && texts.size() > 1) {
      count -= text.lines.size();
      first.push_back(std::move(text));
      texts.erase(texts.begin());
      continue;
    }
    // At least one line stays: of a last paragraph with 3 lines, a count of 10 takes 2. If it has
    // a single line, nothing is cut off, and the result may be empty.
    const auto end = text.lines.begin() + static_cast<ptrdiff_t>(std::min(count, text.lines.size() - 1));
    if (end != text.lines.begin()) {
      first.push_back({text.paragraph, {text.lines.begin(), end}});
      first.back().paragraph.goes_on = true;
      text.lines.erase(text.lines.begin(), end);
    }
    break;
  }
  return first;
}

// Writes letters of one page as new ones of another, which look the same.
class LetterCarrier {
public:
  LetterCarrier(const Story& from, const PageItems& items, Story& to, const Letter& model, bool is_behind,
                FontChoice& fonts)
      : m_from(from), m_looks(from, items), m_to(to), m_model(model), m_is_behind(is_behind), m_fonts(fonts) {}

  // False: a letter can't be carried.
  bool Carry(TextLine& line, double old_scale) {
    // Letters are rewritten in place, so a failure halfway leaves the line half carried. The
    // caller has to drop it and put its own copy back.
    for (Letter& letter : line.letters)
      if (!letter.IsBlank() && !Carry(line, letter, old_scale)) return false;
    if (line.hyphen && !Carry(line, *line.hyphen, old_scale)) return false;
    line.old_scale = old_scale;
    line.is_changed = line.is_moved = true;
    return true;
  }

private:
  bool Carry(const TextLine& line, Letter& letter, double old_scale) {
    const Look *const look = m_from.FindLook(letter.position), *const other = m_to.FindLook(m_model.position);
    if (!look || !other || letter.covers != 0) return false;  // links stay with their words
    Font own = m_from.GetFont(letter);
    LetterCode code;
    if (letter.IsNew()) {
      code = m_from.added[letter.added].code;
    } else {
      // A letter that stands on the page has no code of its own in the story, so a font that can
      // show its unit is looked up, and the letter takes that font and its first code.
      const LetterFont* const font = m_fonts.Find(look->font, {letter.unit});
      if (!font) return false;
      own = font->font;
      code = font->codes[0];
    }
    Dress dress = m_from.GetDress(letter);
    dress.width *= look->size / look->height * other->height / other->size;
    // Compares the heights at full size, as either line may have been shrunk before. A height of
    // 12 at scale 1 beside a height of 5 at scale 0.5 gives 12 / 10, so the size grows by 1.2.
    dress.size *= look->height / line.old_scale / (other->height / old_scale);
    dress.spacing += look->spacing - other->spacing;
    dress.fill = m_looks.GetFill(letter);
    dress.stroke = m_looks.GetStroke(letter);
    if (const double width = m_looks.GetLineWidth(letter); width > 0) dress.line_width = width;
    letter.dress = m_to.AddDress(dress);
    // From here on the letter belongs to the other story. Its old position has to be read before,
    // as the looks above and the list of removed letters depend on it.
    letter.position = m_model.position;
    letter.origin = m_model.origin;
    letter.added = m_to.AddLetter(own, code, m_is_behind);
    return true;
  }

  const Story& m_from;
  const LetterLooks m_looks;
  Story& m_to;
  const Letter m_model;
  const bool m_is_behind;
  FontChoice& m_fonts;
};

}  // namespace

std::set<uint32_t> PageChains::Flow(const ReflowSettings& settings, std::set<uint32_t> pages) {
  if (settings.mode == ReflowMode::paragraph) FlowAll(settings, pages);
  // Also covers the pages that FlowAll has added, so a page on which the moved text found room
  // drops out again.
  std::erase_if(pages, [this](uint32_t page) {
    const Story* const story = m_session.FindStory(page);
    return !story || std::ranges::none_of(story->frames, &Frame::is_overset);
  });
  return pages;
}

void PageChains::FlowAll(const ReflowSettings& settings, std::set<uint32_t>& pages) {
  const uint32_t count = PDFDoc(RefPtr<SDF::Document>(&m_session.GetDocument())).GetPageCount();
  // The order matters: Carry marks the story of the later page as changed, and so the loop takes
  // it up when it arrives there. One pass is enough for a chain over many pages.
  for (uint32_t page = 1; page <= count; ++page) {
    const Story* const story = m_session.FindStory(page);
    for (size_t i = 0; story && story->is_changed && i < story->frames.size(); ++i) {
      const std::optional<End> next = HasMovedLines(*story, i) ? FindNext(page, i) : std::nullopt;
      const std::optional<End> end = next ? FindEnd(page, i) : std::nullopt;
      if (!end) continue;
      pages.insert(next->page);
      SetLines(*end);
      // Carry doesn't reflow a frame to which it has appended lines, so they are set here. That
      // may make the frame overset, which the next test then sees.
      if (!story->frames[i].is_overset && BringBack(*end, *next)) SetLines(*end);
      if (!story->frames[i].is_overset || MoveOn(*end, *next)) continue;
      Story& own = *m_session.FindStory(page);  // it has to make its text fit
      own.frames[i].is_regrouped = true;
      Reflow(own, settings, m_divider);
    }
  }
}

std::optional<PageChains::End> PageChains::FindEnd(uint32_t page, size_t number) const {
  const Story& story = *m_session.FindStory(page);
  const Frame& frame = story.frames[number];
  const TextLine& first = GetFirstLine(story, number);
  const std::optional<Rect> box = frame.mark ? ReadFrameBox(**frame.mark, first.along) : std::nullopt;
  if (!box || first.y > box->y2 || first.y < box->y1) return {};  // somebody has moved the text without its mark
  constexpr double kRounding = 0.5;
  // Leaves half a unit for rounding: with the box ending at 72, a baseline at 71.6 still counts as
  // inside.
  return End{page, number, box->y1 - kRounding};
}

std::optional<PageChains::End> PageChains::FindNext(uint32_t page, size_t number) const {
  const Story& story = *m_session.FindStory(page);
  const Frame& frame = story.frames[number];
  const std::optional<uint32_t> next = frame.mark && !frame.growth ? ReadNextPage(**frame.mark) : std::nullopt;
  const PDFDoc doc{RefPtr<SDF::Document>(&m_session.GetDocument())};
  // The next page must come later. This rules out circles and frames that continue on their own
  // page, and FlowAll relies on it.
  if (!next || *next <= page || *next > doc.GetPageCount()) return {};
  const uint32_t id = ReadNextFrameId(**frame.mark);
  const Story& other = GetStory(m_session, *next);
  const auto found = std::ranges::find(other.frames, id, &Frame::id);
  if (id == 0 || found == other.frames.end()) return {};
  const auto place = static_cast<size_t>(found - other.frames.begin());
  const TextLine &own = GetFirstLine(story, number), &first = GetFirstLine(other, place);
  // Lines of another direction, or ones that run from the right, can't take over the text, so such
  // a chain counts as ended.
  if (own.along != first.along || own.runs_from_right || first.runs_from_right) return {};
  return FindEnd(*next, place);
}

// At their full size, in no more room than the frame has
void PageChains::SetLines(const End& end) {
  Story& story = *m_session.FindStory(end.page);
  Frame& frame = story.frames[end.frame];
  frame.is_regrouped = true;
  // The room beneath the last baseline: at 100 with the bottom at 71.5, that is 28.5. It is
  // negative when the text already goes past the bottom.
  frame.below = GetLastLine(story, end.frame).y - end.bottom;
  Reflow(story, {.open_frame = end.frame}, m_divider);
}

bool PageChains::MoveOn(const End& end, const End& next) {
  Story& story = *m_session.FindStory(end.page);
  std::vector<ParagraphTexts> texts = TakeText(story);
  // Carry changes the lines it gets even when it fails, so the way back is this copy and not the
  // lines that were taken out.
  const ParagraphTexts old = texts[end.frame];
  ParagraphTexts rest = TakeFrom(texts[end.frame], end.bottom);
  const bool has_moved = !rest.empty() && Carry(end, next, rest, true);
  if (has_moved)
    story.frames[end.frame].is_overset = false;
  else
    texts[end.frame] = old;
  PutText(story, std::move(texts));
  return has_moved;
}

bool PageChains::BringBack(const End& end, const End& next) {
  const Story& story = *m_session.FindStory(end.page);
  Story& other = *m_session.FindStory(next.page);
  const Paragraph &last = story.paragraphs[story.frames[end.frame].end - 1],
                  &first_paragraph = other.paragraphs[other.frames[next.frame].begin];
  const TextLine &line = GetLastLine(story, end.frame), &first_line = GetFirstLine(other, next.frame);
  // Even without a free line, the next frame's first word may fit behind the last one if both
  // frames hold parts of the same named paragraph. Then one line is fetched, and the reflow sorts
  // out how much of it stays.
  const bool has_room_for_word = !last.name.empty() && last.name == first_paragraph.name &&
                                 line.end + last.blank + MeasureFirstWord(first_line) < last.column.end;
  constexpr double kMostLines = 1000;
  // With the last baseline at 120, the bottom at 71.5 and a spacing of 14, this gives 3.46, so 3
  // lines. Without spacing there is nothing to divide by, and the count is 0.
  const double lines = last.spacing > 0 ? std::clamp((line.y - end.bottom) / last.spacing, 0., kMostLines) : 0;
  const size_t count = std::max<size_t>(static_cast<size_t>(lines), has_room_for_word);
  if (count == 0) return false;
  const double top = GetFirstLine(other, next.frame).y;
  std::vector<ParagraphTexts> texts = TakeText(other);
  const ParagraphTexts old = texts[next.frame];
  ParagraphTexts first = TakeFirst(texts[next.frame], count);
  const bool has_moved = !first.empty() && Carry(next, end, first, false);
  if (has_moved) {
    // What is left starts at the height where the frame began before. The mark as moved lets
    // FlowAll take up this frame too when it reaches its page, so that it can fetch lines from its
    // own successor.
    texts[next.frame][0].lines[0].y = top;
    texts[next.frame][0].lines[0].is_moved = true;
  } else {
    texts[next.frame] = old;
  }
  PutText(other, std::move(texts));
  other.frames[next.frame].is_regrouped |= has_moved;
  if (has_moved) Reflow(other, {}, m_divider);
  return has_moved;
}

// The lines were taken out of their story already. False: nothing has changed.
bool PageChains::Carry(const End& source, const End& target, ParagraphTexts& texts, bool to_front) {
  Story &from = *m_session.FindStory(source.page), &to = *m_session.FindStory(target.page);
  const PageItems& items = m_session.Items(source.page);
  // Carrying adds dresses and letters to the target story, and TakeText takes its lines out.
  // Putting this copy back undoes both.
  const Story before = to;
  std::vector<ParagraphTexts> others = TakeText(to);
  ParagraphTexts& frame = others[target.frame];
  // The line next to the seam lends its look: the first one when text comes in front, the last one
  // when it comes behind. If it has nothing but blanks, there is no model, and nothing is carried.
  const TextLine& beside = to_front ? frame.front().lines.front() : frame.back().lines.back();
  const double top = frame.front().lines.front().y, old_scale = beside.old_scale;
  const auto is_letter = [](const Letter& letter) { return !letter.IsBlank(); };
  const auto first = std::ranges::find_if(beside.letters, is_letter);
  const auto last = std::find_if(beside.letters.rbegin(), beside.letters.rend(), is_letter);
  bool is_done = first != beside.letters.end();
  std::vector<int32_t> removed;
  if (is_done) {
    LetterCarrier carrier(from, items, to, to_front ? *first : *last, !to_front, m_fonts);
    for (ParagraphText& text : texts)
      for (TextLine& line : text.lines) {
        // Notes the old positions before the carrier overwrites them. New letters aren't on the
        // page yet, so there is nothing to remove for them.
        const auto remove = [&removed](const Letter& letter) {
          if (!letter.IsBlank() && !letter.IsNew()) removed.push_back(letter.position);
        };
        std::ranges::for_each(line.letters, remove);
        if (line.hyphen) remove(*line.hyphen);
        is_done = is_done && carrier.Carry(line, old_scale);
      }
  }
  if (!is_done) {
    to = before;
    return false;
  }
  const auto get_edges = [](const Story& story, const Frame& own) {
    const Rect box = ReadFrameBox(**own.mark, {1, 0}).value_or(story.page.GetCropBox());
    return Stretch{box.x1, box.x2};
  };
  for (ParagraphText& text : texts)
    Fit(text, get_edges(from, from.frames[source.frame]), get_edges(to, to.frames[target.frame]), top);
  if (to_front) {
    Append(texts, std::move(frame));
    frame = std::move(texts);
  } else {
    Append(frame, std::move(texts));
  }
  PutText(to, std::move(others));
  to.frames[target.frame].is_regrouped = to.is_changed = from.is_changed = true;
  // The source page loses its letters after all of them have arrived, so a failed attempt deletes
  // nothing.
  from.removed.insert(from.removed.end(), removed.begin(), removed.end());
  if (to_front) Reflow(to, {}, m_divider);
  return true;
}

}  // namespace qox::PDF::Editor
