// What a linearized file tells about itself: at its beginning, that the first page comes first; in its hint tables,
// which bytes each page needs. So pages can be fetched long before the page tree and the table of objects are there.
//
//   1 0 obj << /Linearized 1 /L size of the file /N number of pages /O object of the first page
//              /H [position and length of the stream with the tables, then perhaps those of a second stream] ... >>
//
// The tables are described in sdf/linear/HintTables.h. Their positions count as if the streams were not in the file.
#pragma once

#include <vector>

#include "base/core/ByteRange.h"
#include "io/streams/Filter.h"

namespace qox::SDF {
class Document;
}

namespace qox::View {

class LinearHints {
public:
  // Reads the first object. A file that isn't linearized, or has another size than it says, is not valid.
  LinearHints(Filters::Filter& file, uint64_t file_size);

  bool IsValid() const noexcept { return m_num_pages; }
  // Of the opened document. When they are damaged, nothing here is valid any more.
  void ReadTables(SDF::Document& doc);
  void Invalidate() noexcept;

  // Page numbers begin with 1. What is not known is 0 or empty.
  uint32_t GetPageCount() const noexcept { return m_num_pages; }
  uint32_t GetPageObject(uint32_t page) const noexcept;
  std::vector<ByteRange> GetPageRanges(uint32_t page) const;
  uint32_t GetThumbObject(uint32_t page) const noexcept;
  ByteRange GetThumbRange(uint32_t page) const noexcept;
  ByteRange GetOutlineRange() const noexcept { return m_outline; }
  ByteRange GetNamedDestsRange() const noexcept { return m_dests; }

private:
  class Table;
  struct Page {
    uint32_t object;
    uint64_t end;           // it begins where the one before ends
    size_t references_end;  // in m_references
  };
  struct Thumb {
    uint32_t page, object;
    ByteRange range;
  };

  bool ReadStart(Filters::Filter& file);
  void ReadStreams(SDF::Document& doc);
  void ReadPages(Table table);
  void ReadGroups(Table table);
  void ReadThumbs(Table table);
  ByteRange ReadObjects(Table table) const;
  uint64_t ToPosition(uint64_t hint) const noexcept;
  ByteRange ToRange(uint64_t start, uint64_t end) const noexcept;
  const Thumb* FindThumb(uint32_t page) const noexcept;

  const uint64_t m_file_size;
  uint32_t m_num_pages = 0;  // 0: not valid
  uint32_t m_first_object = 0;
  std::vector<ByteRange> m_streams;

  std::vector<Page> m_pages;
  uint64_t m_first_page = 0;           // where it begins
  std::vector<uint32_t> m_references;  // the groups of shared objects that the pages need
  std::vector<ByteRange> m_groups;
  std::vector<Thumb> m_thumbs;  // of the pages that have one
  ByteRange m_outline, m_dests;
};

}  // namespace qox::View
