// An event reader for XML over expat, used in either of two ways.
//
// Push: a subclass overrides the callbacks and calls ParseAll. Pull: the owner calls Advance, which stops at the next
// item on the level m_target_depth, so that a document is walked like a cursor, without a tree:
//
//   while (parser.Advance()) {            // each element on this level
//     ++parser.m_target_depth;            // into it
//     while (parser.Advance()) ...
//     --parser.m_target_depth;
//   }
//
// Names in a namespace arrive as its URI, "@" and the local name.
#pragma once

#include <exception>
#include <memory>
#include <string>
#include <vector>

#include "io/streams/FilterRW.h"

struct XML_ParserStruct;

namespace qox::XML {

class XMLParser {
public:
  // The reader must outlive the parser. With `keep_text`, Advance stops at text, too. An encoding goes before the one
  // that the text names.
  XMLParser(Filters::FilterReader& reader, bool keep_text, const char* encoding = nullptr);
  XMLParser(const XMLParser&) = delete;
  virtual ~XMLParser();

  bool Advance();  // false: the level has ended
  void ParseAll();

  // True when the reported element has ended already: it has no content to walk.
  bool IsEmptyElement() const noexcept { return m_element_depth == m_depth; }
  const char* FindAttribute(const char* name) const noexcept;  // null when the element has none of this name

  bool m_level_done = false;
  int32_t m_depth = 0;          // 0 outside the root element
  int32_t m_element_depth = 0;  // where the reported element started
  int32_t m_target_depth = 0;
  std::string m_element_name;
  std::vector<std::string> m_attributes;  // names and values in turn
  std::string m_text;

protected:
  virtual void OnStartElement(const char* /*name*/, const char** /*attributes*/) {}
  virtual void OnEndElement(const char* /*name*/) {}
  virtual void OnCharacterData(const char* /*text*/, int /*length*/) {}

private:
  struct Handlers;
  void Stop();
  bool Finish();
  [[noreturn]] void Fail();

  Filters::FilterReader& m_reader;
  std::unique_ptr<XML_ParserStruct, void (*)(XML_ParserStruct*)> m_parser;
  bool m_keep_text;
  bool m_stopping = false;       // expat still delivers the rest of the current token
  std::exception_ptr m_failure;  // of a callback: it must not pass through expat
};

}  // namespace qox::XML
