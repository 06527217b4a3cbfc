/*
 * Tries the ways to state a form in turn and ends with a rectangle, because GetOutline
 * dereferences the geometry without asking.
 */
#include "ooxml/drawing/objects/ShapeForm.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/v.h"
#include "ooxml/shapes/VmlGeometry.h"

namespace qox::OOXML {

namespace a = XML::a;
namespace tok = XML::tok;

ShapeForm FindForm(const DrawingObject& object) {
  const XML::Node* node = object.look.geometry;
  ShapeForm form;
  if (node && node->GetName() == XML::v::el::shapetype) {
    form.geometry = ReadVmlGeometry(*node);
    form.adjustments = ReadVmlAdjustments(*node, nullptr, {});
    // An outline that can't be read goes on below, where the adjustments are replaced to suit the
    // new geometry.
    if (form.geometry) return form;
  }
  if (node && node->GetName() == a::el::custGeom) form.geometry = ReadGeometry(*node);
  if (node && !form.geometry) form.geometry = PresetGeometry(node->Get(a::PresetGeometry2D::prst).value_or(tok::rect));
  // Catches both an object without geometry and a preset name that gave none.
  if (!form.geometry) form.geometry = PresetGeometry(tok::rect);
  form.adjustments = ReadAdjustments(*form.geometry, Descend(node, a::el::avLst));
  return form;
}

}  // namespace qox::OOXML
