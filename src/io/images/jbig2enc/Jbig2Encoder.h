// JBIG2 (ITU-T T.88) as it is embedded in PDF: segments without a file around them. The rows of a page are those that
// JBIG2Decode delivers: without padding, 0 is black. When they end early, the rest is white.
#pragma once

#include "io/images/jbig2enc/ArithmeticEncoder.h"
#include "io/images/jbig2enc/SymbolClassifier.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters {

// Pages of text that share their letters: of those that look alike one is stored, and drawn for all of them.
class Jbig2Encoder {
public:
  // From 0.4 to 0.98: the higher, the fewer letters are drawn by others.
  explicit Jbig2Encoder(double threshold) : m_classifier(threshold) {}

  static bool CanEncode(uint32_t width, uint32_t height);  // neither empty nor too large
  void AddPage(FilterReader& rows, uint32_t width, uint32_t height);

  // When all pages were added: first what they share, then each page, counted from 0.
  JBIG2::Data EncodeSymbolDictionary();
  JBIG2::Data EncodePage(size_t index) const;

private:
  struct Page {
    uint32_t width, height;
    std::vector<JBIG2::Placement> shapes;
    JBIG2::Data rest;   // the region of what is not drawn by shapes; empty when there is nothing
    JBIG2::Data whole;  // the page as one region of pixels
  };

  JBIG2::Data EncodeText(const Page& page) const;

  JBIG2::SymbolClassifier m_classifier;
  std::vector<Page> m_pages;
  std::vector<uint32_t> m_symbols;  // by shape: its number in the dictionary
  uint32_t m_num_symbols = 0;
};

// A page on its own, which comes back bit by bit.
JBIG2::Data Jbig2EncodePage(FilterReader& rows, uint32_t width, uint32_t height);

}  // namespace qox::Filters
