/*
 * Fixes what a signal guarantees about the identity and lifetime of its handlers. A handler
 * belongs to an object or to none, and goes silent once its object is destroyed. Handlers may add,
 * remove or destroy owners and even the signal itself during a call, so the order of the
 * statements inside them matters.
 */
#include "engine/core/signal.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct Counter : Object {
    void Add(int amount) { total += amount; }
    void Tick() { ++total; }

    int total = 0;
};

TEST(Signal, HandlersCompareByObjectAndMethod) {
    Signal<int> signal;
    Counter first;
    Counter second;
    signal.Add(&first, &Counter::Add);
    signal.Add(&first, &Counter::Add);
    signal.Add(&first, &Counter::Tick);
    signal.Add(&second, &Counter::Add);
    // Takes away one of the two equal registrations. The other adds 10 and Tick adds 1, which
    // makes 11. The next removal matches nothing.
    signal.Remove(&first, &Counter::Add);
    signal.Remove(&second, &Counter::Tick);
    signal.Call(10);
    EXPECT_EQ(first.total, 11);
    EXPECT_EQ(second.total, 10);
}

TEST(Signal, AHandlerMayChangeAnythingWhileItRuns) {
    auto signal = std::make_unique<Signal<>>();
    auto doomed = std::make_unique<Counter>();
    Counter removed;
    std::string order;
    signal->Add(doomed.get(), [&] {
        // Destroys the owner of the running handler, whose captures must stay usable for the lines
        // below.
        doomed.reset();
        signal->RemoveAll(&removed);
        // Handlers added during a call wait for the next one.
        signal->Add(nullptr, [&] {
            order += "added ";
            signal.reset();
        });
        signal->Add(nullptr, [&] { order += "after the end "; });
        order += "first ";
    });
    signal->Add(doomed.get(), [&] { order += "owner gone "; });
    signal->Add(&removed, [&] { order += "removed "; });

    signal->Call();
    EXPECT_EQ(order, "first ");
    signal->Call();
    EXPECT_EQ(order, "first added ");
}

TEST(Signal, WhatAHandlerHoldsMayUseTheSignalAsItIsFreed) {
    Signal<> signal;
    Counter leaving;
    Counter companion;
    Counter successor;
    // A shared pointer runs its deleter even when it holds null, so this code runs as the last
    // copy goes.
    std::shared_ptr<void> farewell(nullptr, [&](void*) {
        signal.RemoveAll(&companion);
        signal.Add(&successor, &Counter::Tick);
    });
    signal.Add(&leaving, [held = std::move(farewell)] {});
    signal.Add(&companion, &Counter::Tick);

    // Freeing the handler re-enters the signal through the deleter, in the middle of this removal.
    signal.RemoveAll(&leaving);
    signal.Call();
    EXPECT_EQ(companion.total, 0);
    EXPECT_EQ(successor.total, 1);
}

}  // namespace
