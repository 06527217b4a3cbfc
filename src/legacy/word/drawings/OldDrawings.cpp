/*
 * Turns the drawings table of an old Word file into VML below the runs of a new document. The
 * constructor cuts the table into record trees and indexes their shapes by number. Put then goes
 * from a text position to an anchor, from the anchor's number to a record, and on to WriteGroup or
 * WriteShape. These share GetStyle for the place and size, and pass an anchor for the outermost
 * drawing but none for the members of a group. The index and m_body point into the trees, which
 * must live as long as the object.
 */
#include "legacy/word/drawings/OldDrawings.h"

#include "base/text/NumberFormat.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "legacy/drawing/InlinePicture.h"
#include "legacy/drawing/VmlPaint.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

// A twip is a twentieth of a point, so an edge of 1440 becomes 72 points.
constexpr double kTwipsOfPoint = 20;
constexpr uint8_t kOfBody = 0;  // drawings

std::string Points(double points) { return FormatDouble(points, 2) + "pt"; }

// Places a member inside its group. The numbers have no unit because they count in the coordinates
// that WriteGroup sets as coordorigin and coordsize. Edges 100, 50, 400, 250 give left 100, top
// 50, width 300 and height 200.
std::string GetChildPlace(const OfficeRecord& container) {
  const OfficeRecord* anchor = container.Child(RecordType::child_anchor);
  if (!anchor) return {};
  ByteReader reader = anchor->Read();
  const int left = reader.Read<int32_t>(), top = reader.Read<int32_t>();
  // The difference of two 32-bit edges may not fit into 32 bits, hence the wider type.
  const int64_t width = int64_t{reader.Read<int32_t>()} - left, height = int64_t{reader.Read<int32_t>()} - top;
  return "position:absolute;left:" + std::to_string(left) + ";top:" + std::to_string(top) +
         ";width:" + std::to_string(width) + ";height:" + std::to_string(height) + ";";
}

}  // namespace

OldDrawings::OldDrawings(const OldWordFile& file, WriteText write_text)
    : m_file(file), m_write_text(std::move(write_text)), m_group([&file] {
        // The table begins with the record of the drawing group: a header of 8 bytes, whose length
        // at offset 4 leaves the header out.
        const Bytes table = file.GetTable(OldWordTable::drawings);
        return ByteFields(table).GetPart(0, size_t{8} + ByteFields(table).Get<uint32_t>(4));
      }()) {
  ByteReader reader(file.GetTable(OldWordTable::drawings));
  // The same first record again, passed over to reach the drawings behind it.
  reader.Skip(size_t{8} + reader.Peek<uint32_t>(4));
  // A drawing takes one byte for its kind and 8 for the header of its record; a rest of 9 bytes or
  // less has no content and ends the list.
  while (reader.GetLeft() > 9) {
    const auto kind = reader.Read<uint8_t>();
    // Held by pointer so that a tree keeps its address while the vector grows; m_body and the
    // shape index rely on that.
    m_drawings.push_back(std::make_unique<RecordTree>(reader.ReadBytes(size_t{8} + reader.Peek<uint32_t>(4))));
    if (kind == kOfBody && !m_body) m_body = m_drawings.back().get();
    IndexShapes(m_drawings.back()->GetRoot());
  }
}

// Walks the records depth first, so a shape's order follows its place in the file across all
// drawings: the first gets 1, the next 2. The map's size is the counter, and a number that comes
// twice keeps its first shape and uses up no order.
void OldDrawings::IndexShapes(const OfficeRecord& container) {
  for (const OfficeRecord& child : container.Children()) {
    if (!child.IsContainer()) continue;
    if (const OfficeRecord* shape = child.Child(RecordType::shape);
        shape && child.type == RecordType::shape_container) {
      // The first shape of a group stands for the group.
      const bool is_group = child.Child(RecordType::group_bounds);
      m_shapes.try_emplace(shape->Read().Read<uint32_t>(),
                           Shape{is_group ? child.parent : &child, static_cast<int>(m_shapes.size()) + 1});
    }
    IndexShapes(child);
  }
}

// Finds the anchor at exactly this position of the whole text. Anchors in headers count from the
// start of that story: with headers from 500 on, position 520 is looked up as 20. in_header is set
// even when nothing is found.
std::optional<OldDrawings::Anchor> OldDrawings::FindAnchor(uint32_t position, bool& in_header) const {
  const OldWordFile::Range headers = m_file.GetStory(OldWordFile::Story::headers);
  const bool is_body = position < m_file.GetStory(OldWordFile::Story::main).end;
  in_header = !is_body;
  // A box in a text box could hold itself.
  if (!is_body && (position < headers.begin || position >= headers.end)) return std::nullopt;
  const Plex anchors(m_file.GetTable(is_body ? OldWordTable::main_shapes : OldWordTable::header_shapes), 26);
  const uint32_t wanted = is_body ? position : position - headers.begin;
  size_t first = 0, last = anchors.GetCount();
  // A binary search for the first anchor not before the wanted position; it needs the positions to
  // ascend.
  while (first < last) {
    const size_t middle = (first + last) / 2;
    anchors.GetPosition(middle) < wanted ? first = middle + 1 : last = middle;
  }
  if (first == anchors.GetCount() || anchors.GetPosition(first) != wanted) return std::nullopt;
  const ByteFields fields(anchors[first]);
  // Order and is_inline keep their defaults here, until Put fills them in.
  return Anchor{fields.Get<uint32_t>(0), fields.Get<int32_t>(4),  fields.Get<int32_t>(8),
                fields.Get<int32_t>(12), fields.Get<int32_t>(16), fields.Get<uint16_t>(20)};
}

// Drawings in a line float at their place in it, and an empty picture behind them keeps that free.
bool OldDrawings::IsInline(const OfficeRecord& container, uint32_t position) const {
  constexpr char16_t kPicture = 1;
  constexpr uint32_t kOfLetter = 3, kOfLine = 3;
  const bool is_group = container.type == RecordType::group_container;
  // A group has no options of its own; those of its first shape count.
  const OfficeRecord* own = is_group ? container.Child(RecordType::shape_container) : &container;
  const std::u16string& text = m_file.GetText();
  // The picture's letter must follow directly behind the anchor, so an anchor on the last letter
  // of the text can't be inline.
  if (!own || position + 1 >= text.size() || text[position + 1] != kPicture) return false;
  const ShapeOptions options(*own);
  return options.Get(912) == kOfLetter && options.Get(914) == kOfLine;
}

// Takes the shape that lies directly in the body's drawing, not one inside a group. Without a
// colour, or with the fill switched off, nothing is written and the result is false.
bool OldDrawings::PutBackground(XML::Tree& tree, const Node& document) const {
  const OfficeRecord* drawing = m_body ? m_body->GetRoot().Child(RecordType::drawing) : nullptr;
  const OfficeRecord* shape = drawing ? drawing->Child(RecordType::shape_container) : nullptr;
  if (!shape) return false;
  const ShapeOptions options(*shape);
  const auto colour = options.Get(385);
  if (!colour || !options.GetFlag(443, true)) return false;
  const Node& background = tree.Insert(document, XML::w::el::background);
  // WordprocessingML wants the bare hex digits, without the sign in front that VML colours have.
  tree.Set(background, XML::w::Background::color, GetVmlColour(*colour).substr(1));
  constexpr uint32_t kFirstGradient = 5, kLastGradient = 7;
  // For other kinds of fill the plain colour is enough; kinds 5 to 7 also get a VML background
  // with the details of the fill.
  if (const uint32_t kind = options.Get(384, 0); kind < kFirstGradient || kind > kLastGradient) return true;
  const Node& look = tree.Insert(background, v::el::background);
  tree.Set(look, v::Background::fillcolor, GetVmlColour(*colour));
  // There is no part here to link pictures to, so the callback answers with an empty link.
  PutVmlFill(tree, look, options, [](uint32_t) { return std::string(); });
  return true;
}

// Writes nothing when the position has no anchor or the anchor names an unknown shape. Order and
// is_inline must be set before writing, since GetStyle and the wrapping depend on them.
void OldDrawings::Put(XML::Tree& tree, const Node& run, opc::Part& part, uint32_t position) {
  bool in_header = false;
  std::optional<Anchor> anchor = FindAnchor(position, in_header);
  const auto shape = anchor ? m_shapes.find(anchor->shape) : m_shapes.end();
  if (shape == m_shapes.end()) return;
  const OfficeRecord& container = *shape->second.container;
  anchor->order = shape->second.order;
  anchor->is_inline = IsInline(container, position);
  const Target target{tree, part, in_header};
  const Node& picture = tree.Insert(run, XML::w::el::pict);
  if (container.type == RecordType::group_container)
    WriteGroup(target, picture, container, &*anchor);
  else
    WriteShape(target, picture, container, &*anchor);
}

namespace {

void AddWrap(XML::Tree& tree, const Node& shape, uint16_t anchor_flags) {
  // Bits 5 to 8 choose the kind: flags of 0x0060 give 3, no wrapping. Numbers behind the end of
  // the list fall back to square. Bits 9 to 12 are handed on as they are.
  const size_t kind = anchor_flags >> 5 & 15;
  constexpr VmlWrap kKinds[] = {VmlWrap::square, VmlWrap::top_and_bottom, VmlWrap::square,
                                VmlWrap::none,   VmlWrap::tight,          VmlWrap::tight};
  PutVmlWrap(tree, shape, kind < std::size(kKinds) ? kKinds[kind] : VmlWrap::square, anchor_flags >> 9 & 15);
}

}  // namespace

// The container must have a shape record, which both callers check first. Without an anchor the
// place comes from the group's coordinates; with one it is in points.
std::string OldDrawings::GetStyle(const OfficeRecord& container, const ShapeOptions& options, const Anchor* anchor) {
  const uint32_t flags = container.Child(RecordType::shape)->Read().Peek<uint32_t>(4);
  const std::string own = GetVmlStyle(options, flags >> 6 & 1, flags >> 7 & 1);
  if (!anchor) return GetChildPlace(container) + own;
  const double left = anchor->left / kTwipsOfPoint, top = anchor->top / kTwipsOfPoint;
  // With edges 720 and 2160 the left margin is 36 points and the width 72.
  double width = anchor->right / kTwipsOfPoint - left, height = anchor->bottom / kTwipsOfPoint - top;
  // Vertical text exchanges width and height, while the left and top edges stay as they are.
  if (options.GetFlag(e_option_vertical_text, false)) std::swap(width, height);
  // An inline drawing gets its size but no position, as the line places it.
  if (anchor->is_inline) return GetVmlSize(width, height) + ";" + own;
  return "position:absolute;margin-left:" + Points(left) + ";margin-top:" + Points(top) + ";width:" + Points(width) +
         ";height:" + Points(height) + ";" + own +
         GetVmlPlace(options, anchor->flags >> 1 & 3, anchor->flags >> 3 & 3, anchor->flags >> 14 & 1, anchor->order);
}

void OldDrawings::WriteGroup(const Target& target, const Node& parent, const OfficeRecord& group,
                             const Anchor* anchor) {
  // The first shape of a group carries its number, bounds and options, and isn't drawn itself.
  const OfficeRecord* own = group.Child(RecordType::shape_container);
  const OfficeRecord* bounds = own ? own->Child(RecordType::group_bounds) : nullptr;
  const OfficeRecord* shape = own ? own->Child(RecordType::shape) : nullptr;
  if (!bounds || !shape) return;
  const ShapeOptions options(*own);
  ByteReader edges = bounds->Read();
  const int left = edges.Read<int32_t>(), top = edges.Read<int32_t>();
  // The edges may come in reverse, but a coordsize must not be negative. Bounds 1000, 2000, 5000,
  // 4000 give the origin 1000,2000 and the size 4000,2000.
  const int64_t width = std::abs(int64_t{edges.Read<int32_t>()} - left),
                height = std::abs(int64_t{edges.Read<int32_t>()} - top);
  const Node& node = target.tree.Insert(parent, v::el::group);
  target.tree.Set(node, v::Group::id, GetVmlId(shape->Read().Read<uint32_t>()));
  target.tree.Set(node, v::Group::style, GetStyle(*own, options, anchor));
  target.tree.Set(node, v::Group::coordorigin, std::to_string(left) + "," + std::to_string(top));
  target.tree.Set(node, v::Group::coordsize, std::to_string(width) + "," + std::to_string(height));
  if (const std::string corners = GetWrapCorners(options); !corners.empty())
    target.tree.Set(node, v::Group::wrapcoords, corners);
  // Starts behind the group's own shape. Members get no anchor, so they are placed by their child
  // anchors and have no wrapping of their own.
  for (const OfficeRecord* child = own->next; child; child = child->next) {
    if (child->type == RecordType::shape_container) WriteShape(target, node, *child, nullptr);
    if (child->type == RecordType::group_container) WriteGroup(target, node, *child, nullptr);
  }
  if (anchor && !anchor->is_inline) AddWrap(target.tree, node, anchor->flags);
}

void OldDrawings::WriteShape(const Target& target, const Node& parent, const OfficeRecord& container,
                             const Anchor* anchor) {
  const OfficeRecord* shape = container.Child(RecordType::shape);
  if (!shape) return;
  const ShapeOptions options(container);
  XML::Tree& tree = target.tree;
  // The callback turns a picture's number into a link of the part being written, as links in a
  // header belong to that header.
  const Node& node = PutVmlShape(tree, parent, shape->instance, options,
                                 [&](uint32_t picture) { return LinkPicture(target, picture); });
  tree.Set(node, v::Shape::id, GetVmlId(shape->Read().Read<uint32_t>()));
  tree.Set(node, v::Shape::style, GetStyle(container, options, anchor));
  WriteTextBox(target, node, container, options);
  if (anchor && !anchor->is_inline) AddWrap(tree, node, anchor->flags);
}

// The number of its text stands in the record of the box, else in the options: 16 bits which box of a chain it is, 16
// the text. That of a chain begins in its first box and flows on.
void OldDrawings::WriteTextBox(const Target& target, const Node& shape, const OfficeRecord& container,
                               const ShapeOptions& options) {
  const OfficeRecord* record = container.Child(RecordType::client_textbox);
  const uint32_t place = record ? record->Read().Peek<uint32_t>() : options.Get(128, 0);
  // Read as signed, so 0xFFFF is -1 and means no text, like 0. A place of 0x00020000 is the first
  // box of text 2 and asks for index 1; 0x00020001 is a later box of that chain and passes
  // SIZE_MAX.
  const int number = static_cast<int16_t>(place >> 16);
  if (number < 1) return;
  const bool is_first = (place & 0xFFFF) == 0;
  m_write_text(target.tree, PutVmlTextBox(target.tree, shape, options), target.part,
               is_first ? static_cast<size_t>(number - 1) : SIZE_MAX, target.in_header);
}

std::string OldDrawings::LinkPicture(const Target& target, uint32_t number) {
  // A picture is added to the package once and then linked from each part that shows it. A null
  // entry stays in the map too, so a number that failed isn't read again.
  const auto [known, is_new] = m_pictures.try_emplace(number);
  if (is_new && number > 0) {
    const OfficeRecord* group = m_group.GetRoot().Child(RecordType::drawing_group);
    const OfficeRecord* store = group ? group->Child(RecordType::blip_store) : nullptr;
    uint32_t left = number;
    for (const OfficeRecord* entry = store ? store->first_child : nullptr; entry && !known->second;
         entry = entry->next) {
      // Numbers count from 1: for 3, the countdown reaches zero at the third entry.
      if (--left > 0) continue;
      Blip blip = ReadStoredBlip(*entry, m_file.GetTableStream().owner, m_file.GetMainStream());
      if (blip.IsEmpty()) break;
      known->second = &AddPicture(target.part.GetPackage(), std::move(blip.file), blip.ending);
    }
  }
  return known->second ? LinkPart(target.part, *known->second, PartKind::picture) : std::string();
}

}  // namespace qox::Legacy
