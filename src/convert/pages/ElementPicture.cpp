/*
 * Renders a single element, or the soft mask it is drawn with, into a PNG cropped to what shows.
 * Both entry points end in Draw, which wraps the walk's reader in OneElement, so that the renderer
 * sees a page with nothing else on it, and renders into a transparent bitmap. The bitmap is then
 * searched for ink, freed of premultiplied colour and packed as RGBA. The walk must be at the
 * element meanwhile, since forms, patterns and the like are still read through its reader.
 */
#include "convert/pages/ElementPicture.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/content/ElementBuilder.h"
#include "render/pixel/PageTransfer.h"

namespace qox::PDF {
namespace {

// Reads as if the content of another reader had nothing but this element, which is drawn with what that one is at.
class OneElement final : public IPDFElementReader {
public:
  // Text is put between a text begin and a text end, as it would be in content. The list holds
  // pointers, so the element has to outlive this reader.
  OneElement(IPDFElementReader& source, Element& element) : m_source(source) {
    const bool is_text = element.GetType() == Element::e_text;
    if (is_text) m_elements.push_back(&m_begin.CreateTextBegin());
    m_elements.push_back(&element);
    if (is_text) m_elements.push_back(&m_end.CreateTextEnd());
  }

  // The walk has already begun the content; starting over would lose its place.
  void Begin(const Page&, OCG::Context*) override { QOX_FAIL("The content is open"); }
  void Begin(SDF::Obj&, SDF::Obj*, OCG::Context*, bool) override { QOX_FAIL("The content is open"); }
  // At depth 0 the list is served, and then null ends the content. Once the renderer has entered a
  // form, pattern, mask or Type 3 glyph, what is inside comes from the source, until the matching
  // End leads back to the list.
  Element* Next() override {
    if (m_depth > 0) return m_source.Next();
    return m_next < m_elements.size() ? m_elements[m_next++] : nullptr;
  }
  Element* Current() override { return m_source.Current(); }
  bool End() override {
    --m_depth;
    return m_source.End();
  }

  // The depth grows after the source has begun, so a call that throws leaves it as it was. The
  // same holds for the other kinds below.
  void FormBegin() override { m_source.FormBegin(), ++m_depth; }
  void TransparencyGroupBegin() override { m_source.TransparencyGroupBegin(), ++m_depth; }
  void PatternBegin(const GState& state, bool fill, bool reflect) override {
    m_source.PatternBegin(state, fill, reflect);
    ++m_depth;
  }
  void SoftMaskBegin(bool ignore_transform) override { m_source.SoftMaskBegin(ignore_transform), ++m_depth; }
  void Type3FontBegin(const CharData& character, SDF::Obj* resources) override {
    m_source.Type3FontBegin(character, resources);
    ++m_depth;
  }
  bool IsFormEmpty() override { return m_source.IsFormEmpty(); }

  const ChangeList& GetChanges() const override { return m_source.GetChanges(); }
  bool IsChanged(GState::Attribute attribute) const override { return m_source.IsChanged(attribute); }
  void ClearChangeList() override { m_source.ClearChangeList(); }
  GState* GetCurrentGState() const override { return m_source.GetCurrentGState(); }
  SDF::Obj* GetCurrentResources() const override { return m_source.GetCurrentResources(); }
  int GetOperatorIndex() const override { return m_source.GetOperatorIndex(); }
  Matrix2D GetPatternBaseMatrix(const GState& state, bool fill) const override {
    return m_source.GetPatternBaseMatrix(state, fill);
  }

private:
  IPDFElementReader& m_source;
  ElementBuilder m_begin, m_end;
  std::vector<Element*> m_elements;
  size_t m_next = 0;
  int m_depth = 0;  // of what the element is drawn with
};

// What shows, of pictures that are mostly empty.
PixelBox FindInk(const PixelTarget& target) {
  // Starts inside out, so that the first row with ink sets all sides; if there is none, the box
  // stays empty. Both ends are inclusive.
  PixelBox box{target.width, target.height, -1, -1};
  for (int32_t y = 0; y < target.height; ++y) {
    const uint8_t* const row = target.Row(y);
    // Opacity comes right after the colour components.
    const auto is_empty = [&](int32_t x) { return row[x * target.PixelSize() + target.components] == 0; };
    int32_t first = 0, last = target.width - 1;
    while (first <= last && is_empty(first)) ++first;
    if (first > last) continue;
    while (is_empty(last)) --last;
    // The loop before this needs no bound, as it stops at `first` at the latest. Rows come in
    // rising order, so y is the new bottom.
    box = {std::min(box.x1, first), std::min(box.y1, y), std::max(box.x2, last), y};
  }
  return box;
}

std::string MakePNG(const PixelTarget& target, const PixelBox& ink) {
  const auto width = static_cast<uint32_t>(ink.x2 - ink.x1 + 1), height = static_cast<uint32_t>(ink.y2 - ink.y1 + 1);
  std::vector<uint8_t> pixels;
  pixels.reserve(size_t{4} * width * height);
  for (int32_t y = ink.y1; y <= ink.y2; ++y) {
    for (int32_t x = ink.x1; x <= ink.x2; ++x) {
      const uint8_t* const p = target.Pixel(x, y);
      // Swaps the first and third byte: the target has blue first, PNG has red first.
      pixels.insert(pixels.end(), {p[2], p[1], p[0], p[3]});
    }
  }
  Filters::ExtBufInputFilter rows(pixels.data(), pixels.size());
  return MakePixelFile(rows, width, height);
}

ElementPicture Draw(PageWalk& walk, Element& element, RenderPage& renderer, const Matrix2D& to_upright, const Rect& box,
                    double scale) {
  constexpr double kMostPixels = 1e8;
  Rect area = box;
  // An element that knows its bounds shrinks the bitmap to them, and one that lies outside of the
  // box needs none at all. Without bounds, the whole box is drawn.
  if (Rect own; element.GetBBox(own) && !area.IntersectRect(own.Transform(to_upright), box)) return {};
  const double pixels = (area.x2 - area.x1) * (area.y2 - area.y1) * scale * scale;
  // Written this way round so that NaN ends here, too.
  if (!(pixels > 0)) return {};
  // Large pictures lose resolution instead of taking more memory: 4e8 pixels halve the scale, as
  // sqrt(1e8 / 4e8) = 0.5.
  scale *= std::min(1., std::sqrt(kMostPixels / pixels));

  // The edges move out to whole pixels: at a scale of 2, x from 10.3 to 12.6 becomes 20 to 26, so
  // 6 pixels.
  const double left = std::floor(area.x1 * scale), top = std::floor(area.y1 * scale);
  PixelTarget target;
  target.width = static_cast<int32_t>(std::ceil(area.x2 * scale) - left);
  target.height = static_cast<int32_t>(std::ceil(area.y2 * scale) - top);
  target.stride = ptrdiff_t{target.width} * target.PixelSize();
  // Starts as zeros, which is fully transparent. FindInk relies on it.
  std::vector<uint8_t> memory(static_cast<size_t>(target.stride) * static_cast<size_t>(target.height));
  target.first_row = memory.data();
  // The page is turned upright first, then scaled and moved so that the corner of the area is at
  // pixel 0, 0.
  const Matrix2D to_pixels = Matrix2D(scale, 0, 0, scale, -left, -top) * to_upright;
  OneElement reader(walk.GetReader(), element);
  renderer.Render(target, reader, to_pixels, box.Transform(to_upright.Inverse()));
  const PixelBox ink = FindInk(target);
  if (ink.IsEmpty()) return {};
  // PNG keeps colour that isn't multiplied by opacity, so this must come before MakePNG.
  Unpremultiply(target);
  ElementPicture picture;
  picture.png = MakePNG(target, ink);
  picture.width = static_cast<uint32_t>(ink.x2 - ink.x1 + 1);
  picture.height = static_cast<uint32_t>(ink.y2 - ink.y1 + 1);
  // Leads from pixels back to the upright space, with the scale as it was reduced above. The 1 is
  // added because the last pixel belongs to the ink: at scale 2 with left at 20, pixels 1 to 3
  // cover 10.5 to 12.
  picture.area = {(left + ink.x1) / scale, (top + ink.y1) / scale, (left + ink.x2 + 1) / scale,
                  (top + ink.y2 + 1) / scale};
  return picture;
}

}  // namespace

ElementPicture DrawElement(PageWalk& walk, RenderPage& renderer, const Matrix2D& to_upright, const Rect& box,
                           double scale) {
  return Draw(walk, *walk.GetReader().Current(), renderer, to_upright, box, scale);
}

// The element must have a soft mask, which is used without a check. A black rectangle is drawn
// through that mask, so the opacity of the result is what the mask lets through.
ElementPicture DrawMask(PageWalk& walk, RenderPage& renderer, const Matrix2D& to_upright, const Rect& box,
                        double scale) {
  const GState& state = walk.GetReader().Current()->GetGState();
  const SoftMask& mask = *state.GetSoftMask();
  Rect all = box, group;
  // Outside of its group, such a mask lets nothing through, so the group's bounds limit the
  // picture. A backdrop colour or a transfer function could make the outside show, and then the
  // whole box is needed.
  const bool is_black_outside = mask.IsAlpha() || (!mask.GetSDFObj()->FindObj("BC") && !mask.GetTransferFunct());
  if (is_black_outside && mask.GetBBox(group)) {
    const Rect on_page = group.Transform(to_upright * state.GetSoftMaskTransform() * mask.GetMatrix());
    if (!all.IntersectRect(on_page, box)) return {};
  }
  GStateImpl masked;
  // Nothing else is taken over from the element's state: its own opacity or colour would otherwise
  // get into the mask.
  masked.SetSoftMask(&mask, state.GetSoftMaskTransform());
  ElementBuilder builder;
  builder.Reset(&masked);
  // The rectangle is built in the page's space, as Draw applies `to_upright` itself.
  const Rect area = all.Transform(to_upright.Inverse());
  Element& cover = builder.CreateRect(area.x1, area.y1, area.x2 - area.x1, area.y2 - area.y1);
  cover.SetPathFill(true);
  return Draw(walk, cover, renderer, to_upright, all, scale);
}

std::string MakePixelFile(Filters::Filter& rows, uint32_t width, uint32_t height) {
  constexpr double kResolution = 96;
  Filters::MemoryFilter file(0x1000, false);
  Filters::FilterWriter out(file);
  Filters::FilterReader source(rows);
  // The rows must follow one another without padding, four bytes for a pixel.
  Filters::PNG::PNGCompress(out, source, height, width, size_t{4} * width, Filters::PNG::e_rgba, 8, nullptr,
                            kResolution);
  // The buffer is complete only after this.
  out.Flush();
  return {reinterpret_cast<const char*>(file.GetBuffer()), file.Count()};
}

}  // namespace qox::PDF
