/*
 * Two constant tables are searched from the front, one for the message of a finding and one for
 * the code it has in accessibility reports. A code that a table lacks is no error: both functions
 * have an answer for it.
 */
#include "tools/conformance/run/Finding.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace qox::PDF::PDFA {

const char* GetMessage(int32_t code) {
  static constexpr std::pair<int32_t, const char*> kMessages[] = {
#include "tools/conformance/run/FindingMessages.inc"
  };
  const auto* const found = std::ranges::find(kMessages, code, &std::pair<int32_t, const char*>::first);
  return found == std::end(kMessages) ? "Bad id" : found->second;
}

// So 10 becomes -1001, while 82 has no entry and stays 82. The keys are positive and the results
// negative, so a second pass over a changed code leaves it as it is.
int32_t ToAccessibilityCode(int32_t code) {
  static constexpr std::pair<int32_t, int32_t> kCodes[] = {
      {10, -1001},      {11, -1002},        {12, -1003},       {81, -171101},     {261, -172001},    {321, -1721201},
      {322, -1721202},  {323, -1721203},    {324, -1721204},   {325, -1721205},   {326, -1721206},   {327, -1721207},
      {331, -17213101}, {332, -17213201},   {341, -17214101},  {351, -17214102},  {352, -17214103},  {353, -17214104},
      {356, -17214202}, {357, -17214201},   {361, -1721501},   {371, -1721602},   {372, -1721603},   {373, -1721604},
      {381, -1721701},  {721, -17108},      {723, -1004},      {841, -17229},     {3331, -17213301}, {3332, -17213302},
      {8331, -17111},   {8341, -17105},     {62115, -1721703}, {62116, -1721702}, {62118, -1721801}, {69001, -171001},
      {69003, -171002}, {621133, -17213303}};
  const auto* const found = std::ranges::find(kCodes, code, &std::pair<int32_t, int32_t>::first);
  return found == std::end(kCodes) ? code : found->second;
}

}  // namespace qox::PDF::PDFA
