// Copies of objects of another document. What they refer to is copied along with them, once, unless it is excluded.
#pragma once

#include <set>
#include <vector>

namespace qox::SDF {

class Document;
class ImportObjClonerBase;
class Obj;

// An indirect object of `doc`. A copy that is not deep has nulls for what the object refers to.
Obj* ImportObj(Document& doc, Obj* object, bool deep);
std::vector<Obj*> ImportObjs(Document& doc, const std::vector<Obj*>& objects,
                             const std::set<const Obj*>* excluded = nullptr);
std::vector<Obj*> ImportObjHelper(const std::vector<Obj*>& objects,
                                  ImportObjClonerBase& cloner);  // which has the document

}  // namespace qox::SDF
