#include "sdf/streams/FileStream.h"

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/objects/VariantForms.h"

namespace qox::SDF {

FileStream::FileStream(std::unique_ptr<Dict> dict, uint64_t offset, uint32_t number, uint16_t generation)
    : Obj(Kind::Stream), m_dict(std::move(dict)), m_offset(offset), m_number(number), m_generation(generation) {}

uint64_t FileStream::GetRawStreamLength() const {
  Obj* length = m_dict->FindObj(N::Length);
  return length && length->IsNumber() && length->GetNumber() > 0 ? static_cast<uint64_t>(length->GetNumber()) : 0;
}

std::unique_ptr<Filters::Filter> FileStream::GetRawStream(bool /*decrypt*/) const {
  if (m_storage == e_memory) return std::make_unique<Filters::ExtBufInputFilter>(m_data.get(), m_raw_length);
  SDFDoc* doc = GetDoc();
  if (!doc) Common::Throw("d", 0, "SDF/FileStream", "qox::SDF::FileStream::GetRawStream", "Stm -> NULL doc");
  auto source = doc->GetImpl().source->CreateInputIterator();
  source->Seek(static_cast<ptrdiff_t>(m_offset), Filters::Filter::e_begin);
  source->SetStreamLength(GetRawStreamLength());
  return source;
}

std::unique_ptr<Filters::Filter> FileStream::GetDecodedStream(bool before_last_filter) const {
  QOX_REQUIRE(before_last_filter || !m_dict->FindObj(N::Filter), "Unknown stream filter");
  return GetRawStream(true);
}

void FileStream::SetStreamData(const unsigned char* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain) {
  CreateIndirectHelper(*GetDoc(), nullptr, data, size, std::move(filter_chain), nullptr, GetIndirect());
}

// The decoders in the order in which a reader needs them: the encoder that writes last comes first.
static void PutFilterNames(Dict& dict, Filters::Filter* chain) {
  if (!chain) return dict.Erase(N::Filter);
  if (!chain->GetAttachedFilter()) {
    dict.PutName(N::Filter, chain->GetDecodeName());
    return;
  }
  Obj* names = dict.PutArray(N::Filter);
  for (; chain; chain = chain->GetAttachedFilter()) names->InsertName(0, chain->GetDecodeName());
}

Obj* FileStream::CreateIndirectHelper(SDFDoc& doc, Filters::FilterReader* reader, const void* data, size_t size,
                                      std::unique_ptr<Filters::Filter> filter_chain, std::unique_ptr<Dict> dict,
                                      Obj* update) {
  constexpr char kFunction[] = "qox::SDF::FileStream::CreateIndirectHelper";
  if (update && !(update->IsStream() && update->IsIndirect())) {
    Common::Throw("obj_to_update->IsStream() && obj_to_update->IsIndirect ()", 0, "SDF/FileStream", kFunction,
                  "Wrong object type");
  }
  if (!update) update = doc.GetImpl().AddObj(new FileStream(std::move(dict), 0, 0, 0));
  auto& stream = static_cast<FileStream&>(*update->GetDirect());
  PutFilterNames(*stream.m_dict, filter_chain.get());

  auto memory = std::make_unique<Filters::MemoryFilter>(size, false);
  Filters::MemoryFilter& output = *memory;
  if (filter_chain) {
    filter_chain->GetSourceFilter()->AttachFilter(std::move(memory));
  } else {
    filter_chain = std::move(memory);
  }
  Filters::FilterWriter writer(*filter_chain);
  if (reader) {
    writer.WriteFilter(*reader);
  } else {
    writer.WriteBuffer(static_cast<const unsigned char*>(data), size);
  }
  writer.FlushAll();

  stream.m_raw_length = output.Count();
  stream.m_data.reset(new unsigned char[stream.m_raw_length]);
  std::copy_n(output.GetBuffer(), stream.m_raw_length, stream.m_data.get());
  stream.m_storage = e_memory;
  stream.m_dict->PutNumber(N::Length, static_cast<double>(stream.m_raw_length));
  return update;
}

void FileStream::Write(Filters::FilterWriter& out, const WriteContext* context) const {
  m_dict->Obj::Write(out, context);
  out.WriteString("\rstream\n");
  auto data = GetRawStream(true);
  Filters::FilterReader reader(*data);
  out.WriteFilter(reader);
  out.WriteString("\nendstream");
}

void FileStream::ToVariant(WorkerVar& out, const VariantExport* flags) const {
  out.MakeDict();
  WorkerVar dict;
  m_dict->ToVariant(dict, flags);
  out.Put("dict", std::move(dict));
  if (m_storage == e_memory) out.Put("data", ToHex(StringRef(m_data.get(), m_raw_length)));
  out.Put(kFormKey, m_storage == e_memory ? "Fb" : m_storage == e_temp_file ? "Fr" : "F");
  PutOffset(out, m_offset);
  out.Put("gen_num", m_generation);
  out.Put("obj", static_cast<double>(m_number));
}

void FileStream::FromVariant(const WorkerVar& value, DocImpl* doc) {
  m_dict->FromVariant(value.Get("dict"), doc);
  WorkerVar form = value.Get(kFormKey);
  StringRef marks = form.GetStringRef();
  m_storage = marks.Contains('b') ? e_memory : marks.Contains('r') ? e_temp_file : e_file;
  m_data.reset();
  m_raw_length = 0;
  if (m_storage == e_memory) {
    std::string data = FromHex(value.Get("data").GetStringRef());
    m_raw_length = data.size();
    m_data.reset(new unsigned char[data.size()]);
    std::copy(data.begin(), data.end(), m_data.get());
  }
  m_offset = SDF::GetOffset(value);
  m_generation = static_cast<uint16_t>(GetCount(value, "gen_num"));
  m_number = static_cast<uint32_t>(GetCount(value, "obj"));
}

}  // namespace qox::SDF
