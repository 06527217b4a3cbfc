/*
 * While a page is rendered, the pixels around each transparent element are kept before it is drawn
 * and compared afterwards. Next() controls this: it calls Start() before it hands out an element
 * and Finish() when the renderer asks for the following one. Finish() stores a look under the key
 * of the element, either the colour that Mix() computes or a picture from LookPictures. Once
 * is_hard is set, no more elements are handed out and the looks are incomplete.
 */
#include "tools/conformance/steps/PaintWatch.h"

#include <algorithm>
#include <cmath>

#include "base/values/Md5.h"
#include "graphics/vector/Quad.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageCreation.h"
#include "render/pixel/PageTransfer.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/TextKey.h"

namespace qox::PDF::PDFA {
namespace {

constexpr size_t kColors = 3;  // of a pixel that is packed

// Packed over white paper, row by row
std::vector<uint8_t> Pack(std::vector<uint8_t> pixels, int width, int height, int components) {
  PixelTarget target;
  target.first_row = pixels.data();
  target.width = width;
  target.height = height;
  target.components = components;
  target.stride = ptrdiff_t{width} * target.PixelSize();
  constexpr uint8_t kPaper[] = {255, 255, 255, 255};
  // The packing overwrites the buffer, which is why it is passed by value. The rows it leaves may
  // be longer than their pixels, so only the first 3 * width bytes of each are copied.
  const size_t stride = PackPage(target, kPaper, PixelFormat::e_rgb, {}), row = kColors * static_cast<size_t>(width);
  std::vector<uint8_t> packed;
  packed.reserve(row * static_cast<size_t>(height));
  for (size_t y = 0; y < static_cast<size_t>(height); ++y)
    packed.insert(packed.end(), &pixels[y * stride], &pixels[y * stride] + row);
  return packed;
}

std::array<uint8_t, 16> GetDigest(const std::vector<uint8_t>& bytes) {
  std::array<uint8_t, 16> digest;
  MD5(bytes.data(), bytes.size(), digest.data());
  return digest;
}

// Adds the bytes as they are in memory, so keys can be compared but not read as text, and they
// mean nothing outside this process.
template <class T>
void Append(std::string& key, std::span<const T> values) {
  key.append(reinterpret_cast<const char*>(values.data()), values.size_bytes());
}

}  // namespace

bool IsGroup(const Element& form) { return SDF::FindDict(form.GetXObject(), SDF::N::Group); }

// Must give the same key when the page is rendered and when it is rewritten, so it is built from
// the content and not from the address of the Element.
std::string Identify(const Element& element) {
  if (element.GetType() == Element::e_text) return GetTextKey(element);
  const GState& state = element.GetGState();
  const Matrix2D& m = element.GetCTM();
  const double numbers[] = {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v, state.GetFillOpacity(), state.GetStrokeOpacity()};
  // The address of the direct object stands for an image or form, however it is referred to.
  const SDF::Obj* const object = element.GetXObject() ? element.GetXObject()->GetDirect() : nullptr;
  std::string key{static_cast<char>(element.GetType()), static_cast<char>(element.IsFilled()),
                  static_cast<char>(element.IsStroked())};
  Append(key, std::span<const double>(numbers));
  Append(key, std::span<const SDF::Obj* const>(&object, 1));
  // Two paths can agree in all of the above, and only their points tell them apart.
  if (element.GetType() == Element::e_path) Append(key, element.GetPathPoints());
  return key;
}

SDF::Obj& LookPictures::Get(const PixelTarget& page, const PixelBox& box, const std::vector<uint8_t>& mask,
                            bool is_photo) {
  // Both ends of a box belong to it: from 10 to 12 it is 3 pixels wide.
  const int width = box.x2 - box.x1 + 1, height = box.y2 - box.y1 + 1;
  const std::vector<uint8_t> colors = Pack(Cutout(page, box).bytes, width, height, page.components);
  // Rows of 9 and of 16 pixels both take 2 bytes in a mask. The width is added in two bytes, so
  // 300 becomes 44 and 1.
  std::vector<uint8_t> shape = mask;  // equal bits may have another width
  shape.push_back(static_cast<uint8_t>(width));
  shape.push_back(static_cast<uint8_t>(width >> 8));
  // This refers to the entry in the map, so the assignment below also records the picture. If
  // creating it throws, the entry stays null and the next call tries again.
  SDF::Obj*& known = m_known[{GetDigest(colors), GetDigest(shape)}];
  if (known) return *known;

  const SDF::ObjHolder hints(new SDF::Array);
  hints->PushBackName(is_photo ? "JPEG" : "Flate");
  Filters::ExtBufInputFilter color_data(colors.data(), colors.size()), mask_data(mask.data(), mask.size());
  Filters::FilterReader samples(color_data), bits(mask_data);
  known = CreateImage(m_doc, samples, {width, height, 8, ColorSpace::CreateDeviceRGB()}, hints.get());
  // A set bit hides its pixel. With no bit set the whole rectangle shows, and no mask is needed.
  if (std::ranges::any_of(mask, [](uint8_t byte) { return byte != 0; }))
    Image(known).SetMask(Image(CreateImageMask(m_doc, bits, width, height)));
  return *known;
}

// The area must lie within the page, as nothing is clipped here. Start() takes care of that.
Cutout::Cutout(const PixelTarget& page, const PixelBox& area) : box(area) {
  const size_t row = static_cast<size_t>(box.x2 - box.x1 + 1) * static_cast<size_t>(page.PixelSize());
  bytes.reserve(row * static_cast<size_t>(box.y2 - box.y1 + 1));
  for (int y = box.y1; y <= box.y2; ++y) bytes.insert(bytes.end(), page.Pixel(box.x1, y), page.Pixel(box.x1, y) + row);
}

// Patterns, masks and glyphs are read while their element is drawn.
Element* PaintWatch::Next() {
  if (is_hard) return nullptr;  // nobody needs the rest
  // The reader is inside the watched element now. What is drawn there counts as part of the outer
  // element and isn't watched by itself.
  if (m_before && GetElement() != m_element) {
    Element* const inner = ElementReaderImpl::Next();
    // A group that is transparent as a whole may have to become a picture, and its text would be
    // lost as text.
    is_hard |= inner && inner->GetType() == Element::e_text && m_element->GetType() == Element::e_form;
    return inner;
  }
  // By now the element has been drawn. This must come before the next one is read, because
  // Finish() still needs m_element.
  if (m_before) Finish();
  Element* const element = ElementReaderImpl::Next();
  // A form without a group isn't watched as one paint; its elements are, one by one, when the
  // reader gets to them.
  const bool is_whole = element && (element->GetType() != Element::e_form || IsGroup(*element));
  if (is_whole && !is_hard && element->IsOCVisible() && m_test.IsTransparent(*element)) Start(*element);
  return element;
}

void PaintWatch::Start(Element& element) {
  constexpr double kMostPages = 20;
  // Without a bounding box the whole page is compared.
  Rect area;
  PixelBox box = m_page.Box();
  if (element.GetBBox(area)) {
    area = BoxOf(ToQuad(area, m_to_pixels));
    // Limited before the cast, since a double beyond the range of int has no defined result. With
    // the margin of one pixel, sides at 10.3 and 20.7 become 9 and 21.
    const auto clamp = [](double side) { return static_cast<int>(std::clamp(std::floor(side), -1e6, 1e6)); };
    box = box.Intersected({clamp(area.x1) - 1, clamp(area.y1) - 1, clamp(area.x2) + 1, clamp(area.y2) + 1});
  }
  // Outside the page nothing is kept, so Next() won't call Finish() for this element.
  if (box.IsEmpty()) return;
  // Bounds the work by the pixels compared: on a page of 1000 by 1000, twenty elements that cover
  // it are accepted and the next one makes it hard. The sum is in floating point, so it can't
  // overflow an int.
  m_covered += (1. + box.x2 - box.x1) * (1. + box.y2 - box.y1);
  is_hard = m_covered > kMostPages * m_page.width * m_page.height;
  m_element = &element;
  m_before.emplace(m_page, box);
}

void PaintWatch::Finish() {
  constexpr size_t kMostPictures = 500;
  // Empties m_before whichever way this returns, so that Next() sees no element as being drawn.
  const Cutout before = *std::exchange(m_before, std::nullopt), now(m_page, before.box);
  const size_t pixel_size = static_cast<size_t>(m_page.PixelSize());
  const auto width = static_cast<size_t>(before.box.x2 - before.box.x1 + 1);
  PixelBox ink;
  std::vector<uint8_t> ground;
  bool is_plain = true;  // the ground has one colour
  const auto is_changed = [&](size_t i) {
    return !std::equal(&now.bytes[i], &now.bytes[i] + pixel_size, &before.bytes[i]);
  };
  // Finds the box of the changed pixels and whether they all had the same colour before. With 4
  // bytes to a pixel and a width of 4, i = 24 is pixel 6, in column 2 of row 1.
  for (size_t i = 0; i < now.bytes.size(); i += pixel_size) {
    if (!is_changed(i)) continue;
    const int x = before.box.x1 + static_cast<int>(i / pixel_size % width);
    const int y = before.box.y1 + static_cast<int>(i / pixel_size / width);
    ink = ink.United({x, y, x, y});
    if (ground.empty()) ground.assign(&before.bytes[i], &before.bytes[i] + pixel_size);
    is_plain = is_plain && std::equal(ground.begin(), ground.end(), &before.bytes[i]);
  }
  if (ink.IsEmpty()) return;
  // At least one pixel has changed here, so ground holds exactly one pixel, as Mix() expects.
  const std::string key = Identify(*m_element);
  if (const auto color = is_plain ? Mix(ground) : std::nullopt) {
    looks[key] = {.color = *color};
    return;
  }
  // Text never becomes a picture by itself; the page is flattened instead. Only other elements are
  // counted, and the 501st picture makes the page hard.
  is_hard = is_hard || m_element->GetType() == Element::e_text || ++m_num_pictures > kMostPictures;
  if (is_hard) return;

  // Each row of the mask begins with a new byte, so 9 pixels take (9 + 7) / 8 = 2 bytes.
  const size_t ink_width = static_cast<size_t>(ink.x2 - ink.x1 + 1), row = (ink_width + 7) / 8;
  std::vector<uint8_t> mask(row * static_cast<size_t>(ink.y2 - ink.y1 + 1));
  for (int y = ink.y1; y <= ink.y2; ++y) {
    const size_t first = static_cast<size_t>(y - before.box.y1) * width + static_cast<size_t>(ink.x1 - before.box.x1);
    // Hides the pixels that the element left alone. The highest bit comes first: x = 10 is bit
    // 0x20 of byte 1.
    for (size_t x = 0; x < ink_width; ++x)
      if (!is_changed((first + x) * pixel_size))
        mask[static_cast<size_t>(y - ink.y1) * row + x / 8] |= static_cast<uint8_t>(0x80 >> x % 8);
  }
  SDF::Obj* const object = m_element->GetType() == Element::e_image ? m_element->GetXObject() : nullptr;
  const Rect area = ink.ToRect();
  // The matrix takes the unit square of an image to the box in pixels, where y grows downwards:
  // (0, 1) goes to y2 + (y1 - y2) = y1, the upper edge. The inverse then leads from pixels to the
  // page.
  looks[key] = {
      .picture = &m_pictures.Get(m_page, ink, mask, object && Image(object).GetCompression() == Image::e_jpeg),
      .place = m_to_pixels.Inverse() * Matrix2D(area.x2 - area.x1, 0, 0, area.y1 - area.y2, area.x1, area.y2)};
}

// Of one paint in one colour over one colour. None when it takes a picture.
std::optional<ColorPt> PaintWatch::Mix(const std::vector<uint8_t>& ground) const {
  const GState& state = m_element->GetGState();
  const bool is_text = m_element->GetType() == Element::e_text;
  const uint32_t mode = is_text ? state.GetTextRenderMode() : 0;
  // Text in other modes gives false for both. Then, as with a path that is filled and stroked,
  // there isn't one single paint, and no colour is returned.
  const bool fills = is_text ? mode == 0 : m_element->IsFilled(),
             strokes = is_text ? mode == 1 : m_element->IsStroked();
  const BlendMode blend = state.GetBlendMode();
  if ((!is_text && m_element->GetType() != Element::e_path) || fills == strokes || state.GetSoftMask() ||
      (blend > BlendMode::normal && blend != BlendMode::multiply))
    return std::nullopt;
  const ColorSpace& space = fills ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  if (!space || space.GetType() == ColorSpace::e_pattern) return std::nullopt;
  ColorPt own;
  space.Convert2RGB(fills ? state.GetFillColor() : state.GetStrokeColor(), own);
  // The ground can have other components than RGB, so it is packed in the same way as the
  // pictures.
  const std::vector<uint8_t> below = Pack(ground, 1, 1, m_page.components);
  const double opacity = fills ? state.GetFillOpacity() : state.GetStrokeOpacity();
  ColorPt mixed;
  // Computed, not read from the canvas, where pixels at an edge are only partly covered. Black
  // with opacity 0.4 over white gives 1 + 0.4 * (0 - 1) = 0.6; multiplying 0.5 by 0.5 with opacity
  // 1 gives 0.25.
  for (int i = 0; i < static_cast<int>(kColors); ++i) {
    const double old = below[static_cast<size_t>(i)] / 255.;
    mixed[i] = old + opacity * ((blend == BlendMode::multiply ? old * own[i] : own[i]) - old);
  }
  return mixed;
}

}  // namespace qox::PDF::PDFA
