/*
 * Follows the marks in the content of a page and notes where text comes to belong to another frame
 * or paragraph. Read changes the current state, and AddText stores it with a position once text
 * follows. Both have to be called in the order of the content, with rising positions, since Find
 * and the other lookups search by halves.
 */
#include "editor/recognition/MarkReader.h"

#include <algorithm>

#include "editor/story/marks/FrameMarks.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
MarkReader::MarkReader(const Page& page)
    : m_styles(SDF::FindDict(page.FindInheritedAttribute(SDF::N::Resources), kParagraphType)) {}

void MarkReader::Read(const Element& element) {
  if (element.GetType() != Element::e_marked_content_point || !element.GetMCTag()) return;
  const SDF::Obj& tag = *element.GetMCTag();
  const SDF::Obj* const properties = element.GetMCPropertyDict();
  if (tag.IsName("ParaBreak") || tag.IsName("LineBreak")) {
    // Takes effect with the next text, unless a paragraph mark comes first and clears it.
    m_is_broken = true;
  } else if (tag.IsName(kTabMark)) {
    m_has_tab = true;
  } else if (tag.IsName(kHyphenMark)) {
    // Belongs to the text before it; without any, it is dropped.
    if (m_text != Letter::kNowhere) m_hyphens.push_back(m_text);
  } else if (tag.IsName(kObjectMark) && SDF::HasName(properties, "Type", kFrameType)) {
    m_now.frame_mark = std::make_shared<const SDF::ObjHolder>(properties->Clone());
    m_now.frame = ReadFrameId(*properties);
  } else if (tag.IsName(kObjectMark) && SDF::HasName(properties, "Type", kParagraphType)) {
    m_now.name = SDF::FindName(properties, "Name") ? SDF::FindName(properties, "Name")->GetName() : "";
    // A name keeps its number: after "A" and "B" with 1 and 2, another "A" is 1 again.
    const auto [known, is_new] = m_paragraphs.try_emplace(m_now.name, m_last_paragraph + 1);
    if (is_new) ++m_last_paragraph;
    m_now.paragraph = known->second;
    m_now.style = SDF::FindDict(m_styles, m_now.name);
    m_is_broken = false;
  }
}

void MarkReader::AddText(int32_t position) {
  m_text = position;
  if (std::exchange(m_has_tab, false)) m_behind_tabs.push_back(position);
  if (m_is_broken && m_now.paragraph != 0) {
    // The text behind a break becomes a paragraph of its own without a name. Frame and style stay.
    m_now.paragraph = ++m_last_paragraph;
    m_now.name.clear();
  }
  m_is_broken = false;
  // Text at the start that has no marks adds no entry, so HasAny stays false for pages without
  // them.
  const bool is_same = m_marks.empty()
                           ? m_now.IsNothing()
                           : m_marks.back().frame == m_now.frame && m_marks.back().paragraph == m_now.paragraph;
  if (is_same) return;
  m_marks.push_back(m_now);
  m_marks.back().position = position;
}

const MarkReader::Mark* MarkReader::Find(const TextLine& line) const {
  const auto letter = std::ranges::find_if(line.letters, [](const Letter& one) { return !one.IsBlank(); });
  if (m_marks.empty() || letter == line.letters.end()) return nullptr;
  // The last entry at or before the letter holds: with entries at 5 and 20, a letter at 12 gets
  // that of 5.
  const auto next = std::ranges::upper_bound(m_marks, letter->position, {}, &Mark::position);
  return next == m_marks.begin() || next[-1].IsNothing() ? nullptr : &next[-1];
}

}  // namespace qox::PDF::Editor
