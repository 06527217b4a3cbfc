/* Puts a text box and a circle on the first page, as a reviewer would.
 *
 *   annotate DOCUMENT TEXT RESULT
 */
#include "example.h"
#include "lumosa/QOX_CircleAnnot.h"
#include "lumosa/QOX_FreeTextAnnot.h"

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "DOCUMENT TEXT RESULT");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_Page page = GetPage(doc, "1");

  QOX_Rect place;
  Check(QOX_RectInit(50, 50, 150, 100, &place));
  QOX_Annot circle, note;
  Check(QOX_CircleAnnotCreate(doc, &place, &circle));
  Check(QOX_PageAnnotInsert(page, 0, circle));
  Check(QOX_AnnotRefreshAppearance(circle)); /* draws it as it is now: viewers show that */

  Check(QOX_RectInit(160, 60, 300, 90, &place));
  Check(QOX_FreeTextAnnotCreate(doc, &place, &note));
  QOX_UString text = Text(argv[2]);
  Check(QOX_AnnotSetContents(note, text));
  Check(QOX_UStringDestroy(text));
  Check(QOX_PageAnnotInsert(page, 1, note)); /* on a turned page, it is turned, too */
  Check(QOX_AnnotRefreshAppearance(note));

  Save(doc, argv[3]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
