/*
 * Works out which part of a page a picture shows and how many pixels it gets. GetPictureArea takes
 * the area and the scale from a paragraph, if one is named, or else from the tags for boxes and
 * sizes. It then cuts the area to the paper and rounds the size in pixels. Areas stay in the
 * coordinates that callers see until the view is undone for PictureArea::box.
 */
#include "editor/commands/render/PictureArea.h"

#include <algorithm>
#include <cmath>

#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/fonts/EditFonts.h"
#include "editor/recognition/Stories.h"
#include "editor/translate/ParagraphId.h"

namespace qox::PDF::Editor {
namespace {

struct PictureScale {
  double x, y;  // pixels of a point
};

struct WantedArea {
  Rect seen;
  PictureScale scale;
};

double GetSize(pugi::xml_node node) {
  const double size = GetNumber(node);
  // Written so that NaN fails as well. Fractions are dropped afterwards: 800.7 becomes 800.
  if (!(size >= 1)) FailEdit(EditCode::invalid_argument, "0 %s in render", *node.name() == 'W' ? "width" : "height");
  return std::trunc(size);
}

// Some callers write factors, others hundredths.
double GetFactor(double scale) {
  constexpr double kLargestFactor = 10;
  // 2 stays 2 and 150 becomes 1.5. The border itself is a factor: 10 is tenfold, while 11 means
  // 0.11.
  return scale > kLargestFactor ? scale / 100 : scale;
}

// Width and Height win over Scale and DPI. DPI multiplies a plain Scale, but has no say where
// ScaleMode gives the pixels of a side.
PictureScale GetScale(pugi::xml_node command, double width, double height) {
  const pugi::xml_node across = command.child("Width"), upright = command.child("Height"),
                       scale = command.child("Scale");
  if (across || upright) {
    const double columns = across ? GetSize(across) : 0, rows = upright ? GetSize(upright) : 0;
    // A side that isn't given counts as 0 and so has the scale 0, which lets the larger one be
    // that of the other side.
    const double x = columns / width, y = rows / height, larger = std::max(x, y);
    if (across && upright && command.child("Stretch")) return {x, y};
    // Sizes that callers rounded themselves should come out exactly. For 612 by 792 points, 100 by
    // 129 pixels gives scales of 0.1634 and 0.1629, and the larger still rounds to both numbers.
    // 800 by 600 doesn't fit like that, so the smaller scale, 0.758, makes it 464 by 600.
    const bool fits =
        !across || !upright || (std::round(larger * width) == columns && std::round(larger * height) == rows);
    const double both = fits ? larger : std::min(x, y);
    return {both, both};
  }
  const double dpi = command.child("DPI") ? GetNumber(command.child("DPI")) : 72;
  if (!(dpi > 0)) FailEdit(EditCode::invalid_argument, "'%s' in tag DPI", GetText(command.child("DPI")).c_str());
  if (!scale) return {dpi / 72, dpi / 72};
  const double value = GetNumber(scale);
  if (!(value > 0)) FailEdit(EditCode::invalid_argument, "'%s' in tag Scale", GetText(scale).c_str());
  const StringRef mode = scale.attribute("ScaleMode").value();
  // The value is the length of the side in whole pixels: 800 for a width of 400 points gives a
  // scale of 2.
  const auto fit = [value](double side) { return PictureScale{std::trunc(value) / side, std::trunc(value) / side}; };
  if (mode.EqualsIgnoreCase("width")) return fit(width);
  if (mode.EqualsIgnoreCase("height")) return fit(height);
  if (mode.EqualsIgnoreCase("max")) return fit(std::max(width, height));
  // Scale 2 at 144 DPI gives 4 pixels for each point.
  return {GetFactor(value) * dpi / 72, GetFactor(value) * dpi / 72};
}

ParagraphPlace GetParagraph(pugi::xml_node node) {
  const std::string text = GetText(node);
  const std::optional<ParagraphPlace> place = ReadParagraphId(StringRef(text).Trim(" \t\n"));
  // Paragraphs count from 1, and GetParagraphArea subtracts 1 for the index, so 0 has to be
  // refused here.
  if (!place || place->paragraph == 0) FailEdit(EditCode::invalid_argument, "'%s' in tag ParaID", text.c_str());
  return *place;
}

// Of all its letters, or of the first ones in the font
Rect GetParagraphBox(const Story& story, const Paragraph& paragraph, const std::string& font) {
  std::optional<Rect> box;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    const TextLine& line = story.lines[i];
    for (const Letter& letter : line.letters) {
      // Blanks neither widen the box nor end a run, whatever font they have.
      if (letter.IsBlank()) continue;
      const Look* const look = story.FindLook(letter.position);
      const bool is_wanted = font.empty() || (look && GetPlainFontName(look->font.GetName()) == font);
      // With a font given, the first letter in another one ends the run. Such letters before the
      // run are passed over.
      if (!is_wanted && box) return *box;
      if (!is_wanted) continue;
      // A letter counts as one text size high from the baseline, whatever its shape. All four
      // corners go into the box, as the line may be slanted.
      const Point up = Point{-line.along.y, line.along.x} * (line.size * line.scale), begin = line.ToPage(letter.x),
                  end = line.ToPage(letter.x + letter.advance * line.scale);
      Extend(box, BoxOf({begin, end, end + up, begin + up}));
    }
    if (!font.empty() && box) break;  // the run ends with its line
  }
  if (!box) FailEdit(EditCode::does_not_exist, "The paragraph has no text in the font");
  return *box;
}

WantedArea GetParagraphArea(CommandRun& run, uint32_t page) {
  const Story& story = GetStory(run.document.GetSession(), page);
  const uint32_t number = GetParagraph(run.command.child("ParaID")).paragraph;
  if (number > story.paragraphs.size()) FailEdit(EditCode::does_not_exist, "Page %u has no paragraph %u", page, number);
  const Paragraph& paragraph = story.paragraphs[number - 1];
  const std::string font =
      run.command.child("RenderFont") ? GetPlainFontName(GetText(run.command.child("RenderFont"))) : "";
  const Rect box = Map(GetView(run, page), GetParagraphBox(story, paragraph, font));
  constexpr double kLetterHeight = 36;  // pixels
  const double width = GetSize(Require(run.command, "Width")), height = GetSize(Require(run.command, "Height"));
  const TextLine& line = story.lines[paragraph.begin];
  // Text smaller than a point counts as one point, which avoids a division by zero and keeps the
  // scale at 36 or less.
  const double scale = kLetterHeight / std::max(line.size * line.scale, 1.);
  const double x = (box.x1 + box.x2) / 2, y = (box.y1 + box.y2) / 2, across = width / scale / 2,
               up = height / scale / 2;
  return {{x - across, y - up, x + across, y + up}, {scale, scale}};
}

// On the page, or as callers see it: the box that they give themselves
Rect GetWantedBox(CommandRun& run, const Page& page, const Matrix2D& view) {
  const pugi::xml_node named = run.command.child("BBox"), patch = run.command.child("Patch");
  const auto get_box = [&](PageBox box) {
    // A page without the named box shows its media box instead.
    const bool has_box = page.GetSDFObj()->FindObj(GetPageBoxKey(box));
    return Map(view, Rect(page.GetBox(has_box ? box : PageBox::media)));
  };
  if (named) {
    const std::string name = GetText(named);
    const StringRef word = StringRef(name).Trim(" \t\n");
    if (word == "BleedBox") return get_box(PageBox::bleed);
    if (word == "TrimBox") return get_box(PageBox::trim);
    if (word == "MediaBox") return get_box(PageBox::media);
  } else if (!patch) {
    return Map(view, Rect(page.GetCropBox()));
  }
  // Text in BBox that is none of the three names is read as a rectangle. BBox goes before Patch if
  // both are given.
  Rect box = GetRect(run, named ? named : patch, !named);
  box.Normalize();
  if (box.x1 == box.x2 || box.y1 == box.y2) FailEdit(EditCode::syntax, "Empty render rect");
  return box;
}

}  // namespace

Rect PictureArea::GetPlace() const noexcept {
  // The factors come from the rounded width and height, so the place matches the picture as it is
  // made. A seen area from 100 to 300 with a width of 400 lies from 200 to 600.
  const double x = width / (seen.x2 - seen.x1), y = height / (seen.y2 - seen.y1);
  return {seen.x1 * x, seen.y1 * y, seen.x2 * x, seen.y2 * y};
}

uint32_t GetParagraphPage(CommandRun& run) {
  const pugi::xml_node paragraph = run.command.child("ParaID");
  return paragraph ? GetParagraph(paragraph).page : 0;
}

PictureArea GetPictureArea(CommandRun& run, uint32_t number) {
  const Page page = run.document.Get().GetPage(number);
  const Matrix2D view = GetView(run, number);
  WantedArea wanted{};
  if (run.command.child("ParaID")) {
    wanted = GetParagraphArea(run, number);
  } else {
    wanted.seen = GetWantedBox(run, page, view);
    wanted.scale = GetScale(run.command, wanted.seen.x2 - wanted.seen.x1, wanted.seen.y2 - wanted.seen.y1);
  }
  PictureArea area{};  // beyond the paper there is nothing to see
  // The scale is settled before the cut, so an area that reaches beyond the paper gives a smaller
  // picture, not a larger scale: if half of 400 columns lie outside, 200 remain.
  if (!area.seen.IntersectRect(wanted.seen, Map(view, Rect(page.GetBox(PageBox::media)))))
    FailEdit(EditCode::out_of_range, "Nothing of page %u lies in the area", number);
  area.box = Map(view.Inverse(), area.seen);
  constexpr double kLargest = 65500;  // what all formats can have
  const double width = std::round((area.seen.x2 - area.seen.x1) * wanted.scale.x),
               height = std::round((area.seen.y2 - area.seen.y1) * wanted.scale.y);
  // Has to come before the casts below, as a double that int can't hold must not be cast. NaN
  // fails here too.
  if (!(width <= kLargest && height <= kLargest))
    FailEdit(EditCode::limit_check, "A picture of %.0f by %.0f pixels is too large", width, height);
  // A very thin area could round to 0 pixels.
  area.width = std::max(static_cast<int>(width), 1);
  area.height = std::max(static_cast<int>(height), 1);
  return area;
}

}  // namespace qox::PDF::Editor
