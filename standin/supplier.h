// Supplies the pictures, skeletons and sounds that have no file, decided by their path and by
// the tables, the same each time.
#pragma once

#include "engine/supplier.h"
#include "standin/figure.h"

#include <memory>
#include <mutex>

namespace standin {

class StandIns : public engine::Supplier {
public:
    // Large pictures are kept in the cache folder, "" for none; tables are read from where the
    // engine finds "cfg/rolelist.json" and the like, when they are first asked for.
    explicit StandIns(std::string cacheFolder = {});
    ~StandIns() override;

    bool has(std::string_view path) const override;
    std::optional<engine::Image> picture(std::string_view path) override;
    std::optional<std::string> file(std::string_view path) override;

    RoleFacts role(int id); // what the tables say of a role

private:
    struct Tables;
    std::string cache_;
    std::unique_ptr<Tables> tables_;
    std::mutex mutex_; // for the tables
};

// Paints the picture of a path, without any cache. Nothing for what is no picture's path.
std::optional<engine::Image> paint(std::string_view path, const std::function<RoleFacts(int)>& role);

} // namespace standin
