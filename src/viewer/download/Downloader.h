// A document that can be used while its file arrives. The host fetches the bytes, in chunks and in any order:
//
//   auto downloader = std::make_shared<Downloader>(std::move(host), file_size, chunk_size, cache_path, mode);
//   downloader->Start();                                   asks the host for both ends of the file and waits for them
//   PDFDoc doc = PDFDoc::CreateFromFilter(downloader->OpenFile());
//   downloader->Attach(doc.GetDocument());                 from now on, the host is told what has arrived
//
// Pages are blank until they arrive, see PageDownload.h. Who reads data that are missing waits for them; tasks of a
// viewer get View::MissingData instead. A thread of the downloader's own fetches in advance and calls the host. The
// host is called by one thread at a time when it has to fetch, and never under a lock.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>

#include "base/core/RefCounted.h"
#include "pdf/doc/PageDownload.h"
#include "viewer/core/OpenCalls.h"
#include "viewer/download/Arrivals.h"

namespace qox::View {

class iDownloadHost {
public:
  virtual ~iDownloadHost() = default;
  // The host calls Deliver, at once or later, on any thread.
  virtual void Fetch(uint64_t offset, uint64_t size) = 0;
  virtual uint32_t GetCurrentPage(SDF::Document& doc) = 0;  // pages around it are fetched first
  // The object is the one of the page or of its thumbnail; other pieces have none.
  virtual void OnArrived(SDF::Document& doc, Piece piece, uint32_t object) = 0;
  virtual void OnFinished(SDF::Document& doc) = 0;  // the whole file is there
};

enum class DownloadMode : uint8_t {
  on_demand,  // only what is needed
  ahead,      // also what is likely to be needed next
  whole,      // the same, with more requests at a time
};

class Downloader final : public PDF::iPageDownloader, public std::enable_shared_from_this<Downloader> {
public:
  // See ChunkStore about the path, which may be empty.
  Downloader(std::unique_ptr<iDownloadHost> host, uint64_t file_size, uint64_t chunk_size, const UString& cache_path,
             DownloadMode mode);
  void Start();
  std::unique_ptr<Filters::Filter> OpenFile();  // the download ends with it
  void Attach(SDF::Document& doc);
  static std::shared_ptr<Downloader> Find(SDF::Document& doc);  // null: all of it was there when it was opened

  // Bytes of the file. Only chunks that are whole count; others are asked for again.
  void Deliver(uint64_t offset, std::span<const unsigned char> data);
  // No more data will come. All who wait get an error with this text.
  void Fail(const std::string& reason);
  void Stop();         // and waits for the host
  bool WaitForHost();  // until he is in no call any more, but for one that this is called from. False: he may be
  // Gives a document back, whether it still arrives or not. When nobody else holds it, its host is in no call after
  // that.
  static void Close(RefPtr<SDF::Document> doc);
  // Stops, too, and comes back when the cache file can be used again.
  static void End(std::shared_ptr<Downloader> downloader);
  bool IsStopped() const;

  bool IsLinearized() const;  // otherwise all pages arrive with the end of the file
  uint64_t GetChunkSize() const noexcept { return m_store.GetChunkSize(); }
  uint64_t GetFileSize() const noexcept { return m_store.GetFileSize(); }
  uint64_t CountBytes() const { return m_store.CountBytes(); }
  std::vector<uint64_t> GetChunksOf(uint32_t page) const;  // where they begin

  // These pages come first. What others were waiting for may be dropped.
  void FetchPages(std::span<const uint32_t> pages, bool drop_others, bool with_thumbnails);
  bool FetchInfo();  // true when the document's information can be read
  void FetchAll();

  // Of pages that have arrived, after the host was told; 0: all have.
  void SetPageReport(std::function<void(uint32_t page)> report);
  void WakeReaders();  // some have no use for the data any more

  // Within a chunk. Waits for it; on tasks of a viewer, View::MissingData is raised instead.
  void Read(uint64_t offset, unsigned char* to, size_t size);
  // For tasks of a viewer: raises View::MissingData unless all is there, or will never be.
  void RequireAll();

  // What the document asks
  bool IsComplete() const override { return m_store.IsComplete(); }
  uint32_t GetPageCount() const override;
  bool IsPageDownloaded(uint32_t number) const override;
  uint32_t GetPageObjNum(uint32_t number) const override;
  PDF::Page GetFirstPage() const override;
  bool RequestNamedDests() override { return FetchPiece({Piece::named_dests}); }
  bool RequestOutline() override { return FetchPiece({Piece::outline}); }
  SDF::Obj* FetchThumb(uint32_t page) override;

private:
  struct AttachedTo;
  struct Service;
  class HostCall;

  // False: the download was stopped, or nobody needs the chunk any more.
  bool Wait(uint64_t chunk, uint64_t num_ahead, const std::atomic<bool>* is_useless = nullptr);
  bool WaitForAll(const std::atomic<bool>& is_useless);
  void AskHost(uint64_t chunk);
  bool FetchPiece(Piece piece);
  void Detach();
  RefPtr<SDF::Document> HoldDocument() const;

  // On the thread of the downloader
  void Serve();
  void Report(Piece piece);
  void ReportPage(Piece page);
  bool ShowPage(SDF::Document& doc, Piece page, uint32_t object);
  void ReportFinished();
  void ReportToViewer(uint32_t page);
  void ReportAll();
  template <class Call>
  void WithDocument(Call&& call);
  void Tell(Piece piece, uint32_t object = 0);
  uint32_t AskForCurrentPage();

  // Under m_lock
  bool HasPages() const { return m_arrivals && m_hints->IsValid(); }
  bool IsUnderWay(uint64_t chunk) const;
  bool IsAsked(uint64_t chunk) const { return m_is_queued[chunk] || IsUnderWay(chunk); }
  void Queue(uint64_t chunk);
  void QueuePiece(Piece piece);
  void DropQueue();
  void StopNow();
  bool TakeQueued(uint64_t& chunk);
  bool CanFetchAhead() const;
  uint64_t FindUseful(uint32_t current_page);
  uint64_t FindNearPage(uint32_t current_page);

  const std::unique_ptr<iDownloadHost> m_host;
  ChunkStore m_store;
  std::optional<LinearHints> m_hints;  // since Start; complete since Attach
  std::recursive_mutex m_asking;       // held while the host is asked for data, who may read the document then

  mutable std::mutex m_lock;  // guards the rest
  std::condition_variable m_changed;
  DownloadMode m_mode;
  bool m_is_stopped = false;
  std::string m_failure;
  std::function<void(uint32_t)> m_on_page;
  OpenCalls m_host_calls;
  std::shared_future<void> m_end;  // of the downloader's thread

  std::vector<uint64_t> m_under_way;  // chunks that the host was asked for
  std::deque<uint64_t> m_queue;       // and those that he will be
  std::vector<bool> m_is_queued;      // by chunk
  uint32_t m_num_useless = 0;         // answers in a row without the chunk that was asked for

  SDF::Document* m_doc = nullptr;
  std::optional<Arrivals> m_arrivals;  // since Attach
  std::vector<uint64_t> m_new_chunks;  // that nobody has looked at
  std::vector<Piece> m_ready;          // to be reported
  std::vector<bool> m_has_page;        // by number less 1
  bool m_outline_waits = false;        // to be reported with the destinations that it names
  bool m_has_finished = false;

  // The way through the pages: from the centre to both sides.
  uint32_t m_centre = 0, m_steps = 0;
  uint32_t m_next_thumb = 1;
};

}  // namespace qox::View
