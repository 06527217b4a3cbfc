// Default appearance strings: a few operators of content that say how the text of fields and annotations looks, as in
// "/Helv 12 Tf 0 g".
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "pdf/content/ContentResources.h"
#include "pdf/content/ElementBuilderImpl.h"
#include "sdf/read/Parser.h"

namespace qox::PDF {

class DAParser : private SDF::Parser {
public:
  DAParser() : Parser(nullptr) {}

  // What the text sets is afterwards in the state of the element, and in the members below. The resources, which may be
  // null, have the fonts that it names; the first ones count first. Fonts may be missing, the rest may not.
  void Parse(ElementBuilderImpl& element, const SDF::Obj& text, std::vector<SDF::Obj*> resources);

  // The text with another font or size. Without a "Tf", it gets one: "helv" and 12, unless they are given.
  std::string UpdateDAStringFont(StringRef text, const std::optional<std::string>& font, std::optional<double> size);

  std::string font_name;  // in the resources; "Helv" is called "Helvetica"
  double font_size = 0;
  // -1: not set
  double char_spacing = -1, word_spacing = -1, horizontal_scale = -1, leading = -1, rise = -1;

private:
  void Execute(StringRef keyword, ElementBuilderImpl& element);
  const double* Numbers(size_t count);  // the last operands; an error when there are fewer
  void RequireOperands(size_t count) const;
  void SetDeviceColor(ElementBuilderImpl& element, bool fill, DeviceSpace device, size_t components);
  void SetColorSpace(ElementBuilderImpl& element, bool fill);
  void SetColor(GState& state, bool fill, bool may_be_pattern);
  void SetDashes(GState& state);
  void SetFont(ElementBuilderImpl& element);

  ContentResources m_resources;
  double m_numbers[6];
};

}  // namespace qox::PDF
