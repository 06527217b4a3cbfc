// A TIFF file in memory, open at one of its pages. libtiff prints nothing; damaged data come as zeros.
#pragma once

#include <tiffio.h>

#include "graphics/image/FileBytes.h"

namespace qox::Img {

class TIFFReader {
public:
  explicit TIFFReader(FileBytes file, int page = 0);  // raises an error when there is no such page
  TIFFReader(const TIFFReader&) = delete;
  TIFFReader& operator=(const TIFFReader&) = delete;
  ~TIFFReader() { TIFFClose(m_tiff); }

  TIFF* Get() const noexcept { return m_tiff; }
  // From now on, data that the end of the file cuts off go on with zeros: libtiff would drop all of them.
  void FillUpData() noexcept { m_fills_up = true; }

  template <class Value>
  Value GetField(uint32_t tag, Value otherwise) const {
    Value value;
    return TIFFGetField(m_tiff, tag, &value) ? value : otherwise;
  }

private:
  FileBytes m_file;
  toff_t m_position = 0;
  bool m_fills_up = false;
  TIFF* m_tiff;
};

}  // namespace qox::Img
