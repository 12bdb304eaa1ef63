// States that end with the block that they were set in. For the host's own folders.
#pragma once

// Counts one up for as long as it lives.
class QORCounted {
 public:
  explicit QORCounted(int& count) : count_(count) { ++count_; }
  QORCounted(const QORCounted&) = delete;
  ~QORCounted() { --count_; }

 private:
  int& count_;
};

// True for as long as it lives.
class QORFlagged {
 public:
  explicit QORFlagged(bool& flag) : flag_(flag) { flag_ = true; }
  QORFlagged(const QORFlagged&) = delete;
  ~QORFlagged() { flag_ = false; }

 private:
  bool& flag_;
};
