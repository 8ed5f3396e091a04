/*
 * Manages the small record that outlives its object for as long as a Lifetime holds it, so that
 * weak references can still ask about the object.
 */
#include "engine/core/ref.h"

#include <stdexcept>
#include <string>

namespace Engine {

Lifetime::Lifetime(const Object& object) : Lifetime(object.lifetime) {}

void Lifetime::Release() {
    if (--record->holders == 0) {
        delete record;
    }
}

Object::Object() {
    // The record starts with one holder, which is this object itself.
    lifetime.record = new Lifetime::Record;
}

Object::~Object() {
    EndLifetime();
}

void ThrowEmptyReference(const char* where) {
    throw std::logic_error(std::string("empty reference in ") + where);
}

}  // namespace Engine
