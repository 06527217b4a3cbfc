// The data that fill a template, as its tags see them: inside a loop, the keys of the item that it is at come first.
#pragma once

#include "base/values/WorkerVar.h"
#include "layout/template/TemplateTag.h"

namespace qox::Layout {

class TemplateData {
public:
  explicit TemplateData(StringRef json);  // an object; anything else raises an error

  struct Loop {
    const TemplateTag* tag;
    WorkerVar items;
    uint32_t index = 0;
    uint32_t iteration = 0;  // counted over all loops
    uint32_t list = 0;       // whose items the loop repeats; 0: none
  };
  std::vector<Loop> loops;  // that we are in, from the outermost one

  WorkerVar Evaluate(const TemplateExpression& expression, const TemplateTag& tag) const;

private:
  WorkerVar FindKey(StringRef name) const;
  WorkerVar FindProperty(const TemplateExpression& expression, const TemplateTag& tag) const;
  WorkerVar FindItemMember(const TemplateExpression& expression, const TemplateTag& tag) const;
  WorkerVar FormatDate(const TemplateExpression& expression, const TemplateTag& tag) const;

  WorkerVar m_values;
};

bool IsTrue(const WorkerVar& value);  // numbers but 0, texts but the empty one, and all arrays and objects
inline bool IsMissing(const WorkerVar& value) {
  return value.GetType() == WorkerVar::eUndefined || value.GetType() == WorkerVar::eNull;
}

}  // namespace qox::Layout
