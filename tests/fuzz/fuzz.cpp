// fuzz SECONDS FILE..   feeds damaged variants of each file to the decoder that its name begins with, such as
//                       "png:4:3:8-anything"
// fuzz SECONDS#N FILE.. begins with variant N: "#N" runs that one alone, to look into a failure
//
// Best built with the preset "asan". A crash, an input that takes too long and too much memory end the program and
// name the variant.
#include <signal.h>
#include <sys/resource.h>
#include <sys/time.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>

#include "Damage.h"
#include "FilterChain.h"
#include "io/streams/test/SmallWindows.h"

using namespace qox::Filters;
using Random = std::mt19937;

// Aborting reaches our handler.
extern "C" const char* __asan_default_options() { return "abort_on_error=1:allocator_may_return_null=1"; }
// Fontconfig refers to parts of its fonts by offsets, so these look lost.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }

namespace {

constexpr unsigned kSecondsPerInput = 20;  // of work: busy machines take longer
constexpr unsigned kLongestWait = 200;     // also for threads that wait for each other
constexpr long kMaxMemoryKB = 1500 << 10;
constexpr size_t kMaxOutput = 16 << 20;

char g_current[256];

void NameVariant(int signal) {
  const std::string text = std::string(signal == SIGALRM || signal == SIGPROF ? "too slow: " : "failed: ") + g_current;
  [[maybe_unused]] const ssize_t n = write(STDERR_FILENO, text.data(), text.size());
  ::signal(signal, SIG_DFL);
  raise(signal);
}

void LimitTime(unsigned seconds, unsigned wait) {
  const itimerval work = {{}, {seconds, 0}};
  setitimer(ITIMER_PROF, &work, nullptr);
  alarm(wait);
}

void DamageParameters(std::vector<int>& parameters, Random& random) {
  static constexpr int kTelling[] = {-1, 0, 1, 2, 3, 4, 7, 8, 9, 16, 31, 32, 33, 1728, 65536, INT32_MAX, INT32_MIN};
  if (!parameters.empty() && random() % 4 == 0)
    parameters[random() % parameters.size()] = kTelling[random() % std::size(kTelling)];
}

void RunVariant(Stage stage, std::string data, uint32_t number) {
  Random random(number);
  Damage(data, random);
  DamageParameters(stage.parameters, random);
  const size_t window = random() % 2 ? 1 + random() % 16 : 4096;
  try {
    const auto decoder = MakeDecoder(stage, std::make_unique<SmallSource>(std::move(data), window));
    size_t total = 0;
    for (size_t n; total < kMaxOutput && (n = decoder->Size()); total += n) {
      volatile unsigned char last = decoder->Begin()[n - 1];
      (void)last;
      decoder->Consume(n);
    }
  } catch (const std::exception&) {  // as good an answer as any
  }
}

void Fuzz(const std::filesystem::path& file, const std::string& amount) {
  const std::string name = file.filename();
  const Stage stage = ParseStages(name.substr(0, name.find('-'))).at(0);
  std::ifstream in(file, std::ios::binary);
  if (!in) {
    std::perror(file.c_str());
    std::exit(1);
  }
  const std::string data{std::istreambuf_iterator<char>(in), {}};
  const size_t mark = std::min(amount.find('#'), amount.size());
  const auto end =
      std::chrono::steady_clock::now() + std::chrono::duration<double>(std::atof(amount.substr(0, mark).c_str()));
  uint32_t number = std::strtoul(amount.substr(std::min(mark + 1, amount.size())).c_str(), nullptr, 10);
  do {
    std::snprintf(g_current, sizeof g_current, "'#%u' %s\n", number, file.c_str());
    LimitTime(kSecondsPerInput, kLongestWait);
    RunVariant(stage, data, number++);
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    if (usage.ru_maxrss > kMaxMemoryKB) {
      std::fprintf(stderr, "too much memory: ");
      std::abort();
    }
  } while (std::chrono::steady_clock::now() < end);
  LimitTime(0, 0);
  std::printf("%s: %u variants\n", name.c_str(), number);
}

}  // namespace

int main(int argc, char** argv) {
  for (int signal : {SIGABRT, SIGALRM, SIGPROF, SIGSEGV, SIGBUS, SIGFPE, SIGILL}) ::signal(signal, NameVariant);
  for (int i = 2; i < argc; ++i) Fuzz(argv[i], argv[1]);
}
