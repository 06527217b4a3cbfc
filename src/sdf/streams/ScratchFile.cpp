#include "sdf/streams/ScratchFile.h"

#include "base/core/Exception.h"
#include "io/streams/TempFile.h"

namespace qox::SDF {

class ScratchFile::Writer : public Filters::StdFile {
public:
  Writer(const ScratchFile& file, std::atomic<bool>& is_writing)
      : StdFile(os::File::Duplicate(file.m_file.Descriptor()), UString()), m_is_writing(is_writing) {
    Seek(0, e_end);
  }
  ~Writer() override { m_is_writing = false; }

private:
  std::atomic<bool>& m_is_writing;
};

std::unique_ptr<Filters::Filter> ScratchFile::Append() {
  if (m_is_writing.exchange(true)) return nullptr;
  try {
    if (!m_file.IsOpen()) m_file = CreateNamelessFile();
    if (m_file.IsOpen()) {
      if (!m_reader) {
        m_reader = std::make_unique<Filters::StdFile>(os::File::Duplicate(m_file.Descriptor()), UString(u"scratch"));
        m_reader->SetReadMode(true);
      }
      return std::make_unique<Writer>(*this, m_is_writing);
    }
  } catch (const std::exception&) {  // memory does as well
  }
  m_is_writing = false;
  return nullptr;
}

std::unique_ptr<Filters::Filter> ScratchFile::ReadFrom(uint64_t offset) const {
  QOX_REQUIRE(m_reader, "The document has no new streams");
  auto reader = m_reader->CreateInputIterator();
  reader->Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  return reader;
}

}  // namespace qox::SDF
