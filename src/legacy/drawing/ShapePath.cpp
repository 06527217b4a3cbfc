/*
 * Turns the vertices, segments and formulas of a shape into the text of a VML path and what
 * belongs to it. GetOwnPath feeds the segments to a PathWriter, which uses up the vertices in
 * order; PutOwnGeometry writes the coordinate space, formulas and text box. Both write a formula
 * as "@" and its index, so a path and its formulas have to come from the same options.
 */
#include "legacy/drawing/ShapePath.h"

#include "io/schema/office/v.h"

namespace qox::Legacy {

namespace {

constexpr uint16_t kLeft = 320, kTop = 321, kRight = 322, kBottom = 323, kPathKind = 324, kVertices = 325,
                   kSegments = 326, kFirstAdjustment = 327, kLastAdjustment = 336, kFormulas = 342, kTextBoxes = 343;
constexpr int32_t kUsualSize = 21600;
// In the order of the numbers in bits 13 to 15 of a segment. 6 and 7 have no name and write
// nothing.
enum Kind : uint8_t { lines, curves, move, close, end, other };

// Those with a number of their own, from 1 on: arcs of all kinds, quarters of ellipses, and what isn't filled or drawn
constexpr const char* kOthers[] = {"", "ae", "al", "at", "ar", "wa", "wr", "qx", "qy", "qb", "nf", "ns"};

std::string GetNumber(int32_t number) {
  // INT32_MIN + 3 is written "@3". Only the lowest 128 numbers are references; other negative ones
  // are coordinates.
  const bool is_formula = number < INT32_MIN + 128;
  return is_formula ? "@" + std::to_string(number - INT32_MIN) : std::to_string(number);
}

int32_t GetEdge(const ShapeOptions& options, uint16_t id) {
  // Without options the space is 21600 wide and high, from 0,0 on.
  return static_cast<int32_t>(options.Get(id, id == kRight || id == kBottom ? kUsualSize : 0));
}

std::string GetOperand(const ShapeOptions& options, uint16_t operand, bool is_name) {
  // A plain operand is signed: 0xFFFF is "-1".
  if (!is_name) return std::to_string(static_cast<int16_t>(operand));
  if (operand >= kLeft && operand <= kBottom) return std::to_string(GetEdge(options, operand));
  if (operand >= kFirstAdjustment && operand <= kLastAdjustment)
    return "#" + std::to_string(operand - kFirstAdjustment);
  constexpr std::pair<uint16_t, const char*> kNames[] = {
      {508, "lineDrawn"}, {1271, "pixelLineWidth"}, {1272, "pixelWidth"}, {1273, "pixelHeight"},
      {1276, "emuWidth"}, {1277, "emuHeight"},      {1278, "emuWidth2"},  {1279, "emuHeight2"}};
  // Must come before the formulas: 1271 and up are also above 0x400 and would else pass for
  // formulas. After it, 0x403 is "@3", and a name that isn't known is "0".
  for (const auto& [code, name] : kNames)
    if (code == operand) return name;
  constexpr uint16_t kFirstFormula = 0x400;
  return operand >= kFirstFormula ? "@" + std::to_string(operand - kFirstFormula) : "0";
}

std::string GetFormula(const ShapeOptions& options, ByteReader formula) {
  constexpr const char* kOperations[] = {"sum",      "prod", "mid",      "abs",     "min", "max",
                                         "if",       "mod",  "atan2",    "sin",     "cos", "cosatan2",
                                         "sinatan2", "sqrt", "sumangle", "ellipse", "tan"};
  const auto head = formula.Read<uint16_t>();
  const uint32_t operation = head & 0x1FFF;
  std::string text = operation < std::size(kOperations) ? kOperations[operation] : "val";
  // Bits 13 to 15 belong to the first, second and third operand. Head 0x2001 with 327, 1 and 2
  // gives "prod #0 1 2": operation 1, and only the first operand is a name.
  for (int i = 13; i < 16; ++i) text += " " + GetOperand(options, formula.Read<uint16_t>(), head >> i & 1);
  return text;
}

class PathWriter {
public:
  explicit PathWriter(Bytes vertices) : m_points(vertices) {}

  void Add(uint16_t segment) {
    // 0x2002 is kind 1 with count 2: two curves, which take six points. For lines and curves a
    // count of 0 is read as 1.
    const int kind = segment >> 13, count = segment & 0x1FFF;
    switch (kind) {
      case lines:
        return Add("l", std::max(count, 1));
      case curves:
        return Add("c", 3 * std::max(count, 1), 3);
      case move:
        return Add("m", 1);
      case close:
        m_path += "x";
        return;
      case end:
        m_path += "e";
        return;
      default:
        // 0xA702 is kind 5, code 7, 2 points: "qx" with two points. Codes outside the table are
        // passed over and take no vertices.
        if (const size_t code = segment >> 8 & 31; kind == other && code > 0 && code < std::size(kOthers))
          Add(kOthers[code], segment & 0xFF);
    }
  }
  void AddAll(uint32_t kind) {  // vertices without segments
    enum : uint32_t { open_lines, closed_lines, open_curves, closed_curves };
    Add("m", 1);
    // Counted after the move, which has taken the first vertex. Of 8 vertices 7 are left, and
    // curves use 6 of them, as each needs three. A kind above 3 is drawn as closed lines.
    const int left = static_cast<int>(m_points.count - m_next);
    const bool is_curved = kind == open_curves || kind == closed_curves;
    if (left > 2 || !is_curved) Add(is_curved ? "c" : "l", is_curved ? left / 3 * 3 : left);
    if (kind != open_lines && kind != open_curves) m_path += "x";
    m_path += "e";
  }
  std::string Take() { return std::move(m_path); }

private:
  // As many points as there are, in steps of so many
  void Add(const char* command, int count, int step = 1) {
    // If 9 points are asked for in steps of 3 and 7 are left, 6 are taken, so no curve is cut in
    // the middle.
    count = std::min(count, static_cast<int>(m_points.count - m_next)) / step * step;
    if (count == 0 && command[0] != 'n') return;  // what isn't filled or drawn has no points
    m_path += command;
    for (int i = 0; i < count; ++i, ++m_next) {
      ByteReader point(m_points[m_next]);
      const bool is_short = m_points.element_size < 8;
      // A comma follows each number but the last: the points 0,0 and 10,5 after "l" give
      // "l0,0,10,5". Numbers of 16 bits can't name formulas and are written as they are.
      for (const char* behind : {",", i + 1 < count ? "," : ""}) {
        const int32_t number = is_short ? point.Read<int16_t>() : point.Read<int32_t>();
        m_path += is_short ? std::to_string(number) : GetNumber(number);
        m_path += behind;
      }
    }
  }

  OptionArray m_points;
  // The first vertex not yet taken; it moves on across all segments.
  size_t m_next = 0;
  std::string m_path;
};

}  // namespace

std::string GetOwnPath(const ShapeOptions& options) {
  const Bytes vertices = options.GetData(kVertices);
  if (OptionArray(vertices).count == 0) return {};
  PathWriter writer(vertices);
  const OptionArray segments(options.GetData(kSegments));
  for (size_t i = 0; i < segments.count; ++i) writer.Add(ByteFields(segments[i]).Get<uint16_t>(0));
  // The kind of path matters only when there are no segments; if it is missing, 1 means closed
  // lines.
  if (segments.count == 0) writer.AddAll(options.Get(kPathKind, 1));
  return writer.Take();
}

void PutOwnGeometry(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options) {
  namespace v = XML::v;
  // 64 bits, as the distance between two edges of 32 bits may not fit into 32. The size is right
  // minus left: from 100 to 700 it is 600.
  const int64_t left = GetEdge(options, kLeft), top = GetEdge(options, kTop);
  tree.Set(shape, v::Shape::coordorigin, std::to_string(left) + "," + std::to_string(top));
  tree.Set(shape, v::Shape::coordsize,
           std::to_string(GetEdge(options, kRight) - left) + "," + std::to_string(GetEdge(options, kBottom) - top));
  const OptionArray formulas(options.GetData(kFormulas));
  const XML::Node* list = formulas.count ? &tree.Insert(shape, v::el::formulas) : nullptr;
  // One v:f for each formula, in order: "@3" means the fourth, so leaving one out would shift the
  // references after it.
  for (size_t i = 0; i < formulas.count; ++i)
    tree.Set(tree.Insert(*list, v::el::f), v::F::eqn, GetFormula(options, ByteReader(formulas[i])));
  const OptionArray boxes(options.GetData(kTextBoxes));
  if (boxes.count == 0 || boxes.element_size < 16) return;
  std::string box;
  // Only the first box is written, its four numbers of 32 bits in their stored order; each may be
  // a formula, as in "0,0,21600,@2".
  for (ByteReader sides(boxes[0].first(16)); !sides.AtEnd();)
    box += (box.empty() ? "" : ",") + GetNumber(sides.Read<int32_t>());
  tree.Set(tree.Insert(shape, v::el::path), v::Path::textboxrect, box);
}

}  // namespace qox::Legacy
