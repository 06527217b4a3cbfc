/*
 * Puts the pictures that a run's modifiers point to into the document. FindPlace tells whether the
 * number is that of an embedded object, which PutObject reads from storages of its own, or a place
 * in a stream, where a header with size and scale stands before a metafile or drawing records.
 * Where these records hold no picture, the shape itself is drawn instead. Two maps remember the
 * parts made so far, so that a picture met again is not stored twice.
 */
#include "legacy/word/text/OldPictures.h"

#include "io/schema/office/v.h"
#include "io/schema/office/w10.h"
#include "legacy/drawing/Blip.h"
#include "legacy/drawing/InlinePicture.h"
#include "legacy/drawing/TextRule.h"
#include "legacy/drawing/VmlPaint.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/shapes/ShapeTypes.h"
#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

using XML::Node;

constexpr int kDrawing = 100, kNamedDrawing = 102;  // kinds
constexpr double kTwipsOfPoint = 20;
constexpr uint16_t kFirstCrop = 256;  // option; top, bottom, left, right

struct PicturePlace {
  std::optional<uint32_t> number;  // in the stream, or that of an embedded object
  bool is_object = false;
};

// Goes through the run's own modifiers first and those of its piece after them; where both name a
// place, the later one counts.
PicturePlace FindPlace(const ModifierLists& modifiers, ModifierForm form) {
  PicturePlace place;
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, form); list.Next(modifier);) {
      if (modifier.code == 0x6A03) place.number = modifier.Get<uint32_t>();
      if (modifier.code == 0x080A) place.is_object = modifier.Get<uint8_t>() == 1;
    }
  return place;
}

// The first one that the shape's records are followed by
Blip FindBlip(const RecordTree& records, const std::shared_ptr<const void>& owner) {
  // Looks at the outermost records alone, next to the shape's container and not within it.
  for (const OfficeRecord& record : records.GetRoot().Children()) {
    if (record.type == RecordType::blip_store_entry) return ReadStoredBlip(record, owner, {});
    if (IsBlip(record.type)) return ReadBlip(record, owner);
  }
  return {};
}

// 4 bytes a side, first width, then kind. Colours stand in the shape's options.
void PutBorders(XML::Tree& tree, const Node& shape, const ByteFields& header, const ShapeOptions& options) {
  namespace w10 = XML::w10;
  // For each side the width stands at `place` and the kind one byte behind: 46 and 47 for the top.
  const struct {
    size_t place;
    uint16_t colour;
    XML::Name element, colour_name;
  } sides[] = {{46, 923, w10::el::bordertop, XML::v::Shape::o_bordertopcolor.name},
               {50, 924, w10::el::borderleft, XML::v::Shape::o_borderleftcolor.name},
               {54, 925, w10::el::borderbottom, XML::v::Shape::o_borderbottomcolor.name},
               {58, 926, w10::el::borderright, XML::v::Shape::o_borderrightcolor.name}};
  for (const auto& side : sides) {
    // Written before the test of the width, so a side can have a colour though it gets no border.
    if (const auto colour = options.Get(side.colour)) SetText(tree, shape, side.colour_name, GetVmlColour(*colour));
    const int width = header.Get<uint8_t>(side.place);
    const StringRef kind = GetBorderKind(header.Get<uint8_t>(side.place + 1));
    // Widths 0 and 255 both mean that there is no border.
    if (width == 0 || width == 255 || kind.empty()) continue;
    const Node& border = tree.Insert(shape, side.element);
    SetText(tree, border, w10::Border::type.name, kind);
    SetNumber(tree, border, w10::Border::width.name, width);
  }
}

// Shapes and WordArt that stand in the line, and rules across it. Frames of pictures that are nowhere don't show.
void PutShape(XML::Tree& tree, const Node& run, const OfficeRecord& container, const ShapeOptions& options,
              double width, double height) {
  const OfficeRecord* shape = container.Child(RecordType::shape);
  const TextRule rule(options);
  // A frame passes just when a rule is found in the options, as rules use this kind of shape too.
  if (!shape || (shape->instance == e_shape_picture_frame && !rule.is_there)) return;
  // The flags lie behind the first 4 bytes of the record; bits 6 and 7 are handed on for the
  // style.
  const uint32_t flags = shape->Read().Peek<uint32_t>(4);
  const Node& node = PutVmlShape(tree, tree.Insert(run, XML::w::el::pict), shape->instance, options,
                                 [](uint32_t) { return std::string(); });
  tree.Set(node, XML::v::Shape::style,
           GetVmlSize(width, height) + ";" + GetVmlStyle(options, flags >> 6 & 1, flags >> 7 & 1));
  rule.Put(tree, node);
}

}  // namespace

// Objects of Word 6 keep their picture themselves, also when a later Word has saved the document:
//
//   PIC     20 width, 24 height in twips; 44, 48 their scales in thousandths
//   META    8 bytes, then the metafile
void OldPictures::PutObject(XML::Tree& tree, const Node& run, opc::Part& part, uint32_t number) {
  // Object 123 lies in ObjectPool/_123/.
  const std::string folder = "ObjectPool/_" + std::to_string(number) + "/";
  const ByteSpan frame = m_file.GetFile().Read(folder + "PIC"), picture = m_file.GetFile().Read(folder + "META");
  const ByteFields fields(frame.bytes);
  // A length of 2880 twips with a scale of 500 is 2880 * 0.5 / 20 = 72 points. Here a scale of 0
  // gives 0, and the object is left out below.
  const auto scale = [&fields](size_t length, size_t factor) {
    return fields.Get<uint32_t>(length) * (fields.Get<uint32_t>(factor) / 1000.) / kTwipsOfPoint;
  };
  const double width = scale(20, 44), height = scale(24, 48);
  constexpr size_t kHead = 8;
  if (width <= 0 || height <= 0 || picture.bytes.size() <= kHead) return;
  // Comes behind the checks, so that an entry is made just for an object that has a picture. The
  // new entry is null until the next step fills it.
  const auto [known, is_new] = m_objects.try_emplace(number);
  if (is_new)
    known->second = &AddPicture(part.GetPackage(), ByteSpan(picture.owner, picture.bytes.subspan(kHead)), "wmf");
  PutInlinePicture(tree, run, part, {*known->second, width, height});
}

void OldPictures::Put(XML::Tree& tree, const Node& run, opc::Part& part, const ModifierLists& modifiers) {
  const auto [place, is_object] = FindPlace(modifiers, m_file.GetForm());
  // Must come before the stream is looked at, since the number of an object is no place in it.
  if (place && is_object) return PutObject(tree, run, part, *place);
  // Word 97 keeps pictures in a stream of their own; before, they lie in the main one.
  const ByteSpan& stream = m_file.GetInfo().IsWord97() ? m_file.GetDataStream() : m_file.GetMainStream();
  // Added in 64 bits, as a place near the end of 32 bits would wrap. 36 bytes reach to the end of
  // the last scale, at 34.
  if (!place || uint64_t{*place} + 36 > stream.bytes.size()) return;
  const ByteFields header(stream.bytes.subspan(*place));
  const int kind = header.Get<int16_t>(6);
  // A scale of 0 counts as 1000 here: 1440 twips are 72 points with it and 36 with 500. The
  // product fits an int, being 32767 * 65535 at most.
  const auto scale = [&header](size_t length, size_t factor) {
    const int stated = header.Get<uint16_t>(factor);
    return header.Get<int16_t>(length) * (stated ? stated : 1000) / 1000. / kTwipsOfPoint;
  };
  const double width = scale(28, 32), height = scale(30, 34);
  if (width <= 0 || height <= 0) return;  // as the data of fields
  // Ends at the stated size of the whole and starts behind the header, whose own size is at 4.
  ByteReader data(ByteFields(stream.bytes).GetPart(*place, header.Get<uint32_t>(0)), header.Get<uint16_t>(4));
  if (kind == kNamedDrawing) data.Skip(data.Read<uint8_t>());

  const Bytes rest = data.ReadRest();
  // For metafiles the tree stays empty, so that their bytes aren't taken for records and no shape
  // is found.
  const RecordTree records(kind >= kDrawing ? rest : Bytes());
  const OfficeRecord* shape = records.GetRoot().Child(RecordType::shape_container);
  const ShapeOptions options = shape ? ShapeOptions(*shape) : ShapeOptions();
  // A null part is kept as well: it says that the place was searched and holds no picture, so a
  // later run goes straight to the shape.
  const auto [known, is_new] = m_parts.try_emplace(*place);
  if (is_new) {
    // The stream's owner goes along with the bytes, which are a piece of that stream.
    Blip blip = kind >= kDrawing ? FindBlip(records, stream.owner) : Blip{"wmf", ByteSpan(stream.owner, rest)};
    if (!blip.IsEmpty()) known->second = &AddPicture(part.GetPackage(), std::move(blip.file), blip.ending);
  }
  if (!known->second) return shape ? PutShape(tree, run, *shape, options, width, height) : void();

  InlinePicture picture{*known->second, width, height};
  // Options 256 to 259 in the order of the crops; a missing one crops nothing.
  for (uint16_t i = 0; i < picture.crops.size(); ++i)
    picture.crops[i] = static_cast<int32_t>(options.Get(kFirstCrop + i, 0));
  const Node& frame = PutInlinePicture(tree, run, part, picture);
  // Just the header of Word 97 is read for borders at these places.
  if (m_file.GetInfo().IsWord97()) PutBorders(tree, frame, header, options);
}

}  // namespace qox::Legacy
