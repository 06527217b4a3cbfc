// One web page for the program that drives a browser (programs/chromium). It takes switches and a file in JSON.
#pragma once

#include "addons/html/HtmlLayout.h"
#include "addons/html/WebPage.h"

namespace qox::PDF {

class ChromiumJob {
public:
  ChromiumJob(const HtmlLayout& layout, const WebPage& page, WorkFolder& folder);

  // Returns the path of the PDF file. `output` gets what the program said.
  std::string Run(std::string& output) const;

private:
  std::string DescribePage() const;
  std::vector<std::string> ListArguments(const std::string& result) const;

  HtmlLayout m_layout;
  const WebPage& m_page;
  WorkFolder& m_folder;
};

}  // namespace qox::PDF
