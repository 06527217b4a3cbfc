/*
 * Checks, completes and prunes the descriptions that a packet carries of its own unknown
 * properties. CheckDescriptions collects the properties that need a description, then walks the
 * extension schemas from schema to property to value type to field and gathers problems, tagged
 * with the namespace being looked at. An empty namespace marks damage to the description as a
 * whole. RemoveUndescribed turns that list into deletions, so it must get the problems of the same
 * packet with the same is_part_1. CompleteDescriptions helps only when it runs before the check.
 */
#include "tools/conformance/xmp/ExtensionSchemas.h"

#include <algorithm>
#include <set>

#include "tools/conformance/xmp/XmpTypes.h"

namespace qox::PDF::PDFA {
namespace {

// The properties that need a description, by namespace, and whether each has parts.
using Needs = std::map<std::string, std::map<std::string, bool>>;

// True for an unknown property, and also for a known one whose value doesn't have the type it
// should.
bool NeedsDescription(const XmpValue& property, bool is_part_1) {
  if (property.uri == Uri::kExtension) return false;
  const char* const type = FindKnownType(property.uri, property.name, is_part_1);
  return !type || !HasType(property, type, is_part_1);
}

// The flag is true when a value is more than bare text, such as a list or a text with a language.
// CheckTypes compares it with whether the described type has fields.
Needs FindNeeds(const XmpPacket& packet, bool is_part_1) {
  Needs needs;
  for (const XmpValue& property : packet.properties)
    if (NeedsDescription(property, is_part_1))
      needs[property.uri][property.name] =
          !property.IsSimple() || !property.qualifiers.empty() || !property.language.empty();
  return needs;
}

// Good for one Run, which moves the problems out. It keeps a reference to the packet, so the
// packet must outlive it.
class DescriptionCheck {
public:
  DescriptionCheck(const XmpPacket& packet, bool is_part_1)
      : m_packet(packet), m_needs(FindNeeds(packet, is_part_1)), m_missing(m_needs) {}

  std::vector<SchemaProblem> Run() {
    if (m_needs.empty()) return {};
    const bool has_any =
        std::ranges::any_of(m_packet.properties, [](const XmpValue& p) { return p.uri == Uri::kExtension; });
    if (has_any) {
      CheckPrefixes();
      CheckSchemas();
    }
    // After a cut-short walk, namespaces left in m_missing may still be described further on, and
    // the problem with the empty namespace already stands for them.
    if (!m_is_cut_short)
      for (const auto& [uri, properties] : m_missing) m_problems.push_back({Finding::not_described, uri});
    return std::move(m_problems);
  }

private:
  void Add(Finding finding) { m_problems.push_back({finding, m_uri}); }

  void CheckPrefixes() {
    struct Required {
      const char *uri, *prefix;
      Finding finding;
    };
    for (const Required& required : {Required{Uri::kExtension, "pdfaExtension", Finding::extension_prefix},
                                     Required{Uri::kSchema, "pdfaSchema", Finding::schema_prefix},
                                     Required{Uri::kProperty, "pdfaProperty", Finding::property_prefix},
                                     Required{Uri::kType, "pdfaType", Finding::type_prefix},
                                     Required{Uri::kField, "pdfaField", Finding::field_prefix}}) {
      // A namespace without a prefix in the packet passes. m_uri is still empty here, so these
      // problems carry no namespace, which RemoveUndescribed has to allow for.
      const auto found = m_packet.prefixes.find(required.uri);
      if (found != m_packet.prefixes.end() && found->second != required.prefix) Add(required.finding);
    }
  }

  void CheckSchemas() {
    const XmpValue* const schemas = m_packet.Find(Uri::kExtension, "schemas");
    if (!schemas) {
      m_is_cut_short = true;
      return Add(Finding::no_schemas);
    }
    if (schemas->kind != XmpValue::e_bag) Add(Finding::schemas_type);
    for (const XmpValue& schema : schemas->parts) {
      const XmpValue* const uri = schema.Find(Uri::kSchema, "namespaceURI");
      if (!uri) {
        m_is_cut_short = true;
        return Add(Finding::schema_without_uri);
      }
      const auto needed = m_needs.find(uri->text);
      if (needed == m_needs.end()) continue;
      // Erased even if CheckSchema then finds faults, so that the namespace isn't reported as not
      // described on top of them.
      m_missing.erase(uri->text);
      m_uri = uri->text;
      CheckSchema(schema, needed->second);
      m_uri.clear();
    }
  }

  void CheckSchema(const XmpValue& schema, const std::map<std::string, bool>& needed) {
    if (!schema.Find(Uri::kSchema, "prefix")) Add(Finding::schema_without_uri);
    const XmpValue* const properties = schema.Find(Uri::kSchema, "property");
    if (!properties) return Add(Finding::no_schema_properties);
    if (properties->kind != XmpValue::e_seq) return Add(Finding::schema_properties_type);
    // Names are struck off as they turn up. With a and b needed but a and c described, c is
    // reported in the loop and b after it.
    std::map<std::string, bool> undescribed = needed;
    std::map<std::string, std::string> property_of_type;
    std::set<std::string> own_types;
    for (const XmpValue& property : properties->parts) {
      const XmpValue* const name = property.Find(Uri::kProperty, "name");
      if (!name || !name->IsSimple())
        Add(name ? Finding::property_name_type : Finding::no_property_name);
      else if (!needed.contains(name->text))
        Add(Finding::property_not_described);
      else
        undescribed.erase(name->text);
      if (!property.Find(Uri::kProperty, "category") || !property.Find(Uri::kProperty, "description"))
        Add(Finding::property_not_described);
      const XmpValue* const type = property.Find(Uri::kProperty, "valueType");
      if (!type || !type->IsSimple()) Add(Finding::no_property_value_type);
      if (!type) continue;
      if (!IsKnownValueType(type->text)) own_types.insert(type->text);
      // When several properties share a type, the last one stands for it in CheckTypes.
      property_of_type[type->text] = name ? name->text : "";
    }
    if (!undescribed.empty()) Add(Finding::property_not_described);
    if (own_types.empty()) return;
    const XmpValue* const types = schema.Find(Uri::kSchema, "valueType");
    if (!types || types->kind != XmpValue::e_seq) {
      Add(types ? Finding::value_types_type : Finding::no_value_types);
      return Add(Finding::value_type_missing);
    }
    CheckTypes(*types, own_types, property_of_type, needed);
  }

  void CheckTypes(const XmpValue& types, std::set<std::string> undescribed,
                  const std::map<std::string, std::string>& property_of_type,
                  const std::map<std::string, bool>& needed) {
    std::set<std::string> described, types_of_fields;
    for (const XmpValue& type : types.parts) {
      const XmpValue* const name = type.Find(Uri::kType, "type");
      if (!name || !name->IsSimple()) {
        Add(name ? Finding::type_name_type : Finding::no_type_name);
      } else {
        described.insert(name->text);
        // Erase gives 0 for a type that no property uses, and for the second description of one.
        if (!undescribed.erase(name->text)) Add(Finding::value_type_missing);
      }
      const XmpValue* const description = type.Find(Uri::kType, "description");
      if (!description || !description->IsSimple()) Add(Finding::no_type_description);
      if (!type.Find(Uri::kType, "namespaceURI")) Add(Finding::no_type_uri);
      const XmpValue* const fields = type.Find(Uri::kType, "field");
      const bool has_fields = fields && (fields->kind == XmpValue::e_seq || fields->kind == XmpValue::e_alt);
      if (fields && !has_fields) Add(Finding::fields_type);
      if (has_fields)
        for (const XmpValue& field : fields->parts) CheckField(field, types_of_fields);
      const auto property = property_of_type.find(name ? name->text : "");
      if (property == property_of_type.end()) continue;
      const auto use = needed.find(property->second);
      // A value with parts needs a type with fields, and plain text needs one without: a structure
      // whose type lists no field is reported here.
      if (use != needed.end() && use->second != has_fields) Add(Finding::custom_type_differs);
    }
    if (!undescribed.empty()) Add(Finding::value_type_missing);
    // Both are sets and so sorted, as includes demands. This waits for the end of the loop because
    // a field may use a type that is described later.
    if (!std::ranges::includes(described, types_of_fields)) Add(Finding::field_type_not_described);
  }

  void CheckField(const XmpValue& field, std::set<std::string>& types) {
    // Returns what it found even when that isn't simple, so the caller tests again before it reads
    // the text.
    const auto check = [&](const char* name, Finding missing, Finding wrong) {
      const XmpValue* const found = field.Find(Uri::kField, name);
      if (!found || !found->IsSimple()) Add(found ? wrong : missing);
      return found;
    };
    check("name", Finding::no_field_name, Finding::field_name_type);
    check("description", Finding::no_field_description, Finding::field_description_type);
    const XmpValue* const type = check("valueType", Finding::no_field_value_type, Finding::field_value_type_type);
    if (type && type->IsSimple() && !IsKnownValueType(type->text)) types.insert(type->text);
  }

  const XmpPacket& m_packet;
  // Must be declared before m_missing, which is initialised from it.
  const Needs m_needs;
  Needs m_missing;
  std::vector<SchemaProblem> m_problems;
  std::string m_uri;  // of the schema that is looked at
  bool m_is_cut_short = false;
};

}  // namespace

std::vector<SchemaProblem> CheckDescriptions(const XmpPacket& packet, bool is_part_1) {
  return DescriptionCheck(packet, is_part_1).Run();
}

// A missing namespaceURI, name or valueType stays missing, for the check to report.
void CompleteDescriptions(XmpPacket& packet) {
  const auto complete = [](XmpValue& owner, const char* uri, const char* name, const std::string& text) {
    if (!owner.Find(uri, name)) owner.parts.push_back({.uri = uri, .name = name, .text = text});
  };
  for (XmpValue& all : packet.properties) {
    if (all.uri != Uri::kExtension) continue;
    for (XmpValue& schema : all.parts) {
      const XmpValue* const uri = schema.Find(Uri::kSchema, "namespaceURI");
      const auto prefix = packet.prefixes.find(uri ? uri->text : "");
      // Done before the loop over schema.parts, since it may add to them and move them. For the
      // same reason uri isn't read after it.
      if (prefix != packet.prefixes.end()) complete(schema, Uri::kSchema, "prefix", prefix->second);
      for (XmpValue& part : schema.parts) {
        if (part.uri != Uri::kSchema || part.name != "property") continue;
        for (XmpValue& property : part.parts) {
          const XmpValue* const name = property.Find(Uri::kProperty, "name");
          if (!name) continue;
          // A copy, because adding the category can move the parts that name points into.
          const std::string text = name->text;
          complete(property, Uri::kProperty, "category", "external");
          complete(property, Uri::kProperty, "description", text);
        }
      }
    }
  }
}

void RemoveUndescribed(XmpPacket& packet, const std::vector<SchemaProblem>& problems, bool is_part_1) {
  std::set<std::string> wrong;
  for (const SchemaProblem& problem : problems) {
    // Relies on the order of Finding: the prefix findings must stay together between these two.
    // They have no namespace, so counting them would mark the whole description as damaged.
    const bool is_mended_by_writing =
        problem.finding >= Finding::extension_prefix && problem.finding <= Finding::field_prefix;
    // The finding schemas_type is left out too, as the kind is set to a bag below.
    if (!is_mended_by_writing && problem.finding != Finding::schemas_type) wrong.insert(problem.uri);
  }
  const bool is_damaged = wrong.contains("");
  std::erase_if(packet.properties, [&](const XmpValue& property) {
    if (property.uri == Uri::kExtension) return is_damaged;
    // Known properties that have their type stay even in a wrong namespace, as they need no
    // description.
    return (is_damaged || wrong.contains(property.uri)) && NeedsDescription(property, is_part_1);
  });
  for (XmpValue& property : packet.properties) {
    if (property.uri != Uri::kExtension) continue;
    property.kind = XmpValue::e_bag;
    std::erase_if(property.parts, [&](const XmpValue& schema) {
      const XmpValue* const uri = schema.Find(Uri::kSchema, "namespaceURI");
      return uri && wrong.contains(uri->text);
    });
  }
  // Removing schemas can leave the bag empty, and then it goes as well.
  std::erase_if(packet.properties, [](const XmpValue& p) { return p.uri == Uri::kExtension && p.parts.empty(); });
}

}  // namespace qox::PDF::PDFA
