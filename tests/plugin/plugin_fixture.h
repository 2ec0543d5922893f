/*
 * Gives plugin tests an empty home, built before the plugins of derived fixtures and outliving
 * them.
 */
#pragma once

#include <gmock/gmock.h>

#include "io/xml/storable.h"
#include "plugin/test_host.h"
#include "plugin/test_plugin.h"
#include "support/empty_home.h"
#include "support/printers.h"

class PluginTest : public testing::Test {
 protected:
  EmptyHome home_;
};
