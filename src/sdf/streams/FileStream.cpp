/*
 * Gives streams their data and saves them, whether the data lies in the document's file, the
 * scratch file or memory. Reading builds a chain of filters: the stored bytes, cut to their
 * length, then decryption for data from the file, then the decoders of /Filter. New data goes
 * through encoders into memory or the scratch file and is kept there unencrypted. A save first
 * plans cipher and size, and writing and measuring share that plan so that their sizes agree. The
 * stream takes up its new place only when MoveToFile is called afterwards.
 */
#include "sdf/streams/FileStream.h"

#include <cstring>

#include "base/core/Exception.h"
#include "io/streams/CountFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/objects/StreamData.h"
#include "sdf/objects/VariantForms.h"
#include "sdf/objects/Visitors.h"
#include "sdf/streams/SaveJournal.h"
#include "sdf/streams/StreamDecode.h"
#include "sdf/streams/StreamLength.h"

namespace qox::SDF {
namespace {

// Ten bytes in the output; the array also holds a final zero, hence the `sizeof kEnd - 1` in
// MeasureWrite.
constexpr char kEnd[] = "\nendstream";
constexpr size_t kMostFilters = 100;  // each is a stack frame of the reader

const Obj* ElementAt(const Obj* array, size_t index) {
  return array && array->IsArray() && index < array->Size() ? array->GetAt(index) : nullptr;
}

// The name of the stream's crypt filter, empty when it is the one of all streams.
StringRef CryptFilterOf(const Dict& dict, const SecurityHandler& handler) {
  const Obj* filter = dict.FindObj(N::Filter);
  const Obj* parameters = dict.FindObj(N::DecodeParms);
  // Of several filters only the first is looked at, together with the first entry of the
  // parameters. Parameters that aren't an array give null here.
  if (filter && filter->IsArray()) {
    filter = ElementAt(filter, 0);
    parameters = ElementAt(parameters, 0);
  }
  if (!filter || !filter->IsName(N::Crypt)) {
    const Obj* type = dict.FindObj(N::Type);
    return type && type->IsName("EmbeddedFile") ? handler.GetAttachmentFilter() : StringRef();
  }
  const Obj* name = parameters && parameters->IsDict() ? parameters->FindObj(N::Name) : nullptr;
  // A crypt filter that names nothing counts as Identity, which HandlerFor takes as data without
  // encryption.
  return name && name->IsName() ? StringRef(name->GetName()) : StringRef("Identity");
}

// Where an encrypted file leaves its catalog's metadata readable, some programs do so with those of pages and pictures,
// too, without a word in their dictionaries.
bool IsOpenMetadata(const Dict& dict, Document& doc, uint64_t offset) {
  constexpr StringRef kStart = "<?xpacket";
  const Obj* type = dict.FindObj(N::Type);
  if (!type || !type->IsName(N::Metadata)) return false;
  // This reads the bytes as they lie in the file, before any decryption. Data shorter than the
  // nine bytes of the mark gives a shorter string and so doesn't match.
  const std::unique_ptr<Filters::Filter> data = doc.OpenAt(offset);
  unsigned char start[kStart.size()];
  return StringRef(start, Filters::FilterReader(*data).Read(start, sizeof start)) == kStart;
}

// Uses the source up: it stands at its end afterwards, so the data needs a new filter to be read
// again.
uint64_t CountBytes(Filters::Filter& source) {
  uint64_t count = 0;
  for (size_t n; (n = source.Size()); source.Consume(n)) count += n;
  return count;
}

// The decoders in the order in which a reader needs them: the encoder that writes last comes first.
void PutFilterNames(Dict& dict, const Filters::Filter* chain, const Filters::Filter* output) {
  if (chain == output) return dict.Erase(N::Filter);
  dict.Erase(N::DecodeParms);  // of the old data
  if (chain->GetAttachedFilter() == output) {
    dict.PutName(N::Filter, chain->GetDecodeName());
    return;
  }
  Obj* names = dict.PutArray(N::Filter);
  // The chain starts with the encoder that gets the data first. For A, then B, then the output, A
  // is inserted first and B before it, which gives [B A].
  for (; chain != output; chain = chain->GetAttachedFilter()) names->InsertName(0, chain->GetDecodeName());
}

}  // namespace

FileStream::FileStream(std::unique_ptr<Dict> dict, uint64_t offset, uint32_t number, uint16_t generation)
    : Obj(Kind::Stream), m_dict(std::move(dict)), m_offset(offset), m_number(number), m_generation(generation) {}

void FileStream::SetStreamDict(std::unique_ptr<Dict> dict) {
  // The length has to be asked for before the dictionary is replaced, since it may still depend on
  // the old /Length.
  dict->PutNumber(N::Length, static_cast<double>(GetRawStreamLength()));
  AssocIndirectVst(GetIndirect()).Visit(*dict);
  m_dict = std::move(dict);
}

// The handler, when it has to do with this stream.
SecurityHandler* FileStream::HandlerFor(const std::unique_ptr<SecurityHandler>& handler) const {
  if (!handler) return nullptr;
  const Obj* type = m_dict->FindObj(N::Type);
  // A cross-reference stream is never encrypted, as it has to be read before the objects that tell
  // how to decrypt.
  if (type && type->IsName(N::XRef)) return nullptr;
  // Below 4, one cipher serves all streams, so neither crypt filters nor the setting for metadata
  // matter.
  if (handler->GetEncryptionAlgorithmID() < 4) return handler.get();
  if (CryptFilterOf(*m_dict, *handler) == "Identity") return nullptr;
  if (type && type->IsName(N::Metadata) && !handler->GetEncryptMetadata()) {
    // Only the catalog's own metadata is exempt, recognised by its indirect object. Metadata of
    // other objects still gets the handler.
    const Obj* metadata = RequireDoc().GetRoot()->FindObj(N::Metadata);
    if (metadata && metadata->GetIndirect() == GetIndirect()) return nullptr;
  }
  return handler.get();
}

uint64_t FileStream::GetRawStreamLength() const {
  if (m_storage == e_memory) return m_data->size();
  // Zero stands for unknown, so an empty stream in the file is measured anew at each call.
  if (uint64_t known = m_raw_length) return known;
  const Obj* length = m_dict->FindObj(N::Length);
  const double value = length && length->IsNumber() ? length->GetNumber() : 0;
  // A double outside the range of the integer must not be converted. Negative, huge and NaN values
  // fail these comparisons and become 0.
  const uint64_t claimed = value >= 1 && value < 0x1p63 ? static_cast<uint64_t>(value) : 0;
  Document* doc = GetDoc();
  if (m_storage != e_file || !doc) return claimed;
  // The claimed length is only a hint for the search. The member is atomic because const calls
  // from several threads may store it at once.
  return m_raw_length = FindStreamLength(*doc->OpenAt(m_offset), m_offset, claimed);
}

std::unique_ptr<Filters::Filter> FileStream::GetRawStream(bool decrypt) const {
  if (m_storage == e_memory) return std::make_unique<Filters::ExtSharedBufInputFilter>(m_data);
  Document* doc = GetDoc();
  QOX_REQUIRE_AS("d", doc, "Stm -> NULL doc");
  Document& impl = *doc;
  std::unique_ptr<Filters::Filter> source;
  if (m_storage == e_temp_file) {
    source = impl.new_streams.ReadFrom(m_offset);
  } else {
    source = impl.OpenAt(m_offset);
  }
  // The length counts the bytes as stored, so it is set on the source and not on the decrypting
  // filter around it.
  source->SetStreamLength(GetRawStreamLength());
  // Data in the scratch file was never encrypted, so only data from the document's file goes
  // further.
  if (!decrypt || m_storage != e_file) return source;
  SecurityHandler* handler = HandlerFor(impl.crypt.loaded);
  if (!handler || IsOpenMetadata(*m_dict, impl, m_offset)) return source;
  // The key goes with the number the data had when it was written to the file, which may differ
  // from the number of the object now.
  return handler->CreateDecryptFilter(std::move(source), m_number, m_generation, CryptFilterOf(*m_dict, *handler));
}

std::unique_ptr<Filters::Filter> FileStream::GetDecodedStream(bool before_last_filter) const {
  auto data = GetRawStream(true);
  const Obj* filter = m_dict->FindObj(N::Filter);
  const Obj* parameters = m_dict->FindObj(N::DecodeParms);
  if (!filter || !filter->IsArray()) {
    // With a single filter, stopping before the last one leaves just the decrypted data.
    if (!filter || !filter->IsName() || before_last_filter) return data;
    return StreamCreateDecodeFilter(*filter, parameters, std::move(data), this);
  }
  // Three filters give 2 here when the last is to be left out. The test of the size keeps an empty
  // array at 0, where the subtraction would wrap around.
  const size_t count = filter->Size() - (before_last_filter && filter->Size() ? 1 : 0);
  QOX_REQUIRE(count <= kMostFilters, "The stream has too many filters");
  for (size_t i = 0; i < count; ++i) {
    // Each decoder takes the previous one as its source, so the first name in the array is undone
    // first.
    data = StreamCreateDecodeFilter(*filter->GetAt(i), ElementAt(parameters, i), std::move(data), this);
  }
  return data;
}

void FileStream::SetStreamData(const unsigned char* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain) {
  CreateIndirectHelper(RequireDoc(), nullptr, data, size, std::move(filter_chain), nullptr, GetIndirect());
}

Obj* FileStream::CreateIndirectHelper(Document& doc, Filters::FilterReader* reader, const void* data, size_t size,
                                      std::unique_ptr<Filters::Filter> filter_chain, std::unique_ptr<Dict> dict,
                                      Obj* update) {
  QOX_REQUIRE_AS("obj_to_update->IsStream() && obj_to_update->IsIndirect ()",
                 !update || (update->IsStream() && update->IsIndirect()), "Wrong object type");
  Document& impl = doc;
  std::string head;
  if (reader) {
    // The start of the data is read ahead to learn whether it is small enough for memory. What
    // remains in the reader follows after it below.
    head.resize(ScratchFile::kSmall);
    head.resize(reader->Read(reinterpret_cast<unsigned char*>(head.data()), head.size()));
    data = head.data();
    size = head.size();
  }
  std::unique_ptr<Filters::Filter> sink;
  if (impl.disk_caching && !impl.new_streams.KeepInMemory(size)) sink = impl.new_streams.Append();
  Filters::MemoryFilter* memory = nullptr;
  // The sink is about to move into the chain, which then owns it. `memory` and `output` are plain
  // pointers that hold only while the chain lives.
  if (!sink) sink.reset(memory = new Filters::MemoryFilter(size, false));
  Filters::Filter* output = sink.get();
  // The scratch file may already hold other data, so the length is the distance from here and not
  // the final position.
  const uint64_t start = output->Tell();
  if (filter_chain) {
    filter_chain->GetSourceFilter()->AttachFilter(std::move(sink));
  } else {
    filter_chain = std::move(sink);
  }
  Filters::FilterWriter writer(*filter_chain);
  writer.WriteBuffer(static_cast<const unsigned char*>(data), size);
  if (reader) writer.WriteFilter(*reader);
  // Encoders may hold back their last bytes until they are flushed, so the length can only be
  // taken after this.
  writer.FlushAll();
  const uint64_t length = output->Tell() - start;
  RefPtr<RefCountedLargeBuffer> block;
  if (memory) {
    block = RefCountedLargeBuffer::Create(length);
    std::memcpy(block->data(), memory->GetBuffer(), length);
  }

  // The stream is touched only from here on, so that an error in the reader or an encoder leaves
  // it as it was. `dict` is used for a new stream only.
  if (!update) {
    if (!dict) dict = std::make_unique<Dict>();
    update = impl.AddObj(new FileStream(std::move(dict), 0, 0, 0));
  }
  auto& stream = static_cast<FileStream&>(*update->GetDirect());
  stream.m_storage = memory ? e_memory : e_temp_file;
  stream.m_data = std::move(block);
  stream.m_offset = start;
  // For empty data this stores 0, the mark for unknown, and the /Length of 0 put below then gives
  // the right answer.
  stream.m_raw_length = length;
  PutFilterNames(*stream.m_dict, filter_chain.get(), output);
  stream.m_dict->PutNumber(N::Length, static_cast<double>(length));
  update->SetDirty(true);
  return update;
}

Obj* FileStream::CreateShared(Document& doc, RefPtr<RefCountedLargeBuffer> data) {
  auto made = std::make_unique<FileStream>(std::make_unique<Dict>(), 0, 0, 0);
  made->m_storage = e_memory;
  // The size is read before the block is moved away. The block itself isn't copied.
  made->m_dict->PutNumber(N::Length, static_cast<double>(data->size()));
  made->m_data = std::move(data);
  return doc.AddObj(made.release());
}

Obj* CreateSharedStream(Document& doc, RefPtr<RefCountedLargeBuffer> data) {
  return FileStream::CreateShared(doc, std::move(data));
}

// Null when the data isn't in memory or has a /Filter, as the block would then hold encoded bytes.
RefPtr<RefCountedLargeBuffer> FindSharedData(const Obj& stream) {
  return static_cast<const FileStream&>(*stream.GetDirect()).FindShared();
}

// How the data is written, and its size then.
struct FileStream::Output {
  bool is_decrypted;
  SecurityHandler* encryption;
  uint64_t size;
};

FileStream::Output FileStream::PlanOutput(const WriteContext* context) const {
  Document* doc = GetDoc();
  const uint64_t stored_size = GetRawStreamLength();
  if (!doc) return {false, nullptr, stored_size};
  const CryptState& crypt = doc->crypt;
  SecurityHandler* stored = m_storage == e_file ? HandlerFor(crypt.loaded) : nullptr;
  SecurityHandler* wanted = HandlerFor(crypt.writing);
  const auto filter_of = [&](const SecurityHandler& handler) { return CryptFilterOf(*m_dict, handler); };
  const ObjId id = IdInFile(*this, context);
  // Data that keeps its key can stay as it is.
  if (stored && wanted && !wanted->IsModified() &&
      (!wanted->IsBoundToNumber(filter_of(*wanted)) || (m_number == id.number && m_generation == id.generation))) {
    return {false, nullptr, stored_size};
  }
  // Where the cipher fills up the last block, only reading the data tells its size.
  const bool has_padding = stored && stored->GetEncryptedSize(stored_size, filter_of(*stored)) != stored_size;
  // This decrypts the whole stream just to count it, and Write then reads it once more.
  const uint64_t size = has_padding ? CountBytes(*GetRawStream(true)) : stored_size;
  return {true, wanted, wanted ? wanted->GetEncryptedSize(size, filter_of(*wanted)) : size};
}

static void WriteHead(Filters::FilterWriter& out, const Dict& dict, uint64_t size, const WriteContext* context) {
  // The size is that of the data about to be written, which can differ from the stored one when
  // the encryption changes.
  WriteStreamDict(out, dict, size, context);
  out.WriteString("\rstream\n");
}

void FileStream::Write(Filters::FilterWriter& out, const WriteContext* context) const {
  const Output plan = PlanOutput(context);
  WriteHead(out, *m_dict, plan.size, context);
  // The output stands right behind the head, where the data begins. The journal only takes a note,
  // so the read below still uses the old place.
  if (context && context->journal) context->journal->Moved(*this, out.Tell(), plan.size);
  auto data = GetRawStream(plan.is_decrypted);
  if (plan.encryption) {
    // New encryption uses the number that the object gets in the output, not the one its old data
    // was encrypted under.
    const ObjId id = IdInFile(*this, context);
    const StringRef crypt_filter = CryptFilterOf(*m_dict, *plan.encryption);
    data = plan.encryption->CreateEncryptFilter(std::move(data), id.number, id.generation, crypt_filter);
  }
  Filters::FilterReader reader(*data);
  const uint64_t written = out.WriteFilter(reader);
  // The size already stands in the head and perhaps in the journal, so data of another length has
  // to end the save.
  QOX_REQUIRE(written == plan.size, "The data of a stream could not be read to its end");
  out.WriteString(kEnd);
}

FileStream::Extent FileStream::MeasureWrite(const WriteContext* context) const {
  const uint64_t size = PlanOutput(context).size;
  Filters::CountFilter counter;
  Filters::FilterWriter out(counter);
  WriteHead(out, *m_dict, size, context);
  // With a head of 60 bytes and 100 bytes of data this gives a size of 170, with the data at 60.
  return {out.Count() + size + sizeof kEnd - 1, out.Count(), size};
}

void FileStream::MoveToFile(uint64_t offset, uint64_t size) {
  m_storage = e_file;
  m_offset = offset;
  m_raw_length = size;
  // GetRawStream decrypts with these, so they have to change together with the offset.
  m_number = GetObjNum();
  m_generation = GetGenNum();
  m_data.reset();
  Obj* length = m_dict->FindObj(N::Length);
  // A direct number is set in place without marking the object as modified. An indirect one may
  // serve other objects too, so it is replaced and not changed.
  if (length && length->IsNumber() && !length->IsIndirect()) {
    length->SetNumberNoSetDirty(static_cast<double>(size));
  } else {
    m_dict->PutNumber(N::Length, static_cast<double>(size));
  }
}

void FileStream::ToVariant(JSONValue& out, const VariantExport* flags) const {
  out.MakeDict();
  JSONValue dict;
  m_dict->ToVariant(dict, flags);
  out.Put("dict", std::move(dict));
  if (m_storage == e_memory) out.Put("data", ToHex(StringRef(m_data->data(), m_data->size())));
  // FromVariant tells the storage by these letters: b for memory, r for the scratch file, neither
  // for the document's file. Only data in memory is included; the rest is found by its offset.
  out.Put(kFormKey, m_storage == e_memory ? "Fb" : m_storage == e_temp_file ? "Fr" : "F");
  PutOffset(out, m_offset);
  out.Put("gen_num", m_generation);
  out.Put("obj", static_cast<double>(m_number));
}

void FileStream::FromVariant(const JSONValue& value, Document* doc) {
  m_dict->FromVariant(value.Get("dict"), doc);
  JSONValue form = value.Get(kFormKey);
  StringRef marks = form.GetStringRef();
  m_storage = marks.Contains('b') ? e_memory : marks.Contains('r') ? e_temp_file : e_file;
  m_data.reset();
  // Forgets the length of the former data, so that it is worked out again from the new place and
  // dictionary.
  m_raw_length = 0;
  if (m_storage == e_memory) {
    const std::string data = FromHex(value.Get("data").GetStringRef());
    m_data = RefCountedLargeBuffer::Create(data.size());
    std::memcpy(m_data->data(), data.data(), data.size());
  }
  m_offset = SDF::GetOffset(value);
  m_generation = static_cast<uint16_t>(GetCount(value, "gen_num"));
  m_number = static_cast<uint32_t>(GetCount(value, "obj"));
}

}  // namespace qox::SDF
