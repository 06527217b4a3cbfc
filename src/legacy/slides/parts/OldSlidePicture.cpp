/*
 * Writes the fill of a picture from the options of its shape: the image by its relationship, then
 * transparency, light and cropping. Options hold fixed-point numbers with 16 bits of fraction,
 * while the attributes count in 1/100000, so shares pass through Round.
 */
#include "legacy/slides/parts/OldSlidePicture.h"

#include <cmath>

#include "io/schema/office/a.h"
#include "io/schema/office/p.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
using XML::Node;

constexpr uint16_t kTransparent = 263, kContrast = 264, kBrightness = 265;
constexpr double kFixedPoint = 65536, kWhole = 100000;

int32_t Round(double share) { return static_cast<int32_t>(std::lround(share * kWhole)); }

// Replaces the colour by itself with an alpha of 0, which makes it transparent.
void WriteTransparency(XML::Tree& tree, const Node& picture, uint32_t colour) {
  const Node& change = tree.Insert(picture, a::el::clrChange);
  WriteSlideColour(tree, tree.Insert(change, a::el::clrFrom), colour);
  const Node& into = WriteSlideColour(tree, tree.Insert(change, a::el::clrTo), colour);
  tree.Set(tree.Insert(into, a::el::alpha), a::Percentage::val, 0);
}

void WriteLight(XML::Tree& tree, const Node& picture, const ShapeOptions& options) {
  constexpr uint32_t kNotStated = 0x0FFF8000;
  const uint32_t brightness = options.Get(kBrightness, 0);
  // Brightness has half the usual scale: 16384 / 32768 = 0.5, written as 50000.
  const double light = brightness == kNotStated ? 0 : static_cast<int32_t>(brightness) / (kFixedPoint / 2);
  const double factor = static_cast<int32_t>(options.Get(kContrast, 0x10000)) / kFixedPoint;
  // Maps the factor to a share around 0: 0.5 gives -0.5, 1 gives 0 and 2 gives 1 - 1/2 = 0.5. A
  // factor of 0 takes the first branch, so nothing is divided by 0.
  const double contrast = factor <= 1 ? factor - 1 : 1 - 1 / factor;
  if (light == 0 && contrast == 0) return;
  const Node& node = tree.Insert(picture, a::el::lum);
  if (light != 0) tree.Set(node, a::LuminanceEffect::bright, Round(light));
  if (contrast != 0) tree.Set(node, a::LuminanceEffect::contrast, Round(contrast));
}

}  // namespace

void WritePictureFill(XML::Tree& tree, const Node& picture, const std::string& id, const ShapeOptions& options) {
  const Node& fill = tree.Insert(picture, XML::p::el::blipFill);
  const Node& blip = tree.Insert(fill, a::el::blip);
  tree.Set(blip, a::Blip::r_embed, id);
  if (const auto colour = options.Get(kTransparent)) WriteTransparency(tree, blip, *colour);
  WriteLight(tree, blip, options);
  // The schema wants blip, srcRect and stretch in this order.
  const Node& source = tree.Insert(fill, a::el::srcRect);
  constexpr std::pair<uint16_t, XML::Attribute<int32_t>> kCrops[] = {
      {256, a::RelativeRect::t}, {257, a::RelativeRect::b}, {258, a::RelativeRect::l}, {259, a::RelativeRect::r}};
  // The cast keeps negative crops negative; 0x4000 is 0.25 and becomes 25000. Sides without an
  // option get no attribute.
  for (const auto& [crop, side] : kCrops)
    if (const auto share = options.Get(crop)) tree.Set(source, side, Round(static_cast<int32_t>(*share) / kFixedPoint));
  tree.Insert(tree.Insert(fill, a::el::stretch), a::el::fillRect);
}

}  // namespace qox::Legacy
