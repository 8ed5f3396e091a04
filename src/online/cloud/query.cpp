/*
 * Fills in a query step by step; the setters return the query itself, so calls can be chained.
 */
#include "online/cloud/query.h"

namespace Online::Cloud {

Query::Query(Path parent, Path orderBy) : parent(std::move(parent)), orderBy(std::move(orderBy)) {}

Query& Query::EqualTo(const Engine::Json& value) {
    // Both bounds are inclusive, so equal bounds select exactly this value.
    return StartAt(value).EndAt(value);
}

Query& Query::StartAt(Engine::Json value) {
    start = std::move(value);
    return *this;
}

Query& Query::EndAt(Engine::Json value) {
    end = std::move(value);
    return *this;
}

Query& Query::First(int count) {
    // First and Last share one limit, and the later call wins: First(10).Last(5) asks for the last
    // 5.
    limit = count;
    limitFromEnd = false;
    return *this;
}

Query& Query::Last(int count) {
    limit = count;
    limitFromEnd = true;
    return *this;
}

Query& Query::Show(Path part) {
    shown = std::move(part);
    return *this;
}

Query& Query::Count(Path part) {
    counted = std::move(part);
    return *this;
}

}  // namespace Online::Cloud
