/*
 * Turns key presses and pointer drags into a number or a range, and draws thumbs and a colored bar
 * for it. Both kinds of input take the same path: #startMovement picks the thumb, #moveThumb
 * limits, displays and writes each new value as the transient one, and #endMovement either commits
 * the result or goes back to the current value. They share #displayedValue, from which the
 * positions and ARIA values are computed. The class runs behind a custom element or on an existing
 * input, which it then wraps and hides.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { either, list, number, object, oneOf, record, string } from '../../elements/property.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { initializeOptionsFromDom } from '../editableValue/domOptions.ts';
import { EditableValue } from '../editableValue/editableValue.ts';
import {
  type ControlOptionsOf,
  fieldMethods,
  fieldProperties,
  fieldTranslations,
} from '../editableValue/editableValueOptions.ts';
import { _getKxLabelAriaLabelledBy } from '../editableValue/labels.ts';
import { alignToSteps } from '../number/steps.ts';
import { closestThumb, fractionOf, type Scale, valueForKey } from './sliderModel.ts';
import './slider.css';

/**
 * Neither the length of a list nor the keys of an object are checked here. #values fills in
 * whatever is missing.
 */
const sliderValue = either(number, list(number), object());

export const slider = element(
  'kx-slider',
  {
    ...fieldProperties,
    /** A number. For a range: a list of two numbers, or a record with `start` and `end`. */
    value: sliderValue.writeback(),
    /** Position of the thumbs, including while the user is moving them. */
    transientValue: sliderValue.readOnly().writeback(),
    min: number.or(0),
    max: number.or(100),
    step: number.or(1),
    orientation: oneOf('horizontal', 'vertical').or('horizontal'),
    /** Which part of the bar is colored. A range has two thumbs. */
    type: oneOf('fromMin', 'fromMax', 'range', 'single').or('fromMin'),
    translations: record({
      ...fieldTranslations,
      noValue: string,
      lowerValueThumb: string,
      higherValueThumb: string,
    }).or({}),
  },
  { methods: fieldMethods, events: ['kxAnimateStart', 'kxAnimateEnd'] },
);

export type SliderOptions = ControlOptionsOf<typeof slider>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-slider': ElementOf<typeof slider, Slider>;
  }
}

/**
 * Null and the empty text need their own check because Number() turns both into 0. With the
 * default 100, an empty text gives 100, and "25" gives 25.
 */
const toNumber = (value: unknown, defaultValue: number) =>
  value === null || value === undefined || value === '' || Number.isNaN(Number(value)) ? defaultValue : Number(value);

const readNumber = (value: unknown) => toNumber(value, 0);

/** A number or a range that the user sets by moving thumbs along a bar. The value changes when the movement ends. */
export class Slider extends EditableValue<SliderOptions> {
  static override readonly widgetName: string = 'kxSlider';
  static override readonly defaults: object = slider.defaults;

  readonly #container = document.createElement('div');
  readonly #bar = document.createElement('div');
  readonly #rangeBar = document.createElement('div');
  /**
   * Replaced when the type changes, so don't keep references to thumbs. The index 0 is the only
   * thumb or the one for the lower value.
   */
  #thumbs: readonly HTMLElement[] = [];
  /** Wraps the input that the slider was created on. Undefined for custom elements. */
  #wrapper: HTMLElement | undefined;
  /** The displayed value. It can differ from `value` while the user moves a thumb. */
  #displayedValue: unknown = null;
  /** Index of the thumb that the user is moving. */
  #movingThumb: number | undefined;
  /**
   * Decides which thumb a press on the bar moves when both are equally close.
   */
  #lastMovedThumb = 0;
  /**
   * Stays true until the pointer is released, even if the movement has ended earlier, for example
   * because the slider was disabled. Until then, #handlePress ignores further presses.
   */
  #isDragging = false;

  override widget(): HTMLElement {
    return this.#wrapper ?? super.widget();
  }

  /**
   * Custom elements have no wrapper, so the container is removed separately. For an input,
   * replaceWith() takes it out of the wrapper and puts it in the wrapper's place in one step.
   */
  override destroy(): void {
    super.destroy();
    this.#container.remove();
    this.element.hidden = false;
    this.#wrapper?.replaceWith(this.element);
  }

  override _GetDefaultStyleClass(): string {
    return 'kx-slider';
  }

  override _GetContentElement(): HTMLElement {
    return this.#thumbs[0] ?? this.element;
  }

  /**
   * The ARIA role "slider" doesn't support "aria-required".
   */
  override _AriaRequiredUnsupported(): boolean {
    return true;
  }

  /** A slider can't show a placeholder. */
  override _SetPlaceholder(): void {}

  /**
   * The number in the ID is the index of the thumb, so "kx-slider-thumb-1" exists only for a
   * range. Other IDs are left to the base class.
   */
  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    return this.#parts.find(([subId]) => subId === locator?.subId)?.[1] ?? super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const subId = this.#parts.find(([, part]) => part === node)?.[0];
    return subId ? { subId } : super.getSubIdByNode(node);
  }

  protected override _InitOptions(options: Partial<SliderOptions>): void {
    super._InitOptions(options);
    if (!this.host) {
      const numberAttributes = ['value', 'min', 'max', 'step'].map((attribute) => ({
        attribute,
        coerceDomValue: readNumber,
      }));
      initializeOptionsFromDom([{ attribute: 'disabled' }, { attribute: 'title' }, ...numberAttributes], options, this);
      if (this.readOption('value') === null) throw new Error(this.getTranslatedString('noValue'));
    }
    // Equal limits are accepted, because fractionOf returns 0 for them instead of dividing by
    // zero.
    const { min, max } = this.#scale;
    if (min > max) throw new Error(`The minimum ${min} of the slider is above its maximum ${max}.`);
  }

  protected override _ComponentCreate(): void {
    const { element, host, ended } = this;
    // The wrapper must exist before the first call of widget() below. Otherwise the container
    // would be appended to the input itself, which can't display children.
    if (!host && element instanceof HTMLInputElement) {
      this.#wrapper = document.createElement('div');
      element.before(this.#wrapper);
      this.#wrapper.append(element);
      element.hidden = true;
    }
    this.#container.className = 'kx-slider-container kx-form-control-container';
    this.#bar.className = 'kx-slider-bar';
    this.#makeThumbs();
    this.widget().append(this.#container);
    super._ComponentCreate();
    this.widget().classList.add('kx-slider', 'kx-component');
    // The listeners are on the container because #makeThumbs replaces the thumbs, while the
    // container stays the same.
    this.#container.addEventListener('pointerdown', (event) => this.#handlePress(event), { signal: ended });
    this.#container.addEventListener('keydown', (event) => this.#handleKey(event), { signal: ended });
    this.#container.addEventListener('keyup', (event) => this.#releaseKey(event), { signal: ended });
    // Ends the movement when the focus moves, because another element then gets the "keyup" event.
    this.#container.addEventListener('focusout', (event) => this.#releaseKey(event), { signal: ended });
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    this.#updateAppearance();
  }

  override _GetDisplayValue(): unknown {
    return this.#displayedValue;
  }

  /**
   * Takes the value as it is, without aligning it to a step: 33 stays 33 with the step 5 until the
   * user moves the thumb.
   */
  override _SetDisplayValue(value: unknown): void {
    this.#displayedValue = value;
    this.#draw();
  }

  /**
   * Keeps the thumb in place when the application sets a value during a movement. #endMovement
   * then decides which of the two values applies.
   */
  protected override _IsEditing(): boolean {
    return this.#movingThumb !== undefined;
  }

  /**
   * Ignores the given display value and builds the raw value from #displayedValue, so callers must
   * update that field first.
   */
  override _SetRawValue(_displayValue: unknown, event?: Event | null): void {
    const name = this.host ? 'transientValue' : 'rawValue';
    this.writeOption(name, this.#toValue(this.#values), {
      _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly: true },
    });
  }

  /**
   * The names are on the thumbs, which have the role "slider", so a new label must be passed on to
   * them.
   */
  protected override _setAriaLabelFromLabelHint(): void {
    super._setAriaLabelFromLabelHint();
    this.#nameThumbs();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    switch (name) {
      case 'type':
        // New thumbs have no name, position or "tabindex" until #updateAppearance has run.
        this.#makeThumbs();
        this.#updateAppearance();
        break;
      case 'disabled':
      case 'readOnly':
        // Without an event, the unfinished movement is discarded, not committed.
        if (!this._IsEditable()) this.#endMovement();
        this.#updateAppearance();
        break;
      case 'min':
      case 'max':
      case 'step':
      case 'orientation':
      case 'labelledBy':
      case 'labelHint':
        this.#updateAppearance();
        break;
    }
  }

  get #parts(): readonly (readonly [string, HTMLElement])[] {
    return [
      ...this.#thumbs.map((thumb, index) => [`kx-slider-thumb-${index}`, thumb] as const),
      ['kx-slider-bar', this.#bar],
      ['kx-slider-bar-value', this.#rangeBar],
    ];
  }

  get #scale(): Scale {
    const min = this.option('min') ?? 0;
    return { min, max: this.option('max') ?? 100, step: this.option('step') };
  }

  get #isVertical(): boolean {
    return this.option('orientation') === 'vertical';
  }

  /**
   * Only the horizontal bar depends on the reading direction. A vertical one has its minimum at
   * the bottom in all languages.
   */
  get #isMirrored(): boolean {
    return !this.#isVertical && this._GetReadingDirection() === 'rtl';
  }

  /** One number for each thumb. A thumb without a number is at its end of the bar. */
  get #values(): readonly number[] {
    const { min, max } = this.#scale;
    const shown = this.#displayedValue;
    if (this.option('type') !== 'range') return [toNumber(shown, min)];
    // With the limits 0 and 100, { start: 10 } becomes [10, 100]. Null, or a single number left
    // over from another type, becomes [0, 100].
    const [start, end] = isPlainRecord(shown) ? [shown.start, shown.end] : Array.isArray(shown) ? shown : [];
    return [toNumber(start, min), toNumber(end, max)];
  }

  /** Returns the value in the format that the application used. */
  #toValue(values: readonly number[]): unknown {
    const [start, end] = values;
    if (this.option('type') !== 'range') return start;
    // As long as there is no value, a range is returned as a list.
    return isPlainRecord(this.option('value')) ? { start, end } : values;
  }

  #makeThumbs(): void {
    const type = this.option('type');
    this.#thumbs = (type === 'range' ? [0, 1] : [0]).map(() => {
      const thumb = document.createElement('span');
      thumb.className = 'kx-slider-thumb';
      thumb.role = 'slider';
      return thumb;
    });
    const rangeClass = type === 'fromMin' ? ' kx-slider-range-min' : type === 'fromMax' ? ' kx-slider-range-max' : '';
    this.#rangeBar.className = `kx-slider-range kx-slider-bar-value${rangeClass}`;
    this.#bar.replaceChildren(this.#rangeBar, ...this.#thumbs);
    this.#container.replaceChildren(this.#bar);
  }

  #updateAppearance(): void {
    const isDisabled = this.readOption('disabled') === true;
    this.widget().classList.toggle('kx-slider-vertical', this.#isVertical);
    this.widget().classList.toggle('kx-read-only', this.readOption('readOnly') === true);
    for (const thumb of this.#thumbs) {
      thumb.ariaOrientation = this.#isVertical ? 'vertical' : null;
      thumb.ariaDisabled = isDisabled ? 'true' : null;
      thumb.ariaReadOnly = this.readOption('readOnly') === true ? 'true' : null;
      // A span without "tabindex" can't get the focus. A read-only slider keeps it, so that users
      // can still reach the thumb and hear its value.
      if (isDisabled) thumb.removeAttribute('tabindex');
      else thumb.tabIndex = 0;
    }
    this.#nameThumbs();
    this.#draw();
  }

  #nameThumbs(): void {
    const labels = this.host ? _getKxLabelAriaLabelledBy(this.readText('labelledBy')) : this._GetLabelElement()?.id;
    const name = this.element.getAttribute('aria-label') ?? this._GetLabelText() ?? '';
    for (const [index, thumb] of this.#thumbs.entries()) {
      if (this.#thumbs.length > 1) {
        // Each thumb of a range needs a name of its own, so the label's text is combined with a
        // translated text for the lower or higher value. trim() removes the space if there is no
        // label.
        thumb.ariaLabel = `${name} ${this.getTranslatedString(index ? 'higherValueThumb' : 'lowerValueThumb')}`.trim();
      } else if (labels) {
        thumb.setAttribute('aria-labelledby', labels);
      } else {
        // "aria-labelledby" takes precedence over "aria-label", so a reference to an earlier label
        // would hide the new name.
        thumb.removeAttribute('aria-labelledby');
        thumb.ariaLabel = name || null;
      }
    }
  }

  #draw(): void {
    const scale = this.#scale;
    const values = this.#values;
    const positions = values.map((value) => fractionOf(value, scale) * 100);
    for (const [index, thumb] of this.#thumbs.entries()) {
      // The defaults apply if there are more thumbs than values, as when the type is no longer
      // "range" but #makeThumbs hasn't run yet.
      const [value = scale.min, position = 0] = [values[index], positions[index]];
      thumb.style.setProperty('--kx-slider-place', `${position}%`);
      thumb.ariaValueMin = String(scale.min);
      thumb.ariaValueMax = String(scale.max);
      // The maximum may have become lower than the value.
      thumb.ariaValueNow = String(Math.min(scale.max, Math.max(scale.min, value)));
      // If both thumbs are at the maximum, only the one for the lower value can still be moved, so it must be on top.
      thumb.style.zIndex = index === 0 && position === 100 ? '1' : '';
    }
    const [first = 0, second = first] = positions;
    const type = this.option('type');
    // On a bar from 0 to 100, the range 20 to 60 is colored from 20% with a length of 40%. For
    // "fromMax", the value 30 gives 30% and 70%.
    const [from, to] = type === 'range' ? [first, second] : type === 'fromMax' ? [first, 100] : [0, first];
    this.#rangeBar.hidden = type === 'single';
    this.#rangeBar.style.setProperty('--kx-slider-place', `${from}%`);
    this.#rangeBar.style.setProperty('--kx-slider-length', `${to - from}%`);
  }

  /**
   * Returns 0 at the minimum and 1 at the maximum, and numbers beyond them outside the bar.
   * Vertical bars are measured from the bottom because clientY grows downwards. A bar without a
   * size is divided by 1 instead of 0. Mirrored, 0.3 becomes 0.7.
   */
  #fractionAt({ clientX, clientY }: PointerEvent, { left, bottom, width, height }: DOMRect): number {
    const fraction = this.#isVertical ? (bottom - clientY) / (height || 1) : (clientX - left) / (width || 1);
    return this.#isMirrored ? 1 - fraction : fraction;
  }

  #handlePress(event: PointerEvent): void {
    // Ignores other mouse buttons, and a second finger while the first one is still dragging.
    if (event.button !== 0 || this.#isDragging || !this._IsEditable()) return;
    const scale = this.#scale;
    const values = this.#values;
    const pressedThumb = this.#thumbs.findIndex((thumb) => thumb === event.target);
    // The value follows the pointer, even if the slider moves in the meantime.
    const bar = this.#bar.getBoundingClientRect();
    // Users rarely hit the exact center of a thumb. If the thumb is at 0.4 and is pressed at 0.42,
    // the offset is 0.02, and the pointer at 0.62 gives 0.6. Without it, the thumb would jump at
    // the first movement. A press on the bar has no offset, so the thumb goes to the pointer.
    const gripOffset =
      pressedThumb < 0 ? 0 : this.#fractionAt(event, bar) - fractionOf(values[pressedThumb] ?? scale.min, scale);
    // Reads the limits again for each event because the application may change them during the
    // drag. alignToSteps also limits the value when the pointer is beyond the ends of the bar.
    const valueAt = (next: PointerEvent) => {
      const { min, max } = this.#scale;
      return alignToSteps(min + (this.#fractionAt(next, bar) - gripOffset) * (max - min), this.#scale);
    };
    const move = (next: PointerEvent) => this.#moveThumb(valueAt(next), next);
    this.#isDragging = true;
    this.#startMovement(
      pressedThumb < 0 ? closestThumb(values, valueAt(event), this.#lastMovedThumb, scale) : pressedThumb,
    );
    // Must come after #startMovement, since #moveThumb does nothing without a moving thumb. A
    // press on a thumb itself leaves the value alone until the pointer moves.
    if (pressedThumb < 0) move(event);
    // Otherwise the browser would focus the element below the pointer.
    event.preventDefault();
    const end = (lastEvent?: PointerEvent) => {
      this.#isDragging = false;
      this.#endMovement(lastEvent);
    };
    followPointer(event, { move, end, holder: this.#container }, this.ended);
  }

  #startMovement(index: number): void {
    // The other thumb loses the focus, which ends its movement.
    this.#thumbs[index]?.focus({ preventScroll: true });
    // Must come after focus(), which fires "focusout" on the other thumb before it returns.
    // #releaseKey would otherwise end the new movement at once.
    this.#movingThumb = index;
    this.#lastMovedThumb = index;
    this.#thumbs[index]?.classList.add('kx-active');
    this.#rangeBar.classList.add('kx-active');
  }

  /** Moves the thumb, but not past the other one. */
  #moveThumb(value: number, event: Event): void {
    const index = this.#movingThumb;
    const values = this.#values;
    // The movement may already be over while the pointer is still pressed, for example after the
    // slider was disabled.
    if (index === undefined) return;
    const [lower = value, higher = value] = values;
    // With thumbs at 20 and 60, the lower one stops at 60 when dragged to 75, and the higher one
    // stops at 20 when dragged to 5.
    const limitedValue = values.length < 2 ? value : index === 0 ? Math.min(value, higher) : Math.max(value, lower);
    // Pointer events within the same step don't write the option again.
    if (limitedValue === values[index]) return;
    this.#displayedValue = this.#toValue(
      values.map((oldValue, thumbIndex) => (thumbIndex === index ? limitedValue : oldValue)),
    );
    this.#draw();
    this._SetRawValue(this.#displayedValue, event);
  }

  /** Ends a movement. Without an event, the movement is discarded. */
  #endMovement(event?: Event): void {
    if (this.#movingThumb === undefined) return;
    this.#thumbs[this.#movingThumb]?.classList.remove('kx-active');
    this.#rangeBar.classList.remove('kx-active');
    // Reset before the calls below, so that _IsEditing() already returns false when they update
    // the value.
    this.#movingThumb = undefined;
    if (event) this._HandleChangeEvent(event);
    else this._Refresh('value', this.readOption('value'), true);
  }

  #handleKey(event: KeyboardEvent): void {
    const index = this.#thumbs.findIndex((thumb) => thumb === event.target);
    // Undefined if the event comes from something other than a thumb, because the index is then
    // -1.
    const current = this.#values[index];
    if (current === undefined || !this._IsEditable() || event.altKey || event.ctrlKey || event.metaKey) return;
    const next = valueForKey(event.key, current, this.#scale, this.#isMirrored);
    if (next === undefined) return;
    // Keeps the page from scrolling with the arrow keys. Keys without a meaning for the slider,
    // such as Tab, have returned above and keep their effect.
    event.preventDefault();
    // A key that is held down fires "keydown" repeatedly. All of these events belong to one
    // movement, which #releaseKey ends.
    if (this.#movingThumb === undefined) this.#startMovement(index);
    this.#moveThumb(next, event);
  }

  #releaseKey(event: Event): void {
    if (this.#movingThumb !== undefined) this.#endMovement(event);
  }
}

// Runs when the module is loaded, so importing it is enough to connect the element with its class.
defineWidget(slider, Slider);
