/*
 * Finds formats in a graph of styles. Lookups ask this style first and then its bases in the order
 * of ListSources; the first one that states a property or flag decides, and the defaults fill in
 * what nobody states. Results aren't cached, so a change in a base shows in the next call. The
 * walks follow shared bases, which AddBase keeps free of circles.
 */
#include "layout/styles/Style.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

namespace qox::Layout {
namespace {

constexpr uint32_t kStrikes = e_strike | e_double_strike;
constexpr uint32_t kFlagGroups[] = {
    kStrikes, e_all_capitals | e_small_capitals, e_superscript | e_subscript,
    e_standard_ligatures | e_contextual_ligatures | e_discretionary_ligatures | e_historical_ligatures};

uint32_t AddGroups(uint32_t flags) {
  for (const uint32_t group : kFlagGroups)
    if (flags & group) flags |= group;
  return flags;
}

}  // namespace

// A long chain is freed link by link: if each freed the next one, the stack could overflow.
Style::~Style() {
  std::vector<std::shared_ptr<const Style>> waiting = std::move(m_bases);
  while (!waiting.empty()) {
    const std::shared_ptr<const Style> base = std::move(waiting.back());
    waiting.pop_back();
    // Somebody else still owns this base, so it must keep its own bases.
    if (base.use_count() != 1) continue;
    std::ranges::move(base->m_bases, std::back_inserter(waiting));
    // base dies at the end of this round, and its destructor must find no links left to follow.
    base->m_bases.clear();
  }
}

const ResolvedParagraph& Style::GetDefaults() {
  static const ResolvedParagraph defaults;
  return defaults;
}

Style& Style::SetFlags(uint32_t flags, bool value) {
  uint32_t& values = m_values.text.flags;
  // A new strike replaces the one that this style had, instead of joining it.
  if (value && (flags & kStrikes)) values &= ~kStrikes;
  values = value ? values | flags : values & ~flags;
  m_stated_flags |= AddGroups(flags);
  return *this;
}

Style& Style::SetFormat(const ResolvedFormat& format) {
  return Set<&ResolvedFormat::font>(format.font)
      .Set<&ResolvedFormat::language>(format.language)
      .Set<&ResolvedFormat::size>(format.size)
      .Set<&ResolvedFormat::color>(format.color)
      .Set<&ResolvedFormat::background>(format.background)
      .Set<&ResolvedFormat::border>(format.border)
      .Set<&ResolvedFormat::spacing>(format.spacing)
      .Set<&ResolvedFormat::raise>(format.raise)
      .Set<&ResolvedFormat::stretch>(format.stretch)
      .Set<&ResolvedFormat::underline>(format.underline)
      .Set<&ResolvedFormat::underline_color>(format.underline_color)
      .Set<&ResolvedFormat::emphasis>(format.emphasis)
      .Set<&ResolvedFormat::outline>(format.outline)
      .Set<&ResolvedFormat::outline_color>(format.outline_color)
      .Set<&ResolvedFormat::link>(format.link)
      .Set<&ResolvedFormat::comments>(format.comments)
      .SetFlags(~format.flags, false)
      .SetFlags(format.flags, true);
}

uint32_t Style::GetFlags() const {
  uint32_t flags = GetDefaults().text.flags, known = 0;
  for (const Style* source : ListSources()) {
    // Nearer styles have taken the bits in known. If this style states 0x32 with the values 0x22,
    // and its base states 0x3D with the values 0x19, the base gives only 0x0D: the result is 0x22
    // | 0x09 = 0x2B.
    const uint32_t taken = source->m_stated_flags & ~known;
    flags = (flags & ~taken) | (source->m_values.text.flags & taken);
    known |= taken;
  }
  return flags;
}

bool Style::AddBase(std::shared_ptr<const Style> base) {
  // The sources of a style begin with itself, so this also refuses a style as its own base. The
  // base must not be null.
  if (std::ranges::count(base->ListSources(), this)) return false;
  m_bases.push_back(std::move(base));
  return true;
}

// This style and all that it is based on, each once, in the order in which they are asked.
std::vector<const Style*> Style::ListSources() const {
  if (m_bases.empty()) return {this};
  std::vector<const Style*> sources, waiting{this};
  std::unordered_set<const Style*> known;
  while (!waiting.empty()) {
    const Style* style = waiting.back();
    waiting.pop_back();
    // A base that is reached in several ways counts where it is met first, and is walked only
    // once.
    if (!known.insert(style).second) continue;
    sources.push_back(style);
    // Pushed backwards, so that the first base is popped first, and its own bases still come
    // before the second one.
    for (auto base = style->m_bases.rbegin(); base != style->m_bases.rend(); ++base) waiting.push_back(base->get());
  }
  return sources;
}

const Style* Style::FindSource(uint64_t bit) const {
  // This style is the first source anyway, so the list needn't be built for what it states itself.
  if (m_stated & bit) return this;
  for (const Style* source : ListSources())
    if (source->m_stated & bit) return source;
  return nullptr;
}

ResolvedParagraph Style::Resolve() const {
  ResolvedParagraph result;
  uint64_t known = 0;
  for (const Style* source : ListSources()) {
    uint64_t taken = source->m_stated & ~known;
    known |= taken;
    const auto take = [&](auto property) {
      if (taken & 1) Find(result, property) = Find(source->m_values, property);
      // Shifts for every property, taken or not: the lowest bit must belong to the property at
      // hand, in the order of kStyleProperties that GetBit counts by.
      taken >>= 1;
    };
    std::apply([&](auto... properties) { (take(properties.member), ...); }, kStyleProperties);
  }
  // Flags aren't in kStyleProperties, as they are inherited bit by bit.
  result.text.flags = GetFlags();
  return result;
}

}  // namespace qox::Layout
