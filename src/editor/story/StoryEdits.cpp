#include "editor/story/StoryEdits.h"

#include <algorithm>
#include <cmath>

#include "editor/story/TextClips.h"
#include "tools/content/ShownText.h"
#include "tools/content/TextKey.h"

namespace qox::PDF::Editor {
namespace {

bool IsBlankCode(const Font& font, uint32_t code) {
  char16_t units[4];
  int32_t count = 0;
  if (font.MapToUnicode(code, units, count) && count > 0) return count == 1 && (units[0] == ' ' || units[0] == 0xA0);
  return !font.IsVisible(code);
}

// Some programs draw letters twice, a little apart, so that they look bold. Only one of the two is a letter of the
// story: the other one is found by its place, and goes with it.
class Copies {
public:
  void Add(uint32_t code, Point place, int32_t position) {
    m_letters.emplace(GetKey(code, place), Seen{place, position});
  }

  int32_t Find(uint32_t code, Point place) const {
    constexpr double kNear = 1;
    for (const double dx : {-kNear, kNear})
      for (const double dy : {-kNear, kNear}) {
        const auto [begin, end] = m_letters.equal_range(GetKey(code, place + Point{dx, dy}));
        for (auto letter = begin; letter != end; ++letter)
          if (Length(letter->second.place - place) < kNear) return letter->second.position;
      }
    return Letter::kNowhere;
  }

private:
  struct Seen {
    Point place;
    int32_t position;
  };

  static uint64_t GetKey(uint32_t code, Point place) {
    static constexpr double kCell = 2, kFar = 1e6;
    const auto cell = [](double at) {
      return static_cast<uint64_t>(static_cast<int64_t>(std::floor(std::clamp(at, -kFar, kFar) / kCell)));
    };
    return (cell(place.x) * 0x9E3779B97F4A7C15 + cell(place.y)) * 0x9E3779B97F4A7C15 + code;
  }

  std::unordered_multimap<uint64_t, Seen> m_letters;
};

class EditsFinder {
public:
  EditsFinder(const Story& story, std::vector<TextMark> marks) : m_story(story), m_text_marks(std::move(marks)) {
    for (const TextLine& line : story.lines) {
      for (const Letter& letter : line.letters)
        if (!letter.IsBlank() && !letter.IsNew()) Know(letter.position);
      if (line.is_moved) AddLine(line);
    }
    for (const int32_t position : story.removed) {
      Know(position);
      m_codes[position].is_gone = true;
    }
  }

  TextEdits Find() {
    if (m_codes.empty()) return {};
    for (auto& [position, code] : m_codes) std::ranges::stable_sort(code.added, {}, &NewText::is_behind);
    ShownText texts;
    texts.Read(m_story.page, [this](const Element& text, int32_t position) { FindCopies(text, position); });
    texts.on_other = [this](const Element& mark) {
      if (mark.GetType() == Element::e_marked_content_begin)
        m_marks.push_back(GetReplacementText(mark));
      else if (mark.GetType() == Element::e_marked_content_end && !m_marks.empty())
        m_marks.pop_back();
      m_clips.Read(mark);
    };
    texts.Read(m_story.page, [this](const Element& text, int32_t position) { AddText(text, position); });
    m_edits.clips = m_clips.Find();
    return std::move(m_edits);
  }

private:
  void Know(int32_t position) {
    const auto place = static_cast<size_t>(position);
    if (m_known.size() <= place) m_known.resize(place + 1 + place / 2);
    m_known[place] = true;
  }
  bool IsKnown(int32_t position) const {
    return static_cast<size_t>(position) < m_known.size() && m_known[static_cast<size_t>(position)];
  }

  void AddLine(const TextLine& line) {
    const Letter* before = nullptr;  // a new one in front of this one
    const auto add = [&](const Letter& letter) {
      const Letter* const last = std::exchange(before, letter.IsNew() ? &letter : nullptr);
      if (letter.IsBlank()) return;
      AddRoom(line, letter);
      Point shift = line.ToPage(letter.x) - letter.origin +
                    Point{-line.along.y, line.along.x} * (m_story.GetDress(letter).rise * line.scale);
      constexpr double kNothing = 1e-6;
      if (Length(shift) < kNothing) shift = {};
      if (letter.IsNew())
        AddNew(line, letter, last, shift);
      else
        MoveCode(line, letter, shift);
    };
    std::ranges::for_each(line.letters, add);
    if (line.hyphen) add(*line.hyphen);
  }

  void AddRoom(const TextLine& line, const Letter& letter) {
    constexpr double kBelow = 0.3;  // of the size
    const double size = line.size * line.scale;
    const Point up = Point{-line.along.y, line.along.x} * size, begin = line.ToPage(letter.x),
                end = line.ToPage(letter.x + letter.advance * line.scale);
    const Rect room = BoxOf({begin + up * -kBelow, end + up * -kBelow, end + up, begin + up});
    const auto [known, is_new] = m_rooms.try_emplace(letter.position, room);
    if (!is_new) known->second = Unite(known->second, room);
  }

  Point GetTracking(const TextLine& line, const Letter& letter) const {
    return line.along * ((line.tracking + m_story.GetDress(letter).spacing) * line.scale);
  }

  void MoveCode(const TextLine& line, const Letter& letter, Point shift) {
    const Point tracking = GetTracking(line, letter);
    if (shift == Point{} && line.GetChange() == 1 && tracking == Point{} && letter.dress == 0) return;
    const auto [code, is_new] = m_codes.try_emplace(letter.position);
    if (!is_new && code->second.is_placed) return;
    code->second.shift = shift;
    code->second.scale = line.GetChange();
    code->second.tracking = tracking;
    code->second.dress = m_story.dresses[letter.dress];
    code->second.is_placed = true;
  }

  void AddNew(const TextLine& line, const Letter& letter, const Letter* last, Point shift) {
    const AddedLetter& added = m_story.added[letter.added];
    std::vector<NewText>& texts = m_codes[letter.position].added;
    const AddedLetter* const previous = last ? &m_story.added[last->added] : nullptr;
    const bool goes_on = last && last->position == letter.position && last->dress == letter.dress &&
                         previous->is_behind == added.is_behind && previous->font.GetSDFObj() == added.font.GetSDFObj();
    if (goes_on)
      texts.back().codes += added.codes;
    else
      texts.push_back({added.font, added.codes, m_story.dresses[letter.dress], shift, line.GetChange(),
                       GetTracking(line, letter), added.is_behind});
  }

  struct PlacedEdit : CodeEdit {
    bool is_placed = false;
  };

  template <class Use>
  static void ForEachCode(const Element& text, Use use) {
    const Matrix2D to_page = text.GetCTM() * text.GetTextMatrix();
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
      Point place{c->x, c->y};
      to_page.Mult(&place.x, &place.y);
      use(*c, place);
    }
  }

  void FindCopies(const Element& text, int32_t position) {
    ForEachCode(text, [&](const CharData& code, Point place) {
      if (m_codes.contains(position)) m_copies.Add(code.char_code, place, position);
      position += code.bytes;
    });
  }

  void AddText(const Element& text, int32_t position) {
    std::vector<CodeEdit> edits;
    edits.reserve(text.GetTextData().size());
    bool has_any = false;
    int32_t first_letter = Letter::kNowhere;
    std::optional<Rect> room;
    ForEachCode(text, [&](const CharData& code, Point place) {
      edits.push_back(GetEdit(text, code, place, position, edits.empty()));
      has_any |= !edits.back().IsNothing();
      if (first_letter < 0 && IsKnown(position)) first_letter = position;
      if (const auto own = m_rooms.find(position); own != m_rooms.end()) Extend(room, own->second);
      m_last = edits.back();
      m_last_place = place;
      position += code.bytes;
    });
    if (first_letter >= 0) MarkText(text, first_letter);
    if (!has_any) return;
    if (room) {
      m_clips.AddText(*room);
      m_edits.rooms[GetTextKey(text)] = *room;
    }
    for (const std::string& mark : m_marks)
      if (!mark.empty()) m_edits.old_texts.insert(mark);
    m_edits.texts[GetTextKey(text)] = std::move(edits);
  }

  // When it belongs to another paragraph than the text before it
  void MarkText(const Element& text, int32_t position) {
    const auto next = std::ranges::upper_bound(m_text_marks, position, {}, &TextMark::position);
    if (next == m_text_marks.begin() || &next[-1] == m_last_mark) return;
    const TextMark* const before = std::exchange(m_last_mark, &next[-1]);
    TextMark mark = next[-1];
    if (before && before->frame == mark.frame) mark.frame = nullptr;
    m_edits.marks.emplace(GetTextKey(text), std::move(mark));
  }

  CodeEdit GetEdit(const Element& text, const CharData& code, Point place, int32_t position, bool is_first) const {
    int32_t original = position;
    if (!IsKnown(position)) original = m_copies.Find(code.char_code, place);
    if (const auto found = m_codes.find(original); found != m_codes.end()) return found->second;
    if (IsKnown(position) || m_last.IsNothing()) return {};
    // Blanks, and codes that mean nothing, such as some ligatures, go with the letter in front.
    const Font& font = text.GetGState().GetFont();
    if (is_first && !(font && IsBlankCode(font, code.char_code))) return {};
    CodeEdit edit;
    edit.is_gone = m_last.is_gone;
    edit.scale = m_last.scale;
    edit.tracking = m_last.tracking;
    edit.dress = m_last.dress;
    const double length = m_last.scale * (m_last.dress ? m_last.dress->GetLength() : 1);
    edit.shift = m_last.shift + (place - m_last_place) * (length - 1) + m_last.tracking;
    return edit;
  }

  const Story& m_story;
  const std::vector<TextMark> m_text_marks;
  const TextMark* m_last_mark = nullptr;
  std::unordered_map<int32_t, PlacedEdit> m_codes;  // by position, those that change
  std::unordered_map<int32_t, Rect> m_rooms;        // the same, what their letters take on the page now
  TextClips m_clips;
  std::vector<bool> m_known;  // positions that letters of the story have
  Copies m_copies;
  std::vector<std::string> m_marks;  // around the text that is read: what they say in its place
  CodeEdit m_last;                   // of the code that was read before
  Point m_last_place{};
  TextEdits m_edits;
};

}  // namespace

TextEdits GetTextEdits(const Story& story, std::vector<TextMark> marks) {
  return EditsFinder(story, std::move(marks)).Find();
}

}  // namespace qox::PDF::Editor
