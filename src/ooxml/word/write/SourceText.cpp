/*
 * Translates between the children of a run and plain text, both ways by the table kCharacters.
 * Reading turns w:br and w:cr into the same line break; writing takes the first row that fits, so
 * a line break becomes w:br.
 */
#include "ooxml/word/write/SourceText.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

constexpr StringRef kSoftHyphen = "\xC2\xAD", kNoBreakHyphen = "\xE2\x80\x91";

// In the order in which new text looks for them
constexpr std::pair<XML::Name, StringRef> kCharacters[] = {{w::el::tab, "\t"},
                                                           {w::el::br, "\n"},
                                                           {w::el::cr, "\n"},
                                                           {w::el::softHyphen, kSoftHyphen},
                                                           {w::el::noBreakHyphen, kNoBreakHyphen}};

void AddPlain(XML::Tree& tree, const Node& run, const std::string& text) {
  if (text.empty()) return;
  const Node& piece = tree.Insert(run, w::el::t);
  // Without "preserve", Word drops blanks at the ends of a text.
  const bool has_blanks = text.front() == ' ' || text.back() == ' ' || text.find("  ") != std::string::npos;
  if (has_blanks) tree.Set(piece, w::Text::xml_space, StringRef("preserve"));
  tree.SetText(piece, text);
}

}  // namespace

std::optional<StringRef> GetCharacters(const Node& piece) {
  const XML::Name name = piece.GetName();
  // An empty w:t is text, too: it gives an empty string, not nullopt.
  if (name == w::el::t) return piece.First() ? std::nullopt : std::optional(piece.Text());
  // A break with a type or a clear, such as a page break, is more than a character and has to stay
  // a node.
  const bool is_plain_break = !piece.Find(w::Br::type.name) && !piece.Find(w::Br::clear.name);
  for (const auto& [known, text] : kCharacters)
    if (known == name && (name != w::el::br || is_plain_break)) return text;
  return std::nullopt;
}

std::string JoinCharacters(const Node& first, const Node& last) {
  std::string text;
  // `last` has to be `first` or a sibling behind it, because the loop ends only there.
  for (const Node* piece = &first;; piece = piece->Next()) {
    text += GetCharacters(*piece).value_or(StringRef()).View();
    if (piece == &last) return text;
  }
}

void AddCharacters(XML::Tree& tree, const Node& run, StringRef text) {
  std::string plain;
  const auto end_plain = [&] { AddPlain(tree, run, std::exchange(plain, {})); };
  while (!text.empty()) {
    const auto* const special =
        std::ranges::find_if(kCharacters, [&](const auto& row) { return text.StartsWith(row.second); });
    // A special character closes the plain text before it, which keeps the order: "a\tb" gives
    // w:t, w:tab, w:t.
    if (special != std::end(kCharacters)) {
      end_plain();
      tree.Insert(run, special->first);
      text.TakeFront(special->second.size());
      continue;
    }
    const char next = text.Front();
    // The cast matters where char is signed: the bytes of characters beyond ASCII would be
    // negative and be dropped like control characters.
    if (static_cast<unsigned char>(next) >= ' ') plain += next;
    text.TakeFront(1);
  }
  end_plain();
}

}  // namespace qox::OOXML
