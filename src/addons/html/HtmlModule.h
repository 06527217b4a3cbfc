// The program that makes pages of HTML. There are two kinds of it, which take their settings in different ways: one
// drives a browser, an older one knows only switches. Which of them is there is found out once in a process.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF {

enum class HtmlModule { none, old, chromium };

// The program, or the folder that it lies in. It counts only until one has been found.
void SetHtmlModulePath(const std::string& path);

HtmlModule FindHtmlModule() noexcept;
HtmlModule RequireHtmlModule();   // an error when there is none
std::string GetHtmlModulePath();  // of the one that was found
std::string DescribeMissingHtmlModule();

// For settings that the other kind lacks
void RequireOldHtmlModule();
void RequireChromiumModule();

}  // namespace qox::PDF
