#include "legacy/word/text/OldPictures.h"

#include "io/schema/office/v.h"
#include "io/schema/office/w10.h"
#include "legacy/drawing/Blip.h"
#include "legacy/drawing/InlinePicture.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/drawing/VmlPaint.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

using XML::Node;

constexpr int kDrawing = 100, kNamedDrawing = 102;  // kinds
constexpr double kTwipsOfPoint = 20;
constexpr uint16_t kFirstCrop = 256;  // option; top, bottom, left, right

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

// 4 bytes a side, first width, then kind. Colours stand in the shape's options.
void PutBorders(XML::Tree& tree, const Node& shape, const ByteFields& header, const ShapeOptions& options) {
  namespace w10 = XML::w10;
  const struct {
    size_t place;
    uint16_t colour;
    XML::Name element, colour_name;
  } sides[] = {{46, 923, w10::el::bordertop, XML::v::Shape::o_bordertopcolor.name},
               {50, 924, w10::el::borderleft, XML::v::Shape::o_borderleftcolor.name},
               {54, 925, w10::el::borderbottom, XML::v::Shape::o_borderbottomcolor.name},
               {58, 926, w10::el::borderright, XML::v::Shape::o_borderrightcolor.name}};
  for (const auto& side : sides) {
    if (const auto colour = options.Get(side.colour)) SetText(tree, shape, side.colour_name, GetVmlColour(*colour));
    const int width = header.Get<uint8_t>(side.place);
    const StringRef kind = GetBorderKind(header.Get<uint8_t>(side.place + 1));
    if (width == 0 || width == 255 || kind.empty()) continue;
    const Node& border = tree.Insert(shape, side.element);
    SetText(tree, border, w10::Border::type.name, kind);
    SetNumber(tree, border, w10::Border::width.name, width);
  }
}

}  // namespace

void OldPictures::Put(XML::Tree& tree, const Node& run, opc::Part& part, const ModifierLists& modifiers) {
  const std::optional<uint32_t> place = FindPlace(modifiers, m_file.GetForm());
  const ByteSpan& stream = m_file.GetInfo().IsWord97() ? m_file.GetDataStream() : m_file.GetMainStream();
  if (!place || uint64_t{*place} + 36 > stream.bytes.size()) return;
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

  InlinePicture picture{*known->second, width, height};
  for (uint16_t i = 0; i < picture.crops.size(); ++i)
    picture.crops[i] = static_cast<int32_t>(options.Get(kFirstCrop + i, 0));
  const Node& frame = PutInlinePicture(tree, run, part, picture);
  if (m_file.GetInfo().IsWord97()) PutBorders(tree, frame, header, options);
}

}  // namespace qox::Legacy
