/*
 * Turns the records of an old chart into a chart part of a drawing. AddChart makes the part, links
 * the pictures of its fills at once and gives it a function that writes the XML through a
 * ChartWriter. The writer reads the records into a tree and goes through title, plot, legend,
 * general settings, frame and usual font, leaving lines, fills and fonts to the chart's look and
 * the axes to OldAxes. GetChartSize reads the same records just for the size.
 */
#include "legacy/excel/chart/frame/OldChart.h"

#include "io/schema/office/Tokens.h"
#include "legacy/excel/chart/ChartSetting.h"
#include "legacy/excel/chart/frame/OldAxes.h"
#include "legacy/excel/chart/series/OldChartGroups.h"
#include "legacy/excel/looks/PictureLinks.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace c = XML::c;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

// In the order in which both PutEdges and PutLayout find the four numbers, so an index here is
// also an index there. The first two are places, the last two sizes.
constexpr struct {
  XML::Name mode, part;
} kParts[] = {{c::el::xMode, c::el::x}, {c::el::yMode, c::el::y}, {c::el::wMode, c::el::w}, {c::el::hMode, c::el::h}};

// Serves for one chart and one call of Write, which moves the tree out. Workbook and pictures are
// held by reference and must outlive it; the record pointers passed around between the methods
// lead into m_part.
class ChartWriter {
public:
  ChartWriter(const OldWorkbook& workbook, Bytes records, const PictureLinks& pictures)
      : m_workbook(workbook), m_part(ReadChart(records)), m_look(workbook, pictures) {}

  Tree Write(const std::string& shapes) {  // the id of their part
    const Node& space = m_tree.Insert(m_tree.Root(), c::el::chartSpace);
    if (!shapes.empty()) m_tree.Set(m_tree.Insert(space, c::el::userShapes), c::RelId::r_id, shapes);
    const Node& node = m_tree.Insert(space, c::el::chart);
    if (m_workbook.CountsFrom1904()) PutSetting(m_tree, space, c::el::date1904, true);
    PutSetting(m_tree, space, c::el::roundedCorners, false);
    const Node& area = m_tree.Insert(node, c::el::plotArea);
    const ChartRecord* chart = m_part.Child(ChartId::chart);
    // Records without a chart still give a document with an empty plot area. The move is needed
    // because m_tree is a member, which a plain return would copy.
    if (!chart) return std::move(m_tree);
    PutTitle(node, *chart);
    PutPlot(area, *chart);
    PutLegend(node, *chart);
    PutProperties(node, *chart);
    // No usual look is given, so a chart without a frame gets neither fill nor border.
    m_look.PutFrame(m_tree, space, chart->Child(ChartId::frame));
    PutUsualFont(space, *chart);
    return std::move(m_tree);
  }

private:
  // A title without a text of its own is the name of the only series.
  static bool TakesNameOfSeries(const ChartRecord& chart, const ChartRecord& label) {
    constexpr uint16_t kIsAutomatic = 1 << 4, kIsDeleted = 1 << 6;
    // The automatic bit must be set and the deleted one clear: 0x10 passes, 0x50 doesn't.
    if ((label.Get<uint16_t>(24) & (kIsAutomatic | kIsDeleted)) != kIsAutomatic) return false;
    const std::vector<const ChartRecord*> series = chart.Children(ChartId::series);
    return series.size() == 1 && series[0]->Child(ChartId::text);
  }

  void PutTitle(const Node& node, const ChartRecord& chart) {
    constexpr uint16_t kOfChart = 1;
    for (const ChartRecord* label : chart.Children(ChartId::label)) {
      const ChartRecord* link = label->Child(ChartId::link);
      if (!link || link->Get<uint16_t>(0) != kOfChart) continue;
      const Node& title = m_tree.Insert(node, c::el::title);
      const bool has_text = m_look.PutText(m_tree, title, *label);
      // The title is made before it is known whether it will say something. If neither a text nor
      // the name of a series fits, it is taken back and the next label is tried.
      if (!has_text && !TakesNameOfSeries(chart, *label)) {
        m_tree.Remove(title);
        continue;
      }
      // The reader of the chart fills in the name itself, so just the font is stated. A text of
      // its own already brought its fonts along.
      if (!has_text) m_look.PutFont(m_tree, title, *label);
      PutSetting(m_tree, title, c::el::overlay, false);
      return m_look.Put(m_tree, title, label->Child(ChartId::frame));
    }
    // Reached when no label gave a title. Without this a reader may show the name of an only
    // series as one.
    PutSetting(m_tree, node, c::el::autoTitleDeleted, true);
  }

  void PutPlot(const Node& area, const ChartRecord& chart) {
    // One for the whole chart, as the groups of both pairs take their series from it.
    OldChartData data(m_workbook, m_part);
    OldChartGroups groups(chart, data, m_look);
    const std::vector<const ChartRecord*> pairs = chart.Children(ChartId::axes);
    // Runs on across both pairs, so a group of the second pair doesn't repeat a number of the
    // first.
    uint32_t group_number = 0;
    for (uint32_t i = 0; i < std::min<size_t>(pairs.size(), 2); ++i) {
      const OldAxes axes(*pairs[i], i, m_look);
      const std::vector<const ChartRecord*> own = pairs[i]->Children(ChartId::group);
      // A pair without groups would have axes that nothing lies on, so it is left out whole.
      if (own.empty()) continue;
      // The groups name the ids that Put then gives to the axes, so both must come from the same
      // OldAxes.
      for (const ChartRecord* group : own) groups.Put(m_tree, area, *group, group_number++, axes.GetIds());
      axes.Put(m_tree, area);
    }
    if (pairs.empty()) return;
    PutPlace(area, chart, *pairs[0]);
    PutDataTable(area, chart);
    // The frame of the first pair belongs to the plot area only if the record for it is there.
    if (pairs[0]->Child(ChartId::plot_area)) m_look.Put(m_tree, area, pairs[0]->Child(ChartId::frame));
  }

  void PutPlace(const Node& area, const ChartRecord& chart, const ChartRecord& axes) {
    constexpr uint16_t kHasPlace = 1 << 3;
    constexpr size_t kModes = 26;
    const ChartRecord* properties = chart.Child(ChartId::properties);
    // Without the flag the place is automatic, and a stored one is ignored.
    if (!properties || !(properties->Get<uint16_t>(0) & kHasPlace)) return;
    // The layout of later editions wins when it exists, even if it then turns out to be automatic
    // and writes nothing.
    if (const ChartRecord* layout = chart.Child(ChartId::plot_layout))
      return PutLayout(area, *layout, kModes, layout->Get<uint16_t>(16) & 1);
    const ChartRecord* place = axes.Child(ChartId::place);
    if (!place) return;
    const ChartRecord* group = axes.Child(ChartId::group);  // with what stands at the axes, but for pies
    // The numbers begin behind the first four bytes of the record.
    PutEdges(area, *place, 4, group && group->Child(ChartId::pie));
  }

  // Left, top, width and height in 1/4000 of the chart, as all editions have them: 32 bits each
  void PutEdges(const Node& parent, const ChartRecord& holder, size_t offset, bool is_inner) {
    constexpr double kWhole = 4000;
    // The numbers are four bytes apart, of which the first two are read: 2000 gives 0.5, half of
    // the chart.
    const auto get = [&](size_t number) { return holder.Get<int16_t>(offset + 4 * number) / kWhole; };
    // Without a positive width and height no layout is written, which leaves the place to the
    // reader.
    if (!(get(2) > 0) || !(get(3) > 0)) return;
    const Node& node = m_tree.Insert(m_tree.Insert(parent, c::el::layout), c::el::manualLayout);
    PutSetting(m_tree, node, c::el::layoutTarget, is_inner ? tok::inner : tok::outer);
    for (size_t i = 0; i < std::size(kParts); ++i) {
      // Left and top are measured from the edge. Width and height get no mode, as an edge there
      // would make them the right and bottom sides.
      if (i < 2) PutSetting(m_tree, node, kParts[i].mode, tok::edge);
      PutSetting(m_tree, node, kParts[i].part, get(i));
    }
  }

  // Of later editions: four modes of 16 bits, 0 automatic and 2 an edge, then the parts of the chart as numbers
  void PutLayout(const Node& parent, const ChartRecord& layout, size_t offset, bool is_inner) {
    constexpr uint16_t kEdge = 2;
    // Reads the four modes as one number: if it is 0, they are all automatic and no empty layout
    // is written.
    if (!layout.Get<uint64_t>(offset)) return;
    const Node& node = m_tree.Insert(m_tree.Insert(parent, c::el::layout), c::el::manualLayout);
    PutSetting(m_tree, node, c::el::layoutTarget, is_inner ? tok::inner : tok::outer);
    for (size_t i = 0; i < std::size(kParts); ++i) {
      const auto mode = layout.Get<uint16_t>(offset + 2 * i);
      if (!mode) continue;
      PutSetting(m_tree, node, kParts[i].mode, mode == kEdge ? tok::edge : tok::factor);
      // The modes take eight bytes and the numbers follow as doubles. With the modes at 26, left
      // is at 34 and height at 58.
      PutSetting(m_tree, node, kParts[i].part, layout.Get<double>(offset + 8 + 8 * i));
    }
  }

  void PutDataTable(const Node& area, const ChartRecord& chart) {
    constexpr XML::Name kShown[] = {c::el::showHorzBorder, c::el::showVertBorder, c::el::showOutline, c::el::showKeys};
    const ChartRecord* table = chart.Child(ChartId::data_table);
    if (!table) return;
    const Node& node = m_tree.Insert(area, c::el::dTable);
    // Bit by bit in the order of the names: 5 shows the horizontal borders and the outline, but
    // neither the vertical borders nor the keys.
    for (size_t i = 0; i < std::size(kShown); ++i)
      PutSetting(m_tree, node, kShown[i], bool(table->Get<uint16_t>(0) >> i & 1));
    const ChartRecord* legend = table->Child(ChartId::legend);
    if (const ChartRecord* label = legend ? legend->Child(ChartId::label) : nullptr)
      m_look.PutFont(m_tree, node, *label);
  }

  // It belongs to the first group.
  void PutLegend(const Node& node, const ChartRecord& chart) {
    const ChartRecord* legend = nullptr;
    for (const ChartRecord* axes : chart.Children(ChartId::axes))
      for (const ChartRecord* group : axes->Children(ChartId::group))
        if (!legend) legend = group->Child(ChartId::legend);
    if (!legend) return;
    constexpr XML::Token kSides[] = {tok::b, tok::tr, tok::t, tok::r, tok::l};
    constexpr uint8_t kFree = 7;
    constexpr size_t kModes = 18;
    const ChartRecord* layout = legend->Child(ChartId::layout);
    // The layout keeps the side in bits 1 to 3: a stored 6 gives 3, the right. Otherwise it is a
    // byte of the legend itself.
    const int side = layout ? layout->Get<uint16_t>(16) >> 1 & 7 : legend->Get<uint8_t>(16);
    const Node& own = m_tree.Insert(node, c::el::legend);
    // A side is written in either case. Those without a name, such as 7 for a free place, become
    // the right.
    PutSetting(m_tree, own, c::el::legendPos, side < std::ssize(kSides) ? kSides[side] : tok::r);
    if (layout)
      PutLayout(own, *layout, kModes, false);
    else if (side == kFree)
      PutEdges(own, *legend, 0, false);
    // Counts series with and without an entry, so the index of a hidden entry is the place of its
    // series in the chart.
    uint32_t number = 0;
    for (const ChartRecord* series : chart.Children(ChartId::series)) {
      const ChartRecord* entry = series->Child(ChartId::legend_entry);
      if (entry && entry->Get<uint16_t>(2) & 1) {
        const Node& hidden = m_tree.Insert(own, c::el::legendEntry);
        PutSetting(m_tree, hidden, c::el::idx, number);
        PutSetting(m_tree, hidden, c::el::delete_, true);
      }
      ++number;
    }
    PutSetting(m_tree, own, c::el::overlay, false);
    // A legend without a frame is white with a black line, unlike the chart around it.
    m_look.PutFrame(m_tree, own, legend->Child(ChartId::frame), {0xFFFFFF, 0});
    if (const ChartRecord* label = legend->Child(ChartId::label)) m_look.PutFont(m_tree, own, *label);
  }

  void PutProperties(const Node& node, const ChartRecord& chart) {
    constexpr XML::Token kBlanks[] = {tok::gap, tok::zero, tok::span};
    const ChartRecord* properties = chart.Child(ChartId::properties);
    if (!properties) return;
    PutSetting(m_tree, node, c::el::plotVisOnly, bool(properties->Get<uint16_t>(0) & 2));
    const auto blanks = properties->Get<uint8_t>(2);
    // A value above 2 is left out.
    if (blanks < std::size(kBlanks)) PutSetting(m_tree, node, c::el::dispBlanksAs, kBlanks[blanks]);
  }

  // That of all texts which say nothing: the label behind the last record for usual ones
  void PutUsualFont(const Node& space, const ChartRecord& chart) {
    const ChartRecord* usual = nullptr;
    // Starts at 1 because each step looks at the record before. It doesn't stop at a match, so a
    // later pair replaces an earlier one.
    for (size_t i = 1; i < chart.children.size(); ++i)
      if (chart.children[i].record.id == ChartId::label && chart.children[i - 1].record.id == ChartId::usual_text)
        usual = &chart.children[i];
    if (usual) m_look.PutFont(m_tree, space, *usual);
  }

  const OldWorkbook& m_workbook;
  const ChartRecord m_part;
  const OldChartLook m_look;
  Tree m_tree;
};

void LinkPictures(const ChartRecord& record, opc::Part& part, WorkbookPictures& pictures, PictureLinks& links) {
  constexpr uint16_t kFillPicture = 390;
  // Goes down through the whole tree, since fills stand at different depths, in frames as well as
  // in formats of series. PutFill later looks up the same options in these links.
  for (const ChartRecord& child : record.children) LinkPictures(child, part, pictures, links);
  if (record.record.id != ChartId::drawn_fill) return;
  const RecordTree tree(record.record.body);
  if (const OfficeRecord* options = tree.GetRoot().Child(RecordType::options))
    links.Add(part, pictures, ShapeOptions::FromRecord(*options), kFillPicture);
}

}  // namespace

std::string AddChart(opc::Part& drawing, const std::shared_ptr<const OldWorkbook>& workbook, Bytes records,
                     WorkbookPictures& pictures, const AddChartShapes& add_shapes) {
  std::string id;
  opc::Part& part = AddPart(drawing, PartKind::chart, &id);
  PictureLinks links;
  LinkPictures(ReadChart(records), part, pictures, links);
  // The function may run after this one has returned, so it holds its own share of the workbook
  // and owns the links that the writer refers to. The shapes are added right here, while it is
  // made; just their id is kept for Write.
  part.SetMaker([workbook, records, links = std::move(links), shapes = add_shapes(part)] {
    return ChartWriter(*workbook, records, links).Write(shapes);
  });
  return id;
}

OldChartSize GetChartSize(Bytes records) {
  // The sizes have 16 bits behind the point: 23592960 gives 360. Without a chart record the size
  // is a default one.
  constexpr double kFixedPoint = 65536;
  const ChartRecord part = ReadChart(records);
  const ChartRecord* chart = part.Child(ChartId::chart);
  if (!chart) return {};
  return {chart->Get<int32_t>(8) / kFixedPoint, chart->Get<int32_t>(12) / kFixedPoint};
}

}  // namespace qox::Legacy
