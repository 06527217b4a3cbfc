// bench_objects [MILLIONS]: bytes and nanoseconds an object, in a document in memory of 10 million or so: tagged text,
// links and fonts, as ordinary files hold them.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::SDF;

namespace {

// Fills a document with small groups of objects until enough are counted, then times walking,
// searching, hashing, writing, cloning and deleting them. AddParagraph adds to g_objects and
// Measure divides by it, so the document must be filled before the first Measure. Memory is the
// growth of the resident pages, the second number in Linux's statm, taken as 4096 bytes each. The
// results are summed in `found`, which decides the exit status, so that the work has a visible
// use.
size_t MemoryInUse() {
  std::ifstream statm("/proc/self/statm");
  size_t all, resident;
  statm >> all >> resident;
  return resident * 4096;
}

// Counted by hand in AddParagraph, so its sums must change along with the objects made there.
size_t g_objects = 0;

template <class Action>
void Measure(const char* what, Action&& action) {
  auto start = std::chrono::steady_clock::now();
  action();
  std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
  std::printf("%-22s %7.1f ns an object\n", what, time.count() / static_cast<double>(g_objects));
}

// Eight dictionaries of the document and the 60 or so objects in them.
void AddParagraph(Document& doc, Obj& parent, int n) {
  for (int i = 0; i < 5; ++i) {
    Obj* element = doc.CreateIndirectDict();
    element->PutName(N::Type, N::StructElem);
    element->PutName(N::S, N::Span);
    element->PutCopy(N::P, parent);
    element->PutCopy(N::Pg, parent);
    element->PutArray(N::K)->PushBackNumber(n + i);
    // The dictionary, two names, two copies of the parent, the array and its number make 7, and
    // one more is counted for the indirect object. A whole call adds 5 * 8 + 17 + 8 = 65, so 10
    // million objects take 153,847 calls.
    g_objects += 8;
  }
  Obj* link = doc.CreateIndirectDict();
  link->PutName(N::Type, N::Annot);
  link->PutName(N::Subtype, N::Link);
  link->PutRect(N::Rect, 72.5, 100, 200.25, n % 800);
  link->PutRect(N::Border, 0, 0, 0, 0);
  Obj* action = link->PutDict(N::A);
  action->PutName(N::S, N::URI);
  action->PutString(N::URI, "https://example.org/a/page.html");
  // Each rectangle is an array with four numbers, thus 5 objects. The link has 16 with its action,
  // and again one more for being indirect.
  g_objects += 17;
  Obj* resources = doc.CreateIndirectDict();
  Obj* fonts = resources->PutDict(N::Font);
  for (const char* name : {"F1", "F2", "TT0"}) fonts->PutCopy(name, parent);
  resources->PutDict("XObject")->PutCopy("Im0", parent);
  g_objects += 8;
}

size_t Walk(const Obj& object) {
  size_t count = 1;
  // A reference counts as one object and isn't followed. Its target has its own entry in xref, so
  // following it would count that again, and references in a circle would never end.
  if (object.IsIndirect()) return count;
  if (object.IsArray()) {
    for (size_t i = 0; i < object.Size(); ++i) count += Walk(*object.GetAt(i));
  } else if (object.IsDict()) {
    for (auto [key, value] : object.Entries()) count += Walk(*value);
  }
  return count;
}

}  // namespace

int main(int argc, char** argv) {
  // Fractions work, too: 0.5 gives 500,000 objects.
  const size_t wanted = (argc > 1 ? std::atof(argv[1]) : 10) * 1e6;
  // Taken before the document exists, so that the difference is what the document added.
  const size_t before = MemoryInUse();
  auto doc = std::make_unique<Document>();
  auto start = std::chrono::steady_clock::now();
  Obj* page = doc->CreateIndirectDict();
  for (int n = 0; g_objects < wanted; ++n) AddParagraph(*doc, *page, n);
  std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
  std::printf("%-22s %7.1f ns an object\n", "create", time.count() / static_cast<double>(g_objects));
  std::printf("%-22s %7.1f bytes an object, %zu MB in all\n", "memory", double(MemoryInUse() - before) / g_objects,
              (MemoryInUse() - before) >> 20);

  Document& impl = *doc;
  size_t found = 0;
  Measure("walk", [&] {
    for (Indirect* entry : impl.xref) found += Walk(*entry->GetDirect());
  });
  Measure("find /Type and /Foo", [&] {
    for (Indirect* entry : impl.xref)
      found += entry->FindObj(N::Type) != nullptr, found += entry->FindObj("Foo") != nullptr;
  });
  Measure("hash", [&] {
    for (Indirect* entry : impl.xref) found += entry->GetHash();
  });
  Measure("write", [&] {
    Filters::MemoryFilter memory(1 << 20, false);
    Filters::FilterWriter writer(memory);
    for (Indirect* entry : impl.xref) entry->GetDirect()->Write(writer);
    // Bytes still in the writer would be missing from Count().
    writer.Flush();
    found += memory.Count();
  });
  Measure("clone and delete", [&] {
    for (Indirect* entry : impl.xref) delete entry->GetDirect()->Clone();
  });
  // Must stay the last measurement: `impl` refers to the document that is deleted here.
  Measure("delete", [&] { doc.reset(); });
  return found == 0;
}
