/*
 * Finds the pictures and text on a page, and draws the page as a grey bitmap file. Scan walks the
 * page's elements once; PageContentScan settles on one resolution from what it found, which
 * OcrModule passes to DrawPageImage unless the caller set one.
 */
#include "addons/ocr/PageImage.h"

#include <algorithm>
#include <cmath>

#include "addons/run/WorkFolder.h"
#include "pdf/content/ElementReaderImpl.h"
#include "render/draw/PDFDraw.h"

namespace qox::PDF {

namespace {

struct Picture {
  double dots_per_inch, area;
};

class Scan {
public:
  explicit Scan(const Page& page) : m_to_seen(page.GetDefaultMatrix()) {
    m_reader.Begin(page);
    Walk();
    m_reader.End();
  }

  std::vector<Picture> pictures;
  std::vector<Rect> texts;

private:
  void Walk() {
    while (const Element* const element = m_reader.Next()) {
      if (element->GetType() == Element::e_image || element->GetType() == Element::e_inline_image) {
        AddPicture(*element);
      } else if (element->GetType() == Element::e_text) {
        Rect box;
        if (element->GetBBox(box)) texts.push_back(box.Transform(m_to_seen));
      } else if (element->GetType() == Element::e_form) {
        // The reader enters the form here, and the End below leaves it, so that the outer loop
        // goes on behind it.
        m_reader.FormBegin();
        Walk();
        m_reader.End();
      }
    }
  }

  void AddPicture(const Element& image) {
    const Matrix2D& m = image.GetCTM();
    const double across = std::hypot(m.m_a, m.m_b), down = std::hypot(m.m_c, m.m_d);
    if (!(across > 0 && down > 0)) return;
    constexpr double kMost = 1000;
    // The weaker direction counts: 1700 pixels over 612 points and 2200 over 792 both give 200.
    // Values above 1000 are halved until they fit, so 2400 becomes 600.
    double resolution = std::min(image.GetImageWidth() * 72 / across, image.GetImageHeight() * 72 / down);
    while (resolution > kMost) resolution /= 2;
    if (resolution > 0) pictures.push_back({resolution, across * down});
  }

  const Matrix2D m_to_seen;
  ElementReaderImpl m_reader;
};

}  // namespace

PageContentScan::PageContentScan(const Page& page) {
  constexpr double kSame = 10;
  Scan scan(page);
  texts = std::move(scan.texts);
  const auto [low, high] = std::ranges::minmax_element(scan.pictures, {}, &Picture::dots_per_inch);
  // Pictures of 300 and 305 agree, and the largest decides; 150 and 300 don't, and the default
  // stays, as it does without pictures.
  if (low != scan.pictures.end() && high->dots_per_inch - low->dots_per_inch < kSame)
    dots_per_inch = std::ranges::max_element(scan.pictures, {}, &Picture::area)->dots_per_inch;
}

PageImage DrawPageImage(const Page& page, double dots_per_inch, WorkFolder& folder) {
  constexpr double kMostPixels = 75e6, kLongestSide = 65535;
  const double width = page.GetPageWidth() / 72, height = page.GetPageHeight() / 72;
  // 8.5 by 11 inches at 1200 would be 134.6 million pixels, so they are drawn at 600. The halved
  // value goes into the result, since OcrModule converts zones with it.
  while (width * height * dots_per_inch * dots_per_inch > kMostPixels ||
         std::max(width, height) * dots_per_inch > kLongestSide)
    dots_per_inch /= 2;
  PDFDraw drawing(dots_per_inch);
  const PDFDraw::Bitmap bitmap = drawing.GetBitmap(page, PDFDraw::e_gray, false, true);
  PageImage image{bitmap.width, bitmap.height, bitmap.stride, dots_per_inch};
  image.path = folder.Write(".raw", StringRef(bitmap.data, size_t{bitmap.stride} * bitmap.height));
  return image;
}

}  // namespace qox::PDF
