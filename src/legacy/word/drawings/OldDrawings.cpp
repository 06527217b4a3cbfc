#include "legacy/word/drawings/OldDrawings.h"

#include "base/text/NumberFormat.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "io/schema/office/w10.h"
#include "legacy/drawing/ShapePath.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/shapes/ShapeTypes.h"
#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

constexpr double kUnitsOfPoint = 12700, kTwipsOfPoint = 20, kFixedPoint = 65536;

std::string Points(double points) { return FormatDouble(points, 2) + "pt"; }

std::string GetColourText(uint32_t colour) {
  return "#" + GetColour((colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF));
}

StringRef Choose(std::initializer_list<StringRef> names, size_t code) {
  return code < names.size() ? names.begin()[code] : *names.begin();
}

StringRef GetDash(size_t code) {
  return Choose({"solid", "shortdash", "shortdot", "shortdashdot", "shortdashdotdot", "dot", "dash", "longdash",
                 "dashdot", "longdashdot", "longdashdotdot"},
                code);
}
StringRef GetArrow(size_t code) { return Choose({"none", "block", "classic", "diamond", "oval", "open"}, code); }

// What holds for a shape wherever it stands
std::string GetOwnStyle(const ShapeOptions& options, uint32_t shape_flags) {
  std::string style;
  const bool is_mirrored = shape_flags >> 6 & 1, is_upside_down = shape_flags >> 7 & 1;
  if (is_mirrored || is_upside_down)
    style += is_mirrored && is_upside_down ? "flip:x y;" : is_mirrored ? "flip:x;" : "flip:y;";
  if (const auto angle = options.Get(4))
    style += "rotation:" + FormatDouble(static_cast<int32_t>(*angle) / kFixedPoint, 4) + ";";
  if (const auto place = options.Get(135))
    style += "v-text-anchor:" +
             Choose({"top", "middle", "bottom", "top-center", "middle-center", "bottom-center"}, *place).ToStdString() +
             ";";
  return style;
}

// Where the options say nothing, the anchor counts.
std::string GetPlace(const ShapeOptions& options, uint16_t anchor_flags) {
  std::string style;
  const auto add = [&style](const char* name, StringRef value) { style += name + value.ToStdString() + ";"; };
  add("mso-position-horizontal:",
      Choose({"absolute", "left", "center", "right", "inside", "outside"}, options.Get(911, 0)));
  add("mso-position-horizontal-relative:",
      Choose({"margin", "page", "text", "char"}, options.Get(912, anchor_flags >> 1 & 3)));
  add("mso-position-vertical:",
      Choose({"absolute", "top", "center", "bottom", "inside", "outside"}, options.Get(913, 0)));
  add("mso-position-vertical-relative:",
      Choose({"margin", "page", "text", "line"}, options.Get(914, anchor_flags >> 3 & 3)));
  constexpr std::pair<uint16_t, const char*> kDistances[] = {{900, "mso-wrap-distance-left:"},
                                                             {901, "mso-wrap-distance-top:"},
                                                             {902, "mso-wrap-distance-right:"},
                                                             {903, "mso-wrap-distance-bottom:"}};
  for (const auto& [option, name] : kDistances)
    if (const auto distance = options.Get(option))
      style += name + Points(static_cast<int32_t>(*distance) / kUnitsOfPoint) + ";";
  const bool is_behind = options.GetFlag(954, anchor_flags >> 14 & 1);
  return style + (is_behind ? "z-index:-1" : "z-index:1");
}

std::string GetChildPlace(const OfficeRecord& container) {
  const OfficeRecord* anchor = container.Child(RecordType::child_anchor);
  if (!anchor) return {};
  ByteReader reader = anchor->Read();
  const int left = reader.Read<int32_t>(), top = reader.Read<int32_t>();
  const int64_t width = int64_t{reader.Read<int32_t>()} - left, height = int64_t{reader.Read<int32_t>()} - top;
  return "position:absolute;left:" + std::to_string(left) + ";top:" + std::to_string(top) +
         ";width:" + std::to_string(width) + ";height:" + std::to_string(height) + ";";
}

}  // namespace

OldDrawings::OldDrawings(const OldWordFile& file, WriteText write_text)
    : m_file(file), m_write_text(std::move(write_text)), m_group([&file] {
        const Bytes table = file.GetTable(OldWordTable::drawings);
        return ByteFields(table).GetPart(0, size_t{8} + ByteFields(table).Get<uint32_t>(4));
      }()) {
  ByteReader reader(file.GetTable(OldWordTable::drawings));
  reader.Skip(size_t{8} + reader.Peek<uint32_t>(4));
  while (reader.GetLeft() > 9) {
    reader.Skip(1);
    m_drawings.push_back(std::make_unique<RecordTree>(reader.ReadBytes(size_t{8} + reader.Peek<uint32_t>(4))));
    IndexShapes(m_drawings.back()->GetRoot());
  }
}

void OldDrawings::IndexShapes(const OfficeRecord& container) {
  for (const OfficeRecord& child : container.Children()) {
    if (!child.IsContainer()) continue;
    if (const OfficeRecord* shape = child.Child(RecordType::shape);
        shape && child.type == RecordType::shape_container) {
      // The first shape of a group stands for the group.
      const bool is_group = child.Child(RecordType::group_bounds);
      m_shapes.try_emplace(shape->Read().Read<uint32_t>(), is_group ? child.parent : &child);
    }
    IndexShapes(child);
  }
}

std::optional<OldDrawings::Anchor> OldDrawings::FindAnchor(uint32_t position, bool& in_header) const {
  const uint32_t headers = m_file.GetStory(OldWordFile::Story::headers).begin;
  const bool is_body = position < m_file.GetStory(OldWordFile::Story::main).end;
  in_header = !is_body;
  const Plex anchors(m_file.GetTable(is_body ? OldWordTable::main_shapes : OldWordTable::header_shapes), 26);
  const uint32_t wanted = is_body ? position : position - headers;
  size_t first = 0, last = anchors.GetCount();
  while (first < last) {
    const size_t middle = (first + last) / 2;
    anchors.GetPosition(middle) < wanted ? first = middle + 1 : last = middle;
  }
  if (first == anchors.GetCount() || anchors.GetPosition(first) != wanted) return std::nullopt;
  const ByteFields fields(anchors[first]);
  return Anchor{fields.Get<uint32_t>(0), fields.Get<int32_t>(4),  fields.Get<int32_t>(8),
                fields.Get<int32_t>(12), fields.Get<int32_t>(16), fields.Get<uint16_t>(20)};
}

void OldDrawings::Put(XML::Tree& tree, const Node& run, opc::Part& part, uint32_t position) {
  bool in_header = false;
  const std::optional<Anchor> anchor = FindAnchor(position, in_header);
  const auto shape = anchor ? m_shapes.find(anchor->shape) : m_shapes.end();
  if (shape == m_shapes.end()) return;
  const Target target{tree, part, in_header};
  const Node& picture = tree.Insert(run, XML::w::el::pict);
  if (shape->second->type == RecordType::group_container)
    WriteGroup(target, picture, *shape->second, &*anchor);
  else
    WriteShape(target, picture, *shape->second, &*anchor);
}

namespace {

std::string GetStyle(const OfficeRecord& container, const ShapeOptions& options, uint32_t shape_flags, const int* edges,
                     uint16_t anchor_flags) {
  const std::string own = GetOwnStyle(options, shape_flags);
  if (!edges) return GetChildPlace(container) + own;
  const double left = edges[0] / kTwipsOfPoint, top = edges[1] / kTwipsOfPoint;
  return "position:absolute;margin-left:" + Points(left) + ";margin-top:" + Points(top) +
         ";width:" + Points(edges[2] / kTwipsOfPoint - left) + ";height:" + Points(edges[3] / kTwipsOfPoint - top) +
         ";" + own + GetPlace(options, anchor_flags);
}

void AddWrap(XML::Tree& tree, const Node& shape, uint16_t anchor_flags) {
  const size_t kind = anchor_flags >> 5 & 15;
  const StringRef name = Choose({"square", "topAndBottom", "square", "through", "tight", "tight"}, kind);
  if (name != "through")
    tree.Set(tree.Insert(shape, XML::w10::el::wrap),
             XML::Attribute<StringRef>{XML::w10::Wrap::type.name, XML::Form::plain}, name);
}

}  // namespace

void OldDrawings::WriteGroup(const Target& target, const Node& parent, const OfficeRecord& group,
                             const Anchor* anchor) {
  const OfficeRecord* own = group.Child(RecordType::shape_container);
  const OfficeRecord* bounds = own ? own->Child(RecordType::group_bounds) : nullptr;
  const OfficeRecord* shape = own ? own->Child(RecordType::shape) : nullptr;
  if (!bounds || !shape) return;
  const ShapeOptions options(*own);
  ByteReader edges = bounds->Read();
  const int left = edges.Read<int32_t>(), top = edges.Read<int32_t>();
  const int64_t width = std::abs(int64_t{edges.Read<int32_t>()} - left),
                height = std::abs(int64_t{edges.Read<int32_t>()} - top);
  const Node& node = target.tree.Insert(parent, v::el::group);
  target.tree.Set(node, v::Group::id, "_x0000_s" + std::to_string(shape->Read().Read<uint32_t>()));
  target.tree.Set(node, v::Group::style,
                  GetStyle(*own, options, shape->Read().Peek<uint32_t>(4), anchor ? &anchor->left : nullptr,
                           anchor ? anchor->flags : uint16_t{0}));
  target.tree.Set(node, v::Group::coordorigin, std::to_string(left) + "," + std::to_string(top));
  target.tree.Set(node, v::Group::coordsize, std::to_string(width) + "," + std::to_string(height));
  for (const OfficeRecord* child = own->next; child; child = child->next) {
    if (child->type == RecordType::shape_container) WriteShape(target, node, *child, nullptr);
    if (child->type == RecordType::group_container) WriteGroup(target, node, *child, nullptr);
  }
  if (anchor) AddWrap(target.tree, node, anchor->flags);
}

void OldDrawings::WriteShape(const Target& target, const Node& parent, const OfficeRecord& container,
                             const Anchor* anchor) {
  const OfficeRecord* shape = container.Child(RecordType::shape);
  if (!shape) return;
  const ShapeOptions options(container);
  XML::Tree& tree = target.tree;
  const std::string path = GetOwnPath(options);
  const bool has_type = path.empty() && AddShapeType(tree, parent, shape->instance);
  const Node& node = tree.Insert(parent, v::el::shape);
  tree.Set(node, v::Shape::id, "_x0000_s" + std::to_string(shape->Read().Read<uint32_t>()));
  if (has_type) tree.Set(node, v::Shape::type, "#" + GetShapeTypeId(shape->instance));
  tree.Set(node, v::Shape::style,
           GetStyle(container, options, shape->Read().Peek<uint32_t>(4), anchor ? &anchor->left : nullptr,
                    anchor ? anchor->flags : uint16_t{0}));
  if (!path.empty()) {
    const auto edge = [&options](uint16_t id, int other) { return static_cast<int32_t>(options.Get(id, other)); };
    const int left = edge(320, 0), top = edge(321, 0);
    tree.Set(node, v::Shape::path, path);
    tree.Set(node, v::Shape::coordorigin, std::to_string(left) + "," + std::to_string(top));
    tree.Set(node, v::Shape::coordsize,
             std::to_string(edge(322, 21600) - left) + "," + std::to_string(edge(323, 21600) - top));
  }
  std::string adjust;
  for (uint16_t id = 327; id < 335; ++id)
    adjust += (id > 327 ? "," : "") + (options.Has(id) ? std::to_string(static_cast<int32_t>(options.Get(id, 0))) : "");
  if (adjust.size() > 7) tree.Set(node, v::Shape::adj, adjust);
  WriteLook(target, node, options);
  WriteWordArt(target, node, options);
  if (const auto picture = options.Get(260))
    if (const std::string id = LinkPicture(target, *picture); !id.empty())
      tree.Set(tree.Insert(node, v::el::imagedata), v::ImageData::r_id, id);
  WriteTextBox(target, node, container, options);
  if (anchor) AddWrap(tree, node, anchor->flags);
}

void OldDrawings::WriteLook(const Target& target, const Node& shape, const ShapeOptions& options) {
  XML::Tree& tree = target.tree;
  const bool is_picture = options.Has(260);
  const bool is_filled = options.GetFlag(443, !is_picture), is_stroked = options.GetFlag(508, !is_picture);
  SetVmlFlag(tree, shape, v::Shape::filled, is_filled);
  SetVmlFlag(tree, shape, v::Shape::stroked, is_stroked);
  if (const auto colour = options.Get(385)) tree.Set(shape, v::Shape::fillcolor, GetColourText(*colour));
  if (const auto colour = options.Get(448)) tree.Set(shape, v::Shape::strokecolor, GetColourText(*colour));
  if (const auto width = options.Get(459)) tree.Set(shape, v::Shape::strokeweight, Points(*width / kUnitsOfPoint));
  const auto set = [&tree](const Node& node, XML::Name attribute, const std::string& text) {
    tree.Set(node, XML::Attribute<StringRef>{attribute, XML::Form::plain}, text);
  };
  const uint32_t kind = options.Get(384, 0);
  if (is_filled && (kind != 0 || options.Has(386))) {
    const Node& fill = tree.Insert(shape, v::el::fill);
    set(fill, v::Fill::type.name,
        Choose({"solid", "tile", "pattern", "frame", "gradient", "gradientRadial", "gradientRadial", "gradient"}, kind)
            .ToStdString());
    if (const auto colour = options.Get(387)) set(fill, v::Fill::color2.name, GetColourText(*colour));
    if (const auto opacity = options.Get(386)) set(fill, v::Fill::opacity.name, std::to_string(*opacity) + "f");
    if (const auto angle = options.Get(395))
      set(fill, v::Fill::angle.name, FormatDouble(static_cast<int32_t>(*angle) / kFixedPoint, 2));
    if (const auto focus = options.Get(396))
      set(fill, v::Fill::focus.name, std::to_string(static_cast<int32_t>(*focus)) + "%");
    if (const auto picture = options.Get(390))
      if (const std::string id = LinkPicture(target, *picture); !id.empty()) set(fill, v::Fill::r_id.name, id);
  }
  if (!is_stroked) return;
  const Node& stroke = tree.Insert(shape, v::el::stroke);
  if (const auto dash = options.Get(462)) set(stroke, v::Stroke::dashstyle.name, GetDash(*dash).ToStdString());
  if (const auto arrow = options.Get(464)) set(stroke, v::Stroke::startarrow.name, GetArrow(*arrow).ToStdString());
  if (const auto arrow = options.Get(465)) set(stroke, v::Stroke::endarrow.name, GetArrow(*arrow).ToStdString());
}

void OldDrawings::WriteWordArt(const Target& target, const Node& shape, const ShapeOptions& options) {
  const std::string text = options.GetText(192);
  if (text.empty()) return;
  const Node& node = target.tree.Insert(shape, v::el::textpath);
  std::string style;
  if (const std::string font = options.GetText(197); !font.empty()) style += "font-family:\"" + font + "\";";
  if (options.GetFlag(250, false)) style += "font-weight:bold;";
  if (options.GetFlag(251, false)) style += "font-style:italic;";
  SetVmlFlag(target.tree, node, v::TextPath::on, true);
  SetVmlFlag(target.tree, node, v::TextPath::fitshape, true);
  target.tree.Set(node, v::TextPath::string, text);
  if (!style.empty()) target.tree.Set(node, v::TextPath::style, style);
}

// The number of its text stands in the record of the box, else in the options.
void OldDrawings::WriteTextBox(const Target& target, const Node& shape, const OfficeRecord& container,
                               const ShapeOptions& options) {
  const OfficeRecord* record = container.Child(RecordType::client_textbox);
  const int number = record ? record->Read().Peek<int16_t>(2) : static_cast<int32_t>(options.Get(128, 0)) / 65536;
  if (number < 1) return;
  const Node& box = target.tree.Insert(shape, v::el::textbox);
  std::string inset;
  for (const uint16_t id : {129, 130, 131, 132}) {
    if (id > 129) inset += ",";
    if (const auto margin = options.Get(id)) inset += Points(static_cast<int32_t>(*margin) / kUnitsOfPoint);
  }
  if (inset.size() > 3) target.tree.Set(box, v::Textbox::inset, inset);
  constexpr StringRef kFlows[] = {"horizontal", "vertical-ideographic",   "vertical",
                                  "vertical",   "horizontal-ideographic", "vertical"};
  if (const uint32_t flow = options.Get(136, 0); flow > 0 && flow < std::size(kFlows))
    target.tree.Set(box, v::Textbox::style, "layout-flow:" + kFlows[flow].ToStdString());
  m_write_text(target.tree, target.tree.Insert(box, XML::w::el::txbxContent), target.part,
               static_cast<size_t>(number - 1), target.in_header);
}

std::string OldDrawings::LinkPicture(const Target& target, uint32_t number) {
  const auto [known, is_new] = m_pictures.try_emplace(number);
  if (is_new && number > 0) {
    const OfficeRecord* group = m_group.GetRoot().Child(RecordType::drawing_group);
    const OfficeRecord* store = group ? group->Child(RecordType::blip_store) : nullptr;
    uint32_t left = number;
    for (const OfficeRecord* entry = store ? store->first_child : nullptr; entry && !known->second;
         entry = entry->next) {
      if (--left > 0) continue;
      Blip blip = ReadStoredBlip(*entry, m_file.GetTableStream().owner, m_file.GetMainStream());
      if (blip.IsEmpty()) break;
      known->second = &AddPicture(target.part.GetPackage(), std::move(blip.file), blip.ending);
    }
  }
  return known->second ? LinkPart(target.part, *known->second, PartKind::picture) : std::string();
}

}  // namespace qox::Legacy
