/*
 * Decides whether content tied to a membership dictionary shows, given the layer states in a
 * Context. The expression in /VE is tried first; the policy in /P over the groups of /OCGs counts
 * when there is none or it can't be evaluated. Reading and setting the policy go through one table
 * of names.
 */
#include "pdf/ocg/OCMD.h"

#include <optional>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::OCG {

using SDF::N;
using SDF::Obj;

namespace {

// Indexed by OCMD::Policy, so the order must stay that of the enum.
constexpr const char* kPolicies[] = {"AllOn", "AnyOn", "AnyOff", "AllOff"};

// Nothing when the expression can't be evaluated.
std::optional<bool> Evaluate(const Obj& expression, const Context& context, int depth = 0) {
  // Each nested array adds one to the depth, which ends an expression that contains itself.
  constexpr int kDeepest = 32;
  if (depth > kDeepest || expression.Size() < 2 || !expression.GetAt(0)->IsName()) return {};
  auto value_of = [&](size_t index) -> std::optional<bool> {
    const Obj* operand = expression.GetAt(index);
    if (operand->IsArray()) return Evaluate(*operand, context, depth + 1);
    if (!context.IsGroup(operand)) return {};
    return context.GetState(operand);
  };
  const std::string_view name = expression.GetAt(0)->GetName();
  if (name == "Not") {
    const std::optional<bool> value = value_of(1);
    return value ? std::optional(!*value) : std::nullopt;
  }
  if (name != "And" && name != "Or") return {};
  const bool decides = name == "Or";
  for (size_t i = 1; i < expression.Size(); ++i) {
    const std::optional<bool> value = value_of(i);
    // Operands behind the deciding one aren't looked at: /Or with a layer that is on gives true
    // even when the next operand is unusable, but an unusable one in front gives nothing.
    if (!value || *value == decides) return value;
  }
  return !decides;
}

}  // namespace

OCMD OCMD::Create(SDF::Document& doc, Obj* groups, uint32_t policy) {
  OCMD created(doc.CreateIndirectDict());
  created.m_dict->PutName(N::Type, N::OCMD);
  if (groups) created.m_dict->PutCopy(N::OCGs, *groups);
  created.SetVisibilityPolicy(policy);
  return created;
}

bool OCMD::IsValid() const { return m_dict && m_dict->IsDict() && SDF::HasName(m_dict, N::Type, N::OCMD); }

uint32_t OCMD::GetVisibilityPolicy() const {
  for (uint32_t policy = e_AllOn; policy <= e_AllOff; ++policy)
    if (SDF::HasName(m_dict, N::P, kPolicies[policy])) return policy;
  return e_AnyOn;
}

void OCMD::SetVisibilityPolicy(uint32_t policy) {
  if (policy <= e_AllOff) m_dict->PutName(N::P, kPolicies[policy]);
}

bool OCMD::IsCurrentlyVisible(const Context& context) const {
  if (const Obj* expression = SDF::FindArray(m_dict, N::VE); expression && expression->Size() != 0)
    if (const std::optional<bool> value = Evaluate(*expression, context)) return *value;
  const uint32_t policy = GetVisibilityPolicy();
  const bool wants_all = policy == e_AllOn || policy == e_AllOff, wants_on = policy <= e_AnyOn;
  bool has_group = false, decided = false;
  SDF::ForEachInArrayOrSingle(*m_dict, N::OCGs, [&](const Obj* group, size_t) {
    if (!context.IsGroup(group)) return;
    has_group = true;
    // A group decides when it settles the result alone. With AllOn one that is off does, and the
    // end gives true != true, hidden; with AnyOn one that is on does, and true != false is
    // visible.
    decided |= (context.GetState(group) == wants_on) != wants_all;
  });
  // Without a usable group nothing can hide the content.
  return !has_group || decided != wants_all;
}

}  // namespace qox::PDF::OCG
