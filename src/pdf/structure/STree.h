// The logical structure of a tagged document: what is a heading, a paragraph, a table, and which marks in the content
// of the pages belong to it.
//
//   root       /K kids  /ParentTree  /ParentTreeNextKey  /IDTree  /RoleMap  /ClassMap
//   element    /S type  /P parent  /K kids  /Pg page  /ID  /T  /Alt  /ActualText  /C classes
//   a kid is   an element, or content: a number (a mark on /Pg), << /Type /MCR /Pg /Stm /MCID >> (a mark elsewhere) or
//              << /Type /OBJR /Pg /Obj >> (an annotation or form)
//
// The parent tree leads back: from /StructParents of a page to the elements of its marks, by mark, and from
// /StructParent of an annotation to its element.
#pragma once

#include <utility>
#include <vector>

#include "base/text/UString.h"
#include "pdf/doc/Page.h"
#include "sdf/trees/NameTree.h"
#include "sdf/trees/NumberTree.h"

namespace qox::PDF {
class PDFDoc;
}

namespace qox::PDF::Struct {

bool IsStandardStructType(StringRef type);

// A dictionary of the structure. Where the document has none, the handle is there but invalid.
class DictHandle {
public:
  explicit DictHandle(SDF::Obj* dictionary = nullptr) noexcept : m_dict(dictionary) {}
  bool IsValid() const { return m_dict && m_dict->IsDict(); }
  SDF::Obj* GetSDFObj() const noexcept { return m_dict; }

protected:
  SDF::Obj* m_dict;
};

class RoleMap : public DictHandle {
public:
  using DictHandle::DictHandle;
  const char* GetDirectMap(StringRef type) const;  // one step; null when the type isn't mapped
};

class ClassMap : public DictHandle {
public:
  using DictHandle::DictHandle;
};

class AttrObj : public DictHandle {
public:
  using DictHandle::DictHandle;
  const char* GetOwner() const;
};

class SElement;

// What ties an element to content.
class ContentItem {
public:
  enum Type : uint32_t { e_MCR, e_MCID, e_OBJR, e_Unknown };

  ContentItem(SDF::Obj* kid, SDF::Obj* parent) noexcept : m_obj(kid), m_parent(parent) {}
  SDF::Obj* GetSDFObj() const noexcept { return m_obj; }
  Type GetType() const;
  SElement GetParent() const;
  Page GetPage() const;     // its own, or that of the nearest element above
  int32_t GetMCID() const;  // -1 when it has none
  SDF::Obj* GetContainingStm() const { return Find(SDF::N::Stm); }
  SDF::Obj* GetStmOwner() const { return Find(SDF::N::StmOwn); }
  SDF::Obj* GetRefObj() const { return Find(SDF::N::Obj); }

private:
  SDF::Obj* Find(SDF::Key key) const;
  SDF::Obj *m_obj, *m_parent;
};

class SElement {
public:
  explicit SElement(SDF::Obj* element = nullptr);
  static SElement Create(SDF::Document& doc, StringRef type);  // not yet in the tree

  bool IsValid() const;
  SDF::Obj* GetSDFObj() const noexcept { return m_obj; }
  const char* GetType() const;  // null when it has none
  SElement GetParent() const;
  SDF::Obj* GetStructTreeRoot() const;

  uint32_t GetNumKids() const;
  bool IsContentItem(uint32_t index) const;
  ContentItem GetAsContentItem(uint32_t index) const;
  SElement GetAsStructElem(uint32_t index) const;
  void Insert(SElement& kid, uint32_t position);  // past the end appends

  SDF::Obj* GetID() const { return Find(SDF::N::ID); }
  void SetID(StringRef id);  // unless another element has it
  bool HasTitle() const { return Find(SDF::N::T); }
  UString GetTitle() const { return FindText(SDF::N::T); }
  bool HasActualText() const { return Find(SDF::N::ActualText); }
  UString GetActualText() const { return FindText(SDF::N::ActualText); }
  bool HasAlt() const { return Find(SDF::N::Alt); }
  UString GetAlt() const { return FindText(SDF::N::Alt); }

  // New content. The first gives the page's next free mark; the second takes a mark of a page or a form.
  int32_t CreateContentItem(Page page, int32_t index = -1);
  ContentItem CreateMCIDOrMCR(bool in_form, Page page, SDF::Obj& stream_owner, int32_t mcid);
  ContentItem CreateOBJR(Page page, SDF::Obj& object, int32_t index = -1);

  SDF::Array& GetOrCreateKidsArray();

private:
  SDF::Obj* Find(SDF::Key key) const;
  UString FindText(SDF::Key key) const;
  SDF::Obj* FindKid(uint32_t index) const;

  SDF::Obj *m_obj, *m_kids;
};

class STree {
public:
  explicit STree(SDF::Obj* root = nullptr) noexcept : m_root(root) {}
  // The document's, made when it has none.
  static STree CreateFromPDFDoc(const PDFDoc& doc, bool make_indirect);

  bool IsValid() const { return m_root && m_root->IsDict(); }
  SDF::Obj* GetSDFObj() const noexcept { return m_root; }
  uint32_t GetNumKids() const;
  SElement GetKid(uint32_t index) const;
  void Insert(SElement& element, uint32_t position);
  SElement GetElement(StringRef id) const;
  RoleMap GetRoleMap() const;
  ClassMap GetClassMap() const;

  bool Contains(const SDF::Obj& top_element) const;
  SDF::Obj& GetOrCreateRoleMap();
  SDF::Obj& GetOrCreateClassMap();
  SDF::NameTree GetOrCreateIDTree();
  SDF::NumberTree GetOrCreateParentTree();
  int32_t GetParentTreeNextKey();
  void ReserveParentTreeKey(int32_t key);  // the next key is a higher one then
  // A value, and who gets its key: an element for one object, or an array of them for the marks of a page.
  using ParentTreeEntry = std::pair<SDF::Obj*, SDF::Obj*>;
  void AddParentTreeEntries(const std::vector<ParentTreeEntry>& entries);

private:
  SDF::Obj* m_root;
};

}  // namespace qox::PDF::Struct
