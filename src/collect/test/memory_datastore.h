// A datastore that keeps what it is given.
#pragma once

#include "collect/provider_output.h"

#include <atomic>
#include <chrono>
#include <memory>
#include <thread>
#include <vector>

struct MemoryDatastore : gorv::datastore::interface {
    bool is_open() const override { return true; }
    int32_t open(const std::string&) override { return OPERATION_SUCCESSFULL; }
    int32_t close() override { return OPERATION_SUCCESSFULL; }
    int insert(const gorv::provider::header& header, const std::string& names,
               const std::string& out, const std::string& err) override {
        if (!full)
            rows.push_back({header, out, err, names});
        ++calls;
        return !full;
    }
    void wait_for_calls(int count) const {
        for (int i = 0; i < 1000 && calls < count; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    int select(std::string, std::vector<gorv::datastore::Row>&,
               const std::map<std::string, int>&) override {
        return 0;
    }
    int select(const std::string&, const std::vector<gorv::datastore::Value>&,
               std::vector<gorv::datastore::Row>&, const std::map<std::string, int>&) override {
        return 0;
    }

    std::vector<provider_output> rows;
    std::atomic<bool> full = false;
    std::atomic<int> calls = 0; // of insert
};
