// Drawings in SVG. Nothing outside of the file is read for them.
#pragma once

#include <string>

#include "base/core/StringRef.h"
#include "io/streams/Filter.h"

namespace qox::Img {

std::string ReadSvg(Filters::Filter& file);  // to its end; empty when it is no SVG

class SvgDrawing {
public:
  explicit SvgDrawing(StringRef file);  // an error when it can't be read
  ~SvgDrawing();
  SvgDrawing(const SvgDrawing&) = delete;

  // In pixels of 1/96 inch, as the file wants to be seen
  double GetWidth() const noexcept { return m_width; }
  double GetHeight() const noexcept { return m_height; }

  std::string ConvertToPDF() const;  // one page of this size

private:
  void* m_handle;
  double m_width = 0, m_height = 0;
};

}  // namespace qox::Img
