/*
 * Loads, links and saves the road graph of a map. The 3D versions and the 2D form share one set of
 * readers, steered by a Format value. Reading runs in a fixed order: points with their plain
 * links, then target positions, then short cuts and pairs, and finally the links that the short
 * cuts add in both directions. Links refer to their targets by list index, so reordering or
 * removing points invalidates them. Damaged input ends with an empty network.
 */
#include "scene/path/RoadPointData.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "scene/path/PathBlockTypes.h"

namespace LightQz {
namespace {

using RoadFormat = RoadNetwork::Format;

// These values describe data already stored, so a changed layout needs a new version rather than
// an edit here.
constexpr RoadFormat kRoads3DVersion1{.hasNumbers = true, .linksNameTargets = false, .hasShortCuts = false};
constexpr RoadFormat kRoads3DVersion2{.hasNumbers = true, .linksNameTargets = false, .hasShortCuts = true};
constexpr RoadFormat kRoads3DVersion3{.hasNumbers = true, .linksNameTargets = true, .hasShortCuts = true};
constexpr RoadFormat kRoads2D{.hasNumbers = false, .linksNameTargets = true, .hasShortCuts = true};

// The smallest sizes of the records in any format, in bytes.
constexpr uint32_t kMinPointSize = 16, kMinLinkSize = 12, kMinShortCutSize = 8, kPositionSize = 8, kPairSize = 8;

// Coordinates are stored in hundredths.
float ReadCoordinate(RuvoStream& stream) {
    // A stored 1234 is 12.34, so finer detail than a hundredth is lost on saving.
    return static_cast<float>(stream.ReadInt()) / 100;
}
void WritePosition(RuvoStream& stream, float x, float y) {
    stream.WriteInt(runtime::ToInt(x * 100));
    stream.WriteInt(runtime::ToInt(y * 100));
}

template <class List>
void WriteCount(RuvoStream& stream, const List& list) {
    stream.WriteInt(static_cast<int32_t>(list.size()));
}

/// Reads the position of a point or link. Formats without indexes identify points by a key made of it.
template <class Record>
void ReadPosition(RuvoStream& stream, RoadFormat format, Record& record) {
    record.m_x = ReadCoordinate(stream);
    record.m_y = ReadCoordinate(stream);
    if (!format.linksNameTargets) {
        record.m_key = runtime::ToText(record.m_x) + '_' + runtime::ToText(record.m_y);
    }
}

// A link holds either its target's index or its target's position. In the first case m_x and m_y
// stay 0 until Match fills them.
void ReadLink(RuvoStream& stream, RoadFormat format, PathNodeChild& link) {
    link.m_index = format.hasNumbers ? stream.ReadInt() : 0;
    if (format.linksNameTargets) {
        link.m_mapIndex = stream.ReadInt();
    } else {
        ReadPosition(stream, format, link);
    }
    link.m_w = stream.ReadInt();
    link.m_value = stream.ReadInt();
}

std::vector<PathNode> ReadPoints(RuvoStream& stream, RoadFormat format) {
    // The minimum of 16 bytes is the 2D record of a point without links: x, y, value and link
    // count, at 4 bytes each.
    std::vector<PathNode> points(ReadCountOrZero(stream, kMinPointSize));
    int32_t index = 0;
    for (PathNode& point : points) {
        // The index is not stored; it is the position in the list, which the links and short-cut
        // pairs refer to.
        point.m_mapIndex = format.linksNameTargets ? index++ : 0;
        point.m_index = format.hasNumbers ? stream.ReadInt() : 0;
        ReadPosition(stream, format, point);
        point.m_value = stream.ReadInt();
        point.m_child.resize(ReadCount(stream, kMinLinkSize));
        for (PathNodeChild& link : point.m_child) {
            ReadLink(stream, format, link);
        }
    }
    return points;
}

void WritePoint(RuvoStream& stream, RoadFormat format, const PathNode& point) {
    if (format.hasNumbers) {
        stream.WriteInt(point.m_index);
    }
    WritePosition(stream, point.m_x, point.m_y);
    stream.WriteInt(point.m_value);
    WriteCount(stream, point.m_child);
    for (const PathNodeChild& link : point.m_child) {
        if (format.hasNumbers) {
            stream.WriteInt(link.m_index);
        }
        stream.WriteInt(link.m_mapIndex);
        stream.WriteInt(link.m_w);
        stream.WriteInt(link.m_value);
    }
}

std::vector<ShortCutData> ReadShortCuts(RuvoStream& stream) {
    std::vector<ShortCutData> shortCuts(ReadCount(stream, kMinShortCutSize));
    for (ShortCutData& shortCut : shortCuts) {
        shortCut.m_weight = stream.ReadFloat();
        std::vector<runtime::Vec2> positions(ReadCount(stream, kPositionSize));
        for (runtime::Vec2& position : positions) {
            // Braces guarantee that x is read before y; function arguments would have no fixed
            // order. The pairs below rely on the same rule.
            position = {ReadCoordinate(stream), ReadCoordinate(stream)};
        }
        shortCut.m_data = std::make_shared<std::vector<runtime::Vec2>>(std::move(positions));
    }
    return shortCuts;
}

std::vector<ShortCutPairData> ReadPairs(RuvoStream& stream) {
    std::vector<ShortCutPairData> pairs(ReadCount(stream, kPairSize));
    for (ShortCutPairData& pair : pairs) {
        pair = {stream.ReadInt(), stream.ReadInt()};
    }
    return pairs;
}

}  // namespace

// Both directions of a short cut share one list of points instead of copying it, and `ordered`
// tells which way to walk it. The weight loses its fraction here, because links store whole
// weights.
PathNodeChild ShortCutData::BuildChild(bool ordered, const PathNode& end) const {
    PathNodeChild link;
    link.m_x = end.m_x;
    link.m_y = end.m_y;
    link.m_mapIndex = end.m_mapIndex;
    link.m_w = runtime::ToInt(m_weight);
    link.m_path = m_data;
    link.m_ordered = ordered;
    return link;
}

RoadNetwork::RoadNetwork(int32_t writeVersion, DBType type, Format writeFormat)
    : SceneDataBlock(writeVersion, std::move(type)), m_writeFormat(writeFormat) {}

void RoadNetwork::_DataInitialization() {
    m_roadPoint.clear();
    m_shortCutData.clear();
    m_shortCutPair.clear();
}

bool RoadNetwork::Read(RuvoStream& stream, Format format) {
    // Clearing first keeps a second read from adding to the old network.
    _DataInitialization();
    const bool complete = TryRead(stream, [&] {
        m_roadPoint = ReadPoints(stream, format);
        if (format.linksNameTargets) {
            // Only the plain links need this step, since BuildChild copies the target's position
            // itself.
            Match();
        }
        if (format.hasShortCuts) {
            m_shortCutData = ReadShortCuts(stream);
            m_shortCutPair = ReadPairs(stream);
        }
    });
    // In a format without short cuts the pair list is empty, so MatchNodes succeeds without adding
    // anything.
    if (!complete || !MatchNodes()) {
        _DataInitialization();
        return false;
    }
    return true;
}

void RoadNetwork::Match() {
    for (PathNode& point : m_roadPoint) {
        for (PathNodeChild& link : point.m_child) {
            if (const PathNode* target = PointAt(link.m_mapIndex)) {
                link.m_x = target->m_x;
                link.m_y = target->m_y;
            } else {
                // The link stays in the list with its bad index and position (0, 0), and reading
                // goes on, so users of m_mapIndex must check its range.
                LDebug::Warning("路点没有该索引, 数据是否损坏了? 索引:", link.m_mapIndex, {}, 2);
            }
        }
    }
}

// Pair i belongs to short cut i. If pair 0 is {2, 5}, point 2 gets a link to 5 that walks the
// points forwards, and point 5 gets one to 2 that walks them backwards. Short cuts without a pair
// are allowed and add no link. Links added before a failure remain until Read clears the network.
bool RoadNetwork::MatchNodes() {
    for (std::size_t i = 0; i < m_shortCutPair.size(); ++i) {
        PathNode* source = PointAt(m_shortCutPair[i].m_src);
        PathNode* destination = PointAt(m_shortCutPair[i].m_dest);
        if (source == nullptr || destination == nullptr || i >= m_shortCutData.size()) {
            return false;
        }
        // Only the link lists grow here, never the point list, so both pointers stay valid.
        source->m_child.push_back(m_shortCutData[i].BuildChild(true, *destination));
        destination->m_child.push_back(m_shortCutData[i].BuildChild(false, *source));
    }
    return true;
}

PathNode* RoadNetwork::PointAt(int32_t index) {
    return index >= 0 && index < std::ssize(m_roadPoint) ? &m_roadPoint[index] : nullptr;
}

// The order of the three sections must match Read. Of the write format only hasNumbers is
// consulted: target indexes, short cuts and pairs are written regardless, so a write format must
// have both other flags set, as version 3 and the 2D format do.
bool RoadNetwork::WriteBlockData(RuvoStream& stream) {
    WriteCount(stream, m_roadPoint);
    for (const PathNode& point : m_roadPoint) {
        WritePoint(stream, m_writeFormat, point);
    }
    WriteCount(stream, m_shortCutData);
    for (const ShortCutData& shortCut : m_shortCutData) {
        stream.WriteFloat(shortCut.m_weight);
        WriteCount(stream, *shortCut.m_data);
        for (const runtime::Vec2 position : *shortCut.m_data) {
            WritePosition(stream, position.x, position.y);
        }
    }
    WriteCount(stream, m_shortCutPair);
    for (const ShortCutPairData& pair : m_shortCutPair) {
        stream.WriteInt(pair.m_src);
        stream.WriteInt(pair.m_dest);
    }
    return true;
}

// The version number and the format belong together: the reader registered for 3 must use the same
// format.
RoadPointData::RoadPointData() : RoadNetwork(3, PathBlockTypes::For3D().roadPoint, kRoads3DVersion3) {}

void RoadPointData::_VersionInitialization() {
    _AssginReader(1, [this](RuvoStream& stream) { return Read(stream, kRoads3DVersion1); });
    _AssginReader(2, [this](RuvoStream& stream) { return Read(stream, kRoads3DVersion2); });
    _AssginReader(3, [this](RuvoStream& stream) { return Read(stream, kRoads3DVersion3); });
}

// Data in the old block form has the same body as version 1.
bool RoadPointData::_ReadBlockOldVersion(RuvoStream& stream) {
    return Read(stream, kRoads3DVersion1);
}

void RoadPointData::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    RoadNetwork::CloneTo(other, bShallowCopy);
    auto* roads = dynamic_cast<RoadPointData*>(other);
    if (roads != nullptr && !bShallowCopy) {
        // Links name their targets by index, so they remain correct in the copied list. The
        // intermediate points are shared with the original, which is harmless because they are
        // const.
        roads->m_roadPoint = m_roadPoint;
        roads->m_shortCutData = m_shortCutData;
    }
}

PathPointData2D::PathPointData2D() : RoadNetwork(1, PathBlockTypes::For2D().roadPoint, kRoads2D) {}

void PathPointData2D::_VersionInitialization() {
    _AssginReader(1, [this](RuvoStream& stream) { return Read(stream, kRoads2D); });
}

bool PathPointData2D::_ReadBlockOldVersion(RuvoStream& stream) {
    return Read(stream, kRoads2D);
}

}  // namespace LightQz
