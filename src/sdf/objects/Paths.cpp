// Ways through containers: paths of keys and indexes, and the way from an indirect object to one of its parts.
#include "base/core/Exception.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

// A signed number whose base its prefix tells; a negative one reaches GetAt, which refuses it.
bool ParseIndex(StringRef segment, size_t* index) {
  int32_t number;
  if (segment.empty() || !segment.ParseInt32(&number)) return false;
  *index = static_cast<size_t>(static_cast<int64_t>(number));
  return true;
}

bool IsOpen(const Obj* object) { return object && !(object->IsIndirect() && object->IsFree()); }

}  // namespace

Obj* Obj::FindObjWithPath(StringRef path) const {
  if (!IsContainer()) IllegalFunctionException("FindObjWithPath");
  Obj* current = const_cast<Obj*>(this);
  path = path.Trim("/");
  if (path.empty()) return current;
  for (StringRef segment : path.Split('/')) {
    if (!current) return nullptr;
    if (current->IsArray()) {
      size_t index;
      if (!ParseIndex(segment, &index)) return nullptr;
      if (index >= current->Size() && static_cast<int64_t>(index) >= 0) return nullptr;
      current = current->GetAt(index);
    } else if (current->IsDict() || current->IsStream()) {
      current = current->FindObj(segment);
    } else {
      return nullptr;
    }
  }
  return current;
}

// Depth first over the direct objects. The stack holds, for each open container, the member that comes next.
void FindDirectPath(const Obj& object, std::vector<DirectPathStep>& path) {
  struct Level {
    const Obj* container;
    size_t index;
    DictIterator entry;
  };
  Indirect* owner = object.GetIndirect();
  const Obj* current = owner ? owner->GetDirect() : nullptr;
  std::vector<Level> levels;
  while (current != &object) {
    if (current && !current->IsIndirect() && current->IsContainer()) {
      levels.push_back({current, 0, current->IsArray() ? DictIterator() : current->DictBegin()});
      path.emplace_back();
    }
    for (current = nullptr; !levels.empty() && !current;) {
      Level& level = levels.back();
      if (level.container->IsArray()) {
        if (level.index < level.container->Size()) {
          current = level.container->GetAt(level.index);
          path.back() = {Obj::e_array, {}, level.index++};
        }
      } else if (level.entry != level.container->DictEnd()) {
        auto [key, value] = *level.entry;
        current = value;
        path.back() = {Obj::e_dict, key->c_str(), 0};
        ++level.entry;
      }
      if (current) break;
      levels.pop_back();
      path.pop_back();
    }
    QOX_REQUIRE_AS("v.m_done", current, "Could not locate the object within its parent indirect object");
  }
}

Obj* FollowDirectPath(const std::vector<DirectPathStep>& path, Obj* root) {
  for (const DirectPathStep& step : path) {
    if (!IsOpen(root)) return nullptr;
    if (step.kind == Obj::e_array) {
      root = root->IsArray() ? root->GetAt(step.index) : nullptr;
    } else {
      root = root->IsDict() || root->IsStream() ? root->FindObj(step.key) : nullptr;
    }
  }
  return root;
}

}  // namespace qox::SDF
