// Commands that find text by its place on the page, and show it.
#include <algorithm>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/recognition/FrameItems.h"
#include "editor/story/edit/ParagraphEdits.h"
#include "editor/styles/StyleEntries.h"

namespace qox::PDF::Editor {
namespace {

// The boxes stand in the same order as the text's places, so an index into them is also an index
// into GetPlaces(). FindBetween, TextSelFromPoints and AlignParaText rely on that. The four
// corners are moved before the box is taken, because a move that turns the text changes which
// corners are outermost.
std::vector<Rect> ListBoxes(const Story& story, const Frame& frame, const FrameText& text, const PageItems& items) {
  const Matrix2D move = GetFrameMove(story, frame, items);
  std::vector<Rect> boxes;
  for (const TextPlace& place : text.GetPlaces()) {
    Quad quad = GetPlaceQuad(story, place);
    for (Point& corner : quad) move.Mult(&corner.x, &corner.y);
    boxes.push_back(BoxOf(quad));
  }
  return boxes;
}

// Edges count as inside, so a point on the edge that two boxes share lies in both, and a search
// from the front takes the earlier one.
bool Contains(const Rect& box, Point point) {
  return point.x >= box.x1 && point.x <= box.x2 && point.y >= box.y1 && point.y <= box.y2;
}

std::vector<Point> ReadPoints(CommandRun& run, const Matrix2D& from_view) {
  std::vector<Point> points;
  for (const pugi::xml_node node : run.command.children("Point")) {
    // A missing part is refused by name here, before GetNumber is asked for either of them.
    for (const char* const part : {"X", "Y"})
      if (!node.child(part))
        FailEdit(EditCode::read_failed, "Unable to read xml file, <%s> tag missing for <Point>", part);
    // The point is moved in place, through the reference that emplace_back returns, so the list
    // holds points of the page and not of the view.
    Point& point = points.emplace_back(Point{GetNumber(node.child("X")), GetNumber(node.child("Y"))});
    from_view.Mult(&point.x, &point.y);
  }
  if (points.empty()) FailEdit(EditCode::no_such_object, "Start point not supplied");
  return points;
}

const char* GetRequired(const CommandRun& run, const char* child) {
  if (!run.command.child(child))
    FailEdit(EditCode::syntax, "XML Parse Error: ,%s> missing for <%s>", child, run.command.attribute("Name").value());
  return run.command.child(child).child_value();
}

const Frame& FindFrameByNumber(CommandRun& run, Story& story, int number) {
  // Frames without a number get one before the search, since 0 means "none yet". The numbers come
  // from the session's styles, so the story has to be writable here.
  for (Frame& frame : story.frames)
    if (frame.id == 0) frame.id = run.document.GetSession().Styles().AddFrameId();
  const auto frame = std::ranges::find(story.frames, static_cast<uint32_t>(number), &Frame::id);
  // The cast above turns a negative number into a large one, -1 into 4294967295, so numbers below
  // 1 are refused whatever the search found.
  if (number <= 0 || frame == story.frames.end())
    FailEdit(EditCode::does_not_exist, "Unable to locate galley with id: %d for <AlignParaText>", number);
  return *frame;
}

// From the character in the first box to that in the second one. Without boxes, all text
TextSpan FindBetween(CommandRun& run, const std::vector<Rect>& boxes) {
  const pugi::xml_node first = run.command.child("StartRect"), second = run.command.child("EndRect");
  const Rect start = first ? GetRect(run, first, true) : Rect(), end = second ? GetRect(run, second, true) : Rect();
  // Two equal boxes choose the whole text. That covers a command with neither box, where both are
  // the default Rect.
  if (start.x1 == end.x1 && start.y1 == end.y1 && start.x2 == end.x2 && start.y2 == end.y2) return {0, boxes.size()};
  constexpr double kOff = 0.5;
  const auto is_near = [](double a, double b) { return std::abs(a - b) <= kOff; };
  const auto in_row = [&](const Rect& a, const Rect& b) { return is_near(a.y1, b.y1) && is_near(a.y2, b.y2); };
  // The start box may be wider than the character: its left edge has to fit within half a unit,
  // its right edge is a limit. A start from 100 to 130 takes a box from 100.3 to 106 in the same
  // row, as 0.3 is within 0.5 and 106 is below 130.5. The end box below works the other way round,
  // by its right edge.
  const auto from = std::ranges::find_if(boxes, [&](const Rect& box) {
    return in_row(box, start) && is_near(box.x1, start.x1) && box.x2 <= start.x2 + kOff;
  });
  const auto to = std::ranges::find_if(
      boxes, [&](const Rect& box) { return in_row(box, end) && is_near(box.x2, end.x2) && box.x1 >= end.x1 - kOff; });
  if (from == boxes.end() || to == boxes.end())
    FailEdit(EditCode::does_not_exist, "Unable to generate selection from galley id: %s and BBoxes for <AlignParaText>",
             run.command.child("GID").child_value());
  // The boxes may be given in either order. The span ends behind its last character, hence the 1:
  // characters 7 and 4 give the span from 4 to 8.
  const auto [a, b] = std::minmax(from, to);
  return {static_cast<size_t>(a - boxes.begin()), static_cast<size_t>(b - boxes.begin()) + 1};
}

}  // namespace

void DumpTextBox(CommandRun& run) { FrameEditor(run).Report(true); }

// Breaks and blanks only show in pictures whose own command asks for them: this one tells whether there is the frame.
void ShowInvisibles(CommandRun& run) { FrameEditor{run}; }

// Hands the three attributes back as they came, without looking at the document. If one of them is
// missing, the answer gets no OutputUndo and the command still succeeds.
void InsertUndo(CommandRun& run) {
  for (const char* const name : {"OID", "Pos", "GlyphCount"})
    if (!run.command.attribute(name)) return;
  pugi::xml_node undo = run.answer.append_child("OutputUndo");
  for (const char* const name : {"OID", "Pos", "GlyphCount"})
    SetAttribute(undo, name, run.command.attribute(name).value());
}

void TextSelFromPoints(CommandRun& run) {
  const int number = run.command.attribute("PageNum").as_int();
  if (number < 0) FailEdit(EditCode::type_check, "'PageNum'");
  // Callers count pages from 0, the session from 1: PageNum 2 is page 3 here. EncodeItemId below
  // gets the number from 0 again.
  run.page = static_cast<uint32_t>(number) + 1;
  EditSession& session = run.document.GetSession();
  const Story& story = GetStoryWithIds(session, run.page);
  const PageItems& items = session.Items(run.page);
  const std::vector<Point> points = ReadPoints(run, GetView(run, run.page).Inverse());
  const std::vector<std::optional<Quad>> quads = ListFrameQuads(story, items);
  // Goes from the last frame to the first, so where frames overlap the later one is taken. The
  // test comes before the decrement, which lets the unsigned index end at 0 without wrapping. The
  // first frame found around the start point settles the matter: when its text has no character
  // there, the frames below it are not tried.
  for (size_t i = quads.size(); i-- > 0;) {
    if (!quads[i] || !Contains(BoxOf(*quads[i]), points[0])) continue;
    const FrameText text(story, story.frames[i]);
    const std::vector<Rect> boxes = ListBoxes(story, story.frames[i], text, items);
    const auto find = [&](Point point) {
      return std::ranges::find_if(boxes, [point](const Rect& box) { return Contains(box, point); });
    };
    // A single point chooses the one character under it. Points after the second have no effect.
    const auto first = find(points[0]), last = find(points.size() > 1 ? points[1] : points[0]);
    if (first == boxes.end() || last == boxes.end())
      FailEdit(EditCode::no_such_object, "Unable to select text from points");
    pugi::xml_node found = run.answer.append_child("TextSelection");
    SetAttribute(found, "OID", EncodeItemId(run.page - 1, story.frames[i].item));
    // The second point may lie before the first. With characters 7 and 4, Pos is 4 and GlyphCount
    // is 4, as both ends count.
    SetAttribute(found, "Pos", std::to_string(std::min(first, last) - boxes.begin()));
    SetAttribute(found, "GlyphCount", std::to_string(std::abs(last - first) + 1));
    return;
  }
  FailEdit(EditCode::no_such_object, "No Galley contains start point");
}

// Checks the name of the alignment and the page before it fetches the story, so a wrong argument
// ends the command with no paragraph changed. Paragraphs that the span touches are aligned whole,
// even when it begins or ends in the middle of one.
void AlignParaText(CommandRun& run) {
  int32_t number = 0;
  StringRef(GetRequired(run, "GID")).Trim(" ").ParseInt32(&number);
  // Names are compared without regard to case, but the letters beside them are not
  // interchangeable: 'F' and 'f' are two different alignments.
  constexpr std::pair<const char*, char> kNames[] = {{"left", 'L'},    {"center", 'C'},     {"right", 'R'},
                                                     {"justify", 'F'}, {"justifyAll", 'A'}, {"justifyRight", 'f'}};
  const StringRef name = GetRequired(run, "Align");
  const auto* const known =
      std::ranges::find_if(kNames, [name](const auto& row) { return name.EqualsIgnoreCase(row.first); });
  // "auto" is what the paragraphs have already: their alignment is read from how they stand.
  if (known == std::end(kNames) && !name.EqualsIgnoreCase("auto"))
    FailEdit(EditCode::invalid_argument, "'%s' in tag Align", name.ToStdString().c_str());
  const int64_t page = GetPageNumber(run, "PageNum", 1);
  if (page < 1 || page > run.document.Get().GetPageCount())
    FailEdit(EditCode::does_not_exist, "Unable to load page for <AlignParaText>");
  run.page = static_cast<uint32_t>(page);
  EditSession& session = run.document.GetSession();
  Story& story = GetStoryWithIds(session, run.page);
  const Frame& frame = FindFrameByNumber(run, story, number);
  const FrameText text(story, frame);
  const TextSpan chosen = FindBetween(run, ListBoxes(story, frame, text, session.Items(run.page)));
  // Span indexes are places of the text, and a place knows its line, which leads to the paragraph.
  // The span's end is exclusive, so its last character is one before it.
  const size_t first = FindParagraph(story, text.GetPlaces()[chosen.begin].line),
               last = FindParagraph(story, text.GetPlaces()[chosen.end - 1].line);
  // For "auto" no row was found and the loop does nothing, but the text is still reflowed below.
  for (size_t i = first; i <= last && known != std::end(kNames); ++i) SetAlignment(story, i, known->second);
  Reflow(story, {.fitting = {.closest = kUsualClosest}},
         run.document.Get().GetDocument().Part<TypingTools>().GetDivider(session));
}

}  // namespace qox::PDF::Editor
