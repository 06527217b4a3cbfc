/* Files of other kinds as pages of a document. */
#define _POSIX_C_SOURCE 200809L /* popen, mkdtemp */
#include "lumosa/QOX_Convert.h"

#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_ObjSet.h"
#include "lumosa/QOX_PDFDoc.h"
#include "sample.h"

static QOX_Exception Convert(QOX_PDFDoc doc, const char* bytes, size_t size, QOX_Obj options) {
  FILE* file = fopen("text.txt", "wb");
  CHECK(fwrite(bytes, 1, size, file) == size);
  fclose(file);
  const QOX_UString path = String("text.txt");
  const QOX_Exception error = QOX_ConvertFromText(doc, path, options);
  OK(QOX_UStringDestroy(path));
  return error;
}

static uint32_t CountPages(QOX_PDFDoc doc) {
  uint32_t count = 0;
  OK(QOX_PDFDocGetPageCount(doc, &count));
  return count;
}

/* What another program reads from the pages; nothing when the file has faults. */
static const char* SavedText(QOX_PDFDoc doc) {
  OK(Save(doc, "pages.pdf", 0));
  return Run("qpdf --check pages.pdf >check.log && pdftotext pages.pdf -");
}

static void Encodings(void) {
  static const char utf8[] = "\xEF\xBB\xBFGr\xC3\xB6\xC3\x9F\r\n\r\nfin";
  static const char windows[] = "Gr\xF6\xDF\rfin";
  static const char utf16[] = "\xFF\xFEG\0r\0\xF6\0\xDF\0\n\0f\0i\0n\0";
  const struct {
    const char* bytes;
    size_t size;
  } texts[] = {{utf8, sizeof utf8 - 1}, {windows, sizeof windows - 1}, {utf16, sizeof utf16 - 1}};
  for (size_t i = 0; i < 3; ++i) {
    QOX_PDFDoc doc = NULL;
    OK(QOX_PDFDocCreate(&doc));
    OK(Convert(doc, texts[i].bytes, texts[i].size, NULL));
    const char* text = SavedText(doc);
    CHECK(strstr(text, "Gr\xC3\xB6\xC3\x9F\n") && strstr(text, "fin\n"));
    OK(QOX_PDFDocDestroy(doc));
  }
}

/* Pages come behind those that are there, also after a save has finished the fonts of these. */
static void SeveralTexts(void) {
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreate(&doc));
  OK(Convert(doc, "one\ftwo\f", 8, NULL));
  CHECK(CountPages(doc) == 2);
  CHECK(strstr(SavedText(doc), "two"));
  OK(Convert(doc, "Next", 4, NULL));
  FAILS(Convert(doc, "", 0, NULL), "Unrecognized text encoding");
  CHECK(CountPages(doc) == 3);
  const char* text = SavedText(doc);
  CHECK(strstr(text, "one") && strstr(text, "two") && strstr(text, "Next"));
  OK(QOX_PDFDocDestroy(doc));
}

static void Options(void) {
  QOX_PDFDoc doc = NULL;
  QOX_ObjSet set = NULL;
  QOX_Obj options = NULL, put;
  OK(QOX_PDFDocCreate(&doc));
  OK(QOX_ObjSetCreate(&set));
  OK(QOX_ObjSetCreateDict(set, &options));
  OK(QOX_ObjPutNumber(options, "PageHeight", 4, &put));
  OK(QOX_ObjPutNumber(options, "FontSize", 72, &put));
  OK(Convert(doc, "a\nb", 3, options));
  CHECK(CountPages(doc) == 2);
  OK(QOX_ObjPutNumber(options, "MarginLeft", 9, &put));
  FAILS(Convert(doc, "a", 1, options), "The margins leave no room");
  OK(QOX_ObjPutString(options, "FontSize", "12", &put));
  FAILS(Convert(doc, "a", 1, options), "value must be a double");
  CHECK(CountPages(doc) == 2);
  OK(QOX_ObjSetDestroy(set));
  OK(QOX_PDFDocDestroy(doc));
}

int main(void) {
  char folder[] = "/tmp/convertingXXXXXX";
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  OK(QOX_LumosaInitialize(NULL));
  Encodings();
  SeveralTexts();
  Options();
  OK(QOX_LumosaTerminate());
  CHECK(system("rm -r \"$PWD\"") == 0);
  return failures != 0;
}
