/*
 * Compares a paragraph's style with the last 16 that differed, and lets the paragraph use an equal
 * one instead of its own. From then on a change to that style would show in all paragraphs that
 * share it.
 */
#include "layout/elements/SharedStyles.h"

#include <algorithm>

namespace qox::Layout {
namespace {

template <class T>
bool IsSame(const T* a, const T* b) {  // null: not stated
  // Stated and not stated differ, even if the stated value is the usual one.
  if (!a || !b) return a == b;
  if constexpr (std::is_same_v<T, GivenLength>)
    return a->GetPoints().value == b->GetPoints().value;
  else
    return *a == *b;
}

template <size_t... kIndex>
bool StateSame(const Style& a, const Style& b, std::index_sequence<kIndex...>) {
  return a.GetStatedFlags() == b.GetStatedFlags() && a.GetOwnFlags() == b.GetOwnFlags() &&
         a.GetBases() == b.GetBases() &&
         (IsSame(a.FindOwn<std::get<kIndex>(kStyleProperties).member>(),
                 b.FindOwn<std::get<kIndex>(kStyleProperties).member>()) &&
          ...);
}

}  // namespace

void SharedStyles::Share(Paragraph& paragraph) {
  constexpr auto kProperties = std::make_index_sequence<std::tuple_size_v<decltype(kStyleProperties)>>();
  const auto known = std::ranges::find_if(
      m_last, [&](const auto& style) { return style && StateSame(*style, *paragraph.style, kProperties); });
  if (known != m_last.end())
    paragraph.style = *known;
  else
    m_last[m_next++ % m_last.size()] = paragraph.style;
}

}  // namespace qox::Layout
