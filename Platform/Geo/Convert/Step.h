#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace CVT {

/** Latitude, longitude, height; north, east, height; or X, Y, Z. */
struct PlaceC {
    double first = 0;
    double second = 0;
    double height = 0;

    bool operator==(const PlaceC&) const = default;
    friend PlaceC operator+(const PlaceC& a, const PlaceC& b)
    {
        return {a.first + b.first, a.second + b.second, a.height + b.height};
    }
    friend PlaceC operator-(const PlaceC& a, const PlaceC& b) { return a + -1 * b; }
    friend PlaceC operator*(double factor, const PlaceC& a)
    {
        return {factor * a.first, factor * a.second, factor * a.height};
    }
};

/** One step on the way from WGS84 to the local grid. Throws ErrorC where it has no result. */
class StepI {
public:
    virtual ~StepI() = default;
    virtual void forward(PlaceC& place) const = 0;
    virtual void backward(PlaceC& place) const = 0;
};

using StepPtrT = std::unique_ptr<const StepI>;
using StepsT = std::vector<StepPtrT>;

template <class Step, class... Values>
void add(StepsT& steps, Values&&... values)
{
    steps.push_back(std::make_unique<const Step>(std::forward<Values>(values)...));
}

}  // namespace CVT
