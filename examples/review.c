/* Highlights words in a document, puts a note beside the first of them, and answers it. The program form_data takes
 * such comments to another copy of the document.
 *
 *   review DOCUMENT WORDS NOTE ANSWER RESULT
 */
#include "example.h"
#include "lumosa/QOX_HighlightAnnot.h"
#include "lumosa/QOX_TextAnnot.h"

/* Searches the document for the words and highlights the hits, with a note and its reply at the
   first one. main runs the search and passes the page and corner array of a hit to Highlight, and
   those of the first also to Discuss. Both count on the same layout: eight doubles for an area, x
   and y of four corners in turn. Write fills in contents and author of an annotation through texts
   that it destroys itself. */
static void Write(QOX_Annot annot, const char* author, const char* contents) {
  QOX_UString text = Text(contents), name = Text(author);
  Check(QOX_AnnotSetContents(annot, text));
  Check(QOX_MarkupAnnotSetTitleUString(annot, name));
  Check(QOX_UStringDestroy(text));
  Check(QOX_UStringDestroy(name));
}

/* A hit has an area for each line that it stands on. */
static QOX_Annot Highlight(QOX_PDFDoc doc, QOX_Page page, const double* corners, uint32_t count) {
  QOX_Annot mark;
  QOX_Rect place;
  /* The rectangle spans the first and third corners of the first area only; areas on further lines
     come in through the quad points below. */
  Check(QOX_RectInit(corners[0], corners[1], corners[4], corners[5], &place));
  Check(QOX_HighlightAnnotCreate(doc, &place, &mark));
  /* A hit that runs over two lines has count 2, so the loop reads corners[0] to corners[15]. */
  for (uint32_t i = 0; i < count; ++i, corners += 8) {
    const QOX_QuadPoint area = {corners[0], corners[1], corners[2], corners[3],
                                corners[4], corners[5], corners[6], corners[7]};
    Check(QOX_TextMarkupAnnotSetQuadPoint(mark, i, &area));
  }
  Check(QOX_PageAnnotPushBack(page, mark));
  Check(QOX_AnnotRefreshAppearance(mark));
  return mark;
}

static QOX_Annot AddNote(QOX_PDFDoc doc, QOX_Page page, double x, double y) {
  QOX_Annot note;
  const QOX_Point corner = {x, y};
  Check(QOX_TextAnnotCreateAtPoint(doc, &corner, &note));
  Check(QOX_PageAnnotPushBack(page, note));
  return note;
}

/* Note and reply are put at the same point of the first area. Only the entry in the reply's
   dictionary ties the two together. */
static void Discuss(QOX_PDFDoc doc, QOX_Page page, const double* corners, const char* question, const char* answer) {
  QOX_Annot note = AddNote(doc, page, corners[0], corners[5]), reply = AddNote(doc, page, corners[0], corners[5]);
  QOX_Obj note_dictionary, reply_dictionary, link;
  Write(note, "Reader", question);
  Write(reply, "Author", answer);
  Check(QOX_AnnotGetSDFObj(note, &note_dictionary));
  Check(QOX_AnnotGetSDFObj(reply, &reply_dictionary));
  Check(QOX_ObjPut(reply_dictionary, "IRT", note_dictionary, &link)); /* "in reply to" */
  Check(QOX_AnnotRefreshAppearance(note));
  Check(QOX_AnnotRefreshAppearance(reply));
}

int main(int argc, char** argv) {
  if (argc != 6) return Usage(argv[0], "DOCUMENT WORDS NOTE ANSWER RESULT");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString words = Text(argv[2]), text = Text(""), around = Text("");
  QOX_TextSearch search;
  QOX_Highlights found;
  bool begun;
  int32_t number, code;
  int hits = 0;
  Check(QOX_TextSearchCreate(&search));
  Check(QOX_HighlightsCreate(&found));
  Check(QOX_TextSearchBegin(search, doc, words, QOX_TextSearchHighlight, 0, 0, &begun));
  /* Nothing in the loop changes begun; the loop ends at the first code other than
     QOX_TextSearchFound. */
  while (begun) {
    Check(QOX_TextSearchRun(search, &number, text, around, found, &code));
    if (code != QOX_TextSearchFound) break;
    QOX_Page page;
    const double* corners;
    uint32_t count;
    Check(QOX_PDFDocGetPage(doc, (uint32_t)number, &page));
    Check(QOX_HighlightsBegin(found, doc));
    Check(QOX_HighlightsGetCurrentQuads(found, &corners, &count));
    /* This comes before the count, so a hit without areas isn't counted and the note waits for the
       next one. */
    if (!count) continue;
    Write(Highlight(doc, page, corners, count), "Reader", "");
    if (hits++ == 0) Discuss(doc, page, corners, argv[3], argv[4]);
  }
  printf("%d highlighted\n", hits);
  Save(doc, argv[5]);
  Check(QOX_HighlightsDestroy(found));
  Check(QOX_TextSearchDestroy(search));
  Check(QOX_UStringDestroy(around));
  Check(QOX_UStringDestroy(text));
  Check(QOX_UStringDestroy(words));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
