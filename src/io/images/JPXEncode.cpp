// JPEG 2000 files around a codestream by OpenJPEG, which takes the whole image at once.
#include <algorithm>
#include <bit>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/images/Jp2Boxes.h"
#include "io/images/OpenJpeg.h"

namespace qox::Filters::JPX {
namespace {

constexpr int kNumLayers = 12;
using Data = std::vector<unsigned char>;

void Require(bool ok) {
  if (ok) return;
  QOX_FAIL("JPXDecode: An error occurred reading the image");
}

// Takes interleaved 8-bit rows apart into one plane for each component, as OpenJPEG wants them:
// with 3 components, sample 1 of pixel 2 is byte 7 of the row.
ImagePtr ReadImage(FilterReader& source, uint32_t width, uint32_t height, size_t row_bytes, uint32_t num_components) {
  opj_image_cmptparm_t parameters{};
  parameters.dx = parameters.dy = 1;
  parameters.w = width;
  parameters.h = height;
  parameters.prec = 8;
  std::vector<opj_image_cmptparm_t> all(num_components, parameters);
  ImagePtr image(opj_image_create(num_components, all.data(), OPJ_CLRSPC_UNSPECIFIED));
  Require(image != nullptr);
  // opj_image_create leaves the extent of the whole image to the caller. As the origin is 0 and
  // the steps are 1, it equals the width and height; Compress and WriteImageHeader take the size
  // from here.
  image->x1 = width;
  image->y1 = height;

  // Has room for all samples taken below, even if row_bytes is smaller.
  Data row(std::max(row_bytes, size_t{width} * num_components));
  for (size_t y = 0; y < height; ++y) {
    source.Read(row.data(), row_bytes);
    for (uint32_t c = 0; c < num_components; ++c) {
      int32_t* out = image->comps[c].data + y * width;
      for (size_t x = 0; x < width; ++x) out[x] = row[x * num_components + c];
    }
  }
  return image;
}

struct Output {
  Data data;
  size_t position = 0;
};

// The stream keeps a bare pointer to the output and does not free it, so the output must outlive
// the stream; Compress declares them in that order.
StreamPtr MakeStream(Output& output) {
  StreamPtr stream(opj_stream_default_create(OPJ_FALSE));
  Require(stream != nullptr);
  opj_stream_set_user_data(stream.get(), &output, nullptr);
  // Only the position moves. Should it lie past the end, the next write fills the gap with zeros.
  const auto seek = [](OPJ_OFF_T position, void* user) -> OPJ_BOOL {
    static_cast<Output*>(user)->position = position;
    return OPJ_TRUE;
  };
  const auto skip = [](OPJ_OFF_T n, void* user) -> OPJ_OFF_T {
    static_cast<Output*>(user)->position += n;
    return n;
  };
  const auto write = [](void* from, OPJ_SIZE_T n, void* user) -> OPJ_SIZE_T {
    Output& output = *static_cast<Output*>(user);
    try {
      // Writing after a seek backwards must not cut off the tail: with 100 bytes, 4 written at
      // position 10 leave the size at 100.
      output.data.resize(std::max(output.data.size(), output.position + n));
    } catch (const std::bad_alloc&) {
      // No exception may pass through the C code of OpenJPEG; -1 is its sign for a failed write.
      return -1;
    }
    std::copy_n(static_cast<const unsigned char*>(from), n, output.data.data() + output.position);
    output.position += n;
    return n;
  };
  opj_stream_set_seek_function(stream.get(), seek);
  opj_stream_set_skip_function(stream.get(), skip);
  opj_stream_set_write_function(stream.get(), write);
  return stream;
}

// Each layer doubles the data of the one before; the last one has all.
Data Compress(opj_image_t* image) {
  opj_cparameters_t parameters;
  opj_set_default_encoder_parameters(&parameters);
  parameters.tcp_numlayers = kNumLayers;
  // The compression ratios are 4096, 2048 and so on down to 4; the 0 set for the last layer means
  // no limit.
  for (int i = 0; i < kNumLayers - 1; ++i) parameters.tcp_rates[i] = 1 << (kNumLayers - i);
  parameters.tcp_rates[kNumLayers - 1] = 0;
  // Makes the encoder share out the data by the ratios above.
  parameters.cp_disto_alloc = 1;
  parameters.irreversible = 1;  // half the size, and nobody sees the difference
  // The colour transform works on three colour components, so gray and CMYK go without it.
  parameters.tcp_mct = image->numcomps == 3;
  // A shorter side of 5 pixels has bit width 3, so 2 halvings and at most 3 resolutions; a side of
  // 1 leaves a single resolution. A side of 0 would give none, but JPXEncode has refused it.
  const int halvings = std::bit_width(std::min(image->x1, image->y1)) - 1;  // that leave a pixel
  parameters.numresolution = std::min(parameters.numresolution, halvings + 1);

  Output output;
  const StreamPtr stream = MakeStream(output);
  const CodecPtr codec(opj_create_compress(OPJ_CODEC_J2K));
  // The steps depend on each other in this order, and the first failure skips the rest. The output
  // is complete only after opj_end_compress.
  Require(codec && opj_setup_encoder(codec.get(), &parameters, image) &&
          opj_start_compress(codec.get(), image, stream.get()) && opj_encode(codec.get(), stream.get()) &&
          opj_end_compress(codec.get(), stream.get()));
  return std::move(output.data);
}

struct Number {
  uint64_t value;
  int num_bytes;
};

// Writes each number with its most significant byte first: {0x1234, 2} becomes 0x12, 0x34.
Data Numbers(std::initializer_list<Number> numbers) {
  Data data;
  for (auto [value, num_bytes] : numbers) {
    while (num_bytes--) data.push_back(static_cast<unsigned char>(value >> 8 * num_bytes));
  }
  return data;
}

// The length of a box includes its header, so 4 bytes of content give 12. When the sum does not
// fit in 32 bits, the length field holds 1 and a 64-bit length follows the type.
void WriteBox(FilterWriter& writer, uint32_t type, const Data& content) {
  constexpr size_t kHeader = 8, kLongHeader = 16;
  const bool is_long = content.size() > UINT32_MAX - kHeader;
  const Data header = is_long ? Numbers({{1, 4}, {type, 4}, {content.size() + kLongHeader, 8}})
                              : Numbers({{content.size() + kHeader, 4}, {type, 4}});
  writer.WriteBuffer(header.data(), header.size());
  writer.WriteBuffer(content.data(), content.size());
}

// Other kinds are left unstated, which makes WriteImageHeader omit the colour box and set the flag
// for an unknown space.
int64_t SpaceOf(int color_kind) {
  switch (color_kind) {
    case 0:
    case 1:
      return ColorSpace::e_slum;
    case 2:
    case 3:
      return ColorSpace::e_srgb;
    case 4:
      return ColorSpace::e_cmyk;
    default:
      return ColorSpace::e_unstated;
  }
}

void WriteFileType(FilterWriter& writer, bool jp2) {
  constexpr uint32_t kJp2 = BoxType("jp2 "), kJpx = BoxType("jpx "), kJpxBaseline = BoxType("jpxb");
  // The signature must come first: ParseFile tells a file with boxes from a bare codestream by it.
  WriteBox(writer, BoxType("jP  "), Numbers({{0x0D0A870A, 4}}));
  if (jp2) return WriteBox(writer, BoxType("ftyp"), Numbers({{kJp2, 4}, {0, 4}, {kJp2, 4}}));
  WriteBox(writer, BoxType("ftyp"), Numbers({{kJpx, 4}, {0, 4}, {kJpx, 4}, {kJpxBaseline, 4}}));
  // What a reader must know: a codestream of ISO/IEC 15444-1 without limits, feature 5.
  WriteBox(writer, BoxType("rreq"), Numbers({{1, 1}, {0x80, 1}, {0x80, 1}, {1, 2}, {5, 2}, {0x80, 1}, {0, 2}}));
}

void WriteImageHeader(FilterWriter& writer, const opj_image_t& image, int64_t color_space) {
  constexpr int kWavelets = 7;
  const bool is_unstated = color_space == ColorSpace::e_unstated;
  // A box states its length before its content, so the inner boxes are gathered in memory first.
  MemoryFilter boxes(64, false);
  FilterWriter content(boxes);
  // Height comes before width. The depth is stored less one, so 7 means 8 unsigned bits, as
  // ReadImage sets them.
  WriteBox(
      content, BoxType("ihdr"),
      Numbers({{image.y1, 4}, {image.x1, 4}, {image.numcomps, 2}, {7, 1}, {kWavelets, 1}, {is_unstated, 1}, {0, 1}}));
  if (!is_unstated) {
    // Method 1 is a colour space given by number, after one byte each for precedence and
    // approximation; ReadColor takes it apart in the same way.
    WriteBox(content, BoxType("colr"), Numbers({{1, 1}, {0, 2}, {static_cast<uint64_t>(color_space), 4}}));
  }
  // Without this, bytes still held by the writer would be absent from the copy.
  content.Flush();
  WriteBox(writer, BoxType("jp2h"), Data(boxes.GetBuffer(), boxes.GetBuffer() + boxes.GetTotalSize()));
}

}  // namespace

std::unique_ptr<MemoryFilter> JPXEncode(FilterReader& source, uint32_t width, uint32_t height, size_t row_bytes,
                                        int color_kind, uint32_t num_components, bool jp2) {
  // Checked before anything is allocated or read.
  Require(width && height && num_components);
  const ImagePtr image = ReadImage(source, width, height, row_bytes, num_components);
  const Data codestream = Compress(image.get());
  auto file = std::make_unique<MemoryFilter>(codestream.size() + 200, false);
  FilterWriter writer(*file);
  // The file type opens the file, and the header stands before the codestream, so a reader knows
  // the colours when it reaches the data.
  WriteFileType(writer, jp2);
  WriteImageHeader(writer, *image, SpaceOf(color_kind));
  WriteBox(writer, BoxType("jp2c"), codestream);
  writer.Flush();
  return file;
}

}  // namespace qox::Filters::JPX
