// Reads a part that a package holds in pieces, "name/[0].piece", "name/[1].piece" ... "name/[n].last.piece", as one
// stream.
#pragma once

#include <string>

#include "io/packages/Package.h"

namespace qox::opc {

class PartsMergerFilter final : public Filters::Filter {
public:
  PartsMergerFilter(Filters::AbstractPackage& package, std::string base_name);

  const char* GetName() const override { return "PartsMergerFilter"; }
  unsigned char* Begin() override { return m_attached->Begin(); }
  size_t Size() override;
  void Consume(size_t n) override { m_attached->Consume(n); }
  size_t Count() const override { return m_attached->Count(); }
  size_t SetCount(size_t n) override { return m_attached->SetCount(n); }
  void Flush() override { m_attached->Flush(); }
  bool IsInputFilter() const override { return true; }

private:
  size_t Process() override { return Size(); }
  bool Open(const std::string& piece);

  Filters::AbstractPackage& m_package;
  std::string m_base_name;
  uint32_t m_index = 0;
  bool m_is_last = false;
};

// The entry with this name, whole or in pieces; null when there is none.
std::unique_ptr<Filters::Filter> OpenEntry(Filters::AbstractPackage& package, const std::string& name);

}  // namespace qox::opc
