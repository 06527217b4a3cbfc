// A stream: a dictionary and data that lies in the document's file, in its scratch file or in memory.
// A stream is always the value of an indirect object.
#pragma once

#include <atomic>

#include "base/core/RefCountedBuffer.h"
#include "sdf/objects/Objects.h"

namespace qox::SDF {

class SecurityHandler;

class FileStream : public Obj {
public:
  enum Storage : uint8_t { e_file, e_temp_file, e_memory };

  // Data in the document's file, encrypted under this number and generation.
  FileStream(std::unique_ptr<Dict> dict, uint64_t offset, uint32_t number, uint16_t generation);

  Dict& GetStreamDict() const noexcept { return *m_dict; }
  void SetStreamDict(std::unique_ptr<Dict> dict);  // a loose one, which gets the /Length of the data
  Storage GetStorage() const noexcept { return m_storage; }
  uint64_t GetDataOffset() const noexcept { return m_offset; }

  bool IsNewStream() const noexcept { return m_storage != e_file; }
  uint64_t GetRawStreamLength() const;  // of the data as it is stored, whatever /Length says
  std::unique_ptr<Filters::Filter> GetRawStream(bool decrypt) const;
  std::unique_ptr<Filters::Filter> GetDecodedStream(bool before_last_filter = false) const;
  void SetStreamData(const unsigned char* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain);

  void ToVariant(JSONValue& out, const VariantExport* flags) const;
  void FromVariant(const JSONValue& value, Document* doc);

  // Encrypted as the document's next save wants it. The stream itself stays as it is; the journal of the context, if
  // there is one, learns where the data lies.
  void Write(Filters::FilterWriter& out, const WriteContext* context) const;
  struct Extent {
    uint64_t size, data_offset, data_size;
  };
  Extent MeasureWrite(const WriteContext* context) const;  // of what Write writes
  // The data lies in the document's file now, as Write wrote it.
  void MoveToFile(uint64_t offset, uint64_t size);

  // Makes a new indirect stream, or gives new data to `update`. The data comes from the reader, when there is one, and
  // goes through the chain of encoders, which also gives the stream its /Filter. After a failure all is as before.
  static Obj* CreateIndirectHelper(Document& doc, Filters::FilterReader* reader, const void* data, size_t size,
                                   std::unique_ptr<Filters::Filter> filter_chain, std::unique_ptr<Dict> dict,
                                   Obj* update);
  static Obj* CreateShared(Document& doc, RefPtr<RefCountedLargeBuffer> data);
  RefPtr<RefCountedLargeBuffer> FindShared() const { return m_dict->FindObj(N::Filter) ? nullptr : m_data; }

private:
  friend class Obj;
  struct Output;

  SecurityHandler* HandlerFor(const std::unique_ptr<SecurityHandler>& handler) const;
  Output PlanOutput(const WriteContext* context) const;

  std::unique_ptr<Dict> m_dict;
  uint64_t m_offset;
  mutable std::atomic<uint64_t> m_raw_length = 0;  // 0: /Length tells, but in a file only if it is true
  RefPtr<RefCountedLargeBuffer> m_data;            // in memory
  uint32_t m_number;
  uint16_t m_generation;
  Storage m_storage = e_file;
};

}  // namespace qox::SDF
