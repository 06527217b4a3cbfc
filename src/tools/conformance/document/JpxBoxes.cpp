/*
 * Reads the few facts about a JPEG 2000 picture that stand in its header box, without decoding it.
 * ReadJpxBoxes finds that box and hands each part of it to Read, which adds to one shared result.
 */
#include "tools/conformance/document/JpxBoxes.h"

#include "io/images/Jp2Boxes.h"

namespace qox::PDF::PDFA {
namespace {

using Filters::NumberReader;
using Filters::JPX::Box;
using Filters::JPX::BoxReader;
using Filters::JPX::BoxType;

// The top bit tells whether samples are signed and is dropped: 7 and 0x87 both give 8.
int ToDepth(uint64_t stored) { return static_cast<int>(stored & 0x7F) + 1; }

void Read(const Box& box, JpxBoxes& result) {
  constexpr uint64_t kDifferent = 255;
  constexpr size_t kDefinitionSize = 6;
  NumberReader numbers(box.content);
  switch (box.type) {
    case BoxType("ihdr"):
      numbers.Skip(8);
      // Added rather than assigned, so the count comes out right even if cdef was read first.
      result.color_channels += static_cast<int>(numbers.Get(2));
      if (const uint64_t depth = numbers.Get(1); depth != kDifferent) result.depths = {ToDepth(depth)};
      break;
    case BoxType("bpcc"):
      for (const unsigned char depth : box.content) result.depths.push_back(ToDepth(depth));
      break;
    case BoxType("colr"): {
      JpxBoxes::Colors& colors = result.colors.emplace_back();
      colors.method = static_cast<int>(numbers.Get(1));
      numbers.Skip(1);
      colors.approximation = static_cast<int>(numbers.Get(1));
      colors.space = static_cast<uint32_t>(numbers.Get(4));
      break;
    }
    case BoxType("cdef"):
      for (numbers.Skip(2); numbers.Rest().size() >= kDefinitionSize; numbers.Skip(2)) {
        numbers.Skip(2);
        // Any kind but 0 is no colour: four channels, one of them opacity, leave three. The size
        // test in the loop stops at a definition cut short.
        result.color_channels -= numbers.Get(2) != 0;
      }
      break;
  }
}

}  // namespace

std::optional<JpxBoxes> ReadJpxBoxes(std::span<const unsigned char> data) {
  BoxReader boxes(data);
  std::optional<Box> head = boxes.Next();
  while (head && head->type != BoxType("jp2h")) head = boxes.Next();
  if (!head || !boxes.Next()) return std::nullopt;  // the picture itself lies behind it
  JpxBoxes result;
  for (BoxReader parts(head->content); const std::optional<Box> part = parts.Next();) Read(*part, result);
  return result;
}

}  // namespace qox::PDF::PDFA
