// What a field is told to do: TOC \o "1-3" \h has the name "TOC", no arguments and two switches.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "layout/numbering/Numbering.h"

namespace qox::OOXML {

// The numbers of fields in the instruction stand between these characters, which no XML file holds.
constexpr char kInnerField = '\x01', kInnerFieldEnd = '\x02';

// Words, quoted texts and inner fields. Inside quotes a backslash may stand in front of a quote or another backslash.
struct FieldWord {
  std::string text;
  bool is_quoted;  // or a field
  uint32_t begin;  // in the instruction
};
std::vector<FieldWord> SplitInstruction(StringRef instruction);

struct FieldInstruction {
  FieldInstruction() = default;
  explicit FieldInstruction(StringRef instruction);

  // The value of a switch, which may be empty; null without it. Names of switches are small letters.
  const std::string* Find(char name) const;
  const std::string& GetArgument(size_t index) const;  // empty behind the last one

  std::string name;  // "TOC" or "toc"
  std::vector<std::string> arguments;
  std::map<char, std::string> switches;
  // Of numbers: the last one that a "\*" names. Others may follow, such as MERGEFORMAT.
  Layout::NumberFormat format = Layout::NumberFormat::none;
  std::string rest;  // all behind the first argument, as it is written
};

}  // namespace qox::OOXML
