#include "engine/core/scheduler.h"

#include "engine/core/guard.h"

namespace Engine {
namespace {

using Detail::Strand;

bool MayResume(const Strand& strand) {
    if (strand.ended || strand.owner.HasEnded()) {
        return false;
    }
    for (const Detail::Frame* frame = strand.innermost; frame; frame = frame->caller) {
        if (frame->object.HasEnded()) {
            return false;
        }
    }
    return true;
}

/// Asks the wait's condition, which is game code. It may stop the routine, and if it throws, the routine ends.
bool IsWaitOver(Strand& strand) {
    try {
        return strand.wait->IsOver(*strand.time) && MayResume(strand);
    } catch (const std::exception& fault) {
        ReportFault(fault, strand.ownerType);
        strand.ended = true;
        return false;
    }
}

/// Ends a routine. Each coroutine frame holds the Task that it awaits, so destroying the root frame destroys them all.
void Free(Strand& strand) {
    strand.ended = true;
    strand.wait = nullptr;
    if (Detail::Frame* root = std::exchange(strand.root, nullptr)) {
        root->handle.destroy();
    }
}

}  // namespace

std::coroutine_handle<> Detail::Frame::Enter(Frame& from) {
    caller = &from;
    strand = from.strand;
    strand->innermost = this;
    if (object.HasEnded()) {
        strand->ended = true;
        return std::noop_coroutine();
    }
    return handle;
}

std::coroutine_handle<> Detail::Frame::Leave() {
    strand->innermost = caller;
    if (caller && MayResume(*strand)) {
        return caller->handle;
    }
    // No caller will resume and catch a fault, so it is reported here.
    strand->ended = true;
    if (fault) {
        Guarded([this] { std::rethrow_exception(fault); }, strand->ownerType);
    }
    return std::noop_coroutine();
}

Scheduler::~Scheduler() {
    Clear();
}

std::weak_ptr<Strand> Scheduler::Launch(const Object& owner, Task<> root) {
    const auto strand = std::make_shared<Strand>();
    strand->owner = Lifetime(owner);
    strand->ownerType = &typeid(owner);
    strand->time = &time;
    strand->root = std::exchange(root.frame, nullptr);
    strand->root->strand = strand.get();
    strand->innermost = strand->root;
    strands.push_back(strand);
    strand->root->handle.resume();
    return strand;
}

void Scheduler::StopAll(const Object& owner) {
    const Lifetime lifetime(owner);
    for (const auto& strand : strands) {
        strand->ended |= strand->owner == lifetime;
    }
}

void Scheduler::Clear() {
    while (!strands.empty()) {
        for (const auto& strand : std::exchange(strands, {})) {
            Free(*strand);
        }
    }
}

void Scheduler::Resume() {
    // Routines that are started during this loop wait for the next frame.
    const std::size_t count = strands.size();
    for (std::size_t index = 0; index < count; ++index) {
        Strand& strand = *strands[index];
        if (MayResume(strand) && IsWaitOver(strand)) {
            strand.innermost->handle.resume();
        }
        if (!MayResume(strand)) {
            Free(strand);
        }
    }
    std::erase_if(strands, [](const auto& strand) { return !strand->root; });
}

}  // namespace Engine
