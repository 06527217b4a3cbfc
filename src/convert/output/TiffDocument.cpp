/*
 * Draws the chosen pages of a document one after another and puts them as images into a single
 * TIFF. The options come from a dictionary through ReadTiffOptions or straight from the caller.
 * WriteTiff picks a stream that can be read back, and Writer sets up one rasterizer for the whole
 * run, then goes page by page: it fits the size, draws, reduces the colours and writes the rows.
 * Document and options are held by reference meanwhile, so they must outlive the run. Where the
 * output can't be read back, the finished bytes are copied to it at the end.
 */
#include "convert/output/TiffDocument.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/sys/Settings.h"
#include "base/values/FindOption.h"
#include "convert/flow/InputFile.h"
#include "convert/output/ChosenPages.h"
#include "graphics/image/Reduction.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/FilterRW.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {
namespace {

// CLIP_X1 alone decides whether there is a clip: without it the other three keys are ignored, and
// with it they must all be there, or this throws.
std::optional<Rect> ReadClip(OptionsBase& given) {
  const std::optional<double> x1 = FindOption<double>(given, "CLIP_X1");
  if (!x1) return {};
  const auto read = [&](const char* key, const char* name) {
    const std::optional<double> value = FindOption<double>(given, key);
    QOX_REQUIRE_AS("false", value, "No value was specified for %s 'clip' option\n", name);
    return *value;
  };
  Rect clip;
  clip.x1 = *x1;
  clip.y1 = read("CLIP_Y1", "y1");
  clip.x2 = read("CLIP_X2", "x2");
  clip.y2 = read("CLIP_Y2", "y2");
  // The corners may come in any order: x from 60 to 10 becomes 10 to 60.
  clip.Normalize();
  return clip;
}

class Writer {
public:
  // What holds for all pages is set once, here. The size depends on the page and is left to
  // FitSize.
  Writer(const PDFDoc& doc, Filters::FilterWriter& out, const TiffOptions& options)
      : m_doc(doc), m_options(options), m_tiff(out) {
    PDFRasterizer::Options& drawing = m_draw.GetRasterizer().GetOptions();
    drawing.draw_annotations = options.draws_annots;
    drawing.print_mode = options.is_for_print;
    drawing.overprint = options.overprint;
    if (options.gamma > 0) drawing.gamma = options.gamma;
    drawing.render.images.is_smooth = options.smooths_images;
    m_draw.SetRotate(options.rotation);
    // A clip is in the page's space and may reach outside the chosen box, so the media box takes
    // its place. FitSize has to measure the same box, or the size would not match what is drawn.
    m_draw.SetPageBox(options.clip ? PageBox::media : options.box);
    if (options.clip) m_draw.SetClipRect(*options.clip);
    m_draw.SetPageTransparent(options.is_transparent);
  }

  void Write() {
    // As a set, the pages come in rising order and once, however the list names them. An empty one
    // fails before anything is drawn.
    const std::set<uint32_t> numbers = FindChosenPages(m_options.pages, m_doc.GetPageCount());
    QOX_REQUIRE(!numbers.empty(), "The document has none of the pages that were asked for");
    for (const uint32_t number : numbers) {
      const Page page = m_doc.FindPage(number);
      if (page.IsValid()) WritePage(page, static_cast<int>(number), static_cast<int>(numbers.size()));
    }
    m_tiff.Close();
  }

private:
  // A side that isn't given follows from the form of what is drawn.
  void FitSize(const Page& page) {
    int width = m_options.width, height = m_options.height;
    Rect box = page.GetBox(m_options.clip ? PageBox::media : m_options.box), seen = box;
    if (m_options.clip) seen.IntersectRect(box, *m_options.clip);
    double x = std::abs(seen.x2 - seen.x1), y = std::abs(seen.y2 - seen.y1);
    // Quarter turns of the page and of the options add up, and an odd sum lays the page on its
    // side. A turn of 90 on a page that is itself turned by 90 makes a half turn, so the sides
    // stay.
    if ((static_cast<int>(page.GetRotation()) + static_cast<int>(m_options.rotation)) % 2) std::swap(x, y);
    if (!width && !height) return FitResolution(x, y);
    // Keeps the proportions, rounded up and at least 1: a page of 144 by 72 points with a width of
    // 100 gets ceil(100 * 72 / 144) = 50 rows. If the known side has no extent on the page, its
    // length is used for both instead of dividing by zero.
    const auto scale = [](int side, double to, double from) {
      return from > 0 ? std::max(1, ToInt32Saturated(std::ceil(side * to / from))) : side;
    };
    if (!width) width = scale(height, x, y);
    if (!height) height = scale(width, y, x);
    m_draw.SetImageSize(width, height);
  }

  // Pages that are smaller than a pixel get one.
  void FitResolution(double width, double height) {
    // An inch has 72 points. Resolutions under 1 count as 1, which keeps the scale above zero.
    const double resolution = std::max(1., m_options.resolution), scale = resolution / 72;
    m_draw.SetDPI(resolution);
    // Sides under a point count as one point here, so from 72 DPI on this returns. At 36 DPI, a
    // page of 100 by 1 points has 1 * 0.5 < 1 and goes on to a size of 50 by 1 pixels.
    if (std::max(1., std::min(width, height)) * scale >= 1) return;
    const auto to_pixels = [scale](double points) { return std::max(1, ToInt32Saturated(points * scale)); };
    m_draw.SetImageSize(to_pixels(width), to_pixels(height), false);
  }

  void WritePage(const Page& page, int number, int count) {
    namespace TIF = Filters::TIF;
    FitSize(page);
    // Both tables are indexed by TiffOptions::Colors and must keep its order. Black and white is
    // drawn as gray and a palette as RGBA, and both are reduced further down.
    static constexpr PixelFormat kPixels[] = {PixelFormat::e_rgb, PixelFormat::e_cmyk, PixelFormat::e_gray,
                                              PixelFormat::e_gray, PixelFormat::e_rgba};
    static constexpr TIF::ColorKind kKinds[] = {TIF::e_rgb, TIF::e_cmyk, TIF::e_gray, TIF::e_gray, TIF::e_palette};
    const PDFDraw::Bitmap bitmap = m_draw.GetBitmap(page, kPixels[m_options.colors], false, !m_options.is_transparent);
    const Img::PixelRows pixels{bitmap.data, bitmap.width, bitmap.height, bitmap.stride};
    const bool is_mono = m_options.colors == TiffOptions::black_and_white;

    const uint8_t* rows = bitmap.data;
    ptrdiff_t stride = bitmap.stride;
    // These own the reduced pixels that `rows` may point to, so they have to live until WriteRows
    // is done.
    std::vector<uint8_t> bits;
    Img::PaletteImage few;
    if (is_mono) {
      bits = Img::ToMonochrome(pixels, m_options.is_dithered);
      rows = bits.data();
      // Eight pixels share a byte and a row ends on a full one: 300 pixels take 307 / 8 = 38
      // bytes.
      stride = (bitmap.width + 7) / 8;
    } else if (m_options.colors == TiffOptions::palette) {
      few = Img::QuantizeByPopulation(pixels, m_options.is_dithered);
      // Indices of 8 bits reach 256 entries of three values. When there are fewer colours, the
      // rest is filled with zeros.
      few.palette.resize(3 * 256);
      rows = few.indices.data();
      stride = bitmap.width;
    }
    m_tiff.SetPageFields(number, count, bitmap.width, bitmap.height, kKinds[m_options.colors], is_mono ? 1 : 8,
                         few.palette.data(), bitmap.dpi);
    m_tiff.WriteRows(rows, bitmap.height, stride);
    m_tiff.EndPage();
  }

  const PDFDoc& m_doc;
  const TiffOptions& m_options;
  Filters::TIF::TIFFWriter m_tiff;
  PDFDraw m_draw;
};

}  // namespace

// Words that are not known leave the default: any other text for BOX keeps the crop box.
TiffOptions ReadTiffOptions(SDF::Obj* dictionary) {
  TiffOptions options;
  if (!dictionary) return options;
  SDF::SDFOptionsBase given(dictionary);
  const auto is_on = [&](const char* name) { return FindOption<bool>(given, name).value_or(false); };
  const auto get_text = [&](const char* name) { return FindOption<std::string>(given, name).value_or(""); };
  const auto get_length = [&](const char* name) {
    // Negative lengths become 0, which stands for a side that isn't given.
    return std::max(0, ToInt32Saturated(FindOption<double>(given, name).value_or(0)));
  };
  const std::string box = get_text("BOX"), rotation = get_text("ROTATE"), pages = get_text("PAGES"),
                    overprint = get_text("OVERPRINT_MODE");
  if (box == "media") options.box = PageBox::media;
  if (box == "trim") options.box = PageBox::trim;
  if (box == "bleed") options.box = PageBox::bleed;
  if (box == "art") options.box = PageBox::art;
  if (rotation == "90") options.rotation = PageRotate::quarter;
  if (rotation == "180") options.rotation = PageRotate::half;
  if (rotation == "270") options.rotation = PageRotate::three_quarters;
  if (!pages.empty()) options.pages = pages;
  if (overprint == "OFF") options.overprint = PDFRasterizer::e_op_off;
  if (overprint == "ON") options.overprint = PDFRasterizer::e_op_on;

  // The first one that is on wins, so GRAY together with CMYK gives gray.
  options.colors = is_on("MONO")         ? TiffOptions::black_and_white
                   : is_on("GRAY")       ? TiffOptions::gray
                   : is_on("PALETTIZED") ? TiffOptions::palette
                   : is_on("CMYK")       ? TiffOptions::cmyk
                                         : TiffOptions::rgb;
  options.is_dithered = is_on("DITHER");
  // These start as true, while is_on would take a missing key for false. So they are read over
  // their defaults.
  ReadOption(given, "ANNOTS", options.draws_annots);
  ReadOption(given, "SMOOTH", options.smooths_images);
  options.is_for_print = is_on("PRINTMODE");
  options.is_transparent = is_on("TRANSPARENT_PAGE");
  ReadOption(given, "DPI", options.resolution);
  const double gamma = FindOption<double>(given, "GAMMA").value_or(0);
  // Outside of this range gamma stays 0, and Writer then leaves the rasterizer's own value alone.
  if (gamma > 0 && gamma < 4) options.gamma = gamma;
  options.width = get_length("HRES");
  options.height = get_length("VRES");
  options.clip = ReadClip(given);
  return options;
}

// Pages are linked by reading back what was written. What can't be read gets a copy.
void WriteTiff(const PDFDoc& doc, Filters::Filter& out, const TiffOptions& options) {
  QOX_REQUIRE_AS("!out_filter.IsInputFilter()", !out.IsInputFilter(), "Output filter is not writable.");
  // Linking goes back to earlier bytes, which takes both reading and seeking.
  const bool is_direct = out.CanSetReadMode() && out.CanSeek();
  const std::unique_ptr<Filters::Filter> staging =
      is_direct ? nullptr : SDF::MakeStaging(Lumosa::GetSwitches().m_disk_caching);
  Filters::FilterWriter writer(is_direct ? out : *staging);
  Writer(doc, writer, options).Write();
  // What the writer still holds must be out before the staging filter is read.
  writer.FlushAll();
  if (is_direct) return;
  staging->SetReadMode(true);
  // Writing leaves the position wherever it ended. Without going back, the copy would miss what
  // lies before it.
  staging->Seek(0, Filters::Filter::e_begin);
  Filters::FilterReader made(*staging);
  Filters::FilterWriter target(out);
  target.WriteFilter(made);
  target.FlushAll();
}

void WriteTiff(const PDFDoc& doc, const UString& path, const TiffOptions& options) {
  SDF::WholeFile file(path);
  WriteTiff(doc, file.GetFilter(), options);
  // An exception from above skips this step, so a file that was written in part is never finished.
  file.Finish();
}

// The name is checked before anything is opened, so a file with another ending fails whatever it
// contains. No password is passed on here: when the security handler can't start without one, the
// message sends the caller to the overload that takes an open document.
PDFDoc OpenForTiff(const UString& path) {
  QOX_REQUIRE_AS("exists(complete_path)", std::filesystem::exists(path.ConvertToUtf8()), "Input file does not exist.");
  const std::string ending = FindExtension(path, nullptr);
  QOX_REQUIRE_AS("filetype.length()", !ending.empty(),
                 "Input file is of unknown type because file extension is not specified.");
  QOX_REQUIRE(ending == ".pdf", "Input file does not have a .pdf file extension.");
  PDFDoc doc = PDFDoc::CreateFromMappedFile(path);
  QOX_REQUIRE_AS("doc->InitSecurityHandler()", doc.InitSecurityHandler(),
                 "Unable to convert PDF file to TIFF because it is secured with a password. You will need to open the "
                 "file with its password and then call this convert method again using the PDFDoc object\n");
  return doc;
}

}  // namespace qox::PDF
