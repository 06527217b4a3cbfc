/*
 * Carries the identity, box and growth of frames into marks and back. MakeMarks names the
 * paragraphs, then numbers and describes frame by frame; the marks of a frame's paragraphs share
 * one dictionary. SaveParagraphs stores the paragraph settings in the page under those names, so
 * it has to come after MakeMarks. In the other direction, ReadFrameSettings compares the box in
 * the mark with the text and keeps the difference as room around it. GetFrameBox measures for both
 * directions, in coordinates along the lines, and GetFrameQuad turns its result back to the page.
 */
#include "editor/story/marks/FrameMarks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/core/StringConcat.h"
#include "editor/story/marks/ParagraphStyles.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

constexpr char kFrameId[] = "ID", kFrameQuad[] = "Quad", kFrameScale[] = "TS", kPlace[] = "VAlign",
               kCanGrow[] = "CanGrow", kLeastHeight[] = "MinHeight", kStep[] = "GrowthStep", kMoves[] = "MoveObjects",
               kEmptyNext[] = "EmptyNext";
constexpr size_t kCorners[] = {3, 0, 2, 1};  // upper left, lower left, upper right, lower right
constexpr std::pair<char, const char*> kPlaces[] = {{'T', "Top"}, {'M', "Middle"}, {'B', "Bottom"}, {'F', "Full"}};

using FramesById = std::map<uint32_t, const Frame*>;

// The text of such a frame has gone back to the one before it, which tells of both from then on.
FramesById FindEmptyFrames(const Story& story) {
  // Holds pointers into story.frames, so that list must not grow or shrink while the map is in
  // use. Frames without a mark are left out, as no other frame can refer to them yet.
  FramesById frames;
  for (const Frame& frame : story.frames) {
    const bool has_text =
        std::any_of(story.lines.begin() + story.paragraphs[frame.begin].begin,
                    story.lines.begin() + story.paragraphs[frame.end - 1].end,
                    [](const TextLine& line) { return !std::ranges::all_of(line.letters, &Letter::IsBlank); });
    if (frame.mark && !has_text) frames.emplace(frame.id, &frame);
  }
  return frames;
}

// Starts from a copy of the known mark, which keeps entries that are not set here. NextID is one
// of them, and is read again below to find the frame that follows.
std::shared_ptr<const SDF::ObjHolder> DescribeFrame(const Story& story, const Frame& frame,
                                                    const FramesById& empty_frames, int depth = 0) {
  SDF::ObjHolder dictionary(frame.mark ? (*frame.mark)->Clone() : new SDF::Dict);
  dictionary->PutName("Type", kFrameType);
  dictionary->PutName("TagType", kObjectMark);
  dictionary->PutNumber(kFrameId, frame.id);
  Obj& corners = *dictionary->PutArray(kFrameQuad);
  const Quad quad = GetFrameQuad(story, frame);
  for (const size_t i : kCorners) {
    corners.PushBackNumber(quad[i].x);
    corners.PushBackNumber(quad[i].y);
  }
  // A missing scale reads as 1, so 1 is not written, and an old value has to go.
  if (frame.scale != 1)
    dictionary->PutNumber(kFrameScale, frame.scale);
  else
    dictionary->Erase(kFrameScale);
  // Top is written only over a place that the mark already has, so that an old Middle doesn't
  // outlive the change.
  if (frame.place != 'T' || SDF::FindName(dictionary.get(), kPlace))
    for (const auto& [place, name] : kPlaces)
      if (place == frame.place) dictionary->PutName(kPlace, name);
  if (frame.growth) {
    dictionary->PutBool(kCanGrow, true);
    dictionary->PutNumber(kLeastHeight, frame.growth->least_height);
    if (frame.growth->step > 0) dictionary->PutNumber(kStep, frame.growth->step);
    if (frame.growth->moves_objects) dictionary->PutBool(kMoves, true);
  }
  dictionary->PutBool("Overset", frame.is_overset);
  // The copy may still describe a frame that has text by now, so the entry is made anew or stays
  // away.
  dictionary->Erase(kEmptyNext);
  constexpr int kMostEmpty = 100;  // in one chain
  // Both pointers are into story.frames, so the comparison lets a chain run only towards later
  // frames: where 5 names 6 and 6 names 5 again, it ends at 6. The depth limits how far
  // dictionaries are nested.
  if (const auto next = empty_frames.find(ReadNextFrameId(*dictionary));
      next != empty_frames.end() && next->second > &frame && depth < kMostEmpty)
    dictionary->PutCopy(kEmptyNext, **DescribeFrame(story, *next->second, empty_frames, depth + 1));
  return std::make_shared<const SDF::ObjHolder>(std::move(dictionary));
}

// Fractions are cut off. NaN, negative numbers and those from 1e9 on give 0, which stands for no
// frame, and the cast stays within range.
uint32_t ToFrameId(double number) {
  constexpr double kMostFrames = 1e9;
  return number > 0 && number < kMostFrames ? static_cast<uint32_t>(number) : 0;
}

uint32_t ReadLink(const Obj& mark, const char* key) {
  const Obj* const id = SDF::FindNumber(&mark, key);
  return id ? ToFrameId(std::abs(id->GetNumber())) : 0;  // some writers negate it
}

// Only a real boolean counts; a number or a name in its place is off.
bool IsOn(const Obj& dictionary, const char* key) {
  const Obj* const value = SDF::FindLive(&dictionary, key);
  return value && value->IsBool() && value->GetBool();
}

void NameParagraphs(Story& story, uint32_t page) {
  // Names are looked up among the page's resources as well as in the story, since a paragraph
  // outside this story may have them. On page 3, with Para3-1 in use, the first nameless paragraph
  // becomes Para3-2. New names need not go into taken, as number never returns to an earlier
  // value.
  const Obj* const known = SDF::FindDict(story.page.FindInheritedAttribute(SDF::N::Resources), kParagraphType);
  std::set<std::string_view> taken;
  for (const Paragraph& paragraph : story.paragraphs) taken.insert(paragraph.name);
  uint32_t number = 1;
  for (Paragraph& paragraph : story.paragraphs)
    while (paragraph.name.empty()) {
      const std::string name = StringPrintf("%s%u-%u", kParagraphType, page, number++);
      if (!SDF::FindLive(known, name) && !taken.contains(name)) paragraph.name = name;
    }
}

}  // namespace

std::optional<Rect> ReadFrameBox(const Obj& dictionary, Point along) {
  const Obj* const numbers = SDF::FindArray(&dictionary, kFrameQuad);
  // Anything but exactly four pairs counts as damaged.
  if (!numbers || numbers->Size() != 2 * std::size(kCorners)) return {};
  Quad quad{};
  for (size_t i = 0; i < std::size(kCorners); ++i) {
    const Obj *const x = numbers->GetAt(2 * i), *const y = numbers->GetAt(2 * i + 1);
    if (!x->IsNumber() || !y->IsNumber()) return {};
    const Point corner{x->GetNumber(), y->GetNumber()};
    // Undoes the order in which DescribeFrame writes: the first pair in the array is corner 3 of
    // the quad. Turning each corner into the direction of the lines makes the box upright there,
    // even where text is rotated on the page.
    quad[kCorners[i]] = {Dot(along, corner), Cross(along, corner)};
  }
  return BoxOf(quad);
}

std::optional<uint32_t> ReadNextPage(const Obj& mark) {
  const Obj* const page = SDF::FindNumber(&mark, "NextPg");
  constexpr double kMostPages = 1e9;
  // Stated as a negated range so that NaN is turned down too. The number counts from 0 in the mark
  // and from 1 here: 1 gives 2.
  if (!page || !(page->GetNumber() >= 0 && page->GetNumber() < kMostPages)) return {};
  return static_cast<uint32_t>(page->GetNumber()) + 1;
}

const Obj* FindEmptyNext(const Obj& mark) { return SDF::FindDict(&mark, kEmptyNext); }

double ReadFrameScale(const Obj& mark) {
  const Obj* const scale = SDF::FindNumber(&mark, kFrameScale);
  constexpr double kSmallest = 0.05;
  // Accepts what lies between 0.05 and 20, both excluded, and takes the rest for 1.
  return scale && scale->GetNumber() > kSmallest && scale->GetNumber() < 1 / kSmallest ? scale->GetNumber() : 1;
}

uint32_t ReadFrameId(const Obj& mark) {
  const Obj* const id = SDF::FindNumber(&mark, kFrameId);
  return id ? ToFrameId(id->GetNumber()) : 0;
}

uint32_t ReadNextFrameId(const Obj& mark) { return ReadLink(mark, "NextID"); }
uint32_t ReadPreviousFrameId(const Obj& mark) { return ReadLink(mark, "PrevID"); }

Stretch ReadFrameEdges(const Obj& mark, const TextLine& line) {
  const std::optional<Rect> box = ReadFrameBox(mark, line.along);
  if (!box) return {};
  // Negated and swapped, a box from 100 to 500 becomes -500 to -100, so that begin is where
  // reading starts.
  return line.runs_from_right ? Stretch{-box->x2, -box->x1} : Stretch{box->x1, box->x2};
}

// Needs a frame with a mark, whose lines and paragraphs are already in the story, as the text is
// measured here.
void ReadFrameSettings(const Story& story, Frame& frame) {
  const Obj& mark = **frame.mark;
  if (const Obj* const place = SDF::FindName(&mark, kPlace))
    for (const auto& [code, name] : kPlaces)
      if (place->IsName(name)) frame.place = code;
  const Rect text = GetFrameBox(story, frame);
  const std::optional<Rect> box = ReadFrameBox(mark, story.lines[story.paragraphs[frame.begin].begin].along);
  constexpr double kOff = 0.5, kNothing = 0.05;
  // Somebody may have moved the text without its mark.
  if (box && box->x1 < text.x1 + kOff && box->x2 > text.x2 - kOff && box->y1 < text.y1 + kOff &&
      box->y2 > text.y2 - kOff) {
    // Text from 100 to 180 in a box from 90 to 200 gives 20 above and 10 below. Smaller
    // differences than kNothing count as rounding and leave the frame as it is.
    if (box->y2 - text.y2 > kNothing) frame.above = box->y2 - text.y2;
    if (text.y1 - box->y1 > kNothing) frame.below = text.y1 - box->y1;
    frame.edges = Stretch{box->x1, box->x2};
  }
  if (!IsOn(mark, kCanGrow)) return;
  // Zero, negative and infinite numbers are treated like missing ones.
  const auto read = [&mark](const char* key, double usual) {
    const Obj* const number = SDF::FindNumber(&mark, key);
    return number && number->GetNumber() > 0 && std::isfinite(number->GetNumber()) ? number->GetNumber() : usual;
  };
  // Without a least height, the frame never becomes lower than it is now.
  frame.growth =
      Growth{read(kLeastHeight, text.y2 - text.y1 + frame.above + frame.below), read(kStep, 0), IsOn(mark, kMoves)};
}

// Needs at least one paragraph with a line. A first baseline at 700 with size 10 and scale 1 puts
// the top at 710, and a last one at 660 puts the bottom at 658, before the room above and below is
// added.
Rect GetFrameBox(const Story& story, const Frame& frame) {
  const uint32_t begin = story.paragraphs[frame.begin].begin, end = story.paragraphs[frame.end - 1].end;
  const TextLine &first = story.lines[begin], &last = story.lines[end - 1];
  constexpr double kBelow = 0.2;  // of the size, under the last baseline
  Rect box{first.begin, last.y - kBelow * last.size * last.scale, first.end, first.y + first.size * first.scale};
  for (uint32_t i = frame.begin; i < frame.end; ++i) {
    const Stretch column = story.paragraphs[i].column;
    const bool is_mirrored = first.runs_from_right;
    box.x1 = std::min(box.x1, is_mirrored ? -column.end : column.begin);
    box.x2 = std::max(box.x2, is_mirrored ? -column.begin : column.end);
  }
  for (uint32_t i = begin; i < end; ++i) {
    box.x1 = std::min(box.x1, story.lines[i].begin);
    box.x2 = std::max(box.x2, story.lines[i].end);
  }
  // Edges can widen the box but not narrow it, so text that sticks out is still inside. They are
  // from left to right, unlike columns, and need no mirroring.
  if (frame.edges) {
    box.x1 = std::min(box.x1, frame.edges->begin);
    box.x2 = std::max(box.x2, frame.edges->end);
  }
  box.y1 -= frame.below;
  box.y2 += frame.above;
  return box;
}

Quad GetFrameQuad(const Story& story, const Frame& frame) {
  const Point along = story.lines[story.paragraphs[frame.begin].begin].along, up{-along.y, along.x};
  Quad quad = ToQuad(GetFrameBox(story, frame), {});
  // With lines along (0, 1), up is (-1, 0), and the corner (20, -10) of the box lands at (10, 20)
  // on the page.
  for (Point& corner : quad) corner = along * corner.x + up * corner.y;
  return quad;
}

std::vector<TextMark> MakeMarks(Story& story, StyleStore& styles, uint32_t page) {
  NameParagraphs(story, page);
  const FramesById empty_frames = FindEmptyFrames(story);
  std::vector<TextMark> marks;
  for (Frame& frame : story.frames) {
    // Has to come before the description, which contains the number.
    if (frame.id == 0) frame.id = styles.AddFrameId();
    const std::shared_ptr<const SDF::ObjHolder> mark = DescribeFrame(story, frame, empty_frames);
    for (uint32_t i = frame.begin; i < frame.end; ++i) marks.push_back({mark, story.paragraphs[i].name});
  }
  return marks;
}

void SaveParagraphs(const Story& story) {
  Obj& list = SDF::GetOrCreateDict(*story.page.GetResourceDict(), kParagraphType);
  std::set<std::string_view> saved;  // the first part of a paragraph tells how it is set
  for (const Frame& frame : story.frames) {
    const Rect box = GetFrameBox(story, frame);
    for (uint32_t i = frame.begin; i < frame.end; ++i) {
      const std::string& name = story.paragraphs[i].name;
      // Later parts with the same name are skipped, or they would replace what the first one has
      // stored.
      if (!saved.insert(name).second) continue;
      list.Put(name, MakeParagraphStyle(story, frame, box, i, SDF::FindDict(&list, name)));
    }
  }
}

}  // namespace qox::PDF::Editor
