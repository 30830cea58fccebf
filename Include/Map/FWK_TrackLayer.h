#pragma once

#include "GUI_MapView.h"

namespace FWK {

/** Shows what moves, such as the instrument itself, and where it has been. */
class TrackLayerC : public GUI::LayerC {
public:
    using ShapePtrT = GMP::RefCountPtrC<GMP::GeometryC>;

    /** Whether the map keeps the object in sight: as the settings of the map say, always or never. */
    enum T_Follow { F_AsConfigured = 0, F_Always = 1, F_Never = 2 };
    enum T_ShowPath { SP_AsConfigured = 0, SP_Hidden = 1, SP_Forgotten = 2 };

    TrackLayerC() { SetSelectable(false); }

    // Both fail for a shape that is no place. The first also fails for an id that is taken, the second for
    // one that is not there.
    GMP::ResultT AddTrackingObject(const ShapePtrT& place, const GUI::SymbolPtrT& symbol, unsigned long id,
                                   T_ShowPath showPath = SP_AsConfigured, T_Follow follow = F_AsConfigured);
    GMP::ResultT AddTrackingPoint(unsigned long id, const ShapePtrT& place, const GUI::SymbolPtrT& symbol);
    /** The id of the receiver, or of the reflector. */
    static constexpr unsigned long ROVER = 0;
    /** Moves the receiver or reflector, which appears with its first place. */
    void MoveRover(const GMP::Point3DC& place);
    /** The last place of the receiver or reflector; empty without one. */
    GMP::Point3DC GetRover() const;
    GMP::ResultT RemoveTrackingObject(unsigned long id);
    /** The object is not seen until it gets its next place. */
    GMP::ResultT ResetTrackingObject(unsigned long id);

    /** Each path begins anew where its object is. */
    GMP::ResultT ResetTrackingPath();
    unsigned long GetTrackedObjectCount() const { return m_vObjects.size(); }

    // An unknown id changes nothing.
    void SetFollowFlag(unsigned long id, T_Follow follow);
    void ShowPath(unsigned long id, T_ShowPath show);
    void ShowTrackingObject(unsigned long id, bool show);

    bool IsLive() const override { return true; }
    std::optional<GMP::Point3DC> GetPanPoint() const override;
    void ForEachPlace(const PlaceVisitorT& visit) override;
    void Draw(GUI::ScreenDisplayC& display) override;

private:
    struct ObjectT {
        unsigned long id;
        T_Follow follow;
        T_ShowPath showPath;
        bool visible;
        GUI::SymbolPtrT symbol;
        /** The newest last. */
        std::vector<GMP::Point3DC> path;

        bool showsPath() const;
    };

    ObjectT* find(unsigned long id);

    std::vector<ObjectT> m_vObjects;
};

}  // namespace FWK
