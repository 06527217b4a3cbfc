/* Prints the text of a page as people read it, each line with the place where it begins: points from the left and from
 * the bottom.
 *
 *   text DOCUMENT [PAGE]
 */
#include "example.h"

/* Walks through the lines of one page and prints each with its starting point. main steps from
   line to line and PrintWords from word to word, both until the data pointer of the current item
   is null. PrintWords joins the words into one text and hands it to PrintLine, without destroying
   it afterwards. */
static void PrintWords(const QOX_TextExtractorLine* line) {
  QOX_TextExtractorWord word;
  Check(QOX_TextExtractorLineGetFirstWord(line, &word));
  QOX_UString text = Text("");
  while (word.word_data) {
    const uint16_t* units;
    int32_t count;
    Check(QOX_TextExtractorWordGetString(&word, &units));
    Check(QOX_TextExtractorWordGetStringLen(&word, &count));
    QOX_UString next;
    Check(QOX_UStringCreateFromSubstring(units, count, &next));
    /* Words count from 1, so the space goes before each word but the first and none is left at the
       end. */
    if (word.word_num > 1) Check(QOX_UStringPushBack(text, ' '));
    Check(QOX_UStringAssignConcat(text, next));
    Check(QOX_UStringDestroy(next));
    Check(QOX_TextExtractorWordGetNextWord(&word, &word));
  }
  PrintLine(text);
}

int main(int argc, char** argv) {
  if (argc < 2) return Usage(argv[0], "DOCUMENT [PAGE]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_TextExtractor extractor;
  QOX_TextExtractorLine line;
  Check(QOX_TextExtractorCreate(&extractor));
  /* Without a page argument, the first page is read. */
  Check(QOX_TextExtractorBegin(extractor, GetPage(doc, argc > 2 ? argv[2] : "1"), NULL, 0));
  Check(QOX_TextExtractorGetFirstLine(extractor, &line));
  while (line.line_data) {
    const double* box;
    Check(QOX_TextExtractorLineGetBBox(&line, &box));
    printf("%7.2f %7.2f  ", box[0], box[1]);
    PrintWords(&line);
    Check(QOX_TextExtractorLineGetNextLine(&line, &line));
  }
  Check(QOX_TextExtractorDestroy(extractor));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
