/* Writes a document in another format, which the ending of the new name tells: XPS, TIFF, EPUB, SVG, EMF, or HTML,
 * which is a folder.
 *
 *   convert DOCUMENT RESULT
 */
#include <strings.h>

#include "example.h"

static QOX_Exception ToEpub(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return QOX_ConvertToEpub(doc, path, options, NULL);
}
static QOX_Exception ToEmf(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  (void)options;
  return QOX_ConvertDocToEmf(doc, path);
}

static const struct {
  const char* ending;
  QOX_Exception (*convert)(QOX_PDFDoc, QOX_UString, QOX_Obj);
} formats[] = {{".xps", QOX_ConvertToXps},
               {".tif", QOX_ConvertToTiff},
               {".tiff", QOX_ConvertToTiff},
               {".html", QOX_ConvertToHtml},
               {".epub", ToEpub},
               {".svg", QOX_ConvertDocToSvgWithOptions},
               {".emf", ToEmf}};

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT RESULT");
  const char* ending = strrchr(argv[2], '.');
  size_t i = 0;
  while (i < sizeof formats / sizeof *formats && (!ending || strcasecmp(ending, formats[i].ending) != 0)) ++i;
  if (i == sizeof formats / sizeof *formats) return fprintf(stderr, "%s: unknown format\n", argv[2]), 2;
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString path = Text(argv[2]);
  Check(formats[i].convert(doc, path, NULL));
  Check(QOX_UStringDestroy(path));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
