#include "editor/formats/Macros.h"

#include <gtest/gtest.h>

#include "editor/EditError.h"

namespace qox::PDF::Editor {
namespace {

TEST(Macros, AreExpandedWithTheirArguments) {
  Macros macros;
  macros.Add("JOIN", 9, [](const Macros::Arguments& words) {
    std::string joined;
    for (const std::string& word : words) joined += '<' + word + '>';
    return joined;
  });
  const std::pair<std::string, std::string> kCases[] = {
      {"a [JOIN] b", "a  b"},
      {"[[JOIN]", "[JOIN]"},
      {"[ JOIN a 'b c' [JOIN \"d e\" f] ]", "<a><b c><<d e><f>>"},
      {"[TODAY '%%'][YESTERDAY %%]", "%%"},
      {"[Today]", "9 Unknown macro encountered: Today"},
      {"[TODAY a b]", "7 Too many arguments for macro 'TODAY'"},
      {"[JOIN a", "2 Missing ']' from 'JOIN' macro"},
      {"[JOIN 'a]", "8 Missing quotation mark in macro"},
  };
  for (const auto& [text, expected] : kCases) {
    std::string result;
    try {
      result = macros.Expand(text);
    } catch (const EditError& error) {
      result = std::to_string(error.GetErrorCode()) + ' ' + error.GetMessage();
    }
    EXPECT_EQ(result, expected) << text;
  }
  std::string deep;
  for (int i = 0; i < 10000; ++i) deep += "[JOIN ";
  EXPECT_THROW(macros.Expand(deep + std::string(10000, ']')), EditError);
}

}  // namespace
}  // namespace qox::PDF::Editor
