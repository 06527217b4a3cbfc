// The rows of an image out of the filter that converts its samples. Data that end early, or can't be decoded any
// further, are filled up: a picture shows as much as there is of it.
#pragma once

#include <vector>

#include "io/codecs/Codecs.h"
#include "render/image/CachedImage.h"

namespace qox::PDF {

class FilledData final : public Filters::ReadingFilter {
public:
  explicit FilledData(std::unique_ptr<Filters::Filter> source) : ReadingFilter(std::move(source), 1 << 14) {}
  const char* GetName() const override { return "FilledData"; }

  uint64_t DataSize() const noexcept { return m_size; }  // of the data so far, without what was added
  bool HasEnded() const noexcept { return m_ended; }
  const std::string& Error() const noexcept { return m_error; }

private:
  size_t Process() override;

  uint64_t m_size = 0;
  std::string m_error;
};

class PixelRows final : public ImageRows {
public:
  enum class Change : uint8_t {
    none,
    gray_of_rgb,   // for pages without colours
    clear_hidden,  // of CMYK with alpha
  };
  // The data are what the filter reads, `data_row` bytes for each row; a pixel has `pixel_size` bytes.
  PixelRows(std::unique_ptr<Filters::Filter> pixels, const FilledData& data, uint64_t data_row, uint32_t width,
            int pixel_size, Change change);

  void Next(uint8_t* row) override;
  bool HasEnded() override;
  const std::string& Error() const override { return m_data.Error(); }

private:
  std::unique_ptr<Filters::Filter> m_pixels;
  Filters::FilterReader m_reader;
  const FilledData& m_data;
  uint64_t m_data_row, m_rows = 0;
  size_t m_row_size, m_pixel_size;
  Change m_change;
  std::vector<uint8_t> m_rgb;
};

}  // namespace qox::PDF
