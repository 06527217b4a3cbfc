// How a shape of an old office file looks: numbers, flags and data under the identifiers of [MS-ODRAW], from up to
// three records of the shape.
//
//   record   a row for each option, as many as its instance says: 14 bits identifier, a bit for those that name a
//            picture, a bit for those with data, 32 bits value or size of the data; then the data one after the other
//   flags    16 of them, by their identifiers the last ones of 64; the value of the last of all holds them: bits 0 to
//            15 from the last flag on, bits 16 to 31
//            whether the file says anything of it
#pragma once

#include <optional>
#include <vector>

#include "base/values/Point.h"
#include "legacy/drawing/OfficeRecord.h"

namespace qox::Legacy {

class ShapeOptions {
public:
  ShapeOptions() = default;
  explicit ShapeOptions(const OfficeRecord& shape_container);
  // One record alone, as defaults of a drawing are.
  static ShapeOptions FromRecord(const OfficeRecord& record);

  // For formats that have the same options under names
  void Set(uint16_t id, uint32_t value, Bytes data = {});
  void SetFlag(uint16_t id, bool value);

  bool Has(uint16_t id) const noexcept { return Find(id); }
  std::optional<uint32_t> Get(uint16_t id) const noexcept;
  uint32_t Get(uint16_t id, uint32_t other) const noexcept { return Get(id).value_or(other); }
  std::optional<bool> GetFlag(uint16_t id) const noexcept;
  bool GetFlag(uint16_t id, bool other) const noexcept { return GetFlag(id).value_or(other); }
  Bytes GetData(uint16_t id) const noexcept;  // which isn't kept here
  std::string GetText(uint16_t id) const;     // UTF-8

private:
  struct Option {
    uint16_t id;
    uint32_t value;
    Bytes data;
  };

  void Add(const OfficeRecord& record);
  const Option* Find(uint16_t id) const noexcept;

  std::vector<Option> m_options;  // by identifiers; of those of one, the first record's comes first
};

// An array that is the data of an option: 16 bits number of elements, 16 of room for them, 16 size of each; 0xFFF0: 4.
struct OptionArray {
  explicit OptionArray(Bytes data) noexcept;
  Bytes operator[](size_t index) const noexcept { return elements.subspan(index * element_size, element_size); }

  size_t count = 0, element_size = 0;
  Bytes elements;
};

// By how many degrees a shape is turned. `is_flipped`: in one direction, which turns it the other way.
double GetTurn(const ShapeOptions& options, bool is_flipped);
// Turned so far that the place of the shape has the sides of what is seen, not its own
bool IsOnItsSide(double degrees);

std::vector<Point> ReadPoints(Bytes data);  // elements of two numbers each

}  // namespace qox::Legacy
