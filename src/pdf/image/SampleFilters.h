// What is done to the packed samples of an image: each gets a byte of its own, or is mapped by a /Decode array.
//
// Samples have 1, 2, 4, 8 or 16 bits, the most significant one first, and each row begins with a new byte.
#pragma once

#include <array>
#include <vector>

#include "io/codecs/Codecs.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Makes a byte of each sample and drops the padding of rows. A byte has the sample's value, which `widen` spreads over
// the range of a byte; of 16 bits it has the upper 8. There is nothing to read when samples have any other size.
class ImageByteNormalizer final : public Filters::ReadingFilter {
public:
  ImageByteNormalizer(std::unique_ptr<Filters::Filter> source, uint32_t width, int components, int bits, bool widen);
  const char* GetName() const override { return "ImageByteNormalizer"; }

private:
  static constexpr size_t kMostPerByte = 8;

  size_t Process() override;
  size_t TakeUpperBytes();

  int m_bits;
  size_t m_per_byte = 1;
  size_t m_row_size;  // in samples
  size_t m_left_in_row;
  std::vector<std::array<uint8_t, kMostPerByte>> m_expanded;  // the samples of every byte
};

// Maps samples in place by an array of pairs, one for each component, that say what the smallest and the largest
// sample become. Results beyond the range of a sample wrap.
class PDFImageDecode final : public Filters::ReadingFilter {
public:
  PDFImageDecode(std::unique_ptr<Filters::Filter> source, uint32_t width, int components, int bits,
                 const SDF::Obj& decode);
  const char* GetName() const override { return ""; }

private:
  struct Range {
    double low, size;
  };

  size_t Process() override;
  uint32_t Map(uint32_t sample, const Range& range) const;
  void MapWords(size_t size);
  void MapPacked(size_t size);

  int m_bits;
  std::vector<Range> m_ranges;
  std::vector<std::array<uint8_t, 256>> m_tables;  // of samples up to 8 bits, for each component
  size_t m_component = 0;
  size_t m_row_size;  // in samples
  size_t m_left_in_row;
};

}  // namespace qox::PDF
