// The annotations of all pages.
#include "api/annots/RefreshRecord.h"
#include "api/frame/SameValues.h"
#include "api/pdfdoc/Doc.h"
#include "forms/pages/Flatten.h"

using namespace qox;
using namespace qox::api;

// The flags reach PDF::FlattenAnnotations as a plain number, with no translation. This stops the
// build if the two lists of values ever drift apart.
static_assert(SameValues({QOX_PDFDocFlattenForms, QOX_PDFDocFlattenMarkups, QOX_PDFDocFlattenLinks,
                          QOX_PDFDocFlattenAll},
                         {PDF::e_flatten_widgets, PDF::e_flatten_markups, PDF::e_flatten_links, PDF::e_flatten_all}));

// The defaults passed to ReadRefreshOptions leave refresh_existing off, so refreshing existing
// appearances has to be asked for in the options.
QOX_Exception QOX_PDFDocRefreshAnnotAppearances(QOX_PDFDoc doc, const QOX_OptionBase* options) {
  return Guard(
      [&] { PDF::RefreshAnnotAppearances(Doc(doc), ReadRefreshOptions(options, {.refresh_existing = false})); });
}
// True selects the form flag alone, false the flag for everything. Links or markups by themselves
// need the advanced call.
QOX_Exception QOX_PDFDocFlattenAnnotations(QOX_PDFDoc doc, bool forms_only) {
  return QOX_PDFDocFlattenAnnotationsAdvanced(doc, forms_only ? QOX_PDFDocFlattenForms : QOX_PDFDocFlattenAll);
}
QOX_Exception QOX_PDFDocFlattenAnnotationsAdvanced(QOX_PDFDoc doc, uint32_t flags) {
  return Guard([&] { PDF::FlattenAnnotations(Doc(doc), flags); });
}
QOX_Exception QOX_PDFDocGetAcroForm(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetAcroForm()); });
}
