// A list whose copies share all that they have in common. To copy it costs nothing, to change a copy a few small nodes,
// however long it is. So undo steps can keep the lists of a drawing as they were.
//
// The elements lie in the leaves of a tree. Whoever changes a node that others hold too makes one
// of his own.
#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <iterator>
#include <memory>
#include <new>
#include <span>
#include <utility>
#include <vector>

template <class T, int Width = 32>  // entries of a node
class QORSharedList {
  struct Place {
    std::span<const T> leaf;
    std::size_t index = 0;
  };

 public:
  std::size_t size() const { return SizeOf(root_); }
  bool empty() const { return !root_; }
  const T& operator[](std::size_t i) const {
    const Place place = Locate(i);
    return place.leaf[place.index];
  }

  T& Edit(std::size_t i) {
    Node* node = &root_;
    while ((*node)->height) {
      Child* child = node->template Edit<Child>();
      for (; i >= child->size; ++child) i -= child->size;
      node = &child->node;
    }
    return node->template Edit<T>()[i];
  }
  void Insert(std::size_t i, T value) {  // in front of the one that is there, or at the end
    if (!root_) {
      root_ = Node::Make(0, std::move(value));
    } else if (Node behind = Insert(root_, i, value)) {
      const int height = root_->height + 1;
      const std::size_t size = SizeOf(root_), sizeBehind = SizeOf(behind);
      root_ = Node::Make(height, Child{std::move(root_), size});
      root_.template Replace<Child>(1, 0, {std::move(behind), sizeBehind});
    }
  }
  void Append(T value) { Insert(size(), std::move(value)); }
  void Append(std::span<T> values) {  // which are moved from
    std::size_t first = 0;
    if (!root_ && !values.empty()) {
      first = std::min<std::size_t>(values.size(), Width);
      root_ = Node::Make(0, values.first(first));
    }
    for (T& value : values.subspan(first)) Append(std::move(value));
  }
  void Remove(std::size_t i) {
    Remove(root_, i);
    while (root_ && root_->height && root_->count == 1) root_ = Node(root_.template Read<Child>()[0].node);
  }
  void Clear() { root_ = Node(); }

  class Iterator {
   public:
    using iterator_category = std::bidirectional_iterator_tag;
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using pointer = const T*;
    using reference = const T&;

    Iterator() = default;
    Iterator(const QORSharedList* list, std::size_t i) : list_(list), i_(i) { Load(); }
    // Over elements that lie in one piece elsewhere.
    Iterator(std::span<const T> elements, std::size_t i) : i_(i), place_{elements, i} {}
    reference operator*() const { return place_.leaf[place_.index]; }
    pointer operator->() const { return &**this; }
    Iterator& operator++() {
      ++i_;
      if (++place_.index == place_.leaf.size()) Load();
      return *this;
    }
    Iterator& operator--() {
      --i_;
      if (place_.index-- == 0) Load();
      return *this;
    }
    Iterator operator++(int) { return std::exchange(*this, std::next(*this)); }
    Iterator operator--(int) { return std::exchange(*this, std::prev(*this)); }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.i_ == b.i_; }
    friend difference_type operator-(const Iterator& a, const Iterator& b) {
      return static_cast<difference_type>(a.i_) - static_cast<difference_type>(b.i_);
    }

   private:
    void Load() {
      if (list_) place_ = i_ < list_->size() ? list_->Locate(i_) : Place();
    }

    const QORSharedList* list_ = nullptr;
    std::size_t i_ = 0;
    Place place_;
  };
  // All elements, of a list that doesn't outgrow a node. They lie there as long as somebody holds the node.
  std::span<const T> GetNode() const { return root_ ? root_.template Read<T>() : std::span<const T>(); }

  Iterator begin() const { return {this, 0}; }
  Iterator end() const { return {this, size()}; }
  auto rbegin() const { return std::reverse_iterator(end()); }
  auto rend() const { return std::reverse_iterator(begin()); }

  // How many elements stand in front of the first one that isn't so; none behind it may be so.
  template <class F>
  std::size_t Count(F isSo) const {
    if (!root_) return 0;
    std::size_t count = 0;
    const Node* node = &root_;
    while ((*node)->height) {
      const auto children = node->template Read<Child>();
      const auto isWhollySo = [&isSo](const Child& child) { return isSo(LastOf(child.node)); };
      const auto next = std::partition_point(children.begin(), children.end() - 1, isWhollySo);
      for (auto child = children.begin(); child != next; ++child) count += child->size;
      node = &next->node;
    }
    const auto leaf = node->template Read<T>();
    return count + (std::partition_point(leaf.begin(), leaf.end(), isSo) - leaf.begin());
  }

  // Whether both share all that they have.
  bool IsSameAs(const QORSharedList& other) const { return root_ == other.root_; }
  // Visits what the lists don't share, leaf by leaf: visit(the first one's elements, the second one's). Leaves of both
  // that took each other's place come together, others with nothing. So elements that moved may come on both sides.
  template <class F>
  static void Compare(const QORSharedList& first, const QORSharedList& second, F visit) {
    Compare(first.root_, second.root_, visit);
  }

 private:
  struct Header {
    unsigned holders;
    unsigned height : 4;  // 0: a leaf, whose entries are elements; above it they are children
    unsigned count : 28;  // of entries
  };
  struct Child;

  // Holds a node, whose entries lie behind its header.
  class Node {
   public:
    Node() = default;
    Node(const Node& other) : header_(other.header_) {
      if (header_) ++header_->holders;
    }
    Node(Node&& other) noexcept : header_(std::exchange(other.header_, nullptr)) {}
    ~Node() { Drop(); }
    Node& operator=(Node other) noexcept {
      std::swap(header_, other.header_);
      return *this;
    }
    template <class Entry>
    static Node Make(int height, Entry entry) {
      return Make(height, std::span(&entry, 1));
    }
    template <class Entry>
    static Node Make(int height, std::span<Entry> entries) {
      Node made = Allocate<Entry>(height, static_cast<int>(entries.size()));
      made.template Fill<Entry>(entries.data(), entries.data() + entries.size(), Move);
      return made;
    }

    explicit operator bool() const { return header_; }
    const Header* operator->() const { return header_; }
    friend bool operator==(const Node& a, const Node& b) { return a.header_ == b.header_; }

    template <class Entry>
    std::span<const Entry> Read() const {
      return {Entries<Entry>(), header_->count};
    }
    template <class Entry>
    Entry* Edit() {  // own ones
      if (header_->holders > 1) Rebuild<Entry>(0, 0, nullptr);
      return Entries<Entry>();
    }
    template <class Entry>
    void Replace(int i, int count, Entry entry) {  // so many by one
      Rebuild<Entry>(i, count, &entry);
    }
    template <class Entry>
    void Remove(int i, int count) {
      Rebuild<Entry>(i, count, nullptr);
    }

   private:
    template <class Entry>
    Entry* Entries() const {
      return reinterpret_cast<Entry*>(header_ + 1);
    }
    // Without entries, with room for as many as it will have.
    template <class Entry>
    static Node Allocate(int height, int room) {
      static_assert(alignof(T) <= alignof(std::max_align_t) && sizeof(Header) % alignof(T) == 0);
      Node made;
      made.header_ =
          new (::operator new(sizeof(Header) + room * sizeof(Entry))) Header{1, static_cast<unsigned>(height), 0};
      return made;
    }
    enum How { Copy, Move };
    template <class Entry>
    void Fill(Entry* from, Entry* to, How how) {
      Entry* const place = Entries<Entry>() + header_->count;
      if (how == Move)
        std::uninitialized_move(from, to, place);
      else
        std::uninitialized_copy(from, to, place);
      header_->count += static_cast<unsigned>(to - from);
    }
    // A new node with one entry, or none, in place of so many.
    template <class Entry>
    void Rebuild(int i, int count, Entry* entry) {
      Entry* const old = Entries<Entry>();
      Entry* const end = old + header_->count;
      const How how = header_->holders > 1 ? Copy : Move;
      Node made = Allocate<Entry>(header_->height, header_->count - count + (entry != nullptr));
      made.template Fill<Entry>(old, old + i, how);
      if (entry) made.template Fill<Entry>(entry, entry + 1, Move);
      made.template Fill<Entry>(old + i + count, end, how);
      *this = std::move(made);
    }
    void Drop() {
      if (!header_ || --header_->holders) return;
      if (header_->height)
        std::destroy_n(Entries<Child>(), header_->count);
      else
        std::destroy_n(Entries<T>(), header_->count);
      ::operator delete(header_);
    }

    Header* header_ = nullptr;
  };
  struct Child {
    Node node;
    std::size_t size;  // elements in and below it
  };
  static std::size_t SizeOf(const Node& node) {
    if (!node) return 0;
    if (!node->height) return node->count;
    std::size_t size = 0;
    for (const Child& child : node.template Read<Child>()) size += child.size;
    return size;
  }

  Place Locate(std::size_t i) const {
    const Node* node = &root_;
    while ((*node)->height) {
      const Child* child = node->template Read<Child>().data();
      for (; i >= child->size; ++child) i -= child->size;
      node = &child->node;
    }
    return {node->template Read<T>(), i};
  }

  static const T& LastOf(const Node& node) {
    const Node* last = &node;
    while ((*last)->height) last = &last->template Read<Child>().back().node;
    return last->template Read<T>().back();
  }

  // Where the node is full, a part of it comes back in a new one that belongs behind it.
  static Node Insert(Node& node, std::size_t i, T& value) {
    if (!node->height) return InsertEntry(node, static_cast<int>(i), std::move(value));
    Child* const children = node.template Edit<Child>();
    Child* child = children;
    for (; i > child->size; ++child) i -= child->size;
    Node behind = Insert(child->node, i, value);
    child->size = SizeOf(child->node);
    if (!behind) return {};
    const std::size_t size = SizeOf(behind);
    return InsertEntry(node, static_cast<int>(child - children) + 1, Child{std::move(behind), size});
  }
  template <class Entry>
  static Node InsertEntry(Node& node, int i, Entry entry) {
    Node behind;
    if (node->count == Width) {
      if (i == Width) return Node::Make(node->height, std::move(entry));  // lists grow at their end: nodes stay full
      constexpr int Half = Width / 2;
      behind = node;
      behind.template Remove<Entry>(0, Half);
      node.template Remove<Entry>(Half, Half);
      if (i > Half) {
        behind.Replace(i - Half, 0, std::move(entry));
        return behind;
      }
    }
    node.Replace(i, 0, std::move(entry));
    return behind;
  }

  static void Remove(Node& node, std::size_t i) {  // none is left without entries
    if (!node->height) {
      if (node->count == 1)
        node = Node();
      else
        node.template Remove<T>(static_cast<int>(i), 1);
      return;
    }
    Child* const children = node.template Edit<Child>();
    Child* child = children;
    for (; i >= child->size; ++child) i -= child->size;
    --child->size;
    Remove(child->node, i);
    if (child->node) return;
    if (node->count == 1)
      node = Node();
    else
      node.template Remove<Child>(static_cast<int>(child - children), 1);
  }

  template <class F>
  static void Compare(const Node& first, const Node& second, F& visit) {
    if (first == second) return;
    const int height = std::max(first ? first->height : 0, second ? second->height : 0);
    if (!height) {
      visit(first ? first.template Read<T>() : std::span<const T>(),
            second ? second.template Read<T>() : std::span<const T>());
      return;
    }
    // A lower tree stands for its own only child.
    const Child own[] = {{first, 0}, {second, 0}};
    const auto childrenOf = [height](const Child& child) {
      const Node& node = child.node;
      return !node                    ? std::span<const Child>()
             : node->height == height ? node.template Read<Child>()
                                      : std::span<const Child>(&child, 1);
    };
    std::span<const Child> all = childrenOf(own[0]), others = childrenOf(own[1]);
    // Mostly the lists differ at their end alone.
    const auto isSame = [](const Child& a, const Child& b) { return a.node == b.node; };
    const auto shared = std::ranges::mismatch(all, others, isSame).in1 - all.begin();
    all = all.subspan(shared);
    others = others.subspan(shared);
    const auto without = [&isSame](std::span<const Child> children, std::span<const Child> others) {
      std::vector<const Node*> rest;
      for (const Child& child : children)
        if (std::ranges::none_of(others, [&](const Child& other) { return isSame(child, other); }))
          rest.push_back(&child.node);
      return rest;
    };
    const auto left = without(all, others), right = without(others, all);
    const Node none;
    for (std::size_t i = 0; i < std::max(left.size(), right.size()); ++i)
      Compare(i < left.size() ? *left[i] : none, i < right.size() ? *right[i] : none, visit);
  }

  Node root_;
};

// A short list in one piece.
template <class T>
using QORSharedArray = QORSharedList<T, (1 << 28) - 1>;

// Elements in the order of the keys that getKey(element) gives: little room, and quick where they come in that order.
template <class T, auto getKey>
class QORSharedSet {
 public:
  bool empty() const { return elements_.empty(); }
  std::size_t size() const { return elements_.size(); }
  auto begin() const { return elements_.begin(); }
  auto end() const { return elements_.end(); }
  const T& operator[](std::size_t i) const { return elements_[i]; }

  template <class Key>
  const T* Find(const Key& key) const {  // null when there is none
    const T* found = At(PlaceOf(key));
    return found && std::invoke(getKey, *found) == key ? found : nullptr;
  }
  template <class Key>
  const T* FindBehind(const Key& key) const {  // the next one; null at the end
    return At(elements_.Count([&key](const T& element) { return !(key < std::invoke(getKey, element)); }));
  }
  void Put(T element) {  // in place of the one that has the key
    const auto key = std::invoke(getKey, element);
    const std::size_t place = PlaceOf(key);
    if (place < elements_.size() && std::invoke(getKey, elements_[place]) == key)
      elements_.Edit(place) = std::move(element);
    else
      elements_.Insert(place, std::move(element));
  }
  template <class Key>
  bool Remove(const Key& key) {  // false: there was none
    const T* found = Find(key);
    if (!found) return false;
    [[maybe_unused]] const T held = *found;  // its end may change this set
    elements_.Remove(PlaceOf(key));
    return true;
  }

 private:
  template <class Key>
  std::size_t PlaceOf(const Key& key) const {
    return elements_.Count([&key](const T& element) { return std::invoke(getKey, element) < key; });
  }
  const T* At(std::size_t place) const { return place < elements_.size() ? &elements_[place] : nullptr; }

  QORSharedList<T> elements_;
};

template <class Key, class Value>
using QORSharedMap = QORSharedSet<std::pair<Key, Value>, &std::pair<Key, Value>::first>;
