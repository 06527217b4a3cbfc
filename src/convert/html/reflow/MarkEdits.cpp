// Marks as callers see and change them:
//
//   {"id": "1", "uniqueID": "...", "type": 8, "color": "FFFF00", "opacity": 1.0, "ranges": [10, 14]}
#include <algorithm>
#include <charconv>
#include <cstdio>

#include "annots/marks/TextMarkup.h"
#include "base/values/JSON.h"
#include "base/values/PackedColor.h"
#include "convert/html/reflow/ReflowMarks.h"
#include "graphics/vector/QuadMerge.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/doc/Document.h"

namespace qox::HTML {

using PDF::Annot;

// What isn't given stays as it is. A wish for nothing removes the mark.
struct ReflowMarks::Wish {
  // Colors that are read have 24 bits, so none can equal this.
  static constexpr uint32_t kNoColor = ~0u;

  int32_t id = -1;  // a new one
  std::string unique_id;
  uint32_t type = Annot::e_unknown;
  uint32_t color = kNoColor;
  // Below zero: not given
  double opacity = -1;
  // Pairs of first and last letter, both included: 10, 14 are five letters.
  std::vector<int32_t> ranges;

  // The id doesn't count, so an id alone is the wish to remove that mark, and so is an id with an
  // empty list of ranges.
  bool IsEmpty() const {
    return type == Annot::e_unknown && color == kNoColor && opacity < 0 && ranges.empty() && unique_id.empty();
  }
  // GetSubtype takes its index from the type, so it may be called only when this holds.
  bool HasType() const { return type >= Annot::e_highlight && type <= Annot::e_strike_out; }

  explicit Wish(StringRef json) {
    JSONReader reader;
    reader.Parse(json);
    StringRef text;
    if (reader.GetStringMember("id", &text)) id = ReadNumber(text);
    if (reader.GetStringMember("uniqueID", &text)) unique_id = text.ToStdString();
    // A negative number becomes a huge one, which HasType turns down.
    if (int32_t number; reader.GetIntMember("type", &number)) type = static_cast<uint32_t>(number);
    if (reader.GetStringMember("color", &text)) {
      uint32_t number = 0;
      std::from_chars(text.begin(), text.end(), number, 16);
      // Of eight digits the last six count: 80FFFF00 is FFFF00. Text that doesn't start with a hex
      // digit leaves 0, which is black.
      color = number & 0xFFFFFF;
    }
    reader.GetDoubleMember("opacity", &opacity);
    const OptionValue list = reader.GetValue("ranges");
    if (list.m_val_type != kJsonArray) return;
    const JSONReader numbers(list);
    for (uint32_t i = 0; i < numbers.GetArraySize(); ++i)
      if (const OptionValue value = numbers.GetValue(i); value.m_val_type == kJsonNumber)
        ranges.push_back(value.GetInt());
  }

  // Text without a number gives 0. No mark has this id: Edit takes it for a new mark, and Describe
  // finds nothing.
  static int32_t ReadNumber(StringRef text) {
    int32_t number = 0;
    std::from_chars(text.begin(), text.end(), number);
    return number;
  }
};

namespace {

void SetColor(Annot annot, uint32_t color) { annot.SetColor(PDF::UnpackColor(color)); }

void SetOpacity(Annot annot, double opacity) {
  annot.SetStrokeOpacity(opacity);
  annot.SetFillOpacity(opacity);
}

void SetAreas(Annot annot, const std::vector<Quad>& areas) {
  // A new array, or a mark that shrinks from three areas to one would keep the other two.
  annot.GetSDFObj()->PutArray("QuadPoints");
  PDF::TextMarkup markup(annot.GetSDFObj());
  for (uint32_t i = 0; i < areas.size(); ++i) markup.SetQuadPoint(i, areas[i]);
}

const char* GetSubtype(uint32_t type) {
  constexpr const char* kNames[] = {"Highlight", "Underline", "Squiggly", "StrikeOut"};
  return kNames[type - Annot::e_highlight];
}

// One for all letters that stand together in a line. Ranges may overlap, but each letter counts once.
std::vector<Quad> GetAreas(const std::vector<int32_t>& ranges, const std::vector<Quad>& letters) {
  constexpr double kGap = 2.5;  // in widths of the letter
  std::vector<Quad> areas;
  std::vector<bool> is_taken(letters.size());
  // A last number without a partner is left out.
  for (size_t i = 0; i + 1 < ranges.size(); i += 2) {
    const int32_t first = ranges[i], last = ranges[i + 1];
    // A range beyond the letters ends the reading, but the areas found so far stay.
    if (first < 0 || last < 0 || std::max(first, last) >= static_cast<int64_t>(letters.size())) break;
    for (int32_t k = first; k <= last; ++k) {
      const auto place = static_cast<size_t>(k);
      const Quad& letter = letters[place];
      if (letter[0] == letter[1] || is_taken[place]) continue;  // a blank has no area
      is_taken[place] = true;
      // A letter 6 wide may join across a gap of up to 15. The first letter of a range starts an
      // area of its own, and the check for an empty list has to come first, since back() needs an
      // element.
      if (areas.empty() || k == first || !MergeQuads(areas.back(), letter, kGap * Length(letter[1] - letter[0])))
        areas.push_back(letter);
    }
  }
  return areas;
}

}  // namespace

// Without a number all marks are described, from id 1 on, as place 0 of m_by_id belongs to none.
// An id out of range gives empty text, but the id of a removed mark gives an empty array.
std::string ReflowMarks::Describe(StringRef number) const {
  size_t first = 1, end = m_by_id.size();
  if (!number.empty()) {
    const int32_t id = Wish::ReadNumber(number);
    if (id < 1 || static_cast<size_t>(id) >= m_by_id.size()) return {};
    first = static_cast<size_t>(id);
    end = first + 1;
  }
  JSONTextWriter out;
  out.StartArray();
  for (size_t i = first; i < end; ++i) {
    const ReflowMark& mark = m_marks[m_by_id[i]];
    // Removed marks keep their entry, so that the ids of the others stay the same.
    if (mark.index < 0) continue;
    out.StartObject();
    out.Key("id");
    out.String(std::to_string(i));
    if (!mark.unique_id.Empty()) {
      out.Key("uniqueID");
      out.String(mark.unique_id.ConvertToUtf8());
    }
    out.Key("type");
    out.Uint(mark.type);
    char color[8];
    std::snprintf(color, sizeof color, "%06X", mark.color);
    out.Key("color");
    out.String(color);
    out.Key("opacity");
    out.Double(mark.opacity);
    out.Key("ranges");
    out.StartArray();
    for (const int32_t letter : mark.ranges) out.Int(letter);
    out.EndArray();
    out.EndObject();
  }
  out.EndArray();
  return out.GetText().ToStdString();
}

// Returns the id of the mark that was made, changed or removed, and empty text when there was
// nothing to do. An id below 1 asks for a new mark, which needs one of the four types and at least
// one letter with an area.
std::string ReflowMarks::Edit(StringRef json, const std::vector<Quad>& quads) {
  const Wish wish(json);
  if (wish.id < 1) {
    const int32_t id = wish.HasType() ? Create(wish, GetAreas(wish.ranges, quads)) : -1;
    return id < 0 ? "" : std::to_string(id);
  }
  if (static_cast<size_t>(wish.id) >= m_by_id.size()) return {};
  ReflowMark& mark = m_marks[m_by_id[static_cast<size_t>(wish.id)]];
  if (mark.index < 0) return {};
  if (wish.IsEmpty()) {
    Remove(mark);
  } else {
    Change(mark, wish, GetAreas(wish.ranges, quads));
  }
  return std::to_string(wish.id);
}

int32_t ReflowMarks::Create(const Wish& wish, const std::vector<Quad>& areas) {
  if (areas.empty()) return -1;  // it would lie nowhere
  SDF::Document& doc = m_page.GetSDFObj()->RequireDoc();
  Annot annot = Annot::Create(doc, static_cast<Annot::Type>(wish.type), BoxOf(areas[0]));
  ReflowMark mark{.type = static_cast<Annot::Type>(wish.type), .areas = {}};
  // The id is the place that the mark gets in m_by_id, so it must be taken before the push_back
  // below.
  mark.id = static_cast<int32_t>(m_by_id.size());
  // The new annotation goes behind all others, so no other mark's index has to move.
  mark.index = static_cast<int32_t>(m_page.GetNumAnnots());
  mark.unique_id = UString(StringRef(wish.unique_id));
  mark.color = wish.color & 0xFFFFFF;  // white without one
  mark.opacity = wish.opacity < 0 ? 1 : std::min(wish.opacity, 1.);
  mark.ranges = wish.ranges;
  SetAreas(annot, areas);
  SetColor(annot, mark.color);
  SetOpacity(annot, mark.opacity);
  if (!wish.unique_id.empty()) annot.SetUniqueID(wish.unique_id);
  // The appearance is made from the annotation's entries, so it comes after all of them are set.
  PDF::RefreshAppearance(annot);
  m_page.AnnotInsert(static_cast<uint32_t>(mark.index), annot.GetSDFObj());
  m_by_id.push_back(static_cast<uint32_t>(m_marks.size()));
  m_marks.push_back(std::move(mark));
  return m_marks.back().id;
}

// Only what the wish has is changed, in the mark and in the annotation alike, so that Describe
// tells what the page shows. An opacity of 1.5 changes nothing here, while Create takes it as 1.
void ReflowMarks::Change(ReflowMark& mark, const Wish& wish, const std::vector<Quad>& areas) {
  Annot annot(m_page.GetAnnot(static_cast<uint32_t>(mark.index)));
  if (wish.HasType()) {
    mark.type = static_cast<Annot::Type>(wish.type);
    annot.GetSDFObj()->PutName("Subtype", GetSubtype(wish.type));
  }
  if (wish.color != Wish::kNoColor) SetColor(annot, mark.color = wish.color);
  if (wish.opacity >= 0 && wish.opacity <= 1) SetOpacity(annot, mark.opacity = wish.opacity);
  // Ranges that hold only blanks leave no areas, and the mark then stays where it was.
  if (!areas.empty()) {
    mark.ranges = wish.ranges;
    SetAreas(annot, areas);
  }
  if (!wish.unique_id.empty()) {
    mark.unique_id = UString(StringRef(wish.unique_id));
    annot.SetUniqueID(wish.unique_id);
  }
  PDF::RefreshAppearance(annot);
}

// The entry stays in m_marks with index -1, because m_by_id refers to places in that list.
// Annotations behind the removed one move up: with marks at 2, 4 and 5, removing the one at 4
// makes the 5 a 4.
void ReflowMarks::Remove(ReflowMark& mark) {
  const int32_t index = std::exchange(mark.index, -1);
  m_page.AnnotRemove(static_cast<uint32_t>(index));
  for (ReflowMark& other : m_marks)
    if (other.index > index) --other.index;
}

}  // namespace qox::HTML
