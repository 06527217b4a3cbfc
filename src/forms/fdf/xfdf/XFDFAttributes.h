// The attributes of comments and links in XFDF, and the entries of annotations that they stand for: one table for both
// ways.
#pragma once

#include <span>
#include <string>

#include "sdf/objects/Objects.h"

namespace qox::FDF {

struct XFDFAttribute {
  const char* name;
  const char* key;
  std::string (*write)(const SDF::Obj& value);  // empty: nothing to write
  void (*read)(SDF::Obj& annot, const char* key, const std::string& value);
};

std::span<const XFDFAttribute> GetXFDFAttributes();

// The elements of the kinds of annotations. Null when there is none.
const char* FindXFDFElement(StringRef subtype);
const char* FindXFDFSubtype(StringRef element);

std::string FormatXFDFNumber(double number);  // with four decimals at most
double ReadNumber(const std::string& text);   // 0 when there is none
// Numbers with a comma between them; with `in_points`, a semicolon stands between points.
std::string WriteNumbers(const SDF::Obj& array, bool in_points = false);
void ReadNumbers(const std::string& text, SDF::Obj& array);
std::string WriteValue(const SDF::Obj& value);  // the content of an element: escaped, with line ends as they are
std::string WriteText(const SDF::Obj& value);   // of a string, with line feeds at its line ends, or of a name

}  // namespace qox::FDF
