/*
 * Splits a page into text that can stay text and pictures of all the rest. The keys of the staying
 * text are found first, because the renderer needs them to leave that text out. The picture is
 * then cut into bands that have ink, and each band becomes one JPEG or PNG file with its place on
 * the page.
 */
#include "convert/html/pages/PageGround.h"

#include <algorithm>

#include "io/images/ImageCodecs.h"
#include "tools/flatten/InkBands.h"
#include "tools/flatten/StayingText.h"

namespace qox::HTML {
namespace {

std::string MakeFile(const PDF::PagePicture& picture, const PixelBox& box, const HtmlOptions& options) {
  const std::vector<uint8_t> pixels = PDF::CopyPixels(picture, box);
  // Both ends of a box belong to it: x1 = 10 and x2 = 19 are 10 pixels.
  const auto width = static_cast<uint32_t>(box.x2 - box.x1 + 1), height = static_cast<uint32_t>(box.y2 - box.y1 + 1);
  Filters::ExtBufInputFilter source(pixels.data(), pixels.size());
  Filters::FilterReader rows(source);
  Filters::MemoryFilter file(pixels.size() / 8 + 64, false);
  if (options.prefers_jpeg) {
    Filters::JPEG::JPEGCompress(file, rows, height, width, size_t{3} * width, Filters::JPEG::e_rgb,
                                options.jpeg_quality);
  } else {
    Filters::FilterWriter out(file);
    Filters::PNG::PNGCompress(out, rows, height, width, size_t{3} * width, Filters::PNG::e_rgb);
    // What the writer still holds must reach the file before its buffer is read.
    out.Flush();
  }
  return {reinterpret_cast<const char*>(file.GetBuffer()), file.Count()};
}

}  // namespace

PageGround DrawGround(const PDF::Page& page, PDF::OCG::Context* layers, PDF::RenderPage& renderer,
                      const HtmlOptions& options) {
  constexpr double kMostPixels = 4e7;
  PDF::FlattenSettings settings;
  settings.has_hard_glyphs = true;  // glyphs that are content have no font file
  settings.clips_text = false;
  PageGround ground;
  ground.texts = PDF::FindStayingText(page, settings, layers, renderer);
  const PDF::PagePicture picture(
      page, layers, renderer, {.left_out = ground.texts, .resolution = options.resolution, .most_pixels = kMostPixels});
  // From pixels back to the page, then to its upper left corner.
  const Matrix2D to_page = page.GetDefaultMatrix(true) * picture.GetMatrix().Inverse();
  // A picture 1000 pixels wide has a limit of at least 16000, however few the options allow.
  const uint64_t least = uint64_t{16} * static_cast<uint64_t>(picture.GetWidth());  // a few rows
  for (const PixelBox& box : PDF::FindInkBands(picture, std::max(options.most_pixels, least)))
    ground.pictures.push_back({MakeFile(picture, box, options), box.ToRect().Transform(to_page)});
  return ground;
}

}  // namespace qox::HTML
