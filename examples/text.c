/* Prints the text of a page, each piece with the place where it begins: points from the left and from the bottom.
 *
 *   text DOCUMENT [PAGE]
 */
#include "example.h"

/* Text has a matrix of its own, which leads to where the page's content has it. */
static void PrintPlace(QOX_Element text) {
  QOX_Iterator characters;
  QOX_Matrix2D to_content, to_page;
  bool has_any;
  double x = 0, y = 0;
  Check(QOX_ElementGetCharIterator(text, &characters));
  Check(QOX_IteratorHasNext(characters, &has_any));
  if (has_any) {
    void* item;
    Check(QOX_IteratorCurrent(characters, &item));
    const QOX_CharData* first = item;
    x = first->x;
    y = first->y;
  }
  Check(QOX_IteratorDestroy(characters));
  Check(QOX_ElementGetTextMatrix(text, &to_content));
  Check(QOX_ElementGetCTM(text, &to_page));
  Check(QOX_Matrix2DMult(&to_content, &x, &y));
  Check(QOX_Matrix2DMult(&to_page, &x, &y));
  printf("%7.2f %7.2f  ", x, y);
}

static void PrintText(QOX_Element element) {
  QOX_UString string;
  Check(QOX_ElementGetTextString(element, &string));
  PrintLine(string);
}

/* Null at the end. What can't be read is passed over. */
static QOX_Element Next(QOX_ElementReader reader) {
  QOX_Element element = NULL;
  while (QOX_ElementReaderNext(reader, &element)) continue;
  return element;
}

/* Forms are content of their own within that of the page. */
static void PrintContent(QOX_ElementReader reader) {
  bool is_done;
  for (QOX_Element element = Next(reader); element; element = Next(reader)) {
    int32_t type;
    Check(QOX_ElementGetType(element, &type));
    if (type == QOX_ElementText) {
      PrintPlace(element);
      PrintText(element);
    } else if (type == QOX_ElementForm) {
      Check(QOX_ElementReaderFormBegin(reader));
      PrintContent(reader);
    }
  }
  Check(QOX_ElementReaderEnd(reader, &is_done));
}

int main(int argc, char** argv) {
  if (argc < 2) return Usage(argv[0], "DOCUMENT [PAGE]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_ElementReader reader;
  Check(QOX_ElementReaderCreate(&reader));
  Check(QOX_ElementReaderBeginOnPage(reader, GetPage(doc, argc > 2 ? argv[2] : "1"), NULL));
  PrintContent(reader);
  Check(QOX_ElementReaderDestroy(reader));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
