/*
 * Builds objects from JSON text and reads the text of options. ParseJson hands the parsed root to
 * one FromJson, which calls the other for each element or member; that one makes the scalars and
 * wraps nested containers in a reader for the first again.
 */
#include "sdf/doc/ObjSet.h"

#include "base/core/Exception.h"
#include "base/values/JSON.h"

namespace qox::SDF {
namespace {

ObjHolder FromJson(const JSONReader& json);

ObjHolder FromJson(const OptionValue& value) {
  switch (value.m_val_type) {
    case kJsonBool:
      return std::make_unique<Bool>(value.m_bool);
    case kJsonNumber:
      return std::make_unique<Number>(value.m_number);
    case kJsonString:
      return std::make_unique<Str>(UString(value.m_text));
    case kJsonObject:
    case kJsonArray:
      return FromJson(JSONReader(value));
    default:
      return nullptr;
  }
}

// The reader limits the depth. Null for anything but an object or an array.
ObjHolder FromJson(const JSONReader& json) {
  ObjHolder made;
  if (json.IsRootArray()) {
    made = std::make_unique<Array>();
    for (uint32_t i = 0; i < json.GetArraySize(); ++i) {
      // What gives no object is left out and leaves no gap, so later elements move down: [1, null,
      // 2] becomes an array of two. The container owns what release gives up.
      if (auto element = FromJson(json.GetValue(i))) made->PushBack(element.release());
    }
  } else if (json.GetRootKind() == kJsonObject) {
    made = std::make_unique<Dict>();
    for (uint32_t i = 0; i < json.GetMemberCount(); ++i) {
      const OptionValue member = json.GetMemberAt(i);
      if (auto value = FromJson(member)) made->Put(member.m_name, value.release());
    }
  }
  return made;
}

}  // namespace

std::string ObjSet::GetOptionString(const Obj* value) {
  QOX_REQUIRE_AS("obj", value, "getOptionString recieved a null pointer");
  return value->IsString() ? value->GetUTF8String() : value->GetName();
}

ObjHolder ObjSet::ParseJson(const UString& text) {
  JSONReader json;
  json.Parse(text.ConvertToUtf8());
  return FromJson(json);
}

}  // namespace qox::SDF
