/*
 * Takes letters out of the lines of a story and puts new ones in. Replace picks a letter nearby as
 * the model for the look, builds the new letters, removes the old ones, inserts the new where the
 * first range began, and then mends the spacing at the seams. The text has to be put into drawing
 * order beforehand, and the covers of new letters have to be found while the old ones still stand,
 * as they are read from them.
 */
#include "editor/story/edit/LetterEdits.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "annots/text/AppearanceText.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

// Letters that are neither blank nor new are also listed by position in the story's removed ones.
// The line itself stays, even without letters, so the numbers of other lines hold.
void Remove(Story& story, const LetterRange& range) {
  TextLine& line = story.lines[range.line];
  line.is_changed = line.is_moved = true;
  const auto begin = line.letters.begin() + static_cast<ptrdiff_t>(range.begin),
             end = line.letters.begin() + static_cast<ptrdiff_t>(range.end);
  for (auto letter = begin; letter != end; ++letter)
    if (!letter->IsBlank() && !letter->IsNew()) story.removed.push_back(letter->position);
  line.letters.erase(begin, end);
}

// Blanks begin where the letter before them ends: only within a word does the spacing come behind it.
bool EndsWord(const Letters& letters, size_t i) { return i + 1 == letters.size() || letters[i + 1].IsBlank(); }

// What the letter has that it looks like, as far as nothing else is wanted
uint32_t GetDressOfNew(Story& story, const Letter& model, const NewLetters& wanted) {
  // Without wishes the model's dress is shared, and no new one is added.
  if (!wanted.dress) return model.dress;
  Dress dress = story.GetDress(model);
  // A size or width of 1, a rise or spacing of 0 and a missing colour mean no wish, so the model's
  // value stays. Others replace it: a wanted size of 2 on a model with size 0.5 and rise 3 gives
  // size 2 and rise 3.
  if (wanted.dress->size != 1) dress.size = wanted.dress->size;
  if (wanted.dress->width != 1) dress.width = wanted.dress->width;
  if (wanted.dress->rise != 0) dress.rise = wanted.dress->rise;
  if (wanted.dress->spacing != 0) dress.spacing = wanted.dress->spacing;
  if (wanted.dress->fill) dress.fill = wanted.dress->fill;
  if (wanted.dress->stroke) dress.stroke = wanted.dress->stroke;
  return story.AddDress(dress);
}

// At full size, beside the letter: as wide as those nearby on its line, which may be justified. The narrowest one
// tells, as others may divide more than words. Where there is none, letters that stand apart need more room between
// their words, too.
double FindBlank(const Story& story, const Look& look, const Letter& model, const LetterRange& place) {
  constexpr size_t kNear = 50;  // letters: lines may have any number
  constexpr double kUsual = 0.25;
  const TextLine& line = story.lines[place.line];
  const double size = look.size / line.old_scale;
  std::optional<double> narrowest;
  // The subtraction cannot go below zero: at letter 20 the search runs from 0 up to 69.
  for (size_t i = place.begin - std::min(place.begin, kNear); i < std::min(line.letters.size(), place.begin + kNear);
       ++i)
    if (const Letter& letter = line.letters[i]; letter.CanStretch())
      narrowest = std::min(narrowest.value_or(letter.advance), letter.advance);
  if (narrowest) return std::max(*narrowest, kLeastBlank * size);
  const Dress& dress = story.GetDress(model);
  // At size 12 with a spacing of 1, and neither scale nor dress changing anything, this gives 3 +
  // 2 = 5. Negative spacing does not make it narrower.
  return kUsual * size * dress.GetLength() + 2 * std::max(look.spacing / line.old_scale + dress.spacing, 0.);
}

// They stand at the place. The spacing between them is still missing.
Letters MakeLetters(Story& story, const Look& look, const Letter& model, bool is_behind, const LetterRange& place,
                    const NewLetters& wanted) {
  Letters letters;
  letters.reserve(wanted.text.size());
  // Counts the letters without the blanks. The font has to hold a code and a width for each of
  // these, in the order of the text.
  size_t next = 0;
  const uint32_t dress = GetDressOfNew(story, model, wanted);
  const double length = story.dresses[dress] ? story.dresses[dress]->GetLength() : 1;
  const double size = look.size * length / story.lines[place.line].old_scale;
  // FindBlank measures for the model's dress, so its result is scaled to the new one: 3 becomes 6
  // if the new dress is twice as long.
  const double blank = wanted.text.find(U' ') == wanted.text.npos
                           ? 0
                           : FindBlank(story, look, model, place) * length / story.GetDress(model).GetLength();
  for (const char32_t unit : wanted.text) {
    Letter letter{.unit = unit, .covers = wanted.covers, .dress = dress, .x = model.x, .advance = blank};
    if (unit != U' ') {
      // The look is found by position, so a new letter can itself serve as a model later.
      letter.position = model.position;
      letter.origin = model.origin;
      // Widths are in thousandths of the size: 500 at size 12 is 6.
      letter.advance = wanted.font->widths[next] / 1000 * size;
      letter.added = story.AddLetter(wanted.font->font, wanted.font->codes[next++], is_behind);
    }
    letters.push_back(letter);
  }
  return letters;
}

// The letter before the selection, and the one behind it, wherever they stand. Null: there is none.
const Letter* FindNeighbour(const Story& story, const TextSelection& selection, bool before) {
  const LetterRange& range = before ? selection.front() : selection.back();
  // Letters are kept from left to right, so in a line that runs from the right, the one read
  // before stands further right.
  const bool goes_left = before != story.lines[range.line].runs_from_right;
  const Letters& letters = story.lines[range.line].letters;
  for (size_t i = goes_left ? range.begin : range.end; goes_left ? i > 0 : i < letters.size(); goes_left ? --i : ++i)
    if (const Letter& letter = letters[goes_left ? i - 1 : i]; !letter.IsBlank()) return &letter;
  const uint32_t next = before ? range.line - 1 : range.line + 1;  // one that lies before the first is no line
  if (next >= story.lines.size()) return nullptr;
  const TextLine& line = story.lines[next];
  const auto is_letter = [](const Letter& letter) { return !letter.IsBlank(); };
  if (before != line.runs_from_right) {
    const auto last = std::find_if(line.letters.rbegin(), line.letters.rend(), is_letter);
    return last == line.letters.rend() ? nullptr : &*last;
  }
  const auto first = std::ranges::find_if(line.letters, is_letter);
  return first == line.letters.end() ? nullptr : &*first;
}

}  // namespace

std::u32string ToDrawnLetters(const std::u32string& text) {
  std::vector<uint32_t> units;
  for (const char32_t unit : text) {
    constexpr char32_t kFixedHyphen = 0x2011;  // which few fonts have
    // Tabs, line breaks and other control characters become plain blanks, too.
    const bool is_blank = unit <= U' ' || u_isUWhiteSpace(static_cast<UChar32>(unit));
    units.push_back(is_blank ? U' ' : unit == kFixedHyphen ? U'-' : unit);
  }
  std::u32string drawn = ToDrawnOrder(FromUtf32(units.data(), static_cast<int>(units.size()))).ConvertToUtf32();
  // What tells where words may end and how letters are joined has no picture.
  std::erase_if(drawn, [](char32_t unit) {
    // This comes after the reordering, and drops soft hyphens and zero-width joiners, for example.
    // The result may thus be shorter than the text.
    return u_hasBinaryProperty(static_cast<UChar32>(unit), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
  });
  return drawn;
}

std::vector<Letter> MakeLetters(Story& story, const Letter& model, uint32_t line, const NewLetters& letters) {
  // No letters come back if the model's position has no look. The empty range at the start makes
  // blanks follow the first letters of the line.
  const Look* const look = story.FindLook(model.position);
  return look ? MakeLetters(story, *look, model, false, {line, 0, 0}, letters) : Letters();
}

void ClearLine(Story& story, uint32_t line) {
  // The line stays in the story, without letters.
  Remove(story, {line, 0, story.lines[line].letters.size()});
  DropHyphen(story, story.lines[line]);
}

// New letters get the covers of the first replaced one, and also those that neither neighbour has,
// as these would otherwise be lost. With a link over "cd" in "abcdef", replacing "bcd" keeps it,
// but replacing "bc" does not, since "d" still has it.
uint32_t FindCoversOfNew(Story& story, const TextSelection& old) {
  if (story.covers.empty()) return 0;
  const auto get = [&story](const Letter* letter) -> const std::vector<uint32_t>& {
    return story.cover_sets[letter ? letter->covers : 0];
  };
  const std::vector<uint32_t>&before = get(FindNeighbour(story, old, true)),
        &behind = get(FindNeighbour(story, old, false));
  const auto has = [](const std::vector<uint32_t>& covers, uint32_t cover) {
    // This, like the intersection below, needs the sets to be sorted.
    return std::ranges::binary_search(covers, cover);
  };
  std::vector<uint32_t> covers;
  const Letter* first = nullptr;
  for (const LetterRange& range : old)
    for (size_t i = range.begin; i < range.end; ++i) {
      const Letter& letter = story.lines[range.line].letters[i];
      if (letter.IsBlank()) continue;
      if (!first) first = &letter;
      for (const uint32_t cover : get(&letter))
        if (has(get(first), cover) || (!has(before, cover) && !has(behind, cover))) covers.push_back(cover);
    }
  // Where no letter is replaced, both sides must have the cover: text typed inside a link joins
  // it, text typed at its edge does not.
  if (!first) std::ranges::set_intersection(before, behind, std::back_inserter(covers));
  // Several letters may have added the same cover. Sets are stored sorted and without duplicates.
  std::ranges::sort(covers);
  covers.erase(std::unique(covers.begin(), covers.end()), covers.end());
  return story.cover_sets.GetNumber(covers);
}

const Letter* FindModel(const Story& story, const LetterRange& range) {
  const Letters& letters = story.lines[range.line].letters;
  const auto is_letter = [](const Letter& letter) { return !letter.IsBlank(); };
  const auto begin = letters.begin() + static_cast<ptrdiff_t>(range.begin),
             end = letters.begin() + static_cast<ptrdiff_t>(range.end);
  // The first letter of the range comes first, then the nearest one in front, then the nearest
  // behind. Null means that the line has only blanks or nothing at all.
  if (const auto first = std::find_if(begin, end, is_letter); first != end) return &*first;
  if (const auto last = std::find_if(std::make_reverse_iterator(begin), letters.rend(), is_letter);
      last != letters.rend())
    return &*last;
  const auto next = std::find_if(end, letters.end(), is_letter);
  return next == letters.end() ? nullptr : &*next;
}

void Replace(Story& story, const TextSelection& old, const NewLetters& wanted) {
  const LetterRange& place = old.front();
  Letters& letters = story.lines[place.line].letters;
  // A model found here points into the letters that are about to change, so whatever needs it has
  // to be done before the removal.
  const Letter* const model = wanted.model ? wanted.model : FindModel(story, place);
  const Look* const look = model ? story.FindLook(model->position) : nullptr;
  // Nothing has been touched so far, so the story stays as it was.
  if (!look) return;
  const size_t begin = place.begin;
  // The addresses are compared only for a model found in this very line; one that was passed in
  // may be stored elsewhere.
  const bool is_behind = wanted.model ? !wanted.is_in_front : model < letters.data() + begin;
  const Letters added = MakeLetters(story, *look, *model, is_behind, place, wanted);
  // Has to be known before the edit, to tell below whether the letter in front has changed its
  // role.
  const bool ended_word = begin > 0 && EndsWord(letters, begin - 1);
  for (const LetterRange& range : old) {
    Remove(story, range);
    if (&range != &old.back()) DropHyphen(story, story.lines[range.line]);  // both parts of its word have gone
  }
  letters.insert(letters.begin() + static_cast<ptrdiff_t>(begin), added.begin(), added.end());
  // Runs after the insertion, because what follows the last new letter decides whether that one
  // ends a word. Of "ab" in front of a blank, only "a" gets spacing.
  for (size_t i = begin; i < begin + added.size(); ++i)
    if (!letters[i].IsBlank() && !EndsWord(letters, i))
      letters[i].advance += look->spacing + story.GetDress(letters[i]).spacing;
  // If "c" is added to "ab", the "b" no longer ends the word and gains spacing; if the rest of a
  // word goes, its new last letter loses it.
  if (begin > 0 && !letters[begin - 1].IsBlank() && EndsWord(letters, begin - 1) != ended_word)
    letters[begin - 1].advance += ended_word ? look->spacing : -look->spacing;
  // The code of a blank goes with the letter in front.
  if (const size_t behind = begin + added.size(); behind < letters.size() && letters[behind].IsBlank())
    letters[behind].advance = std::max(letters[behind].advance, kLeastBlank * look->size);
  story.is_changed = true;
}

}  // namespace qox::PDF::Editor
