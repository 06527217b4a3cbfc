/*
 * Draws pages small and stores the pictures as image objects under /Thumb. Both entry points go
 * through ForEachPage() and one PageDrawer, so that the options set at the start hold for all
 * pages. GenerateThumbnails() gives every page with an area a palette image.
 * ApplyViewerOptimizations() first drops the encryption and the old thumbnails, then gives JPEG
 * images to the first pages and to those whose trial drawing uses up the time budget.
 */
#include "render/draw/Thumbnails.h"

#include <algorithm>
#include <chrono>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "graphics/image/Reduction.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/image/ImageCreation.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "sdf/linear/PrimeData.h"
#include "sdf/objects/Lookup.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/StdSecurityHandler.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr uint32_t kTrialSize = 1024;  // at which the time to draw a page is measured

class PageDrawer {
public:
  explicit PageDrawer(uint32_t overprint) { m_draw.GetRasterizer().GetOptions().overprint = overprint; }
  void LeaveOutAnnotations() { m_draw.GetRasterizer().GetOptions().draw_annotations = false; }

  // Both sides must be above zero, which ForEachPage() ensures. A page of 400 x 800 at size 200 is
  // scaled by 0.25 to 100 x 200.
  PDFDraw::Bitmap Draw(const Page& page, uint32_t size, PixelFormat format) {
    const double width = page.GetPageWidth(), height = page.GetPageHeight();
    const double scale = size / std::max(width, height);
    // A very narrow page keeps at least one pixel: 2 x 1000 at size 100 would otherwise be 0 wide.
    const auto pixels = [scale](double side) { return std::max(ToInt32Saturated(side * scale), 1); };
    m_draw.SetImageSize(pixels(width), pixels(height), false);
    return m_draw.GetBitmap(page, format, false, true);
  }

private:
  PDFDraw m_draw;
};

// Pages without an area are passed over, but still count in the page number.
template <class Make>
void ForEachPage(const PDFDoc& doc, Make make) {
  for (PageIterator at = doc.GetPageIterator(1); !at.AtEnd(); ++at) {
    const Page page = at.Current();
    if (page.GetPageWidth() > 0 && page.GetPageHeight() > 0) make(page, at.GetPageNumber());
  }
}

Obj* CreatePaletteImage(SDF::Document& doc, const PDFDraw::Bitmap& bitmap) {
  const Img::PaletteImage reduced =
      Img::QuantizeByPopulation({bitmap.data, bitmap.width, bitmap.height, bitmap.stride}, false);
  Obj& space = *doc.CreateIndirectArray();
  space.PushBackName("Indexed");
  space.PushBackName("DeviceRGB");
  // An Indexed space wants its highest index, not the number of colours: 200 colours are 600 bytes
  // and give 199.
  space.PushBackNumber(static_cast<double>(reduced.palette.size() / 3) - 1);
  space.PushBackString(StringRef(reinterpret_cast<const char*>(reduced.palette.data()), reduced.palette.size()));
  Filters::ExtBufInputFilter indices(reduced.indices.data(), reduced.indices.size());
  Filters::FilterReader samples(indices);
  SDF::Array flate;  // at its usual level: the best one takes six times as long and saves 3 %
  flate.PushBackName("Flate");
  return CreateImage(doc, samples,
                     {static_cast<int>(bitmap.width), static_cast<int>(bitmap.height), 8, ColorSpace(&space)}, &flate);
}

Obj* CreateJPEGImage(SDF::Document& doc, const PDFDraw::Bitmap& bitmap) {
  constexpr int kQuality = 90;
  Filters::ExtBufInputFilter pixels(bitmap.data, size_t{bitmap.stride} * bitmap.height);
  Filters::FilterReader rows(pixels);
  Filters::MemoryFilter file(0, false);
  Filters::JPEG::JPEGCompress(file, rows, bitmap.height, bitmap.width, bitmap.stride, Filters::JPEG::e_rgb, kQuality);
  // Turns the memory filter from writing to reading; only then can the encoded bytes be fetched
  // from it.
  file.SetAsInputFilter();
  Filters::FilterReader data(file);
  // The data go into the document as they were encoded, without another round of compression.
  return CreateEncodedImage(
      doc, data, {static_cast<int>(bitmap.width), static_cast<int>(bitmap.height), 8, ColorSpace::CreateDeviceRGB()},
      ImageEncoding::jpeg);
}

}  // namespace

void GenerateThumbnails(const PDFDoc& doc, uint32_t size) {
  QOX_REQUIRE(size > 0, "A thumbnail needs a size");
  PageDrawer drawer(PDFRasterizer::e_op_pdfx_on);
  ForEachPage(doc, [&](const Page& page, uint32_t) {
    page.GetSDFObj()->Put(N::Thumb, CreatePaletteImage(doc.GetDocument(), drawer.Draw(page, size, PDFDraw::e_rgba)));
  });
}

ViewerOptimizedOptions::ViewerOptimizedOptions(const Obj* dictionary) {
  // A missing entry leaves the default in place. The clamp comes before the cast, since converting
  // a negative or too large double to uint32_t is undefined: -5 becomes 0.
  const auto read = [dictionary](const char* key, uint32_t& number) {
    if (const Obj* found = SDF::FindNumber(dictionary, key))
      number = static_cast<uint32_t>(std::clamp(found->GetNumber(), 0., 2147483647.));
  };
  read("THUMB_SIZE", thumb_size);
  read("COMPLEXITY_THRESHOLD", complexity_threshold);
  read("MINIMUM_INITIAL_THUMBNAILS", minimum_initial_thumbnails);
  const Obj* mode = dictionary ? dictionary->FindObj("OVERPRINT_MODE") : nullptr;
  // An entry of another type, like a text that matches none of those below, keeps the default.
  if (!mode || !(mode->IsName() || mode->IsString())) return;
  const std::string text = mode->IsName() ? mode->GetName() : mode->GetAsPDFText().ConvertToUtf8();
  if (text == "OFF") overprint = PDFRasterizer::e_op_off;
  if (text == "ON") overprint = PDFRasterizer::e_op_on;
  if (text == "PDFX") overprint = PDFRasterizer::e_op_pdfx_on;
}

// Between the points, as far as the threshold is between theirs.
double ViewerOptimizedOptions::GetSecondsFromThreshold() const {
  // Thresholds must rise, from 0 to 100: the search relies on finding an entry that is not below
  // the wanted one.
  static constexpr struct {
    uint32_t threshold;
    double seconds;
  } kPoints[] = {{0, 0},    {1, 0.001}, {5, 0.004}, {10, 0.01}, {15, 0.02}, {20, 0.05}, {25, 0.09}, {30, 0.14},
                 {35, 0.2}, {40, 0.3},  {50, 0.5},  {55, 0.7},  {60, 1},    {65, 1.5},  {70, 2.5},  {75, 3.5},
                 {80, 5},   {85, 7},    {90, 10},   {95, 25},   {99, 100},  {100, 1e9}};
  const uint32_t threshold = std::min(complexity_threshold, 100u);
  const auto* next = kPoints;
  while (next->threshold < threshold) ++next;
  // Also catches 0, which is the first entry, so that `next - 1` stays within the table.
  if (next->threshold == threshold) return next->seconds;
  const auto* last = next - 1;
  // A threshold of 52 lies between 50 and 55: 0.5 + 0.2 * 2 / 5 = 0.58 seconds.
  return last->seconds +
         (next->seconds - last->seconds) * (threshold - last->threshold) / (next->threshold - last->threshold);
}

void ApplyViewerOptimizations(const PDFDoc& doc, const ViewerOptimizedOptions& options) {
  QOX_REQUIRE(options.thumb_size > 0, "A thumbnail needs a size");
  SDF::Document& impl = doc.GetDocument();
  if (const SDF::SecurityHandler* handler = impl.crypt.writing.get()) {
    const auto* standard_handler = dynamic_cast<const SDF::StdSecurityHandler*>(handler);
    // Any handler but the standard one fails here too, as the cast gives null. The check comes
    // before the first change to the document.
    QOX_REQUIRE_AS("standard_handler && !standard_handler->IsUserPasswordRequired()",
                   standard_handler && !standard_handler->IsUserPasswordRequired(),
                   "Encrypted files requiring a password cannot be Viewer Optimized. Remove the password security "
                   "first. (e.g. using PDFDoc.RemoveSecurity())");
    SDF::SetSecurityHandler(impl, nullptr);
  }
  // All of them go first, or a page that gets no new thumbnail would keep its old one.
  for (PageIterator at = doc.GetPageIterator(1); !at.AtEnd(); ++at) at.Current().GetSDFObj()->Erase(N::Thumb);

  const double budget = options.GetSecondsFromThreshold();
  PageDrawer drawer(options.overprint);
  drawer.LeaveOutAnnotations();
  ForEachPage(doc, [&](const Page& page, uint32_t number) {
    const bool is_initial = number <= options.minimum_initial_thumbnails;
    // The first pages get theirs without a trial. The trial has a fixed size, so the outcome does
    // not depend on thumb_size, and its picture is thrown away. A budget of 0 lets every page
    // through, as no time is below it; one of 1e9 seconds in practice leaves only the first pages.
    if (!is_initial) {
      const auto start = std::chrono::steady_clock::now();
      drawer.Draw(page, kTrialSize, PDFDraw::e_rgb);
      if (std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() < budget) return;
    }
    Obj* const image = CreateJPEGImage(doc.GetDocument(), drawer.Draw(page, options.thumb_size, PDFDraw::e_rgb));
    image->PutNumber(SDF::kPrimePageKey, number);
    page.GetSDFObj()->Put(N::Thumb, image);
  });
  // Set even when no page got a thumbnail.
  impl.GetRoot()->Put(SDF::kPrimeDataKey, doc.GetDocument().CreateIndirectStream("unset", 5, nullptr));
}

}  // namespace qox::PDF
