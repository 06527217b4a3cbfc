// bench_draw: pages of the corpus (LUMOSA_CORPUS) at 100 dpi, against mutool and pdftoppm. Both start a process for
// each document, and so does this: it calls itself.
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string>

#include "Ratio.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"
#include "render/page/RenderPage.h"

using namespace qox;

// Compares the time for drawing pages with that of two other programs, each run through the shell.
// With two arguments, a path and the last page, the program draws those pages itself and ends.
// Otherwise it goes through a short list of documents and has PrintRatio time such a call of
// itself, once against each of the others, so the start of the process counts on all sides.
constexpr double kDPI = 100;

// Draws pages 1 to last into memory and writes nothing out. Reader, renderer and pixels are kept
// from page to page.
static void Draw(const char* path, uint32_t last) {
  const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromMappedFile(UString(StringRef(path)));
  PDF::ElementReaderImpl reader;
  PDF::RenderPage renderer;
  std::vector<uint8_t> pixels;
  for (uint32_t i = 1; i <= last; ++i) {
    const PDF::Page page = doc.GetPage(i);
    // Page sizes are in points, 72 to the inch, so a page of 595 by 842 becomes 826 by 1169
    // pixels; fractions are cut off.
    const double scale = kDPI / 72;
    const auto width = static_cast<int32_t>(page.GetPageWidth() * scale);
    const auto height = static_cast<int32_t>(page.GetPageHeight() * scale);
    // Four bytes for each pixel, all set to 0 again, so that nothing of the page before shows
    // through.
    pixels.assign(size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height), 0);
    // Must stay alive during Render, which takes the elements of the page from the reader.
    const auto content = reader.ScopedBegin(page);
    renderer.Render({pixels.data(), width, height, ptrdiff_t{4} * width, 3}, reader,
                    Matrix2D(scale, 0, 0, scale) * page.GetDefaultMatrix(true), page.GetCropBox());
  }
}

int main(int argc, char** argv) {
  if (argc == 3) {
    Draw(argv[1], static_cast<uint32_t>(std::atoi(argv[2])));
    return 0;
  }
  const char* const corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) return std::puts("LUMOSA_CORPUS is not set"), 1;
  const struct {
    const char* name;
    int pages;
  } kDocs[] = {
      {"freeculture", 20}, {"tracemonkey", 14}, {"bug1721218_reduced", 1}, {"personwithdog", 1}, {"images", 1}};
  for (const auto& doc : kDocs) {
    const std::string path = std::string(corpus) + "/pdf/viewer/" + doc.name + ".pdf", last = std::to_string(doc.pages);
    // Makes a callable with its own copy of the command, as PrintRatio calls it five times.
    const auto run = [](const std::string& command) { return [command] { (void)!std::system(command.c_str()); }; };
    const auto ours = run(std::string(argv[0]) + ' ' + path + ' ' + last);
    std::puts(doc.name);
    PrintRatio("  mutool", ours,
               run("mutool draw -q -r 100 -F ppm -o /dev/null " + path + " 1-" + last + " 2>/dev/null"));
    PrintRatio("  pdftoppm", ours, run("pdftoppm -r 100 -l " + last + ' ' + path + " >/dev/null"));
  }
}
