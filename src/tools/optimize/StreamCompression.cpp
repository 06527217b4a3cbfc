#include "tools/optimize/StreamCompression.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/AllObjects.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr uint64_t kSmallest = 100;  // there is nothing to gain below
constexpr int kBestLevel = 9;

struct Codec {
  const Obj* name = nullptr;        // of the last filter; null for plain data
  const Obj* parameters = nullptr;  // its own
  bool is_known = true;             // all filters are, and what their parameters mean

  bool Is(const char* other) const { return name && name->IsName(other); }
};

Codec GetCodec(const Obj& stream) {
  constexpr const char* kFilters[] = {"FlateDecode", "LZWDecode", "RunLengthDecode", "ASCII85Decode", "ASCIIHexDecode"};
  const auto is_known = [&](const Obj* name) {
    return name && name->IsName() &&
           std::ranges::any_of(kFilters, [&](const char* known) { return name->IsName(known); });
  };
  const Obj *const filter = SDF::FindLive(&stream, N::Filter), *const parameters =
                                                                   SDF::FindLive(&stream, N::DecodeParms);
  if (!filter) return {};
  if (!filter->IsArray()) {
    const bool is_clear = !parameters || parameters->IsDict();  // else readers take them for good or for none
    return {filter, parameters, is_clear && is_known(filter)};
  }
  if (filter->Size() == 0) return {};
  const size_t last = filter->Size() - 1;
  Codec codec{filter->GetAt(last)};
  if (parameters && parameters->IsArray() && parameters->Size() > last) codec.parameters = parameters->GetAt(last);
  if (codec.parameters && !codec.parameters->IsDict()) codec.parameters = nullptr;
  for (size_t i = 0; i <= last; ++i) codec.is_known &= is_known(filter->GetAt(i));
  return codec;
}

// Rows of images that tell only how they differ from the last one stay so.
std::unique_ptr<Filters::Filter> OpenData(const Obj& stream, const Codec& codec) {
  if (codec.Is("FlateDecode")) return std::make_unique<Filters::FlateDecode>(stream.GetDecodedStream(true));
  if (!codec.Is("LZWDecode")) return stream.GetDecodedStream();
  const Obj* const early = SDF::FindNumber(codec.parameters, N::EarlyChange);
  return std::make_unique<Filters::LZWDecode>(stream.GetDecodedStream(true),
                                              early ? static_cast<int>(early->GetNumber()) : 1);
}

void Compress(Obj& stream) {
  const Codec codec = GetCodec(stream);
  if (!codec.is_known || stream.GetRawStreamLength() < kSmallest) return;
  const std::unique_ptr<Filters::Filter> data = OpenData(stream, codec);
  auto memory = std::make_unique<Filters::MemoryFilter>(4096, false);
  Filters::MemoryFilter& compressed = *memory;
  Filters::FlateEncode encoder(std::move(memory), kBestLevel);
  Filters::FilterReader reader(*data);
  Filters::FilterWriter writer(encoder);
  const uint64_t size = writer.WriteFilter(reader);
  writer.FlushAll();
  if (size == 0 || compressed.Count() >= stream.GetRawStreamLength()) return;
  // Damaged data stay as they are: other programs may read more of them.
  if (codec.Is("FlateDecode") && !static_cast<const Filters::FlateDecode&>(*data).IsComplete()) return;

  const bool has_rows = codec.parameters && (codec.Is("FlateDecode") || codec.Is("LZWDecode"));
  const SDF::ObjHolder parameters(has_rows ? codec.parameters->GetDirect()->Clone() : nullptr);
  stream.SetStreamData(compressed.GetBuffer(), compressed.Count(), nullptr);
  stream.PutName(N::Filter, N::FlateDecode);
  stream.Erase(N::DecodeParms);
  if (parameters) stream.PutCopy(N::DecodeParms, *parameters)->Erase(N::EarlyChange);
}

// Programs that don't know PDF look for plain metadata. The data of a stream may also lie in another file.
bool CanBeCompressed(const Obj& stream) {
  constexpr const char* kOthers[] = {"Metadata", "XRef", "ObjStm"};
  return !SDF::FindLive(&stream, N::F) &&
         std::ranges::none_of(kOthers, [&](const char* type) { return SDF::HasName(&stream, N::Type, type); });
}

}  // namespace

void CompressStreams(SDF::Document& doc) {
  ForEachObject(doc, [](SDF::Indirect& object) {
    if (!object.IsStream() || !CanBeCompressed(object)) return;
    try {
      Compress(object);
    } catch (const Common::Exception&) {  // what can't be read stays as it is
    }
  });
}

}  // namespace qox::PDF
