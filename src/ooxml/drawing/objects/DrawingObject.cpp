/*
 * Turns an element of a drawing into a tree of DrawingObject values. A Reader chooses by the
 * element's local name how to read it, then hands the children one by one to ReadPart, which fills
 * in the object and, for groups, comes back to Read with a Reader one level deeper. Frames are
 * read from the inside out: first the content, then the place and name of the frame laid over it.
 * Diagrams lead on to other parts, so each object notes the part whose relationships it uses. The
 * objects point to nodes and parts, which must outlive them.
 */
#include "ooxml/drawing/objects/DrawingObject.h"

#include "base/core/Exception.h"
#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/adec.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cx.h"
#include "io/schema/office/dgm.h"
#include "io/schema/office/dsp.h"
#include "io/schema/office/p.h"
#include "io/schema/office/w.h"
#include "io/schema/office/wpc.h"
#include "io/schema/office/wps.h"
#include "ooxml/drawing/objects/OldObjectPicture.h"
#include "ooxml/drawing/paint/SvgPicture.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
using Kind = DrawingObject::Kind;
using XML::Node;

constexpr int kMostGroups = 100;  // in each other

// Each namespace has its own names for the same elements.
StringRef GetName(const Node& node) {
  // The check keeps LocalName within its table. A name outside of it gives an empty word, which
  // equals none of the words compared here, so that such elements are passed over.
  const XML::Name name = node.GetName();
  return static_cast<uint16_t>(name) < XML::Schema::CountNames() ? XML::Schema::LocalName(name) : StringRef();
}

std::optional<Kind> FindKind(StringRef name) {
  // Anchors of sheets count as groups, so that the object in them becomes their member. A locked
  // canvas is a plain group too: only wpc becomes Kind::canvas.
  constexpr std::pair<StringRef, Kind> kKinds[] = {{"wsp", Kind::shape},           {"sp", Kind::shape},
                                                   {"cxnSp", Kind::shape},         {"pic", Kind::picture},
                                                   {"wgp", Kind::group},           {"grpSp", Kind::group},
                                                   {"wpc", Kind::canvas},          {"lockedCanvas", Kind::group},
                                                   {"spTree", Kind::group},        {"twoCellAnchor", Kind::group},
                                                   {"oneCellAnchor", Kind::group}, {"absoluteAnchor", Kind::group}};
  for (const auto& [word, kind] : kKinds)
    if (word == name) return kind;
  return {};
}

// What older programs show in the place of something, for what we can't show. It stands for all of its branch.
const Node* FindOtherBranch(const Node& child) {
  // Only the first child of a branch finds the other one. If each child did, a branch of three
  // shapes that can't be read would put its replacement into the group three times.
  const Node* branch = child.Parent();
  return branch && branch->Parent() && branch->First() == &child ? branch->Parent()->OtherBranch() : nullptr;
}

class Reader {
public:
  explicit Reader(const opc::Part& part, int depth = 0) : m_part(part), m_depth(depth) {}

  // Frames, diagrams and charts are tested before the table of kinds, as they aren't in it. An
  // empty result tells ReadMember and ReadFrame to try the other branch.
  std::optional<DrawingObject> Read(const Node& element) const {
    const StringRef name = GetName(element);
    if (name == "graphicFrame") return ReadFrame(element);
    if (name == "relIds") return ReadDiagram(element);
    if (element.GetName() == XML::c::el::chart || element.GetName() == XML::cx::el::chart) return ReadChart(element);
    const std::optional<Kind> kind = FindKind(name);
    // Depths 0 to 100 are read, and a group at 101 is dropped with all it holds. This also ends a
    // diagram whose stored drawing leads back to itself, since its shape tree passes here on each
    // round.
    if (!kind || m_depth > kMostGroups) return {};
    DrawingObject object;
    object.kind = *kind;
    object.part = &m_part;
    if (element.GetName() == XML::p::el::sp)
      object.shows_background = element.Get(XML::p::Shape::useBgFill).value_or(false);
    for (XML::Walk walk(element); const Node* child = walk.Next();) ReadPart(*child, object);
    return object;
  }

private:
  // The first case that fits wins. The last one relies on the order of Kind: group and canvas must
  // stay at its end, or other objects would start to collect members. An xfrm that is a direct
  // child of a shape places its text; that of the shape itself lies in spPr and is read by
  // ReadLook. The parts of a txSp go into the same object, not into a member.
  void ReadPart(const Node& child, DrawingObject& object) const {
    const StringRef name = GetName(child);
    if (name == "cNvPr")
      object.about = ReadNonVisualProperties(child);
    else if (name.StartsWith("nv"))
      ReadAbout(child, object);
    else if (name == "spPr" || name == "grpSpPr")
      ReadLook(child, object);
    else if (name == "style")
      object.style = ReadShapeStyle(child);
    else if (name == "blipFill")
      object.look.fill = ReadPicture(child);
    else if (name == "txBody")
      object.text_body = &child, object.body_properties = child.Child(a::el::bodyPr);
    else if (name == "txXfrm" || (name == "xfrm" && object.kind == Kind::shape))
      object.text_place = ReadTransformation(child);
    else if (name == "txSp")  // of a locked canvas: the text and its place
      for (XML::Walk walk(child); const Node* part = walk.Next();) ReadPart(*part, object);
    else if (name == "txbx")
      ReadTextBox(child, object);
    else if (name == "linkedTxbx")
      object.text_link = FlowTextLink{child.Get(XML::wps::LinkedTextboxInformation::id).value_or(0),
                                      child.Get(XML::wps::LinkedTextboxInformation::seq).value_or(1)};
    else if (name == "bodyPr")
      object.body_properties = &child;
    else if (child.GetName() == XML::wpc::el::bg)
      object.look.fill = FindFill(child, &m_part);
    else if (child.GetName() == XML::wpc::el::whole)
      object.look.outline = ReadShapeProperties(child, &m_part).outline;
    else if (object.kind >= Kind::group)
      ReadMember(child, object);
  }

  // Icons on slides take the colours of the theme that is there now.
  FlowBlipFillProperties ReadPicture(const Node& fill) const {
    FlowBlipFillProperties picture = ReadPictureFill(fill, &m_part);
    // For a blipFill of another namespace `blip` stays null and the picture is returned as it was
    // read. A colour change that the file itself states wins, as no SVG is looked for then.
    const Node* blip = fill.GetName() == XML::p::el::blipFill ? fill.Child(a::el::blip) : nullptr;
    const StringRef id = blip && !picture.effects.color_change ? FindSvg(*blip) : StringRef();
    const opc::Part* svg = id.empty() ? nullptr : m_part.Related(id);
    if (!svg || !svg->Name().EndsWith(".svg")) return picture;
    const ByteSpan data = svg->Data();
    if (const auto accent = FindSvgAccent(data.AsText()))
      picture.effects.color_change.emplace(accent->picture, accent->theme);
    return picture;
  }

  // One child may add no member, one or several. An extended chart takes the place of the picture
  // that stands for it, and keeps that picture as its own member for when the chart can't be
  // shown. The other branch is tried only if neither could be read, and then all objects in it are
  // added: two shapes there make two members.
  void ReadMember(const Node& child, DrawingObject& group) const {
    const Reader reader(m_part, m_depth + 1);
    auto member = reader.Read(child);
    const Node* frame = FindExtendedChart(child);
    if (auto chart = frame ? reader.Read(*frame) : std::nullopt) {
      if (member) chart->members.push_back(std::move(*member));
      member = std::move(chart);
    }
    if (member) {
      group.members.push_back(std::move(*member));
    } else if (const Node* other = FindOtherBranch(child)) {
      for (XML::Walk walk(*other); const Node* node = walk.Next();)
        if (auto second = reader.Read(*node)) group.members.push_back(std::move(*second));
    }
  }

  // What a picture shows comes before what its background is.
  void ReadLook(const Node& properties, DrawingObject& object) const {
    // The next step replaces the whole look, so a fill that an earlier blipFill has set must be
    // taken out first. If blipFill comes after the properties, ReadPart sets the fill over theirs,
    // and the result is the same.
    std::optional<FlowFillProperties> picture = std::move(object.look.fill);
    object.look = ReadShapeProperties(properties, &m_part);
    if (picture) object.look.fill = std::move(picture);
  }

  // The box that holds the text is part 0 of its chain. Boxes that continue it have no content,
  // only a linkedTxbx whose part is 1 if not stated, and HasWordText knows them by a part above 0.
  static void ReadTextBox(const Node& text, DrawingObject& object) {
    object.word_text = text.Child(XML::w::el::txbxContent);
    if (const auto id = text.Get(XML::wps::TextboxInfo::id)) object.text_link = FlowTextLink{*id, 0};
  }

  // The element around these has another name for each kind of object, such as nvSpPr or nvPicPr,
  // so only the names within it are compared.
  static void ReadAbout(const Node& child, DrawingObject& object) {
    for (XML::Walk walk(child); const Node* properties = walk.Next();)
      if (const StringRef name = GetName(*properties); name == "cNvPr")
        object.about = ReadNonVisualProperties(*properties);
      else if (name == "nvPr")
        object.placeholder = properties->Child(XML::p::el::ph);
  }

  // Notes the id of the chart's part without opening it. Charts of both namespaces come here, and
  // a missing id stays empty.
  DrawingObject ReadChart(const Node& chart) const {
    DrawingObject object;
    object.kind = Kind::chart;
    object.part = &m_part;
    object.chart = chart.Get(XML::c::RelId::r_id).value_or(StringRef());
    return object;
  }

  std::optional<DrawingObject> ReadFramed(const Node& content) const {
    const Reader reader(m_part, m_depth + 1);
    if (content.GetName() == XML::p::el::oleObj) {  // what another program has made, and its picture
      if (const Node* picture = content.Child(XML::p::el::pic)) return reader.Read(*picture);
      return ReadOldObject(content);
    }
    // A table is kept as its node and not read further here. Anything else goes back to Read one
    // level deeper, so that nested content counts towards the limit.
    if (content.GetName() != a::el::tbl) return reader.Read(content);
    DrawingObject object;
    object.kind = Kind::table;
    object.part = &m_part;
    object.table = &content;
    return object;
  }

  std::optional<DrawingObject> ReadOldObject(const Node& content) const {
    DrawingObject object;
    object.kind = Kind::picture;
    object.part = &m_part;
    object.look.fill = FindOldObjectPicture(content, m_part);
    // Without a picture there is nothing to show. The empty result lets ReadFrame go on to the
    // other branch.
    return object.look.fill ? std::optional(std::move(object)) : std::nullopt;
  }

  // Reads a frame around a chart, a table, a diagram or the like, which gets the place of the frame.
  std::optional<DrawingObject> ReadFrame(const Node& frame) const {
    const Node* data = Descend(&frame, a::el::graphic, a::el::graphicData);
    const Node* content = data ? XML::Walk(*data).Next() : nullptr;
    std::optional<DrawingObject> object = content ? ReadFramed(*content) : std::nullopt;
    // The other branch also goes through ReadFramed, since it may hold an old object or a table,
    // which Read alone doesn't know.
    if (const Node* other = content && !object ? FindOtherBranch(*content) : nullptr)
      if (const Node* first = XML::Walk(*other).Next()) object = ReadFramed(*first);
    if (!object) return {};
    for (XML::Walk walk(frame); const Node* child = walk.Next();) {
      const StringRef name = GetName(*child);
      if (name == "xfrm") {
        // Only offset and size are those of the frame. Rotation and flips of the content stay, and
        // so does the child size of a diagram, against which its members are measured.
        const FlowTransformation place = ReadTransformation(*child);
        object->look.transformation.offset = place.offset;
        object->look.transformation.size = place.size;
      } else if (name == "cNvPr" || name.StartsWith("nv")) {
        // This comes after the content was read, so the name and description of the frame replace
        // those of, say, the picture in it.
        ReadPart(*child, *object);
      }
    }
    return object;
  }

  // Programs of 2007 left no such part. Then the texts stand in boxes, one below the other.
  static std::optional<DrawingObject> ListNodes(opc::Part* data) {
    constexpr XML::Emu kWidth = 1000, kHeight = 100, kGap = 10;  // only their relation counts
    const Node* points =
        data ? Descend(&data->Content().Root(), XML::dgm::el::dataModel, XML::dgm::el::ptLst) : nullptr;
    DrawingObject list;
    list.kind = Kind::group;
    list.part = data;
    for (const Node* point = points ? points->First() : nullptr; point; point = point->Next()) {
      const Node* text = point->Child(XML::dgm::el::t);
      // A point without a type is a node. Points of other types, such as the transitions between
      // nodes, get no box.
      if (!text || point->Get(XML::dgm::Pt::type).value_or(XML::tok::node) != XML::tok::node) continue;
      DrawingObject& box = list.members.emplace_back();
      box.part = data;
      box.text_body = text, box.body_properties = text->Child(a::el::bodyPr);
      box.text_size = 0;
      // The new box is already counted, hence the minus one. With three nodes the boxes start at
      // 0, 100 and 200, each 90 high, and the group counts 1000 by 300.
      box.look.transformation.offset = EmuPair{0, static_cast<XML::Emu>(list.members.size() - 1) * kHeight};
      box.look.transformation.size = EmuPair{kWidth, kHeight - kGap};
      box.look.outline = FlowOutline{.fill = FlowSolidFill{0, XML::tok::accent1, {}}};
    }
    // No data part means no points, so a null `data` ends here as well and never gets into a
    // result.
    if (list.members.empty()) return {};
    list.look.transformation.child_size = EmuPair{kWidth, static_cast<XML::Emu>(list.members.size()) * kHeight};
    return list;
  }

  // The data of a diagram name the part that holds what it looked like when it was saved.
  std::optional<DrawingObject> FindDiagram(const Node& ids) const {
    opc::Part* data = m_part.Related(ids.Get(XML::dgm::RelIds::r_dm).value_or(StringRef()));
    const Node* list = data ? Descend(&data->Content().Root(), XML::dgm::el::dataModel, XML::dgm::el::extLst) : nullptr;
    for (const Node* entry = list ? list->First() : nullptr; entry; entry = entry->Next()) {
      const Node* extension = entry->Child(XML::dsp::el::dataModelExt);
      // The id stands in the data part but is looked up among the relationships of the part that
      // shows the diagram, as are those of the data and the colours.
      opc::Part* drawing =
          extension ? m_part.Related(extension->Get(XML::dsp::DataModelExtBlock::relId).value_or(StringRef()))
                    : nullptr;
      const Node* tree =
          drawing ? Descend(&drawing->Content().Root(), XML::dsp::el::drawing, XML::dsp::el::spTree) : nullptr;
      // The new Reader gets the drawing's own part, because the ids of pictures in the tree belong
      // to that one. The first entry with a tree is taken.
      if (tree) return Reader(*drawing, m_depth + 1).Read(*tree);
    }
    return ListNodes(data);
  }

  // What the colours of a diagram have for texts that state none
  std::optional<FlowSolidFill> FindTextColor(const Node& ids) const {
    namespace dgm = XML::dgm;
    opc::Part* part = m_part.Related(ids.Get(dgm::RelIds::r_cs).value_or(StringRef()));
    const Node* colors = part ? part->Content().Root().Child(dgm::el::colorsDef) : nullptr;
    for (const Node* label = colors ? colors->First() : nullptr; label; label = label->Next())
      if (label->GetName() == dgm::el::styleLbl && label->Get(dgm::CTStyleLabel::name) == StringRef("node0"))
        if (const Node* list = label->Child(dgm::el::txFillClrLst)) return FindColor(*list);
    return {};
  }

  // Sets the colour in the style only; the text body itself isn't touched. Members are visited
  // even if the object around them has no text.
  static void SetTextColor(const FlowSolidFill& color, DrawingObject& object) {
    if (object.text_body) object.style.text = color;
    for (DrawingObject& member : object.members) SetTextColor(color, member);
  }

  // A damaged one is shown as a missing picture.
  std::optional<DrawingObject> ReadDiagram(const Node& ids) const {
    std::optional<DrawingObject> diagram;
    try {
      diagram = FindDiagram(ids);
      const std::optional<FlowSolidFill> color = diagram ? FindTextColor(ids) : std::nullopt;
      if (color) SetTextColor(*color, *diagram);
    } catch (const Common::BadAllocException&) {
      // Running out of memory says nothing about the file, so it must not end up as a missing
      // picture.
      throw;
    } catch (const Common::Exception&) {
      // If only the colours are damaged, the diagram has been read by then and is kept without
      // them. The picture without a fill is for a failure in FindDiagram.
      if (!diagram) diagram.emplace().kind = Kind::picture, diagram->part = &m_part;
    }
    return diagram;
  }

  // Ids are looked up in this part, and objects keep its address.
  const opc::Part& m_part;
  const int m_depth;
};

}  // namespace

FlowNonVisualProperties ReadNonVisualProperties(const Node& properties) {
  using Properties = a::NonVisualDrawingProps;
  FlowNonVisualProperties result{.id = properties.Get(Properties::id).value_or(0),
                                 .text = properties.Get(Properties::title).value_or(StringRef()).ToStdString(),
                                 .link = {},
                                 .is_hidden = properties.Get(Properties::hidden).value_or(false)};
  const StringRef description = properties.Get(Properties::descr).value_or(StringRef());
  // Title and description are parted by an empty line only if both are there; one alone stands as
  // it is.
  if (!result.text.empty() && !description.empty()) result.text += "\n\n";
  result.text += description.ToStdString();
  if (const Node* link = properties.Child(a::el::hlinkClick))
    result.link = link->Get(a::Hyperlink::r_id).value_or(StringRef());
  if (const Node* extensions = properties.Child(a::el::extLst))
    for (XML::Walk walk(*extensions); const Node* extension = walk.Next();)
      if (const Node* mark = extension->Child(XML::adec::el::decorative))
        result.is_decorative = mark->Get(XML::adec::Decorative::val).value_or(false);
  return result;
}

std::optional<DrawingObject> ReadDrawingObject(const Node& element, const opc::Part& part) {
  return Reader(part).Read(element);
}

const Node* FindExtendedChart(const Node& shown) {
  const Node* branch = FindOtherBranch(shown);
  const Node* frame = branch ? XML::Walk(*branch).Next() : nullptr;
  // In Word the branch holds a w:drawing, and the graphic lies one level deeper, in its first
  // child. Elsewhere the frame holds the graphic itself. In both cases the outer element is
  // returned, not the chart.
  const Node* place = frame && frame->GetName() == XML::w::el::drawing ? XML::Walk(*frame).Next() : frame;
  return Descend(place, a::el::graphic, a::el::graphicData, XML::cx::el::chart) ? frame : nullptr;
}

}  // namespace qox::OOXML
