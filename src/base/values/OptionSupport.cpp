// What works on options of every class: the typed getters of their values, and copying.
#include "base/core/Exception.h"
#include "base/values/Options.h"

namespace qox {
namespace {

constexpr int kMaxDepth = 1000;  // options over a PDF dictionary may run in circles

void CopyValue(OptionsBase& to, const OptionValue& value, OptionsBase& owner, int depth);

// Entries with names are copied by name. Only when there are none is the source read by position,
// which is how the elements of an array are reached.
void CopyAll(OptionsBase& to, OptionsBase& from, int depth) {
  // The outermost options are at depth 0, so 1000 levels pass and the next one fails.
  QOX_REQUIRE(depth < kMaxDepth, "The options are nested too deeply");
  const FlexVector<StringRef, 0> names = from.GetNames();
  for (const StringRef name : names) CopyValue(to, from.Get(name), from, depth);
  if (!names.empty()) return;
  const uint32_t count = from.GetCount();
  for (uint32_t i = 0; i < count; ++i) CopyValue(to, from.Get(i), from, depth);
}

// A nested value can be opened only through the options it belongs to, hence the owner. The target
// stays the same object throughout: the start and end calls around the recursion tell it where
// nested entries go.
void CopyValue(OptionsBase& to, const OptionValue& value, OptionsBase& owner, int depth) {
  switch (value.m_val_type) {
    case kJsonNone:
      break;
    case kJsonBool:
      to.PutBool(value.m_name, value.m_bool);
      break;
    case kJsonNumber:
      to.PutNumber(value.m_name, value.m_number);
      break;
    case kJsonString:
      to.PutString(value.m_name, value.m_text);
      break;
    case kJsonObject:
      to.StartSubOptions(value.m_name);
      // The temporary from MakeSubOptions lives until the end of this statement, so the inner
      // options last for the whole recursive copy.
      CopyAll(to, *owner.MakeSubOptions(value), depth + 1);
      to.EndSubOptions();
      break;
    case kJsonArray:
      to.StartSubArray(value.m_name);
      CopyAll(to, *owner.MakeSubOptions(value), depth + 1);
      to.EndSubArray();
      break;
  }
}

}  // namespace

// Unlike the getters of JSONValue, these insist on the exact type and do not fall back to an empty
// value or zero.
StringRef KeyValuePair::GetString() const {
  QOX_REQUIRE_AS("m_val_type == kJsonString", m_val_type == kJsonString, "value must be a string");
  return m_text;
}

double KeyValuePair::GetDouble() const {
  QOX_REQUIRE_AS("m_val_type == kJsonNumber", m_val_type == kJsonNumber, "value must be a double");
  return m_number;
}

// Rounds with NearestInt32, as JSONValue::GetInt does, whereas GetUInt uses FloorMagnitude, so the
// two may disagree on a fraction.
int32_t KeyValuePair::GetInt() const {
  QOX_REQUIRE_AS("m_val_type == kJsonNumber", m_val_type == kJsonNumber, "value must be an int");
  return NearestInt32(m_number);
}

uint32_t KeyValuePair::GetUInt() const {
  QOX_REQUIRE_AS("m_val_type == kJsonNumber", m_val_type == kJsonNumber, "value must be a uint");
  return static_cast<uint32_t>(FloorMagnitude(m_number));
}

bool KeyValuePair::GetBool() const {
  QOX_REQUIRE_AS("m_val_type == kJsonBool", m_val_type == kJsonBool, "value must be a bool");
  return m_bool;
}

const void* KeyValuePair::GetArray() const {
  QOX_REQUIRE_AS("m_val_type == kJsonArray", m_val_type == kJsonArray, "value must be an array");
  return m_container;
}

// The array lists two corners: [10, 20, 110, 70] gives x1 = 10, y1 = 20, x2 = 110 and y2 = 70. The
// corners are kept as given, without sorting, and an entry that is not a number fails in
// GetDouble.
Rect KeyValuePair::GetRect(OptionsBase& options) const {
  QOX_REQUIRE_AS("m_val_type == kJsonArray", m_val_type == kJsonArray, "value must be an array");
  const MaybeOwned<OptionsBase> inner = options.MakeSubOptions(*this);
  QOX_REQUIRE_AS("inner.get()", inner.get(), "unable to resolve sub-array");
  Rect rect;
  rect.y2 = inner->Get(3).GetDouble();
  rect.x2 = inner->Get(2).GetDouble();
  rect.y1 = inner->Get(1).GetDouble();
  rect.x1 = inner->Get(0).GetDouble();
  return rect;
}

// Adds to the target without clearing it first.
OptionsBase& CopyOptions(OptionsBase& to, OptionsBase& from) {
  CopyAll(to, from, 0);
  return to;
}

// The value is stored under its own m_name, and owner must be the options it was read from, since
// nested values are resolved through it.
void CopyOptionValue(OptionsBase& to, const OptionValue& value, OptionsBase& owner) { CopyValue(to, value, owner, 0); }

}  // namespace qox
