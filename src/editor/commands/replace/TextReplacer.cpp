#include "editor/commands/replace/TextReplacer.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "annots/text/AppearanceText.h"
#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"
#include "editor/EditError.h"
#include "editor/recognition/Stories.h"
#include "pdf/doc/DocIndex.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

bool IsCapital(char32_t unit) { return Uni::LowerCase(unit) != unit; }
bool IsSmall(char32_t unit) { return Uni::UpperCase(unit) != unit; }
bool IsBlankUnit(char32_t unit) { return unit == 0xA0 || unit <= ' '; }

// "Colour" gives "Color", "COLOUR" gives "COLOR".
std::u32string CopyCapitals(std::u32string_view old, std::u32string text) {
  if (old.empty() || !IsCapital(old[0])) return text;
  const bool has_small = std::ranges::any_of(old, IsSmall);
  for (size_t i = 0; i < text.size(); ++i)
    if (!has_small || i == 0 || IsBlankUnit(text[i - 1])) text[i] = Uni::UpperCase(text[i]);
  return text;
}

std::u32string ToDrawnLetters(const std::u32string& text) {
  std::vector<uint32_t> units;
  for (const char32_t unit : text) {
    constexpr char32_t kFixedHyphen = 0x2011;  // which few fonts have
    units.push_back(IsBlankUnit(unit) ? U' ' : unit == kFixedHyphen ? U'-' : unit);
  }
  return ToDrawnOrder(FromUtf32(units.data(), static_cast<int>(units.size()))).ConvertToUtf32();
}

// A code may show several letters. It goes as a whole: those that should stay are written anew.
std::pair<size_t, size_t> GetWholeCodes(const std::vector<Letter>& letters, size_t begin, size_t end,
                                        std::u32string& before, std::u32string& behind) {
  const auto is_one_code = [&letters](size_t i) {
    const Letter &a = letters[i - 1], &b = letters[i];
    return !a.IsBlank() && !a.IsNew() && !b.IsNew() && a.position == b.position;
  };
  while (begin > 0 && is_one_code(begin)) before.insert(before.begin(), letters[--begin].unit);
  while (end < letters.size() && is_one_code(end)) behind += letters[end++].unit;
  return {begin, end};
}

// How many letters the old text and the new one have in common at their begin, and at their end
std::pair<size_t, size_t> CountSame(const std::vector<Letter>& letters, size_t begin, size_t end,
                                    const std::u32string& text) {
  const size_t most = std::min(end - begin, text.size());
  const auto is_whole = [&letters](size_t i) {  // no code shows letters on both sides of the place
    return i == 0 || i == letters.size() || letters[i].IsBlank() || letters[i].IsNew() ||
           letters[i].position != letters[i - 1].position;
  };
  size_t before = 0, behind = 0;
  while (before < most && letters[begin + before].unit == text[before]) ++before;
  while (before > 0 && !is_whole(begin + before)) --before;
  while (before + behind < most && letters[end - 1 - behind].unit == text[text.size() - 1 - behind]) ++behind;
  while (behind > 0 && !is_whole(end - behind)) --behind;
  return {before, behind};
}

void RemoveLetters(Story& story, uint32_t number, std::pair<size_t, size_t> range) {
  TextLine& line = story.lines[number];
  line.is_changed = line.is_moved = true;
  const auto begin = line.letters.begin() + static_cast<ptrdiff_t>(range.first),
             end = line.letters.begin() + static_cast<ptrdiff_t>(range.second);
  for (auto letter = begin; letter != end; ++letter)
    if (!letter->IsBlank() && !letter->IsNew()) story.removed.push_back(letter->position);
  line.letters.erase(begin, end);
}

// Blanks begin where the letter before them ends: only within a word does the spacing come behind it.
bool EndsWord(const std::vector<Letter>& letters, size_t i) {
  return i + 1 == letters.size() || letters[i + 1].IsBlank();
}

// They look like the model, beside which they are written. The spacing between them is still missing.
std::vector<Letter> MakeLetters(Story& story, const Look& look, const Letter& model, const std::u32string& text,
                                const LetterFont& font) {
  constexpr double kBlank = 0.25;
  std::vector<Letter> letters;
  size_t next = 0;
  for (const char32_t unit : text) {
    Letter letter{.unit = unit, .x = model.x, .advance = kBlank * look.size};
    if (unit != U' ') {
      letter.position = model.position;
      letter.origin = model.origin;
      letter.added = static_cast<uint32_t>(story.added.size());
      letter.advance = font.widths[next] / 1000 * look.size;
      story.added.push_back({font.font, font.codes[next++]});
    }
    letters.push_back(letter);
  }
  return letters;
}

}  // namespace

TextReplacer::TextReplacer(EditSession& session, const ReplaceRequest& request, Warn warn)
    : m_session(session),
      m_request(request),
      m_warn(std::move(warn)),
      m_finder(request.from, request.mode, request.match_case, request.whole_words) {}

void TextReplacer::ReplaceOnPage(uint32_t number) {
  std::shared_ptr<const Text::PageText> shown;
  ReplaceOnPage(number, shown);
}

void TextReplacer::ReplaceOnPage(uint32_t number, std::shared_ptr<const Text::PageText>& shown) {
  m_page = number;
  Story* story = m_session.FindStory(number);
  if (!story) {
    if (!shown) shown = ReadShownText(PDFDoc(RefPtr<SDF::Document>(&m_session.GetDocument())).GetPage(number));
    if (!m_finder.IsIn(shown)) return;
    story = &GetStory(m_session, number, *shown);
  }
  // From the last one on, so that the places of the others stay right
  std::vector<StoryHit> hits = m_finder.Find(*story);
  bool has_any = false;
  for (const StoryHit& hit : hits | std::views::reverse) has_any |= Replace(*story, hit);
  if (!has_any) return;
  story->is_changed = true;
  if (!Reflow(*story, m_request.reflow) && m_warn)
    m_warn(EditCode::out_of_range, StringPrintf("Overset: text on page %u doesn't fit", number));
}

bool TextReplacer::Replace(Story& story, const StoryHit& hit) {
  std::u32string old, before, behind;
  std::vector<std::pair<size_t, size_t>> ranges;  // of each line
  for (const HitLine& part : hit) {
    const std::vector<Letter>& letters = story.lines[part.line].letters;
    if (part.letters.back() - part.letters.front() + 1 != part.letters.size()) return false;  // of two directions
    for (const uint32_t i : part.letters) old += letters[i].unit;
    ranges.push_back(GetWholeCodes(letters, part.letters.front(), part.letters.back() + 1, before, behind));
  }
  std::vector<Letter>& letters = story.lines[hit[0].line].letters;
  auto& [begin, end] = ranges[0];
  const auto model = std::find_if(letters.begin() + static_cast<ptrdiff_t>(begin), letters.end(),
                                  [](const Letter& letter) { return !letter.IsBlank(); });
  const Look* const look = model == letters.end() ? nullptr : story.FindLook(model->position);
  if (!look) return false;

  std::u32string text = m_request.to.ConvertToUtf32();
  if (!m_request.match_case) text = CopyCapitals(old, std::move(text));
  text = ToDrawnLetters(before + text + behind);
  // What both texts have at their ends stays as it is, with its kerning, unless the word needs another font.
  const auto [same_before, same_behind] =
      hit.size() > 1 ? std::pair<size_t, size_t>() : CountSame(letters, begin, end, text);
  const std::u32string middle = text.substr(same_before, text.size() - same_before - same_behind);
  const LetterFont* font = FindFont(*look, middle);
  if (font && (!font->font || font->font.GetSDFObj() == look->font.GetSDFObj())) {
    if (begin + same_before == end - same_behind && middle.empty()) return false;
    begin += same_before;
    end -= same_behind;
    text = middle;
  } else {
    font = FindFont(*look, text);
  }
  if (!font) return ReportMissing(old, text), false;
  const std::vector<Letter> added = MakeLetters(story, *look, *model, text, *font);
  const bool ended_word = begin > 0 && EndsWord(letters, begin - 1);
  for (size_t i = 0; i < hit.size(); ++i) RemoveLetters(story, hit[i].line, ranges[i]);
  letters.insert(letters.begin() + static_cast<ptrdiff_t>(begin), added.begin(), added.end());
  for (size_t i = begin; i < begin + added.size(); ++i)
    if (!letters[i].IsBlank() && !EndsWord(letters, i)) letters[i].advance += look->spacing;
  if (begin > 0 && !letters[begin - 1].IsBlank() && EndsWord(letters, begin - 1) != ended_word)
    letters[begin - 1].advance += ended_word ? look->spacing : -look->spacing;
  // The code of a blank goes with the letter in front.
  if (const size_t behind = begin + added.size(); behind < letters.size() && letters[behind].IsBlank())
    letters[behind].advance = std::max(letters[behind].advance, kLeastBlank * look->size);
  return true;
}

// Null when no font has the letters: then the old text stays.
const LetterFont* TextReplacer::FindFont(const Look& look, std::u32string text) {
  std::erase(text, U' ');
  const auto [known, is_new] = m_letters.try_emplace({look.font.GetSDFObj(), text});
  LetterFont& found = known->second;
  if (is_new && !text.empty()) {
    if (!m_fonts) m_fonts = UntilChanged<EditFonts>::Get(PDFDoc(RefPtr<SDF::Document>(&m_session.GetDocument())));
    found = m_fonts->Find(look.font, text);
  }
  return found.font || text.empty() ? &found : nullptr;
}

void TextReplacer::ReportMissing(const std::u32string& old, const std::u32string& text) const {
  const auto to_utf8 = [](const std::u32string& letters) {
    const std::vector<uint32_t> units(letters.begin(), letters.end());
    return Uni::FromUTF32(units.data(), units.size(), false);
  };
  if (m_warn)
    m_warn(EditCode::does_not_exist,
           StringPrintf("MissingGlyphs: no font has all characters required to replace text '%s' with '%s' on page %u",
                        to_utf8(old).c_str(), to_utf8(text).c_str(), m_page));
}

void TextReplacer::ReplaceInProperties() {
  SDF::Obj* const info = SDF::FindDict(m_session.GetDocument().GetObj(0), SDF::N::Info);
  if (!info) return;
  std::vector<std::pair<std::string, UString>> changed;
  for (const SDF::DictEntry entry : info->Entries()) {
    if (!entry.value->IsString()) continue;
    std::u16string text = entry.value->GetAsPDFText().Body();
    const std::vector<Text::Hit> hits = m_finder.Find(text);
    for (const Text::Hit& hit : hits | std::views::reverse)
      text.replace(hit.begin, hit.end - hit.begin, m_request.to.Body());
    if (!hits.empty()) changed.emplace_back(entry.key->GetName(), UString(text));
  }
  for (const auto& [key, text] : changed) info->PutText(key.c_str(), text);
}

}  // namespace qox::PDF::Editor
