// Which layers of a document show, for one use of it: a view, a print job. It begins with what a configuration says.
//
// While content is read, the context also follows the marks that put it on layers: what is open in it decides whether
// the content shows.
#pragma once

#include <map>
#include <unordered_set>
#include <vector>

#include "pdf/ocg/Group.h"

namespace qox::PDF::OCG {

class Context {
public:
  enum Usage : uint32_t { e_view, e_print, e_export };
  enum DrawMode : uint32_t { e_as_set, e_all };  // of content on layers; any other number: none

  explicit Context(const Config& config);

  bool GetState(const SDF::Obj* group) const;  // false for what is none of the document's groups
  void SetState(const SDF::Obj* group, bool on);
  void ResetStates(bool all_on);
  // What the configuration recommends for a usage. Groups that it lists are on, unless they say OFF themselves.
  void AdjustState(uint32_t usage);
  // Turns off what says so for a usage, whichever entry of the configuration lists it. Other groups stay as they are.
  void HideUnwanted(uint32_t usage);

  void SetNonOCDrawing(bool draw) noexcept { m_draws_others = m_place.is_visible = draw; }
  bool GetNonOCDrawing() const noexcept { return m_draws_others; }
  void SetOCDrawMode(uint32_t mode) noexcept { m_draw_mode = mode; }
  uint32_t GetOCMode() const noexcept { return m_draw_mode; }

  bool IsGroup(const SDF::Obj* object) const { return m_states.contains(object); }
  // Whether content that is marked with the object shows; true for an object that says nothing about it.
  bool IsVisible(const SDF::Obj* object) const;

  // Content marked with the object begins, or with nothing that belongs to layers: null.
  void PushOC(const SDF::Obj* object);
  void PopOC();
  void ClearMarks() noexcept;
  bool IsCurrentlyVisible() const noexcept { return m_place.is_visible; }

private:
  std::map<const SDF::Obj*, bool> m_states;
  struct MarkState {
    bool is_visible = true;
    bool is_on_layer = false;
  };
  std::vector<MarkState> m_marks;  // what was outside each open mark
  const SDF::Obj* m_usages;
  MarkState m_place;
  bool m_draws_others = true;
  uint32_t m_draw_mode = e_as_set;
};

// Tells what shows of the groups in the map. Only those count that the list for readers has (see Config::GetOrder): an
// array of groups and further lists, which may begin with a label.
void SetOCOrderVisibility(const SDF::Obj* order, const Context& context, std::map<const SDF::Obj*, bool>& groups);

}  // namespace qox::PDF::OCG
