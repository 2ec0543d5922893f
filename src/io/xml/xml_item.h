#pragma once

#include <iterator>
#include <memory>

#include "io/xml/attribute_list.h"

class YStream;

/// What may still be read of compressed documents from elsewhere: far more than any real one holds,
/// but a few bytes could fill the memory of the host.
struct YXMLAllowance {
  int64_t bytes = 64 * 1024 * 1024;
  int64_t parts = 2'000'000;  // elements and attributes

  bool IsExceeded() const { return bytes < 0 || parts < 0; }
};

/// One element of an XML document with everything below it; a document is its root element.
/// Settings, presets, configurations and styles live in such trees between file and object.
///
/// Names of elements and attributes are the same when they differ only in case or accents. An
/// element owns the elements below it. One thread uses a tree at a time.
class YXMLItem {
 public:
  explicit YXMLItem(YString name = {}) : name_(std::move(name)) {}
  YXMLItem(const YXMLItem& source);
  YXMLItem(YXMLItem&& source) noexcept;
  ~YXMLItem() { ClearSubItems(); }
  /// Replaces name, text, attributes and children, also by those of an element further below. The
  /// element keeps its place in its own tree.
  YXMLItem& operator=(const YXMLItem& source);
  YXMLItem& operator=(YXMLItem&& source) noexcept;

  const YString& GetName() const { return name_; }
  void SetName(YString name) { name_ = std::move(name); }
  const YString& GetText() const { return text_; }
  void SetText(YString text) { text_ = std::move(text); }
  /// Adds text behind what is there, with a space between.
  void AddText(const YString& text);

  /// The usual way to an optional attribute or child: ask whether it is there, then get it.
  bool HasAttribute(const YString& name);
  const YString& GetAttribute() const;
  bool HasSubItem(const YString& name);
  YXMLItem& GetSubItem() const;

  const YString* FindAttribute(const YString& name) const;
  YString GetAttributeOrDefault(const YString& name, const YString& defaultValue) const;
  const YString& GetRequiredAttribute(const YString& name) const;
  const YAttributeList& GetAttributes() const { return attributes_; }

  void SetAttribute(const YString& name, YString value);
  void SetAttributeInt(const YString& name, int32_t value);
  /// Writes the 64 bits as an unsigned number.
  void SetAttributeInt64(const YString& name, int64_t value);
  void SetAttributeDouble(const YString& name, double value);
  void RemoveAttribute(const YString& name);
  void ClearAttributes();
  /// Replaces the attributes by those of a list, which is empty then.
  void TakeAttributes(YAttributeList& source);

  YXMLItem* FindSubItem(const YString& name) const;
  /// The first child with this name that has the attribute with this value.
  YXMLItem* FindSubItem(const YString& name, const YString& attribute, const YString& value) const;
  YXMLItem& GetRequiredSubItem(const YString& name) const;
  YXMLItem& GetOrAddSubItem(const YString& name);
  /// Adds a child behind the others.
  YXMLItem& AddSubItem(YString name);
  /// Adds copies of another element's children, with everything below them.
  void CopySubItems(const YXMLItem& source);
  void ClearSubItems();
  /// Deletes this element and takes it out of its parent. A root only loses its children.
  void Remove();

  YXMLItem* GetParent() const { return parent_; }
  YXMLItem* GetFirst() const { return first_; }
  YXMLItem* GetNext() const { return next_; }
  YXMLItem* GetPrevious() const { return previous_; }
  /// How many elements lie above this one.
  int32_t GetDepth() const;

  /// `for (YXMLItem& child : item.SubItems())`. To delete children on the way, use an iterator.
  class Children;
  Children SubItems() const;

  /// Reads a document from the stream's current position on. Returns false when there are only
  /// blanks. An error leaves what was read so far; the name stays when there is no element.
  bool LoadFromStream(YStream& stream);
  void LoadFromFile(const YString& path);
  /// For what will be written back: a document that breaks off throws, where the others take what
  /// there is. Return false when there are only blanks.
  bool LoadWholeStream(YStream& stream) { return Load(stream, true); }
  bool LoadWholeFile(const YString& path);
  /// Reads a compressed document as well as a plain one.
  void LoadFromCompressed(YStream& stream);
  /// Reads a compressed document to its end. Several that come together share what is allowed.
  bool LoadWholeCompressed(YStream& stream, YXMLAllowance& allowance);

  /// Writes the document, either indented for people or compact.
  void SaveToStream(YStream& stream, bool compact = false, const YString& encoding = "utf-8") const;
  /// Replaces the file once everything is written: a failure leaves the old one as it was.
  void SaveToFile(const YString& path, bool compact = false,
                  const YString& encoding = "utf-8") const;
  void SaveToCompressedStream(YStream& stream, const YString& encoding = "utf-8") const;

  /// Whether both hold the same name, text, attributes and children.
  friend bool operator==(const YXMLItem& one, const YXMLItem& other);

  /// Mixes the content of another element into this one at random. The other one loses the children
  /// whose names occur here.
  void Merge(YXMLItem& source, bool recurse);

 private:
  YXMLItem& Append(std::unique_ptr<YXMLItem> child) noexcept;
  bool Load(YStream& stream, bool whole);

  YXMLItem* parent_ = nullptr;
  YXMLItem* next_ = nullptr;
  YXMLItem* previous_ = nullptr;
  YXMLItem* first_ = nullptr;
  YXMLItem* last_ = nullptr;
  YString name_;
  YString text_;
  YAttributeList attributes_;
  YXMLItem* cachedSubItem_ = nullptr;
  int32_t cachedAttribute_ = -1;
};

class YXMLItem::Children {
 public:
  class Iterator {
   public:
    using value_type = YXMLItem;
    using difference_type = std::ptrdiff_t;
    explicit Iterator(YXMLItem* item = nullptr) : item_(item) {}
    YXMLItem& operator*() const { return *item_; }
    YXMLItem* operator->() const { return item_; }
    Iterator& operator++() {
      item_ = item_->GetNext();
      return *this;
    }
    Iterator operator++(int) {
      const Iterator old = *this;
      ++*this;
      return old;
    }
    bool operator==(const Iterator&) const = default;

   private:
    YXMLItem* item_;
  };

  explicit Children(YXMLItem* first) : first_(first) {}
  Iterator begin() const { return Iterator(first_); }
  Iterator end() const { return Iterator(); }

 private:
  YXMLItem* first_;
};

inline YXMLItem::Children YXMLItem::SubItems() const {
  return Children(first_);
}

/// Walks the children that carry a name.
class YXMLItemIterator {
 public:
  YXMLItemIterator(const YXMLItem& parent, YString name)
      : following_(parent.GetFirst()), name_(std::move(name)) {}
  /// The next child with the name, or null. The one returned before may be gone by then.
  YXMLItem* Next();
  YXMLItem& GetItem() const;

 private:
  YXMLItem* following_;
  YXMLItem* current_ = nullptr;
  YString name_;
};

/// Walks everything below an element, each element before its children.
class YXMLTreeIterator {
 public:
  explicit YXMLTreeIterator(YXMLItem& root) { Reset(root); }
  void Reset(YXMLItem& root);
  /// The next element, or null. Children are looked up now, so the last element may have changed.
  YXMLItem* Next();
  /// Deletes the element that `Next` returned last; the walk goes on behind it.
  void RemoveCurrent();
  YXMLItem& GetItem() const;

 private:
  YXMLItem* Behind(YXMLItem* item) const;

  YXMLItem* root_ = nullptr;
  YXMLItem* current_ = nullptr;
  YXMLItem* behindRemoved_ = nullptr;
  bool removed_ = false;
};
