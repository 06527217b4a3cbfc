/* Blacks out texts wherever they stand on the pages, also within longer words, in capitals, in forms and in comments,
 * and removes them from the file. What else may have them goes, too: all that readers don't see on the pages, such as
 * bookmarks, attached files and scripts.
 *
 * Missed is a word that is broken at the end of a line without a hyphen, and what only pictures show.
 *
 *   redact DOCUMENT NEW_FILE TEXT...
 */
#include "example.h"

typedef struct {
  QOX_Redaction* items;
  int32_t count;
} Areas;

static void Find(QOX_PDFDoc doc, const char* wanted, QOX_Highlights all) {
  QOX_UString pattern = Text(wanted), text = Text(""), around = Text("");
  QOX_TextSearch search;
  QOX_Highlights found;
  bool begun;
  int32_t page, code = QOX_TextSearchDone, count = 0;
  Check(QOX_TextSearchCreate(&search));
  Check(QOX_HighlightsCreate(&found));
  Check(QOX_TextSearchBegin(search, doc, pattern, QOX_TextSearchHighlight, 0, 0, &begun));
  if (begun) Check(QOX_TextSearchRun(search, &page, text, around, found, &code));
  for (; code == QOX_TextSearchFound; ++count) {
    Check(QOX_HighlightsAdd(all, found));
    Check(QOX_TextSearchRun(search, &page, text, around, found, &code));
  }
  if (!count) {
    fprintf(stderr, "No page has the text \"%s\". Nothing was written.\n", wanted);
    exit(1);
  }
  Check(QOX_HighlightsDestroy(found));
  Check(QOX_TextSearchDestroy(search));
  Check(QOX_UStringDestroy(around));
  Check(QOX_UStringDestroy(text));
  Check(QOX_UStringDestroy(pattern));
}

/* The four corners of a part of a line. */
static void Add(Areas* areas, int32_t page, const double* corners) {
  QOX_Rect rect = {corners[0], corners[1], corners[0], corners[1], NULL};
  for (int i = 2; i < 8; i += 2) {
    if (corners[i] < rect.x1) rect.x1 = corners[i];
    if (corners[i] > rect.x2) rect.x2 = corners[i];
    if (corners[i + 1] < rect.y1) rect.y1 = corners[i + 1];
    if (corners[i + 1] > rect.y2) rect.y2 = corners[i + 1];
  }
  areas->items = realloc(areas->items, sizeof(QOX_Redaction) * (size_t)(areas->count + 1));
  if (!areas->items) exit(1);
  Check(QOX_Redactor_RedactionCreate(page, &rect, false, NULL, &areas->items[areas->count++]));
}

static Areas ListAreas(QOX_PDFDoc doc, QOX_Highlights texts) {
  Areas areas = {NULL, 0};
  bool has_next;
  Check(QOX_HighlightsBegin(texts, doc));
  for (; Check(QOX_HighlightsHasNext(texts, &has_next)), has_next; Check(QOX_HighlightsNext(texts))) {
    int32_t page;
    const double* quads;
    uint32_t count;
    Check(QOX_HighlightsGetCurrentPageNumber(texts, &page));
    Check(QOX_HighlightsGetCurrentQuads(texts, &quads, &count));
    for (uint32_t i = 0; i < count; ++i) Add(&areas, page, quads + 8 * i);
  }
  return areas;
}

int main(int argc, char** argv) {
  if (argc < 4) return Usage(argv[0], "DOCUMENT NEW_FILE TEXT...");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  WarnSigners(doc);
  Check(QOX_PDFDocFlattenAnnotations(doc, false)); /* what they show becomes text of the pages, and is searched */
  QOX_Highlights texts;
  Check(QOX_HighlightsCreate(&texts));
  for (int i = 3; i < argc; ++i) Find(doc, argv[i], texts);
  const Areas areas = ListAreas(doc, texts);

  QOX_ColorPt black;
  Check(QOX_ColorPtInit(0, 0, 0, 0, &black));
  QOX_RedactionAppearance look;
  Check(QOX_RedactionAppearanceCreate(true, &black, &black, false, false, NULL, 2, 24, &black, 0, 0, false, false,
                                      &black, &look));
  Check(QOX_RedactorRedact(doc, areas.items, areas.count, look, false, false));
  Check(QOX_SanitizerSanitizeDocument(doc, NULL));
  SaveAnew(doc, argv[2]);
  printf("redacted: %d\n", areas.count);

  for (int32_t i = 0; i < areas.count; ++i) Check(QOX_Redactor_RedactionDestroy(areas.items[i]));
  free(areas.items);
  Check(QOX_RedactionAppearanceDestroy(look));
  Check(QOX_HighlightsDestroy(texts));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
