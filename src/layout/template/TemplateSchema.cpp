/*
 * Derives from the tags of a template what JSON data it expects, and returns this as JSON.
 * KeyOwners goes through the tags twice: first to collect the keys used in each loop, then to turn
 * such keys into members of the loop's items. Schema gathers a type for each key path from the
 * ways tags use it and fails on contradictions. Both passes must see the tags in the same order,
 * since loops are matched by their position.
 */
#include "layout/template/TemplateSchema.h"

#include <algorithm>
#include <set>

#include "base/core/StringStream.h"
#include "base/values/JSONValue.h"
#include "layout/template/TemplateTags.h"

namespace qox::Layout {
namespace {

using Expression = TemplateExpression;

// The values are indices into kTypeNames and kTypeIds, so all three must be changed together.
enum class DataType : uint8_t { any, boolean, array, content, text, object };

constexpr const char* kTypeNames[] = {"",         "a boolean", "an array", "a fill value (e.g. a string)",
                                      "a string", "an object"};
constexpr const char* kTypeIds[] = {"",
                                    "TemplateSchemaBool",
                                    "TemplateSchemaLoop",
                                    "TemplateSchemaContent",
                                    "TemplateSchemaString",
                                    "TemplateSchemaObject"};
// Indexed by LoopContent, whose order it must follow.
constexpr const char* kContentNames[] = {"other", "unorderedList", "orderedList", "tableRow"};

std::string GetName(DataType type) { return kTypeNames[static_cast<size_t>(type)]; }

// Any value but nothing can be a condition.
bool CanStandFor(DataType type, DataType wanted) {
  // An array can be used where a boolean is wanted, and a text where content is wanted, but not
  // the other way round.
  return type == wanted || wanted == DataType::any || (wanted == DataType::boolean && type != DataType::any) ||
         (wanted == DataType::content && type == DataType::text);
}

// Keys that a tag in a loop names alone belong to the items of that loop, unless they are also used outside of loops.
class KeyOwners {
public:
  explicit KeyOwners(const std::vector<const PlacedTag*>& tags) {
    for (const PlacedTag* placed : tags) {
      const TemplateTag& tag = *placed->tag;
      // Comes before Step, so the key that a loop runs over belongs to what is around the loop and
      // not to its own items.
      if (IsOpening(tag)) AddKeys(*tag.expression, m_open.empty() ? m_outside : m_open.back()->keys);
      Step(tag);
    }
    // The second pass starts again at the first loop and finds the key sets that were filled here.
    m_next = 0;
  }

  // To be asked for one tag after the other, in their order.
  std::optional<Expression> Resolve(const TemplateTag& tag) {
    std::optional<Expression> resolved;
    if (IsOpening(tag)) resolved = Resolve(*tag.expression);
    // Needed for end tags too, though they yield no expression: they close the loop, and skipping
    // one would assign later keys to it.
    Step(tag);
    // Step has just opened this loop, so it is the last one. Its array is already resolved, which
    // lets the paths of nested loops build on one another.
    if (tag.type == TemplateTag::Type::loop) m_open.back()->array = resolved;
    return resolved;
  }

private:
  struct Loop {
    std::set<std::string> keys;
    std::optional<Expression> array;
  };

  static bool IsOpening(const TemplateTag& tag) {
    return tag.type == TemplateTag::Type::value || tag.type == TemplateTag::Type::loop ||
           tag.type == TemplateTag::Type::condition;
  }

  void Step(const TemplateTag& tag) {
    if (tag.type == TemplateTag::Type::end_loop) m_open.pop_back();
    if (tag.type != TemplateTag::Type::loop) return;
    // Only the first pass adds loops; the second meets as many and reuses them.
    if (m_next == m_loops.size()) m_loops.push_back(std::make_unique<Loop>());
    m_open.push_back(m_loops[m_next++].get());
  }

  static void AddKeys(const Expression& expression, std::set<std::string>& keys) {
    if (expression.type == Expression::Type::key) keys.insert(expression.name);
    for (const Expression& operand : expression.operands) AddKeys(operand, keys);
  }

  Expression Resolve(const Expression& expression) const {
    Expression resolved{expression.type, expression.name};
    for (const Expression& operand : expression.operands) resolved.operands.push_back(Resolve(operand));
    if (expression.type != Expression::Type::key || m_outside.contains(expression.name)) return resolved;
    // The search runs from the outermost loop inwards. If a loop over orders and one over lines
    // inside it both use `id`, it belongs to the orders.
    const auto loop =
        std::ranges::find_if(m_open, [&](const Loop* open) { return open->keys.contains(expression.name); });
    if (loop == m_open.end()) return resolved;
    // In a loop over `people`, a lone `name` becomes the member `name` of the items of `people`.
    resolved.type = Expression::Type::item_member;
    resolved.operands.push_back(*(*loop)->array);
    return resolved;
  }

  // Held by pointers, since m_open refers to them while this vector grows.
  std::vector<std::unique_ptr<Loop>> m_loops;  // in their order
  size_t m_next = 0;
  std::vector<Loop*> m_open;
  std::set<std::string> m_outside;
};

class Schema {
public:
  void Add(const TemplateTag& tag, const Expression& expression, LoopContent content) {
    if (tag.type == TemplateTag::Type::value) Check(expression, DataType::content, tag);
    if (tag.type == TemplateTag::Type::condition) Check(expression, DataType::boolean, tag);
    if (tag.type != TemplateTag::Type::loop) return;
    Check(expression, DataType::array, tag);
    // Looked up after Check, which has entered the key. Several loops over one key add one content
    // each.
    const auto key = m_keys.find(GetKeyPath(expression));
    if (key != m_keys.end()) key->second.contents.push_back(content);
  }

  // A key's path comes behind those of the objects and arrays that it is in.
  JSONValue Describe() const {
    const JSONValue keys = JSONValue::NewDict();
    // The map sorts a path before the longer ones that begin with it, so an object or array is
    // described before its members are put into it.
    for (const auto& [path, key] : m_keys) {
      JSONValue into = keys;
      std::string_view rest = path;
      // A dot leads into the properties of an object, a colon into the schema of an array's items.
      // For "a.b", `b` is put into the properties of `a`. A colon is followed by one more
      // character, which is skipped with it.
      for (size_t end; (end = rest.find_first_of(".:")) != std::string_view::npos;) {
        const bool is_item = rest[end] == ':';
        into = into.Get(StringRef(rest.substr(0, end))).Get(is_item ? "itemSchema" : "properties");
        rest.remove_prefix(end + (is_item ? 2 : 1));
      }
      into.Put(StringRef(rest), Describe(key));
    }
    JSONValue all = JSONValue::NewDict();
    all.Put("keys", keys);
    return all;
  }

private:
  struct Key {
    DataType type = DataType::any;
    std::vector<LoopContent> contents;  // of the loops over it
    size_t order = 0;
  };

  static JSONValue Describe(const Key& key) {
    JSONValue schema = JSONValue::NewDict();
    schema.Put("docOrder", key.order);
    if (key.type != DataType::any) schema.Put("typeId", StringRef(kTypeIds[static_cast<size_t>(key.type)]));
    // Entered even if it stays empty, as Describe() puts the members in here later. The same holds
    // for itemSchema below.
    if (key.type == DataType::object) schema.Put("properties", JSONValue::NewDict());
    if (key.type != DataType::array) return schema;
    schema.Put("itemSchema", JSONValue::NewDict());
    JSONValue contents = JSONValue::NewArray();
    for (const LoopContent content : key.contents)
      contents.SetAt(contents.ArraySize(), JSONValue(StringRef(kContentNames[static_cast<size_t>(content)])));
    schema.Put("loopType", contents);
    return schema;
  }

  // Checks from the outside in: what the expression produces must suit `wanted`, and its operands
  // must suit the expression. For not(empty(x)) as a condition, both functions produce booleans,
  // and `x` has to be an array.
  void Check(const Expression& expression, DataType wanted, const TemplateTag& tag) {
    const std::vector<Expression>& operands = expression.operands;
    switch (expression.type) {
      case Expression::Type::property:
        // The owner is checked first, so it is entered before its member and gets the lower order.
        Check(operands[0], DataType::object, tag);
        return Narrow(GetKeyPath(expression), wanted, tag);
      case Expression::Type::item_member:
        Check(operands[0], DataType::array, tag);
        return Narrow(GetKeyPath(expression), wanted, tag);
      case Expression::Type::key:
      case Expression::Type::global_key:
        return Narrow(expression.name, wanted, tag);
      case Expression::Type::text:
        // With no function name, the message says "got a string" and names no function.
        return Require(wanted, DataType::text, tag, "");
      case Expression::Type::negation:
        Require(wanted, DataType::boolean, tag, "not");
        return Check(operands[0], DataType::boolean, tag);
      case Expression::Type::is_empty:
        Require(wanted, DataType::boolean, tag, "empty");
        return Check(operands[0], DataType::array, tag);
      case Expression::Type::equality:
      case Expression::Type::date: {
        const bool is_date = expression.type == Expression::Type::date;
        Require(wanted, is_date ? DataType::text : DataType::boolean, tag, is_date ? "format_date" : "equal");
        for (const Expression& operand : operands) Check(operand, is_date ? DataType::text : DataType::content, tag);
      }
    }
  }

  static void Require(DataType wanted, DataType type, const TemplateTag& tag, const std::string& function) {
    if (CanStandFor(type, wanted)) return;
    FailTemplate("Type error: expected an expression producing " + GetName(wanted) + ", but " +
                 (function.empty() ? "got " : function + "() produces ") + GetName(type) + " in tag '" + tag.text +
                 "'.");
  }

  // The same key may be a condition here and a text there. Then it is a text.
  void Narrow(const std::string& path, DataType type, const TemplateTag& tag) {
    const auto [place, is_new] = m_keys.try_emplace(path);
    Key& key = place->second;
    // The size already includes the new key, so the first one gets 0. This keeps the order of
    // first use, which the map sorted by path would lose.
    if (is_new) key.order = m_keys.size() - 1;
    // Keeps the narrower of both types. A key that is first a condition and then a loop becomes an
    // array, and stays one if it is a condition again. Used as a value too, it fails, since
    // neither of array and content can stand for the other.
    if (CanStandFor(type, key.type))
      key.type = type;
    else if (!CanStandFor(key.type, type))
      FailTemplate("Type error: '" + path + "' is expected to be " + GetName(type) + " in this tag: '" + tag.text +
                   "', however it was expected to be " + GetName(key.type) + " in another tag.");
  }

  std::map<std::string, Key> m_keys;  // by their paths
};

}  // namespace

std::string DescribeTemplate(FlowDocument& document, const TemplateOptions& options) {
  TemplateTags tags(options.left, options.right);
  // The tags of all flows are collected before owners are determined, because a key used outside
  // of loops in a footer also counts as outside for the body. The document gets its own headers
  // and footers by this.
  for (ContentNode* flow : TakeTemplateFlows(document)) tags.FindIn(*flow);
  KeyOwners owners(tags.GetAll());
  Schema schema;
  // Resolve is called for each tag, even those that give nothing to add, because it also keeps
  // track of the open loops.
  for (const PlacedTag* placed : tags.GetAll())
    if (const std::optional<Expression> expression = owners.Resolve(*placed->tag))
      schema.Add(*placed->tag, *expression, placed->content);
  StdStringStream text;
  return schema.Describe().ToJSON(text).ToStdString();
}

}  // namespace qox::Layout
