// A package that is made while it is read.
#pragma once

#include "convert/wvp/package/WvpConverter.h"
#include "io/streams/MemoryFilter.h"

namespace qox::WVP {

// Holds what was written since it was drained, in a file that goes on.
class DrainedMemory final : public Filters::MemoryFilter {
public:
  DrainedMemory() : MemoryFilter(0x100000, false) {}
  void Drain();

  // Places count from the beginning of the file.
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  ptrdiff_t Tell() override { return m_drained + MemoryFilter::Tell(); }
  size_t Truncate(size_t new_size) override;

private:
  ptrdiff_t m_drained = 0;
};

class WvpStream final : public Filters::BufFilter {
public:
  WvpStream(const PDF::PDFDoc& doc, const WvpSettings& settings);
  const char* GetName() const override { return "SilverlightStream"; }
  void Flush() override {}
  WvpConverter& GetConverter() noexcept { return m_converter; }

private:
  size_t Process() override;

  DrainedMemory m_memory;
  WvpConverter m_converter;
  enum { not_begun, at_work, finished } m_state = not_begun;
};

}  // namespace qox::WVP
