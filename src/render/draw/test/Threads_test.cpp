// Many threads at work, each on documents of its own or all on one. Built with the preset tsan, this finds what they
// do to each other.
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <shared_mutex>
#include <thread>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::PDF {
namespace {

constexpr size_t kThreads = 8;

// The call returns only after every thread has joined, so the work may capture the caller's locals
// by reference. An exception that leaves the work ends the whole program, since nothing catches it
// inside the thread.
void RunThreads(const std::function<void(size_t)>& work) {
  std::vector<std::thread> threads;
  for (size_t i = 0; i < kThreads; ++i) threads.emplace_back(work, i);
  for (std::thread& thread : threads) thread.join();
}

// A form comes as one element: FormBegin goes inside it, the recursion reads it to its end, and
// End leads back to the elements that follow it in the outer loop.
void ReadText(IPDFElementReader& reader, std::string& text) {
  while (const Element* element = reader.Next()) {
    if (element->GetType() == Element::e_text) text += element->GetTextString().ConvertToUtf8();
    if (element->GetType() != Element::e_form) continue;
    reader.FormBegin();
    ReadText(reader, text);
    reader.End();
  }
}

// What a page shows, as far as two readings can be compared.
std::string Look(Page page) {
  PDFDraw draw(40);
  const PDFDraw::Bitmap bitmap = draw.GetBitmap(page, PDFDraw::e_rgb, false, true);
  std::string result(reinterpret_cast<const char*>(bitmap.data), size_t{bitmap.stride} * bitmap.height);
  ElementReaderImpl reader;
  reader.Begin(page);
  ReadText(reader, result);
  reader.End();
  return result;
}

std::vector<UString> Files(const char* folder) {
  std::vector<UString> files;
  for (const auto& entry : std::filesystem::directory_iterator(std::getenv("LUMOSA_CORPUS") + std::string(folder)))
    if (entry.path().extension() == ".pdf") files.emplace_back(entry.path().string());
  return files;
}

std::vector<std::string> LookAtFirstPages(const PDFDoc& doc) {
  std::vector<std::string> looks;
  try {
    for (uint32_t number = 1; number <= std::min(doc.GetPageCount(), 3u); ++number)
      looks.push_back(Look(doc.GetPage(number)));
  } catch (const Common::Exception& e) {  // some are damaged
    // The looks of the pages before the damaged one stay and the message takes its place, so a
    // damaged file has to fail in the same way each time to compare equal.
    looks.emplace_back(e.what());
  }
  return looks;
}

// Calls back with each document that opens without a password.
void ForFiles(const std::vector<UString>& files, size_t first, size_t step, const std::function<void(PDFDoc&)>& work) {
  // Callers that pass their own number as first and the thread count as step share no file: of
  // eight threads, number 3 takes the files 3, 11, 19 and so on.
  for (size_t i = first; i < files.size(); i += step) {
    SCOPED_TRACE(files[i].ConvertToUtf8());
    try {
      PDFDoc doc = PDFDoc::CreateFromMappedFile(files[i]);
      if (doc.InitStdSecurityHandler(StringRef())) work(doc);
    } catch (const Common::Exception&) {
    }
  }
}

}  // namespace

TEST(Threads, WorkOnDocumentsOfTheirOwn) {
  if (!std::getenv("LUMOSA_CORPUS")) GTEST_SKIP() << "needs LUMOSA_CORPUS";
  const std::vector<UString> files = Files("/pdf/everyday");
  RunThreads([&](size_t thread) {
    ForFiles(files, thread, kThreads, [](PDFDoc& doc) {
      const std::vector<std::string> before = LookAtFirstPages(doc);
      // The saved bytes are dropped. What counts is that the open document looks the same after it
      // was saved.
      SDF::SaveToBuffer(doc.GetDocument(), 1, "%PDF-1.7");
      EXPECT_TRUE(LookAtFirstPages(doc) == before);
    });
  });
}

TEST(Threads, ReadOneDocument) {
  if (!std::getenv("LUMOSA_CORPUS")) GTEST_SKIP() << "needs LUMOSA_CORPUS";
  ForFiles(Files("/pdf/everyday"), 0, 1, [](PDFDoc& doc) {
    std::vector<std::string> looks[kThreads];
    RunThreads([&](size_t thread) {
      // The shared lock lets all the threads read at the same time. The array needs no lock,
      // because each thread writes only its own slot.
      std::shared_lock lock(doc.GetDocument().lock);
      looks[thread] = LookAtFirstPages(doc);
    });
    for (const auto& look : looks) EXPECT_TRUE(look == looks[0]);
  });
}

}  // namespace qox::PDF
