// The files of a conversion, and the small ones that become part of the pages instead.
#pragma once

#include <map>

#include "convert/pages/PartWriter.h"
#include "io/streams/MemoryFilter.h"

namespace qox::SVG {

class SvgFiles final : public PDF::PartWriter {
public:
  SvgFiles(std::string folder, bool embeds_all) : m_folder(std::move(folder)), m_embeds_all(embeds_all) {}

  Filters::FilterWriter& Begin(const std::string& name) override;
  void End() override;
  void RemoveLast() override;
  void Finish() override {}

  void WriteFile(const std::string& name, StringRef content) const;
  std::string GetPath(const std::string& name) const { return m_folder + name; }

  // Where a page finds a part: in its file, or in the address itself
  const std::string& GetAddress(const std::string& name) const { return m_addresses.at(name); }
  void ForgetAddresses() { m_addresses.clear(); }

private:
  const std::string m_folder;  // with a "/" behind it
  const bool m_embeds_all;
  std::string m_name;
  std::unique_ptr<Filters::MemoryFilter> m_part;
  Filters::FilterWriter m_writer;
  std::map<std::string, std::string> m_addresses;
};

std::string MakeDataAddress(const char* type, StringRef content);

}  // namespace qox::SVG
