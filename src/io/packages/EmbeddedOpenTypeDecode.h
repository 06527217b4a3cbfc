// Embedded OpenType fonts (EOT), as office documents contain them, made into plain fonts.
//
// The file, little-endian: 4: its size, 4: the size of the font data, 4: version, 4: flags, then names and other
// facts about the font, which nobody needs here, and last the font data. They may be compressed with MicroType Express,
// big-endian: 1: version 3, 3: a limit of the compressor, 3 and 3: where the second and the third block begin. The
// first one holds a compact font, the others the instructions of its glyphs; each is compressed with LZCOMP.
#pragma once

#include <vector>

#include "io/streams/FilterRW.h"

namespace qox::Filters {

// No stream, in spite of its base: Process reads the whole file once, then the font is there or the data were damaged.
class EmbeddedOpenTypeDecode final : public BufFilter {
public:
  explicit EmbeddedOpenTypeDecode(std::unique_ptr<Filter> source, size_t size = 0);

  // Returns the number of bytes read. Damaged data are no error, but for compressed ones that copy from nowhere.
  size_t Process() override;
  bool IsDecoded() const { return m_is_decoded; }
  bool IsGood() const { return m_is_good; }
  const std::vector<unsigned char>& GetFont() const { return m_font; }

  void Flush() override { Process(); }
  void AttachFilter(std::unique_ptr<Filter> filter) override;
  const char* GetName() const override { return "EmbeddedOpenTypeDecode"; }

private:
  FilterReader m_reader;
  std::vector<unsigned char> m_font;
  bool m_is_decoded = false;
  bool m_is_good = false;
};

}  // namespace qox::Filters
