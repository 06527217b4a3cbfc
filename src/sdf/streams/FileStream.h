// A stream: a dictionary and data that lies in the document's file, in its temporary file or in memory.
// A stream is always the value of an indirect object.
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::Filters {
class FilterReader;
}

namespace qox::SDF {

class FileStream : public Obj {
public:
  enum Storage : uint8_t { e_file, e_temp_file, e_memory };

  // Data in the document's file, encrypted under this number and generation.
  FileStream(std::unique_ptr<Dict> dict, uint64_t offset, uint32_t number, uint16_t generation);

  Dict& GetStreamDict() const noexcept { return *m_dict; }
  Storage GetStorage() const noexcept { return m_storage; }
  uint64_t GetDataOffset() const noexcept { return m_offset; }

  bool IsNewStream() const noexcept { return m_storage != e_file; }
  uint64_t GetRawStreamLength() const;
  std::unique_ptr<Filters::Filter> GetRawStream(bool decrypt) const;
  std::unique_ptr<Filters::Filter> GetDecodedStream(bool before_last_filter = false) const;
  void SetStreamData(const unsigned char* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain);

  void ToVariant(WorkerVar& out, const VariantExport* flags) const;
  void FromVariant(const WorkerVar& value, DocImpl* doc);
  void Write(Filters::FilterWriter& out, const WriteContext* context) const;

  // Makes a new indirect stream, or gives new data to `update`. The data comes from the reader, when there is one, and
  // goes through the chain of encoders, which also gives the stream its /Filter.
  static Obj* CreateIndirectHelper(SDFDoc& doc, Filters::FilterReader* reader, const void* data, size_t size,
                                   std::unique_ptr<Filters::Filter> filter_chain, std::unique_ptr<Dict> dict,
                                   Obj* update);

private:
  friend class Obj;
  std::unique_ptr<Dict> m_dict;
  uint64_t m_offset;
  mutable uint64_t m_raw_length = 0;        // of data in memory, or found by a scan; 0: not yet
  std::unique_ptr<unsigned char[]> m_data;  // in memory
  uint32_t m_number;
  uint16_t m_generation;
  Storage m_storage = e_file;
};

}  // namespace qox::SDF
