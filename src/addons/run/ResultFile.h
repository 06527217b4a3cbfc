// What a program writes for a caller. An old file stays as it is until the new one is whole.
#pragma once

#include "addons/run/WorkFolder.h"
#include "base/text/UString.h"

namespace qox::PDF {

class ResultFile {
public:
  ResultFile(const UString& target, WorkFolder& folder);

  const std::string& GetPath() const noexcept { return m_path; }  // for the program; the file's name is the wanted one
  // Puts it where the caller wants it, and beside it what else is there, as the pictures of a web page. An error when
  // the program wrote nothing.
  void Deliver();

private:
  UString m_target;
  std::string m_path;
};

}  // namespace qox::PDF
