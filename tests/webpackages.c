/* Documents as packages for web viewers. */
#define _POSIX_C_SOURCE 200809L /* popen, mkdtemp */
#include "lumosa/QOX_AppearanceLists.h"
#include "lumosa/QOX_ConversionMonitor.h"
#include "lumosa/QOX_FDFDoc.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Vector.h"
#include "sample.h"

/* The package keeps the document, which its caller has closed. */
static void StepByStep(void) {
  const QOX_PDFDoc doc = (QOX_PDFDoc)NewDocument();
  QOX_ConversionMonitor monitor = NULL;
  OK(QOX_ConvertToWvpWithMonitor(doc, NULL, &monitor));
  OK(QOX_PDFDocDestroy(doc));
  QOX_Filter package = NULL;
  /* The package can't be fetched until QOX_ConversionMonitorNext has reported that nothing is left
     to do; each call in the loop below does a part of the work. */
  FAILS(QOX_ConversionMonitorFilter(monitor, &package), "Filter not ready");
  for (bool more = true; more;) OK(QOX_ConversionMonitorNext(monitor, &more));
  OK(QOX_ConversionMonitorFilter(monitor, &package));
  const QOX_UString path = String(NewFile());
  OK(QOX_FilterWriteToFile(package, path, false));
  OK(QOX_UStringDestroy(path));
  OK(QOX_FilterDestroy(package));
  uint32_t progress = 0;
  OK(QOX_ConversionMonitorProgress(monitor, &progress));
  CHECK(progress == 100);
  OK(QOX_ConversionMonitorDestroy(monitor));
  /* The package is a ZIP archive. unzip lists it before the same command deletes it. */
  CHECK(strstr(Run("unzip -l $FILE; rm $FILE"), "Pages/1.xaml"));
}

/* Turns the content of a page into an appearance string and packs that string as the look of an
   annotation. Neither step needs an annotation in the document itself. */
static void Appearances(void) {
  static const char square[] = "0 0 50 50 re f";
  const QOX_SDFDoc doc = NewDocument();
  QOX_Obj page = NULL, stream = NULL, contents = NULL;
  OK(QOX_PDFDocGetPage((QOX_PDFDoc)doc, 1, &page));
  /* The terminating zero isn't part of the content: sizeof is 15 and the stream gets 14 bytes. */
  OK(QOX_SDFDocCreateIndirectStream(doc, (const uint8_t*)square, sizeof square - 1, NULL, &stream));
  OK(QOX_ObjPut(page, "Contents", stream, &contents));
  QOX_UString look = NULL;
  OK(QOX_ConvertPageToAnnotAppearance((QOX_PDFDoc)doc, 3, 0, NULL, &look));
  static char text[20000];
  uint32_t size = 0;
  OK(QOX_UStringConvertToAscii(look, text, sizeof text, true, &size));
  QOX_AppearanceStringList looks = NULL;
  OK(QOX_AppearanceStringListCreate(&looks));
  QOX_Vector package = NULL;
  /* The list is still empty and the document has no annotations, so there is nothing to pack. The
     same call succeeds once the list holds a string. */
  FAILS(QOX_PDFDocAppearancesToWvpBuffer((QOX_PDFDoc)doc, NULL, looks, &package), "Can not find any annotation.");
  OK(QOX_AppearanceStringListAddString(looks, text, 99, 99, "mine"));
  OK(QOX_PDFDocAppearancesToWvpBuffer((QOX_PDFDoc)doc, NULL, looks, &package));
  uint32_t bytes = 0;
  OK(QOX_VectorGetSize(package, &bytes));
  CHECK(bytes > 1000);
  OK(QOX_VectorDestroy(package));
  OK(QOX_AppearanceStringListDestroy(looks));
  OK(QOX_UStringDestroy(look));
  OK(QOX_SDFDocDestroy(doc));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  StepByStep();
  Appearances();
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
