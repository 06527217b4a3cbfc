/* Saves a copy of a document in which other words stand for some of its words. Options are those of
 * QOX_FindReplace.h, such as {"MatchCase": true}.
 *
 *   replace DOCUMENT WORDS OTHERS RESULT.pdf [OPTIONS]
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 5) return Usage(argv[0], "DOCUMENT WORDS OTHERS RESULT.pdf [OPTIONS]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString words = Text(argv[2]), others = Text(argv[3]);
  QOX_OptionBase options = {argc > 5 ? argv[5] : "{}", QOX_OptionJSON};
  Check(QOX_FindReplaceFindReplaceText(doc, words, others, &options));
  Save(doc, argv[4]);
  Check(QOX_UStringDestroy(others));
  Check(QOX_UStringDestroy(words));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
