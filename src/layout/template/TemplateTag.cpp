#include "layout/template/TemplateTag.h"

#include <algorithm>
#include <array>
#include <span>

#include "base/core/Ascii.h"

namespace qox::Layout {
namespace {

constexpr size_t kMostTokens = 1000;  // longer tags could exhaust the stack
constexpr const char* kParseError = "Parse error in tag expression:";

struct Token {
  enum Type : uint8_t { name, text, open, close, comma, dot, colons } type;
  std::string value{};
};

// The mark that the text begins with, plain or typographic: '"' or '\'', and its size; or else 0.
char FindQuote(std::string_view text, size_t* size) {
  *size = 1;
  if (text[0] == '"' || text[0] == '\'') return text[0];
  *size = 3;
  if (text.starts_with("\u201C") || text.starts_with("\u201D")) return '"';
  return text.starts_with("\u2018") || text.starts_with("\u2019") ? '\'' : '\0';
}

std::string TakeLiteral(std::string_view& rest, const TextSpan& place) {
  size_t size;
  const char quote = FindQuote(rest, &size);
  if (!quote) FailTemplate("Template key uses illegal character", place);
  rest.remove_prefix(size);
  std::string text;
  while (!rest.empty()) {
    if (FindQuote(rest, &size) == quote) {
      rest.remove_prefix(size);
      return text;
    }
    if (rest[0] == '\\') {
      rest.remove_prefix(1);
      if (rest.empty()) FailTemplate("Invalid character escape:", place);
      if (rest[0] != '"' && rest[0] != '\'')
        FailTemplate(std::string("Unrecognized character escape: '\\") + rest[0] + "':", place);
    }
    text += rest[0];
    rest.remove_prefix(1);
  }
  FailTemplate("Unmatched quote:", place);
}

bool IsNameCharacter(char c) { return IsLetter(c) || IsDigit(c) || c == '%' || c == '-' || c == '_'; }

std::vector<Token> ReadTokens(std::string_view rest, const TextSpan& place) {
  std::vector<Token> tokens;
  while (!rest.empty()) {
    const char c = rest[0];
    const size_t mark = std::string_view("(),.").find(c);
    if (IsNameCharacter(c)) {
      const auto end = std::ranges::find_if_not(rest, IsNameCharacter);
      tokens.push_back({Token::name, std::string(rest.begin(), end)});
      rest.remove_prefix(tokens.back().value.size());
    } else if (c == '"' || c == '\'' || c == '\xE2') {
      tokens.push_back({Token::text, TakeLiteral(rest, place)});
    } else if (rest.starts_with("::")) {
      tokens.push_back({Token::colons});
      rest.remove_prefix(2);
    } else if (mark != std::string_view::npos) {
      tokens.push_back({std::array{Token::open, Token::close, Token::comma, Token::dot}[mark]});
      rest.remove_prefix(1);
    } else if (c == ' ' || c == '\t' || c == '\r' || c == '\n') {
      rest.remove_prefix(1);
    } else {
      const bool is_plain = static_cast<unsigned char>(c) < 0x80;
      FailTemplate("Template key uses illegal character" + (is_plain ? std::string(" '") + c + "':" : ""), place);
    }
  }
  return tokens;
}

class ExpressionReader {
public:
  ExpressionReader(std::span<const Token> tokens, const TextSpan& place) : m_rest(tokens), m_place(place) {}

  TemplateExpression ReadAll() {
    TemplateExpression all = Read();
    if (!m_rest.empty()) FailTemplate(Is(Token::close) ? "Unmatched closing parenthesis:" : kParseError, m_place);
    return all;
  }

private:
  using Type = TemplateExpression::Type;

  bool Is(Token::Type type) const { return !m_rest.empty() && m_rest.front().type == type; }
  const Token& Take() {
    const Token& token = m_rest.front();
    m_rest = m_rest.subspan(1);
    return token;
  }
  const Token& Take(Token::Type wanted) {
    if (!Is(wanted)) FailTemplate(kParseError, m_place);
    return Take();
  }

  TemplateExpression Read() {
    TemplateExpression left = ReadOperand();
    while (Is(Token::dot) || Is(Token::colons)) {
      const Type type = Take().type == Token::dot ? Type::property : Type::item_member;
      TemplateExpression member{type, Take(Token::name).value};
      member.operands.push_back(std::move(left));
      left = std::move(member);
    }
    return left;
  }

  TemplateExpression ReadOperand() {
    if (m_rest.empty()) FailTemplate(kParseError, m_place);
    const Token& token = Take();
    switch (token.type) {
      case Token::name:
        return Is(Token::open) ? ReadCall(token.value) : TemplateExpression{Type::key, token.value};
      case Token::text:
        return {Type::text, token.value};
      case Token::colons:
        return {Type::global_key, Take(Token::name).value};
      case Token::open: {
        TemplateExpression inner = Read();
        Take(Token::close);
        return inner;
      }
      case Token::dot:
        FailTemplate("Object property access missing left argument:", m_place);
      default:
        FailTemplate(kParseError, m_place);
    }
  }

  TemplateExpression ReadCall(const std::string& name) {
    struct Function {
      std::string_view name;
      size_t operands;
      Type type;
    };
    static constexpr Function functions[] = {{"not", 1, Type::negation},
                                             {"empty", 1, Type::is_empty},
                                             {"equal", 2, Type::equality},
                                             {"format_date", 2, Type::date}};
    TemplateExpression call{Type::negation, ""};
    do {
      Take();  // the parenthesis or a comma
      call.operands.push_back(Read());
    } while (Is(Token::comma));
    Take(Token::close);
    if (call.operands.size() > 2) FailTemplate("Unmatched closing parenthesis:", m_place);
    const auto found = std::ranges::find_if(functions, [&](const Function& function) {
      return function.name == name && function.operands == call.operands.size();
    });
    if (found == std::end(functions)) FailTemplate("Unsupported function: '" + name + "'", m_place);
    call.type = found->type;
    return call;
  }

  std::span<const Token> m_rest;
  const TextSpan& m_place;
};

}  // namespace

bool IsSame(const TemplateExpression& a, const TemplateExpression& b) {
  using Type = TemplateExpression::Type;
  const auto is_member = [](const TemplateExpression& e) {
    return e.type == Type::property || e.type == Type::item_member;
  };
  return (a.type == b.type || (is_member(a) && is_member(b))) && a.name == b.name &&
         std::ranges::equal(a.operands, b.operands, IsSame);
}

std::string GetKeyPath(const TemplateExpression& expression) {
  switch (expression.type) {
    case TemplateExpression::Type::key:
    case TemplateExpression::Type::global_key:
      return expression.name;
    case TemplateExpression::Type::property:
      return GetKeyPath(expression.operands[0]) + "." + expression.name;
    case TemplateExpression::Type::item_member:
      return GetKeyPath(expression.operands[0]) + "::" + expression.name;
    default:
      return expression.operands.empty() ? "" : GetKeyPath(expression.operands[0]);
  }
}

TemplateTag ParseTemplateTag(std::string_view text, const TextSpan& place) {
  using Type = TemplateTag::Type;
  static constexpr std::pair<std::string_view, Type> keywords[] = {{"loop", Type::loop},
                                                                   {"endloop", Type::end_loop},
                                                                   {"if", Type::condition},
                                                                   {"else", Type::otherwise},
                                                                   {"endif", Type::end_condition}};
  const std::vector<Token> tokens = ReadTokens(text, place);
  if (tokens.empty()) FailTemplate("Tag cannot be empty", place);
  if (tokens.size() > kMostTokens) FailTemplate(kParseError, place);
  TemplateTag tag{.text = std::string(text)};
  std::span<const Token> rest(tokens);
  const auto keyword = std::ranges::find(keywords, tokens[0].value, [](const auto& known) { return known.first; });
  if (keyword != std::end(keywords)) {
    tag.type = keyword->second;
    rest = rest.subspan(1);
  }
  if (tag.type == Type::otherwise) return tag;
  if (rest.empty() && tag.type == Type::loop) FailTemplate("Tag loop must specify a tag to loop over:", place);
  if (rest.empty() && tag.type == Type::condition) FailTemplate("Tag `if` block must specify a condition:", place);
  if (!rest.empty()) tag.expression = ExpressionReader(rest, place).ReadAll();
  return tag;
}

}  // namespace qox::Layout
