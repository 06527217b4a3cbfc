// Reads the tables that tell where a document's objects lie, from the newest back to the oldest.
//
//   xref  0 3                          a classic table: in sections, 20 bytes an object
//   0000000000 65535 f                   free: the next free number, the generation
//   0000000015 00000 n                   in use: the position, the generation
//   trailer << /Size 3 /Root 1 0 R /Prev 9000 >>
//   startxref 12000 %%EOF              where the newest table lies
//
// A cross-reference stream holds the same in binary: /W gives the widths of type, position and generation; type 2 is an
// object in an object stream, with the number of the stream and the index in it. A hybrid file has both.
#pragma once

#include <set>
#include <span>

#include "sdf/read/Parser.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {

// Reads dictionaries before the table is complete: what they refer to gets a place in it.
class TrailerParser : public Parser {
public:
  TrailerParser(Document& doc, Filters::Filter& source);

protected:
  bool ContainerOperator(StringRef token) override;
  void GrowTo(uint64_t number);      // the table, within what the file can hold
  Indirect*& Slot(uint64_t number);  // of an object number, up to which the table grows
  void BindTrailer(Obj* trailer);
  void ExpectEntries(uint64_t first, uint64_t count);  // the table gets room for them at once

  uint64_t m_file_size;
  uint64_t m_room = 0;  // entries that the table got memory for
  uint64_t m_max_number;
};

// Owns the dictionary of an older trailer while all are read.
struct TrailerDeleter {
  void operator()(Indirect* holder) const noexcept {
    holder->UnloadDirect();
    delete holder;
  }
};
using TrailerHolder = std::unique_ptr<Indirect, TrailerDeleter>;

class XRefParser final : public TrailerParser {
public:
  using TrailerParser::TrailerParser;

  // Fills the table of the document and gives it its trailer. Any failure means that the file must be scanned.
  void ReadAll();
  // Fills the table from a single section at this position in the file.
  void ReadSingle(uint64_t offset) { ReadSection(offset, true, {}); }

private:
  struct Shift {  // of the numbers in a table that starts one too high
    uint64_t section = 0;
    uint32_t by = 0;
  };
  struct Section {
    uint64_t offset;
    uint32_t first_number;
    Obj* trailer;
  };

  struct Entry {  // of a classic table
    uint64_t value;
    uint16_t generation;
    char type;
  };

  void ReadSections(Shift shift);
  uint64_t ReadHeader();
  uint64_t FindStartXRef();
  Section ReadSection(uint64_t offset, bool is_newest, Shift shift);
  Section ReadTable(uint64_t offset, bool is_newest, Shift shift);
  size_t TakeUsualEntries(std::span<Entry> entries);
  bool ReadEntry(Entry& entry);  // false at the end of the table
  Section ReadXRefStream(uint64_t offset, bool is_newest);
  void ReadStreamEntries(Filters::FilterReader& data, const uint32_t (&widths)[3], uint64_t first, uint64_t count);
  bool Store(uint64_t number, uint8_t state, uint64_t location, uint32_t generation);
  Obj* KeepTrailer(Obj* trailer, bool is_newest);
  bool HasNumber(uint64_t offset, uint32_t number);
  void CheckTrailers(const Obj& newest, const Obj& oldest);
  void CheckEnd();

  uint64_t m_header_offset = 0;
  bool m_newest_is_stream = false;
  std::vector<TrailerHolder> m_trailers;
};

}  // namespace qox::SDF
