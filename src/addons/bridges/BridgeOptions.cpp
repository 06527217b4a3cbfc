/*
 * Reads the options of the bridges from a dictionary and turns some into the wording of command
 * lines. The Find functions return no value for an absent key or null options, so callers can tell
 * that from false or 0; GetWord returns an empty string instead.
 */
#include "addons/bridges/BridgeOptions.h"

#include <algorithm>

#include "base/core/Rounding.h"
#include "base/text/UString.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::Key;
using SDF::Obj;

namespace {

template <class Read>
auto Find(const Obj* options, Key key, Read read) -> std::optional<decltype(read(*options))> {
  const Obj* const found = options ? options->FindObj(key) : nullptr;
  if (!found) return {};
  return read(*found);
}

}  // namespace

// Values that are neither names nor strings count as absent.
std::string GetWord(const Obj* options, Key key) {
  const Obj* const found = SDF::FindLive(options, key);
  return !found || !(found->IsName() || found->IsString()) ? std::string() : found->GetUTF8String();
}

std::optional<bool> FindSwitch(const Obj* options, Key key) {
  return Find(options, key, [](const Obj& value) { return value.GetBool(); });
}

std::optional<int> FindInteger(const Obj* options, Key key) {
  return Find(options, key, [](const Obj& value) { return ToInt32Saturated(value.GetNumber()); });
}

std::optional<std::string> FindPhrase(const Obj* options, Key key) {
  return Find(options, key, [](const Obj& value) { return value.GetAsPDFText().ConvertToUtf8(); });
}

std::optional<std::string> FindPages(const Obj* options) {
  const std::optional<int> from = FindInteger(options, "PAGE_FROM"), to = FindInteger(options, "PAGE_TO");
  if (!from && !to) return {};
  // A missing start becomes 1, and an end that is missing or below 1 leaves the range open: 3
  // alone gives "3-", an end of 5 alone gives "1-5".
  return std::to_string(from.value_or(1)) + "-" + (to.value_or(-1) < 1 ? "" : std::to_string(*to));
}

std::string JoinLanguages(std::string codes) {
  std::ranges::replace(codes, ' ', '+');
  std::ranges::replace(codes, ',', '+');
  return codes;
}

}  // namespace qox::PDF
