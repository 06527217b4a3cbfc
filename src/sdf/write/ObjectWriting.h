// How objects stand in a saved file: on their own, or packed into a stream with others.
#pragma once

#include <memory>
#include <string>

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

class Dict;
class SecurityHandler;

// Takes the encryption off while something is written in the open.
class InTheOpen {
public:
  InTheOpen(Document& doc, bool wanted);
  ~InTheOpen();

private:
  Document& m_doc;
  std::unique_ptr<SecurityHandler> m_handler;
};

// What makes no sense in the file is null for all readers. Failures of the system are no such thing and end the save,
// and so does a value with too many levels: other programs may read it.
const Obj& ReadOrNull(Indirect& object);
const Indirect* FindEncryptDict(Document& doc);  // which is never encrypted itself; null when it is no object
// Streams of objects and of references belong to the file that the document came from.
bool IsOldContainer(const Obj& value);

constexpr char kObjectEnd[] = "\rendobj\r";
size_t MeasureObjectHead(ObjId id);  // what comes before the value
void WriteIndirectObject(Filters::FilterWriter& out, ObjId id, const Obj& value, const WriteContext* context);

std::string Deflate(std::initializer_list<StringRef> parts);  // the parts as one

// A stream that the save itself makes; it is encrypted like all others.
void WriteNewStream(Filters::FilterWriter& out, uint32_t number, Document& doc, const Dict& dict, StringRef data);

class PackedObjects {
public:
  explicit PackedObjects(Document& doc) : m_doc(doc) {}
  void Add(uint32_t number, const Obj& value, WriteContext context);
  void Close();  // no more objects
  void Write(Filters::FilterWriter& out, uint32_t number) const;

private:
  Document& m_doc;
  uint32_t m_count = 0;
  std::string m_head;  // the number and the place of each
  std::unique_ptr<Filters::MemoryFilter> m_body = std::make_unique<Filters::MemoryFilter>(8192, false);
  Filters::FilterWriter m_writer{*m_body};
  std::string m_compressed;
};

}  // namespace qox::SDF
