import { DomEventFactory } from '../input/domEventFactory.ts';
import { KeyboardInput } from '../input/keyboard/keyboardInput.ts';
import { isCapture, type Listener, type ListenerOptions, Listeners, type ToolkitEvent } from './listeners.ts';
import { PaintedNode } from './paintedNode.ts';

type NativeListener = (event: Event) => void;

/** A node that receives the input on its element, and events that components send with `FireListener`. */
export abstract class ListeningNode extends PaintedNode {
  #listeners: Listeners | undefined;
  /** Stored by phase, so that they can be removed again. */
  #nativeListeners: { bubble?: NativeListener; capture?: NativeListener } | undefined;

  addEvtListener<E extends ToolkitEvent>(type: string, listener: (event: E) => void, options?: ListenerOptions): void;
  addEvtListener(type: string, listener: Listener, options?: ListenerOptions): void {
    this.#listeners ??= new Listeners();
    const capture = isCapture(options);
    if (!this.#listeners.add(type, capture, listener)) return;
    if (KeyboardInput.handlesType(type)) this.getCtx().getKeyboardInput().add(this, type, capture);
    else this.AddElemListener(type, this.#getNativeListener(capture), options);
  }

  removeEvtListener<E extends ToolkitEvent>(
    type: string,
    listener: (event: E) => void,
    options?: ListenerOptions,
  ): void;
  removeEvtListener(type: string, listener: Listener, options?: ListenerOptions): void {
    const capture = isCapture(options);
    if (!this.#listeners?.remove(type, capture, listener)) return;
    if (KeyboardInput.handlesType(type)) this.getCtx().getKeyboardInput().remove(this, type, capture);
    else this.RemoveElemListener(type, this.#getNativeListener(capture), options);
  }

  /** A touch also ends when the system cancels it. */
  protected AddElemListener(type: string, listener: NativeListener, options?: ListenerOptions): void {
    this._elem.addEventListener(type, listener, options);
    if (type === 'touchend') this._elem.addEventListener('touchcancel', listener, options);
  }

  protected RemoveElemListener(type: string, listener: NativeListener, options?: ListenerOptions): void {
    this._elem.removeEventListener(type, listener, options);
    if (type === 'touchend') this._elem.removeEventListener('touchcancel', listener, options);
  }

  /**
   * Removes only the listeners for keys and focus, because they are on the element around the drawing, which remains.
   * The others are removed with the node's own element.
   */
  protected EndKeyboardInput(): void {
    if (this.#listeners) this.getCtx().getKeyboardInput().removeAll(this);
  }

  FireListener(event: ToolkitEvent, capture = false): void {
    this.#listeners?.fire(event, capture);
  }

  #getNativeListener(capture: boolean): NativeListener {
    const phase = capture ? 'capture' : 'bubble';
    this.#nativeListeners ??= {};
    this.#nativeListeners[phase] ??= (event) =>
      this.FireListener(DomEventFactory.newEvent(event, this.getCtx()), capture);
    return this.#nativeListeners[phase];
  }
}
