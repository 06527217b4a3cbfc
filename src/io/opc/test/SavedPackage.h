// Packages that tests save and read again.
#pragma once

#include "io/opc/OfficePackage.h"
#include "io/streams/MemoryFilter.h"

namespace qox::opc {

inline std::unique_ptr<Filters::Filter> SaveToMemory(const Package& package) {
  struct Output final : Filters::MemoryFilter {  // saving destroys it: what it holds goes on in the result
    explicit Output(std::unique_ptr<Filters::Filter>& saved) : MemoryFilter(4096, false), result(saved) {}
    ~Output() override { result = CreateInputIterator(); }
    std::unique_ptr<Filters::Filter>& result;
  };
  std::unique_ptr<Filters::Filter> saved;
  package.Save(std::make_unique<Output>(saved));
  return saved;
}

}  // namespace qox::opc
