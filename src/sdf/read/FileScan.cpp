#include "sdf/read/FileScan.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "io/streams/FilterRW.h"
#include "sdf/read/CharClass.h"

namespace qox::SDF {
namespace {

// A file as text at any position, read in large blocks.
class FileText {
public:
  explicit FileText(Filters::Filter& file) : m_file(file.CreateInputIterator()) { m_size = GetFilterSize(*m_file); }

  uint64_t Size() const noexcept { return m_size; }

  // The text from a position on: at least `wanted` bytes, unless the file ends before.
  StringRef At(uint64_t offset, size_t wanted) {
    if (offset >= m_size) return {};
    wanted = static_cast<size_t>(std::min<uint64_t>(wanted, m_size - offset));
    if (offset < m_start || offset + wanted > m_start + m_block.size()) Read(offset, std::max(wanted, kBlock));
    return StringRef(m_block.data() + (offset - m_start), m_block.size() - (offset - m_start));
  }

  // Some bytes from anywhere. The block stays, so that claims about far places cost little.
  StringRef Peek(uint64_t offset, size_t size) {
    if (offset >= m_start && offset + size <= m_start + m_block.size()) return At(offset, size).SubView(0, size);
    if (offset >= m_size) return {};
    m_peeked.resize(size);
    return StringRef(m_peeked.data(), ReadAt(offset, m_peeked));
  }

  std::optional<uint64_t> Find(StringRef word, uint64_t from) {
    while (from < m_size) {
      const StringRef text = At(from, word.size());
      if (const void* found = memmem(text.data(), text.size(), word.data(), word.size()))
        return from + (static_cast<const char*>(found) - text.data());
      if (text.size() < word.size()) break;
      from += text.size() - word.size() + 1;
    }
    return std::nullopt;
  }

private:
  static constexpr size_t kBlock = 1 << 20;

  void Read(uint64_t offset, size_t size) {
    m_block.resize(size);
    m_block.resize(ReadAt(offset, m_block));
    m_start = offset;
    if (m_block.size() < size) m_size = offset + m_block.size();  // the file ends earlier than it said
  }

  size_t ReadAt(uint64_t offset, std::string& to) {
    m_file->Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
    return Filters::FilterReader(*m_file).Read(reinterpret_cast<unsigned char*>(to.data()), to.size());
  }

  std::unique_ptr<Filters::Filter> m_file;
  std::string m_block, m_peeked;
  uint64_t m_start = 0;
  uint64_t m_size;
};

uint64_t ReadNumber(StringRef& text) {
  uint64_t value = 0;
  for (char c : text.TakeWhile([](char d) { return IsDigit(d); }))
    value = std::min(value * 10 + (c - '0'), UINT64_MAX / 20);
  return value;
}

class Scanner {
public:
  explicit Scanner(Filters::Filter& file) : m_text(file) {}

  FileScan Run() {
    m_found.size = m_text.Size();
    for (uint64_t at = 0; at < m_text.Size();) at = ScanBlock(at);
    return std::move(m_found);
  }

private:
  static constexpr size_t kLongestHeader = 64;   // "12 0 obj", with room for blanks
  static constexpr size_t kLongestDict = 65536;  // looked at for the length and type of a stream
  static constexpr size_t kLongestKeyword = 16;

  // Looks for the next keyword from a position on; the result is where to go on. What a keyword needs may replace the
  // block that was looked at.
  uint64_t ScanBlock(uint64_t start) {
    const StringRef text = m_text.At(start, 2 * kLongestKeyword);
    const bool is_last = start + text.size() == m_text.Size();
    const char* end = is_last ? text.end() : text.end() - kLongestKeyword;
    for (const char* at = text.begin(); at < end; ++at) {
      if (*at != 'o' && *at != 's' && *at != 't' && *at != 'C') continue;
      const StringRef rest(at, text.end() - at);
      const uint64_t offset = start + (at - text.begin());
      if (rest.StartsWith("obj")) {
        OnObject(offset);
        return offset + 3;
      } else if (rest.StartsWith("trailer")) {
        m_found.trailers.push_back(offset + 7);
      } else if (rest.StartsWith("stream") && (at == text.begin() || !IsLetter(at[-1]))) {
        if (const uint64_t behind = OnStream(offset)) return behind;
        return offset + 6;
      } else if (rest.StartsWith("Catalog") && m_in_object) {
        m_found.objects.back().kind = FoundObject::e_catalog;
      }
    }
    return start + (end - text.begin());
  }

  // Two numbers stand before the keyword, or it is none.
  void OnObject(uint64_t keyword) {
    const uint64_t from = keyword - std::min<uint64_t>(keyword, kLongestHeader);
    const StringRef text(m_text.At(from, keyword - from).data(), keyword - from);
    const char* at = text.end();
    auto back = [&](auto wanted) {
      const char* last = at;
      while (at != text.begin() && wanted(at[-1])) --at;
      return at != last;
    };
    auto is_space = [](char c) { return kWhiteSpace(static_cast<unsigned char>(c)); };
    back(is_space);
    if (!back(IsDigit)) return;
    const char* generation = at;
    if (!back(is_space) || !back(IsDigit)) return;
    // Behind other bytes, these are what damage has left of a longer number.
    if (at != text.begin() && !kTokenEnds(static_cast<unsigned char>(at[-1])) && !IsLetter(at[-1])) return;
    StringRef number(at, text.end() - at), rest(generation, text.end() - generation);
    const uint64_t n = ReadNumber(number);
    m_in_object = n > 0 && n <= kMaxObjectNumber;
    if (!m_in_object) return;
    m_found.objects.push_back({from + (at - text.begin()), static_cast<uint32_t>(n),
                               static_cast<uint16_t>(ReadNumber(rest)), FoundObject::e_plain});
    m_body = keyword + 3;
  }

  // Behind the data of the stream; 0 when the keyword is none, or the data has lost its end.
  uint64_t OnStream(uint64_t keyword) {
    if (!m_in_object) return 0;
    StringRef dict;
    if (keyword - m_body <= kLongestDict)
      dict = StringRef(m_text.At(m_body, keyword - m_body + 8).data(), keyword - m_body);
    if (!dict.empty() && !dict.TrimEnd(" \t\r\n").EndsWith(">>")) return 0;
    m_in_object = false;
    if (dict.Find("/ObjStm") != StringRef::kNotFound) m_found.objects.back().kind = FoundObject::e_object_stream;
    if (dict.Find("/XRef") != StringRef::kNotFound) m_found.objects.back().kind = FoundObject::e_xref_stream;

    const std::optional<uint64_t> length = GetLength(dict);

    const uint64_t data = keyword + 6 + (m_text.At(keyword + 6, 2).StartsWith("\r\n") ? 2 : 1);
    if (length) {
      const StringRef behind = m_text.Peek(data + *length, 32);
      if (behind.TrimStart(StringRef("\0\t\n\f\r ", 6)).StartsWith("endstream")) return data + *length;
      m_found.objects.back().has_wrong_length = true;
    }
    return FindEnd(data);
  }

  // Where an object ends first, the stream has lost its own end, and other objects may begin before that one ends.
  uint64_t FindEnd(uint64_t data) {
    if (data < m_end.searched_from || data > m_end.at) m_end = SearchEnd(data);
    return m_end.is_of_stream ? m_end.at : 0;
  }

  struct End {
    uint64_t searched_from, at;
    bool is_of_stream;
  };
  End SearchEnd(uint64_t from) {
    for (auto at = m_text.Find("end", from); at; at = m_text.Find("end", *at + 3)) {
      const StringRef word = m_text.At(*at, 9);
      if (word.StartsWith("endstream")) return {from, *at, true};
      if (word.StartsWith("endobj")) return {from, *at, false};
    }
    return {from, m_text.Size(), false};
  }

  static std::optional<uint64_t> GetLength(StringRef dict) {
    for (uint32_t at; (at = dict.Find("/Length")) != StringRef::kNotFound;) {
      dict = dict.SubView(static_cast<int32_t>(at + 7));
      StringRef value = dict.TrimStart(" \t\r\n");
      if (IsDigit(dict.Front()) || !IsDigit(value.Front())) continue;  // /Length1 is another key
      const uint64_t length = ReadNumber(value);
      value = value.TrimStart(" \t\r\n");
      ReadNumber(value);
      if (value.TrimStart(" \t\r\n").Front() == 'R') return std::nullopt;
      return length;
    }
    return std::nullopt;
  }

  FileText m_text;
  FileScan m_found;
  uint64_t m_body = 0;       // of the last object
  bool m_in_object = false;  // and no stream was seen in it
  End m_end{1, 0, false};    // the last one that was searched for
};

}  // namespace

FileScan ScanFile(Filters::Filter& file) { return Scanner(file).Run(); }

}  // namespace qox::SDF
