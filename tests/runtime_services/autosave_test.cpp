// What auto-save recorded is done again in order, whatever became of single records.
#include "host/runtime/autosave.h"

#include <gtest/gtest.h>

#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/lifecycle.h"

namespace {

// Filled by TestModification::Replay in the order in which records are replayed. It outlives a
// single test, so the fixture empties it first.
std::vector<std::string> replayed;

}  // namespace

// The element number picks how a replay ends: below zero it returns a failure, zero throws, and
// above zero it appends document and number to replayed, so ("other", 8) leaves "other8".
class TestModification : public QOROmbModification {
  QOR_CLASS(TestModification, QOROmbModification, QORImplementation)
 public:
  TestModification(const char* document, int element) : document(document), element(element) {}
  HRESULT Replay() override {
    if (element < 0) return E_UNEXPECTED;
    if (element == 0) QORError::Throw(new QORErrorGeometry("no element 0"), __FILE__, __LINE__);
    replayed.push_back(document.ConvertToChar() + std::to_string(element));
    // Checked during the replay itself; ReplaysWhatWasRecorded then expects 1 again once ReplayLog
    // has returned.
    EXPECT_EQ(QOROmbAutoSaveManager::QORAutoSaveRunning(), 0) << "a replay would record itself again";
    return S_OK;
  }

  QORUnicodeString document;
  int element;
};

// Marshal and Unmarshal have to agree on the name of the record and on the order of its items, the
// text before the number.
class TestModificationMarshal : public QORImplements<QORMarshallableCorba> {
  QOR_CLASS(TestModificationMarshal, QORBaseUnknown, QORCodeExtension, "TestModification")
 public:
  int Marshal(int archive, int) override {
    const auto* record = QORCast<TestModification>(GetImpl());
    QORMarshal& items = GetMarshalArchive(archive);
    // The result is 0 whether or not a record was written, so a caller can tell a refusal only by
    // the archive that stayed empty.
    if (record->document.IsNull() || !items.Begin("TestModification")) return 0;
    items.WriteText(record->document);
    items.WriteInt(record->element);
    items.End();
    return 0;
  }
  QORBaseUnknown* Unmarshal(int archive, void*, int) override {
    QORMarshal& items = GetMarshalArchive(archive);
    QORUnicodeString document;
    int element = 0;
    if (!items.Begin("TestModification") || !items.ReadText(document) || !items.ReadInt(element)) return nullptr;
    items.End();
    // Made after both items were read, so a short or foreign record gives nullptr and no
    // half-filled object.
    return new TestModification(document.ConvertToChar(), element);
  }
};
QOR_TIE(TestModificationMarshal, QORMarshallableCorba)

class TestUnboundModification : public QOROmbModification {
  // No marshalling class is tied to this one, which is why SaveToLogFile has to refuse it.
  QOR_CLASS(TestUnboundModification, QOROmbModification, QORImplementation)
 public:
  HRESULT Replay() override { return S_OK; }
};

namespace {

class AutoSave : public testing::Test {
 protected:
  AutoSave() {
    replayed.clear();
    QORLog::Clear();
    QOROmbAutoSaveManager::Start();
  }
  // Also runs after a test that has switched auto-save off itself, so a second call must do no
  // harm.
  ~AutoSave() override { QOROmbAutoSaveManager::DesactivateAutoSave("", 0); }

  // Works only while auto-save is on, because GetAutoSaveManager gives nullptr once it is switched
  // off.
  static HRESULT Save(const char* document, int element) {
    const auto record = QORVar<TestModification>::Adopt(new TestModification(document, element));
    return QOROmbAutoSaveManager::GetAutoSaveManager()->SaveToLogFile(record, -1);
  }
};

TEST_F(AutoSave, ReplaysWhatWasRecorded) {
  EXPECT_EQ(Save("drawing \u2300", 7), S_OK);
  EXPECT_EQ(Save("other", 8), S_OK);
  EXPECT_EQ(QOROmbAutoSaveManager::ReplayLog(), S_OK);
  EXPECT_EQ(replayed, (std::vector<std::string>{"drawing \u23007", "other8"}));
  EXPECT_EQ(QOROmbAutoSaveManager::QORAutoSaveRunning(), 1);
}

TEST_F(AutoSave, GoesOnAfterAFailedRecord) {
  Save("fails", -1);
  Save("throws", 0);
  Save("good", 1);
  // The records end with E_UNEXPECTED, an exception and S_OK in turn. Neither the later exception
  // nor the later success may replace the first result.
  EXPECT_EQ(QOROmbAutoSaveManager::ReplayLog(), E_UNEXPECTED) << "the first failure";
  EXPECT_EQ(replayed, (std::vector<std::string>{"good1"}));
  EXPECT_EQ(QORLog::Lines("error").size(), 1u) << "the error that was thrown";
}

TEST_F(AutoSave, RefusesWhatItCouldNotReplay) {
  const auto unbound = QORVar<TestUnboundModification>::Adopt(new TestUnboundModification);
  EXPECT_EQ(QOROmbAutoSaveManager::GetAutoSaveManager()->SaveToLogFile(unbound, -1), E_FAIL);
  EXPECT_EQ(Save("", 1), E_FAIL) << "its marshalling class wrote nothing";
  // Neither refusal may leave a record behind that a later replay would stumble over.
  EXPECT_EQ(QOROmbAutoSaveManager::GetRecordCount(), 0);
}

TEST_F(AutoSave, DropsTheLogWhenItIsSwitchedOff) {
  Save("drawing", 7);
  QOROmbAutoSaveManager::GetAutoSaveManager()->DesactivateAutoSave("switched off", 0);
  EXPECT_EQ(QOROmbAutoSaveManager::GetAutoSaveManager(), nullptr);
  // Replaying without a manager counts as success with nothing to do.
  EXPECT_EQ(QOROmbAutoSaveManager::ReplayLog(), S_OK);
  EXPECT_TRUE(replayed.empty());
  EXPECT_EQ(QORLog::Lines("error"), std::vector<std::string>{"switched off"});
}

TEST(Marshalling, ReadsItemsOfTheirType) {
  QORMarshal written;
  written.Begin("Record");
  written.WriteText("a", "QORString");
  written.WriteText("b", "QORPath");
  written.WriteInt(3);
  EXPECT_TRUE(written.GetRecord().empty()) << "not ended yet";
  written.End();

  const std::vector<unsigned char> record = written.GetRecord();
  QORMarshal items(record);
  // A wrong name must not use up the record, since the right name is still accepted afterwards.
  EXPECT_EQ(items.Begin("Other"), 0);
  ASSERT_EQ(items.Begin("Record"), 1);
  QORUnicodeString text;
  int number = 0;
  EXPECT_TRUE(items.ReadText(text) && text == "a");
  // The second text was written as "QORPath", which the default type of ReadText doesn't match.
  // The target keeps "a", and the next ReadInt still finds the 3 behind the refused item.
  EXPECT_FALSE(items.ReadText(text)) << "a text of another type";
  EXPECT_TRUE(items.ReadInt(number) && number == 3);
  EXPECT_FALSE(items.ReadInt(number)) << "behind the last item";
  EXPECT_EQ(text, "a");
}

}  // namespace
