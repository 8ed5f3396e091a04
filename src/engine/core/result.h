/*
 * Carries either a value or the problem that prevented it, and has compilers warn when a caller
 * ignores the outcome. Test a result before reading it, because reading the side that is absent
 * throws.
 */
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <variant>

namespace Engine {

struct Error {
    std::string message;
    int code = 0;

    bool operator==(const Error&) const = default;
};

/// A value, or the reason why there is none. Return either; test it like a pointer.
template <class T = void, class Problem = Error>
class [[nodiscard]] Result {
public:
    Result(T value) : content(std::in_place_index<0>, std::move(value)) {}
    Result(Problem problem) : content(std::in_place_index<1>, std::move(problem)) {}

    explicit operator bool() const { return content.index() == 0; }
    // Throws std::bad_variant_access when the result holds a problem.
    T& operator*() { return std::get<0>(content); }
    const T& operator*() const { return std::get<0>(content); }
    T* operator->() { return &**this; }
    const T* operator->() const { return &**this; }
    // Copies the value out, so T must be copyable here, and the fallback is built even when it
    // goes unused.
    T ValueOr(T fallback) const { return *this ? **this : std::move(fallback); }
    const Problem& Failure() const { return std::get<1>(content); }

private:
    std::variant<T, Problem> content;
};

/// Success (`return {};`), or the reason for failure.
template <class Problem>
class [[nodiscard]] Result<void, Problem> {
public:
    // Leaves `problem` empty, which is what counts as success.
    Result() = default;
    Result(Problem problem) : problem(std::move(problem)) {}

    explicit operator bool() const { return !problem; }
    // Throws std::bad_optional_access after a success.
    const Problem& Failure() const { return problem.value(); }

private:
    std::optional<Problem> problem;
};

}  // namespace Engine
