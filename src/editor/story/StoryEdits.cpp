/*
 * Turns an edited story into edits of the content of its page, code by code. The constructor goes
 * through the lines of the paragraphs first and notes by position what happens to codes that move,
 * go or get new text beside them; Find then reads the content in its own order and looks these
 * notes up. Codes that the story has no letter for, such as blanks and second copies, may take
 * over the change of a letter. Positions tie both halves together, so the content must still be
 * the one that the story was read from. Find moves its result out and can be called once.
 */
#include "editor/story/StoryEdits.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <unordered_set>

#include "base/text/BIDIwrap.h"
#include "editor/story/TextClips.h"
#include "editor/story/WordOrder.h"
#include "tools/content/ShownText.h"
#include "tools/content/TextKey.h"

namespace qox::PDF::Editor {
namespace {

// Some programs draw letters twice, a little apart, so that they look bold. Only one of the two is a letter of the
// story: the other one is found by its place, and goes with it.
class Copies {
public:
  void Add(uint32_t code, Point place, int32_t position) {
    m_letters.emplace(GetKey(code, place), Seen{place, position});
  }

  int32_t Find(uint32_t code, Point place) const {
    constexpr double kNear = 1;
    // The two probes on an axis lie 2 apart, as wide as a cell, so the four corners hit the cells
    // that anything nearer than 1 can be in. For x = 3.5 they are 2.5 and 4.5, in cells 1 and 2; a
    // letter at 4.2 is in cell 2 and is found. The distance then sorts out the others in these
    // cells.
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
    // A blank is a word of its own, and so is each run of letters between blanks. Hence a word
    // that runs from the right is turned round without the blanks beside it.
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

// What is known of codes, by their positions, which are numbers of bytes
template <class Value>
class ByPosition {
public:
  Value* Find(int32_t position) {
    const auto place = static_cast<size_t>(position);
    return place < m_numbers.size() && m_numbers[place] != 0 ? &m_values[m_numbers[place] - 1] : nullptr;
  }

  Value& operator[](int32_t position) {
    if (Value* const known = Find(position)) return *known;
    const auto place = static_cast<size_t>(position);
    if (m_numbers.size() <= place) m_numbers.resize(place + 1 + place / 2);
    m_values.emplace_back();
    m_numbers[place] = static_cast<uint32_t>(m_values.size());
    return m_values.back();
  }

  bool IsEmpty() const noexcept { return m_values.empty(); }
  std::deque<Value>& GetAll() noexcept { return m_values; }

private:
  std::vector<uint32_t> m_numbers;  // of the values, from 1
  std::deque<Value> m_values;
};

class EditsFinder {
public:
  // The order matters. Rooms must exist before the lines are read, which extend them; removed
  // positions are noted last, so that a code counts as gone even if a letter still refers to it.
  // The marks are either empty or one for each paragraph, by its number.
  EditsFinder(const Story& story, const std::vector<TextMark>& marks) : m_story(story) {
    m_rooms.resize(story.looks.size());
    for (const TextMark& mark : marks) m_text_marks.push_back(std::make_shared<const TextMark>(mark));
    for (uint32_t i = 0; i < story.paragraphs.size(); ++i) AddParagraph(story.paragraphs[i], i);
    for (const int32_t position : story.removed) Know(position, kGone);
    // Placed texts aren't in the content that Find reads, so MarkText doesn't meet them. Their
    // marks are thinned out here: of neighbours with the same mark, only the first keeps it.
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
    if (m_codes.IsEmpty() && m_story.removed.empty() && m_text_marks.empty()) return std::move(m_edits);
    // What is written in front of a code comes before what is written behind it. The sort is
    // stable, so each group keeps its reading order.
    for (CodeEdit& code : m_codes.GetAll()) std::ranges::stable_sort(code.added, {}, &NewText::is_behind);
    ShownText texts;
    // This takes a reading of its own, as a copy may be drawn before its letter. The handler for
    // other elements is set only afterwards, so that clips and marks are read once.
    if (m_story.has_copies)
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
  // Paragraphs are noted from 1, which leaves 0 for positions that nothing is noted for. The two
  // highest numbers are for hyphens at the ends of lines, which get no mark, and for codes that
  // go.
  static constexpr uint32_t kUnknown = 0, kNoParagraph = UINT32_MAX, kGone = UINT32_MAX - 1;

  void Know(int32_t position, uint32_t paragraph) {
    const auto place = static_cast<size_t>(position);
    if (m_paragraphs.size() <= place) m_paragraphs.resize(place + 1 + place / 2);
    m_paragraphs[place] = paragraph;
  }
  uint32_t GetParagraph(int32_t position) const {
    const auto place = static_cast<size_t>(position);
    return place < m_paragraphs.size() ? m_paragraphs[place] : kUnknown;
  }
  bool IsKnown(int32_t position) const { return GetParagraph(position) != kUnknown; }
  bool IsGone(int32_t position) const { return position >= 0 && GetParagraph(position) == kGone; }

  // The number of the text in the content that the position is in
  size_t FindText(int32_t position) const {
    const std::vector<Look>& looks = m_story.looks;
    const bool is_same = m_text < looks.size() && looks[m_text].position <= position &&
                         (m_text + 1 == looks.size() || looks[m_text + 1].position > position);
    // Searched only if the position is outside the text found last. There must be a look at or
    // before the position: without one, the subtraction would wrap round to SIZE_MAX.
    if (!is_same)
      m_text = static_cast<size_t>(std::ranges::upper_bound(looks, position, {}, &Look::position) - looks.begin()) - 1;
    return m_text;
  }

  void AddParagraph(const Paragraph& paragraph, uint32_t number) {
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      const TextLine& line = m_story.lines[i];
      bool is_behind_tab = false;
      for (const Letter& letter : line.letters) {
        if (!letter.IsBlank() && !letter.IsNew()) {
          Know(letter.position, number + 1);
          if (is_behind_tab) m_behind_tabs.insert(letter.position);
        }
        is_behind_tab = letter.IsTab();
      }
      if (line.hyphen && !line.hyphen->IsNew()) Know(line.hyphen->position, kNoParagraph);
      m_mark = m_text_marks.empty() ? nullptr : m_text_marks[number];
      // Lines that haven't moved need no edits, but their letters are noted above all the same:
      // GetEdit must tell them from blanks and copies, and MarkText needs their paragraphs.
      if (line.is_moved) AddLine(line);
    }
  }

  void AddLine(const TextLine& line) {
    const std::vector<Letter>& letters = line.letters;
    constexpr size_t kNone = SIZE_MAX;
    size_t last = kNone, before = kNone;  // letters that were added
    for (const size_t i : GetReadingOrder(line)) {
      // The test for i > 0 is needed: i - 1 would wrap round to SIZE_MAX, which is kNone, and the
      // first letter would seem to follow another. Below, i > 1 does the same for `before`. Within
      // a word that is read backwards, last is i + 1, so nothing follows and each new letter gets
      // a text of its own.
      const bool follows = i > 0 && last == i - 1;
      const Letter* previous = follows && letters[i - 1].IsNew() ? &letters[i - 1] : nullptr;
      if (follows && i > 1 && before == i - 2 && letters[i - 1].CanStretch() && letters[i - 2].IsNew())
        previous = &letters[i - 2];
      AddLetter(line, letters[i], previous, i > 0 && letters[i - 1].IsTab());
      before = std::exchange(last, i);
    }
    if (!line.hyphen) return;
    AddLetter(line, *line.hyphen, nullptr, false);
    if (line.hyphen->IsNew()) GetAdded(line, line.hyphen->position).back().is_line_hyphen = true;
  }

  // The last one is a new letter in front of this one, perhaps with a blank between them.
  void AddLetter(const TextLine& line, const Letter& letter, const Letter* last, bool has_tab) {
    if (letter.IsBlank()) return;
    AddRoom(line, letter);
    Point shift = line.ToPage(letter.x) - letter.origin +
                  Point{-line.along.y, line.along.x} * (m_story.GetDress(letter).rise * line.scale);
    constexpr double kNothing = 1e-6;
    // Has to be exactly zero, as MoveCode compares with it: rounding alone must not make an edit
    // of a letter that stayed.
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
    // At size 10, this reaches from 3 below the baseline to 10 above it; for a turned line, it is
    // the upright box around that.
    const Rect room = BoxOf({begin + up * -kBelow, end + up * -kBelow, end + up, begin + up});
    Extend(m_rooms[FindText(letter.position)], room);
  }

  Point GetTracking(const TextLine& line, const Letter& letter) const {
    // The content already sets its codes apart by the tracking of their look, which changes with
    // the line, so only the rest is added. With 0.7 wanted, 0.5 there and both scales 1, that is
    // 0.2 along the line.
    return line.along * ((line.tracking + m_story.GetDress(letter).spacing) * line.scale -
                         m_story.looks[FindText(letter.position)].tracking * line.GetChange());
  }

  void MoveCode(const TextLine& line, const Letter& letter, Point shift) {
    const Point tracking = GetTracking(line, letter);
    if (shift == Point{} && line.GetChange() == 1 && tracking == Point{} && letter.dress == 0) return;
    PlacedEdit& code = m_codes[letter.position];
    // Letters that share one code come here one after the other, and the first places it. An
    // existing entry alone says nothing, as GetAdded makes one for new text beside a code that
    // hasn't moved.
    if (code.is_placed) return;
    code.shift = shift;
    code.scale = line.GetChange();
    code.tracking = tracking;
    code.dress = m_story.dresses[letter.dress];
    code.is_placed = true;
  }

  void AddNew(const TextLine& line, const Letter& letter, const Letter* last, Point shift, bool has_tab) {
    const AddedLetter& added = m_story.added[letter.added];
    std::vector<NewText>& texts = GetAdded(line, letter.position);
    const AddedLetter* const previous = last ? &m_story.added[last->added] : nullptr;
    const Font& font = m_story.added_fonts[added.font];
    const bool is_behind_blank = last && last + 1 != &letter;
    const double width = letter.advance * line.scale;
    // A letter joins the text before it only if one piece can show both: same position, dress,
    // side, mark and font. FitsBlank has to come last, as it needs the pen of this very text and
    // leaves the width of the blank for the pen below.
    const bool goes_on = last && last->position == letter.position && last->dress == letter.dress &&
                         previous->is_behind == added.is_behind && !texts.empty() && texts.back().mark == m_mark &&
                         m_story.added_fonts[previous->font].GetSDFObj() == font.GetSDFObj() &&
                         (!is_behind_blank || FitsBlank(line, letter, font));
    const Point end = line.ToPage(letter.x + width);
    // Within a text, the pen advances by what will be written, not to letter.x. Small differences
    // add up that way, and FitsBlank sees their sum.
    m_pen = goes_on ? m_pen + (is_behind_blank ? m_blank_width : 0) + width : letter.x + width;
    if (goes_on) {
      if (is_behind_blank) texts.back().codes += kBlankCode;
      texts.back().codes += added.code.View();
      texts.back().end = end;
    } else {
      texts.push_back({font, std::string(added.code.View()), m_story.dresses[letter.dress], shift, end,
                       line.GetChange(), GetTracking(line, letter), added.is_behind, has_tab, false, m_mark});
    }
  }

  // Whether the letter stands where it does when a blank is written in front of it, which most fonts have
  bool FitsBlank(const TextLine& line, const Letter& letter, const Font& font) {
    const Look* const look = m_story.FindLook(letter.position);
    if (!look || look->spacing != 0 || look->tracking != 0 || line.tracking != 0 || letter.dress != 0) return false;
    if (font.GetSDFObj() != m_blank_font) {
      const auto code = static_cast<uint32_t>(kBlankCode);
      m_blank_font = font.GetSDFObj();
      const bool has_blank = font.IsSimple() && font.GetType() != Font::e_Type3 && IsBlankCode(font, code);
      m_relative_blank = has_blank ? font.GetWidth(code) / 1000 : 0;
    }
    m_blank_width = m_relative_blank * look->size / line.old_scale * line.scale;
    constexpr double kSame = 1e-3;
    // A blank of width 250 is 0.25 at size 1, and 3 at size 12 with equal scales. With the pen at
    // 50, a letter at 53 goes on with the text; where justifying has put it at 53.5, it begins a
    // new one.
    return m_blank_width > 0 && std::abs(m_pen + m_blank_width - letter.x) < kSame;
  }

  std::vector<NewText>& GetAdded(const TextLine& line, int32_t position) {
    // Positions from kPlaced on aren't in the content: less kPlaced, they are the number of an
    // item. There must be a look with a font for them, as the result of FindLook is used without a
    // test.
    if (position < Letter::kPlaced) return m_codes[position].added;
    PlacedText& text = m_edits.placed[static_cast<uint32_t>(position - Letter::kPlaced)];
    text.along = line.along;
    text.size = m_story.FindLook(position)->height;
    return text.texts;
  }

  // A code as it is shown, and its bytes
  struct ShownCode {
    uint32_t code;
    Point place;
    std::string_view bytes;
  };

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

  static std::string_view GetBytes(const CharData& code) {
    return {reinterpret_cast<const char*>(code.char_data), static_cast<size_t>(code.bytes)};
  }

  void FindCopies(const Element& text, int32_t position) {
    ForEachCode(text, [&](const CharData& code, Point place) {
      if (m_codes.Find(position) || IsGone(position)) m_copies.Add(code.char_code, place, position);
      position += code.bytes;
    });
  }

  void AddText(const Element& text, int32_t position) {
    std::vector<CodeEdit> edits;
    edits.reserve(text.GetTextData().size());
    std::vector<ShownCode> codes;
    codes.reserve(text.GetTextData().size());
    bool has_any = false;
    const int32_t first = position;
    ForEachCode(text, [&](const CharData& code, Point place) {
      edits.push_back(GetEdit(text, code, place, position, edits.empty()));
      edits.back().has_tab = m_behind_tabs.contains(position);
      has_any |= !edits.back().IsNothing();
      codes.push_back({code.char_code, place, GetBytes(code)});
      m_last = edits.back();
      m_last_place = place;
      position += code.bytes;
    });
    KeepBlanks(text, codes, edits);
    // Runs even if has_any is true already, as |= evaluates both sides: MarkText also keeps the
    // last mark up to date for the elements that follow.
    has_any |= MarkText(text, first, edits, has_any);
    if (!has_any) return;
    if (const std::optional<Rect>& room = m_rooms[FindText(first)]) {
      m_clips.AddText(*room);
      m_edits.rooms[GetTextKey(text)] = *room;
    }
    for (const std::string& mark : m_marks)
      if (!mark.empty()) m_edits.old_texts.insert(mark);
    m_edits.texts[GetTextKey(text)] = std::move(edits);
  }

  // Programs that take words from the content as it comes need the blank behind a word whose last letters have gone. It
  // stands in front of the next letter then; at the end of an element, behind the word.
  void KeepBlanks(const Element& text, const std::vector<ShownCode>& codes, std::vector<CodeEdit>& edits) {
    const Font& font = text.GetGState().GetFont();
    if (!font || edits.empty()) return;
    if (std::ranges::none_of(edits, &CodeEdit::is_gone)) {
      m_is_behind_word = !IsBlankCode(font, codes.back().code);
      return;
    }
    CodeChange last;
    NewText* word = nullptr;  // a new one, behind which it stands
    for (size_t i = 0; i < edits.size(); ++i) {
      CodeEdit& edit = edits[i];
      const bool is_blank = edit.added.empty() && IsBlankCode(font, codes[i].code);
      if (!edit.is_gone || !edit.added.empty()) {
        m_is_behind_word = !is_blank;
        last = edit;
        const bool ends_new = !edit.added.empty() && (edit.is_gone || edit.added.back().is_behind);
        word = ends_new ? &edit.added.back() : nullptr;
        continue;
      }
      if (!is_blank || !m_is_behind_word) continue;
      const CodeEdit* const next = i + 1 < edits.size() ? &edits[i + 1] : nullptr;
      // The next code goes, too, and leaves nothing in its place; a later blank of the run may
      // still do the job.
      if (next && next->is_gone && next->added.empty()) continue;
      if (next && !next->is_gone) {
        last = *next;
        const double length = last.scale * (last.dress ? last.dress->GetLength() : 1);
        // The reverse of the shift in GetEdit, so that the blank ends where the next code begins.
        // With 3 between them, scale 0.8, no tracking and a shift of -6 for the next code, it is
        // -6 + 0.6 = -5.4. The blank, 2.4 wide now, ends at -3, which is also 3 - 6.
        last.shift = last.shift - (codes[i + 1].place - codes[i].place) * (length - 1) - last.tracking;
      } else if (word && !word->is_line_hyphen && word->font.GetSDFObj() == font.GetSDFObj()) {
        // The blank becomes part of the new text, so its own code stays gone. That takes the same
        // font, as its bytes may mean something else in another.
        word->codes += codes[i].bytes;
        m_is_behind_word = false;
        continue;
      } else if (word) {
        last = {.shift = word->end - codes[i].place};
      }
      static_cast<CodeChange&>(edit) = last;
      m_is_behind_word = false;
    }
  }

  // Says where text belongs to another paragraph than that before it. True: that is within the element, which has to be
  // written in parts then.
  bool MarkText(const Element& text, int32_t position, std::vector<CodeEdit>& edits, bool is_edited) {
    if (m_text_marks.empty() || edits.empty()) return false;
    TextMark first{.has_tab = !is_edited && edits.front().has_tab};
    bool is_first = true, has_inner = false;
    // Takes the mark from each thing that is written and gives it back only where the paragraph
    // changes. A change at the first of them goes to the whole element by way of `first`; a later
    // one stays with its code or text. The frame is named only when it changes, too.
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
      const uint32_t paragraph = GetParagraph(position);
      if (!edit.is_gone && paragraph != kUnknown && paragraph != kNoParagraph && paragraph != kGone) {
        edit.mark = m_text_marks[paragraph - 1];
        mark(edit.mark);
      }
      mark_added(true);
      position += code->bytes;
      code.Next();
    }
    if (first.frame || !first.paragraph.empty() || first.has_tab) m_edits.marks.emplace(GetTextKey(text), first);
    return has_inner;
  }

  static bool IsOnOtherLine(const Element& text, Point way) {
    const Matrix2D to_page = text.GetCTM() * text.GetTextMatrix();
    const Point along{to_page.m_a, to_page.m_b};
    const double size = std::abs(text.GetGState().GetFontSize()) * std::hypot(to_page.m_c, to_page.m_d);
    // Compares the distance across the line with half the size, both times the length of `along`,
    // which saves a division by it. At size 12, a blank 5 above the line still belongs to it, and
    // one 14 below doesn't.
    return std::abs(Cross(along, way)) > size / 2 * Length(along);
  }

  CodeEdit GetEdit(const Element& text, const CharData& code, Point place, int32_t position, bool is_first) {
    const int32_t original = IsKnown(position) ? position : m_copies.Find(code.char_code, place);
    PlacedEdit* const found = original == Letter::kNowhere ? nullptr : m_codes.Find(original);
    if (const bool is_gone = IsGone(original); found || is_gone) {
      CodeEdit edit;
      // Where there are copies, a letter and its copy both look this edit up, so it has to stay;
      // else it is moved out.
      if (found) edit = m_story.has_copies ? *found : std::move(*found);
      edit.is_gone = is_gone;
      return edit;
    }
    // A known code without an edit stays, and as m_last is empty then, so do the unknown codes
    // behind it.
    if (IsKnown(position) || m_last.IsNothing()) return {};
    // Blanks, and codes that mean nothing, such as some ligatures, go with the letter in front, but not with that of
    // another line: empty paragraphs have blanks, too.
    const Font& font = text.GetGState().GetFont();
    if (is_first && (!(font && IsBlankCode(font, code.char_code)) || IsOnOtherLine(text, place - m_last_place)))
      return {};
    CodeEdit edit;
    edit.is_gone = m_last.is_gone;
    edit.scale = m_last.scale;
    edit.tracking = m_last.tracking;
    edit.dress = m_last.dress;
    const double length = m_last.scale * (m_last.dress ? m_last.dress->GetLength() : 1);
    // Keeps the code in its place behind the letter while the distance between them changes. With
    // a shift of 5, scale 0.8, no tracking and 10 between them, it moves by 5 + 10 * -0.2 = 3.
    edit.shift = m_last.shift + (place - m_last_place) * (length - 1) + m_last.tracking;
    return edit;
  }

  const Story& m_story;
  std::vector<std::shared_ptr<const TextMark>> m_text_marks;  // by paragraphs; none: nobody wants any
  std::shared_ptr<const TextMark> m_mark, m_last_mark;        // of the paragraph that is read, and in the content
  std::vector<uint32_t> m_paragraphs;                         // by the positions of their letters, from 1
  ByPosition<PlacedEdit> m_codes;                             // those that change
  std::vector<std::optional<Rect>> m_rooms;                   // by texts, what their letters take on the page now
  mutable size_t m_text = 0;                                  // that was found last
  TextClips m_clips;
  std::unordered_set<int32_t> m_behind_tabs;
  Copies m_copies;
  std::vector<std::string> m_marks;  // around the text that is read: what they say in its place
  bool m_is_behind_word = false;     // what is written last
  static constexpr char kBlankCode = ' ';
  const SDF::Obj* m_blank_font = nullptr;  // that was asked last
  double m_relative_blank = 0;             // of that font, at size 1; 0: it has none
  double m_blank_width = 0;                // on the line that is read
  double m_pen = 0;                        // on that line, behind the new text as it will be written
  CodeChange m_last;                       // of the code that was read before
  Point m_last_place{};
  TextEdits m_edits;
};

}  // namespace

bool IsBlankCode(const Font& font, uint32_t code) {
  char16_t units[4];
  int32_t count = 0;
  // One plain or no-break space. A code that has no Unicode counts as blank if the font shows
  // nothing for it.
  if (font.MapToUnicode(code, units, count) && count > 0) return count == 1 && (units[0] == ' ' || units[0] == 0xA0);
  return !font.IsVisible(code);
}

TextEdits GetTextEdits(const Story& story, const std::vector<TextMark>& marks) {
  if (story.looks.empty()) return {};  // the page shows no text
  return EditsFinder(story, marks).Find();
}

}  // namespace qox::PDF::Editor
