/*
 * Checks that YObjectSlots owns what is put into it, by objects that count how many of them are
 * alive.
 */
#include "core/object_slot.h"

#include <gtest/gtest.h>

#include "support/printers.h"

namespace {

class Counted : public YObject {
 public:
  explicit Counted(int& alive) : alive_(alive) { ++alive_; }
  ~Counted() override { --alive_; }

 private:
  int& alive_;
};

TEST(ObjectSlots, OwnWhatIsAttached) {
  int alive = 0;
  {
    YObjectSlots<3> slots;
    slots.InsertSlot(0, 7);
    slots.InsertSlot(1, std::make_unique<Counted>(alive));
    // The same id again replaces the first object, so two of three remain.
    slots.InsertSlot(1, std::make_unique<Counted>(alive));
    slots.InsertSlot(2, std::make_unique<Counted>(alive));
    EXPECT_EQ(alive, 2);
    EXPECT_EQ(slots.FindSlot(0)->value, 7);
    // Ids 0 to 2 fill the three places; removing 2 makes room.
    EXPECT_EQ(MessageOf([&] { slots.InsertSlot(3, 1); }), "No free object slot.");
    EXPECT_EQ(slots.FindSlot(3), nullptr);
    slots.RemoveSlot(2);
    EXPECT_EQ(alive, 1);
    slots.InsertSlot(3, 1);
  }
  EXPECT_EQ(alive, 0);
}

}  // namespace
