#include "editor/story/marks/FrameMarks.h"

#include <algorithm>
#include <set>

#include "base/core/StringConcat.h"
#include "editor/styles/StyleEntries.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

const char* GetAlignName(Alignment alignment) {
  constexpr char kCodes[] = {'L', 'C', 'R', 'F'};
  return AlignToName(kCodes[static_cast<size_t>(alignment)]);
}

std::shared_ptr<const SDF::ObjHolder> DescribeFrame(const Story& story, const Frame& frame) {
  SDF::ObjHolder dictionary(new SDF::Dict);
  dictionary->PutName("Type", kFrameType);
  dictionary->PutName("TagType", kObjectMark);
  dictionary->PutNumber(kFrameId, frame.id);
  Obj& corners = *dictionary->PutArray(kFrameQuad);
  const Quad quad = GetFrameQuad(story, frame);
  for (const size_t i : {3, 0, 2, 1}) {  // upper left, lower left, upper right, lower right
    corners.PushBackNumber(quad[i].x);
    corners.PushBackNumber(quad[i].y);
  }
  if (frame.scale != 1) dictionary->PutNumber(kFrameScale, frame.scale);
  dictionary->PutBool("Overset", frame.is_overset);
  return std::make_shared<const SDF::ObjHolder>(std::move(dictionary));
}

void NameParagraphs(Story& story, uint32_t page) {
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
  return box;
}

Quad GetFrameQuad(const Story& story, const Frame& frame) {
  const Point along = story.lines[story.paragraphs[frame.begin].begin].along, up{-along.y, along.x};
  Quad quad = ToQuad(GetFrameBox(story, frame), {});
  for (Point& corner : quad) corner = along * corner.x + up * corner.y;
  return quad;
}

std::vector<TextMark> MakeMarks(Story& story, StyleStore& styles, uint32_t page) {
  NameParagraphs(story, page);
  struct Place {
    int32_t position;
    uint32_t paragraph, frame;
  };
  std::vector<Place> places;
  std::vector<std::shared_ptr<const SDF::ObjHolder>> frames;
  for (uint32_t i = 0; i < story.frames.size(); ++i) {
    Frame& frame = story.frames[i];
    if (frame.id == 0) frame.id = styles.AddFrameId();
    frames.push_back(DescribeFrame(story, frame));
    for (uint32_t paragraph = frame.begin; paragraph < frame.end; ++paragraph)
      for (uint32_t line = story.paragraphs[paragraph].begin; line < story.paragraphs[paragraph].end; ++line)
        for (const Letter& letter : story.lines[line].letters)
          if (!letter.IsBlank()) places.push_back({letter.position, paragraph, i});
  }
  std::ranges::stable_sort(places, {}, &Place::position);
  std::vector<TextMark> marks;
  const Place* last = nullptr;
  for (const Place& place : places) {
    if (last && last->paragraph == place.paragraph) continue;
    marks.push_back({place.position, frames[place.frame], story.paragraphs[place.paragraph].name});
    last = &place;
  }
  return marks;
}

void SaveParagraphs(const Story& story) {
  Obj& list = SDF::GetOrCreateDict(*story.page.GetResourceDict(), kParagraphType);
  for (const Frame& frame : story.frames) {
    const Rect box = GetFrameBox(story, frame);
    for (uint32_t i = frame.begin; i < frame.end; ++i) {
      const Paragraph& paragraph = story.paragraphs[i];
      const bool is_mirrored = story.lines[paragraph.begin].runs_from_right;
      Obj& style = *list.PutDict(paragraph.name);
      style.PutName("Type", kParagraphType);
      style.PutName(kTextAlign, GetAlignName(paragraph.alignment));
      style.PutNumber(kStartIndent, paragraph.column.begin - (is_mirrored ? -box.x2 : box.x1));
      style.PutNumber(kEndIndent, (is_mirrored ? -box.x1 : box.x2) - paragraph.column.end);
      style.PutName("LeadingMode", "Exactly");
      style.PutNumber("Leading", paragraph.spacing);
    }
  }
}

}  // namespace qox::PDF::Editor
