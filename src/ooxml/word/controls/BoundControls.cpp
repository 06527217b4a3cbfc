#include "ooxml/word/controls/BoundControls.h"

#include <algorithm>
#include <unordered_map>

#include "base/format/DataFormatter.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/ds.h"
#include "io/schema/office/w14.h"
#include "io/schema/office/w15.h"
#include "layout/values/DocumentText.h"
#include "ooxml/opc/XmlPath.h"

namespace qox::OOXML {

namespace {

namespace ds = XML::ds;
namespace w = XML::w;
namespace w14 = XML::w14;
namespace w15 = XML::w15;
using Common::DataFormatter;
using XML::Node;

struct BoundControl {
  BoundText text = {};
  bool is_bound = false;  // else it keeps its runs
  bool is_shown = false;  // in place of the first one
};
struct BoundControls {
  std::unordered_map<const Node*, BoundControl> known;  // by w:sdt, once they were met
  std::vector<DataItem> items;
};

constexpr StringRef kCoreProperties = "{6C3C8BC8-F283-45AE-878A-BAB7291924A1}";  // Office knows them by this id

// Whether these are the properties of the item with the id; any item, when the id is empty.
bool IsItem(WordBuild& build, opc::Part& about, StringRef id) {
  try {
    const Node* item = about.Content().Root().Child(ds::el::datastoreItem);
    return item && (id.empty() || item->Get(ds::DatastoreItem::itemID) == id);
  } catch (const Common::Exception& error) {
    build.info.Warn(about.Name().ToStdString() + ": " + error.GetMessage());
    return false;
  }
}

// Some programs leave out that the document points to its data. Then the names of the parts tell:
// "/customXml/itemProps3.xml" belongs to "/customXml/item3.xml".
const opc::Part* FindDataByName(WordBuild& build, StringRef id) {
  const opc::Package& package = *build.document.file.package;
  for (opc::Part* about : package.GetParts()) {
    StringRef name = about->Name();
    if (!name.ConsumePrefixIgnoreCase("/customXml/itemProps") || !IsItem(build, *about, id)) continue;
    if (const opc::Part* data = package.Find("/customXml/item" + name.ToStdString())) return data;
  }
  return nullptr;
}

const opc::Part* FindData(WordBuild& build, StringRef id) {
  const WordDocument& document = build.document;
  if (id == kCoreProperties) return document.file.package->Related("/core-properties");
  const opc::Relationships& relationships = document.file.main->GetRelationships();
  for (const opc::Relationship* one : relationships.FindAll({.type = "/customXml", .type_is_suffix = true})) {
    opc::Part* part = document.file.package->GetTarget(relationships, *one);
    opc::Part* about = part ? part->Related("/customXmlProps") : nullptr;
    if (about && IsItem(build, *about, id)) return part;
  }
  return FindDataByName(build, id);
}

// "/a/b[1]/c" is "/a/b[3]/c" in the third row for "/a/b".
std::string ChooseItems(StringRef given, const std::vector<DataItem>& items) {
  std::string path = given.ToStdString();
  for (const DataItem& item : items) {
    const std::string first = item.path + "[1]";
    if (path.compare(0, first.size(), first) == 0)
      path = item.path + '[' + std::to_string(item.number) + ']' + path.substr(first.size());
  }
  return path;
}

std::optional<std::string> FindValue(WordBuild& build, const Node& properties) {
  const Node* binding = properties.Child(w::el::dataBinding);
  const std::string chosen = ChooseItems(
      binding ? binding->Get(w::DataBinding::xpath).value_or(StringRef()) : StringRef(), GetDataItems(build));
  const StringRef path = chosen;
  // The date of a cover page stays as it is written there.
  if (path.empty() || path.Find("PublishDate") != StringRef::kNotFound) return {};
  const opc::Part* data = FindData(build, binding->Get(w::DataBinding::storeItemID).value_or(StringRef()));
  return data ? opc::FindXmlText(*data, path) : std::nullopt;
}

// The control keeps its text when neither date can be read.
std::optional<BoundText> ShowDate(const Node& date, const std::string& value) {
  const Node *format = date.Child(w::el::dateFormat), *language = date.Child(w::el::lid);
  auto parsed = DataFormatter::ParseDateTime(value);
  if (!parsed) parsed = DataFormatter::ParseDateTime(date.Get(w::SdtDate::fullDate).value_or(StringRef()));
  if (!parsed) return {};
  const StringRef code = format ? format->Get(w::String::val).value_or("dd MMM yyyy") : "dd MMM yyyy";
  const StringRef locale = language ? language->Get(w::Lang::val).value_or(StringRef()) : StringRef();
  DataFormatter formatter;
  return BoundText{formatter.FormatText(std::to_string(parsed->serial), DataFormatter::kDateTime, code, locale).text};
}

BoundText ShowCheckBox(const Node& box, const std::string& value) {
  const bool is_checked = value == "true" || value == "1";
  const Node* symbol = box.Child(is_checked ? w14::el::checkedState : w14::el::uncheckedState);
  const uint32_t code = symbol ? symbol->Get(w14::SdtCheckboxSymbol::val).value_or(0) : 0;
  const char16_t shown = static_cast<char16_t>(code ? code : is_checked ? 0x2612 : 0x2610);
  return {Layout::ToDocumentText(std::u16string(1, shown)),
          symbol ? symbol->Get(w14::SdtCheckboxSymbol::font).value_or(StringRef()).ToStdString() : std::string()};
}

// The text that the list shows for the value
std::optional<BoundText> ShowChoice(const Node& list, const std::string& value) {
  if (list.Get(w::SdtDropDownList::lastValue) == StringRef(value)) return {};
  std::string shown = value;
  for (const Node* item = list.First(); item; item = item->Next()) {
    if (item->Get(w::SdtListItem::value) != StringRef(value)) continue;
    if (const auto text = item->Get(w::SdtListItem::displayText)) shown = text->ToStdString();
    break;
  }
  return shown.empty() ? std::nullopt : std::optional(BoundText{std::move(shown)});
}

const Node* FindProperties(const Node& control) {
  const Node* properties = control.First();
  while (properties && properties->GetName() != w::el::sdtPr) properties = properties->Next();
  return properties;
}

// The mark of its removal ends where its text begins, which has stayed.
bool IsRemovedControl(const Node& control) {
  const Node* end = control.Child(w::el::customXmlDelRangeEnd);
  return end && end->Parent()->Parent() == &control;
}

std::optional<BoundText> ReadBoundText(WordBuild& build, const Node& control) {
  const Node* properties = FindProperties(control);
  if (!properties || properties->Child(w::el::picture) || IsRemovedControl(control)) return {};
  std::optional<std::string> value = FindValue(build, *properties);
  if (!value) return {};
  const Node* placeholder = properties->Child(w::el::showingPlcHdr);
  if (value->empty() && placeholder && IsOn(*placeholder)) return {};
  if (const Node* date = properties->Child(w::el::date)) return ShowDate(*date, *value);
  if (const Node* box = properties->Child(w14::el::checkbox)) return ShowCheckBox(*box, *value);
  for (const XML::Name kind : {w::el::dropDownList, w::el::comboBox})
    if (const Node* list = properties->Child(kind)) return ShowChoice(*list, *value);
  const Node* text = properties->Child(w::el::text);
  if (text && !text->Get(w::SdtText::multiLine).value_or(false)) std::erase(*value, '\n');
  return BoundText{*std::move(value)};
}

}  // namespace

std::vector<DataItem>& GetDataItems(WordBuild& build) { return build.Part<BoundControls>().items; }

const Node* FindBoundControl(WordBuild& build, const Node& run) {
  for (const Node* node = run.Parent(); node; node = node->Parent()) {
    if (node->GetName() != w::el::sdt) continue;
    const auto [place, is_new] = build.Part<BoundControls>().known.try_emplace(node);
    if (is_new) {
      const auto text = ReadBoundText(build, *node);
      place->second = {text.value_or(BoundText()), text.has_value()};
    }
    if (place->second.is_bound) return node;
  }
  return nullptr;
}

std::optional<BoundItems> CountBoundItems(WordBuild& build, const Node& control, const std::vector<DataItem>& items) {
  const Node* properties = FindProperties(control);
  if (!properties) return {};
  const Node* binding = properties->Child(w::el::dataBinding);
  if (!binding) binding = properties->Child(w15::el::dataBinding);
  const StringRef path = binding ? binding->Get(w::DataBinding::xpath).value_or(StringRef()) : StringRef();
  const opc::Part* data =
      path.empty() ? nullptr : FindData(build, binding->Get(w::DataBinding::storeItemID).value_or(StringRef()));
  if (!data) return {};
  BoundItems found{ChooseItems(path, items), 0};
  found.count = opc::CountXmlElements(*data, found.path);
  return found;
}

void ForgetBoundControls(WordBuild& build, const Node& node) {
  std::erase_if(build.Part<BoundControls>().known, [&node](const auto& entry) {
    const Node* outer = entry.first;
    while (outer && outer != &node) outer = outer->Parent();
    return outer != nullptr;
  });
}

std::optional<BoundText> TakeBoundText(WordBuild& build, const Node& control) {
  BoundControl& found = build.Part<BoundControls>().known.at(&control);
  return std::exchange(found.is_shown, true) ? std::nullopt : std::optional(found.text);
}

std::optional<Layout::NamedPart> FindNamedControl(const Node& paragraph) {
  for (const Node* node = paragraph.Parent(); node; node = node->Parent()) {
    const Node* properties = node->GetName() == w::el::sdt ? FindProperties(*node) : nullptr;
    const Node* alias = properties ? properties->Child(w::el::alias) : nullptr;
    const StringRef name = alias ? alias->Get(w::String::val).value_or(StringRef()) : StringRef();
    if (name.empty()) continue;
    const Node* id = properties->Child(w::el::id);
    const int32_t number = id ? id->Get(w::DecimalNumber::val).value_or(0) : 0;
    return Layout::NamedPart{std::to_string(number), name.ToStdString()};
  }
  return {};
}

Layout::PictureFile TakeBoundPicture(WordBuild& build, const Node& drawing) {
  const Node* control = &drawing;
  while (control && control->GetName() != w::el::sdt) control = control->Parent();
  const Node* properties = control ? FindProperties(*control) : nullptr;
  if (!properties || !properties->Child(w::el::picture)) return {};
  std::optional<std::string> bytes = FindValue(build, *properties);
  if (!bytes || bytes->empty() || std::exchange(build.Part<BoundControls>().known[control].is_shown, true)) return {};
  std::erase_if(*bytes, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
  return Layout::FindPictureFile("data:;base64," + *bytes, {}, false);
}

}  // namespace qox::OOXML
