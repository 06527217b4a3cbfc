/*
 * Decodes HD Photo (JPEG XR) pictures with jxrlib, which runs apart from this process and returns
 * its results through shared memory. The constructor fetches a Header that way, then settles
 * colour space, depth and profile and records in a Layout how the stored pixels are to be read.
 * Each call of GetDecodedData makes a Rows object, which has the whole picture decoded in its
 * stored format and then converts it row by row. Pictures with many channels and a profile go
 * through an lcms2 transform to RGB; otherwise the profile is kept with the image.
 */
#include "graphics/image/HDPhotoImage.h"

#include <lcms2.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "os/Apart.h"

// After all other headers: this one has macros with everyday names.
#define INITGUID  // the pixel formats as constants here: a library that is loaded late has functions only
#include <JXRGlue.h>
#undef min
#undef max

namespace qox::Img {
namespace {

// What a sample is before it becomes one of 8 or 16 bits
enum class Kind { bit, byte, word, fixed16, fixed32, half, single, rgbe, packed555, packed565, packed101010 };

// Objects of jxrlib free themselves through their own function, which takes the address of a
// pointer to them.
template <class Object>
struct Release {
  void operator()(Object* object) const { object->Release(&object); }
};
template <class Object>
using Holder = std::unique_ptr<Object, Release<Object>>;

void Require(ERR result) {
  QOX_REQUIRE_AS("err == WMP_errSuccess", result == WMP_errSuccess, "Failed to attach stream to decoder\n");
}

// An open file. jxrlib counts on the stream to live as long as its decoder, which closes it.
class Decoder {
public:
  explicit Decoder(const FileBytes& file) : m_file(file) {
    PKFactory* factory = nullptr;
    Require(PKCreateFactory(&factory, PK_SDK_VERSION));
    const Holder<PKFactory> streams(factory);
    PKCodecFactory* codecs = nullptr;
    Require(PKCreateCodecFactory(&codecs, WMP_SDK_VERSION));
    m_codecs.reset(codecs);
    PKImageDecode* decoder = nullptr;
    Require(PKImageDecode_Create_WMP(&decoder));
    m_decoder.reset(decoder);
    WMPStream* stream = nullptr;
    // The stream refers to the bytes of m_file without copying them. That member is declared
    // before the decoder and so is destroyed after it.
    Require(factory->CreateStreamFromMemory(&stream, const_cast<unsigned char*>(m_file.data()), m_file.size()));
    // Makes the decoder close the stream when it is released, so nobody else may close it.
    decoder->fStreamOwner = 1;
    Require(decoder->Initialize(decoder, stream));
    Require(decoder->GetPixelFormat(decoder, &m_format));
    // The lookup finds the format by this pointer and fills in the rest of info. The pointer leads
    // into this object, so info must not be used after it is gone.
    info.pGUIDPixFmt = &m_format;
    Require(PixelFormatLookup(&info, LOOKUP_FORWARD));
    Require(decoder->GetSize(decoder, &width, &height));
  }

  bool Is(const PKPixelFormatGUID& format) const { return std::memcmp(&m_format, &format, sizeof format) == 0; }
  PKImageDecode& Get() const { return *m_decoder; }

  // The pixels need room for row_size times height bytes.
  void CopyAll(uint8_t* pixels, size_t row_size) const {
    // The wanted output is described by the stored format itself, and the converter below gets
    // that format as its target too, so samples arrive with their stored depth. Rows does the
    // conversion later.
    CWMImageInfo& wanted = m_decoder->WMP.wmiI;
    wanted.cfColorFormat = info.cfColorFormat;
    wanted.bdBitDepth = info.bdBitDepth;
    wanted.cBitsPerUnit = info.cbitUnit;
    wanted.bRGB = 1;
    // 2 asks for the opacity along with the colours, 0 for the colours alone.
    m_decoder->WMP.wmiSCP.uAlphaMode = info.grBit & PK_pixfmtHasAlpha ? 2 : 0;
    PKFormatConverter* made = nullptr;
    Require(m_codecs->CreateFormatConverter(&made));
    const Holder<PKFormatConverter> converter(made);
    Require(made->Initialize(made, m_decoder.get(), nullptr, m_format));
    const PKRect all{0, 0, width, height};
    Require(made->Copy(made, &all, pixels, static_cast<U32>(row_size)));
  }

  I32 width = 0, height = 0;
  PKPixelInfo info = {};

private:
  FileBytes m_file;
  PKPixelFormatGUID m_format = {};
  Holder<PKCodecFactory> m_codecs;
  Holder<PKImageDecode> m_decoder;
};

// jxrlib trusts its data: it ends the process for some damaged files and reads anywhere for others.
void RunDecoder(const std::function<void()>& work) {
  PKFactory* factory = nullptr;
  Require(PKCreateFactory(&factory, PK_SDK_VERSION));  // jxrlib is loaded here, not in each process anew
  const Holder<PKFactory> loaded(factory);
  // What the work assigns to ordinary variables stays in its own process; results have to go into
  // SharedMemory.
  QOX_REQUIRE(os::RunApart(work), "Failed to attach stream to decoder\n");
}

// Plain values only: it is filled in by one process and read by another, so a pointer in it would
// be of no use.
struct Header {
  I32 width, height;
  size_t channels;
  COLORFORMAT colors;
  BITDEPTH_BITS depth;
  bool is_rgbe, has_alpha, is_premultiplied;
  U32 pixel_bits, profile, profile_size;
  Float dpi_x, dpi_y;
};

Header ReadHeader(const FileBytes& file) {
  const os::SharedMemory memory(sizeof(Header));
  auto& header = *reinterpret_cast<Header*>(memory.data());
  RunDecoder([&] {
    const Decoder decoder(file);
    const PKPixelInfo& info = decoder.info;
    const auto& places = decoder.Get().WMP.wmiDEMisc;
    header = {decoder.width,
              decoder.height,
              info.cChannel,
              info.cfColorFormat,
              info.bdBitDepth,
              decoder.Is(GUID_PKPixelFormat32bppRGBE),
              (info.grBit & PK_pixfmtHasAlpha) != 0,
              (info.grBit & PK_pixfmtPreMul) != 0,
              info.cbitUnit,
              places.uColorProfileOffset,
              places.uColorProfileByteCount,
              96,
              96};
    // Has to follow the assignment, which would overwrite its result. The outcome isn't checked:
    // the 96 stand unless the call writes something else.
    decoder.Get().GetResolution(&decoder.Get(), &header.dpi_x, &header.dpi_y);
  });
  // Returns a copy, as the shared memory goes away with this function.
  return header;
}

Kind KindOf(const Header& header) {
  // Asked first, because the depth alone doesn't tell that three colours share an exponent.
  if (header.is_rgbe) return Kind::rgbe;
  switch (header.depth) {
    case BD_1:
      return Kind::bit;
    case BD_8:
      return Kind::byte;
    case BD_16:
      return Kind::word;
    case BD_16S:
      return Kind::fixed16;
    case BD_16F:
      return Kind::half;
    case BD_32S:
      return Kind::fixed32;
    case BD_32F:
      return Kind::single;
    case BD_5:
      return Kind::packed555;
    case BD_565:
      return Kind::packed565;
    case BD_10:
      return Kind::packed101010;
    default:
      QOX_FAIL("Failed to embed HDPhoto image\n");
  }
}

// The 2 also comes out for bits and packed kinds, but these never get here: Process copies the
// former and ReadPixel unpacks the latter before it needs a size.
size_t SampleSize(Kind kind) {
  return kind == Kind::byte || kind == Kind::rgbe ? 1 : kind == Kind::fixed32 || kind == Kind::single ? 4 : 2;
}

// Of 0 to 1
uint32_t ToByte(double value) { return value > 0 ? static_cast<uint32_t>(std::min(value, 1.0) * 255) : 0; }

// Sign, five bits of exponent, ten of fraction. 0x3800 has exponent 14 and fraction 0, so 1024 *
// 2^-11 = 0.5. Exponent 0 marks the tiny numbers without the implied leading 1024. Exponent 31
// isn't singled out: it gives 65536 or more, which ToByte caps.
double FromHalf(uint32_t bits) {
  const int exponent = static_cast<int>(bits >> 10 & 31);
  const double fraction = bits & 1023,
               value = exponent ? std::ldexp(1024 + fraction, exponent - 25) : std::ldexp(fraction, -24);
  return bits >> 15 ? -value : value;
}

// Copies the bytes because a sample may stand at an address that isn't aligned for its type.
template <class Value>
Value Load(const uint8_t* at) {
  Value value;
  std::memcpy(&value, at, sizeof value);
  return value;
}

struct TransformCloser {
  void operator()(void* transform) const { cmsDeleteTransform(transform); }
};
struct ProfileCloser {
  void operator()(void* profile) const { cmsCloseProfile(profile); }
};

}  // namespace

// How to get from decoded bytes to rows. It is complete before the image holds it and constant
// from then on, so several readers can share it.
struct HDPhotoImage::Layout {
  FileBytes file;
  size_t width, height;
  size_t stored_row;  // in bytes
  Kind kind;
  // Whole bytes; 0 for pictures of one bit a pixel, which aren't read pixel by pixel.
  size_t pixel_size;  // as decoded
  size_t channels;    // that are wanted of the first ones
  bool has_alpha;
  // Counted in samples from the start of the stored pixel. It can lie beyond the wanted channels,
  // when some in between are left out.
  size_t alpha;  // its place
  bool is_premultiplied;
  // Null when the colours are handed out as they are.
  std::shared_ptr<void> to_rgb;  // a transform from all colours
};

namespace {

using Layout = HDPhotoImage::Layout;

// The library decodes a picture as a whole.
class Rows final : public Filters::BufFilter {
public:
  // The size of m_pixels is taken from m_layout, not from the parameter, which has been moved from
  // by then. This relies on m_layout being declared before m_pixels.
  Rows(std::shared_ptr<const Layout> layout, size_t row_size, int bits)
      : BufFilter(nullptr, row_size, true), m_layout(std::move(layout)), m_bits(bits), m_pixels(SizeOf(*m_layout)) {
    // The decoder writes straight into the shared memory, where Process then finds the rows.
    RunDecoder([this] { Decoder(m_layout->file).CopyAll(m_pixels.data(), m_layout->stored_row); });
  }
  const char* GetName() const override { return "HDPhotoRows"; }
  void Flush() override {}

private:
  static size_t SizeOf(const Layout& layout) {
    // Multiplied in 64 bits and checked before the memory is asked for.
    const uint64_t size = uint64_t{layout.stored_row} * layout.height;
    RequireMemoryFor(size);
    return size;
  }

  size_t Process() override {
    if (m_y == m_layout->height) return 0;
    const uint8_t* pixel = m_pixels.data() + m_y++ * m_layout->stored_row;
    // Eight pixels share a byte here, and the row goes out as it is stored.
    if (m_layout->kind == Kind::bit) {
      std::memcpy(mp_buf_begin, pixel, m_buf_size);
      return m_buf_size;
    }
    // The opacity counts as one more sample, and ReadPixel puts it right after the colours.
    const size_t count = m_layout->channels + m_layout->has_alpha;
    uint8_t* out = mp_buf_begin;
    for (size_t x = 0; x < m_layout->width; ++x, pixel += m_layout->pixel_size) {
      // Channels and opacity together must fit into these places.
      uint32_t samples[16];
      ReadPixel(pixel, samples);
      if (m_layout->is_premultiplied) TakeAlphaOut(samples);
      if (m_layout->to_rgb) {
        PutRGB(samples, out);
        continue;
      }
      for (size_t k = 0; k < count; ++k) {
        // Samples of 16 bits go out with the high byte first: 0x1234 becomes 12 34.
        if (m_bits == 16) *out++ = static_cast<uint8_t>(samples[k] >> 8);
        *out++ = static_cast<uint8_t>(samples[k]);
      }
    }
    return m_buf_size;
  }

  // The colours, then the opacity
  void ReadPixel(const uint8_t* pixel, uint32_t* samples) const {
    const Layout& layout = *m_layout;
    // Takes the fields from the highest down and brings each to 8 bits. For 5, 6, 5 the shift
    // starts at 16 and is 11 for red, so 0xF800 gives 31, then 31 << 3 = 248. Fields of 10 bits
    // lose their lowest two. Bits above the sum of the widths are ignored.
    const auto unpack = [&](uint32_t bits, int red, int green, int blue) {
      const int widths[] = {red, green, blue};
      int shift = red + green + blue;
      for (size_t k = 0; k < 3; ++k) {
        shift -= widths[k];
        const uint32_t sample = bits >> shift & ((1u << widths[k]) - 1);
        samples[k] = widths[k] > 8 ? sample >> (widths[k] - 8) : sample << (8 - widths[k]);
      }
    };
    switch (layout.kind) {
      case Kind::packed555:
        return unpack(Load<uint16_t>(pixel), 5, 5, 5);
      case Kind::packed565:
        return unpack(Load<uint16_t>(pixel), 5, 6, 5);
      case Kind::packed101010:
        return unpack(Load<uint32_t>(pixel), 10, 10, 10);
      case Kind::rgbe:
        // The fourth byte is the common exponent, with 128 as its zero point and 8 more because
        // the colours are fractions of 256. A colour of 128 with exponent 129 is 128 * 2^-7 = 1,
        // thus 255.
        for (size_t k = 0; k < 3; ++k) samples[k] = ToByte(std::ldexp(pixel[k], pixel[3] - 136));
        return;
      default:
        break;
    }
    const size_t size = SampleSize(layout.kind);
    for (size_t k = 0; k < layout.channels; ++k) samples[k] = ReadSample(pixel + k * size);
    // Read from its stored place but written behind the wanted channels. With five colours cut to
    // four, it comes from place 5 and goes to place 4.
    if (layout.has_alpha) samples[layout.channels] = ReadSample(pixel + layout.alpha * size);
  }

  // Gives 16 bits for words and 8 for all other kinds, which is what m_bps and the shift in PutRGB
  // count on.
  uint32_t ReadSample(const uint8_t* at) const {
    switch (m_layout->kind) {
      case Kind::word:
        return Load<uint16_t>(at);
      case Kind::fixed16:
        // 8192 stands for 1, so 4096 is a half and gives 127. Negative values become 0 and those
        // above 1 become 255.
        return ToByte(Load<int16_t>(at) / 8192.0);
      case Kind::fixed32:
        // The same with 24 bits of fraction.
        return ToByte(Load<int32_t>(at) / 16777216.0);
      case Kind::half:
        return ToByte(FromHalf(Load<uint16_t>(at)));
      // A value that isn't a number fails the comparison in ToByte and becomes 0.
      case Kind::single:
        return ToByte(Load<float>(at));
      default:
        return *at;
    }
  }

  // Divides the colours by the opacity they were multiplied with: at 8 bits, 64 under opacity 128
  // becomes 64 * 255 / 128 = 127. A colour larger than its opacity is capped. Under opacity 0 the
  // colour is lost, and the largest value takes its place.
  void TakeAlphaOut(uint32_t* samples) const {
    const uint32_t largest = m_bits == 16 ? 0xFFFF : 0xFF, alpha = samples[m_layout->channels];
    for (size_t k = 0; k < m_layout->channels; ++k)
      samples[k] =
          alpha ? static_cast<uint32_t>(std::min<uint64_t>(uint64_t{samples[k]} * largest / alpha, largest)) : largest;
  }

  // The transform takes one byte a channel, so words give their high byte: 0xABCD becomes 0xAB.
  // The opacity passes by the transform. The caller's pointer moves on by 3 bytes, or 4 with
  // opacity.
  void PutRGB(const uint32_t* samples, uint8_t*& out) const {
    const int shift = m_layout->kind == Kind::word ? 8 : 0;
    uint8_t inks[16];
    for (size_t k = 0; k < m_layout->channels; ++k) inks[k] = static_cast<uint8_t>(samples[k] >> shift);
    cmsDoTransform(m_layout->to_rgb.get(), inks, out, 1);
    out += 3;
    if (m_layout->has_alpha) *out++ = static_cast<uint8_t>(samples[m_layout->channels] >> shift);
  }

  std::shared_ptr<const Layout> m_layout;
  int m_bits;
  size_t m_y = 0;
  os::SharedMemory m_pixels;
};

// The format names only the number of channels and their size, not a colour space, so a profile of
// any space with that many channels can serve. Both profiles are closed on return; the transform
// doesn't need them any longer.
std::shared_ptr<void> MakeTransform(const std::vector<uint8_t>& profile, size_t channels) {
  const std::unique_ptr<void, ProfileCloser> in(
      cmsOpenProfileFromMem(profile.data(), static_cast<cmsUInt32Number>(profile.size())));
  QOX_REQUIRE_AS("hInProfile != 0", in, "Import HDPhoto: Cannot open input color profile");
  const std::unique_ptr<void, ProfileCloser> out(cmsCreate_sRGBProfile());
  QOX_REQUIRE_AS("hOutProfile != 0", out, "Import HDPhoto: Cannot open output color profile");
  std::shared_ptr<void> transform(
      cmsCreateTransform(in.get(), static_cast<cmsUInt32Number>(CHANNELS_SH(channels) | BYTES_SH(1)), out.get(),
                         TYPE_RGB_8, INTENT_PERCEPTUAL, 0),
      [](void* made) {
        // A shared_ptr calls its deleter for a null pointer too, and that is what a failed
        // creation leaves.
        if (made) cmsDeleteTransform(made);
      });
  QOX_REQUIRE_AS("hTransform != 0", transform, "Import HDPhoto: Cannot create transformation");
  return transform;
}

}  // namespace

HDPhotoImage::HDPhotoImage(FileBytes file, std::unique_ptr<Filters::Filter> profile) : ImageFile(std::move(file)) {
  const Header header = ReadHeader(m_file);
  // A profile from the caller goes before the one in the file.
  if (profile) {
    const FileBytes given(*profile);
    m_profile.assign(given.data(), given.data() + given.size());
  } else if (header.profile_size && header.profile < m_file.size()) {
    // The size stated in the file may reach past its end, so it is cut to what is there.
    const auto rest = m_file.View().subspan(header.profile);
    const auto own = rest.first(std::min<size_t>(rest.size(), header.profile_size));
    m_profile.assign(own.begin(), own.end());
  }

  auto layout = std::make_shared<Layout>();
  layout->file = m_file;
  layout->width = static_cast<size_t>(std::max(header.width, 0));
  layout->height = static_cast<size_t>(std::max(header.height, 0));
  // Rounded up to whole bytes: 10 pixels of one bit take (10 + 7) / 8 = 2.
  layout->stored_row = (layout->width * header.pixel_bits + 7) / 8;
  layout->kind = KindOf(header);
  layout->pixel_size = header.pixel_bits / 8;
  layout->has_alpha = header.has_alpha;
  layout->is_premultiplied = header.is_premultiplied;
  layout->channels = header.channels - layout->has_alpha;
  // Set before the cases below change the number of channels, since the stored place doesn't move
  // with it.
  layout->alpha = layout->channels;
  // All kinds but bits and words, even floating point, are brought to 8 bits by ReadPixel.
  m_bps = layout->kind == Kind::bit ? 1 : layout->kind == Kind::word ? 16 : 8;

  switch (header.colors) {
    case Y_ONLY:
      m_color_space = e_gray;
      break;
    case CMYK:
      m_color_space = e_cmyk;
      break;
    case CF_RGB:
    case CF_RGBE:
      m_color_space = e_rgb;
      layout->channels = 3;  // there may be one that isn't used
      break;
    case NCOMPONENT:
      QOX_REQUIRE(layout->channels >= 3,
                  "Invalid number of components for n-channel image.  Must have 3 or more components.");
      // Once the colours are converted to RGB, the profile no longer describes them. It is cleared
      // so that the test after the switch doesn't mark the result as ICC-based, and the depth
      // drops to the 8 bits that PutRGB writes.
      if (!m_profile.empty()) {
        layout->to_rgb = MakeTransform(m_profile, layout->channels);
        m_profile.clear();
        m_bps = 8;
      }
      // Without a transform three channels are taken as RGB and more as CMYK, of which only the
      // first four are kept.
      m_color_space = layout->to_rgb || layout->channels == 3 ? e_rgb : e_cmyk;
      if (!layout->to_rgb) layout->channels = std::min<size_t>(layout->channels, 4);
      break;
    default:
      break;  // nobody knows what these would be in a document
  }
  // The number of components stays as found; only the name of the space changes. An unknown space
  // stays unknown even with a profile.
  if (!m_profile.empty() && m_color_space != e_unknown_cs) m_color_space = e_iccbased;
  m_has_alpha = layout->has_alpha;
  // The row size rests on this number and on m_bps, so both must match the bytes that Process
  // writes: CMYK with opacity has 5.
  m_num_comps = static_cast<int>(layout->to_rgb ? 3 : layout->channels) + m_has_alpha;

  // Zero and negative resolutions fall back to 96.
  m_dpi_x = header.dpi_x > 0 ? header.dpi_x : 96;
  m_dpi_y = header.dpi_y > 0 ? header.dpi_y : 96;
  m_width = static_cast<uint32_t>(layout->width);
  m_height = static_cast<uint32_t>(layout->height);
  m_layout = std::move(layout);
}

std::unique_ptr<Filters::Filter> HDPhotoImage::GetDecodedData() const {
  // Every call decodes the whole picture anew and holds it in memory as long as the filter lives.
  return std::make_unique<Rows>(m_layout, GetRowSize(), m_bps);
}

}  // namespace qox::Img
