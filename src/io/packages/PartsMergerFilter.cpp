/*
 * Joins the numbered pieces of a part into one stream: the constructor attaches piece 0, and Size
 * puts the next piece in place of the attached one once that has run dry. The other reading calls
 * go to the attached piece, so a pointer from Begin belongs to that piece and is not to be used
 * after Size has moved on.
 */
#include "io/packages/PartsMergerFilter.h"

#include "base/core/Exception.h"

namespace qox::opc {

PartsMergerFilter::PartsMergerFilter(Filters::AbstractPackage& package, std::string base_name)
    : m_package(package), m_base_name(std::move(base_name)) {
  if (Open("[0].piece")) return;
  m_is_last = Open("[0].last.piece");
  QOX_REQUIRE(m_is_last, "Package file is corrupted");
}

bool PartsMergerFilter::Open(const std::string& piece) {
  std::unique_ptr<Filters::Filter> stream = m_package.OpenEntry((m_base_name + "/" + piece).c_str());
  if (!stream) return false;
  m_attached = std::move(stream);
  return true;
}

size_t PartsMergerFilter::Size() {
  for (;;) {
    // An empty piece in the middle is passed over. 0 comes back only from the last piece and so
    // means the end of the part.
    if (const size_t size = m_attached->Size(); size || m_is_last) return size;
    const std::string number = "[" + std::to_string(++m_index) + "]";
    if (Open(number + ".piece")) continue;
    m_is_last = Open(number + ".last.piece");
    QOX_REQUIRE(m_is_last, "Package file is corrupted");
  }
}

std::unique_ptr<Filters::Filter> OpenEntry(Filters::AbstractPackage& package, const std::string& name) {
  if (auto stream = package.OpenEntry(name.c_str())) return stream;
  for (const char* const first : {"/[0].piece", "/[0].last.piece"})
    if (package.HasEntry((name + first).c_str())) return std::make_unique<PartsMergerFilter>(package, name);
  return nullptr;
}

}  // namespace qox::opc
