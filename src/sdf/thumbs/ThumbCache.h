// Thumbnails of pages on the disk: of many documents, found again by later processes, and shared by those that run at
// the same time. One is valid until its page changes. Encrypted documents get none: what they show stays theirs.
//
// A thumbnail is an entry of the database under the number "slot of the document, 56 bits up, and object number of the
// page". The record "Settings" has the size that was asked for, the part of the disk, the size that the database got,
// and the pixels of a thumbnail, each in a line.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "io/cache/BackingStore.h"
#include "io/cache/BitmapCompressor.h"
#include "sdf/doc/CacheIdentifier.h"

namespace qox::SDF {

class ThumbDocIndex;

// Any thread may call any operation, also one that reads or writes the document of the page.
class ThumbCache {
public:
  static ThumbCache& GetInstance();  // it is off at first

  // It may take `max_size` bytes, and that part of the free disk. `thumb_size` is the longer side of the thumbnails in
  // pixels. Other settings than those of its last user empty the cache.
  // It stays off when it has no room.
  void Configure(bool enable, uint64_t max_size, double disk_fraction, uint64_t thumb_size);
  // The rows lie without gaps, and the page has not changed since they were drawn.
  void StoreThumbnail(Obj& page, const Common::BitmapRecord& thumbnail);
  Common::BitmapRecord GetThumbnail(Obj& page);  // without data when there is none
  bool IsFull();                                 // one more could cost an older one; also while the cache is off
  void Purge();                                  // deletes all, and the cache is off
  void ReleaseDocuments();                       // before documents are closed

private:
  struct KnownDocument {
    uint8_t slot = 0;
    std::string key;
    std::map<uint32_t, std::unique_ptr<ThumbCacheIdentifier>> pages;  // those with thumbnails, by object number
  };

  template <class Use>
  void WithDocument(Obj& page, Use use);
  KnownDocument& Enter(ThumbDocIndex& index, Document& doc);
  static bool IsCurrent(KnownDocument& document, const Obj& page);

  std::mutex m_lock;                              // taken after that of a document
  std::shared_ptr<Common::BackingStore> m_store;  // null while the cache is off
  std::map<std::array<unsigned char, 16>, KnownDocument> m_documents;
};

}  // namespace qox::SDF
