/*
 * Gives each distinct picture of the converted pages a part name at once and writes its data
 * later. A use builds a key, from the image object's address or from a digest of finished PNG
 * data, and looks it up. Only an unknown key gets a number and joins the list of new pictures.
 * Writing or forgetting empties that list, while the map keeps names and sizes, so that later
 * pages find pictures that are already written. The image objects have to live until their
 * pictures are written.
 */
#include "convert/paint/PagePictures.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/values/Sha1.h"
#include "convert/pages/ElementPicture.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/image/ImageExport.h"
#include "pdf/image/JPEGSegments.h"
#include "pdf/image/PixelFilters.h"
#include "pdf/image/Raster.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF {
namespace {

constexpr double kResolution = 96;  // so that a pixel is a unit

// Three bytes of RGB, which serve both as a part of the key and as the colour of the stencil. They
// are rounded: 0.5 becomes 128. A pattern has no single colour and leaves black.
std::string GetPaint(const GState& state) {
  ColorPt rgb(0, 0, 0);
  const ColorSpace& space = state.GetFillColorSpace();
  if (space && space.GetType() != ColorSpace::e_pattern) space.Convert2RGB(state.GetFillColor(), rgb);
  std::string bytes;
  for (int i = 0; i < 3; ++i) bytes += static_cast<char>(std::clamp(rgb[i], 0., 1.) * 255 + 0.5);
  return bytes;
}

// JPEG data go out as they came in, when viewers would show the same colours.
bool KeepsJPEG(const Image& image) {
  const SDF::Obj* const filter = SDF::FindLive(image.GetSDFObj(), SDF::N::Filter);
  // A Decode array changes what the samples mean, and the bare JPEG data would lose that.
  if (!filter || image.GetDecodeArray()) return false;
  // Filters are listed in the order of decoding, so only the last one tells what the image itself
  // is coded with, as in [ASCII85Decode DCTDecode].
  const SDF::Obj* const last = filter->IsArray() && filter->Size() > 0 ? filter->GetAt(filter->Size() - 1) : filter;
  const ColorSpace::Type family = GetColorFamily(image);
  return last->IsName("DCTDecode") && (family == ColorSpace::e_device_gray || family == ColorSpace::e_device_rgb);
}

// Decides between JPEG and PNG. JPEG has no transparency, so anything with a mask goes to PNG, as
// do stencils.
bool IsPhoto(const Image& image) {
  const Image::Compression compression = image.GetCompression();
  return (compression == Image::e_jpeg || compression == Image::e_jpx) && !image.IsImageMask() &&
         !image.GetSoftMask() && !image.GetMask() && image.GetSDFObj()->FindObj("ColorSpace");
}

std::string GetDigest(const std::string& file) {
  SHA1Context context;
  SHA1Update(&context, reinterpret_cast<const uint8_t*>(file.data()), file.size());
  uint8_t digest[20];
  SHA1Final(digest, &context);
  return {reinterpret_cast<const char*>(digest), sizeof digest};
}

// What a stencil paints: its samples that are 0.
std::vector<uint8_t> PaintStencil(const Element& stencil, const std::string& color) {
  ImageSamples samples(stencil);
  samples.is_stencil = true;
  Image2Gray gray(std::move(samples));
  std::vector<uint8_t> pixels;
  // One grey sample becomes four bytes, the colour and then the opacity. A sample of 0 paints,
  // hence 255 - 0 gives full opacity, and one of 255 gives none.
  for (const uint8_t light : Filters::ReadAll(gray)) {
    for (const char component : color) pixels.push_back(static_cast<uint8_t>(component));
    pixels.push_back(static_cast<uint8_t>(255 - light));
  }
  return pixels;
}

// Sizes that are almost the same share a picture.
double RoundSize(double size) { return std::exp2(std::ceil(std::log2(size) * 4) / 4); }

}  // namespace

// The entry is made first, so a number is spent on new keys only. References into a std::map
// survive later insertions, which lets callers hold the result until ForgetNew() erases its entry.
const PagePictures::Picture& PagePictures::Add(New picture, const char* ending, double width, double height) {
  const auto [entry, is_new] = m_pictures.try_emplace(picture.key);
  if (!is_new) return entry->second;
  entry->second = {m_prefix + std::to_string(++m_count) + ending, width, height};
  m_new.push_back(std::move(picture));
  return entry->second;
}

const PagePictures::Picture& PagePictures::Use(const std::string& png, double width, double height) {
  return Add({GetDigest(png), nullptr, png, {}}, ".png", width, height);
}

// Works on a copy in a document of its own, so the source keeps its pixels. The picture is changed
// only after everything has succeeded; on failure the caller goes on with the original image.
bool PagePictures::Shrink(New& picture, double size) const {
  const RefPtr<SDF::Document> home = MakeRef<SDF::Document>();
  try {
    SDF::Indirect* const copy = AsIndirect(SDF::ImportObj(*home, picture.image, true));
    if (!copy) return false;
    const uint32_t number = copy->GetObjNum();
    const auto optimize = [&](SDF::Obj* object, bool is_mask) {
      if (SDF::Indirect* const image = AsIndirect(object)) OptimizeImage(*home, *image, size, is_mask, *m_rules);
    };
    for (const SDF::N mask : {SDF::N::SMask, SDF::N::Mask}) optimize(SDF::FindLive(copy, mask), true);
    optimize(copy, false);
    // Looked up again by number, so that the result is whatever stands there after optimizing.
    // `home` then goes along with the picture, since the copy belongs to it.
    SDF::Obj* const result = home->GetObj(number);
    if (!Image(result).IsValid()) return false;
    picture.image = result;
    picture.home = home;
    return true;
  } catch (const Common::Exception&) {
    return false;
  }
}

const PagePictures::Picture& PagePictures::Use(const Element& image, const SDF::Obj* original, double size) {
  static const Picture kNothing{};
  double width = image.GetImageWidth(), height = image.GetImageHeight();
  if (width <= 0 || height <= 0) return kNothing;
  const std::string color = image.IsImageMask() ? GetPaint(image.GetGState()) : "";
  SDF::Obj* const object = image.GetXObject();
  if (!object) return UseInline(image, color);
  // The address stands for the image, so `original` must be the same object at every use, not one
  // of a copied page. The colour is added because one stencil painted in two colours makes two
  // pictures.
  std::string key(reinterpret_cast<const char*>(&original), sizeof original);
  key += color;
  const bool shrinks = m_rules && size > 0 && !image.IsImageMask();
  // The rounded size replaces the exact one, so that the shared picture has enough pixels for all
  // places with this key. Sizes go up in quarter powers of two: 100 becomes 2^6.75, about 107.6,
  // as does everything above 90.5.
  if (shrinks) key += std::to_string(size = RoundSize(size));
  if (const auto known = m_pictures.find(key); known != m_pictures.end()) return known->second;
  New picture{std::move(key), object, {}, color};
  if (shrinks && Shrink(picture, size)) {
    const Image smaller(picture.image);
    width = smaller.GetImageWidth(), height = smaller.GetImageHeight();
    GetMaskedImageSize(smaller, width, height);
  } else {
    GetMaskedImageSize(image, width, height);
  }
  // WriteNew() reads this ending to choose the format, so it must be settled after shrinking,
  // which may have changed the compression.
  const char* const ending = IsPhoto(Image(picture.image)) ? ".jpg" : ".png";
  return Add(std::move(picture), ending, width, height);
}

// Without an object there is no address for a key. The PNG file is made right away and its digest
// is the key, so inline images with equal files still share a part.
const PagePictures::Picture& PagePictures::UseInline(const Element& image, const std::string& color) {
  const auto width = static_cast<uint32_t>(image.GetImageWidth()),
             height = static_cast<uint32_t>(image.GetImageHeight());
  if (!image.IsImageMask()) {
    Image2RGBA pixels(image, true);
    return Use(MakePixelFile(pixels, width, height), width, height);
  }
  std::vector<uint8_t> painted = PaintStencil(image, color);
  // Makes the buffer fit the size exactly: samples that are missing become transparent. size_t
  // keeps the product from overflowing 32 bits.
  painted.resize(size_t{4} * width * height);
  Filters::ExtBufInputFilter pixels(painted.data(), painted.size());
  return Use(MakePixelFile(pixels, width, height), width, height);
}

void PagePictures::Export(const New& picture, Filters::FilterWriter& out, bool as_jpeg) {
  if (!picture.image) return out.WriteString(picture.file);
  const Image image(picture.image);
  if (as_jpeg && KeepsJPEG(image)) {
    std::vector<uint8_t> data = Filters::ReadAll(*picture.image->GetDecodedStream(true));
    SetJPEGResolution(data, kResolution);
    out.WriteBuffer(data.data(), data.size());
  } else if (as_jpeg) {
    ExportImage(image, &out, kResolution);
  } else {
    const auto* const color = reinterpret_cast<const uint8_t*>(picture.color.data());
    WritePNG(image, out, {.resolution = kResolution, .stencil_color = picture.color.empty() ? nullptr : color}, true);
  }
}

// One that can't be read becomes a transparent pixel: the page refers to it.
void PagePictures::WriteNew(PartWriter& parts) {
  // The list is emptied before the loop, so no picture is written twice even if an exception
  // leaves it.
  for (const New& picture : std::exchange(m_new, {})) {
    // Part names carry one leading character that the writer doesn't get: "/a1.png" is written as
    // "a1.png".
    const std::string name = m_pictures.at(picture.key).part.substr(1);
    try {
      Export(picture, parts.Begin(name), name.ends_with(".jpg"));
      parts.End();
    } catch (const Common::Exception&) {
      // The part that was begun has to be ended before it can be removed, and its name is then
      // free for the substitute.
      parts.End();
      parts.RemoveLast();
      uint8_t nothing[4] = {};
      Filters::ExtBufInputFilter pixel(nothing, sizeof nothing);
      parts.Write(name, MakePixelFile(pixel, 1, 1));
    }
  }
}

void PagePictures::ForgetNew() {
  // These keys must go from the map too, or a later use would refer to a part that was never
  // written. Numbers aren't given back, so there may be gaps.
  for (const New& picture : std::exchange(m_new, {})) m_pictures.erase(picture.key);
}

}  // namespace qox::PDF
