/*
 * Turns the tags of a recorded drawing into nested BeginTag and EndTag calls on the output. Begin
 * puts each tag on the stack m_open, with the number of output tags it caused, and EndLast closes
 * just as many, so the two stay balanced. Serials tell the output which element is meant: one
 * found again in m_serials or m_list continues an earlier element, and a new one starts another.
 */
#include "convert/records/RecordedTags.h"

#include <algorithm>

#include "layout/model/LayoutElement.h"

namespace qox::PDF {
namespace {

constexpr uint32_t kMostLevels = 20;
constexpr size_t kLeastDescription = 4;  // letters; shorter ones, and numbers, only tell paragraphs apart

// The value behind a name in {name:value,name:value}; empty without it.
StringRef FindAttribute(StringRef list, StringRef name) {
  if (!list.StartsWith("{")) return {};
  // The colon must follow the name at once. In {rs:2,cs:3} the name cs gives 3. Commas part the
  // entries, so a value can't hold one.
  for (StringRef part : list.Trim("{} ").Split(','))
    if (part = part.Trim(" "); part.ConsumePrefix(name) && part.ConsumePrefix(":")) return part;
  return {};
}

uint32_t ReadSpan(StringRef list, StringRef name) {
  uint32_t span = 1;
  FindAttribute(list, name).ParseUInt32(&span);
  return std::max(span, 1u);
}

// The place [3,1] gives 3. Without a bracket the column is 0, for which AddEmptyCells adds
// nothing.
uint32_t ReadColumn(StringRef place) {
  uint32_t column = 0;
  if (place.ConsumePrefix("[")) place.ConsumeUInt32(&column);
  return column;
}

std::vector<uint32_t> ReadEmptyColumns(StringRef list) {
  std::vector<uint32_t> columns;
  for (const StringRef entry : FindAttribute(list, "spacer_cols").Trim("[]").Split(';')) {
    uint32_t column = 0;
    if (entry.ParseUInt32(&column)) columns.push_back(column);
  }
  // AddEmptyCells searches this list by halves and removes from its front, so it must be in order.
  std::ranges::sort(columns);
  return columns;
}

bool IsNumber(StringRef text) { return text.View().find_first_not_of("0123456789") == std::string_view::npos; }

std::string GetDescription(const RecordedTag& tag) {
  const bool is_told =
      tag.name == "Figure" || (tag.name == "P" && tag.place.size() >= kLeastDescription && !IsNumber(tag.place));
  return is_told ? tag.place.ToStdString() : std::string();
}

}  // namespace

// From <<*TD:a:[2,1]>>{cs:2} come the marker *, the key TD:a:[2,1], the name TD, the group a, the
// place [2,1] and the title {cs:2}. The key leaves out the marker.
RecordedTag::RecordedTag(StringRef text) {
  const auto [before, tag] = text.After("<<");
  if (before.size() == text.size()) throw BadRecord();
  const auto [inside, behind] = tag.After(">>");
  StringRef parts = inside.Trim(" ");
  if (!parts.empty() && StringRef("*&#@").Contains(parts.Front())) marker = parts.TakeFront(1)[0];
  key = parts;
  title = behind;
  StringRef rest;
  std::tie(name, rest) = parts.SplitAtChar(':');
  std::tie(group, place) = rest.SplitAtChar(':');
}

// Open tags that put nothing on the page are passed over; 0 means that no element is open.
uint64_t RecordedTags::GetParent() const {
  const auto outer = std::find_if(m_open.rbegin(), m_open.rend(), [](const OpenTag& open) { return open.count > 0; });
  return outer == m_open.rend() ? 0 : outer->serial;
}

// Tables, their rows and cells go on where the same place comes again; others where a marker says so.
uint64_t RecordedTags::GetSerial(const RecordedTag& tag) {
  const bool is_cell = tag.name == "TD" || tag.name == "TH", is_in_table = tag.name == "TR" || is_cell;
  const bool has_place = (tag.name == "Table" || is_in_table) && !tag.place.empty();
  if (!has_place && tag.marker != '&' && tag.marker != '*') return Layout::Element::MakeSerial();
  std::string key = tag.key.ToStdString();
  // The parent's serial is part of the key, so that cells with the same place in different rows
  // stay apart: [2,1] in a row with serial 7 becomes 7/[2,1].
  if (is_in_table) key = std::to_string(GetParent()) + (is_cell ? "/" : "") + tag.place.ToStdString();
  uint64_t& serial = m_serials[key];
  // A new entry of the map is 0, which stands for a serial not made yet.
  if (!serial) serial = Layout::Element::MakeSerial();
  return serial;
}

void RecordedTags::Begin(const RecordedTag& tag) {
  // Pushed below even when the tag means nothing here, so that End finds its key.
  OpenTag open{tag.key.ToStdString()};
  const auto tell = [&](const Layout::Tag& shown) {
    m_output.BeginTag(shown);
    open.serial = shown.serial;
    ++open.count;
  };
  if (tag.name == "Decorative") {
    tell({nullptr, Layout::Element::MakeSerial()});
  } else if (IsStructureType(tag.name)) {
    // Has to come before the cell is opened and pushed, while the row is still the last open tag.
    if (tag.name == "TD" || tag.name == "TH") AddEmptyCells(ReadColumn(tag.place));
    BeginItem(tag, open);
    // The tag holds a bare pointer to its type. Strings in a set stay where they are, so it
    // remains valid as long as m_types does.
    Layout::Tag shown{.type = m_types.insert(tag.name.ToStdString()).first->c_str(),
                      .serial = GetSerial(tag),
                      .text = GetDescription(tag),
                      .columns = ReadSpan(tag.title, "cs"),
                      .rows = ReadSpan(tag.title, "rs")};
    if (tag.name == "NonStruct")
      shown.properties = {{"id", tag.place.ToStdString()}, {"alias", tag.title.ToStdString()}};
    tell(shown);
    if (tag.name == "TR") open.empty = ReadEmptyColumns(tag.title);
  }
  m_open.push_back(std::move(open));
}

// The group of an item is UL|0_7 or OL|0_7: the kind of its list, its level, and what tells lists apart. Neighbours are
// in one list.
void RecordedTags::BeginItem(const RecordedTag& tag, OpenTag& open) {
  const uint64_t parent = GetParent();
  const auto [kind, rest] = tag.group.SplitAtChar('|');
  const auto [level_text, id] = rest.SplitAtChar('_');
  uint32_t level = 0;
  const bool is_item = (kind == "UL" || kind == "OL") && level_text.ParseUInt32(&level) && !id.empty();
  // A tag under the same parent that is no item, or belongs to another list, ends the list. Under
  // another parent it isn't ended here.
  if (m_list.parent == parent && (!is_item || m_list.id != id.View())) m_list = {};
  if (!is_item) return;
  if (m_list.id.empty()) m_list = {parent, id.ToStdString(), {}};
  // Level 1 keeps two lists, one in the other. A return to level 0 drops the inner serial, so a
  // later item of level 1 starts a new inner list.
  m_list.levels.resize(std::min(level, kMostLevels) + 1);
  const auto begin = [&](const char* type, uint64_t serial) {
    m_output.BeginTag({type, serial});
    ++open.count;
  };
  // Every item opens all its lists again from the outermost, with their old serials. At level 1
  // that makes two lists, LI and LBody, so four tags are counted before the item's own.
  for (uint64_t& serial : m_list.levels) {
    if (!serial) serial = Layout::Element::MakeSerial();
    begin(kind == "UL" ? "UL" : "OL", serial);
  }
  begin("LI", Layout::Element::MakeSerial());
  begin("LBody", Layout::Element::MakeSerial());
}

// Up to this column of the row that was begun last
void RecordedTags::AddEmptyCells(uint32_t end) {
  if (m_open.empty()) return;
  std::vector<uint32_t>& columns = m_open.back().empty;
  // The end itself is left out: with columns 1 and 4 and a cell at 3, only 1 is filled now, and 4
  // waits for a later cell or the end of the row.
  const auto last = std::ranges::lower_bound(columns, end);
  for (auto column = columns.begin(); column != last; ++column) {
    uint64_t& serial = m_serials[std::to_string(m_open.back().serial) + "/empty" + std::to_string(*column)];
    if (!serial) serial = Layout::Element::MakeSerial();
    m_output.BeginTag({"TD", serial});
    m_output.EndTag();
  }
  columns.erase(columns.begin(), last);
}

void RecordedTags::End(StringRef key) {
  // Without this check an unknown key would empty the stack and then read beyond it.
  if (!std::ranges::count(m_open, key.View(), &OpenTag::key)) return;
  for (bool is_last = false; !is_last; EndLast()) is_last = m_open.back().key == key.View();
}

void RecordedTags::EndAll() {
  while (!m_open.empty()) EndLast();
}

void RecordedTags::EndLast() {
  // Fills the rest of a row while it is still open; other tags have no empty columns. The stack
  // must not be empty here.
  AddEmptyCells(UINT32_MAX);
  for (int i = 0; i < m_open.back().count; ++i) m_output.EndTag();
  m_open.pop_back();
}

}  // namespace qox::PDF
