#include "engine/core/memory.h"

#include <malloc.h>

namespace Engine {

void ReturnFreedMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

}  // namespace Engine
