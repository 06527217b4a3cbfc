// Symbols: small bitmaps in dictionaries, and the regions that are made of them as text is made of letters (ITU-T T.88,
// 6.4 and 6.5).
#pragma once

#include <array>

#include "io/images/jbig2dec/HuffmanTable.h"
#include "io/images/jbig2dec/PixelDecoder.h"

namespace qox::Filters::JBIG2 {

// What a region or a dictionary gets from others.
struct Shared {
  Symbols symbols;
  std::vector<const HuffmanTable*> tables;
  const struct KeptContexts* contexts = nullptr;
};

// What the decoder has learned of the frequency of pixels: the next dictionary may go on with it.
struct KeptContexts {
  PixelContexts pixels = MakePixelContexts();
  PixelContexts refinement = MakeRefinementContexts();
};

struct SymbolDictionary {
  Symbols symbols;
  KeptContexts contexts;
};
SymbolDictionary DecodeSymbols(Bytes data, const Shared& shared, Budget& budget);

// The data begin behind the place of the region.
Bitmap DecodeText(Bytes data, const Shared& shared, uint32_t width, uint32_t height, Budget& budget);

}  // namespace qox::Filters::JBIG2
