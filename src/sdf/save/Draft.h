// Where a save writes before anything that exists is touched.
#pragma once

#include <cstdio>
#include <memory>
#include <optional>
#include <string>

#include "base/text/UString.h"
#include "io/streams/Filter.h"
#include "os/Files.h"

namespace qox::SDF {

// The file that will take the place of another one, in the same folder. It goes unless it got there; when the process
// is killed, the next save to that place removes it.
class Draft {
public:
  explicit Draft(const std::string& target);
  Draft(const Draft&) = delete;
  ~Draft();

  std::unique_ptr<Filters::Filter> Open();  // once
  void TakePlace();                         // when that filter is gone

private:
  std::string m_target, m_path;
  os::File m_file;
  os::File m_lock;  // the same file, open until it is in its place: it shows others that somebody works on it
};

bool IsDevice(const std::string& path);  // it exists, and is no regular file

// A file that others write, such as a picture. Unless they come to `Finish`, an old one stays as it was.
class WholeFile {
public:
  explicit WholeFile(const UString& path);
  Filters::Filter& GetFilter() { return *m_file; }
  void Finish();  // when all is written and flushed

private:
  std::optional<Draft> m_draft;  // none for a device
  std::unique_ptr<Filters::Filter> m_file;
};

// A pipe, a terminal or the like: it takes the bytes in their order.
class DeviceOutput final : public Filters::BufFilter {
public:
  explicit DeviceOutput(const std::string& path);
  const char* GetName() const override { return "DeviceOutput"; }
  void Flush() override;

private:
  size_t Process() override;

  std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_device;
};

// Room that nobody else sees, on disk when there is some.
std::unique_ptr<Filters::Filter> MakeStaging(bool on_disk);

// A file with this text. After an error, an old one is as it was.
void SaveText(const UString& path, StringRef text);

}  // namespace qox::SDF
