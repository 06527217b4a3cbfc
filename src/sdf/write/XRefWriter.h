// Writes the table that tells where the objects of a saved file lie, in either of its forms, with the trailer and the
// position that ends a file.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "io/streams/FilterRW.h"

namespace qox::SDF {

class Document;
struct WriteContext;

// An object as the new file has it: see Indirect for what the fields mean.
struct SavedEntry {
  uint64_t location = 0;
  uint32_t generation = 0;
  uint8_t state = 0;
};

struct XRefSection {
  const std::vector<SavedEntry>& table;
  // First number and count. A whole table is one run from 0.
  std::vector<std::pair<uint32_t, uint32_t>> runs;
  uint64_t header_offset = 0;  // positions in the file count from there
  uint64_t previous = 0;       // where the section before lies; 0: there is none
  SavedEntry own = {};         // of a section that is the object behind the table

  const SavedEntry& GetEntry(uint32_t number) const { return number < table.size() ? table[number] : own; }
};

// At the end of a file. Both return the position of the section.
uint64_t WriteXRefTable(Filters::FilterWriter& out, const XRefSection& section, const Document& doc);
uint64_t WriteXRefStream(Filters::FilterWriter& out, const XRefSection& section, const Document& doc);
// For who makes a table of his own: without the trailer, nobody would find the catalog or decrypt anything.
void WriteTrailerAlone(Filters::FilterWriter& out, const XRefSection& section, const Document& doc);

// For files that have their sections elsewhere.
struct XRefPlace {
  uint64_t start;               // of the section that a reader of the file begins with
  uint32_t size;                // one more than the highest number that the section and those before it know
  uint32_t stream = 0;          // the object that the section is; 0: it is a classic table
  bool has_fixed_size = false;  // which positions below 4 GB don't change
  const WriteContext* context = nullptr;
};
void WriteXRefSection(Filters::FilterWriter& out, const XRefSection& section, const XRefPlace& place,
                      const Document& doc);

}  // namespace qox::SDF
