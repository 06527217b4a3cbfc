// The bytes of a font file, shared by all faces that read them.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "base/memory/LRUObjectCache.h"
#include "os/Files.h"

namespace qox::FT {

class FontData final : public iSizedObject {
public:
  explicit FontData(std::vector<unsigned char> bytes) : m_owned(std::move(bytes)), m_bytes(m_owned) {}
  // Of bytes that outlive every face made from them.
  static std::shared_ptr<const FontData> Borrow(std::span<const unsigned char> bytes) {
    auto data = std::make_shared<FontData>(std::vector<unsigned char>());
    data->m_bytes = bytes;
    return data;
  }
  // Of an installed font: only what is used of the file is read. Programs that install fonts put new files in the place
  // of old ones, which stay as they are as long as they are mapped.
  explicit FontData(os::Mapping file) : m_file(std::move(file)), m_bytes(m_file.data(), m_file.size()) {}
  FontData(const FontData&) = delete;
  FontData& operator=(const FontData&) = delete;

  std::span<const unsigned char> Bytes() const noexcept { return m_bytes; }
  bool IsOwned() const noexcept { return !m_owned.empty() || m_file.size() > 0; }
  uint32_t GetSizeInBytes() const override { return static_cast<uint32_t>(m_bytes.size()); }

private:
  std::vector<unsigned char> m_owned;
  os::Mapping m_file;
  std::span<const unsigned char> m_bytes;
};

}  // namespace qox::FT
