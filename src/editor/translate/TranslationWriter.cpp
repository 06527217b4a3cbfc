/*
 * Writes the paragraphs of a page as text by expanding the markups of a template around them. The
 * macros in these markups take no state of their own: they read m_at, the current place, which
 * AddPage, AddRun, DefineStyles and WriteSegments move along before they expand anything. AddPage
 * walks frames and their paragraphs, AddParagraph walks the runs of one, and AddRun closes and
 * opens the markups in which neighbouring runs differ. All output is appended to m_text, except
 * that macros return theirs to the expansion that called them.
 */
#include "editor/translate/TranslationWriter.h"

#include <algorithm>
#include <cmath>

#include "base/core/Ascii.h"
#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"
#include "base/text/XmlEscape.h"
#include "editor/EditError.h"
#include "editor/fonts/EditFonts.h"
#include "editor/page/PageId.h"
#include "editor/page/PageItems.h"
#include "editor/story/covers/DecorationEdits.h"
#include "editor/story/covers/LinkEdits.h"
#include "editor/story/marks/FrameMarks.h"
#include "editor/translate/PlainTranslation.h"
#include "pdf/doc/DocIndex.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kPointsPerInch = 72;
constexpr char kMarked[] = "MarkForExport";  // in the dictionaries of frames

// Control characters and the no-break space count as blanks too.
bool IsBlankUnit(char32_t unit) { return unit <= U' ' || unit == 0xA0; }
// A letter is what has another case, so digits, punctuation and scripts without case, such as
// Chinese, don't count.
bool IsLetterUnit(char32_t unit) { return Uni::LowerCase(unit) != unit || Uni::UpperCase(unit) != unit; }

// A frame without a dictionary or without this number gives 0, which AddPage takes as not marked.
int GetMark(const Frame& frame) {
  const SDF::Obj* const mark = frame.mark ? SDF::FindNumber(frame.mark->get(), kMarked) : nullptr;
  return mark ? static_cast<int>(mark->GetNumber()) : 0;
}

// Pages count from 1 here but from 0 in the encoded id. A frame without an item of its own uses
// its index plus 1, so the first one gets 1.
std::string GetFrameName(uint32_t page, const Story& story, size_t frame) {
  const uint32_t item = story.frames[frame].item;
  return EncodeItemId(page - 1, item != 0 ? item : static_cast<uint32_t>(frame) + 1);
}

// Frames without a number are counted on from the last one in use: with last = 40, the frame at
// index 2 gets 43.
uint32_t GetFrameNumber(const Story& story, size_t frame, uint32_t last) {
  return story.frames[frame].id != 0 ? story.frames[frame].id : last + static_cast<uint32_t>(frame) + 1;
}

// The names stand in the order of the enumerators of Alignment, whose value is the index; a change
// there must be made here as well.
const char* GetAlignName(Alignment alignment) {
  constexpr const char* kNames[] = {"left", "center", "right", "justify"};
  return kNames[static_cast<size_t>(alignment)];
}

// Only the first line matters: a blank with a fixed gap in it, as behind a bullet, makes the
// paragraph an item. The paragraph must have at least one line.
bool IsListItem(const Story& story, size_t paragraph) {
  const std::vector<Letter>& letters = story.lines[story.paragraphs[paragraph].begin].letters;
  return std::ranges::any_of(letters,
                             [](const Letter& letter) { return letter.IsBlank() && letter.gap == Gap::fixed; });
}

// Along its lines, as the page has them
Rect GetParagraphBox(const Story& story, const Paragraph& paragraph) {
  // The height reaches from one size above the first baseline to a fifth of the size below the
  // last one. With the last baseline at 100 and a size of 10, the bottom is 98. The sides are
  // those of the widest extent of all lines.
  const TextLine &first = story.lines[paragraph.begin], &last = story.lines[paragraph.end - 1];
  constexpr double kBelow = 0.2;  // of the size
  Rect box{first.begin, last.y - kBelow * last.size, first.end, first.y + first.size};
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    box.x1 = std::min(box.x1, story.lines[i].begin);
    box.x2 = std::max(box.x2, story.lines[i].end);
  }
  return box;
}

// Sentences, with whether they have a letter; short texts are one without
std::vector<std::pair<std::u32string, bool>> CutIntoSegments(const std::u32string& text) {
  // "Go on. Then stop." gives "Go on." and "Then stop.", both with letters; the blank between them
  // is in neither. Up to 10 characters remain whole and count as having no letters, whatever they
  // contain.
  constexpr size_t kShort = 10;
  if (text.size() <= kShort) return {{text, false}};
  std::vector<std::pair<std::u32string, bool>> segments;
  size_t begin = 0;
  bool has_letters = false;
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    has_letters |= IsLetterUnit(text[i]);
    // The stop in "by J. Smith" has a blank two places before it, so it ends no sentence.
    const bool is_initial = text[i] == U'.' && i >= 3 && IsBlankUnit(text[i - 2]);
    // A sentence ends only where a blank follows the mark, so "3.14" stays in one piece.
    if ((text[i] != U'.' && text[i] != U'!' && text[i] != U'?') || !IsBlankUnit(text[i + 1]) || is_initial) continue;
    segments.emplace_back(text.substr(begin, i + 1 - begin), has_letters);
    has_letters = false;
    while (i + 1 < text.size() && IsBlankUnit(text[i + 1])) ++i;
    begin = ++i;  // the first letter of the next one doesn't count
  }
  // The loop stops before the last character, so a mark at the very end is left to this line.
  // Nothing remains when the text ends in blanks behind a mark.
  if (begin < text.size()) segments.emplace_back(text.substr(begin), has_letters);
  return segments;
}

// Programs that keep translations know segments by this number.
int32_t Hash(const std::u32string& text) {
  // The start value, the shifts and the UTF-16 units are all part of the result, so changing one
  // of them changes every number. The left shift is done unsigned to drop the high bits, while the
  // right shift keeps the sign. "A" alone gives 104861.
  int32_t hash = 12345;
  const UString units(ToUtf8(text));
  for (const char16_t unit : units.Body())
    hash = ((hash >> 1) | static_cast<int32_t>(static_cast<uint32_t>(hash) << 3)) ^ unit;
  return hash;
}

// A document without a file name is called by the Title in its Info dictionary.
std::string GetDocumentName(const PDFDoc& doc) {
  const std::string path = doc.GetDocument().file_name.ConvertToUtf8();
  return path.empty() ? SDF::FindText(SDF::FindDict(doc.GetDocument().GetObj(0), SDF::N::Info), "Title").ConvertToUtf8()
                      : path;
}

}  // namespace

// The macros hold a pointer to this writer and run only when a markup is expanded, so they see the
// state of that moment. A copy would still read the place of the first writer, which is why
// copying is deleted.
TranslationWriter::TranslationWriter(const ExportSettings& settings, ExportTemplate markups)
    : m_settings(settings), m_template(std::move(markups)) {
  AddMacros();
  AddPlaceMacros();
  AddLookMacros();
}

void TranslationWriter::AddMacros() {
  const auto add = [this](const char* name, auto write) {
    m_macros.Add(name, 0, [write](const Macros::Arguments&) -> std::string { return write(); });
  };
  add("DOCNAME", [this] { return m_template.Escape(GetDocumentName(m_settings.doc)); });
  add("FNAME", [this] {
    const std::string path = m_settings.doc.GetDocument().file_name.ConvertToUtf8();
    // Without a slash, rfind gives npos, and adding 1 wraps it to 0, so the whole path is the
    // name.
    return XMLEscapeAttribute(path.substr(path.rfind('/') + 1));
  });
  add("SOURCELANG", [this] { return XMLEscapeAttribute(m_settings.language); });
  add("XLIFFVERSION", [this] { return m_settings.version; });
  add("PAGECOUNT", [this] { return std::to_string(m_settings.doc.GetPageCount()); });
  add("SEGMENTS", [this] { return WriteSegments(); });
  add("HAS_ALPHA", [this] { return m_at.has_letters ? "1" : "0"; });
  add("CA_OFFSET", [this] { return std::to_string(m_settings.get_next_swatch ? m_settings.get_next_swatch() : 0); });
  add("HASH", [this] { return std::to_string(Hash(m_at.segment)); });
}

// These macros need a page to be under way. In a markup that is expanded before or after AddPage,
// such as that of the document, they end the export with an error.
void TranslationWriter::AddPlaceMacros() {
  const auto add = [this](const char* name, auto write) {
    // The name is kept as a pointer, so it must be a literal or live as long as the macros.
    m_macros.Add(name, 0, [this, name, write](const Macros::Arguments&) -> std::string {
      if (!m_at.story) FailEdit(EditCode::not_in_scope, "Current line required for %s", name);
      return write();
    });
  };
  add("PAGE", [this] { return std::to_string(m_at.page); });
  add("PAGEUID", [this] { return GetPageId(m_at.story->page); });
  add("FID", [this] { return std::to_string(GetParagraphId(m_at.page, m_at.paragraph)); });
  add("LISTLEVEL", [this] { return IsListItem(*m_at.story, m_at.paragraph) ? "1" : "0"; });
  add("GALLEY_ID", [this] { return std::to_string(GetFrameNumber(*m_at.story, m_at.frame, m_settings.last_frame)); });
  add("GALLEY_IDS", [this] { return std::to_string(GetFrameNumber(*m_at.story, m_at.frame, m_settings.last_frame)); });
  const auto add_link = [this, add](const char* name, auto read) {
    add(name, [this, read] {
      const Frame& frame = m_at.story->frames[m_at.frame];
      // A frame without a dictionary has no neighbours, which is written as 0.
      return std::to_string(frame.mark ? read(**frame.mark) : 0);
    });
  };
  add_link("GALLEY_NEXT", ReadNextFrameId);
  add_link("GALLEY_PREV", ReadPreviousFrameId);
  add("GALLEY_ORDER", [this] { return std::to_string(GetMark(m_at.story->frames[m_at.frame])); });
  add("GALLEY_OID", [this] { return GetFrameName(m_at.page, *m_at.story, m_at.frame); });
  add("GALLEY_OIDS", [this] { return GetFrameName(m_at.page, *m_at.story, m_at.frame); });
  add("GALLEY_DEFS", [this] { return DefineFrames(); });
  add("Align", [this] { return GetAlignName(m_at.story->paragraphs[m_at.paragraph].alignment); });
  for (const char* const name : {"HEIGHT", "WIDTH", "POSX", "POSY", "POSYR", "TOP", "BOTTOM", "LEFT", "RIGHT",
                                 "PAGEPOSX", "PAGEPOSY", "PAGEWIDTH", "PAGEHEIGHT"})
    m_macros.Add(name, 9, [this, name](const Macros::Arguments& arguments) { return Measure(name, arguments); });
}

// Unlike the macros of the place, these give an empty string when there is no current paragraph or
// it has no styles. That check also protects GetLook and GetLetter, which use m_at.text without
// testing it.
void TranslationWriter::AddLookMacros() {
  const auto add = [this](const char* name, auto write, size_t most_arguments = 0) {
    m_macros.Add(name, most_arguments, [this, write](const Macros::Arguments& arguments) -> std::string {
      return m_at.text && m_at.text->CountStyles() > 0 ? write(arguments) : std::string();
    });
  };
  using Arguments = Macros::Arguments;
  add("FONTNAME", [this](const Arguments&) { return XMLEscapeAttribute(m_at.GetLook().face->name); });
  add("FONTSIZE", [this](const Arguments&) { return StringPrintf("%.1f", m_at.GetLook().size); });
  add("FONTSTYLE", [this](const Arguments&) { return m_at.GetLook().face->is_italic ? "italic" : "normal"; });
  add("WEIGHT", [this](const Arguments&) { return m_at.GetLook().face->is_bold ? "bold" : "normal"; });
  add("TEXTRISE", [this](const Arguments&) { return StringPrintf("%.1f", m_at.GetLook().rise); });
  add("TEXTSCALE", [this](const Arguments&) { return StringPrintf("%.0f", m_at.GetLook().width); });
  for (const char* const name : {"COLOUR", "COLOR"})
    add(
        name,
        [this](const Arguments& arguments) -> std::string {
          const uint32_t colour = m_at.GetLook().colour;
          // Black is "0" unless the argument is "fullhex", which makes it "000000". Other colours
          // have six digits either way, so pure red is "ff0000".
          return colour == 0 && (arguments.empty() || arguments[0] != "fullhex") ? "0" : StringPrintf("%06x", colour);
        },
        1);
  add("COLOUR_ID", [this](const Arguments&) -> std::string {
    return m_settings.get_swatch ? std::to_string(m_settings.get_swatch(m_at.GetLook().paint)) : "";
  });
  add("FONTID", [this](const Arguments&) {
    // The id is the index of the font in this list, the same order that AddFontTable numbers. It
    // is decimal here and hexadecimal there: 16 stands for "0010" in the table. A font that isn't
    // in the list gives an empty string.
    const std::vector<EditFont>& fonts = UntilChanged<EditFonts>::Get(m_settings.doc)->GetFonts();
    const auto font = std::ranges::find(fonts, m_at.GetLook().face->name, &EditFont::name);
    return font == fonts.end() ? "" : std::to_string(font - fonts.begin());
  });
  add("IS_RAW_CHAR", [](const Arguments&) { return ""; });  // all text is text
  add("STYLENUM", [this](const Arguments&) { return std::to_string(m_at.style); });
  add("STYLENAME", [this](const Arguments&) { return std::to_string(m_at.style); });
  const auto has = [this](DecorationKind kind) { return IsDecorated(*m_at.story, m_at.GetLetter(), kind); };
  add("UNDERLINE", [has](const Arguments&) { return has(DecorationKind::underline) ? "1" : "0"; });
  add("STRIKETHROUGH", [has](const Arguments&) { return has(DecorationKind::strike_through) ? "1" : "0"; });
  add("DECORATION", [has](const Arguments&) { return has(DecorationKind::underline) ? "underline" : "none"; });
  add("HREF", [this](const Arguments&) { return XMLEscapeAttribute(FindAddress(*m_at.story, m_at.GetLetter())); });
  add("CHARSTYLE_DEFS", [this](const Arguments&) { return DefineStyles(); });
}

// In points, or in the unit that is named; a number multiplies it.
std::string TranslationWriter::Measure(const std::string& name, const Macros::Arguments& arguments) const {
  if (!m_at.story) FailEdit(EditCode::not_in_scope, "Current line required for %s", name.c_str());
  Rect page = m_at.story->page.GetCropBox();
  // The crop box goes through the default matrix of the page and is boxed again, so that it can be
  // compared with the box of the paragraph below.
  page = BoxOf(ToQuad(page, m_at.story->page.GetDefaultMatrix()));
  const Rect box = GetParagraphBox(*m_at.story, m_at.story->paragraphs[m_at.paragraph]);
  // POSY counts downwards from the top edge of the page, the others from the origin: with the page
  // ending at 792 and the box at 700, POSY is 92 and TOP is 700.
  const std::pair<const char*, double> values[] = {{"HEIGHT", box.y2 - box.y1},
                                                   {"WIDTH", box.x2 - box.x1},
                                                   {"POSX", box.x1},
                                                   {"LEFT", box.x1},
                                                   {"POSYR", box.y1},
                                                   {"BOTTOM", box.y1},
                                                   {"TOP", box.y2},
                                                   {"RIGHT", box.x2},
                                                   {"POSY", page.y2 - box.y2},
                                                   {"PAGEPOSX", page.x1},
                                                   {"PAGEPOSY", page.y1},
                                                   {"PAGEWIDTH", page.x2 - page.x1},
                                                   {"PAGEHEIGHT", page.y2 - page.y1}};
  // The names come only from the list in AddPlaceMacros, so each is found; a name added there
  // needs a row here, or this reads behind the end.
  double value = std::ranges::find(values, name, [](const auto& row) { return std::string_view(row.first); })->second;
  const auto has = [&arguments](const char* unit) { return std::ranges::count(arguments, unit) > 0; };
  // Units are skipped here and applied after all factors. WIDTH of 144 with "0.5" and "mm" becomes
  // 72 points and then "25.40". Whatever is neither a unit nor a number other than 0 is an error.
  for (const std::string& argument : arguments) {
    if (argument == "cm" || argument == "mm" || argument == "in" || argument == "tw") continue;
    double factor = 0;
    if (!StringRef(argument).ParseDouble(&factor) || factor == 0)
      FailEdit(EditCode::syntax, "Invalid argument: %s", argument.c_str());
    value *= factor;
  }
  // A point has 20 twips, and values above 1580 points are cut off at the limit. If several units
  // are named, the first of the tests below wins.
  constexpr double kTwips = 20, kMostTwips = 31600;
  if (has("cm")) return StringPrintf("%.2f", value / kPointsPerInch * 2.54);
  if (has("mm")) return StringPrintf("%.2f", value / kPointsPerInch * 25.4);
  if (has("in")) return StringPrintf("%.2f", value / kPointsPerInch);
  if (has("tw")) return StringPrintf("%.0f", std::min(value * kTwips, kMostTwips));
  return StringPrintf("%.2f", value);
}

// They may stand in a comment, which two hyphens would end.
std::string TranslationWriter::DefineStyles() {
  // The macros of the look read m_at.style, so each style is made the current one in turn. The old
  // one must come back, because this runs in the middle of expanding a markup that may ask for it
  // again.
  const uint32_t style = m_at.style;
  std::string result;
  for (m_at.style = 0; m_at.style < m_at.text->CountStyles(); ++m_at.style)
    result += Expand(m_template.Get(Markup::style_definition).begin);
  m_at.style = style;
  // The search goes on from the same place, so longer rows are split as well: "---" becomes "- --"
  // and then "- - -".
  for (size_t i = result.find("--"); i != result.npos; i = result.find("--", i)) result.insert(i + 1, 1, ' ');
  return result;
}

std::string TranslationWriter::DefineFrames() { return Expand(m_template.Get(Markup::frame_definition).begin); }

std::string TranslationWriter::WriteSegments() {
  if (!m_at.text) return {};
  const ExportTemplate::Texts& markup = m_template.Get(Markup::segment);
  std::string result;
  for (auto& [segment, has_letters] : CutIntoSegments(m_at.text->GetText())) {
    // HASH and HAS_ALPHA read the segment from m_at, so both fields are set before its markup is
    // expanded.
    m_at.segment = segment;
    m_at.has_letters = has_letters;
    result += Expand(markup.begin);
    result += m_template.Escape(ToUtf8(segment));
    result += Expand(markup.end);
  }
  return result;
}

void TranslationWriter::AddFontTable() {
  if (!m_template.HasFontTable()) return;
  m_text += kFontTable;
  m_text += '\n';
  unsigned number = 0;
  // Each entry is the index of the font in four hexadecimal digits, its plain name and the end
  // mark, which FONTID refers to by the same index.
  for (const EditFont& font : UntilChanged<EditFonts>::Get(m_settings.doc)->GetFonts())
    m_text += StringPrintf("%04x", number++) + GetPlainFontName(font.name) + kFontEnd + ' ';
}

void TranslationWriter::AddPage(uint32_t page, Story& story, WordDivider& divider) {
  const TextLooks looks(story.page);
  // The place points to the local looks and to the story of the caller, so it is valid only during
  // this call and is cleared at the end.
  m_at = {.page = page, .story = &story, .looks = &looks};
  for (; m_at.frame < story.frames.size(); ++m_at.frame) {
    const Frame& frame = story.frames[m_at.frame];
    if (m_settings.only_marked && GetMark(frame) == 0) continue;
    if (m_settings.only_frame != 0 && m_settings.only_frame != frame.id) continue;
    // The markup of the story waits for the first paragraph that isn't blank, so a frame with
    // nothing but blanks leaves no trace in the output.
    bool is_empty = true;
    for (uint32_t i = frame.begin; i < frame.end; ++i) {
      const StyledParagraph text(story, i, looks, divider);
      if (std::ranges::all_of(text.GetText(), IsBlankUnit)) continue;
      m_at.paragraph = i;
      m_at.text = &text;
      // The markup around the paragraph is expanded before its first run has set a style, and must
      // not see the last style of the paragraph before, which this one may not have.
      m_at.style = 0;
      if (std::exchange(is_empty, false)) m_text += Expand(m_template.Get(Markup::story).begin);
      // The list opens or closes before the paragraph is written, so that its markup stands around
      // the items and not inside one.
      SetList(IsListItem(story, i));
      AddParagraph();
      if (m_settings.note_text) m_settings.note_text(page, i + 1, text.GetText());
      // The paragraph ends with this turn of the loop, so the pointer must not outlive it. The end
      // markups of list and story then get empty strings from the macros of the look.
      m_at.text = nullptr;
    }
    // A list never reaches into the next frame: it closes here, inside the markup of its story.
    SetList(false);
    if (!is_empty) m_text += Expand(m_template.Get(Markup::story).end);
  }
  m_at = {};
}

void TranslationWriter::SetList(bool is_open) {
  // Only a change writes something, so items in a row share one list.
  if (std::exchange(m_is_in_list, is_open) == is_open) return;
  const ExportTemplate::Texts& markup = m_template.Get(Markup::list);
  m_text += Expand(is_open ? markup.begin : markup.end);
}

// Without a markup of their own, list items are paragraphs.
void TranslationWriter::AddParagraph() {
  const bool is_item = m_is_in_list && m_template.Get(Markup::list_item).is_there;
  const ExportTemplate::Texts& markup = m_template.Get(is_item ? Markup::list_item : Markup::paragraph);
  m_text += Expand(markup.begin);
  std::vector<OpenMarkup> open;
  for (const TextRun& run : m_at.text->GetRuns()) AddRun(run, open);
  // Markups stay open from run to run, and the last ones must be closed before the paragraph
  // itself ends.
  Close(open, 0);
  m_text += Expand(markup.end);
}

// Keeps the markups that both runs share from the outside and replaces the rest. From bold and
// italic to bold alone, only italic closes. From one font with bold to another with bold, the
// fonts differ at the first place, so both close and both open again, which keeps the nesting
// right.
void TranslationWriter::AddRun(const TextRun& run, std::vector<OpenMarkup>& open) {
  // ListMarkups and the macros in the markups look at this style, so it has to be set first.
  m_at.style = run.style;
  const std::vector<OpenMarkup> wanted = ListMarkups();
  const auto same = static_cast<size_t>(std::ranges::mismatch(open, wanted).in1 - open.begin());
  Close(open, same);
  for (size_t i = same; i < wanted.size(); ++i) {
    m_text += Expand(m_template.Get(wanted[i].first).begin);
    open.push_back(wanted[i]);
  }
  m_text += m_template.Escape(ToUtf8(m_settings.keeps_ligatures ? run.text : TakeLigaturesApart(run.text)));
}

// Around the current run, from the outside, as far as the template has them
std::vector<TranslationWriter::OpenMarkup> TranslationWriter::ListMarkups() const {
  std::vector<OpenMarkup> markups;
  const auto add = [&](Markup markup, auto get_value) {  // which is empty when the text hasn't that
    if (!m_template.Get(markup).is_there) return;
    if (std::string value = get_value(); !value.empty()) markups.emplace_back(markup, std::move(value));
  };
  const TextLook look = m_at.GetLook();
  const auto is_on = [](bool value) { return std::string(value ? "1" : ""); };
  add(Markup::font, [&] { return look.face->name; });
  add(Markup::bold, [&] { return is_on(look.face->is_bold); });
  add(Markup::italic, [&] { return is_on(look.face->is_italic); });
  add(Markup::size, [&] { return StringPrintf("%.1f", look.size); });
  add(Markup::link, [&] { return FindAddress(*m_at.story, m_at.GetLetter()); });
  const std::string colour = look.colour == 0 ? "" : std::to_string(look.colour);
  add(Markup::colour, [&] { return colour; });
  add(Markup::colour_number, [&] { return colour; });
  // Small deviations get no markup: a rise of 0.05 or a width of 92 is left out, while a width of
  // 89 is written.
  add(Markup::rise, [&] { return std::abs(look.rise) < 0.1 ? "" : StringPrintf("%.1f", look.rise); });
  add(Markup::width, [&] { return std::abs(look.width - 100) <= 10 ? "" : StringPrintf("%.0f", look.width); });
  // Style 0 is the ground on which the others stand, so it has no markup.
  add(Markup::style, [&] { return m_at.style == 0 ? "" : std::to_string(m_at.style); });
  const auto has = [&](DecorationKind kind) { return is_on(IsDecorated(*m_at.story, m_at.GetLetter(), kind)); };
  add(Markup::underline, [&] { return has(DecorationKind::underline); });
  add(Markup::strike, [&] { return has(DecorationKind::strike_through); });
  return markups;
}

// Closes from the innermost outwards until only count markups remain open.
void TranslationWriter::Close(std::vector<OpenMarkup>& open, size_t count) {
  for (; open.size() > count; open.pop_back()) m_text += Expand(m_template.Get(open.back().first).end);
}

}  // namespace qox::PDF::Editor
