// What a paragraph holds, in order, until it ends: only then it's known where it stands.
#pragma once

#include <string>
#include <vector>

#include "io/schema/office/w.h"
#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

// One element of a run: a text, a tab, the mark of a note.
struct RtfPiece {
  RtfShared<RtfTextFormat> format;
  XML::Name element{};  // none: the run holds what the object holds
  std::vector<std::pair<XML::Name, std::string>> attributes{};
  std::string text{};
  std::unique_ptr<XML::Tree> object{};  // goes into the element
  bool is_deleted = false;

  // The mark of a note that hasn't come yet
  bool IsOpenNoteMark() const { return element == XML::w::el::footnoteReference && attributes.empty(); }
  bool HasSameLook(const RtfPiece& other) const { return is_deleted == other.is_deleted && format == other.format; }
};

class RtfPieces {
public:
  RtfPiece& Add(RtfPiece piece);
  void AddText(RtfPiece piece);  // joins what looks the same
  // In front of the text that stands last, as a mark of its own
  RtfPiece& AddBeforeText(RtfPiece piece);
  bool IsEmpty() const noexcept { return m_pieces.empty(); }
  RtfPiece* GetLast() noexcept { return m_pieces.empty() ? nullptr : &m_pieces.back(); }
  void Clear() noexcept { m_pieces.clear(); }
  // `change` counts what is marked as deleted.
  void Write(XML::Tree& tree, const XML::Node& paragraph, const RtfHeader& header, int& change) const;

private:
  std::vector<RtfPiece> m_pieces;
};

}  // namespace qox::Legacy
