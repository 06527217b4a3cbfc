// Named settings of an operation: numbers, strings, booleans, rectangles, nested options and arrays, behind one
// interface. JSONOptionsBase keeps them as JSON; the object layer has a twin over a PDF dictionary.
#pragma once

#include <cstdint>
#include <memory>

#include "base/core/FlexVector.h"
#include "base/core/StringRef.h"
#include "base/values/Rect.h"

namespace qox {

// The kind of a value, in options and in JSON.
enum ValueKind : uint32_t {
  kJsonNone = 0,  // absent, null, or nothing that an option can hold
  kJsonBool = 1,
  kJsonObject = 3,
  kJsonArray = 4,
  kJsonString = 5,
  kJsonNumber = 6,
};

// A pointer that may or may not own what it points at.
template <class T>
class MaybeOwned {
public:
  MaybeOwned() noexcept = default;
  template <class U>
  MaybeOwned(std::unique_ptr<U> owned) noexcept : m_owned(std::move(owned)), m_object(m_owned.get()) {}
  static MaybeOwned Borrow(T& object) noexcept {
    MaybeOwned holder;
    holder.m_object = &object;
    return holder;
  }

  MaybeOwned(MaybeOwned&& other) noexcept
      : m_owned(std::move(other.m_owned)), m_object(std::exchange(other.m_object, nullptr)) {}
  MaybeOwned& operator=(MaybeOwned&& other) noexcept {
    m_owned = std::move(other.m_owned);
    m_object = std::exchange(other.m_object, nullptr);
    return *this;
  }

  void reset() noexcept { *this = {}; }
  T* get() const noexcept { return m_object; }
  T& operator*() const noexcept { return *m_object; }
  T* operator->() const noexcept { return m_object; }
  explicit operator bool() const noexcept { return m_object != nullptr; }

private:
  std::unique_ptr<T> m_owned;
  T* m_object = nullptr;
};

class OptionsBase;

// One value with the name it was looked up by. It points into the options object that it came from: name and text
// stay as they are until the next Get there. A getter raises an error when the value is of another kind.
class KeyValuePair {
public:
  StringRef m_name;
  ValueKind m_val_type = kJsonNone;
  bool m_bool = false;
  double m_number = 0;
  StringRef m_text;
  const void* m_container = nullptr;  // the object or array, as its own options object knows it

  bool IsNone() const noexcept { return m_val_type == kJsonNone; }
  StringRef GetString() const;
  double GetDouble() const;
  int32_t GetInt() const;    // the nearest integer, ties to even; its low 32 bits
  uint32_t GetUInt() const;  // truncated; its low 32 bits
  bool GetBool() const;
  const void* GetArray() const;
  Rect GetRect(OptionsBase& options) const;  // of an array of four numbers; `options` is where this came from

  void SetNone() noexcept { m_val_type = kJsonNone; }
  void SetBool(bool value) noexcept { m_val_type = kJsonBool, m_bool = value; }
  void SetNumber(double value) noexcept { m_val_type = kJsonNumber, m_number = value; }
  void SetString(StringRef text) noexcept { m_val_type = kJsonString, m_text = text; }
  void SetObject(const void* object) noexcept { m_val_type = kJsonObject, m_container = object; }
  void SetArray(const void* array) noexcept { m_val_type = kJsonArray, m_container = array; }
};
using OptionValue = KeyValuePair;

class OptionsProvider {
public:
  virtual OptionsBase& GetOptions() = 0;
  virtual ~OptionsProvider() = default;
};

// An options object belongs to one thread, for reading too. What writes returns the object itself.
class OptionsBase : public OptionsProvider {
public:
  OptionsBase& GetOptions() final { return *this; }

  // Inside an array these append, and the name does not matter.
  virtual OptionsBase& PutNumber(StringRef name, double value) = 0;
  virtual OptionsBase& PutString(StringRef name, StringRef value) = 0;
  virtual OptionsBase& PutBool(StringRef name, bool value) = 0;
  virtual OptionsBase& PutRect(StringRef name, const Rect& value) = 0;
  virtual OptionsBase& StartSubOptions(StringRef name) = 0;
  virtual OptionsBase& StartSubArray(StringRef name) = 0;
  virtual OptionsBase& EndSubOptions() = 0;
  virtual OptionsBase& EndSubArray() = 0;

  virtual OptionValue Get(uint32_t index) = 0;      // an element of an array
  virtual OptionValue Get(StringRef name) = 0;      // a member, or the element whose index the name spells
  virtual FlexVector<StringRef, 0> GetNames() = 0;  // none for an array
  virtual uint32_t GetCount() = 0;
  // The options inside a value of this object that is an object or an array; they must not outlive this one.
  virtual MaybeOwned<OptionsBase> MakeSubOptions(const OptionValue& value) = 0;
};

// Put values of one options object into another, which may be of another class, with all that they hold.
OptionsBase& CopyOptions(OptionsBase& to, OptionsBase& from);
void CopyOptionValue(OptionsBase& to, const OptionValue& value, OptionsBase& owner);

}  // namespace qox
