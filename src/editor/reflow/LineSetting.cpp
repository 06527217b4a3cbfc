#include "editor/reflow/LineSetting.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

constexpr double kRounding = 0.01;

void TrimBlanks(TextLine& line) {
  while (!line.letters.empty() && line.letters.back().IsBlank()) line.letters.pop_back();
  const auto first = std::ranges::find_if(line.letters, [](const Letter& letter) { return !letter.IsBlank(); });
  line.letters.erase(line.letters.begin(), first);
}

double GetRoom(const Story& story, const Paragraph& paragraph, uint32_t i) {
  const Stretch line = story.lines[i].GetStretch();
  if (paragraph.alignment == Alignment::centre) return paragraph.column.end - paragraph.column.begin;
  return (paragraph.end - paragraph.begin > 1 ? std::max(paragraph.column.end, line.end) : GetFarLimit(story, i)) -
         line.begin;
}

// A justified line goes on ending where it did, as long as its blanks look well.
bool SpreadBlanks(const Paragraph& paragraph, TextLine& line, double width) {
  const double missing = line.end - line.begin - width;
  constexpr double kNarrowest = 0.75, kWidest = 2.5;
  const auto blanks = static_cast<double>(std::ranges::count_if(line.letters, &Letter::CanStretch));
  if (blanks == 0 && std::abs(missing) > kRounding) return false;
  const double stretch = blanks == 0 ? 0 : missing / blanks;
  for (const Letter& letter : line.letters) {
    const double blank = letter.advance + stretch;
    if (letter.CanStretch() && std::abs(stretch) > kRounding &&
        (blank < kNarrowest * paragraph.blank || blank > kWidest * paragraph.blank))
      return false;
  }
  PlaceLetters(line, line.begin, stretch);
  return true;
}

void Place(const Paragraph& paragraph, TextLine& line, double width) {
  double begin = line.begin;
  if (paragraph.alignment == Alignment::centre) begin = (line.begin + line.end - width) / 2;
  if ((paragraph.alignment == Alignment::right) != line.runs_from_right) begin = line.end - width;
  PlaceLetters(line, begin, 0);
}

void PlaceWithTabs(TextLine& line) {
  double pen = line.begin;
  line.is_moved = true;
  for (size_t i = 0; i < line.letters.size(); ++i) {
    Letter& letter = line.letters[i];
    letter.x = pen;
    if (letter.IsTab() && i + 1 < line.letters.size()) {
      constexpr double kLeastGap = 0.5;
      pen = std::max(letter.GetStop(), pen + kLeastGap * line.size);
      letter.advance = pen - letter.x;
    } else {
      pen += letter.advance;
    }
  }
  line.end = pen;
}

}  // namespace

double MeasureLetters(const TextLine& line) {
  return std::accumulate(line.letters.begin(), line.letters.end(), line.hyphen ? line.hyphen->advance : 0.,
                         [](double width, const Letter& letter) { return width + letter.advance; });
}

void PlaceLetters(TextLine& line, double begin, double stretch) {
  line.begin = line.end = begin;
  line.is_moved = true;
  for (size_t i = 0; i < line.letters.size(); ++i) {
    Letter& letter = line.letters[i];
    letter.x = line.end;
    const bool ends_code = !letter.IsBlank() && (letter.IsNew() || i + 1 == line.letters.size() ||
                                                 line.letters[i + 1].position != letter.position);
    line.end += (letter.advance + (ends_code ? line.tracking : 0)) * line.scale + (letter.CanStretch() ? stretch : 0);
  }
  if (!line.hyphen) return;
  line.hyphen->x = line.end;
  line.end += line.hyphen->advance * line.scale;
}

bool KeepWords(Story& story, const Paragraph& paragraph, uint32_t i) {
  TextLine& line = story.lines[i];
  if (line.scale != 1 || line.tracking != 0 || line.hyphen) return false;
  TrimBlanks(line);
  const double width = MeasureLetters(line), room = GetRoom(story, paragraph, i);
  const bool is_last = i + 1 == paragraph.end;
  if (paragraph.alignment == Alignment::full && !is_last) return SpreadBlanks(paragraph, line, width);
  constexpr double kOverhang = 0.05;  // of the size: as much as a word loses with its kerning
  if (width > room + kOverhang * line.size) return false;
  if (!is_last && width < line.end - line.begin - kRounding &&
      width + paragraph.blank + MeasureFirstWord(story.lines[i + 1]) < room)
    return false;
  Place(paragraph, line, width);
  return true;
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
  double rest = line.end - line.begin - MeasureLetters(line);
  constexpr double kMostDots = 500;
  if (!(pitch > 0) || rest + width < pitch || rest > kMostDots * pitch) return false;

  const size_t first = begin;
  for (; rest < -kRounding && begin + 1 < end; ++begin) {
    if (!letters[begin].IsBlank() && !letters[begin].IsNew()) story.removed.push_back(letters[begin].position);
    rest += letters[begin].advance;
  }
  letters.erase(at(first), at(begin));
  end -= begin - first;
  if (rest >= pitch) {
    const std::optional<Letter> dot = divider.MakeSign(U'.', story, line, letters[end - 1]);
    if (!dot) return false;
    constexpr double kApart = 0.1;  // of their distance: then something stands between them
    const bool are_apart = pitch - dot->advance > kApart * pitch;
    const double step = are_apart ? pitch : dot->advance;
    Letters more;
    for (; rest >= step; rest -= step) {
      if (are_apart) more.push_back({.advance = pitch - dot->advance});
      more.push_back(*dot);
    }
    letters.insert(at(end), more.begin(), more.end());
  }
  letters[first - 1].advance += rest;
  PlaceLetters(line, line.begin, 0);
  return true;
}

bool SetLine(Story& story, const Paragraph& paragraph, uint32_t i, const ReflowSettings& settings) {
  TextLine& line = story.lines[i];
  if (line.HasTab()) {
    PlaceWithTabs(line);
    return true;
  }
  TrimBlanks(line);
  const double width = MeasureLetters(line), room = GetRoom(story, paragraph, i);
  if (paragraph.alignment == Alignment::full && i + 1 < paragraph.end && SpreadBlanks(paragraph, line, width))
    return true;
  line.scale = settings.mode != ReflowMode::text && width > room && room > 0
                   ? std::max(settings.fitting.smallest, room / width)
                   : 1;
  Place(paragraph, line, width * line.scale);
  return settings.mode == ReflowMode::text || width * line.scale <= room + kRounding;
}

}  // namespace qox::PDF::Editor
