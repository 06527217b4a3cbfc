#include "layout/template/TemplateTags.h"

#include <algorithm>

namespace qox::Layout {
namespace {

using Type = TemplateTag::Type;

constexpr size_t kMostOpen = 200;  // tags in each other: filling them goes as deep

[[noreturn]] void Fail(const std::string& message, const TextRun& run) {
  std::string text;
  size_t begin = 0;
  for (const Element* child = run.Parent()->First(); child; child = child->Next()) {
    if (child == &run) begin = text.size();
    if (const TextRun* part = As<TextRun>(child)) text += part->text;
  }
  FailTemplate(message, {text, begin, begin + run.text.size()});
}

bool IsNumbered(const ListItem& item) {
  const ListLevel* level = item.style->FindLevel(item.level);
  return level && level->is_numbered;
}

const Table* GetTable(const TableCell* cell) { return cell ? As<Table>(cell->Parent()->Parent()) : nullptr; }
bool IsInFirstColumn(const TableCell& cell) { return GetTable(&cell)->GetSlot(cell).column == 0; }

// Where somebody has typed a tag, its language may change without notice.
bool LooksLike(const Style& a, const Style& b) {
  ResolvedFormat first = a.Resolve().text, second = b.Resolve().text;
  first.language = second.language = "";
  return first == second;
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t") == std::string_view::npos; }

}  // namespace

TableCell* FindCell(const Element& element, const ContentNode* outer) {
  for (ContentNode* node = element.Parent(); node && node != outer; node = node->Parent())
    if (TableCell* cell = As<TableCell>(node)) return cell;
  return nullptr;
}

// In the text of a paragraph
struct TemplateTags::Span {
  size_t begin, end;
  std::shared_ptr<Style> style;
  std::shared_ptr<const TemplateTag> tag;
};

TemplateTags::TemplateTags(std::string left, std::string right) : m_left(std::move(left)), m_right(std::move(right)) {
  if (m_left.empty()) FailTemplate("Left delimiter cannot be an empty string");
  if (m_right.empty()) FailTemplate("Right delimiter cannot be an empty string");
}

const PlacedTag* TemplateTags::Get(const Element& element) const {
  const auto found = m_tags.find(element.GetSerial());
  return found == m_tags.end() ? nullptr : &found->second;
}

void TemplateTags::AddCopy(const Element& element, const Element& copy) {
  const auto found = m_tags.find(element.GetSerial());
  if (found != m_tags.end()) m_tags.emplace(copy.GetSerial(), PlacedTag(found->second));
}

bool TemplateTags::FindIn(ContentNode& flow) {
  const size_t known = m_tags.size();
  for (Element* at = &flow; at; at = NextInTree(*at, flow))
    if (Paragraph* paragraph = As<Paragraph>(at)) CutOut(*paragraph);
  if (m_tags.size() == known) return false;
  std::vector<const TextRun*> open;
  for (Element* at = &flow; at; at = NextInTree(*at, flow)) {
    const auto found = m_tags.find(at->GetSerial());
    if (found == m_tags.end()) continue;
    m_all.push_back(&found->second);
    Check(*As<TextRun>(at), found->second, open);
  }
  if (!open.empty()) FailTemplate("Unmatched template construct (missing closing endloop/endif).");
  return true;
}

std::vector<TemplateTags::Span> TemplateTags::FindSpans(const Paragraph& paragraph, const std::string& text) const {
  std::vector<Span> spans;
  const Element* run = paragraph.First();
  size_t run_begin = 0;
  for (size_t position = 0;; position = spans.back().end) {
    const size_t left = text.find(m_left, position), right = text.find(m_right, position);
    if (left == std::string::npos && right == std::string::npos) return spans;
    if (left == std::string::npos || (right != std::string::npos && left >= right + m_right.size()))
      FailTemplate("Unmatched tag right-delimiter:", {text, right, right + m_right.size()});
    const size_t end = text.find(m_right, left + m_left.size());
    if (end == std::string::npos) FailTemplate("Unmatched tag left-delimiter:", {text, left, text.size()});

    Span span{left, end + m_right.size(), nullptr, nullptr};
    while (run && run_begin < span.end) {
      const TextRun* part = As<TextRun>(run);
      const size_t run_end = run_begin + (part ? part->text.size() : 0);
      const size_t begin = std::max(run_begin, span.begin), length = std::min(run_end, span.end) - begin;
      if (part && begin < run_end && !IsBlank(std::string_view(text).substr(begin, length))) {
        if (!span.style) span.style = part->style;
        if (span.style != part->style && !LooksLike(*span.style, *part->style))
          FailTemplate("Inconsistency in text style of tag:", {text, begin, begin + length});
      }
      if (run_end > span.end) break;  // the next tag may begin in it
      run_begin = run_end;
      run = run->Next();
    }
    const std::string_view inside = std::string_view(text).substr(left + m_left.size(), end - left - m_left.size());
    span.tag = std::make_shared<const TemplateTag>(ParseTemplateTag(inside, {text, span.begin, span.end}));
    spans.push_back(std::move(span));
  }
}

void TemplateTags::CutOut(Paragraph& paragraph) {
  std::string text;
  for (const Element* child = paragraph.First(); child; child = child->Next())
    if (const TextRun* run = As<TextRun>(child)) text += run->text;
  const std::vector<Span> spans = FindSpans(paragraph, text);

  auto span = spans.begin();
  size_t begin = 0;  // of the run
  for (Element* child = paragraph.First(); child && span != spans.end();) {
    TextRun* run = As<TextRun>(child);
    child = child->Next();
    if (!run) continue;
    const size_t end = begin + run->text.size();
    size_t done = begin;
    const auto add = [&](size_t from, size_t to, const std::shared_ptr<Style>& style) -> Element& {
      return paragraph.Insert(std::make_unique<TextRun>(text.substr(from, to - from), style), run);
    };
    for (; span != spans.end() && span->begin < end; ++span) {
      if (span->begin > done) add(done, span->begin, run->style);
      if (span->begin >= begin) m_tags[add(span->begin, span->end, span->style).GetSerial()] = {span->tag};
      done = std::min(span->end, end);
      if (span->end > end) break;
    }
    run->text = text.substr(done, end - done);
    if (run->text.empty() && end > begin) paragraph.Take(*run);
    begin = end;
  }
}

void TemplateTags::Check(const TextRun& run, PlacedTag& placed, std::vector<const TextRun*>& open) {
  const TemplateTag& tag = *placed.tag;
  if (tag.type == Type::value || tag.type == Type::loop || tag.type == Type::condition) {
    CheckMembers(run, *tag.expression, open);
    if (open.size() >= kMostOpen) Fail("Too many loops and conditions in each other:", run);
    if (tag.type != Type::value) open.push_back(&run);
    return;
  }
  Close(run, tag, open);
  if (tag.type == Type::otherwise) return open.push_back(&run);
  if (tag.type == Type::end_loop) m_tags.at(open.back()->GetSerial()).content = CheckLoop(*open.back(), run);
  if (GetTag(*open.back()).type == Type::otherwise) open.pop_back();
  open.pop_back();
}

void TemplateTags::Close(const TextRun& run, const TemplateTag& tag, std::vector<const TextRun*>& open) {
  if (open.empty()) Fail("Closing tag without matching opening tag:", run);
  const Type opener = GetTag(*open.back()).type;
  const TemplateTag& first = GetTag(opener == Type::otherwise ? *open.end()[-2] : *open.back());
  const bool fits = tag.type == Type::end_loop    ? opener == Type::loop
                    : tag.type == Type::otherwise ? opener == Type::condition
                                                  : opener == Type::condition || opener == Type::otherwise;
  if (!fits || (tag.expression && !IsSame(*tag.expression, *first.expression)))
    Fail("Invalid closing tag for corresponding opening tag '" + GetTag(*open.back()).text + "':", run);
}

void TemplateTags::CheckMembers(const TextRun& run, const TemplateExpression& expression,
                                const std::vector<const TextRun*>& open) {
  if (expression.type != TemplateExpression::Type::item_member) {
    for (const TemplateExpression& operand : expression.operands) CheckMembers(run, operand, open);
    return;
  }
  const bool is_open = std::ranges::any_of(open, [&](const TextRun* other) {
    const TemplateTag& tag = GetTag(*other);
    return tag.type == Type::loop && IsSame(*tag.expression, expression.operands[0]);
  });
  if (!is_open) Fail("Tag namespaced key not in scope:", run);
}

// A loop repeats what stands between two places of a paragraph, whole paragraphs, or whole rows.
LoopContent TemplateTags::CheckLoop(const TextRun& first, const TextRun& last) const {
  const auto &from = *As<Paragraph>(first.Parent()), &to = *As<Paragraph>(last.Parent());
  LoopContent content = LoopContent::other;
  if (&from != &to && from.item) {
    if (!to.item) Fail("List loop tag's matching endloop is outside of the list:", last);
    if (from.item->list != to.item->list || IsNumbered(*from.item) != IsNumbered(*to.item))
      Fail("List loop tag starts in a different list than it ends in:", last);
    if (from.item->level != to.item->level)
      Fail("List loop tag ends in a different indentation level than it ends in:", last);
    content = IsNumbered(*from.item) ? LoopContent::numbers : LoopContent::bullets;
  } else if (&from != &to && to.item) {
    Fail("Loop tag is not in a list, but its corresponding endloop is inside a list:", last);
  }
  const ContentNode* common = FindCommonParent(first, last);
  const TableCell *first_cell = FindCell(first, common), *last_cell = FindCell(last, common);
  if (first_cell && !IsInFirstColumn(*first_cell))
    Fail("Row loop tag must be in the first column of the table:", first);
  if (last_cell) CheckLastCell(last, *last_cell);
  if (GetTable(first_cell) != GetTable(last_cell))
    Fail("Row loop opening and closing tags must be in the same table:", last);
  return first_cell ? LoopContent::rows : content;
}

void TemplateTags::CheckLastCell(const TextRun& last, const TableCell& cell) const {
  if (!cell.Next()) return;
  if (!IsInFirstColumn(cell)) Fail("Row loop endloop tag must be in the first or last column of the table:", last);
  for (const Element* at = &cell; at != &last; at = NextInTree(*at, cell))
    if (Get(*at)) Fail("Row loop endloop tag must be the only thing in it's cell:", last);
}

}  // namespace qox::Layout
