// Chooses where the lines of a paragraph end. For each place where one may end, the best way to it is kept: that with
// the lowest sum of what its lines cost.
//
//   ragged       a line takes what has room
//   justified    blanks that are wider or narrower than usual, room that is left, hyphens
//
// The way ends where a line begins as it did before, and need not be set anew.
#pragma once

#include <functional>

#include "editor/reflow/Pieces.h"

namespace qox::PDF::Editor {

struct LineRoom {
  std::function<Stretch(size_t line)> get_place;  // counted from the first line that is set
  double blank = 0;                               // how wide they are
  double scale = 1, tracking = 0;
  double hyphen = 0;                       // the width of one
  double least_blank = 1, most_blank = 1;  // as shares of one: readers don't notice these
  bool is_justified = false;
};

struct ChosenLine {
  static constexpr size_t kNew = SIZE_MAX;
  size_t begin, end;       // pieces
  size_t old_line = kNew;  // which has the same ones, and stays as it is
};

// Glyphs with their tracking, and the blanks between them. Up to the last tab, all counts as glyphs.
struct PieceWidth {
  double begin = 0;  // of the line
  double glyphs = 0;
  uint32_t blanks = 0;
};
void AddPieceWidth(PieceWidth& width, const Piece& piece, bool begins_line, const LineRoom& room);

// Old lines that changed are set anew, wherever they begin. There is always a way: what is too long has a line alone.
std::vector<ChosenLine> ChooseLines(const Pieces& text, const LineRoom& room, const std::vector<bool>& are_unchanged);

}  // namespace qox::PDF::Editor
