// Where the characters of shown text are, and how far it goes.
#pragma once

#include <cstdint>
#include <vector>

#include "pdf/content/GState.h"
#include "pdf/content/TextIterator.h"

namespace qox::PDF {

struct TextMetrics {
  std::vector<Point> places;        // of the characters' origins, before the text matrix
  std::vector<uint8_t> code_sizes;  // empty when all codes are one byte
  Point end;                        // the pen behind the text
  double length = 0;                // the sum of all advances
  uint32_t bytes = 0;               // more than the text has when it ends inside a code

  void Clear(Point start) noexcept;
};

// The state has the font; an error when it has none. The adjustment stands in front of the text.
void ComputeTextMetrics(const GState& state, StringRef text, double adjustment, Point start, TextMetrics& metrics);

}  // namespace qox::PDF
