/*
 * Turns stored bytes back into projection or transformation parameters of the right class. The
 * kind is stored apart from the bytes and selects the class from a fixed list, so a new parameter
 * class must be added to the list here before it can be read.
 */
#include "CVT_Parameters.h"

namespace CVT {

namespace {

template <class Base, class Param>
std::unique_ptr<Base> read(const std::string& bytes)
{
    auto param = std::make_unique<Param>();
    if (!API::FromBytes(bytes, *param))
        return nullptr;
    return param;
}

/** Reads the bytes into the class of this kind. Null when the list has none, or for broken bytes. */
template <class Base, class... Params, class Kind>
std::unique_ptr<Base> readKind(Kind kind, const std::string& bytes)
{
    // A default object of each class is asked for its kind. The comma with true ends the search at
    // the first match even when reading fails, so broken bytes give null and no other class is
    // tried.
    std::unique_ptr<Base> result;
    (void)((Params().GetKind() == kind && (result = read<Base, Params>(bytes), true)) || ...);
    return result;
}

}  // namespace

std::unique_ptr<PrjParamC> PrjParamC::FromBytes(ProjectionKindT kind, const std::string& bytes)
{
    return readKind<PrjParamC, TransverseMercatorPrjParamC, UtmPrjParamC, LambertPrjParamC,
                    CustomizedPrjParamC, ObliqueMercatorPrjParamC, CassiniSoldnerPrjParamC, MercatorPrjParamC,
                    Lambert2PrjParamC, PolarStereographicPrjParamC, RectifiedSkewedOrthoPrjParamC,
                    DoubleStereographicPrjParamC, TransverseMercatorXXPrjParamC>(kind, bytes);
}

std::unique_ptr<TrfParamC> TrfParamC::FromBytes(TransformationKindT kind, const std::string& bytes)
{
    return readKind<TrfParamC, Helmert3dTrfParamC, Helmert2dTrfParamC, Affine2dTrfParamC, Approx1dTrfParamC,
                    AffineCol3dTrfParamC>(kind, bytes);
}

}  // namespace CVT
