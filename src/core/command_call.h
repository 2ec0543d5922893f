#pragma once

#include <cstdint>
#include <type_traits>

#include "core/object.h"

/// One argument of a command call: a number, a pointer, or an object that goes with it.
///
/// These records cross the border between separately built modules; their layout is fixed.
struct YTaggedValue {
  enum Tag : int32_t { Nothing = 0, Plain = 1, Owned = 2 };

  YTaggedValue() = default;
  template <class Value>
  YTaggedValue(Value plain) {
    if constexpr (std::is_pointer_v<Value>) {
      value = reinterpret_cast<int64_t>(plain);
    } else {
      static_assert(std::is_integral_v<Value>);
      value = static_cast<int64_t>(plain);
    }
  }
  ~YTaggedValue() { Reset(); }
  YTaggedValue(const YTaggedValue&) = delete;
  YTaggedValue& operator=(const YTaggedValue&) = delete;

  /// The value as the pointer that the sender put in.
  template <class Pointer>
  Pointer As() const {
    return reinterpret_cast<Pointer>(value);
  }
  void SetOwned(YObject* object) {
    Reset();
    tag = Owned;
    value = reinterpret_cast<int64_t>(object);
  }
  /// Deletes an owned object.
  void Reset() {
    if (tag == Owned) delete As<YObject*>();
    tag = Nothing;
  }

  Tag tag = Plain;
  int64_t value = 0;
};
static_assert(sizeof(YTaggedValue) == 16);

/// The arguments of one command call. The receiver may leave owned objects in them; they end with
/// the call.
struct YEventArguments {
  YTaggedValue values[4];
  YTaggedValue& operator[](int index) { return values[index]; }
};

/// A function with the object it works on, reached through numbered commands. Effects and their
/// hosts talk to each other in this way alone, so neither needs the other's classes.
struct YCallbackRecord {
  using Function = int64_t (*)(void* context, int64_t code, YEventArguments* arguments);

  /// Returns -1 when there is no function.
  int64_t Invoke(int64_t code, YEventArguments& arguments) const {
    return function ? function(context, code, &arguments) : -1;
  }

  Function function = nullptr;
  void* context = nullptr;
};
