// bench_compare [JOB [FILE]]: the library, through its C interface, against qpdf, poppler, mupdf and LibreOffice on the
// same files of the corpus (LUMOSA_CORPUS). Prints our time and memory, and how many times as much as each of them we
// take: of CPU time, wall time and memory. Below 1 we are ahead. JOB and FILE choose those whose names begin so.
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
#include <vector>

#include "Work.h"

namespace {

constexpr int kRounds = 3;

using Files = std::vector<const char*>;
const Files kDocuments = {
    "pdf/viewer/freeculture.pdf",          // a book
    "pdf/viewer/tracemonkey.pdf",          // a paper in two columns, with charts
    "pdf/archive/316267.pdf",              // a handbook with screen shots
    "pdf/archive/495712.pdf",              // a newsletter with photographs
    "pdf/archive/020806.pdf",              // a report
    "pdf/viewer/bug1721218_reduced.pdf",   // a data sheet
    "pdf/viewer/personwithdog.pdf",        // an illustration: gradients and transparency
    "pdf/viewer/issue13520.pdf",           // a large graphic
    "pdf/viewer/images.pdf",               // pictures from a browser
    "pdf/structure/fax-decode-parms.pdf",  // scans
    "pdf/structure/image-streams.pdf",     // pictures in all compressions
    "pdf/everyday/cmyk-image.pdf",         // a photograph for print
    "pdf/viewer/160F-2019.pdf",            // a form
};
const Files kShort(kDocuments.begin() + 3, kDocuments.end());  // few pages
const Files kForms = {"pdf/viewer/160F-2019.pdf", "pdf/viewer/prefilled_f1040.pdf", "pdf/signed/fieldmdp-exclude.pdf",
                      "pdf/archive/392154.pdf", "pdf/viewer/issue17492.pdf"};
const Files kLetters = {
    "office/office/stress010.docx",                    // a long report
    "office/office/stress018.docx",                    // a long letter
    "office/standard/Hyperlink_-_internal.docx",       // a handbook
    "office/standard/632399964516872542_1.docx",       // a handbook with tables and pictures
    "office/mixed/017097.docx",                        // tables
    "office/standard/footnote.docx",                   // a short report
    "office/builder/RA001-Tracked-Revisions-01.docx",  // tracked changes
};

const Files kSets = {"pdf/archive", "pdf/library", "pdf/viewer", "pdf/structure"};  // 50 documents of each folder
// The first 20 files of a folder with this ending
const Files kOffice = {"office/standard/*.docx", "office/standard/*.xlsx", "office/standard/*.pptx",
                       "office/mixed/*.doc",     "office/mixed/*.xls",     "office/mixed/*.ppt",
                       "office/mixed/*.rtf"};
const Files kMessages = {"mail/office/*.msg", "mail/messages/*.eml"};
const Files kWebPages = {"OUT.tools/page.html"};
const std::vector<const char*> kNobody;  // does the same
const char kConvertByOffice[] =
    "soffice -env:UserInstallation=file://OUT.tools/office --headless --convert-to pdf --outdir OUT FILE";

// FILE, OUT (a folder that is new for each run) and LAST (the last page that is drawn) are replaced. What others need
// is in the folder OUT.tools.
struct Job {
  const char* name;
  int copies;
  std::vector<const char*> others;
  const Files& files = kDocuments;
};
const Job kJobs[] = {
    {"open", 1, {"qpdf --show-npages FILE", "pdfinfo FILE", "mutool show FILE trailer/Root/Pages/Count"}},
    {"save", 1, {"qpdf --object-streams=disable FILE OUT/q.pdf", "mutool clean FILE OUT/m.pdf"}},
    {"pack", 1, {"qpdf --object-streams=generate FILE OUT/q.pdf"}},
    {"linearize", 1, {"qpdf --linearize FILE OUT/q.pdf"}},
    {"split", 1, {"qpdf --split-pages FILE OUT/q.pdf", "pdfseparate FILE OUT/p%d.pdf"}},
    {"flatten", 1, {"qpdf --flatten-annotations=all FILE OUT/q.pdf"}},
    {"text", 1, {"pdftotext FILE -", "mutool draw -q -F txt -o /dev/null FILE"}},
    {"fill", 1, {"mutool run OUT.tools/fill.js FILE OUT/m.pdf"}, kForms},
    {"sign", 1, {"pdfsig -nocert -nssdir OUT.tools/nss -add-signature -nick bench FILE OUT/p.pdf"}},
    {"merge",
     1,
     {"qpdf --empty --pages FILE FILE -- OUT/q.pdf", "pdfunite FILE FILE OUT/p.pdf",
      "mutool merge -o OUT/m.pdf FILE FILE"}},
    {"merge-50",
     1,
     {"qpdf --empty --pages FILE -- OUT/q.pdf", "pdfunite FILE OUT/p.pdf", "mutool merge -o OUT/m.pdf FILE"},
     kSets},
    {"optimize", 1, {"qpdf --object-streams=generate --recompress-flate --compression-level=9 FILE OUT/q.pdf"}},
    {"convert", 1, {kConvertByOffice}, kLetters},
    {"files", 1, {kConvertByOffice}, kOffice},
    {"mail", 1, kNobody, kMessages},
    {"web", 1, {kConvertByOffice}, kWebPages},
    {"replace", 1, kNobody},
    {"svg", 1, {"mutool draw -q -F svg -o OUT/m%d.svg FILE"}, kShort},
    {"html", 1, {"pdftohtml -q -c FILE OUT/p.html"}, kShort},
    {"xps", 1, kNobody, kShort},
    {"tiff", 1, {"pdftoppm -r 100 -tiff -tiffcompression deflate FILE OUT/p"}, kShort},
    {"first-100", 1, {"pdftoppm -r 100 -l 1 FILE", "mutool draw -q -r 100 -F ppm -o /dev/null FILE 1"}},
    {"draw-100", 1, {"pdftoppm -r 100 -l LAST FILE", "mutool draw -q -r 100 -F ppm -o /dev/null FILE 1-LAST"}},
    {"draw-150", 1, {"pdftoppm -r 150 -l LAST FILE", "mutool draw -q -r 150 -F ppm -o /dev/null FILE 1-LAST"}},
    {"eight-100", 8, {"pdftoppm -r 100 -l LAST FILE", "mutool draw -q -r 100 -F ppm -o /dev/null FILE 1-LAST"}},
    {"eight-150", 8, {"pdftoppm -r 150 -l LAST FILE", "mutool draw -q -r 150 -F ppm -o /dev/null FILE 1-LAST"}},
};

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
    if (word == "FILE" && std::filesystem::is_directory(path)) {
      for (const std::string& file : ListFiles(path)) words.push_back(file);
      continue;
    }
    for (const auto& [name, value] :
         {std::pair<std::string, std::string>{"FILE", path}, {"OUT", folder}, {"LAST", std::to_string(kDrawnPages)}})
      if (const size_t at = word.find(name); at != word.npos) word.replace(at, name.size(), value);
    words.push_back(word);
  }
  return words;
}

// A key to sign with, and a script that fills the texts of a form.
void MakeTools(const std::string& folder) {
  const std::string command = "mkdir " + folder + " && cd " + folder + R"( && mkdir nss &&
    openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=bench -keyout key.pem -out certificate.pem 2>/dev/null &&
    openssl pkcs12 -export -in certificate.pem -inkey key.pem -name bench -passout pass: -out key.p12 &&
    certutil -N -d nss --empty-password && pk12util -i key.p12 -d nss -W '' >/dev/null &&
    cat >fill.js <<'END'
      var doc = new PDFDocument(scriptArgs[0]);
      for (var i = 0; i < doc.countPages(); ++i)
        doc.loadPage(i).getWidgets().forEach(function (widget) {
          if (widget.getFieldType() == "text") widget.setTextValue("Text"), widget.update();
        });
      doc.save(scriptArgs[1]);
END
    pdftohtml -q -s -i -noframes $LUMOSA_CORPUS/pdf/viewer/tracemonkey.pdf page.html)";
  if (std::system(command.c_str()) != 0) std::puts("No tools: openssl, or certutil and pk12util of libnss3-tools");
}

// A folder with links to the first files that fit the pattern.
std::string MakeOfficeSet(const std::string& pattern, const std::string& folder) {
  const std::string set = folder + ".tools/" + pattern.substr(pattern.rfind('.') + 1);
  const std::string command = "mkdir -p " + set + " && ln -sf $(ls " + pattern + " | head -20) " + set;
  if (std::system(command.c_str()) != 0) std::printf("No files: %s\n", pattern.c_str());
  return set;
}

// A folder with links to the first 50 documents of a folder that all programs read without a warning.
std::string MakeSet(const std::string& documents, const std::string& folder) {
  if (documents.find('*') != documents.npos) return MakeOfficeSet(documents, folder);
  const std::string set = folder + ".tools/" + std::filesystem::path(documents).filename().string();
  const std::string command = "mkdir -p " + set + " && for f in " + documents +
                              "/*.pdf; do ! qpdf --is-encrypted $f && qpdf --check $f && pdfunite $f $f " + set +
                              "/try && ln -s $f " + set + "; [ $(ls " + set +
                              "/*.pdf | wc -l) = 50 ] && break; done >/dev/null 2>&1";
  if (std::system(command.c_str()) != 0) std::printf("Fewer than 50 documents: %s\n", documents.c_str());
  std::filesystem::remove(set + "/try");
  return set;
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
  MakeTools(folder + ".tools");
  std::puts("ours, then ours / theirs: CPU time, wall time, memory");
  for (const Job& job : kJobs) {
    if (!std::string(job.name).starts_with(wanted_job)) continue;
    std::map<std::string, Means> means;
    for (const std::string file : job.files) {
      std::string path = std::string(corpus) + "/" + file;
      if (file.starts_with("OUT")) path = folder + file.substr(3);
      const bool is_pattern = file.find('*') != file.npos;
      const std::string name =
          is_pattern ? file.substr(file.rfind('.') + 1) : std::filesystem::path(file).stem().string();
      if (!name.starts_with(wanted_file)) continue;
      if (is_pattern || std::filesystem::is_directory(path)) path = MakeSet(path, folder);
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
  std::filesystem::remove_all(folder + ".tools");
}
