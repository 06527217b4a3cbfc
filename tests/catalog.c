/* What the catalog of a document offers, through the C interface. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_FileSpec.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "sample.h"

/* Tests what belongs to a document as a whole: page labels that follow their pages, entries of the
   catalog, and a signature whose bytes the caller supplies. Each of the three tests makes a
   document of its own and destroys it, so their order doesn't matter; they share just the failure
   count. Labels builds its pages by calls, while the other two hand a small PDF written as text to
   Open, which measures it with strlen, so that text can't contain zero bytes. */
static QOX_PDFDoc Open(const char* text) {
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreateFromBuffer((const uint8_t*)text, strlen(text), &doc));
  return doc;
}

/* The page is not among the document's pages yet; the caller has to push or insert it. */
static QOX_Page NewPage(QOX_PDFDoc doc) {
  const QOX_Rect box = {0, 0, 99, 99, NULL};
  QOX_Page page = NULL;
  OK(QOX_PDFDocPageCreate(doc, &box, &page));
  return page;
}

/* The labels of the pages, as they are told for each page. */
static void CheckLabels(QOX_PDFDoc doc, const char* expected) {
  /* Each title may take 20 bytes and is followed by a space, so the six pages used at most need no
     more than 126 of these 200. */
  char labels[200] = "";
  uint32_t count;
  OK(QOX_PDFDocGetPageCount(doc, &count));
  for (uint32_t page = 1; page <= count; ++page) {
    QOX_PageLabel label;
    QOX_UString title;
    uint32_t size;
    OK(QOX_PDFDocGetPageLabel(doc, page, &label));
    OK(QOX_PageLabelGetLabelTitle(&label, page, &title));
    /* The end is found anew for each page, because the title is written right there and the space
       after it. */
    char* end = labels + strlen(labels);
    OK(QOX_UStringConvertToUtf8(title, end, 20, true, &size));
    strcat(end, " ");
    OK(QOX_UStringDestroy(title));
  }
  if (strcmp(labels, expected)) fprintf(stderr, "labels %s instead of %s\n", labels, expected), ++failures;
}

/* Pages keep their labels when others come and go. */
static void Labels(void) {
  QOX_PDFDoc doc;
  QOX_PageLabel label;
  QOX_Iterator it;
  OK(QOX_PDFDocCreate(&doc));
  for (int i = 0; i < 5; ++i) OK(QOX_PDFDocPagePushBack(doc, NewPage(doc)));
  QOX_UString prefix = String("A-");
  OK(QOX_PageLabelCreate(doc, QOX_PageLabelDecimal, prefix, 1, &label));
  OK(QOX_UStringDestroy(prefix));
  /* The new labels start at page 4 and count from 1, so pages 4 and 5 become A-1 and A-2. */
  OK(QOX_PDFDocSetPageLabel(doc, 4, &label));
  CheckLabels(doc, "1 2 3 A-1 A-2 ");
  OK(QOX_PDFDocGetPageIterator(doc, 2, &it));
  /* The page goes in before page 2, so the prefixed range must shift from page 4 to page 5. */
  OK(QOX_PDFDocPageInsert(doc, it, NewPage(doc)));
  OK(QOX_IteratorDestroy(it));
  CheckLabels(doc, "1 2 3 4 A-1 A-2 ");
  /* Position 9 lies past the end, so pages 1 and 2 go last. The prefixed range then begins at page
     3, and the moved pages continue it as A-3 and A-4. */
  OK(QOX_PDFDocMovePages(doc, 9, doc, 1, 2, 0));
  CheckLabels(doc, "1 2 A-1 A-2 A-3 A-4 ");
  /* Page 5 lies inside the range that begins at page 3, yet the whole range goes and plain numbers
     run through to 6. */
  OK(QOX_PDFDocRemovePageLabel(doc, 5));
  CheckLabels(doc, "1 2 3 4 5 6 ");
  OK(QOX_PDFDocDestroy(doc));
}

static void Entries(void) {
  QOX_PDFDoc doc = Open(
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /StructTreeRoot <</Type /StructTreeRoot>>\n"
      "/MarkInfo <</Marked true>> /OCProperties <</OCGs [4 0 R] /D <<>>>> /AcroForm <</Fields [5 0 R]>>\n"
      "/NeedsRendering true /AA <</WP <</S /Named /N /LastPage>>>>>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj 3 0 obj <</Type /Page /Parent 2 0 R>> endobj\n"
      "4 0 obj <</Type /OCG /Name (layer)>> endobj 5 0 obj <</FT /Sig /T (s)>> endobj\n"
      "trailer <</Root 1 0 R /Size 6>>\n");
  bool yes, signatures, layers, xfa;
  QOX_Action before_printing, after_printing;
  QOX_Obj tree, groups, config, root, pages;
  OK(QOX_PDFDocIsTagged(doc, &yes));
  OK(QOX_PDFDocHasSignatures(doc, &signatures));
  /* A null result pointer is accepted without an error. */
  OK(QOX_PDFDocHasSignatures(doc, NULL));
  OK(QOX_PDFDocHasOC(doc, &layers));
  OK(QOX_PDFDocGetStructTree(doc, &tree));
  OK(QOX_PDFDocGetOCGs(doc, &groups));
  OK(QOX_PDFDocGetOCGConfig(doc, &config));
  CHECK(yes && signatures && layers && tree && groups && config);
  /* The form has no XFA entry; NeedsRendering in the catalog is what makes this true. */
  OK(QOX_PDFDocIsXFA(doc, &xfa));
  OK(QOX_PDFDocGetTriggerAction(doc, 20, &before_printing));
  OK(QOX_PDFDocGetTriggerAction(doc, 21, &after_printing));
  /* The additional actions hold just WP, so the second trigger gives null and no error. */
  CHECK(xfa && before_printing && !after_printing);
  OK(QOX_PDFDocIsXFA(NULL, &xfa));
  CHECK(!xfa);
  OK(QOX_PDFDocGetRoot(doc, &root));
  OK(QOX_PDFDocGetPages(doc, &pages));
  /* root is reused for the value of its Pages entry, which must be the same object that
     QOX_PDFDocGetPages gave. */
  OK(QOX_ObjFindObj(root, "Pages", &root));
  CHECK(root == pages);

  char path[] = "/tmp/lumosa_catalog_XXXXXX", command[100];
  QOX_FileSpec file;
  /* Just the unique name is needed, so the descriptor is closed at once. The empty file stays and
     is embedded below, before the saved document takes its place. */
  close(mkstemp(path));
  QOX_UString name = String(path), key = String("notes");
  OK(QOX_FileSpecCreate(doc, name, true, &file));
  OK(QOX_PDFDocAddFileAttachment(doc, key, file));
  OK(QOX_PDFDocSave(doc, name, 0));
  OK(QOX_UStringDestroy(name));
  OK(QOX_UStringDestroy(key));
  snprintf(command, sizeof command, "qpdf --list-attachments %s", path);
  CHECK(strstr(Run(command), "notes -> "));
  remove(path);
  OK(QOX_PDFDocDestroy(doc));
}

/* The caller signs a saved document: only the room for the signature changes. */
static void OwnSignature(void) {
  static const uint8_t signature[] = {0xAB, 0xCD, 0xEF};
  QOX_PDFDoc doc = Open(
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /AcroForm <</Fields [4 0 R 6 0 R]>>>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj 3 0 obj <</Type /Page /Parent 2 0 R>> endobj\n"
      "4 0 obj <</FT /Sig /T (s) /V 5 0 R>> endobj 5 0 obj <</Type /Sig /Contents <0000000000000000>>> endobj\n"
      "6 0 obj <</FT /Tx /T (t)>> endobj trailer <</Root 1 0 R /Size 7>>\n");
  QOX_DigitalSignatureField field, other;
  const uint8_t *data, *signed_data;
  uint64_t size, signed_size;
  char path[] = "/tmp/lumosa_signed_XXXXXX";
  close(mkstemp(path));
  QOX_UString name = String(path);
  /* Strings are written as hex digits, so the 8 bytes reserved in Contents take 16 digits that a
     signature can replace without moving anything. */
  OK(QOX_PDFDocSaveMemoryBuffer(doc, QOX_SDFDocSaveHexStrings | QOX_SDFDocSaveCompatible, &data, &size));
  /* A copy is kept for the comparison, since the document is written again below. */
  uint8_t* before = malloc(size);
  memcpy(before, data, size);
  OK(QOX_SDFDocGetObj(doc, 4, &field.mp_field_dict));
  OK(QOX_SDFDocGetObj(doc, 6, &other.mp_field_dict));
  FAILS(QOX_PDFDocSaveCustomSignature(doc, signature, 3, other, name), "not valid or not a Signature field");
  /* 3000 bytes can't fit into the 8 reserved. The array has just 3, so the refusal has to come
     before the signature is read. */
  FAILS(QOX_PDFDocSaveCustomSignature(doc, signature, 3000, field, name), "Insufficient space reserved");
  OK(QOX_PDFDocSaveCustomSignatureBuffer(doc, signature, 3, field, &signed_data, &signed_size));
  CHECK(signed_size == size);
  uint32_t changed = 0;
  /* Both sizes limit the loop, so it stays within the buffers even if the check above failed. */
  for (uint64_t i = 0; i < size && i < signed_size; ++i) changed += before[i] != signed_data[i];
  /* Three bytes make six hex digits, and none of those in AB CD EF is 0, so each differs from the
     zeros it replaces. A signature with a 0 digit would give a lower count. */
  CHECK(changed == 6);
  OK(QOX_PDFDocSaveCustomSignature(doc, signature, 3, field, name));
  QOX_Filter copy;
  OK(QOX_FilterCreateMemoryFilter(size, false, &copy));
  OK(QOX_PDFDocSaveCustomSignatureStream(doc, signature, 3, field, copy));
  uint64_t written;
  /* The stream must receive the whole document and not just the signature. */
  OK(QOX_FilterCount(copy, &written));
  CHECK(written == size);
  OK(QOX_FilterDestroy(copy));
  free(before);
  remove(path);
  OK(QOX_UStringDestroy(name));
  OK(QOX_PDFDocDestroy(doc));
}

int main(void) {
  Labels();
  Entries();
  OwnSignature();
  return failures != 0;
}
