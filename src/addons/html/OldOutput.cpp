/*
 * Repairs a document of the older program in place: first the colour spaces of JPEG images, then
 * the cut lines of text, page by page. The constructor of CutLines reads a page to find its
 * visible area and the bands where text crosses the edges. Fix reads it again and rewrites it,
 * with a larger clip for the lower edge and without the text that the page before already shows.
 */
#include "addons/html/OldOutput.h"

#include <algorithm>
#include <optional>

#include "io/streams/ReadAllBytes.h"
#include "pdf/content/ElementReader.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/image/Image.h"
#include "pdf/image/JPEGSegments.h"
#include "sdf/doc/Document.h"
#include "tools/content/AllObjects.h"

namespace qox::PDF {

namespace {

void FixColours(SDF::Indirect& object) {
  const Image image(&object);
  if (!object.IsStream() || !image.IsValid() || image.GetCompression() != Image::e_jpeg) return;
  if (image.IsImageMask() || image.GetImageColorSpace().GetComponentNum() != 3) return;
  // The raw stream is still JPEG data, so its own header gives the count. Only 1 and 4 contradict
  // the three components of the colour space in a way that is mended; a grey picture with an RGB
  // space becomes DeviceGray.
  const int count = CountJPEGColours(Filters::ReadAll(*object.GetRawStream(true)));
  if (count == 1 || count == 4)
    object.PutName(SDF::N::ColorSpace, count == 1 ? SDF::N::DeviceGray : SDF::N::DeviceCMYK);
}

// The first clip of a page is the area that shows of the web page there. A line that it cuts at its lower edge is shown
// whole, and not again at the upper edge of the next page.
class CutLines {
public:
  explicit CutLines(const Page& page) : m_page(page), m_area(page.GetCropBox()) {
    m_area.Normalize();
    bool has_clip = false;
    Read([&](Element& element) {
      Rect box;
      if (!element.GetBBox(box)) return;
      // The exchange stands last, so that only a clipping path sets has_clip and later clips don't
      // replace the area. Until the first one, text is measured against the crop box.
      if (element.GetType() == Element::e_path && element.IsClippingPath() && !std::exchange(has_clip, true))
        m_area = box;
      if (element.GetType() == Element::e_text) Note(box);
    });
  }

  void Fix() {
    // Pages without cut lines keep their content untouched.
    if (!m_top && !m_bottom) return;
    ElementWriter writer;
    writer.Begin(m_page, ContentPlacement::replacement, false);
    bool is_widened = false;
    Read([&](Element& element) {
      // Elements left out still pass on their changes to the graphics state, on which later
      // elements may rely.
      if (IsShownBefore(element)) return writer.WriteGStateChanges(element);
      if (!is_widened && IsArea(element)) is_widened = Widen(element);
      writer.WriteElement(element);
    });
    writer.End();
  }

private:
  template <class Take>
  void Read(Take&& take) const {
    ElementReader reader;
    reader.Begin(m_page);
    while (Element* const element = reader.Next()) take(*element);
    reader.End();
  }

  static void Add(std::optional<Rect>& band, const Rect& box) {
    if (!band) band = box;
    band->AddPoint(box.x1, box.y1);
    band->AddPoint(box.x2, box.y2);
  }

  // Text is cut when its visible part is lower than its box. With an area from 50 to 800, a line
  // from 40 to 52 shows only 2 of 12 and touches the lower edge, so it joins the bottom band. Text
  // wholly outside is ignored.
  void Note(const Rect& box) {
    constexpr double kSame = 1e-3;
    Rect seen;
    if (!seen.IntersectRect(box, m_area) || box.y2 - box.y1 <= seen.y2 - seen.y1 + kSame) return;
    if (std::abs(seen.y2 - m_area.y2) < kSame)
      Add(m_top, box);
    else if (std::abs(seen.y1 - m_area.y1) < kSame)
      Add(m_bottom, box);
  }

  bool IsArea(const Element& element) const {
    Rect box;
    return m_bottom && element.GetType() == Element::e_path && element.IsClippingPath() && element.GetBBox(box) &&
           box.Equals(m_area);
  }

  bool Widen(Element& clip) const {
    // The lower edge moves down to the lowest cut line, such as from 50 to 40. The area is in page
    // coordinates but the path in those of the clip, hence the inverse matrix; a matrix that flips
    // swaps the corners, which Normalize puts right.
    Rect area(m_area.x1, m_bottom->y1, m_area.x2, m_area.y2);
    area = area.Transform(clip.GetCTM().Inverse());
    area.Normalize();
    constexpr uint8_t kRect[] = {e_rect};
    // A rectangle is given as corner, width and height, not as two corners.
    const double sides[] = {area.x1, area.y1, area.x2 - area.x1, area.y2 - area.y1};
    clip.SetPathTypes(kRect);
    clip.SetPathPoints(sides);
    return true;
  }

  // On the page before: the line itself, and what was drawn above it
  bool IsShownBefore(const Element& element) const {
    Rect box, shared;
    // Clips are kept, since what follows them depends on them.
    if (!m_top || element.IsClippingPath() || !element.GetBBox(box)) return false;
    if (element.GetType() == Element::e_path) return box.y1 > m_top->y1;
    const auto area = [](const Rect& r) { return (r.x2 - r.x1) * (r.y2 - r.y1); };
    return element.GetType() == Element::e_text && shared.IntersectRect(box, *m_top) && area(shared) > 0.9 * area(box);
  }

  const Page m_page;
  Rect m_area;
  std::optional<Rect> m_top, m_bottom;  // where cut lines lie
};

}  // namespace

void FixOldOutput(PDFDoc& doc) {
  ForEachObject(doc.GetDocument(), FixColours);
  for (uint32_t number = 1; number <= doc.GetPageCount(); ++number) CutLines(doc.GetPage(number)).Fix();
}

}  // namespace qox::PDF
