/*
 * Builds the drawing parts of a sheet, of a chart and of a sheet that is itself a chart. Add and
 * AddOverChart first link the pictures of the shapes, then give the part a maker that keeps the
 * drawing alive; the maker runs a SheetDrawingWriter, which goes through the shapes and returns
 * the XML tree. Picture links and chart ids have to be in the OldSheetDrawing before that, because
 * the writer only reads them. Shapes from the record tree pass through WriteObject, which picks
 * group, chart, picture or plain shape; objects older than that tree go straight to WriteShape.
 */
#include "legacy/excel/drawing/OldSheetDrawing.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cdr.h"
#include "io/schema/office/xdr.h"
#include "legacy/drawing/DrawingLook.h"
#include "legacy/drawing/OldWordArt.h"
#include "legacy/excel/chart/frame/OldChart.h"
#include "legacy/excel/drawing/OldShapeText.h"
#include "legacy/excel/file/OldValues.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace xdr = XML::xdr;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

constexpr StringRef kOldFile = "[b2x]";  // tells readers that column offsets count 1/1024 of a column
constexpr double kEmuPerPoint = 12700;

namespace option {
enum : uint16_t {
  letters = 192,
  first_crop = 256,  // top, bottom, left, right
  picture = 260,
  brightness = 265,
  fill_colour = 385,
  fill_picture = 390,
  is_filled = 443,
  line_colour = 448,
  line_picture = 453,
  line_width = 459,
  line_dashes = 462,
  has_line = 508,
  is_hidden = 958,
};
}  // namespace option

// Options, code and flags in one place, so that an older object, which has no container, can be
// filled in by hand and still go through WriteShape. The container is borrowed and must outlive
// the shape.
struct Shape {
  Shape() = default;
  explicit Shape(const OfficeRecord& container) : container(&container), options(container) {
    const OfficeRecord* record = container.Child(RecordType::shape);
    if (!record) return;
    code = record->instance;
    // The first four bytes are the shape's number; the flags follow at byte 4.
    flags = ByteFields(record->body).Get<uint32_t>(4);
  }
  // Shifts bind tighter than &, so this tests flags & 64.
  bool IsMirrored() const { return flags & 1 << 6; }
  bool IsUpsideDown() const { return flags & 1 << 7; }
  bool IsConnector() const { return flags & 1 << 8; }
  // Type and letters are both needed: without letters such a shape is written as a plain one and
  // may still get the text of its text box.
  bool IsWordArt() const {
    const ShapeType* type = FindShapeType(code);
    return type && type->IsWordArt() && options.Has(option::letters);
  }
  bool IsPicture() const { return options.Get(option::picture, 0) != 0; }

  const OfficeRecord* container = nullptr;  // null: it is older
  ShapeOptions options;
  uint16_t code = 0;
  uint32_t flags = 0;
};

void PutText(Tree& tree, const Node& parent, XML::Name name, int64_t number) {
  tree.SetText(tree.Insert(parent, name), std::to_string(number));
}

void PutChart(Tree& tree, const Node& parent, uint32_t number, const std::string& id) {
  const Node& frame = tree.Insert(parent, xdr::el::graphicFrame);
  const Node& about = tree.Insert(frame, xdr::el::nvGraphicFramePr);
  const Node& name = tree.Insert(about, xdr::el::cNvPr);
  tree.Set(name, a::NonVisualDrawingProps::id, number);
  tree.Set(name, a::NonVisualDrawingProps::name, kOldFile);
  tree.Insert(about, xdr::el::cNvGraphicFramePr);
  const Node& place = tree.Insert(frame, xdr::el::xfrm);
  tree.Set(tree.Insert(place, a::el::off), a::Point2D::x, 0);
  tree.Set(tree.Insert(place, a::el::ext), a::PositiveSize2D::cx, 0);
  const Node& data = tree.Insert(tree.Insert(frame, a::el::graphic), a::el::graphicData);
  // The uri tells readers what kind of content follows; the chart itself is a part of its own,
  // reached through the relationship id.
  tree.Set(data, a::GraphicalObjectData::uri, "http://schemas.openxmlformats.org/drawingml/2006/chart");
  tree.Set(tree.Insert(data, XML::c::el::chart), XML::c::RelId::r_id, id);
}

}  // namespace

// One time through the shapes
class SheetDrawingWriter {
public:
  explicit SheetDrawingWriter(const OldSheetDrawing& drawing)
      : m_drawing(drawing), m_source(drawing.m_pictures.MakeSource(*drawing.m_workbook)) {}

  // Later anchors lie over earlier ones, so older objects end up beneath the shapes of the tree.
  // The tree is moved out at the end, which is why a writer serves for one call.
  Tree Write() {
    const Node& root = m_tree.Insert(m_tree.Root(), xdr::el::wsDr);
    for (const OldObject& object : m_drawing.m_objects.GetAll())
      if (!object.older.empty()) WriteOlder(root, object);
    for (const OfficeRecord* object : ListObjects()) WriteAnchored(root, *object);
    return std::move(m_tree);
  }

  Tree WriteOverChart() {
    const Node& root = m_tree.Insert(m_tree.Root(), XML::c::el::userShapes);
    for (const OfficeRecord* object : ListObjects()) WriteOverChart(root, *object);
    return std::move(m_tree);
  }

private:
  // Lists the topmost shapes and groups only; what lies inside a group is reached through
  // WriteGroup. Without a group container the list is empty.
  std::vector<const OfficeRecord*> ListObjects() const {
    std::vector<const OfficeRecord*> objects;
    const OfficeRecord* group = m_drawing.m_objects.GetRoot().Child(RecordType::group_container);
    if (!group) return objects;
    bool is_first = true;  // stands for the sheet itself
    for (const OfficeRecord& child : group->Children())
      if (child.IsContainer() && !std::exchange(is_first, false)) objects.push_back(&child);
    return objects;
  }

  // A group has its anchor, object and options in its first shape. Null when a group has no shape,
  // which callers must check.
  static const OfficeRecord* FindHead(const OfficeRecord& record) {  // of a group its first shape
    return record.type == RecordType::group_container ? record.Child(RecordType::shape_container) : &record;
  }

  void WriteAnchored(const Node& root, const OfficeRecord& record) {
    const OfficeRecord* head = FindHead(record);
    const OfficeRecord* place = head ? head->Child(RecordType::client_anchor) : nullptr;
    const OldObject* object = head ? m_drawing.m_objects.FindObject(*head) : nullptr;
    // A missing head leaves place null too, so behind this line head can be followed. Notes are
    // not written as shapes.
    if (!place || (object && object->kind == OldObject::e_note)) return;
    // Asked before the anchor is inserted, since otherwise an empty one would stay behind.
    // WriteObject asks again for the shapes within groups, which do not come through here.
    if (ShapeOptions(*head).GetFlag(option::is_hidden, false)) return;
    const Node& anchor = m_tree.Insert(root, xdr::el::twoCellAnchor);
    // One reader goes through the whole record: flags, then the upper left corner, then the lower
    // right one. The calls below have to keep this order.
    ByteReader reader = place->Read();
    constexpr XML::Token kMoves[] = {tok::absolute, tok::oneCell, tok::absolute, tok::twoCell};
    m_tree.Set(anchor, xdr::TwoCellAnchor::editAs, kMoves[reader.Read<uint16_t>() & 3]);
    WriteCorner(m_tree.Insert(anchor, xdr::el::from), reader);
    WriteCorner(m_tree.Insert(anchor, xdr::el::to), reader);
    WriteObject(anchor, record);
    const Node& data = m_tree.Insert(anchor, xdr::el::clientData);
    // Printing is the default of the attribute, so it is written only when it is off.
    if (object && !object->is_printed) m_tree.Set(data, xdr::AnchorClientData::fPrintsWithSheet, false);
  }

  void WriteOverChart(const Node& root, const OfficeRecord& record) {
    constexpr double kWhole = 4000;
    const OfficeRecord* head = FindHead(record);
    const OfficeRecord* place = head ? head->Child(RecordType::client_anchor) : nullptr;
    if (!place || ShapeOptions(*head).GetFlag(option::is_hidden, false)) return;
    const Node& anchor = m_tree.Insert(root, XML::cdr::el::relSizeAnchor);
    ByteReader reader = place->Read();
    reader.Skip(2);
    // The record holds x and y of one corner, then of the other, as the loops read them. Both
    // sides count in shares of the chart: 1000 of 4000 becomes 0.25.
    for (const XML::Name name : {XML::cdr::el::from, XML::cdr::el::to}) {
      const Node& corner = m_tree.Insert(anchor, name);
      for (const XML::Name part : {XML::cdr::el::x, XML::cdr::el::y})
        m_tree.SetText(m_tree.Insert(corner, part), WriteNumber(reader.Read<int32_t>() / kWhole));
    }
    WriteObject(anchor, record);
  }

  void WriteOlder(const Node& root, const OldObject& object) {
    // The 0 in front only fills the place, so that kind can be used as the index: 2 is a
    // rectangle. Kind 0 and those above 3 are not drawn.
    constexpr uint16_t kKinds[] = {0, e_shape_line, e_shape_rectangle, e_shape_ellipse};
    constexpr uint16_t kSeen = 0x0700, kIsSeen = 0x0600;
    ByteReader reader(object.older, 4);
    const auto kind = reader.Read<uint16_t>();
    reader.Skip(2);
    const auto flags = reader.Read<uint16_t>();
    // Of bits 8 to 10, the upper two must be set and the lowest clear: flags of 0x0614 pass,
    // 0x0714 do not.
    if (kind == 0 || kind >= std::size(kKinds) || (flags & kSeen) != kIsSeen) return;
    const Node& anchor = m_tree.Insert(root, xdr::el::twoCellAnchor);
    // Bit 2 is asked first: flags of 6 give twoCell, 4 gives oneCell, and 2 alone still gives
    // absolute.
    m_tree.Set(anchor, xdr::TwoCellAnchor::editAs,
               !(flags & 4) ? tok::absolute
               : flags & 2  ? tok::twoCell
                            : tok::oneCell);
    WriteCorner(m_tree.Insert(anchor, xdr::el::from), reader);
    WriteCorner(m_tree.Insert(anchor, xdr::el::to), reader);
    reader.Skip(8);
    Shape shape;
    shape.code = kKinds[kind];
    // Areas have four bytes about their fill in front of the line, lines have none. Reading them
    // for a line would shift all that follows.
    if (shape.code != e_shape_line) {
      reader.Skip(1);
      shape.options.Set(option::fill_colour, e_colour_by_number | reader.Read<uint8_t>());
      reader.Skip(2);
    }
    SetOlderLine(reader, shape.options);
    if (shape.code == e_shape_line) {
      // These are the flag bits that IsMirrored and IsUpsideDown test. The box runs from upper
      // left to lower right, so a line in another direction needs flips: 2 gives 3 << 6, which is
      // both bits.
      constexpr uint32_t kFlips[] = {0, 1 << 6, 3 << 6, 1 << 7};
      reader.Skip(2);
      shape.flags = kFlips[reader.Read<uint16_t>() & 3];
    }
    // Null for the object makes WriteAbout take a free number, and without a container neither an
    // area nor a text is looked for.
    WriteShape(anchor, shape, nullptr);
    m_tree.Insert(anchor, xdr::el::clientData);
  }

  // Takes exactly four bytes, so that the reader then stands at the ends of a line. Codes beyond
  // the tables fall back on dashes 0 and a width of 3175 EMU, a quarter of a point. Width 2 gives
  // 25400, two points.
  static void SetOlderLine(ByteReader& reader, ShapeOptions& options) {
    constexpr uint32_t kDashes[] = {0, 7, 1, 9, 10}, kWidths[] = {3175, 12700, 25400, 38100};
    constexpr uint8_t kNone = 5;
    options.Set(option::line_colour, e_colour_by_number | reader.Read<uint8_t>());
    // Declarators are evaluated from left to right, so the style is read before the width.
    const auto style = reader.Read<uint8_t>(), width = reader.Read<uint8_t>();
    reader.Skip(1);
    options.SetFlag(option::has_line, style != kNone);
    options.Set(option::line_dashes, style < std::size(kDashes) ? kDashes[style] : 0);
    options.Set(option::line_width, kWidths[width < std::size(kWidths) ? width : 0]);
  }

  // The place in the column stays in 1/1024, which kOldFile announces to readers. The place in the
  // row becomes EMU, for which the row's height is needed: 128 of 256 in a row of 15 points gives
  // 0.5 * 15 * 12700 = 95250.
  void WriteCorner(const Node& corner, ByteReader& reader) {
    constexpr double kPartsOfRow = 256;
    PutText(m_tree, corner, xdr::el::col, reader.Read<uint16_t>());
    PutText(m_tree, corner, xdr::el::colOff, reader.Read<uint16_t>());
    // The row is read before its height is looked up and before the place in it, which comes next
    // in the record.
    const auto row = reader.Read<uint16_t>();
    const double height = m_drawing.m_sheet.GetRowHeight(row) * kEmuPerPoint;
    PutText(m_tree, corner, xdr::el::row, row);
    PutText(m_tree, corner, xdr::el::rowOff, std::lround(reader.Read<int16_t>() / kPartsOfRow * height));
  }

  void WriteObject(const Node& parent, const OfficeRecord& record) {
    if (record.type == RecordType::group_container) return WriteGroup(parent, record);
    if (record.type != RecordType::shape_container) return;
    const OldObject* object = m_drawing.m_objects.FindObject(record);
    // A shape without an object looks for null, which Add never stores as a key. So where a chart
    // is found, object is not null and its number can be read.
    const auto chart = m_drawing.m_chart_ids.find(object);
    if (chart != m_drawing.m_chart_ids.end()) return PutChart(m_tree, parent, object->number, chart->second);
    Shape shape(record);
    if (shape.options.GetFlag(option::is_hidden, false)) return;
    // Has to come before IsPicture and WritePicture, which read the picture option as Number
    // leaves it.
    shape.options = m_drawing.m_pictures.Number(std::move(shape.options));
    shape.IsPicture() ? WritePicture(parent, shape, object) : WriteShape(parent, shape, object);
  }

  void WriteAbout(const Node& parent, const OldObject* object) {
    const Node& about = m_tree.Insert(parent, xdr::el::cNvPr);
    // Ids should differ within a drawing. Objects keep their number; a missing object or the
    // number 0 gets the next free one, from 100001 on.
    m_tree.Set(about, a::NonVisualDrawingProps::id, object && object->number ? object->number : ++m_free_number);
    m_tree.Set(about, a::NonVisualDrawingProps::name, kOldFile);
  }

  void WriteGroup(const Node& parent, const OfficeRecord& group) {
    const OfficeRecord* head = FindHead(group);
    if (!head) return;
    const Shape shape(*head);
    const Node& node = m_tree.Insert(parent, xdr::el::grpSp);
    const Node& about = m_tree.Insert(node, xdr::el::nvGrpSpPr);
    WriteAbout(about, m_drawing.m_objects.FindObject(*head));
    m_tree.Insert(about, xdr::el::cNvGrpSpPr);
    const Node& place = m_tree.Insert(m_tree.Insert(node, xdr::el::grpSpPr), a::el::xfrm);
    if (const OfficeRecord* bounds = head->Child(RecordType::group_bounds)) {
      const OfficeRecord* own = head->Child(RecordType::child_anchor);
      // A group within a group has an area of its own in the units of the outer one; otherwise its
      // bounds serve for both. Children count in the units of chOff and chExt: bounds 2000 wide in
      // an area 1000 wide halve them.
      WriteArea(place, a::el::off, a::el::ext, own ? *own : *bounds, own && IsOnItsSide(GetTurn(shape.options, false)));
      WriteArea(place, a::el::chOff, a::el::chExt, *bounds);
    }
    WriteTurns(place, shape);
    for (const OfficeRecord& child : group.Children())
      if (&child != head) WriteObject(node, child);
  }

  void WriteArea(const Node& parent, XML::Name corner, XML::Name size, const OfficeRecord& area,
                 bool is_on_side = false) {
    ByteReader reader = area.Read();
    // In 64 bits, because the distance between two edges of 32 bits can be too large for 32.
    int64_t left = reader.Read<int32_t>(), top = reader.Read<int32_t>();
    int64_t width = reader.Read<int32_t>() - left, height = reader.Read<int32_t>() - top;
    // Swaps width and height around the same centre, as the XML wants the box before it is turned.
    // Left 100, top 100, 200 wide and 100 high becomes left 150, top 50, 100 wide and 200 high,
    // with the centre still at 200, 150.
    if (is_on_side) {
      left += (width - height) / 2;
      top += (height - width) / 2;
      std::swap(width, height);
    }
    const Node& offset = m_tree.Insert(parent, corner);
    m_tree.Set(offset, a::Point2D::x, left);
    m_tree.Set(offset, a::Point2D::y, top);
    const Node& extent = m_tree.Insert(parent, size);
    m_tree.Set(extent, a::PositiveSize2D::cx, width);
    m_tree.Set(extent, a::PositiveSize2D::cy, height);
  }

  void WriteTurns(const Node& place, const Shape& shape) {
    constexpr double kParts = 60000;
    // The second argument is true when exactly one flip applies: one flip reverses the sense of a
    // turn, two together keep it. Angles count in 1/60000 of a degree, so 90 becomes 5400000; 0 is
    // left out.
    if (const double degrees = GetTurn(shape.options, shape.IsMirrored() != shape.IsUpsideDown()))
      m_tree.Set(place, a::Transform2D::rot, static_cast<int32_t>(std::lround(degrees * kParts)));
    if (shape.IsMirrored()) m_tree.Set(place, a::Transform2D::flipH, true);
    if (shape.IsUpsideDown()) m_tree.Set(place, a::Transform2D::flipV, true);
  }

  const Node& WriteProperties(const Node& parent, const Shape& shape) {
    const Node& properties = m_tree.Insert(parent, xdr::el::spPr);
    const OfficeRecord* own = shape.container ? shape.container->Child(RecordType::child_anchor) : nullptr;
    const Node& place = m_tree.Insert(properties, a::el::xfrm);
    // Only with a child anchor does the shape bring its own area; otherwise the anchor around it
    // gives the place, and xfrm holds just turns and flips.
    if (own) WriteArea(place, a::el::off, a::el::ext, *own, IsOnItsSide(GetTurn(shape.options, false)));
    WriteTurns(place, shape);
    return properties;
  }

  // What nobody says is there: fill and line of a shape, but no line around a picture.
  void WriteLookOf(const Node& properties, const Shape& shape) {
    // Works on a copy in which both flags are set outright, so that WriteLook gets the defaults
    // chosen here. A line or connector has no fill even if its options ask for one.
    ShapeOptions options = shape.options;
    const bool is_line = shape.IsConnector() || shape.code == e_shape_line;
    options.SetFlag(option::is_filled, options.GetFlag(option::is_filled, !shape.IsPicture()) && !is_line);
    options.SetFlag(option::has_line, options.GetFlag(option::has_line, !shape.IsPicture()));
    WriteLook(m_tree, properties, shape.code, options, m_source);
  }

  void WriteShape(const Node& parent, const Shape& shape, const OldObject* object) {
    const bool is_connector = shape.IsConnector();
    const Node& node = m_tree.Insert(parent, is_connector ? xdr::el::cxnSp : xdr::el::sp);
    const Node& about = m_tree.Insert(node, is_connector ? xdr::el::nvCxnSpPr : xdr::el::nvSpPr);
    WriteAbout(about, object);
    m_tree.Insert(about, is_connector ? xdr::el::cNvCxnSpPr : xdr::el::cNvSpPr);
    WriteLookOf(WriteProperties(node, shape), shape);
    const OldObjectText* text = shape.container ? m_drawing.m_objects.FindText(*shape.container) : nullptr;
    // Word art takes its letters from the options and goes before a text box. Connectors get no
    // text, since the schema has no txBody in cxnSp.
    if (shape.IsWordArt())
      WriteWordArt(m_tree, node, xdr::el::txBody, shape.code, shape.options, m_source);
    else if (text && !is_connector)
      PutShapeText(m_tree, node, *m_drawing.m_workbook, *text, shape.options);
  }

  void WritePicture(const Node& parent, const Shape& shape, const OldObject* object) {
    const std::string id = m_source.link_picture(shape.options.Get(option::picture, 0));
    // Checked before the first node is inserted, so that no xdr:pic without a picture arises.
    if (id.empty()) return;
    const Node& node = m_tree.Insert(parent, xdr::el::pic);
    const Node& about = m_tree.Insert(node, xdr::el::nvPicPr);
    WriteAbout(about, object);
    m_tree.Insert(about, xdr::el::cNvPicPr);
    const Node& fill = m_tree.Insert(node, xdr::el::blipFill);
    const Node& picture = m_tree.Insert(fill, a::el::blip);
    m_tree.Set(picture, a::Blip::r_embed, id);
    // Options are unsigned, but these values can be negative, hence the inner cast. The result
    // counts 100000 as the whole: a crop of 16384 of 65536 gives 25000, a quarter. Floor rounds
    // down below zero too: -1 gives -2.
    const auto share = [&](uint16_t option, double whole) {
      return static_cast<int32_t>(std::floor(static_cast<int32_t>(shape.options.Get(option, 0)) / whole * 100000));
    };
    if (const int32_t bright = share(option::brightness, 32768))
      m_tree.Set(m_tree.Insert(picture, a::el::lum), a::LuminanceEffect::bright, bright);
    const Node& part = m_tree.Insert(fill, a::el::srcRect);
    // Follows the order of the options from 256 on, not the usual one of a rectangle: i = 2 reads
    // 258 and sets the left side. Sides of 0 are left out.
    constexpr XML::Attribute<int32_t> kSides[] = {a::RelativeRect::t, a::RelativeRect::b, a::RelativeRect::l,
                                                  a::RelativeRect::r};
    for (uint16_t i = 0; i < 4; ++i)
      if (const int32_t crop = share(option::first_crop + i, 65536)) m_tree.Set(part, kSides[i], crop);
    m_tree.Insert(m_tree.Insert(fill, a::el::stretch), a::el::fillRect);
    WriteLookOf(WriteProperties(node, shape), shape);
  }

  const OldSheetDrawing& m_drawing;
  const LookSource m_source;
  Tree m_tree;
  uint32_t m_free_number = 100000;  // above those of objects
};

// Shares the workbook but only refers to the sheet, so the sheet index must live until the part's
// maker has run.
OldSheetDrawing::OldSheetDrawing(std::shared_ptr<const OldWorkbook> workbook, const SheetIndex& sheet)
    : m_workbook(std::move(workbook)), m_objects(sheet.GetObjects()), m_sheet(sheet) {}

namespace {

std::string AddWholeChart(opc::Part& part, const std::shared_ptr<const OldWorkbook>& workbook, Bytes records,
                          WorkbookPictures& pictures) {
  // The callback refers to the arguments of this function, so it may be called only while AddChart
  // runs. Through it a chart brings along what is drawn over it.
  return AddChart(part, workbook, records, pictures,
                  [&](opc::Part& chart) { return OldSheetDrawing::AddOverChart(chart, workbook, records, pictures); });
}

}  // namespace

std::string OldSheetDrawing::AddOverChart(opc::Part& chart, const std::shared_ptr<const OldWorkbook>& workbook,
                                          Bytes records, WorkbookPictures& pictures) {
  const auto index = std::make_shared<const SheetIndex>(records);
  const auto drawing = std::make_shared<OldSheetDrawing>(workbook, *index);
  // Asked before AddPart, so that a chart with nothing over it gets no drawing part.
  if (drawing->m_objects.GetAll().empty()) return {};
  std::string id;
  opc::Part& part = AddPart(chart, PartKind::drawing, &id);
  drawing->LinkPictures(part, pictures);
  // Nothing in the body uses index; it is captured because the drawing only refers to it and would
  // otherwise outlive it.
  part.SetMaker([drawing, index] { return SheetDrawingWriter(*drawing).WriteOverChart(); });
  return id;
}

std::string OldSheetDrawing::Add(opc::Part& sheet, std::shared_ptr<OldSheetDrawing> drawing,
                                 WorkbookPictures& pictures) {
  std::string id;
  opc::Part& part = AddPart(sheet, PartKind::drawing, &id);
  drawing->LinkPictures(part, pictures);
  // The ids must be stored before the writer looks for them. They are relationships of the
  // drawing's part, not of the sheet's, because the frames that name them stand in the drawing.
  // Keys are addresses in the drawing's own list, which is const and so keeps them valid.
  for (const OldObject& object : drawing->m_objects.GetAll())
    if (!object.chart.empty())
      drawing->m_chart_ids[&object] = AddWholeChart(part, drawing->m_workbook, object.chart, pictures);
  part.SetMaker([drawing] { return SheetDrawingWriter(*drawing).Write(); });
  return id;
}

void OldSheetDrawing::LinkPictures(opc::Part& part, WorkbookPictures& pictures) {
  // Goes through the whole tree and not just its top, so that pictures of shapes within groups are
  // linked too. A shape can name up to three: itself, its fill and its line.
  for (const OfficeRecord* record = &m_objects.GetRoot(); record; record = record->NextInTree()) {
    if (record->type != RecordType::shape_container) continue;
    const ShapeOptions options(*record);
    for (const uint16_t id : {option::picture, option::fill_picture, option::line_picture})
      m_pictures.Add(part, pictures, options, id);
  }
}

std::string AddChartDrawing(opc::Part& sheet, const std::shared_ptr<const OldWorkbook>& workbook, Bytes chart,
                            WorkbookPictures& pictures) {
  std::string id;
  opc::Part& part = AddPart(sheet, PartKind::drawing, &id);
  const OldChartSize size = GetChartSize(chart);
  const std::string chart_id = AddWholeChart(part, workbook, chart, pictures);
  Tree tree;
  const Node& anchor = tree.Insert(tree.Insert(tree.Root(), xdr::el::wsDr), xdr::el::absoluteAnchor);
  const Node& corner = tree.Insert(anchor, xdr::el::pos);
  tree.Set(corner, a::Point2D::x, 0);
  tree.Set(corner, a::Point2D::y, 0);
  const Node& extent = tree.Insert(anchor, xdr::el::ext);
  // An extent must not be negative, so such sizes become 0; 720 points give 9144000.
  const auto to_emu = [](double points) { return std::llround(std::max(points, 0.0) * kEmuPerPoint); };
  tree.Set(extent, a::PositiveSize2D::cx, to_emu(size.width));
  tree.Set(extent, a::PositiveSize2D::cy, to_emu(size.height));
  // The chart is the only object in this drawing, so the number 1 cannot clash.
  PutChart(tree, anchor, 1, chart_id);
  tree.Insert(anchor, xdr::el::clientData);
  part.SetTree(std::move(tree));
  return id;
}

}  // namespace qox::Legacy
