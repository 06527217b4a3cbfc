// What the parts of a formula come to on the page: glyphs and shapes at their places.
#pragma once

#include <memory>
#include <vector>

#include "layout/elements/insets/Formula.h"
#include "layout/paginate/text/TextPieces.h"

namespace qox::Layout {

// Places are seen from the left end of the baseline.
struct FormulaDrawing {
  struct Text {
    TextPiece piece;
    uint32_t color;
    uint32_t flags;  // see TextFlags
    Vec place;
  };
  struct Sign {
    std::shared_ptr<const Shape> shape;
    Vec place;
  };

  // The part takes its room above and below the baseline, but none beside what is there.
  void Add(FormulaDrawing part, Vec place);
  void Append(FormulaDrawing part);  // at the right end
  void Play(Drawing& drawing) const;

  Unit width = 0, ascent = 0, descent = 0;
  std::vector<Text> texts;
  std::vector<Sign> signs;
};

FormulaDrawing DrawFormula(PaginationRun& run, const math::Row& row);

}  // namespace qox::Layout
