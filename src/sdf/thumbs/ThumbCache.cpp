#include "sdf/thumbs/ThumbCache.h"

#include <zlib.h>

#include <charconv>
#include <shared_mutex>

#include "base/text/Base64Text.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/thumbs/ThumbDocIndex.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

using Common::BackingStore;
using Common::BitmapRecord;

constexpr char kSettingsKey[] = "Settings";
constexpr uint64_t kUsualRoom = 4 << 20;  // that a thumbnail surely fits into

// Documents with the same key show the same: it is made of the end of the file, its size and its /ID.
std::string MakeKey(Document& doc) {
  std::string key;
  if (doc.source) {
    const uint64_t size = doc.GetSourceSize();
    unsigned char end[2048];
    const size_t count = std::min<uint64_t>(size, sizeof end);
    const auto file = doc.OpenAt(size - count);
    const size_t num_read = Filters::FilterReader(*file).Read(end, count);
    key = std::to_string(crc32(0, end, static_cast<uInt>(num_read))) + ',' + std::to_string(size);
  }
  const Obj* id = FindArray(*doc.xref.GetEntry(0), N::ID);
  if (id && id->Size() == 2 && id->GetAt(1)->IsString()) {
    if (const UString text = id->GetAt(1)->GetAsPDFText(); !text.Empty())
      key += (key.empty() ? "" : ",") + Common::Base64EncodeText(text.GetBuffer(), text.GetLength() * sizeof(char16_t));
  }
  return key.empty() ? Common::Base64EncodeText(doc.GetUUID().data(), doc.GetUUID().size()) : key;
}

// Whether the thumbnails in the store were made with these settings. Noted when there are none.
bool TakeSettings(BackingStore& store, uint64_t max_size, double disk_fraction, uint64_t thumb_size) {
  char text_of_fraction[32];
  const char* end = std::to_chars(text_of_fraction, std::end(text_of_fraction), disk_fraction).ptr;
  const std::string fraction(static_cast<const char*>(text_of_fraction), end);
  const uint64_t map_size = store.GetMapSize();
  const std::string settings[] = {std::to_string(max_size), fraction, std::to_string(map_size),
                                  std::to_string(thumb_size)};
  BackingStore::Transaction transaction(store);
  if (const BackingStore::Bytes record = store.Get(transaction, kSettingsKey)) {
    const std::vector<StringRef> old = StringRef(record->data(), record->size()).Split('\n');
    uint64_t old_map_size = 0;
    return old.size() == std::size(settings) && old[0] == settings[0] && old[1] == settings[1] &&
           old[3] == settings[3] && std::from_chars(old[2].begin(), old[2].end(), old_map_size).ec == std::errc() &&
           old_map_size / 2 <= map_size;  // else the disk has become too full for it
  }
  const std::string text = settings[0] + '\n' + settings[1] + '\n' + settings[2] + '\n' + settings[3];
  store.Put(transaction, kSettingsKey, text.data(), text.size());
  transaction.Commit();
  return true;
}

}  // namespace

ThumbCache& ThumbCache::GetInstance() {
  static ThumbCache cache;
  return cache;
}

void ThumbCache::Configure(bool enable, uint64_t max_size, double disk_fraction, uint64_t thumb_size) {
  std::lock_guard lock(m_lock);
  m_store = nullptr;
  if (!enable) return;
  try {
    auto store = Common::GetBackingStore(max_size, disk_fraction);
    if (!TakeSettings(*store, max_size, disk_fraction, thumb_size)) {
      Common::ResetBackingStore();
      m_documents.clear();
      store = Common::GetBackingStore(max_size, disk_fraction);
      TakeSettings(*store, max_size, disk_fraction, thumb_size);
    }
    m_store = std::move(store);
  } catch (const std::exception&) {  // as on a full disk: documents are shown without it
  }
}

void ThumbCache::StoreThumbnail(Obj& page, const BitmapRecord& thumbnail) {
  WithDocument(page, [&](BackingStore::Transaction& transaction, KnownDocument& document, uint64_t id) {
    BitmapRecord block = thumbnail;
    Common::LZ4Compressor().Compress(block);
    const Common::StoredBitmapRecord record = Common::StoreBitmapRecord(block);
    m_store->PutEntry(transaction, id, block.data, block.size, record.data(), record.size());
    document.pages[page.GetObjNum()] = std::make_unique<ThumbCacheIdentifier>(page);
  });
}

BitmapRecord ThumbCache::GetThumbnail(Obj& page) {
  BackingStore::Bytes record, block;
  WithDocument(page, [&](BackingStore::Transaction& transaction, KnownDocument& document, uint64_t id) {
    std::tie(record, block) = m_store->GetEntry(transaction, id);
    const bool is_of_file = !IsModified(page.RequireDoc());  // then another process may have stored it
    if (block && !document.pages.contains(page.GetObjNum()) && is_of_file)
      document.pages[page.GetObjNum()] = std::make_unique<ThumbCacheIdentifier>(page);
    if (!block || IsCurrent(document, page)) return;
    m_store->RemoveEntry(transaction, id);
    document.pages.erase(page.GetObjNum());
    block = nullptr;
  });
  BitmapRecord thumbnail;
  if (!record || !block || !Common::ReadBitmapRecord({record->data(), record->size()}, thumbnail)) return {};
  thumbnail.data = block->data();
  thumbnail.size = block->size();
  thumbnail.buffer = std::move(block);
  return Common::LZ4Compressor().Decompress(thumbnail) ? thumbnail : BitmapRecord();
}

bool ThumbCache::IsFull() {
  std::lock_guard lock(m_lock);
  return !m_store || m_store->NeedsEviction(kUsualRoom);
}

void ThumbCache::Purge() {
  std::lock_guard lock(m_lock);
  m_store = nullptr;
  m_documents.clear();
  Common::ResetBackingStore();
}

void ThumbCache::ReleaseDocuments() {
  std::lock_guard lock(m_lock);
  m_documents.clear();
  if (!m_store) return;
  BackingStore::Transaction transaction(*m_store);
  ThumbDocIndex index(*m_store, transaction);
  index.ReleaseProcessRefs();
  index.Write();
  transaction.Commit();
}

// Calls use(transaction, document, number of the page's thumbnail) while nobody changes the document.
template <class Use>
void ThumbCache::WithDocument(Obj& page, Use use) {
  Document& doc = page.RequireDoc();
  std::shared_lock reading(doc.lock);
  std::lock_guard lock(m_lock);
  if (!m_store || !page.IsIndirect() || doc.crypt.loaded || doc.crypt.writing) return;
  try {
    BackingStore::Transaction transaction(*m_store);
    ThumbDocIndex index(*m_store, transaction);
    KnownDocument& document = Enter(index, doc);
    use(transaction, document, ThumbDocIndex::MakeId(document.slot, page.GetObjNum()));
    transaction.Commit();
  } catch (const std::exception&) {  // such as a thumbnail that finds no room: it is drawn anew each time
    m_documents.erase(doc.GetUUID());
  }
}

// Gives the document a slot that has no thumbnails but its own, and keeps it there while others may use it too.
ThumbCache::KnownDocument& ThumbCache::Enter(ThumbDocIndex& index, Document& doc) {
  KnownDocument& document = m_documents[doc.GetUUID()];
  const bool is_private = IsModified(doc);
  const std::string key = MakeKey(doc);
  ThumbDocIndex::Slot* slot = index.Find(document.slot);
  if (slot && (slot->key != document.key || !slot->IsUsedHere())) slot = nullptr;  // it was given to another document
  if (slot && slot->key == key && slot->is_private == is_private) return document;

  ThumbDocIndex::Slot* shared = is_private ? nullptr : index.FindShared(key);
  if (slot && !shared && slot->users.size() == 1) {
    // Unless the document was just modified: then its thumbnails are looked at when they are asked for.
    for (const uint32_t page : is_private ? std::vector<uint32_t>() : index.GetPages(slot->number)) {
      if (IsCurrent(document, *doc.GetObj(page))) continue;
      index.RemoveThumbnail(slot->number, page);
      document.pages.erase(page);
    }
  } else {
    if (slot) slot->RemoveUser();
    slot = shared ? shared : &index.Take();
    slot->AddUser();
    document.slot = slot->number;
    document.pages.clear();
    for (const uint32_t number : index.GetPages(slot->number))
      if (Obj* page = doc.GetObj(number); page->GetObjNum() == number)
        document.pages[number] = std::make_unique<ThumbCacheIdentifier>(*page);
  }
  slot->key = document.key = key;
  slot->is_private = is_private;
  index.MoveToEnd(*slot);
  index.Write();
  return document;
}

// Whether the page is as it was when its thumbnail was drawn.
bool ThumbCache::IsCurrent(KnownDocument& document, const Obj& page) {
  const auto found = document.pages.find(page.GetObjNum());
  return found != document.pages.end() && found->second->GetRoot() == &page && !found->second->IsStale();
}

}  // namespace qox::SDF
