/*
 * Holds the values of lights and the set that brings them to a node; no lighting is computed here.
 * Setters copy from plain float arrays, and getters hand out what is stored. Each light class
 * lists its values in fields(), a derived one adding its own to those of JtLight, and two lights
 * are compared through these lists. A light set keeps shared pointers, so one light can stand in
 * several sets.
 */
#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/attributes/JtAttribute.h>

/// One light; it reaches a node within a light set.
class JtLight : public JtAttribute {
  public:
    JT_TYPE(JtLight, JtAttribute)

    bool setAmbientColor(const float* rgba) { return set(_ambient, rgba); }
    bool setDiffuseColor(const float* rgba) { return set(_diffuse, rgba); }
    bool setSpecularColor(const float* rgba) { return set(_specular, rgba); }
    bool setBrightness(float value) { return _brightness = value, true; }
    bool setCoordSys(int system) { return _coordSys = system, true; }

    const JtVec4f& ambientColor() const { return _ambient; }
    const JtVec4f& diffuseColor() const { return _diffuse; }
    const JtVec4f& specularColor() const { return _specular; }
    float brightness() const { return _brightness; }
    int coordSys() const { return _coordSys; }

    auto fields() const { return std::tie(_ambient, _diffuse, _specular, _brightness, _coordSys); }

  protected:
    JT_EQUAL_BY_FIELDS(JtLight)
    template <int n> static bool set(JtFixedVec<float, n>& to, const float* values) {
        // Null is refused and leaves the old value in place. The length n comes from the
        // destination: a colour reads four floats, a direction three, and the caller's array must
        // hold that many.
        if (!values) return false;
        to = JtFixedVec<float, n>::from(values);
        return true;
    }

  private:
    JtVec4f _ambient{0.0f, 0.0f, 0.0f, 1.0f}, _diffuse{1.0f, 1.0f, 1.0f, 1.0f},
        _specular{1.0f, 1.0f, 1.0f, 1.0f};
    float _brightness = 1;
    int _coordSys = 2;
};

class JtInfiniteLight : public JtLight {
  public:
    JT_TYPE(JtInfiniteLight, JtLight)

    bool setDirection(const float* xyz) { return set(_direction, xyz); }
    const JtVec3f& direction() const { return _direction; }

    // The tuples hold references, not copies, so the result must not outlive the light.
    auto fields() const { return std::tuple_cat(JtLight::fields(), std::tie(_direction)); }

  protected:
    // Repeated in each derived light because fields() isn't virtual: with the version of JtLight
    // alone, two lights that differ only in direction would count as equal.
    JT_EQUAL_BY_FIELDS(JtInfiniteLight)

  private:
    JtVec3f _direction{0.0f, 0.0f, 1.0f};
};

/// A point light; with an angle below 180 degrees a spot light.
class JtPointLight : public JtLight {
  public:
    JT_TYPE(JtPointLight, JtLight)

    bool setPosition(const float* xyzw) { return set(_position, xyzw); }
    bool setAngle(float degrees) { return _angle = degrees, true; }
    bool setAttenuation(const float* factors) { return set(_attenuation, factors); }
    bool setSpotIntensity(int value) { return _spotIntensity = value, true; }
    bool setSpotDirection(const float* xyz) { return set(_spotDirection, xyz); }

    const JtVec4f& position() const { return _position; }
    float angle() const { return _angle; }
    const JtVec3f& attenuation() const { return _attenuation; }
    int spotIntensity() const { return _spotIntensity; }
    const JtVec3f& spotDirection() const { return _spotDirection; }

    auto fields() const {
        return std::tuple_cat(JtLight::fields(),
                              std::tie(_position, _attenuation, _spotDirection, _angle, _spotIntensity));
    }

  protected:
    JT_EQUAL_BY_FIELDS(JtPointLight)

  private:
    JtVec4f _position{0.0f, 0.0f, 1.0f, 1.0f};
    JtVec3f _attenuation{1.0f, 0.0f, 0.0f}, _spotDirection{0.0f, 0.0f, -1.0f};
    // At 180 a new light is a point light until setAngle gives it less.
    float _angle = 180;
    int _spotIntensity = 0;
};

class JtLightSet : public JtAttribute {
  public:
    JT_TYPE(JtLightSet, JtAttribute)

    bool addLight(const Jt::SharedPtr<JtLight>& light); ///< false for null
    int numLights() const { return int(_lights.size()); }
    JtLight* light(int i) const; ///< null when out of range

  protected:
    // Declared by hand, as the set has no fields() for the macro to compare.
    bool equalValues(const JtAttribute& other) const override;

  private:
    Jt::SharedPtrVec<JtLight> _lights;
};
