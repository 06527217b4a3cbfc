// The lexer of PDF syntax: every reader of objects, content, character maps and calculator functions stands on it.
//
// GetObj reads one value onto the operand stack; a token that is no value (a keyword, an operator, a closing bracket)
// stays in Token() for the caller. So does one that cuts an array or a dictionary short, which is on the stack then.
// What a container may hold beyond plain values, references above all, a subclass adds through the hooks. Damage costs
// as little as possible: what makes no sense in its place is passed over.
#pragma once

#include <string>

#include "sdf/read/OperandStack.h"
#include "sdf/read/SyntaxFindings.h"
#include "sdf/read/TokenReader.h"

namespace qox::SDF {

class Document;

class Parser {
public:
  explicit Parser(Document* doc);
  Parser(Document* doc, Filters::Filter& input);
  Parser(const Parser&) = delete;
  virtual ~Parser() = default;

  bool GetObj();
  // Reads values up to a token that is none, and returns it. With `after_first`, stores where the token after the
  // first value begins.
  StringRef ParseToKeyword(bool clear, uint64_t* after_first = nullptr);
  StringRef Token() const noexcept { return m_token; }
  bool EndedTooDeep() const noexcept;  // the last value failed, as it has more levels than can be read
  void Reset();                        // forgets what was read and what the input holds in its buffer

  // Finds "%PDF-1.7" or the like near the start of the input and goes behind it; the result is its text.
  std::string SkipHeader();
  // Reads a byte, behind a line end if there is one.
  int GetAfterEOL();
  int PeekAfterEOL();
  int SkipSpace();  // white space and comments; the next byte, which is not read, or -1

  virtual Obj* CreateNull();

  OperandStack m_operand_stack;
  TokenReader m_stream;

protected:
  // True when the token was taken, as a rule by pushing a value.
  virtual bool ContainerOperator(StringRef /*token*/) { return false; }
  // True when the token shows that the end of an array or dictionary is missing.
  virtual bool EndsContainer(StringRef token) const { return token == "endobj" || token == "stream" || token == "obj"; }
  virtual void PushNumber(double value) { m_operand_stack.PushNumber(value); }
  // Numbers are read where they lie, unless `wanted`, the findings or the host's own conversion need their text.
  void KeepNumberText(bool wanted) noexcept;

  void ReadToken();
  // For "R" behind two numbers. The second pushes the indirect object of the document.
  bool TakeReference(StringRef token, uint32_t* number, uint32_t* generation);
  bool PushReference(StringRef token);
  size_t ContainerSize() const noexcept { return m_operand_stack.Size() - m_container_start; }  // of the innermost one
  void StartAtDepthZero() noexcept { m_nesting = m_open_arrays = m_container_start = 0; }

  Document* mp_doc;
  SyntaxFindings m_findings;
  std::string m_token;
  bool m_needs_number_text = true;  // in the token, for a number that was read

private:
  void LexNumber();
  void LexName();
  void LexLiteralString();
  void ReadEscape();
  void LexHexString();
  void LexValues();
  bool LexArray();
  bool LexDict();
  void BuildDict(size_t first);

  size_t m_nesting = 0;          // arrays and dictionaries that are open
  size_t m_open_arrays = 0;      // of these
  size_t m_container_start = 0;  // of the innermost one's values on the stack
  uint32_t m_whole_numbers = 0;  // a bit for each number, the last one the lowest: whether it has digits only
};

}  // namespace qox::SDF
