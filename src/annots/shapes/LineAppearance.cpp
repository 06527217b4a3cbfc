// The appearance of a line: the line itself, its endings, leader lines and caption.
//
//      |                      |    leader lines
//   <--+------- 12 cm --------+-->
//      |                      |
//      *                      *    the points
#include <cmath>

#include "annots/PointArray.h"
#include "annots/shapes/Line.h"
#include "annots/shapes/LineEndings.h"
#include "annots/text/AppearanceText.h"
#include "annots/text/StyleLength.h"
#include "base/core/Exception.h"
#include "base/values/CSSStyle.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

namespace {

// The defaults stand for whatever the rich text does not declare, and for captions without rich
// text.
struct CaptionStyle {
  std::string font = "Helv";
  double size = 9, line_height = 9;
  ColorPt rgb;

  void Apply(StringRef declarations) {
    const CSSStyle style(declarations);
    const auto find = [&](const char* name) {
      const auto found = style.declarations.find(name);
      return found == style.declarations.end() ? StringRef() : StringRef(found->second);
    };
    // A font size also resets the line height, so line-height has to be read after it: a size of
    // 12 alone gives 12 and 12, with a line height of 14 it gives 12 and 14.
    if (const auto length = ReadLength(find("font-size"))) size = line_height = *length;
    if (!find("font-family").empty()) font = find("font-family").ToStdString();
    if (const auto length = ReadLength(find("line-height"))) line_height = *length;
    if (const CSSColor color = style.GetColor(); color.valid) rgb = color.components;
  }

  // What the first paragraph of rich text has, and the element around it.
  void Read(const std::string& rich_text) {
    constexpr std::string_view kStyle = "style=\"";
    const auto apply = [&](size_t at) {
      if (at == std::string::npos) return;
      at += kStyle.size();
      // When the closing quote is missing, the length becomes so large that substr takes the rest
      // of the text.
      Apply(rich_text.substr(at, rich_text.find('"', at) - at));
    };
    const size_t paragraph = rich_text.find("<p"), outer = rich_text.find(kStyle);
    if (paragraph == std::string::npos || outer > paragraph) return;
    // The outer element goes first, so that the paragraph's declarations replace its own and the
    // others carry over.
    apply(outer);
    apply(rich_text.find(kStyle, paragraph));
  }
};

// Where the line goes, and what is left out or added for the caption.
struct Course {
  Point start, end, way, across;
  // Between the points of the annotation; shortening the line for its endings does not change it.
  double length;
  // Set by DrawCaption, and meaningful only with has_gap.
  Point gap_start, gap_end;
  bool has_gap = false;
  bool has_outer_arrows = false;  // that point inwards, as there is no room between them
};

// Where the baseline of the caption is, seen from the line.
double PlaceCaption(const Line& line, const CaptionStyle& style, double width, double height, double border,
                    Course& course) {
  // The result is a distance across the line, negative below it. Besides returning it, this
  // decides whether the line is interrupted (has_gap) or its arrows move outside
  // (has_outer_arrows), so it must run before the line is drawn.
  const double h = line.GetTextHOffset(), v = line.GetTextVOffset(), leader = line.GetLeaderLineLength();
  const double extension = std::copysign(1., leader) * line.GetLeaderLineExtensionLength();
  constexpr double kDistance = 1.894;  // from the line
  const double lowered = v - 0.4 * height;
  if (line.GetCaptionPosition() == Line::e_top) {
    // Small offsets count as none. An offset of 10 gives 5.5, and so a baseline 7.394 above the
    // line.
    const double raised = std::abs(v) < 4 ? 0 : v - 4.5;
    // A thick border, or a caption at least as wide as the line, needs more distance: a border of
    // 5 adds 10.
    const bool is_thick = raised == 0 && (width >= course.length || border >= 4);
    return kDistance + raised + (is_thick ? 2 * border : 0);
  }
  // Measured in border widths, with thin borders counted as 1. A line of 200 with a caption of 100
  // has room 100 at a border of 1, but only 20 at a border of 5, which is too little for a gap.
  const double room = (course.length - width - 2 * std::abs(h)) / std::max(1., border);
  // The range of lowered keeps the gap for captions that the line would run through; one moved
  // clear of it leaves the line whole.
  if (width < course.length && room >= 26 && lowered <= 0 && lowered >= -style.size * kLineHeight) {
    // Extra line height shifts the baseline: a size of 9 with a line height of 11 adds 1, with a
    // line height of 14 it adds 0.5.
    const double more = std::ceil(std::max(0., style.line_height - style.size));
    course.has_gap = true;
    return lowered + (more <= 3 ? 0.5 * more : 3 - more / 2);
  }
  // A caption that was moved on purpose stays where its offsets put it, and the arrows stay
  // inside.
  if (v != 0 || h != 0) return lowered;
  const LineEnding ending = line.GetStartStyle();
  course.has_outer_arrows =
      ending == line.GetEndStyle() && (ending == LineEnding::open_arrow || ending == LineEnding::closed_arrow);
  // The caption goes to the side of the leader lines. With size 9, border 1 and no extension it
  // stands at 3.894, or at -9.106 when the leader length is negative.
  return kDistance + extension + (leader < 0 ? -style.size - 2 * border : 2 * border);
}

void DrawCaption(const Line& line, Course& course, AppearanceStream& appearance, double border, Rect& box) {
  // Trailing zero characters are dropped; if nothing remains, the course stays as it was and the
  // line is drawn whole.
  UString text = line.GetContents();
  while (!text.Empty() && text.Body().back() == 0) text.Body().pop_back();
  if (text.Empty()) return;
  CaptionStyle style;
  const SDF::Obj* const rich_text = SDF::FindLive(line.GetSDFObj(), N::RC);
  if (rich_text && rich_text->IsString()) style.Read(rich_text->GetUTF8String());
  const Font font = FindTextFont(appearance.GetDoc(), style.font, text);
  const std::vector<UString> lines = GetCaptionLines(text);
  const auto measure = [&](const UString& row) { return MeasureText(row, font, style.size).width; };
  double width = 0;
  for (const UString& row : lines) width = std::max(width, measure(row));
  double up = PlaceCaption(line, style, width, GetInkRange(text, font, style.size).top, border, course);
  // Of several lines, the middle, the last or the first one stands there.
  const double leading = std::max(style.line_height, style.size * kLineHeight);
  // From here on this is the baseline of the first row. With three rows and a leading of 12 it
  // rises by 12 at a gap, by 24 above the line and by 0 below it.
  up += static_cast<double>(lines.size() - 1) * leading * (course.has_gap ? 0.5 : up < 0 ? 0 : 1);

  const Point way = course.way, across = course.across, middle = MiddleOf(course.start, course.end);
  const double along = line.GetTextHOffset();
  // The group keeps the caption's fill colour and opacity from the line, which is drawn later into
  // the same appearance.
  appearance.writer.WriteElement(appearance.builder.CreateGroupBegin());
  GState& state = appearance.builder.Path().State();
  SetFillColor(state, style.rgb, 3);
  SetOpacity(line, state);
  appearance.writer.WriteElement(appearance.builder.CreateTextBegin(font, style.size));
  for (const UString& row : lines) {
    const double row_width = measure(row);
    const Point origin = middle + way * (along - row_width / 2) + across * up;
    Element& run = appearance.builder.CreateTextRunFromUString(row, font);
    // Turns the text along the line: for a line that runs straight up, way is (0, 1) and the
    // matrix begins 0 1 -1 0.
    run.SetTextMatrix({way.x, way.y, -way.y, way.x, origin.x, origin.y});
    appearance.writer.WriteElement(run);
    // The box takes in the four turned corners of the row, from a quarter of the size below the
    // baseline to a full size above it.
    for (const double x : {0., row_width})
      for (const double y : {-0.25 * style.size, style.size}) AddPoint(box, origin + way * x + across * y);
    up -= leading;
  }
  appearance.writer.WriteElement(appearance.builder.CreateTextEnd());
  appearance.writer.WriteElement(appearance.builder.CreateGroupEnd());
  if (!course.has_gap) return;
  // The gap follows the widest row and leaves one border width free on both sides: a caption of 40
  // with a border of 1 opens 21 to each side of its centre.
  course.gap_start = middle + way * (along - width / 2 - border);
  course.gap_end = middle + way * (along + width / 2 + border);
}

void DrawSegment(Point from, Point to, ShapePaint& paint, ElementBuilder& builder) {
  builder.PathBegin();
  builder.Path().MoveTo(from.x, from.y);
  builder.Path().LineTo(to.x, to.y);
  paint.Draw(builder.PathEnd(), true, false);
}

void DrawWithEndings(const Line& line, const Course& course, ShapePaint& paint, ElementBuilder& builder, Rect& box) {
  const Point start = course.start, end = course.end;
  Point from_start = end, from_end = start;  // where the two ends are seen from
  // The arrows sit at the ends but are seen from 20 units outside, so they point at each other.
  // Only the two tails are drawn, with nothing between the ends.
  if (course.has_outer_arrows) {
    constexpr double kTail = 20;
    from_start = start - course.way * kTail;
    from_end = end + course.way * kTail;
    DrawSegment(from_start, start, paint, builder);
    DrawSegment(from_end, end, paint, builder);
  } else if (course.has_gap) {
    DrawSegment(start, course.gap_start, paint, builder);
    DrawSegment(course.gap_end, end, paint, builder);
  } else {
    DrawSegment(start, end, paint, builder);
  }
  Join(box, DrawLineEnding(from_end, end, line.GetEndStyle(), paint, builder));
  Join(box, DrawLineEnding(from_start, start, line.GetStartStyle(), paint, builder));
}

}  // namespace

void RefreshLine(Annot annot, const RefreshOptions& options) {
  const Line line(annot.GetSDFObj());
  if (!SDF::FindLive(line.GetSDFObj(), N::L)) return;
  const Point start = line.GetStartPoint(), end = line.GetEndPoint();
  const double length = Length(end - start);
  // Without a colour or a length nothing is installed. The length test also fails for NaN and
  // keeps the division below from dividing by zero.
  if (!line.GetColorCompNum() || !(length > 1e-9)) return;
  // A unit vector and the same turned a quarter to the left: (1, 0) gives (0, 1). Distances along
  // and across the line are multiples of these.
  const Point way = (end - start) * (1 / length), across{-way.y, way.x};
  const double leader = line.GetLeaderLineLength(), side = leader < 0 ? -1 : 1;
  const double extension = side * line.GetLeaderLineExtensionLength();
  // The offset goes to the side of the leader lines: a length of -10 with an offset of 3 moves the
  // line by -13.
  const Point shift = across * (leader + side * line.GetLeaderLineOffset());
  Course course{start + shift, end + shift, way, across, length, {}, {}};
  Rect box = BoxAround({course.start});

  AppearanceStream appearance(annot, options);
  const double border = line.GetBorderStyle().width;
  // This comes before the line is drawn, as it settles the gap and the outer arrows that
  // DrawWithEndings follows.
  if (line.GetShowCaption()) DrawCaption(line, course, appearance, border, box);
  ShapePaint paint(line, appearance);
  // Copied before the ends are shortened, since the leader lines meet the full ends of the line.
  const Point leaders[] = {course.start, course.end};
  if (!line.GetShowCaption())
    ShortenForEndings(course.start, course.end, border, line.GetStartStyle(), line.GetEndStyle());
  DrawWithEndings(line, course, paint, appearance.builder, box);
  if (std::abs(leader) > 0.01 || std::abs(extension) > 0.01) {
    for (const Point at : leaders) {
      // With a length of 10, an offset of 3 and an extension of 2, the line lies 13 from the
      // points and each leader line runs from 3 to 15.
      const Point from = at - across * leader, to = at + across * extension;
      DrawSegment(from, to, paint, appearance.builder);
      Rect ink = BoxAround({from, to});
      ink.Inflate(border / 2, border / 2);
      Join(box, ink);
    }
  }
  appearance.Install(box, box);
}

}  // namespace qox::PDF
