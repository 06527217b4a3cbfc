// The documents that were used last, each with the picture of a page, so that a program can show them without opening
// them. They lie in a folder that one process at a time may use.
//
// The picture of document N is the file "N.png"; a name with "/" can't have one. "record.qox" lists the documents, the
// last used first, in lines of text: "DT_50", "0.35", the bytes of all pictures, then for each document its name, three
// numbers without meaning and the bytes of its picture, with blanks between them.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/text/UString.h"
#include "io/cache/BitmapCompressor.h"
#include "os/Files.h"

namespace qox::Common {

using DocumentId = std::array<unsigned char, 16>;  // as an open document has it

// Calls are serialised by the functions below, which serve the cache of this process.
class RecentlyUsedCacheImpl {
public:
  explicit RecentlyUsedCacheImpl(std::string folder);  // raises when another process uses the folder

  void SetLimits(uint32_t max_documents, uint64_t max_bytes, double max_fraction);
  void AccessDocument(const UString& name);
  void AccessDocument(const UString& name, const DocumentId& document);
  void RenameDocument(const UString& old_name, const UString& new_name);
  void RemoveDocument(const UString& name);
  UString GetBitmapPathIfExists(const UString& name) const;
  void ResetCache();

  // A new picture is written into a draft, which then takes the place of the old one, unless the document is no longer
  // listed.
  struct Draft {
    std::string name;  // of the document
    std::string path;
  };
  Draft NewDraft(const DocumentId& document, const UString& file);  // without a path when there can be no picture
  void TakeDraft(const Draft& draft);

private:
  struct Entry {
    std::string name;  // UTF-8
    std::array<uint32_t, 3> reserved{};
    uint32_t size = 0;  // of the picture; 0: not measured yet
  };

  static bool ParseEntry(const std::string& line, Entry& entry);
  std::string BitmapPath(const std::string& name) const;  // empty when it can't have a picture
  uint32_t BitmapSize(const std::string& name) const;
  std::vector<Entry>::const_iterator Find(const std::string& name) const;
  void ReadList();
  void Sweep();
  void WriteListToDisk() const;
  bool EnforceLimits();
  bool IsOverLimits(uint64_t num_bytes) const;

  std::string m_folder;
  std::string m_record_path;
  os::File m_lock_file;
  std::vector<Entry> m_entries;                        // the last used first
  std::map<DocumentId, std::string> m_open_documents;  // their names
  uint32_t m_num_drafts = 0;
  uint32_t m_max_documents = 25;
  uint64_t m_max_bytes = 150 << 20;
  double m_max_fraction = 0.05;  // of the disk's free room
  uint64_t m_total_bytes = 0;
};

namespace RecentlyUsedCache {

// Creates the cache on first use. The fraction of the free disk that it may fill is brought into 0 to 1.
void InitializeRecentlyUsedCache(uint32_t max_documents, uint64_t max_bytes, double max_fraction);

// These do nothing while there is no cache, and never fail: what goes wrong costs a picture.
void AccessDocument(const UString& name);
void AccessDocument(const UString& name, const DocumentId& document);  // whose pictures come under this name
void RenameDocument(const UString& old_name, const UString& new_name);
void RemoveDocument(const UString& name);
UString GetBitmapPathIfExists(const UString& name);  // empty when there is none
void ResetCache();
bool TakesBitmapOf(const DocumentId& document, const UString& file);  // it is listed
// Writes the picture of a listed document in the background. `file` is its name when it was given none. The pixels are
// blue, green, red, alpha.
void StoreBitmap(const DocumentId& document, const UString& file, const BitmapRecord& bitmap);

}  // namespace RecentlyUsedCache
}  // namespace qox::Common
