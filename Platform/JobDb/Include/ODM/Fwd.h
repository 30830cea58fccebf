/*
 * Declares the names of the job database's classes without defining them, so that headers can use
 * them in pointers, references and signatures without including one another. The templates come
 * before the macro because its aliases name them, and the set aliases come last because they name
 * classes that the macro declares. An alias instantiates nothing, so the full definitions are
 * needed only where an object is made or a member is used.
 */
#pragma once

/** Every class of the job database by name. Include this; never declare one of them yourself. */
namespace ODM {

class ClassC;

class DbObjectC;
class DbRefAnyC;
class DbExtentBaseC;
class DbIterator_Ref_BaseC;
class DbAnyFilterC;
class DbAnySortCriterionC;
class DbAbortTesterI;

class OOVarloC;
class DbConnectionC;
class DbDatabaseC;
class DbDatabaseInfoC;
class DbJobFileEnumeratorC;
class DbFileInfoC;
class DbErrorC;
class DbTransactionC;
class DbDatabaseEventC;
class DatabaseObserverI;

class DbVariantC;
class DbGenericResultC;
class DbGenericResultAccessorC;
class DbTechnicalPointGenResultAccessorC;
class DbMixedLogC;
class DbMixedLogIteratorC;
class DbAverageManagerC;
class DbSimpleAveragePointListC;
class DbAveragePointListEntryC;

// The template parameters must match those of the definition. DbJobRefC and its like are aliases
// of these templates, so declaring one elsewhere as a class would not compile.
template <class T>
class RefC;
template <class T>
class ExtentC;
template <class T>
class IteratorC;
// The macro makes no alias for it; a class that needs one gets it by hand after the list.
template <class T>
class SetC;
template <class T>
class SortCriterionC;
template <class T>
class FilterC;
template <class T>
class FilterListC;

// Declares DbNameC with its reference, extent, iterator, sort criterion, filter and filter list. TableOf
// tells how its objects are stored.
#define ODM_NAMES(Name)                                                                                      \
    class Db##Name##C;                                                                                       \
    using Db##Name##RefC = RefC<Db##Name##C>;                                                                \
    using Db##Name##ExtentC = ExtentC<Db##Name##C>;                                                          \
    using Db##Name##IteratorC = IteratorC<Db##Name##C>;                                                      \
    using Db##Name##SortCriterionC = SortCriterionC<Db##Name##C>;                                            \
    using Db##Name##FilterC = FilterC<Db##Name##C>;                                                          \
    using Db##Name##FilterListC = FilterListC<Db##Name##C>;                                                  \
    const ClassC& TableOf(const Db##Name##C*);

// Job yields DbJobC, DbJobRefC as RefC<DbJobC> and so on, plus a TableOf overload for const
// DbJobC*. ClassOf<DbJobC>() passes a null pointer of that type, and its type alone picks the
// overload, so TableOf must never read through the pointer. A name added here needs a definition
// of its TableOf once ClassOf is used with it, or linking fails.
ODM_NAMES(Job)
ODM_NAMES(AbstractPoint)
ODM_NAMES(TechnicalPoint)
ODM_NAMES(PointResult)
ODM_NAMES(GpsReferenceStation)
ODM_NAMES(Feature)
ODM_NAMES(FeatureResult)
ODM_NAMES(FeatureRelation)
ODM_NAMES(RoadStationing)
ODM_NAMES(CodeGroup)
ODM_NAMES(CodeDescriptor)
ODM_NAMES(CodeAttributeDescriptor)
ODM_NAMES(CodeInstance)
ODM_NAMES(CodeAttributeInstance)
ODM_NAMES(FreeCode)
ODM_NAMES(Application)
ODM_NAMES(InstrumentInfo)
ODM_NAMES(OptoInstrumentSetup)
ODM_NAMES(OptoMeasurement)
ODM_NAMES(OptoCorrection)
ODM_NAMES(JobAttachment)
ODM_NAMES(TransformationSet)
ODM_NAMES(Ellipsoid)
ODM_NAMES(Projection)
ODM_NAMES(Transformation)
ODM_NAMES(GeoidModel)
ODM_NAMES(CSCSModel)
ODM_NAMES(ControlPointPair)

#undef ODM_NAMES

using DbPointResultSetC = SetC<DbPointResultC>;
using DbCodeAttributeDescriptorSetC = SetC<DbCodeAttributeDescriptorC>;
using DbCodeInstanceSetC = SetC<DbCodeInstanceC>;
using DbCodeAttributeInstanceSetC = SetC<DbCodeAttributeInstanceC>;
using DbOptoMeasurementSetC = SetC<DbOptoMeasurementC>;
using DbControlPointPairSetC = SetC<DbControlPointPairC>;

}  // namespace ODM
