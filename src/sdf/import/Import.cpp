// Objects on their way from one document into another. Errors name this file: callers may know it.
#include "sdf/import/Import.h"

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Nesting.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

// Before that, all data would be copied as it is encrypted, and nobody could ever read it.
void RequireUnlocked(Document& source) {
  QOX_REQUIRE(!source.IsLocked(), "The document is encrypted: nothing can be copied from it without its password");
}

// An indirect object of the destination. Null when the object is left out.
Obj* ImportWithReferences(Obj& object, ImportObjClonerBase& cloner) {
  Document& destination = cloner.GetDestination();
  const Obj& content = *object.GetDirect();
  if (!content.IsContainer()) return destination.AddObj(content.Clone());
  Obj* copy = cloner.CloneObj(nullptr, object);
  if (copy && !copy->IsIndirect()) copy = destination.AddObj(copy);
  cloner.FillCopies();
  return copy;
}

// The object's own structure, with nulls for what it refers to.
std::unique_ptr<Obj, ObjReleaser> CloneWithoutReferences(const Obj& object, Document& destination) {
  if (object.IsIndirect()) return ObjHolder(destination.SharedNull());
  if (object.IsArray()) {
    const Nesting level(object);
    auto copy = std::make_unique<Array>(static_cast<uint32_t>(object.Size()));
    for (Obj* element : static_cast<const Array&>(object).Elements()) {
      copy->PushBack(CloneWithoutReferences(*element, destination).release());
    }
    return ObjHolder(copy.release());
  }
  if (object.IsDict()) {
    const Nesting level(object);
    auto copy = std::make_unique<Dict>();
    for (auto [key, value] : object.Entries()) copy->Put(*key, CloneWithoutReferences(*value, destination).release());
    return ObjHolder(copy.release());
  }
  return ObjHolder(object.Clone());
}

Obj* ImportAlone(const Obj& content, Document& destination) {
  if (!content.IsStream()) return destination.AddObj(CloneWithoutReferences(content, destination).release());
  const auto data = content.GetRawStream(true);
  Filters::FilterReader reader(*data);
  Obj* copy = destination.CreateIndirectStream(reader, nullptr);
  for (auto [key, value] : content.Entries()) {
    if (key->Text() != "Length") copy->Put(*key, CloneWithoutReferences(*value, destination).release());
  }
  return copy;
}

}  // namespace

std::vector<Obj*> ImportObjs(Document& doc, const std::vector<Obj*>& objects, const std::set<const Obj*>* excluded) {
  ImportObjClonerSet cloner(doc, excluded);
  return ImportObjHelper(objects, cloner);
}

std::vector<Obj*> ImportObjHelper(const std::vector<Obj*>& objects, ImportObjClonerBase& cloner) {
  Document* source = nullptr;
  for (const Obj* object : objects) {
    QOX_REQUIRE_AS("*itr != NULL", object, "A NULL pointer encountered in the object import list");
    Document* doc = object->GetDoc();
    QOX_REQUIRE_AS("src_doc != NULL", doc, "An import object does not belong to a document");
    QOX_REQUIRE_AS("src_doc == (*itr)->GetDoc()", !source || doc == source,
                   "All import objects must belong to the same source document");
    source = doc;
  }
  if (source) RequireUnlocked(*source);
  std::vector<Obj*> copies;
  for (Obj* object : objects) {
    copies.push_back(ImportWithReferences(*object, cloner));
    QOX_REQUIRE_AS("copy_root_obj", copies.back(), "Obj is in both Import list and Skip list - cannot proceed.");
  }
  return copies;
}

Obj* ImportObj(Document& doc, Obj* object, bool deep) {
  QOX_REQUIRE_AS("obj != NULL", object, "A NULL pointer can't be imported");
  const Obj& content = *object->GetDirect();
  if (!object->GetDoc() || !content.IsContainer()) return doc.AddObj(content.Clone());
  RequireUnlocked(object->RequireDoc());
  if (!deep) return ImportAlone(content, doc);
  ImportObjClonerSet cloner(doc, nullptr);
  return ImportWithReferences(*object, cloner);
}

}  // namespace qox::SDF
