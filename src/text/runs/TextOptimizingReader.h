// Reads content with its text joined to lines. Only what shows comes through: the state is that of each element.
#pragma once

#include "pdf/content/IPDFElementReader.h"
#include "text/runs/TextOptimizer.h"

namespace qox::PDF::Text {

class TextOptimizingReader {
public:
  explicit TextOptimizingReader(IPDFElementReader& reader) noexcept : m_reader(reader) {}
  // To the end of the content that the reader has open. A form can be opened there, and ended again, when it comes.
  Element* Next();

private:
  IPDFElementReader& m_reader;
  TextOptimizer m_text;
  Element* m_waiting = nullptr;  // that the joined text comes before
  bool m_hands_out = false, m_is_at_end = false;
};

}  // namespace qox::PDF::Text
