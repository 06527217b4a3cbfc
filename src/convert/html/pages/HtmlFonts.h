// The fonts of web pages. Each has a class, under which text names it, a family and a file:
//
//   f0   f0generic   f0generic.otf
//
// All lines are an em high and have their baseline in the same place, so that text can be placed before it is known
// which letters a font needs.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "convert/pages/ExportFont.h"

namespace qox::HTML {

constexpr double kDescent = 0.2;  // from the baseline to the end of the line, in ems

struct HtmlFont {
  PDF::ExportFont font;
  std::string name;  // of its class
  uint32_t number;   // of its object in the document; 0: it has none

  std::string GetFamily() const { return name + "generic"; }
  std::string GetFileName() const { return GetFamily() + ".otf"; }
  std::string MakeFile() const;
};

class HtmlFonts {
public:
  // `original` is the font's dictionary in the document that is converted.
  HtmlFont& Use(const PDF::Font& font, const SDF::Obj* original, bool keeps_right_to_left = false);
  const std::vector<HtmlFont*>& GetAll() const noexcept { return m_order; }

  // Rules of a style sheet: where the files are, and the classes. A family that is given stands for all.
  using GetAddress = std::function<std::string(const HtmlFont&)>;
  std::string GetFaces(const GetAddress& get_address, const std::string& family = {}) const;
  std::string GetClasses(const std::string& family = {}) const;

private:
  std::map<const SDF::Obj*, std::unique_ptr<HtmlFont>> m_fonts;
  std::vector<HtmlFont*> m_order;
};

}  // namespace qox::HTML
