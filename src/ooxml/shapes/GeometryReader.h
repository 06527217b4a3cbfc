// Reads geometries from the texts that state them. In the table of presets, resources/presets/preset-shapes.txt, a line
// says one thing:
//
//   shape roundRect adj=16667       the name, and its adjustments
//   x1=*/ ss a 100000               a guide: a formula with a name
//   text il il ir ib                the room for text
//   path 21600 none nostroke Ml,x1 Ax1,cd2 cd4,x1 Lx2,t Z
//
// The number is the side of the path's own space, `none` means not filled; words for shades are passed over. Numbers
// may be names of guides. M, L, C, Q, A and Z are moveTo, lnTo, cubicBezTo, quadBezTo, arcTo (hR,stAng swAng,wR) and
// close.
#pragma once

#include <unordered_map>

#include "ooxml/shapes/Geometry.h"

namespace qox::OOXML {

struct OperationRow {
  StringRef name;
  Geometry::Operation operation;
  uint8_t operand_count;
};
const OperationRow* FindOperation(StringRef name);  // in DrawingML or VML; null: there is none

struct Guide {
  StringRef name, formula;
};

// Knows what names mean while a geometry is read. A name can be given twice: what stands between sees the first value.
class GeometryReader {
public:
  using Slot = Geometry::Slot;

  explicit GeometryReader(Geometry& geometry) : m_geometry(geometry) {}

  void AddAdjustment(StringRef name, double value);
  void AddGuides(std::vector<Guide> guides);
  Slot Read(StringRef formula);  // or a number, or a name

private:
  std::optional<Slot> FindOperand(StringRef word);
  std::optional<Slot> FindName(StringRef name);
  Slot AddConstant(double value);
  Slot AddFormula(const Geometry::Formula& formula);
  void ReadGuide(size_t index);

  Geometry& m_geometry;
  std::unordered_map<std::string_view, Slot> m_slots;
  std::vector<Guide> m_guides;
  std::vector<bool> m_is_begun;                             // of each guide
  std::unordered_map<std::string_view, size_t> m_by_names;  // the first guide of each name
  int m_depth = 0;
};

}  // namespace qox::OOXML
