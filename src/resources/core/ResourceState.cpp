/*
 * Maps HTTP download states to fixed names; these are string literals, so the returned views stay
 * valid for the whole run.
 */
#include "resources/core/ResourceState.h"

#include "kernel/core/EngineErrors.h"

namespace LightQz {

std::string_view ResHttpLoadStateType::TypeToString(eResHttpLoadStateType type) {
    switch (type) {
        case eResHttpLoadStateType::eIdle: return "Idle";
        case eResHttpLoadStateType::eHttpLoading: return "HttpLoading";
        case eResHttpLoadStateType::eUncomplessing: return "Uncomplessing";
        case eResHttpLoadStateType::eDone: return "Done";
        case eResHttpLoadStateType::eHttpError: return "HttpError";
        case eResHttpLoadStateType::eUncomplessError: return "UncomplessError";
        case eResHttpLoadStateType::eHttpStop: return "HttpStop";
        // A state that is added to the enumeration throws here until it gets a case.
        default: throw OutOfRanceError();
    }
}

}  // namespace LightQz
