// A command that edits a document: a row in the table of its room. What all commands share stands in RunCommands, once:
// it looks for what a command needs, calls it, and writes the status. A command reads its element, changes the document
// and adds its results to the answer; what it can't do is an EditError, before anything has changed.
//
//   void DeleteObject(CommandRun& run);
//   constexpr Command kCommands[] = {{"DeleteObject", DeleteObject, Needs::document}};
#pragma once

#include <pugixml.hpp>

#include "editor/EditError.h"

namespace qox::PDF::Editor {

class CurrentDocument;

struct CommandRun {
  pugi::xml_node command;     // what it was given
  pugi::xml_node answer;      // takes its results
  CurrentDocument& document;  // that commands edit
  bool has_warned = false;    // then the status isn't "OK"

  void Warn(EditCode code, const std::string& text);
};

enum class Needs : uint8_t { nothing, document };
enum class Status : uint8_t { ok, none };  // what a command that has done its work reports

struct Command {
  const char* name;
  void (*run)(CommandRun& run);
  Needs needs = Needs::document;
  Status status = Status::ok;
};

}  // namespace qox::PDF::Editor
