/*
 * Finds and adds what the letters of a story refer to, and examines lines for tabs and leaders.
 * Letters carry only small numbers: AddLetter and AddDress give them out as places in the lists of
 * the story, and GetFont and GetDress follow them back. Old letters get their font by their
 * position in the looks, which have to be sorted for that.
 */
#include "editor/story/Story.h"

#include <algorithm>

namespace qox::PDF::Editor {
namespace {

bool IsSame(const std::optional<Paint>& a, const std::optional<Paint>& b) {
  if (!a || !b) return !a && !b;
  if (!a->space || !b->space) return !a->space && !b->space;
  if (a->space.GetSDFObj() != b->space.GetSDFObj() || a->space.GetType() != b->space.GetType()) return false;
  for (int i = 0; i < a->space.GetComponentNum(); ++i)
    if (a->color[i] != b->color[i]) return false;
  return true;
}

bool IsSame(const Dress& a, const Dress& b) {
  return a.size == b.size && a.width == b.width && a.rise == b.rise && a.spacing == b.spacing &&
         a.line_width == b.line_width && IsSame(a.fill, b.fill) && IsSame(a.stroke, b.stroke);
}

// Behind the whole part of a number. Three digits at its end may well be thousands.
size_t FindDecimals(std::span<const Letter> text) {
  const auto is_digit = [&text](size_t i) { return text[i].unit >= U'0' && text[i].unit <= U'9'; };
  size_t end = text.size();
  while (end > 0 && !is_digit(end - 1)) --end;
  if (end == 0) return text.size();
  size_t begin = end;
  while (begin > 0 && is_digit(begin - 1)) --begin;
  constexpr size_t kThousands = 3;
  const bool has_sign = begin > 0 && (text[begin - 1].unit == U'.' || text[begin - 1].unit == U',');
  // In "12.50" the last digits begin at 3 and end at 5, so the whole part ends at 2. "1,234" is
  // whole up to its end, while "0.125" has three decimals, as only a 0 stands in front of the
  // sign.
  const bool is_part = end - begin != kThousands || (begin == 2 && text[0].unit == U'0');
  return has_sign && is_part ? begin - 1 : end;
}

}  // namespace

double GetShareBeforeStop(Gap tab, std::span<const Letter> text) {
  if (tab == Gap::right_tab) return 1;
  if (tab == Gap::centre_tab) return 0.5;
  if (tab != Gap::decimal_tab) return 0;
  const size_t decimals = FindDecimals(text);
  double before = 0, width = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    width += text[i].advance;
    if (i < decimals) before += text[i].advance;
  }
  // "12.50" in letters of equal advance gives 2 / 5 = 0.4. Text without any width counts as wholly
  // in front.
  return width > 0 ? before / width : 1;
}

bool TextLine::HasTab() const noexcept { return std::ranges::any_of(letters, &Letter::IsTab); }

std::pair<size_t, size_t> TextLine::FindLeader() const noexcept {
  constexpr size_t kFewest = 5;  // four may be the end of a sentence, with something left out
  if (runs_from_right) return {};
  for (size_t begin = 1; begin < letters.size(); ++begin) {
    if (letters[begin].unit != U'.') continue;
    size_t end = begin, dots = 0;
    for (size_t i = begin; i < letters.size() && (letters[i].unit == U'.' || letters[i].IsBlank()); ++i)
      if (letters[i].unit == U'.') end = i + 1, ++dots;
    const bool has_text_behind = std::any_of(letters.begin() + static_cast<ptrdiff_t>(end), letters.end(),
                                             [](const Letter& letter) { return !letter.IsBlank(); });
    if (dots >= kFewest) return has_text_behind ? std::pair(begin, end) : std::pair<size_t, size_t>();
    // Too few dots: the search goes on behind them. The letter at end is no dot, so the loop may
    // step over it.
    begin = end;
  }
  return {};
}

const Look* Story::FindLook(int32_t position) const noexcept {
  // The look in force is the one before the first that begins behind the position.
  const auto next = std::ranges::upper_bound(looks, position, {}, &Look::position);
  return next == looks.begin() || !next[-1].font ? nullptr : &next[-1];
}

const Font& Story::GetFont(const Letter& letter) const noexcept {
  static const Font kNone;
  if (letter.IsNew()) return added_fonts[added[letter.added].font];
  const Look* const look = FindLook(letter.position);
  return look ? look->font : kNone;
}

const Dress& Story::GetDress(const Letter& letter) const noexcept {
  static const Dress kNothing;
  return letter.dress == 0 ? kNothing : *dresses[letter.dress];
}

uint32_t Story::AddDress(const Dress& dress) {
  if (IsSame(dress, {})) return 0;
  // Stops before number 0, whose pointer is null.
  for (size_t i = dresses.size(); i-- > 1;)
    if (IsSame(*dresses[i], dress)) return static_cast<uint32_t>(i);
  dresses.push_back(std::make_shared<Dress>(dress));
  return static_cast<uint32_t>(dresses.size() - 1);
}

uint32_t Story::AddLetter(const Font& font, const LetterCode& code, bool is_behind) {
  // Only the last font is compared, so one font may have several places: compare fonts by their
  // objects, not by these numbers.
  if (added_fonts.empty() || added_fonts.back().GetSDFObj() != font.GetSDFObj()) added_fonts.push_back(font);
  added.push_back({static_cast<uint32_t>(added_fonts.size() - 1), code, is_behind});
  return static_cast<uint32_t>(added.size() - 1);
}

void DropHyphen(Story& story, TextLine& line) {
  if (line.hyphen && !line.hyphen->IsNew()) story.removed.push_back(line.hyphen->position);
  line.hyphen.reset();
}

}  // namespace qox::PDF::Editor
