// Drawings in SVG. A program of its own draws them (programs/svg.cpp): some end it. Nothing outside of the file is
// read.
#pragma once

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
  explicit SvgDrawing(StringRef file, const SvgLook& look = {});  // an error when it can't be drawn

  // In pixels
  double GetWidth() const noexcept { return m_width; }
  double GetHeight() const noexcept { return m_height; }

  const std::string& GetPage() const noexcept { return m_page; }  // a PDF file with one page of this size

private:
  double m_width = 0, m_height = 0;
  std::string m_page;
};

}  // namespace qox::Img
