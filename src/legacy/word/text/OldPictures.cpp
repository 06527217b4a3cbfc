#include "legacy/word/text/OldPictures.h"

#include "base/text/NumberFormat.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "legacy/drawing/Blip.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

constexpr int kDrawing = 100, kNamedDrawing = 102;  // kinds
constexpr double kTwipsOfPoint = 20;

std::optional<uint32_t> FindPlace(const ModifierLists& modifiers, ModifierForm form) {
  std::optional<uint32_t> place;
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, form); list.Next(modifier);)
      if (modifier.code == 0x6A03) place = modifier.Get<uint32_t>();
  return place;
}

// The first one that the shape's records are followed by
Blip FindBlip(const RecordTree& records, const std::shared_ptr<const void>& owner) {
  for (const OfficeRecord& record : records.GetRoot().Children()) {
    if (record.type == RecordType::blip_store_entry) return ReadStoredBlip(record, owner, {});
    if (IsBlip(record.type)) return ReadBlip(record, owner);
  }
  return {};
}

}  // namespace

void OldPictures::Put(XML::Tree& tree, const Node& run, opc::Part& part, const ModifierLists& modifiers) {
  const std::optional<uint32_t> place = FindPlace(modifiers, m_file.GetForm());
  const ByteSpan& stream = m_file.GetInfo().IsWord97() ? m_file.GetDataStream() : m_file.GetMainStream();
  if (!place || *place + 36 > stream.bytes.size()) return;
  const ByteFields header(stream.bytes.subspan(*place));
  const int kind = header.Get<int16_t>(6);
  const auto scale = [&header](size_t length, size_t factor) {
    const int stated = header.Get<uint16_t>(factor);
    return header.Get<int16_t>(length) * (stated ? stated : 1000) / 1000. / kTwipsOfPoint;
  };
  const double width = scale(28, 32), height = scale(30, 34);
  if (width <= 0 || height <= 0) return;  // as the data of fields
  ByteReader data(ByteFields(stream.bytes).GetPart(*place, header.Get<uint32_t>(0)), header.Get<uint16_t>(4));
  if (kind == kNamedDrawing) data.Skip(data.Read<uint8_t>());

  const Bytes rest = data.ReadRest();
  const RecordTree records(kind >= kDrawing ? rest : Bytes());
  const OfficeRecord* shape = records.GetRoot().Child(RecordType::shape_container);
  const ShapeOptions options = shape ? ShapeOptions(*shape) : ShapeOptions();
  const auto [known, is_new] = m_parts.try_emplace(*place);
  if (is_new) {
    Blip blip = kind >= kDrawing ? FindBlip(records, stream.owner) : Blip{"wmf", ByteSpan(stream.owner, rest)};
    if (!blip.IsEmpty()) known->second = &AddPicture(part.GetPackage(), std::move(blip.file), blip.ending);
  }
  if (!known->second) return;

  const Node& picture = tree.Insert(run, XML::w::el::pict);
  AddShapeType(tree, picture, e_shape_picture_frame);
  const Node& node = tree.Insert(picture, v::el::shape);
  tree.Set(node, v::Shape::type, "#" + GetShapeTypeId(e_shape_picture_frame));
  tree.Set(node, v::Shape::style, "width:" + FormatDouble(width, 2) + "pt;height:" + FormatDouble(height, 2) + "pt");
  const Node& image = tree.Insert(node, v::el::imagedata);
  tree.Set(image, v::ImageData::r_id, LinkPart(part, *known->second, PartKind::picture));
  constexpr std::pair<uint16_t, XML::Attribute<StringRef>> kCrops[] = {{256, v::ImageData::croptop},
                                                                       {257, v::ImageData::cropbottom},
                                                                       {258, v::ImageData::cropleft},
                                                                       {259, v::ImageData::cropright}};
  for (const auto& [option, attribute] : kCrops)
    if (const auto crop = options.Get(option))
      tree.Set(image, attribute, std::to_string(static_cast<int32_t>(*crop)) + "f");
}

}  // namespace qox::Legacy
