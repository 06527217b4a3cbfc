/*
 * Takes parts between Begin and End into memory, as their size decides whether they become files
 * or data addresses. The address of each is kept under its name for the pages that show it.
 * WriteFile is also used directly, for content that is complete.
 */
#include "convert/svg/pages/SvgFiles.h"

#include "base/sys/PathOps.h"
#include "base/text/Base64Text.h"
#include "convert/svg/SvgMarkup.h"
#include "sdf/save/Draft.h"

namespace qox::SVG {

std::string MakeDataAddress(const char* type, StringRef content) {
  return std::string("data:") + type + ";base64," + Common::Base64EncodeText(content.data(), content.size());
}

Filters::FilterWriter& SvgFiles::Begin(const std::string& name) {
  m_name = name;
  m_part = std::make_unique<Filters::MemoryFilter>(0x1000, false);
  return m_writer = Filters::FilterWriter(*m_part);
}

void SvgFiles::End() {
  constexpr size_t kSmall = 1024;  // such as a letter that was scanned
  // The writer may still hold bytes, which would be missing from the size and the content.
  m_writer.Flush();
  const StringRef content(reinterpret_cast<const char*>(m_part->GetBuffer()), m_part->Count());
  if (m_embeds_all || content.size() < kSmall) {
    m_addresses[m_name] = MakeDataAddress(m_name.ends_with(".jpg") ? "image/jpeg" : "image/png", content);
  } else {
    WriteFile(m_name, content);
    m_addresses[m_name] = SVG::GetAddress(m_name);
  }
  m_part.reset();
}

// One that is part of the pages has no file.
void SvgFiles::RemoveLast() {
  // The address tells where the part went: that of its file, or one that starts with "data:",
  // which has nothing to delete.
  if (m_addresses[m_name] == SVG::GetAddress(m_name)) PathOps::Remove(GetPath(m_name));
  m_addresses.erase(m_name);
}

void SvgFiles::WriteFile(const std::string& name, StringRef content) const {
  SDF::WholeFile file{UString(StringRef(GetPath(name)))};
  Filters::FilterWriter out(file.GetFilter());
  out.WriteString(content);
  // Must come before Finish, or the end of the content would not be in the file.
  out.FlushAll();
  file.Finish();
}

}  // namespace qox::SVG
