/*
 * Finds the images of a page that are worth showing along with its text. A walk through the
 * content hands its elements to a collector, which keeps images above a smallest size and marks
 * those that later text covers. The images that remain are joined into zones, cut to the crop box
 * and sorted from top to bottom.
 */
#include "convert/html/reflow/PageFigures.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "convert/pages/PageWalk.h"
#include "text/zones/ZoneFit.h"

namespace qox::HTML {
namespace {

using PDF::Element;

class Collector final : public PDF::iElementTaker {
public:
  explicit Collector(const ReflowOptions& options) : m_options(options) {}

  void Add(const Element& element, int32_t) override {
    constexpr size_t kMostImages = 1000;  // more are pieces of a drawing
    constexpr double kSmallest = 4;
    constexpr uint32_t kInvisible = 3;
    Rect box;
    if (!element.GetBBox(box)) return;
    box.Normalize();
    const Element::Type type = element.GetType();
    if (type == Element::e_text) {
      Cover(box, element.GetGState().GetTextRenderMode() == kInvisible);
    } else if ((type == Element::e_image || type == Element::e_inline_image) && m_images.size() < kMostImages &&
               box.x2 - box.x1 > kSmallest && box.y2 - box.y1 > kSmallest) {
      m_images.push_back({box, false});
    }
  }

  std::vector<PDF::Text::Zone> TakeZones(const Rect& page) const {
    constexpr double kWhole = 0.9;
    std::vector<PDF::Text::Zone> zones;
    for (const Image& image : m_images) {
      const Rect& box = image.box;
      // On a page of 600 by 800 this takes at least 540 by 720.
      const bool is_page =
          box.x2 - box.x1 >= kWhole * (page.x2 - page.x1) && box.y2 - box.y1 >= kWhole * (page.y2 - page.y1);
      if (!image.is_covered && !(is_page && m_options.hides_page_images))
        zones.push_back({.kind = PDF::Text::ZoneKind::image, .box = box});
    }
    return zones;
  }

private:
  struct Image {
    Rect box;
    bool is_covered;
  };

  // Text at the edge of an image doesn't count. What comes before it in the content lies below it.
  void Cover(const Rect& text, bool is_invisible) {
    // Without either option text covers nothing, and with the second one alone only invisible text
    // does.
    if (!m_options.hides_images_under_text && !(m_options.hides_images_under_invisible && is_invisible)) return;
    for (Image& image : m_images) {
      Rect inside = image.box, both;
      // Negative amounts shrink the box: for an image of 100 by 200 both are -10.
      inside.Inflate(-0.1 * (inside.x2 - inside.x1), -0.05 * (inside.y2 - inside.y1));
      image.is_covered |= both.IntersectRect(inside, text);
    }
  }

  const ReflowOptions& m_options;
  std::vector<Image> m_images;
};

}  // namespace

std::vector<Rect> FindFigures(const PDF::Page& page, PDF::OCG::Context* layers, const ReflowOptions& options) {
  Collector collector(options);
  try {
    // When the walk throws, the images collected until then are still used.
    PDF::PageWalk(layers).Read(page, collector);
  } catch (const Common::Exception&) {  // it has too much
  }
  Rect crop = page.GetCropBox();
  crop.Normalize();
  std::vector<PDF::Text::Zone> zones = collector.TakeZones(crop);
  PDF::Text::JoinZones(zones);
  std::vector<Rect> figures;
  // Zones outside the crop box drop out here.
  for (const PDF::Text::Zone& zone : zones)
    if (Rect shown; shown.IntersectRect(zone.box, crop)) figures.push_back(shown);
  const Matrix2D upright = page.GetDefaultMatrix();
  // The upper edge is compared after the page's own matrix, so a turned page is sorted as it is
  // seen. Figures of equal height on the page keep their order.
  std::ranges::stable_sort(figures, std::greater(), [&](const Rect& r) { return r.Transform(upright).y2; });
  return figures;
}

}  // namespace qox::HTML
