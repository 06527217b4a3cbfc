/*
 * Collects the options of a shape into one list sorted by identifier and answers questions about
 * it. Add reads the rows of a record, the callers sort afterwards, and the getters find their
 * option by binary search, so the list has to stay sorted. OptionArray and the functions after it
 * decode what single options hold.
 */
#include "legacy/drawing/ShapeOptions.h"

#include <algorithm>
#include <cmath>

#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

constexpr uint16_t kHasData = 0x8000, kIdentifier = 0x3FFF;
constexpr size_t kArrayHeader = 6;
constexpr uint16_t kTwoShortNumbers = 0xFFF0;  // the size of elements, written so

// Vertices, segments, connection sites, handles, guides, text boxes, colours of gradients, wrap polygons
constexpr uint16_t kArrays[] = {325, 326, 337, 338, 341, 342, 343, 407, 899};

// Some programs leave the header of an array out of its stated size.
size_t GetTrueSize(uint16_t id, size_t stated, const ByteReader& data) {
  if (std::ranges::find(kArrays, id) == std::end(kArrays)) return stated;
  const auto size = data.Peek<uint16_t>(4);
  // Four elements of 8 bytes make 32. If 32 is also the stated size, the header wasn't counted and
  // 38 bytes are taken; a stated 38 stays. Data lie one after the other, so a wrong size here
  // would shift those of all later options.
  const size_t elements = size_t{data.Peek<uint16_t>()} * (size == kTwoShortNumbers ? 4 : size);
  return stated > 0 && elements == stated ? stated + kArrayHeader : stated;
}

}  // namespace

ShapeOptions::ShapeOptions(const OfficeRecord& shape_container) {
  for (const uint16_t type : {RecordType::options, RecordType::secondary_options, RecordType::tertiary_options})
    for (const OfficeRecord& record : shape_container.Children(type)) Add(record);
  // Stable, so that for an identifier in several records the first one read stays in front, where
  // Find looks.
  std::ranges::stable_sort(m_options, {}, &Option::id);
}

ShapeOptions ShapeOptions::FromRecord(const OfficeRecord& record) {
  ShapeOptions options;
  options.Add(record);
  std::ranges::stable_sort(options.m_options, {}, &Option::id);
  return options;
}

void ShapeOptions::Add(const OfficeRecord& record) {
  // Two readers on one body: row goes through the rows of 6 bytes, data starts behind as many as
  // the instance states, with 5 at byte 30.
  ByteReader row = record.Read(), data = record.Read();
  data.Skip(size_t{record.instance} * 6);
  // No more rows than fit into the body, whatever the instance says.
  for (size_t left = std::min<size_t>(record.instance, row.GetSize() / 6); left > 0; --left) {
    const auto head = row.Read<uint16_t>();
    Option option{static_cast<uint16_t>(head & kIdentifier), row.Read<uint32_t>(), {}};
    if (head & kHasData) option.data = data.ReadBytes(GetTrueSize(option.id, option.value, data));
    m_options.push_back(option);
  }
}

void ShapeOptions::Set(uint16_t id, uint32_t value, Bytes data) {
  // Inserts at the sorted place or replaces the option that Find would return.
  const auto place = std::ranges::lower_bound(m_options, id, {}, &Option::id);
  if (place != m_options.end() && place->id == id)
    *place = {id, value, data};
  else
    m_options.insert(place, {id, value, data});
}

void ShapeOptions::SetFlag(uint16_t id, bool value) {
  // For 443 the last flag is 447 and the bit is 4: true sets bits 4 and 20, false clears bit 4 and
  // sets bit 20. The identifier must be among the last 16 of its 64, else the shift by 16 loses
  // the upper bit.
  const uint16_t last = id | 63;
  const uint32_t bit = 1u << (last - id);
  Set(last, (Get(last, 0) & ~bit) | bit << 16 | (value ? bit : 0));
}

const ShapeOptions::Option* ShapeOptions::Find(uint16_t id) const noexcept {
  const auto found = std::ranges::lower_bound(m_options, id, {}, &Option::id);
  return found != m_options.end() && found->id == id ? &*found : nullptr;
}

std::optional<uint32_t> ShapeOptions::Get(uint16_t id) const noexcept {
  const Option* option = Find(id);
  return option ? std::optional(option->value) : std::nullopt;
}

std::optional<bool> ShapeOptions::GetFlag(uint16_t id) const noexcept {
  const uint16_t last = id | 63;
  const uint32_t flags = Get(last, 0), bit = last - id;
  // For 250 the last is 255 and the bit 5: bit 21 tells whether there is a value, bit 5 is the
  // value. The test against 15 comes first, as a shift by 32 or more is undefined.
  if (bit > 15 || !(flags >> (16 + bit) & 1)) return std::nullopt;
  return flags >> bit & 1;
}

Bytes ShapeOptions::GetData(uint16_t id) const noexcept {
  const Option* option = Find(id);
  return option ? option->data : Bytes();
}

std::string ShapeOptions::GetText(uint16_t id) const { return CleanText(DecodeText(GetData(id), e_page_utf16)); }

OptionArray::OptionArray(Bytes data) noexcept {
  ByteReader reader(data);
  count = reader.Read<uint16_t>();
  reader.Skip(2);
  element_size = reader.Read<uint16_t>();
  if (element_size == kTwoShortNumbers) element_size = 4;
  // Only whole elements that are there count, so an index below count stays within elements. A
  // size of 0 gives no elements and no division.
  count = element_size ? std::min(count, reader.GetLeft() / element_size) : 0;
  elements = reader.ReadBytes(count * element_size);
}

double GetTurn(const ShapeOptions& options, bool is_flipped) {
  constexpr uint16_t kRotation = 4;  // 16 bits degrees, 16 bits parts of one
  // Signed: 0xFFD30000 is -45 degrees.
  const double degrees = static_cast<int32_t>(options.Get(kRotation, 0)) / 65536.0;
  return is_flipped ? -degrees : degrees;
}

bool IsOnItsSide(double degrees) {
  // The second fmod brings negative angles into 0 to 180 as well: -100 becomes 80, which is on its
  // side, as 260 is.
  const double half_turn = std::fmod(std::fmod(degrees, 180) + 180, 180);
  return half_turn >= 45 && half_turn < 135;
}

std::vector<Point> ReadPoints(Bytes data) {
  const OptionArray array(data);
  std::vector<Point> points;
  for (size_t i = 0; i < array.count; ++i) {
    ByteReader element(array[i]);
    const bool is_short = array.element_size < 8;
    const double x = is_short ? element.Read<int16_t>() : element.Read<int32_t>();
    const double y = is_short ? element.Read<int16_t>() : element.Read<int32_t>();
    points.push_back({x, y});
  }
  return points;
}

}  // namespace qox::Legacy
