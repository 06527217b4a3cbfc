#include "editor/recognition/MarkReader.h"

#include <algorithm>

#include "editor/story/marks/FrameMarks.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

Quad ReadFrameQuad(const SDF::Obj* numbers) {
  constexpr size_t kCorners[] = {3, 0, 2, 1}, kNumbers = 8;  // as FrameMarks.cpp writes them
  Quad quad{};
  if (!numbers || numbers->Size() != kNumbers) return quad;
  for (size_t i = 0; i < kNumbers; ++i) {
    const SDF::Obj* const number = numbers->GetAt(i);
    if (!number->IsNumber()) return {};
    Point& corner = quad[kCorners[i / 2]];
    (i % 2 == 0 ? corner.x : corner.y) = number->GetNumber();
  }
  return quad;
}

}  // namespace

MarkReader::MarkReader(const Page& page)
    : m_styles(SDF::FindDict(page.FindInheritedAttribute(SDF::N::Resources), kParagraphType)) {}

void MarkReader::Read(const Element& element) {
  if (element.GetType() != Element::e_marked_content_point || !element.GetMCTag()) return;
  const SDF::Obj& tag = *element.GetMCTag();
  const SDF::Obj* const properties = element.GetMCPropertyDict();
  if (tag.IsName("ParaBreak") || tag.IsName("LineBreak")) {
    m_is_broken = true;
  } else if (tag.IsName(kObjectMark) && SDF::HasName(properties, "Type", kFrameType)) {
    const SDF::Obj *const id = SDF::FindNumber(properties, kFrameId), *const scale =
                                                                          SDF::FindNumber(properties, kFrameScale);
    constexpr double kMostFrames = 1e9, kSmallest = 0.05;
    m_now.frame =
        id && id->GetNumber() > 0 && id->GetNumber() < kMostFrames ? static_cast<uint32_t>(id->GetNumber()) : 0;
    m_now.scale =
        scale && scale->GetNumber() > kSmallest && scale->GetNumber() < 1 / kSmallest ? scale->GetNumber() : 1;
    m_now.quad = ReadFrameQuad(SDF::FindArray(properties, kFrameQuad));
  } else if (tag.IsName(kObjectMark) && SDF::HasName(properties, "Type", kParagraphType)) {
    m_now.name = SDF::FindName(properties, "Name") ? SDF::FindName(properties, "Name")->GetName() : "";
    const auto [known, is_new] = m_paragraphs.try_emplace(m_now.name, m_last_paragraph + 1);
    if (is_new) ++m_last_paragraph;
    m_now.paragraph = known->second;
    m_now.style = SDF::FindDict(m_styles, m_now.name);
    m_is_broken = false;
  }
}

void MarkReader::AddText(int32_t position) {
  if (m_is_broken && m_now.paragraph != 0) {
    m_now.paragraph = ++m_last_paragraph;
    m_now.name.clear();
  }
  m_is_broken = false;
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
  const auto next = std::ranges::upper_bound(m_marks, letter->position, {}, &Mark::position);
  return next == m_marks.begin() || next[-1].IsNothing() ? nullptr : &next[-1];
}

}  // namespace qox::PDF::Editor
