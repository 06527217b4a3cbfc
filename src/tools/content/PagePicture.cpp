/*
 * Draws a page into an RGB picture without certain texts, and compares such pictures. The
 * constructor of PagePicture sizes a PageCanvas and renders through ChoosingReader, which skips
 * the listed texts and notes those it met. LeftOutReader can then bring these texts back in a
 * second pass over the same canvas, before the pixels are packed. IsSame and CountDifferences take
 * boxes from ToPixels and look at the same offsets in both pictures, so both must have the same
 * size.
 */
#include "tools/content/PagePicture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/FormXObj.h"
#include "render/page/RenderPage.h"
#include "render/pixel/PageTransfer.h"
#include "tools/content/TextKey.h"

namespace qox::PDF {
namespace {

constexpr uint32_t kFilled = 0, kInvisible = 3;
constexpr size_t kPixelSize = 3;

class ChoosingReader final : public ElementReaderImpl {
public:
  explicit ChoosingReader(const PagePicture::Choice& choice) : m_choice(choice) { keeps_content = true; }

  Element* Next() override {
    // The mode was changed in the reader's own state, so it is put back before the base class
    // reads on.
    if (m_shown) m_shown->SetTextRenderMode(kInvisible);  // later text may rely on it
    m_shown = nullptr;
    Element* element = ElementReaderImpl::Next();
    while (element && IsLeftOut(*element)) element = ElementReaderImpl::Next();
    if (!element || element->GetType() != Element::e_text || !m_choice.shows_invisible) return element;
    GState& state = element->GetGState();
    // The mode has no effect on Type 3 glyphs, so there is nothing to switch for them.
    if (state.GetTextRenderMode() == kInvisible && state.GetFont().GetType() != Font::e_Type3) {
      m_shown = &state;
      state.SetTextRenderMode(kFilled);
    }
    return element;
  }

  // Filled while the renderer pulls elements, so it is complete only after rendering. A listed key
  // that the page doesn't have never gets in.
  std::set<std::string> missing;

private:
  bool IsLeftOut(const Element& element) {
    if (element.GetType() != Element::e_text) return false;
    std::string key = GetTextKey(element);
    if (!m_choice.left_out.contains(key)) return false;
    missing.insert(std::move(key));
    return true;
  }

  PagePicture::Choice m_choice;
  GState* m_shown = nullptr;
};

// The texts that were left out, in their clips
class LeftOutReader final : public ElementReaderImpl {
public:
  LeftOutReader(const std::set<std::string>& texts, bool is_clipped) : m_texts(texts), m_is_clipped(is_clipped) {
    keeps_content = true;
  }

  Element* Next() override {
    Element* element = ElementReaderImpl::Next();
    while (element && !Prepare(*element)) element = ElementReaderImpl::Next();
    return element;
  }

private:
  // Tells whether the renderer gets the element. Forms pass because listed texts may be within
  // them, and elements that paint nothing pass as they are; other pictures and paths are dropped.
  bool Prepare(Element& element) const {
    if (element.GetType() == Element::e_text) return m_texts.contains(GetTextKey(element));
    if (element.IsClippingPath() && !m_is_clipped) return false;
    if (element.GetType() == Element::e_form || !IsPaintingElement(element)) return true;
    if (!element.IsClippingPath()) return false;
    // One path can clip and paint at once. Only its clip is wanted here.
    element.SetPathFill(false);
    element.SetPathStroke(false);
    return true;
  }

  const std::set<std::string>& m_texts;
  bool m_is_clipped;
};

}  // namespace

PageCanvas::PageCanvas(const Page& page, double resolution, double most_pixels, bool has_inks)
    : box(page.GetCropBox()) {
  box.Normalize();
  const double width = std::max(page.GetPageWidth(), 1.), height = std::max(page.GetPageHeight(), 1.);
  // The smaller scale wins. A page of 14400 by 14400 units at 100 dpi would have 20000 pixels a
  // side; with a limit of 2^24 pixels the scale falls from 1.39 to 0.28, which gives about 4096.
  // The minimum of 1 above keeps the division from meeting a zero.
  const double scale = std::min(resolution / 72, std::sqrt(most_pixels / width / height));
  to_pixels = Matrix2D(scale, 0, 0, scale) * page.GetDefaultMatrix(true);
  target.width = static_cast<int>(std::ceil(width * scale));
  target.height = static_cast<int>(std::ceil(height * scale));
  target.components = has_inks ? 4 : static_cast<int>(FormXObj(*page.GetSDFObj()).GetBlendingSpaceKind(4)) - 1;
  target.stride = ptrdiff_t{target.width} * target.PixelSize();
  pixels.resize(static_cast<size_t>(target.stride) * static_cast<size_t>(target.height));
  // The target points into the vector, which therefore must not grow any more. A copied canvas
  // would still draw into the pixels of the first, hence the deleted constructor.
  target.first_row = pixels.data();
}

PagePicture::PagePicture(const Page& page, OCG::Context* layers, RenderPage& renderer, const Choice& choice) {
  PageCanvas canvas(page, choice.resolution, choice.most_pixels, choice.overprints);
  m_to_pixels = canvas.to_pixels;
  m_width = canvas.target.width;
  m_height = canvas.target.height;
  SeparationChannels inks;
  renderer.SetChannels(choice.overprints ? &inks : nullptr);
  ChoosingReader reader(choice);
  const IPDFElementReader::Scope content = reader.ScopedBegin(page, layers);
  renderer.Render(canvas.target, reader, m_to_pixels, canvas.box);
  m_missing = std::move(reader.missing);
  if (choice.is_on_top) {
    LeftOutReader texts(choice.left_out, choice.is_clipped);
    const IPDFElementReader::Scope again = texts.ScopedBegin(page, layers);
    renderer.Render(canvas.target, texts, m_to_pixels, canvas.box);
  }
  // The channels are local to this constructor, so the renderer must let go of them before it
  // returns.
  renderer.SetChannels(nullptr);
  constexpr uint8_t kPaper[] = {255, 255, 255, 255};
  TransferOptions options;
  options.inks = &inks;
  m_stride = PackPage(canvas.target, kPaper, PixelFormat::e_rgb, options);
  m_pixels = std::move(canvas.pixels);
}

PagePicture::Box PagePicture::ToPixels(const Rect& on_page) const {
  const Rect r = on_page.Transform(m_to_pixels);
  // Clamped while still a double, since a conversion to int is undefined for values out of its
  // range. An edge from 10.2 to 12.1 becomes 10 to 13, and a box beyond the picture becomes empty.
  const auto clamp = [](double value, int end) { return static_cast<int>(std::clamp(value, 0., double(end))); };
  return {clamp(std::floor(r.x1), m_width), clamp(std::floor(r.y1), m_height), clamp(std::ceil(r.x2), m_width),
          clamp(std::ceil(r.y2), m_height)};
}

bool PagePicture::IsSame(const PagePicture& other, const Box& box) const {
  // An empty box at the right end of the last row would index past the pixels, and a reversed one
  // would give a huge count.
  if (box.x1 >= box.x2) return true;
  for (int y = box.y1; y < box.y2; ++y) {
    const size_t first = static_cast<size_t>(y) * m_stride + static_cast<size_t>(box.x1) * kPixelSize;
    const size_t count = static_cast<size_t>(box.x2 - box.x1) * kPixelSize;
    if (std::memcmp(&m_pixels[first], &other.m_pixels[first], count) != 0) return false;
  }
  return true;
}

size_t PagePicture::CountDifferences(const PagePicture& other, const Box& box) const {
  constexpr int kVisible = 16;
  size_t count = 0;
  for (int y = box.y1; y < box.y2; ++y) {
    const uint8_t *const a = GetRow(y), *const b = other.GetRow(y);
    for (size_t x = static_cast<size_t>(box.x1) * kPixelSize; x < static_cast<size_t>(box.x2) * kPixelSize;
         x += kPixelSize) {
      // A pixel counts once, by its most different channel: a difference of 16 is not seen, one of
      // 17 is.
      int most = 0;
      for (size_t i = x; i < x + kPixelSize; ++i) most = std::max(most, std::abs(a[i] - b[i]));
      count += most > kVisible;
    }
  }
  return count;
}

}  // namespace qox::PDF
