#include "editor/story/StoryEdits.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "base/text/BIDIwrap.h"
#include "editor/story/TextClips.h"
#include "editor/story/WordOrder.h"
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

// Of letters. Programs that take text from the content as it comes find words that run from the right whole.
std::vector<size_t> GetReadingOrder(const TextLine& line) {
  constexpr int kFromRight = 1;  // of ICU::GetDirectionClass
  struct Word {
    size_t begin, end;
    bool runs_from_right = false;
  };
  std::vector<Word> words;
  for (size_t i = 0; i < line.letters.size(); ++i) {
    const Letter& letter = line.letters[i];
    if (i == 0 || letter.IsBlank() || line.letters[i - 1].IsBlank()) words.push_back({i, i});
    words.back().end = i + 1;
    words.back().runs_from_right |= !letter.IsBlank() && ICU::GetDirectionClass(letter.unit) == kFromRight;
  }
  if (line.runs_from_right) OrderWords(words, [](const Word& word) { return word.runs_from_right; });
  std::vector<size_t> order;
  for (const Word& word : words)
    for (size_t i = word.begin; i < word.end; ++i)
      order.push_back(word.runs_from_right ? word.begin + word.end - 1 - i : i);
  return order;
}

class EditsFinder {
public:
  EditsFinder(const Story& story, const std::vector<TextMark>& marks) : m_story(story) {
    for (const TextMark& mark : marks) m_text_marks.push_back(std::make_shared<const TextMark>(mark));
    for (uint32_t i = 0; i < story.paragraphs.size(); ++i) AddParagraph(story.paragraphs[i], i);
    for (const int32_t position : story.removed) {
      Know(position);
      m_codes[position].is_gone = true;
    }
    for (auto& [item, placed] : m_edits.placed) {
      std::shared_ptr<const TextMark> last;
      for (NewText& text : placed.texts)
        if (text.mark == last)
          text.mark = nullptr;
        else
          last = text.mark;
    }
  }

  TextEdits Find() {
    if (m_codes.empty() && m_text_marks.empty()) return std::move(m_edits);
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

  void AddParagraph(const Paragraph& paragraph, uint32_t number) {
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      const TextLine& line = m_story.lines[i];
      bool is_behind_tab = false;
      for (const Letter& letter : line.letters) {
        if (!letter.IsBlank() && !letter.IsNew()) {
          Know(letter.position);
          if (!m_text_marks.empty()) m_paragraphs[letter.position] = number;
          if (is_behind_tab) m_behind_tabs.insert(letter.position);
        }
        is_behind_tab = letter.IsTab();
      }
      if (line.hyphen && !line.hyphen->IsNew()) Know(line.hyphen->position);
      m_mark = m_text_marks.empty() ? nullptr : m_text_marks[number];
      if (line.is_moved) AddLine(line);
    }
  }

  void AddLine(const TextLine& line) {
    const std::vector<Letter>& letters = line.letters;
    size_t next = 0;  // behind the letter that was added last
    for (const size_t i : GetReadingOrder(line)) {
      const bool follows = i > 0 && i == next;
      AddLetter(line, letters[i], follows && letters[i - 1].IsNew() ? &letters[i - 1] : nullptr,
                i > 0 && letters[i - 1].IsTab());
      next = i + 1;
    }
    if (!line.hyphen) return;
    AddLetter(line, *line.hyphen, nullptr, false);
    if (line.hyphen->IsNew()) GetAdded(line, line.hyphen->position).back().is_line_hyphen = true;
  }

  // The last one is a new letter in front of this one.
  void AddLetter(const TextLine& line, const Letter& letter, const Letter* last, bool has_tab) {
    if (letter.IsBlank()) return;
    AddRoom(line, letter);
    Point shift = line.ToPage(letter.x) - letter.origin +
                  Point{-line.along.y, line.along.x} * (m_story.GetDress(letter).rise * line.scale);
    constexpr double kNothing = 1e-6;
    if (Length(shift) < kNothing) shift = {};
    if (letter.IsNew())
      AddNew(line, letter, last, shift, has_tab);
    else
      MoveCode(line, letter, shift);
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
    const Look* const look = m_story.FindLook(letter.position);
    return line.along * ((line.tracking + m_story.GetDress(letter).spacing) * line.scale -
                         (look ? look->tracking : 0) * line.GetChange());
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

  void AddNew(const TextLine& line, const Letter& letter, const Letter* last, Point shift, bool has_tab) {
    const AddedLetter& added = m_story.added[letter.added];
    std::vector<NewText>& texts = GetAdded(line, letter.position);
    const AddedLetter* const previous = last ? &m_story.added[last->added] : nullptr;
    const bool goes_on = last && last->position == letter.position && last->dress == letter.dress &&
                         previous->is_behind == added.is_behind && !texts.empty() && texts.back().mark == m_mark &&
                         previous->font.GetSDFObj() == added.font.GetSDFObj();
    if (goes_on)
      texts.back().codes += added.codes;
    else
      texts.push_back({added.font, added.codes, m_story.dresses[letter.dress], shift, line.GetChange(),
                       GetTracking(line, letter), added.is_behind, has_tab, false, m_mark});
  }

  std::vector<NewText>& GetAdded(const TextLine& line, int32_t position) {
    if (position < Letter::kPlaced) return m_codes[position].added;
    PlacedText& text = m_edits.placed[static_cast<uint32_t>(position - Letter::kPlaced)];
    text.along = line.along;
    text.size = m_story.FindLook(position)->height;
    return text.texts;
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
    const int32_t first = position;
    std::optional<Rect> room;
    ForEachCode(text, [&](const CharData& code, Point place) {
      edits.push_back(GetEdit(text, code, place, position, edits.empty()));
      edits.back().has_tab = m_behind_tabs.contains(position);
      has_any |= !edits.back().IsNothing();
      if (const auto own = m_rooms.find(position); own != m_rooms.end()) Extend(room, own->second);
      m_last = edits.back();
      m_last_place = place;
      position += code.bytes;
    });
    has_any |= MarkText(text, first, edits, has_any);
    if (!has_any) return;
    if (room) {
      m_clips.AddText(*room);
      m_edits.rooms[GetTextKey(text)] = *room;
    }
    for (const std::string& mark : m_marks)
      if (!mark.empty()) m_edits.old_texts.insert(mark);
    m_edits.texts[GetTextKey(text)] = std::move(edits);
  }

  // Says where text belongs to another paragraph than that before it. True: that is within the element, which has to be
  // written in parts then.
  bool MarkText(const Element& text, int32_t position, std::vector<CodeEdit>& edits, bool is_edited) {
    if (m_text_marks.empty() || edits.empty()) return false;
    TextMark first{.has_tab = !is_edited && edits.front().has_tab};
    bool is_first = true, has_inner = false;
    const auto mark = [&](std::shared_ptr<const TextMark>& own) {
      const bool begins = std::exchange(is_first, false);
      const std::shared_ptr<const TextMark> wanted = std::exchange(own, nullptr);
      if (!wanted || wanted == m_last_mark) return;
      const std::shared_ptr<const TextMark> before = std::exchange(m_last_mark, wanted);
      const TextMark change{before && before->frame == wanted->frame ? nullptr : wanted->frame, wanted->paragraph};
      if (begins)
        first.frame = change.frame, first.paragraph = change.paragraph;
      else
        own = std::make_shared<const TextMark>(change);
      has_inner |= !begins;
    };
    CharIterator code = text.GetCharIterator();
    for (CodeEdit& edit : edits) {
      const auto mark_added = [&](bool behind) {
        for (NewText& added : edit.added)
          if (added.is_behind == behind) mark(added.mark);
      };
      mark_added(false);
      if (const auto paragraph = m_paragraphs.find(position); !edit.is_gone && paragraph != m_paragraphs.end()) {
        edit.mark = m_text_marks[paragraph->second];
        mark(edit.mark);
      }
      mark_added(true);
      position += code->bytes;
      code.Next();
    }
    if (first.frame || !first.paragraph.empty() || first.has_tab) m_edits.marks.emplace(GetTextKey(text), first);
    return has_inner;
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
  std::vector<std::shared_ptr<const TextMark>> m_text_marks;  // by paragraphs; none: nobody wants any
  std::shared_ptr<const TextMark> m_mark, m_last_mark;        // of the paragraph that is read, and in the content
  std::unordered_map<int32_t, uint32_t> m_paragraphs;         // by the positions of their letters
  std::unordered_map<int32_t, PlacedEdit> m_codes;            // by position, those that change
  std::unordered_map<int32_t, Rect> m_rooms;                  // the same, what their letters take on the page now
  TextClips m_clips;
  std::vector<bool> m_known;  // positions that letters of the story have
  std::unordered_set<int32_t> m_behind_tabs;
  Copies m_copies;
  std::vector<std::string> m_marks;  // around the text that is read: what they say in its place
  CodeEdit m_last;                   // of the code that was read before
  Point m_last_place{};
  TextEdits m_edits;
};

}  // namespace

TextEdits GetTextEdits(const Story& story, const std::vector<TextMark>& marks) {
  return EditsFinder(story, marks).Find();
}

}  // namespace qox::PDF::Editor
