// bench_content FILE [THREADS]: reads all elements and the text of a document, with the content of its forms, patterns
// and soft masks, and prints what there is and how long that took. Threads read the same document at once.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <vector>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"

using namespace qox;

namespace {

// Goes through the elements of all pages and counts them, their characters, the nested contents
// and the errors. Walk reads one content to its end and WalkNested opens a form, pattern or soft
// mask on the same reader and calls Walk again, so the two recurse into each other. Each thread
// has its own reader and its own Counts, and shares only the document, which is opened and
// unlocked before the threads start.
struct Counts {
  long elements = 0, characters = 0, nested = 0, errors = 0;
};

void Walk(PDF::IPDFElementReader& reader, Counts& counts, int depth);

template <class Open>
void WalkNested(PDF::IPDFElementReader& reader, Counts& counts, int depth, Open&& open) {
  // Ends the recursion for contents that contain themselves. What lies deeper is left out without
  // counting as an error.
  if (depth >= 20) return;
  try {
    // The scope has to live until Walk returns, as it keeps the nested content open on the reader.
    // It also ends when Walk throws, before the error is counted, so the outer content can go on.
    const auto scope = open();
    ++counts.nested;
    Walk(reader, counts, depth + 1);
  } catch (const Common::Exception&) {
    ++counts.errors;
  }
}

void Walk(PDF::IPDFElementReader& reader, Counts& counts, int depth) {
  for (;;) {
    PDF::Element* element;
    try {
      element = reader.Next();
    } catch (const Common::Exception& error) {
      if (std::getenv("SHOW_ERRORS")) std::printf("  %s\n", error.GetFullMessage().c_str());
      ++counts.errors;
      // One bad element doesn't end the content. This relies on Next getting further after it has
      // thrown.
      continue;
    }
    if (!element) return;
    ++counts.elements;
    if (element->GetType() == PDF::Element::e_text) counts.characters += element->GetTextString().GetLength();
    if (element->GetType() == PDF::Element::e_form)
      WalkNested(reader, counts, depth, [&] { return reader.ScopedFormBegin(); });
    const PDF::GState& state = element->GetGState();
    // Leans on the order of the enum: types behind e_colored_tiling_pattern have no content that
    // is walked here. A pattern is read again for each element filled with it, so nested counts
    // uses, not patterns.
    if (element->IsFilled() && state.GetFillPattern().GetType() <= PDF::PatternColor::e_colored_tiling_pattern)
      WalkNested(reader, counts, depth, [&] { return reader.ScopedPatternBegin(state, true); });
    if (IsPaintingElement(*element) && state.GetSoftMask())
      WalkNested(reader, counts, depth, [&] { return reader.ScopedSoftMaskBegin(); });
  }
}

// An error that reaches this loop costs the rest of its page and counts once; the next page starts
// anew with the same reader.
Counts WalkPages(const PDF::PDFDoc& doc) {
  Counts counts;
  PDF::ElementReaderImpl reader;
  for (uint32_t number = 1; number <= doc.GetPageCount(); ++number) {
    try {
      reader.Begin(doc.GetPage(number));
      Walk(reader, counts, 0);
      if (!reader.End()) std::puts("unbalanced");
    } catch (const Common::Exception&) {
      ++counts.errors;
    }
  }
  return counts;
}

}  // namespace

int main(int argc, char** argv) try {
  if (argc < 2) return std::puts("bench_content FILE [THREADS]"), 2;
  const auto start = std::chrono::steady_clock::now();
  const auto passed = [&start] {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  };
  PDF::PDFDoc doc = PDF::PDFDoc::CreateFromMappedFile(UString(StringRef(argv[1])));
  if (!doc.InitSecurityHandler()) return std::puts("locked"), 0;
  std::vector<Counts> counts(argc > 2 ? std::atoi(argv[2]) : 1);
  std::vector<std::jthread> threads;
  // The vector has its full size before the first thread starts, so the references stay valid, and
  // each thread writes only to its own entry.
  for (Counts& own : counts) threads.emplace_back([&] { own = WalkPages(doc); });
  // Joins the threads; only then may the counts be read.
  threads.clear();
  // All threads count the same document, so the first one's counts stand for it. The time includes
  // opening the file.
  std::printf("%ld elements, %ld characters, %ld nested contents, %ld errors, %u pages: %.1f ms\n", counts[0].elements,
              counts[0].characters, counts[0].nested, counts[0].errors, doc.GetPageCount(), passed());
} catch (const Common::Exception& error) {
  std::printf("%s\n", error.GetMessage().c_str());
}
