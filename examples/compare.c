/* Puts the pages of two documents side by side in turn, with the differences between their texts marked.
 *
 *   compare OLD NEW RESULT
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "OLD NEW RESULT");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc a = Open(argv[1]), b = Open(argv[2]), result;
  uint32_t count;
  Check(QOX_PDFDocCreate(&result));
  Check(QOX_PDFDocAppendTextDiffDoc(result, a, b, NULL, &count));
  printf("%u differences\n", count);
  Save(result, argv[3]);
  Check(QOX_PDFDocDestroy(result));
  Check(QOX_PDFDocDestroy(b));
  Check(QOX_PDFDocDestroy(a));
  Check(QOX_LumosaTerminate());
  return 0;
}
