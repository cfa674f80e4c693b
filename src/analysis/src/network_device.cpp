#include "wessel/network_device.h"

#include "wessel/clips.h"

#include <algorithm>

bool NetworkDevice::parse() {
    if (!cluster)
        return false;

    using gorv::analysis::to_text;
    expected_.clear();
    for (auto& device : gorv::analysis::read_instances(clips_env, "NETWORK_DEVICE"))
        expected_.push_back({to_text(device["fabric"]), to_text(device["provider"]),
                             to_text(device["device"]),
                             gorv::analysis::to_number(device["bandwidth"]),
                             gorv::analysis::to_number(device["latency"])});

    devices_.clear();
    for (const auto& row : (*provider_data)["lspci"])
        devices_[cluster->name_of(row.hostname)] = row.stdout;
    return true;
}

bool NetworkDevice::find(const std::string& fabric, const std::string& host,
                         const std::string& provider, double& bandwidth, double& latency) const {
    const auto row = devices_.find(host);
    const auto found = std::ranges::find_if(expected_, [&](const Expected& device) {
        return device.fabric == fabric &&
               (device.provider.empty() || device.provider == provider) &&
               (device.device.empty() ||
                (row != devices_.end() && row->second.find(device.device) != std::string::npos));
    });
    if (found == expected_.end())
        return false;
    bandwidth = found->bandwidth;
    latency = found->latency;
    return true;
}

bool NetworkDevice::get_dapl_expected_perf(std::string host, std::string provider,
                                           double& bandwidth, double& latency) {
    return find("dapl", host, provider, bandwidth, latency);
}

bool NetworkDevice::get_ofa_expected_perf(std::string host, std::string provider, double& bandwidth,
                                          double& latency) {
    return find("ofa", host, provider, bandwidth, latency);
}

bool NetworkDevice::get_ofi_expected_perf(std::string host, std::string provider, double& bandwidth,
                                          double& latency) {
    return find("ofi", host, provider, bandwidth, latency);
}

bool NetworkDevice::get_tmi_expected_perf(std::string host, std::string provider, double& bandwidth,
                                          double& latency) {
    return find("tmi", host, provider, bandwidth, latency);
}
