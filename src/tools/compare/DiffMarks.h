// Marks differences between texts with highlights on their pages.
#pragma once

#include "text/diff/Differences.h"
#include "tools/compare/TextDiffOptions.h"

namespace qox::PDF {

// What a highlight tells about its difference, as custom data: those of one difference have the same number, from 0.
inline constexpr char16_t kDiffNumber[] = u"TextDiffID";
inline constexpr char16_t kDiffKind[] = u"TextDiffType";

// The number of differences. Where one of the texts has nothing, a bar shows the place.
uint32_t CompareAndMark(const Text::ComparedText& a, const Text::ComparedText& b, const TextDiffOptions& options);

}  // namespace qox::PDF
