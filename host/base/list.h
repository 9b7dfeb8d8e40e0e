#pragma once
// The lists of the page model. Taking an element out never frees it; only an OwningList frees what it still holds.
//   DLIST<T>   threads through its elements (T derives from DLIST_PTR): an element is in one DLIST at a time
//   SLIST<T>   the same over SLIST_PTR, so that a record can be in one DLIST and one SLIST at once
//   ISLIST<T>  a list of plain pointers: an element can be in any number of them
// Plain walks use range-for and get pointers. Walks that change the list use its iterator.
#include <cassert>
#include <cstddef>
#include <utility>

namespace tevk {

class ListCore;

/// Links of an element of a ring whose anchor belongs to the list. Copying a record doesn't copy its membership.
class ListLink {
 public:
  ListLink() = default;
  ListLink(const ListLink&) {}
  ListLink& operator=(const ListLink&) { return *this; }

 private:
  friend class ListCore;
  ListLink* next_ = nullptr;
  ListLink* previous_ = nullptr;
};

struct DLIST_PTR : ListLink {};
struct SLIST_PTR : ListLink {};

/// A ring of links with its anchor and count: what all lists have in common.
class ListCore {
 public:
  ListCore() { reset(); }
  ListCore(ListCore&& other) noexcept : ListCore() { splice_before(&anchor_, other); }
  ListCore(const ListCore&) = delete;
  ListCore& operator=(const ListCore&) = delete;

  /// Counts them.
  std::size_t size() const {
    std::size_t count = 0;
    for (const ListLink* link = anchor_.next_; link != &anchor_; link = link->next_) ++count;
    return count;
  }
  bool empty() const { return anchor_.next_ == &anchor_; }

 protected:
  ListLink* anchor() { return &anchor_; }
  const ListLink* anchor() const { return &anchor_; }
  static ListLink* after(const ListLink* link) { return link->next_; }
  static ListLink* before(const ListLink* link) { return link->previous_; }

  void link_before(ListLink* place, ListLink* element) {
    assert(element->next_ == nullptr && "the element is still in a list");
    element->next_ = place;
    element->previous_ = place->previous_;
    place->previous_->next_ = element;
    place->previous_ = element;
  }
  void unlink(ListLink* element) {
    assert(element->next_ != nullptr);
    element->next_->previous_ = element->previous_;
    element->previous_->next_ = element->next_;
    element->next_ = element->previous_ = nullptr;
  }
  /// Moves every element of `source` in front of `place`, in order.
  void splice_before(ListLink* place, ListCore& source) {
    if (source.empty()) return;
    ListLink* first = source.anchor_.next_;
    ListLink* last = source.anchor_.previous_;
    first->previous_ = place->previous_;
    place->previous_->next_ = first;
    last->next_ = place;
    place->previous_ = last;
    source.reset();
  }

  /// Stable merge sort; also ends when `goes_first` isn't a consistent order.
  template <class GoesFirst>
  void sort_links(GoesFirst goes_first) {
    sort_links(size(), goes_first);
  }

 private:
  void reset() { anchor_.next_ = anchor_.previous_ = &anchor_; }
  template <class GoesFirst>
  void sort_links(std::size_t size, GoesFirst goes_first) {
    if (size < 2) return;
    ListCore lower, upper;
    ListLink* middle = anchor_.next_;
    for (std::size_t i = 0; i < size / 2; ++i) middle = middle->next_;
    split_off(middle, lower);
    upper.splice_before(&upper.anchor_, *this);
    lower.sort_links(size / 2, goes_first);
    upper.sort_links(size - size / 2, goes_first);
    while (!lower.empty() && !upper.empty()) {
      ListCore& from = goes_first(upper.anchor_.next_, lower.anchor_.next_) ? upper : lower;
      ListLink* element = from.anchor_.next_;
      from.unlink(element);
      link_before(&anchor_, element);
    }
    splice_before(&anchor_, lower);
    splice_before(&anchor_, upper);
  }
  /// Moves what stands before `end` to an empty list.
  void split_off(ListLink* end, ListCore& to) {
    ListLink* const first = anchor_.next_;
    ListLink* const last = end->previous_;
    anchor_.next_ = end;
    end->previous_ = &anchor_;
    to.anchor_.next_ = first;
    first->previous_ = &to.anchor_;
    to.anchor_.previous_ = last;
    last->next_ = &to.anchor_;
  }

  ListLink anchor_;
};

/// What a plain walk over a list holds. The element it stands on must stay in the list.
template <class List>
class ListWalk {
 public:
  ListWalk(const List* list, const ListLink* at) : list_(list), at_(at) {}
  auto operator*() const { return List::item_of(const_cast<ListLink*>(at_)); }
  ListWalk& operator++() {
    at_ = List::link_after(at_);
    return *this;
  }
  bool operator!=(const ListWalk& other) const { return at_ != other.at_; }

 private:
  const List* list_;
  const ListLink* at_;
};

template <class T, class Link>
class IntrusiveList : public ListCore {
 public:
  using Item = T;
  IntrusiveList() = default;
  IntrusiveList(IntrusiveList&&) noexcept = default;
  /// Takes the other list's elements; this list must be empty.
  IntrusiveList& operator=(IntrusiveList&& other) noexcept {
    assert(empty());
    splice_back(other);
    return *this;
  }

  T* front() const { return empty() ? nullptr : item_of(after(anchor())); }
  T* back() const { return empty() ? nullptr : item_of(before(anchor())); }
  void append_at_end(T* element) { link_before(anchor(), link_of(element)); }
  void insert_at_front(T* element) { link_before(after(anchor()), link_of(element)); }
  void remove(T* element) { unlink(link_of(element)); }
  T* pop_front() {
    T* element = front();
    if (element) remove(element);
    return element;
  }
  /// Neighbours in the list; null past its ends.
  T* next_of(const T* element) const { return item_or_null(after(link_of(element))); }
  T* previous_of(const T* element) const { return item_or_null(before(link_of(element))); }

  void splice_front(IntrusiveList& source) { splice_before(after(anchor()), source); }
  void splice_back(IntrusiveList& source) { splice_before(anchor(), source); }

  /// Ascending and stable. `compare` gets two elements and answers below 0 when the first goes first.
  template <class Compare>
  void sort(Compare compare) {
    sort_links([&](ListLink* a, ListLink* b) { return compare(item_of(a), item_of(b)) < 0; });
  }

  ListWalk<IntrusiveList> begin() const { return {this, after(anchor())}; }
  ListWalk<IntrusiveList> end() const { return {this, anchor()}; }

 private:
  friend class ListWalk<IntrusiveList>;
  template <class List>
  friend class LIST_ITERATOR;

  static T* item_of(ListLink* link) { return static_cast<T*>(static_cast<Link*>(link)); }
  static ListLink* link_after(const ListLink* link) { return after(link); }
  static const ListLink* link_of(const T* element) { return static_cast<const Link*>(element); }
  static ListLink* link_of(T* element) { return static_cast<Link*>(element); }
  T* item_or_null(ListLink* link) const { return link == anchor() ? nullptr : item_of(link); }

  // How an iterator finds, makes and drops the link of an element.
  ListLink* find_link(T* element) { return link_of(element); }
  static ListLink* make_link(T* element) { return link_of(element); }
  static T* drop_link(ListLink* link) { return item_of(link); }
};

template <class T>
using DLIST = IntrusiveList<T, DLIST_PTR>;
template <class T>
using SLIST = IntrusiveList<T, SLIST_PTR>;

template <class T>
class ISLIST : public ListCore {
 public:
  using Item = T;
  ISLIST() = default;
  ISLIST(ISLIST&&) noexcept = default;
  ISLIST& operator=(ISLIST&& other) noexcept {
    if (this != &other) {
      shallow_clear();
      splice_back(other);
    }
    return *this;
  }
  ~ISLIST() { shallow_clear(); }

  T* front() const { return empty() ? nullptr : item_of(after(anchor())); }
  T* back() const { return empty() ? nullptr : item_of(before(anchor())); }
  void append_at_end(T* item) { link_before(anchor(), make_link(item)); }
  void insert_at_front(T* item) { link_before(after(anchor()), make_link(item)); }
  bool contains(const T* item) const { return find_entry(item) != nullptr; }
  /// Drops the first entry of the item; false when it isn't in the list.
  bool remove(const T* item) {
    ListLink* entry = find_entry(item);
    if (!entry) return false;
    unlink(entry);
    drop_link(entry);
    return true;
  }
  T* pop_front() {
    if (empty()) return nullptr;
    ListLink* entry = after(anchor());
    unlink(entry);
    return drop_link(entry);
  }
  /// Drops the entries and leaves the items alone.
  void shallow_clear() {
    while (!empty()) pop_front();
  }

  void splice_front(ISLIST& source) { splice_before(after(anchor()), source); }
  void splice_back(ISLIST& source) { splice_before(anchor(), source); }

  template <class Compare>
  void sort(Compare compare) {
    sort_links([&](ListLink* a, ListLink* b) { return compare(item_of(a), item_of(b)) < 0; });
  }

  ListWalk<ISLIST> begin() const { return {this, after(anchor())}; }
  ListWalk<ISLIST> end() const { return {this, anchor()}; }

 private:
  friend class ListWalk<ISLIST>;
  template <class List>
  friend class LIST_ITERATOR;

  struct Entry : ListLink {
    explicit Entry(T* what) : item(what) {}
    T* item;
  };

  static T* item_of(ListLink* link) { return static_cast<Entry*>(link)->item; }
  static ListLink* link_after(const ListLink* link) { return after(link); }
  ListLink* find_entry(const T* item) const {
    for (ListLink* link = after(anchor()); link != anchor(); link = after(link)) {
      if (item_of(link) == item) return link;
    }
    return nullptr;
  }

  ListLink* find_link(T* item) { return find_entry(item); }
  static ListLink* make_link(T* item) { return new Entry(item); }
  static T* drop_link(ListLink* link) {
    Entry* entry = static_cast<Entry*>(link);
    T* item = entry->item;
    delete entry;
    return item;
  }
};

/// A list that frees what it holds when it goes or takes over another one's. `clear` empties a list so.
template <class List, void (*clear)(List&)>
class OwningList : public List {
 public:
  OwningList() = default;
  OwningList(List&& from) : List(std::move(from)) {}
  OwningList(OwningList&&) noexcept = default;
  OwningList& operator=(OwningList&& other) {
    if (this != &other) {
      clear(*this);
      this->splice_back(other);
    }
    return *this;
  }
  ~OwningList() { clear(*this); }
};

/// A place in a list: on an element, or before the first and after the last, which is one place.
/// Other elements may come and go meanwhile; the one it stands on leaves only through `remove`.
template <class List>
class LIST_ITERATOR {
 public:
  using T = typename List::Item;

  /// Stands before the first element.
  explicit LIST_ITERATOR(List& list) : list_(&list), at_(list.anchor()) {}
  /// Stands on an element of the list.
  LIST_ITERATOR(List& list, T* element) : LIST_ITERATOR(list) { set_at(element); }

  T* operator*() const { return item(at_); }
  /// The element k places away; null past either end.
  T* operator[](int k) const {
    ListLink* link = at_;
    for (; k > 0; --k) {
      link = List::after(link);
      if (link == list_->anchor()) return nullptr;
    }
    for (; k < 0; ++k) {
      link = List::before(link);
      if (link == list_->anchor()) return nullptr;
    }
    return item(link);
  }

  /// Goes to the first element and returns it; null in an empty list.
  T* begin() { return stand(List::after(list_->anchor())); }
  /// Goes on and returns the element reached; null after the last.
  T* next() { return stand(List::after(at_)); }
  T* previous() { return stand(List::before(at_)); }
  void set_at(T* element) {
    ListLink* link = list_->find_link(element);
    stand(link ? link : list_->anchor());
  }

  /// Takes the current element out and returns it; the iterator stands on the one that followed.
  T* remove() {
    if (at_ == list_->anchor()) return nullptr;
    ListLink* gone = at_;
    stand(List::after(gone));
    list_->unlink(gone);
    return List::drop_link(gone);
  }

  /// Puts an element after the current one and behind those appended here before; the walk reaches it next.
  void append(T* element) {
    ListLink* link = List::make_link(element);
    list_->link_before(List::after(last_appended_ ? last_appended_ : at_), link);
    last_appended_ = link;
  }
  /// Puts an element directly after the current one.
  void append_after(T* element) { list_->link_before(List::after(at_), List::make_link(element)); }
  /// Puts an element before the current one, behind those inserted here before; the walk doesn't see it.
  /// Past the end this is the end of the list.
  void insert(T* element) { list_->link_before(at_, List::make_link(element)); }
  void insert_before(T* element) { insert(element); }
  void append_at_end(T* element) { list_->append_at_end(element); }
  /// Moves a whole list in front of the current element.
  void splice_before(List& source) { list_->splice_before(at_, source); }
  /// Moves a whole list behind the current element; the walk reaches it next.
  void splice_after(List& source) { list_->splice_before(List::after(at_), source); }

  List& list() const { return *list_; }

 private:
  T* item(ListLink* link) const { return link == list_->anchor() ? nullptr : List::item_of(link); }
  T* stand(ListLink* link) {
    at_ = link;
    last_appended_ = nullptr;
    return item(link);
  }

  List* list_;
  ListLink* at_;
  ListLink* last_appended_ = nullptr;
};

template <class T>
using DLIST_ITERATOR = LIST_ITERATOR<DLIST<T>>;
template <class T>
using SLIST_ITERATOR = LIST_ITERATOR<SLIST<T>>;
template <class T>
using ISLIST_ITERATOR = LIST_ITERATOR<ISLIST<T>>;

}  // namespace tevk
