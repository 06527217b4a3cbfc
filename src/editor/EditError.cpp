/*
 * Raises the editor's errors. FailEdit formats a message printf-style and throws an EditError,
 * whose constructor looks up the fixed text of the code with GetCodeText and hands both texts and
 * the number to the base exception. The number is kept there, and GetCode casts it back, so code
 * and text can't drift apart.
 */
#include "editor/EditError.h"

#include <algorithm>
#include <cstdarg>

#include "base/core/StringConcat.h"

namespace qox::PDF::Editor {

// Takes a plain number and not an EditCode, because the table knows more codes than the enum
// names. The texts are string literals, so callers may keep the pointer without copying.
const char* GetCodeText(uint32_t code) {
  // The numbers have gaps, for example after 36, so a row can't be found by its position. 67 and
  // 68 share a text: a text alone doesn't tell the code.
  static constexpr struct {
    uint32_t code;
    const char* text;
  } kTexts[] = {{0, ""},
                {1, "Buffer too small"},
                {2, "Badly formed expression"},
                {3, "No such object"},
                {4, "Out of memory"},
                {5, "Open failed"},
                {6, "Bad filename"},
                {7, "Too many arguments"},
                {8, "Missing quote"},
                {9, "Unknown macro"},
                {10, "Missing arguments"},
                {11, "Read failed"},
                {12, "Syntax error"},
                {13, "File name too long"},
                {14, "Unexpected format"},
                {15, "Does not exist"},
                {16, "Create failed"},
                {17, "Invalid image"},
                {18, "Acrobat internal error"},
                {19, "Out of range"},
                {20, "Stack overflow"},
                {21, "Stack underflow"},
                {22, "Write failed"},
                {23, "Bad nozzle"},
                {24, "Invalid argument"},
                {25, "Not in scope"},
                {26, "Not available"},
                {27, "Toolkit not ready"},
                {28, "Limit check"},
                {29, "Mismatch"},
                {30, "Atomic object"},
                {31, "Cancel"},
                {32, "System error"},
                {33, "Unmatched mark"},
                {34, "Missing key"},
                {35, "Type check"},
                {36, "Parsing error"},
                {39, "Poor accuracy for story construction"},
                {40, "Permission denied"},
                {42, "Invalid data"},
                {45, "Incorrect XML file"},
                {46, "Missing glyphs from fonts"},
                {48, "Unable to process URL request"},
                {49, "Rendering failed"},
                {54, "Overset text"},
                {58, "Would Block"},
                {60, "Timeout"},
                {62, "Upload Failed"},
                {63, "Download Failed"},
                {64, "Ulvex Online"},
                {65, "Invalid Uid"},
                {66, "Html Request Failed"},
                {67, "TIFF export Error"},
                {68, "TIFF export Error"},
                {93, "Translation Failed"},
                {96, "Unifont loading error"}};
  // Compares only the number of each row. For 37 no row matches and the search ends at the end of
  // the table, which must be checked before the row is read.
  const auto* const found = std::ranges::find(kTexts, code, [](const auto& row) { return row.code; });
  return found == std::end(kTexts) ? "(Unknown)" : found->text;
}

EditError::EditError(EditCode code, const std::string& message)
    : Exception("false", 0, "EditError", GetCodeText(static_cast<uint32_t>(code)), message.c_str(),
                static_cast<uint32_t>(code)) {}

// The format is checked like that of printf. Text from callers belongs in an argument for "%s",
// where its percent signs stay plain characters, and a std::string has to be passed as c_str().
void FailEdit(EditCode code, const char* format, ...) {
  va_list args;
  va_start(args, format);
  // The message is a string of its own before the throw, so va_end can run first: nothing after
  // the throw is reached.
  const std::string message = StringPrintfV(format, args);
  va_end(args);
  throw EditError(code, message);
}

}  // namespace qox::PDF::Editor
