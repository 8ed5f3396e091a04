#pragma once

#include "engine/core/color.h"
#include "engine/scene/component.h"

namespace Engine::Ui {

class DrawList;
class Element;
struct Pen;

/// Something drawn in an element's rectangle, beneath the element's children. An element's graphics are drawn in the
/// order in which they were added, but text last. A disabled graphic is not drawn.
class Graphic : public Component {
public:
    Color GetColor() const { return color; }
    void SetColor(Color value) { color = value; }
    void SetAlpha(float alpha) { color.a = alpha; }

    Element& GetElement() const;

    /// The size that the graphic needs as its element's content, in canvas units.
    virtual float PreferredWidth() { return 0; }
    virtual float PreferredHeight(float /*width*/) { return 0; }
    virtual void Draw(DrawList& list, const Pen& pen, const Element& element) = 0;

    void OnCreate() override;

private:
    Color color;
};

}  // namespace Engine::Ui
