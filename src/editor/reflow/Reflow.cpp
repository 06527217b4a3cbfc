#include "editor/reflow/Reflow.h"

#include <algorithm>
#include <cmath>

#include "editor/recognition/Paragraphs.h"
#include "editor/reflow/ParagraphFlow.h"
#include "editor/reflow/Room.h"

namespace qox::PDF::Editor {
namespace {

class LineSetter {
public:
  LineSetter(Story& story, const ReflowSettings& settings) : m_story(story), m_settings(settings) {}

  bool SetParagraph(size_t number) {
    Paragraph& paragraph = m_story.paragraphs[number];
    const bool has_new_alignment = m_settings.alignment && *m_settings.alignment != paragraph.alignment;
    if (has_new_alignment) paragraph.alignment = *m_settings.alignment;
    bool fits = true, can_flow = m_settings.mode == ReflowMode::paragraph;
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i)
      can_flow &= !m_story.lines[i].runs_from_right && !m_story.lines[i].HasTab();
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      if (!m_story.lines[i].is_changed) continue;
      if (!can_flow)
        fits &= SetLine(paragraph, i);
      else if (has_new_alignment || !KeepsWords(paragraph, i))
        return FlowParagraph(m_story, number, has_new_alignment ? paragraph.begin : i, m_settings.smallest) && fits;
    }
    return fits;
  }

private:
  double GetRight(const Paragraph& paragraph, uint32_t i) const {
    return paragraph.end - paragraph.begin > 1 ? std::max(paragraph.right, m_story.lines[i].end)
                                               : GetRightLimit(m_story, i);
  }

  // Whether the line goes on ending with the same word. Then it is set.
  bool KeepsWords(const Paragraph& paragraph, uint32_t i) {
    TextLine& line = m_story.lines[i];
    TrimBlanks(line);
    const double width = MeasureLetters(line), room = GetRight(paragraph, i) - line.begin;
    const bool is_last = i + 1 == paragraph.end || m_story.lines[i + 1].letters.empty();
    if (paragraph.alignment == Alignment::full && !is_last) return SpreadBlanks(paragraph, line, width);
    constexpr double kRounding = 0.01;
    if (width > room + kRounding) return false;
    if (!is_last && width < line.end - line.begin - kRounding &&
        width + paragraph.blank + MeasureFirstWord(m_story.lines[i + 1]) < room)
      return false;
    Place(paragraph, line, width);
    return true;
  }

  // A justified line goes on ending where it did, as long as its blanks look well.
  static bool SpreadBlanks(const Paragraph& paragraph, TextLine& line, double width) {
    const double missing = line.end - line.begin - width;
    constexpr double kNothing = 0.01, kNarrowest = 0.75, kWidest = 2.5;
    const auto blanks = static_cast<double>(std::ranges::count_if(line.letters, &Letter::IsBlank));
    if (blanks == 0 && std::abs(missing) > kNothing) return false;
    const double stretch = blanks == 0 ? 0 : missing / blanks;
    for (const Letter& letter : line.letters) {
      const double blank = letter.advance + stretch;
      if (letter.IsBlank() && std::abs(stretch) > kNothing &&
          (blank < kNarrowest * paragraph.blank || blank > kWidest * paragraph.blank))
        return false;
    }
    PlaceLetters(line, line.begin, stretch);
    return true;
  }

  static void Place(const Paragraph& paragraph, TextLine& line, double width) {
    double begin = line.begin;
    if (paragraph.alignment == Alignment::centre) begin = (line.begin + line.end - width) / 2;
    if (paragraph.alignment == Alignment::right || line.runs_from_right) begin = line.end - width;
    PlaceLetters(line, begin, 0);
  }

  // The rest of the line moves along. What stands behind a tab stays, as long as it can.
  bool SetLine(const Paragraph& paragraph, uint32_t i) {
    TextLine& line = m_story.lines[i];
    if (line.HasTab()) {
      PlaceWithTabs(line);
      return true;
    }
    TrimBlanks(line);
    const double width = MeasureLetters(line), room = GetRight(paragraph, i) - line.begin;
    if (paragraph.alignment == Alignment::full && i + 1 < paragraph.end && SpreadBlanks(paragraph, line, width))
      return true;
    if (m_settings.mode != ReflowMode::text && width > room && room > 0)
      line.scale = std::max(m_settings.smallest, room / width);
    Place(paragraph, line, width * line.scale);
    constexpr double kRounding = 0.01;
    return m_settings.mode == ReflowMode::text || width * line.scale <= room + kRounding;
  }

  Story& m_story;
  const ReflowSettings& m_settings;
};

}  // namespace

bool Reflow(Story& story, const ReflowSettings& settings) {
  bool fits = true;
  for (size_t i = 0; i < story.paragraphs.size(); ++i) {
    const Paragraph paragraph = story.paragraphs[i];
    const auto begin = story.lines.begin() + paragraph.begin, end = story.lines.begin() + paragraph.end;
    if (std::none_of(begin, end, [](const TextLine& line) { return line.is_changed; })) continue;
    fits &= LineSetter(story, settings).SetParagraph(i);
    for (uint32_t line = story.paragraphs[i].begin; line < story.paragraphs[i].end; ++line)
      story.lines[line].is_changed = false;
  }
  return fits;
}

}  // namespace qox::PDF::Editor
