#include "Damage.h"

namespace {

using Random = std::mt19937;

size_t Below(Random& random, size_t limit) { return limit ? random() % limit : 0; }

void DamageBytes(std::string& data, Random& random) {
  static constexpr char kTelling[] = {0, 1, 0x7F, static_cast<char>(0x80), static_cast<char>(0xFF)};
  const size_t at = Below(random, data.size() + 1);
  const size_t length = Below(random, 1 + Below(random, 64));
  switch (random() % 6) {
    case 0:
      data.resize(at);
      break;
    case 1:
      data.erase(at, length);
      break;
    case 2:
      data.insert(at, length, kTelling[random() % std::size(kTelling)]);
      break;
    case 3:
      data.insert(at, data.substr(Below(random, data.size()), length));
      break;
    case 4:
      if (at < data.size()) data[at] ^= 1 << random() % 8;
      break;
    case 5:
      if (at < data.size()) data[at] = static_cast<char>(random());
      break;
  }
}

void ReplaceNumber(std::string& data, Random& random) {
  static const std::string kTelling[] = {"0",     "1",       "2",          "-1",          "0.001",      "255", "32767",
                                         "65536", "1000000", "2147483647", "-2147483648", "4294967296", "1e30"};
  const size_t begin = data.find_first_of("0123456789", Below(random, data.size()));
  if (begin == std::string::npos) return;
  const size_t end = std::min(data.find_first_not_of("0123456789.", begin), data.size());
  data.replace(begin, end - begin, kTelling[random() % std::size(kTelling)]);
}

// The text between two signs, from some place on: its begin and its length.
std::pair<size_t, size_t> FindBetween(const std::string& data, char first, char last, Random& random) {
  const size_t begin = data.find(first, Below(random, data.size()));
  const size_t end = begin == std::string::npos ? begin : data.find(last, begin + 1);
  return end == std::string::npos ? std::pair<size_t, size_t>() : std::pair(begin + 1, end - begin - 1);
}

void CopyValue(std::string& data, Random& random) {
  const char quote = random() % 2 ? '"' : '\'';
  const auto [from, length] = FindBetween(data, quote, quote, random);
  const auto [to, old_length] = FindBetween(data, quote, quote, random);
  data.replace(to, old_length, data.substr(from, length));
}

// An XML element with all that it holds, from "<" to ">"; nothing when there is none.
std::pair<size_t, size_t> FindElement(const std::string& data, Random& random) {
  const size_t begin = data.find('<', Below(random, data.size()));
  size_t depth = 0;
  for (size_t at = begin, end; at != std::string::npos; at = data.find('<', end)) {
    end = data.find('>', at);
    if (end == std::string::npos) break;
    if (data[at + 1] == '/') {
      if (depth-- == 0) break;  // the end of what lies around it
    } else if (data[end - 1] != '/') {
      ++depth;
    }
    if (!depth) return {begin, end + 1 - begin};
  }
  return {};
}

void MoveElement(std::string& data, Random& random) {
  const auto [from, length] = FindElement(data, random);
  const std::string element = data.substr(from, std::min<size_t>(length, 100'000));
  if (element.size() < length) return;
  if (random() % 2) data.erase(from, length);
  const auto [to, other_length] = FindElement(data, random);
  for (size_t copies = random() % 3; other_length && copies--;) data.insert(to, element);
}

}  // namespace

void Damage(std::string& data, Random& random) {
  static constexpr auto kReadable = {ReplaceNumber, CopyValue, MoveElement};  // as text, or as XML
  const bool stays_readable = random() % 2;
  for (size_t changes = 1 + Below(random, 8); changes--;) {
    if (stays_readable) {
      kReadable.begin()[random() % kReadable.size()](data, random);
    } else {
      DamageBytes(data, random);
    }
  }
}
