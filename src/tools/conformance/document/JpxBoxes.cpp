#include "tools/conformance/document/JpxBoxes.h"

namespace qox::PDF::PDFA {
namespace {

uint32_t GetNumber(StringRef bytes, uint32_t at, uint32_t size) {
  uint32_t value = 0;
  for (uint32_t i = at; i < at + size && i < bytes.size(); ++i) value = value << 8 | bytes.Bytes()[i];
  return value;
}

struct Box {
  StringRef type, content;
};

// Null at the end of the data.
std::optional<Box> TakeBox(StringRef& data) {
  if (data.size() < 8) return std::nullopt;
  const uint32_t stated = GetNumber(data, 0, 4), head = stated == 1 ? 16 : 8;
  const uint32_t size = stated == 1 ? GetNumber(data, 12, 4) : stated == 0 ? data.size() : stated;
  if (size < head || size > data.size()) return std::nullopt;
  const Box box{data.SubView(4, 4), data.SubView(static_cast<int32_t>(head), static_cast<int32_t>(size - head))};
  data = data.SubView(static_cast<int32_t>(size));
  return box;
}

int ToDepth(uint32_t stored) { return static_cast<int>(stored & 0x7F) + 1; }

}  // namespace

std::optional<JpxBoxes> ReadJpxBoxes(StringRef data) {
  constexpr uint32_t kDifferent = 255;
  std::optional<Box> box = TakeBox(data);
  while (box && box->type != "jp2h") box = TakeBox(data);
  if (!box) return std::nullopt;
  JpxBoxes result;
  for (StringRef head = box->content; const std::optional<Box> part = TakeBox(head);) {
    const StringRef content = part->content;
    if (part->type == "ihdr") {
      result.color_channels += static_cast<int>(GetNumber(content, 8, 2));
      if (const uint32_t depth = GetNumber(content, 10, 1); depth != kDifferent) result.depths = {ToDepth(depth)};
    } else if (part->type == "bpcc") {
      for (uint32_t i = 0; i < content.size(); ++i) result.depths.push_back(ToDepth(GetNumber(content, i, 1)));
    } else if (part->type == "colr") {
      result.colors.push_back({static_cast<int>(GetNumber(content, 0, 1)), static_cast<int>(GetNumber(content, 2, 1)),
                               GetNumber(content, 3, 4)});
    } else if (part->type == "cdef") {
      for (uint32_t at = 2; at + 6 <= content.size(); at += 6)
        result.color_channels -= GetNumber(content, at + 2, 2) != 0;
    }
  }
  return result;
}

}  // namespace qox::PDF::PDFA
