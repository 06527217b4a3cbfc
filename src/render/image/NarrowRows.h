// The rows of a picture that is reduced much more in width than in height: halved in width only
#pragma once

#include <vector>

#include "render/image/CachedImage.h"

namespace qox::PDF {

class NarrowRows final : public ImageRows {
public:
  NarrowRows(std::unique_ptr<ImageRows> rows, uint32_t width, int sample_size, uint32_t halvings)
      : m_rows(std::move(rows)),
        m_width(width),
        m_sample_size(sample_size),
        m_halvings(halvings),
        m_row((size_t{width} + 1) * static_cast<size_t>(sample_size)) {}

  void Next(uint8_t* row) override;
  bool HasEnded() override { return m_rows->HasEnded(); }
  const std::string& Error() const override { return m_rows->Error(); }

private:
  std::unique_ptr<ImageRows> m_rows;
  uint32_t m_width;
  int m_sample_size;
  uint32_t m_halvings;
  std::vector<uint8_t> m_row;  // with room for one more sample
};

}  // namespace qox::PDF
