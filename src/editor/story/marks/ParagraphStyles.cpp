/*
 * Translates between the settings of paragraphs in a story and their style dictionaries.
 * MakeParagraphStyle measures lines and letters and writes what it finds, ApplyParagraphStyle
 * takes a stored style over into the paragraph and its letters, and SetParagraphEntry changes a
 * single entry and moves the lines to match. Such entries are also kept with the paragraph, and
 * MakeParagraphStyle lays them over the old style before it adds its measurements. Indents and tab
 * places count from the edges of the frame in the direction of reading, which is why the edges are
 * mirrored for lines that run from the right.
 */
#include "editor/story/marks/ParagraphStyles.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "editor/story/edit/ParagraphEdits.h"
#include "editor/story/marks/FrameMarks.h"
#include "editor/styles/StyleEntries.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

constexpr char kTextAlign[] = "TextAlign", kStartIndent[] = "StartIndent", kEndIndent[] = "EndIndent",
               kLeastSqueeze[] = "MinWordSqueeze", kMostSqueeze[] = "MaxWordSqueeze", kTabs[] = "Tabs",
               kPlace[] = "Pos", kLeader[] = "TabLeader", kTextIndent[] = "TextIndent", kSpaceBehind[] = "SpaceAfter",
               kTracking[] = "FitCharSpace";
constexpr std::string_view kAlignments = "LCRF";  // as Alignment has them

// ApplyParagraphStyle tries the types in this order and stops at the first that fits, so the plain
// tab has to stay last. Each gap that a tab can have needs an entry, as MakeParagraphStyle uses
// the one it finds without a check.
constexpr std::pair<Gap, const char*> kTabTypes[] = {{Gap::right_tab, "Right"},
                                                     {Gap::decimal_tab, "Decimal"},
                                                     {Gap::centre_tab, "Center"},
                                                     {Gap::tab, "Left"}};  // also those of other types

struct TabStop {
  double place;
  Gap gap;
  char32_t leader = 0;
};

Gap ReadTabType(const Obj& stop) {
  for (const auto& [gap, type] : kTabTypes)
    if (SDF::HasName(&stop, "Type", type)) return gap;
  return Gap::tab;
}

std::vector<TabStop> FindStops(const Story& story, const Paragraph& paragraph) {
  std::vector<TabStop> stops;
  const auto add = [&stops](const TabStop& stop) {
    constexpr double kSame = 0.5;
    const auto is_same = [&stop](const TabStop& one) { return std::abs(one.place - stop.place) < kSame; };
    // Lines of one paragraph share their stops: places at 100 and 100.3 are one, and the first
    // that was seen stays.
    if (std::ranges::none_of(stops, is_same)) stops.push_back(stop);
  };
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    const TextLine& line = story.lines[i];
    // Stops are collected only from lines that run from the left.
    if (line.runs_from_right) continue;
    for (const Letter& letter : line.letters)
      if (letter.IsTab()) add({letter.GetStop(), letter.gap});
    // A leader counts as a tab with dots whose stop is the end of the line.
    if (const auto [begin, end] = line.FindLeader(); begin != end) add({line.end, Gap::right_tab, U'.'});
  }
  return stops;
}

// How far the next paragraph stands off, beyond the distance of lines
double GetSpaceBehind(const Story& story, const Frame& frame, uint32_t number) {
  // The last paragraph of a frame has none behind it there to measure the distance to.
  if (number + 1 >= frame.end) return 0;
  const Paragraph &paragraph = story.paragraphs[number], &next = story.paragraphs[number + 1];
  // A drop of 18 at a spacing of 12 gives 6. One that is smaller than the spacing gives 0.
  return next.begin < next.end ? std::max(story.lines[next.begin].drop - paragraph.spacing, 0.) : 0;
}

// On the page. 0 when lines differ, as those do that are stretched without blanks.
double GetTracking(const Story& story, const Paragraph& paragraph) {
  double found = 0;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    const double own = story.lines[i].tracking * story.lines[i].scale;
    constexpr double kSame = 1e-4;
    // Lines without tracking don't count: 0.2, 0 and 0.2 give 0.2, while 0.2 and 0.3 give 0.
    if (own != 0 && found != 0 && std::abs(own - found) > kSame) return 0;
    if (own != 0) found = own;
  }
  return found;
}

// Letters get the places that they would have without it. Text that no edit has reached has none.
void TakeOutTracking(Story& story, TextLine& line, double tracking) {
  const auto is_tracked = [&](const Letter& letter) {
    // The look that applies to a letter is the last one that begins at or before its position,
    // which needs looks in that order.
    const auto next = std::ranges::upper_bound(story.looks, letter.position, {}, &Look::position);
    if (letter.IsBlank() || next == story.looks.begin()) return false;
    Look& look = next[-1];
    constexpr double kSame = 0.1;
    // The first letter to reach a look moves the tracking out of its spacing: with a tracking of
    // 0.5, a spacing of 0.52 becomes 0.02. Later letters find it set already, so it is not
    // subtracted twice. A spacing that is off by a tenth or more has another reason and stays.
    if (look.tracking == 0 && std::abs(look.spacing - tracking) < kSame * std::abs(tracking)) {
      look.tracking = tracking;
      look.spacing -= tracking;
    }
    return look.tracking != 0;
  };
  bool was_tracked = false;
  for (size_t i = 0; i < line.letters.size(); ++i) {
    Letter& letter = line.letters[i];
    // Blanks have no look of their own to ask and go with the letter before them.
    if (!letter.IsBlank()) was_tracked = is_tracked(letter);
    if (!was_tracked) continue;
    // From units of the page to those of the line; GetTracking multiplies by the scale again.
    line.tracking = tracking / line.scale;
    // The spacing behind a word is in the blank that follows.
    const bool is_last = i + 1 == line.letters.size();
    // Letters that share a position come from one code, which was spaced once, so only the last of
    // them gives the spacing back.
    const bool ends_code = letter.IsBlank() || (!is_last && line.letters[i + 1].position != letter.position);
    const bool ends_word = !letter.IsBlank() && (is_last || line.letters[i + 1].IsBlank());
    // In "ab c", the a and the blank become narrower, while b keeps its advance, as does the last
    // letter of the line.
    if (ends_code && !ends_word && !letter.IsTab()) letter.advance -= line.tracking;
  }
}

double FindIndent(const Story& story, const Paragraph& paragraph) {  // of the first line
  // A single line has nothing to compare with, and centred or right-aligned lines don't begin at a
  // common edge.
  if (paragraph.end - paragraph.begin < 2 || paragraph.alignment == Alignment::centre ||
      paragraph.alignment == Alignment::right)
    return 0;
  // First and second lines that begin at 120 and 100 give 20; the other way round it is -20, a
  // hanging indent.
  return story.lines[paragraph.begin].GetStretch().begin - story.lines[paragraph.begin + 1].GetStretch().begin;
}

// Whether somebody wants the last line to be as long as the others
bool IsWhole(const Obj& style) {
  const Obj* const align = SDF::FindName(&style, kTextAlign);
  return align && AlignFromName(align->GetName()) == 'A';
}

}  // namespace

SDF::ObjHolder MakeParagraphStyle(const Story& story, const Frame& frame, const Rect& box, uint32_t number,
                                  const Obj* old) {
  // The style is built in layers, each over the one before: the old dictionary, the entries that
  // were set on the paragraph, and the measurements.
  const Paragraph& paragraph = story.paragraphs[number];
  const Stretch edges =
      story.lines[paragraph.begin].runs_from_right ? Stretch{-box.x2, -box.x1} : Stretch{box.x1, box.x2};
  SDF::ObjHolder style(new SDF::Dict);
  if (old)
    for (const SDF::DictEntry entry : old->Entries()) style->PutCopy(*entry.key, *entry.value);
  // These are written below only when there is something to write, so old values would otherwise
  // stay. Erasing comes before the paragraph's entries are copied, so that one of those can hold
  // where nothing is measured, such as TextIndent on a single line.
  for (const char* const key : {kTextIndent, kSpaceBehind, kTabs, kTracking}) style->Erase(key);
  if (paragraph.entries)
    for (const SDF::DictEntry entry : (*paragraph.entries)->Entries()) style->PutCopy(*entry.key, *entry.value);
  style->PutName("Type", kParagraphType);
  char align = kAlignments[static_cast<size_t>(paragraph.alignment)];
  // IsWhole looks at the alignment that the earlier layers have left in the style, so this has to
  // come before TextAlign is written.
  if (paragraph.alignment == Alignment::full) align = paragraph.ends_at_far ? 'f' : IsWhole(*style) ? 'A' : 'F';
  style->PutName(kTextAlign, AlignToName(align));
  // With edges at 100 and 500, a column from 120 to 470 has indents of 20 and 30.
  style->PutNumber(kStartIndent, paragraph.column.begin - edges.begin);
  style->PutNumber(kEndIndent, edges.end - paragraph.column.end);
  if (const double indent = FindIndent(story, paragraph); indent != 0) style->PutNumber(kTextIndent, indent);
  style->PutName("LeadingMode", "Exactly");
  style->PutNumber("Leading", paragraph.spacing);
  if (const double space = GetSpaceBehind(story, frame, number); space > 0) style->PutNumber(kSpaceBehind, space);
  if (paragraph.alignment == Alignment::full) {
    style->PutNumber(kLeastSqueeze, paragraph.least_blank);
    style->PutNumber(kMostSqueeze, paragraph.most_blank);
  }
  if (const double tracking = GetTracking(story, paragraph); tracking != 0) style->PutNumber(kTracking, tracking);
  const std::vector<TabStop> stops = FindStops(story, paragraph);
  Obj* const tabs = stops.empty() ? nullptr : style->PutArray(kTabs);
  for (const TabStop& stop : stops) {
    Obj& tab = *tabs->PushBackDict();
    tab.PutName("Type", std::ranges::find(kTabTypes, stop.gap, &std::pair<Gap, const char*>::first)->second);
    // ApplyParagraphStyle adds the edge of the frame again.
    tab.PutNumber(kPlace, stop.place - edges.begin);
    if (stop.leader != 0) tab.PutNumber(kLeader, stop.leader);
  }
  return style;
}

void SetParagraphEntry(Story& story, size_t number, const std::string& key, const Obj& value) {
  Paragraph& paragraph = story.paragraphs[number];
  Frame& frame = story.frames[FindFrameOf(story, number)];
  // Changes a clone, as paragraphs that DivideParagraph has copied share the same dictionary.
  SDF::ObjHolder entries(paragraph.entries ? (*paragraph.entries)->Clone() : new SDF::Dict);
  entries->PutCopy(key, value);
  // Read while entries still has its content, which is moved away in the next step. LeadingMode
  // has to be set before Leading to count for it.
  const bool is_factor = SDF::HasName(entries.get(), "LeadingMode", "Auto");  // of the size
  paragraph.entries = std::make_shared<const SDF::ObjHolder>(std::move(entries));
  story.is_changed = true;
  if (key == kTextAlign && value.IsName()) return SetAlignment(story, number, AlignFromName(value.GetName()));
  // Entries that are no numbers are kept for the style but move nothing.
  if (!value.IsNumber()) return;

  const Rect box = GetFrameBox(story, frame);
  // Holds the edges of the frame where they are now. Otherwise they would follow the lines that
  // are about to move, and the indent would be measured from another place afterwards.
  frame.edges = Stretch{box.x1, box.x2};
  const double wanted = value.GetNumber();
  const std::span lines(&story.lines[paragraph.begin], paragraph.end - paragraph.begin);
  const Stretch edges = lines[0].runs_from_right ? Stretch{-box.x2, -box.x1} : Stretch{box.x1, box.x2};
  // Moves the side where reading starts, which is the end of a line that runs from the right.
  const auto move = [](TextLine& line, double by) { (line.runs_from_right ? line.end : line.begin) += by; };
  if (key == kStartIndent) {
    // All lines move by the same distance, which keeps the indent of the first one: from an edge
    // at 100, a wanted 30 moves a column at 110 by 20 to 130.
    const double by = edges.begin + wanted - paragraph.column.begin;
    paragraph.column.begin += by;
    for (TextLine& line : lines) move(line, line.runs_from_right ? -by : by);
  } else if (key == kEndIndent) {
    paragraph.column.end = edges.end - wanted;
    for (TextLine& line : lines)
      (line.runs_from_right ? line.begin : line.end) = (line.runs_from_right ? -1 : 1) * paragraph.column.end;
  } else if (key == kTextIndent) {
    // Only the difference is added: in a paragraph of several lines, 20 wanted and 15 present move
    // the first line by 5.
    const double by = wanted - (lines.size() > 1 ? FindIndent(story, paragraph) : 0);
    move(lines[0], lines[0].runs_from_right ? -by : by);
  } else if (key == "Leading" && wanted > 0) {
    // As a factor, 1.2 at a size of 10 gives 12.
    paragraph.spacing = is_factor ? wanted * lines[0].size : wanted;
    // The drop of the first line is its distance from the paragraph before, so it stays.
    for (TextLine& line : lines.subspan(1)) line.drop = paragraph.spacing;
    frame.is_regrouped = true;
  } else if (key == kSpaceBehind && number + 1 < frame.end) {
    // The space is kept in the drop of the next paragraph's first line, where GetSpaceBehind finds
    // it: 6 behind a spacing of 12 makes it 18.
    story.lines[paragraph.end].drop = paragraph.spacing + wanted;
    frame.is_regrouped = true;
  } else {
    // Nothing here depends on the other keys, so the lines need not be set again.
    return;
  }
  for (TextLine& line : lines) line.is_changed = true;
}

void ApplyParagraphStyle(const Obj& style, const Stretch& frame, Paragraph& paragraph, Story& story) {
  std::vector<TextLine>& lines = story.lines;
  if (const Obj* const align = SDF::FindName(&style, kTextAlign)) {
    const char name = AlignFromName(align->GetName());
    paragraph.ends_at_far = name == 'f';
    // Only ever switched on here, so a paragraph already known to go on stays so.
    paragraph.goes_on |= name == 'A';
    // 'f' and 'A' are kinds of full alignment. A name that gives no known code leaves the
    // alignment as it was.
    if (const size_t code = kAlignments.find(name == 'f' || name == 'A' ? 'F' : name); code != kAlignments.npos)
      paragraph.alignment = static_cast<Alignment>(code);
  }
  const auto read = [&style](const char* key, double least, double most, double& value) {
    const Obj* const number = SDF::FindNumber(&style, key);
    // Numbers out of range are ignored rather than clamped, so the value from before stays.
    if (number && number->GetNumber() >= least && number->GetNumber() <= most) value = number->GetNumber();
  };
  read(kLeastSqueeze, 0.3, 1, paragraph.least_blank);
  read(kMostSqueeze, 1, 5, paragraph.most_blank);
  double tracking = 0;
  read(kTracking, -10, 10, tracking);
  if (tracking != 0)
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) TakeOutTracking(story, lines[i], tracking);
  const Obj *const start = SDF::FindNumber(&style, kStartIndent), *const last = SDF::FindNumber(&style, kEndIndent);
  // Without edges, as when the mark has no usable box, there is nothing to measure indents and
  // tabs from. Alignment and tracking don't need them and are done by now.
  if (!(frame.end > frame.begin)) return;
  // The column may become wider than the text suggests but not narrower: in a frame that begins at
  // 100, an indent of 20 and a column measured at 118 give 118.
  if (start && last)
    paragraph.column = {std::min(frame.begin + start->GetNumber(), paragraph.column.begin),
                        std::max(frame.end - last->GetNumber(), paragraph.column.end)};
  const Obj* const tabs = SDF::FindArray(&style, kTabs);
  if (!tabs) return;
  // Text that has no room at its stop stands behind it.
  const auto find = [&](double from, double to, Gap gap) {
    std::optional<double> found;
    for (size_t i = 0; i < tabs->Size(); ++i) {
      const Obj* const stop = SDF::FindNumber(tabs->GetAt(i), kPlace);
      if (!stop || ReadTabType(*tabs->GetAt(i)) != gap) continue;
      const double place = frame.begin + stop->GetNumber();
      constexpr double kOff = 0.5;
      // Of several stops in reach, the farthest one counts.
      if (place > from - kOff && place < to + kOff) found = std::max(found.value_or(place), place);
    }
    return found;
  };
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    std::vector<Letter>& letters = lines[i].letters;
    // A tab at the very end is left out, as no text follows that could show its stop.
    for (size_t k = 0; k + 1 < letters.size() && !lines[i].runs_from_right; ++k) {
      if (!letters[k].IsTab()) continue;
      const auto next = std::find_if(letters.begin() + static_cast<ptrdiff_t>(k) + 1, letters.end(),
                                     [](const Letter& letter) { return letter.IsTab(); });
      const double begin = letters[k + 1].x, end = next == letters.end() ? lines[i].end : next->x;
      const std::span text(letters.begin() + static_cast<ptrdiff_t>(k) + 1, next);
      for (const auto& [gap, type] : kTabTypes) {
        // The point of the text that belongs on the stop: with a share of 0.5, text from 200 to
        // 260 is measured at 230.
        const double place = begin + GetShareBeforeStop(gap, text) * (end - begin);
        // Text behind a plain tab may have overrun its stop, so all the way from the first letter
        // is searched. Other types have to match at the place itself.
        const std::optional<double> stop = find(gap == Gap::tab ? letters.front().x : place, place, gap);
        if (!stop) continue;
        // The type found replaces the one assumed so far, and the letter takes the exact place of
        // the stop; without a match, both stay.
        letters[k].gap = gap;
        letters[k].origin.x = *stop;
        break;
      }
    }
  }
}

}  // namespace qox::PDF::Editor
