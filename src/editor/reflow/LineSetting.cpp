/*
 * Gives the letters of a line their places after its text has changed, and tells whether it still
 * fits. Widths come from the advances of the letters, never from their old places, while begin and
 * end of the line still tell what it filled before. KeepWords, FitLeader and SetLine measure
 * first, compare with that or with the room of the paragraph, and then let PlaceLetters set
 * everything in one pass. PlaceLetters overwrites begin and end, so whatever needs the old ones
 * must read them before.
 */
#include "editor/reflow/LineSetting.h"

#include <algorithm>
#include <cmath>

#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

constexpr double kRounding = 0.01;

// A tab that aligns text stays at the beginning, as the text behind it gets its place from it. A
// line of blanks becomes empty.
void TrimBlanks(TextLine& line) {
  while (!line.letters.empty() && line.letters.back().IsBlank()) line.letters.pop_back();
  const auto first =
      std::ranges::find_if(line.letters, [](const Letter& letter) { return !letter.IsBlank() || letter.AlignsText(); });
  line.letters.erase(line.letters.begin(), first);
}

// Letters with the same position share one code, and tracking is added once, behind the last of
// them. New letters count one by one, blanks not at all.
bool EndsCode(const Letters& letters, size_t i) {
  return !letters[i].IsBlank() &&
         (letters[i].IsNew() || i + 1 == letters.size() || letters[i + 1].position != letters[i].position);
}

// At the size that they have on the line
double GetAdvance(const TextLine& line, size_t i) {
  return (line.letters[i].advance + (EndsCode(line.letters, i) ? line.tracking : 0)) * line.scale;
}

// Where the text behind a tab begins, when what is before it ends at the place
double FindBehindTab(const TextLine& line, size_t tab, double end) {
  constexpr double kLeastGap = 0.5;  // of the size
  // With a size of 10, a text that ends at 120 and a stop at 118, what follows begins at 125: the
  // stop gives way, so that texts don't touch. A tab that begins the line needs no such gap.
  double stop = line.letters[tab].GetStop();
  if (line.letters[tab].AlignsText()) {
    double width = 0;
    size_t behind = tab + 1;
    for (; behind < line.letters.size() && !line.letters[behind].IsTab(); ++behind) width += GetAdvance(line, behind);
    stop -=
        width * GetShareBeforeStop(line.letters[tab].gap, std::span(line.letters).subspan(tab + 1, behind - tab - 1));
  }
  return std::max(stop, tab == 0 ? end : end + kLeastGap * line.size * line.scale);
}

// The first letter that may move when the line is stretched
size_t FindStretched(const TextLine& line) {
  const auto tab =
      std::find_if(line.letters.rbegin(), line.letters.rend(), [](const Letter& one) { return one.IsTab(); });
  if (tab == line.letters.rend()) return 0;
  // Text behind a tab that aligns it hangs on its stop, so no blank of the line may stretch.
  // Behind another tab, base() is already the letter after it.
  return tab->AlignsText() ? line.letters.size() : static_cast<size_t>(tab.base() - line.letters.begin());
}

// From the edge at which the line begins
double GetRoom(const Story& story, const Paragraph& paragraph, uint32_t i) {
  const Stretch line = story.lines[i].GetStretch();
  if (paragraph.alignment == Alignment::centre || paragraph.alignment == Alignment::right)
    return paragraph.column.end - paragraph.column.begin;
  // A single line shows no edge of its column, so its limit is looked up elsewhere. With several,
  // a line that already reaches beyond the column keeps its end.
  const double far =
      paragraph.end - paragraph.begin > 1 ? std::max(paragraph.column.end, line.end) : GetFarLimit(story, i);
  return StopAtRule(story, paragraph.begin, paragraph.end, far) - line.begin;
}

// A justified line goes on ending where it did, as long as its blanks look well.
bool SpreadBlanks(const Paragraph& paragraph, TextLine& line, double width) {
  // Negative when the text has grown: then the blanks become narrower. With 6 points missing and 4
  // blanks, each gets 1.5.
  const double missing = line.end - line.begin - width;
  constexpr double kNarrowest = 0.75, kWidest = 2.5;
  const uint32_t blanks = CountStretched(line);
  if (blanks == 0 && std::abs(missing) > kRounding) return false;
  const double stretch = blanks == 0 ? 0 : missing / blanks;
  // All blanks are checked before a letter moves, so a refusal leaves the line as it was. When
  // nothing needs to stretch, odd blanks that were there before are accepted.
  for (size_t i = FindStretched(line); i < line.letters.size(); ++i) {
    const double blank = line.letters[i].advance + stretch;
    if (line.letters[i].CanStretch() && std::abs(stretch) > kRounding &&
        (blank < kNarrowest * paragraph.blank || blank > kWidest * paragraph.blank))
      return false;
  }
  PlaceLetters(line, line.begin, stretch);
  return true;
}

void Place(const Paragraph& paragraph, TextLine& line, double width) {
  double begin = line.begin;
  if (!line.HasTab()) {
    if (paragraph.alignment == Alignment::centre) begin = (line.begin + line.end - width) / 2;
    const bool ends_at_far =
        paragraph.alignment == Alignment::right || (paragraph.alignment == Alignment::full && paragraph.ends_at_far);
    // The end is what stays when just one of both is true, as the far edge of text that runs from
    // the right is its left one. A right-aligned line from 100 to 200 that is now 80 wide begins
    // at 120.
    if (ends_at_far != line.runs_from_right) begin = line.end - width;
  }
  PlaceLetters(line, begin, 0);
}

// As many as have room. What the old ones leave between them stays.
Letters MakeDots(const Letter& dot, double pitch, double& room) {
  constexpr double kApart = 0.1;  // of their distance: then something stands between them
  // With a pitch of 5 and dots 2.5 wide, a room of 23 takes 4 dots, each behind a blank of 2.5,
  // and leaves 3 for the caller.
  const bool are_apart = pitch - dot.advance > kApart * pitch;
  const double step = are_apart ? pitch : dot.advance;
  Letters dots;
  if (!(step > 0)) return dots;
  for (; room >= step; room -= step) {
    if (are_apart) dots.push_back({.advance = pitch - dot.advance});
    dots.push_back(dot);
  }
  return dots;
}

// Keeps a tiny pitch from filling a line with a huge number of dots.
constexpr double kMostDots = 500;

}  // namespace

// The stretch goes into the places only, not into the advances, so measuring the line again gives
// its natural width. A tab does get a new advance, divided by the scale because GetAdvance
// multiplies by it.
void PlaceLetters(TextLine& line, double begin, double stretch) {
  line.begin = line.end = begin;
  line.is_moved = true;
  const size_t stretched = stretch == 0 ? 0 : FindStretched(line);
  for (size_t i = 0; i < line.letters.size(); ++i) {
    Letter& letter = line.letters[i];
    letter.x = line.end;
    if (letter.IsTab()) {
      line.end = FindBehindTab(line, i, line.end);
      letter.advance = (line.end - letter.x) / line.scale;
    } else {
      line.end += GetAdvance(line, i) + (letter.CanStretch() && i >= stretched ? stretch : 0);
    }
  }
  if (!line.hyphen) return;
  line.hyphen->x = line.end;
  line.end += line.hyphen->advance * line.scale;
}

uint32_t CountStretched(const TextLine& line) {
  return static_cast<uint32_t>(std::count_if(line.letters.begin() + static_cast<ptrdiff_t>(FindStretched(line)),
                                             line.letters.end(), [](const Letter& one) { return one.CanStretch(); }));
}

double MeasureLine(const TextLine& line) {
  // The width of a tab depends on where the line begins and on what is before it, so a copy is set
  // to find out.
  if (line.HasTab()) {
    TextLine set = line;
    PlaceLetters(set, line.begin, 0);
    return set.end - set.begin;
  }
  double width = line.hyphen ? line.hyphen->advance * line.scale : 0;
  for (size_t i = 0; i < line.letters.size(); ++i) width += GetAdvance(line, i);
  return width;
}

bool KeepWords(Story& story, const Paragraph& paragraph, uint32_t i) {
  TextLine& line = story.lines[i];
  if (line.scale != 1 || line.tracking != 0 || line.hyphen) return false;
  TrimBlanks(line);
  const double width = MeasureLine(line), room = GetRoom(story, paragraph, i);
  const bool is_last = i + 1 == paragraph.end;
  // When the paragraph goes on in another frame, its last line here isn't the end of the text and
  // is justified too.
  if (paragraph.alignment == Alignment::full && (!is_last || paragraph.goes_on))
    return SpreadBlanks(paragraph, line, width);
  constexpr double kOverhang = 0.1;  // of the size: as much as a word loses with its kerning
  if (width > room + kOverhang * line.size) return false;
  const double old = line.end - line.begin;
  if (!is_last && width < old - kRounding) {
    // Where there was room before, somebody wants the next word on its line.
    const double next = paragraph.blank + MeasureFirstWord(story.lines[i + 1]);
    // With a room of 200, an old width of 190, a new one of 170 and 25 for the next word, the word
    // fits now (195) but didn't before (215), so the words must be divided anew.
    if (width + next < room && old + next >= room) return false;
  }
  Place(paragraph, line, width);
  return true;
}

// There must be a line behind this one. Neither of them is changed.
bool HasRoomForNext(const Story& story, const Paragraph& paragraph, uint32_t i) {
  const TextLine &line = story.lines[i], &next = story.lines[i + 1];
  // Justified lines look well as they are.
  if (paragraph.alignment == Alignment::full || line.scale != 1 || line.tracking != 0 || line.hyphen ||
      line.letters.empty() || next.letters.empty())
    return false;
  constexpr double kApart = 0.5;  // of the size: with less, the word could have stood there before
  return MeasureLine(line) + paragraph.blank + MeasureFirstWord(next) + kApart * line.size <
         GetRoom(story, paragraph, i);
}

bool FitLeader(Story& story, uint32_t number, WordDivider& divider) {
  TextLine& line = story.lines[number];
  auto [begin, end] = line.FindLeader();
  if (begin == end || line.scale != 1 || line.tracking != 0 || line.hyphen) return false;
  Letters& letters = line.letters;
  const auto at = [&letters](size_t i) { return letters.begin() + static_cast<ptrdiff_t>(i); };
  double dots = 0, width = 0;
  for (size_t i = begin; i < end; ++i) {
    dots += !letters[i].IsBlank();
    width += letters[i].advance;
  }
  const double pitch = width / dots;
  double rest = line.end - line.begin - MeasureLine(line);
  // Written this way, the first test also catches a pitch that is no number, from a leader without
  // width. The second one gives up when not even a single dot would have room.
  if (!(pitch > 0) || rest + width < pitch || rest > kMostDots * pitch) return false;

  const size_t first = begin;
  // Dots go from the front, so those that are left keep their distance to the text behind them.
  // With letters of 5 and a rest of -12, three go and 3 is left. At least one letter stays.
  for (; rest < -kRounding && begin + 1 < end; ++begin) {
    if (!letters[begin].IsBlank() && !letters[begin].IsNew()) story.removed.push_back(letters[begin].position);
    rest += letters[begin].advance;
  }
  letters.erase(at(first), at(begin));
  end -= begin - first;
  if (rest >= pitch) {
    const std::optional<Letter> dot = divider.MakeSign(U'.', story, line, letters[end - 1]);
    if (!dot) return false;
    const Letters more = MakeDots(*dot, pitch, rest);
    letters.insert(at(end), more.begin(), more.end());
  }
  // What is too little for a dot widens the letter in front of the leader, so there must be one.
  // This way the line ends where it did.
  letters[first - 1].advance += rest;
  PlaceLetters(line, line.begin, 0);
  return true;
}

void FillWithDots(Story& story, TextLine& line, size_t tab, const Letter& old, double pitch, WordDivider& divider) {
  // The advance is what PlaceLetters gave the tab, so the line must have been set before.
  double room = line.letters[tab].advance;
  const std::optional<Letter> dot = divider.MakeSign(U'.', story, line, old);
  if (!dot || room > kMostDots * pitch) return;
  const Letters dots = MakeDots(*dot, pitch, room);
  // A tab 63 wide with a pitch of 5 becomes a fixed blank of 3 and 12 dots: together as wide as
  // before.
  line.letters[tab] = {.gap = Gap::fixed, .x = line.letters[tab].x, .advance = room};
  line.letters.insert(line.letters.begin() + static_cast<ptrdiff_t>(tab) + 1, dots.begin(), dots.end());
  PlaceLetters(line, line.begin, 0);
}

bool SetLine(Story& story, const Paragraph& paragraph, uint32_t i, const ReflowSettings& settings) {
  TextLine& line = story.lines[i];
  TrimBlanks(line);
  line.scale = 1;
  const double width = MeasureLine(line), room = GetRoom(story, paragraph, i);
  if (paragraph.alignment == Alignment::full && i + 1 < paragraph.end && SpreadBlanks(paragraph, line, width))
    return true;
  // A width of 200 in a room of 180 gives a scale of 0.9. If the smallest is 0.95, the line stays
  // 190 wide, is placed all the same, and the result is false.
  if (settings.mode != ReflowMode::text && width > room && room > 0)
    line.scale = std::max(settings.fitting.smallest, room / width);
  // Measured again, as tabs don't shrink along with the scale.
  const double set = MeasureLine(line);
  Place(paragraph, line, set);
  return settings.mode == ReflowMode::text || set <= room + kRounding;
}

}  // namespace qox::PDF::Editor
