// The tags of recorded drawings, and the elements of the logical structure that they stand for.
//
// A tag is written as <<*name:group:place>>title. One of *, &, # and @ may stand in front, and all but the name may be
// missing.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "convert/records/DrawingRecords.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {

struct RecordedTag {
  explicit RecordedTag(StringRef text);

  char marker = '\0';
  StringRef key;                 // tags with the same one end each other
  StringRef name, group, place;  // the last one is a number, or [column,row] of a cell
  StringRef title;               // or {rs:2,cs:3} for the rows and columns that a cell reaches over
};

class RecordedTags {
public:
  explicit RecordedTags(FlowToPDFStream& output) : m_output(output) {}

  void Begin(const RecordedTag& tag);
  void End(StringRef key);  // with all in it; nothing when there is none
  void EndAll();

private:
  struct OpenTag {
    std::string key;
    int count = 0;                     // of the tags that the page has for it
    uint64_t serial = 0;               // of the last of them
    std::vector<uint32_t> empty = {};  // columns of a row that have no cell, in ascending order
  };
  struct List {
    uint64_t parent = 0;
    std::string id;
    std::vector<uint64_t> levels;
  };

  uint64_t GetParent() const;
  uint64_t GetSerial(const RecordedTag& tag);
  void BeginItem(const RecordedTag& tag, OpenTag& open);
  void AddEmptyCells(uint32_t end);
  void EndLast();

  FlowToPDFStream& m_output;
  std::vector<OpenTag> m_open;
  std::map<std::string, uint64_t> m_serials;  // of tags that may go on, by their parents and keys
  std::set<std::string, std::less<>> m_types;
  List m_list;  // whose items stand behind each other
};

}  // namespace qox::PDF
