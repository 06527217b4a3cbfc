// Rows of pictures of one bit a pixel, such as scanned pages, which may come halved up to three times: bits are counted
// much faster than bytes are mixed.
#pragma once

#include <vector>

#include "render/image/PixelRows.h"

namespace qox::PDF {

class BitRows final : public ImageRows {
public:
  static constexpr uint32_t kMostHalvings = 3;

  // `zero` and `one` are what the bits stand for.
  BitRows(std::unique_ptr<FilledData> data, uint32_t width, uint32_t height, uint8_t zero, uint8_t one,
          uint32_t halvings);

  void Next(uint8_t* row) override;
  bool HasEnded() override;
  const std::string& Error() const override { return m_data->Error(); }

private:
  void Read();
  void Expand(uint8_t* row);
  template <class Word>
  void Count();

  std::unique_ptr<FilledData> m_data;
  Filters::FilterReader m_reader;
  uint32_t m_width, m_height, m_halvings, m_rows = 0;
  uint8_t m_zero, m_one;
  std::vector<uint8_t> m_bits, m_sums;
};

}  // namespace qox::PDF
