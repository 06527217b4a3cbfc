#include "sdf/read/Parser.h"

#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Nesting.h"
#include "sdf/read/CharClass.h"

namespace qox::SDF {
namespace {

// Of a key that occurs twice, the last one holds; other programs take the first. That matters unless both say the same,
// or what nobody reads: some programs give time stamps the /Type of a signature, too.
bool IsContradiction(const Dict& dict, Key key, const Obj& value) {
  const Obj* const known = dict.Get(key).Value();  // no reference is followed: this parser is busy
  if (known->IsIndirect() || value.IsIndirect()) return known != &value;
  if (known->IsNull()) return false;
  const auto is_signature = [](const Obj& type) { return type.IsName("Sig") || type.IsName("DocTimeStamp"); };
  if (key.Text() == "Type" && is_signature(*known) && is_signature(value)) return false;
  EqualityOptions exactly;
  exactly.is_exact = true;
  return !known->IsEqualValue(&value, false, exactly);
}

constexpr size_t kLongestCutString = 65536;

constexpr ByteSet kStringMarks("()\\\r");

// A header in a text: letters, "-", digits, ".", digits, all behind a "%". The result is what follows the match.
const char* MatchHeader(const char* at, const char* end) {
  auto skip = [&](auto wanted) {
    const char* from = at;
    while (at != end && wanted(*at)) ++at;
    return at != from && at != end;
  };
  if (!skip(IsLetter) || *at++ != '-' || !skip(IsDigit) || *at++ != '.') return nullptr;
  return skip(IsDigit) ? at : nullptr;
}

uint32_t ToUnsigned(double number) { return number > 0 && number <= UINT32_MAX ? static_cast<uint32_t>(number) : 0; }

}  // namespace

Parser::Parser(Document* doc) : m_operand_stack(*this), mp_doc(doc), m_findings(doc) {}

Parser::Parser(Document* doc, Filters::Filter& input) : Parser(doc) { m_stream.AttachFilter(input); }

void Parser::KeepNumberText(bool wanted) noexcept {
  m_needs_number_text = wanted || m_findings || Filters::GetNumberReadProc() != Filters::DefaultNumberReadProc;
}

void Parser::Reset() {
  m_token.clear();
  m_operand_stack.Clear();
  m_stream.Flush();
}

Obj* Parser::CreateNull() { return mp_doc ? mp_doc->SharedNull() : new Null; }

bool Parser::EndedTooDeep() const noexcept { return m_nesting > Nesting::kMostLevels; }

int Parser::SkipSpace() {
  int next;
  while ((next = m_stream.SkipWhile(kWhiteSpace.has)) == '%') {
    for (int c = 0; c >= 0 && c != '\n' && c != '\r';) c = m_stream.Get();
  }
  return next;
}

void Parser::ReadToken() {
  if (m_stream.ReadShortWord(m_token)) return;
  m_token.clear();
  const int next = SkipSpace();
  if (next < 0) return;
  if (kDelimiters(next))
    m_token += static_cast<char>(m_stream.Get());
  else
    m_stream.AppendUntil(kTokenEnds.has, m_token);
}

bool Parser::GetObj() {
  if (double value; !m_needs_number_text && m_stream.ReadPlainNumber(value)) return PushNumber(value), true;
  ReadToken();
  switch (m_token.empty() ? '\0' : m_token[0]) {
    case '(':
      LexLiteralString();
      return true;
    case '/':
      LexName();
      return true;
    case '<':
      if (m_stream.Peek() == '<') return LexDict();
      LexHexString();
      return true;
    case '[':
      return LexArray();
    case '+':
    case '-':
    case '.':
    case '0':
    case '1':
    case '2':
    case '3':
    case '4':
    case '5':
    case '6':
    case '7':
    case '8':
    case '9':
      LexNumber();
      return true;
    case 't':
    case 'f':
    case 'n':
      if (m_token == "null")
        m_operand_stack.PushNull();
      else if (m_token == "true" || m_token == "false")
        m_operand_stack.PushBool(m_token[0] == 't');
      else
        return false;
      return true;
    default:
      return false;
  }
}

StringRef Parser::ParseToKeyword(bool clear, uint64_t* after_first) {
  if (clear) m_operand_stack.Clear();
  StartAtDepthZero();
  bool is_value = GetObj();
  if (after_first) {
    SkipSpace();
    *after_first = m_stream.Tell();
  }
  while (is_value) is_value = GetObj();
  return m_token;
}

// What damage has put behind a number doesn't take its value. An exponent does: most such numbers are tiny.
void Parser::LexNumber() {
  if (m_findings) m_whole_numbers = m_whole_numbers << 1 | std::ranges::all_of(m_token, IsDigit);
  double value;
  const bool converted = Filters::GetNumberReadProc()(m_token.c_str(), &value);
  if (!converted && value == 0) {
    StringRef rest(m_token);
    rest.TakeWhile([](char c) { return c == '+' || c == '-'; });
    rest.TakeWhile([](char c) { return IsDigit(c); });
    if (rest.ConsumePrefix(".")) rest.TakeWhile([](char c) { return IsDigit(c); });
    const std::string number = m_token.substr(0, m_token.size() - rest.size());
    if (!rest.empty() && ToLower(rest.Front()) != 'e') Filters::GetNumberReadProc()(number.c_str(), &value);
  }
  if (m_findings) value = m_findings.OnNumber(m_token, converted, value);
  if (m_findings.KeepsReals() && StringRef(m_token).Contains('.'))
    m_operand_stack.PushObj(new OriginalStringNumber(value, m_token));
  else
    PushNumber(value);
}

// "#" and two hexadecimal digits stand for a byte; any other "#" for itself.
void Parser::LexName() {
  m_token.clear();
  m_stream.AppendUntil(kTokenEnds.has, m_token);
  if (const size_t first = m_token.find('#'); first != std::string::npos) {
    size_t to = first;
    for (size_t from = first; from < m_token.size(); ++from) {
      char c = m_token[from];
      if (c == '#' && from + 2 < m_token.size()) {
        const int high = HexDigit(static_cast<unsigned char>(m_token[from + 1]));
        const int low = HexDigit(static_cast<unsigned char>(m_token[from + 2]));
        if (high >= 0 && low >= 0) {
          c = static_cast<char>(high << 4 | low);
          from += 2;
        }
      }
      m_token[to++] = c;
    }
    m_token.resize(to);
  }
  m_findings.OnName(m_token);
  m_operand_stack.PushName(m_token);
}

void Parser::LexLiteralString() {
  m_token.clear();
  for (int depth = 1;;) {
    m_stream.AppendUntil(kStringMarks.has, m_token);
    const int c = m_stream.Get();
    if (c < 0) {  // some of the text may be the rest of the file
      m_findings.OnCorrupt();
      if (m_token.size() > kLongestCutString) m_token.resize(kLongestCutString);
      break;
    }
    if (c == '\\') {
      ReadEscape();
    } else if (c == '\r') {  // any line end is a line feed
      if (m_stream.Peek() == '\n') m_stream.Get();
      m_token += '\n';
    } else {
      depth += c == '(' ? 1 : -1;
      if (depth == 0) break;
      m_token += static_cast<char>(c);
    }
  }
  m_findings.OnString(m_token.size());
  m_operand_stack.PushObj(new Str(StringRef(m_token)));
}

void Parser::ReadEscape() {
  const int c = m_stream.Get();
  switch (c) {
    case -1:
      return;
    case 'n':
      m_token += '\n';
      return;
    case 'r':
      m_token += '\r';
      return;
    case 't':
      m_token += '\t';
      return;
    case 'b':
      m_token += '\b';
      return;
    case 'f':
      m_token += '\f';
      return;
    case '\n':
      return;  // the string goes on in the next line
    case '\r':
      if (m_stream.Peek() == '\n') m_stream.Get();
      return;
    default:
      break;
  }
  if (c < '0' || c > '7') {
    m_token += static_cast<char>(c);
    return;
  }
  int value = c - '0';
  for (int i = 0; i < 2 && m_stream.Peek() >= '0' && m_stream.Peek() <= '7'; ++i)
    value = value * 8 + m_stream.Get() - '0';
  m_token += static_cast<char>(value);
}

// Bytes that are no digits are passed over.
void Parser::LexHexString() {
  m_token.clear();
  int high = -1;
  for (int c; (c = SkipSpace()) >= 0;) {
    m_stream.Get();
    if (c == '>') break;
    const int digit = HexDigit(c);
    if (digit < 0) {
      m_findings.OnCorrupt();
    } else if (high < 0) {
      high = digit;
    } else {
      m_token += static_cast<char>(high << 4 | digit);
      high = -1;
    }
  }
  if (high >= 0) {
    m_token += static_cast<char>(high << 4);
    m_findings.Add(SyntaxFinding::odd_hex_digits);
  }
  m_findings.OnString(m_token.size());
  m_operand_stack.PushObj(new Str(StringRef(m_token)));
}

// Reads the values of an array or a dictionary up to its end, or up to what shows that this is missing: the end of what
// it lies in, or a keyword. Other words and brackets have no business here and are passed over.
void Parser::LexValues() {
  if (++m_nesting > Nesting::kMostLevels) QOX_FAIL("Exceeds maximum nesting level");
  const size_t outer_start = std::exchange(m_container_start, m_operand_stack.Size());
  for (;;) {
    while (GetObj()) {
    }
    if (m_token.empty() || (m_token == "]" && m_open_arrays) || (m_token == ">" && m_stream.Peek() == '>')) break;
    if (ContainerOperator(m_token)) continue;
    m_findings.OnCorrupt();
    if (EndsContainer(m_token)) break;
  }
  m_container_start = outer_start;
  --m_nesting;
}

bool Parser::LexArray() {
  const size_t first = m_operand_stack.Size();
  ++m_open_arrays;
  LexValues();
  --m_open_arrays;
  const bool complete = m_token == "]";
  if (!complete) m_findings.OnDoubtful();  // other programs drop the object
  const size_t size = m_operand_stack.Size() - first;
  m_findings.OnArray(size);
  std::unique_ptr<Array> array(new Array(static_cast<uint32_t>(size)));
  for (size_t i = first; i < first + size; ++i) array->Append(m_operand_stack.TakeAt(i));
  m_operand_stack.Discard(size);
  m_operand_stack.PushObj(array.release());
  return complete;
}

bool Parser::LexDict() {
  m_stream.Get();
  const size_t first = m_operand_stack.Size();
  LexValues();
  const bool complete = m_token == ">";
  if (complete)
    m_stream.Get();
  else
    m_findings.OnCorrupt();
  BuildDict(first);
  return complete;
}

// What stands where a key belongs and is none goes, and so does a last key without a value.
void Parser::BuildDict(size_t first) {
  const size_t end = m_operand_stack.Size();
  std::unique_ptr<Dict> dict(new Dict);
  dict->Reserve(static_cast<uint32_t>((end - first) / 2));
  std::set<std::string> keys;  // only for findings
  for (size_t i = first; i < end;) {
    if (i + 1 < end && m_operand_stack.IsNameAt(i)) {
      const Key key = m_operand_stack.GetNameAt(i);
      Obj* const value = m_operand_stack.TakeAt(i + 1);
      if (m_findings && !keys.insert(key.Text().ToStdString()).second && IsContradiction(*dict, key, *value))
        m_findings.OnCorrupt();
      dict->Put(key, value);
      i += 2;
    } else {
      m_findings.OnCorrupt();
      ++i;
    }
  }
  m_findings.OnDict(dict->Size());
  m_operand_stack.Discard(end - first);
  m_operand_stack.PushObj(dict.release());
}

// Without two numbers in front of it in the same container, "R" refers to nothing.
bool Parser::TakeReference(StringRef token, uint32_t* number, uint32_t* generation) {
  const size_t size = m_operand_stack.Size();
  if (token != "R" || size < m_container_start + 2 || !m_operand_stack.IsNumberAt(size - 2) ||
      !m_operand_stack.IsNumberAt(size - 1))
    return false;
  *number = ToUnsigned(m_operand_stack.GetNumberAt(size - 2));
  *generation = ToUnsigned(m_operand_stack.GetNumberAt(size - 1));
  m_operand_stack.Discard(2);
  return true;
}

bool Parser::PushReference(StringRef token) {
  uint32_t number, generation;  // which tells nothing that the table doesn't
  if (!TakeReference(token, &number, &generation)) return false;
  Obj* const object = number ? mp_doc->GetReferenced(number) : CreateNull();
  // Other programs find nothing behind such a reference.
  if (m_findings && ((m_whole_numbers & 3) != 3 || (number && !object->IsFree() && generation != object->GetGenNum())))
    m_findings.OnDoubtful();
  m_operand_stack.PushObj(object);
  return true;
}

std::string Parser::SkipHeader() {
  constexpr size_t kSearched = 4096, kLongest = 20;
  char text[kSearched];
  const char* end = text + m_stream.Read(reinterpret_cast<unsigned char*>(text), kSearched);
  for (const char* at = text; (at = static_cast<const char*>(memchr(at, '%', end - at)));) {
    const char* start = at++;
    const char* behind = MatchHeader(at, end);
    if (!behind || behind - start > static_cast<ptrdiff_t>(kLongest)) continue;
    m_stream.Seek(behind - text, Filters::Filter::e_begin);
    return {start, behind};
  }
  QOX_FAIL("PDF header not found. The file is not a valid PDF document.");
}

int Parser::GetAfterEOL() {
  int c = m_stream.Get();
  if (c == '\r') c = m_stream.Get();
  if (c == '\n') c = m_stream.Get();
  return c;
}

int Parser::PeekAfterEOL() {
  if (m_stream.Peek() == '\r') m_stream.Get();
  if (m_stream.Peek() == '\n') m_stream.Get();
  return m_stream.Peek();
}

}  // namespace qox::SDF
