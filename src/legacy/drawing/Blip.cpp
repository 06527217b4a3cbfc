/*
 * Turns picture records of drawings into whole picture files. ReadStoredBlip finds the record that
 * belongs to a store entry, in the entry itself or in the stream of pictures, and hands it to
 * ReadBlip, which treats metafiles and bitmaps differently by the record's type. Bytes that are
 * usable as they stand are shared with their owner, while unpacked or completed files hold bytes
 * of their own. DescribeStoredBlip takes the same way to the record but reads just the ending and
 * the mark.
 */
#include "legacy/drawing/Blip.h"

#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Legacy {

namespace {

constexpr size_t kMostUnpacked = 256 << 20;
constexpr size_t kIdentifier = 16, kEntry = 36;
// The order matters: types up to pict are metafiles and those above it bitmaps, which ReadBlip and
// DescribeStoredBlip test with one comparison.
enum BlipType : uint16_t { emf = 0xF01A, wmf, pict, jpeg, png, dib, tiff = 0xF029, cmyk_jpeg };

StringRef GetEnding(uint16_t type) {
  constexpr std::pair<BlipType, StringRef> kEndings[] = {{emf, "emf"},   {wmf, "wmf"},       {pict, "pict"},
                                                         {jpeg, "jpeg"}, {png, "png"},       {dib, "bmp"},
                                                         {tiff, "tiff"}, {cmyk_jpeg, "jpeg"}};
  for (const auto& [code, ending] : kEndings)
    if (code == type) return ending;
  return {};
}

class LittleEndianWriter {
public:
  // The argument's type decides how many bytes are written, hence the explicit types at the calls.
  // The bytes are copied as they lie in memory, so the order is right on little-endian machines.
  template <class Number>
  LittleEndianWriter& Add(Number number) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(&number);
    m_bytes.insert(m_bytes.end(), bytes, bytes + sizeof number);
    return *this;
  }
  // Moves the bytes out, so it has to be the last call.
  std::vector<unsigned char> Take(Bytes rest) {
    m_bytes.insert(m_bytes.end(), rest.begin(), rest.end());
    return std::move(m_bytes);
  }
  Bytes Get() const { return m_bytes; }

private:
  std::vector<unsigned char> m_bytes;
};

}  // namespace

// Pixels begin behind the description, which is followed by masks or a palette.
ByteSpan MakeBitmapFile(Bytes bitmap) {
  const ByteReader reader(bitmap);
  const auto description = reader.Peek<uint32_t>(0);
  const bool is_older = description == 12;
  // The older description of 12 bytes has 16-bit sizes, so its bit count stands four bytes
  // earlier, and it states no number of colours.
  const uint32_t bits = reader.Peek<uint16_t>(is_older ? 10 : 14);
  const uint32_t stated = is_older ? 0 : reader.Peek<uint32_t>(32);
  // Up to 8 bits a pixel a palette is implied: 4 bits without a stated number mean 16 colours,
  // while 24 bits mean none.
  const uint32_t colours = stated ? std::min(stated, 256u) : bits <= 8 ? 1u << bits : 0;
  // Just the description of 40 bytes has its three masks behind it; longer ones include them.
  const bool has_masks = description == 40 && reader.Peek<uint32_t>(16) == 3;
  // With 40 bytes of description and 8 bits a pixel this is 14 + 40 + 256 * 4 = 1078.
  const uint32_t pixels = 14 + description + colours * (is_older ? 3 : 4) + (has_masks ? 12 : 0);
  LittleEndianWriter file;
  file.Add('B').Add('M').Add(static_cast<uint32_t>(14 + bitmap.size())).Add(uint32_t{0}).Add(pixels);
  return ByteSpan(file.Take(bitmap));
}

// Sizes have 16 bits: large pictures get coarser units.
ByteSpan MakePlaceableMetafile(const Blip& blip) {
  constexpr int32_t kUnitsOfInch = 914400, kFinest = 1440;
  const Bytes bytes = blip.file.bytes;
  // Files that begin with this key already have the 22 bytes, and without a real size none can be
  // made, so both come back unchanged.
  if (ByteReader(bytes).Read<uint32_t>() == 0x9AC6CDD7 || blip.width <= 0 || blip.height <= 0) return blip.file;
  int64_t inch = kFinest;
  // Takes inch by reference, so it follows each halving. A width of 45,720,000 gives 72000 at
  // 1440, 36000 at 720 and 18000 at 360, the first to fit 16 bits. The product needs 64 bits.
  const auto scale = [&inch](int32_t length) { return length * inch / kUnitsOfInch; };
  while (inch > 1 && std::max(scale(blip.width), scale(blip.height)) > INT16_MAX) inch /= 2;
  LittleEndianWriter file;
  file.Add(uint32_t{0x9AC6CDD7}).Add(uint16_t{0}).Add(uint32_t{0});
  file.Add(static_cast<int16_t>(scale(blip.width))).Add(static_cast<int16_t>(scale(blip.height)));
  file.Add(static_cast<uint16_t>(inch)).Add(uint32_t{0});
  uint16_t checksum = 0;
  // The checksum covers the ten words written so far, so nothing may be added between them and it.
  for (ByteReader words(file.Get()); !words.AtEnd();) checksum ^= words.Read<uint16_t>();
  file.Add(checksum);
  return ByteSpan(file.Take(bytes));
}

namespace {

ByteSpan Inflate(Bytes packed) {
  Filters::FlateDecode stream(std::make_unique<Filters::ExtBufInputFilter>(packed.data(), packed.size()));
  return ByteSpan(Filters::ReadAll(stream, kMostUnpacked));
}

// Needs blip.ending to be set already, since metafiles of Windows are completed here from the
// width and height just read.
void ReadMetafile(ByteReader reader, const std::shared_ptr<const void>& owner, Blip& blip) {
  reader.Skip(20);
  blip.width = reader.Read<int32_t>();
  blip.height = reader.Read<int32_t>();
  const auto size = reader.Read<uint32_t>();
  const bool is_packed = reader.Read<uint8_t>() == 0;
  reader.Skip(1);
  const Bytes stored = reader.ReadBytes(size);
  blip.file = is_packed ? Inflate(stored) : ByteSpan(owner, stored);
  if (blip.ending == "wmf") blip.file = MakePlaceableMetafile(blip);
}

}  // namespace

Blip ReadBlip(const OfficeRecord& record, const std::shared_ptr<const void>& owner) {
  Blip blip;
  blip.ending = GetEnding(record.type);
  if (blip.ending.empty()) return {};
  ByteReader reader = record.Read();
  // An odd instance means that two identifiers precede the data, 32 bytes instead of 16.
  reader.Skip(record.instance & 1 ? 2 * kIdentifier : kIdentifier);
  if (record.type <= pict) {
    ReadMetafile(reader, owner, blip);
  } else {
    blip.mark = reader.Read<uint8_t>();
    const Bytes stored = reader.ReadRest();
    blip.file =
        record.type == dib && !AsText(stored).StartsWith("BM") ? MakeBitmapFile(stored) : ByteSpan(owner, stored);
  }
  return blip;
}

namespace {

// The record of the entry's picture with its header
Bytes FindStoredRecord(const OfficeRecord& entry, const ByteSpan& pictures, bool& is_inside) {
  ByteReader reader = entry.Read();
  const auto place = reader.Peek<uint32_t>(28);
  // The picture's record follows the name: a name of 10 bytes puts it at 46. If the entry ends
  // there, the picture is in the stream, at place.
  reader.Skip(kEntry + reader.Peek<uint8_t>(33));
  // Set before any return, because the callers pass it uninitialised and ReadStoredBlip picks the
  // owner by it.
  is_inside = !reader.AtEnd();
  if (is_inside) return reader.ReadRest();
  if (place >= pictures.bytes.size()) return {};
  ByteReader header(pictures.bytes, place);
  // The header's 8 bytes aren't counted in the length it states. Widening to size_t first keeps a
  // huge length from wrapping in 32 bits.
  return header.ReadBytes(8 + size_t{header.Peek<uint32_t>(4)});
}

}  // namespace

Blip ReadStoredBlip(const OfficeRecord& entry, const std::shared_ptr<const void>& owner, const ByteSpan& pictures) {
  bool is_inside;
  const RecordTree tree(FindStoredRecord(entry, pictures, is_inside));
  const OfficeRecord* record = tree.GetRoot().first_child;
  return record ? ReadBlip(*record, is_inside ? owner : pictures.owner) : Blip();
}

Blip DescribeStoredBlip(const OfficeRecord& entry, const ByteSpan& pictures) {
  bool is_inside;
  const ByteFields record(FindStoredRecord(entry, pictures, is_inside));
  Blip blip;
  const auto type = record.Get<uint16_t>(2);
  blip.ending = GetEnding(type);
  // The instance begins at bit 4 of the first two bytes, so this tests its lowest bit, as ReadBlip
  // does.
  const size_t identifiers = record.Get<uint16_t>(0) >> 4 & 1 ? 2 * kIdentifier : kIdentifier;
  if (!blip.ending.empty() && type > pict) blip.mark = record.Get<uint8_t>(8 + identifiers);
  return blip;
}

}  // namespace qox::Legacy
