// bench_text: two megabytes of English as pages, beside paps (package paps), which makes PostScript of them
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <string>

#include "Ratio.h"
#include "convert/files/FileKinds.h"
#include "pdf/doc/PDFDoc.h"

using namespace qox;

// Writes two megabytes of words to a temporary file, then times turning it into pages with the
// library against running paps on the same file.
int main() {
  char path[] = "/tmp/bench_textXXXXXX";
  const int file = mkstemp(path);
  if (file < 0) return 1;
  close(file);
  constexpr const char* words[] = {"water", "the", "of", "people", "quickly", "and", "AVATAR", "to", "office", "in"};
  std::string text;
  for (unsigned i = 0; text.size() < 2000000; ++i) {
    // The wrapping product scatters the words without a random generator, so each run has the same
    // text. For i = 1, the index is 3: "people".
    text += words[i * 2654435761u >> 7 & 7] + std::string(i % 11 ? " " : ", ");
    if (i % 150 == 149) text += '\n';
  }
  // The unnamed stream closes at the end of this statement, so the text is in the file before the
  // timing.
  std::ofstream(path) << text;
  const std::string command = "paps " + std::string(path) + " >/dev/null";
  PrintRatio(
      "text to pages", [&] { PDF::Convert::FromText(PDF::PDFDoc(), UString(StringRef(path)), nullptr); },
      [&] {
        if (std::system(command.c_str())) std::exit(1);
      });
  std::remove(path);
}
