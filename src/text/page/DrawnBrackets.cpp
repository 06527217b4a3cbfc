/*
 * Pairs up the brackets of each line that has right-to-left letters, as they stand from left to
 * right, and swaps a pair whose left one is the closing bracket. Brackets without a partner wait
 * until all lines are counted, and are turned if swapped pairs outnumber the others.
 */
#include "text/page/DrawnBrackets.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "base/text/ScriptClass.h"

namespace qox::PDF::Text {
namespace {

constexpr std::u16string_view kBrackets = u"()[]{}\u00AB\u00BB";  // each beside its counterpart

size_t FindBracket(char16_t unit) noexcept { return kBrackets.find(unit); }
bool IsOpening(char16_t unit) noexcept { return FindBracket(unit) % 2 == 0; }
// Flipping the lowest bit of the index leads to the partner, from 2 to 3 and back. The unit must
// be a bracket, as npos would lead past the end.
char16_t CounterpartOf(char16_t unit) noexcept { return kBrackets[FindBracket(unit) ^ 1]; }

class Lines {
public:
  // The units of a line from left to right, by their places
  void Add(std::u16string& text, const std::vector<size_t>& places) {
    // Keeps a bracket from pairing with one that an earlier line left over.
    const size_t begin = m_alone.size();
    for (const size_t i : places) {
      if (FindBracket(text[i]) == std::u16string_view::npos) continue;
      if (m_alone.size() == begin || text[m_alone.back()] != CounterpartOf(text[i])) {
        m_alone.push_back(i);
        continue;
      }
      const size_t left = m_alone.back();
      m_alone.pop_back();
      if (IsOpening(text[left])) {
        ++m_drawn;
      } else {
        ++m_other;
        std::swap(text[left], text[i]);
      }
    }
  }

  // Brackets without their counterpart follow the others of the page.
  void Finish(std::u16string& text) const {
    // A tie, as on a page without pairs, changes nothing.
    if (m_other <= m_drawn) return;
    for (const size_t i : m_alone) text[i] = CounterpartOf(text[i]);
  }

private:
  std::vector<size_t> m_alone;
  int m_drawn = 0, m_other = 0;  // pairs
};

}  // namespace

void SetDrawnBrackets(std::u16string& text, bool is_read_backwards) {
  Lines lines;
  std::vector<size_t> places;
  for (size_t begin = 0, end; begin < text.size(); begin = end + 1) {
    // The last line may have no line feed: npos then becomes the size.
    end = std::min(text.find(u'\n', begin), text.size());
    const std::u16string_view line = std::u16string_view(text).substr(begin, end - begin);
    if (std::none_of(line.begin(), line.end(), Uni::IsRightToLeftChar)) continue;
    places.clear();
    for (size_t i = begin; i < end; ++i) places.push_back(i);
    if (is_read_backwards) std::reverse(places.begin(), places.end());
    lines.Add(text, places);
  }
  lines.Finish(text);
}

}  // namespace qox::PDF::Text
