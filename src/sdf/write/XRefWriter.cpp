/*
 * Writes the table of where the objects are, as text or as a stream of binary rows, together with
 * the trailer entries. The section names the object numbers as runs of a first number and a count,
 * and both forms walk them in the same order. The stream form first adds an entry for itself, then
 * finds the column widths, builds the rows and compresses them unless their size is to be fixed.
 */
#include "sdf/write/XRefWriter.h"

#include <algorithm>

#include "io/codecs/Codecs.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"

namespace qox::SDF {
namespace {

// Enough bytes for every value up to the largest.
int WidthFor(uint64_t largest) {
  // 255 gives 1, 256 gives 2 and 65536 gives 3; zero still takes one byte. The test for 8 comes
  // first because a shift by 64 bits is undefined.
  int width = 1;
  while (width < 8 && largest >> 8 * width) ++width;
  return width;
}

uint64_t PositionInFile(const XRefSection& section, const SavedEntry& entry) {
  // Only objects in use have a place that counts from the start of the output. With a header at
  // 100, one at 1100 is written as 1000; other entries keep their value.
  return entry.state == Indirect::e_in_use ? entry.location - section.header_offset : entry.location;
}

// The document's, without what belongs to the section that it came from.
std::unique_ptr<Dict> MakeTrailer(const Document& doc) {
  std::unique_ptr<Dict> dict(new Dict);
  // Clones, so that what is put in or erased later leaves the document's own trailer alone.
  for (auto [key, value] : (*const_cast<Document&>(doc).xref.GetEntry(0))->Entries()) dict->Put(*key, value->Clone());
  for (N key : {N::Size, N::Prev, N::XRefStm, N::Type, N::Length, N::W, N::Index, N::Filter, N::DecodeParms})
    dict->Erase(key);
  return dict;
}

struct Widths {
  // A generation width of 0 leaves the column out, and readers then take it as zero.
  int location = 1, generation = 0;
  int GetRowSize() const noexcept { return 1 + location + generation; }
};

Widths FindWidths(const XRefSection& section) {
  uint64_t largest_location = 0;
  uint32_t largest_generation = 0;
  for (const auto& [first, count] : section.runs) {
    for (uint32_t number = first; number < first + count; ++number) {
      largest_location = std::max(largest_location, PositionInFile(section, section.GetEntry(number)));
      // Object 0 is left out: by convention its generation is 65535, which would cost two bytes in
      // each row.
      if (number) largest_generation = std::max(largest_generation, section.GetEntry(number).generation);
    }
  }
  return {WidthFor(largest_location), largest_generation ? WidthFor(largest_generation) : 0};
}

std::vector<unsigned char> MakeRows(const XRefSection& section, Widths widths) {
  std::vector<unsigned char> rows;
  // High bytes come first, as readers expect: 1000 in two bytes becomes 3, 232. A width of 0
  // writes nothing.
  auto put = [&](uint64_t value, int width) {
    while (width-- > 0) rows.push_back(static_cast<unsigned char>(value >> 8 * width));
  };
  for (const auto& [first, count] : section.runs) {
    for (uint32_t number = first; number < first + count; ++number) {
      const SavedEntry& entry = section.GetEntry(number);
      put(entry.state, 1);
      put(PositionInFile(section, entry), widths.location);
      // Must treat object 0 as FindWidths does, or its generation would be cut to the width found
      // for the others.
      put(number ? entry.generation : 0, widths.generation);
    }
  }
  return rows;
}

std::string Compress(const std::vector<unsigned char>& rows, int row_size) {
  auto memory = std::make_unique<Filters::MemoryFilter>(rows.size() / 4, false);
  Filters::MemoryFilter& data = *memory;
  auto flate = std::make_unique<Filters::FlateEncode>(std::move(memory));
  // Data runs from the predictor through the deflater into memory. The row size given here must
  // equal /Columns, or readers would undo the prediction against the wrong bytes.
  Filters::PNGPredictorEncode encoder(std::move(flate), row_size);
  Filters::FilterWriter writer(encoder);
  writer.WriteBuffer(rows.data(), rows.size());
  writer.FlushAll();
  return {reinterpret_cast<const char*>(data.GetBuffer()), data.Count()};
}

void WriteTrailer(Filters::FilterWriter& out, const Dict& trailer, const WriteContext* context) {
  out.WriteString("trailer\r");
  trailer.Write(out, context);
  out.WriteUChar('\r');
}

void WriteClassic(Filters::FilterWriter& out, const XRefSection& section, Dict& trailer, const XRefPlace& place) {
  out.WriteString("xref\r");
  for (const auto& [first, count] : section.runs) {
    out.WriteUInt32(first);
    out.WriteUChar(' ');
    out.WriteUInt32(count);
    out.WriteUChar('\r');
    for (uint32_t number = first; number < first + count; ++number) {
      const SavedEntry& entry = section.GetEntry(number);
      // The text form knows just free and in use, so the section must hold no objects that lie in
      // streams.
      Indirect::WriteXRefEntry(out, PositionInFile(section, entry), entry.generation, entry.state != Indirect::e_free);
    }
  }
  WriteTrailer(out, trailer, place.context);
}

void WriteStream(Filters::FilterWriter& out, const XRefSection& section, Dict& dict, const XRefPlace& place) {
  Widths widths = FindWidths(section);
  // Four bytes and no compression keep the length of the rows independent of the positions, which
  // must stay below 4,294,967,296.
  if (place.has_fixed_size) widths.location = 4;
  const std::vector<unsigned char> rows = MakeRows(section, widths);
  std::string data;
  dict.PutName(N::Type, N::XRef);
  if (place.has_fixed_size) {
    data.assign(rows.begin(), rows.end());
  } else {
    data = Compress(rows, widths.GetRowSize());
    dict.PutName(N::Filter, N::FlateDecode);
    Obj* parameters = dict.PutDict(N::DecodeParms);
    parameters->PutNumber(N::Columns, widths.GetRowSize());
    parameters->PutNumber(N::Predictor, 12);
  }
  Obj* field_widths = dict.PutArray(N::W);
  for (int width : {1, widths.location, widths.generation}) field_widths->PushBackNumber(width);
  // Readers assume one run from 0 to /Size when /Index is missing, so it is left out just then.
  // The section needs at least one run.
  if (section.runs.size() > 1 || section.runs[0] != std::pair(0u, place.size)) {
    Obj* index = dict.PutArray(N::Index);
    for (const auto& [first, count] : section.runs) {
      index->PushBackNumber(first);
      index->PushBackNumber(count);
    }
  }
  out.WriteUInt32(place.stream);
  out.WriteString(" 0 obj\r");
  WriteStreamDict(out, dict, data.size(), place.context);
  out.WriteString("\rstream\n");
  out.WriteString(StringRef(data));
  out.WriteString("\nendstream\rendobj\r");
}

}  // namespace

void WriteXRefSection(Filters::FilterWriter& out, const XRefSection& section, const XRefPlace& place,
                      const Document& doc) {
  const std::unique_ptr<Dict> trailer = MakeTrailer(doc);
  trailer->PutNumber(N::Size, place.size);
  // Zero stands for no earlier section.
  if (section.previous) trailer->PutNumber(N::Prev, static_cast<double>(section.previous));
  // A stream number of 0 chooses the text form; object 0 can't be a stream.
  place.stream ? WriteStream(out, section, *trailer, place) : WriteClassic(out, section, *trailer, place);
  out.WriteString("startxref\r");
  out.WriteUInt64(place.start);
  out.WriteString("\r%%EOF\n");
}

void WriteTrailerAlone(Filters::FilterWriter& out, const XRefSection& section, const Document& doc) {
  const std::unique_ptr<Dict> trailer = MakeTrailer(doc);
  // Neither /Prev nor startxref is written, so this trailer leads to no table.
  trailer->PutNumber(N::Size, static_cast<double>(section.table.size()));
  WriteTrailer(out, *trailer, nullptr);
  out.WriteString("%%EOF\n");
}

uint64_t WriteXRefTable(Filters::FilterWriter& out, const XRefSection& section, const Document& doc) {
  // Taken before anything is written, since it must point at the word xref.
  const auto position = static_cast<uint64_t>(out.Tell()) - section.header_offset;
  WriteXRefSection(out, section, {position, static_cast<uint32_t>(section.table.size())}, doc);
  return position;
}

// The section is the last object of the file itself, under the number behind the table.
uint64_t WriteXRefStream(Filters::FilterWriter& out, const XRefSection& given, const Document& doc) {
  const auto start = static_cast<uint64_t>(out.Tell());
  const auto number = static_cast<uint32_t>(given.table.size());
  XRefSection section = given;
  // Keeps the place in the output, as PositionInFile takes the header offset off later.
  section.own = {start, 0, Indirect::e_in_use};
  // With a table of 10 entries the stream is object 10: a last run of 7, 3 grows to 7, 4, while
  // one that ends earlier is followed by a new run 10, 1.
  if (!section.runs.empty() && section.runs.back().first + section.runs.back().second == number)
    ++section.runs.back().second;
  else
    section.runs.emplace_back(number, 1);
  const uint64_t position = start - section.header_offset;
  // /Size must count the stream itself, so it is 11 in that example.
  WriteXRefSection(out, section, {position, number + 1, number}, doc);
  return position;
}

}  // namespace qox::SDF
