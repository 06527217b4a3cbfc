/*
 * Lets the file of a download be read as a stream. Blocks go through Downloader::Read, so a read
 * waits or throws there when its chunk is missing, while seeking fetches nothing.
 */
#include "viewer/download/DownloadedFile.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::View {

void DownloadedFile::Seek(ptrdiff_t offset, ReferencePos origin) {
  const auto size = static_cast<ptrdiff_t>(m_downloader->GetFileSize());
  const ptrdiff_t target = SeekTarget(offset, origin, size);
  QOX_REQUIRE_AS("mp_begin<=mp_buf_end && mp_begin>=mp_buf_begin", target >= 0 && target <= size, "File seek failed.");
  MoveTo(target, true);
}

std::unique_ptr<Filters::Filter> DownloadedFile::CreateInputIterator() {
  return std::make_unique<DownloadedFile>(m_downloader, false);
}

size_t DownloadedFile::ReadBlock(unsigned char* to, size_t n) {
  const auto offset = static_cast<uint64_t>(m_pos);
  if (offset >= m_downloader->GetFileSize()) return 0;
  // Downloader::Read only looks for the chunk of the offset, so a block ends with its chunk: with
  // chunks of 65536, one at 70000 has at most 61072 bytes.
  const uint64_t in_chunk = m_downloader->GetChunkSize() - offset % m_downloader->GetChunkSize();
  n = std::min({uint64_t{n}, in_chunk, m_downloader->GetFileSize() - offset});
  m_downloader->Read(offset, to, n);
  return n;
}

}  // namespace qox::View
