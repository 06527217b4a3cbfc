#include "editor/translate/StyledParagraph.h"

#include <algorithm>
#include <cmath>

#include "annots/text/AppearanceText.h"
#include "base/core/StringConcat.h"
#include "editor/reflow/Pieces.h"
#include "editor/reflow/WordOrder.h"
#include "editor/story/edit/LetterEdits.h"
#include "tools/content/ShownText.h"

namespace qox::PDF::Editor {
namespace {

std::u32string ToDrawn(const std::u32string& text) {
  const std::vector<uint32_t> units(text.begin(), text.end());
  return ToDrawnOrder(FromUtf32(units.data(), static_cast<int>(units.size()))).ConvertToUtf32();
}

// By the positions of the letters behind them
std::map<int32_t, Letter> FindTabs(const Story& story, const Paragraph& paragraph) {
  std::map<int32_t, Letter> tabs;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    const TextLine& line = story.lines[i];
    for (size_t k = 1; k < line.letters.size() && !line.runs_from_right; ++k)
      if (line.letters[k - 1].IsTab()) tabs.emplace(line.letters[k].position, line.letters[k - 1]);
  }
  return tabs;
}

}  // namespace

StyledParagraph::Looks::Looks(const Page& page) {
  ShownText().Read(page, [this](const Element& text, int32_t position) {
    const GState& state = text.GetGState();
    const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
    std::string look = StringPrintf("%p %.1f", static_cast<const void*>(state.GetFontObj()),
                                    std::abs(state.GetFontSize()) * std::hypot(place.m_c, place.m_d));
    if (const ColorSpace& space = state.GetFillColorSpace(); space && space.GetType() != ColorSpace::e_pattern) {
      ColorPt rgb;
      space.Convert2RGB(state.GetFillColor(), rgb);
      look += StringPrintf(" %.2f %.2f %.2f", rgb[0], rgb[1], rgb[2]);
    }
    if (m_looks.empty() || m_looks.back().second != look) m_looks.emplace_back(position, std::move(look));
  });
}

const std::string& StyledParagraph::Looks::Get(int32_t position) const {
  static const std::string kNone;
  const auto next = std::ranges::upper_bound(m_looks, position, {}, &std::pair<int32_t, std::string>::first);
  return next == m_looks.begin() ? kNone : next[-1].second;
}

StyledParagraph::StyledParagraph(Story& story, size_t number, const Looks& looks, WordDivider& divider)
    : m_story(story), m_number(number) {
  const Paragraph& paragraph = story.paragraphs[number];
  const Pieces text = CutIntoPieces(story, paragraph, paragraph.begin, divider);
  // The look of most letters comes first, so that it has the number 0.
  std::map<std::string, size_t> counts;
  const auto get_look = [&](const Letter& letter) {
    return looks.Get(letter.position) + ' ' + std::to_string(letter.covers);
  };
  for (const Piece& piece : text.pieces)
    for (const Letter& letter : piece.letters) ++counts[get_look(letter)];
  if (counts.empty()) return;
  const std::string& usual = std::ranges::max_element(counts, {}, [](const auto& look) { return look.second; })->first;
  for (const Piece& piece : text.pieces)
    if (const auto letter = std::ranges::find(piece.letters, usual, get_look);
        m_known.empty() && letter != piece.letters.end()) {
      m_known.push_back(usual);
      m_models.push_back(*letter);
    }
  const std::map<int32_t, Letter> tabs = FindTabs(story, paragraph);
  for (const Piece& piece : text.pieces) {
    if (!m_runs.empty() && piece.joint == Joint::blank) {
      const auto tab = tabs.find(piece.letters.front().position);
      m_runs.back().text += tab == tabs.end() ? U' ' : U'\t';
      if (tab != tabs.end()) m_tabs.push_back(tab->second);
    }
    if (!m_runs.empty() && piece.joint == Joint::old_hyphen) m_runs.back().text.pop_back();
    std::vector<Letter> letters = piece.letters;
    if (RunsFromRight(letters)) std::ranges::reverse(letters);
    for (const Letter& letter : letters) Add(letter, get_look(letter));
  }
}

void StyledParagraph::Add(const Letter& letter, const std::string& look) {
  const auto known = std::ranges::find(m_known, look);
  const auto style = static_cast<uint32_t>(known - m_known.begin());
  if (known == m_known.end()) {
    m_known.push_back(look);
    m_models.push_back(letter);
  }
  if (m_runs.empty() || m_runs.back().style != style) {
    const bool takes_blank = style == 0 && !m_runs.empty() && m_runs.back().text.ends_with(U' ');
    if (takes_blank) m_runs.back().text.pop_back();
    m_runs.push_back({style, takes_blank ? U" " : U""});
  }
  const bool is_character = letter.unit < 0xD800 || (letter.unit > 0xDFFF && letter.unit <= 0x10FFFF);
  m_runs.back().text += is_character ? letter.unit : U'\uFFFD';
}

std::u32string StyledParagraph::GetText() const {
  std::u32string text;
  for (const TextRun& run : m_runs) text += run.text;
  return text;
}

bool StyledParagraph::Set(const std::vector<TextRun>& runs, FontChoice& fonts) {
  if (m_models.empty()) return false;
  Paragraph& paragraph = m_story.paragraphs[m_number];
  // Links whose words the translation hasn't kept apart lie over all of it.
  std::vector<uint32_t> lost;
  for (const Letter& model : m_models)
    for (const uint32_t cover : m_story.cover_sets[model.covers]) lost.push_back(cover);
  for (const TextRun& run : runs)
    if (run.style < m_models.size())
      for (const uint32_t cover : m_story.cover_sets[m_models[run.style].covers]) std::erase(lost, cover);

  std::vector<std::vector<Letter>> words(1);
  const size_t old_count = m_story.added.size();
  std::map<size_t, Letter> tabs;  // by the words behind them
  size_t from_right = 0, count = 0;
  for (const TextRun& run : runs) {
    const Letter& model = m_models[run.style < m_models.size() ? run.style : 0];
    const Look* const look = m_story.FindLook(model.position);
    std::vector<uint32_t> covers = m_story.cover_sets[model.covers];
    covers.insert(covers.end(), lost.begin(), lost.end());
    std::ranges::sort(covers);
    covers.erase(std::unique(covers.begin(), covers.end()), covers.end());
    const uint32_t cover_set = m_story.cover_sets.GetNumber(covers);
    for (size_t at = 0; at < run.text.size();) {
      if (run.text[at] == U' ' || run.text[at] == U'\t') {
        if (!words.back().empty()) words.emplace_back();
        if (run.text[at] == U'\t' && tabs.size() < m_tabs.size()) tabs.emplace(words.size() - 1, m_tabs[tabs.size()]);
        ++at;
        continue;
      }
      const size_t end = std::min(run.text.find_first_of(U" \t", at), run.text.size());
      const std::u32string text = ToDrawn(run.text.substr(at, end - at));
      const LetterFont* const font = look ? fonts.Find(look->font, text) : nullptr;
      if (!font) {
        m_story.added.resize(old_count);
        return false;
      }
      const std::vector<Letter> letters =
          MakeLetters(m_story, model, paragraph.begin, {text, font, nullptr, cover_set});
      if (RunsFromRight(letters)) from_right += letters.size();
      count += letters.size();
      words.back().insert(words.back().end(), letters.begin(), letters.end());
      at = end;
    }
  }
  if (words.back().empty()) words.pop_back();

  const bool runs_from_right = 2 * from_right > count;
  if (runs_from_right) OrderWords(words, [](const std::vector<Letter>& word) { return RunsFromRight(word); });
  if (runs_from_right != m_story.lines[paragraph.begin].runs_from_right)
    paragraph.column = {-paragraph.column.end, -paragraph.column.begin};
  Letter blank{.advance = paragraph.blank};
  const std::vector<Letter>& old = m_story.lines[paragraph.begin].letters;
  if (const auto fixed = std::ranges::find(old, Gap::fixed, &Letter::gap); fixed != old.end()) blank = *fixed;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    TextLine& line = m_story.lines[i];
    ClearLine(m_story, i);
    line.runs_from_right = runs_from_right;
  }
  std::vector<Letter>& letters = m_story.lines[paragraph.begin].letters;
  for (size_t i = 0; i < words.size(); ++i) {
    const auto tab = runs_from_right ? tabs.end() : tabs.find(i);
    if (!letters.empty()) {
      if (tab != tabs.end()) blank = tab->second;
      letters.push_back(blank);
      blank = {.advance = paragraph.blank};  // only that behind the mark of a list item is fixed
    }
    letters.insert(letters.end(), words[i].begin(), words[i].end());
  }
  m_story.is_changed = true;
  return true;
}

}  // namespace qox::PDF::Editor
