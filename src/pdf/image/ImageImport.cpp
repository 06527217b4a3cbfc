/*
 * Turns pictures from files into image streams of a document. JPEG and JPEG 2000 data are embedded
 * as they are unless the picture is split; other pictures are decoded, cut to a Part and
 * compressed by CreateImage(), with their transparency in a soft mask. ImportTIFFPages() sends
 * each page through ImportImageParts(), which makes tiles of huge pictures meant for JPEG and
 * otherwise calls ImportImage(). Each pass over the samples asks the picture for its decoded data
 * again. The orientation is not applied to samples but noted in the image, where
 * GetUprightMatrix() finds it.
 */
#include "pdf/image/ImageImport.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "graphics/image/RowFilter.h"
#include "graphics/image/TIFFImage.h"
#include "pdf/colour/NChannel.h"
#include "pdf/image/ImageCreation.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF {
namespace {

using Img::GetSample;
using Img::PutSample;
using Img::RowFilter;

constexpr char kOrientation[] = "__kavello_exif_orientation";  // 1 to 8, as photos tell it

using Filters::Filter;
using Filters::FilterReader;

// In pixels, for both sides of a tile; pictures with a shorter longest side are never split.
constexpr uint32_t kLargestTile = 32768;

// Alpha is taken off only where it is a channel of its own: RGBA gives 4 - 1 = 3. With a colour
// key or a palette the transparency is not among the components, so all of them count.
size_t ColorCount(const Img::ImageFile& picture) {
  return static_cast<size_t>(picture.m_num_comps) -
         (picture.m_has_alpha && picture.m_color_key.empty() && picture.m_color_space != Img::ImageFile::e_indexed);
}

// ---- colour spaces

ColorSpace CreateIndexed(SDF::Document& doc, const Img::ImageFile& picture) {
  // Entries have 4 bytes with alpha, of which only the first 3 go into the colour space;
  // ReadPaletteMask() uses the fourth.
  const size_t entry = picture.m_has_alpha ? 4 : 3, count = picture.m_palette.size() / entry;
  std::string colors;
  for (size_t i = 0; i < count; ++i) colors.append(reinterpret_cast<const char*>(&picture.m_palette[i * entry]), 3);
  SDF::Obj& space = *doc.CreateIndirectArray();
  space.PushBackName("Indexed");
  space.PushBackName("DeviceRGB");
  // PDF wants the highest index here, not the count: 255 for 256 entries.
  space.PushBackNumber(static_cast<double>(count) - 1);
  space.PushBackString(colors);
  return ColorSpace(&space);
}

// The inks must be in the order of the channels, because the samples are stored in that order.
// Alpha is no ink and is left out by ColorCount().
ColorSpace CreateInks(SDF::Document& doc, const Img::ImageFile& picture) {
  std::vector<Color::NamedInk> inks;
  for (size_t i = 0; i < ColorCount(picture); ++i)
    inks.push_back({picture.GetChannelName(i), picture.GetChannelLab(i)});
  return Color::CreateNChannelColorSpace(doc, inks);
}

ColorSpace CreateProfiled(SDF::Document& doc, const Img::ImageFile& picture) {
  const auto profile = picture.GetICCProfile();
  FilterReader data(*profile);
  SDF::Obj* const stream = doc.CreateIndirectStream(data, std::make_unique<Filters::FlateEncode>(nullptr));
  // N has to be the number of components of the profile, so alpha doesn't count here either.
  stream->PutNumber("N", static_cast<double>(ColorCount(picture)));
  SDF::Obj& space = *doc.CreateIndirectArray();
  space.PushBackName("ICCBased");
  space.PushBack(stream);
  return ColorSpace(&space);
}

// ---- samples

// The rectangle and the samples of each pixel that are wanted
struct Part {
  uint32_t x = 0, y = 0, width, height;
  // Select samples within a pixel: of RGBA, 0 and 3 are the colours, 3 and 1 the alpha.
  // CreateFromSamples() sets these and the bits itself, so its callers only fill in the rectangle.
  size_t first, count;
  int bits;  // fewer than there are: the upper ones
};

// Gives the wanted rectangle and samples as rows that begin with a new byte. For the colours of
// RGBA with 16 bits and 100 pixels a row, 800 bytes come in, and 300 go out if 8 bits are wanted.
// Nothing here cuts off the rows below the part, so users of the result have to mind the height.
std::unique_ptr<Filter> Read(const Img::ImageFile& picture, const Part& part) {
  const auto components = static_cast<size_t>(picture.m_num_comps);
  const int bits = picture.m_bps;
  const size_t row_size = (picture.m_width * components * static_cast<size_t>(bits) + 7) / 8;
  const size_t result_size = (part.width * part.count * static_cast<size_t>(part.bits) + 7) / 8;
  auto data = picture.GetDecodedData();
  // A part lies within the picture, so equal sides mean that it starts at 0, 0, and an equal count
  // that it starts with the first sample. That is why x, y and first need no test.
  if (part.width == picture.m_width && part.height == picture.m_height && part.count == components && part.bits == bits)
    return data;
  std::vector<uint8_t> skipped(row_size);
  FilterReader reader(*data);
  for (uint32_t y = 0; y < part.y; ++y) reader.Read(skipped.data(), row_size);
  // The reader may have taken more than the skipped rows. It has to return the rest before the row
  // filter reads, or the part would start too late.
  reader.ReturnWindow();
  auto rows =
      std::make_unique<RowFilter>(std::move(data), row_size, result_size, [=](const uint8_t* row, uint8_t* result) {
        // Counts samples across the whole result row, as they are packed without gaps between
        // pixels. Fewer bits keep the upper ones: 0xABCD from 16 to 8 bits is 0xABCD >> 8 = 0xAB.
        size_t out = 0;
        for (size_t x = part.x; x < part.x + part.width; ++x)
          for (size_t k = 0; k < part.count; ++k, ++out)
            PutSample(result, out, part.bits,
                      GetSample(row, x * components + part.first + k, bits) >> (bits - part.bits));
      });
  return rows;
}

// ---- masks

bool IsOpaque(const Img::ImageFile& picture, const Part& alpha) {
  const auto rows = Read(picture, alpha);
  std::vector<uint8_t> row((size_t{alpha.width} * static_cast<size_t>(alpha.bits) + 7) / 8);
  // For 8 bits this is 255, for 1 bit it is 1. One smaller sample settles the answer.
  const uint32_t largest = (1u << alpha.bits) - 1;
  FilterReader reader(*rows);
  // A short read ends the loop. The test for an empty row is needed because reading 0 of 0 bytes
  // would succeed forever.
  while (reader.Read(row.data(), row.size()) == row.size() && !row.empty())
    for (size_t x = 0; x < alpha.width; ++x)
      if (GetSample(row.data(), x, alpha.bits) != largest) return false;
  return true;
}

// A bit a pixel: 0 where the colour is that of the key
std::unique_ptr<Filter> ReadKeyMask(const Img::ImageFile& picture, const Part& part) {
  // The key is compared with samples of full depth, so the part must have the bits of the picture.
  // With 16 bits cut to 8, a key of 0x1234 would be compared with 0x12 and never match.
  const size_t row_size = (part.width * part.count * static_cast<size_t>(part.bits) + 7) / 8;
  return std::make_unique<RowFilter>(Read(picture, part), row_size, (size_t{part.width} + 7) / 8,
                                     [part, key = picture.m_color_key](const uint8_t* row, uint8_t* result) {
                                       for (size_t x = 0; x < part.width; ++x) {
                                         bool is_key = true;
                                         for (size_t k = 0; k < key.size(); ++k)
                                           is_key &= GetSample(row, x * part.count + k, part.bits) == key[k];
                                         // Pixels with the colour of the key are not written at
                                         // all, so the result row has to start out as zeros.
                                         if (!is_key) PutSample(result, x, 1, 1);
                                       }
                                     });
}

// The opacities of the palette's entries
std::unique_ptr<Filter> ReadPaletteMask(const Img::ImageFile& picture, const Part& part) {
  // The result has a byte a pixel whatever the depth of the indices. Index 5 has its entry at 4 *
  // 5 = 20 and its opacity at palette[23]; an index behind the end of the palette writes nothing.
  const size_t row_size = (size_t{part.width} * static_cast<size_t>(part.bits) + 7) / 8;
  return std::make_unique<RowFilter>(Read(picture, part), row_size, part.width,
                                     [part, palette = picture.m_palette](const uint8_t* row, uint8_t* result) {
                                       for (size_t x = 0; x < part.width; ++x) {
                                         const size_t entry = 4 * size_t{GetSample(row, x, part.bits)};
                                         if (entry < palette.size()) result[x] = palette[entry + 3];
                                       }
                                     });
}

// Works on its own copy of the part, which arrives with the colours selected and perhaps with
// reduced bits. The first two cases need these samples at full depth, the last one selects the
// alpha channel instead.
void AddMask(SDF::Document& doc, SDF::Obj& image, const Img::ImageFile& picture, Part part, const SDF::Obj& hints) {
  std::unique_ptr<Filter> mask;
  int bits = 8;
  part.bits = picture.m_bps;
  if (!picture.m_color_key.empty()) {
    mask = ReadKeyMask(picture, part);
    bits = 1;
  } else if (picture.m_color_space == Img::ImageFile::e_indexed) {
    mask = ReadPaletteMask(picture, part);
  } else {
    // Alpha follows the colours, so its position is their count: 4 for CMYK. This has to be read
    // before the count is overwritten.
    part.first = part.count;
    part.count = 1;
    // Deeper alpha is cut to its upper 8 bits before the test, so 0xFF00 of 16 bits counts as
    // opaque. If all of it is opaque, the image gets no mask.
    part.bits = bits = std::min(picture.m_bps, 8);
    if (IsOpaque(picture, part)) return;
    mask = Read(picture, part);
  }
  FilterReader reader(*mask);
  image.Put("SMask",
            CreateSoftMask(doc, reader, static_cast<int>(part.width), static_cast<int>(part.height), bits, &hints));
}

// ---- images

SDF::Obj& CreateFromSamples(SDF::Document& doc, const Img::ImageFile& picture, const ColorSpace& space, Part part,
                            const SDF::Obj& hints) {
  // Whatever the caller put into these three fields is replaced. Inks get at most 8 bits; other
  // colour spaces keep the depth of the picture.
  part.first = 0;
  part.count = ColorCount(picture);
  part.bits = space.GetType() == ColorSpace::e_device_n ? std::min(picture.m_bps, 8) : picture.m_bps;
  const auto samples = Read(picture, part);
  FilterReader reader(*samples);
  SDF::Obj& image = *CreateImage(
      doc, reader, {static_cast<int>(part.width), static_cast<int>(part.height), part.bits, space}, &hints);
  if (picture.m_has_alpha) AddMask(doc, image, picture, part, hints);
  return image;
}

// Raises an exception where CreateColorSpaceForRaster() has no answer, so the callers need no
// test.
ColorSpace RequireColorSpace(SDF::Document& doc, const Img::ImageFile& picture) {
  ColorSpace space = CreateColorSpaceForRaster(doc, picture);
  QOX_REQUIRE(space, "NULL ColorSpace");
  return space;
}

SDF::Obj& Embed(SDF::Document& doc, const Img::ImageFile& picture) {
  const bool is_jpeg = picture.GetType() == Img::ImageFile::e_jpeg;
  // JPEG 2000 files may have colours that only they describe: then the image names none.
  const bool has_own_colors = !is_jpeg && picture.m_color_space == Img::ImageFile::e_unknown_cs;
  // DeviceRGB only fills the format that CreateEncodedImage() takes; the entry is erased again
  // below. RequireColorSpace() would raise for such a file.
  const ColorSpace space = has_own_colors ? ColorSpace::CreateDeviceRGB() : RequireColorSpace(doc, picture);
  const auto file = picture.GetEncodedData();
  FilterReader reader(*file);
  SDF::Obj& image = *CreateEncodedImage(
      doc, reader, {static_cast<int>(picture.m_width), static_cast<int>(picture.m_height), picture.m_bps, space},
      is_jpeg ? ImageEncoding::jpeg : ImageEncoding::jpx);
  if (has_own_colors) image.Erase("ColorSpace");
  if (is_jpeg && picture.m_color_space == Img::ImageFile::e_cmyk) {
    SDF::Obj& decode = *image.PutArray("Decode");
    // Gives 1 0 for each of the four inks, which reverses them: a sample of 255 then means no ink.
    for (int i = 0; i < 8; ++i) decode.PushBackNumber(1 - i % 2);
  }
  // With -1 the entry is left out, and the default of the JPEG decoder applies.
  if (picture.GetColorTransform() != -1)
    SDF::GetOrCreateDict(image, "DecodeParms").PutNumber("ColorTransform", picture.GetColorTransform());
  return image;
}

void PutPrivateEntries(SDF::Obj& image, const Img::ImageFile& picture) {
  image.PutNumber("HRes", picture.m_dpi_x);
  image.PutNumber("VRes", picture.m_dpi_y);
  // An image without the entry is upright, which is also how GetUprightMatrix() reads it.
  if (picture.m_orientation != 1) image.PutNumber(kOrientation, picture.m_orientation);
}

SDF::ObjHolder MakeHint(const char* encoder) {
  SDF::ObjHolder hints(new SDF::Array);
  hints->PushBackName(encoder);
  return hints;
}

// Column by column
std::vector<SDF::Obj*> ImportTiles(SDF::Document& doc, const Img::ImageFile& picture, const SDF::Obj& hints) {
  // Created once and shared by the tiles, as each call may add new objects to the document.
  const ColorSpace space = RequireColorSpace(doc, picture);
  std::vector<SDF::Obj*> tiles;
  for (uint32_t x = 0; x < picture.m_width; x += kLargestTile) {
    for (uint32_t y = 0; y < picture.m_height; y += kLargestTile) {
      // The last tile of a row or column gets what is left. A picture of 40000 x 70000 has 2
      // columns of 3 tiles, and the last tile measures 7232 x 4464.
      const Part part{
          x, y, std::min(kLargestTile, picture.m_width - x), std::min(kLargestTile, picture.m_height - y), 0, 0, 0};
      SDF::Obj& tile = CreateFromSamples(doc, picture, space, part, hints);
      PutPrivateEntries(tile, picture);
      // Each tile notes the size of the whole picture and its own place in it, counted in pixels
      // from the first sample of the first row, so that the tiles can be put together again.
      SDF::Obj& size = *tile.PutArray(SDF::kWholeSize);
      size.PushBackNumber(picture.m_width);
      size.PushBackNumber(picture.m_height);
      SDF::Obj& position = *tile.PutArray(SDF::kTilePosition);
      position.PushBackNumber(x);
      position.PushBackNumber(y);
      tiles.push_back(&tile);
    }
  }
  return tiles;
}

}  // namespace

// An unknown colour space gives an empty result, which the caller has to test for. The palette,
// ink and profile cases add objects to the document with each call.
ColorSpace CreateColorSpaceForRaster(SDF::Document& doc, const Img::ImageFile& picture) {
  switch (picture.m_color_space) {
    case Img::ImageFile::e_gray:
      return ColorSpace::CreateDeviceGray();
    case Img::ImageFile::e_rgb:
      return ColorSpace::CreateDeviceRGB();
    case Img::ImageFile::e_cmyk:
      return ColorSpace::CreateDeviceCMYK();
    case Img::ImageFile::e_indexed:
      return CreateIndexed(doc, picture);
    case Img::ImageFile::e_devicen:
      return CreateInks(doc, picture);
    case Img::ImageFile::e_iccbased:
      return CreateProfiled(doc, picture);
    case Img::ImageFile::e_unknown_cs:
      break;
  }
  return {};
}

SDF::Obj* ImportImage(SDF::Document& doc, std::unique_ptr<Filter> file, const SDF::Obj* hints,
                      std::unique_ptr<Filter> profile) {
  QOX_REQUIRE_AS("flt->Size()", file->Size() != 0, "Corrupt Image: Input file is 0 bytes.");
  // The page comes from the hints, with -1 when they name none. Numbers too large for an int are
  // held at its limits.
  const SDF::Obj* const page = SDF::FindNumber(hints, "PageNumber");
  const auto picture = Img::ImageFile::Create(std::move(file), std::move(profile),
                                              {.page = page ? ToInt32Saturated(page->GetNumber()) : -1});
  QOX_REQUIRE_AS("Lumosa::IsGDIAllowed()", picture,
                 "The image format is not directly supported on this platform. Note that GDI image support has been "
                 "disabled via runtime switch");
  return ImportImage(doc, *picture, hints);
}

// Encoded files go in without a look at the hints. For others, hints choose the compression, and
// the private entries are added in both cases.
SDF::Obj* ImportImage(SDF::Document& doc, const Img::ImageFile& picture, const SDF::Obj* hints) {
  SDF::Obj* image;
  if (picture.GetType() == Img::ImageFile::e_jpeg || picture.GetType() == Img::ImageFile::e_jp2) {
    image = &Embed(doc, picture);
  } else {
    const auto* const tiff = dynamic_cast<const Img::TIFFImage*>(&picture);
    const bool is_fax = tiff && tiff->GetCompression().find("CCITT") != std::string::npos;
    const SDF::ObjHolder own = MakeHint(is_fax ? "CCITT" : "Flate");
    // Anything but a name or an array can't choose an encoder, for example a dictionary that only
    // has a PageNumber. The fallback is set explicitly because CreateImage() without hints might
    // pick JPEG, which loses detail. `own` must live until the image is created.
    if (!hints || hints->IsFree() || !(hints->IsArray() || hints->IsName())) hints = own.get();
    image = &CreateFromSamples(doc, picture, RequireColorSpace(doc, picture),
                               {0, 0, picture.m_width, picture.m_height, 0, 0, 0}, *hints);
  }
  PutPrivateEntries(*image, picture);
  return image;
}

std::vector<SDF::Obj*> ImportImageParts(SDF::Document& doc, const Img::ImageFile& picture, const SDF::Obj* hints) {
  const auto* const tiff = dynamic_cast<const Img::TIFFImage*>(&picture);
  const SDF::ObjHolder jpeg = MakeHint("JPEG");
  // Only a null pointer is replaced; other hints of the caller stay, even for a TIFF file with
  // JPEG data.
  if (!hints && tiff && tiff->GetCompression() == "JPEG") hints = jpeg.get();
  // A side of exactly 32768 counts already: the result is then a single tile, but with the tile
  // entries. Pictures with other hints stay whole at any size.
  const bool is_split =
      std::max(picture.m_width, picture.m_height) >= kLargestTile && hints && hints->GetAt(0)->IsName("JPEG");
  if (is_split) return ImportTiles(doc, picture, *hints);
  return {ImportImage(doc, picture, hints)};
}

// One inner vector for each page, in the order of the file, with several images where a page was
// split. A file of another format gives an empty result and no exception, but one of 8 bytes or
// fewer raises.
std::vector<std::vector<SDF::Obj*>> ImportTIFFPages(SDF::Document& doc, std::unique_ptr<Filter> file) {
  const size_t size = file->Size();
  QOX_REQUIRE_AS("flt->Size() > 8", size > 8, "filter does not contain enough image data");
  if (Img::ImageFile::DetectFormat(file->Begin(), size) != Img::ImageFile::e_tiff) return {};
  const Img::FileBytes bytes(*file);
  SDF::ObjHolder hints = MakeHint("Flate");
  std::vector<std::vector<SDF::Obj*>> pages;
  for (int page = 0, count = Img::TIFFImage::CountPages(bytes); page < count; ++page) {
    const Img::TIFFImage picture(bytes, page);
    if (picture.GetCompression() == "JPEG") hints = MakeHint("JPEG");  // for the pages behind it, too
    pages.push_back(ImportImageParts(doc, picture, hints.get()));
  }
  return pages;
}

// The matrices turn the unit square, in which PDF draws an image, onto itself. For code 6, (x, y)
// goes to (y, 1 - x): the upper left corner (0, 1) lands at (1, 1), a quarter turn clockwise.
// Entry 0 only fills the place before code 1.
Matrix2D GetUprightMatrix(const SDF::Obj& image, bool& swaps_sides) {
  constexpr std::array<std::array<int8_t, 6>, 9> matrices = {{{1, 0, 0, 1, 0, 0},
                                                              {1, 0, 0, 1, 0, 0},
                                                              {-1, 0, 0, 1, 1, 0},
                                                              {-1, 0, 0, -1, 1, 1},
                                                              {1, 0, 0, -1, 0, 1},
                                                              {0, -1, -1, 0, 1, 1},
                                                              {0, -1, 1, 0, 0, 1},
                                                              {0, 1, 1, 0, 0, 0},
                                                              {0, 1, -1, 0, 1, 0}}};
  const SDF::Obj* value = SDF::FindNumber(&image, kOrientation);
  const double number = value ? value->GetNumber() : 1;
  // Fractions are cut off, so 6.7 is 6. Anything outside 1 to 8 counts as upright, which also
  // keeps the index within the table.
  const auto code = number >= 1 && number < 9 ? static_cast<size_t>(number) : 1;
  // Codes 5 to 8 exchange the axes: an image of 4000 x 3000 is then shown 3000 wide and 4000 high,
  // and the caller has to scale accordingly.
  swaps_sides = code > 4;
  const auto& m = matrices[code];
  return Matrix2D(m[0], m[1], m[2], m[3], m[4], m[5]);
}

}  // namespace qox::PDF
