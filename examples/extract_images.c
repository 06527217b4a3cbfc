/* Writes each image of a document to a file, PREFIX1.png or PREFIX1.jpg and so on, whichever suits it. Images
 * that are written into the content of pages are left out, and so are soft masks: they are the transparency of others.
 *
 *   extract_images DOCUMENT PREFIX
 */
#include "example.h"

/* Marks the objects that other images have for soft masks. */
static void FindMasks(QOX_PDFDoc doc, uint32_t end, bool* is_mask) {
  for (uint32_t number = 1; number < end; ++number) {
    QOX_Obj image, mask;
    uint32_t mask_number;
    Check(QOX_SDFDocGetObj(doc, number, &image));
    if (!HasName(image, "Subtype", "Image")) continue;
    Check(QOX_ObjFindObj(image, "SMask", &mask));
    if (!mask) continue;
    Check(QOX_ObjGetObjNum(mask, &mask_number));
    if (mask_number < end) is_mask[mask_number] = true;
  }
}

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT PREFIX");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  uint32_t end, count = 0;
  Check(QOX_SDFDocXRefSize(doc, &end));
  bool* is_mask = calloc(end, sizeof *is_mask);
  if (!is_mask) return 1;
  FindMasks(doc, end, is_mask);
  for (uint32_t number = 1; number < end; ++number) {
    QOX_Obj image;
    Check(QOX_SDFDocGetObj(doc, number, &image));
    if (is_mask[number] || !HasName(image, "Subtype", "Image")) continue;
    char path[4096];
    int32_t format;
    snprintf(path, sizeof path, "%s%u", argv[2], ++count);
    QOX_UString string = Text(path);
    Check(QOX_ImageExport(image, string, &format)); /* appends the extension */
    Check(QOX_UStringDestroy(string));
  }
  free(is_mask);
  printf("images: %u\n", count);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
