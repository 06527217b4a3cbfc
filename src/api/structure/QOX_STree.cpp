#include "lumosa/QOX_STree.h"

#include <bit>

#include "api/pdfdoc/Doc.h"
#include "pdf/structure/STree.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;
using namespace PDF::Struct;

namespace {

static_assert(sizeof(QOX_SElement) == sizeof(SElement) && sizeof(QOX_ContentItem) == sizeof(ContentItem));

STree Tree(QOX_STree handle) noexcept { return STree(ObjectOf(handle)); }
SElement Element(const QOX_SElement* record) { return std::bit_cast<SElement>(Unwrap<const QOX_SElement>(record)); }
SElement WithTexts(const QOX_SElement* record) {
  SDF::RequireTexts(Element(record).GetSDFObj());
  return Element(record);
}
ContentItem Item(const QOX_ContentItem* record) {
  return std::bit_cast<ContentItem>(Unwrap<const QOX_ContentItem>(record));
}
QOX_SElement Lend(const SElement& element) noexcept { return std::bit_cast<QOX_SElement>(element); }
using api::Lend;

uint32_t KidNumber(int32_t index) {
  QOX_REQUIRE(index >= 0, "Array::GetAt - Index is out of range");
  return static_cast<uint32_t>(index);
}

}  // namespace

// The tree

QOX_Exception QOX_STreeCreateFromPDFDoc(QOX_PDFDoc doc, QOX_STree* result) {
  return Guard([&] { *result = Lend(STree::CreateFromPDFDoc(Doc(doc), false).GetSDFObj()); });
}
QOX_Exception QOX_STreeCreate(QOX_Obj dict, QOX_STree* result) {
  return Guard([&] { *result = dict; });
}
QOX_Exception QOX_STreeCopy(QOX_STree tree, QOX_STree* result) {
  return Guard([&] { *result = tree; });
}
QOX_Exception QOX_STreeGetSDFObj(QOX_STree tree, QOX_Obj* result) {
  return Guard([&] { *result = tree; });
}
QOX_Exception QOX_STreeIsValid(QOX_STree tree, bool* result) {
  return Guard([&] { *result = Tree(tree).IsValid(); });
}
QOX_Exception QOX_STreeGetNumKids(QOX_STree tree, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Tree(tree).GetNumKids()); });
}
QOX_Exception QOX_STreeGetKid(QOX_STree tree, int32_t index, QOX_SElement* result) {
  return Guard([&] { *result = Lend(Tree(tree).GetKid(KidNumber(index))); });
}
QOX_Exception QOX_STreeGetElement(QOX_STree tree, const uint8_t* id, uint32_t id_size, QOX_SElement* result) {
  return Guard([&] { *result = Lend(Tree(tree).GetElement(Bytes(id, id_size))); });
}
QOX_Exception QOX_STreeInsert(QOX_STree tree, QOX_SElement* kid, int32_t index) {
  return Guard([&] {
    SElement element = Element(kid);
    STree(&Unwrap<SDF::Obj>(tree)).Insert(element, static_cast<uint32_t>(index));
    *kid = Lend(element);
  });
}
QOX_Exception QOX_STreeGetRoleMap(QOX_STree tree, QOX_RoleMap* result) {
  return Guard([&] { *result = Lend(Tree(tree).GetRoleMap().GetSDFObj()); });
}
QOX_Exception QOX_STreeGetClassMap(QOX_STree tree, QOX_ClassMap* result) {
  return Guard([&] { *result = Lend(Tree(tree).GetClassMap().GetSDFObj()); });
}

// Maps

QOX_Exception QOX_RoleMapCreate(QOX_Obj dict, QOX_RoleMap* result) {
  return Guard([&] { *result = dict; });
}
QOX_Exception QOX_RoleMapCopy(QOX_RoleMap map, QOX_RoleMap* result) {
  return Guard([&] { *result = map; });
}
QOX_Exception QOX_RoleMapGetSDFObj(QOX_RoleMap map, QOX_Obj* result) {
  return Guard([&] { *result = map; });
}
QOX_Exception QOX_RoleMapIsValid(QOX_RoleMap map, bool* result) {
  return Guard([&] { *result = RoleMap(ObjectOf(map)).IsValid(); });
}
QOX_Exception QOX_ClassMapCreate(QOX_Obj dict, QOX_ClassMap* result) {
  return Guard([&] { *result = dict; });
}
QOX_Exception QOX_ClassMapCopy(QOX_ClassMap map, QOX_ClassMap* result) {
  return Guard([&] { *result = map; });
}
QOX_Exception QOX_ClassMapGetSDFObj(QOX_ClassMap map, QOX_Obj* result) {
  return Guard([&] { *result = map; });
}
QOX_Exception QOX_ClassMapIsValid(QOX_ClassMap map, bool* result) {
  return Guard([&] { *result = ClassMap(ObjectOf(map)).IsValid(); });
}
QOX_Exception QOX_RoleMapGetDirectMap(QOX_RoleMap map, const char* type, const char** result) {
  return Guard([&] { *result = RoleMap(ObjectOf(map)).GetDirectMap(type); });
}

// Elements

QOX_Exception QOX_SElementCreateFromPDFDoc(QOX_PDFDoc doc, const char* type, QOX_SElement* result) {
  return Guard([&] { *result = Lend(SElement::Create(Doc(doc).GetDocument(), type)); });
}
QOX_Exception QOX_SElementCreate(QOX_Obj dict, QOX_SElement* result) {
  return Guard([&] { *result = Lend(SElement(ObjectOf(dict))); });
}
QOX_Exception QOX_SElementAssign(QOX_SElement* left, const QOX_SElement* right) {
  return Guard([&] { Unwrap<QOX_SElement>(left) = Unwrap<const QOX_SElement>(right); });
}
QOX_Exception QOX_SElementGetSDFObj(const QOX_SElement* element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Element(element).GetSDFObj()); });
}
QOX_Exception QOX_SElementIsValid(const QOX_SElement* element, bool* result) {
  return Guard([&] { *result = Element(element).IsValid(); });
}
QOX_Exception QOX_SElementGetType(const QOX_SElement* element, const char** result) {
  return Guard([&] { *result = Element(element).GetType(); });
}
QOX_Exception QOX_SElementGetParent(const QOX_SElement* element, QOX_SElement* result) {
  return Guard([&] { *result = Lend(Element(element).GetParent()); });
}
QOX_Exception QOX_SElementGetStructTreeRoot(const QOX_SElement* element, QOX_STree* result) {
  return Guard([&] { *result = Lend(Element(element).GetStructTreeRoot()); });
}

QOX_Exception QOX_SElementGetNumKids(const QOX_SElement* element, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Element(element).GetNumKids()); });
}
QOX_Exception QOX_SElementIsContentItem(const QOX_SElement* element, int32_t index, bool* result) {
  return Guard([&] { *result = Element(element).IsContentItem(KidNumber(index)); });
}
QOX_Exception QOX_SElementGetAsContentItem(const QOX_SElement* element, int32_t index, QOX_ContentItem* result) {
  return Guard([&] { *result = std::bit_cast<QOX_ContentItem>(Element(element).GetAsContentItem(KidNumber(index))); });
}
QOX_Exception QOX_SElementGetAsStructElem(const QOX_SElement* element, int32_t index, QOX_SElement* result) {
  return Guard([&] { *result = Lend(Element(element).GetAsStructElem(KidNumber(index))); });
}
QOX_Exception QOX_SElementInsert(QOX_SElement* element, QOX_SElement* kid, int32_t index) {
  return Guard([&] {
    SElement parent = Element(element), inserted = Element(kid);
    QOX_REQUIRE(parent.GetSDFObj(), kNullHandle);
    parent.Insert(inserted, static_cast<uint32_t>(index));
    *element = Lend(parent);
  });
}
QOX_Exception QOX_SElementCreateContentItem(QOX_SElement* element, QOX_PDFDoc doc, QOX_Page page, int32_t index,
                                            int32_t* result) {
  return Guard([&] {
    SElement parent = Element(element);
    QOX_REQUIRE(parent.GetSDFObj(), kNullHandle);
    STree::CreateFromPDFDoc(Doc(doc), false);
    *result = parent.CreateContentItem(&Unwrap<SDF::Obj>(page), index);
    *element = Lend(parent);
  });
}

QOX_Exception QOX_SElementGetID(const QOX_SElement* element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Element(element).GetID()); });
}
QOX_Exception QOX_SElementHasTitle(const QOX_SElement* element, bool* result) {
  return Guard([&] { *result = Element(element).HasTitle(); });
}
QOX_Exception QOX_SElementGetTitle(const QOX_SElement* element, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts(element).GetTitle()); });
}
QOX_Exception QOX_SElementHasActualText(const QOX_SElement* element, bool* result) {
  return Guard([&] { *result = Element(element).HasActualText(); });
}
QOX_Exception QOX_SElementGetActualText(const QOX_SElement* element, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts(element).GetActualText()); });
}
QOX_Exception QOX_SElementHasAlt(const QOX_SElement* element, bool* result) {
  return Guard([&] { *result = Element(element).HasAlt(); });
}
QOX_Exception QOX_SElementGetAlt(const QOX_SElement* element, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts(element).GetAlt()); });
}

// Content items

QOX_Exception QOX_ContentItemCopy(const QOX_ContentItem* item, QOX_ContentItem* result) {
  return Guard([&] { *result = Unwrap<const QOX_ContentItem>(item); });
}
QOX_Exception QOX_ContentItemGetType(const QOX_ContentItem* item, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Item(item).GetType()); });
}
QOX_Exception QOX_ContentItemGetParent(const QOX_ContentItem* item, QOX_SElement* result) {
  return Guard([&] { *result = Lend(Item(item).GetParent()); });
}
QOX_Exception QOX_ContentItemGetSDFObj(const QOX_ContentItem* item, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Item(item).GetSDFObj()); });
}
QOX_Exception QOX_ContentItemGetPage(const QOX_ContentItem* item, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Item(item).GetPage().GetSDFObj()); });
}
QOX_Exception QOX_ContentItemGetContainingStm(const QOX_ContentItem* item, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Item(item).GetContainingStm()); });
}
QOX_Exception QOX_ContentItemGetStmOwner(const QOX_ContentItem* item, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Item(item).GetStmOwner()); });
}
QOX_Exception QOX_ContentItemGetRefObj(const QOX_ContentItem* item, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Item(item).GetRefObj()); });
}
QOX_Exception QOX_ContentItemGetMCID(const QOX_ContentItem* item, int32_t* result) {
  return Guard([&] { *result = Item(item).GetMCID(); });
}

// Attributes

QOX_Exception QOX_AttrObjCreate(QOX_Obj dict, QOX_AttrObj* result) {
  return Guard([&] { *result = dict; });
}
QOX_Exception QOX_AttrObjCopy(QOX_AttrObj attributes, QOX_AttrObj* result) {
  return Guard([&] { *result = attributes; });
}
QOX_Exception QOX_AttrObjGetSDFObj(QOX_AttrObj attributes, QOX_Obj* result) {
  return Guard([&] { *result = attributes; });
}
QOX_Exception QOX_AttrObjGetOwner(QOX_AttrObj attributes, const char** result) {
  return Guard([&] { *result = AttrObj(&Unwrap<SDF::Obj>(attributes)).GetOwner(); });
}
