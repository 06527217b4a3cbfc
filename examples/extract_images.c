/* Writes each image of a document to a file, PREFIX1.png or PREFIX1.jpg and so on, whichever suits it.
 *
 *   extract_images DOCUMENT PREFIX
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT PREFIX");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  uint32_t end, count = 0;
  Check(QOX_SDFDocXRefSize(doc, &end));
  for (uint32_t number = 1; number < end; ++number) {
    QOX_Obj image;
    Check(QOX_SDFDocGetObj(doc, number, &image));
    if (!HasName(image, "Subtype", "Image")) continue;
    char path[4096];
    int32_t format;
    snprintf(path, sizeof path, "%s%u", argv[2], ++count);
    QOX_UString string = Text(path);
    Check(QOX_ImageExport(image, string, &format)); /* appends the extension */
    Check(QOX_UStringDestroy(string));
  }
  printf("images: %u\n", count);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
