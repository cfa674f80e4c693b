// What the fabric adapters of a node should deliver: the first NETWORK_DEVICE instance of
// the knowledge base that fits. share/kb/classes/network_device.clp says how to add one.
#pragma once

#include "wessel/extension.h"

#include <map>
#include <string>
#include <vector>

namespace gorv::facts {

class NetworkDevice : public Extension {
public:
    using Extension::Extension;

    // Reads the adapters of the cluster's nodes, which the provider data tells. Only false without
    // a cluster.
    bool parse() override;

    // True when bandwidth and latency are known for a fabric provider on the host, and
    // written.
    bool get_dapl_expected_perf(std::string host, std::string provider, double& bandwidth,
                                double& latency);
    bool get_ofa_expected_perf(std::string host, std::string provider, double& bandwidth,
                               double& latency);
    bool get_ofi_expected_perf(std::string host, std::string provider, double& bandwidth,
                               double& latency);
    bool get_tmi_expected_perf(std::string host, std::string provider, double& bandwidth,
                               double& latency);

private:
    struct Expected {
        std::string fabric;
        std::string provider;
        std::string device; // text in a node's list of PCI devices; empty: every node
        double bandwidth;
        double latency;
    };

    bool find(const std::string& fabric, const std::string& host, const std::string& provider,
              double& bandwidth, double& latency) const;

    std::vector<Expected> expected_;
    std::map<std::string, std::string> devices_; // list of PCI devices by host
};

} // namespace gorv::facts

using gorv::facts::NetworkDevice;
