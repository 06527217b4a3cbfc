// The marks that printers cut paper by: two short lines at each corner, which point at it from outside.
//
//        |           |
//     --   .........   --
//          .       .
//     --   .........   --
//        |           |
//
// Pages that bleed may have a second set around the first one.
#pragma once

#include <optional>

#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

class CropMarks {
public:
  CropMarks(const PageItems& items, const Rect& page);

  std::optional<Rect> GetTrim() const noexcept { return m_trim; }
  // The outer set. With one set alone, ink goes as far as the marks do.
  std::optional<Rect> GetBleed() const noexcept { return m_bleed; }

private:
  std::optional<Rect> m_trim, m_bleed;
};

}  // namespace qox::PDF::Editor
