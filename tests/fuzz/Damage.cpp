/*
 * Makes broken input from good input by random changes to a string. Damage is the way in: it picks
 * one kind of change and applies it several times, either to raw bytes or to text such as XML. A
 * zip archive mostly goes through DamagePart instead, which unpacks it, calls Damage for one entry
 * and packs it again, so that the damage gets past the archive's own checks. All choices draw from
 * the one generator that is passed along, so adding or reordering a draw changes the results for a
 * known seed.
 */
#include "Damage.h"

#include "io/packages/ZIPEncode.h"
#include "io/packages/ZipFile.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace {

using Random = std::mt19937;

// Gives 0 to limit - 1. For a limit of 0 it gives 0 too, which avoids a division by zero but is no
// valid index into empty data.
size_t Below(Random& random, size_t limit) { return limit ? random() % limit : 0; }

void DamageBytes(std::string& data, Random& random) {
  static constexpr char kTelling[] = {0, 1, 0x7F, static_cast<char>(0x80), static_cast<char>(0xFF)};
  // May be one past the last byte, which cutting, erasing and inserting allow; the two cases that
  // change a byte in place test for it.
  const size_t at = Below(random, data.size() + 1);
  // Drawn twice, so that short lengths are more frequent; it is at most 63 and can be 0.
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

// All that lies behind stays where offsets say that it is.
void OverwriteNumber(std::string& data, Random& random) {
  static constexpr uint32_t kTelling[] = {0,      1,      2,      0x7F,       0x80,       0xFF,
                                          0x7FFF, 0x8000, 0xFFFF, 0x7FFFFFFF, 0x80000000, ~0u};
  // The width is 1, 2 or 4 bytes, and the place is rounded down to a multiple of it, where binary
  // formats tend to keep numbers: 10 becomes 8 for a width of 4.
  const size_t width = size_t{1} << random() % 3, at = Below(random, data.size()) / width * width;
  const uint32_t value = random() % 4 ? kTelling[random() % std::size(kTelling)] : random();
  // The lowest byte goes first, so 0x8000 in two bytes is written as 00 80. At the end of the data
  // the rest is dropped, so the size never changes.
  for (size_t i = 0; i < width && at + i < data.size(); ++i) data[at + i] = static_cast<char>(value >> 8 * i);
}

void ReplaceNumber(std::string& data, Random& random) {
  static const std::string kTelling[] = {"0",     "1",       "2",          "-1",          "0.001",      "255", "32767",
                                         "65536", "1000000", "2147483647", "-2147483648", "4294967296", "1e30"};
  // The search can start inside a number, so only its tail may be replaced: "1234" can become
  // "12255".
  const size_t begin = data.find_first_of("0123456789", Below(random, data.size()));
  if (begin == std::string::npos) return;
  // A number that ends the data gives npos, which is brought down to the size.
  const size_t end = std::min(data.find_first_not_of("0123456789.", begin), data.size());
  data.replace(begin, end - begin, kTelling[random() % std::size(kTelling)]);
}

// The text between two signs, from some place on: its begin and its length.
std::pair<size_t, size_t> FindBetween(const std::string& data, char first, char last, Random& random) {
  const size_t begin = data.find(first, Below(random, data.size()));
  const size_t end = begin == std::string::npos ? begin : data.find(last, begin + 1);
  // For a="xy" with quotes this gives (3, 2). When a sign is missing, both are 0.
  return end == std::string::npos ? std::pair<size_t, size_t>() : std::pair(begin + 1, end - begin - 1);
}

void CopyValue(std::string& data, Random& random) {
  const char quote = random() % 2 ? '"' : '\'';
  const auto [from, length] = FindBetween(data, quote, quote, random);
  const auto [to, old_length] = FindBetween(data, quote, quote, random);
  // The value is copied before the data changes. Without a second place to put it, both numbers
  // are 0 and it goes to the front.
  data.replace(to, old_length, data.substr(from, length));
}

// An XML element with all that it holds, from "<" to ">"; nothing when there is none.
std::pair<size_t, size_t> FindElement(const std::string& data, Random& random) {
  const size_t begin = data.find('<', Below(random, data.size()));
  size_t depth = 0;
  // Goes from tag to tag and counts how deep it is, without comparing names. In <a><b/></a> the
  // depth is 1, stays 1 at <b/> and returns to 0 at </a>, so the whole is returned.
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
  // Elements over 100,000 bytes are left alone, which limits how much a copy can add.
  if (element.size() < length) return;
  if (random() % 2) data.erase(from, length);
  const auto [to, other_length] = FindElement(data, random);
  // Puts in none, one or two copies, so together with the erasing above an element can be lost,
  // moved or multiplied.
  for (size_t copies = random() % 3; other_length && copies--;) data.insert(to, element);
}

void DamageText(std::string& data, Random& random) {  // or XML
  static constexpr auto kChanges = {ReplaceNumber, CopyValue, MoveElement};
  kChanges.begin()[random() % kChanges.size()](data, random);
}

// One of its parts, as nobody reads an archive whose own bytes are wrong. False: it is none.
bool DamagePart(std::string& data, Random& random) {
  using namespace qox::Filters;
  try {
    zip::ZipFile package(ExtSharedBufInputFilter::CreateFromCopy(data.data(), data.size()));
    const size_t chosen = Below(random, package.GetEntries().size());
    MemoryFilter packed(data.size() + 4096, false);
    zipencode::ZIPEncode archive(&packed);
    archive.m_level = 1;
    for (const FileEntry& entry : package.GetEntries()) {
      const std::vector<unsigned char> bytes = ReadAll(*package.GetEntryStream(entry));
      std::string part(bytes.begin(), bytes.end());
      // Compares addresses, so the loop must go by reference; a copy of the entry would never be
      // the chosen one.
      if (&entry == &package.GetEntries()[chosen]) Damage(part, random);
      archive.BeginEntry(entry.name);
      FilterWriter writer(archive);
      writer.WriteString(qox::StringRef(part));
      writer.Flush();
      archive.EndEntry();
    }
    archive.Finish();
    packed.SetAsInputFilter();
    const std::vector<unsigned char> bytes = ReadAll(packed);
    // The data is replaced only here, at the very end, so it is unchanged whenever an exception
    // leads to false and Damage can go on with it.
    data.assign(bytes.begin(), bytes.end());
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace

void Damage(std::string& data, Random& random) {
  // One archive in eight is damaged in its own bytes, as is one that cannot be unpacked.
  if (data.starts_with("PK") && random() % 8 && DamagePart(data, random)) return;
  // The text changes stand here twice, which gives them half of the draws.
  static constexpr auto kKinds = {DamageBytes, OverwriteNumber, DamageText, DamageText};
  const auto change = kKinds.begin()[random() % kKinds.size()];
  for (size_t changes = 1 + Below(random, 8); changes--;) change(data, random);
}
