/*
 * Copies the texts of cells out of their XML into memory that a TextStore owns, and keeps the
 * pieces beside a text if one of them has a look of its own.
 */
#include "ooxml/sheet/cells/SharedTexts.h"

#include "io/schema/Xstring.h"
#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace x = XML::x;

StringRef TextStore::KeepDecoded(StringRef text) {
  // Escapes such as _x000D_ begin with an underscore; texts without one or a carriage return are
  // copied as they are.
  return text.Contains('_') || text.Contains('\r') ? Keep(XML::DecodeXstring(text)) : Keep(text);
}

// Notes on the pronunciation aren't part of the text.
StoredText TextStore::Read(const XML::Node& text, const CellColors& colors) {
  std::vector<TextPiece> pieces;
  std::string whole;
  bool has_looks = false;
  for (const XML::Node* child = text.First(); child; child = child->Next()) {
    const bool is_piece = child->GetName() == x::el::r;
    if (!is_piece && child->GetName() != x::el::t) continue;
    const XML::Node* content = is_piece ? child->Child(x::el::t) : child;
    TextPiece piece{content ? KeepDecoded(content->Text()) : StringRef(), {}};
    if (const XML::Node* look = is_piece ? child->Child(x::el::rPr) : nullptr) piece.look = ReadTextLook(*look, colors);
    has_looks |= piece.look.has_value();
    whole += piece.text.View();
    pieces.push_back(std::move(piece));
  }
  if (!has_looks) return {pieces.size() == 1 ? pieces[0].text : Keep(whole)};
  // A deque doesn't move its elements when it grows at the end, so the pointers in earlier
  // StoredTexts stay valid.
  return {Keep(whole), &m_pieces.emplace_back(std::move(pieces))};
}

SharedTexts::SharedTexts(const opc::Part* part, const CellColors& colors) {
  if (part) part->Read(x::el::si, [&](const XML::Node& text) { m_texts.push_back(m_store.Read(text, colors)); });
}

}  // namespace qox::Sheets
