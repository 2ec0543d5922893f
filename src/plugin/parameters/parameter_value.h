#pragma once

#include <memory>

#include "values/value.h"

struct YParameterDescription;

/// The parameter that a record describes, as a typed value for the control that edits it. Both the
/// record and whatever its group's switch points to outlive the value. Null for kinds without one:
/// buttons and lines of text.
std::unique_ptr<YValue> YMakeParameterValue(YParameterDescription& record);
