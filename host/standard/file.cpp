/*
 * Turns the XML text of a standard into a tree and back, and replaces files on the disk. Reading
 * passes through ReadFile, Decode to UTF-8, the entity check and pugixml, and ReadContent then
 * fills the borrowed roots; text from memory enters at Read. WriteContent uses the same tables of
 * element names, so both directions agree. ReplaceFile knows nothing of XML: it locks a file
 * beside the target, fills it and renames it, in that order.
 */
#include "host/standard/file.h"

#include <fcntl.h>
#include <iconv.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>
#include <pugixml.hpp>

namespace {

using Node = QORAnnStandardXMLNode;
using Value = QORAnnStandardXMLValue;

// No real standard comes near it.
constexpr int DeepestNode = 64;

// The places are the numbers of the tree's kinds and types. Place 0 stays empty, since FindElement
// answers 0 for an unknown name.
constexpr const char* NodeElements[] = {"", "std:node", "std:typeval", "std:typedef", "std:enumdef"};     // by kind
constexpr const char* ValueElements[] = {"", "std:intval", "std:floatval", "std:strval", "std:enumval"};  // by type

template <std::size_t size>
int FindElement(const char* const (&elements)[size], std::string_view name) {
  // A name that isn't found gives size, which the remainder turns into 0: among the five
  // ValueElements "std:strval" gives 3, an unknown name 5 % 5 = 0.
  return static_cast<int>(std::find(elements + 1, elements + size, name) - elements) % size;
}

constexpr std::string_view Blanks = " \t\r\n";
bool IsBlank(std::string_view text) { return text.find_first_not_of(Blanks) == text.npos; }

// Without the line ends and indentation that programs put around a value which they write on a line of its own.
std::string_view WithoutLayout(std::string_view text) {
  // Blank text has its start at npos and comes back unchanged. Line ends must stand on both sides:
  // "\n  12\n" gives "12", but " 12 " keeps its blanks.
  const std::size_t start = text.find_first_not_of(Blanks), end = text.find_last_not_of(Blanks) + 1;
  const bool hasOwnLine =
      start != text.npos && text.substr(0, start).find('\n') != text.npos && text.substr(end).find('\n') != text.npos;
  return hasOwnLine ? text.substr(start, end - start) : text;
}

bool ReadValue(const pugi::xml_node& element, int type, Node& holder) {
  std::string text;
  // Comments and CDATA split the text of a value into parts, which are joined here.
  for (const pugi::xml_node& part : element.children()) {
    if (part.type() == pugi::node_element) return false;
    if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
  }
  // Without the attribute the value has its element's plain type; WriteContent leaves it out in
  // just that case. A declared type must still come down to the element's own.
  const StandardValue value(Value::Make(element.attribute("type").as_string(Value::PlainTypes[type]),
                                        std::string(WithoutLayout(text)), element.attribute("name").as_string()));
  return value && value->GetType() == type && SUCCEEDED(holder.AddValue(value.get(), -1));
}

// Enumerations and record types stand in the outermost element, beside the content.
bool ReadContent(const pugi::xml_node& element, const StandardRoots& holders, int depth) {
  // Each level is a call, so the limit keeps deep nesting from using up the stack.
  if (depth > DeepestNode) return false;
  for (const pugi::xml_node& child : element.children()) {
    if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) {
      if (!IsBlank(child.value())) return false;
    } else if (child.type() != pugi::node_element) {
      continue;
    } else if (const int type = FindElement(ValueElements, child.name())) {
      if (!ReadValue(child, type, *holders.content)) return false;
    } else if (const int kind = FindElement(NodeElements, child.name())) {
      if (!child.attribute("name")) return false;
      const StandardNode node(new Node(kind, child.attribute("name").value()));
      Node* holder = kind == Node::RecordType        ? holders.recordTypes
                     : kind == Node::EnumerationType ? holders.enumerations
                                                     : holders.content;
      // The node joins its holder before its content is read, so a failure below leaves it there
      // half filled. Deeper levels get null for the other two holders, which refuses enumerations
      // and record types there.
      if (!holder || FAILED(holder->AddNode(node.get(), -1))) return false;
      if (!ReadContent(child, {node.get(), nullptr, nullptr}, depth + 1)) return false;
    } else {
      return false;
    }
  }
  return true;
}

// -------------------------------------------------------------------------------------------------------------------
// Bytes

std::optional<std::string> ToUTF8(std::string_view bytes, const std::string& encoding) {
  const iconv_t converter = ::iconv_open("UTF-8", encoding.c_str());
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
  std::string text(4 * bytes.size(), '\0');  // no character takes more
  char *from = const_cast<char*>(bytes.data()), *to = text.data();
  std::size_t left = bytes.size(), room = text.size();
  // -1 also stands for a sequence that is invalid or cut off, so one bad character refuses the
  // whole text.
  const bool isWhole = ::iconv(converter, &from, &left, &to, &room) != static_cast<std::size_t>(-1);
  ::iconv_close(converter);
  text.resize(text.size() - room);
  return isWhole ? std::optional(std::move(text)) : std::nullopt;
}

// Editors write more letters under the names of these encodings, and a backslash where the first one has a yen sign.
constexpr std::pair<std::string_view, const char*> WiderEncodings[] = {
    {"SHIFT_JIS", "CP932"}, {"EUC-KR", "CP949"}, {"GB2312", "GB18030"}, {"ISO-8859-1", "CP1252"}};

// As the first bytes or the XML declaration say.
std::optional<std::string> Decode(std::string bytes) {
  // The mark of UTF-32LE begins with that of UTF-16LE, so it is tried first. Lengths are given
  // where a literal holds zeros, which would end it. The last two rows find UTF-16 without a mark
  // by its first "<".
  constexpr std::pair<std::string_view, const char*> marks[] = {
      {{"\xFF\xFE\0\0", 4}, "UTF-32LE"}, {{"\0\0\xFE\xFF", 4}, "UTF-32BE"}, {"\xFF\xFE", "UTF-16LE"},
      {"\xFE\xFF", "UTF-16BE"},          {{"<\0", 2}, "UTF-16LE"},          {{"\0<", 2}, "UTF-16BE"}};
  for (const auto& [mark, encoding] : marks)
    if (bytes.starts_with(mark)) return ToUTF8(bytes, encoding);
  const std::string_view declaration = std::string_view(bytes).substr(0, bytes.find("?>"));
  constexpr std::string_view attribute = "encoding";
  const std::size_t declared =
      declaration.find("<?xml") == declaration.npos ? declaration.npos : declaration.find(attribute);
  // The quote that opens the name also closes it: encoding='euc-kr' becomes EUC-KR, then CP949.
  // Without a declared encoding the bytes pass as UTF-8.
  const std::size_t start = declared == declaration.npos ? declared : declaration.find_first_of("\"'", declared);
  if (start == declaration.npos) return bytes;
  std::string encoding(declaration.substr(start + 1, declaration.find(declaration[start], start + 1) - start - 1));
  for (char& c : encoding) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
  for (const auto& [name, wider] : WiderEncodings)
    if (encoding == name) return ToUTF8(bytes, wider);
  return encoding == "UTF-8" ? std::optional(std::move(bytes)) : ToUTF8(bytes, encoding);
}

// Whether it refers to text that its document type, or another file, would have to give.
bool HasOwnEntities(std::string_view text) {
  constexpr std::pair<std::string_view, std::string_view> literal[] = {
      {"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}};
  constexpr std::string_view known[] = {"amp", "lt", "gt", "quot", "apos"};
  for (std::size_t at = text.find_first_of("<&"); at < text.size(); at = text.find_first_of("<&", at + 1)) {
    const std::string_view rest = text.substr(at);
    // Ampersands inside these are plain text, so the search goes on behind the end. Where that is
    // missing, min turns npos into the size; npos + 1 would wrap to 0 and start the search over.
    for (const auto& [start, end] : literal)
      if (rest.starts_with(start)) at = std::min(text.find(end, at), text.size());
    if (rest.front() != '&') continue;
    // "&foo;" gives length 4 and the unknown name "foo", so the answer is true. A lone ampersand
    // and numbers such as "&#65;" are passed over.
    const std::size_t length = rest.find_first_of(" \t\r\n<&;", 1);
    if (length == rest.npos || length == 1 || rest[length] != ';' || rest[1] == '#') continue;
    if (std::ranges::find(known, rest.substr(1, length - 1)) == std::end(known)) return true;
  }
  return false;
}

std::optional<std::string> ReadFile(const std::string& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error) ||
      std::filesystem::file_size(path, error) > LargestStandardFile)  // also the answer for a failure
    return std::nullopt;
  std::ifstream file(path, std::ios::binary);
  std::string bytes{std::istreambuf_iterator<char>(file), {}};
  return file.bad() || !file.is_open() ? std::nullopt : std::optional(std::move(bytes));
}

// The one element of a document, with nothing but comments around it. Empty: it has another form.
pugi::xml_node GetOutermostElement(const pugi::xml_document& document) {
  pugi::xml_node found;
  for (const pugi::xml_node& part : document.children()) {
    const bool isText = part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata;
    if ((isText && !IsBlank(part.value())) || (part.type() == pugi::node_element && found)) return {};
    if (part.type() == pugi::node_element) found = part;
  }
  return found;
}

// Without the control characters that no XML reader takes, not even escaped.
std::string ToXML(const QORUnicodeString& text) {
  std::string written = text.ConvertToChar();
  std::erase_if(written, [](unsigned char c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; });
  return written;
}

void WriteContent(const Node& node, pugi::xml_node element) {
  for (int i = 0; i < node.GetNumOfValue(); ++i) {
    const StandardValue value(node.GetValue(i));
    const QORUnicodeString name = value->GetValueName(), declaredType = value->GetDeclaredType();
    pugi::xml_node child = element.append_child(ValueElements[value->GetType()]);
    if (!name.IsNull()) child.append_attribute("name") = ToXML(name).c_str();
    if (!(declaredType == Value::PlainTypes[value->GetType()]))
      child.append_attribute("type") = ToXML(declaredType).c_str();
    if (!value->GetValue().IsNull()) child.text() = ToXML(value->GetValue()).c_str();
  }
  for (int i = 0; i < node.GetNumOfNode(); ++i) {
    const StandardNode subNode(node.GetNode(i));
    pugi::xml_node child = element.append_child(NodeElements[subNode->GetKind()]);
    child.append_attribute("name") = ToXML(subNode->GetNodeName()).c_str();
    WriteContent(*subNode, child);
  }
}

constexpr const char* noStandard = "This is no standard file";

// Takes a text of its own, because load_buffer_inplace changes the buffer and the document points
// into it.
const char* Read(std::string text, const StandardRoots& roots) {
  if (HasOwnEntities(text)) return "The standard file has entities of its own";
  // Blanks that are all of a value are kept. So is text outside the outermost element, which
  // GetOutermostElement can then refuse. The encoding is fixed, as the declaration may still name
  // the one from before Decode.
  constexpr unsigned options = pugi::parse_default | pugi::parse_ws_pcdata_single | pugi::parse_fragment;
  pugi::xml_document document;
  const bool isRead = text.find('\0') == text.npos &&
                      document.load_buffer_inplace(text.data(), text.size(), options, pugi::encoding_utf8);
  const pugi::xml_node element = isRead ? GetOutermostElement(document) : pugi::xml_node();
  const bool isStandard = element.name() == std::string_view(NodeElements[Node::Plain]);
  return isStandard && ReadContent(element, roots, 1) ? "" : noStandard;
}

}  // namespace

const char* ReadStandardText(const QORUnicodeString& text, const StandardRoots& roots) {
  const std::u16string_view content = text.View();
  if (content.size() > LargestStandardFile || content.find(u'\0') != content.npos) return noStandard;
  return Read(text.ConvertToChar(), roots);
}

const char* ReadStandardFile(const std::string& path, const StandardRoots& roots) {
  std::optional<std::string> bytes = ReadFile(path);
  if (!bytes) return "There is no such file, or it is larger than any standard";
  std::optional<std::string> text = Decode(std::move(*bytes));
  if (!text) return "The standard file has an encoding that can't be read";
  return Read(std::move(*text), roots);
}

std::string WriteStandard(const StandardRoots& roots) {
  pugi::xml_document document;
  pugi::xml_node element = document.append_child(NodeElements[Node::Plain]);
  element.append_attribute("name") = "drafting";
  element.append_attribute("xmlns:std") = StandardNamespace;
  // The three roots share one outermost element; ReadContent tells their nodes apart by element
  // name, not by order.
  for (const Node* root : {roots.enumerations, roots.recordTypes, roots.content}) WriteContent(*root, element);

  struct Writer : pugi::xml_writer {
    std::string text;
    void write(const void* data, std::size_t size) override { text.append(static_cast<const char*>(data), size); }
  } writer;
  // This writes a declaration without an encoding, which Decode takes as UTF-8.
  document.save(writer, "  ");
  return std::move(writer.text);
}

namespace {

// Closing the descriptor also releases the lock, which belongs to the open file. Ask IsOpen before
// Lock and Write.
class File {
 public:
  // Without O_TRUNC, because another process may still be writing here; Write empties the file
  // under the lock. O_NOFOLLOW makes the opening fail at a link instead of writing to where that
  // leads.
  explicit File(const std::string& path) : descriptor_(::open(path.c_str(), O_CREAT | O_RDWR | O_NOFOLLOW, 0666)) {}
  File(const File&) = delete;
  ~File() {
    if (descriptor_ >= 0) ::close(descriptor_);
  }

  // Waits until nobody else writes. False when the path leads to another file by then.
  bool Lock(const std::string& path) const {
    struct stat own, present;
    // While this waited, the holder of the lock may have renamed the file over the target. Writing
    // through the descriptor would then damage the finished target, so inode and device are
    // compared with what stands at the path now.
    return ::flock(descriptor_, LOCK_EX) == 0 && ::fstat(descriptor_, &own) == 0 &&
           ::lstat(path.c_str(), &present) == 0 && own.st_ino == present.st_ino && own.st_dev == present.st_dev;
  }
  bool IsOpen() const { return descriptor_ >= 0; }
  // True when all of it has reached the disk.
  bool Write(std::string_view content) const {
    if (::ftruncate(descriptor_, 0) != 0) return false;
    while (!content.empty()) {
      const ssize_t written = ::write(descriptor_, content.data(), content.size());
      if (written <= 0) return false;
      content.remove_prefix(static_cast<std::size_t>(written));
    }
    // Otherwise a crash after the rename could leave the target without its content.
    return ::fsync(descriptor_) == 0;
  }

 private:
  int descriptor_;
};

}  // namespace

// Writes beside the target, then takes its place. The name beside it is always the same, so that a run that is killed
// leaves nothing that the next one doesn't take over.
HRESULT ReplaceFile(const std::string& path, const std::string& content) {
  namespace fs = std::filesystem;
  std::error_code error;
  // A rename would replace a link itself. Resolved first, the link stays and the file behind it is
  // replaced.
  const fs::path target = fs::is_symlink(path, error) ? fs::weakly_canonical(path, error) : fs::path(path);
  const fs::file_status status = fs::status(target, error);
  if (fs::exists(status) && !fs::is_regular_file(status)) return E_FAIL;

  // The same directory means the same file system, which rename needs. For "a.xml" the name is
  // ".a.xml.saving".
  const std::string name = target.filename(), temporary = target.parent_path() / ("." + name + ".saving");
  for (;;) {
    const File file(temporary);
    if (!file.IsOpen()) return E_FAIL;
    if (!file.Lock(temporary)) continue;
    bool done = file.Write(content);
    // Set before the rename, so that the target doesn't show up with the permissions of a newly
    // made file.
    if (done && fs::exists(status)) fs::permissions(temporary, status.permissions(), error);
    if (done) {
      fs::rename(temporary, target, error);
      done = !error;
    }
    // Still under the lock, which ends with the block; later the name could already belong to
    // another process.
    if (!done) fs::remove(temporary, error);
    return done ? S_OK : E_FAIL;
  }
}
