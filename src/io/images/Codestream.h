// A JPEG 2000 codestream (ISO/IEC 15444-1), decoded by OpenJPEG.
#pragma once

#include <future>
#include <memory>
#include <vector>

#include "io/images/OpenJpeg.h"

namespace qox::Filters::JPX {

class Codestream {
public:
  // Reads the main header and raises when that fails. The data must outlive this.
  explicit Codestream(Bytes data);

  uint32_t Width() const { return m_width; }  // of component 0, whose grid all others are brought to
  uint32_t Height() const { return m_height; }
  uint32_t NumComponents() const { return m_opened->image->numcomps; }
  uint32_t Precision(uint32_t component) const { return m_opened->image->comps[component].prec; }

  // The samples of one row, from 0 up. They hold until the next call. Rows are best read from the top down: images are
  // decoded at once, very large ones in bands. That is long work, see LongWork.h.
  const int32_t* Row(uint32_t component, uint32_t y);

private:
  void Open();
  void PlanBands();
  void PlanDecoding(uint32_t y);
  void Decode(uint32_t y);
  bool RunDecoder();

  std::vector<unsigned char> m_completed;  // when the data are cut off
  Bytes m_data;
  std::shared_ptr<OpenedCodestream> m_opened;  // another thread may have it, too
  std::future<bool> m_decoding;                // its result, while it decodes
  uint32_t m_left;                             // of component 0
  uint32_t m_top;
  uint32_t m_width;
  uint32_t m_height;
  uint32_t m_rows_at_once;
  uint32_t m_band_begin = 0;  // the rows that are decoded
  uint32_t m_band_end = 0;
  uint32_t m_next_begin = 0, m_next_end = 0;  // and those that the decoder was asked for
  std::vector<int32_t> m_row;
};

}  // namespace qox::Filters::JPX
