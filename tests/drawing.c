/* Pages as pictures: what is where, in every size, rotation, format and part. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PDFRasterizer.h"
#include "sample.h"

/* Red from 10 to 30 and 10 to 20; a blue annotation, which is turned, from 60 to 80 and 10 to 30. */
static const char kPage[] =
    "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 100 50] /Contents 4 0 R /Resources <<>> /Annots [5 0 R]>> "
    "endobj\n"
    "4 0 obj <</Length 24>> stream\n1 0 0 rg 10 10 20 10 re f\nendstream endobj\n"
    "5 0 obj <</Type /Annot /Subtype /Stamp /Rect [60 10 80 30] /F 0 /AP <</N 6 0 R>>>> endobj\n"
    "6 0 obj <</Type /XObject /Subtype /Form /BBox [0 0 2 1] /Matrix [0 1 -1 0 0 0] /Length 22>> "
    "stream\n0 0 1 rg 0 0 1 1 re f \nendstream endobj\n"
    "trailer <</Root 1 0 R /Size 7>>\n";

typedef struct {
  QOX_PDFDraw draw;
  const uint8_t* pixels;
  uint32_t width, height, stride;
} Picture;

static void Draw(Picture* picture, QOX_Page page, uint32_t format) {
  double dpi;
  OK(QOX_PDFDrawGetBitmap(picture->draw, page, &picture->width, &picture->height, &picture->stride, &dpi, format, false,
                          &picture->pixels));
}

/* As 0xRRGGBB, of a picture in RGB. */
static uint32_t At(const Picture* picture, uint32_t x, uint32_t y) {
  const uint8_t* pixel = picture->pixels + y * picture->stride + 3 * x;
  return (uint32_t)(pixel[0] << 16 | pixel[1] << 8 | pixel[2]);
}

enum { kRed = 0xFF0000, kBlue = 0x0000FF, kWhite = 0xFFFFFF };

static void DrawsPlaces(QOX_Page page) {
  static const struct {
    int32_t width, height;
    uint32_t rotation;
    QOX_Rect clip;
    uint32_t expected_width, red_x, red_y, blue_x, blue_y, white_x, white_y;
  } cases[] = {
      {100, 0, QOX_PageRotate0, {0, 0, 100, 50, NULL}, 100, 10, 39, 79, 39, 79, 29},
      {200, 100, QOX_PageRotate0, {0, 0, 100, 50, NULL}, 200, 59, 60, 120, 60, 9, 60},
      {0, 100, QOX_PageRotate90, {0, 0, 100, 50, NULL}, 50, 10, 29, 10, 79, 21, 10},
      {100, 50, QOX_PageRotate180, {0, 0, 100, 50, NULL}, 100, 89, 10, 20, 10, 20, 20},
      {40, 40, QOX_PageRotate0, {50, 0, 90, 40, NULL}, 40, 40, 40, 10, 29, 5, 29},
  };
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    Picture picture;
    OK(QOX_PDFDrawCreate(72, &picture.draw));
    OK(QOX_PDFDrawSetImageSize(picture.draw, cases[i].width, cases[i].height, true));
    OK(QOX_PDFDrawSetRotate(picture.draw, cases[i].rotation));
    OK(QOX_PDFDrawSetClipRect(picture.draw, &cases[i].clip));
    Draw(&picture, page, QOX_PDFDrawRGB);
    CHECK(picture.width == cases[i].expected_width);
    if (cases[i].red_x < picture.width) CHECK(At(&picture, cases[i].red_x, cases[i].red_y) == kRed);
    CHECK(At(&picture, cases[i].blue_x, cases[i].blue_y) == kBlue);
    CHECK(At(&picture, cases[i].white_x, cases[i].white_y) == kWhite);
    if (failures) fprintf(stderr, "in case %zu\n", i);
    OK(QOX_PDFDrawDestroy(picture.draw));
  }
}

static void DrawsFormats(QOX_Page page) {
  static const struct {
    uint32_t format, size;
    uint8_t red[4], paper[4];
  } cases[] = {
      {QOX_PDFDrawRGBA, 4, {255, 0, 0, 255}, {0, 0, 0, 0}},
      {QOX_PDFDrawBGRA, 4, {0, 0, 255, 255}, {0, 0, 0, 0}},
      {QOX_PDFDrawRGB, 3, {255, 0, 0}, {255, 255, 255}},
      {QOX_PDFDrawBGR, 3, {0, 0, 255}, {255, 255, 255}},
      {QOX_PDFDrawGray, 1, {76}, {255}},
      {QOX_PDFDrawGrayAlpha, 2, {76, 255}, {0, 0}},
  };
  Picture picture;
  OK(QOX_PDFDrawCreate(72, &picture.draw));
  OK(QOX_PDFDrawSetPageTransparent(picture.draw, true));
  OK(QOX_PDFDrawSetDrawAnnotations(picture.draw, false));
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    Draw(&picture, page, cases[i].format);
    const uint8_t* row = picture.pixels + 35 * picture.stride;
    CHECK(!memcmp(row + 15 * cases[i].size, cases[i].red, cases[i].size));
    CHECK(!memcmp(row + 70 * cases[i].size, cases[i].paper, cases[i].size));
  }
  OK(QOX_PDFDrawDestroy(picture.draw));
}

/* Step by step, upside down in memory, over what was there. */
static void DrawsOverBitmap(QOX_Page page) {
  static uint8_t bitmap[50][100][4];
  const QOX_Matrix2D device = {1, 0, 0, -1, 0, 50};
  QOX_PDFRasterizer rasterizer;
  QOX_ChunkRenderer renderer;
  bool more = true, cancel = true;
  memset(bitmap, 128, sizeof bitmap);
  for (int y = 0; y < 50; ++y) bitmap[y][50][1] = 7;
  OK(QOX_PDFRasterizerCreate(0, &rasterizer));
  OK(QOX_PDFRasterizerRasterizeToMemory(rasterizer, page, bitmap, 100, 50, -400, 4, false, &device, NULL, NULL, NULL));
  CHECK(bitmap[15][15][2] == 255 && bitmap[15][15][3] == 255 && bitmap[35][15][2] == 128 && bitmap[15][50][1] == 7);

  memset(bitmap, 0, sizeof bitmap);
  FAILS(QOX_PDFRasterizerGetChunkRenderer(rasterizer, page, bitmap, 100, 50, 0, 3, false, &device, NULL, NULL, NULL,
                                          &renderer),
        "The rasterizer supports only BGRA and CMYKA format.");
  OK(QOX_PDFRasterizerGetChunkRenderer(rasterizer, page, bitmap, 100, 50, 0, 4, false, &device, NULL, NULL, NULL,
                                       &renderer));
  OK(QOX_ChunkRendererRenderForTimePeriod(renderer, 0, &more));
  CHECK(more && bitmap[35][15][2] == 0);
  while (more) OK(QOX_ChunkRendererRenderNext(renderer, &more));
  CHECK(bitmap[35][15][2] == 255 && bitmap[35][70][0] == 255);
  OK(QOX_ChunkRendererDestroy(renderer));

  memset(bitmap, 0, sizeof bitmap);
  OK(QOX_PDFRasterizerRasterizeToMemory(rasterizer, page, bitmap, 100, 50, 0, 4, false, &device, NULL, NULL, &cancel));
  CHECK(bitmap[35][15][2] == 0);
  OK(QOX_PDFRasterizerDestroy(rasterizer));
}

/* Other programs read the files. */
static void WritesFiles(QOX_Page page) {
  char folder[] = "/tmp/drawingXXXXXX", path[60], command[300];
  static const char* const formats[] = {"PNG", "jpg", "TIFF", "bmp"};
  QOX_PDFDraw draw;
  CHECK(mkdtemp(folder));
  OK(QOX_PDFDrawCreate(144, &draw));
  for (size_t i = 0; i < sizeof formats / sizeof *formats; ++i) {
    snprintf(path, sizeof path, "%s/page.%s", folder, formats[i]);
    const QOX_UString name = String(path);
    OK(QOX_PDFDrawExport(draw, page, name, formats[i], NULL));
    OK(QOX_UStringDestroy(name));
    snprintf(command, sizeof command, "file %s", path);
    CHECK(strstr(Run(command), *formats[i] == 'T' ? "height=100" : *formats[i] == 'j' ? "200x100" : "200 x"));
  }
  const QOX_UString name = String(path);
  FAILS(QOX_PDFDrawExport(draw, page, name, "Jpg", NULL), "The specified file format is not supported.");
  OK(QOX_UStringDestroy(name));
  OK(QOX_PDFDrawDestroy(draw));
  snprintf(command, sizeof command, "rm -r %s", folder);
  Run(command);
}

int main(void) {
  QOX_PDFDoc doc;
  QOX_Page page;
  OK(QOX_SDFDocCreateFromMemoryBuffer((const uint8_t*)kPage, sizeof kPage - 1, &doc));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  DrawsPlaces(page);
  DrawsFormats(page);
  DrawsOverBitmap(page);
  WritesFiles(page);
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
