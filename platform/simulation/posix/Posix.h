#pragma once

#include <dlfcn.h>

#include <atomic>

/// The function behind ours: the C library's, or a sanitizer's that stands before it. Works before main.
template <typename F>
class NextFunction {
  public:
    constexpr explicit NextFunction(char const* name) : _name(name) {}

    template <typename... Arguments>
    auto operator()(Arguments&&... arguments) {
        F* function = _function.load(std::memory_order_relaxed);
        if (!function) {
            function = reinterpret_cast<F*>(dlsym(RTLD_NEXT, _name));
            _function.store(function, std::memory_order_relaxed);
        }
        return function(arguments...);
    }

  private:
    char const* const _name;
    std::atomic<F*> _function = nullptr;
};

/// Begins the definition of a C function of the process. Under a C++ name of its own (host_NAME) it gets
/// along with whatever the system's headers make of the real one. Functions that the headers declare with
/// "..." have their usual arguments here: where a caller leaves one out, nothing looks at it.
#define POSIX(result, name, ...)                           \
    extern "C" result host_##name(__VA_ARGS__) asm(#name); \
    result host_##name(__VA_ARGS__)

/// The same, for one that hands on to the function behind it, next_NAME.
#define POSIX_OVER(result, name, ...)                                      \
    constinit static NextFunction<result(__VA_ARGS__)> next_##name(#name); \
    POSIX(result, name, __VA_ARGS__)
