#include "legacy/word/text/OldPictures.h"

#include "legacy/drawing/Blip.h"
#include "legacy/drawing/InlinePicture.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/parts/OfficeParts.h"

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

  InlinePicture picture{*known->second, width, height};
  for (uint16_t i = 0; i < picture.crops.size(); ++i)
    picture.crops[i] = static_cast<int32_t>(options.Get(kFirstCrop + i, 0));
  PutInlinePicture(tree, run, part, picture);
}

}  // namespace qox::Legacy
