// Options kept in a dictionary of a document, or in one of their own. They can be read and written at any time.
#pragma once

#include <string>
#include <vector>

#include "base/values/Options.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

class SDFOptionsBase final : public OptionsBase {
public:
  // Null: a new dictionary. The caller's stays his own and must outlive the options.
  explicit SDFOptionsBase(Obj* sdf_dict = nullptr);
  // In a new dictionary, what the given one holds; null for nothing.
  static std::unique_ptr<SDFOptionsBase> CreateCopy(Obj* sdf_dict);

  OptionsBase& PutNumber(StringRef name, double value) override;
  OptionsBase& PutString(StringRef name, StringRef value) override;
  OptionsBase& PutBool(StringRef name, bool value) override;
  OptionsBase& PutRect(StringRef name, const Rect& value) override;
  OptionsBase& StartSubOptions(StringRef name) override;
  OptionsBase& StartSubArray(StringRef name) override;
  OptionsBase& EndSubOptions() override;
  OptionsBase& EndSubArray() override { return EndSubOptions(); }

  OptionValue Get(uint32_t index) override;
  OptionValue Get(StringRef name) override;
  FlexVector<StringRef, 0> GetNames() override;
  uint32_t GetCount() override { return static_cast<uint32_t>(Container().Size()); }
  MaybeOwned<OptionsBase> MakeSubOptions(const OptionValue& value) override;

private:
  Obj& Container() const noexcept { return *m_open.back(); }
  Obj* Add(StringRef name, Obj* value);
  OptionValue Convert(const Obj* value);

  std::unique_ptr<Dict> m_own;
  std::vector<Obj*> m_open;    // the root, then those inside it that are being written
  std::string m_name, m_text;  // that the last Get gave out
};

}  // namespace qox::SDF
