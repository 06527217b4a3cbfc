/* Makes pages simple for programs that can't draw them: what is hard becomes a picture, and text stays text above it.
 *
 *   QOX_FlattenerCreate(&flattener);
 *   QOX_FlattenerProcess(flattener, doc, QOX_FlattenerMode_Selective);
 *   QOX_FlattenerDestroy(flattener);
 *
 * Text that would look different there goes into the picture, too, and can still be found. Simple pages stay as they
 * are. Settings hold for the calls that follow.
 */
#ifndef QOX_FLATTENER_H
#define QOX_FLATTENER_H

#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_FlattenerBody* QOX_Flattener;

/* Which pages are hard: all that have paths or pictures, or only those with transparency and very much content. */
typedef uint32_t QOX_FlattenerMode;
enum { QOX_FlattenerMode_Full, QOX_FlattenerMode_Selective };

/* How much text stays text although it looks a little different: from none to almost all. */
typedef uint32_t QOX_FlattenerThreshold;
enum {
  QOX_FlattenerThreshold_VeryStrict,
  QOX_FlattenerThreshold_Strict,
  QOX_FlattenerThreshold_Default,
  QOX_FlattenerThreshold_KeepMost,
  QOX_FlattenerThreshold_KeepAll
};

QOX_Exception QOX_FlattenerCreate(QOX_Flattener* result);
QOX_Exception QOX_FlattenerDestroy(QOX_Flattener flattener);

QOX_Exception QOX_FlattenerSetDPI(QOX_Flattener flattener, uint32_t dpi); /* of the pictures: 140 */
QOX_Exception QOX_FlattenerSetThreshold(QOX_Flattener flattener, QOX_FlattenerThreshold threshold);
/* Larger pictures are cut into bands. There is no limit until this is called. */
QOX_Exception QOX_FlattenerSetMaximumImagePixels(QOX_Flattener flattener, uint32_t pixels);
QOX_Exception QOX_FlattenerSetPreferJPG(QOX_Flattener flattener, bool jpg);       /* true; else without loss */
QOX_Exception QOX_FlattenerSetJPGQuality(QOX_Flattener flattener, int32_t quality);   /* 1 to 100; -1: the usual one */
QOX_Exception QOX_FlattenerSetPathHinting(QOX_Flattener flattener, bool hinting); /* true */

/* A page that fails stays as it is, and the others are flattened all the same. */
QOX_Exception QOX_FlattenerProcess(QOX_Flattener flattener, QOX_PDFDoc doc, QOX_FlattenerMode mode);
QOX_Exception QOX_FlattenerProcessPage(QOX_Flattener flattener, QOX_Page page, QOX_FlattenerMode mode);

#ifdef __cplusplus
}
#endif

#endif
