// The part of a map that is changed, and what comes in:
//
//   1 beginbfchar        3 beginbfchar
//   <0041> <0041>        <0020> <0020>
//   endbfchar            <0041> <0041>
//                        <0042> <0042>
//                        endbfchar
#include "pdf/font/ToUnicodeSupplement.h"

#include <cmath>
#include <string>
#include <vector>

#include "base/core/StringConcat.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Fnt {

using SDF::N;
using SDF::Obj;

namespace {

// Merges late character codes into the text of a /ToUnicode stream. ReadSupplement turns the
// dictionary into a list of entries, Merger copies the map line by line and slips them in by code,
// and MergeToUnicodeSupplement puts the result back into the stream. The entries must come in
// ascending order of their codes, since the merge walks through them once.
struct Entry {
  std::string code;
  uint32_t character;
};

std::vector<Entry> ReadSupplement(const Obj& supplement) {
  std::vector<Entry> entries;
  for (auto [key, value] : supplement.Entries())
    if (value->IsNumber())
      entries.push_back({key->Text().ToStdString(), static_cast<uint32_t>(std::lround(value->GetNumber()))});
  return entries;
}

class Merger {
public:
  explicit Merger(std::vector<Entry> entries) : m_entries(std::move(entries)) {}

  std::string Merge(const std::string& map) {
    for (size_t start = 0; start < map.size();) {
      // A CR LF pair yields an empty line between the two, which AddLine drops. Without a further
      // break, the end is the size of the map.
      const size_t end = std::min(map.find_first_of("\r\n", start), map.size());
      AddLine(map.substr(start, end - start));
      start = end + 1;
    }
    return std::move(m_map);
  }

private:
  // All go into the first list of single codes. A map without one gets it.
  void AddLine(const std::string& line) {
    const size_t indent = line.find_first_not_of(' ');
    if (indent == std::string::npos) return;
    const std::string text = line.substr(indent);
    m_indent = line.substr(0, indent);
    if (m_is_in_list) {
      const bool is_end = text.find("endbfchar") != std::string::npos;
      // From "<0041> <0041>" this takes 0041, so an entry 0020 goes before that line. At the end
      // of the list all the rest go in.
      if (is_end || text[0] == '<') AddUpTo(is_end ? "" : text.substr(1, text.find('>') - 1));
      m_is_in_list = !is_end;
    } else if (m_next == 0 && text.find("beginbfchar") != std::string::npos) {
      m_is_in_list = true;
      // The count must cover the new lines too: 1 with two entries becomes 3. m_next is still 0
      // only before the first list, so later lists stay as they are.
      m_map += m_indent + std::to_string(std::strtoul(text.c_str(), nullptr, 10) + m_entries.size()) + " beginbfchar\n";
      return;
    } else if (m_next == 0 && text.starts_with("endcmap")) {
      m_map += m_indent + std::to_string(m_entries.size()) + " beginbfchar\n";
      AddUpTo("");
      m_map += m_indent + "endbfchar\n";
    }
    m_map += line + '\n';
  }

  // The entries before this code; empty: all that are left. Characters beyond the first 65,536 take two units.
  void AddUpTo(const std::string& code) {
    // Codes are compared as text, which matches their numeric order only with equal length and
    // letter case.
    for (; m_next < m_entries.size() && (code.empty() || m_entries[m_next].code < code); ++m_next) {
      const auto& [own_code, character] = m_entries[m_next];
      m_map += m_indent + "<" + own_code + "> <";
      // U+1F600 becomes D83D DE00: 0xD7C0 + 0x7D and 0xDC00 + 0x200.
      if (character > 0xFFFF && character <= 0x10FFFF)
        m_map += StringPrintf("%04X%04X", 0xD7C0 + (character >> 10), 0xDC00 + (character & 0x3FF));
      else
        m_map += StringPrintf(character > 0xFFFF ? "%08X" : "%04X", character);
      m_map += ">\n";
    }
  }

  std::vector<Entry> m_entries;
  size_t m_next = 0;
  bool m_is_in_list = false;
  std::string m_indent, m_map;
};

}  // namespace

void MergeToUnicodeSupplement(Obj& to_unicode, const Obj& supplement) {
  if (!to_unicode.IsStream() || !supplement.IsDict()) return;
  std::vector<Entry> entries = ReadSupplement(supplement);
  if (entries.empty()) return;
  const std::vector<unsigned char> old = Filters::ReadAll(*to_unicode.GetDecodedStream());
  const std::string map = Merger(std::move(entries)).Merge({old.begin(), old.end()});
  to_unicode.SetStreamData(reinterpret_cast<const unsigned char*>(map.data()), map.size(),
                           std::make_unique<Filters::FlateEncode>(nullptr));
  // The new data has no parameters; the old ones belonged to the replaced filter.
  to_unicode.Erase(N::DecodeParms);
}

}  // namespace qox::PDF::Fnt
