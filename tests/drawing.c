/* Pages as pictures: what is where, in every size, rotation, format and part. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PDFRasterizer.h"
#include "lumosa/QOX_Vector.h"
#include "sample.h"

/* Red from 10 to 30 and 10 to 20; a blue annotation, which is turned, from 60 to 80 and 10 to 30. The second page has
 * spot inks from 0 to 10 and 10 to 20, a link and a form field; the third one a note, blue in its lower half. */
static const char kPage[] =
    "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /Hints [<<>> <</BPC 1 /Dither true>> <</ColorSpace /CMYK>> "
    "<</ColorSpace /Separation>> <</TileSize 99>>]>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R 7 0 R 14 0 R] /Count 3>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 100 50] /Contents 4 0 R /Resources <<>> /Annots [5 0 R]>> "
    "endobj\n"
    "4 0 obj <</Length 24>> stream\n1 0 0 rg 10 10 20 10 re f\nendstream endobj\n"
    "5 0 obj <</Type /Annot /Subtype /Stamp /Rect [60 10 80 30] /F 0 /AP <</N 6 0 R>>>> endobj\n"
    "6 0 obj <</Type /XObject /Subtype /Form /BBox [0 0 2 1] /Matrix [0 1 -1 0 0 0] /Length 22>> "
    "stream\n0 0 1 rg 0 0 1 1 re f \nendstream endobj\n"
    "7 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 40 20] /Contents 8 0 R /Annots [9 0 R 10 0 R] "
    "/Resources <</ColorSpace <</A 11 0 R /B 12 0 R>>>>>> endobj\n"
    "8 0 obj <</Length 54>> stream\n/A cs 0.8 scn 0 0 10 20 re f /B cs 1 scn 10 0 10 20 re f\nendstream endobj\n"
    "9 0 obj <</Type /Annot /Subtype /Link /Rect [20 0 30 20] /C [0 0 1] /Border [0 0 2]>> endobj\n"
    "10 0 obj <</Type /Annot /Subtype /Widget /FT /Tx /Ff 2 /T (f) /Rect [30 0 40 20]>> endobj\n"
    "11 0 obj [/Separation /HKS#2013#2FK /DeviceCMYK 13 0 R] endobj\n"
    "12 0 obj [/Separation /Alpha /DeviceCMYK 13 0 R] endobj\n"
    "13 0 obj <</FunctionType 2 /Domain [0 1] /C0 [0 0 0 0] /C1 [0 1 0 0] /N 1>> endobj\n"
    "14 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 50 50] /Annots [15 0 R]>> endobj\n"
    "15 0 obj <</Type /Annot /Subtype /Text /Rect [10 10 30 30] /AP <</N 6 0 R>>>> endobj\n"
    "trailer <</Root 1 0 R /Size 16>>\n";

/* The pixels come from the draw object and are not freed on their own. The caller creates and
   destroys `draw`; Draw fills in the rest. */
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
  /* Rows are a stride apart, which may be more than 3 * width. The bytes 222, 228, 255 become
     0xDEE4FF. */
  const uint8_t* pixel = picture->pixels + y * picture->stride + 3 * x;
  return (uint32_t)(pixel[0] << 16 | pixel[1] << 8 | pixel[2]);
}

enum { kRed = 0xFF0000, kBlue = 0x0000FF, kWhite = 0xFFFFFF };

static void DrawsPlaces(QOX_Page page) {
  /* Points at the edges of the areas, so that a shift by one pixel shows. Page coordinates go up
     and rows go down: red from 10 to 20 fills rows 30 to 39 of 50, which makes (10, 39) its lower
     left pixel. The annotation is blue only in its lower half, so (79, 39) is blue and (79, 29) is
     white. */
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
    /* A new object for each case, so that no size, rotation or clip carries over. A width of 0 is
       derived from the height: 100 high and turned by 90 degrees, the page is 50 wide. */
    OK(QOX_PDFDrawCreate(72, &picture.draw));
    OK(QOX_PDFDrawSetImageSize(picture.draw, cases[i].width, cases[i].height, true));
    OK(QOX_PDFDrawSetRotate(picture.draw, cases[i].rotation));
    OK(QOX_PDFDrawSetClipRect(picture.draw, &cases[i].clip));
    Draw(&picture, page, QOX_PDFDrawRGB);
    CHECK(picture.width == cases[i].expected_width);
    /* The last case shows only the part from 50 to 90, without the red. Its red_x of 40 lies
       outside the width of 40 and skips the check. */
    if (cases[i].red_x < picture.width) CHECK(At(&picture, cases[i].red_x, cases[i].red_y) == kRed);
    CHECK(At(&picture, cases[i].blue_x, cases[i].blue_y) == kBlue);
    CHECK(At(&picture, cases[i].white_x, cases[i].white_y) == kWhite);
    /* Failures add up, so once one has happened each later case is named too. The first one named
       is the one to look at. */
    if (failures) fprintf(stderr, "in case %zu\n", i);
    OK(QOX_PDFDrawDestroy(picture.draw));
  }
}

static void DrawsFormats(QOX_Page page) {
  /* Size is in bytes per pixel. Unpainted paper is all zero where the format has an alpha, and
     white where it has none, although the page is set to transparent. Red turns into gray as 0.299
     * 255, about 76. */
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
    /* At 72 dpi a pixel is a point. Row 35 crosses the red at 15 and the annotation at 70, which
       would be blue there, so finding paper shows that annotations are off. */
    const uint8_t* row = picture.pixels + 35 * picture.stride;
    CHECK(!memcmp(row + 15 * cases[i].size, cases[i].red, cases[i].size));
    CHECK(!memcmp(row + 70 * cases[i].size, cases[i].paper, cases[i].size));
  }
  OK(QOX_PDFDrawDestroy(picture.draw));
}

/* Step by step, upside down in memory, over what was there. */
static void DrawsOverBitmap(QOX_Page page) {
  static uint8_t bitmap[50][100][4];
  /* Both turn the page over, since its coordinates go up: y becomes 50 - y. The second also moves
     it by half a pixel, so that the red begins in the middle of pixel 10. */
  const QOX_Matrix2D device = {1, 0, 0, -1, 0, 50}, between_pixels = {1, 0, 0, -1, 0.5, 50};
  QOX_PDFRasterizer rasterizer;
  QOX_ChunkRenderer renderer;
  bool more = true, cancel = true;
  memset(bitmap, 128, sizeof bitmap);
  /* A marked column in an unpainted part of the page, to see that drawing keeps what was there. */
  for (int y = 0; y < 50; ++y) bitmap[y][50][1] = 7;
  OK(QOX_PDFRasterizerCreate(0, &rasterizer));
  /* The stride is negative, 100 pixels of 4 bytes, while the pointer is still the start of the
     buffer. The last row of the picture comes first, so the red is found in row 15 instead of 35. */
  OK(QOX_PDFRasterizerRasterizeToMemory(rasterizer, page, bitmap, 100, 50, -400, 4, false, &device, NULL, NULL, NULL));
  CHECK(bitmap[15][15][2] == 255 && bitmap[15][15][3] == 255 && bitmap[35][15][2] == 128 && bitmap[15][50][1] == 7);

  memset(bitmap, 0, sizeof bitmap);
  /* Three bytes per pixel are refused. The stride of 0 is fine, as the next call shows: the rows
     then follow each other without gaps. */
  FAILS(QOX_PDFRasterizerGetChunkRenderer(rasterizer, page, bitmap, 100, 50, 0, 3, false, &device, NULL, NULL, NULL,
                                          &renderer),
        "The rasterizer supports only BGRA and CMYKA format.");
  /* Hinting would move the edge at 10.5 to a whole pixel, and the check for a half covered pixel
     below needs it where it is. */
  OK(QOX_PDFRasterizerSetPathHinting(rasterizer, false));
  OK(QOX_PDFRasterizerGetChunkRenderer(rasterizer, page, bitmap, 100, 50, 0, 4, false, &between_pixels, NULL, NULL,
                                       NULL, &renderer));
  /* No time means no progress: nothing is drawn yet, and more remains to be done. */
  OK(QOX_ChunkRendererRenderForTimePeriod(renderer, 0, &more));
  CHECK(more && bitmap[35][15][2] == 0);
  OK(QOX_ChunkRendererRenderNext(renderer, &more));
  /* Brings the bitmap up to date between two steps, before it is looked at. */
  OK(QOX_PDFRasterizerUpdateBuffer(rasterizer));
  CHECK(more && bitmap[35][15][2] == 255 && bitmap[35][70][0] == 0); /* the annotation comes last */
  while (more) OK(QOX_ChunkRendererRenderNext(renderer, &more));
  CHECK(bitmap[35][15][2] == 255 && bitmap[35][70][0] == 255);
  /* Half of 255 is about 128. Blended a second time over itself, it would be about 191. */
  CHECK(abs(bitmap[35][10][3] - 128) < 3); /* though it was put there twice */
  OK(QOX_ChunkRendererDestroy(renderer));

  memset(bitmap, 0, sizeof bitmap);
  /* The flag is already true when the drawing begins. The call succeeds all the same and leaves
     the bitmap empty. */
  OK(QOX_PDFRasterizerRasterizeToMemory(rasterizer, page, bitmap, 100, 50, 0, 4, false, &device, NULL, NULL, &cancel));
  CHECK(bitmap[35][15][2] == 0);
  OK(QOX_PDFRasterizerDestroy(rasterizer));
}

static void DrawsIntoFile(QOX_Page page) {
  static uint8_t rows[50][100][4];
  char path[] = "/tmp/drawingXXXXXX";
  const QOX_Matrix2D device = {1, 0, 0, -1, 0, 50};
  QOX_PDFRasterizer rasterizer;
  QOX_ChunkRenderer renderer;
  bool more = true;
  /* Replaces the X's in the path with the real name, so it has to run before the path is made into
     a string. The descriptor stays open and later reads what was drawn into that same file. */
  const int file = mkstemp(path);
  const QOX_UString name = String(path);
  OK(QOX_PDFRasterizerCreate(0, &rasterizer));
  OK(QOX_PDFRasterizerGetChunkRendererPath(rasterizer, page, name, 100, 50, false, &device, NULL, NULL, NULL,
                                           &renderer));
  while (more) {
    OK(QOX_ChunkRendererRenderNext(renderer, &more));
    OK(QOX_PDFRasterizerUpdateBuffer(rasterizer));
  }
  /* The file holds bare pixels without a header: 50 * 100 * 4 = 20000 bytes. */
  CHECK(read(file, rows, sizeof rows) == sizeof rows);
  CHECK(rows[35][15][0] == 255 && rows[35][15][1] == 0 && rows[35][70][0] == 255);
  OK(QOX_ChunkRendererDestroy(renderer));
  OK(QOX_PDFRasterizerDestroy(rasterizer));
  OK(QOX_UStringDestroy(name));
  close(file);
  unlink(path);
}

/* Other programs read the files. A picture that can't be drawn leaves none. */
static void WritesFiles(QOX_PDFDoc doc, QOX_Page page, QOX_Page inks) {
  /* Positions in the Hints array of the catalog, so the order here and there must be the same. The
     first entry there is empty. */
  enum { kNone, kMono, kCmyk, kSeparation, kTile };
  /* At 144 dpi a point is 2 pixels: 100 x 50 becomes 200 x 100. Tiles of 99 cut the width into 99,
     99 and 2, so the third tile of the top row is 2 x 99. Separations add the ink to the file
     name, with + for a slash, and the second ink called Alpha gets _2. */
  static const struct {
    const char *format, *expected; /* of `file` for all that was written */
    int hints;
    bool draws_inks;
  } cases[] = {
      {"PNG", "200 x 100, 8-bit/color RGB,", kNone, false},
      {"png8", "200 x 100, 8-bit colormap,", kNone, false},
      {"PNG8", "200 x 100, 1-bit grayscale,", kMono, false},
      {"jpg", "200x100, components 3", kNone, false},
      {"bmp", "200 x 100 x 24", kNone, false},
      {"TIFF", "PhotometricInterpretation=RGB,", kNone, false},
      {"TIFF8", "RGB Palette", kNone, false},
      {"TIFF", "height=100, bps=1,", kMono, false},
      {"TIFF", "PhotometricInterpretation=CMYK", kCmyk, false},
      {"TIFF", "PhotometricInterpretation=CMYK", kSeparation, true},
      {"PNG", "page_0_2.PNG: PNG image data, 2 x 99", kTile, false},
      {"png", "page_HKS 13+K.png: PNG image data, 80 x 40, 8-bit gray", kSeparation, true},
      {"bmp", "page_Alpha_2.bmp: PC bitmap", kSeparation, true},
      {"jpeg", "page_Yellow.jpeg: JPEG image data", kSeparation, true},
  };
  char folder[] = "/tmp/drawingXXXXXX", path[60], command[300];
  QOX_PDFDraw draw;
  QOX_Obj root, all_hints, hints;
  CHECK(mkdtemp(folder));
  OK(QOX_PDFDocGetRoot(doc, &root));
  OK(QOX_ObjFindObj(root, "Hints", &all_hints));
  OK(QOX_PDFDrawCreate(144, &draw));
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    /* The format is also used as the extension, in the same case, which the expected file names
       rely on. */
    snprintf(path, sizeof path, "%s/page.%s", folder, cases[i].format);
    const QOX_UString name = String(path);
    OK(QOX_ObjGetAt(all_hints, (uint32_t)cases[i].hints, &hints));
    OK(QOX_PDFDrawExport(draw, cases[i].draws_inks ? inks : page, name, cases[i].format, hints));
    OK(QOX_UStringDestroy(name));
    /* Looks at all files of the folder, as tiles and separations write several, and then removes
       them. So each case sees only its own, and the folder can be deleted in the end. */
    snprintf(command, sizeof command, "file -N %s/* && rm %s/*", folder, folder);
    const char* const found = Run(command);
    CHECK(strstr(found, cases[i].expected));
    if (failures) fprintf(stderr, "in case %zu: %s\n", i, found);
  }
  const QOX_UString name = String(path);
  /* Upper and lower case are both accepted above, but not mixed like this. */
  FAILS(QOX_PDFDrawExport(draw, page, name, "Jpg", NULL), "The specified file format is not supported.");
  OK(QOX_PDFDrawSetColorPostProcessMode(draw, 1));
  OK(QOX_ObjGetAt(all_hints, kCmyk, &hints));
  FAILS(QOX_PDFDrawExport(draw, page, name, "TIFF", hints),
        "Rasterizer post process modes only supported for BGRA format");
  OK(QOX_UStringDestroy(name));
  OK(QOX_PDFDrawDestroy(draw));
  /* Works only on an empty folder, so it also proves that the two failed exports left no file. */
  CHECK(rmdir(folder) == 0);
}

static void SeparatesInks(QOX_Page page) {
  /* The four process inks come first, then the overall coverage under the name Alpha, then the
     page's own inks. One of these is called Alpha as well, so the name alone doesn't tell them
     apart. 204 is the tint 0.8 of 255, and the link's blue border is full cyan and magenta. */
  static const struct {
    const char* name;
    uint8_t cmyk[4], bytes[4]; /* at 5, 15, 21 and 25, where the link has its border and nothing */
  } expected[] = {
      {"Cyan", {255, 0, 0, 0}, {0, 0, 255, 0}},    {"Magenta", {0, 255, 0, 0}, {0, 0, 255, 0}},
      {"Yellow", {0, 0, 255, 0}, {0, 0, 0, 0}},    {"Black", {0, 0, 0, 255}, {0, 0, 0, 0}},
      {"Alpha", {0, 0, 0, 0}, {255, 255, 255, 0}}, {"HKS 13/K", {0, 255, 0, 0}, {204, 0, 0, 0}},
      {"Alpha", {0, 255, 0, 0}, {0, 255, 0, 0}},
  };
  const QOX_Matrix2D device = {1, 0, 0, -1, 0, 20};
  QOX_PDFRasterizer rasterizer;
  QOX_Vector vector;
  uint32_t count;
  OK(QOX_PDFRasterizerCreate(0, &rasterizer));
  /* Gives one plane for each ink, with one byte per pixel: 40 * 20 = 800. */
  OK(QOX_PDFRasterizerRasterizeSeparations(rasterizer, page, 40, 20, &device, NULL, NULL, &vector));
  OK(QOX_VectorGetSize(vector, &count));
  CHECK(count == sizeof expected / sizeof *expected);
  for (uint32_t i = 0; i < count; ++i) {
    void* element;
    char name[20];
    uint32_t size;
    OK(QOX_VectorGetAt(vector, i, &element));
    const QOX_Separation* ink = element;
    OK(QOX_UStringConvertToUtf8(ink->separation_name, name, sizeof name, true, &size));
    /* Compares the four color values in one go, from c onwards, which needs them to lie next to
       each other. */
    CHECK(!strcmp(name, expected[i].name) && ink->data_size == 800 && !memcmp(&ink->c, expected[i].cmyk, 4));
    const uint8_t* row = ink->data + 10 * 40;
    const uint8_t found[] = {row[5], row[15], row[22], row[25]};
    CHECK(!memcmp(found, expected[i].bytes, 4));
    if (failures) fprintf(stderr, "%s: %d %d %d %d\n", name, found[0], found[1], found[2], found[3]);
  }
  /* Only now, as the loop reads names and planes through pointers to the elements of the vector. */
  OK(QOX_VectorDestroy(vector));
  OK(QOX_PDFRasterizerDestroy(rasterizer));
}

static void MarksFields(QOX_Page page) {
  /* With highlights the form field gets a tint and a red edge, without them it stays white. The
     link beside it looks the same both times. */
  static const struct {
    bool highlights;
    uint32_t inside, edge;
  } cases[] = {{false, kWhite, kWhite}, {true, 0xDEE4FF, kRed}};
  Picture picture;
  OK(QOX_PDFDrawCreate(72, &picture.draw));
  for (size_t i = 0; i < 2; ++i) {
    /* The same object draws twice, so the setting has to take effect on the next picture. */
    OK(QOX_PDFDrawSetHighlightFields(picture.draw, cases[i].highlights));
    Draw(&picture, page, QOX_PDFDrawRGB);
    CHECK(At(&picture, 35, 10) == cases[i].inside && At(&picture, 30, 10) == cases[i].edge);
    CHECK(At(&picture, 22, 10) == kBlue && At(&picture, 25, 10) == kWhite);
  }
  OK(QOX_PDFDrawDestroy(picture.draw));
}

/* Notes don't grow with the page: 4 pixels for 3 points. */
static void KeepsSizeOfNotes(QOX_Page page) {
  /* The note is 20 points wide, which would be 40 pixels at this resolution. It gets about 27
     instead, measured from its upper left corner at (20, 40). So it ends near 47 and 67, with blue
     from about 53 down: (45, 55) is blue, (48, 65) and (21, 68) are outside. */
  Picture picture;
  OK(QOX_PDFDrawCreate(144, &picture.draw));
  Draw(&picture, page, QOX_PDFDrawRGB);
  CHECK(At(&picture, 21, 65) == kBlue && At(&picture, 45, 55) == kBlue);
  CHECK(At(&picture, 21, 50) == kWhite && At(&picture, 48, 65) == kWhite && At(&picture, 21, 68) == kWhite);
  OK(QOX_PDFDrawDestroy(picture.draw));
}

/* Alone, and hidden. */
static void DrawsAnnotation(QOX_Page page) {
  const QOX_Matrix2D twice = {2, 0, 0, 2, 0, 0};
  QOX_PDFRasterizer rasterizer;
  QOX_Annot annot;
  QOX_OwnedBitmap bitmap;
  uint32_t width, height;
  void* data;
  OK(QOX_PageGetAnnot(page, 0, &annot));
  OK(QOX_PDFRasterizerCreate(0, &rasterizer));
  /* The bitmap covers just the annotation: 20 points, doubled by the matrix, make 40 pixels each
     way. */
  OK(QOX_PDFRasterizerRasterizeAnnot(rasterizer, annot, page, &twice, false, NULL, &bitmap));
  OK(QOX_OwnedBitmapGetWidth(bitmap, &width));
  OK(QOX_OwnedBitmapGetHeight(bitmap, &height));
  OK(QOX_OwnedBitmapGetData(bitmap, &data));
  CHECK(width == 40 && height == 40);
  static const uint8_t blue[] = {255, 0, 0, 255}, nothing[4];
  /* The last pixel is in the blue half and the first in the empty one, which stays transparent.
     The last begins at 4 * (40 * 39 + 39) = 6396. */
  CHECK(!memcmp((uint8_t*)data + 4 * (40 * 39 + 39), blue, 4) && !memcmp(data, nothing, 4));
  OK(QOX_OwnedBitmapDestroy(bitmap));

  /* State 1 hides the annotation. Drawing it then succeeds but gives NULL instead of a bitmap, so
     there is nothing to destroy. State 0 shows it again. */
  OK(QOX_PDFRasterizerSetAnnotationState(rasterizer, annot, 1));
  OK(QOX_PDFRasterizerRasterizeAnnot(rasterizer, annot, page, &twice, false, NULL, &bitmap));
  CHECK(!bitmap);
  OK(QOX_PDFRasterizerSetAnnotationState(rasterizer, annot, 0));
  OK(QOX_PDFRasterizerRasterizeAnnot(rasterizer, annot, page, &twice, false, NULL, &bitmap));
  CHECK(bitmap);
  OK(QOX_OwnedBitmapDestroy(bitmap));
  OK(QOX_PDFRasterizerDestroy(rasterizer));
}

int main(void) {
  QOX_PDFDoc doc;
  QOX_Page page, inks, note;
  /* Leaves out the terminator of the string. The text has no cross-reference table, so opening it
     depends on the library finding the objects by itself. */
  OK(QOX_SDFDocCreateFromMemoryBuffer((const uint8_t*)kPage, sizeof kPage - 1, &doc));
  /* Pages count from 1, while annotations, as in DrawsAnnotation, count from 0. */
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_PDFDocGetPage(doc, 2, &inks));
  OK(QOX_PDFDocGetPage(doc, 3, &note));
  DrawsPlaces(page);
  DrawsFormats(page);
  DrawsOverBitmap(page);
  DrawsIntoFile(page);
  WritesFiles(doc, page, inks);
  SeparatesInks(inks);
  MarksFields(inks);
  KeepsSizeOfNotes(note);
  OK(QOX_Collect23());
  DrawsAnnotation(page);
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
