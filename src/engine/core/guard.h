#pragma once

#include <exception>
#include <string>
#include <typeinfo>

namespace Engine {

/// The name as it is written in the source, with its namespaces.
std::string TypeName(const std::type_info& type);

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
