/*
 * Turns the shape records of a slide into p:sp, p:pic and p:grpSp. WriteMembers and WriteGroup
 * call each other to follow nested groups, and WriteShape writes a single shape with its place,
 * look and text. Groups marked as tables go to WriteSlideTable, which comes back to
 * WriteSlideTextBody for the text of its cells. Parts are inserted in the order in which the
 * schema wants them, so calls can't be swapped freely.
 */
#include "legacy/slides/shapes/OldSlideShapes.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "legacy/drawing/OldWordArt.h"
#include "legacy/shapes/ShapeTypes.h"
#include "legacy/slides/parts/OldSlidePicture.h"
#include "legacy/slides/parts/OldSlideTable.h"
#include "legacy/slides/shapes/SlidePlace.h"
#include "legacy/slides/shapes/SlidePlaceholder.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace p = XML::p;
namespace tok = XML::tok;
using XML::Node;

constexpr uint16_t kFillType = 384, kPicture = 260, kHidden = 958, kTableFlags = 927;
constexpr uint32_t kLikeBackground = 9;

class ShapeWriter {
public:
  ShapeWriter(XML::Tree& tree, const SlideTextSource& source) : m_tree(tree), m_source(source) {}

  // The first shape container describes the group and is no member. It is told apart by its
  // address, since Child returns the record in the tree and no copy.
  void WriteMembers(const Node& parent, const OfficeRecord& group) {
    const OfficeRecord* own = group.Child(RecordType::shape_container);
    for (const OfficeRecord& member : group.Children()) {
      if (member.type == RecordType::group_container) WriteGroup(parent, member);
      if (member.type == RecordType::shape_container && &member != own) WriteShape(parent, member);
    }
  }

  void WriteShape(const Node& parent, const OfficeRecord& container) {
    const auto placeholder = SlidePlaceholder::Read(container);
    const ShapeOptions options(container);
    // Leaves before the first insertion, so a hidden shape has no trace in the tree.
    if (options.GetFlag(kHidden, false)) return;
    const OfficeRecord* record = container.Child(RecordType::shape);
    const uint16_t code = record ? record->instance : 0;
    const std::string picture = m_source.slide.GetLookSource().link_picture(options.Get(kPicture, 0));
    // A shape whose picture can't be linked is still written, as a p:sp with its place and look.
    const bool is_picture = options.Has(kPicture) && !picture.empty();

    const Node& shape = m_tree.Insert(parent, is_picture ? p::el::pic : p::el::sp);
    // The attribute exists for p:sp but not for p:pic.
    if (!is_picture && options.Get(kFillType, 0) == kLikeBackground) m_tree.Set(shape, p::Shape::useBgFill, true);
    const Node& about = m_tree.Insert(shape, is_picture ? p::el::nvPicPr : p::el::nvSpPr);
    WriteId(about, container);
    if (placeholder) placeholder->Write(m_tree, m_tree.Insert(about, p::el::nvPr));

    // p:blipFill has to stand between p:nvPicPr and p:spPr.
    if (is_picture) WritePictureFill(m_tree, shape, picture, options);
    const Node& properties = m_tree.Insert(shape, p::el::spPr);
    WritePlace(m_tree, properties, a::el::xfrm, container, options);
    // Placeholders get their fill from the master, so a usual one would cover it. Pictures and
    // text boxes do without it too.
    const bool has_usual_fill = !is_picture && !placeholder && code != e_shape_text_box;
    WriteLook(m_tree, properties, code, options, m_source.slide.GetLookSource(), has_usual_fill);
    // Text of a text box wins over the text that is kept in the options.
    if (container.Child(RecordType::client_textbox))
      WriteSlideTextBody(m_tree, m_tree.Insert(shape, p::el::txBody), container, options,
                         placeholder ? placeholder->GetTextType() : SlideTextType::other, m_source);
    else
      WriteWordArt(m_tree, shape, p::el::txBody, code, options, m_source.slide.GetLookSource());
  }

private:
  void WriteId(const Node& about, const OfficeRecord& container) {
    m_tree.Set(m_tree.Insert(about, p::el::cNvPr), a::NonVisualDrawingProps::id, SlideShapeData::Read(container).id);
  }

  void WriteGroup(const Node& parent, const OfficeRecord& group) {
    const OfficeRecord* own = group.Child(RecordType::shape_container);
    // Without a shape of its own the group has neither place nor number, so its members move up
    // into the parent.
    if (!own) return WriteMembers(parent, group);
    const ShapeOptions options(*own);
    // Hides the members along with the group, as they are not visited.
    if (options.GetFlag(kHidden, false)) return;
    // The lowest bit marks a table. Its members are cells and lines then and must not be written
    // as shapes as well.
    if (options.Get(kTableFlags, 0) & 1) return WriteSlideTable(m_tree, parent, group, m_source);
    const Node& shape = m_tree.Insert(parent, p::el::grpSp);
    WriteId(m_tree.Insert(shape, p::el::nvGrpSpPr), *own);
    const Node& properties = m_tree.Insert(shape, p::el::grpSpPr);
    // Bounds belong into the place, after its offset and size. A group without a place gets none.
    if (const Node* place = WritePlace(m_tree, properties, a::el::xfrm, *own, options)) WriteBounds(*place, *own);
    WriteMembers(shape, group);
  }

  // Tells in which units the members count, so that their areas can be written as they are. Bounds
  // of 100, 200, 500 and 800 give the offset 100, 200 and the size 400, 600.
  void WriteBounds(const Node& place, const OfficeRecord& own) {
    const OfficeRecord* bounds = own.Child(RecordType::group_bounds);
    if (!bounds) return;
    const ByteFields fields(bounds->body);
    // Widened to 64 bits, so that the subtractions below can't overflow.
    const auto get = [&fields](size_t i) { return int64_t{fields.Get<int32_t>(4 * i)}; };
    const Node& offset = m_tree.Insert(place, a::el::chOff);
    m_tree.Set(offset, a::Point2D::x, get(0));
    m_tree.Set(offset, a::Point2D::y, get(1));
    const Node& size = m_tree.Insert(place, a::el::chExt);
    m_tree.Set(size, a::PositiveSize2D::cx, get(2) - get(0));
    m_tree.Set(size, a::PositiveSize2D::cy, get(3) - get(1));
  }

  XML::Tree& m_tree;
  const SlideTextSource& m_source;
};

// Options that the shape lacks are mostly left out, so that inherited values stay in force.
void WriteRoom(XML::Tree& tree, const Node& room, const ShapeOptions& options) {
  using Body = a::TextBodyProperties;
  constexpr uint16_t kWrap = 133, kAnchor = 135, kFlow = 136, kQuarters = 137, kGrows = 190;
  // Angles are in 60000ths of a degree: three quarters are 16200000.
  constexpr int32_t kQuarter = 90 * 60000;
  // Text stands on its head with its shape, unless it is turned back.
  if (const uint32_t quarters = options.Get(kQuarters, 0) % 4)
    tree.Set(room, Body::rot, static_cast<int32_t>(quarters) * kQuarter);
  constexpr std::pair<uint16_t, XML::Attribute<XML::Emu>> kInsets[] = {
      {129, Body::lIns}, {130, Body::tIns}, {131, Body::rIns}, {132, Body::bIns}};
  // Insets are in EMU in both formats and need no conversion.
  for (const auto& [id, attribute] : kInsets)
    if (const auto inset = options.Get(id)) tree.Set(room, attribute, static_cast<int32_t>(*inset));
  enum : uint32_t { around = 0, off = 2 };
  // A missing option equals neither value, and other ways of wrapping are not written.
  if (const auto wrap = options.Get(kWrap); wrap == around || wrap == off)
    tree.Set(room, Body::wrap, wrap == off ? tok::none : tok::square);
  constexpr XML::Token kAnchors[] = {tok::t, tok::ctr, tok::b};
  // Values from 3 to 5 are the heights of 0 to 2, but centred across: 4 gives ctr with anchorCtr,
  // 1 gives ctr without it.
  if (const auto anchor = options.Get(kAnchor); anchor && *anchor < 6) {
    tree.Set(room, Body::anchor, kAnchors[*anchor % 3]);
    tree.Set(room, Body::anchorCtr, *anchor > 2);
  }
  constexpr XML::Token kFlows[] = {tok::horz, tok::eaVert, tok::vert270, tok::vert, tok::horz, tok::vert};
  // The index is the value of the option. Flow 0 is the default and is left out, and values past
  // the table are ignored.
  if (const uint32_t flow = options.Get(kFlow, 0); flow > 0 && flow < std::size(kFlows))
    tree.Set(room, Body::vert, kFlows[flow]);
  if (options.GetFlag(kGrows, false)) tree.Insert(room, a::el::spAutoFit);
}

}  // namespace

void WriteSlideShapes(XML::Tree& tree, const Node& shapes, const SlideTextSource& source) {
  // A slide without shapes leaves the tree as it is.
  if (const OfficeRecord* group = source.slide.FindShapes()) ShapeWriter(tree, source).WriteMembers(shapes, *group);
}

void WriteSlideShape(XML::Tree& tree, const Node& parent, const OfficeRecord& container,
                     const SlideTextSource& source) {
  ShapeWriter(tree, source).WriteShape(parent, container);
}

void WriteSlideTextBody(XML::Tree& tree, const Node& body, const OfficeRecord& container, const ShapeOptions& options,
                        SlideTextType expected, const SlideTextSource& source) {
  // Written even without a text box, as table cells may have none. It has to stay first, before
  // the list styles and paragraphs that WriteSlideText adds.
  WriteRoom(tree, tree.Insert(body, a::el::bodyPr), options);
  if (const OfficeRecord* text = container.Child(RecordType::client_textbox))
    WriteSlideText(tree, body, *text, expected, source);
}

}  // namespace qox::Legacy
