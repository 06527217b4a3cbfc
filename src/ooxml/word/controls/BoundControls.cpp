/*
 * Finds the text or picture that a content control takes from XML parts of the package, and gives
 * it out once per control. FindBoundControl climbs from a run through the controls around it and
 * keeps what it reads in BoundControls; TakeBoundText needs that entry, so it has to come second.
 * A value is found by choosing the parts for the id, fitting the path to the repeated row in hand
 * and looking it up; dates, check boxes and lists then turn it into what they show. When the row
 * changes, ForgetBoundControls has to drop the entries, or the old texts would stay.
 */
#include "ooxml/word/controls/BoundControls.h"

#include <algorithm>
#include <unordered_map>

#include "base/format/DataFormatter.h"
#include "io/opc/XmlPath.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/ds.h"
#include "io/schema/office/w14.h"
#include "io/schema/office/w15.h"
#include "layout/values/DocumentText.h"

namespace qox::OOXML {

namespace {

namespace ds = XML::ds;
namespace w = XML::w;
namespace w14 = XML::w14;
namespace w15 = XML::w15;
using Common::DataFormatter;
using XML::Node;

// Controls without a readable value get an entry too, so that they aren't searched again for each
// of their runs.
struct BoundControl {
  BoundText text = {};
  bool is_bound = false;  // else it keeps its runs
  bool is_shown = false;  // in place of the first one
};
// One for the whole build. Only the entries in known are ever dropped; the parts and their texts
// serve all rows.
struct BoundControls {
  std::unordered_map<const Node*, BoundControl> known;  // by w:sdt, once they were met
  std::vector<DataItem> items;
  std::map<std::string, std::vector<opc::Part*>> parts;  // with the data, by the ids that controls name
  std::map<opc::Part*, opc::XmlTexts> texts;
};

constexpr StringRef kCoreProperties = "{6C3C8BC8-F283-45AE-878A-BAB7291924A1}";  // Office knows them by this id
constexpr StringRef kCoverPage = "http://schemas.microsoft.com/office/2006/coverPageProps";

// Whether these are the properties of the item with the id; any item, when the id is empty.
bool IsItem(WordBuild& build, opc::Part& about, StringRef id) {
  try {
    const Node* item = about.Content().Root().Child(ds::el::datastoreItem);
    return item && (id.empty() || item->Get(ds::DatastoreItem::itemID) == id);
  } catch (const Common::Exception& error) {
    // A part that can't be read counts as no match, so the search goes on with the others.
    build.info.Warn(about.Name().ToStdString() + ": " + error.GetMessage());
    return false;
  }
}

// Some programs leave out that the document points to its data. Then the names of the parts tell:
// "/customXml/itemProps3.xml" belongs to "/customXml/item3.xml". Without an id, all of them count.
std::vector<opc::Part*> FindDataByName(WordBuild& build, StringRef id) {
  const opc::Package& package = *build.document.file.package;
  std::vector<opc::Part*> found;
  for (opc::Part* part : package.GetParts()) {
    StringRef name = part->Name();
    if (!name.ConsumePrefixIgnoreCase("/customXml/item")) continue;
    // This also cuts the name: "/customXml/itemProps3.xml" is "Props3.xml" after the first prefix
    // and "3.xml" now, from which the name of the data is made below.
    const bool is_data = !name.ConsumePrefixIgnoreCase("Props");
    if (is_data && id.empty()) found.push_back(part);
    // With an id only the properties are of interest, without one only the data. If the data for
    // matching properties isn't there, the loop goes on.
    if (is_data || id.empty() || !IsItem(build, *part, id)) continue;
    if (opc::Part* data = package.Find("/customXml/item" + name.ToStdString())) return {data};
  }
  return found;
}

std::vector<opc::Part*> SearchData(WordBuild& build, StringRef id) {
  const WordDocument& document = build.document;
  // These properties are a part of the package and not a custom item, so they are looked for by
  // relationship and then under their usual name.
  if (id == kCoreProperties) {
    opc::Part* properties = document.file.package->Related("/core-properties");
    if (!properties) properties = document.file.package->Find("/docProps/core.xml");
    return properties ? std::vector{properties} : std::vector<opc::Part*>();
  }
  const opc::Relationships& relationships = document.file.main->GetRelationships();
  // Only the end of the type is compared, as its beginning differs between the transitional and
  // the strict form of the format.
  for (const opc::Relationship* one : relationships.FindAll({.type = "/customXml", .type_is_suffix = true})) {
    opc::Part* part = document.file.package->GetTarget(relationships, *one);
    opc::Part* about = part ? part->Related("/customXmlProps") : nullptr;
    if (about && IsItem(build, *about, id)) return {part};
  }
  return FindDataByName(build, id);
}

// In the order in which they are searched
const std::vector<opc::Part*>& FindData(WordBuild& build, StringRef id) {
  // An empty result is kept as well, so each id is searched, and warned about, only once. The map
  // doesn't move its entries, so the returned reference stays valid when more ids follow.
  const auto [place, is_new] = build.Part<BoundControls>().parts.try_emplace(id.ToStdString());
  if (is_new) place->second = SearchData(build, id);
  return place->second;
}

opc::XmlTexts& GetTexts(WordBuild& build, opc::Part& data) {
  return build.Part<BoundControls>().texts.try_emplace(&data, data).first->second;
}

// "/a/b[1]/c" is "/a/b[3]/c" in the third row for "/a/b".
std::string ChooseItems(StringRef given, const std::vector<DataItem>& items) {
  std::string path = given.ToStdString();
  for (const DataItem& item : items) {
    // With the bracket closed, "[1]" doesn't match "[10]". Outer items have to come first, as
    // inner paths hold their numbers: "/a/b[1]/c[1]" becomes "/a/b[3]/c[1]" by "/a/b" with 3, then
    // "/a/b[3]/c[2]" by "/a/b[3]/c" with 2.
    const std::string first = item.path + "[1]";
    if (path.compare(0, first.size(), first) == 0)
      path = item.path + '[' + std::to_string(item.number) + ']' + path.substr(first.size());
  }
  return path;
}

// That of a cover page stays as it is written there.
bool IsCoverDate(const Node& binding, StringRef path) {
  return path.EndsWith("PublishDate[1]") &&
         binding.Get(w::DataBinding::prefixMappings).value_or(StringRef()).Find(kCoverPage) != StringRef::kNotFound;
}

std::optional<std::string> FindValue(WordBuild& build, const Node& properties) {
  const Node* binding = properties.Child(w::el::dataBinding);
  const StringRef given = binding ? binding->Get(w::DataBinding::xpath).value_or(StringRef()) : StringRef();
  // A path that isn't empty proves that there is a binding, so it may be followed here and below.
  if (given.empty() || IsCoverDate(*binding, given)) return {};
  const std::string path = ChooseItems(given, GetDataItems(build));
  // The first part that has the path wins, even when the text there is empty. No value at all
  // means that the control keeps its runs.
  for (opc::Part* data : FindData(build, binding->Get(w::DataBinding::storeItemID).value_or(StringRef())))
    if (auto text = GetTexts(build, *data).Find(path)) return text;
  return {};
}

// The control keeps its text when neither date can be read.
std::optional<BoundText> ShowDate(const Node& date, const std::string& value) {
  const Node *format = date.Child(w::el::dateFormat), *language = date.Child(w::el::lid);
  auto parsed = DataFormatter::ParseDateTime(value);
  // The date stored in the control itself steps in when the bound value is none.
  if (!parsed) parsed = DataFormatter::ParseDateTime(date.Get(w::SdtDate::fullDate).value_or(StringRef()));
  if (!parsed) return {};
  // Holds both without w:dateFormat and when that has no value. In English, 2024-03-05 then shows
  // as "05 Mar 2024".
  const StringRef code = format ? format->Get(w::String::val).value_or("dd MMM yyyy") : "dd MMM yyyy";
  const StringRef locale = language ? language->Get(w::Lang::val).value_or(StringRef()) : StringRef();
  DataFormatter formatter;
  return BoundText{formatter.FormatText(std::to_string(parsed->serial), DataFormatter::kDateTime, code, locale).text};
}

BoundText ShowCheckBox(const Node& box, const std::string& value) {
  // Any other value, an empty one too, means not checked.
  const bool is_checked = value == "true" || value == "1";
  const Node* symbol = box.Child(is_checked ? w14::el::checkedState : w14::el::uncheckedState);
  const uint32_t code = symbol ? symbol->Get(w14::SdtCheckboxSymbol::val).value_or(0) : 0;
  // Without a code from the control, a crossed box (0x2612) or an empty one (0x2610) is shown.
  const char16_t shown = static_cast<char16_t>(code ? code : is_checked ? 0x2612 : 0x2610);
  return {Layout::ToDocumentText(std::u16string(1, shown)),
          symbol ? symbol->Get(w14::SdtCheckboxSymbol::font).value_or(StringRef()).ToStdString() : std::string()};
}

// The text that the list shows for the value
std::optional<BoundText> ShowChoice(const Node& list, const std::string& value) {
  // The runs already show the text for this value, so they stay as they are.
  if (list.Get(w::SdtDropDownList::lastValue).value_or(StringRef()) == StringRef(value)) return {};
  // A value that isn't in the list is shown itself, as is one whose item has no text to display.
  // With an item of value "2" and text "Two", "2" shows as "Two".
  std::string shown = value;
  for (const Node* item = list.First(); item; item = item->Next()) {
    if (item->Get(w::SdtListItem::value) != StringRef(value)) continue;
    if (const auto text = item->Get(w::SdtListItem::displayText)) shown = text->ToStdString();
    break;
  }
  return shown.empty() ? std::nullopt : std::optional(BoundText{std::move(shown)});
}

const Node* FindOwn(const Node& control, XML::Name name) {
  const Node* own = control.First();
  while (own && own->GetName() != name) own = own->Next();
  return own;
}
const Node* FindProperties(const Node& control) { return FindOwn(control, w::el::sdtPr); }

// By a tracked change. The range of what is deleted ends where the text begins, which stays as it is.
bool IsDeleted(const Node& control) {
  const Node* content = FindOwn(control, w::el::sdtContent);
  return content && content->First() && content->First()->GetName() == w::el::customXmlDelRangeEnd;
}

// Adds to the text, so that all runs give one string. Ends of paragraphs leave no trace: "a" and
// "b" in two of them give "ab".
void AddText(const Node& node, std::string& text) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    if (child->GetName() == w::el::t)
      text += child->Text().View();
    else if (child->GetName() == w::el::br)
      text += '\n';
    else
      AddText(*child, text);
  }
}

// Of a control that holds paragraphs. Its first run may have that of a hint, which gives way.
const Node* FindFormat(const Node& control, const std::string& new_text) {
  if (control.Type() != w::SdtBlock::kType) return nullptr;
  std::string old_text;
  AddText(control, old_text);
  // Unchanged text is no hint that gives way, so it keeps the format of its run.
  if (old_text == new_text) return nullptr;
  // Properties are sure to exist, because this is called only after ReadBoundText found a text
  // through them.
  const Node* format = FindProperties(control)->Child(w::el::rPr);
  return format && format->First() ? format : nullptr;
}

std::optional<BoundText> ReadBoundText(WordBuild& build, const Node& control) {
  const Node* properties = FindProperties(control);
  // Pictures have their own way through TakeBoundPicture.
  if (!properties || properties->Child(w::el::picture) || IsDeleted(control)) return {};
  std::optional<std::string> value = FindValue(build, *properties);
  if (!value) return {};
  // The hint stays visible while there is no value. Without this mark, an empty value does replace
  // the runs.
  if (value->empty() && IsOn(properties, w::el::showingPlcHdr)) return {};
  if (const Node* date = properties->Child(w::el::date)) return ShowDate(*date, *value);
  if (const Node* box = properties->Child(w14::el::checkbox)) return ShowCheckBox(*box, *value);
  for (const XML::Name kind : {w::el::dropDownList, w::el::comboBox})
    if (const Node* list = properties->Child(kind)) return ShowChoice(*list, *value);
  const Node* text = properties->Child(w::el::text);
  // A plain text control of one line can't show breaks, so "a\nb" becomes "ab". Controls without
  // w:text keep them.
  if (text && !text->Get(w::SdtText::multiLine).value_or(false)) std::erase(*value, '\n');
  return BoundText{*std::move(value)};
}

}  // namespace

// Callers get the list itself to change. Entries already read for controls don't follow such a
// change.
std::vector<DataItem>& GetDataItems(WordBuild& build) { return build.Part<BoundControls>().items; }

const Node* FindBoundControl(WordBuild& build, const Node& run) {
  for (const Node* node = run.Parent(); node; node = node->Parent()) {
    if (node->GetName() != w::el::sdt) continue;
    const auto [place, is_new] = build.Part<BoundControls>().known.try_emplace(node);
    if (is_new) {
      // The place stays valid during this call, since reading adds to parts and texts but not to
      // known.
      auto text = ReadBoundText(build, *node);
      if (text) text->format = FindFormat(*node, text->text);
      place->second = {text.value_or(BoundText()), text.has_value()};
    }
    // Otherwise the search goes on outwards, so a control without data may lie in one that has
    // some.
    if (place->second.is_bound) return node;
  }
  return nullptr;
}

std::optional<BoundItems> CountBoundItems(WordBuild& build, const Node& control, const std::vector<DataItem>& items) {
  const Node* properties = FindProperties(control);
  if (!properties) return {};
  const Node* binding = properties->Child(w::el::dataBinding);
  // Repeating sections may have their binding in the newer namespace.
  if (!binding) binding = properties->Child(w15::el::dataBinding);
  const StringRef path = binding ? binding->Get(w::DataBinding::xpath).value_or(StringRef()) : StringRef();
  if (path.empty()) return {};
  const std::vector<opc::Part*>& parts =
      FindData(build, binding->Get(w::DataBinding::storeItemID).value_or(StringRef()));
  // No data gives nothing, whereas data without a matching element gives a count of 0.
  if (parts.empty()) return {};
  BoundItems found{ChooseItems(path, items), 0};
  // The first part with a count above zero decides; counts of several parts aren't added up.
  for (opc::Part* data : parts)
    if (!found.count) found.count = GetTexts(build, *data).Count(found.path);
  return found;
}

void ForgetBoundControls(WordBuild& build, const Node& node) {
  // Drops the node itself and all controls below it. This also resets is_shown, so the same
  // control can give its text again for the next row.
  std::erase_if(build.Part<BoundControls>().known, [&node](const auto& entry) {
    const Node* outer = entry.first;
    while (outer && outer != &node) outer = outer->Parent();
    return outer != nullptr;
  });
}

std::optional<BoundText> TakeBoundText(WordBuild& build, const Node& control) {
  // Throws for a control that was never met, so it has to be one that FindBoundControl returned.
  BoundControl& found = build.Part<BoundControls>().known.at(&control);
  // Marks the control as shown and looks at what it was before: the first call gets the text, the
  // second nothing.
  return std::exchange(found.is_shown, true) ? std::nullopt : std::optional(found.text);
}

Layout::Rare<Layout::NamedPart> FindNamedControl(const Node& paragraph) {
  for (const Node* node = paragraph.Parent(); node; node = node->Parent()) {
    const Node* properties = node->GetName() == w::el::sdt ? FindProperties(*node) : nullptr;
    const Node* alias = Descend(properties, w::el::alias);
    const StringRef name = alias ? alias->Get(w::String::val).value_or(StringRef()) : StringRef();
    // Controls without a name are passed over in favour of those further out.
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
  // The mark is set last, only when there is a value, so a control without one isn't used up. The
  // entry is made here if no run has led to the control yet.
  if (!bytes || bytes->empty() || std::exchange(build.Part<BoundControls>().known[control].is_shown, true)) return {};
  // Base64 in XML is often broken into lines, which the data address must not contain.
  std::erase_if(*bytes, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
  return Layout::FindPictureFile("data:;base64," + *bytes, {}, false);
}

}  // namespace qox::OOXML
