/* Stamps every page of a document: a text that lets the page shine through, from corner to corner, and a logo in the
 * lower right corner. Stamps of earlier runs go first.
 *
 *   stamp DOCUMENT RESULT TEXT LOGO
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc != 5) return Usage(argv[0], "DOCUMENT RESULT TEXT LOGO");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString text = Text(argv[3]), logo_path = Text(argv[4]);
  QOX_Image logo;
  uint32_t count;
  QOX_PageSet pages;
  Check(QOX_ImageCreateFromFile(doc, logo_path, NULL, &logo));
  Check(QOX_PDFDocGetPageCount(doc, &count));
  Check(QOX_PageSetCreateRange(1, (int32_t)count, &pages));
  Check(QOX_StamperDeleteStamps(doc, pages));

  QOX_Stamper stamper;
  Check(QOX_StamperCreate(QOX_StamperRelativeScale, 0.8, 0.8, &stamper));
  Check(QOX_StamperSetRotation(stamper, -45));
  Check(QOX_StamperSetOpacity(stamper, 0.25));
  Check(QOX_StamperStampText(stamper, doc, text, pages));

  Check(QOX_StamperSetSize(stamper, QOX_StamperRelativeScale, 0.125, 0));
  Check(QOX_StamperSetRotation(stamper, 0));
  Check(QOX_StamperSetOpacity(stamper, 1));
  Check(QOX_StamperSetAlignment(stamper, 1, -1));
  Check(QOX_StamperSetPosition(stamper, 20, 20, false));
  Check(QOX_StamperStampImage(stamper, doc, logo, pages));

  Save(doc, argv[2]);
  Check(QOX_StamperDestroy(stamper));
  Check(QOX_PageSetDestroy(pages));
  Check(QOX_UStringDestroy(text));
  Check(QOX_UStringDestroy(logo_path));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
