// Reading XML files. Every function takes a null node too, and finds nothing there.
//
//     xml::File file(path, schema);
//     if (!file)
//         return 1; // and say which file it was
//     for (xmlNode* entry : xml::elements(file.root()))
//         if (xml::char_cmp_str(entry->name, "suppress"))
//             ...
#pragma once

#include "model/solution.h"

#include <libxml/tree.h>

#include <map>
#include <string>
#include <vector>

namespace gorv::xml {

// True when the file could be parsed and is valid against the schema. The caller
// frees a document that isn't null, also after false. Reads nothing but the two
// files: no entities, no network. What libxml2 has to say is a debug record.
bool open_and_validate(const std::string& file, const std::string& xsd, xmlDoc*& doc);

// The same, with a document that frees itself. Nodes live as long as the file.
class File {
public:
    File(const std::string& file, const std::string& xsd);
    // Parsed only, for files that have no schema.
    explicit File(const std::string& file);
    // XML that a program has printed. It is refused with a DOCTYPE, whose entities can make
    // gigabytes of a short text.
    static File from_text(const std::string& text);
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    ~File() { xmlFreeDoc(doc_); }

    explicit operator bool() const { return good_; }
    xmlDoc* document() const { return doc_; }
    // Null unless the file is good.
    xmlNode* root() const { return good_ ? xmlDocGetRootElement(doc_) : nullptr; }

private:
    explicit File(xmlDoc* doc) : doc_(doc), good_(doc) {}

    xmlDoc* doc_ = nullptr;
    bool good_;
};

// Child elements in document order, without texts and comments.
std::vector<xmlNode*> elements(const xmlNode* node);
std::vector<xmlNode*> get_child_nodes(const xmlNode* node, const std::string& name);
int get_num_element_children(const xmlNode* node);
// The first child element of that name, or null.
xmlNode* get_child_node(const xmlNode* node, const std::string& name);
// What an XPath expression matches, in document order.
std::vector<xmlNode*> find_all(xmlDoc* document, const std::string& expression);

// False, with "value" as it was, when there is no such attribute.
bool get_attr(const xmlNode* node, const std::string& name, std::string& value);

// The element's text, untrimmed and with that of its descendants.
std::string get_content(const xmlNode* node);
// That of a child element: empty for an empty child, the default when there is none.
std::string get_str(const xmlNode* node, const std::string& child, const std::string& dflt);
// The texts of all children of that name, also empty ones.
std::vector<std::string> get_str_list(const xmlNode* node, const std::string& child);

// The element's own text. False, with "text" as it was, when it has none: its
// descendants' texts don't count.
bool get_txt(const xmlNode* node, std::string& text);

// All attributes by name.
std::map<std::string, std::string> get_attrs(const xmlNode* node);

bool char_cmp_str(const xmlChar* a, const std::string& b);
std::string char_to_str(const xmlChar* text);

// The type of an entry of the CLIPS type map: LONG, DOUBLE, STRING, MULTI or
// SYMBOL, which is TYPE_UNKNOWN. Throws std::invalid_argument for any other.
templates::DataPt_TYPES get_mapped_type(const std::string& name, const std::string& type);

} // namespace gorv::xml
