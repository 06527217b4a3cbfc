// What the library wants: switches, and a file in JSON (addons/html/ChromiumJob.cpp).
#pragma once

#include <rapidjson/document.h>

#include <string>

struct Job {
  Job(int count, char** arguments);  // raises a Failure

  // Milliseconds; negative: none
  int timeout = -1, script_time = -1, print_delay = -1;
  bool may_read_files = false, has_sandbox = true, is_careful = false, has_scripts = true;
  std::string output, profile, log, address;
  rapidjson::Document page;  // paper, margins, headers, ...

  std::string GetText(const char* name) const;
};
