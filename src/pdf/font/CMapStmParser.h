// Reads the program of a CMap: tables between "begin..." and "end..." keywords, and a few definitions.
#pragma once

#include <string>

#include "pdf/font/CMapStm.h"
#include "sdf/read/Parser.h"

namespace qox::PDF::Fnt {

class CMapStmParser : public SDF::Parser {
public:
  CMapStmParser(SDF::Document* doc, Filters::Filter& program) : Parser(doc, program) {}

  void ParseCMap(CMapStm& cmap, int level);

private:
  struct Code {
    uint32_t length, value;
  };

  // `take` reads an entry that is written plainly, and is false at any other: that one and those behind it become
  // operands.
  template <class Take>
  void ReadEntries(const char* begin, const char* end, Take take);
  void ReadCodeSpaces(CMapStm& cmap);
  void ReadTexts(CMapStm& cmap);
  void ReadTextRanges(CMapStm& cmap);
  void ReadCIDs(CMapStm& cmap);
  void ReadCIDRanges(CMapStm& cmap);
  void ReadDefinition(CMapStm& cmap);

  Code CodeAt(size_t index);
  uint32_t LastCodeAt(size_t index, const Code& first);
  uint32_t CIDAt(size_t index);
  CMapTable& TableOf(CMapStm& cmap, const Code& code);
};

}  // namespace qox::PDF::Fnt
