/*
 * Finds for each list paragraph its marker, the marker it had before pending changes, and the tags
 * of the lists around it. A Reader goes through one flow, which is the document or a group of a
 * header or footer, and keeps counters for each list in it. Paragraphs must be read in document
 * order, since a number rests on those before it. The getters only look up what was stored then.
 */
#include "layout/paginate/lists/ListMarkers.h"

#include <algorithm>
#include <optional>

#include "layout/elements/Section.h"

namespace qox::Layout {

// Of the items of one list, level by level.
class ListMarkers::Counter {
public:
  void Restart(const ListItem& item) {
    if (item.level < m_levels.size()) m_levels[item.level].reset();
  }

  void CountHidden(const ListItem& item) {
    for (const ListItem& hidden : item.hidden) Count(hidden);
  }

  void Advance(const ListItem& item) {
    CountHidden(item);
    Count(item);
  }

  // Needs an Advance with the same item before it: that sizes m_levels for the style and fills the
  // levels up to the item's own. A piece that names a deeper level, a negative one or one without
  // numbers adds just its text.
  std::string MakeText(const ListItem& item, StringRef language) const {
    const std::vector<ListLevel>& levels = item.style->GetLevels();
    if (item.level >= levels.size()) return {};
    const ListLevel& own = levels[item.level];
    std::string text;
    for (const ListLevel::Piece& piece : own.marker) {
      if (piece.level >= 0 && piece.level <= static_cast<int32_t>(item.level) && levels[piece.level].is_numbered) {
        NumberFormat format = levels[piece.level].format;
        if (own.shows_decimals && format != NumberFormat::decimal_zero) format = NumberFormat::decimal;
        // Counts have 64 bits so that they can go on behind a start of INT32_MAX; the text then
        // stays at 2147483647.
        const int64_t value = std::min<int64_t>(m_levels[piece.level].value_or(0), INT32_MAX);
        text += FormatNumber(static_cast<int32_t>(value), static_cast<uint32_t>(format), language);
      }
      text += piece.text;
    }
    return text;
  }

private:
  // Raises the item's level, gives a start to those above it that have none, then resets the
  // deeper ones whose restarts_behind reaches this level. With starts of 1, items on levels 0, 1,
  // 1, 0, 1 count 1, 1.1, 1.2, 2, 2.1; with a restarts_behind of -1 on level 1 the last one is
  // 2.3.
  void Count(const ListItem& item) {
    const std::vector<ListLevel>& levels = item.style->GetLevels();
    m_levels.resize(std::max(m_levels.size(), levels.size()));
    if (item.level >= levels.size()) return;
    std::optional<int64_t>& own = m_levels[item.level];
    if (item.restarts) own.reset();
    if (own) ++*own;
    for (uint32_t i = 0; i <= item.level; ++i)
      if (!m_levels[i]) m_levels[i] = levels[i].start;
    for (uint32_t i = item.level + 1; i < levels.size(); ++i)
      if (levels[i].restarts_behind >= static_cast<int32_t>(item.level)) m_levels[i].reset();
  }

  std::vector<std::optional<int64_t>> m_levels;  // nothing: the next item there begins at its own start
};

class ListMarkers::Reader {
public:
  explicit Reader(ListMarkers& markers) : m_markers(markers) {}

  void Read(const Paragraph& paragraph) {
    // A paragraph without an item or with another parent ends the open lists, which matter for the
    // tags; the counters go on.
    if (!paragraph.item || paragraph.Parent() != m_parent) m_open.clear();
    m_parent = paragraph.Parent();
    if (!paragraph.item) return;
    const ListItem& item = *paragraph.item;
    const Open& open = FindOpen(item, paragraph.GetSerial());
    Entry entry{{}, {}, open.list_tag, open.item_tag, m_open.size() > 1 ? m_open[m_open.size() - 2].paragraph : 0};
    if (!item.is_continuation) {
      SetTexts(item, paragraph.style->Get<&ResolvedFormat::language>(), entry);
    }
    m_markers.m_entries.emplace(paragraph.GetSerial(), std::move(entry));
  }

private:
  // As long as nothing has changed, the old numbers are the same.
  struct Counters {
    Counter now;
    std::optional<Counter> before;
  };

  void SetTexts(const ListItem& item, StringRef language, Entry& entry) {
    const ListItem& former = item.former ? *item.former : item;
    Counters &counters = m_counters[item.list], &old_counters = m_counters[former.list];
    // The copy must be taken before `now` moves on, as it stands for the count without any change.
    // From then on, unchanged items advance both.
    if (item.change != ItemChange::none || item.former)
      for (Counters* one : {&counters, &old_counters})
        if (!one->before) one->before = one->now;
    if (item.change != ItemChange::removed) {
      counters.now.Advance(item);
      entry.text = counters.now.MakeText(item, language);
    } else {
      counters.now.CountHidden(item);
      if (item.restarts) counters.now.Restart(item);  // the next one does so in its place
    }
    // An added item had no number before, so the old count passes over it.
    if (item.change == ItemChange::added || !old_counters.before) return;
    old_counters.before->Advance(former);
    std::string old = old_counters.before->MakeText(former, language);
    if (item.change == ItemChange::removed)
      entry.text = std::move(old);
    else if (old != entry.text)
      entry.old_text = std::move(old);
  }

  struct Open {
    uint32_t list, level;
    uint64_t list_tag, item_tag = 0;
    uint64_t paragraph = 0;  // the last one
  };

  // Leaves the list of the item on top of the stack, whose levels rise strictly from bottom to
  // top. Another list on the same level replaces the one there and gets a new tag. A continuation
  // keeps the item tag of the paragraph before it, if there is one.
  const Open& FindOpen(const ListItem& item, uint64_t paragraph) {
    while (!m_open.empty() && m_open.back().level > item.level) m_open.pop_back();
    if (!m_open.empty() && m_open.back().level == item.level && m_open.back().list != item.list) m_open.pop_back();
    if (m_open.empty() || m_open.back().level < item.level)
      m_open.push_back({item.list, item.level, Element::MakeSerial()});
    Open& open = m_open.back();
    if (!item.is_continuation || !open.item_tag) open.item_tag = Element::MakeSerial();
    open.paragraph = paragraph;
    return open;
  }

  ListMarkers& m_markers;
  std::unordered_map<uint32_t, Counters> m_counters;  // by their lists
  const ContentNode* m_parent = nullptr;
  std::vector<Open> m_open;  // lists in each other
};

ListMarkers::ListMarkers(const ContentNode& document) {
  const auto read = [&](const ContentNode& flow) {
    // A new Reader means new counters, so a header doesn't go on from the body. A group that
    // several sections share is read again, but emplace keeps the first entries.
    Reader reader(*this);
    for (const Element* element = &flow; element; element = NextInTree(*element, flow))
      if (const Paragraph* paragraph = As<Paragraph>(element)) reader.Read(*paragraph);
  };
  read(document);
  for (const Element* element = document.First(); element; element = element->Next()) {
    const Section* section = As<Section>(element);
    if (!section) continue;
    for (const RepeatedContent* content : {&section->header, &section->footer})
      for (const Group* group : {content->first.get(), content->even.get(), content->other.get()})
        if (group) read(*group);
  }
}

const ListMarkers::Entry& ListMarkers::Find(const Paragraph& paragraph) const {
  static const Entry none{};
  const auto entry = paragraph.item ? m_entries.find(paragraph.GetSerial()) : m_entries.end();
  return entry != m_entries.end() ? entry->second : none;
}

const std::string& ListMarkers::GetText(const Paragraph& paragraph) const { return Find(paragraph).text; }
const std::string& ListMarkers::GetOldText(const Paragraph& paragraph) const { return Find(paragraph).old_text; }

std::vector<Tag> ListMarkers::GetTags(const Paragraph& paragraph) const {
  std::vector<Tag> tags;
  auto entry = paragraph.item ? m_entries.find(paragraph.GetSerial()) : m_entries.end();
  // Goes from the inside to the outside; an outer of 0 finds no entry and ends the loop.
  while (entry != m_entries.end()) {
    tags.push_back({"LI", entry->second.item});
    tags.push_back({"L", entry->second.list});
    entry = m_entries.find(entry->second.outer);
  }
  std::ranges::reverse(tags);
  return tags;
}

}  // namespace qox::Layout
