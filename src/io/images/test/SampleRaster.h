// Rasters to compress, and the whole output of a compressor.
#pragma once

#include <string>

#include "io/images/ImageCodecs.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {

// Smooth samples, each component with slopes of its own.
inline std::string Gradient(int width, int height, int components) {
  std::string samples;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      for (int c = 0; c < components; ++c) samples += static_cast<char>(40 * c + (3 - c) * x + (1 + c) * y);
    }
  }
  return samples;
}

// The greatest difference between two samples; 256 when the sizes differ.
inline int Distance(const std::string& a, const std::string& b) {
  int greatest = a.size() == b.size() ? 0 : 256;
  for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    greatest = std::max(greatest, std::abs(static_cast<unsigned char>(a[i]) - static_cast<unsigned char>(b[i])));
  }
  return greatest;
}

inline std::string Contents(MemoryFilter& file) {
  return {reinterpret_cast<const char*>(file.GetBuffer()), file.GetTotalSize()};
}

// Runs compress(output, source) over rows in memory.
template <class Compress>
std::string CompressRows(const std::string& rows, Compress compress) {
  SmallSource samples(rows, 1000);
  FilterReader source(samples);
  MemoryFilter file(1024, false);
  compress(file, source);
  return Contents(file);
}

}  // namespace qox::Filters
