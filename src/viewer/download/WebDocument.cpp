/*
 * Opens a document from a URL on a worker thread and reports what arrives. OpenNow finds the size
 * and tries whether the server sends parts; then it either builds a Downloader or loads the whole
 * file. The Downloader asks for data through Host, which starts a thread for each request, and
 * FetchRange delivers the answer or the failure. Reports pass through Tell, which counts them so
 * that Cancel can wait for those under way. The lock is released before requests, reports and
 * calls that stop the Downloader.
 */
#include "viewer/download/WebDocument.h"

#include "base/core/Exception.h"
#include "base/sys/Task.h"
#include "io/streams/StdFile.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::View {
namespace {

constexpr int32_t kOK = 200, kPartialContent = 206;
constexpr uint64_t kProbeSize = 5;  // bytes that show whether the server sends parts

class Work final : public iTask {
public:
  explicit Work(std::function<void()> work) : m_work(std::move(work)) {}
  bool Run() override { return m_work(), false; }

private:
  const std::function<void()> m_work;
};

// With no runner the work is dropped, and whoever asked for it hears nothing.
void StartWork(const char* name, std::function<void()> work) {
  if (SoloTaskRunner* const runner = SoloTaskRunner::Instance())
    runner->Run(std::make_shared<Work>(std::move(work)), name);
}

// Null when there is none. Servers write the names in capital or small letters.
const std::string* FindHeader(const ResponseData& answer, const char* name) {
  for (const auto& [header, value] : answer.headers)
    if (StringRef(header).EqualsIgnoreCase(name)) return &value;
  return nullptr;
}

// 0 when the server doesn't tell
uint64_t ReadNumber(const std::string& text) { return std::strtoull(text.c_str(), nullptr, 10); }
// "bytes 0-4/1234" gives 1234. For an unknown total the server writes "*", which is read as 0.
uint64_t GetTotalSize(const ResponseData& answer) {
  const std::string* const range = FindHeader(answer, "Content-Range");  // bytes 0-4/1234
  const size_t slash = range ? range->rfind('/') : std::string::npos;
  return slash == std::string::npos ? 0 : ReadNumber(range->substr(slash + 1));
}

RequestData MakeRequest(HTTPMethod method, const std::string& url) { return {method, url, {}, {}, "application/xml"}; }

void Unlock(PDF::PDFDoc& doc, const std::string& password) {
  if (password.empty()) {
    QOX_REQUIRE(doc.InitSecurityHandler(), "A password is required to open this PDF");
  } else {
    QOX_REQUIRE(doc.InitStdSecurityHandler(UString(StringRef(password))), "Password is incorrect");
  }
}

// With a cache path the data are read back from the file, so the document doesn't depend on the
// buffer. The os::File is a temporary, gone at the end of its statement, before the path is opened
// for reading.
PDF::PDFDoc OpenWhole(const std::string& data, const UString& cache_path) {
  if (cache_path.Empty()) return PDF::PDFDoc::CreateFromBuffer(data.data(), data.size());
  os::File(cache_path.ConvertToUtf8(), os::OpenMode::kWrite).WriteAt(0, data.data(), data.size());
  return PDF::PDFDoc::CreateFromFilter(std::make_unique<Filters::StdFile>(cache_path, Filters::StdFile::e_read_mode));
}

}  // namespace

// The document keeps it, and with it what fetches the data.
class WebDocument::Host final : public iDownloadHost {
public:
  // Host holds the WebDocument strongly, while that holds the Downloader weakly; otherwise the two
  // would keep each other alive.
  explicit Host(std::shared_ptr<WebDocument> web) : m_web(std::move(web)) {}

  // Returns at once. The closure holds the WebDocument and not the Host, which may be gone when
  // the thread runs.
  void Fetch(uint64_t offset, uint64_t size) override {
    StartWork("HTTPDownloadThread", [web = m_web, offset, size] { web->FetchRange(offset, size); });
  }
  // Page numbers begin with 1, but SetCurrentPage takes 0 as well.
  uint32_t GetCurrentPage(SDF::Document&) override { return std::max(m_web->m_current_page.load(), 1u); }
  void OnArrived(SDF::Document& doc, Piece piece, uint32_t object) override {
    switch (piece.kind) {
      case Piece::page:
        return m_web->Tell(Event::page, &doc, piece.page_number, object);
      case Piece::thumbnail:
        return m_web->Tell(Event::thumbnail, &doc, piece.page_number, object);
      case Piece::outline:
        return m_web->Tell(Event::outline, &doc);
      case Piece::named_dests:
        return m_web->Tell(Event::named_dests, &doc);
      case Piece::info:  // nobody asks for it alone
        return;
    }
  }
  void OnFinished(SDF::Document& doc) override { m_web->Tell(Event::finished, &doc); }

private:
  const std::shared_ptr<WebDocument> m_web;
};

void WebDocument::Open(std::string url, std::string password, UString cache_path, Done done) {
  // The closure owns copies of all it needs and keeps this object alive until the work is over.
  // Exceptions end here as text for the caller.
  StartWork("OpenURL", [self = shared_from_this(), url = std::move(url), password = std::move(password),
                        cache_path = std::move(cache_path), done = std::move(done)] {
    RefPtr<SDF::Document> doc;
    std::string failure;
    try {
      doc = self->OpenNow(url, password, cache_path);
    } catch (const Common::Exception& error) {
      failure = error.GetMessage();
    } catch (const std::exception& error) {
      failure = error.what();
    }
    // A cancelled opening ends without a call, so a null document with no failure isn't handed out
    // for it.
    if (!self->m_is_cancelled) done(std::move(doc), std::move(failure));
  });
}

void WebDocument::Tell(Event event, SDF::Document* doc, uint32_t page, uint32_t object, const std::string& failure) {
  {
    const std::lock_guard lock(m_lock);
    if (!m_report || m_is_cancelled) return;
    // Entered under the same lock as the check. So either Cancel finds this report and waits for
    // it, or the report finds the flag and isn't made.
    m_reports.Enter();
  }
  // A scoped object, so the report is counted out even if it throws. The report itself runs
  // without m_lock and may call SetHeaders or Cancel.
  const OpenCalls::Leaving leaving(m_reports, m_lock);
  m_report(event, doc, page, object, failure);
}

void WebDocument::Cancel() {
  // The flag comes before the look at m_downloader; OpenInPieces does the reverse. Whichever comes
  // first, one of them notices the other.
  m_is_cancelled = true;
  std::shared_ptr<Downloader> downloader;
  {
    const std::lock_guard lock(m_lock);
    downloader = m_downloader.lock();
  }
  if (downloader) downloader->Stop();
  if (downloader && !downloader->WaitForHost()) return;  // a report may be waiting for this thread
  std::unique_lock lock(m_lock);
  m_reports.WaitForOthers(lock);
}

void WebDocument::SetHeaders(HTTPHeaders headers) {
  const std::lock_guard lock(m_lock);
  m_headers = std::move(headers);
}

// The headers are added under the lock, but the request runs without it, so a slow server doesn't
// hold up SetHeaders or Tell.
ResponseData WebDocument::Ask(RequestData request) const {
  {
    const std::lock_guard lock(m_lock);
    request.AddHeaders(m_headers);
  }
  ResponseData answer = PerformHTTPRequest(request);
  // A HEAD request may fail, since it serves just to learn the size. OpenNow looks at its status
  // itself.
  const bool is_good = answer.status == 0 || answer.status == kOK || answer.status == kPartialContent;
  QOX_REQUIRE(is_good || request.method == kHTTPHead, "Server returned an HTTP error code (%d): %s\n", answer.status,
              answer.message.c_str());
  return answer;
}

RefPtr<SDF::Document> WebDocument::OpenNow(std::string url, const std::string& password, const UString& cache_path) {
  QOX_REQUIRE(!url.empty(), "Invalid (empty) URL");
  NormalizeURL(url);
  // Written before there is a Downloader, so FetchRange can read it without the lock.
  m_url = std::move(url);
  uint64_t size = m_options.file_size > 0 ? static_cast<uint64_t>(m_options.file_size) : 0;
  if (!size) {
    const ResponseData answer = Ask(MakeRequest(kHTTPHead, m_url));
    const std::string* const length = FindHeader(answer, "Content-Length");
    if (answer.status == kOK && length) size = ReadNumber(*length);
  }
  std::string whole;
  if (!m_options.assume_byte_ranges) {
    RequestData request = MakeRequest(kHTTPGet, m_url);
    request.SetByteRange(0, kProbeSize);
    ResponseData answer = Ask(std::move(request));
    if (!size) size = GetTotalSize(answer);
    // Exactly five bytes mean that the server sends parts. Another length, say 1234, is taken as
    // the whole file, which needn't be asked for again.
    if (answer.body.size() != kProbeSize) whole = std::move(answer.body);
  }
  if (m_is_cancelled) return nullptr;
  if (whole.empty() && size) return OpenInPieces(password, cache_path, size);

  // Reached with nothing in hand when the size is still unknown, as pieces can't be planned
  // without it.
  if (whole.empty()) whole = Ask(MakeRequest(kHTTPGet, m_url)).body;
  PDF::PDFDoc doc = OpenWhole(whole, cache_path);
  Unlock(doc, password);
  return doc.GetHandle();
}

RefPtr<SDF::Document> WebDocument::OpenInPieces(const std::string& password, const UString& cache_path, uint64_t size) {
  const auto downloader =
      std::make_shared<Downloader>(std::make_unique<Host>(shared_from_this()), size, m_options.chunk_size, cache_path,
                                   m_options.on_demand_only ? DownloadMode::on_demand : DownloadMode::ahead);
  {
    // Must come before Start: FetchRange looks here for the Downloader and gives up when there is
    // none.
    const std::lock_guard lock(m_lock);
    m_downloader = downloader;
  }
  std::unique_ptr<Filters::Filter> file = downloader->OpenFile();
  if (m_is_cancelled) return nullptr;
  downloader->Start();
  PDF::PDFDoc doc = PDF::PDFDoc::CreateFromFilter(std::move(file));
  Unlock(doc, password);
  // Until the document is attached, the local pointer is what keeps the Downloader alive here.
  downloader->Attach(doc.GetDocument());
  return doc.GetHandle();
}

void WebDocument::FetchRange(uint64_t offset, uint64_t size) {
  std::shared_ptr<Downloader> downloader;
  {
    const std::lock_guard lock(m_lock);
    downloader = m_downloader.lock();
  }
  if (!downloader || m_is_cancelled) return;
  const uint64_t file_size = downloader->GetFileSize();
  downloader.reset();  // a slow line doesn't keep it
  std::string failure;
  ResponseData answer;
  try {
    RequestData request = MakeRequest(kHTTPGet, m_url);
    request.SetByteRange(offset, size);
    // A server that ignores the range can't flood memory with the whole file.
    request.max_answer = size;
    answer = Ask(std::move(request));
    // Another total means that the file has changed on the server, and its pieces wouldn't fit
    // those already here. 0 means that no total was told, and isn't compared.
    const uint64_t total = GetTotalSize(answer);
    if (answer.body.size() != size || (total && total != file_size))
      failure = "HTTPDownloadThread: Failed to read required bytes";
  } catch (const Common::Exception& error) {
    failure = error.GetMessage();
  } catch (const std::exception& error) {
    failure = error.what();
  }
  {
    // The Downloader may have gone during the request, so it is looked up again and a late answer
    // is dropped.
    const std::lock_guard lock(m_lock);
    downloader = m_downloader.lock();
  }
  if (!downloader || m_is_cancelled) return;
  if (failure.empty()) {
    downloader->Deliver(offset, {reinterpret_cast<const unsigned char*>(answer.body.data()), answer.body.size()});
  } else {
    // Fail tells those who wait for the data, Tell the application. The latter gets no document
    // and no page, as the failure belongs to the connection.
    downloader->Fail(failure);
    Tell(Event::failed, nullptr, 0, 0, failure);
  }
}

}  // namespace qox::View
