/* Form data and comments apart from their document, and looks as text. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include "lumosa/QOX_Annot.h"
#include "lumosa/QOX_FDFDoc.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_Vector.h"
#include "sample.h"

/* Destroys the text it is given, so a result can be passed straight in. The buffer is static and
   overwritten by each call. */
static int Contains(QOX_UString text, const char* expected) {
  static char utf8[20000];
  uint32_t length;
  OK(QOX_UStringConvertToUtf8(text, utf8, sizeof utf8, true, &length));
  OK(QOX_UStringDestroy(text));
  return strstr(utf8, expected) != NULL;
}

static void ListFields(void) {
  QOX_FDFDoc fdf;
  QOX_FDFField field;
  QOX_Iterator at;
  QOX_UString name = String("a.b"), value = String("1"), text;
  bool has_more;
  void* current;
  OK(QOX_FDFDocCreate(&fdf));
  OK(QOX_FDFDocFieldCreateFromString(fdf, name, 3, value, &field));
  OK(QOX_FDFDocGetFieldIteratorBegin(fdf, &at));
  OK(QOX_IteratorHasNext(at, &has_more));
  CHECK(has_more);
  OK(QOX_IteratorCurrent(at, &current));
  /* The name comes back whole, with its dot, not just as its last part. */
  OK(QOX_FDFFieldGetName(current, &text));
  CHECK(Contains(text, "a.b"));
  OK(QOX_IteratorDestroy(at));

  /* A number where the option wants another type; the error must name the option. */
  const QOX_OptionBase wrong = {"{\"WriteImagedata\": 1}", QOX_OptionJSON};
  FAILS(QOX_FDFDocSaveAsXFDFAsStringWithOptions(fdf, &wrong, &text), "Wrong WriteImagedata Type!");
  OK(QOX_FDFDocSaveAsXFDFAsStringWithOptions(fdf, NULL, &text));
  CHECK(Contains(text, "<value>1</value>"));
  const QOX_SDFDoc doc = NewDocument();
  /* The closing brace is left out, so the parser's own message is expected. */
  const QOX_OptionBase cut_off = {"{\"Force\": true", QOX_OptionJSON};
  FAILS(QOX_PDFDocMergeXFDFString((QOX_PDFDoc)doc, text, &cut_off), "Missing a comma or '}' after an object member.");
  OK(QOX_SDFDocDestroy(doc));
  OK(QOX_UStringDestroy(name));
  OK(QOX_UStringDestroy(value));
  OK(QOX_FDFDocDestroy(fdf));
}

/* A stamp whose look is a page of another document */
static void ShowPageAsStamp(void) {
  /* Pages count from 0 here but from 1 in QOX_PDFDocGetPage, so the stamp lands on page 1. The
     apref names object 3 of look.pdf, which is the page's object in the other document. */
  static const char xfdf[] =
      "<xfdf><annots><stamp page='0' rect='1,1,9,9' name='s'><apref objnum='3' gennum='0' x='0' y='0' "
      "file-name='look.pdf'/></stamp></annots></xfdf>";
  static const char content[] = "0 0 9 9 re f";
  const QOX_SDFDoc doc = NewDocument(), look = NewDocument();
  QOX_UString name = String("look.pdf"), text = String(xfdf);
  /* The name ties the document to the file-name in the XFDF, so the two must be the same text. */
  const QOX_AppearanceDoc looks = {(QOX_PDFDoc)look, name};
  QOX_FDFDoc fdf;
  QOX_Vector changes;
  QOX_Page page;
  QOX_Annot annot;
  QOX_Obj stream, contents;
  uint32_t count;
  OK(QOX_PDFDocGetPage((QOX_PDFDoc)look, 1, &page));
  OK(QOX_SDFDocCreateIndirectStream(look, (const uint8_t*)content, sizeof content - 1, NULL, &stream));
  /* The page needs something to draw before it is taken as a look, so the content goes in first. */
  OK(QOX_ObjPut(page, "Contents", stream, &contents));
  OK(QOX_FDFDocCreateFromXFDF(text, &fdf));
  OK(QOX_PDFDocFDFUpdateAppearanceDocs((QOX_PDFDoc)doc, fdf, &looks, 1, &changes));
  OK(QOX_VectorGetSize(changes, &count));
  CHECK(count == 0); /* these are of the document itself */
  OK(QOX_VectorDestroy(changes));
  OK(QOX_PDFDocGetPage((QOX_PDFDoc)doc, 1, &page));
  /* Annotations count from 0, and the stamp is the first one on the page. */
  OK(QOX_PageGetAnnot(page, 0, &annot));
  OK(QOX_AnnotGetAppearance(annot, 0, NULL, &stream));
  CHECK(stream != NULL);
  OK(QOX_UStringDestroy(text));

  /* Takes the page by object and generation number, not by its place, and gives XML in base64. */
  OK(QOX_ConvertPageToAnnotAppearance((QOX_PDFDoc)look, 3, 0, NULL, &text));
  CHECK(Contains(text, "PD94bWw")); /* "<?xml" */
  OK(QOX_ConvertPageToAnnotAppearance((QOX_PDFDoc)look, 1, 0, NULL, &text));
  OK(QOX_UStringGetLength(text, &count));
  /* For object 1 the call succeeds with an empty text instead of failing. */
  CHECK(count == 0);
  OK(QOX_UStringDestroy(text));
  OK(QOX_UStringDestroy(name));
  OK(QOX_FDFDocDestroy(fdf));
  /* Both documents are destroyed last, after the form data and the name used with them. */
  OK(QOX_SDFDocDestroy(doc));
  OK(QOX_SDFDocDestroy(look));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  ListFields();
  ShowPageAsStamp();
  OK(QOX_LumosaTerminate());
  /* Any number of failures gives an exit status of 1. */
  return failures != 0;
}
