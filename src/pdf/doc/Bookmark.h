// The outline of a document: a tree of items, each with a title and a place to go to or an action. /Count tells how
// many items below one are visible; it is negative while the item is closed.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

class Bookmark {
public:
  Bookmark(SDF::Obj* item = nullptr) noexcept : mp_obj(item) {}
  SDF::Obj* GetSDFObj() const noexcept { return mp_obj; }
  bool IsValid() const;
  SDF::Obj* GetTitleObj() const;
  void SetTitle(const UString& title);

  bool HasChildren() const;
  Bookmark GetNext() const;
  Bookmark GetPrev() const;
  Bookmark GetFirstChild() const;
  Bookmark GetLastChild() const;
  Bookmark GetParent() const;
  void AddChild(Bookmark item) const;
  Bookmark AddNewChild(const UString& title) const;
  void AddNext(Bookmark next) const;
  void AddPrev(Bookmark previous) const;
  Bookmark AddNewNext(const UString& title) const;
  Bookmark AddNewPrev(const UString& title) const;
  void Unlink() const;  // with what is below it
  uint32_t GetIndent() const;
  bool IsOpen() const;
  void SetOpen(bool open) const;
  int32_t GetOpenCount() const;
  SDF::Obj* GetAction() const;  // or its destination
  void SetAction(SDF::Obj* target) const;
  void RemoveAction() const;
  int32_t GetFlags() const;
  void SetFlags(int32_t flags) const;
  void GetColor(double* r, double* g, double* b) const;
  void SetColor(double r, double g, double b) const;

private:
  SDF::Obj* mp_obj;
};

Bookmark FindBookmark(Bookmark start, const UString& title);  // in the item, what is below it, and its next siblings

}  // namespace qox::PDF
