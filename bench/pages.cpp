// bench_pages [FOLDER]: a file of 10,000 pages is split into single pages there, against qpdf.
#include <filesystem>

#include "Ratio.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

using namespace qox;

// Saves one document of kPages pages, then times two ways to split it into a file for each page:
// copying each page into a new document, and running qpdf as a process of its own. Both write into
// the same folder of parts. The process id in the folder's name keeps runs apart, and the folder
// is removed at the end.
constexpr uint32_t kPages = 10000;

int main(int argc, char** argv) {
  const std::filesystem::path folder =
      std::filesystem::path(argc > 1 ? argv[1] : "/tmp") / ("bench_pages." + std::to_string(getpid()));
  const std::string whole = folder / "whole.pdf", parts = folder / "parts";
  std::filesystem::create_directories(parts);
  const auto path = [](const std::string& text) { return UString(StringRef(text)); };
  {
    PDF::PDFDoc doc;
    for (uint32_t i = 0; i < kPages; ++i) {
      const PDF::Page page = doc.PageCreate({0, 0, 595, 842});
      // The page's index is the width of its rectangle, so no two pages have the same content.
      const std::string content = "0 0 " + std::to_string(i) + " 100 re f";
      page.GetSDFObj()->Put("Contents",
                            doc.GetDocument().CreateIndirectStream(content.data(), content.size(), nullptr));
      doc.PagePushBack(page);
    }
    SDF::SaveToPath(doc.GetDocument(), path(whole), 0, "%PDF-1.7");
  }
  // Both sides start with this, so that neither overwrites files of the other and both bear the
  // same kind of cost.
  const auto clean = [&] {
    std::filesystem::remove_all(parts);
    std::filesystem::create_directory(parts);
  };
  const std::string qpdf = "qpdf --split-pages " + whole + " " + parts + "/q.pdf";
  PrintRatio(
      "split",
      [&] {
        clean();
        const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromMappedFile(path(whole));
        // Pages count from 1 here, unlike in the loop that made them, so kPages itself is
        // included.
        for (uint32_t i = 1; i <= kPages; ++i) {
          PDF::PDFDoc part;
          part.InsertPages(1, doc, {i}, 0);
          SDF::SaveToPath(part.GetDocument(), path(parts + "/" + std::to_string(i) + ".pdf"), 0, "%PDF-1.7");
        }
      },
      [&] {
        clean();
        // A command that failed early would look fast, so no ratio is printed for it.
        if (std::system(qpdf.c_str()) != 0) std::abort();
      });
  std::filesystem::remove_all(folder);
}
