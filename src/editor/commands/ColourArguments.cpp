/*
 * Reads colours from a command and connects them with the document's swatches. GetPaint looks for
 * "None", then a swatch number, then RGB or CMYK parts, and takes the first that is there. Colours
 * given by parts are checked, scaled to 0 to 1 and added to the catalogue, so that they have a
 * number afterwards.
 */
#include "editor/commands/ColourArguments.h"

#include <algorithm>

#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"

namespace qox::PDF::Editor {
namespace {

std::vector<double> GetNumbers(pugi::xml_node node) {
  std::vector<double> numbers;
  for (const std::string& word : GetWords(node)) {
    double number;
    // Written as a negated range so that NaN, which fails every comparison, is refused too.
    if (!StringRef(word).ParseDouble(&number) || !(number >= 0 && number <= 255))
      FailEdit(EditCode::invalid_argument, "'%s' in tag %s", word.c_str(), node.name());
    numbers.push_back(number);
  }
  return numbers;
}

// Callers have colours from "Get Swatch Colour", up to 1, or count them in bytes. The last number is none of them.
std::vector<double> GetComponents(pugi::xml_node node, size_t count) {
  std::vector<double> numbers = GetNumbers(node);
  // So RGB needs four numbers and CMYK five.
  if (numbers.size() != count + 1)
    FailEdit(EditCode::mismatch, "Wrong number of colour channels: %s", GetText(node).c_str());
  numbers.resize(count);
  // One part above 1 makes all of them bytes: 255 51 0 becomes 1 0.2 0, whereas 1 1 0 stays as it
  // is. The extra number is cut off before, so it has no say in this.
  if (std::ranges::any_of(numbers, [](double number) { return number > 1; }))
    for (double& number : numbers) number /= 255;
  // Fills up with zeros, because GetPaint reads four parts for RGB as well.
  numbers.resize(4);
  return numbers;
}

}  // namespace

Swatches& GetCatalogue(CommandRun& run) { return run.document.Get().GetDocument().Part<Swatches>(); }

std::vector<int> GetIntegers(pugi::xml_node node) {
  std::vector<int> numbers;
  for (const std::string& word : GetWords(node)) {
    int32_t number = 0;
    if (!StringRef(word).ParseInt32(&number))
      FailEdit(EditCode::invalid_argument, "'%s' in tag %s", word.c_str(), node.name());
    numbers.push_back(number);
  }
  return numbers;
}

Swatch GetSwatch(CommandRun& run, pugi::xml_node node) {
  // Outside the catalogue, so Get answers with black. -1 wouldn't do, as Get takes it for swatch
  // 0.
  constexpr int kNoSwatch = -2;
  const std::vector<int> numbers = GetIntegers(node);
  return GetCatalogue(run).Get(numbers.empty() ? kNoSwatch : numbers[0]);
}

Paint GetPaint(CommandRun& run, pugi::xml_node colour) {
  if (colour.child("None")) return {};
  if (const pugi::xml_node number = colour.child("SID")) {
    const Swatch swatch = GetSwatch(run, number);
    return {swatch.space, swatch.color};
  }
  const bool is_rgb = colour.child("RGB");
  const pugi::xml_node node = is_rgb ? colour.child("RGB") : colour.child("CMYK");
  if (!node) FailEdit(EditCode::unknown_macro, "Unrecognised colour type (not CMYK/RGB/None)");
  const std::vector<double> c = GetComponents(node, is_rgb ? 3 : 4);
  const Paint paint{is_rgb ? ColorSpace::CreateDeviceRGB() : ColorSpace::CreateDeviceCMYK(),
                    ColorPt(c[0], c[1], c[2], c[3])};
  GetCatalogue(run).Add({paint.space, paint.color});
  return paint;
}

}  // namespace qox::PDF::Editor
