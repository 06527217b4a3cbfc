/*
 * Reads how a shape is seen in space and what it is made of, and flattens the turn of the camera
 * into a matrix for the page. ReadCamera gets the angles from the file or from a table of presets,
 * and FlowCamera::GetMatrix projects them without perspective. ReadShape3D works apart from both.
 */
#include "ooxml/drawing/objects/FlowScene3D.h"

#include "base/values/Matrix3D.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

// Latitude, longitude and revolution, in 1/60000 degree: isometricLeftDown has 2100000 and
// 2700000, which are 35 and 45 degrees. A preset without a row here isn't turned at all.
constexpr TokenRow<FlowCamera> kCameras[] = {
    {tok::isometricTopUp, {19476000, 18882000, 3612000}},
    {tok::isometricBottomDown, {2124000, 18882000, 17988000}},
    {tok::isometricLeftDown, {2100000, 2700000, 0}},
    {tok::isometricRightUp, {2100000, 18900000, 0}},
    {tok::isometricOffAxis1Left, {1080000, 3840000, 0}},
    {tok::isometricOffAxis1Right, {1080000, 20040000, 0}},
    {tok::isometricOffAxis1Top, {18078000, 18390000, 3456000}},
    {tok::isometricOffAxis2Left, {1080000, 1560000, 0}},
    {tok::isometricOffAxis2Right, {1080000, 17760000, 0}},
    {tok::isometricOffAxis2Top, {18078000, 3210000, 18144000}},
    {tok::perspectiveLeft, {0, 1200000, 0}},
    {tok::perspectiveRight, {0, 20400000, 0}},
    {tok::perspectiveAbove, {20400000, 0, 0}},
    {tok::perspectiveBelow, {1200000, 0, 0}},
    {tok::perspectiveRelaxed, {18576000, 0, 0}},
    {tok::perspectiveRelaxedModerately, {19488000, 0, 0}},
    {tok::perspectiveContrastingLeftFacing, {624000, 2634000, 216000}},
    {tok::perspectiveContrastingRightFacing, {624000, 18966000, 216000}},
    {tok::perspectiveHeroicExtremeLeftFacing, {486000, 2070000, 21426000}},
    {tok::perspectiveHeroicExtremeRightFacing, {486000, 19530000, 174000}},
};

}  // namespace

Matrix2D FlowCamera::GetMatrix() const {
  if (latitude == 0 && longitude == 0 && revolution == 0) return {};
  const auto degrees = [](int32_t angle) { return angle / 60000.0; };
  const Matrix3D turn(-degrees(longitude), degrees(latitude), -degrees(revolution));
  // The shape is flat, so the column for depth has nothing to act on. The row for depth is left
  // out too, so that far edges don't get smaller, even with the perspective presets.
  return {turn(0, 0), turn(1, 0), turn(0, 1), turn(1, 1), turn(0, 3), turn(1, 3)};
}

FlowCamera ReadCamera(const Node& scene) {
  const Node* camera = scene.Child(a::el::camera);
  if (!camera) return {};
  using Turn = a::SphereCoords;
  // A stated rotation replaces the preset as a whole: an angle missing from it is 0, not that of
  // the preset.
  if (const Node* turn = camera->Child(a::el::rot))
    return {turn->Get(Turn::lat).value_or(0), turn->Get(Turn::lon).value_or(0), turn->Get(Turn::rev).value_or(0)};
  return Map(kCameras, camera->Get(a::Camera::prst), FlowCamera());
}

FlowShape3D ReadShape3D(const Node& shape) {
  constexpr TokenRow<double> kOpacities[] = {{tok::clear, 0.1}, {tok::translucentPowder, 0.5}};
  // Materials without a row are opaque. The contour is twice the stated width: 12700 becomes
  // 25400.
  FlowShape3D result{.opacity = Map(kOpacities, shape.Get(a::Shape3D::prstMaterial), 1),
                     .contour = 2 * shape.Get(a::Shape3D::contourW).value_or(0),
                     .contour_color = {}};
  const Node* color = shape.Child(a::el::contourClr);
  // Only a colour given as RGB is taken; with one of another kind contour_color stays empty.
  if (const Node* rgb = Descend(color, a::el::srgbClr)) result.contour_color = rgb->Get(a::SRgbColor::val);
  return result;
}

}  // namespace qox::OOXML
