// Fields: an instruction, and the result that the program which wrote the file has put there. Most show it, some as a
// link; the others show something new in its place.
//
// Fields may begin in the instruction or the result of others, and end paragraphs later. So they lie on a stack, and
// what a field shows is decided where its instruction ends.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "io/schema/Node.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/word/document/FieldInstruction.h"
#include "ooxml/word/format/RunProperties.h"

namespace qox::OOXML {

struct PageField {  // what only the page tells
  Layout::Field::Shows shows;
  Layout::NumberFormat format = Layout::NumberFormat::none;
  std::string anchor = {};
  std::string otherwise = {};
  bool takes_last = false;
  std::function<std::optional<std::string>(const Layout::Field::Show&)> compute = {};
};

struct FieldContent {
  bool keeps_result = false;  // only the link counts then; but where there is none, the text does
  std::string text = {};
  std::optional<PageField> page = {};             // instead of text
  std::unique_ptr<Layout::Element> element = {};  // likewise
  std::string link = {};                          // see Layout::LinkTarget
  std::string font = {};                          // instead of that of the result
  XML::Emu size = 0;                              // likewise; 0: none
  size_t own_words = 0;  // where those begin in the instruction that are shown as they stand there; 0: none are
  std::function<bool(StringRef)> is_shown_by = {};  // whether a result says the same as the text, and may stay
  bool is_contents = false;                         // a table of contents: its links don't look like any
  bool hides_rest = false;                          // and what stands between it and the number of the page
};

// A field in the instruction of another one
struct InnerField {
  std::string text;               // for those who don't know the page
  std::optional<PageField> page;  // nothing: the text stands for all pages
};

// What stands in an instruction: a text, up to the next piece, or something else, such as a tab or a picture
struct InstructionPiece {
  size_t begin;
  const XML::Node* node;
};

struct OpenField {
  std::string instruction = {};
  std::vector<InstructionPiece> pieces = {};
  std::string result = {};             // its text
  std::vector<InnerField> inner = {};  // see kInnerField
  const XML::Node* form = nullptr;     // w:ffData
  bool is_locked = false;              // it keeps its result
  bool shows_result = false;           // the instruction has ended
  bool is_in_contents = false;         // itself, or a field around it
  bool is_hidden_around = false;       // by fields around it
  size_t linked = 0;                   // the place of the innermost open field with a link, from 1; 0: there is none
  FieldContent content = {};           // once the instruction has ended
  std::optional<RunProperties> format = {};  // of the last text in it

  bool Hides() const { return is_hidden_around || !shows_result || !content.keeps_result; }
};

// Takes the last one off the stack. It comes back when something is to be shown in place of its result; else the field
// around it, if any, learns its text.
std::optional<OpenField> CloseField(std::vector<OpenField>& fields);

// Where text leads to, see Layout::LinkTarget. An address such as "#here" is a place in the document itself.
std::string MakeLink(StringRef address, StringRef anchor);

// With `as_number`, the field shows digits, whatever its format.
Layout::Field MakeField(const PageField& page, std::shared_ptr<Layout::Style> style, bool as_number = false);

// The instruction, or a part of it, where inner fields give way to their texts. Without `show` these are the last ones
// that somebody has seen.
std::string FillInnerFields(StringRef text, const std::vector<InnerField>& fields,
                            const Layout::Field::Show* show = nullptr, bool as_numbers = false);

}  // namespace qox::OOXML
