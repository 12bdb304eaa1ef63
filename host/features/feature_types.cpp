/*
 * Turns textual declarations of feature types into prototypes, and makes new features by cloning
 * these. A declaration passes from Add through ReadAttribute into the list of its Type; the
 * prototype is built from the lists of the whole line of super types when somebody first asks for
 * it. The startup handler and the functions of QORFeatureCatalog all work on the one Catalog, so
 * what one of them declares is seen by the others. A type has to be declared before features or
 * keys of it are requested.
 */
#include "host/features/feature_types.h"

#include <cstdlib>
#include <map>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/runtime/system.h"

namespace {

// What the host needs of its own. The other folders add the types that their objects are made of.
constexpr QORFeatureType BaseTypes[] = {
    {"Feature", "QORBaseUnknown", ""},
    // Without a Build of their own.
    {"PassiveFeature", "Feature", ""},
    {"EarlySpec", "PassiveFeature", ""},
    {"Parameter", "PassiveFeature", ""},
    {"Length", "Parameter", ""},
    {"Angle", "Parameter", ""},
    {"Relation", "PassiveFeature", ""},
    {"Unit", "PassiveFeature", ""},
};

// One parsed attribute. Owned features fill startType, the other kinds start, so at most one of
// the two is set.
struct Declared {
  QORAttributeKey* key;
  int quality;
  QORFeatureValue start;  // nothing: unvalued
  std::string startType;  // of an owned feature made with the owner

  // Lets Declare tell a harmless repetition from a contradiction: key, quality and both start
  // members have to agree.
  friend bool operator==(const Declared&, const Declared&) = default;
};

struct Type {
  std::string superType;
  QORUnicodeString catalog;
  std::vector<Declared> attributes;
  QORVar<QORFeature> prototype;  // made at first use: features are copies of it
  // By the name given to SetDefault. An entry may be null or a feature removed since, which
  // GetDefaultInstance checks.
  std::map<QORUnicodeString, QORVar<QORFeature>> defaults;
};

// 0 for an unknown letter, which makes ReadAttribute refuse the declaration.
int KindOf(char letter) {
  switch (letter) {
    case 'i':
      return tk_integer;
    case 'd':
      return tk_double;
    case 's':
      return tk_string;
    case 'b':
      return tk_boolean;
    case 'c':
      return tk_feature;
    case 'r':
      return tk_specobject;
    case 'x':
      return tk_external;
    default:
      return 0;
  }
}

// Base 0 lets integers and bytes be written as in C: "0x10" gives 16 and "010" gives 8. Kinds
// without a textual value get nothing and stay unvalued.
QORFeatureValue StartValue(int kind, const std::string& text) {
  switch (kind) {
    case tk_integer:
      return static_cast<int>(std::strtol(text.c_str(), nullptr, 0));
    case tk_boolean:
      return static_cast<unsigned char>(std::strtol(text.c_str(), nullptr, 0));
    case tk_double: {
      double value = 0;
      QORUnicodeString(text).ConvertToNum(value);
      return value;
    }
    case tk_string:
      return std::u16string(QORUnicodeString(text).View());
    default:
      return {};
  }
}

// "Name:kind[]*=start"
bool ReadAttribute(const std::string& text, Declared& declared) {
  // "Gap:d[]^" is read as the name "Gap", kind d and the rest "[]^"; the brackets make it a list,
  // "^" an output, and nothing is left, so it is accepted. With "Gap:dx" the rest "x" is no
  // marker, and it is refused.
  const std::size_t colon = text.find(':');
  const int kind = colon == std::string::npos || colon + 1 == text.size() ? 0 : KindOf(text[colon + 1]);
  if (!kind) return false;
  const std::string name = text.substr(0, colon);
  std::string rest = text.substr(colon + 2);
  const bool isList = rest.starts_with("[]");
  if (isList) rest.erase(0, 2);
  declared.quality = rest.starts_with('*') ? sp_NEUTRAL : rest.starts_with('^') ? sp_OUT : sp_IN;
  if (declared.quality != sp_IN) rest.erase(0, 1);
  declared.key = isList ? QORAttributeKey::Get(name, tk_list, kind) : QORAttributeKey::Get(name, kind);
  if (!rest.starts_with('=')) return rest.empty();
  if (kind == tk_feature)
    declared.startType = rest.substr(1);
  else
    declared.start = StartValue(kind, rest.substr(1));
  // A list cannot have a start value: the caller drops and reports such a declaration.
  return !isList;
}

// Built at first use, because types are also named by static objects of other files.
class Catalog {
 public:
  static Catalog& Get() {
    // Never deleted, so destructors of static objects may still use it at exit.
    static Catalog& catalog = *new Catalog;
    return catalog;
  }

  void Add(const std::string& name, const std::string& superType, const std::string& attributes,
           const QORUnicodeString& catalog) {
    // Only the first declaration sets super type and catalog; later ones just add attributes, even
    // when their super type is reported as wrong. Entries are never erased and a map does not move
    // them, so pointers from Find stay valid.
    const auto [place, isNew] = types_.try_emplace(name);
    Type& type = place->second;
    if (isNew) {
      type.superType = superType;
      type.catalog = catalog;
      QORMetaClass::DeclareLateType(name.c_str(), superType.c_str());
    } else if (type.superType != superType) {
      QORSysLogError((name + " is below " + type.superType + ", and is declared again below " + superType).c_str());
    }
    for (std::size_t start = 0; start < attributes.size();) {
      // Blanks and line breaks are skipped only in front of a declaration. One before the comma
      // stays in the text, where it spoils the declaration or becomes part of the start value.
      start = attributes.find_first_not_of(" \n", start);
      if (start == std::string::npos) break;
      const std::size_t end = std::min(attributes.find(',', start), attributes.size());
      Declared declared;
      const std::string text = attributes.substr(start, end - start);
      if (ReadAttribute(text, declared))
        Declare(type, name, std::move(declared));
      else
        QORSysLogError((name + " declares no attribute with \"" + text + "\"").c_str());
      start = end + 1;
    }
  }

  Type* Find(const std::string& name) {
    const auto found = types_.find(name);
    return found == types_.end() ? nullptr : &found->second;
  }

  QORFeature* Prototype(const std::string& name) {
    Type* type = Find(name);
    if (!type) return nullptr;
    if (!type->prototype) {
      type->prototype = QORFeature::Make(name.c_str(), "", startups_);
      std::vector<const Type*> line;
      // Ends at the first super type that the catalog does not know, such as QORBaseUnknown above
      // "Feature". Walked backwards afterwards, so that attributes of the base come first.
      for (const Type* each = type; each; each = Find(each->superType)) line.push_back(each);
      for (auto each = line.rbegin(); each != line.rend(); ++each)
        for (const Declared& declared : (*each)->attributes) AddTo(*type->prototype, declared);
    }
    return type->prototype;
  }

  QORISpecAttrKey* FindKey(const std::string& type, const QORUnicodeString& attribute) {
    if (const Type* found = Find(type))
      for (const Declared& declared : found->attributes)
        if (*declared.key->name == attribute) return declared.key;
    return nullptr;
  }

 private:
  Catalog() : startups_(QORVar<QORFeatureContainer>::Adopt(new QORFeatureContainer(QORFeatureContainer::Startups))) {
    for (const QORFeatureType& type : BaseTypes) Add(type.name, type.superType, type.attributes, type.catalog);
  }

  void Declare(Type& type, const std::string& name, Declared declared) {
    for (const Declared& present : type.attributes)
      if (present.key->name == declared.key->name) {
        // The same name with another kind, quality or start is reported, and the first declaration
        // stays.
        if (!(present == declared))
          QORSysLogError((name + " declares \"" + declared.key->name->ConvertToChar() + "\" in two ways").c_str());
        return;
      }
    // Startups that were used already get it too.
    for (auto& [otherName, other] : types_)
      if (other.prototype && other.prototype->IsAKindOf(name.c_str())) AddTo(*other.prototype, declared);
    // Last, because the loop above still reads what is moved away here. Only prototypes are
    // extended: features cloned earlier do not get the attribute.
    type.attributes.push_back(std::move(declared));
  }

  void AddTo(QORFeature& prototype, const Declared& declared) {
    // S_FALSE means that a super type has brought an attribute of this name; its quality and start
    // value then stay.
    if (prototype.AddAttribute(*declared.key, declared.quality) != S_OK) return;
    QORFeatureValue start = declared.start;
    if (const QORPartMaker* maker = declared.startType.empty() ? nullptr : QORPartMaker::OfStart(declared.startType)) {
      // The number 0 stands in for the part until somebody asks for it, which spares each clone a
      // feature.
      start = QORFeatureValue(*maker, 0);
    } else if (!declared.startType.empty()) {
      // Recursive: the part's own prototype is built first, with its parts. An unknown type gives
      // a null link, and the attribute stays unvalued.
      QORFeature* part = Prototype(declared.startType);
      const QORVar<QORFeature> made = part ? part->Clone("", startups_, false) : nullptr;
      start = QORFeature::LinkTo(made);
    }
    if (!start.IsNothing()) prototype.ChangeValue(*declared.key, 0, std::move(start));
  }

  std::map<std::string, Type> types_;
  QORVar<QORFeatureContainer> startups_;
};

// Other files may ask for the relations between types before anything is created.
const Catalog& loadedEarly = Catalog::Get();

}  // namespace

// ----------------------------------------------------------------------------------------------------------- Startups

QOROsmSUHandler::QOROsmSUHandler(const QORUnicodeString& type, const QORUnicodeString&, const QORUnicodeString& catalog)
    : type_(type), catalog_(catalog) {}

HRESULT QOROsmSUHandler::IsValid() {
  // Types without a catalog can be made by Create, but are no startups. A handler without a
  // catalog accepts the type's own, whichever it is.
  const Type* type = Catalog::Get().Find(type_.ConvertToChar());
  if (!type || type->catalog.IsNull()) return E_FAIL;
  return catalog_.IsNull() || catalog_ == type->catalog ? S_OK : E_FAIL;
}

HRESULT QOROsmSUHandler::RetrieveSU(QORISpecObject_var& startup) {
  startup = nullptr;
  if (const HRESULT result = IsValid(); FAILED(result)) return result;
  // The prototype itself and no copy: whatever is written to it shows in all features cloned
  // later.
  startup = Catalog::Get().Prototype(type_.ConvertToChar());
  return S_OK;
}

HRESULT QOROsmSUHandler::Instanciate(QORISpecObject_var& feature, const QORIContainer_var& container,
                                     const QORUnicodeString& name) {
  feature = nullptr;
  if (const HRESULT result = IsValid(); FAILED(result)) return result;
  QORFeatureContainer* target = QORFeatureContainer::OpenOf(container);
  if (!target) return E_INVALIDARG;
  // Prototype cannot be null here, since IsValid has found the type. The new feature gets the
  // startup as its reference.
  feature = Catalog::Get().Prototype(type_.ConvertToChar())->Clone(name, target, true);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------ Catalog

void QORFeatureCatalog::AddType(const QORUnicodeString& type, const QORUnicodeString& superType, const char* attributes,
                                const QORUnicodeString& catalog) {
  Catalog::Get().Add(type.ConvertToChar(), superType.ConvertToChar(), attributes ? attributes : "", catalog);
}

QORISpecObject_var QORFeatureCatalog::Create(const QORUnicodeString& type, const QORIContainer_var& container,
                                             const QORUnicodeString& name) {
  QORFeature* prototype = Catalog::Get().Prototype(type.ConvertToChar());
  QORFeatureContainer* target = QORFeatureContainer::OpenOf(container);
  if (!prototype || !target) return nullptr;
  // Only features of startup types refer to their prototype; others are plain copies.
  const bool isStartup = !Catalog::Get().Find(type.ConvertToChar())->catalog.IsNull();
  return prototype->Clone(name, target, isStartup);
}

void QORFeatureCatalog::SetDefault(const QORUnicodeString& type, const QORUnicodeString& name,
                                   const QORISpecObject_var& instance) {
  // An unknown type is ignored. The same name again replaces the earlier instance.
  if (Type* found = Catalog::Get().Find(type.ConvertToChar())) found->defaults[name] = QORFeature::Of(instance);
}

namespace {

// Condition for the extension below. Clones have the same type, so the object is compared with the
// prototype: only the startup itself answers QORIDrwDefault, and only once it has a default.
int HasDefaults(QORBaseUnknown* object) {
  const Type* type = Catalog::Get().Find(object->IsA());
  return type && type->prototype && object == type->prototype->GetImpl() && !type->defaults.empty();
}

}  // namespace

class QORStartupDefaults : public QORImplements<QORIDrwDefault> {
  QOR_CLASS(QORStartupDefaults, QORBaseUnknown, QORCodeExtension, {"Feature", HasDefaults})
 public:
  QORISpecObject_var GetDefaultInstance(const QORUnicodeString& name, const QORIContainer_var& container) override {
    const QORFeature* startup = QORFeature::Of(this);
    if (!startup) return nullptr;
    // Find needs no check, because HasDefaults let only objects of a known type get here.
    const auto& defaults = Catalog::Get().Find(startup->IsA())->defaults;
    const auto found = defaults.find(name);
    if (found == defaults.end() || !found->second || found->second->IsNull()) return nullptr;
    const QORISpecObject_var instance = found->second;
    return instance->InstanciateForCopy("", container, nullptr);
  }
};
QOR_TIE(QORStartupDefaults, QORIDrwDefault)

// --------------------------------------------------------------------------------------------------------------- Keys

QORISpecAttrKey* QORFindCatalogKey(const char* type, const char* attribute) {
  // Searches the type's own attributes, not inherited ones, so the declaring type must be named.
  // The GetKey functions keep the first answer in a static, null included: declare the type before
  // calling them.
  return Catalog::Get().FindKey(type, attribute);
}
