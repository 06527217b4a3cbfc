// bench_compare [JOB [FILE]]: the library, through its C interface, against qpdf, poppler and mupdf on the same files
// of the corpus (LUMOSA_CORPUS). Prints our time and memory, and how many times as much as each of them we take: of CPU
// time, wall time and memory. Below 1 we are ahead. JOB and FILE choose those whose names begin so.
//
// Each run is a process of its own, ours too: the program calls itself. Where eight draw at once, we have eight threads
// on one document, and the others eight processes.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "lumosa/lumosa.h"

namespace {

constexpr uint32_t kDrawnPages = 10;
constexpr int kRounds = 3;

const char* const kFiles[] = {
    "viewer/freeculture.pdf",          // a book
    "viewer/tracemonkey.pdf",          // a paper in two columns, with charts
    "archive/316267.pdf",              // a handbook with screen shots
    "archive/495712.pdf",              // a newsletter with photographs
    "archive/020806.pdf",              // a report
    "viewer/bug1721218_reduced.pdf",   // a data sheet
    "viewer/personwithdog.pdf",        // an illustration: gradients and transparency
    "viewer/issue13520.pdf",           // a large graphic
    "viewer/images.pdf",               // pictures from a browser
    "structure/fax-decode-parms.pdf",  // scans
    "structure/image-streams.pdf",     // pictures in all compressions
    "everyday/cmyk-image.pdf",         // a photograph for print
    "viewer/160F-2019.pdf",            // a form
};

// FILE, OUT and LAST (the last page that is drawn) are replaced.
struct Job {
  const char* name;
  int copies;
  std::vector<const char*> others;
};
const Job kJobs[] = {
    {"open", 1, {"qpdf --show-npages FILE", "pdfinfo FILE", "mutool show FILE trailer/Root/Pages/Count"}},
    {"save", 1, {"qpdf FILE OUT/q.pdf", "mutool clean FILE OUT/m.pdf"}},
    {"split", 1, {"qpdf --split-pages FILE OUT/q.pdf", "pdfseparate FILE OUT/p%d.pdf"}},
    {"flatten", 1, {"qpdf --flatten-annotations=all FILE OUT/q.pdf"}},
    {"text", 1, {"pdftotext FILE -", "mutool draw -q -F txt -o /dev/null FILE"}},
    {"draw-100", 1, {"pdftoppm -r 100 -l LAST FILE", "mutool draw -q -r 100 -F ppm -o /dev/null FILE 1-LAST"}},
    {"draw-150", 1, {"pdftoppm -r 150 -l LAST FILE", "mutool draw -q -r 150 -F ppm -o /dev/null FILE 1-LAST"}},
    {"eight-100", 8, {"pdftoppm -r 100 -l LAST FILE", "mutool draw -q -r 100 -F ppm -o /dev/null FILE 1-LAST"}},
    {"eight-150", 8, {"pdftoppm -r 150 -l LAST FILE", "mutool draw -q -r 150 -F ppm -o /dev/null FILE 1-LAST"}},
};

// What is measured of us

void Check(QOX_Exception error) {
  if (!error) return;
  std::fprintf(stderr, "%s\n", QOX_GetFullMessage(error));
  std::exit(1);
}

template <class Result, class Function, class... Args>
Result Get(Function function, Args... args) {
  Result result{};
  Check(function(args..., &result));
  return result;
}

void Save(QOX_PDFDoc doc, const std::string& path) {
  const QOX_UString text = Get<QOX_UString>(QOX_UStringCreateFromCharString, path.c_str(), -1, QOX_UStringUtf8);
  Check(QOX_PDFDocSave(doc, text, 0));
  Check(QOX_UStringDestroy(text));
}

void Split(QOX_PDFDoc doc, const std::string& folder) {
  const uint32_t count = Get<uint32_t>(QOX_PDFDocGetPageCount, doc);
  for (uint32_t page = 1; page <= count; ++page) {
    const auto part = Get<QOX_PDFDoc>(QOX_PDFDocCreate);
    Check(QOX_PDFDocInsertPages(part, 1, doc, page, page, 0));
    Save(part, folder + "/" + std::to_string(page) + ".pdf");
    Check(QOX_PDFDocDestroy(part));
  }
}

size_t ReadText(QOX_ElementReader reader) {
  size_t units = 0;
  while (const auto element = Get<QOX_Element>(QOX_ElementReaderNext, reader)) {
    const auto type = Get<int32_t>(QOX_ElementGetType, element);
    if (type == QOX_ElementText) {
      const auto text = Get<QOX_UString>(QOX_ElementGetTextString, element);
      units += Get<uint32_t>(QOX_UStringGetLength, text);
      Check(QOX_UStringDestroy(text));
    } else if (type == QOX_ElementForm) {
      Check(QOX_ElementReaderFormBegin(reader));
      units += ReadText(reader);
      Get<bool>(QOX_ElementReaderEnd, reader);
    }
  }
  return units;
}

void ReadText(QOX_PDFDoc doc) {
  const auto reader = Get<QOX_ElementReader>(QOX_ElementReaderCreate);
  size_t units = 0;
  const auto count = Get<uint32_t>(QOX_PDFDocGetPageCount, doc);
  for (uint32_t page = 1; page <= count; ++page) {
    Check(QOX_ElementReaderBeginOnPage(reader, Get<QOX_Page>(QOX_PDFDocGetPage, doc, page), nullptr));
    units += ReadText(reader);
    Get<bool>(QOX_ElementReaderEnd, reader);
  }
  Check(QOX_ElementReaderDestroy(reader));
  std::printf("%zu\n", units);
}

void Draw(QOX_PDFDoc doc, double dpi) {
  const uint32_t last = std::min(Get<uint32_t>(QOX_PDFDocGetPageCount, doc), kDrawnPages);
  const auto draw = Get<QOX_PDFDraw>(QOX_PDFDrawCreate, dpi);
  for (uint32_t page = 1; page <= last; ++page) {
    uint32_t width, height, stride;
    const uint8_t* pixels;
    Check(QOX_PDFDrawGetBitmap(draw, Get<QOX_Page>(QOX_PDFDocGetPage, doc, page), &width, &height, &stride, &dpi,
                               QOX_PDFDrawRGB, false, &pixels));
  }
  Check(QOX_PDFDrawDestroy(draw));
}

int Work(const std::string& job, const char* path, const std::string& folder) {
  Check(QOX_LumosaInitialize(nullptr));
  const auto doc = Get<QOX_PDFDoc>(QOX_PDFDocCreateFromFilePath, path);
  if (Get<bool>(QOX_PDFDocIsEncrypted, doc)) Get<bool>(QOX_PDFDocInitSecurityHandler, doc, nullptr);
  if (job == "open") std::printf("%u\n", Get<uint32_t>(QOX_PDFDocGetPageCount, doc));
  if (job == "text") ReadText(doc);
  if (job == "save") Save(doc, folder + "/ours.pdf");
  if (job == "split") Split(doc, folder);
  if (job == "flatten") {
    Check(QOX_PDFDocFlattenAnnotations(doc, false));
    Save(doc, folder + "/ours.pdf");
  }
  const double dpi = job.ends_with("150") ? 150 : 100;
  if (job.starts_with("draw")) Draw(doc, dpi);
  if (job.starts_with("eight")) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back(Draw, doc, dpi);
  }
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}

// Measuring

struct Cost {
  double cpu = 1e9, wall = 1e9, memory = 1e9;  // seconds and MB
};

pid_t Start(std::vector<std::string>& words) {
  const pid_t child = fork();
  if (child != 0) return child;
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  if (!std::freopen("/dev/null", "w", stdout) || !std::freopen("/dev/null", "w", stderr)) _exit(127);
  execvp(arguments[0], arguments.data());
  _exit(127);
}

Cost Run(std::vector<std::string> words, int copies) {
  std::fflush(stdout);  // else the children write it, too
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < copies; ++i) Start(words);
  Cost cost{0, 0, 0};
  for (int i = 0; i < copies; ++i) {
    rusage usage;
    int status;
    if (wait4(-1, &status, 0, &usage) < 0) std::abort();
    if (!WIFEXITED(status) || WEXITSTATUS(status) == 127 || (i == 0 && words[1] == "--work" && status != 0))
      std::printf("%s failed\n", words[0].c_str());
    for (const timeval& time : {usage.ru_utime, usage.ru_stime})
      cost.cpu += static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) * 1e-6;
    cost.memory += static_cast<double>(usage.ru_maxrss) / 1024;
  }
  cost.wall = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  return cost;
}

void KeepLeast(Cost& best, const Cost& cost) {
  best = {std::min(best.cpu, cost.cpu), std::min(best.wall, cost.wall), std::min(best.memory, cost.memory)};
}

std::vector<std::string> GetWords(const char* command, const std::string& path, const std::string& folder) {
  std::vector<std::string> words;
  std::istringstream stream(command);
  for (std::string word; stream >> word;) {
    for (const auto& [name, value] :
         {std::pair<std::string, std::string>{"FILE", path}, {"OUT", folder}, {"LAST", std::to_string(kDrawnPages)}})
      if (const size_t at = word.find(name); at != word.npos) word.replace(at, name.size(), value);
    words.push_back(word);
  }
  return words;
}

struct Means {
  double cpu = 0, wall = 0, memory = 0;  // sums of logarithms
  int count = 0;
};

void PrintRatios(const char* name, double cpu, double wall, double memory) {
  std::printf("  %s %.2f %.2f %.2f", name, cpu, wall, memory);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 5 && std::string(argv[1]) == "--work") return Work(argv[2], argv[3], argv[4]);
  const char* const corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) return std::puts("LUMOSA_CORPUS is not set"), 1;
  const std::string folder = std::filesystem::temp_directory_path() / ("bench_compare." + std::to_string(getpid()));
  const std::string wanted_job = argc > 1 ? argv[1] : "", wanted_file = argc > 2 ? argv[2] : "";
  std::puts("ours, then ours / theirs: CPU time, wall time, memory");
  for (const Job& job : kJobs) {
    if (!std::string(job.name).starts_with(wanted_job)) continue;
    std::map<std::string, Means> means;
    for (const std::string file : kFiles) {
      const std::string path = std::string(corpus) + "/pdf/" + file, name = std::filesystem::path(file).stem();
      if (!name.starts_with(wanted_file)) continue;
      std::vector<std::vector<std::string>> commands{{argv[0], "--work", job.name, path, folder}};
      for (const char* other : job.others) commands.push_back(GetWords(other, path, folder));
      std::vector<Cost> costs(commands.size());
      for (int round = 0; round < kRounds; ++round) {
        for (size_t i = 0; i < commands.size(); ++i) {
          std::filesystem::create_directory(folder);
          KeepLeast(costs[i], Run(commands[i], i == 0 ? 1 : job.copies));
          std::filesystem::remove_all(folder);
        }
      }
      const Cost& ours = costs[0];
      std::printf("%-9s %-20s %6.0f ms %4.0f MB", job.name, name.c_str(), ours.cpu * 1e3, ours.memory);
      for (size_t i = 1; i < commands.size(); ++i) {
        const Cost ratio{ours.cpu / costs[i].cpu, ours.wall / costs[i].wall, ours.memory / costs[i].memory};
        PrintRatios(commands[i][0].c_str(), ratio.cpu, ratio.wall, ratio.memory);
        Means& mean = means[commands[i][0]];
        mean.cpu += std::log(ratio.cpu), mean.wall += std::log(ratio.wall), mean.memory += std::log(ratio.memory);
        ++mean.count;
      }
      std::puts("");
      std::fflush(stdout);
    }
    std::printf("%-9s %-38s", job.name, "MEAN");
    for (const auto& [other, mean] : means)
      PrintRatios(other.c_str(), std::exp(mean.cpu / mean.count), std::exp(mean.wall / mean.count),
                  std::exp(mean.memory / mean.count));
    std::puts("");
  }
}
