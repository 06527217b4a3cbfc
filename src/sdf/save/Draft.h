// Where a save writes before anything that exists is touched.
#pragma once

#include <memory>
#include <string>

#include "io/streams/Filter.h"
#include "os/Files.h"

namespace qox::SDF {

// The file that will take the place of another one, in the same folder. It goes unless it got there.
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
};

// Room that nobody else sees, on disk when there is some.
std::unique_ptr<Filters::Filter> MakeStaging(bool on_disk);

}  // namespace qox::SDF
