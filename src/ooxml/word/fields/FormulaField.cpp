// Numbers by their pictures: = 2 * (1 + 2) \# "0.00", or PAGE \# "000"
#include <algorithm>

#include "base/format/DataFormatter.h"
#include "ooxml/word/fields/Calculation.h"
#include "ooxml/word/fields/FieldKinds.h"

namespace qox::OOXML {

namespace {

using Layout::Field;

std::string FormatPicture(double value, const std::string& picture) {
  if (picture.empty()) return WriteNumber(value);
  Common::DataFormatter formatter;
  return formatter.Format(value, Common::DataFormatter::kNumber, picture).text;
}

// Others that stand in it, such as page numbers, come first.
class Formula {
public:
  Formula(const FieldCall& call, StringRef text, std::string picture)
      : m_text(text.ToStdString()),
        m_picture(std::move(picture)),
        m_inner(call.field.inner),
        m_separator(call.build.document.settings.list_separator) {
    for (InnerField& field : m_inner) std::erase(field.text, ',');  // between thousands
  }

  std::optional<std::string> operator()(const Field::Show& show) const {
    const std::optional<double> value = Calculate(FillInnerFields(m_text, m_inner, &show, true), m_separator);
    return value ? std::optional(FormatPicture(*value, m_picture)) : std::nullopt;
  }

private:
  std::string m_text, m_picture;
  std::vector<InnerField> m_inner;
  char m_separator;
};

std::string GetPicture(const FieldCall& call) {
  const StringRef instruction = call.field.instruction;
  const uint32_t begin = instruction.Find("\\#");
  if (begin == StringRef::kNotFound) return {};
  const StringRef behind = instruction.SubView(static_cast<int32_t>(begin) + 2);
  return behind.SubView(0, std::min(behind.Find("\\*"), behind.size())).Trim(" '\"").ToStdString();
}

}  // namespace

FieldContent ShowFormula(const FieldCall& call) {
  StringRef text = StringRef(call.field.instruction).TrimStart(" \t\\");
  text.ConsumePrefix("=");
  const Formula formula(call, text.SplitAtChar('\\').first, GetPicture(call));
  const auto waits = [](const InnerField& field) { return field.page.has_value(); };
  if (std::ranges::any_of(call.field.inner, waits))
    return {.page = PageField{.shows = Field::Shows::computed, .compute = formula}};
  std::optional<std::string> known = formula([](const Field&) { return std::string(); });
  return known ? FieldContent{.text = *std::move(known)} : FieldContent{.keeps_result = true};
}

FieldContent ShowPage(const FieldCall& call) {
  const PageField page{.shows = Field::Shows::page, .format = call.instruction.format};
  const std::string picture = GetPicture(call);
  if (picture.empty()) return {.page = page};
  const auto compute = [page, picture](const Field::Show& show) {
    double number = 0;
    StringRef(show(MakeField(page, nullptr, true))).ParseDouble(&number);
    return FormatPicture(number, picture);
  };
  return {.page = PageField{.shows = Field::Shows::computed, .compute = compute}};
}

}  // namespace qox::OOXML
