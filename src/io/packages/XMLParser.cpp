/*
 * Turns the callbacks of expat into a cursor by suspending the parser. Advance resumes it or feeds
 * it, and a handler that meets an item on the level m_target_depth records it and calls Stop,
 * which makes the running parse call return. The handlers keep m_depth, the number of open
 * elements, up to date for unreported elements too. An exception from a callback waits in
 * m_failure until Fail raises it again outside expat.
 */
#include "io/packages/XMLParser.h"

#include <expat.h>
#include <unicode/ucnv.h>

#include "base/core/Exception.h"

namespace qox::XML {
namespace {

constexpr int kChunk = 16384;

// Expat knows few encodings itself. Here come those with one byte a character, such as windows-1252.
int FindEncoding(void*, const char* name, XML_Encoding* encoding) {
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<UConverter, void (*)(UConverter*)> converter(ucnv_open(name, &error), ucnv_close);
  if (U_FAILURE(error) || ucnv_getMaxCharSize(converter.get()) != 1) return XML_STATUS_ERROR;
  for (int i = 0; i < 256; ++i) {
    const char byte = static_cast<char>(i);
    char16_t unit = 0;
    error = U_ZERO_ERROR;
    ucnv_toUChars(converter.get(), &unit, 1, &byte, 1, &error);
    // Expat takes -1 as a byte that is invalid in this encoding. For windows-1252, byte 0x80 gives
    // map[128] = 0x20AC.
    encoding->map[i] = U_FAILURE(error) || unit == 0xFFFD ? -1 : unit;
  }
  return XML_STATUS_OK;
}

}  // namespace

struct XMLParser::Handlers {
  template <class Body>
  static void Run(void* data, Body body) {
    auto& parser = *static_cast<XMLParser*>(data);
    // Expat may deliver further events after XML_StopParser. They are dropped, so the first
    // failure is the one kept.
    if (parser.m_failure) return;
    try {
      body(parser);
    } catch (...) {
      parser.m_failure = std::current_exception();
      XML_StopParser(parser.m_parser.get(), XML_FALSE);
    }
  }

  static void Start(void* data, const char* name, const char** attributes) {
    Run(data, [&](XMLParser& p) {
      if (p.m_target_depth == p.m_depth) {
        // Copies, because expat's strings last only as long as the callback.
        p.m_element_name = name;
        p.m_element_depth = p.m_depth;
        p.m_attributes.clear();
        for (const char** a = attributes; *a; ++a) p.m_attributes.emplace_back(*a);
        p.Stop();
      }
      ++p.m_depth;
      p.OnStartElement(name, attributes);
    });
  }

  static void End(void* data, const char* name) {
    Run(data, [&](XMLParser& p) {
      // In <r><a/></r> with target 1, the end of a brings m_depth from 2 to 1 and does not stop;
      // the end of r brings it to 0 and ends the level. Ask IsEmptyElement before raising the
      // target: inside an element that has already ended, the walk would run on into its next
      // sibling or the end of its parent.
      if (--p.m_depth < p.m_target_depth) {
        p.m_text.clear();
        p.m_level_done = true;
        p.Stop();
      }
      p.OnEndElement(name);
    });
  }

  static void Text(void* data, const char* text, int length) {
    Run(data, [&](XMLParser& p) {
      if (p.m_keep_text && p.m_target_depth == p.m_depth) {
        if (!p.m_stopping) p.m_text.clear();  // else one token comes in several pieces
        p.m_text.append(text, length);
        p.Stop();
      }
      p.OnCharacterData(text, length);
    });
  }
};

XMLParser::XMLParser(Filters::FilterReader& reader, bool keep_text, const char* encoding)
    : m_reader(reader), m_parser(XML_ParserCreateNS(encoding, '@'), XML_ParserFree), m_keep_text(keep_text) {
  QOX_REQUIRE_AS("m_parser", m_parser, "XML parser create");
  XML_SetUserData(m_parser.get(), this);
  XML_SetElementHandler(m_parser.get(), Handlers::Start, Handlers::End);
  XML_SetCharacterDataHandler(m_parser.get(), Handlers::Text);
  XML_SetUnknownEncodingHandler(m_parser.get(), FindEncoding, nullptr);
}

XMLParser::~XMLParser() = default;

void XMLParser::Stop() {
  m_stopping = true;
  XML_StopParser(m_parser.get(), XML_TRUE);
}

bool XMLParser::Finish() {
  m_level_done = true;
  return false;
}

void XMLParser::Fail() {
  if (m_failure) std::rethrow_exception(m_failure);
  QOX_FAIL("XML Parsing error");
}

bool XMLParser::Advance() {
  m_level_done = false;
  m_stopping = false;
  XML_ParsingStatus state;
  XML_GetParsingStatus(m_parser.get(), &state);
  // XML_GetBuffer fails on a finished parser, so this comes first. Further calls at the end just
  // return false again.
  if (state.parsing == XML_FINISHED) return Finish();
  if (state.parsing == XML_SUSPENDED) {
    // The last buffer may still hold unparsed data, which must be used up before more is read.
    const XML_Status result = XML_ResumeParser(m_parser.get());
    if (result == XML_STATUS_ERROR) Fail();
    if (result == XML_STATUS_SUSPENDED) return !m_level_done;
    XML_GetParsingStatus(m_parser.get(), &state);
    if (state.parsing == XML_FINISHED) return Finish();
  }
  for (;;) {
    void* buffer = XML_GetBuffer(m_parser.get(), kChunk);
    QOX_REQUIRE_AS("buffer", buffer, "could not allocate buffer to hold XML data");
    const auto count = static_cast<int>(m_reader.Read(static_cast<unsigned char*>(buffer), kChunk));
    // An empty read is passed on as the final one, so that expat reports a document that breaks
    // off as an error.
    const XML_Status result = XML_ParseBuffer(m_parser.get(), count, count == 0);
    if (result == XML_STATUS_ERROR) Fail();
    if (result == XML_STATUS_SUSPENDED) return !m_level_done;
    if (count == 0) return Finish();
  }
}

void XMLParser::ParseAll() {
  // The end of a level is not the end of the document: the walk goes on one level higher, until
  // level 0 has ended as well and the target is -1.
  while (m_target_depth >= 0)
    if (!Advance()) --m_target_depth;
}

const char* XMLParser::FindAttribute(const char* name) const noexcept {
  for (size_t i = 0; i + 1 < m_attributes.size(); i += 2)
    if (m_attributes[i] == name) return m_attributes[i + 1].c_str();
  return nullptr;
}

}  // namespace qox::XML
