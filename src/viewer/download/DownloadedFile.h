// The file of a download as a stream. Reading waits for what is missing.
#pragma once

#include "io/streams/PositionedFilter.h"
#include "viewer/download/Downloader.h"

namespace qox::View {

class DownloadedFile final : public Filters::PositionedFilter {
public:
  // The download ends with the stream that owns it.
  DownloadedFile(std::shared_ptr<Downloader> downloader, bool owns_download)
      : PositionedFilter(kBufferSize, true), m_downloader(std::move(downloader)), m_owns_download(owns_download) {}
  ~DownloadedFile() override {
    if (m_owns_download) Downloader::End(std::move(m_downloader));
  }

  const std::shared_ptr<Downloader>& GetDownloader() const noexcept { return m_downloader; }

  const char* GetName() const override { return "Downloader"; }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  std::unique_ptr<Filter> CreateInputIterator() override;
  size_t GetTotalSize() override { return m_downloader->GetFileSize(); }

protected:
  size_t ReadBlock(unsigned char* to, size_t n) override;

private:
  static constexpr size_t kBufferSize = 0x10000;

  std::shared_ptr<Downloader> m_downloader;
  const bool m_owns_download;
};

}  // namespace qox::View
