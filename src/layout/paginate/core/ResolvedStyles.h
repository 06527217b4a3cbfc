// What the styles of the elements in hand come to, found once for all elements that share a style.
#pragma once

#include <unordered_map>

#include "layout/styles/Style.h"

namespace qox::Layout {

class ResolvedStyles {
public:
  // Good until the next call of ForgetMany.
  const ResolvedParagraph& Get(const std::shared_ptr<Style>& style) {
    const auto [place, is_new] = m_known.try_emplace(style);
    if (is_new) place->second = style->Resolve();
    return place->second;
  }

  // Documents may have a style for each paragraph, of which few are needed again.
  void ForgetMany() {
    if (m_known.size() > kMost) m_known.clear();
  }

private:
  static constexpr size_t kMost = 256;
  std::unordered_map<std::shared_ptr<Style>, ResolvedParagraph> m_known;
};

}  // namespace qox::Layout
