/* Documents that are built of paragraphs. */
#define _POSIX_C_SOURCE 200809L /* popen, mkdtemp */
#include "lumosa/QOX_FlowDocument.h"

#include <math.h>
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_ContentElement.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_List.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PDFDocGenerator.h"
#include "lumosa/QOX_Paragraph.h"
#include "lumosa/QOX_Table.h"
#include "lumosa/QOX_TextRun.h"
#include "sample.h"

/* The string is destroyed as soon as the paragraph exists, so the text has to outlast it until the
   document is paginated. The paragraph returned is not destroyed by itself; these tests destroy
   only the document. */
static QOX_Paragraph Add(QOX_FlowDocument doc, const char* text) {
  QOX_Paragraph paragraph = NULL;
  const QOX_UString string = String(text);
  OK(QOX_FlowDocumentAddParagraphWithText(doc, string, &paragraph));
  OK(QOX_UStringDestroy(string));
  return paragraph;
}

/* Works like Add, but puts the text at the end of a paragraph that exists, as a run of its own
   that can be styled apart from the rest. */
static QOX_TextRun AddText(QOX_Paragraph paragraph, const char* text) {
  QOX_TextRun run = NULL;
  const QOX_UString string = String(text);
  OK(QOX_ParagraphAddText(paragraph, string, &run));
  OK(QOX_UStringDestroy(string));
  return run;
}

/* Of a word on a page, in points from the left: its left end, or its right one. */
static double Find(const char* boxes, const char* word, const char* side) {
  /* The signs around the word make it match only as the whole content of an element: ">stop<" does
     not match "stopped". */
  char mark[50];
  snprintf(mark, sizeof mark, ">%s<", word);
  const char *found = strstr(boxes, mark), *line = found;
  CHECK(found);
  while (line && line > boxes && *line != '\n') --line;
  /* The search starts at the beginning of the word's own line, because its coordinates stand in
     front of the word and those of other words come earlier. */
  const char* value = line ? strstr(line, side) : NULL;
  /* Skips the name of the side and the two characters =" behind it: in xMin="70.0" the number
     starts at offset 6. The result is -1 when the word or the side is missing, which no caller
     expects as a place. */
  return value ? atof(value + strlen(side) + 2) : -1;
}

static void Letter(void) {
  QOX_FlowDocument doc = NULL;
  QOX_PDFDoc pages = NULL;
  OK(QOX_FlowDocumentCreate(&doc));
  OK(QOX_FlowDocumentSetDefaultPageSize(doc, 420, 595));
  /* The checks at the end rest on the first number as the left margin, 50, and the third as the
     right one, 70; they differ so that mixing them up shows. */
  OK(QOX_FlowDocumentSetDefaultMargins(doc, 50, 50, 70, 50));

  QOX_Paragraph paragraph = Add(doc, "Heading");
  OK(QOX_ParagraphSetJustificationMode(paragraph, QOX_JustifyEnd));
  OK(QOX_TextStyledElementSetBold(paragraph, true));
  OK(QOX_TextStyledElementSetBackgroundColor(paragraph, 220, 230, 255));
  OK(QOX_ParagraphSetBorder(paragraph, 2, 0, 0, 128));
  paragraph = Add(doc, "Indented\tstop");
  OK(QOX_ParagraphSetTextIndent(paragraph, 20));
  OK(QOX_ParagraphAddTabStop(paragraph, 150));
  OK(QOX_TextStyledElementSetTextColor(AddText(paragraph, " red"), 255, 0, 0));
  OK(QOX_FlowDocumentPaginateToPDF(doc, &pages));
  /* The pages are saved only after this, so they must not depend on the document that they were
     made from. */
  OK(QOX_FlowDocumentDestroy(doc));

  OK(Save(pages, "letter.pdf", 0));
  OK(QOX_PDFDocDestroy(pages));
  CHECK(strstr(Run("qpdf --check letter.pdf"), "No syntax"));
  /* Bold text needs another font, so the style shows in the name of a font in the file. */
  CHECK(strstr(Run("pdffonts letter.pdf"), "Bold"));
  const char* boxes = Run("pdftotext -bbox letter.pdf -");
  /* Aligned to the end, the heading stops at the right margin: 420 - 70 = 350. */
  CHECK(fabs(Find(boxes, "Heading", "xMax") - 350) < 0.5);
  /* The indent is added to the left margin: 50 + 20 = 70. The tab stop is counted from the margin
     too and not from the indented text: 50 + 150 = 200. */
  CHECK(fabs(Find(boxes, "Indented", "xMin") - 70) < 0.5);
  CHECK(fabs(Find(boxes, "stop", "xMin") - 200) < 0.5);
}

static void Elements(void) {
  QOX_FlowDocument doc = NULL;
  QOX_ContentNode body = NULL, other = NULL;
  QOX_Iterator iterator = NULL;
  double value = -1;
  bool flag = true;
  OK(QOX_FlowDocumentCreate(&doc));
  const QOX_Paragraph first = Add(doc, "a"), second = Add(doc, "b");
  OK(QOX_ParagraphSetSpaceAfter(first, 12.5));
  OK(QOX_ParagraphGetSpaceAfter(first, &value));
  CHECK(value == 12.5);
  OK(QOX_ParagraphGetSpaceAfter(second, &value)); /* they began with one format */
  CHECK(value == 0);
  /* No tab stop was added to this paragraph, so 4320 is what it reports by default. */
  OK(QOX_ParagraphGetNextTabStop(first, 100, &value));
  CHECK(value == 4320);
  FAILS(QOX_ParagraphSetJustificationMode(first, 4), "Paragraph Justification Mode is invalid");

  OK(QOX_FlowDocumentGetBody(doc, &body));
  /* Set on the body after both paragraphs were made, this has to reach a run two levels below, one
     that has no setting of its own. */
  OK(QOX_TextStyledElementSetItalic(body, true));
  OK(QOX_ContentNodeGetContentNodeIterator(second, &iterator));
  void* current = NULL;
  OK(QOX_IteratorCurrent(iterator, &current));
  /* The iterator hands out a pointer to the element, not the element itself, so the handle is
     copied out before the iterator is destroyed. */
  const QOX_TextRun run = *(QOX_TextRun*)current;
  OK(QOX_IteratorDestroy(iterator));
  OK(QOX_TextStyledElementIsItalic(run, &flag));
  CHECK(flag);
  /* Asking whether an element is a paragraph succeeds with null when it is not; using it as one,
     two lines on, is an error. */
  OK(QOX_ContentElementAsParagraph(run, &other));
  CHECK(!other);
  FAILS(QOX_ParagraphSetSpaceAfter(run, 1), "self is not a paragraph");
  OK(QOX_FlowDocumentDestroy(doc));
}

/* Hands the item back through the pointer, because some callers go on to nest a list in it or add
   a second paragraph. */
static void AddItem(QOX_List list, const char* text, QOX_ListItem* item) {
  QOX_Paragraph paragraph = NULL;
  const QOX_UString string = String(text);
  OK(QOX_ListAddItem(list, item));
  OK(QOX_ListItemAddParagraphWithText(*item, string, &paragraph));
  OK(QOX_UStringDestroy(string));
}

static void Lists(void) {
  QOX_FlowDocument doc = NULL;
  QOX_List list = NULL, inner = NULL, found = NULL;
  QOX_ListItem first = NULL, second = NULL, item = NULL;
  QOX_Paragraph more = NULL;
  QOX_PDFDoc pages = NULL;
  uint32_t number = 0;
  const QOX_UString dot = String(".");
  OK(QOX_FlowDocumentCreate(&doc));
  OK(QOX_FlowDocumentAddList(doc, &list));
  OK(QOX_ListSetNumberFormat(list, QOX_NumberDecimal, dot, false));
  AddItem(list, "one", &first);
  AddItem(list, "two", &second);
  OK(QOX_ListItemAddList(second, &inner));
  /* The last argument, true here and false for the outer list, puts the outer number in front: the
     items become "2.a." and "2.b." rather than "a." and "b.". */
  OK(QOX_ListSetNumberFormat(inner, QOX_NumberLowerLetter, dot, true));
  AddItem(inner, "inside", &item);
  AddItem(inner, "behind", &item);
  AddItem(list, "three", &item);
  OK(QOX_ListItemAddParagraph(first, &more)); /* comes in front of the second one */
  AddText(more, "more");
  /* The variable was used for the inner items before and now holds "three", the third item of the
     outer list; the index counts from 0. */
  OK(QOX_ListItemGetItemIndex(item, &number));
  CHECK(number == 2);
  OK(QOX_ListGetIndentationLevel(inner, &number));
  CHECK(number == 1);
  OK(QOX_ContentElementAsList(more, &found));
  CHECK(!found);
  Add(doc, "between");
  /* The paragraph in between has ended the list on the page. Continued, it goes on with "4."
     instead of starting a second list at "1.". */
  OK(QOX_ListContinueList(list));
  AddItem(list, "four", &item);

  OK(QOX_FlowDocumentPaginateToPDF(doc, &pages));
  OK(QOX_FlowDocumentDestroy(doc));
  OK(QOX_UStringDestroy(dot));
  OK(Save(pages, "lists.pdf", 0));
  OK(QOX_PDFDocDestroy(pages));
  /* Line ends become spaces and runs of spaces shrink to one, so that the whole order of items can
     be compared as one string. */
  const char* text = Run("pdftotext -raw lists.pdf - | tr '\\n' ' ' | tr -s ' '");
  CHECK(strstr(text, "1. one more 2. two 2.a. inside 2.b. behind 3. three between 4. four"));
  /* The first item has two LBody, for "one" and "more"; the second has one, and then the inner
     list with its own L and LI. */
  CHECK(strstr(Run("pdfinfo -struct lists.pdf | sed 's/(block)//' | tr -d ' \\n'"), "LLILBodyLBodyLILBodyLLILBody"));
}

static void Tables(void) {
  QOX_FlowDocument doc = NULL;
  QOX_Table table = NULL;
  QOX_TableRow row = NULL;
  QOX_TableCell cell = NULL;
  QOX_Paragraph paragraph = NULL;
  QOX_PDFDoc pages = NULL;
  uint32_t count = 0;
  double value = 0;
  OK(QOX_FlowDocumentCreate(&doc));
  OK(QOX_FlowDocumentAddTable(doc, &table));
  /* Makes three rows of three cells, "ta" to "ti" in reading order; a new row begins at 0, 3 and
     6. */
  for (int i = 0; i < 9; ++i) {
    char text[] = {'t', (char)('a' + i), 0};
    if (i % 3 == 0) OK(QOX_TableAddTableRow(table, &row));
    OK(QOX_TableRowAddTableCell(row, &cell));
    OK(QOX_TableCellSetBorder(cell, 1, 0, 0, 0));
    const QOX_UString string = String(text);
    OK(QOX_TableCellAddParagraphWithText(cell, string, &paragraph));
    OK(QOX_UStringDestroy(string));
  }
  /* After the loop this is still the last cell, "ti", so the width goes to the third column. */
  OK(QOX_TableCellSetWidth(cell, 100));
  OK(QOX_TableCellGetWidth(cell, &value));
  CHECK(value == 100);
  /* The column comes before the row, as the two range errors below confirm, so this is "td".
     Merged with its neighbour to the right, it also holds the paragraph "te". */
  OK(QOX_TableGetTableCell(table, 0, 1, &cell));
  OK(QOX_TableCellMergeCellsRight(cell, 1, &cell));
  OK(QOX_TableCellSetHorizontalAlignment(cell, QOX_AlignEnd));
  FAILS(QOX_TableCellSetVerticalAlignment(cell, 4), "Table Cell Justification Mode is invalid");
  FAILS(QOX_TableGetTableCell(table, 3, 0, &cell), "column number is out of table range");
  FAILS(QOX_TableGetTableCell(table, 0, 3, &cell), "row number is out of table range");
  FAILS(QOX_TableAddTableRow(paragraph, &row), "self is not a table");
  OK(QOX_TableGetNumColumns(table, &count));
  CHECK(count == 3);

  OK(QOX_FlowDocumentPaginateToPDF(doc, &pages));
  OK(QOX_FlowDocumentDestroy(doc));
  OK(Save(pages, "table.pdf", 0));
  OK(QOX_PDFDocDestroy(pages));
  const char* boxes = Run("pdftotext -bbox table.pdf -");
  /* The first two columns are 184 wide each and the text starts 72 from the left; half of the
     border of 1 adds 0.5, so "tb" begins at 256.5. The merged cell covers both columns, so "te"
     ends at 72 + 368 - 0.5 = 439.5. */
  CHECK(fabs(Find(boxes, "tb", "xMin") - (72 + 184 + 0.5)) < 0.1);
  CHECK(fabs(Find(boxes, "te", "xMax") - (72 + 368 - 0.5)) < 0.5);
  CHECK(strstr(Run("pdfinfo -struct table.pdf | sed 's/(block)//' | tr -d ' \\n'"),
               "TableTRTDPTDPTDPTRTD:/ColSpan2PPTDP"));
}

/* Destroys the paper that it is given, so each call needs a fresh one. The answer is the text that
   grep prints, with its line end. */
static const char* Count(QOX_PDFDoc paper, const char* what) {
  char command[100];
  OK(Save(paper, "paper.pdf", 0));
  OK(QOX_PDFDocDestroy(paper));
  CHECK(strstr(Run("pdfinfo paper.pdf"), " 144 x 72 pts"));
  /* The qdf form has its content streams uncompressed, so lines that end in the operator can be
     counted; -a makes grep treat the file as text. */
  snprintf(command, sizeof command, "qpdf --qdf paper.pdf - | grep -ac ' %s$'", what);
  return Run(command);
}

static void Papers(void) {
  QOX_PDFDoc paper = NULL;
  OK(QOX_PDFDocGeneratorGenerateBlankPaperDoc(2, 1, 1, 0.5, 0, &paper));
  CHECK(strcmp(Count(paper, "re"), "1\n") == 0);
  OK(QOX_PDFDocGeneratorGenerateGridPaperDoc(2, 1, 0.25, 1, 0, 0, 1, 1, 1, 1, &paper));
  /* Lines lie only inside the paper: 2 / 0.25 gives 7 upright ones, 1 / 0.25 gives 3 level ones,
     10 in all. The dotted paper below has 7 * 3 = 21 dots at the same distance. */
  CHECK(strcmp(Count(paper, "l"), "10\n") == 0);
  OK(QOX_PDFDocGeneratorGenerateGraphPaperDoc(2, 1, 0.25, 1, 2, 0, 0, 0, 1, 1, 1, 1, &paper));
  CHECK(strcmp(Count(paper, "w"), "1\n") == 0);
  OK(QOX_PDFDocGeneratorGenerateLinedPaperDoc(2, 1, 0.25, 1, 0, 0, 1, 0.25, 1, 0, 0, 1, 0, 0, 1, 1, 1, 0, 0, &paper));
  CHECK(strcmp(Count(paper, "l"), "5\n") == 0);
  OK(QOX_PDFDocGeneratorGenerateMusicPaperDoc(2, 1, 0.1, 1, 4, 1, 0, 0, 0, 1, 1, 1, &paper));
  CHECK(strcmp(Count(paper, "l"), "5\n") == 0);
  OK(QOX_PDFDocGeneratorGenerateDottedPaperDoc(2, 1, 0.25, 5, 0, 0, 0, 1, 1, 1, &paper));
  CHECK(strcmp(Count(paper, "c"), "84\n") == 0); /* four curves a dot */
  OK(QOX_PDFDocGeneratorGenerateIsometricDottedPaperDoc(2, 1, 0.25, 5, 0, 0, 0, 1, 1, 1, &paper));
  CHECK(strcmp(Count(paper, "c"), "112\n") == 0);
  FAILS(QOX_PDFDocGeneratorGenerateDottedPaperDoc(200, 200, 0, 5, 0, 0, 0, 1, 1, 1, &paper),
        "The pattern is too fine for the paper");
  /* Comparisons of NAN with a limit are false, so a test for "too small" or "too large" alone
     would let it through. */
  FAILS(QOX_PDFDocGeneratorGenerateBlankPaperDoc(NAN, 1, 1, 1, 1, &paper), "The size of the paper is out of range");
}

int main(void) {
  char folder[] = "/tmp/flowdocumentXXXXXX";
  /* The tests use bare file names, in Save as well as in shell commands, so both must work in this
     folder. */
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  OK(QOX_LumosaInitialize(NULL));
  Letter();
  Elements();
  Lists();
  Tables();
  Papers();
  OK(QOX_LumosaTerminate());
  CHECK(system("rm -r \"$PWD\"") == 0);
  /* The count itself is not returned, since an exit status keeps only eight bits and 256 failures
     would look like none. */
  return failures != 0;
}
