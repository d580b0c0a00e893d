import type { Id } from '../component/contract.ts';
import type { BaseEvent } from '../input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../input/keyboard/keyboardEvent.ts';
import { KeyboardFocusEffect } from '../input/keyboard/keyboardFocusEffect.ts';
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import { SelectionEffectUtils } from '../shapes/selectionEffectUtils.ts';
import { Agent } from '../util/agent.ts';

export type ButtonCallback = (event: BaseEvent, button: Pressable) => void;

/**
 * Common behavior of all buttons in a drawing. If a button is associated with itself as its peer, it can have a tooltip
 * and the keyboard focus.
 */
export abstract class Pressable extends Container {
  protected isOver = false;
  protected isDown = false;
  #callback: ButtonCallback | undefined;
  #isEnabled = false;
  #isToggleEnabled = false;
  #isToggled = false;
  #tooltip: string | undefined;
  #focusEffect: KeyboardFocusEffect | undefined;
  #isShowingFocus = false;
  readonly #isByTouch = Agent.isTouchDevice();
  readonly #listeners: Readonly<Record<string, (event: BaseEvent) => void>> = {
    mouseover: (event) => this.OnMouseOver(event),
    mouseout: (event) => this.OnMouseOut(event),
    mousedown: (event) => this.OnMouseDown(event),
    mouseup: (event) => this.OnMouseUp(event),
    // Screen readers on phones only send clicks. After a touch that the button has handled, there is no click.
    click: (event) => this.OnClick(event),
    // A double click is two presses of the button, and must not affect the item under it.
    dblclick: (event) => this.#callback && event.stopPropagation(),
    ...(this.#isByTouch ? { touchstart: (event: BaseEvent) => this.OnClick(event) } : {}),
  };

  constructor(context: Context, id?: Id) {
    super(context, 'g', id);
    this.#setListening(true);
  }

  /** Draws the current state of the button. */
  protected abstract showState(): void;

  isEnabled(): boolean {
    return this.#isEnabled;
  }

  setEnabled(isEnabled: boolean): void {
    if (isEnabled === this.#isEnabled) return;
    this.#setListening(isEnabled);
    this.initState();
  }

  /** Resets the button to its state without a pointer. */
  initState(): void {
    this.#setPointerState(false, false);
  }

  setCallback(callback?: ButtonCallback): void {
    this.#callback = callback;
  }

  getTooltip(): string | undefined {
    return this.#tooltip;
  }

  /** The tooltip is also the label for screen readers. */
  setTooltip(text?: string): void {
    this.#tooltip = text;
    if (!text) return;
    this.setAriaRole('button');
    this.setAriaProperty('label', text);
  }

  isToggleEnabled(): boolean {
    return this.#isToggleEnabled;
  }

  setToggleEnabled(isToggleEnabled: boolean): void {
    this.#isToggleEnabled = isToggleEnabled;
    this.showState();
  }

  isToggled(): boolean {
    return this.#isToggled;
  }

  /** Only affects toggle buttons. */
  setToggled(isToggled: boolean): void {
    if (!this.#isToggleEnabled) return;
    this.#isToggled = isToggled;
    this.showState();
  }

  OnMouseOver(_event: BaseEvent): void {
    this.#setPointerState(true, this.isDown);
  }

  OnMouseOut(_event: BaseEvent): void {
    this.#setPointerState(false, false);
  }

  OnMouseDown(_event: BaseEvent): void {
    this.#setPointerState(this.isOver, true);
  }

  /** A finger that is lifted is no longer over the button. */
  OnMouseUp(_event: BaseEvent): void {
    this.#setPointerState(!this.#isByTouch, false);
  }

  OnClick(event: BaseEvent): void {
    if (this.#isToggleEnabled) {
      this.#isToggled = !this.#isToggled;
      event.preventDefault();
      this.#setPointerState(!this.#isByTouch, false);
    }
    if (!this.#callback) return;
    event.stopPropagation();
    this.#callback(event, this);
  }

  handleKeyboardEvent(event: ToolkitKeyboardEvent): void {
    if (event.keyCode !== ToolkitKeyboardEvent.ENTER && event.keyCode !== ToolkitKeyboardEvent.SPACE) return;
    event.stopPropagation();
    if (this.#isEnabled) this.OnClick(event);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  showKeyboardFocusEffect(): void {
    this.#focusEffect ??= this.CreateKeyboardFocusEffect();
    this.#focusEffect.show();
    this.#isShowingFocus = true;
    this.getCtx().setActiveElement(this);
  }

  hideKeyboardFocusEffect(): void {
    this.#focusEffect?.hide();
    this.#isShowingFocus = false;
  }

  protected CreateKeyboardFocusEffect(): KeyboardFocusEffect {
    return new KeyboardFocusEffect(this.getCtx(), this, this.getDimensions(), { isOnTop: true });
  }

  #setPointerState(isOver: boolean, isDown: boolean): void {
    this.isOver = isOver;
    this.isDown = isDown;
    this.showState();
  }

  #setListening(isEnabled: boolean): void {
    this.#isEnabled = isEnabled;
    this.setCursor(isEnabled ? SelectionEffectUtils.getSelectingCursor() : undefined);
    for (const [type, listener] of Object.entries(this.#listeners)) {
      // Only a listener that isn't passive can prevent a touch from becoming a click.
      const options = type === 'touchstart' ? { passive: false } : false;
      if (isEnabled) this.addEvtListener(type, listener, options);
      else this.removeEvtListener(type, listener, options);
    }
  }
}
