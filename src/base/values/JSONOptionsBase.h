// Options kept as JSON. One that is made empty takes values until it is first read; one made from a text, or from a
// part of another one, can only be read.
#pragma once

#include <memory>
#include <string>

#include "base/values/JSON.h"

namespace qox {

class JSONOptionsBase final : public OptionsBase {
public:
  JSONOptionsBase();
  // A text that is no JSON gives options without values.
  explicit JSONOptionsBase(StringRef json);

  OptionsBase& PutNumber(StringRef name, double value) override;
  OptionsBase& PutString(StringRef name, StringRef value) override;
  OptionsBase& PutBool(StringRef name, bool value) override;
  OptionsBase& PutRect(StringRef name, const Rect& value) override;
  OptionsBase& StartSubOptions(StringRef name) override;
  OptionsBase& StartSubArray(StringRef name) override;
  OptionsBase& EndSubOptions() override;
  OptionsBase& EndSubArray() override;

  OptionValue Get(uint32_t index) override;
  OptionValue Get(StringRef name) override;
  FlexVector<StringRef, 0> GetNames() override;
  uint32_t GetCount() override;
  MaybeOwned<OptionsBase> MakeSubOptions(const OptionValue& value) override;

  ValueKind GetRootKind() { return Reader().GetRootKind(); }  // kJsonNone for a text that was no JSON
  StringRef AsString();                                       // only of options that were made empty

private:
  explicit JSONOptionsBase(const OptionValue& container);

  void CloseRoot();
  const JSONReader& Reader();  // from here on nothing can be put

  std::string m_name;  // that the last Get gave out
  std::unique_ptr<JSONTextWriter> m_writer;
  std::unique_ptr<JSONReader> m_reader;
};

}  // namespace qox
