#pragma once

/// Root of every class that is destroyed through a pointer to a base.
class YObject {
 public:
  virtual ~YObject() = default;
};
