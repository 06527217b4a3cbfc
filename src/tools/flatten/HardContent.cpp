/*
 * Reads a page once, forms included, and calls it hard either for a single feature, such as a soft
 * mask or a transparency group, or for sums that exceed the settings. Walk fetches elements, Take
 * weighs them, and TakeForm calls Walk again for the content of a form. A hard feature ends the
 * walk at once, while the sums are compared only after it. The measure for paths and images is the
 * size in bytes of the picture that would replace the page.
 */
#include "tools/flatten/HardContent.h"

#include <set>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"

namespace qox::PDF {
namespace {

bool IsPattern(const ColorSpace& space) { return space && space.GetType() == ColorSpace::e_pattern; }

// Good for one page, since the sums and the verdict are not reset.
class Scan {
public:
  Scan(const FlattenSettings& settings, double picture_bytes) : m_settings(settings), m_picture_bytes(picture_bytes) {
    m_reader.keeps_content = true;
  }

  bool IsHard(const Page& page, OCG::Context* layers) {
    const IPDFElementReader::Scope content = m_reader.ScopedBegin(page, layers);
    Walk();
    // Paths and images share one budget. With a picture of 1,000,000 bytes and 10,000 segments to
    // a picture, a segment weighs 100 bytes, so 5,000 segments leave 500,000 bytes for images.
    return m_is_hard || m_elements > m_settings.most_elements || m_patterns > m_settings.most_patterns ||
           m_segments * (m_picture_bytes / m_settings.segments_of_picture) + m_image_bytes > m_picture_bytes;
  }

private:
  void Walk() {
    // An exception leaves has_more as it is, so the walk goes on behind a damaged element; only a
    // null element or a hard feature ends it.
    for (bool has_more = true; has_more && !m_is_hard;) {
      try {
        const Element* const element = m_reader.Next();
        has_more = element;
        if (element && element->IsOCVisible()) Take(*element);
      } catch (const Common::Exception&) {  // what is damaged shows nothing
      }
    }
  }

  void Take(const Element& element) {
    ++m_elements;
    if (!IsPaintingElement(element)) return;
    const GState& state = element.GetGState();
    const BlendMode mode = state.GetBlendMode();
    const bool blends = mode != BlendMode::normal && mode != BlendMode::compatible;
    if (m_settings.overprints && (state.GetFillOverprint() || state.GetStrokeOverprint())) m_is_hard = true;
    if (state.GetSoftMask() || (blends && m_settings.has_hard_blending)) m_is_hard = true;
    // An element that is both filled and stroked with patterns counts twice.
    for (const bool fill : {true, false}) TakePattern(element, fill);
    switch (element.GetType()) {
      case Element::e_path:
        m_segments += static_cast<double>(element.GetPathTypes().size());
        m_is_hard |= m_settings.has_hard_paths;
        break;
      case Element::e_text:
        m_is_hard |= m_settings.has_hard_glyphs && state.GetFont() && state.GetFont().GetType() == Font::e_Type3;
        break;
      case Element::e_image:
      case Element::e_inline_image:
        // The leading double keeps the product from overflowing an integer. An image of 1000 by
        // 1000 pixels with 3 components of 8 bits counts as 3,000,000 bytes, however well it is
        // compressed.
        m_image_bytes += double{1} * element.GetImageWidth() * element.GetImageHeight() *
                         element.GetBitsPerComponent() * element.GetComponentNum() / 8;
        m_is_hard |= m_settings.has_hard_images;
        break;
      case Element::e_shading:
        ++m_patterns;
        break;
      case Element::e_form:
        TakeForm(element);
        break;
      default:
        break;
    }
  }

  void TakePattern(const Element& element, bool fill) {
    const GState& state = element.GetGState();
    if (!(fill ? element.IsFilled() : element.IsStroked())) return;
    if (!IsPattern(fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace())) return;
    ++m_patterns;
    // Patterns on paths only add to the count; on text, one is enough if the settings say so.
    m_is_hard |= element.GetType() == Element::e_text && m_settings.has_hard_patterns;
  }

  void TakeForm(const Element& element) {
    bool is_isolated, is_knockout;
    // Any group is hard, whatever its kind; the two flags are only there because the call fills
    // them.
    m_is_hard |= element.GetFormXObj().GetTransparencyGroup(is_isolated, is_knockout);
    const SDF::Obj* const form = element.GetXObject();
    // A form that is already open draws itself, directly or through others, and would never end.
    // It is erased after the walk, so a form drawn twice in a row counts twice.
    if (m_is_hard || !m_open.insert(form).second) return;
    const IPDFElementReader::Scope content = m_reader.ScopedFormBegin();
    Walk();
    m_open.erase(form);
  }

  const FlattenSettings& m_settings;
  double m_picture_bytes;
  ElementReaderImpl m_reader;
  std::set<const SDF::Obj*> m_open;
  bool m_is_hard = false;
  uint64_t m_elements = 0, m_patterns = 0;
  double m_segments = 0, m_image_bytes = 0;
};

}  // namespace

bool HasHardContent(const Page& page, const FlattenSettings& settings, OCG::Context* layers) {
  constexpr double kPoints = 72, kPixelSize = 3;
  // Page sizes are in points, 72 to an inch. At a resolution of 96, a page of 612 by 792 points
  // makes 816 by 1056 pixels, or 2,585,088 bytes.
  const double scale = settings.resolution / kPoints;
  return Scan(settings, page.GetPageWidth() * page.GetPageHeight() * scale * scale * kPixelSize).IsHard(page, layers);
}

}  // namespace qox::PDF
