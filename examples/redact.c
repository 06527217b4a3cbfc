/* Blacks out words wherever they stand on the pages, also in forms and comments, and removes them from the file. What
 * else may have them goes, too: all that readers don't see on the pages, such as bookmarks, attached files and scripts.
 *
 *   redact DOCUMENT NEW_FILE WORD...
 */
#include "example.h"

typedef struct {
  QOX_Redaction* items;
  int32_t count;
} Areas;

static bool IsWanted(const QOX_TextExtractorWord* word, char** wanted) {
  const uint16_t* units;
  int32_t count, order = 1;
  Check(QOX_TextExtractorWordGetString(word, &units));
  Check(QOX_TextExtractorWordGetStringLen(word, &count));
  QOX_UString text;
  Check(QOX_UStringCreateFromSubstring(units, count, &text));
  for (; *wanted && order != 0; ++wanted) {
    QOX_UString other = Text(*wanted);
    Check(QOX_UStringCompare(text, other, -1, &order));
    Check(QOX_UStringDestroy(other));
  }
  Check(QOX_UStringDestroy(text));
  return order == 0;
}

static void Add(Areas* areas, int32_t page, const QOX_TextExtractorWord* word) {
  double box[4];
  Check(QOX_TextExtractorWordGetBBox(word, box));
  const QOX_Rect rect = {box[0], box[1], box[2], box[3], NULL};
  areas->items = realloc(areas->items, sizeof(QOX_Redaction) * (size_t)(areas->count + 1));
  if (!areas->items) exit(1);
  Check(QOX_Redactor_RedactionCreate(page, &rect, false, NULL, &areas->items[areas->count++]));
}

static void FindWords(QOX_PDFDoc doc, int32_t number, char** wanted, Areas* areas) {
  QOX_Page page;
  QOX_TextExtractor extractor;
  QOX_TextExtractorLine line;
  QOX_TextExtractorWord word;
  Check(QOX_PDFDocGetPage(doc, (uint32_t)number, &page));
  Check(QOX_TextExtractorCreate(&extractor));
  Check(QOX_TextExtractorBegin(extractor, page, NULL, QOX_TextExtractorBreakAtPunctuation));
  Check(QOX_TextExtractorGetFirstLine(extractor, &line));
  while (line.line_data) {
    Check(QOX_TextExtractorLineGetFirstWord(&line, &word));
    while (word.word_data) {
      if (IsWanted(&word, wanted)) Add(areas, number, &word);
      Check(QOX_TextExtractorWordGetNextWord(&word, &word));
    }
    Check(QOX_TextExtractorLineGetNextLine(&line, &line));
  }
  Check(QOX_TextExtractorDestroy(extractor));
}

int main(int argc, char** argv) {
  if (argc < 4) return Usage(argv[0], "DOCUMENT NEW_FILE WORD...");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  Check(QOX_PDFDocFlattenAnnotations(doc, false)); /* what they show becomes text of the pages, and is searched */
  uint32_t page_count;
  Areas areas = {NULL, 0};
  Check(QOX_PDFDocGetPageCount(doc, &page_count));
  for (uint32_t i = 1; i <= page_count; ++i) FindWords(doc, (int32_t)i, argv + 3, &areas);

  QOX_ColorPt black;
  Check(QOX_ColorPtInit(0, 0, 0, 0, &black));
  QOX_RedactionAppearance look;
  Check(QOX_RedactionAppearanceCreate(true, &black, &black, false, false, NULL, 2, 24, &black, 0, 0, false, false,
                                      &black, &look));
  Check(QOX_RedactorRedact(doc, areas.items, areas.count, look, false, false));
  Check(QOX_SanitizerSanitizeDocument(doc, NULL));
  Save(doc, argv[2]);
  printf("redacted: %d\n", areas.count);

  for (int32_t i = 0; i < areas.count; ++i) Check(QOX_Redactor_RedactionDestroy(areas.items[i]));
  free(areas.items);
  Check(QOX_RedactionAppearanceDestroy(look));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
