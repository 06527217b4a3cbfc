/*
 * Paints the redacted area into the samples of an image and stores them as a new image object.
 * RedactImage finds the area within the image's place and hands it to an ImageRedactor. That one
 * keeps colour space and bit depth where samples can be changed directly, and turns JPEG 2000 data
 * into RGB with a soft mask. Masks go the same way as the colours, each at its own resolution.
 * Null means that nothing could be made, and the caller then has to leave the image out.
 */
#include "tools/redact/ImageRedaction.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/core/Exception.h"
#include "graphics/vector/PathAdaptors.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageCreation.h"
#include "pdf/image/PixelFilters.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Rows begin at whole bytes: ten pixels of one bit take (10 + 7) / 8 = 2 bytes. All positions are
// reckoned from RowSize, and must be checked against the length of `bytes`.
struct Samples {
  int width, height, bits, components;
  std::vector<uint8_t> bytes;  // may end early
  size_t RowSize() const { return (static_cast<size_t>(width) * static_cast<size_t>(bits * components) + 7) / 8; }
};

// The values may have any number of bits up to 16; pixels aren't aligned.
void SetPixels(Samples& samples, int32_t x, int32_t count, int32_t y, const std::vector<uint16_t>& pixel) {
  const size_t row = static_cast<size_t>(y) * samples.RowSize();
  if (row >= samples.bytes.size()) return;
  const std::span<uint8_t> bytes = std::span(samples.bytes).subspan(row);  // the last row may end early, too
  const auto bits = static_cast<size_t>(samples.bits);
  // Counted in bits from the start of the row. With one component of 4 bits, pixel 3 begins at bit
  // 12, in the lower half of the second byte.
  size_t at = static_cast<size_t>(x) * pixel.size() * bits;
  for (; count > 0; --count) {
    for (const uint16_t value : pixel) {
      // Whole bytes take the short way. One past the end falls through to the loop below, which
      // returns.
      if (bits == 8 && at / 8 < bytes.size()) {
        bytes[at / 8] = static_cast<uint8_t>(value);
        at += 8;
        continue;
      }
      // The highest bit of a value comes first, and bits of neighbours in the same byte are left
      // as they are.
      for (size_t bit = bits; bit-- > 0; ++at) {
        if (at / 8 >= bytes.size()) return;
        const uint8_t mask = static_cast<uint8_t>(0x80 >> (at % 8));
        bytes[at / 8] = static_cast<uint8_t>(value >> bit & 1 ? bytes[at / 8] | mask : bytes[at / 8] & ~mask);
      }
    }
  }
}

// Every pixel that the area touches. It lies where the element's CTM leads to; the first row is the top one.
void Paint(Samples& samples, VertexSource& area, const Matrix2D& ctm, const std::vector<uint16_t>& pixel) {
  // The inverse leads from the page to the unit square of the image, and the first matrix from
  // there to pixels, upside down. In an image of 100 by 50 pixels, the corner (0, 1) gets to (0,
  // 0) and the corner (0, 0) to (0, 50).
  const Matrix2D to_pixels = Matrix2D(samples.width, 0, 0, -samples.height, 0, samples.height) * ctm.Inverse();
  TransformedPathSource placed(area, to_pixels);
  ScanlineRasterizer raster;
  raster.Reset({0, 0, static_cast<double>(samples.width), static_cast<double>(samples.height)});
  raster.AddPath(placed);
  if (!raster.Rewind()) return;
  for (Scanline row; raster.SweepBinary(row);) {
    for (const CoverSpan& span : row.Spans()) SetPixels(samples, span.x, span.Count(), row.Y(), pixel);
  }
}

std::vector<uint8_t> ReadAll(Filters::Filter& data, size_t size) {
  Filters::FilterReader reader(data);
  std::vector<uint8_t> bytes;
  // Memory grows with the data that arrive, by at most 1 MiB at a time, so a huge claim with
  // little data behind it costs little. The result is cut to what was read and may be shorter than
  // asked.
  while (bytes.size() < size) {  // the size is what the image claims
    const size_t part = std::min<size_t>(size - bytes.size(), 1 << 20), begin = bytes.size();
    bytes.resize(begin + part);
    const size_t count = reader.Read(bytes.data() + begin, part);
    bytes.resize(begin + count);
    if (count < part) break;
  }
  return bytes;
}

// Palettes can't hold every colour, so the entry with the least distance in RGB is taken; among
// equals, the first.
uint16_t FindNearestIndex(const ColorSpace& space, const ColorPt& color) {
  uint16_t best = 0;
  double least = 1e9;
  for (int i = 0; i <= std::min(space.GetHighVal(), 255); ++i) {
    ColorPt rgb;
    space.Convert2RGB(ColorPt(i), rgb);
    const double difference = std::hypot(rgb[0] - color[0], rgb[1] - color[1], rgb[2] - color[2]);
    if (difference < least) least = difference, best = static_cast<uint16_t>(i);
  }
  return best;
}

// An RGB colour in the components of a space. Where these are inks, none would be white.
ColorPt ToComponents(const ColorPt& rgb, const ColorSpace& space) {
  const double light = std::max({rgb[0], rgb[1], rgb[2]}), black = 1 - light;
  if (space.GetType() == ColorSpace::e_lab) return ColorPt(light, 0.5, 0.5);
  if (space.GetType() == ColorSpace::e_separation || space.GetType() == ColorSpace::e_device_n) {
    ColorPt inks;
    inks.SetColorantNum(space.GetComponentNum());
    // All inks get the same amount: a grey of 0.25 gives 0.75 of each.
    for (int i = 0; i < space.GetComponentNum(); ++i) inks[i] = black;
    return inks;
  }
  if (space.GetComponentNum() != 4) return rgb;
  // The black ink takes the darkness, and the others what is missing relative to the lightest
  // component. RGB (0.5, 0.25, 0) becomes 0, 0.5, 1 and 0.5 of black. Pure black would divide by
  // zero, so it gets no other ink.
  const auto ink = [&](double component) { return light > 0 ? 1 - component / light : 0; };
  return ColorPt(ink(rgb[0]), ink(rgb[1]), ink(rgb[2]), black);
}

std::vector<uint16_t> ToSamples(const ColorPt& rgb, const Samples& samples, const ColorSpace& space,
                                const SDF::Obj* decode) {
  if (space.GetType() == ColorSpace::e_indexed) return {FindNearestIndex(space, rgb)};
  const ColorPt color = ToComponents(rgb, space);
  std::vector<uint16_t> pixel;
  for (int i = 0; i < samples.components; ++i) {
    double low = 0, high = 1;
    if (decode && decode->Size() >= 2 * static_cast<size_t>(i) + 2) {
      low = decode->GetAt(static_cast<size_t>(2 * i))->GetNumber();
      high = decode->GetAt(static_cast<size_t>(2 * i + 1))->GetNumber();
    }
    // Undoes the Decode array, which readers will apply again. With [1 0] and 8 bits, 0.25 gives a
    // share of 0.75 and the sample 191. Components without a pair use 0 to 1, and a pair of equal
    // numbers, which would divide by zero, gives 0.
    const double share = low == high ? 0 : std::clamp((color[i] - low) / (high - low), 0.0, 1.0);
    pixel.push_back(static_cast<uint16_t>(std::lround(share * ((1 << samples.bits) - 1))));
  }
  return pixel;
}

// Holds the area in page coordinates together with the image's CTM. Paint scales by the size of
// the samples it gets, so the same two serve the image and masks of other sizes.
class ImageRedactor {
public:
  ImageRedactor(const Element& element, PathStorage area, const ColorPt& color, SDF::Document& doc)
      : m_ctm(element.GetCTM()), m_area(std::move(area)), m_color(color), m_doc(doc) {}

  SDF::Obj* Redact(const ImageBase& image) {
    const bool is_jpx = image.GetSDFObj() && Image(image.GetSDFObj()).GetCompression() == Image::e_jpx;
    // Only the object itself, not the element, knows colours that are stated within the samples.
    SDF::Obj* const result = is_jpx ? RedactPixels(Image(image.GetSDFObj())) : RedactSamples(image, m_color);
    if (!result) return nullptr;
    if (const SDF::Obj* old = image.GetSDFObj()) {
      // The new object has only what its creation gave it, so these entries are carried over by
      // hand.
      for (const N key : {N::Intent, N::Interpolate, N::OC}) {
        if (const SDF::Obj* value = SDF::FindLive(old, key)) result->PutCopy(key, *value);
      }
    }
    // For JPEG 2000, opacity was dealt with along with the pixels.
    if (!is_jpx) RedactMasks(image, *result);
    return result;
  }

private:
  void Paint(Samples& samples, const std::vector<uint16_t>& pixel) { PDF::Paint(samples, m_area, m_ctm, pixel); }

  SDF::Obj* RedactSamples(const ImageBase& image, const ColorPt& color) {
    const bool is_stencil = image.IsImageMask();
    const ColorSpace space = is_stencil ? ColorSpace::CreateDeviceGray() : image.GetImageColorSpace();
    Samples samples{image.GetImageWidth(),
                    image.GetImageHeight(),
                    is_stencil ? 1 : image.GetBitsPerComponent(),
                    space.GetComponentNum(),
                    {}};
    const std::unique_ptr<Filters::Filter> data = image.GetImageData();
    // Sizes are checked before they are multiplied as unsigned numbers, where a negative one would
    // become huge.
    if (!data || samples.width <= 0 || samples.height <= 0 || samples.bits < 1 || samples.bits > 16) return nullptr;
    samples.bytes = ReadAll(*data, samples.RowSize() * static_cast<size_t>(samples.height));
    if (samples.bytes.empty()) return nullptr;
    const SDF::Obj* const decode = image.GetDecodeArray();
    // In a stencil, the decoded value 0 is the one that paints, so the area shows in the current
    // fill colour.
    Paint(samples, ToSamples(is_stencil ? ColorPt(0) : color, samples, space, decode));
    SDF::Obj* const result = Store(samples, space, is_stencil, IsJPEG(image) ? "JPEG" : "Flate");
    // The samples were chosen for this array and would mean other colours without it.
    if (decode) result->PutCopy(N::Decode, *decode);
    return result;
  }

  // Samples that only their codec understands become RGB, and all opacity a soft mask.
  SDF::Obj* RedactPixels(const ImageBase& image) {
    Samples colors{image.GetImageWidth(), image.GetImageHeight(), 8, 3, {}};
    Samples opacity{colors.width, colors.height, 8, 1, {}};
    Image2RGBA pixels(image, false);
    const size_t count = static_cast<size_t>(colors.width) * static_cast<size_t>(colors.height);
    const std::vector<uint8_t> bytes = ReadAll(pixels, 4 * count);
    if (bytes.size() < 4) return nullptr;
    // Four bytes for each pixel, the last one its opacity. An incomplete pixel at the end is left
    // out.
    for (size_t i = 0; i + 4 <= bytes.size(); i += 4) {
      colors.bytes.insert(colors.bytes.end(), &bytes[i], &bytes[i + 3]);
      opacity.bytes.push_back(bytes[i + 3]);
    }
    const ColorSpace space = ColorSpace::CreateDeviceRGB();
    Paint(colors, ToSamples(m_color, colors, space, nullptr));
    SDF::Obj* const result = Store(colors, space, false, "JPEG2000");
    if (std::all_of(opacity.bytes.begin(), opacity.bytes.end(), [](uint8_t alpha) { return alpha == 255; }))
      return result;
    // The area must be opaque here as well, or the colour painted above would show only in part.
    Paint(opacity, {255});
    result->Put(N::SMask, Store(opacity, ColorSpace::CreateDeviceGray(), false, "Flate"));
    return result;
  }

  static bool IsJPEG(const ImageBase& image) {
    return image.GetSDFObj() && Image(image.GetSDFObj()).GetCompression() == Image::e_jpeg;
  }

  SDF::Obj* Store(const Samples& samples, const ColorSpace& space, bool is_stencil, const char* encoder) {
    Filters::ExtBufInputFilter source(samples.bytes.data(), samples.bytes.size());
    Filters::FilterReader reader(source);
    SDF::ObjHolder hints(new SDF::Array);
    hints->PushBackName(encoder);
    if (std::string_view(encoder) == "JPEG") {
      constexpr double kQuality = 90;
      hints->PushBackName("Quality");
      hints->PushBackNumber(kQuality);
    }
    if (is_stencil) return CreateImageMask(m_doc, reader, samples.width, samples.height, hints.get());
    return CreateImage(m_doc, reader, {samples.width, samples.height, samples.bits, space}, hints.get());
  }

  // Redacted pixels are opaque, so that they show their colour.
  void RedactMasks(const ImageBase& image, SDF::Obj& result) {
    if (const SDF::Obj* mask = image.GetMask()) {
      // A mask that isn't a stream is a list of colour ranges and has no pixels to paint.
      if (!mask->IsStream()) {
        result.PutCopy(N::Mask, *mask);
      } else if (SDF::Obj* const redacted = RedactSamples(Image(const_cast<SDF::Obj*>(mask)), ColorPt(0))) {
        result.Put(N::Mask, redacted);
      }
    }
    SDF::Obj* const soft = image.GetSoftMask();
    if (!soft || !soft->IsStream()) return;
    // In a soft mask, 1 is opaque, while the stencil above marks opaque places with 0.
    SDF::Obj* const redacted = RedactSamples(Image(soft), ColorPt(1));
    if (!redacted) return;
    // Matte is the colour that the image's samples were blended with beforehand. Readers need it
    // to undo that.
    if (const SDF::Obj* matte = SDF::FindLive(soft, "Matte")) redacted->PutCopy("Matte", *matte);
    result.Put(N::SMask, redacted);
  }

  Matrix2D m_ctm;
  PathStorage m_area;
  ColorPt m_color;
  SDF::Document& m_doc;
};

}  // namespace

SDF::Obj* RedactImage(const Element& image, const Regions& regions, const Tiling* tiling, const ColorPt& color,
                      SDF::Document& doc) {
  // An image fills the unit square of its CTM, so this is the box around its place on the page.
  const Rect box = Rect(0, 0, 1, 1).Transform(image.GetCTM());
  try {
    return ImageRedactor(image, regions.GetRemovedArea(box, tiling), color, doc).Redact(image);
  } catch (const Common::Exception&) {
    // Errors of decoding or encoding end here, and for the caller they are the same as an image
    // without usable data.
    return nullptr;
  }
}

}  // namespace qox::PDF
