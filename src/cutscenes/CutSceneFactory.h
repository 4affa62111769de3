#pragma once

#include <memory>

#include "cutscenes/data/CutSceneEnums.h"

namespace LightQz {

class BaseItemPreview;
class CutSceneData;
class CutSceneItem;
class CutSceneItemBaseData;
class CutSceneKeyBase;
class CutScenePreview;
class CutScenes;
class IKeyCallBack;
class KeyPreview;

/// The one place where the classes of a cut scene are chosen by item type and key type. An unknown type gives null,
/// which all but the two preview functions log.
struct CutSceneFactory {
    static std::unique_ptr<CutSceneItemBaseData> CreateItemData(eCutSceneItemsType type, CutSceneData& owner);
    static std::shared_ptr<CutSceneItem> CreateItem(CutScenes& timeline, CutSceneItemBaseData& data);
    static std::unique_ptr<CutSceneKeyBase> CreateKeyData(eCutSceneKeyType type, const CutSceneItemBaseData* data);
    static std::unique_ptr<IKeyCallBack> CreateKeyCallBack(eCutSceneKeyType type, CutSceneItem& item);
    static std::unique_ptr<BaseItemPreview> CreateItemPreview(CutSceneItemBaseData& data, CutSceneData& cut,
                                                              CutScenePreview& preview);
    static std::unique_ptr<KeyPreview> CreateKeyPreview(eCutSceneKeyType type, CutSceneItemBaseData& data,
                                                        CutSceneData& cut);
};

}  // namespace LightQz
