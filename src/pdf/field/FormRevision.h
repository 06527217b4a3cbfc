// Counts the changes of a document's form, for those who remember what it holds.
#pragma once

#include <atomic>

#include "sdf/doc/DocPart.h"

namespace qox::PDF {

struct FormRevision final : SDF::DocPart {
  explicit FormRevision(SDF::Document&) noexcept {}
  void Restored() override { ++changes; }

  std::atomic<uint32_t> changes = 0;  // of values, names and new fields
};

}  // namespace qox::PDF
