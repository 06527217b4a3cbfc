/*
 * Writes the parts of a package as entries of a ZIP file or as files in a folder. One part is open
 * at a time: Begin gives the writer for it, and End has to follow before the next Begin; Write
 * does both for content that is at hand.
 */
#include "convert/pages/PartWriter.h"

#include <algorithm>
#include <array>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "io/codecs/Codecs.h"
#include "io/streams/StdFile.h"

namespace qox::PDF {
namespace {

bool IsPacked(std::string_view name) {
  constexpr std::array<std::string_view, 4> kPacked = {".png", ".jpg", ".tif", ".wvp"};
  return std::ranges::any_of(kPacked, [&](std::string_view ending) { return name.ends_with(ending); });
}

}  // namespace

void PartWriter::Write(const std::string& name, StringRef content) {
  Begin(name).WriteString(content);
  End();
}

Filters::FilterWriter& ZipParts::Begin(const std::string& name) {
  constexpr uint16_t kStored = 0, kDeflated = 8;
  m_zip.m_method = IsPacked(name) || name == "mimetype" ? kStored : kDeflated;
  m_zip.BeginEntry(name);
  return m_writer = Filters::FilterWriter(m_zip);
}

void ZipParts::End() {
  // What the writer still holds belongs to this entry, so it goes out before the entry ends.
  m_writer.Flush();
  m_zip.EndEntry();
}

void ZipParts::Finish() {
  if (const uint64_t length = m_zip.Finish()) m_output.Truncate(length);
  m_output.FlushAll();
}

Filters::FilterWriter& FolderParts::Begin(const std::string& name) {
  m_path = m_folder + '/' + name;
  // Names may hold folders: "Pages/1.fpage" needs "Pages" within the folder.
  QOX_REQUIRE(PathOps::CreateDirectories(m_path.substr(0, m_path.rfind('/'))), "The folder of a part can't be made");
  m_file = std::make_unique<Filters::StdFile>(m_path.c_str(), Filters::StdFile::e_write_mode);
  // Fonts stay plain here, while ZipParts deflates them.
  if (m_deflates && !IsPacked(name) && !name.ends_with(".otf"))
    m_file = std::make_unique<Filters::FlateEncode>(std::move(m_file), -1, 0x1000, true);
  return m_writer = Filters::FilterWriter(*m_file);
}

void FolderParts::End() {
  // The writer is bound to the file, so it is flushed while the file still exists.
  m_writer.FlushAll();
  m_file.reset();
}

void FolderParts::RemoveLast() { PathOps::Remove(m_path); }

}  // namespace qox::PDF
