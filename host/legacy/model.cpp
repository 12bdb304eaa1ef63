/*
 * Keeps the legacy texts, dimensions and dimension systems of a document, numbers them, links to
 * them and saves them. Make hangs a LegacyContainer behind a new container object; Add enters an
 * element in the model that the document's containers share and wraps it in a counted plug.
 * Removal unlists the element first and then clears its number, after which the plug answers as
 * empty. Save and Read walk the same sequence of numbers, and a record beside the container keeps
 * its standard for undo through closing and loading. Containers own the model and leave it before
 * releasing it.
 */
#include "host/legacy/model.h"

#include <algorithm>
#include <string>

#include "host/legacy/blocks.h"
#include "host/legacy/dimension.h"
#include "host/legacy/text.h"
#include "host/runtime/exact_cast.h"

namespace {

// GetLinkName puts this letter into its names and Make registers FindElement for it, so both have
// to use the same one.
constexpr char LinkScheme = 'Y';
constexpr int BlockVersion = 1;
// Indexed by Type() - 1, so the order is that of the cases in NewElement.
constexpr const char* ElementTypes[] = {"QOR_98_1", "QOR_98_2", "QOR_98_3"};

// While the library loads, so that it may bind its classes on these types.
[[maybe_unused]] const bool typesDeclared = [] {
  QORMetaClass::DeclareLateType("YqAnndCont", "QORFeatureContainer");
  for (const char* type : ElementTypes) QORMetaClass::DeclareLateType(type, "QORBaseUnknown");
  return true;
}();

std::vector<TrivexModel*>& Models() {
  // Never deleted, so models that die while the program exits still find the list. It owns none of
  // them and keeps them in the order they were made.
  static auto& models = *new std::vector<TrivexModel*>;
  return models;
}
TrivexModel* currentModel = nullptr;

// What a broken dimension system hangs its graphics on.
class DimensionSystem : public LegacyElement {
  int Type() const override { return 3; }
  std::unique_ptr<LegacyElement> Clone() const override { return std::make_unique<DimensionSystem>(*this); }
  void Save(LegacyBlockWriter&) const override {}
  void Load(LegacyBlockReader&) override {}
};

std::unique_ptr<LegacyElement> NewElement(int type) {
  switch (type) {
    case 1:
      return std::make_unique<LegacyText>();
    case 2:
      return std::make_unique<LegacyDimension>();
    case 3:
      return std::make_unique<DimensionSystem>();
    default:
      return nullptr;
  }
}

QORBaseUnknown_var FindElement(QORDocument* document, const std::string& text) {
  int number = 0;
  QORUnicodeString(text).ConvertToNum(number);
  // Undoes GetLinkName. A document without legacy containers gets a model just for this lookup,
  // which finds nothing and goes again.
  const TrivexEntity* const entity = TrivexModel::Of(document)->EntityFromJele(number);
  return entity ? entity->GetPlug() : nullptr;
}

}  // namespace

// ---------------------------------------------------------------------------------------------------------------
// Models

TrivexModel::TrivexModel(const QORDocument* document) : document_(document) {
  static int last = 0;
  number_ = ++last;
  Models().push_back(this);
}

TrivexModel::~TrivexModel() {
  Models().erase(std::find(Models().begin(), Models().end(), this));
  if (currentModel == this) currentModel = nullptr;
}

std::shared_ptr<TrivexModel> TrivexModel::Of(const QORDocument* document) {
  // The list doesn't own the model: it lives as long as somebody shares it.
  for (TrivexModel* model : Models())
    if (model->document_ == document) return model->shared_from_this();
  return std::shared_ptr<TrivexModel>(new TrivexModel(document));
}

TrivexModel* TrivexModel::GetCurrent() {
  if (!currentModel && !Models().empty()) currentModel = Models().front();
  return currentModel;
}

void TrivexModel::MakeCurrent() { currentModel = this; }

TrivexModel* TrivexModel::GetModelFromMnum(int number) {
  for (TrivexModel* model : Models())
    if (model->number_ == number) return model;
  return nullptr;
}

TrivexEntity* TrivexModel::EntityFromJele(int number) const {
  const auto* found = entities_.Find(number);
  return found ? found->second : nullptr;
}

// -------------------------------------------------------------------------------------------------------------
// Entities

TrivexEntity::~TrivexEntity() { Leave(); }

// Gives back the former number first. A saved number also moves the counter: with 7 given last,
// entering 12 makes the next new one 13.
void TrivexEntity::Enter(TrivexModel* model, int number) {
  Leave();
  model_ = model;
  number_ = number ? number : model->lastEntity_ + 1;
  model->lastEntity_ = std::max(model->lastEntity_, number_);
  model->entities_.Put({number_, this});
}

// The counter of the model stays, so the number isn't given again. A second call finds no model
// and changes nothing more.
void TrivexEntity::Leave() {
  if (model_) model_->entities_.Remove(number_);
  model_ = nullptr;
  container_ = nullptr;
  number_ = 0;
}

LegacyElement::LegacyElement() : version_(YqTextGpVersionner::GetCurrent()) {}

TrivexEntity* LegacyElement::CopyTo(TrivexEntity* container) {
  LegacyContainer* const target = container ? container->AsContainer() : nullptr;
  if (!target) return nullptr;
  // The clone starts without number, container or plug but keeps the version of its original. Its
  // characters are adapted before Add, while nothing else can reach it; a removed original has no
  // container to adapt from.
  std::unique_ptr<LegacyElement> copy = Clone();
  if (LegacyContainer* const source = GetContainer(); source && source != target)
    copy->TakeGraphisms(*source->Standard(), *target->Standard());
  return target->Add(std::move(copy));
}

TrivexEntity* GetTrivexEntity(QORBaseUnknown* object) {
  QORBaseUnknown* const implementation = object ? object->GetImpl() : nullptr;
  if (!implementation || implementation->IsNull()) return nullptr;
  if (const auto* plug = QORExactCast<TrivexPlug>(implementation)) return plug->GetEntity();
  return QORExtensionOf<LegacyContainer>(implementation);
}

TrivexModel* GetTrivexModel(QORBaseUnknown* object) {
  const TrivexEntity* const entity = GetTrivexEntity(object);
  return entity ? entity->IsOfModel() : nullptr;
}

// ----------------------------------------------------------------------------------------------------------------
// Plugs

TrivexPlug::TrivexPlug(std::unique_ptr<LegacyElement> element)
    : type_(QORMetaClass::LateType(ElementTypes[element->Type() - 1])), element_(std::move(element)) {
  // The plug owns the element, so this pointer holds as long as the element does. type_ is
  // declared before element_ and thus set first, while the parameter still holds the element.
  element_->plug_ = this;
}

TrivexEntity* TrivexPlug::GetEntity() const { return element_->GetJele() ? element_.get() : nullptr; }

QORDocument* TrivexPlug::GetDocument() {
  const QORILinkableObject_var container = GetContainer(nullptr);
  return container ? container->GetDocument() : nullptr;
}

QORIContainer_var TrivexPlug::GetContainer(const char*) {
  const LegacyContainer* const container = element_->GetContainer();
  return container ? container->GetImpl() : nullptr;
}

HRESULT TrivexPlug::GetLinkName(_SEQUENCE_octet& name, int) {
  QORDocument* const document = GetDocument();
  if (!document) return E_NOTIMPL;
  name = QORMakeLinkName(document, LinkScheme, std::to_string(element_->GetJele()));
  return S_OK;
}

void TrivexPlug::LastLinkGone(const QORISpecObject_var& holder) {
  if (!holder || !holder->IsAKindOf("DrwAnnBroken")) remove(0);
}

void TrivexPlug::remove(int) {
  // Through the container, so that its list and the model both forget the element. A second call
  // finds no container and does nothing.
  if (LegacyContainer* const container = element_->GetContainer()) container->Remove(element_.get());
}

// -----------------------------------------------------------------------------------------------------------
// Containers

// What undo knows the standard of a container by. It stays when the container is closed and loaded, which makes the
// data anew, and has the standard meanwhile.
class LegacyStandardRecord : public QORTransactional {
  QOR_CLASS(LegacyStandardRecord, QORBaseUnknown, QORImplementation)

 public:
  explicit LegacyStandardRecord(QORFeatureContainer* container) : container_(container->GetAnchor()) {}
  void Change() { Touch(); }
  // From here until Load, undo and redo work on this copy, since Find prefers it.
  void Close() { whileClosed_ = std::make_unique<LegacyStandard>(*Find()); }
  void Load() {
    // Taken out first, so that Find reaches the new container and not this copy. The standard read
    // from the bytes gives way to it, as undo may have changed it meanwhile.
    const std::unique_ptr<LegacyStandard> present = std::move(whileClosed_);
    *Find() = *present;
  }

 private:
  LegacyStandard* Find() const {
    if (whileClosed_) return whileClosed_.get();
    LegacyContainer* const legacy = *container_ ? QORExtensionOf<LegacyContainer>(*container_) : nullptr;
    return legacy ? legacy->Standard() : nullptr;
  }
  std::shared_ptr<void> CopyState() const override {
    const LegacyStandard* const standard = Find();
    return standard ? std::make_shared<LegacyStandard>(*standard) : nullptr;
  }
  void SetState(const std::shared_ptr<void>& state) override {
    LegacyStandard* const standard = Find();
    if (standard && state) standard->Restore(*std::static_pointer_cast<LegacyStandard>(state));
  }

  const QORAnchor<QORFeatureContainer> container_;
  std::unique_ptr<LegacyStandard> whileClosed_;
};

void LegacyContainer::RecordStandard() {
  if (record_) record_->Change();
}

QORIContainer* LegacyContainer::Make(QORIContainer* drawing) {
  const QORILinkableObject_var linkable = drawing;
  QORDocument* const document = linkable ? linkable->GetDocument() : nullptr;
  auto* const container = new QORFeatureContainer("YqAnndCont", document);
  const auto record = QORVar<LegacyStandardRecord>::Adopt(new LegacyStandardRecord(container));
  // Looked up at every call, since loading may put a new extension in place of the old one, and
  // that needs the record too.
  const auto legacy = [container, record] {
    auto* const found = QORExtensionOf<LegacyContainer>(container);
    found->record_ = record;
    return found;
  };
  const auto save = [legacy, record] {
    record->Close();
    return legacy()->Save();
  };
  const auto load = [legacy, record](const _SEQUENCE_octet& bytes) {
    // The record puts its copy back even when the bytes were refused, so a failed load loses the
    // elements but not the standard.
    const HRESULT loaded = legacy()->Load(bytes);
    record->Load();
    return loaded;
  };
  container->AddBlock("Legacy", save, load);
  if (document) {
    document->AddNameResolver(LinkScheme, FindElement);
    document->AddContainer(container);
  }
  // Gives the extension its record now, so that RecordStandard works before the first save or
  // load.
  legacy();
  return container;
}

LegacyContainer::LegacyContainer() {
  const QORILinkableObject_var container = GetImpl();
  sharedModel_ = TrivexModel::Of(container ? container->GetDocument() : nullptr);
  Enter(sharedModel_.get());
}

LegacyContainer::~LegacyContainer() {
  // The elements leave the model even when their plugs are still held elsewhere. Leave can't wait
  // for the base destructor, which runs after sharedModel_ is gone.
  RemoveAll();
  Leave();  // before the model may go
}

HRESULT LegacyContainer::ChangeComponentState(int from, int to, void* context) {
  if (to == 2) {
    // The container's own number becomes 0 here, which makes Add and Read refuse from then on.
    RemoveAll();
    Leave();
  }
  return QORBaseUnknown::ChangeComponentState(from, to, context);
}

LegacyText* LegacyContainer::AddText(int kind) {
  TrivexEntity* const text = Add(std::make_unique<LegacyText>(kind, standard_.Parameters()));
  return text ? text->AsText() : nullptr;
}

LegacyDimension* LegacyContainer::AddDimension(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val,
                                               const YqDimGeo& geo, const YqDimVisu& visu,
                                               const std::vector<double>& curve, const double* parameters3) {
  if (!LegacyDimension::CanDraw(val, geo)) return nullptr;
  TrivexEntity* const dimension =
      Add(std::make_unique<LegacyDimension>(head, sel, val, geo, visu, curve, parameters3, standard_));
  return dimension ? dimension->AsDimension() : nullptr;
}

TrivexEntity* LegacyContainer::AddDimensionSystem() { return Add(std::make_unique<DimensionSystem>()); }

TrivexEntity* LegacyContainer::Add(std::unique_ptr<LegacyElement> element) { return Add(std::move(element), 0); }

TrivexEntity* LegacyContainer::Add(std::unique_ptr<LegacyElement> element, int number) {
  const QORILinkableObject_var container = GetImpl();
  QORDocument* const document = container ? container->GetDocument() : nullptr;
  if (!GetJele() || (document && document->IsNull())) return nullptr;
  TrivexEntity* const entity = element.get();
  // Before the plug is listed, as the number is its key, and before container_ is set, which Enter
  // clears. A number of 0 asks for the next one.
  entity->Enter(sharedModel_.get(), number);
  entity->container_ = this;
  elements_.Put({entity->GetJele(), QORVar<TrivexPlug>::Adopt(new TrivexPlug(std::move(element)))});
  return entity;
}

void LegacyContainer::Remove(TrivexEntity* element) {
  // A number can occur in two documents: element 5 of another one would match the 5 listed here,
  // and only its container tells them apart.
  const auto* found = element ? elements_.Find(element->GetJele()) : nullptr;
  if (!found || element->GetContainer() != this) return;
  const QORVar<TrivexPlug> plug = found->second;  // alive until its extensions were told
  // The key is read before Leave sets it to 0.
  elements_.Remove(element->GetJele());
  element->Leave();
  plug->DropExtensions();
}

void LegacyContainer::RemoveAll() {
  while (!elements_.empty()) Remove(Entity(1));
}

TrivexEntity* LegacyContainer::Entity(int i) const {
  // A place in the list, not a number: with elements 4 and 9, Entity(2) is number 9.
  return i < 1 || i > Count() ? nullptr : elements_[i - 1].second->GetEntity();
}

// Version, numbers, standard, elements. Everything is a number, as in the blocks of a standard.
_SEQUENCE_octet LegacyContainer::Save() const {
  // Read takes the values in just this order, so a change here has to be made there too.
  LegacyBlockWriter block;
  block(BlockVersion);
  block(sharedModel_->lastEntity_);
  block(GetJele());
  block(static_cast<int>(standard_.Exists()));
  for (const int half : {281, 282}) {
    double* values;
    int count;
    standard_.Save(half, values, count);
    const std::unique_ptr<double[]> owned(values);
    block.List(std::vector<double>(values, values + count), [](auto& block, double value) { block(value); });
  }
  block(Count());
  for (const auto& [number, plug] : elements_) {
    const LegacyElement& element = *plug->element_;
    block(number);
    block(element.Type());
    block(element.version_);
    element.Save(block);
  }
  QORWOmxBinaryStream stream;
  for (const double value : block.Values()) stream.Write(value);
  return _SEQUENCE_octet(stream.GetLength(), stream.GetBuffer());
}

HRESULT LegacyContainer::Load(const _SEQUENCE_octet& bytes) {
  // First, so that the elements still here don't occupy the numbers about to be read.
  RemoveAll();
  if (Read(bytes)) return S_OK;
  RemoveAll();
  // Read may have stopped halfway, with the standard and some elements already taken over.
  standard_ = LegacyStandard();
  return E_FAIL;
}

bool LegacyContainer::Read(const _SEQUENCE_octet& bytes) {
  if (!GetJele()) return false;
  std::vector<double> values(static_cast<std::size_t>(bytes.length()) / sizeof(double));
  QORROmxBinaryStream stream(bytes.GetBuffer(), bytes.length());
  for (double& value : values) stream.Read(value);
  LegacyBlockReader block(values.data(), static_cast<int>(values.size()));

  int version = 0, lastNumber = 0, ownNumber = 0;
  bool hasStandard = true;
  std::vector<double> standard[2];
  block(version), block(lastNumber), block(ownNumber), block(hasStandard);
  for (std::vector<double>& half : standard) block.List(half, [](auto& block, double& value) { block(value); });
  constexpr int highestNumber = 1'000'000'000;  // leaves enough for new elements
  if (block.Failed() || version != BlockVersion || lastNumber > highestNumber || !IsFree(ownNumber, lastNumber))
    return false;
  if (FAILED(standard_.Load(standard[0].data(), static_cast<int>(standard[0].size()), standard[1].data(),
                            static_cast<int>(standard[1].size()))))
    return false;
  if (!hasStandard) standard_.Clear();
  Enter(sharedModel_.get(), ownNumber);

  int count = 0;
  block(count);
  // A count larger than the block ends the loop when the reader fails, not after that many rounds.
  for (; count > 0 && !block.Failed(); --count) {
    int number = 0, type = 0, elementVersion = 0;
    block(number), block(type), block(elementVersion);
    std::unique_ptr<LegacyElement> element = NewElement(type);
    if (block.Failed() || !element || !IsFree(number, lastNumber)) return false;
    element->version_ = elementVersion;
    element->Load(block);
    Add(std::move(element), number);
  }
  // Elements removed before saving count too: if 9 was given last and 6 is the highest left, the
  // next is 10.
  sharedModel_->lastEntity_ = std::max(sharedModel_->lastEntity_, lastNumber);
  return block.IsComplete();
}

bool LegacyContainer::IsFree(int number, int lastNumber) const {
  const TrivexEntity* const present = sharedModel_->EntityFromJele(number);
  // With lastNumber 9, numbers 1 to 9 can pass and 10 is refused. The container itself is no
  // obstacle, as it may be loaded under the number it already has.
  return number > 0 && number <= lastNumber && (!present || present == this);
}

// ----------------------------------------------------------------------------------------------------- Small services

LegacyStandardScope::LegacyStandardScope(LegacyContainer* container) : former_(LegacyStandard::current_) {
  LegacyStandard::current_ = container ? container->Standard() : nullptr;
}
LegacyStandardScope::~LegacyStandardScope() { LegacyStandard::current_ = former_; }

// Kind and subKind get two decimal digits each, so both must stay within 0 to 99: 7, 3, 1 becomes
// 10307, and DecodeLegacySelection takes 7, 3 and 1 out of it again.
int LegacySelection(int kind, int subKind, int flag) { return kind + 100 * subKind + 10000 * flag; }

void DecodeLegacySelection(int code, int& kind, int& subKind, int& flag) {
  kind = code % 100;
  subKind = code / 100 % 100;
  flag = code / 10000;
}

constexpr int firstSymbol = 0x80;  // of the codes in the legacy symbol font

char UnicarToSymbol(char16_t character) {
  if (character < firstSymbol) return static_cast<char>(character);
  const int place = LegacyTables::PlaceOfSymbol(character);
  // Place 5 becomes byte 0x85. Places from 0x80 on would not fit in a byte and give a question
  // mark, as a negative place does.
  return place < 0 || place >= firstSymbol ? '?' : static_cast<char>(firstSymbol + place);
}

QORUnicodeString ReadLegacyCharacters(std::string_view bytes) {
  // A single byte from 0x80 on is never valid UTF-8, so it can be told from text and read as a
  // symbol code. The cast keeps it from turning negative where char is signed.
  const auto code = bytes.size() == 1 ? static_cast<unsigned char>(bytes[0]) : 0;
  if (code >= firstSymbol) {
    const char16_t symbol = LegacyTables::SymbolAt(code - firstSymbol);
    return symbol != u'?' ? symbol : static_cast<char16_t>(code);  // as elements of earlier releases hold it
  }
  QORUnicodeString characters;
  characters.BuildFromUTF8(bytes.data(), static_cast<int>(bytes.size()));
  return characters;
}
