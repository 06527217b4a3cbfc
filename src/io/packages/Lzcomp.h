// LZCOMP, the compression of embedded OpenType fonts: copies and literal bytes, coded by Huffman trees that adapt to
// every symbol. A block begins, in bits, with 1: run lengths are coded on top, 24: the length of the data.
#pragma once

#include <cstdint>
#include <exception>
#include <span>
#include <vector>

namespace qox::Filters {

// A copy from before all data.
struct LzcompBadCopy : std::exception {
  const char* what() const noexcept override { return "Copied data lie before the window"; }
};

// Raises a Common::Exception when the block ends early, LzcompBadCopy at such a copy.
std::vector<unsigned char> UnpackLzcomp(std::span<const unsigned char> block);

}  // namespace qox::Filters
