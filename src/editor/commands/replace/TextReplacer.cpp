/*
 * Replaces the hits of a search on one page at a time, in the session's story of that page; the
 * page itself changes with the commit. ReplaceOnPage finds the hits, ReplaceAll takes them one
 * after another, Replace swaps the letters of one hit, and a single reflow follows if anything was
 * replaced. A hit that can't be replaced stays and counts as skipped. Properties use the same
 * finder and the same rule for capitals, and their new values wait in the session, too.
 */
#include "editor/commands/replace/TextReplacer.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"
#include "editor/EditError.h"
#include "editor/commands/replace/HitQueue.h"
#include "editor/recognition/Stories.h"
#include "editor/story/edit/LetterEdits.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

bool IsCapital(char32_t unit) { return Uni::LowerCase(unit) != unit; }
bool IsSmall(char32_t unit) { return Uni::UpperCase(unit) != unit; }
bool IsBlankUnit(char32_t unit) { return unit == 0xA0 || unit <= ' '; }

UString ToUString(const std::u32string& text) {
  const std::vector<uint32_t> units(text.begin(), text.end());
  return FromUtf32(units.data(), static_cast<int>(units.size()));
}

// "Colour" gives "Color", "COLOUR" gives "COLOR".
std::u32string CopyCapitals(std::u32string_view old, std::u32string text) {
  if (old.empty() || !IsCapital(old[0])) return text;
  const bool has_small = std::ranges::any_of(old, IsSmall);
  // "Colour and" replaced with "shade of" gives "Shade Of": each word gets its capital. If the old
  // text has no small letters, all of the new one turns into capitals, even for a single "A".
  for (size_t i = 0; i < text.size(); ++i)
    if (!has_small || i == 0 || IsBlankUnit(text[i - 1])) text[i] = Uni::UpperCase(text[i]);
  return text;
}

// A code may show several letters. It goes as a whole: those that should stay are written anew.
std::pair<size_t, size_t> GetWholeCodes(const std::vector<Letter>& letters, size_t begin, size_t end,
                                        std::u32string& before, std::u32string& behind) {
  // When one code shows "fi" and only the "i" is hit, begin moves back to the "f", which goes into
  // the text before. New letters never join a neighbour.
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
  // No letter may count at both ends. From "cat" to "cats", most is 3: the begin takes all three,
  // the end gets 0, and only the "s" is new.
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

}  // namespace

// The divider takes the fonts, so m_fonts has to be declared before it. An unknown font fails
// here, before any page is touched.
TextReplacer::TextReplacer(EditSession& session, const ReplaceRequest& request, Warn warn)
    : m_session(session),
      m_request(request),
      m_warn(std::move(warn)),
      m_finder(request.from, request.mode, request.match_case, request.whole_words),
      m_fonts(session.GetDocument()),
      m_divider(session.GetDocument(), m_fonts) {
  if (const std::string& name = request.look.font.name; !name.empty() && !m_fonts.HasFamily(name))
    FailEdit(EditCode::does_not_exist, "Font '%s' not available", name.c_str());
}

TextReplacer::Count TextReplacer::ReplaceOnPage(uint32_t number) {
  PageTexts texts;
  return ReplaceOnPage(number, texts);
}

// The texts must belong to this page, since one that is already there isn't read again.
TextReplacer::Count TextReplacer::ReplaceOnPage(uint32_t number, PageTexts& texts) {
  m_page = number;
  // A story in the session may hold edits that are not on the page yet, so it is searched in place
  // of the page.
  Story* story = m_session.FindStory(number);
  if (!story) {
    if (!texts.shown)
      texts.shown = ReadShownText(PDFDoc(RefPtr<SDF::Document>(&m_session.GetDocument())).GetPage(number));
    if (texts.shown->lacks_invisible) ReportInvisible(texts);
    // Spares a page without hits the making of a story. With criteria alone there is no text to
    // count, and the story is needed to find out.
    if (!m_request.from.Body().empty() && m_finder.CountIn(texts.shown) == 0) return {};
    story = &GetStory(m_session, number, *texts.shown);
  } else if (story->lacks_invisible) {
    ReportInvisible(texts);
  }
  std::vector<StoryHit> hits = m_request.from.Body().empty() ? std::vector<StoryHit>() : m_finder.Find(*story);
  if (!m_request.criteria.IsEmpty()) {
    const LetterFilter filter(story->page, m_request.criteria);
    hits = m_request.from.Body().empty() ? filter.FindAll(*story) : filter.Choose(*story, std::move(hits));
  }
  const Count count = ReplaceAll(*story, std::move(hits));
  if (count.replaced > 0) Reflow(*story, m_request.reflow, m_divider);
  return count;
}

TextReplacer::Count TextReplacer::ReplaceAll(Story& story, std::vector<StoryHit> hits) {
  Count count;
  HitQueue queue(story, std::move(hits));
  while (const StoryHit* const hit = queue.Next()) {
    // When only the look changes, each line of a hit is replaced on its own, so its letters stay
    // on their line. The hit still counts once, as replaced if one of its lines was.
    bool is_replaced = false;
    if (!m_request.keeps_text)
      is_replaced = Replace(story, *hit);
    else
      for (const HitLine& line : *hit) is_replaced |= Replace(story, {line});
    ++(is_replaced ? count.replaced : count.skipped);
  }
  return count;
}

bool TextReplacer::Replace(Story& story, const StoryHit& hit) {
  std::u32string old, before, behind;
  TextSelection selection;
  for (const HitLine& part : hit) {
    const std::vector<Letter>& letters = story.lines[part.line].letters;
    for (const uint32_t i : part.letters) old += letters[i].unit;
    // Letters 3, 4 and 7 span five places but are only three: others lie between them, which a
    // replaced range would take along.
    if (part.letters.back() - part.letters.front() + 1 != part.letters.size())
      return ReportKept(old, "runs in two directions"), false;
    const auto [begin, end] = GetWholeCodes(letters, part.letters.front(), part.letters.back() + 1, before, behind);
    selection.push_back({part.line, begin, end});
  }
  const Letter* const model = FindModel(story, selection[0]);
  const Look* const look = model ? story.FindLook(model->position) : nullptr;
  if (!look) return ReportKept(old, story.is_damaged ? "is damaged" : "runs downwards"), false;

  if (m_request.keeps_text && old.find(kNameless) != old.npos)
    return ReportKept(old, "has characters without a name"), false;  // no other font shows them

  // Capitals are copied from the hit alone, before the letters that share its codes are put around
  // the new text.
  std::u32string text = GetNewText(old);
  if (!m_request.keeps_text) text = ToDrawnLetters(before + text + behind);
  NewLetters letters{text, nullptr, GetDress(*look), FindCoversOfNew(story, selection)};
  // A new size, colour or font has to reach the common ends, too, so this short way is only for
  // text that keeps its look. From "Kerned" to "Kernel", five letters stay and "d" becomes "l".
  if (!letters.dress && m_request.look.font.IsEmpty()) {
    // What both texts have at their ends stays as it is, with its kerning, unless the word needs another font.
    auto& [line, begin, end] = selection[0];
    // selection[0] is just the first line, so the ends of a hit across several lines can't be
    // compared with the new text.
    const auto [same_before, same_behind] =
        hit.size() > 1 ? std::pair<size_t, size_t>() : CountSame(story.lines[line].letters, begin, end, text);
    const std::u32string middle = text.substr(same_before, text.size() - same_before - same_behind);
    letters.font = m_fonts.Find(look->font, middle);
    if (letters.font && (!letters.font->font || letters.font->font.GetSDFObj() == look->font.GetSDFObj())) {
      // Nothing to take out and nothing to put in: both texts are the same, and the hit counts as
      // skipped.
      if (begin + same_before == end - same_behind && middle.empty()) return false;
      begin += same_before;
      end -= same_behind;
      letters.text = middle;
      Editor::Replace(story, selection, letters);
      return true;
    }
  }
  // Now one font has to show the whole text, ends included. The selection still spans the whole
  // hit, as begin and end move only when the short way is taken.
  letters.font = m_fonts.Find(look->font, text, m_request.look.font);
  if (!letters.font) return ReportMissing(old, text), false;  // then the old text stays
  Editor::Replace(story, selection, letters);
  return true;
}

std::u32string TextReplacer::GetNewText(const std::u32string& old) const {
  if (m_request.keeps_text) return old;
  std::u32string text = m_request.to.ConvertToUtf32();
  return m_request.match_case ? text : CopyCapitals(old, std::move(text));
}

// Null when the new text looks as the old one did
std::shared_ptr<const Dress> TextReplacer::GetDress(const Look& look) {
  const NewLook& wanted = m_request.look;
  if (wanted.size == 0 && !wanted.fill && !wanted.stroke) return nullptr;
  // The wanted look is the same for all hits, so the old size alone tells one dress from another.
  // From 10 to 20 the factor is 2; if either size is zero, it is 1.
  std::shared_ptr<const Dress>& dress = m_dresses[look.size];
  const double size = wanted.size > 0 && look.size > 0 ? wanted.size / look.size : 1;
  if (!dress) dress = std::make_shared<Dress>(Dress{.size = size, .fill = wanted.fill, .stroke = wanted.stroke});
  return dress;
}

// The reason continues the sentence, so it starts with a verb, as in "is damaged". The page is the
// one last given to ReplaceOnPage.
void TextReplacer::ReportKept(const std::u32string& old, const char* reason) const {
  if (m_warn)
    m_warn(EditCode::not_available, StringPrintf("Text '%s' on page %u %s and stays as it is",
                                                 ToUString(old).ConvertToUtf8().c_str(), m_page, reason));
}

// Whoever searches the document still finds it.
void TextReplacer::ReportInvisible(PageTexts& texts) const {
  if (!m_warn || m_request.from.Body().empty() || !m_request.criteria.IsEmpty()) return;
  const Page page = PDFDoc(RefPtr<SDF::Document>(&m_session.GetDocument())).GetPage(m_page);
  if (!texts.shown) texts.shown = ReadShownText(page);
  if (!texts.all) texts.all = ReadAllText(page);
  // Both counts are of the page as it stands before the commit, so edits waiting in the session
  // don't disturb the comparison.
  if (m_finder.CountIn(texts.all) > m_finder.CountIn(texts.shown))
    ReportKept(m_request.from.ConvertToUtf32(), "is invisible");
}

void TextReplacer::ReportMissing(const std::u32string& old, const std::u32string& text) const {
  if (m_warn)
    m_warn(EditCode::does_not_exist,
           StringPrintf("MissingGlyphs: no font has all characters required to replace text '%s' with '%s' on page %u",
                        ToUString(old).ConvertToUtf8().c_str(), ToUString(text).ConvertToUtf8().c_str(), m_page));
}

void TextReplacer::ReplaceInProperties() {
  const SDF::Obj* const info = SDF::FindDict(m_session.GetDocument().GetObj(0), SDF::N::Info);
  if (!info || m_request.keeps_text) return;
  for (const SDF::DictEntry entry : info->Entries()) {
    if (!entry.value->IsString()) continue;
    const std::string key = entry.key->GetName();
    // A value that an earlier replacer left in the session goes before the one in the file, so
    // that edits add up.
    const auto known = m_session.new_properties.find(key);
    std::u16string text =
        (known == m_session.new_properties.end() ? entry.value->GetAsPDFText() : known->second).Body();
    const std::vector<Text::Hit> hits = m_finder.Find(text);
    // Goes from the last hit to the first, because a new length shifts all that follows. In
    // "Colour and colours", changing 11 to 17 first leaves 0 to 6 valid.
    for (const Text::Hit& hit : hits | std::views::reverse) {
      const size_t length = hit.end - hit.begin;
      const std::u32string old = UString(text.substr(hit.begin, length)).ConvertToUtf32();
      text.replace(hit.begin, length, ToUString(GetNewText(old)).Body());
    }
    if (!hits.empty()) m_session.new_properties[key] = UString(text);
  }
}

}  // namespace qox::PDF::Editor
