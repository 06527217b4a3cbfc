/*
 * Reads the group of a form field and builds the ffData element that describes it in
 * WordprocessingML. Read first collects the whole group in a FormField, with numbers, texts and
 * list entries apart, so that the elements can be written in their own order whatever the order of
 * the words. ReadRtfFormField then writes what all kinds share and picks by fftype the function
 * that adds the part for a text, a check box or a list.
 */
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/objects/RtfFields.h"
#include "legacy/rtf/read/RtfText.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;

// The numbers are those of fftype, so the order must stay.
enum FormKind : int32_t { e_form_text, e_form_check_box, e_form_list };

// Words that were missing can be told from those read: Get gives other for them, Find null. A
// repeated word keeps its last value.
struct FormField {
  int32_t Get(const char* word, int32_t other = 0) const {
    const auto found = numbers.find(word);
    return found == numbers.end() ? other : found->second;
  }
  const std::string* Find(const char* word) const {
    const auto found = texts.find(word);
    return found == texts.end() ? nullptr : &found->second;
  }

  std::map<std::string, int32_t> numbers;
  std::map<std::string, std::string> texts;
  std::vector<std::string> entries;
};

FormField Read(RtfReader& reader, uint32_t code_page) {
  constexpr StringRef kTexts[] = {"ffname",     "ffdeftext",  "ffformat",  "ffhelptext",
                                  "ffstattext", "ffentrymcr", "ffexitmcr", "ffl"};
  FormField field;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->kind != RtfToken::word) continue;
    if (std::ranges::find(kTexts, token->text) == std::end(kTexts)) {
      field.numbers[token->text.ToStdString()] = token->number;
      continue;
    }
    const std::string word = token->text.ToStdString();
    std::string text = ReadRtfText(reader, code_page);
    // One semicolon at the end counts as a terminator, not as text.
    if (text.ends_with(';')) text.pop_back();
    if (word == "ffl")
      field.entries.push_back(std::move(text));
    else
      field.texts[word] = std::move(text);
  }
  return field;
}

void PutText(XML::Tree& tree, const Node& parent, Name element, const std::string* text) {
  if (text) PutValue(tree, parent, element, *text);
}

// Without the flag for an own text nothing is written, even if a text was read.
void PutHelp(XML::Tree& tree, const Node& data, Name element, const std::string* text, bool is_own) {
  if (!text || !is_own) return;
  const Node& node = PutValue(tree, data, element, *text);
  SetToken(tree, node, w::FFHelpText::type.name, tok::text);
}

void PutTextInput(XML::Tree& tree, const Node& data, const FormField& field) {
  constexpr XML::Token kTypes[] = {tok::regular,     tok::number,      tok::date,
                                   tok::currentDate, tok::currentTime, tok::calculated};
  const Node& input = tree.Insert(data, el::textInput);
  const int32_t type = field.Get("fftypetxt");
  // Type 0 is regular, the default, and needs no element; a number outside the table gets none
  // either. Type 2 gives date.
  if (type > 0 && type < static_cast<int>(std::size(kTypes)))
    SetToken(tree, tree.Insert(input, el::type), kVal, kTypes[type]);
  PutText(tree, input, el::default_, field.Find("ffdeftext"));
  if (field.Get("ffmaxlen") > 0) PutNumber(tree, input, el::maxLength, field.Get("ffmaxlen"));
  PutText(tree, input, el::format, field.Find("ffformat"));
}

void PutCheckBox(XML::Tree& tree, const Node& data, const FormField& field) {
  const Node& box = tree.Insert(data, el::checkBox);
  if (field.Get("ffsize") == 0)
    tree.Insert(box, el::sizeAuto);
  else
    PutNumber(tree, box, el::size, field.Get("ffhps"));
  const auto state = [&](Name element, int32_t value) {
    // Numbers other than 0 and 1 stand for no state here and write nothing.
    if (value == 0 || value == 1) PutValue(tree, box, element, value ? "true" : "false");
  };
  state(el::default_, field.Get("ffdefres"));
  // Without ffres the box is as it is by default: ffdefres 1 alone gives checked true.
  state(el::checked, field.Get("ffres", field.Get("ffdefres")));
}

void PutList(XML::Tree& tree, const Node& data, const FormField& field) {
  if (field.entries.empty()) return;
  const Node& list = tree.Insert(data, el::ddList);
  const auto choose = [&](Name element, int32_t value) {
    // Choice 0, the first entry, is left to the default, and one past the end is dropped: of three
    // entries, 1 and 2 are written.
    if (value > 0 && static_cast<size_t>(value) < field.entries.size()) PutNumber(tree, list, element, value);
  };
  choose(el::result, field.Get("ffres"));
  choose(el::default_, field.Get("ffdefres"));
  for (const std::string& entry : field.entries) SetText(tree, tree.Insert(list, el::listEntry), kVal, entry);
}

}  // namespace

std::unique_ptr<XML::Tree> ReadRtfFormField(RtfReader& reader, uint32_t code_page, std::string& kind) {
  const FormField field = Read(reader, code_page);
  auto tree = std::make_unique<XML::Tree>();
  const Node& data = tree->Insert(tree->Root(), el::ffData);
  PutText(*tree, data, el::name, field.Find("ffname"));
  // A missing ffprot reads as 0, so a field is enabled unless it says otherwise.
  if (field.Get("ffprot") == 0) tree->Insert(data, el::enabled);
  if (field.Get("ffrecalc")) tree->Insert(data, el::calcOnExit);
  PutText(*tree, data, el::entryMacro, field.Find("ffentrymcr"));
  PutText(*tree, data, el::exitMacro, field.Find("ffexitmcr"));
  PutHelp(*tree, data, el::helpText, field.Find("ffhelptext"), field.Get("ffownhelp") == 1);
  PutHelp(*tree, data, el::statusText, field.Find("ffstattext"), field.Get("ffownstat") == 1);
  // A missing fftype reads as 0 and gives a text field. For an unknown one, kind stays as the
  // caller set it.
  switch (field.Get("fftype")) {
    case e_form_text:
      kind = "FORMTEXT";
      PutTextInput(*tree, data, field);
      break;
    case e_form_check_box:
      kind = "FORMCHECKBOX";
      PutCheckBox(*tree, data, field);
      break;
    case e_form_list:
      kind = "FORMDROPDOWN";
      PutList(*tree, data, field);
      break;
    default:
      break;
  }
  return tree;
}

}  // namespace qox::Legacy
