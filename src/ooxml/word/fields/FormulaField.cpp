// Numbers by their pictures: = 2 * (1 + 2) \# "0.00", or PAGE \# "000"
#include <algorithm>
#include <cmath>

#include "base/format/DataFormatter.h"
#include "ooxml/word/fields/Calculation.h"
#include "ooxml/word/fields/FieldKinds.h"

namespace qox::OOXML {

namespace {

using Layout::Field;

// Word's pictures know fewer signs than the codes of spreadsheets: 33 with "0%" is 33%, and words may stand in quotes.
std::string MakeFormatCode(StringRef picture) {
  std::string code;
  bool is_quoted = false;
  for (const char c : picture) {
    if (c == '\'') {
      is_quoted = !is_quoted;
      continue;
    }
    const bool is_ascii = static_cast<unsigned char>(c) < 0x80;
    if (is_ascii && (is_quoted || !StringRef("0#.,;").Contains(c))) code += '\\';
    code += c;
  }
  return code;
}

// How the numbers of a field look
class NumberLook {
public:
  explicit NumberLook(const FieldCall& call)
      : m_language(call.run.language.value_or(StringRef()).ToStdString()),
        m_format(call.instruction.format),
        m_has_decimal_comma(call.build.document.settings.has_decimal_comma) {
    const StringRef instruction = call.field.instruction;
    // The picture is cut from the raw instruction, since one without quotes may hold spaces that
    // would split it into several words.
    const uint32_t begin = instruction.Find("\\#");
    if (begin == StringRef::kNotFound) return;
    const StringRef behind = instruction.SubView(static_cast<int32_t>(begin) + 2);
    const std::vector<FieldWord> words = SplitInstruction(behind);
    // A picture in quotes is the first word. One without them runs up to the next "\*", or to the
    // end if there is none.
    const StringRef picture = !words.empty() && words[0].is_quoted
                                  ? StringRef(words[0].text)
                                  : behind.SubView(0, std::min(behind.Find("\\*"), behind.size())).Trim(" ");
    // Inner fields are filled in before the signs are escaped, so their texts follow the same
    // rules as the picture.
    m_code = MakeFormatCode(FillInnerFields(picture, call.field.inner));
  }

  bool HasPicture() const { return !m_code.empty(); }
  bool IsPlain() const { return m_code.empty() && m_format == Layout::NumberFormat::none; }

  // A picture goes before a number format. The format is for values that fit 32 bits and cuts off
  // the fraction, 3.7 to 3; larger values are written as plain digits.
  std::string Write(double value) const {
    if (m_code.empty() && m_format != Layout::NumberFormat::none && std::fabs(value) <= INT32_MAX)
      return Layout::FormatNumber(static_cast<int32_t>(value), static_cast<uint32_t>(m_format), m_language);
    if (m_code.empty()) return Localize(WriteNumber(value));
    Common::DataFormatter formatter;
    // The formatter is told the document's separators, so its text needs no Localize afterwards.
    if (m_has_decimal_comma) formatter.SetLocaleData(",", ".", Common::GetBuiltInLocaleData(0).m_names);
    return formatter.Format(value, Common::DataFormatter::kNumber, m_code).text;
  }

  // Between the document's way of writing numbers and ours, in both directions
  std::string Localize(std::string text) const {
    // Both signs are swapped in one pass, so doing it twice restores the text: "1.234,5" becomes
    // "1,234.5" and back.
    if (m_has_decimal_comma)
      for (char& c : text) c = c == ',' ? '.' : c == '.' ? ',' : c;
    return text;
  }

private:
  std::string m_code, m_language;
  Layout::NumberFormat m_format;
  bool m_has_decimal_comma;
};

// Others that stand in it, such as page numbers, come first.
class Formula {
public:
  Formula(const FieldCall& call, StringRef text)
      : m_look(call),
        m_text(m_look.Localize(text.ToStdString())),
        m_inner(call.field.inner),
        m_separator(call.build.document.settings.list_separator) {
    for (InnerField& field : m_inner) {
      // The order matters: first the decimal sign becomes a point, then the commas that are left
      // go, because Calculate would end an argument at them. With a decimal comma, "1.234,5"
      // becomes "1,234.5" and then "1234.5".
      field.text = m_look.Localize(std::move(field.text));
      std::erase(field.text, ',');  // between thousands
    }
  }

  std::optional<double> GetValue(const Field::Show& show) const {
    return Calculate(FillInnerFields(m_text, m_inner, &show, true), m_separator);
  }
  // Called once the values of pages are known. A formula that fails gives nothing, not a zero.
  std::optional<std::string> operator()(const Field::Show& show) const {
    const std::optional<double> value = GetValue(show);
    return value ? std::optional(m_look.Write(*value)) : std::nullopt;
  }
  const NumberLook& GetLook() const { return m_look; }

private:
  // Must stay the first member: the text is localized with it while the others are set up.
  NumberLook m_look;
  std::string m_text;
  std::vector<InnerField> m_inner;
  char m_separator;
};

// Whether the text is the number, rounded to as many digits as it has
bool IsRounded(double value, const std::string& text) {
  StringRef digits = StringRef(text).Trim(" ");
  double shown = 0;
  if (!digits.ParseDouble(&shown)) return false;
  const uint32_t point = digits.Find(".");
  const uint32_t decimals = point == StringRef::kNotFound ? 0 : digits.size() - point - 1;
  // Slightly more than half, so that a value right between two roundings passes despite binary
  // fractions: 0.125 may be shown as "0.13". For 3.14159, "3.14" passes, as it is 0.00159 off and
  // 0.005 is allowed.
  constexpr double kNearHalf = 0.5 + 1e-6;
  return decimals < 16 && std::fabs(shown - value) <= kNearHalf * std::pow(10, -static_cast<double>(decimals));
}

}  // namespace

FieldContent ShowFormula(const FieldCall& call) {
  StringRef text = StringRef(call.field.instruction).TrimStart(" \t\\");
  text.ConsumePrefix("=");
  // The formula ends at the first backslash, where the switches begin; NumberLook reads those from
  // the instruction itself.
  const Formula formula(call, text.SplitAtChar('\\').first);
  const auto waits = [](const InnerField& field) { return field.page.has_value(); };
  // If an inner field waits for its page, the whole formula waits with it and goes along as a
  // copy.
  if (std::ranges::any_of(call.field.inner, waits))
    return {.page = PageField{.shows = Field::Shows::computed, .compute = formula}};
  // No inner field waits here, so the function that would show one has nothing to add.
  const std::optional<double> known = formula.GetValue([](const Field&) { return std::string(); });
  if (!known) return {.keeps_result = true};
  const NumberLook& look = formula.GetLook();
  FieldContent content{.text = look.Write(*known)};
  // Lets a result in the file be recognized as the same value with fewer digits, such as "0.33"
  // for a third. With a picture or a format the look is fixed, so this isn't offered.
  if (look.IsPlain())  // Word rounds
    content.is_shown_by = [look, value = *known](StringRef result) {
      return IsRounded(value, look.Localize(result.ToStdString()));
    };
  return content;
}

FieldContent ShowPage(const FieldCall& call) {
  const PageField page{.shows = Field::Shows::page, .format = call.instruction.format};
  const NumberLook look(call);
  if (!look.HasPicture()) return {.page = page};
  // The number is fetched as text, read back and written by the picture: page 7 with "000" gives
  // "007". Both captures are copies, since this runs after the call has ended.
  const auto compute = [page, look](const Field::Show& show) {
    double number = 0;
    StringRef(show(MakeField(page, nullptr, true))).ParseDouble(&number);
    return look.Write(number);
  };
  return {.page = PageField{.shows = Field::Shows::computed, .compute = compute}};
}

}  // namespace qox::OOXML
