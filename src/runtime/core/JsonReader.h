#pragma once

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

namespace runtime {

class Object;
class Type;

/// Throws ParseError for a text that is broken, nested too deep or just null.
nlohmann::json ParseJson(std::string_view text);
/// The same, but objects keep the order of their members, for a document that is written back.
nlohmann::ordered_json ParseOrderedJson(std::string_view text);

/// Fills values of described types from parsed JSON. `FromJson` and the node trees of bundles use it.
class JsonReader {
public:
    /// Returns the object that a JSON value refers to, or null. `where` names the field for error messages.
    using Resolver =
        std::function<Object*(const nlohmann::json& reference, const Type& wanted, const std::string& where)>;

    /// Follows the rules of `FromJson`.
    JsonReader() = default;
    /// Follows the rules of bundle/NodeTree.h: it reads references, accepts arrays for records, and refuses what it
    /// cannot store.
    explicit JsonReader(Resolver resolve) : resolve_(std::move(resolve)) {}

    /// Throws ParseError, whose text starts with `where` and the path of the field.
    void Read(const nlohmann::json& source, const Type& type, void* address, std::string where) const;

private:
    bool ReadsTree() const { return resolve_ != nullptr; }
    void ReadValue(const nlohmann::json& source, const Type& type, void* address, std::string& path) const;
    void ReadFields(const nlohmann::json& source, const Type& type, void* address, std::string& path) const;

    Resolver resolve_;
};

}  // namespace runtime
