// Drawings in SVG. Nothing outside of the file is read for them.
#pragma once

#include <memory>
#include <string>

#include "base/core/StringRef.h"
#include "io/streams/Filter.h"

namespace qox::Img {

std::string ReadSvg(Filters::Filter& file);  // to its end; empty when it is no SVG

// What callers may say about a drawing. Lengths are in pixels of 1/96 inch.
struct SvgLook {
  double width = 0, height = 0;                    // 0: what the file says, in proportion to the other one
  double fallback_width = 0, fallback_height = 0;  // for files that don't say it
  std::string font = {};                           // of text without one
};

class SvgDrawing {
public:
  explicit SvgDrawing(StringRef file, const SvgLook& look = {});  // an error when it can't be read

  // In pixels
  double GetWidth() const noexcept { return m_width; }
  double GetHeight() const noexcept { return m_height; }

  std::string ConvertToPDF() const;  // one page of this size

private:
  std::unique_ptr<void, void (*)(void*)> m_handle;
  double m_width = 0, m_height = 0;
};

}  // namespace qox::Img
