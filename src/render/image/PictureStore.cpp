/*
 * Keeps decoded pictures for later drawings, within limits on their bytes and under one lock. Take
 * hands out a kept picture, or an empty one to fill; KeptRows gives its rows, decoding those that
 * are not there yet, and Keep brings the picture back through Put. A picture that still has its
 * `rest` was cancelled midway, and the next drawing goes on decoding where that one stopped.
 */
#include "render/image/PictureStore.h"

#include <algorithm>
#include <cstring>

#include "render/image/PictureVersions.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

constexpr uint64_t kRoom[2] = {2 << 20, 32 << 20};  // for pictures used once, and for others
constexpr size_t kMostKeys = 1024;
constexpr ptrdiff_t kMostCancelled = 4;  // some decoders hold more than what is seen of them here

// A document's pictures go with it, and when it reads from another file.
struct PicturesOfDocument final : SDF::DocPart {
  explicit PicturesOfDocument(SDF::Document& doc) : document(doc) {}
  ~PicturesOfDocument() override { PictureStore::Instance().Forget(document); }
  void Reopened() override { PictureStore::Instance().Forget(document); }
  SDF::Document& document;
};

}  // namespace

PictureStore& PictureStore::Instance() {
  static PictureStore* const store = new PictureStore;  // documents may outlive static objects
  return *store;
}

// The entry stays without its picture, so that Take still knows the key as used before. With the
// size at 0, a second Drop subtracts nothing.
void PictureStore::Drop(Entry& entry) noexcept {
  m_used[entry.comes_back] -= entry.size;
  entry.size = 0;
  entry.picture.reset();
}

void PictureStore::Forget(const SDF::Document& document) {
  std::lock_guard lock(m_lock);
  for (auto entry = m_entries.begin(); entry != m_entries.end();) {
    if (entry->first.document == &document) Drop(entry->second);
    entry = entry->first.document == &document ? m_entries.erase(entry) : std::next(entry);
  }
}

// The caller holds the lock. Each m_used is the sum of the sizes of its entries, so while it is
// above its limit there is an entry to find and drop.
void PictureStore::MakeRoom() noexcept {
  const auto find_oldest = [this](auto matches) {
    Entries::value_type* oldest = nullptr;
    for (auto& entry : m_entries)
      if (matches(entry.second) && (!oldest || entry.second.last_use < oldest->second.last_use)) oldest = &entry;
    return oldest;
  };
  for (const bool comes_back : {false, true})
    while (m_used[comes_back] > kRoom[comes_back])
      Drop(find_oldest([&](const Entry& e) { return e.size && e.comes_back == comes_back; })->second);
  const auto is_cancelled = [](const Entry& e) { return e.picture && e.picture->rest; };
  const auto has_cancelled = [&](const auto& entry) { return is_cancelled(entry.second); };
  // Dropping one is enough, and so is erasing one key below, since each call follows at most one
  // addition.
  if (std::count_if(m_entries.begin(), m_entries.end(), has_cancelled) > kMostCancelled)
    Drop(find_oldest(is_cancelled)->second);
  if (m_entries.size() <= kMostKeys) return;
  auto& [key, entry] = *find_oldest([](const Entry&) { return true; });
  Drop(entry);
  m_entries.erase(key);
}

std::shared_ptr<KeptPicture> PictureStore::Take(const PictureKey& key, uint64_t size) {
  std::lock_guard lock(m_lock);
  key.document->Part<PicturesOfDocument>();
  const auto [place, is_new] = m_entries.try_emplace(key);
  Entry& entry = place->second;
  entry.last_use = ++m_uses;
  std::shared_ptr<KeptPicture> picture = entry.picture;
  const bool is_on_screen = key.document->FindPart<PictureVersions>();  // then it is drawn again soon
  // From its second use on, a picture counts against the larger limit, and its bytes move there
  // with it.
  if ((!is_new || is_on_screen) && !entry.comes_back) {
    m_used[0] -= entry.size;
    m_used[1] += entry.size;
    entry.comes_back = true;
  }
  // Decoding further changes the picture, so an unfinished one leaves the store and belongs to
  // this caller until Put. The copy of the pointer made above keeps it alive.
  if (picture && picture->rest) Drop(entry);
  // The result stays null when the picture would not fit even into an empty store.
  if (!picture && size <= kRoom[entry.comes_back]) picture = std::make_shared<KeptPicture>();
  MakeRoom();
  return picture;
}

void PictureStore::Put(const PictureKey& key, std::shared_ptr<KeptPicture> picture) {
  std::lock_guard lock(m_lock);
  const auto place = m_entries.find(key);
  if (place == m_entries.end() || place->second.picture) return;  // too late, or another thread was faster
  Entry& entry = place->second;
  entry.size = picture->samples.capacity();
  entry.picture = std::move(picture);
  m_used[entry.comes_back] += entry.size;
  MakeRoom();
}

KeptRows::KeptRows(std::shared_ptr<KeptPicture> picture, size_t row_size, size_t rows)
    : m_picture(std::move(picture)), m_row_size(row_size), m_size(row_size * rows) {
  // With all the room reserved, adding rows does not move those before. Put counts that room: 100
  // rows of 300 bytes take at least 30000, even if only ten were decoded.
  if (m_picture->rest) m_picture->samples.reserve(m_size);
}

void KeptRows::Next(uint8_t* row) {
  std::vector<uint8_t>& samples = m_picture->samples;
  // Rows from an earlier drawing are used up before the decoder is asked for more. A finished
  // picture has no decoder, so HasEnded must be false before this call.
  if (m_at == samples.size()) {
    samples.resize(m_at + m_row_size);
    m_picture->rest->Next(&samples[m_at]);
  }
  std::memcpy(row, &samples[m_at], m_row_size);
  m_at += m_row_size;
}

bool KeptRows::HasEnded() {
  return m_at == m_picture->samples.size() && (!m_picture->rest || m_picture->rest->HasEnded());
}

const std::string& KeptRows::Error() const {
  static const std::string kNone;
  return m_picture->rest ? m_picture->rest->Error() : kNone;
}

void KeptRows::Keep(const PictureKey& key, bool is_cancelled) {
  if (!m_picture->rest) return;  // it came from there
  const bool is_complete = m_at == m_size && m_picture->rest->Error().empty();
  if (!is_complete && !is_cancelled) return;
  // Without `rest`, a picture is only read from now on, so that several drawings can share it.
  if (is_complete) m_picture->rest.reset();
  PictureStore::Instance().Put(key, std::move(m_picture));
}

}  // namespace qox::PDF
