// Pictures for their next use: many pages show the same background, and some one picture a hundred times. They are kept
// as they are drawn, with the colours of the page and halved to the size that they have there.
//
// The process has one store, so that its memory has one limit. Most pictures are never seen again: those used once
// share little room, those used again have much more. One that finds no room is remembered by its key, and is kept when
// it comes back. Threads wait for one another only to look a picture up, never while one is decoded.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "render/image/CachedImage.h"

namespace qox::PDF {

struct KeptPicture {
  std::vector<uint8_t> samples;  // rows without gaps
  // Null: the picture is complete, and any thread may read it. Else its drawing was cancelled, and it goes on here.
  std::unique_ptr<ImageRows> rest;
};

class PictureStore {
public:
  static PictureStore& Instance();

  // All of a picture, a part that is the caller's alone, or an empty one for the caller to fill and put back. Null when
  // there is no room for so many bytes.
  std::shared_ptr<KeptPicture> Take(const PictureKey& key, uint64_t size);
  void Put(const PictureKey& key, std::shared_ptr<KeptPicture> picture);
  void Forget(const SDF::Document& document);

private:
  struct Entry {
    std::shared_ptr<KeptPicture> picture;  // null: only the key is known
    uint64_t size = 0, last_use = 0;
    bool comes_back = false;
  };
  using Entries = std::map<PictureKey, Entry>;

  void Drop(Entry& entry) noexcept;
  void MakeRoom() noexcept;

  std::mutex m_lock;
  Entries m_entries;
  uint64_t m_uses = 0;
  uint64_t m_used[2] = {};  // bytes of pictures that were used once, and of the others
};

// The rows of a picture that is kept, or is to be kept when they were read.
class KeptRows final : public ImageRows {
public:
  KeptRows(std::shared_ptr<KeptPicture> picture, size_t row_size, size_t rows);

  void Next(uint8_t* row) override;
  bool HasEnded() override;
  const std::string& Error() const override;

  // The last call. Damaged pictures are not kept: each use reports its error.
  void Keep(const PictureKey& key, bool is_cancelled);

private:
  std::shared_ptr<KeptPicture> m_picture;
  size_t m_row_size, m_size, m_at = 0;
};

}  // namespace qox::PDF
