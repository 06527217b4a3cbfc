/*
 * Picks the decoder for a stream by the filter's name and hands back a filter that yields the
 * decoded data. The name is looked up in one table, whose create functions share a signature: they
 * take over the source, the parameters and the dictionary of the stream, and use what they need.
 * Flate and LZW send their decoder on through the predictor step, which may put one more filter on
 * top. Parameters are read through small helpers that accept null and fall back to a default, so
 * the create functions need no case for missing ones.
 */
#include "sdf/streams/StreamDecode.h"

#include <cmath>

#include "base/core/Exception.h"
#include "graphics/image/PNGImage.h"
#include "io/codecs/Codecs.h"
#include "io/images/ImageCodecs.h"
#include "sdf/streams/JPXColors.h"

namespace qox::SDF {
namespace {

using Source = std::unique_ptr<Filters::Filter>;

// Cuts towards zero: 1.9 gives 1 and -1.9 gives -1. The check has to come before the cast, which
// is undefined for a double that no int can hold; NaN fails it too, as it compares false.
// INT32_MIN is refused as well, its magnitude being one above INT32_MAX, so it stays free as a
// mark for "no value" in CreateFax.
int ToInt(const Obj& number) {
  const double value = std::trunc(number.GetNumber());
  QOX_REQUIRE(std::abs(value) <= INT32_MAX, "A parameter of a stream filter is out of range");
  return static_cast<int>(value);
}

int GetInt(const Obj* parameters, Key key, int otherwise) {
  const Obj* value = parameters ? parameters->FindObj(key) : nullptr;
  return value ? ToInt(*value) : otherwise;
}

bool GetFlag(const Obj* parameters, Key key, bool otherwise) {
  const Obj* value = parameters ? parameters->FindObj(key) : nullptr;
  return value ? value->GetBool() : otherwise;
}

Source CreateFlate(Source source, const Obj* parameters, const Obj*) {
  source = std::make_unique<Filters::FlateDecode>(std::move(source));
  // The predictor works on the decompressed bytes, so its filter goes around the decoder and not
  // below it.
  return parameters ? StreamCreatePredictorFilter(*parameters, std::move(source)) : std::move(source);
}

Source CreateLZW(Source source, const Obj* parameters, const Obj*) {
  source = std::make_unique<Filters::LZWDecode>(std::move(source), GetInt(parameters, N::EarlyChange, 1));
  return parameters ? StreamCreatePredictorFilter(*parameters, std::move(source)) : std::move(source);
}

// Where the parameters give the size of the image wrongly, its own dictionary helps.
Source CreateFax(Source source, const Obj* parameters, const Obj* stream) {
  // INT32_MIN loses against any other number in std::max, so a missing size leaves the parameter
  // as it was.
  auto get_size = [stream](Key key) {
    const Obj* value = stream ? stream->FindObj(key) : nullptr;
    return value && value->IsNumber() ? ToInt(*value) : INT32_MIN;
  };
  int columns = GetInt(parameters, N::Columns, 1728);
  // With Columns -1 and Width 2480 this gives 2480. Without a Width it stays -1, and the next
  // check refuses it.
  if (columns < 0) columns = std::max(columns, get_size(N::Width));
  QOX_REQUIRE_AS("Columns >= 0", columns >= 0, "CCITTFaxDecode Columns is negative");
  int rows = GetInt(parameters, N::Rows, 0);
  // Only a Rows entry that is there gets raised: 100 with a Height of 120 becomes 120. Without the
  // entry the 0 stays, even if the Height is known.
  if (parameters && parameters->FindObj(N::Rows)) rows = std::max(rows, get_size(N::Height));
  return std::make_unique<Filters::CCITTFaxDecode>(
      std::move(source), GetInt(parameters, N::K, 0), GetFlag(parameters, N::EndOfLine, false),
      GetFlag(parameters, N::EncodedByteAlign, false), columns, rows, GetFlag(parameters, N::EndOfBlock, true),
      GetFlag(parameters, N::BlackIs1, false), GetInt(parameters, N::DamagedRowsBeforeError, 0));
}

Source CreateDCT(Source source, const Obj* parameters, const Obj*) {
  return std::make_unique<Filters::DCTDecode>(std::move(source), GetInt(parameters, N::ColorTransform, -1));
}

// The entry may be one name or an array of them, and the helper visits either. Comparing the long
// name is enough here, as the table has no other one for JBIG2Decode.
bool HasFilter(const Obj& stream, N name) {
  bool found = false;
  ForEachInArrayOrSingle(stream, N::Filter, [&](const Obj* filter, size_t) { found |= filter->IsName(name); });
  return found;
}

// The shared segments are no image of their own: if they were, they could lead back to this one without end.
Source CreateJBIG2(Source source, const Obj* parameters, const Obj* stream) {
  const Obj* globals = parameters ? parameters->FindObj(N::JBIG2Globals) : nullptr;
  Source segments;
  if (globals && globals->IsStream()) {
    // This has to be asked before the globals are decoded, since decoding them is what would come
    // back to this function.
    QOX_REQUIRE(!HasFilter(*globals, N::JBIG2Decode), "The globals of a JBIG2 image are an image themselves");
    segments = globals->GetDecodedStream();
  }
  return std::make_unique<Filters::JBIG2Decode>(std::move(source), std::move(segments),
                                                std::max(GetInt(stream, N::Width, 0), 0),
                                                std::max(GetInt(stream, N::Height, 0), 0));
}

// The image's dictionary tells what the samples are for: those of a palette keep their values.
Source CreateJPX(Source source, const Obj*, const Obj* stream) {
  if (!stream) return std::make_unique<Filters::JPXDecode>(std::move(source), -1, false, 8, false);
  const Obj* space = stream->FindObj(N::ColorSpace);
  const Obj* depth = stream->FindObj(N::BitsPerComponent);
  const int bits = depth && depth->IsNumber() ? ToInt(*depth) : 8;
  const bool is_indexed = space && space->IsArray() && space->Size() > 0 && space->GetAt(0)->IsName(N::Indexed);
  // Samples of 8 bits stay as they are. With 4 bits, those of a plain color space are widened, but
  // those of a palette are not, as 5 must still mean entry 5; a Decode array lifts that exception.
  const bool widen = bits != 8 && (!is_indexed || stream->FindObj(N::Decode));
  // The choice needs properties of the image that only the decoder can supply, hence a callback.
  // It holds a bare pointer, so the stream object must be alive whenever the decoder calls it.
  const auto choose = [stream](const Filters::JPXDecode::ImageProperties& data) {
    return GetJPXComponentNum(*stream, data);
  };
  return std::make_unique<Filters::JPXDecode>(std::move(source), choose, false, bits, widen);
}

// A whole file, whose samples are the image's
Source CreatePNG(Source source, const Obj*, const Obj*) {
  // The source ends with this call, unlike with the decoders that take it over, so the result
  // can't go on reading from it.
  return Img::PNGImage(Img::FileBytes(*source)).GetDecodedData();
}

template <class Decoder>
Source Create(Source source, const Obj*, const Obj*) {
  return std::make_unique<Decoder>(std::move(source));
}

// Whether the data is encrypted was settled before it came here.
Source PassOn(Source source, const Obj*, const Obj*) { return source; }

// A filter without a short name repeats its long one, so the lookup needs no test for that. A new
// create function must cope with null for both the parameters and the stream.
constexpr struct {
  std::string_view name, short_name;
  Source (*create)(Source source, const Obj* parameters, const Obj* stream);
} kDecoders[] = {
    {"FlateDecode", "Fl", CreateFlate},
    {"_qoxLZMA", "_qoxLZMA", Create<Filters::LZMADecode>},
    {"ASCII85Decode", "A85", Create<Filters::ASCII85Decode>},
    {"ASCIIHexDecode", "AHx", Create<Filters::ASCIIHexDecode>},
    {"RunLengthDecode", "RL", Create<Filters::RunLengthDecode>},
    {"DCTDecode", "DCT", CreateDCT},
    {"CCITTFaxDecode", "CCF", CreateFax},
    {"LZWDecode", "LZW", CreateLZW},
    {"JBIG2Decode", "JBIG2Decode", CreateJBIG2},
    {"JPXDecode", "JPXDecode", CreateJPX},
    {"PNGCompress", "PNGCompress", CreatePNG},
    {"Crypt", "Crypt", PassOn},
};

}  // namespace

std::unique_ptr<Filters::Filter> StreamCreateDecodeFilter(const Obj& name, const Obj* parameters,
                                                          std::unique_ptr<Filters::Filter> source, const Obj* stream) {
  const std::string_view text = name.GetName();
  // From here on the create functions may look up keys without asking for the type again.
  if (parameters && !parameters->IsDict()) parameters = nullptr;
  for (const auto& decoder : kDecoders) {
    if (text == decoder.name || text == decoder.short_name) {
      // Moving the source inside the loop is sound because the function returns at once, so it
      // happens once at the most.
      return decoder.create(std::move(source), parameters, stream);
    }
  }
  QOX_FAIL("Unknown filter");
}

std::unique_ptr<Filters::Filter> StreamCreatePredictorFilter(const Obj& parameters,
                                                             std::unique_ptr<Filters::Filter> filter) {
  const int predictor = GetInt(&parameters, N::Predictor, 1);
  // 0 and negative values count as no prediction, just as 1 does.
  if (predictor <= 1) return filter;
  const int columns = GetInt(&parameters, N::Columns, 1);
  const int colors = GetInt(&parameters, N::Colors, 1);
  const int bits = GetInt(&parameters, N::BitsPerComponent, 8);
  if (predictor == 2) return std::make_unique<Filters::TIFFPredictorDecode>(std::move(filter), bits, colors, columns);
  // 3 to 9 and anything above 15 are refused. The numbers 10 to 15 lead to the same decoder, which
  // isn't told which it was: in PNG prediction each row starts with a byte that names its own
  // method.
  QOX_REQUIRE_AS("false", predictor >= 10 && predictor <= 15, "Unknown predictor function.");
  return std::make_unique<Filters::PNGPredictorDecode>(std::move(filter), bits, colors, columns);
}

}  // namespace qox::SDF
