/*
 * Turns the options of a caller into the fields of OfficeOptions. The constructor first lets
 * Validate go through the table of known options, which raises an error at the first value of a
 * wrong type or size, and only then reads them. Some are turned round or cut to whole numbers on
 * the way, because the fields say what is shown or done while several options say what is switched
 * off.
 */
#include "ooxml/office/OfficeOptions.h"

#include <algorithm>

#include "base/values/FindOption.h"
#include "ooxml/office/OfficeErrors.h"

namespace qox::OOXML {

namespace {

// A row of the table that Validate walks through. If several options are wrong, the row that comes
// first decides which error the caller sees.
struct KnownOption {
  const char* name;
  ValueKind kind;
  // For "structure_tag_level" the message is "Wrong StructureTagLevel Type!"; where this is null,
  // the name itself is used.
  const char* error_name = nullptr;  // where the text of the error has another one
};

// In the order in which they are checked
constexpr KnownOption kOptions[] = {
    {"AnimationMode", kJsonNumber, "AnimationHandling"},
    {"ApplyPageBreaksToSheet", kJsonBool},
    {"DefaultMarginBottom", kJsonNumber},
    {"DefaultMarginLeft", kJsonNumber},
    {"DefaultMarginRight", kJsonNumber},
    {"DefaultMarginTop", kJsonNumber},
    {"DefaultPageHeight", kJsonNumber},
    {"DefaultPageWidth", kJsonNumber},
    {"DisableExcelHeadersFooters", kJsonBool},
    {"DisableExcelMargins", kJsonBool},
    {"DisableSheetHeightLimit", kJsonBool},
    {"DisplayChangeTracking", kJsonBool},
    {"DisplayComments", kJsonNumber},
    {"DisplayHiddenCells", kJsonBool},
    {"DisplayHiddenText", kJsonBool},
    {"DisplaySpeakerNotes", kJsonNumber},
    {"ExcelDefaultCellBorderWidth", kJsonNumber},
    {"ExcelMaxAllowedCellCount", kJsonNumber},
    {"HideTotalNumberOfPages", kJsonBool},
    {"IncludeBookmarks", kJsonBool},
    {"IncrementalSave", kJsonBool},
    {"LayoutResourcesPluginPath", kJsonString},
    {"Locale", kJsonString},
    {"Password", kJsonString},
    {"ResourceDocPath", kJsonString},
    {"ShowExcelGridlines", kJsonBool},
    {"SmartSubstitutionPluginPath", kJsonString},
    {"structure_tag_level", kJsonNumber, "StructureTagLevel"},
    {"TemplateLeftDelimiter", kJsonString},
    {"TemplateParamsJson", kJsonString},
    {"TemplateRightDelimiter", kJsonString},
    {"TemplateStrictMode", kJsonBool},
    {"UpdateDynamicFields", kJsonNumber},
    {"UpdateTableOfContents", kJsonBool},
};

constexpr double kLargestPage = 200;  // inches, as in PDF

[[noreturn]] void Refuse(const KnownOption& option) {
  // The text of the condition follows the kind that was expected, not the one that was found.
  const char* condition = option.kind == kJsonNumber ? "type.m_val_type == kJsonNumber"
                          : option.kind == kJsonBool ? "type.m_val_type == kJsonBool"
                                                     : "type.m_val_type == kJsonString";
  const std::string name = option.error_name ? option.error_name : option.name;
  throw OOXMLException(condition, __LINE__, __FILE__, "qox::OOXML::OfficeToPDFOptions::Validate",
                       ("Wrong " + name + " Type!").c_str(), 0);
}

void Validate(OptionsBase& options) {
  for (const KnownOption& option : kOptions) {
    const OptionValue value = options.Get(option.name);
    // An absent option is fine and leaves the default of its field.
    if (value.IsNone()) continue;
    if (value.m_val_type != option.kind) Refuse(option);
    // A page that nobody can print counts as a wrong type, too.
    const bool is_size = StringRef(option.name).StartsWith("DefaultPage");
    // Written as a negated range so that NaN, for which every comparison is false, is refused as
    // well. A page of 0 inches is refused, one of 200 passes.
    if (is_size && !(value.GetDouble() > 0 && value.GetDouble() <= kLargestPage)) Refuse(option);
    const bool is_margin = StringRef(option.name).StartsWith("DefaultMargin");
    // Unlike a page, a margin may be 0.
    if (is_margin && !(value.GetDouble() >= 0 && value.GetDouble() <= kLargestPage)) Refuse(option);
  }
}

}  // namespace

OfficeOptions::OfficeOptions(OptionsBase& options) {
  // Must come before the first read: the lines below rely on the types and ranges checked here.
  Validate(options);
  const auto read = [&options](const char* name, auto& into) { ReadOption(options, name, into); };
  read("Password", password);
  read("Locale", locale);
  read("ResourceDocPath", fonts);
  read("DisplayHiddenText", shows_hidden_text);
  read("DisplayChangeTracking", shows_changes);
  read("UpdateTableOfContents", updates_contents);
  read("HideTotalNumberOfPages", hides_page_count);
  read("DisplayHiddenCells", shows_hidden_cells);
  read("ApplyPageBreaksToSheet", cuts_sheets);
  read("ShowExcelGridlines", shows_gridlines);
  read("ExcelDefaultCellBorderWidth", cell_border);
  const auto read_opposite = [&read](const char* name, bool& into) {
    // Starts from the opposite of the default, so that an absent option changes nothing:
    // has_sheet_margins is true, is_off becomes false, and turning it round gives true again. With
    // "DisableExcelMargins" set, it ends as false.
    bool is_off = !into;
    read(name, is_off);
    into = !is_off;
  };
  read_opposite("DisableSheetHeightLimit", cuts_high_sheets);
  read_opposite("DisableExcelMargins", has_sheet_margins);
  read_opposite("DisableExcelHeadersFooters", has_sheet_headers);
  const auto read_number = [&read](const char* name) {  // without what stands behind the point
    double number = 0;
    // An absent option counts as 0.
    read(name, number);
    // Clamped before the cast, since a double beyond the range of the integer would make the cast
    // undefined. The cast cuts towards zero: 1.9 gives 1.
    return static_cast<int64_t>(std::clamp(number, double{INT32_MIN}, double{UINT32_MAX}));
  };
  // Only 1 switches these three on; 2 or -1 leave them off.
  shows_comments = read_number("DisplayComments") == 1;
  shows_notes = read_number("DisplaySpeakerNotes") == 1;
  shows_animations = read_number("AnimationMode") == 1;
  // Here just the lowest bit counts: 1 and 3 switch it on, 2 doesn't.
  updates_fields = read_number("UpdateDynamicFields") & 1;
  // A negative number becomes 0 and thus lifts the limit; 1e12 has already been clamped to
  // 4294967295, which still fits.
  most_cells = static_cast<uint32_t>(std::max<int64_t>(read_number("ExcelMaxAllowedCellCount"), 0));
  // These stay empty if absent, which keeps a missing margin apart from one of 0.
  page_width = FindOption<double>(options, "DefaultPageWidth");
  page_height = FindOption<double>(options, "DefaultPageHeight");
  margin_left = FindOption<double>(options, "DefaultMarginLeft");
  margin_top = FindOption<double>(options, "DefaultMarginTop");
  margin_right = FindOption<double>(options, "DefaultMarginRight");
  margin_bottom = FindOption<double>(options, "DefaultMarginBottom");
}

}  // namespace qox::OOXML
