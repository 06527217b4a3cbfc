/* Prints where a document has some words, with the text around them. With a second name, it saves a copy in which they
 * are highlighted.
 *
 *   search DOCUMENT WORDS [HIGHLIGHTED]
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "DOCUMENT WORDS [HIGHLIGHTED]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString words = Text(argv[2]);
  QOX_TextSearch search;
  QOX_Highlights found, all;
  bool begun;
  int32_t page, code;
  Check(QOX_TextSearchCreate(&search));
  Check(QOX_HighlightsCreate(&found));
  Check(QOX_HighlightsCreate(&all));
  Check(QOX_TextSearchBegin(search, doc, words, QOX_TextSearchAmbientString | QOX_TextSearchHighlight, 0, 0, &begun));
  while (begun) {
    QOX_UString text = Text(""), around = Text("");
    Check(QOX_TextSearchRun(search, &page, text, around, found, &code));
    begun = code == QOX_TextSearchFound;
    if (begun) printf("page %d: ", page), PrintLine(around);
    if (!begun) Check(QOX_UStringDestroy(around));
    Check(QOX_UStringDestroy(text));
    Check(QOX_HighlightsAdd(all, found));
  }
  if (argc > 3) {
    QOX_UString highlights;
    Check(QOX_HighlightsSaveToString(all, &highlights));
    Check(QOX_PDFDocAddHighlights(doc, highlights));
    Check(QOX_UStringDestroy(highlights));
    Save(doc, argv[3]);
  }
  Check(QOX_HighlightsDestroy(all));
  Check(QOX_HighlightsDestroy(found));
  Check(QOX_TextSearchDestroy(search));
  Check(QOX_UStringDestroy(words));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
