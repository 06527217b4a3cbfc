/*
 * Connects a C program that fetches bytes to a Downloader that builds a document from them.
 * Creating a download wraps the program's callbacks in a host, registers the download and starts
 * it; the downloader then asks for ranges through Fetch, and the program answers with
 * QOX_DownloadComplete, quoting the request it was given. Arrived pieces are announced through the
 * optional callbacks. Downloads is the state shared by all threads: it leads from a request or a
 * file handle back to the live downloader.
 */
#include "lumosa/QOX_Downloader.h"

#include <unordered_map>

#include "api/pdfdoc/Doc.h"
#include "viewer/download/DownloadedFile.h"

using namespace qox;
using namespace qox::api;
using View::Downloader;

namespace {

// The downloads that go on, by the handles of their files and by the numbers that stand for their requests. A document
// that is saved gives its old file away, and answers may come after all has ended: both find nothing then.
class Downloads {
public:
  // Initialisation of a local static is thread-safe, so first calls from several threads still
  // share one registry.
  static Downloads& Get() {
    static Downloads* const downloads = new Downloads;  // other threads may deliver until the program ends
    return *downloads;
  }

  // Counting before use makes the first request 1, so no request is null, the value
  // QOX_DownloadComplete rejects.
  QOX_DownloadRequest NewRequest() {
    const std::lock_guard lock(m_lock);
    return reinterpret_cast<QOX_DownloadRequest>(++m_num_requests);
  }
  // Each addition first sweeps out the ended downloads, which keeps the map from growing.
  // Assignment by key also replaces an old entry if a new file happens to get the address of a
  // freed one.
  void Add(const void* key, const std::shared_ptr<Downloader>& downloader) {
    const std::lock_guard lock(m_lock);
    std::erase_if(m_known, [](const auto& entry) { return entry.second.expired(); });
    m_known[key] = downloader;
  }
  // The shared pointer returned keeps the downloader alive while the caller works with it, after
  // the lock is released. An unknown key and an ended download both give null.
  std::shared_ptr<Downloader> Find(const void* key) {
    const std::lock_guard lock(m_lock);
    const auto found = m_known.find(key);
    return found == m_known.end() ? nullptr : found->second.lock();
  }

private:
  // Guards the counter as well as the map.
  std::mutex m_lock;
  uintptr_t m_num_requests = 0;  // too few to reach the addresses of handles
  // Weak, so that being listed here does not keep a download alive.
  std::unordered_map<const void*, std::weak_ptr<Downloader>> m_known;
};

// For calls that make no sense without a running download: they fail when it has ended. Stopping
// and delivering use Find directly instead, because there an ended download is normal.
std::shared_ptr<Downloader> Of(QOX_Downloader handle) {
  QOX_REQUIRE(handle, kNullHandle);
  std::shared_ptr<Downloader> found = Downloads::Get().Find(handle);
  QOX_REQUIRE(found, "The download has ended, or the stream is none of a download");
  return found;
}

class Program final : public View::iDownloadHost {
public:
  // The callbacks are copied, so the caller's struct may go after creation; whatever its data
  // pointers refer to must last as long as the download.
  Program(const QOX_DownloadCallbacks& callbacks, QOX_DownloadRequest request) : m(callbacks), m_request(request) {}

  // The fetch callback gets request_data, whereas the others get data.
  void Fetch(uint64_t offset, uint64_t size) override { m.request(m_request, offset, size, m.request_data, nullptr); }
  uint32_t GetCurrentPage(SDF::Document& doc) override {
    // The clamp comes before the conversion to unsigned: an answer of -1 becomes page 1 and not
    // 4294967295. Without a callback the page is 1 too.
    return m.current_page ? std::max(1, m.current_page(Lend(&doc), m.data)) : 1;
  }
  void OnArrived(SDF::Document& doc, View::Piece piece, uint32_t object) override {
    switch (piece.kind) {
      case View::Piece::page:
        return Tell(m.page_ready, doc, piece.page_number, object);
      case View::Piece::thumbnail:
        return Tell(m.thumbnail_ready, doc, piece.page_number, object);
      case View::Piece::outline:
        return Tell(m.outline_ready, doc);
      case View::Piece::named_dests:
        return Tell(m.named_destinations_ready, doc);
      case View::Piece::info:
        return Tell(m.info_ready, doc);
    }
  }
  void OnFinished(SDF::Document& doc) override { Tell(m.finished, doc); }

private:
  // The callbacks differ in their middle arguments only: document first, data last. Those left
  // null are skipped.
  template <class Proc, class... Args>
  void Tell(Proc proc, SDF::Document& doc, Args... args) {
    if (proc) proc(Lend(&doc), args..., m.data);
  }

  const QOX_DownloadCallbacks m;
  const QOX_DownloadRequest m_request;
};

}  // namespace

QOX_Exception QOX_DownloaderCreate(const QOX_DownloadCallbacks* callbacks, uint64_t file_size, QOX_UString cache_path,
                                   bool on_demand_only, uint64_t chunk_size, QOX_Downloader* result) {
  return Guard([&] {
    const QOX_DownloadCallbacks& given = Unwrap<const QOX_DownloadCallbacks>(callbacks);
    QOX_REQUIRE(given.request, "A download needs a callback that fetches data");
    const QOX_DownloadRequest request = Downloads::Get().NewRequest();
    const auto downloader = std::make_shared<Downloader>(
        std::make_unique<Program>(given, request), file_size, chunk_size, cache_path ? Text(cache_path) : UString(),
        on_demand_only ? View::DownloadMode::on_demand : View::DownloadMode::ahead);
    std::unique_ptr<Filters::Filter> file = downloader->OpenFile();
    // Must precede Start: the program may answer its first request at once, and an answer whose
    // request is not yet listed is dropped.
    Downloads::Get().Add(request, downloader);
    downloader->Start();
    // The key is the address the handle will carry, and it has to be read before the move below
    // empties file.
    Downloads::Get().Add(file.get(), downloader);
    *result = NewHandle(std::move(file));
  });
}

QOX_Exception QOX_DownloadComplete(const void* data, uint64_t offset, uint64_t length, QOX_DownloadRequest request) {
  return Guard([&] {
    QOX_REQUIRE(request, kNullHandle);
    const std::shared_ptr<Downloader> downloader = Downloads::Get().Find(request);
    // A late answer is no error; it is dropped and the call succeeds.
    if (!downloader) return;
    // Null data is how the program reports that a fetch failed; offset and length are then not
    // used.
    if (data)
      downloader->Deliver(offset, {static_cast<const unsigned char*>(data), length});
    else
      downloader->Fail("The data could not be fetched");
  });
}

QOX_Exception QOX_DownloaderStop(QOX_Downloader downloader) {
  return Guard([&] {
    QOX_REQUIRE(downloader, kNullHandle);
    if (const auto found = Downloads::Get().Find(downloader)) found->Stop();
  });
}

QOX_Exception QOX_DownloaderIsLinearizationValid(QOX_Downloader downloader, bool* result) {
  return Guard([&] { *result = Of(downloader)->IsLinearized(); });
}
QOX_Exception QOX_GetDownloadChunkSize(QOX_Downloader downloader, uint64_t* result) {
  return Guard([&] { *result = Of(downloader)->GetChunkSize(); });
}
QOX_Exception QOX_DownloaderGetRequiredChunksSize(QOX_Downloader downloader, uint32_t page, uint64_t* result) {
  return Guard([&] { *result = Of(downloader)->GetChunksOf(page).size(); });
}
QOX_Exception QOX_DownloaderGetRequiredChunks(QOX_Downloader downloader, uint32_t page, uint64_t* chunks,
                                              uint64_t size) {
  return Guard([&] {
    const std::vector<uint64_t> found = Of(downloader)->GetChunksOf(page);
    // The size must match exactly: for 3 chunks, room for 4 is refused just like room for 2.
    QOX_REQUIRE_AS("size == set.size()", size == found.size(),
                   "Size for GetRequiredChunks is incorrect. Please call GetRequiredChunksSize first to obtain this "
                   "value.");
    std::ranges::copy(found, Values(chunks, size).begin());
  });
}
QOX_Exception QOX_DownloaderPrefetchDocInfo(QOX_Downloader downloader, bool* result) {
  return Guard([&] { *result = Of(downloader)->FetchInfo(); });
}

QOX_Exception QOX_PDFDocDownloaderInitialize(QOX_PDFDoc doc, QOX_Downloader downloader) {
  return Guard([&] { Of(downloader)->Attach(Doc(doc).GetDocument()); });
}
QOX_Exception QOX_PDFDocDownloaderTriggerFullDownload(QOX_PDFDoc, QOX_Downloader downloader) {
  // The document is not looked at; the download alone decides what is fetched.
  return Guard([&] { Of(downloader)->FetchAll(); });
}
QOX_Exception QOX_PDFDocDownloadPages(QOX_PDFDoc doc, const uint32_t* pages, uint64_t count, bool clear_queue,
                                      bool with_thumbnails) {
  return Guard([&] {
    // Found by document, not by stream. A document without a download has nothing to fetch, so the
    // call succeeds without doing anything.
    if (const auto downloader = Downloader::Find(Doc(doc).GetDocument()))
      downloader->FetchPages(Values(pages, count), clear_queue, with_thumbnails);
  });
}
QOX_Exception QOX_PDFDocDownloadThumb(QOX_PDFDoc doc, uint32_t page, QOX_Obj* result) {
  return Guard([&] {
    const auto downloader = Downloader::Find(Doc(doc).GetDocument());
    *result = Lend(downloader ? downloader->FetchThumb(page) : nullptr);
  });
}
