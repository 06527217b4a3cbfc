/*
 * Writes the section that tells where a saved file's objects are, as a classic table or as a
 * compressed stream. Both go over the runs, pairs of a first number and a count, and take those
 * entries from the section's table. They add a trailer copied from the document's and finish with
 * startxref, whose position counts from the header and is also the return value.
 */
#include "sdf/save/XRefWriter.h"

#include <algorithm>

#include "io/codecs/Codecs.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/DocImpl.h"

namespace qox::SDF {
namespace {

// Enough bytes for every value up to the largest.
int WidthFor(uint64_t largest) {
  // 255 needs one byte and 256 two. The limit of 8 is tested first, because a shift by 64 bits is
  // undefined.
  int width = 1;
  while (width < 8 && largest >> 8 * width) ++width;
  return width;
}

// Only an entry in use has a position that counts from the header; for the others the location is
// an object number and must not be shifted.
uint64_t PositionInFile(const XRefSection& section, const SavedEntry& entry) {
  return entry.state == Indirect::e_in_use ? entry.location - section.header_offset : entry.location;
}

// The document's, without what belongs to the section that it came from.
std::unique_ptr<Dict> MakeTrailer(const DocImpl& doc) {
  std::unique_ptr<Dict> dict(new Dict);
  for (auto [key, value] : (*const_cast<DocImpl&>(doc).xref.GetEntry(0))->Entries()) dict->Put(*key, value->Clone());
  // These would describe the wrong section: the callers set /Prev only if there is one, and a
  // classic trailer must not inherit /W or /Filter from a stream.
  for (N key : {N::Size, N::Prev, N::XRefStm, N::Type, N::Length, N::W, N::Index, N::Filter, N::DecodeParms})
    dict->Erase(key);
  return dict;
}

void WriteEnd(Filters::FilterWriter& out, uint64_t position) {
  out.WriteString("startxref\r");
  out.WriteUInt64(position);
  out.WriteString("\r%%EOF\n");
}

std::vector<unsigned char> MakeRows(const XRefSection& section, int location_width, int generation_width) {
  std::vector<unsigned char> rows;
  // High byte first: 258 in three bytes is 0, 1, 2. A width of 0 writes nothing.
  auto put = [&](uint64_t value, int width) {
    while (width-- > 0) rows.push_back(static_cast<unsigned char>(value >> 8 * width));
  };
  for (const auto& [first, count] : section.runs) {
    for (uint32_t number = first; number < first + count; ++number) {
      const SavedEntry& entry = section.table[number];
      // The state is written as the format's entry type, so its values must be 0 for free, 1 for
      // in use and 2 for an object in an object stream.
      put(entry.state, 1);
      put(PositionInFile(section, entry), location_width);
      // Entry 0 usually has generation 65535, which would widen the column in each row.
      // WriteXRefStream leaves it out of the largest generation for the same reason.
      put(number ? entry.generation : 0, generation_width);
    }
  }
  return rows;
}

std::string Compress(const std::vector<unsigned char>& rows, int row_size) {
  auto memory = std::make_unique<Filters::MemoryFilter>(rows.size() / 4, false);
  Filters::MemoryFilter& data = *memory;
  Filters::PNGPredictorEncode encoder(std::make_unique<Filters::FlateEncode>(std::move(memory)), row_size);
  Filters::FilterWriter writer(encoder);
  writer.WriteBuffer(rows.data(), rows.size());
  writer.FlushAll();
  // Read after the flush, which brings out the last compressed bytes, and while the encoder still
  // owns the memory.
  return {reinterpret_cast<const char*>(data.GetBuffer()), data.Count()};
}

}  // namespace

uint64_t WriteXRefTable(Filters::FilterWriter& out, const XRefSection& section, const DocImpl& doc) {
  const auto position = static_cast<uint64_t>(out.Tell()) - section.header_offset;
  out.WriteString("xref\r");
  for (const auto& [first, count] : section.runs) {
    out.WriteUInt32(first);
    out.WriteUChar(' ');
    out.WriteUInt32(count);
    out.WriteUChar('\r');
    for (uint32_t number = first; number < first + count; ++number) {
      const SavedEntry& entry = section.table[number];
      Indirect::WriteXRefEntry(out, PositionInFile(section, entry), entry.generation, entry.state != Indirect::e_free);
    }
  }
  const std::unique_ptr<Dict> trailer = MakeTrailer(doc);
  trailer->PutNumber(N::Size, static_cast<double>(section.table.size()));
  if (section.previous) trailer->PutNumber(N::Prev, static_cast<double>(section.previous));
  out.WriteString("trailer\r");
  trailer->Write(out);
  out.WriteUChar('\r');
  WriteEnd(out, position);
  return position;
}

// The section is the last object of the file itself, under the number behind the table.
uint64_t WriteXRefStream(Filters::FilterWriter& out, const XRefSection& given, const DocImpl& doc) {
  const auto start = static_cast<uint64_t>(out.Tell());
  const auto number = static_cast<uint32_t>(given.table.size());
  // The stream needs a row for itself, and the caller's table must stay as it is.
  std::vector<SavedEntry> table = given.table;
  table.push_back({start, 0, Indirect::e_in_use});
  XRefSection section{table, given.runs, given.header_offset, given.previous};
  // With a table of 10 entries the stream is number 10: a run (0, 10) becomes (0, 11), while (3,
  // 2) stays and (10, 1) follows it.
  if (!section.runs.empty() && section.runs.back().first + section.runs.back().second == number)
    ++section.runs.back().second;
  else
    section.runs.emplace_back(number, 1);

  uint32_t largest_generation = 0;
  for (const auto& [first, count] : section.runs)
    for (uint32_t n = std::max(first, 1u); n < first + count; ++n)
      largest_generation = std::max(largest_generation, table[n].generation);
  // The stream lies behind the objects, so start is the largest position, and number is above the
  // object numbers that entries hold. At 70000 the width is 3, and without generations a row has 4
  // bytes.
  const int location_width = WidthFor(std::max<uint64_t>(start, number));
  const int generation_width = largest_generation ? WidthFor(largest_generation) : 0;
  const int row_size = 1 + location_width + generation_width;
  const std::string data = Compress(MakeRows(section, location_width, generation_width), row_size);

  const std::unique_ptr<Dict> dict = MakeTrailer(doc);
  dict->PutName(N::Type, N::XRef);
  dict->PutNumber(N::Size, number + 1.0);
  dict->PutName(N::Filter, N::FlateDecode);
  Obj* parameters = dict->PutDict(N::DecodeParms);
  parameters->PutNumber(N::Columns, row_size);
  parameters->PutNumber(N::Predictor, 12);
  Obj* widths = dict->PutArray(N::W);
  for (int width : {1, location_width, generation_width}) widths->PushBackNumber(width);
  // /Index may be missing when one run covers everything from 0, which is its default.
  if (section.runs.size() > 1 || section.runs[0] != std::pair(0u, number + 1)) {
    Obj* index = dict->PutArray(N::Index);
    for (const auto& [first, count] : section.runs) {
      index->PushBackNumber(first);
      index->PushBackNumber(count);
    }
  }
  if (section.previous) dict->PutNumber(N::Prev, static_cast<double>(section.previous));

  out.WriteUInt32(number);
  out.WriteString(" 0 obj\r");
  WriteStreamDict(out, *dict, data.size(), nullptr);
  out.WriteString("\rstream\n");
  out.WriteString(StringRef(data));
  out.WriteString("\nendstream\rendobj\r");
  WriteEnd(out, start - section.header_offset);
  return start - section.header_offset;
}

}  // namespace qox::SDF
