#pragma once

#include "engine/core/color.h"
#include "engine/scene/component.h"

namespace Engine::Ui {

class DrawList;
class Element;
struct Pen;

/// Something drawn in an element's rectangle: in the order of adding, but text last, and beneath the element's
/// children. A disabled graphic is not drawn.
class Graphic : public Component {
public:
    Color GetColor() const { return color; }
    void SetColor(Color value) { color = value; }
    void SetAlpha(float alpha) { color.a = alpha; }

    Element& GetElement() const;

    /// What its element measures as content, in canvas units.
    virtual float PreferredWidth() { return 0; }
    virtual float PreferredHeight(float /*width*/) { return 0; }
    virtual void Draw(DrawList& list, const Pen& pen, const Element& element) = 0;

    void OnCreate() override;

private:
    Color color;
};

}  // namespace Engine::Ui
