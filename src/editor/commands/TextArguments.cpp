#include "editor/commands/TextArguments.h"

#include <algorithm>
#include <cmath>

#include "editor/commands/Arguments.h"

namespace qox::PDF::Editor {
namespace {

// An element that switches something on, and says how far it may go. Other values than these are left out.
void ReadRange(pugi::xml_node node, double least, double most, double& smaller, double& larger, bool shrinks,
               bool stretches) {
  if (!IsYes(node)) return;
  const auto get = [&node](const char* name, double usual) {
    const double value = node.attribute(name).as_double(usual);
    return value > 0 && std::isfinite(value) ? value : usual;
  };
  constexpr double kSmallest = 0.1, kLargest = 10;
  if (shrinks) smaller = std::clamp(get("Min", least), kSmallest, 1.);
  if (stretches) larger = std::clamp(get("Max", most), 1., kLargest);
}

}  // namespace

Fitting ReadFitting(pugi::xml_node node) {
  Fitting fitting{.closest = kUsualClosest};
  constexpr double kLeastSize = 0.7, kMostSize = 5, kLeastLeading = 0.8, kMostLeading = 1.5;
  for (const bool shrinks : {true, false}) {
    const pugi::xml_node part = node.child(shrinks ? "Shrink" : "Stretch");
    ReadRange(part.child("FontSize"), kLeastSize, kMostSize, fitting.smallest, fitting.largest, shrinks, !shrinks);
    ReadRange(part.child("Leading"), kLeastLeading, kMostLeading, fitting.least_leading, fitting.most_leading, shrinks,
              !shrinks);
  }
  if (const pugi::xml_node space = node.child("CharSpace")) {
    constexpr double kThousand = 1000, kClosest = -0.2;
    fitting.closest = IsYes(space) ? std::clamp(space.attribute("Min").as_double(-35) / kThousand, kClosest, 0.) : 0;
  }
  constexpr Keyword<char> kPlaces[] = {{"Top", 'T'}, {"t", 'T'}, {"Center", 'M'}, {"Centre", 'M'},
                                       {"m", 'M'},   {"c", 'M'}, {"Bottom", 'B'}, {"b", 'B'}};
  ReadKeyword(node.child("VAlignment"), kPlaces, fitting.place);
  if (const pugi::xml_node mode = node.child("Mode")) {
    const StringRef text = mode.child_value();
    if (!text.EqualsIgnoreCase("Old") && !text.EqualsIgnoreCase("Gentle") && !text.EqualsIgnoreCase("Strong"))
      FailEdit(EditCode::syntax, "Fitting mode - expected Old/Gentle/Strong - not '%s'", mode.child_value());
  }
  return fitting;
}

void ReadWeight(pugi::xml_node node, std::optional<bool>& is_bold, std::optional<bool>& is_italic) {
  if (!node) return;
  const StringRef weight = node.child_value();
  is_bold = weight.EqualsIgnoreCase("bold") || weight.EqualsIgnoreCase("bolditalic");
  is_italic = weight.EqualsIgnoreCase("italic") || weight.EqualsIgnoreCase("bolditalic");
}

std::optional<Paint> ReadPaint(pugi::xml_node node) {
  if (!node) return {};
  if (node.attribute("None")) return Paint{};
  std::vector<double> values;
  for (const char* const name : {"col1", "col2", "col3", "col4"})
    if (const pugi::xml_attribute value = node.attribute(name))
      values.push_back(std::clamp(value.as_double() / 255, 0., 1.));
  if (values.size() == 4)
    return Paint{ColorSpace::CreateDeviceCMYK(), ColorPt(values[0], values[1], values[2], values[3])};
  if (values.size() == 3) return Paint{ColorSpace::CreateDeviceRGB(), ColorPt(values[0], values[1], values[2])};
  return Paint{ColorSpace::CreateDeviceGray(), ColorPt(values.empty() ? 0 : values[0])};
}

NewLook ReadLook(pugi::xml_node to) {
  const char* const name = to.child("FontFamily") ? "FontFamily" : "FontName";
  NewLook look{.font = {.name = GetText(to.child(name))}};
  ReadWeight(to.child("FontWeight"), look.font.is_bold, look.font.is_italic);
  if (const pugi::xml_node size = to.child("FontSize")) look.size = GetNumber(size);
  look.fill = ReadPaint(to.child("FillColour"));
  look.stroke = ReadPaint(to.child("StrokeColour"));
  return look;
}

}  // namespace qox::PDF::Editor
