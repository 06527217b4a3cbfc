/*
 * Appends a line to the log, and first cuts off its beginning when the line would take it over the
 * largest size. The rest is read into memory, and the file is emptied and written anew.
 */
#include "editor/formats/EditLog.h"

#include "editor/formats/CallerPath.h"
#include "os/Files.h"

namespace qox::PDF::Editor {
namespace {

uint64_t GetBytes(const EditSettings& settings, StringRef name, uint32_t kilobytes) {
  StringRef(settings.Get(name)).TrimStart(" ").ParseUInt32(&kilobytes);
  // Widened before the multiplication: from 4194304 kB on, the bytes don't fit in 32 bits.
  return uint64_t{kilobytes} * 1024;
}

}  // namespace

void AddToLog(const EditSettings& settings, StringRef line) {
  if (settings.Get("Log File").empty()) return;
  os::File log(ToSystemPath(settings.Get("Log File")), os::OpenMode::kAppend);
  uint64_t size = log.Size();
  if (size + line.size() > GetBytes(settings, "SPOOLER/Max. Log Size (kB)", 68)) {
    // At most the whole file, so that the size of the rest can't fall below zero.
    const uint64_t cut = std::min(size, GetBytes(settings, "SPOOLER/Log Trunc. Size (kB)", 16));
    std::string rest(size - cut, '\0');
    rest.resize(log.ReadAt(cut, rest.data(), rest.size()));
    // The cut may fall within a line, whose remains go too. Without a line break, npos + 1 is 0
    // and nothing is erased.
    rest.erase(0, rest.find('\n') + 1);
    log.Truncate(0);
    log.WriteAt(0, rest.data(), rest.size());
    size = rest.size();
  }
  const std::string text = line.ToStdString() + '\n';
  log.WriteAt(size, text.data(), text.size());
}

}  // namespace qox::PDF::Editor
