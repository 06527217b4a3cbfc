// Finds out in which Unicode encoding a text file is written, reading it in pieces.
#pragma once

#include <string>

#include "base/text/Unicode.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters {

class UTFEncodingFilter : public FilterReader {
public:
  using FilterReader::FilterReader;

  // Examines the next piece and returns its length. 0 ends the scan: at the end of the text, at a byte-order mark, or
  // when the pieces don't agree.
  size_t ScanChunk();
  Uni::DetectedEncoding Encoding() const noexcept { return m_encoding; }

private:
  void CompleteLastCharacter(std::string& chunk);

  Uni::DetectedEncoding m_encoding = Uni::e_det_none;
  bool m_mark_was_checked = false;
};

}  // namespace qox::Filters
