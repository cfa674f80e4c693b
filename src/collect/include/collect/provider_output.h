// One result of a provider, on its way from the node into the database. The forms that
// it has on the network and in a file are described in doc/result-message.md.
#pragma once

#include "keeve/extension.h"
#include "model/datastore.h"
#include "model/result_header.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

struct provider_output {
    using Datastore = std::pair<gorv::datastore::DataStoreConfig,
                                std::weak_ptr<gorv::datastore::DataStoreExtension>>;

    gorv::provider::header header;
    // The header holds the sizes of these three; whoever fills them sets the sizes too.
    std::string stdout;
    std::string stderr;
    std::string nodes_csv; // "node1, node2"

    void update_name(const std::string& name) { gorv::provider::set_text(header.name, name); }
    // The name under which the collection called this node.
    void update_nodename(const std::string& name) {
        gorv::provider::set_text(header.nodename, name);
    }
    // That name, or the one that the node gives itself.
    std::string node() const;
    void update_hostname();
    void update_username();

    // Both take a CZMQ socket. True when the message is queued, or a good one has
    // arrived; a bad one is logged and dropped.
    bool send(void* socket) const;
    bool recv(void* socket);

    // Writes a file of its own for the result and puts its name into the path, whose
    // last six characters must be "XXXXXX". A file that can't be finished is removed.
    bool save(std::string& path) const;

    // Stores the result as one row.
    bool dbwrite(const Datastore& datastore) const;
    // Stores all results or none.
    static bool dbwrite(const std::vector<provider_output>& results, const Datastore& datastore);
};
