/* How a document asks to be shown when it is opened.
 *
 * The handle is the document's catalog; it belongs to the document, and there is nothing to free.
 */
#ifndef QOX_PDFDOCVIEWPREFS_H
#define QOX_PDFDOCVIEWPREFS_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef QOX_Obj QOX_PDFDocViewPrefs;

/* What is shown beside the page, or instead of the window. */
enum {
  QOX_PageModeUseNone = 0,
  QOX_PageModeUseThumbs = 1,
  QOX_PageModeUseBookmarks = 2,
  QOX_PageModeFullScreen = 3,
  QOX_PageModeUseLayers = 4,
  QOX_PageModeUseAttachments = 5
};

/* How the pages lie beside each other. The first page of a pair is an odd one (left) or an even one (right). */
enum {
  QOX_PageLayoutDefault = 0, /* as the viewer likes */
  QOX_PageLayoutSinglePage = 1,
  QOX_PageLayoutOneColumn = 2,
  QOX_PageLayoutTwoColumnLeft = 3,
  QOX_PageLayoutTwoColumnRight = 4,
  QOX_PageLayoutTwoPageLeft = 5,
  QOX_PageLayoutTwoPageRight = 6
};

enum {
  QOX_ViewPrefHideToolbar = 0,
  QOX_ViewPrefHideMenubar = 1,
  QOX_ViewPrefHideWindowUI = 2,
  QOX_ViewPrefFitWindow = 3,      /* the window to the first page */
  QOX_ViewPrefCenterWindow = 4,   /* on the screen */
  QOX_ViewPrefDisplayDocTitle = 5 /* instead of the file name */
};

QOX_Exception QOX_PDFDocGetViewPrefs(QOX_PDFDoc doc, QOX_PDFDocViewPrefs* result);

/* From the catalog, and back. */
QOX_Exception QOX_PDFDocViewPrefsCreate(QOX_Obj catalog, QOX_PDFDocViewPrefs* result);
QOX_Exception QOX_PDFDocViewPrefsCopy(QOX_PDFDocViewPrefs prefs, QOX_PDFDocViewPrefs* result);
QOX_Exception QOX_PDFDocViewPrefsGetSDFObj(QOX_PDFDocViewPrefs prefs, QOX_Obj* result);

/* The place where the document opens. An invalid destination changes nothing. */
QOX_Exception QOX_PDFDocViewPrefsSetInitialPage(QOX_PDFDocViewPrefs prefs, QOX_Destination destination);
QOX_Exception QOX_PDFDocViewPrefsGetPageMode(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetPageMode(QOX_PDFDocViewPrefs prefs, uint32_t mode);
QOX_Exception QOX_PDFDocViewPrefsGetLayoutMode(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetLayoutMode(QOX_PDFDocViewPrefs prefs, uint32_t layout);

/* Off unless the document says otherwise. */
QOX_Exception QOX_PDFDocViewPrefsGetPref(QOX_PDFDocViewPrefs prefs, uint32_t pref, bool* result);
QOX_Exception QOX_PDFDocViewPrefsSetPref(QOX_PDFDocViewPrefs prefs, uint32_t pref, bool on);

/* The page mode after full screen. Setting that itself changes nothing. */
QOX_Exception QOX_PDFDocViewPrefsGetNonFullScreenPageMode(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetNonFullScreenPageMode(QOX_PDFDocViewPrefs prefs, uint32_t mode);

/* Whether one reads from left to right, as one does unless the document says otherwise. */
QOX_Exception QOX_PDFDocViewPrefsGetDirection(QOX_PDFDocViewPrefs prefs, bool* result);
QOX_Exception QOX_PDFDocViewPrefsSetDirection(QOX_PDFDocViewPrefs prefs, bool left_to_right);

/* The page box, see QOX_Page.h, whose area is shown, that the view is clipped to, and the same for prints. The crop box
 * unless the document says otherwise. */
QOX_Exception QOX_PDFDocViewPrefsGetViewArea(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetViewArea(QOX_PDFDocViewPrefs prefs, uint32_t box);
QOX_Exception QOX_PDFDocViewPrefsGetViewClip(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetViewClip(QOX_PDFDocViewPrefs prefs, uint32_t box);
QOX_Exception QOX_PDFDocViewPrefsGetPrintArea(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetPrintArea(QOX_PDFDocViewPrefs prefs, uint32_t box);
QOX_Exception QOX_PDFDocViewPrefsGetPrintClip(QOX_PDFDocViewPrefs prefs, uint32_t* result);
QOX_Exception QOX_PDFDocViewPrefsSetPrintClip(QOX_PDFDocViewPrefs prefs, uint32_t box);

#ifdef __cplusplus
}
#endif

#endif
