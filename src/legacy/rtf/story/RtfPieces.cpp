/*
 * Collects the elements of a paragraph and writes them as runs when it ends. AddText joins
 * neighbouring texts of the same look, and Write opens a run wherever the look changes, so pieces
 * that differ only in kind, such as a text and a tab, share one.
 */
#include "legacy/rtf/story/RtfPieces.h"

#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/format/RtfProperties.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;

Name GetElement(const RtfPiece& piece) {
  if (!piece.is_deleted) return piece.element;
  return piece.element == el::t ? el::delText : piece.element == el::instrText ? el::delInstrText : piece.element;
}

void WritePiece(XML::Tree& tree, const Node& run, const RtfPiece& piece) {
  // Without an element of its own the piece puts its attributes, text and object straight into the
  // run.
  const Node& node = piece.element == Name{} ? run : tree.Insert(run, GetElement(piece));
  for (const auto& [attribute, value] : piece.attributes) SetText(tree, node, attribute, value);
  if (!piece.text.empty()) {
    tree.Set(node, w::Text::xml_space, "preserve");
    tree.SetText(node, piece.text);
  }
  if (!piece.object) return;
  for (const Node* child = piece.object->Root().First(); child; child = child->Next())
    tree.Copy(node, *piece.object, *child);
}

const Node& OpenRun(XML::Tree& tree, const Node& paragraph, const RtfHeader& header, const RtfPiece& piece,
                    int& change) {
  const Node* parent = &paragraph;
  if (piece.is_deleted) {
    // Each deleted run gets a w:del of its own with a fresh number, as change goes up before it is
    // used.
    parent = &tree.Insert(paragraph, el::del);
    SetNumber(tree, *parent, w::RunTrackChange::id.name, ++change);
    SetText(tree, *parent, w::RunTrackChange::author.name, "Unknown");
  }
  const Node& run = tree.Insert(*parent, el::r);
  PutRtfText(tree, run, header, *piece.format, RtfUse::text);
  return run;
}

}  // namespace

RtfPiece& RtfPieces::Add(RtfPiece piece) { return m_pieces.emplace_back(std::move(piece)); }

void RtfPieces::AddText(RtfPiece piece) {
  RtfPiece* last = GetLast();
  if (last && last->element == piece.element && last->HasSameLook(piece))
    last->text += piece.text;
  else
    Add(std::move(piece));
}

RtfPiece& RtfPieces::AddBeforeText(RtfPiece piece) {
  // Only one text at the end is stepped over: a tab and a text become tab, mark, text.
  const bool is_text = !m_pieces.empty() && m_pieces.back().element == el::t;
  return *m_pieces.insert(m_pieces.end() - is_text, std::move(piece));
}

void RtfPieces::Write(XML::Tree& tree, const Node& paragraph, const RtfHeader& header, int& change) const {
  const Node* run = nullptr;
  const RtfPiece* last = nullptr;
  for (const RtfPiece& piece : m_pieces) {
    // Passed over without touching last, so the pieces on both sides of it can still share a run.
    if (piece.IsOpenNoteMark()) continue;
    if (!last || !piece.HasSameLook(*last)) run = &OpenRun(tree, paragraph, header, piece, change);
    WritePiece(tree, *run, piece);
    last = &piece;
  }
}

}  // namespace qox::Legacy
