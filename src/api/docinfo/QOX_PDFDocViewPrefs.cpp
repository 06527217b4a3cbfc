/*
 * Reads and sets how a viewer should open and show a document: first page, page mode, layout,
 * viewer flags, reading direction and the page boxes for viewing and printing. The handle is the
 * document's catalog object, obtained from the document or given directly, and Prefs wraps it anew
 * in each call that reads or changes a setting. Enumerations cross the interface as uint32_t and
 * are converted by value, so both sides must number them alike.
 */
#include "lumosa/QOX_PDFDocViewPrefs.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "pdf/doc/Destination.h"
#include "pdf/doc/PDFDocViewPrefs.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::PDFDocViewPrefs;

// The three assertions tie one enumerator from each pair of enumerations together. If inserting a
// value shifts it on one side only, the build stops instead of the calls silently setting a
// different mode.
static_assert(SameValues({QOX_PageModeUseAttachments}, {PDF::PDFDocViewPrefs::e_use_attachments}));
static_assert(SameValues({QOX_PageLayoutTwoPageRight}, {PDF::PDFDocViewPrefs::e_two_page_right}));
static_assert(SameValues({QOX_ViewPrefDisplayDocTitle}, {PDF::PDFDocViewPrefs::e_display_doc_title}));

namespace {

// The wrapper is temporary, but it points at the catalog, so what a setter changes stays after the
// wrapper is gone. Unwrap yields a reference, while the constructor takes a pointer, hence the
// address.
PDFDocViewPrefs Prefs(QOX_PDFDocViewPrefs prefs) { return PDFDocViewPrefs(&Unwrap<SDF::Obj>(prefs)); }

}  // namespace

QOX_Exception QOX_PDFDocGetViewPrefs(QOX_PDFDoc doc, QOX_PDFDocViewPrefs* result) {
  // The root of a PDF document is its catalog, so this gives the same kind of handle as creating
  // one from the catalog below. It is lent: the document keeps it.
  return Guard([&] { *result = Lend(Unwrap<SDF::Document>(doc).GetRoot()); });
}
QOX_Exception QOX_PDFDocViewPrefsCreate(QOX_Obj catalog, QOX_PDFDocViewPrefs* result) {
  // The handle is taken over as it is, without a check that the object is a catalog.
  return Guard([&] { *result = catalog; });
}
QOX_Exception QOX_PDFDocViewPrefsCopy(QOX_PDFDocViewPrefs prefs, QOX_PDFDocViewPrefs* result) {
  return Guard([&] { *result = prefs; });
}
QOX_Exception QOX_PDFDocViewPrefsGetSDFObj(QOX_PDFDocViewPrefs prefs, QOX_Obj* result) {
  return Guard([&] { *result = prefs; });
}

QOX_Exception QOX_PDFDocViewPrefsSetInitialPage(QOX_PDFDocViewPrefs prefs, QOX_Destination destination) {
  return Guard([&] { Prefs(prefs).SetInitialPage(PDF::Destination(ObjectOf(destination))); });
}
QOX_Exception QOX_PDFDocViewPrefsGetPageMode(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  // PageMode converts to an integer by itself, so no cast is needed here; the page boxes further
  // down do need one.
  return Guard([&] { *result = Prefs(prefs).GetPageMode(); });
}
QOX_Exception QOX_PDFDocViewPrefsSetPageMode(QOX_PDFDocViewPrefs prefs, uint32_t mode) {
  // The braces convert the number but do not compare it with the enumerators, so a number that
  // none of them has still reaches SetPageMode.
  return Guard([&] { Prefs(prefs).SetPageMode(PDFDocViewPrefs::PageMode{mode}); });
}
QOX_Exception QOX_PDFDocViewPrefsGetLayoutMode(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  return Guard([&] { *result = Prefs(prefs).GetLayoutMode(); });
}
QOX_Exception QOX_PDFDocViewPrefsSetLayoutMode(QOX_PDFDocViewPrefs prefs, uint32_t layout) {
  return Guard([&] { Prefs(prefs).SetLayoutMode(PDFDocViewPrefs::PageLayout{layout}); });
}
QOX_Exception QOX_PDFDocViewPrefsGetPref(QOX_PDFDocViewPrefs prefs, uint32_t pref, bool* result) {
  return Guard([&] { *result = Prefs(prefs).GetPref(PDFDocViewPrefs::ViewerPref{pref}); });
}
QOX_Exception QOX_PDFDocViewPrefsSetPref(QOX_PDFDocViewPrefs prefs, uint32_t pref, bool on) {
  return Guard([&] { Prefs(prefs).SetPref(PDFDocViewPrefs::ViewerPref{pref}, on); });
}
QOX_Exception QOX_PDFDocViewPrefsGetNonFullScreenPageMode(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  // This setting shares the PageMode enumeration with the ordinary page mode, so the same numbers
  // apply to both.
  return Guard([&] { *result = Prefs(prefs).GetNonFullScreenPageMode(); });
}
QOX_Exception QOX_PDFDocViewPrefsSetNonFullScreenPageMode(QOX_PDFDocViewPrefs prefs, uint32_t mode) {
  return Guard([&] { Prefs(prefs).SetNonFullScreenPageMode(PDFDocViewPrefs::PageMode{mode}); });
}
QOX_Exception QOX_PDFDocViewPrefsGetDirection(QOX_PDFDocViewPrefs prefs, bool* result) {
  // True stands for left to right, matching the parameter of the setter below.
  return Guard([&] { *result = Prefs(prefs).GetDirection(); });
}
QOX_Exception QOX_PDFDocViewPrefsSetDirection(QOX_PDFDocViewPrefs prefs, bool left_to_right) {
  return Guard([&] { Prefs(prefs).SetDirection(left_to_right); });
}
QOX_Exception QOX_PDFDocViewPrefsGetViewArea(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  // The four box settings differ only in the key handed to GetBox and SetBox, so each getter and
  // its setter must use the same key. The box numbers are those whose agreement is asserted in
  // QOX_PDFDraw.cpp.
  return Guard([&] { *result = static_cast<uint32_t>(Prefs(prefs).GetBox("ViewArea")); });
}
QOX_Exception QOX_PDFDocViewPrefsSetViewArea(QOX_PDFDocViewPrefs prefs, uint32_t box) {
  return Guard([&] { Prefs(prefs).SetBox("ViewArea", PDF::PageBox{box}); });
}
QOX_Exception QOX_PDFDocViewPrefsGetViewClip(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Prefs(prefs).GetBox("ViewClip")); });
}
QOX_Exception QOX_PDFDocViewPrefsSetViewClip(QOX_PDFDocViewPrefs prefs, uint32_t box) {
  return Guard([&] { Prefs(prefs).SetBox("ViewClip", PDF::PageBox{box}); });
}
QOX_Exception QOX_PDFDocViewPrefsGetPrintArea(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Prefs(prefs).GetBox("PrintArea")); });
}
QOX_Exception QOX_PDFDocViewPrefsSetPrintArea(QOX_PDFDocViewPrefs prefs, uint32_t box) {
  return Guard([&] { Prefs(prefs).SetBox("PrintArea", PDF::PageBox{box}); });
}
QOX_Exception QOX_PDFDocViewPrefsGetPrintClip(QOX_PDFDocViewPrefs prefs, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Prefs(prefs).GetBox("PrintClip")); });
}
QOX_Exception QOX_PDFDocViewPrefsSetPrintClip(QOX_PDFDocViewPrefs prefs, uint32_t box) {
  return Guard([&] { Prefs(prefs).SetBox("PrintClip", PDF::PageBox{box}); });
}
