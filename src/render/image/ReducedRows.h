// The rows of a picture that was halved as often as its size on the page asks for
#pragma once

#include "render/image/CachedImage.h"
#include "render/image/DrawSlices.h"
#include "render/image/MipWindow.h"

namespace qox::PDF {

class ReducedRows final : public ImageRows {
public:
  ReducedRows(std::unique_ptr<ImageRows> rows, const ImageLayout& layout, uint32_t halvings)
      : m_rows(std::move(rows)),
        m_window(layout.width, layout.height, layout.sample_size, halvings, halvings, 2),
        m_left(layout.height),
        m_halvings(halvings) {}

  void Next(uint8_t* row) override;
  bool HasEnded() override { return m_rows->HasEnded(); }
  const std::string& Error() const override { return m_rows->Error(); }

private:
  std::unique_ptr<ImageRows> m_rows;
  MipWindow m_window;
  uint32_t m_left, m_halvings;
};

}  // namespace qox::PDF
