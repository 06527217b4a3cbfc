#include "ooxml/drawing/objects/ShapeForm.h"

#include <map>
#include <mutex>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/v.h"
#include "ooxml/shapes/VmlGeometry.h"

namespace qox::OOXML {

namespace a = XML::a;
namespace tok = XML::tok;

namespace {

// Shapes of one known type share their outline.
std::shared_ptr<const Geometry> FindOldGeometry(const XML::Node& type) {
  const std::optional<double> code = type.Get(XML::v::Shapetype::o_spt);
  if (!code) return ReadVmlGeometry(type);
  static std::mutex mutex;
  static std::map<double, std::shared_ptr<const Geometry>> known;
  const std::lock_guard lock(mutex);
  std::shared_ptr<const Geometry>& geometry = known[*code];
  if (!geometry) geometry = ReadVmlGeometry(type);
  return geometry;
}

}  // namespace

ShapeForm FindForm(const DrawingObject& object) {
  const XML::Node* node = object.look.geometry;
  ShapeForm form;
  if (node && node->GetName() == XML::v::el::shapetype) {
    form.geometry = FindOldGeometry(*node);
    form.adjustments = ReadVmlAdjustments(*node, nullptr, {});
    if (form.geometry) return form;
  }
  if (node && node->GetName() == a::el::custGeom) form.geometry = ReadGeometry(*node);
  if (node && !form.geometry) form.geometry = PresetGeometry(node->Get(a::PresetGeometry2D::prst).value_or(tok::rect));
  if (!form.geometry) form.geometry = PresetGeometry(tok::rect);
  form.adjustments = ReadAdjustments(*form.geometry, Descend(node, a::el::avLst));
  return form;
}

}  // namespace qox::OOXML
