#include "sdf/streams/StreamLength.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <vector>

#include "io/streams/FilterRW.h"

namespace qox::SDF {
namespace {

constexpr StringRef kEndStream = "endstream";

struct ByteSet {
  bool has[256] = {};
  constexpr ByteSet(std::initializer_list<unsigned char> bytes) {
    for (unsigned char c : bytes) has[c] = true;
  }
};
constexpr ByteSet kWhiteSpace = {0, 9, 10, 12, 13, 32};

// Some producers put a line end of their own behind the data, also where there are none.
bool IsEmptyLineAt(Filters::Filter& file, uint64_t offset) {
  constexpr StringRef kEmptyLine = "\r\nendstream";
  file.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  unsigned char start[kEmptyLine.size()];
  return StringRef(start, Filters::FilterReader(file).Read(start, sizeof start)) == kEmptyLine;
}

// Whether the keyword comes next, after white space and comments.
bool IsKeywordAt(Filters::Filter& file, uint64_t offset, StringRef keyword) {
  constexpr size_t kLookAhead = 1024;
  file.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  file.SetStreamLength(kLookAhead);
  Filters::FilterReader reader(file);
  while (reader.SkipWhile(kWhiteSpace.has) == '%') {
    for (int c = 0; c >= 0 && c != '\n' && c != '\r';) c = reader.Get();
  }
  unsigned char word[16];
  const size_t n = reader.Read(word, keyword.size());
  reader.ReturnWindow();
  file.SetStreamLength(SIZE_MAX);
  return StringRef(word, n) == keyword;
}

// A CR in front of the keyword may be data as well: it is a line end where the line of the keyword ends with one, too.
size_t WithoutLineEnd(const unsigned char* data, size_t size, StringRef next) {
  auto ends_with = [&](char c) { return size && data[size - 1] == c; };
  if (ends_with('\n')) {
    --size;
    return ends_with('\r') && next == "\r\n" ? size - 1 : size;
  }
  return ends_with('\r') && next.StartsWith("\r") ? size - 1 : size;
}

// Without an "endobj" anywhere the first "endstream" may do: the file has lost its end.
std::optional<uint64_t> ScanForEnd(Filters::Filter& file, const uint64_t start, bool needs_endobj) {
  constexpr size_t kOverlap = 2 + 8;  // a line end and a keyword that is not complete
  std::optional<uint64_t> first;
  std::vector<unsigned char> block(65536);
  uint64_t block_start = start;
  for (size_t kept = 0;;) {
    file.Seek(static_cast<ptrdiff_t>(block_start + kept), Filters::Filter::e_begin);
    const size_t size = kept + Filters::FilterReader(file).Read(block.data() + kept, block.size() - kept);
    for (const unsigned char* from = block.data();;) {
      auto* found =
          static_cast<unsigned char*>(memmem(from, block.data() + size - from, kEndStream.data(), kEndStream.size()));
      if (!found) break;
      const size_t at = found - block.data();
      const uint64_t behind = block_start + at + kEndStream.size();
      file.Seek(static_cast<ptrdiff_t>(behind), Filters::Filter::e_begin);
      unsigned char next[2];
      const size_t next_size = Filters::FilterReader(file).Read(next, sizeof next);
      const uint64_t length = block_start - start + WithoutLineEnd(block.data(), at, StringRef(next, next_size));
      if (IsKeywordAt(file, behind, "endobj")) return length;
      if (!needs_endobj && !first) first = length;
      from = found + kEndStream.size();
    }
    if (size < block.size()) return first;
    kept = kOverlap;
    std::memmove(block.data(), block.data() + size - kept, kept);
    block_start += size - kept;
  }
}

}  // namespace

uint64_t FindStreamLength(Filters::Filter& file, uint64_t offset, uint64_t claimed) {
  const uint64_t size = Filters::GetFilterSize(file);
  const uint64_t rest = size - std::min(size, offset);
  if (!claimed && IsEmptyLineAt(file, offset)) return 0;
  const bool is_possible = claimed && claimed <= rest;
  if (is_possible && IsKeywordAt(file, offset + claimed, kEndStream)) return claimed;
  if (auto found = ScanForEnd(file, size - rest, is_possible)) return *found;
  return claimed ? std::min(claimed, rest) : rest;
}

}  // namespace qox::SDF
