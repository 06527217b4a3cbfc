/*
 * Checks how the streams of a PDF/A document are stored: where they end in the file, whether their
 * data lies outside, and which filters pack them. CheckFilter judges one filter and answers with a
 * Packing; CheckFilters acts on that answer after its loop, by packing the data with Flate or by
 * building the picture anew. Pictures in JPEG 2000 are judged twice, by the properties the decoder
 * tells and by the boxes in front of the data.
 */
#include "tools/conformance/document/StreamChecks.h"

#include <algorithm>
#include <functional>

#include "io/codecs/Codecs.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageCreation.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/streams/FileStream.h"
#include "tools/conformance/document/JpxBoxes.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

constexpr size_t kLargest = size_t(1) << 31;

// What has to happen to the data: nothing, decoding and packing with Flate, or building it anew as
// an image with its own format.
enum class Packing : uint8_t { fine, anew, as_picture };

// Inline images may use these.
const char* FindLongName(StringRef name) {
  static constexpr std::pair<const char*, const char*> kNames[] = {{"AHx", "ASCIIHexDecode"}, {"A85", "ASCII85Decode"},
                                                                   {"Fl", "FlateDecode"},     {"RL", "RunLengthDecode"},
                                                                   {"CCF", "CCITTFaxDecode"}, {"DCT", "DCTDecode"}};
  for (const auto& [given, full] : kNames)
    if (name == given) return full;
  return nullptr;
}

bool IsAllowed(StringRef name) {
  static constexpr const char* kNames[] = {"FlateDecode",    "ASCIIHexDecode", "ASCII85Decode", "RunLengthDecode",
                                           "CCITTFaxDecode", "JBIG2Decode",    "DCTDecode"};
  return std::ranges::find(kNames, name) != std::end(kNames);
}

// A crypt filter that encrypts nothing
bool IsIdentity(const Obj& stream) {
  const Obj* parameters = SDF::FindLive(&stream, N::DecodeParms);
  // Of several parameters only the first are looked at, as a crypt filter has to come first.
  if (parameters && parameters->IsArray()) parameters = parameters->Size() ? parameters->GetAt(0) : nullptr;
  return parameters && parameters->IsDict() && SDF::HasName(parameters, N::Name, "Identity");
}

// True when the picture is to be mended.
bool CheckBoxes(ConformanceRun& run, const Obj& stream) {
  // The boxes must lie within these first 64 KiB, with the start of another box behind them;
  // otherwise ReadJpxBoxes gives nothing and no finding is made here.
  constexpr size_t kHead = 1 << 16;
  constexpr int kDeepest = 38;
  constexpr uint32_t kCIEJab = 19;  // which no reader has to know
  std::vector<unsigned char> head(kHead);
  const auto data = stream.GetDecodedStream(true);
  head.resize(Filters::FilterReader(*data).Read(head.data(), head.size()));
  const auto boxes = ReadJpxBoxes(head);
  if (!boxes) return false;
  bool mends = false;
  if (boxes->color_channels != 1 && boxes->color_channels != 3 && boxes->color_channels != 4)
    mends |= run.Report(Finding::jpx_channels, &stream);
  if (std::ranges::any_of(boxes->depths, [](int depth) { return depth > kDeepest; }))
    mends |= run.Report(Finding::jpx_depth, &stream);
  // One depth, or none, can't differ; 8, 8, 16 does.
  if (std::ranges::adjacent_find(boxes->depths, std::not_equal_to<>()) != boxes->depths.end())
    mends |= run.Report(Finding::jpx_depths_differ, &stream);
  // A /ColorSpace of the stream takes the place of those in the picture, so the colour boxes don't
  // matter then.
  if (SDF::FindLive(&stream, N::ColorSpace)) return mends;
  const auto is_known = [](const JpxBoxes::Colors& colors) {
    return colors.method >= 1 && colors.method <= 3 && !(colors.method == 1 && colors.space == kCIEJab);
  };
  // Among several colour boxes exactly one must have approximation 1, to show which to use. Two
  // boxes that both say 0 are reported; a single box may say anything.
  const auto exact = std::ranges::count(boxes->colors, 1, &JpxBoxes::Colors::approximation);
  if (!std::ranges::all_of(boxes->colors, is_known) || (boxes->colors.size() > 1 && exact != 1))
    mends |= run.Report(Finding::jpx_color_space, &stream);
  return mends;
}

Packing CheckJPX(ConformanceRun& run, const Obj& stream) {
  // Part 1 has no JPEG 2000 at all, so what is inside doesn't matter.
  if (run.IsPart1()) return run.Report(Finding::uses_jpx, &stream) ? Packing::as_picture : Packing::fine;
  const auto is_usual = [](uint32_t count) { return count == 1 || count == 3 || count == 4; };
  Filters::JPXDecode::ImageProperties data = {};
  bool mends = false;
  if (!Filters::JPXDecode::GetImagePropertiesWithOffset(*stream.GetDecodedStream(true), 0, data)) return Packing::fine;
  // Without a count of colours, all components are taken for colours.
  const uint32_t colors = data.num_colors ? data.num_colors : data.num_components;
  if (!is_usual(colors)) mends |= run.Report(Finding::jpx_channels, &stream);
  if (data.precision < 1 || data.precision > 38) mends |= run.Report(Finding::jpx_depth, &stream);
  if (CheckBoxes(run, stream)) mends = true;
  return mends ? Packing::as_picture : Packing::fine;
}

Packing CheckFilter(ConformanceRun& run, const Obj& stream, Obj& filter) {
  const std::string name = filter.GetName();
  if (name == "LZWDecode" || name == "LZW") return run.Report(Finding::lzw, &stream) ? Packing::anew : Packing::fine;
  if (name == "JPXDecode") return CheckJPX(run, stream);
  // Encryption has no place in an archive, but a crypt filter that changes nothing may stay.
  if (name == "Crypt")
    return !IsIdentity(stream) && run.Report(Finding::crypt_filter, &stream) ? Packing::anew : Packing::fine;
  if (IsAllowed(name)) return Packing::fine;
  if (!run.Report(Finding::unknown_filter, &stream)) return Packing::fine;
  // A short name means the same filter, so writing it in full is enough and the data stays as it
  // is. Other unknown filters are only reported.
  if (const char* const full = FindLongName(name)) filter.SetName(full);
  return Packing::fine;
}

void PackAnew(Obj& stream) {
  // The data has to be read while /Filter and /DecodeParms still tell how to decode it.
  const std::vector<unsigned char> data = Filters::ReadAll(*stream.GetDecodedStream(), kLargest);
  stream.Erase(N::Filter);
  stream.Erase(N::DecodeParms);
  stream.SetStreamData(data.data(), data.size(), std::make_unique<Filters::FlateEncode>(nullptr));
}

// With the same colours, so nobody sees a difference.
void PackAsPicture(SDF::Document& doc, Obj& stream) {
  const Image image(&stream);
  const ImageFormat format{image.GetImageWidth(), image.GetImageHeight(), image.GetBitsPerComponent(),
                           image.GetImageColorSpace()};
  const auto samples = image.GetImageData();
  Filters::FilterReader reader(*samples);
  // A second image is made only to get packed data and matching entries, which then move into the
  // old stream. So the old object stays in place, and references to it still hold.
  Obj* const made = CreateImage(doc, reader, format);
  const std::vector<unsigned char> data = Filters::ReadAll(*made->GetRawStream(false), kLargest);
  stream.SetStreamData(data.data(), data.size(), nullptr);
  // An entry the new image lacks is erased too, or old parameters would be applied to the new
  // data.
  for (const N key : {N::Filter, N::DecodeParms, N::BitsPerComponent, N::ColorSpace}) {
    stream.Erase(key);
    if (const Obj* const value = made->FindObj(key)) stream.PutCopy(key, *value);
  }
  // The bytes and entries have been copied by now, so the helper object needn't stay in the
  // document.
  doc.FreeObj(*made->GetIndirect());
}

void CheckFilters(ConformanceRun& run, Obj& stream) {
  Obj* const filters = SDF::FindLive(&stream, N::Filter);
  if (!filters) return;
  if (!filters->IsName() && !filters->IsArray()) {
    run.Report(Finding::unknown_filter, &stream);
    return;
  }
  Packing packing = Packing::fine;
  // Stops at the first filter that calls for new packing, because that replaces the whole chain:
  // with ASCII85Decode before LZWDecode, the second one decides and a single Flate filter remains.
  // The packing itself waits until the loop is done with the array.
  for (size_t i = 0; i < filters->Size() && packing == Packing::fine; ++i)
    packing = CheckFilter(run, stream, filters->IsArray() ? *filters->GetAt(i) : *filters);
  if (packing == Packing::anew) PackAnew(stream);
  if (packing == Packing::as_picture) PackAsPicture(run.doc.GetDocument(), stream);
}

// What follows the data in the file: "endstream" and "endobj", each on a line of its own.
void CheckEnd(ConformanceRun& run, const Obj& stream) {
  const auto& data = static_cast<const SDF::FileStream&>(*stream.GetDirect());
  // Only a stream that still stands unchanged in the source has bytes behind it to look at.
  if (data.GetStorage() != SDF::FileStream::e_file || stream.IsDirty()) return;
  const Obj* const stated = SDF::FindNumber(&stream, N::Length);
  // A missing length becomes -1 and so fails the same test as a negative one. The sum catches
  // lengths past the end: data at 1000 with length 500 can't fit in a file of 1400 bytes.
  const double length = stated ? stated->GetNumber() : -1;
  const uint64_t size = run.doc.GetDocument().GetSourceSize();
  if (length < 0 || data.GetDataOffset() + length > static_cast<double>(size)) {
    run.Report(Finding::wrong_length, &stream);
    return;
  }
  unsigned char bytes[32];
  const auto file = run.doc.GetDocument().OpenAt(data.GetDataOffset() + static_cast<uint64_t>(length));
  StringRef rest(bytes, Filters::FilterReader(*file).Read(bytes, sizeof bytes));
  const auto is_line_end = [](char c) { return c == '\r' || c == '\n'; };
  // The pair is tried first; otherwise a lone "\r" would be taken and the "\n" would stand before
  // "endstream". Only the first fault is reported, since everything behind it is then out of step.
  if (!rest.ConsumePrefix("\r\n") && !rest.ConsumePrefix("\n") && !rest.ConsumePrefix("\r"))
    run.Report(Finding::wrong_length, &stream);
  else if (!rest.ConsumePrefix("endstream"))
    run.Report(Finding::no_endstream_line, &stream);
  else if (rest.TakeWhile(is_line_end).empty() || !rest.ConsumePrefix("endobj"))
    run.Report(Finding::bad_endobj, &stream);
}

}  // namespace

void CheckStream(ConformanceRun& run, Obj& stream) {
  if (!run.IsPDFA()) return;
  // This compares with the bytes of the source and passes over changed streams, so it has to run
  // before the steps that may change this one.
  CheckEnd(run, stream);
  const char* const external[] = {"F", "FFilter", "FDecodeParms"};
  // One of these keys is enough to report the stream, and then all three go, since the filter and
  // parameters mean nothing without the file.
  if (std::ranges::any_of(external, [&](const char* key) { return stream.FindObj(key); }) &&
      run.Report(Finding::external_stream, &stream))
    for (const char* const key : external) stream.Erase(key);
  CheckFilters(run, stream);
}

}  // namespace qox::PDF::PDFA
