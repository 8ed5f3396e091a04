#pragma once

#include <concepts>
#include <cstddef>
#include <type_traits>
#include <utility>

namespace Engine {

class Object;

/// Tells whether an Object still exists, without keeping it alive. Main thread only.
class Lifetime {
public:
    Lifetime() = default;
    explicit Lifetime(const Object& object);
    Lifetime(const Lifetime& other) : record(other.record) { Retain(); }
    Lifetime(Lifetime&& other) noexcept : record(std::exchange(other.record, nullptr)) {}
    Lifetime& operator=(Lifetime other) noexcept {
        std::swap(record, other.record);
        return *this;
    }
    ~Lifetime() {
        if (record) {
            Release();
        }
    }

    bool IsAlive() const { return record && record->alive; }
    /// True once the watched object is gone; false when nothing was ever watched.
    bool HasEnded() const { return record && !record->alive; }
    bool operator==(const Lifetime&) const = default;

private:
    friend class Object;
    friend class SignalBase;

    struct Record {
        int holders = 1;
        int subscriptions = 0;
        bool alive = true;
    };

    void Retain() {
        if (record) {
            ++record->holders;
        }
    }
    void Release();

    Record* record = nullptr;
};

/// The base of every class that can be referred to weakly, or can own subscriptions, routines and tweens.
class Object {
public:
    Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    /// How many handlers the object owns, on all signals together.
    int SubscriptionCount() const { return lifetime.record->subscriptions; }

protected:
    /// Makes every reference to this object read as empty, ahead of the destructor.
    void EndLifetime() { lifetime.record->alive = false; }

private:
    friend class Lifetime;

    Lifetime lifetime;
};

/// Throws an exception that names the reference's type, but not the code that used it. The frame loop logs it and ends
/// the component's hook or the routine that used the empty reference, and the game goes on.
[[noreturn]] void ThrowEmptyReference(const char* where);

/// A weak reference: it reads as empty once its target is destroyed. T may be incomplete where a Ref is only stored.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class Target>
        requires std::is_convertible_v<Target*, T*>
    Ref(Target* target) : target(target), lifetime(target ? Lifetime(*target) : Lifetime()) {}
    template <class Target>
        requires std::is_convertible_v<Target*, T*>
    Ref(Target& target) : Ref(&target) {}
    template <class Target>
        requires std::is_convertible_v<Target*, T*>
    Ref(const Ref<Target>& other) : Ref(other.Get()) {}

    /// Returns the target or null. Use or pass on the pointer at once; never store it.
    T* Get() const { return lifetime.IsAlive() ? target : nullptr; }
    explicit operator bool() const { return lifetime.IsAlive(); }
    T& operator*() const { return *operator->(); }
    T* operator->() const {
        if (!lifetime.IsAlive()) {
            ThrowEmptyReference(__PRETTY_FUNCTION__);
        }
        return target;
    }

    /// Returns an empty reference when the target is not a Derived.
    template <class Derived>
    Ref<Derived> As() const {
        return dynamic_cast<Derived*>(Get());
    }

    /// All empty references are equal.
    friend bool operator==(const Ref& left, const Ref& right) { return left.Get() == right.Get(); }

private:
    T* target = nullptr;
    Lifetime lifetime;
};

}  // namespace Engine
