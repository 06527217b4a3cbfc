// Which document has which of the 256 slots of the thumbnail cache. The processes that share the cache agree on that
// through a record of its database, "DocList". Each line is text with a line feed at the end:
//
//   slot, key of the document, 1 (private) or 2 (shared), process, time at which it started, 0
//
// and that again for each process that uses the slot, or once with zeros when none does. The slot that was taken last
// comes last.
//
// A shared slot serves all who open the document, also later. A private one is for a document that was modified.
#pragma once

#include <list>
#include <string>
#include <utility>
#include <vector>

#include "io/cache/BackingStore.h"

namespace qox::SDF {

class ThumbDocIndex {
public:
  struct Slot {
    using Process = std::pair<uint32_t, uint64_t>;  // its id and when it started
    uint8_t number = 0;
    std::string key;
    bool is_private = false;
    std::vector<Process> users;  // once for each document that a process has open

    bool IsUsedHere() const;
    void AddUser();  // this process
    void RemoveUser();
  };

  ThumbDocIndex(Common::BackingStore& store, Common::BackingStore::Transaction& transaction);
  void Write();

  Slot* Find(uint8_t number);
  Slot* FindShared(const std::string& key);
  Slot& Take();  // a free one, or else the one that was taken first; its thumbnails go
  void MoveToEnd(const Slot& slot);
  void ReleaseProcessRefs();  // what this process uses

  std::vector<uint32_t> GetPages(uint8_t slot);  // the object numbers of those that have thumbnails
  void RemoveThumbnail(uint8_t slot, uint32_t page);
  static uint64_t MakeId(uint8_t slot, uint32_t page) { return uint64_t{slot} << 56 | page; }

private:
  void DropEmpty();

  Common::BackingStore& m_store;
  Common::BackingStore::Transaction& m_transaction;
  std::list<Slot> m_slots;
};

}  // namespace qox::SDF
