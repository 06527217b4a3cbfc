// A document of Word 6 to 2003 as its file has it, read once. All positions count characters (UTF-16 units) of the
// text; places in the file stay in here.
//
//   WordDocument   the information block, whose form `OldWordInfo.h` shows; then text, formats and pictures
//   0Table, 1Table one of them holds the tables that the block points to. Before Word 97 they stand in WordDocument
//   Data           pictures, and formats that are too long for their pages
//
// The text lies in pieces, in any order; each may have modifiers of its own, which came with a quick save. Formats lie
// in pages of 512 bytes: places in the file where they begin, then a word for each that says where in the page it
// stands.
#pragma once

#include <memory>
#include <optional>

#include "legacy/cfb/CompoundFile.h"
#include "legacy/word/file/Modifiers.h"
#include "legacy/word/file/OldWordInfo.h"
#include "legacy/word/file/Plex.h"

namespace qox::Legacy {

// What changes a format, in this order
struct ModifierLists {
  Bytes own, piece;
  bool operator==(const ModifierLists& other) const noexcept {
    return own.data() == other.own.data() && own.size() == other.own.size() && piece.data() == other.piece.data();
  }
};

class OldWordFile {
public:
  struct Run {
    uint32_t end;
    ModifierLists modifiers;
  };
  struct Paragraph {  // with its mark
    uint32_t end;
    uint16_t style;
    ModifierLists modifiers;
  };
  struct Section {
    uint32_t end;
    Bytes modifiers;
  };
  struct Range {
    uint32_t begin = 0, end = 0;
  };
  enum class Story : uint8_t { main, footnotes, headers, comments, endnotes, text_boxes, header_text_boxes };

  // Raises an error when the information or the text can't be read; all else counts as absent then.
  // The information begins at `place`, which is 0 for the document itself.
  OldWordFile(std::shared_ptr<const CompoundFile> file, StringRef password, uint32_t place = 0);

  const OldWordInfo& GetInfo() const noexcept { return m_info; }
  ModifierForm GetForm() const noexcept { return m_info.form; }
  const std::u16string& GetText() const noexcept { return m_text; }
  Range GetStory(Story story) const noexcept;
  // Between two positions that count from its beginning, as tables have them: never beyond it
  Range GetPart(Story story, uint32_t begin, uint32_t end) const noexcept;

  // In the order of the text, which they cover without gaps
  const std::vector<Run>& GetRuns() const noexcept { return m_runs; }
  const std::vector<Paragraph>& GetParagraphs() const noexcept { return m_paragraphs; }
  const std::vector<Section>& GetSections() const noexcept { return m_sections; }
  // The one that holds a position; the last one for what lies beyond the end.
  template <class Part>
  static size_t FindAt(const std::vector<Part>& parts, uint32_t position) noexcept {
    const auto found = std::ranges::upper_bound(parts, position, {}, &Part::end);
    return std::min<size_t>(found - parts.begin(), parts.empty() ? 0 : parts.size() - 1);
  }

  Bytes GetTable(OldWordTable table) const noexcept;  // empty: there is none
  const ByteSpan& GetMainStream() const noexcept { return m_main; }
  const ByteSpan& GetTableStream() const noexcept { return m_tables; }
  const ByteSpan& GetDataStream() const noexcept { return m_data; }
  const CompoundFile& GetFile() const noexcept { return *m_file; }

private:
  struct Piece {
    uint32_t begin, end;  // positions
    uint32_t place;       // of its first byte
    uint8_t width;        // bytes a character
    Bytes modifiers;
  };
  struct Format {         // as a page has it
    uint32_t begin, end;  // places of bytes
    uint16_t style;
    Bytes modifiers;
  };

  // What is left of the formats that damaged files may repeat: so many bytes for each of the file
  class FormatBudget {
  public:
    explicit FormatBudget(const OldWordFile& file) : m_left(100 * uint64_t{file.m_main.bytes.size()}) {}
    Bytes Take(Bytes modifiers, uint64_t times = 1) noexcept {  // none when they are too much
      const uint64_t cost = modifiers.size() * times;
      if (cost > m_left) return {};
      m_left -= cost;
      return modifiers;
    }

  private:
    uint64_t m_left;
  };

  void Decrypt(StringRef password, uint32_t place);
  void ReadPieces();
  Bytes FindPieceModifiers(uint16_t change, const std::vector<Bytes>& lists);
  void ReadText();
  std::vector<Format> ReadFormats(OldWordTable table, bool of_paragraphs) const;
  void ReadPage(Bytes page, bool of_paragraphs, std::vector<Format>& formats) const;
  Bytes FollowToData(Bytes modifiers) const;
  void PlaceRuns(const std::vector<Format>& formats);
  void PlaceParagraphs(const std::vector<Format>& formats);
  void ReadSections();

  std::shared_ptr<const CompoundFile> m_file;
  OldWordInfo m_info;
  ByteSpan m_main, m_tables, m_data;
  std::vector<Piece> m_pieces;
  std::vector<std::unique_ptr<std::array<unsigned char, 3>>> m_short_changes;  // of pieces
  std::u16string m_text;
  std::vector<Run> m_runs;
  std::vector<Paragraph> m_paragraphs;
  std::vector<Section> m_sections;
};

}  // namespace qox::Legacy
