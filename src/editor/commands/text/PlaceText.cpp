// "Place Text": new frames of text, on one page or on many.
//
//   <Command Name="Place Text"><StartPage>1</StartPage><EndPage>3</EndPage>
//     <Rect><Left>72</Left><Top>720</Top><Right>300</Right><Bottom>600</Bottom></Rect>
//     <String>Draft</String><FontName>Helvetica</FontName><Size>12</Size><Align>Centre</Align></Command>
//
// Without a right and a bottom edge, the text begins at the point, or is centred on it, and breaks no lines.
#include <algorithm>
#include <cmath>
#include <iterator>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/objects/ObjectReport.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/commands/text/NewFrame.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/commands/text/TypingTools.h"
#include "editor/formats/MarkedText.h"
#include "editor/recognition/FrameItems.h"
#include "editor/story/edit/ParagraphEdits.h"
#include "editor/story/marks/FrameMarks.h"
#include "graphics/font/InstalledFonts.h"
#include "pdf/font/StandardFonts.h"

namespace qox::PDF::Editor {
namespace {

std::vector<TypedRun> ReadPlainText(CommandRun& run) {
  // The first of these elements that exists is taken, even if it is empty. Its paragraphs become
  // one run without wishes of its own, which Place completes from the frame.
  for (const char* const name : {"Contents", "String", "Text"})
    if (const pugi::xml_node node = run.command.child(name)) {
      std::u32string text;
      for (const MarkedParagraph& paragraph : ReadMarkedText(node))
        (text += text.empty() ? U"" : U"\n") += paragraph.GetText();
      return {{std::move(text)}};
    }
  FailEdit(EditCode::read_failed, "Unable to read xml file, <String> tag missing for <Text>");
}

std::string ReadFontName(CommandRun& run) {
  if (const pugi::xml_node name = run.command.child("FontName")) return GetText(name);
  const std::string file = GetText(run.command.child("FontFile"));
  if (file.empty())
    FailEdit(EditCode::read_failed, "Unable to read xml file, <FontName> and <FontFile> missing for <Text>");
  // "fonts/Sans.ttf" gives "Sans". Without a folder, npos + 1 is 0 and the whole text is kept;
  // without a dot, substr takes all that is left.
  const std::string name = file.substr(file.find_last_of("/\\") + 1);
  return name.substr(0, name.rfind('.'));
}

NewFrame ReadFrame(CommandRun& run) {
  NewFrame frame;
  if (!run.command.child("Rect")) FailEdit(EditCode::missing_key, "No rect specified for Insert Text Box");
  frame.box = GetRect(run, run.command.child("Rect"), false);
  frame.text = ReadPlainText(run);
  frame.font.name = ReadFontName(run);
  ReadWeight(run.command.child("FontWeight"), frame.font.is_bold, frame.font.is_italic);
  if (!run.command.child("Size")) FailEdit(EditCode::read_failed, "Unable to read xml file, <Size> missing for <Text>");
  frame.size = GetNumber(run.command.child("Size"));
  constexpr double kLargest = 10000;
  // The negation refuses a size that is not a number too.
  if (!(frame.size > 0 && frame.size <= kLargest)) FailEdit(EditCode::invalid_argument, "'%g' in tag Size", frame.size);
  // Black only if no paint was read. A paint without a colour space is kept and means that the
  // letters aren't filled.
  frame.fill = ReadPaint(run.command.child("FillColour")).value_or(Paint{ColorSpace::CreateDeviceGray(), ColorPt(0)});
  frame.stroke = ReadPaint(run.command.child("StrokeColour"));
  // A width counts only together with a stroke, and a negative one becomes 0.
  if (const pugi::xml_node width = run.command.child("LineWidth"); width && frame.stroke)
    frame.line_width = std::max(GetNumber(width), 0.);
  std::optional<Alignment> alignment;
  ReadKeyword(run.command.child("Align"), kAlignmentNames, alignment);
  frame.alignment = alignment.value_or(Alignment::left);
  constexpr Keyword<char> kPlaces[] = {{"Middle", 'M'}, {"Center", 'M'}, {"Centre", 'M'}, {"m", 'M'},
                                       {"c", 'M'},      {"Bottom", 'B'}, {"b", 'B'}};
  // Any spelling for the middle gives 'M' and for the bottom 'B'; without the element the frame
  // keeps its 'T'.
  ReadKeyword(run.command.child("Valign"), kPlaces, frame.place);
  // A TOID goes before an OID. Without either, id stays 0, and AddEmptyFrame takes a new one.
  const char* const id = run.command.attribute(run.command.attribute("TOID") ? "TOID" : "OID").value();
  if (*id) frame.id = DecodeItemId(id).id;
  return frame;
}

// Puts frames on one page.
class FramePlacer {
public:
  FramePlacer(CommandRun& run, uint32_t page)
      : m_run(run),
        m_session(run.document.GetSession()),
        m_tools(run.document.Get().GetDocument().Part<TypingTools>()),
        m_items(m_session.Items(page)),
        m_story(GetStoryWithIds(m_session, page)),
        m_to_page(GetView(run, page).Inverse()) {}

  // False: some letters are in no font.
  bool Place(const NewFrame& wanted) {
    // Has to come before AddEmptyFrame, which adds an item to the page.
    m_items.BeginChange();
    AddEmptyFrame(wanted);
    const Paragraph& paragraph = m_story.paragraphs.back();
    // The typist starts at letter 0 of the new, still empty line, with the paragraph's look as its
    // pattern.
    Typist typist(m_story, m_tools.GetFonts(m_session), paragraph.begin, 0, *paragraph.look, false);
    typist.Prepare(wanted.text);
    // A copy, as the frame is used again for the next page. What the run asks for itself wins; the
    // frame's font only fills the gaps.
    for (TypedRun run : wanted.text) {
      FontWish& font = run.style.font;
      if (font.name.empty()) font.name = wanted.font.name;
      if (!font.is_bold) font.is_bold = wanted.font.is_bold;
      if (!font.is_italic) font.is_italic = wanted.font.is_italic;
      typist.Type(run);
    }
    // Only after typing are all paragraphs of the frame there. The empty lines added here count in
    // SetRoom, and Reflow needs both the columns and the room.
    KeepColumns();
    SetRoom(wanted);
    Reflow(m_story, {}, m_tools.GetDivider(m_session));
    return !typist.HasMissing();
  }

  void Report(uint32_t page) {
    ObjectReport report(page, GetView(m_run, page));
    // Takes the last frame of the story, so it must follow Place directly.
    report.AddFrame(m_story, m_story.frames.back(), *ListFrameQuads(m_story, m_items).back());
    AddXML(m_run.answer, "Page", report.Take());
  }

private:
  // Along the lines of its text
  Rect GetRoom(const NewFrame& wanted) const {
    Rect box = wanted.box;
    if (wanted.IsPoint()) {
      constexpr double kWidth = 4, kHeight = 200;  // pages, so that no line breaks; and what callers expect
      // A page 612 wide gives 2448. Text centred on x = 300 then gets a column from 300 - 1224 =
      // -924 to 1524, whose middle is the point again. Text aligned right ends at the point, and
      // the box reaches down from it.
      const double width = kWidth * m_story.page.GetPageWidth(PageBox::media);
      const double before = wanted.alignment == Alignment::centre  ? width / 2
                            : wanted.alignment == Alignment::right ? width
                                                                   : 0;
      box = {box.x1 - before, box.y2 - kHeight, box.x1 - before + width, box.y2};
    }
    Quad quad = ToQuad(box, m_to_page);
    const Point along = GetDirection();
    // Turns the corners so that x runs along the lines and y across them, as the lines and columns
    // count. For a direction of (1, 0) nothing changes; for (0, 1), the point (x, y) becomes (y,
    // -x).
    for (Point& corner : quad) corner = {Dot(along, corner), Cross(along, corner)};
    return BoxOf(quad);
  }

  // Where the callers' x axis points on the page, so that text is upright in their view even if
  // the page is turned.
  Point GetDirection() const noexcept { return {m_to_page.m_a, m_to_page.m_b}; }

  PageItem& AddItem(const NewFrame& wanted) {
    // At the end of the order, so that it is drawn over what the page has.
    PageItem& item = m_items.Add(m_items.order.size(), nullptr, ItemKind::text);
    GStateImpl& state = item.state.Edit();
    // Without a fill, the state still gets a valid space; the render mode below keeps it from
    // showing.
    state.SetFillColorSpace(wanted.fill.space ? wanted.fill.space : ColorSpace::CreateDeviceGray());
    state.SetFillColor(wanted.fill.color);
    const bool is_filled = static_cast<bool>(wanted.fill.space), is_stroked = wanted.stroke && wanted.stroke->space;
    if (is_stroked) {
      state.SetStrokeColorSpace(wanted.stroke->space);
      state.SetStrokeColor(wanted.stroke->color);
      state.SetLineWidth(wanted.line_width);
    }
    // The text render modes of PDF: 0 fills, 1 strokes, 2 does both, and 3 shows nothing.
    state.SetTextRenderMode(is_filled ? (is_stroked ? 2 : 0) : is_stroked ? 1 : 3);
    item.quad = ToQuad(wanted.box, m_to_page);
    return item;
  }

  // Adds an item, a look, a line without letters, a paragraph and a frame, each at the end of its
  // list. The rest of the class relies on this frame being the last of the story.
  void AddEmptyFrame(const NewFrame& wanted) {
    const Rect room = GetRoom(wanted);
    // Tried with one plain letter. This comes before AddItem, so that a missing font leaves no
    // item without a frame.
    const LetterFont* const font = m_tools.GetFonts(m_session).Find({}, U"x", wanted.font);
    if (!font) FailEdit(EditCode::not_available, "Font %s not available", wanted.font.name.c_str());
    // The number of the item is part of the position. The look and the pattern letter below share
    // it, which ties typed letters to the colours of the item.
    const int32_t position = Letter::kPlaced + static_cast<int32_t>(AddItem(wanted).id);
    m_story.looks.push_back({position, font->font, wanted.size, 0, wanted.size});
    constexpr double kAscent = 0.8, kSpacing = 1.2, kBlank = 0.25;  // of the size
    // Taken before anything is added, so they are the numbers of the new line and paragraph.
    const auto line = static_cast<uint32_t>(m_story.lines.size()),
               paragraph = static_cast<uint32_t>(m_story.paragraphs.size());
    TextLine& first = m_story.lines.emplace_back();
    first.along = GetDirection();
    // The first baseline lies below the top edge: with the top at 720 and size 12, at 720 - 9.6 =
    // 710.4. The lines are then 14.4 apart and a blank is 3 wide.
    first.y = room.y2 - kAscent * wanted.size;
    first.begin = room.x1;
    first.end = room.x2;
    first.size = wanted.size;
    first.is_changed = first.is_moved = true;
    m_story.paragraphs.push_back({.begin = line,
                                  .end = line + 1,
                                  .alignment = wanted.alignment,
                                  .column = {room.x1, room.x2},
                                  .spacing = kSpacing * wanted.size,
                                  .blank = kBlank * wanted.size,
                                  .look = Letter{.unit = U'x', .position = position}});
    m_story.frames.push_back({.begin = paragraph,
                              .end = paragraph + 1,
                              .item = wanted.id ? wanted.id : m_items.TakeId(),
                              .place = wanted.place});
    m_story.is_changed = true;
  }

  // A paragraph of one line doesn't tell how wide its column is: with an empty one behind it, it does.
  void KeepColumns() {
    const Frame& frame = m_story.frames.back();
    const uint32_t first = m_story.paragraphs[frame.begin].begin;
    // The frame is the last one, so all lines from its first to the story's end are its own. They
    // are moved out and put back with the empty ones between them.
    std::vector<TextLine> lines(std::make_move_iterator(m_story.lines.begin() + first),
                                std::make_move_iterator(m_story.lines.end()));
    m_story.lines.resize(first);
    for (uint32_t i = frame.begin; i < frame.end; ++i) {
      Paragraph& paragraph = m_story.paragraphs[i];
      const auto begin = static_cast<uint32_t>(m_story.lines.size());
      // paragraph.begin and end are still the old numbers here and may be replaced only after this
      // loop. Two paragraphs of one line each, {10, 11} and {11, 12}, become {10, 12} and {12,
      // 14}.
      for (uint32_t line = paragraph.begin; line < paragraph.end; ++line)
        m_story.lines.push_back(std::move(lines[line - first]));
      // A copy of the last line, so that it keeps its direction, edges and size.
      TextLine empty = m_story.lines.back();
      empty.letters.clear();
      empty.is_changed = true;
      m_story.lines.push_back(std::move(empty));
      paragraph.begin = begin;
      paragraph.end = static_cast<uint32_t>(m_story.lines.size());
    }
  }

  // What the lines leave of the frame, as they stand before they are set
  void SetRoom(const NewFrame& wanted) {
    Frame& frame = m_story.frames.back();
    const uint32_t begin = m_story.paragraphs[frame.begin].begin;
    const double spacing = m_story.paragraphs[frame.begin].spacing;
    // Up to the story's end, since the frame is its last. The spacing of the first paragraph holds
    // for all lines.
    for (uint32_t i = begin + 1; i < m_story.lines.size(); ++i) {
      m_story.lines[i].y = m_story.lines[begin].y - spacing * (i - begin);
      m_story.lines[i].drop = spacing;
    }
    const Rect room = GetRoom(wanted);
    // For a box 120 high, size 12 and one line with its empty one 14.4 below, this leaves 120 - 12
    // - 14.4 = 93.6. It is negative if the text needs more than the frame has.
    frame.below = room.y2 - room.y1 - wanted.size - (m_story.lines[begin].y - m_story.lines.back().y);
  }

  // Members are initialised in this order: m_items and m_story are taken from m_session, which
  // therefore has to stay above them.
  CommandRun& m_run;
  EditSession& m_session;
  TypingTools& m_tools;
  PageItems& m_items;
  Story& m_story;
  const Matrix2D m_to_page;
};

}  // namespace

bool IsFontThere(CommandRun& run, const std::string& name) {
  // The 14 standard fonts count as there even if nothing is installed.
  if (FontChoice(run.document.Get().GetDocument()).HasFamily(name) || Fnt::GetBase14Index(name) != Font::e_null)
    return true;
  FontSupport::FontFaceInfo wanted = FontSupport::FontFaceInfo::FromName(name);
  wanted.request_flags = 0;  // none of another name
  return FontSupport::FindInstalledFont(wanted);
}

void RequireWholePage(CommandRun& run, uint32_t page) {
  if (!run.document.GetSession().Items(page).is_complete)
    FailEdit(EditCode::invalid_data, "Page %u is damaged and can't be changed", page);
}

bool PlaceFrame(CommandRun& run, uint32_t page, const NewFrame& frame) { return FramePlacer(run, page).Place(frame); }

void PlaceText(CommandRun& run) {
  const NewFrame frame = ReadFrame(run);
  const PageSteps pages = GetPageSteps(run);
  // An id names a single frame, so it can't go to one on each page.
  if (frame.id && pages.first < pages.last)
    FailEdit(EditCode::invalid_argument, "Cannot specify an OID for multiple pages");
  if (!IsFontThere(run, frame.font.name))
    FailEdit(EditCode::not_available, "Font %s not available", frame.font.name.c_str());
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step)
    RequireWholePage(run, page);  // all, or none
  bool has_all = true;
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) {
    // One for each page, as its items, story and matrix belong to that page.
    FramePlacer placer(run, page);
    // &= calls Place even after an earlier page has had missing letters; && would skip the
    // remaining pages.
    has_all &= placer.Place(frame);
    placer.Report(page);
  }
  if (has_all) return AddStatus(run.answer, "OK");
  // Missing characters are only a warning: the frames stay on their pages and are in the answer.
  run.Warn(EditCode::read_failed, "Some characters not available in the font " + frame.font.name);
}

}  // namespace qox::PDF::Editor
