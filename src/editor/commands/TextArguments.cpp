/*
 * Turns the XML elements of a command into values that the editor works with: the room for fitting
 * text to its frame, the wanted look of letters, their paint and the place of web fonts. An absent
 * element leaves a value unset or at its usual one, so that callers can tell "not said" from "said
 * to be none". ReadFitting is the largest: it collects limits and switches first and afterwards
 * brings each into the range that Fitting takes. ReadLook puts its result together from ReadWeight
 * and ReadPaint. UseWebFonts alone returns nothing and changes state outside the call.
 */
#include "editor/commands/TextArguments.h"

#include <algorithm>
#include <cmath>

#include "editor/commands/Arguments.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/WebFontProvider.h"

namespace qox::PDF::Editor {
namespace {

struct Limits {
  double least, most;
};

// An element that switches a change on or off, and may say how far it goes. Limits may only be negative where the usual
// ones are, or 0.
bool ReadChange(pugi::xml_node parent, const char* name, Limits& limits, bool is_usual) {
  // An absent element leaves the limits as they came in. One without "Min" or "Max" still
  // switches, and keeps the limit that it doesn't name.
  const pugi::xml_node node = parent.child(name);
  if (!node) return is_usual;
  // Settled before "Min" is read, as that changes limits.least. For a font size, whose least is
  // 0.7, a "Min" of 0 or -1 is ignored and 0.7 stays; for letters, from -35, each finite number
  // counts.
  const bool takes_all = limits.least <= 0;
  const auto read = [&](const char* key, double& value) {
    const double number = node.attribute(key).as_double(value);
    if (std::isfinite(number) && (takes_all || number > 0)) value = number;
  };
  read("Min", limits.least);
  read("Max", limits.most);
  return IsYes(node);
}

}  // namespace

Fitting ReadFitting(pugi::xml_node node) {
  Limits size{0.7, 5}, leading{0.8, 1.5}, letters{-35, 50}, words{0, 200}, gaps{0, 10};
  // An absent element is a null node, whose children are null as well, so the reads below then
  // give false and leave the limits alone.
  const pugi::xml_node shrink = node.child("Shrink"), stretch = node.child("Stretch");
  // The same limits go through all reads, each starting from what the one before left: "Shrink"
  // may set the least and "Stretch" the most, and where both name one limit the later read wins.
  const bool shrinks_size = ReadChange(shrink, "FontSize", size, false),
             shrinks_leading = ReadChange(shrink, "Leading", leading, false),
             stretches_size = ReadChange(stretch, "FontSize", size, false),
             stretches_leading = ReadChange(stretch, "Leading", leading, false);
  const bool changes_letters = ReadChange(node, "CharSpace", letters, true),
             changes_words = ReadChange(node, "WordSpace", words, true),
             changes_leading = ReadChange(node, "Leading", leading, true),
             changes_gaps = ReadChange(node, "ParaSpace", gaps, false),
             changes_size = ReadChange(node, "FontSize", size, false);
  // Without either of them, all that is switched on may change in both directions.
  const bool is_one_way = shrinks_size || shrinks_leading || stretches_size || stretches_leading;
  // With "Shrink" alone this is false, so letters may move closer but not further apart.
  const bool stretches = is_one_way ? stretches_size || stretches_leading : !IsYes(node.child("OnlyFitIfOverSet"));
  constexpr double kThousand = 1000, kSmallest = 0.1, kLargest = 10, kMostSpace = 0.2, kMostGap = 100;
  Fitting fitting;
  // Scales end at 1, from below here and from above under "stretches", so that unchanged text is
  // always within the range. What isn't switched on keeps the value that Fitting begins with.
  if (is_one_way ? shrinks_size : changes_size) fitting.smallest = std::clamp(size.least, kSmallest, 1.);
  if (is_one_way ? shrinks_leading : changes_leading) fitting.least_leading = std::clamp(leading.least, kSmallest, 1.);
  // Letter and word spaces come in thousandths: the usual -35 and 50 become -0.035 and 0.05.
  // Beyond 200 either way nothing more is gained, as 0.2 is the bound.
  if (changes_letters) fitting.closest = std::clamp(letters.least / kThousand, -kMostSpace, 0.);
  if (stretches) {
    if (is_one_way ? stretches_size : changes_size) fitting.largest = std::clamp(size.most, 1., kLargest);
    if (is_one_way ? stretches_leading : changes_leading) fitting.most_leading = std::clamp(leading.most, 1., kLargest);
    if (changes_letters) fitting.furthest = std::clamp(letters.most / kThousand, 0., kMostSpace);
  }
  // Blanks and gaps between paragraphs change only when neither "Shrink" nor "Stretch" switches
  // something on.
  if (!is_one_way) {
    if (changes_words) fitting.narrowest_blank = std::clamp(words.least / kThousand, -kMostSpace, 0.);
    if (changes_words && stretches) fitting.widest_blank = std::clamp(words.most / kThousand, 0., kMostSpace);
    if (changes_gaps) fitting.least_gap = std::clamp(gaps.least, -kMostGap, 0.);
    if (changes_gaps && stretches) fitting.most_gap = std::clamp(gaps.most, 0., kMostGap);
  }
  constexpr Keyword<char> kPlaces[] = {{"Top", 'T'}, {"t", 'T'},      {"Center", 'M'}, {"Centre", 'M'}, {"m", 'M'},
                                       {"c", 'M'},   {"Bottom", 'B'}, {"b", 'B'},      {"Full", 'F'}};
  ReadKeyword(node.child("VAlignment"), kPlaces, fitting.place);
  // An absent mode passes, but an empty element fails like an unknown word.
  if (const pugi::xml_node mode = node.child("Mode")) {
    const StringRef text = mode.child_value();
    if (!text.EqualsIgnoreCase("Old") && !text.EqualsIgnoreCase("Gentle") && !text.EqualsIgnoreCase("Strong"))
      FailEdit(EditCode::syntax, "Fitting mode - expected Old/Gentle/Strong - not '%s'", mode.child_value());
  }
  return fitting;
}

void UseWebFonts(pugi::xml_node command) {
  const pugi::xml_node location = command.child("WebFontURL");
  if (!location) return;
  FontSupport::WebFontProvider::SetDefaultLocation(FontSupport::URLOfLocation(GetText(location)));
  FT::GetFontLibrary()->GetWebFontProvider();  // so that who looks for fonts finds it
}

void ReadWeight(pugi::xml_node node, std::optional<bool>& is_bold, std::optional<bool>& is_italic) {
  // Without the element both stay as they were. With it both are set: "bold" also says "not
  // italic", and an unknown word says neither bold nor italic.
  if (!node) return;
  const StringRef weight = node.child_value();
  is_bold = weight.EqualsIgnoreCase("bold") || weight.EqualsIgnoreCase("bolditalic");
  is_italic = weight.EqualsIgnoreCase("italic") || weight.EqualsIgnoreCase("bolditalic");
}

std::optional<Paint> ReadPaint(pugi::xml_node node) {
  if (!node) return {};
  // The attribute counts by being there, whatever its value. This empty Paint differs from the
  // empty optional above, which means that nothing was said.
  if (node.attribute("None")) return Paint{};
  std::vector<double> values;
  // Absent attributes are skipped and not read as 0, so the number of those present picks the
  // colour space. 51 becomes 0.2, and 300 is held at 1.
  for (const char* const name : {"col1", "col2", "col3", "col4"})
    if (const pugi::xml_attribute value = node.attribute(name))
      values.push_back(std::clamp(value.as_double() / 255, 0., 1.));
  if (values.size() == 4)
    return Paint{ColorSpace::CreateDeviceCMYK(), ColorPt(values[0], values[1], values[2], values[3])};
  if (values.size() == 3) return Paint{ColorSpace::CreateDeviceRGB(), ColorPt(values[0], values[1], values[2])};
  // One or two values end here, of which the first counts; none at all gives black.
  return Paint{ColorSpace::CreateDeviceGray(), ColorPt(values.empty() ? 0 : values[0])};
}

NewLook ReadLook(pugi::xml_node to) {
  // "FontFamily" wins when both are there.
  const char* const name = to.child("FontFamily") ? "FontFamily" : "FontName";
  NewLook look{.font = {.name = GetText(to.child(name))}};
  ReadWeight(to.child("FontWeight"), look.font.is_bold, look.font.is_italic);
  if (const pugi::xml_node size = to.child("FontSize")) look.size = GetNumber(size);
  look.fill = ReadPaint(to.child("FillColour"));
  look.stroke = ReadPaint(to.child("StrokeColour"));
  return look;
}

}  // namespace qox::PDF::Editor
