// Windows metafiles (WMF, EMF) as drawings.
#pragma once

#include "base/values/ByteFields.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/metafile/DrawingPage.h"
#include "io/streams/Filter.h"

namespace qox::Meta {

bool IsMetafile(Filters::Filter& file);  // by its first bytes, which stay

class MetafileDrawing {
public:
  explicit MetafileDrawing(std::vector<uint8_t> file);  // an error when it has no size

  Point GetSize() const noexcept { return m_size; }  // in points
  void Draw(iDrawingPage& page, FT::FreeTypeLibrary& fonts) const;

private:
  std::vector<uint8_t> m_file;
  Point m_size;
};

}  // namespace qox::Meta
