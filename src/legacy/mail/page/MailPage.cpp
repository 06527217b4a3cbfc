/*
 * Renders the rows from ListMailRows twice: as UTF-8 lines with the body behind them, and as
 * paragraphs appended to a Word tree. Which rows there are, and their order, is decided there
 * alone, so a change shows in both.
 */
#include "legacy/mail/page/MailPage.h"

#include <algorithm>

#include "legacy/mail/page/MailRows.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

namespace w = XML::w;
namespace el = XML::w::el;

std::string MakeTextPage(const Message& message, StringRef locale) {
  constexpr size_t kLabel = 11;  // characters, so that all values begin at the same tab
  std::string page = "\xEF\xBB\xBF";
  for (const MailRow& row : ListMailRows(message, locale)) {
    // Bytes of the form 10xxxxxx continue a character and are not counted: "Priorität:" has 11
    // bytes but 10 characters, so it gets one space. The minimum below keeps a longer label from
    // making the subtraction wrap round.
    const size_t length = std::ranges::count_if(row.label, [](char c) { return (c & 0xC0) != 0x80; });
    page += row.label.ToStdString() + std::string(kLabel - std::min(length, kLabel), ' ') + "\t" + row.value + "\r\n";
  }
  return page + "\r\n" + message.body;
}

void AddMailHeader(const Message& message, StringRef locale, XML::Tree& tree, const XML::Node& body) {
  constexpr int kLabel = 87 * 20;  // its width in twips
  const auto add_text = [&](const XML::Node& run, StringRef text) {
    const XML::Node& node = tree.Insert(run, el::t);
    tree.Set(node, w::Text::xml_space, "preserve");
    tree.SetText(node, text);
  };
  for (const MailRow& row : ListMailRows(message, locale)) {
    const XML::Node& paragraph = tree.Insert(body, el::p);
    const XML::Node& indent = tree.Insert(tree.Insert(paragraph, el::pPr), el::ind);
    // Left and hanging are equal, so the label starts at the margin, and the tab leads to the
    // indent where wrapped lines of the value go on.
    SetNumber(tree, indent, w::Ind::left.name, kLabel);
    SetNumber(tree, indent, w::Ind::hanging.name, kLabel);
    const XML::Node& label = tree.Insert(paragraph, el::r);
    tree.Insert(tree.Insert(label, el::rPr), el::b);
    add_text(label, row.label);
    const XML::Node& value = tree.Insert(paragraph, el::r);
    tree.Insert(value, el::tab);
    add_text(value, row.value);
  }
  tree.Insert(body, el::p);
}

}  // namespace qox::Legacy
