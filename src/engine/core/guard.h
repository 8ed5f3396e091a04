#pragma once

#include <exception>
#include <typeinfo>

namespace Engine {

/// Logs an exception that escaped from game code, naming the class in which it arose when that is known.
void ReportFault(const std::exception& fault, const std::type_info* where = nullptr);

/// Runs game code so that a fault in it is logged and does not end the frame.
template <class Function>
void Guarded(Function&& function, const std::type_info* where = nullptr) {
    try {
        function();
    } catch (const std::exception& fault) {
        ReportFault(fault, where);
    }
}

}  // namespace Engine
