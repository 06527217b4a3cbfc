/*
 * Builds the story of a page, the form in which its text is edited, and leaves it with the
 * session. StoryReader first turns the extracted units into lines of letters, then goes through
 * the page content for fonts, sizes, marks and pictures. Only after that are cells, tabs,
 * paragraphs and frames found, each step working on the lines that the earlier ones left.
 * Positions in the content tie the two readings together: letters, looks and marks all refer to
 * them.
 */
#include "editor/recognition/Stories.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/core/Exception.h"
#include "editor/recognition/Cells.h"
#include "editor/recognition/CentredColumns.h"
#include "editor/recognition/ColumnOrder.h"
#include "editor/recognition/Covers.h"
#include "editor/recognition/Frames.h"
#include "editor/recognition/NamelessGlyphs.h"
#include "editor/recognition/Paragraphs.h"
#include "editor/recognition/Tabs.h"
#include "editor/story/StoryEdits.h"
#include "editor/story/WordOrder.h"
#include "editor/story/marks/FrameMarks.h"
#include "io/codecs/Codecs.h"
#include "sdf/doc/Document.h"
#include "text/page/TextExtractor.h"
#include "tools/content/ShownText.h"

namespace qox::PDF::Editor {
namespace {

using Text::PageText;

// Whether its bytes are others than those that were packed, or can't be unpacked at all. Data that end early are
// damaged only when the content has something that can't be read: many programs leave out the checksum.
bool HasDamagedData(const SDF::Obj& stream, bool has_skipped) {
  if (!stream.IsStream()) return false;
  try {
    const std::unique_ptr<Filters::Filter> data = stream.GetDecodedStream();
    const auto* const packed = dynamic_cast<const Filters::FlateDecode*>(data.get());
    if (!packed) return false;
    // Unpacks everything before the filter is asked about its state, as damage may come late in
    // the data.
    for (; data->Size() > 0; data->Consume(data->Size())) {
    }
    return packed->IsDamaged() || (has_skipped && !packed->IsComplete());
  } catch (const Common::Exception&) {
    return true;
  }
}

bool HasDamagedData(const Page& page, bool has_skipped) {
  const SDF::Obj* const contents = page.GetContents();
  if (!contents || !contents->IsArray()) return contents && HasDamagedData(*contents, has_skipped);
  for (size_t i = 0; i < contents->Size(); ++i)
    if (HasDamagedData(*contents->GetAt(i), has_skipped)) return true;
  return false;
}

class StoryReader {
public:
  StoryReader(Story& story, const PageText& text) : m_marks(story.page), m_story(story), m_text(text) {}

  void Read() {
    // Moves along with the line breaks in the text, one step for each, empty lines included, so
    // that every line gets its own flow.
    Text::LineView line = Text::FirstLine(m_text);
    for (size_t begin = 0; begin < m_text.units.size();) {
      const size_t end = std::min(m_text.units.find(u'\n', begin), m_text.units.size());
      ReadLine(begin, end, line.IsValid() ? static_cast<uint32_t>(line.GetFlow()) : 0);
      if (line.IsValid()) line = line.GetNext();
      begin = end + 1;
    }
    OrderLines(m_story.lines);
    // Also fills the marks and the pictures, so it has to come before the steps that ask for them.
    ReadLooks();
    DivideCells(m_story);
    DivideAlignedCells(m_story);
    // Comes before the search for tabs: it restores the sizes against which gaps are measured, and
    // joins rows that had fallen apart.
    if (m_marks.HasAny()) ApplyMarks();
    FindTabs(m_story, m_marks);
    FindParagraphs(m_story, m_marks);
    FindFrames(m_story, m_marks);
    if (m_story.rules.has_centred_columns) FindCentredColumns(m_story);
  }

private:
  void ApplyMarks() {
    for (TextLine& line : m_story.lines) {
      const MarkReader::Mark* const mark = m_marks.Find(line);
      if (const double scale = mark && mark->frame_mark ? ReadFrameScale(**mark->frame_mark) : 1; scale != 1)
        Enlarge(line, scale);
      // A hyphen that stands alone stays a letter, so no line becomes empty here.
      if (line.letters.size() < 2 || !m_marks.IsLineHyphen(line.letters.back().position)) continue;
      line.hyphen = line.letters.back();
      line.letters.pop_back();
    }
    JoinRows();
  }

  // What stands behind tabs may look like columns of its own. In a paragraph that is known, it belongs to its line.
  void JoinRows() {
    std::map<std::array<int64_t, 3>, size_t> rows;  // by frames, paragraphs and heights
    std::vector<TextLine> lines;
    for (TextLine& line : m_story.lines) {
      const MarkReader::Mark* const mark = line.runs_from_right ? nullptr : m_marks.Find(line);
      if (mark && mark->paragraph != 0) {
        constexpr double kFarthest = 1e9;
        // Parts at 699.8 and 700.2 both get 700. The clamp keeps the number within what llround
        // can return.
        const int64_t height = std::llround(std::clamp(line.y, -kFarthest, kFarthest));
        const auto [row, is_new] = rows.try_emplace({mark->frame, mark->paragraph, height}, lines.size());
        if (!is_new && Join(lines[row->second], line)) continue;
      }
      lines.push_back(std::move(line));
    }
    m_story.lines = std::move(lines);
  }

  static bool Join(TextLine& line, const TextLine& next) {
    // Only a part that begins behind the end can be appended, and none after a hyphen, which has
    // to stay the last.
    if (line.along != next.along || line.hyphen || next.begin <= line.end) return false;
    // The gap becomes a letter of its own: from an end at 120 to a begin at 200, it has an advance
    // of 80.
    line.letters.push_back({.x = line.end, .advance = next.begin - line.end});
    line.letters.insert(line.letters.end(), next.letters.begin(), next.letters.end());
    line.hyphen = next.hyphen;
    line.end = next.end;
    return true;
  }

  // To the size that it had before earlier edits: it may have room for that again.
  static void Enlarge(TextLine& line, double scale) {
    // With a scale of 0.8, a size of 8 becomes 10 and an advance of 4 becomes 5. Where the letters
    // stand isn't changed.
    line.scale = line.old_scale = scale;
    line.size /= scale;
    for (Letter& letter : line.letters) letter.advance /= scale;
  }

  Point GetCorner(size_t unit, size_t corner) const { return m_text.quads[unit][corner]; }

  // That of its widest letter: the last one may stand higher than the first. Most lines are exactly upright, which
  // their places needn't show.
  Point GetDirection(size_t begin, size_t end) const {
    constexpr double kUpright = 1e-3;
    Point along{};
    for (size_t i = begin; i < end; ++i)
      if (const Point width = GetCorner(i, 1) - GetCorner(i, 0); Length(width) > Length(along)) along = width;
    const double length = Length(along);
    // Without any usable width, the line counts as level. This also avoids dividing by zero.
    if (!(length > 0) || !std::isfinite(length)) return {1, 0};
    along = along * (1 / length);
    for (double* const part : {&along.x, &along.y})
      if (std::abs(*part) < kUpright) *part = 0;
    // Makes the other part exactly 1 or -1: (0.9999999, 0.0005) becomes (1, 0). Directions are
    // later compared for equality.
    if (along.x == 0 || along.y == 0) along = {std::round(along.x), std::round(along.y)};
    return along;
  }

  // What most of its letters have: some may be raised. With another share, that of the letters which have no more.
  template <class Value>
  double GetUsual(size_t begin, size_t end, Value get, double share = 0.5) const {
    std::vector<double> values;
    for (size_t i = begin; i < end; ++i)
      if (m_text.positions[i] >= 0) values.push_back(get(i));
    if (values.empty()) return get(begin);
    // Of eight values, a share of 0.75 picks the seventh smallest. The share has to be below 1 to
    // stay inside the list.
    const auto middle = values.begin() + static_cast<ptrdiff_t>(static_cast<double>(values.size()) * share);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
  }

  void ReadLine(size_t begin, size_t end, uint32_t flow) {
    if (begin == end) return;
    TextLine line;
    line.flow = flow;
    line.letters.reserve(end - begin);
    line.along = GetDirection(begin, end);
    // Lines of one direction have the same one, whatever rounding has made of it.
    constexpr double kRounding = 1e-5;
    if (!m_story.lines.empty() && Length(line.along - m_story.lines.back().along) < kRounding)
      line.along = m_story.lines.back().along;
    line.y = GetUsual(begin, end, [&](size_t i) { return Cross(line.along, GetCorner(i, 0)); });
    constexpr double kSmallest = 0.75;  // capitals may be written as small ones
    line.size = GetUsual(
        begin, end, [&](size_t i) { return m_text.styles[m_text.style_of[i]].size; }, kSmallest);
    DirectionCount directions;
    double pen = 0;
    for (size_t i = begin; i < end; ++i) {
      Letter letter;
      letter.unit = m_text.units[i];
      letter.position = m_text.positions[i];
      if (letter.position < 0) {
        letter.position = Letter::kNowhere;
        letter.x = pen;
      } else {
        const bool is_pair = i + 1 < end && m_text.positions[i + 1] == letter.position && letter.unit >> 10 == 0x36;
        letter.x = Dot(line.along, GetCorner(i, 0));
        letter.origin = line.ToPage(letter.x);
        letter.advance = Dot(line.along, GetCorner(i, 1)) - letter.x;
        // D83D and DE00 become 1F600. This also steps over the second half, so the quad of the
        // first one has to be measured before.
        if (is_pair) letter.unit = 0x10000 + ((letter.unit & 0x3FF) << 10 | (m_text.units[++i] & 0x3FF));
        pen = letter.x + letter.advance;
        directions.Add(letter.unit);
      }
      // An advance reaches up to the next letter, so gaps are part of it. If a letter ends at 105,
      // a blank without a place follows and the next letter begins at 109, the blank gets x 105
      // and an advance of 4.
      if (!line.letters.empty()) line.letters.back().advance = letter.x - line.letters.back().x;
      line.letters.push_back(letter);
    }
    line.begin = line.letters.front().x;
    line.end = pen;
    line.runs_from_right = directions.RunsFromRight();
    m_story.lines.push_back(std::move(line));
  }

  // Whether it has codes that are neither letters of the story nor blanks
  bool HasCopies(const Element& text, int32_t position, const std::vector<bool>& are_letters) const {
    const Font& font = text.GetGState().GetFont();
    for (CharIterator code = text.GetCharIterator(); code != text.GetCharIteratorEnd(); code.Next()) {
      // A negative position turns into a huge number here and so counts as no letter.
      const auto place = static_cast<size_t>(position);
      if ((place >= are_letters.size() || !are_letters[place]) && !(font && IsBlankCode(font, code->char_code)))
        return true;
      position += code->bytes;
    }
    return false;
  }

  void ReadLooks() {
    std::vector<bool> are_letters;
    if (const auto last = std::ranges::max_element(m_text.positions); last != m_text.positions.end() && *last >= 0)
      are_letters.resize(static_cast<size_t>(*last) + 1);
    for (const int32_t position : m_text.positions)
      if (position >= 0) are_letters[static_cast<size_t>(position)] = true;
    NamelessGlyphs nameless;
    ShownText texts;
    texts.on_other = [this](const Element& element) {
      m_marks.Read(element);
      Rect box;
      const Element::Type type = element.GetType();
      if (!IsPaintingElement(element) || type == Element::e_form || !element.GetBBox(box)) return;
      m_story.drawings.push_back(box);
      if (type == Element::e_image || type == Element::e_inline_image) m_story.pictures.push_back(box);
    };
    texts.Read(m_story.page, [&](const Element& text, int32_t position) {
      m_marks.AddText(position);
      nameless.Read(text, position, are_letters);
      m_story.has_copies = m_story.has_copies || HasCopies(text, position, are_letters);
      const GState& state = text.GetGState();
      const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
      // The length on the page of one unit along the text, with the horizontal scale in percent.
      // With a matrix that doubles and a scale of 50 it is 1, so a font size of 12 stays 12 along
      // the line but is 24 across it.
      const double unit = std::hypot(place.m_a, place.m_b) * std::abs(state.GetHorizontalScale()) / 100;
      // An empty font stands for text that can't be edited: vertical writing here, and all text of
      // a damaged page below.
      const bool can_edit = state.GetFont() && state.GetFont().IsHorizontalMode();
      m_story.looks.push_back({position, can_edit ? state.GetFont() : Font(), std::abs(state.GetFontSize()) * unit,
                               state.GetCharSpacing() * unit,
                               std::abs(state.GetFontSize()) * std::hypot(place.m_c, place.m_d)});
    });
    nameless.PutInto(m_story);
    // Programs disagree on what such a page shows. Written anew, it would show what only this one finds there.
    m_story.is_damaged = HasDamagedData(m_story.page, texts.HasSkipped());
    if (m_story.is_damaged)
      for (Look& look : m_story.looks) look.font = Font();
  }

  MarkReader m_marks;
  Story& m_story;
  const PageText& m_text;
};

std::shared_ptr<const PageText> ReadText(const Page& page, uint32_t options) {
  Text::TextExtractor extractor;
  extractor.Begin(page, nullptr, options);
  return extractor.ShareText();
}

}  // namespace

std::shared_ptr<const PageText> ReadShownText(const Page& page) {
  return ReadText(page, Text::e_drawn_text | Text::e_drop_invisible);
}

std::shared_ptr<const PageText> ReadAllText(const Page& page) { return ReadText(page, Text::e_drawn_text); }

Story& GetStory(EditSession& session, uint32_t page, const PageText& text) {
  // A known story wins over the text that was passed in, so what was edited stays.
  if (Story* const known = session.FindStory(page)) return *known;
  auto story = std::make_unique<Story>();
  story->rules = session.text_rules;
  story->page = PDFDoc(RefPtr<SDF::Document>(&session.GetDocument())).GetPage(page);
  story->lacks_invisible = text.lacks_invisible;
  // The reader takes its marks from the page and looks at the rules, so both have to be set by
  // now.
  StoryReader(*story, text).Read();
  FindCovers(*story, session, page);
  // Handed over only when complete: if reading throws, the session is given nothing.
  return session.KeepStory(page, std::move(story));
}

Story& GetStory(EditSession& session, uint32_t page) {
  // Asked here as well, to spare extracting the text of a page that is known.
  if (Story* const known = session.FindStory(page)) return *known;
  // The extracted text is a temporary, which lives until the inner call has returned.
  return GetStory(session, page, *ReadShownText(PDFDoc(RefPtr<SDF::Document>(&session.GetDocument())).GetPage(page)));
}

}  // namespace qox::PDF::Editor
