/*
 * Appends entries to one file that the threads of the process share. Nothing is written until
 * SetDigSigLogFilename has opened it; after that g_log is never replaced, so DigSigLog reads it
 * without the lock. An entry is built in memory and handed over in a single fwrite, which keeps
 * those of several threads from mixing.
 */
#include "crypto/certs/DigSigLog.h"

#include <unistd.h>

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <mutex>

#include "base/core/Exception.h"

namespace qox::Crypto {
namespace {

constexpr size_t kMaxEntry = 204797;  // with the name of the thread

std::atomic<FILE*> g_log{nullptr};  // open until the process ends
std::mutex g_opening;
std::atomic<unsigned> g_threads{0};

FILE* OpenLog(const UString& log_filename) {
  QOX_REQUIRE_AS("!log_filename.Empty()", !log_filename.Empty(), "Empty filename for digital signature logging");
  const std::filesystem::path path(log_filename.ConvertToUtf8());
  std::error_code error;
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), error);
  FILE* const m_ostream = error ? nullptr : fopen(path.c_str(), "wbe");
  QOX_REQUIRE_AS("m_ostream", m_ostream, "Failed to open file for digital signature logging");
  return m_ostream;
}

// "T[1]" for the first thread that writes.
const std::string& GetThreadName(FILE* log) {
  thread_local std::string name;
  if (name.empty()) {
    name = "T[" + std::to_string(++g_threads) + "]";
    fprintf(log, "%s = Thread %x\n", name.c_str(), static_cast<unsigned>(gettid()));
  }
  return name;
}

}  // namespace

bool SetDigSigLogFilename(const UString& path) {
  std::lock_guard lock(g_opening);
  // Checked under the lock, or two callers at once could both open a file. If OpenLog raises an
  // error, g_log stays null and a later call can try again.
  if (g_log) return false;
  g_log = OpenLog(path);
  return true;
}

void DigSigLog(const char* format, ...) {
  FILE* const log = g_log;
  if (!log || !format) return;
  std::string entry = GetThreadName(log) + ": ";
  const size_t start = entry.size();
  va_list arguments, again;
  va_start(arguments, format);
  va_copy(again, arguments);
  const int size = vsnprintf(nullptr, 0, format, arguments);
  // One more for the zero byte: "T[1]: " and "abc" take 6 + 3 + 1 = 10. Longer entries are cut at
  // kMaxEntry, and a failed measurement (negative size) counts as empty text.
  entry.resize(std::min(start + std::max(size, 0), kMaxEntry) + 1);
  vsnprintf(entry.data() + start, entry.size() - start, format, again);
  va_end(again);
  va_end(arguments);
  entry.pop_back();  // the zero byte
  if (!entry.ends_with('\n')) entry += '\n';
  entry += '\n';
  fwrite(entry.data(), 1, entry.size(), log);
  fflush(log);
}

}  // namespace qox::Crypto
