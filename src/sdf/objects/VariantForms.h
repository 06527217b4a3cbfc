// What the kinds share when they become variants and come back from them.
#pragma once

#include <cstdint>
#include <string>

#include "base/values/JSONValue.h"

namespace qox::SDF {

// Marks a dictionary that stands for a stream or a reference; its text tells which.
constexpr char kFormKey[] = "__|P";

std::string ToHex(StringRef bytes);                             // lower case
std::string FromHex(StringRef digits);                          // of either case; what is no digit counts as 0
uint64_t GetCount(const JSONValue& dictionary, StringRef key);  // the nearest whole number; 0 when there is none
// A position in two halves: "offset", and "offset_h" when it needs more than 32 bits.
void PutOffset(JSONValue& dictionary, uint64_t offset);
uint64_t GetOffset(const JSONValue& dictionary);

}  // namespace qox::SDF
