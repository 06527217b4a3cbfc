#include "sdf/doc/PageTree.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/DocImpl.h"

namespace qox::SDF {

std::vector<Indirect*> ListPages(DocImpl& doc) {
  std::vector<Indirect*> pages;
  std::vector<bool> seen(doc.xref.GetSize());
  std::vector<Obj*> waiting;
  if (Obj* root = doc.GetRoot()->FindObj(N::Pages)) waiting.push_back(root);
  while (!waiting.empty()) {
    Obj* node = waiting.back();
    waiting.pop_back();
    if (!node->IsIndirect() || node->GetObjNum() >= seen.size() || seen[node->GetObjNum()]) continue;
    seen[node->GetObjNum()] = true;
    try {
      if (!node->IsDict()) continue;
      const Obj* kids = node->FindObj(N::Kids);
      if (kids && kids->IsArray()) {
        for (size_t i = kids->Size(); i-- > 0;) waiting.push_back(kids->GetAt(i));
      } else {
        pages.push_back(static_cast<Indirect*>(node));
      }
    } catch (const Common::Exception&) {  // a page that can't be read is none
    }
  }
  return pages;
}

}  // namespace qox::SDF
