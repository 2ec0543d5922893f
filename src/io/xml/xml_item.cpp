/*
 * Keeps a tree of named elements in which siblings form a doubly linked list and a parent owns its
 * children through raw pointers. New children are linked in by Append; Remove and ClearSubItems
 * delete them, and a move hands the whole chain to another element. HasAttribute and HasSubItem
 * remember what they found for GetAttribute and GetSubItem, so code that changes attributes or
 * children also has to correct these two caches. The iterators at the end hold bare pointers into
 * the tree and fix their next step early enough for the current element to be deleted.
 */
#include "io/xml/xml_item.h"

#include <algorithm>
#include <utility>

#include "core/random.h"
#include "text/exception.h"
#include "text/formatter.h"

// The delegation makes sure that the destructor runs when copying a child fails.
YXMLItem::YXMLItem(const YXMLItem& source) : YXMLItem(source.name_) {
  text_ = source.text_;
  attributes_ = source.attributes_;
  CopySubItems(source);
}

// The links start out null, so the assignment finds no old children to delete. The new element has
// no parent or siblings, even if the source has some.
YXMLItem::YXMLItem(YXMLItem&& source) noexcept {
  *this = std::move(source);
}

YXMLItem& YXMLItem::operator=(const YXMLItem& source) {
  // The copy is complete before anything here changes: an exception while copying leaves this
  // element as it was, and a source further below is still alive while it is read.
  return *this = YXMLItem(source);
}

YXMLItem& YXMLItem::operator=(YXMLItem&& source) noexcept {
  if (this == &source) return *this;
  // Everything is taken out of the source before the old children go: it may be one of them.
  YString name = std::exchange(source.name_, {});
  YString text = std::exchange(source.text_, {});
  YAttributeList attributes = std::exchange(source.attributes_, {});
  YXMLItem* const first = std::exchange(source.first_, nullptr);
  YXMLItem* const last = std::exchange(source.last_, nullptr);
  source.cachedAttribute_ = -1;
  source.cachedSubItem_ = nullptr;

  // This may delete the source itself, so the source must not be touched from here on. It also
  // resets cachedSubItem_.
  ClearSubItems();
  name_ = std::move(name);
  text_ = std::move(text);
  attributes_ = std::move(attributes);
  cachedAttribute_ = -1;
  first_ = first;
  last_ = last;
  // The children still name the source as their parent. Remove, GetDepth and the tree iterator all
  // climb by this pointer.
  for (YXMLItem& child : SubItems()) child.parent_ = this;
  return *this;
}

void YXMLItem::AddText(const YString& text) {
  if (text_.IsEmpty()) {
    text_ = text;
  } else {
    text_ += u' ';
    text_ += text;
  }
}

bool YXMLItem::HasAttribute(const YString& name) {
  // A miss is remembered too: after a failed call GetAttribute throws instead of returning an
  // earlier find.
  cachedAttribute_ = attributes_.Find(name);
  return cachedAttribute_ >= 0;
}

const YString& YXMLItem::GetAttribute() const {
  if (cachedAttribute_ < 0) {
    throw YException(
        "There is no attribute in the cache. Previous call to HasAttribute probably did not "
        "succeed.");
  }
  return attributes_[cachedAttribute_].value;
}

bool YXMLItem::HasSubItem(const YString& name) {
  cachedSubItem_ = FindSubItem(name);
  return cachedSubItem_;
}

YXMLItem& YXMLItem::GetSubItem() const {
  if (!cachedSubItem_) {
    throw YException(
        "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
  }
  return *cachedSubItem_;
}

// The result points into the attribute list itself, so a later change of the list can invalidate
// it. The cache of HasAttribute is left alone.
const YString* YXMLItem::FindAttribute(const YString& name) const {
  const int32_t index = attributes_.Find(name);
  return index < 0 ? nullptr : &attributes_[index].value;
}

YString YXMLItem::GetAttributeOrDefault(const YString& name, const YString& defaultValue) const {
  const YString* value = FindAttribute(name);
  return value ? *value : defaultValue;
}

const YString& YXMLItem::GetRequiredAttribute(const YString& name) const {
  if (const YString* value = FindAttribute(name)) return *value;
  throw YException(YFormat(Translate("Could not find required attribute ({0})."), name));
}

void YXMLItem::SetAttribute(const YString& name, YString value) {
  const int32_t index = attributes_.Find(name);
  if (index >= 0) {
    attributes_[index].value = std::move(value);
  } else if (attributes_.AddSorted({name, std::move(value)}) <= cachedAttribute_) {
    // The new entry went in at or before the remembered one and pushed it back: with 2 remembered
    // and an insertion at 1, it is now at 3. With nothing remembered the index is -1, which no
    // insertion reaches.
    ++cachedAttribute_;
  }
}

void YXMLItem::SetAttributeInt(const YString& name, int32_t value) {
  SetAttribute(name, YString::FromInteger(value));
}

void YXMLItem::SetAttributeInt64(const YString& name, int64_t value) {
  // A negative value wraps around: -1 is written as 2^64 - 1. Whoever reads it has to convert it
  // back to signed.
  SetAttribute(name, YString::FromUnsigned(static_cast<uint64_t>(value)));
}

void YXMLItem::SetAttributeDouble(const YString& name, double value) {
  SetAttribute(name, YString::FromDouble(value, 12));
}

void YXMLItem::RemoveAttribute(const YString& name) {
  const int32_t index = attributes_.Find(name);
  if (index < 0) return;
  attributes_.RemoveAt(index);
  // With 2 remembered, removing 2 forgets it, removing 0 moves it to 1 and removing 3 changes
  // nothing.
  if (index == cachedAttribute_) {
    cachedAttribute_ = -1;
  } else if (index < cachedAttribute_) {
    --cachedAttribute_;
  }
}

void YXMLItem::ClearAttributes() {
  attributes_.Clear();
  cachedAttribute_ = -1;
}

void YXMLItem::TakeAttributes(YAttributeList& source) {
  attributes_.TakeAll(source);
  cachedAttribute_ = -1;
}

YXMLItem* YXMLItem::FindSubItem(const YString& name) const {
  for (YXMLItem& child : SubItems()) {
    if (child.name_.EqualsNoCase(name)) return &child;
  }
  return nullptr;
}

YXMLItem* YXMLItem::FindSubItem(const YString& name, const YString& attribute,
                                const YString& value) const {
  // The test goes through the attribute cache of the children, so a result of HasAttribute that a
  // caller still relies on in one of them is replaced, although this method is const.
  for (YXMLItem& child : SubItems()) {
    if (!child.name_.EqualsNoCase(name) || !child.HasAttribute(attribute)) continue;
    if (child.GetAttribute().EqualsNoCase(value)) return &child;
  }
  return nullptr;
}

YXMLItem& YXMLItem::GetRequiredSubItem(const YString& name) const {
  if (YXMLItem* item = FindSubItem(name)) return *item;
  throw YException(YFormat(Translate("Could not find required subitem ({0})."), name));
}

YXMLItem& YXMLItem::GetOrAddSubItem(const YString& name) {
  YXMLItem* item = FindSubItem(name);
  return item ? *item : AddSubItem(name);
}

YXMLItem& YXMLItem::AddSubItem(YString name) {
  return Append(std::make_unique<YXMLItem>(std::move(name)));
}

// Takes over the ownership, which from then on lies in the links alone. The child must be new and
// unlinked, since its next_ is not touched and has to be null already.
YXMLItem& YXMLItem::Append(std::unique_ptr<YXMLItem> child) noexcept {
  YXMLItem* const item = child.release();
  item->parent_ = this;
  item->previous_ = last_;
  (last_ ? last_->next_ : first_) = item;
  last_ = item;
  return *item;
}

void YXMLItem::CopySubItems(const YXMLItem& source) {
  // The source may be this element, whose children then grow on the way.
  const YXMLItem* const last = source.last_;
  for (const YXMLItem& child : source.SubItems()) {
    Append(std::make_unique<YXMLItem>(child));
    // Copying an element with children A and B into itself ends here with A, B, A, B. Without the
    // stop each copy would supply a further child to copy.
    if (&child == last) break;
  }
}

void YXMLItem::ClearSubItems() {
  cachedSubItem_ = nullptr;
  last_ = nullptr;
  for (YXMLItem* child = std::exchange(first_, nullptr); child;) {
    // The pointer moves on before `owned` deletes the child at the end of the pass. That child's
    // destructor clears its own children, so the recursion is as deep as the tree.
    const std::unique_ptr<YXMLItem> owned(child);
    child = child->next_;
  }
}

void YXMLItem::Remove() {
  if (!parent_) {
    ClearSubItems();
    return;
  }
  (previous_ ? previous_->next_ : parent_->first_) = next_;
  (next_ ? next_->previous_ : parent_->last_) = previous_;
  // The destructor does not unlink anything, so the parent must forget this child before it goes.
  if (parent_->cachedSubItem_ == this) parent_->cachedSubItem_ = nullptr;
  // Works because an element with a parent was made by make_unique and released in Append. No
  // member may be used after this.
  delete this;
}

int32_t YXMLItem::GetDepth() const {
  int32_t depth = 0;
  for (const YXMLItem* item = parent_; item; item = item->parent_) ++depth;
  return depth;
}

// Names are compared with ==, not with EqualsNoCase as in the lookups. Attributes and children
// must match position by position, and children are compared by this same operator, down to the
// leaves.
bool operator==(const YXMLItem& one, const YXMLItem& other) {
  const auto isSame = [](const YAttribute& a, const YAttribute& b) {
    return a.name == b.name && a.value == b.value;
  };
  return one.name_ == other.name_ && one.text_ == other.text_ &&
         std::ranges::equal(one.attributes_, other.attributes_, isSame) &&
         std::ranges::equal(one.SubItems(), other.SubItems());
}

void YXMLItem::Merge(YXMLItem& source, bool recurse) {
  // The order of the draws is fixed: one state of the generator gives one mix.
  const auto coin = [] { return (YSharedRandomState::Draw() & 1) != 0; };
  if (coin()) text_ = source.text_;
  for (YXMLItem& child : SubItems()) {
    // This finds the first child of that name still left in the source. As each match is removed
    // below, several children with one name are paired off one after the other.
    YXMLItem* const match = source.FindSubItem(child.name_);
    if (!match) continue;
    // Of the eight values, 0 keeps the child, 1 replaces it, and 2 to 7 merge the two if recursion
    // is wanted, or else keep it too.
    const uint32_t choice = YSharedRandomState::Draw() & 7;
    if (choice == 1) {
      child = std::move(*match);
    } else if (choice > 1 && recurse) {
      child.Merge(*match, true);
    }
    match->Remove();
  }
  // Only children that found no partner above are left in the source by now.
  for (const YXMLItem& rest : source.SubItems()) {
    if (!coin()) continue;
    YXMLItem& child = AddSubItem(rest.name_);
    child.text_ = rest.text_;
    child.attributes_ = rest.attributes_;
  }
  for (const YAttribute& attribute : source.attributes_) {
    if (coin()) SetAttribute(attribute.name, attribute.value);
  }
}

namespace {
YXMLItem& Checked(YXMLItem* current) {
  if (!current) throw YException("XML item iterator has not been initialized.");
  return *current;
}
}  // namespace

YXMLItem* YXMLItemIterator::Next() {
  // The sibling behind was looked up in the previous call, so the element returned then may be
  // deleted, but that sibling must not be. A child appended after the last one was returned is not
  // seen.
  current_ = following_;
  while (current_ && !current_->GetName().EqualsNoCase(name_)) current_ = current_->GetNext();
  following_ = current_ ? current_->GetNext() : nullptr;
  return current_;
}

YXMLItem& YXMLItemIterator::GetItem() const {
  return Checked(current_);
}

void YXMLTreeIterator::Reset(YXMLItem& root) {
  root_ = current_ = &root;
  removed_ = false;
}

// Finds the element that follows in document order once everything below `item` is skipped. It
// climbs until an ancestor has a next sibling and stops at the root, whose own siblings are not
// part of the walk: below a root with a and c, the step behind a's last child leads to c.
YXMLItem* YXMLTreeIterator::Behind(YXMLItem* item) const {
  while (item != root_ && !item->GetNext()) item = item->GetParent();
  return item == root_ ? nullptr : item->GetNext();
}

YXMLItem* YXMLTreeIterator::Next() {
  // After a removal the successor is already known. Otherwise the walk goes down first, and once
  // it has ended it keeps returning null.
  if (std::exchange(removed_, false)) {
    current_ = behindRemoved_;
  } else if (current_) {
    current_ = current_->GetFirst() ? current_->GetFirst() : Behind(current_);
  }
  return current_;
}

void YXMLTreeIterator::RemoveCurrent() {
  YXMLItem& item = GetItem();
  // This has to be worked out while the element is still linked. As current_ is null afterwards,
  // GetItem and a second removal throw until Next is called.
  behindRemoved_ = Behind(&item);
  removed_ = true;
  current_ = nullptr;
  item.Remove();
}

YXMLItem& YXMLTreeIterator::GetItem() const {
  return Checked(current_);
}
