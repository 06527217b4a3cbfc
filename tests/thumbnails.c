/* Small pictures of pages within the document itself, for viewers that open it over a network. */
#define _POSIX_C_SOURCE 200809L /* mkstemp */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_Image.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_SecurityHandler.h"
#include "sample.h"

/* Red from 10 to 30 and 10 to 20 */
static const char kPage[] =
    "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 100 50] /Contents 4 0 R /Resources <<>>>> endobj\n"
    "4 0 obj <</Length 24>> stream\n1 0 0 rg 10 10 20 10 re f\nendstream endobj\ntrailer <</Root 1 0 R /Size 5>>\n";

/* The pixels of the first page's thumbnail, and whether its red is where the page has it. */
static void CheckThumbnail(QOX_PDFDoc doc, int32_t expected_width) {
  /* Static because 1024 * 512 * 3 = 1572864 bytes are much for a stack. It just holds the larger
     of the two thumbnails checked. */
  static uint8_t pixels[1024 * 512][3];
  QOX_Page page;
  QOX_Obj thumb;
  QOX_Filter rgb;
  QOX_FilterReader reader;
  int32_t width = 0, height = 0;
  uint64_t size = 0;
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_PageGetThumb(page, &thumb));
  OK(QOX_ImageGetImageWidth(thumb, &width));
  OK(QOX_ImageGetImageHeight(thumb, &height));
  /* The page is 100 by 50, so the height is half the width. */
  CHECK(width == expected_width && height == width / 2);
  OK(QOX_FilterCreateImage2RGB(thumb, &rgb));
  OK(QOX_FilterReaderCreate(rgb, &reader));
  OK(QOX_FilterReaderRead(reader, pixels[0], sizeof pixels, &size));
  CHECK(size == 3u * (uint64_t)width * (uint64_t)height);
  /* Image rows run from the top, page coordinates from the bottom: 10 to 20 on a page 50 high is
     rows 30 to 40. For a width of 100 this takes row 50 * 7 / 10 = 35 and column 20, amid the red,
     and the next line takes row 5, above it. An upside-down picture would have its red in rows 10
     to 20 and fail. */
  const uint8_t* red = pixels[height * 7 / 10 * width + width / 5];
  const uint8_t* white = pixels[height / 10 * width + width / 5];
  CHECK(red[0] > 250 && red[1] < 5 && red[2] < 5 && white[1] > 250);
  /* The reader draws on the filter, so it goes first. */
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(rgb));
}

static void MakesThumbnails(QOX_PDFDoc doc) {
  char path[] = "/tmp/thumbnailsXXXXXX";
  bool linearized = false;
  QOX_PDFDoc saved;
  QOX_SecurityHandler handler;
  CHECK(QOX_PDFDocGenerateThumbnails(doc, UINT32_MAX));
  OK(QOX_PDFDocGenerateThumbnails(doc, 100));
  CheckThumbnail(doc, 100);

  close(mkstemp(path));
  const QOX_UString name = String(path), password = String("secret");
  OK(QOX_PDFDocSaveViewerOptimized(doc, name, NULL));
  OK(QOX_PDFDocCreateFromUFilePath(name, &saved));
  OK(QOX_PDFDocIsLinearized(saved, &linearized));
  CHECK(linearized);
  /* The document had a thumbnail 100 wide when it was saved, so saving for viewers has put a
     larger one in its place. */
  CheckThumbnail(saved, 1024);

  OK(QOX_SecurityHandlerCreateDefault(&handler));
  OK(QOX_SecurityHandlerChangeUserPasswordUString(handler, password));
  OK(QOX_PDFDocSetSecurityHandler(saved, handler));
  FAILS(QOX_PDFDocSaveViewerOptimized(saved, name, NULL), "Remove the password security first.");
  OK(QOX_PDFDocDestroy(saved));
  OK(QOX_UStringDestroy(name));
  OK(QOX_UStringDestroy(password));
  unlink(path);
}

int main(void) {
  QOX_PDFDoc doc;
  /* sizeof counts the zero that ends the string, which isn't part of the PDF. */
  OK(QOX_SDFDocCreateFromMemoryBuffer((const uint8_t*)kPage, sizeof kPage - 1, &doc));
  MakesThumbnails(doc);
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
