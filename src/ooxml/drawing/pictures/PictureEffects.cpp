/*
 * Recolours pictures while they are being read. MakeMappings turns the effects into a list of
 * ColorMappings, each a function on a row of pixels with a key that names its settings.
 * RecolorPicture builds the new key at once but leaves the decoding to the `open` function of the
 * source it returns. There, PixelReader brings each row to 8-bit RGBA, the mappings run over it in
 * list order, and Encode writes the result as PNG or JPEG.
 */
#include "ooxml/drawing/pictures/PictureEffects.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "graphics/image/RowFilter.h"
#include "graphics/pixel/Color32.h"
#include "io/images/ImageCodecs.h"

namespace qox::OOXML {

namespace {

using Img::ImageFile;
using Layout::ImageSource;

// The order of the members is that of the bytes in an RGBA row, because Encode copies whole rows
// of these into the PNG data.
struct Pixel {
  uint8_t red, green, blue, alpha;
};
static_assert(sizeof(Pixel) == 4);

// One step of recolouring. The key has to contain each setting that affects the result, since
// pictures with equal keys count as the same one. A mapping that can make pixels transparent must
// set changes_alpha, or a photo would be written as JPEG and lose it.
struct ColorMapping {
  std::string key;
  std::function<void(std::span<Pixel>)> apply;
  bool changes_alpha = false;
};

uint8_t GetChannel(uint32_t argb, int shift) { return static_cast<uint8_t>(argb >> shift); }
void SetGray(Pixel& pixel, uint8_t gray) { pixel.red = pixel.green = pixel.blue = gray; }

// A mapping that only asks how light a pixel is, from 0 to 1. `choose` returns a colour.
template <class Choose>
ColorMapping MakeLightnessMapping(std::string key, Choose choose) {
  // Lightness is half the sum of the least and greatest channel, so there are just 511 cases and
  // `choose` runs once for each instead of once per pixel. Pure red has the sum 0 + 255, which is
  // a lightness of 0.5.
  constexpr size_t kMost = 510;  // the least and the greatest channel together
  std::array<Pixel, kMost + 1> colors{};
  for (size_t sum = 0; sum <= kMost; ++sum) {
    const uint32_t argb = choose(static_cast<double>(sum) / kMost);
    // The alpha in the table is unused: the function below keeps that of the pixel.
    colors[sum] = {GetChannel(argb, 16), GetChannel(argb, 8), GetChannel(argb, 0), 0};
  }
  return {std::move(key), [colors](std::span<Pixel> row) {
            for (Pixel& pixel : row) {
              const int low = std::min(std::min(pixel.red, pixel.green), pixel.blue),
                        high = std::max(std::max(pixel.red, pixel.green), pixel.blue);
              const Pixel& color = colors[static_cast<size_t>(low + high)];
              pixel = {color.red, color.green, color.blue, pixel.alpha};
            }
          }};
}

// Replaces pixels near `from` by `to`, alpha included. The alpha of `from` and of the pixel plays
// no part in the comparison.
ColorMapping MakeChangeColorMapping(uint32_t from, uint32_t to) {
  constexpr int kTolerance = 10;
  const Pixel wanted{GetChannel(to, 16), GetChannel(to, 8), GetChannel(to, 0), GetChannel(to, 24)};
  return {"_xch/" + std::to_string(from) + '/' + std::to_string(to),
          [=](std::span<Pixel> row) {
            for (Pixel& pixel : row) {
              const int red = pixel.red - GetChannel(from, 16), green = pixel.green - GetChannel(from, 8),
                        blue = pixel.blue - GetChannel(from, 0);
              // Compares squares to spare the root, and the limit itself is outside: differences
              // of 6, 7 and 3 give 94 and match, while 6, 8 and 0 give 100 and don't.
              if (red * red + green * green + blue * blue < kTolerance * kTolerance) pixel = wanted;
            }
          },
          wanted.alpha < 255};
}

ColorMapping MakeDuotoneColorMapping(uint32_t dark, uint32_t light) {
  return MakeLightnessMapping("_xduo/" + std::to_string(dark) + '/' + std::to_string(light),
                              [=](double lightness) { return Common::LerpRGBA(dark, light, lightness); });
}

// Light pixels stay as they are.
ColorMapping MakeLuminanceColorMapping(double brightness, double contrast) {
  // The slope turns about the middle level 128. Contrast 0 gives 1, contrast 1 gives 128 / 1 =
  // 128, which is almost a step, and contrast -1 gives 1 / 128, which is almost flat. The 127
  // instead of 128 keeps the divisor from reaching 0.
  const double slope = contrast >= 0 ? 128 / (128 - contrast * 127) : (contrast * 127 + 128) / 128;
  // One table serves the three channels. With brightness 0.2 and contrast 0, level 100 becomes 100
  // + 51 = 151; the clamp catches what would leave the range of a byte.
  std::array<uint8_t, 256> levels{};
  for (size_t i = 0; i < levels.size(); ++i)
    levels[i] =
        static_cast<uint8_t>(std::clamp(128 + (static_cast<double>(i) - 128) * slope + 255 * brightness, 0.0, 255.0));
  return {"_xlum/" + std::to_string(brightness) + '/' + std::to_string(contrast), [=](std::span<Pixel> row) {
            constexpr double kLight = 1.5 / 1.13 - 0.5;
            const auto& light = GetSrgbToLinearTable();
            for (Pixel& pixel : row) {
              // The brightness that decides is weighed in linear light, whereas the levels apply
              // to the stored sRGB values. The weights add up to 1, so white gives 255 and lies
              // above the limit.
              const double sum = light[pixel.red] * 0.2126 + light[pixel.green] * 0.7152 + light[pixel.blue] * 0.0722;
              if (sum / 255 < kLight) pixel = {levels[pixel.red], levels[pixel.green], levels[pixel.blue], pixel.alpha};
            }
          }};
}

// The threshold itself counts as dark: at 0.5, a pixel with the sum 255 turns black. The colours
// need no alpha, as the lightness table ignores it.
ColorMapping MakeBiLevelColorMapping(double threshold) {
  return MakeLightnessMapping("_xbil/" + std::to_string(threshold),
                              [=](double lightness) { return lightness > threshold ? 0xFFFFFFu : 0u; });
}

// Multiplying by 0x010101 copies the level into the three channels. Pure red has lightness 0.5, so
// 127.5 is cut to 127 and gives 7F7F7F.
ColorMapping MakeGrayscaleColorMapping() {
  return MakeLightnessMapping("_xgrayscl",
                              [](double lightness) { return static_cast<uint32_t>(lightness * 255) * 0x010101; });
}

// The order of the list is the order of the work, and it shows in the result: the colour change
// comes first so that it compares with the colours of the file, not with ones already altered. An
// empty list tells RecolorPicture that there is nothing to do.
std::vector<ColorMapping> MakeMappings(const FlowPictureEffects& effects, const ColorContext& colors) {
  std::vector<ColorMapping> mappings;
  if (effects.color_change) {
    const uint32_t from = Resolve(effects.color_change->first, colors),
                   to = Resolve(effects.color_change->second, colors);
    if (from != to) mappings.push_back(MakeChangeColorMapping(from, to));
  }
  if (effects.duotone)
    mappings.push_back(
        MakeDuotoneColorMapping(Resolve(effects.duotone->first, colors), Resolve(effects.duotone->second, colors)));
  // Either value is enough for the mapping; the missing one counts as 0, which leaves the levels
  // alone.
  if (effects.brightness || effects.contrast)
    mappings.push_back(MakeLuminanceColorMapping(effects.brightness.value_or(0), effects.contrast.value_or(0)));
  if (effects.threshold) mappings.push_back(MakeBiLevelColorMapping(*effects.threshold));
  if (effects.is_gray) mappings.push_back(MakeGrayscaleColorMapping());
  return mappings;
}

// Rows of a file as pixels, whatever its samples are
class PixelReader {
public:
  // Keeps a reference to the file, which must outlive the reader. An alpha sample is expected only
  // where neither a palette nor a key colour is present; with those, transparency comes from the
  // entry or from the comparison. Encode has checked the sample size before, so m_largest isn't 0.
  explicit PixelReader(const ImageFile& file)
      : m_file(file),
        m_count(static_cast<size_t>(file.m_num_comps)),
        m_has_alpha_sample(file.m_has_alpha && file.m_color_key.empty() && file.m_palette.empty()),
        m_largest((1u << file.m_bps) - 1),
        m_is_plain(file.m_color_space == ImageFile::e_rgb && file.m_bps == 8 && m_count == 3 &&
                   file.m_color_key.empty()) {}

  void Read(const uint8_t* row, std::span<Pixel> pixels) const {
    if (m_is_plain) {  // as nearly all photos are
      for (Pixel& pixel : pixels) pixel = {row[0], row[1], row[2], 255}, row += 3;
      return;
    }
    // The index counts samples, not bytes, so that GetSample can find those of fewer or more than
    // 8 bits.
    for (size_t x = 0; x < pixels.size(); ++x) pixels[x] = ReadPixel(row, x * m_count);
  }

private:
  // Scales a sample to 8 bits by its greatest value: with 4 bits, 7 becomes 7 * 255 / 15 = 119,
  // and 15 becomes 255.
  uint8_t Get(const uint8_t* row, size_t index) const {
    return static_cast<uint8_t>(Img::GetSample(row, index, m_file.m_bps) * 255 / m_largest);
  }

  // An indexed sample is a place in the palette and must not be scaled, so it leaves first.
  // Otherwise the number of colour samples without alpha decides: below three the first is a gray
  // level, three are RGB, and with four the last is black ink.
  Pixel ReadPixel(const uint8_t* row, size_t first) const {
    if (m_file.m_color_space == ImageFile::e_indexed) return ReadEntry(Img::GetSample(row, first, m_file.m_bps));
    const size_t colors = m_count - m_has_alpha_sample;
    Pixel pixel{Get(row, first), 0, 0, m_has_alpha_sample ? Get(row, first + colors) : uint8_t{255}};
    if (colors < 3) {
      SetGray(pixel, pixel.red);
    } else {
      pixel.green = Get(row, first + 1);
      pixel.blue = Get(row, first + 2);
    }
    if (colors == 4) TakeInk(Get(row, first + 3), pixel);
    // The check for an empty key is needed, as HasKeyColor would find that an empty one fits each
    // pixel.
    if (!m_file.m_color_key.empty() && HasKeyColor(row, first)) pixel.alpha = 0;
    return pixel;
  }

  // JPEG files say how much light is left of each ink.
  void TakeInk(uint8_t black, Pixel& pixel) const {
    // Both branches multiply the light that the ink and the black leave over. In a JPEG, 200 and
    // 128 give 200 * 128 / 255 = 100; elsewhere the same colour is stored as 55 and 127, and gives
    // 100 as well.
    const bool is_light = m_file.GetType() == ImageFile::e_jpeg;
    for (uint8_t* ink : {&pixel.red, &pixel.green, &pixel.blue})
      *ink = static_cast<uint8_t>((is_light ? *ink : 255 - *ink) * (is_light ? black : 255 - black) / 255);
  }

  // Entries take four bytes with alpha and three without. An index whose entry would end beyond
  // the palette gives opaque black instead of a read past its end.
  Pixel ReadEntry(size_t index) const {
    const size_t size = m_file.m_has_alpha ? 4 : 3;
    if ((index + 1) * size > m_file.m_palette.size()) return {0, 0, 0, 255};
    const uint8_t* entry = &m_file.m_palette[index * size];
    return {entry[0], entry[1], entry[2], m_file.m_has_alpha ? entry[3] : uint8_t{255}};
  }

  // Compares the samples as they are stored, before scaling, because the key is in the units of
  // the file.
  bool HasKeyColor(const uint8_t* row, size_t first) const {
    for (size_t i = 0; i < m_file.m_color_key.size(); ++i)
      if (Img::GetSample(row, first + i, m_file.m_bps) != m_file.m_color_key[i]) return false;
    return true;
  }

  const ImageFile& m_file;
  const size_t m_count;  // of samples a pixel
  const bool m_has_alpha_sample;
  const uint32_t m_largest;
  // Must be declared after m_count: members are initialised in the order of declaration, and this
  // one reads it.
  const bool m_is_plain;
};

// Decodes, recolours and compresses in one pass, with one row of pixels at a time. The limits on
// samples protect the shift and the division in PixelReader, and the pixel count is checked before
// memory is taken for a row.
std::unique_ptr<Filters::Filter> Encode(const ImageFile& file, const std::vector<ColorMapping>& mappings) {
  QOX_REQUIRE(file.m_num_comps > 0 && file.m_bps > 0 && file.m_bps <= 16, "The picture has unknown samples");
  Img::RequireFewPixels(file.m_width, file.m_height);
  const size_t width = file.m_width;
  const bool is_photo = file.GetType() == ImageFile::e_jpeg || file.GetType() == ImageFile::e_jp2;
  // Decides on the format too: JPEG is for photos that have no alpha and get none, and the rest
  // become RGBA in a PNG, which loses nothing. A JPEG with a colour changed to a transparent one
  // thus ends as PNG.
  const bool has_alpha = file.m_has_alpha || std::ranges::any_of(mappings, &ColorMapping::changes_alpha) || !is_photo;
  const size_t result_size = width * (has_alpha ? 4 : 3);
  std::vector<Pixel> pixels(width);
  // The filter calls the function when the compressor asks for a row. It refers to `pixels`,
  // `file` and `mappings`, so the compression has to finish before this method returns. The one
  // row buffer is used again for each row.
  Img::RowFilter rows(file.GetDecodedData(), file.GetRowSize(), result_size,
                      [&, reader = PixelReader(file)](const uint8_t* row, uint8_t* result) {
                        reader.Read(row, pixels);
                        for (const ColorMapping& mapping : mappings) mapping.apply(pixels);
                        if (has_alpha) {
                          std::memcpy(result, pixels.data(), result_size);
                          return;
                        }
                        for (const Pixel& pixel : pixels) {
                          result[0] = pixel.red, result[1] = pixel.green, result[2] = pixel.blue;
                          result += 3;
                        }
                      });
  Filters::FilterReader source(rows);
  auto encoded = std::make_unique<Filters::MemoryFilter>(std::max<size_t>(64, result_size), false);
  if (has_alpha) {
    Filters::FilterWriter writer(*encoded);
    Filters::PNG::PNGCompress(writer, source, file.m_height, file.m_width, result_size, Filters::PNG::e_rgba, 8,
                              nullptr, 96);
    // Hands on what the writer may still hold, which must happen before the filter is turned round
    // for reading.
    writer.Flush();
  } else {
    constexpr int kQuality = 95;
    Filters::JPEG::JPEGCompress(*encoded, source, file.m_height, file.m_width, result_size, Filters::JPEG::e_rgb,
                                kQuality, 96);
  }
  // From here on the result is read from memory, so it no longer needs the file, which the caller
  // destroys right after.
  encoded->SetAsInputFilter();
  return encoded;
}

}  // namespace

std::shared_ptr<const ImageSource> RecolorPicture(std::shared_ptr<const ImageSource> original,
                                                  const FlowPictureEffects& effects, const ColorContext& colors) {
  std::vector<ColorMapping> mappings = MakeMappings(effects, colors);
  const StringRef name = original->key;
  // Without mappings the original goes back unchanged, under its own key. Metafiles are known by
  // the end of their key.
  if (mappings.empty() || name.EndsWith(".wmf") || name.EndsWith(".emf")) return original;
  std::string key;
  // The keys stand in the order of the work, then comes the original one: a threshold of 0.5 with
  // gray gives _xbil/0.500000/_xgrayscl/ and the old key. This must run before the mappings are
  // moved into the function below. The old key at the end also keeps its file extension in place.
  for (const ColorMapping& mapping : mappings) key += mapping.key + '/';
  key += original->key;
  return std::make_shared<const ImageSource>(
      ImageSource{std::move(key),
                  [open = original->open, steps = std::move(mappings)] {
                    try {
                      const std::unique_ptr<ImageFile> file = ImageFile::Create(open());
                      if (file) return Encode(*file, steps);
                    } catch (const Common::BadAllocException&) {
                      // Lack of memory says nothing about the picture, so it is passed on and not
                      // taken for a file that can't be decoded.
                      throw;
                    } catch (const Common::Exception&) {  // shown as it is, or told by who reads it
                    }
                    // Opens the source afresh, since the first stream may have been read in part.
                    // This also serves files for which Create returned null.
                    return open();
                  },
                  original->is_as_stored});
}

}  // namespace qox::OOXML
