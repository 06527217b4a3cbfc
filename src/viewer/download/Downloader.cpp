/*
 * Brings in the chunks of a file and tells the host and the viewer which parts of the document
 * have become usable. Readers ask the host for a missing chunk themselves in Wait, while the
 * thread in Serve works off the queue and fetches ahead. Deliver stores what comes and notes the
 * new chunks, which Serve turns into pieces through m_arrivals and reports. Start has to come
 * before Attach, since the hints it reads say where the pieces lie. The shared state is under
 * m_lock, which is released before the host or the viewer is called.
 */
#include "viewer/download/Downloader.h"

#include <algorithm>
#include <set>
#include <shared_mutex>

#include "base/core/Exception.h"
#include "base/sys/Task.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "viewer/core/ShownDocument.h"
#include "viewer/download/DownloadedFile.h"

namespace qox::View {

using SDF::N;
using SDF::Obj;

namespace {

constexpr size_t kMostRequests = 8;       // at a time
constexpr size_t kMostRequestsAhead = 4;  // of those that nobody waits for
constexpr uint64_t kReadAhead = 2;        // chunks behind the one that somebody reads
constexpr uint32_t kMostUseless = 16;     // answers in a row, then the host has nothing better

thread_local bool t_is_reading_ahead =
    false;                                  // the downloader's own thread must not wait for data that it has to fetch
thread_local bool t_is_serving = false;     // it is the thread of a downloader
thread_local uint64_t t_missing_chunk = 0;  // that the last MissingData was about

// The end clears the flag and does not restore it, so two of these must not be nested.
struct ReadingAhead {
  ReadingAhead() noexcept { t_is_reading_ahead = true; }
  ~ReadingAhead() { t_is_reading_ahead = false; }
};

bool IsPage(const Obj* object) {
  const Obj* const type = object->IsDict() ? object->FindObj(N::Type) : nullptr;
  return type && type->IsName(N::Page);
}

// The object has no length in the table, so it is taken to reach to the next object in use, or to
// the end of the file. With objects at 400, 1000 and 1500, the one at 1000 gets 500 bytes. The
// range is empty when there is no indirect Info.
ByteRange FindInfo(SDF::Document& doc) {
  const Obj* const info = doc.GetObj(0)->FindObj(N::Info);
  if (!info || !info->IsIndirect()) return {};
  const auto* object = static_cast<const SDF::Indirect*>(info);
  // The location of a compressed object is the number of the object that contains it, so the range
  // becomes that of the container.
  if (object->GetState() == SDF::Indirect::e_compressed)
    object = doc.GetObj(static_cast<uint32_t>(object->GetLocation()));
  if (object->GetState() != SDF::Indirect::e_in_use) return {};
  const uint64_t start = object->GetLocation();
  uint64_t end = doc.GetSourceSize();
  for (const SDF::Indirect* other : doc.xref)
    if (other && other->GetState() == SDF::Indirect::e_in_use && other->GetLocation() > start)
      end = std::min(end, other->GetLocation());
  // A start behind the end of the file gives an empty range here; the difference would wrap around
  // otherwise.
  return {start, std::max(start, end) - start};
}

}  // namespace

// What keeps the downloader while its document is open.
struct Downloader::AttachedTo final : SDF::DocPart {
  explicit AttachedTo(SDF::Document&) {}
  // The document goes, so the downloader has to forget its plain pointer to it.
  ~AttachedTo() override {
    if (downloader) downloader->Detach();
  }
  std::shared_ptr<Downloader> downloader;
};

struct Downloader::Service final : iTask {
  explicit Service(std::shared_ptr<Downloader> of) : downloader(std::move(of)) {}
  // The reference goes before the promise is kept. Who waits for the end in Downloader::End then
  // knows that this thread no longer keeps the downloader, and with it the cache file, alive.
  ~Service() override {
    downloader.reset();
    end.set_value();
  }
  bool Run() override {
    t_is_serving = true;
    downloader->Serve();
    return false;
  }
  void Cancel() override { downloader->Stop(); }  // the library stops
  std::shared_ptr<Downloader> downloader;
  std::promise<void> end;
};

// Stop waits for those who are in such a call. Whatever the downloader's thread does with the document happens in one:
// when it holds the document as the last one, the program has closed it already, and must not hear of it any more.
class Downloader::HostCall {
public:
  // The check and the entry happen under one lock. After m_is_stopped is set no call can begin,
  // and those that began before are counted, so Stop has a fixed number to wait for.
  explicit HostCall(Downloader& of) : m_of(of) {
    const std::lock_guard lock(m_of.m_lock);
    m_is_allowed = !m_of.m_is_stopped;
    if (m_is_allowed) m_of.m_host_calls.Enter();
  }
  HostCall(const HostCall&) = delete;
  ~HostCall() {
    if (!m_is_allowed) return;
    const std::lock_guard lock(m_of.m_lock);
    m_of.m_host_calls.Leave();
  }
  explicit operator bool() const noexcept { return m_is_allowed; }

private:
  Downloader& m_of;
  bool m_is_allowed;
};

// m_is_queued takes its size from m_store, which is declared before it and therefore built first.
Downloader::Downloader(std::unique_ptr<iDownloadHost> host, uint64_t file_size, uint64_t chunk_size,
                       const UString& cache_path, DownloadMode mode)
    : m_host(std::move(host)),
      m_store(file_size, chunk_size, cache_path),
      m_mode(mode),
      m_is_queued(m_store.GetChunkCount()) {}

// The tables at the end of the file lead to all others, so a short last chunk brings the one before it along.
void Downloader::Start() {
  // Without a runner there is no thread and m_end stays invalid. The waits below still work,
  // because Wait asks the host on the calling thread.
  if (SoloTaskRunner* const runner = SoloTaskRunner::Instance()) {
    auto service = std::make_shared<Service>(shared_from_this());
    m_end = service->end.get_future();
    runner->Run(std::move(service), "UpdateThread");
  }
  const uint64_t last = m_store.GetChunkCount() - 1;
  {
    const std::lock_guard lock(m_lock);
    // With chunks of 65536 bytes this is a last chunk of less than 16384. A file of one chunk
    // queues nothing, as the first Wait covers it.
    if (last && m_store.GetRange(last).size < GetChunkSize() / 4) Queue(last - 1);
    if (last) Queue(last);
  }
  const bool is_there = Wait(0, 0) && Wait(last, 0);
  QOX_REQUIRE_AS("!m_down->IsStopped()", is_there, "LinearParser failed due to unrecoverable downloader error");
  // The stream does not own the download, so its end does not stop it. The hints are read before
  // m_lock is taken, because reading may wait for further chunks and takes that lock itself.
  LinearHints hints(*std::make_unique<DownloadedFile>(shared_from_this(), false), GetFileSize());
  const std::lock_guard lock(m_lock);
  m_hints.emplace(std::move(hints));
  // CanFetchAhead refuses until there are hints, so the thread is woken to look again.
  m_changed.notify_all();
}

std::unique_ptr<Filters::Filter> Downloader::OpenFile() {
  return std::make_unique<DownloadedFile>(shared_from_this(), true);
}

std::shared_ptr<Downloader> Downloader::Find(SDF::Document& doc) {
  const auto* const attached = doc.FindPart<AttachedTo>();
  return attached ? attached->downloader : nullptr;
}

void Downloader::Attach(SDF::Document& doc) {
  QOX_REQUIRE(m_hints && !HoldDocument(), "The downloader has a document already, or was not started");
  m_hints->ReadTables(doc);
  // The hints are tested on the first page: if the object they name is not a page, none of them
  // are used for finding pieces.
  if (m_hints->IsValid() && !IsPage(doc.GetObj(m_hints->GetPageObject(1)))) m_hints->Invalidate();
  const ByteRange info = FindInfo(doc);
  doc.Part<AttachedTo>().downloader = shared_from_this();
  {
    const std::lock_guard lock(m_lock);
    m_doc = &doc;
    // Pages beyond the count of the hints have no entry, and IsPageDownloaded says false for them.
    m_has_page.resize(m_hints->GetPageCount());
  }
  // Without hints nobody knows where a page lies. When only what is needed is to be fetched, the pages themselves have
  // to tell, and are read as those of any file.
  if (m_hints->IsValid() || m_mode != DownloadMode::on_demand) PDF::PageDownload::Begin(doc, *this);

  const std::lock_guard lock(m_lock);
  // The chunks noted so far are in m_store already, and Arrivals starts from what is there. Those
  // that come later are noted again, since Deliver needs the lock for that.
  m_new_chunks.clear();
  m_arrivals.emplace(*m_hints, m_store, info);
  const auto watch = [this](Piece piece) {
    // A piece that need not be watched, and that has bytes at all, is reported at once; this is
    // how pieces from an earlier cache file get to the host.
    if (!m_arrivals->Watch(piece) && m_arrivals->GetRanges(piece)[0].size) m_ready.push_back(piece);
  };
  for (const Piece::Kind kind : {Piece::outline, Piece::named_dests, Piece::info}) watch({kind});
  for (const Piece::Kind kind : {Piece::page, Piece::thumbnail})
    for (uint32_t number = 1; number <= m_hints->GetPageCount(); ++number) watch({kind, number});
  m_changed.notify_all();
}

void Downloader::Detach() {
  // Calls of other threads may still use the document, so they are waited for before the pointer
  // is cleared.
  Stop();
  const std::lock_guard lock(m_lock);
  m_doc = nullptr;
}

// Null when it is being closed.
RefPtr<SDF::Document> Downloader::HoldDocument() const {
  // Detach needs the same lock to clear the pointer, so it can't do that while the reference is
  // being taken.
  const std::lock_guard lock(m_lock);
  return RefPtr<SDF::Document>(m_doc);
}

void Downloader::Deliver(uint64_t offset, std::span<const unsigned char> data) {
  if (IsStopped()) return;
  std::vector<uint64_t> added;
  // Writing happens before m_lock is taken, so slow storage does not hold up readers. An error of
  // the storage ends the download, and its text reaches those who wait.
  try {
    added = m_store.Write(offset, data);
  } catch (const std::system_error& error) {
    return Fail(error.what());
  }
  const std::lock_guard lock(m_lock);
  m_new_chunks.insert(m_new_chunks.end(), added.begin(), added.end());
  // An empty answer counts as one byte. It then still covers the chunk that begins at its offset,
  // which leaves the list and can be asked for again.
  const uint64_t end = offset + std::max<uint64_t>(1, std::min<uint64_t>(data.size(), GetFileSize()));
  // A chunk leaves the list even when the answer held only a part of it. Wait finds it neither
  // stored nor under way then, and asks once more. The count goes by chunks: an answer that spoils
  // three of them adds 3, and a good one sets it back to 0.
  std::erase_if(m_under_way, [&](uint64_t chunk) {
    const uint64_t start = m_store.GetRange(chunk).offset;
    if (start < offset || start >= end) return false;
    m_num_useless = m_store.Has(chunk) ? 0 : m_num_useless + 1;
    return true;
  });
  if (m_num_useless >= kMostUseless) {
    m_failure = "The data that arrive are not those that were asked for";
    StopNow();
  }
  m_changed.notify_all();
}

void Downloader::Fail(const std::string& reason) {
  const std::lock_guard lock(m_lock);
  // The first reason stays, so a late error does not replace the one that ended the download.
  if (m_is_stopped) return;
  m_failure = reason;
  StopNow();
}

// Needs m_lock and may be called repeatedly. Requests under way stay in their list, but Wait looks
// at m_is_stopped before it sleeps on them.
void Downloader::StopNow() {
  m_is_stopped = true;
  DropQueue();
  m_changed.notify_all();
}

void Downloader::Stop() {
  std::unique_lock lock(m_lock);
  if (!m_is_stopped) m_failure = "The download was stopped";
  StopNow();
  // WaitForHost takes the lock itself, and the mutex is not recursive.
  lock.unlock();
  WaitForHost();
}

bool Downloader::WaitForHost() {
  std::unique_lock lock(m_lock);
  // He may be waiting for the document's lock.
  if (m_doc && m_doc->lock.CurrentThreadHasLock()) return false;
  return m_host_calls.WaitForOthers(lock);
}

void Downloader::Close(RefPtr<SDF::Document> doc) {
  // The downloader is looked up first, because it is found through the document, which may be gone
  // after the reset.
  const std::shared_ptr<Downloader> downloader = doc ? Find(*doc) : nullptr;
  doc.reset();
  if (downloader) downloader->WaitForHost();
}

void Downloader::End(std::shared_ptr<Downloader> downloader) {
  downloader->Stop();
  // The thread of a downloader can't wait for its own end. Nor does anyone wait who holds the
  // document's lock, which a host call may need before it can return.
  const bool is_free = downloader->WaitForHost() && !t_is_serving;
  const std::shared_future<void> end = downloader->m_end;
  // The own reference has to go before the wait, or it would keep the store and its cache file
  // open. That is why the future was copied out.
  downloader.reset();
  if (is_free && end.valid()) end.wait();
}

bool Downloader::IsStopped() const {
  const std::lock_guard lock(m_lock);
  return m_is_stopped;
}

void Downloader::Read(uint64_t offset, unsigned char* to, size_t size) {
  const uint64_t chunk = offset / GetChunkSize();
  if (!m_store.Has(chunk)) {
    const ShownDocument* const shown = ShownDocument::OfTask();
    // The exception carries the wait along, so that somebody else can do it and repeat the work.
    // After a stop nothing will come any more, so the code goes on to Wait, which fails, and the
    // caller gets a ReadFailure.
    if ((t_is_reading_ahead || shown) && !IsStopped()) {
      // ShowPage learns from this which chunk the page lacks.
      t_missing_chunk = chunk;
      const std::atomic<bool>* const is_closed = shown ? &shown->ClosedFlag() : nullptr;
      throw MissingData{
          [self = shared_from_this(), chunk, is_closed] { return self->Wait(chunk, kReadAhead, is_closed); }};
    }
    if (!Wait(chunk, kReadAhead)) {
      const std::lock_guard lock(m_lock);
      throw Common::ReadFailure({"!IsStopped()", __LINE__, __FILE__, __PRETTY_FUNCTION__, m_failure.c_str(), 0});
    }
  }
  m_store.Read(offset, to, size);
}

// The loop ends when the chunk is stored, whoever fetched it. A thread that finds it under way
// sleeps; the first one to find it neither stored nor under way asks the host itself.
bool Downloader::Wait(uint64_t chunk, uint64_t num_ahead, const std::atomic<bool>* is_useless) {
  std::unique_lock lock(m_lock);
  while (!m_store.Has(chunk)) {
    if (m_is_stopped || (is_useless && *is_useless)) return false;
    if (IsUnderWay(chunk)) {
      m_changed.wait(lock);
      continue;
    }
    // This is entered before the lock opens, so that other readers sleep and do not ask for the
    // same chunk. For chunk 5 and 2 ahead, 6 and 7 are queued for the downloader's thread.
    m_under_way.push_back(chunk);
    for (uint64_t next = chunk + 1; next <= chunk + num_ahead && next < m_store.GetChunkCount(); ++next) Queue(next);
    lock.unlock();
    AskHost(chunk);
    lock.lock();
  }
  return true;
}

void Downloader::RequireAll() {
  const ShownDocument* const shown = ShownDocument::OfTask();
  if (!shown || shown->IsClosed() || IsComplete() || IsStopped()) return;
  throw MissingData{[self = shared_from_this(), shown] { return self->WaitForAll(shown->ClosedFlag()); }};
}

bool Downloader::WaitForAll(const std::atomic<bool>& is_useless) {
  // This changes the mode, so the downloader's thread fetches along while this one goes through
  // the gaps from the front.
  FetchAll();
  uint64_t chunk = 0;
  while ((chunk = m_store.FindMissing(chunk)) < m_store.GetChunkCount())
    if (!Wait(chunk, kMostRequests, &is_useless)) return false;
  return true;
}

void Downloader::WakeReaders() {
  // Nothing is changed here, but without the lock the notice could fall between a reader's look at
  // its flag and its sleep, and be lost.
  const std::lock_guard lock(m_lock);
  m_changed.notify_all();
}

void Downloader::SetPageReport(std::function<void(uint32_t page)> report) {
  const std::lock_guard lock(m_lock);
  m_on_page = std::move(report);
}

void Downloader::ReportToViewer(uint32_t page) {
  std::function<void(uint32_t)> report;
  {
    const std::lock_guard lock(m_lock);
    // The copy is called after the lock is released, so the report may use the downloader, and may
    // be replaced meanwhile.
    report = m_on_page;
  }
  if (report) report(page);
}

void Downloader::AskHost(uint64_t chunk) {
  // One request at a time goes to the host. The mutex is recursive because a host that reads the
  // document within Fetch may come back here through Read and Wait.
  const std::lock_guard turn(m_asking);
  const ByteRange range = m_store.GetRange(chunk);
  if (const HostCall call(*this); call) m_host->Fetch(range.offset, range.size);
}

bool Downloader::IsUnderWay(uint64_t chunk) const { return std::ranges::find(m_under_way, chunk) != m_under_way.end(); }

// Stored, queued and requested chunks are turned away, so the queue has no duplicates. The flags
// in m_is_queued have to follow m_queue at each change.
void Downloader::Queue(uint64_t chunk) {
  if (m_is_stopped || m_store.Has(chunk) || IsAsked(chunk)) return;
  m_queue.push_back(chunk);
  m_is_queued[chunk] = true;
  m_changed.notify_all();
}

void Downloader::QueuePiece(Piece piece) {
  for (const ByteRange& range : m_arrivals->GetRanges(piece)) {
    // The end is rounded up to whole chunks. With chunks of 65536, the bytes from 100000 to 140000
    // give an end of 3, so chunks 1 and 2 are queued. An empty range starts at its end and queues
    // nothing.
    const uint64_t end = (range.GetEndOffset() + GetChunkSize() - 1) / GetChunkSize();
    uint64_t chunk = range.size ? m_store.FindMissing(range.offset / GetChunkSize()) : end;
    for (; chunk < end; chunk = m_store.FindMissing(chunk + 1)) Queue(chunk);
  }
}

void Downloader::DropQueue() {
  // A flag left behind would make IsAsked true for good, and the chunk could not be queued again.
  for (uint64_t chunk : m_queue) m_is_queued[chunk] = false;
  m_queue.clear();
}

bool Downloader::TakeQueued(uint64_t& chunk) {
  // Requests that Wait makes on its own count here too, though the limit does not hold them back.
  while (!m_queue.empty() && m_under_way.size() < kMostRequests) {
    chunk = m_queue.front();
    m_queue.pop_front();
    m_is_queued[chunk] = false;
    if (!m_store.Has(chunk) && !IsUnderWay(chunk)) return true;
  }
  return false;
}

// News comes before requests: new chunks become pieces, then the end of the download and the ready
// pieces are reported. Only then is a queued chunk taken, or a useful one looked for. The lock is
// open during each call to the outside, so the loop starts over after reports.
void Downloader::Serve() {
  std::unique_lock lock(m_lock);
  const auto without_lock = [&lock](auto&& work) {
    lock.unlock();
    work();
    lock.lock();
  };
  while (!m_is_stopped) {
    if (m_arrivals) {
      for (uint64_t chunk : std::exchange(m_new_chunks, {}))
        for (Piece piece : m_arrivals->OnChunk(chunk)) m_ready.push_back(piece);
      // This goes before the ready pieces, so the host can hear of the finished file before it
      // hears of the last pieces.
      if (!m_has_finished && IsComplete()) {
        m_has_finished = true;
        without_lock([this] { ReportFinished(); });
        continue;
      }
      if (!m_ready.empty()) {
        without_lock([this, ready = std::exchange(m_ready, {})] {
          for (Piece piece : ready) Report(piece);
        });
        continue;
      }
    }
    uint64_t chunk = m_store.GetChunkCount();
    if (!TakeQueued(chunk) && CanFetchAhead()) {
      // The host is asked for the page with the lock open. The download may have been stopped or
      // chunks queued by then, so CanFetchAhead is asked a second time.
      uint32_t page = 1;
      if (HasPages()) without_lock([&] { page = AskForCurrentPage(); });
      if (CanFetchAhead()) chunk = FindUseful(page);
    }
    if (chunk == m_store.GetChunkCount()) {
      const bool has_news = m_arrivals && !(m_new_chunks.empty() && m_ready.empty());
      if (!has_news && !m_is_stopped) m_changed.wait(lock);
      continue;
    }
    // Entered while the lock is still held, so a reader who wants this chunk waits for it and
    // sends no second request.
    m_under_way.push_back(chunk);
    without_lock([&] { AskHost(chunk); });
  }
}

uint32_t Downloader::AskForCurrentPage() {
  // Page 1 stays the answer when the document is closed or the download stopped.
  uint32_t page = 1;
  WithDocument([&](SDF::Document& doc) { page = m_host->GetCurrentPage(doc); });
  return page;
}

bool Downloader::CanFetchAhead() const {
  // Chunks that were asked for go first, so nothing is fetched ahead while the queue has entries.
  // The limit is 8 requests for a whole file and 4 otherwise.
  return m_hints && !m_is_stopped && m_queue.empty() && m_mode != DownloadMode::on_demand && !IsComplete() &&
         m_under_way.size() < (m_mode == DownloadMode::whole ? kMostRequests : kMostRequestsAhead);
}

// The chunk that is likely to be needed next.
uint64_t Downloader::FindUseful(uint32_t current_page) {
  // Small pieces for the whole document go first, then pages around the current one, thumbnails,
  // and at last any gap from the front of the file. Without valid hints only the last step is
  // left.
  const uint64_t none = m_store.GetChunkCount();
  const auto is_wanted = [this](uint64_t chunk) { return !IsAsked(chunk); };
  if (HasPages()) {
    for (const Piece::Kind kind : {Piece::info, Piece::named_dests, Piece::outline})
      if (const uint64_t chunk = m_arrivals->FindMissing({kind}, is_wanted); chunk != none) return chunk;
    if (const uint64_t chunk = FindNearPage(current_page); chunk != none) return chunk;
    // The counter stays on a thumbnail until all its chunks are stored or asked for, and does not
    // go back. If such a request fails, the search through the file below finds the chunk again.
    for (; m_next_thumb <= m_hints->GetPageCount(); ++m_next_thumb)
      if (const uint64_t chunk = m_arrivals->FindMissing({Piece::thumbnail, m_next_thumb}, is_wanted); chunk != none)
        return chunk;
  }
  uint64_t chunk = m_store.FindMissing(0);
  while (chunk != none && IsAsked(chunk)) chunk = m_store.FindMissing(chunk + 1);
  return chunk;
}

// The pages come in the order 5, 6, 4, 7, 3 and so on.
uint64_t Downloader::FindNearPage(uint32_t current_page) {
  const uint32_t count = m_hints->GetPageCount();
  // The search goes on where it stopped as long as the page is the same, and starts over when the
  // user has moved.
  if (current_page != m_centre) m_steps = 0;
  m_centre = current_page;
  // Odd steps go forward and even ones back: around page 5, step 3 has distance 2 and gives 7,
  // step 4 gives 3. Twice the count is enough to get from one end of the document to the other;
  // numbers outside it are skipped.
  for (; m_steps <= 2 * uint64_t{count}; ++m_steps) {
    const int64_t distance = (m_steps + 1) / 2, number = int64_t{m_centre} + (m_steps % 2 ? distance : -distance);
    if (number < 1 || number > count || m_has_page[number - 1]) continue;
    const uint64_t chunk = m_arrivals->FindMissing({Piece::page, static_cast<uint32_t>(number)},
                                                   [this](uint64_t missing) { return !IsAsked(missing); });
    // The step is not advanced here, so the next call looks at the same page for more chunks.
    if (chunk != m_store.GetChunkCount()) return chunk;
  }
  return m_store.GetChunkCount();
}

// The document may end with the call. WaitForHost comes back after that.
template <class Call>
void Downloader::WithDocument(Call&& call) {
  // Built before the reference to the document and so destroyed after it: if that was the last
  // reference, the document ends while the call still counts.
  const HostCall is_allowed(*this);
  if (!is_allowed) return;
  if (const RefPtr<SDF::Document> doc = HoldDocument()) call(*doc);
}

void Downloader::Tell(Piece piece, uint32_t object) {
  WithDocument([&](SDF::Document& doc) { m_host->OnArrived(doc, piece, object); });
}

void Downloader::Report(Piece piece) {
  switch (piece.kind) {
    case Piece::page:
      return ReportPage(piece);
    case Piece::thumbnail:
      return Tell(piece, m_hints->GetThumbObject(piece.page_number));
    case Piece::outline: {
      const std::lock_guard lock(m_lock);
      // An outline whose destinations are still missing is held back, and goes out just before
      // them when they arrive. The lock ends with this block, as Tell takes it again.
      m_outline_waits = m_arrivals->FindMissing({Piece::named_dests}) != m_store.GetChunkCount();
      if (m_outline_waits) return;
      break;
    }
    case Piece::named_dests:
      if (std::exchange(m_outline_waits, false)) Tell({Piece::outline});
      break;
    case Piece::info:
      break;
  }
  Tell(piece);
}

// The dictionary of a page may lie elsewhere than its contents, or not be what the hints say.
bool Downloader::ShowPage(SDF::Document& doc, Piece page, uint32_t object) {
  if (PDF::PageDownload* const pages = PDF::PageDownload::Find(doc)) {
    // From here on missing data raise MissingData and do not block the thread that serves the
    // queue.
    const ReadingAhead reading_ahead;
    try {
      {
        const std::shared_lock reading(doc.lock);
        if (!IsPage(doc.GetObj(object))) return false;
      }
      pages->OnPageDownloaded(page.page_number, object);
    } catch (const MissingData&) {
      const std::lock_guard lock(m_lock);
      // The chunk may have arrived since the exception. Then the page is simply tried again;
      // otherwise it is queued and the page waits for it. A page can come through here several
      // times, once for each chunk it turns out to need.
      if (m_store.Has(t_missing_chunk)) {
        m_ready.push_back(page);
      } else {
        Queue(t_missing_chunk);
        m_arrivals->WaitFor(t_missing_chunk, page);
      }
      return false;
    } catch (const Common::Exception&) {  // it can't be shown anyway
      return false;
    } catch (const Common::ReadFailure&) {
      return false;
    }
  }
  const std::lock_guard lock(m_lock);
  // Set before the host is told, so IsPageDownloaded is already true within OnArrived.
  m_has_page[page.page_number - 1] = true;
  return true;
}

void Downloader::ReportPage(Piece page) {
  const uint32_t object = m_hints->GetPageObject(page.page_number);
  bool is_shown = false;
  WithDocument([&](SDF::Document& doc) {
    is_shown = ShowPage(doc, page, object);
    if (is_shown) Tell(page, object);
  });
  // This is outside the host call, so Stop does not wait for a report to the viewer that is
  // running.
  if (is_shown) ReportToViewer(page.page_number);
}

void Downloader::ReportFinished() {
  WithDocument([&](SDF::Document& doc) { m_host->OnFinished(doc); });
  // Without hints nobody could say earlier which pages had come, so they are all reported now. The
  // 0 after that tells the viewer that everything is there.
  if (!m_hints->IsValid()) ReportAll();
  ReportToViewer(0);
}

void Downloader::ReportAll() {
  std::vector<uint32_t> pages;
  bool has_outline = false, has_dests = false;
  // The numbers are collected under the document's lock and told after it is released, so the host
  // may lock the document itself. Each Tell is a call of its own, and a stop takes effect between
  // two of them.
  WithDocument([&](SDF::Document& doc) {
    try {
      const std::shared_lock reading(doc.lock);
      for (PDF::PageIterator page = PDF::PDFDoc(RefPtr(&doc)).GetPageIterator(1); !page.AtEnd(); ++page)
        pages.push_back(page.Current().GetSDFObj()->GetObjNum());
      const Obj* const catalog = doc.GetRoot();
      has_outline = catalog->FindObj(N::Outlines);
      // Named destinations are either in the catalog itself or in its Names dictionary.
      has_dests = catalog->FindObj(N::Dests) || SDF::FindDict(SDF::FindDict(catalog, N::Names), N::Dests);
    } catch (const Common::Exception&) {  // a damaged document has what was found so far
    } catch (const Common::ReadFailure&) {
    }
  });
  for (uint32_t i = 0; i < pages.size(); ++i) Tell({Piece::page, i + 1}, pages[i]);
  if (has_outline) Tell({Piece::outline});
  if (has_dests) Tell({Piece::named_dests});
}

bool Downloader::IsLinearized() const { return m_hints && m_hints->IsValid(); }

std::vector<uint64_t> Downloader::GetChunksOf(uint32_t page) const {
  const std::lock_guard lock(m_lock);
  // The set puts the offsets in order and keeps a chunk that several ranges share from being
  // listed twice.
  std::set<uint64_t> chunks;
  if (HasPages())
    for (const ByteRange& range : m_arrivals->GetRanges({Piece::page, page}))
      for (uint64_t at = range.offset / GetChunkSize() * GetChunkSize(); at < range.GetEndOffset();
           at += GetChunkSize())
        chunks.insert(at);
  return {chunks.begin(), chunks.end()};
}

void Downloader::FetchPages(std::span<const uint32_t> pages, bool drop_others, bool with_thumbnails) {
  const std::lock_guard lock(m_lock);
  if (!HasPages()) return;
  // Only what still waits in the queue is dropped; requests under way go on. Thumbnails are queued
  // ahead of all the pages.
  if (drop_others) DropQueue();
  if (with_thumbnails)
    for (uint32_t page : pages) QueuePiece({Piece::thumbnail, page});
  for (uint32_t page : pages) QueuePiece({Piece::page, page});
}

Obj* Downloader::FetchThumb(uint32_t page) {
  const uint32_t object = IsLinearized() ? m_hints->GetThumbObject(page) : 0;
  const RefPtr<SDF::Document> doc = HoldDocument();
  // The object is only touched when all its chunks are there. Until then the call queues them and
  // returns null, so the caller has to ask again later.
  if (!object || !doc || !FetchPiece({Piece::thumbnail, page})) return nullptr;
  Obj* const thumb = doc->GetObj(object);
  return SDF::FindLive(thumb, N::Width) ? thumb : nullptr;
}

bool Downloader::FetchInfo() { return FetchPiece({Piece::info}); }

void Downloader::FetchAll() {
  const std::lock_guard lock(m_lock);
  // This lets even an on_demand download fetch ahead, so the thread must be woken to notice it.
  m_mode = DownloadMode::whole;
  m_changed.notify_all();
}

// True when it is there.
bool Downloader::FetchPiece(Piece piece) {
  const std::lock_guard lock(m_lock);
  if (!m_arrivals) return false;
  // Without hints only the place of the information is known, from the object table. Other pieces
  // count as there when the whole file is.
  if (piece.kind != Piece::info && !m_hints->IsValid()) return IsComplete();
  if (m_arrivals->FindMissing(piece) == m_store.GetChunkCount()) return true;
  QueuePiece(piece);
  return false;
}

uint32_t Downloader::GetPageCount() const { return m_hints->GetPageCount(); }

bool Downloader::IsPageDownloaded(uint32_t number) const {
  const std::lock_guard lock(m_lock);
  // Numbers start at 1, so 0 is refused before it could become an index.
  return number && number <= m_has_page.size() && m_has_page[number - 1];
}

uint32_t Downloader::GetPageObjNum(uint32_t number) const { return m_hints->GetPageObject(number); }

PDF::Page Downloader::GetFirstPage() const {
  const RefPtr<SDF::Document> doc = HoldDocument();
  // Valid hints name the object of page 1, which spares the search by page number.
  return m_hints->IsValid() ? PDF::Page(doc->GetObj(m_hints->GetPageObject(1))) : PDF::PDFDoc(doc).GetPage(1);
}

}  // namespace qox::View
