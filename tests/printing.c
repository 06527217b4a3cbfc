/* Documents on paper and as pictures: what is printed, TIFF files and metafiles. */
#define _POSIX_C_SOURCE 200809L /* popen, mkdtemp */
#include "lumosa/QOX_Print.h"

#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Convert.h"
#include "lumosa/QOX_ConvertPrinter.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_ObjSet.h"
#include "lumosa/QOX_PDFDC.h"
#include "sample.h"

/* A small document made from text goes through printing, page formatting and conversion to
   pictures, and command line tools inspect the resulting files. MakeDocument builds it once, and
   Sheets and Pictures only read from it, while Printers needs no document. The file names are
   relative, so main must enter its new folder before any of them runs. The library is initialized
   before the first document and terminated after the last is destroyed. */
static QOX_PDFDoc MakeDocument(void) {
  FILE* file = fopen("text.txt", "w");
  fputs("Dear Ann\n\fGood bye\n", file);
  fclose(file);
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreate(&doc));
  const QOX_UString path = String("text.txt");
  OK(QOX_ConvertToPdf(doc, path));
  OK(QOX_ConvertToPdf(doc, path));
  OK(QOX_UStringDestroy(path));
  return doc;
}

static void Sheets(QOX_PDFDoc doc) {
  QOX_ObjSet set = NULL;
  QOX_Obj settings = NULL;
  const QOX_UString json = String("{\"NupType\": 1}"), path = String("sheets.pdf"), none = String("");
  OK(QOX_ObjSetCreate(&set));
  OK(QOX_ObjSetCreateFromJson(set, json, &settings));
  OK(QOX_PrintStartPrintJob(doc, none, none, path, NULL, settings, NULL, NULL));
  /* The report of qpdf goes to check.log, so the text searched comes from the later tools, which
     run only if qpdf accepts the file. */
  CHECK(strstr(Run("qpdf --check sheets.pdf >check.log && pdftotext sheets.pdf - && pdfinfo sheets.pdf"), "Dear Ann"));
  /* The same page three times must give three pages, not one. */
  const int32_t pages[] = {1, 1, 1};
  QOX_PDFDoc target = NULL;
  uint32_t count = 0;
  OK(QOX_PDFDocCreate(&target));
  OK(QOX_PDFPrintDocFormatterFormat(doc, pages, 3, target, NULL, NULL, NULL));
  OK(QOX_PDFDocGetPageCount(target, &count));
  CHECK(count == 3);
  OK(QOX_PDFDocDestroy(target));
  OK(QOX_ObjSetDestroy(set));
  OK(QOX_UStringDestroy(json));
  OK(QOX_UStringDestroy(path));
  OK(QOX_UStringDestroy(none));
}

static void Pictures(QOX_PDFDoc doc) {
  const QOX_UString tiff = String("pages.tif"), emf = String("pages.emf");
  OK(QOX_ConvertToTiff(doc, tiff, NULL));
  OK(QOX_ConvertDocToEmf(doc, emf));
  /* The input is a real file but has the wrong ending, which is what the message complains about. */
  FAILS(QOX_ConvertFileToTiff(tiff, emf, NULL), "Input file does not have a .pdf file extension.");
  CHECK(strstr(Run("file pages.tif pages-1.emf"), "TIFF image data"));
  /* The name given was pages.emf, but each page gets its own file, with the number before the
     ending. */
  CHECK(strstr(Run("file pages-1.emf"), "Enhanced Metafile"));
  OK(QOX_UStringDestroy(tiff));
  OK(QOX_UStringDestroy(emf));
}

/* Programs for Windows use them. */
static void Printers(void) {
  /* Neither file exists, so the answer can come only from the name, and capitals in the ending
     must not matter. */
  const QOX_UString none = String(""), word = String("a.docx"), picture = String("a.PNG");
  /* These start as the opposite of what is expected, so a call that leaves them untouched is
     noticed. */
  bool needs_word = false, needs_picture = true;
  uint32_t mode = 1;
  OK(QOX_ConvertRequiresPrinter(word, &needs_word));
  OK(QOX_ConvertRequiresPrinter(picture, &needs_picture));
  CHECK(needs_word && !needs_picture);
  OK(QOX_ConvertPrinterGetMode(&mode));
  CHECK(mode == 0);
  FAILS(QOX_ConvertPrinterInstall(none), "Failed to install printer.");
  FAILS(QOX_ConvertPrinterSetPrinterName(none), "in_printerName cannot be empty");
  QOX_PDFDC context = NULL;
  FAILS(QOX_PDFDcCreate(&context), "Windows GDI usage has been disabled");
  /* Destroying must succeed even after the creation has failed. */
  OK(QOX_PDFDcDestroy(context));
  OK(QOX_UStringDestroy(none));
  OK(QOX_UStringDestroy(word));
  OK(QOX_UStringDestroy(picture));
}

int main(void) {
  char folder[] = "/tmp/printingXXXXXX";
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  OK(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = MakeDocument();
  Sheets(doc);
  Pictures(doc);
  Printers();
  OK(QOX_PDFDocDestroy(doc));
  OK(QOX_LumosaTerminate());
  CHECK(system("rm -r \"$PWD\"") == 0);
  return failures != 0;
}
