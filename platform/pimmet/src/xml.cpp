#include "pimmet/xml.h"

#include "trindle/log.h"
#include "trindle/strings.h"

#include <libxml/parser.h>
#include <libxml/xmlschemas.h>
#include <libxml/xpath.h>

#include <map>
#include <memory>
#include <new>
#include <stdexcept>
#include <utility>

namespace gorv::xml {

namespace {

// As long as it lives, what libxml2 says on this thread is a debug record; but the first mistake in
// a file that the user has to mend has a level of its own.
class Messages {
public:
    explicit Messages(int first = log::DEBUG) : first_(first) {
        xmlSetStructuredErrorFunc(this, write);
    }
    Messages(const Messages&) = delete;
    Messages& operator=(const Messages&) = delete;
    ~Messages() { xmlSetStructuredErrorFunc(context_, function_); }

private:
    static void write(void* self, xmlError* error) {
        int& first = static_cast<Messages*>(self)->first_;
        const bool placed = error->file && error->line > 0;
        log::ErrorLog(placed ? std::exchange(first, log::DEBUG) : log::DEBUG)
            << (error->file ? error->file : "") << ":" << error->line << ": "
            << str::stripws(error->message ? error->message : "");
    }

    int first_;
    xmlStructuredErrorFunc function_ = xmlStructuredError;
    void* context_ = xmlStructuredErrorContext;
};

template <auto free>
struct Free {
    template <class T>
    void operator()(T* object) const {
        free(object);
    }
};

xmlDoc* parse(const std::string& file) {
    return xmlReadFile(file.c_str(), nullptr, XML_PARSE_NONET);
}

bool valid(xmlDoc* doc, const std::string& xsd) {
    std::unique_ptr<xmlDoc, Free<xmlFreeDoc>> text(parse(xsd));
    std::unique_ptr<xmlSchemaParserCtxt, Free<xmlSchemaFreeParserCtxt>> parser(
        text ? xmlSchemaNewDocParserCtxt(text.get()) : nullptr);
    std::unique_ptr<xmlSchema, Free<xmlSchemaFree>> schema(parser ? xmlSchemaParse(parser.get())
                                                                  : nullptr);
    if (!schema) {
        log::ErrorLog(log::ERROR) << "No schema can be read from " << xsd;
        return false;
    }
    std::unique_ptr<xmlSchemaValidCtxt, Free<xmlSchemaFreeValidCtxt>> validator(
        xmlSchemaNewValidCtxt(schema.get()));
    return validator && xmlSchemaValidateDoc(validator.get(), doc) == 0;
}

// Takes over a text that libxml2 has allocated.
std::string owned(xmlChar* text) {
    std::unique_ptr<xmlChar, decltype(xmlFree)> owner(text, xmlFree);
    return text ? char_to_str(text) : "";
}

} // namespace

bool open_and_validate(const std::string& file, const std::string& xsd, xmlDoc*& doc) {
    Messages messages(log::ERROR);
    doc = parse(file);
    return doc && !xsd.empty() && valid(doc, xsd);
}

File::File(const std::string& file, const std::string& xsd)
    : good_(open_and_validate(file, xsd, doc_)) {}

File::File(const std::string& file) {
    Messages messages;
    doc_ = parse(file);
    good_ = doc_ != nullptr;
}

File File::from_text(const std::string& text) {
    Messages messages;
    const std::unique_ptr<xmlParserCtxt, Free<xmlFreeParserCtxt>> parser(xmlNewParserCtxt());
    if (!parser)
        throw std::bad_alloc();
    parser->sax->internalSubset = [](void* context, const xmlChar*, const xmlChar*,
                                     const xmlChar*) {
        static_cast<xmlParserCtxt*>(context)->wellFormed = 0;
        xmlStopParser(static_cast<xmlParserCtxt*>(context));
    };
    return File(xmlCtxtReadMemory(parser.get(), text.data(), int(text.size()), nullptr, nullptr,
                                  XML_PARSE_NONET));
}

std::vector<xmlNode*> elements(const xmlNode* node) {
    std::vector<xmlNode*> found;
    for (xmlNode* child = node ? node->children : nullptr; child; child = child->next)
        if (child->type == XML_ELEMENT_NODE)
            found.push_back(child);
    return found;
}

std::vector<xmlNode*> get_child_nodes(const xmlNode* node, const std::string& name) {
    std::vector<xmlNode*> found = elements(node);
    std::erase_if(found, [&](xmlNode* child) { return !char_cmp_str(child->name, name); });
    return found;
}

int get_num_element_children(const xmlNode* node) {
    return static_cast<int>(elements(node).size());
}

xmlNode* get_child_node(const xmlNode* node, const std::string& name) {
    const std::vector<xmlNode*> found = get_child_nodes(node, name);
    return found.empty() ? nullptr : found.front();
}

std::vector<xmlNode*> find_all(xmlDoc* document, const std::string& expression) {
    Messages messages;
    const std::unique_ptr<xmlXPathContext, Free<xmlXPathFreeContext>> context(
        xmlXPathNewContext(document));
    const std::unique_ptr<xmlXPathObject, Free<xmlXPathFreeObject>> result(xmlXPathEvalExpression(
        reinterpret_cast<const xmlChar*>(expression.c_str()), context.get()));
    const xmlNodeSet* found = result ? result->nodesetval : nullptr;
    if (!found)
        return {};
    return {found->nodeTab, found->nodeTab + found->nodeNr};
}

bool get_attr(const xmlNode* node, const std::string& name, std::string& value) {
    const auto* key = reinterpret_cast<const xmlChar*>(name.c_str());
    if (!node || !xmlHasProp(node, key))
        return false;
    value = owned(xmlGetProp(node, key));
    return true;
}

std::string get_content(const xmlNode* node) {
    return node ? owned(xmlNodeGetContent(node)) : "";
}

std::string get_str(const xmlNode* node, const std::string& child, const std::string& dflt) {
    const xmlNode* found = get_child_node(node, child);
    return found ? get_content(found) : dflt;
}

std::vector<std::string> get_str_list(const xmlNode* node, const std::string& child) {
    std::vector<std::string> texts;
    for (const xmlNode* found : get_child_nodes(node, child))
        texts.push_back(get_content(found));
    return texts;
}

bool get_txt(const xmlNode* node, std::string& text) {
    std::string own;
    bool found = false;
    for (const xmlNode* child = node ? node->children : nullptr; child; child = child->next) {
        if (child->type == XML_TEXT_NODE || child->type == XML_CDATA_SECTION_NODE) {
            own += owned(xmlNodeGetContent(child));
            found = true;
        }
    }
    if (found)
        text = own;
    return found;
}

std::map<std::string, std::string> get_attrs(const xmlNode* node) {
    std::map<std::string, std::string> values;
    for (const xmlAttr* attr = node ? node->properties : nullptr; attr; attr = attr->next)
        values[char_to_str(attr->name)] =
            owned(xmlNodeListGetString(attr->doc, attr->children, true));
    return values;
}

bool char_cmp_str(const xmlChar* a, const std::string& b) {
    return a && char_to_str(a) == b;
}

std::string char_to_str(const xmlChar* text) {
    return reinterpret_cast<const char*>(text);
}

templates::DataPt_TYPES get_mapped_type(const std::string& name, const std::string& type) {
    using namespace templates;
    static const std::map<std::string, DataPt_TYPES> types = {
        {"LONG", TYPE_LONG},     {"long", TYPE_LONG},      {"DOUBLE", TYPE_DOUBLE},
        {"double", TYPE_DOUBLE}, {"STRING", TYPE_STRING},  {"string", TYPE_STRING},
        {"MULTI", TYPE_MULTI},   {"SYMBOL", TYPE_UNKNOWN}, {"symbol", TYPE_UNKNOWN}};
    const auto found = types.find(type);
    if (found == types.end())
        throw std::invalid_argument("'" + type + "' is no type for " + name +
                                    ". Allowed values are: LONG/long, DOUBLE/double, "
                                    "STRING/string, SYMBOL/symbol, MULTI.");
    return found->second;
}

} // namespace gorv::xml
