// Opens a document that lies on a web server: piece by piece when the server sends parts of files, else as a whole.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "base/text/UString.h"
#include "io/net/HTTPClient.h"
#include "viewer/download/Downloader.h"

namespace qox::View {

struct HTTPRequestOptions {
  bool on_demand_only = false;      // nothing is fetched in advance
  bool assume_byte_ranges = false;  // the server needn't be tried
  uint64_t chunk_size = 512 * 1024;
  int64_t file_size = 0;  // 0 and less: the server tells
  HTTPHeaders headers = {};
};

class WebDocument : public std::enable_shared_from_this<WebDocument> {
public:
  enum class Event : uint32_t { page, thumbnail, named_dests, outline, finished, failed, opened };
  // On any thread, with no lock of the viewer's. Pages and thumbnails have their numbers and objects. The document may
  // be null.
  using Report =
      std::function<void(Event event, SDF::Document* doc, uint32_t page, uint32_t object, const std::string& failure)>;
  using Done = std::function<void(RefPtr<SDF::Document> doc, std::string failure)>;  // null: it could not be opened

  WebDocument(HTTPRequestOptions options, Report report) : m_options(std::move(options)), m_report(std::move(report)) {}

  void Open(std::string url, std::string password, UString cache_path, Done done);  // on a thread of its own
  // Nothing is told afterwards, but for the report that this is called from, and nobody waits for data any more.
  void Cancel();
  bool IsCancelled() const noexcept { return m_is_cancelled; }
  void SetHeaders(HTTPHeaders headers);  // of further requests
  void SetCurrentPage(uint32_t page) noexcept { m_current_page = page; }
  void Tell(Event event, SDF::Document* doc, uint32_t page = 0, uint32_t object = 0, const std::string& failure = {});

private:
  class Host;

  RefPtr<SDF::Document> OpenNow(std::string url, const std::string& password, const UString& cache_path);
  RefPtr<SDF::Document> OpenInPieces(const std::string& password, const UString& cache_path, uint64_t size);
  ResponseData Ask(RequestData request) const;
  void FetchRange(uint64_t offset, uint64_t size);

  const HTTPRequestOptions m_options;
  const Report m_report;
  std::string m_url;
  std::atomic<bool> m_is_cancelled{false};
  std::atomic<uint32_t> m_current_page{1};

  mutable std::mutex m_lock;  // guards the rest
  HTTPHeaders m_headers = m_options.headers;
  std::weak_ptr<Downloader> m_downloader;
  OpenCalls m_reports;
};

}  // namespace qox::View
