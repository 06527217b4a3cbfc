/*
 * Reads and edits the structure tree of a tagged document through thin handles that keep pointers
 * into its objects. Links run both ways: an element goes into the /K of its parent and gets a /P
 * back, and content goes into /K while the parent tree leads from the page, form or annotation to
 * the element. New content therefore needs a structure tree root in the catalog, which
 * STree::CreateFromPDFDoc provides. A lone kid that stands in /K without an array is read as it is
 * and wrapped in one on the first insertion.
 */
#include "pdf/structure/STree.h"

#include <algorithm>
#include <string_view>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Struct {

using SDF::FindLive;
using SDF::N;
using SDF::Obj;

namespace {

// Sorted by character code for the binary search, capitals before small letters, so TR comes
// before Table. The assertion below stops a build with an entry out of place.
constexpr std::string_view kStandardTypes[] = {
    "Annot",   "Art", "BibEntry", "BlockQuote", "Caption",   "Code", "Div",   "Document", "Figure",  "Form",
    "Formula", "H",   "H1",       "H2",         "H3",        "H4",   "H5",    "H6",       "Index",   "L",
    "LBody",   "LI",  "Lbl",      "Link",       "NonStruct", "Note", "P",     "Part",     "Private", "Quote",
    "RB",      "RP",  "RT",       "Reference",  "Ruby",      "Sect", "Span",  "Sub",      "TBody",   "TD",
    "TFoot",   "TH",  "THead",    "TOC",        "TOCI",      "TR",   "Table", "WP",       "WT",      "Warichu"};
static_assert(std::is_sorted(std::begin(kStandardTypes), std::end(kStandardTypes)));

int32_t GetInteger(const Obj& dict, SDF::Key key, int32_t missing) {
  const Obj* number = SDF::FindNumber(&dict, key);
  return number ? static_cast<int32_t>(number->GetNumber()) : missing;
}

// A /K that isn't an array is itself the kid at index 0. An index past the end gives null.
Obj* ChooseKid(Obj* kids, uint32_t index) {
  if (!kids) return nullptr;
  if (kids->IsArray() && index < kids->Size()) return kids->GetAt(index);
  return index == 0 && !kids->IsArray() ? kids : nullptr;
}

uint32_t CountKids(const Obj* kids) { return !kids ? 0 : kids->IsArray() ? static_cast<uint32_t>(kids->Size()) : 1; }

SDF::Array& GetOrCreateKids(Obj& node) {
  Obj* kids = node.FindObj(N::K);
  if (kids && kids->IsArray()) return *SDF::ToArray(kids);
  // The lone kid is copied before PutArray overwrites /K, and then becomes the first entry of the
  // new array.
  SDF::ObjHolder single(kids ? kids->Clone() : nullptr);
  Obj* array = node.PutArray(N::K);
  if (single) array->PushBack(std::move(single));
  return *SDF::ToArray(array);
}

Obj& GetOrCreateIndirect(Obj& root, SDF::Key key) {
  Obj* found = FindLive(&root, key);
  return found ? *found : *root.Put(key, root.RequireDoc().CreateIndirectDict()).Value();
}

}  // namespace

bool IsStandardStructType(StringRef type) {
  return std::binary_search(std::begin(kStandardTypes), std::end(kStandardTypes), type.View());
}

const char* RoleMap::GetDirectMap(StringRef type) const {
  const Obj* target = FindLive(m_dict, type);
  return target && target->IsName() ? target->GetName() : nullptr;
}

const char* AttrObj::GetOwner() const { return m_dict->Get(N::O).Value()->GetName(); }

// A bare number is a mark; a dictionary is told by its /Type. Child elements come out as
// e_Unknown, which is how SElement::IsContentItem tells them from content.
ContentItem::Type ContentItem::GetType() const {
  if (m_obj && m_obj->IsNumber()) return e_MCID;
  const Obj* type = FindLive(m_obj, N::Type);
  if (type && type->IsName(N::MCR)) return e_MCR;
  return type && type->IsName(N::OBJR) ? e_OBJR : e_Unknown;
}

SElement ContentItem::GetParent() const { return SElement(m_parent); }
Obj* ContentItem::Find(SDF::Key key) const { return FindLive(m_obj, key); }

Page ContentItem::GetPage() const {
  if (Obj* page = Find(N::Pg)) return page;
  // In a damaged file the /P links may form a loop, so the climb ends at the first element met
  // twice.
  std::set<const Obj*> visited;
  for (Obj* element = m_parent; element && visited.insert(element).second; element = FindLive(element, N::P))
    if (Obj* page = FindLive(element, N::Pg)) return page;
  return nullptr;
}

int32_t ContentItem::GetMCID() const {
  if (!m_obj) return -1;
  if (m_obj->IsNumber()) return static_cast<int32_t>(m_obj->GetNumber());
  return m_obj->IsDict() ? GetInteger(*m_obj, N::MCID, -1) : -1;
}

// /K is looked up once, here. A handle made earlier doesn't notice an array that another handle
// puts in its place; GetOrCreateKidsArray refreshes only its own.
SElement::SElement(Obj* element) : m_obj(element), m_kids(FindLive(element, N::K)) {}

SElement SElement::Create(SDF::Document& doc, StringRef type) {
  Obj* element = doc.CreateIndirectDict();
  element->PutName(N::S, type);
  return SElement(element);
}

bool SElement::IsValid() const {
  if (!m_obj || !m_obj->IsDict()) return false;
  const Obj* type = FindLive(m_obj, N::Type);
  return !type || type->IsName(N::StructElem);
}

Obj* SElement::Find(SDF::Key key) const { return FindLive(m_obj, key); }

UString SElement::FindText(SDF::Key key) const {
  const Obj* text = Find(key);
  return text ? text->GetAsPDFText() : UString();
}

const char* SElement::GetType() const {
  const Obj* type = Find(N::S);
  return type ? type->GetName() : nullptr;
}

SElement SElement::GetParent() const { return SElement(Find(N::P)); }
Obj* SElement::GetStructTreeRoot() const {
  return m_obj ? FindLive(m_obj->RequireDoc().GetRoot(), N::StructTreeRoot) : nullptr;
}

uint32_t SElement::GetNumKids() const { return CountKids(m_kids); }
Obj* SElement::FindKid(uint32_t index) const { return ChooseKid(m_kids, index); }

bool SElement::IsContentItem(uint32_t index) const {
  return ContentItem(FindKid(index), m_obj).GetType() != ContentItem::e_Unknown;
}

ContentItem SElement::GetAsContentItem(uint32_t index) const {
  Obj* kid = FindKid(index);
  QOX_REQUIRE(kid, "Failed to get the content item");
  return ContentItem(kid, m_obj);
}

SElement SElement::GetAsStructElem(uint32_t index) const { return SElement(FindKid(index)); }

SDF::Array& SElement::GetOrCreateKidsArray() {
  SDF::Array& kids = GetOrCreateKids(*m_obj);
  m_kids = &kids;
  return kids;
}

void SElement::Insert(SElement& kid, uint32_t position) {
  GetOrCreateKidsArray().Insert(position, kid.m_obj);
  kid.m_obj->Put(N::P, m_obj);
}

void SElement::SetID(StringRef id) {
  STree tree(GetStructTreeRoot());
  // Without a structure tree there is nowhere to register the ID, so /ID isn't written either.
  if (!m_obj->IsDict() || !tree.IsValid()) return;
  SDF::NameTree ids = tree.GetOrCreateIDTree();
  if (!ids.GetIterator(id).AtEnd()) return;
  m_obj->PutString(N::ID, id);
  ids.Put(id, m_obj);
}

namespace {

// The elements that own the marks of a page or form, by mark.
Obj& GetOrCreateMarks(STree& tree, Obj& owner) {
  QOX_REQUIRE(tree.IsValid(), "The document has no structure tree");
  SDF::NumberTree parents = tree.GetOrCreateParentTree();
  // An owner that has a key keeps it, even when the parent tree holds no array there: the new
  // array goes under the same key. Without one, AddParentTreeEntries picks a key and writes
  // /StructParents into the owner.
  const int32_t key = GetInteger(owner, N::StructParents, -1);
  if (Obj* marks = key >= 0 ? parents.GetValue(key) : nullptr; marks && marks->IsArray()) return *marks;
  Obj* marks = owner.RequireDoc().CreateIndirectArray();
  if (key >= 0) {
    parents.Put(key, marks);
    // Keeps the next key above one that the file used without counting it: key 7 with a next key
    // of 3 makes it 8.
    tree.ReserveParentTreeKey(key);
  } else {
    tree.AddParentTreeEntries({{marks, &owner}});
  }
  return *marks;
}

// A number stands for a mark on the element's page. A mark on another page names it, so that the others stay on theirs.
Obj* InsertMark(Obj& element, Obj& kids, size_t index, Page page, int32_t mcid) {
  const Obj* const own_page = FindLive(&element, N::Pg);
  if (own_page && own_page != page.GetSDFObj()) {
    Obj* mark = kids.Insert(index, new SDF::Dict);
    mark->PutName(N::Type, N::MCR);
    mark->Put(N::Pg, page.GetSDFObj());
    mark->PutNumber(N::MCID, mcid);
    return mark;
  }
  // The first mark settles the page of an element without /Pg, and bare numbers refer to that page
  // from then on.
  element.Put(N::Pg, page.GetSDFObj());
  return kids.Insert(index, new SDF::Number(mcid));
}

}  // namespace

int32_t SElement::CreateContentItem(Page page, int32_t index) {
  STree tree(GetStructTreeRoot());
  Obj& marks = GetOrCreateMarks(tree, *page.GetSDFObj());
  // A mark's number is its index in the array, so the size must be read before the element is
  // appended: with three entries the new mark is 3.
  const int32_t mcid = static_cast<int32_t>(marks.Size());
  marks.PushBack(m_obj);
  InsertMark(*m_obj, GetOrCreateKidsArray(), std::max(index, 0), page, mcid);
  return mcid;
}

ContentItem SElement::CreateMCIDOrMCR(bool in_form, Page page, Obj& stream_owner, int32_t mcid) {
  QOX_REQUIRE_AS("mcid >= 0", mcid >= 0, "MCID must be non-negative!");
  Obj& kids = GetOrCreateKidsArray();
  Obj* kid;
  // Marks in a form are numbered within its own stream, so /Stm has to name it beside the page.
  if (in_form) {
    kid = kids.PushBackDict();
    kid->PutName(N::Type, N::MCR);
    kid->Put(N::Pg, page.GetSDFObj());
    kid->Put(N::Stm, &stream_owner);
    kid->PutNumber(N::MCID, mcid);
  } else {
    kid = InsertMark(*m_obj, kids, kids.Size(), page, mcid);
  }
  STree tree(GetStructTreeRoot());
  Obj& marks = GetOrCreateMarks(tree, stream_owner);
  while (marks.Size() <= static_cast<size_t>(mcid)) marks.PushBackNull();
  // Nulls have filled the gap, as the array is indexed by mark: with two entries and mark 4,
  // entries 2 to 4 are added as null and the last becomes this element.
  marks.Replace(mcid, m_obj);
  return ContentItem(kid, m_obj);
}

ContentItem SElement::CreateOBJR(Page page, Obj& object, int32_t index) {
  Obj* kid = GetOrCreateKidsArray().Insert(index < 0 ? SIZE_MAX : static_cast<size_t>(index), new SDF::Dict);
  kid->PutName(N::Type, N::OBJR);
  kid->Put(N::Pg, page.GetSDFObj());
  kid->Put(N::Obj, &object);
  STree tree(GetStructTreeRoot());
  // One object belongs to one element, so its key in /StructParent leads straight to the element
  // instead of an array of marks.
  if (const int32_t key = GetInteger(object, N::StructParent, -1); key >= 0) {
    tree.GetOrCreateParentTree().Put(key, m_obj);
    tree.ReserveParentTreeKey(key);
  } else {
    tree.AddParentTreeEntries({{m_obj, &object}});
  }
  return ContentItem(kid, m_obj);
}

STree STree::CreateFromPDFDoc(const PDFDoc& doc, bool make_indirect) {
  Obj* root = FindLive(doc.GetRoot(), N::StructTreeRoot);
  const bool exists = root && root->IsDict();
  // A root that is a direct object is replaced only on request. It is then copied to a new object
  // that the catalog names from here on, so handles to the old one no longer reach the tree.
  if (exists && (root->IsIndirect() || !make_indirect)) return STree(root);
  Obj* made = exists ? doc.GetDocument().AddObj(root->Clone()) : doc.GetDocument().CreateIndirectDict();
  made->PutName(N::Type, N::StructTreeRoot);
  doc.GetRoot()->Put(N::StructTreeRoot, made);
  // Called for its side effect: it writes /ParentTreeNextKey 0 when the entry is missing.
  STree(made).GetParentTreeNextKey();
  return STree(made);
}

uint32_t STree::GetNumKids() const { return CountKids(FindLive(m_root, N::K)); }
SElement STree::GetKid(uint32_t index) const { return SElement(ChooseKid(FindLive(m_root, N::K), index)); }

void STree::Insert(SElement& element, uint32_t position) {
  GetOrCreateKids(*m_root).Insert(position, element.GetSDFObj());
  element.GetSDFObj()->Put(N::P, m_root);
  element = SElement(element.GetSDFObj());
}

SElement STree::GetElement(StringRef id) const {
  return SElement(SDF::NameTree(FindLive(m_root, N::IDTree)).GetValue(id));
}
RoleMap STree::GetRoleMap() const { return RoleMap(FindLive(m_root, N::RoleMap)); }
ClassMap STree::GetClassMap() const { return ClassMap(FindLive(m_root, N::ClassMap)); }

bool STree::Contains(const Obj& top_element) const {
  const Obj* kids = FindLive(m_root, N::K);
  return kids && (kids->IsArray() ? kids->GetObjIndex(&top_element) != SIZE_MAX : kids == &top_element);
}

Obj& STree::GetOrCreateClassMap() { return GetOrCreateIndirect(*m_root, N::ClassMap); }
Obj& STree::GetOrCreateRoleMap() { return GetOrCreateIndirect(*m_root, N::RoleMap); }

SDF::NameTree STree::GetOrCreateIDTree() {
  Obj& tree = GetOrCreateIndirect(*m_root, N::IDTree);
  // A fresh tree starts with an empty /Names, so that its root has somewhere to put entries; one
  // that has /Kids is left as it is.
  if (!tree.FindObj(N::Names) && !tree.FindObj(N::Kids)) tree.PutArray(N::Names);
  return SDF::NameTree(&tree);
}

SDF::NumberTree STree::GetOrCreateParentTree() {
  Obj& tree = GetOrCreateIndirect(*m_root, N::ParentTree);
  if (!tree.FindObj(N::Nums) && !tree.FindObj(N::Kids)) tree.PutArray(N::Nums);
  return SDF::NumberTree(&tree);
}

int32_t STree::GetParentTreeNextKey() {
  const int32_t key = GetInteger(*m_root, N::ParentTreeNextKey, -1);
  if (key < 0) m_root->PutNumber(N::ParentTreeNextKey, 0);
  return std::max(key, 0);
}

void STree::ReserveParentTreeKey(int32_t key) {
  // Adding in double keeps the highest key from overflowing int32_t.
  if (GetParentTreeNextKey() <= key) m_root->PutNumber(N::ParentTreeNextKey, double{1} + key);
}

void STree::AddParentTreeEntries(const std::vector<ParentTreeEntry>& entries) {
  SDF::NumberTree tree = GetOrCreateParentTree();
  // With a next key of 5 and keys 5 and 6 taken, the first value gets 7 and the entry ends up as
  // 8.
  int32_t key = GetParentTreeNextKey();
  for (const auto& [value, owner] : entries) {
    // A direct value, or one that is neither array nor dictionary, is passed over and uses up no
    // key.
    if (!value || !value->IsIndirect() || !(value->IsArray() || value->IsDict())) continue;
    while (tree.GetValue(key)) ++key;  // the file's next key may be wrong
    tree.Put(key, value);
    if (owner) owner->PutNumber(value->IsArray() ? N::StructParents : N::StructParent, key);
    ++key;
  }
  m_root->PutNumber(N::ParentTreeNextKey, key);
}

}  // namespace qox::PDF::Struct
