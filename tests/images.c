/* Images as a C program meets them: made, masked, saved, read by other programs, exported. */
#define _POSIX_C_SOURCE 200809L /* popen, mkdtemp */
#include "lumosa/QOX_Image.h"

#include <stdlib.h>

#include "lumosa/QOX_ColorSpace.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_FilterWriter.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "sample.h"

/* Makes images through the library and compares what comes back with tables of expected values,
   with the samples that went in, or with what pdfimages and file print. main starts the library
   and creates a temporary folder, then runs three tests that each build and destroy a document of
   their own. Files that a test saves or exports go through Path into that folder, and RunOn hands
   them to the other programs. The folder has to exist before the first test and goes away after
   the last one. The exit status comes from failures, so a test that goes wrong doesn't keep the
   next from running. */
enum { SIZE = 16 };

/* mkdtemp writes the final name over the X's, so this has to be a writable array and not a pointer
   to a literal. */
static char folder[] = "/tmp/images-XXXXXX";

/* In the tests' own folder; the text lasts until the next call. */
static const char* Path(const char* name) {
  static char path[200];
  snprintf(path, sizeof path, "%s/%s", folder, name);
  return path;
}

/* Overwrites the text of any earlier Path call. An empty name gives the folder itself, which is
   how main removes everything at the end. */
static const char* RunOn(const char* command, const char* name) {
  char line[400];
  snprintf(line, sizeof line, "%s %s", command, Path(name));
  return Run(line);
}

/* [name parameter value], or the name alone without a parameter */
static QOX_Obj Hints(QOX_SDFDoc doc, const char* encoder, const char* parameter, double value) {
  /* The array is an indirect object of the document, so callers don't release it; it has to be
     made in the same document as the image it is meant for. */
  QOX_Obj array = NULL, added;
  OK(QOX_SDFDocCreateIndirectArray(doc, &array));
  OK(QOX_ObjPushBackName(array, encoder, &added));
  if (parameter) {
    OK(QOX_ObjPushBackName(array, parameter, &added));
    OK(QOX_ObjPushBackNumber(array, value, &added));
  }
  return array;
}

static bool HasFilter(QOX_Image image, const char* expected) {
  QOX_Obj filter = NULL;
  /* An image without a Filter entry keeps this empty name, which is what the RAW case expects. */
  const char* name = "";
  OK(QOX_ObjFindObj(image, "Filter", &filter));
  if (filter) OK(QOX_ObjGetName(filter, &name));
  return strcmp(name, expected) == 0;
}

/* Every encoder, and what it makes of the image; poppler has to read it. */
static void Encoders(void) {
  /* filter is the name found right after creation, listed is what pdfimages reports once the file
     is saved. They can disagree: JBIG2 still shows FlateDecode when created and becomes jbig2 in
     the saved file. A hint that doesn't suit the depth gives way to the default for that depth:
     JPEG with 1 bit ends as FlateDecode, CCITT with 8 bits as DCTDecode. */
  static const struct {
    const char *encoder, *parameter;
    double value;
    int32_t bits;
    const char *filter, *listed;
  } cases[] = {
      {NULL, NULL, 0, 8, "DCTDecode", "jpeg"},
      {NULL, NULL, 0, 1, "FlateDecode", "image"},
      {"Flate", "Level", 1, 8, "FlateDecode", "image"},
      {"JPEG", "Quality", 50, 8, "DCTDecode", "jpeg"},
      {"JPEG", "Quality", 50, 1, "FlateDecode", "image"},
      {"JP2", NULL, 0, 8, "JPXDecode", "jpx"},
      {"CCITT", NULL, 0, 1, "CCITTFaxDecode", "ccitt"},
      {"CCITT", NULL, 0, 8, "DCTDecode", "jpeg"},
      {"RAW", NULL, 0, 8, "", "image"},
      {"JBIG2", "Threshold", 0.7, 1, "FlateDecode", "jbig2"}, /* when it is saved */
  };
  enum { COUNT = sizeof cases / sizeof *cases };
  static uint8_t samples[SIZE * SIZE];
  /* One entry such as "/I0 Do " takes 7 characters, so ten of them need 71 bytes with the final
     zero, and 10 per case leaves room. */
  char content[10 * COUNT] = "";
  const QOX_SDFDoc doc = NewDocument();
  QOX_ColorSpace gray = NULL;
  QOX_Obj page = NULL, object = NULL, resources, images, added;
  /* 16 * 16 is 256, so each byte value occurs once. With 1 bit per component a row takes 2 bytes
     and the image only 32, so those cases pass more bytes than the image needs. */
  for (int i = 0; i < SIZE * SIZE; ++i) samples[i] = (uint8_t)i;
  OK(QOX_ColorSpaceCreateDeviceGray(&gray));
  /* Relies on NewDocument giving the page the object number 3. */
  OK(QOX_SDFDocGetObj(doc, 3, &page));
  OK(QOX_ObjPutDict(page, "Resources", &resources));
  OK(QOX_ObjPutDict(resources, "XObject", &images));
  for (int i = 0; i < COUNT; ++i) {
    const QOX_Obj hints = cases[i].encoder ? Hints(doc, cases[i].encoder, cases[i].parameter, cases[i].value) : NULL;
    QOX_Image image = NULL;
    char name[16];
    OK(QOX_ImageCreateFromMemory(doc, samples, sizeof samples, SIZE, SIZE, cases[i].bits, gray, hints, &image));
    /* Tells which row of the table failed, ahead of the check itself. */
    if (!HasFilter(image, cases[i].filter)) fprintf(stderr, "case %d: ", i);
    CHECK(HasFilter(image, cases[i].filter));
    snprintf(name, sizeof name, "I%d", i);
    OK(QOX_ObjPut(images, name, image, &added));
    snprintf(content + strlen(content), sizeof content - strlen(content), "/%s Do ", name);
  }
  /* The page draws the images in the order of the table, so that the rows of the listing can be
     matched to cases by position. */
  OK(QOX_SDFDocCreateIndirectStream(doc, (const uint8_t*)content, strlen(content), NULL, &object));
  OK(QOX_ObjPut(page, "Contents", object, &added));
  OK(Save(doc, Path("encoders.pdf"), 0));
  const char* line = RunOn("pdfimages -list", "encoders.pdf"); /* after two lines of headings */
  /* Rounds -2 and -1 only step over the headings, so row 0 meets case 0. */
  for (int i = -2; i < COUNT; ++i) {
    char encoding[10] = "";
    /* Skips eight columns and reads the ninth, the encoding. Skipped fields don't count in the
       result of sscanf, hence 1; at most 9 characters and a zero fit into encoding. */
    if (i >= 0) CHECK(sscanf(line, "%*d%*d%*s%*d%*d%*s%*d%*d%9s", encoding) == 1 && !strcmp(encoding, cases[i].listed));
    line = strchr(line, '\n');
    /* When the listing is too short, the remaining rounds see an empty line and fail their check
       instead of following a null pointer. */
    line = line ? line + 1 : "";
  }
  OK(QOX_ColorSpaceDestroy(gray));
  OK(QOX_SDFDocDestroy(doc));
}

/* Fits only the RGB image of MasksAndExport: 10 pixels by 3 rows by 3 components at 8 bits make 90
   bytes of data. */
static void CheckNumbers(QOX_Image image) {
  static const struct {
    QOX_Exception (*get)(QOX_Image, int32_t*);
    int32_t expected;
  } cases[] = {{QOX_ImageGetImageWidth, 10},          {QOX_ImageGetImageHeight, 3},
               {QOX_ImageGetComponentNum, 3},         {QOX_ImageGetImageDataSize, 90},
               {QOX_ImageGetImageRenderingIntent, 1}, {QOX_ImageGetBitsPerComponent, 8}};
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    /* Not a value that the table expects, so a getter that succeeds without writing its result is
       caught. */
    int32_t number = -1;
    OK(cases[i].get(image, &number));
    CHECK(number == cases[i].expected);
  }
}

/* An RGB image of JPEG data gets masks, is read as pixels and exported. */
static void MasksAndExport(void) {
  /* 10 * 3 pixels take 90 bytes as RGB and 120 as RGBA. */
  uint8_t samples[90] = {0}, pixels[120];
  const QOX_SDFDoc doc = NewDocument();
  QOX_ColorSpace rgb = NULL;
  QOX_Image image = NULL, stencil = NULL, opacity = NULL;
  QOX_Obj key, object = NULL;
  QOX_Filter filter = NULL;
  QOX_FilterReader reader = NULL;
  /* Has no extension: the export adds one for the format it picks, and the checks below look for
     exported.jpg, exported.png and exported.tif. */
  const QOX_UString path = String(Path("exported"));
  int32_t type = -1;
  uint64_t size;
  bool is_set = true;
  OK(QOX_ColorSpaceCreateDeviceRGB(&rgb));
  OK(QOX_ImageCreateFromMemory(doc, samples, sizeof samples, 10, 3, 8, rgb, NULL, &image));
  /* A width of zero, a negative height and a depth that would overflow 32 bits once multiplied by
     the width; each has to be refused before the samples are touched. */
  static const int sizes[][3] = {{0, 3, 8}, {10, -1, 8}, {10, 3, INT32_MAX}}; /* the last one: bits of a component */
  for (int i = 0; i < 3; ++i)
    FAILS(QOX_ImageCreateFromMemory(doc, samples, sizeof samples, sizes[i][0], sizes[i][1], sizes[i][2], rgb, NULL,
                                    &stencil),
          "Invalid Arguments");
  CheckNumbers(image);

  OK(QOX_ImageExport(image, path, &type));
  CHECK(type == QOX_ImageExportJPEG);
  /* The stream as it is stored, still JPEG data. The export has to copy these bytes unchanged, as
     encoding them again would lose quality. */
  OK(QOX_ObjGetRawStream(image, true, &filter));
  OK(QOX_FilterReaderCreate(filter, &reader));
  static uint8_t stored[2000], exported[2000];
  OK(QOX_FilterReaderRead(reader, stored, sizeof stored, &size));
  FILE* file = fopen(Path("exported.jpg"), "rb");
  /* Both buffers hold 2000 bytes, more than the image takes, so a file longer than the stream
     would give another count and fail too. */
  CHECK(file && fread(exported, 1, sizeof exported, file) == size && memcmp(stored, exported, size) == 0);
  if (file) fclose(file);
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(filter));

  /* Sets the first bit only, so the mask hides the first pixel alone. A row of 10 bits is padded
     to 2 bytes, which makes 6 bytes for 3 rows. */
  samples[0] = 0x80;
  OK(QOX_ImageCreateImageMask(doc, samples, 6, 10, 3, NULL, &stencil));
  OK(QOX_ImageIsImageMask(stencil, &is_set));
  CHECK(is_set);
  OK(QOX_ImageSetMask(image, stencil));
  FAILS(QOX_ImageSetMask(stencil, image), "Bad params");
  OK(QOX_FilterCreateImage2RGBA(image, true, &filter));
  OK(QOX_FilterReaderCreate(filter, &reader));
  OK(QOX_FilterReaderRead(reader, pixels, sizeof pixels, &size));
  /* Alpha is the fourth byte of each pixel: pixels[3] belongs to the masked first pixel and
     pixels[7] to the second, which stays opaque. */
  CHECK(size == 120 && pixels[3] == 0 && pixels[7] == 255);
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(filter));

  /* Serves twice: as an array to put in as the mask, where only getting the same object back
     counts, and as the encoder hint of the soft mask further down. */
  key = Hints(doc, "Flate", NULL, 0);
  OK(QOX_ImageSetMaskWithObj(image, key));
  OK(QOX_ImageGetMask(image, &object));
  CHECK(object == key);
  /* The array holds an encoder's name and no colour ranges, so it must be gone before the image is
     exported. */
  OK(QOX_ObjEraseFromKey(image, "Mask"));
  OK(QOX_ImageCreateSoftMask(doc, samples, 30, 10, 3, 8, key, &opacity));
  OK(QOX_ImageSetSoftMask(image, opacity));
  /* JPEG has no alpha channel, so with a soft mask the same image now leaves as PNG. */
  OK(QOX_ImageExport(image, path, &type));
  CHECK(type == QOX_ImageExportPNG);
  CHECK(strstr(RunOn("file", "exported.png"), "10 x 3, 8-bit/color RGBA"));
  OK(QOX_FilterCreateMemoryFilter(0, false, &filter));
  QOX_FilterWriter writer = NULL;
  OK(QOX_FilterWriterCreate(filter, &writer));
  OK(QOX_ImageExportFromStream(image, writer, &type));
  CHECK(type == QOX_ImageExportPNG);
  OK(QOX_FilterWriterDestroy(writer));
  OK(QOX_FilterDestroy(filter));
  OK(QOX_ImageExport(stencil, path, &type));
  CHECK(type == QOX_ImageExportTIFF);
  CHECK(strstr(RunOn("file", "exported.tif"), "TIFF image data"));

  OK(QOX_ColorSpaceDestroy(rgb));
  OK(QOX_UStringDestroy(path));
  OK(QOX_SDFDocDestroy(doc));
}

/* Whatever way an image goes, it stays the same. */
static void WaysInAndOut(void) {
  static uint8_t samples[30] = {1, 2, 3}, file[2000];
  const QOX_SDFDoc doc = NewDocument();
  /* Keeps the samples exact. Without a hint an 8-bit image becomes JPEG, as in the first case of
     Encoders, and the comparison byte by byte could fail. */
  const QOX_Obj raw = Hints(doc, "RAW", NULL, 0);
  QOX_ColorSpace gray = NULL;
  /* 0 is from memory, 1 to 3 from readers, 4 direct from memory, 5 and 6 from PNG and TIFF files,
     7 from the PNG through a filter, 8 and 9 from PNG and TIFF bytes in memory. */
  QOX_Image images[10] = {NULL};
  QOX_Filter filter = NULL, sink = NULL;
  QOX_FilterReader reader = NULL;
  QOX_FilterWriter writer = NULL;
  QOX_Obj object = NULL;
  uint64_t size = 0;
  OK(QOX_ColorSpaceCreateDeviceGray(&gray));
  OK(QOX_ImageCreateFromMemory(doc, samples, 30, 10, 3, 8, gray, raw, &images[0]));

  for (int i = 1; i <= 3; ++i) { /* the decoded samples */
    /* Reading uses up the data, so each pass opens the samples of image 0 afresh. */
    OK(QOX_ImageGetImageData(images[0], &filter));
    OK(QOX_FilterReaderCreate(filter, &reader));
    if (i == 1) OK(QOX_ImageCreateFromStream(doc, reader, 10, 3, 8, gray, raw, &images[i]));
    if (i == 2) OK(QOX_ImageCreateSoftMaskFromStream(doc, reader, 10, 3, 8, raw, &images[i]));
    if (i == 3) OK(QOX_ImageCreateDirectFromStream(doc, reader, 10, 3, 8, gray, QOX_ImageInputNone, &images[i]));
    OK(QOX_FilterReaderDestroy(reader));
    OK(QOX_FilterDestroy(filter));
  }
  OK(QOX_ImageCreateDirectFromMemory(doc, samples, 30, 10, 3, 8, gray, QOX_ImageInputNone, &images[4]));
  OK(QOX_ColorSpaceDestroy(gray));

  /* The second Path call overwrites the buffer of the first, so png depends on String having taken
     over the text by then. */
  const QOX_UString png = String(Path("a.png")), tiff = String(Path("a.tif"));
  OK(QOX_ImageExportAsPng(images[0], png));
  OK(QOX_ImageExportAsTiff(images[0], tiff));
  OK(QOX_ImageCreateFromFile(doc, png, raw, &images[5]));
  OK(QOX_ImageCreateFromFile(doc, tiff, raw, &images[6]));
  OK(QOX_FilterCreateMappedFileFromUString(png, &filter));
  OK(QOX_ImageCreateFromStream2(doc, filter, raw, &images[7]));
  for (int i = 0; i < 2; ++i) {
    /* Starts as a target for writing. Once the writer is destroyed, the same filter is turned
       round and read back, which gives the bytes of the whole file for images 8 and 9. */
    OK(QOX_FilterCreateMemoryFilter(0, false, &sink));
    OK(QOX_FilterWriterCreate(sink, &writer));
    OK(i ? QOX_ImageExportAsTiffFromStream(images[0], writer) : QOX_ImageExportAsPngFromStream(images[0], writer));
    OK(QOX_FilterWriterDestroy(writer));
    OK(QOX_FilterMemoryFilterSetAsInputFilter(sink));
    OK(QOX_FilterReaderCreate(sink, &reader));
    OK(QOX_FilterReaderRead(reader, file, sizeof file, &size));
    OK(QOX_FilterReaderDestroy(reader));
    OK(QOX_FilterDestroy(sink));
    OK(QOX_ImageCreateFromMemory2(doc, file, size, raw, &images[8 + i]));
  }

  for (int i = 0; i < 10; ++i) {
    /* One byte more than the image has, so that surplus data shows up as a size of 31. */
    uint8_t pixels[31];
    bool is_good = false;
    QOX_Image same = NULL;
    OK(QOX_ImageCopy(images[i], &same));
    OK(QOX_ImageGetSDFObj(same, &object));
    OK(QOX_ImageCreateFromObj(object, &same));
    OK(QOX_ImageIsValid(same, &is_good));
    /* A copy, its object and the image made from that object all have to be the same handle: none
       of these steps duplicates the image. */
    CHECK(is_good && same == images[i]);
    OK(QOX_ImageIsImageInterpolate(same, &is_good));
    OK(QOX_ImageGetDecodeArray(same, &object));
    CHECK(!is_good && !object);
    OK(QOX_ImageGetSoftMask(same, &object));
    CHECK(!object);
    OK(QOX_ImageGetImageData(same, &filter));
    OK(QOX_FilterReaderCreate(filter, &reader));
    OK(QOX_FilterReaderRead(reader, pixels, sizeof pixels, &size));
    CHECK(size == 30 && memcmp(pixels, samples, 30) == 0);
    OK(QOX_FilterReaderDestroy(reader));
    OK(QOX_FilterDestroy(filter));
    OK(QOX_ImageGetImageColorSpace(same, &gray));
    OK(QOX_ColorSpaceDestroy(gray));
  }

  OK(QOX_ImageGetImageData(images[0], &filter));
  OK(QOX_FilterReaderCreate(filter, &reader));
  /* Reads the same 30 bytes as 30 rows of 8 one-bit pixels. */
  OK(QOX_ImageCreateImageMaskFromStream(doc, reader, 8, 30, raw, &images[1]));
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(filter));
  OK(QOX_FilterCreateImage2RGBFromObj(images[1], &filter));
  OK(QOX_FilterCreateImage2RGBAFromObj(images[1], false, &sink));
  OK(QOX_FilterReaderCreate(filter, &reader));
  OK(QOX_FilterReaderRead(reader, file, sizeof file, &size));
  /* The first sample is 1, so in the first row only the last pixel has its bit set: pixel 6 starts
     at byte 18 and is black, pixel 7 starts at byte 21 and is white. */
  CHECK(size == 3 * 8 * 30 && file[18] == 0 && file[21] == 255); /* of 00000001 */
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(filter));
  OK(QOX_FilterDestroy(sink));

  FAILS(QOX_ImageCreateFromMemory2(doc, samples, 0, NULL, &images[0]), "Input file is 0 bytes");
  /* Bytes that begin with 1, 2, 3 match no image format, and with no hint there is nothing else to
     go by. */
  FAILS(QOX_ImageCreateFromMemory2(doc, samples, 30, NULL, &images[0]), "not directly supported");
  OK(QOX_UStringDestroy(png));
  OK(QOX_UStringDestroy(tiff));
  OK(QOX_SDFDocDestroy(doc));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  CHECK(mkdtemp(folder));
  Encoders();
  MasksAndExport();
  WaysInAndOut();
  RunOn("rm -r", "");
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
