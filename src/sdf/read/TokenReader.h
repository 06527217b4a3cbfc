// Reads plain numbers and short words where they lie: content is full of them.
#pragma once

#include <string>

#include "io/streams/FilterRW.h"

namespace qox::SDF {

class TokenReader : public Filters::FilterReader {
public:
  using FilterReader::FilterReader;
  TokenReader() noexcept = default;

  // The next token, when it is a number of at most 15 characters that lies in the window together with the byte behind
  // it. Else only white space was read.
  bool ReadPlainNumber(double& value) noexcept;
  // The same for a word of at most 15 characters, unless a comment or a delimiter comes first.
  bool ReadShortWord(std::string& word);

private:
  void SkipSpace() noexcept;  // in the window
};

}  // namespace qox::SDF
