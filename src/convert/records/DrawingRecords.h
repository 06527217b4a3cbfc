// Drawings as bytes. They come in blocks, whose parts lie behind each other:
//
//   0x7F2A8B24, the size of the records, that of the packed ones     4 bytes each
//   the records, packed by LZ4
//   zeros up to the next 8 bytes of the block
//
// A record is a head of 8 bytes, its kind and a number, and whole units of 8 bytes. Its kind and number tell how many.
// All numbers begin with their lowest byte, lengths are in 1/40 point, and y grows downwards.
#pragma once

#include <cstring>
#include <exception>
#include <optional>
#include <string>

#include "base/core/StringRef.h"
#include "layout/values/Units.h"

namespace qox::PDF {

enum class RecordKind : uint32_t {
  move = 1,
  line,
  curve,
  quadratic,
  arc,
  close,
  rect,
  setting,
  fill_gradient,
  stroke_gradient,
  dashes,
  text_style,
  font,
  glyphs,
  begin_page,
  end_page,
  bounding_box,
  marker = 21,
  image = 24,
  callback = 26,
  begin_tag = 28,
  end_tag,
  resource,
  page_clip,
  begin_clip,
  end_clip,
  begin_transform,
  end_transform,
  nested_buffer = 39,
  note,
};

struct BadRecord : std::exception {};

class DrawingRecord {
public:
  // Takes the next record off the front. Nothing: there is none that is whole, and of a known kind.
  static std::optional<DrawingRecord> Take(StringRef& records);

  RecordKind kind;
  int32_t number;
  StringRef data;  // behind the head

  // These raise BadRecord for what lies outside.
  template <class T>
  T Get(size_t offset) const {
    T value;
    std::memcpy(&value, GetBytes(offset, sizeof value).data(), sizeof value);
    return value;
  }
  StringRef GetBytes(size_t offset, size_t size) const;
  Layout::Vec GetOffset(size_t offset) const;  // never so far that sums of several wouldn't fit
};

// The records of the next block, which is taken off the front. Nothing: there is none that is whole.
std::optional<std::string> TakeRecordBlock(StringRef& blocks);

}  // namespace qox::PDF
