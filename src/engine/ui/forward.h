/*
 * Names the interface classes so that other headers can refer to them without their definitions.
 */
#pragma once

namespace Engine::Ui {

class Animator;
class Button;
class Canvas;
class Element;
class Graphic;
class Group;
class Image;
class ModalWindow;
class Notification;
class Popup;
class ScrollView;
class Slider;
class SteeringWheel;
class Text;
class TextInput;
class Toggle;

}  // namespace Engine::Ui
