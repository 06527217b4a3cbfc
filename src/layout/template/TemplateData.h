// The data that fill a template, as its tags see them: inside a loop, the keys of the item that it is at come first.
#pragma once

#include "base/values/JSONValue.h"
#include "layout/template/TemplateTag.h"

namespace qox::Layout {

class TemplateData {
public:
  explicit TemplateData(StringRef json);  // an object; anything else raises an error

  struct Loop {
    const TemplateTag* tag;
    JSONValue items;
    uint32_t index = 0;
    uint32_t iteration = 0;  // counted over all loops
    uint32_t list = 0;       // whose items the loop repeats; 0: none
  };
  std::vector<Loop> loops;  // that we are in, from the outermost one

  JSONValue Evaluate(const TemplateExpression& expression, const TemplateTag& tag) const;

private:
  JSONValue FindKey(StringRef name) const;
  JSONValue FindProperty(const TemplateExpression& expression, const TemplateTag& tag) const;
  JSONValue FindItemMember(const TemplateExpression& expression, const TemplateTag& tag) const;
  JSONValue FormatDate(const TemplateExpression& expression, const TemplateTag& tag) const;

  JSONValue m_values;
};

bool IsTrue(const JSONValue& value);  // numbers but 0, texts but the empty one, and all arrays and objects
inline bool IsMissing(const JSONValue& value) {
  return value.GetType() == JSONValue::eUndefined || value.GetType() == JSONValue::eNull;
}

}  // namespace qox::Layout
