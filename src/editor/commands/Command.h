// A command that edits a document: a row in the table of its room. What all commands share is done by RunCommands,
// once: it finds what a command needs, calls it and writes the status. A command reads its element, checks all of it,
// then changes items and adds to the answer. What it can't do is an EditError.
//
//   void DeleteObject(CommandRun& run) { Remove(*run.items, run.objects); }
//   constexpr Command kCommands[] = {{"DeleteObject", DeleteObject, Needs::objects}};
#pragma once

#include <pugixml.hpp>
#include <span>

#include "editor/EditError.h"
#include "editor/page/edit/Selection.h"

namespace qox::PDF::Editor {

class CurrentDocument;

struct CommandRun {
  pugi::xml_node command;     // what it was given
  pugi::xml_node answer;      // takes its results
  CurrentDocument& document;  // that commands edit

  uint32_t page = 0;           // of the objects, from 1
  PageItems* items = nullptr;  // of that page
  Selection objects = {};
  std::optional<Rect> box = {};       // of what callers named, when there are frames of text, as they see these
  std::vector<uint32_t> frames = {};  // the identifiers of these

  void Warn(EditCode code, const std::string& text);
};

enum class Needs : uint8_t {
  nothing,
  document,
  object,  // that its attribute "OID" names
  objects  // that it lists. When it lists none, a warning says so, and it isn't called
};
enum class Status : uint8_t { ok, none };  // what is reported when all went well

struct Command {
  const char* name;
  void (*run)(CommandRun& run);
  Needs needs = Needs::document;
  Status status = Status::ok;
};

using CommandTable = std::span<const Command>;  // of a room

}  // namespace qox::PDF::Editor
