// Attributes that stand for one entry of a dictionary each. A row tells both ways.
#pragma once

#include <span>

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

struct EntryAttribute {
  enum Kind : uint8_t {
    text,
    name,
    number,
    boolean,  // "true"
    yes_no,   // "yes"
    names,    // with blanks between them
    texts,    // with commas
    numbers
  };
  const char* attribute;
  const char* key;
  Kind kind;
  const char* usual = "";  // isn't written, and is what a missing attribute means; null: always written
};

void WriteEntries(XMLTextWriter& writer, const SDF::Obj* dict, std::span<const EntryAttribute> rows);
// An element without content
void WriteEmpty(XMLTextWriter& writer, const char* element, const SDF::Obj* dict, std::span<const EntryAttribute> rows);
void ReadEntries(const XMLNode& element, SDF::Obj& dict, std::span<const EntryAttribute> rows);

std::string FormatExactNumber(double number);

}  // namespace qox::FDF
