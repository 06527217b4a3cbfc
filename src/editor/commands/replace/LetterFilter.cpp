#include "editor/commands/replace/LetterFilter.h"

#include <algorithm>
#include <cmath>

#include "base/text/Wildcard.h"
#include "editor/fonts/EditFonts.h"
#include "tools/content/ShownText.h"

namespace qox::PDF::Editor {
namespace {

bool FitsName(const std::string& pattern, const std::string& name) {
  return pattern.find_first_of("*?") == pattern.npos ? GetPlainFontName(pattern) == name
                                                     : WildcardMatch(WildcardToRegex(pattern, false), name);
}

bool FitsInk(const std::optional<TextCriteria::Ink>& wanted, bool is_painted, const ColorSpace& space,
             const ColorPt& color) {
  if (!wanted) return true;
  if (!wanted->colour || !is_painted) return !wanted->colour && !is_painted;
  if (!space || space.GetType() == ColorSpace::e_pattern) return false;
  ColorPt rgb;
  space.Convert2RGB(color, rgb);
  constexpr double kNear = 12;
  for (int i = 0; i < 3; ++i)
    if (std::abs(rgb[i] * 255 - (*wanted->colour)[static_cast<size_t>(i)]) > kNear) return false;
  return true;
}

bool FitsText(const Element& text, const TextCriteria& wanted) {
  const GState& state = text.GetGState();
  const Font& font = state.GetFont();
  if (!font) return false;
  const std::string name = font.GetName().ToStdString();
  const FontSupport::FontFaceInfo face = FontSupport::FontFaceInfo::FromName(name);
  constexpr uint32_t kSemibold = 5;
  if (!wanted.font.empty() && !FitsName(wanted.font, GetPlainFontName(name))) return false;
  if (!wanted.family.empty() && !FitsName(wanted.family, GetFontFamily(name))) return false;
  if (wanted.is_bold && *wanted.is_bold != (face.WeightCode() >= kSemibold)) return false;
  if (wanted.is_italic && *wanted.is_italic != face.IsItalic()) return false;
  if (wanted.size) {
    constexpr double kSame = 0.1;
    const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
    if (std::abs(std::abs(state.GetFontSize()) * std::hypot(place.m_c, place.m_d) - *wanted.size) > kSame) return false;
  }
  const uint32_t mode = state.GetTextRenderMode() & 3;  // 0 fills, 1 strokes, 2 does both
  return FitsInk(wanted.fill, mode == 0 || mode == 2, state.GetFillColorSpace(), state.GetFillColor()) &&
         FitsInk(wanted.stroke, mode == 1 || mode == 2, state.GetStrokeColorSpace(), state.GetStrokeColor());
}

}  // namespace

LetterFilter::LetterFilter(const Page& page, const TextCriteria& criteria) {
  ShownText().Read(page, [&](const Element& text, int32_t position) {
    const bool fits = FitsText(text, criteria);
    if (m_parts.empty() || m_parts.back().fits != fits) m_parts.push_back({position, fits});
  });
}

bool LetterFilter::Fits(const Letter& letter) const {
  const auto next = std::ranges::upper_bound(m_parts, letter.position, {}, &Part::position);
  return next != m_parts.begin() && next[-1].fits;
}

std::vector<StoryHit> LetterFilter::Choose(const Story& story, std::vector<StoryHit> hits) const {
  std::erase_if(hits, [&](const StoryHit& hit) {
    return !std::ranges::all_of(hit, [&](const HitLine& part) {
      return std::ranges::all_of(part.letters, [&](uint32_t i) {
        const Letter& letter = story.lines[part.line].letters[i];
        return letter.IsBlank() || Fits(letter);
      });
    });
  });
  return hits;
}

std::vector<StoryHit> LetterFilter::FindAll(const Story& story) const {
  std::vector<StoryHit> hits;
  for (const Paragraph& paragraph : story.paragraphs) {
    bool goes_on = false;
    for (uint32_t line = paragraph.begin; line < paragraph.end; ++line) {
      const std::vector<Letter>& letters = story.lines[line].letters;
      for (uint32_t i = 0; i < letters.size(); ++i) {
        if (letters[i].IsBlank()) continue;
        if (!Fits(letters[i])) {
          goes_on = false;
          continue;
        }
        if (!goes_on) hits.emplace_back();
        goes_on = true;
        StoryHit& hit = hits.back();
        if (hit.empty() || hit.back().line != line) hit.push_back({line, {}});
        std::vector<uint32_t>& chosen = hit.back().letters;
        for (uint32_t k = chosen.empty() ? i : chosen.back() + 1; k <= i; ++k) chosen.push_back(k);  // blanks, too
      }
    }
  }
  return hits;
}

}  // namespace qox::PDF::Editor
