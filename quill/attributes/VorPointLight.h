#pragma once

#include <quill/attributes/VorLight.h>

/// A light at a place. With a spread angle below 180 degrees it is a spot.
class QUILL_API VorPointLight : public VorLight {
    VOR_CLASS(VorPointLight, VorPOINTLIGHT)

    int setPosition(const float* position); ///< four floats, homogeneous
    int getPosition(float*& position) const;
    int setAngle(float angle);
    int getAngle(float& angle) const;
    int setAttenuation(const float* attenuation); ///< three floats: constant, linear, quadratic
    int getAttenuation(float*& attenuation) const;
    int setSpotIntensity(int intensity);
    int getSpotIntensity(int& intensity) const;
    int setSpotDirection(const float* direction); ///< three floats
    int getSpotDirection(float*& direction) const;

    int operator==(const VorPointLight& otherLight) const;
    int operator!=(const VorPointLight& otherLight) const { return !(*this == otherLight); }
};
