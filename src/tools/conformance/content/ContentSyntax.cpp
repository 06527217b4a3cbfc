/*
 * Goes through the bytes of content as plain tokens, without building elements. CheckContentSyntax
 * joins the content and runs a Scanner over it, which passes on what it finds about strings and
 * numbers and gathers the resource names that operators use. Outside part 1, CheckResources then
 * looks these names up in the owner's own resources and can copy missing ones from the outer ones.
 * The result tells whether strings or reals make it necessary to write the content anew.
 */
#include "tools/conformance/content/ContentSyntax.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <set>
#include <string_view>

#include "base/core/Ascii.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/content/ContentInput.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/CharClass.h"
#include "sdf/read/SyntaxFindings.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;
using ResourceNames = std::set<std::pair<N, std::string>>;

// What the last name in front of an operator stands for
struct NamingOperator {
  std::string_view op;
  N category;
  size_t names;  // that it has, if the last one is to count
};
// BDC and DP have a tag in front of the name, hence 2: in "/Span /MC0 BDC" the name MC0 counts.
// With only one name the properties aren't a resource.
constexpr NamingOperator kNamingOperators[] = {
    {"Do", N::XObject, 1},     {"gs", N::ExtGState, 1},  {"Tf", N::Font, 1},     {"sh", N::Shading, 1},
    {"cs", N::ColorSpace, 1},  {"CS", N::ColorSpace, 1}, {"scn", N::Pattern, 1}, {"SCN", N::Pattern, 1},
    {"BDC", N::Properties, 2}, {"DP", N::Properties, 2}};

// These need no entry in the resources, so cs and CS with them are not counted as uses.
bool IsBuiltInSpace(std::string_view name) {
  return name == "DeviceGray" || name == "DeviceRGB" || name == "DeviceCMYK" || name == "Pattern";
}

bool IsOctal(char c) { return c >= '0' && c <= '7'; }

// Keeps only views of the content, which must outlive it. Each ReadToken takes at least one
// character, so Run comes to an end.
class Scanner {
public:
  Scanner(std::string_view content, const SDF::SyntaxFindings& findings) : m_rest(content), m_findings(findings) {}

  void Run() {
    while (SkipSpace()) ReadToken();
  }
  const ResourceNames& GetUsed() const noexcept { return m_used; }
  bool HasBadString() const noexcept { return m_has_bad_string; }
  bool HasLargeReal() const noexcept { return m_has_large_real; }

private:
  // The cast keeps bytes from 128 on from turning negative before they are classified.
  template <class Wanted>
  std::string_view TakeWhile(Wanted wanted) {
    const auto end = std::ranges::find_if_not(m_rest, [&](char c) { return wanted(static_cast<unsigned char>(c)); });
    const std::string_view taken = m_rest.substr(0, static_cast<size_t>(end - m_rest.begin()));
    m_rest.remove_prefix(taken.size());
    return taken;
  }
  // The caller makes sure that something is left.
  char Take() {
    const char c = m_rest.front();
    m_rest.remove_prefix(1);
    return c;
  }

  bool SkipSpace() {
    // Space may follow a comment and another comment that space, so both are skipped in turns.
    // False means that the content is at its end.
    for (;;) {
      TakeWhile(SDF::kWhiteSpace);
      if (!m_rest.starts_with('%')) return !m_rest.empty();
      TakeWhile([](int c) { return c != '\n' && c != '\r'; });
    }
  }

  void ReadToken() {
    const auto is_part = [](int c) { return !SDF::kTokenEnds(c); };
    switch (m_rest.front()) {
      case '(':
        return ReadString();
      case '<':
        Take();
        if (!m_rest.starts_with('<')) return ReadHexString();
        Take();
        // From here the count is 100 or more until the next operator, so it can't match a table
        // entry. "/Span << /Lang (en) >> BDC" ends with 101 names and uses no resource.
        m_names = kWithin;
        return;
      case '/':
        Take();
        m_name = TakeWhile(is_part);
        ++m_names;
        return;
      default:
        break;
    }
    // Empty when a lone delimiter such as ] or > is next. It is taken alone, or the scan would
    // stand still.
    const std::string_view token = TakeWhile(is_part);
    if (token.empty())
      Take();
    else if (IsDigit(token[0]) || token[0] == '-' || token[0] == '+' || token[0] == '.')
      CheckNumber(std::string(token));
    else if (token != "true" && token != "false" && token != "null")
      Use(token);
  }

  void CheckNumber(const std::string& text) {
    constexpr size_t kHarmless = 4;  // digits
    // Four plain digits reach 9999 at most, far below the limit, so short numbers are not parsed
    // at all.
    if (text.size() <= kHarmless) return;
    double value = 0;
    // from_chars reads a minus but no plus, so a plus is stepped over.
    const size_t sign = text[0] == '+';
    const auto read = std::from_chars(text.data() + sign, text.data() + text.size(), value);
    if (read.ec != std::errc() || read.ptr != text.data() + text.size()) return;
    m_findings.OnNumber(text, true, value);
    // Only numbers written with a point are reals: 40000.5 sets the flag, 40000 doesn't.
    m_has_large_real |= std::abs(value) > kLargestReal && text.find('.') != text.npos;
  }

  void ReadString() {
    size_t size = 0;
    Take();
    // Each turn counts one byte of the string, not of its spelling: (a\051b) gives 3. Inner
    // brackets count too, and the last one leaves the loop before it is counted. An unclosed
    // string runs to the end.
    for (int depth = 1; !m_rest.empty(); ++size) {
      const char c = Take();
      if (c == '\\' && !m_rest.empty()) {
        // Taking the character behind the backslash here keeps an escaped bracket from changing
        // the depth.
        if (IsOctal(Take())) TakeOctal();
      } else if (c == '(') {
        ++depth;
      } else if (c == ')' && --depth == 0) {
        break;
      }
    }
    m_findings.OnString(size);
  }
  void TakeOctal() {
    // An octal code has three digits at most, and the first is taken already: in \0534 the 4 is a
    // character of its own.
    for (int i = 0; i < 2 && !m_rest.empty() && IsOctal(m_rest.front()); ++i) Take();
  }

  void ReadHexString() {
    const std::string_view text = TakeWhile([](int c) { return c != '>'; });
    if (!m_rest.empty()) Take();
    size_t digits = 0;
    bool is_sound = true;
    // White space between digits is allowed and not counted. <41 4> has three digits, so it is
    // reported and marks the content for writing anew. A character that is no hex digit does the
    // same.
    for (const char c : text) {
      if (SDF::kWhiteSpace(static_cast<unsigned char>(c))) continue;
      ++digits;
      is_sound &= HexDigit(static_cast<unsigned char>(c)) >= 0;
    }
    if (!is_sound || digits % 2) {
      m_findings.Add(SDF::SyntaxFinding::odd_hex_digits);
      m_has_bad_string = true;
    }
    m_findings.OnString(digits / 2);
  }

  void Use(std::string_view op) {
    const auto* const found = std::ranges::find(kNamingOperators, op, &NamingOperator::op);
    // Names are kept as they are spelled. One with a # code would have to be decoded before it
    // could be looked up, so it is left out.
    const bool is_coded = m_name.find('#') != m_name.npos;
    if (found != std::end(kNamingOperators) && m_names == found->names && !is_coded &&
        !(found->category == N::ColorSpace && IsBuiltInSpace(m_name)))
      m_used.emplace(found->category, m_name);
    // The last name stays in m_name, but with a count of 0 no operator can use it again.
    m_names = 0;
    if (op == "ID") SkipImage();
  }

  // Its data may have anything in them. Behind the end comes text again.
  void SkipImage() {
    constexpr size_t kLookAhead = 16;
    const auto is_text = [](char c) {
      return (c >= ' ' && c <= '~') || SDF::kWhiteSpace(static_cast<unsigned char>(c));
    };
    // The bytes "EI" may also occur in the data. They count as the end only with white space
    // before them, white space or nothing behind, and plain text in the next 16 bytes.
    for (size_t at = m_rest.find("EI"); at != m_rest.npos; at = m_rest.find("EI", at + 1)) {
      const std::string_view behind = m_rest.substr(at + 2, kLookAhead);
      if (at == 0 || !SDF::kWhiteSpace(static_cast<unsigned char>(m_rest[at - 1])) ||
          !std::ranges::all_of(behind, is_text) ||
          (!behind.empty() && !SDF::kWhiteSpace(static_cast<unsigned char>(behind[0]))))
        continue;
      m_rest.remove_prefix(at + 2);
      return;
    }
    // Without an end nothing behind ID can be told from data, so the scan stops here.
    m_rest = {};
  }

  static constexpr size_t kWithin = 100;  // names of a dictionary follow

  std::string_view m_rest;
  const SDF::SyntaxFindings& m_findings;
  std::string_view m_name;  // the last one
  size_t m_names = 0;       // since the last operator
  ResourceNames m_used;
  bool m_has_bad_string = false, m_has_large_real = false;
};

void CheckResources(ConformanceRun& run, Obj& owner, const Obj* outer, const ResourceNames& used) {
  Obj* const own = SDF::FindDict(&owner, N::Resources);
  for (const auto& [category, name] : used) {
    if (SDF::FindLive(SDF::FindDict(own, category), name)) continue;
    if (!run.Report(Finding::resource_of_others, &owner)) return;
    // An owner without resources gets a copy of all the outer ones, which serves the other names
    // as well. Otherwise names are copied one by one, and one that the outer resources lack stays
    // missing.
    if (!own) {
      if (outer) owner.PutCopy(N::Resources, *outer);
      return;
    }
    const Obj* const found = SDF::FindLive(SDF::FindDict(outer, category), name);
    if (found) SDF::GetOrCreateDict(*own, category).PutCopy(name, *found);
  }
}

}  // namespace

bool CheckContentSyntax(ConformanceRun& run, Obj& owner, const Obj* outer_resources) {
  constexpr size_t kLargest = size_t(1) << 28;
  // A form is itself the stream. A page has its content in /Contents, as one stream or as an array
  // of parts that are read as one.
  const Obj* const contents = owner.IsStream() ? &owner : SDF::FindLive(&owner, N::Contents);
  if (!run.IsPDFA() || !contents || !(contents->IsStream() || contents->IsArray())) return false;
  ContentInput input(ContentInput::Parts{*contents});
  const std::vector<unsigned char> bytes = Filters::ReadAll(input, kLargest);
  const SDF::SyntaxFindings findings(&run.doc.GetDocument());
  Scanner scanner({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, findings);
  scanner.Run();
  if (!run.IsPart1()) CheckResources(run, owner, outer_resources, scanner.GetUsed());
  // Large reals matter in part 1 only, bad strings in each part, and neither unless the run
  // converts.
  return run.Converts() && (scanner.HasBadString() || (run.IsPart1() && scanner.HasLargeReal()));
}

}  // namespace qox::PDF::PDFA
