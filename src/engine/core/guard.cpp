/*
 * Writes caught exceptions to the log, with the class name in readable form where one is given.
 */
#include "engine/core/guard.h"

#include <cstdlib>
#include <memory>

#include <cxxabi.h>

#include "engine/core/log.h"

namespace Engine {

std::string TypeName(const std::type_info& type) {
    // The demangled name comes from malloc, hence free. It is null if demangling fails, and the
    // raw name is returned instead.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    return name ? name.get() : type.name();
}

void ReportFault(const std::exception& fault, const std::type_info* where) {
    if (where) {
        Log::Error("Fault in {}: {}", TypeName(*where), fault.what());
    } else {
        Log::Error("Fault: {}", fault.what());
    }
}

}  // namespace Engine
