/*
 * Collects the footnotes or the endnotes of a document in a tree of their own, and hands it to
 * their part at the end. The first note makes the part, the root and two separators, so a document
 * without notes gets no part. Finish moves the tree away and must come after the last Add.
 */
#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/story/RtfDocument.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;

void AddSeparator(XML::Tree& tree, const Node& note, int id, XML::Token type, Name element) {
  SetToken(tree, note, w::FtnEdn::type.name, type);
  SetNumber(tree, note, w::FtnEdn::id.name, id);
  tree.Insert(tree.Insert(tree.Insert(note, el::p), el::r), element);
}

}  // namespace

const Node& RtfNotes::Add(opc::Part& document) {
  const bool is_footnote = m_kind == PartKind::footnotes;
  const Name element = is_footnote ? el::footnote : el::endnote;
  if (!m_part) {
    m_part = &AddPart(document, m_kind);
    m_root = &m_tree.Insert(m_tree.Root(), is_footnote ? el::footnotes : el::endnotes);
    // The separators take -1 and 0, so the notes of the text count from 1.
    AddSeparator(m_tree, m_tree.Insert(*m_root, element), -1, tok::separator, el::separator);
    AddSeparator(m_tree, m_tree.Insert(*m_root, element), 0, tok::continuationSeparator, el::continuationSeparator);
  }
  const Node& note = m_tree.Insert(*m_root, element);
  SetNumber(m_tree, note, w::FtnEdn::id.name, ++m_count);
  return note;
}

void RtfNotes::Finish() {
  if (m_part) m_part->SetTree(std::move(m_tree));
}

}  // namespace qox::Legacy
