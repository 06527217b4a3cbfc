/*
 * Hands out the list numbers that paragraphs refer to, and writes the definitions behind them into
 * the numbering part. Get makes one number for each pair of layout list and template list and
 * remembers it, so that paragraphs of one list count together. On the first request for a pair,
 * Open finds or creates the part and learns the highest ids in use. After that, either AddLevels
 * writes new levels for a list without a source, or AddNumber copies the template's list and
 * CopyLevels its levels. Both paths draw their ids from the two counters that Open has set, so it
 * has to run first.
 */
#include "ooxml/word/made/MadeLists.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w.h"
#include "ooxml/word/made/MadeParts.h"
#include "ooxml/word/made/StatedFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ListLevel;
using Layout::NumberFormat;
using XML::Node;

constexpr StringRef kContentType = "application/vnd.openxmlformats-officedocument.wordprocessingml.numbering+xml";
constexpr int32_t kLevels = 9;

constexpr std::pair<NumberFormat, XML::Token> kFormats[] = {
    {NumberFormat::decimal, tok::decimal},          {NumberFormat::lower_letter, tok::lowerLetter},
    {NumberFormat::upper_letter, tok::upperLetter}, {NumberFormat::lower_roman, tok::lowerRoman},
    {NumberFormat::upper_roman, tok::upperRoman},   {NumberFormat::decimal_zero, tok::decimalZero}};

// Levels count from 0 here but from 1 in Word's placeholders. Pieces of level 0 with "." and level
// 1 with ")" give "%1.%2)"; a negative level adds its text alone.
std::string WriteMarker(const ListLevel& level) {
  std::string text;
  for (const ListLevel::Piece& piece : level.marker)
    text += (piece.level < 0 ? "" : "%" + std::to_string(piece.level + 1)) + piece.text;
  return text;
}

void SetNumber(XML::Tree& tree, const Node& parent, XML::Name name, int32_t value) {
  tree.Set(tree.Insert(parent, name), w::DecimalNumber::val, value);
}

}  // namespace

// The part is looked up or made once and then kept. A last number of 0 means that no list number
// has been seen yet, so the ids are read again; that does no harm, as the counters only grow. The
// part's first node has to be its numbering element.
const Node& MadeLists::Open() {
  if (!m_part) m_part = m_main.Related("/numbering");
  if (!m_part) {
    m_part = &m_main.GetPackage().AddRelatedPart(m_main.GetRelationships(),
                                                 MakeRelationshipType(m_main.GetPackage(), "numbering"),
                                                 "numbering.xml", kContentType, opc::PartConflict::number_new);
    XML::Tree tree;
    tree.Insert(tree.Root(), w::el::numbering);
    m_part->SetTree(std::move(tree));
  }
  const Node& numbering = *m_part->Edit().Root().First();
  if (m_last_number) return numbering;
  for (const Node* node = numbering.First(); node; node = node->Next()) {
    // Lists and level definitions are siblings with separate ids. A node without the attribute
    // counts as 0 and leaves that maximum as it was.
    m_last_number = std::max(m_last_number, node->Get(w::Num::numId).value_or(0));
    m_last_levels = std::max(m_last_levels, node->Get(w::AbstractNum::abstractNumId).value_or(0));
  }
  return numbering;
}

int32_t MadeLists::Get(const Layout::ListItem& item, int32_t source) {
  // A new entry starts as 0, which stands for a number not made yet. The reference stays valid
  // while the parts are written, as a map doesn't move its entries.
  int32_t& number = m_numbers[{item.list, source}];
  if (number) return number;
  const Node& numbering = Open();
  const int32_t levels = source ? 0 : AddLevels(numbering, *item.style);
  return number = AddNumber(numbering, *item.style, levels, source);
}

// A copy of the template's list that counts anew, or one with levels of its own.
int32_t MadeLists::AddNumber(const Node& numbering, const Layout::ListStyle& style, int32_t levels, int32_t source) {
  XML::Tree& tree = m_part->Edit();
  const Node* old = source ? numbering.First() : nullptr;
  while (old && (old->GetName() != w::el::num || old->Get(w::Num::numId) != source)) old = old->Next();
  // With no such list in the template, the paragraph keeps the number that it came with, and
  // nothing is added.
  if (source && !old) return source;
  const Node& list = old ? tree.Copy(numbering, tree, *old) : tree.Insert(numbering, w::el::num);
  // Replaces the id that came along with the copy. If 7 was the highest so far, this list becomes
  // 8.
  tree.Set(list, w::Num::numId, ++m_last_number);
  if (!old) {
    SetNumber(tree, list, w::el::abstractNumId, levels);
    return m_last_number;
  }
  CopyLevels(numbering, list);
  const auto find = [&list](int32_t level) {
    for (const Node* change = list.First(); change; change = change->Next())
      if (change->GetName() == w::el::lvlOverride && change->Get(w::NumLvl::ilvl) == level) return change;
    return static_cast<const Node*>(nullptr);
  };
  for (int32_t level = 0; level < static_cast<int32_t>(style.GetLevels().size()); ++level) {
    const ListLevel& look = style.GetLevels()[static_cast<size_t>(level)];
    // Bullets don't count, so they need no new start.
    if (!look.is_numbered) continue;
    const Node* change = find(level);
    if (!change) tree.Set(*(change = &tree.Insert(list, w::el::lvlOverride)), w::NumLvl::ilvl, level);
    // A start that the template's list already overrides is kept; otherwise the level begins at
    // the start of the layout's style.
    if (!change->Child(w::el::startOverride)) SetNumber(tree, *change, w::el::startOverride, look.start);
  }
  return m_last_number;
}

// Lists that lead to the same levels are counted together, so those behind the loop would go on from it.
void MadeLists::CopyLevels(const Node& numbering, const Node& list) {
  XML::Tree& tree = m_part->Edit();
  const Node* link = list.Child(w::el::abstractNumId);
  const auto number = link ? link->Get(w::DecimalNumber::val) : std::nullopt;
  const Node* old = number ? numbering.First() : nullptr;
  while (old && old->Get(w::AbstractNum::abstractNumId) != number) old = old->Next();
  // Without a link, or with one that leads nowhere, the copied list goes on naming what its source
  // named.
  if (!old) return;
  const Node& levels = tree.Copy(numbering, tree, *old);
  tree.Set(levels, w::AbstractNum::abstractNumId, ++m_last_levels);
  tree.Set(*link, w::DecimalNumber::val, m_last_levels);
  for (const XML::Name name : {w::el::nsid, w::el::tmpl, w::el::styleLink})  // they name this list alone
    if (const Node* own = levels.Child(name)) tree.Remove(*own);
  // A paragraph style tied to a level stays with the template's own list, and the copy must not
  // claim it too.
  for (const Node* level = levels.First(); level; level = level->Next())
    if (const Node* style = level->Child(w::el::pStyle)) tree.Remove(*style);
}

int32_t MadeLists::AddLevels(const Node& numbering, const Layout::ListStyle& style) {
  XML::Tree& tree = m_part->Edit();
  const Node& levels = tree.Insert(numbering, w::el::abstractNum);
  tree.Set(levels, w::AbstractNum::abstractNumId, ++m_last_levels);
  // Word knows nine levels, so of a style with 12 only those numbered 0 to 8 are written.
  for (int32_t number = 0; number < std::min(static_cast<int32_t>(style.GetLevels().size()), kLevels); ++number) {
    const ListLevel& look = style.GetLevels()[static_cast<size_t>(number)];
    const Node& level = tree.Insert(levels, w::el::lvl);
    tree.Set(level, w::Lvl::ilvl, number);
    SetNumber(tree, level, w::el::start, look.start);
    const auto* const format = std::ranges::find(kFormats, look.format, [](const auto& row) { return row.first; });
    // Whether the level is numbered decides first: a bullet stays one whatever its format says. A
    // numbered level whose format has no row in the table counts in decimals.
    const XML::Token kind = !look.is_numbered              ? tok::bullet
                            : format == std::end(kFormats) ? tok::decimal
                                                           : format->second;
    tree.Set(tree.Insert(level, w::el::numFmt), w::NumFmt::val, kind);
    tree.Set(tree.Insert(level, w::el::lvlText), w::LevelText::val, StringRef(WriteMarker(look)));
    tree.Set(tree.Insert(level, w::el::lvlJc), w::Jc::val, tok::left);
    // The filter names no style as a source, so the style and all its bases count towards the look
    // of the marker.
    if (look.style) StateRun(tree, level, StatedFormat(*look.style, [](const Layout::Style&) { return false; }));
  }
  return m_last_levels;
}

}  // namespace qox::OOXML
