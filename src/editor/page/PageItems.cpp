/*
 * Keeps the items of a page, finds them by identifier or place, and turns identifiers into text
 * and back. Groups aren't stored as trees: the order together with the depths tells where each one
 * ends. Items stay at their address for good, so parents, the order and the index can hold plain
 * pointers.
 */
#include "editor/page/PageItems.h"

#include <algorithm>

#include "editor/EditError.h"

namespace qox::PDF::Editor {
namespace {

constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

std::string ToBase62(uint32_t number) {
  std::string digits;
  // Runs at least once, so 0 gives "A"; 62 gives "BA".
  do {
    digits += kDigits[number % kDigits.size()];
    number /= static_cast<uint32_t>(kDigits.size());
  } while (number > 0);
  std::ranges::reverse(digits);
  return digits;
}

// The largest number for one that is too large; nothing has it.
uint32_t FromBase62(std::string_view digits) {
  uint64_t number = 0;
  for (const char c : digits) {
    const size_t digit = kDigits.find(c);
    if (digit == kDigits.npos) FailEdit(EditCode::parsing, "Encoded OID string (%s)", std::string(digits).c_str());
    // Capped at each step, the product stays far below 64 bits however long the text is.
    number = std::min<uint64_t>(number * kDigits.size() + digit, UINT32_MAX);
  }
  return static_cast<uint32_t>(number);
}

bool PaintsText(uint32_t render_mode, bool fill) {
  // The lower two bits mean fill, stroke, both or neither; the third only adds clipping, so 6
  // paints like 2.
  const uint32_t mode = render_mode & 3;
  return mode == 2 || mode == (fill ? 0 : 1);
}

}  // namespace

bool PageItem::IsFilled() const noexcept {
  if (kind == ItemKind::text) return PaintsText(state->GetTextRenderMode(), true);
  return paint == PaintCode::fill_stroke || paint == PaintCode::even_odd_fill_stroke || paint == PaintCode::fill ||
         paint == PaintCode::even_odd_fill;
}

bool PageItem::IsStroked() const noexcept {
  if (kind == ItemKind::text) return PaintsText(state->GetTextRenderMode(), false);
  return paint == PaintCode::fill_stroke || paint == PaintCode::even_odd_fill_stroke || paint == PaintCode::stroke;
}

bool PageItem::IsChanged() const noexcept {
  return is_removed || has_new_fill || has_new_stroke || has_new_width || has_new_paint || !move.IsIdentity();
}

const PageItem* PageItem::GetForm() const noexcept {
  // An item lifted out of its place, or lying in a group that was, still belongs to the content it
  // came from, so its parents no longer count from there on.
  for (const PageItem* item = this; item; item = item->parent) {
    if (item != this && item->IsGroup(GroupKind::form)) return item;
    if (item->is_lifted) return item->home;
  }
  return nullptr;
}

Matrix2D PageItem::GetOuterMove() const noexcept {
  Matrix2D outer;
  // Runs from the innermost form outwards, so the innermost move is applied first.
  for (const PageItem* form = GetForm(); form; form = form->GetForm()) outer = form->move * outer;
  return outer;
}

PageItem* PageItems::Find(uint32_t id) const noexcept {
  const auto found = std::ranges::lower_bound(m_by_id, id, {}, &std::pair<uint32_t, PageItem*>::first);
  return found == m_by_id.end() || found->first != id || found->second->is_removed ? nullptr : found->second;
}

size_t PageItems::PlaceOf(const PageItem& item) const {
  // The noted place is only a guess, which insertions make wrong. One miss numbers the whole order
  // anew, so the following searches are quick.
  if (item.place >= order.size() || order[item.place] != &item)
    for (size_t i = 0; i < order.size(); ++i) order[i]->place = i;
  return item.place;
}

size_t PageItems::EndOf(size_t place) const noexcept {
  const uint16_t depth = order[place]->depth;
  // With depths 0 1 2 2 0, the group at 0 ends at 4 and the item at 2 ends at 3.
  do ++place;
  while (place < order.size() && order[place]->depth > depth);
  return place;
}

PageItem& PageItems::Make(PageItem* parent, ItemKind kind) {
  constexpr size_t kBlock = 128;
  // A block is never filled beyond what it reserved, so its items don't move. When the outer
  // vector grows, it moves only the blocks.
  if (m_items.empty() || m_items.back().size() == kBlock) m_items.emplace_back().reserve(kBlock);
  PageItem& item = m_items.back().emplace_back();
  item.kind = kind;
  item.parent = parent;
  item.depth = parent ? parent->depth + 1 : 0;
  item.id = m_next_id++;
  // Numbers only rise, so appending keeps the index sorted for Find.
  m_by_id.emplace_back(item.id, &item);
  return item;
}

PageItem& PageItems::Add(size_t place, PageItem* parent, ItemKind kind) {
  PageItem& item = Make(parent, kind);
  order.insert(order.begin() + static_cast<ptrdiff_t>(place), &item);
  return item;
}

void PageItems::GiveId(PageItem& item, uint32_t id) {
  // The identifier must already be in the index, as the search result isn't checked. Its entry now
  // leads to this item; the item's earlier one does so too.
  std::ranges::lower_bound(m_by_id, id, {}, &std::pair<uint32_t, PageItem*>::first)->second = &item;
  item.id = id;
}

void PageItems::BeginChange() {
  if (!is_complete) FailEdit(EditCode::invalid_data, "The page is damaged and can't be changed");
  is_changed = true;
}

std::string EncodeItemId(uint32_t page_index, uint32_t id) {
  return id == 0 ? "|" : ToBase62(page_index) + '-' + ToBase62(id);
}

ItemId DecodeItemId(StringRef text) {
  const std::string_view id = text.View();
  const size_t middle = id.find('-');
  // Refuses a missing page or item number. Without a hyphen, find gives npos, which is caught here
  // as well, so the "|" of identifier 0 can't be decoded.
  if (middle == 0 || middle >= id.size() - 1)
    FailEdit(EditCode::parsing, "Encoded OID string (%s)", std::string(id.substr(0, 99)).c_str());
  return {FromBase62(id.substr(0, middle)), FromBase62(id.substr(middle + 1))};
}

}  // namespace qox::PDF::Editor
