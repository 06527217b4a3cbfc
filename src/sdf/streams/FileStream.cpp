#include "sdf/streams/FileStream.h"

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {

FileStream::FileStream(std::unique_ptr<Dict> dict, uint64_t offset, uint32_t number, uint16_t generation)
    : Obj(Kind::Stream), m_dict(std::move(dict)), m_offset(offset), m_number(number), m_generation(generation) {}

FileStream::~FileStream() { delete[] m_data; }

uint64_t FileStream::GetRawStreamLength() const {
  Obj* length = m_dict->FindObj(N::Length);
  return length && length->IsNumber() && length->GetNumber() > 0 ? static_cast<uint64_t>(length->GetNumber()) : 0;
}

std::unique_ptr<Filters::Filter> FileStream::GetRawStream(bool /*decrypt*/) const {
  if (m_storage == e_memory) return std::make_unique<Filters::ExtBufInputFilter>(m_data, GetRawStreamLength());
  SDFDoc* doc = GetDoc();
  if (!doc) Common::Throw("d", 0, "SDF/FileStream", "qox::SDF::FileStream::GetRawStream", "Stm -> NULL doc");
  auto source = doc->GetImpl().source->CreateInputIterator();
  source->Seek(static_cast<ptrdiff_t>(m_offset), Filters::Filter::e_begin);
  source->SetStreamLength(GetRawStreamLength());
  return source;
}

void FileStream::Write(Filters::FilterWriter& out, const WriteContext* context) const {
  m_dict->Obj::Write(out, context);
  out.WriteString("\rstream\n");
  auto data = GetRawStream(true);
  Filters::FilterReader reader(*data);
  out.WriteFilter(reader);
  out.WriteString("\nendstream");
}

}  // namespace qox::SDF
