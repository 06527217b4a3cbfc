/*
 * Rebuilds a table from a group of loose shapes. TableWriter first sorts the members into cells
 * and lines by their shape types, then takes the distinct sides of the cells as the edges of
 * columns and rows. A cell goes into the slot where its top left corner lies, and its spans follow
 * from where its other sides lie. Borders are found by comparing the sides of a cell with the
 * lines. All this is done in the units of the group, and only sizes are turned into EMU as they
 * are written.
 */
#include "legacy/slides/parts/OldSlideTable.h"

#include <algorithm>
#include <map>
#include <set>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "legacy/shapes/ShapeTypes.h"
#include "legacy/slides/shapes/OldSlideShapes.h"
#include "legacy/slides/shapes/SlidePlace.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace p = XML::p;
namespace tok = XML::tok;
using XML::Node;

constexpr size_t kMostSlots = 20000;           // of columns times rows; programs offer 75 of each
constexpr size_t kMostComparisons = 10000000;  // of cells and lines: tables with more have no borders

// Points into the records of the group, which have to outlive the writer.
struct Member {
  const OfficeRecord* container;
  SlideArea area;
};

// Edges of columns or rows
class Edges {
public:
  // The set has sorted the places and dropped duplicates, which the binary search in Find relies
  // on.
  explicit Edges(std::set<int64_t> places) : m_places(places.begin(), places.end()) {}

  // The check for no edges keeps size() - 1 from wrapping around.
  size_t CountGaps() const { return m_places.empty() ? 0 : m_places.size() - 1; }
  int64_t GetSize(size_t gap) const { return m_places[gap + 1] - m_places[gap]; }
  // Exact for sides of cells, as these are the edges themselves. With edges 0, 100 and 300, the
  // place 300 has index 2.
  size_t Find(int64_t place) const {
    return static_cast<size_t>(std::ranges::lower_bound(m_places, place) - m_places.begin());
  }

private:
  std::vector<int64_t> m_places;
};

class TableWriter {
public:
  TableWriter(XML::Tree& tree, const OfficeRecord& group, const SlideTextSource& source)
      : m_tree(tree), m_source(source) {
    if (const OfficeRecord* own = group.Child(RecordType::shape_container)) ReadScale(*own);
    for (const OfficeRecord& container : group.Children(RecordType::shape_container)) {
      const OfficeRecord* shape = container.Child(RecordType::shape);
      const auto area = ReadChildArea(container);
      // Members need a shape record and a sound child anchor. This also leaves out the shape of
      // the group itself when it lies directly on the slide and has no such anchor.
      if (!shape || !area) continue;
      const uint16_t code = shape->instance;
      if (code == e_shape_line)
        m_lines.push_back({&container, *area});
      else if (code == e_shape_rectangle || code == e_shape_text_box || code == e_shape_picture_frame)
        m_cells.push_back({&container, *area});
    }
  }

  void Write(const Node& table) {
    // Neighbours share an edge: cells from 0 to 100 and from 100 to 300 give the edges 0, 100 and
    // 300, so two columns.
    std::set<int64_t> across, down;
    for (const auto& [container, area] : m_cells) {
      across.insert({area.left, area.right});
      down.insert({area.top, area.bottom});
    }
    const Edges columns(std::move(across)), rows(std::move(down));
    // Cells that share no edges make the grid grow with the square of their number: 72 of them can
    // have 143 columns and 143 rows, which is 20449 slots. Such a table keeps its frame but gets
    // no grid and no rows.
    if (columns.CountGaps() * rows.CountGaps() > kMostSlots) return;
    std::map<std::pair<size_t, size_t>, const Member*> cells;  // row, column
    // The first of several cells with the same corner stays. The pointers hold because m_cells no
    // longer changes after the constructor.
    for (const Member& cell : m_cells)
      cells.try_emplace({rows.Find(cell.area.top), columns.Find(cell.area.left)}, &cell);

    const Node& grid = m_tree.Insert(table, a::el::tblGrid);
    for (size_t i = 0; i < columns.CountGaps(); ++i)
      m_tree.Set(m_tree.Insert(grid, a::el::gridCol), a::TableCol::w, ToEmu(columns.GetSize(i), m_across));
    for (size_t row = 0; row < rows.CountGaps(); ++row) {
      const Node& node = m_tree.Insert(table, a::el::tr);
      constexpr int64_t kNoHeight = 53;  // up to it, the text decides
      const int64_t height = rows.GetSize(row);
      // The limit is in units of the group, before scaling. At the usual scale 53 units give 0,
      // while 54 give 85725 EMU.
      m_tree.Set(node, a::TableRow::h, height <= kNoHeight ? 0 : ToEmu(height, m_down));
      for (size_t column = 0; column < columns.CountGaps(); ++column) {
        const Node& cell = m_tree.Insert(node, a::el::tc);
        const auto found = cells.find({row, column});
        if (found == cells.end()) continue;
        const SlideArea& area = found->second->area;
        // The number of gaps between two sides. With edges 0, 100 and 300, a cell from 0 to 300
        // begins in column 0 and has a width of 2 - 0 = 2.
        const size_t width = columns.Find(area.right) - column, length = rows.Find(area.bottom) - row;
        if (width > 1) m_tree.Set(cell, a::TableCell::gridSpan, static_cast<int32_t>(width));
        if (length > 1) m_tree.Set(cell, a::TableCell::rowSpan, static_cast<int32_t>(length));
        WriteCell(cell, *found->second);
      }
    }
  }

private:
  static XML::Emu ToEmu(int64_t units, double scale) {
    return static_cast<XML::Emu>(static_cast<double>(units) * scale);
  }

  // Cells lie where the group counts them, which may be stretched on the slide.
  void ReadScale(const OfficeRecord& own) {
    const OfficeRecord* bounds = own.Child(RecordType::group_bounds);
    // A group inside another one has a child anchor, in units of the outer group. That says
    // nothing about EMU, so the usual scale stays.
    const auto place = ReadChildArea(own) ? std::nullopt : ReadSlideArea(own);
    if (!bounds || !place) return;
    const ByteFields fields(bounds->body);
    const auto get_size = [&fields](size_t side) {
      // Subtracts as double, since the difference of two 32 bit sides may not fit into 32 bits.
      return static_cast<double>(fields.Get<int32_t>(side + 8)) - fields.Get<int32_t>(side);
    };
    const double width = get_size(0), height = get_size(4);
    // Sizes of zero or less keep the usual scale, which avoids a division by zero and columns
    // without width. A group that counts 1000 units and lies on 1828800 EMU has 1828.8 EMU to the
    // unit.
    if (width > 0 && place->right > place->left) m_across = static_cast<double>(place->right - place->left) / width;
    if (height > 0 && place->bottom > place->top) m_down = static_cast<double>(place->bottom - place->top) / height;
  }

  void WriteCell(const Node& cell, const Member& member) {
    using Cell = a::TableCellProperties;
    const ShapeOptions options(*member.container);
    // The text goes before a:tcPr, as the schema orders the children of a:tc.
    WriteSlideTextBody(m_tree, m_tree.Insert(cell, a::el::txBody), *member.container, options, SlideTextType::other,
                       m_source);
    const Node& properties = m_tree.Insert(cell, a::el::tcPr);
    constexpr std::pair<uint16_t, XML::Attribute<XML::Emu>> kMargins[] = {
        {129, Cell::marL}, {130, Cell::marT}, {131, Cell::marR}, {132, Cell::marB}};
    // Margins are in EMU already and are not scaled with the group. One that is missing is not
    // written, so the default of the format applies.
    for (const auto& [id, attribute] : kMargins)
      if (const auto margin = options.Get(id)) m_tree.Set(properties, attribute, static_cast<int32_t>(*margin));
    constexpr uint16_t kAnchor = 135, kIsFilled = 443;
    constexpr XML::Token kAnchors[] = {tok::t, tok::ctr, tok::b};
    // Values from 3 to 5 repeat the three heights of 0 to 2, so 4 gives ctr like 1.
    if (const auto anchor = options.Get(kAnchor); anchor && *anchor < 6)
      m_tree.Set(properties, Cell::anchor, kAnchors[*anchor % 3]);
    // Borders have to precede the fill in a:tcPr.
    WriteBorders(properties, member.area);
    if (options.GetFlag(kIsFilled, false)) WriteFill(m_tree, properties, options, m_source.slide.GetLookSource());
  }

  // The last line that lies on all of an edge counts.
  void WriteBorders(const Node& properties, const SlideArea& cell) {
    // Sides as areas without width or without height, in the order of kNames. That is also the
    // order the schema asks for.
    const SlideArea edges[] = {{cell.left, cell.top, cell.left, cell.bottom},
                               {cell.right, cell.top, cell.right, cell.bottom},
                               {cell.left, cell.top, cell.right, cell.top},
                               {cell.left, cell.bottom, cell.right, cell.bottom}};
    constexpr XML::Name kNames[] = {a::el::lnL, a::el::lnR, a::el::lnT, a::el::lnB};
    // Each cell looks at each line four times, so the work grows with this product. Beyond the
    // limit no border elements are written at all, not even empty ones.
    if (m_cells.size() * m_lines.size() > kMostComparisons) return;
    for (size_t i = 0; i < std::size(edges); ++i) {
      const SlideArea& edge = edges[i];
      const Member* found = nullptr;
      for (const Member& line : m_lines) {
        const SlideArea& area = line.area;
        // The line has to run in the direction of the edge and may be longer. One at 100 from 0 to
        // 400 is the left border of a cell that begins at 100 and reaches from 0 to 200. Places
        // must match exactly, without tolerance.
        if (area.left <= edge.left && area.right >= edge.right && area.top <= edge.top && area.bottom >= edge.bottom &&
            (edge.left == edge.right ? area.left == area.right : area.top == area.bottom))
          found = &line;
      }
      const Node& border = m_tree.Insert(properties, kNames[i]);
      if (found)
        WriteLineInto(m_tree, border, ShapeOptions(*found->container), m_source.slide.GetLookSource());
      else
        m_tree.Insert(border, a::el::noFill);
    }
  }

  XML::Tree& m_tree;
  const SlideTextSource& m_source;
  std::vector<Member> m_cells, m_lines;
  // ReadScale replaces these when the group tells its true size. The second value copies the
  // first, so their order matters.
  double m_across = 914400 / 576.0, m_down = m_across;  // EMU of a unit
};

}  // namespace

void WriteSlideTable(XML::Tree& tree, const Node& parent, const OfficeRecord& group, const SlideTextSource& source) {
  const OfficeRecord* own = group.Child(RecordType::shape_container);
  // The shape of the group gives the frame its number and place. Without it nothing is written.
  if (!own) return;
  const Node& frame = tree.Insert(parent, p::el::graphicFrame);
  const Node& about = tree.Insert(frame, p::el::nvGraphicFramePr);
  tree.Set(tree.Insert(about, p::el::cNvPr), a::NonVisualDrawingProps::id, SlideShapeData::Read(*own).id);
  WritePlace(tree, frame, p::el::xfrm, *own, ShapeOptions(*own));
  const Node& data = tree.Insert(tree.Insert(frame, a::el::graphic), a::el::graphicData);
  const Node& table = tree.Insert(data, a::el::tbl);
  // Precedes the grid and the rows, which Write appends to the same node.
  tree.Insert(table, a::el::tblPr);
  TableWriter(tree, group, source).Write(table);
}

}  // namespace qox::Legacy
