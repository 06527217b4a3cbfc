/*
 * Puts objects into the output on their own, or gathers them in one compressed stream.
 * PackedObjects collects values through Add, compresses them in Close and emits the result in
 * Write, so the calls must come in this order. Whether a new stream is encrypted hangs on
 * doc.crypt.writing, which InTheOpen empties for as long as it lives.
 */
#include "sdf/write/ObjectWriting.h"

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/CountFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"

namespace qox::SDF {

InTheOpen::InTheOpen(Document& doc, bool wanted) : m_doc(doc) {
  if (wanted) m_handler = std::move(doc.crypt.writing);
}
InTheOpen::~InTheOpen() {
  // Runs when an exception ends the writing too, so the document gets its handler back. Nothing is
  // put back when none was taken.
  if (m_handler) m_doc.crypt.writing = std::move(m_handler);
}

const Obj& ReadOrNull(Indirect& object) {
  const Obj* value = object.GetDocument().SharedNull();
  try {
    value = object.GetDirect();
  } catch (const Common::Exception&) {
  }
  // Stands behind the catch, so that its error reaches the caller instead of turning the object
  // into null.
  QOX_REQUIRE(object.IsFree() || !object.HasFlag(Indirect::e_too_deep),
              "Object %u can't be saved: it has too many arrays and dictionaries inside each other",
              object.GetNumber());
  return *value;
}

const Indirect* FindEncryptDict(Document& doc) {
  const DictIterator encrypt = (*doc.xref.GetEntry(0))->Find(N::Encrypt);
  return encrypt.Key() ? encrypt.Value()->GetIndirect() : nullptr;
}

bool IsOldContainer(const Obj& value) {
  if (!value.IsStream()) return false;
  const Obj* type = value.FindObj(N::Type);
  return type && (type->IsName(N::ObjStm) || type->IsName(N::XRef));
}

std::string Deflate(std::initializer_list<StringRef> parts) {
  auto sink = std::make_unique<Filters::MemoryFilter>(4096, false);
  Filters::MemoryFilter& data = *sink;
  Filters::FlateEncode encoder(std::move(sink));
  Filters::FilterWriter writer(encoder);
  for (StringRef part : parts) writer.WriteString(part);
  // The encoder holds bytes back until it is flushed; without this the end of the data would be
  // missing.
  writer.FlushAll();
  return {reinterpret_cast<const char*>(data.GetBuffer()), data.Count()};
}

static void WriteHead(Filters::FilterWriter& out, ObjId id) {
  out.WriteUInt32(id.number);
  out.WriteUChar(' ');
  out.WriteUInt32(id.generation);
  out.WriteString(" obj\r");
}

size_t MeasureObjectHead(ObjId id) {
  Filters::CountFilter counter(64);
  // Goes through WriteHead itself, so the measure can't differ from what is written: object 12 0
  // takes 9 bytes.
  Filters::FilterWriter out(counter);
  WriteHead(out, id);
  return out.Count();
}

void WriteIndirectObject(Filters::FilterWriter& out, ObjId id, const Obj& value, const WriteContext* context) {
  WriteHead(out, id);
  value.Write(out, context);
  out.WriteString(kObjectEnd);
}

void WriteNewStream(Filters::FilterWriter& out, uint32_t number, Document& doc, const Dict& dict, StringRef data) {
  SecurityHandler* handler = doc.crypt.writing.get();
  std::unique_ptr<Filters::Filter> source = std::make_unique<Filters::ExtBufInputFilter>(data.Bytes(), data.size());
  if (handler) source = handler->CreateEncryptFilter(std::move(source), number, 0);
  WriteHead(out, {number, 0});
  // The length stands before the data, so the size after encryption must be known in advance.
  WriteStreamDict(out, dict, handler ? handler->GetEncryptedSize(data.size()) : data.size(), nullptr);
  out.WriteString("\rstream\n");
  Filters::FilterReader reader(*source);
  out.WriteFilter(reader);
  out.WriteString("\nendstream");
  out.WriteString(kObjectEnd);
}

void PackedObjects::Add(uint32_t number, const Obj& value, WriteContext context) {
  context.encrypts_strings = false;  // the stream is encrypted as a whole
  // The place is taken before the value is written. A value of 10 bytes for object 7, then object
  // 9, give the head "7 0 9 11 ", as a space follows each value.
  m_head += std::to_string(number) + " " + std::to_string(m_writer.Tell()) + " ";
  value.Write(m_writer, &context);
  m_writer.WriteUChar(' ');
  ++m_count;
}

void PackedObjects::Close() {
  m_writer.Flush();
  m_compressed = Deflate({StringRef(m_head), StringRef(m_body->GetBuffer(), m_body->Count())});
  // The writer still refers to this body, so Add must not be called after it.
  m_body.reset();
}

void PackedObjects::Write(Filters::FilterWriter& out, uint32_t number) const {
  std::unique_ptr<Dict> dict(new Dict);
  dict->PutName(N::Type, N::ObjStm);
  dict->PutName(N::Filter, N::FlateDecode);
  dict->PutNumber(N::N, m_count);
  // Counts the head before compression, as readers apply it to the decoded data: 9 in the example
  // at Add.
  dict->PutNumber(N::First, static_cast<double>(m_head.size()));
  WriteNewStream(out, number, m_doc, *dict, StringRef(m_compressed));
}

}  // namespace qox::SDF
