/*
 * Builds a formula that piles the reading of a ruby on its base text. ReadLetters collects each of
 * the two as a row of styled pieces and as plain letters. MakeRuby gives null if either fails, so
 * that the caller can set the base as ordinary text.
 */
#include "ooxml/word/text/WordRuby.h"

#include "io/schema/office/w.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace math = Layout::math;
using XML::Node;

// False for what is more than letters
bool ReadLetters(const Node* content, const ReadRubyStyle& read_style, math::Row& into, std::string& letters) {
  if (!content) return false;
  for (XML::Walk runs(*content); const Node* run = runs.Next();) {
    if (run->GetName() != w::el::r) return false;
    for (XML::Walk pieces(*run); const Node* piece = pieces.Next();) {
      if (piece->GetName() == w::el::rPr) continue;
      if (piece->GetName() != w::el::t) return false;
      const std::string text = StringRef(piece->Text()).ToStdString();
      if (text.empty()) continue;
      // Empty texts are skipped above, so read_style can count on a first letter.
      into.push_back({read_style(*run, text), math::Text{text}});
      letters += text;
    }
  }
  return !into.empty();
}

}  // namespace

std::unique_ptr<Layout::Formula> MakeRuby(const Node& ruby, const ReadRubyStyle& read_style) {
  math::Row base, reading;
  std::string letters, read_letters;
  if (!ReadLetters(ruby.Child(w::el::rubyBase), read_style, base, letters) ||
      !ReadLetters(ruby.Child(w::el::rt), read_style, reading, read_letters))
    return nullptr;
  const auto style = base.front().style;
  const Node* properties = ruby.Child(w::el::rubyPr);
  const Node* raise = properties ? properties->Child(w::el::hpsRaise) : nullptr;
  const XML::Emu stated = raise ? raise->Get(w::HpsMeasure::val).value_or(0) : 0;
  // Without a raise, or with one of zero, the reading is lifted by the font size of the base's
  // first piece.
  const Layout::Unit height = stated > 0 ? ToUnits(stated) : style->Get<&Layout::ResolvedFormat::size>();
  math::Row above{{reading.front().style, math::Raised{std::move(reading), height}}};
  auto formula = std::make_unique<Layout::Formula>(
      math::Row{{style, math::Pile{{std::move(above), std::move(base)}, Layout::Alignment::middle}}});
  // Base "AB" with the reading "cd" gives "AB (cd)".
  formula->text = letters + " (" + read_letters + ")";
  return formula;
}

}  // namespace qox::OOXML
