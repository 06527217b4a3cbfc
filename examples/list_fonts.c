/* Prints the fonts of a document, and whether it brings them along.
 *
 *   list_fonts DOCUMENT
 */
#include "example.h"

static void PrintFont(QOX_Obj dict) {
  QOX_Font font;
  const char* name;
  int32_t type;
  bool embedded;
  Check(QOX_FontCreateFromObj(dict, &font));
  Check(QOX_FontGetType(font, &type));
  if (type != QOX_FontCIDType0 && type != QOX_FontCIDType2) { /* these are parts of others */
    Check(QOX_FontGetName(font, &name));
    Check(QOX_FontIsEmbedded(font, &embedded));
    printf("%s%s\n", name, embedded ? ", embedded" : "");
  }
  Check(QOX_FontDestroy(font));
}

int main(int argc, char** argv) {
  if (argc != 2) return Usage(argv[0], "DOCUMENT");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  uint32_t end;
  Check(QOX_SDFDocXRefSize(doc, &end));
  for (uint32_t number = 1; number < end; ++number) {
    QOX_Obj obj;
    Check(QOX_SDFDocGetObj(doc, number, &obj));
    if (HasName(obj, "Type", "Font")) PrintFont(obj);
  }
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
