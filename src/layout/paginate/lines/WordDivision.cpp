// Words that are divided at the end of a line because their paragraph asks for it.
#include <unicode/uchar.h>

#include "layout/hyphen/Hyphenator.h"
#include "layout/paginate/lines/LineBuilder.h"

namespace qox::Layout {
namespace {

constexpr size_t kLongestWord = 256;

bool IsLetter(uint32_t code_point) { return u_isalpha(static_cast<UChar32>(code_point)) && code_point < 0x10000; }
bool IsAccent(uint32_t code_point) { return U_GET_GC_MASK(static_cast<UChar32>(code_point)) & U_GC_M_MASK; }

}  // namespace

// The first letters from this cluster on. Those in front of signs and digits count as a word, so that addresses of
// websites stay whole. Empty when the author has said where the word may be divided.
LineBuilder::Word LineBuilder::FindWord(size_t first) {
  Word word;
  for (size_t i = first; word.letters.size() < kLongestWord; ++i) {
    const TextCluster* cluster = m_text.Find(i);
    if (!cluster || cluster->is_space || cluster->object || cluster->signal != Signal::none) break;
    if (cluster->is_soft_hyphen) return {};
    if (i > first && cluster->can_begin_line) break;
    const uint32_t end = cluster->end;
    StringRef text = m_text.GetText(i ? m_text.Find(i - 1)->end : m_text.GetPosition(), end);
    while (!text.empty()) {
      const uint32_t code_point = text.PopFrontCodePoint();
      if (IsLetter(code_point)) {
        word.letters += static_cast<char16_t>(code_point);
        word.clusters.push_back(i);
      } else if (!word.letters.empty() && !IsAccent(code_point)) {
        return word;
      }
    }
  }
  return word;
}

// The word begins at the first cluster, and the one at m_count doesn't fit any more. Returns how many clusters the line
// keeps, 0 when the word stays whole.
size_t LineBuilder::DivideWord(size_t first, Fine line_end) {
  Fine end = m_fitter.GetEnd();
  for (size_t i = first; i < m_count; ++i) end -= m_text.Find(i)->width;
  if (m_format.hyphen_zone < 0 || line_end - end <= ToFine(m_format.hyphen_zone)) return 0;

  const Word word = FindWord(first);
  if (word.letters.empty()) return 0;
  const ResolvedFormat* format = m_text.GetPiece(*m_text.Find(word.clusters[0])).format;
  const Hyphenator* hyphenator = Hyphenator::Find(format->language);
  if (!hyphenator) return 0;

  const std::vector<bool> hyphens = hyphenator->FindHyphens(word.letters);
  const Fine hyphen_width = GetHyphenWidth(format);
  size_t kept = 0;
  for (size_t i = 0, next = first; i + 1 < hyphens.size() && word.clusters[i] < m_count; ++i) {
    while (next <= word.clusters[i]) end += m_text.Find(next++)->width;
    const bool is_ligature = word.clusters[i + 1] == word.clusters[i];
    if (hyphens[i] && !is_ligature && end + hyphen_width <= line_end) kept = next;
  }
  return kept;
}

}  // namespace qox::Layout
