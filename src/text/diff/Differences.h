// How two texts differ: first by whole lines, then, where lines changed, by words.
#pragma once

#include <vector>

#include "text/diff/ComparedText.h"

namespace qox::PDF::Text {

enum class DiffKind { insert, remove, edit, move, style };

struct Difference {
  DiffKind kind;
  Span a, b;  // units; where one text has nothing, the place between them
  bool has_whole_lines = false;

  // Text that only stands elsewhere isn't marked, but what changed within it is. The first number is that of its move,
  // from 1, on the side where it is gone.
  size_t move = 0;
  bool is_gone_moved = false, is_new_moved = false;

  bool IsGone() const noexcept { return kind == DiffKind::remove || kind == DiffKind::edit; }
  bool IsNew() const noexcept { return kind == DiffKind::insert || kind == DiffKind::edit; }
};

// In their order. With `styles`, equal text of unlike looks is a difference, too.
std::vector<Difference> CompareTexts(const ComparedText& a, const ComparedText& b, bool styles);
// Compares a part of one text with a part of the other, word by word.
std::vector<Difference> CompareParts(const ComparedText& a, Span a_part, const ComparedText& b, Span b_part,
                                     bool styles);

}  // namespace qox::PDF::Text
