// A place in a document: a page, and how it fits into the view.
//
//   [page /XYZ left top zoom]  [page /Fit]  [page /FitH top]  [page /FitV left]  [page /FitR left bottom right top]
//   [page /FitB]  [page /FitBH top]  [page /FitBV left]
//
// or a dictionary that has such an array under /D, or a name under which the document keeps one of these.
#pragma once

#include "pdf/doc/Page.h"

namespace qox::PDF {

class Destination {
public:
  enum FitType : uint32_t { e_XYZ, e_Fit, e_FitH, e_FitV, e_FitR, e_FitB, e_FitBH, e_FitBV };

  explicit Destination(SDF::Obj* object);  // looks a name up
  SDF::Obj* GetSDFObj() const noexcept { return mp_obj; }

  static SDF::Obj* CreateXYZ(Page page, double left, double top, double zoom);
  static SDF::Obj* CreateFit(Page page);
  static SDF::Obj* CreateFitH(Page page, double top);
  static SDF::Obj* CreateFitV(Page page, double left);
  static SDF::Obj* CreateFitR(Page page, double left, double bottom, double right, double top);
  static SDF::Obj* CreateFitB(Page page);
  static SDF::Obj* CreateFitBH(Page page, double top);
  static SDF::Obj* CreateFitBV(Page page, double left);

  bool IsValid() const;
  SDF::Obj* GetExplicitDestObj() const;  // the array itself
  void SetPage(Page page) const;
  FitType GetFitType() const;
  SDF::Obj* GetPage() const;            // a number when the document has no such page
  int32_t GetTargetPageNumber() const;  // from 1; 0 when the page isn't in the page tree, -1 when it is none
  int32_t FindPageNumber() const;       // the same, and -1 when the destination isn't valid

private:
  SDF::Obj* mp_obj;  // an array or a dictionary; null when a name led nowhere
};

// The place on a copy of the page, in the copy's document. A named destination keeps its name there, or gets a free one
// when the name leads elsewhere.
SDF::ObjHolder CopyDestination(const SDF::Obj& source, Page copied_page);

}  // namespace qox::PDF
