/*
 * OptimizeImage rebuilds one image in steps: CanBeRebuilt turns away images whose samples don't
 * tell everything, MakePlan chooses encoder, scale and band size or gives up, Read and Scale
 * prepare the samples in memory, Create or CreateBands encodes them, and Replace decides which
 * version stays. The old object isn't changed before Replace, so an exception in the earlier steps
 * leaves it as it was. Its object number survives, so the references to it needn't be rewritten.
 */
#include "tools/optimize/ImageOptimizer.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "io/images/ImageResample.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/image/ImageCreation.h"
#include "pdf/image/Jbig2Queue.h"
#include "pdf/image/PixelFilters.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

struct Encoder {
  const char* name;
  const char* parameter = nullptr;
  double value = 0;
};

// What happens to an image
struct Plan {
  Encoder encoder;
  double scale = 1;
  uint64_t max_pixels = UINT64_MAX;  // of a band
  // The first tells that the encoding would differ, the second that images may be encoded anew
  // without being scaled; for an image that is neither scaled nor cut, MakePlan asks for both.
  bool has_new_encoder = false, recompresses = false;
  bool force = false;  // also when it grows
};

struct Samples {
  uint32_t width, height, bits;
  ColorSpace space;
  bool is_stencil, is_expanded;  // the colours of an indexed image; its /Decode is done then
  std::vector<unsigned char> bytes;

  uint32_t Components() const { return is_stencil ? 1 : static_cast<uint32_t>(space.GetComponentNum()); }
  // Rows end at full bytes: 10 pixels of 3 components with 1 bit are 30 bits, so 4 bytes.
  size_t RowSize() const { return (size_t{width} * Components() * bits + 7) / 8; }
};

bool IsGray(const ColorSpace& space) {
  const ColorSpace base = space.GetType() == ColorSpace::e_indexed ? space.GetBaseColorSpace() : space;
  return base.GetType() == ColorSpace::e_device_gray || base.GetType() == ColorSpace::e_cal_gray;
}

// Whether the samples are all that there is to the image.
bool CanBeRebuilt(const Image& image) {
  const Obj& object = *image.GetSDFObj();
  // JPEG 2000 data may bring their own colour space, so the entry can be missing.
  const bool has_colors = image.IsImageMask() || SDF::FindLive(&object, N::ColorSpace);
  const Obj* const inner_mask = SDF::FindNumber(&object, "SMaskInData");
  // A mask that is an array names ranges of sample values, which scaling or lossy compression
  // would shift.
  const Obj* const mask = image.GetMask();
  const int bits = image.GetBitsPerComponent();
  // With a matte, the colours are already blended with the mask, sample by sample, so neither may
  // be scaled alone.
  const auto has_matte = [](const Obj* soft_mask) { return SDF::FindLive(soft_mask, "Matte"); };
  return has_colors && (!inner_mask || inner_mask->GetNumber() == 0) && (!mask || mask->IsStream()) &&
         !has_matte(&object) && !has_matte(image.GetSoftMask()) && image.GetImageWidth() > 0 &&
         image.GetImageHeight() > 0 && (bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16);
}

Plan MakePlan(const Image& image, const ImageSettings& settings) {
  const Image::Compression old = image.GetCompression();
  const ImageCompression same = old == Image::e_jpeg ? ImageCompression::jpeg : ImageCompression::flate;
  ImageCompression wanted = settings.compression;
  bool is_new = wanted != same || (old != Image::e_jpeg && old != Image::e_flate);
  // Formats other than JPEG go to flate when they have to be rebuilt, except JPEG 2000, which
  // becomes JPEG.
  if (wanted == ImageCompression::retain) {
    is_new = old == Image::e_jpx;
    wanted = is_new ? ImageCompression::jpeg : same;
  }
  constexpr int kUsualQuality = 5;
  const bool recompresses = settings.force_recompress && settings.compression != ImageCompression::retain;
  Plan plan{.encoder = {"RAW"}, .has_new_encoder = is_new, .recompresses = recompresses};
  if (wanted == ImageCompression::flate) plan.encoder = {"Flate", "Level", 9};
  if (wanted == ImageCompression::jpeg2000) plan.encoder = {"JPEG2000"};
  if (wanted == ImageCompression::jpeg) {
    plan.encoder = {"JPEG", "Quality", 10. * settings.quality};
    plan.has_new_encoder |= settings.quality < kUsualQuality;
  }
  return plan;
}

Plan MakePlan(const Image& image, const MonoImageSettings& settings) {
  const auto make = [&](Encoder encoder, Image::Compression same) {
    return Plan{.encoder = encoder,
                .has_new_encoder = image.GetCompression() != same,
                .recompresses = settings.force_recompress};
  };
  switch (settings.compression) {
    case MonoImageCompression::jbig2:
      return make({"JBIG2", "Threshold", settings.jbig2_threshold}, Image::e_jbig2);
    case MonoImageCompression::flate:
      return make({"Flate", "Level", 9}, Image::e_flate);
    case MonoImageCompression::ccitt:
      return make({"CCITT"}, Image::e_ccitt);
    default:
      return make({"RAW"}, Image::e_none);
  }
}

// What is to happen to the image. Nothing when it stays as it is.
template <class Settings>
std::optional<Plan> MakePlan(const Image& image, double size, bool is_mask, const Settings& settings) {
  constexpr int kFewest = 5;  // samples that a side keeps
  Plan plan = MakePlan(image, settings);
  const int width = image.GetImageWidth(), height = image.GetImageHeight();
  // From the mean of both sides: 1200 x 600 samples on 216 points are 900 / 216 * 72 = 300 dpi,
  // which the default colour settings scale by 150 / 300 = 0.5.
  const double dpi = (double(width) + height) / 2 / size * 72;
  const bool has_mask = image.GetMask() || image.GetSoftMask();
  // Bands would need their masks cut as well, so images with a mask, and masks themselves, stay in
  // one piece.
  const bool is_large = uint64_t(width) * uint64_t(height) > settings.max_pixels && !has_mask && !is_mask;
  if (is_large) plan.max_pixels = settings.max_pixels;
  if (dpi > settings.max_dpi && settings.downsampling == 1 && std::min(width, height) >= 2 &&
      std::max(width, height) >= kFewest)
    plan.scale = std::min(1., settings.resample_dpi / dpi);
  // Bands lie in a form whose own length says nothing of theirs, so a comparison of sizes would
  // mislead.
  plan.force = settings.force_replace || is_large;
  if (plan.scale < 1 || is_large || (plan.recompresses && plan.has_new_encoder)) return plan;
  return std::nullopt;
}

std::unique_ptr<Filters::Filter> OpenColors(const Image& image, ColorSpace& space) {
  const ColorSpace base = space.GetBaseColorSpace();
  QOX_REQUIRE(base, "NULL ColorSpace");
  // Each return sets the space to what its filter gives, as the samples are encoded with it later.
  if (IsGray(space)) return space = ColorSpace::CreateDeviceGray(), std::make_unique<Image2Gray>(image);
  if (base.GetType() == ColorSpace::e_device_cmyk)
    return space = base, std::make_unique<Image2CMYK>(ImageSamples(image));
  if (base.GetType() == ColorSpace::e_device_n) return space = base, std::make_unique<Image2DeviceN>(image);
  return space = ColorSpace::CreateDeviceRGB(), std::make_unique<Image2RGB>(image);
}

Samples Read(const Image& image, bool scales) {
  Samples samples{static_cast<uint32_t>(image.GetImageWidth()),
                  static_cast<uint32_t>(image.GetImageHeight()),
                  static_cast<uint32_t>(image.GetBitsPerComponent()),
                  image.IsImageMask() ? ColorSpace::CreateDeviceGray() : image.GetImageColorSpace(),
                  image.IsImageMask(),
                  false,
                  {}};
  std::unique_ptr<Filters::Filter> data;
  // Indexed samples are numbers of a palette: the mean of colours 2 and 4 would be colour 3, which
  // may be anything. With 1 bit, a sample stays one of the two colours.
  if (scales && samples.space.GetType() == ColorSpace::e_indexed && samples.bits != 1) {
    data = OpenColors(image, samples.space);
    samples.bits = 8;
    samples.is_expanded = true;
  } else {
    data = image.GetImageData();
  }
  const uint64_t size = uint64_t{samples.RowSize()} * samples.height;
  Img::RequireMemoryFor(size);
  samples.bytes.resize(size);
  Filters::FilterReader reader(*data);
  QOX_REQUIRE(reader.Read(samples.bytes.data(), size) == size, "The image ends early");
  return samples;
}

void Scale(Samples& samples, double scale) {
  constexpr double kFewest = 5;
  // Each side keeps about 5 samples, or all if it has fewer: with a scale of 0.1, a side of 20
  // gets 0.25, one of 1000 keeps 0.1 and one of 3 gets 1.
  const auto scale_of = [&](uint32_t side) { return std::max(scale, std::min(kFewest / side, 1.)); };
  std::vector<unsigned char> scaled;
  Common::ImageResampleImpl(samples.bytes.data(), samples.width, samples.height, samples.RowSize(),
                            samples.Components(), samples.bits, scale_of(samples.width), scale_of(samples.height),
                            scaled);
  samples.bytes = std::move(scaled);
}

// All that the old image says, but for how its samples are stored
void CopyEntries(const Obj& old, const Samples& samples, Obj& made) {
  constexpr std::string_view kOfSamples =  // each with blanks around it
      " BitsPerComponent ColorSpace DL DecodeParms F FDecodeParms FFilter Filter Height ImageMask Length Width ";
  for (const SDF::DictEntry entry : old.Entries()) {
    const std::string key = entry.key->GetName();
    // The blanks make the search match whole names: F isn't found in Filter.
    if (kOfSamples.find(' ' + key + ' ') != kOfSamples.npos || (samples.is_expanded && key == "Decode")) continue;
    made.PutCopy(*entry.key, *entry.value);
  }
}

Obj& Create(SDF::Document& doc, const Samples& samples, uint32_t first_row, uint32_t rows, const Plan& plan,
            const Obj& old) {
  SDF::ObjHolder hints(new SDF::Array);
  hints->PushBackName(plan.encoder.name);
  if (plan.encoder.parameter) {
    hints->PushBackName(plan.encoder.parameter);
    hints->PushBackNumber(plan.encoder.value);
  }
  Filters::ExtBufInputFilter source(samples.bytes.data() + first_row * samples.RowSize(), rows * samples.RowSize());
  Filters::FilterReader reader(source);
  const int width = static_cast<int>(samples.width), height = static_cast<int>(rows);
  Obj& made =
      samples.is_stencil
          ? *CreateImageMask(doc, reader, width, height, hints.get())
          : *CreateImage(doc, reader, {width, height, static_cast<int>(samples.bits), samples.space}, hints.get());
  CopyEntries(old, samples, made);
  return made;
}

// A form that draws the bands where the image was. They overlap, so that no line shows between them.
Obj& CreateBands(SDF::Document& doc, const Samples& samples, const Plan& plan, const Obj& old) {
  constexpr uint32_t kOverlap = 3;
  // A width of 1000 and a limit of 300000 pixels give 300 rows; a height of 700 is then cut into
  // the rows 0 to 300, 297 to 597 and 594 to 700.
  const auto rows = static_cast<uint32_t>(std::min<uint64_t>(plan.max_pixels / samples.width, samples.height));
  // With 3 rows or fewer, the next band would start no further down and the loop wouldn't end.
  QOX_REQUIRE(rows > kOverlap, "Error: Max Image Pixels setting is too small.");
  ElementBuilder builder;
  ElementWriter out;
  out.Begin(doc);
  for (uint32_t first = 0, end = 0; end < samples.height; first = end - kOverlap) {
    end = std::min(first + rows, samples.height);
    Obj& band = Create(doc, samples, first, end - first, plan, old);
    const double height = samples.height;
    // An image fills the unit square with its first row on top, so the lower edge of a band lies
    // at 1 - end / height: rows 0 to 300 of 700 are 3/7 high and start at 4/7.
    out.WritePlacedElement(builder.CreateImage(band, {1, 0, 0, (end - first) / height, 0, 1 - end / height}));
  }
  Obj& form = *out.End();
  // The unit square again, so the form fits where the content draws the image.
  MakeForm(form, {0, 0, 1, 1});
  return form;
}

void Replace(SDF::Document& doc, SDF::Indirect& old, Obj& made, const Plan& plan) {
  const uint32_t number = old.GetObjNum(), new_number = made.GetObjNum();
  // Sizes aren't compared here then: both versions are kept, and the queue gets their numbers.
  const bool waits_for_codec = std::string_view(plan.encoder.name) == "JBIG2" && !plan.force;
  if (waits_for_codec) {  // the save compares them
    doc.Part<Jbig2Queue>().alternatives.try_emplace(number, new_number);
  } else if (!plan.force && made.GetRawStreamLength() >= old.GetRawStreamLength()) {
    return doc.FreeObj(*doc.GetObj(new_number));
  }
  // After the swap, the old number leads to the new image and the new number to the old one; that
  // is why new_number is freed below.
  doc.Swap(number, new_number);
  if (!waits_for_codec) doc.FreeObj(*doc.GetObj(new_number));
}

}  // namespace

void OptimizeImage(SDF::Document& doc, SDF::Indirect& object, double size, bool is_mask, const ImageRules& rules) {
  const Image image(&object);
  // Written this way, the test also turns away a size that isn't a number; zero would spoil the
  // division in MakePlan.
  if (!image.IsValid() || !CanBeRebuilt(image) || !(size > 0)) return;
  const bool is_mono = image.IsImageMask() || (image.GetBitsPerComponent() == 1 && image.GetComponentNum() == 1);
  const bool is_gray = !is_mono && IsGray(image.GetImageColorSpace());
  const std::optional<Plan> plan = is_mono ? MakePlan(image, size, is_mask, rules.mono)
                                           : MakePlan(image, size, is_mask, is_gray ? rules.gray : rules.color);
  if (!plan) return;
  Samples samples = Read(image, plan->scale < 1);
  if (plan->scale < 1) Scale(samples, plan->scale);
  // Counted after scaling, which may have brought the image below the limit.
  const bool has_bands = uint64_t{samples.width} * samples.height > plan->max_pixels;
  Obj& made =
      has_bands ? CreateBands(doc, samples, *plan, object) : Create(doc, samples, 0, samples.height, *plan, object);
  Replace(doc, object, made, *plan);
}

}  // namespace qox::PDF
